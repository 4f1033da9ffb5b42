/*
 * Picks the weights for a pass of the analysis and sums up the score of a candidate link from
 * them. Initialize looks the weights up by mode, while Classify is static and works with whichever
 * weights the caller hands it. Its two helpers cover brackets and the side on which the child may
 * stand.
 */
#include "syntax/rough/GenericTreeLinkClassifier.h"

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/statistics/LinkClassifierWeights.h"
#include "syntax/rough/GenericConstituentsGraph.h"

void CGenericTreeLinkClassifier::Initialize(const CGenericConstituentsGraph& graph, int mode)
{
	MinAttachmentQuality = graph.Settings.MinAttachmentQuality;
	// A mode that is not found sets both pointers to null, so weights of an earlier pass do not
	// linger.
	const CLinkClassifierMode* const found = CLinkClassifierMode::Find(graph.Dictionary, mode);
	Weights = found != nullptr ? found->GetWeights() : nullptr;
	SecondWeights = found != nullptr ? found->GetCorelessWeights() : nullptr;
}

static CQuality weighBracketsOfLink(const CLinkFeatureWeights& weights, const CGenericConstituent& parent,
                                    const CGenericConstituent& child)
{
	CQuality score;
	// The sentence weight counts only on top of the bracket weight: a parent that is a sentence
	// without brackets adds nothing.
	if (parent.IsBracketed())
		score += weights.BracketedParent + (parent.IsSentence ? weights.SentenceParent : CQuality());
	if (child.IsBracketed())
		score += weights.BracketedChild;
	return score;
}

static CQuality weighPlaceOfChild(const CLinkFeatureWeights& weights, const CGenericConstituent& parent,
                                  const CGenericConstituent& child, const CSurfaceSlot& slot)
{
	if (slot.IsOfInternalClass())
		return weights.InternalChild;
	// A child that may stand on both sides gets both weights, so 2 for left and 3 for right give
	// 5; one that fits neither side gets zero.
	return (parent.CanHaveOnLeft(child) ? weights.LeftChild : CQuality()) +
	       (parent.CanHaveOnRight(child) ? weights.RightChild : CQuality());
}

CQuality CGenericTreeLinkClassifier::Classify(const CLinkClassifierWeights& weights, const CGenericConstituent& parent,
                                              const CGenericConstituent& child, const CSurfaceSlotInstance& slot)
{
	const CLinkFeatureWeights& features = weights.Features();
	const CSurfaceSlot& surfaceSlot = slot.GetSlot();
	const int type = static_cast<int>(surfaceSlot.GetType());
	// The type is an index into SlotTypes below, so it is checked first.
	Verify(type < CLinkFeatureWeights::SlotTypeCount, "no child fills a slot of this type");
	// Only the child's n-gram quality is scaled by its weight; the other terms are added as they
	// are. Both constituents need a model with a paradigm.
	return child.NGrammsQuality * features.ChildNGramms + weighBracketsOfLink(features, parent, child) +
	       weighPlaceOfChild(features, parent, child, surfaceSlot) + features.SlotTypes[type] +
	       weights.GetParentParadigmWeight(parent.Model->Paradigm->GetNumber()) +
	       weights.GetChildParadigmWeight(child.Model->Paradigm->GetNumber());
}

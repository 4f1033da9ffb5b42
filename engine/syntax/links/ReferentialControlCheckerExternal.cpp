// Controllers in the sentences before that of the proform.

#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/structure/Constituent.h"
#include "syntax/links/ReferentialControlChecker.h"
#include "syntax/models/QualityCalculator.h"

namespace {

// How far a proform reaches back. The words before it in its own sentence count too.
constexpr int MaxSentencesToController = 2;
constexpr int MaxWordsToController = 50;

bool isSubstitutedNode(const CConstituent& node) { return node.IsSubstitutedProform || node.IsSubstitutedConstituent; }

// A substituted node adds nothing itself, but its children still count: a plain word whose one
// substituted child has two plain children gives 1 + 0 + 2 = 3.
int CountUnsubstitutedNodes(const CConstituent& node)
{
	int count = isSubstitutedNode(node) ? 0 : 1;
	for (const CConstituentChild& entry : node.Children)
		count += CountUnsubstitutedNodes(*entry.Child);
	return count;
}

// The node itself counts, so a root gives 1 and a child of the root 2.
int countNodesUpToRoot(const CConstituent& node)
{
	return 1 + (node.Parent != nullptr ? countNodesUpToRoot(*node.Parent) : 0);
}

// The earlier node has one lexeme, while the model of the word here may still list several, so a
// match with one of them is enough.
bool mayBeWordOfEarlierNode(const CPreciseConstituent& word, const CConstituent& node)
{
	const CArray<const CLexeme*>& lexemes = word.GetGenericModel().Lexemes;
	return std::ranges::find(lexemes, node.SourceLexeme) != lexemes.end();
}

} // namespace

// It isn't kept after the call, but the link stores the address of Node, which therefore has to
// outlive the link.
struct CReferentialControlChecker::CEarlierWord {
	const CConstituent& Node;
	int WordsBehind;     // up to the sentence of the proform
	int SentencesBehind; // the same
};

// Goes backwards from the nearest sentence and links each node that fits and has a way. The choice
// is left to keepBestLinks at the end, so candidates of different sentences compete for the same
// places.
void CReferentialControlChecker::FindExternalControllers(const CSearch& search)
{
	// The tests for a null class and grammar value come first because the later steps rely on
	// both: the pair check reads the value, and CreateExternalLink dereferences the class.
	const auto fits = [&](const CConstituent& node) {
		return node.Dictionary == &Tree.GetDictionary() && node.Class != nullptr && !node.GrammarValue.IsNull() &&
		       search.Variant.CheckGrammarValuePair(search.Proform.GrammarValue, node.GrammarValue) &&
		       !isForbidden(search, node);
	};
	// With the anchor's core at position 12, 50 - 12 = 38 nodes may be looked at. From position 50
	// on there are none, and no external link arises.
	const int maxWords = MaxWordsToController - search.Item.Anchor->CoreBegin;
	const int sentenceCount = std::min(leftContext->GetPrecedingCount(), MaxSentencesToController);

	CRankingCandidates created;
	// The word count runs on from one sentence to the next. Once it has reached the limit, a
	// further sentence ends at its first node.
	for (int sentence = 0, words = 0; sentence < sentenceCount; ++sentence) {
		for (const CConstituent* const node : leftContext->GetAntecedentCandidates(sentence)) {
			if (words >= maxWords)
				break;
			// A node that doesn't fit gets a fresh CWay, whose quality has to count as failed for
			// the node to be skipped.
			if (const CWay way = fits(*node) ? findBestWay(search, *node) : CWay(); !way.Quality.IsFailed())
				CreateExternalLink(search, {*node, words, sentence}, way, created);
			// Rejected nodes count too, since this is a distance and not a number of links.
			++words;
		}
	}
	keepBestLinks(search, created);
}

// The roots of the two sentences count as one node, where the paths of a restriction may meet.
bool CReferentialControlChecker::isForbidden(const CSearch& search, const CConstituent& controller) const
{
	const auto restrictions = search.Variant.GetAnalysisRestrictions();
	for (std::size_t i = 0; i < restrictions.size(); ++i) {
		const CMeetingCandidates& nodes = search.RestrictionNodes[i];
		// A restriction matters here only if the proform's path can reach the root of its own
		// sentence and the controller's path ends at the root of the other.
		if (std::ranges::find(nodes, &Tree, &CMeetingCandidate::Node) != nodes.end() &&
		    !CheckExternalControllerPath(controller, restrictions[i].GetControllerPath()))
			return true;
	}
	return false;
}

// A proform needs a path to leave its sentence, but only that of the controller has a quality.
auto CReferentialControlChecker::findBestWay(const CSearch& search, const CConstituent& controller) -> CWay
{
	CWay best;
	const auto conditions = search.Variant.GetLinkConditions();
	for (std::size_t i = 0; i < conditions.size(); ++i) {
		// The proform's half was walked beforehand: no nodes for this condition means that its
		// path ends nowhere.
		if (search.LinkNodes[i].empty() || !WalksAnywhere(conditions[i].GetProformPath()))
			continue;
		const CControlPath* const path = conditions[i].GetControllerPath();
		const CQuality quality = WalksAnywhere(path)
		                             ? path->GetBestQualityOfStates(WalkExternalControllerPath(controller, *path))
		                             : CQuality();
		// The proform may leave by any of its nodes, so the one with the fewest movements is
		// taken.
		const CLinkPath& links = std::ranges::min_element(search.LinkNodes[i], {}, [](const auto& node) {
									 return node.LinkPath.size();
								 })->LinkPath;
		// Quality decides before the number of movements; on a full tie the earlier condition
		// stays.
		if (quality > best.Quality || (quality == best.Quality && links.size() < best.LinkPath.size()))
			best = {quality, links};
	}
	return best;
}

void CReferentialControlChecker::CreateExternalLink(const CSearch& search, const CEarlierWord& word, const CWay& way,
                                                    CRankingCandidates& created)
{
	// agree narrows the value that it is given, so it gets a copy and the node keeps its own.
	CGrammarValueSet value = CopyUnshared(word.Node.GrammarValue);
	const std::optional<CQuality> agreement = agree(search, value);
	if (!agreement)
		return;
	const CQuality attachment = CalculateProformAttachmentQuality(search, CVariantSet(*word.Node.Class));
	if (attachment.IsFailed())
		return;

	auto* const link = new CPreciseExternalNonTreeLink;
	link->Controller = &word.Node;
	CRankingCandidate& candidate = created.emplace_back(startCandidate(*link, search, way));
	// Across sentences only the classifier minds a rare agreement.
	candidate.Features[TReferentialFeature::AgreementQuality] = agreement->ToReal();
	rateExternalLink(candidate, search, word, attachment);
}

void CReferentialControlChecker::rateExternalLink(CRankingCandidate& candidate, const CSearch& search,
                                                  const CEarlierWord& word, CQuality attachment) const
{
	const CConstituent& controller = word.Node;
	const bool isSameWord = mayBeWordOfEarlierNode(search.Proform, controller);
	// Distances add up over the sentence border: 4 words behind and a proform at word index 7 give
	// 11. A controller right below its root counts 2 nodes, which with a proform at depth 2 gives
	// a tree distance of 2 + 2 + 1 = 5.
	const CControllerTraits traits = {
		.Class = *controller.Class,
		.Lexeme = controller.SourceLexeme,
		.Slot = controller.GetSurfaceSlotInParent(),
		.Attachment = attachment,
		.Words = word.WordsBehind + distanceCalculator->GetWordIndex(search.Item.Anchor->CoreBegin),
		.SentencesBetween = word.SentencesBehind,
		.TreeDistance = countNodesUpToRoot(controller) + getDepth(search.Proform) + 1,
		.IsSamePronoun = !search.Item.IsRestored && isSameWord,
		.HasSameParent = hasWordAsParent(search) && controller.Parent != nullptr &&
	                     mayBeWordOfEarlierNode(*search.Place.Parent, *controller.Parent)};
	rateCommonTraits(candidate, search, traits);

	using enum TReferentialFeature;
	CReferentialFeatures& features = candidate.Features;
	features[IsControllerRightToProform] = false;
	features[TreeDistance] = compressDistance(traits.TreeDistance);
	// Zero is what links inside the sentence have, so the nearest earlier sentence gets 1.
	features[DistanceInSentences] = word.SentencesBehind + 1;
	features[ControllerLength] = CountUnsubstitutedNodes(controller);
	features[IsControllerSubstituted] = isSubstitutedNode(controller);
	features[IsProformSubstituted] = !search.Proform.IsOvert();
	features[TReferentialFeature::CouldHaveBeenCommonChildren] = false;
	features[ControllerAnimacy] = animateSemanteme != UndefinedSemanteme && !controller.SemanticValue.IsNull() &&
	                              controller.SemanticValue.ContainsSemanteme(animateSemanteme);

	// What the sentence calls by its name, it hardly calls by a pronoun too.
	const bool isNamedAgain = !isSameWord && sentenceLexemes.contains(controller.SourceLexeme);
	features[ControllerLexemeExistsInProformSentense] = isNamedAgain;
	if (isNamedAgain) {
		// The penalty counts when keepBestLinks picks by the total. If RankCandidates has a model,
		// that total is replaced, and the feature above is what still tells of the repetition.
		candidate.Link->Quality.Add(ENonTreeLinkQualityComponent::Rule,
		                            qualityCalculator.Parameters().ReferentialControlExistingWordPenalty);
	}
}

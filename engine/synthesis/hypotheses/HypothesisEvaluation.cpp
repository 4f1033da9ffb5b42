/*
 * Looks for the best realisation of one hypothesis among its diatheses, each a choice of one place
 * for every child. They are drawn in batches, fitted to a model and ranked by an estimate; then,
 * best first, the children are synthesised and attached to a clone, which goes through movement
 * and finalising. What has been found so far steers the rest: a regular result shuts out emergency
 * choices, the best total tells when to stop, and a child that can't be said in its place excludes
 * that item from later diatheses. The hypothesis searched is only read, and the answer is the
 * result with the highest total quality, or null.
 */
#include "synthesis/hypotheses/HypothesisEvaluation.h"

#include "dictionary/grammar_values/AgreementRule.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/ChildDiathesesGenerator.h"
#include "synthesis/hypotheses/ClassChoiceEvaluator.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/SourceOrder.h"

#include <numeric>

namespace {

// Whether a slot joins these values only by a variant of its agreement that is rare.
bool isRareAgreement(const CSurfaceSlotInstance* slot, const CGrammarValueSet& parent, const CGrammarValueSet& child)
{
	// Without a slot or a rule nothing is rare. Values that satisfy no variant at all would count
	// as rare too, so this doesn't replace a check of the agreement.
	const CAgreementRule* const rule = slot != nullptr ? slot->GetSlot().GetAgreementRule() : nullptr;
	return rule != nullptr && !rule->IsSatisfiedByRegularVariants(parent, child);
}

} // namespace

// --- One diathesis

CChildDiathesisEvaluation::CChildDiathesisEvaluation(CChildDiathesis items, CSynthesisModel& model,
                                                     const CSemanticStructure& structure)
	: Items(std::move(items)), Model(&model)
{
	const CQualityCalculator& calculator =
		GetCurrentEngineContext().GetQualityCalculator(model.GetDictionary().GetLanguage());
	for (const CChildDiathesisVariant* const item : Items)
		addItem(*item, calculator);
	LinkPenalty = calculateLinkPenalty(structure, calculator);
	SlotChoiceQuality += AgreementPenalty + NormalizationSum;
	Quality = model.CalculateFormsQuality().Total + ItemsTotal + LinkPenalty;
	if (model.IsEmergency) {
		Quality += calculator.Parameters().EmergencyHypothesisPenalty;
		SlotChoiceQuality += calculator.Parameters().EmergencyHypothesisPenalty;
	}
}

void CChildDiathesisEvaluation::addItem(const CChildDiathesisVariant& item, const CQualityCalculator& calculator)
{
	const CSlotLinkQuality& slot = item.Quality;
	ItemsTotal += item.GetOwnQuality() - item.FormQuality; // the model rates the forms of all slots together
	// Restriction is left out because calculateChildrenQualities rates it again, with the class
	// and values that the child really gets. RareAgreement comes back by way of AgreementPenalty.
	SlotChoiceQuality += slot.Total - slot.Restriction - slot.SlotParadigm - slot.RareAgreement + item.SlotPenalty;
	NormalizationSum += item.Normalization;
	// One forced item makes the whole diathesis forced.
	IsEmergency |= item.Hypothesis->IsEmergency;

	// What the translations of the whole subtree may still bring.
	const CQuality share = calculator.Parameters().SubtreeTranslationQuality;
	// The share is a divisor below, so zero must not get there.
	if (share != CQuality()) {
		// Scales the part already counted up to what is still outstanding. With a share of a
		// quarter, three quarters of the part divided by a quarter make three times the part.
		const CQuality rest = item.Hypothesis->Parts.TranslationHypothesis * (QualityUnit - share);
		TranslationEstimate += CQuality::FromReal(static_cast<double>(rest.Units()) / share.Units());
	}
	addAgreement(item, calculator);
}

// Other diatheses share the item, and their models may agree with it as usual.
void CChildDiathesisEvaluation::addAgreement(const CChildDiathesisVariant& item, const CQualityCalculator& calculator)
{
	AgreementPenalty += item.Quality.RareAgreement;
	// Already charged with the item, whatever the model.
	if (item.Quality.RareAgreement != CQuality())
		return;
	// Copies, because the restriction narrows both sides and neither the shared hypothesis nor the
	// model may change.
	CGrammarValueSet child = item.Hypothesis->GrammarValue, parent = Model->GrammarValue;
	item.Instance->RestrictFillerAndParentGrammarValues(child, parent);
	if (isRareAgreement(item.Instance, Model->GrammarValue, child)) {
		AgreementPenalty += calculator.Parameters().RareTreeAgreementPenalty;
		// Noted so that calculateChildrenQualities doesn't charge the same child a second time.
		RarelyAgreeing.Add(item.Position);
	}
}

// One of two linked children has its class from the other one.
CQuality CChildDiathesisEvaluation::calculateLinkPenalty(const CSemanticStructure& structure,
                                                         const CQualityCalculator& calculator) const
{
	const auto findItem = [&](const CConstituent& node) {
		return std::ranges::find(Items, node.ID,
		                         [](const CChildDiathesisVariant* item) { return item->Hypothesis->Constituent->ID; });
	};
	CQuality penalty;
	for (const CSemanticStructureNonTreeLink& link : structure.NonTreeLinks) {
		if (!link.IsClassReplicating)
			continue;
		// Both ends must be children of this node. A link with an end elsewhere can't be judged
		// here and costs nothing.
		const auto proform = findItem(*link.Proform), controller = findItem(*link.Controller);
		if (proform != Items.end() && controller != Items.end() &&
		    (*proform)->Hypothesis->Class != (*controller)->Hypothesis->Class)
			penalty += calculator.Parameters().ExtraNonTreeLinkPenalty;
	}
	return penalty;
}

namespace {

// The search for the best realisation of one hypothesis. Diatheses are drawn in batches, since those that come first
// need not fit the node's model best, and the best of a batch are worked out with all that lies below them.
class CDiathesisSearch {
public:
	explicit CDiathesisSearch(const CConstituentHypothesis& hypothesis)
		: hypothesis(hypothesis), synthesizer(hypothesis.Synthesizer), generator(hypothesis)
	{
	}

	CConstituentHypothesis* Run();

private:
	// Counts the combinations that the generator delivered, including those that no model fits.
	static constexpr int MaxDrawnCount = 50;
	// Counts failed calls as well, so that a generator that rarely delivers can't hold up the
	// search.
	static constexpr int MaxCallCount = 1000; // of the generator
	static constexpr int BatchSize = 8;
	static constexpr int MaxResultCount = 6;
	static constexpr CQuality Margin{307}; // a diathesis may turn out better than it looks
	static constexpr int NoChild = CConstituent::NoChild;

	// The best first, equal ones in the order in which they were drawn.
	using CBatch = CArray<CChildDiathesisEvaluation>;

	const CConstituentHypothesis& hypothesis;
	CSynthesizer& synthesizer;
	CChildDiathesesGenerator generator;

	CConstituentHypotheses results;
	// Quality with the children's own, comparable to the estimate in isGoodEnough.
	CQuality bestTotal = ImpossibleQuality;
	CQuality bestEstimate = ImpossibleQuality;
	int callCount = 0;
	int drawnCount = 0;
	bool hasRegularResult = false; // without anything forced
	bool isFinished = false;

	CBatch drawBatch();
	CSynthesisModel* fitModel(const CChildDiathesis& diathesis) const;
	void synthesizeBatch(const CBatch& batch);
	bool isGoodEnough(const CChildDiathesisEvaluation& next) const;
	void synthesize(const CChildDiathesisEvaluation& diathesis);

	// One diathesis.
	int synthesizeForDiathesis(const CChildDiathesisEvaluation& diathesis);
	CConstituentHypothesis* buildForDiathesis(const CChildDiathesisEvaluation& diathesis, int& failedChild) const;
	CConstituentHypothesis& cloneForDiathesis(const CChildDiathesisEvaluation& diathesis) const;
	bool attachBestChild(CConstituentHypothesis& built, const CConstituentHypotheses& candidates) const;
	void calculateChildrenQualities(CConstituentHypothesis& built, const CChildDiathesisEvaluation& diathesis,
	                                std::span<const int> children) const;
	void addMovedHypotheses(const CConstituentHypothesis& built);
};

CConstituentHypothesis* CDiathesisSearch::Run()
{
	if (!generator.Initialize())
		return nullptr;
	// Each round draws a diathesis, uses up a call or sets isFinished, so the loop comes to an
	// end.
	while (drawnCount < MaxDrawnCount && callCount < MaxCallCount && !isFinished)
		synthesizeBatch(drawBatch());
	const auto best = std::ranges::max_element(results, {}, &CConstituentHypothesis::GetTotalQuality);
	return best != results.end() ? *best : nullptr;
}

CDiathesisSearch::CBatch CDiathesisSearch::drawBatch()
{
	CBatch batch;
	CChildDiathesis diathesis;
	for (; callCount < MaxCallCount && drawnCount < MaxDrawnCount && batch.size() < BatchSize; ++callCount) {
		if (hasRegularResult)
			generator.ForbidExpansion();
		// This ends the search, but what the batch already holds is still tried.
		if (generator.IsExhausted()) {
			isFinished = true;
			break;
		}
		if (!generator.GetNextCombination(diathesis))
			continue;
		++drawnCount;
		synthesizer.CountDiathesisHypothesis();
		CSynthesisModel* const model = fitModel(diathesis);
		if (model == nullptr)
			continue;
		CChildDiathesisEvaluation evaluation(std::move(diathesis), *model, *hypothesis.Structure);
		if (hasRegularResult && evaluation.IsEmergency)
			continue;
		// Taken now, since the evaluation is moved into the batch before the comparison.
		const CQuality bound = evaluation.ItemsTotal + hypothesis.Parts.Forms;
		// Behind its equals: with -10, -20, -20 in the batch, another -20 goes to the end.
		const auto place =
			std::ranges::upper_bound(batch, evaluation.Quality, std::greater(), &CChildDiathesisEvaluation::Quality);
		batch.insert(place, std::move(evaluation));
		// Compares the items, with the forms as the hypothesis has them, to the best of the batch.
		// If that one has -30 and the bound is -35, drawing stops, with this diathesis still in
		// the batch. It holds only as long as the generator delivers the better items first.
		if (bound < batch.front().Quality)
			break; // nor will the next ones be better
	}
	return batch;
}

CSynthesisModel* CDiathesisSearch::fitModel(const CChildDiathesis& diathesis) const
{
	CSynthesisModel* model = hypothesis.FitModelToChildren(diathesis);
	if (model == nullptr && synthesizer.IsEmergencyMode()) {
		// A copy, so that the mark doesn't stick to the node's own model. The evaluation charges
		// the penalty for it.
		model = new CSynthesisModel(*hypothesis.Constituent->Model);
		model->IsEmergency = true;
	}
	return model;
}

void CDiathesisSearch::synthesizeBatch(const CBatch& batch)
{
	for (const CChildDiathesisEvaluation& diathesis : batch) {
		// Asked here and not when drawing, because a diathesis tried earlier in this batch may
		// have excluded an item that this one shares, or brought the first regular result.
		const bool hasFailedChild = std::ranges::any_of(diathesis.Items, &CChildDiathesisVariant::IsExcluded);
		if (hasFailedChild || (hasRegularResult && diathesis.IsEmergency))
			continue;
		// The batch is sorted, so the search ends here as a whole, not just for this diathesis.
		if (isGoodEnough(diathesis)) {
			isFinished = true;
			return;
		}
		synthesize(diathesis);
	}
}

// Whether the next diathesis isn't worth trying.
bool CDiathesisSearch::isGoodEnough(const CChildDiathesisEvaluation& next) const
{
	if (results.size() >= MaxResultCount || !synthesizer.IsBudgetLeft())
		return true;
	// How much more the translations below could bring than in those tried so far; never a
	// deduction.
	const CQuality gain = std::max(next.TranslationEstimate - bestEstimate, CQuality());
	// With a best total of -1000, a hypothesis at -500, items at -900 and no gain, -1400 + 307 =
	// -1093 isn't above it, and the search stops. Items at -800 give -993, which is worth a try.
	// Without any result it always goes on.
	return !results.empty() && next.ItemsTotal + hypothesis.Quality + gain + Margin <= bestTotal;
}

void CDiathesisSearch::synthesize(const CChildDiathesisEvaluation& diathesis)
{
	const std::size_t oldCount = results.size();
	const int failedChild = synthesizeForDiathesis(diathesis);
	// The item is shared, so all diatheses that contain it are passed over from now on.
	if (failedChild != NoChild)
		diathesis.Items[failedChild]->Exclude();
	for (std::size_t i = oldCount; i < results.size(); ++i)
		bestTotal = std::max(bestTotal, results[i]->Quality + results[i]->ChildrenOwnQuality);
	bestEstimate = std::max(bestEstimate, diathesis.TranslationEstimate);
	// Neither the items nor the model may be forced. From here on emergency diatheses are no
	// longer considered.
	if (results.size() > oldCount && !diathesis.IsEmergency && !diathesis.Model->IsEmergency)
		hasRegularResult = true;
}

// --- The hypotheses of one diathesis

// Answers the child that can't be said there, or NoChild.
int CDiathesisSearch::synthesizeForDiathesis(const CChildDiathesisEvaluation& diathesis)
{
	int failedChild = NoChild;
	const CConstituentHypothesis* const built = buildForDiathesis(diathesis, failedChild);
	// May be NoChild even so: the children can be said, but one of them doesn't fit the node.
	if (built == nullptr)
		return failedChild;
	const std::size_t oldCount = results.size();
	addMovedHypotheses(*built);
	// Only those of this diathesis, and backwards because of the erasing. If none survives, no
	// single child is to blame and nothing gets excluded.
	for (std::size_t i = results.size(); i-- > oldCount;) {
		if (!FinalizeHypothesis(*results[i]))
			results.erase(results.begin() + i);
	}
	return NoChild;
}

void CDiathesisSearch::addMovedHypotheses(const CConstituentHypothesis& built)
{
	// Movement and finalising change what they work on, so they get a clone.
	CConstituentHypothesis& unmoved = *built.CloneIntoNewStructure(built.Parent);
	CConstituentHypotheses moved;
	SynthesizeMovement(unmoved, moved);
	std::erase_if(moved, [](CConstituentHypothesis* one) { return !one->RefitModelForFilledSlots(); });
	// An emergency must not end empty-handed, so the unmoved one is kept even though it was turned
	// down.
	if (moved.empty() && synthesizer.IsEmergencyMode())
		moved.push_back(&unmoved);
	results.insert(results.end(), moved.begin(), moved.end());
}

CConstituentHypothesis& CDiathesisSearch::cloneForDiathesis(const CChildDiathesisEvaluation& diathesis) const
{
	CConstituentHypothesis& clone = *hypothesis.CloneIntoOwnStructure();
	clone.Constituent->SetModel(diathesis.Model);
	// After SetModel, as the clone comes with the forms quality of the model that the node had
	// before.
	clone.RecalculateFormsQuality();
	clone.AddQuality(&CHypothesisQuality::Link, diathesis.LinkPenalty);
	clone.AddQuality(&CHypothesisQuality::DiathesisChoice, diathesis.SlotChoiceQuality);
	clone.AddQuality(&CHypothesisQuality::Agreement, diathesis.AgreementPenalty);
	return clone;
}

// With the best hypothesis of each child. None when a child has none, or when none of them fits any more.
CConstituentHypothesis* CDiathesisSearch::buildForDiathesis(const CChildDiathesisEvaluation& diathesis,
                                                            int& failedChild) const
{
	const CConstituent& node = *hypothesis.Constituent;
	const int childCount = node.ChildCount();
	Verify(childCount == static_cast<int>(diathesis.Items.size()), "a diathesis for other children");
	CConstituentHypothesis& built = cloneForDiathesis(diathesis);

	CArray<int> children(childCount);
	std::iota(children.begin(), children.end(), 0);
	// Some children have to be settled before others, so the order of work can differ from that of
	// the node: 0, 1, 2 may become 2, 0, 1.
	EnforcePrecedencePairs(children, *hypothesis.Structure, node);
	CConstituentHypotheses candidates;
	for (const int child : children) {
		// Made from the clone, not from the original, so that a child sees the siblings attached
		// before it and the links they brought along.
		const CConstituentHypothesis* const wanted =
			built.CreateChildHypothesisForItem(*diathesis.Items[child], *hypothesis.Structure);
		candidates.clear();
		synthesizer.SynthesizeConstituent(*wanted, candidates);
		if (candidates.empty()) {
			failedChild = child;
			return nullptr;
		}
		// Not reported as a failed child: it may well fit in another diathesis, with another
		// model.
		if (!attachBestChild(built, candidates))
			return nullptr;
	}
	built.RemoveLinksOfDroppedNodes(node);
	// Needs all children in place, with their final classes and values.
	calculateChildrenQualities(built, diathesis, children);
	return &built;
}

bool CDiathesisSearch::attachBestChild(CConstituentHypothesis& built, const CConstituentHypotheses& candidates) const
{
	const auto fits = [&](const CConstituentHypothesis* child) {
		// A child without a slot has no agreement to break.
		return child->SurfaceSlotRef == nullptr ||
		       child->SurfaceSlotRef->CheckFillerGrammarValue(child->Constituent->GrammarValue,
		                                                      built.Constituent->GrammarValue);
	};
	// Takes the first that fits, so the candidates must come best first.
	auto best = std::ranges::find_if(candidates, fits);
	if (best == candidates.end()) {
		if (!synthesizer.IsEmergencyMode())
			return false;
		// The best one although it doesn't agree, at the price of the emergency penalty.
		best = candidates.begin();
		built.AddQuality(&CHypothesisQuality::Emergency,
		                 built.QualityCalculator.Parameters().EmergencyHypothesisPenalty);
	}
	built.AttachChild(**best);
	(*best)->Structure->CopyLinksTo(*built.Structure);
	return true;
}

// What was estimated before the children were settled. They are attached in the order of their numbers here.
void CDiathesisSearch::calculateChildrenQualities(CConstituentHypothesis& built,
                                                  const CChildDiathesisEvaluation& diathesis,
                                                  std::span<const int> children) const
{
	const CConstituent& node = *built.Constituent;
	const CQualityCalculator& calculator = built.QualityCalculator;
	// Replaces the earlier value, whereas the qualities in the loop are added to what
	// cloneForDiathesis has put there.
	built.SetQuality(&CHypothesisQuality::LexicalClass,
	                 CClassChoiceEvaluator(node, built.Translations).CalculateChildrenQuality(*node.Class).Total());
	for (int i = 0; i < node.ChildCount(); ++i) {
		const CConstituent& child = node.GetChild(i);
		// The items keep the original numbering. If the children were attached as 2, 0, 1, the
		// first one here belongs to item 2.
		const CChildDiathesisVariant& item = *diathesis.Items[children[i]];
		built.AddQuality(&CHypothesisQuality::DiathesisChoice,
		                 RateDiathesisRestriction(calculator, item, *child.Class, child.GrammarValue));
		// Charged only for what nobody foresaw: neither the item nor the model was rare, but the
		// values finally settled are.
		if (item.Quality.RareAgreement == CQuality() && !diathesis.RarelyAgreeing.Contains(children[i]) &&
		    isRareAgreement(node.Children[i].SurfaceSlotRef, node.GrammarValue, child.GrammarValue))
			built.AddQuality(&CHypothesisQuality::Agreement, calculator.Parameters().RareTreeAgreementPenalty);
	}
}

} // namespace

CConstituentHypothesis* CConstituentHypothesis::SearchDiatheses() const { return CDiathesisSearch(*this).Run(); }

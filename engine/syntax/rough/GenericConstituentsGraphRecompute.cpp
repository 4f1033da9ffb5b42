// After the attachments: models are narrowed to what their constituents have used, and constituents to their models.

#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// What the live constituents of one model need of it, together.
struct CModelUsage {
	// United over the constituents, so that a model shared by several keeps whatever at least one
	// of them needs.
	CDynamicBitSet Classes;
	CGrammarValueSet GrammarValue;
	CDynamicBitSet FilledSlots;
	CDynamicBitSet SecondFilledSlots;
	CDynamicBitSet LeftConjunctRules;
	CDynamicBitSet RightConjunctRules;
	CDynamicBitSet RulesFurtherRight; // anywhere in the chains that they begin

	void Add(const CGenericConstituent& constituent)
	{
		Classes.Unite(constituent.LexicalClasses);
		GrammarValue.Unite(constituent.ChildGrammarValue);
		FilledSlots.Unite(constituent.FilledSlots);
		FilledSlots.Unite(constituent.SecondFilledSlots);
		// Slots filled by an ellipsis or from outside count as used too; without them the
		// narrowing would take them from the model.
		constituent.CollectEllipsisSlots(constituent.GrammarValue, FilledSlots);
		constituent.CollectExternallyFilledSlots(constituent.GrammarValue, FilledSlots);
		// Also kept apart from FilledSlots, because recomputeModels passes these alone to
		// CollectConjunctionSideSlots.
		SecondFilledSlots.Unite(constituent.SecondFilledSlots);
		LeftConjunctRules.Unite(constituent.LeftConjunctRules);
		RightConjunctRules.Unite(constituent.RightConjunctRules);
		// RulesFurtherRight is only ever intersected with ConjunctionRulesC, so for a model where
		// that set is empty the walk along the chain would change nothing.
		if (constituent.Model->ConjunctionRulesC.IsEmpty())
			return;
		// The second part of a double conjunction may come conjuncts later: "both the boy, the cat and the girl".
		CDynamicBitSet chain;
		constituent.CollectRightConjunctChain(chain);
		for (const int id : chain)
			RulesFurtherRight.Unite(constituent.Graph->GetConstituent(id).RightConjunctRules);
	}
};

class CModelUsages {
public:
	explicit CModelUsages(const CGenericConstituentsGraph& graph)
	{
		usages.reserve(graph.Models.size());
		// Dead constituents are left out, so a model that has only such ones gets no entry and
		// Find answers null for it.
		for (const CGenericConstituent* const constituent : graph.Constituents) {
			if (constituent->IsAlive())
				usages[constituent->Model].Add(*constituent);
		}
	}

	// None for a model without a live constituent.
	const CModelUsage* Find(const CGenericModel* model) const
	{
		const auto found = usages.find(model);
		return found != usages.end() ? &found->second : nullptr;
	}

private:
	CHashMap<const CGenericModel*, CModelUsage> usages;
};

// Keeps BeingProcessed raised while a model is narrowed and lowers it on every way out, the early
// return in narrowModelToUsage included. It sets false and does not restore an earlier value, so
// two scopes over one model must not be nested.
class CModelNarrowingScope {
public:
	explicit CModelNarrowingScope(CGenericModel& model) : model(model) { model.BeingProcessed = true; }
	~CModelNarrowingScope() { model.BeingProcessed = false; }
	CModelNarrowingScope(const CModelNarrowingScope&) = delete;
	CModelNarrowingScope& operator=(const CModelNarrowingScope&) = delete;

private:
	CGenericModel& model;
};

} // namespace

// By index, since a step may add constituents.
static void runRecomputeStep(CGenericConstituentsGraph& graph, void (CGenericConstituent::*step)())
{
	// The count is read again on each turn, so constituents that the step adds at the end get the
	// step as well.
	for (int id = 0; id < graph.ConstituentCount(); ++id)
		(graph.GetConstituent(id).*step)();
}

static void recomputeCoordination(CGenericConstituentsGraph& graph)
{
	runRecomputeStep(graph, &CGenericConstituent::RecheckLeftConjuncts);
	runRecomputeStep(graph, &CGenericConstituent::RestrictLeftConjunctRules);
	// One set is shared by all the starting points, so what one walk has recorded is known to the
	// next.
	CDynamicBitSet visited;
	for (int id = 0; id < graph.ConstituentCount(); ++id)
		graph.VisitDescendantsPostOrder(id, visited);
	graph.VisitAllPostOrder();
}

static void narrowModelToUsage(CGenericModel& model, const CModelUsage* usage)
{
	const CModelNarrowingScope narrowing(model);
	// Without a live constituent the model stays in the list and keeps its classes, but is left
	// with no grammar values and no filled slots.
	if (usage == nullptr) {
		const CGrammarCategoryTable& table = model.GrammarValue.GetCategoryTable();
		model.NarrowToClassesAndValue(model.ActiveClasses,
		                              CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None), {});
		return;
	}
	model.ConjunctionRulesA.Intersect(usage->LeftConjunctRules);
	// This set takes the rules from the whole chain to the right, while ConjunctionRulesB below
	// takes only those that the constituents hold themselves. With the direct rules here, a second
	// part that comes some conjuncts later would be lost.
	model.ConjunctionRulesC.Intersect(usage->RulesFurtherRight);
	model.ConjunctionRulesB.Intersect(usage->RightConjunctRules);
	model.NarrowToClassesAndValue(usage->Classes, usage->GrammarValue, usage->FilledSlots);
}

// The second round uses the same usage as the first. A model without usage passes in its own
// present grammar value, so that the emptied value is not widened again.
static void finishNarrowedModel(CGenericModel& model, const CModelUsage* usage)
{
	const CModelNarrowingScope narrowing(model);
	if (usage != nullptr)
		model.NarrowToClassesAndValue(usage->Classes, usage->GrammarValue, usage->FilledSlots);
	else
		model.NarrowToClassesAndValue(model.ActiveClasses, model.GrammarValue, {});
	model.UpdateAfterNarrowing();
}

// Twice: what the first round takes from the sentence as a whole rules out further forms.
static void recomputeModels(CGenericConstituentsGraph& graph)
{
	graph.RemoveUnusedExtraModels();
	// Collected once, before any model is narrowed, and used by both rounds. The entries are found
	// by the address of the model.
	const CModelUsages usages(graph);
	for (CGenericModel* const model : graph.Models)
		narrowModelToUsage(*model, usages.Find(model));
	// A loop of its own, so that every model has been through the first round before slots of
	// conjunction sides are collected.
	for (CGenericModel* const model : graph.Models) {
		if (const CModelUsage* const usage = usages.Find(model))
			model->CollectConjunctionSideSlots(usage->SecondFilledSlots);
		model->CollectRankedCommonConjunctionSlots();
	}

	graph.KeepConstituentConjunctionRules();
	// The order matters: CalculateSlotRuleSets tests the conditions of rules against the grammar
	// values of the graph, so these are collected anew from the narrowed models first. The second
	// round then runs with the new slot sets in place.
	graph.RecollectGrammarValues();
	graph.CalculateSlotRuleSets(CGenericConstituentsGraph::TActiveSlots::Collect);
	for (CGenericModel* const model : graph.Models)
		finishNarrowedModel(*model, usages.Find(model));
	graph.ControlCheckState.ClearCaches();
}

// Goes over all three lists in each of three passes: the roots of all models come first, then the
// common node set is built from them, and only then are the collocations refreshed. Doing all
// three for one list at a time would let the first list work with an incomplete node set.
static void recomputeCollocations(CGenericConstituentsGraph& graph)
{
	const std::array lists = {&graph.Models, &graph.ExtraModels, &graph.RequiredFillingModels};
	for (const auto* const models : lists)
		std::ranges::for_each(*models, &CGenericModel::RefreshCollocationRoots);
	graph.RuleNodeSet.clear();
	for (const auto* const models : lists)
		graph.CollectRuleNodes(*models);
	for (const auto* const models : lists)
		std::ranges::for_each(*models, &CGenericModel::RefreshCollocations);
}

static void recomputeLinks(CGenericConstituentsGraph& graph)
{
	// Done here and once more below, because the steps between them can take away fillers and
	// parents.
	runRecomputeStep(graph, &CGenericConstituent::RefreshCorelessConstituent);
	runRecomputeStep(graph, &CGenericConstituent::RecheckSlotFillers);
	runRecomputeStep(graph, &CGenericConstituent::LimitFillersPerSlot);
	runRecomputeStep(graph, &CGenericConstituent::LimitParents);
	runRecomputeStep(graph, &CGenericConstituent::FilterDominatedHomonym);
	// A range loop, unlike the steps: the two calls in it must not add constituents.
	for (CGenericConstituent* const constituent : graph.Constituents) {
		constituent->RestrictPositionFlags();
		constituent->RestrictLeftConjunctRules();
	}
	runRecomputeStep(graph, &CGenericConstituent::RefreshCorelessConstituent);
	runRecomputeStep(graph, &CGenericConstituent::ApplyUnfilledSlots);
}

// Coordination goes first, since models are narrowed to the conjunct rules that their constituents
// still hold. The constituents then take their grammar values from the narrowed models, and
// collocations and links are worked out on that basis. The check caches are cleared again at the
// end, as the links have changed since recomputeModels cleared them.
void CGenericConstituentsGraph::Recompute()
{
	recomputeCoordination(*this);
	recomputeModels(*this);
	runRecomputeStep(*this, &CGenericConstituent::RecomputeGrammarValue);
	recomputeCollocations(*this);
	recomputeLinks(*this);
	AddEmergencyGaps();
	ComputeCapitalizationClasses(TEnclosure::ByDescendants);
	ControlCheckState.ClearCaches();
}

void CGenericConstituentsGraph::PrepareRebuild()
{
	for (CGenericConstituent* const constituent : Constituents) {
		// Works for both kinds of table, each with its own code type. The stamps go in every
		// constituent, but candidates once turned down for their quality get the new code only
		// where the constituent has a core.
		const auto reopen = [&]<class TCode>(CCandidateTable<TCode>& table, TCode reopened) {
			table.ClearCheckStamps();
			if (constituent->HasCore())
				table.ReplaceCode(TCode::BelowQualityThreshold, reopened);
		};
		reopen(constituent->SlotFillerTable, TFillerCode::EllipsisFailed);
		// The conjunction table may be absent, while the table of slot fillers is always there.
		if (constituent->ConjunctionTable)
			reopen(*constituent->ConjunctionTable, TConjunctionCode::Reopened);
	}
}

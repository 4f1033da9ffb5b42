/*
 * Builds up to three candidates for the whole tree, each holding a model for every node, and
 * applies them to the tree in order of score until the strict filter accepts one. A single
 * recursion builds all three: each node starts its candidates, takes in those of its children,
 * which narrows its grammar value, and then finishes them. The nodes themselves aren't changed
 * before ApplyCandidate. If no candidate passes, the best one stays under the tolerant filter, and
 * if none could be built, each model is fitted without regard to its neighbours.
 */
#include "semantics/analysis/ModelAlternativeSearch.h"

#include "semantics/analysis/PreciseValueFilter.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// A model for a node, and one for each node below it.
struct CModelCandidate {
	// Counted once for each node whose model couldn't be fitted, and carried upwards with the
	// children's scores. Own forms worth 5 and children worth 7 then give 5 + 7 - 10240 = -10228.
	static constexpr CQuality UnfittedPenalty{-10240};

	CPreciseConstituent& Node;
	const CDynamicBitSet NodeClasses; // before any candidate was tried
	CPreciseModel Model;
	CGrammarValueSet GrammarValue;
	CQuality Score;
	CQuality ChildrenScore;
	bool IsUnfitted = false;
	CShortArray<const CModelCandidate*, 4> Children;

	// The grammar value is read from the member Model, which is declared before it and so already
	// built. The parameter has been moved from by then.
	CModelCandidate(CPreciseConstituent& node, CPreciseModel model)
		: Node(node), NodeClasses(node.LexicalClasses), Model(std::move(model)), GrammarValue(Model.GrammarValue)
	{
	}

	// False, and nothing changes, when the child is missing or doesn't agree.
	bool TakeChild(const CSurfaceSlotInstance& slot, const CModelCandidate* child)
	{
		// Narrows a copy, so a refused child leaves no trace and the caller can offer another one.
		CGrammarValueSet narrowed = GrammarValue;
		if (child == nullptr || !slot.FilterParentGrammarValueByFiller(child->GrammarValue, narrowed))
			return false;
		Children.push_back(child);
		GrammarValue = std::move(narrowed);
		ChildrenScore += child->Score;
		return true;
	}

	bool Finish()
	{
		// Brings the model down to what the children have left of the grammar value. Score is set
		// anew and not added to, so a candidate can be finished twice.
		if (!Model.IntersectGrammarValue(GrammarValue) || !Model.LexicalClasses.Intersects(NodeClasses))
			return false;
		GrammarValue = Model.GrammarValue;
		Score = Model.CalculateSyntFormsQuality() + ChildrenScore + (IsUnfitted ? UnfittedPenalty : CQuality());
		return true;
	}
};

// Any of them may be missing.
struct CModelCandidateTriple {
	CModelCandidate* BestOf; // as Fitted, but over the best candidate of each child that agrees
	CModelCandidate* Fitted; // parents choose first
	CModelCandidate* Own;    // children choose first

	// Those that are there, the best first and equal ones in this order.
	CShortArray<const CModelCandidate*, 3> Rank() const
	{
		CShortArray<const CModelCandidate*, 3> ranked;
		for (const CModelCandidate* const candidate : {BestOf, Fitted, Own}) {
			if (candidate != nullptr) {
				const auto isWorse = [candidate](const CModelCandidate* other) {
					return other->Score < candidate->Score;
				};
				// Goes in before the first one that is strictly worse. Scores of 5, 9 and 5 give
				// Fitted, BestOf, Own.
				ranked.insert(std::ranges::find_if(ranked, isWorse), candidate);
			}
		}
		return ranked;
	}
};

bool asksForAgreement(const CPreciseChildSlot& filled)
{
	const CAgreementRule* const rule = filled.GetSlot().GetAgreementRule();
	return rule != nullptr && !rule->IsEmpty();
}

CArray<CAgreementPair> getAgreeingChildren(const CPreciseConstituent& node)
{
	CArray<CAgreementPair> children;
	for (const CPreciseChildSlot& filled : node.Children) {
		if (asksForAgreement(filled))
			children.push_back({filled.Child().GrammarValue, filled.SurfaceSlot});
	}
	return children;
}

bool hasChoice(const CPreciseModel& model)
{
	// A negative result of GetSingleActiveForm on some paradigm level counts as a choice as well.
	return model.Lexemes.Count() > 1 || model.GrammarValueVariants.Count() > 1 ||
	       std::ranges::any_of(model.GenericModel->ParadigmLevels, [&](const CPreciseModel::CLevel& level) {
			   return model.GetSingleActiveForm(level) < 0;
		   });
}

class CModelCandidateBuilder {
public:
	explicit CModelCandidateBuilder(CModelAlternativeSearch::TFitModel fitModel) : fitModel(fitModel) {}

	// The candidates live as long as the builder.
	CModelCandidateTriple BuildCandidates(CPreciseConstituent& node, const CGrammarValueConstraintChain& fittedChain,
	                                      const CGrammarValueConstraintChain& ownChain)
	{
		auto [bestOf, fitted, own] = start(node, fittedChain);
		// Both values are saved before the loop, because TakeChild narrows them and may lead to a
		// candidate being dropped. Every child thus meets the same demands from above, whatever
		// its siblings took away.
		const CGrammarValueSet fittedValue = fitted->GrammarValue;
		const CGrammarValueSet ownValue = own->GrammarValue;
		CArray<CAgreementPair> ownChildren;
		for (const CPreciseChildSlot& filled : node.Children) {
			const CSurfaceSlotInstance& slot = *filled.SurfaceSlot;
			const CGrammarValueConstraintChain fittedAbove(fittedChain, fittedValue, slot);
			const CModelCandidateTriple child =
				BuildCandidates(filled.Child(), fittedAbove, CGrammarValueConstraintChain(ownChain, ownValue, slot));

			if (fitted != nullptr && !fitted->TakeChild(slot, child.Fitted))
				fitted = nullptr;
			if (own != nullptr && !own->TakeChild(slot, child.Own))
				own = nullptr;
			// If own is still there, it has just taken child.Own, so that can't be null here.
			if (own != nullptr && asksForAgreement(filled))
				ownChildren.push_back({child.Own->GrammarValue, &slot});
			if (bestOf != nullptr && !takeBestChild(*bestOf, slot, child, fittedAbove))
				bestOf = nullptr;
		}

		// The first finish narrows the model to what suits the children, and then the best forms
		// are chosen from the rest. That changes the model and sets IsUnfitted, so the second
		// finish below has to compute the score again.
		own = finish(own);
		if (own != nullptr)
			own->IsUnfitted = !fitModel(own->Model, ownChain, ownChildren);
		return {finish(bestOf), finish(fitted), finish(own)};
	}

private:
	const CModelAlternativeSearch::TFitModel fitModel;
	// Candidates point to each other while the recursion adds more. A deque doesn't move its
	// elements when it grows at the end, as a vector would.
	CDeque<CModelCandidate> candidates;

	CModelCandidateTriple start(CPreciseConstituent& node, const CGrammarValueConstraintChain& chain)
	{
		CPreciseModel model = *node.PreciseModel;
		const bool isFitted = fitModel(model, chain, getAgreeingChildren(node));
		CModelCandidate& fitted = candidates.emplace_back(node, std::move(model));
		fitted.IsUnfitted = !isFitted;
		// Copied before any child is taken, so BestOf and Fitted begin alike. Own begins with the
		// node's unfitted model.
		CModelCandidate& bestOf = candidates.emplace_back(fitted);
		return {&bestOf, &fitted, &candidates.emplace_back(node, *node.PreciseModel)};
	}

	static bool takeBestChild(CModelCandidate& parent, const CSurfaceSlotInstance& slot,
	                          const CModelCandidateTriple& child, const CGrammarValueConstraintChain& chain)
	{
		// Stops at the first candidate that the parent takes. The chain is asked as well because a
		// child's Own candidate was built under the unfitted values of its ancestors.
		return std::ranges::any_of(child.Rank(), [&](const CModelCandidate* candidate) {
			return chain.IsSatisfiedBy(candidate->GrammarValue) && parent.TakeChild(slot, candidate);
		});
	}

	static CModelCandidate* finish(CModelCandidate* candidate)
	{
		return candidate != nullptr && candidate->Finish() ? candidate : nullptr;
	}
};

// Nothing stays of what an earlier candidate has taken away. The models that nodes get belong to the heap.
void ApplyCandidate(const CModelCandidate& candidate)
{
	// The node gets a copy of the model, so the same candidate can be applied again later.
	candidate.Node.ReplaceModelWithValues(*new CPreciseModel(candidate.Model), candidate.Model.GrammarValue,
	                                      candidate.NodeClasses);
	for (const CModelCandidate* const child : candidate.Children)
		ApplyCandidate(*child);
}

void ResetEmptyCategories(CPreciseConstituent& node)
{
	CGrammarValueSet value = node.GrammarValue;
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	for (const TGrammarCategory category : table.GetCategories()) {
		if (!value.IsCategoryEmpty(category))
			continue;
		// An emptied category is opened to all its grammemes and then set to its default. Without
		// a default it stays fully open.
		value.SetCategoryFull(category);
		const TGrammeme defaultGrammeme = CGrammarCategory::Get(&table, category).GetDefaultGrammeme();
		if (defaultGrammeme != UndefinedGrammeme)
			value.SelectGrammeme(defaultGrammeme);
	}
	node.SetGrammarValue(value);
	for (const CPreciseChildSlot& filled : node.Children)
		ResetEmptyCategories(filled.Child());
}

} // namespace

bool CModelAlternativeSearch::IsSettled() const { return isSettled(*Structure.Root, {}); }

bool CModelAlternativeSearch::Run()
{
	CPreciseConstituent& root = *Structure.Root;
	// Comes before the candidates are built, since they start from the grammar values and lexical
	// classes that this filter leaves in the nodes.
	RunFilter(TCheckMode::Tolerant);

	CModelCandidateBuilder builder(FitModel);
	const CGrammarValueConstraintChain aboveRoot = {};
	const auto ranked = builder.BuildCandidates(root, aboveRoot, aboveRoot).Rank();
	for (const CModelCandidate* const candidate : ranked) {
		ApplyCandidate(*candidate);
		if (RunFilter(TCheckMode::Strict))
			return true;
	}

	if (ranked.empty()) {
		FitModelsAlone(root);
	} else {
		// The failed attempts have left the values of the last candidate in the tree, so the best
		// one is applied once more. Run still returns true in this case.
		ApplyCandidate(*ranked[0]);
		RunFilter(TCheckMode::Tolerant); // always passes
	}
	ResetEmptyCategories(root);
	return !ranked.empty();
}

bool CModelAlternativeSearch::isSettled(const CPreciseConstituent& node,
                                        const CGrammarValueConstraintChain& chain) const
{
	const CPreciseModel& model = *node.PreciseModel;
	if (node.GrammarValue != model.GrammarValue)
		return false;
	if (hasChoice(model)) {
		// Fits a copy and compares, so the question changes nothing in the tree. Models without a
		// choice skip this costly step.
		CPreciseModel fitted = model;
		if (!FitModel(fitted, chain, getAgreeingChildren(node)) || fitted.GrammarValue != model.GrammarValue ||
		    fitted.ActiveSyntForms != model.ActiveSyntForms)
			return false;
	}
	return std::ranges::all_of(node.Children, [&](const CPreciseChildSlot& filled) {
		return isSettled(filled.Child(), CGrammarValueConstraintChain(chain, node.GrammarValue, *filled.SurfaceSlot));
	});
}

bool CModelAlternativeSearch::RunFilter(TCheckMode mode) const
{
	const bool isTolerant = mode == TCheckMode::Tolerant;
	return FilterGrammarValues(
		Structure,
		{.Tolerant = isTolerant, .KeepFailedLinksOpen = isTolerant, .TreeMayContinueUpward = IsPartOfLargerTree});
}

void CModelAlternativeSearch::FitModelsAlone(CPreciseConstituent& node) const
{
	CPreciseModel model = *node.PreciseModel;
	FitModel(model, {}, {});
	// If the fitted model has no lexical class in common with the node, the node keeps the model
	// it has.
	if (model.LexicalClasses.Intersects(node.LexicalClasses))
		node.ReplaceModel(*new CPreciseModel(std::move(model)));
	for (const CPreciseChildSlot& filled : node.Children)
		FitModelsAlone(filled.Child());
}

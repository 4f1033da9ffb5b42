/*
 * Copies a tree recursively from its root and leaves a new constituent only the grammar values,
 * lexical classes and conjunctions that its place in the old tree permits. On the way down it is
 * narrowed by brackets, capitals, edges and conjuncts, before its children are rebuilt against its
 * value. On the way up its order, model and conjunctions are settled and it is evaluated. Places
 * and neighbours are read from the old tree, since the new one is unfinished until the recursion
 * returns. A strict run gives up at the first failed check; a tolerant one goes on after those
 * that pass through tolerate.
 */
#include "syntax/precise/TreeRebuilder.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/trees/TextMarkupChecker.h"
#include "syntax/word_order/OrderChecker.h"

namespace {

// Whether two neighbours are conjuncts that may have a child in common, and whether that may stand between them.
struct CChildSharing {
	bool IsPossible = false;
	bool IsPossibleBetween = false;
};

// The pair is named by its left slot, so callers pass slot - 1 for the neighbour before and slot
// for the one behind. An index outside the children yields no sharing, which spares them a test at
// either end.
CChildSharing findChildSharing(const CPreciseConstituent& parent, int pair)
{
	if (pair < 0 || pair + 1 >= parent.ChildCount() ||
	    parent.Children[pair].SurfaceSlot != parent.Children[pair + 1].SurfaceSlot)
		return {};
	CChildSharing sharing;
	for (const CConjunctionLinkModel* const conjunction : parent.Children[pair].ConjunctionWithNext) {
		const CConjunctionRule* const rule = conjunction->Rule;
		if (rule == nullptr)
			continue;
		for (const auto* const list : {&rule->GetAllowedCommonSlotRules(), &rule->GetRequiredCommonSlotRules()}) {
			for (const CConjunctionCommonSlotRule* const common : *list) {
				sharing.IsPossible |= rule->IsHomogeneous();
				sharing.IsPossibleBetween |= common->AllowsInnerDependents();
			}
		}
	}
	// The flag for a child between the two counts only along with the general one, which takes a
	// homogeneous rule with common slots.
	return sharing.IsPossible ? sharing : CChildSharing();
}

// Whether a conjunct beside the child of a slot has children on its far side, or anywhere if the rule allows that.
bool mayBorrowChild(const CPreciseConstituent& parent, int slot)
{
	// If the previous conjunct begins at 2 and its core at 3, something stands before that core
	// and may serve this conjunct too. If both are 2, only a child between the conjuncts could,
	// and that takes the rule's consent.
	if (const CChildSharing before = findChildSharing(parent, slot - 1); before.IsPossible) {
		const CPreciseConstituent& previous = parent.GetChild(slot - 1);
		if (before.IsPossibleBetween || previous.Begin < previous.CoreBegin)
			return true;
	}
	return findChildSharing(parent, slot).IsPossible &&
	       parent.GetChild(slot + 1).End > parent.GetChild(slot + 1).CoreEnd;
}

bool selectServiceDefault(CGrammarValueSet& value, TGrammarCategory CMainHeader::*category)
{
	return value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category));
}

// Away from the edge the grammeme is excluded rather than left open, so a value reserved for the
// edge can't survive in the middle.
bool narrowToEdge(CGrammarValueSet& value, TGrammeme edge, bool isAtEdge)
{
	return isAtEdge ? value.SelectGrammeme(edge) : value.ExcludeGrammeme(edge);
}

// Keeps what some rule allows for one of the two conjuncts. False, and nothing changes, when none allows anything.
bool narrowByConjunctionRules(CGrammarValueSet& value, const CConjunctionLinkModels& conjunctions,
                              bool (CConjunctionRule::*filter)(CGrammarValueSet&) const)
{
	const bool isCoordinated = !conjunctions.empty() && conjunctions.back()->Rule != nullptr;
	if (!isCoordinated)
		return true;
	// The links are alternatives: each narrows a copy of its own, and the union of the survivors
	// is kept. Applied in turn to one value, they would leave only what all of them allow.
	CGrammarValueSet allowed;
	for (const CConjunctionLinkModel* const conjunction : conjunctions) {
		if (CGrammarValueSet narrowed = value; (conjunction->Rule->*filter)(narrowed))
			allowed.Unite(narrowed);
	}
	if (allowed.IsNull())
		return false;
	value = std::move(allowed);
	return true;
}

// Gives it a model of its own for these classes and what is left of its value. False, and nothing changes, without one.
bool fitModelToClasses(CPreciseConstituent& fresh, const CDynamicBitSet& classes)
{
	if (classes == fresh.LexicalClasses && fresh.GrammarValue == fresh.PreciseModel->GrammarValue)
		return true;
	// The restrictions work on a copy, because the present model was taken over from the old
	// constituent. It is handed over only when all three have succeeded; otherwise it is destroyed
	// and the constituent stays as it was.
	auto model = std::make_unique<CPreciseModel>(*fresh.PreciseModel);
	if (!model->RestrictLexicalClasses(classes) || !model->KeepOrderRules(fresh.SyntacticFormsMask) ||
	    !model->IntersectGrammarValue(fresh.GrammarValue))
		return false;
	fresh.ReplaceModel(*model.release());
	return true;
}

} // namespace

// Where a constituent other than the root hangs.
struct CTreeRebuilder::CPlace {
	const CPreciseConstituent& Parent; // in the old tree
	int Slot;
	// A reference, so whatever the checks of one child narrow in it also binds the siblings
	// rebuilt after it.
	CGrammarValueSet& ParentValue; // of the new parent
	bool MayBeCommonChild;         // of the parent and its conjuncts

	const CSurfaceSlotInstance& GetInstance() const { return *Parent.Children[Slot].SurfaceSlot; }
};

CTreeRebuilder::CTreeRebuilder(const CPreciseConstituent& root, const CBracketCheckContext& brackets,
                               TMarkedBrackets markedBrackets)
	: root(root), brackets(brackets), markedBrackets(markedBrackets)
{
	// Worked out once over the old tree, so lookups must use the source constituent as the key,
	// not the fresh one.
	CalculateTreeCapitalizations(brackets, root, capitalizations);
}

CPreciseConstituent* CTreeRebuilder::rebuild(const CPreciseConstituent& source, const CPlace* place) const
{
	Verify(source.IsOvert(), "a syntactic tree has a constituent that rough analysis didn't find");
	CPreciseConstituent& fresh = *CPreciseConstituent::ConstructWithModel(source, *source.PreciseModel);
	if (!applyBracketsAndCapitals(source, fresh) || (place != nullptr && !narrowToPlace(fresh, *place)) ||
	    !rebuildChildren(source, fresh, place))
		return nullptr;

	// So many children find room in the order only if it sees which of them are conjuncts.
	if (fresh.ChildCount() > COrderSide::MaxEntryCount)
		fresh.FilterConjunctionModels(source, CPreciseConstituent::TConjunctValues::Kept);

	using enum COrderChecker::TEmptyPlace;
	// A gap in the order is excused if the missing child may hang on a neighbouring conjunct,
	// which only the old parent can tell.
	const auto emptyPlace = place != nullptr && mayBorrowChild(place->Parent, place->Slot) ? Excused : Refused;
	// The model is fitted after the order check because it is cut to the forms mask and grammar
	// value as they stand by then.
	if (!tolerate(
			COrderChecker(*fresh.PreciseModel, fresh.GenericConstituent).FilterGrammarValues(fresh, emptyPlace)) ||
	    !tolerate(fitModel(fresh, place)))
		return nullptr;

	if (place != nullptr)
		checkMarkedBrackets(fresh, place->Parent);
	if (!tolerate(fresh.FilterConjunctionModels(source, CPreciseConstituent::TConjunctValues::Narrowed)))
		return nullptr;
	// This verdict isn't passed through tolerate; the mode goes into the check itself, and a
	// failure there ends even a tolerant rebuild of this constituent.
	return fresh.CheckAndEvaluate(brackets.Mode) ? &fresh : nullptr;
}

bool CTreeRebuilder::applyBracketsAndCapitals(const CPreciseConstituent& source, CPreciseConstituent& fresh) const
{
	if (const CConstructionSet* const admitted =
	        fresh.IsBracketed ? brackets.AdmittedConstructions.Find(&source) : nullptr)
		fresh.SetPossibleBracketedConstructions(*admitted);
	if (const CTextCapitalizations* const capitalization = capitalizations.Find(&source))
		fresh.SetCapitalization(*capitalization);
	// Returned without tolerate, so a value that the capitals rule out fails in both modes. A
	// tolerant parent then falls back on a clone of the old child, but for the root there is no
	// tree.
	return fresh.IsGrammarValueAdmissible(fresh.ParentCapitalization, fresh.GrammarValue);
}

// A tolerant run still tries every narrowing up to the last, which it skips: there the slot
// restricts neither the child's value nor the parent's.
bool CTreeRebuilder::narrowToPlace(CPreciseConstituent& fresh, const CPlace& place) const
{
	const CPreciseConstituent& parent = place.Parent;
	const CMainHeader& header = fresh.GetDictionary().Header();
	CGrammarValueSet& value = fresh.GrammarValue;
	return tolerate(narrowToEdge(value, header.LeftEdgeGrammeme, parent.HasAtLeftEdge(fresh))) &&
	       tolerate(narrowToEdge(value, header.RightEdgeGrammeme, parent.HasAtRightEdge(fresh))) &&
	       narrowByConjunctions(value, parent, place.Slot) &&
	       (place.MayBeCommonChild || tolerate(selectServiceDefault(value, &CMainHeader::CommonChildCategory))) &&
	       (isTolerant() || place.GetInstance().RestrictFillerAndParentGrammarValues(value, place.ParentValue));
}

// Of three conjuncts, the first gets the default for having no conjunction before it and is
// filtered as a head. The second is filtered as a conjunct and as a head and gets no default. The
// third is filtered as a conjunct and gets both defaults for having none behind it. A child
// outside any coordination gets all three.
bool CTreeRebuilder::narrowByConjunctions(CGrammarValueSet& value, const CPreciseConstituent& parent, int slot) const
{
	const bool followsConjunct = slot > 0 && parent.Children[slot - 1].HasConjunctionWithNext();
	const CConjunctionLinkModels& withNext = parent.Children[slot].ConjunctionWithNext;
	if (!followsConjunct && !tolerate(selectServiceDefault(value, &CMainHeader::NoConjunctionCategory)))
		return false;
	if (withNext.empty() && (!tolerate(selectServiceDefault(value, &CMainHeader::ConjunctionHeadCategory)) ||
	                         !tolerate(selectServiceDefault(value, &CMainHeader::DoubleConjunctionCategory))))
		return false;
	if (followsConjunct && !tolerate(narrowByConjunctionRules(value, parent.Children[slot - 1].ConjunctionWithNext,
	                                                          &CConjunctionRule::FilterConjunct)))
		return false;
	return tolerate(narrowByConjunctionRules(value, withNext, &CConjunctionRule::FilterHead));
}

bool CTreeRebuilder::rebuildChildren(const CPreciseConstituent& source, CPreciseConstituent& fresh,
                                     const CPlace* place) const
{
	const CChildSharing before = place != nullptr ? findChildSharing(place->Parent, place->Slot - 1) : CChildSharing();
	const CChildSharing after = place != nullptr ? findChildSharing(place->Parent, place->Slot) : CChildSharing();
	for (int slot = 0; slot < source.ChildCount(); ++slot) {
		const CPreciseConstituent& old = source.GetChild(slot);
		// With a core from 4 to 5, a child that ends by 4 may be shared with the next conjunct,
		// and one that begins at 5 or later with the previous one. If the rule lets a common child
		// stand between the conjuncts, the side doesn't matter.
		const bool mayBeCommon = after.IsPossibleBetween || (after.IsPossible && old.End <= source.CoreBegin) ||
		                         (before.IsPossible && old.Begin >= source.CoreEnd);
		const CPlace below{source, slot, fresh.GrammarValue, mayBeCommon};
		CPreciseConstituent* child = rebuild(old, &below);
		// The clone keeps the whole old subtree, so one hopeless branch doesn't cost the tree. It
		// must still agree with its parent below.
		if (child == nullptr && isTolerant())
			child = old.CloneSubtree();
		if (child == nullptr || !fresh.CheckChildAgreement(below.GetInstance(), *child, brackets.Mode))
			return false;
	}
	return true;
}

// Keeps the classes that its slot has a role for; a single one has been checked already.
bool CTreeRebuilder::fitModel(CPreciseConstituent& fresh, const CPlace* place)
{
	// The slot's check narrows this local copy; the constituent's own classes change only if a
	// model for the remaining ones is found.
	CDynamicBitSet classes = fresh.LexicalClasses;
	if (place != nullptr && classes.Count() > 1 &&
	    !place->Parent.CheckSlotFillerRestrictions(place->GetInstance(), *fresh.PreciseModel, classes))
		return false;
	return fitModelToClasses(fresh, classes);
}

// A constituent that goes against the brackets is only marked: the link to it pays for that.
void CTreeRebuilder::checkMarkedBrackets(CPreciseConstituent& fresh, const CPreciseConstituent& parent) const
{
	const auto markup = CTextMarkupChecker::Current();
	if (parent.GetMarkupUse(fresh) == CPreciseConstituent::TMarkupUse::Ignored ||
	    !markup.IsLinkAllowed(*parent.GenericConstituent, *fresh.GenericConstituent))
		return;
	if (markedBrackets == TMarkedBrackets::Strict && !markup.AreBracketsCompatible(parent, fresh))
		fresh.MatchesMarkup = false;
	// Done in both modes, unlike the check above: with an ellipsis it is a child of the
	// constituent that gets marked, not the constituent itself.
	if (fresh.HasEllipsisItems()) {
		if (const std::optional<int> slot = markup.FindBracketingChild(parent, fresh))
			fresh.GetChild(*slot).MatchesMarkup = false;
	}
}

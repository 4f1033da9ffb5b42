// Which capitals the brackets around a word explain, and what follows for its grammar value.

#include "syntax/collocations/BracketChecks.h"
#include "syntax/rough/CapitalGrammemes.h"
#include "syntax/rough/GenericConstituentsGraph.h"

using SembraEngine::TC_FirstCap;
using SembraEngine::TC_Normal;

// Works out which capitals the brackets around a word call for, and judges words and grammar
// values by that. The two Calculate functions walk down from the roots, one through a tree and one
// through a graph with shared children, and hand on a set of kinds with the position it holds
// from. A constituent gets what is left of the set at its core. IsGrammarValueAdmissible tests a
// value against such a set, while FindCapitalizedInternalWord reads ParentCapitalization, which
// must be set by then.
static constexpr CTextCapitalizations NoCapitalsCalledFor = {TC_Normal};

static CTextCapitalizations collectCapitalsOfSelectedConstructions(const CPreciseConstituent& brackets)
{
	CTextCapitalizations kinds;
	for (const CBracketedConstruction* const construction : GetSelectedConstructions(brackets))
		kinds.Add(construction->GetCapitalization());
	return kinds;
}

// What a constituent calls for in those inside of it.
static CTextCapitalizations findCapitalsOfContent(const CBracketCheckContext& context,
                                                  const CPreciseConstituent& brackets)
{
	CTextCapitalizations kinds;
	// The first source that exists decides: constructions admitted for this constituent, then
	// those it has selected, then what its core arc has recorded. With none of them the set stays
	// empty, which PassedTo takes as no demand at all, unlike a set with TC_Normal.
	if (const CConstructionSet* const admitted = context.AdmittedConstructions.Find(&brackets)) {
		const auto& constructions = brackets.GetDictionary().BracketedConstructions();
		admitted->ForEach([&](int number) { kinds.Add(constructions[number]->GetCapitalization()); });
	} else if (!brackets.GetBracketedConstructions().empty()) {
		kinds = collectCapitalsOfSelectedConstructions(brackets);
	} else if (const CGenericLexicalArc* const arc = brackets.GetCoreArc()) {
		kinds = arc->BracketedConstructionsCapitalization;
	}
	// A phrase that has a capital as a whole, like a name, shows it in its first word.
	if (kinds.Contains(TC_Normal) && AllowsOwnCapital(brackets.GrammarValue)) {
		kinds.Remove(TC_Normal);
		kinds.Add(TC_FirstCap);
	}
	return kinds;
}

namespace {

// The kinds of capitals that may be called for from a position on.
struct CCapitalsFrom {
	CTextCapitalizations Kinds;
	int Position;

	// A first capital doesn't reach beyond its word.
	CCapitalsFrom MovedTo(int position, const CLogCoordSystem& coords) const
	{
		CCapitalsFrom moved = {Kinds, position};
		// Ordinals tell whether both positions lie in one word: {TC_FirstCap} taken from word 3 to
		// word 4 becomes {TC_Normal}, while other kinds go along unchanged.
		if (Kinds.Contains(TC_FirstCap) &&
		    coords.GetPosition(Position).Ordinal != coords.GetPosition(position).Ordinal) {
			moved.Kinds.Remove(TC_FirstCap);
			moved.Kinds.Add(TC_Normal);
		}
		return moved;
	}

	// Inside of brackets there are at least as many capitals as these call for.
	CCapitalsFrom PassedTo(const CPreciseChildSlot& slot, const CPreciseConstituent& parent,
	                       const CBracketCheckContext& context) const
	{
		// The old position goes along, so a child left of the core can still take a first capital
		// that the core itself is too far away for.
		if (!slot.GetSlot().IsOfInternalClass())
			return *this;
		CCapitalsFrom inside = MovedTo(parent.CoreBegin, parent.GetLogCoords());
		const CTextCapitalizations own = findCapitalsOfContent(context, parent);
		if (!own.IsEmpty()) {
			// The mask keeps the bits from the lowest one of own upwards: with own 0b0100 and
			// 0b1001 from outside, 0b1000 survives and the result is 0b1100. An empty set must not
			// get here, as countr_zero would give the full width, by which a shift is undefined.
			const auto fromLeastOn = CTextCapitalizations::FromBits(~0u << std::countr_zero(own.Bits()));
			inside.Kinds = (inside.Kinds & fromLeastOn) | own;
		}
		return inside;
	}
};

} // namespace

static void setCapitalsOfTree(const CBracketCheckContext& context, const CPreciseConstituent& root, CCapitalsFrom above,
                              CParentCapitalizations& capitalizations)
{
	if (!root.IsOvert())
		return;
	capitalizations[&root] = above.MovedTo(root.CoreBegin, root.GetLogCoords()).Kinds;
	for (const CPreciseChildSlot& slot : root.Children)
		setCapitalsOfTree(context, slot.Child(), above.PassedTo(slot, root, context), capitalizations);
}

void CalculateTreeCapitalizations(const CBracketCheckContext& context, const CPreciseConstituent& root,
                                  CParentCapitalizations& capitalizations)
{
	setCapitalsOfTree(context, root, {NoCapitalsCalledFor, root.Begin}, capitalizations);
}

// The map has what holds at the begin of each constituent, which its children may share.
static void addCapitalsOfFamily(const CBracketCheckContext& context, const CPreciseConstituent& root,
                                CCapitalsFrom above, CParentCapitalizations& atBegins)
{
	if (!root.IsOvert())
		return;
	CCapitalsFrom own = above.MovedTo(root.Begin, root.GetLogCoords());
	CTextCapitalizations& known = atBegins[&root];
	// A shared constituent is reached in several ways. A visit that brings no new kind ends here,
	// and as the sets just grow, the walk comes to an end.
	if (known.ContainsAll(own.Kinds))
		return;
	own.Kinds = known = known | own.Kinds;
	for (const CPreciseChildSlot& slot : root.Children) {
		const CCapitalsFrom passed = own.PassedTo(slot, root, context);
		for (const CPreciseFillerLink& link : slot.Fillers())
			addCapitalsOfFamily(context, *link.Child, passed, atBegins);
	}
}

void CalculateParentCapitalizations(const CBracketCheckContext& context, std::span<CPreciseConstituent* const> roots,
                                    CParentCapitalizations& capitalizations)
{
	for (const CPreciseConstituent* const root : roots)
		addCapitalsOfFamily(context, *root, {NoCapitalsCalledFor, root->Begin}, capitalizations);
	// This waits for all roots, since a move to the core may drop a first capital that children
	// still take from the begin. The map should start empty: older entries would be merged and
	// moved as if they held for the begin.
	for (auto& [constituent, kinds] : capitalizations)
		kinds =
			CCapitalsFrom{kinds, constituent->Begin}.MovedTo(constituent->CoreBegin, constituent->GetLogCoords()).Kinds;
}

bool CPreciseConstituent::IsGrammarValueAdmissible(CTextCapitalizations capitalization, CGrammarValueSet& value) const
{
	const CGenericLexicalArc* const arc = GetCoreArc();
	if (IsCoreless() || arc == nullptr)
		return true;
	// RequireOwnCapital gets the value only when the surroundings call for no capital and the arc
	// doesn't allow lower case; otherwise the value stays as it is.
	if (!IsBracketed)
		return capitalization != NoCapitalsCalledFor || AllowsLowerCaseCapitalization(*arc) || RequireOwnCapital(value);
	const CTextCapitalizations kinds = collectCapitalsOfSelectedConstructions(*this);
	return kinds.IsEmpty() || NarrowByCapitalsInBrackets(*arc, kinds, value);
}

// False for a word that would have a capital if all words had one; only function words stay small then.
static bool examineCapitalOfWord(const CPreciseConstituent& word, bool& isFound)
{
	if (word.IsCoreless() || word.IsBracketed)
		return true;
	const CGenericLexicalArc* const arc = word.GetCoreArc();
	if (arc != nullptr) {
		const CLogCoordSystem& coords = word.GetLogCoords();
		if (arc->RightCompositePart && coords.GetPosition(word.CoreBegin).IsCompositeJoin)
			return true;
		// A word that can't have a capital speaks against capitals throughout, unless its family
		// has the flag, and even then if it begins a joined composite.
		if (!AllowsUpperCaseCapitalization(*arc)) {
			const bool beginsComposite = arc->LeftCompositePart && coords.GetPosition(word.CoreEnd).IsCompositeJoin;
			return word.GetGenericModel().Family->HasClassFlag100 && !beginsComposite;
		}
	}
	if ((arc == nullptr || !HasLemmaWithCapital(*arc)) && word.ParentCapitalization == NoCapitalsCalledFor)
		isFound = true;
	return true;
}

static bool examineCapitalsOfTree(const CPreciseConstituent& root, bool& isFound)
{
	return examineCapitalOfWord(root, isFound) &&
	       std::ranges::all_of(root.Children, [&](const CPreciseChildSlot& slot) {
			   // What inner brackets enclose is left to their own constructions, so just their
			   // other children are examined.
			   return (root.IsBracketed && slot.GetSlot().IsOfInternalClass()) ||
		              examineCapitalsOfTree(slot.Child(), isFound);
		   });
}

bool FindCapitalizedInternalWord(const CPreciseConstituent& brackets)
{
	bool isFound = false;
	for (const CPreciseChildSlot& slot : brackets.Children) {
		if (slot.GetSlot().IsOfInternalClass() && !examineCapitalsOfTree(slot.Child(), isFound))
			return false;
	}
	return isFound;
}

// The constituents of no width that stand for the cores of groups.

#include "dictionary/forms/Punctuator.h"
#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

static bool hasMembersAround(const CState& state, const CItem& group, int position)
{
	// A group without a centre passes at once. Otherwise each member that the text must have needs
	// a match on a side where it may stand, and a match that ends or begins exactly at the
	// position is enough. Other members can't fail the test.
	return group.GetCentre() < 0 || std::ranges::all_of(group.GetMembers(), [&](const CItem* member) {
			   const CDynamicBitSet& matches = state.MatchesOf(*member);
			   return !member->IsRequiredInText() ||
		              (member->CanBeLeft() && state.Graph.HasConstituentEndingAtOrBefore(matches, position)) ||
		              (member->CanBeRight() && state.Graph.HasConstituentBeginningAtOrAfter(matches, position));
		   });
}

// --- Hyphenoids. Sets of them hold ids plus one, so that "outside of any" is their first member.

static_assert(CGenericConstituent::NoConstituent == -1);

static CDynamicBitSet findHyphenoidsOfMatches(const CState& state, const CItem& member, int position)
{
	CDynamicBitSet hyphenoids;
	for (const int id : state.MatchesOf(member)) {
		const int hyphenoidId = state.Graph.GetConstituent(id).HyphenoidId;
		const auto encloses = [&](const CGenericConstituent& hyphenoid) {
			return hyphenoid.CoreBegin <= position && position <= hyphenoid.CoreEnd;
		};
		// Both edges of the hyphenoid's core count as inside. A match within a hyphenoid that does
		// not reach the position adds nothing, one in hyphenoid 7 around the position adds 8, and
		// one outside of any adds 0.
		if (hyphenoidId == CGenericConstituent::NoConstituent || encloses(state.Graph.GetConstituent(hyphenoidId)))
			hyphenoids.Add(hyphenoidId + 1);
	}
	return hyphenoids;
}

// A restored word belongs where all its obligatory members do; without such, where any member does.
static CDynamicBitSet FindControllers(const CState& state, const CItem& group, int position)
{
	if (!state.Graph.HasHyphenoidCopies)
		return CDynamicBitSet::Full(1);
	// Having no value differs from holding an empty set. Obligatory members with {0, 8} and {8}
	// agree on {8}, whereas {0} and {8} leave an empty set, which is returned as it is and stops
	// the restoring. The optional members decide only if no obligatory one is matched, since
	// unmatched members are skipped.
	std::optional<CDynamicBitSet> ofObligatory;
	CDynamicBitSet ofOptional;
	for (const CItem* const member : group.GetMembers()) {
		if (!state.IsMatched(*member))
			continue;
		const CDynamicBitSet hyphenoids = findHyphenoidsOfMatches(state, *member, position);
		if (!member->IsObligatory())
			ofOptional.Unite(hyphenoids);
		else if (ofObligatory)
			ofObligatory->Intersect(hyphenoids);
		else
			ofObligatory = hyphenoids;
	}
	return ofObligatory.value_or(ofOptional);
}

// --- New constituents

// A derivate means the same as the class that it is derived from.
static std::int32_t getMeaningOfWord(const CSemanticClass& lexicalClass)
{
	Verify(lexicalClass.IsLexical(), "a word has a class that is not lexical");
	return lexicalClass.GetType() == CSemanticClass::TType::Derivate ? lexicalClass.GetParentNumber()
	                                                                 : lexicalClass.GetNumber();
}

// A word is not restored beside one that says the same.
static bool HasSameClassConstituent(const CItem& group, const CGenericModel& model, int position, int hyphenoidId)
{
	const CLexeme* const lexeme = group.GetLexeme();
	// Without an ordinary lexeme there are no classes to compare, so nothing can block the word.
	if (lexeme == nullptr || lexeme->IsSpecial())
		return false;
	// The classes are narrowed on a copy, which leaves the model as it was. The binary search
	// relies on the lexical variants being sorted by number.
	CDynamicBitSet ownClasses = model.ActiveClasses;
	for (const int index : ownClasses) {
		if (!std::ranges::binary_search(lexeme->GetLexicalVariants(), model.GetClass(index).GetNumber()))
			ownClasses.Remove(index);
	}
	return std::ranges::any_of(model.GetGraph().Constituents, [&](const CGenericConstituent* word) {
		// Both sides are reduced to their meaning first: a derivate numbered 50 with parent 40
		// equals class 40 itself and any other derivate of 40.
		const auto isSame = [&](int index) {
			const std::int32_t meaning = getMeaningOfWord(word->Model->GetClass(index));
			return std::ranges::any_of(ownClasses,
			                           [&](int own) { return getMeaningOfWord(model.GetClass(own)) == meaning; });
		};
		// The word must touch the position with an edge of its core and share both paradigm and
		// hyphenoid. The same word inside another hyphenoid is therefore no obstacle.
		return (word->CoreBegin == position || word->CoreEnd == position) && word->HasCore() && !word->IsBracketed() &&
		       word->Model->Paradigm == model.Paradigm && word->HyphenoidId == hyphenoidId &&
		       std::ranges::any_of(word->LexicalClasses, isSame);
	});
}

static bool isRestoredAlready(const CState& state, const CGenericModel& model, int position)
{
	return std::ranges::any_of(state.PositionEllipsisConstituents.ValuesOf(position),
	                           [&](const CGenericConstituent* word) { return word->Model == &model; });
}

static const CGenericConstituent& addRestoredWord(CGenericModel& model, int position, int hyphenoidId)
{
	CGenericConstituentsGraph& graph = model.GetGraph();
	// The id is the count before the word is appended, so the word has to join the graph's list
	// before another one is made, or two would share an id.
	auto* const word = new CGenericConstituent(model, graph, graph.ConstituentCount(), position);
	word->HyphenoidId = hyphenoidId;
	if (hyphenoidId != CGenericConstituent::NoConstituent)
		word->HyphenoidGrammemes = GetPunctuatorSet(graph.Dictionary.Header().HyphenPunctuator);
	graph.Constituents.push_back(word);
	word->InitializeAdded();
	return *word;
}

static bool canStandForGroup(const CGenericConstituent& word, const CItem& group)
{
	return word.IsAlive() && group.CheckGrammarValue(word.GrammarValue);
}

static void RestoreConstituentsAt(CState& state, const CItem& group, int position, CDynamicBitSet& matches)
{
	if (!hasMembersAround(state, group, position))
		return;
	CDynamicBitSet similar;
	// Rivals recorded for this position change the rules below: only those very words may be taken
	// over, and no new one is made.
	for (const CSimilarItemMatch& rival : state.SimilarItemMatches.ValuesOf(&group)) {
		if (rival.Position == position)
			similar.Add(rival.ConstituentId);
	}
	// Words made earlier at this position, also for other groups, are reused if their model lists
	// this group and their grammar suits it.
	for (const CGenericConstituent* const word : state.PositionEllipsisConstituents.ValuesOf(position)) {
		if (IsModelOfItem(*word->Model, group) && canStandForGroup(*word, group) &&
		    (similar.IsEmpty() || similar.Contains(word->Id)))
			matches.Add(word->Id);
	}
	if (!similar.IsEmpty())
		return;

	const CDynamicBitSet hyphenoids = FindControllers(state, group, position);
	if (hyphenoids.IsEmpty())
		return;
	for (CGenericModel* const model : state.ItemEllipsisModels.ValuesOf(&group)) {
		// The model leaves the waiting list before the tests, so it is gone from there even if it
		// is then skipped.
		state.EllipsisModelBits.erase(model);
		// The test for an earlier word ignores hyphenoids and so has to stay outside the inner
		// loop. Inside, the word made for the first hyphenoid would keep the model from getting
		// one for the second.
		if (model->IsImpossible() || !IsModelOfItem(*model, group) || isRestoredAlready(state, *model, position))
			continue;
		for (const int member : hyphenoids) {
			const int hyphenoidId = member - 1;
			if (HasSameClassConstituent(group, *model, position, hyphenoidId))
				continue;
			const CGenericConstituent& word = addRestoredWord(*model, position, hyphenoidId);
			// Also if the group refuses it: another item may not, and the next build must not make it again.
			state.PositionEllipsisConstituents.Add(position, &word);
			if (canStandForGroup(word, group))
				matches.Add(word.Id);
		}
	}
}

bool RestoreItem(CState& state, const CItem& group)
{
	const CDynamicBitSet* const gaps = state.ItemFinalPositions.Find(&group);
	if (gaps == nullptr)
		return false;
	// A group that was handled before answers from its entry and restores nothing twice.
	if (state.IsMatched(group))
		return !state.MatchesOf(group).IsEmpty();
	const CItem* const partner = group.GetPartner();
	// A partner without matches is still acceptable if it has models left, as its word may yet
	// come from another template.
	if (partner != nullptr && state.MatchesOf(*partner).IsEmpty() && !state.ItemFinalModels.contains(partner))
		return false;

	// The entry is made before any word is, so a group that restores nothing still counts as
	// matched, with an empty set. The returns above leave no entry. Nothing called in the loop
	// adds to this map while the reference is in use.
	CDynamicBitSet& matches = state.ItemFinalConstituents[&group];
	for (const int position : *gaps)
		RestoreConstituentsAt(state, group, position, matches);
	return !matches.IsEmpty();
}

} // namespace RoughEllipsis

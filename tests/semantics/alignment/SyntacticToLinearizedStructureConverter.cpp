/*
 * Checks that the converter drops a link whose semantic slot is marked as ignored in alignment.
 * The fixture adds such a slot to the grammar, then a tree of a verb and a noun is built by hand,
 * converted, and the noun's word is searched for a parent link. Agent serves as the counterpart
 * that must keep its link.
 */
#include "semantics/alignment/SyntacticToLinearizedStructureConverter.h"

#include "dictionary/words/SemanticSlot.h"
#include "syntax/precise/HandMadeTrees.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

class SyntacticToLinearizedStructureConverter : public CHandMadeTreeTest {
protected:
	SyntacticToLinearizedStructureConverter()
	{
		grammar.SemanticSlots.Add({.Name = u"Bystander", .IsIgnoredInAlignment = true});
		// The slot must belong to Process and accept Being, or the verb would not offer it for
		// cat.
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Bystander", .Fillings = {{.Classes = {&grammar.Being}}}});
	}

	// Whether "cat" is linked to "sleeps" when it plays this role there.
	bool isLinkedAs(std::u16string_view role)
	{
		// The role has to be one of the verb's slots, as the search result is used without a
		// check. The syntactic slot is Subject for both roles, so the role alone can change the
		// outcome.
		CConstituent &verb = word("sleeps"), &noun = word("cat");
		const auto& roles = verb.GetFirstLexicalClass().GetSemanticSlots();
		const auto hasName = [&](const CSemanticSlot* one) { return GetDebugInfoOf(&one->GetInfo()).Name() == role; };
		verb.AppendChildSlot(slot(verb, u"Subject"),
		                     *new CPreciseFillerLink(noun, *std::ranges::find_if(roles, hasName)));

		CSyntacticToLinearizedStructureConverter converter;
		CConstituent* const root = &verb;
		converter.Convert(CSyntacticStructure(verb), {&root, 1});
		const LinearizedSemanticStructure::CWord* const found = converter.FindWord(noun);
		// False covers both a noun that got no word and a word that got no parent link.
		return found != nullptr && !found->ParentLinks().empty();
	}
};

TEST_F(SyntacticToLinearizedStructureConverter, LeavesOutRolesThatDoNotCount)
{
	read();
	EXPECT_TRUE(isLinkedAs(u"Agent"));
	EXPECT_FALSE(isLinkedAs(u"Bystander"));
}

} // namespace

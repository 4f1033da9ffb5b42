/*
 * Writes two collocation item templates, one empty and one with two children, and reads back what
 * was described. Items refer to each other by name in the description and by pointer once
 * compiled. Slots, categories and grammemes become numbers, so the expected values depend on the
 * order in which they were added. The last part looks a template up by its persistent identifier.
 */
#include "dictionary/expressions/CollocationItemTemplate.h"

#include "dictionary/file/ObjectLog.h"
#include "support/SmallGrammar.h"

namespace {

TEST(CollocationItemTemplate, TellsWhatWasWritten)
{
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;
	// Subject becomes slot 0 and Object slot 1; the semantic slots below get 0 for Agent and 1 for
	// Theme.
	for (const std::u16string name : {u"Subject", u"Object"})
		description.SurfaceSlots.Add({.Name = name});
	description.SemanticSlots.Add({.Name = u"Agent"});
	description.SemanticSlots.Add({.Name = u"Theme"});
	const auto plain = description.CollocationTemplates.Add({.Name = u"Anything"});
	// References may point either way: the root names a child described further down, and that
	// child's sibling names the root.
	const auto label =
		description.CollocationTemplates.Add({.Name = u"Phrase",
	                                          .Condition = u"Verb",
	                                          .AllowsFreeChildren = true,
	                                          .Children = {{.Name = u"First",
	                                                        .SurfaceSlots = {u"Object"},
	                                                        .SemanticSlots = {u"Theme"},
	                                                        .IsLinkedToNext = true,
	                                                        .ShownCategories = {{u"Case", u"Dative", u"to whom"},
	                                                                            {u"Number"},
	                                                                            {u"Gender", {}, u"of which kind"}},
	                                                        .ReferencedItem = u"Phrase"},
	                                                       {.Name = u"Second", .FollowsPrevious = true}},
	                                          .ReferencedItem = u"Second",
	                                          .Value28 = 63,
	                                          .Value30 = 65'000,
	                                          .Value32 = -7,
	                                          .Flag7 = true});
	const CCompiledDictionary& dictionary = grammar.Compile();
	const auto* const root = dictionary.Get<CCollocationItemTemplate>(label);
	// Children aren't counted among the templates; they are reached through their root.
	ASSERT_EQ(dictionary->CollocationItemTemplates().Count(), 2);
	EXPECT_EQ(dictionary->CollocationItemTemplates()[0], dictionary.Get<CCollocationItemTemplate>(plain));
	EXPECT_EQ(dictionary->CollocationItemTemplates()[1], root);
	ASSERT_EQ(root->GetChildren().Count(), 2);
	const CCollocationItemTemplate &first = *root->GetChildren()[0], &second = *root->GetChildren()[1];

	EXPECT_EQ(root->GetName(), u"Phrase");
	EXPECT_EQ(root->GetExpression()->ToText(), u"Verb");
	// An item without a condition has a null expression, so callers must check before using it.
	EXPECT_EQ(second.GetExpression(), nullptr);
	EXPECT_TRUE(root->IsRoot() && root->AllowsFreeChildren() && !first.IsRoot() && !first.AllowsFreeChildren());
	// Each child sets one of the two flags and must not report the other.
	EXPECT_TRUE(first.IsLinkedToNext() && !first.FollowsPrevious());
	EXPECT_TRUE(second.FollowsPrevious() && !second.IsLinkedToNext());
	// First lists Object and so refuses Subject. Second lists no slots, which means no
	// restriction, not that nothing fits.
	EXPECT_TRUE(first.AllowsSurfaceSlot(1) && !first.AllowsSurfaceSlot(0) && second.AllowsSurfaceSlot(0));
	EXPECT_TRUE(first.AllowsSemanticSlot(1) && !first.AllowsSemanticSlot(0));
	// The undefined semantic slot passes where no slots are listed and fails where some are.
	EXPECT_TRUE(second.AllowsSemanticSlot(UndefinedSemanticSlot) && !first.AllowsSemanticSlot(UndefinedSemanticSlot));

	EXPECT_EQ(root->GetReferencedItem(), &second);
	EXPECT_EQ(first.GetReferencedItem(), root);
	EXPECT_EQ(second.GetReferencedItem(), nullptr);
	// Categories, values and texts run in parallel, one entry for each shown category. A missing
	// value or text still keeps its place, so index 2 is Gender in all three: Number has neither,
	// and Gender has a text but no value.
	EXPECT_THAT(first.GetCategories(), testing::ElementsAre(grammar.Category(u"Case"), grammar.Category(u"Number"),
	                                                        grammar.Category(u"Gender")));
	EXPECT_THAT(first.GetValues(),
	            testing::ElementsAre(grammar.Grammeme(u"Dative"), UndefinedGrammeme, UndefinedGrammeme));
	EXPECT_EQ(first.GetText(0), u"to whom");
	EXPECT_EQ(first.GetText(1), u"");
	EXPECT_EQ(first.GetText(2), u"of which kind");
	// Second shows no categories at all, and asking for its first text still gives an empty one.
	EXPECT_EQ(second.GetText(0), u"");
	EXPECT_EQ(root->GetTemplateValue28(), 63);
	// 65'000 is above 32'767, so it would come back changed from a signed 16-bit field, while the
	// -7 after it needs a signed one.
	EXPECT_EQ(root->GetTemplateValue30(), 65'000);
	EXPECT_EQ(root->GetTemplateValue32(), -7);
	EXPECT_TRUE(root->GetTemplateFlag7());

	// Whole templates are found by their persistent identifiers.
	const auto idOf = [](const CCollocationItemTemplate& item) { return GetDebugInfoOf(&item).TarvikId(); };
	TObjectId found = NoObjectId;
	EXPECT_TRUE(dictionary->FindCollocationItemTemplateByTarvikId(idOf(*root), found));
	EXPECT_EQ(found, GetObjectId(root, root));
	// A child has an identifier in its debug information too, but the search covers roots and
	// fails for it.
	EXPECT_FALSE(dictionary->FindCollocationItemTemplateByTarvikId(idOf(first), found));
}

} // namespace

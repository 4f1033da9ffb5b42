/*
 * Checks translations of nodes: how they are rated, which of them can stand side by side, how they
 * pass to copies of their nodes and how they are logged. The fixture makes them either from a
 * node's class or from a match of the collocation "old cat", and gives them a Russian class or the
 * collocation "phrase" as target. A translation with a target item can derive others for the
 * children of that item, and several tests compare such derived ones.
 */
#include "semantics/translations/Translation.h"

#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/translations/TranslationCoverage.h"
#include "semantics/translations/TranslationProjector.h"
#include "support/LogText.h"
#include "support/TranslatedMeanings.h"
#include "syntax/models/QualityCalculator.h"

namespace {

class Translation : public CTranslatedMeaningTest {
protected:
	// A root with one child, so a match takes two nodes: the cat first, then the word below it.
	const DictionaryWriter::CLabel oldCat = addCollocation(
		english, u"cat", {.Name = u"old cat", .Root = {.Children = {{.Classes = {&classOf(english, u"old")}}}}});
	// Its items differ in the slots that they ask for.
	enum TItem { Free, Attribute, Subject, Quality, Agent, AttributeQuality, AttributeAgent };
	// The children must stand in the order of TItem, because item() uses its values as indices.
	// Quality is 3, for example, and the child at 3 asks for the semantic slot Quality and no
	// surface slot.
	const DictionaryWriter::CLabel phrase =
		addCollocation(russian, u"cat",
	                   {.Name = u"phrase",
	                    .Root = {.Children = {{.Classes = {&russian.Property}, .Condition = u"Plural"},
	                                          {.SurfaceSlots = {u"Attribute"}},
	                                          {.SurfaceSlots = {u"Subject"}},
	                                          {.SemanticSlots = {u"Quality"}},
	                                          {.SemanticSlots = {u"Agent"}},
	                                          {.SurfaceSlots = {u"Attribute"}, .SemanticSlots = {u"Quality"}},
	                                          {.SurfaceSlots = {u"Attribute"}, .SemanticSlots = {u"Agent"}}}}});

	const CCollocationItem& item(TItem index) const { return rootOf(phrase, Russian).GetChildren()[index]; }
	// The class is found by its number in the target dictionary and dereferenced at once, so it
	// must exist there.
	const CSemanticClass& inRussian(const CClass& meaning) const { return *target().GetClass(meaning.Number); }
	CTranslation& ofClass(std::string_view node, const CClass& meaning)
	{
		auto& made = *new CTranslation((*tree)[node].ID, *(*tree)[node].Class);
		made.SetTargetClass(inRussian(meaning));
		return made;
	}
	CTranslation& ofOldCat(std::string_view cat, std::string_view old, const CClass& meaning)
	{
		auto& made = *new CTranslation(match(oldCat, {cat, old}));
		made.SetTargetClass(inRussian(meaning));
		return made;
	}
};

TEST_F(Translation, IsRatedByItsSourceItemsAndHandsThatOnToItsTargetItems)
{
	equivalents.Add(oldCat, {Russian, Collocation, u"phrase"});
	make("cat(old)");
	const CQualityCalculator& calculator = context.GetQualityCalculator(English);
	CTranslation translation(match(oldCat, {"cat", "old"}));
	// Without a target there is nothing to rate yet.
	EXPECT_EQ(translation.GetTotalQuality(), ImpossibleQuality);

	translation.SetTargetClass(inRussian(russian.Being));
	const CQuality unlisted = translation.GetTotalQuality();
	EXPECT_GT(unlisted, calculator.Parameters().MinTranslationQuality);
	// The class alone gets exactly the minimum, so the match of two items has to be rated above
	// it.
	EXPECT_EQ(ofClass("cat", russian.Being).GetTotalQuality(), calculator.Parameters().MinTranslationQuality);
	translation.SetTargetItem(rootOf(phrase, Russian));
	translation.QualityAdjustment = CQuality(5);
	const auto derived = translation.DeriveForTargetItem(item(Free), 0);
	// The phrase is listed as an equivalent of "old cat", which earns the bonus that the bare
	// class did not get. The adjustment is simply added on top.
	EXPECT_EQ(translation.GetTotalQuality(), unlisted + calculator.Parameters().UserTranslationBonus + CQuality(5));
	// A derived translation takes its quality from the one it was made from. It can't work one out
	// for itself, which is why CalculateQuality throws below.
	EXPECT_EQ(derived->GetTotalQuality(), translation.GetTotalQuality());
	EXPECT_EQ(derived->GetTargetClass(), &inRussian(russian.Property));
	EXPECT_EQ(derived->GetParentTargetItem(), translation.GetTargetItem());
	EXPECT_THROW(derived->CalculateQuality(), CInternalException);

	// The restriction comes from the condition "Plural" of the first child, so the translation of
	// the whole phrase has none.
	EXPECT_FALSE(translation.HasTargetGrammarRestriction());
	EXPECT_TRUE(derived->HasTargetGrammarRestriction());
	const TGrammeme grammeme = target().FindGrammemeByName(u"Singular");
	CGrammarValueSet singular = CGrammarValueSet::CreateUniversal(target(), CGrammarValueSet::TValues::None);
	singular.AddGrammeme(grammeme);
	CGrammarValueSet any = singular;
	any.AddGrammeme(target().FindGrammemeByName(u"Plural"));
	// The set is narrowed in place: singular and plural become plural alone. The result is false
	// when nothing would remain, as for the set that holds just the singular.
	EXPECT_TRUE(derived->RestrictGrammarValue(any));
	EXPECT_FALSE(any.AllowsGrammeme(grammeme));
	EXPECT_FALSE(derived->RestrictGrammarValue(singular));
}

TEST_F(Translation, SharesANodeWithOneOfARelatedClassThatCoversOtherWords)
{
	make("cat(old, old2)");
	const CTranslation& first = ofOldCat("cat", "old", russian.Being);
	// Both use the same cat but different words below it, and their classes are related. Each of
	// the next three lines breaks one of these conditions: an unrelated class, the same word
	// below, or no other word at all.
	EXPECT_TRUE(first.IsCompatibleWith(ofOldCat("cat", "old2", russian.Anything)));
	EXPECT_FALSE(first.IsCompatibleWith(ofOldCat("cat", "old2", russian.Process)));
	EXPECT_FALSE(first.IsCompatibleWith(ofOldCat("cat", "old", russian.Being)));
	EXPECT_FALSE(first.IsCompatibleWith(ofClass("cat", russian.Being)));
	// Both are derived from the same translation, so just the slots of their items can set them
	// apart. Attribute differs from Subject in the surface slot, and Quality from AttributeAgent
	// in the semantic one.
	const auto goTogether = [&](TItem a, TItem b) {
		return first.DeriveForTargetItem(item(a), a)->IsCompatibleWith(*first.DeriveForTargetItem(item(b), b));
	};
	EXPECT_TRUE(goTogether(Attribute, AttributeAgent));
	EXPECT_FALSE(goTogether(Attribute, Subject));
	EXPECT_FALSE(goTogether(Quality, AttributeAgent));
}

TEST_F(Translation, CoveragesOfOneNodeMustAgree)
{
	CConstituent* const node = make("cat").Root;
	const auto of = [&](TItem index) { return CTranslationCoverage{node, &item(index)}; };
	const CTranslationCoverage dropped = {.Constituent = node, .IsDropped = true};
	const CTranslationCoverage being = {.Constituent = node, .Class = &inRussian(russian.Being)};
	// Dropping a node goes with another drop or with a mere link to the root, but not with a
	// class. Related classes agree, and unrelated ones don't even when one side is linked. For
	// items a link does help: Attribute and Subject clash by themselves, yet agree once the second
	// is linked.
	const std::tuple<CTranslationCoverage, CTranslationCoverage, bool> cases[] = {
		{dropped, dropped, true},
		{dropped, being, false},
		{dropped, {.Constituent = node, .IsLinkedToRoot = true}, true},
		{being, {.Constituent = node, .Class = &inRussian(russian.Anything)}, true},
		{being, {.Constituent = node, .Class = &inRussian(russian.Process), .IsLinked = true}, false},
		{of(Free), of(AttributeAgent), true},
		{of(Attribute), of(Subject), false},
		{of(Attribute), {.Constituent = node, .Item = &item(Subject), .IsLinked = true}, true},
		{of(Attribute), of(Quality), true},
		{of(Attribute), of(Agent), false},
		{of(Quality), of(Agent), false},
		{of(Attribute), of(AttributeQuality), false},
		{of(AttributeQuality), of(AttributeQuality), true},
		{of(AttributeQuality), of(AttributeAgent), false},
	};
	// The row is taken by reference, since its number is worked out from its address.
	for (const auto& c : cases) {
		const auto& [a, b, expected] = c;
		EXPECT_EQ(a.IsCompatibleWith(b), expected) << "case " << &c - cases;
		// Agreement must not depend on which of the two is asked.
		EXPECT_EQ(b.IsCompatibleWith(a), expected) << "case " << &c - cases;
	}
}

TEST_F(Translation, IsProjectedOntoTheCopiesOfItsNodes)
{
	// Those with digits are copies.
	const struct {
		// Pairs after the bar join nodes of the tree. A match of the collocation passes to cat2
		// and old2 when cat2 is joined to cat, but nothing at all comes out when two such phrases
		// stand unjoined. If old2 and old are joined below one cat, the result is a single
		// translation that holds both as variants: "cat old2 old".
		std::string Tree;
		bool IsOfCollocation;
		std::string Projected;
	} cases[] = {
		{"sleep(cat(old), cat2, cat3)", false, "cat; cat2; cat3"},
		{"sleep(cat(old))", true, "cat old"},
		{"sleep(cat, old)", true, ""},
		{"sleep(cat2(old2), cat(old), cat3(old3)) | cat2+cat; cat+cat3", true, "cat2 old2; cat old; cat3 old3"},
		{"sleep(cat, cat2(old)) | cat+cat2", true, "cat2 old"},
		{"sleep(cat(old), cat2(old2))", true, ""},
		{"sleep(cat(old, old2)) | old2+old", true, "cat old2 old"},
	};
	for (const auto& c : cases) {
		make(c.Tree);
		CConstituentIdMap nodes;
		tree->Root->AddSubtreeToIdMap(nodes);
		CTranslationProjector::CCopyMap copies;
		tree->Root->ForEachInSubtree([&](const CConstituent& node) {
			// A copy is entered under the first three letters of its name, so cat2 belongs to cat
			// and old2 to old. This works because the words that have copies are three letters
			// long.
			if (const std::string name = tree->NameOf(&node); std::isdigit(name.back()))
				copies.Add((*tree)[name.substr(0, 3)].ID, node.ID);
		});
		CArray<CTranslation*> projected;
		CTranslationProjector(*tree, copies, nodes)
			.ProjectTranslations(
				std::array{c.IsOfCollocation ? &ofOldCat("cat", "old", russian.Being) : &ofClass("cat", russian.Being)},
				projected);
		std::string text;
		for (const CTranslation* const translation : projected) {
			// Each translation is written as its own node followed by the nodes matched below it,
			// with semicolons between translations.
			text += (text.empty() ? "" : "; ") + tree->NameOf(nodes.at(translation->GetConstituentID()));
			for (const CItemMatch* const below : translation->GetQualityItems()) {
				for (const CItemMatchVariant& variant : below->Variants)
					text += " " + tree->NameOf(nodes.at(variant.ConstituentID));
			}
		}
		EXPECT_EQ(text, c.Projected) << c.Tree;
	}
}

TEST_F(Translation, StandsInTheLogOfItsNode)
{
	CConstituent& cat = *make("cat(old)").Root;
	CTranslation& translation = ofOldCat("cat", "old", russian.Being);
	translation.SetTargetItem(rootOf(phrase, Russian));
	// One translation from a collocation and one from a class, because the log describes the two
	// with different fields.
	cat.Translations = {&translation, &ofClass("cat", russian.Being)};
	const CLogElement log = WriteToLog([&](CXmlLog& log) { WriteConstituent(log, cat); });
	const CLogElement* const list = log.Find("Translations");
	// Find gives null for a missing element, so the test has to stop here before the list is used.
	ASSERT_NE(list, nullptr);
	// The IDs are taken from the nodes, so the expected text does not depend on how they are
	// numbered.
	const std::string root = "Constituent(" + std::to_string(cat.ID) + ")";
	const std::string child = "Constituent(" + std::to_string(cat.GetChild(0).ID) + ")";
	EXPECT_EQ(list->Summary(),
	          "Translation[Translation: " + Utf8Str(translation.GetLabel()) +
	              "] { IsRoot=yes; SrcType=Collocation; DstType=Collocation; SrcCollocationItem=old cat; "
	              "DstCollocationItem=phrase; CItemMatch[old cat] { CItemMatchVariant[" +
	              root + "] { old cat=" + root + "; CItemMatch[old cat()] { old cat()=" + child +
	              " } } } }; Translation[Translation: cat -> Being(0.25)] { IsRoot=yes; SrcType=Class; DstType=Class; "
	              "DstClass=Being }");
}

} // namespace

/*
 * Builds collocations over a small class tree and checks what their items admit, how items are
 * linked into trees, and how classes lead to their collocations. The fixture supplies the classes
 * and slots; each test adds collocations, compiles the grammar, and then resolves labels through
 * Root or class descriptions through Class. Neither of these may be used before Compile. Expected
 * slot numbers come from the order in which the fixture adds the slots.
 */
#include "dictionary/expressions/Collocation.h"

#include "dictionary/words/SemanticClassIterator.h"
#include "support/SmallGrammar.h"

namespace {

using DictionaryWriter::CClassDescription;
using DictionaryWriter::CCollocationDescription;
using DictionaryWriter::CLabel;
using TKind = CCollocation::TKind;

class Collocation : public testing::Test {
protected:
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;
	// The members are initialized in this order, and later ones point to earlier ones: Thing is
	// the parent of Human, Human of boy and girl, boy of boyish. The references are kept while
	// more classes are added, so Add has to leave earlier descriptions where they are.
	CClassDescription& thing = description.Classes.Add({.Name = u"Thing"});
	CClassDescription& human = description.Classes.Add({.Name = u"Human", .Parent = &thing});
	CClassDescription& boy = addWord(u"boy", human);
	CClassDescription& boyish = addWord(u"boyish", boy, CClassDescription::TType::Derivate);
	CClassDescription& girl = addWord(u"girl", human);

	Collocation()
	{
		// Number is borrowed as the capitalization category. An item that requires capitalization
		// then refuses Singular and takes Plural.
		description.Header.CapitalizationCategory = description.Grammar.Category(u"Number");
		description.SemanticSlots.Add({.Name = u"Agent"});
		description.SemanticSlots.Add({.Name = u"Object"});
		// Subject gets number 0, Attribute 1 and Complement 2. An item limited to Attribute or
		// Complement also takes over their Genitive or Dative as a condition on the filler.
		description.SurfaceSlots.Add({.Name = u"Subject"});
		description.SurfaceSlots.Add({.Name = u"Attribute", .FillerCondition = u"Genitive"});
		description.SurfaceSlots.Add({.Name = u"Complement", .FillerCondition = u"Dative"});
	}
	CClassDescription& addWord(std::u16string name, CClassDescription& parent,
	                           CClassDescription::TType type = CClassDescription::TType::Lexical)
	{
		return description.Classes.Add({.Name = std::move(name), .Parent = &parent, .Type = type});
	}
	// The collocation is filed under boy, so a root that lists no classes of its own stands for
	// boy and refuses others, unlike a child without classes, which admits any.
	CLabel Add(DictionaryWriter::CCollocationItemDescription root, TKind kind = TKind::Collocation)
	{
		return description.Collocations.Add(boy, {.Name = u"Phrase", .Root = std::move(root), .Kind = kind});
	}
	const CCollocationItem& Root(CLabel label) const
	{
		return grammar.Dictionary().Get<CCollocation>(label)->GetRootItem();
	}
	const CSemanticClass& Class(const CClassDescription& c) const { return *grammar.Dictionary()->GetClass(c.Number); }
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Noun(), values); }
};

TEST_F(Collocation, Restrictions)
{
	const CLabel label = Add({.Children = {{},
	                                       {.Classes = {&human}, .SurfaceSlots = {u"Attribute"}},
	                                       {.Classes = {&girl, &boy},
	                                        .SurfaceSlots = {u"Attribute", u"Complement"},
	                                        .SemanticSlots = {u"Object"},
	                                        .RequiresCapitalization = true}}});
	grammar.Compile();
	const CCollocationItem& root = Root(label);
	const auto children = root.GetChildren();
	ASSERT_EQ(children.size(), 3);
	const CCollocationItem &any = children[0], &below = children[1], &listed = children[2];
	EXPECT_EQ(any.GetParent(), &root);
	EXPECT_EQ(root.GetParent(), nullptr);
	// Children, like the root itself, lead back to the collocation that owns them.
	for (const CCollocationItem* item : {&root, &any, &below, &listed})
		EXPECT_EQ(&item->GetCollocation(), grammar.Dictionary().Get<CCollocation>(label));

	struct CCase {
		const CCollocationItem& Item;
		bool AllowsThing, AllowsHuman, AllowsBoy, AllowsBoyish;
		bool AllowsSubject, AllowsAttribute, AllowsAgent, AllowsObject;
		bool AllowsDative, AllowsAccusative, AllowsSingular;
	} const cases[] = {
		{root, false, false, true, false, true, true, true, true, true, true, true},
		{any, true, true, true, true, true, true, true, true, true, true, true},
		{below, false, true, true, true, false, true, true, true, false, false, true},
		{listed, false, false, true, false, false, true, false, true, true, false, false},
	};
	// The set {0} asks about Subject alone and must agree with AllowsSurfaceSlot(0). The set {0,
	// 1} passes for all four items because each of them allows Attribute, and one allowed member
	// is enough.
	CDynamicBitSet subject, others;
	subject.Add(0);
	others.Add(0);
	others.Add(1);
	for (const CCase& c : cases) {
		// The distance from the start of the array is the number of the failing case.
		SCOPED_TRACE(&c - cases);
		EXPECT_EQ(c.Item.AllowsClass(Class(thing)), c.AllowsThing);
		EXPECT_EQ(c.Item.AllowsClass(Class(human)), c.AllowsHuman);
		EXPECT_EQ(c.Item.AllowsClass(Class(boy)), c.AllowsBoy);
		EXPECT_EQ(c.Item.AllowsClass(Class(boyish)), c.AllowsBoyish);
		EXPECT_EQ(c.Item.AllowsSurfaceSlot(0), c.AllowsSubject);
		EXPECT_EQ(c.Item.AllowsSurfaceSlot(1), c.AllowsAttribute);
		EXPECT_EQ(c.Item.AllowsAnySurfaceSlot(subject), c.AllowsSubject);
		EXPECT_TRUE(c.Item.AllowsAnySurfaceSlot(others));
		EXPECT_EQ(c.Item.AllowsSemanticSlot(0), c.AllowsAgent);
		EXPECT_EQ(c.Item.AllowsSemanticSlot(1), c.AllowsObject);
		EXPECT_EQ(c.Item.CheckSlotGrammarValue(Set(u"Dative")), c.AllowsDative);
		EXPECT_EQ(c.Item.CheckSlotGrammarValue(Set(u"Accusative")), c.AllowsAccusative);
		EXPECT_EQ(c.Item.CheckRequiredGrammeme(Set(u"Singular")), c.AllowsSingular);
		EXPECT_TRUE(c.Item.CheckRequiredGrammeme(Set(u"Plural")));
	}
}

TEST_F(Collocation, TreesOfItems)
{
	description.Semantemes.AddCategory(u"Size", {{u"Big"}, {u"Small"}});
	// The link is given by name and becomes a pointer to the sibling. The root's additional and
	// forbidden items are kept in lists of their own, apart from its children.
	const CLabel tree = Add({.Semantemes = description.Semantemes.Semantemes({u"Big"}),
	                         .Children = {{.SurfaceSlots = {u"Subject", u"Attribute"},
	                                       .SemanticSlots = {u"Agent"},
	                                       .Children = {{.OwnWord = u"so"}},
	                                       .Name = u"first"},
	                                      {.Classes = {&girl, &boy},
	                                       .Children = {{}},
	                                       .LinkedItem = u"first",
	                                       .IsLinkClassReplicating = true,
	                                       .OwnClass = &girl,
	                                       .ReattachmentSlot = u"Object"}},
	                         .AdditionalChildren = {{.Classes = {&girl}}},
	                         .ForbiddenItems = {{.Classes = {&human}}, {}}});
	const CLabel free = Add({.Classes = {&girl, &boy}});
	const CLabel strict = Add({.AllowsFreeChildren = false});
	const CLabel general = Add({.Classes = {&human, &boy}});
	grammar.Compile();
	const CCollocationItem& root = Root(tree);
	// Two children and one grandchild under each make 4. The root, the additional child and the
	// forbidden items aren't counted.
	EXPECT_EQ(root.CountDescendants(), 4);
	EXPECT_EQ(Root(free).CountDescendants(), 0);
	const CCollocationItem &first = root.GetChildren()[0], &second = root.GetChildren()[1];
	EXPECT_EQ(first.GetChildren()[0].GetOwnWord(), u"so");
	EXPECT_EQ(second.GetLinkedItem(), &first);
	EXPECT_EQ(first.GetLinkedItem(), nullptr);
	// Both ends of the link report it, though GetLinkedItem leads just from the second item to the
	// first.
	EXPECT_TRUE(first.CreatesLink() && second.CreatesLink() && !first.GetParent()->CreatesLink());
	EXPECT_TRUE(second.IsLinkClassReplicating() && !first.IsLinkClassReplicating());
	EXPECT_EQ(second.GetOwnClass(), girl.Number);
	EXPECT_EQ(second.GetReattachmentSlot(), 1);
	EXPECT_EQ(first.GetOwnClass(), UndefinedClass);
	EXPECT_EQ(first.GetReattachmentSlot(), UndefinedSemanticSlot);
	EXPECT_EQ(root.GetSemantemes().size(), 1);
	EXPECT_TRUE(root.GetAdditionalChildren()[0].AllowsClass(Class(girl)));
	ASSERT_EQ(root.GetForbiddenItems().size(), 2);
	EXPECT_TRUE(root.GetForbiddenItems()[0].AllowsClass(Class(human)));

	// A root that lists nothing but words counts as lexical. Forbidding free children, as in
	// strict, or naming the wider class Human, as in general, is enough to lose that.
	EXPECT_TRUE(Root(free).IsLexicalOnly());
	for (const CCollocationItem* item : {&Root(strict), &Root(general), &first, &second, &*first.GetChildren().begin()})
		EXPECT_FALSE(item->IsLexicalOnly());

	EXPECT_EQ(Utf8Str(CCollocationItem::GetText(&root)), "Phrase");
	// A child's text is the collocation's name with the slots in brackets: the first surface slot,
	// dots for the further ones, then the semantic slot. An item without slots leaves the brackets
	// empty, and a null item gives an empty text.
	EXPECT_EQ(Utf8Str(CCollocationItem::GetText(&first)), "Phrase($Subject,...,Agent:)");
	EXPECT_EQ(Utf8Str(CCollocationItem::GetText(&second)), "Phrase()");
	EXPECT_EQ(Utf8Str(CCollocationItem::GetText(nullptr)), "");
}

TEST_F(Collocation, BelongToClasses)
{
	description.Collocations.AddSource({.Name = u"By hand"});
	description.Collocations.Add(thing, {.Name = u"General", .Root = {}});
	// Inheritance is switched on class by class. Both links are needed for boy to reach the
	// collocation of Thing through Human.
	human.InheritsCollocations = boy.InheritsCollocations = true;
	description.Collocations.Add(boy, {.Name = u"Special", .Root = {}, .Source = u"By hand"});
	description.Collocations.Add(boy, {.Name = u"Idiom", .Root = {}, .Kind = TKind::Idiom});
	// The term is added at boyish but belongs to Human, so it is found in two lists: the
	// collocations of boyish and the terms of Human.
	description.Collocations.Add(
		boyish, {.Name = u"Term", .Root = {}, .Kind = TKind::Term, .Class = &human, .IsOnRequest = true});
	grammar.Compile();

	CSemanticClassIterator iterator;
	ASSERT_TRUE(iterator.FindClassWithList(&Class(boy)));
	EXPECT_EQ(&iterator.GetClass(), &Class(boy));
	EXPECT_EQ(iterator.GetCollocations()[0]->GetSource(), 0);
	// Human is passed over on the way up, as its term isn't in its list of collocations. The
	// search ends at Thing, which has no parent.
	ASSERT_TRUE(iterator.FindNext());
	EXPECT_EQ(&iterator.GetClass(), &Class(thing));
	EXPECT_EQ(iterator.GetCollocations()[0]->GetSource(), CCollocation::NoSource);
	EXPECT_FALSE(iterator.FindNext());
	// Thing does have a collocation, but girl doesn't inherit, so the search stops at its own
	// empty list.
	EXPECT_FALSE(iterator.FindClassWithList(&Class(girl)));

	EXPECT_EQ(Class(boy).GetIdioms()[0]->GetKind(), TKind::Idiom);
	const CCollocation& term = *Class(human).GetTerms()[0];
	EXPECT_EQ(Class(boyish).GetCollocations()[0], &term); // analysis finds it at its word
	EXPECT_EQ(term.GetClass(), human.Number);
	EXPECT_TRUE(term.IsOnRequest());

	const TObjectId id = GetObjectId(&term, &term);
	TObjectId found;
	const std::int32_t toolId = grammar.Dictionary()->GetObjectTarvikId(id);
	// Terms have an identifier map of their own; the same identifier isn't found among the
	// collocations.
	EXPECT_TRUE(grammar.Dictionary()->FindByTarvikIdMap(toolId, found, TTarvikIdMap::Terms));
	EXPECT_EQ(found, id);
	EXPECT_FALSE(grammar.Dictionary()->FindByTarvikIdMap(toolId, found, TTarvikIdMap::Collocations));
}

} // namespace

/*
 * Tests ellipsis templates, rows of items that say what may be left out of a sentence and what
 * must stand around it. The fixture fills the header with the grammar categories that the items
 * rely on; each test describes templates, compiles the grammar and only then fetches the compiled
 * items by label. Some tests count obligatory items around a centre or up to a boundary, others
 * narrow grammar values in place by an item, its partner or a common child. The rest read names,
 * flags and order back from the dictionary.
 */
#include "dictionary/rules/EllipsisTemplate.h"

#include "dictionary/rules/CommonChild.h"
#include "support/SmallGrammar.h"

namespace {

using DictionaryWriter::CEllipsisItemDescription;
using DictionaryWriter::CLabel;

// Categories with a part of their own have two values; the second, whose name ends in "Mark", is what they stand for.
class EllipsisTemplate : public testing::Test {
protected:
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;

	EllipsisTemplate()
	{
		CMainHeader& header = description.Header;
		const auto add = [&](const std::u16string& name) {
			return description.Grammar.AddCategory({name,
			                                        TGrammarCategoryKind::UniversalSyntactic,
			                                        {name + u"Other", name + u"Mark"},
			                                        name + u"Mark",
			                                        false});
		};
		// The categories are made in the constructor, so they are in the header before any test
		// compiles the grammar.
		header.NoConjunctionCategory = add(u"Single");
		header.ConjunctionHeadCategory = add(u"Head");
		header.DoubleConjunctionCategory = add(u"Double");
		header.ControlCategory = add(u"Control");
		header.CommonChildCategory = add(u"Common");
		header.PresenceCategory = add(u"Presence");
		header.FilledSlotCategory = add(u"Filled");
		// This category has no header field of its own; its two values do. SideOther stands for a
		// left child and SideMark for a right one, which explains the expected texts further down.
		add(u"Side");
		header.LeftChildGrammeme = grammar.Grammeme(u"SideOther");
		header.RightChildGrammeme = grammar.Grammeme(u"SideMark");
	}

	CLabel Add(std::vector<CEllipsisItemDescription> items)
	{
		// Every template added this way is called Gapping, so the tests tell them apart by label.
		return description.EllipsisTemplates.Add({.Name = u"Gapping", .Items = std::move(items)});
	}
	const CEllipsisTemplate& Get(CLabel label) const { return *grammar.Dictionary().Get<CEllipsisTemplate>(label); }
	// Values are read in the universal table, where a category that isn't mentioned stays open.
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Universal(), values); }
};

constexpr auto ConjunctNeeded = CEllipsisItemDescription::TConjunct::Needed;

TEST_F(EllipsisTemplate, GroupsCountWhatMustBeInTheText)
{
	// An item is obligatory unless it says otherwise, so needed is just the default item. An
	// ellipted one doesn't count within a group.
	const CEllipsisItemDescription word = {.IsObligatory = false}, needed, preferred = {.IsPreferred = true};
	const CEllipsisItemDescription ellipted = {.IsEllipted = true};
	const CEllipsisItemDescription pair = {.Members = {needed, word, needed}};
	const auto group = [](std::vector<CEllipsisItemDescription> members, int centre) {
		return CEllipsisItemDescription{.Members = std::move(members), .Centre = centre};
	};
	struct CCase {
		CEllipsisItemDescription Item;
		bool HasLeftPart, HasRightPart;
		int Before, After, Positions; // obligatory ones
		int LastAfter;                // the index of a member, -1 for none
	};
	// In the group with centre 1 and four members, member 0 is the one before, 2 and 3 are the two
	// after, and the centre itself isn't obligatory, which makes 3 positions with member 3 as the
	// last. Centre -1 leaves no left part, and centre 2 in a group of two leaves no right part. In
	// the last case each pair counts as 2, and the ellipted member 3 is passed over, so the last
	// one is 2. A single item always has one position.
	const std::vector<CCase> cases = {
		{word, true, true, 0, 0, 1, -1},
		{ellipted, true, true, 0, 0, 1, -1},
		{group({needed, word}, -1), false, true, 0, 0, 1, -1},
		{group({needed, word, needed, needed}, 1), true, true, 1, 2, 3, 3},
		{group({word, needed, word}, 0), false, true, 0, 1, 1, 1},
		{group({needed, word}, 2), true, false, 1, 0, 1, -1},
		{group({pair, ellipted, pair, ellipted}, 1), true, true, 2, 2, 4, 2},
	};
	std::vector<CEllipsisItemDescription> items;
	for (const CCase& c : cases)
		items.push_back(c.Item);
	// This group stays out of the cases because its preferred member comes before the centre,
	// which the loop below expects of none.
	items.push_back(group({preferred, word}, 1));
	const CLabel label = Add(items);
	grammar.Compile();
	const CObjectList<CEllipsisTemplateItem>& row = Get(label).GetItems();

	for (std::size_t i = 0; i < cases.size(); ++i) {
		SCOPED_TRACE(i);
		const CCase& c = cases[i];
		const CEllipsisTemplateItem& item = *row[static_cast<int>(i)];
		EXPECT_EQ(item.HasLeftPart(), c.HasLeftPart);
		EXPECT_EQ(item.HasRightPart(), c.HasRightPart);
		EXPECT_EQ(item.CountEllipsedBefore(), c.Before);
		EXPECT_EQ(item.HasEllipsedItemBefore(), c.Before > 0);
		EXPECT_EQ(item.CountEllipsedAfter(), c.After);
		EXPECT_EQ(item.HasEllipsedItemAfter(), c.After > 0);
		EXPECT_EQ(item.CountEllipsedPositions(), c.Positions);
		EXPECT_EQ(item.FindLastEllipsedMemberAfterCentre(), c.LastAfter < 0 ? nullptr : item.GetMembers()[c.LastAfter]);
		EXPECT_FALSE(item.HasFlaggedMemberBefore());
	}
	const CEllipsisTemplateItem& last = *row[static_cast<int>(cases.size())];
	EXPECT_TRUE(last.HasFlaggedMemberBefore());
	EXPECT_FALSE(last.HasFlaggedMemberAfter());
}

TEST_F(EllipsisTemplate, RowsHaveBoundaries)
{
	// Sides: l left only, r right only, b both, n none; a capital letter is obligatory.
	const auto row = [](std::string_view sides) {
		std::vector<CEllipsisItemDescription> items;
		for (const char side : sides) {
			// Setting bit 0x20 makes an ASCII letter small: 'N' is 0x4E and becomes 0x6E, 'n'. A
			// letter that changes was a capital, so its item is obligatory.
			const char lower = static_cast<char>(side | 0x20);
			items.push_back({.CanBeLeft = lower == 'l' || lower == 'b',
			                 .CanBeRight = lower == 'r' || lower == 'b',
			                 .IsObligatory = side != lower});
		}
		return items;
	};
	struct CCase {
		// UntilRight counts the obligatory items from a left item to the next one that can be
		// right, or to the end of the row; UntilLeft does the same the other way. In "lNrN" the
		// count from item 0 stops at r after one N, while in "lNNn" it runs to the end and gives
		// 2. An item that can't stand on the side in question gives -1.
		std::string_view Row;
		int Item;
		int UntilRight, UntilLeft;
	} const cases[] = {
		{"lNNn", 0, 2, -1}, {"lNrN", 0, 1, -1}, {"NNr", 2, -1, 2},
		{"NlNr", 3, -1, 1}, {"nNn", 0, -1, -1}, {"NbN", 1, 1, 1},
	};
	std::vector<CLabel> labels;
	for (const CCase& c : cases)
		labels.push_back(Add(row(c.Row)));

	const CEllipsisItemDescription verb = {.Name = u"verb", .Partner = u"gap", .NextConjunct = ConjunctNeeded};
	const CEllipsisItemDescription gap = {.Name = u"gap", .Partner = u"verb", .PreviousConjunct = ConjunctNeeded};
	// Partners must be direct neighbours in the same row. An item between them breaks this, and so
	// does a group around one of them.
	const CLabel neighbours = Add({verb, gap}), apart = Add({verb, {}, gap});
	const CLabel nested = Add({verb, {.Members = {gap}}});
	// An item that belongs to its partner is no boundary.
	const CLabel attached = Add({{}, {.PreviousConjunct = ConjunctNeeded}, {}});
	grammar.Compile();

	for (std::size_t i = 0; i < std::size(cases); ++i) {
		SCOPED_TRACE(cases[i].Row);
		const CEllipsisTemplateItem& item = *Get(labels[i]).GetItems()[cases[i].Item];
		EXPECT_EQ(item.CountEllipsedUntilRightBoundary(), cases[i].UntilRight);
		EXPECT_EQ(item.CountEllipsedUntilLeftBoundary(), cases[i].UntilLeft);
	}
	EXPECT_TRUE(Get(neighbours).GetItems()[1]->FollowsPartner());
	EXPECT_TRUE(Get(neighbours).GetItems()[0]->PrecedesPartner());
	EXPECT_FALSE(Get(neighbours).GetItems()[0]->FollowsPartner());
	EXPECT_FALSE(Get(apart).GetItems()[2]->FollowsPartner());
	EXPECT_FALSE(Get(apart).GetItems()[0]->PrecedesPartner());
	EXPECT_FALSE(Get(nested).GetItems()[0]->PrecedesPartner());
	// Item 1 could be on either side and would stop the count at 0. As it belongs to its partner,
	// it is counted instead, and item 2 is the boundary.
	EXPECT_EQ(Get(attached).GetItems()[0]->CountEllipsedUntilRightBoundary(), 1);
}

TEST_F(EllipsisTemplate, GrammarValuesOfItems)
{
	const auto& he = description.Lexemes.Add({.Lemma = u"he", .Grammemes = {grammar.Grammeme(u"Masculine")}});
	const CLabel label = Add({{.Condition = u"Noun", .CanBeLeft = false},
	                          {.CanBeRight = false},
	                          {.PreviousConjunct = ConjunctNeeded},
	                          {.NextConjunct = ConjunctNeeded},
	                          {.IsClassReplicating = true},
	                          {.Lexeme = &he}});
	// An item both tests and narrows a value. Item 0 can't be left, so "Noun Verb" loses Verb by
	// the condition and gains SideMark. Item 2 needs a conjunct before it and so excludes
	// SingleMark. Item 3 wants exactly one of HeadMark and DoubleMark: either one sets the other
	// category to its Other value, both together fail, and with neither known nothing is narrowed
	// yet.
	struct CCase {
		int Item;
		const char16_t* Value;
		const char* Filtered; // none: the value doesn't fit
	} const cases[] = {
		{0, u"Noun Verb", "Noun SideMark"},
		{0, u"Verb", nullptr},
		{0, u"SideOther", nullptr},
		{1, u"SideOther SideMark", "SideOther"},
		{1, u"SideMark", nullptr},
		{2, u"", "SingleOther"},
		{2, u"SingleMark", nullptr},
		{3, u"", ""},
		{3, u"HeadMark", "HeadMark DoubleOther"},
		{3, u"DoubleMark", "HeadOther DoubleMark"},
		{3, u"HeadMark DoubleMark", nullptr},
		{4, u"", "ControlOther"},
		{4, u"ControlMark", nullptr},
		{5, u"Masculine Feminine", "Masculine"},
		{5, u"Feminine", nullptr},
	};
	grammar.Compile();
	for (const CCase& c : cases) {
		SCOPED_TRACE(std::to_string(c.Item) + ": " + Utf8Str(c.Value));
		const CEllipsisTemplateItem& item = *Get(label).GetItems()[c.Item];
		CGrammarValueSet value = Set(c.Value);
		// The check comes first because the filter changes value; both must give the same verdict.
		EXPECT_EQ(item.CheckGrammarValue(value), c.Filtered != nullptr);
		EXPECT_EQ(item.FilterGrammarValue(value), c.Filtered != nullptr);
		// After a refusal the contents of value aren't looked at.
		if (c.Filtered != nullptr) {
			EXPECT_EQ(grammar.Text(value), c.Filtered);
		}
	}
	// Other tables than the universal one have defaults.
	const CEllipsisTemplateItem& masculine = *Get(label).GetItems()[5];
	EXPECT_TRUE(masculine.CheckGrammarValue(grammar.Set(grammar.Noun(), u"Masculine Feminine")));
	EXPECT_FALSE(masculine.CheckGrammarValue(grammar.Set(grammar.Noun(), u"Neuter")));
}

TEST_F(EllipsisTemplate, PartnersAgree)
{
	// Agreement in number is what carries Plural from one partner to the other below.
	const CLabel agreement = description.AgreementRules.Add(u"SameNumber", {{{{u"Number"}}}});
	description.SurfaceSlots.Add(
		{.Name = u"Subject", .Type = TSurfaceSlotType::Grammar, .FillerCondition = u"Nominative"});
	description.SurfaceSlots.Add({.Name = u"Object", .Type = TSurfaceSlotType::Lexical, .FillerCondition = u"Dative"});
	const CLabel label = Add({{.Name = u"verb", .Condition = u"Verb", .SurfaceSlots = {u"Subject"}},
	                          {.Partner = u"verb",
	                           .AgreementRule = agreement,
	                           .Condition = u"~Dative",
	                           .SurfaceSlots = {u"Object", u"Subject"},
	                           .SlotConditions = {u"Plural", u""}},
	                          {}});
	grammar.Compile();
	const CObjectList<CEllipsisTemplateItem>& items = Get(label).GetItems();
	const CEllipsisTemplateItem &verb = *items[0], &gap = *items[1], &other = *items[2];

	// The condition ~Dative takes Dative from the gap's value. The partner's own condition leaves
	// Verb of "Verb Noun", and the agreement rule adds the number, which gives "Verb Plural".
	CGrammarValueSet value = Set(u"Dative Genitive Plural"), partner = Set(u"Verb Noun");
	EXPECT_TRUE(gap.CheckGrammarValuePair(value, partner));
	EXPECT_TRUE(gap.RestrictGrammarValuePair(value, partner));
	EXPECT_EQ(grammar.Text(value), "Genitive Plural");
	EXPECT_EQ(grammar.Text(partner), "Verb Plural");
	// The call above has narrowed partner, so it is set anew; this time only the partner is to be
	// restricted.
	partner = Set(u"Verb Noun");
	EXPECT_TRUE(gap.RestrictPartnerGrammarValue(value, partner));
	EXPECT_EQ(grammar.Text(partner), "Verb Plural");
	// Singular disagrees with the Plural in value. The next two fail for another reason: Noun
	// doesn't meet the condition of the partner, verb.
	EXPECT_FALSE(gap.CheckGrammarValuePair(value, Set(u"Singular")));
	EXPECT_FALSE(gap.FilterGrammarValueByPartner(value, Set(u"Noun")));
	EXPECT_FALSE(gap.CheckPartnerGrammarValue(Set(u"Noun")));
	EXPECT_TRUE(other.CheckPartnerGrammarValue(Set(u"Noun"))) << "no partner";

	// Dative fits the filler condition of Object, which gap has and verb lacks. An item without
	// slots accepts any value.
	EXPECT_TRUE(gap.AcceptsGrammarValueInSomeSlot(Set(u"Dative")));
	EXPECT_FALSE(verb.AcceptsGrammarValueInSomeSlot(Set(u"Dative")));
	EXPECT_TRUE(other.AcceptsGrammarValueInSomeSlot(Set(u"Dative")));
	// The two items differ here by the lexical slot Object; Subject alone, a grammar slot, isn't
	// enough.
	EXPECT_TRUE(gap.HasSlotWithKindBits());
	EXPECT_FALSE(verb.HasSlotWithKindBits());
	// The slots were given as Object, Subject but come back by number, Subject being 0 as it was
	// added first. Their conditions move along: "Plural" was given first, for Object, and is now
	// at index 1, while the empty condition of Subject becomes a null pointer.
	EXPECT_THAT(gap.GetSurfaceSlots(), testing::ElementsAre(0, 1));
	EXPECT_EQ(gap.GetSlotExpressions()[0], nullptr);
	EXPECT_EQ(gap.GetSlotExpressions()[1]->ToText(), u"Plural");
}

TEST_F(EllipsisTemplate, TextAndNames)
{
	const auto& tea = description.Lexemes.Add({.Lemma = u"tea"});
	const auto& drink = description.Classes.Add({.Name = u"DRINK"});
	const CLabel label = Add({{.Lexeme = &tea},
	                          {.Classes = {&drink}, .Condition = u"~Plural"},
	                          {.PreviousConjunct = ConjunctNeeded, .IsObligatory = false, .IsRepeatable = true},
	                          {.IsRepeatable = true, .Members = {{}}}});
	grammar.Compile();
	// A lexeme is in single quotes, a class in double ones, and a condition in angle brackets. The
	// item that needs a conjunct before it is joined by & instead of a comma. Both last items are
	// repeatable, but only the obligatory group is shown with "new".
	EXPECT_EQ(Utf8Str(Get(label).ToString()), "{Gapping} 'tea', \"DRINK\"<~Plural> & ..., new [...]");

	const CSemanticDictionary& dictionary = *grammar.Dictionary();
	const TObjectId id = dictionary.EllipsisTemplates().Ids()[0];
	std::int32_t tarvikId;
	int index;
	// ASSERT is needed, as tarvikId and index have no value unless the call succeeds. They are
	// then used to find the way back to the same id.
	ASSERT_TRUE(dictionary.GetEllipsisTemplateTarvikIdAndIndex(id, tarvikId, index));
	TObjectId found;
	EXPECT_TRUE(dictionary.FindEllipsisTemplateByTarvikIdAndIndex(tarvikId, index, found));
	EXPECT_EQ(found, id);
	EXPECT_TRUE(dictionary.FindEllipsisTemplateByTarvikId(tarvikId, found));
	EXPECT_EQ(found, id);
}

TEST_F(EllipsisTemplate, EveryPropertyIsReadBack)
{
	using CItem = CEllipsisTemplateItem;
	const auto inSameSlot = CEllipsisItemDescription::TConjunct::NeededInSameSlot;
	const std::vector<CEllipsisItemDescription> items = {
		{.NeedsSameLexeme = true},      {.NeedsSameSlot = true}, {.PreviousConjunct = inSameSlot},
		{.NextConjunct = inSameSlot},   {.IsRepeatable = true},  {.IsSlotChild = true},
		{.NeedsBracketedParent = true}, {.IsEllipted = true},    {.Members = {{}}, .Punctuators = 0x8000'0001}};
	// The order matches items: property i is the one that item i sets.
	const auto properties = {&CItem::NeedsSameLexeme,
	                         &CItem::NeedsSameSlot,
	                         &CItem::NeedsPreviousConjunctInSameSlot,
	                         &CItem::NeedsNextConjunctInSameSlot,
	                         &CItem::IsRepeatable,
	                         &CItem::IsSlotChild,
	                         &CItem::NeedsBracketedParent,
	                         &CItem::IsEllipted,
	                         &CItem::IsGroup};
	const auto &man = description.Classes.Add({.Name = u"MAN"}), &dog = description.Classes.Add({.Name = u"DOG"});
	// Added before the other template and with classes in reverse, so that the order after
	// compiling can't come from the order of the calls by chance.
	const CLabel late = description.EllipsisTemplates.Add(
		{.Name = u"Late", .Items = {{.Classes = {&dog, &man}}}, .Level = 2, .ShouldUseInSynthesis = false});
	const CLabel early = Add(items);
	grammar.Compile();

	int index = 0;
	for (const auto property : properties) {
		for (int i = 0; i < std::ssize(items); ++i)
			EXPECT_EQ((Get(early).GetItems()[i]->*property)(), i == index) << index << " of " << i;
		++index;
	}
	// The lowest and the highest of 32 bits are set, so a loss at either end would show.
	EXPECT_EQ(Get(early).GetItems()[8]->GetPunctuators(), 0x8000'0001);
	EXPECT_TRUE(Get(early).ShouldUseInSynthesis() && !Get(late).ShouldUseInSynthesis());
	// Classes come back by number, with MAN first, although the item named DOG first.
	EXPECT_THAT(Get(late).GetItems()[0]->GetClasses(), testing::ElementsAre(man.Number, dog.Number));
	// Level 2 puts Late behind the template that was added after it.
	EXPECT_EQ(grammar.Dictionary()->EllipsisTemplates()[1], &Get(late));
	EXPECT_EQ(Get(late).GetName(), u"Late");
}

TEST_F(EllipsisTemplate, CommonChildren)
{
	// The categories Common and Filled are narrowed on both sides, Presence on the proform alone.
	// In the first case the proform takes FilledMark from the controller, and both get
	// CommonOther. PresenceMark is therefore refused on the proform but kept on the controller,
	// and FilledOther against FilledMark can't be brought together.
	struct CCase {
		const char16_t* Proform;
		const char16_t* Controller;
		const char* NarrowedProform; // none: they don't fit
		const char* NarrowedController;
	} const cases[] = {
		{u"", u"FilledMark", "CommonOther PresenceOther FilledMark", "CommonOther FilledMark"},
		{u"CommonMark", u"", nullptr, nullptr},
		{u"", u"CommonMark", nullptr, nullptr},
		{u"PresenceMark", u"", nullptr, nullptr},
		{u"FilledOther", u"FilledMark", nullptr, nullptr},
		{u"", u"PresenceMark", "CommonOther PresenceOther", "CommonOther PresenceMark"},
	};
	grammar.Compile();
	for (const CCase& c : cases) {
		// Both values are made anew for each case, and the check runs before the restriction,
		// because the latter narrows both in place.
		CGrammarValueSet proform = Set(c.Proform), controller = Set(c.Controller);
		EXPECT_EQ(CheckCommonChildGrammarValuePair(proform, controller), c.NarrowedProform != nullptr);
		EXPECT_EQ(RestrictCommonChildGrammarValuePair(proform, controller), c.NarrowedProform != nullptr);
		if (c.NarrowedProform != nullptr) {
			EXPECT_EQ(grammar.Text(proform), c.NarrowedProform);
			EXPECT_EQ(grammar.Text(controller), c.NarrowedController);
		}
	}
}

} // namespace

/*
 * Exercises sets of grammar values over different category tables: operations on one grammeme, on
 * one category, on a bit mask and on whole sets, then defaults, archives and output. Typically a
 * set is built from text, changed in place and turned back into text for comparison. In such texts
 * an unmentioned category is full, a minus marks the undefined value and ! a category without
 * values. Much turns on what happens when a table lacks a category or its undefined value, and on
 * whether a failed operation leaves the set as it was, which differs between methods.
 */
#include "dictionary/grammar_values/GrammarValueSet.h"

#include "foundation/XmlLog.h"
#include "support/SmallGrammar.h"
#include "support/XmlLogReader.h"

namespace {

using TValues = CGrammarValueSet::TValues;
using TUndefinedValue = CGrammarValueSet::TUndefinedValue;

class GrammarValueSet : public testing::Test {
protected:
	// Compiled once and shared by the suite, so a test must not change the grammar. The pointer is
	// null until this runs, which rules out the helpers below in static initialisers.
	static void SetUpTestSuite()
	{
		grammar = new CSmallGrammar;
		grammar->Compile();
	}
	static void TearDownTestSuite() { delete grammar; }

	static CGrammarValueSet Set(const CGrammarCategoryTable& table, std::u16string_view values)
	{
		return grammar->Set(table, values);
	}
	static std::string Text(const CGrammarValueSet& set) { return grammar->Text(set); }
	// Keeps the order of the names. The methods with Sorted in their name get the list as it is,
	// so name the grammemes in order.
	static std::vector<TGrammeme> Grammemes(std::initializer_list<std::u16string_view> names)
	{
		std::vector<TGrammeme> grammemes;
		for (const std::u16string_view name : names)
			grammemes.push_back(grammar->Grammeme(name));
		return grammemes;
	}

	static inline CSmallGrammar* grammar;
};

// A category inside one word, one that is longer, and one in a set whose copies share their words: all behave alike.
TEST_F(GrammarValueSet, OneGrammeme)
{
	const auto exclude = [](CGrammarValueSet& set, TGrammeme g) { return set.ExcludeGrammeme(g); };
	const auto select = [](CGrammarValueSet& set, TGrammeme g) { return set.SelectGrammeme(g); };
	const auto hasOthers = [](CGrammarValueSet& set, TGrammeme g) { return set.HasOtherValuesInCategory(g); };
	const auto add = [](CGrammarValueSet& set, TGrammeme g) { return set.AddGrammeme(g), true; };
	// Failure changes nothing in this table: excluding the last value or selecting an absent one
	// returns false and leaves the set alone. Excluding a value that isn't there succeeds. Where
	// the table lacks the category, the undefined value counts as present, so there are other
	// values besides Noun.
	struct CCase {
		std::function<bool(CGrammarValueSet&, TGrammeme)> Operation;
		const char16_t* Before;
		const char16_t* Grammeme;
		const char* After;
		bool Result;
	} const cases[] = {
		{exclude, u"Singular Plural", u"Plural", "Singular", true},
		{exclude, u"Singular -Number", u"Singular", "-Number", true},
		{exclude, u"Singular", u"Singular", "Singular", false}, // the last value stays
		{exclude, u"Singular", u"Plural", "Singular", true},
		{exclude, u"Singular", u"Noun", "Singular", true}, // not in the table: excluded already
		{select, u"Singular Plural -Number", u"Plural", "Plural", true},
		{select, u"Singular -Number", u"Plural", "Singular -Number", false},
		{select, u"Singular", u"Noun", "Singular", false},
		{hasOthers, u"Singular", u"Singular", "Singular", false},
		{hasOthers, u"Singular -Number", u"Singular", "Singular -Number", true},
		{hasOthers, u"Singular", u"Noun", "Singular", true},
		{add, u"Singular", u"Plural", "Singular Plural", true},
		{add, u"Singular", u"Noun", "Singular", true},

		{exclude, u"Place3 Place35", u"Place35", "Place3", true},
		{exclude, u"Place35 -Place", u"Place35", "-Place", true},
		{exclude, u"Place35", u"Place35", "Place35", false},
		{select, u"Place3 Place35 -Place", u"Place35", "Place35", true},
		{select, u"Place3 -Place", u"Place35", "Place3 -Place", false},
		{hasOthers, u"Place3 Place35", u"Place35", "Place3 Place35", true},
		{hasOthers, u"Place3", u"Place3", "Place3", false},
	};
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Before) + ", " + Utf8Str(c.Grammeme));
		for (const CGrammarCategoryTable* table : {&grammar->Noun(), &grammar->Universal()}) {
			// The universal table does have a part of speech, so the rows written for a missing
			// category wouldn't hold there. The view compares characters, not pointers.
			if (c.Grammeme == std::u16string_view(u"Noun") && table == &grammar->Universal())
				continue;
			CGrammarValueSet set = Set(*table, c.Before);
			// Made before the operation: if a write didn't detach shared words first, it would
			// show up in this copy.
			const CGrammarValueSet copy = set;
			EXPECT_EQ(c.Operation(set, grammar->Grammeme(c.Grammeme)), c.Result);
			EXPECT_EQ(Text(set), c.After);
			EXPECT_EQ(copy, Set(*table, c.Before)) << "a copy keeps its values";
		}
	}
	CGrammarValueSet null;
	EXPECT_THROW(null.AddGrammeme(0), CInternalException);
}

// What happens to one category where two sets meet; "defined" sets have no bit for the undefined value, a "verb" has no
// such category at all.
TEST_F(GrammarValueSet, OneCategoryOfTwoSets)
{
	const CGrammarCategoryTable* const noun = &grammar->Noun();
	const CGrammarCategoryTable* const defined = &grammar->Defined();
	const CGrammarCategoryTable* const verb = &grammar->Verb();
	// Copying, intersecting and comparing read a category that the other table lacks as the
	// undefined value: copying from a verb turns Place1 of a noun into -Place. Uniting and
	// containing pass it over, so Place1 stays Place1. A defined set can't store the undefined
	// value: copying -Place from a noun empties it to !Place, whereas copying from a verb leaves
	// it unchanged.
	struct CCase {
		const CGrammarCategoryTable* Table;
		const char16_t* Values;
		const CGrammarCategoryTable* OtherTable;
		const char16_t* OtherValues;
		const char* Copied;
		const char* United;
		const char* Intersected; // none: they share no value
		bool AreEqual;
		bool Contains;
	} const cases[] = {
		{noun, u"Place1 Place35", noun, u"Place35 -Place", "Place35 -Place", "Place1 Place35 -Place", "Place35", false,
	     false},
		{noun, u"Place1 Place35", noun, u"Place2", "Place2", "Place1 Place2 Place35", nullptr, false, false},
		{noun, u"Place1 Place35", noun, u"Place1 Place35", "Place1 Place35", "Place1 Place35", "Place1 Place35", true,
	     true},
		{noun, u"Place1 -Place", defined, u"Place1", "Place1", "Place1 -Place", "Place1", false, true},
		{noun, u"Place1", defined, u"Place1", "Place1", "Place1", "Place1", true, true},
		{defined, u"Place1", noun, u"Place1 -Place", "Place1", "Place1", "Place1", false, false},
		{defined, u"Place1", noun, u"-Place", "!Place", "Place1", nullptr, false, false},
		{noun, u"Place1 -Place", verb, u"", "-Place", "Place1 -Place", "-Place", false, true},
		{noun, u"-Place", verb, u"", "-Place", "-Place", "-Place", true, true},
		{noun, u"Place1", verb, u"", "-Place", "Place1", nullptr, false, true},
		{defined, u"Place1", verb, u"", "Place1", "Place1", nullptr, false, true},
		{verb, u"", noun, u"Place1 -Place", "", "", "", false, true},
		{verb, u"", noun, u"-Place", "", "", "", true, true},
		{verb, u"", noun, u"Place1", "", "", nullptr, false, false},
		{verb, u"", defined, u"Place1", "", "", nullptr, false, false},
		{verb, u"", verb, u"", "", "", "", true, true},
	};
	const TGrammarCategory place = grammar->Category(u"Place");
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Values) + " / " + Utf8Str(c.OtherValues));
		const CGrammarValueSet set = Set(*c.Table, c.Values);
		const CGrammarValueSet other = Set(*c.OtherTable, c.OtherValues);

		CGrammarValueSet copied = set;
		copied.CopyCategory(place, other);
		EXPECT_EQ(Text(copied), c.Copied);
		CGrammarValueSet united = set;
		united.UniteCategory(place, other);
		EXPECT_EQ(Text(united), c.United);
		CGrammarValueSet intersected = set;
		EXPECT_EQ(intersected.IntersectCategory(place, other), c.Intersected != nullptr);
		// A failed IntersectCategory must leave the set as it was, unlike
		// IntersectCheckingCategories, which keeps the emptied category.
		EXPECT_EQ(Text(intersected), c.Intersected != nullptr ? c.Intersected : Text(set));

		EXPECT_EQ(set.CategoriesIntersect(place, other), c.Intersected != nullptr);
		EXPECT_EQ(set.CategoriesEqual(place, other), c.AreEqual);
		EXPECT_EQ(set.CategoryContains(place, other), c.Contains);
	}
}

TEST_F(GrammarValueSet, OneCategoryAndAMask)
{
	// The last bit of a mask stands for the undefined value.
	struct CCase {
		const CGrammarCategoryTable* Table;
		const char16_t* Values;
		const char16_t* Category;
		// One bit for each value from the lowest up, then the undefined one. For Case 0b00010 is
		// Genitive, 0b00100 Dative and 0b10000 undefined. Place has 40 values, Place0 to Place39:
		// Place33 is bit 1 of the second word, and the undefined value is bit 8, as 32 + 8 = 40.
		std::uint32_t Mask[2];
		const char* Intersected;
		bool Intersects;
		const char* IntersectedIgnoringUndefined;
		bool IntersectsIgnoringUndefined;
		const char* Excluded;
		bool HasOthers;
	} const cases[] = {
		{&grammar->Noun(),
	     u"Genitive Dative -Case",
	     u"Case",
	     {0b10110},
	     "Genitive Dative -Case",
	     true,
	     "Genitive Dative -Case",
	     true,
	     "!Case",
	     false},
		{&grammar->Noun(),
	     u"Genitive Dative -Case",
	     u"Case",
	     {0b00010},
	     "Genitive",
	     true,
	     "Genitive -Case",
	     true,
	     "Dative -Case",
	     true},
		{&grammar->Noun(), u"Genitive -Case", u"Case", {0b10000}, "-Case", true, "-Case", false, "Genitive", true},
		{&grammar->Noun(), u"Place1 Place33", u"Place", {0, 0b10}, "Place33", true, "Place33", true, "Place1", true},
		{&grammar->Noun(), u"Place1 -Place", u"Place", {0, 1 << 8}, "-Place", true, "-Place", false, "Place1", true},
		{&grammar->Verb(), u"", u"Case", {0b10000}, "", true, "", false, "", false},
		{&grammar->Verb(), u"", u"Case", {0b01111}, "", false, "", false, "", true},
	};
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Values));
		const CGrammarValueSet set = Set(*c.Table, c.Values);
		const TGrammarCategory category = grammar->Category(c.Category);

		CGrammarValueSet changed = set;
		EXPECT_EQ(changed.IntersectCategoryWithBits(category, c.Mask, TUndefinedValue::Included), c.Intersects);
		EXPECT_EQ(Text(changed), c.Intersected);
		EXPECT_EQ(set.CategoryIntersectsBits(category, c.Mask, TUndefinedValue::Included), c.Intersects);

		// Ignored keeps the undefined value whatever the mask says and doesn't count it in the
		// result. With 0b00010, Genitive Dative -Case becomes Genitive -Case instead of Genitive;
		// with 0b10000, Genitive -Case becomes -Case and the call returns false although the set
		// has changed.
		changed = set;
		EXPECT_EQ(changed.IntersectCategoryWithBits(category, c.Mask, TUndefinedValue::Ignored),
		          c.IntersectsIgnoringUndefined);
		EXPECT_EQ(Text(changed), c.IntersectedIgnoringUndefined);
		EXPECT_EQ(set.CategoryIntersectsBits(category, c.Mask, TUndefinedValue::Ignored),
		          c.IntersectsIgnoringUndefined);

		changed = set;
		// Unlike ExcludeGrammeme this can take the last value: 0b10110 covers Genitive, Dative and
		// the undefined value and leaves !Case. The result tells whether something remains.
		EXPECT_EQ(changed.ExcludeCategoryBits(category, c.Mask), c.HasOthers);
		EXPECT_EQ(Text(changed), c.Excluded);
		EXPECT_EQ(set.CategoryHasValuesOutsideBits(category, c.Mask), c.HasOthers);
	}
}

TEST_F(GrammarValueSet, RestrictCategoryToGrammemes)
{
	// An empty list asks for the undefined value, and if that is missing the set stays unchanged.
	// With two grammemes the undefined value is kept beside those that match, and a failure leaves
	// the category empty. After false the set may therefore be intact or not.
	struct CCase {
		const char16_t* Values;
		std::vector<TGrammeme> Grammemes;
		const char* After;
		bool Result;
	} const cases[] = {
		{u"Nominative -Case", {}, "-Case", true},
		{u"Nominative", {}, "Nominative", false},
		{u"Nominative Dative", Grammemes({u"Dative"}), "Dative", true},
		{u"Nominative Dative -Case", Grammemes({u"Dative", u"Genitive"}), "Dative -Case", true},
		{u"Nominative", Grammemes({u"Dative", u"Genitive"}), "!Case", false},
	};
	for (const CCase& c : cases) {
		CGrammarValueSet set = Set(grammar->Noun(), c.Values);
		EXPECT_EQ(set.RestrictCategoryToGrammemes(grammar->Category(u"Case"), c.Grammemes), c.Result);
		EXPECT_EQ(Text(set), c.After);
	}
	CGrammarValueSet verb = Set(grammar->Verb(), u"");
	EXPECT_TRUE(verb.RestrictCategoryToGrammemes(grammar->Category(u"Case"), {}));
}

TEST_F(GrammarValueSet, WholeSets)
{
	const CGrammarValueSet null = {};
	for (const CGrammarCategoryTable* table : {&grammar->Noun(), &grammar->Universal()}) {
		const CGrammarValueSet a = Set(*table, u"Nominative Genitive Singular Place39");
		// Place isn't named and so is full here: the union has every place and its text leaves the
		// category out, while the intersection keeps Place39.
		const CGrammarValueSet b = Set(*table, u"Genitive Dative Singular Plural");

		EXPECT_EQ(Text(CGrammarValueSet::Union(a, b)), "Nominative Genitive Dative Singular Plural");
		EXPECT_EQ(Text(CGrammarValueSet::Intersection(a, b)), "Genitive Singular Place39");
		EXPECT_EQ(CGrammarValueSet::Union(null, b), b);
		EXPECT_EQ(CGrammarValueSet::Union(a, null), a);
		const CGrammarValueSet sets[] = {null, a, b, null};
		EXPECT_EQ(CGrammarValueSet::UnionOfArray(sets), CGrammarValueSet::Union(a, b));
		EXPECT_TRUE(CGrammarValueSet::UnionOfArray({}).IsNull());

		EXPECT_TRUE(a.Contains(CGrammarValueSet::Intersection(a, b)));
		EXPECT_FALSE(a.Contains(b));
		EXPECT_TRUE(a.Contains(null));
		EXPECT_FALSE(null.Contains(a));
		EXPECT_TRUE(null.Contains(null));

		CGrammarValueSet contradiction = a;
		// Returns false but still writes the result: Case is emptied while the other categories
		// are intersected as usual. A caller that needs the old values must keep a copy.
		EXPECT_FALSE(contradiction.IntersectCheckingCategories(Set(*table, u"Dative")));
		EXPECT_EQ(Text(contradiction), "!Case Singular Place39");
		EXPECT_TRUE(contradiction.HasEmptyCategory());
		CGrammarValueSet consistent = a;
		EXPECT_TRUE(consistent.IntersectCheckingCategories(b));
		EXPECT_EQ(consistent, CGrammarValueSet::Intersection(a, b));
		EXPECT_FALSE(consistent.HasEmptyCategory());

		CGrammarValueSet cleared = a;
		cleared.Clear();
		// A cleared set still belongs to its table and differs from a null one, though
		// IsNullOrClear is true of both.
		EXPECT_TRUE(cleared.IsNullOrClear());
		EXPECT_EQ(cleared, CGrammarValueSet::Create(*table, TValues::None));
		EXPECT_FALSE(a.IsNullOrClear());
		EXPECT_EQ(a.GetHashCode(), Set(*table, u"Nominative Genitive Singular Place39").GetHashCode());
	}
	EXPECT_EQ(null, CGrammarValueSet());
	EXPECT_TRUE(null.IsNullOrClear());
	EXPECT_NE(null, CGrammarValueSet::Create(grammar->Noun(), TValues::None));
	CGrammarValueSet noun = Set(grammar->Noun(), u"");
	EXPECT_THROW(noun.Unite(Set(grammar->Defined(), u"")), CInternalException);
}

TEST_F(GrammarValueSet, SetsOverDifferentTables)
{
	const CGrammarValueSet word = Set(grammar->Universal(), u"Verb Genitive -Number Place3 Topic69 Free");

	CGrammarValueSet noun = Set(grammar->Noun(), u"Dative Singular -Position");
	// Position is overwritten too: word leaves it open, so -Position becomes full and vanishes
	// from the text. Verb, Topic69 and Free are dropped, as the noun table has no category for
	// them.
	noun.CopyValuesFrom(word);
	EXPECT_EQ(Text(noun), "Genitive -Number Place3");
	noun = Set(grammar->Noun(), u"Dative Singular -Position");
	noun.CopyCategoriesOfKinds({TGrammarCategoryKind::Morphological}, word);
	EXPECT_EQ(Text(noun), "Genitive -Number -Position");
	noun = Set(grammar->Noun(), u"Dative Place1");
	noun.UniteByCategories(Set(grammar->Defined(), u"Genitive Singular Masculine Animate Attribute Place2"));
	EXPECT_EQ(Text(noun), "Genitive Dative Place1 Place2");
	// Here a category that the other table lacks adds the undefined value, whereas UniteCategory
	// passes it over. A set over the defined table has no room for that value, which is why the
	// same call throws at the end.
	noun.UniteByCategories(Set(grammar->Verb(), u""));
	EXPECT_EQ(Text(noun), "Genitive Dative -Case Place1 Place2 -Place");

	CGrammarValueSet wide = Set(grammar->Universal(), u"Dative Place5 Bound");
	wide.CopyCategoriesOfKinds({TGrammarCategoryKind::UniversalSyntactic, TGrammarCategoryKind::Idiomatic}, word);
	EXPECT_EQ(Text(wide), "Dative Place3 Topic69 Free");
	EXPECT_FALSE(wide.Agrees(word));
	EXPECT_TRUE(wide.AgreesInCategoriesOfKinds({TGrammarCategoryKind::Idiomatic}, word));
	EXPECT_FALSE(wide.IntersectCategoriesOfKinds({TGrammarCategoryKind::Morphological}, word));
	// Dative against Genitive kept the two apart. Full includes the undefined value, or -Number in
	// word would still disagree.
	wide.SetCategoriesOfKindsFull({TGrammarCategoryKind::Morphological});
	EXPECT_TRUE(wide.Agrees(word));

	CGrammarValueSet defined = Set(grammar->Defined(), u"");
	EXPECT_THROW(defined.UniteByCategories(Set(grammar->Verb(), u"")), CInternalException);
}

TEST_F(GrammarValueSet, SetsThatDifferInOneCategory)
{
	// Sets that differ in two categories can't be united without admitting combinations that
	// neither had: Nominative Singular with Dative Plural would bring in Nominative Plural. The
	// set must then stay as it was.
	struct CCase {
		const char16_t* A;
		const char16_t* B;
		const char* United; // none: they differ in more
	} const cases[] = {
		{u"Nominative Singular", u"Nominative Singular", "Nominative Singular"},
		{u"Nominative Singular", u"Dative Singular", "Nominative Dative Singular"},
		{u"Nominative Singular", u"Dative Plural", nullptr},
		{u"Nominative Topic1", u"Nominative Topic33", "Nominative Topic1 Topic33"},
		{u"Nominative Topic1", u"Nominative Topic66", nullptr}, // the word between is the same
		{u"Nominative Place1", u"Dative Place2", nullptr},
	};
	for (const CCase& c : cases) {
		CGrammarValueSet set = Set(grammar->Universal(), c.A);
		EXPECT_EQ(set.UniteIfOneCategoryDiffers(Set(grammar->Universal(), c.B)), c.United != nullptr);
		EXPECT_EQ(set, c.United != nullptr ? Set(grammar->Universal(), UnicodeStr(c.United))
		                                   : Set(grammar->Universal(), c.A));
	}

	const auto compact = [](std::initializer_list<const char16_t*> values) {
		CThinArray<CGrammarValueSet> sets;
		for (const char16_t* const value : values)
			sets.push_back(Set(grammar->Noun(), value));
		CompactGrammarValueSets(sets);
		std::vector<std::string> texts;
		for (const CGrammarValueSet& set : sets)
			texts.push_back(Text(set));
		return texts;
	};
	using testing::ElementsAre;
	EXPECT_THAT(compact({u"Nominative", u"Genitive", u"Dative"}), ElementsAre("Nominative Genitive Dative"));
	EXPECT_THAT(compact({u"Nominative"}), ElementsAre("Nominative"));
	// One round of merging isn't enough. The two nominatives join to Nominative Singular Plural
	// and the accusatives likewise; only then do the results differ in Case alone and can join as
	// well.
	EXPECT_THAT(compact({u"Nominative Singular", u"Accusative Plural", u"Nominative Plural", u"Accusative Singular"}),
	            ElementsAre("Nominative Accusative Singular Plural"));
	EXPECT_THAT(compact({u"Nominative Singular", u"Genitive Plural", u"Dative Singular"}),
	            ElementsAre("Nominative Dative Singular", "Genitive Plural"));
}

// Words name the values of their lexeme and class; every other value of these kinds is the default one.
TEST_F(GrammarValueSet, GrammemesWithDefaults)
{
	struct CCase {
		const char16_t* Values;
		std::vector<TGrammeme> Grammemes;
		const char* Selected; // none: something isn't allowed
		bool IsAllowed;
	};
	// These calls deal with Gender, whose default is Neuter. An empty list selects the default, so
	// Masculine Feminine fails for want of Neuter. Attribute is of another kind, which makes
	// selecting fail although the test allows it.
	const CCase lexemes[] = {
		{u"Singular Plural", Grammemes({u"Feminine"}), "Singular Plural Feminine", true},
		{u"Singular Plural", {}, "Singular Plural Neuter", true},
		{u"Masculine Feminine", {}, nullptr, false},
		{u"Masculine", Grammemes({u"Feminine"}), nullptr, false},
		{u"Singular Plural", Grammemes({u"Attribute"}), nullptr, true}, // only a test passes other kinds over
	};
	for (const CCase& c : lexemes) {
		CGrammarValueSet set = Set(grammar->Noun(), c.Values);
		EXPECT_EQ(set.AllowsGrammemesWithDefaults(grammar->Noun(), c.Grammemes), c.IsAllowed);
		EXPECT_EQ(set.SelectGrammemesWithDefaults(c.Grammemes), c.Selected != nullptr);
		if (c.Selected != nullptr) {
			EXPECT_EQ(Text(set), c.Selected);
		}
	}
	// Now it is Animacy, with Inanimate as the default. Plural is of another kind and is passed
	// over even when selecting, so a singular set accepts the list.
	const CCase classes[] = {
		{u"Singular", Grammemes({u"Plural", u"Animate"}), "Singular Animate", true},
		{u"Singular", {}, "Singular Inanimate", true},
		{u"Animate", {}, nullptr, false},
	};
	for (const CCase& c : classes) {
		CGrammarValueSet set = Set(grammar->Noun(), c.Values);
		EXPECT_EQ(set.AllowsSortedGrammemesWithDefaults(c.Grammemes), c.IsAllowed);
		EXPECT_EQ(set.SelectSortedGrammemesWithDefaults(c.Grammemes), c.Selected != nullptr);
		if (c.Selected != nullptr) {
			EXPECT_EQ(Text(set), c.Selected);
		}
	}
	CGrammarValueSet added = Set(grammar->Noun(), u"!Animacy");
	added.AddSortedGrammemesWithDefaults(Grammemes({u"Animate"}));
	EXPECT_EQ(Text(added), "Animate");

	CGrammarValueSet universal = Set(grammar->Universal(), u"");
	EXPECT_THROW(universal.SelectGrammemesWithDefaults({}), CInternalException);

	// Verb isn't in the noun table and is ignored. Gender and Animacy get their defaults, but
	// Position and Place, for which no grammeme is given, come out empty rather than full.
	EXPECT_EQ(Text(CGrammarValueSet::CreateFromGrammemes(grammar->Noun(), Grammemes({u"Verb", u"Dative", u"Plural"}))),
	          "Dative Plural Neuter Inanimate !Position !Place");
}

TEST_F(GrammarValueSet, Archives)
{
	const CGrammarValueSet sets[] = {Set(grammar->Universal(), u"Dative Topic66"), CGrammarValueSet(),
	                                 Set(grammar->Noun(), u"Plural")};
	CMemoryFile file;
	CArchive storing(file, TArchiveDirection::Storing);
	for (const CGrammarValueSet& set : sets)
		set.Store(storing);
	// Where a set would start, this puts the id that follows the noun table's. The check relies on
	// the order of objects in the small grammar: that id must not belong to a category table.
	storing.WriteValue<std::int32_t>(GetObjectId(&grammar->Noun(), &grammar->Noun()) + 1);
	storing.Close();

	file.Seek(0, TSeekFrom::Begin);
	CArchive loading(file, TArchiveDirection::Loading);
	for (const CGrammarValueSet& set : sets)
		EXPECT_EQ(CGrammarValueSet::Load(loading, *grammar->Dictionary()), set);
	EXPECT_THROW(CGrammarValueSet::Load(loading, *grammar->Dictionary()), CCheckException)
		<< "an object of another kind";
}

TEST_F(GrammarValueSet, TextAndLog)
{
	const CGrammarValueSet set = Set(grammar->Noun(), u"Nominative Dative Plural -Position !Place");
	// Gender and Animacy are full and left out; a set that is full throughout gives an empty text.
	EXPECT_EQ(Utf8Str(set.ToString()), "Nominative | Dative,  Plural,  ");
	EXPECT_EQ(Utf8Str(Set(grammar->Noun(), u"").ToString()), "");

	const CUnicodeString path = TempFile::New(u"log", u".bin");
	CXmlLog log(path);
	WriteGrammarValueSet(log, set, u"Filler");
	WriteGrammarValueSet(log, CGrammarValueSet(), u"Nothing");
	log.Close();
	const CXmlLogReader reader(path);
	// The reader has taken in the file by now, so it can go before the elements are looked at.
	TempFile::Delete(path);
	// The log shows the hash as a signed number.
	const std::string hash = std::to_string(static_cast<std::int32_t>(set.GetHashCode()));
	// The null set wrote nothing, not even an empty element.
	EXPECT_EQ(reader.Root().Children.size(), 1);
	// Here full classifying categories do appear, as FULL, and Position with its undefined value
	// looks the same as the empty Place.
	EXPECT_EQ(
		reader.Root().Children.front().Text(),
		"GrammarValueSet[Filler] { AttrLink Name=HashCode Value=" + hash +
			" IsPreview=1; Categories[Morphological] { AttrLink Name=Case Value=Nominative | Dative;"
			" AttrLink Name=Number Value=Plural; }; Categories[Classifying for lexeme] {"
			" AttrLink Name=Gender Value=FULL; }; Categories[Classifying for lexical class] {"
			" AttrLink Name=Animacy Value=FULL; }; Categories[Lexical syntactic] { AttrLink Name=Position Value=; };"
			" Categories[Universal syntactic] { AttrLink Name=Place Value=; }; }");
}

} // namespace

/*
 * Checks syntactic paradigms, their levels, forms and slots, and the debug log of these and of
 * classes and lexemes, against a small dictionary that is described in memory and then compiled.
 * The fixture's constructor fills the description with grammar, slots and classes; a test may
 * still change it, then calls compile() and reads the result through opened(), find(), paradigm(),
 * form() and lexeme(). The description stays in use after that, since some of these helpers take
 * class and grammeme numbers from it. GoogleTest builds a new fixture for each test, so one test's
 * changes do not reach another.
 */
#include "dictionary/forms/SyntParadigm.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "support/CompiledDictionary.h"
#include "support/LogText.h"

#include <regex>

using namespace DictionaryWriter;

namespace {

using TType = CClassDescription::TType;

// Cats sleep, dogs see them, and some are red.
class CSyntaxTest : public testing::Test {
protected:
	CDictionary description{1033};
	// Lets a test edit a class by name before compile(). The pointers are used after more classes
	// have been added, so this relies on Classes.Add leaving earlier descriptions where they are.
	std::map<std::string, CClassDescription*> classes;

	CSyntaxTest()
	{
		description.IsDraft = true;
		// The grammar has to come first, because addClass() and addWord() turn grammeme names into
		// grammemes through it at once.
		describeGrammar();
		describeSlots();
		describeClasses();
	}

	// Changes to the description belong before this call, as the tests read the dictionary built
	// here. Until it has run, opened() has no dictionary to dereference.
	void compile() { dictionary.emplace(description); }
	const CSemanticDictionary& opened() const { return **dictionary; }
	// A class keeps the number it got in the description, so that number finds it in the compiled
	// dictionary too. An unknown name throws std::out_of_range.
	const CSemanticClass& find(const std::string& name) const { return *opened().GetClass(classes.at(name)->Number); }
	// Numbers follow the order of addition: 0 is Nouns, 1 is Verbs, and a paradigm added by a test
	// comes after them as 2.
	const CSyntParadigm& paradigm(int number) const { return *opened().SyntParadigms()[number]; }

	// A parent must be added before its children, since classes.at() throws for a name it does not
	// hold. An empty parent makes a root class. Adding a name twice would leave the map pointing
	// at the later description.
	CClassDescription& addClass(const std::string& name, const std::string& parent, TType type,
	                            std::initializer_list<std::u16string_view> grammemes = {})
	{
		CClassDescription added = {.Name = std::u16string(UnicodeStr(name))};
		added.Parent = parent.empty() ? nullptr : classes.at(parent);
		added.Type = type;
		added.Grammemes = description.Grammar.Grammemes(grammemes);
		return *(classes[name] = &description.Classes.Add(std::move(added)));
	}
	void addWord(std::u16string_view lemma, std::initializer_list<std::u16string_view> grammemes,
	             std::initializer_list<std::string> meanings)
	{
		CLexemeDescription lexeme = {.Lemma = std::u16string(lemma)};
		lexeme.Grammemes = description.Grammar.Grammemes(grammemes);
		// Meanings are linked by pointer, so their classes must exist before the word does.
		for (const std::string& meaning : meanings)
			lexeme.LexicalVariants.push_back(classes.at(meaning));
		description.Lexemes.Add(std::move(lexeme));
	}

	// Writes a record that ends with the id of the added condition and returns its label. Tests
	// put such labels into the Idioms or Collocations of a class.
	CLabel addIdiom(std::u16string_view condition)
	{
		return description.Image.Add(CRecord().Int32(0).Int32(0).Int32(0).Id(description.Conditions.Add(condition)));
	}

	// Searches the lexical levels of Verbs alone, so it finds Voice, Clause and Idiom, and returns
	// null for a category such as Case.
	const CSyntParadigmLevel* level(std::u16string_view category) const
	{
		for (const CSyntParadigmLevel* found : paradigm(1).GetLexicalLevels()) {
			if (found->GetCategory() == description.Grammar.Category(category))
				return found;
		}
		return nullptr;
	}
	// Goes from the grammeme to its category, then to the level of that category, then to the
	// form: Passive leads to Voice and to the second form there. The grammeme must have a form in
	// a lexical level of Verbs; Plural, for one, has none.
	const CSyntForm& form(std::u16string_view grammeme) const
	{
		const TGrammeme number = description.Grammar.Grammeme(grammeme);
		const CSyntParadigmLevel& forms =
			*level(CGrammarCategory::Get(&paradigm(0), description.Grammar.CategoryOf(number)).GetName());
		return **std::ranges::find(forms, number, &CSyntForm::GetGrammeme);
	}
	// The only form of the Idiom level has no grammeme for form() to search by, so it is taken by
	// position.
	const CSyntForm& modifiers() const { return *(*level(u"Idiom"))[0]; }
	const CLexeme& lexeme(std::u16string_view lemma) const
	{
		CArray<const CLexeme*> found;
		opened().FindLexemesByText(lemma, found);
		return *found.at(0);
	}

	// The values of categories that are not open.
	static std::string textOf(const CGrammarValueSet& values)
	{
		std::string text;
		// Categories come in the order of the set's own table. Open ones are skipped, so a set
		// without restrictions gives an empty text.
		for (const TGrammarCategory category : values.GetCategoryTable().GetCategories()) {
			const CUnicodeString grammemes = values.GetCategoryText(category);
			if (!values.IsCategoryFull(category) && !grammemes.empty())
				text += (text.empty() ? "" : ", ") + Utf8Str(grammemes);
		}
		return text;
	}
	CGrammarValueSet universal(std::u16string_view condition = {})
	{
		CGrammarValueSet set = CGrammarValueSet::CreateUniversal(opened(), CGrammarValueSet::TValues::Defaults);
		// The condition is the name of one grammeme, not a list. If it cannot be selected, the
		// test is marked as failed but goes on with the returned set.
		EXPECT_TRUE(condition.empty() || set.SelectGrammeme(description.Grammar.Grammeme(condition)));
		return set;
	}

private:
	std::optional<CCompiledDictionary> dictionary;

	void describeGrammar()
	{
		using enum TGrammarCategoryKind;
		// The name after the list of grammemes is the default one, as Active is for Voice; Case
		// and Number have none. The order of the categories matters to the tests, because expected
		// texts such as "Noun, Nominative, Singular | Plural, Animate" follow it.
		CGrammar& grammar = description.Grammar;
		grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb", u"Adjective"}, u"Noun"});
		grammar.AddCategory({u"Case", Morphological, {u"Nominative", u"Accusative"}});
		grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});
		grammar.AddCategory({u"Animacy", ClassifyingForLexicalClass, {u"Inanimate", u"Animate"}, u"Inanimate"});
		grammar.AddCategory({u"Voice", LexicalSyntactic, {u"Active", u"Passive"}, u"Active"});
		grammar.AddCategory({u"Clause", UniversalSyntactic, {u"Main", u"Dependent"}, u"Main"});
		grammar.AddCategory({u"Idiom", Idiomatic, {u"Free", u"Bound"}, u"Free"});
	}

	void describeSlots()
	{
		// Slots inside a class are numbered along with the others: Agent is 0, Patient 1 and Topic
		// 2. SlotsOfForms expects these as bits.
		description.SemanticSlots.Add({.Name = u"Agent"});
		description.SemanticSlots.AddClass({.Name = u"Objects", .Slots = {{.Name = u"Patient"}, {.Name = u"Topic"}}});
		const CLabel agreement = description.AgreementRules.Add(u"Number", {{{.Categories = {u"Number"}}}});
		// Space becomes punctuator 0 and Comma 1. The slots below and PunctuatorsOfSlots use the
		// bare numbers, so this order must stay.
		description.Punctuators.Add({.Name = u"Space"});
		description.Punctuators.Add({.Name = u"Comma"});

		// Surface slots are numbered from Subject as 0 to Anything as 4, which is why the log
		// shows the conjunctable slots of Apposition as "2, 3". The classes count separately, with
		// Arguments as 0.
		CSurfaceSlots& slots = description.SurfaceSlots;
		slots.AddClass({.Name = u"Arguments"});
		slots.AddClass({.Name = u"Modifiers", .AllowsSeveralSlots = true});
		slots.Add({.Name = u"Subject", .Class = u"Arguments", .AgreementRule = agreement});
		slots.Add({.Name = u"Object", .Class = u"Arguments"});
		slots.Add({.Name = u"Attribute", .Class = u"Modifiers", .AllowsMultipleFilling = true});
		// Asks for commas on both sides when the child is a noun. Qualities are in units of
		// 1/1024, so -512 is logged as -0.5.
		slots.Add({.Name = u"Apposition",
		           .Class = u"Modifiers",
		           .Category = u"Case",
		           .SemanticSlots = {u"Topic"},
		           .ConjunctableSlots = {u"Attribute", u"Apposition"},
		           .RightPunctuators = {{.Left = 1, .Right = 1, .ChildCondition = u"Noun", .Quality = -512}}});
		slots.Add({.Name = u"Anything"});
	}

	void describeClasses();
};

void CSyntaxTest::describeClasses()
{
	CSyntParadigms& paradigms = description.SyntParadigms;
	// Patient is filled through Object in the active form but through Subject in the passive one,
	// where the filler must also be a noun. The passive quality of -1536 is logged as -1.5.
	const CParadigmLevel voice = paradigms.AddLevel(
		u"Voice",
		{{.Grammeme = u"Active",
	      .Slots = {{u"Subject", u"Nominative"}, {u"Object", u"Accusative"}},
	      .Diatheses = {{u"Agent", {u"Subject"}}, {u"Patient", {u"Object"}}}},
	     {.Grammeme = u"Passive",
	      .Slots = {{u"Subject", u"Nominative"}},
	      .Diatheses = {{.SemanticSlot = u"Patient", .SurfaceSlots = {u"Subject"}, .FillerCondition = u"Noun"}},
	      .Quality = -1536,
	      .Genre = TGenre::Bureaucratic}});
	const CParadigmLevel clause = paradigms.AddLevel(u"Clause", {{.Grammeme = u"Main"}});
	// Verbs takes this level as a lexical one only, while voice and clause are universal as well.
	// The slots named here are therefore absent from the universal levels.
	const CParadigmLevel idiom =
		paradigms.AddLevel(u"Idiom", {{.Grammeme = {}, .Slots = {{u"Attribute"}, {u"Apposition"}, {u"Anything"}}}});
	paradigms.Add(
		{.Name = u"Nouns", .Categories = {u"PartOfSpeech", u"Case", u"Number", u"Animacy"}, .Condition = u"Noun"});
	paradigms.Add({.Name = u"Verbs",
	               .Categories = {u"PartOfSpeech", u"Number", u"Voice", u"Clause", u"Idiom"},
	               .Condition = u"Verb",
	               .UniversalLevels = {clause, voice},
	               .LexicalLevels = {idiom, voice, clause}});

	// Classes are numbered in this order from 0, so cat is 3 and seer is 5. The log and ancestor
	// tests expect these numbers; a class inserted in between would shift them.
	addClass("ANYTHING", "", TType::Semantic);
	addClass("BEING", "ANYTHING", TType::Semantic);
	addClass("ACTION", "ANYTHING", TType::Semantic);
	addClass("cat", "BEING", TType::Lexical, {u"Animate"});
	addClass("seeing", "ACTION", TType::Lexical);
	addClass("seer", "seeing", TType::Derivate, {u"Animate"});
	// No word has this class as a meaning, which makes it the case of a lexical class without
	// lexemes.
	addClass("unspoken", "BEING", TType::Lexical);
	addWord(u"cat", {u"Noun"}, {"cat"});
	addWord(u"see", {u"Verb"}, {"seeing"});
	addWord(u"seer", {u"Noun"}, {"seer"});
	// This class has no word either, but being the proform class it is expected to fit both
	// paradigms, where "unspoken" fits none.
	description.Header.ProformClass = addClass("it", "ANYTHING", TType::Lexical).Number;
}

TEST_F(CSyntaxTest, ParadigmsOfAClass)
{
	compile();
	// Spells the result as one letter per paradigm, in the order found. Comparing addresses works
	// because the search returns the dictionary's own paradigm objects.
	const auto paradigmsOf = [&](const std::string& name, const CSurfaceSlotInstance* slot) {
		CArray<const CSyntParadigm*> paradigms;
		CSyntParadigm::FindParadigmsForClass(find(name), slot, universal(), paradigms);
		std::string text;
		for (const CSyntParadigm* found : paradigms)
			text += found == &paradigm(0) ? "N" : "V";
		return text;
	};
	// The first slot of the active form is Subject, which demands the nominative. That leaves
	// "seeing" without a paradigm, since Verbs has no Case, while the proform class keeps both.
	const CSurfaceSlotInstance* const subject = form(u"Active").GetSurfaceSlots()[0];
	const struct {
		std::string Class, Alone, AsSubject;
	} cases[] = {
		{"cat", "N", "N"}, {"seeing", "V", ""}, {"seer", "N", "N"}, {"unspoken", "", ""}, {"it", "NV", "NV"},
	};
	for (const auto& [name, alone, asSubject] : cases) {
		EXPECT_EQ(paradigmsOf(name, nullptr), alone) << name;
		EXPECT_EQ(paradigmsOf(name, subject), asSubject) << name;
	}
}

TEST_F(CSyntaxTest, GrammarValuesOfAClass)
{
	// The word "seer" is a noun, so the Verb idiom can add nothing. The other two agree on
	// Nominative and differ in Number, which gives "Nominative, Singular | Plural". For the verb
	// "seeing" a lone Noun idiom leaves no value at all.
	classes["seer"]->Idioms = {addIdiom(u"Singular, Nominative"), addIdiom(u"Plural, Nominative"), addIdiom(u"Verb")};
	classes["seeing"]->Idioms = {addIdiom(u"Noun")};
	compile();

	const auto restricted = [&](const std::string& name) {
		// The copy is taken before the call, to tell a refusal that leaves the set alone from one
		// that does not.
		CGrammarValueSet values = universal(), before = values;
		if (CSyntParadigm::RestrictGrammarValues(find(name), values))
			return textOf(values);
		// Only "unspoken" is held to an untouched set. For other classes a refusal reads
		// "nothing", whatever has become of the values.
		return std::string(name == "unspoken" && values == before ? "unchanged" : "nothing");
	};
	EXPECT_EQ(restricted("cat"), "Noun, Animate");
	EXPECT_EQ(restricted("seer"), "Noun, Nominative, Singular | Plural, Animate");
	EXPECT_EQ(restricted("seeing"), "nothing");
	EXPECT_EQ(restricted("unspoken"), "unchanged");

	// Repeats the check with a set over the categories of Nouns instead of the universal ones.
	// Handing that set to Verbs is expected to throw, not to return false.
	CGrammarValueSet ofNouns =
		CGrammarValueSet::Create(paradigm(0).GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	EXPECT_TRUE(CSyntParadigm::RestrictGrammarValues(find("cat"), ofNouns));
	EXPECT_EQ(textOf(ofNouns), "Noun, Animate");
	EXPECT_EQ(textOf(paradigm(0).GetDefaultGrammarValue(ofNouns)), "Noun, Animate");
	EXPECT_THROW(paradigm(1).MatchesSyntForm({}, ofNouns), CInternalException);

	EXPECT_TRUE(paradigm(0).AcceptsLexeme(lexeme(u"cat")));
	EXPECT_FALSE(paradigm(1).AcceptsLexeme(lexeme(u"cat")));
}

TEST_F(CSyntaxTest, SelectedCommunicativeForms)
{
	// Must precede compile(), and becomes paradigm 2 after Nouns and Verbs.
	description.SyntParadigms.Add({.Name = u"Ordered",
	                               .Categories = {u"Case", u"Number"},
	                               .Order = {{u"First", u"core", u"Nominative"},
	                                         {u"Second", u"core", u"Accusative, Plural"},
	                                         {u"Third", u"core"}}});
	compile();
	// Bit i of the mask selects entry i of Order, counting from the lowest bit. The result joins
	// the conditions of the selected entries, and an empty mask allows nothing.
	const auto filtered = [&](std::uint32_t selected) {
		CGrammarValueSet values =
			CGrammarValueSet::Create(paradigm(2).GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		const bool isPossible = paradigm(2).FilterGrammarValueBySelectedVariants(selected, values);
		return isPossible ? textOf(values) : "nothing";
	};
	EXPECT_EQ(filtered(0b000), "nothing");
	EXPECT_EQ(filtered(0b001), "Nominative");
	EXPECT_EQ(filtered(0b010), "Accusative, Plural");
	// Third has no condition, so joining it with Second opens Case and Number completely and the
	// text is empty.
	EXPECT_EQ(filtered(0b110), "");
	EXPECT_EQ(filtered(0b111), "");
}

// Levels of a class win over those of its ancestors, and these over the paradigm's own.
TEST_F(CSyntaxTest, LevelsOfAClass)
{
	CSyntParadigms& paradigms = description.SyntParadigms;
	const CParadigmLevel ownVoice = paradigms.AddLevel(u"Voice", {{.Grammeme = u"Active"}});
	const CParadigmLevel ownIdiom = paradigms.AddLevel(u"Idiom", {{.Grammeme = u"Bound"}});
	const CParadigmLevel ownClause =
		paradigms.AddLevel(u"Clause", {{.Grammeme = u"Dependent"}}); // not for a class to say
	// The levels are listed in another order than the one expected below, where Voice, Clause and
	// Idiom follow the order of the grammar.
	classes["ACTION"]->PrivateParadigmLevels = {ownIdiom, ownVoice, ownClause};
	classes["seeing"]->PrivateParadigmLevels = {paradigms.AddLevel(u"Voice", {{.Grammeme = u"Passive"}})};
	compile();

	// Shows a level as the grammeme of its first form and its number of forms. The count tells
	// apart two Voice levels that both begin with Active: the paradigm's has 2 forms, that of
	// ACTION has 1.
	const auto levelsOf = [&](const std::string& name, CSyntParadigm::TIdiomaticLevels idiomatic) {
		CArray<const CSyntParadigmLevel*> levels;
		paradigm(1).CollectLevels(find(name), levels, idiomatic);
		std::string text;
		for (const CSyntParadigmLevel* level : levels) {
			const TGrammeme grammeme = (*level)[0]->GetGrammeme();
			text += grammeme == UndefinedGrammeme ? "no value" : Utf8Str(CGrammeme::Get(level, grammeme).GetName());
			text += "/" + std::to_string(level->Count()) + " ";
		}
		return text;
	};
	using enum CSyntParadigm::TIdiomaticLevels;
	EXPECT_EQ(levelsOf("cat", With), "Active/2 Main/1 no value/1 ");
	EXPECT_EQ(levelsOf("ACTION", With), "Active/1 Main/1 Bound/1 ");
	// "seer" takes Passive from its parent "seeing", which hides the Active of ACTION, and Bound
	// from ACTION itself. Clause stays Main, although ACTION offers Dependent.
	EXPECT_EQ(levelsOf("seer", With), "Passive/1 Main/1 Bound/1 ");
	EXPECT_EQ(levelsOf("seer", Without), "Passive/1 Main/1 ");
}

TEST_F(CSyntaxTest, SlotsOfForms)
{
	compile();
	const CSyntForm &active = form(u"Active"), &passive = form(u"Passive"), &main = form(u"Main");
	EXPECT_TRUE(active.HasDefaultGrammeme() && !passive.HasDefaultGrammeme());
	EXPECT_TRUE(main.IsEmpty() && !active.IsEmpty());
	EXPECT_EQ(active.CountSlotsOfClass(0), 2);
	EXPECT_EQ(active.GetSlotTypeMask(), CEnumSet{TSurfaceSlotType::Lexical});
	// Both calls add to the same set: the diatheses of Active name Agent and Patient, bits 0 and
	// 1, and Apposition lists Topic, bit 2.
	CDynamicBitSet semanticSlots;
	active.CollectSemanticSlots(semanticSlots);
	modifiers().CollectSemanticSlots(semanticSlots);
	EXPECT_EQ(semanticSlots.Words()[0], 0b111u);

	// Rows and columns: Subject, Object, Attribute, Apposition, Anything.
	const auto instances = {active.GetSurfaceSlots()[0], active.GetSurfaceSlots()[1], modifiers().GetSurfaceSlots()[0],
	                        modifiers().GetSurfaceSlots()[1], modifiers().GetSurfaceSlots()[2]};
	std::string coexist;
	for (const CSurfaceSlotInstance* a : instances) {
		for (const CSurfaceSlotInstance* b : instances)
			coexist += a->CanCoexistWith(*b) ? '+' : '-';
		coexist += ' ';
	}
	// Subject and Object exclude each other because Arguments does not allow several slots, as
	// Modifiers does for Attribute and Apposition. On the diagonal only Attribute has a plus,
	// since it alone allows multiple filling.
	EXPECT_EQ(coexist, "--+++ --+++ +++++ +++-+ ++++- ");
	EXPECT_EQ(opened().FindDefaultSlotOccurrence(), nullptr); // only universal levels count
	EXPECT_TRUE(modifiers().GetSurfaceSlots()[2]->IsEmergencySlot());
	EXPECT_FALSE(active.GetSurfaceSlots()[0]->IsEmergencySlot());
}

TEST_F(CSyntaxTest, FillersOfSlots)
{
	compile();
	const CSurfaceSlotInstance& subject = *form(u"Active").GetSurfaceSlots()[0];
	// Subject asks for Nominative and for agreement in Number. With a plural parent the open
	// filler thus narrows to "Nominative, Plural".
	CGrammarValueSet filler = universal(), parent = universal(u"Plural");
	EXPECT_TRUE(subject.CheckGrammarValueAndAgreementRule(filler));
	EXPECT_TRUE(subject.CheckFillerGrammarValue(filler, parent));
	EXPECT_TRUE(subject.RestrictFillerGrammarValue(filler, parent));
	EXPECT_EQ(textOf(filler), "Nominative, Plural");
	// The parent is opened again to show the other direction, in which the plural filler narrows
	// it.
	parent = universal();
	EXPECT_TRUE(subject.FilterParentGrammarValueByFiller(filler, parent));
	EXPECT_EQ(textOf(parent), "Plural");

	// The parent is still plural from the step above. The first filler fails on the case that the
	// slot demands, the second on agreement.
	EXPECT_FALSE(subject.CheckFillerGrammarValue(universal(u"Accusative"), parent));
	EXPECT_FALSE(subject.CheckFillerGrammarValue(universal(u"Singular"), parent));
	filler = universal(u"Singular");
	parent = universal();
	EXPECT_TRUE(subject.RestrictFillerAndParentGrammarValues(filler, parent));
	EXPECT_EQ(textOf(parent), "Singular");
}

TEST_F(CSyntaxTest, PunctuatorsOfSlots)
{
	// Punctuator 0 is set as the empty one here, and it is what the replacements at the end of the
	// test put in place of commas.
	description.Header.CompositeJoinPunctuator = 1;
	description.Header.SentenceBreakPunctuator = 1;
	description.Header.EmptyPunctuator = 0;
	compile();
	const CSurfaceSlot& apposition = modifiers().GetSurfaceSlots()[1]->GetSlot();
	const CGrammarValueSet noun = universal(u"Noun"), verb = universal(u"Verb");
	// The second argument is the child, which the rule wants to be a noun. Where no child is
	// given, the punctuator is still allowed.
	EXPECT_TRUE(apposition.MatchesRightPunctuator(nullptr, &noun) &&
	            apposition.AllowsRightPunctuator(nullptr, nullptr));
	EXPECT_FALSE(apposition.MatchesRightPunctuator(nullptr, &verb) || apposition.AllowsRightPunctuator(nullptr, &verb));
	EXPECT_FALSE(apposition.MatchesLeftPunctuator(nullptr, nullptr)); // it has none
	EXPECT_FALSE(apposition.MatchesRequiredPunctuators(nullptr, &noun));

	CArray<CSlotPunctuationVariant> variants;
	// The result counts the descriptions on that side, not the variants added: a verb child fits
	// none, yet 1 is returned.
	EXPECT_EQ(apposition.CollectPunctuatorDescriptions(CSurfaceSlot::TSide::Right, noun, verb, variants), 1);
	EXPECT_TRUE(variants.empty());
	apposition.CollectPunctuatorDescriptions(CSurfaceSlot::TSide::Right, noun, noun, variants);
	// The masks hold punctuators as bits. 0b01 stands for punctuator 0, but the variant has 1 on
	// both sides, so nothing is replaced.
	AddReplacementVariants(apposition, variants, 0b01, CQuality(10), 0b01, CQuality(100));
	EXPECT_EQ(variants.size(), 1u);
	// Now 0b10 matches the commas. Replacing the left one adds 10 to the quality and the right one
	// 100, so -512 gives -502, -412 and, for both, -402.
	AddReplacementVariants(apposition, variants, 0b10, CQuality(10), 0b10, CQuality(100));
	std::string text;
	for (const CSlotPunctuationVariant& v : variants)
		text += std::to_string(v.LeftPunctuator) + std::to_string(v.RightPunctuator) +
		        std::to_string(v.Quality.Units()) + " ";
	EXPECT_EQ(text, "11-512 01-502 10-412 00-402 ");
}

TEST_F(CSyntaxTest, InTheDebugLog)
{
	compile();
	const auto logOf = [](auto write) {
		// The identifiers are cut out so that the expected texts need not name their numbers.
		static const std::regex identifiers("; TarvikID=[0-9]+");
		return std::regex_replace(WriteToLog(write).Summary(), identifiers, "");
	};
	// The block logged for a side without punctuators of its own: a required Space on both ends.
	// It ends with a separator, so further fields can follow directly.
	const auto plain = [](const std::string& side) {
		return side +
		       "Punctuators { LeftPunctuator=#Space; LeftStatus=Required; RightPunctuator=#Space; "
		       "RightStatus=Required; DescriptionQuality=0.0; StatisticalQuality=0.0; ShouldUseInSynthesis=yes }; ";
	};
	EXPECT_EQ(logOf([&](CXmlLog& log) { WriteSyntForm(log, &form(u"Passive")); }),
	          "SyntForm[Passive] { Look in Tarvik=Passive; Grammeme=Passive; Category=Voice; Quality=-1.5; "
	          "RequiredGrammarValue=Passive; "
	          "Node[SurfaceSlots] { Size=1; SurfaceSlot=Subject }; "
	          "Diatheses { DiathesisRelation[Patient] { SemanticSlotInfo=Patient; Stage=All; "
	          "SurfaceSlot[PreferredSlot] { Surface slot instance=Subject; Surface slot=Subject; SlotName=Subject; "
	          "SlotClass=Arguments; Type=Lexical; Category=Voice; CanBeCommonInConjunction=yes; CanBeConjunctedWith=; "
	          "ConjunctionRules=; AllowsMultipleFilling=no; FillerGrammarValue=Nominative; " +
	              plain("Left") + plain("Right") +
	              "AgreementRule { Look in Tarvik=Number; AgreementVariantGroup[Number] { "
	              "Look in Tarvik=Number; Size=1; AgreementVariant[Number] { Look in Tarvik=Number; "
	              "Node[AgreementCategories] { Size=1; GrammarCategoryInfo=Number }; IsRare=no } } }; "
	              "LinearOrderVariables= }; DiathesisRestriction { GrammarValue=Noun }; SurfaceSlot=Subject } }; "
	              "Genre=Bureaucratic }");
	// Apposition describes right punctuators only, so its left side shows the plain block and its
	// right side the commas with their condition.
	EXPECT_EQ(logOf([&](CXmlLog& log) { WriteSurfaceSlot(log, modifiers().GetSurfaceSlots()[1]); }),
	          "SurfaceSlot[Apposition] { Surface slot instance=Apposition; Surface slot=Apposition; "
	          "SlotName=Apposition; SlotClass=Modifiers; Type=Lexical; Category=Case; CanBeCommonInConjunction=yes; "
	          "CanBeConjunctedWith=2, 3; ConjunctionRules=; AllowsMultipleFilling=no; IsEmergencySlot=yes; " +
	              plain("Left") +
	              "RightPunctuators { LeftPunctuator=Comma; LeftStatus=Required; "
	              "RightPunctuator=Comma; RightStatus=Required; DescriptionQuality=-0.5; ChildGrammarValue=Noun; "
	              "StatisticalQuality=0.0; ShouldUseInSynthesis=yes }; LinearOrderVariables= }");
	EXPECT_EQ(logOf([&](CXmlLog& log) { WriteSyntParadigmLevel(log, level(u"Clause")); }),
	          "SyntParadigmLevel[Clause] { Look in Tarvik=Clause; GrammarCategory=Clause; Size=1; "
	          "SyntForm[Main] { Look in Tarvik=Main; Grammeme=Main; Category=Clause; Quality=0.0; "
	          "RequiredGrammarValue=Main } }");
}

// Classes and lexemes.

TEST_F(CSyntaxTest, ClassesInTheDebugLog)
{
	// The first two labels get names, by which the log shows them. The third is expected not to
	// appear.
	const CLabel collocation = addIdiom({}), inherited = addIdiom({}), unreached = addIdiom({});
	description.Name(TDictionaryObjectType::Collocation, collocation, u"own");
	description.Name(TDictionaryObjectType::Collocation, inherited, u"inherited");
	classes["ANYTHING"]->Collocations = {unreached};
	classes["BEING"]->Collocations = {inherited};
	classes["BEING"]->Idioms = {collocation};
	classes["cat"]->Collocations = {collocation};
	// Adds the collocations of BEING to those of cat. BEING does not set the flag itself, so the
	// search stops there and that of ANYTHING stays out.
	classes["cat"]->InheritsCollocations = true;
	classes["cat"]->ExternalName = u"furry friend";
	compile();

	const CLogElement cat = WriteToLog([&](CXmlLog& log) { WriteSemanticClass(log, &find("cat")); }).Children.at(0);
	EXPECT_EQ(cat.Title, "cat");
	for (const auto& [name, value] : std::map<std::string, std::string>{{"Type", "LexicalClass"},
	                                                                    {"Parent", "BEING"},
	                                                                    {"ExternalName", "furry friend"},
	                                                                    {"HyperonymType", "Not a hyperonym"},
	                                                                    {"LexicalCoreSlotClass", "(none)"},
	                                                                    {"IsLexicalFunctionValue", "no"},
	                                                                    {"IsLexicalFunction", "(none)"},
	                                                                    {"TClassID", "3"}})
		EXPECT_EQ(cat.Value(name), value) << name;
	// The list runs from the root down and includes the class itself, hence 3 entries for a class
	// with two ancestors.
	EXPECT_EQ(cat.Find("Ancestors")->Summary(),
	          "Size=3; SemanticClass=ANYTHING; SemanticClass=BEING; SemanticClass=cat");
	EXPECT_EQ(cat.Find("Collocations")->Summary(), "Collocation=own; Collocation=inherited");
	EXPECT_EQ(cat.Find("Lexemes")->Summary(), "Size=1; Lexeme=cat");

	const CLogElement being = WriteToLog([&](CXmlLog& log) { WriteSemanticClass(log, &find("BEING")); });
	EXPECT_EQ(being.Find("Terms")->Summary(), "Size=1; Collocation=own");
	// A class without lexemes has no such element at all, rather than one of size 0.
	EXPECT_EQ(being.Find("Lexemes"), nullptr);
	EXPECT_EQ(being.Find("Children")->Summary(), "Size=2; SemanticClass=cat; SemanticClass=unspoken");
}

TEST_F(CSyntaxTest, LexemesInTheDebugLog)
{
	compile();
	const CLogElement seer = WriteToLog([&](CXmlLog& log) { WriteLexeme(log, &lexeme(u"seer")); }).Children.at(0);
	EXPECT_EQ(seer.Title, "seer");
	EXPECT_EQ(seer.Value("LemmaLength"), "4");
	EXPECT_EQ(seer.Find("LexicalVariants")->Summary(), "Size=1; SemanticClass=seer");
	EXPECT_EQ(seer.Find("ClassifyingGrammemes")->Summary(), "Size=1; GrammemeInfo=Noun");
	CArray<std::int32_t> ancestors;
	find("seer").GetAncestors(ancestors);
	// These are class numbers from the root down: ANYTHING, ACTION, seeing and seer itself.
	EXPECT_THAT(ancestors, testing::ElementsAre(0, 2, 4, 5));
}

} // namespace

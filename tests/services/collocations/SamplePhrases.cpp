/*
 * Runs short English and Russian phrases through lexical and syntactic analysis and compares what
 * the expression search finds with expected strings. One helper holds an engine context for a
 * language pair, analyses a phrase, filters its fragments and flattens the collocations, templates
 * or trees found into one line of text, which two tables of cases spell out. Other tests use the
 * helper's analysis directly, to compare readings with a translation, to swap in a small
 * dictionary of their own, or to build a result object. Each analysis needs a sentence heap and a
 * call scope of its context, both made before it and destroyed after it.
 */
#include "base/Module.h"
#include "base/Path.h"
#include "dictionary/expressions/CollocationItemTemplate.h"
#include "dictionary/file/ObjectLog.h"
#include "services/collocations/CollocationAnalysisResult.h"
#include "services/collocations/CollocationItemTemplateMatch.h"
#include "services/collocations/ExpressionSearch.h"
#include "services/collocations/FragmentFilters.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/SentenceHeap.h"
#include "support/TinyGrammar.h"

namespace {

// Phrases of a language, each analysed as in a call of a host.
class CPhrases {
public:
	explicit CPhrases(std::uint16_t language, std::uint16_t otherLanguage)
	{
		// The static makes the first object load the engine and lets later ones skip it. The comma
		// operator drops what LoadModule returns and stores true, so only an exception would make
		// the next object try again.
		[[maybe_unused]] static const bool isEngineStarted =
			(LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);
		Context.SetLanguages(language, otherLanguage);
		// Taken from default parameters, so these tests follow the default mode if that changes.
		Context.Profile.SetRequestedMode(SembraEngine::AnalysisParameters().AnalysisMode);
		Context.LoadSettings({});
	}

	CEngineContext Context;

	std::unique_ptr<CTextAnalysis> Analyze(std::u16string_view phrase, TTextMarkup markup = TTextMarkup::None)
	{
		// The lexical step creates the analysis, and the syntactic step works on that same object.
		// The two filters then narrow its fragments in place, so callers see only what has passed
		// both.
		std::unique_ptr<CTextAnalysis> analysis = AnalyzeTextLexically(phrase, Context, markup);
		AnalyzeTextSyntactically(*analysis, Context);
		KeepSlotElements(analysis->Fragments);
		FilterByNominative(analysis->Fragments, Context);
		return analysis;
	}

	// Expressions, then templates with their words, or else trees.
	std::string Describe(std::u16string_view phrase, TTextMarkup markup = TTextMarkup::None)
	{
		// Locals are destroyed in reverse order: found goes first, then the analysis, then the
		// call scope and the heap. The returned string holds copies of the names, so nothing in it
		// depends on them.
		const CSentenceHeap heap;
		const CallDepthScope call(Context);
		const std::unique_ptr<CTextAnalysis> analysis = Analyze(phrase, markup);
		const CTextExpressions found = FindExpressions(*analysis, Context);
		std::string text;
		// Puts "; " between parts but not before the first. When nothing is found the text stays
		// empty, which is what the rows with "" expect.
		const auto add = [&text](const std::string& part) { text += (text.empty() ? "" : "; ") + part; };
		for (const SembraEngine::CFoundCollocation& collocation : found.Collocations)
			add(Utf8Str(collocation.Name));
		for (const auto& [root, constituents] : found.Templates)
			add(Utf8Str(root->GetName()) + ":" + wordsOf(*root, constituents));
		for (const std::unique_ptr<CStructureTreeNode>& tree : found.Trees)
			add(describeTree(*tree, found.TreeConstituents));
		return text;
	}

private:
	// Gives the word as it stands in the phrase, not its dictionary form: "the central banks" has
	// "banks" here, while the collocation found in it is named "central bank".
	static std::string nameOf(const CPreciseConstituent& word) { return Utf8Str(word.GetCoreArc()->Text); }
	// Goes depth first, the parent before its children, and each word brings its own leading
	// space. For "take the book" the root adds " take" and its child " book", which gives "Verb
	// and object: take book". Every item of the template needs an entry in constituents, as the
	// result of Find is dereferenced at once.
	static std::string wordsOf(const CCollocationItemTemplate& item, const auto& constituents)
	{
		std::string words = " " + nameOf(**constituents.Find(&item));
		for (const CCollocationItemTemplate* const child : item.GetChildren())
			words += wordsOf(*child, constituents);
		return words;
	}
	// Writes a node as word, "=" and template name if it has one, then its children in brackets,
	// each as slot, ":" and subtree. In "the cat and the dog sleep" the second subject has
	// FollowsPrevious set and is joined by "&":
	// "sleep(Subject:cat(Determiner:the)&Subject:dog(Conjunction:and Determiner:the))".
	static std::string describeTree(const CStructureTreeNode& node, const CStructureTreeNode::CTreeMap& constituents)
	{
		std::string text = nameOf(**constituents.Find(&node));
		if (node.Template != nullptr)
			text += "=" + Utf8Str(node.Template->GetName());
		for (const std::unique_ptr<CStructureTreeNode>& child : node.Children) {
			// The first child is known by its address, so the loop has to go by reference. It
			// opens the bracket whatever its FollowsPrevious says.
			text += &child == &node.Children.front() ? "(" : child->FollowsPrevious ? "&" : " ";
			text += Utf8Str(GetDebugInfoOf(&child->ParentSlot->GetSlot()).Name()) + ":";
			text += describeTree(*child, constituents);
		}
		// Closes the bracket only if a child has opened one; a leaf stays a bare word.
		return text + (node.Children.empty() ? "" : ")");
	}
};

// Plain pointers to literals let the tables be constexpr. Found is UTF-8, since Describe converts
// all names to it.
struct CPhraseCase {
	std::uint16_t Language;
	const char16_t* Phrase;
	const char* Found;
};

// Neighbouring rows differ in one word to show where an expression ends. "take an old part" still
// contains "take part", but "take the old floor" and "take a floor" are no longer "take the floor"
// and fall back to the general template.
constexpr CPhraseCase expressions[] = {
	{English, u"take part", "take part; Verb and object: take part"},
	{English, u"take an old part", "take part; Verb and object: take part"},
	{English, u"take the book", "Verb and object: take book"},
	{English, u"give part", "Verb and object: give part"},
	{English, u"take the floor", "take the floor; take(IdiomaticObject:floor(Determiner:the))"},
	{English, u"take the old floor", "Verb and object: take floor"},
	{English, u"take a floor", "Verb and object: take floor"},
	{English, u"central bank", "central bank; Noun and attribute: bank central"},
	{English, u"the central banks", "central bank; Noun and attribute: banks central"},
	{English, u"old bank", "Noun and attribute: bank old"},
	{English, u"central garden", "Noun and attribute: garden central"},
	{Russian, u"принимать участие", "принимать участие; Verb and object: принимать участие"},
	{Russian, u"принять участие", "принять участие; Verb and object: принять участие"},
	{Russian, u"принимайте участие", "принимать участие; Verb and object: принимайте участие"},
	{Russian, u"принять старое участие", "принять участие; Verb and object: принять участие"},
	{Russian, u"принять письмо", "Verb and object: принять письмо"},
	{Russian, u"взять слово", "взять слово; взять(IdiomaticObject:слово)"},
	{Russian, u"брать слово", "брать слово; брать(IdiomaticObject:слово)"},
	{Russian, u"возьмите слово", "взять слово; возьмите(IdiomaticObject:слово)"},
	{Russian, u"взять письмо", "Verb and object: взять письмо"},
	{Russian, u"центральный банк", "центральный банк; Noun and attribute: банк центральный"},
	{Russian, u"центральные банки", "центральный банк; Noun and attribute: банки центральные"},
	{Russian, u"старый банк", "Noun and attribute: банк старый"},
	{Russian, u"большая земля", "большая земля; Noun and attribute: земля большая"},
	{Russian, u"большие земли", "большая земля; Noun and attribute: земли большие"},
	{Russian, u"большая река", "Noun and attribute: река большая"},
	{Russian, u"центрального банка", ""}, // no phrase is called so
};

// These rows cover the notation of describeTree: nesting, "=" and "&". Empty text and a lone
// question mark must also pass through the whole analysis and give an empty string rather than an
// exception.
constexpr CPhraseCase shapes[] = {
	{English, u"cat", "cat"},
	{English, u"buy books and letters", "Verb and two objects: buy books letters"},
	{English, u"the cat sleeps", "sleeps(Subject:cat(Determiner:the))"},
	{English, u"read a book in the garden",
     "read(Object:book(Determiner:a) Inside:garden(Preposition:in Determiner:the))"},
	{English, u"the cat sees the old book",
     "sees(Subject:cat(Determiner:the) Object:book=Noun and attribute(Determiner:the Attribute:old=Attribute))"},
	{English, u"the cat and the dog sleep",
     "sleep(Subject:cat(Determiner:the)&Subject:dog(Conjunction:and Determiner:the))"},
	{English, u"Which book does the girl read?", ""}, // a word has moved
	{English, u"", ""},
	{English, u"?", ""},
};

TEST(SamplePhrases, ExpressionsAndShapesAreFound)
{
	CPhrases english(English, Russian), russian(Russian, English);
	// Any language but English goes to the Russian context. The check does not stop at a failure,
	// so one run reports all rows that differ.
	const auto expect = [&](std::span<const CPhraseCase> cases) {
		for (const auto& [language, phrase, found] : cases)
			EXPECT_EQ((language == English ? english : russian).Describe(phrase), found) << Utf8Str(phrase);
	};
	expect(expressions);
	expect(shapes);
}

TEST(SamplePhrases, EarlierPhrasesHaveNoInfluence)
{
	CPhrases english(English, Russian);
	// Only the address is compared later: after calls with Debug markup the context must refer to
	// the same markup object as before.
	const CTextMarkup* const ownMarkup = &english.Context.TextMarkup();
	for (int round = 0; round < 10; ++round) {
		for (const auto& [language, phrase, found] : expressions) {
			// Only an English context exists here, so the Russian rows are skipped.
			if (language == English) {
				EXPECT_EQ(english.Describe(phrase), found) << Utf8Str(phrase) << " in round " << round;
			}
		}
		// The bracket is left open, and Describe must throw while its heap and call scope are
		// alive. The calls after it, and the next rounds, show that unwinding has left the context
		// usable.
		EXPECT_THROW(english.Describe(u"#take [part", TTextMarkup::Debug), CException);
		// Shows that Debug markup has an effect at all; otherwise the checks around it would prove
		// little.
		EXPECT_NE(english.Describe(u"#take\"take/Taking\" the floor", TTextMarkup::Debug),
		          english.Describe(u"take the floor"));
		EXPECT_EQ(&english.Context.TextMarkup(), ownMarkup);
		EXPECT_EQ(english.Describe(u" It was short."), english.Describe(u"It was short."));
	}
}

TEST(SamplePhrases, ReadingsWithoutACounterpartInTheTranslationAreDropped)
{
	CPhrases english(English, Russian), russian(Russian, English);
	const CSentenceHeap heap;
	// Both contexts are in use at the same time, so each has its own scope. The analyses below are
	// declared later and therefore go first.
	const CallDepthScope call(english.Context), otherCall(russian.Context);
	// Adds up the fillers of the first child of each element, over all fragments. Elements must
	// have at least one child.
	const auto countReadings = [](const CTextAnalysis& analysis) {
		int count = 0;
		for (const CCollocationFragment& fragment : analysis.Fragments) {
			for (const CPreciseConstituent* const element : fragment.Elements)
				count += std::ranges::distance(element->Children.front().Fillers());
		}
		return count;
	};
	const std::unique_ptr<CTextAnalysis> bank = english.Analyze(u"bank");
	// The word has to be ambiguous at first, or the count of 1 below would not show that anything
	// was dropped.
	EXPECT_GT(countReadings(*bank), 1);
	CArray<std::unique_ptr<CTextAnalysis>> translations;
	translations.push_back(russian.Analyze(u"берег"));
	// Changes both arguments: readings without a counterpart leave the analysis, and translations
	// that match nothing leave the array.
	FilterByRelatedClasses(*bank, translations);
	EXPECT_EQ(translations.size(), 1);
	EXPECT_EQ(countReadings(*bank), 1);
	// Goes on with the analysis already narrowed to one reading. The new word matches not even
	// that, so the count falls from 1 to 0 and the translation is removed too.
	translations[0] = russian.Analyze(u"кошка");
	FilterByRelatedClasses(*bank, translations);
	EXPECT_TRUE(translations.empty());
	EXPECT_EQ(countReadings(*bank), 0);
}

TEST(SamplePhrases, SpecialWordsAreToldOnce)
{
	CTinyGrammar grammar;
	grammar.AddWord(u"dog", u"Noun", grammar.Being).LexicalVariants[0]->IsSpecial = true;
	// The word is marked before the grammar is installed, and the context is made only afterwards,
	// so that the analysis meets the marked variant.
	const CInstalledDictionary installed(grammar);
	CPhrases phrases(English, English);
	const CSentenceHeap heap;
	const CallDepthScope call(phrases.Context);
	const auto specialWordsOf = [&](std::u16string_view phrase) {
		const std::unique_ptr<CTextAnalysis> analysis = phrases.Analyze(phrase);
		const CTextExpressions found = FindExpressions(*analysis, phrases.Context);
		EXPECT_EQ(found.HeadLexeme, u"sleep");
		std::string words;
		for (const SembraEngine::CSpecialWord& word : found.SpecialWords)
			words += Utf8Str(word.Text) + " ";
		return words;
	};
	// The lambda adds a space after each word, so a word told twice would give "dog dog ".
	EXPECT_EQ(specialWordsOf(u"the old dog sleeps."), "dog ");
	EXPECT_EQ(specialWordsOf(u"the old cat sleeps."), "");
}

// A word as the dictionary wants it described at some places, in the order of the slots that lead there.
TEST(SamplePhrases, PlacesAreDescribedAsTheDictionaryWants)
{
	using enum TGrammarCategoryKind;
	CTinyGrammar grammar;
	grammar.Grammar.AddCategory({u"SyntacticClass", UniversalSyntactic, {u"SyntNoun"}});
	grammar.Grammar.AddCategory({u"SyntacticNumber", UniversalSyntactic, {u"One", u"Many"}});
	grammar.Grammar.AddCategory({u"ExtendedCase", UniversalSyntactic, {u"When"}});
	DictionaryWriter::CCollocationTemplateDescription phrase = {.Name = u"Phrase"};
	// The grammar has the attribute slot already, so only the other two are added. All three
	// places ask for the same categories; differences in the result can then come only from the
	// slot.
	for (const std::u16string slot : {u"Attribute", u"Adjunct_Time", u"Modifier_Nominal_Class"}) {
		if (slot != u"Attribute")
			grammar.SurfaceSlots.Add({.Name = slot});
		phrase.Children.push_back(
			{.Name = slot,
		     .SurfaceSlots = {slot},
		     .ShownCategories = {{u"Number"}, {u"SyntacticNumber", u"One", u"how many"}, {u"#Capitalization"}}});
	}
	grammar.IsDraft = true; // nothing uses the slots
	grammar.CollocationTemplates.Add(phrase);
	const CInstalledDictionary installed(grammar);
	CPhrases phrases(English, English);
	const CSentenceHeap heap;
	const CallDepthScope call(phrases.Context);
	const std::unique_ptr<CTextAnalysis> analysis = phrases.Analyze(u"the old cat sleeps.");

	const CSemanticDictionaryPtr& dictionary = phrases.Context.Source().Dictionary;
	CPreciseConstituent& word = analysis->Fragments.at(0).Elements.at(0)->GetChild(0);
	// Clears what the analysis found, so that the descriptions depend on just the five grammemes
	// added next.
	word.GrammarValue = CGrammarValueSet::CreateUniversal(dictionary.Get(), CGrammarValueSet::TValues::None);
	for (const std::u16string_view name : {u"SyntNoun", u"Singular", u"Many", u"When", u"#Capitalized"})
		word.GrammarValue.AddGrammeme(dictionary->FindGrammemeByName(name));
	const CCollocationItemTemplate& root = *dictionary->CollocationItemTemplates()[0];
	CConstituentsByTemplateItem words;
	for (const CCollocationItemTemplate* const place : root.GetChildren())
		words.Add(place, &word);
	analysis->VariableNumbers.Add(&word, 100);
	CVariableNames names = {analysis->VariableNumbers};
	for (int number = 0; number < 7; ++number)
		names.Indexes[number] = number;

	const auto match = BuildItemMatchFromTemplate(root, words, names, dictionary);
	const auto describePlace = [&](int index) {
		const SembraEngine::ICollocationTemplateItemMatch& place = match->GetChild(index);
		// Notation: "!" marks a mismatch with the designated grammeme, "+" an entry that has a
		// value id of its own. Grammeme ids are turned back into names, so the expected texts do
		// not depend on numbers.
		std::string text = Utf8Str(place.GetVariableName()) + (place.HasDesignatedGrammemeMismatch() ? "!" : "");
		for (int i = 0; i < place.GetGrammarDescriptionCount(); ++i) {
			const SembraEngine::CGrammarDescriptionInfo& info = place.GetGrammarDescription(i);
			text += (info.ValueTarvikId != -1 ? " +" : " ") + Utf8Str(info.Text);
			for (const std::int32_t id : info.GrammemeTarvikIds) {
				TGrammeme grammeme;
				EXPECT_TRUE(dictionary->FindGrammemeByTarvikId(id, grammeme));
				text += "<" + Utf8Str(dictionary->Grammemes()[grammeme]->GetName()) + ">";
			}
		}
		return text;
	};
	// The word has Many where the template designates One, hence "!" at all three places. When is
	// shown only at the time adjunct, and the text "how many" only at the nominal modifier.
	EXPECT_EQ(describePlace(0), "l-1! <Singular> <Many>");
	EXPECT_EQ(describePlace(1), "l-1! <Singular> <Many> <When>");
	EXPECT_EQ(describePlace(2), "l-1! <Singular> +how many<Many>");
}

TEST(SamplePhrases, ResultsOutliveTheCall)
{
	CPhrases english(English, Russian), russian(Russian, English);
	// Declared outside the block, so that it is read after the heap, the scopes and both analyses
	// are gone. Only the two contexts still live then.
	CPtr<SembraEngine::ICollocationAnalysisResult> result;
	{
		const CSentenceHeap heap;
		const CallDepthScope call(english.Context), otherCall(russian.Context);
		const std::unique_ptr<CTextAnalysis> translations[] = {russian.Analyze(u"?!?!?!?!?!?!?!?!?!?!?!?!")};
		const std::unique_ptr<CTextAnalysis> text = english.Analyze(u"!?!?!?!?!?!?!?!?!?!?!?!?");
		result = BuildAnalysisResult(*text, english.Context, translations, russian.Context);
	}
	// The two texts begin with different characters, so a mix-up of source and translation would
	// show.
	EXPECT_EQ(result->GetSourceResult().GetText(), u"!?!?!?!?!?!?!?!?!?!?!?!?");
	EXPECT_FALSE(result->GetSourceResult().IsCorrectlyAnalysed());
	ASSERT_EQ(result->GetParallelResultCount(), 1);
	EXPECT_EQ(result->GetParallelResult(0).GetText(), u"?!?!?!?!?!?!?!?!?!?!?!?!");
}

} // namespace

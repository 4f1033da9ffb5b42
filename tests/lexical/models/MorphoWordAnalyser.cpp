/*
 * Checks how the analyses of the morphology become lexical segments. The fixture pairs a small
 * lexicon with a small dictionary, and Analyse() takes one word through the steps in order: simple
 * analyses first, then composite ones if the analyser asks for them, then the fallbacks. The
 * candidate collects the segments through all steps, and describe() turns them into the text that
 * the tests compare. Words that stand only in the lexicon show what happens without a lexeme.
 */
#include "lexical/models/MorphoWordAnalyser.h"

#include "lexical/models/WordAnalysisCache.h"
#include "support/CompiledDictionary.h"
#include "support/Morphology.h"

using LexicalAnalyser::CDictionaryContext;

namespace {

// The words glim, London and BBC have no lexeme in the dictionary below, nor has the verb cat. The
// ending -z is a second plural beside -s, and its forms come out as rare. Compounds may be joined
// directly or by a hyphen, but a numeral only by a hyphen.
constexpr std::string_view lexicon = R"(
language 0x0409
letters  abcdefghijklmnopqrstuvwxyz 0123456789 -.'
joining  -
category PartOfSpeech Noun Verb Numeral
category Case         Common
category Number       Singular Plural
paradigm cat productive Noun
	         Singular  Plural
	Common   -         -s,~-z
paradigm run Verb
	-
paradigm digits Numeral
	-
numbers digits digits
numbers Roman  digits
words
	tea     cat
	cup     cat
	pot     cat
	teapot  cat
	cat     cat 9
	cat     run 1
	glim    cat
	London  cat
	BBC     cat
compounds
	Noun/Singular    + Noun
	Noun/Singular    - Noun
	Numeral          - Noun
)";

// Reads single candidates as a word model does.
class MorphoWordAnalyser : public testing::Test {
protected:
	MorphoWordAnalyser()
	{
		using enum TGrammarCategoryKind;
		DictionaryWriter::CGrammar& grammar = description.Grammar;
		// Names of categories and values repeat those of the lexicon; its Case is left out here.
		grammar.AddCategory({u"PartOfSpeech", Morphological, {u"Noun", u"Verb", u"Numeral"}});
		grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});
		const std::vector<TGrammarCategory> categories = {grammar.Category(u"PartOfSpeech"),
		                                                  grammar.Category(u"Number")};
		description.Set(&CMainHeader::LexicalCategoryTable, grammar.AddCategoryTable(description, categories));
		description.Header.PartOfSpeechCategory = categories[0];
		for (const std::u16string_view noun : {u"tea", u"cup", u"pot", u"cat"}) {
			description.Lexemes.Add(
				{.Lemma = std::u16string(noun), .Grammemes = grammar.Grammemes({u"Noun"}), .IsFlective = true});
		}
		description.Lexemes.Add(
			{.Lemma = u"teapot", .Grammemes = grammar.Grammemes({u"Noun"}), .IsFlective = true, .SplitPoints = {3}});
		for (const std::u16string_view name :
		     {u"#UnknownWord", u"#ForeignWord", u"#UnknownName", u"#Acronym", u"#Number"})
			description.Lexemes.Add({.Lemma = std::u16string(name)});
		dictionary.emplace(description);
		morphology = folder.Load(0x0409);
		// The convertor links the grammar values of both sides, so it needs the compiled
		// dictionary and the loaded morphology; the context then points to it.
		convertor.Build(&**dictionary, morphology);
		context = MakeObject<CDictionaryContext>(morphology, &**dictionary, &convertor);
	}

	// "[begin,end) kind text=lemma, what is special; …"; what is only pending stands in brackets.
	std::string Analyse(std::u16string_view text, const CMorphoWordAnalyser& analyser)
	{
		CWordCandidate candidate;
		candidate.Text = text;
		// The candidate is the text itself, so each character maps to its own position.
		for (int position = 0; position < static_cast<int>(text.size()); ++position)
			candidate.PositionMap.push_back(position);
		CArray<CWordAnalysisPtr> analyses;
		cache.LookupWordAnalyses(*context, text, 0x6208, analyses);
		for (const CWordAnalysisPtr& analysis : analyses) {
			// Numbers are left to another model, which is why "25" gives nothing.
			if (!analysis->IsNumber())
				analyser.AnalyseWithMorphology(candidate, *analysis);
		}
		// The answer depends on what the simple analyses have put into the candidate, so this must
		// come after them.
		if (analyser.NeedsCompositeAnalysis(candidate)) {
			cache.LookupWordAnalyses(*context, text, 0x6801, analyses);
			for (const CWordAnalysisPtr& analysis : analyses)
				analyser.AnalyseComposite(candidate, *analysis);
			// Only after all composite analyses is it known which parts were found, and the whole
			// is added last.
			analyser.AddCompositeFallbacks(candidate);
		}
		std::string result = describe(candidate.AcceptedSegments);
		if (!candidate.PendingSegments.empty())
			result += "(" + describe(candidate.PendingSegments) + ")";
		return result;
	}

	DictionaryWriter::CDictionary description{0x0409};
	std::optional<CCompiledDictionary> dictionary;
	const CDataFolder folder{u"English", lexicon};
	CPtr<const ILanguage> morphology;
	CGrammarValueConvertor convertor;
	CPtr<CDictionaryContext> context;
	// Shared by all calls within a test. The options of the analyser don't enter the lookup, so
	// the same text can be analysed again under other options.
	CWordAnalysisCache cache{2001};

private:
	static std::string describe(const CArray<CLexicalSegmentPtr>& segments)
	{
		std::string text;
		for (const CLexicalSegmentPtr& segment : segments) {
			text += "[" + std::to_string(segment->Begin) + "," + std::to_string(segment->End) + ") " +
			        Utf8Str(GetSegmentKindName(segment->Kind)) + " " + Utf8Str(segment->Text) + "=" +
			        Utf8Str(segment->Lemma);
			const std::pair<bool, std::string_view> marks[] = {
				{segment->IsRare, "rare"},
				{segment->IsSpelledIncorrectly, "misspelt"},
				{segment->LeftCompositePart, "left"},
				{segment->RightCompositePart, "right"},
				{segment->IsCompositeFallback, "fallback"},
			};
			for (const auto& [isSet, mark] : marks)
				text += isSet ? " " + std::string(mark) : "";
			text += ";";
		}
		return text;
	}
};

} // namespace

TEST_F(MorphoWordAnalyser, MakesSegmentsOfAnalyses)
{
	// In "teacup" the parts 0 to 3 and 3 to 6 are marked left and right, and the whole 0 to 6
	// follows as the fallback. In "tea-cups" the hyphen at 3 belongs to no segment and the parts
	// are words by themselves. A part without a lexeme is accepted after a hyphen, as in
	// "tea-glim", but spoils "teaglim". "teapot" has its own lexeme, so the whole is a Word and
	// comes before its parts.
	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"cats", "[0,4) Word cats=cat;"}, // the verb has no lexeme
		{u"catz", "[0,4) Word catz=cat rare;"},
		{u"glim", "([0,4) Emergency glim=#UnknownWord;)"},
		{u"London", "([0,6) PersonalName London=#UnknownName;)"},
		{u"BBC", "([0,3) Acronym BBC=#Acronym;)"},
		{u"bbc", ""}, // written as no acronym is, and unknown otherwise
		{u"25", ""},  // the number model's

		// Parts that are written together leave the whole as an unknown word; a hyphen doesn't.
		{u"teacup", "[0,3) Word tea=tea left;[3,6) Word cup=cup right;[0,6) Emergency teacup=#UnknownWord fallback;"},
		{u"tea-cups", "[0,3) Word tea=tea;[4,8) Word cups=cup;"},
		{u"5-cat", "[0,1) Number 5=#Number;[2,5) Word cat=cat;"},
		{u"tea-glim", "[0,3) Word tea=tea;[4,8) Emergency glim=#UnknownWord;"},
		{u"teaglim", ""},
		// The dictionary says where its own compounds may be split.
		{u"teapot", "[0,6) Word teapot=teapot;[0,3) Word tea=tea left;[3,6) Word pot=pot right;"},
	};
	const CMorphoWordAnalyser analyser(context);
	for (const auto& [text, expected] : cases)
		EXPECT_EQ(Analyse(text, analyser), expected) << Utf8Str(text);
}

TEST_F(MorphoWordAnalyser, MindsItsOptions)
{
	// One analyser is changed step by step: the odd capital in "cAts" is first marked as a
	// mistake, then refused when corrections are off, and at last accepted without a mark although
	// they are still off.
	CMorphoWordAnalyser analyser(context);
	EXPECT_EQ(Analyse(u"cAts", analyser), "[0,4) Word cAts=cat misspelt;");
	analyser.SpellingCorrectionsEnabled = false;
	EXPECT_EQ(Analyse(u"cAts", analyser), "");
	analyser.MorphologyFlag = true;
	EXPECT_EQ(Analyse(u"cAts", analyser), "[0,4) Word cAts=cat;");
}

TEST_F(MorphoWordAnalyser, WorksWithoutADictionary)
{
	// Replaces the context of the fixture by one with the morphology alone, so there are no
	// lexemes and no convertor.
	context = MakeObject<CDictionaryContext>(morphology, nullptr, nullptr);
	CMorphoWordAnalyser analyser(context);
	analyser.DictionaryFreeMode = true;
	// The lemma is then the word as written, "glims", and not "glim".
	analyser.UseMorphologyLemmas = false;
	analyser.KeepMorphologyGrammarValues = true;
	EXPECT_EQ(Analyse(u"glims", analyser), "[0,5) Word glims=glims;");
}

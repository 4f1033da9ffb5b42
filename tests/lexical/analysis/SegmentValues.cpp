/*
 * Checks the lemmas and grammar values that the analyser gives to acronyms and to words it had to
 * guess. expectSegments takes a table of texts, runs them all through one analyser, validates each
 * graph and joins the descriptions of the segments that a describing function accepts. The
 * functions acronyms and guesses choose the segments, and both print through describeGuess, so a
 * change of its format touches the expected strings of both. The last test builds its graph by
 * hand and runs the calculator without the rest of the analysis.
 */
#include "context/TextMarkup.h"
#include "dictionary/SemanticDictionary.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "lexical/analysis/UnknownWordGrammarValueCalculator.h"
#include "support/LexicalText.h"
#include "support/Morphology.h"

namespace {

// An empty Segments says that no segment of the text may be accepted, which is how the cases state
// that a reading must be absent.
struct CValueCase {
	std::u16string_view Text;
	std::string Segments;
};

// The cases and numbers among its forms.
std::string describeValues(const CLexicalAnalyser& analyser, const CLexicalSegment& segment)
{
	// The values of all forms are pooled: "Nom Gen Acc Sin Plu" tells which cases and numbers
	// occur, but not which case goes with which number.
	const ILanguage& morphology = *analyser.GetDictionaryContext().Morphology;
	std::string text;
	// The order of this list is the order in the expected strings, whatever the order of the
	// forms. A name is cut to three letters, so Possessive prints as " Pos".
	for (const std::u16string_view name : {u"Possessive", u"Nominative", u"Genitive", u"Dative", u"Accusative",
	                                       u"Instrumental", u"Prepositional", u"Singular", u"Plural"}) {
		// A language need not have each of these categories. A name it does not know is passed
		// over.
		const std::optional<CCategoryValue> value = morphology.FindValue(name);
		if (value && std::ranges::any_of(segment.MorphologyGrammarValues,
		                                 [&](const CGrammarValue& form) { return form.HasValue(*value); }))
			text += " " + Utf8Str(name.substr(0, 3));
	}
	// The two collections must be filled or empty together, also for segments without any grammar.
	EXPECT_EQ(segment.GrammarValueSets.empty(), segment.MorphologyGrammarValues.empty());
	return text;
}

// "text=lemma|lemma Case Number"
std::string describeGuess(const CLexicalAnalyser& analyser, const CLexicalSegment& segment)
{
	// The single lemma comes first and the list follows, parted by bars. With no single lemma and
	// a list of two, a and b, the result is "a|b", without a bar in front.
	std::string lemmas = Utf8Str(segment.MorphoLemma);
	for (const CUnicodeString& lemma : segment.MorphologyLemmas)
		lemmas += (lemmas.empty() ? "" : "|") + Utf8Str(lemma);
	// Without a lemma the equals sign goes too, so an acronym that has neither lemma nor values
	// prints as its text alone: "a".
	return (lemmas.empty() ? "" : "=" + lemmas) + describeValues(analyser, segment);
}

// The describing function returns nothing for a segment to skip, but an empty string for one to
// list by its text alone. The two must not be mixed up.
template <class TDescribe>
std::string describeSegments(const CLexicalStructure& structure, TDescribe describe)
{
	std::string found;
	// Segments come out by their begin, so overlapping readings stand close together: "XIV, XIV
	// XV, XV" has two that begin at the same place.
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (const std::optional<std::string> text = describe(*segment))
				found += (found.empty() ? "" : ", ") + Utf8Str(structure.GetText(position, segment->End)) + *text;
		}
	}
	return found;
}

// Both the tools and their language are fixed for a whole table, so each language needs a call of
// its own.
template <class TDescribe>
void expectSegments(const CLexicalTools& tools, bool findsNames, std::initializer_list<CValueCase> cases,
                    TDescribe describe)
{
	CLexicalAnalyser analyser(*tools.Context()->GrammarValueConvertor, false);
	analyser.SetFindProperNames(findsNames);
	// Corrections would add segments for words that the text does not contain, and these could
	// turn up in the strings.
	analyser.SetSpellingCorrectionsDisabled(true);
	analyser.SetModelDetails(true);
	for (const auto& [text, expected] : cases) {
		const auto structure = analyser.Analyze(CEngineTextWithFormatting(text), CTextMarkup(), CLexicalText::Begin);
		EXPECT_TRUE(analyser.ValidateLexicalStructure(*structure)) << Utf8Str(text);
		// Binds the analyser and the graph, so that describeSegments can do with a function of one
		// segment.
		const auto describeOne = [&](const CLexicalSegment& segment) {
			return describe(analyser, *structure, segment);
		};
		EXPECT_EQ(describeSegments(*structure, describeOne), expected) << Utf8Str(text);
	}
}

// A + marks an acronym beside a word of the dictionary.
std::optional<std::string> acronyms(const CLexicalAnalyser& analyser, const CLexicalStructure& structure,
                                    const CLexicalSegment& segment)
{
	if (segment.Kind != TLexicalSegmentKind::Acronym)
		return {};
	// The plus follows the text directly and the rarity comes last, as in "А+ rare".
	return (structure.HasParallelSegmentOfKinds(DictionaryWordSegmentKinds, segment) ? "+" : "") +
	       describeGuess(analyser, segment) + (segment.IsRare ? " rare" : "");
}

std::optional<std::string> guesses(const CLexicalAnalyser& analyser, const CLexicalStructure&,
                                   const CLexicalSegment& segment)
{
	// A segment still waiting for its morphology is accepted as well, so one that was left
	// unfinished shows in the string instead of vanishing from it.
	if (!segment.IsPseudolemmatized && !segment.IsWaitingForMorphology)
		return {};
	// Other kinds get no suffix. This tells the two readings of Brandor apart, one plain and one
	// marked as a name.
	return describeGuess(analyser, segment) + (segment.Kind == TLexicalSegmentKind::PersonalName ? " (name)"
	                                           : segment.Kind == TLexicalSegmentKind::Word       ? " (word)"
	                                                                                             : "");
}

} // namespace

// Neighbouring cases differ in one detail. A final "a" is an acronym before the end of a
// paragraph, U+2029, but not before a mere line break, U+2028. Quotation marks count only as a
// matching pair, and "p." only where no number follows.
TEST(SegmentValues, LettersAndLoneAbbreviationsBecomeAcronyms)
{
	expectSegments(CLexicalTools(0x0409), false,
	               {
					   {u"The boy saw a cat", ""},
					   {u"The boy saw a\u2028cat", ""},
					   {u"The boy saw a", "a"},
					   {u"The boy saw a\u2029The girl saw a\u2029The cat", "a, a"},
					   {u"The book (letter a) is old", "a"},
					   {u"The letter a ; the book", "a+"},
					   {u"The a of the book is old", "a+"},
					   {u"The boy saw a not old cat", ""},
					   {u"The letter “I” is old", "I+"},
					   {u"The letter “I\" is old", ""},
					   {u"The boy saw p. 5", ""},
					   {u"The boy saw p. (XIV)", ""},
					   {u"The boy saw p. of the book", "p.+"},
					   {u"The boy saw Fig. of the book", ""}, // the dictionary has no such acronym
					   {u"The river is 5 km, km", ""},
					   {u"The river is two km", ""},
					   {u"The km is old", "km+"},
				   },
	               acronyms);
	// Case matters within quotation marks: «слово В» gives an acronym, «слово в» does not.
	expectSegments(CLexicalTools(0x0419), false,
	               {
					   {u"Кошка спит, а собака видит сад", ""},
					   {u"Кошка видит (слово а) сад", "а"},
					   {u"Кошка видит «слово В» и сад", "В+"},
					   {u"Кошка видит «слово в» и сад", ""},
					   {u"Кошка видит, напр. А и сад", "А+ rare"},
					   {u"Кошка спит. А собака видит сад", ""},
				   },
	               acronyms);
}

// Capitals count only against their surroundings: CAT is an acronym in an ordinary sentence, but
// not where the whole sentence is in capitals. In ZRBs the small s is read as a plural ending,
// which leaves the lemma ZRB.
TEST(SegmentValues, CapitalsMakeAcronyms)
{
	expectSegments(CLexicalTools(0x0409), true,
	               {
					   {u"A cat saw the dog. I saw a boy.", ""},
					   {u"The boy saw the CAT.", "CAT+"},
					   {u"THE BOY SAW THE CAT.", ""},
					   {u"The boy saw the CAT-DOG- book.", "CAT-DOG"},
					   {u"The boy saw XIV books.", "XIV"},
					   {u"The boy saw the BoOk.", "BoOk"},
					   {u"The boy saw the I-book.", "I+"},
					   {u"The boy saw the ZRBs.", "ZRBs=ZRB Plu"},
					   {u"The boy saw the XIV XV, XX.", "XIV, XIV XV, XV, XX"},
					   {u"The boy saw the XIV CAT.", "XIV, CAT+"},
				   },
	               acronyms);
}

// Other forms in the same text narrow a guess. Alone, куздры has three possible lemmas; beside
// куздру and куздрой only куздра is left, as it fits them all.
TEST(SegmentValues, EndingsTellLemmaAndGrammar)
{
	expectSegments(CLexicalTools(0x0409), true,
	               {
					   {u"The cat saw the dog.", ""},
					   {u"The zorbs sleep.", "zorbs=zorb Sin Plu"},
					   {u"The zorbs saw the zorb.", "zorbs=zorb Sin Plu, zorb=zorb Sin Plu"},
					   {u"The cat saw Brandor.", "Brandor=Brandor Sin, Brandor=Brandor Sin (name)"},
					   {u"The vlogger saw vloggers and vloggers.",
	                    "vlogger=vlogger Sin (word), vloggers=vlogger Plu (word), vloggers=vlogger Plu (word)"},
				   },
	               guesses);
	expectSegments(CLexicalTools(0x0419), true,
	               {
					   {u"Кошка видит бокрёнками.", "бокрёнками=бокрёнка|бокрёнок|бокрёнк Ins Plu"},
					   {u"Кошка видит куздры.", "куздры=куздр|куздра|куздрый Nom Gen Acc Sin Plu"},
					   {u"Кошка видит куздру и куздры с куздрой.",
	                    "куздру=куздра Acc Sin, куздры=куздра Nom Gen Acc Sin Plu, куздрой=куздра Ins Sin"},
					   {u"Блогер дал блогеру книгу.", "Блогер=блогер Nom Sin (word), блогеру=блогер Dat Sin (word)"},
				   },
	               guesses);
}

// In this language endings may stand behind a hyphen.
static constexpr std::string_view hyphenLexicon = R"(
language 0x0409
letters  abcdefghijklmnopqrstuvwxyz -.
joining  -
rank     forms
category PartOfSpeech  Noun Verb
category Case          Common Possessive
category Number        Singular Plural
category NounType      CommonNoun ProperNoun
paradigm book productive Noun CommonNoun
	             Singular   Plural
	Common       -          --es
	Possessive   --         --en
words
	book book 10
)";

// In the lexicon a lone hyphen is the empty ending, and a second one belongs to the ending itself.
// So "zorb-" is the possessive and "zorb-es" the plural, while "zorb-ix" goes no further than
// "zorb-", and a blank stops the word at once.
TEST(SegmentValues, WordsGoOnOverHyphensToTheirEndings)
{
	// The folder and the dictionary are declared before the tools, so they are destroyed after
	// them.
	const CDataFolder folder(u"English", hyphenLexicon);
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(0x0409);
	const CLexicalTools tools(folder.Load(0x0409), dictionary.Get());
	expectSegments(tools, true,
	               {
					   {u"zorb-es book", "zorb=zorb Sin, zorb-=zorb Pos Sin, zorb-es=zorb Plu, es=es Sin"},
					   {u"zorb- book", "zorb=zorb Sin, zorb-=zorb Pos Sin"},
					   {u"zorb-ix book", "zorb=zorb Sin, zorb-=zorb Pos Sin"},
					   {u"zorb es book", "zorb=zorb Sin, es=es Sin"},
				   },
	               guesses);
}

// The language has no names, so no ending fits one.
TEST(SegmentValues, ANameWithoutGrammarGoesUnlessItIsTheOnlyReading)
{
	const CDataFolder folder(u"English", hyphenLexicon);
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(0x0409);
	const CLexicalTools tools(folder.Load(0x0409), dictionary.Get());
	const CLexicalAnalyser analyser(*tools.Context()->GrammarValueConvertor, false);
	CLexicalText text(tools, u"ZorbZorb");
	// Takes offsets into the text. The graph does not start at zero, so text.Begin is added to
	// both.
	const auto add = [&](int begin, int end, TLexicalSegmentKind kind, std::u16string_view lemma) {
		text.Structure.AddSegment(
			analyser.CreateSegment(text.Structure, text.Begin + begin, text.Begin + end, kind, lemma));
	};
	// Only the second name has a rival: the two acronyms lead from 4 to 8 by way of 6. From 0 to 4
	// there is no other way.
	add(0, 4, TLexicalSegmentKind::PersonalName, u"#UnknownName");
	add(4, 8, TLexicalSegmentKind::PersonalName, u"#UnknownName");
	add(4, 6, TLexicalSegmentKind::Acronym, u"#Acronym");
	add(6, 8, TLexicalSegmentKind::Acronym, u"#Acronym");
	// Neither name gets any grammar. The one over 4-8 is removed, but without the one over 0-4 the
	// graph would be broken, so it stays.
	CUnknownWordGrammarValueCalculator(text.Structure, *tools.Context(), false, false).Calculate();
	EXPECT_EQ(text.Segments(), "0-4 PersonalName #UnknownName, 4-6 Acronym #Acronym, 6-8 Acronym #Acronym");
	EXPECT_TRUE(analyser.ValidateLexicalStructure(text.Structure));
}

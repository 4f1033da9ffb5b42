/*
 * Runs analysers over short English and Russian samples and compares the readings they find with
 * expected strings. The fixture turns name finding and spelling corrections off, and its helpers
 * print a finished structure either as bracketed segments or as text with marked full stops. Both
 * helpers get the structure from AnalyseAndValidate. One test goes round the analysers and calls
 * single steps on a handmade structure, where the rivals for a stretch can be chosen freely. The
 * last test feeds random mixtures of pieces to the three analysers and has no expected output.
 */
#include "dictionary/words/Lexeme.h"
#include "lexical/analysis/EmergencySteps.h"
#include "lexical/analysis/PunctuatorFilters.h"
#include "support/SampleAnalyser.h"

#include <random>

namespace {

class CWordStepsTest : public testing::Test {
protected:
	// The order of these members matters: plain is built from the context of english, and members
	// are initialised in the order of their declaration, so english must stand before it.
	CSampleAnalyser english{English}, russian{Russian};
	CLexicalAnalyser plain{english.Context()->Morphology,          nullptr, nullptr,
	                       TLexicalAnalysisMode::SegmentationOnly, true,    false};

	struct CCase {
		std::u16string_view Text;
		std::string_view Segments;
	};

	// Names and corrections are other steps' business.
	CWordStepsTest()
	{
		// The list needs its type spelled out, since the sample analysers and plain give pointers
		// of different types and a bare braced list could not be deduced.
		for (CLexicalAnalyser* analyser : std::initializer_list<CLexicalAnalyser*>{&english, &russian, &plain}) {
			analyser->SetFindProperNames(false);
			analyser->SetSpellingCorrectionsDisabled(true);
		}
	}

	// "[Th.]Initials", "[abc]#Acronym", "[re]rebuild"; ? is for rare, ! for misspelt, !! for that at a cost.
	static std::string describe(const CLexicalStructure& structure, const CLexicalSegment& segment)
	{
		// The slice of the text that the segment covers, which may differ from the segment's own
		// text: in "(re)build" the slice is "re" while the segment says "rebuild", so it prints as
		// "[re]rebuild".
		const std::u16string_view written = structure.GetText(segment.Begin, segment.End);
		std::string text = "[" + Utf8Str(written) + "]";
		// The first match wins. Initials and spaces print their kind, then a lemma with # prints
		// as it is, and only then does a differing text count; a plain word shows nothing behind
		// its bracket.
		if (segment.Kind == TLexicalSegmentKind::Initials || segment.Kind == TLexicalSegmentKind::Space)
			text += Utf8Str(GetSegmentKindName(segment.Kind));
		else if (segment.Lemma.starts_with(u'#'))
			text += Utf8Str(segment.Lemma);
		else if (segment.Text != written)
			text += Utf8Str(segment.Text);
		// A cost equal to a default CQuality gives one mark, any other cost gives two. The mark
		// for rare comes last, so it can follow either.
		if (segment.IsSpelledIncorrectly)
			text += segment.SpellingCorrectionCost == CQuality() ? "!" : "!!";
		return segment.IsRare ? text + "?" : text;
	}

	// All readings but plain spaces; those that look alike once.
	static std::string describe(const CLexicalStructure& structure)
	{
		std::string text;
		for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
			// The set drops equal descriptions and sorts the rest by bytes, and expected strings
			// must follow that order. "[ISBN 1-23-4]" comes before "[ISBN]" because a space sorts
			// before a closing bracket. Across positions the order is that of the text.
			std::set<std::string> readings;
			for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (!segment->IsOverlay() && segment->Text != u" ")
					readings.insert(describe(structure, *segment));
			}
			for (const std::string& reading : readings)
				text += (text.empty() ? "" : " ") + reading;
		}
		return text;
	}

	static void expect(const CLexicalAnalyser& analyser, std::initializer_list<CCase> cases)
	{
		for (const auto& [text, segments] : cases)
			EXPECT_EQ(describe(*AnalyseAndValidate(analyser, text)), segments) << Utf8Str(text);
	}

	// The text with a | behind each full stop that may still end a sentence.
	static void expectStops(const CLexicalAnalyser& analyser, std::initializer_list<std::u16string_view> cases)
	{
		for (const std::u16string_view expected : cases) {
			std::u16string text(expected);
			// The marks are taken out to get the input, then put back where the analyser left a
			// full stop, so one string serves as both input and expectation.
			std::erase(text, u'|');
			const auto structure = AnalyseAndValidate(analyser, text);
			// Goes from the end to the beginning so that an inserted mark doesn't shift the
			// offsets still to come. In the first English case marks go in at 31 and then at 15;
			// the other way round, the second would have to go in at 32.
			for (int end = structure->GetEnd(); end > structure->GetBegin(); --end) {
				if (structure->HasFullStopSegment(end - 1, end))
					text.insert(end - structure->GetBegin(), u"|");
			}
			EXPECT_EQ(Utf8Str(text), Utf8Str(expected));
		}
	}
};

} // namespace

TEST_F(CWordStepsTest, FindsPatterns)
{
	// A match stands beside its parts and doesn't replace them. It needs a whole word in front and
	// a whole number behind: neither "xISBN" nor "1-2x" gives a template expression.
	expect(english,
	       {
			   {u"ISBN 1-23-4, cat", "[ISBN 1-23-4]#TemplateExpression [ISBN]#Acronym [1-23-4]#Number [,] [cat]"},
			   {u"a ISBN\u00A01-23 cat",
	            "[a] [ISBN]#Acronym [ISBN\u00A01-23]#TemplateExpression [\u00A0]Space [1-23]#Number [cat]"},
			   {u"ISBN 1-2x cat", "[ISBN]#Acronym [1-2x]#Expression [cat]"},
			   {u"xISBN 1-2 cat", "[xISBN]#Acronym [1-2]#Number [cat]"},
			   {u"cat ISBN 1-2", "[cat] [ISBN]#Acronym [1-2]#Number"},
		   });
	expect(russian, {{u"книга ISBN 5-17.", "[книга] [ISBN 5-17]#TemplateExpression [ISBN]#Acronym [5-17]#Number [.]"}});

	const auto lexemeCount = [this](std::u16string_view number) {
		// Takes the first number segment found anywhere in the text and counts its lexemes. The
		// text must contain a number, since the result of the search is used unchecked. The
		// structure lives until the end of the return statement, long enough for the size to be
		// copied.
		return AnalyseAndValidate(english, number)
		    ->FindSegmentOfKind(TLexicalSegmentKind::Number, CLexicalText::Begin, INT32_MAX)
		    ->Lexemes.size();
	};
	EXPECT_EQ(lexemeCount(u"1999"), 2u) << "a year is a number too";
	EXPECT_EQ(lexemeCount(u"10:30"), 1u) << "a time is not";
}

TEST_F(CWordStepsTest, KeepsPartsWhereTheyArePartsOfSomething)
{
	// A bracketed part takes the text of the whole word only where the two make one: "re" before
	// "build" becomes "rebuild", but before "open" it stays an unknown word. Spaces inside the
	// brackets leave the reading there and make it rare.
	expect(english, {
						{u"cat... dog", "[cat] [...] [dog]"},
						{u"(re)build", "[(] [re]rebuild [)] [build]"},
						{u"( re ) build", "[(] [re]rebuild? [)] [build]"},
						{u"((re)build", "[(] [(] [re]rebuild [)] [build]"},
						{u"(re)open", "[(] [re]#UnknownWord [)] [open]"},
						{u"(12x)build", "[(] [12x]#Acronym [)] [build]"},
						{u"(old)cat", "[(] [old] [)] [cat]"},
					});
	// For plain, "pre-qzx" and "qzx-pre" also get a reading as one expression, while "pre-the" and
	// "anti-cat" fall into their parts only.
	expect(plain, {{u"anti-cat", "[anti] [-] [cat]"},
	               {u"pre- and", "[pre] [-] [and]"},
	               {u"pre-qzx", "[pre-qzx]#Expression [pre]#UnknownWord [-] [qzx]#Acronym"},
	               {u"qzx-pre", "[qzx-pre]#Expression [qzx]#Acronym [-] [pre]#UnknownWord"},
	               {u"pre-the", "[pre]#UnknownWord [-] [the]"},
	               {u"(un)happy", "[(] [un]#UnknownWord [)] [happy]"}});
	expect(russian, {{u"(авиа)письмо", "[(] [авиа]авиаписьмо [)] [письмо]"},
	                 {u"авиаписьмо", "[авиа] [авиаписьмо] [письмо]"}}); // the dictionary says where it may be split
}

TEST_F(CWordStepsTest, FindsChainsOfHyphenatedWords)
{
	const auto isOneChain = [](const CLexicalAnalyser& analyser, std::u16string_view text) {
		const auto structure = AnalyseAndValidate(analyser, text);
		// The end is one less than that of the structure to leave out the closing full stop, so a
		// sample must end with exactly one character that isn't part of the chain.
		return structure->HasSegmentWithLemma(u"#Hyphenoid", structure->GetBegin(), structure->GetEnd() - 1);
	};
	EXPECT_TRUE(isOneChain(english, u"cat-and-dog."));
	EXPECT_TRUE(isOneChain(russian, u"кошка-и-собака."));
	EXPECT_FALSE(isOneChain(english, u"cat - and - dog."));
}

TEST_F(CWordStepsTest, JoinsSignsNamesAndInitials)
{
	// "Do." can be initials before "Brown" but not before "The", and "CAT." in capitals can't be.
	// Chains of initials keep their shorter readings: "A. B. C." also appears without its last
	// stop, and "B. C." begins its own chain at the second letter.
	expect(english,
	       {
			   {u"cat (!) dog", "[cat] [(!)]Space [dog]"},
			   {u"cat (?) dog", "[cat] [(?)]#ForeignWord [dog]"},
			   {u"cat ( ) dog", "[cat] [( )]#ForeignWord [dog]"},
			   {u"cat \"?\" dog", "[cat] [\"?\"]#ForeignWord [dog]"},
			   {u"cat \",\" dog", "[cat] [\"] [\"]? [,] [\"] [dog]"},
			   {u"cat \" \" dog", "[cat] [\"] [\"] [dog]"},
			   {u"see Do. Brown", "[see] [Do.]Initials [Do] [.] [Brown]"},
			   {u"see Do. The", "[see] [Do] [.] [The]"},
			   {u"see CAT. Brown", "[see] [CAT] [.] [Brown]"},
			   {u"see Do. Be. B. x",
	            "[see] [Do. Be. B.]Initials [Do.]Initials [Do] [.] [Be.]Initials [Be] [.] [B.]Initials [x]#Acronym"},
			   {u"see A. Do. Brown",
	            "[see] [A. Do.]Initials [A.]Initials [A]#Acronym [A]Initials [.] [Do.]Initials [Do] [.] [Brown]"},
			   {u"see A. B. C. Brown",
	            "[see] [A. B. C.]Initials [A. B. C]Initials [A]#Acronym [.] [B. C.]Initials [B. C]Initials "
	            "[.] [Brown]"},
		   });
	expect(plain, {{u"O'Dreel sleeps", "[O'Dreel]#UnknownWord [O]#Acronym ['] [Dreel]#UnknownWord [sleeps]"},
	               {u"cat' dog", "[cat] ['] [dog]"}});
	expect(russian, {{u"вижу Он. Браун", "[вижу] [Он.]Initials [Он] [.] [Браун]"}});
}

TEST_F(CWordStepsTest, JoinsForeignWords)
{
	// Neighbouring Latin words become one foreign segment, and a comma ends the run. With "free
	// sft. Кошка" the stop is left open: one reading takes it in, the other leaves it as a
	// punctuator.
	expect(russian,
	       {
			   {u"книга Free Software Foundation спит", "[книга] [Free Software Foundation]#ForeignWord [спит]"},
			   {u"книга free, open", "[книга] [free]#ForeignWord [,] [open]#ForeignWord"},
			   {u"книга free sft. Кошка", "[книга] [free sft.]#ForeignWord [free sft]#ForeignWord [.] [Кошка]"},
			   {u"книга BBC CNN", "[книга] [BBC CNN]#ForeignWord [BBC]#Acronym [CNN]#Acronym"},
			   {u"ФСБ МВД, КГБ НКВД, ВВС ВМФ", "[ФСБ МВД]#Acronym [ФСБ]#Acronym [МВД]#Acronym [,] [КГБ НКВД]#Acronym "
	                                           "[КГБ]#Acronym [НКВД]#Acronym [,] [ВВС]#Acronym [ВМФ]#Acronym"},
			   {u"кошка.Собака спит", "[кошка] [.] [Собака] [спит]"},
		   });
	expect(english, {
						{u"see λογος εργον cat", "[see] [λογος εργον]#ForeignWord [cat]"},
						{u"see λογος-εργον cat", "[see] [λογος-εργον]#Expression [cat]"},
						{u"see кошка-собака cat", "[see] [кошка-собака]#ForeignWord [cat]"},
					});
}

TEST_F(CWordStepsTest, WeighsUnknownAndMisspeltWords)
{
	// "umbrage" keeps an unknown-word reading beside the ordinary one, and "e.g." stays one
	// segment with its stops inside.
	expect(english, {
						{u"take umbrage", "[take] [umbrage] [umbrage]#UnknownWord"},
						{u"see e.g. cats", "[see] [e.g.] [cats]"},
						{u"reread", "[reread]#UnknownWord"},
					});
	expect(russian, {{u"бить баклуши", "[бить] [баклуши] [баклуши]#UnknownWord"}});

	// Corrections go on for this test alone; the framework builds a new fixture for each test, so
	// the constructor's setting is back for the next one. The misspelt reading is free of cost in
	// both cases, and behind the capitalised "Вижу" the unknown word survives as well.
	russian.SetSpellingCorrectionsDisabled(false);
	expect(russian, {{u"вижу браун", "[вижу] [браун]!"}, {u"Вижу браун", "[Вижу] [браун]! [браун]#UnknownWord"}});
}

TEST_F(CWordStepsTest, LeavesFullStopsToAbbreviations)
{
	// Neighbouring cases differ in little, so that each shows what tips the balance. A closing
	// bracket soon after "qzx. Dogs" takes the stop away, one much further on doesn't, and neither
	// does one whose opening partner was closed before. Three "qzx." before "Cats" lose their
	// stops, while in the case with four, the last before "Dogs", all keep them.
	expectStops(english, {
							 u"The cat sleeps.| The dog sleeps.|",
							 u"Dr. Brown sleeps.|",
							 u"See e.g. Brown.|",
							 u"See qzx. and sleep.|",
							 u"See qzx., and sleep.|",
							 u"See qzx.| The cat sleeps.|",
							 u"Cats (see qzx. Dogs) sleep.|",
							 u"Cats (see qzx.| Dogs sleep on the floor of the old boat of the boy) sleep.|",
							 u"Cats (see) qzx.| Dogs) sleep.|",
							 u"See qzx. Cats, qzx. Cats, qzx. Cats.|",
							 u"See qzx.| Cats, qzx.| Cats, qzx.| Cats, qzx.| Dogs.|",
							 u"See the cat of J. Martin.|",
							 u"See Brown J.| Brown sleeps.|",
							 u"See the cat J.| Dogs sleep.|",
							 u"See Fig. 5 and sleep.|",
							 u"See qzx.| 5 cats sleep.|",
							 u"See cats, qzx. 5 and dogs.|",
							 u"See cats, etc.| 5 dogs sleep.|",
						 });
	expectStops(russian, {u"Кошка, напр. Браун, спит.|", u"Вижу гл. 5 и книгу.|", u"Я вижу А. Брауна.|"});
}

TEST_F(CWordStepsTest, SortsOutPunctuators)
{
	// Each quotation mark of a pair has two readings, one of them rare; a mark without a partner
	// has just one.
	expect(english, {
						{u"see \"cat\" sleep", "[see] [\"] [\"]? [cat] [\"] [\"]? [sleep]"},
						{u"see \" cat", "[see] [\"] [cat]"},
					});
}

// Rivals that the small sample languages don't have. A letter is a reading of the whole text: w a word, m a misspelt
// one, u an unknown one, f an unknown one that is the fallback of a compound, p a punctuator. Capitals are names; $
// marks a cost.
TEST(WordSteps, ChooseAmongRivals)
{
	// The rows with "mw" show how length and case add up. "Abc" is both short and capitalised, and
	// the misspelt reading goes; "Abcd" and "abc" are only one of the two, and it stays at a cost;
	// "abcd" is neither, and it stays free. With an unknown word as the only rival, "Abc" keeps it
	// free too.
	const struct {
		void (*Step)(CLexicalStructure&);
		std::u16string_view Text;
		std::string_view Before, After;
	} cases[] = {
		{mergeEmergencyCompositeArcs, u"abcd", "wf", "w"},
		{mergeEmergencyCompositeArcs, u"abcd", "fu", "f"},
		{mergeEmergencyCompositeArcs, u"abcd", "fFf", "fF"},
		{mergeEmergencyCompositeArcs, u"abcd", "uF", "fF"},
		{mergeEmergencyCompositeArcs, u"abcd", "Uf", "Uf"},
		{filterEmergencySegments, u"abcd", "uwU", "wU"},
		{filterEmergencySegments, u"abcd", "um", "um"},
		{filterIncorrectlySpelledSegments, u"Abc", "mw", "w"},
		{filterIncorrectlySpelledSegments, u"Abcd", "mw", "m$w"},
		{filterIncorrectlySpelledSegments, u"abc", "mw", "m$w"},
		{filterIncorrectlySpelledSegments, u"abcd", "mw", "mw"},
		{filterIncorrectlySpelledSegments, u"Abc", "mu", "mu"},
		{filterPunctuatorsByNormalAlternatives, u"&", "pwp", "w"},
	};
	for (const auto& [step, text, before, after] : cases) {
		using enum TLexicalSegmentKind;
		CLexicalStructure structure(0, CEngineTextWithFormatting(text), 0x0409);
		for (const char code : before) {
			// The small letter picks the kind and the flags, and the case of the original picks
			// the case type, so "F" and "f" differ only in being a name or not.
			const int letter = std::tolower(code);
			auto segment = std::make_unique<CLexicalSegment>(letter == 'p'                    ? Punctuator
			                                                 : letter == 'u' || letter == 'f' ? Emergency
			                                                                                  : Word,
			                                                 0, structure.GetEnd());
			segment->IsSpelledIncorrectly = letter == 'm';
			segment->IsCompositeFallback = letter == 'f';
			segment->ClassifyingCaseTypes = {letter == code ? Morphology::WCT_Lower : Morphology::WCT_Proper};
			structure.AddSegment(std::move(segment));
		}
		step(structure);
		std::string left;
		for (const CLexicalSegment* segment : structure.GetOutgoing(0)) {
			// Uses the segment's id as an index into the letters, which works because segments are
			// added in the order of the letters and numbered from 0.
			const char code = before[segment->Id];
			// The flag is read again after the step, as a step may set it: in "uF" the unknown
			// word becomes a fallback, so its letter turns from u to f and the result is "fF".
			left += !segment->IsCompositeFallback ? code : std::isupper(code) ? 'F' : 'f';
			left += segment->SpellingCorrectionCost == QualityUnit ? "$" : "";
		}
		EXPECT_EQ(left, after) << Utf8Str(text) << " " << before;
	}
}

TEST_F(CWordStepsTest, KeepsAnyTextReadable)
{
	// Repeated entries raise the odds: a space is three times as likely to be drawn as a hyphen,
	// and a full stop twice.
	const std::u16string_view pieces[] = {
		u" ",     u" ",     u" ",    u".",      u".",   u"-",      u"(",    u")",     u"\"",       u"'",
		u"!",     u"?",     u"/",    u":",      u",",   u"\u2029", u"cat",  u"Cat",   u"re",       u"anti",
		u"build", u"A",     u"Th",   u"BBC",    u"qzx", u"Dr.",    u"Fig.", u"5",     u"ISBN 1-2", u"umbrage",
		u"кошка", u"Браун", u"авиа", u"письмо", u"ФСБ", u"λογος",  u"ﬁ",    u"\u00AD"};
	// The fixed seed and the plain remainders give the same texts with any standard library, which
	// the library's distributions would not promise.
	std::mt19937 random(1);
	// Stops after the first text that fails, so that one fault doesn't fill the output with
	// thousands of messages.
	for (int i = 0; i < 3000 && !HasFailure(); ++i) {
		std::u16string text;
		for (int count = 1 + random() % 12; count > 0; --count)
			text += pieces[random() % std::size(pieces)];
		// Adds the text to each failure reported further down, where the random input would
		// otherwise be unknown.
		SCOPED_TRACE(Utf8Str(text));
		// The structure is dropped; what counts are the checks made on the way. The analysers take
		// turns, so each gets a thousand texts if nothing fails.
		AnalyseAndValidate(i % 3 == 0 ? english : i % 3 == 1 ? russian : plain, text);
	}
}

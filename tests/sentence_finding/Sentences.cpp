/*
 * Runs texts through the lexical models and the search for bracketed constructions, and prints the
 * sentences found. CSentenceReader keeps the tools and models of one language and can read many
 * texts with them. For each text it fills a new lexical structure, lets the finder work on it and
 * then collects the overlay segments.
 */
#include "lexical_models/EmergencyModel.h"
#include "lexical_models/EnumerationModel.h"
#include "lexical_models/NumberModel.h"
#include "lexical_models/PunctuatorModel.h"
#include "lexical_models/WordModel.h"
#include "sentence_finding/BracketedConstructionsFinder.h"
#include "lexical_graph/TextMarkup.h"
#include "support/LexicalText.h"

namespace {

constexpr std::uint16_t English = 0x0409, Russian = 0x0419;

class CSentenceReader {
public:
	// The members are built in the order of their declaration: the models need the context of
	// Tools, and Emergency needs Words as well.
	explicit CSentenceReader(std::uint16_t language)
		: Tools(language), Punctuators(Tools.Context()), Words(Tools.Context(), true, 0, 0),
		  Numbers(Tools.Context()), Emergency(Tools.Context(), Words, nullptr)
	{
	}

	std::string Sentences(std::u16string_view text)
	{
		CLexicalText lexicalText(Tools, text);
		lexicalText.Read({&Punctuators, &Words, &Numbers, &Emergency});
		const CTextMarkup markup;
		CXmlLog log(u"/tmp/x.log");
		// The log is handed over just when the environment variable XLOG is set; otherwise the
		// finder gets null.
		const CSentenceFindingContext context = {
			.Structure = lexicalText.Structure, .Markup = markup, .Dictionary = Tools.Context()->Dictionary,  .Log = CSentenceFindingLog(getenv("XLOG") ? &log : nullptr)};
		CBracketedConstructionsFinder(context).FindBrackets();
		std::string result;
		const CLexicalStructure& structure = lexicalText.Structure;
		// Segments are listed by where they begin, with main sentences in square brackets and
		// other overlays in round ones. An overlay inside another is written out again after it or
		// before it, not nested in it, so its text appears twice.
		for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
			for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (segment->IsOverlay())
					result += (segment->IsMainSentence ? "[" : "(") + Utf8Str(structure.GetText(segment->Begin, segment->End)) + (segment->IsMainSentence ? "]" : ")");
			}
		}
		return result;
	}

private:
	const CLexicalTools Tools;
	CPunctuatorModel Punctuators;
	CWordModel Words;
	CNumberModel Numbers;
	CEmergencyModel Emergency;
};

TEST(Sentences, AreFound)
{
	CSentenceReader english(English);
	for (const char16_t* text : {u"The cat sleeps.", u"The cat sleeps. The dog sees the cat.", u"The cat sleeps. The dog sees the cat", u"\"The dog sleeps,\" said the girl.", u"The girl said: \"The dog sleeps.\" The cat sleeps.",u"The girl (the teacher) sleeps.", u"The dog sees the cat. (The cat sleeps.) The dog sleeps.", u"Dr. Brown came at 9:30. He saw the teacher.", u"The cat sleeps... The dog sleeps.", u"The cat... sleeps.", u"the cat sleeps. the dog sleeps."})
		std::cout << Utf8Str(text) << "\n    " << english.Sentences(text) << "\n";
}

} // namespace

// Counts in tagged text what the sample languages take from it: which kinds of words follow each other, and how often a
// word is what it may be. tools/count runs it; languages/CountedText.h tells how the result is written.

#include "Counts.h"
#include "Names.h"
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "dictionary/words/Lexeme.h"
#include "services/analysis/FragmentLexicalAnalysis.h"

#include <set>

using namespace Brindle;

namespace {

class CCounter {
public:
	explicit CCounter(const CGrammarValueConvertor& convertor)
		: dictionary(*convertor.GetDictionary()), names(convertor)
	{
	}

	void Count(const CTaggedSentence& sentence, const CLexicalStructure& text)
	{
		// A text without stops is cut where sentences end without one, as notes do. Treebanks have few of these.
		const bool lacksStop = ++sentenceCount % 2 == 0 && sentence.Words.back().Lemma == u".";
		rows.BeginSentence();
		for (const CTaggedWord& word : std::span(sentence.Words).first(sentence.Words.size() - lacksStop)) {
			if (word.Begin == word.End)
				continue;
			if (word.PartOfSpeech == "PUNCT" || word.PartOfSpeech == "SYM")
				countSign(text, word);
			else
				countWord(FindReadings(text, sentence, word, dictionary));
		}
		rows.EndSentence();
	}

	void Write(std::ostream& output) const
	{
		rows.Write(output);
		rivals.Write(output);
	}

	// How good the counts are that the dictionary has now.
	void WriteMistakes(std::ostream& output) const
	{
		output << dictionary.GetLanguage() << ": of " << wordCount << " words " << 100.0 * lostCount / wordCount
			   << " % are so unlikely to be what they are that trees may miss it\n";
		std::vector<std::pair<std::string, int>> often(mistakes.begin(), mistakes.end());
		std::ranges::stable_sort(often, std::greater(), &std::pair<std::string, int>::second);
		often.resize(std::min<std::size_t>(often.size(), 20));
		for (const auto& [mistake, times] : often)
			output << "\t" << times << "\t" << mistake << "\n";
	}

private:
	const CSemanticDictionary& dictionary;
	const CNames names;
	CRowCounts rows;
	CRivalCounts rivals;
	int sentenceCount = 0;
	int wordCount = 0;
	int lostCount = 0;
	CTimes mistakes;

	// Quotation marks and brackets stand anywhere.
	void countSign(const CLexicalStructure& text, const CTaggedWord& sign)
	{
		constexpr std::string_view counted[] = {"Comma", "FullStop",  "QuestionMark", "ExclamationMark",
		                                        "Colon", "Semicolon", "Ellipsis",     "Dash"};
		for (const CLexicalSegment* const segment : text.GetOutgoing(sign.Begin)) {
			if (segment->End != sign.End || segment->Punctuators == 0)
				continue;
			const TObjectId object = dictionary.Punctuators().Ids()[std::countr_zero(segment->Punctuators)];
			const std::string name = Utf8Str(dictionary.GetDebugInfo().GetObjectDebugInfo(object).Name());
			if (std::ranges::count(counted, name) != 0)
				rows.Add(name);
			return;
		}
	}

	void countWord(const std::vector<CWordReading>& readings)
	{
		if (readings.empty()) {
			rows.Add(std::string(CRowCounts::Unknown));
			return;
		}
		const CWordReading& chosen = readings.front();
		const std::string kind = names.NameKind(chosen);
		rows.Add(kind, findFunctionWord(chosen, kind));
		rate(readings);
		if (chosen.Lexeme->IsSpecial()) // the dictionary lacks the word
			return;
		std::set<std::string> words;
		for (const CWordReading& reading : readings) {
			if (!reading.Lexeme->IsSpecial())
				words.insert(names.NameWord(*reading.Lexeme));
		}
		rivals.Add({words.begin(), words.end()}, names.NameWord(*chosen.Lexeme));
	}

	// Each of these keeps its own company: "to" and "not" are both particles.
	std::string findFunctionWord(const CWordReading& reading, const std::string& kind) const
	{
		constexpr std::string_view others[] = {"Noun", "Verb", "Adjective", "Numeral"};
		if (reading.Lexeme->IsSpecial() || std::ranges::count(others, CNames::GetPartOfSpeech(kind)) != 0)
			return {};
		const std::size_t dot = kind.find('.');
		return names.NameWord(*reading.Lexeme) + (dot != kind.npos ? kind.substr(dot) : "");
	}

	// Which form of a word it is, trees find out.
	void rate(const std::vector<CWordReading>& readings)
	{
		constexpr CQuality LeastThatStays = CQuality::FromReal(-3);
		const CWordReading& chosen = readings.front();
		const CWordReading& best = std::ranges::max(readings, {}, &CWordReading::Quality);
		CQuality quality = chosen.Quality;
		for (const CWordReading& reading : readings) {
			if (reading.Segment == chosen.Segment && reading.Lexeme == chosen.Lexeme)
				quality = std::max(quality, reading.Quality);
		}
		++wordCount;
		if (quality - best.Quality > LeastThatStays)
			return;
		++lostCount;
		++mistakes[Utf8Str(chosen.Segment->Text) + ": " + names.NameWord(*chosen.Lexeme) + ", not " +
		           names.NameWord(*best.Lexeme)];
	}
};

void countAll(std::uint16_t language)
{
	CEngineContext context;
	const CEngineContextScope scope(context);
	context.SetLanguages(language, language);
	const SembraEngine::AnalysisParameters parameters;
	context.Profile.SetRequestedMode(parameters.AnalysisMode);
	CAnalysisProgressCallbackWrapper progress;
	CFragmentLexicalStructureBuilder builder(language, progress, parameters);
	builder.Analyser().SetSpellingCorrectionsDisabled(true); // the tags are of the text as it is

	CCounter counter(context.GetGrammarValueConvertor(language));
	for (CTaggedSentence sentence; ReadSentence(std::cin, sentence);) {
		const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
		document->ReplaceText(*document->GetBegin(), *document->GetEnd(), sentence.Text);
		const CFragmentLexicalAnalysis fragment(builder, *document->GetBegin(), *document->GetEnd(), progress);
		counter.Count(sentence, *fragment.Results().LexicalStructure);
	}
	counter.Write(std::cout);
	counter.WriteMistakes(std::cerr);
}

} // namespace

int main(int count, char** arguments)
{
	if (count != 2) {
		std::cerr << "usage: sembra_count LANGUAGE < TAGGED_TEXT\n";
		return 2;
	}
	LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine")));
	try {
		countAll(static_cast<std::uint16_t>(std::stoi(arguments[1], nullptr, 0)));
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}

/*
 * Prints for each sentence its trees or the readings of its words, then its meaning and, if asked
 * for, its translation. These come from separate requests for the same text: the first fills the
 * main part, a second one gives the semantemes, and TranslateDocument gives a pair of documents.
 * The sentences of the later ones are matched with those of the first by the offset at which they
 * begin, so all must work on the same text.
 */
#include "Sentences.h"

#include "Dictionaries.h"
#include "Documents.h"
#include "ErrorPrinter.h"
#include "Trees.h"
#include "ViewerWait.h"
#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"

#include <iomanip>
#include <iostream>

using namespace SembraEngine;

namespace {

// What a segment without a part of speech is called; phrases over other segments and blanks are not shown.
constexpr std::u16string_view typeNames[] = {u"word", u"number",       u"special", u"unknown", u"word", u"sign",
                                             u"",     u"without core", u"",        u"",        u""};
// The table is indexed by segment type, so a new type must get its entry here, an empty one if it
// is not to be shown.
static_assert(std::size(typeNames) == LWT_Count);

// What a reader takes for granted: what most words are, and grammemes like "NoTense", which say that a category is not
// for this word.
bool isOfInterest(std::u16string_view grammeme, bool isNoun)
{
	constexpr std::u16string_view ordinary[] = {u"CommonNoun", u"Common", u"Animate", u"Inanimate", u"Active",
	                                            u"Positive",   u"Full",   u"Finite",  u"Indicative"};
	const auto startsWith = [&](std::u16string_view prefix) {
		// The prefix must be followed by a capital, the start of another word. "NoTense" is
		// dropped, as "T" is not above "Z", but "Nominative" stays, since "m" is. A name that is
		// no longer than the prefix stays too.
		return grammeme.starts_with(prefix) && grammeme.size() > prefix.size() && grammeme[prefix.size()] <= u'Z';
	};
	// The third person tells nothing about a noun, but it does about a verb, so it is dropped for
	// nouns alone.
	return !startsWith(u"No") && !startsWith(u"Zero") && !startsWith(u"Neutral") &&
	       std::ranges::find(ordinary, grammeme) == std::end(ordinary) && !(isNoun && grammeme == u"ThirdPerson");
}

// "Noun, Singular | Verb, Infinitive | Present, Plural": a form is told without the part of speech of the one before.
CUnicodeString describeForms(const ILexicalSegment& segment, std::uint16_t language)
{
	CUnicodeString forms;
	std::u16string_view lastPartOfSpeech;
	std::set<CUnicodeString> known;
	for (int i = 0; i < segment.GetGrammarValueCount(); ++i) {
		std::u16string_view partOfSpeech;
		CUnicodeString form;
		// Relies on the part of speech being the first grammeme of each value; the rest is
		// filtered by what that is.
		for (const std::int32_t grammeme : segment.GetGrammarValues(i)) {
			const std::u16string_view name = GetGrammemeName(language, grammeme);
			if (partOfSpeech.empty())
				partOfSpeech = name;
			else if (isOfInterest(name, partOfSpeech == u"Noun"))
				(form += form.empty() ? u"" : u", ") += name;
		}
		// Values that differ only in grammemes left out above come to the same words, and the
		// later ones are skipped.
		if (!known.insert(CUnicodeString(partOfSpeech) + form).second)
			continue;
		forms += forms.empty() ? u"" : u" | ";
		// exchange stores the new part of speech and returns the one before, so it is written when
		// it changes. It is also written when nothing else is left of the form, as there would
		// otherwise be nothing after the bar.
		if (std::exchange(lastPartOfSpeech, partOfSpeech) != partOfSpeech || form.empty())
			(forms += partOfSpeech) += form.empty() ? u"" : u", ";
		forms += form;
	}
	return forms;
}

// "saw: Noun, Singular"
CUnicodeString describe(const ILexicalSegment& segment, std::uint16_t language)
{
	// Without grammar values there is nothing to describe but the type, such as "number" or
	// "sign".
	if (segment.GetGrammarValueCount() == 0)
		return CUnicodeString(typeNames[segment.GetType()]);
	return CUnicodeString(segment.GetMorphoLemma()) + u": " + describeForms(segment, language) +
	       (segment.IsRareForm() ? u" (rare)" : u"");
}

// A line for each reading of a word, the most likely one first.
void printWords(const ILexicalGLD& words)
{
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		std::vector<const ILexicalSegment*> readings;
		for (int i = 0; i < words.GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = words.GetSegment(position, i);
			// Types with an empty name are left out before sorting, so they cannot start a new
			// word below.
			if (!typeNames[segment.GetType()].empty())
				readings.push_back(&segment);
		}
		// Shorter segments come first and, among those with the same end, the higher quality,
		// which is why it is negated: with ends and qualities (7, 9), (4, 2) and (4, 5) the order
		// is (4, 5), (4, 2), (7, 9). Equal ones keep the order of the engine.
		std::ranges::stable_sort(readings, {}, [](const ILexicalSegment* segment) {
			return std::pair(segment->GetEnd(), -segment->GetNGrammQuality());
		});
		int lastEnd = position;
		CUnicodeString lastReading;
		for (const ILexicalSegment* segment : readings) {
			const int end = segment->GetEnd();
			// Readings with the same end belong to the same piece of text, which is printed beside
			// the first of them; the others get a blank column.
			const bool isNewWord = std::exchange(lastEnd, end) != end;
			const CUnicodeString reading = describe(*segment, words.GetLanguage());
			// Equal readings need not be neighbours after sorting, and only neighbours are
			// compared. The same reading of a longer piece is kept, because it is about another
			// word.
			if (std::exchange(lastReading, reading) == reading && !isNewWord)
				continue; // a sign may have several parts to play
			std::cout << "\t" << Column(isNewWord ? words.GetSubText(position, end) : u"", 16) << Utf8Str(reading)
					  << "\n";
		}
	}
}

void printTrees(const ISemanticSentence& sentence, int count, const CAnalysisResults& wholeText)
{
	if (sentence.IsEmpty()) {
		std::cout << "\t(no tree)\n";
	} else if (count == 1) {
		std::cout << DescribeTree(sentence, 0, wholeText);
	} else {
		// Goes by the structures that the sentence has, since the count asked for is just an upper
		// limit.
		for (int structure = 0; structure < sentence.GetStructuresCount(); ++structure)
			std::cout << "  " << structure + 1 << ". quality " << std::fixed << std::setprecision(2)
					  << sentence.GetStructureQuality(structure) << "\n"
					  << DescribeTree(sentence, structure, wholeText);
	}
}

// That of the best tree, from the results of another request for the same text.
void printMeaning(const AnalysisResultItem& tree, const CAnalysisResults& meanings)
{
	// Serves both for the tree and, as a projection, for the results searched. Where no meaning
	// begins at the same offset, or it is empty, nothing is printed.
	const auto offsetOf = [](const AnalysisResultItem& result) { return result.BeginPosition->GetOffset(); };
	const auto meaning = std::ranges::find(meanings, offsetOf(tree), offsetOf);
	if (meaning != meanings.end() && !meaning->Sentence->IsEmpty())
		std::cout << "  meaning\n" << DescribeMeaning(*meaning->Sentence, meanings);
}

// Sentences are translated together, since a pronoun is as male or as short as the noun that stands before it.
void printTranslation(const AnalysisResultItem& tree, const Text::IParallelDocument& pair)
{
	constexpr std::u16string_view name = TextAttributes::SentenceInText;
	const CPtr<Text::ITextDocument> source = pair.GetDocument(Text::DS_Source),
									target = pair.GetDocument(Text::DS_Target);
	// First the source sentence with this offset is found, then the range in the target that
	// carries the same attribute object. The offset itself would not do for the target, where
	// sentences have other lengths. If no source sentence begins there, "(none)" stays.
	const int begin = tree.BeginPosition->GetOffset();
	const auto sentences = source->GetOccurrences(name, *source->GetBegin(), *source->GetEnd());
	const auto sentence = std::ranges::find(sentences, begin, &Text::CAttributeOccurrence::Begin);
	std::string translation = "(none)";
	if (sentence != sentences.end()) {
		const CPtr<Text::ITextRange> range = target->FindAttribute(name, *target->GetBegin(), sentence->Object.Get());
		translation = Utf8Str(target->GetPlainText(*range->GetBegin(), *range->GetEnd()));
	}
	std::cout << "  translation\n\t" << translation << "\n";
}

AnalysisParameters getParameters(const CSentenceDisplay& display)
{
	// Words go before the number of trees, which has no effect with them. A single tree is asked
	// for as the best one, several as a graph with a limit.
	if (display.ShowsWords)
		return {.ExportGrammaticalInfo = true, .AttachLexicalResult = true};
	if (display.TreeCount == 1)
		return {.ResultKind = TAnalysisResultKind::BestSyntacticTree};
	return {.ResultKind = TAnalysisResultKind::SyntacticGraph, .MaxStructuresCount = display.TreeCount};
}

} // namespace

void PrintSentences(std::u16string_view text, const CSentenceDisplay& display)
{
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(GuessLanguage(text), {}, display.SettingsFile);
	engine->SetOpenLogInViewer(display.ShowsDebugLog);

	const CPtr<Text::ITextDocument> document = MakeDocument(text);
	CErrorPrinter errors;
	// Takes the parameters by value so that it can set the markup flag for both requests; a text
	// read as markup in one and as plain in the other would not give matching offsets.
	const auto analyse = [&](AnalysisParameters parameters) {
		parameters.IsDebugMarkupText = display.FollowsMarkup;
		return engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters, &errors);
	};
	// The wait covers just the first request: it is set up right before it and ended right after.
	// The engine's setting is then turned off, so that the request for meanings opens no log of
	// its own.
	std::optional<CViewerWait> viewer;
	if (display.ShowsDebugLog)
		viewer.emplace();
	const CAnalysisResults results = analyse(getParameters(display));
	viewer.reset();
	engine->SetOpenLogInViewer(false);
	// With words shown the results stay empty, and printMeaning then finds nothing to print.
	const CAnalysisResults meanings = display.ShowsWords ? CAnalysisResults() : analyse({.ExportSemantemes = true});
	// The translation gets a copy without the log, for the same reason as the meanings.
	CSentenceDisplay withoutLog = display;
	withoutLog.ShowsDebugLog = false;
	const CPtr<Text::IParallelDocument> translation =
		display.TargetLanguage != 0 ? TranslateDocument(text, withoutLog) : CPtr<Text::IParallelDocument>();
	if (results.empty())
		std::cout << "There is no sentence in this text.\n";
	for (const AnalysisResultItem& result : results) {
		std::cout << "\n" << Utf8Str(result.Sentence->GetText()) << "\n";
		if (display.ShowsWords)
			printWords(*result.Sentence->GetLexicalResult());
		else
			printTrees(*result.Sentence, display.TreeCount, results);
		printMeaning(result, meanings);
		if (translation != nullptr)
			printTranslation(result, *translation);
	}
}

/*
 * Keeps the words of languages and the pairs between them, finds them by language, and moves them
 * to and from an archive or out to a debug log. One set of serialize functions serves both
 * directions, so the order of their calls is the format. Word ids aren't stored: they follow from
 * the order of the words, and the pairs rely on that. What is loaded goes into a separate object
 * first and is checked as a whole before it replaces anything.
 */
#include "services/translation/TMAnalysisDataImpl.h"

#include "base/ObjectRegistry.h"
#include "base/SerializeArray.h"
#include "foundation/XmlLog.h"

using namespace SembraEngine;

static const CClassRegistration<CTMAnalysisDataImpl> analysisDataRegistration(u"SembraEngine.TMAnalysisData");

CArray<std::uint16_t> CTMAnalysisDataImpl::GetLanguages() const
{
	CArray<std::uint16_t> languages;
	std::ranges::transform(Languages, std::back_inserter(languages), &CTMLanguageData::Language);
	return languages;
}

// Null if the language is missing. The pointer goes into Languages and is void once that array
// grows or is replaced.
const CTMLanguageData* CTMAnalysisDataImpl::GetLanguageData(std::uint16_t language) const
{
	const auto found = std::ranges::find(Languages, language, &CTMLanguageData::Language);
	return found != Languages.end() ? &*found : nullptr;
}

const CTMAlignmentData* CTMAnalysisDataImpl::GetAlignment(std::uint16_t firstLanguage,
                                                          std::uint16_t secondLanguage) const
{
	const auto found = std::ranges::find_if(Alignments, [&](const CTMAlignmentData& alignment) {
		// The order of the languages counts: an alignment of 1 with 2 isn't found as 2 with 1.
		return alignment.FirstLanguage == firstLanguage && alignment.SecondLanguage == secondLanguage;
	});
	return found != Alignments.end() ? &*found : nullptr;
}

std::int32_t CountWords(const CTMLanguageData& language)
{
	std::size_t count = 0;
	for (const CArray<CTMWordData>& sentence : language.Sentences)
		count += sentence.size();
	return static_cast<std::int32_t>(count);
}

// --- Archives

namespace {

// Compared by order: each version has the fields of those before it and adds some. A new one goes
// at the end and has to be passed to SerializeVersion.
enum TDataVersion { DV_First, DV_WithSlots, DV_WithLexemes };

// As the distance from another number, which is negative where words overlap.
void serializeDistance(CArchive& archive, std::int32_t& value, std::int32_t from)
{
	std::int32_t distance = value - from;
	archive.SerializeSmallValue(distance);
	// Unsigned, since a distance from a damaged archive may be anything and overflow of a signed
	// sum is undefined. When storing, this gives back the value as it was.
	value = static_cast<std::int32_t>(std::uint32_t(from) + std::uint32_t(distance));
}

void serializeWord(CArchive& archive, CTMWordData& word, std::int32_t previousEnd, int version)
{
	// Begin comes first because End is measured from it. After a word that ended at 10, one from
	// 11 to 15 is stored as 1 and 4.
	serializeDistance(archive, word.Begin, previousEnd);
	serializeDistance(archive, word.End, word.Begin);
	archive.SerializeInt32(word.TarvikClassID);
	archive.SerializeSmallValue(word.ParentIndex);
	if (version >= DV_WithSlots) {
		archive.SerializeInt32(word.SemanticSlotTarvikId);
		archive.SerializeInt32(word.SurfaceSlotTarvikId);
	}
	if (version >= DV_WithLexemes)
		archive.SerializeInt32(word.LexemeTarvikId);
}

void serializeLanguageData(CArchive& archive, CTMLanguageData& data, int version)
{
	constexpr int smallestWord = 7;
	archive.SerializeValue(data.Language);
	std::int32_t id = 0;
	SerializeSmallArray(archive, data.Sentences, 1, [&](CArray<CTMWordData>& words) {
		// Each sentence starts from 0 again, so its first word is stored with its full position.
		std::int32_t previousEnd = 0;
		SerializeSmallArray(archive, words, smallestWord, [&](CTMWordData& word) {
			serializeWord(archive, word, previousEnd, version);
			previousEnd = word.End;
			// Counts through all sentences of the language, as the builder does, so that the
			// stored pairs fit again.
			word.Id = id++;
		});
	});
}

void serializeAlignment(CArchive& archive, CTMAlignmentData& alignment)
{
	archive.SerializeValue(alignment.FirstLanguage);
	archive.SerializeValue(alignment.SecondLanguage);
	SerializeSmallArray(archive, alignment.Pairs, 2, [&](CTMWordPair& pair) {
		archive.SerializeSmallValue(pair.FirstId);
		archive.SerializeSmallValue(pair.SecondId);
	});
}

bool isSoundSentence(const CArray<CTMWordData>& words)
{
	// The order is by Begin alone, so words may overlap. In a sentence of 3 words a parent may be
	// -1 to 2, where -1 is none.
	return std::ranges::is_sorted(words, {}, &CTMWordData::Begin) &&
	       std::ranges::all_of(words, [&](const CTMWordData& word) {
			   return word.Begin >= 0 && word.End >= word.Begin && word.ParentIndex >= -1 &&
		              word.ParentIndex < std::ssize(words);
		   });
}

std::int32_t countWordsOf(const CTMAnalysisDataImpl& data, std::uint16_t language)
{
	const CTMLanguageData* const words = data.GetLanguageData(language);
	return words != nullptr ? CountWords(*words) : 0;
}

bool isSound(const CTMAnalysisDataImpl& data)
{
	const auto isSoundLanguage = [](const CTMLanguageData& language) {
		return std::ranges::all_of(language.Sentences, isSoundSentence);
	};
	const auto isSoundAlignment = [&](const CTMAlignmentData& alignment) {
		// Ids run from 0 to the count less one: with sentences of 3 and 2 words, 4 is the last
		// good id. A language that isn't there counts 0, so any pair with it fails.
		const std::int32_t firstCount = countWordsOf(data, alignment.FirstLanguage);
		const std::int32_t secondCount = countWordsOf(data, alignment.SecondLanguage);
		return std::ranges::all_of(alignment.Pairs, [&](const CTMWordPair& pair) {
			return pair.FirstId >= 0 && pair.FirstId < firstCount && pair.SecondId >= 0 && pair.SecondId < secondCount;
		});
	};
	return std::ranges::all_of(data.Languages, isSoundLanguage) &&
	       std::ranges::all_of(data.Alignments, isSoundAlignment);
}

void serializeData(CArchive& archive, CTMAnalysisDataImpl& data)
{
	const int version = archive.SerializeVersion(DV_WithLexemes);
	SerializeSmallArray(archive, data.Languages, 3,
	                    [&](CTMLanguageData& language) { serializeLanguageData(archive, language, version); });
	SerializeSmallArray(archive, data.Alignments, 5,
	                    [&](CTMAlignmentData& alignment) { serializeAlignment(archive, alignment); });
}

} // namespace

void CTMAnalysisDataImpl::Serialize(CArchive& archive)
{
	const CMemoryManagerSwitcher defaultManager;
	if (archive.IsStoring()) {
		serializeData(archive, *this);
		return;
	}
	CTMAnalysisDataImpl loaded;
	serializeData(archive, loaded);
	// Has to come before the moves, and after both arrays are read, as pairs are checked against
	// the word counts of their languages.
	archive.Check(isSound(loaded));
	Languages = std::move(loaded.Languages);
	Alignments = std::move(loaded.Alignments);
}

// --- The debug log

static void writeWord(CXmlLog& log, const CTMWordData& word)
{
	// The slots and the lexeme aren't logged.
	const CXmlLogNodeScope node(&log, true, u"WordData" + UnicodeStr(word.Id));
	log.AddIntAttribute(u"Id", word.Id);
	log.AddIntAttribute(u"Begin", word.Begin);
	log.AddIntAttribute(u"End", word.End);
	log.AddIntAttribute(u"TarvikClassID", word.TarvikClassID);
	log.AddIntAttribute(u"ParentIndex", word.ParentIndex);
}

static void writeAlignment(CXmlLog& log, const CTMAlignmentData& alignment)
{
	const CXmlLogNodeScope node(
		&log, true,
		Format(u"AlignmentData_%0<->%1", {UnicodeStr(alignment.FirstLanguage), UnicodeStr(alignment.SecondLanguage)}));
	log.AddIntAttribute(u"Language1", alignment.FirstLanguage);
	log.AddIntAttribute(u"Language2", alignment.SecondLanguage);
	for (const CTMWordPair& pair : alignment.Pairs) {
		// The scope lies within the loop, so each pair gets a node of its own under the alignment.
		const CXmlLogNodeScope pairNode(
			&log, true, Format(u"ParallelWordsData%0, %1", {UnicodeStr(pair.FirstId), UnicodeStr(pair.SecondId)}));
		log.AddIntAttribute(u"Language1Word", pair.FirstId);
		log.AddIntAttribute(u"Language2Word", pair.SecondId);
	}
}

void CTMAnalysisDataImpl::WriteToXmlLog(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	const CMemoryManagerSwitcher defaultManager;
	const CXmlLogNodeScope node(&log, true, u"FragmentAnalysisData");
	for (const CTMLanguageData& language : Languages) {
		const CXmlLogNodeScope languageNode(&log, true, u"AnalysisData_" + UnicodeStr(language.Language));
		log.AddIntAttribute(u"Language", language.Language);
		for (const CArray<CTMWordData>& sentence : language.Sentences) {
			const CXmlLogNodeScope sentenceNode(&log, true, u"SentenceData");
			for (const CTMWordData& word : sentence)
				writeWord(log, word);
		}
	}
	for (const CTMAlignmentData& alignment : Alignments)
		writeAlignment(log, alignment);
}

/*
 * Tests the word data that is built from a text and its translation: which words each sentence
 * has, which word governs which, and which words of the two texts are paired. build fills the
 * fixture's data from two analysed texts, and describe and describePairs turn it into strings to
 * compare. The storing tests send the data through store and load, which call the same Serialize
 * on a memory file in either direction. A load that fails must throw and leave the earlier content
 * as it was.
 */
#include "services/translation/TMAnalysisDataBuilder.h"

#include "foundation/XmlLog.h"
#include "support/TreeEngine.h"
#include "support/XmlLogReader.h"

using namespace SembraEngine;

namespace {

class TMAnalysisData : public testing::Test {
protected:
	const CPtr<CTMAnalysisDataImpl> data =
		QueryInterface<CTMAnalysisDataImpl>(CreateObject<ITMAnalysisData>(u"SembraEngine.TMAnalysisData"));

	// May be called again in one test; the data then holds only the new texts.
	void build(std::string_view source, std::string_view target, std::uint16_t targetLanguage = Russian,
	           const AnalysisParameters& parameters = {.MatchCollocations = true})
	{
		const auto analyse = [&](std::string_view text, std::uint16_t language) {
			CTreeEngine engine(language);
			engine.Parameters = parameters;
			// An empty text skips the engine and gives no sentences, which leaves data for one
			// language and no alignment.
			return text.empty() ? CAnalysisResults() : engine.Analyze(text);
		};
		const CAnalysisResults sourceResults = analyse(source, English),
							   targetResults = analyse(target, targetLanguage);
		const auto sentencesOf = [](const CAnalysisResults& results) {
			std::vector<CPtr<const ISemanticSentence>> sentences;
			for (const AnalysisResultItem& result : results)
				sentences.push_back(result.Sentence);
			return sentences;
		};
		const auto mapper = CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");
		mapper->SetLanguages(English, targetLanguage);
		mapper->Map(sentencesOf(sourceResults), sentencesOf(targetResults));
		CTMAnalysisDataBuilder(*data).Build(sourceResults, targetResults, *mapper);
	}
	// "0 girl<reads" for each word and the one that governs it.
	std::string describe(std::string_view text, std::uint16_t language) const
	{
		const CTMLanguageData* const words = data->GetLanguageData(language);
		if (words == nullptr)
			return "none";
		std::string described;
		// Begin and End count UTF-16 units in the whole text, so the UTF-8 input is converted
		// first; byte offsets would go wrong in Russian.
		const CUnicodeString wholeText = UnicodeStr(text);
		const auto textOf = [&](const CTMWordData& word) {
			return Utf8Str(wholeText.Mid(word.Begin, word.End - word.Begin));
		};
		for (const CArray<CTMWordData>& sentence : words->Sentences) {
			for (const CTMWordData& word : sentence) {
				described += std::to_string(word.Id) + " " + textOf(word);
				// ParentIndex counts within the sentence while Id runs through the text: girl has
				// Id 2, its governor reads has Id 3 but index 1. A negative index means no
				// governor.
				described += word.ParentIndex >= 0 ? "<" + textOf(sentence[word.ParentIndex]) + " " : " ";
			}
			described += "| ";
		}
		return described;
	}
	std::string describePairs(std::uint16_t first, std::uint16_t second) const
	{
		const CTMAlignmentData* const alignment = data->GetAlignment(first, second);
		if (alignment == nullptr)
			return "none";
		std::string described;
		for (const CTMWordPair& pair : alignment->Pairs)
			described += std::to_string(pair.FirstId) + "-" + std::to_string(pair.SecondId) + " ";
		return described;
	}
};

TEST_F(TMAnalysisData, DescribesTheWordsOfBothTexts)
{
	constexpr std::string_view source = "The cat sleeps. The girl reads a book.",
							   target = "Кошка спит. Девочка читает.";
	build(source, target);
	EXPECT_EQ(describe(source, English), "0 cat<sleeps 1 sleeps | 2 girl<reads 3 reads 4 book<reads | ");
	EXPECT_EQ(describe(target, Russian), "0 Кошка<спит 1 спит | 2 Девочка<читает 3 читает | ");
	EXPECT_EQ(describePairs(English, Russian), "0-0 1-1 2-2 3-3 ");
	EXPECT_EQ(describePairs(Russian, English), "none");
	EXPECT_EQ(data->GetLanguages(), (CArray<std::uint16_t>{English, Russian}));
	const CTMWordData& cat = data->GetLanguageData(English)->Sentences[0][0];
	EXPECT_NE(cat.TarvikClassID, -1);
	EXPECT_NE(cat.LexemeTarvikId, -1);
	EXPECT_NE(cat.SurfaceSlotTarvikId, -1);
	// Roles are the same in every language.
	EXPECT_EQ(cat.SemanticSlotTarvikId, data->GetLanguageData(Russian)->Sentences[0][0].SemanticSlotTarvikId);

	// With one language on both sides, the two sentences share one entry and the ids run on: 0 and
	// 1 in the first text, 2 and 3 in the second.
	build("The cat sleeps.", "A cat reads.", English);
	EXPECT_EQ(data->GetLanguageData(English)->Sentences.size(), 2u);
	EXPECT_EQ(describePairs(English, English), "0-2 1-3 ");
	build("The cat sleeps.", "");
	EXPECT_EQ(data->GetLanguages(), (CArray<std::uint16_t>{English}));
	EXPECT_EQ(describePairs(English, Russian), "none");
}

std::string store(const std::function<void(CArchive&)>& write)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	write(archive);
	// Closed before the bytes are read, so that nothing is still in the archive's buffer.
	archive.Close();
	const std::vector<std::byte>& bytes = file.Blob()->Bytes;
	return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
std::string store(CTMAnalysisDataImpl& data)
{
	return store([&](CArchive& archive) { data.Serialize(archive); });
}
void load(CTMAnalysisDataImpl& data, const std::string& stored)
{
	const auto* const bytes = reinterpret_cast<const std::byte*>(stored.data());
	CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::vector<std::byte>(bytes, bytes + stored.size())));
	CArchive archive(file, TArchiveDirection::Loading);
	data.Serialize(archive);
}

TEST_F(TMAnalysisData, StoresWhateverTheEngineFinds)
{
	for (const AnalysisParameters& parameters :
	     {AnalysisParameters{.MatchCollocations = true},
	      AnalysisParameters{.ResultKind = TAnalysisResultKind::BestSyntacticTree},
	      AnalysisParameters{.ResultKind = TAnalysisResultKind::SyntacticGraph, .MaxStructuresCount = 10}}) {
		build(
			"The boy sees the bank. He wants to sleep and eat. He came at 9:30. Glorp! The old, the new and cats see.",
			"Мальчик видит банк. Он хочет спать и есть. Он пришёл в 9:30. Глорп!", Russian, parameters);
		const auto loaded = MakeObject<CTMAnalysisDataImpl>();
		load(*loaded, store(*data));
		EXPECT_EQ(loaded->Languages, data->Languages);
		EXPECT_EQ(loaded->Alignments, data->Alignments);
	}
}

TEST_F(TMAnalysisData, ReadsOlderFormsAndNothingDamaged)
{
	// Words overlap here, and depend on each other.
	data->Languages = {{English, {{{0, 10, 15, 7, 8, 1, 9, 6}, {1, 12, 13, 5, -1, -1, -1, -1}}, {}, {{2, 20, 21}}}},
	                   {Russian, {{{0, 0, 1}}}}};
	data->Alignments = {{English, Russian, {{0, 0}, {2, 0}}}};
	const std::string stored = store(*data);
	const auto loaded = MakeObject<CTMAnalysisDataImpl>();
	const auto expectSame = [&] {
		EXPECT_EQ(loaded->Languages, data->Languages);
		EXPECT_EQ(loaded->Alignments, data->Alignments);
	};
	load(*loaded, stored);
	expectSame();
	// Each shorter piece of the archive, from no bytes to one byte missing, must throw and leave
	// loaded as it was.
	for (std::size_t length = 0; length < stored.size(); ++length) {
		EXPECT_THROW(load(*loaded, stored.substr(0, length)), CCheckException) << length;
		expectSame();
	}
	// Copies the data, breaks one value and stores it, so the archive keeps its layout and only
	// the value itself can be refused.
	const auto change = [&](auto edit) {
		CTMAnalysisDataImpl changed;
		changed.Languages = data->Languages;
		changed.Alignments = data->Alignments;
		edit(changed);
		return store(changed);
	};
	// In turn: a parent index past the two words of the sentence, one below -1, an End of 9 before
	// Begin 10, a second word that begins before the first, a negative Begin, an id past the
	// English 0 to 2, a negative id, and an alignment with a language that has no words. Words may
	// overlap, but must be in order of Begin.
	const std::string damaged[] = {
		change([](auto& other) { other.Languages[0].Sentences[0][0].ParentIndex = 2; }),
		change([](auto& other) { other.Languages[0].Sentences[0][0].ParentIndex = -2; }),
		change([](auto& other) { other.Languages[0].Sentences[0][0].End = 9; }),
		change([](auto& other) { other.Languages[0].Sentences[0][1].Begin = 9; }),
		change([](auto& other) { other.Languages[0].Sentences[0][0].Begin = -1; }),
		change([](auto& other) { other.Alignments[0].Pairs[0].FirstId = 3; }),
		change([](auto& other) { other.Alignments[0].Pairs[0].SecondId = -1; }),
		change([](auto& other) { other.Alignments[0].SecondLanguage = German; }),
	};
	for (const std::string& bytes : damaged) {
		try {
			load(*loaded, bytes);
			// Reached only if load did not throw; prints the index of the archive and goes on with
			// the others.
			ADD_FAILURE() << &bytes - damaged;
		} catch (const CCheckException& exception) {
			EXPECT_EQ(exception.Error(), ERR_BAD_ARCHIVE);
		}
		expectSame();
	}

	// Writes the two older layouts by hand. 10 and 5 are the begin and the length, so End is 15;
	// the id is not stored and comes out as 0. Version 0 lacks the two slot values 8 and 9, and
	// those fields keep their defaults.
	for (const int version : {0, 1}) {
		load(*loaded, store([version](CArchive& archive) {
			archive.WriteSmallValue(version);
			archive.WriteSmallValue(1);
			archive.WriteValue(English);
			for (const int value : {1, 1, 10, 5}) // a sentence of one word
				archive.WriteSmallValue(value);
			archive.WriteValue<std::int32_t>(7);
			archive.WriteSmallValue(-1);
			for (const std::int32_t slot : {8, 9})
				if (version > 0)
					archive.WriteValue(slot);
			archive.WriteSmallValue(0);
		}));
		const CTMWordData word = version > 0 ? CTMWordData{0, 10, 15, 7, -1, -1, 8, 9} : CTMWordData{0, 10, 15, 7};
		EXPECT_EQ(loaded->Languages, (CArray<CTMLanguageData>{{English, {{word}}}}));
	}
}

TEST_F(TMAnalysisData, TellsTheDebugLog)
{
	// There are no Russian words for this alignment, which load would refuse; the log writes the
	// data as it stands.
	data->Languages = {{English, {{{0, 0, 3}}}}};
	data->Alignments = {{English, Russian, {{0, 1}}}};
	const CUnicodeString path = TempFile::New(u"log", u".xml");
	CXmlLog log(path);
	data->WriteToXmlLog(log);
	log.Close();
	const CXmlLogReader reader(path);
	const CLogElement* const described = reader.Root().Find("FragmentAnalysisData");
	ASSERT_NE(described, nullptr);
	EXPECT_EQ(described->Summary(), "AnalysisData_1033 { Language=1033; SentenceData { "
	                                "WordData0 { Id=0; Begin=0; End=3; TarvikClassID=-1; ParentIndex=-1 } } }; "
	                                "AlignmentData_1033<->1049 { Language1=1033; Language2=1049; "
	                                "ParallelWordsData0, 1 { Language1Word=0; Language2Word=1 } }");
	TempFile::Delete(path);
}

} // namespace

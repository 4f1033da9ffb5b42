/*
 * Packs the common settings of a translation, a single page, and the result of a page into blobs,
 * and unpacks them again. Each kind begins with its own version, and a reader has to take the
 * fields in exactly the order in which they were written. Readers finish by checking that no byte
 * is left, which catches a layout that has drifted apart. A page task makes a new page, while a
 * result is read into a page that the caller already has.
 */
#include "services/translation/TranslationTasks.h"

#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "services/tasks/Blobs.h"
#include "services/tasks/RequestOptions.h"
#include "services/tasks/SerializeFile.h"

// Each kind of blob has its own number, so the layout of one can change without touching the
// others.
static constexpr int commonDataVersion = 2;
static constexpr int pageTaskVersion = 1001;
static constexpr int translationResultVersion = 1'000'001;

// --- What all pages have in common

static void writeLanguageFiles(CArchive& archive, const CEngineLanguageSlot& slot)
{
	const CUserDictionary& userDictionary = slot.Dictionary->UserDictionary();
	// A missing file is written under an empty name instead of being skipped, so a language always
	// takes two places in the archive and the reader needs no flag.
	SerializeFileIntoArchive(archive, userDictionary.IsAttached() ? userDictionary.GetFileName() : CUnicodeString());
	SerializeFileIntoArchive(archive, slot.UserStatistics ? slot.UserStatistics->GetFileName() : CUnicodeString());
}

static void readLanguageFiles(CArchive& archive, CCommonTaskData::CLanguage& language)
{
	language.UserDictionary = ReadFileFromArchive(archive);
	language.UserStatistics = ReadFileFromArchive(archive);
}

CPtr<CMemoryBlob> WriteCommonTaskData(const CEngineContext& context, const CTranslationImp& translation)
{
	return WriteBlob([&](CArchive& archive) {
		const CEngineLanguageSlot &source = context.Source(), &target = context.Target();
		archive.SerializeVersion(commonDataVersion);
		archive.WriteValue(source.Language);
		archive.WriteValue(target.Language);
		archive.WriteString(ReadOptionText(translation.Options));
		archive.WriteBool(translation.IsLogShownInViewer);
		// A copy, because the same function serves reading and writing and takes the list by
		// reference, while the translation is constant here.
		CArray<std::uint16_t> topics = translation.SelectedTopicIds;
		SerializeSelectedTopics(archive, topics);
		SerializeFileIntoArchive(archive, {}); // the place of a translation memory
		writeLanguageFiles(archive, source);
		// The reader repeats this comparison with the two languages written at the start. If they
		// are equal, one pair of files is in the blob and the target keeps none.
		if (target.Language != source.Language)
			writeLanguageFiles(archive, target);
	});
}

CCommonTaskData ReadTranslationTask(const CPtr<CMemoryBlob>& commonBlob)
{
	CBlobReader reader(commonBlob);
	CArchive& archive = reader.Archive();
	archive.SerializeVersion(commonDataVersion, commonDataVersion);
	CCommonTaskData data;
	// Both languages are read before any file, since they decide how many files follow. Zero is
	// refused as a language.
	for (CCommonTaskData::CLanguage* const language : {&data.Source, &data.Target}) {
		language->Language = archive.ReadValue<std::uint16_t>();
		archive.Check(language->Language != 0);
	}
	data.OptionText = archive.ReadString();
	// The value is dropped, but it has to be read to bring the archive to the topics.
	archive.ReadBool(); // logs are shown where the document is
	SerializeSelectedTopics(archive, data.SelectedTopics);
	ReadFileFromArchive(archive); // no page is translated from a memory
	readLanguageFiles(archive, data.Source);
	if (data.Target.Language != data.Source.Language)
		readLanguageFiles(archive, data.Target);
	archive.Check(archive.GetBytesLeft() == 0);
	return data;
}

// --- Pages

CPtr<CMemoryBlob> WritePageTask(CEngineTextPage& page, const CSemanticDictionary& sourceDictionary)
{
	return WriteBlob([&](CArchive& archive) {
		archive.SerializeVersion(pageTaskVersion);
		page.Serialize(archive, sourceDictionary);
	});
}

CPtr<CEngineTextPage> ReadPageTask(const CPtr<CMemoryBlob>& pageBlob, const CSemanticDictionary& sourceDictionary)
{
	CBlobReader reader(pageBlob);
	CArchive& archive = reader.Archive();
	archive.SerializeVersion(pageTaskVersion, pageTaskVersion);
	auto page = MakeObject<CEngineTextPage>();
	page->Serialize(archive, sourceDictionary);
	// An empty page is refused as well as one with bytes left over.
	archive.Check(!page->Text.Text.empty() && archive.GetBytesLeft() == 0);
	return page;
}

// --- Results

static void SerializeTranslationResult(CArchive& archive, CEngineTextPage& page, CTopicDataCollector& topics)
{
	// Shared by both directions, so the order of names, sentences and topic sums can't differ
	// between writer and reader.
	archive.SerializeVersion(translationResultVersion, translationResultVersion);
	page.SerializeProperNames(archive);
	page.SerializeSentences(archive);
	topics.SerializeTopicSums(archive);
}

CPtr<CMemoryBlob> WriteTranslationResult(CEngineTextPage& page, const CSemanticDictionary& sourceDictionary)
{
	// The sums of the page are merged into a fresh collector, and that one is handed to the
	// archive in place of the page's own data.
	CTopicDataCollector topics(sourceDictionary);
	topics.MergeTopicSums(page.PageContext.GetSourceTopicData());
	return WriteBlob([&](CArchive& archive) { SerializeTranslationResult(archive, page, topics); });
}

CTopicDataCollector ReadTranslationResult(const CPtr<CMemoryBlob>& resultBlob, CEngineTextPage& page,
                                          const CSemanticDictionary& sourceDictionary)
{
	// The blob holds names, sentences and topic sums, not a whole page, so the caller has to pass
	// the page to which they belong. It is already filled when the last check is made.
	CBlobReader reader(resultBlob);
	CTopicDataCollector topics(sourceDictionary);
	SerializeTranslationResult(reader.Archive(), page, topics);
	reader.Archive().Check(reader.Archive().GetBytesLeft() == 0);
	return topics;
}

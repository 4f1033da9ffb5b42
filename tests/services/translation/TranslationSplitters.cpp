// Documents whose pages are translated by other engines.

#include "base/TemporaryFile.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "dictionary_writer/UserDictionary.h"
#include "dictionary_writer/UserFrequencies.h"
#include "sembra/TranslationMemory.h"
#include "services/translation/LanguageWithTopics.h"
#include "services/translation/TranslatedDocument.h"
#include "services/translation/TranslationTasks.h"
#include "support/OptionsFile.h"
#include "support/WatchedFolder.h"

#include <numeric>

using namespace SembraEngine;
using namespace Text;

namespace {

using CTaskBlob = CPtr<CMemoryBlob>;
using CTaskBlobs = CArray<CTaskBlob>;

// Fills a page, so that the next sentence begins another one.
std::u16string withFiller(std::u16string_view sentences)
{
	// Each round adds four characters, so 500 rounds give 2000 on top of the sentences. "The cat
	// sleeps.|" has 16, which makes a page of 2016; the limits in the tests below are chosen by
	// that sum.
	std::u16string text(sentences);
	for (int i = 0; i < 500; ++i)
		text += u"12!|";
	return text;
}

CPtr<ITranslation> makeTranslation(std::u16string text)
{
	const auto translation = CreateObject<ITranslation>(u"Translation");
	// Until something is translated the target reads like the source. The tests rely on this:
	// English words found in the target mark what was left alone.
	translation->SetDocument(MakePair(MakeDocument(std::move(text))));
	return translation;
}

std::string getTranslation(const ITranslation& translation)
{
	return GetText(*translation.GetDocument()->GetDocument(DS_Target));
}

// Where sentences and words are in the target.
std::vector<std::pair<int, int>> listLinks(const ITranslation& translation)
{
	std::vector<std::pair<int, int>> places;
	// All sentence links come first, then all word links, so two lists are equal only if both
	// kinds agree in number, order and place.
	for (const std::u16string_view name : {TextAttributes::SentenceInText, TextAttributes::WordInParallelText}) {
		for (const auto& link : GetAllOccurrences(*translation.GetDocument()->GetDocument(DS_Target), name))
			places.emplace_back(link.Begin, link.End);
	}
	return places;
}

// From English to Russian.
class SharedTranslation : public testing::Test {
protected:
	// Made anew for each test, since every test has its own fixture. A test may therefore
	// initialise the engine differently or give it a translation memory without touching the
	// others.
	const CPtr<ITranslationEngine> engine = createEngine();

	static CPtr<ITranslationEngine> createEngine()
	{
		LoadLanguage(English);
		const auto created = CreateObject<ITranslationEngine>(u"TranslationEngine");
		created->Initialize(English, Russian);
		return created;
	}
	// By an engine that was never initialised, from the last page to the first.
	static CTaskBlobs Answer(const CTranslationTasks& tasks)
	{
		// With no Initialize call, languages and settings can reach this engine only through the
		// common blob and the page.
		const auto worker = CreateObject<ITranslationEngine>(u"TranslationEngine");
		CTaskBlobs answers(tasks.Pages.size());
		// The test comes before the decrement, so the unsigned index runs from the last page to 0,
		// and the loop is skipped when there are no pages. Each answer is stored at the index of
		// its page, so the array is in page order although the work is not.
		for (std::size_t i = answers.size(); i-- > 0;)
			answers[i] = worker->TranslateDocumentBlob(tasks.Common, tasks.Pages[i]);
		return answers;
	}
};

TEST_F(SharedTranslation, IsTheSameAsADirectOne)
{
	const std::u16string text = withFiller(u"The cat sleeps. The girl reads a book.|") +
	                            withFiller(u"Animals||The dog sees the old cat.|") +
	                            withFiller(u"The xyzzy boy sleeps.|");
	// Two separate translations of one text, because both ways write into the target of the object
	// they are given.
	const CPtr<ITranslation> direct = makeTranslation(text), shared = makeTranslation(text);
	engine->Translate(*direct);
	const auto splitter = engine->CreateTranslationSplitter(*shared, false);
	const CTranslationTasks tasks = splitter->Split(INT_MAX);
	ASSERT_EQ(tasks.Pages.size(), 3u);
	// The lengths cover the whole text, filler and paragraph ends included, with each "|" counted
	// as one character.
	EXPECT_EQ(std::accumulate(tasks.PageLengths.begin(), tasks.PageLengths.end(), 0), text.size());
	// A splitter can be split only once. The refused second call does no harm to the first: its
	// answers are still collected below.
	EXPECT_THROW(splitter->Split(INT_MAX), CInternalException);
	// Despite its name, this call also writes the translated pages into the target. It needs a
	// finished Split and one answer for each page, in page order.
	splitter->CollectTopicStatistics(Answer(tasks));
	EXPECT_EQ(getTranslation(*shared), getTranslation(*direct));
	EXPECT_EQ(listLinks(*shared), listLinks(*direct));
	const CPtr<IParallelDocument> pair = shared->GetDocument();
	ExpectSameBlocks(pair->GetDocument(DS_Source)->GetRootBlock(), pair->GetDocument(DS_Target)->GetRootBlock());
	ExpectSameSentences(*pair->GetDocument(DS_Source), *pair->GetDocument(DS_Target));
}

TEST_F(SharedTranslation, KnowsNothingOfThePagesBefore)
{
	// 1976 characters are 494 whole fillers, and the sentence about the book adds 26. So "It was
	// short." begins at 2002, on the second page, while its noun is still on the first.
	const std::u16string text =
		withFiller({}).substr(0, 1976) + u"The girl opened the book.|" + withFiller(u"It was short.|");
	const CPtr<ITranslation> direct = makeTranslation(text), shared = makeTranslation(text);
	engine->Translate(*direct);
	// Translated in one go, the pronoun takes the feminine gender of the Russian word for the book
	// on the page before. This shows that the text does have a link to lose.
	EXPECT_NE(getTranslation(*direct).find("книгу.|Она была короткой.|"), std::string::npos);
	const auto splitter = engine->CreateTranslationSplitter(*shared, false);
	splitter->CollectTopicStatistics(Answer(splitter->Split(INT_MAX)));
	EXPECT_NE(getTranslation(*shared).find("книгу.|"), std::string::npos);
	EXPECT_EQ(getTranslation(*shared).find("Она"), std::string::npos) << "the pronoun's noun is on the page before";
}

// The page that reaches the limit is the last one; the others stay copies of the source.
TEST_F(SharedTranslation, EndsAtALimit)
{
	const std::u16string text =
		withFiller(u"The cat sleeps.|") + withFiller(u"The dog sleeps.|") + withFiller(u"The boy sleeps.|");
	// Pages are taken until their summed length reaches the limit. At 2100 the first page gives
	// 2016, which is too little, and the second brings it to 4032, so two are sent. A limit of 1
	// is reached by the first page, and 0 before any.
	const struct {
		int Limit;
		std::size_t PageCount;
		std::string_view Untranslated;
	} cases[] = {{0, 0, "The cat"}, {1, 1, "The dog"}, {2100, 2, "The boy"}};
	for (const auto& [limit, pageCount, untranslated] : cases) {
		SCOPED_TRACE(limit);
		const CPtr<ITranslation> translation = makeTranslation(text);
		const auto splitter = engine->CreateTranslationSplitter(*translation, false);
		const CTranslationTasks tasks = splitter->Split(limit);
		// The common blob is there even when the limit leaves no pages. Only an update with
		// nothing to do has none, as UpdatesWhatWasChanged shows.
		EXPECT_TRUE(static_cast<bool>(tasks.Common));
		EXPECT_EQ(tasks.Pages.size(), pageCount);
		splitter->CollectTopicStatistics(Answer(tasks));
		EXPECT_EQ(listLinks(*translation).empty(), pageCount == 0);
		const std::string target = getTranslation(*translation);
		// The first English sentence left must be the one that opens the first unsent page. An
		// earlier "The " would mean that a sent page was not written.
		EXPECT_EQ(target.find("The "), target.find(untranslated));
		EXPECT_NE(target.find(untranslated), std::string::npos);
	}
}

TEST_F(SharedTranslation, TellsWhatTheTextIsAbout)
{
	const CLanguageWithTopics language;
	// Replaces the English and Russian pair of the fixture. The topics come from this little
	// language, which serves as both source and target.
	engine->Initialize(language.GetLanguage(), language.GetLanguage());
	for (const bool isToldByUser : {false, true}) {
		const CPtr<ITranslation> translation = makeTranslation(u"the old cat sleeps.|cat, cat!|the cat sleeps.|");
		if (isToldByUser)
			translation->SetSelectedTopics(engine->GetTopics());
		const auto splitter = engine->CreateTranslationSplitter(*translation, false);
		splitter->CollectTopicStatistics(Answer(splitter->Split(INT_MAX)));
		const CArray<CPtr<ITopic>> detected = translation->GetDetectedTopics();
		// Topics selected by the user switch detection off, so none are reported then. Otherwise
		// the topic is found from statistics that come back with the answers.
		ASSERT_EQ(detected.size(), isToldByUser ? 0u : 1u);
		for (const CPtr<ITopic>& topic : detected)
			EXPECT_EQ(topic->GetId(), language.Pets);
	}
}

TEST_F(SharedTranslation, UpdatesWhatWasChanged)
{
	const CPtr<ITranslation> translation =
		makeTranslation(u"The cat sleeps.|The dog sleeps.|The girl sleeps.|The boy sleeps.|");
	// The second argument asks for an update only. Before a first translation there is nothing to
	// update, so there is no common blob, and an empty list of answers is accepted.
	const auto untranslated = engine->CreateTranslationSplitter(*translation, true);
	EXPECT_EQ(untranslated->Split(INT_MAX).Common, nullptr);
	untranslated->CollectTopicStatistics({});
	engine->Translate(*translation);
	const CPtr<ITextDocument> source = translation->GetDocument()->GetDocument(DS_Source);
	const CPtr<ITextDocument> target = translation->GetDocument()->GetDocument(DS_Target);
	EXPECT_EQ(engine->CreateTranslationSplitter(*translation, true)->Split(0).Common, nullptr) << "nothing to do";

	const auto memory = CreateObject<TMEngine::ITMEngine>(u"TMEngine")->GetStorage()->CreateBase(u"shared");
	engine->SetPreviousTranslation({}, memory, true);
	// Places are counted in the source as first written: the sentences begin at 0, 16, 32 and 49,
	// so "dog" is at 20 to 23 and "boy" at 53 to 56. The later place is edited first, so its
	// change of length can't shift the earlier one.
	source->ReplaceText(*source->GetPosition(53), *source->GetPosition(56), u"girl"); // the boy
	source->ReplaceText(*source->GetPosition(20), *source->GetPosition(23), u"boy");  // the dog
	target->ReplaceText(*target->GetPosition(0), *target->GetPosition(5), u"Кот");    // in the user's own words
	const auto splitter = engine->CreateTranslationSplitter(*translation, true);
	const CTranslationTasks tasks = splitter->Split(0);
	// One page for each changed sentence. The limit of 0 doesn't hold them back, unlike in a full
	// translation, where it gives no pages.
	ASSERT_EQ(tasks.Pages.size(), 2u);
	// The sentence the user has put in his own words is in the memory by the time Split returns.
	// It isn't sent, and its wording stays in the target.
	EXPECT_EQ(memory->GetUnitCount(), 1);
	CTaskBlobs answers = Answer(tasks);
	EXPECT_THROW(splitter->CollectTopicStatistics(std::span(answers).first(1)), CInternalException);
	// An update may lack an answer: that sentence keeps its old translation while the others are
	// written. The array must still have an entry for each page, as the refusal above shows.
	answers[0] = nullptr;
	splitter->CollectTopicStatistics(answers);
	EXPECT_EQ(getTranslation(*translation), "Кот спит.|Собака спит.|Девочка спит.|Девочка спит.|")
		<< "the rest has no answer";

	// The sentence without an answer still counts as changed, so a new splitter finds it again,
	// and it alone.
	const auto rest = engine->CreateTranslationSplitter(*translation, true);
	rest->CollectTopicStatistics(Answer(rest->Split(0)));
	EXPECT_EQ(getTranslation(*translation), "Кот спит.|Мальчик спит.|Девочка спит.|Девочка спит.|");
}

// Tells what the engine is set up with while it translates, and fails if it is asked to.
class CSetUpListener : public IEngineProgressCallback {
public:
	std::string Seen;
	bool IsFailing = false;

	bool OnProgress(int) override
	{
		const CEngineContext& context = GetCurrentEngineContext();
		// The option comes first, then for the source and the target the language number, the
		// user's words that are known and the count of key 5. Rome with a count of 8 in English on
		// both sides gives "sent 1033 Rome 8 1033 Rome 8".
		Seen = Utf8Str(context.Options.GetValue(u"Test", u"Word"));
		for (const CEngineLanguageSlot* const slot : {&context.Source(), &context.Target()}) {
			Seen += " " + std::to_string(slot->Language);
			for (const char16_t* const word : {u"Paris", u"Rome"})
				Seen += slot->Dictionary->UserDictionary().ContainsLexemeText(word) ? " " + Utf8Str(word) : "";
			if (slot->UserStatistics)
				Seen += " " + std::to_string(slot->UserStatistics->GetUserKeyCount(5));
		}
		// Comes after Seen is filled, so a failing run can still be checked for what it was set up
		// with.
		Verify(!IsFailing, "a host that fails");
		return true;
	}
	bool OnError(const CException&) override { return true; }
};

// Two little languages, each with files of the user.
class CTasksWithFiles : public testing::Test {
protected:
	// The grammars must stand before the dictionaries: members are made in the order of
	// declaration, and describe() fills in a grammar that has to exist by then.
	CTinyGrammar firstGrammar, secondGrammar;
	const CInstalledDictionary first{describe(firstGrammar, English)}, second{describe(secondGrammar, Russian)};
	const CPtr<ITranslation> translation = makeTranslation(u"the old cat sleeps.|");
	CSetUpListener listener;

	CPtr<ITranslationEngine> createEngine(std::uint16_t language, const CTinyGrammar& grammar, std::u16string_view word,
	                                      int statistics)
	{
		const CUnicodeString& dictionary = files.emplace_back().Name();
		DictionaryWriter::CUserDictionary user(grammar);
		user.Lexemes.Add({.Lemma = std::u16string(word)});
		user.Write(dictionary);
		const CUnicodeString& frequencies = files.emplace_back().Name();
		DictionaryWriter::CUserFrequencies counts;
		counts.AddKey(5, statistics);
		counts.Write(frequencies);

		const auto engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
		engine->SetUserDictionary(language, dictionary);
		engine->Initialize(language, language);
		engine->SetUserFrequencyStatistics(language, frequencies);
		return engine;
	}
	~CTasksWithFiles() override
	{
		// The store is reached through Instance() and outlives the fixture. Its paths are cleared
		// here because the destructor's body runs before the members go, while the files are still
		// there.
		for (const std::uint16_t language : {English, Russian})
			ISenseStore::Instance().SetUserDictionaryPath(language, {});
	}

private:
	// A deque doesn't move its elements when it grows at the end, so the name of the first file
	// stays usable in createEngine() while the second file is added.
	std::deque<CTemporaryFile> files;

	static CTinyGrammar& describe(CTinyGrammar& grammar, std::uint16_t language)
	{
		LoadLanguage(language);
		grammar.Header.Language = language;
		grammar.SetIdentity(u"tiny");
		return grammar;
	}
};

TEST_F(CTasksWithFiles, CarryThemAndLeaveTheWorkerAsItWas)
{
	// Declared outside the block, because the sender and its options end there. The workers then
	// have only what the tasks carry.
	CTranslationTasks tasks;
	{
		const COptionsFile options("[Test]\nWord=sent\n[DocumentTranslation]\nLogFileName=/tmp/never.log");
		translation->SetOptions(options.Path);
		const auto sender = createEngine(English, firstGrammar, u"Rome", 8);
		tasks = sender->CreateTranslationSplitter(*translation, false)->Split(INT_MAX);
		// The translation belongs to the fixture and lives longer than the options file, so its
		// path is taken away first.
		translation->SetOptions({});
	}
	const struct {
		std::uint16_t Language;
		const CTinyGrammar& Grammar;
		std::string SetUp;
	} workers[] = {{Russian, secondGrammar, " 1049 Paris 7 1049 Paris 7"},
	               {English, firstGrammar, " 1033 Paris 7 1033 Paris 7"}};
	for (const auto& [language, grammar, setUp] : workers) {
		SCOPED_TRACE(setUp);
		const auto worker = createEngine(language, grammar, u"Paris", 7);
		const auto translateForItself = [&] {
			const CPtr<ITranslation> own = makeTranslation(u"the old cat sleeps.|");
			worker->TranslateWithProgress(*own, &listener);
			EXPECT_EQ(listener.Seen, setUp);
			EXPECT_EQ(worker->GetSourceDictionaryInfo()->GetLanguage(), language);
			return getTranslation(*own);
		};
		const std::string before = translateForItself();
		const CWatchedFolder folder;
		// The third run shows that a failure in the second has left the worker fit for more tasks.
		for (const bool isFailing : {false, true, false}) {
			listener.IsFailing = isFailing;
			const auto work = [&] {
				return worker->TranslateDocumentBlobWithProgress(tasks.Common, tasks.Pages.at(0), &listener);
			};
			if (isFailing)
				EXPECT_THROW(work(), CInternalException);
			else
				EXPECT_NE(work(), nullptr);
			EXPECT_EQ(listener.Seen, "sent 1033 Rome 8 1033 Rome 8");
			EXPECT_EQ(folder.CountFiles(), 0);
			// The worker's own translation reports to the same listener, which would make it fail
			// too.
			listener.IsFailing = false;
			EXPECT_EQ(translateForItself(), before);
		}
	}
	// The options sent along name a log file, but a worker must not write to a path chosen by the
	// sender.
	EXPECT_FALSE(std::filesystem::exists("/tmp/never.log"));
}

CTaskBlob cut(const CTaskBlob& blob, std::size_t size)
{
	// Copies the first bytes and leaves the blob as it is. The size must not exceed the blob's,
	// since the end of the range isn't checked.
	return MakeObject<CMemoryBlob>(std::vector(blob->Bytes.begin(), blob->Bytes.begin() + size));
}

TEST_F(SharedTranslation, IsWrittenOnlyWithItsOwnAnswers)
{
	const CPtr<ITranslation> translation =
		makeTranslation(withFiller(u"The cat sleeps.|") + withFiller(u"The dog sleeps.|"));
	const auto splitter = engine->CreateTranslationSplitter(*translation, false);
	const CTranslationTasks tasks = splitter->Split(2100);
	ASSERT_EQ(tasks.Pages.size(), 2u);
	const std::string before = getTranslation(*translation);
	const CTaskBlobs answers = Answer(tasks);
	const CTaskBlob &first = answers[0], &second = answers[1];
	const auto withTail = MakeObject<CMemoryBlob>(first->Bytes);
	// Adds a zero byte to a copy, so that the sound answer can still be used below.
	withTail->Bytes.emplace_back();
	// Several cases pair a sound answer with a wrong one. The target must stay untouched even
	// then, so nothing may be written before all answers are checked. "Twice the same" has the
	// right count and sound blobs, so an answer must also belong to its page.
	const struct {
		const char* Name;
		CTaskBlobs Answers;
	} cases[] = {
		{"one is missing", {first}},
		{"one is none", {first, nullptr}},
		{"twice the same", {first, first}},
		{"in another order", {second, first}},
		{"a task", {first, tasks.Pages[1]}},
		{"the common blob", {tasks.Common, second}},
		{"cut", {first, cut(second, second->Bytes.size() - 1)}},
		{"with a tail", {withTail, second}},
	};
	for (const auto& [name, wrongAnswers] : cases) {
		EXPECT_THROW(splitter->CollectTopicStatistics(wrongAnswers), CException) << name;
		EXPECT_EQ(getTranslation(*translation), before) << name;
		EXPECT_TRUE(listLinks(*translation).empty()) << name;
	}
	// The same splitter has refused eight sets by now and still takes the right one. Only success
	// uses it up.
	splitter->CollectTopicStatistics(answers);
	EXPECT_TRUE(getTranslation(*translation).starts_with("Кошка спит.|"));
	EXPECT_THROW(splitter->CollectTopicStatistics(answers), CInternalException) << "it is written already";
}

template <class TWork>
bool isRefusedOrSound(TWork work)
{
	// Handlers are tried from the top, so the general one stands last. An internal error is
	// reported as a failure on the spot, an ordinary refusal is fine, and anything that isn't a
	// CException goes through to the caller.
	try {
		work();
	} catch (const CMemoryException&) {
		return false; // a count was believed
	} catch (const CInternalException& error) {
		ADD_FAILURE() << error.what();
	} catch (const CException&) {
	}
	return true;
}

// What can't be told from a sound blob must still do no harm.
TEST_F(SharedTranslation, RefusesDamagedBlobsOrTakesThemForSoundOnes)
{
	const CWatchedFolder folder;
	const COptionsFile anyFile("[A]\nB=1");
	CPtr<ITranslation> translation;
	CPtr<ITranslationSplitter> splitter;
	// Makes a fresh translation and splitter of the same text, since a splitter whose answers were
	// accepted can't collect again.
	const auto split = [&] {
		translation = makeTranslation(u"The xyzzy cat sleeps. The dog sleeps.|");
		translation->SetOptions(anyFile.Path);
		splitter = engine->CreateTranslationSplitter(*translation, false);
		return splitter->Split(INT_MAX);
	};
	const CTranslationTasks tasks = split();
	const std::string untranslated = getTranslation(*translation);
	const auto collect = [&](const CTaskBlob& blob) {
		try {
			splitter->CollectTopicStatistics({&blob, 1});
		} catch (const CException&) {
			// A refused result leaves the target as it was, so the same splitter serves for the
			// next blob. The exception goes on, because the loop below checks its type.
			EXPECT_EQ(getTranslation(*translation), untranslated);
			throw;
		}
		split();
	};
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);
	const struct {
		const char* Name;
		const CTaskBlob Whole;
		std::function<void(const CTaskBlob&)> Use;
	} cases[] = {
		{"common", tasks.Common, [](const CTaskBlob& blob) { ReadTranslationTask(blob); }},
		{"page", tasks.Pages.at(0), [&](const CTaskBlob& blob) { ReadPageTask(blob, dictionary.Get()); }},
		{"result", Answer(tasks).at(0), collect},
	};
	for (const auto& [name, whole, use] : cases) {
		// Cutting at each place tries every shorter beginning, from the empty blob to one that
		// lacks a single byte. All must be refused by a check, whereas a changed byte may also
		// pass for sound.
		for (std::size_t place = 0; place < whole->Bytes.size(); ++place) {
			SCOPED_TRACE(name + std::to_string(place));
			EXPECT_THROW(use(cut(whole, place)), CCheckException);
			// None of the masks is zero, so the byte does change: by its lowest bit, by all but
			// the highest, or by all eight.
			for (const int change : {0x01, 0x7F, 0xFF}) {
				const auto damaged = MakeObject<CMemoryBlob>(whole->Bytes);
				damaged->Bytes[place] ^= std::byte(change);
				EXPECT_TRUE(isRefusedOrSound([&] { use(damaged); }));
			}
		}
		// Only copies were damaged, so the whole blob must still be accepted after all the
		// refusals.
		EXPECT_NO_THROW(use(whole));
	}

	// The worker believes a page that it can read.
	for (std::size_t place = 0; place < tasks.Pages[0]->Bytes.size(); place += 7) {
		const auto damaged = MakeObject<CMemoryBlob>(tasks.Pages[0]->Bytes);
		damaged->Bytes[place] ^= std::byte(0x01);
		EXPECT_TRUE(isRefusedOrSound([&] { engine->TranslateDocumentBlob(tasks.Common, damaged); }));
	}
	EXPECT_EQ(folder.CountFiles(), 1); // the options
	// This engine has just worked on the damaged pages, and the translation is the fresh one from
	// the last split(). A right ending shows that neither was spoilt.
	engine->Translate(*translation);
	EXPECT_TRUE(getTranslation(*translation).ends_with(" Собака спит.|"));
}

} // namespace

/*
 * Runs the real translation engine from English to Russian through its public interfaces, as a
 * program that embeds it would. The fixture makes the engine once for each test and a new document
 * pair and translation for each text. A host callback records the notices of the engine and can
 * stop it or make a chosen sentence fail. The tests translate, then often edit the source or the
 * target and ask for an update. They compare the target text with the expected one and the record
 * with the character ranges that should have been worked on.
 */
#include "sembra/TranslationEngine.h"

#include "services/translation/DocumentTranslator.h"
#include "services/translation/LanguageWithTopics.h"
#include "services/translation/RandomDocument.h"
#include "services/translation/TranslatedDocument.h"
#include "support/OptionsFile.h"

using namespace SembraEngine;
using namespace Text;

namespace {

// Writes down what it hears, and has enough at some notice.
class CPatientHost : public IEngineProgressCallback {
public:
	// One entry for each notice, such as "analysis 16-35|", with offsets in the source document.
	std::string Heard;
	std::vector<int> Percents;
	// How many progress notices are answered with yes. With 2, the third one is refused.
	int Patience = INT32_MAX;
	int FailingPlace = -1; // a sentence there can't be translated
	bool AcceptsErrors = false;

	void OnSentence(CPosition begin, CPosition end, TEngineStage stage) override
	{
		if (!begin)
			return;
		// Indexed by the value of the stage, so the names have to stand in the order of the
		// enumeration.
		constexpr std::string_view names[] = {"page", "analysis", "translation"};
		Heard += std::string(names[static_cast<int>(stage)]) + " " + std::to_string(begin->GetOffset()) + "-" +
		         std::to_string(end->GetOffset()) + "|";
		// Comes after the notice was written down, so the failing sentence is in the record as
		// well. Its analysis has passed by then.
		if (stage == TEngineStage::Translation && begin->GetOffset() == FailingPlace)
			GenerateInternalError("a sentence with a fault");
	}
	bool OnProgress(int percent) override
	{
		// Recorded before the answer, so the refused notice is counted too.
		Percents.push_back(percent);
		return --Patience >= 0;
	}
	bool OnError(const CException&) override { return AcceptsErrors; }
};

// From English to Russian, as a host does it.
class Translation : public testing::Test {
protected:
	CPtr<ITranslationEngine> engine;
	CPtr<ITranslation> translation;
	CPtr<IParallelDocument> pair;
	CPatientHost host;

	Translation()
	{
		LoadLanguage(English);
		engine = CreateObject<ITranslationEngine>(u"TranslationEngine");
		engine->Initialize(English, Russian);
	}

	// Reaches a translation with the next SetText, or when a test hands over the path itself. The
	// engine isn't told of it.
	void SetOptions(std::string_view options)
	{
		optionsFile.emplace(options);
		optionsPath = optionsFile->Path;
	}
	// Replaces the pair and the translation, so attributes and edits of an earlier text are gone.
	// The host stays as it is, and a test that wants a fresh record has to reset it.
	void SetText(std::u16string text)
	{
		pair = MakePair(MakeDocument(std::move(text)));
		translation = CreateObject<ITranslation>(u"Translation");
		translation->SetDocument(pair);
		translation->SetOptions(optionsPath);
	}
	std::string Translate(std::u16string text)
	{
		SetText(std::move(text));
		engine->TranslateWithProgress(*translation, &host);
		return GetTarget();
	}
	std::string GetTarget() const { return GetText(*pair->GetDocument(DS_Target)); }

	CUnicodeString optionsPath;

private:
	// Kept as a member so that the file object lives as long as the path may be used.
	std::optional<COptionsFile> optionsFile;
};

} // namespace

TEST_F(Translation, KeepsTheParagraphsOfADocument)
{
	const std::u16string text = u"Animals||The cat sleeps. The dog sees the cat.|The girl opened the letter.|";
	EXPECT_EQ(Translate(text), "Животные||Кошка спит. Собака видит кошку.|Девочка открыла письмо.|");
	EXPECT_EQ(GetText(*pair->GetDocument(DS_Source)), Utf8Str(text));
	ExpectSameBlocks(pair->GetDocument(DS_Source)->GetRootBlock(), pair->GetDocument(DS_Target)->GetRootBlock());
	ExpectSameSentences(*pair->GetDocument(DS_Source), *pair->GetDocument(DS_Target));

	// The offsets count the paragraph ends: 9 characters up to the first sentence, 16 and 22 for
	// the second paragraph and 28 for the third make 75.
	EXPECT_TRUE(host.Heard.starts_with("page 0-75|")) << host.Heard;
	EXPECT_TRUE(std::ranges::is_sorted(host.Percents));
	EXPECT_EQ(std::pair(host.Percents.front(), host.Percents.back()), std::pair(0, 100));
	EXPECT_GT(host.Percents.size(), 5);
}

// Whatever the host has heard when it has enough: each sentence is translated or as it was, and none is begun behind
// one that was left.
TEST_F(Translation, KeepsWhatIsFinishedWhenTheHostStopsIt)
{
	const std::u16string text = u"The cat sleeps. The dog sleeps.|The girl sleeps.|";
	const std::string stages[] = {
		"The cat sleeps. The dog sleeps.|The girl sleeps.|", "Кошка спит. The dog sleeps.|The girl sleeps.|",
		"Кошка спит. Собака спит.|The girl sleeps.|", "Кошка спит. Собака спит.|Девочка спит.|"};
	// Never goes back: with more patience, at least as much must be finished. A result that is
	// none of the four runs the stage up to 3 and fails the comparison.
	int stage = 0;
	std::set<int> seen;
	for (int patience = 0; stage < 3 && patience < 20; ++patience) {
		host = {};
		host.Patience = patience;
		const std::string result = Translate(text);
		while (stage < 3 && result != stages[stage])
			++stage;
		EXPECT_EQ(result, stages[stage]) << "after " << patience << " notices";
		// With patience 0 there is one notice, the refused one. A further call after a refusal
		// would make the count too high.
		EXPECT_EQ(host.Percents.size(), patience + 1) << "a host that has enough is left alone";
		EXPECT_TRUE(translation->GetDetectedTopics().empty());
		seen.insert(stage);
	}
	// The first and the last stage belong to it: nothing translated, and everything translated
	// though the host refused the last notice.
	EXPECT_EQ(seen.size(), 4);
}

TEST_F(Translation, LeavesASentenceWithAnErrorAsItIs)
{
	const std::u16string text = u"The cat sleeps. The dog sleeps. The girl sleeps.|";
	// "The cat sleeps. " has 16 characters, so this is the beginning of the second sentence.
	host.FailingPlace = 16;
	host.AcceptsErrors = true;
	EXPECT_EQ(Translate(text), "Кошка спит. The dog sleeps. Девочка спит.|");
	host.AcceptsErrors = false;
	EXPECT_THROW(Translate(text), CInternalException);
	// The failure left Translate before it could return the text. The target holds the source
	// text, without even the first sentence, which had no fault.
	EXPECT_EQ(GetTarget(), "The cat sleeps. The dog sleeps. The girl sleeps.|");

	// The simpler interface of a host, which hears percentages alone. This one refuses from 50 on,
	// so a last value below 100 shows that it wasn't called to the end.
	struct CSimpleHost : ITranslationProgressCallback {
		int LastPercent = -1;
		bool Progress(int percent) override { return (LastPercent = percent) < 50; }
	} simpleHost;
	engine->Translate(*translation, &simpleHost);
	EXPECT_GE(simpleHost.LastPercent, 50);
	EXPECT_LT(simpleHost.LastPercent, 100);
	// The same translation as the one just stopped: it can be started again, and without a host.
	engine->Translate(*translation);
	EXPECT_EQ(GetTarget(), "Кошка спит. Собака спит. Девочка спит.|");
}

TEST_F(Translation, HeedsDebugMarkupOnlyWhereItIsAskedTo)
{
	const std::u16string text = u"#The $Subject: girl reads [a book].|";
	// Counts the debug attributes of the current translation that have this name.
	const auto findAttribute = [&](std::u16string_view name) {
		const auto attributes = translation->GetDebugAttributes();
		return std::ranges::count_if(attributes, [&](const auto& attribute) { return attribute->GetName() == name; });
	};
	SetText(text);
	engine->TranslateWithDebugAttributes(*translation, &host);
	EXPECT_EQ(GetTarget(), "Девочка читает книгу.|");
	EXPECT_EQ(findAttribute(u"SourceDictionaryVersion"), 1);

	engine->TranslateWithProgress(*translation, &host);
	EXPECT_NE(GetTarget(), "Девочка читает книгу.|") << "the next translation takes the markup for text";
	EXPECT_TRUE(translation->GetDebugAttributes().empty());

	// The bracket is never closed, so the markup can't be read. The translation after it shows
	// that the failure didn't leave the markup switched on.
	SetText(u"#[The girl reads.|");
	EXPECT_ANY_THROW(engine->TranslateWithDebugAttributes(*translation, &host));
	EXPECT_NE(Translate(text), "Девочка читает книгу.|") << "nor after a failure";

	// Has to come before SetText, which hands the path of the options to the new translation.
	SetOptions("[General]\nEnableDebugAttributes=0");
	SetText(text);
	engine->TranslateWithDebugAttributes(*translation, &host);
	EXPECT_TRUE(translation->GetDebugAttributes().empty());
}

// The second page knows the last sentences of the first one.
TEST_F(Translation, GoesOnFromPageToPage)
{
	// Sized so that the page ends between the two sentences: 494 times 4 characters and the 26 of
	// the first sentence with its paragraph end make 2002. The 14 of the second and 600 times 4
	// bring the end to 4416.
	const std::u16string before = Repeat(u"12!|", 494), behind = Repeat(u"12!|", 600);
	EXPECT_EQ(Translate(before + u"The girl opened the book.|It was short.|" + behind),
	          Utf8Str(before) + "Девочка открыла книгу.|Она была короткой.|" + Utf8Str(behind));
	EXPECT_TRUE(host.Heard.starts_with("page 0-2002|")) << host.Heard.substr(0, 100);
	EXPECT_NE(host.Heard.find("page 2002-4416|analysis 2002-2015|"), host.Heard.npos);
	EXPECT_TRUE(std::ranges::is_sorted(host.Percents));
	EXPECT_EQ(host.Percents.back(), 100);
	// Alone, the pronoun has no noun and becomes "Это". The "Она" above can thus come only from
	// the book on the page before.
	EXPECT_EQ(Translate(u"It was short.|"), "Это было коротким.|");
}

TEST_F(Translation, KeepsTablesAndNotes)
{
	host.AcceptsErrors = true;
	for (unsigned seed = 0; seed < 20; ++seed) {
		SCOPED_TRACE(seed);
		const CPtr<ITextDocument> source = CRandomEditor(seed).MakeDocument();
		// Longer documents are passed over, and the seed in the trace names the one that failed.
		if (source->GetLength() > 1000)
			continue;
		const std::string text = GetText(*source);
		// Makes a fresh pair and translation; the random document then takes the place of the
		// empty source.
		SetText(u"");
		pair->SetDocument(DS_Source, source);
		engine->TranslateWithProgress(*translation, &host);
		EXPECT_EQ(GetText(*source), text);
		// The words aren't compared, because that check expects the reversed spelling of the fake
		// translator.
		ASSERT_NO_FATAL_FAILURE(ExpectSameBlocks(source->GetRootBlock(), pair->GetDocument(DS_Target)->GetRootBlock()));
		ASSERT_NO_FATAL_FAILURE(ExpectSameSentences(*source, *pair->GetDocument(DS_Target)));
	}
}

TEST_F(Translation, LetsThePageChangeAMeaning)
{
	// 39 characters with the space at the end, so two of them put the last sentence at 78-100.
	// They give the page two uses of the word as a river bank.
	const std::u16string river = u"The boat lay at the bank of the river. ";
	const std::u16string text = river + river + u"The old bank is small.|";
	const std::string translatedRiver = "Лодка лежала у берега реки. ";
	EXPECT_EQ(Translate(text), translatedRiver + translatedRiver + "Старый банк маленький.|");
	SetOptions("[Statistics]\nEnableSecondPass=1\nUseLexicalChoiseStatisticsFromFirstPass=1");
	host = {};
	EXPECT_EQ(Translate(text), translatedRiver + translatedRiver + "Старый берег маленький.|");
	// The last sentence is translated, then analysed and translated once more with what the first
	// pass has counted.
	EXPECT_TRUE(host.Heard.ends_with("|translation 78-100|analysis 78-100|translation 78-100|")) << host.Heard;
	// The second translation has to replace the first one and not stand beside it.
	EXPECT_EQ(GetAllOccurrences(*pair->GetDocument(DS_Target), TextAttributes::SentenceInText).size(), 3);
}

TEST_F(Translation, TellsWhatTheTextIsAbout)
{
	const CLanguageWithTopics language;
	// Replaces the languages of the fixture. Source and target are the same small language, which
	// has the topics that the test needs.
	engine->Initialize(language.GetLanguage(), language.GetLanguage());
	const CArray<CPtr<ITopic>> topics = engine->GetTopics();
	const auto expectPets = [&] {
		const CArray<CPtr<ITopic>> detected = translation->GetDetectedTopics();
		ASSERT_EQ(detected.size(), 1);
		EXPECT_EQ(detected[0]->GetId(), language.Pets);
		EXPECT_NE(std::ranges::find(topics, detected[0]), topics.end());
	};
	// The word "xyzzy" is in no dictionary here. It mustn't hide the topic, and the lexical
	// analysis has to mark it once.
	const std::u16string text = u"the old cat sleeps.|cat, cat!|the xyzzy cat sleeps.|";
	host.AcceptsErrors = true;
	Translate(text);
	expectPets();
	SetText(text);
	// Finds the topic without translating, and leaves its marks in the source document.
	engine->AnalyzeLexically(*translation);
	expectPets();
	EXPECT_EQ(GetAllOccurrences(*pair->GetDocument(DS_Source), TextAttributes::UnknownWordInText).size(), 1);

	SetText(text);
	for (const CPtr<ITopic>& topic : topics)
		translation->SetSelectedTopics({&topic, 1});
	engine->TranslateWithProgress(*translation, &host);
	EXPECT_TRUE(translation->GetDetectedTopics().empty()) << "the user knows it already";
}

TEST_F(Translation, TranslatesOnlyWhatWasEdited)
{
	Translate(u"The cat sleeps.|The dog sleeps. The girl sleeps.|The boy sleeps.|");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source), target = pair->GetDocument(DS_Target);
	const auto before = GetAllOccurrences(*target, TextAttributes::SentenceInText);
	ASSERT_EQ(before.size(), 4);
	// Offset 20 is 16 for the first paragraph and 4 for "The ". The new words are 4 characters
	// longer, so the sentence grows from 16-31 to 16-35.
	source->ReplaceText(*source->GetPosition(20), *source->GetPosition(23), u"old cat"); // the dog
	target->ReplaceText(*target->GetPosition(0), *target->GetPosition(5), u"Кот");       // in the user's own words

	// Without a range, the whole document is updated. The host is reset so that its record holds
	// this update alone.
	const auto update = [&](const CPtr<ITextRange>& range = {}) {
		host = {};
		engine->UpdateTranslationWithProgress(*translation, &host, range);
		return GetTarget();
	};
	// The range ends before the changed sentence, so the edit has to wait. The user's own word in
	// the first sentence stays.
	EXPECT_EQ(update(source->GetRange(*source->GetPosition(0), *source->GetPosition(10))),
	          "Кот спит.|Собака спит. Девочка спит.|Мальчик спит.|");
	EXPECT_EQ(host.Heard, "");
	EXPECT_EQ(update(), "Кот спит.|Старая кошка спит. Девочка спит.|Мальчик спит.|");
	EXPECT_EQ(host.Heard, "page 16-35|analysis 16-35|translation 16-35|");
	const auto after = GetAllOccurrences(*target, TextAttributes::SentenceInText);
	ASSERT_EQ(after.size(), 4);
	// Sentences that weren't translated again keep their objects; index 1 is left out because that
	// one was edited.
	for (const int i : {0, 2, 3})
		EXPECT_EQ(after[i].Object, before[i].Object);
	update();
	EXPECT_EQ(host.Heard, "");
}

// Whatever the host hears when it has enough, or a sentence fails: each change has its old translation or its new one.
TEST_F(Translation, KeepsTheOldTranslationWhenAnUpdateEndsEarly)
{
	// The changes are written from the beginning to the end of the document: none, the first, or
	// both.
	const std::string stages[] = {"Кошка спит.|Девочка спит.|Собака спит.|",
	                              "Мальчик спит.|Девочка спит.|Собака спит.|",
	                              "Мальчик спит.|Девочка спит.|Мальчик спит.|"};
	// The beginnings of the two changed sentences: the paragraphs before the third have 16 and 17
	// characters.
	constexpr int failingPlaces[] = {0, 33};
	std::set<std::string> seen;
	// Attempts 0 to 7 stop the update after so many notices, and attempts 8 and 9 let one of the
	// two sentences fail.
	for (int attempt = 0; attempt < 8 + std::ssize(failingPlaces); ++attempt) {
		SCOPED_TRACE(attempt);
		host = {};
		Translate(u"The cat sleeps.|The girl sleeps.|The dog sleeps.|");
		const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
		// The new word is as long as the old ones, so neither change moves the place of the other.
		for (const int place : {37, 4})
			source->ReplaceText(*source->GetPosition(place), *source->GetPosition(place + 3), u"boy");
		// Reset again, so that patience is counted from the update and not from the translation
		// before it.
		host = {};
		if (attempt < 8) {
			host.Patience = attempt;
			engine->UpdateTranslationWithProgress(*translation, &host);
		} else {
			host.FailingPlace = failingPlaces[attempt - 8];
			EXPECT_THROW(engine->UpdateTranslationWithProgress(*translation, &host), CInternalException);
			// A fault at 0 comes before any change was written and leaves stage 0. At 33, the
			// first change is already in place, which is stage 1.
			EXPECT_EQ(GetTarget(), stages[host.FailingPlace != 0]);
		}
		seen.insert(GetTarget());
		if (attempt >= 8) {
			// One that the host accepts leaves the others their new translation.
			host.AcceptsErrors = true;
			engine->UpdateTranslationWithProgress(*translation, &host);
			// With the fault at 0, the later change is brought alone. That text is none of the
			// stages, so it isn't added to the set, which was filled above.
			EXPECT_EQ(GetTarget(), host.FailingPlace != 0 ? stages[1] : "Кошка спит.|Девочка спит.|Мальчик спит.|");
		}
		host = {};
		engine->UpdateTranslationWithProgress(*translation, &host);
		EXPECT_EQ(GetTarget(), stages[2]) << "the next update does the rest";
	}
	EXPECT_EQ(seen, std::set<std::string>(std::begin(stages), std::end(stages)));
}

TEST_F(Translation, KeepsAndStoresWhatTheUserHasRewritten)
{
	Translate(u"The cat sleeps.|The dog sees the girl.|The cat sleeps.|The cat sleeps.|");
	EXPECT_THROW(engine->FindDocumentUpdates(*translation), CInternalException) << "where should it be stored?";
	const auto memory = CreateObject<TMEngine::ITMEngine>(u"TMEngine")->GetStorage()->CreateBase(u"edited");
	engine->SetPreviousTranslation({}, memory, true);
	engine->FindDocumentUpdates(*translation);
	// Nothing was rewritten yet, and the engine's own translations aren't stored.
	EXPECT_EQ(memory->GetUnitCount(), 0);

	const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
	// Takes the first place where the text still stands. The second call with the same words
	// therefore reaches the third paragraph, as the first one already has the new name.
	const auto rewriteFirst = [&](std::u16string_view text, std::u16string_view newText) {
		const CPtr<ITextRange> place = target->FindText(text, *target->GetBegin());
		target->ReplaceText(*place->GetBegin(), *place->GetEnd(), newText);
	};
	rewriteFirst(u"Кошка", u"Мурка");
	engine->FindDocumentUpdates(*translation);
	// Tolerance 0 asks for the very sentence, which has to be stored with the user's words.
	const auto matches = memory->FindMatches({u"The cat sleeps.", English}, Russian, 0);
	ASSERT_EQ(matches.size(), 1);
	EXPECT_EQ(matches[0]->GetTargetText(), u"Мурка спит.");

	rewriteFirst(u"Кошка", u"Мурка");
	rewriteFirst(u"девочку", u"девушку");
	host = {};
	engine->UpdateTranslationWithProgress(*translation, &host);
	// The last paragraph has the same source sentence but wasn't rewritten, and it keeps the
	// engine's words.
	EXPECT_EQ(GetTarget(), "Мурка спит.|Собака видит девушку.|Мурка спит.|Кошка спит.|");
	EXPECT_EQ(host.Heard, "");
	// The cat sentence was rewritten twice in the same way and makes one unit; the dog sentence
	// makes the other.
	EXPECT_EQ(memory->GetUnitCount(), 2) << "each pair once";
}

TEST_F(Translation, StoresWhatIsTooLongToLearnFrom)
{
	Translate(u"The cat sleeps.|The dog sleeps.|");
	const auto memory = CreateObject<TMEngine::ITMEngine>(u"TMEngine")->GetStorage()->CreateBase(u"long");
	engine->SetPreviousTranslation({}, memory, true);
	const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
	// 40 times 21 characters and 3 more put 843 in the place of 5.
	target->ReplaceText(*target->GetPosition(0), *target->GetPosition(5),
	                    Repeat(u"Старая кошка спит, и ", 40) + u"кот");
	SetOptions("[SyntacticMemory]\nMaximumSize=1");
	// The path goes to the translation directly, because SetText would replace it and lose the
	// edit.
	translation->SetOptions(optionsPath);
	engine->UpdateTranslation(*translation);
	EXPECT_EQ(memory->GetUnitCount(), 1);
}

// What a word means in one sentence is likely elsewhere, too.
TEST_F(Translation, LearnsWhatAWordMeansFromTheUsersTranslation)
{
	ASSERT_EQ(Translate(u"The boy sees the bank.|The dog sleeps.|The old bank is small.|"),
	          "Мальчик видит банк.|Собака спит.|Старый банк маленький.|");
	const auto memory = CreateObject<TMEngine::ITMEngine>(u"TMEngine")->GetStorage()->CreateBase(u"banks");
	engine->SetPreviousTranslation({}, memory, true);
	const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
	const CPtr<ITextRange> bank = target->FindText(u"банк", *target->GetBegin());
	target->ReplaceText(*bank->GetBegin(), *bank->GetEnd(), u"берег");
	for (int i = 0; i < 2; ++i) {
		host = {};
		engine->UpdateTranslationWithProgress(*translation, &host);
		EXPECT_EQ(GetTarget(), "Мальчик видит берег.|Собака спит.|Старый берег маленький.|");
		// The paragraphs before have 23 and 16 characters, so 39-61 is the third one. The first
		// isn't heard at all, since the user's text there is kept. In the second round there is
		// nothing new to learn.
		EXPECT_EQ(host.Heard, i == 0 ? "page 39-61|analysis 39-61|translation 39-61|" : "") << "it is learned once";
	}
}

// As if all of the text had been translated anew. The host hears only of the changes.
TEST_F(Translation, KnowsInAnUpdateWhatStandsBeforeAChange)
{
	const std::u16string text =
		u"The girl opened the book. The dog sees the cat. It was heavy. The boy sleeps.|It was old.|";
	// Each case is a list of edits made one after the other. They change the sentence with the
	// pronoun, the sentences before it, or several places at once.
	const std::vector<std::pair<std::u16string_view, std::u16string_view>> cases[] = {
		{{u"heavy", u"small"}},
		{{u"old", u"heavy"}},
		{{u"The dog sees the cat. ", u""}},
		{{u"The boy sleeps", u"It was old"}},
		{{u"heavy", u"small"}, {u"old", u"heavy"}},
		{{u"cat. ", u"cat. It was old. "}, {u"The boy sleeps.", u"The boy sleeps. It was small."}},
	};
	for (const auto& edits : cases) {
		Translate(text);
		const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
		for (const auto& [old, changed] : edits) {
			const CPtr<ITextRange> place = source->FindText(old, *source->GetBegin());
			source->ReplaceText(*place->GetBegin(), *place->GetEnd(), changed);
		}
		host = {};
		engine->UpdateTranslationWithProgress(*translation, &host);
		const std::string updated = GetTarget();
		// No case touches the first sentence, so no notice may begin at offset 0. Yet later
		// pronouns may depend on it.
		EXPECT_EQ(host.Heard.find(" 0-"), host.Heard.npos) << host.Heard;
		const std::u16string newText(source->GetPlainText(*source->GetBegin(), *source->GetEnd()));
		// The translation of the new text replaces the pair, so the updated target and the edited
		// source were copied before.
		EXPECT_EQ(updated, Translate(newText));
	}
}

TEST_F(Translation, BringsNewTextThoughOneOfItsSentencesFails)
{
	Translate(u"The cat sleeps.|");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	// An empty range, so the text is inserted right behind the first full stop. The failing
	// sentence then begins at 16. It has no older translation and shows its source text.
	source->ReplaceText(*source->GetPosition(15), *source->GetPosition(15), u" The dog sleeps. The girl sleeps.");
	host.FailingPlace = 16;
	host.AcceptsErrors = true;
	engine->UpdateTranslationWithProgress(*translation, &host);
	EXPECT_EQ(GetTarget(), "Кошка спит. The dog sleeps. Девочка спит.|");
}

TEST_F(Translation, LeavesATranslationOfDebugMarkupAlone)
{
	SetText(u"#The cat sleeps.|The $Subject: girl reads.|");
	engine->TranslateWithDebugAttributes(*translation);
	const std::string before = GetTarget();
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	// Offset 5 is the cat, as the sign at the beginning counts. The edit would call for an update
	// in an ordinary translation.
	source->ReplaceText(*source->GetPosition(5), *source->GetPosition(8), u"dog");
	engine->UpdateTranslation(*translation);
	EXPECT_EQ(GetTarget(), before);
}

TEST_F(Translation, LeavesAWordThatTheUserWantsToKeep)
{
	Translate(u"The cat sees the dog. The girl sleeps.|");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	// Offset 18 lies inside "dog", which stands at 17-20.
	auto& dog = TextAttributes::As<TextAttributes::IWordInParallelText>(
		source->GetRangeAttribute(TextAttributes::WordInParallelText, *source->GetPosition(18)));
	// Goes through the choices from 1 on and relies on this kind being among them.
	int choice = 1;
	while (dog.GetChoice(choice).Kind != TextAttributes::WCK_DoNotTranslate)
		++choice;
	// The text of the source stays the same; the choice alone makes the update translate this
	// sentence again.
	dog.Choose(choice);
	host = {};
	engine->UpdateTranslationWithProgress(*translation, &host);
	EXPECT_EQ(GetTarget(), "Кошка видит dog. Девочка спит.|");
	EXPECT_TRUE(host.Heard.starts_with("page 0-21|")) << host.Heard;
}

// The pronoun is translated with its noun.
TEST_F(Translation, TranslatesWhatRefersToAChangedSentence)
{
	EXPECT_EQ(Translate(u"The girl opened the letter. It was short. The dog sleeps.|"),
	          "Девочка открыла письмо. Оно было коротким. Собака спит.|");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	source->ReplaceText(*source->GetPosition(20), *source->GetPosition(26), u"book");
	host = {};
	engine->UpdateTranslationWithProgress(*translation, &host);
	EXPECT_EQ(GetTarget(), "Девочка открыла книгу. Она была короткой. Собака спит.|");
	// With "book" the first sentence ends at 25 and the second at 39, so one page holds both,
	// though only the first was edited.
	EXPECT_TRUE(host.Heard.starts_with("page 0-39|")) << host.Heard;

	// Each of them was last translated at another time.
	for (const auto& [old, changed] : {std::pair(u"short", u"old"), std::pair(u"book", u"letter")}) {
		const CPtr<ITextRange> place = source->FindText(old, *source->GetBegin());
		source->ReplaceText(*place->GetBegin(), *place->GetEnd(), changed);
		engine->UpdateTranslation(*translation);
	}
	EXPECT_EQ(GetTarget(), "Девочка открыла письмо. Оно было старым. Собака спит.|");
}

// What the user wants a word to mean in one sentence may be right for others.
TEST_F(Translation, TranslatesOtherSentencesWithAWordThatTheUserHasExplained)
{
	using namespace TextAttributes;
	EXPECT_EQ(Translate(u"The girl sees the bank.|The dog sleeps.|The old bank is small.|"),
	          "Девочка видит банк.|Собака спит.|Старый банк маленький.|");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	const CPtr<ITextRange> bank = source->FindText(u"bank", *source->GetBegin());
	const auto& word = As<IWordInParallelText>(source->GetRangeAttribute(WordInParallelText, *bank->GetBegin()));
	// Looks for the choice by its translation, so the test doesn't depend on the order or number
	// of the meanings. One of them has to be this word.
	int river = 1;
	while (word.GetChoice(river).Text != u"берег")
		++river;
	const auto rule = CreateObject<ITextRuleWithClassId>(ExactClassRule);
	// The rule names the class of the chosen meaning, and the next line lays it on the word in the
	// first sentence.
	rule->SetClassIds(English, std::array{word.GetChoice(river).ClassId});
	source->SetRangeAttribute(ExactClassRule, rule, *bank->GetBegin(), *bank->GetEnd());
	source->ReplaceText(*source->GetPosition(4), *source->GetPosition(8), u"boy");
	host = {};
	engine->UpdateTranslationWithProgress(*translation, &host);
	EXPECT_TRUE(GetTarget().starts_with("Мальчик видит берег.|Собака спит.|")) << GetTarget();
	EXPECT_TRUE(GetTarget().ends_with("|Старый берег маленький.|")) << GetTarget();
	// The edit makes the first sentence 22 characters long. The third, at 39-61, is translated for
	// the explained word alone, and the dog sentence between them isn't heard.
	EXPECT_EQ(host.Heard, "page 0-22|analysis 0-22|translation 0-22|page 39-61|analysis 39-61|translation 39-61|");
}

// A page that came without its document.
TEST_F(Translation, TranslatesAPageForOthers)
{
	CRequestFrame frame;
	const CEngineContextScope scope(frame.Context);
	frame.SetLanguages(English, Russian);
	frame.StartRequest({}, false);
	// Storing and loading use the same dictionary, taken after the request was started.
	const CSemanticDictionary& dictionary = frame.Context.Source().Dictionary.Get();
	const CPtr<ITextDocument> document = MakeDocument(u"The cat sleeps. The dog sleeps.");
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	CEngineTextPage(document, *document->GetBegin(), *document->GetEnd()).Serialize(archive, dictionary);
	archive.Close();

	for (const bool isStopped : {false, true}) {
		// Each round loads the stored bytes into a new page, so the sentences of the first round
		// can't be counted in the second.
		CMemoryBlobFile copy(file.Blob());
		CArchive loading(copy, TArchiveDirection::Loading);
		const auto page = MakeObject<CEngineTextPage>();
		page->Serialize(loading, dictionary);
		host = {};
		// With 2, the third notice stops the work after one of the two sentences; 100 is more than
		// this page needs.
		host.Patience = isStopped ? 2 : 100;
		EXPECT_EQ(CDocumentTranslator(frame, &host).TranslatePage(page), !isStopped);
		ASSERT_EQ(page->Sentences.size(), isStopped ? 1 : 2);
		EXPECT_EQ(page->Sentences[0]->GetTargetText(), u"Кошка спит.");
	}
}

TEST_F(Translation, RefusesWhatIsNoTranslation)
{
	SetText(u"");
	engine->Translate(*translation);
	EXPECT_EQ(GetTarget(), "");
	engine->UpdateTranslation(*translation); // nothing to update
	// Texts without a word come back unchanged. The sign that begins debug markup is plain text
	// here.
	for (const std::u16string_view blank : {u" |", u"#|", u"|||"})
		EXPECT_EQ(Translate(std::u16string(blank)), Utf8Str(blank));

	// A range from a document that doesn't belong to the pair.
	const CPtr<ITextDocument> other = MakeDocument(u"other");
	const CPtr<ITextRange> range = other->GetRange(*other->GetBegin(), *other->GetEnd());
	EXPECT_THROW(translation->RemoveEngineAttributes(*range), CInternalException);
	// This translation was never given a document.
	EXPECT_THROW(engine->Translate(*CreateObject<ITranslation>(u"Translation")), CInternalException);
	// Never initialised, so it has no languages. It refuses to work, but can still be asked about
	// its dictionaries.
	const auto newEngine = CreateObject<ITranslationEngine>(u"TranslationEngine");
	EXPECT_THROW(newEngine->Translate(*translation), CInternalException);
	EXPECT_THROW(newEngine->AnalyzeLexically(*translation), CInternalException);
	EXPECT_EQ(newEngine->GetSourceDictionaryInfo()->GetLanguage(), 0);
	EXPECT_EQ(newEngine->GetTargetDictionaryInfo()->GetVersion(), u"No Dictionary Loaded");
}

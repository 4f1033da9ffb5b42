/*
 * Checks how an analysis job is cut into task blobs, worked off and put together again, and what
 * it does when tasks fail, are foreign or are stopped. A manager hands out fragment tasks, a
 * processor made from the manager's task data turns a task into a result, and the manager takes
 * that back. The result of a fragment may announce subtasks, which the next GetTasks hands out, so
 * the tests alternate between run and takeTasks. Results can be had once no task is outstanding.
 * The fixture keeps one document, job and processor, and startJob replaces the last two.
 */
#include "support/TaskJobs.h"

#include "dictionary_writer/RuleActions.h"
#include "dictionary_writer/RuleConditions.h"
#include "services/tasks/TaskBlobs.h"
#include "support/InstalledDictionary.h"
#include "support/TinyGrammar.h"
#include "text/DocumentView.h"

#include <gmock/gmock.h>
#include <numeric>

namespace {

using CTaskBlob = CPtr<CMemoryBlob>;

constexpr int WholeFragments = IAnalysisTaskManager::NoSubtasks;

// Works for tasks and for results alike, as both can be read with the same info.
CAnalysisTaskInfo infoOfTask(const CTaskBlob& blob) { return CAnalysisTaskInfo::Read(CBlobReader(blob).Archive()); }

class TaskJobs : public testing::Test {
protected:
	// Four fragments of three sentences, for a fragment size of 60.
	static constexpr int ParagraphLength = 78;
	// The sentences begin at 0, 26 and 50, and the text has 77 characters. With the paragraph
	// break that makes 78, so the second sentence of the third paragraph begins at 2 * 78 + 26 =
	// 182. The offsets in the tests depend on this wording.
	const std::u16string paragraph = u"The old dog sees the cat. The boy reads the book. The girl opened the letter.";

	const CPtr<IAnalysisEngine> engine = CreateEngineFor();
	// Must stay below the paragraph, since members are initialised in the order of their
	// declaration.
	CPtr<Text::ITextDocument> document =
		MakeDocument(paragraph + u"|" + paragraph + u"|" + paragraph + u"|" + paragraph);
	CPtr<IAnalysisTaskManager> job;
	CPtr<IAnalysisTaskProcessor> processor;

	// Without a range the job covers the whole document. Blobs taken before this call are foreign
	// to the new job and its processor, even if the arguments are the same.
	CBlobs startJob(int subtaskTotal, const CPtr<Text::ITextRange>& range = {})
	{
		job = engine->CreateTaskManager(document, {}, 60, subtaskTotal, range);
		processor = engine->CreateTaskProcessor(job->GetTaskData());
		return takeTasks();
	}
	CBlobs takeTasks()
	{
		// The null entry shows that GetTasks replaces what the list held: callers that expect no
		// tasks would otherwise find it.
		CBlobs tasks = {nullptr};
		EXPECT_TRUE(job->GetTasks(tasks));
		return tasks;
	}
	void run(const CTaskBlob& task) { job->AddTaskResult(processor->ProcessTask(task)); }
	// Works off whatever is still outstanding and gives the begin of each sentence, counted from
	// the begin of the document even if the job covers a part of it.
	std::vector<int> finish()
	{
		FinishJob(*job, *engine);
		std::vector<int> offsets;
		for (const AnalysisResultItem& result : ReadAllResults(*job->GetResults(), *document))
			offsets.push_back(result.BeginPosition->GetOffset());
		return offsets;
	}
	CPtr<Text::ITextRange> rangeOf(int begin, int end) const
	{
		return document->GetRange(*document->GetPosition(begin), *document->GetPosition(end));
	}
};

TEST_F(TaskJobs, ShareTheirSubtasksAmongTheFragments)
{
	// The total is divided by the four fragments and rounded: 9 / 4 = 2.25 gives 2, 10 / 4 = 2.5
	// gives 3, and INT32_MAX / 4 rounds up to 2^29 without overflow. A fragment is divided from a
	// split count of 2 on; below that its task gives the final result at once.
	const struct {
		int Total;
		int SplitCount;
		TAnalysisTaskKind Result;
	} cases[] = {{WholeFragments, -1, ATK_FragmentResult},
	             {0, 0, ATK_FragmentResult},
	             {5, 1, ATK_FragmentResult},
	             {9, 2, ATK_FragmentSubtasks},
	             {10, 3, ATK_FragmentSubtasks},
	             {INT32_MAX, 1 << 29, ATK_FragmentSubtasks}};
	for (const auto& [total, splitCount, result] : cases) {
		const CBlobs tasks = startJob(total);
		ASSERT_EQ(tasks.size(), 4u);
		EXPECT_EQ(infoOfTask(tasks[1]).SplitCount, splitCount);
		EXPECT_EQ(infoOfTask(processor->ProcessTask(tasks[1])).Kind, result);
	}
}

TEST_F(TaskJobs, GoOnWithoutTasksThatFail)
{
	// The range covers the second and third paragraph, so there are two fragments, and each may
	// have 8 / 2 = 4 subtasks.
	const CBlobs fragments = startJob(8, rangeOf(ParagraphLength, 3 * ParagraphLength));
	ASSERT_EQ(fragments.size(), 2u);
	EXPECT_EQ(job->GetTaskRange(fragments[1])->GetBegin()->GetOffset(), 2 * ParagraphLength);
	EXPECT_TRUE(takeTasks().empty());

	run(fragments[1]);
	// Three sentences make two subtasks here: the first sentence alone, then the other two with
	// the blank before them, which is why the text below starts at 25 and not at 26.
	const CBlobs subtasks = takeTasks();
	ASSERT_EQ(subtasks.size(), 2u);
	EXPECT_TRUE(takeTasks().empty()) << "they are handed out once";
	const CPtr<Text::ITextRange> last = job->GetTaskRange(subtasks[1]);
	EXPECT_EQ(GetText(*last), Utf8Str(paragraph.substr(25)));

	job->SetTaskFailed(subtasks[0]);
	run(subtasks[1]);
	EXPECT_TRUE(takeTasks().empty());
	// The first fragment has neither a result nor a failure yet, so the job isn't done.
	EXPECT_THROW(job->GetResults(), CInternalException);
	job->SetTaskFailed(fragments[0]);
	// What failed is left out: the first fragment with all its sentences, and the first sentence
	// of the second one.
	EXPECT_EQ(finish(), (std::vector{2 * ParagraphLength + 26, 2 * ParagraphLength + 50}));
}

TEST_F(TaskJobs, NeedTextButNoSentences)
{
	EXPECT_THROW(engine->CreateTaskManager(nullptr, {}, 60, 1), CInternalException);
	// An empty range is refused, and so is a range of another document, in the next line.
	EXPECT_THROW(engine->CreateTasksSplitter(document, {}, rangeOf(5, 5)), CInternalException);
	EXPECT_THROW(engine->CreateTasksSplitter(MakeDocument(paragraph), {}, rangeOf(0, 5)), CInternalException);

	// Blanks alone still make a task, which then yields no sentence.
	document = MakeDocument(u"  | ");
	run(startJob(4).at(0));
	EXPECT_TRUE(finish().empty());
}

TEST_F(TaskJobs, RefuseBlobsThatAreNotDueAndGoOn)
{
	for (const int subtaskTotal : {WholeFragments, 8}) {
		// Both foreign blobs must be made before the second startJob, because the processor that
		// accepts this task is replaced there.
		const CTaskBlob foreignTask = startJob(subtaskTotal).at(0), foreignResult = processor->ProcessTask(foreignTask);
		CBlobs tasks = startJob(subtaskTotal);
		// With whole fragments there is one round; with subtasks a second one follows, so the
		// refusals are checked for both kinds of task.
		for (; !tasks.empty(); job->GetTasks(tasks)) {
			EXPECT_THROW(processor->ProcessTask(foreignTask), CInternalException);
			EXPECT_THROW(job->GetTaskRange(foreignTask), CInternalException);
			EXPECT_THROW(job->SetTaskFailed(foreignTask), CInternalException);
			EXPECT_THROW(job->AddTaskResult(foreignResult), CInternalException);
			EXPECT_THROW(job->AddTaskResult(job->GetTaskData()), CInternalException);
			EXPECT_THROW(job->AddTaskResult(nullptr), CInternalException);
			for (const CTaskBlob& task : tasks) {
				const CTaskBlob result = processor->ProcessTask(task);
				EXPECT_THROW(processor->ProcessTask(result), CInternalException);
				EXPECT_THROW(job->SetTaskFailed(result), CInternalException);
				EXPECT_THROW(job->AddTaskResult(task), CInternalException);
				job->AddTaskResult(result);
				// A task is settled once: after its result has been taken, neither the same result
				// nor a failure is accepted.
				EXPECT_THROW(job->AddTaskResult(result), CInternalException);
				EXPECT_THROW(job->SetTaskFailed(task), CInternalException);
			}
		}
		// Four paragraphs of three sentences: no refused call has lost or doubled anything.
		EXPECT_EQ(finish().size(), 12u);
	}
}

TEST_F(TaskJobs, TellTheHostOfTheSentencesOfASubtask)
{
	struct : IEngineProgressCallback {
		std::vector<int> Begins;
		void OnSentence(CPosition begin, CPosition, TEngineStage) override { Begins.push_back(begin->GetOffset()); }
		bool OnProgress(int) override { return false; } // is never asked
	} host;
	// 16 / 4 = 4 lets the second fragment be divided as above, so its second subtask holds the
	// sentences at 26 and 50. The one at 0 must not be reported.
	run(startJob(16).at(1));
	processor->ProcessTask(takeTasks().at(1), &host);
	EXPECT_EQ(host.Begins, (std::vector{ParagraphLength + 26, ParagraphLength + 50}));
}

TEST_F(TaskJobs, CarryOnlyTheirOwnMarkup)
{
	// Gives the bytes of all subtasks together. It replaces the document, job and processor of the
	// fixture, so each call stands for itself.
	const auto sizeOfSubtasks = [this](int sentenceCount) {
		std::u16string text = u"#";
		for (int i = 0; i < sentenceCount; ++i)
			text += u"The [old dog] sleeps. ";
		document = MakeDocument(text);
		job = engine->CreateTaskManager(document, {.IsDebugMarkupText = true},
		                                IAnalysisTaskManager::DefaultFragmentSize, INT32_MAX);
		processor = engine->CreateTaskProcessor(job->GetTaskData());
		run(takeTasks().at(0));
		const CBlobs subtasks = takeTasks();
		// A subtask from the middle must still be workable with just its share of the markup.
		run(subtasks.at(sentenceCount / 2));
		return std::accumulate(subtasks.begin(), subtasks.end(), std::size_t{0},
		                       [](std::size_t size, const CTaskBlob& subtask) { return size + subtask->Bytes.size(); });
	};
	// Twice the sentences should take about twice the bytes. If each subtask carried the markup of
	// the whole text, it would be about four times as many.
	EXPECT_LT(sizeOfSubtasks(100), 2.5 * sizeOfSubtasks(50));
}

TEST_F(TaskJobs, HaveNoResultWhenTheHostStopsThem)
{
	struct : IEngineProgressCallback {
		int LastPercent = 50;
		bool OnProgress(int percent) override { return percent < LastPercent; }
	} host;
	const CBlobs tasks = startJob(WholeFragments);
	// The host says no at the first report of 50 percent or more. The task remains due and is
	// processed again below.
	EXPECT_EQ(processor->ProcessTask(tasks[0], &host), nullptr);
	host.LastPercent = 100; // when all is done
	for (const CTaskBlob& task : tasks)
		job->AddTaskResult(processor->ProcessTask(task, &host));
	EXPECT_EQ(finish().size(), 12u);
}

TEST_F(TaskJobs, OfASplitterCarryTheirParameters)
{
	const auto splitter =
		engine->CreateTasksSplitter(document, {.ResultKind = TAnalysisResultKind::SyntacticGraph}, rangeOf(26, 49));
	// The one entry that is there already must survive: results are appended, so the sentence is
	// found at index 1.
	CAnalysisResults results(1);
	EXPECT_THROW(splitter->GetResults(results), CInternalException);
	// Another engine does the work, so the result kind can reach it only through the blobs.
	EXPECT_EQ(FinishJob(*splitter, *CreateEngineFor()), 1);
	splitter->GetResults(results);
	ASSERT_EQ(results.size(), 2u);
	EXPECT_EQ(results[1].BeginPosition->GetOffset(), 26);
	EXPECT_EQ(results[1].Sentence->GetSentenceType(), ST_SemanticGraph);
}

TEST_F(TaskJobs, RefuseSubtasksOfAnotherLanguage)
{
	CBlobs tasks;
	engine->CreateTasksSplitter(document, {})->GetTasks(tasks);
	CTaskBlob blob = tasks.at(0);
	EXPECT_THROW(CreateEngineFor(Russian)->ProcessRequestBlob(blob), CException);
	// The request blob is replaced by its answer only on success; here it must still be the one
	// that was handed in.
	EXPECT_EQ(blob, tasks[0]);
}

TEST_F(TaskJobs, ResultsKeepATranslationWithoutItsSentence)
{
	// Any sentence will do as a translation, so the first one of the paragraph is analysed, which
	// ends at 25.
	const auto sentence = engine->Analyze(*document, *document->GetBegin(), *document->GetPosition(25), {})[0].Sentence;
	const CTaskResultItem written[] = {{nullptr, 7, sentence}};
	const CTaskBlob blob = WriteBlob([&](CArchive& archive) { WriteTaskResultItems(archive, written); });
	const CTaskResultItem read = ReadTaskResultItems(CBlobReader(blob).Archive()).at(0);
	EXPECT_FALSE(read.Sentence);
	EXPECT_EQ(read.Offset, 7);
	EXPECT_EQ(read.Translation->GetGuid(), sentence->GetGuid());
}

} // namespace

// Their sentences are those of a translation, which nobody makes. Later requests don't remember it.
TEST(TaskJobsForATranslation, LeaveTheirEngineAsItWas)
{
	using namespace DictionaryWriter::Rules;
	// Both dictionaries get the same identity, which makes them a pair for translation.
	CTinyGrammar english, russian;
	russian.Header.Language = Russian;
	for (CTinyGrammar* const grammar : {&english, &russian})
		grammar->SetIdentity(u"pair");
	DictionaryWriter::CTransformationRules& rules = english.TransformationRules;
	// The rule drops "old" from the sentence, but only in an analysis for a translation. Thereby
	// the meanings tell which kind of analysis was made.
	rules.AddAnalysisRule(
		{.Name = u"Only for a translation",
	     .Body = rules.Body(Production(CheckChild("old", CheckSemanticClass(u"old")), DeleteVariable("old"))),
	     .IsUsedWithoutTranslation = false});
	const CInstalledDictionary installedEnglish(english), installedRussian(russian);

	const CPtr<IAnalysisEngine> engine = CreateEngineFor();
	const auto document = MakeDocument(u"The old cat sleeps.");
	const auto meaningsOf = [](const CAnalysisResults& results) {
		std::vector<std::int32_t> classes;
		const ISemanticSentence& sentence = *results.at(0).Sentence;
		for (int i = 0; i < sentence.GetCoresCount(); ++i)
			std::ranges::copy(sentence.GetCore(i).GetSemanticVariants(), std::back_inserter(classes));
		return classes;
	};
	const auto analyse = [&] {
		return meaningsOf(engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {}));
	};
	// Taken before the first translation job, so that it can't be influenced by one.
	const std::vector<std::int32_t> usual = analyse();
	for (const int subtaskTotal : {WholeFragments, 8}) {
		const CPtr<IAnalysisTaskManager> job =
			engine->CreateTaskManager(document, {.Translate = true, .TargetLanguage = Russian}, 60, subtaskTotal);
		FinishJob(*job, *engine);
		EXPECT_NE(meaningsOf(ReadAllResults(*job->GetResults(), *document)), usual);
		EXPECT_EQ(analyse(), usual);
	}
}

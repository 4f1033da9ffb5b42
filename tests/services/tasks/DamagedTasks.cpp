// Every kind of blob of a job, cut and with bytes changed.

#include "support/TaskJobs.h"
#include "text/DocumentView.h"

#include <gtest/gtest.h>

namespace {

using CJobBlob = CPtr<CMemoryBlob>;

// A job of one fragment, which may be split into one subtask.
class CJobUnderAttack {
public:
	enum TStep { Data, Task, FragmentResult, SubtaskTable, Subtask, SubtaskResult };

	CJobUnderAttack(IAnalysisEngine& engine, TStep step)
		: engine(engine),
		  step(step),
		  job(engine.CreateTaskManager(document, {}, 100, step <= FragmentResult ? 1 : 2)),
		  processor(engine.CreateTaskProcessor(job->GetTaskData()))
	{
		task = takeTask();
		if (step >= Subtask) {
			job->AddTaskResult(processor->ProcessTask(task));
			task = takeTask();
		}
		Blob = step == Data                      ? job->GetTaskData()
		       : step == Task || step == Subtask ? task
		                                         : processor->ProcessTask(task);
	}

	CJobBlob Blob; // as it should be

	// Answers whether the manager has taken a result; a refusal is an exception that says why.
	bool Offer(const CJobBlob& blob)
	{
		try {
			if (step == Data)
				job->AddTaskResult(engine.CreateTaskProcessor(blob)->ProcessTask(task));
			else
				job->AddTaskResult(step == Task || step == Subtask ? processor->ProcessTask(blob) : blob);
			return true;
		} catch (const CMemoryException&) {
			ADD_FAILURE() << "a count was believed";
		} catch (const CException&) {
		}
		return false;
	}

	CAnalysisResults Finish()
	{
		for (CBlobs subtasks; job->GetTasks(subtasks);)
			job->AddTaskResult(processor->ProcessTask(subtasks.at(0)));
		return ReadAllResults(*job->GetResults(), *document);
	}

private:
	IAnalysisEngine& engine;
	const TStep step;
	const CPtr<Text::ITextDocument> document = MakeDocument(u"Girls (5) came. She sleeps.");
	const CPtr<IAnalysisTaskManager> job;
	const CPtr<IAnalysisTaskProcessor> processor;
	CJobBlob task;

	CJobBlob takeTask()
	{
		CBlobs tasks;
		job->GetTasks(tasks);
		return tasks.at(0);
	}
};

TEST(DamagedTasks, AreRefusedOrSoundAndTheirJobGoesOn)
{
	using enum CJobUnderAttack::TStep;
	// What is accepted costs an analysis, so long blobs are changed in some places only.
	constexpr std::size_t changedPlaces = 60, head = 50;
	const CPtr<IAnalysisEngine> engine = CreateEngineFor();
	for (const auto step : {Data, Task, FragmentResult, SubtaskTable, Subtask, SubtaskResult}) {
		SCOPED_TRACE(step);
		std::optional<CJobUnderAttack> job(std::in_place, *engine, step);
		const std::vector<std::byte> whole = job->Blob->Bytes;
		for (auto end = whole.begin(); end != whole.end(); ++end)
			ASSERT_FALSE(job->Offer(MakeObject<CMemoryBlob>(std::vector(whole.begin(), end)))) << end - whole.begin();

		const std::size_t stride = (whole.size() / changedPlaces) | 1;
		for (std::size_t place = 0; place < whole.size(); place += place < head ? 1 : stride) {
			for (const int change : {0x01, 0x7F, 0xFF}) {
				SCOPED_TRACE(std::to_string(place) + " ^ " + std::to_string(change));
				const auto damaged = MakeObject<CMemoryBlob>(job->Blob->Bytes);
				damaged->Bytes[place % damaged->Bytes.size()] ^= std::byte(change); // compressed ones differ in size
				if (job->Offer(damaged)) {
					EXPECT_NO_THROW(job->Finish());
					job.emplace(*engine, step);
				}
			}
		}
		ASSERT_TRUE(job->Offer(job->Blob));
		EXPECT_EQ(job->Finish().size(), 2u);
	}
}

} // namespace

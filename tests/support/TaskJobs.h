/*
 * Drives analysis jobs to their end in one process and collects results in a form that tests can
 * compare. A job hands out blobs in rounds; FinishJobWith runs each of them and gives the answer
 * back, until the job has no more. The two FinishJob overloads differ only in how a worker treats
 * a blob.
 */
#pragma once

#include "base/ObjectRegistry.h"
#include "sembra/AnalysisTasks.h"
#include "support/Languages.h"

#include <random>

using namespace SembraEngine;

using CBlobs = CArray<CPtr<CMemoryBlob>>;

inline CPtr<IAnalysisEngine> CreateEngineFor(std::uint16_t language = English)
{
	auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(language);
	return engine;
}

inline CAnalysisResults ReadAllResults(IAnalysisResultsIterator& iterator, const Text::ITextDocument& document)
{
	CAnalysisResults results;
	// Reset makes the reading start at the first result, even if the iterator has been used
	// before.
	for (iterator.Reset(); !iterator.IsAtEnd();) {
		int offset = 0;
		iterator.GetNextEditable(results.emplace_back().Sentence, offset);
		results.back().BeginPosition = document.GetPosition(offset);
	}
	return results;
}

// A worker knows nothing of the parts before its own.
inline CAnalysisResults AnalyzeEach(std::span<const CPtr<Text::ITextRange>> parts, const Text::ITextDocument& document,
                                    IAnalysisEngine& engine, const AnalysisParameters& parameters)
{
	CAnalysisResults results;
	for (const CPtr<Text::ITextRange>& part : parts)
		std::ranges::move(engine.Analyze(document, *part->GetBegin(), *part->GetEnd(), parameters),
		                  std::back_inserter(results));
	return results;
}

// Runs all that is left of a job, out of order. Answers how many tasks that were.
template <class TJob, class TRun>
int FinishJobWith(TJob& job, TRun run)
{
	// The seed is fixed, so the order is shuffled but repeats from run to run.
	std::mt19937 random(3);
	int count = 0;
	for (CBlobs tasks; job.GetTasks(tasks);) {
		// Every task of a round is answered before the next request, so an empty round could never
		// be followed by progress and the loop wouldn't end.
		Verify(!tasks.empty(), "the job waits for a task that it has not handed out");
		std::ranges::shuffle(tasks, random);
		for (const CPtr<CMemoryBlob>& task : tasks)
			job.AddTaskResult(run(task));
		count += static_cast<int>(tasks.size());
	}
	return count;
}

inline int FinishJob(IAnalysisTaskManager& job, IAnalysisEngine& worker)
{
	// One processor, made from the data of the job, serves all its tasks.
	const CPtr<IAnalysisTaskProcessor> processor = worker.CreateTaskProcessor(job.GetTaskData());
	return FinishJobWith(job, [&](const auto& task) { return processor->ProcessTask(task); });
}

inline int FinishJob(IAnalysisTasksSplitter& job, IAnalysisEngine& worker)
{
	// The answer comes back in the variable that carried the request, which is a copy of the
	// pointer in the list.
	return FinishJobWith(job, [&](CPtr<CMemoryBlob> blob) {
		worker.ProcessRequestBlob(blob);
		return blob;
	});
}

/*
 * Measures three costs around the analysis of a document: splitting it into tasks on one worker,
 * spreading these over eight, and archiving the results. A job made by one engine gives out tasks
 * and shared task data, processors made by the engines turn tasks into results, and the job puts
 * these together into sentences. Direct analysis of the same document is the yardstick for the
 * first and the last.
 */
#include "benchmarks/Seconds.h"
#include "benchmarks/services/LongDocument.h"
#include "sembra/AnalysisTasks.h"

#include <benchmark/benchmark.h>
#include <mutex>
#include <thread>

using namespace SembraEngine;

// What it costs to spread a document over workers, and what it brings. Each counter is a ratio of two times.

namespace {

constexpr int WordsOfJob = 30'000;

CAnalysisResults analyseDirectly(IAnalysisEngine& engine, const Text::ITextDocument& document)
{
	return engine.Analyze(document, *document.GetBegin(), *document.GetEnd(), {});
}

// What is loaded on first use is there before the clock runs.
std::vector<CPtr<IAnalysisEngine>> createWarmEngines(int count)
{
	std::vector<CPtr<IAnalysisEngine>> engines(count);
	for (CPtr<IAnalysisEngine>& engine : engines) {
		engine = CreateEnglishEngine();
		// Nine sentences are enough here, and their results are thrown away.
		analyseDirectly(*engine, *MakeLongDocument(100));
	}
	return engines;
}

// From the document to the last sentence in the host's hands. Each engine works on a thread of its own.
void analyseByTasks(std::span<const CPtr<IAnalysisEngine>> engines, const CPtr<Text::ITextDocument>& document)
{
	// The first engine makes the job, but any number of engines can make processors from its task
	// data.
	const auto job = engines[0]->CreateTaskManager(document, {}, IAnalysisTaskManager::DefaultFragmentSize,
	                                               IAnalysisTaskManager::NoSubtasks);
	const CPtr<CMemoryBlob> taskData = job->GetTaskData();
	// Tasks come in rounds until GetTasks answers false. The workers of a round are joined before
	// the next call, so the list doesn't change under them.
	for (CArray<CPtr<CMemoryBlob>> tasks; job->GetTasks(tasks);) {
		std::atomic<std::size_t> taken = 0;
		std::mutex jobLock;
		// Declared after the counter and the lock, so it is destroyed before them: the destructor
		// of jthread waits for each worker while both still exist.
		std::vector<std::jthread> workers;
		for (const CPtr<IAnalysisEngine>& engine : engines) {
			workers.emplace_back([&] {
				const CPtr<IAnalysisTaskProcessor> processor = engine->CreateTaskProcessor(taskData);
				// Each worker takes the next free index, so no task is done twice and a quick
				// worker gets more of them. With three tasks and two workers, indices 0 to 2 are
				// worked on, and 3 and 4 end the loops.
				for (std::size_t i = taken++; i < tasks.size(); i = taken++) {
					const CPtr<CMemoryBlob> result = processor->ProcessTask(tasks[i]);
					// The lock is taken after the processing, so workers wait for each other just
					// while handing over results.
					const std::scoped_lock lock(jobLock);
					job->AddTaskResult(result);
				}
			});
		}
	}
	CPtr<const ISemanticSentence> sentence;
	int offset = 0;
	// The results are read to the end because putting the sentences together belongs to the cost.
	for (const auto results = job->GetResults(); !results->IsAtEnd();)
		results->GetNext(sentence, offset);
}

void TasksOnOneCore(benchmark::State& state)
{
	const CPtr<Text::ITextDocument> document = MakeLongDocument(WordsOfJob);
	const auto engines = createWarmEngines(1);
	double direct = 0, byTasks = 0;
	for (auto _ : state) {
		direct += SecondsOf([&] { analyseDirectly(*engines[0], *document); });
		byTasks += SecondsOf([&] { analyseByTasks(engines, document); });
	}
	state.counters["tasks_to_direct"] = byTasks / direct;
	state.SetLabel("at most 1.2");
}
BENCHMARK(TasksOnOneCore)->Iterations(2)->UseRealTime()->Unit(benchmark::kSecond);

void TasksOfEightWorkers(benchmark::State& state)
{
	const CPtr<Text::ITextDocument> document = MakeLongDocument(WordsOfJob);
	const auto engines = createWarmEngines(8);
	double ofOne = 0, ofEight = 0;
	for (auto _ : state) {
		// The same function with a view of one engine, so that the two times differ in the number
		// of workers and nothing else. If one takes 8 s and eight take 2 s, the counter is 4.
		ofOne += SecondsOf([&] { analyseByTasks(std::span(engines).first(1), document); });
		ofEight += SecondsOf([&] { analyseByTasks(engines, document); });
	}
	state.counters["times_as_fast_as_one"] = ofOne / ofEight;
}
BENCHMARK(TasksOfEightWorkers)->Iterations(2)->UseRealTime()->Unit(benchmark::kSecond);

// Each in an archive of its own. Answers the bytes.
std::size_t storeAndLoadResult(ISemanticSentence& sentence)
{
	CMemoryBlobFile file;
	CArchive storing(file, TArchiveDirection::Storing);
	sentence.Serialize(storing);
	// Storing has to be finished before the file goes back to its beginning to be read.
	storing.Close();
	file.Seek(0, TSeekFrom::Begin);
	CArchive loading(file, TArchiveDirection::Loading);
	CreateObject<ISemanticSentence>(u"SembraEngine.SemanticSentence")->Serialize(loading);
	return file.Blob()->Bytes.size();
}

void StoringAndLoadingResults(benchmark::State& state)
{
	const CPtr<Text::ITextDocument> document = MakeLongDocument(WordsOfJob);
	const auto engines = createWarmEngines(1);
	double analysis = 0, archives = 0, bytes = 0, sentences = 0;
	for (auto _ : state) {
		// Outside the lambda, since the second measurement archives what the first has found.
		CAnalysisResults results;
		analysis += SecondsOf([&] { results = analyseDirectly(*engines[0], *document); });
		archives += SecondsOf([&] {
			for (const AnalysisResultItem& result : results)
				bytes += static_cast<double>(storeAndLoadResult(*result.Sentence));
		});
		sentences += static_cast<double>(results.size());
	}
	state.counters["archives_to_analysis"] = archives / analysis;
	state.counters["bytes_per_sentence"] = bytes / sentences;
	state.SetLabel("at most 0.1");
}
BENCHMARK(StoringAndLoadingResults)->Iterations(2)->Unit(benchmark::kSecond);

} // namespace

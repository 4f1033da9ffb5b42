#include "benchmarks/services/LongDocument.h"

#include <benchmark/benchmark.h>
#include <fstream>
#include <malloc.h>
#include <thread>
#include <unistd.h>

using namespace SembraEngine;

// A document of 10,000 sentences: how fast engines on several threads are with it, and what memory they need.

namespace {

constexpr int WordCount = 122'000;

const Text::ITextDocument& getDocument()
{
	static const CPtr<Text::ITextDocument> document = MakeLongDocument(WordCount);
	return *document;
}

// Each thread takes its part of the document.
void AnalyseDocument(benchmark::State& state)
{
	const int threadCount = static_cast<int>(state.range(0));
	const Text::ITextDocument& document = getDocument();
	std::vector<CPtr<IAnalysisEngine>> engines(threadCount);
	std::ranges::generate(engines, CreateEnglishEngine);
	const auto findBorder = [&](int part) {
		return document.GetPosition(static_cast<int>(std::int64_t{document.GetLength()} * part / threadCount));
	};
	for (auto _ : state) {
		std::vector<std::thread> threads;
		for (int i = 0; i < threadCount; ++i) {
			threads.emplace_back([&, i] { engines[i]->Analyze(document, *findBorder(i), *findBorder(i + 1), {}); });
		}
		for (std::thread& thread : threads)
			thread.join();
	}
	state.SetItemsProcessed(state.iterations() * WordCount);
}
BENCHMARK(AnalyseDocument)
	->RangeMultiplier(2)
	->Range(1, 8)
	->Iterations(1)
	->MeasureProcessCPUTime()
	->UseRealTime()
	->Unit(benchmark::kSecond);

// The most memory that the process has in each tenth of the work.
class CMemoryWatch : public IEngineProgressCallback {
public:
	double Megabytes[10] = {};

	bool OnMemoryStep() override { return watch(); }
	bool OnProgress(int percent) override
	{
		tenth = std::min(percent / 10, 9);
		return watch();
	}

private:
	int tenth = 0;

	bool watch()
	{
		std::ifstream file("/proc/self/statm");
		double total = 0, resident = 0;
		file >> total >> resident;
		const double now = resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
		Megabytes[tenth] = std::max(Megabytes[tenth], now);
		return true;
	}
};

// With what each block costs beside its contents, which sentences don't count.
double getAllocatedMegabytes()
{
	const struct mallinfo2 heap = mallinfo2();
	return static_cast<double>(heap.uordblks + heap.hblkhd) / (1 << 20);
}

// What is more in the last tenth than in the first one should be the results.
void MemoryOfADocument(benchmark::State& state)
{
	const Text::ITextDocument& document = getDocument();
	const CPtr<IAnalysisEngine> engine = CreateEnglishEngine();
	CMemoryWatch watch;
	const double before = getAllocatedMegabytes();
	double withResults = 0;
	for (auto _ : state) {
		const CAnalysisResults sentences =
			engine->Analyze(document, *document.GetBegin(), *document.GetEnd(), {}, &watch);
		withResults = getAllocatedMegabytes();
	}
	const double after = getAllocatedMegabytes();
	state.counters["first_tenth_MB"] = watch.Megabytes[0];
	state.counters["last_tenth_MB"] = watch.Megabytes[9];
	state.counters["results_MB"] = withResults - after;
	state.counters["kept_by_engine_MB"] = after - before;
}
BENCHMARK(MemoryOfADocument)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace

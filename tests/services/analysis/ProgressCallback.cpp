/*
 * Checks how the progress wrapper passes sentence positions, memory events and progress on to a
 * host, and how a refusal by the host cancels a request. CImpatientHost logs the calls in one
 * string, so the tests also fix their order.
 */
#include "services/analysis/AnalysisProgressCallbackWrapper.h"
#include "text/DocumentView.h"

using SembraEngine::TEngineStage;

namespace {

// Writes down what it hears, and answers false from some call on.
class CImpatientHost : public SembraEngine::IEngineProgressCallback {
public:
	std::string Heard;
	int PatientCalls = INT32_MAX;

	void OnSentence(CPosition begin, CPosition end, TEngineStage stage) override
	{
		Heard += textOf(begin) + "-" + textOf(end) + (stage == TEngineStage::Translation ? " translated|" : "|");
	}
	bool OnMemoryStep() override { return answer("memory"); }
	bool OnProgress(int percent) override { return answer(std::to_string(percent) + "%"); }
	void OnMessage(std::u16string_view text) override { Heard += Utf8Str(text) + "|"; }
	void OnOutOfMemory() override { Heard += "out of memory|"; }

private:
	static std::string textOf(const CPosition& position)
	{
		return position ? std::to_string(position->GetOffset()) : "none";
	}
	bool answer(const std::string& heard)
	{
		Heard += heard + "|";
		// Counts down with each question about memory or progress. A value of 2 gives two true
		// answers and false from then on.
		return PatientCalls-- > 0;
	}
};

} // namespace

TEST(ProgressCallback, HearsOfSentencesAndMemory)
{
	const auto document = MakeDocument(u"twelve chars");
	CImpatientHost host;
	CAnalysisProgressCallbackWrapper progress(&host, document.Get());
	CSembraHeap heap(&progress);
	heap.SetLimits({.MaximumSize = 60000, .WarningSize = 30000});
	{
		const CMemoryManagerSwitcher sentenceHeap(&heap);
		progress.NotifySentencePosition(0, 5, TEngineStage::Analysis);
		// The document has 12 characters, so offset 14 has no position and the host hears "none".
		progress.NotifySentencePosition(5, 14, TEngineStage::Translation);
		// This block passes the warning size of 30000 and causes the low memory message. Another
		// 40000 would make 80000, over the maximum of 60000, so the next request fails.
		const CArray<char> block(40000);
		EXPECT_THROW(doAlloc(40000), CMemoryException);
	}
	// Without a document no offset can become a position.
	CAnalysisProgressCallbackWrapper(&host).NotifySentencePosition(0, 1, TEngineStage::Analysis);
	EXPECT_EQ(host.Heard, "0-5|5-none translated|Low memory|out of memory|none-none|");
}

TEST(ProgressCallback, StopsARequest)
{
	CImpatientHost host;
	host.PatientCalls = 2;
	CAnalysisProgressCallbackWrapper progress(&host);
	progress.OnMemoryStep();
	EXPECT_TRUE(progress.ReportProgressFraction(0.125));
	// The two patient answers are used up, one by the memory step and one by 12.5 percent,
	// reported as 13. This third question gets false and cancels the request.
	progress.OnMemoryStep();
	EXPECT_TRUE(progress.IsCancelled());
	// Nothing is heard of this step, because a cancelled request no longer asks the host about
	// memory.
	progress.OnMemoryStep();
	// The host would now agree again and does hear of 100%, yet the result stays false: a
	// cancellation is final.
	host.PatientCalls = 1;
	EXPECT_FALSE(progress.ReportProgressFraction(1));
	EXPECT_EQ(host.Heard, "memory|13%|memory|100%|");

	// With no host each notification is a quiet no-op, and progress may go on.
	CAnalysisProgressCallbackWrapper lonely;
	lonely.OnMemoryStep();
	lonely.OnLowMemory();
	lonely.OnOutOfMemory();
	lonely.NotifySentencePosition(0, 1, TEngineStage::Analysis);
	EXPECT_TRUE(lonely.ReportProgressFraction(0.5));
}

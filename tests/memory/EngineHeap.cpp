/*
 * Allocates from a CSembraHeap near its limits and compares the notices that its callback
 * collects, in the order of their arrival. Take returns the notices and clears them, so each check
 * covers what happened since the last one. The fixture gives every test a heap of its own, which
 * also takes care of blocks that the test doesn't free.
 */
#include "foundation/EngineHeap.h"

#include "foundation/OptionStore.h"

namespace {

// Notes what the heap says, in a container that would land on the heap if the wrong manager were current.
class CNotices : public CSembraHeap::ICallback {
public:
	CUnicodeString Take() { return std::exchange(notices, {}); }

	void OnMemoryStep() override { add(u"step "); }
	void OnLowMemory() override { add(u"low "); }
	void OnOutOfMemory() override { add(u"out "); }

private:
	CUnicodeString notices;

	void add(std::u16string_view notice) { notices = CUnicodeString(notices).append(notice); }
};

class EngineHeap : public testing::Test {
protected:
	CNotices notices;
	// Built after notices, whose address it gets, and destroyed before it.
	CSembraHeap heap{&notices};
};

TEST_F(EngineHeap, RefusesWhatIsBeyondItsLimitsAndStaysUsable)
{
	heap.SetLimits({.MaximumSize = 100'000, .WarningSize = 100'000, .MaxBlockSize = 60'000});
	EXPECT_THROW(heap.Alloc(60'001), CMemoryException);
	void* block = heap.Alloc(60'000);
	// The size is computed from AllocatedSize, because a block may count for more than was asked.
	// This one would end 1 byte above the maximum.
	EXPECT_THROW(heap.Alloc(100'001 - heap.AllocatedSize()), CMemoryException);
	EXPECT_EQ(notices.Take(), u"out out ");

	heap.Alloc(100'000 - heap.AllocatedSize());
	EXPECT_THROW(heap.Alloc(1), CMemoryException);
	doFree(block);
	heap.Alloc(1);
	EXPECT_EQ(notices.Take(), u"out ");
}

TEST_F(EngineHeap, WarnsOnceEachTimeTheWarningSizeIsCrossed)
{
	heap.SetLimits({.MaximumSize = 100'000, .WarningSize = 50'000});
	void* block = heap.Alloc(40'000);
	EXPECT_EQ(notices.Take(), u"");
	// The total goes from about 40,000 over 50,000 to 60,000, with one notice. Freeing the first
	// block leaves 20,000, so the later 40,000 crosses the line again.
	heap.Alloc(10'000);
	heap.Alloc(10'000);
	EXPECT_EQ(notices.Take(), u"low ");

	doFree(block);
	heap.Alloc(10'000);
	EXPECT_EQ(notices.Take(), u"");
	heap.Alloc(40'000);
	EXPECT_EQ(notices.Take(), u"low ");
}

TEST_F(EngineHeap, CountsStepsOfAllocationsThatSucceed)
{
	heap.SetLimits({.MaxBlockSize = 100});
	const CMemoryManagerSwitcher switcher(&heap);
	// 1023 successes and the last doAlloc make 1024, which brings the step. The refused one
	// between them doesn't count, and freeing takes nothing back.
	for (int i = 0; i < 1023; ++i)
		doFree(doAlloc(16));
	EXPECT_THROW(doAlloc(101), CMemoryException);
	EXPECT_EQ(notices.Take(), u"out ");
	doAlloc(16);
	EXPECT_EQ(notices.Take(), u"step ");
}

TEST_F(EngineHeap, TakesItsLimitsFromTheOptions)
{
	constexpr std::size_t megabyte = 1 << 20;
	CEngineDebugInfoIni options;
	heap.ReadLimits(options);
	doFree(heap.Alloc(64 * megabyte));
	EXPECT_THROW(heap.Alloc(64 * megabyte + 1), CMemoryException);

	// MaximumSize and WarningSize are in megabytes, so 3 megabytes fit exactly and pass the
	// warning at 2.
	options.SetValue(u"SyntacticMemory", u"MaxBlockSize", u"2047");
	options.SetValue(u"SyntacticMemory", u"MaximumSize", u"3");
	options.SetValue(u"SyntacticMemory", u"WarningSize", u"2");
	heap.ReadLimits(options);
	// Drops the notice of the refusal above.
	notices.Take();
	heap.Alloc(3 * megabyte);
	EXPECT_THROW(heap.Alloc(1), CMemoryException);
	EXPECT_EQ(notices.Take(), u"low out ");

	for (const auto& [key, value] :
	     {std::pair(u"MaximumSize", u"8192"), {u"WarningSize", u"-1"}, {u"MaxBlockSize", u"2048"}}) {
		CEngineDebugInfoIni wrong;
		wrong.SetValue(u"SyntacticMemory", key, value);
		EXPECT_THROW(heap.ReadLimits(wrong), CInternalException) << Utf8Str(key);
	}
}

} // namespace

#include "foundation/LRUHashCache.h"

#include "base/HeapManager.h"

struct CNumberKey {
	int Number;
	bool operator==(const CNumberKey&) const = default;
	std::uint32_t Hash() const { return 7; } // all in one bucket
};

TEST(LRUHashCache, ForgetsWhatWasNotAskedForLongest)
{
	CLRUHashCache<CNumberKey, CUnicodeString> cache(1);
	EXPECT_EQ(cache.Find({1}), nullptr);
	{
		CHeapManager sentence;
		const CMemoryManagerSwitcher heap(&sentence);
		for (int i = 1; i <= 4; ++i)
			cache.Insert({i}, u"a text that is too long for the object itself " + UnicodeStr(i));
		EXPECT_EQ(sentence.AllocatedSize(), 0);
	}
	EXPECT_TRUE(cache.Find({1})->ends_with(u'1'));
	cache.Insert({5}, u"5");
	EXPECT_EQ(cache.Find({2}), nullptr);
	EXPECT_TRUE(cache.Find({1}) != nullptr && cache.Find({3}) != nullptr && cache.Find({5}) != nullptr);

	cache.SetCacheCapacity(5); // in two buckets, as many as there are
	EXPECT_NE(cache.Find({1}), nullptr);
	cache.SetCacheCapacity(9);
	EXPECT_EQ(cache.Find({1}), nullptr);
	EXPECT_EQ(cache.BucketCount(), 3);
	cache.Insert({1}, u"1");
	cache.Clear();
	EXPECT_EQ(cache.Find({1}), nullptr);
	EXPECT_GT(cache.AllocatedSize(), 0);
	cache.Free();
	EXPECT_EQ(cache.AllocatedSize(), 0);
	EXPECT_THROW(cache.SetCacheCapacity(0), CInternalException);
}

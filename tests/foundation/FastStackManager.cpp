#include "foundation/FastStackManager.h"

#include "support/CountingManager.h"

#include <ranges>

TEST(FastStackManager, AsksItsParentForFewBlocksAndReturnsThemAll)
{
	constexpr std::size_t Header = BlockAlignment;
	CCountingManager parent;
	{
		const CMemoryManagerSwitcher switcher(&parent);
		CFastStackManager<96> stack;
		using TNode = std::array<std::int32_t, 3>;
		std::vector<TNode*> nodes;
		const auto addNodes = [&](int count) {
			for (; count > 0; --count)
				nodes.push_back(stack.Create<TNode>(TNode{1, 2, static_cast<std::int32_t>(nodes.size())}));
		};
		addNodes(8);
		EXPECT_EQ(parent.Blocks, 0);
		addNodes(1);
		EXPECT_THAT(parent.Requests, testing::ElementsAre(Header + 192));

		// 180 bytes are left, and no more would be in a block of 384: the old one goes on, as it does beside a huge
		// one.
		stack.Create<std::array<char, 204>>()->fill(0);
		stack.Alloc(stack.MaxBlockSize);
		addNodes(15);
		EXPECT_THAT(parent.Requests,
		            testing::ElementsAre(Header + 192, Header + 204, Header + BlockAlignment + stack.MaxBlockSize));
		stack.Create<std::array<char, 1000>>()->fill(0);
		EXPECT_EQ(parent.Requests.back(), Header + 1536);

		const std::size_t allocated = 24 * 12 + 204 + stack.MaxBlockSize + 1000;
		EXPECT_EQ(stack.AllocatedSize(), allocated);
		EXPECT_THROW(stack.Alloc(-8), CInternalException);
		EXPECT_EQ(stack.AllocatedSize(), allocated);
		for (int i = 0; i < std::ssize(nodes); ++i)
			EXPECT_EQ(*nodes[i], (TNode{1, 2, i}));
	}
	EXPECT_EQ(parent.Blocks, 0);
}

TEST(FastStackManager, ServesContainers)
{
	CFastStackManager<96> stack;
	const CMemoryManagerSwitcher switcher(&stack);
	CArray<int> numbers;
	for (int i = 0; i < 1000; ++i) {
		stack.Create<char>();
		numbers.push_back(i);
		ASSERT_EQ(reinterpret_cast<std::uintptr_t>(numbers.data()) % BlockAlignment, 0u);
	}
	EXPECT_TRUE(std::ranges::equal(numbers, std::views::iota(0, 1000)));
}

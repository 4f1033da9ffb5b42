/*
 * Puts an array of strings through insertion, erasure, resizing, copying and moving, and checks
 * the elements after these steps.
 */
#include "base/ThinArray.h"

namespace {

// Long enough to own memory, which the sanitizers watch.
std::string text(char letter) { return std::string(100, letter); }

TEST(ThinArray, KeepsItsElementsWhileTheyMove)
{
	using CTexts = CThinArray<std::string>;
	CTexts texts;
	EXPECT_TRUE(texts.empty() && texts.begin() == texts.end() && texts == CTexts());
	for (const char letter : {'a', 'c', 'd', 'e'})
		texts.push_back(text(letter));
	texts.insert(texts.begin() + 1, text('b'));
	EXPECT_EQ(texts, (CTexts{text('a'), text('b'), text('c'), text('d'), text('e')}));

	CTexts copy = texts;
	copy.erase(copy.begin());
	erase_if(copy, [](const std::string& element) { return element == text('d'); });
	copy.append_range(texts);
	copy.resize(4);
	// The fill value is an element of the array itself and must survive if resizing moves the
	// storage. The contents go from b c e a to b c e a b.
	copy.resize(5, copy.front());
	EXPECT_EQ(copy, (CTexts{text('b'), text('c'), text('e'), text('a'), text('b')}));
	EXPECT_EQ(texts.size(), 5u);

	CTexts moved = std::move(texts);
	// An array that was moved from must accept a new value.
	texts = std::move(copy);
	copy = moved;
	EXPECT_EQ(copy.back(), text('e'));
	EXPECT_EQ(texts.back(), text('b'));
	moved.clear();
	EXPECT_TRUE(moved.empty());
}

} // namespace

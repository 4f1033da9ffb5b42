/*
 * Cuts plain texts into intervals and writes braces around each, so that one marked string serves
 * as input and as expectation. RemoveMarks strips the braces for ComputeIntervals, and MarkText
 * puts them back where the intervals lie.
 */
#include "lexical/sentences/TextIntervals.h"

#include "support/MarkedText.h"
#include "support/PlainText.h"

#include <gtest/gtest.h>

static std::string computeIntervals(const CLexicalStructure& structure)
{
	std::vector<CMarkedRange> ranges;
	for (const CTextRange range : ComputeIntervals(structure))
		ranges.push_back({range.Begin, range.End, u"{}"});
	return MarkText(structure, std::move(ranges));
}

TEST(TextIntervals, EndWhereNoSentenceGoesOn)
{
	const std::u16string line = u"the old cat and the big dog sleep";
	const std::u16string sentence = u"The old cat and the big dog sleep.";
	const std::u16string longLine = u"The " + line + u" " + line + u" " + line;
	// Line ends alone decide little: six lines without a stop stay one interval, while eight whole
	// sentences on lines of their own are eight.
	const std::u16string texts[] = {
		u"  {The cat sleeps. The dog sleeps.} ",
		u"{The cat}\u2029{The dog}",
		u"{The cat}\n\n{The dog}",
		u"{The cat\nThe dog}",
		u"{Old Cats}\n{" + longLine + u"}", // a heading
		u"{" + line + u"\n" + line + u"\n" + line + u"\n" + line + u"\n" + line + u"\n" + line + u"}",
		u"{" + sentence + u"}\n{" + sentence + u"}\n{" + sentence + u"}\n{" + sentence + u"}\n{" + sentence + u"}\n{" +
			sentence + u"}\n{" + sentence + u"}\n{" + sentence + u"}",
		u"{cats} {|} {dogs} {|} {boys}",
		u"{cats | dogs}",
	};
	for (const std::u16string& marked : texts)
		EXPECT_EQ(computeIntervals(CPlainText(RemoveMarks(marked), nullptr).Structure), Utf8Str(marked));
}

/*
 * Tests how a text with debug markup, which begins with "#", is checked, taken apart into
 * intervals and freed of its markup. The fixture loads English and gives the checker its language
 * before a test runs. The tests then pass texts to the checker and compare either its error text
 * and position or the intervals it found. The intervals are kept in one member that each parse
 * replaces. They hold offsets, so describeIntervals() must get the very text they refer to: the
 * marked one after parsing, the bare one after removal.
 */
#include "sembra/DebugMarkupChecker.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "support/Languages.h"
#include "support/Morphology.h"

using namespace SembraEngine;

namespace {

class DebugMarkupChecker : public testing::Test {
protected:
	// The comma makes LoadLanguage run before the dictionary is fetched. As a member initialiser
	// this also comes before the constructor's body, where the checker is given the language.
	const CSemanticDictionaryPtr dictionary = (LoadLanguage(English), GetSemanticDictionary(English));
	const CPtr<IDebugMarkupChecker> checker = CreateObject<IDebugMarkupChecker>(u"SembraEngine.DebugMarkupChecker");
	CMarkupIntervals intervals;

	DebugMarkupChecker() { checker->SetLanguage(English); }

	// A line for each: its kind and its text, its own name, and the texts of its owner and of its other end.
	std::string describeIntervals(std::u16string_view text) const
	{
		// Indexed by the numeric value of the interval's kind, so the order here must follow that
		// enumeration.
		constexpr std::string_view kinds[] = {"item",   "class", "slot",   "role",         "parent",
		                                      "prefix", "core",  "braces", "bracket",      "label",
		                                      "refers", "tied",  "escape", "grammar value"};
		// The end is exclusive, so an interval whose markup has been removed shows as ''.
		const auto textOf = [&](const IMarkupInterval& interval) {
			return "'" + Utf8Str(text.substr(interval.GetBegin(), interval.GetEnd() - interval.GetBegin())) + "'";
		};
		std::string lines;
		for (const CPtr<IMarkupInterval>& interval : intervals) {
			lines += std::string(kinds[static_cast<int>(interval->GetKind())]) + " " + textOf(*interval);
			lines += interval->GetText().empty() ? "" : " = " + Utf8Str(interval->GetText());
			lines += interval->GetValue() >= 0 ? " known" : "";
			// An item is its own owner, as the test of intervals[7] shows, and is not printed as
			// belonging to itself.
			if (const IMarkupInterval* const owner = interval->GetOwner(); owner != nullptr && interval != owner)
				lines += " of " + textOf(*owner);
			if (const IMarkupInterval* const linked = interval->GetLinkedInterval())
				lines += " with " + textOf(*linked);
			lines += "\n";
		}
		return lines;
	}
};

} // namespace

TEST_F(DebugMarkupChecker, TellsEachMistakeAndItsPlace)
{
	// "^" stands before the place.
	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"#a. b,^: c", "Unexpected token :"},
		{u"#a ^> b", "Unexpected token >"},
		{u"#{{ [a ^", "There are unclosed brackets"},
		{u"#{{ [a]^", "There are unclosed bracketed constructions"},
		{u"#[a]^]", "Closing bracket without opening bracket"},
		{u"#Agent: ^[a]", "Unexpected bracket after surface/semantic slot"},
		{u"#[a 1:^]", "Unexpected bracket after surface/semantic slot"},
		{u"#a [ ^]", "Empty brackets are not allowed"},
		{u"#$^ [a]", "Name of surface slot is expected"},
		{u"#$Subject^ a", "Colon is expected"},
		{u"#Agent: ^$Subject: a", "Surface slot is not expected"},
		{u"#$Subject: ^1: a", "Semantic slot or parent label are not expected"},
		{u"#a $Subject: ^", "Word is expected after surface/semantic slot"},
		{u"#{{ a (Agent): ^}} b", "Word is expected after surface/semantic slot"},
		{u"#\"^Cat\" a", "No words added"},
		{u"#(Agent |^): a", "Unexpected token in slot expression|"},
		{u"#(Agent ^1,): a", "No delimiter"},
		{u"#($Subject, ^$Object): a", "Duplicate semantic slot"},
		{u"#(1, ^2): a", "Duplicate semantic slot or parent label"},
		{u"#(^, Agent 1): a", "Unexpected delimiter"},
		{u"#1: ^(Agent): a", "Slot expression is not expected"},
		{u"#{a b^  ", "Marked core has no closing bracket"},
		{u"#a { ^}", "Empty marked core"},
		{u"#a}^ b", "Bracketed construction end is expected"},
		{u"#a}^}", "No bracketed construction to close"},
		{u"#a {{ ^}}", "Empty bracketed constructions are not allowed"},
		{u"#{{ [a ^}} ]", "Extra/missing constituent brackets in bracketed construction"},
		{u"#a\"Cat b ^", "Missing end of lexical class"},
		{u"#a\" \"^ b", "Class name is expected"},
		{u"#a<Noun,^ > b", "Class name is expected"},
		{u"#a|1|^\"Cat\"", "Unexpected lexical class"},
		{u"#a<Noun Plural^>", "Comma or right grammeme bracket is expected"},
		{u"#a<Noun>^<Plural>", "Unexpected grammar value"},
		{u"#a|^ [b]", "Label name is expected"},
		{u"#a^|b|", "Label name must be numeric"},
		{u"#a^@b", "Label name must be numeric"},
		{u"#a^#1b", "Label name must be numeric"},
		{u"#a|1^ b", "Label bracket is expected"},
		{u"#[a]^|1|", "Unexpected label"},
		{u"#a@^", "Coreferential pronoun label name is expected"},
		{u"#a#1^@2", "Unexpected coreferential pronoun label"},
		{u"#a@1@2^@1", "Duplicate pronoun label"},
		{u"#a 1:^#2", "Unexpected syntax pronoun label"},
		{u"#(Glorp, ^$Glorp): a", "Unknown surface slot"},
		{u"#^agent: a", "Unknown semantic slot"},
		{u"#$Subject: a^\"Glorp\"<Glorp>", "Unknown class"},
		{u"#a|1| b|1| c<Noun, ^Glorp>", "Unknown grammeme"},
		{u"#a<Singular|^Noun>", "Grammemes from different categories"},
		{u"#2: a|1| b^|1|", "Duplicate label"},
		{u"#a|1| ^01: b", "Missing word with label 01"},
		{u"#{{ {{ a b }}|1| }}^|2|", "Duplicate label of constructions around the same words"},
		{u"#$Subject: {{ {{ ^$Object: {{a}} }} }}", "Duplicate surface slot of constructions around the same words"},
		{u"#Agent: {{ [^Agent: {{a}}] }}", "Duplicate semantic slot of constructions around the same words"},
		{u"#b|1| 1: {{ ^1: {{a}} }}", "Duplicate parent label of constructions around the same words"},
		{u"#{{{{a}}\"cat/Cat\"}}^\"cat/Cat\"", "Duplicate lexical class of constructions around the same words"},
	};
	for (const auto& [marked, message] : cases) {
		SCOPED_TRACE(Utf8Str(marked));
		// Erasing "^" leaves its index as the place of what followed it. In "#a ^> b" it stands at
		// 3, and in "#a > b" the ">" is at 3. A "^" at the end gives the length of the text, so
		// "#{{ [a " has its mistake at 7.
		const int position = static_cast<int>(marked.find(u'^'));
		EXPECT_FALSE(checker->Check(std::u16string(marked).erase(position, 1)));
		EXPECT_EQ(Utf8Str(checker->GetErrorText()), std::string(message) + " in position " + std::to_string(position));
		EXPECT_EQ(checker->GetErrorPosition(), position);
	}
}

TEST_F(DebugMarkupChecker, KeepsTheLastMistake)
{
	const auto error = [&] { return std::pair(Utf8Str(checker->GetErrorText()), checker->GetErrorPosition()); };
	EXPECT_THAT(error(), testing::Pair("", -1));
	for (const std::u16string_view text : {u"", u" #a"}) {
		// Fills the intervals first, so that the check for empty ones below shows that a refused
		// text clears them.
		ASSERT_TRUE(checker->ParseMarkup(u"#a", intervals));
		EXPECT_FALSE(checker->IsDebugMarkup(text));
		EXPECT_FALSE(checker->ParseMarkup(text, intervals));
		EXPECT_TRUE(intervals.empty());
	}
	EXPECT_TRUE(checker->Check(u"#a"));
	// The successful Check() before this did not reset the mistake of the loop. ParseIntervals()
	// does reset it, even for a text with an unclosed bracket.
	EXPECT_THAT(error(), testing::Pair("No debug markup symbol (#)", 0));
	checker->ParseIntervals(u"#[");
	EXPECT_THAT(error(), testing::Pair("", -1));
}

TEST_F(DebugMarkupChecker, ShowsWhereTheMarkupStands)
{
	const std::u16string_view text = u"#[($Subject, 2): {a #: b}\"cat/Cat\"<Noun>] Agent: {{ c@1#3 }}|2|";
	ASSERT_TRUE(checker->ParseMarkup(text, intervals)) << Utf8Str(checker->GetErrorText());
	EXPECT_EQ(describeIntervals(text), R"(bracket '[' with ']'
prefix '(' of 'a #: b' with '):'
slot '$Subject' known of 'a #: b'
prefix ',' of 'a #: b'
parent '2' of 'a #: b'
prefix '):' of 'a #: b' with '('
core '{' of 'a #: b' with '}'
item 'a #: b'
escape '#:' of 'a #: b'
core '}' of 'a #: b' with '{'
class '"cat/Cat"' known of 'a #: b'
grammar value '<Noun>' of 'a #: b'
bracket ']' with '['
role 'Agent:' known of 'c'
braces '{{' of 'c' with '}}'
item 'c'
item 'c'
refers '@1' = 1 of 'c'
tied '#3' = 3 of 'c'
braces '}}' of 'c' with '{{'
label '|2|' = 2 of 'c'
)");
	EXPECT_EQ(intervals[7]->GetOwner(), intervals[7].Get());
	// The construction in double braces and its word c have the same text, and the bracket type
	// tells the two items apart.
	EXPECT_EQ(
		std::tuple(intervals[14]->GetBracketType(), intervals[15]->GetBracketType(), intervals[16]->GetBracketType()),
		std::tuple(TMarkupItemType::None, TMarkupItemType::BracketedConstituent, TMarkupItemType::Word));

	// One that is kept alone leads to nothing that is gone.
	const CPtr<IMarkupInterval> brace = intervals[6];
	intervals.clear();
	// The item is still there, as the owner of the brace that was kept, while the link to the
	// closing brace has become null.
	EXPECT_EQ(brace->GetOwner()->GetKind(), TMarkupIntervalKind::Item);
	EXPECT_EQ(brace->GetLinkedInterval(), nullptr);

	// In this text the colon is at 7 and the bar at 10. The parentheses and the comma are not
	// among the positions.
	EXPECT_THAT(checker->GetMarkupCharacterPositions(u"#(a, b): c|"), testing::ElementsAre(0, 7, 10));
}

TEST_F(DebugMarkupChecker, RemovesSoundMarkupOnly)
{
	CUnicodeString text = u"#[Agent: cat|1|] 9#:30";
	ASSERT_TRUE(checker->ParseAndRemoveMarkup(text, intervals));
	EXPECT_EQ(text, u"cat 9:30");
	// The offsets now refer to the bare text. Removed markup keeps its interval with no length,
	// while the escape still covers the colon that stayed.
	EXPECT_EQ(describeIntervals(text), "bracket '' with ''\nrole '' known of 'cat'\nitem 'cat'\nlabel '' = 1 of 'cat'\n"
	                                   "bracket '' with ''\nitem '9'\nitem ':'\nescape ':' of ':'\nitem '30'\n");
	// The text has lost its "#" by now. Here that is an exception, whereas ParseMarkup() returns
	// false for such a text.
	EXPECT_THROW(checker->ParseAndRemoveMarkup(text, intervals), CInternalException);

	text = u"#[cat";
	EXPECT_FALSE(checker->ParseAndRemoveMarkup(text, intervals));
	EXPECT_EQ(text, u"#[cat");
}

TEST_F(DebugMarkupChecker, PassesOverMistakesWhileATextIsWritten)
{
	const std::u16string_view text = u"#@ [Glorp: a > {{ b $Subject:";
	intervals = checker->ParseIntervals(text);
	EXPECT_EQ(describeIntervals(text),
	          "bracket '['\nrole 'Glorp:' of 'a'\nitem 'a'\nitem '{{'\nbraces '{{' of '{{'\nitem 'b'\n");
	using testing::Pair;
	// The ranges run up to the next word: 3 to 11 is "[Glorp: " with its space, and 15 to 18 is
	// "{{ ". The "@", the ">" and the "$Subject:" without a word give no range.
	EXPECT_THAT(checker->GetMarkupRanges(text), testing::ElementsAre(Pair(0, 1), Pair(3, 11), Pair(15, 18)));
	// What has no word is no end of its construction.
	intervals = checker->ParseIntervals(u"#{{ {} a b {} }}");
	// The b stands at 9, so the construction ends right behind it, before the "{}" at 11.
	EXPECT_EQ(intervals.at(1)->GetEnd(), 10);
}

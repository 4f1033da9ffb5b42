/*
 * Builds a tiny dictionary in which one word has two meanings, compiles it, and rates the meanings
 * with and without a known topic. The ratings are written to the segment of the word, where the
 * test reads them as text. At the end the topics of the same dictionary are listed.
 */
#include "lexical/analysis/LexicalClassesEvaluator.h"

#include "lexical/graph/LexicalStructure.h"
#include "lexical/models/TopicImpl.h"
#include "support/CompiledDictionary.h"

#include <gtest/gtest.h>

using namespace DictionaryWriter;

// "bank" as a house of money, which is more frequent, and as that of a river.
TEST(LexicalClassesEvaluator, RatesWhatAWordMayMean)
{
	CDictionary description{1033};
	const CTopicDescription& nature = description.Topics.Add({.Name = u"Nature"});
	const auto addMeaning = [&](std::u16string_view name) {
		// The addresses of meanings and lexemes are kept while more are added, so these containers
		// must not move their elements.
		CClassDescription& meaning =
			description.Classes.Add({.Name = std::u16string(name), .Type = CClassDescription::TType::Lexical});
		return &description.Lexemes.Add({.Lemma = u"bank", .LexicalVariants = {&meaning}});
	};
	const CLexemeDescription* const house = addMeaning(u"bank:HOUSE");
	const CLexemeDescription* const shore = addMeaning(u"bank:SHORE");
	// The meaning of the river is 200 less frequent than the other.
	description.Topics.FrequentLexemes = {{house, CQuality(-100)}, {shore, CQuality(-300)}};
	description.Topics.Lexemes = {{shore, &nature, CQuality(500)}};
	description.Topics.Markers = description.Topics.Lexemes;
	description.Topics.Classes = {{shore->LexicalVariants[0], &nature, CQuality(70)}};
	const CCompiledDictionary dictionary(description);

	CLexicalStructure structure(0, CEngineTextWithFormatting(u"bank "), 1033);
	auto word = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, 0, 4);
	word->Lexemes = {dictionary->GetLexeme(house->Number), dictionary->GetLexeme(shore->Number)};
	word->NGrammQuality = CQuality(-50);
	// The reference is taken before the pointer is moved away. The segment itself stays in place,
	// owned by the structure from then on.
	const CLexicalSegment& segment = *word;
	structure.AddSegment(std::move(word));
	const auto evaluate = [&](std::span<const std::uint16_t> topics) {
		// The same segment is rated twice, so an evaluation has to replace the earlier results and
		// not add to them.
		CLexicalClassesEvaluator(*dictionary, structure, topics).Evaluate();
		std::string text;
		for (const CQuality quality : segment.LexemeQualities)
			text += std::to_string(quality.Units()) + " ";
		for (const auto& [meaning, quality] : segment.LexicalClasses)
			text += std::to_string(meaning->GetNumber()) + ":" + std::to_string(quality.Units()) + " ";
		return text;
	};
	const std::string houseClass = std::to_string(house->LexicalVariants[0]->Number) + ":";
	const std::string shoreClass = std::to_string(shore->LexicalVariants[0]->Number) + ":";
	// The word itself hints at the topic, if only a little.
	EXPECT_EQ(evaluate({}), "-50 -241 " + shoreClass + "51 " + houseClass + "50 ");
	// The shore starts from the segment's -50, loses 200 for being rarer and gains 500 from the
	// topic, which makes 250. Its class gains the 70 given for the topic, 120 against 50. Without
	// the topic above, just 9 and 1 of these gains are left.
	EXPECT_EQ(evaluate({{nature.Number}}), "-50 250 " + shoreClass + "120 " + houseClass + "50 ");

	const auto topics = CollectAvailableTopics(&*dictionary, nullptr);
	ASSERT_EQ(topics.size(), 1);
	EXPECT_EQ(topics[0]->GetNameForLanguage(1033), u"Nature");
	EXPECT_FALSE(topics[0]->HasNameForLanguage(1049));
	// Without any dictionary the list is empty, not an error.
	EXPECT_TRUE(CollectAvailableTopics(nullptr, nullptr).empty());
}

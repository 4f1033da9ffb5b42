#include "languages/Language.h"

// What texts can be about. A word tells it by what it means, in every language alike. One that could mean something
// else, as "bank" does, tells nothing.
void DescribeTopics(CLanguage& language)
{
	const auto means = [&](const DictionaryWriter::CLexemeDescription& word, CLanguage::TNames meanings) {
		return !word.LexicalVariants.empty() &&
		       std::ranges::all_of(word.LexicalVariants, [&](const CLanguage::CClass* variant) {
				   return std::ranges::any_of(meanings, [&](std::u16string_view meaning) {
					   return variant->IsBelow(language.Meaning(meaning));
				   });
			   });
	};
	const auto addTopic = [&](std::u16string_view name, CLanguage::TNames meanings, CLanguage::TNames sureSigns) {
		const auto& topic = language.Topics.Add({.Name = std::u16string(name), .Frequency = CQuality::FromReal(0.02)});
		for (const DictionaryWriter::CLexemeDescription& word : language.Lexemes.All()) {
			if (means(word, meanings))
				language.Topics.Lexemes.push_back({&word, &topic, CQuality::FromReal(1)});
			if (means(word, sureSigns))
				language.Topics.Markers.push_back({&word, &topic, CQuality::FromReal(1)});
		}
	};
	addTopic(u"Finance", {u"Money", u"MoneyHouse", u"Buying"}, {u"Money"});
	addTopic(u"Nature", {u"River", u"Riverside", u"Boat", u"Flower"}, {u"River"});
}

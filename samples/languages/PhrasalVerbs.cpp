#include "languages/Syntax.h"
#include "languages/Vocabulary.h"

using namespace DictionaryWriter;

// «Значение/значения»: the second form stands beside a verb that is denied, if there is one.
static std::pair<std::u16string, std::u16string> formsOf(const std::u16string& companion)
{
	const std::size_t slash = companion.find(u'/');
	return {companion.substr(0, slash), slash == companion.npos ? std::u16string() : companion.substr(slash + 1)};
}

// "Go out"; but what belongs to "get old" is mostly an adjective by itself.
void AddCompanionsOfVerbs(CLanguage& language)
{
	const CWords particle = language.Words({u"Particle"}).OfOneForm(), adjective = language.Words({u"Adjective"});
	const auto add = [&](const std::u16string& word) {
		if (word.empty() || particle.Include(word))
			return;
		const bool isAdjective = adjective.Include(word);
		const DictionaryWriter::CLexemeDescription& companion = particle.Mean(word, u"PartOfVerb");
		language.Topics.FrequentLexemes.emplace_back(&companion, CQuality::FromReal(isAdjective ? 0.0 : -0.5));
		if (isAdjective)
			language.CountedAs.emplace_back(&companion, u"Adjective");
	};
	for (const auto& [verb, companion] : language.Vocabulary->GetCompanions()) {
		const auto [usual, denied] = formsOf(companion);
		add(usual);
		add(denied);
	}
}

// "Go out", "pick the book up", «ходить по магазинам»: a word without which the verb means something else. Languages
// have the slot Companion for it, and HowMuchSo if it may be an adjective.
void DescribePhrasalVerbs(CLanguage& language)
{
	language.AddCategory(TGrammarCategoryKind::LexicalSyntactic, u"Phrasal",
	                    {u"PlainVerb", u"PhrasalVerb", u"PhraseWithBe"});
	const CWords adjective = language.Words({u"Adjective"});
	std::map<std::pair<std::u16string, std::u16string>, CParadigmLevel> levels;
	const auto beside = [&](const std::u16string& word) {
		return CSlotInstanceDescription{u"Companion", {}, &language.LexicalClass(word + u"/PartOfVerb")};
	};
	for (const auto& [verb, words] : language.Vocabulary->GetCompanions()) {
		const std::u16string kind = verb->Name.starts_with(u"be ") ? u"PhraseWithBe" : u"PhrasalVerb";
		const auto [place, isNew] = levels.try_emplace({words, kind});
		if (isNew) {
			const auto [word, denied] = formsOf(words);
			const CSlotInstanceDescription companion = beside(word);
			// Who "turns on the light" doesn't turn there.
			std::vector<CForm> forms = {{.Grammeme = kind, .Slots = {companion}, .Quality = 2048}};
			if (!denied.empty()) {
				forms.front().Condition = u"Affirmative | #Analysis";
				forms.push_back(
					{.Grammeme = kind, .Slots = {beside(denied)}, .Condition = u"Negated", .Quality = 2048});
			}
			if (kind == u"PhraseWithBe" || adjective.Include(word)) // "is so proud of him"
				forms.push_back({.Grammeme = kind, .Slots = {companion, {u"HowMuchSo"}}, .Quality = 4096});
			place->second = language.SyntParadigms.AddLevel(u"Phrasal", forms);
		}
		verb->PrivateParadigmLevels.push_back(place->second);
	}
}

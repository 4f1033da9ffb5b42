#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Значение/значения»: the second form stands beside a verb that is denied.
static std::pair<std::u16string, std::u16string> formsOf(const std::u16string& companion)
{
	const std::size_t slash = companion.find(u'/');
	return {companion.substr(0, slash), slash == companion.npos ? std::u16string() : companion.substr(slash + 1)};
}

// «Внимание», «в виду»: they stand there like nouns, and mean nothing by themselves.
void Russian::AddCompanionsOfVerbs(CLanguage& russian)
{
	const CWords particle = russian.Words({u"Particle"}).OfOneForm();
	const auto add = [&](const std::u16string& word) {
		if (!word.empty() && !particle.Include(word))
			russian.CountedAs.emplace_back(&particle.Mean(word, u"PartOfVerb"), u"Noun.Accusative");
	};
	for (const auto& [verb, companion] : russian.Vocabulary->GetCompanions()) {
		const auto [usual, denied] = formsOf(companion);
		add(usual);
		add(denied);
	}
}

// «Обратить внимание», «иметь в виду»: a word without which the verb means something else.
void Russian::DescribeSetPhrases(CLanguage& russian)
{
	russian.AddCategory(TGrammarCategoryKind::LexicalSyntactic, u"Phrasal", {u"PlainVerb", u"PhrasalVerb"});
	russian.SurfaceSlots.Add({.Name = u"Companion"});
	std::map<std::u16string_view, CParadigmLevel> levels;
	const auto beside = [&](const std::u16string& word, std::u16string condition) {
		return CForm{.Grammeme = u"PhrasalVerb",
		             .Slots = {{u"Companion", {}, &russian.LexicalClass(word + u"/PartOfVerb")}},
		             .Condition = std::move(condition),
		             .Quality = 2048};
	};
	for (const auto& [verb, companion] : russian.Vocabulary->GetCompanions()) {
		const auto [place, isNew] = levels.try_emplace(companion);
		if (isNew) {
			const auto [usual, denied] = formsOf(companion);
			std::vector<CForm> forms = {beside(usual, denied.empty() ? u"" : u"Affirmative | #Analysis")};
			if (!denied.empty())
				forms.push_back(beside(denied, u"Negated"));
			place->second = russian.SyntParadigms.AddLevel(u"Phrasal", forms);
		}
		verb->PrivateParadigmLevels.push_back(place->second);
	}
}

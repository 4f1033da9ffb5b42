#include "languages/Syntax.h"
#include "languages/Vocabulary.h"

using namespace DictionaryWriter;

// "Go out"; but what belongs to "get old" is mostly an adjective by itself.
void AddCompanionsOfVerbs(CLanguage& language)
{
	const CWords particle = language.Words({u"Particle"}).OfOneForm(), adjective = language.Words({u"Adjective"});
	for (const auto& [verb, word] : language.Vocabulary->GetCompanions()) {
		if (particle.Include(word))
			continue;
		const bool isAdjective = adjective.Include(word);
		const DictionaryWriter::CLexemeDescription& companion = particle.Mean(word, u"PartOfVerb");
		language.Topics.FrequentLexemes.emplace_back(&companion, CQuality::FromReal(isAdjective ? 0.0 : -0.5));
		if (isAdjective)
			language.CountedAs.emplace_back(&companion, u"Adjective");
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
	for (const auto& [verb, word] : language.Vocabulary->GetCompanions()) {
		const std::u16string kind = verb->Name.starts_with(u"be ") ? u"PhraseWithBe" : u"PhrasalVerb";
		const auto [place, isNew] = levels.try_emplace({word, kind});
		if (isNew) {
			const CSlotInstanceDescription companion = {u"Companion", {}, &language.LexicalClass(word + u"/PartOfVerb")};
			// Who "turns on the light" doesn't turn there.
			std::vector<CForm> forms = {{.Grammeme = kind, .Slots = {companion}, .Quality = 2048}};
			if (kind == u"PhraseWithBe" || adjective.Include(word)) // "is so proud of him"
				forms.push_back({.Grammeme = kind, .Slots = {companion, {u"HowMuchSo"}}, .Quality = 4096});
			place->second = language.SyntParadigms.AddLevel(u"Phrasal", forms);
		}
		verb->PrivateParadigmLevels.push_back(place->second);
	}
}

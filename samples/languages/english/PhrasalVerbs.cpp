#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Go out"; but what belongs to "get old" is mostly an adjective by itself.
void English::AddCompanionsOfVerbs(CLanguage& english)
{
	const CWords particle = english.Words({u"Particle"}).OfOneForm(), adjective = english.Words({u"Adjective"});
	for (const auto& [verb, word] : english.Vocabulary->GetCompanions()) {
		if (particle.Include(word))
			continue;
		const bool isAdjective = adjective.Include(word);
		const DictionaryWriter::CLexemeDescription& companion = particle.Mean(word, u"PartOfVerb");
		english.Topics.FrequentLexemes.emplace_back(&companion, CQuality::FromReal(isAdjective ? 0.0 : -0.5));
		if (isAdjective)
			english.CountedAs.emplace_back(&companion, u"Adjective");
	}
}

// "Go out", "pick the book up": a word without which the verb means something else.
void English::DescribePhrasalVerbs(CLanguage& english)
{
	english.AddCategory(TGrammarCategoryKind::LexicalSyntactic, u"Phrasal",
	                    {u"PlainVerb", u"PhrasalVerb", u"PhraseWithBe"});
	english.SurfaceSlots.Add({.Name = u"Companion", .CanBeLeft = false});
	english.SurfaceSlots.Add({.Name = u"HowMuchSo",
	                          .SemanticSlots = {u"Manner"},
	                          .FillerCondition = u"OfExtent | OfExtentOfQualities | OfSuchExtent",
	                          .CanBeLeft = false});
	const CWords adjective = english.Words({u"Adjective"});
	std::map<std::pair<std::u16string, std::u16string>, CParadigmLevel> levels;
	for (const auto& [verb, word] : english.Vocabulary->GetCompanions()) {
		const std::u16string kind = verb->Name.starts_with(u"be ") ? u"PhraseWithBe" : u"PhrasalVerb";
		const auto [place, isNew] = levels.try_emplace({word, kind});
		if (isNew) {
			const CSlotInstanceDescription companion = {u"Companion", {}, &english.LexicalClass(word + u"/PartOfVerb")};
			// Who "turns on the light" doesn't turn there.
			std::vector<CForm> forms = {{.Grammeme = kind, .Slots = {companion}, .Quality = 2048}};
			if (kind == u"PhraseWithBe" || adjective.Include(word)) // "is so proud of him"
				forms.push_back({.Grammeme = kind, .Slots = {companion, {u"HowMuchSo"}}, .Quality = 4096});
			place->second = english.SyntParadigms.AddLevel(u"Phrasal", forms);
		}
		verb->PrivateParadigmLevels.push_back(place->second);
	}
}

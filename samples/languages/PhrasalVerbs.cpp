#include "languages/Syntax.h"
#include "languages/Vocabulary.h"

using namespace DictionaryWriter;

// "Go out"; but what belongs to "get old" is mostly an adjective by itself.
void AddCompanionsOfVerbs(CLanguage& language, std::u16string_view countedAs)
{
	const CWords particle = language.Words({u"Particle"}).OfOneForm(), adjective = language.Words({u"Adjective"});
	std::set<std::u16string_view> known = {u""};
	const auto add = [&](const std::u16string& word) {
		if (!known.insert(word).second)
			return;
		const bool isAdjective = adjective.Include(word);
		const CLexemeDescription& companion = particle.Mean(word, u"PartOfVerb");
		language.Topics.FrequentLexemes.emplace_back(&companion, CQuality::FromReal(isAdjective ? 0.0 : -0.5));
		if (isAdjective || !countedAs.empty())
			language.CountedAs.emplace_back(&companion, isAdjective ? u"Adjective" : countedAs);
	};
	for (const CVocabulary::CCompanion& companion : language.Vocabulary->GetCompanions()) {
		add(companion.Word);
		add(companion.DeniedWord);
	}
}

// "Go out", "pick the book up", «обратить внимание»: a word without which the verb means something else. Languages
// have the slot Companion for it, and HowMuchSo if it may be an adjective.
void DescribePhrasalVerbs(CLanguage& language)
{
	language.AddCategory(TGrammarCategoryKind::LexicalSyntactic, u"Phrasal",
	                     {u"PlainVerb", u"PhrasalVerb", u"PhraseWithBe"});
	const CWords adjective = language.Words({u"Adjective"});
	const auto describeForms = [&](const CVocabulary::CCompanion& companion, const std::u16string& kind) {
		// Who "turns on the light" doesn't turn there.
		const auto beside = [&](const std::u16string& word, std::u16string condition) {
			return CForm{.Grammeme = kind,
			             .Slots = {{u"Companion", {}, &language.LexicalClass(word + u"/PartOfVerb")}},
			             .Condition = std::move(condition),
			             .Quality = 2048};
		};
		if (!companion.DeniedWord.empty())
			return std::vector{beside(companion.Word, u"Affirmative | #Analysis"),
			                   beside(companion.DeniedWord, u"Negated")};
		std::vector forms = {beside(companion.Word, {})};
		if (kind == u"PhraseWithBe" || adjective.Include(companion.Word)) { // "is so proud of him"
			forms.push_back(forms.front());
			forms.back().Slots.push_back({u"HowMuchSo"});
			forms.back().Quality = 4096;
		}
		return forms;
	};
	std::map<std::pair<std::u16string, std::u16string>, CParadigmLevel> levels;
	for (const CVocabulary::CCompanion& companion : language.Vocabulary->GetCompanions()) {
		const std::u16string kind = companion.Verb->Name.starts_with(u"be ") ? u"PhraseWithBe" : u"PhrasalVerb";
		const auto [place, isNew] = levels.try_emplace({companion.Word, kind});
		if (isNew)
			place->second = language.SyntParadigms.AddLevel(u"Phrasal", describeForms(companion, kind));
		companion.Verb->PrivateParadigmLevels.push_back(place->second);
	}
}

/*
 * Derives verbs in «-ся» from verbs that take an object, if the vocabulary lacks them and the
 * morphology engine lists them. Each gets the parent class of the verb it comes from and governs
 * "to be done".
 */
#include "base/ObjectRegistry.h"
#include "languages/russian/Russian.h"
#include "modules/morphology/Morphology.h"

// «Книга продаётся», «свет выключился»: what is sold or turned off. Verbs of which the vocabulary tells say more than
// that: «друзья встретились».
void Russian::DescribeReflexives(CLanguage& russian)
{
	const CPtr<const Morphology::ILanguage> morphology =
		CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(russian.Header.Language);
	const auto isListed = [&](const std::u16string& lemma, std::u16string_view aspect) {
		Morphology::CGrammarValue verb = morphology->CreateGrammarValue();
		// Each value found is dereferenced at once, so the engine has to know both grammemes by
		// these names.
		for (const std::u16string_view grammeme : {std::u16string_view(u"Verb"), aspect})
			verb.AddValue(*morphology->FindValue(grammeme));
		CArray<Morphology::CParadigmPtr> paradigms;
		morphology->GetParadigms(lemma, verb, Morphology::AF_ExactSpelling, paradigms);
		return !paradigms.empty();
	};

	struct CReflexive {
		std::u16string Lemma;
		std::u16string_view Aspect;
		CLanguage::CClass* Meaning;
	};
	// The verbs are gathered first and added afterwards, because adding words during the loop
	// could change the lexemes it walks through.
	std::vector<CReflexive> reflexives;
	for (const std::u16string_view aspect : {u"Imperfective", u"Perfective"}) {
		const CWords words = russian.Words({u"Verb", aspect});
		const TGrammeme ofAspect = russian.Grammar.Grammeme(aspect);
		for (const DictionaryWriter::CLexemeDescription& word : russian.Lexemes.All()) {
			// «Продавать» gives «продаваться», but «нести» gives «нестись».
			const std::u16string reflexive = word.Lemma + (word.Lemma.ends_with(u'и') ? u"сь" : u"ся");
			// The binary search relies on the grammemes of a word being sorted. Reflexives already
			// in the vocabulary are skipped and keep their own meanings.
			if (!std::ranges::binary_search(word.Grammemes, ofAspect) || words.Include(reflexive) ||
			    !isListed(reflexive, aspect))
				continue;
			// Only the first variant of the verb counts, both for the object and for the meaning
			// passed on.
			CLanguage::CClass& usual = *word.LexicalVariants.front();
			if (russian.Vocabulary->TakesObject(usual))
				reflexives.push_back({reflexive, aspect, usual.Parent});
		}
	}
	for (const auto& [lemma, aspect, meaning] : reflexives) {
		const CWords words = russian.Words({u"Verb", aspect}).Unusual();
		words.Mean(lemma, meaning->Name);
		// The lexical class is looked up by lemma and meaning, so Mean has to come first.
		russian.Vocabulary->Govern(russian.LexicalClass(lemma + u"/" + meaning->Name), {u"to be done"});
	}
}

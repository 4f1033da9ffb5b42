#include "base/ObjectRegistry.h"
#include "languages/Language.h"
#include "modules/morphology/Morphology.h"

#include <cmath>

// Of two words that look alike the more frequent one is rather meant. The morphology's lexicon has counted them. Words
// that mean nothing but grammar are all frequent.
void DescribeFrequencies(CLanguage& language)
{
	const CPtr<const Morphology::ILanguage> morphology =
		CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(language.Header.Language);
	for (const std::u16string_view name : {u"Noun", u"Verb", u"Adjective", u"Adverb"}) {
		Morphology::CGrammarValue partOfSpeech = morphology->CreateGrammarValue();
		partOfSpeech.AddValue(*morphology->FindValue(name));
		for (const DictionaryWriter::CLexemeDescription& word : language.Lexemes.All()) {
			if (!word.IsFlective || !std::ranges::binary_search(word.Grammemes, language.Grammar.Grammeme(name)))
				continue;
			CArray<Morphology::CParadigmPtr> paradigms;
			morphology->GetParadigms(word.Lemma, partOfSpeech, Morphology::AF_ExactSpelling, paradigms);
			CArray<Morphology::CWordAnalysisPtr> forms;
			paradigms.at(0)->GetForms(morphology->CreateGrammarValue(), forms);
			const double inMillion = std::clamp(forms.at(0)->GetRank(), 1, 1000);
			if (inMillion < 1000)
				language.Topics.FrequentLexemes.emplace_back(&word,
				                                             CQuality::FromReal(std::log2(inMillion / 1000) / 5));
		}
	}
}

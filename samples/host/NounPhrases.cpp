#include "NounPhrases.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueSet.h"

using namespace SembraEngine;

// Each language has some of these: "Common" is the case of English nouns.
static constexpr std::u16string_view normalForm[] = {u"Common", u"Nominative", u"Singular"};

CNounPhrases::CNounPhrases(std::uint16_t language, std::u16string_view settingsFile)
	: dictionary(GetSemanticDictionary(language))
{
	Synthesizer->Initialize(language, settingsFile);
	for (const std::u16string_view name : normalForm) {
		if (const TGrammeme grammeme = dictionary->FindGrammemeByName(name); grammeme != UndefinedGrammeme)
			normalGrammemes.push_back(grammeme);
	}
}

bool CNounPhrases::hasGrammeme(const ISemanticConstituent& word, std::u16string_view name) const
{
	const ISemanticCore& core = *word.GetCore();
	const auto& categories = *CGrammarCategoryTable::GetUniversal(&dictionary->Header());
	return !core.IsBracketed() && !core.GetText().empty() && core.GetLexicalSegmentType() != LWT_Special &&
	       CGrammarValueSet::CreateFromGrammemes(categories, core.GetGrammemes())
	           .AllowsGrammeme(dictionary->FindGrammemeByName(name));
}

// Prepositions, articles, numbers and marks of lists say nothing of the thing itself.
bool CNounPhrases::belongsToSentence(const ISemanticTreeLink& link) const
{
	return dictionary->SurfaceSlots()[link.GetSurfaceSlot()]->GetType() == TSurfaceSlotType::Grammar ||
	       hasGrammeme(link.GetChild(), u"Cardinal") || hasGrammeme(link.GetChild(), u"ItemMark");
}

static void addBranch(const ISemanticConstituent& word, CPhraseForSynthesis::CConstituents& words)
{
	words.insert(&word);
	for (int i = 0; i < word.GetChildAlternativeCount(); ++i)
		addBranch(word.GetChildLink(i, 0).GetChild(), words);
}

CPtr<IStructureForSynthesis> CNounPhrases::Describe(const ISemanticConstituent& noun) const
{
	CPhraseForSynthesis phrase = {.RootGrammemesToSet = normalGrammemes};
	for (int i = 0; i < noun.GetChildAlternativeCount(); ++i) {
		if (const ISemanticTreeLink& link = noun.GetChildLink(i, 0); !belongsToSentence(link))
			addBranch(link.GetChild(), phrase.Constituents);
	}
	phrase.Constituents.insert(&noun);
	const auto structure = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
	structure->BuildFromSemanticSentence(noun, phrase);
	return structure;
}

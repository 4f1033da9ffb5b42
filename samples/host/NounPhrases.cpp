#include "NounPhrases.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueSet.h"

using namespace SembraEngine;

// Each language has some of these: "Common" is the case of English nouns.
static constexpr std::u16string_view normalForm[] = {u"Common", u"Nominative", u"Singular"};

// What words keep unless they agree with the new form of the noun: «девочки, которые видели кошек» are «девочка,
// которая видела кошек». What a verb agrees in depends on its form, so that comes first.
static constexpr std::u16string_view keptCategories[] = {u"VerbForm", u"Mood",   u"Tense", u"Voice",
                                                         u"Gender",   u"Number", u"Case"};

CNounPhrases::CNounPhrases(std::uint16_t language, std::u16string_view settingsFile)
	: dictionary(GetSemanticDictionary(language))
{
	Synthesizer->Initialize(language, settingsFile);
	for (const std::u16string_view name : normalForm) {
		if (const TGrammeme grammeme = dictionary->FindGrammemeByName(name); grammeme != UndefinedGrammeme)
			normalGrammemes.push_back(grammeme);
	}
	for (const std::u16string_view name : keptCategories)
		categoriesToCopy.push_back(dictionary->FindCategoryByName(name));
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
	CPhraseForSynthesis phrase = {.RootGrammemesToSet = normalGrammemes, .CategoriesToCopy = categoriesToCopy};
	for (int i = 0; i < noun.GetChildAlternativeCount(); ++i) {
		if (const ISemanticTreeLink& link = noun.GetChildLink(i, 0); !belongsToSentence(link))
			addBranch(link.GetChild(), phrase.Constituents);
	}
	phrase.Constituents.insert(&noun);
	const auto structure = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
	structure->BuildFromSemanticSentence(noun, phrase);
	return structure;
}

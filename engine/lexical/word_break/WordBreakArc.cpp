/*
 * Gathers what the segments of a candidate word say about it, and turns that into features for the
 * model or for people. Adding a segment merges its grammar values and character bits into the arc;
 * collecting then lists the character features first and the grammemes after them. The lists are
 * overwritten with each arc.
 */
#include "lexical/word_break/WordBreakArc.h"

#include "dictionary/SemanticDictionary.h"
#include "lexical/sentences/WordBreakModules.h"
#include "modules/word_break/Scripts.h"

using WordBreakNN::FirstGrammemeFeature;

static std::uint32_t getCharacterClasses(std::u16string_view text)
{
	std::uint32_t classes = 0;
	for (const char16_t character : text) {
		const WordBreakNN::TScript script = WordBreakNN::GetScript(character);
		if (script != WordBreakNN::TScript::Other)
			classes |= 1u << static_cast<int>(script);
	}
	// The last four features tell the length, the longest first.
	if (!text.empty())
		classes |= 1u << (FirstGrammemeFeature - std::min<std::size_t>(text.size(), 4));
	return classes;
}

void CWordBreakArc::Add(CLexicalSegment& segment)
{
	// The arc keeps a bare pointer, so the segment must outlive it.
	Segments.push_back(&segment);
	GrammarValues.Unite(segment.GetGrammarValuesUnion());
	CharacterClasses |= getCharacterClasses(segment.Text);
}

CWordBreakFeatures::CWordBreakFeatures(const CSemanticDictionary& dictionary)
	: dictionary(dictionary), typeOfSymbolCategory(dictionary.FindCategoryByName(u"TypeOfSymbol"))
{
}

void CWordBreakFeatures::CollectArcFeatures(const CWordBreakArc& arc, TForm form)
{
	Ids.clear();
	Names.clear();
	// Each round clears the lowest bit, so numbers come in ascending order: binary 10100 gives 2,
	// then 4.
	for (std::uint32_t rest = arc.CharacterClasses; rest != 0; rest &= rest - 1) {
		const int id = std::countr_zero(rest);
		if (form == TForm::Ids)
			Ids.push_back(id);
		else
			Names.emplace_back(WordBreakNN::CharacterFeatureNames[id]);
	}
	AddGrammemeFeatures(arc.GrammarValues, form);
}

void CWordBreakFeatures::AddGrammemeFeatures(const CGrammarValueSet& values, TForm form)
{
	if (values.IsNullOrClear())
		return;
	for (const TGrammarCategory category : values.GetCategoryTable().GetCategories()) {
		// A category in which every value is possible tells nothing about the word, so it adds no
		// features.
		if (category == typeOfSymbolCategory || values.IsCategoryFull(category) ||
		    dictionary.GrammarCategories()[category]->GetKind() != TGrammarCategoryKind::Morphological)
			continue;
		for (TGrammeme grammeme = values.GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
		     grammeme = values.GetNextGrammemeInCategory(grammeme))
			addGrammeme(grammeme, form);
	}
}

void CWordBreakFeatures::addGrammeme(TGrammeme grammeme, TForm form)
{
	static constexpr std::u16string_view defaults[] = {u"AdjectiveTypeForSyntax:DefaultAdjective",
	                                                   u"Aspect:NeutralAspect",
	                                                   u"Case:ZeroCase",
	                                                   u"Compositeness:DefaultComposite",
	                                                   u"Evidentiality:ZeroEvidentiality",
	                                                   u"HonorificPossibility:DefaultHonorific",
	                                                   u"HonorificRelation:NonHonorific",
	                                                   u"Mood:NoMood",
	                                                   u"Negation:Positive",
	                                                   u"Number:NoNumber",
	                                                   u"Source:New",
	                                                   u"TypeOfPrefix:DefaultPrefix",
	                                                   u"V_ParadigmType:ZeroSpecial",
	                                                   u"Voice:Active",
	                                                   u"Nominal_Syntax:ZeroTopic"};
	// Leaves before the defaults are looked at, so the same arc may have more ids than names.
	if (form == TForm::Ids) {
		Ids.push_back(GetGrammemeFeatureId(grammeme));
		return;
	}
	CUnicodeString name = GetGrammemeFeatureName(dictionary, grammeme);
	// The comparison is by the full name, category and value, so an entry must match it exactly to
	// be left out.
	if (std::ranges::find(defaults, std::u16string_view(name)) == std::end(defaults))
		Names.push_back(std::move(name));
}

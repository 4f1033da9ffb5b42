#include "syntax/trees/TextMarkupChecker.h"

#include "dictionary/SemanticClass.h"
#include "syntax/rough/GenericLexicalArc.h"

const CTextMarkupItem* CTextMarkupChecker::FindSegmentItem(const CGenericLexicalArc& arc) const
{
	if (arc.Type == SembraEngine::LWT_BracketedOrUnknown)
		return markup.FindItem(arc.Begin, arc.End, CTextMarkupItem::BracketedConstituent);
	return NormalSegmentTypes.Contains(arc.Type) ? markup.FindItem(arc.Begin, arc.End, CTextMarkupItem::Word) : nullptr;
}

bool CTextMarkupChecker::IsCompatible(const CTextMarkupItem* item, const CSemanticClass& lexicalClass)
{
	return item == nullptr || ((item->LexicalClass == UndefinedClass || lexicalClass.HasAncestor(item->LexicalClass)) &&
	                           !IsLexicalClassInClassList(lexicalClass, item->ProhibitedLexicalClass));
}

bool CTextMarkupChecker::CheckSegmentGrammarValue(const CGenericLexicalArc& arc, CGrammarValueSet& value) const
{
	if (!markup.AttributeKinds().Contains(CTextMarkupItem::TAttribute::GrammarValue))
		return true;
	const CTextMarkupItem* const item = FindSegmentItem(arc);
	return item == nullptr || std::ranges::all_of(item->GrammarValue, [&](const CMarkupGrammarValue& prescribed) {
			   return value.RestrictCategoryToGrammemes(prescribed.Category, prescribed.Grammemes);
		   });
}

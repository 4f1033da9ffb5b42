#include "syntax/trees/TextMarkupChecker.h"

#include "dictionary/SemanticClass.h"
#include "syntax/rough/GenericLexicalArc.h"

const CTextMarkupItem* CTextMarkupChecker::FindSegmentItem(const CGenericLexicalArc& arc) const
{
	if (arc.Type == SembraEngine::LWT_BracketedOrUnknown)
		return markup.FindItem(arc.Begin, arc.End, CTextMarkupItem::BracketedConstituent);
	return NormalSegmentTypes.Contains(arc.Type) ? markup.FindItem(arc.Begin, arc.End, CTextMarkupItem::Word) : nullptr;
}

bool CTextMarkupChecker::CheckSegment(const CGenericLexicalArc& arc) const
{
	if (arc.Type == SembraEngine::LWT_BracketedOrUnknown)
		return markup.IsRangeConsistent(arc.Begin, arc.InternalBegin, arc.InternalEnd, arc.End,
		                                CTextMarkup::TBrackets::Loose);
	if (!NormalSegmentTypes.Contains(arc.Type))
		return true;

	const auto separatesEnds = [&](const std::unique_ptr<CTextMarkupBracket>& bracket) {
		const auto has = [&](int character) { return bracket->Begin <= character && character < bracket->End; };
		return has(arc.Begin) != has(arc.End - 1);
	};
	const auto overlapsInPart = [&](const CTextMarkupItem* word) {
		return word->BeginPos < arc.End && word->EndPos > arc.Begin &&
		       (word->BeginPos != arc.Begin || word->EndPos != arc.End);
	};
	return std::ranges::none_of(markup.Brackets(), separatesEnds) &&
	       std::ranges::none_of(markup.GetItemsOfType(CTextMarkupItem::Word), overlapsInPart);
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

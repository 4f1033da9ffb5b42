#pragma once

#include "base/DynamicBitSet.h"
#include "context/TextMarkup.h"

class CConstituent;
class CGenericConstituent;
class CGenericLexicalArc;
class CGrammarValueSet;
class CPreciseConstituent;
class CSemanticClass;

// Compares what analysis finds with what the markup of the text prescribes. Where nothing is prescribed, checks pass.
class CTextMarkupChecker {
public:
	explicit CTextMarkupChecker(const CTextMarkup& markup) : markup(markup) {}

	bool HasMarkup() const { return !markup.MarkedWords().empty() || !markup.Brackets().empty(); }

	// What is said about exactly this word or phrase in brackets; may be none.
	const CTextMarkupItem* FindSegmentItem(const CGenericLexicalArc& arc) const;

	// False for a word or a phrase in brackets that cuts through marked words, brackets or constituents.
	bool CheckSegment(const CGenericLexicalArc& arc) const;

	// Whether the word of an item, which may be missing, can have this meaning.
	static bool IsCompatible(const CTextMarkupItem* item, const CSemanticClass& lexicalClass);
	// Narrows a value to the prescribed grammemes. Where the answer is false it may be narrowed in part.
	bool CheckSegmentGrammarValue(const CGenericLexicalArc& arc, CGrammarValueSet& value) const;

	// The slot that the constituent must fill; may be undefined.
	std::uint16_t GetMarkupSurfaceSlot(const CGenericConstituent& constituent) const
	{
		return prescribes(CTextMarkupItem::TAttribute::SurfaceSlot) ? findMarkedSurfaceSlot(constituent)
		                                                            : UndefinedSurfaceSlot;
	}
	std::uint16_t GetMarkupSemanticSlot(const CGenericConstituent& constituent) const
	{
		return prescribes(CTextMarkupItem::TAttribute::SemanticSlot) ? findMarkedSemanticSlot(constituent)
		                                                             : UndefinedSemanticSlot;
	}
	// Whether anything is said about the slots or the parents of children that a link may be penalised for.
	bool PrescribesLinks() const
	{
		using enum CTextMarkupItem::TAttribute;
		return prescribes(SurfaceSlot) || prescribes(SemanticSlot) || prescribes(PreferredParentWord) ||
		       !markup.Brackets().empty();
	}
	// False when the child prefers another one.
	bool IsPreferredParent(const CGenericConstituent& parent, const CGenericConstituent& child) const
	{
		return !prescribes(CTextMarkupItem::TAttribute::PreferredParentWord) || fitsPreferredParent(parent, child);
	}
	// By marked brackets and parents.
	bool IsLinkAllowed(const CGenericConstituent& parent, const CGenericConstituent& child) const
	{
		return (markup.Brackets().empty() && !prescribes(CTextMarkupItem::TAttribute::ParentWord)) ||
		       fitsMarkedLinks(parent, child);
	}

	// Whether one of some classes of the constituent's model is allowed for it, and whether one is preferred.
	bool CheckLexicalClasses(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const
	{
		using enum CTextMarkupItem::TAttribute;
		return (!prescribes(LexicalClass) && !prescribes(ProhibitedLexicalClass)) ||
		       fitsMarkedClasses(constituent, classes);
	}
	bool HasPreferredLexicalClass(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const
	{
		return (prescribes(CTextMarkupItem::TAttribute::PreferredLexicalClass) ||
		        !markup.WholeTextPreferredClasses().empty()) &&
		       hasClassMarkedAsPreferred(constituent, classes);
	}

	// Whether some proform names the labels of its controllers.
	bool PrescribesControllers() const
	{
		using enum CTextMarkupItem::TAttribute;
		return prescribes(CoreferentialPronounLabel) || prescribes(SyntaxPronounLabel);
	}
	// Those that a proform names, for links that hand on a class or for the others; empty when it names none.
	enum class TReferents : bool { Syntactic, Coreferential };
	std::span<const CUnicodeString> GetRequiredReferents(const CPreciseConstituent& proform, TReferents kind) const;
	// The label of a constituent of this sentence, and of an earlier one; may be empty.
	std::u16string_view GetMarkupId(const CPreciseConstituent& constituent) const;
	std::u16string_view GetExternalMarkupId(const CConstituent& constituent) const;

private:
	const CTextMarkup& markup;

	bool prescribes(CTextMarkupItem::TAttribute attribute) const { return markup.AttributeKinds().Contains(attribute); }
	std::uint16_t findMarkedSurfaceSlot(const CGenericConstituent& constituent) const;
	std::uint16_t findMarkedSemanticSlot(const CGenericConstituent& constituent) const;
	bool fitsMarkedClasses(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const;
	bool hasClassMarkedAsPreferred(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const;
	bool fitsPreferredParent(const CGenericConstituent& parent, const CGenericConstituent& child) const;
	bool fitsMarkedLinks(const CGenericConstituent& parent, const CGenericConstituent& child) const;
};

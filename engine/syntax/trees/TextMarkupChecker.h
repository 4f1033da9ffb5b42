#pragma once

#include "base/DynamicBitSet.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"

class CConstituent;
class CGenericConstituent;
class CGenericLexicalArc;
class CGrammarValueSet;
class CLeftContext;
class CPreciseConstituent;
class CPreciseExternalNonTreeLink;
class CPreciseNonTreeLink;
class CSemanticClass;

// Compares what analysis finds with what the markup of the text prescribes. Where nothing is prescribed, checks pass.
class CTextMarkupChecker {
public:
	// The left context may be missing. It knows where words that earlier sentences omit can be marked.
	explicit CTextMarkupChecker(const CTextMarkup& markup, const CLeftContext* leftContext = nullptr)
		: markup(markup), leftContext(leftContext)
	{
	}
	// For the markup of the current engine context.
	static CTextMarkupChecker Current() { return CTextMarkupChecker(GetCurrentEngineContext().TextMarkup()); }

	bool HasMarkup() const { return !markup.MarkedWords().empty() || !markup.Brackets().empty(); }

	// ---- Segments

	// What is said about exactly this word or phrase in brackets; may be none.
	const CTextMarkupItem* FindSegmentItem(const CGenericLexicalArc& arc) const;

	// False for a word or a phrase in brackets that cuts through marked words, brackets or constituents.
	bool CheckSegment(const CGenericLexicalArc& arc) const;

	// Whether the word of an item, which may be missing, can have this meaning.
	static bool IsCompatible(const CTextMarkupItem* item, const CSemanticClass& lexicalClass);
	// Narrows a value to the prescribed grammemes. Where the answer is false it may be narrowed in part.
	bool CheckSegmentGrammarValue(const CGenericLexicalArc& arc, CGrammarValueSet& value) const;

	// ---- Rough constituents

	// What is said about its core, also an omitted one; may be none.
	const CTextMarkupItem* FindLexicalItemItem(const CGenericConstituent& constituent) const;

	// The innermost marked bracket that it may stand in: one for a word, but several for an omitted word at the edge of
	// brackets. None stands for the whole text.
	using CBracketChain = CShortArray<const CTextMarkupBracket*, 4>;
	CBracketChain GetBracketChain(const CGenericConstituent& constituent) const;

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
	bool IsSemanticSlotAllowed(const CGenericConstituent& constituent, std::uint16_t semanticSlot) const
	{
		const std::uint16_t marked = GetMarkupSemanticSlot(constituent);
		return marked == UndefinedSemanticSlot || marked == semanticSlot;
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
		return !restrictsParents() || fitsMarkedLinks(parent, child);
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

	// ---- Precise constituents. Nothing is said about those that are not overt.

	const CTextMarkupItem* FindConstituentItem(const CPreciseConstituent& constituent) const;
	bool CheckGrammarValue(const CPreciseConstituent& constituent) const;
	// Stricter than IsLinkAllowed: a child in a bracket of its own must fill it exactly. Both are overt.
	bool AreBracketsCompatible(const CPreciseConstituent& parent, const CPreciseConstituent& child) const;
	// For an omitted word: the slot of the first child with which no bracket is left for it to stand in, if any.
	std::optional<int> FindBracketingChild(const CPreciseConstituent& parent,
	                                       const CPreciseConstituent& constituent) const;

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

	// ---- Whole trees: TextMarkupViolations.cpp

	// How many prescriptions the best tree of a root and its links go against. The log is told which.
	int CountViolations(const CPreciseConstituent& root, std::span<const CPreciseNonTreeLink* const> links,
	                    std::span<const CPreciseExternalNonTreeLink* const> externalLinks, CXmlLog& log) const;

private:
	const CTextMarkup& markup;
	const CLeftContext* const leftContext;

	bool prescribes(CTextMarkupItem::TAttribute attribute) const { return markup.AttributeKinds().Contains(attribute); }
	bool restrictsParents() const
	{
		return !markup.Brackets().empty() || prescribes(CTextMarkupItem::TAttribute::ParentWord);
	}
	std::uint16_t findMarkedSurfaceSlot(const CGenericConstituent& constituent) const;
	std::uint16_t findMarkedSemanticSlot(const CGenericConstituent& constituent) const;
	bool fitsMarkedClasses(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const;
	bool hasClassMarkedAsPreferred(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const;
	bool fitsPreferredParent(const CGenericConstituent& parent, const CGenericConstituent& child) const;
	bool fitsMarkedLinks(const CGenericConstituent& parent, const CGenericConstituent& child) const;
};

#pragma once

#include "base/Base.h"
#include "base/DynamicBitSet.h"

#include <cstdint>
#include <span>

// What the steps before the final tree thought of a sentence: for people who write grammars and want to see why a tree
// came out as it did. A sentence has these views only if they were asked for. Positions count the characters of the
// sentence's text, logical ones the gaps between its words; -1 stands for none. Qualities are logarithms: 1024 stand
// for one decimal order. Objects of the dictionary are numbers or identifiers, -1 and 0xFFFF stand for none.
namespace SembraEngine {

class IGenericConstituent;
class IIntermediateConstituent;
class IIntermediateFragment;

// How well a template of an ellipsis fits.
struct CEllipsisTemplateMatch {
	std::int32_t Template = -1;
	std::int32_t TemplateQuality = 0;
	std::int32_t PunctuationQuality = 0;
	std::int32_t PreferredChildrenQuality = 0;
	std::int32_t NeighboursStatisticsQuality = 0;

	std::int32_t GetQuality() const
	{
		return TemplateQuality + PunctuationQuality + PreferredChildrenQuality + NeighboursStatisticsQuality;
	}
};

// How well a child fits its parent through a slot.
struct CTreeLinkQualities {
	std::int32_t SyntForm = 0;
	std::int32_t LinearOrder = 0;
	std::int32_t SurfaceSlot = 0;
	std::int32_t LinkDistance = 0;
	std::int32_t Punctuation = 0;
	std::int32_t Control = 0;
	std::int32_t Collocation = 0;
	std::int32_t ParentLexicalVariant = 0;
};

class IAnalysisView {
public:
	IAnalysisView() = default;
	IAnalysisView(const IAnalysisView&) = delete;
	IAnalysisView& operator=(const IAnalysisView&) = delete;
	virtual ~IAnalysisView() = default;
};

// Rough analysis: which words may depend on which.
class IGenericTreeLink : public IAnalysisView {
public:
	virtual IGenericConstituent* GetParent() const = 0;
	virtual IGenericConstituent* GetChild() const = 0;
	virtual std::uint16_t GetSurfaceSlot() const = 0;
	virtual std::span<const std::int32_t> GetEllipsisTemplates() const = 0;
	virtual const CTreeLinkQualities& GetQualities() const = 0;
	virtual bool IsUsedInMiniGraph() const = 0;
	virtual std::int32_t GetBestMiniTreeQuality() const = 0; // if it is
	virtual bool IsUsedInIntermediateGraph() const = 0;
};

class IGenericConstituent : public IAnalysisView {
public:
	virtual std::int32_t GetId() const = 0;
	virtual int GetCoreTextBegin() const = 0;
	virtual int GetCoreTextEnd() const = 0;
	virtual int GetCoreBegin() const = 0;
	virtual int GetCoreEnd() const = 0;
	virtual std::span<const std::int32_t> GetLexicalClasses() const = 0;
	virtual std::span<const std::int32_t> GetLexemes() const = 0;
	virtual std::uint16_t GetSyntParadigm() const = 0;
	virtual bool IsBracketed() const = 0;
	virtual bool IsSentence() const = 0;
	virtual bool IsMainSentence() const = 0;
	virtual std::span<IGenericTreeLink* const> GetChildLinks() const = 0;
	virtual std::int32_t GetNGrammsQuality() const = 0;
	virtual std::span<const CEllipsisTemplateMatch> GetEllipsisTemplates() const = 0; // best first
};

// Intermediate analysis: what fills the slots of a word, and in which order.
class IIntermediateTreeLink : public IAnalysisView {
public:
	virtual IIntermediateConstituent* GetParent() const = 0;
	virtual IIntermediateConstituent* GetChild() const = 0;
	virtual std::uint16_t GetSurfaceSlot() const = 0;
	// Templates of the two constituents that the link serves, by their indexes there.
	virtual const CDynamicBitSet& GetParentEllipsisTemplates() const = 0;
	virtual const CDynamicBitSet& GetChildEllipsisTemplates() const = 0;
	virtual const CTreeLinkQualities& GetQualities() const = 0;
};

class IIntermediateConstituent : public IAnalysisView {
public:
	virtual std::int32_t GetId() const = 0;
	virtual int GetTextBegin() const = 0;
	virtual int GetTextEnd() const = 0;
	virtual int GetLogBegin() const = 0;
	virtual int GetLogEnd() const = 0;
	virtual bool IsBracketed() const = 0;
	virtual bool IsSentence() const = 0;
	virtual bool IsMainSentence() const = 0;
	virtual std::span<const std::int32_t> GetLexicalClasses() const = 0;
	virtual std::uint16_t GetSyntParadigm() const = 0;
	virtual std::span<const CEllipsisTemplateMatch> GetEllipsisTemplates() const = 0;
	virtual std::int32_t GetNGrammsQuality() const = 0;
	virtual std::int32_t GetConstituentQualityInGraph() const = 0;
	virtual std::span<IIntermediateFragment* const> GetChildren() const = 0;
};

// A child in one of the places that it may have.
class IIntermediateFragment : public IAnalysisView {
public:
	virtual IIntermediateTreeLink* GetTreeLink() const = 0;
	virtual int GetLogBegin() const = 0;
	virtual int GetLogEnd() const = 0;
	virtual std::int32_t GetBestPathQuality() const = 0;
	virtual std::int32_t GetFragmentQuality() const = 0;
	virtual std::int32_t GetFragmentPunctuationQuality() const = 0;
	virtual std::int32_t GetBestPathToParentCoreQuality() const = 0;
	virtual std::int32_t GetMinQuality() const = 0;

	virtual bool IsLeftConjunctionPossible() const = 0;
	virtual bool IsLeftConjunctionRequired() const = 0;
	virtual bool IsRightConjunctionPossible() const = 0;
	virtual bool IsRightConjunctionRequired() const = 0;
	virtual bool IsLeftHomogeneousConjunctionPossible() const = 0;
	virtual bool IsLeftHomogeneousConjunctionRequired() const = 0;
	virtual bool IsRightHomogeneousConjunctionPossible() const = 0;
	virtual bool IsRightHomogeneousConjunctionRequired() const = 0;
};

// Words that were left out, and those around them that say so.
class IMatchedEllipsisTemplateConstituent : public IAnalysisView {
public:
	virtual std::int32_t GetId() const = 0;
	virtual int GetTextBegin() const = 0;
	virtual int GetTextEnd() const = 0;
	virtual int GetLogBegin() const = 0;
	virtual int GetLogEnd() const = 0;
	virtual std::span<const std::int32_t> GetLexemes() const = 0;
	virtual std::uint16_t GetSyntParadigm() const = 0;
	virtual std::span<const std::int32_t> GetEllipsisTemplates() const = 0;
	virtual std::span<const std::uint16_t> GetLexicalSegmentGrammemes() const = 0;
	virtual std::int32_t GetNGrammsQuality() const = 0;
	// False for a constituent that can't depend on this one.
	virtual bool GetLinkQuality(std::int32_t constituentId, std::int32_t& quality) const = 0;
};

class IMatchedEllipsisTemplate : public IAnalysisView {
public:
	virtual std::int32_t GetEllipsisTemplate() const = 0;
	virtual std::int32_t GetLexeme() const = 0;          // what was left out
	virtual const CDynamicBitSet& GetCoords() const = 0; // logical positions where it was
	virtual std::span<IMatchedEllipsisTemplateConstituent* const> GetLeftConstituents() const = 0;
	virtual std::span<IMatchedEllipsisTemplateConstituent* const> GetRightConstituents() const = 0;
	virtual std::int32_t GetEllipsisQuality() const = 0;
	virtual std::int32_t GetLexemeQuality() const = 0;
	// False for a position where nothing was left out.
	virtual bool GetNeighboursQuality(int position, std::int32_t& quality) const = 0;
	virtual bool GetPunctuationQuality(int position, std::int32_t& quality) const = 0;
};

} // namespace SembraEngine

/*
 * Stores three layers of a sentence's analysis, rough, intermediate and ellipsis, behind the
 * read-only interfaces that a host sees. In the first two, constituents are nodes joined by links
 * with a slot and qualities; the intermediate layer puts fragments between a parent and its links.
 * Matched templates refer to constituents of their own kind on either side. Pointers between views
 * are plain and own nothing, so they hold only while the sentence lives. Fields are public for
 * whoever fills them, and the getters hand out the fields as they are.
 */
#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "results/sentence/SemanticSentenceAllocator.h"
#include "sembra/AnalysisViews.h"

#include <map>

class CDictionaryIdSerializer;
class CSemanticDictionary;
class CXmlLog;

// Views are filled once, by the exporter or from an archive, under a CSentenceHeapScope. The sentence owns them all.
// Loading needs new ones, and those that they name to be loaded before them.

using CQualitiesByNumber =
	std::map<int, std::int32_t, std::less<>, CSentenceHeapAllocator<std::pair<const int, std::int32_t>>>;

// Where the word of a rough constituent stands, and what it is.
struct CViewedWord : CAllocatedOn<CSemanticSentenceAllocator> {
	// References in an archive go by this number, and a lookup takes the first match, so it should
	// be unique within its list.
	std::int32_t Id = -1;
	// A -1 in either text bound marks a word without a core in the text; the log then writes
	// IsCoreless in place of the positions.
	int TextBegin = -1;
	int TextEnd = -1;
	// Equal bounds are shown as "new" in the debug names.
	int LogBegin = -1;
	int LogEnd = -1;
	std::uint16_t SyntParadigm = UndefinedSyntParadigm;
	std::int32_t NGrammsQuality = 0;
};

// ---- Rough analysis

class CGenericConstituentImpl final : public SembraEngine::IGenericConstituent, public CViewedWord {
public:
	// The order is that of unsigned numbers, so a negative one goes after the rest. Serialize
	// restores it on loading; code that fills the arrays in another way has to keep it.
	CSentenceArray<std::int32_t> Lexemes; // ascending, like the classes
	CSentenceArray<std::int32_t> LexicalClasses;
	bool IsOfSentence = false;
	// Not in archives before version 68, where it stays false.
	bool IsOfMainSentence = false;
	bool IsOfBrackets = false;
	CSentenceArray<SembraEngine::CEllipsisTemplateMatch> EllipsisTemplates;
	// Several links may lead to the same child through different slots, so this is not a list of
	// distinct children.
	CSentenceArray<SembraEngine::IGenericTreeLink*> ChildLinks;

	// Without its links: each adds itself.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	std::int32_t GetId() const override { return Id; }
	int GetCoreTextBegin() const override { return TextBegin; }
	int GetCoreTextEnd() const override { return TextEnd; }
	int GetCoreBegin() const override { return LogBegin; }
	int GetCoreEnd() const override { return LogEnd; }
	// The spans look straight into the arrays. Adding to an array later can leave an earlier span
	// dangling.
	std::span<const std::int32_t> GetLexicalClasses() const override { return LexicalClasses; }
	std::span<const std::int32_t> GetLexemes() const override { return Lexemes; }
	std::uint16_t GetSyntParadigm() const override { return SyntParadigm; }
	bool IsBracketed() const override { return IsOfBrackets; }
	bool IsSentence() const override { return IsOfSentence; }
	bool IsMainSentence() const override { return IsOfMainSentence; }
	std::span<SembraEngine::IGenericTreeLink* const> GetChildLinks() const override { return ChildLinks; }
	std::int32_t GetNGrammsQuality() const override { return NGrammsQuality; }
	std::span<const SembraEngine::CEllipsisTemplateMatch> GetEllipsisTemplates() const override
	{
		return EllipsisTemplates;
	}
};

// An edge of the rough graph: a child that fills a surface slot of a parent. On loading it enters
// itself into the parent's ChildLinks.
class CGenericTreeLinkImpl final : public SembraEngine::IGenericTreeLink,
								   public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	// The values are bits that go into the archive as they are, so they cannot be renumbered.
	enum TUsage : std::uint32_t { InMiniGraph = 1, InIntermediateGraph = 2 };

	// Both ends must be set before storing, which reads their identifiers.
	CGenericConstituentImpl* Parent = nullptr;
	CGenericConstituentImpl* Child = nullptr;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	CSentenceArray<std::int32_t> EllipsisTemplates;
	SembraEngine::CTreeLinkQualities Qualities;
	std::uint32_t UsageFlags = 0;
	// Has a meaning only with InMiniGraph. Without that flag it is not stored and comes back as 0.
	std::int32_t BestMiniTreeQuality = 0;

	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	SembraEngine::IGenericConstituent* GetParent() const override { return Parent; }
	SembraEngine::IGenericConstituent* GetChild() const override { return Child; }
	std::uint16_t GetSurfaceSlot() const override { return SurfaceSlot; }
	std::span<const std::int32_t> GetEllipsisTemplates() const override { return EllipsisTemplates; }
	const SembraEngine::CTreeLinkQualities& GetQualities() const override { return Qualities; }
	bool IsUsedInMiniGraph() const override { return (UsageFlags & InMiniGraph) != 0; }
	std::int32_t GetBestMiniTreeQuality() const override { return BestMiniTreeQuality; }
	bool IsUsedInIntermediateGraph() const override { return (UsageFlags & InIntermediateGraph) != 0; }
};

// ---- Intermediate analysis

class CIntermediateConstituentImpl final : public SembraEngine::IIntermediateConstituent, public CViewedWord {
public:
	// AllFlags is the union of the others, 1 + 2 + 4. A new flag must be added to it too, or
	// loading will refuse or drop the bit.
	enum TFlag : std::uint32_t { Bracketed = 1, Sentence = 2, MainSentence = 4, AllFlags = 7 };

	CSentenceArray<std::int32_t> LexicalClasses;
	CSentenceArray<SembraEngine::CEllipsisTemplateMatch> EllipsisTemplates;
	std::int32_t ConstituentQualityInGraph = 0;
	// Fragments, not constituents: the child itself is reached through the fragment's link. Filled
	// by AttachTo.
	CSentenceArray<SembraEngine::IIntermediateFragment*> Children;
	std::uint32_t Flags = 0;

	// Without its children: each adds itself.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	std::int32_t GetId() const override { return Id; }
	int GetTextBegin() const override { return TextBegin; }
	int GetTextEnd() const override { return TextEnd; }
	int GetLogBegin() const override { return LogBegin; }
	int GetLogEnd() const override { return LogEnd; }
	bool IsBracketed() const override { return (Flags & Bracketed) != 0; }
	bool IsSentence() const override { return (Flags & Sentence) != 0; }
	bool IsMainSentence() const override { return (Flags & MainSentence) != 0; }
	std::span<const std::int32_t> GetLexicalClasses() const override { return LexicalClasses; }
	std::uint16_t GetSyntParadigm() const override { return SyntParadigm; }
	std::span<const SembraEngine::CEllipsisTemplateMatch> GetEllipsisTemplates() const override
	{
		return EllipsisTemplates;
	}
	std::int32_t GetNGrammsQuality() const override { return NGrammsQuality; }
	std::int32_t GetConstituentQualityInGraph() const override { return ConstituentQualityInGraph; }
	std::span<SembraEngine::IIntermediateFragment* const> GetChildren() const override { return Children; }
};

// An edge of the intermediate graph. It does not know the fragments that use it; the way leads
// from a parent through its fragments to their links.
class CIntermediateTreeLinkImpl final : public SembraEngine::IIntermediateTreeLink,
										public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	CIntermediateConstituentImpl* Parent = nullptr;
	CIntermediateConstituentImpl* Child = nullptr;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	// Bits are positions in the parent's EllipsisTemplates, not template identifiers: 0 and 2
	// stand for its first and third templates. Reordering that array would change what they mean.
	CDynamicBitSet ParentEllipsisTemplates;
	// The same for the templates of the child.
	CDynamicBitSet ChildEllipsisTemplates;
	SembraEngine::CTreeLinkQualities Qualities;

	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	SembraEngine::IIntermediateConstituent* GetParent() const override { return Parent; }
	SembraEngine::IIntermediateConstituent* GetChild() const override { return Child; }
	std::uint16_t GetSurfaceSlot() const override { return SurfaceSlot; }
	const CDynamicBitSet& GetParentEllipsisTemplates() const override { return ParentEllipsisTemplates; }
	const CDynamicBitSet& GetChildEllipsisTemplates() const override { return ChildEllipsisTemplates; }
	const SembraEngine::CTreeLinkQualities& GetQualities() const override { return Qualities; }
};

// A stretch of the sentence, from LogBegin to LogEnd, that a parent takes in through one link,
// with the qualities of that choice. It hangs in the parent's Children and leads to the child
// through TreeLink.
class CIntermediateFragmentImpl final : public SembraEngine::IIntermediateFragment,
										public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	// The same four follow for homogeneous conjuncts.
	enum TFlag : std::uint32_t { LeftPossible = 1, LeftRequired = 2, RightPossible = 4, RightRequired = 8 };
	// Moves a flag from the low four bits to the high four: LeftRequired, 2, becomes 32 for
	// homogeneous conjuncts.
	static constexpr int HomogeneousShift = 4;
	// Both groups of four bits, 15 and 15 << 4. Loading checks against it.
	static constexpr std::uint32_t AllFlags = 0xFF;

	// Null until AttachTo. Serialize does not restore it, so a loaded fragment has to be attached
	// before its link is used.
	CIntermediateTreeLinkImpl* TreeLink = nullptr;
	int LogBegin = -1;
	int LogEnd = -1;
	std::int32_t BestPathQuality = 0;
	std::int32_t FragmentQuality = 0;
	std::int32_t FragmentPunctuationQuality = 0;
	std::int32_t BestPathToParentCoreQuality = 0;
	std::int32_t MinQuality = 0;
	std::uint32_t ConjunctionFlags = 0;

	// It becomes a child of the link's parent.
	void AttachTo(CIntermediateTreeLinkImpl& link)
	{
		// The link must have its Parent by now. A second call would list the fragment twice.
		TreeLink = &link;
		link.Parent->Children.push_back(this);
	}
	// All but its link, which goes by its place in the sentence.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	SembraEngine::IIntermediateTreeLink* GetTreeLink() const override { return TreeLink; }
	int GetLogBegin() const override { return LogBegin; }
	int GetLogEnd() const override { return LogEnd; }
	std::int32_t GetBestPathQuality() const override { return BestPathQuality; }
	std::int32_t GetFragmentQuality() const override { return FragmentQuality; }
	std::int32_t GetFragmentPunctuationQuality() const override { return FragmentPunctuationQuality; }
	std::int32_t GetBestPathToParentCoreQuality() const override { return BestPathToParentCoreQuality; }
	std::int32_t GetMinQuality() const override { return MinQuality; }

	bool IsLeftConjunctionPossible() const override { return has(LeftPossible); }
	bool IsLeftConjunctionRequired() const override { return has(LeftRequired); }
	bool IsRightConjunctionPossible() const override { return has(RightPossible); }
	bool IsRightConjunctionRequired() const override { return has(RightRequired); }
	// The four homogeneous answers test the high bits: 16, 32, 64 and 128.
	bool IsLeftHomogeneousConjunctionPossible() const override { return has(LeftPossible << HomogeneousShift); }
	bool IsLeftHomogeneousConjunctionRequired() const override { return has(LeftRequired << HomogeneousShift); }
	bool IsRightHomogeneousConjunctionPossible() const override { return has(RightPossible << HomogeneousShift); }
	bool IsRightHomogeneousConjunctionRequired() const override { return has(RightRequired << HomogeneousShift); }

private:
	// Meant for one bit at a time; with several it would tell whether at least one is set.
	bool has(std::uint32_t flag) const { return (ConjunctionFlags & flag) != 0; }
};

// ---- Ellipsis

inline bool FindQualityByNumber(const CQualitiesByNumber& qualities, int number, std::int32_t& quality)
{
	// The result tells a missing quality from a stored 0. When the number is not found, the
	// caller's value stays untouched.
	const auto found = qualities.find(number);
	if (found != qualities.end())
		quality = found->second;
	return found != qualities.end();
}

// A word as the ellipsis search saw it. Matched templates point to it from their left and right
// sides, so it has to be loaded before them.
class CMatchedEllipsisTemplateConstituentImpl final : public SembraEngine::IMatchedEllipsisTemplateConstituent,
													  public CViewedWord {
public:
	CSentenceArray<std::int32_t> Lexemes;
	// Identifiers alone, without the qualities that the other two kinds of constituent keep for
	// each match. Absent before version 73.
	CSentenceArray<std::int32_t> EllipsisTemplates;
	// May contain UndefinedGrammeme, which the log skips. Absent before version 80.
	CSentenceArray<std::uint16_t> LexicalSegmentGrammemes;
	// Children without a known quality have no entry, and neither does any child from an archive
	// before version 74.
	CQualitiesByNumber LinkQualities; // by the identifiers of its children

	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	std::int32_t GetId() const override { return Id; }
	int GetTextBegin() const override { return TextBegin; }
	int GetTextEnd() const override { return TextEnd; }
	int GetLogBegin() const override { return LogBegin; }
	int GetLogEnd() const override { return LogEnd; }
	std::span<const std::int32_t> GetLexemes() const override { return Lexemes; }
	std::uint16_t GetSyntParadigm() const override { return SyntParadigm; }
	std::span<const std::int32_t> GetEllipsisTemplates() const override { return EllipsisTemplates; }
	std::span<const std::uint16_t> GetLexicalSegmentGrammemes() const override { return LexicalSegmentGrammemes; }
	std::int32_t GetNGrammsQuality() const override { return NGrammsQuality; }
	bool GetLinkQuality(std::int32_t constituentId, std::int32_t& quality) const override
	{
		return FindQualityByNumber(LinkQualities, constituentId, quality);
	}
};

// One template of ellipsis applied to the sentence: the lexeme restored, the positions considered
// for it, and the constituents matched to the left and to the right.
class CMatchedEllipsisTemplateImpl final : public SembraEngine::IMatchedEllipsisTemplate,
										   public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	using CConstituents = CSentenceArray<SembraEngine::IMatchedEllipsisTemplateConstituent*>;

	// Like Lexeme, -1 until it is filled.
	std::int32_t EllipsisTemplate = -1;
	std::int32_t Lexeme = -1;
	// The log takes each position from here and asks for its two qualities by that number.
	CDynamicBitSet Coords;
	// The constituents belong to the sentence. Loading refuses one that is repeated within a side,
	// but not one that is on both.
	CConstituents Left;
	CConstituents Right;
	std::int32_t EllipsisQuality = 0;
	std::int32_t LexemeQuality = 0;
	// A position may be in Coords and have no quality here. Archives before version 71 have
	// neither map.
	CQualitiesByNumber NeighboursQualities; // by position, like the next
	CQualitiesByNumber PunctuationQualities;

	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	std::int32_t GetEllipsisTemplate() const override { return EllipsisTemplate; }
	std::int32_t GetLexeme() const override { return Lexeme; }
	const CDynamicBitSet& GetCoords() const override { return Coords; }
	std::span<SembraEngine::IMatchedEllipsisTemplateConstituent* const> GetLeftConstituents() const override
	{
		return Left;
	}
	std::span<SembraEngine::IMatchedEllipsisTemplateConstituent* const> GetRightConstituents() const override
	{
		return Right;
	}
	std::int32_t GetEllipsisQuality() const override { return EllipsisQuality; }
	std::int32_t GetLexemeQuality() const override { return LexemeQuality; }
	// False when the position has no quality of this kind, and then the argument is not changed.
	bool GetNeighboursQuality(int position, std::int32_t& quality) const override
	{
		return FindQualityByNumber(NeighboursQualities, position, quality);
	}
	bool GetPunctuationQuality(int position, std::int32_t& quality) const override
	{
		return FindQualityByNumber(PunctuationQualities, position, quality);
	}
};

// ---- The debug log

void WriteGenericConstituentToXml(CXmlLog& log, const SembraEngine::IGenericConstituent& constituent,
                                  const CSemanticDictionary& dictionary);
// Writes the constituent with its filled slots, but children only as links to their own nodes, so
// each one must be written by a call of its own.
void WriteIntermediateConstituentXml(CXmlLog& log, const SembraEngine::IIntermediateConstituent& constituent,
                                     const CSemanticDictionary& dictionary);
void WriteMatchedEllipsisTemplateConstituentToXml(CXmlLog& log,
                                                  const SembraEngine::IMatchedEllipsisTemplateConstituent& constituent,
                                                  const CSemanticDictionary& dictionary);
// The constituents on both sides are only links here; the function above writes the nodes that
// they lead to.
void WriteMatchedEllipsisTemplateToXml(CXmlLog& log, const SembraEngine::IMatchedEllipsisTemplate& matched,
                                       const CSemanticDictionary& dictionary);

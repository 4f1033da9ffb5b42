#pragma once

#include "modules/text/Anchors.h"
#include "modules/text/BlockStructure.h"
#include "modules/text/TextDocument.h"
#include "modules/text/TextRuns.h"

#include <deque>

namespace Text {

class CLoadedObjects;
class CStoredObjects;

struct CAttributeValue {
	CPtr<IObject> Object;
	int Number = 0;

	explicit operator bool() const { return Object || Number != 0; }
	bool operator==(const CAttributeValue&) const = default;
};

// The values that one attribute has in a text.
struct CAttributeLayer {
	const std::u16string& Name;
	CTextRuns<CAttributeValue> Values;
};

// A numbered place that a parallel document knows again. It stays with its character, like a position.
struct CMark {
	int Place = 0;
	int Number = 0;
};

// Text, blocks, styles, attributes and marks lie in arrays of their own, sorted by their places; an edit moves the gap
// of each array to where it happens and changes nothing else. An edit is made as a whole or not at all: either there is
// room for all of it before it begins (makeRoom), or it is taken back when it fails (Edit.h). Whoever looks at the
// document from outside does it through the small objects of Views.h. What is named by an interface takes positions,
// everything else takes offsets.
class CDocument : public ITextDocument {
public:
	CDocument() = default;

	const CBlockStructure& Blocks() const { return blocks; }
	CBlockStructure& Blocks() { return blocks; }
	CAnchors& Anchors() const { return anchors; }
	const std::u16string& InternName(std::u16string_view name);
	int GetOffset(const ITextPosition& position) const; // an internal error for positions of other documents
	CPtr<IBlock> MakeBlock(const CBlockStructure::CBlock& block) const;
	std::u16string GetText(int begin, int end) const;

	int ReplaceText(int begin, int end, std::u16string_view newText); // answers where it ends
	// Whole paragraphs, each with its separator in the text. The new ones have their places in the new text.
	void InsertParagraphs(int paragraph, std::span<CBlockStructure::CParagraph> newParagraphs,
	                      std::u16string_view newText);
	void RemoveParagraphs(int first, int end);

	// Copies from another document; an attribute is duplicated once, however often it stands there. To copy a block is
	// a part of an edit.
	void CopyText(const CDocument& source, int sourceBegin, int sourceEnd, int begin, int end);
	CBlockStructure::CBlock CopyBlock(const CDocument& source, const CBlockStructure::CBlock& block,
	                                  const CPtr<CBlockNode>& parent, int paragraph);
	void CopyAll(const CDocument& source);

	CPlacedArray<CMark>& Sections() { return sections; }
	CPlacedArray<CMark>& AlignmentPoints() { return alignmentPoints; }
	static void AddMark(CPlacedArray<CMark>& marks, CMark mark);

	// Documents that are stored together share their objects.
	void Store(CArchive& archive, CStoredObjects& objects) const;
	void Load(CArchive& archive, CLoadedObjects& objects);

	// IObject, IAttributeHolder
	void Serialize(CArchive& archive) override;
	CPtr<IObject> GetAttribute(std::u16string_view name) const override { return attributes.Get(name); }
	void SetAttribute(std::u16string_view name, const CPtr<IObject>& attribute) override;

	// ITextDocument
	CPtr<IBlock> GetRootBlock() const override { return getTree(0); }
	int GetFurtherBlockTreeCount() const override { return static_cast<int>(blocks.GetTrees().size()) - 1; }
	CPtr<IBlock> GetFurtherBlockTree(int index) const override { return getTree(index + 1); }
	CPtr<IBlock> AddFurtherBlockTree() override;

	int GetLength() const override { return text.Count(); }
	CPtr<ITextPosition> GetPosition(int offset) const override;
	CPtr<ITextRange> GetRange(const ITextPosition& begin, const ITextPosition& end) const override;

	CUnicodeString GetPlainText(const ITextPosition& begin, const ITextPosition& end) const override;
	char16_t GetCharacter(const ITextPosition& position) const override;
	std::u16string_view GetPiece(int begin, int end) const override;
	CPtr<ITextPosition> FindCharacter(const CUnicodeSet& characters, const ITextPosition& from,
	                                  int maximumDistance) const override;
	CPtr<ITextRange> FindText(std::u16string_view wanted, const ITextPosition& from) const override;

	CPtr<ITextPosition> ReplaceText(const ITextPosition& begin, const ITextPosition& end,
	                                std::u16string_view newText) override;
	CPtr<ITextPosition> ReplaceText(const ITextPosition& begin, const ITextPosition& end,
	                                std::span<const CTargetTextSegment> segments) override;

	const CTextStyle& GetStyle(const ITextPosition& position) const override;
	void SetStyle(const CTextStyle& style, const ITextPosition& begin, const ITextPosition& end) override;
	CPtr<ITextPosition> FindStyleBoundary(const ITextPosition& from) const override;

	void SetRangeAttribute(std::u16string_view name, const CPtr<IObject>& attribute, const ITextPosition& begin,
	                       const ITextPosition& end) override;
	void SetIntegerAttribute(std::u16string_view name, int value, const ITextPosition& begin,
	                         const ITextPosition& end) override;
	CPtr<IObject> GetRangeAttribute(std::u16string_view name, const ITextPosition& position) const override;
	int GetIntegerAttribute(std::u16string_view name, const ITextPosition& position) const override;
	CPtr<ITextRange> FindAttribute(std::u16string_view name, const ITextPosition& from,
	                               const IObject* attribute) const override;
	CArray<CAttributeOccurrence> GetOccurrences(std::u16string_view name, const ITextPosition& begin,
	                                            const ITextPosition& end) const override;

private:
	using CStyleRuns = CTextRuns<const CTextStyle*>; // none is the plain style
	class CAttributeCopies;
	using CNodeCopies = std::unordered_map<const CBlockNode*, CPtr<CBlockNode>>;

	CGapArray<char16_t> text;
	CBlockStructure blocks;
	std::set<CTextStyle> styles;
	CStyleRuns styleRuns;
	std::set<std::u16string, std::less<>> names;
	std::deque<CAttributeLayer> layers;
	CAttributeList attributes;
	CPlacedArray<CMark> sections;
	CPlacedArray<CMark> alignmentPoints;
	mutable CAnchors anchors;

	std::pair<int, int> getOffsets(const ITextPosition& begin, const ITextPosition& end) const; // of a stretch
	CPtr<IBlock> getTree(int index) const;
	CPtr<ITextRange> makeRange(int begin, int end) const;
	const CAttributeLayer* findLayer(std::u16string_view name) const;
	CTextRuns<CAttributeValue>& getLayer(std::u16string_view name);
	const CAttributeValue& getValue(std::u16string_view name, const ITextPosition& position) const;
	void setValue(std::u16string_view name, CAttributeValue value, const ITextPosition& begin,
	              const ITextPosition& end);
	const CTextStyle* internStyle(const CTextStyle& style);

	void makeRoom(int growth, std::size_t newParagraphCount);
	void replaceCharacters(int begin, int end, std::u16string_view newText, bool areBlocks);
	void exchangeText(int begin, int end, std::u16string_view newText, bool areBlocks);
	void fitToText(int begin, int end, int newLength, const CTextStyle* style, bool areBlocks);
	int appendText(std::u16string_view newText);
	void clear();

	void copyFormatting(const CDocument& source, int sourceBegin, int sourceEnd, int begin, CAttributeCopies& copies);
	void copyAttributes(const CAttributeList& source, CAttributeList& target, CAttributeCopies& copies);
	void renewAttributes(const CAttributeList& source, CAttributeList& target, CAttributeCopies& copies);
	CPtr<CBlockNode> copyNode(const CPtr<CBlockNode>& source, CNodeCopies& nodes, CAttributeCopies& copies);
	void copyParagraphs(const CDocument& source, int first, int end, int paragraph, CNodeCopies& nodes, bool areBlocks);

	void load(CArchive& archive, CLoadedObjects& objects);
};

} // namespace Text

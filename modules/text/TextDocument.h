#pragma once

#include "base/Base.h"
#include "base/ObjectCopies.h"

// Documents: text in blocks, with styles, and with attributes that say something about stretches of it. A host makes
// one, fills it and hands it to the engine:
//     const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
//     document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
//
// The text is a row of paragraphs, each of which ends with a ParagraphSeparator of its own. So every position stands
// for one character, offsets count positions, no block is empty, and where one block ends the next one begins. A
// document may be read by several threads at once while nobody changes it.
namespace Text {

class IBlock;
class ITextDocument;

inline constexpr char16_t ParagraphSeparator = u'\u2029';

// Something that is attached to text or to a block. Documents share such objects: the same one at two places, of two
// documents too, says that these belong together.
class ITextAttribute : public virtual IObject {
public:
	// What a copy of the text gets; none where the attribute speaks of its own place only.
	virtual CPtr<ITextAttribute> Duplicate() const
	{
		CPtr<ITextAttribute> copy = QueryInterface<ITextAttribute>(DuplicateObject(*this));
		Verify(static_cast<bool>(copy), "the copy of a text attribute is none");
		return copy;
	}
	virtual bool Equals(const ITextAttribute& other) const { return AreEqualObjects(*this, other); }
};

// What is known about a document as a whole: its attribute u"Sembra.TextIE.MetadataInfo".
class IMetadataInfo : public ITextAttribute {
public:
	virtual std::optional<CUnicodeString> FindValue(std::u16string_view key) const = 0;
	virtual void SetValue(std::u16string_view key, std::u16string_view value) = 0;
};

// A place in a document, just before the character that it denotes. It stays with its character while the document is
// edited. Only text that is inserted right there comes behind it; blocks that are inserted there come before it.
class ITextPosition : public virtual IObject {
public:
	virtual ITextDocument& GetDocument() const = 0;
	virtual int GetOffset() const = 0;         // characters from the begin of the document
	virtual CPtr<IBlock> GetBlock() const = 0; // the innermost one; the last one at the end of the document
	virtual CPtr<ITextPosition> Clone() const = 0;
	virtual void Assign(const ITextPosition& other) = 0; // of the same document
	virtual int MoveBy(int count) = 0;                   // back when negative; how far there was text to go
	virtual bool IsAtBegin() const = 0;
	virtual bool IsAtEnd() const = 0;

	// These are asked of two positions in one document.
	bool Equals(const ITextPosition& other) const { return GetOffset() == other.GetOffset(); }
	int Compare(const ITextPosition& other) const { return GetOffset() - other.GetOffset(); } // negative: before it
	int GetDistanceTo(const ITextPosition& other) const { return other.GetOffset() - GetOffset(); }
};

// A stretch of text. It keeps denoting the same text while the document is edited: what is inserted at its ends stays
// outside, what replaces all of it is inside.
class ITextRange : public virtual IObject {
public:
	virtual CPtr<ITextPosition> GetBegin() const = 0;
	virtual CPtr<ITextPosition> GetEnd() const = 0; // behind the last character
	virtual bool IsEmpty() const = 0;
	virtual bool Contains(const ITextPosition& position) const = 0;
	virtual CPtr<ITextRange> Clone() const = 0;
};

class IAttributeHolder : public virtual IObject {
public:
	virtual CPtr<IObject> GetAttribute(std::u16string_view name) const = 0;                  // or none
	virtual void SetAttribute(std::u16string_view name, const CPtr<IObject>& attribute) = 0; // none removes it
};

// A part of a document's structure. A block answers IParagraph, ITable or ITableCell when it is one; the others hold
// the blocks of a tree. An object is one way to look at a block: ask IsSameBlock, never compare pointers.
class IBlock : public IAttributeHolder {
public:
	virtual ITextDocument& GetDocument() const = 0;
	virtual CPtr<ITextRange> GetRange() const = 0; // with the separator of the last paragraph
	virtual bool IsSameBlock(const IBlock& other) const = 0;

	// Each answers none where there is none.
	virtual CPtr<IBlock> GetParent() const = 0;
	virtual CPtr<IBlock> GetPreviousSibling() const = 0;
	virtual CPtr<IBlock> GetNextSibling() const = 0;
	virtual CPtr<IBlock> GetFirstChild() const = 0;
	virtual CPtr<IBlock> GetLastChild() const = 0;

	// Puts a new paragraph (u"Sembra.Text.Paragraph") or table (u"Sembra.Text.Table") behind one of the children, or
	// before all of them.
	virtual void InsertChild(IBlock& newBlock, const IBlock* previousChild) = 0;
	void AppendChild(IBlock& newBlock) { InsertChild(newBlock, GetLastChild().Get()); }
	// With its text. Only the root of a document may lose its last child.
	virtual void RemoveChild(const IBlock& child) = 0;
};

// Blocks are compared by IsSameBlock; this makes the mistake an error of the compiler.
bool operator==(const CPtr<IBlock>&, const CPtr<IBlock>&) = delete;

class IParagraph : public virtual IBlock {};

class ITable : public virtual IBlock {
public:
	// For a table that is not in a document yet; its cells will have a paragraph each.
	virtual void SetSize(int columnCount, int rowCount) = 0;
};

class ITableCell : public virtual IBlock {
public:
	virtual int GetColumn() const = 0;
	virtual int GetRow() const = 0;
};

// How characters look.
enum TTextStyleFlags : std::uint32_t {
	TSF_Bold = 0x1,
	TSF_Italic = 0x2,
	TSF_Underlined = 0x4,
	TSF_StruckOut = 0x8,
	TSF_Superscript = 0x10,
	TSF_Subscript = 0x20
};
struct CTextFont {
	std::u16string Name;
	int Size = 0;  // in twentieths of a point
	int Scale = 0; // in percent of the usual width

	auto operator<=>(const CTextFont&) const = default;
};
struct CTextColors {
	int Text = 0;
	int Background = 0xFFFFFF;

	auto operator<=>(const CTextColors&) const = default;
};
struct CTextStyle {
	std::uint32_t Flags = 0;
	CTextColors Colors = {};
	CTextFont Font = {};

	auto operator<=>(const CTextStyle&) const = default;
};

// What an attribute says over a stretch of text: an object or a number.
struct CAttributeOccurrence {
	int Begin; // offsets in the document
	int End;
	CPtr<IObject> Object;
	int Number;
};

// A part of a translation that takes the place of its source text.
struct CTargetTextSegment {
	int SourceFrom = -1; // which part of the replaced text it stands for; -1 for none
	int SourceTo = -1;
	bool ShouldCopyText = false; // that part itself stays, with its styles and attributes
	CUnicodeString Text;         // otherwise this comes, in the style of that part
};

class ITextDocument : public IAttributeHolder {
public:
	// Blocks. Beside the main text there may be further trees, such as notes; their text follows the main text.
	virtual CPtr<IBlock> GetRootBlock() const = 0;
	virtual int GetFurtherBlockTreeCount() const = 0;
	virtual CPtr<IBlock> GetFurtherBlockTree(int index) const = 0;
	virtual CPtr<IBlock> AddFurtherBlockTree() = 0; // with one empty paragraph

	// Places.
	virtual int GetLength() const = 0;
	virtual CPtr<ITextPosition> GetPosition(int offset) const = 0;
	CPtr<ITextPosition> GetBegin() const { return GetPosition(0); }
	CPtr<ITextPosition> GetEnd() const { return GetPosition(GetLength()); }
	virtual CPtr<ITextRange> GetRange(const ITextPosition& begin, const ITextPosition& end) const = 0;

	// Text.
	virtual CUnicodeString GetPlainText(const ITextPosition& begin, const ITextPosition& end) const = 0;
	virtual char16_t GetCharacter(const ITextPosition& position) const = 0;
	// Reads without a copy: the text between two offsets, or only the first part of it, where an edit has left the text
	// in two pieces. The view holds until the next edit.
	virtual std::u16string_view GetPiece(int begin, int end) const = 0;
	// The next character of the set, looking at so many characters; otherwise the place where the search ended.
	virtual CPtr<ITextPosition> FindCharacter(const CUnicodeSet& characters, const ITextPosition& from,
	                                          int maximumDistance) const = 0;
	virtual CPtr<ITextRange> FindText(std::u16string_view text, const ITextPosition& from) const = 0; // or none

	// Edits; each answers the position behind the new text. A separator in the new text ends a paragraph, and the
	// removal of one joins two, but the blocks of a table stay whatever text is replaced. Text that comes to the very
	// end forms new paragraphs. New text goes on in the style of what it replaces or follows, and belongs to an
	// attribute when it comes into the midst of it.
	virtual CPtr<ITextPosition> ReplaceText(const ITextPosition& begin, const ITextPosition& end,
	                                        std::u16string_view text) = 0;
	virtual CPtr<ITextPosition> ReplaceText(const ITextPosition& begin, const ITextPosition& end,
	                                        std::span<const CTargetTextSegment> segments) = 0;
	CPtr<ITextPosition> SplitBlock(const ITextPosition& position)
	{
		return ReplaceText(position, position, std::u16string_view(&ParagraphSeparator, 1));
	}

	// Styles.
	virtual const CTextStyle& GetStyle(const ITextPosition& position) const = 0; // lives as long as the document
	virtual void SetStyle(const CTextStyle& style, const ITextPosition& begin, const ITextPosition& end) = 0;
	// The next place behind the position where another style begins, or the end of the document.
	virtual CPtr<ITextPosition> FindStyleBoundary(const ITextPosition& from) const = 0;

	// Attributes of stretches of text. A character has one value for each name, an object or a number; no object and 0
	// mean none. Neighbours with the same value are one occurrence.
	virtual void SetRangeAttribute(std::u16string_view name, const CPtr<IObject>& attribute, const ITextPosition& begin,
	                               const ITextPosition& end) = 0;
	virtual void SetIntegerAttribute(std::u16string_view name, int value, const ITextPosition& begin,
	                                 const ITextPosition& end) = 0;
	virtual CPtr<IObject> GetRangeAttribute(std::u16string_view name, const ITextPosition& position) const = 0;
	virtual int GetIntegerAttribute(std::u16string_view name, const ITextPosition& position) const = 0;
	// The occurrence that covers the position or, failing that, the next one; or none. With an object: of this one.
	virtual CPtr<ITextRange> FindAttribute(std::u16string_view name, const ITextPosition& from,
	                                       const IObject* attribute = nullptr) const = 0;
	// All occurrences between two places, cut off there.
	virtual CArray<CAttributeOccurrence> GetOccurrences(std::u16string_view name, const ITextPosition& begin,
	                                                    const ITextPosition& end) const = 0;
};

enum TDocumentSide { DS_Source = 0, DS_Target = 1 };

struct CAlignmentPoint {
	CPtr<ITextPosition> Source;
	CPtr<ITextPosition> Target;
};

// A text and its translation (u"Sembra.Text.ParallelDocument"). Both are cut into the same sections, which are
// numbered; a section may have points that belong together. Copies carry styles, and attributes as far as these let
// themselves be duplicated.
class IParallelDocument : public virtual IObject {
public:
	virtual CPtr<ITextDocument> GetDocument(TDocumentSide side) const = 0;
	virtual void SetDocument(TDocumentSide side, const CPtr<ITextDocument>& document) = 0;
	virtual void RenewTarget() = 0; // makes it a copy of the source

	// Numbers say which section it is, and not how many come before it.
	virtual int GetSection(TDocumentSide side, const ITextPosition& position) const = 0;
	virtual int GetFirstSection() const = 0;
	virtual int GetLastSection() const = 0;
	virtual int BeginSection(const ITextPosition& source, const ITextPosition& target) = 0; // cuts a section in two
	virtual void JoinSections(int first, int last) = 0;                                     // and all between them
	virtual CArray<CAlignmentPoint> GetAlignmentPoints(int section) const = 0;
	virtual bool HasAlignmentPoint(const ITextPosition& source) const = 0;
	virtual void AddAlignmentPoint(const ITextPosition& source, const ITextPosition& target) = 0;

	// Puts a copy of the source text in place of the target range's text.
	virtual void CopyText(const ITextRange& source, const ITextRange& target) = 0;
	// Puts a copy of the source block behind a child of the target parent, or before all; answers the copy.
	virtual CPtr<IBlock> CopyBlock(const IBlock& source, IBlock& targetParent, const IBlock* previousChild) = 0;

	// Edits both documents. If the function throws, they are what they were before.
	virtual void EditAsWhole(const std::function<void()>& edits) = 0;
};

} // namespace Text

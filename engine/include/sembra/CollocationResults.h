#pragma once

#include "base/Base.h"

namespace SembraEngine {

// Identifiers in these results are those of the dictionary tool, which survive recompilation; -1 for none.

enum class TExpressionKind : std::int32_t { Collocation = -1, Idiom = 1, Term = 3 };

// An expression of the dictionary that a phrase is.
struct CFoundCollocation {
	std::int32_t ObjectType; // what it is to the dictionary tool
	std::int32_t TarvikId;
	TExpressionKind Kind;
	std::int32_t ClassTarvikId; // the first meaning that its main word may have
	CUnicodeString Name;
};

// A word whose meaning the dictionary marks as special.
struct CSpecialWord {
	std::int32_t ClassTarvikId;
	CUnicodeString Text;
};

struct CLexicalVariantInfo {
	std::int32_t ClassTarvikId;
	std::int32_t LexemeTarvikId = -1;
	CUnicodeString ClassName;
	CUnicodeString LexemeName;
	bool IsSpecial = false;
};

// The values that a word may have in a category which the dictionary finds worth telling.
struct CGrammarDescriptionInfo {
	std::int32_t ValueTarvikId = -1; // the value that the dictionary has for the place
	CUnicodeString Text;
	CArray<std::int32_t> GrammemeTarvikIds;
	bool IsCategoryAbsent = false; // such words don't have the category
};

// One place in a phrase and the words that stand there. It comes from a template of the dictionary or, where none has
// the shape of the phrase, from its tree: then what only a template can tell is -1, empty or false.
class ICollocationTemplateItemMatch : public virtual IObject {
public:
	virtual std::uint16_t GetLanguage() const = 0;
	virtual CUnicodeString GetText() const = 0;
	virtual int GetLexicalVariantCount() const = 0;
	virtual const CLexicalVariantInfo& GetLexicalVariant(int index) const = 0;
	virtual int GetChildCount() const = 0;
	virtual const ICollocationTemplateItemMatch& GetChild(int index) const = 0;
	// Positions in the text, without its markup: of the word with all that belongs to it, and of the word; -1 when no
	// word stands there.
	virtual int GetTextBegin() const = 0;
	virtual int GetTextEnd() const = 0;
	virtual int GetCoreBegin() const = 0;
	virtual int GetCoreEnd() const = 0;
	virtual bool IsRoot() const = 0;

	virtual std::int32_t GetTemplateTarvikId() const = 0;
	virtual std::int32_t GetTemplateObjectId() const = 0;
	virtual CUnicodeString GetTemplateName() const = 0;
	virtual CUnicodeString GetTemplateExpressionText() const = 0; // what it asks of the word
	// These mean something to the dictionary tool alone.
	virtual std::int32_t GetTemplateValue28() const = 0;
	virtual std::int32_t GetTemplateValue30() const = 0;
	virtual std::int32_t GetTemplateValue32() const = 0;
	virtual bool GetTemplateFlag7() const = 0;

	// Items that belong together in a text and its translation have the same name, if they come in the same order.
	virtual CUnicodeString GetVariableName() const = 0;
	virtual std::int32_t GetSurfaceSlotTarvikId() const = 0;
	virtual std::int32_t GetSemanticSlotTarvikId() const = 0;
	virtual bool AllowsFreeChildren() const = 0;
	virtual int GetGrammarDescriptionCount() const = 0;
	virtual const CGrammarDescriptionInfo& GetGrammarDescription(int index) const = 0;
	virtual bool HasDesignatedGrammemeMismatch() const = 0; // the capitals of the word are not the usual ones
	virtual bool HasReferencedItem() const = 0;
	virtual CUnicodeString GetReferencedItemName() const = 0; // "this" for the root
	// It is coordinated with the item before it, and with the next one.
	virtual bool FollowsPrevious() const = 0;
	virtual bool IsLinkedToNext() const = 0;
};

// What is known of one text. What it returns lives as long as the result.
class ISingleCollocationAnalysisResult : public virtual IObject {
public:
	virtual const CUnicodeString& GetText() const = 0;       // as it was passed
	virtual const CUnicodeString& GetHeadLexeme() const = 0; // of its main word; may be empty
	virtual bool IsCorrectlyAnalysed() const = 0;
	virtual std::span<const CFoundCollocation> GetCollocations() const = 0;
	virtual std::span<const CSpecialWord> GetSpecialWords() const = 0;
	// The roots: of each template that the text has the shape of, or else of its trees.
	virtual int GetTemplateItemMatchCount() const = 0;
	virtual const ICollocationTemplateItemMatch& GetTemplateItemMatch(int index) const = 0;
};

class ICollocationAnalysisResult : public virtual IObject {
public:
	virtual const ISingleCollocationAnalysisResult& GetSourceResult() const = 0;
	// Of the translations, in their order. One that has nothing in common with the text may be missing.
	virtual int GetParallelResultCount() const = 0;
	virtual const ISingleCollocationAnalysisResult& GetParallelResult(int index) const = 0;
};

} // namespace SembraEngine

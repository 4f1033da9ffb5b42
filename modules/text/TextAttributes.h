#pragma once

#include "modules/text/TextDocument.h"

// What hosts tell the engine about stretches of a text, and what the engine leaves there. Each attribute is created by
// the name under which it is set on a document:
//     const auto name = CreateObject<TextAttributes::IProperNameInText>(TextAttributes::ProperNameInText);
namespace TextAttributes {

// By hosts, for the engine. Where nothing is said about the object, any value marks the text; the number 1 will do.
inline constexpr std::u16string_view ForbiddenClassRule = u"Sembra.Engine.ForbiddenClassRule"; // ITextRuleWithClassId
inline constexpr std::u16string_view ExactClassRule = u"Sembra.Engine.ExactClassRule";         // ITextRuleWithClassId
inline constexpr std::u16string_view ExactSemanticSlotRule = u"Sembra.Engine.ExactSemanticSlotRule"; // of the same name
inline constexpr std::u16string_view FixedParentRule = u"Sembra.Engine.FixedParentRule";             // of the same name
inline constexpr std::u16string_view LabeledWord = u"Sembra.Engine.LabeledWord";                     // of the same name
inline constexpr std::u16string_view LabeledPronounWord = u"Sembra.Engine.LabeledPronounWord";       // of the same name
inline constexpr std::u16string_view SyntaxPronounWord = u"Sembra.Engine.SyntaxPronounWord";         // of the same name
inline constexpr std::u16string_view FixedMarkedCore = u"Sembra.Engine.FixedMarkedCore";
inline constexpr std::u16string_view InvisibleText = u"Sembra.Engine.InvisibleTextAttribute";
inline constexpr std::u16string_view UntranslatableText = u"Sembra.Engine.UntranslatableTextAttribute";
inline constexpr std::u16string_view TransliterateText = u"Sembra.Engine.TransliterateTextAttribute";
inline constexpr std::u16string_view Link = u"Sembra.Text.HREF";
inline constexpr std::u16string_view SymbolVariants = u"SymbolVariant"; // ISymbolVariants
inline constexpr std::u16string_view PossibleEnumeration = u"TextTools_PossibleEnumeration";
// Of a document as a whole.
inline constexpr std::u16string_view PreferredClassList = u"Sembra.Engine.PreferredClassList"; // IPreferredClassesList
inline constexpr std::u16string_view MetadataInfo = u"Sembra.TextIE.MetadataInfo";             // Text::IMetadataInfo

// By the engine. A copy of the text does not get them.
inline constexpr std::u16string_view ProperNameInText = u"Sembra.Engine.ProperNameInText";        // nobody sets it yet
inline constexpr std::u16string_view SentenceInText = u"Sembra.Engine.SentenceInText";            // of the same name
inline constexpr std::u16string_view WordInParallelText = u"Sembra.Engine.WordInParallelText";    // of the same name
inline constexpr std::u16string_view UnknownWordInText = u"Sembra.Engine.UnknownWordInText";      // of the same name
inline constexpr std::u16string_view UserTranslation = u"Sembra.Engine.UserTranslationAttribute"; // a number
inline constexpr std::u16string_view LastSentenceId = u"LastSentenceIdAttribute";                 // a number

// Classes and semantic slots go by the numbers of the dictionary tool, which stay the same from version to version.

class ITextRuleWithClassId : public Text::ITextAttribute {
public:
	virtual int GetLanguage() const = 0;
	virtual std::span<const int> GetClassIds() const = 0;
	virtual void SetClassIds(int language, std::span<const int> classIds) = 0;
};

// Classes that are likely in the whole document.
class IPreferredClassesList : public ITextRuleWithClassId {};

class IExactSemanticSlotRule : public Text::ITextAttribute {
public:
	virtual int GetLanguage() const = 0;
	virtual int GetSemanticSlotId() const = 0;
	virtual void SetSemanticSlotId(int language, int semanticSlotId) = 0;
};

// The word depends on the word between two offsets in the document.
class IFixedParentRule : public Text::ITextAttribute {
public:
	virtual int GetParentBegin() const = 0;
	virtual int GetParentEnd() const = 0;
	virtual void SetParent(int begin, int end) = 0;
};

class ILabel : public Text::ITextAttribute {
public:
	virtual std::u16string_view GetLabel() const = 0;
	virtual void SetLabel(std::u16string_view label) = 0;
};
class ILabeledWord : public ILabel {};
class ILabeledPronounWord : public ILabel {}; // stands for the word with this label
class ISyntaxPronounWord : public ILabel {};  // likewise, as the syntax has it

// Other ways to read what a scanner saw.
class ISymbolVariants : public Text::ITextAttribute {
public:
	virtual std::span<const std::u16string> GetVariants() const = 0;
	virtual void AddVariant(std::u16string_view text) = 0;
};

class IProperNameInText : public Text::ITextAttribute {
public:
	virtual std::u16string_view GetName() const = 0;
	virtual void SetName(std::u16string_view name) = 0;
};

class IUnknownWordInText : public Text::ITextAttribute {
public:
	virtual std::uint32_t GetWordHash() const = 0;
	virtual void SetWordHash(std::uint32_t hash) = 0;
};

// What a user may choose for a word of a translation.
enum TWordChoiceKind { WCK_Variant = 1, WCK_DoNotTranslate = 2, WCK_Transliterate = 3 };
struct CWordChoice {
	TWordChoiceKind Kind = WCK_Variant;
	int ClassId = -1; // of the source word in this sense
	std::u16string ClassName;
	std::u16string Text;
};
struct CTranslatedWord {
	int Language = 0;
	std::u16string SourceText;
	std::u16string Transliteration;
	std::u16string SourceLemma;
	int SourcePartOfSpeech = 0;
};

// Links a word to its translation: the same object stands in both texts.
class IWordInParallelText : public Text::ITextAttribute {
public:
	virtual void AddVariant(int classId, std::u16string_view className, std::u16string_view text) = 0;
	virtual void SetWord(CTranslatedWord word) = 0;
	virtual const CTranslatedWord& GetWord() const = 0;

	// The variants in their order; behind them the source text as it is and, if there is one, its transliteration.
	virtual int GetChoiceCount() const = 0;
	virtual CWordChoice GetChoice(int number) const = 0; // from 1
	// What the user chose: 0 before that. A chosen word is marked: its sentence must be translated again.
	virtual int GetCurrentChoice() const = 0;
	virtual void Choose(int number) = 0;
	bool IsMarked() const { return GetCurrentChoice() != 0; }
	// The class of the first variant; -1 when there is none.
	virtual int GetFirstClassId() const = 0;
};

struct CSentenceFlags {
	bool IsTranslatedCorrectly = false;
	bool HasAnalysisError = false;
	bool HasSynthesisError = false;
	// From a translation memory: never yet, since no translation is taken from one.
	bool IsTMTranslation = false;
	bool IsExactTMTranslation = false;
	bool IsAlternativeTranslation = false;
	bool IsWrittenByUpdate = false;
};

// Links a sentence to its translation, and tells later whether either of them was changed.
class ISentenceInText : public Text::ITextAttribute {
public:
	virtual void SetSentence(int id, int wordCount, std::u16string_view tmBaseName) = 0;
	virtual int GetId() const = 0;
	virtual int GetWordCount() const = 0;
	virtual std::u16string_view GetTMBaseName() const = 0; // where the translation is from: empty so far
	virtual CSentenceFlags& Flags() = 0;
	virtual const CSentenceFlags& Flags() const = 0;
	// Sentences that must be translated again when this one is.
	virtual std::span<const int> GetLinkedSentenceIds() const = 0;
	virtual void AddLinkedSentenceId(int id) = 0;

	// Remembers the text between two positions, and tells whether a text is still the one remembered.
	virtual void SetText(Text::TDocumentSide side, const Text::ITextPosition& begin,
	                     const Text::ITextPosition& end) = 0;
	virtual bool HasText(Text::TDocumentSide side, const Text::ITextPosition& begin,
	                     const Text::ITextPosition& end) const = 0;
};

// An attribute as what its name says it is; anything else, or none, is an internal error.
template <class TInterface>
TInterface& As(const CPtr<IObject>& attribute)
{
	auto* const result = dynamic_cast<TInterface*>(attribute.Get());
	Verify(result != nullptr, "a text attribute that is not what its name says");
	return *result;
}

} // namespace TextAttributes

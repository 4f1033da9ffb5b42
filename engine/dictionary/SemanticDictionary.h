#pragma once

#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary/file/TarvikIds.h"
#include "dictionary/file/UserDictionary.h"
#include "dictionary/words/Semantemes.h"

class CBracketedConstruction;
class CCollocationItemTemplate;
class CCollocationSource;
class CConjunctionRule;
class CConversionRule;
class CEllipsisTemplate;
class CGrammarCategory;
class CGrammeme;
class CNextWordRule;
class CPragmaticClass;
class CPunctuator;
class CReferentialControlRule;
class CRegularExpression;
class CSemanticClass;
class CSemanticSlotClassInfo;
class CSemanticSlotInfo;
class CSurfaceSlot;
class CSurfaceSlotClassInfo;
class CSurfaceSlotInstance;
class CSurfaceSlotInvariant;
class CSyntParadigm;

// One loaded dictionary of a language, with the user dictionary that may lie over it. All engines of the process share
// it. Once loaded it never changes, so any thread may ask it anything.
class CSemanticDictionary : public CTarvikIds {
public:
	explicit CSemanticDictionary(std::u16string_view path);
	~CSemanticDictionary();
	CSemanticDictionary(const CSemanticDictionary&) = delete;
	CSemanticDictionary& operator=(const CSemanticDictionary&) = delete;

	// The dictionary that a record belongs to.
	static const CSemanticDictionary& Of(const void* record)
	{
		return *ISenseStore::f_FindMemoryManagerByPtr(record)->Dictionary();
	}

	// To be done before anybody else knows the dictionary. The user dictionary's tables of classes and lexemes take the
	// place of the main ones; other look-ups ask it where the main dictionary has no answer.
	void AttachUserDictionary(std::u16string_view path);
	const CUserDictionary& UserDictionary() const { return userDictionary; }

	// Engines hold references that the registry of loaded dictionaries gives out. The last one takes the dictionary
	// with it.
	void AddRef() const noexcept { Registration.ReferenceCount.fetch_add(1, std::memory_order_relaxed); }
	void Release() const noexcept;

	// Kept by the registry.
	struct CRegistration {
		std::atomic<int> ReferenceCount = 0;
		std::atomic<bool> IsRegistered = false;
	};
	mutable CRegistration Registration;

	const CMainHeader& Header() const { return *header; }
	std::uint16_t GetLanguage() const { return header->Language; }
	std::u16string_view GetIdentityString() const { return GetHeaderText(header->Identity); }
	bool HasDebugInformation() const { return header->HasDebugInformation != 0; }
	bool HasBaseVersionChangeLists() const { return header->HasBaseVersionChangeLists != 0; }
	CDictionaryMemoryManager& MemoryManager() { return memoryManager; }
	const CDictionaryMemoryManager& MemoryManager() const { return memoryManager; }
	// Knows nothing in a dictionary that was compiled without.
	const CDictionaryDebugInfo& GetDebugInfo() const;

	// The characters that separate words.
	const CUnicodeSet& SeparatorCharacters() const { return separators; }
	auto& PreresolvedObjects() const
	{
		return list<void>(header->HasNativeCode != 0 ? header->PreresolvedObjects : NoObjectId);
	}

	// Reads every page once, so that later questions don't wait for the disk.
	void TouchMemory() const;

	// Objects by number. A table that the dictionary lacks is empty.
	const CObjectList<CSemanticClass>& Classes() const { return *classes; }
	const CObjectList<CLexeme>& Lexemes() const { return *lexemes; }
	const CSemanticClass* GetClass(std::int32_t number) const
	{
		return number == UndefinedClass ? nullptr : (*classes)[number];
	}
	const CLexeme* GetLexeme(std::int32_t number) const
	{
		return number == UndefinedLexeme ? nullptr : (*lexemes)[number];
	}
	auto& GrammarCategories() const { return list<CGrammarCategory>(header->GrammarCategories); }
	auto& Grammemes() const { return list<CGrammeme>(header->Grammemes); }
	auto& SemantemeCategories() const { return list<CSemantemeCategory>(header->SemantemeCategories); }
	auto& Semantemes() const { return list<CSemanteme>(header->Semantemes); }
	auto& Punctuators() const { return list<CPunctuator>(header->Punctuators); }
	auto& PragmaticClasses() const { return list<CPragmaticClass>(header->PragmaticClasses); }
	auto& SyntParadigms() const { return list<CSyntParadigm>(header->SyntParadigms); }
	auto& SemanticSlots() const { return list<CSemanticSlotInfo>(header->SemanticSlots); }
	auto& SemanticSlotClasses() const { return list<CSemanticSlotClassInfo>(header->SemanticSlotClasses); }
	auto& SurfaceSlots() const { return list<CSurfaceSlot>(header->SurfaceSlots); }
	auto& SurfaceSlotClasses() const { return list<CSurfaceSlotClassInfo>(header->SurfaceSlotClasses); }
	auto& SurfaceSlotInvariants() const { return list<CSurfaceSlotInvariant>(header->SurfaceSlotInvariants); }
	auto& BracketedConstructions() const { return list<CBracketedConstruction>(header->BracketedConstructions); }
	auto& ConjunctionRules() const { return list<CConjunctionRule>(header->ConjunctionRules); }
	auto& EllipsisTemplates() const { return list<CEllipsisTemplate>(header->EllipsisTemplates); }
	auto& ReferentialControlRules() const { return list<CReferentialControlRule>(header->ReferentialControlRules); }
	auto& CollocationSources() const { return list<CCollocationSource>(header->CollocationSources); }
	auto& CollocationItemTemplates() const { return list<CCollocationItemTemplate>(header->CollocationItemTemplates); }

	// Grammar by the names that linguists gave it; the undefined number for an unknown name.
	TGrammeme FindGrammemeByName(std::u16string_view name) const;
	TGrammarCategory FindCategoryByName(std::u16string_view name) const;

	// Lexemes by their lemma, those of the user dictionary first.
	bool ContainsLexemeText(std::u16string_view text) const;
	void FindLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const;
	// Whether the dictionary singles out this meaning of the lexeme.
	bool HasLexemeClassPair(std::int32_t lexemeNumber, std::int32_t classNumber) const
	{
		return std::ranges::any_of(
			header->Table<CKeyedHashTable>(header->LexemeClassPairs).Bucket(lexemeNumber),
			[&](const auto& pair) { return pair.Key == lexemeNumber && pair.Value == classNumber; });
	}
	// A lexeme may stand for many texts ("#Number"): its patterns say which. Without patterns it stands for any.
	const CObjectList<CRegularExpression>& GetLexemePatterns(const CLexeme& lexeme) const;
	bool LexemeAcceptsText(const CLexeme& lexeme, std::u16string_view text) const;
	// The lexemes of the lemma that stand for the text.
	void FindLexemePatternMatch(std::u16string_view lemma, std::u16string_view text,
	                            CArray<const CLexeme*>& found) const;

	// Whether synthesis should find another word for the meaning.
	bool IsBadLexemeForSynthesis(std::int32_t lexemeNumber, std::int32_t classNumber) const
	{
		return header->Table<CKeyedHashTable>(header->BadLexemesForSynthesis).HasPair(lexemeNumber, classNumber);
	}

	// In Japanese a character weighs as much as it says, elsewhere every one is the same.
	int GetWeightedTextLength(std::u16string_view text) const;

	// Further identifiers of the dictionary tool: those of objects that a user dictionary may add …
	bool GetClassByTarvikId(std::int32_t id, std::int32_t& classNumber) const;
	std::int32_t GetClassTarvikId(std::int32_t classNumber) const;
	bool FindLexemeByTarvikId(std::int32_t id, std::int32_t& lexemeNumber) const;
	std::int32_t GetLexemeTarvikId(std::int32_t lexemeNumber) const;
	bool FindByTarvikIdMap(std::int32_t id, TObjectId& object, TTarvikIdMap map) const;
	std::int32_t GetObjectTarvikId(TObjectId object) const; // of a collocation, a term or an idiom
	// … and identifiers that several objects share.
	void FindSyntFormsByTarvikId(std::int32_t id, CArray<TObjectId>& forms) const;
	bool FindEllipsisTemplateByTarvikIdAndIndex(std::int32_t id, int index, TObjectId& ellipsisTemplate) const;
	bool GetEllipsisTemplateTarvikIdAndIndex(TObjectId ellipsisTemplate, std::int32_t& id, int& index) const;

	// The form of lexemes (Index) and classes (Handle) in archives: their identifiers, -1 for none. False when this
	// dictionary lacks the one that was read.
	bool ReadObjectIndex(CArchive& archive, std::int32_t& lexemeNumber) const;
	void WriteObjectIndex(CArchive& archive, std::int32_t lexemeNumber) const;
	bool ReadObjectHandle(CArchive& archive, std::int32_t& classNumber) const;
	void WriteObjectHandle(CArchive& archive, std::int32_t classNumber) const;
	// The form of a pragmatic class in archives: its identifier. One that this dictionary lacks is read as the
	// undefined number.
	void SerializePragmaticClassNumber(CArchive& archive, std::uint16_t& number) const;

	// Objects of this dictionary that another one names as translations; entries in other languages are passed over.
	// What is found is appended: classes to the one array, collocations and terms to the other.
	void ResolveTarvikReferences(std::span<const CTranslationEquivalent> references,
	                             CArray<const CSemanticClass*>& classes, CArray<const void*>& objects) const;
	std::span<const CKeyedPair> FindKeyedValuePairs(std::int32_t key) const;

	// A slot that takes whatever has no place of its own; none if no paradigm has one.
	const CSurfaceSlotInstance* FindDefaultSlotOccurrence() const;

	std::u16string_view FindExternalName(std::int32_t classNumber) const;            // empty when it has none
	std::u16string_view FindEllipsisTemplateName(std::int32_t templateNumber) const; // empty when it has none
	// Rules of a lexeme for the word behind it and for the conversion of its text.
	const CNextWordRule* FindNextWordRule(std::int32_t lexemeNumber) const;
	const CObjectList<CConversionRule>& FindConversionRules(std::int32_t lexemeNumber) const;
	const void* FindObjectByKey(std::int32_t key) const;

	// Questions to a sorted list of semantemes: for one semanteme, or for one of each category in another list.
	bool CheckSemanteme(std::span<const TSemanteme> list, TSemanteme semanteme, TSemantemeCheck check) const;
	bool CheckSemantemeList(std::span<const TSemanteme> list, std::span<const TSemanteme> required,
	                        TSemantemeCheck check) const;
	bool CoversSemantemeList(std::span<const TSemanteme> list, std::span<const TSemanteme> required) const
	{
		return CheckSemantemeList(list, required, TSemantemeCheck::Covers);
	}
	bool IsUndefinedSemanteme(TSemanteme semanteme) const;

private:
	CDictionaryMemoryManager memoryManager;
	CUserDictionary userDictionary;
	std::optional<CDictionaryDebugInfo> debugInfo;
	const CObjectList<CSemanticClass>* classes;
	const CObjectList<CLexeme>* lexemes;
	CUnicodeSet separators;

	template <class T>
	const CObjectList<T>& list(TObjectId table) const
	{
		return header->Table<CObjectList<T>>(table);
	}

	const CLexeme* nextOfBucket(const CLexeme& lexeme) const;
	const CLexeme* findSpelling(std::u16string_view text, const CLexeme* first) const;
	const CLexeme* firstSpelling(std::u16string_view text) const;
};

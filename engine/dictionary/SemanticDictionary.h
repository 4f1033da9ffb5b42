#pragma once

#include "dictionary/DictionaryMemoryManager.h"
#include "dictionary/Semantemes.h"
#include "dictionary/TarvikIds.h"
#include "dictionary/UserDictionary.h"

class CBracketedConstruction;
class CCollocationItem;
class CCollocationSource;
class CConjunctionRule;
class CEllipsisTemplate;
class CGrammarCategory;
class CGrammeme;
class CPragmaticClass;
class CPunctuator;
class CReferentialControlRule;
class CSemanticSlotClassInfo;
class CSemanticSlotInfo;
class CSurfaceSlotClassInfo;
class CSurfaceSlotInfo;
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
	const CUserDictionary* GetUserDictionary() const { return userDictionary.IsAttached() ? &userDictionary : nullptr; }

	// Kept by the registry of loaded dictionaries.
	struct CRegistration {
		std::atomic<int> ReferenceCount = 0;
		std::atomic<bool> IsRegistered = false;
	};
	CRegistration Registration;

	const CMainHeader& Header() const { return *header; }
	std::uint16_t GetLanguage() const { return header->Language; }
	std::u16string_view GetIdentityString() const { return ZeroTerminatedText(header->Identity); }
	bool HasDebugInformation() const { return header->HasDebugInformation != 0; }
	bool HasBaseVersionChangeLists() const { return header->HasBaseVersionChangeLists != 0; }
	const CDictionaryMemoryManager& MemoryManager() const { return memoryManager; }

	// The characters that separate words.
	const CUnicodeSet& SeparatorCharacters() const { return separators; }
	std::span<const void* const> PreresolvedObjects() const { return preresolvedObjects; }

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
	auto& SurfaceSlots() const { return list<CSurfaceSlotInfo>(header->SurfaceSlots); }
	auto& SurfaceSlotClasses() const { return list<CSurfaceSlotClassInfo>(header->SurfaceSlotClasses); }
	auto& SurfaceSlotInvariants() const { return list<CSurfaceSlotInvariant>(header->SurfaceSlotInvariants); }
	auto& BracketedConstructions() const { return list<CBracketedConstruction>(header->BracketedConstructions); }
	auto& ConjunctionRules() const { return list<CConjunctionRule>(header->ConjunctionRules); }
	auto& EllipsisTemplates() const { return list<CEllipsisTemplate>(header->EllipsisTemplates); }
	auto& ReferentialControlRules() const { return list<CReferentialControlRule>(header->ReferentialControlRules); }
	auto& CollocationSources() const { return list<CCollocationSource>(header->CollocationSources); }
	auto& CollocationItemTemplates() const { return list<CCollocationItem>(header->CollocationItemTemplates); }

	// Grammar by the names that linguists gave it; the undefined number for an unknown name.
	TGrammeme FindGrammemeByName(std::u16string_view name) const;
	TGrammarCategory FindCategoryByName(std::u16string_view name) const;

	// Lexemes by their lemma, those of the user dictionary first.
	bool ContainsLexemeText(std::u16string_view text) const;
	void FindLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const;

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
	CArray<TObjectId> FindSyntFormsByTarvikId(std::int32_t id) const;
	bool FindEllipsisTemplateByTarvikIdAndIndex(std::int32_t id, int index, TObjectId& ellipsisTemplate) const;
	bool GetEllipsisTemplateTarvikIdAndIndex(TObjectId ellipsisTemplate, std::int32_t& id, int& index) const;

	// What objects of another dictionary name as their translations. Entries in other languages are passed over; what
	// is found is appended: classes to the one array, collocations and terms to the other.
	void ResolveTarvikReferences(std::span<const CTranslationEquivalent> references,
	                             CArray<const CSemanticClass*>& classes, CArray<const void*>& objects) const;
	std::span<const CKeyedPair> FindKeyedValuePairs(std::int32_t key) const;

	std::u16string_view FindEllipsisTemplateName(std::int32_t templateNumber) const; // empty when it has none
	// Rules of a lexeme for the word behind it and for the conversion of its text; none when it has none.
	const void* FindNextWordRule(std::int32_t lexemeNumber) const;
	const void* FindConversionRules(std::int32_t lexemeNumber) const;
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
	const CObjectList<CSemanticClass>* classes;
	const CObjectList<CLexeme>* lexemes;
	CUnicodeSet separators;
	std::vector<const void*> preresolvedObjects;

	template <class T>
	const CObjectList<T>& list(TObjectId table) const
	{
		const auto* objects = header->Find<CObjectList<T>>(table);
		return objects != nullptr ? *objects : CObjectList<T>::Empty();
	}
};

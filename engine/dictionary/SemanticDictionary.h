#pragma once

#include "dictionary/DictionaryMemoryManager.h"
#include "dictionary/HashTables.h"
#include "dictionary/MainHeader.h"
#include "dictionary/ObjectList.h"
#include "dictionary/Semantemes.h"
#include "dictionary/UserDictionary.h"

class CBracketedConstruction;
class CCollocationItem;
class CCollocationSource;
class CConjunctionRule;
class CDictionaryDebugInfo;
class CEllipsisTemplate;
class CGrammarCategory;
class CGrammeme;
class CLexeme;
class CPragmaticClass;
class CPunctuator;
class CReferentialControlRule;
class CSemanticClass;
class CSemanticSlotClassInfo;
class CSemanticSlotInfo;
class CSurfaceSlotClassInfo;
class CSurfaceSlotInfo;
class CSurfaceSlotInvariant;
class CSyntParadigm;

// One loaded dictionary of a language, with the user dictionary that may lie over it. All engines of the process share
// it. It never changes once it is loaded, so any thread may ask it anything.
class CSemanticDictionary {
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

	// The user dictionary's classes and lexemes come in the place of the main dictionary's, its names in front of them.
	// Nobody else may know the dictionary yet.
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
	// None when the dictionary was compiled without it.
	const CDictionaryDebugInfo* GetDebugInfo() const { return debugInfo.get(); }
	// The characters that separate words.
	const CUnicodeSet& SeparatorCharacters() const { return separators; }
	std::span<const void* const> PreresolvedObjects() const { return preresolvedObjects; }

	// Reads every page once, so that later questions don't wait for the disk.
	void TouchMemory() const;

	// Objects by number. A table that the dictionary lacks is empty.
	const CSemanticClass* GetClass(std::int32_t number) const
	{
		return number == UndefinedClass ? nullptr : (*classes)[number];
	}
	const CLexeme* GetLexeme(std::int32_t number) const
	{
		return number == UndefinedLexeme ? nullptr : (*lexemes)[number];
	}
	const CObjectList<CSemanticClass>& Classes() const { return *classes; }
	const CObjectList<CLexeme>& Lexemes() const { return *lexemes; }
	const CObjectList<CGrammarCategory>& GrammarCategories() const { return table(header->GrammarCategories); }
	const CObjectList<CGrammeme>& Grammemes() const { return table(header->Grammemes); }
	const CObjectList<CSemantemeCategory>& SemantemeCategories() const { return table(header->SemantemeCategories); }
	const CObjectList<CSemanteme>& Semantemes() const { return table(header->Semantemes); }
	const CObjectList<CPunctuator>& Punctuators() const { return table(header->Punctuators); }
	const CObjectList<CPragmaticClass>& PragmaticClasses() const { return table(header->PragmaticClasses); }
	const CObjectList<CSyntParadigm>& SyntParadigms() const { return table(header->SyntParadigms); }
	const CObjectList<CSemanticSlotInfo>& SemanticSlots() const { return table(header->SemanticSlots); }
	const CObjectList<CSemanticSlotClassInfo>& SemanticSlotClasses() const { return table(header->SemanticSlotClasses); }
	const CObjectList<CSurfaceSlotInfo>& SurfaceSlots() const { return table(header->SurfaceSlots); }
	const CObjectList<CSurfaceSlotClassInfo>& SurfaceSlotClasses() const { return table(header->SurfaceSlotClasses); }
	const CObjectList<CSurfaceSlotInvariant>& SurfaceSlotInvariants() const
	{
		return table(header->SurfaceSlotInvariants);
	}
	const CObjectList<CBracketedConstruction>& BracketedConstructions() const
	{
		return table(header->BracketedConstructions);
	}
	const CObjectList<CConjunctionRule>& ConjunctionRules() const { return table(header->ConjunctionRules); }
	const CObjectList<CEllipsisTemplate>& EllipsisTemplates() const { return table(header->EllipsisTemplates); }
	const CObjectList<CReferentialControlRule>& ReferentialControlRules() const
	{
		return table(header->ReferentialControlRules);
	}
	const CObjectList<CCollocationSource>& CollocationSources() const { return table(header->CollocationSources); }
	const CObjectList<CCollocationItem>& CollocationItemTemplates() const
	{
		return table(header->CollocationItemTemplates);
	}

	// Names of grammar, as linguists write them; the undefined number for an unknown one.
	TGrammeme FindGrammemeByName(std::u16string_view name) const { return findByName(header->GrammemesByName, name); }
	TGrammarCategory FindCategoryByName(std::u16string_view name) const
	{
		return findByName(header->CategoriesByName, name);
	}

	// Lexemes by their lemma, those of the user dictionary first.
	bool ContainsLexemeText(std::u16string_view text) const;
	void FindLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const;

	// How much room a text takes: in Japanese, a character weighs as much as it says.
	int GetWeightedTextLength(std::u16string_view text) const;

	// The dictionary tool's identifiers survive recompilation; archives and settings name objects by them. A Find…
	// answers whether the identifier is known and gives the undefined number otherwise; a Get… answers -1 for an object
	// without identifier.
	bool GetClassByTarvikId(std::int32_t tarvikId, std::int32_t& classNumber) const;
	std::int32_t GetClassTarvikId(std::int32_t classNumber) const;
	bool FindLexemeByTarvikId(std::int32_t tarvikId, std::int32_t& lexemeNumber) const;
	std::int32_t GetLexemeTarvikId(std::int32_t lexemeNumber) const;

	bool FindSemanticSlotByTarvikId(std::int32_t tarvikId, std::uint16_t& slot) const
	{
		return findByTarvikId(header->SemanticSlotsByTarvikId, tarvikId, slot);
	}
	std::int32_t GetSemanticSlotTarvikId(std::uint16_t slot) const
	{
		return getTarvikId(header->SemanticSlotTarvikIds, slot);
	}
	bool FindSurfaceSlotByTarvikId(std::int32_t tarvikId, std::uint16_t& slot) const
	{
		return findByTarvikId(header->SurfaceSlotsByTarvikId, tarvikId, slot);
	}
	std::int32_t GetSurfaceSlotTarvikId(std::uint16_t slot) const
	{
		return getTarvikId(header->SurfaceSlotTarvikIds, slot);
	}
	bool FindSemantemeByTarvikId(std::int32_t tarvikId, TSemanteme& semanteme) const
	{
		return findByTarvikId(header->SemantemesByTarvikId, tarvikId, semanteme);
	}
	std::int32_t GetSemantemeTarvikId(TSemanteme semanteme) const
	{
		return getTarvikId(header->SemantemeTarvikIds, semanteme);
	}
	bool FindPragmaticClassByTarvikId(std::int32_t tarvikId, std::uint16_t& pragmaticClass) const
	{
		return findByTarvikId(header->PragmaticClassesByTarvikId, tarvikId, pragmaticClass);
	}
	std::int32_t GetPragmaticClassTarvikId(std::uint16_t pragmaticClass) const
	{
		return getTarvikId(header->PragmaticClassTarvikIds, pragmaticClass);
	}
	bool FindSyntParadigmByTarvikId(std::int32_t tarvikId, std::uint16_t& paradigm) const
	{
		return findByTarvikId(header->SyntParadigmsByTarvikId, tarvikId, paradigm);
	}
	std::int32_t GetSyntParadigmTarvikId(std::uint16_t paradigm) const
	{
		return getTarvikId(header->SyntParadigmTarvikIds, paradigm);
	}
	bool FindGrammemeByTarvikId(std::int32_t tarvikId, TGrammeme& grammeme) const
	{
		return findByTarvikId(header->GrammemesByTarvikId, tarvikId, grammeme);
	}
	std::int32_t GetGrammemeTarvikId(TGrammeme grammeme) const
	{
		return getTarvikId(header->GrammemeTarvikIds, grammeme);
	}
	bool FindGrammarCategoryByTarvikId(std::int32_t tarvikId, TGrammarCategory& category) const
	{
		return findByTarvikId(header->CategoriesByTarvikId, tarvikId, category);
	}
	std::int32_t GetGrammarCategoryTarvikId(TGrammarCategory category) const
	{
		return getTarvikId(header->CategoryTarvikIds, category);
	}
	bool FindPunctuatorByTarvikId(std::int32_t tarvikId, std::int32_t& punctuator) const
	{
		return findByTarvikId(header->PunctuatorsByTarvikId, tarvikId, punctuator);
	}
	std::int32_t GetPunctuatorTarvikId(std::int32_t punctuator) const
	{
		return getTarvikId(header->PunctuatorTarvikIds, punctuator);
	}
	bool FindBracketedConstructionByTarvikId(std::int32_t tarvikId, std::int32_t& construction) const
	{
		return findByTarvikId(header->BracketedConstructionsByTarvikId, tarvikId, construction);
	}
	std::int32_t GetBracketedConstructionTarvikId(std::int32_t construction) const
	{
		return getTarvikId(header->BracketedConstructionTarvikIds, construction);
	}

	// These objects have no numbers: they are known by their object identifiers.
	bool FindConjunctionRuleByTarvikId(std::int32_t tarvikId, TObjectId& rule) const
	{
		return findByTarvikId(header->ConjunctionRulesByTarvikId, tarvikId, rule);
	}
	std::int32_t GetConjunctionRuleTarvikId(TObjectId rule) const
	{
		return getTarvikId(header->ConjunctionRuleTarvikIds, rule);
	}
	bool FindConjunctionCommonSlotRuleByTarvikId(std::int32_t tarvikId, TObjectId& rule) const
	{
		return findByTarvikId(header->ConjunctionCommonSlotRulesByTarvikId, tarvikId, rule);
	}
	std::int32_t GetConjunctionCommonSlotRuleTarvikId(TObjectId rule) const
	{
		return getTarvikId(header->ConjunctionCommonSlotRuleTarvikIds, rule);
	}
	bool FindReferentialControlRuleVariantByTarvikId(std::int32_t tarvikId, TObjectId& variant) const
	{
		return findByTarvikId(header->ReferentialControlRuleVariantsByTarvikId, tarvikId, variant);
	}
	std::int32_t GetReferentialControlRuleVariantTarvikId(TObjectId variant) const
	{
		return getTarvikId(header->ReferentialControlRuleVariantTarvikIds, variant);
	}
	bool FindSlotControlRuleVariantByTarvikId(std::int32_t tarvikId, TObjectId& variant) const
	{
		return findByTarvikId(header->SlotControlRuleVariantsByTarvikId, tarvikId, variant);
	}
	std::int32_t GetSlotControlRuleVariantTarvikId(TObjectId variant) const
	{
		return getTarvikId(header->SlotControlRuleVariantTarvikIds, variant);
	}
	std::int32_t GetSyntFormTarvikId(TObjectId form) const { return getTarvikId(header->SyntFormTarvikIds, form); }
	// Several forms may have one identifier.
	void FindSyntFormsByTarvikId(std::int32_t tarvikId, CArray<TObjectId>& forms) const;

	// The newer form of template identifiers has an index, since several templates may come from one.
	bool FindEllipsisTemplateByTarvikId(std::int32_t tarvikId, TObjectId& ellipsisTemplate) const
	{
		return findByTarvikId(header->EllipsisTemplatesByTarvikId, tarvikId, ellipsisTemplate);
	}
	bool FindEllipsisTemplateByTarvikIdAndIndex(std::int32_t tarvikId, int index, TObjectId& ellipsisTemplate) const;
	bool GetEllipsisTemplateTarvikIdAndIndex(TObjectId ellipsisTemplate, std::int32_t& tarvikId, int& index) const;
	// None for a template without a name.
	const char16_t* FindEllipsisTemplateName(std::int32_t templateNumber) const;

	// Collocations, terms and idioms.
	bool FindByTarvikIdMap(std::int32_t tarvikId, TObjectId& object, TCollocationMap map) const;
	std::int32_t GetObjectTarvikId(TObjectId object) const;

	// What an object is called in another language: classes and collocations of the target dictionary, each list in the
	// order of their addresses.
	void FindTranslationEquivalents(const void* source, const CSemanticDictionary& target,
	                                CArray<const CSemanticClass*>& classes, CArray<const void*>& objects) const;
	// The same by the number that begins the source's record.
	void FindTranslationEquivalentsByNumber(const void* source, const CSemanticDictionary& target,
	                                        CArray<const CSemanticClass*>& classes, CArray<const void*>& objects) const;
	bool HasTranslationEquivalent(const void* source, std::uint16_t language = 0) const; // 0: any
	// Entries in other languages than the dictionary's own are none of its objects.
	void ResolveTarvikReferences(std::span<const CTranslationEquivalent> references,
	                             CArray<const CSemanticClass*>& classes, CArray<const void*>& objects) const;
	std::span<const CKeyedPair> FindKeyedValuePairs(std::int32_t key) const;

	// Rules that a lexeme may have for the word behind it and for the conversion of its text.
	TObjectId FindNextWordRule(std::int32_t lexemeNumber) const;
	bool FindConversionRules(std::int32_t lexemeNumber, TObjectId& rules) const;
	const void* FindObjectByKey(std::int32_t key) const;

	// How a list of semantemes answers the question for one semanteme, or for one of each category in another list.
	bool CheckSemanteme(const CSemantemeList& list, TSemanteme semanteme, TSemantemeCheck check) const;
	bool CheckSemantemes(const CSemantemeList& list, const CSemantemeList& required, TSemantemeCheck check) const;
	bool CoversSemantemeList(const CSemantemeList& list, const CSemantemeList& required) const
	{
		return CheckSemantemes(list, required, TSemantemeCheck::Covers);
	}
	bool IsUndefinedSemanteme(TSemanteme semanteme) const;

private:
	CDictionaryMemoryManager memoryManager;
	const CMainHeader* header;
	std::unique_ptr<CDictionaryDebugInfo> debugInfo;
	CUserDictionary userDictionary;
	const CObjectList<CSemanticClass>* classes;
	const CObjectList<CLexeme>* lexemes;
	CUnicodeSet separators;
	std::vector<const void*> preresolvedObjects;
};

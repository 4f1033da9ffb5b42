#pragma once

#include "dictionary/file/DictionaryDebugInfo.h"
#include "dictionary/file/ObjectList.h"

class CSemanticDictionary;
class CXmlLog;

// Transformation rules, of semantic classes or of a whole language. What stands here tells when a rule is meant to run;
// what it does is in its body, see RuleItems.h. A rule that was never compiled has no body.

// Turns what a sentence says into what it means.
class CAnalysisRule : public CDictionaryRecord {
public:
	const void* GetBody() const { return ResolveOptionalReference<void>(this, body); }
	// Otherwise the nodes are visited in the reverse of that order.
	bool VisitsParentsFirst() const { return visitsParentsFirst; }
	bool IsUsedForProform() const { return isUsedForProform; }
	// Also where the target language is that of the text.
	bool IsUsedWithoutTranslation() const { return isUsedWithoutTranslation; }

private:
	std::uint32_t body : 15;
	std::uint32_t visitsParentsFirst : 1;
	std::uint32_t isUsedForProform : 1;
	std::uint32_t isUsedWithoutTranslation : 1;
	std::uint32_t unused : 14;
};
static_assert(sizeof(CAnalysisRule) == 4);

// Another way to say what a class says.
class CAlternativeImplementationRule : public CDictionaryRecord {
public:
	const void* GetBody() const { return ResolveOptionalReference<void>(this, body); }
	bool IsUsedForProform() const { return isUsedForProform; }
	std::int32_t GetQuality() const { return quality; }

private:
	std::uint32_t body : 15;
	std::uint32_t isUsedForProform : 1;
	std::uint32_t unused : 16;
	std::int32_t quality;
};
static_assert(sizeof(CAlternativeImplementationRule) == 8);

// Changes a structure on its way into some other languages.
class CTranslationRule : public CDictionaryRecord {
public:
	const void* GetBody() const { return ResolveOptionalReference<void>(this, body); }
	bool IsUsedForProform() const { return isUsedForProform; }
	std::span<const std::uint16_t> GetTargetLanguages() const
	{
		return ResolveList<std::uint16_t>(this, targetLanguages);
	}

private:
	std::uint16_t body : 15;
	std::uint16_t isUsedForProform : 1;
	std::uint16_t targetLanguages;
};
static_assert(sizeof(CTranslationRule) == 4);

// Finds the grammemes that express a meaning.
class CGrammemeSynthesisRule : public CDictionaryRecord {
public:
	const void* GetBody() const { return ResolveOptionalReference<void>(this, body); }
	bool IsUsedForProform() const { return isUsedForProform; }
	bool IsCalledAfterSyntaxStructureCreation() const { return isCalledAfterSyntaxStructureCreation; }
	bool VisitsParentsFirst() const { return visitsParentsFirst; } // otherwise children first

private:
	std::uint32_t isCalledAfterSyntaxStructureCreation : 1;
	std::uint32_t body : 15;
	std::uint32_t visitsParentsFirst : 1;
	std::uint32_t isUsedForProform : 1;
	std::uint32_t unused : 14;
};
static_assert(sizeof(CGrammemeSynthesisRule) == 4);

// The rules that belong to no class, in the order in which they run.
const CObjectList<CAnalysisRule>& GetAnalysisRules(const CSemanticDictionary& dictionary);
const CObjectList<CTranslationRule>& GetTranslationRules(const CSemanticDictionary& dictionary);
const CObjectList<CGrammemeSynthesisRule>& GetSynthesisRules(const CSemanticDictionary& dictionary);

// What the dictionary tool knows about a rule of any kind.
const CObjectDebugInfo& GetRuleDebugInfo(const void* rule);

void WriteAlternativeImplementationRule(CXmlLog& log, const CAlternativeImplementationRule& rule);
void WriteTranslationRule(CXmlLog& log, const CTranslationRule& rule);
void WriteGrammemeSynthesisRule(CXmlLog& log, const CGrammemeSynthesisRule& rule);

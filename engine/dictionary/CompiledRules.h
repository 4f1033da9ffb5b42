#pragma once

#include "dictionary/DictionaryDebugInfo.h"
#include "dictionary/Reference.h"

class CXmlLog;

// Transformation rules that belong to semantic classes. What stands here tells when a rule is meant to run; what it
// does is in its body, which only the interpreter of rules understands. A rule that was never compiled has no body.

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

private:
	std::uint32_t isCalledAfterSyntaxStructureCreation : 1;
	std::uint32_t body : 15;
	std::uint32_t unused1 : 1;
	std::uint32_t isUsedForProform : 1;
	std::uint32_t unused2 : 14;
};
static_assert(sizeof(CGrammemeSynthesisRule) == 4);

// What the dictionary tool knows about a rule of any kind.
const CObjectDebugInfo& GetRuleDebugInfo(const void* rule);

void WriteAlternativeImplementationRule(CXmlLog& log, const CAlternativeImplementationRule& rule);
void WriteTranslationRule(CXmlLog& log, const CTranslationRule& rule);
void WriteGrammemeSynthesisRule(CXmlLog& log, const CGrammemeSynthesisRule& rule);

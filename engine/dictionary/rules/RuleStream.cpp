/*
 * Opens the body of a rule and reads the operands that need more than a plain word. A body is a
 * run of 4-byte words headed by two, the second giving the length in bytes of the rest; the
 * constructor derives from it the end that bounds reads until an item is opened. Operands come off
 * one shared cursor, so they must be asked for in the order in which they lie.
 */
#include "dictionary/rules/RuleStream.h"

#include "dictionary/grammar_values/GrammarCategories.h"

static const CSemanticDictionary& findDictionaryOfRule(const void* body)
{
	const CDictionaryMemoryManager* const manager = ISenseStore::f_FindMemoryManagerByPtr(body);
	Verify(manager != nullptr && manager->Dictionary() != nullptr, "a rule lies in no dictionary");
	return *manager->Dictionary();
}

CRuleStream::CRuleStream(const void* body)
	: dictionary(findDictionaryOfRule(body)), cursor(static_cast<TPosition>(body)), open{}
{
	const auto verifyMapped = [&](std::size_t wordCount) {
		Verify(dictionary.MemoryManager().Contains(static_cast<const std::byte*>(body), 4 * wordCount),
		       "a rule runs out of its dictionary");
	};
	Verify(reinterpret_cast<std::uintptr_t>(body) % 4 == 0, "a rule begins inside a word");
	// The header has to be inside the dictionary before its second word can be read for the
	// length: 12 there gives 2 + 12 / 4 = 5 words.
	verifyMapped(HeaderWords);
	const std::size_t wordCount = HeaderWords + static_cast<std::uint32_t>(cursor[1]) / 4;
	verifyMapped(wordCount);
	open.End = cursor + wordCount;
}

int CRuleStream::ReadVariable()
{
	const std::int32_t variable = ReadWord();
	Verify(variable >= CurrentRuleVariable && variable <= MaxRuleVariable, "a rule has an impossible variable");
	return variable;
}

TRuleFunction CRuleStream::ReadFunction()
{
	using enum TRuleFunction;
	const auto function = static_cast<TRuleFunction>(ReadWord());
	// Needs an open item, since open.Start is null on the bare body.
	Verify(function >= ExactClass && function <= DstLangHasLexemeWithNoGrammeme &&
	           IsCheckFunction(function) == (KindAt(open.Start) == TRuleItemKind::CheckFunction),
	       "a rule calls a function that doesn't exist, or not in this place");
	return function;
}

const char16_t* CRuleStream::ReadText()
{
	const std::u16string_view rest(reinterpret_cast<const char16_t*>(cursor), 2 * (open.End - cursor));
	const std::size_t length = rest.find(u'\0');
	Verify(length != rest.npos, "a text in a rule has no end");
	// Two characters share a word: three and the zero take 3 / 2 + 1 = 2 words, four and the zero
	// take 3.
	take(length / 2 + 1);
	return rest.data();
}

std::span<const std::uint32_t> CRuleStream::ReadMask(std::int32_t bitCount)
{
	Verify(bitCount >= 0, "a mask in a rule has a negative size");
	// Rounds up to whole words: 32 bits take one, 33 take two, none take none.
	const std::size_t wordCount = (static_cast<std::size_t>(bitCount) + 31) / 32;
	return {reinterpret_cast<const std::uint32_t*>(take(wordCount)), wordCount};
}

std::span<const std::uint32_t> CRuleStream::ReadGrammemeMask(TGrammarCategory category)
{
	return ReadMask(dictionary.GrammarCategories()[category]->GetGrammemeCount());
}

const CSemanticClass& CRuleStream::ReadClass()
{
	const std::int32_t number = ReadWord();
	checkNumber(number, dictionary.Classes().Count());
	const CSemanticClass* const semanticClass = dictionary.GetClass(number);
	Verify(semanticClass != nullptr, "a rule names a class that its dictionary lacks");
	return *semanticClass;
}

std::uint16_t CRuleStream::readSlot(int count, std::uint16_t undefined)
{
	const std::uint16_t slot = ReadCode();
	// The undefined slot skips the range check, so a caller must compare with it before using the
	// result as an index.
	if (slot != undefined)
		checkNumber(slot, count);
	return slot;
}

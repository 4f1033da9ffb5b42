#pragma once

#include "dictionary/file/MainHeader.h"

// The first bytes of a user dictionary. Every table is a reference from the start of this header, 0 when there is none.
struct CUserDictionaryHeader {
	static constexpr std::int32_t Magic = 170;
	static constexpr std::int32_t FormatVersion = 10;

	std::int32_t MagicNumber = Magic;
	std::int32_t Version = FormatVersion;
	std::uint16_t Unused8 = 0;
	char16_t MainIdentity[40] = {}; // the identity of the main dictionary that it was made for
	char16_t VersionText[41] = {};

	// Classes and lexemes of the main dictionary and its own: they replace the main dictionary's tables.
	std::int32_t Classes = 0; // CObjectIdArray
	std::int32_t Lexemes = 0; // CObjectIdArray

	// The others hold the user dictionary's own entries alone.
	std::int32_t EquivalentsByNumber = 0; // CCompiledHashMap: object number → CTranslationEquivalent
	std::int32_t Spellings = 0;           // CKeyedHashTable by text → object id of a lexeme
	std::int32_t Unused188[2] = {};
	std::int32_t RigidForms = 0;             // the root of a trie: CTrieNode<CUserWordEntry>, see WordTries.h
	std::int32_t ClassesByTarvikId = 0;      // CKeyedHashTable → class number
	std::int32_t ClassTarvikIds = 0;         // CKeyedHashTable by class number
	std::int32_t LexemesByTarvikId = 0;      // CKeyedHashTable → lexeme number
	std::int32_t LexemeTarvikIds = 0;        // CKeyedHashTable by lexeme number
	std::int32_t CollocationsByTarvikId = 0; // CCompiledHashMap → object id
	std::int32_t CollocationTarvikIds = 0;   // CCompiledHashMap by object id
	std::int32_t TermsByTarvikId = 0;        // CCompiledHashMap → object id
	std::int32_t DebugInformation = 0;
	std::int32_t EquivalentsById = 0; // CCompiledHashMap: object id → CTranslationEquivalent
	std::int32_t ClassMarkers = 0;    // CKeyedHashTable: class number → object id of a text, several a class
	std::int32_t Unused240 = 0;
	std::int32_t KeyValuePairs = 0; // CCompiledHashMap, multi-valued
};

static_assert(sizeof(CUserDictionaryHeader) == 248);
static_assert(offsetof(CUserDictionaryHeader, MainIdentity) == 10);
static_assert(offsetof(CUserDictionaryHeader, VersionText) == 90);
static_assert(offsetof(CUserDictionaryHeader, Classes) == 172);
static_assert(offsetof(CUserDictionaryHeader, Spellings) == 184);
static_assert(offsetof(CUserDictionaryHeader, RigidForms) == 196);
static_assert(offsetof(CUserDictionaryHeader, ClassMarkers) == 236);
static_assert(offsetof(CUserDictionaryHeader, KeyValuePairs) == 244);

// The first bytes of a file of user frequency statistics. Its references count from the start of this header, those
// inside its tables too.
struct CUserFrequencyHeader {
	static constexpr std::int32_t Magic = 0x2222;
	static constexpr std::int32_t FormatVersion = 4;

	struct CLanguageEntry {
		std::int32_t Language; // the identifier in its low half
		std::int32_t Pairs;    // CKeyedHashTable: dictionary-tool identifier of a class → CPairCounts
	};
	struct CPairCount {
		std::int32_t Number; // ascending
		std::int32_t Count;
	};

	std::int32_t MagicNumber = Magic;
	std::int32_t Version = FormatVersion;
	std::int32_t Words = 0;     // CKeyedHashTable: word as in tries → object id of how it is written, several a word
	std::int32_t Languages = 0; // CCountedArray<CLanguageEntry>
	std::int32_t KeyCounts = 0; // CKeyedHashTable: key → count
};

static_assert(sizeof(CUserFrequencyHeader) == 20);

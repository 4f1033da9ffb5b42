#pragma once

#include <cstdint>

// Most kinds of dictionary object are known by number all over the engine. Classes, lexemes and punctuators have
// numbers of 32 bits, the others of 16.

using TGrammeme = std::uint16_t;
using TGrammarCategory = std::uint16_t;
using TSemanteme = std::uint16_t;

inline constexpr std::int32_t UndefinedClass = -1;
inline constexpr std::int32_t UndefinedLexeme = -1;
inline constexpr std::int32_t UndefinedPunctuator = -1;
inline constexpr TGrammeme UndefinedGrammeme = 0xFFFF;
inline constexpr TGrammarCategory UndefinedGrammarCategory = 0xFFFF;
inline constexpr TSemanteme UndefinedSemanteme = 0xFFFF;
inline constexpr std::uint16_t UndefinedSurfaceSlot = 0xFFFF;
inline constexpr std::uint16_t UndefinedSemanticSlot = 0xFFFF;
inline constexpr std::uint16_t UndefinedSyntParadigm = 0xFFFF;
inline constexpr std::uint16_t UndefinedPragmaticClass = 0xFFFF;

// The records of numbered objects begin with their numbers.
inline std::int32_t GetObjectNumber(const void* record) { return *static_cast<const std::int32_t*>(record); }

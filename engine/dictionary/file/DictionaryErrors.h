#pragma once

#include "base/Error.h"

// What the dictionary layer reports about files and languages.

// With the path of the file.
inline constexpr CError ERR_DKT_BAD_DICTIONARY("ERR_DKT_BAD_DICTIONARY");
inline constexpr CError ERR_DKT_BAD_DICTIONARY_VERSION("ERR_DKT_BAD_DICTIONARY_VERSION");
// A user dictionary that was made for another main dictionary: the paths of both.
inline constexpr CError ERR_DKT_DIFFERENT_SEMANTIC_DICTIONARY("ERR_DKT_DIFFERENT_SEMANTIC_DICTIONARY");

// User frequency statistics. The second: the version found, the current and the oldest one.
inline constexpr CError ERR_BAD_USER_DICTIONARY("ERR_BAD_USER_DICTIONARY");
inline constexpr CError ERR_WRONG_USER_DICTIONARY_VERSION("ERR_WRONG_USER_DICTIONARY_VERSION");

inline constexpr CError ERR_SEMBRA_DICTIONARY_DOES_NOT_EXIST("ERR_SEMBRA_DICTIONARY_DOES_NOT_EXIST");
inline constexpr CError ERR_SEMBRA_LANGUAGE_IS_NOT_SUPPORTED("ERR_SEMBRA_LANGUAGE_IS_NOT_SUPPORTED");

inline constexpr CError ERR_CANNOT_WRITE_TARVIK_LINK_TO_OBJECT_WITHOUT_DEBUG_INFO(
	"ERR_CANNOT_WRITE_TARVIK_LINK_TO_OBJECT_WITHOUT_DEBUG_INFO");

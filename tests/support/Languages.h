/*
 * Gives names to Windows language identifiers, in decimal: 1033 is 0x0409.
 */
#pragma once

#include <cstdint>

inline constexpr std::uint16_t English = 1033, Russian = 1049, German = 1031, Japanese = 1041, Chinese = 2052,
                               Polish = 1045;

#pragma once

// A letter, and not one of the language: its patterns can't tell what such a text says.
bool HasForeignLetter(std::u16string_view text, std::uint16_t language);

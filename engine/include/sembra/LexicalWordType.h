#pragma once

#include <cstdint>

namespace SembraEngine {

// What a segment of a text is to a host.
enum TLexicalWordType : std::int32_t {
	LWT_Normal,
	LWT_Number,
	LWT_Special, // enumerations, footnotes, expressions
	LWT_Unknown,
	LWT_Grammar, // a word whose grammar is sure
	LWT_Punctuator,
	LWT_BracketedOrUnknown, // lies over other segments
	LWT_NoCore,
	LWT_Space,
	LWT_LineBreak,
	LWT_Paragraph,
	LWT_Count
};

} // namespace SembraEngine

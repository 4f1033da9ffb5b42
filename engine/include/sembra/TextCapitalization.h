#pragma once

namespace SembraEngine {

// Where the words of a text begin with capitals.
enum TTextCapitalization {
	TC_Normal,
	TC_FirstCap,    // the first one does
	TC_AllFirstCap, // all do
	TC_AllCaps      // all letters are capitals
};

} // namespace SembraEngine

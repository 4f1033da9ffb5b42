#pragma once

#include "base/EnumSet.h"

namespace SembraEngine {

// Where the words of a text begin with capitals.
enum TTextCapitalization {
	TC_Normal,
	TC_FirstCap,    // the first one does
	TC_AllFirstCap, // all do
	TC_AllCaps      // all letters are capitals
};
using CTextCapitalizations = Brindle::CEnumSet<TTextCapitalization>;

} // namespace SembraEngine

#pragma once

#include "dictionary_writer/Tables.h"

namespace DictionaryWriter {

// Compiles a pattern for the texts of a lexeme:
//   abc  [a-z_]  (one|other)  x? x* x+     as usual; \ takes the next character as it is
//   <name:...>                             a part that is captured
// A pattern that is a row of characters and named parts also builds texts from what another one of the same parts has
// captured: "<day:[0-9]+>th <month:...>" from "<month:...> <day:[0-9]+>".
CLabel AddRegularExpression(CImage& image, std::u16string_view pattern);
// Matches nothing.
CLabel AddEmptyRegularExpression(CImage& image);

} // namespace DictionaryWriter

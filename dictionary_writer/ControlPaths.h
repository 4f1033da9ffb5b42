#pragma once

#include "dictionary_writer/Tables.h"

namespace DictionaryWriter {

class CDictionary;
class CGrammarValueExpressions;

// Compiles a path through a syntactic tree:
//   Subject Object            one surface slot after another
//   (Subject | Object)+       alternatives; x? x* x+ as usual
//   Object{Infinitive}        only through a constituent of this grammar value
//   -{Plural}                 no slot, just the condition: at the start or the end of a path
//   Object@-0.5               the quality of paths that end here; otherwise 0
// Slots have names; findSlot answers their numbers.
using TFindSlot = std::function<std::uint16_t(std::u16string_view name)>;
CLabel AddControlPath(CImage& image, CGrammarValueExpressions& conditions, const TFindSlot& findSlot,
                      std::u16string_view path);
// The same over the dictionary's surface slots; nothing for an empty path.
CLabel AddControlPath(CDictionary& dictionary, std::u16string_view path);

} // namespace DictionaryWriter

#pragma once

#include <string>
#include <vector>

class CSemanticDictionary;

namespace DictionaryWriter {

// What can never work in the grammar of a dictionary, each told in a sentence with the names involved. The analysis
// itself would say nothing: it would only find no tree. The written dictionary is asked, as the engine will ask it.
std::vector<std::string> FindGrammarFaults(const CSemanticDictionary& dictionary);

} // namespace DictionaryWriter

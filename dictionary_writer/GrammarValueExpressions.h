#pragma once

#include "dictionary_writer/Grammar.h"

#include <map>

namespace DictionaryWriter {

// Conditions on grammar values, written as the debug log shows them:
//   Nominative | Accusative     one or the other
//   Plural,  ~Genitive          both conditions; "~" says "not"
//   Plural, Case1 | (Case2, X)  "|" binds closer than ","
//   (Singular | Dual | -Number) a value of one category, "-" and its name for no value at all
//   true, false
// and the names of conditions defined before.
class CGrammarValueExpressions {
public:
	CGrammarValueExpressions(CImage& image, const CGrammar& grammar) : image(image), grammar(grammar) {}

	// The condition is stored once, and others refer to it.
	void Define(std::u16string name, std::u16string_view condition);

	// Equal conditions are stored once. No text is no condition.
	CLabel Add(std::u16string_view condition);

private:
	class CParser;

	CImage& image;
	const CGrammar& grammar;
	std::map<std::u16string, CLabel, std::less<>> definitions;
	std::map<std::u16string, CLabel, std::less<>> expressions;
};

} // namespace DictionaryWriter

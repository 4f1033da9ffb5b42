#pragma once

#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CGrammar;

// Conditions on grammar values, in the form in which the debug log shows them:
//   Nominative | Accusative          one or the other
//   Plural, ~Genitive                both conditions, the second one negated
//   Plural, Genitive | Accusative    "|" binds closer than ","
//   (Singular | Dual | -Number)      a value of one category; "-" and its name for none of its values
//   true, false
// A condition that was defined goes by its name.
class CGrammarValueExpressions {
public:
	CGrammarValueExpressions(CImage& image, const CGrammar& grammar);
	~CGrammarValueExpressions();

	// It is written into each condition that uses it: to follow a reference takes longer than to test most of them.
	void Define(std::u16string name, std::u16string_view condition);

	// An empty text is no condition. Equal ones are stored once.
	CLabel Add(std::u16string_view condition);

	// The text of a condition that asks for both; either may be empty.
	static std::u16string Both(const std::u16string& first, const std::u16string& second)
	{
		return first.empty() || second.empty() ? first + second : first + u", " + second;
	}

private:
	struct CPart;
	class CParser;

	CImage& image;
	const CGrammar& grammar;
	std::map<std::u16string, CPart, std::less<>> definitions;
	std::map<std::u16string, CLabel, std::less<>> expressions;

	CRecord write(const CPart& part) const;
};

} // namespace DictionaryWriter

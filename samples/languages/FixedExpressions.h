#pragma once

#include "languages/Language.h"

// Words that go together. They are named by their lexical classes, and an expression by its usual form. All need the
// syntax.
class CFixedExpressions {
public:
	explicit CFixedExpressions(CLanguage& language);

	// Both words keep their meanings, but are likelier together.
	void AddCollocation(std::u16string name, std::u16string_view verb, std::u16string_view object) const;
	// So they do here, and the two are a name for a meaning of its own.
	void AddTerm(std::u16string name, std::u16string_view adjective, std::u16string_view noun,
	             std::u16string_view meaning) const;
	// The verb has this meaning only beside the object, which has none then and must satisfy a condition.
	void AddIdiom(std::u16string name, std::u16string_view verb, std::u16string_view object,
	              std::u16string condition) const;

private:
	CLanguage& language;
};

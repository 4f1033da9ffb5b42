#pragma once

#include "dictionary_writer/TranslationEquivalents.h"
#include "languages/Language.h"

// Words that go together. They are named by their lexical classes, and an expression by its usual form. All need the
// syntax.
class CFixedExpressions {
public:
	CFixedExpressions(CLanguage& language, std::u16string_view otherLanguage);

	// Verb and object keep their meanings, but are likelier together. The other language has expressions of its own for
	// it, and what describes the object describes theirs: "takes a big part".
	void AddCollocation(std::u16string name, std::u16string_view verb, std::u16string_view object,
	                    CLanguage::TNames equivalents);
	// So they do here, and the two are a name for a meaning of its own. A translation may use it, unless it has a
	// plainer word.
	enum class TTermUse { AlsoInTranslations, OnlyUnderstood };
	void AddTerm(std::u16string name, std::u16string_view adjective, std::u16string_view noun,
	             std::u16string_view meaning, TTermUse use = TTermUse::AlsoInTranslations) const;
	// The verb has this meaning only beside the object, which has none then and must satisfy a condition. A translation
	// begins with the meaning.
	void AddIdiom(std::u16string name, std::u16string_view verb, std::u16string_view object,
	              std::u16string condition) const;

	// Phrases that have nothing in common but how they are built.
	void AddShapes() const;

	// The last step.
	void AddTranslations() && { std::move(translations).AddTo(language); }

private:
	CLanguage& language;
	const std::uint16_t otherLanguage;
	DictionaryWriter::CTranslationEquivalents translations;
};

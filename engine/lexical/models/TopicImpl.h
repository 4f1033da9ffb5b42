/*
 * Keeps what a topic shows to the users of an engine: its number, its own name, a flag and a list
 * of names by language. The names are added after construction, and all questions about a language
 * go through the same search in that list.
 */
#pragma once

#include "dictionary/words/PragmaticClass.h"
#include "sembra/Topic.h"

class CSemanticDictionary;

class CTopicImpl : public SembraEngine::ITopic {
public:
	CTopicImpl(const CPragmaticClass& record, bool flag) : id(record.GetNumber()), name(record.GetName()), flag(flag) {}

	// A language added twice is not noticed here, and the search then finds the name added first.
	void AddName(std::uint16_t language, std::u16string_view nameInLanguage)
	{
		names.push_back({language, nameInLanguage});
	}

	std::uint16_t GetId() const override { return id; }
	std::u16string_view GetName() const override { return name; }
	bool HasNameForLanguage(std::uint16_t language) const override { return findName(language) != nullptr; }
	std::u16string_view GetNameForLanguage(std::uint16_t language) const override
	{
		const CName* found = findName(language);
		// A language without a name gives an empty text, so callers who must tell the two apart
		// ask HasNameForLanguage.
		return found != nullptr ? std::u16string_view(found->Text) : std::u16string_view();
	}
	// Dictionaries have one name only.
	bool HasSecondNameForLanguage(std::uint16_t language) const override { return HasNameForLanguage(language); }
	std::u16string_view GetSecondNameForLanguage(std::uint16_t language) const override
	{
		return GetNameForLanguage(language);
	}
	// CollectAvailableTopics sets it from the record's IsAvailable, so unavailable topics are in
	// its list too.
	bool GetFlag() const override { return flag; }

private:
	struct CName {
		std::uint16_t Language;
		CUnicodeString Text;
	};
	const std::uint16_t id;
	const CUnicodeString name;
	const bool flag;
	CArray<CName> names;

	// Null if the language has no name. The result points into the array, so it should not be kept
	// across a call of AddName.
	const CName* findName(std::uint16_t language) const
	{
		const auto found = std::ranges::find(names, language, &CName::Language);
		return found != names.end() ? &*found : nullptr;
	}
};

// The topics of an engine's dictionaries. Either may be missing; they share their topics.
CArray<CPtr<SembraEngine::ITopic>> CollectAvailableTopics(const CSemanticDictionary* first,
                                                          const CSemanticDictionary* second);
// None of them may be missing.
CArray<std::uint16_t> GetTopicIds(std::span<const CPtr<SembraEngine::ITopic>> topics);

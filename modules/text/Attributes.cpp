/*
 * Implements attributes that hosts set as rules and labels, and those that the engine leaves as
 * results. The serialize overloads read or write by the direction of the archive, so a class lists
 * its members once for both, and their order is the stored format. The registration constants tie
 * the classes to their names during static initialization.
 */
#include "base/ObjectRegistry.h"
#include "modules/text/TextAttributes.h"

using namespace TextAttributes;

// Attributes outlive whatever memory manager is current when they are made, so they keep their texts in standard
// strings.

namespace {

void serialize(CArchive& archive, int& value) { archive.SerializeSmallValue(value); }
void serialize(CArchive& archive, bool& value) { archive.SerializeBool(value); }
void serialize(CArchive& archive, std::u16string& text)
{
	if (archive.IsStoring())
		archive.WriteUniqueString(text);
	else
		text = archive.ReadUniqueString();
}
// Must be declared ahead of the template for vectors, whose ordinary lookup sees only the
// overloads before it.
void serialize(CArchive& archive, CWordChoice& choice);
// Stores the count, then the items. Loading resizes first and overwrites the items in place. Items
// bind to T&, so std::vector<bool> with its proxies does not fit.
template <class T>
void serialize(CArchive& archive, std::vector<T>& items)
{
	if (archive.IsStoring())
		archive.WriteSmallValue(static_cast<int>(items.size()));
	else
		items.resize(archive.ReadCount());
	for (T& item : items)
		serialize(archive, item);
}

// The comma fold goes from left to right, so the values are stored in the order of the arguments.
template <class... T>
void serializeAll(CArchive& archive, T&... values)
{
	(serialize(archive, values), ...);
}

// The kind is not stored: the choices in an archive come from AddVariant, which gives each of them
// WCK_Variant.
void serialize(CArchive& archive, CWordChoice& choice)
{
	serializeAll(archive, choice.ClassId, choice.ClassName, choice.Text);
}

// Speaks of one place in one text.
template <class TInterface>
class CResultMark : public TInterface {
public:
	// Null instead of a copy, since the result would not hold for another place.
	CPtr<Text::ITextAttribute> Duplicate() const override { return nullptr; }
};

// Rules and labels of hosts

template <class TInterface>
class CClassesRule : public TInterface {
public:
	int GetLanguage() const override { return language; }
	// The span is valid until the ids are set or loaded again.
	std::span<const int> GetClassIds() const override { return classIds; }
	void SetClassIds(int newLanguage, std::span<const int> newClassIds) override
	{
		language = newLanguage;
		// The new ids must not be a span from this rule's own GetClassIds, because assign cannot
		// read from the vector that it fills.
		classIds.assign(newClassIds.begin(), newClassIds.end());
	}
	void Serialize(CArchive& archive) override { serializeAll(archive, language, classIds); }

private:
	int language = 0;
	std::vector<int> classIds;
};
// This class and the next share one interface and all their code; they are separate types so that
// each can be registered under its own name.
class CForbiddenClassRule : public CClassesRule<ITextRuleWithClassId> {};
class CExactClassRule : public CClassesRule<ITextRuleWithClassId> {};
class CPreferredClassesList : public CClassesRule<IPreferredClassesList> {};
const CClassRegistration<CForbiddenClassRule> forbiddenClassRegistration(ForbiddenClassRule);
const CClassRegistration<CExactClassRule> exactClassRegistration(ExactClassRule);
const CClassRegistration<CPreferredClassesList> preferredClassRegistration(PreferredClassList);

class CExactSemanticSlotRule : public IExactSemanticSlotRule {
public:
	int GetLanguage() const override { return language; }
	int GetSemanticSlotId() const override { return semanticSlotId; }
	void SetSemanticSlotId(int newLanguage, int newSemanticSlotId) override
	{
		language = newLanguage;
		semanticSlotId = newSemanticSlotId;
	}
	void Serialize(CArchive& archive) override { serializeAll(archive, language, semanticSlotId); }

private:
	int language = 0;
	// Stays -1 until a slot is set, and is stored like that.
	int semanticSlotId = -1;
};
const CClassRegistration<CExactSemanticSlotRule> exactSemanticSlotRegistration(ExactSemanticSlotRule);

class CFixedParentRule : public IFixedParentRule {
public:
	int GetParentBegin() const override { return begin; }
	int GetParentEnd() const override { return end; }
	void SetParent(int newBegin, int newEnd) override
	{
		begin = newBegin;
		end = newEnd;
	}
	void Serialize(CArchive& archive) override { serializeAll(archive, begin, end); }

private:
	int begin = 0;
	int end = 0;
};
const CClassRegistration<CFixedParentRule> fixedParentRegistration(FixedParentRule);

// Each interface makes a class of its own from this template, so the instances can be registered
// without deriving from them.
template <class TInterface>
class CLabel : public TInterface {
public:
	std::u16string_view GetLabel() const override { return label; }
	void SetLabel(std::u16string_view newLabel) override { label = newLabel; }
	void Serialize(CArchive& archive) override { serialize(archive, label); }

private:
	std::u16string label;
};
const CClassRegistration<CLabel<ILabeledWord>> labeledWordRegistration(LabeledWord);
const CClassRegistration<CLabel<ILabeledPronounWord>> labeledPronounRegistration(LabeledPronounWord);
const CClassRegistration<CLabel<ISyntaxPronounWord>> syntaxPronounRegistration(SyntaxPronounWord);

class CFixedMarkedCore : public Text::ITextAttribute {
public:
	// Its presence says everything, so there is nothing to store.
	void Serialize(CArchive&) override {}
};
const CClassRegistration<CFixedMarkedCore> fixedMarkedCoreRegistration(FixedMarkedCore);

class CSymbolVariants : public ISymbolVariants {
public:
	std::span<const std::u16string> GetVariants() const override { return variants; }
	// Keeps the order of the calls and any duplicates. Growth can move the strings, so a span from
	// GetVariants does not survive it.
	void AddVariant(std::u16string_view text) override { variants.emplace_back(text); }
	void Serialize(CArchive& archive) override { serialize(archive, variants); }

private:
	std::vector<std::u16string> variants;
};
const CClassRegistration<CSymbolVariants> symbolVariantsRegistration(SymbolVariants);

class CMetadataInfo : public Text::IMetadataInfo {
public:
	std::optional<CUnicodeString> FindValue(std::u16string_view key) const override
	{
		const auto place = values.find(key);
		// Returns a copy, which stays valid when the value is replaced later.
		return place != values.end() ? std::optional<CUnicodeString>(std::u16string_view(place->second)) : std::nullopt;
	}
	void SetValue(std::u16string_view key, std::u16string_view value) override
	{
		values.insert_or_assign(std::u16string(key), value);
	}
	void Serialize(CArchive& archive) override
	{
		// Keys and values alternate in one list, so two entries are stored as four texts.
		std::vector<std::u16string> texts;
		// Runs when loading too; serialize then resizes the list and overwrites what was
		// collected.
		for (const auto& [key, value] : values)
			texts.insert(texts.end(), {key, value});
		serialize(archive, texts);
		if (archive.IsStoring())
			return; // others may read the values meanwhile
		// With an odd count, the loop below would read one text past the end. The old values are
		// still in place at this point.
		archive.Check(texts.size() % 2 == 0);
		values.clear();
		// If a key occurs twice, emplace keeps its first value.
		for (std::size_t i = 0; i < texts.size(); i += 2)
			values.emplace(texts[i], texts[i + 1]);
	}

private:
	// The transparent comparison lets find take a view without building a string.
	std::map<std::u16string, std::u16string, std::less<>> values;
};
const CClassRegistration<CMetadataInfo> metadataRegistration(MetadataInfo);

// Results of the engine

class CProperNameInText : public CResultMark<IProperNameInText> {
public:
	std::u16string_view GetName() const override { return name; }
	void SetName(std::u16string_view newName) override { name = newName; }
	void Serialize(CArchive& archive) override { serialize(archive, name); }

private:
	std::u16string name;
};
const CClassRegistration<CProperNameInText> properNameRegistration(ProperNameInText);

class CUnknownWordInText : public CResultMark<IUnknownWordInText> {
public:
	std::uint32_t GetWordHash() const override { return hash; }
	void SetWordHash(std::uint32_t newHash) override { hash = newHash; }
	// The overloads above take int&, which cannot bind to an unsigned number, so the archive is
	// called directly.
	void Serialize(CArchive& archive) override { archive.SerializeValue(hash); }

private:
	std::uint32_t hash = 0;
};
const CClassRegistration<CUnknownWordInText> unknownWordRegistration(UnknownWordInText);

class CWordInParallelText : public CResultMark<IWordInParallelText> {
public:
	void AddVariant(int classId, std::u16string_view className, std::u16string_view text) override
	{
		// Variants are numbered before the two special choices, so add them before choosing: with
		// two variants, 3 means the source text, but after a third one it means that variant.
		variants.push_back({WCK_Variant, classId, std::u16string(className), std::u16string(text)});
	}
	void SetWord(CTranslatedWord newWord) override { word = std::move(newWord); }
	const CTranslatedWord& GetWord() const override { return word; }

	int GetChoiceCount() const override
	{
		// With two variants and a transliteration there are four choices: 1 and 2 are the
		// variants, 3 keeps the source text and 4 is the transliteration. Without a
		// transliteration there are three.
		return static_cast<int>(variants.size()) + 1 + static_cast<int>(!word.Transliteration.empty());
	}
	CWordChoice GetChoice(int number) const override
	{
		Verify(number >= 1 && number <= GetChoiceCount(), "no such choice for a word");
		const int variantCount = static_cast<int>(variants.size());
		if (number <= variantCount)
			return variants[number - 1];
		return number == variantCount + 1 ? CWordChoice{WCK_DoNotTranslate, -1, {}, word.SourceText}
		                                  : CWordChoice{WCK_Transliterate, -1, {}, word.Transliteration};
	}
	int GetCurrentChoice() const override { return currentChoice; }
	void Choose(int number) override
	{
		// Unlike GetChoice, this accepts 0, the initial state in which nothing is chosen.
		Verify(number >= 0 && number <= GetChoiceCount(), "no such choice for a word");
		currentChoice = number;
	}
	int GetFirstClassId() const override { return variants.empty() ? -1 : variants.front().ClassId; }

	void Serialize(CArchive& archive) override
	{
		serializeAll(archive, variants, word.Language, word.SourceText, word.Transliteration, word.SourceLemma,
		             word.SourcePartOfSpeech, currentChoice);
		// The limit depends on the variants and the transliteration, so this must follow their
		// loading.
		archive.Check(currentChoice >= 0 && currentChoice <= GetChoiceCount());
	}

private:
	std::vector<CWordChoice> variants;
	CTranslatedWord word;
	int currentChoice = 0;
};
const CClassRegistration<CWordInParallelText> wordRegistration(WordInParallelText);

class CSentenceInText : public CResultMark<ISentenceInText> {
public:
	void SetSentence(int newId, int newWordCount, std::u16string_view newTMBaseName) override
	{
		id = newId;
		wordCount = newWordCount;
		tmBaseName = newTMBaseName;
	}
	int GetId() const override { return id; }
	int GetWordCount() const override { return wordCount; }
	std::u16string_view GetTMBaseName() const override { return tmBaseName; }
	CSentenceFlags& Flags() override { return flags; }
	const CSentenceFlags& Flags() const override { return flags; }
	std::span<const int> GetLinkedSentenceIds() const override { return linkedIds; }
	void AddLinkedSentenceId(int linkedId) override { linkedIds.push_back(linkedId); }

	void SetText(Text::TDocumentSide side, const Text::ITextPosition& begin, const Text::ITextPosition& end) override
	{
		texts[side] = CFingerprint(begin, end);
	}
	bool HasText(Text::TDocumentSide side, const Text::ITextPosition& begin,
	             const Text::ITextPosition& end) const override
	{
		// Compares length and hash only; different texts that agree in both count as equal.
		return texts[side] == CFingerprint(begin, end);
	}

	void Serialize(CArchive& archive) override
	{
		// No version is stored, so adding, removing or reordering a value here makes existing
		// archives unreadable.
		serializeAll(archive, id, wordCount, tmBaseName, flags.IsTranslatedCorrectly, flags.HasAnalysisError,
		             flags.HasSynthesisError, flags.IsTMTranslation, flags.IsExactTMTranslation,
		             flags.IsAlternativeTranslation, flags.IsWrittenByUpdate, linkedIds, texts[0].Length, texts[0].Hash,
		             texts[1].Length, texts[1].Hash);
	}

private:
	// A document holds as many sentences as it has: their texts need not be stored twice.
	struct CFingerprint {
		// No real text has this length, so HasText is false for a side until SetText is called for
		// it, even if the text is empty.
		int Length = -1;
		int Hash = 0;

		CFingerprint() = default;
		CFingerprint(const Text::ITextPosition& begin, const Text::ITextPosition& end)
			: Length(begin.GetDistanceTo(end)),
			  Hash(static_cast<int>(begin.GetDocument().GetPlainText(begin, end).HashKey()))
		{
		}
		bool operator==(const CFingerprint&) const = default;
	};

	int id = 0;
	int wordCount = 0;
	std::u16string tmBaseName;
	CSentenceFlags flags;
	std::vector<int> linkedIds;
	CFingerprint texts[2];
};
const CClassRegistration<CSentenceInText> sentenceRegistration(SentenceInText);

} // namespace

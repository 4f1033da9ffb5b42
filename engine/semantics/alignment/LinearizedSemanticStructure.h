#pragma once

#include "base/DynamicBitSet.h"
#include "base/Object.h"
#include "dictionary/file/ObjectNumbers.h"
#include "foundation/FixedPoint.h"
#include "sembra/MappingFlags.h"

#include <memory>

class CCollocationItem;
class CSemanticClass;
class CSemanticDictionary;
class CXmlLog;

// A sentence, or several, as a flat list of words, which can be laid beside the words of a translation. All that the
// analysis left open is in it: a word has every class that it may mean and hangs on every word that it may belong to.
// So it is no tree, and links may come in any order.
namespace LinearizedSemanticStructure {

class CFragment;

// Something that a word may mean, as itself or as a part of a term.
struct CLexicalClassEntry {
	const CSemanticClass* Class = nullptr;
	const CCollocationItem* CollocationItem = nullptr; // may be none
	CQuality Quality;

	// What is compared with the other text: for a part of a term its whole meaning, which only the top part has.
	const CSemanticClass* GetComparedClass() const;
};

// Classes go by their index in the word.
struct CWordLinkKey {
	int ParentClass = 0;
	int ChildClass = 0;
	std::uint16_t SemanticSlot = UndefinedSemanticSlot;

	auto operator<=>(const CWordLinkKey&) const = default;
};
struct CWordLinkVariant {
	CWordLinkKey Key;
	CQuality Quality;
};
using CWordLinkVariants = CShortArray<CWordLinkVariant, 8>;

class CWord;

class CWordLink : public CManaged {
public:
	CWordLink(CWord* parent, CWord& child) : Parent(parent), Child(child) {}

	CWord* const Parent; // may be none
	CWord& Child;

	// Ascending by their keys.
	const CWordLinkVariants& Variants() const { return variants; }
	bool HasVariant(const CWordLinkKey& key) const;
	// Of several qualities for one key the highest stays.
	void AddVariant(const CWordLinkKey& key, CQuality quality);

private:
	CWordLinkVariants variants;
};

class CWord : public CManaged {
public:
	static constexpr int NoPosition = -1;

	CWord(const CFragment& fragment, int id) : Fragment(fragment), Id(id) {}

	const CFragment& Fragment;
	const int Id; // its index in the fragment
	int Begin = NoPosition;
	int End = NoPosition;
	bool IsRoot = false;
	bool IsBracketed = false; // stands for a bracketed construction, as a root for the sentence
	bool IsEmptySpan = false; // has no text of its own
	bool IsAddedWord = false; // found after the words of the tree, which it only completes
	bool IsSubstitutedProform = false;
	CUnicodeString Text;
	CUnicodeString FormText; // the spelling to compare, if it isn't the text

	bool IsDerived() const { return IsSubstitutedProform || IsAddedWord; }

	using CLexicalClasses = CShortArray<CLexicalClassEntry, 8>;
	const CLexicalClasses& LexicalClasses() const { return lexicalClasses; }
	// The index of the class, which is added if the word lacks it. Of several qualities the highest stays.
	int AddLexicalClass(const CSemanticClass* lexicalClass, const CCollocationItem* item = nullptr,
	                    CQuality quality = {});

	// The links in which the word is the child.
	const CArray<std::unique_ptr<CWordLink>>& ParentLinks() const { return parentLinks; }
	// The links in which it is the parent.
	const CArray<CWordLink*>& ChildLinks() const { return childLinks; }
	// To the word from its parent, if it has one.
	CWordLink& AddParentLink(CWord* parent, const CWordLinkKey& key, CQuality quality = {});
	const CWordLink* FindParentLink(const CWord* parent) const;
	bool HasParentLinkVariant(const CWord* parent, const CWordLinkKey& key) const;

	// For the debug log.
	CUnicodeString GetDisplayName() const;

private:
	CLexicalClasses lexicalClasses;
	CArray<std::unique_ptr<CWordLink>> parentLinks;
	CArray<CWordLink*> childLinks;
};

class CFragment : public CThreadObject<CFragment> {
public:
	// The dictionary, to which all classes, slots and collocations belong, must outlive the fragment.
	explicit CFragment(const CSemanticDictionary& dictionary) : Dictionary(dictionary) {}

	const CSemanticDictionary& Dictionary;

	CWord& AddWord();
	int GetWordCount() const { return static_cast<int>(words.size()); }
	CWord& GetWord(int id) const { return *words[id]; }
	const CArray<std::unique_ptr<CWord>>& Words() const { return words; }

private:
	CArray<std::unique_ptr<CWord>> words;
};

// ==== Two fragments side by side. Penalties are positive, and the lowest sum wins; flags are
// SembraEngine::TMappingFlag.

// A class of the one word that may stand for a class of the other.
struct CWordPairVariant {
	int SourceClass;
	int TargetClass;
	std::uint32_t Flags;
	CQuality Penalty;
};

// Two words that are compared, or a word without a partner.
struct CWordPair : CThreadObject<CWordPair> {
	CWordPair(const CWord* source, const CWord* target) : Source(source), Target(target) {}

	const CWord* Source;
	const CWord* Target;
	CShortArray<CWordPairVariant, 8> Variants;
	CQuality Penalty;
	std::uint32_t Flags = 0;

	bool HasBothWords() const { return Source != nullptr && Target != nullptr; }
	bool IsForbidden() const { return (Flags & SembraEngine::MF_TooDifferent) != 0; }
	void Forbid()
	{
		Penalty = UnsetQuality;
		Flags |= SembraEngine::MF_TooDifferent;
	}
};
using CWordPairPtr = CPtr<CWordPair>;

// What a pair costs among all the others of a mapping.
struct CWordPairRecord {
	static constexpr int NoVariant = -1;

	CWordPairPtr Pair;
	CDynamicBitSet NearBestVariants;
	int BestVariant = NoVariant;
	int PreferredVariant = NoVariant; // of the near-best ones that which the sentences themselves prefer
	CQuality Penalty;
	std::uint32_t Flags = 0;
};

// ==== The debug log

void WriteFragmentToXml(CXmlLog& log, const CFragment& fragment, std::u16string_view title);
void WriteWordToXml(CXmlLog& log, const CWord& word);
void WriteWordLinkToXml(CXmlLog& log, const CWordLink& link, std::u16string_view title);

} // namespace LinearizedSemanticStructure

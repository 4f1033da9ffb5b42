#pragma once

#include "sembra/MappingFlags.h"
#include "sembra/SemanticSentence.h"

// Which words of a text and its translation belong together.
namespace SembraEngine {

enum class TMappedSide { Source, Target };

// Classes are numbers of the dictionary of their side, collocation items its identifiers; -1 stands for none.
struct CMappedClassPair {
	std::int32_t SourceClass;
	std::int32_t TargetClass;

	bool operator==(const CMappedClassPair&) const = default;
};

// Meanings of two words that may stand for each other; for a part of a term also its place there.
struct CMappedLexicalVariant {
	std::int32_t SourceClass;
	std::int32_t TargetClass;
	std::int32_t SourceCollocation;
	std::int32_t TargetCollocation;
	std::uint32_t PenaltyReasons; // TMappingFlag
	std::int32_t Penalty;         // 1024 units are 1.0

	bool operator==(const CMappedLexicalVariant&) const = default;
};

// A pair at a glance: of each word the constituent that speaks for it. A word without a partner has none on the other
// side.
class IMappedSemanticConstituent {
public:
	virtual const ISemanticConstituent* GetSourceConstituent() const = 0;
	virtual const ISemanticConstituent* GetTargetConstituent() const = 0;
	virtual std::span<const CMappedClassPair> GetClassPairs() const = 0; // the likeliest one first
	virtual double GetPenalty() const = 0;

protected:
	~IMappedSemanticConstituent() = default;
};

// A word stands for a constituent of each way to understand its sentence, and for those that only repeat it.
class IMappedWord {
public:
	virtual void GetConstituents(CArray<const ISemanticConstituent*>& found) const = 0;
	virtual int GetConstituentCount() const = 0;
	virtual const ISemanticConstituent& GetConstituent(int index) const = 0;
	virtual bool HasConstituent(const ISemanticConstituent& constituent) const = 0;

protected:
	~IMappedWord() = default;
};

class IMappedWordsPair {
public:
	virtual const IMappedWord* GetSourceWord() const = 0; // none if the target word has no partner
	virtual const IMappedWord* GetTargetWord() const = 0;
	// Those of its constituents that mean what the pair needs.
	virtual void GetUsedSourceConstituents(CArray<const ISemanticConstituent*>& found) const = 0;
	virtual void GetUsedTargetConstituents(CArray<const ISemanticConstituent*>& found) const = 0;

	virtual void GetLexicalVariants(CArray<const CMappedLexicalVariant*>& found) const = 0; // the likeliest one first
	virtual int GetLexicalVariantCount() const = 0;
	virtual const CMappedLexicalVariant& GetLexicalVariant(int index) const = 0;

	virtual std::uint32_t GetPenaltyReasons() const = 0; // TMappingFlag
	virtual double GetPenalty() const = 0;

	virtual void WriteToXmlLog(CXmlLog& log) const = 0;

protected:
	~IMappedWordsPair() = default;
};

// Lays analysed sentences beside those of their translation. Created as "Sembra.Engine.SemanticSentenceMapper". It
// serves one thread at a time.
class ISemanticSentenceMapper : public virtual IObject {
public:
	using CSentences = std::span<const CPtr<const ISemanticSentence>>;

	// Comes first; the two may be the same.
	virtual void SetLanguages(std::uint16_t source, std::uint16_t target) = 0;

	// What it finds lives until the next call. The mapper keeps the sentences meanwhile; they must not be edited.
	// Nothing is found if a side has no sentences.
	virtual void Map(CSentences source, CSentences target) = 0;

	// Both in the same order. Each word is in one pair, alone if it has no partner.
	virtual void GetMappedConstituents(CArray<const IMappedSemanticConstituent*>& found) const = 0;
	virtual void GetMappedPairs(CArray<const IMappedWordsPair*>& found) const = 0;
	virtual int GetMappedPairCount() const = 0;
	virtual const IMappedWordsPair& GetMappedPair(int index) const = 0;
	// None for a constituent that no word stands for. It must belong to a sentence that was mapped on this side.
	virtual const IMappedWordsPair* FindMapping(TMappedSide side, const ISemanticConstituent& constituent) = 0;

	// How much the two texts differ: 0 if they say the same in the same order, 10000 if nothing can be compared.
	virtual double GetTotalPenalty() const = 0;
	virtual const CMappingFlagName* GetReasonNames() const = 0; // an entry without a name ends them

	// Whether words that only serve grammar, such as articles, are mapped too. They are unless this says no.
	virtual void SetAlignGrammaticals(bool isOn) = 0;
	virtual void SetOpenLogInViewer(bool isOn) = 0;
};

} // namespace SembraEngine

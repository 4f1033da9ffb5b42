#pragma once

#include "sembra/SemanticSentence.h"
#include "sembra/Topic.h"

namespace SembraEngine {

// What a lexeme says about a topic.
struct LexemeContribution {
	std::int32_t LexemeNumber;
	CUnicodeString Name; // as the dictionary tool knows it
	double Count;        // in the texts
	double TopicWeight;  // negative when other texts have it more often
};

// Finds out what texts are about, from the words that an analysis has found in them. Lexemes and topics are numbers of
// the dictionaries. Created as "SembraEngine::ITopicsDetector".
class ITopicsDetector : public virtual IObject {
public:
	// Each language once. Whatever was added before is forgotten.
	virtual void Initialize(std::span<const std::uint16_t> languages) = 0;
	virtual void SetLanguage(std::uint16_t language) = 0; // the only one
	virtual bool IsInitialized() const = 0;
	virtual void Reset() = 0; // keeps the languages
	virtual CArray<std::uint16_t> GetLanguages() const = 0;

	// What is added must be in one of the languages.
	virtual void AddSemanticSentence(const ISemanticSentence& sentence) = 0;
	virtual void
	AddLexicalResult(const ILexicalGLD& words) = 0; // with lexemes by either kind of dictionary identifiers
	virtual void AddLexemeOfLanguage(std::int32_t lexeme, std::uint16_t language, double weight) = 0;
	virtual void AddLexeme(std::int32_t lexeme, double weight) = 0; // where there is one language

	// What all texts together are about, or those of one language. Numbers ascend. Topics have their plain name only:
	// that of the first language, or of the one that was asked for.
	virtual CArray<CPtr<ITopic>> GetDetectedTopics() const = 0;
	virtual CArray<std::uint16_t> GetDetectedTopicIds() const = 0;
	virtual CArray<CPtr<ITopic>> GetDetectedTopicsOfLanguage(std::uint16_t language) const = 0;
	virtual CArray<std::uint16_t> GetDetectedTopicIdsOfLanguage(std::uint16_t language) const = 0;
	// Adds all topics that the texts speak of, with how much they do. Others stay in the map.
	virtual void GetTopicWeights(CSortedMap<std::uint16_t, double>& weights) const = 0;
	// The lexemes that were added, from those that speak against the topic to those that show it best.
	virtual CArray<LexemeContribution> GetLexemeContributions(std::uint16_t language, std::uint16_t topic) const = 0;
};

} // namespace SembraEngine

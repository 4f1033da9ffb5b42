#pragma once

#include "dictionary/PragmaticClassWeights.h"
#include "foundation/OptionStore.h"

class CLexeme;
class CLexicalStructure;
class CTopicDataCollector;
class CTopicDataCollectorList;

// What is known about the text around the sentence that is analysed: the topics of its page, and what the words of its
// sentences were taken for. Words and classes that fit the topics are preferred.
class CPageContext {
public:
	CPageContext();
	~CPageContext();
	CPageContext(const CPageContext&) = delete;
	CPageContext& operator=(const CPageContext&) = delete;

	// On while a text is analysed for the first time: all that the page context learns, it learns then.
	bool IsCollecting = true;
	// What it is used for.
	bool AreTopicsOn = true;
	bool IsSecondPassOn = true;

	// The start of a request or a document, with the topics that the user selected. The second dictionary is that of
	// the target language, or none.
	void Initialize(const CEngineDebugInfoIni& options, const CSemanticDictionary& sourceDictionary,
	                const CSemanticDictionary* secondDictionary, std::span<const std::uint16_t> userSelection);
	// A further page: its sentences are new, its topics go on. The other one may be this one.
	void CopyWeightsFrom(const CPageContext& other);
	// Forgets everything, the dictionaries too.
	void Clear();

	// Finds out what a text is about, from its words and those of its translation, if there is one.
	void ProcessLexicalStructure(const CLexicalStructure& source, const CLexicalStructure* target = nullptr);

	const CPragmaticClassWeights& ActiveWeights() const { return activeWeights; }
	const CPragmaticClassWeights& DetectedWeights() const { return detectedWeights; }
	// How characteristic the lexeme is of this text; 0 for most.
	double GetLexemeScore(const CLexeme* lexeme) const
	{
		const auto found = lexemeScores.find(lexeme);
		return found != lexemeScores.end() ? found->second : 0;
	}
	const CTopicDataCollector& GetSourceTopicData() const;

	// The topics, for an engine that analyses a part of the text elsewhere.
	void Serialize(CArchive& archive);

private:
	const CSemanticDictionary* dictionary = nullptr;
	const CSemanticDictionary* secondDictionary = nullptr;

	// Topics.
	bool isFirstFragment = true;
	CPragmaticClassSet userClasses;
	double userSelectionWeight = 2;
	CPragmaticClassWeights detectedWeights; // of the text so far
	CPragmaticClassWeights activeWeights;   // of the text and the user's selection
	CHashMap<const CLexeme*, double> lexemeScores;
	std::unique_ptr<CTopicDataCollectorList> collectors;

	void Reset(const CSemanticDictionary& newDictionary, const CSemanticDictionary* newSecondDictionary);
	void SetUserClasses(const CEngineDebugInfoIni& options, std::span<const std::uint16_t> selection);
	void initializeCollectors();
	void detectTopics();
	void activateWeights();
	void AccumulateLexemeScores(std::uint16_t language);
	void serializeLexemeScores(CArchive& archive);
};

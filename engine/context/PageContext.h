#pragma once

#include "dictionary/words/PragmaticClassWeights.h"
#include "foundation/OptionStore.h"

class CLexeme;
class CLexicalStructure;
class CSentenceAnalysisStatistics;
class CTopicDataCollector;
class CTopicDataCollectorList;
class CTextMarkup;
class CWordInStatistics;
class CXmlLog;
struct CSentenceRange;

// What the page context is told of a sentence when its analysis ends.
struct CAnalysedSentence {
	// A word of the best tree.
	struct CWord {
		int Begin;
		int End;
		std::int32_t ChosenClass;
		std::span<const CLexeme* const> Lexemes; // that it may be
		std::u16string_view FormText;            // may be empty
		std::u16string_view Text;
		bool IsEmergency = false;
		bool IsRecorded = true; // else it does not count
	};

	CSentenceAnalysisStatistics* Record; // from AddSentenceRecord; none leaves the sentence out
	CArray<CWord> Words;                 // children before their parents
	CArray<int> ReferredSentences = {};  // a position in each earlier sentence that it refers to
};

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

	// --- A second look at sentences whose words mean something else in this text. While the first pass lasts, each
	// sentence is recorded, and registered when its results are known. Then the page is looked at as a whole.

	// Makes a record, which fillWords(record) fills with all that the words can mean. None when nothing is recorded.
	CSentenceAnalysisStatistics* AddSentenceRecord(const CSemanticDictionary& sentenceDictionary,
	                                               const CSentenceRange& range,
	                                               const std::function<void(CSentenceAnalysisStatistics&)>& fillWords);
	void RegisterAnalysedSentences(std::span<const CAnalysedSentence> sentences);

	// Chooses for each word what it means on this page.
	void CalculateBonuses(const CTextMarkup& markup, CXmlLog& log);
	// The sentences to be analysed again, in the order of the text. The markup gets what their words are to mean.
	void GetSecondPassRanges(CTextMarkup& markup, CArray<CSentenceRange>& ranges, CXmlLog& log);

	// None when no sentence is registered there, and when the word stands in none.
	const CSentenceAnalysisStatistics* FindSentence(int begin, int end) const;
	const CWordInStatistics* FindWord(int begin, int end) const;
	void WriteStatisticsToLog(CXmlLog& log) const;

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

	// Sentences.
	using CSentenceRecords = CArray<std::unique_ptr<CSentenceAnalysisStatistics>>;
	using CSelectedRecords = CHashSet<const CSentenceAnalysisStatistics*>;
	CSentenceRecords sentenceRecords; // in the order in which they were registered
	CSentenceRecords pendingRecords;  // not registered yet
	CArray<CWordInStatistics*> pageWords;
	CSortedMap<std::pair<int, int>, CWordInStatistics*> wordIndex;

	void Reset(const CSemanticDictionary& newDictionary, const CSemanticDictionary* newSecondDictionary);
	void SetUserClasses(const CEngineDebugInfoIni& options, std::span<const std::uint16_t> selection);
	void initializeCollectors();
	void detectTopics();
	void activateWeights();
	void AccumulateLexemeScores(std::uint16_t language);
	void serializeLexemeScores(CArchive& archive);

	void clearStatistics();
	void registerSentence(const CAnalysedSentence& sentence);
	void RegisterTreeWords(const CAnalysedSentence& sentence);
	void LinkToEarlierSentences(const CAnalysedSentence& sentence);
	void CollectBonusClasses(const CTextMarkup& markup, CHashSet<std::int32_t>& classes) const;
	void AddRecordWithLinks(const CSentenceAnalysisStatistics& record, CSelectedRecords& selected) const;
	void AddOverlappingRecords(CSelectedRecords& selected) const;
	void CreatePreferredClasses(CTextMarkup& markup, std::span<const CSentenceRange> ranges, CXmlLog& log) const;
};

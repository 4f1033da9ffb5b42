/*
 * Gathers evidence for topics from analysed sentences, lexical results or single lexemes, and
 * reports the topics it speaks for. The collectors are made from one dictionary per language; what
 * is added goes to the collector of its language as lexemes, and the queries read either that
 * collector or the whole list. Initialize or SetLanguage must come first, and replaces the
 * languages given before. Reset drops the evidence but keeps the languages. Topics are handled as
 * ids, which a dictionary turns into objects at the very end.
 */
#include "sembra/TopicsDetector.h"

#include "base/ObjectRegistry.h"
#include "context/TopicDataCollector.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "lexical/models/TopicImpl.h"

using namespace SembraEngine;

namespace {

CArray<std::uint16_t> getMembers(const CPragmaticClassSet& topics)
{
	CArray<std::uint16_t> ids;
	topics.GetMembers(ids);
	return ids;
}

class CTopicsDetectorImpl final : public ITopicsDetector {
public:
	void Initialize(std::span<const std::uint16_t> languages) override
	{
		Verify(!languages.empty(), "topics are detected in no language");
		CDictionaries newDictionaries;
		for (const std::uint16_t language : languages) {
			Verify(findDictionary(newDictionaries, language) == nullptr, "a language is given twice");
			newDictionaries.push_back(GetSemanticDictionary(language));
		}
		// Made before anything is replaced, so a failure leaves the old state. The collectors are
		// given pointers to the dictionaries, not to the array, so the array may be moved
		// afterwards. The old collectors go before the dictionaries they were made from.
		CTopicDataCollectorList newCollectors = makeCollectors(newDictionaries);
		collectors = std::move(newCollectors);
		dictionaries = std::move(newDictionaries);
	}
	void SetLanguage(std::uint16_t language) override { Initialize({&language, 1}); }
	bool IsInitialized() const override { return !dictionaries.empty(); }
	void Reset() override { collectors = makeCollectors(dictionaries); }
	CArray<std::uint16_t> GetLanguages() const override
	{
		CArray<std::uint16_t> languages;
		collectors.GetLanguages(languages);
		return languages;
	}

	void AddSemanticSentence(const ISemanticSentence& sentence) override;
	void AddLexicalResult(const ILexicalGLD& words) override;
	void AddLexemeOfLanguage(std::int32_t lexeme, std::uint16_t language, double weight) override
	{
		// Lexemes are numbered from 0: with 500 of them, 499 is the last one allowed.
		Verify(lexeme >= 0 && lexeme < getDictionary(language).Lexemes().Count(), "the language has no such lexeme");
		collectors.AddWeight(language, lexeme, weight);
	}
	void AddLexeme(std::int32_t lexeme, double weight) override
	{
		// With several languages the number alone would not tell whose lexeme it is.
		Verify(dictionaries.size() == 1, "a lexeme needs a language");
		AddLexemeOfLanguage(lexeme, dictionaries[0]->GetLanguage(), weight);
	}

	CArray<CPtr<ITopic>> GetDetectedTopics() const override
	{
		// Whatever language they were found in, the topics are taken from the first dictionary, so
		// an id must stand for the same topic in all of them.
		const CArray<std::uint16_t> ids = GetDetectedTopicIds(); // which needs a language
		return makeTopics(ids, dictionaries.front().Get());
	}
	CArray<std::uint16_t> GetDetectedTopicIds() const override
	{
		CPragmaticClassSet topics;
		collectors.GetDetectedTopics(topics);
		return getMembers(topics);
	}
	CArray<CPtr<ITopic>> GetDetectedTopicsOfLanguage(std::uint16_t language) const override
	{
		return makeTopics(GetDetectedTopicIdsOfLanguage(language), getDictionary(language));
	}
	CArray<std::uint16_t> GetDetectedTopicIdsOfLanguage(std::uint16_t language) const override
	{
		CPragmaticClassSet topics;
		collectors.GetForLanguage(language).GetDetectedTopics(topics);
		return getMembers(topics);
	}
	void GetTopicWeights(CSortedMap<std::uint16_t, double>& weights) const override
	{
		CPragmaticClassWeights scores;
		collectors.GetTopicScores(scores);
		// Topics without a positive score are left out, not stored as 0. The map is not emptied
		// first: entries of other topics stay as the caller left them.
		for (int topic = 0; topic < scores.Count(); ++topic) {
			if (scores[topic] > 0)
				weights[static_cast<std::uint16_t>(topic)] = scores[topic];
		}
	}
	CArray<LexemeContribution> GetLexemeContributions(std::uint16_t language, std::uint16_t topic) const override;

private:
	using CDictionaries = CArray<CSemanticDictionaryPtr>;

	CDictionaries dictionaries;
	CTopicDataCollectorList collectors; // of the dictionaries

	// Null when there is none: Initialize wants exactly that answer, while getDictionary treats it
	// as an error.
	static const CSemanticDictionary* findDictionary(const CDictionaries& dictionaries, std::uint16_t language)
	{
		const auto found = std::ranges::find(
			dictionaries, language, [](const CSemanticDictionaryPtr& dictionary) { return dictionary->GetLanguage(); });
		return found != dictionaries.end() ? &found->Get() : nullptr;
	}
	const CSemanticDictionary& getDictionary(std::uint16_t language) const
	{
		const CSemanticDictionary* const dictionary = findDictionary(dictionaries, language);
		Verify(dictionary != nullptr, "no topics are detected in this language");
		return *dictionary;
	}
	static CTopicDataCollectorList makeCollectors(const CDictionaries& dictionaries)
	{
		CArray<const CSemanticDictionary*> used;
		for (const CSemanticDictionaryPtr& dictionary : dictionaries)
			used.push_back(&dictionary.Get());
		CTopicDataCollectorList collectors;
		collectors.Initialize(used);
		return collectors;
	}
	static CArray<CPtr<ITopic>> makeTopics(std::span<const std::uint16_t> ids, const CSemanticDictionary& dictionary)
	{
		CArray<CPtr<ITopic>> topics;
		// The id serves as the index into the dictionary's topics, so the ids must be those of
		// this dictionary.
		for (const std::uint16_t id : ids)
			topics.push_back(MakeObject<CTopicImpl>(*dictionary.PragmaticClasses()[id], true));
		return topics;
	}
};

// A word counts once, whatever it may be, and however many constituents there are for it.
void CTopicsDetectorImpl::AddSemanticSentence(const ISemanticSentence& sentence)
{
	CTopicDataCollector& collector = collectors.GetForLanguage(sentence.GetLanguage());
	// The cores of one word may lie apart, so they are brought together before anything is
	// counted. Two cores at 5 with the lexemes {3, 7} and {7} give one set {3, 7}, which is added
	// once.
	CSortedMap<int, CSortedSet<std::int32_t>> words; // their lexemes, by where they begin
	for (int i = 0; i < sentence.GetCoresCount(); ++i) {
		const ISemanticCore& core = sentence.GetCore(i);
		const std::span<const std::int32_t> lexemes = core.GetLexemes();
		// Cores at -1 must stay out, or they would be merged as if they were one word.
		if (!core.IsBracketed() && !core.IsSubstitutedProform() && core.GetBeginPosition() != -1 && !lexemes.empty())
			words[core.GetBeginPosition()].insert(lexemes.begin(), lexemes.end());
	}
	for (const auto& [position, lexemes] : words)
		collector.AddLexemeNumbers(CArray<std::int32_t>(lexemes.begin(), lexemes.end()));
}

// Where several words may begin, each is as likely as the others.
void CTopicsDetectorImpl::AddLexicalResult(const ILexicalGLD& words)
{
	const GrammemesType ids = words.GetGrammemesType();
	Verify(ids == GrammemesType::SemanticTarvikId || ids == GrammemesType::SemanticDictionaryId,
	       "the words have no lexemes of a dictionary");
	CTopicDataCollector& collector = collectors.GetForLanguage(words.GetLanguage());
	const CSemanticDictionary& dictionary = collector.Dictionary();
	// A dictionary id is the lexeme's number already. A Tarvik id must be translated first, and
	// gives null when the dictionary does not have it; the null stays in the list that the
	// collector gets.
	const auto findLexeme = [&](std::int32_t id) -> const CLexeme* {
		std::int32_t number = id;
		const bool isKnown = ids == GrammemesType::SemanticDictionaryId || dictionary.FindLexemeByTarvikId(id, number);
		return isKnown ? dictionary.GetLexeme(number) : nullptr;
	};

	CArray<const ILexicalSegment*> readings;
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		// The readings are gathered first, as the weight depends on how many there are: two normal
		// segments at one place get 0.5 each. Where there are none, the loop below does not run,
		// so there is no division by zero.
		readings.clear();
		for (int i = 0; i < words.GetSegmentCount(position); ++i) {
			const ILexicalSegment& segment = words.GetSegment(position, i);
			if (segment.GetType() == LWT_Normal)
				readings.push_back(&segment);
		}
		for (const ILexicalSegment* const segment : readings) {
			CArray<const CLexeme*> lexemes;
			for (int i = 0; i < segment->GetLexemeCount(); ++i)
				lexemes.push_back(findLexeme(segment->GetLexeme(i)));
			collector.AddLexemesWeight(lexemes, 1.0 / static_cast<double>(readings.size()));
		}
	}
}

CArray<LexemeContribution> CTopicsDetectorImpl::GetLexemeContributions(std::uint16_t language,
                                                                       std::uint16_t topic) const
{
	const CSemanticDictionary& dictionary = getDictionary(language);
	Verify(topic < dictionary.PragmaticClasses().Count(), "the dictionary has no such topic");
	const CTopicStatistics& statistics = CTopicStatistics::Of(dictionary);
	CArray<LexemeContribution> contributions;
	for (const auto& [lexeme, count] : collectors.GetForLanguage(language).GetLexemeWeights()) {
		// This key is a special value of the collector, not a lexeme to look up in the dictionary.
		if (lexeme == CTopicDataCollector::OtherWords)
			continue;
		// A lexeme with a count of 4 and a quality of 0.5 for the topic contributes 2.
		contributions.push_back({lexeme, GetDebugInfoOf(dictionary.GetLexeme(lexeme)).Name(), count,
		                         statistics.GetTopicMarkerQuality(lexeme, topic).ToReal() * count});
	}
	// Ascending, so the lexemes that speak most for the topic come last; equal ones keep the
	// collector's order.
	std::ranges::stable_sort(contributions, {}, &LexemeContribution::TopicWeight);
	return contributions;
}

const CClassRegistration<CTopicsDetectorImpl> topicsDetectorRegistration(u"SembraEngine::ITopicsDetector");

} // namespace

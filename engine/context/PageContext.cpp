/*
 * Keeps the topic weights of a page and the lexeme scores that follow from them. Initialize starts
 * from the classes that the user selected and CopyWeightsFrom goes on from another page; both pass
 * through Reset, which wipes the old state before the new values are put in. Scores from the
 * collectors become detected weights, these and the user's selection become active weights, and
 * the active weights decide how lexemes score. Serialize carries this state through an archive,
 * with lexemes under identifiers instead of addresses.
 */
#include "context/PageContext.h"

#include "context/AnalysisStatistics.h"
#include "context/TopicDataCollector.h"
#include "dictionary/words/PragmaticClass.h"

#include <cmath>

// A page context outlives the sentences of its page, so all of it is made under the default memory manager.

CPageContext::CPageContext() : collectors(std::make_unique<CTopicDataCollectorList>()) {}
CPageContext::~CPageContext() = default;

// Without a dictionary, GetSourceTopicData and Serialize fail their Verify until Initialize or
// CopyWeightsFrom sets one again.
void CPageContext::Clear()
{
	dictionary = nullptr;
	secondDictionary = nullptr;
	collectors->Clear();
	userClasses = {};
	detectedWeights = {};
	activeWeights = {};
	lexemeScores.clear();
	clearStatistics();
}

void CPageContext::Reset(const CSemanticDictionary& newDictionary, const CSemanticDictionary* newSecondDictionary)
{
	dictionary = &newDictionary;
	secondDictionary = newSecondDictionary;
	isFirstFragment = true;
	// Reads both dictionary members, so they have to be set by now.
	initializeCollectors();
	userClasses = CPragmaticClassSet(newDictionary);
	ResetPragmaticClassWeights(detectedWeights, newDictionary);
	ResetPragmaticClassWeights(activeWeights, newDictionary);
	lexemeScores.clear();
	clearStatistics();
}

void CPageContext::Initialize(const CEngineDebugInfoIni& options, const CSemanticDictionary& newDictionary,
                              const CSemanticDictionary* newSecondDictionary, std::span<const std::uint16_t> selection)
{
	const CMemoryManagerSwitcher defaultManager;
	Reset(newDictionary, newSecondDictionary);
	SetUserClasses(options, selection);
	userSelectionWeight = options.GetNumber(u"PragmaticClass", u"UserSelectionWeight", 2.0);

	CArray<std::uint16_t> selected;
	userClasses.GetMembers(selected);
	for (const std::uint16_t topic : selected)
		activeWeights[topic] = 1;
	activeWeights.Normalize(1);
}

void CPageContext::SetUserClasses(const CEngineDebugInfoIni& options, std::span<const std::uint16_t> selection)
{
	// Starts from an empty set, then unites the caller's numbers with the names in the options. A
	// name that no topic bears is traced and skipped, so a misspelt option does not stop the
	// request.
	userClasses = CPragmaticClassSet(*dictionary);
	userClasses.AddAll(selection);
	CArray<CUnicodeString> names;
	SplitOptionList(options.GetValue(u"PragmaticClassesAndGenres", u"PragmaticClasses"), names);
	for (const CUnicodeString& name : names) {
		const auto& topics = dictionary->PragmaticClasses();
		const auto found = std::find_if(topics.begin(), topics.end(), [&](const CPragmaticClass* topic) {
			return topic != nullptr && topic->GetName() == name;
		});
		if (found != topics.end())
			userClasses.Add((*found)->GetNumber());
		else
			WriteTrace("Pragmatic class name not found in dictionary: " + Utf8Str(name) + "\n");
	}
}

void CPageContext::CopyWeightsFrom(const CPageContext& other)
{
	Verify(other.dictionary != nullptr, "there is no page to go on from");
	const CMemoryManagerSwitcher defaultManager;
	// Copies are taken before Reset, because other may be this very object and Reset would wipe
	// the weights that are to be kept.
	const CPragmaticClassSet otherClasses = other.userClasses;
	const CPragmaticClassWeights otherDetected = other.detectedWeights;
	const CPragmaticClassWeights otherActive = other.activeWeights;
	userSelectionWeight = other.userSelectionWeight;
	Reset(*other.dictionary, other.secondDictionary);
	// Reset has just set this to true. With false, detectTopics blends the next scores into the
	// copied weights instead of replacing them.
	isFirstFragment = false;
	userClasses = otherClasses;
	detectedWeights = otherDetected;
	activeWeights = otherActive;
}

void CPageContext::initializeCollectors()
{
	CArray<const CSemanticDictionary*> dictionaries = {dictionary};
	// If both languages share one dictionary, it gets one collector list entry, not two.
	if (secondDictionary != nullptr && secondDictionary != dictionary)
		dictionaries.push_back(secondDictionary);
	collectors->Initialize(dictionaries);
}

const CTopicDataCollector& CPageContext::GetSourceTopicData() const
{
	Verify(dictionary != nullptr, "the page has no dictionary");
	return collectors->GetForLanguage(dictionary->GetLanguage());
}

// A further fragment shifts the topics, but does not forget what came before it.
void CPageContext::detectTopics()
{
	CPragmaticClassWeights found;
	collectors->GetTopicScores(found);
	if (isFirstFragment) {
		detectedWeights = std::move(found);
		return;
	}
	// Old weights keep 0.3 and the new scores get 0.7: a topic at 0.5 that now scores 0.1 ends at
	// 0.15 + 0.07 = 0.22.
	for (double& weight : detectedWeights)
		weight *= 0.3;
	detectedWeights.AddScaled(found, 0.7);
}

void CPageContext::activateWeights()
{
	const bool isAnyDetected = std::ranges::any_of(detectedWeights, [](double weight) { return weight > 0; });
	// When nothing was detected, the active weights stay as they are and serve as the base for the
	// user's share.
	if (isAnyDetected) {
		activeWeights.Assign(detectedWeights);
		activeWeights.Normalize(1);
	}
	CArray<std::uint16_t> selected;
	userClasses.GetMembers(selected);
	if (!selected.empty()) {
		// The selection has one weight for all its topics together: with a weight of 2 and four
		// topics, each gains 0.5.
		const double share = userSelectionWeight / static_cast<double>(selected.size());
		for (const std::uint16_t topic : selected)
			activeWeights[topic] += share;
		activeWeights.Normalize(share);
	}
	// Drops faint topics last, after the user's share has been added, so a selected topic is
	// judged by its sum.
	if (isAnyDetected) {
		for (double& weight : activeWeights)
			weight = weight < 0.01 ? 0 : weight;
	}
}

void CPageContext::AccumulateLexemeScores(std::uint16_t language)
{
	CArray<CTopicDataCollector::CLexemeScore> lexemes;
	collectors->GetForLanguage(language).GetCharacteristicLexemes(activeWeights, lexemes);
	// Adds to what earlier calls found; a lexeme that is new to the map starts from 0.
	for (const auto& [lexeme, score] : lexemes)
		lexemeScores[lexeme] += score;
}

// Sums with anything else would be no numbers any more.
static double readWeight(CArchive& archive)
{
	const auto weight = archive.ReadValue<double>();
	archive.Check(std::isfinite(weight));
	return weight;
}

void CPageContext::Serialize(CArchive& archive)
{
	Verify(dictionary != nullptr, "the page has no dictionary");
	const CMemoryManagerSwitcher defaultManager;
	detectedWeights.Serialize(archive, *dictionary);
	if (archive.IsStoring())
		archive.WriteValue(userSelectionWeight);
	else
		userSelectionWeight = readWeight(archive);
	activeWeights.Serialize(archive, *dictionary);
	serializeLexemeScores(archive);
}

// Lexemes of the source dictionary by their persistent identifiers, in ascending order.
void CPageContext::serializeLexemeScores(CArchive& archive)
{
	if (archive.IsStoring()) {
		CSortedMap<std::int32_t, double> scores;
		for (const auto& [lexeme, score] : lexemeScores) {
			// Identifiers are looked up in the source dictionary, so lexemes of the second one are
			// left out.
			if (&CSemanticDictionary::Of(lexeme) != dictionary)
				continue;
			const std::int32_t id = dictionary->GetLexemeTarvikId(lexeme->GetNumber());
			Verify(id != -1, "the lexeme has no persistent identifier");
			scores[id] = score;
		}
		archive.WriteValue(static_cast<std::int32_t>(scores.size()));
		for (const auto& [id, score] : scores) {
			archive.WriteValue(id);
			archive.WriteValue(score);
		}
		return;
	}
	lexemeScores.clear();
	const auto count = archive.ReadValue<std::int32_t>();
	// A negative count is checked as 0, and the loop below then does not run.
	archive.CheckCount(std::max(count, 0), sizeof(std::int32_t) + sizeof(double));
	for (std::int32_t i = 0; i < count; ++i) {
		const auto id = archive.ReadValue<std::int32_t>();
		const double score = readWeight(archive);
		std::int32_t number;
		const CLexeme* lexeme = dictionary->FindLexemeByTarvikId(id, number) ? dictionary->GetLexeme(number) : nullptr;
		// An identifier that this dictionary lacks is skipped after its score was read, so the
		// next pair is still read from the right place.
		if (lexeme != nullptr)
			lexemeScores[lexeme] += score;
	}
}

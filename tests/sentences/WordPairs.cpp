// Texts beside their translations: the wordings of Meanings.txt, which mean the same in both languages.

#include "sembra/SemanticSentenceMapper.h"
#include "support/MeaningCases.h"

namespace {

using CSentences = std::vector<CPtr<const ISemanticSentence>>;

// Wordings with the same Case mean the same, whichever language they are in. Sentences holds the
// results for the text in their order and may be empty.
struct CWording {
	std::string Text;
	int Case;
	CSentences Sentences;
};

std::vector<CWording> analyseWordings(std::uint16_t language, TAnalysisResultKind kind)
{
	CTreeEngine engine(language);
	engine.Parameters = {.ResultKind = kind};
	std::vector<CWording> wordings;
	// Counts all cases, also those without a wording in this language, so that the numbers of two
	// calls with different languages agree. If case 0 had only Russian wordings, the English ones
	// of the next case would still get 1.
	int number = 0;
	for (const CMeaningCase& meaning : ReadMeaningCases()) {
		for (const std::string& text : meaning.Wordings) {
			if (GetLanguageOf(text) != language)
				continue;
			// The reference holds only until the next emplace_back, which may move the elements,
			// so it is used within this round alone.
			CWording& wording = wordings.emplace_back(text, number);
			for (const AnalysisResultItem& result : engine.Analyze(text))
				wording.Sentences.push_back(result.Sentence);
		}
		++number;
	}
	return wordings;
}

CPtr<ISemanticSentenceMapper> createMapper(std::uint16_t source, std::uint16_t target)
{
	auto mapper = CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");
	mapper->SetLanguages(source, target);
	return mapper;
}

// Calls the function for each English wording and each Russian one of the same case.
template <class TFunction>
void forEachTranslation(TAnalysisResultKind kind, TFunction function)
{
	// The Russian wordings are analysed once and kept, since each English one is compared with all
	// of them.
	const std::vector<CWording> russian = analyseWordings(Russian, kind);
	for (const CWording& source : analyseWordings(English, kind)) {
		for (const CWording& target : russian) {
			SCOPED_TRACE(source.Text + " - " + target.Text);
			if (source.Case == target.Case)
				function(source, target);
		}
	}
}

// Takes the first variant for the meaning, so the word must have at least one.
std::int32_t meaningOf(const ISemanticConstituent& word) { return word.GetCore()->GetSemanticVariants()[0]; }

// The role is the semantic slot of the link that leads to the word. The child is compared by
// address, so an equal word elsewhere in the sentence is not mistaken for it. Without such a link,
// as for a root, it is 0xFFFF, and two roots so have the same role.
std::uint16_t roleOf(const ISemanticConstituent& word)
{
	CArray<ISemanticTreeLink*> links;
	word.GetSentence().GetTreeLinks(links);
	const auto link = std::ranges::find(links, &word, [](const ISemanticTreeLink* each) { return &each->GetChild(); });
	return link != links.end() ? (*link)->GetSemanticSlot() : 0xFFFF;
}

TEST(WordPairs, HaveTheSameMeaningAndTheSameRole)
{
	const auto mapper = createMapper(English, Russian);
	forEachTranslation(TAnalysisResultKind::SemanticTree, [&](const CWording& source, const CWording& target) {
		mapper->Map(source.Sentences, target.Sentences);
		CArray<const IMappedSemanticConstituent*> pairs;
		mapper->GetMappedConstituents(pairs);
		for (const IMappedSemanticConstituent* const pair : pairs) {
			// Semantic trees of a translation must pair off completely. The check has to end the
			// function, because the next lines use both sides.
			ASSERT_TRUE(pair->GetSourceConstituent() != nullptr && pair->GetTargetConstituent() != nullptr);
			EXPECT_EQ(meaningOf(*pair->GetSourceConstituent()), meaningOf(*pair->GetTargetConstituent()));
			EXPECT_EQ(roleOf(*pair->GetSourceConstituent()), roleOf(*pair->GetTargetConstituent()));
		}
	});
}

// Syntactic trees have articles and prepositions too.
TEST(WordPairs, MissOnlyWhatTheOtherLanguageLacks)
{
	const auto mapper = createMapper(English, Russian);
	forEachTranslation(TAnalysisResultKind::BestSyntacticTree, [&](const CWording& source, const CWording& target) {
		mapper->Map(source.Sentences, target.Sentences);
		CArray<const IMappedSemanticConstituent*> pairs;
		mapper->GetMappedConstituents(pairs);
		// A pair may lack one side here. The meaning of the word left alone goes into the set of
		// the language that has no partner for it.
		std::set<std::int32_t> missedInSource, missedInTarget;
		for (const IMappedSemanticConstituent* const pair : pairs) {
			if (pair->GetTargetConstituent() == nullptr)
				missedInTarget.insert(meaningOf(*pair->GetSourceConstituent()));
			else if (pair->GetSourceConstituent() == nullptr)
				missedInSource.insert(meaningOf(*pair->GetTargetConstituent()));
			else
				EXPECT_EQ(meaningOf(*pair->GetSourceConstituent()), meaningOf(*pair->GetTargetConstituent()));
		}
		// A meaning left alone on both sides belongs to two words that should have been paired
		// with each other, so the sets may not overlap.
		for (const std::int32_t meaning : missedInSource)
			EXPECT_FALSE(missedInTarget.contains(meaning)) << meaning;
	});
}

// Other wordings may be as near as a translation, since tense and negation don't count, but never nearer.
TEST(WordPairs, AreNearestInATranslation)
{
	const auto mapper = createMapper(English, Russian);
	const std::vector<CWording> russian = analyseWordings(Russian, TAnalysisResultKind::SemanticTree);
	for (const CWording& source : analyseWordings(English, TAnalysisResultKind::SemanticTree)) {
		std::optional<double> nearestTranslation;
		double nearest = std::numeric_limits<double>::max();
		// Runs over all Russian wordings, not only those of the same case, to learn how near a
		// text with another meaning comes.
		for (const CWording& target : russian) {
			mapper->Map(source.Sentences, target.Sentences);
			nearest = std::min(nearest, mapper->GetTotalPenalty());
			if (target.Case == source.Case)
				nearestTranslation = std::min(nearestTranslation.value_or(nearest), mapper->GetTotalPenalty());
		}
		EXPECT_EQ(nearestTranslation.value_or(nearest), nearest) << source.Text;
	}
}

TEST(WordPairs, CostNothingBetweenEqualTexts)
{
	const auto mapper = createMapper(Russian, Russian);
	for (const CWording& wording : analyseWordings(Russian, TAnalysisResultKind::SemanticTree)) {
		mapper->Map(wording.Sentences, wording.Sentences);
		CArray<const IMappedSemanticConstituent*> pairs;
		mapper->GetMappedConstituents(pairs);
		// Proforms put in for words left out have a penalty even when compared with themselves.
		// Their sum is all that equal texts may cost.
		double ofUnderstoodWords = 0;
		for (const IMappedSemanticConstituent* const pair : pairs) {
			// Both sides are the very same sentences, so each word must be paired with itself,
			// which the equal addresses show.
			EXPECT_EQ(pair->GetSourceConstituent(), pair->GetTargetConstituent()) << wording.Text;
			if (pair->GetSourceConstituent()->GetCore()->IsSubstitutedProform())
				ofUnderstoodWords += pair->GetPenalty();
		}
		EXPECT_EQ(mapper->GetTotalPenalty(), ofUnderstoodWords) << wording.Text;
	}
}

} // namespace

/*
 * Adds counts and structure hashes of single sentences to the named counters of the current engine
 * context. The functions that other code calls first ask for the active statistics and leave
 * before any hashing or tree walk if there are none. The source side is read from the tree of
 * precise analysis, the target side from the semantic structure and from the synthesized text.
 * Both word counters walk their trees recursively and give back plain sums, so that nothing is
 * stored until the whole sentence has been counted.
 */
#include "services/translation/TranslationStatistics.h"

#include "foundation/Constants.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/translations/Translation.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/trees/PreciseAnalysisResult.h"
#include "syntax/trees/TextMarkupChecker.h"
#include "synthesis/SentenceSynthesis.h"

// Folds the switch and the object into one pointer: null means that the statistics are off, and
// callers have to test it before use.
static CEngineStatistics* findActiveStatistics()
{
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	return statistics.IsOn ? &statistics : nullptr;
}

// --- Fingerprints: the same for every build of a dictionary

static std::uint32_t HashSimpleSyntacticStructure(const CPreciseConstituent& root) { return root.CalculateHash({}); }

static std::uint32_t hashStructure(const CSemanticStructure* structure, CConstituent::THashed slots)
{
	// As an unsigned number this is 4294967295. A sentence without a structure thus still leaves a
	// fingerprint when its caller asks for one.
	constexpr std::uint32_t noStructure = -1;
	return structure != nullptr ? structure->Root->CalculateStructureHash({slots}) : noStructure;
}
static std::uint32_t HashSyntacticStructure(const CSemanticStructure* structure)
{
	return hashStructure(structure, CConstituent::THashed::SurfaceSlot);
}
static std::uint32_t HashSemanticStructure(const CSemanticStructure* structure)
{
	return hashStructure(structure, CConstituent::THashed::SemanticSlot);
}

// --- The source

// Words of another alphabet are not unknown: nobody expects them in the dictionary.
static int CountSourceUnknownWords(const CPreciseConstituent& node)
{
	int count = 0;
	// Children come before the test for a core, because a coreless node can still have words
	// beneath it.
	for (const CPreciseChildSlot& slot : node.Children)
		count += CountSourceUnknownWords(slot.Child());
	if (node.IsCoreless())
		return count;
	const auto& arcs = node.GetGenericModel().Arcs;
	// Visits the set bits of the core from the lowest up, and each step clears the bit just used.
	// With a CoreSet of binary 10100 it takes arcs 2 and 4 of the generic model, then stops at
	// zero.
	for (std::uint32_t rest = node.PreciseModel->CoreSet; rest != 0; rest &= rest - 1) {
		const CGenericLexicalArc& arc = *arcs[std::countr_zero(rest)];
		// The condition adds 0 or 1. An arc without text is left out even if it is an emergency
		// one.
		count +=
			(arc.IsEmergency || arc.IsSpelledIncorrectly) && !arc.Text.empty() && arc.Lemma != LexicalClassForeignWord;
	}
	return count;
}

void CountStructureFingerprints(const PreciseAnalysisResult& result)
{
	CEngineStatistics* const statistics = findActiveStatistics();
	if (statistics == nullptr)
		return;
	const auto add = [&](std::u16string_view name, std::uint32_t hash) {
		statistics->GetOrAddNamedCounter(name).AddFingerprint(hash);
	};
	add(u"SourceSimpleSyntacticStructure", HashSimpleSyntacticStructure(result.GetRoot()));
	// Without semantic analysis these two counters stay untouched, so they can hold fewer
	// fingerprints than the simple one above.
	if (result.SemanticStructure != nullptr) {
		add(u"SourceSyntacticStructure", HashSyntacticStructure(result.SemanticStructure));
		add(u"SourceSemanticStructure", HashSemanticStructure(result.SemanticStructure));
	}
}

void CountAnalysedSentence(const PreciseAnalysisResult& result, const CTextMarkup& checkMarkup)
{
	CEngineStatistics* const statistics = findActiveStatistics();
	if (statistics == nullptr)
		return;
	const CSyntacticStructure& syntax = *result.Structure;
	const auto counter = [&](std::u16string_view name) -> CNamedCounter& {
		return statistics->GetOrAddNamedCounter(name);
	};
	CountStructureFingerprints(result);
	counter(u"NumberOfNonTreeLinksInSyntacticStructure").Add(static_cast<int>(syntax.NonTreeLinks.size()));

	CEngineContext& context = GetCurrentEngineContext();
	// Past this point the sentence is compared with the markup. If the context doesn't ask for
	// that, neither violation counter gets an entry, not even a zero.
	if (!context.IsDebugMarkupChecked)
		return;
	const int violationCount =
		CTextMarkupChecker(checkMarkup, &context.LeftContext())
			.CountViolations(*syntax.Root, syntax.NonTreeLinks, syntax.ExternalNonTreeLinks, context.DebugLog);
	// The first counter goes up by one at most for a sentence, the second by the number of
	// violations: three of them add 1 here and 3 below.
	counter(u"IgnoredMarkupViolation").Add(violationCount > 0);
	counter(u"IgnoredMarkupViolationCount").Add(violationCount);
}

// --- The translation

void CountTranslatedMeaning(const CSemanticStructure& meaning)
{
	if (CEngineStatistics* const statistics = findActiveStatistics()) {
		statistics->GetOrAddNamedCounter(u"TargetSemanticStructure").AddFingerprint(HashSemanticStructure(&meaning));
	}
}

// In a whole tree, by what they translate: how many stand in the source dictionary itself.
static int CountDictionaryTranslations(const CConstituent& node, std::initializer_list<TTranslationType> types)
{
	int count = 0;
	for (const CTranslation* const translation : node.Translations) {
		// A translation counts only if all three conditions hold: it is a root, its source type is
		// among those asked for, and it comes from the dictionary itself.
		const bool isOfType = std::ranges::find(types, translation->GetSourceType()) != types.end();
		count += translation->IsRoot() && isOfType && translation->IsDictionaryTranslation();
	}
	for (const CConstituentChild& entry : node.Children)
		count += CountDictionaryTranslations(*entry.Child, types);
	return count;
}

void CountTranslatedSentence(const PreciseAnalysisResult& result, const CSynthesizedSentence& translation)
{
	CEngineStatistics* const statistics = findActiveStatistics();
	if (statistics == nullptr)
		return;
	const auto add = [&](std::u16string_view name, int count) { statistics->GetOrAddNamedCounter(name).Add(count); };
	// Comes before the test for a missing structure, so such a sentence is recorded here with the
	// value reserved for that.
	statistics->GetOrAddNamedCounter(u"TargetSyntacticStructure")
		.AddFingerprint(HashSyntacticStructure(translation.Structure));

	const CPreciseConstituent& source = result.GetRoot();
	// The end is exclusive: a sentence from 5 to 12 has 7 words. Unknown words are a part of this
	// number, not an addition to it.
	add(u"SourceWordsCount", source.End - source.Begin);
	add(u"SourceUnknownWordsCount", CountSourceUnknownWords(source));
	const auto isWord = [](const auto& segment) { return dynamic_cast<const CTargetWord*>(segment.get()) != nullptr; };
	// The text has to be there even when the structure is not. Segments of other types than
	// CTargetWord are passed over.
	add(u"TargetWordsCount", static_cast<int>(std::ranges::count_if(translation.Text->Segments, isWord)));
	add(u"SentencesCount", 1);
	// Words and the sentence are already counted by now; only what needs the target tree is left
	// out.
	if (translation.Structure == nullptr)
		return;
	const CConstituent& root = *translation.Structure->Root;
	using enum TTranslationType;
	// A zero is not added, so the counter isn't even created by a sentence that has no such
	// translation.
	if (const int count = CountDictionaryTranslations(root, {Collocation, Term}))
		add(u"UserCollocationsCount", count);
	if (const int count = CountDictionaryTranslations(root, {Class}))
		add(u"UserClassesCount", count);
}

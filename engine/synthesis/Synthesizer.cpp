/*
 * Searches for the best way to say a structure in the target dictionary and has the winner
 * completed. Synthesize() orders the words, lets FindBestHypothesis() choose and hands the choice
 * to CStructureCompletion. In the search, SynthesizeConstituent() answers from the cache or
 * expands a hypothesis by paradigm, idiom and rules until SearchDiatheses() gives a finished one.
 * All of this draws on one running count of hypotheses, limited for the sentence and for each
 * constituent. If nothing comes out, two further rounds take the first result they get, and
 * hasFailed stays set.
 */
#include "synthesis/Synthesizer.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/translations/Translation.h"
#include "syntax/collocations/UsedCollocations.h"
#include "synthesis/StructureCompletion.h"
#include "synthesis/hypotheses/HypothesisLog.h"
#include "synthesis/hypotheses/TranslationHypothesesCreator.h"
#include "synthesis/word_order/SourceOrder.h"

static int getSentenceBudget(const CConstituent& root)
{
	// An option above zero replaces the formula, which grows with the square of the size. Ten
	// nodes give 20 * 10 + 2 * 50 = 300; for five the halving rounds down, and 100 + 2 * 12 = 124.
	const int set = GetCurrentIntOption(u"Synthesis", u"MaxNumberOfHypotheses", -1);
	const int size = root.GetSubtreeSize();
	return set > 0 ? set : 20 * size + 2 * (size * size / 2);
}

CSynthesizer::CSynthesizer(CSemanticStructure& structure, const CSourceSentenceInfo& source,
                           const CGrammarValueConvertor& convertor)
	: structure(&structure),
	  source(source),
	  convertor(convertor),
	  dictionary(structure.Root->GetDictionary()),
	  budgets({getSentenceBudget(*structure.Root)})
{
	Verify(convertor.GetDictionary() == &dictionary, "the convertor belongs to another dictionary");
}

bool CSynthesizer::Synthesize()
{
	Verify(structure->AreLinksValid(), "a structure with broken links can't be synthesized");
	SynthesizeInitialOrder(*structure, *structure->Root);
	CConstituentHypothesis* const best = FindBestHypothesis();
	// While the completion works there is no current structure. It may end up with another one
	// than the search was given, and if nothing was found the member stays null.
	structure = nullptr;
	if (best == nullptr)
		return false;
	CStructureCompletion completion(*best);
	// A forced or incomplete sentence is still a result: it sets hasFailed, while false is
	// returned only if no hypothesis was found at all.
	hasFailed |= !completion.Complete();
	structure = &completion.GetStructure();
	omittedConstituents = completion.GetOmittedConstituents();
	Verify(structure->AreLinksValid(), "synthesis has broken the links of a structure");
	WriteSemanticStructure(GetCurrentDebugLog(), *structure, u"TargetSyntacticStructure");
	reportUse();
	return true;
}

// ==== The search

bool CSynthesizer::IsBudgetLeft() const
{
	// The innermost constituent and the sentence must both have something left. A count that
	// equals the limit still passes.
	return constituentHypothesisCount <= budgets.back() && constituentHypothesisCount <= budgets.front();
}

static void sortByQuality(CConstituentHypotheses& hypotheses)
{
	// Best first. The sort is stable, so that among equals the one generated earlier wins and the
	// outcome doesn't change from run to run.
	std::ranges::stable_sort(hypotheses, std::ranges::greater(), &CConstituentHypothesis::GetTotalQuality);
}

// The first ones of a sorted list.
static void writeBestHypotheses(const CConstituentHypotheses& hypotheses)
{
	constexpr std::size_t shownCount = 3;
	CXmlLog& log = GetCurrentDebugLog();
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"BestHypotheses");
	for (const CConstituentHypothesis* const hypothesis :
	     std::span(hypotheses).first(std::min(shownCount, hypotheses.size())))
		WriteHypothesis(log, *hypothesis);
}

CConstituentHypothesis* CSynthesizer::FindBestHypothesis()
{
	CConstituentHypotheses initial;
	CreateInitialHypotheses(initial);
	CConstituentHypotheses results;
	CConstituentHypotheses ofOne;
	// In the regular round all initial hypotheses are tried and their results compete. The forced
	// rounds below are content with the first hypothesis that gives any.
	for (const CConstituentHypothesis* const hypothesis : initial) {
		SynthesizeConstituent(*hypothesis, ofOne);
		results.insert(results.end(), ofOne.begin(), ofOne.end());
	}
	if (!results.empty()) {
		sortByQuality(results);
		writeBestHypotheses(results);
		return results.front();
	}

	// A node that has a regular result somewhere is forced last: any pronoun would do for it, and the first one win.
	hasFailed = true;
	for (const auto failures : {CHypothesisCache::TFailures::OfNodesWithoutResult, CHypothesisCache::TFailures::All}) {
		// The counters start anew, or the spent budget would end the round at once. The failures
		// have to be forgotten as well, because the cache would otherwise answer with the same
		// empty results.
		constituentHypothesisCount = diathesisHypothesisCount = maximalChangeCount = 0;
		cache.ForgetFailures(failures);
		for (const CConstituentHypothesis* const hypothesis : initial) {
			SynthesizeConstituent(*hypothesis, ofOne);
			if (!ofOne.empty()) {
				writeBestHypotheses(ofOne);
				return ofOne.front();
			}
		}
	}
	return nullptr;
}

void CSynthesizer::CreateInitialHypotheses(CConstituentHypotheses& hypotheses)
{
	const auto* const root = new CConstituentHypothesis(*structure->Root, *structure, nullptr, *this);
	CConstituentHypotheses ofClasses;
	root->GenerateHypotheses(CConstituentHypothesis::TPass::First, ofClasses);
	hypotheses = ofClasses;
	CConstituentHypotheses translated;
	for (const CConstituentHypothesis* const ofClass : ofClasses) {
		CTranslationHypothesesCreator(*ofClass).CreateHypotheses(translated);
		hypotheses.insert(hypotheses.end(), translated.begin(), translated.end());
	}
	sortByQuality(hypotheses);
}

void CSynthesizer::SynthesizeConstituent(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results)
{
	results.clear();
	if (const CHypothesisCache::CEntry* const known = cache.Find(hypothesis)) {
		for (const CConstituentHypothesis* const result : known->Results)
			results.push_back(CHypothesisCache::ReplayCachedResult(hypothesis, *known->Key, *result));
	} else {
		expandWithinBudget(hypothesis, results);
	}
	// The slot quality depends on the parent's class, so it is worked out for replayed results as
	// well as for new ones, and before the sorting, which relies on it.
	for (CConstituentHypothesis* const result : results) {
		if (result->Parent != nullptr && result->Parent->Class != nullptr)
			result->CalculateSlotQuality(result->Parent->Class);
	}
	sortByQuality(results);
}

// Each change of the tree beyond those that were seen before wins some budget back.
void CSynthesizer::expandWithinBudget(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results)
{
	constexpr int budgetPerChange = 10;
	const int size = hypothesis.Constituent->GetSubtreeSize();
	// The limit is set from the present count, not from zero. With four nodes and a count of 100
	// it is 8 + 40 + 100 = 148, so the constituent may use 48 more, as long as the sentence has
	// them.
	budgets.push_back(size * size / 2 + 10 * size + constituentHypothesisCount);
	ExpandHypothesis(hypothesis, results);
	// An expansion without a result costs one all the same, so fruitless attempts use up the
	// budget too.
	constituentHypothesisCount += std::max(1, static_cast<int>(results.size()));
	if (isCacheUsed && CHypothesisCache::AreResultsCacheable(hypothesis, results))
		cache.Add(hypothesis, results);
	if (hypothesis.TransformationCount > maximalChangeCount) {
		// If the most changes seen so far were one and this hypothesis has three, 20 are given
		// back. A second hypothesis with three changes gets nothing.
		constituentHypothesisCount -= budgetPerChange * (hypothesis.TransformationCount - maximalChangeCount);
		maximalChangeCount = hypothesis.TransformationCount;
	}
	budgets.pop_back();
}

// The class is used in idioms only, and no translation has chosen one yet.
static bool mustChooseIdiom(const CConstituentHypothesis& hypothesis)
{
	const CObjectList<CCollocation>& idioms = hypothesis.Class->GetIdioms();
	const auto isChosen = [&](const CTranslation* translation) {
		return translation->GetTargetType() == TTranslationType::Idiom &&
		       std::ranges::find(idioms, &translation->GetTargetItem()->GetCollocation()) != idioms.end();
	};
	// Idioms are compared by address, so a translation counts only if its target is one of the
	// very collocations the class lists.
	return !idioms.IsEmpty() && !hypothesis.ChainReachesLinkedNode(*hypothesis.Constituent) &&
	       std::ranges::none_of(hypothesis.Constituent->Translations, isChosen);
}

void CSynthesizer::ExpandHypothesis(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results)
{
	if (!IsBudgetLeft())
		return;
	CConstituentHypotheses ofParadigms;
	hypothesis.GenerateParadigmHypotheses(ofParadigms);
	const bool isIdiomWanted = mustChooseIdiom(hypothesis);
	for (const CConstituentHypothesis* const ofParadigm : ofParadigms) {
		if (!isIdiomWanted) {
			DescendHypothesis(*ofParadigm, results);
			continue;
		}
		// Each paradigm is tried with each idiom, so two paradigms and three idioms make up to six
		// descents. An idiom for which no hypothesis can be made is passed over.
		for (const CCollocation* const idiom : hypothesis.Class->GetIdioms()) {
			if (const auto* const ofIdiom = ofParadigm->CreateLexemeObjectHypothesis(idiom->GetRootItem()))
				DescendHypothesis(*ofIdiom, results);
		}
	}
}

void CSynthesizer::DescendHypothesis(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results)
{
	if (!IsBudgetLeft())
		return;
	bool isReshaped = false;
	const CConstituentHypothesis* const withModel = hypothesis.ApplyModelAndRules(isReshaped);
	if (withModel == nullptr)
		return;
	if (!isReshaped) {
		if (CConstituentHypothesis* const finished = withModel->SearchDiatheses())
			results.push_back(finished);
		return;
	}
	// The rules have changed the tree, so the hypotheses are generated anew and expanded again,
	// within the budget of the same constituent.
	CConstituentHypotheses alternatives;
	withModel->GenerateHypotheses(CConstituentHypothesis::TPass::Later, alternatives);
	// The list may already hold results of other paradigms, so only growth shows that an
	// alternative succeeded. With two results before, the first alternative that makes it three
	// ends the search.
	const std::size_t countBefore = results.size();
	for (const CConstituentHypothesis* const alternative : alternatives) {
		ExpandHypothesis(*alternative, results);
		if (results.size() > countBefore)
			return;
	}
}

// ==== Reports

void CSynthesizer::reportUse() const
{
	CEngineContext& context = GetCurrentEngineContext();
	CEngineStatistics& statistics = context.Statistics;
	if (statistics.IsOn) {
		// This is the count after the refunds of expandWithinBudget, and after a forced round it
		// covers that round alone.
		statistics.GetOrAddNamedCounter(u"NumberOfSynthesisConstituentHypothesis").Add(constituentHypothesisCount);
		statistics.GetOrAddNamedCounter(u"NumberOfSynthesisDiathesesHypothesis").Add(diathesisHypothesisCount);
	}
	if (context.Switches.UsedObjectsToReport.IsEmpty())
		return;
	structure->Root->ForEachInSubtree([&](const CConstituent& node) {
		for (const CTranslation* const translation : node.Translations) {
			if (const CCollocationItem* const item = translation->GetTargetItem())
				RegisterUsedCollocation(item->GetCollocation(), nullptr, OU_Used);
		}
	});
}

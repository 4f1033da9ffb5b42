/*
 * Sets up the graph of rough constituents over a stretch of text, answers questions about where
 * they lie, and walks along their conjuncts. A new graph starts as permissive as possible, with no
 * limits and with all slots and rules of the dictionary admitted. Constituents are then added one
 * by one and numbered in that order, and sets of such numbers are what the questions and walks
 * work on. The walks share one set of visited numbers, which keeps them finite even if the links
 * form a circle.
 */
#include "syntax/rough/GenericConstituentsGraph.h"

#include "context/EngineContext.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SurfaceSlot.h"

// --- Making a graph

static GenericGraphSettings settingsWithoutLimits()
{
	constexpr std::int32_t unlimited = std::numeric_limits<std::int32_t>::max();
	GenericGraphSettings settings;
	// As a lower bound, ImpossibleQuality turns nothing away, just as the largest integer does as
	// an upper bound.
	settings.MinAttachmentQuality = ImpossibleQuality;
	settings.MaxAttachmentDistance = unlimited;
	settings.MaxConjunctionDistance = unlimited;
	settings.MaxNumberOfFillers = unlimited;
	settings.MaxNumberOfParents = unlimited;
	settings.ParentAttachmentQualityThreshold = ImpossibleQuality;
	settings.HomonymQualityThreshold = ImpossibleQuality;
	settings.ThresholdNumberOfArcs = unlimited;
	settings.ThresholdArcQualityDelta = ImpossibleQuality;
	settings.MaxMinigraphQualityDelta = UnsetQuality;
	return settings;
}

static void readGraphOptions(CGenericConstituentsGraph& graph)
{
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	constexpr std::u16string_view section = u"RoughAnalysis";
	graph.ControlCheckState.IsDisabled = options.IsOn(section, u"DisableControlChecking");
	graph.KeepParadigmLevels = options.IsOn(section, u"KeepParadigmLevels");
	// Unlike the switches around it, this one is on by default, and any number but 1 turns it off.
	graph.CutoffByCoreDistance = options.GetNumber(section, u"CutoffByCoreDistance", 1) == 1;
	graph.ForceMarkupChecking = options.IsOn(section, u"ForceMarkupChecking");
	graph.ProhibitAutoGenericTreeLinkClassification =
		options.GetNumber(section, u"ProhibitAutoGenericTreeLinkClassification", false);
}

// Until the words are known, every slot and every rule of the dictionary may matter.
static void admitAllSlotsAndRules(CGenericConstituentsGraph& graph)
{
	const auto& slots = graph.Dictionary.SurfaceSlots();
	graph.ActiveSlots = CDynamicBitSet::Full(slots.Count());
	for (int number = 0; number < slots.Count(); ++number) {
		// A slot may enter both sets. If slots 2 and 5 can stay empty and 5 and 7 have a filling
		// rule, RuleSlots becomes 2, 5 and 7. Slots in RuleSlots aren't narrowed by the fillers
		// found in the graph, so this start is a cautious one.
		if (slots[number]->CanStayEmpty())
			graph.ControlRuleSlots.Add(number);
		if (slots[number]->GetRequiredFillingRule() != nullptr)
			graph.RequiredFillingSlots.Add(number);
	}
	graph.RuleSlots = graph.ControlRuleSlots;
	graph.RuleSlots.Unite(graph.RequiredFillingSlots);
	graph.AllRuleSlots = graph.RuleSlots;
	graph.EllipsisSlotClosure = graph.ControlRuleSlots;
	graph.RequiredFillingClosure = graph.ControlRuleSlots;
	graph.CandidateConjunctionRules = CDynamicBitSet::Full(graph.Dictionary.ConjunctionRules().Count());
}

CGenericConstituentsGraph::CGenericConstituentsGraph(const CSemanticDictionary& dictionary,
                                                     const CLexicalStructure* lexicalStructure,
                                                     const CGenericLexicalStructure& genericLexicalStructure, int begin,
                                                     int end)
	: Dictionary(dictionary),
	  QualityCalculator(GetCurrentEngineContext().GetQualityCalculator(dictionary.GetLanguage())),
	  LexicalStructure(lexicalStructure),
	  GenericLexicalStructure(genericLexicalStructure),
	  BeginPosition(begin),
	  EndPosition(end),
	  OuterBegin(begin),
	  Settings(settingsWithoutLimits()),
	  UniversalGrammarValue(CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults)),
	  AllModelsGrammarValue(CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::None)),
	  SentenceGrammarValue(AllModelsGrammarValue),
	  UnitedGrammarValue(AllModelsGrammarValue),
	  RequiredFillingGrammarValue(AllModelsGrammarValue)
{
	// The members are already built when this is checked. Several grammar values are copied from
	// AllModelsGrammarValue, so that member has to be declared before them in the class.
	Verify(genericLexicalStructure.Language == dictionary.GetLanguage(), "the words are of another language");
	UniversalGrammarValue.SelectGrammeme(dictionary.Header().AnalysisGrammeme);
	admitAllSlotsAndRules(*this);
	readGraphOptions(*this);
}

CGenericConstituent& CGenericConstituentsGraph::AddConstituent(CGenericModel& model)
{
	// The number is the count before the constituent is added, so the first gets 0. It must be
	// read before the push below, and the model is kept by address, not copied.
	auto* const constituent = new CGenericConstituent(model, *this, ConstituentCount());
	Models.push_back(&model);
	Constituents.push_back(constituent);
	return *constituent;
}

// --- Questions

bool CGenericConstituentsGraph::NeedsFullAnalysis() const
{
	// Two positions are the edges of a single gap, so a longer stretch needs the full analysis at
	// once, and a shorter one only if a dictionary word carries the flag.
	return GetPositionCount() > 2 || std::ranges::any_of(Constituents, [](const CGenericConstituent* word) {
			   return word->IsWordOfDictionary() && word->Model->Family->HasClassFlag80;
		   });
}

bool CGenericConstituentsGraph::HasConstituentEndingAtOrBefore(const CDynamicBitSet& ids, int position) const
{
	// The answer for an empty set is false, here and in the next method.
	// RefreshParentSideGrammemes() relies on this for constituents without parents.
	return std::ranges::any_of(ids, [&](int id) { return GetConstituent(id).CoreEnd <= position; });
}

bool CGenericConstituentsGraph::HasConstituentBeginningAtOrAfter(const CDynamicBitSet& ids, int position) const
{
	return std::ranges::any_of(ids, [&](int id) { return GetConstituent(id).CoreBegin >= position; });
}

bool CGenericConstituentsGraph::BeginsInCutWord(const CGenericConstituent& constituent) const
{
	// The graph must begin later than the outer stretch, or nothing has been cut off. Then either
	// the constituent begins at the first position of the graph, or it is what remains of a longer
	// source: with a source from 4 to 7, a core from 5 to 7 qualifies.
	if (OuterBegin >= BeginPosition)
		return false;
	return constituent.CoreBegin == LogCoords->FindPosition(BeginPosition) ||
	       (constituent.SourceId != CGenericConstituent::NoConstituent &&
	        GetConstituent(constituent.SourceId).CoreBegin < constituent.CoreBegin);
}

bool CGenericConstituentsGraph::EndsInCutWord(const CGenericConstituent& constituent) const
{
	// The same test at the other end, but here a flag tells whether there was a cut.
	if (!IsCutAtEnd)
		return false;
	return constituent.CoreEnd == LogCoords->FindPosition(EndPosition) ||
	       (constituent.SourceId != CGenericConstituent::NoConstituent &&
	        constituent.CoreEnd < GetConstituent(constituent.SourceId).CoreEnd);
}

void CGenericConstituentsGraph::GetMatchedEllipsisTemplates(CArray<const CEllipsisTemplateItem*>& items) const
{
	// Earlier contents of the array are dropped, and the items come in the order of the map.
	items.clear();
	items.reserve(MatchedEllipsisTemplates.size());
	for (const auto& [item, record] : MatchedEllipsisTemplates) {
		// Looking up the key must lead back to the very record being visited.
		Verify(MatchedEllipsisTemplates.Find(item) == &record, "a template item has two records");
		items.push_back(item);
	}
}

// --- Walks along chains of conjuncts

void CGenericConstituentsGraph::VisitDescendantsPostOrder(int id, CDynamicBitSet& visited)
{
	if (visited.Contains(id))
		return;
	// Marked before going deeper, so a path that returns to this constituent ends there.
	visited.Add(id);
	CGenericConstituent& constituent = GetConstituent(id);
	for (const int conjunct : constituent.LeftConjuncts)
		VisitDescendantsPostOrder(conjunct, visited);
	// The conjuncts on the left have been visited by now, so the recheck can build on their state.
	constituent.RecheckLeftSharedFillers();
}

void CGenericConstituentsGraph::VisitAllPostOrder()
{
	CDynamicBitSet visited;
	for (int id = 0; id < ConstituentCount(); ++id) {
		if (visited.Contains(id))
			continue;
		visited.Add(id);
		CGenericConstituent& constituent = GetConstituent(id);
		for (const int conjunct : constituent.RightConjuncts)
			VisitDescendantsPostOrder(conjunct, visited);
		// Again after the walk, once the conjuncts on the right have been visited.
		constituent.RecheckRightSharedFillers();
	}
}

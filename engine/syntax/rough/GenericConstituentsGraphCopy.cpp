/*
 * Duplicates a rough graph, or a single constituent of it in a shorter form. A whole copy starts
 * as an empty graph over the same stretch and takes the settings, the summaries, the slots and
 * rules, and then the models and constituents, in that order. Models and constituents are made
 * anew, while the coordinate system is shared by pointer. Cutting a constituent works on the graph
 * itself instead: it adds one more model and constituent and leaves the given ones as they were.
 */
#include "syntax/rough/GenericConstituentsGraph.h"

// --- A copy of the whole graph

static void copyGraphSettings(const CGenericConstituentsGraph& source, CGenericConstituentsGraph& copy)
{
	copy.Settings = source.Settings;
	copy.ParallelContext = source.ParallelContext;
	copy.KeepParadigmLevels = source.KeepParadigmLevels;
	copy.CutoffByCoreDistance = source.CutoffByCoreDistance;
	copy.ForceMarkupChecking = source.ForceMarkupChecking;
	copy.ProhibitAutoGenericTreeLinkClassification = source.ProhibitAutoGenericTreeLinkClassification;
	copy.KeepEllipsisTemplateUse = source.KeepEllipsisTemplateUse;
	copy.KeepEllipsisDetails = source.KeepEllipsisDetails;
}

// Without the answers that the source has found from them: the copy begins by collecting them anew.
static void copyGraphSummaries(const CGenericConstituentsGraph& source, CGenericConstituentsGraph& copy)
{
	copy.AllModelsGrammarValue = source.AllModelsGrammarValue;
	copy.SentenceGrammarValue = source.SentenceGrammarValue;
	copy.UnitedGrammarValue = source.UnitedGrammarValue;
	copy.RequiredFillingGrammarValue = source.RequiredFillingGrammarValue;
	copy.LayoutFilterValues = source.LayoutFilterValues;
	copy.LayoutGrammarValues = source.LayoutGrammarValues;
	copy.LexemesInText = source.LexemesInText;
	copy.ValuesOfClasses = source.ValuesOfClasses;
	// Of the caches that const questions fill, this one alone comes along: it leads from value to
	// value and says nothing about the models.
	copy.UniversalValues = source.UniversalValues;
	copy.UnfillableSlots = source.UnfillableSlots;
}

static void copyGraphSlotsAndRules(const CGenericConstituentsGraph& source, CGenericConstituentsGraph& copy)
{
	copy.ActiveSlots = source.ActiveSlots;
	copy.RuleSlots = source.RuleSlots;
	copy.ControlRuleSlots = source.ControlRuleSlots;
	copy.EllipsisSlots = source.EllipsisSlots;
	copy.RequiredFillingSlots = source.RequiredFillingSlots;
	copy.EllipsisSlotClosure = source.EllipsisSlotClosure;
	copy.RequiredFillingClosure = source.RequiredFillingClosure;
	copy.AllRuleSlots = source.AllRuleSlots;
	copy.CandidateConjunctionRules = source.CandidateConjunctionRules;
	copy.ConjunctionPositions = source.ConjunctionPositions;
	copy.RuleNodeSet = source.RuleNodeSet;
	copy.MatchedEllipsisTemplates = source.MatchedEllipsisTemplates;
}

static void copyModelsAndConstituents(const CGenericConstituentsGraph& source, CGenericConstituentsGraph& copy)
{
	using CGraph = CGenericConstituentsGraph;
	CHashMap<const CGenericModel*, CGenericModel*> copies;
	for (const auto list : {&CGraph::Models, &CGraph::ExtraModels, &CGraph::RequiredFillingModels}) {
		(copy.*list).reserve((source.*list).size());
		for (const CGenericModel* const model : source.*list) {
			// Should a model be listed twice, the first meeting finds null here and makes the
			// copy, and later ones reuse it, so what was shared stays shared.
			CGenericModel*& copied = copies[model];
			if (copied == nullptr)
				copied = model->CopyToGraph(copy);
			(copy.*list).push_back(copied);
		}
	}

	copy.Constituents.reserve(source.Constituents.size());
	for (const CGenericConstituent* const constituent : source.Constituents) {
		const auto model = copies.find(constituent->Model);
		Verify(model != copies.end(), "the graph does not list the model of a constituent");
		// Going through the list in order keeps each constituent at its old index, which is its
		// id.
		copy.Constituents.push_back(new CGenericConstituent(*constituent, *model->second, copy));
	}
}

// The caches of link qualities stay behind: their keys name this graph's models, which nobody asks the copy about.
std::unique_ptr<CGenericConstituentsGraph> CGenericConstituentsGraph::Copy() const
{
	auto copy = std::make_unique<CGenericConstituentsGraph>(Dictionary, LexicalStructure, GenericLexicalStructure,
	                                                        BeginPosition, EndPosition);
	copy->IsCopy = true;
	copy->OuterBegin = OuterBegin;
	copy->IsCutAtEnd = IsCutAtEnd;
	copy->LogCoords = LogCoords;
	copy->HasHyphenoidCopies = HasHyphenoidCopies;
	copy->SentenceBreakQualities = SentenceBreakQualities;
	copyGraphSettings(*this, *copy);
	copyGraphSummaries(*this, *copy);
	copyGraphSlotsAndRules(*this, *copy);
	// Last, since models and constituents are made with a reference to the copy, which by now has
	// its settings and summaries.
	copyModelsAndConstituents(*this, *copy);
	return copy;
}

// --- A shorter copy of one constituent

// A word may end anywhere inside a gap; none that ends there may stick out of the brackets.
static int findLastWordEndUpTo(const CGenericConstituentsGraph& graph, int position)
{
	// Positions are logical, ends are nodes, and a position may span several nodes. If it begins
	// at node 7 and a word with a core up to it ends at node 8, the result is 8; with no such word
	// it is 7.
	int end = graph.LogCoords->GetBegin(position);
	for (const CGenericConstituent* const constituent : graph.Constituents) {
		if (constituent->HasCore() && constituent->CoreEnd <= position)
			end = std::max(end, constituent->GetFirstArc().End);
	}
	return end;
}

CGenericConstituent& CGenericConstituentsGraph::GetTruncatedConstituent(const CGenericConstituent& constituent,
                                                                        int position)
{
	Verify(constituent.CoreBegin < position && position <= constituent.CoreEnd, "a core is cut outside of itself");
	Verify(constituent.Model->Arcs.size() == 1 && constituent.IsBracketed() &&
	           constituent.GetFirstArc().Type == SembraEngine::LWT_BracketedOrUnknown,
	       "only a single phrase in brackets can be cut");

	// The arc is duplicated because its end is about to change, and the given constituent goes on
	// using the old one.
	auto* const arc = new CGenericLexicalArc(constituent.GetFirstArc());
	arc->IsRare = true;
	// With an arc that ends at 12 and a last word end of 9, both ends become 9; the minimum keeps
	// the cut from lengthening the phrase.
	arc->End = arc->InternalEnd = std::min(findLastWordEndUpTo(*this, position), arc->End);
	CGenericModel* const model = constituent.Model->CopyToGraph(*this);
	model->Arcs[0] = arc;

	CGenericConstituent& truncated = AddConstituent(*model);
	truncated.SourceId = constituent.Id;
	truncated.Initialize(truncated.Id);
	return truncated;
}

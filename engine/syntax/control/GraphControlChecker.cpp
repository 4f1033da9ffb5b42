/*
 * Runs a light pass over a graph of precise constituents, and chooses from numeric options how
 * much of the graph is logged. The pass marks the constituents first, because narrowing their
 * grammar values reads the marks. The collocation check then works on the narrowed values, and
 * filler variants are prepared last, after the loop has reset the flag that says they are ready.
 */
#include "syntax/control/GraphControlChecker.h"

#include "context/EngineContext.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/control/GraphNarrowing.h"

CGraphControlChecker::CGraphControlChecker()
{
	const auto isSet = [&options = GetCurrentEngineContext().Options](std::u16string_view key) {
		return options.GetNumber(u"PreciseAnalysis", key, 0) != 0;
	};
	if (isSet(u"OutputSyntacticPreciseConstituentsGraph")) {
		// The option for models has an effect only together with the one for the graph.
		OutputMode = isSet(u"OutputSyntacticPreciseConstituentsModels") ? TPreciseLogMode::AllVariantsWithModels
		                                                                : TPreciseLogMode::AllVariants;
	}
}

void CGraphControlChecker::RunLightPass(CRoots roots, TGraphKind kind)
{
	// The collocation checker is made from the first root, so an empty list must stop here.
	if (roots.empty())
		return;
	Marks.MarkConstituents(roots, CConstituentMarks::TParentOccurrences::Skipped);
	ApplyParentCapitalization(roots, TCheckMode::Tolerant);
	for (CPreciseConstituent* const constituent : Marks.Constituents) {
		if (kind == TGraphKind::Emergency)
			constituent->AddCoreBonus();
		NarrowGrammarValueByMarks(constituent->GrammarValue, Marks[*constituent]);
		constituent->AreSlotVariantsPrepared = false;
	}

	auto collocations = CPreciseCollocationChecker::ForUnlinkedTrees(*roots.front());
	collocations.DoReorderFillerVariants = false; // all are prepared anew in any case
	collocations.CheckGraph(roots);

	CPreciseConstituentSet prepared;
	for (CPreciseConstituent* const root : roots)
		PrepareFillerVariantsRecursively(*root, prepared, TConjunctRating::ByClasses);
	WriteGraphToXml(roots, kind);
}

#include "results/export/TranslationExporter.h"

#include "context/EngineContext.h"
#include "semantics/analysis/LeftContext.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/trees/PreciseAnalysisResult.h"
#include "synthesis/SentenceSynthesis.h"
#include "synthesis/SourceSentenceInfo.h"

CPtr<CSemanticSentenceImpl> ExportTranslation(const PreciseAnalysisResult& result)
{
	const CEngineContext& context = GetCurrentEngineContext();
	const CLeftContext noSentences;
	CSourceSentenceInfo source = {.LeftContext = noSentences, .Language = context.Source().Language};
	if (const CGenericLexicalArc* const arc = result.GetRoot().GetCoreArc()) {
		source.Begin = arc->Begin;
		source.End = arc->End;
	}
	source.Translations = result.Translations;
	const CSynthesizedSentence synthesized = SynthesizeSentence(result, source);
	if (synthesized.Structure == nullptr)
		return {};
	const CMemoryManagerSwitcher defaultManager;
	const auto sentence = MakeObject<CSemanticSentenceImpl>();
	const CUnicodeString text = synthesized.Text->GetText();
	sentence->InitWithLogCoords(context.Target().Language, text, {});
	sentence->AddStructureInfo(0, 0, synthesized.Text->IsCorrectlySynthesized);
	return sentence;
}

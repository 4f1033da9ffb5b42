/*
 * Runs the stages that turn the host's phrase into a tree ready for writing, and holds the frame
 * they share: log nodes, timers and the handling of failures. Transform calls the stages in a
 * fixed order, each changing Target for the next. A failed stage goes through FallBack, which
 * marks the result as an emergency one and either lets the work go on or throws.
 */
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"

#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "semantics/structure/SemanticStructureLog.h"

using SembraEngine::CNormalFormSynthesizerException;

CNormalFormSynthesizerStructureTransformer::CNormalFormSynthesizerStructureTransformer(
	const CStructureForSynthesisImpl& structure, const CGrammarValueConvertor& convertor, CNormalFormTimers& timers,
	TEmergency emergency)
	: Structure(structure),
	  Convertor(convertor),
	  Dictionary(*convertor.GetDictionary()),
	  Log(GetCurrentDebugLog()),
	  DebugEnabled(Log.IsEnabled()),
	  Timers(timers),
	  emergency(emergency)
{
	CheckSourceStructure(structure.Root != nullptr);
}

void CNormalFormSynthesizerStructureTransformer::Transform()
{
	using enum CNormalFormSynthesizerException::TErrorCode;
	ExportSourceData();
	CreateSynthesisModels();
	{
		const CStage stage(*this, u"Non-tree links creation", NFT_NonTreeLinksCreation);
		Target.Root->OrderChildrenBySourcePosition();
		// A failure doesn't skip the filter below, which works on whatever links there are.
		if (!CreateNonTreeLinks())
			FallBack(u"!!!Emergency non-tree links", FailedToCreateNonTreeLinks);
		// The filter runs in any case, but its failure is reported only if no stage has fallen
		// back before.
		if (!FilterControlledCategory() && !EmergencyUsed)
			FallBack(u"!!!Failed to filter Controlled grammar category", FailedToCreateNonTreeLinks);
		dump(u"Result");
	}
	{
		const CStage stage(*this, u"Conjunction models selection", NFT_ConjunctionModelsSelection);
		if (!SelectConjunctionModels())
			FallBack(u"!!!Emergency conjunction models", FailedToCreateConjunctionModels);
		dump(u"Result");
	}
	if (!NormalizeStructure())
		FallBack(u"!!!Emergency normalization", FailedToNormalizeStructure);

	// Without a name it opens no log node. It lives to the end of the method, so its time includes
	// the soft filtering and the last dump, even if no order is synthesized.
	const CStage timer(*this, {}, NFT_LinearOrderCalculation);
	if (IsSubtreeOutsideMap(*Target.Root)) { // else the order of the source text will do
		const CStage stage(*this, u"Linear order synthesis");
		AddTermTranslations(*Target.Root);
		SynthesizeLinearOrder(*Target.Root);
	}
	const CStage stage(*this, u"Soft filtering morphology grammemes");
	// Starts from the children; the root itself is not passed to the filter.
	for (const CConstituentChild& entry : Target.Root->Children)
		SoftFilterMorphologyGrammemes(*entry.Child);
	dump(u"Result");
}

// ==== Frame of the stages

CNormalFormSynthesizerStructureTransformer::CStage::CStage(CNormalFormSynthesizerStructureTransformer& transformer,
                                                           std::u16string_view name,
                                                           std::optional<TNormalFormTimer> timer)
	: timer(transformer.DebugEnabled && timer.has_value() ? &transformer.Timers[*timer] : nullptr),
	  node(&transformer.Log, transformer.DebugEnabled && !name.empty(), name)
{
}

void CNormalFormSynthesizerStructureTransformer::dump(std::u16string_view title) const
{
	if (DebugEnabled)
		WriteSemanticStructure(Log, Target, title);
}

void CNormalFormSynthesizerStructureTransformer::reportProblem(std::u16string_view message) const
{
	if (!DebugEnabled)
		return;
	// Marks the node opened next, which closes at once and carries only the message.
	Log.AddNodeNamePrefix(u"*");
	CXmlLogNodeScope(&Log, true, message);
}

void CNormalFormSynthesizerStructureTransformer::FallBack(std::u16string_view message, TErrorCode code)
{
	// The flag and the report come before the throw, so the log names the failed stage even when
	// the request ends here.
	EmergencyUsed = true;
	reportProblem(message);
	if (emergency == TEmergency::Refused)
		throw CNormalFormSynthesizerException(code);
}

/*
 * Turns a synthesised translation into a semantic sentence of the target language. The constructor
 * lays out the text and its gaps, then the tree is exported from the root down, each node getting
 * a core, a constituent and a link to its parent. Links outside the tree follow, because they need
 * the map from nodes to constituents that this walk fills. The same code serves translations made
 * elsewhere and those that ExportTranslation synthesises itself from an analysis result.
 */
#include "results/export/TranslationExporter.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/OrderRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/Constants.h"
#include "results/export/NodeConstituents.h"
#include "results/export/TargetTextPositions.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/translations/Translation.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/PreciseAnalysisResult.h"
#include "synthesis/SentenceSynthesis.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Works on the heap of the analysis; what it makes refers to nothing there.
class CTranslationExporter {
public:
	explicit CTranslationExporter(const CSynthesizedSentence& translation)
		: translation(translation), positions(*translation.Text, *translation.Structure->Root)
	{
		// The log positions that cores and constituents get later are indices into this array of
		// gaps.
		sentence->InitWithLogCoords(dictionary.GetLanguage(), translation.Text->GetText(), positions.GetGaps());
	}

	// To be called once per exporter, since it adds its structure and root to the one sentence
	// made with the object.
	CPtr<CSemanticSentenceImpl> ExportSentence()
	{
		const bool isCorrect = translation.Text->IsCorrectlySynthesized;
		sentence->AddStructureInfo(0, 0, isCorrect);
		// Has to be set before the tree is exported: exportChild may still raise the flag for an
		// emergency slot, and a later assignment would wipe that out.
		sentence->IsAnalysedInEmergency = !isCorrect;
		sentence->AddStructureRoot(exportConstituent(*translation.Structure->Root));
		for (const auto* const links : {&translation.Structure->NonTreeLinks, &translation.Structure->CommonChildLinks})
			std::ranges::for_each(*links, [this](const auto& link) { exportNonTreeLink(link); });
		sentence->AssignConstituentIds();
		return sentence;
	}

private:
	const CSynthesizedSentence& translation;
	const CSemanticDictionary& dictionary = GetCurrentEngineContext().Target().Dictionary.Get();
	const CTargetTextPositions positions;
	const CPtr<CSemanticSentenceImpl> sentence = makeSentence();
	CNodeConstituents constituents;

	static CPtr<CSemanticSentenceImpl> makeSentence()
	{
		// The sentence outlives the heap of the analysis, so it is made under the default memory
		// manager. The switch ends with this function.
		const CMemoryManagerSwitcher defaultManager;
		return MakeObject<CSemanticSentenceImpl>();
	}

	CSemanticConstituentImpl& exportConstituent(const CConstituent& node);
	void exportChild(const CConstituentChild& entry, CSemanticConstituentImpl& parent);
	CSemanticCoreImpl& createCore(const CConstituent& node);
	SembraEngine::TLexicalWordType GetLexicalSegmentType(const CConstituent& node) const;
	bool isBracketed(const CConstituent& node) const
	{
		return std::ranges::find(translation.BracketedConstituents, &node) != translation.BracketedConstituents.end();
	}
	void exportNonTreeLink(const CSemanticStructureNonTreeLink& source);
};

const CSynthesisModel& modelOf(const CConstituent& node)
{
	Verify(node.Model != nullptr, "a node of a translation was never realised");
	return *node.Model;
}

// Calls visit(item) for the items of collocations that the node stands for: whole ones, or parts.
enum class TItems { Whole, Parts };
// An item without a parent is a whole collocation, and one with a parent is a part. Whole ones are
// attached to the constituent of the node, parts to the link that leads to it. Translations
// without a target item are skipped in both cases.
template <class TVisit>
void forEachCollocationItem(const CConstituent& node, TItems items, TVisit visit)
{
	for (const CTranslation* const translation : node.Translations) {
		const CCollocationItem* const item = translation->GetTargetItem();
		if (item != nullptr && (item->GetParent() == nullptr) == (items == TItems::Whole))
			visit(*item);
	}
}

// Recurses through exportChild, so when it returns the whole subtree is in the sentence and the
// caller only has to link it.
CSemanticConstituentImpl& CTranslationExporter::exportConstituent(const CConstituent& node)
{
	const CSynthesisModel& model = modelOf(node);
	CSemanticConstituentImpl& constituent = sentence->CreateConstituent();
	constituent.Core = &createCore(node);
	constituent.StructureNumbers.Add(0);
	positions.SetSubtreePlace(node, constituent);
	constituents.Add(&node, &constituent);

	if (const CEllipsisTemplateItem* const item = model.EllipsisTemplateItem)
		constituent.EllipsisTemplates.Add(GetObjectId(item, item));
	// Each set bit is an index into the forms of the paradigm: a mask of 5 selects forms 0 and 2.
	// The mask needs a variable of its own because the bit set is given a span over it.
	const std::uint32_t forms = model.GetCommunicativeForms();
	for (const int index : CDynamicBitSet({&forms, 1})) {
		const CCommunicativeForm* const form = model.SyntParadigm->GetCommunicativeParadigm()->GetForms()[index];
		constituent.CommunicativeForms.Add(GetObjectId(form, form));
	}
	forEachCollocationItem(node, TItems::Whole, [&](const CCollocationItem& item) {
		sentence->Collocations.AddConstituent(item, constituent);
	});
	for (const CConstituentChild& entry : node.Children)
		exportChild(entry, constituent);
	return constituent;
}

void CTranslationExporter::exportChild(const CConstituentChild& entry, CSemanticConstituentImpl& parent)
{
	const CConstituent& child = *entry.Child;
	CSemanticTreeLink link(parent, exportConstituent(child));
	link.SemanticSlot = entry.SemanticSlot;
	link.SurfaceSlot = entry.SurfaceSlot;
	if (entry.SurfaceSlotRef != nullptr) {
		// Agreement is a matter between two nodes, so the grammar values of parent and child are
		// both needed. A child without a surface slot has no agreement variants.
		AddAgreementVariants(entry.SurfaceSlotRef->GetSlot(), child.Parent->GrammarValue, child.GrammarValue,
		                     link.AgreementRuleVariants);
		sentence->IsAnalysedInEmergency |= entry.SurfaceSlotRef->IsEmergencySlot();
	}
	parent.AddChildLinks({&link, 1});
	// Each child is added as an alternative of its own with a single link, so the newest is the
	// last alternative, at index 0. Collocations must be given this stored link, as the local one
	// is gone when the function returns.
	auto& stored = static_cast<CSemanticTreeLink&>(parent.GetChildLink(parent.GetChildAlternativeCount() - 1, 0));
	forEachCollocationItem(child, TItems::Parts,
	                       [&](const CCollocationItem& item) { sentence->Collocations.AddTreeLink(item, stored); });
}

// --- Words

SembraEngine::TLexicalWordType CTranslationExporter::GetLexicalSegmentType(const CConstituent& node) const
{
	// The order of the tests decides the type. A node without a word is handled first, then a
	// missing or unknown lexeme, which also guards the dereferences below; numbers are told apart
	// only among special lexemes.
	const CTargetWord* const word = positions.FindWord(node);
	if (word == nullptr)
		return isBracketed(node) ? SembraEngine::LWT_BracketedOrUnknown : SembraEngine::LWT_NoCore;
	if (word->Lexeme == nullptr || IsUnknownWordClass(*word->Lexeme))
		return SembraEngine::LWT_Unknown;
	if (word->Lexeme->IsSpecial())
		return word->Lexeme->HasLemma(LexicalClassNumber) ? SembraEngine::LWT_Number : SembraEngine::LWT_Special;
	// The root has no slot in a parent, so a null slot counts as a normal word.
	const CSurfaceSlotInstance* const slot = node.GetSurfaceSlotRefInParent();
	return slot != nullptr && slot->GetSlot().GetType() == TSurfaceSlotType::Grammar ? SembraEngine::LWT_Grammar
	                                                                                 : SembraEngine::LWT_Normal;
}

CSemanticCoreImpl& CTranslationExporter::createCore(const CConstituent& node)
{
	const CSynthesisModel& model = modelOf(node);
	CSemanticCoreImpl::CMainProperties properties = {.SyntParadigm = model.SyntParadigm->GetNumber(),
	                                                 .IsBracketed = isBracketed(node),
	                                                 .IsSubstitutedProform = node.IsSubstitutedProform,
	                                                 .LexicalSegmentType = GetLexicalSegmentType(node)};
	// Fills in the place before the properties are handed to the core. A node without a word keeps
	// the defaults.
	positions.SetWordPlace(node, properties);

	CSemanticCoreImpl& core = sentence->CreateCore();
	core.GenericId = node.ID;
	core.SetMainProperties(properties);
	// Stays empty for a node without a word or a lexeme; the core still gets its class from the
	// model.
	CArray<std::int32_t> lexemes;
	if (const CTargetWord* const word = positions.FindWord(node); word != nullptr && word->Lexeme != nullptr)
		lexemes.push_back(word->Lexeme->GetNumber());
	core.SetLexemesAndClasses(dictionary, lexemes, std::array{model.LexicalClass->GetNumber()});
	if (model.PronounClass != nullptr)
		core.OriginalLexicalVariants.Add(model.PronounClass->GetNumber());

	// Source positions are stored relative to the start of the source sentence: with a start of
	// 120, a word at 125..131 becomes 5..11. An empty range leaves the fields of the core
	// untouched.
	if (node.TextInfo && node.TextInfo->Word.Begin < node.TextInfo->Word.End) {
		const int sourceBegin = translation.Text->SourceBegin;
		Verify(node.TextInfo->Word.Begin >= sourceBegin, "a word of a translation comes from another sentence");
		core.BeginInSourceText = node.TextInfo->Word.Begin - sourceBegin;
		core.EndInSourceText = node.TextInfo->Word.End - sourceBegin;
	}
	return core;
}

// --- Links outside the tree

void CTranslationExporter::exportNonTreeLink(const CSemanticStructureNonTreeLink& source)
{
	// A link without a model is passed over here, whereas a node without one stops the export.
	if (source.Model == nullptr)
		return;
	auto link = std::make_unique<CSemanticNonTreeLinkImpl>();
	link->InitFromModel(*source.Model);
	constituents.AddNonTreeLink(std::move(link), source, *sentence);
}

} // namespace

// The exporter lives only for this expression; the returned pointer keeps the sentence.
CPtr<CSemanticSentenceImpl> ExportSynthesizedSentence(const CSynthesizedSentence& translation)
{
	return CTranslationExporter(translation).ExportSentence();
}

CPtr<CSemanticSentenceImpl> ExportTranslation(const PreciseAnalysisResult& result)
{
	// An empty left context: the sentence is translated as if none came before it.
	const CLeftContext noSentences;
	const CSynthesizedSentence translation = SynthesizeSentence(result, DescribeSourceSentence(result, noSentences));
	if (CXmlLog& log = GetCurrentDebugLog(); log.IsEnabled()) {
		log.OpenNode(u"TargetText", translation.Text->GetText());
		log.CloseNode();
	}
	// Must precede the export, because the exporter dereferences the structure as soon as it is
	// constructed. The text has already been logged by then.
	if (translation.Structure == nullptr)
		return {};
	const CPtr<CSemanticSentenceImpl> sentence = ExportSynthesizedSentence(translation);
	// These bounds come from the graph of the source sentence, not from the translated text, and
	// so tie the translation to the stretch it was made from.
	const CGenericConstituentsGraph& words = *result.GetRoot().GenericConstituent->Graph;
	sentence->GenericGraphBegin = words.BeginPosition;
	sentence->GenericGraphEnd = words.EndPosition;
	return sentence;
}

/*
 * Copies the tree of meanings of one analysed sentence into a sentence object for export. The
 * nodes go first, and each constituent is registered under its node, because the links,
 * collocations and antecedents that follow look up their ends in that map. Ids and the GUID are
 * assigned once the contents are complete, and after that the external context is told of them.
 * There is one structure here, so everything is filed under number 0.
 */
#include "results/export/SemanticSentenceExporter.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/words/SemanticClass.h"
#include "results/export/CoreWriter.h"
#include "results/export/ExternalContext.h"
#include "results/export/NonTreeLinkFromModel.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/rough/LogCoordSystem.h"
#include "syntax/trees/PreciseAnalysisResult.h"

// Called from the initializer list, so the check runs before the reference member is bound.
static const CSemanticStructure& getMeaningOf(const PreciseAnalysisResult& result)
{
	Verify(result.SemanticStructure != nullptr, "a sentence without semantic analysis has no tree of meanings");
	return *result.SemanticStructure;
}

CSemanticSentenceExporter::CSemanticSentenceExporter(const CSemanticDictionary& dictionary,
                                                     const CSentenceTextRecord& sentenceRecord,
                                                     const PreciseAnalysisResult& result,
                                                     const CExportSettings& settings)
	: dictionary(dictionary),
	  settings(settings),
	  structure(getMeaningOf(result)),
	  logCoords(result.GetRoot().GetLogCoords()),
	  words(sentenceRecord, *result.GetRoot().GenericConstituent, SembraEngine::ST_SemanticTree)
{
	// Registers structure 0, the number that constituents and external links are given below.
	// There is no rival structure to be rated against, and 0 is passed as its quality.
	sentence.AddStructureInfo(0, 0, result.IsCorrectlyAnalysed());
}

CPtr<CSemanticSentenceImpl> CSemanticSentenceExporter::Export(int rangeEnd)
{
	// ExportConstituent creates constituents without looking for earlier ones, so a second call
	// would put the whole tree into the same sentence again.
	Verify(sentence.IsEmpty(), "a meaning is exported twice");
	sentence.AddStructureRoot(ExportConstituent(*structure.Root));
	for (const auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
		for (const CSemanticStructureNonTreeLink& link : *links)
			ExportNonTreeLink(link);
	}
	// These are looked up in the external context before RegisterAntecedents adds the nodes of
	// this sentence, so they can find only what was registered earlier.
	for (const CSemanticStructureExternalNonTreeLink& link : structure.ExternalNonTreeLinks)
		ExportExternalNonTreeLink(link);
	exportCollocations();

	// RegisterAntecedents hands both the GUID and the constituent ids to the external context, so
	// they must be assigned after the last constituent is created and before that call.
	sentence.AssignConstituentIds();
	sentence.CreateGuid();
	RegisterAntecedents();
	if (settings.ExportLexicalResult)
		words.ExportLexicalResultView(dictionary, settings, rangeEnd);
	return words.Sentence;
}

// --- The tree

static bool hasPlaceInText(const CConstituent& node) { return node.TextInfo != nullptr && !node.IsSubstitutedProform; }

// Of a core or a constituent, from positions in the lexical structure.
template <class TPlaced>
void CSemanticSentenceExporter::setPlace(TPlaced& placed, int begin, int end) const
{
	const CSemanticSentenceCoordsConverter& converter = words.Converter;
	// The logical positions are found with the values as given; only the text positions below are
	// limited to the sentence. In a sentence from 10 to 50, a begin of 8 becomes 10 and an end of
	// 53 becomes 50 before conversion.
	placed.LogBegin = converter.ToSentenceWord(logCoords.FindPosition(begin));
	placed.LogEnd = converter.ToSentenceWord(logCoords.FindPosition(end));
	// The gaps at its ends may reach beyond the sentence, and what is empty may stand there.
	placed.Begin = converter.ConvertBegin(std::clamp(begin, converter.GetBegin(), converter.GetEnd()));
	placed.End = converter.ConvertEnd(std::clamp(end, converter.GetBegin(), converter.GetEnd()));
}

// Works down the tree recursively. The core is made first, because the constituent's range is
// widened to include it.
CSemanticConstituentImpl& CSemanticSentenceExporter::ExportConstituent(const CConstituent& node)
{
	CSemanticCoreImpl& core = CreateCore(node);
	CSemanticConstituentImpl& constituent = sentence.CreateConstituent();
	constituent.Core = &core;
	constituent.StructureNumbers.Add(0);
	if (hasPlaceInText(node)) {
		setPlace(constituent, node.TextInfo->RangeBegin, node.TextInfo->RangeEnd);
		// The word may lie outside the range noted for its node: a range of 12 to 20 with a core
		// at 8 to 11 becomes 8 to 20. The core has its place by now, since CreateCore tests the
		// same condition.
		constituent.Begin = std::min(constituent.Begin, core.Begin);
		constituent.End = std::max(constituent.End, core.End);
	}
	constituents.Add(&node, &constituent);

	for (const CConstituentChild& entry : node.Children) {
		CSemanticTreeLink link(constituent, ExportConstituent(*entry.Child));
		link.SemanticSlot = entry.SemanticSlot;
		if (entry.SurfaceSlotRef != nullptr) {
			link.SurfaceSlot = entry.SurfaceSlotRef->GetSlotNumber();
			// One emergency slot anywhere in the tree marks the whole sentence, and later children
			// cannot take the mark back.
			sentence.IsAnalysedInEmergency |= entry.SurfaceSlotRef->IsEmergencySlot();
		}
		// A call for each child gives it a slot of its own, so the slot index equals the child's
		// index in its parent. exportCollocations relies on this when it asks for link 0 of the
		// slot at GetIndexInParent().
		constituent.AddChildLinks({&link, 1});
	}
	exportConjunctions(node, constituent);
	return constituent;
}

// Entry i describes the joint between child i and the next one, and is made if child i is the head
// of a conjunction link. The last child has no next one, so with three children only 0 and 1 are
// looked at, and with none the loop doesn't start.
void CSemanticSentenceExporter::exportConjunctions(const CConstituent& node,
                                                   CSemanticConstituentImpl& constituent) const
{
	for (int i = 0; i + 1 < node.ChildCount(); ++i) {
		const auto link =
			std::ranges::find(structure.ConjunctionLinks, &node.GetChild(i), &CSemanticStructureConjunctionLink::Head);
		if (link == structure.ConjunctionLinks.end())
			continue;
		CSemanticConstituentImpl::CConjunctionInfo& conjunction = constituent.GetOrCreateConjunctionInfo(i);
		conjunction.HasConjunction = true;
		// A link without a model still counts as a conjunction; it just has no rule to name.
		if (link->Model != nullptr) {
			Verify(link->Model->Rule != nullptr, "conjuncts that no rule joins");
			conjunction.Rules.Add(GetObjectId(link->Model->Rule, link->Model->Rule));
		}
	}
}

// --- Words

// Where its links end; itself if they run in a circle.
const CConstituent& CSemanticSentenceExporter::findRepeatedNode(const CConstituent& proform) const
{
	// NonTreeLinks are searched before CommonChildLinks and the first match wins, so a node has
	// one controller at most and the path can't branch.
	const auto findController = [this](const CConstituent* node) -> const CConstituent* {
		for (const auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
			const auto link = std::ranges::find(*links, node, &CSemanticStructureNonTreeLink::Proform);
			if (link != links->end())
				return link->Controller;
		}
		return nullptr;
	};
	const CConstituent* node = &proform;
	// A path without a circle uses each link once at most, so the number of links bounds the
	// steps. If A leads to B and B to A, there are two links: after two steps none are left, yet a
	// controller is still found, and the proform itself is returned.
	for (auto stepsLeft = structure.NonTreeLinks.size() + structure.CommonChildLinks.size();
	     const CConstituent* const controller = findController(node); --stepsLeft) {
		if (stepsLeft == 0)
			return proform;
		node = controller;
	}
	return *node;
}

// None for a node that no word of the text stands for.
static const CGenericLexicalArc* findArcOfNode(const CConstituent& node)
{
	const CPreciseConstituent* const source = node.SourceConstituent;
	return source != nullptr && !source->IsCoreless() ? source->GetCoreArc() : nullptr;
}

CSemanticCoreImpl& CSemanticSentenceExporter::CreateCore(const CConstituent& node)
{
	const CPreciseConstituent* const source = node.SourceConstituent;
	const CGenericLexicalArc* const arc = findArcOfNode(node);
	// A substituted proform takes its segment type from the arc of the node it repeats, while the
	// mark of a rare form still comes from its own arc. If either arc is missing, the type is
	// LWT_NoCore or the mark is false.
	const CGenericLexicalArc* const repeated = node.IsSubstitutedProform ? findArcOfNode(findRepeatedNode(node)) : arc;
	CSemanticCoreImpl::CMainProperties properties = {
		.IsBracketed = source != nullptr && source->IsBracketed,
		.IsSubstitutedProform = node.IsSubstitutedProform,
		.IsRareForm = arc != nullptr && arc->IsRare,
		.LexicalSegmentType = repeated != nullptr ? repeated->Type : SembraEngine::LWT_NoCore};
	if (source != nullptr && source->GetGenericModel().Paradigm != nullptr)
		properties.SyntParadigm = source->GetGenericModel().Paradigm->GetNumber();
	if (hasPlaceInText(node))
		setPlace(properties, node.TextInfo->Word.Begin, node.TextInfo->Word.End);

	// The properties are complete at this point, paradigm and place included. A node without a
	// place in the text leaves the positions at their defaults.
	CSemanticCoreImpl& core = sentence.CreateCore();
	core.GenericId = node.ID;
	core.SetMainProperties(properties);
	// Lexemes and constructions are read from the precise constituent, so a node without one goes
	// without them; its classes and semantemes come from the node itself.
	if (source != nullptr) {
		AddCoreLexemes(*source, core);
		SetCoreConstructions(*source, core);
	}
	if (node.SourceClass != nullptr)
		core.LexicalVariants.Add(node.SourceClass->GetNumber());
	if (node.Class != nullptr)
		core.SemanticVariants.Add(node.Class->GetNumber());
	if (node.TextInfo != nullptr)
		SetCoreTexts(*node.TextInfo, source, core);
	if (settings.ExportSemantemes)
		core.SetSemantemes(node.SemanticValue);
	if (settings.ExportGrammemes && !node.GrammarValue.IsNull())
		core.SetGrammemes(node.GrammarValue);
	return core;
}

// --- Links outside the tree

static void describeLinkOfMeaning(TNonTreeLinkType type, bool isClassReplicating, const CNonTreeLinkModel* model,
                                  CSemanticNonTreeLinkBaseImpl& link)
{
	// The model has the last word where there is one, and its type must agree with the recorded
	// one. Without a model the single flag sets both class replication and coreference.
	if (model != nullptr) {
		Verify(model->GetModelType() == type, "a link is not of the type of its model");
		link.InitFromModel(*model);
	} else {
		link.Type = LinkTypeOfModelKind(type);
		link.ReplicatesClass = link.IsCoreferential = isClassReplicating;
	}
}

void CSemanticSentenceExporter::ExportNonTreeLink(const CSemanticStructureNonTreeLink& source)
{
	auto link = std::make_unique<CSemanticNonTreeLinkImpl>();
	describeLinkOfMeaning(source.Type, source.IsClassReplicating, source.Model, *link);
	// If there is a model, the flag was set from it and not from the source, so the two could
	// differ. Without a model this holds by construction.
	Verify(link->ReplicatesClass == source.IsClassReplicating, "a link and its model disagree about the class");
	constituents.AddNonTreeLink(std::move(link), source, sentence);
}

void CSemanticSentenceExporter::ExportExternalNonTreeLink(const CSemanticStructureExternalNonTreeLink& source)
{
	// Without a context, or with one that doesn't know the controller, the link is dropped: there
	// would be no GUID and no constituent id for it to point to.
	const CExternalContext::CAntecedent* const antecedent =
		settings.ExternalContext != nullptr ? settings.ExternalContext->FindAntecedent(source.Controller->ID) : nullptr;
	if (antecedent == nullptr)
		return;
	auto link = std::make_unique<CSemanticExternalNonTreeLinkImpl>();
	// The source carries no flag of its own here, so a link without a model is taken to replicate
	// the class.
	describeLinkOfMeaning(source.Type, true, source.Model, *link);
	link->StructureNumbers.Add(0);
	link->AddProformVariant(constituents.Get(source.Proform));
	link->ControllerSentenceGuid = std::u16string_view(antecedent->SentenceGuid);
	link->ControllerConstituentId = antecedent->ConstituentId;
	sentence.ExternalNonTreeLinks.push_back(std::move(link));
}

void CSemanticSentenceExporter::RegisterAntecedents() const
{
	if (settings.ExternalContext == nullptr)
		return;
	for (const auto& [node, constituent] : constituents)
		settings.ExternalContext->AddAntecedent(node->ID, sentence.GetGuid(), constituent->Id);
	// Each conjunct is related to the head of its whole chain and not simply to the head of its
	// own link.
	for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks)
		settings.ExternalContext->AddRelatedNode(structure.GetConjunctionChainHead(*link.Conjunct).ID,
		                                         link.Conjunct->ID);
}

// --- Collocations

// The item says how the node hangs on its parent, and it still hangs there.
bool CSemanticSentenceExporter::isMatchedThroughLink(const CConstituent& node, const CCollocationItem& item) const
{
	// A root has no link that could stand for the match. An item without a parent needs a surface
	// or a semantic slot of its own to be tied to the link. Any other item needs the parent node
	// to be matched to exactly its parent item; otherwise the match is stored on the constituent
	// alone.
	if (node.Parent == nullptr)
		return false;
	if (item.GetParent() == nullptr)
		return !item.GetSurfaceSlots().IsAbsent() || !item.GetSemanticSlots().IsAbsent();
	const CCollocationItem* const* const above = structure.NodeCollocationMatches.Find(node.Parent);
	return above != nullptr && *above == item.GetParent();
}

void CSemanticSentenceExporter::exportCollocations()
{
	for (const auto& [node, item] : structure.NodeCollocationMatches) {
		// Articles and the like have left the tree.
		if (!constituents.contains(node))
			continue;
		if (isMatchedThroughLink(*node, *item)) {
			auto& link = constituents.Get(node->Parent).GetChildLink(node->GetIndexInParent(), 0);
			sentence.Collocations.AddTreeLink(*item, static_cast<CSemanticTreeLink&>(link));
		} else {
			sentence.Collocations.AddConstituent(*item, constituents.Get(node));
		}
	}
}

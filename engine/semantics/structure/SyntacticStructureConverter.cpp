/*
 * Builds the semantic tree from a finished syntactic one and then its links. The tree comes first,
 * because copying it fills the map from constituents to nodes through which the ends of links are
 * translated. Links can then be repaired and are checked, and only after that do the nodes get
 * their text information and the children their order. The source is only read, and the target
 * must not have a tree.
 */
#include "semantics/structure/SyntacticStructureConverter.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/CommonChildLinkCleaner.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "syntax/punctuation/PunctuationDetector.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

void dropChildrenSharedWithoutConjunction(CSemanticStructure& structure)
{
	CSemanticStructureTransformer transformer(structure);
	CCommonChildLinkCleaner cleaner(structure);
	// Copies are only collected in the loop and deleted after it, since deleting a subtree could
	// change the links that the loop is going through.
	CArray<CConstituent*> copies;
	// Backwards, so that removing link i doesn't shift those still to be visited.
	for (int i = static_cast<int>(structure.CommonChildLinks.size()) - 1; i >= 0; --i) {
		const CSemanticStructureNonTreeLink& link = structure.CommonChildLinks[i];
		if (cleaner.IsJoiningConjuncts(link))
			continue;
		if (link.IsImproperLink)
			transformer.RemoveCommonChildLink(i);
		else
			cleaner.CollectCopies(*link.Proform, copies);
	}
	for (CConstituent* const copy : copies)
		transformer.DeleteSubtree(*copy);
	// With links gone, another link of a proform may have to count as the proper one.
	cleaner.ComputeImproperFlags();
}

} // namespace

void VerifyConvertedLinks(const CSemanticStructure& structure, std::u16string_view title)
{
	if (structure.AreLinksValid())
		return;
	WriteSemanticStructure(GetCurrentDebugLog(), structure, title);
	GenerateInternalError("the links of a converted structure are not valid");
}

void CSyntacticStructureConverter::Convert()
{
	Verify(target.Root == nullptr, "a reading is converted into a structure that has a tree");
	// Links left in the target would point to nodes of another tree.
	target.NonTreeLinks.clear();
	target.CommonChildLinks.clear();
	target.ExternalNonTreeLinks.clear();
	target.ConjunctionLinks.clear();
	target.NodeCollocationMatches.clear();

	target.Root = ConvertSubtree(*source.Root);
	ConvertConjunctionLinks(*source.Root);
	ConvertNonTreeLinks();
	if (RepairCommonChildLinks)
		dropChildrenSharedWithoutConjunction(target);
	VerifyConvertedLinks(target, u"InvalidStructure");

	AttachTextInfo();
	target.Root->OrderChildrenBySourcePosition();
}

// The node is owned here until its children are done, so it is freed if one of them throws; then
// it passes to the caller, which hangs it under its parent or makes it the root. Each constituent
// is entered in the map under its address.
CConstituent* CSyntacticStructureConverter::ConvertSubtree(const CPreciseConstituent& constituent)
{
	std::unique_ptr<CConstituent> node(CConstituent::ConstructFromPreciseConstituent(constituent));
	constituentMap.Add(&constituent, node.get());
	node->Children.reserve(constituent.Children.size());
	for (const CPreciseChildSlot& slot : constituent.Children) {
		Verify(slot.SurfaceSlot != nullptr, "a child of a finished tree has no surface slot");
		node->InsertChild(*ConvertSubtree(slot.Child()), slot.Head().GetSemanticSlotNumber(), slot.SurfaceSlot,
		                  slot.GetSlot().GetInvariantNumber(), slot.SurfaceSlot);
	}
	return node.release();
}

// Fails for a constituent that ConvertSubtree has not visited, so it can be used only after the
// tree is built.
CConstituent* CSyntacticStructureConverter::nodeOf(const CPreciseConstituent* constituent) const
{
	CConstituent* const* const node = constituentMap.Find(constituent);
	Verify(node != nullptr, "a link ends outside its tree");
	return *node;
}

void CSyntacticStructureConverter::ConvertConjunctionLinks(const CPreciseConstituent& constituent)
{
	// Only neighbours are joined. Three conjuncts in a row give two links, 0 to 1 and 1 to 2, so
	// the Conjunct of one is the Head of the next; with fewer than two children the loop doesn't
	// run.
	for (int pair = 0; pair + 1 < constituent.ChildCount(); ++pair) {
		const CConjunctionLinkModels& models = constituent.Children[pair].ConjunctionWithNext;
		Verify(models.size() <= 1, "a finished tree leaves open how two conjuncts are joined");
		// Neighbours without a model or a rule are ordinary siblings and get no link.
		if (models.empty() || models[0]->Rule == nullptr)
			continue;
		target.ConjunctionLinks.push_back({.Head = nodeOf(&constituent.GetChild(pair)),
		                                   .Conjunct = nodeOf(&constituent.GetChild(pair + 1)),
		                                   .LeftBracketPosition = models[0]->LeftBracketPos,
		                                   .Type = models[0]->Rule->GetConjunctionType(),
		                                   .Model = referenceTo(models[0])});
	}
	for (const CPreciseChildSlot& slot : constituent.Children)
		ConvertConjunctionLinks(slot.Child());
}

void CSyntacticStructureConverter::ConvertNonTreeLinks()
{
	for (const CPreciseNonTreeLink* const link : source.NonTreeLinks) {
		auto& links = link->SharesCommonChild() ? target.CommonChildLinks : target.NonTreeLinks;
		links.push_back({.Type = link->Model->GetModelType(),
		                 .Proform = nodeOf(link->Proform),
		                 .Controller = nodeOf(link->Controller),
		                 .IsClassReplicating = link->Model->IsClassReplicating(),
		                 .IsImproperLink = link->IsImproperLink,
		                 .Model = referenceTo(link->Model)});
	}
	// The controller of an external link stands outside this tree and has no node here, so its
	// pointer is taken over as it is.
	for (const CPreciseExternalNonTreeLink* const link : source.ExternalNonTreeLinks) {
		target.ExternalNonTreeLinks.push_back({.Type = link->Model->GetModelType(),
		                                       .Proform = nodeOf(link->Proform),
		                                       .Controller = link->Controller,
		                                       .Model = referenceTo(link->Model)});
	}
}

void CSyntacticStructureConverter::AttachTextInfo()
{
	// Punctuation is detected once for the whole source tree, before the loop asks for the share
	// of single constituents.
	CPunctuationDetector detector(*source.Root);
	detector.Detect(*source.Root);
	for (const auto& [constituent, node] : constituentMap) {
		// What isn't overt has no words in the text, so its node gets no text information here.
		if (!constituent->IsOvert())
			continue;
		node->TextInfo = MakeObject<CConstituentTextInfo>();
		constituent->GetTextInfo(*node->TextInfo);
		detector.FillTextInfo(*constituent, *node->TextInfo);
	}
}

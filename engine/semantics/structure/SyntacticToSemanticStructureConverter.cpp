/*
 * Turns a syntactic reading into a semantic structure in two stages: the tree and its links are
 * copied, then worked over in place. Collocations and movement proforms come first and can reject
 * the reading. After them the links are resolved and tidied, so that each proform can take its
 * class from one source. Last, children without a semantic slot are deleted, set aside or given a
 * default role, and links that no longer lie within the tree are dropped.
 */
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"

#include "dictionary/words/SemanticSlot.h"
#include "semantics/structure/CommonChildLinkCleaner.h"
#include "semantics/structure/SyntacticStructureConverter.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// --- Links

// The first of equal ones stays.
void RemoveDuplicateLinks(CSemanticStructure::CNonTreeLinks& links)
{
	// Erasing starts behind the current link, so its iterator stays valid, and the end is asked
	// for anew in each round. Type and model are not compared: links that differ only in these
	// count as equal.
	for (auto first = links.begin(); first != links.end(); ++first) {
		const auto repeatsFirst = [&](const CSemanticStructureNonTreeLink& other) {
			return other.Proform == first->Proform && other.Controller == first->Controller &&
			       other.IsClassReplicating == first->IsClassReplicating &&
			       other.IsImproperLink == first->IsImproperLink;
		};
		links.erase(std::remove_if(first + 1, links.end(), repeatsFirst), links.end());
	}
}

// A proform that controls itself would be its own class source, and the walk in
// findFirstClassSource would never leave it.
void RemoveSelfLinks(CSemanticStructure::CNonTreeLinks& links)
{
	std::erase_if(links, [](const CSemanticStructureNonTreeLink& link) { return link.Proform == link.Controller; });
}

// External links keep theirs.
void forgetModelsOfAnalysis(CSemanticStructure& structure)
{
	for (auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
		for (CSemanticStructureNonTreeLink& link : *links)
			link.Model = nullptr;
	}
	for (CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks)
		link.Model = nullptr;
}

// --- The classes of proforms

const CConstituent& findFirstClassSource(const CConstituent& proform,
                                         const CSemanticStructureTransformer::CClassSources& sources)
{
	const CConstituent* node = &proform;
	for (int steps = 0; CConstituent* const* const controller = sources.Find(node); ++steps) {
		// A chain without a loop takes at most one step per entry. With two entries, a proform
		// that leads over another to a noun takes steps 0 and 1 and ends at the noun; a loop would
		// go on to step 2 and fail here.
		Verify(steps < std::ssize(sources), "proforms have their classes from each other");
		node = *controller;
	}
	return *node;
}

void PropagateReplicatedClasses(CSemanticStructure& structure)
{
	// That a proform is a shared dependent counts only if it has no other controller.
	CSemanticStructureTransformer::CClassSources sources;
	// Holds each proform once, however many links it has.
	CArray<CConstituent*> proforms;
	for (const auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
		for (const CSemanticStructureNonTreeLink& link : *links) {
			if (!link.IsActiveClassReplicating())
				continue;
			const bool isNew = !sources.contains(link.Proform);
			if (isNew)
				proforms.push_back(link.Proform);
			// NonTreeLinks are read first, so a shared-dependent link finds its proform already
			// entered if there is another controller, and is ignored. Several non-tree controllers
			// are all entered, for the check below to judge.
			if (isNew || links == &structure.NonTreeLinks)
				sources.Add(link.Proform, link.Controller);
		}
	}
	for (CConstituent* const proform : proforms) {
		Verify(CSemanticStructureTransformer::HasSingleClassSource(*proform, sources),
		       "a proform has its class from two sources");
		// The walk ends at a node that has no source itself and so isn't changed by this loop; the
		// order of the proforms doesn't matter.
		proform->ChangeClass(findFirstClassSource(*proform, sources).Class);
	}
}

// --- Children without a role

void DetachToFragmentsRoot(CSemanticStructure& structure, CConstituent& node)
{
	if (structure.DetachedSubtreesRoot == nullptr)
		structure.DetachedSubtreesRoot = CConstituent::ConstructWithClass(nullptr);

	// The entry is copied and the parent's ID read before the node leaves its parent, because both
	// are lost with the old place.
	const CConstituentChild entry = node.GetEntryInParent();
	structure.DetachedSubtrees.Add(node.Parent->ID, &node);
	CSemanticStructureTransformer(structure).DeleteSubtree(node);
	structure.DetachedSubtreesRoot->InsertChildBySlotNumber(node, UndefinedSemanticSlot, entry.SurfaceSlot,
	                                                        entry.SurfaceSlotInvariant, entry.SourceSurfaceSlot);
}

// A child that has lost its surface slot is kept, like any word with a meaning.
TSurfaceSlotType getSurfaceSlotTypeOf(const CConstituentChild& entry, const CSemanticDictionary& dictionary)
{
	if (entry.SurfaceSlotRef != nullptr)
		return entry.SurfaceSlotRef->GetSlot().GetType();
	return entry.SurfaceSlot != UndefinedSurfaceSlot ? dictionary.SurfaceSlots()[entry.SurfaceSlot]->GetType()
	                                                 : TSurfaceSlotType::Lexical;
}

// In a dictionary that has none the child stays without a role.
void moveToDefaultSemanticSlot(CConstituentChild& entry, const CSemanticDictionary& dictionary)
{
	const CMainHeader& header = dictionary.Header();
	if (const auto* const defaultSlot = ResolveObjectId<CSemanticSlot>(&header, header.DefaultSemanticSlot))
		entry.SemanticSlot = defaultSlot->GetNumber();
}

void ResolveSlotlessChildren(CSemanticStructure& structure, CConstituent& node, const CSemanticDictionary& dictionary)
{
	// Backwards, because a child that is deleted or detached shifts those behind it.
	for (int index = node.ChildCount() - 1; index >= 0; --index) {
		CConstituent& child = node.GetChild(index);
		// The child's own children go first: a substituted proform may lose its last one here and
		// then counts as empty below.
		ResolveSlotlessChildren(structure, child, dictionary);
		CConstituentChild& entry = node.Children[index];
		if (entry.SemanticSlot != UndefinedSemanticSlot)
			continue;
		// Nobody has said it, and it says nothing: the unnamed subject of a command that plays no part in it.
		if (child.IsSubstitutedProform && child.ChildCount() == 0) {
			CSemanticStructureTransformer(structure).DeleteSubtree(child);
			continue;
		}
		switch (getSurfaceSlotTypeOf(entry, dictionary)) {
		case TSurfaceSlotType::Idiomatic:
			CSemanticStructureTransformer(structure).DeleteSubtree(child);
			break;
		// Set aside under the separate root with its subtree, not thrown away.
		case TSurfaceSlotType::Grammar:
			DetachToFragmentsRoot(structure, child);
			break;
		default:
			moveToDefaultSemanticSlot(entry, dictionary);
		}
	}
}

} // namespace

// The structure must not have a tree yet. Models are kept during the copying and cleared in
// ProcessStructure, once the links are settled.
bool CSyntacticToSemanticStructureConverter::Convert(const CSyntacticStructure& source)
{
	Verify(&source.Root->GetDictionary() == &dictionary, "a reading is converted with another dictionary");
	CSyntacticStructureConverter copier(source, structure);
	copier.KeepModelReferences = true;
	copier.RepairCommonChildLinks = IsEmergency;
	copier.Convert();
	return ProcessStructure();
}

// False means that the reading is rejected; the converted tree isn't taken out again here. An
// emergency reading gets past failed collocations, but not past proforms that can't be
// distributed.
bool CSyntacticToSemanticStructureConverter::ProcessStructure()
{
	if (!MatchCollocationsInSubtree(*structure.Root) && !IsEmergency)
		return false;
	if (!DistributeMovementProforms())
		return false;
	MatchRemainingCollocations(*structure.Root);

	CSemanticStructureTransformer transformer(structure);
	transformer.ResolveCommonChildLinks();
	// Both cleanings come before the flags and classes are worked out, so that a repeated link
	// isn't taken for a second source.
	for (auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
		RemoveDuplicateLinks(*links);
		RemoveSelfLinks(*links);
	}
	CCommonChildLinkCleaner(structure).ComputeImproperFlags();
	PropagateReplicatedClasses(structure);
	forgetModelsOfAnalysis(structure);
	VerifyConvertedLinks(structure, u"SemanticStructure");

	ResolveSlotlessChildren(structure, *structure.Root, dictionary);
	// Detached subtrees now hang under another root, so links between them and the tree have to be
	// rerouted or dropped.
	transformer.DetachLinksLeavingSubtree(*structure.Root);
	structure.Root->OrderChildrenBySourcePosition();
	return true;
}

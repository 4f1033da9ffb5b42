/*
 * Takes parts out of a finished sentence and keeps the rest consistent. Removing a constituent
 * first clears the roots, links and collocations that refer to it, then deletes it, and its core
 * too if no other constituent uses that. RemoveStructures builds on this: it cuts the entries of
 * the structures, renumbers what is left and deletes objects that belong to no structure any more.
 * Other methods narrow the choices of a core, drop what is empty or unresolved, or approve a link.
 */
#include "dictionary/file/DictionaryRegistry.h"
#include "results/sentence/SemanticSentenceImpl.h"

using namespace SembraEngine;

template <class TObjects, class TInterface>
static void removeOwn(TObjects& objects, const TInterface& object)
{
	const auto found = std::ranges::find_if(objects, [&](const auto& own) { return own.get() == &object; });
	Verify(found != objects.end(), "an object of another sentence");
	objects.erase(found);
}

void CSemanticSentenceImpl::RemoveCore(ISemanticCore& core)
{
	// Called for its check alone: a core of another sentence must fail before something is
	// removed.
	IndexOfCore(core);
	// Collected first, because RemoveConstituent erases from the array that this loop walks
	// through.
	CArray<CSemanticConstituentImpl*> users;
	for (const auto& constituent : constituents) {
		if (constituent->Core == &core)
			users.push_back(constituent.get());
	}
	// RemoveConstituent deletes a core along with its last user, so a core without users has to be
	// deleted here.
	if (users.empty())
		removeOwn(cores, core);
	// The last one takes the core with it.
	for (auto user = users.rbegin(); user != users.rend(); ++user)
		RemoveConstituent(**user);
}

void CSemanticSentenceImpl::RemoveConstituent(ISemanticConstituent& constituent)
{
	CSemanticConstituentImpl& own = GetOwnConstituent(constituent);
	std::erase(structureRoots, &own);
	for (const auto& parent : constituents)
		parent->RemoveLinksToChild(own);
	Collocations.RemoveConstituent(own);
	// The links to children are deleted together with their parent, so collocations have to let go
	// of them while they still exist.
	own.ForEachChildLink([this](const CSemanticTreeLink& link) { Collocations.RemoveTreeLink(link); });

	std::erase_if(NonTreeLinks, [&](const auto& link) {
		// Both removals must run, as a constituent may stand on both sides; joined by || in one
		// expression, the second could be skipped. The link goes when this call has emptied it,
		// and stays while one side still has a variant.
		const bool hadProform = link->RemoveProformVariant(own), hadController = link->RemoveControllerVariant(own);
		return (hadProform || hadController) && link->GetProformVariants().empty() &&
		       link->GetControllerVariants().empty();
	});
	// The controller is in another sentence, so the proforms alone decide.
	std::erase_if(ExternalNonTreeLinks, [&](const auto& link) {
		return link->RemoveProformVariant(own) && link->GetProformVariants().empty();
	});

	// Copied now, because own no longer exists after removeOwn.
	const CSemanticCoreImpl* const core = own.Core;
	removeOwn(constituents, own);
	const bool isUsed = std::ranges::any_of(constituents, [core](const auto& other) { return other->Core == core; });
	if (core != nullptr && !isUsed)
		removeOwn(cores, *core);
}

void CSemanticSentenceImpl::RemoveTreeLink(ISemanticTreeLink& link)
{
	GetOwnConstituent(link.GetParent()).RemoveChildLink(static_cast<CSemanticTreeLink&>(link));
}

void CSemanticSentenceImpl::RemoveNonTreeLink(ISemanticNonTreeLink& link) { removeOwn(NonTreeLinks, link); }

void CSemanticSentenceImpl::RemoveExternalNonTreeLink(ISemanticExternalNonTreeLink& link)
{
	removeOwn(ExternalNonTreeLinks, link);
}

void CSemanticSentenceImpl::RemoveCollocationMatch(ISemanticCollocationMatch& match)
{
	const int countBefore = GetCollocationMatchesCount();
	// The number of matches before and after shows whether the predicate met its object.
	Collocations.RemoveMatches([&](const CSemanticCollocationMatchImpl& own) { return &own == &match; });
	Verify(GetCollocationMatchesCount() == countBefore - 1, "a collocation of another sentence");
}

// Structures may share a root, and the root of one may stand below another constituent in the next.
bool CSemanticSentenceImpl::isRootOfAnotherStructure(const CSemanticConstituentImpl& root,
                                                     const CDynamicBitSet& structures) const
{
	// Works on a copy and leaves the structures in which the constituent is a root and that stay.
	// If it belongs to 0, 1 and 2, 0 is removed and a parent holds it in 1, then 2 is left and the
	// answer is true.
	CDynamicBitSet others = root.StructureNumbers.Get();
	others.Subtract(structures);
	for (const auto& parent : constituents) {
		parent->ForEachChildLink([&](const CSemanticTreeLink& link) {
			if (link.Child == &root)
				others.Subtract(parent->StructureNumbers.Get());
		});
	}
	return !others.IsEmpty();
}

template <class TArray>
static void removeEntriesOfStructures(TArray& entries, const CDynamicBitSet& structures)
{
	const CSentenceHeapScope sentenceHeap;
	// Goes from the back so that erasing doesn't shift entries still to be visited: removing 1 and
	// 3 from {a, b, c, d} leaves {a, c}. The array may be shorter than the number of structures;
	// those without an entry need nothing.
	for (auto structure = static_cast<int>(entries.size()); structure-- > 0;) {
		if (structures.Contains(structure))
			entries.erase(entries.begin() + structure);
	}
}

void CSemanticSentenceImpl::RemoveStructures(const CDynamicBitSet& structuresToRemove)
{
	// A host may pass the set of one of the objects that are renumbered or deleted here.
	const CDynamicBitSet structures = structuresToRemove;
	Verify(sentenceType == ST_SemanticGraph, "only a graph can lose structures");
	// Has to come before the qualities are cut, while the structures still have their old count.
	Verify(structures.FindNext(GetStructuresCount()) == -1, "there is no such structure");
	removeEntriesOfStructures(structureQualities, structures);
	removeEntriesOfStructures(arraysOfStructures, structures);
	for (CSemanticLogCoord& coord : logCoords)
		removeEntriesOfStructures(coord.IgnoredInStructure, structures);
	// Roots are judged before the constituents are renumbered below, since their sets are compared
	// with the old numbers.
	std::erase_if(structureRoots, [&](const CSemanticConstituentImpl* root) {
		return root->SharesStructureWith(structures) && !isRootOfAnotherStructure(*root, structures);
	});
	incorrectStructures.RemoveAndRenumber(structures);

	// Changes the object as well as testing it, so it may run just once for each: a second call
	// would apply old numbers to new ones.
	const auto belongsToNone = [&](auto& object) {
		object.StructureNumbers.RemoveAndRenumber(structures);
		return object.StructureNumbers.IsEmpty();
	};
	// Backwards, because RemoveConstituent erases the entry at i: what moves down has been
	// renumbered already, and what is still to come keeps its index.
	for (int i = GetConstituentsCount(); i-- > 0;) {
		if (belongsToNone(*constituents[i]))
			RemoveConstituent(*constituents[i]);
	}
	std::erase_if(NonTreeLinks, [&](const auto& link) { return belongsToNone(*link); });
	std::erase_if(ExternalNonTreeLinks, [&](const auto& link) { return belongsToNone(*link); });
}

bool CSemanticSentenceImpl::RestrictCoreLexemes(ISemanticCore& core, std::span<const std::int32_t> lexemes)
{
	// The lookup by index checks that the core belongs here and leads from the interface to the
	// sentence's own object. The dictionary is that of the sentence's language.
	return cores[IndexOfCore(core)]->RestrictLexemes(lexemes, GetSemanticDictionary(language).Get());
}

bool CSemanticSentenceImpl::RestrictCoreClasses(ISemanticCore& core, std::span<const std::int32_t> classes)
{
	return cores[IndexOfCore(core)]->RestrictClasses(classes, GetSemanticDictionary(language).Get());
}

bool CSemanticSentenceImpl::RemoveEmptyChildAlternatives()
{
	bool hasChanged = false;
	for (const auto& constituent : constituents)
		hasChanged |= constituent->RemoveEmptyAlternatives();
	return hasChanged;
}

void CSemanticSentenceImpl::RemoveUnresolvedReferences(bool removesLinks)
{
	for (const auto& constituent : constituents)
		constituent->RemoveUnresolvedReferences(removesLinks);
	// Matches whose root has no template item go whatever removesLinks says.
	Collocations.RemoveMatches(
		[](const CSemanticCollocationMatchImpl& match) { return match.RootItem.TemplateItem == -1; });
}

ISemanticTreeLink& CSemanticSentenceImpl::MarkTreeLink(ISemanticTreeLink& link)
{
	// Called for its check: a link of another sentence must fail before it is marked.
	IndexOfConstituent(link.GetParent());
	static_cast<CSemanticTreeLink&>(link).IsApproved = true;
	return link;
}

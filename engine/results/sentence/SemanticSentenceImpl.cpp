/*
 * Answers what hosts ask about a sentence: its arrays for a structure, its constituents and tree
 * links, and plain records of its other links. Links that lack a needed end are left out of the
 * records, so these may be fewer than the links. It also lets hosts mark the begin of an approved
 * word and attach a graph of alternatives to a tree, and it computes a hash key.
 */
#include "results/sentence/SemanticSentenceImpl.h"

#include "base/ObjectRegistry.h"

using namespace SembraEngine;

static const CClassRegistration<CSemanticSentenceImpl> registration(u"SembraEngine.SemanticSentence");

// What hosts ask.

const CSemanticSentenceImpl::CStructureArrays* CSemanticSentenceImpl::findStructureArrays(int structure) const
{
	// There are three ways to have no arrays: a negative number, a number past the end, as the
	// array grows only up to the highest structure that was given some, and NoArrays for one
	// passed over.
	const bool hasArrays =
		structure >= 0 && structure < std::ssize(arraysOfStructures) && arraysOfStructures[structure] != NoArrays;
	return hasArrays ? &structureArrays[arraysOfStructures[structure]] : nullptr;
}

CSemanticSentenceImpl::CPositionPairs CSemanticSentenceImpl::GetFirstStructureArray(int structure) const
{
	const CStructureArrays* const arrays = findStructureArrays(structure);
	// Missing arrays come out as empty pairs, so a caller can't tell them from arrays that were
	// set empty.
	return arrays != nullptr ? CPositionPairs(arrays->First) : CPositionPairs();
}

CSemanticSentenceImpl::CPositionPairs CSemanticSentenceImpl::GetSecondStructureArray(int structure) const
{
	const CStructureArrays* const arrays = findStructureArrays(structure);
	return arrays != nullptr ? CPositionPairs(arrays->Second) : CPositionPairs();
}

ISemanticConstituent* CSemanticSentenceImpl::GetConstituentById(std::int32_t id) const
{
	return findById(constituents, id);
}

void CSemanticSentenceImpl::GetTreeLinks(CArray<ISemanticTreeLink*>& links) const
{
	// What the caller had in the array is replaced. The pointers lead to links of the constituents
	// and are valid until those are removed.
	links.clear();
	for (const auto& constituent : constituents)
		constituent->ForEachChildLink([&](CSemanticTreeLink& link) { links.push_back(&link); });
}

static CNonTreeLinkDescription::TKind kindOf(TNonTreeLinkType type)
{
	using enum CNonTreeLinkDescription::TKind;
	// The index is the number of the type, so the entries must follow the order of
	// TNonTreeLinkType. Types 1 to 3 share StructControl; 5 gives Elliptic.
	static constexpr CNonTreeLinkDescription::TKind Kinds[] = {
		Unknown, StructControl, StructControl, StructControl, Anaphoric, Elliptic, CommonChild, AnaphoricEntity};
	const auto number = static_cast<std::size_t>(type);
	// As an unsigned number, a negative type is huge, so this one comparison covers both ends.
	Verify(number < std::size(Kinds), "there is no such type of link");
	return Kinds[number];
}

static CNonTreeLinkDescription describe(const ISemanticNonTreeLinkBase& link)
{
	const TNonTreeLinkType type = link.GetType();
	// Several types share a kind, so the flags below are taken from the type itself.
	return {.Kind = kindOf(type),
	        .IsMovement = type == TNonTreeLinkType::Movement,
	        .IsCommonChild = type == TNonTreeLinkType::CommonChild,
	        .IsAnaphoric = type == TNonTreeLinkType::Anaphoric,
	        .IsElliptic = type == TNonTreeLinkType::Elliptic,
	        .IsClassReplicating = link.IsClassReplicating(),
	        .IsProperClassReplicating = link.IsProperClassReplicating(),
	        .ControllerAndProformHaveTheSameGrammarValue = link.ControllerAndProformHaveTheSameGrammarValue(),
	        .ModelRuleTarvikId = link.GetModelRuleTarvikId(),
	        .ModelRuleIndex = link.GetModelRuleIndex()};
}

void CSemanticSentenceImpl::GetNonTreeLinkRecords(CArray<CNonTreeLinkRecord>& records) const
{
	records.clear();
	for (const auto& link : NonTreeLinks) {
		// A record shows the first variant of each side, so both must exist. RemoveConstituent may
		// leave a link with one side empty, and such a link is skipped.
		if (link->GetProformVariantCount() != 0 && link->GetControllerVariantCount() != 0)
			records.push_back(
				{&link->GetControllerVariant(0), &link->GetProformVariant(0), link->IsImproperLink(), describe(*link)});
	}
}

void CSemanticSentenceImpl::GetExternalNonTreeLinkRecords(CArray<CExternalNonTreeLinkRecord>& records) const
{
	records.clear();
	for (const auto& link : ExternalNonTreeLinks) {
		// The controller is named by the identifier of its sentence and its own, so just the
		// proform has to be present.
		if (link->GetProformVariantCount() != 0)
			records.push_back({&link->GetProformVariant(0), link->GetControllerSentenceGuid(),
			                   link->GetControllerConstituentId(), describe(*link)});
	}
}

void CSemanticSentenceImpl::MarkApprovedWordBegin(int position)
{
	Verify(position >= 0 && position <= std::ssize(text), "a position outside of the sentence");
	// Needs gaps sorted by End and finds the first that ends behind the position. A gap that ends
	// exactly at it is preferred, as the word begins there. With gaps {0, 0}, {5, 6} and {11, 12},
	// positions 5 and 6 both mark {5, 6}, while 8 lies inside a word and fails the check.
	const auto next = std::ranges::upper_bound(logCoords, position, {}, &CSemanticLogCoord::End);
	const bool endsBefore = next != logCoords.begin() && (next - 1)->End == position;
	const auto word = endsBefore ? next - 1 : next;
	Verify(word != logCoords.end() && (endsBefore || word->Begin <= position), "there is no word at the position");
	word->IsBeginOfApprovedWord = true;
}

void CSemanticSentenceImpl::SetSentenceWithAlternatives(CPtr<ISemanticSentence> sentence)
{
	// A null pointer skips the checks and detaches the earlier graph, whatever the type of this
	// sentence.
	if (sentence) {
		Verify(sentenceType == ST_BestSyntacticTree || sentenceType == ST_SemanticTree,
		       "only a tree has a graph of alternatives");
		Verify(sentence->GetSentenceType() == ST_SemanticGraph, "alternatives come as a graph");
	}
	sentenceWithAlternatives = std::move(sentence);
}

std::uint32_t CSemanticSentenceImpl::GetHashKey() const
{
	// Shifts bind tighter than ^, so 3 constituents and 2 cores give 0x300 ^ 0x20000 = 0x20300,
	// which is then mixed with the hash of the text. Links and structures don't count, so
	// different sentences may share a key, and editing may change it.
	return static_cast<std::uint32_t>(constituents.size()) << 8 ^ static_cast<std::uint32_t>(cores.size()) << 16 ^
	       GetUnicodeStringHash(text);
}

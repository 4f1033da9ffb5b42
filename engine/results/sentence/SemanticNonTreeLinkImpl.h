/*
 * Holds the links that join constituents outside the tree. A base keeps the type, the rule, the
 * flags, the structures that a link belongs to and its proform variants; one final class adds
 * controllers as pointers to constituents, the other names its controller by sentence GUID and
 * constituent number. Variants are plain pointers that own nothing. Fields are filled directly and
 * read through the interface getters, while the comparison and the merging of structure numbers
 * allow two links that say the same to become one.
 */
#pragma once

#include "results/sentence/SemanticConstituentImpl.h"

class CNonTreeLinkModel;

// Links are made and filled by whoever exports a result. The constituents belong to the sentence.

class CSemanticNonTreeLinkBaseImpl : public virtual SembraEngine::ISemanticNonTreeLinkBase,
									 public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	using TConstituents = CSentenceArray<CSemanticConstituentImpl*>;

	SembraEngine::TNonTreeLinkType Type = SembraEngine::TNonTreeLinkType::Unknown;
	std::int32_t ModelRuleTarvikId = -1;
	int ModelRuleIndex = 0;
	bool ReplicatesClass = true;
	bool IsCoreferential = true;
	bool HaveTheSameGrammarValue = false;
	bool IsImproper = false;
	CStructureNumbers StructureNumbers;

	// Type, rule and what follows from these. Defined in results/export/.
	void InitFromModel(const CNonTreeLinkModel& model);

	const TConstituents& GetProformVariants() const { return proformVariants; }
	void AddProformVariant(CSemanticConstituentImpl& constituent) { AddOnce(proformVariants, &constituent); }
	bool RemoveProformVariant(const CSemanticConstituentImpl& constituent)
	{
		// The pointer alone is erased; the constituent stays with the sentence. False means that
		// it wasn't a variant.
		return std::erase(proformVariants, &constituent) != 0;
	}

	// Whether two links say the same; they may belong to different structures.
	bool IsEqual(const CSemanticNonTreeLinkBaseImpl& other) const
	{
		// Structure numbers take no part, and neither does the controller side, which the derived
		// classes hold. Variants are compared as pointers and in order, so {A, B} and {B, A}
		// differ.
		const auto values = [](const CSemanticNonTreeLinkBaseImpl& link) {
			return std::tuple(link.Type, link.ModelRuleTarvikId, link.ModelRuleIndex, link.ReplicatesClass,
			                  link.IsCoreferential, link.HaveTheSameGrammarValue, link.IsImproper);
		};
		return values(*this) == values(other) && proformVariants == other.proformVariants;
	}
	void MergeStructureNumbers(const CSemanticNonTreeLinkBaseImpl& other)
	{
		// typeid looks at the dynamic type here, so an internal link can't take over the
		// structures of an external one.
		Verify(typeid(*this) == typeid(other), "links of different kinds");
		StructureNumbers.Unite(other.StructureNumbers.Get());
	}
	// Everything but the variants.
	void CopyBaseFrom(const CSemanticNonTreeLinkBaseImpl& other)
	{
		Type = other.Type;
		ModelRuleTarvikId = other.ModelRuleTarvikId;
		ModelRuleIndex = other.ModelRuleIndex;
		ReplicatesClass = other.ReplicatesClass;
		IsCoreferential = other.IsCoreferential;
		HaveTheSameGrammarValue = other.HaveTheSameGrammarValue;
		IsImproper = other.IsImproper;
		// The bit set allocates from the current memory manager. Without this scope the copied
		// bits could end up on a heap that goes away before the sentence does.
		const CSentenceHeapScope sentenceHeap;
		StructureNumbers = other.StructureNumbers;
	}

	SembraEngine::TNonTreeLinkType GetType() const override { return Type; }
	std::int32_t GetModelRuleTarvikId() const override { return ModelRuleTarvikId; }
	int GetModelRuleIndex() const override { return ModelRuleIndex; }
	bool IsClassReplicating() const override { return ReplicatesClass; }
	bool IsCoreferentialLink() const override { return IsCoreferential; }
	bool IsImproperLink() const override { return IsImproper; }
	bool ControllerAndProformHaveTheSameGrammarValue() const override { return HaveTheSameGrammarValue; }

	// This is -1 when the link belongs to no structure.
	int GetFirstStructureNumber() const override { return StructureNumbers.GetFirst(); }
	// A negative number gives false and doesn't reach the bit set.
	bool HasStructureNumber(int structure) const override { return StructureNumbers.Contains(structure); }
	bool SharesStructureWith(const CDynamicBitSet& structures) const override
	{
		return StructureNumbers.Get().Intersects(structures);
	}
	const CDynamicBitSet& GetStructureNumbers() const override { return StructureNumbers.Get(); }

	int GetProformVariantCount() const override { return static_cast<int>(proformVariants.size()); }
	SembraEngine::ISemanticConstituent& GetProformVariant(int index) const override
	{
		return variantAt(proformVariants, index);
	}

protected:
	void serializeBase(CArchive& archive, const CDictionaryIdSerializer& context);
	enum class TOldRecord : bool { WithoutKind, WithKind };
	// Only reads, and leaves the proform variants to the caller, whereas serializeBase works both
	// ways and includes them.
	void loadOldBase(CArchive& archive, TOldRecord record);

	static CSemanticConstituentImpl& variantAt(const TConstituents& variants, int index)
	{
		// Both ends of a link come through here, so a bad index is caught before the vector is
		// touched.
		Verify(index >= 0 && index < std::ssize(variants), "a link has no such variant");
		return *variants[index];
	}

private:
	// A constituent must be removed from here before it is destroyed, or the pointer dangles.
	TConstituents proformVariants;
};

class CSemanticNonTreeLinkImpl final : public SembraEngine::ISemanticNonTreeLink, public CSemanticNonTreeLinkBaseImpl {
public:
	const TConstituents& GetControllerVariants() const { return controllerVariants; }
	void AddControllerVariant(CSemanticConstituentImpl& constituent) { AddOnce(controllerVariants, &constituent); }
	bool RemoveControllerVariant(const CSemanticConstituentImpl& constituent)
	{
		return std::erase(controllerVariants, &constituent) != 0;
	}

	// Loading needs a new link.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	int GetControllerVariantCount() const override { return static_cast<int>(controllerVariants.size()); }
	SembraEngine::ISemanticConstituent& GetControllerVariant(int index) const override
	{
		return variantAt(controllerVariants, index);
	}

private:
	TConstituents controllerVariants;
};

class CSemanticExternalNonTreeLinkImpl final : public SembraEngine::ISemanticExternalNonTreeLink,
											   public CSemanticNonTreeLinkBaseImpl {
public:
	CSentenceText ControllerSentenceGuid;
	// Stays -1 until a constituent is named.
	std::int32_t ControllerConstituentId = -1;

	// Loading needs a new link.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	std::u16string_view GetControllerSentenceGuid() const override { return ControllerSentenceGuid; }
	std::int32_t GetControllerConstituentId() const override { return ControllerConstituentId; }
};

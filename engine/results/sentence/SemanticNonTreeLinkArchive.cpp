/*
 * Loads and stores the links between constituents that aren't tree links, within a sentence or to
 * another one. Current records go through a shared base part, and each kind of link adds its
 * controller side behind it. The oldest records are only read, and their flags are turned into a
 * type. The field order is the archive format, so a new field needs a version check here.
 */
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticNonTreeLinkImpl.h"

// Before it a link had one constituent at each end, and flags in place of a type.
static constexpr int VersionOfLinksWithVariants = 44;
static constexpr int VersionOfCoreferentialLinks = 86;

void CSemanticNonTreeLinkBaseImpl::serializeBase(CArchive& archive, const CDictionaryIdSerializer& context)
{
	SerializeEnumerator(archive, Type, SembraEngine::TNonTreeLinkType::AnaphoricEntity);
	archive.SerializeBool(ReplicatesClass);
	if (context.Version >= VersionOfCoreferentialLinks) {
		archive.SerializeBool(IsCoreferential);
		archive.SerializeBool(IsImproper);
	} else {
		// The older record has one flag for both, and IsImproper isn't part of this older base.
		IsCoreferential = ReplicatesClass;
	}
	archive.SerializeInt32(ModelRuleTarvikId);
	if (context.Version >= 57)
		archive.SerializeInt32(ModelRuleIndex);
	archive.SerializeBool(HaveTheSameGrammarValue);
	SerializeStructureNumbers(archive, StructureNumbers);
	context.SerializeConstituentList(archive, proformVariants);
}

void CSemanticNonTreeLinkBaseImpl::loadOldBase(CArchive& archive, TOldRecord record)
{
	constexpr int KindOfControl = 0, KindOfEntity = 3, UnknownKind = 5;
	const bool isMovement = archive.ReadBool();
	const bool isCommonChild = archive.ReadBool();
	const bool isAnaphoric = archive.ReadBool();
	ReplicatesClass = IsCoreferential = archive.ReadBool();
	HaveTheSameGrammarValue = archive.ReadBool();
	// The value isn't used, but reading it keeps the next fields in place.
	archive.ReadBool();
	const bool isElliptic = archive.ReadBool();
	archive.SerializeInt32(ModelRuleTarvikId);
	const int kind = record == TOldRecord::WithKind ? archive.ReadSmallValue() : UnknownKind;

	using enum SembraEngine::TNonTreeLinkType;
	// The first flag that is set wins, so a record with both movement and anaphoric set becomes
	// Movement. The kind counts only when no flag is set; UnknownKind matches neither test and
	// gives Unknown.
	Type = isMovement              ? Movement
	       : isCommonChild         ? CommonChild
	       : isAnaphoric           ? Anaphoric
	       : isElliptic            ? Elliptic
	       : kind == KindOfControl ? StructControl
	       : kind == KindOfEntity  ? AnaphoricEntity
	                               : Unknown;
}

void CSemanticNonTreeLinkImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	if (context.Version >= VersionOfLinksWithVariants) {
		serializeBase(archive, context);
		if (context.Version < VersionOfCoreferentialLinks)
			IsImproper = archive.ReadBool();
		return context.SerializeConstituentList(archive, controllerVariants);
	}
	if (CSemanticConstituentImpl* const controller = context.ReadConstituentRef(archive))
		AddControllerVariant(*controller);
	if (CSemanticConstituentImpl* const proform = context.ReadConstituentRef(archive))
		AddProformVariant(*proform);
	IsImproper = archive.ReadBool();
	loadOldBase(archive, TOldRecord::WithKind);
	// This has to follow loadOldBase, which sets both flags from the archive.
	if (IsImproper)
		ReplicatesClass = IsCoreferential = true;
}

void CSemanticExternalNonTreeLinkImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	const bool isOld = context.Version < VersionOfLinksWithVariants;
	if (!isOld)
		serializeBase(archive, context);
	else if (CSemanticConstituentImpl* const proform = context.ReadConstituentRef(archive))
		AddProformVariant(*proform);
	SerializeSentenceText(archive, ControllerSentenceGuid);
	archive.SerializeInt32(ControllerConstituentId);
	if (isOld)
		loadOldBase(archive, TOldRecord::WithoutKind);
}

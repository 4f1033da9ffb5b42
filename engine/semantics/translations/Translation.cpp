/*
 * Carries one rendering of a node from its source to its target and rates it on demand. The source
 * comes first, as a class or as a match tree, and then the target, because the flag for a term of
 * the same class compares the two. Setting a tree or a target discards the cached quality, and the
 * next request calculates it anew. The matches below the root of the tree feed both the rating and
 * the questions about covered nodes. Derived translations borrow the rating of the one they came
 * from, and the order of lists rests on the total quality.
 */
#include "semantics/translations/Translation.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/TranslationEquivalents.h"
#include "semantics/structure/CollocationMatch.h"
#include "syntax/models/QualityCalculator.h"

TTranslationType GetTranslationType(const CCollocationItem& item)
{
	// The kind belongs to the whole collocation, so an item at any depth of it gets the same
	// answer as its root.
	switch (item.GetCollocation().GetKind()) {
	case CCollocation::TKind::Collocation:
		return TTranslationType::Collocation;
	case CCollocation::TKind::Term:
		return TTranslationType::Term;
	case CCollocation::TKind::Idiom:
		return TTranslationType::Idiom;
	}
	GenerateInternalError("a collocation of an unknown kind");
}

CTranslation::CTranslation(std::int32_t constituentID, const CSemanticClass& sourceClass)
	: constituentID(constituentID), sourceType(TTranslationType::Class), sourceClass(&sourceClass)
{
}

CTranslation::CTranslation(const CTranslation& other, TTree tree)
	: IsSourceClassComplexIdiom(other.IsSourceClassComplexIdiom),
	  QualityAdjustment(other.QualityAdjustment),
	  isRoot(other.isRoot),
	  isSameClassTerm(other.isSameClassTerm),
	  constituentID(other.constituentID),
	  sourceType(other.sourceType),
	  targetType(other.targetType),
	  sourceItem(other.sourceItem),
	  sourceClass(other.sourceClass),
	  targetClass(other.targetClass),
	  targetItem(other.targetItem),
	  parentTargetItem(other.parentTargetItem),
	  targetItemNumber(other.targetItemNumber)
{
	// The quality items point into the tree of their owner, so they are not copied above but
	// collected again from the copied tree. With a dropped tree the list stays empty, and the copy
	// covers no node.
	if (tree == TTree::Copied && other.itemMatchTree)
		SetItemMatchTree(*other.itemMatchTree);
}

std::unique_ptr<CTranslation> CTranslation::DeriveForTargetItem(const CCollocationItem& item, int number) const
{
	// SetTargetItem resets both the item number and the quality, so these two are written after
	// it. The parent is the target item of this translation, not that of the copy, which has been
	// replaced by then. The quality is handed over because a derived translation may not calculate
	// one.
	auto derived = std::make_unique<CTranslation>(*this, TTree::Dropped);
	derived->isRoot = false;
	derived->SetTargetItem(item);
	derived->targetItemNumber = number;
	derived->parentTargetItem = targetItem;
	derived->quality = getQuality();
	return derived;
}

// --- Its ends

void CTranslation::SetCollocationMatch(const CCollocationItemMatch& match)
{
	Verify(isRoot, "a derived translation has the source of its root");
	sourceType = GetTranslationType(*match.Item);
	sourceItem = match.Item;
	// Without a class, the item alone decides which source dictionary is used and whose
	// equivalents are searched.
	sourceClass = nullptr;
	SetItemMatchTree(CItemMatch::From(match));
}

void CTranslation::SetItemMatchTree(CItemMatch tree)
{
	Verify(!tree.Variants.empty(), "a match without a node");
	// These pointers lead into the old tree, which the emplace below destroys, so they go first.
	// The node is read before the tree is moved away, and the new pointers are taken only when the
	// tree is in its final place.
	qualityItems.clear();
	quality = ImpossibleQuality;
	constituentID = tree.Variants.front().ConstituentID;
	CollectQualityItemMatches(itemMatchTree.emplace(std::move(tree)));
}

void CTranslation::CollectQualityItemMatches(const CItemMatch& match)
{
	// A match is entered once, however many nodes it has, and before the matches below it. If the
	// root has a child match with two variants, the list gets one entry here, while
	// CalculateQuality counts two.
	if (!match.Item->IsRoot())
		qualityItems.push_back(&match);
	for (const CItemMatchVariant& variant : match.Variants) {
		for (const CItemMatch& below : variant.Children)
			CollectQualityItemMatches(below);
	}
}

void CTranslation::SetTargetClass(const CSemanticClass& semanticClass)
{
	// A derived translation must keep an item, since its parent item and number describe a place
	// in a collocation.
	Verify(isRoot, "a derived translation stands for an item");
	targetType = TTranslationType::Class;
	targetClass = &semanticClass;
	targetItem = nullptr;
	quality = ImpossibleQuality;
}

void CTranslation::SetTargetItem(const CCollocationItem& item)
{
	const CItemRestriction classes = item.GetClasses();
	targetType = GetTranslationType(item);
	targetItem = &item;
	// An item that names no class leaves this null, which makes the total quality impossible.
	targetClass = classes.Count() != 0 ? CSemanticDictionary::Of(&item).GetClass(*classes.begin()) : nullptr;
	targetItemNumber = -1;
	quality = ImpossibleQuality;
	// Only the root item of a term can answer this. For an item further below, the flag keeps the
	// value copied from the translation it is derived from.
	if (targetType == TTranslationType::Term && item.IsRoot())
		isSameClassTerm = sourceClass != nullptr && item.GetCollocation().GetClass() == sourceClass->GetNumber();
}

void CTranslation::SetConstituentID(std::int32_t id)
{
	// The first variant of the root match holds the same ID, and both must change together. The
	// nodes below keep theirs, and the cached quality stays valid because no ID enters into it.
	constituentID = id;
	if (itemMatchTree)
		itemMatchTree->Variants.front().ConstituentID = id;
}

const CSemanticDictionary& CTranslation::getSourceDictionary() const
{
	return sourceClass != nullptr ? CSemanticDictionary::Of(sourceClass) : CSemanticDictionary::Of(sourceItem);
}

const CSemanticDictionary& CTranslation::getTargetDictionary() const
{
	Verify(targetClass != nullptr || targetItem != nullptr, "a translation without a target");
	return targetClass != nullptr ? CSemanticDictionary::Of(targetClass) : CSemanticDictionary::Of(targetItem);
}

// --- Its quality

CQuality CTranslation::CalculateQuality() const
{
	Verify(isRoot, "a derived translation has the quality of its root");
	const CEngineContext& context = GetCurrentEngineContext();
	// The language of the source rates the matched items, and that of the target then rates the
	// translation with these results.
	const CQualityCalculator& ofSource = context.GetQualityCalculator(getSourceDictionary().GetLanguage());
	CArray<CQuality> items;
	for (const CItemMatch* const match : qualityItems) {
		for (const CItemMatchVariant& variant : match->Variants)
			items.push_back(ofSource.CalculateCollocationQuality(*variant.Item, TCollocationUse::Synthesis));
	}
	// The root match is not among the quality items. It adds a rating of its own only if it
	// restricts the slot of the node.
	if (itemMatchTree && itemMatchTree->Item->HasSlotRestriction())
		items.push_back(ofSource.CalculateCollocationQuality(*itemMatchTree->Item, TCollocationUse::Synthesis));

	const CTranslationVariant question = {.SourceType = sourceType,
	                                      .TargetType = targetType,
	                                      .SourceClass = sourceClass,
	                                      .SourceItem = sourceItem,
	                                      .TargetClass = targetClass,
	                                      .IsTermOfSourceClass = isSameClassTerm,
	                                      .IsSourceClassComplexIdiom = IsSourceClassComplexIdiom,
	                                      .IsDictionaryTranslation = IsDictionaryTranslation()};
	return context.GetQualityCalculator(getTargetDictionary().GetLanguage())
	    .CalculateTranslationQuality(question, items);
}

CQuality CTranslation::getQuality() const
{
	// The impossible value also means "not calculated yet", so a translation that really is
	// impossible is calculated again at each request.
	if (quality <= ImpossibleQuality)
		quality = CalculateQuality();
	return quality;
}

CQuality CTranslation::GetTotalQuality() const
{
	// The adjustment is added outside the cache, so it can change at any time without a reset.
	return targetClass != nullptr ? getQuality() + QualityAdjustment : ImpossibleQuality;
}

// --- Questions

static bool beginWithSameSlot(const CItemRestriction<std::uint16_t>& a, const CItemRestriction<std::uint16_t>& b,
                              std::uint16_t undefined)
{
	// A list that is empty or begins with the undefined slot asks for nothing. Otherwise only the
	// first slots count: {3, 5} and {5} disagree, although both contain 5.
	const auto namesSlot = [&](const auto& slots) { return slots.Count() != 0 && *slots.begin() != undefined; };
	return !namesSlot(a) || !namesSlot(b) || *a.begin() == *b.begin();
}

static auto getCoveredVariants(const CTranslation& translation)
{
	return translation.GetQualityItems() | std::views::transform(&CItemMatch::Variants) | std::views::join;
}

bool CTranslation::IsCompatibleWith(const CTranslation& other) const
{
	if (targetItem != nullptr && other.targetItem != nullptr) {
		const CCollocationItem &a = *targetItem, &b = *other.targetItem;
		if (!beginWithSameSlot(a.GetSurfaceSlots(), b.GetSurfaceSlots(), UndefinedSurfaceSlot) ||
		    !beginWithSameSlot(a.GetSemanticSlots(), b.GetSemanticSlots(), UndefinedSemanticSlot))
			return false;
	}
	// Two that say what the node is must each translate something below it besides.
	if (targetClass != nullptr && other.targetClass != nullptr &&
	    (!AreClassesRelated(*targetClass, *other.targetClass) || qualityItems.empty() || other.qualityItems.empty()))
		return false;
	// A node below can be translated by only one of the two, so a single shared node is enough to
	// refuse.
	return std::ranges::none_of(getCoveredVariants(other), [this](const CItemMatchVariant& variant) {
		return CoversConstituent(variant.ConstituentID);
	});
}

bool CTranslation::CoversConstituent(std::int32_t id) const
{
	return std::ranges::count(getCoveredVariants(*this), id, &CItemMatchVariant::ConstituentID) > 0;
}

bool CTranslation::CoversConstituentsOf(const CTranslation& other) const
{
	// This is also true if the other translation has no quality items, so callers that need a real
	// overlap must check for that themselves.
	return std::ranges::all_of(getCoveredVariants(other), [this](const CItemMatchVariant& variant) {
		return CoversConstituent(variant.ConstituentID);
	});
}

bool CTranslation::HasTargetGrammarRestriction() const
{
	return targetItem != nullptr && (targetItem->RequiresCapitalization() || targetItem->GetExpression() != nullptr);
}

bool CTranslation::RestrictGrammarValue(CGrammarValueSet& set) const
{
	if (targetItem == nullptr)
		return true;
	if (!CGrammarValueExpression::Filter(targetItem->GetExpression(), set))
		return false;
	// An item that requires capitalization rules out the default value of that category. Without
	// such a demand the result of the expression stands.
	return !targetItem->RequiresCapitalization() || set.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(
														targetItem, &CMainHeader::CapitalizationCategory));
}

bool CTranslation::IsDictionaryTranslation() const
{
	const CSemanticDictionary& target = getTargetDictionary();
	// A term is searched among the equivalents that are classes, yet it is identified by its
	// collocation, as idioms and collocations are. Only a plain class goes by its class number.
	const bool namesMeaning = targetType == TTranslationType::Class || targetType == TTranslationType::Term;
	const CEquivalentTarget wanted = {
		target.GetLanguage(), namesMeaning ? CTranslationEquivalent::Class : CTranslationEquivalent::Collocation,
		targetType == TTranslationType::Class
			? target.GetClassTarvikId(targetClass->GetNumber())
			: target.GetObjectTarvikId(GetObjectId(targetItem, &targetItem->GetCollocation()))};
	return sourceClass != nullptr ? IsListedAsEquivalent(*sourceClass, wanted)
	                              : IsListedAsEquivalent(sourceItem->GetCollocation(), wanted);
}

bool AreClassesRelated(const CSemanticClass& a, const CSemanticClass& b)
{
	return IsSemanticClassDescendantOf(a, b) || IsSemanticClassDescendantOf(b, a);
}

// --- Their order

static bool sortsBefore(const CTranslation& a, const CTranslation& b)
{
	const CCollocationItem *const itemA = a.GetTargetItem(), *const itemB = b.GetTargetItem();
	// A translation with a target item precedes one without. Two without an item, or with the same
	// one, are equal here, whatever their qualities.
	if (itemA == itemB || itemA == nullptr || itemB == nullptr)
		return itemA != nullptr && itemB == nullptr;
	if (a.GetTargetType() != b.GetTargetType())
		return a.GetTargetType() == TTranslationType::Term;
	const CQuality qualityA = a.GetTotalQuality(), qualityB = b.GetTotalQuality();
	// The object ID breaks a tie of quality, so that the order doesn't depend on the order of
	// insertion.
	return qualityA != qualityB ? qualityA > qualityB : GetObjectId(itemA, itemA) < GetObjectId(itemB, itemB);
}

CArray<CTranslation*>::iterator FindTranslationInsertPosition(const CTranslation& translation,
                                                              CArray<CTranslation*>& translations)
{
	// The list must already be in this order. Among equals the new translation goes last, so
	// earlier ones keep their places.
	return std::ranges::upper_bound(translations, &translation, [](const CTranslation* a, const CTranslation* b) {
		return sortsBefore(*a, *b);
	});
}

/*
 * Keeps the results of hypotheses so that an equivalent one can reuse them instead of being worked
 * out again. Equivalence is decided by content: the place under the parent, the subtree, and the
 * links with an end in it, while differences elsewhere in the structure are tolerated. Add stores
 * clones of the results under the hypothesis, and Find looks them up. Because the rest of the
 * structure may differ, ReplayCachedResult doesn't hand out a stored clone as it is, but repeats
 * its link changes on the links of the new hypothesis. Keys are pointers, so a hypothesis has to
 * outlive its entry and keep its content.
 */
#include "synthesis/hypotheses/HypothesisCache.h"

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/models/SlotDemands.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

constexpr std::int32_t NoParent = -1;

std::int32_t getParentID(const CConstituentHypothesis& hypothesis)
{
	return hypothesis.Parent == nullptr ? NoParent : hypothesis.Parent->ID;
}

const CSyntParadigm* getParentParadigm(const CConstituentHypothesis& hypothesis)
{
	const CConstituent* const parent = hypothesis.Parent;
	// Hypotheses without a parent and those whose parent has no model both give null here; the
	// parent IDs tell them apart.
	return parent == nullptr || parent->Model == nullptr ? nullptr : parent->Model->SyntParadigm;
}

// ---- What counts in the place of a hypothesis

// A lexical function joins the two classes through this slot.
bool dependsOnParentClass(const CConstituentHypothesis& hypothesis)
{
	// The parent must exist; agreeOnParentClass makes sure of that before it asks.
	const CSemanticClass* const parentClass = hypothesis.Parent->Class;
	if (parentClass == nullptr)
		return false;
	const std::uint16_t slot = hypothesis.GetSemanticSlotNumber();
	const auto hasArgumentInSlot = [slot](const CLexicalFunctionArgument& a) { return a.GetArgumentSlot() == slot; };
	// The function can belong to either side. Here it is an argument of the parent's class that
	// sits in this slot, which doesn't count for a pronoun as child.
	if (!hypothesis.Class->IsPronoun() &&
	    std::ranges::any_of(parentClass->GetLexicalFunctionArguments(), hasArgumentInSlot))
		return true;
	const std::span<const CLexicalFunctionArgument> own = hypothesis.Class->GetLexicalFunctionArguments();
	// In the other direction only the first argument of the child's class is looked at, and a
	// pronoun as parent doesn't count.
	return !parentClass->IsPronoun() && !own.empty() && own.front().GetValueSlot() == slot;
}

bool agreeOnParentClass(const CConstituentHypothesis& a, const CConstituentHypothesis& b)
{
	// Different parent classes are tolerated as long as neither hypothesis depends on them. A
	// missing parent passes, because AreHypothesesEqual has compared the parent IDs already.
	return a.Parent == nullptr || b.Parent == nullptr || a.Parent->Class == b.Parent->Class ||
	       !(dependsOnParentClass(a) || dependsOnParentClass(b));
}

bool areEqualIn(std::span<const TGrammarCategory> categories, const CGrammarValueSet& a, const CGrammarValueSet& b)
{
	return std::ranges::all_of(categories, [&](TGrammarCategory category) { return a.CategoriesEqual(category, b); });
}

// Whether an agreement leaves the same to what hangs on either.
bool areEqualHeads(const CAgreementRule& agreement, const CGrammarValueSet& a, const CGrammarValueSet& b)
{
	// Both values must satisfy the condition of a variant, or neither. Where neither does, its
	// categories may differ, since the variant doesn't apply.
	return std::ranges::all_of(agreement.GetGroups() | std::views::join, [&](const CAgreementRuleVariant* variant) {
		const CGrammarValueExpression* const condition = variant->GetHeadExpression();
		const bool isSatisfied = CGrammarValueExpression::IsSatisfied(condition, a);
		return isSatisfied == CGrammarValueExpression::IsSatisfied(condition, b) &&
		       (!isSatisfied || areEqualIn(variant->GetCategories(), a, b));
	});
}

// Dependents agree with their parent, and what moves through the slot does so in some more categories.
bool agreeOnParentValue(const CConstituentHypothesis& a, const CConstituentHypothesis& b)
{
	const std::uint16_t number = a.GetSurfaceSlotNumber();
	// Only the parent of the first is tested for null. The second is dereferenced below on the
	// strength of the equal parent IDs, so this must not be called before they are compared.
	if (number == UndefinedSurfaceSlot || a.Parent == nullptr)
		return true;
	const CGrammarValueSet& first = a.Parent->GrammarValue;
	const CGrammarValueSet& second = b.Parent->GrammarValue;
	// Covers three cases at once: equal values and two null ones agree, while a null value never
	// agrees with one that isn't null.
	if (first == second || first.IsNull() || second.IsNull())
		return first.IsNull() == second.IsNull();
	const CSurfaceSlot& slot = CSurfaceSlot::Get(a.Class, number);
	const CAgreementRule* const agreement = FindSlotAgreement(slot);
	return areEqualIn(slot.GetMovementAgreementCategories(), first, second) &&
	       (agreement == nullptr || areEqualHeads(*agreement, first, second));
}

// ---- Subtrees

bool haveSameProperties(const CConstituent& a, const CConstituent& b)
{
	// The order of the properties doesn't matter. Equal sizes make a search in one direction
	// enough as long as no text occurs twice.
	return a.NamedProperties.size() == b.NamedProperties.size() &&
	       std::ranges::all_of(a.NamedProperties, [&](const char16_t* text) {
			   // The view makes the comparison go by text; two pointers would be compared by
			   // address.
			   return std::ranges::find(b.NamedProperties, std::u16string_view(text)) != b.NamedProperties.end();
		   });
}

bool areSubtreesEqual(const CConstituent& a, const CConstituent& b)
{
	// Goes down recursively and expects the children in the same order. A different number of
	// children fails as well.
	return a.ID == b.ID && a.Class == b.Class && a.SemanticValue == b.SemanticValue &&
	       a.Translations == b.Translations && haveSameProperties(a, b) &&
	       std::ranges::equal(a.Children, b.Children, [](const CConstituentChild& one, const CConstituentChild& other) {
			   return areSubtreesEqual(*one.Child, *other.Child);
		   });
}

// ---- Links around subtrees: those with an end inside

bool correspond(const CConstituentHypothesis& a, const CSemanticStructureNonTreeLink& one,
                const CSemanticStructureNonTreeLink& other)
{
	if (one.Controller->ID != other.Controller->ID || one.Proform->ID != other.Proform->ID)
		return false;
	// Without active replication the classes at the ends have no say, so equal IDs are enough.
	if (!one.IsActiveClassReplicating())
		return true;
	// The controller lies below the node and the proform outside it, so a class from within the
	// subtree takes effect beyond it. Such a link never corresponds, not even to an identical one,
	// which makes the hypotheses unequal. A controller that is the node itself is let through.
	const bool takesClassOutside = one.Controller != a.Constituent &&
	                               a.Constituent->IsAncestorOrSelfOf(*one.Controller) &&
	                               !a.Constituent->IsAncestorOrSelfOf(*one.Proform);
	return one.Controller->Class == other.Controller->Class && !takesClassOutside;
}
bool correspond(const CConstituentHypothesis&, const CSemanticStructureExternalNonTreeLink& one,
                const CSemanticStructureExternalNonTreeLink& other)
{
	// The controllers aren't compared, so links that differ only there still correspond.
	return one.Proform->ID == other.Proform->ID;
}
bool correspond(const CConstituentHypothesis&, const CSemanticStructureConjunctionLink& one,
                const CSemanticStructureConjunctionLink& other)
{
	return one.Head->ID == other.Head->ID && one.Conjunct->ID == other.Conjunct->ID;
}

bool touches(const CConstituent& node, const CSemanticStructureNonTreeLink& link)
{
	return node.IsAncestorOrSelfOf(*link.Proform) || node.IsAncestorOrSelfOf(*link.Controller);
}
bool touches(const CConstituent& node, const CSemanticStructureExternalNonTreeLink& link)
{
	// Only the proform is looked for in the tree; the controller of an external link plays no
	// part.
	return node.IsAncestorOrSelfOf(*link.Proform);
}
bool touches(const CConstituent& node, const CSemanticStructureConjunctionLink& link)
{
	return node.IsAncestorOrSelfOf(*link.Head) || node.IsAncestorOrSelfOf(*link.Conjunct);
}

template <class TLink>
const TLink* findByID(const CArray<TLink>& links, std::int32_t id)
{
	// The result points into the array and is lost once the array changes.
	const auto found = std::ranges::find(links, id, &TLink::ID);
	return found == links.end() ? nullptr : &*found;
}

template <class TLink>
bool doLinksCorrespond(const CConstituentHypothesis& a, const CConstituentHypothesis& b,
                       CArray<TLink> CSemanticStructure::*array)
{
	const CArray<TLink>& ofA = a.Structure->*array;
	const CArray<TLink>& ofB = b.Structure->*array;
	const auto isMatched = [&](const TLink& link) {
		const TLink* const other = findByID(ofB, link.ID);
		// Links that don't touch the subtree are ignored, whatever the other structure has in
		// their place.
		return !touches(*a.Constituent, link) || (other != nullptr && correspond(a, link, *other));
	};
	const auto isKnown = [&](const TLink& link) {
		const TLink* const other = findByID(ofA, link.ID);
		// Being touched on both sides is enough here, because isMatched has compared such a pair
		// already. If link 7 touches the subtree of b, but in a lies outside or is missing, the
		// hypotheses differ.
		return !touches(*b.Constituent, link) || (other != nullptr && touches(*a.Constituent, *other));
	};
	return std::ranges::all_of(ofA, isMatched) && std::ranges::all_of(ofB, isKnown);
}

// ---- What a hypothesis has changed in the links on its way to a result

bool areModelsCompatible(const CNonTreeLinkModel* a, const CNonTreeLinkModel* b)
{
	// Two missing models are compatible, a missing and a present one are not.
	return a == nullptr || b == nullptr ? a == b : a->IsCompatibleWith(*b, CNonTreeLinkModel::TCompatibility::ByRule);
}

bool isUnchanged(const CSemanticStructureNonTreeLink& a, const CSemanticStructureNonTreeLink& b)
{
	// The ends are compared by ID, since the two structures are separate clones with nodes of
	// their own.
	return a.Proform->ID == b.Proform->ID && a.Controller->ID == b.Controller->ID &&
	       a.IsClassReplicating == b.IsClassReplicating && a.IsImproperLink == b.IsImproperLink &&
	       areModelsCompatible(a.Model, b.Model);
}
bool isUnchanged(const CSemanticStructureExternalNonTreeLink& a, const CSemanticStructureExternalNonTreeLink& b)
{
	return a.Proform->ID == b.Proform->ID && a.Controller == b.Controller && a.Type == b.Type &&
	       areModelsCompatible(a.Model, b.Model);
}
bool isUnchanged(const CSemanticStructureConjunctionLink& a, const CSemanticStructureConjunctionLink& b)
{
	if (a.Head->ID != b.Head->ID || a.Conjunct->ID != b.Conjunct->ID || (a.Model == nullptr) != (b.Model == nullptr))
		return false;
	// Models count as the same when rule and left bracket position agree; their addresses don't
	// matter.
	return a.Model == nullptr || (a.Model->Rule == b.Model->Rule && a.Model->LeftBracketPos == b.Model->LeftBracketPos);
}

// Does to the links of one structure what was done between two others.
template <class TLink>
void repeatChanges(const CSemanticStructure& before, const CSemanticStructure& after,
                   CArray<TLink> CSemanticStructure::*array, const CSemanticStructure& current,
                   CSemanticStructure& target)
{
	// Starts from the current links and applies only the differences. With 1, 2 and 3 before, 1,
	// an altered 2 and 4 after, and 1, 2, 3 and 5 at present, 2 and 3 are removed, then the
	// altered 2 and 4 are appended: 1, 5, 2, 4.
	CArray<TLink> links = current.*array;
	const auto wasChanged = [&](const TLink& link) {
		const TLink* const old = findByID(before.*array, link.ID);
		const TLink* const result = findByID(after.*array, link.ID);
		// A link that wasn't there before is the current structure's own, so it stays.
		return old != nullptr && (result == nullptr || !isUnchanged(*old, *result));
	};
	std::erase_if(links, wasChanged);
	for (const TLink& link : after.*array) {
		const TLink* const old = findByID(before.*array, link.ID);
		// An altered link was removed above, so adding the new form doesn't leave two with one ID.
		if (old == nullptr || !isUnchanged(*old, link))
			links.push_back(link);
	}
	// Replaces what the target held, including links that its clone brought along.
	target.*array = std::move(links);
}

} // namespace

std::size_t CHypothesisCache::CHash::operator()(const CConstituentHypothesis* hypothesis) const
{
	// Every part used here is also compared in AreHypothesesEqual, as equal hypotheses must get
	// equal hashes. Parent 2, constituent 5 and class 7 give 2 * 33 + 5 = 71, then 71 * 33 + 7 =
	// 2350. The arithmetic is unsigned, so overflow and the -1 for no parent simply wrap.
	std::uint32_t hash = static_cast<std::uint32_t>(getParentID(*hypothesis));
	for (const std::int64_t part :
	     {std::int64_t{hypothesis->Constituent->ID}, std::int64_t{hypothesis->Class->GetNumber()},
	      std::int64_t{hypothesis->GetSurfaceSlotNumber()}, std::int64_t{hypothesis->GetSemanticSlotNumber()},
	      std::int64_t{hypothesis->IsEmergency}, std::int64_t{std::ssize(hypothesis->Translations)},
	      std::int64_t{std::ssize(hypothesis->TranslationHypotheses)}})
		hash = hash * 33 + static_cast<std::uint32_t>(part);
	return hash;
}

bool CHypothesisCache::AreHypothesesEqual(const CConstituentHypothesis& a, const CConstituentHypothesis& b)
{
	// Cheap comparisons come first and the walk through the subtrees last. The parent IDs must
	// stay ahead of agreeOnParentValue, which relies on them.
	return getParentID(a) == getParentID(b) && getParentParadigm(a) == getParentParadigm(b) &&
	       a.Constituent->ID == b.Constituent->ID && a.Class == b.Class && a.SurfaceSlotRef == b.SurfaceSlotRef &&
	       a.GetSurfaceSlotNumber() == b.GetSurfaceSlotNumber() && a.SemanticSlot == b.SemanticSlot &&
	       a.IsEmergency == b.IsEmergency && a.Constituent->ChildCount() == b.Constituent->ChildCount() &&
	       agreeOnParentClass(a, b) && a.Translations == b.Translations &&
	       a.TranslationHypotheses == b.TranslationHypotheses &&
	       doLinksCorrespond(a, b, &CSemanticStructure::NonTreeLinks) &&
	       doLinksCorrespond(a, b, &CSemanticStructure::CommonChildLinks) &&
	       doLinksCorrespond(a, b, &CSemanticStructure::ExternalNonTreeLinks) &&
	       doLinksCorrespond(a, b, &CSemanticStructure::ConjunctionLinks) && agreeOnParentValue(a, b) &&
	       areSubtreesEqual(*a.Constituent, *b.Constituent);
}

const CHypothesisCache::CEntry* CHypothesisCache::Find(const CConstituentHypothesis& hypothesis) const
{
	const auto found = entries.find(&hypothesis);
	// Null means that nothing is known, whereas an entry without results records a failure. The
	// pointer shouldn't be kept across Add or ForgetFailures, which replace and remove entries.
	return found == entries.end() ? nullptr : &found->second;
}

void CHypothesisCache::Add(const CConstituentHypothesis& hypothesis, std::span<CConstituentHypothesis* const> results)
{
	CEntry entry = {&hypothesis, {}};
	// Clones keep the entry independent of what happens to the caller's results afterwards.
	for (const CConstituentHypothesis* const result : results)
		entry.Results.push_back(result->CloneIntoNewStructure(result->Parent));
	entries.insert_or_assign(&hypothesis, std::move(entry));
}

void CHypothesisCache::ForgetFailures(TFailures failures)
{
	// Stays empty unless only nodes without a result are meant, and then every failure is dropped
	// below.
	CHashSet<std::int32_t> nodesWithResult;
	for (const auto& [hypothesis, entry] : entries) {
		if (failures == TFailures::OfNodesWithoutResult && !entry.Results.empty())
			nodesWithResult.insert(hypothesis->Constituent->ID);
	}
	// Needs a pass of its own, because a node's result may come after its failure. If node 4 has a
	// failure and a result, its failure is kept; if node 9 has only failures, they all go.
	std::erase_if(entries, [&](const auto& entry) {
		return entry.second.Results.empty() && !nodesWithResult.contains(entry.first->Constituent->ID);
	});
}

bool CHypothesisCache::AreResultsCacheable(const CConstituentHypothesis& hypothesis,
                                           std::span<CConstituentHypothesis* const> results)
{
	const CSemanticStructure::CNonTreeLinks& known = hypothesis.Structure->NonTreeLinks;
	// No results at all pass too, so a failure can be cached.
	return std::ranges::all_of(results, [&](const CConstituentHypothesis* result) {
		const CConstituent& root = *result->Structure->Root;
		return std::ranges::all_of(result->Structure->NonTreeLinks, [&](const CSemanticStructureNonTreeLink& link) {
			const CSemanticStructureNonTreeLink* const old = link.Model == nullptr ? nullptr : findByID(known, link.ID);
			// A link is no obstacle if it has no model, had one before, or lies entirely within
			// the tree of the result. What remains is a model newly given to a link that reaches
			// outside, and one of those is enough to refuse.
			return link.Model == nullptr || (old != nullptr && old->Model != nullptr) ||
			       (root.IsAncestorOrSelfOf(*link.Controller) && root.IsAncestorOrSelfOf(*link.Proform));
		});
	});
}

CConstituentHypothesis* CHypothesisCache::ReplayCachedResult(const CConstituentHypothesis& hypothesis,
                                                             const CConstituentHypothesis& key,
                                                             const CConstituentHypothesis& result)
{
	// The stored result stays untouched and can be replayed again; only the clone hangs under the
	// new parent.
	CConstituentHypothesis* const replayed = result.CloneIntoNewStructure(hypothesis.Parent);
	const auto repeat = [&](auto array) {
		// The key is the state before and the cached result the state after, so the key has to be
		// the hypothesis that the result was made from.
		repeatChanges(*key.Structure, *result.Structure, array, *hypothesis.Structure, *replayed->Structure);
	};
	repeat(&CSemanticStructure::NonTreeLinks);
	repeat(&CSemanticStructure::CommonChildLinks);
	repeat(&CSemanticStructure::ExternalNonTreeLinks);
	repeat(&CSemanticStructure::ConjunctionLinks);
	// Has to come last: the copied links still point to nodes of the structures they were taken
	// from.
	replayed->Structure->RebindLinksToTree(*replayed->Structure->Root);
	return replayed;
}

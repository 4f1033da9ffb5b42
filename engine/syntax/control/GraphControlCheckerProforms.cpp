// Where a controlled slot has no filler in the text, a proform is made of the controller's model and stands in for it.

#include "syntax/control/GraphControlChecker.h"

namespace {

// Beyond so many times the budget a proposal counts as made, so that nothing is refused for the lack of it.
constexpr int BudgetsBeforeProformsAreTrusted = 5;

// When the place already has a proform, the wanted values and classes are united with its own, so
// that the links it serves still fit after widening. The result may be null, and the caller then
// refuses the link.
const CPreciseModel* findModelOfGraphProform(const CGraphControlHypothesis& hypothesis, CGrammarValueSet value,
                                             const CPreciseConstituent* earlier)
{
	CDynamicBitSet classes = hypothesis.ControllerClasses;
	if (earlier != nullptr) {
		value.Unite(earlier->GrammarValue);
		classes.Unite(earlier->LexicalClasses);
	}
	return hypothesis.GetControllerGenericModel()->CreateRestrictedPreciseModel(classes, value);
}

// The parent is narrowed only together with the proform: what one controller excludes, the next may need. It stays as
// it is for a child that it may share, for it can do without: "he doesn't drive, but they drive".
bool fitGraphProformToSlot(const CGraphControlHypothesis& hypothesis, CPreciseConstituent& parent,
                           const CSurfaceSlotInstance& slot, CGrammarValueSet& proform)
{
	// Both restrictions work on a copy of the parent's value, so a failure in either leaves the
	// parent as it was. The proform's value is changed in place even on failure, so the caller
	// passes in a copy that it can throw away.
	CGrammarValueSet ofParent = parent.GrammarValue;
	if (!slot.RestrictFillerAndParentGrammarValues(proform, ofParent) ||
	    !hypothesis.Model->RestrictProformGrammarValue(proform, hypothesis.ControllerGrammarValue))
		return false;
	if (ofParent != parent.GrammarValue && hypothesis.Model->As<CCommonChildModel>() == nullptr)
		parent.SetGrammarValue(ofParent);
	return true;
}

} // namespace

// --- Who is who

std::size_t CGraphControlChecker::CProformKeyHash::operator()(const CProformKey& key) const
{
	// Multiplying by 33 at each step makes the order count, so equal identities in different roles
	// don't cancel out. Parts that hash to 1 and 2 give 33 * 1 + 2 = 35, and in the other order 33
	// * 2 + 1 = 67.
	const std::hash<CControlIdentity> ofIdentity;
	std::size_t hash = ofIdentity(key.Parent);
	hash = 33 * hash + std::hash<const void*>()(key.Slot);
	hash = 33 * hash + ofIdentity(key.Anchor);
	hash = 33 * hash + key.AnchorSlot;
	return 33 * hash + ofIdentity(key.Controller);
}

const CGraphControlChecker::CProformRecord& CGraphControlChecker::recordOf(const CPreciseConstituent& proform) const
{
	const auto found = proformRegistry.find(&proform);
	Verify(found != proformRegistry.end(), "a proform is not registered");
	return found->second;
}

// Precise constituents with the same rough constituent are one and the same for control. A proform
// has its cache entry for identity, so those made for one place under different precise parents
// are also the same. It must be registered before it is asked about.
auto CGraphControlChecker::GetControlIdentity(const CPreciseConstituent& constituent) const -> CControlIdentity
{
	if (constituent.IsOvert())
		return constituent.GenericConstituent;
	return recordOf(constituent).Entry;
}

// An anchor may have no constituent. The default identity then takes its place in the key, so that
// such keys still compare and hash.
auto CGraphControlChecker::identityOrNone(const CPreciseConstituent* constituent) const -> CControlIdentity
{
	return constituent != nullptr ? GetControlIdentity(*constituent) : CControlIdentity();
}

// A parent that is itself a proform must be registered first: its record is read here for the
// overt ancestor, and its identity is needed for the key. The first proform for a key settles the
// generic model that the later ones must share.
void CGraphControlChecker::RegisterSubstitutedProform(const CProformKey& key, CPreciseConstituent& parent,
                                                      CPreciseConstituent& proform)
{
	CProformCacheEntry& entry = proformCache[key];
	if (entry.Model == nullptr)
		entry.Model = &proform.GetGenericModel();
	Verify(entry.Model == &proform.GetGenericModel(), "the proforms for one place have different models");
	entry.ProformsByParent.Add(&parent, &proform);
	// The nearest overt ancestor is copied down, not searched for. If P1 stands under the word A,
	// it records A, and P2 under P1 takes A from the record of P1.
	proformRegistry[&proform] = {parent.IsOvert() ? &parent : recordOf(parent).NearestOvertAncestor, &parent, key.Slot,
	                             &entry};
}

// There must be at least one controller. Only the first enters the key, so hypotheses that differ
// in the later ones share a proform.
auto CGraphControlChecker::makeProformKey(const CGraphControlHypothesis& hypothesis, const CPreciseConstituent& parent,
                                          const CSurfaceSlotInstance& slot) const -> CProformKey
{
	const CControlledPosition anchor = hypothesis.GetControlledPosition();
	return {GetControlIdentity(parent), &slot, identityOrNone(anchor.Constituent), anchor.Slot,
	        GetControlIdentity(*hypothesis.Controllers[0])};
}

// The key finds the entry for the place by identities, and the precise parent then selects the
// proform within it. Either step may find nothing. Unlike registration, this lookup leaves no
// empty entry behind.
CPreciseConstituent* CGraphControlChecker::findProform(const CProformKey& key, const CPreciseConstituent& parent) const
{
	const auto entry = proformCache.find(key);
	if (entry == proformCache.end())
		return nullptr;
	CPreciseConstituent* const* const proform = entry->second.ProformsByParent.Find(&parent);
	return proform != nullptr ? *proform : nullptr;
}

// --- Making them

bool CGraphControlChecker::CreateSubstitutedProformLink(const CGraphControlHypothesis& hypothesis,
                                                        CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                                        const CStateSet& states)
{
	CGrammarValueSet value = hypothesis.ProformGrammarValue;
	if (!fitGraphProformToSlot(hypothesis, parent, slot, value))
		return false;
	// The fit is tested before this, so a clear disagreement is refused even beyond the limit.
	// With a budget of 100, a proposal at 500 live links is still made, while at 501 it is only
	// reported as made: no proform and no link arise.
	if (liveLinkCount > BudgetsBeforeProformsAreTrusted * linkBudget)
		return true;

	const CProformKey key = makeProformKey(hypothesis, parent, slot);
	CPreciseConstituent* proform = findProform(key, parent);
	const CGraphNonTreeLink* equalLink = nullptr;
	// An earlier proform is reused unchanged only if it covers both the value and the classes now
	// wanted. Only in this case is an equal link looked for; a new or widened proform goes on
	// without one.
	if (proform != nullptr && proform->GrammarValue.Contains(value) &&
	    hypothesis.ControllerClasses.IsSubsetOf(proform->LexicalClasses)) {
		equalLink = FindEqualLink(*hypothesis.Model, hypothesis.GetFirstHolder(), *hypothesis.Controllers[0], *proform);
	} else if (const CPreciseModel* const model = findModelOfGraphProform(hypothesis, value, proform)) {
		proform = &createOrWidenProform(key, parent, *model, proform);
	} else {
		return false;
	}

	// The requirements are checked even when not strict, but only then does a failure keep the
	// link from being registered. A proform that was made or widened above stays in the cache
	// after such a refusal.
	CGraphNonTreeLink* const link = CreateGraphLink(hypothesis, &parent, &slot, *proform, states, equalLink);
	if (link == nullptr || (!meetsSlotRequirements(*link) && isStrict))
		return false;
	RegisterLink(*link, hypothesis);
	return true;
}

// Widening happens in place, so links and records that point to the earlier proform stay good. The
// remembered answer about its slot requirements was found with the narrower model and has to be
// forgotten.
CPreciseConstituent& CGraphControlChecker::createOrWidenProform(const CProformKey& key, CPreciseConstituent& parent,
                                                                const CPreciseModel& model,
                                                                CPreciseConstituent* earlier)
{
	if (earlier != nullptr) {
		earlier->ReplaceModelWithValues(model, model.GrammarValue, model.LexicalClasses);
		proformRequirementMemo.erase(earlier);
		return *earlier;
	}
	std::unique_ptr<CPreciseConstituent> made(CPreciseConstituent::ConstructFromModel(model));
	// The checker's list owns the proform from here on; the cache, the registry and the links hold
	// bare pointers to it.
	CPreciseConstituent& proform = *createdConstituents.emplace_back(std::move(made));
	RegisterSubstitutedProform(key, parent, proform);
	return proform;
}

// The answer is kept by proform, not by link: a second link to the same proform gets the answer of
// the first, until widening erases it.
bool CGraphControlChecker::meetsSlotRequirements(CGraphNonTreeLink& link)
{
	if (const auto known = proformRequirementMemo.find(link.Proform); known != proformRequirementMemo.end())
		return known->second;
	const bool areMet = CheckProformSlotRequirements(*link.ProformParent, *link.ProformSlot, link);
	return proformRequirementMemo[link.Proform] = areMet;
}

bool CGraphControlChecker::CheckProformSlotRequirements(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                                        CGraphNonTreeLink& link)
{
	if (slot.GetSlot().GetCheckDescendantRule() != nullptr) {
		// For a movement-like link it is enough that one of the controllers passes the descendant
		// rule; otherwise the proform itself has to. A slot without such a rule goes straight on
		// to the control rules.
		const auto passes = [&](const CPreciseConstituent* filler) {
			return CheckDescendantRule(parent, slot, *filler);
		};
		// A word that only stands elsewhere brings its descendants along.
		if (!(link.Model->IsMovementLike() ? std::ranges::any_of(link.Controllers, passes) : passes(link.Proform)))
			return false;
	}
	return !HasControlRules(slot.GetSlot()) ||
	       CheckSlotControlRules(parent, slot, CPreciseConstituent::NoSlot, link.Proform, &link);
}

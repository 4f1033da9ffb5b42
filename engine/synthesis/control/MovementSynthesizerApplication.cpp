// A word moves: a copy of it goes to the new slot, and an empty word, which a link joins to it, stays in its place.

#include "dictionary/forms/SurfaceSlot.h"
#include "semantics/structure/LinkEditing.h"
#include "synthesis/control/MovementSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CNodes = CArray<CConstituent*>;
using CLink = CSemanticStructureNonTreeLink;
using TFit = CConstituentHypothesis::TFit;

// One candidate on its way.
class CMovement {
public:
	CMovement(CControlSynthesizer& control, const CMovementCandidate& candidate)
		: control(control), root(*control.Hypothesis.Constituent), candidate(candidate)
	{
	}

	// Missing if the word can't stand there, or can't leave its place.
	CConstituentHypothesis* Apply(const CConstituentHypothesis& hypothesis);

private:
	CControlSynthesizer& control;
	CConstituent& root;
	const CMovementCandidate& candidate;

	// The three arrays are filled once, in the order in which Apply calls the steps, so an object
	// serves for one movement only. places[i] and links[i] belong together; moved has an index of
	// its own and begins with the candidate's copy.
	CNodes places;                      // the word, and its copies where conjuncts share it
	CNodes moved;                       // copies of the word and of what is coordinated with it
	CArray<CNonTreeLinkTemplate> links; // from each place, where a new proform stands then

	void collectPlaces();
	CNodes collectConjuncts(CConstituent& node) const;
	bool PrepareMovedConstituents();
	void widenModel(CConstituent& node) const;
	bool createProform(const CConstituent& place);
	bool chooseProformModel(const CNonTreeLinkTemplate& link, const CConstituent& place) const;
	bool agreeWithProform(const CConstituent& proform) const;

	CConstituentHypothesis* BuildMovedHypothesis(const CConstituentHypothesis& hypothesis);
	void attachMovedWords(CConstituentHypothesis& built) const;
	bool insertProforms(CConstituentHypothesis& built, const CConstituentIdMap& nodes) const;
	void detachFormerWords(CConstituentHypothesis& built, const CConstituentIdMap& nodes) const;
	void addImproperLinks(CSemanticStructure& structure) const;
};

// ==== What moves

void CMovement::collectPlaces()
{
	// If W is shared and its links lead to P1 and P2, the places are W, P1 and P2. Those outside
	// the root are dropped, as the hypothesis can't change them; Apply gives up if the candidate
	// isn't the first that remains.
	places = {candidate.Constituent};
	if (const CCommonChildLinkGroup* const shared = control.CommonChildChains.Find(*candidate.Constituent)) {
		places = {shared->ChainLinks.front().Controller};
		for (const CLink& link : shared->ChainLinks)
			places.push_back(link.Proform);
		std::erase_if(places, [&](const CConstituent* place) { return !root.IsAncestorOrSelfOf(*place); });
	}
}

// Those of its chain that hang beside it, from the first one on.
CNodes CMovement::collectConjuncts(CConstituent& node) const
{
	// For a chain A, B, C in which C hangs under another parent, the result is A and B, whichever
	// of them was asked for.
	const CConjunctionChains::CChain* const chain = control.ConjunctionChains.Find(node);
	if (chain == nullptr)
		return {&node};
	const auto end = std::ranges::find_if(
		*chain, [&](const CConstituent* conjunct) { return conjunct->Parent != chain->front()->Parent; });
	return CNodes(chain->begin(), end);
}

bool CMovement::PrepareMovedConstituents()
{
	const CNodes conjuncts = collectConjuncts(*candidate.Constituent);
	Verify(conjuncts.front() == candidate.Constituent, "a conjunct moves without the word before it");
	for (const CConstituent* const conjunct : conjuncts) {
		// The originals stay in their tree; only the clones are changed, so a failure here leaves
		// the hypothesis as it was.
		CConstituent& copy = *moved.emplace_back(conjunct->CloneTree());
		// Where both ends must have the same value, the clone keeps its models. Otherwise the
		// categories of the rule are opened first, and the subtree is then fitted to the new slot
		// with what it may be now.
		if (candidate.Model->ControllerAndProformHaveTheSameGrammarValue())
			continue;
		widenModel(copy);
		if (!control.RefitSubtreeModels(copy, candidate.Slot, &root))
			return false;
	}
	return true;
}

// What matters for the meaning of the proform is open again.
void CMovement::widenModel(CConstituent& node) const
{
	const std::span<const TGrammarCategory> categories = candidate.Model->GetRuleCategoryList();
	if (categories.empty())
		return;
	// The change is made on a copy, since the model of the node is not to be edited in place.
	CSynthesisModel widened = *node.Model;
	for (const TGrammarCategory category : categories)
		widened.InvariantGrammarValue.SetCategoryFull(category);
	node.SetModel(widened.CloneWithoutLexemes().release());
}

// ==== What stays in its place

bool CMovement::createProform(const CConstituent& place)
{
	// The proform takes its class from the place that it fills, which makes sense only for a rule
	// that replicates the class.
	Verify(candidate.Model->IsClassReplicating(), "a word moves and leaves another one in its place");
	CConstituent& proform = *CConstituent::ConstructWithClass(place.Class);
	CNonTreeLinkTemplate& link = links.emplace_back();
	link.Proform = &proform;
	// Every place is linked to the first moved word, even if several conjuncts move; the others
	// get their links in addImproperLinks.
	link.Controller = moved.front();
	link.SlotControlModel = candidate.Model;
	link.Quality = candidate.Quality;
	// The model has to be chosen first: the agreement reads the grammar value of the proform.
	return chooseProformModel(link, place) && agreeWithProform(proform);
}

bool CMovement::chooseProformModel(const CNonTreeLinkTemplate& link, const CConstituent& place) const
{
	// The parent is seen as it will be with this slot filled; if no form of it allows that, the
	// word can't leave.
	const std::unique_ptr<CSynthesisModel> parentModel(
		control.Hypothesis.CreateModelForSlot(*place.Parent, TFit::First));
	if (parentModel == nullptr)
		return false;
	CControlSynthesisItem item(link, nullptr, place.GetEntryInParent().SurfaceSlotRef, parentModel.get());
	// The proform may be at most what the former word could be in this place.
	item.InitialInvariantGrammarValue = place.Model->InvariantGrammarValue;
	if (!control.ChooseProformModel(item))
		return false;
	link.Proform->SetModel(item.ProformModel);
	return control.CheckControlPath(item, *link.Controller);
}

bool CMovement::agreeWithProform(const CConstituent& proform) const
{
	CConstituent& word = *moved.front();
	// Both values are narrowed on copies, and the word gets its new model only if both steps
	// succeed. With several places the word is narrowed once for each of them, so a later proform
	// has to agree with what the earlier ones have left.
	CGrammarValueSet proformValue = proform.GrammarValue;
	CGrammarValueSet value = word.GrammarValue;
	auto model = std::make_unique<CSynthesisModel>(*word.Model);
	if (!candidate.Model->RestrictGrammarValuePair(proformValue, value) || !model->RestrictGrammarValue(value))
		return false;
	word.SetModel(model.release());
	return true;
}

CConstituentHypothesis* CMovement::Apply(const CConstituentHypothesis& hypothesis)
{
	collectPlaces();
	const auto leavesPlace = [this](const CConstituent* place) { return createProform(*place); };
	// The order matters: the proforms are linked to the first moved word, so the copies must exist
	// before. The first place that can't be left ends the attempt, and the hypothesis is cloned
	// only when all have passed.
	return !places.empty() && places.front() == candidate.Constituent && PrepareMovedConstituents() &&
	               std::ranges::all_of(places, leavesPlace)
	           ? BuildMovedHypothesis(hypothesis)
	           : nullptr;
}

// ==== The new hypothesis
// The copies that move have the IDs of the words that stood there, so for a while there are two of each.

CConstituentHypothesis* CMovement::BuildMovedHypothesis(const CConstituentHypothesis& hypothesis)
{
	CHypothesisTrial built(hypothesis.CloneIntoNewStructure(hypothesis.Parent));
	CConstituentIdMap nodes;
	// The map must be filled before the moved words are attached. They bear the same IDs as the
	// words they come from, and a later map could no longer tell the two apart.
	built->Constituent->AddSubtreeToIdMap(nodes);
	// The root now has the new slot, so it gets the model that was restricted to it; a copy,
	// because the search keeps the original.
	built->Constituent->SetModel(new CSynthesisModel(*candidate.RootModel));
	built->RecalculateFormsQuality();
	attachMovedWords(*built);
	if (!insertProforms(*built, nodes))
		return nullptr;
	detachFormerWords(*built, nodes);
	addImproperLinks(*built->Structure);
	// This comes last, when the former words are out of the tree and their IDs lead to the copies
	// in the new slot.
	built->Structure->RebindLinksToTree(*built->Structure->Root);
	return built.release();
}

void CMovement::attachMovedWords(CConstituentHypothesis& built) const
{
	for (CConstituent* const word : moved)
		built.Constituent->InsertChild(*word, UndefinedSemanticSlot, candidate.Slot, CConstituentChild::NoInvariant,
		                               nullptr);
	// What a further conjunct controls there, the first one controls now.
	for (CConstituent* const conjunct : moved | std::views::drop(1)) {
		// The links of the new structure still point to the former words, so the controller is
		// recognised by its ID and not by its address.
		std::erase_if(built.Structure->NonTreeLinks, [&](const CLink& link) {
			return link.Controller->ID == conjunct->ID && link.Model != nullptr && link.Model->IsRuleFlag28Clear();
		});
	}
}

// False if something that a word has controlled can't follow it.
bool CMovement::insertProforms(CConstituentHypothesis& built, const CConstituentIdMap& nodes) const
{
	CControlSynthesizer synthesizer(built);
	for (std::size_t i = 0; i < places.size(); ++i) {
		// The places belong to the hypothesis that was searched, not to the clone, so their
		// counterparts are looked up by ID.
		CConstituent& former = *nodes.at(places[i]->ID);
		CConstituent& proform = *links[i].Proform;
		// The proform is put beside the former word while that is still there to mark the
		// position.
		proform.InsertBeforeSibling(former);
		// Only the word of the first place lives on in the new slot. The copies in the other
		// places vanish, so no successor is named for them.
		if (!synthesizer.MoveController(former, i == 0 ? moved.front() : nullptr, proform))
			return false;
	}
	return true;
}

void CMovement::detachFormerWords(CConstituentHypothesis& built, const CConstituentIdMap& nodes) const
{
	for (std::size_t i = 0; i < places.size(); ++i) {
		// The parent is read before the loop, because the word loses it once it is taken out.
		const CConstituent* const parent = nodes.at(places[i]->ID)->Parent;
		for (const CConstituent* const conjunct : collectConjuncts(*places[i])) {
			CConstituent& former = *nodes.at(conjunct->ID);
			if (former.Parent != parent)
				continue;
			// The words of the first place have copies in the new slot that take over their links.
			// Those of the other places have none, so the links of their subtrees must go with
			// them.
			if (i > 0)
				CSemanticStructureTransformer(*built.Structure).RemoveLinksOfSubtree(former);
			LinkEditing::TakeFromParent(former);
		}
		// Each place gets its own link, and each link adds its quality: a word shared by three
		// places counts three times.
		built.Structure->NonTreeLinks.push_back(links[i].FillSemanticLink());
		built.AddQuality(&CHypothesisQuality::Link, links[i].Quality);
	}
}

// The further conjuncts belong in the same place.
void CMovement::addImproperLinks(CSemanticStructure& structure) const
{
	for (CConstituent* const conjunct : moved | std::views::drop(1)) {
		// The copy of the first link needs an ID of its own. No quality is added, as the movement
		// has been counted already. If A and B leave two places together, A gets two links and B
		// one improper link.
		CLink link = LinkEditing::WithNewId(links.front().FillSemanticLink());
		link.Controller = conjunct;
		link.IsImproperLink = true;
		structure.NonTreeLinks.push_back(link);
	}
}

} // namespace

// ==== Several candidates

namespace {

// The words that are coordinated in different slots, so that one may move without the others.
class CMixedCoordinations {
public:
	explicit CMixedCoordinations(const CControlSynthesizer& control)
	{
		// Conjuncts within a chain move together with its first word, so only the links outside
		// the chains are of interest here.
		for (const CSemanticStructureConjunctionLink& link : control.Structure.ConjunctionLinks) {
			if (!control.ConjunctionChains.IsConjunct(*link.Conjunct))
				join(*link.Head, *link.Conjunct);
		}
	}

	bool Contain(const CConstituent& node) const { return groupOfNode.contains(&node); }
	bool AreJoined(const CConstituent& node, const CConstituent& other) const
	{
		// The node must be in the map, which Contain tells beforehand; the other one may be
		// missing and is then not joined.
		const auto group = groupOfNode.find(&other);
		return group != groupOfNode.end() && group->second == groupOfNode.at(&node);
	}

private:
	CHashMap<const CConstituent*, int> groupOfNode;
	int groupCount = 0;

	void join(const CConstituent& head, const CConstituent& conjunct)
	{
		// After (A, B) and (C, D) the groups are 0 and 1. Joining (B, C) finds 0 and 1 and renames
		// every 1 to 0, so that all four are in group 0. The counter also rises when the head is
		// known; the gaps do no harm, as numbers are only compared.
		const int group = groupOfNode.try_emplace(&head, groupCount++).first->second;
		const int other = groupOfNode.try_emplace(&conjunct, group).first->second;
		for (auto& [node, groupOfThis] : groupOfNode)
			groupOfThis = groupOfThis == other ? group : groupOfThis;
	}
};

class CMovementApplication {
public:
	CMovementApplication(CControlSynthesizer& control, CConstituentHypotheses& results)
		: control(control), results(results)
	{
	}

	void Apply(const CMovementCandidates& candidates);

private:
	// Tested only where candidates are combined, and with "greater than", so a combination can
	// still add the 31st result. Words that are not coordinated add theirs without a limit.
	static constexpr std::size_t MaxResultCount = 30;
	// All for one word.
	using CRun = CArray<const CMovementCandidate*>;

	CControlSynthesizer& control;
	CConstituentHypotheses& results;

	CConstituentHypothesis* ApplyMovementCandidate(const CConstituentHypothesis& hypothesis,
	                                               const CMovementCandidate& candidate)
	{
		return candidate.IsBehindSharedWord ? nullptr : CMovement(control, candidate).Apply(hypothesis);
	}
	void CombineMovementCandidates(CConstituentHypothesis& hypothesis, std::span<const CRun> runs);
};

void CMovementApplication::Apply(const CMovementCandidates& candidates)
{
	if (candidates.empty())
		return;
	const CMixedCoordinations coordinations(control);
	CDynamicBitSet taken;
	for (int first = 0; first < std::ssize(candidates); ++first) {
		const CConstituent& word = *candidates[first].Constituent;
		if (taken.Contains(first))
			continue;
		// Every candidate of such a word gives a hypothesis of its own; two words of this kind
		// never move together in one result.
		if (!coordinations.Contain(word)) {
			if (CConstituentHypothesis* const moved = ApplyMovementCandidate(control.Hypothesis, candidates[first]))
				results.push_back(moved);
			continue;
		}
		CArray<CRun> runs;
		// Earlier candidates needn't be looked at: those of this group would have taken the
		// present one along.
		for (int i = first; i < std::ssize(candidates); ++i) {
			const CMovementCandidate& candidate = candidates[i];
			if (taken.Contains(i) || !coordinations.AreJoined(word, *candidate.Constituent))
				continue;
			taken.Add(i);
			// Candidates for the same word are alternatives and share a run, while different words
			// of the group get different runs.
			const auto run = std::ranges::find_if(
				runs, [&](const CRun& known) { return known.front()->Constituent == candidate.Constituent; });
			(run != runs.end() ? *run : runs.emplace_back()).push_back(&candidate);
		}
		CombineMovementCandidates(control.Hypothesis, runs);
	}
}

// Every choice of one candidate from some of the runs, but for the empty one.
void CMovementApplication::CombineMovementCandidates(CConstituentHypothesis& hypothesis, std::span<const CRun> runs)
{
	if (results.size() > MaxResultCount)
		return;
	for (std::size_t run = 0; run < runs.size(); ++run) {
		for (const CMovementCandidate* const candidate : runs[run]) {
			// The candidates were found in the first hypothesis but are applied to one in which
			// other words may have moved; CMovement finds its nodes there by ID. Going on with the
			// later runs only keeps a word from moving twice and a choice from coming up in two
			// orders. The runs {a1, a2} and {b} give a1+b, a1, a2+b, a2 and b.
			if (CConstituentHypothesis* const moved = ApplyMovementCandidate(hypothesis, *candidate))
				CombineMovementCandidates(*moved, runs.subspan(run + 1));
		}
		if (results.size() > MaxResultCount)
			return;
	}
	// Pushed after its extensions, so fuller combinations come first. The hypothesis from which
	// all started is the empty choice and is left out.
	if (&hypothesis != &control.Hypothesis)
		results.push_back(&hypothesis);
}

} // namespace

void ApplyMovementCandidates(CControlSynthesizer& control, const CMovementCandidates& candidates,
                             CConstituentHypotheses& results)
{
	CMovementApplication(control, results).Apply(candidates);
}

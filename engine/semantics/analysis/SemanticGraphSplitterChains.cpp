// Which constituents must share their class, and how each such chain will be kept to it.

#include "semantics/analysis/SemanticGraphSplitter.h"

#include "semantics/structure/Constituent.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

using CLinkedConstituents = CPreciseConstituentMap<const CPreciseConstituent*>;

bool givesProformItsClass(const CPreciseNonTreeLink* link)
{
	return !link->IsImproperLink && link->Model->IsClassReplicating();
}

// Where the links form a cycle, the constituent at which it closes.
const CPreciseConstituent& findFinalController(const CPreciseConstituent* controller,
                                               const CLinkedConstituents& controllers)
{
	// Remembers the way, or a cycle would never end. If A controls B and B controls C, the search
	// from B stops at A, which has no controller.
	CControlChain::CConstituents passed;
	while (controllers.contains(controller) && AddOnce(passed, controller))
		controller = *controllers.Find(controller);
	return *controller;
}

// The places that a word has moved away from.
void collectPlacesLeftBehind(const CPreciseConstituent& word, const CLinkedConstituents& movements,
                             CControlChain::CConstituents& places)
{
	for (const CPreciseConstituent* const place : movements.ValuesOf(&word)) {
		// A place that is already known isn't followed again, which also ends cycles of movements.
		if (AddOnce(places, place))
			collectPlacesLeftBehind(*place, movements, places);
	}
}

} // namespace

// The order of the steps matters. Controlled proforms must be known before junctions are judged,
// because a chain that has them can't be settled by junctions. Chains with a single class come
// last, when external links have taken theirs out.
bool CSemanticGraphSplitter::Prepare()
{
	Verify(memo.empty() && Chains.empty() && forcedClasses.empty(), "a splitter is prepared after it has been used");
	if (!CollectControlChains())
		return false;
	CollectControlledProforms();
	FindChainJunctions();
	return FixSingleClassChains();
}

// A sentence has only a few chains, and they are short.
CControlChain* CSemanticGraphSplitter::findChain(const CPreciseConstituent& member)
{
	const auto found =
		std::ranges::find_if(Chains, [&](const CControlChain& chain) { return chain.HasMember(member); });
	return found != Chains.end() ? &*found : nullptr;
}

// The reference points into Chains, so it holds only until a chain is added or erased.
CControlChain& CSemanticGraphSplitter::getOrCreateChain(const CPreciseConstituent& head)
{
	CControlChain* const chain = findChain(head);
	return chain != nullptr ? *chain : Chains.emplace_back(head);
}

void CSemanticGraphSplitter::forceClass(const CControlChain& chain, const CSemanticClass& lexicalClass)
{
	for (const CPreciseConstituent* const member : chain.Members)
		forcedClasses[member] = &lexicalClass;
}

// --- Chains

bool CSemanticGraphSplitter::CollectControlChains()
{
	auto links = std::views::filter(structure.NonTreeLinks, givesProformItsClass);
	// Filled from all links first, since the link that leads on to the final controller may come
	// later in the list.
	CLinkedConstituents controllers;
	for (const CPreciseNonTreeLink* const link : links)
		controllers.Add(link->Proform, link->Controller);

	for (const CPreciseNonTreeLink* const link : links) {
		CControlChain& chain = getOrCreateChain(findFinalController(link->Controller, controllers));
		for (const CPreciseConstituent* const end : {link->Controller, link->Proform}) {
			// A constituent that is in a chain already stays there, so it gets no second one.
			// Links from A to B and from B to C thus end in one chain headed by A.
			if (findChain(*end) == nullptr)
				chain.AddMember(*end);
		}
	}
	const auto hasNoClass = [](const CControlChain& chain) { return chain.CommonClasses.empty(); };
	// Chains without a common class are erased in both modes; tolerant mode merely doesn't take
	// them as a failure.
	return std::erase_if(Chains, hasNoClass) == 0 || isTolerant();
}

void CSemanticGraphSplitter::CollectControlledProforms()
{
	CLinkedConstituents movements;
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		if (!link->IsImproperLink && link->IsOfType(TNonTreeLinkType::Movement))
			movements.Add(link->Controller, link->Proform);
	}

	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		// Links that replicate a class have made their chains already. Here only control of a slot
		// counts.
		if (link->Model->IsClassReplicating() || link->Model->As<CSlotControlModel>() == nullptr)
			continue;
		CControlChain::CConstituents proforms;
		collectPlacesLeftBehind(*link->Proform, movements, proforms);
		AddOnce(proforms, link->Proform);

		CControlChain& chain = getOrCreateChain(*link->Controller);
		for (const CPreciseConstituent* const proform : proforms) {
			// Noted both ways: evaluateFragment asks for the heads of a proform, and the chain
			// itself must know that it has proforms.
			controlledBy.Add(proform, &chain.GetHead());
			chain.AddControlledProform(*proform);
		}
	}
}

// --- Chains whose members meet

void CSemanticGraphSplitter::FindChainJunctions()
{
	if (Chains.empty())
		return;
	CollectJunctions(*structure.Root, nullptr, nullptr);

	CArray<CControlChain> unresolved;
	for (const CControlChain& chain : Chains) {
		if (isResolvedByJunctions(chain))
			continue;
		unresolved.push_back(chain);
		// Junctions of a chain that they don't settle would keep only some members in step, so
		// they go and the chain stays open as a whole.
		for (auto entry = junctions.begin(); entry != junctions.end();)
			entry = entry->second.Chain == &chain ? junctions.erase(entry) : std::next(entry);
	}
	// The pointers lead into the array that is replaced next, so they are reset first.
	for (CChainJunction& junction : std::views::values(junctions))
		junction.Chain = nullptr;
	Chains = std::move(unresolved);
}

void CSemanticGraphSplitter::CollectJunctions(const CPreciseConstituent& node, const CControlChain* chain,
                                              const CControlChain* parentChain)
{
	// The arguments are the chains of this node and of its parent. A child in the chain of the
	// node's parent makes a grandparent and grandchild pair, for which one slot is enough;
	// siblings need two.
	CArray<CChainJunction> met;
	for (int slot = 0; slot < node.ChildCount(); ++slot) {
		const CControlChain* const ofChild = findChain(node.GetChild(slot));
		CollectJunctions(node.GetChild(slot), ofChild, chain);
		if (ofChild == nullptr)
			continue;
		auto junction = std::ranges::find(met, ofChild, &CChainJunction::Chain);
		if (junction == met.end())
			junction = met.insert(junction, {ofChild, ofChild == parentChain});
		junction->Slots.push_back(slot);
	}
	for (CChainJunction& junction : met) {
		if (junction.Slots.size() > 1 || junction.HoldsParent)
			junctions.Add(&node, std::move(junction));
	}
}

// All members must hang together below one top: a single member, or a group of siblings.
bool CSemanticGraphSplitter::isResolvedByJunctions(const CControlChain& chain) const
{
	int topGroupCount = 0;
	int joinedCount = 0;
	for (const CChainJunction& junction : std::views::values(junctions)) {
		if (junction.Chain == &chain) {
			topGroupCount += junction.HoldsParent ? 0 : 1;
			joinedCount += junction.Slots.size();
		}
	}
	// Three siblings give one top group and 3 joined members, and 3 == 3 + 0. A grandparent with
	// one grandchild gives no top group and 1 joined, and 2 == 1 + 1, the top itself being counted
	// extra. A member that hangs elsewhere breaks the sum.
	return topGroupCount <= 1 && chain.Members.size() == joinedCount + (topGroupCount == 0 ? 1 : 0) &&
	       chain.ControlledProforms.empty();
}

// --- Chains without a choice

bool CSemanticGraphSplitter::FixSingleClassChains()
{
	// Goes first, because the class chosen in an earlier sentence overrides even a chain that has
	// a choice.
	if (!ApplyExternalLinkClasses())
		return false;
	const auto hasSingleClass = [](const CControlChain& chain) { return chain.CommonClasses.size() == 1; };
	for (const CControlChain& chain : std::views::filter(Chains, hasSingleClass))
		forceClass(chain, *chain.CommonClasses[0]);
	std::erase_if(Chains, hasSingleClass);
	return true;
}

bool CSemanticGraphSplitter::ApplyExternalLinkClasses()
{
	return std::ranges::all_of(structure.ExternalNonTreeLinks, [&](const CPreciseExternalNonTreeLink* link) {
		// The link is applied before the mode is asked, so tolerant mode still works through all
		// links.
		return applyClassOfExternalLink(*link) || isTolerant();
	});
}

// An earlier sentence has made its choice. The proform's chain is gone afterwards, whether it could follow or not.
bool CSemanticGraphSplitter::applyClassOfExternalLink(const CPreciseExternalNonTreeLink& link)
{
	const CControlChain& chain = getOrCreateChain(*link.Proform);
	const CSemanticClass* const chosen = link.Controller->Class;
	// Classes are compared by number, not by address.
	const bool canFollow = chosen != nullptr &&
	                       std::ranges::count(chain.CommonClasses, chosen->GetNumber(), &CSemanticClass::GetNumber) > 0;
	if (canFollow)
		forceClass(chain, *chosen);
	// The index follows from the address within the array. The chain reference is dead after this
	// line.
	Chains.erase(Chains.begin() + (&chain - Chains.data()));
	return canFollow;
}

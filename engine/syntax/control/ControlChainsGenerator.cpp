/*
 * Works out which lexical classes the members of each control chain can share, first for a whole
 * graph and then for one of its trees. BuildVariants rates the best tree for each common class of
 * a chain, keeps the classes that give a possible one, and then records which classes stand next
 * to the members. RestrictToTree copies the variants and drops those that the recorded neighbours
 * rule out in the tree, so BuildVariants must have succeeded on the graph's generator before.
 * GetNextChainSet then hands out the classes set by set.
 */
#include "syntax/control/ControlChainsGenerator.h"

namespace {

// Finds the best tree of a graph in which all members of a chain have one class. Only members and what lies above them
// are rated anew.
class CChainQualityCalculator {
public:
	CChainQualityCalculator(const CPreciseConstituent& tree, const CControlChain& chain)
	{
		for (const CPreciseConstituent* const member : chain.Members)
			marks.emplace(member->OriginalConstituent, TMark::Member);
		markAncestors(tree);
	}

	CQuality Rate(std::span<CPreciseConstituent* const> roots, const CSemanticClass& lexicalClass)
	{
		// The ratings depend on the class, while the marks serve for all classes of the chain.
		memo.clear();
		CQuality best = ImpossibleQuality;
		for (const CPreciseConstituent* const root : roots)
			best = std::max(best, getSubtreeQuality(*root, lexicalClass));
		return best;
	}

private:
	enum class TMark : bool { Ancestor, Member };

	CHashMap<TConstituentIdentity, TMark> marks;
	CHashMap<const CPreciseConstituent*, CQuality> memo;

	// Answers whether the node is marked afterwards.
	bool markAncestors(const CPreciseConstituent& node)
	{
		// Goes on after the first hit, because the other subtrees need their marks too. A member
		// above another member stays marked as a member, since try_emplace doesn't overwrite, and
		// so its class is still tested.
		for (const CPreciseChildSlot& slot : node.Children) {
			if (markAncestors(slot.Child()))
				marks.try_emplace(node.OriginalConstituent, TMark::Ancestor);
		}
		return marks.contains(node.OriginalConstituent);
	}

	// Marks go by original constituent but ratings by node, so nodes that share an original are
	// rated apart. An unmarked node keeps its stored quality, and nothing below it is visited.
	CQuality getSubtreeQuality(const CPreciseConstituent& node, const CSemanticClass& lexicalClass)
	{
		const auto mark = marks.find(node.OriginalConstituent);
		if (mark == marks.end())
			return node.BestSubtreeQuality;
		if (mark->second == TMark::Member && !AdmitsLexicalClass(node, lexicalClass))
			return ImpossibleQuality;
		if (const auto known = memo.find(&node); known != memo.end())
			return known->second;
		return memo[&node] = sumBestFillers(node, lexicalClass);
	}

	// Adds the best filler of each slot, link included, to the node's own quality. With -2 of its
	// own and one slot offering -3 with a link of -1 or -2 with a link of -4, the result is -6. A
	// single slot without a possible filler makes the whole node impossible.
	CQuality sumBestFillers(const CPreciseConstituent& node, const CSemanticClass& lexicalClass)
	{
		CQuality sum = node.ProperQuality.Total();
		for (const CPreciseChildSlot& slot : node.Children) {
			CQuality best = ImpossibleQuality;
			for (const CPreciseFillerLink& link : slot.Fillers()) {
				if (const CQuality ofChild = getSubtreeQuality(*link.Child, lexicalClass); ofChild.IsPossible())
					best = std::max(best, ofChild + link.LinkQuality.Total());
			}
			if (!best.IsPossible())
				return ImpossibleQuality;
			sum += best;
		}
		return sum;
	}
};

} // namespace

// --- For a graph

bool CControlChainsGenerator::BuildVariants(const CPreciseConstituent& tree,
                                            std::span<CPreciseConstituent* const> roots,
                                            std::span<const CControlChain> chains)
{
	Variants.resize(chains.size());
	if (chains.empty())
		return true;

	CHashSet<TConstituentIdentity> members;
	for (int index = 0; index < std::ssize(chains); ++index) {
		CChainQualityCalculator calculator(tree, chains[index]);
		for (const CSemanticClass* const lexicalClass : chains[index].CommonClasses) {
			if (const CQuality quality = calculator.Rate(roots, *lexicalClass); quality.IsPossible())
				Variants[index].push_back({lexicalClass, quality});
		}
		// One chain without a possible class ends the work: later chains stay unrated, and no
		// neighbours are recorded.
		if (Variants[index].empty()) {
			FailingChain = index;
			return false;
		}
		for (const CPreciseConstituent* const member : chains[index].Members)
			members.insert(member->OriginalConstituent);
	}

	// A root is never held against its neighbours.
	CHashSet<const CPreciseConstituent*> visited;
	for (const CPreciseConstituent* const root : roots)
		collectNeighbours(*root, false, members, visited);
	return true;
}

void CControlChainsGenerator::collectNeighbours(const CPreciseConstituent& parent, bool isMember,
                                                const CHashSet<TConstituentIdentity>& members,
                                                CHashSet<const CPreciseConstituent*>& visited)
{
	if (!visited.insert(&parent).second)
		return;
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		const CPreciseConstituent* previous = nullptr;
		for (const CPreciseFillerLink& link : parent.Children[slot].Fillers()) {
			const CPreciseConstituent& child = *link.Child;
			// Skips only links to the same child that follow each other. Other repeats change
			// nothing, as the class sets are united.
			if (std::exchange(previous, &child) == &child)
				continue;
			const bool isChildMember = members.contains(child.OriginalConstituent);
			if (isMember)
				recordNeighbour(parent, slot, child);
			if (isChildMember)
				recordNeighbour(child, CMemberSide::Parent, parent);
			collectNeighbours(child, isChildMember, members, visited);
		}
	}
}

void CControlChainsGenerator::recordNeighbour(const CPreciseConstituent& member, int slot,
                                              const CPreciseConstituent& neighbour)
{
	CNeighbourClasses& known =
		neighbours[{member.OriginalConstituent, member.GetFirstLexicalClass().GetNumber(), slot}];
	if (known.Model == nullptr)
		known.Model = &neighbour.GetGenericModel();
	Verify(known.Model == &neighbour.GetGenericModel(), "the neighbours of a member of a chain differ in their models");
	known.Classes.Unite(neighbour.LexicalClasses);
}

// One class in common is enough: recorded classes 2 and 5 admit a neighbour with 5 and 7, but not
// one with 7 alone. A side that was never recorded admits nothing.
bool CControlChainsGenerator::admitsNeighbour(const CMemberSide& side, const CPreciseConstituent& neighbour) const
{
	const auto known = neighbours.find(side);
	if (known == neighbours.end())
		return false;
	Verify(known->second.Model == &neighbour.GetGenericModel(), "a tree has a model that its graph doesn't have");
	return known->second.Classes.Intersects(neighbour.LexicalClasses);
}

bool CControlChainsGenerator::fitsNeighbours(const CSemanticClass& lexicalClass, const CPreciseConstituent& member,
                                             const CPreciseConstituent& parent) const
{
	const std::int32_t number = lexicalClass.GetNumber();
	if (member.PreciseModel->FindLexicalClassIndex(number) < 0 ||
	    !admitsNeighbour({member.OriginalConstituent, number, CMemberSide::Parent}, parent))
		return false;
	// Slots are looked up by index, so the tree has to number a member's slots as the graph does.
	for (int slot = 0; slot < member.ChildCount(); ++slot) {
		if (!admitsNeighbour({member.OriginalConstituent, number, slot}, member.GetChild(slot)))
			return false;
	}
	return true;
}

int CControlChainsGenerator::findChainWithChoice(std::span<const CControlChain> chains,
                                                 const CPreciseConstituent& member) const
{
	for (int index = 0; index < std::ssize(Variants); ++index) {
		if (Variants[index].size() > 1 && std::ranges::count(chains[index].Members, member.OriginalConstituent,
		                                                     &CPreciseConstituent::OriginalConstituent) > 0)
			return index;
	}
	return NoChain;
}

// --- For a tree

bool CControlChainsGenerator::RestrictToTree(const CControlChainsGenerator& ofGraph,
                                             std::span<const CControlChain> chains, const CPreciseConstituent& root)
{
	Variants = ofGraph.Variants;
	// Without a choice in some chain there is nothing to drop, and the tree isn't walked. When the
	// walk fails, the variants are left partly narrowed.
	const bool hasChoice = std::ranges::any_of(Variants, [](const auto& ofChain) { return ofChain.size() > 1; });
	return !hasChoice || restrictBelow(ofGraph, chains, root);
}

bool CControlChainsGenerator::restrictBelow(const CControlChainsGenerator& ofGraph,
                                            std::span<const CControlChain> chains, const CPreciseConstituent& parent)
{
	for (const CPreciseChildSlot& slot : parent.Children) {
		const CPreciseConstituent& child = slot.Child();
		if (!restrictBelow(ofGraph, chains, child))
			return false;
		// Asks the graph's generator and not the narrowed copy, so a chain that is already down to
		// one class is still checked at its other members.
		const int chain = ofGraph.findChainWithChoice(chains, child);
		if (chain == NoChain)
			continue;
		// Each member narrows the chain further: if the first leaves A and B of A, B and C, and
		// the second fits only B and C, B remains.
		std::erase_if(Variants[chain], [&](const CLexicalVariantWithQuality& variant) {
			return !ofGraph.fitsNeighbours(*variant.Class, child, parent);
		});
		if (Variants[chain].empty())
			return false;
	}
	return true;
}

bool CControlChainsGenerator::GetNextChainSet(CArray<const CSemanticClass*>& classes)
{
	CArray<CLexicalVariantWithQuality> set;
	const bool isFound = GetNextSet(set);
	// The caller's array is emptied on each call, even when no further set is found.
	classes.clear();
	for (const CLexicalVariantWithQuality& variant : set)
		classes.push_back(variant.Class);
	return isFound;
}

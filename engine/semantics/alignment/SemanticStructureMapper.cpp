/*
 * Pairs the nodes of two trees at the lowest price it can find. Both trees are laid out as lists,
 * and each possible pair and each missed node gets a price of its own. A generator then proposes
 * whole matchings by these prices, and to each are added the costs that only a whole matching
 * shows: changed parents and broken order. The cheapest one is kept together with its total, which
 * also bounds later searches until Clear is called. The result points to the nodes of the caller's
 * trees, which must outlive it.
 */
#include "semantics/alignment/SemanticStructureMapper.h"

#include "context/EngineContext.h"
#include "foundation/MatchingGenerator.h"
#include "semantics/alignment/WordSpelling.h"
#include "semantics/structure/Constituent.h"

using CMappedConstituent = CSemanticStructureMapper::CMappedConstituent;

// The nodes of a tree, parents first.
struct CSemanticStructureMapper::CMappedTree {
	// It is below every index, which the check of the linear order relies on for its first
	// partner.
	static constexpr int None = -1;

	explicit CMappedTree(const CConstituent& node) { add(node, None); }

	// The three are filled together: the index of a node is its place in both arrays and its value
	// in the lookup.
	CArray<const CConstituent*> Nodes;
	CArray<int> Parents;
	CLookup Indexes;

	int Count() const { return static_cast<int>(Nodes.size()); }

private:
	// The index is taken before the children are added, so a parent has a lower one than all that
	// is below it. A root with children A and B, where A has a child C, gives root 0, A 1, C 2, B
	// 3.
	void add(const CConstituent& node, int parent)
	{
		const int index = Count();
		Nodes.push_back(&node);
		Parents.push_back(parent);
		Indexes[&node] = index;
		for (const CConstituentChild& entry : node.Children)
			add(*entry.Child, index);
	}
};

// ==== The debug log

static bool hasPair(std::span<const CMappedConstituent> pairs, const CConstituent* source, const CConstituent* target)
{
	return std::ranges::any_of(pairs, [&](const auto& pair) { return pair.Source == source && pair.Target == target; });
}

static void writeMappedConstituentToXml(CXmlLog& log, const CMappedConstituent& pair, std::u16string_view suffix = {})
{
	const auto nameOf = [](const CConstituent* node) {
		return node != nullptr ? node->GetDebugName() : CUnicodeString(u"<Missed>");
	};
	log.OpenNode(u"MappedConstituent", nameOf(pair.Source) + u"->" + nameOf(pair.Target));
	const auto writeNode = [&](const CConstituent* node, std::u16string_view title) {
		if (node == nullptr)
			return;
		log.OpenNode(u"Node", title);
		log.AddStringAttribute(u"Constituent", node->GetDebugName());
		log.CloseNode();
	};
	writeNode(pair.Source, u"Src");
	writeNode(pair.Target, u"Dst");
	log.AddStringAttribute(u"Penalty", FixedPointToString(pair.Penalty) + suffix, XPF_IsPreview);
	log.CloseNode();
}

static void writePairs(CXmlLog& log, std::span<const CMappedConstituent> pairs)
{
	for (const CMappedConstituent& pair : pairs) {
		// A missed node or a root has no pair of parents to compare, so it is never marked as
		// changed.
		const bool haveParents = pair.Source != nullptr && pair.Target != nullptr && pair.Source->Parent != nullptr &&
		                         pair.Target->Parent != nullptr;
		const bool isParentChanged = haveParents && !hasPair(pairs, pair.Source->Parent, pair.Target->Parent);
		writeMappedConstituentToXml(log, pair, isParentChanged ? u", Parent Changed" : u"");
	}
}

void CSemanticStructureMapper::WriteResultToXml(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"MappingResult", u"Target->TemplateTarget");
	log.AddStringAttribute(u"TotalPenalty", FixedPointToString(totalPenalty));
	writePairs(log, result);
	log.CloseNode();
}

static void writeMatchingToXml(CXmlLog& log, std::span<const CMappedConstituent> pairs, CQuality penalty)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"GeneratedMappedConstituents", u"Generated Mapped Constituents");
	writePairs(log, pairs);
	log.AddStringAttribute(u"Penalty", FixedPointToString(penalty));
	log.CloseNode();
}

// Shows the prices of the single pairs only; missed nodes and the costs of whole matchings are not
// in it.
static void writeMatrixToXml(CXmlLog& log, Zentha::CMatchingGenerator<CMappedConstituent>& generator, int sourceCount,
                             int targetCount)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"Matrix");
	for (int i = 0; i < sourceCount; ++i) {
		log.OpenNode(u"Column" + UnicodeStr(i));
		for (int k = 0; k < targetCount; ++k)
			writeMappedConstituentToXml(log, generator.Pair(i, k));
		log.CloseNode();
	}
	log.CloseNode();
}

// ==== Two nodes

CQuality CSemanticStructureMapper::calculatePenalty(const CConstituent* source, const CConstituent* target) const
{
	// Missing costs the same for every node, whatever hangs below it.
	if (source == nullptr || target == nullptr)
		return parameters.MappingMissedConstituentPenalty;
	// A node without a parent can only be paired with another such one. The node's own parent is
	// asked, not its place in the mapped tree, so the root of a subtree counts as a node with a
	// parent.
	if ((source->Parent != nullptr) != (target->Parent != nullptr))
		return UnsetQuality;
	const CQuality ofMeanings = compareMeanings(*source, *target);
	// UnsetQuality marks a forbidden pair and is recognized by equality, so a sum must not go
	// beyond it.
	return ofMeanings == UnsetQuality ? UnsetQuality
	                                  : std::min(ofMeanings + compareSlots(*source, *target), UnsetQuality);
}

// What no dictionary has is known by its letters.
CQuality CSemanticStructureMapper::compareMeanings(const CConstituent& source, const CConstituent& target) const
{
	const CPtr<CConstituentTextInfo>& ofSource = source.TextInfo;
	const CPtr<CConstituentTextInfo>& ofTarget = target.TextInfo;
	const bool haveTexts = ofSource && ofTarget;
	// Two nodes that differ in their brackets or in the kind of their core can't be paired at any
	// price.
	if (haveTexts &&
	    (ofSource->IsBracketed != ofTarget->IsBracketed || ofSource->HasPlainCoreArc != ofTarget->HasPlainCoreArc))
		return UnsetQuality;
	// Classes decide unless both nodes have texts and are bracketed without a plain core arc. If
	// one of the classes is missing, the pair costs as much as a change of class.
	if (!haveTexts || !ofSource->IsBracketed || ofSource->HasPlainCoreArc) {
		return source.Class != nullptr && target.Class != nullptr
		           ? classes.CalculateQuality(*source.Class, *target.Class).Penalty
		           : parameters.MappingClassChangePenalty;
	}

	switch (MatchTexts({ofSource->Word.Text, source.GetDictionary().GetLanguage()},
	                   {ofTarget->Word.Text, target.GetDictionary().GetLanguage()})) {
	case TTextMatch::Same:
		return {};
	case TTextMatch::SameNumber:
		// The same number in another spelling is nearly the same: it costs half of a translation
		// via the parent.
		return CQuality(parameters.MappingTranslateViaParentPenalty.Units() / 2);
	case TTextMatch::None:
		break;
	}
	return parameters.MappingClassChangePenalty;
}

CQuality CSemanticStructureMapper::compareSlots(const CConstituent& source, const CConstituent& target) const
{
	// Asking the source is enough, because a pair in which only one node has a parent has been
	// refused before.
	if (source.Parent == nullptr)
		return {};
	const CConstituentChild& ofSource = source.GetEntryInParent();
	const CConstituentChild& ofTarget = target.GetEntryInParent();
	// Without a semantic slot in the source only the surface slot tells the role, and a different
	// one forbids the pair. If only the target lacks a semantic slot, it is an ordinary change of
	// slot.
	if (ofSource.SemanticSlot == UndefinedSemanticSlot)
		return ofSource.SurfaceSlot == ofTarget.SurfaceSlot ? CQuality() : UnsetQuality;
	return ofSource.SemanticSlot == ofTarget.SemanticSlot ? CQuality() : parameters.MappingSlotChangePenalty;
}

// ==== Two trees

// By source nodes. Each node of both trees must be in the matching once.
CArray<int> CSemanticStructureMapper::getPartners(const CMappedTree& source, const CMappedTree& target,
                                                  std::span<const CMappedConstituent> matching)
{
	// A source node that is missed keeps None here.
	CArray<int> partners(source.Count(), CMappedTree::None);
	CArray<bool> isSourceMet(source.Count());
	CArray<bool> isTargetMet(target.Count());
	int metCount = 0;
	const auto meet = [&](const CConstituent* node, const CMappedTree& tree, CArray<bool>& isMet) {
		if (node == nullptr)
			return CMappedTree::None;
		const int index = tree.Indexes.at(node);
		// Along with the final count this proves that the matching is complete: no node twice, and
		// as many met as there are in both trees. With 3 and 2 nodes the count must be 5.
		Verify(!isMet[index], "a node is mapped twice");
		isMet[index] = true;
		++metCount;
		return index;
	};
	for (const CMappedConstituent& pair : matching) {
		// The target is met first and in any case, since a pair without a source must still count
		// its target.
		const int partner = meet(pair.Target, target, isTargetMet);
		if (const int index = meet(pair.Source, source, isSourceMet); index != CMappedTree::None)
			partners[index] = partner;
	}
	Verify(metCount == source.Count() + target.Count(), "a node is not mapped");
	return partners;
}

// For nodes whose partners hang on other nodes.
CQuality CSemanticStructureMapper::calculateParentChangePenalty(const CMappedTree& source, const CMappedTree& target,
                                                                std::span<const int> partners) const
{
	int changeCount = 0;
	for (int i = 0; i < source.Count(); ++i) {
		// A missed node has paid already and is skipped. A missed parent, though, leaves its
		// children with None, which differs from any real parent of their partners, so each of
		// them counts. With partners 0, None, 3 for nodes 0, 1, 2, node 2 under 0 and target 3
		// under 1, there is one change.
		const int parent = source.Parents[i];
		if (parent != CMappedTree::None && partners[i] != CMappedTree::None &&
		    partners[parent] != target.Parents[partners[i]])
			++changeCount;
	}
	return parameters.MappingParentChangePenalty * changeCount;
}

// For each step back in the order of the partners.
CQuality CSemanticStructureMapper::calculateLinearOrderPenalty(std::span<const int> partners) const
{
	int breakCount = 0;
	int previous = CMappedTree::None;
	for (const int partner : partners) {
		if (partner == CMappedTree::None)
			continue;
		// Only neighbours are compared, and the previous one moves on after a break too: partners
		// 0, 3, 1, 2 have one break, and 0, 3, 2, 1 have two. Missed nodes don't separate
		// neighbours.
		breakCount += partner < previous ? 1 : 0;
		previous = partner;
	}
	return parameters.MappingLinearOrderBreakPenalty * breakCount;
}

void CSemanticStructureMapper::mapTrees(const CMappedTree& source, const CMappedTree& target)
{
	Zentha::CMatchingGenerator<CMappedConstituent> generator(source.Count(), target.Count());
	// All prices must be in place before the matchings are built: each pair, and each node of
	// either side as missed.
	for (int i = 0; i < source.Count(); ++i) {
		generator.MissedLeft(i) = makePair(source.Nodes[i], nullptr);
		for (int k = 0; k < target.Count(); ++k)
			generator.Pair(i, k) = makePair(source.Nodes[i], target.Nodes[k]);
	}
	for (int k = 0; k < target.Count(); ++k)
		generator.MissedRight(k) = makePair(nullptr, target.Nodes[k]);

	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope logNode(&log, log.IsEnabled(), u"CConstituentsMatchingGenerator");
	writeMatrixToXml(log, generator, source.Count(), target.Count());
	generator.Build();
	CMappedConstituents matching;
	// The bound covers only the prices of pairs and missed nodes. The costs added below can't
	// lower it, so once it is above the best total no later matching can win. The total may stem
	// from an earlier call.
	for (int i = 0; i < MaxCandidates && generator.GetNextPenaltyBound() <= totalPenalty; ++i) {
		CQuality penalty = generator.GetNextMatching(matching);
		// From here on only matchings with a forbidden pair are left.
		if (penalty == UnsetQuality)
			break;
		const CArray<int> partners = getPartners(source, target, matching);
		// These costs depend on the partners of other nodes, so they can't be part of the matrix.
		penalty += calculateParentChangePenalty(source, target, partners) + calculateLinearOrderPenalty(partners);
		writeMatchingToXml(log, matching, penalty);
		// Of equally good matchings the first one stays.
		if (penalty < totalPenalty) {
			totalPenalty = penalty;
			result = matching;
		}
	}
}

void CSemanticStructureMapper::Map(const CConstituent* sourceRoot, const CConstituent* targetRoot)
{
	if (sourceRoot == nullptr || targetRoot == nullptr)
		return;
	// The lists live only for this call; what remains are pointers to the nodes themselves.
	mapTrees(CMappedTree(*sourceRoot), CMappedTree(*targetRoot));
	// The lookups hold indexes into the result and are rebuilt from it even if it is still that of
	// an earlier call. Then nodes of the trees given now may not be found.
	sourceLookup.clear();
	targetLookup.clear();
	for (int i = 0; i < std::ssize(result); ++i) {
		if (result[i].Source != nullptr)
			sourceLookup[result[i].Source] = i;
		if (result[i].Target != nullptr)
			targetLookup[result[i].Target] = i;
	}
}

void CSemanticStructureMapper::Clear()
{
	sourceLookup.clear();
	targetLookup.clear();
	result.clear();
	// Without this the next trees would have to be cheaper than the old ones to be taken.
	totalPenalty = UnsetQuality;
}

// Arranging the choices of a root like the syntactic tree, so that the links of one subtree can be varied first.

#include "syntax/links/LinkSetVariantNode.h"
#include "syntax/links/NonTreeLinkTreeIndex.h"

namespace {

// The way from the root of the tree down to the lowest constituent above the ends of all links of a choice.
class CConstituentPath {
public:
	CConstituentPath(const CNonTreeLinkTreeIndex& tree, const CLinkSetAlternative& choice)
	{
		CHashSet<const CLinkSetAlternative*> visited;
		addChoice(tree, choice, visited);
		Verify(!path.empty(), "a choice without any link");
	}

	int Length() const { return path.size(); }
	const CPreciseConstituent& Last() const { return *path.back(); }
	void Cut(int length) { path.resize(length); }
	// Whether some link has an end at this constituent or below it.
	bool Reaches(const CPreciseConstituent& constituent) const { return depths.contains(&constituent); }
	int GetCommonLength(const CConstituentPath& other) const
	{
		const auto length = static_cast<int>(std::ranges::mismatch(path, other.path).in1 - path.begin());
		Verify(length > 0, "links in different trees");
		return length;
	}

private:
	CShortArray<const CPreciseConstituent*, 8> path;
	CPreciseConstituentMap<int> depths;

	void addChoice(const CNonTreeLinkTreeIndex& tree, const CLinkSetAlternative& choice,
	               CHashSet<const CLinkSetAlternative*>& visited)
	{
		if (!visited.insert(&choice).second)
			return;
		for (const CLinkSetVariantNode* const node : GetAlternativeNodes(choice)) {
			if (node->Link != nullptr) {
				addConstituent(tree, *node->Link->Proform);
				if (const CPreciseNonTreeLink* const link = node->Link->AsPrecise())
					addConstituent(tree, *link->Controller);
			}
			for (const CLinkSetAlternative* const inner : node->Choices)
				addChoice(tree, *inner, visited);
		}
	}
	void addConstituent(const CNonTreeLinkTreeIndex& tree, const CPreciseConstituent& constituent)
	{
		if (path.empty())
			leadTo(tree, constituent);
		else
			cutToAncestorOf(tree, constituent);
	}
	void leadTo(const CNonTreeLinkTreeIndex& tree, const CPreciseConstituent& constituent)
	{
		if (const CPreciseConstituent* const parent = tree.GetParent(constituent))
			leadTo(tree, *parent);
		depths.Add(&constituent, path.size());
		path.push_back(&constituent);
	}
	// Answers the depth of the constituent.
	int cutToAncestorOf(const CNonTreeLinkTreeIndex& tree, const CPreciseConstituent& constituent)
	{
		if (const int* const depth = depths.Find(&constituent)) {
			Cut(std::min(Length(), *depth + 1));
			return *depth;
		}
		const CPreciseConstituent* const parent = tree.GetParent(constituent);
		Verify(parent != nullptr, "links in different trees");
		return depths.Add(&constituent, cutToAncestorOf(tree, *parent) + 1);
	}
};

// Works upwards from the deepest subtree. The choices that concern only it become a single one, which then moves up to
// where it meets another.
class CSubtreeChoiceGrouper {
public:
	CSubtreeChoiceGrouper(CLinkSetVariantNode& root, const CNonTreeLinkTreeIndex& tree) : root(root)
	{
		choices.reserve(root.Choices.size());
		for (CLinkSetAlternative* const alternatives : root.Choices)
			choices.push_back({alternatives, CConstituentPath(tree, *alternatives)});
		commonLength = choices[0].Path.Length();
		for (const CChoice& choice : choices)
			commonLength = std::min(commonLength, choices[0].Path.GetCommonLength(choice.Path));
	}

	void Run()
	{
		bool hasGrouped = false;
		for (CChoice* deepest = &findDeepest(); deepest->Path.Length() > commonLength; deepest = &findDeepest())
			hasGrouped |= groupOrLift(*deepest);
		if (!hasGrouped)
			return;
		root.SubtreeConstituent = &choices[0].Path.Last();
		root.Choices.clear();
		for (const CChoice& choice : choices)
			root.Choices.push_back(choice.Alternatives);
		root.Normalize();
	}

private:
	struct CChoice {
		CLinkSetAlternative* Alternatives;
		CConstituentPath Path;
	};

	CLinkSetVariantNode& root;
	CArray<CChoice> choices;
	int commonLength;

	CChoice& findDeepest()
	{
		return *std::ranges::max_element(choices, {}, [](const CChoice& choice) { return choice.Path.Length(); });
	}

	// False when a choice from further up reaches into the subtree, which then is no matter of its own.
	bool groupOrLift(CChoice& deepest)
	{
		const CPreciseConstituent& subtree = deepest.Path.Last();
		int meetingLength = commonLength;
		for (const CChoice& other : choices) {
			const int shared = deepest.Path.GetCommonLength(other.Path);
			if (shared == deepest.Path.Length())
				continue;
			if (shared == other.Path.Length() && other.Path.Reaches(subtree)) {
				lift(subtree, shared);
				return false;
			}
			meetingLength = std::max(meetingLength, shared);
		}
		group(deepest, meetingLength);
		return true;
	}

	void lift(const CPreciseConstituent& subtree, int length)
	{
		for (CChoice& choice : choices) {
			if (&choice.Path.Last() == &subtree)
				choice.Path.Cut(length);
		}
	}

	// The choice is the first of its subtree, and stands for all of them from now on.
	void group(CChoice& first, int meetingLength)
	{
		auto* const node = new CLinkSetVariantNode;
		node->SubtreeConstituent = &first.Path.Last();
		const auto isOfSubtree = [&](const CChoice& choice) { return &choice.Path.Last() == node->SubtreeConstituent; };
		for (const CChoice& choice : choices) {
			if (isOfSubtree(choice))
				node->Choices.push_back(choice.Alternatives);
		}
		node->Normalize();
		first.Alternatives = new CLinkSetAlternative(*node);
		first.Path.Cut(meetingLength);
		std::erase_if(choices, isOfSubtree);
	}
};

} // namespace

void CLinkSetVariantNode::GroupChoicesBySubtree(const CNonTreeLinkTreeIndex& tree)
{
	if (Link == nullptr && Choices.size() >= 2)
		CSubtreeChoiceGrouper(*this, tree).Run();
}

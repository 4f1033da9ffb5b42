// In a syntactic tree a moved word hangs where it is written, and a proform stands where it belongs: "what did he say
// _". Here the word takes the place of the proform.

#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"

using namespace LinkEditing;

namespace {

// The movement links of one proform and of the copies that conjuncts have of it. There are several controllers when
// what has moved is a coordination, or is shared itself.
class CMovementGroup {
public:
	explicit CMovementGroup(CSemanticStructure& structure) : structure(structure) {}

	// Takes the group of the first movement link; false if there is none left.
	bool SelectMovementGroup();
	// Works out the controllers. False when they can't take the place of the proform.
	bool CheckMovementGroup();
	// The links of the group are gone afterwards.
	void MoveControllersToProform();

private:
	CSemanticStructure& structure;
	CArray<const CLink*> links;
	CConstituent* proform = nullptr;
	CNodes controllers;
	CNodes setAside; // controllers that are only copies of other ones

	bool isMoved(const CConstituent* node) const { return IsAmong(node, controllers) || IsAmong(node, setAside); }

	CConstituent* GetGroupProform(const CNodes& chain) const;
	bool isProformCoordinated() const;
	bool areMadeByOneRule() const;
	bool collectControllers();
	void setCopiesAside();
	bool orderControllersAsConjuncts();
	bool isProformTiedToMovedWord() const;
};

bool CMovementGroup::SelectMovementGroup()
{
	links.clear();
	const auto first = std::ranges::find(structure.NonTreeLinks, TNonTreeLinkType::Movement, &CLink::Type);
	if (first == structure.NonTreeLinks.end())
		return false;

	CNodes chain;
	structure.GetCommonChildChain(*first->Proform, chain);
	if (chain.empty())
		chain.push_back(first->Proform);
	for (const CLink& link : structure.NonTreeLinks) {
		if (link.Type == TNonTreeLinkType::Movement && IsAmong(link.Proform, chain))
			links.push_back(&link);
	}
	proform = GetGroupProform(chain);
	return true;
}

// The one from which the others are handed on.
CConstituent* CMovementGroup::GetGroupProform(const CNodes& chain) const
{
	const auto first = std::ranges::find_first_of(chain, links, {}, {}, &CLink::Proform);
	Verify(first != chain.end(), "a proform is missing in its own chain");
	return *first;
}

bool CMovementGroup::CheckMovementGroup()
{
	if (isProformCoordinated() || !areMadeByOneRule() || !collectControllers())
		return false;
	setCopiesAside();
	return orderControllersAsConjuncts() && !isProformTiedToMovedWord();
}

bool CMovementGroup::isProformCoordinated() const
{
	return std::ranges::any_of(structure.ConjunctionLinks,
	                           [&](const auto& link) { return link.Head == proform || link.Conjunct == proform; });
}

bool CMovementGroup::areMadeByOneRule() const
{
	return std::ranges::all_of(links, [&](const CLink* link) {
		Verify(link->Model != nullptr, "a movement link has no model");
		return link->Model->IsCompatibleWith(*links.front()->Model, CNonTreeLinkModel::TCompatibility::ByRule);
	});
}

// False when a copy of the proform stands for something else.
bool CMovementGroup::collectControllers()
{
	controllers.clear();
	for (const CLink* const link : links) {
		if (link->Proform == proform)
			AddOnce(controllers, link->Controller);
	}
	return std::ranges::all_of(links, [&](const CLink* link) { return IsAmong(link->Controller, controllers); });
}

void CMovementGroup::setCopiesAside()
{
	setAside.clear();
	if (controllers.size() < 2)
		return;
	for (auto index = std::ssize(controllers) - 1; index >= 0; --index) {
		CConstituent* const controller = controllers[index];
		const auto shared = std::ranges::find_if(structure.CommonChildLinks, [&](const CLink& link) {
			return !link.IsImproperLink && link.Proform == controller;
		});
		if (shared != structure.CommonChildLinks.end() && isMoved(shared->Controller)) {
			setAside.push_back(controller);
			controllers.erase(controllers.begin() + index);
		}
	}
	Verify(!controllers.empty(), "moved words are copies of each other");
}

// False when they are no conjuncts of one chain.
bool CMovementGroup::orderControllersAsConjuncts()
{
	if (controllers.size() == 1)
		return true;
	CNodes chain;
	structure.GetConjunctionChain(*controllers.front(), chain);
	std::erase_if(chain, [&](const CConstituent* conjunct) { return !IsAmong(conjunct, controllers); });
	if (chain.size() != controllers.size())
		return false;
	controllers = std::move(chain);
	return true;
}

// The word would come to have its class from itself.
bool CMovementGroup::isProformTiedToMovedWord() const
{
	return std::ranges::any_of(structure.NonTreeLinks, [&](const CLink& link) {
		return link.Proform == proform && link.Type != TNonTreeLinkType::Movement && link.IsClassReplicating &&
		       isMoved(&structure.GetUltimateController(*link.Controller));
	});
}

void CMovementGroup::MoveControllersToProform()
{
	const CNonTreeLinkModel& model = *links.front()->Model;
	Verify(model.GetModelType() == TNonTreeLinkType::Movement, "a movement link has a model of another kind");
	for (CConstituent* const controller : controllers)
		controller->GrammarValue.CopyCategories(model.GetRuleCategoryList(), proform->GrammarValue);
	links.clear();
	CSemanticStructureTransformer(structure).SubstituteNode(*proform, controllers, setAside);
}

} // namespace

bool CSyntacticToSemanticStructureConverter::DistributeMovementProforms()
{
	CMovementGroup group(structure);
	while (group.SelectMovementGroup()) {
		if (!group.CheckMovementGroup())
			return false;
		group.MoveControllersToProform();
	}
	return true;
}

// The models of the words that the templates of the initial pass have found missing.

#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

namespace {

// Groups get constituents; ellipted items only fill slots.
enum class TRestoredItems { Groups, Ellipted };

// Works in two steps: CollectElliptedItems for the items of all templates, then CreateModels once.
// Each kind has a maker of its own, so a group and an ellipted item with the same lemma don't
// share models.
class CModelMaker {
public:
	CModelMaker(CState& state, TRestoredItems kind) : state(state), graph(state.Graph), kind(kind) {}

	void CollectElliptedItems(const CItem& item);
	void CreateModels();

private:
	CState& state;
	CGenericConstituentsGraph& graph;
	const TRestoredItems kind;
	// Items that restore the same word share their models, unless an option narrows one of them.
	COrderedMap<std::u16string_view, CArray<const CItem*>> itemsByLemma;
	CArray<const CItem*> filteredItems;

	void openSlotsToEllipsis(const CItem& item);
	void CreateEllipsisModels(std::span<const CItem* const> items);
	bool restrictToItem(const CItem& item, CGrammarValueSet& value) const;
	CGrammarValueSet CalculatePartnerGrammarValue(const CItem& item) const;
	void registerModel(CGenericModel& model);

	const CArray<TGrammeme>* findGrammarFilter(const CItem& item) const
	{
		const auto found = state.ItemGrammarFilter.find(GetObjectId(&item, &item));
		return found != state.ItemGrammarFilter.end() ? &found->second : nullptr;
	}
};

void CModelMaker::CollectElliptedItems(const CItem& item)
{
	if (kind == TRestoredItems::Groups ? item.IsGroup() : item.IsEllipted()) {
		// An ellipted item opens its slots even if it has no lexeme and so gets no model. A group
		// without final positions is left out with all its members, and registerModel depends on
		// that when it looks up the positions of a group.
		if (item.IsEllipted())
			openSlotsToEllipsis(item);
		else if (!state.ItemFinalPositions.contains(&item))
			return;
		if (const CLexeme* const lexeme = item.GetLexeme())
			(findGrammarFilter(item) != nullptr ? filteredItems : itemsByLemma[lexeme->GetLemma()]).push_back(&item);
	}
	for (const CItem* const member : item.GetMembers())
		CollectElliptedItems(*member);
}

void CModelMaker::openSlotsToEllipsis(const CItem& item)
{
	for (const std::uint16_t slot : item.GetSurfaceSlots()) {
		graph.EllipsisSlots.Add(slot);
		graph.RuleSlots.Add(slot);
		graph.AllRuleSlots.Add(slot);
	}
}

void CModelMaker::CreateModels()
{
	// The filter of one item must not narrow the models of others with the same lemma, so each
	// goes alone, as a span over its own array element.
	for (const CItem* const& item : filteredItems)
		CreateEllipsisModels({&item, 1});
	for (const auto& [lemma, items] : itemsByLemma)
		CreateEllipsisModels(items);
}

void CModelMaker::CreateEllipsisModels(std::span<const CItem* const> items)
{
	CGrammarValueSet united;
	CArray<const CLexeme*> lexemes;
	for (const CItem* const item : items) {
		// Each item narrows a fresh universal value. If one allows only the singular and another
		// only the plural, the united value has both. An item that allows nothing adds neither a
		// value nor a lexeme.
		CGrammarValueSet value = graph.UniversalGrammarValue;
		if (!restrictToItem(*item, value))
			continue;
		united.Unite(value);
		AddOnce(lexemes, item->GetLexeme());
	}
	if (united.IsNull())
		return;
	CGenericConstituentsGraph::CModels models;
	graph.CreateEllipsisModels(lexemes, united, items, models);
	for (CGenericModel* const model : models)
		registerModel(*model);
}

bool CModelMaker::restrictToItem(const CItem& item, CGrammarValueSet& value) const
{
	if (const CArray<TGrammeme>* const filter = findGrammarFilter(item); filter && !value.SelectGrammemes(*filter))
		return false;
	if (item.GetPartner() == nullptr)
		return item.FilterGrammarValue(value);
	// The values of both partners are narrowed together, but only the item's own is handed back.
	// The partner's is a working copy.
	CGrammarValueSet partnerValue = CalculatePartnerGrammarValue(item);
	return item.RestrictGrammarValuePair(value, partnerValue);
}

// The partner may be left out itself, and repeat a further one.
CGrammarValueSet CModelMaker::CalculatePartnerGrammarValue(const CItem& item) const
{
	auto value = CGrammarValueSet::CreateUniversal(graph.Dictionary, CGrammarValueSet::TValues::None);
	// The search stops at a partner that is already in the chain: partners that run B, C, B give
	// the chain B, C. Without this test a ring of partners would never end.
	CShortArray<const CItem*, 4> chain;
	for (const CItem* partner = item.GetPartner();
	     partner != nullptr && std::ranges::find(chain, partner) == chain.end(); partner = partner->GetPartner())
		chain.push_back(partner);

	for (const CItem* const partner : chain) {
		for (const int id : state.MatchesOf(*partner))
			value.UniteByCategories(graph.GetConstituent(id).GrammarValue);
		// Matched words add their values by categories, and gaps add what other levels may restore
		// there. PositionGrammarValues is either empty or as long as the graph has positions, so
		// the test for empty protects the index below.
		const CDynamicBitSet* const gaps = state.ItemFinalPositions.Find(partner);
		if (gaps == nullptr || state.PositionGrammarValues.empty())
			continue;
		for (const int gap : *gaps)
			value.Unite(state.PositionGrammarValues[gap].Value);
	}
	item.GetPartner()->FilterGrammarValue(value);
	return value;
}

void CModelMaker::registerModel(CGenericModel& model)
{
	for (const CItem* const item : model.EllipsisItems) {
		state.ItemEllipsisModels.Add(item, &model);
		if (kind == TRestoredItems::Groups)
			state.EllipsisModelBits[&model].Unite(*state.ItemFinalPositions.Find(item));
	}
	(kind == TRestoredItems::Groups ? graph.Models : graph.ExtraModels).push_back(&model);
}

} // namespace

void CreateModelsOfTemplates(CState& state, std::span<const CEllipsisTemplate* const> templates)
{
	for (const TRestoredItems kind : {TRestoredItems::Groups, TRestoredItems::Ellipted}) {
		CModelMaker maker(state, kind);
		for (const CEllipsisTemplate* const ellipsis : templates) {
			for (const CItem* const item : ellipsis->GetItems())
				maker.CollectElliptedItems(*item);
		}
		maker.CreateModels();
	}
}

} // namespace RoughEllipsis

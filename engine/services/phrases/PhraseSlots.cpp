// The words of a phrase take their places in the models above them.

#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "synthesis/models/SynthesisModel.h"

using SembraEngine::CNormalFormSynthesizerException;
using CTransformer = CNormalFormSynthesizerStructureTransformer;
using CSlotInstances = CArray<const CSurfaceSlotInstance*>;

// Words with a meaning must find a place, and come first. Function words that find none are left out: the new form of
// the phrase may have no use for them.
void CTransformer::AssignSlots(CConstituent& node)
{
	auto model = std::make_unique<CSynthesisModel>(*node.Model);
	CShortArray<int, 8> functionWords;
	for (int i = 0; i < node.ChildCount(); ++i) {
		const std::uint16_t slot = node.Children[i].SurfaceSlot;
		if (slot != UndefinedSurfaceSlot &&
		    CSurfaceSlot::Get(node.Model->SyntParadigm, slot).GetType() == TSurfaceSlotType::Grammar) {
			functionWords.push_back(i);
			continue;
		}
		AssignSlots(node.GetChild(i));
		if (!FilterChildSlot(node, i, *model))
			throw CNormalFormSynthesizerException(CNormalFormSynthesizerException::FailedToCreateSynthesisModels);
	}

	CShortArray<CConstituent*, 8> removed;
	for (const int i : functionWords) {
		CConstituent& child = node.GetChild(i);
		auto trial = std::make_unique<CSynthesisModel>(*model);
		const CGrammarValueSet before = node.GrammarValue;
		if (FilterChildSlot(node, i, *trial)) {
			model = std::move(trial);
			AssignSlots(child);
			continue;
		}
		node.GrammarValue = before;
		removed.push_back(&child);
		const CXmlLogNodeScope problem(&Log, DebugEnabled, u"!!!Model filtration failed");
		Log.AddIntAttribute(u"ChildIndex", i);
	}
	node.SetModel(model.release());
	for (CConstituent* const child : removed)
		CSemanticStructureTransformer(Target).DeleteSubtree(*child);
}

// The places that the model has for a child: as the host names them, else by one of the two slots. The semantic slot
// becomes undefined where the surface slot alone decides.
static void collectPlaces(const CSynthesisModel& model, std::uint16_t surfaceSlot, std::uint16_t& semanticSlot,
                          CSlotInstances& places)
{
	if (semanticSlot != UndefinedSemanticSlot)
		model.CollectInstancesForSlotPair(semanticSlot, surfaceSlot, places);
	if (!places.empty())
		return;
	model.IsSurfaceSlotMandatory(surfaceSlot, places);
	if (!places.empty()) {
		semanticSlot = UndefinedSemanticSlot;
		return;
	}
	if (semanticSlot == UndefinedSemanticSlot)
		return;
	model.CollectInstancesForSemanticSlot(semanticSlot, places);
	const std::uint16_t slotClass = CSurfaceSlot::Get(model.SyntParadigm, surfaceSlot).GetClassIndex();
	const auto isOfOtherClass = [=](const CSurfaceSlotInstance* place) {
		return place->GetSlot().GetClassIndex() != slotClass;
	};
	if (!std::ranges::all_of(places, isOfOtherClass))
		std::erase_if(places, isOfOtherClass);
}

bool CTransformer::FilterChildSlot(CConstituent& parent, int index, CSynthesisModel& model) const
{
	const auto dumpModel = [&](std::u16string_view title) {
		const CXmlLogNodeScope node(&Log, DebugEnabled, title);
		if (DebugEnabled)
			WriteSynthesisModel(Log, model);
	};
	dumpModel(u"ModelBeforeSlotFilter");
	CConstituentChild& entry = parent.Children[index];
	CConstituent& child = *entry.Child;
	if (entry.SurfaceSlot == UndefinedSurfaceSlot)
		return false;
	std::uint16_t semanticSlot = entry.SemanticSlot;
	CSlotInstances places;
	collectPlaces(model, entry.SurfaceSlot, semanticSlot, places);
	NarrowSlotAlternatives(places, parent, child);
	if (places.empty())
		return false;
	if (DebugEnabled) {
		const CXmlLogNodeScope node(&Log, true, u"Test", u"SlotAlternatives");
		for (std::size_t i = 0; i < places.size(); ++i)
			WriteSurfaceSlot(Log, places[i], u"Slot" + UnicodeStr(static_cast<int>(i)));
	}

	const CSurfaceSlotInstance& place = *places.front();
	CSlotVariant variant;
	variant.SemanticSlot = semanticSlot;
	variant.Instance = &place;
	if (!model.RestrictToSlotInstance(place) ||
	    (semanticSlot != UndefinedSemanticSlot && !model.RestrictToSlotVariant(variant)))
		return false;
	parent.GrammarValue.Intersect(model.GrammarValue);
	// A child that doesn't agree keeps its value: later stages may still change the one or the other.
	if (CGrammarValueSet value = child.GrammarValue; place.RestrictFillerGrammarValue(value, parent.GrammarValue))
		child.GrammarValue = std::move(value);
	if (!model.RestrictGrammarValue(parent.GrammarValue))
		return false;
	dumpModel(u"ModelAfterSlotFilter");
	entry.SurfaceSlot = place.GetSlotNumber();
	entry.SurfaceSlotRef = &place;
	return true;
}

// From the last to the first, as long as there are several. The costlier tests are for those that pass the first.
void CTransformer::NarrowSlotAlternatives(CSlotInstances& candidates, const CConstituent& parent,
                                          const CConstituent& child) const
{
	const auto keepIf = [&](auto test) {
		for (std::size_t i = candidates.size(); i-- > 0 && candidates.size() > 1;) {
			if (!test(*candidates[i]))
				candidates.erase(candidates.begin() + i);
		}
	};
	keepIf([&](const CSurfaceSlotInstance& place) {
		const CSemanticClass* const required = Dictionary.GetClass(place.GetRequiredClass());
		return place.CheckFillerGrammarValue(child.GrammarValue, parent.GrammarValue) &&
		       (required == nullptr || IsSemanticClassDescendantOf(*child.Class, *required)) &&
		       (!place.GetSlot().IsReduplication() || child.Class == parent.Class);
	});
	keepIf([&](const CSurfaceSlotInstance& place) {
		CSynthesisModel model = *parent.Model;
		if (!model.RestrictToSlotInstance(place))
			return false;
		CGrammarValueSet filler = child.GrammarValue;
		CGrammarValueSet value = CGrammarValueSet::Intersection(model.GrammarValue, parent.GrammarValue);
		return place.RestrictFillerAndParentGrammarValues(filler, value) &&
		       place.FilterParentGrammarValueByFiller(filler, value) && model.RestrictGrammarValue(value);
	});
	// A command and a statement both have a subject: the form that the host gives tells which one it is.
	const CSourceConstituent* const source = SourceConstituentMap.Find(&parent);
	if (source == nullptr)
		return;
	keepIf([&](const CSurfaceSlotInstance& place) {
		using enum TGrammarCategoryKind;
		CSynthesisModel model = *parent.Model;
		return model.RestrictToSlotInstance(place) && model.GrammarValue.AgreesInCategoriesOfKinds(
														  {LexicalSyntactic, UniversalSyntactic}, source->GrammarValue);
	});
}

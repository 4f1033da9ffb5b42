// The later stages: conjunctions, grammar values that fit each other, order.

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/statistics/ConjunctionStatistics.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "syntax/coordination/ConjunctionLinkModel.h"
#include "synthesis/hypotheses/SynthesisRules.h"
#include "synthesis/models/BestFormSelector.h"
#include "synthesis/models/SlotFitting.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/models/SynthesisValueFilter.h"

#include <numeric>

using CTransformer = CNormalFormSynthesizerStructureTransformer;

// ==== Conjunctions

// None where the two ends can't be coordinated.
const CConjunctionRule* CTransformer::FindBestConjunctionRule(const CSemanticStructureConjunctionLink& link) const
{
	constexpr CQuality differentSlotsPenalty(102);
	const CConjunctionStatistics statistics(Dictionary);
	const bool isDouble = link.LeftBracketPosition != CConjunctionLinkModel::NoLeftBracket;
	const CConjunctionRule* best = nullptr;
	CQuality bestQuality = ImpossibleQuality;
	for (const CConjunctionRule* const rule : Dictionary.ConjunctionRules()) {
		if (rule->RequiresCommonChild() || rule->IsDouble() != isDouble ||
		    !rule->CheckHeadConjunctAgreement(link.Head->GrammarValue, link.Conjunct->GrammarValue) ||
		    !rule->AllowsSlotPair(link.Head->GetSurfaceSlotRefInParent(), link.Conjunct->GetSurfaceSlotRefInParent()))
			continue;
		CQuality quality = CQuality(rule->GetQuality()) + statistics.GetRuleQuality(*rule);
		if (!rule->IsHomogeneous())
			quality -= differentSlotsPenalty;
		if (quality > bestQuality) {
			best = rule;
			bestQuality = quality;
		}
	}
	return best;
}

// Links for which there is no rule are dropped.
bool CTransformer::SelectConjunctionModels()
{
	dump(u"Before");
	const auto isOpen = [](const CSemanticStructureConjunctionLink& link) { return link.Model == nullptr; };
	CSemanticStructure::CConjunctionLinks& links = Target.ConjunctionLinks;
	CSemanticStructure::CConjunctionLinks open;
	std::copy_if(links.rbegin(), links.rend(), std::back_inserter(open), isOpen);
	std::erase_if(links, isOpen);

	CValueFilterSettings settings;
	settings.ApplyRoleDefaults = false; // who is a conjunct isn't settled yet
	settings.TreeMayContinueUpward = true;
	bool areFound = FilterGrammarValues(Target, *Target.Root, settings);
	for (CSemanticStructureConjunctionLink& link : open) {
		const CConjunctionRule* const rule = FindBestConjunctionRule(link);
		if (rule == nullptr) {
			areFound = false;
			continue;
		}
		link.Type = rule->GetConjunctionType();
		link.Model = new CConjunctionLinkModel(rule);
		link.Model->LeftBracketPos = link.LeftBracketPosition;
		links.push_back(link);
	}
	dump(u"After");
	if (DebugEnabled)
		AddFlagAttribute(Log, u"Result", areFound);
	return areFound;
}

// ==== Grammar values that fit each other

bool CTransformer::FilterStructure(TPlacesOfWord places)
{
	const CStage stage(*this, {}, NFT_Filter);
	CValueFilterSettings settings;
	settings.ShareAcrossIdentityLinks = places == TPlacesOfWord::Alike;
	settings.TreeMayContinueUpward = true;
	return FilterGrammarValues(Target, *Target.Root, settings);
}

// Leaves no form that opens a slot which the phrase doesn't fill.
bool CTransformer::FilterUnfilledSlotsAndAgreement(CConstituent& node)
{
	bool isFitted = true;
	for (const CConstituentChild& entry : node.Children)
		isFitted &= FilterUnfilledSlotsAndAgreement(*entry.Child);
	const auto fail = [&](std::u16string_view message) {
		CStage(*this, message);
		isFitted = false;
	};

	auto model = std::make_unique<CSynthesisModel>(*node.Model);
	for (const CConstituentChild& entry : node.Children) {
		if (!model->RestrictToSlotInstance(*entry.SurfaceSlotRef))
			fail(u"!!!Model filtration failed");
	}
	// The function words of an understood word stand beside the one that it repeats: "the garden in which she sleeps".
	// So does all that depends on it, if it is the same word in another place: "which book does she read?"
	const CSurfaceSlotTypes types = model->CanBeProform ? ContentSurfaceSlots : AllSurfaceSlotTypes;
	CArray<std::uint16_t> filledSlots;
	node.CollectChildSurfaceSlots(types, filledSlots);
	for (const CSemanticStructureNonTreeLink& link : Target.NonTreeLinks) {
		if (link.Proform == &node && link.Model != nullptr && link.Model->HasRuleFlagB())
			link.Controller->CollectChildSurfaceSlots(types, filledSlots);
	}
	switch (FitModelToFilledSlots(node, std::move(model), types, filledSlots)) {
	case TSlotFitting::Done:
		break;
	case TSlotFitting::ModelFailed:
		fail(u"!!!Model filtration failed");
		break;
	case TSlotFitting::ChildFailed:
		fail(u"!!!Child agreement failed");
		break;
	case TSlotFitting::ChildModelFailed:
		fail(u"!!!Child model filtration failed");
		break;
	case TSlotFitting::ParentFailed:
		fail(u"!!!Parent agreement failed");
		break;
	}
	return isFitted;
}

bool CTransformer::filterUnfilledSlots()
{
	dump(u"Before");
	const bool isFitted = FilterUnfilledSlotsAndAgreement(*Target.Root);
	dump(u"After");
	return isFitted;
}

// What the host wants of the root, as far as the phrase can have it.
bool CTransformer::selectRootGrammemes()
{
	CGrammarValueSet& value = Target.Root->GrammarValue;
	for (const TGrammeme grammeme : Structure.RootGrammemesToSet) {
		if (!value.AllowsGrammeme(grammeme))
			continue;
		const CGrammarValueSet before = value;
		value.SelectGrammeme(grammeme);
		if (!FilterStructure(TPlacesOfWord::Alike))
			value = before;
	}
	return FilterStructure(TPlacesOfWord::Independent);
}

// Whether the source says more of the category than the set, and nothing against it.
static bool CategoryNarrow(CGrammarValueSet& set, const CGrammarValueSet& source, TGrammarCategory category)
{
	return category != UndefinedGrammarCategory && set.GetCategoryTable().HasCategory(category) &&
	       source.GetCategoryTable().HasCategory(category) && set.CategoriesIntersect(category, source) &&
	       !source.CategoryContains(category, set) && set.IntersectCategory(category, source);
}

// Words stay as the host has them, as far as that goes with the form of the root. Those that the pipeline has added
// take what is below them out of it.
void CTransformer::copyCategories()
{
	const int categoryCount = Dictionary.GrammarCategories().Count();
	CArray<TGrammarCategory> categories = Structure.CategoriesToCopy;
	if (Structure.IsGeneratedFromText) { // by a host, which may have named any numbers
		std::erase_if(categories, [=](TGrammarCategory category) { return category >= categoryCount; });
	} else {
		categories.resize(categoryCount);
		std::iota(categories.begin(), categories.end(), TGrammarCategory(0));
	}
	CArray<CConstituent*> nodes = {Target.Root};
	for (std::size_t i = 0; i < nodes.size(); ++i) {
		CConstituent& node = *nodes[i];
		const CSourceConstituent* const source = SourceConstituentMap.Find(&node);
		if (source == nullptr)
			continue;
		for (const CConstituentChild& entry : node.Children)
			nodes.push_back(entry.Child);
		const CStage stage(*this, DebugEnabled ? node.GetDebugName() : CUnicodeString());
		for (const TGrammarCategory category : categories)
			copyCategory(node, source->GrammarValue, category);
		if (Structure.IsGeneratedFromText)
			settleForm(node, source->GrammarValue);
		dump(u"After grammar value copying");
	}
}

void CTransformer::copyCategory(CConstituent& node, const CGrammarValueSet& source, TGrammarCategory category)
{
	const CXmlLogNodeScope logNode(&Log, DebugEnabled, u"CopyingOfCategory",
	                               Dictionary.GrammarCategories()[category]->GetName());
	const CGrammarValueSet before = node.GrammarValue;
	if (!CategoryNarrow(node.GrammarValue, source, category)) {
		Log.AddStringAttribute(u"Failed", u"Copying");
	} else if (FilterStructure(TPlacesOfWord::Alike)) {
		Log.AddStringAttribute(u"Succeeded", {});
	} else {
		Log.AddStringAttribute(u"Failed", u"Filtering");
		node.GrammarValue = before;
	}
}

// "The boys who read" may be "the boy who reads" or "who read". What the sentence leaves open is the first of its
// values, and none at all only if there is no other.
void CTransformer::settleForm(CConstituent& node, const CGrammarValueSet& source)
{
	CGrammarValueSet& value = node.GrammarValue;
	for (const TGrammarCategory category : value.GetCategoryTable().GetFormCategories()) {
		if (value.IsCategoryEmpty(category) || value.HasSingleValueInCategory(category) ||
		    !source.GetCategoryTable().HasCategory(category) || !source.CategoryContains(category, value))
			continue;
		TGrammeme first = value.GetFirstGrammemeInCategory(category);
		if (first == Dictionary.GrammarCategories()[category]->GetDefaultGrammeme())
			first = value.GetNextGrammemeInCategory(first);
		const CGrammarValueSet before = value;
		if (!value.SelectGrammeme(first) || !FilterStructure(TPlacesOfWord::Alike))
			value = before;
	}
}

void CTransformer::applySynthesisRules()
{
	const CStage timer(*this, {}, NFT_ApplyRules);
	CSynthesisRulesApplier::ApplyGrammemeSynthesisAfterStructure(Target);
}

// Slots may want a certain word, or none, in some forms of their parent.
bool CTransformer::ApplyDefaultFillers(CConstituent& node)
{
	bool areApplied = true;
	if (node.Parent != nullptr && !node.Model->CanBeProform) {
		auto model = std::make_unique<CSynthesisModel>(*node.Model);
		if (model->ApplyRequiredFillingRule(*node.GetSurfaceSlotRefInParent(), node.Parent->GrammarValue)) {
			node.SetModel(model.release());
		} else {
			areApplied = false;
			if (DebugEnabled)
				Log.AddNodeLink(node.GetDebugName(), u"failed", &node);
		}
	}
	for (const CConstituentChild& entry : node.Children)
		areApplied &= ApplyDefaultFillers(*entry.Child);
	return areApplied;
}

// Settles for each word one lexeme and one form.
bool CTransformer::SelectBestForms()
{
	const CStage stage(*this, u"BestFormSelection");
	dump(u"Before");
	Target.Root->ForEachInSubtree([](CConstituent& node) {
		if (node.GrammarValue == node.Model->InvariantGrammarValue)
			return;
		auto model = std::make_unique<CSynthesisModel>(*node.Model);
		model->RestrictGrammarValue(node.GrammarValue); // a contradiction is left to the selection
		node.SetModel(model.release());
	});
	dump(u"BeforeBestFormSelection");
	const auto choose = [this](TModelStep step) {
		return CBestFormSelector(Target, step, CBestFormSelector::TRoot::MayHaveParent).Run();
	};
	bool areSelected = choose(TModelStep::Lexeme);
	areSelected &= choose(TModelStep::DefaultForms);
	dump(u"After");
	return areSelected;
}

bool CTransformer::NormalizeStructure()
{
	const auto filter = [this] { return FilterStructure(TPlacesOfWord::Independent); };
	const struct {
		std::u16string_view Name;
		std::function<bool()> Run;
		std::u16string_view FailureMessage = {};
		bool IsEndOfWork = true; // where it fails
	} steps[] = {
		{u"Priliminary filtration", filter, u"!!!Structure filter before UnfilledSlots failure"},
		{u"Unfilled slots filtration", [this] { return filterUnfilledSlots(); }, u"!!!UnfilledSlots filter failure",
	     false},
		{u"Filter after unfilled slots", filter, u"!!!Structure filter failure"},
		{u"Root grammemes selection", [this] { return selectRootGrammemes(); },
	     u"!!!Structure filter after RootGrammemes failure"},
		{u"Grammar categories copying", [this] { return copyCategories(), true; }, {}},
		{u"Synthesis rules application", [this] { return applySynthesisRules(), true; }, {}},
		{u"Default slots filtration", [this] { return ApplyDefaultFillers(*Target.Root); },
	     u"!!!DefaultFiller filter failure"},
		{u"Filter after default fillers", filter, u"!!!Structure filter failure"},
	};
	const CStage normalization(*this, u"Normalization", NFT_StructureNormalization);
	dump(u"Before");
	bool isNormal = true;
	for (const auto& step : steps) {
		const CStage stage(*this, step.Name);
		if (step.Run())
			continue;
		isNormal = false;
		CStage(*this, step.FailureMessage);
		if (step.IsEndOfWork) {
			SelectBestForms(); // which each word needs all the same
			return false;
		}
	}
	return SelectBestForms() && isNormal;
}

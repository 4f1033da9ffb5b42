/*
 * Puts the translations of a node into the tree in stages: match each one, judge whether enough of
 * them fit, then rebuild. The matches lie in variants under the same index as their translation,
 * with null for one that doesn't fit, until applyVariants replaces the list by those it applied.
 * CalculateQuality then adds up their qualities. RestrictModel also narrows the model between
 * matching and judging, which can take further variants away before the tree is touched.
 */
#include "synthesis/collocations/CollocationSynthesizer.h"

#include "dictionary/expressions/Collocation.h"
#include "semantics/structure/SavedStructure.h"
#include "semantics/translations/Translation.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/collocations/CollocationRealizer.h"
#include "synthesis/collocations/CollocationVariantMatcher.h"
#include "synthesis/models/SynthesisModel.h"

CCollocationSynthesizer::CCollocationSynthesizer(CSemanticStructure& structure, const CConstituent& scope,
                                                 CConstituent& constituent, CArray<CTranslation*>& translations)
	: hypothesis(nullptr), structure(structure), scope(scope), constituent(constituent), translations(translations)
{
	Verify(scope.IsAncestorOrSelfOf(constituent), "expressions reach out of their scope");
}

// The node is its own scope here. The list is the hypothesis's own, so what applyVariants leaves
// in it is seen there too.
CCollocationSynthesizer::CCollocationSynthesizer(CConstituentHypothesis& hypothesis)
	: hypothesis(&hypothesis),
	  structure(*hypothesis.Structure),
	  scope(*hypothesis.Constituent),
	  constituent(*hypothesis.Constituent),
	  translations(hypothesis.Translations)
{
}

// ==== Which translations can be applied

void CCollocationSynthesizer::evaluateVariants()
{
	constituent.AddSubtreeToIdMap(nodes);
	variants.resize(translations.size());
	for (std::size_t i = 0; i < translations.size(); ++i) {
		auto variant = std::make_unique<CCollocationVariant>();
		const CCollocationVariantMatcher matcher(structure, nodes, constituent, *translations[i]);
		if (matcher.EvaluateVariant(*variant, CCollocationVariantMatcher::TPurpose::Realization))
			variants[i] = std::move(variant);
	}
}

static bool isTermTranslation(const CTranslation& translation)
{
	return translation.GetTargetType() == TTranslationType::Term ||
	       translation.GetTargetType() == TTranslationType::Idiom;
}

// Terms and idioms are all or nothing. Where others have brought the node its class, one of these must be left.
bool CCollocationSynthesizer::areVariantsAcceptable() const
{
	// A failing term or idiom ends the test at once. Of two other translations one may fail; if
	// both do, a hypothesis with its class from a translation is refused, while a node without a
	// hypothesis passes.
	bool hasOther = false, hasValidOther = false;
	for (std::size_t i = 0; i < translations.size(); ++i) {
		if (!isTermTranslation(*translations[i])) {
			hasOther = true;
			hasValidOther |= variants[i] != nullptr;
		} else if (variants[i] == nullptr) {
			return false;
		}
	}
	return hypothesis == nullptr || !hypothesis->IsClassFromTranslation || !hasOther || hasValidOther;
}

// ==== Applying them

static bool asksForLinks(const CCollocationItem& item)
{
	return item.GetLinkedItem() != nullptr || std::ranges::any_of(item.GetChildren(), asksForLinks) ||
	       std::ranges::any_of(item.GetAdditionalChildren(), asksForLinks);
}

// Nothing but a link can still fail; the tree is as it was then.
bool CCollocationSynthesizer::applyVariants()
{
	const auto mayFail = [](const CTranslation* translation) {
		return translation->GetTargetItem() != nullptr && asksForLinks(*translation->GetTargetItem());
	};
	// Saved once before the first variant, so that a failure at the third also undoes the first
	// two. The copy is made only where an item asks for links, as ApplyVariant doesn't fail
	// otherwise.
	std::optional<CSavedStructure> before;
	if (std::ranges::any_of(translations, mayFail))
		before.emplace(structure);

	using TRoot = CCollocationRealizer::TRoot;
	CCollocationRealizer realizer(structure, nodes, scope, constituent,
	                              hypothesis != nullptr ? TRoot::OfHypothesis : TRoot::Adapted);
	CArray<CTranslation*> applied;
	for (std::size_t i = 0; i < translations.size(); ++i) {
		if (variants[i] == nullptr)
			continue;
		if (!realizer.ApplyVariant(*translations[i], *variants[i])) {
			std::move(*before).Restore();
			return false;
		}
		applied.push_back(translations[i]);
	}
	translations = std::move(applied);
	return true;
}

CQuality CCollocationSynthesizer::CalculateQuality()
{
	evaluateVariants();
	if (!areVariantsAcceptable() || !applyVariants())
		return FailureQuality;
	CQuality total;
	// By now the list holds just the applied translations. If none is left, the sum keeps its
	// initial value and doesn't count as a failure.
	for (const CTranslation* const translation : translations)
		total += translation->GetTotalQuality();
	return total;
}

// ==== The model of a hypothesis

// To what a translation wants of the word itself. If that can't be the model stays as it is.
static bool narrowModel(std::unique_ptr<CSynthesisModel>& model, const CTranslation& translation)
{
	if (!translation.HasTargetGrammarRestriction())
		return true;
	// Tried on a copy, because the value may be restricted successfully and still be refused by
	// the model.
	auto narrowed = std::make_unique<CSynthesisModel>(*model);
	CGrammarValueSet value = narrowed->InvariantGrammarValue;
	if (!translation.RestrictGrammarValue(value) || !narrowed->SetInvariantGrammarValue(value))
		return false;
	model = std::move(narrowed);
	return true;
}

static bool hasSlotsForItems(const CSynthesisModel& model, const CTranslation& translation)
{
	return translation.GetTargetItem() == nullptr ||
	       std::ranges::all_of(translation.GetTargetItem()->GetChildren(), [&](const CCollocationItem& item) {
			   const CItemRestriction slots = item.GetSurfaceSlots();
			   return slots.Count() == 0 || model.HasSurfaceSlot(*slots.begin());
		   });
}

std::unique_ptr<CSynthesisModel> CCollocationSynthesizer::narrowModelByTranslations(const CSynthesisModel& model)
{
	auto narrowed = std::make_unique<CSynthesisModel>(model);
	const auto keepVariantsIf = [&](auto test) {
		for (std::size_t i = 0; i < translations.size(); ++i) {
			if (variants[i] != nullptr && !test(*translations[i]))
				variants[i] = nullptr;
		}
	};
	// A translation narrows what the earlier ones have left: if one has asked for the plural, a
	// later one that wants the singular loses its variant.
	keepVariantsIf([&](const CTranslation& translation) { return narrowModel(narrowed, translation); });
	// A second pass, so that slots are looked for in the model as all the narrowing has left it.
	keepVariantsIf([&](const CTranslation& translation) { return hasSlotsForItems(*narrowed, translation); });
	return narrowed;
}

std::unique_ptr<CSynthesisModel> CCollocationSynthesizer::RestrictModel(const CSynthesisModel& model)
{
	if (translations.empty())
		return std::make_unique<CSynthesisModel>(model);
	evaluateVariants();
	// Must come before the test for acceptance: a term that loses its variant here makes the whole
	// fail.
	std::unique_ptr<CSynthesisModel> narrowed = narrowModelByTranslations(model);
	if (areVariantsAcceptable() && applyVariants())
		return narrowed;
	// The tree is as it was at this point. In emergency mode the node goes on with a copy of its
	// full model, without the words of its translations and at a penalty.
	if (!hypothesis->Synthesizer.IsEmergencyMode())
		return nullptr;
	hypothesis->AddQuality(&CHypothesisQuality::Emergency,
	                       hypothesis->QualityCalculator.Parameters().EmergencyHypothesisPenalty);
	return std::make_unique<CSynthesisModel>(model);
}

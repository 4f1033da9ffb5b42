// Where precise models come from: the cache of a generic model, and what asks it on behalf of words that the text
// lacks.

#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/precise/PreciseModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

#include <memory>

// What a generic model was asked for, and its answers: none where no model could be made.
class CPreciseModelCache : public CManaged {
public:
	// The way a failure is reported is no part of the key. A null answer stored by a quiet request
	// is also what a later request with logging gets, and nothing is written to the log then.
	struct CKey {
		CGrammarValueSet Value;
		CDynamicBitSet Classes;
		TPreciseModelUse Use;

		bool operator==(const CKey&) const = default;
	};
	struct CKeyHash {
		std::size_t operator()(const CKey& key) const
		{
			// Classes {1, 4} on a value that hashes to 10 give 33 * 10 + 1 = 331, then 33 * 331 +
			// 4 = 10927. Doubled, that is 21854, to which the use is added. Every member compared
			// by operator== takes part.
			std::size_t hash = key.Value.GetHashCode();
			for (const int index : key.Classes)
				hash = 33 * hash + index;
			return 2 * hash + static_cast<std::size_t>(key.Use);
		}
	};

	// A null pointer here is an answer too: the model was tried and could not be made. Finding a
	// key is therefore not the same as having a model.
	CHashMap<CKey, const CPreciseModel*, CKeyHash> Models;
};

namespace {

// One bit for each order rule, from bit 0 up: three forms give (1 << 3) - 1 = 7. Zero stands for a
// paradigm without such rules. The shift is made in 64 bits, so that it stays defined beyond 31
// forms.
TOrderRuleMask allOrderRulesOf(const CSyntParadigm& paradigm)
{
	const CCommunicativeParadigm* const rules = paradigm.GetCommunicativeParadigm();
	return rules == nullptr ? 0 : static_cast<TOrderRuleMask>((std::uint64_t{1} << rules->GetForms().Count()) - 1);
}

std::unique_ptr<CPreciseModel> makeConsistentModel(const CGenericModel& genericModel, const CDynamicBitSet& classes,
                                                   const CGrammarValueSet& value, TModelFailures failures)
{
	// Checked before anything is built. The log is written only if the caller asked for it and the
	// log is enabled; the answer is null either way.
	if (value.HasEmptyCategory()) {
		if (failures == TModelFailures::Logged && GetCurrentDebugLog().IsEnabled()) {
			GetCurrentDebugLog().AddStringAttribute(u"Empty category in grammar value", u"");
			WriteGrammarValueSet(GetCurrentDebugLog(), value, u"GrammarValue");
		}
		return nullptr;
	}

	// The constructor intersects the value with that of the generic model, which may empty a
	// category that was not empty in the request. If the value comes out unchanged, the check
	// above has already covered it.
	auto model = std::make_unique<CPreciseModel>(genericModel, value);
	// No later step would notice an empty category that neither forms nor words speak of.
	if (model->GrammarValue != value && model->GrammarValue.HasEmptyCategory())
		return nullptr;
	// The classes are restricted first, so that consistency is sought for the requested classes
	// and not for all active ones. If either step fails, the half-narrowed model is destroyed with
	// its pointer.
	return model->RestrictLexicalClasses(classes) && model->MakeConsistent() ? std::move(model) : nullptr;
}

TGrammeme serviceDefaultOf(const CGrammarValueSet& value, TGrammarCategory CMainHeader::*category)
{
	return CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category);
}

// The model of a class in the place of a proform, out of the cache.
const CPreciseModel* findModelInPlaceOf(const CPreciseModel& proform, const CSemanticClass& lexicalClass,
                                        const CGrammarValueSet& classValue)
{
	// Three steps, each of which may end in null: the graph gives the model of the class, that
	// model is derived for the place of the proform, and the derived model is asked for a precise
	// one. The result is shared through the cache, so callers must copy it before changing it.
	const CGenericModel& place = *proform.GenericModel;
	const CGenericModel* const classModel = place.GetGraph().GetClassModel(lexicalClass, classValue);
	if (classModel == nullptr)
		return nullptr;
	const CGenericModel* const derived = classModel->GetOrCreateDerivedModel(place, place.DerivedKey);
	return derived == nullptr ? nullptr : proform.FindDerivedModel(*derived, classModel->ActiveClasses);
}

// A restored word is no conjunct, and a category tells how it came to be: there it can't have the default.
bool narrowToRestoredWord(CGrammarValueSet& value, TGrammarCategory CMainHeader::*origin)
{
	// The value is narrowed in place and may be left changed on failure, so callers pass their own
	// copy of the model's value.
	if (!value.ExcludeGrammeme(serviceDefaultOf(value, origin)))
		return false;
	SelectFixedGrammemes(value);
	return true;
}

// The parent is a copy: what one candidate does to it is no concern of the next.
bool narrowToFillerOf(const CSurfaceSlotInstance& slot, CGrammarValueSet parent, CGrammarValueSet& value)
{
	return slot.RestrictFillerAndParentGrammarValues(value, parent);
}

// Unites what the slot and the parent allow for those of the given classes that the generic model
// has. The classes are compared by address, so they must be the same objects that the model refers
// to.
const CPreciseModel* findModelForClasses(const CGenericModel& model, std::span<const CSemanticClass* const> classes,
                                         const CSurfaceSlotInstance& slot, const CGrammarValueSet& parent,
                                         TModelFailures failures)
{
	CGrammarValueSet value = model.GrammarValue;
	if (!narrowToRestoredWord(value, &CMainHeader::FilledSlotCategory) || !narrowToFillerOf(slot, parent, value))
		return nullptr;

	CDynamicBitSet fitting;
	CGrammarValueSet united;
	for (const int index : model.ActiveClasses) {
		const CSemanticClass& lexicalClass = model.GetClass(index);
		if (std::ranges::find(classes, &lexicalClass) == classes.end())
			continue;
		// Every class starts from the same value. Narrowing a shared one would make the result
		// depend on the order of the classes.
		CGrammarValueSet classValue = value;
		if (CSyntParadigm::RestrictGrammarValues(lexicalClass, classValue)) {
			fitting.Add(index);
			united.Unite(classValue);
		}
	}
	// If no class fits, the set is empty and the answer is null before the united value is looked
	// at.
	return model.GetOrCreatePreciseModel(fitting, united, TPreciseModelUse::Restoring, failures);
}

const CPreciseModel* findModelForTemplateItem(const CGenericModel& model, const CEllipsisTemplateItem& item,
                                              const CSurfaceSlotInstance& slot, const CGrammarValueSet& parent,
                                              TModelFailures failures)
{
	// The item is sought by address among those of the model, so an equal copy of it would not be
	// found.
	if (std::ranges::find(model.EllipsisItems, &item) == model.EllipsisItems.end())
		return nullptr;
	CGrammarValueSet value = model.GrammarValue;
	if (!narrowToRestoredWord(value, &CMainHeader::EllipsisCategory) ||
	    !CGrammarValueExpression::Filter(item.GetExpression(), value) || !narrowToFillerOf(slot, parent, value))
		return nullptr;

	// A slot that requires no class leaves all active classes; otherwise only those under the
	// required one stay. The item's own list then narrows them further, and if nothing remains the
	// cache function answers null.
	CDynamicBitSet classes = slot.GetRequiredClass() == UndefinedClass
	                             ? model.ActiveClasses
	                             : model.SelectClassesWithAncestor(slot.GetRequiredClass());
	model.FilterLexicalClassesByList(item, classes);
	return model.GetOrCreatePreciseModel(classes, value, TPreciseModelUse::Restoring, failures);
}

} // namespace

// A new model begins as wide as its generic model: all arcs, variants, lexemes and active classes.
// Only the grammar value is narrowed at once. A proform gets no order rules, and its paradigm is
// not touched here.
CPreciseModel::CPreciseModel(const CGenericModel& genericModel, const CGrammarValueSet& value)
	: GenericModel(&genericModel),
	  CoreSet(genericModel.ActiveArcs),
	  GrammarValueVariants(CDynamicBitSet::Full(static_cast<int>(genericModel.GrammarValues.size()))),
	  Lexemes(CDynamicBitSet::Full(static_cast<int>(genericModel.Lexemes.size()))),
	  LexicalClasses(genericModel.ActiveClasses),
	  GrammarValue(CGrammarValueSet::Intersection(value, genericModel.GrammarValue)),
	  ParadigmVariants(IsProform() ? 0 : allOrderRulesOf(*genericModel.Paradigm))
{
	// Forms whose grammeme the narrowed value excludes start inactive. A form without a grammeme
	// has nothing to contradict and starts active.
	for (const CLevel& level : genericModel.ParadigmLevels) {
		for (const CForm& form : level.Forms) {
			const TGrammeme grammeme = form.Form->GetGrammeme();
			if (grammeme == UndefinedGrammeme || GrammarValue.AllowsGrammeme(grammeme))
				ActiveSyntForms.Add(numberOf(level, form));
		}
	}
}

// --- The cache

const CPreciseModel* CGenericModel::GetOrCreatePreciseModel(const CDynamicBitSet& classes,
                                                            const CGrammarValueSet& value, TPreciseModelUse use,
                                                            TModelFailures failures) const
{
	// This answer needs no entry, and the cache is not created for it.
	if (classes.IsEmpty())
		return nullptr;
	if (PreciseModels == nullptr)
		PreciseModels = new CPreciseModelCache;
	CPreciseModelCache::CKey key{value, classes, use};
	if (const auto known = PreciseModels->Models.find(key); known != PreciseModels->Models.end())
		return known->second;

	// The entry is made while the unique pointer still owns the model, so an exception from the
	// map leaks nothing. Failures are stored as null, which saves repeating the work for the same
	// key.
	std::unique_ptr<CPreciseModel> model = makeConsistentModel(*this, classes, value, failures);
	PreciseModels->Models.emplace(std::move(key), model.get());
	return model.release();
}

// Looks without creating. True with a null model means that an earlier attempt failed; false means
// that nobody has asked yet, and then the output is left untouched. Models made for restoring are
// not seen here.
bool CGenericModel::FindPreciseModel(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                     const CPreciseModel*& model) const
{
	if (PreciseModels == nullptr)
		return false;
	const auto known = PreciseModels->Models.find({value, classes, TPreciseModelUse::Ordinary});
	if (known == PreciseModels->Models.end())
		return false;
	model = known->second;
	return true;
}

// --- One word in the place of another

const CPreciseModel* CGenericModel::CreateRestrictedPreciseModel(const CDynamicBitSet& classes,
                                                                 const CGrammarValueSet& value) const
{
	// To make the companion only fills a cache.
	const CGenericModel* const companion = const_cast<CGenericModel*>(this)->GetCompanionModel();
	if (companion == nullptr)
		return nullptr;

	CGrammarValueSet restricted = CGrammarValueSet::Intersection(companion->GrammarValue, value);
	// While the first default is still allowed, the default for filled slots must be selected as
	// well, or there is no model. Otherwise that category stays as the intersection left it. Note
	// the contrast with narrowToRestoredWord, which excludes this default.
	const bool mayBeUnshared = restricted.AllowsGrammeme(serviceDefaultOf(value, &CMainHeader::CommonChildCategory));
	if (mayBeUnshared && !restricted.SelectGrammeme(serviceDefaultOf(value, &CMainHeader::FilledSlotCategory)))
		return nullptr;
	return companion->GetOrCreatePreciseModel(classes, restricted, TPreciseModelUse::Restoring);
}

const CPreciseModel* CPreciseModel::FindDerivedModel(const CGenericModel& derived, const CDynamicBitSet& classes) const
{
	CGrammarValueSet value = GrammarValue;
	// Opened before the intersection, these categories are decided by the derived model alone,
	// while the rest keep what the proform has already settled. In the opposite order they would
	// end up wider than the derived model allows.
	value.SetCategoriesOfKindsFull({TGrammarCategoryKind::ClassifyingForLexicalClass, TGrammarCategoryKind::Idiomatic});
	value.Intersect(derived.GrammarValue);
	return derived.GetOrCreatePreciseModel(classes, value,
	                                       IsProform() ? TPreciseModelUse::Restoring : TPreciseModelUse::Ordinary);
}

CPreciseModel* CPreciseModel::CreateDerivedModel(const CSemanticClass& lexicalClass,
                                                 const CGrammarValueSet& value) const
{
	const CPreciseModel* const cached = findModelInPlaceOf(*this, lexicalClass, value);
	if (cached == nullptr) {
		GetCurrentDebugLog().AddNodeNamePrefix(u"* ");
		return nullptr;
	}
	// The cached model may be handed out again for the same key, so the link back to this proform
	// goes on a copy.
	auto* const derived = new CPreciseModel(*cached);
	derived->OriginalModel = this;
	return derived;
}

// Asks whether a derived model would suit the slot without making a precise one. The slot is
// checked against the derived model's whole value, then the proform's value is tested for being
// realizable.
bool CheckDerivedModelFiller(const CGenericModel& controller, const CPreciseModel& proform,
                             const CSurfaceSlotInstance& slot, const CGrammarValueSet& parent)
{
	const CGenericModel& place = *proform.GenericModel;
	const CGenericModel* const derived = controller.GetOrCreateDerivedModel(place, place.DerivedKey);
	if (derived == nullptr || !slot.CheckFillerGrammarValue(derived->GrammarValue, parent))
		return false;
	CGrammarValueSet value = proform.GrammarValue;
	// The class comes from the controller, so the proform's own class-bound grammemes must not
	// count against it.
	value.SetCategoriesOfKindsFull({TGrammarCategoryKind::ClassifyingForLexicalClass});
	return derived->IsGrammarValueRealizable(value);
}

// --- Fillers that the text lacks

void CreatePreciseModelsForClasses(std::span<CGenericModel* const> genericModels,
                                   std::span<const CSemanticClass* const> classes, const CSurfaceSlotInstance& slot,
                                   const CGrammarValueSet& parent, CArray<const CPreciseModel*>& models,
                                   TModelFailures failures)
{
	// The output holds at most one model for each generic model, in their order. Those without an
	// answer are skipped, so positions in the two lists need not match.
	models.clear();
	for (const CGenericModel* const genericModel : genericModels) {
		if (const CPreciseModel* const model = findModelForClasses(*genericModel, classes, slot, parent, failures))
			models.push_back(model);
	}
}

void CreatePreciseModelsForTemplateItem(std::span<CGenericModel* const> genericModels,
                                        const CEllipsisTemplateItem& item, const CSurfaceSlotInstance& slot,
                                        const CGrammarValueSet& parent, CArray<const CPreciseModel*>& models,
                                        TModelFailures failures)
{
	// Earlier contents are dropped here too, so an empty list means that no generic model can
	// stand for the item.
	models.clear();
	for (const CGenericModel* const genericModel : genericModels) {
		if (const CPreciseModel* const model = findModelForTemplateItem(*genericModel, item, slot, parent, failures))
			models.push_back(model);
	}
}

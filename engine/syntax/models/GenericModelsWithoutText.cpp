// How a graph makes the models of words that the text doesn't have: omitted ones, and any word of a class.

#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/SortedNumbers.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Omitted words

static void CreateEllipsisModelsForParadigm(CGenericConstituentsGraph& graph, std::span<const CLexeme* const> lexemes,
                                            const CGrammarValueSet& value, const CSyntParadigm& paradigm,
                                            CGenericConstituentsGraph::CModels& models)
{
	// All the lexemes that fit the paradigm go into one variant without an arc, so they make one
	// word with several readings rather than a model each.
	CModelVariant variant;
	CShortArray<std::int32_t, 32> classes;
	for (const CLexeme* const lexeme : lexemes) {
		CGrammarValueSet lexemeValue;
		if (!paradigm.AllowsGrammemesOf(*lexeme) ||
		    !GetLexemeGrammarValueForParadigm(&value, *lexeme, paradigm, lexemeValue))
			continue;
		variant.GrammarValues.push_back(std::move(lexemeValue));
		variant.Lexemes.push_back(lexeme);
		// The merge keeps the classes in order and expects each lexeme's variants to be sorted.
		MergeSorted(classes, lexeme->GetLexicalVariants());
	}
	// A paradigm that takes none of the lexemes adds no model.
	if (!variant.Lexemes.empty())
		graph.CreateModelForBatch({&variant, 1}, classes, paradigm, models);
}

// False when the model can stand for none of the items.
static bool bindModelToEllipsisItems(CGenericModel& model, std::span<const CEllipsisTemplateItem* const> items)
{
	const TGrammeme notElliptic =
		CGrammarCategory::GetDefaultGrammemeOf(model.Paradigm, &CMainHeader::EllipsisCategory);
	// The value must lose the default grammeme of the ellipsis category. A model that can have no
	// other grammeme there can't stand for an omitted word.
	if (!model.GrammarValue.ExcludeGrammeme(notElliptic))
		return false;
	// The items have to be in place before the two restrictions, which work from them.
	model.EllipsisItems.assign(items.begin(), items.end());
	model.RestrictClassesByEllipsisItems();
	if (!model.IsImpossible())
		model.ApplyEllipsisRestrictions();
	// Items may have been dropped along the way, so it isn't enough that the model is still
	// possible.
	return model.HasEllipsisItems() && !model.IsImpossible();
}

// A word that is left out with all its children doesn't depend on what the sentence offers to its slots. May be none.
static CGenericModel* createModelOfElliptedPhrase(const CGenericModel& word, const CGrammarValueSet& value)
{
	auto model = std::make_unique<CGenericModel>(word, word, CGenericModel::AnyFormKey,
	                                             CGenericModel::TClassGrammemes::AsInBase);
	// The derived model is narrowed by the caller's value in all categories; with nothing in
	// common there is no model.
	if (!model->GrammarValue.IntersectCategories(model->GrammarValue.GetCategoryTable().GetCategories(), value))
		return nullptr;
	// The masks belong to the lexemes by index, so both are copied together, before the paradigm
	// is expanded.
	model->Lexemes = word.Lexemes;
	model->LexemeArcMasks = word.LexemeArcMasks;
	model->ExpandParadigm();
	// A failed model is destroyed with its pointer on return; a good one is released to the
	// caller.
	return model->IsImpossible() ? nullptr : model.release();
}

void CGenericConstituentsGraph::CreateEllipsisModels(std::span<const CLexeme* const> lexemes,
                                                     const CGrammarValueSet& value,
                                                     std::span<const CEllipsisTemplateItem* const> items,
                                                     CModels& models)
{
	Verify(!items.empty(), "no ellipsis items to make models for");
	models.clear();
	for (const CSyntParadigm* const paradigm : Dictionary.SyntParadigms())
		CreateEllipsisModelsForParadigm(*this, lexemes, value, *paradigm, models);

	// Taking the pointer by reference lets each entry be replaced in place. Rejected ones become
	// null and are removed in one go after the loop.
	for (CGenericModel*& model : models) {
		if (!bindModelToEllipsisItems(*model, items))
			model = nullptr;
		else if (model->EllipsisItems.front()->IsEllipted())
			model = createModelOfElliptedPhrase(*model, value);
	}
	// Also removes the entries for which no model of the whole phrase could be made.
	std::erase(models, nullptr);
}

// --- Any word of a class

static void addLexemesOfClass(const CSemanticDictionary& dictionary, const CSemanticClass& lexicalClass,
                              CModelVariant& variant)
{
	for (const std::int32_t number : lexicalClass.GetLexemes()) {
		const CLexeme* const lexeme = dictionary.GetLexeme(number);
		// Classes may have lexemes in common, and each is to appear once in the variant.
		AddOnce(variant.Lexemes, lexeme);
	}
}

void CGenericConstituentsGraph::CreateClassModels(std::span<const CSemanticClass* const> classes,
                                                  const CGrammarValueExpressionList& conditions, CModels& models)
{
	models.clear();
	CModelVariant variant;
	CGrammarValueSet united;
	for (const CSemanticClass* const lexicalClass : classes) {
		// Every class starts from the universal value, so that one class doesn't narrow another;
		// their results are united. A class that allows no value contributes no lexemes either.
		CGrammarValueSet classValue = UniversalGrammarValue;
		if (CSyntParadigm::RestrictGrammarValues(*lexicalClass, classValue)) {
			united.Unite(classValue);
			addLexemesOfClass(Dictionary, *lexicalClass, variant);
		}
	}
	if (variant.Lexemes.empty())
		return;

	for (const CSyntParadigm* const paradigm : Dictionary.SyntParadigms()) {
		// A cheap test on the united value, which spares building a value of the paradigm's own
		// for one that can't fit.
		if (!CGrammarValueExpression::IsSatisfied(paradigm->GetExpression(), united))
			continue;
		// The paradigm has its own category table, so its value starts from the defaults and takes
		// over what the united value has. The expression is then applied to the result.
		auto value = CGrammarValueSet::Create(paradigm->GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		value.CopyValuesFrom(united);
		if (!CGrammarValueExpression::Filter(paradigm->GetExpression(), value))
			continue;
		const CGenericModel words(*this, {&variant, 1}, value, *paradigm, classes);
		auto model = std::make_unique<CGenericModel>(words, words, CGenericModel::AnyFormKey,
		                                             CGenericModel::TClassGrammemes::AsInBase);
		// The conditions narrow the value before the paradigm is expanded, so that the expansion
		// works only with what they leave. A model that fails them is dropped here.
		if (!conditions.FilterGrammarValue(model->GrammarValue))
			continue;
		model->ExpandParadigm();
		if (!model->IsImpossible())
			models.push_back(model.release());
	}
}

CGenericModel* CGenericConstituentsGraph::GetClassModel(const CSemanticClass& lexicalClass,
                                                        const CGrammarValueSet& value)
{
	const auto& paradigms = Dictionary.SyntParadigms();
	// The first paradigm in the dictionary's order whose expression the value satisfies is taken;
	// later ones that would fit too are not considered.
	const auto fitting = std::ranges::find_if(paradigms, [&](const CSyntParadigm* paradigm) {
		return CGrammarValueExpression::IsSatisfied(paradigm->GetExpression(), value);
	});
	// Comes before the cache is touched, so a failed request leaves no empty entry behind.
	if (fitting == paradigms.end() || lexicalClass.GetLexemes().empty())
		return nullptr;
	const CSyntParadigm& paradigm = **fitting;

	// The value isn't part of the key: two values that lead to the same paradigm get the same
	// model. That is why the model below is built from the paradigm's defaults and not from the
	// value asked for.
	CGenericModel*& cached = DerivedModelCache[PairKey(paradigm.GetNumber(), lexicalClass.GetNumber())];
	if (cached != nullptr)
		return cached;

	CModelVariant variant;
	addLexemesOfClass(Dictionary, lexicalClass, variant);
	auto anyForm = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	CGrammarValueExpression::Filter(paradigm.GetExpression(), anyForm);
	const CSemanticClass* const classes[] = {&lexicalClass};
	auto model = std::make_unique<CGenericModel>(*this, std::span(&variant, 1), anyForm, paradigm, classes);
	// Marks the model as derived, so that narrowing its value to a class stops at the class's
	// grammemes.
	model->DerivedKey = CGenericModel::AnyFormKey;
	model->CollectCollocationRoots();
	// Written through the reference into the cache, which keeps the pointer for later requests, so
	// callers mustn't delete the model.
	return cached = model.release();
}

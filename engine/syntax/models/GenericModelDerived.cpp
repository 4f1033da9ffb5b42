// Models that are made from others: the same classes under the paradigm of another word, or free of their own words.

#include "dictionary/SemanticDictionary.h"
#include "syntax/models/GenericModel.h"

// Any form that analysis may give a word which is not in the text.
static CGrammarValueSet valueOfAbsentWord(const CSyntParadigm& paradigm)
{
	// Differs from a word of the text in the presence category: the default grammeme that
	// GetLexemeGrammarValueForParadigm prefers there is the one excluded here.
	auto value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	value.SelectGrammeme(CMainHeader::Of(&paradigm).AnalysisGrammeme);
	value.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&paradigm, &CMainHeader::PresenceCategory));
	CGrammarValueExpression::Filter(paradigm.GetExpression(), value);
	return value;
}

// Joins two sources: the categories that classify a lexical class come from the base, those that
// classify a lexeme from the model that lends its paradigm. With key 0 the rest is that model's
// own value, with another key the value of an absent word.
static CGrammarValueSet valueOfDerivedModel(const CGenericModel& base, const CGenericModel& paradigmModel,
                                            std::uint8_t key)
{
	using enum TGrammarCategoryKind;
	CGrammarValueSet value = key != 0 ? valueOfAbsentWord(*paradigmModel.Paradigm) : paradigmModel.GrammarValue;
	if (key == 0)
		value.SetCategoriesOfKindsFull({ClassifyingForLexicalClass});
	value.CopyCategoriesOfKinds({ClassifyingForLexicalClass}, base.GrammarValue);
	value.CopyCategoriesOfKinds({ClassifyingForLexeme}, paradigmModel.GrammarValue);
	return value;
}

// Needs the GrammarValue of the model to be set already, since the value of each arc is built from
// it.
static void takeWordsOfModel(CGenericModel& model, const CGenericModel& source)
{
	model.Arcs = source.Arcs;
	model.ActiveArcs = source.ActiveArcs;
	model.Lexemes = source.Lexemes;
	model.LexemeArcMasks = source.LexemeArcMasks;
	model.SpecialTextLength = source.SpecialTextLength;
	model.SelectsFormText = source.SelectsFormText;

	// Of the values of the arcs only the word forms hold for other classes.
	const auto formCategories = model.GrammarValue.GetCategoryTable().GetFormCategories();
	// One value is made for each value of the source, in the same order, so that the arc masks can
	// be copied as they are.
	model.GrammarValues.reserve(source.GrammarValues.size());
	for (const CGrammarValueSet& arcValue : source.GrammarValues)
		model.GrammarValues.emplace_back(model.GrammarValue).IntersectCategories(formCategories, arcValue);
	model.GrammarValueArcMasks = source.GrammarValueArcMasks;
}

// Family and classes come from the base, paradigm and ellipsis items from the other model.
// GrammarValue must be initialized before the members that copy it or are computed from it.
CGenericModel::CGenericModel(const CGenericModel& base, const CGenericModel& paradigmModel, std::uint8_t key,
                             TClassGrammemes classGrammemes)
	: Family(base.Family),
	  ActiveClasses(base.ActiveClasses),
	  DerivedKey(key),
	  UseClassGrammemes(base.UseClassGrammemes || classGrammemes == TClassGrammemes::Use),
	  EllipsisItems(paradigmModel.EllipsisItems),
	  Paradigm(paradigmModel.Paradigm),
	  GrammarValue(valueOfDerivedModel(base, paradigmModel, key)),
	  FixedGrammemesValue(GrammarValue),
	  SlotValue(GrammarValue),
	  AgreementParentValue(GrammarValue),
	  ParadigmGrammarValue(Paradigm->GetDefaultGrammarValue(GrammarValue)),
	  LevelValue(GrammarValue),
	  FormValue(GrammarValue)
{
	// GetOrCreateDerivedModel gives its models class grammemes, so such a model can lend its
	// paradigm only to itself.
	Verify(&base == &paradigmModel || !paradigmModel.UseClassGrammemes, "a borrowed paradigm can't be lent again");
	allowAllSlotsAndRules();
	// Only key 0 stands for words of the text. A model without words or ellipsis items is its own
	// companion, which keeps GetCompanionModel from making another.
	if (key == 0)
		takeWordsOfModel(*this, paradigmModel);
	else if (!HasEllipsisItems())
		Companion = this;
}

CGenericModel* CGenericModel::GetOrCreateDerivedModel(const CGenericModel& paradigmModel, std::uint8_t key) const
{
	// The list belongs to the family, so all its models share what one of them has derived.
	auto& known = Family->DerivedModels[&paradigmModel];
	auto found = std::ranges::find(known, key, &CGenericModel::DerivedKey);
	if (found == known.end()) {
		auto model = std::make_unique<CGenericModel>(*this, paradigmModel, key, TClassGrammemes::Use);
		model->ExpandParadigm();
		// Released only after the list has it, so that nothing leaks if push_back throws. The list
		// may have moved its elements, hence the new iterator.
		known.push_back(model.get());
		model.release();
		found = known.end() - 1;
	}
	// An impossible model stays in the list and is reported as null, so its expansion is not tried
	// again.
	return (*found)->IsImpossible() ? nullptr : *found;
}

CGenericModel* CGenericModel::GetCompanionModel()
{
	if (Companion == nullptr)
		Companion = CreateCompanionModel();
	return Companion->IsImpossible() ? nullptr : Companion;
}

CGenericModel* CGenericModel::CreateCompanionModel() const
{
	auto companion = std::make_unique<CGenericModel>(*this, *this, AnyFormKey, TClassGrammemes::AsInBase);
	// Must precede the expansion: with items left, ApplyEllipsisRestrictions would return before
	// it selects the default grammeme of the ellipsis category.
	companion->EllipsisItems.clear();
	companion->ExpandParadigm();
	return companion.release();
}

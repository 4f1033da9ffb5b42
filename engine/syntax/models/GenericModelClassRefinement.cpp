// The classes of a model may differ in their grammar values, so that a form which fits the model as a whole is
// impossible for some of them.

#include "syntax/models/GenericModel.h"

namespace {

// The active classes of a model, by their own grammar values.
class CClassValueGroups {
public:
	CClassValueGroups(const CGenericModel& model, CGenericModel::TClassValues classValues)
	{
		for (const int index : model.ActiveClasses) {
			CGrammarValueSet value = valueOf(model, index, classValues);
			auto group = std::ranges::find(groups, value, &CGroup::Value);
			if (group == groups.end())
				group = groups.insert(group, {std::move(value), {}});
			group->Classes.Add(index);
		}
	}

	CGrammarValueSet GetUnitedValue() const
	{
		CGrammarValueSet united;
		for (const CGroup& group : groups)
			united.Unite(group.Value);
		return united;
	}

	// Leaves of some classes those that are allowed and satisfy a condition, and answers whether there are any.
	bool KeepClasses(CDynamicBitSet& classes, const CDynamicBitSet& allowed,
	                 const CGrammarValueExpression* condition) const
	{
		classes.Intersect(allowed);
		for (const CGroup& group : groups) {
			if (classes.Intersects(group.Classes) && !CGrammarValueExpression::IsSatisfied(condition, group.Value))
				classes.Subtract(group.Classes);
		}
		return !classes.IsEmpty();
	}

private:
	struct CGroup {
		CGrammarValueSet Value;
		CDynamicBitSet Classes;
	};
	CArray<CGroup> groups;

	static CGrammarValueSet valueOf(const CGenericModel& model, int index, CGenericModel::TClassValues classValues)
	{
		if (classValues == CGenericModel::TClassValues::Exact) {
			CDynamicBitSet single;
			single.Add(index);
			return model.GetGrammarValueForClasses(single);
		}
		CGrammarValueSet value = model.GrammarValue;
		value.SelectSortedGrammemesWithDefaults(model.GetClass(index).GetClassifyingGrammemes());
		return value;
	}
};

// Drops the diatheses that no class of the form can have, and answers what the form asks for with the others.
CGenericModel::CFormCondition refineDiathesesByClasses(const CGenericModel& model,
                                                       CGenericModel::CSyntFormVariant& form,
                                                       const CClassValueGroups& groups)
{
	for (CGenericModel::CDiathesisVariant& diathesis : form.Diatheses)
		groups.KeepClasses(diathesis.Classes, form.Classes, diathesis.Relation->GetParentExpression());
	std::erase_if(form.Diatheses,
	              [](const CGenericModel::CDiathesisVariant& diathesis) { return diathesis.Classes.IsEmpty(); });

	CGenericModel::CFormCondition condition;
	condition.RequiredExpression = form.Form->GetRequiredExpression();
	model.CollectParentConditions(form, condition.ParentConditions);
	return condition;
}

} // namespace

void CGenericModel::RefineByClassGrammarValues(TClassValues classValues)
{
	if (ActiveClasses.Count() < 2)
		return;

	const CClassValueGroups groups(*this, classValues);
	CGrammarValueSet value = groups.GetUnitedValue();
	CFormConditionList conditions;
	for (CParadigmLevel& level : ParadigmLevels) {
		CDynamicBitSet classesWithForm;
		conditions.Clear();
		for (CSyntFormVariant& form : level.Forms) {
			if (!groups.KeepClasses(form.Classes, ActiveClasses, form.Form->GetRequiredExpression()))
				continue;
			conditions.AddUnlessLast(refineDiathesesByClasses(*this, form, groups));
			classesWithForm.Unite(form.Classes);
		}
		ActiveClasses.Intersect(classesWithForm);
		if (ActiveClasses.IsEmpty() || !conditions.FilterGrammarValueWithWork(value, LevelValue, FormValue))
			return MakeImpossible();
	}
	if (value.IsNullOrClear())
		MakeImpossible();
	else
		GrammarValue.Intersect(value);
}

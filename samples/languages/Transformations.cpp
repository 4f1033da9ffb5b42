#include "languages/Transformations.h"

void AddAnalysisRule(CLanguage& language, std::u16string name, const CRule& rule)
{
	DictionaryWriter::CTransformationRules& rules = language.TransformationRules;
	rules.AddAnalysisRule({.Name = std::move(name), .Body = rules.Body(rule), .IsUsedForProform = true});
}

void AddTenseRule(CLanguage& language, const CRule& withoutAuxiliary)
{
	const CRule byAuxiliary = FirstOf({Production(CheckGrammeme(u"WithWill"), SetSemanteme(u"Future")),
	                                   Production(CheckGrammeme(u"PresentAuxiliary"), SetSemanteme(u"Present")),
	                                   Production(CheckGrammeme(u"PastAuxiliary"), SetSemanteme(u"Past")),
	                                   Production(CheckGrammeme(u"FutureAuxiliary"), SetSemanteme(u"Future"))});
	AddAnalysisRule(language, u"Tense of an auxiliary",
	                Provided({CheckGrammeme(u"Predicate"), CheckGrammemeComplement(u"NoAuxiliary")}, byAuxiliary));
	AddAnalysisRule(language, u"Tense without an auxiliary",
	                Provided({CheckGrammeme(u"Predicate"), CheckGrammeme(u"NoAuxiliary")}, withoutAuxiliary));
}

// Conjuncts have one role, so they change it all or none; and the new role must be free.
CRule GiveRole(const CCondition& head, const CCondition& noun, std::u16string_view usualRole, std::u16string_view role)
{
	const CCondition obstacle = CheckOr({{CheckSlot(usualRole), CheckNot(noun)}, CheckSlot(role)});
	return Production({head, CheckNot(CheckChild("other", obstacle)), CheckChild("noun", {CheckSlot(usualRole), noun})},
	                  ModifyVariable("noun", SetSlot(role)));
}

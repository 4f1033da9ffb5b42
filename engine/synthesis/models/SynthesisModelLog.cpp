// A synthesis model in the debug log.

#include "context/EngineContext.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/GenericListLog.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Models share their levels, but each has a place of its own for the form that it chooses.
const void* getLevelLogKey(const CSynthesisModel& model, int level) { return &model.ChosenForms[level]; }

std::u16string_view getLevelTitle(const CSynthesisModel& model, int level)
{
	// A level without a category has no name to look up, hence the fixed title.
	const TGrammarCategory category = (*model.OpenLevels)[level]->GetCategory();
	return category == UndefinedGrammarCategory ? u"EmptyLevel"
	                                            : CGrammarCategory::Get(model.SyntParadigm, category).GetName();
}

// A null object writes nothing, so callers can pass optional pointers unchecked. The object also
// serves to find the dictionary that it belongs to.
void writeObject(CXmlLog& log, const void* object, TDictionaryObjectType type, std::u16string_view name)
{
	if (object != nullptr)
		WriteDictionaryObjectToXML(log, CSemanticDictionary::Of(object), type, GetObjectId(object, object), name);
}

// Tolerates null like writeObject, which matters for the pronoun class that a model may lack.
void writeClassOfModel(CXmlLog& log, const CSemanticClass* semanticClass, std::u16string_view name)
{
	if (semanticClass != nullptr)
		WriteLexicalClassAttribute(log, CSemanticDictionary::Of(semanticClass), semanticClass->GetNumber(), name);
}

void writeLexemesOfModel(CXmlLog& log, const CSynthesisModel& model)
{
	// These are the lexemes as GetAllowedLexemes ranks them, best first, and not the raw list. In
	// an emergency they may be incompatible ones.
	CArray<const CLexeme*> lexemes;
	model.GetAllowedLexemes(lexemes);
	WriteGenericList(log, u"Lexemes", lexemes, [&](const CLexeme* lexeme) {
		WriteLexemeRefToXml(log, model.GetDictionary(), lexeme->GetNumber());
	});
}

void writeLevelsOfModel(CXmlLog& log, const CSynthesisModel& model)
{
	log.OpenNode(u"ParadigmLevels");
	for (int level = 0; level < std::ssize(*model.OpenLevels); ++level) {
		// The key is the same one that WriteParadigmLevelLink uses, which is how a link finds this
		// node. A level gets its node even if no form is allowed in it.
		log.OpenNode(u"ParadigmLevel", getLevelTitle(model, level), getLevelLogKey(model, level));
		for (const CSyntForm* const form : model.GetAllowedForms(level))
			writeObject(log, form, TDictionaryObjectType::SyntForm, u"SyntForm");
		log.CloseNode();
	}
	log.CloseNode();
}

void writeRatedForms(CXmlLog& log, const CSynthesisModel& model)
{
	const auto& qualities =
		GetCurrentEngineContext().GetQualityCalculator(model.GetDictionary().GetLanguage()).ObjectQualities();
	const auto qualityOf = [&](const CSyntForm* form) { return qualities.GetSyntFormQuality(*form); };
	CArray<const CSyntForm*> forms;
	for (std::size_t level = 0; level < model.OpenLevels->size(); ++level) {
		// Forms of all levels go into one list, and those with negative quality are kept as well.
		// Qualities of 0, -2 and 3 give a list of 3 and -2 after the sorting.
		std::ranges::copy_if(model.GetAllowedForms(level), std::back_inserter(forms),
		                     [&](const CSyntForm* form) { return qualityOf(form) != CQuality(); });
	}
	if (forms.empty())
		return;
	// Forms of equal quality stay in the order of their levels.
	std::ranges::stable_sort(forms, std::greater(), qualityOf);
	log.OpenNode(u"FormsWithNonZeroQualities");
	for (const CSyntForm* const form : forms)
		writeObject(log, form, TDictionaryObjectType::SyntForm, FixedPointToString(qualityOf(form)));
	log.CloseNode();
}

void writeSlotsOfModel(CXmlLog& log, const CSynthesisModel& model)
{
	CArray<const CSurfaceSlotInstance*> instances;
	model.CollectSlotInstances(AllSurfaceSlotTypes, instances);
	WriteGenericList(log, u"SurfaceSlots", instances, [&](const CSurfaceSlotInstance* instance) {
		WriteSurfaceSlotLink(log, model.GetDictionary(), instance, u"SurfaceSlot");
	});
}

void writeOrderRulesOfModel(CXmlLog& log, const CSynthesisModel& model)
{
	// Zero also covers a paradigm that has no communicative paradigm, so this test must come
	// before the pointer is followed below.
	const TOrderRuleMask possible = model.GetCommunicativeForms();
	if (possible == 0)
		return;
	const CObjectList<CCommunicativeForm>& forms = model.SyntParadigm->GetCommunicativeParadigm()->GetForms();
	log.OpenNode(u"CommunicativeForms");
	// Walks the set bits of the mask, each of which is an index into the forms: a mask of 5 writes
	// forms 0 and 2.
	for (const int form : CDynamicBitSet({&possible, 1}))
		writeObject(log, forms[form], TDictionaryObjectType::CommunicativeForm, u"CommunicativeForm");
	log.CloseNode();
}

} // namespace

// Tests the expression of each communicative form against the present grammar value, so the result
// changes as the value is narrowed.
TOrderRuleMask CSynthesisModel::GetCommunicativeForms() const
{
	const CCommunicativeParadigm* const paradigm = SyntParadigm->GetCommunicativeParadigm();
	TOrderRuleMask possible = 0;
	// Without a communicative paradigm the loop does not start and the mask stays zero.
	for (int i = 0; paradigm != nullptr && i < paradigm->GetForms().Count(); ++i) {
		if (CGrammarValueExpression::IsSatisfied(paradigm->GetForms()[i]->GetExpression(), GrammarValue))
			possible |= TOrderRuleMask{1} << i;
	}
	return possible;
}

// Writes nothing if the model has no open level of this category. The link leads to the node that
// writeLevelsOfModel writes for the same model, not to that of another model that shares the
// level.
void WriteParadigmLevelLink(CXmlLog& log, const CSynthesisModel& model, TGrammarCategory category)
{
	if (const int level = model.FindLevel(category); log.IsEnabled() && level != CSlotVariant::NoLevel)
		log.AddNodeLink(u"ParadigmLevel", getLevelTitle(model, level), getLevelLogKey(model, level));
}

void WriteSynthesisModel(CXmlLog& log, const CSynthesisModel& model)
{
	// Leaves early because the parts below sort lexemes, rate forms and collect slots, which is
	// wasted work when nothing is logged.
	if (!log.IsEnabled())
		return;
	// The address of the model is the key of its node.
	log.OpenNode(u"SynthesisModel", {}, &model);
	writeClassOfModel(log, model.LexicalClass, u"LexicalClass");
	writeClassOfModel(log, model.PronounClass, u"PronounClass");
	WriteNumberedObject(log, model.GetDictionary(), TDictionaryObjectType::SyntParadigm,
	                    model.SyntParadigm->GetNumber(), u"SyntParadigm");
	WriteGrammarValueSet(log, model.GrammarValue, u"GrammarValue");
	WriteGrammarValueSet(log, model.InvariantGrammarValue, u"InvariantGrammarValue");
	writeLexemesOfModel(log, model);
	writeLevelsOfModel(log, model);
	writeRatedForms(log, model);
	writeSlotsOfModel(log, model);
	writeOrderRulesOfModel(log, model);

	// The nodes of the parts are closed by now, so what follows belongs to the model itself. The
	// total is not written, being the sum of the two qualities.
	const CFormsQuality quality = model.CalculateFormsQuality();
	log.AddStringAttribute(u"SyntFormsQuality", FixedPointToString(quality.Forms));
	log.AddStringAttribute(u"LexemeFrequencyPenalty", FixedPointToString(quality.LexemeFrequency));
	writeObject(log, model.RequiredFillingRuleVariant, TDictionaryObjectType::RequiredFillingRuleVariant,
	            u"RequiredFillingRuleVariant");
	// The item is part of a template, and it is the whole template that is logged.
	if (const CEllipsisTemplateItem* const item = model.EllipsisTemplateItem)
		writeObject(log, &item->GetTemplate(), TDictionaryObjectType::EllipsisTemplate, u"EllipsisTemplate");
	// The first flag is what the model answers about itself, the second is the raw field; the two
	// are logged apart because they can differ.
	AddFlagAttribute(log, u"IsProform", model.IsProform());
	AddFlagAttribute(log, u"CanBeProform", model.CanBeProform);
	log.CloseNode();
}

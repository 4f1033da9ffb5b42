/*
 * Writes paradigm levels, their forms and the diatheses of the forms to the XML log as nested
 * nodes. WriteSyntParadigmLevel hands each form to WriteSyntForm, which lists the slots by id and
 * then calls WriteDiatheses, where writeRelation writes out the slots that a relation points to.
 * Relations hold indexes into the slots of their form and not ids, so the form has to be passed
 * along to resolve them.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/rules/SlotControlRule.h"

using enum TDictionaryObjectType;

void WriteSyntParadigmLevel(CXmlLog& log, const CSyntParadigmLevel* level)
{
	// Has to come before the category is read, which the title of the node needs.
	if (level == nullptr)
		return;
	const TGrammarCategory category = level->GetCategory();
	if (!OpenObjectNode(log, level, u"SyntParadigmLevel", CGrammarCategory::Get(level, category).GetName()))
		return;
	WriteObjectTarvikLink(log, level);
	WriteGrammarCategoryAttribute(log, CSemanticDictionary::Of(level), category, u"GrammarCategory");
	log.AddIntAttribute(u"Size", level->Count());
	for (const CSyntForm* const form : *level)
		WriteSyntForm(log, form);
	CloseObjectNode(log, level);
}

static std::u16string_view getFormTitle(const CSyntForm& form)
{
	// A form for words without a value has no grammeme to be named after, so it takes the name of
	// its category.
	return form.GetGrammeme() != UndefinedGrammeme ? CGrammeme::Get(&form, form.GetGrammeme()).GetName()
	                                               : CGrammarCategory::Get(&form, form.GetCategory()).GetName();
}

void WriteSyntForm(CXmlLog& log, const CSyntForm* form)
{
	if (form == nullptr || !OpenObjectNode(log, form, u"SyntForm", getFormTitle(*form)))
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(form);
	WriteObjectTarvikLink(log, form);
	if (form->GetGrammeme() != UndefinedGrammeme)
		WriteGrammemeAttribute(log, dictionary, form->GetGrammeme(), u"Grammeme");
	if (form->GetCategory() != UndefinedGrammarCategory)
		WriteGrammarCategoryAttribute(log, dictionary, form->GetCategory(), u"Category");
	log.AddStringAttribute(u"Quality", FixedPointToString(form->GetQuality()));
	WriteGrammarValueExpression(log, form->GetRequiredExpression(), u"RequiredGrammarValue");
	WriteCheckDescendantRule(log, form->GetCheckDescendantRule());
	WriteObjectList(log, dictionary, u"SurfaceSlots", SurfaceSlot, form->GetSurfaceSlots().Ids());
	WriteDiatheses(log, *form);
	WriteTarvikId(log, form);
	// Neutral is left out, so a node without a genre stands for a neutral form.
	if (form->GetGenre() != TGenre::Neutral)
		log.AddStringAttribute(u"Genre", GetEnumeratorName(GenreNames, form->GetGenre()));
	log.CloseNode();
}

// Diatheses.

static constexpr std::pair<CDiathesisRelation::TStage, std::u16string_view> stageNames[] = {
	{CDiathesisRelation::TStage::Analysis, u"Analysis"},
	{CDiathesisRelation::TStage::Synthesis, u"Synthesis"},
	{CDiathesisRelation::TStage::All, u"All"},
};

static void writeRestriction(CXmlLog& log, const CSemanticDictionary& dictionary, const CDiathesisRelation& relation)
{
	const CSemanticSlotFilling* const meanings = relation.GetSemanticRestriction();
	// Either part may be missing; the node is opened only when at least one is there, so no empty
	// restriction is written.
	if (meanings == nullptr && relation.GetRestrictingExpression() == nullptr)
		return;
	log.OpenNode(u"DiathesisRestriction");
	if (meanings != nullptr) {
		log.OpenNode(u"SemanticSlotFilling", u"SemanticRestriction");
		WriteObjectList(log, dictionary, u"Classes", SemanticClass, meanings->GetClasses());
		WriteObjectList(log, dictionary, u"Semantemes", SemantemeInfo, meanings->GetSemantemes());
		log.CloseNode();
	}
	WriteGrammarValueExpression(log, relation.GetRestrictingExpression(), u"GrammarValue");
	log.CloseNode();
}

static void writeRelation(CXmlLog& log, const CSyntForm& form, const CDiathesisRelation& relation)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&form);
	const std::uint16_t semanticSlot = relation.GetSemanticSlot();
	// The undefined slot number can't serve as an index into the ids, so such a relation is looked
	// up in the debug info under NoObjectId.
	const TObjectId slotId =
		semanticSlot != UndefinedSemanticSlot ? dictionary.SemanticSlots().Ids()[semanticSlot] : NoObjectId;
	log.OpenNode(u"DiathesisRelation", dictionary.GetDebugInfo().GetObjectDebugInfo(slotId).Name());
	if (semanticSlot != UndefinedSemanticSlot)
		WriteSemanticSlotAttributeByIndex(log, dictionary, semanticSlot, u"SemanticSlotInfo");
	log.AddStringAttribute(u"Stage", GetEnumeratorName(stageNames, relation.GetStage()));

	const CObjectList<CSurfaceSlotInstance>& slots = form.GetSurfaceSlots();
	// -1 means that no slot is preferred and must not be used as an index.
	if (relation.GetPreferredSlot() != -1)
		WriteSurfaceSlot(log, slots[relation.GetPreferredSlot()], u"PreferredSlot");
	WriteGrammarValueExpression(log, relation.GetParentExpression(), u"ParentGrammarValue");
	writeRestriction(log, dictionary, relation);
	// Each set bit is the index of a slot in the form. The lowest is taken first, and the AND with
	// rest - 1 clears it: 0b1010 gives slot 1, leaves 0b1000, gives slot 3 and ends at 0. A bit
	// beyond the slots of the form would index past the list.
	for (std::uint32_t rest = relation.GetSurfaceSlots(); rest != 0; rest &= rest - 1)
		WriteDictionaryObjectToXML(log, dictionary, SurfaceSlot, slots.Ids()[std::countr_zero(rest)]);
	log.CloseNode();
}

void WriteDiatheses(CXmlLog& log, const CSyntForm& form)
{
	if (!log.IsEnabled() || form.GetDiatheses().empty())
		return;
	log.OpenNode(u"Diatheses");
	for (const CDiathesisRelation& relation : form.GetDiatheses())
		writeRelation(log, form, relation);
	log.CloseNode();
}

/*
 * Writes one link model into an XML log, as a node whose content depends on the concrete class of
 * the model. WriteNonTreeLinkModel builds a short-lived writer around the log and the two grammar
 * values, finds the class by trying casts in turn, and hands over to the matching overload of
 * Write. The overloads share private helpers for dictionary objects, the agreement match and
 * identities.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "syntax/links/NonTreeLinkModel.h"

#include <cstdio>

namespace {

// Keeps references only, so the log and both grammar values must outlive it.
class CLinkModelWriter {
public:
	CLinkModelWriter(CXmlLog& log, const CGrammarValueSet& controller, const CGrammarValueSet& proform)
		: log(log), controller(controller), proform(proform)
	{
	}

	void Write(const CSlotControlModel& model) const
	{
		const CXmlLogNodeScope node(&log, true, u"CSlotControlModel", titleOf(model), &model);
		// The slot is optional, and without one the node simply lacks this entry.
		if (model.RuleSlot != nullptr)
			writeObject(u"RuleSlot", TDictionaryObjectType::SurfaceSlot, model.RuleSlot);
		writeObject(u"RuleVariant", TDictionaryObjectType::SlotControlRuleVariant, &model.RuleVariant);
		writeAgreement(model);
		writeIdentity(u"OriginalRuleOwner", model.RuleOwnerIdentity);
		writeIdentity(u"OriginalRuleSlotFiller", model.RuleSlotFillerIdentity);
		AddFlagAttribute(log, u"IsMovement", model.RuleVariant.IsMovement());
		AddFlagAttribute(log, u"IsRequired", model.RuleVariant.IsRequired());
	}

	void Write(const CCommonChildModel& model) const
	{
		const CXmlLogNodeScope node(&log, true, u"CCommonChildModel", u"CommonChildModel", &model);
		writeObject(u"Rule", TDictionaryObjectType::ConjunctionCommonSlotRule, &model.Rule);
	}

	void Write(const CAnaphoricModel& model) const
	{
		const CXmlLogNodeScope node(&log, true, u"AnaphoricModel", {}, &model);
		writeObject(u"RuleVariant", TDictionaryObjectType::ReferentialControlRuleVariant, &model.RuleVariant);
		writeAgreement(model);
	}

	void Write(const CEllipsisControlModel& model) const
	{
		const CXmlLogNodeScope node(&log, true, u"EllipsisControl", {}, &model);
		writeObject(u"EllipsisTemplate", TDictionaryObjectType::EllipsisTemplate, &model.ProformItem.GetTemplate());
		writeObject(u"ProformItem", TDictionaryObjectType::EllipsisTemplateItem, &model.ProformItem);
		writeAgreement(model);
	}

private:
	CXmlLog& log;
	const CGrammarValueSet& controller;
	const CGrammarValueSet& proform;

	// Movement is tested first, so a variant that is both for movement and for ellipsis is titled
	// as movement.
	static std::u16string_view titleOf(const CSlotControlModel& model)
	{
		if (model.RuleVariant.IsMovement())
			return u"SlotControlModel_Movement";
		return model.RuleVariant.IsForEllipsis() ? u"SlotControlModel_ForEllipsis" : u"SlotControlModel";
	}

	// The object comes as an untyped pointer, so the caller must pass the type that really belongs
	// to it.
	void writeObject(std::u16string_view name, TDictionaryObjectType type, const void* object) const
	{
		WriteDictionaryObjectToXML(log, CSemanticDictionary::Of(object), type, GetObjectId(object, object), name);
	}

	void writeAgreement(const CNonTreeLinkModel& model) const
	{
		WriteAgreementRuleMatch(log, model.GetAgreementRule(), controller, proform);
	}

	void writeIdentity(std::u16string_view name, TConstituentIdentity identity) const
	{
		if (identity == NoConstituentIdentity)
			return;
		// The size counts the terminating zero: 2 + 8 + 1 = 11. The cast to 32 bits keeps the
		// number within eight digits, so 0x1a2b becomes "0x00001a2b" with a length of 10.
		char text[sizeof("0x12345678")];
		const int length = std::snprintf(text, sizeof(text), "0x%08x", static_cast<std::uint32_t>(identity));
		log.AddStringAttribute(name, CUnicodeString(text, text + length));
	}
};

} // namespace

void WriteNonTreeLinkModel(CXmlLog& log, const CNonTreeLinkModel& model, const CGrammarValueSet& controller,
                           const CGrammarValueSet& proform)
{
	if (!log.IsEnabled())
		return;
	const CLinkModelWriter writer(log, controller, proform);
	// A model of none of these four classes leaves no trace in the log.
	if (const auto* const control = model.As<CSlotControlModel>())
		writer.Write(*control);
	else if (const auto* const commonChild = model.As<CCommonChildModel>())
		writer.Write(*commonChild);
	else if (const auto* const anaphora = model.As<CAnaphoricModel>())
		writer.Write(*anaphora);
	else if (const auto* const ellipsis = model.As<CEllipsisControlModel>())
		writer.Write(*ellipsis);
}

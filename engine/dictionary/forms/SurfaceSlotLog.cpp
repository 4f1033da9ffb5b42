/*
 * Writes surface slots to the XML log. WriteSurfaceSlot takes an instance and puts into one node
 * both what the instance holds, such as its required class and filler expression, and what the
 * slot behind it holds, which writeSlot and the rule writers supply. Punctuators go into a nested
 * node for each side, where each description is followed by its statistics over the syntactic
 * paradigms. Undefined categories, classes and punctuators are left out and not written as blanks.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/forms/SurfaceSlotInvariant.h"
#include "dictionary/rules/SlotControlRule.h"
#include "dictionary/statistics/SurfaceSlotStatistics.h"

using enum TDictionaryObjectType;

void WriteSurfaceSlotClass(CXmlLog& log, const CSemanticDictionary& dictionary, std::uint16_t classIndex)
{
	// Tested here so that callers can pass the class index of a slot as it is; NoClass writes
	// nothing.
	if (classIndex != CSurfaceSlot::NoClass)
		WriteNumberedObject(log, dictionary, SurfaceSlotClassInfo, classIndex, u"SlotClass");
}

// Punctuators.

static constexpr std::pair<CSlotPunctuators::TStatus, std::u16string_view> statusNames[] = {
	{CSlotPunctuators::TStatus::Required, u"Required"},
	{CSlotPunctuators::TStatus::Preferred, u"Preferred"},
	{CSlotPunctuators::TStatus::Allowed, u"Allowed"},
};

// How common the punctuators are around the slot, for words of each paradigm.
static void writeStatistics(CXmlLog& log, const CSurfaceSlot& slot, CSurfaceSlot::TSide side,
                            const CSlotPunctuators& description)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&slot);
	const CSlotPunctuationStatistics statistics(dictionary);
	const std::int32_t left = description.GetLeftPunctuator(), right = description.GetRightPunctuator();
	// Statistics are looked up by a pair of punctuators, so both must be defined. With one
	// undefined the loop body never runs, and the default quality below is all that is written.
	const bool isCounted = left != UndefinedPunctuator && right != UndefinedPunctuator;
	bool isFirst = true;
	for (int i = 0; isCounted && i < dictionary.SyntParadigms().Count(); ++i) {
		const CQuality quality = statistics.GetQuality(slot.GetNumber(), static_cast<std::uint16_t>(i),
		                                               side == CSurfaceSlot::TSide::Left, left, right);
		// A paradigm with the default quality gets no row, which keeps the list to paradigms that
		// have something to show.
		if (quality == CQuality())
			continue;
		// The exchange returns the old flag and clears it, so the heading is written once, just
		// before the first row. If only paradigms 2 and 5 have a quality, it comes out at 2 and
		// not again at 5.
		if (std::exchange(isFirst, false))
			log.AddStringAttribute(u"StatisticalQuality", u"");
		log.AddStringAttribute(u"   " + CUnicodeString(GetDebugInfoOf(dictionary.SyntParadigms()[i]).Name()),
		                       FixedPointToString(quality));
	}
	// The flag is still set when no paradigm gave a row, be it for an undefined punctuator or
	// because each quality was the default. The attribute then carries the default quality, so it
	// is present either way.
	if (isFirst)
		log.AddStringAttribute(u"StatisticalQuality", FixedPointToString(CQuality()));
}

void WriteSlotPunctuators(CXmlLog& log, const CSurfaceSlot& slot, CSurfaceSlot::TSide side, std::u16string_view name)
{
	// Tested first, so that a disabled log costs no walk over the descriptions and no lookup for
	// each paradigm.
	if (!log.IsEnabled())
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&slot);
	const auto writePunctuator = [&](std::int32_t punctuator, std::u16string_view attribute) {
		if (punctuator != UndefinedPunctuator)
			WriteNumberedObject(log, dictionary, Punctuator, punctuator, attribute);
	};
	log.OpenNode(name);
	// The descriptions of a side share one node, so the same attribute names come again for each
	// of them. An undefined punctuator is left out, but its status is written all the same.
	for (const CSlotPunctuators& description : slot.GetPunctuators(side)) {
		writePunctuator(description.GetLeftPunctuator(), u"LeftPunctuator");
		log.AddStringAttribute(u"LeftStatus", GetEnumeratorName(statusNames, description.GetLeftStatus()));
		writePunctuator(description.GetRightPunctuator(), u"RightPunctuator");
		log.AddStringAttribute(u"RightStatus", GetEnumeratorName(statusNames, description.GetRightStatus()));
		log.AddStringAttribute(u"DescriptionQuality", FixedPointToString(description.GetQuality()));
		WriteGrammarValueExpression(log, description.GetParentExpression(), u"ParentGrammarValue");
		WriteGrammarValueExpression(log, description.GetChildExpression(), u"ChildGrammarValue");
		writeStatistics(log, slot, side, description);
		AddFlagAttribute(log, u"ShouldUseInSynthesis", description.ShouldUseInSynthesis());
	}
	log.CloseNode();
}

// Instances, with all that holds for their slot.

static constexpr std::pair<TSurfaceSlotType, std::u16string_view> surfaceSlotTypeNames[] = {
	{TSurfaceSlotType::Grammar, u"Grammar"},     {TSurfaceSlotType::Lexical, u"Lexical"},
	{TSurfaceSlotType::Idiomatic, u"Idiomatic"}, {TSurfaceSlotType::MovementResult, u"MovementResult"},
	{TSurfaceSlotType::Core, u"Core"},
};

static void writeSlot(CXmlLog& log, const CSurfaceSlot& slot)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&slot);
	WriteSurfaceSlotClass(log, dictionary, slot.GetClassIndex());
	log.AddStringAttribute(u"Type", GetEnumeratorName(surfaceSlotTypeNames, slot.GetType()));
	if (slot.GetCategory() != UndefinedGrammarCategory)
		WriteGrammarCategoryAttribute(log, dictionary, slot.GetCategory(), u"Category");
	WriteObjectList(log, dictionary, u"CommonAgreementCategoriesInMovement", GrammarCategoryInfo,
	                slot.GetMovementAgreementCategories());
	AddFlagAttribute(log, u"CanBeCommonInConjunction", slot.CanBeCommonInConjunction());
	WriteBitSetAttribute(log, slot.GetConjunctableSlots().Words(), u"CanBeConjunctedWith");
	WriteBitSetAttribute(log, slot.GetConjunctionRules().Words(), u"ConjunctionRules");
	AddFlagAttribute(log, u"AllowsMultipleFilling", slot.AllowsMultipleFilling());
}

void WriteSurfaceSlot(CXmlLog& log, const CSurfaceSlotInstance* instance, std::optional<std::u16string_view> title)
{
	// Null has to be ruled out before the node is opened. When OpenObjectNode returns false, the
	// closing call at the end must be skipped too.
	if (instance == nullptr || !OpenObjectNode(log, instance, u"SurfaceSlot", title))
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(instance);
	const CSurfaceSlot& slot = instance->GetSlot();
	WriteSurfaceSlotInstanceTarvikLink(log, instance);
	WriteSurfaceSlotTarvikLink(log, &slot);
	WriteSurfaceSlotAttributeByIndex(log, dictionary, instance->GetSlotNumber(), u"SlotName");
	writeSlot(log, slot);
	if (instance->IsEmergencySlot())
		AddFlagAttribute(log, u"IsEmergencySlot", true);
	if (slot.IsOfInternalClass())
		AddFlagAttribute(log, u"IsInternal", true);
	// Needs no test for a slot without an invariant, since the function returns on null.
	WriteSurfaceSlotInvariant(log, slot.GetInvariant());

	if (instance->GetRequiredClass() != UndefinedClass)
		WriteLexicalClassAttribute(log, dictionary, instance->GetRequiredClass(), u"RequiresLexicalClass");
	WriteGrammarValueExpression(log, instance->GetFillerExpression(), u"FillerGrammarValue");
	WriteSlotPunctuators(log, slot, CSurfaceSlot::TSide::Left, u"LeftPunctuators");
	WriteSlotPunctuators(log, slot, CSurfaceSlot::TSide::Right, u"RightPunctuators");
	WriteCheckDescendantRule(log, slot.GetCheckDescendantRule());
	WriteSlotControlRule(log, slot.GetControlRule());
	WriteSlotControlRule(log, slot.GetControlForEllipsisRule(), u"ControlForEllipsisRule");
	WriteAgreementRule(log, slot.GetAgreementRule());
	WriteRequiredFillingRule(log, slot.GetRequiredFillingRule());
	WriteBitSetAttribute(log, slot.GetLinearOrderVariables().Words(), u"LinearOrderVariables");
	CloseObjectNode(log, instance);
}

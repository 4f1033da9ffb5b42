/*
 * Lists what the dictionary lets stand around a word of a given meaning. PrintParadigms finds the
 * paradigms of the class and goes down through their levels to the forms, and printForm writes a
 * form with its slots. The helpers return an empty string where there is nothing to say, so lines
 * are put together without further tests.
 */
#include "Paradigms.h"

#include "base/Base.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/SemanticClass.h"

#include <iostream>

std::string NameOf(const void* object) { return Utf8Str(GetDebugInfoOf(object).Name()); }

namespace {

std::string join(const std::vector<std::string>& parts, std::string_view separator)
{
	std::string text;
	// No separator is added while the text is still empty, so the first part has none before it.
	for (const std::string& part : parts)
		(text += text.empty() ? "" : separator) += part;
	return text;
}

std::string conditionOf(const CGrammarValueExpression* expression)
{
	return expression != nullptr ? " (" + Utf8Str(expression->ToText()) + ")" : "";
}

// What a filler of the slot means for the word.
std::string rolesOf(const CSyntForm& form, int slot)
{
	std::vector<std::string> roles;
	for (const CDiathesisRelation& relation : form.GetDiatheses()) {
		// The surface slots of a relation are a bit mask: 6, binary 110, stands for slots 1 and 2.
		// For slot 2 the shift leaves 1, for slot 0 it leaves 6, whose lowest bit is 0.
		if ((relation.GetSurfaceSlots() >> slot & 1) != 0)
			roles.push_back(NameOf(&CSemanticSlotInfo::Get(&form, relation.GetSemanticSlot())));
	}
	// Roles named by the slot itself follow those from the diatheses; one that is in both is
	// listed twice.
	for (const std::uint16_t semanticSlot : form.GetSurfaceSlots()[slot]->GetSlot().GetSemanticSlots())
		roles.push_back(NameOf(&CSemanticSlotInfo::Get(&form, semanticSlot)));
	return roles.empty() ? "" : ": " + join(roles, ", ");
}

void printForm(const CSyntForm& form)
{
	std::cout << "\t\t\t\t" << NameOf(&form) << conditionOf(form.GetRequiredExpression()) << "\n";
	const CObjectList<CSurfaceSlotInstance>& slots = form.GetSurfaceSlots();
	for (int i = 0; i < slots.Count(); ++i) {
		// The index is needed beside the slot, since rolesOf tests the bit with that number.
		const CSurfaceSlotInstance& slot = *slots[i];
		std::cout << "\t\t\t\t\t" << NameOf(&slot) << rolesOf(form, i) << conditionOf(slot.GetFillerExpression());
		if (slot.GetRequiredClass() != UndefinedClass)
			std::cout << ", only " << NameOf(CSemanticDictionary::Of(&slot).GetClass(slot.GetRequiredClass()));
		std::cout << "\n";
	}
}

} // namespace

void PrintParadigms(const CSemanticClass& meaning)
{
	CArray<const CSyntParadigm*> paradigms;
	CArray<const CSyntParadigmLevel*> levels;
	CSyntParadigm::FindParadigmsForClass(meaning, nullptr, {}, paradigms);
	for (const CSyntParadigm* const paradigm : paradigms) {
		std::cout << "\t\t\t" << NameOf(paradigm) << "\n";
		paradigm->CollectLevels(meaning, levels);
		for (const CSyntParadigmLevel* const level : levels) {
			for (const CSyntForm* const form : *level)
				printForm(*form);
		}
	}
}

#pragma once

#include "base/Containers.h"
#include "dictionary/forms/SyntParadigm.h"

#include <ranges>

// What a generic model keeps of a level of its paradigm: the forms that its words can still take. Sets of classes are
// sets of indexes into the classes of the model's family.

// A diathesis of a form and the classes that have it.
struct CGenericDiathesisVariant {
	const CDiathesisRelation* Relation;
	CDynamicBitSet Classes;
};

// A syntactic form and the classes that can take it.
struct CGenericSyntFormVariant {
	const CSyntForm* Form;
	CDynamicBitSet Classes;
	CArray<CGenericDiathesisVariant> Diatheses; // in the order of the form
	CSurfaceSlotTypes SlotTypes;                // of the slots that the form opens

	// Those by which one of the form's slots expresses a semantic slot in analysis.
	auto GetDiathesesOf(const CSurfaceSlotInstance& instance) const
	{
		const auto& instances = Form->GetSurfaceSlots();
		const auto position = std::ranges::distance(instances.begin(), std::ranges::find(instances, &instance));
		return std::views::filter(Diatheses, [position](const CGenericDiathesisVariant& diathesis) {
			const std::uint32_t positions = diathesis.Relation->GetSurfaceSlots();
			return diathesis.Relation->GetStage() != CDiathesisRelation::TStage::Synthesis &&
			       HasNumber({&positions, 1}, static_cast<int>(position));
		});
	}

	// Whether the two narrow every grammar value alike.
	bool HasSameConditions(const CGenericSyntFormVariant& other) const;
};

// The forms for one grammatical category; a word takes exactly one of them.
struct CGenericParadigmLevel {
	CArray<CGenericSyntFormVariant> Forms; // those with the same required expression stand together
	int FirstFormIndex = 0;                // the forms of all levels of a model are numbered through
	bool HasQuality = true;                // some form has a quality other than 0
	bool HasDescendantRule = true;
	bool IsGrammemeDetermined = false; // its grammeme says all that a form asks for
	CSurfaceSlotTypes SlotTypeMask;    // of the slots that the forms open

	int FormCount() const { return static_cast<int>(Forms.size()); }
	TGrammarCategory GetCategory() const
	{
		return Forms.empty() ? UndefinedGrammarCategory : Forms.front().Form->GetCategory();
	}
};

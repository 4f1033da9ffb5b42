/*
 * Translates between the dictionary tool's identifiers and the numbers or object identifiers that
 * the engine uses. Most kinds of object have two keyed hash tables in the main header, one for
 * each direction, and a public method only picks the table and the width of the number. The
 * private templates find and get do the look-ups, through keyedTable. All of them read the header
 * pointer, which starts as null and has to be set before the first call.
 */
#pragma once

#include "dictionary/file/HashTables.h"
#include "dictionary/file/MainHeader.h"

// The dictionary tool's identifiers survive recompilation; archives and settings name objects by them. A Find… tells
// whether the identifier is known, and gives the undefined number if not. A Get… gives -1 for an object without
// identifier.
class CTarvikIds {
public:
	// The slot is written in either case: an unknown identifier leaves 0xFFFF in it, which is
	// UndefinedSemanticSlot.
	bool FindSemanticSlotByTarvikId(std::int32_t id, std::uint16_t& slot) const
	{
		return find(header->SemanticSlotsByTarvikId, id, slot);
	}
	std::int32_t GetSemanticSlotTarvikId(std::uint16_t slot) const { return get(header->SemanticSlotTarvikIds, slot); }

	bool FindSurfaceSlotByTarvikId(std::int32_t id, std::uint16_t& slot) const
	{
		return find(header->SurfaceSlotsByTarvikId, id, slot);
	}
	std::int32_t GetSurfaceSlotTarvikId(std::uint16_t slot) const { return get(header->SurfaceSlotTarvikIds, slot); }

	// TSemanteme, TGrammeme and TGrammarCategory are one and the same 16-bit type, so the compiler
	// does not notice when a number of one kind goes to the method of another.
	bool FindSemantemeByTarvikId(std::int32_t id, TSemanteme& semanteme) const
	{
		return find(header->SemantemesByTarvikId, id, semanteme);
	}
	std::int32_t GetSemantemeTarvikId(TSemanteme semanteme) const { return get(header->SemantemeTarvikIds, semanteme); }

	bool FindPragmaticClassByTarvikId(std::int32_t id, std::uint16_t& number) const
	{
		return find(header->PragmaticClassesByTarvikId, id, number);
	}
	std::int32_t GetPragmaticClassTarvikId(std::uint16_t number) const
	{
		return get(header->PragmaticClassTarvikIds, number);
	}

	bool FindSyntParadigmByTarvikId(std::int32_t id, std::uint16_t& paradigm) const
	{
		return find(header->SyntParadigmsByTarvikId, id, paradigm);
	}
	std::int32_t GetSyntParadigmTarvikId(std::uint16_t paradigm) const
	{
		return get(header->SyntParadigmTarvikIds, paradigm);
	}

	bool FindGrammemeByTarvikId(std::int32_t id, TGrammeme& grammeme) const
	{
		return find(header->GrammemesByTarvikId, id, grammeme);
	}
	std::int32_t GetGrammemeTarvikId(TGrammeme grammeme) const { return get(header->GrammemeTarvikIds, grammeme); }

	bool FindGrammarCategoryByTarvikId(std::int32_t id, TGrammarCategory& category) const
	{
		return find(header->CategoriesByTarvikId, id, category);
	}
	std::int32_t GetGrammarCategoryTarvikId(TGrammarCategory category) const
	{
		return get(header->CategoryTarvikIds, category);
	}

	// Punctuators have 32-bit numbers, so an unknown identifier gives -1, UndefinedPunctuator, and
	// not 0xFFFF.
	bool FindPunctuatorByTarvikId(std::int32_t id, std::int32_t& punctuator) const
	{
		return find(header->PunctuatorsByTarvikId, id, punctuator);
	}
	std::int32_t GetPunctuatorTarvikId(std::int32_t punctuator) const
	{
		return get(header->PunctuatorTarvikIds, punctuator);
	}

	bool FindBracketedConstructionByTarvikId(std::int32_t id, std::int32_t& construction) const
	{
		return find(header->BracketedConstructionsByTarvikId, id, construction);
	}
	std::int32_t GetBracketedConstructionTarvikId(std::int32_t construction) const
	{
		return get(header->BracketedConstructionTarvikIds, construction);
	}

	// The following have no numbers: they are known by their object identifiers.

	bool FindConjunctionRuleByTarvikId(std::int32_t id, TObjectId& rule) const
	{
		// The value found is an object identifier, to be resolved with ResolveObjectId; a miss
		// leaves NoObjectId.
		return find(header->ConjunctionRulesByTarvikId, id, rule);
	}
	// Takes an object identifier and not an address; GetObjectId makes one from the other.
	std::int32_t GetConjunctionRuleTarvikId(TObjectId rule) const
	{
		return get(header->ConjunctionRuleTarvikIds, rule);
	}

	bool FindConjunctionCommonSlotRuleByTarvikId(std::int32_t id, TObjectId& rule) const
	{
		return find(header->ConjunctionCommonSlotRulesByTarvikId, id, rule);
	}
	std::int32_t GetConjunctionCommonSlotRuleTarvikId(TObjectId rule) const
	{
		return get(header->ConjunctionCommonSlotRuleTarvikIds, rule);
	}

	bool FindReferentialControlRuleVariantByTarvikId(std::int32_t id, TObjectId& variant) const
	{
		return find(header->ReferentialControlRuleVariantsByTarvikId, id, variant);
	}
	std::int32_t GetReferentialControlRuleVariantTarvikId(TObjectId variant) const
	{
		return get(header->ReferentialControlRuleVariantTarvikIds, variant);
	}

	bool FindSlotControlRuleVariantByTarvikId(std::int32_t id, TObjectId& variant) const
	{
		return find(header->SlotControlRuleVariantsByTarvikId, id, variant);
	}
	std::int32_t GetSlotControlRuleVariantTarvikId(TObjectId variant) const
	{
		return get(header->SlotControlRuleVariantTarvikIds, variant);
	}

	// Goes one way only: there is no method here that leads from a template back to its
	// identifier.
	bool FindEllipsisTemplateByTarvikId(std::int32_t id, TObjectId& ellipsisTemplate) const
	{
		return find(header->EllipsisTemplatesByTarvikId, id, ellipsisTemplate);
	}

	bool FindCollocationItemTemplateByTarvikId(std::int32_t id, TObjectId& itemTemplate) const // whole ones only
	{
		return find(header->CollocationItemTemplatesByTarvikId, id, itemTemplate);
	}

	bool FindCommunicativeFormByTarvikId(std::int32_t id, TObjectId& form) const
	{
		return find(header->CommunicativeFormsByTarvikId, id, form);
	}
	std::int32_t GetCommunicativeFormTarvikId(TObjectId form) const
	{
		return get(header->CommunicativeFormTarvikIds, form);
	}

	bool FindAgreementRuleVariantByTarvikId(std::int32_t id, TObjectId& variant) const
	{
		return find(header->AgreementRuleVariantsByTarvikId, id, variant);
	}
	std::int32_t GetAgreementRuleVariantTarvikId(TObjectId variant) const
	{
		return get(header->AgreementRuleVariantTarvikIds, variant);
	}

	// Goes the other way only, from the form to its identifier.
	std::int32_t GetSyntFormTarvikId(TObjectId form) const { return get(header->SyntFormTarvikIds, form); }

protected:
	// Belongs to the derived class, which must set it; the methods use it without a test for null.
	const CMainHeader* header = nullptr;

	// Protected and not virtual: the class serves as a base, and objects cannot be deleted through
	// a pointer to it.
	~CTarvikIds() = default;

	const CKeyedHashTable& keyedTable(TObjectId table) const { return header->Table<CKeyedHashTable>(table); }

private:
	// The type of the output decides how a miss looks, because -1 is cast to it: 0xFFFF in 16
	// bits, -1 in 32. These are the undefined numbers of ObjectNumbers.h.
	template <class TNumber>
	bool find(TObjectId table, std::int32_t id, TNumber& number) const
	{
		const CKeyedHashTable::CEntry* entry = keyedTable(table).Find(id);
		number = static_cast<TNumber>(entry != nullptr ? entry->Value : -1);
		// Success is judged by the entry and not by the number, which has been overwritten by now
		// even on a miss.
		return entry != nullptr;
	}
	// A template so that numbers of 16 bits and object identifiers of 32 can share it.
	template <class TNumber>
	std::int32_t get(TObjectId table, TNumber number) const
	{
		return keyedTable(table).GetValue(number);
	}
};

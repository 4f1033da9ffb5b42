#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "dictionary_writer/OrderNotation.h"

namespace DictionaryWriter {

class CDictionary;
struct CSyntParadigmDescription;

// One order in which the children of a word may stand; OrderNotation.h tells how it is written.
//
//   {u"Statement", u"Subject, core, Object, Adverbial"}
//   {u"Inversion", u"Speech!, core, Subject", u"Finite", -512}
//   {u"Free", u"{Subject, Object -300, Adverbial}, core, {Subject -300, Object, Adverbial}"}
struct COrderRuleDescription {
	std::u16string Name;
	std::u16string Order;
	std::u16string Condition = {}; // on the word
	std::int32_t Quality = 0;
};

// The order rules of all paradigms. Those of a paradigm must have a place for each of its slots, but for inner and
// emergency ones, which need none. A paradigm that says nothing about order lets its children stand in any, on the
// sides that their slots allow.
class COrderRules {
public:
	explicit COrderRules(CDictionary& dictionary) : dictionary(dictionary) {}

	// A group for many rules: Define(u"Objects", u"(IndirectObject, Object)"). It may use earlier ones.
	void Define(std::u16string name, std::u16string_view term);

	// For statistics about a rule. The paradigm may be described later.
	CLabel Rule(std::u16string_view paradigm, std::u16string_view rule);

	// The numbers of the defined groups that can hold a slot.
	std::vector<std::uint16_t> GroupsWithSlot(std::uint16_t slot) const;

	// The rules of a paradigm whose words have values of these categories; none if it has nothing to order.
	CLabel AddRulesOf(const CSyntParadigmDescription& paradigm, std::span<const TGrammarCategory> categories);

	void Write();

private:
	using TSide = CSurfaceSlot::TSide;
	using TSlots = std::set<std::uint16_t>;

	struct CGroup {
		std::u16string Name;
		COrderTerm Term;
	};
	struct CRule {
		CLabel Record;
		bool IsWritten = false;
	};
	// What the rules of one paradigm are written against.
	struct CParadigmSlots {
		TSlots Own;
		TSlots WithThoseOfClasses;
		TSlots Placed;
	};

	CDictionary& dictionary;
	std::vector<CGroup> groups;
	std::map<std::u16string, CRule> rules; // by "paradigm/rule"
	std::vector<std::pair<std::int32_t, CLabel>> ruleIds;
	std::map<TGrammarCategory, TSlots> placedByCategory; // by the paradigms that have it

	CRule& ruleCalled(const std::u16string& name);
	std::optional<int> findGroup(std::u16string_view name) const;
	TSlots slotsOf(const COrderTerm& term) const;
	CParadigmSlots slotsOf(const CSyntParadigmDescription& paradigm,
	                       std::span<const TGrammarCategory> categories) const;

	CLabel addRule(const std::u16string& name, const COrderRuleDescription& rule, const COrderPlaces& places,
	               CParadigmSlots& slots);
	TSlots checkSide(const std::u16string& rule, const std::vector<COrderPlace>& places, TSide side,
	                 const TSlots& available) const;
	CLabel addSide(const std::u16string& rule, const std::vector<COrderPlace>& places, TSide side);
	TGrammeme positionGrammeme(const COrderPlace& place, TSide side) const;
	CLabel addElementFor(const COrderTerm& term);
	CLabel addElement(COrderElement::TKind kind, std::span<const COrderTerm> members);
	CLabel addSlotSet(const TSlots& slots);
	void checkLevelsOfClasses() const;
};

} // namespace DictionaryWriter

#pragma once

#include "dictionary/forms/OrderRule.h"

#include <string>
#include <vector>

namespace DictionaryWriter {

// Word order as a grammar book has it: the places from left to right, "core" for the word itself.
//
//   Subject, core, Object, Adverbial
//
// A place may stay empty, and takes as many children as its slot does. In place of a slot may stand:
//   {Object, Adverbial}      any of these, in any order
//   (Object | Predicative)   one of these
//   (Object, Adverbial)      any of these, in this order
//   (Object + Adverbial)     all of these, in this order, or none
//   Circumstances            a group that was defined under this name
// Behind any of them, in this order:
//   Object[Pronoun]          only children that satisfy the condition
//   Object if[Passive]       only where the word itself does
//   Object -300              is less good here, by so many units for each child
// And behind a whole place:
//   Subject!                 must be filled, or the rule doesn't hold
//   Subject as Topic         gives its children this grammeme of the category of order positions

// A name, or a group of further terms.
struct COrderTerm {
	std::u16string Name;
	COrderElement::TKind Kind = COrderElement::TKind::OrderedSelection;
	std::vector<COrderTerm> Members;

	std::u16string ChildCondition;
	std::u16string ParentCondition;
	std::int32_t Weight = 0;
};

struct COrderPlace {
	COrderTerm Term;
	bool IsObligatory = false;
	std::u16string Position;
};

struct COrderPlaces {
	std::vector<COrderPlace> Left;
	std::vector<COrderPlace> Right;
};

// These refuse what is not in the notation.
COrderPlaces ParseOrder(std::u16string_view text);
COrderTerm ParseOrderTerm(std::u16string_view text);

} // namespace DictionaryWriter

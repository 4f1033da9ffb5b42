#pragma once

#include "dictionary/rules/RuleStream.h"

class CCollocationItem;
class CConstituent;

// Why a production whose condition held could not be carried through.
enum class TRuleFailure : std::int32_t {
	NoGrammarValue = 0,
	CategoryNotInValue = 1,
	NothingLeftOfCategory = 2,
	SlotNotAllowed = 3,
	NoSlotLeft = 4,
	OwnAncestor = 5,
	ModelAlreadyChosen = 6,
	SelfLink = 8,
	NoFinalController = 9,
	UnorderedClassSources = 10,
	SeveralFinalControllers = 11,
	SelfConjunction = 12,
	ConjunctsNotSiblings = 13,
	ChainPartlyRemoved = 14,
	ChainBroken = 15,
	ChainForks = 16,
	NoParent = 17,
	NoLinkToDelete = 18,
	UnorderedCopies = 19,
	NotOneChain = 20,
	NewNodeWithoutClass = 22,
	ModificationNotAllowed = 23,
	RefusedByChecker = 24,
	Unknown = 25,
};

// Ends a production, whose changes are then undone. It is no error, and never leaves the interpreter.
struct CInterpreterException {
	TRuleFailure Code = TRuleFailure::Unknown;
	const CConstituent* Constituent = nullptr;
	const CConstituent* SecondConstituent = nullptr;
	TGrammarCategory Category = UndefinedGrammarCategory;
	std::uint16_t Slot = UndefinedSemanticSlot;
	const CSemanticClass* Class = nullptr;
	const CCollocationItem* CheckerItem = nullptr;
	CRuleStream::TPosition Item = nullptr; // that failed

	TRuleItemKind GetKind() const { return Item != nullptr ? CRuleStream::KindAt(Item) : TRuleItemKind::Undefined; }
};

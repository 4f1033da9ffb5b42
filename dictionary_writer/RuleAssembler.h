#pragma once

#include "base/Base.h"
#include "dictionary/file/ObjectTypes.h"
#include "dictionary/rules/RuleItems.h"

#include <functional>

namespace DictionaryWriter {
class CDictionary;
}

// Transformation rules, written as nested calls: a production is a condition from RuleConditions.h and an action from
// RuleActions.h. Several conditions in braces must all hold, several actions run in their order; empty braces always
// hold and do nothing. CTransformationRules::Body puts a rule into a dictionary.
namespace DictionaryWriter::Rules {

// Stands for nodes of the tree. A rule's own variables are just their names: "verb".
struct CVariable {
	std::string_view Name;
	int Number = 0; // of one without a name

	constexpr CVariable(const char* name) : Name(name) {}
	constexpr explicit CVariable(int number) : Number(number) {}
};
inline constexpr CVariable This(ThisRuleVariable);
inline constexpr CVariable Current(CurrentRuleVariable);
inline constexpr CVariable NoVariable(NoRuleVariable);

class CAssembly;

// A piece of an item. Names in it are looked up when the dictionary is written.
class COperand {
public:
	using TWords = std::vector<std::int32_t>;
	using TWrite = std::function<void(CAssembly&)>;

	explicit COperand(TWrite write) : write(std::move(write)) {}
	// A variable that the item only reads; some other item must bind it.
	COperand(CVariable variable);
	COperand(TRuleFunction function);

	static COperand Item(TRuleItemKind kind, std::vector<COperand> operands);
	static COperand Sequence(TRuleItemKind kind, std::vector<COperand> members);

	static COperand Bound(CVariable variable); // the item finds its nodes
	static COperand Word(std::int32_t word);
	static COperand Unread() { return Word(0); }
	static COperand Text(std::u16string_view text);
	// For whatever has no function of its own here.
	static COperand Words(std::function<TWords(const CDictionary&)> find);

	static COperand Class(std::u16string_view name);
	static COperand Grammeme(std::u16string_view name);
	static COperand GrammarCategory(std::u16string_view name);
	// Of one category: its number, then their mask.
	static COperand CategoryAndMask(std::vector<std::u16string> grammemes);
	static COperand Semanteme(std::u16string_view name);
	static COperand SemantemeCategory(std::u16string_view name);
	static COperand SemanticSlot(std::u16string_view name); // the undefined one for no name
	static COperand SemanticSlotClass(std::u16string_view name);
	static COperand SurfaceSlot(std::u16string_view name); // likewise
	static COperand SurfaceSlotClass(std::u16string_view name);
	// In the dictionary of another language, by the identifier that it keeps when that is written anew.
	static COperand ForeignObject(TDictionaryObjectType type, std::u16string_view name);

	void WriteTo(CAssembly& assembly) const { write(assembly); }

private:
	TWrite write;
};

// An item of one family, so that the compiler refuses it in the place of another.
template <class TItem, TRuleItemKind SequenceKind>
class CItemOf : public COperand {
public:
	CItemOf() : COperand(Sequence(SequenceKind, {})) {}
	CItemOf(std::initializer_list<TItem> members) : COperand(Sequence(SequenceKind, {members.begin(), members.end()}))
	{
	}
	explicit CItemOf(TRuleItemKind kind, std::vector<COperand> operands) : COperand(Item(kind, std::move(operands))) {}
	explicit CItemOf(const COperand& item) : COperand(item) {}
};

class CCondition : public CItemOf<CCondition, TRuleItemKind::CheckAnd> {
public:
	using CItemOf::CItemOf;
};
class CAction : public CItemOf<CAction, TRuleItemKind::ProcessSequence> {
public:
	using CItemOf::CItemOf;
};

class CRule : public COperand {
public:
	TRuleItemKind Kind() const { return kind; }

private:
	friend CRule Production(const CCondition&, const CAction&);
	friend CRule FirstOf(const std::vector<CRule>&);
	friend CRule Provided(const CCondition&, const CRule&);

	TRuleItemKind kind;

	CRule(TRuleItemKind kind, const COperand& item) : COperand(item), kind(kind) {}
};

CRule Production(const CCondition& condition, const CAction& action);
// Only the first whose condition holds is tried.
CRule FirstOf(const std::vector<CRule>& alternatives);
// The rule sees the variables of the precondition.
CRule Provided(const CCondition& precondition, const CRule& rule);

// Variables are numbered as they first appear. Refuses a name that the dictionary lacks and a variable that is never
// bound.
std::vector<std::int32_t> Assemble(const COperand& item, const CDictionary& dictionary);

} // namespace DictionaryWriter::Rules

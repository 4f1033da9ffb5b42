/*
 * Turns the nested operands of a rule into one flat list of 32-bit words. An operand is a closure
 * that appends its words to a CAssembly, so a rule can be put together first and most of its names
 * looked up when Assemble runs with a dictionary. The assembly also numbers the named variables
 * and notes which of them are bound; this is checked at the end, when all words are written.
 * Productions translate their condition ahead of the rest, because its words decide how the item
 * is built.
 */
#include "dictionary_writer/RuleAssembler.h"

#include "dictionary_writer/Dictionary.h"
#include "dictionary_writer/RuleMoves.h"

namespace DictionaryWriter::Rules {

// One rule on its way to words.
class CAssembly {
public:
	const CDictionary& Dictionary;
	COperand::TWords Words;

	explicit CAssembly(const CDictionary& dictionary) : Dictionary(dictionary) {}

	// Without adding it.
	COperand::TWords Translate(const COperand& operand)
	{
		// The words so far are set aside and put back afterwards. The variables are not, so those
		// numbered here keep their numbers when the translated words are inserted later.
		COperand::TWords before = std::exchange(Words, {});
		operand.WriteTo(*this);
		return std::exchange(Words, std::move(before));
	}

	// A variable's number is its place by first appearance, from 1: x, y, x gives 1, 2, 1. One
	// bound appearance is enough, before or after the plain uses.
	void AddVariable(const std::string& name, bool isBound)
	{
		auto variable = std::ranges::find(variables, name, &CNamedVariable::Name);
		if (variable == variables.end())
			variable = variables.insert(variables.end(), {name});
		variable->IsBound |= isBound;
		Words.push_back(static_cast<std::int32_t>(variable - variables.begin()) + 1);
	}
	// Makes sense only after the whole rule is written, since a later operand may still bind a
	// variable or add one.
	void CheckVariables() const
	{
		Verify(variables.size() <= MaxRuleVariable, "a rule has too many variables");
		for (const CNamedVariable& variable : variables)
			Verify(variable.IsBound, "no condition of its rule binds the variable " + variable.Name);
	}

private:
	struct CNamedVariable {
		std::string Name;
		bool IsBound = false;
	};
	std::vector<CNamedVariable> variables;
};

namespace {

COperand variableOperand(CVariable variable, bool isBound)
{
	// Variables without a name have a fixed number. They take no place in the list and are not
	// checked for a binding.
	if (variable.Name.empty())
		return COperand::Word(variable.Number);
	return COperand(
		[name = std::string(variable.Name), isBound](CAssembly& assembly) { assembly.AddVariable(name, isBound); });
}

// The number that a chapter of the dictionary has for a name.
template <class TChapter, class TFind>
COperand namedOperand(std::u16string_view name, TChapter CDictionary::*chapter, TFind find)
{
	// The closure may outlive the view, so it keeps a copy of the name. With std::invoke, find may
	// be a member function of the chapter or a free function that takes the chapter, like
	// findClassOfRule.
	return COperand::Words([name = std::u16string(name), chapter, find](const CDictionary& dictionary) {
		return COperand::TWords{std::invoke(find, dictionary.*chapter, name)};
	});
}

// The name must belong to exactly one class. The search also leaves a mark on the class, and on
// the parent of a lexical one, so the marks are complete only when all rules that name classes
// have been assembled.
std::int32_t findClassOfRule(const CClasses& classes, const std::u16string& name)
{
	Verify(std::ranges::count(classes.All(), name, &CClassDescription::Name) == 1,
	       "no class, or more than one, is called " + Utf8Str(name));
	const CClassDescription& found = *std::ranges::find(classes.All(), name, &CClassDescription::Name);
	found.IsNamedByRule = true;
	if (found.Type == CClassDescription::TType::Lexical)
		found.Parent->IsNamedByRule = true;
	return found.Number;
}

// The outermost item of a condition can't try several nodes, but a member of a sequence can.
COperand asWholeCondition(const CCondition& condition)
{
	return COperand::Sequence(TRuleItemKind::CheckAnd, {condition});
}

// Behind a precondition, the actions begin at the rule's own node, wherever that has left the current one.
void writeProduction(CAssembly& assembly, const COperand::TWords& condition, const CAction& action)
{
	// Judged by the translated words, which is why the condition comes in that form and not as an
	// operand.
	const TActionsBegin begin = FindBeginOfActions(condition);
	Verify(begin != TActionsBegin::Astray,
	       "the actions may go astray, as one Raise is meant to move them, and others only look at a head: look with "
	       "CheckNot(Raise(CheckNot(...))), or in the precondition of Provided");
	const bool needsPrecondition = begin == TActionsBegin::AstrayFromOwnNode;
	// Refers to the condition without copying it, so this operand must not outlive the call.
	const COperand written = COperand::Words([&](const CDictionary&) { return condition; });
	// Gives either Production(condition, action) or PreconditionedProductions(condition,
	// Production(empty condition, action)).
	const COperand production =
		COperand::Item(TRuleItemKind::Production, {needsPrecondition ? CCondition() : written, action});
	(needsPrecondition ? COperand::Item(TRuleItemKind::PreconditionedProductions, {written, production}) : production)
		.WriteTo(assembly);
}

} // namespace

// A plain use; only Bound marks a variable as bound.
COperand::COperand(CVariable variable) : COperand(variableOperand(variable, false)) {}

COperand::COperand(TRuleFunction function) : COperand(Word(static_cast<std::int32_t>(function))) {}

// An item is its kind, the length of its operands in bytes, and the operands. The length leaves
// out these first two words but includes those of nested items: an item that holds just an empty
// one is kind, 8, inner kind, 0.
COperand COperand::Item(TRuleItemKind kind, std::vector<COperand> operands)
{
	return COperand([kind, operands = std::move(operands)](CAssembly& assembly) {
		TWords& words = assembly.Words;
		words.insert(words.end(), {static_cast<std::int32_t>(kind), 0});
		const std::size_t begin = words.size();
		for (const COperand& operand : operands)
			operand.WriteTo(assembly);
		// The length is known only now. The place is kept as an index because the vector may have
		// moved while it grew.
		words[begin - 1] = static_cast<std::int32_t>(4 * (words.size() - begin));
	});
}

// The members are followed by an empty NOP item as their end, so no count is written. Without
// members the NOP stands alone.
COperand COperand::Sequence(TRuleItemKind kind, std::vector<COperand> members)
{
	members.push_back(Item(TRuleItemKind::NOP, {}));
	return Item(kind, std::move(members));
}

COperand COperand::Bound(CVariable variable) { return variableOperand(variable, true); }

COperand COperand::Word(std::int32_t word)
{
	return COperand([word](CAssembly& assembly) { assembly.Words.push_back(word); });
}

// Packs two characters into a word and leaves at least one zero character behind them: three
// characters take two words, four take three, and an empty text takes one zero word.
COperand COperand::Text(std::u16string_view text)
{
	TWords words(text.size() / 2 + 1);
	std::ranges::copy(std::as_bytes(std::span(text)), std::as_writable_bytes(std::span(words)).begin());
	return Words([words](const CDictionary&) { return words; });
}

// The function runs at assembly, and what it returns is appended as it is, with no length.
COperand COperand::Words(std::function<TWords(const CDictionary&)> find)
{
	return COperand([find = std::move(find)](CAssembly& assembly) {
		std::ranges::copy(find(assembly.Dictionary), std::back_inserter(assembly.Words));
	});
}

// Assembling this operand also marks the class as named by a rule.
COperand COperand::Class(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::Classes, findClassOfRule);
}

COperand COperand::Grammeme(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::Grammar, &CGrammar::Grammeme);
}

COperand COperand::GrammarCategory(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::Grammar, &CGrammar::Category);
}

// Writes the category and then one bit for each of its grammemes. With 40 grammemes the mask has
// two words, and the grammeme 35 places after the first sets bit 3 of the second. No length is
// written, as it follows from the category.
COperand COperand::CategoryAndMask(std::vector<std::u16string> grammemes)
{
	Verify(!grammemes.empty(), "a mask without grammemes has no category");
	return Words([grammemes = std::move(grammemes)](const CDictionary& dictionary) {
		const CGrammar& grammar = dictionary.Grammar;
		const TGrammarCategory category = grammar.CategoryOf(grammar.Grammeme(grammemes.front()));
		TWords words((grammar.GrammemeCount(category) + 31) / 32);
		for (const std::u16string& name : grammemes) {
			const TGrammeme grammeme = grammar.Grammeme(name);
			Verify(grammar.CategoryOf(grammeme) == category, "of another category than the first: " + Utf8Str(name));
			const int bit = grammeme - grammar.FirstGrammeme(category);
			words[bit / 32] |= static_cast<std::int32_t>(1u << bit % 32);
		}
		// Put in front only after the bits are set, so that bit / 32 counts from the start of the
		// mask.
		words.insert(words.begin(), category);
		return words;
	});
}

COperand COperand::Semanteme(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::Semantemes, &CSemantemes::Semanteme);
}

COperand COperand::SemantemeCategory(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::Semantemes, &CSemantemes::Category);
}

// An empty name stands for no slot and needs no dictionary.
COperand COperand::SemanticSlot(std::u16string_view name)
{
	return name.empty() ? Word(UndefinedSemanticSlot)
	                    : namedOperand(name, &CDictionary::SemanticSlots, &CSemanticSlots::Slot);
}

COperand COperand::SemanticSlotClass(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::SemanticSlots, &CSemanticSlots::SlotClass);
}

COperand COperand::SurfaceSlot(std::u16string_view name)
{
	return name.empty() ? Word(UndefinedSurfaceSlot)
	                    : namedOperand(name, &CDictionary::SurfaceSlots, &CSurfaceSlots::Slot);
}

COperand COperand::SurfaceSlotClass(std::u16string_view name)
{
	return namedOperand(name, &CDictionary::SurfaceSlots, &CSurfaceSlots::SlotClass);
}

// Unlike the names above, this one becomes an id at once, from type and name alone, since an
// assembly knows just one dictionary.
COperand COperand::ForeignObject(TDictionaryObjectType type, std::u16string_view name)
{
	return Word(CDebugInformation::IdOfName(type, name));
}

// The condition is translated before the action is written, so its variables get the lower
// numbers.
CRule Production(const CCondition& condition, const CAction& action)
{
	return {TRuleItemKind::Production, COperand([whole = asWholeCondition(condition), action](CAssembly& assembly) {
				writeProduction(assembly, assembly.Translate(whole), action);
			})};
}

CRule FirstOf(const std::vector<CRule>& alternatives)
{
	constexpr auto Kind = TRuleItemKind::ProductionSequence;
	// Only direct members are checked: a FirstOf inside Provided has another kind and passes.
	Verify(std::ranges::count(alternatives, Kind, &CRule::Kind) == 0, "FirstOf stands directly in another");
	return {Kind, COperand::Sequence(Kind, {alternatives.begin(), alternatives.end()})};
}

// The precondition is wrapped like the condition of a production, but FindBeginOfActions is not
// asked about it.
CRule Provided(const CCondition& precondition, const CRule& rule)
{
	constexpr auto Kind = TRuleItemKind::PreconditionedProductions;
	return {Kind, COperand::Item(Kind, {asWholeCondition(precondition), rule})};
}

// Each call has its own CAssembly, so variables of one name in separately assembled rules have
// nothing to do with each other.
std::vector<std::int32_t> Assemble(const COperand& item, const CDictionary& dictionary)
{
	CAssembly assembly(dictionary);
	item.WriteTo(assembly);
	assembly.CheckVariables();
	return std::move(assembly.Words);
}

} // namespace DictionaryWriter::Rules

#include "semantics/rules/RuleDemands.h"

#include "dictionary/rules/CompiledRules.h"
#include "dictionary/rules/RuleStream.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/rules/AttributeChecker.h"
#include "semantics/structure/Constituent.h"

// Finds out what a rule can be found by.
class CRuleDemands::CReader {
public:
	using CAlternatives = CShortArray<CDemand, 8>; // one must be met; none if the rule may be for any node

	explicit CReader(const void* ruleBody) : stream(ruleBody) {}

	CAlternatives ReadRule()
	{
		const CRuleStream::CItem rule(stream);
		switch (rule.Kind()) {
		case TRuleItemKind::ProductionSequence:
			return readAlternatives(&CReader::ReadRule);
		case TRuleItemKind::Production:
		case TRuleItemKind::PreconditionedProductions:
			return readCondition();
		default:
			return {};
		}
	}

	// The value that the only production of a rule asks for in any case, by a condition of this kind.
	std::uint16_t ReadValueOfRule(TRuleItemKind kind)
	{
		const CRuleStream::CItem rule(stream);
		return rule.Kind() == TRuleItemKind::ProductionSequence ? AnyValue : readValue(kind);
	}

private:
	CRuleStream stream;

	std::uint16_t readValue(TRuleItemKind kind)
	{
		const CRuleStream::CItem condition(stream);
		if (condition.Kind() == kind)
			return kind == TRuleItemKind::CheckGrammeme ? stream.ReadGrammeme() : stream.ReadSemanteme();
		std::uint16_t value = AnyValue;
		if (condition.Kind() == TRuleItemKind::CheckAnd) {
			while (value == AnyValue && !stream.IsAtSequenceEnd())
				value = readValue(kind);
		}
		return value;
	}

	static CAlternatives only(TTrait trait, int number)
	{
		CAlternatives single;
		single.push_back({trait, number});
		return single;
	}

	CAlternatives readCondition()
	{
		const CRuleStream::CItem condition(stream);
		switch (condition.Kind()) {
		case TRuleItemKind::CheckAnd:
			return readMostTelling();
		case TRuleItemKind::CheckOr:
			return readAlternatives(&CReader::readCondition);
		case TRuleItemKind::CheckSemanticClass: {
			const int number = stream.ReadWord();
			return number == UndefinedClass ? CAlternatives() : only(TTrait::Class, number);
		}
		case TRuleItemKind::CheckSurfaceSlot:
			return only(TTrait::SurfaceSlot, stream.ReadSurfaceSlot());
		case TRuleItemKind::CheckSlot:
			return only(TTrait::SemanticSlot, stream.ReadSemanticSlot());
		case TRuleItemKind::CheckChild:
			return readChild();
		default:
			return {};
		}
	}

	CAlternatives readChild()
	{
		const bool isOptional = stream.ReadWord() == 1;
		if (isOptional)
			return {};
		stream.ReadVariable();
		CAlternatives ofChild = readCondition();
		const auto isClass = [](const CDemand& demand) { return demand.Trait == TTrait::Class; };
		if (ofChild.empty() || !std::ranges::all_of(ofChild, isClass))
			return only(TTrait::Child, 0);
		for (CDemand& demand : ofChild)
			demand.Trait = TTrait::ClassOfChild;
		return ofChild;
	}

	// In both sequences a NOP that comes first is a member, not yet the end.
	CAlternatives readMostTelling()
	{
		CAlternatives best;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			CAlternatives member = readCondition();
			if (best.empty() || (!member.empty() && vaguestOf(member) < vaguestOf(best)))
				best = std::move(member);
		}
		return best;
	}

	static TTrait vaguestOf(const CAlternatives& demands)
	{
		return std::ranges::max(demands | std::views::transform(&CDemand::Trait));
	}

	// A member that any node may meet makes the others meaningless.
	CAlternatives readAlternatives(CAlternatives (CReader::*readMember)())
	{
		CAlternatives all;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			const CAlternatives member = (this->*readMember)();
			if (member.empty())
				return {};
			for (const CDemand& demand : member)
				all.push_back(demand);
		}
		return all;
	}
};

CRuleDemands::CRuleDemands(std::span<const void* const> ruleBodies) : wantedValues(ruleBodies.size())
{
	for (int rule = 0; rule < std::ssize(ruleBodies); ++rule) {
		if (ruleBodies[rule] == nullptr)
			continue;
		const CReader::CAlternatives demands = CReader(ruleBodies[rule]).ReadRule();
		for (const CDemand& demand : demands)
			rulesByTrait[static_cast<int>(demand.Trait)][demand.Number].Add(rule);
		if (demands.empty())
			otherRules.Add(rule);
		wantedValues[rule] = {CReader(ruleBodies[rule]).ReadValueOfRule(TRuleItemKind::CheckGrammeme),
		                      CReader(ruleBodies[rule]).ReadValueOfRule(TRuleItemKind::CheckSemanteme)};
	}
}

CDynamicBitSet CRuleDemands::FindRulesFor(const CConstituent& node) const
{
	CDynamicBitSet rules = otherRules;
	addRulesForClass(TTrait::Class, node.Class, rules);
	const CConstituentChild& place = CAttributeChecker::EntryOf(node);
	addRulesFor(TTrait::SurfaceSlot, place.SurfaceSlot, rules);
	addRulesFor(TTrait::SemanticSlot, place.SemanticSlot, rules);
	if (!node.Children.empty())
		addRulesFor(TTrait::Child, 0, rules);
	for (const CConstituentChild& entry : node.Children)
		addRulesForClass(TTrait::ClassOfChild, entry.Child->Class, rules);
	return rules;
}

bool CRuleDemands::HasValuesFor(int rule, const CConstituent& node) const
{
	const auto [grammeme, semanteme] = wantedValues[rule];
	return (grammeme == AnyValue || CAttributeChecker::AllowsGrammeme(node, grammeme)) &&
	       (semanteme == AnyValue || CAttributeChecker::HasSemanteme(node, semanteme));
}

void CRuleDemands::addRulesFor(TTrait trait, int number, CDynamicBitSet& rules) const
{
	if (const CDynamicBitSet* const asking = rulesByTrait[static_cast<int>(trait)].Find(number))
		rules.Unite(*asking);
}

void CRuleDemands::addRulesForClass(TTrait trait, const CSemanticClass* semanticClass, CDynamicBitSet& rules) const
{
	const CClassChain chain(semanticClass);
	for (int i = 0; i < chain.Count(); ++i)
		addRulesFor(trait, chain[i], rules);
}

void CRulesForNodes::Refresh()
{
	ofNodes.clear();
	ofAll.Clear();
	for (const CConstituent* const node : nodes)
		ofAll.Unite(ofNodes.emplace_back(demands.FindRulesFor(*node)));
}

template <class TRule, class TIsMember>
static CRuleDemands readDemands(const CObjectList<TRule>& rules, TIsMember isMember)
{
	CArray<const void*> bodies;
	for (const TRule* const rule : rules)
		bodies.push_back(isMember(*rule) ? rule->GetBody() : nullptr);
	return CRuleDemands(bodies);
}

CLanguageRuleDemands::CLanguageRuleDemands(const CSemanticDictionary& dictionary)
	: OfAnalysis(readDemands(GetAnalysisRules(dictionary), [](const CAnalysisRule&) { return true; })),
	  OfSynthesis(readDemands(GetSynthesisRules(dictionary),
                              std::not_fn(&CGrammemeSynthesisRule::IsCalledAfterSyntaxStructureCreation))),
	  AfterSynthesis(readDemands(GetSynthesisRules(dictionary),
                                 std::mem_fn(&CGrammemeSynthesisRule::IsCalledAfterSyntaxStructureCreation)))
{
}

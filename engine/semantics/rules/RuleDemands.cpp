#include "semantics/rules/RuleDemands.h"

#include "dictionary/rules/CompiledRules.h"
#include "semantics/rules/AttributeChecker.h"
#include "semantics/structure/Constituent.h"

class CRuleDemands::CReader {
public:
	explicit CReader(const void* ruleBody) : stream(ruleBody) {}

	CDemands ReadRule()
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

private:
	CRuleStream stream;

	CDemands readCondition()
	{
		const CRuleStream::CItem condition(stream);
		switch (condition.Kind()) {
		case TRuleItemKind::CheckAnd:
			return readAll();
		case TRuleItemKind::CheckOr:
			return readAlternatives(&CReader::readCondition);
		case TRuleItemKind::CheckSemanticClass:
		case TRuleItemKind::CheckSemanteme:
		case TRuleItemKind::CheckGrammeme:
		case TRuleItemKind::CheckSlot:
		case TRuleItemKind::CheckSurfaceSlot:
			return {{{condition.Kind(), stream.ReadWord()}}};
		case TRuleItemKind::CheckChild:
			return readChild();
		default:
			return {};
		}
	}

	CDemands readChild()
	{
		const bool isOptional = stream.ReadWord() == 1;
		stream.ReadVariable();
		CDemands ofChild = readCondition();
		return isOptional ? CDemands() : CDemands{{{.Kind = TRuleItemKind::CheckChild, .OfChild = std::move(ofChild)}}};
	}

	// In both sequences a NOP that comes first is a member, not yet the end.
	CDemands readAll()
	{
		CDemands all;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd())
			std::ranges::move(readCondition(), std::back_inserter(all));
		return all;
	}

	// A member that demands nothing makes the others meaningless.
	CDemands readAlternatives(CDemands (CReader::*readMember)())
	{
		CAlternatives alternatives;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			const CDemands ofMember = (this->*readMember)();
			if (ofMember.empty())
				return {};
			std::ranges::copy(ofMember.front(), std::back_inserter(alternatives));
		}
		return {alternatives};
	}
};

CRuleDemands::CRuleDemands(const void* ruleBody)
{
	if (ruleBody != nullptr)
		demands = CReader(ruleBody).ReadRule();
}

bool CRuleDemands::CDemand::IsMetBy(const CConstituent& node) const
{
	switch (Kind) {
	case TRuleItemKind::CheckSemanticClass:
		return CAttributeChecker::isOfClass(node, Operand);
	case TRuleItemKind::CheckSemanteme:
		return CAttributeChecker::hasSemanteme(node, Operand);
	case TRuleItemKind::CheckGrammeme:
		return CAttributeChecker::allowsGrammeme(node, Operand);
	case TRuleItemKind::CheckSlot:
		return CAttributeChecker::entryOf(node).SemanticSlot == Operand;
	case TRuleItemKind::CheckChild:
		return std::ranges::any_of(node.Children,
		                           [&](const CConstituentChild& entry) { return areMet(OfChild, *entry.Child); });
	default:
		return CAttributeChecker::entryOf(node).SurfaceSlot == Operand;
	}
}

bool CRuleDemands::areMet(const CDemands& demands, const CConstituent& node)
{
	return std::ranges::all_of(demands, [&](const CAlternatives& alternatives) {
		return std::ranges::any_of(alternatives, [&](const CDemand& demand) { return demand.IsMetBy(node); });
	});
}

bool CRuleDemands::MayBeMetBy(const CDynamicBitSet& classes) const
{
	const auto isPossible = [&](const CDemand& demand) {
		return demand.Kind != TRuleItemKind::CheckSemanticClass || demand.Operand == UndefinedClass ||
		       classes.Contains(demand.Operand);
	};
	return std::ranges::all_of(
		demands, [&](const CAlternatives& alternatives) { return std::ranges::any_of(alternatives, isPossible); });
}

template <class TRule>
static CArray<CRuleDemands> readDemands(const CObjectList<TRule>& rules)
{
	CArray<CRuleDemands> demands;
	for (const TRule* const rule : rules)
		demands.emplace_back(rule->GetBody());
	return demands;
}

CLanguageRuleDemands::CLanguageRuleDemands(const CSemanticDictionary& dictionary)
	: OfAnalysis(readDemands(GetAnalysisRules(dictionary))), OfSynthesis(readDemands(GetSynthesisRules(dictionary)))
{
}

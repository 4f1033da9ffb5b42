#include "semantics/rules/RuleDemands.h"

#include "dictionary/rules/CompiledRules.h"
#include "semantics/rules/AttributeChecker.h"
#include "semantics/structure/Constituent.h"

class CRuleDemands::CReader {
public:
	using TDemands = CArray<CAlternatives>;

	explicit CReader(const void* ruleBody) : stream(ruleBody) {}

	TDemands ReadRule()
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

	TDemands readCondition()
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
		default:
			return {};
		}
	}

	// In both sequences a NOP that comes first is a member, not yet the end.
	TDemands readAll()
	{
		TDemands all;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd())
			std::ranges::move(readCondition(), std::back_inserter(all));
		return all;
	}

	// A member that demands nothing makes the others meaningless.
	TDemands readAlternatives(TDemands (CReader::*readMember)())
	{
		CAlternatives alternatives;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			const TDemands ofMember = (this->*readMember)();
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
	default:
		return CAttributeChecker::entryOf(node).SurfaceSlot == Operand;
	}
}

bool CRuleDemands::AreMetBy(const CConstituent& node) const
{
	return std::ranges::all_of(demands, [&](const CAlternatives& alternatives) {
		return std::ranges::any_of(alternatives, [&](const CDemand& demand) { return demand.IsMetBy(node); });
	});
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

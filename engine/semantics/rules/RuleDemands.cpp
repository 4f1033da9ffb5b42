/*
 * Boils compiled rule bodies down to what a rule can't apply without. Traits of class, slot and
 * child go into an index, from which FindRulesFor unites and intersects sets of rule numbers;
 * values such as grammemes are kept by rule, and HasValuesFor looks them up on the node itself.
 * CRulesForNodes keeps the sets found for its nodes until their families differ. Leaving a demand
 * out only lets through a rule that its conditions then turn down, but a demand that is too strict
 * would lose a rule.
 */
#include "semantics/rules/RuleDemands.h"

#include "dictionary/rules/CompiledRules.h"
#include "dictionary/rules/RuleStream.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/rules/AttributeChecker.h"
#include "semantics/structure/Constituent.h"

// The node comes first, with the slots of its own place, then its children. FindRulesFor counts on
// this order.
CFamilyTraits GetFamilyTraits(const CConstituent& node)
{
	CFamilyTraits family;
	const CConstituentChild& place = CAttributeChecker::EntryOf(node);
	family.push_back({node.Class, place.SurfaceSlot, place.SemanticSlot});
	for (const CConstituentChild& entry : node.Children)
		family.push_back({entry.Child->Class, entry.SurfaceSlot, entry.SemanticSlot});
	return family;
}

// Finds out what a rule asks for in any case.
class CRuleDemands::CReader {
public:
	// All must be met.
	struct CDemands {
		CArray<CDemand<TTrait>> OfTraits;
		CArray<CDemand<TValue>> OfValues;
	};

	static CDemands ReadRule(const void* body)
	{
		CDemands demands;
		CReader(body).readRule(demands);
		return demands;
	}

private:
	CRuleStream stream;

	explicit CReader(const void* ruleBody) : stream(ruleBody) {}

	// These add what the item at the cursor asks for.

	void readRule(CDemands& demands)
	{
		// Early returns leave parts of an item unread, yet the loops go on with the next member,
		// so they count on CItem to bring the cursor past its item.
		const CRuleStream::CItem rule(stream);
		switch (rule.Kind()) {
		case TRuleItemKind::ProductionSequence:
			return readAlternatives(&CReader::readRule, demands);
		case TRuleItemKind::Production:
			return readCondition(demands);
		case TRuleItemKind::PreconditionedProductions:
			readCondition(demands);
			return readRule(demands);
		default:
			return;
		}
	}

	void readCondition(CDemands& demands)
	{
		const CRuleStream::CItem condition(stream);
		switch (condition.Kind()) {
		case TRuleItemKind::CheckAnd:
			// In both sequences a NOP that comes first is a member, not yet the end.
			for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd())
				readCondition(demands);
			return;
		case TRuleItemKind::CheckOr:
			return readAlternatives(&CReader::readCondition, demands);
		case TRuleItemKind::CheckSemanticClass:
			if (const int number = stream.ReadWord(); number != UndefinedClass)
				add(demands.OfTraits, TTrait::Class, number);
			return;
		case TRuleItemKind::CheckSurfaceSlot:
			return add(demands.OfTraits, TTrait::SurfaceSlot, stream.ReadSurfaceSlot());
		case TRuleItemKind::CheckSlot:
			return add(demands.OfTraits, TTrait::SemanticSlot, stream.ReadSemanticSlot());
		case TRuleItemKind::CheckGrammeme:
			return add(demands.OfValues, TValue::Grammeme, stream.ReadGrammeme());
		case TRuleItemKind::CheckSemanteme:
			return add(demands.OfValues, TValue::Semanteme, stream.ReadSemanteme());
		case TRuleItemKind::CheckChild:
			return readChild(demands);
		// Kinds such as CheckNot add nothing: what stands inside a negation must not become a
		// demand.
		default:
			return;
		}
	}

	template <class TKind>
	static void add(CArray<CDemand<TKind>>& demands, TKind kind, int number)
	{
		demands.emplace_back().push_back({kind, number});
	}
	static void append(CDemands& demands, CDemands more)
	{
		std::ranges::move(more.OfTraits, std::back_inserter(demands.OfTraits));
		std::ranges::move(more.OfValues, std::back_inserter(demands.OfValues));
	}

	// The condition is read as if the child were the node, then turned into demands on some child.
	// The tie between them is lost: class 5 and surface slot 3 of one child become two demands
	// that different children can meet.
	void readChild(CDemands& demands)
	{
		const bool isOptional = stream.ReadWord() == 1;
		if (isOptional)
			return;
		stream.ReadVariable();
		CDemands ofChild;
		readCondition(ofChild);
		askOfChild(ofChild.OfTraits);
		askOfChild(ofChild.OfValues);
		// With no trait left, a child must still be there. FindRulesFor looks TTrait::Child up
		// under the same number 0.
		if (ofChild.OfTraits.empty())
			add(ofChild.OfTraits, TTrait::Child, 0);
		append(demands, std::move(ofChild));
	}

	// What they ask of a child in turn is dropped: nobody looks that far down.
	template <class TKind>
	static void askOfChild(CArray<CDemand<TKind>>& demands)
	{
		// One alternative that can't be turned drops the whole demand. Keeping the others would be
		// too strict, as the rule may hold through the one that is gone.
		std::erase_if(demands, [](CDemand<TKind>& demand) {
			return !std::ranges::all_of(demand, [](CAlternative<TKind>& alternative) {
				const std::optional<TKind> ofChild = findKindOfChild(alternative.Kind);
				alternative.Kind = ofChild.value_or(alternative.Kind);
				return ofChild.has_value();
			});
		});
	}
	static std::optional<TTrait> findKindOfChild(TTrait trait)
	{
		switch (trait) {
		case TTrait::Class:
			return TTrait::ClassOfChild;
		case TTrait::SurfaceSlot:
			return TTrait::SurfaceSlotOfChild;
		case TTrait::SemanticSlot:
			return TTrait::SemanticSlotOfChild;
		default:
			return std::nullopt;
		}
	}
	static std::optional<TValue> findKindOfChild(TValue value)
	{
		switch (value) {
		case TValue::Grammeme:
			return TValue::GrammemeOfChild;
		case TValue::Semanteme:
			return TValue::SemantemeOfChild;
		default:
			return std::nullopt;
		}
	}

	void readAlternatives(void (CReader::*readMember)(CDemands&), CDemands& demands)
	{
		CDemands any;
		// The first member is taken over as it is: an empty row means that nothing is asked for,
		// so uniting with it would clear everything.
		bool isFirst = true;
		for (bool isOver = stream.IsAtItemEnd(); !isOver; isOver = stream.IsAtSequenceEnd()) {
			CDemands member;
			(this->*readMember)(member);
			if (std::exchange(isFirst, false)) {
				any = std::move(member);
				continue;
			}
			uniteInPairs(any.OfTraits, member.OfTraits);
			uniteInPairs(any.OfValues, member.OfValues);
		}
		append(demands, std::move(any));
	}

	// Of two rows of demands one is met, and so is one demand of each pair. The last has a pair with all that the other
	// row has more.
	template <class TKind>
	static void uniteInPairs(CArray<CDemand<TKind>>& row, const CArray<CDemand<TKind>>& other)
	{
		if (row.empty() || other.empty()) {
			row.clear();
			return;
		}
		// With A and B in this row and X in the other, the result is (A or X) and (B or X); A
		// against X and Y gives (A or X) and (A or Y).
		row.resize(std::max(row.size(), other.size()), row.back());
		for (std::size_t i = 0; i < row.size(); ++i) {
			for (const CAlternative<TKind>& alternative : other[std::min(i, other.size() - 1)])
				row[i].push_back(alternative);
		}
	}
};

CRuleDemands::CRuleDemands(std::span<const void* const> ruleBodies) : valueDemands(ruleBodies.size())
{
	// A demand tells no more than its weakest alternative, the one with the highest TTrait: class
	// or child ranks as Child, behind a plain surface slot. It must not be empty, and add starts
	// each with one alternative.
	const auto vaguestOf = [](const CDemand<TTrait>& demand) {
		return std::ranges::max(demand, {}, &CAlternative<TTrait>::Kind).Kind;
	};
	for (int rule = 0; rule < std::ssize(ruleBodies); ++rule) {
		// Such a rule goes into no set, not even the undemanding ones, so it is never found.
		if (ruleBodies[rule] == nullptr)
			continue;
		auto [ofTraits, ofValues] = CReader::ReadRule(ruleBodies[rule]);
		valueDemands[rule] = std::move(ofValues);
		std::ranges::stable_sort(ofTraits, {}, vaguestOf);
		for (int i = 0; i < MaxTraitDemands; ++i) {
			// A rule with a single demand counts as meeting the second and third, or the
			// intersection in FindRulesFor would drop it.
			if (i >= std::ssize(ofTraits)) {
				undemandingRules[i].Add(rule);
				continue;
			}
			for (const auto& [trait, number] : ofTraits[i])
				rulesByTrait[static_cast<int>(trait)][number][i].Add(rule);
		}
	}
}

CDynamicBitSet CRuleDemands::FindRulesFor(const CFamilyTraits& family) const
{
	// A rule that asks for a class and a child gets into rules[0] through the class, into rules[1]
	// through TTrait::Child and into rules[2] as undemanding, so it survives the intersection. For
	// a node without children it is missing from rules[1] and drops out.
	CRuleSets rules = undemandingRules;
	addRulesForClass(TTrait::Class, family[0].Class, rules);
	addRulesFor(TTrait::SurfaceSlot, family[0].SurfaceSlot, rules);
	addRulesFor(TTrait::SemanticSlot, family[0].SemanticSlot, rules);
	if (family.size() > 1)
		addRulesFor(TTrait::Child, 0, rules);
	for (const CNodeTraits& child : family | std::views::drop(1)) {
		addRulesForClass(TTrait::ClassOfChild, child.Class, rules);
		addRulesFor(TTrait::SurfaceSlotOfChild, child.SurfaceSlot, rules);
		addRulesFor(TTrait::SemanticSlotOfChild, child.SemanticSlot, rules);
	}
	for (const CDynamicBitSet& more : rules | std::views::drop(1))
		rules[0].Intersect(more);
	return std::move(rules[0]);
}

// The node is asked afresh on each call, so changed grammemes count without a Refresh. A rule
// without such demands passes.
bool CRuleDemands::HasValuesFor(int rule, const CConstituent& node) const
{
	return std::ranges::all_of(valueDemands[rule], [&](const CDemand<TValue>& demand) {
		return std::ranges::any_of(demand, [&](const auto& value) { return hasValue(node, value); });
	});
}

bool CRuleDemands::hasValue(const CConstituent& node, const CAlternative<TValue>& value)
{
	const auto hasSomeChild = [&](TValue ofChild) {
		return std::ranges::any_of(node.Children, [&](const CConstituentChild& entry) {
			return hasValue(*entry.Child, {ofChild, value.Number});
		});
	};
	switch (value.Kind) {
	case TValue::Grammeme:
		return CAttributeChecker::AllowsGrammeme(node, static_cast<TGrammeme>(value.Number));
	case TValue::GrammemeOfChild:
		return hasSomeChild(TValue::Grammeme);
	case TValue::Semanteme:
		return CAttributeChecker::HasSemanteme(node, static_cast<TSemanteme>(value.Number));
	case TValue::SemantemeOfChild:
		return hasSomeChild(TValue::Semanteme);
	}
	GenerateInternalError("no such value");
}

void CRuleDemands::addRulesFor(TTrait trait, int number, CRuleSets& rules) const
{
	const CRuleSets* const asking = rulesByTrait[static_cast<int>(trait)].Find(number);
	for (int i = 0; asking != nullptr && i < MaxTraitDemands; ++i)
		rules[i].Unite((*asking)[i]);
}

void CRuleDemands::addRulesForClass(TTrait trait, const CSemanticClass* semanticClass, CRuleSets& rules) const
{
	const CClassChain chain(semanticClass);
	for (int i = 0; i < chain.Count(); ++i)
		addRulesFor(trait, chain[i], rules);
}

void CRulesForNodes::Refresh()
{
	ofAll.Clear();
	for (std::size_t i = 0; i < nodes.size(); ++i) {
		CRulesForNode& known = ofNodes[i];
		CFamilyTraits family = GetFamilyTraits(*nodes[i]);
		// The known family is empty at first, while a real one has at least the node, so the first
		// call looks up every node. Later calls do so just where a class, a slot or the children
		// differ.
		if (!std::ranges::equal(family, known.Family)) {
			known.Rules = demands.FindRulesFor(family);
			known.Family = std::move(family);
		}
		ofAll.Unite(known.Rules);
	}
}

template <class TRule, class TIsMember>
static CRuleDemands readDemands(const CObjectList<TRule>& rules, TIsMember isMember)
{
	CArray<const void*> bodies;
	// A rule of the other group gets a null body instead of being skipped, so that numbers stay
	// positions in the full list.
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

// May two neighbours be conjuncts? A pair is tried rule by rule, and again whenever one of the two has grown.

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConjunctJunction.h"
#include "syntax/rough/ConjunctSeparators.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Chains

// Words without a core have no width, so a chain of them may run in a circle.
static CDynamicBitSet findConjunctChain(const CGenericConstituent& start, CDynamicBitSet CGenericConstituent::*partners)
{
	// A work list: chain holds the ids reached so far, waiting those whose own partners are still
	// to be fetched. Known ids are subtracted first, so an id is expanded once and a circle comes
	// to an end. If 5 and 3 are partners of each other, the chain of 5 grows from {3} to {3, 5}
	// and stops; start is in its own chain only in such a circle.
	CDynamicBitSet chain = start.*partners;
	CDynamicBitSet waiting = chain;
	for (int id = waiting.FindNext(0); id >= 0; id = waiting.FindNext(0)) {
		waiting.Remove(id);
		CDynamicBitSet found = start.Graph->GetConstituent(id).*partners;
		found.Subtract(chain);
		chain.Unite(found);
		waiting.Unite(found);
	}
	return chain;
}

void CGenericConstituent::CollectLeftConjunctChain(CDynamicBitSet& ids) const
{
	ids.Unite(findConjunctChain(*this, &CGenericConstituent::LeftConjuncts));
}

void CGenericConstituent::CollectRightConjunctChain(CDynamicBitSet& ids) const
{
	ids.Unite(findConjunctChain(*this, &CGenericConstituent::RightConjuncts));
}

// Called on the left conjunct; what rules held before is overwritten. The intersection only says
// that each of the two has the rule with some partner, so the code of this very pair decides. The
// right conjunct's table keeps it under the id of the left one.
void CGenericConstituent::GetConjunctionRulesWith(const CGenericConstituent& right, CDynamicBitSet& rules) const
{
	rules = LeftConjunctRules;
	rules.Intersect(right.RightConjunctRules);
	for (const int rule : rules) {
		if (!right.ConjunctionTable || right.ConjunctionTable->GetCode(Id, rule) != TConjunctionCode::Accepted)
			rules.Remove(rule);
	}
}

// --- What an accepted pair implies

namespace {

// Carries one accepted rule into both conjuncts. CheckConjunctionRules stores the Accepted code
// first, and may come here several times for one pair, so the steps look for what is already there
// before they stamp anything.
class CConjunctionAcceptor {
public:
	CConjunctionAcceptor(CGenericConstituent& left, CGenericConstituent& right, const CConjunctionRule& rule)
		: left(left), right(right), rule(rule), graph(*right.Graph), header(graph.Dictionary.Header())
	{
	}

	void AcceptConjunction();

private:
	CGenericConstituent& left;
	CGenericConstituent& right;
	const CConjunctionRule& rule;
	const CGenericConstituentsGraph& graph;
	const CMainHeader& header;

	void addRule(CGenericConstituent& conjunct, CDynamicBitSet& rules) const;
	void linkPartners();
	void widenValues();
	void widenValue(CGenericConstituent& conjunct, CGrammarValueIntervals& values, int extent,
	                std::initializer_list<TGrammarCategory> categories) const;
	void MarkSeparatorPositions();
	void earnOuterSeparators();
	bool isAnyBetween(std::uint32_t punctuators, int first, int last) const;
};

void CConjunctionAcceptor::AcceptConjunction()
{
	addRule(left, left.LeftConjunctRules);
	addRule(right, right.RightConjunctRules);
	linkPartners();
	widenValues();
	MarkSeparatorPositions();
	earnOuterSeparators();
	// What the left conjunct has earned holds for the one that continues its chain.
	// CheckConjunctionRules compares these bits with their old value and carries a change on to
	// the conjuncts further right.
	right.ConjunctionFlags2 |= left.ConjunctionFlags2;
}

// Only the first homogeneous rule changes anything for the parents: now it may share a slot. Those rules come first.
void CConjunctionAcceptor::addRule(CGenericConstituent& conjunct, CDynamicBitSet& rules) const
{
	// Read before the rule is added, or the rule would find itself. With 10 homogeneous rules and
	// only rule 12 in the set, adding rule 3 stamps the conjunct; adding rule 5 afterwards
	// doesn't, as the lowest is then 3.
	const int lowest = rules.FindNext(0);
	if (rule.IsHomogeneous() && (lowest < 0 || lowest >= header.HomogeneousConjunctionRuleCount))
		conjunct.ConjunctionStamp = graph.PassNumber;
	rules.Add(rule.GetNumber());
}

void CConjunctionAcceptor::linkPartners()
{
	if (right.LeftConjuncts.Contains(left.Id))
		return;
	right.LeftConjuncts.Add(left.Id);
	left.RightConjuncts.Add(right.Id);
	left.ConjunctionStamp = right.ConjunctionStamp = graph.PassNumber;
}

// Now they may have the grammemes of conjuncts, which a bare core lacks.
void CConjunctionAcceptor::widenValues()
{
	CGrammarValueIntervals& leftValues = left.RightConjunctGrammarValues;
	// The reach beyond the limit, in the measure by which getChainMemberValue looks these values
	// up: with RightLimit 4 and ExtendedEnd 6 the grammemes are added at 2.
	const int leftExtent = left.ExtendedEnd - left.RightLimit;
	widenValue(left, leftValues, leftExtent, {header.ConjunctionHeadCategory, header.CoordinationCategory});
	// A call of its own, because widenValue judges by the first category of its list alone and
	// would take this one for done as soon as the head category is full.
	if (!left.Model->ConjunctionRulesC.IsEmpty())
		widenValue(left, leftValues, leftExtent, {header.DoubleConjunctionCategory});
	left.UniteModelGrammarValue(leftValues.GetLastValue());

	CGrammarValueIntervals& rightValues = right.LeftConjunctGrammarValues;
	widenValue(right, rightValues, right.LeftLimit - right.ExtendedBegin,
	           {header.NoConjunctionCategory, header.CoordinationCategory});
	right.UniteModelGrammarValue(rightValues.GetLastValue());
}

// The first category tells whether it has been done before.
void CConjunctionAcceptor::widenValue(CGenericConstituent& conjunct, CGrammarValueIntervals& values, int extent,
                                      std::initializer_list<TGrammarCategory> categories) const
{
	if (values.GetValueAt(extent).IsCategoryFull(*categories.begin()))
		return;
	values.UniteCategoriesFrom(categories, conjunct.GrammarValue, extent);
	conjunct.GrammarValueStamp = graph.PassNumber;
}

// A conjunct may begin or end at its separator, whatever its parent's slot wants there.
void CConjunctionAcceptor::MarkSeparatorPositions()
{
	// Both sets are filled first and used after the loop, so the scan keeps to the gap as it was,
	// whatever re-extension does to the reach of the two.
	CDynamicBitSet newEnds;
	CDynamicBitSet newBegins;
	for (int position = left.ExtendedEnd; position <= right.ExtendedBegin; ++position) {
		const std::uint32_t separators = FindSeparatorsOfRule(rule, right, position);
		const auto mark = [&](CGenericConstituent& conjunct, CDynamicBitSet& newPositions) {
			// A position is new if it gains at least one bit: with separators 11, flags 01 leave
			// 10, while flags 11 leave 0. This has to be asked before the bits are set below.
			if ((separators & ~conjunct.PositionFlags[position]) != 0)
				newPositions.Add(position);
			conjunct.PositionFlags[position] |= separators;
		};
		// Both conjuncts get the same bits at the same positions. RestrictPositionFlags keeps a
		// position only where the flags of two partners have a bit in common.
		mark(right, newBegins);
		mark(left, newEnds);
	}
	if (!newBegins.IsEmpty()) {
		right.ConjunctionStamp = graph.PassNumber;
		right.ReextendToLeftChild(newBegins);
	}
	if (!newEnds.IsEmpty()) {
		left.ConjunctionStamp = graph.PassNumber;
		left.ReextendToRightChild(newEnds);
	}
}

// A chain that has one of the rule's punctuators inside may have some at its edges.
void CConjunctionAcceptor::earnOuterSeparators()
{
	const std::uint32_t written = GetSeparatorsOfRule(rule) & ~GetPunctuatorSet(header.GetConjunctionWordPunctuator());
	const std::uint32_t outerLeft = GetPunctuatorSet(rule.GetOuterLeftSeparator());
	const std::uint32_t outerRight = GetPunctuatorSet(rule.GetOuterRightSeparator());

	// The opening edge looks ahead: one of the rule's separators anywhere from the end of the
	// right conjunct to the last position will do, since further conjuncts may still follow there.
	if ((outerLeft & ~left.ConjunctionFlags) != 0 &&
	    isAnyBetween(written, right.ExtendedEnd, graph.GetPositionCount() - 1)) {
		left.ConjunctionFlags |= outerLeft;
		left.BeginStamp = right.BeginStamp = graph.PassNumber;
	}

	if ((outerRight & ~right.ConjunctionFlags2) == 0)
		return;
	// The closing edge looks back. If it takes the same punctuators as the opening one, a
	// separator anywhere before the right conjunct will do. If not, the rule must also list a
	// closing punctuator as a separator, and one of its separators must stand between these two.
	// Two empty masks are equal as well, but an empty outerRight has left at the test above.
	const bool isEarned = outerRight == outerLeft ? isAnyBetween(written, 0, right.ExtendedBegin)
	                                              : (written & outerRight) != 0 &&
	                                                    isAnyBetween(written, left.ExtendedEnd, right.ExtendedBegin);
	if (isEarned)
		right.ConjunctionFlags2 |= outerRight;
}

bool CConjunctionAcceptor::isAnyBetween(std::uint32_t punctuators, int first, int last) const
{
	for (int position = first; position <= last; ++position) {
		if ((graph.LogCoords->GetPosition(position).Punctuators & punctuators) != 0)
			return true;
	}
	return false;
}

// --- The check of a pair

// Rules under which conjuncts may share dependents are tried apart from the others: they count on shared children.
enum class TConjunctionPass { SharingRules, OtherRules };

// Tries the open rules of one pass on one pair. The two grammar values are worked out at first use
// and kept for the life of the object. They depend on the pass, since completeValue adds
// AgreementParentValue only for sharing rules, so each pass needs its own object.
class CConjunctPairCheck {
public:
	CConjunctPairCheck(CGenericConstituent& left, CGenericConstituent& right, TConjunctionPass pass)
		: left(left), right(right), graph(*right.Graph), table(*right.ConjunctionTable), pass(pass)
	{
	}

	// True when no rule of the pass is left open.
	bool CheckConjunctionRules();

private:
	using enum TConjunctionCode;

	CGenericConstituent& left;
	CGenericConstituent& right;
	const CGenericConstituentsGraph& graph;
	CConjunctionTable& table;
	const TConjunctionPass pass;
	// Null until they are needed.
	CGrammarValueSet leftValue;
	CGrammarValueSet rightValue;

	static TConjunctionPass passOf(const CConjunctionRule& rule);
	TConjunctionCode checkRule(const CConjunctionRule& rule, TConjunctionCode startCode);
	bool canEverApply(const CConjunctionRule& rule) const;
	bool IsWithinConjunctionDistance(const CConjunctionRule& rule) const;
	bool isSeparatorAnywhereBetween(const CConjunctionRule& rule) const;
	bool HasConjunctionSeparator(const CConjunctionRule& rule) const;
	bool doValuesAgree(const CConjunctionRule& rule);
	bool FindChainConjunct(const CConjunctionRule& rule);
	bool isGoodEnough(const CConjunctionRule& rule) const;
	void passOuterSeparatorsAlongChain();

	const CGrammarValueSet& GetLeftConjunctGrammarValue();
	const CGrammarValueSet& GetRightConjunctGrammarValue();
	CGrammarValueSet getChainMemberValue(const CGenericConstituent& member) const;
	static CGrammarValueSet getValueUpTo(const CGenericConstituent& conjunct, int end);
	void completeValue(const CGenericConstituent& conjunct, CGrammarValueSet& value) const;
};

TConjunctionPass CConjunctPairCheck::passOf(const CConjunctionRule& rule)
{
	const bool namesCommonSlots =
		!rule.GetAllowedCommonSlotRules().IsEmpty() || !rule.GetRequiredCommonSlotRules().IsEmpty();
	return rule.IsHomogeneous() && namesCommonSlots ? TConjunctionPass::SharingRules : TConjunctionPass::OtherRules;
}

bool CConjunctPairCheck::CheckConjunctionRules()
{
	const CObjectList<CConjunctionRule>& rules = graph.Dictionary.ConjunctionRules();
	const std::uint32_t oldOuterSeparators = right.ConjunctionFlags2;
	bool isSettled = true;
	bool wasAccepted = false;
	bool isNewlyAccepted = false;
	for (const int number : right.Model->ConjunctionRulesB) {
		const TConjunctionCode oldCode = table.GetCode(left.Id, number);
		// These two codes are final here. The pass is tested before Accepted is, so wasAccepted
		// speaks of rules of this pass alone.
		if (oldCode == BelowQualityThreshold || oldCode == Impossible || passOf(*rules[number]) != pass)
			continue;
		if (oldCode == Accepted) {
			wasAccepted = true;
			continue;
		}
		const TConjunctionCode code = checkRule(*rules[number], oldCode);
		table.SetCode(left.Id, number, code);
		if (code == Accepted) {
			CConjunctionAcceptor(left, right, *rules[number]).AcceptConjunction();
			isNewlyAccepted = true;
		} else if (code == SeparatorFailed || code == GrammarPending) {
			// Both codes may still change when one of the two grows, so the pair has to come
			// again. A rule that is impossible or too weak doesn't keep it open.
			isSettled = false;
		}
	}

	// Dependents are shared once for a pair, with its first accepted rules of this pass, and only
	// after the loop, when the newly accepted rules have been entered in both conjuncts.
	if (pass == TConjunctionPass::SharingRules && isNewlyAccepted && !wasAccepted) {
		right.ShareDependentsWithConjunct(left);
		left.ShareDependentsWithConjunct(right);
	}
	if (right.ConjunctionFlags2 != oldOuterSeparators)
		passOuterSeparatorsAlongChain();
	return isSettled;
}

// Resumes where the last check failed.
TConjunctionCode CConjunctPairCheck::checkRule(const CConjunctionRule& rule, TConjunctionCode startCode)
{
	if (startCode == Unchecked && !canEverApply(rule))
		return Impossible;
	// The comparison needs Unchecked before SeparatorFailed and GrammarPending after it in the
	// enumeration. A rule that starts from GrammarPending goes straight to the values, and a
	// separator that was found once isn't looked for again.
	if (startCode <= SeparatorFailed && !HasConjunctionSeparator(rule))
		return SeparatorFailed;
	if (!doValuesAgree(rule))
		return GrammarPending;
	return isGoodEnough(rule) ? Accepted : BelowQualityThreshold;
}

// What no further child of the two can change.
bool CConjunctPairCheck::canEverApply(const CConjunctionRule& rule) const
{
	const CAgreementRule* const agreement = rule.GetHeadAgreementRule();
	return right.AdmittedConjunctionRules.Contains(rule.GetNumber()) &&
	       left.Model->ConjunctionRulesA.Contains(rule.GetNumber()) && IsWithinConjunctionDistance(rule) &&
	       isSeparatorAnywhereBetween(rule) &&
	       (agreement == nullptr || agreement->IsSatisfied(left.GrammarValue, right.GrammarValue));
}

bool CConjunctPairCheck::IsWithinConjunctionDistance(const CConjunctionRule& rule) const
{
	if (!graph.CutoffByCoreDistance)
		return true;
	// Cores may touch but must stand in order. The limit of the rule is itself too far: with a
	// limit of 5 a distance of 4 passes and 5 doesn't. In isWorthTryingAsConjuncts a distance
	// equal to the general limit still passes.
	Verify(left.CoreEnd <= right.CoreBegin, "the cores of two conjuncts overlap");
	const CCorelessConjuncts coreless{.Left = !left.HasCore(), .Right = !right.HasCore()};
	return right.GetWordDistance(left) <
	       graph.QualityCalculator.Statistics().Conjunctions.GetDistanceLimit(rule, coreless);
}

bool CConjunctPairCheck::isSeparatorAnywhereBetween(const CConjunctionRule& rule) const
{
	const CConjunctSeparators between(*graph.LogCoords, left.ExtendedEnd, right.ExtendedBegin);
	return rule.HasAnyListedBit(between.SeenBy(rule));
}

bool CConjunctPairCheck::HasConjunctionSeparator(const CConjunctionRule& rule) const
{
	// The two can meet only where the left one may end and the right one may begin. With the left
	// ending between 4 and 7 and the right beginning between 6 and 9, positions 6 and 7 are tried;
	// without an overlap, none is.
	const int last = std::min(left.MaxEnd, right.ExtendedBegin);
	for (int position = std::max(right.MinBegin, left.ExtendedEnd); position <= last; ++position) {
		if (CanBeJoinedAt(left, right, rule, position))
			return true;
	}
	return false;
}

bool CConjunctPairCheck::doValuesAgree(const CConjunctionRule& rule)
{
	// This first test spares most pairs the value of the left one.
	if (!CGrammarValueExpression::IsSatisfied(rule.GetConjunctExpression(), GetRightConjunctGrammarValue()))
		return false;
	// The first test has filled rightValue, and the call in this line fills leftValue, so both can
	// be read directly from here on. Another order of the tests would hand null values to the
	// agreement checks.
	if (!rule.CheckHeadConjunctAgreement(GetLeftConjunctGrammarValue(), rightValue))
		return false;
	return !rule.IsDouble() || rule.CheckConjunctsAgreement(leftValue, rightValue) || FindChainConjunct(rule);
}

// The first part of a double conjunction may stand further left: "either cats, dogs or mice".
bool CConjunctPairCheck::FindChainConjunct(const CConjunctionRule& rule)
{
	const int number = rule.GetNumber();
	CDynamicBitSet chain;
	left.CollectLeftConjunctChain(chain);
	if (std::ranges::any_of(chain, [&](int id) { return table.GetCode(id, number) == Accepted; }))
		return true;

	for (const int id : chain) {
		if (table.GetCode(id, number) == Impossible)
			continue;
		const CGenericConstituent& member = graph.GetConstituent(id);
		if (!member.AdmittedRules.Contains(number)) {
			table.SetCode(id, number, Impossible);
		} else if (rule.CheckConjunctsAgreement(getChainMemberValue(member), rightValue)) {
			// This opens the pair of that member and the right conjunct: with SeparatorFailed as
			// its old code, checkRule leaves out canEverApply and begins with the separator. A
			// pair that had been BelowQualityThreshold is opened again too.
			table.SetCode(id, number, SeparatorFailed);
			return true;
		}
	}
	return false;
}

bool CConjunctPairCheck::isGoodEnough(const CConjunctionRule& rule) const
{
	// No distance and no separator can add more.
	constexpr CQuality bestRest(2048);
	const CQuality words = right.NGrammsQuality + left.NGrammsQuality;
	const CQuality threshold = graph.Settings.MinAttachmentQuality;
	// An upper bound comes first, so that the full quality is worked out only for pairs that could
	// still pass. With -3000 for the words, 0 for the rule and a threshold of -500, the best case
	// is -952 and the second line isn't reached.
	return words + bestRest + GetConjunctionRuleBaseQuality(rule) >= threshold &&
	       words + right.CalculateCoordinationQuality(left, rule).TotalQuality >= threshold;
}

// Any later conjunct may turn out to be the last one.
void CConjunctPairCheck::passOuterSeparatorsAlongChain()
{
	right.EndStamp = graph.PassNumber;
	CDynamicBitSet chain;
	right.CollectRightConjunctChain(chain);
	for (const int id : chain) {
		CGenericConstituent& member = graph.GetConstituent(id);
		if ((right.ConjunctionFlags2 & ~member.ConjunctionFlags2) != 0) {
			member.ConjunctionFlags2 |= right.ConjunctionFlags2;
			member.EndStamp = graph.PassNumber;
		}
	}
}

// A conjunct may have any children on its outer side, but towards its partner only those that fit in between.

const CGrammarValueSet& CConjunctPairCheck::GetLeftConjunctGrammarValue()
{
	if (leftValue.IsNull()) {
		leftValue = getValueUpTo(left, std::min(left.MaxEnd, right.ExtendedBegin));
		completeValue(left, leftValue);
	}
	return leftValue;
}

const CGrammarValueSet& CConjunctPairCheck::GetRightConjunctGrammarValue()
{
	if (rightValue.IsNull()) {
		// The outer side of the right conjunct is taken in full, the inner one only up to the
		// furthest meeting place. With LeftLimit 10, MinBegin 6 and the left conjunct ending at 7,
		// begin is 7 and the value is looked up at 3.
		const int begin = std::max(right.MinBegin, left.ExtendedEnd);
		rightValue = right.RightGrammarValues.GetLastValue();
		rightValue.Unite(right.RightConjunctGrammarValues.GetLastValue());
		rightValue.Unite(right.LeftGrammarValues.GetValueAt(right.LeftLimit - begin));
		completeValue(right, rightValue);
	}
	return rightValue;
}

CGrammarValueSet CConjunctPairCheck::getChainMemberValue(const CGenericConstituent& member) const
{
	// A restored word may have grown over its old partner since the two were accepted.
	CGrammarValueSet value = getValueUpTo(member, std::max(left.ExtendedBegin, member.RightLimit));
	// The member's conjuncts may reach as far as the right conjunct. If the member's limit lies
	// behind that point, as 7 does behind 5, the distance of -2 becomes 0.
	value.Unite(member.RightConjunctGrammarValues.GetValueAt(std::max(right.ExtendedBegin - member.RightLimit, 0)));
	OpenCoordinationCategories(value);
	value.Unite(member.Model->AgreementParentValue);
	return value;
}

CGrammarValueSet CConjunctPairCheck::getValueUpTo(const CGenericConstituent& conjunct, int end)
{
	CGrammarValueSet value = conjunct.LeftGrammarValues.GetLastValue();
	value.Unite(conjunct.LeftConjunctGrammarValues.GetLastValue());
	value.Unite(conjunct.RightGrammarValues.GetValueAt(end - conjunct.RightLimit));
	return value;
}

void CConjunctPairCheck::completeValue(const CGenericConstituent& conjunct, CGrammarValueSet& value) const
{
	OpenCoordinationCategories(value);
	if (pass == TConjunctionPass::SharingRules)
		value.Unite(conjunct.Model->AgreementParentValue);
}

} // namespace

static bool isWorthTryingAsConjuncts(const CGenericConstituent& left, const CGenericConstituent& right)
{
	if (!right.ConjunctionTable || left.ExtendedEnd > right.ExtendedBegin || left.HyphenoidId != right.HyphenoidId)
		return false;
	const CGenericConstituentsGraph& graph = *right.Graph;
	if (graph.CutoffByCoreDistance && right.GetWordDistance(left) > graph.Settings.MaxConjunctionDistance)
		return false;
	// A member of a series is joined to the next one alone.
	return !(left.IsAdjacentOnly2 || right.IsAdjacentOnly) || left.CoreEnd == right.CoreBegin;
}

// True means that no rule of the pair is left open, which includes a pair not worth trying; that
// one gets no stamp. While the left conjunct is no neighbour, the answer is false and the stamp is
// set all the same.
bool CGenericConstituent::CheckConjunctionPair(CGenericConstituent& left)
{
	if (!isWorthTryingAsConjuncts(left, *this))
		return true;
	bool isSettled = false;
	if (LeftNeighbours.Contains(left.Id)) {
		isSettled = CConjunctPairCheck(left, *this, TConjunctionPass::SharingRules).CheckConjunctionRules();
		// The operator doesn't cut short, so this pass runs even when the first has left a rule
		// open. It comes second, as the first may have given the two conjuncts shared dependents.
		isSettled &= CConjunctPairCheck(left, *this, TConjunctionPass::OtherRules).CheckConjunctionRules();
	}
	ConjunctionTable->SetCheckStamp(left.Id, Graph->PassNumber);
	return isSettled;
}

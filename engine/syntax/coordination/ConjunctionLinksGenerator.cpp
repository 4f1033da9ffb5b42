/*
 * Builds a graph of candidate rules for the links of one chain, then draws complete paths from it
 * and checks each as a whole. Both initialisers fill the values and slots of the conjuncts and the
 * parent's value, then go through the links from left to right; the nodes behind one link are
 * where the arcs of the next begin. The path generator is made last, so a chain whose setup stops
 * early yields no variant.
 */
#include "syntax/coordination/ConjunctionLinksGenerator.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/models/QualityCalculator.h"

// --- The conjuncts

bool CConjunctionLinksGenerator::fitToSlot(int conjunct, CGrammarValueSet& value, CGrammarValueSet& parent) const
{
	return slots[conjunct] == nullptr || slots[conjunct]->RestrictFillerAndParentGrammarValues(value, parent);
}

bool CConjunctionLinksGenerator::InitializeElementRoles()
{
	const CCoordinationGrammemes grammemes(parentValue);
	// The outer ends of the chain have no neighbour in it. A failure midway leaves the values
	// narrowed up to that point.
	if (!values.front().SelectGrammeme(grammemes.NotPreceded) || !values.back().SelectGrammeme(grammemes.NotFollowed) ||
	    !values.back().SelectGrammeme(grammemes.NoLeftBracket))
		return false;
	// The slots share one parentValue, so each conjunct is tested against what the slots before it
	// have left of the parent.
	for (int conjunct = 0; conjunct < slots.size(); ++conjunct) {
		if (!fitToSlot(conjunct, values[conjunct], parentValue))
			return false;
	}
	return true;
}

void CConjunctionLinksGenerator::prepareOrderCheck(const CPreciseConstituent& parent, int first, int last)
{
	// If the last child starts before the core, the whole chain does; if the first ends after it,
	// the whole chain is behind. Equal answers mean no single side, and no order check.
	const bool isBeforeCore = parent.ChildStartsBeforeCore(last);
	const bool isBehindCore = parent.ChildEndsAfterCore(first);
	const auto standsAnywhere = [](const CSurfaceSlotInstance* slot) {
		return slot->GetSlot().IsOfInternalClass() || slot->IsEmergencySlot();
	};
	if (isBeforeCore == isBehindCore || std::ranges::any_of(slots, standsAnywhere))
		return;
	for (const CSurfaceSlotInstance* const slot : slots)
		orderItems.push_back(slot->GetSlotNumber());
	// Slots 4 and 7 before the core give 4, 7, marker; behind it they give marker, 4, 7.
	// checkOrder goes by the last item to put the parent's value in the same place.
	orderItems.insert(isBeforeCore ? orderItems.end() : orderItems.begin(), COrderChecker::CoreMarker);
	orderChecker.emplace(*parent.PreciseModel, parent.GenericConstituent);
}

// --- The graph

// A rule sees only what the link before it has left of the left conjunct's kinds of chain.
static void restrictToCoordinationMask(CGrammarValueSet& value, std::uint64_t mask)
{
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	const TGrammeme first = CGrammarCategory::Get(&header, header.CoordinationCategory).GetFirstGrammeme();
	// Each round excludes the lowest grammeme that the value has and the mask lacks. With a value
	// of 1101 and a mask of 0101 only bit 3 is left, so first + 3 goes. AnyCoordination excludes
	// nothing.
	for (std::uint64_t others = GetCoordinationMask(value) & ~mask; others != 0; others &= others - 1)
		value.ExcludeGrammeme(static_cast<TGrammeme>(first + std::countr_zero(others)));
}

// The values have been narrowed by its rule.
void CConjunctionLinksGenerator::AddVertex(int link, const CConjunctionLinkVertex& vertex, const CGrammarValueSet& left,
                                           const CGrammarValueSet& right)
{
	if (link == 0) {
		addArc(link, vertex, graph.GetBegin(), GetCoordinationMask(right));
		return;
	}
	const std::uint64_t leftMask = GetCoordinationMask(left);
	// One candidate becomes an arc from each node whose kinds of chain it can continue.
	for (const CJunction& junction : junctionsBefore) {
		if ((leftMask & junction.Mask) == 0)
			continue;
		CGrammarValueSet narrowedLeft = left, narrowedRight = right;
		restrictToCoordinationMask(narrowedLeft, junction.Mask);
		// A smaller left value can leave less of the right one, so the rule is applied again and
		// its new result chooses the end node.
		if (vertex.Model.Rule->FilterHeadAndConjunct(narrowedLeft, narrowedRight))
			addArc(link, vertex, junction.Position, GetCoordinationMask(narrowedRight));
	}
}

void CConjunctionLinksGenerator::addVertexWithoutRule(int link, const CConjunctionLinkVertex& vertex)
{
	// A link without a rule breaks the chain, so what was open before it doesn't matter and the
	// next link may be of any kind.
	for (const CJunction& junction : junctionsBefore)
		addArc(link, vertex, junction.Position, AnyCoordination);
}

void CConjunctionLinksGenerator::addArc(int link, const CConjunctionLinkVertex& vertex, int begin,
                                        std::uint64_t rightMask)
{
	// All paths meet at the last conjunct.
	const std::uint64_t mask = link + 1 == linkCount() ? AnyCoordination : rightMask;
	// Arcs that leave the same mask share an end node, so nodes grow with the number of distinct
	// masks and not with that of paths.
	const CJunction* end = std::ranges::find(junctionsBehind, mask, &CJunction::Mask);
	if (end == junctionsBehind.end()) {
		// A new node gets the highest position so far, so arcs lead from lower to higher
		// positions, which PrepareGraph relies on.
		graph.SetEnd(graph.GetEnd() + 1);
		junctionsBehind.push_back({mask, graph.GetEnd()});
		end = &junctionsBehind.back();
	}

	// One vertex may be added from several nodes, so each arc is a copy. It is released only after
	// AddArc returns, so that an exception there doesn't leak it.
	auto arc = std::make_unique<CConjunctionLinkVertex>(vertex);
	arc->Begin = begin;
	arc->End = end->Position;
	arc->Number = vertexCount++;
	graph.AddArc(arc.get());
	arc.release();
}

// Without its dead ends every path that is drawn is complete.
void CConjunctionLinksGenerator::PrepareGraph()
{
	// Going backwards makes one pass enough: cutting an arc can only rob a node at a lower
	// position of its way on, and that node is still to come.
	for (int position = graph.GetEnd() - 1; position > graph.GetBegin(); --position) {
		while (graph.GetOutgoing(position).empty() && !graph.GetIncoming(position).empty()) {
			CConjunctionLinkVertex* const arc = graph.GetIncoming(position).back();
			graph.DetachArc(arc);
			delete arc;
		}
	}
	Verify(!graph.GetOutgoing(graph.GetBegin()).empty(), "no path leads through the links of a chain");
	paths.emplace(graph);
}

template <class TBuildLevel>
void CConjunctionLinksGenerator::buildGraph(const CSemanticDictionary& dictionary, TBuildLevel buildLevel)
{
	unitedValue = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::None);
	for (const CGrammarValueSet& value : values)
		unitedValue.UniteByCategories(value);

	junctionsBefore.push_back({AnyCoordination, graph.GetBegin()});
	for (int link = 0; link < linkCount(); ++link) {
		buildLevel(link);
		// With no arc over this link no path can reach the end, so paths stays empty and
		// GetNextVariant returns false.
		if (junctionsBehind.empty())
			return;
		junctionsBefore = std::exchange(junctionsBehind, {});
	}
	PrepareGraph();
}

bool CConjunctionLinksGenerator::CheckLinkPair(int link, const CConjunctionRule& rule) const
{
	// The values are only tested here, not narrowed. The first part of a double conjunction may
	// stand before an earlier conjunct than the left one, so the right one is checked against the
	// union of all values.
	return rule.AllowsSlotPair(slots[link], slots[link + 1]) &&
	       rule.CheckHeadConjunctAgreement(values[link], values[link + 1]) &&
	       rule.IsSatisfiedByAnyExpression(unitedValue) &&
	       (!rule.IsDouble() || rule.CheckConjunctsAgreement(unitedValue, values[link + 1]));
}

// --- Analysis

void CConjunctionLinksGenerator::InitializeForAnalysis(const CPreciseConstituent& parent, int first, int last)
{
	Verify(first >= 0 && first < last && last < parent.ChildCount(), "a chain needs two children or more");
	purpose = TPurpose::Analysis;
	parentValue = parent.GrammarValue;
	values.reserve(last - first + 1);
	for (int child = first; child <= last; ++child) {
		values.push_back(parent.GetSlotFillersGrammarValue(child));
		slots.push_back(parent.Children[child].SurfaceSlot);
	}
	if (!InitializeElementRoles())
		return;
	prepareOrderCheck(parent, first, last);
	buildGraph(parent.GetDictionary(),
	           [&](int link) { BuildAnalysisLevel(link, parent.Children[first + link].ConjunctionWithNext); });
}

void CConjunctionLinksGenerator::BuildAnalysisLevel(int link, const CConjunctionLinkModels& models)
{
	for (const CConjunctionLinkModel* const model : models) {
		if (model->Rule == nullptr) {
			// The chain has been chosen, so to break it is the last resort.
			addVertexWithoutRule(link, {*model, model->Quality.Total() + FailureQuality});
		} else if (CheckLinkPair(link, *model->Rule)) {
			// The rule narrows copies, as the other candidates for this link must start from the
			// same values.
			CGrammarValueSet left = values[link], right = values[link + 1];
			if (model->Rule->FilterHeadAndConjunct(left, right))
				AddVertex(link, {*model, model->Quality.Total()}, left, right);
		}
	}
}

// --- Synthesis

void CConjunctionLinksGenerator::InitializeForSynthesis(std::span<CConstituent* const> conjuncts,
                                                        std::span<const CSemanticStructureConjunctionLink> links,
                                                        IConjunctSynthesis& synthesis)
{
	Verify(!links.empty() && conjuncts.size() == links.size() + 1, "a chain needs a link between every two conjuncts");
	const CConstituent* const parent = conjuncts.front()->Parent;
	Verify(parent != nullptr, "a conjunct has no parent");
	purpose = TPurpose::Synthesis;
	parentValue = parent->GrammarValue;
	values.reserve(conjuncts.size());
	for (const CConstituent* const conjunct : conjuncts) {
		values.push_back(conjunct->GrammarValue);
		slots.push_back(conjunct->GetSurfaceSlotRefInParent());
	}
	// Where this fails the conjuncts can still stay apart.
	InitializeElementRoles();
	buildGraph(CSemanticDictionary::Of(&parentValue.GetCategoryTable()), [&](int link) {
		BuildSynthesisLevel(link, *conjuncts[link], *conjuncts[link + 1], links[link], synthesis);
	});
}

CQuality RateChangeOfConjunctionKind(const CSemanticStructureConjunctionLink& source, const CConjunctionRule& rule,
                                     const CQualityParameters& parameters)
{
	const bool wasDouble = source.LeftBracketPosition != CConjunctionLinkModel::NoLeftBracket;
	if (wasDouble == rule.IsDouble())
		return {};
	return wasDouble ? parameters.DoubleToSingleConjunctionPenalty : parameters.SingleToDoubleConjunctionPenalty;
}

void CConjunctionLinksGenerator::BuildSynthesisLevel(int link, CConstituent& left, CConstituent& right,
                                                     const CSemanticStructureConjunctionLink& source,
                                                     IConjunctSynthesis& synthesis)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&parentValue.GetCategoryTable());
	const CQualityCalculator& calculator = GetCurrentEngineContext().GetQualityCalculator(dictionary.GetLanguage());
	const CQualityParameters& parameters = calculator.Parameters();
	const bool isOfAnyType = source.Type == CMainHeader::Of(&parentValue.GetCategoryTable()).AnyConjunctionType;

	for (const CConjunctionRule* const rule : dictionary.ConjunctionRules()) {
		if ((!isOfAnyType && source.Type != rule->GetConjunctionType()) || !CheckLinkPair(link, *rule))
			continue;
		// Both slots narrow one copy of the parent's value, so they must agree on it, but the
		// result is then dropped. CheckChainAgreement fits the whole chain to its parent.
		CGrammarValueSet leftValue = values[link], rightValue = values[link + 1], parent = parentValue;
		if (!rule->FilterHeadAndConjunct(leftValue, rightValue) || !fitToSlot(link, leftValue, parent) ||
		    !fitToSlot(link + 1, rightValue, parent) || !synthesis.RestrictByModel(left, leftValue) ||
		    !synthesis.RestrictByModel(right, rightValue))
			continue;

		CConjunctionLinkVertex vertex(CConjunctionLinkModel(rule), {});
		// A position given by the source is kept; where it is NoLeftBracket, a double rule gets
		// its position once the path is drawn.
		vertex.Model.LeftBracketPos = source.LeftBracketPosition;
		vertex.Model.Quality.Rule = calculator.CalculateConjunctionRuleQuality(*rule);
		if (!synthesis.GetConjunctPairTemplates(left, right, vertex.Model, vertex.Templates))
			continue;
		// Each link that the rule keeps is spared the penalty for one that is left over.
		vertex.Quality = vertex.Model.Quality.Total() + RateChangeOfConjunctionKind(source, *rule, parameters) -
		                 parameters.ExtraNonTreeLinkPenalty * vertex.Templates.size();
		AddVertex(link, vertex, leftValue, rightValue);
	}
	// This arc is added for every link, so in synthesis no level is empty and a path exists even
	// if every rule fails.
	addVertexWithoutRule(link, {CConjunctionLinkModel(), parameters.ExtraConjunctionPenalty});
}

// --- Drawing

bool CConjunctionLinksGenerator::GetNextVariant(CVariant& variant)
{
	variant.clear();
	CGraphGenerator<CConjunctionLinkVertex>::CPath path;
	// The path is used up here, so a false from the checks below drops it and the next call goes
	// on to another.
	if (!paths || !paths->GetNextPath(path))
		return false;

	CArray<CConjunctionLinkModel> models;
	// Bracket positions are written into these copies, as other paths may share the same vertices.
	// The agreement check needs them for every double conjunction, so they are assigned first.
	models.reserve(path.size());
	for (const CConjunctionLinkVertex* const vertex : path)
		models.push_back(vertex->Model);
	if (!AssignLeftBrackets(models))
		return false;
	CValues narrowed;
	if (!CheckChainAgreement(models, narrowed)) {
		if (agreement == TCheckMode::Strict)
			return false;
		// The failed check may have left the values half narrowed, so those from before it are
		// offered.
		narrowed = values;
	}

	variant.reserve(narrowed.size());
	for (int link = 0; link < linkCount(); ++link)
		variant.push_back({models[link], path[link]->Templates, std::move(narrowed[link])});
	variant.push_back({CConjunctionLinkModel(), {}, std::move(narrowed.back())});
	return true;
}

/*
 * Sets up the guess that one word, pair of brackets or omitted word is used as its model says,
 * before any children are attached. The constructors fix only the identity, the core's positions
 * and a first copy of the model's values. One of the two initialising methods must follow: it
 * sizes the tables and per-position arrays, which later steps index by core position, and then
 * takes classes and grammar values from the model again. Once that is done, matches of ellipsis
 * templates are inserted in order of quality, and a pointer list derived from them is rebuilt on
 * demand.
 */
#include "syntax/rough/GenericConstituent.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/word_order/OrderRankCalculator.h"

// --- Construction

// It has no children yet.
static void confineExtentToCore(CGenericConstituent& constituent)
{
	constituent.MinBegin = constituent.ExtendedBegin = constituent.LeftLimit = constituent.CoreBegin;
	constituent.MaxEnd = constituent.ExtendedEnd = constituent.RightLimit = constituent.CoreEnd;
}

// The core has no width: position 3 gives a core from 3 to 3. RightPartnerEnd starts at the
// position count, the loosest bound, as LeftPartnerBegin does with 0.
CGenericConstituent::CGenericConstituent(CGenericModel& model, CGenericConstituentsGraph& graph, int id, int position)
	: Model(&model),
	  Graph(&graph),
	  Id(id),
	  CoreBegin(position),
	  CoreEnd(position),
	  LexicalClasses(model.ActiveClasses),
	  GrammarValue(model.GrammarValue),
	  RightPartnerEnd(graph.GetPositionCount())
{
	confineExtentToCore(*this);
}

// The delegated -1 stays if the model has no core, and startPositionsAtCore then refuses the
// constituent. A word that is left out needs the constructor with a position.
CGenericConstituent::CGenericConstituent(CGenericModel& model, CGenericConstituentsGraph& graph, int id)
	: CGenericConstituent(model, graph, id, -1)
{
	if (HasCore()) {
		const CGenericLexicalArc& arc = GetFirstArc();
		CoreBegin = graph.LogCoords->FindPosition(arc.Begin);
		CoreEnd = graph.LogCoords->FindPosition(arc.End);
		confineExtentToCore(*this);
		IsSentence = IsBracketed() && arc.IsMainSentence;
		IsHyphenoid = IsBracketed() && arc.Lemma == u"#Hyphenoid";
	}
	if (model.OrderRanks != nullptr) {
		OrderRanks = model.OrderRanks->GetRuleMask();
		// A zero mask clears the constituent only if the model has order rules. Without rules it
		// just means that there is no variant to choose.
		if (OrderRanks == 0 && model.OrderRanks->HasOrderRules())
			Clear();
	}
}

CGenericConstituent::CGenericConstituent(const CGenericConstituent& source, CGenericModel& model,
                                         CGenericConstituentsGraph& graph)
	: CGenericConstituent(source)
{
	Model = &model;
	Graph = &graph;
	// Only the dispatcher needs these, and a copy has none.
	AdmittedConjunctionRules.Clear();
	AdmittedRules.Clear();
	// The stamps count passes of the source graph, so they mean nothing in the new one.
	GrammarValueStamp = BeginStamp = EndStamp = ConjunctionStamp = NeverChanged;
	LeftDistanceStamp = RightDistanceStamp = DescendantsStamp = NeverChanged;
	ellipsisTemplatePointers.clear();
}

void CGenericConstituent::Clear()
{
	LexicalClasses.Clear();
	GrammarValue.Clear();
	// Taken after GrammarValue was emptied, so a parent's slot that tests this value finds nothing
	// either.
	ChildGrammarValue = GrammarValue;
}

// --- Initialisation

static void createCandidateTables(CGenericConstituent& constituent)
{
	constituent.SlotFillerTable = CSlotFillerTable(constituent.Model->ChildSlotCount());
	constituent.ConjunctionTable.reset();
	// The table is sized by all rules of the dictionary, not by those of the model, since rules
	// are addressed by their dictionary numbers.
	if (!constituent.Model->ConjunctionRulesB.IsEmpty())
		constituent.ConjunctionTable.emplace(constituent.Graph->Dictionary.ConjunctionRules().Count());
}

// Resets the extents and all per-position arrays, so whatever widens the extent or adds
// punctuators has to run afterwards.
static void startPositionsAtCore(CGenericConstituent& constituent)
{
	Verify(constituent.CoreBegin >= 0 && constituent.CoreEnd >= 0, "a core must lie between logical positions");
	const int count = constituent.Graph->GetPositionCount();
	constituent.LeftDistances.assign(count, CGenericConstituent::UnreachableDistance);
	constituent.RightDistances.assign(count, CGenericConstituent::UnreachableDistance);
	constituent.BeginPunctuationMasks.assign(count, 0);
	constituent.EndPunctuationMasks.assign(count, 0);
	constituent.PositionFlags.assign(count, 0);

	confineExtentToCore(constituent);
	constituent.BeginPositions.Add(constituent.CoreBegin);
	constituent.EndPositions.Add(constituent.CoreEnd);
	constituent.LeftDistances[constituent.CoreBegin] = 0;
	constituent.RightDistances[constituent.CoreEnd] = 0;
}

// An arc may reach into the gaps beside it, as the full stop of an abbreviation does. A sentence has such punctuators
// only as its brackets.
static void takePunctuatorsOfCore(CGenericConstituent& constituent)
{
	const CLogCoordSystem& coords = *constituent.Graph->LogCoords;
	const CGenericLexicalStructure& words = constituent.Graph->GenericLexicalStructure;
	const CGenericLexicalArc& arc = constituent.GetFirstArc();
	if (!constituent.IsSentence || arc.Begin < arc.InternalBegin)
		constituent.BeginPunctuation = coords.GetSeparatorPunctuatorsAfter(words, arc.Begin);
	if (!constituent.IsSentence || arc.InternalEnd < arc.End)
		constituent.EndPunctuation = coords.GetSeparatorPunctuatorsBefore(words, arc.End);
	// Plain assignment, so this must precede takeIgnorableBracketsAroundCore, which adds its bits
	// to the same two cells.
	constituent.BeginPunctuationMasks[constituent.CoreBegin] = constituent.BeginPunctuation;
	constituent.EndPunctuationMasks[constituent.CoreEnd] = constituent.EndPunctuation;
}

// Children of brackets grow inwards: to the left from the closing one, to the right from the opening one.
static void openInsideOfBrackets(CGenericConstituent& brackets)
{
	const CLogCoordSystem& coords = *brackets.Graph->LogCoords;
	const CGenericLexicalStructure& words = brackets.Graph->GenericLexicalStructure;
	const CGenericLexicalArc& arc = brackets.GetFirstArc();
	const int begin = brackets.CoreBegin;
	const int end = brackets.CoreEnd;
	Verify(coords.FindPosition(arc.InternalEnd) == end, "a closing bracket lies in two gaps");
	Verify(coords.FindPosition(arc.InternalBegin) == begin, "an opening bracket lies in two gaps");

	// With brackets from 2 to 7, LeftLimit becomes 7 and RightLimit 2. A child from 3 to 6 then
	// passes both side tests, as 7 >= 6 and 3 >= 2. The outer edges stay in BeginPositions and
	// EndPositions beside the inner ones added here.
	brackets.LeftLimit = end;
	brackets.BeginPositions.Add(end);
	// If the closing bracket has no width of its own in the arc, the punctuators of the whole gap
	// are taken instead.
	brackets.BeginPunctuationMasks[end] = arc.InternalEnd < arc.End
	                                          ? coords.GetSeparatorPunctuatorsAfter(words, arc.InternalEnd)
	                                          : coords.GetPosition(end).Punctuators;
	brackets.LeftDistances[end] = CGenericConstituent::InnerEdgeDistance;

	brackets.RightLimit = begin;
	brackets.EndPositions.Add(begin);
	brackets.EndPunctuationMasks[begin] = arc.Begin < arc.InternalBegin
	                                          ? coords.GetSeparatorPunctuatorsBefore(words, arc.InternalBegin)
	                                          : coords.GetPosition(begin).Punctuators;
	brackets.RightDistances[begin] = CGenericConstituent::InnerEdgeDistance;

	// Emergency analysis fills it without asking this graph.
	if (const CGenericModel::CChildSlot* const slot = brackets.Model->FindEmergencyChildSlot())
		brackets.FilledSlots.Add(slot->Index);
}

static void takeIgnorableBracketsAroundCore(CGenericConstituent& word)
{
	for (const CBracketPunctuators* const brackets : word.Graph->LogCoords->GetBrackets().GetOutgoing(word.CoreBegin)) {
		// Only a pair that fits the core at both ends counts. Several such pairs may enclose one
		// word, and their punctuators add up.
		if (brackets->IsIgnorable && brackets->End == word.CoreEnd) {
			word.BeginPunctuationMasks[word.CoreBegin] |= GetPunctuatorSet(brackets->Construction->GetLeftBracket());
			word.EndPunctuationMasks[word.CoreEnd] |= GetPunctuatorSet(brackets->Construction->GetRightBracket());
		}
	}
}

// A restored word never stands alone: it covers at least the words that one of its templates needs beside it.
static void widenOverRequiredWords(CGenericConstituent& restored)
{
	constexpr int noTemplate = std::numeric_limits<int>::max();
	int leastBefore = noTemplate;
	int leastAfter = noTemplate;
	for (const CEllipsisTemplateItem* const item : restored.Model->EllipsisItems) {
		if (item->IsEllipted())
			continue;
		const int before = item->CountEllipsedBefore();
		const int after = item->CountEllipsedAfter();
		// A template that needs more words than there are is passed over: with CoreBegin 1 and two
		// words needed before it, 1 - 2 is below 0.
		if (restored.CoreBegin - before < 0 || restored.CoreEnd + after > restored.Graph->GetPositionCount())
			continue;
		// The minima are independent, so no usable template needs less on either side. Items that
		// need 2 before and 1 after, and 1 before and 3 after, give 1 and 1.
		leastBefore = std::min(leastBefore, before);
		leastAfter = std::min(leastAfter, after);
		restored.BeginPunctuationMasks[restored.CoreBegin] |= item->GetPunctuators();
		restored.EndPunctuationMasks[restored.CoreEnd] |= item->GetPunctuators();
	}
	// Both minima are set together, so one test serves for both. With a core at 5 and minima of 1
	// and 1 the extent becomes 4 to 6, and CanHaveOnLeft and CanHaveOnRight of a parent go by
	// these edges.
	if (leastBefore != noTemplate) {
		restored.ExtendedBegin -= leastBefore;
		restored.ExtendedEnd += leastAfter;
	}
}

static void selectDefaultOfHeaderCategory(CGenericConstituent& constituent, TGrammarCategory CMainHeader::*category)
{
	const CMainHeader& header = constituent.Graph->Dictionary.Header();
	constituent.GrammarValue.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, category));
}

// Wherever it may reach, it starts with the values of the bare core; children and conjuncts add theirs.
static void startWithValuesOfBareCore(CGenericConstituent& constituent)
{
	// ModelGrammarValue starts from the fixed grammemes alone, not from the full GrammarValue,
	// because it records what relations have made possible so far.
	const CGrammarValueSet& bareCore = constituent.Model->FixedGrammemesValue;
	constituent.ModelGrammarValue = bareCore;
	constituent.ChildGrammarValue = constituent.Model->SlotValue;
	constituent.LeftGrammarValues.Assign(bareCore);
	constituent.RightGrammarValues.Assign(bareCore);
	constituent.LeftConjunctGrammarValues.Assign(bareCore);
	constituent.RightConjunctGrammarValues.Assign(bareCore);
}

static void linkAddedConstituent(const CGenericConstituent& added)
{
	for (CGenericConstituent* const other : added.Graph->Constituents) {
		// A core without width begins and ends at the same position, so it would otherwise become
		// its own neighbour.
		if (other == &added)
			continue;
		// The calls link both ways, so nothing needs to be added on the new constituent's side.
		if (other->CanBeginAt(added.CoreEnd))
			other->AddLeftNeighbour(added.Id);
		if (other->CanEndAt(added.CoreBegin))
			other->AddRightNeighbour(added.Id);
	}
}

void CGenericConstituent::Initialize(int id)
{
	Id = id;
	createCandidateTables(*this);
	startPositionsAtCore(*this);
	if (HasCore())
		takePunctuatorsOfCore(*this);
	if (IsBracketed())
		openInsideOfBrackets(*this);
	else
		takeIgnorableBracketsAroundCore(*this);

	// The model may have been narrowed since construction, so the values copied then are replaced.
	LexicalClasses = Model->ActiveClasses;
	GrammarValue = Model->GrammarValue;
	// Has to follow the two assignments above, which would bring a cleared constituent back to
	// life.
	if (!ApplyCapitalizationGrammemes())
		Clear();
	selectDefaultOfHeaderCategory(*this, &CMainHeader::FilledSlotCategory);
	startWithValuesOfBareCore(*this);
	// Comes last because the admitted rules depend on the grammar value settled above.
	FilterConjunctionRules();
}

void CGenericConstituent::InitializeAdded()
{
	createCandidateTables(*this);
	startPositionsAtCore(*this);
	// Follows startPositionsAtCore, which would undo the widening and zero the punctuation masks.
	if (!HasCore())
		widenOverRequiredWords(*this);

	LexicalClasses = Model->ActiveClasses;
	GrammarValue = Model->GrammarValue;
	// Capitals take the default grammeme here, where Initialize goes by how the word is written.
	selectDefaultOfHeaderCategory(*this, &CMainHeader::CapitalizationCategory);
	selectDefaultOfHeaderCategory(*this, &CMainHeader::FilledSlotCategory);
	startWithValuesOfBareCore(*this);
	linkAddedConstituent(*this);
	// Narrows the values just copied from the model, so it can't come before them.
	ApplySlots();
}

// --- Matches of ellipsis templates

void CGenericConstituent::InsertEllipsisMatch(const CEllipsisMatch& match)
{
	// Finds the first match that is strictly worse. Inserting 7 into 9, 7, 7, 4 puts it before the
	// 4, so equals keep their order of arrival and the front stays the best.
	const auto worse =
		std::ranges::upper_bound(EllipsisTemplates, match.Quality, std::greater(), &CEllipsisMatch::Quality);
	EllipsisTemplates.insert(worse, match);
	ellipsisTemplatePointers.clear();
}

const CArray<const CEllipsisTemplateItem*>& CGenericConstituent::GetEllipsisTemplatePointers() const
{
	// Only the sizes are compared, so a change to the matches that keeps their number must clear
	// the pointer list itself. The returned list holds until the next such change.
	if (ellipsisTemplatePointers.size() != EllipsisTemplates.size()) {
		ellipsisTemplatePointers.resize(EllipsisTemplates.size());
		std::ranges::transform(EllipsisTemplates, ellipsisTemplatePointers.begin(), &CEllipsisMatch::Item);
	}
	return ellipsisTemplatePointers;
}

std::uint32_t CGenericConstituent::GetEllipsisPunctuationAtBegin() const
{
	std::uint32_t punctuators = 0;
	for (const CEllipsisMatch& match : EllipsisTemplates)
		punctuators |= match.Item->GetPunctuators();
	const CLogCoordPosition& position = Graph->LogCoords->GetPosition(CoreBegin);
	// Punctuators that the templates name but the gap lacks are dropped first: bits 0110 from the
	// templates and 0011 in the gap leave 0010. Without matches the mask passed on is 0.
	return position.CloseOverCombinations(punctuators & position.Punctuators);
}

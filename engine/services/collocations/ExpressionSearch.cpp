/*
 * Finds what the dictionary knows about a phrase: collocations, templates, special words and the
 * lexeme of its main word. FindExpressions first turns the fragments into a flat list of readings,
 * then puts every reading through the three searches, which all add to one result. Only when no
 * reading has given a template does it build structure trees, from the first readings. The order
 * of the readings therefore matters, as the trees and the head lexeme depend on it.
 */
#include "services/collocations/ExpressionSearch.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

using SembraEngine::CFoundCollocation;
using SembraEngine::CSpecialWord;
using SembraEngine::TExpressionKind;

namespace {

// One way to read the phrase: its main word, and the slot through which that hangs on the sentence.
struct CPhraseReading {
	CPreciseConstituent* Word;
	const CSurfaceSlotInstance* Slot;
};

CArray<CPhraseReading> collectReadings(const CCollocationFragments& fragments)
{
	CArray<CPhraseReading> readings;
	for (const CCollocationFragment& fragment : fragments) {
		for (const CPreciseConstituent* const element : fragment.Elements) {
			// The main word hangs on the element through its only child slot. An element with no
			// child or with two gives no readings, while one slot with three distinct fillers
			// gives three.
			if (element->ChildCount() != 1)
				continue;
			const CPreciseChildSlot& slot = element->Children.front();
			for (CPreciseConstituent* const word : GetDistinctFillers(slot))
				readings.push_back({word, slot.SurfaceSlot});
		}
	}
	return readings;
}

TExpressionKind getKindForHosts(const CCollocation& collocation)
{
	// The kinds are translated one by one, so that the numbers behind the two enumerations may
	// differ. A value outside the three ends in the internal error.
	switch (collocation.GetKind()) {
	case CCollocation::TKind::Collocation:
		return TExpressionKind::Collocation;
	case CCollocation::TKind::Term:
		return TExpressionKind::Term;
	case CCollocation::TKind::Idiom:
		return TExpressionKind::Idiom;
	}
	GenerateInternalError("no such kind of collocation");
}

class CCollocationSink final : public CPreciseCollocationMatcher::IMatchSink {
public:
	// The sink keeps a reference, so the list must outlive it.
	explicit CCollocationSink(CArray<CFoundCollocation>& found) : found(found) {}

	void OnMatch(const CPreciseCollocationMatcher::CMatch& match) override
	{
		RecordCollocation(match.RootItem->GetCollocation());
	}

private:
	CArray<CFoundCollocation>& found;

	void RecordCollocation(const CCollocation& collocation)
	{
		const CCollocationItem& root = collocation.GetRootItem();
		// Items without classes are turned down here too, before the record below takes the first
		// class of the root.
		if (HasRejectedItemClasses(root))
			return;
		const CObjectDebugInfo& info = GetDebugInfoOf(&collocation);
		const auto type = static_cast<std::int16_t>(info.Type());
		// Several readings may lead to the same expression. Type and identifier together tell it
		// apart: 15 of one type and 15 of another are both kept.
		if (std::ranges::any_of(found, [&](const CFoundCollocation& known) {
				return known.ObjectType == type && known.TarvikId == info.TarvikId();
			}))
			return;
		found.push_back(
			{.ObjectType = type,
		     .TarvikId = info.TarvikId(),
		     .Kind = getKindForHosts(collocation),
		     .ClassTarvikId = CSemanticDictionary::Of(&collocation).GetClassTarvikId(*root.GetClasses().begin()),
		     .Name = info.Name()});
	}

	// Only expressions whose words are all known are worth telling, and a semantic class is any word for its meaning.
	static bool HasRejectedItemClasses(const CCollocationItem& item)
	{
		// One bad item anywhere rejects the whole expression: if the root is lexical but a child
		// allows one lexical and one other class, the result is true.
		CCollocationItem::CClasses classes;
		item.GetClasses(classes);
		return classes.empty() || !std::ranges::all_of(classes, &CSemanticClass::IsLexical) ||
		       std::ranges::any_of(item.GetChildren(), HasRejectedItemClasses);
	}
};

// Of all words below a constituent. Several may share what is below them.
void CollectSpecialWords(CPreciseConstituent& constituent, CPreciseConstituentSet& visited, CArray<CSpecialWord>& words)
{
	// FindExpressions passes the same set for all readings. Without it, a constituent would be
	// searched again along every path that leads to it.
	if (!visited.Add(constituent))
		return;
	for (const CPreciseChildSlot& slot : constituent.Children) {
		for (CPreciseConstituent* const word : GetDistinctFillers(slot)) {
			// A coreless constituent has no word of its own to report, but the search still goes
			// on below it.
			const CGenericLexicalArc* const arc = word->IsCoreless() ? nullptr : word->GetCoreArc();
			if (arc != nullptr && word->GetFirstLexicalClass().IsSpecial() &&
			    std::ranges::find(words, arc->Text, &CSpecialWord::Text) == words.end())
				words.push_back({GetDebugInfoOf(&word->GetFirstLexicalClass()).TarvikId(), arc->Text});
			CollectSpecialWords(*word, visited, words);
		}
	}
}

// A reading that an earlier tree describes needs none of its own.
void addTree(const CPhraseReading& reading, CTextExpressions& found)
{
	// Matching also hands over the shared TreeConstituents, while the known matches start afresh
	// for each tree and reading.
	const auto describesReading = [&](const std::unique_ptr<CStructureTreeNode>& tree) {
		CStructureTreeNode::CKnownMatches known;
		return tree->Match(*reading.Word, *reading.Slot, found.TreeConstituents, known);
	};
	if (std::ranges::any_of(found.Trees, describesReading))
		return;
	if (std::unique_ptr<CStructureTreeNode> tree = CStructureTreeNode::BuildRoot(*reading.Word, *reading.Slot)) {
		// The new tree has to go through the same match as the earlier ones, so that
		// TreeConstituents is passed along for it as well. This is more than a check.
		const bool isMatched = describesReading(tree);
		Verify(isMatched, "a tree doesn't describe the reading that it was made from");
		// Only the pointer moves into the list. The node keeps its address, even when the list
		// grows later.
		found.Trees.push_back(std::move(tree));
	}
}

} // namespace

CTextExpressions FindExpressions(const CTextAnalysis& analysis, CEngineContext& context)
{
	constexpr std::size_t MaxReadingsWithTree = 2;
	const CEngineContextScope contextScope(context);
	const CPreciseCollocationMatcher expressions = {.FirstFillerOnly = false,
	                                                .IncludeFlaggedCollocations = true,
	                                                .CollectItemMatches = false,
	                                                .StrictRootFreeChildren = true};
	const CPreciseCollocationTemplateMatcher templates = {context.Source().Dictionary.Get()};

	CTextExpressions found;
	CCollocationSink sink(found.Collocations);
	CPreciseConstituentSet searchedForSpecialWords;
	const CArray<CPhraseReading> readings = collectReadings(analysis.Fragments);
	for (const CPhraseReading& reading : readings) {
		expressions.MatchRootCollocations(*reading.Word, context.Switches.EnabledCollocationSources, sink);
		templates.MatchTemplates(*reading.Word, found.Templates);
		CollectSpecialWords(*reading.Word, searchedForSpecialWords, found.SpecialWords);
	}
	// This can be decided only after the loop, since any reading may have given a template.
	if (found.Templates.empty()) {
		// With five readings, only the first two are tried. If the tree of the first describes the
		// second as well, there is just one tree.
		for (const CPhraseReading& reading : readings | std::views::take(MaxReadingsWithTree))
			addTree(reading, found);
	}
	// Without readings, or without a lexeme for the first one, HeadLexeme stays empty.
	if (const CLexeme* const head = readings.empty() ? nullptr : readings.front().Word->PreciseModel->GetFirstLexeme())
		found.HeadLexeme = head->GetLemma();
	return found;
}

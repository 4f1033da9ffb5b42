/*
 * Lets each text of a parallel pair help in choosing the meanings of the other, by putting hints
 * into the current engine context. After the rough graphs, classes that occur on both sides become
 * hints. After the precise graphs this is repeated, and then the classes and fixed expressions of
 * each side are looked up in the other language, what they are called there is expected on that
 * side, and both sides are rated anew. Semantic graphs pass on their expressions too, but as links
 * between parent and child. Class numbers go through the common numbering before they become
 * hints.
 */
#include "services/parallel/ParallelHints.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationSource.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/TranslationEquivalents.h"
#include "lexical/graph/SegmentKinds.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

using CClassNumbers = CHashSet<std::int32_t>;
using CClasses = COrderedMap<const CSemanticClass*, std::monostate>;
using CCollocations = COrderedMap<const CCollocation*, std::monostate>;

// Two languages number the meanings of their words apart: 140 is a girl in one and a doctor in the other. So nothing
// crosses the border but classes that both have.
std::int32_t getCommonNumber(const CSemanticClass& meaning) { return meaning.GetLinkedClass().GetNumber(); }

// The map serves as a set, with an empty value for each key.
template <class T>
void addOnce(COrderedMap<const T*, std::monostate>& set, const T* object)
{
	if (!set.contains(object))
		set.Add(object, {});
}

// Both sets must hold common numbers already. From {140, 200, 310} and {5, 200, 310} the hints are
// 200 and 310.
void addCommonHints(const CClassNumbers& source, const CClassNumbers& target)
{
	for (const std::int32_t number : source) {
		if (target.contains(number))
			GetCurrentEngineContext().Hints.Objects.insert(number);
	}
}

// ==== Rough graphs

// Where a function word may begin and another one end, nobody knows whether there is a meaning at all.
void CollectMarkedGenericClasses(const CGenericConstituentsGraph& graph, CClassNumbers& numbers)
{
	CArray<const CGenericConstituent*> words;
	CDynamicBitSet beginsOfFunctionWords, endsOfFunctionWords;
	const std::int32_t grammaticalRoot = graph.Dictionary.Header().GrammaticalRootClass;
	// A pass of its own, since a function word may come later in the list than a word that it
	// rules out.
	for (const CGenericConstituent* const constituent : graph.Constituents) {
		if (!constituent->IsAlive() || !constituent->IsWordOfDictionary())
			continue;
		words.push_back(constituent);
		if (constituent->Model->HasClassId(grammaticalRoot)) {
			beginsOfFunctionWords.Add(constituent->CoreBegin);
			endsOfFunctionWords.Add(constituent->CoreEnd);
		}
	}
	for (const CGenericConstituent* const word : words) {
		// Begin and end are looked up separately, so two different function words can rule out a
		// third word. With function words at 3-5 and 5-9, a word at 3-9 is skipped though neither
		// of them covers it, while one at 3-12 stays unless some function word ends at 12.
		// Function words themselves are skipped by the same test.
		if (beginsOfFunctionWords.Contains(word->CoreBegin) && endsOfFunctionWords.Contains(word->CoreEnd))
			continue;
		for (const int index : word->LexicalClasses) {
			const CSemanticClass& common = word->Model->GetClass(index).GetLinkedClass();
			// It is the common class that must be normal here, not the word's own one.
			if (common.IsNormal())
				numbers.insert(common.GetNumber());
		}
	}
}

CClassNumbers collectClassesOfSide(const CParallelAnalysisSide& side)
{
	CClassNumbers numbers;
	// The numbers add up over the graphs, while the positions of function words are collected
	// afresh for each.
	for (const CParallelGraphRecord& record : side.Graphs)
		CollectMarkedGenericClasses(*record.GenericGraph, numbers);
	return numbers;
}

// ==== Precise graphs

void CollectMarkedLexicalClasses(std::span<CPreciseConstituent* const> roots, CClasses& classes)
{
	for (const CPreciseConstituent* const constituent : CollectFamilies(roots)) {
		// Keeps the language's own classes rather than common numbers, because the search for
		// equivalents starts from them; getCommonNumbers converts them where both sides are
		// compared.
		for (const int index : constituent->LexicalClasses) {
			const CSemanticClass& meaning = constituent->GetGenericModel().GetClass(index);
			if (meaning.IsNormal())
				addOnce(classes, &meaning);
		}
	}
}

CClassNumbers getCommonNumbers(const CClasses& classes)
{
	CClassNumbers numbers;
	for (const CSemanticClass* const meaning : std::views::keys(classes))
		numbers.insert(getCommonNumber(*meaning));
	return numbers;
}

// ==== Fixed expressions

class CCollocationSink final : public CPreciseCollocationMatcher::IMatchSink {
public:
	CCollocations Found;

	void OnMatch(const CPreciseCollocationMatcher::CMatch& match) override
	{
		// Just the expression matters, not where or how often it occurs, so repeated matches count
		// once.
		addOnce(Found, &match.RootItem->GetCollocation());
	}
};

// A program that gathers expressions from texts is no authority on their translation.
CDynamicBitSet GetParallelCollocationSources(const CSemanticDictionary& dictionary)
{
	CDynamicBitSet sources;
	for (const int source : GetCurrentEngineContext().Switches.EnabledCollocationSources) {
		// The same switches serve both languages, whose dictionaries may have different numbers of
		// sources, so the range is checked before the source is read. With 0, 2 and 5 enabled,
		// four sources and number 2 gathered by a program, only 0 is left.
		if (source < dictionary.CollocationSources().Count() && !dictionary.CollocationSources()[source]->IsGathered())
			sources.Add(source);
	}
	return sources;
}

CPreciseCollocationMatcher createMatcher()
{
	CPreciseCollocationMatcher matcher;
	matcher.SyntacticMode = true;
	matcher.FirstFillerOnly = false;
	matcher.IncludeFlaggedCollocations = true;
	matcher.AllowIdioms = false;
	matcher.UseMovementResultSlots = true;
	// The sink reads nothing but the root item of a match, so the matches of single items aren't
	// needed.
	matcher.CollectItemMatches = false;
	return matcher;
}

CXmlLogNodeScope openMatchesNode()
{
	CXmlLog& log = GetCurrentDebugLog();
	// Built directly in the caller's variable, so the node stays open for as long as that variable
	// lives.
	return {&log, log.IsEnabled(), u"MatchedCollocations", u"MatchedCollocations"};
}

// What words and expressions of one language are called in another.
class CEquivalents {
public:
	// Keeps references, so both dictionaries must outlive the object and its copies.
	CEquivalents(const CSemanticDictionary& source, const CSemanticDictionary& target) : source(source), target(target)
	{
	}

	CClasses Classes;
	CCollocations Collocations;

	void AddOfClasses(const CClasses& meanings)
	{
		for (const CSemanticClass* const meaning : std::views::keys(meanings)) {
			FindTranslationEquivalentsByNumber(source, meaning, target, foundClasses, foundCollocations);
			// The two arrays are reused by the next search, so their content is taken over after
			// each one.
			addFound();
		}
	}
	void AddOfCollocations(const CCollocations& collocations)
	{
		for (const CCollocation* const collocation : std::views::keys(collocations)) {
			// A term is a name for a class, so the class is carried over instead of the
			// expression. Its names in the other language come back in ForEachRootItem. If that
			// language has no such class, the term gives nothing.
			if (collocation->GetKind() == CCollocation::TKind::Term) {
				const CSemanticClass* const meaning = source.GetClass(collocation->GetClass());
				if (const CSemanticClass* const same = FindClassInOtherLanguage(meaning, target))
					addOnce(Classes, same);
			} else {
				FindTranslationEquivalents(source, collocation, target, foundClasses, foundCollocations);
				addFound();
			}
		}
	}

	// Of the expressions themselves, and of the terms for what a class means.
	template <class TVisit>
	void ForEachRootItem(TVisit visit) const
	{
		// An expression that is a term of a listed class and is also listed itself gets visited
		// twice.
		for (const CSemanticClass* const meaning : std::views::keys(Classes)) {
			for (const CCollocation* const term : meaning->GetTerms())
				visit(term->GetRootItem());
		}
		for (const CCollocation* const collocation : std::views::keys(Collocations))
			visit(collocation->GetRootItem());
	}

private:
	const CSemanticDictionary& source;
	const CSemanticDictionary& target;
	CArray<const CSemanticClass*> foundClasses;
	CArray<const void*> foundCollocations;

	void addFound()
	{
		for (const CSemanticClass* const meaning : foundClasses)
			addOnce(Classes, meaning);
		// The search returns untyped pointers, and the cast checks nothing: they must really be
		// collocations.
		for (const void* const collocation : foundCollocations)
			addOnce(Collocations, static_cast<const CCollocation*>(collocation));
	}
};

// ==== What is expected on the other side

class CExpectations {
public:
	// Keeps only the language, so a copy, such as the one held by a lambda, doesn't depend on the
	// dictionary.
	explicit CExpectations(const CSemanticDictionary& dictionary) : language(dictionary.GetLanguage()) {}

	void AddClass(const CSemanticClass& meaning) const
	{
		// The hint holds for one language, the one in which the meaning is expected. It goes into
		// the current context, which is why the methods here can be const.
		GetCurrentEngineContext().AddObjectHint(getCommonNumber(meaning), language);
	}

	// An item that names a whole field of meanings says nothing about its word.
	void MarkCollocationTemplateObjects(const CCollocationItem& item) const
	{
		for (const CSemanticClass* const meaning : classesOf(item))
			addWordMeaning(*meaning);
		// Goes down the whole tree, so a word deep inside an expression is expected as much as its
		// root.
		for (const CCollocationItem& child : item.GetChildren())
			MarkCollocationTemplateObjects(child);
	}

	void MarkCollocationTemplateLinks(const CCollocationItem& item) const
	{
		// Links are made between an item and its direct children. An item without classes makes
		// none, but the search goes on below it. A root without children leaves no hint at all,
		// unlike in MarkCollocationTemplateObjects.
		const CCollocationItem::CClasses parents = classesOf(item);
		for (const CCollocationItem& child : item.GetChildren()) {
			for (const CSemanticClass* const parent : parents)
				MarkCollocationTemplateChildLinks(*parent, child);
			MarkCollocationTemplateLinks(child);
		}
	}

private:
	const std::uint16_t language;

	static CCollocationItem::CClasses classesOf(const CCollocationItem& item)
	{
		CCollocationItem::CClasses classes;
		item.GetClasses(classes);
		return classes;
	}
	void addWordMeaning(const CSemanticClass& meaning) const
	{
		if (meaning.IsLexical())
			AddClass(meaning);
	}

	void MarkCollocationTemplateChildLinks(const CSemanticClass& parent, const CCollocationItem& child) const
	{
		const CCollocationItem::CClasses children = classesOf(child);
		// Without a class for the child there is no link to expect, and the parent isn't marked on
		// its account either.
		if (children.empty())
			return;
		addWordMeaning(parent);
		for (const CSemanticClass* const meaning : children) {
			addWordMeaning(*meaning);
			// Every surface slot is combined with every semantic one. For one parent, a child with
			// 3 classes, 2 surface slots and no restriction on semantic slots gives 3 * 2 * 1 = 6
			// pair hints. Classes that aren't lexical get these too, though no hint of their own.
			forEachSlot(child.GetSurfaceSlots(), UndefinedSurfaceSlot, [&](std::uint16_t surfaceSlot) {
				forEachSlot(child.GetSemanticSlots(), UndefinedSemanticSlot, [&](std::uint16_t semanticSlot) {
					GetCurrentEngineContext().AddPairHint(
						{getCommonNumber(parent), getCommonNumber(*meaning), surfaceSlot, semanticSlot}, 0, language);
				});
			});
		}
	}
	template <class TVisit>
	static void forEachSlot(const CItemRestriction<std::uint16_t>& slots, std::uint16_t any, TVisit visit)
	{
		// No restriction means one visit with the undefined slot; a restriction that is there but
		// lists nothing means no visit.
		if (slots.IsAbsent())
			return visit(any);
		for (const std::uint16_t slot : slots)
			visit(slot);
	}
};

// ==== Each side to the other

// What the words and the expressions of a text are called in the other language.
CEquivalents findEquivalents(const CSemanticDictionary& source, const CClasses& marked,
                             const CCollocations& collocations, const CSemanticDictionary& target)
{
	CEquivalents equivalents(source, target);
	equivalents.AddOfClasses(marked);
	equivalents.AddOfCollocations(collocations);
	// Each equivalent class is expected here, lexical or not, unlike the classes of an
	// expression's items. The terms and expressions are left to the caller, who decides whether to
	// mark objects or links.
	for (const CSemanticClass* const meaning : std::views::keys(equivalents.Classes))
		CExpectations(target).AddClass(*meaning);
	return equivalents;
}

void TransferPreciseCollocations(const CParallelAnalysisSide& side, const CParallelAnalysisSide& other,
                                 const CClasses& marked)
{
	// One sink for all graphs of the side, so an expression found in several of them is looked up
	// once.
	CCollocationSink sink;
	{
		const CXmlLogNodeScope node = openMatchesNode();
		const CDynamicBitSet sources = GetParallelCollocationSources(side.Dictionary);
		for (const CParallelGraphRecord& record : side.Graphs)
			createMatcher().MatchCollocations(record.PreciseRoots, sources, sink);
	}
	// Searches from this side's language into the other's, so the hints hold for the other side.
	findEquivalents(side.Dictionary, marked, sink.Found, other.Dictionary)
		.ForEachRootItem([expectations = CExpectations(other.Dictionary)](const CCollocationItem& root) {
			expectations.MarkCollocationTemplateObjects(root);
		});
}

void RescoreConstituentTrees(std::span<CPreciseConstituent* const> roots)
{
	// The new hints enter here as one component of each constituent's quality. This pass has to be
	// over before the filler variants are prepared, or they would be prepared with old ratings.
	for (CPreciseConstituent* const constituent : CollectFamilies(roots)) {
		constituent->ProperQuality.Set(TProperComponent::LexicalVariantParallelAnalysis,
		                               constituent->CalculateLexicalVariantQuality().ParallelAnalysis);
	}
	CPreciseConstituentSet prepared;
	for (CPreciseConstituent* const root : roots)
		PrepareFillerVariantsRecursively(*root, prepared, TConjunctRating::ByClasses);
}

void RescoreSide(const CParallelAnalysisSide& side)
{
	const CParallelSideScope scope(side);
	for (const CParallelGraphRecord& record : side.Graphs)
		RescoreConstituentTrees(record.PreciseRoots);
}

} // namespace

void CollectCommonGenericClasses(const CParallelAnalysisSide& source, const CParallelAnalysisSide& target)
{
	// Both sides are read before the caches are cleared and the hints change.
	const CClassNumbers ofSource = collectClassesOfSide(source);
	const CClassNumbers ofTarget = collectClassesOfSide(target);
	GetCurrentEngineContext().ClearCaches(QualityUnit);
	addCommonHints(ofSource, ofTarget);
}

void MatchCollocations(CParallelAnalysisSide& source, CParallelAnalysisSide& target)
{
	CClasses ofSource, ofTarget;
	for (const CParallelGraphRecord& record : source.Graphs)
		CollectMarkedLexicalClasses(record.PreciseRoots, ofSource);
	for (const CParallelGraphRecord& record : target.Graphs)
		CollectMarkedLexicalClasses(record.PreciseRoots, ofTarget);
	// If either side has no normal class there is nothing to compare: caches, hints and ratings
	// stay as they were.
	if (ofSource.empty() || ofTarget.empty())
		return;

	GetCurrentEngineContext().ClearCaches(2 * QualityUnit);
	addCommonHints(getCommonNumbers(ofSource), getCommonNumbers(ofTarget));
	TransferPreciseCollocations(source, target, ofSource);
	TransferPreciseCollocations(target, source, ofTarget);
	// Both transfers must be done before either side is rated, since the hints for the source come
	// from the second one.
	RescoreSide(source);
	RescoreSide(target);
}

// Works in one direction; for the other it takes a call with the other side's graphs and the
// dictionaries swapped. It leaves hints but rates nothing itself.
void TransferSemanticGraphCollocations(const CSemanticDictionary& dictionary, const CSemanticGraphs& graphs,
                                       const CSemanticDictionary& other)
{
	CClasses marked;
	CCollocationSink sink;
	{
		const CXmlLogNodeScope node = openMatchesNode();
		const CDynamicBitSet sources = GetParallelCollocationSources(dictionary);
		for (const CSemanticGraph& graph : graphs) {
			CollectMarkedLexicalClasses(graph.Roots, marked);
			graph.MatchCollocations(sources, sink);
		}
	}
	// Runs after the last graph, so the equivalents are looked up once for all that the graphs
	// have in common.
	findEquivalents(dictionary, marked, sink.Found, other)
		.ForEachRootItem([expectations = CExpectations(other)](const CCollocationItem& root) {
			expectations.MarkCollocationTemplateLinks(root);
		});
}

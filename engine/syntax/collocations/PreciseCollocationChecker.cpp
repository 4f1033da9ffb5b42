/*
 * Runs the matcher over a graph or a single best tree and turns its matches into link bonuses,
 * marks on words and restricted classes. Old collocation qualities are removed first; then each
 * match goes to OnMatch, which rates it and notes the idioms found; only after the last match is
 * each word settled by those notes. Variants or states are brought up to date at the end, if
 * something has changed. The run object holds the notes, while the checker keeps the results.
 */
#include "syntax/collocations/PreciseCollocationChecker.h"

#include "context/EngineContext.h"
#include "syntax/collocations/UsedCollocations.h"
#include "syntax/links/NonTreeLink.h"

// One run of the checker: takes the matches, and then settles each word by them.
class CPreciseCollocationChecker::CRun final : public CPreciseCollocationMatcher::IMatchSink {
public:
	CPreciseCollocationMatcher Matcher;

	explicit CRun(CPreciseCollocationChecker& checker)
		: Matcher{.SyntacticMode = checker.SyntacticMode,
	              .NonTreeLinks = checker.NonTreeLinks,
	              .UseMovementResultSlots = checker.UseMovementResultSlots,
	              .CollectItemMatches = checker.DoApplyQualities},
		  checker(checker),
		  rater(Matcher, checker.itemValues)
	{
		Verify(checker.DoCheckIdiomClasses || checker.DoApplyQualities, "the collocation checker has nothing to do");
		// The results of the previous run are dropped here, so the entry points may change
		// IsChanged only after the run has been built.
		checker.FailedConstituents = {};
		checker.IsChanged = false;
	}

	// Without qualities nothing but idioms matters.
	const CDynamicBitSet& GetSources() const
	{
		// The empty set is a subset of any enabled sources, so the matcher still goes by the
		// listed roots; idioms pass there by a setting of their own and not by their source.
		return checker.DoApplyQualities ? GetCurrentEngineContext().Switches.EnabledCollocationSources : noSources;
	}

	void OnMatch(const CPreciseCollocationMatcher::CMatch& match) override
	{
		const CCollocationItem& root = *match.RootItem;
		CPreciseConstituent& word = match.GetRootWord();
		if (checker.DoApplyQualities) {
			// Several collocations may share a root word; only the first to mark it counts as a
			// change.
			checker.IsChanged |= !std::exchange(word.IsRootOfCollocation, true);
			checker.IsChanged |= rater.Rate(match);
		}
		if (root.GetCollocation().IsIdiom()) {
			if (checker.DoCheckIdiomClasses)
				addIdiomClasses(root, word);
			// It has no link to be rewarded, but asks for a certain form.
			if (match.Filler == nullptr && root.GetExpression() != nullptr)
				idiomRoots.insert(&word);
		}
		if (checker.DoRegisterUsedCollocations)
			RegisterUsedCollocation(root.GetCollocation(), nullptr, OU_InNotBestStructure);
	}

	// After all matches.
	void Settle(CPreciseConstituent& word)
	{
		// The mark is written anew for every word, so one left by an earlier run is cleared when
		// no idiom supports it now, and the word is rated again either way.
		const bool isIdiomRoot = idiomRoots.contains(&word);
		bool mustBeRated = std::exchange(word.IsInCollocation, isIdiomRoot) != isIdiomRoot;
		if (checker.DoCheckIdiomClasses && hasIdiomClasses(word)) {
			if (keepClassesOfMatchedIdioms(word))
				mustBeRated = true;
			else
				checker.FailedConstituents.Add(word);
		}
		if (mustBeRated && word.IsOvert())
			word.UpdateLexicalVariantQuality();
		checker.IsChanged |= mustBeRated;
	}
	void SettleTree(CPreciseConstituent& root)
	{
		// Only one child for each slot is followed, so this suits the best tree; a graph has its
		// words settled from the collected set.
		Settle(root);
		for (const CPreciseChildSlot& slot : root.Children)
			SettleTree(slot.Child());
	}

private:
	CPreciseCollocationChecker& checker;
	const CDynamicBitSet noSources = {};
	CCollocationRater rater;
	CPreciseConstituentMap<CDynamicBitSet> idiomClasses; // for which an idiom has matched
	CHashSet<const CPreciseConstituent*> idiomRoots;

	// An idiom at a proform justifies the classes of the word that has moved from there. Links may form a cycle, so
	// each is followed once.
	void addIdiomClasses(const CCollocationItem& root, const CPreciseConstituent& word)
	{
		// One set serves the whole recursion. If link 0 leads from one proform to a second and
		// link 1 leads back, both are followed once and the search ends.
		CDynamicBitSet followedLinks;
		const bool hasClass = addIdiomClasses(root, word, followedLinks);
		Verify(hasClass || HasProformModel(word), "an idiom has matched a word that has none of its classes");
	}
	// Answers whether the word itself has any.
	bool addIdiomClasses(const CCollocationItem& root, const CPreciseConstituent& word, CDynamicBitSet& followedLinks)
	{
		// The classes are noted for the moved word and not for the proform, whose own classes are
		// borrowed. Uniting them lets several idioms each justify a part.
		if (!HasProformModel(word)) {
			const CDynamicBitSet classes =
				Matcher.GetClassesMatchingItem(root, word.GetGenericModel(), word.LexicalClasses);
			idiomClasses[&word].Unite(classes);
			return !classes.IsEmpty();
		}
		const std::span<CPreciseNonTreeLink* const> links = Matcher.GetLinks();
		for (int i = 0; i < std::ssize(links); ++i) {
			const CPreciseNonTreeLink& link = *links[i];
			// Comparing the originals lets a link made for another copy of the proform count for
			// this one.
			if (followedLinks.Contains(i) || link.IsImproperLink || !link.IsOfType(TNonTreeLinkType::Movement) ||
			    link.Proform->OriginalConstituent != word.OriginalConstituent)
				continue;
			followedLinks.Add(i);
			Matcher.ForEachCopyOf(*link.Controller,
			                      [&](CPreciseConstituent& moved) { addIdiomClasses(root, moved, followedLinks); });
		}
		return false;
	}

	static bool hasIdiomClasses(const CPreciseConstituent& word)
	{
		return word.LexicalClasses.Intersects(word.GetGenericModel().Family->ClassesWithIdioms) &&
		       !HasProformModel(word);
	}

	// And those that need no idiom. False, and nothing changes, when none would be left.
	bool keepClassesOfMatchedIdioms(CPreciseConstituent& word) const
	{
		// With classes 1, 2 and 3, of which 2 and 3 need idioms, and a match for 3 alone, 1 and 3
		// are kept. A word with class 2 alone and no match would keep nothing, and so it fails.
		CDynamicBitSet kept = word.LexicalClasses;
		kept.Subtract(word.GetGenericModel().Family->ClassesWithIdioms);
		if (const CDynamicBitSet* const matched = idiomClasses.Find(&word))
			kept.Unite(*matched);
		return word.RestrictLexicalClasses(kept);
	}
};

void CPreciseCollocationChecker::CheckGraph(std::span<CPreciseConstituent* const> roots)
{
	// All words are collected before anything is matched, and they are settled only when all
	// matches are in, since an idiom found at one word may justify the classes of another.
	CRun run(*this);
	run.Matcher.FirstFillerOnly = false;
	CPreciseConstituentSet constituents;
	for (CPreciseConstituent* const root : roots)
		CollectPreciseConstituentsRecursively(*root, constituents);

	CIdentityMap<CPreciseConstituent*> byOriginal;
	if (run.Matcher.HasCommonChildLinks()) {
		for (CPreciseConstituent* const constituent : constituents)
			byOriginal.Add(constituent->OriginalConstituent, constituent);
		run.Matcher.ConstituentsByOriginal = &byOriginal;
	}
	// This must come before the matching: later it would take away the bonuses that this run has
	// just given.
	if (DoApplyQualities) {
		for (CPreciseConstituent* const constituent : constituents)
			IsChanged |= constituent->RemoveCollocationQuality();
	}

	run.Matcher.MatchCollocationsAt(constituents, run.GetSources(), run);
	for (CPreciseConstituent* const constituent : constituents)
		run.Settle(*constituent);

	if (IsChanged && DoReorderFillerVariants) {
		const TConjunctRating rating = SyntacticMode ? TConjunctRating::ByClasses : TConjunctRating::BySemanticSlots;
		// The roots may share subtrees, so one set of prepared constituents serves them all.
		CPreciseConstituentSet prepared;
		for (CPreciseConstituent* const root : roots)
			PrepareFillerVariantsRecursively(*root, prepared, rating);
	}
}

bool CPreciseCollocationChecker::CheckConstituent(CPreciseConstituent& root, TLinkEnds linkEnds)
{
	CRun run(*this);
	CIdentityMap<CPreciseConstituent*> byOriginal;
	// The map is needed only where links end in another copy of the tree; it leads from the
	// original to the copy at hand.
	if (linkEnds == TLinkEnds::ByOriginalIdentity && run.Matcher.HasCommonChildLinks()) {
		root.RegisterSubtreeByOriginal(byOriginal);
		run.Matcher.ConstituentsByOriginal = &byOriginal;
	}
	IsChanged = DoApplyQualities && root.RemoveCollocationQualityRecursively();

	run.Matcher.MatchCollocationsInTree(root, run.GetSources(), run);
	run.SettleTree(root);

	if (IsChanged && DoReorderFillerVariants)
		root.UpdateStateRecursively();
	// Words are added only when idiom classes are checked, so without that switch the answer is
	// true.
	return FailedConstituents.empty();
}

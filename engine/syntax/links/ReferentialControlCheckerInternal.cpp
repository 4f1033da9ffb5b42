// Controllers in the sentence of the proform.

#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/links/ReferentialControlChecker.h"
#include "syntax/models/QualityCalculator.h"

namespace {

bool hasWordsBeforeCore(const CPreciseConstituent& anchor) { return anchor.Begin < anchor.CoreBegin; }
bool hasWordsAroundCore(const CPreciseConstituent& anchor)
{
	return hasWordsBeforeCore(anchor) && anchor.CoreEnd < anchor.End;
}

// Two words that are left out at one position go by their dependents.
bool anchorPrecedes(const CPreciseConstituent& a, const CPreciseConstituent& b)
{
	if (&a == &b)
		return true;
	// Cores decide first. With a at 3..4 and b at 5..6 this test fails and the next one succeeds,
	// so a precedes b.
	if (b.CoreBegin < a.CoreEnd)
		return false;
	// Past this line both cores are empty and at the same position, such as 4..4 and 4..4, and the
	// outer bounds have to decide.
	if (b.CoreEnd > a.CoreBegin)
		return true;
	// Dependents on both sides of a enclose b if b has none before its core and doesn't reach
	// further right: a at 2..8 and b at 5..7, with both cores at 5, give true.
	if (hasWordsAroundCore(a))
		return a.End >= b.End && b.Begin == b.CoreBegin;
	if (hasWordsAroundCore(b))
		return a.Begin >= b.Begin && a.End == a.CoreEnd;
	// Here a has dependents on the left alone. It precedes a b that has some on the right, or one
	// that starts further left.
	if (hasWordsBeforeCore(a))
		return b.End > b.CoreEnd || a.Begin > b.Begin;
	// With nothing before a, both need dependents on the right, and those of a must reach further:
	// ends 9 and 7 with the cores at 5 give true. Two words without dependents give false, here
	// and in anchorFollows, so neither can control the other.
	return a.End > b.End && b.End > a.CoreEnd;
}

bool anchorFollows(const CPreciseConstituent& a, const CPreciseConstituent& b)
{
	// A word that shares the anchor of the proform passes this test and that of anchorPrecedes, so
	// it stands on whichever side the rule allows.
	if (&a == &b)
		return true;
	if (b.CoreEnd > a.CoreBegin)
		return false;
	// As in anchorPrecedes, what is left after this are two empty cores at one position.
	if (b.CoreBegin < a.CoreEnd)
		return true;
	if (hasWordsAroundCore(a))
		return a.Begin <= b.Begin && b.End == b.CoreEnd;
	if (hasWordsAroundCore(b))
		return a.Begin == a.CoreBegin && a.End <= b.End;
	// Both have dependents on the left, and those of a must start earlier: begins 2 and 4 with the
	// cores at 5 give true.
	if (hasWordsBeforeCore(a))
		return a.Begin < b.Begin && b.Begin < a.CoreBegin;
	return hasWordsBeforeCore(b) || a.End < b.End;
}

// A special lexeme stands for many words, so it proves nothing.
bool HaveCommonLexeme(const CPreciseConstituent& first, const CPreciseConstituent& second)
{
	const CArray<const CLexeme*>& ofSecond = second.GetGenericModel().Lexemes;
	return std::ranges::any_of(first.GetGenericModel().Lexemes, [&](const CLexeme* lexeme) {
		return !lexeme->IsSpecial() && std::ranges::find(ofSecond, lexeme) != ofSecond.end();
	});
}

bool isOnLinkPath(const CLinkPath& path, const CBaseNonTreeLink* link)
{
	return std::ranges::find(path, link) != path.end();
}

// Whether an empty word stands for the constituent, through the links that it builds on.
bool standsForConstituent(const CReferentialControlItem& item, const CPreciseConstituent& constituent)
{
	// Each link must start at the word where the last one ended. If an empty word C links to B by
	// a link built on one from B to A, then C stands for B and for A. An external link or the lack
	// of a base ends the walk.
	const CPreciseConstituent* word = item.Constituent;
	for (const CPreciseNonTreeLink* link = item.SourceLink; link != nullptr && link->Proform == word;
	     link = link->BaseLink != nullptr ? link->BaseLink->AsPrecise() : nullptr) {
		word = link->Controller;
		if (word == &constituent)
			return true;
	}
	return false;
}

// Agreement may have narrowed the value so far that some classes of the word no longer allow it.
// The result can be empty, and the caller then makes no link.
CDynamicBitSet getClassesForValue(const CPreciseConstituent& word, const CGrammarValueSet& value)
{
	CDynamicBitSet classes;
	for (const int index : word.LexicalClasses) {
		if (value.AllowsSortedGrammemesWithDefaults(word.GetGenericModel().GetClass(index).GetClassifyingGrammemes()))
			classes.Add(index);
	}
	return classes;
}

// It passes a movement of its controller, while another link ends at the place of that movement.
bool isDetourOfMovedController(const CPreciseNonTreeLink& link, std::span<const CRankingCandidate> rivals)
{
	// Say a word X has moved and left the place P: the movement has X as its controller and P as
	// its proform. A link to X through that movement is a detour if a rival links to P without it.
	return std::ranges::any_of(link.GoesThrough, [&](const CBaseNonTreeLink* movement) {
		return movement->AsPrecise()->Controller == link.Controller &&
		       std::ranges::any_of(rivals, [&](const CRankingCandidate& rival) {
				   return rival.Link->AsPrecise()->Controller == movement->Proform &&
			              !isOnLinkPath(rival.Link->GoesThrough, movement);
			   });
	});
}

} // namespace

// Filters the items by side, grammar and series, looks for a way, and links what no restriction
// forbids. dropNeedlessLinks compares the links with each other, so it needs them all, and it must
// run before keepBestLinks, or needless links would take places from useful ones.
void CReferentialControlChecker::FindInternalControllers(const CSearch& search)
{
	const CVariant& variant = search.Variant;
	const CArray<const CPreciseConstituent*> series = CollectSeries(search);
	const auto standsOnAllowedSide = [&](const CItem& item) {
		return (variant.ControllerMayPrecede() && anchorPrecedes(*item.Anchor, *search.Item.Anchor)) ||
		       (variant.ControllerMayFollow() && anchorFollows(*item.Anchor, *search.Item.Anchor));
	};

	CRankingCandidates created;
	for (const CItem& item : Items) {
		const CPreciseConstituent& controller = *item.Constituent;
		if (&controller == &search.Proform || !standsOnAllowedSide(item) ||
		    !variant.CheckGrammarValuePair(search.Proform.GrammarValue, controller.GrammarValue) ||
		    std::ranges::find(series, &controller) != series.end())
			continue;
		const CWay way = findBestWay(search, controller);
		// The way must be known first, since a restriction counts only if the link makes the
		// movements that it needs.
		if (!way.Quality.IsFailed() && !isForbidden(search, controller, way))
			CreateInternalLink(search, item, way, created);
	}
	dropNeedlessLinks(created);
	keepBestLinks(search, created);
}

// The proform with its fellow conjuncts, which it can't refer to unless the rule says so.
CArray<const CPreciseConstituent*> CReferentialControlChecker::CollectSeries(const CSearch& search) const
{
	// Without a slot, or where the rule ignores series, the list is empty, and the caller still
	// leaves out the proform itself.
	const CPreciseConstituent& parent = *search.Place.Parent;
	int slot = FindSlotOfChild(parent, search.Proform);
	if (search.Variant.IgnoresSeries() || slot == CPreciseConstituent::NoSlot)
		return {};
	// The first conjunct isn't in seriesMembers, so the walk back stops on it. With children 2, 3
	// and 4 in a series, of which 3 and 4 are members, a proform at 4 leads back to 2.
	while (slot > 0 && seriesMembers.contains(&parent.GetChild(slot)))
		--slot;
	CArray<const CPreciseConstituent*> series;
	// The first conjunct has to be taken before the test, as it isn't a member itself. A proform
	// outside any series gives a list of just itself.
	do
		series.push_back(&parent.GetChild(slot));
	while (++slot < parent.ChildCount() && seriesMembers.contains(&parent.GetChild(slot)));
	return series;
}

// Of equally good ones that with fewer movements, and then the one whose paths come first in the dictionary.
auto CReferentialControlChecker::findBestWay(const CSearch& search, const CPreciseConstituent& controller) const -> CWay
{
	// Ids give the paths a fixed order; comparing the pointers would let the choice depend on
	// where the objects lie in memory.
	const auto idOf = [&](const CControlPath* path) {
		return static_cast<std::uint32_t>(path != nullptr ? GetObjectId(path, path) : NoObjectId);
	};
	CWay best;
	std::pair bestIds(UINT32_MAX, UINT32_MAX);
	const auto conditions = search.Variant.GetLinkConditions();
	for (std::size_t i = 0; i < conditions.size(); ++i) {
		const CControlPath* const fromProform = conditions[i].GetProformPath();
		const CControlPath* const fromController = conditions[i].GetControllerPath();
		for (const CPathConnection& connection :
		     paths(CReferentialPathSearch::ForLinks)
		         .FindControllerConnections(controller, fromController, search.LinkNodes[i],
		                                    CReferentialPathSearch::TWanted::All)) {
			// Each side is rated by its own path and the states in which it arrived, and the link
			// bears the sum.
			const CQuality quality = RateReferentialPath(fromProform, connection.ProformStates) +
			                         RateReferentialPath(fromController, connection.ControllerStates);
			const std::pair ids(idOf(fromProform), idOf(fromController));
			// The smallest tuple wins, hence the minus before the quality. At equal quality one
			// movement beats two, and at equal length the ids (3, 8) beat (3, 9).
			if (std::tuple(-quality, connection.LinkPath.size(), ids) <
			    std::tuple(-best.Quality, best.LinkPath.size(), bestIds)) {
				best = {quality, connection.LinkPath};
				// These have to change together with best, or the next tie would be judged against
				// the ids of an older way.
				bestIds = ids;
			}
		}
	}
	return best;
}

// A restriction that needs other movements than the link does may not come true; the check of the set sees to that.
bool CReferentialControlChecker::isForbidden(const CSearch& search, const CPreciseConstituent& controller,
                                             const CWay& way) const
{
	const auto isOnWay = [&](const CBaseNonTreeLink* link) { return isOnLinkPath(way.LinkPath, link); };
	const auto restrictions = search.Variant.GetAnalysisRestrictions();
	for (std::size_t i = 0; i < restrictions.size(); ++i) {
		// All connections are wanted, because the first may need a movement that the link doesn't
		// make while a later one does without.
		for (const CPathConnection& connection :
		     paths(CReferentialPathSearch::ForRestrictions)
		         .FindControllerConnections(controller, restrictions[i].GetControllerPath(), search.RestrictionNodes[i],
		                                    CReferentialPathSearch::TWanted::All)) {
			// A connection without movements passes this test too, so it forbids the link whatever
			// its way is.
			if (std::ranges::all_of(connection.LinkPath, isOnWay))
				return true;
		}
	}
	return false;
}

void CReferentialControlChecker::CreateInternalLink(const CSearch& search, const CItem& item, const CWay& way,
                                                    CRankingCandidates& created)
{
	CPreciseConstituent& controller = *item.Constituent;
	// agree narrows this copy, and getClassesForValue then sees what agreement has left of it.
	CGrammarValueSet value = controller.GrammarValue;
	const std::optional<CQuality> agreement = agree(search, value);
	// A controller that already stands for the proform through its own links would make the
	// proform refer to itself.
	if (!agreement || standsForConstituent(item, search.Proform) ||
	    !CheckDerivedModelFiller(controller.GetGenericModel(), *search.Proform.PreciseModel, *search.Place.Slot,
	                             search.Place.Parent->GrammarValue))
		return;
	const CDynamicBitSet classes = getClassesForValue(controller, value);
	if (classes.IsEmpty())
		return;
	// Only the classes that survived agreement are rated, so a meaning that agreement has excluded
	// can't make the controller look better.
	const CQuality attachment = CalculateProformAttachmentQuality(
		search, {controller.GetGenericModel(), classes, controller.CapitalizationClass});
	if (attachment.IsFailed())
		return;

	auto* const link = new CPreciseNonTreeLink;
	link->Controller = &controller;
	// The base link lets dropNeedlessLinks recognize the place of a movement.
	link->BaseLink = item.SourceLink;
	CRankingCandidate& candidate = created.emplace_back(startCandidate(*link, search, way));
	link->Quality.Add(ENonTreeLinkQualityComponent::Agreement, *agreement);
	candidate.Features[TReferentialFeature::AgreementQuality] = agreement->ToReal();
	rateInternalLink(candidate, search, item, attachment);
}

void CReferentialControlChecker::rateInternalLink(CRankingCandidate& candidate, const CSearch& search,
                                                  const CItem& item, CQuality attachment) const
{
	const CPreciseConstituent& controller = *item.Constituent;
	const auto [parent, slot] = placeOf(controller);
	const int position = item.Anchor->CoreBegin, proformPosition = search.Item.Anchor->CoreBegin;
	// Two children of one and the same parent don't count as having the same parent: that trait is
	// for two different constituents with a common word. Without a slot the controller can't share
	// that of the proform by accident, provided that UndefinedSurfaceSlot is no real number.
	const CControllerTraits traits = {
		.Class = controller.GetFirstLexicalClass(),
		.Lexeme = controller.PreciseModel->GetFirstLexeme(),
		.Slot = slot != nullptr ? slot->GetSlotNumber() : UndefinedSurfaceSlot,
		.Attachment = attachment,
		.Words = distanceCalculator->GetWordDistance(proformPosition, position),
		.SentencesBetween = 0,
		.TreeDistance = GetTreeDistance(controller, search.Proform),
		.IsSamePronoun = !search.Item.IsRestored && !item.IsRestored && HaveCommonLexeme(controller, search.Proform),
		.HasSameParent = hasWordAsParent(search) && parent != nullptr && parent != search.Place.Parent &&
	                     HaveCommonLexeme(*parent, *search.Place.Parent)};
	rateCommonTraits(candidate, search, traits);

	using enum TReferentialFeature;
	CReferentialFeatures& features = candidate.Features;
	const bool isInText = !item.IsRestored && controller.IsOvert();
	// At equal positions the controller counts as standing on the left.
	features[IsControllerRightToProform] = position > proformPosition;
	features[TreeDistance] = traits.TreeDistance;
	features[DistanceInSentences] = 0;
	// The length is a span of words, such as 4 for 3..7, and a word that isn't in the text has
	// none.
	features[ControllerLength] = isInText ? controller.End - controller.Begin : 0;
	features[IsControllerSubstituted] = !isInText;
	features[IsProformSubstituted] = search.Proform.IsCoreless();
	features[ControllerLexemeExistsInProformSentense] = false;
	features[ControllerAnimacy] =
		animateSemanteme != UndefinedSemanteme &&
		Tree.GetDictionary().CheckSemanteme(traits.Class.GetSemantemes(), animateSemanteme, TSemantemeCheck::Covers);

	// A repeated pronoun is exempt, since HaveCommonLexeme has already found the two to be the
	// same word.
	const bool wasNeedless = !traits.IsSamePronoun && this->CouldHaveBeenCommonChildren(search.Item, item);
	features[TReferentialFeature::CouldHaveBeenCommonChildren] = wasNeedless;
	if (wasNeedless) {
		candidate.Link->Quality.Add(ENonTreeLinkQualityComponent::Rule,
		                            qualityCalculator.Parameters().ReferentialControlPossibleCommonChildPenalty);
	}
}

// "The girl came and she sat down": had the same girl been meant, the verbs could have shared her.
bool CReferentialControlChecker::CouldHaveBeenCommonChildren(const CItem& proform, const CItem& controller) const
{
	// The proform must be a bare word of the text with the controller before it, since a word with
	// dependents couldn't simply be left out.
	if (proform.IsRestored || !proform.Constituent->Children.empty() ||
	    !anchorPrecedes(*controller.Anchor, *proform.Anchor))
		return false;
	const auto [second, slot] = placeOf(*proform.Constituent);
	const auto [first, controllerSlot] = placeOf(*controller.Constituent);
	// Both must start before the cores of their parents. In the example above "the girl" starts at
	// 0 before "came" at 2, and "she" at 4 before "sat" at 5.
	if (first == nullptr || second == nullptr || proform.Constituent->Begin >= second->CoreBegin ||
	    controller.Constituent->Begin >= first->CoreBegin)
		return false;
	return slot->GetSlot().CanBeCommonInConjunction() && controllerSlot->GetSlotNumber() == slot->GetSlotNumber() &&
	       AreInSamePosition(*first, *second);
}

int CReferentialControlChecker::GetTreeDistance(const CPreciseConstituent& first,
                                                const CPreciseConstituent& second) const
{
	const CPreciseConstituent* common = &first;
	// Climbs from the first word until the second lies below. Running out of parents means that
	// they share no root, which the check after the loop doesn't allow.
	while (common != nullptr && !Places.IsAncestorOrSelf(*common, second))
		common = placeOf(*common).Parent;
	Verify(common != nullptr, "a proform and its controller are in different trees");
	// Depths of 4 and 3 under a common node at depth 2 give 4 + 3 - 4 = 3 steps. If one word is
	// above the other, this is the difference of their depths.
	return getDepth(first) + getDepth(second) - 2 * getDepth(*common);
}

void CReferentialControlChecker::dropNeedlessLinks(CRankingCandidates& created) const
{
	// Going backwards keeps the indexes still to come valid after an erase. A link that is gone no
	// longer counts as a rival for those before it.
	for (std::size_t i = created.size(); i-- > 0;) {
		if (isDetourOfMovedController(*created[i].Link->AsPrecise(), created))
			created.erase(created.begin() + i);
	}
	// A proform doesn't refer to the place from which it, or a phrase around it, has moved.
	std::erase_if(created, [&](const CRankingCandidate& candidate) {
		// Such a link is built on a movement whose moved phrase contains the proform.
		const CBaseNonTreeLink* const base = candidate.Link->BaseLink;
		return base != nullptr && base->IsOfType(TNonTreeLinkType::Movement) &&
		       Places.IsAncestorOrSelf(*base->AsPrecise()->Controller, *candidate.Link->Proform);
	});
}

/*
 * Prices pairs of words by class, spelling, position and the links to their parents, in two stages
 * that share the table madePairs. First, for all conceivable pairs, CalculatePairPenalty fills in
 * the variants, RegisterClassPairs enters the pair, and CalculatePairParentPenalty, which needs
 * the parents' pairs entered, adds the cheapest variant. Later SetCurrentMatching replaces the
 * table by the pairs of one candidate, and ScoreMatchedPair prices each pair against the partners
 * really chosen. The last two methods add what shows only in the candidate as a whole: changed
 * parents and broken order.
 */
#include "semantics/alignment/WordPairScoring.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

static CQuality half(CQuality quality) { return CQuality(quality.Units() / 2); }

static bool hasProform(const CWordPair& pair)
{
	return pair.Source->IsSubstitutedProform || pair.Target->IsSubstitutedProform;
}

static bool hasRoot(const CWordPair& pair) { return pair.Source->IsRoot || pair.Target->IsRoot; }

// A pair in the same slot whose parents aren't paired pays halfSlotChange with its links, so
// parentChange leaves that part out. With 40 for a slot change and 100 for a parent change,
// halfSlotChange is 20, otherSlot 60 and parentChange 80; 20 + 80 makes the full 100 again.
CWordPairScoring::CWordPairScoring(const CQualityParameters& parameters, const CFragment& source,
                                   const CFragment& target)
	: MissedWordPenalty(CQuality(parameters.MappingSlotChangePenalty.Units() / 4) +
                        parameters.MappingMissedConstituentPenalty),
	  parameters(parameters),
	  halfSlotChange(half(parameters.MappingSlotChangePenalty)),
	  otherSlot(half(parameters.MappingSlotChangePenalty * 3)),
	  parentChange(parameters.MappingParentChangePenalty - halfSlotChange),
	  classes(parameters),
	  spellings(source.Dictionary.GetLanguage(), target.Dictionary.GetLanguage()),
	  targetCount(target.GetWordCount()),
	  madePairs(std::size_t(source.GetWordCount()) * targetCount),
	  partnersOfSource(source.GetWordCount()),
	  partnersOfTarget(targetCount)
{
}

CQuality CWordPairScoring::GetParentChangePenalty(const CWord& source, const CWord& target) const
{
	// The addition equals the full price of missing both words, so a derived word gains nothing
	// from a pair under another parent.
	return source.IsDerived() || target.IsDerived() ? parentChange + 2 * MissedWordPenalty : parentChange;
}

// ==== The two words alone

void CWordPairScoring::CalculatePairPenalty(CWordPair& pair)
{
	Verify(pair.HasBothWords(), "a word without a partner can't be compared");
	const CWord& source = *pair.Source;
	const CWord& target = *pair.Target;
	// Roots, bracketed words and added words pair only with their own kind.
	if (source.IsRoot != target.IsRoot || source.IsBracketed != target.IsBracketed ||
	    source.IsAddedWord != target.IsAddedWord) {
		pair.Forbid();
		return;
	}
	calculatePairVariants(pair);
	if (pair.Variants.empty()) {
		// Added words need a class in common; other words may still pair at the price of a class
		// change, and then have no variants.
		if (source.IsAddedWord) {
			pair.Forbid();
			return;
		}
		pair.Penalty += parameters.MappingClassChangePenalty;
		pair.Flags |= MF_ClassChange;
	}
	if (const CQuality penalty = getPositionPenalty(source, target); penalty != CQuality()) {
		pair.Penalty += penalty;
		pair.Flags |= MF_LinerDisorder;
	}
}

// A word that isn't written stands nowhere for certain.
CQuality CWordPairScoring::getPositionPenalty(const CWord& source, const CWord& target) const
{
	// Two empty spans agree and cost nothing, and a proform counts once even if both words are
	// proforms. An empty span against a written word costs half the penalty; if one of them is a
	// proform too, all of it.
	const int uncertainties = (source.IsEmptySpan != target.IsEmptySpan ? 1 : 0) +
	                          (source.IsSubstitutedProform || target.IsSubstitutedProform ? 1 : 0);
	const CQuality penalty = parameters.MappingLinearOrderBreakPenalty;
	return uncertainties == 0 ? CQuality() : uncertainties == 1 ? half(penalty) : penalty;
}

static TTextMatch matchTexts(const CWord& source, const CWord& target)
{
	return MatchTexts({source.Text, source.Fragment.Dictionary.GetLanguage()},
	                  {target.Text, target.Fragment.Dictionary.GetLanguage()});
}

CSemanticMatchingQuality CWordPairScoring::compareClasses(const CWordPair& pair, const CSemanticClass& source,
                                                          const CSemanticClass& target) const
{
	const CSemanticMatchingQuality special = {parameters.MappingTranslateViaParentPenalty, MF_SpecialClasses};
	// A special class against an ordinary one has a fixed price, and the classes themselves are
	// not compared.
	if (source.IsSpecial() != target.IsSpecial())
		return special;
	const CSemanticMatchingQuality quality = classes.CalculateQuality(source, target);
	// Where nobody knows the word, one side may take for a quality what the other takes for a name: "Linux kernel".
	const bool isSameUnknownWord =
		quality.IsClassChange() && source.IsSpecial() && matchTexts(*pair.Source, *pair.Target) == TTextMatch::Same;
	return isSameUnknownWord ? special : quality;
}

void CWordPairScoring::calculatePairVariants(CWordPair& pair)
{
	pair.Variants.clear();
	const bool isAdded = pair.Source->IsAddedWord || pair.Target->IsAddedWord;
	// The spelling is the same for all classes of the two words, so it is compared once at most,
	// and only if a special class turns up.
	std::optional<CSpellingTerms> spelling;
	for (int i = 0; i < pair.Source->LexicalClasses().size(); ++i) {
		const CSemanticClass* const source = pair.Source->LexicalClasses()[i].GetComparedClass();
		for (int k = 0; source != nullptr && k < pair.Target->LexicalClasses().size(); ++k) {
			const CSemanticClass* const target = pair.Target->LexicalClasses()[k].GetComparedClass();
			if (target == nullptr)
				continue;
			CSemanticMatchingQuality quality = compareClasses(pair, *source, *target);
			// For added words a match by way of a parent class is too weak; if nothing else is
			// left, CalculatePairPenalty forbids the pair.
			if (quality.IsClassChange() || (isAdded && (quality.Flags & MF_TranslationViaParent) != 0))
				continue;
			if (source->IsSpecial() || target->IsSpecial()) {
				if (!spelling)
					spelling = compareSpelling(*pair.Source, *pair.Target);
				// Even if the spelling brings in MF_ClassChange, the variant stays in the list, so
				// the pair still has its parents compared.
				quality.Penalty += spelling->Penalty;
				quality.Flags |= spelling->Flags;
			}
			pair.Variants.push_back({i, k, quality.Flags, quality.Penalty});
		}
	}
}

// Names, numbers and the like are known by their letters.
CWordPairScoring::CSpellingTerms CWordPairScoring::compareSpelling(const CWord& source, const CWord& target)
{
	// Equal texts cost nothing and equal numbers written differently a little; only the rest is
	// measured letter by letter.
	switch (matchTexts(source, target)) {
	case TTextMatch::Same:
		return {};
	case TTextMatch::SameNumber:
		return {half(parameters.MappingTranslateViaParentPenalty), MF_SpecialPunctuatorsIgnored};
	case TTextMatch::None:
		break;
	}

	const auto spellingOf = [](const CWord& word) -> std::u16string_view {
		return word.FormText.empty() ? word.Text : word.FormText;
	};
	const CQuality distance = spellings.GetSpellingDistance(spellingOf(source), spellingOf(target));
	// From half a unit on, the spellings count as unrelated and cost a whole class change; below
	// that the price grows with the distance, and a negative distance counts as zero.
	if (distance >= half(QualityUnit))
		return {parameters.MappingClassChangePenalty, MF_ClassChange};
	return {std::max(distance, CQuality()) * parameters.MappingClassChangePenalty, MF_Transliteration};
}

// ==== Parents

void CWordPairScoring::RegisterClassPairs(const CWordPair& pair)
{
	// The table has a row for each source word: with 5 target words, source 2 and target 3 share
	// place 2 * 5 + 3 = 13. Only the address is kept, so the pair must live until
	// SetCurrentMatching clears the place.
	const std::size_t place = std::size_t(pair.Source->Id) * targetCount + pair.Target->Id;
	madePairs[place] = &pair;
	madePlaces.push_back(place);
}

bool CWordPairScoring::isClassPairMade(const CWord& source, int sourceClass, const CWord& target, int targetClass) const
{
	// Being paired is not enough: the parents must match in just these classes, and directly, not
	// by way of a parent class.
	const CWordPair* const pair = madePairs[std::size_t(source.Id) * targetCount + target.Id];
	return pair != nullptr && std::ranges::any_of(pair->Variants, [&](const CWordPairVariant& variant) {
			   return variant.SourceClass == sourceClass && variant.TargetClass == targetClass &&
		              (variant.Flags & MF_TranslationViaParent) == 0;
		   });
}

// Calls the function for each way in which a word in this class hangs on others, until it answers false.
template <class TFunction>
static bool forEachParentVariant(const CWord& word, int classIndex, TFunction function)
{
	// Both loops stop at the first false, so that answer ends the whole walk and not just the
	// current link. The parent handed over may be null.
	return std::ranges::all_of(word.ParentLinks(), [&](const auto& link) {
		return std::ranges::all_of(link->Variants(), [&](const CWordLinkVariant& variant) {
			return variant.Key.ChildClass != classIndex || function(link->Parent, variant);
		});
	});
}

// Of all ways in which the two words hang on their parents, the two that are most alike.
CWordPairScoring::CParentLinks CWordPairScoring::calculateParentLinkPenalty(const CWordPair& pair, int sourceClass,
                                                                            int targetClass) const
{
	// The result is comparable only if both words have a link in the given class; otherwise the
	// callers turn to getPenaltyWithoutParentLinks.
	const bool isProform = hasProform(pair);
	CParentLinks best;
	const auto compare = [&](const CWord* sourceParent, const CWordLinkVariant& source, const CWord* targetParent,
	                         const CWordLinkVariant& target) {
		const bool areParentsPaired =
			sourceParent != nullptr && targetParent != nullptr &&
			isClassPairMade(*sourceParent, source.Key.ParentClass, *targetParent, target.Key.ParentClass);
		CParentLinks links = {true, {}, 0, source.Quality + target.Quality};
		// With 40 for a slot change and 100 for a parent change, an ordinary pair pays 60 for
		// another slot, 20 for the same slot under unpaired parents and nothing under paired ones.
		// With a proform and unpaired parents it is 60 + 40 + 100 = 200 for another slot and 40 +
		// 100 = 140 for the same. An undefined slot equals no other, not even another undefined
		// one.
		if (source.Key.SemanticSlot == UndefinedSemanticSlot || source.Key.SemanticSlot != target.Key.SemanticSlot) {
			links.Penalty = otherSlot + (isProform ? parameters.MappingSlotChangePenalty : CQuality());
			links.Flag = MF_SlotChanged;
		} else if (!areParentsPaired) {
			links.Penalty = isProform ? 2 * halfSlotChange : halfSlotChange;
			links.Flag = MF_ParentModelChange;
		}
		if (isProform && !areParentsPaired)
			links.Penalty += parameters.MappingParentChangePenalty;

		// At equal penalties the better quality is kept, since ScoreMatchedPair uses it to break
		// ties.
		if (links.Penalty < best.Penalty)
			best = links;
		else if (links.Penalty == best.Penalty)
			best.Quality = std::max(best.Quality, links.Quality);
	};
	forEachParentVariant(*pair.Source, sourceClass, [&](const CWord* sourceParent, const CWordLinkVariant& source) {
		forEachParentVariant(*pair.Target, targetClass, [&](const CWord* targetParent, const CWordLinkVariant& target) {
			compare(sourceParent, source, targetParent, target);
			return source.Key.SemanticSlot != UndefinedSemanticSlot; // else all are the same
		});
		return true;
	});
	return best;
}

CWordPairScoring::CParentLinks CWordPairScoring::getPenaltyWithoutParentLinks(const CWordPair& pair) const
{
	// Roots need no parent. Other words pay as for another slot, and with a proform as much as
	// under unpaired parents.
	if (hasRoot(pair))
		return {false, {}, 0, {}};
	const CQuality ofProform = parameters.MappingSlotChangePenalty + parameters.MappingParentChangePenalty;
	return {false, hasProform(pair) ? otherSlot + ofProform : otherSlot, MF_SlotChanged, {}};
}

void CWordPairScoring::CalculatePairParentPenalty(CWordPair& pair) const
{
	const CWordPairVariant* best = nullptr;
	CQuality bestPenalty = UnsetQuality;
	std::uint32_t bestFlags = 0;
	// Takes the variant that is cheapest together with its links; of equals the first stays.
	// Variant penalties enter the pair only here, as CalculatePairPenalty merely lists them.
	for (const CWordPairVariant& variant : pair.Variants) {
		CParentLinks links = calculateParentLinkPenalty(pair, variant.SourceClass, variant.TargetClass);
		if (!links.AreComparable)
			links = getPenaltyWithoutParentLinks(pair);
		if (best != nullptr && variant.Penalty + links.Penalty >= bestPenalty)
			continue;
		best = &variant;
		bestPenalty = variant.Penalty + links.Penalty;
		bestFlags = variant.Flags | links.Flag;
		if (bestFlags == 0)
			break;
	}
	// Without variants the pair has paid for its class change already.
	if (best == nullptr)
		return;

	// Counts the parts below both words in their terms, whether or not they will be missed. At
	// this stage a missed part costs half, and the other half is taken off here, so the pair looks
	// no dearer than it can turn out.
	int partCount = 0;
	for (const CCollocationItem* const item : {pair.Source->LexicalClasses()[best->SourceClass].CollocationItem,
	                                           pair.Target->LexicalClasses()[best->TargetClass].CollocationItem})
		partCount += item != nullptr ? item->CountDescendants() : 0;
	if (partCount > 0) {
		bestPenalty -= half(MissedWordPenalty * partCount);
		bestFlags |= MF_CollocationCompensation;
	}
	if (bestFlags != 0) {
		pair.Flags |= bestFlags;
		pair.Penalty += bestPenalty;
	}
}

// ==== Parts of terms. One language may say in a word what the other needs several for.

// Calls the function for each word, and its class, that is the next part of a term below this one.
template <class TFunction>
static void forEachTermPart(const CWord& word, int classIndex, TFunction function)
{
	const CCollocationItem* const item = word.LexicalClasses()[classIndex].CollocationItem;
	if (item == nullptr)
		return;
	for (const CWordLink* const link : word.ChildLinks()) {
		for (const CWordLinkVariant& variant : link->Variants()) {
			if (variant.Key.ParentClass != classIndex)
				continue;
			const CCollocationItem* const part = link->Child.LexicalClasses()[variant.Key.ChildClass].CollocationItem;
			// Only the next level counts: the child must stand directly below this item in the
			// same term, not merely belong to some term.
			if (part != nullptr && part->GetParent() == item)
				function(link->Child, variant.Key.ChildClass);
		}
	}
}

static void collectCollocationItemWords(const CWord& word, int classIndex, CDynamicBitSet& words)
{
	// Goes down through all levels of the term and ends at items without parts.
	forEachTermPart(word, classIndex, [&](const CWord& part, int partClass) {
		words.Add(part.Id);
		collectCollocationItemWords(part, partClass, words);
	});
}

void CWordPairScoring::CollectCollocationMembers(const CWordPair& pair, CDynamicBitSet& sourceWords,
                                                 CDynamicBitSet& targetWords)
{
	// The sets are added to and never cleared, so over many calls they gather the members for all
	// pairs.
	for (const CWordPairVariant& variant : pair.Variants) {
		collectCollocationItemWords(*pair.Source, variant.SourceClass, sourceWords);
		collectCollocationItemWords(*pair.Target, variant.TargetClass, targetWords);
	}
}

// What the missing of the parts costs, which is given back.
CQuality CWordPairScoring::calculateCollocationItemsPenalty(const CWord& word, int classIndex,
                                                            const CArray<const CWord*>& partners) const
{
	CQuality penalty;
	// Goes on only below missed parts. If a part and the one below it are both missed, two missed
	// words are given back; if the upper one has a partner, nothing is, and what hangs below it is
	// left to its own pair.
	forEachTermPart(word, classIndex, [&](const CWord& part, int partClass) {
		if (partners[part.Id] == nullptr)
			penalty += MissedWordPenalty + calculateCollocationItemsPenalty(part, partClass, partners);
	});
	return penalty;
}

// ==== All pairs of a candidate

void CWordPairScoring::SetCurrentMatching(std::span<const CWordPairRecord> candidate)
{
	// Clears just the places in use, which is much cheaper for each candidate than wiping a table
	// of all source words times all target words.
	for (const std::size_t place : madePlaces)
		madePairs[place] = nullptr;
	madePlaces.clear();
	std::ranges::fill(partnersOfSource, nullptr);
	std::ranges::fill(partnersOfTarget, nullptr);
	for (const CWordPairRecord& record : candidate) {
		if (!record.Pair->HasBothWords())
			continue;
		RegisterClassPairs(*record.Pair);
		partnersOfSource[record.Pair->Source->Id] = record.Pair->Target;
		partnersOfTarget[record.Pair->Target->Id] = record.Pair->Source;
	}
}

void CWordPairScoring::ScoreMatchedPair(CWordPairRecord& record) const
{
	// Needs a pair with both words and at least one variant, and a record whose BestVariant is
	// still NoVariant. SetCurrentMatching must have run for the same candidate, as the parents and
	// the missed parts are looked up there.
	const CWordPair& pair = *record.Pair;
	CShortArray<CQuality, 8> penalties;
	CShortArray<CQuality, 8> qualities;
	std::uint32_t bestFlags = 0;
	for (int i = 0; i < pair.Variants.size(); ++i) {
		const CWordPairVariant& variant = pair.Variants[i];
		CParentLinks links = calculateParentLinkPenalty(pair, variant.SourceClass, variant.TargetClass);
		if (!links.AreComparable) {
			links = getPenaltyWithoutParentLinks(pair);
			// Without links to compare, the quality of the two classes takes the place of that of
			// the links.
			links.Quality = pair.Source->LexicalClasses()[variant.SourceClass].Quality +
			                pair.Target->LexicalClasses()[variant.TargetClass].Quality;
		}
		// Unlike the estimate in CalculatePairParentPenalty, this gives back the full price, but
		// only for parts that have no partner in this candidate.
		const CQuality compensation =
			calculateCollocationItemsPenalty(*pair.Source, variant.SourceClass, partnersOfSource) +
			calculateCollocationItemsPenalty(*pair.Target, variant.TargetClass, partnersOfTarget);
		penalties.push_back(variant.Penalty + links.Penalty - compensation);
		qualities.push_back(links.Quality);

		const int best = record.BestVariant;
		// The lowest penalty wins, then the higher quality, then the earlier variant.
		if (best == CWordPairRecord::NoVariant || penalties[i] < penalties[best] ||
		    (penalties[i] == penalties[best] && qualities[i] > qualities[best])) {
			record.BestVariant = i;
			bestFlags = variant.Flags | links.Flag | (compensation != CQuality() ? MF_CollocationCompensation : 0u);
		}
	}

	const CQuality positionPenalty = getPositionPenalty(*pair.Source, *pair.Target);
	const CQuality penalty = penalties[record.BestVariant] + positionPenalty;
	if (positionPenalty != CQuality())
		bestFlags |= MF_LinerDisorder;
	if (bestFlags != 0) {
		record.Flags |= bestFlags;
		record.Penalty += penalty;
	}
	record.PreferredVariant = record.BestVariant;
	for (int i = 0; i < penalties.size(); ++i) {
		// Variants little dearer than the best are kept, and the one of the highest quality is
		// preferred. With a threshold of 30 and no position penalty, a variant at 35 is near one
		// at 10, and preferred if its quality is higher; the record still pays 10.
		if (penalties[i] > penalty + parameters.MappingClassFilterThreshold)
			continue;
		record.NearBestVariants.Add(i);
		if (qualities[i] > qualities[record.PreferredVariant])
			record.PreferredVariant = i;
	}
}

bool CWordPairScoring::haveParentsPaired(const CWord& source, const CWord& target) const
{
	// One link is enough: some parent of the source word must have a partner that is a parent of
	// the target word.
	return std::ranges::any_of(source.ParentLinks(), [&](const auto& link) {
		const CWord* const partner = link->Parent != nullptr ? partnersOfSource[link->Parent->Id] : nullptr;
		return partner != nullptr && target.FindParentLink(partner) != nullptr;
	});
}

CQuality CWordPairScoring::CalculateParentChangePenalties(std::span<CWordPairRecord> candidate) const
{
	CQuality sum;
	for (CWordPairRecord& record : candidate) {
		const CWordPair& pair = *record.Pair;
		// A record with the flag is passed over, so a repeated call charges nothing twice, and the
		// sum holds only what was added now.
		if (!pair.HasBothWords() || (pair.Source->IsRoot && pair.Target->IsRoot) ||
		    (record.Flags & MF_TreeParentNotMapped) != 0 || haveParentsPaired(*pair.Source, *pair.Target))
			continue;
		const CQuality penalty = GetParentChangePenalty(*pair.Source, *pair.Target);
		record.Flags |= MF_TreeParentNotMapped;
		record.Penalty += penalty;
		sum += penalty;
	}
	return sum;
}

// Takes out words that stand too early in the target, until the others stand in the order of the source.
CQuality CWordPairScoring::CalculateOrderBreakPenalties(std::span<CWordPairRecord> candidate) const
{
	CArray<CWordPairRecord*> records;
	const auto hasPlace = [](const CWord& word) { return !word.IsEmptySpan && !word.IsBracketed; };
	for (CWordPairRecord& record : candidate) {
		if (record.Pair->HasBothWords() && hasPlace(*record.Pair->Source) && hasPlace(*record.Pair->Target))
			records.push_back(&record);
	}
	// Identifiers come last, so that words beginning at the same places always get the same order.
	std::ranges::sort(records, {}, [](const CWordPairRecord* record) {
		const CWordPair& pair = *record->Pair;
		return std::tuple(pair.Source->Begin, pair.Target->Begin, pair.Source->Id, pair.Target->Id);
	});

	CQuality sum;
	// The anchor always stands before place, and the words before place are in order. When a word
	// falls behind its predecessor, all later words that begin before the anchor are taken out;
	// then the anchor moves up to the next word that something still stands too late for.
	const auto targetBegin = [&](std::size_t place) { return records[place]->Pair->Target->Begin; };
	std::size_t anchor = 0;
	for (std::size_t place = 1; place < records.size();) {
		if (targetBegin(place) >= targetBegin(place - 1)) {
			++place;
			continue;
		}
		const auto isBeforeAnchor = [begin = targetBegin(anchor)](const CWordPairRecord* record) {
			return record->Pair->Target->Begin < begin;
		};
		// The partition must be stable: the words that stay have to keep the order of the source
		// for the rest of the scan.
		const auto misplaced =
			std::stable_partition(records.begin() + place, records.end(), std::not_fn(isBeforeAnchor));
		for (CWordPairRecord* const record : std::span(misplaced, records.end())) {
			record->Flags |= MF_LinerDisorder;
			record->Penalty += parameters.MappingLinearOrderBreakPenalty;
			sum += parameters.MappingLinearOrderBreakPenalty;
		}
		records.erase(misplaced, records.end());

		// Target places 1 4 2 3: the 2 falls behind the 4, but nothing begins before the anchor 1.
		// The earliest place from the 4 on is 2, so the anchor moves to the 4; the next round
		// takes out 2 and 3, and two penalties are paid.
		int firstBegin = targetBegin(place - 1);
		for (std::size_t i = place; i < records.size(); ++i)
			firstBegin = std::min(firstBegin, targetBegin(i));
		for (++anchor; anchor < records.size() && targetBegin(anchor) <= firstBegin;)
			++anchor;
		// The anchor may have passed place, and place must stay behind it so that the anchor
		// itself is never taken out.
		place = std::max(place, anchor + 1);
	}
	return sum;
}

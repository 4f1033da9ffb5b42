/*
 * Prices how far apart two classes lie in a hierarchy of ancestors. The common beginning of their
 * ancestor lists is split off first, and what is left of each list shows how far up a translation
 * may climb. The cases are tried from cheap to dear, and the first that fits decides. Where both
 * ways reach the shared ancestors, or one class is a hyperonym of the other, the semantemes are
 * compared too and can raise the price. The remaining cases take a fixed price for semantemes or
 * count as a change of class.
 */
#include "semantics/alignment/SemanticMatchingQualityCalculator.h"

#include "dictionary/words/SemanticClass.h"

using namespace SembraEngine;

namespace {

// The ancestors of a class below those that it shares with another one.
class COwnAncestors {
public:
	// The count must come from the common beginning of both lists, so that it is never above the
	// length of this one. Only a view of the list is kept, so the class must outlive this object.
	COwnAncestors(const CSemanticClass& semanticClass, std::size_t sharedCount)
		: semanticClass(semanticClass),
		  dictionary(CSemanticDictionary::Of(&semanticClass)),
		  numbers(semanticClass.GetStoredAncestors().subspan(sharedCount))
	{
	}

	// Whether a translation may go all the way up to the shared ancestors …
	bool LeadToShared() const
	{
		// Without own ancestors there is no step to check but that of the class itself.
		if (numbers.empty())
			return isTranslatedViaParent();
		// The first own ancestor is the one right below the shared ones, so its mark decides about
		// the last step. This asks for more than LeadToFirst: whoever leads to the shared ones
		// leads to the first as well.
		return dictionary.GetClass(numbers[0])->IsTranslationViaParentAllowed() && LeadToFirst();
	}
	// … or at least to the first own one.
	bool LeadToFirst() const { return areAllBelowFirst(&CSemanticClass::IsTranslationViaParentAllowed); }

	bool RepresentShared() const
	{
		return (numbers.empty() || dictionary.GetClass(numbers[0])->IsRepresentative()) && RepresentFirst();
	}
	bool RepresentFirst() const { return areAllBelowFirst(&CSemanticClass::IsRepresentative); }

private:
	const CSemanticClass& semanticClass;
	const CSemanticDictionary& dictionary;
	const std::span<const std::int32_t> numbers;

	bool areAllBelowFirst(bool (CSemanticClass::*hasMark)() const) const
	{
		// The first one is the goal here and needs no mark itself. With own ancestors 40, 57 and
		// 63 only 57 and 63 are asked; with one or none the answer is yes.
		return numbers.empty() || std::ranges::all_of(numbers.subspan(1), [&](std::int32_t number) {
				   return (dictionary.GetClass(number)->*hasMark)();
			   });
	}
	bool isTranslatedViaParent() const
	{
		// A derivate has no say of its own and goes by the mark of its parent; without a parent it
		// leads nowhere.
		switch (semanticClass.GetType()) {
		case CSemanticClass::TType::Semantic:
			return true;
		case CSemanticClass::TType::Lexical:
			return semanticClass.IsTranslationViaParentAllowed();
		case CSemanticClass::TType::Derivate:
			return semanticClass.GetParent() != nullptr && semanticClass.GetParent()->IsTranslationViaParentAllowed();
		}
		GenerateInternalError("no such type of class");
	}
};

std::size_t countSharedAncestors(const CSemanticClass& first, const CSemanticClass& second)
{
	// Counts the equal numbers from the start until the lists part or one ends: 1, 5, 9 and 1, 5,
	// 12, 20 share two.
	const std::span<const std::int32_t> ancestors = first.GetStoredAncestors();
	return std::ranges::mismatch(ancestors, second.GetStoredAncestors()).in1 - ancestors.begin();
}

// A word for a whole group, such as "person" or "he", may stand for any of its members.
bool isHyperonymOf(const CSemanticClass& hyperonym, const CSemanticClass& member)
{
	using enum CSemanticClass::THyperonymType;
	// The scope must be among the ancestors of the member, and the semantemes of both must be
	// compatible. The binary search needs the stored ancestors in ascending order.
	const bool hasScope = hyperonym.GetHyperonymType() == Hyperonym || hyperonym.GetHyperonymType() == Pronoun;
	return hasScope && std::ranges::binary_search(member.GetStoredAncestors(), hyperonym.GetHyperonymScope()) &&
	       CSemanticDictionary::Of(&hyperonym)
	           .CheckSemantemeList(member.GetSemantemes(), hyperonym.GetSemantemes(), TSemantemeCheck::AllowsBothWays);
}

// The price of a way up the hierarchy, by how many of the two classes represent the ancestor to which it leads.
CSemanticMatchingQuality rateRepresentatives(int count, CQuality penaltyOfBoth, CQuality penaltyOfNone)
{
	// With both there is no flag. With one the price lies halfway: 10 units for both and 30 for
	// none make 20.
	if (count == 2)
		return {penaltyOfBoth};
	const CQuality penalty = count == 0 ? penaltyOfNone : CQuality((penaltyOfBoth.Units() + penaltyOfNone.Units()) / 2);
	return {penalty, MF_ClassNotRepresentative};
}

} // namespace

// The share is a quotient of two penalties. If the divisor is zero, the whole unit is taken, so
// that related semantemes weigh as much as contradicting ones. The parameters are kept by
// reference and must outlive the calculator.
CSemanticMatchingQualityCalculator::CSemanticMatchingQualityCalculator(const CQualityParameters& parameters)
	: parameters(parameters),
	  relatedSemantemesShare(parameters.ContradictingSemantemeImplementationPenalty == CQuality()
                                 ? QualityUnit
                                 : CQuality::FromReal(parameters.ParentSemantemeImplementationPenalty.ToReal() /
                                                      parameters.ContradictingSemantemeImplementationPenalty.ToReal()))
{
}

CSemanticMatchingQuality CSemanticMatchingQualityCalculator::CalculateQuality(const CSemanticClass& first,
                                                                              const CSemanticClass& second) const
{
	const CSemanticMatchingQuality classChange = {parameters.MappingClassChangePenalty, MF_ClassChange};
	const CQuality viaParent = parameters.MappingTranslateViaParentPenalty;
	const CQuality viaAncestor = parameters.MappingTranslateViaAncestorPenalty;
	const CQuality mismatch = parameters.MappingSemantemeMismatchPenalty;

	const std::size_t sharedCount = countSharedAncestors(first, second);
	// Without a common ancestor there is no way from one to the other, and the semantemes aren't
	// looked at.
	if (sharedCount == 0)
		return classChange;
	const COwnAncestors ofFirst(first, sharedCount);
	const COwnAncestors ofSecond(second, sharedCount);

	const int leadingToShared = ofFirst.LeadToShared() + ofSecond.LeadToShared();
	if (leadingToShared == 2) {
		const int representatives = ofFirst.RepresentShared() + ofSecond.RepresentShared();
		// The way itself costs nothing if both represent the ancestor, half of the parent penalty
		// if one does, and all of it if none does.
		return withSemantemes(rateRepresentatives(representatives, {}, viaParent), first, second);
	}
	if (isHyperonymOf(first, second) || isHyperonymOf(second, first))
		return withSemantemes({viaParent, MF_Hyperonym}, first, second);
	// Here at least one way ends below the shared ancestors. The full price for semantemes is
	// added without comparing them.
	if (ofFirst.LeadToFirst() && ofSecond.LeadToFirst()) {
		const int representatives = ofFirst.RepresentFirst() + ofSecond.RepresentFirst();
		CSemanticMatchingQuality quality = rateRepresentatives(representatives, viaParent, viaAncestor);
		quality.Penalty += mismatch;
		quality.Flags |= MF_TranslationViaParent;
		return quality;
	}
	// One class reaches the shared ancestors, while the other doesn't even reach its first own
	// one; otherwise the case above would have taken the pair.
	if (leadingToShared == 1)
		return {viaAncestor + mismatch, MF_TranslationViaParent};
	return classChange;
}

// ==== Semantemes

CSemanticMatchingQuality CSemanticMatchingQualityCalculator::withSemantemes(CSemanticMatchingQuality quality,
                                                                            const CSemanticClass& first,
                                                                            const CSemanticClass& second) const
{
	const CQuality mismatch = calculateSemantemeMismatch(first, second);
	// The flag is set only along with a price, so equal semantemes leave the quality as it was.
	if (mismatch > CQuality()) {
		quality.Penalty += mismatch;
		quality.Flags |= MF_ContradictingSemantemes;
	}
	return quality;
}

// What two different semantemes of a category weigh against each other.
static CQuality calculateCategoryMismatchWeight(const CSemantemeCategory& category, bool areRelated,
                                                bool isOneUndefined, CQuality relatedShare, CQuality shadingShare)
{
	using enum CSemantemeCategory::TKind;
	CQuality weight = category.GetWeight();
	if (weight <= CQuality())
		return {};
	if (category.GetKind() == Shading)
		weight *= shadingShare;
	// The comparison relies on the order of the kinds in their enumeration: from
	// ExclusiveIfDefined on, an undefined semanteme is a mild difference.
	const bool isMild = areRelated || (category.GetKind() >= ExclusiveIfDefined && isOneUndefined);
	if (isMild)
		weight *= relatedShare;
	// Related semantemes take the share twice. With a weight of 8 and a share of one half they
	// weigh 2, a mild case that isn't related weighs 4, and a contradiction 8.
	return areRelated ? weight * relatedShare : weight;
}

// Walks through both lists at once, as in a merge, and keeps the worst difference of a category,
// not the sum. Both lists must be in ascending order, and the semantemes of a category have
// consecutive numbers.
CQuality CSemanticMatchingQualityCalculator::calculateSemantemeMismatch(const CSemanticClass& first,
                                                                        const CSemanticClass& second) const
{
	// Semantemes have the same numbers in all languages.
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&first);
	std::span<const TSemanteme> ofFirst = first.GetSemantemes();
	std::span<const TSemanteme> ofSecond = second.GetSemantemes();
	CQuality worst;
	while (!ofFirst.empty() || !ofSecond.empty()) {
		const bool isFirstLower = ofSecond.empty() || (!ofFirst.empty() && ofFirst[0] <= ofSecond[0]);
		std::span<const TSemanteme>& withLower = isFirstLower ? ofFirst : ofSecond;
		std::span<const TSemanteme>& withHigher = isFirstLower ? ofSecond : ofFirst;
		const TSemanteme lower = withLower[0];
		withLower = withLower.subspan(1);

		const CSemantemeCategory& category =
			*dictionary.SemantemeCategories()[dictionary.Semantemes()[lower]->GetCategory()];
		const TSemanteme undefined = category.GetUndefinedSemanteme();
		TSemanteme other = undefined;
		// The other number is not below the lower one, so it is in the same category if it is
		// below the end of it. For a category of 10 to 14, a 12 is paired with a 14, but beside a
		// 20 it is compared with the undefined semanteme, and the 20 waits for its turn.
		if (!withHigher.empty() && withHigher[0] < category.GetFirstSemanteme() + category.GetSemantemeCount()) {
			other = withHigher[0];
			withHigher = withHigher.subspan(1);
		}
		if (lower == other)
			continue;
		// A semanteme that covers others has a lower number than they have, so only the lower one
		// is tried as the upper.
		const TSemanteme upperOfRange = std::min(lower, other);
		const TSemanteme inRange = std::max(lower, other);
		const bool areRelated = dictionary.CheckSemanteme({&inRange, 1}, upperOfRange, TSemantemeCheck::Covers);
		worst = std::max(worst, calculateCategoryMismatchWeight(
									category, areRelated, lower == undefined || other == undefined,
									relatedSemantemesShare, parameters.MappingNonSynonymSemantemeMismatchWeight));
	}
	if (worst == CQuality())
		return {};
	const CQuality penalty = parameters.MappingSemantemeMismatchPenalty;
	const CQuality critical = parameters.MappingCriticalSemantemeMismatchWeight;
	// The price grows evenly up to the critical weight and stays there. With a penalty of 100 and
	// a critical weight of 4, a worst weight of 1 costs 25, and 4 or more cost 100. A critical
	// weight of zero never gets to the division, since the worst weight is above zero here.
	return worst < critical ? CQuality::FromReal((penalty * worst).ToReal() / critical.ToReal()) : penalty;
}

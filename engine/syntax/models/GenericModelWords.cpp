// The arcs of a generic model, their lexemes and their values.

#include "syntax/models/GenericModel.h"

#include "dictionary/words/Lexeme.h"
#include "syntax/rough/GenericLexicalArc.h"

namespace {

// Marks the elements as those of an arc, and appends the ones that are new.
template <class TElement, class TMasks>
void addElementsOfArc(CArray<TElement>& elements, TMasks& arcMasks, const auto& added, std::uint32_t arcBit)
{
	// The two arrays run parallel: a lexeme found in arcs 0 and 2 is stored once, with mask 101.
	for (const TElement& element : added) {
		const auto index = static_cast<int>(std::ranges::find(elements, element) - elements.begin());
		// An index equal to the size means that the element is new, so both arrays must grow
		// together.
		if (index == arcMasks.size()) {
			elements.push_back(element);
			arcMasks.push_back(0);
		}
		arcMasks[index] |= arcBit;
	}
}

// The length of the arc's lemma where the morphology has one; of several that fit the value, the longest.
int getWeightedArcLength(const CGenericLexicalArc& arc, const CGrammarValueSet& value,
                         const CSemanticDictionary& dictionary)
{
	// A single lemma takes precedence. An arc with neither a lemma nor indices is measured by its
	// text.
	if (!arc.MorphoLemma.empty())
		return dictionary.GetWeightedTextLength(arc.MorphoLemma);
	if (arc.MorphoLemmaIndices.empty())
		return dictionary.GetWeightedTextLength(arc.Text);

	// Stays 0 if none of the arc's values agrees with the given one in the form categories.
	int longest = 0;
	for (std::size_t i = 0; i < arc.GrammarValueSets.size(); ++i) {
		if (value.AgreesInCategories(value.GetCategoryTable().GetFormCategories(), arc.GrammarValueSets[i]))
			longest =
				std::max(longest, dictionary.GetWeightedTextLength(arc.MorphologyLemmas[arc.MorphoLemmaIndices[i]]));
	}
	return longest;
}

} // namespace

bool CanArcsShareModel(const CGenericLexicalArc& first, const CGenericLexicalArc& second)
{
	const auto isShareable = [](const CGenericLexicalArc& arc) {
		// This is asked of both arcs, so even two identical arcs can't share a model if their
		// lemma starts with #.
		return NormalSegmentTypes.Contains(arc.Type) && !arc.Lemma.starts_with(u'#');
	};
	const auto place = [](const CGenericLexicalArc& arc) {
		return std::tuple(arc.Begin, arc.End, arc.InternalBegin, arc.InternalEnd, arc.LeftCompositePart,
		                  arc.RightCompositePart);
	};
	const auto marks = [](const CGenericLexicalArc& arc) {
		// Only the presence of a spelling correction is compared; its cost may differ.
		return std::tuple(DictionaryWordTypes.Contains(arc.Type), arc.IsEmergency, arc.IsCompositeFallback, arc.IsRare,
		                  arc.SpellingCorrectionCost != CQuality());
	};
	// All that a model asks about the capitals of its word follows from these two.
	const auto capitals = [](const CGenericLexicalArc& arc) {
		return std::pair(arc.CaseTypes, arc.ClassifyingCaseTypes);
	};

	// Lexemes, values and lemmas aren't compared. They may differ from arc to arc, which is why
	// the model keeps arc masks for its lexemes and values.
	return isShareable(first) && isShareable(second) && place(first) == place(second) &&
	       marks(first) == marks(second) && capitals(first) == capitals(second) && first.Text == second.Text;
}

void CGenericModel::IntakeVariants(std::span<const CModelVariant> variants)
{
	// Each arc has one bit in a 32-bit mask, which sets the upper limit.
	Verify(!variants.empty() && variants.size() <= MaxArcCount, "a model needs between 1 and 32 variants");
	// A single variant without an arc describes a word that the text doesn't have. Its lexemes are
	// taken over as they are, and there is no arc bit to mark them with.
	if (variants.size() == 1 && variants.front().Arc == nullptr) {
		Lexemes = variants.front().Lexemes;
		LexemeArcMasks.resize(static_cast<int>(Lexemes.size()));
		// A single value would say nothing that GrammarValue doesn't.
		if (variants.front().GrammarValues.size() > 1)
			GrammarValues.assign(variants.front().GrammarValues.begin(), variants.front().GrammarValues.end());
		GrammarValueArcMasks.resize(static_cast<int>(GrammarValues.size()));
	} else {
		for (const CModelVariant& variant : variants) {
			Verify(variant.Arc != nullptr, "a variant without an arc among several");
			if (HasCore()) {
				// Comparing with the first arc is enough: the test asks for equal properties, so
				// arcs that match the first also match one another.
				Verify(CanArcsShareModel(*Arcs[0], *variant.Arc), "arcs that can't share a model");
				// The caller has to sort the arcs by falling quality; ties are allowed. This makes
				// the lowest bit of a mask stand for the best arc, on which the search for a
				// form's text relies.
				Verify(variant.Arc->NGrammQuality <= Arcs.back()->NGrammQuality, "a better arc behind a worse one");
			}
			// Has to be taken before the arc is added, while the size still equals the arc's
			// index.
			const std::uint32_t arcBit = 1u << Arcs.size();
			Arcs.push_back(variant.Arc);
			ActiveArcs |= arcBit;
			addElementsOfArc(Lexemes, LexemeArcMasks, variant.Lexemes, arcBit);
			addElementsOfArc(GrammarValues, GrammarValueArcMasks, variant.GrammarValues, arcBit);
		}
		Family->FirstArcKind6 = Arcs[0]->Type == SembraEngine::LWT_BracketedOrUnknown;
		// Needs all the arcs and their active bits in place, so it can't move into the loop.
		SelectsFormText = CalculateSelectsFormText();
	}
	Verify(!Lexemes.empty(), "a model without lexemes");
}

bool CGenericModel::CalculateSelectsFormText() const
{
	if (HasEllipsisItems() || DerivedKey != 0)
		return false;
	for (int i = 0; i < Arcs.size(); ++i) {
		// One active arc with several lemmas instead of a single one is enough to make the text
		// depend on the form. Inactive arcs don't count.
		if ((ActiveArcs >> i & 1) != 0 && Arcs[i]->MorphoLemma.empty() && !Arcs[i]->MorphologyLemmas.empty())
			return true;
	}
	return false;
}

bool CGenericModel::HasOnlySpecialLexemes() const { return std::ranges::all_of(Lexemes, &CLexeme::IsSpecial); }

int CGenericModel::CalculateSpecialTextLength() const
{
	// One ordinary lexeme among the special ones is enough to make the length 0.
	if (!HasCore() || !HasOnlySpecialLexemes())
		return 0;
	int shortest = std::numeric_limits<int>::max();
	// Takes the shortest over all the arcs, active or not, though within an arc the longest
	// fitting lemma counts. Arcs with lemmas of 4 and 6, and of 5, give 6 and 5, so the result is
	// 5.
	for (const CGenericLexicalArc* arc : Arcs)
		shortest = std::min(shortest, getWeightedArcLength(*arc, GrammarValue, GetDictionary()));
	return shortest;
}

void CGenericModel::UpdateSpecialTextLength()
{
	const int length = CalculateSpecialTextLength();
	// Stores the new length and compares it with the old in one step, so the caches survive if
	// nothing changed.
	if (std::exchange(SpecialTextLength, length) != length)
		ResetLexemeCaches();
}

void CGenericModel::ResetLexemeCaches()
{
	using enum TSentencePosition;
	LexemeQualities.clear();
	// The class qualities have a separate cache for each of these positions, and all of them have
	// to be emptied together.
	for (const TSentencePosition position : {Plain, FirstCapital, AllCapitals})
		classQualityCaches[static_cast<int>(position)].clear();
}

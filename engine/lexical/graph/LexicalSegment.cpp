/*
 * Merges, shortens and classifies the readings that lexical analysis finds for a piece of text.
 * Merging goes in layers: isSameWord compares what must agree, tryMerge joins lexemes and grammar,
 * TryMerge adds the kind and the morphology values, and the functions for arrays erase each
 * segment that another has taken in. A merge that is refused leaves both segments unchanged. The
 * last part compacts grammar value sets that are tied to lemmas by their index.
 */
#include "lexical/graph/LexicalSegment.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "modules/letters/Letters.h"

using SembraEngine::TLexicalWordType;

template <class T>
static bool contains(std::span<const T> elements, const T& element)
{
	return std::find(elements.begin(), elements.end(), element) != elements.end();
}

template <class TArray>
static bool haveSameElements(const TArray& a, const TArray& b)
{
	using T = typename TArray::value_type;
	// The order of the elements does not matter. Only the sizes and the presence of each element
	// of a in b are compared, so this suits arrays without repeated elements.
	return a.size() == b.size() &&
	       std::all_of(a.begin(), a.end(), [&b](const T& element) { return contains<T>(b, element); });
}

// addVariants joins grammar value sets but leaves MorphologyLemmas alone, so readings that have
// such lemmas are not merged, even if these are equal.
bool CLexicalReading::isSameWord(const CLexicalReading& other) const
{
	return Begin == other.Begin && End == other.End && InternalBegin == other.InternalBegin &&
	       InternalEnd == other.InternalEnd && Text == other.Text && Lemma == other.Lemma &&
	       MorphoLemma == other.MorphoLemma && haveSameElements(BracketedConstructions, other.BracketedConstructions) &&
	       MorphologyLemmas.empty() && other.MorphologyLemmas.empty() && CaseTypes == other.CaseTypes &&
	       IsCompositeFallback == other.IsCompositeFallback && IsSureGrammatical == other.IsSureGrammatical &&
	       LeftCompositePart == other.LeftCompositePart && RightCompositePart == other.RightCompositePart &&
	       IsWaitingForMorphology == other.IsWaitingForMorphology;
}

void CLexicalReading::addVariants(const CLexicalReading& other)
{
	for (const CLexeme* lexeme : other.Lexemes) {
		if (!contains<const CLexeme*>(Lexemes, lexeme))
			Lexemes.push_back(lexeme);
	}
	// Sets are appended without a search for equal ones; the compaction afterwards deals with the
	// overlap.
	GrammarValueSets.append_range(other.GrammarValueSets);
	CompactGrammarValueSets(GrammarValueSets);
}

bool CLexicalReading::tryMerge(const CLexicalReading& other)
{
	if (!isSameWord(other))
		return false;
	// Equally rare readings pool their variants. A rare and a plain one merge only if they say the
	// same, and the result is plain. If a plain reading has lexeme A and a rare one has B, they
	// stay apart, or B would lose its mark as rare.
	if (IsRare == other.IsRare)
		addVariants(other);
	else if (haveSameElements(Lexemes, other.Lexemes) && haveSameElements(GrammarValueSets, other.GrammarValueSets) &&
	         Punctuators == other.Punctuators)
		IsRare = false;
	else
		return false;

	// Flags joined with & survive only if both readings have them, those joined with | if either
	// has. So a correct spelling wins over a misspelled one, and costs of 0 and 3 give 0.
	IsCompositePartOnly &= other.IsCompositePartOnly;
	IsSpelledIncorrectly &= other.IsSpelledIncorrectly;
	IsCompositePartChecked |= other.IsCompositePartChecked;
	IsMainSentence |= other.IsMainSentence;
	IsPseudolemmatized |= other.IsPseudolemmatized;
	ClassifyingCaseTypes = ClassifyingCaseTypes | other.ClassifyingCaseTypes;
	BracketedConstructionsCapitalization =
		BracketedConstructionsCapitalization | other.BracketedConstructionsCapitalization;
	Punctuators |= other.Punctuators;
	SpellingCorrectionCost = std::min(SpellingCorrectionCost, other.SpellingCorrectionCost);
	return true;
}

// A copy starts without n-gram qualities, which matters to CreateVariantsWithoutLastCharacter,
// whose copies cover another stretch. A new member of CLexicalSegment has to be added to the
// initialiser list, or copies will not take it over.
CLexicalSegment::CLexicalSegment(const CLexicalSegment& other)
	: CLexicalReading(other), Kind(other.Kind), MorphologyGrammarValues(other.MorphologyGrammarValues)
{
	NGrammQuality = {};
	GrammarValueNGrammQualities.clear();
}

bool CLexicalSegment::TryMerge(const CLexicalSegment& other)
{
	// Remembered now because tryMerge may clear IsRare, after which the test below the merge would
	// give another answer.
	const bool isEquallyRare = IsRare == other.IsRare;
	// tryMerge stands last since it changes this segment; the conditions before it must already
	// have passed.
	if (Kind != other.Kind ||
	    !(isEquallyRare || haveSameElements(MorphologyGrammarValues, other.MorphologyGrammarValues)) ||
	    !tryMerge(other))
		return false;
	if (isEquallyRare)
		MorphologyGrammarValues.append_range(other.MorphologyGrammarValues);
	return true;
}

// "brng" passes for an acronym, since nobody could pronounce it. In small letters only short ones are usual: "km".
static bool isDoubtfulAcronym(const CLexicalSegment& segment)
{
	// By this test "brng" is doubtful, while "km" is too short and "BRNG" has no small letters.
	return segment.Kind == TLexicalSegmentKind::Acronym && segment.Text.size() > 2 &&
	       LettersSets::LowercaseLetters.ContainsAll(segment.Text);
}

bool CLexicalSegment::IsUnknownOrMisspelled() const
{
	return IsSpelledIncorrectly || isDoubtfulAcronym(*this) ||
	       (Kind == TLexicalSegmentKind::Emergency && (Lemma == u"#UnknownWord" || Lemma == u"#UnknownName"));
}

bool CLexicalSegment::HasOnlyIdiomaticLexemes() const
{
	// Without the first test a segment that has no lexemes would count as idiomatic, as all_of
	// holds for an empty array.
	return !Lexemes.empty() && std::all_of(Lexemes.begin(), Lexemes.end(), [](const CLexeme* lexeme) {
		return lexeme->CanBeIdiomatic() && !lexeme->HasOpenMeaning();
	});
}

static bool hasOpenMeaning(const CSemanticClass& meaning)
{
	// A class tied to idioms is still open if the root of at least one of them has no children.
	return (meaning.IsNormal() || meaning.IsGrammatical()) &&
	       (meaning.GetIdioms().IsEmpty() || std::ranges::any_of(meaning.GetIdioms(), [](const CCollocation* idiom) {
				return !idiom->GetRootItem().HasChildren();
			}));
}

bool CLexicalSegment::HasLexemeWithOpenLexicalClass() const
{
	return std::ranges::any_of(Lexemes, [](const CLexeme* lexeme) {
		const CSemanticDictionary& dictionary = CSemanticDictionary::Of(lexeme);
		// The lexeme and at least one class among its variants must both be open.
		return lexeme->HasOpenMeaning() && std::ranges::any_of(lexeme->GetLexicalVariants(), [&](std::int32_t variant) {
				   return hasOpenMeaning(*dictionary.GetClass(variant));
			   });
	});
}

// Building a graph for hosts filters segments by this type and chooses their class by it, so
// another mapping here changes what hosts receive.
TLexicalWordType CLexicalSegment::GetPublicType() const
{
	switch (Kind) {
	case TLexicalSegmentKind::Word:
	case TLexicalSegmentKind::RigidForm:
		return IsSureGrammatical ? TLexicalWordType::LWT_Grammar : TLexicalWordType::LWT_Normal;
	case TLexicalSegmentKind::Number:
		return TLexicalWordType::LWT_Number;
	case TLexicalSegmentKind::Emergency:
	case TLexicalSegmentKind::Acronym:
	case TLexicalSegmentKind::PersonalName:
	case TLexicalSegmentKind::GeographicalName:
	case TLexicalSegmentKind::StreetName:
	case TLexicalSegmentKind::CompanyName:
	case TLexicalSegmentKind::Initials:
		return TLexicalWordType::LWT_Unknown;
	case TLexicalSegmentKind::Enumeration:
	case TLexicalSegmentKind::Footnote:
	case TLexicalSegmentKind::Expression:
		return TLexicalWordType::LWT_Special;
	case TLexicalSegmentKind::Space:
		return TLexicalWordType::LWT_Space;
	case TLexicalSegmentKind::Paragraph:
		return TLexicalWordType::LWT_Paragraph;
	case TLexicalSegmentKind::LineBreak:
		return TLexicalWordType::LWT_LineBreak;
	case TLexicalSegmentKind::Punctuator:
		return TLexicalWordType::LWT_Punctuator;
	case TLexicalSegmentKind::BracketedPhrase:
	case TLexicalSegmentKind::UnbracketedProperName:
	case TLexicalSegmentKind::FormatedText:
		return TLexicalWordType::LWT_BracketedOrUnknown;
	}
	GenerateInternalError("a segment of no known kind");
}

bool LexemeFitsGrammarValueSet(const CLexeme& lexeme, const CGrammarValueSet& set)
{
	const CGrammarCategoryTable& table = set.GetCategoryTable();
	return std::ranges::all_of(lexeme.GetClassifyingGrammemes(), [&](TGrammeme grammeme) {
		// A category that is not in the table of the set cannot rule the lexeme out.
		return set.AllowsGrammeme(grammeme) || !table.HasCategory(CGrammeme::Get(&table, grammeme).GetCategory());
	});
}

void CLexicalSegment::CreateVariantsWithoutLastCharacter(const CSemanticDictionary* dictionary,
                                                         CArray<CLexicalSegmentPtr>& variants) const
{
	Verify(End - Begin > 1, "a segment of one character has no shorter variant");
	auto shorter = std::make_unique<CLexicalSegment>(*this);
	--shorter->End;
	--shorter->InternalEnd;
	// A lexeme that stands for a class of words ("#RomanNumber") may accept the shorter text where it refused the
	// whole one.
	if (dictionary != nullptr && Lemma.starts_with(u'#')) {
		// With an empty text, size() - 1 would wrap round to the largest std::size_t.
		Verify(!Text.empty(), "a segment without text has no shorter variant");
		const std::u16string_view text = std::u16string_view(Text).substr(0, Text.size() - 1);
		CArray<const CLexeme*> lexemes;
		dictionary->FindLexemePatternMatch(Lemma, text, lexemes);
		// Lexemes that this segment already has are left to the plain shorter variant. Of the new
		// ones, those that fit none of the grammar value sets are dropped; if there are no sets,
		// they all stay.
		std::erase_if(lexemes, [this](const CLexeme* lexeme) {
			const auto fits = [lexeme](const CGrammarValueSet& set) { return LexemeFitsGrammarValueSet(*lexeme, set); };
			return contains<const CLexeme*>(Lexemes, lexeme) ||
			       (!GrammarValueSets.empty() && std::ranges::none_of(GrammarValueSets, fits));
		});
		if (!lexemes.empty()) {
			// The copy must be made before shorter is moved into the array below. The variant with
			// newly matched lexemes thus comes first.
			auto other = std::make_unique<CLexicalSegment>(*shorter);
			other->Text = text;
			other->Lexemes = std::move(lexemes);
			variants.push_back(std::move(other));
		}
	}
	// With a dictionary, a variant that has no lexemes is of no use and is left out. Without one,
	// missing lexemes say nothing, so the variant stays.
	if (dictionary == nullptr || !Lexemes.empty())
		variants.push_back(std::move(shorter));
}

// Lets the segment at the index take in later ones, from the last down to the first given.
template <class TCanMerge>
static void mergeLaterSegments(CArray<CLexicalSegmentPtr>& segments, std::size_t index, std::size_t firstLater,
                               TCanMerge canMerge)
{
	// The test comes before the decrement, so with five segments and firstLater 2 the loop visits
	// 4, 3 and 2. Going backwards, an erased segment shifts only those already visited.
	for (std::size_t later = segments.size(); later-- > firstLater;) {
		if (canMerge(*segments[later]) && segments[index]->TryMerge(*segments[later]))
			segments.erase(segments.begin() + later);
	}
}

void MergeIntoEarlierSegments(CArray<CLexicalSegmentPtr>& segments)
{
	// The size is read anew in each round, since merging shortens the array. Rarity plays no part
	// in the order here, unlike in MergeEquivalentSegments.
	for (std::size_t i = 0; i < segments.size(); ++i)
		mergeLaterSegments(segments, i, i + 1, [](const auto&) { return true; });
}

void MergeEquivalentSegments(CArray<CLexicalSegmentPtr>& segments)
{
	if (segments.size() <= 1)
		return;
	// With one pair there is only one merge to try, so the order of passes below does not matter.
	if (segments.size() == 2) {
		if (segments[0]->TryMerge(*segments[1]))
			segments.pop_back();
		return;
	}

	const auto isRare = [](const CLexicalSegmentPtr& segment) { return segment->IsRare; };
	// If there is no rare segment, this is the size of the array and the first loop does not
	// start. Erasing happens only at this index or behind it, so it remains a lower bound for the
	// rare ones.
	const std::size_t firstRare = std::find_if(segments.begin(), segments.end(), isRare) - segments.begin();
	const std::size_t firstPlain = std::find_if_not(segments.begin(), segments.end(), isRare) - segments.begin();
	// Rare readings first: a plain one that has the same readings makes them plain.
	for (std::size_t i = firstPlain; firstRare < segments.size() && i < segments.size(); ++i) {
		if (!segments[i]->IsRare)
			mergeLaterSegments(segments, i, std::max(firstRare, i + 1), [](const auto& other) { return other.IsRare; });
	}
	// Only now are equally rare segments joined. Had plain ones with lexemes A and B been joined
	// before, their union would no longer equal a rare one with A, which would then stay.
	for (std::size_t i = 0; i < segments.size(); ++i) {
		mergeLaterSegments(segments, i, i + 1,
		                   [rare = segments[i]->IsRare](const auto& other) { return other.IsRare == rare; });
	}
}

namespace {

// Unites grammar value sets that have the same lemma index and keeps both arrays parallel. Sets of
// one lemma must stand next to each other, because mergeSets stops at the first different index.
class CCompactionByLemma {
public:
	CCompactionByLemma(CThinArray<CGrammarValueSet>& sets, CThinArray<std::int32_t>& lemmas)
		: sets(sets), lemmas(lemmas), states(sets.size())
	{
	}

	// To be called once for an object: the states keep the size and the marks of the arrays as
	// they were before sets were removed.
	void Run()
	{
		// One union can make another possible. Take singular nominative, then both numbers
		// accusative, then plural nominative. The first pass unites the first and the third into
		// both numbers nominative; only then does the second differ in case alone, and the next
		// pass takes it in.
		while (mergeSets()) {
		}
		removeContainedSets();
		removeMarkedSets();
	}

private:
	struct CState {
		bool IsRemoved = false;
		// True at the start so that the first pass tries every pair within a lemma.
		bool HasChanged = true; // in the pass before
		bool IsChanging = false;
	};

	CThinArray<CGrammarValueSet>& sets;
	CThinArray<std::int32_t>& lemmas;
	CArray<CState> states;

	bool mergeSets()
	{
		bool isChanged = false;
		for (std::size_t i = 0; i < sets.size(); ++i) {
			for (std::size_t j = i + 1; !states[i].IsRemoved && j < sets.size() && lemmas[j] == lemmas[i]; ++j) {
				// A pair in which neither set changed in the pass before was already refused, so
				// it is not tried again.
				if (states[j].IsRemoved || (!states[i].HasChanged && !states[j].HasChanged) ||
				    !sets[i].UniteIfOneCategoryDiffers(sets[j]))
					continue;
				// The set is only marked, since erasing it now would shift the indices that sets,
				// lemmas and states share.
				states[j].IsRemoved = true;
				states[i].IsChanging = isChanged = true;
			}
		}
		// Changes of this pass become those of the pass before, and the other flag is cleared for
		// the next one.
		for (CState& state : states)
			state.HasChanged = std::exchange(state.IsChanging, false);
		return isChanged;
	}

	void removeContainedSets()
	{
		for (std::size_t i = 0; i < sets.size(); ++i) {
			for (std::size_t j = i + 1; !states[i].IsRemoved && j < sets.size(); ++j) {
				if (lemmas[j] == lemmas[i] && !states[j].IsRemoved && sets[i].Contains(sets[j]))
					states[j].IsRemoved = true;
			}
		}
	}

	void removeMarkedSets()
	{
		std::size_t kept = 0;
		for (std::size_t i = 0; i < sets.size(); ++i) {
			if (states[i].IsRemoved)
				continue;
			// Kept sets move down in their order, each with its lemma; the test avoids moving a
			// set onto itself.
			if (kept != i) {
				sets[kept] = std::move(sets[i]);
				lemmas[kept] = lemmas[i];
			}
			++kept;
		}
		sets.resize(kept);
		lemmas.resize(kept);
	}
};

} // namespace

void CompactGrammarValueSetsByLemma(CThinArray<CGrammarValueSet>& sets, CThinArray<std::int32_t>& lemmaIndices)
{
	// Without lemma indices all sets are compacted as one group.
	if (sets.size() < 2 || lemmaIndices.empty()) {
		CompactGrammarValueSets(sets);
		return;
	}
	// The compaction reads a lemma for each index of a set, so a shorter array would be read past
	// its end.
	Verify(sets.size() == lemmaIndices.size(), "every grammar value set has a lemma");
	CCompactionByLemma(sets, lemmaIndices).Run();
}

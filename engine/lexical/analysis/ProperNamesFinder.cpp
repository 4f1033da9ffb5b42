/*
 * Decides which capitalised or specially formatted stretches of a text are names, and has the
 * builder add segments for them. SearchProperNames goes from short fragments to long ones, because
 * each name that is remembered helps to recognise later fragments and to split longer ones. That
 * memory is foundNames, keyed by normalised text, together with namePrefixes, which holds the
 * beginnings of these names. At the end, the names that recur are rated by how often they occur
 * compared with other uses of the same words. Formatted names are searched separately, and one
 * already in the structure keeps AddName from adding a second segment over the same range.
 */
#include "lexical/analysis/ProperNamesFinder.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/ObjectLog.h"
#include "foundation/Constants.h"
#include "lexical/analysis/TextFragmentCollector.h"

#include <ranges>

// Bounds the work for a run of capitalised words.
constexpr int MaxWordsOfKnownName = 10;

CProperNamesFinder::CProperNamesFinder(const CSemanticDictionary& dictionary, CLexicalStructure& structure,
                                       CXmlLog* log)
	: dictionary(dictionary), structure(structure), log(log)
{
}

CProperNameSegmentBuilder& CProperNamesFinder::getBuilder()
{
	// The builder scans the dictionary when it is made, so it is created at the first need and
	// then kept.
	return builder ? *builder : builder.emplace(structure, dictionary);
}

void CProperNamesFinder::SearchFormattedNames()
{
	const CXmlLogNodeScope node(log, log != nullptr, u"SearchingFormattedNames");
	CTextFragmentCollector collector(dictionary, structure);
	const CArray<CFragment> fragments = collector.CollectFormattedFragments();
	logFragments(u"FormattedFragments", fragments);
	for (const CFragment& fragment : fragments) {
		// Formatting around text without a single word that has lexemes makes no name.
		if (structure.HasWordInRange(fragment.Begin, fragment.End, CLexicalStructure::TWords::WithLexemes))
			getBuilder().AddFormattedNameSegment(fragment);
	}
}

void CProperNamesFinder::SearchProperNames()
{
	const CXmlLogNodeScope node(log, log != nullptr, u"SearchingProperNames");
	CTextFragmentCollector collector(dictionary, structure);
	CArray<CFragment> fragments = collector.CollectCapitalizedFragments();
	// Short and sure names first: they help to recognise the others.
	std::ranges::sort(fragments, {}, [](const CFragment& fragment) {
		// False sorts before true, so fragments that stand out come first among those of equal
		// length. One word that stands out at position 40 precedes one that does not at position
		// 3.
		return std::tuple(fragment.GetWordCount(), !fragment.IsStandOut(), fragment.Begin);
	});
	logFragments(u"CapitalizedFragments", fragments);

	// Finds the first fragment of more than one word, which works only because the sort puts the
	// word count first.
	const auto longer = std::ranges::upper_bound(fragments, 1, {}, &CFragment::GetWordCount);
	AddSingleWordNames({fragments.begin(), longer});
	{
		const CXmlLogNodeScope longerNames(log, log != nullptr, u"Multy-word names");
		for (const CFragment& fragment : std::span(longer, fragments.end()))
			AddMultiWordNames(fragment);
	}
	// Comes after the search, so that only words still without a name are converted. These names
	// are not remembered and get no context quality.
	if (dictionary.ContainsLexemeText(LexicalClassUnknownName))
		convertUnknownWords(fragments);
	CalculateContextProperNameQualities();
}

// --- Which fragments are names

void CProperNamesFinder::AddSingleWordNames(std::span<const CFragment> fragments)
{
	const CXmlLogNodeScope node(log, log != nullptr, u"Single-word names");
	for (const CFragment& fragment : fragments)
		addSingleWordName(fragment);
}

void CProperNamesFinder::addSingleWordName(const CFragment& fragment)
{
	const CWordLemmatisationInfo& word = fragment.Words.front();
	// True where the dictionary writes the word with fewer capitals than the text, so that the
	// capital needs another explanation.
	const bool hasExtraCapitals = word.IsLemmaLowerThanForm();
	if (!word.IsPluralFormInBrackets && hasExtraCapitals && (fragment.IsStandOut() || word.IsNextToPrefix())) {
		AddName(fragment);
	} else if (!word.IsPluralFormInBrackets && !hasExtraCapitals && fragment.IsFullSentence) {
		// The dictionary itself gives this word its capital, so only a name for the word is
		// considered, without an overlay. The builder may decline, and then there is nothing to
		// remember.
		getBuilder().AddUnknownNameForWord(fragment, 0);
		rememberName(fragment, FindNameSegment(structure, fragment.Begin, fragment.End));
	} else if (IsKnownName(fragment)) {
		AddName(fragment);
	}
}

void CProperNamesFinder::AddMultiWordNames(const CFragment& fragment)
{
	// Even when this answers false, it may have added parts of the fragment as names. The tests
	// below then consider the whole in addition.
	if (BreakFragment(fragment))
		return;
	// Not always true, since cutFirstWord can hand over a single word.
	const bool isSeveralWords = fragment.GetWordCount() > 1;
	const bool hasTitle = fragment.HasMarkedPrefixBefore() || fragment.HasMarkedPrefixAfter();
	// Words that the dictionary writes with capitals make one name together.
	if (fragment.IsStandOut() || (fragment.HasWordWithLemmaLowerThanForm() ? hasTitle : isSeveralWords))
		AddName(fragment);
	if (fragment.IsBeginingOfTheSentence && fragment.Capitalization == SembraEngine::TC_AllFirstCap &&
	    !fragment.IsCapitalizationExplained() && fragment.CanBreakBefore(1))
		cutFirstWord(fragment);
}

// The capital that begins a sentence proves nothing, so the name may begin behind it.
void CProperNamesFinder::cutFirstWord(const CFragment& fragment)
{
	const CFragment rest = fragment.SplitAt(1).second;
	const CXmlLogNodeScope node = openNode(u"CuttingFirstWord", u"Cutting first word : ", fragment);
	logParts(fragment, {&rest});
	const CWordLemmatisationInfo& word = rest.Words.front();
	// A single word left over needs a capital that its lemma does not explain, or a prefix beside
	// it. The rest is one word shorter each time, so the mutual recursion ends.
	if (rest.GetWordCount() > 1 || word.IsLemmaLowerThanForm() || word.IsNextToPrefix())
		AddMultiWordNames(rest);
}

// Adds the parts that are names. Answers whether names found before account for the whole fragment.
bool CProperNamesFinder::BreakFragment(const CFragment& fragment)
{
	// Nine words give up to eight breaks. Fragments of ten are no longer broken but can still be
	// recognised as a whole below.
	if (fragment.GetWordCount() < MaxWordsOfKnownName) {
		// A break with only one good side adds that side and the loop goes on, so later breaks can
		// already profit from the new name.
		for (int i = 1; i < fragment.GetWordCount(); ++i) {
			if (fragment.CanBreakBefore(i) && breakBefore(fragment, i))
				return true;
		}
	}
	if (!IsKnownName(fragment))
		return false;
	AddName(fragment);
	return true;
}

namespace {

// One side of a break in a fragment.
struct CSideOfBreak {
	// Only a reference: the part must outlive this object.
	const CCapitalizedTextFragment& Part;
	bool IsKnown;
	bool HasPrefixAtBreak;
	bool HasPrefixOutside;

	bool IsName(const CSideOfBreak& other, const CCapitalizedTextFragment& whole) const
	{
		using enum SembraEngine::TTextCapitalization;
		constexpr int maxAcronymLength = 7;
		// A part that does not stand out is a name only as a single word directly at a prefix.
		if (!Part.IsStandOut())
			return HasPrefixAtBreak && Part.GetWordCount() == 1;
		// Short capitals count only where they differ from their surroundings: seven characters in
		// a mixed fragment qualify, eight do not, and in a fragment all in capitals none do.
		const bool isLikeAcronym = Part.Capitalization == TC_AllCaps && Part.End - Part.Begin <= maxAcronymLength &&
		                           whole.Capitalization != TC_AllCaps;
		// If the other side is accounted for, or does not stand out itself, this side is what
		// remains as a name.
		const bool isLeftOver = Part.Capitalization == TC_AllFirstCap && other.Part.Capitalization == TC_AllFirstCap &&
		                        (other.IsKnown || !other.Part.IsStandOut());
		// A plural form in brackets rules out only the last two grounds; a prefix or being left
		// over still suffices.
		return HasPrefixAtBreak || HasPrefixOutside || isLeftOver ||
		       ((isLikeAcronym || IsKnown) && !Part.Words.front().IsPluralFormInBrackets);
	}
};

} // namespace

// Answers whether both parts are known names.
bool CProperNamesFinder::breakBefore(const CFragment& fragment, int index)
{
	auto [left, right] = fragment.SplitAt(index);
	// A title with its name only looks like a heading in which every word has a capital.
	if (fragment.IsFullSentence && fragment.GetWordCount() < 4) {
		if (left.HasMarkedPrefixAfter())
			left.SurroundingSentenceCapitalisation = SembraEngine::TC_Normal;
		if (right.HasMarkedPrefixBefore())
			right.SurroundingSentenceCapitalisation = SembraEngine::TC_Normal;
	}
	const CXmlLogNodeScope node = openNode(u"BreakingFragment", u"Breaking : ", fragment);
	logParts(fragment, {&left, &right});

	// Before and after swap roles between the sides: the break lies behind the left part and in
	// front of the right one. Both sides are looked up before either is added, so the left name
	// cannot make the right one known within this call.
	const CSideOfBreak leftSide = {left, IsKnownName(left), left.HasMarkedPrefixAfter(), left.HasMarkedPrefixBefore()};
	const CSideOfBreak rightSide = {right, IsKnownName(right), right.HasMarkedPrefixBefore(),
	                                right.HasMarkedPrefixAfter()};
	const bool areBothKnown = leftSide.IsKnown && rightSide.IsKnown;
	if (areBothKnown || leftSide.IsName(rightSide, fragment))
		AddName(left);
	if (areBothKnown || rightSide.IsName(leftSide, fragment))
		AddName(right);
	return areBothKnown;
}

// An unknown word with a capital may be a name wherever it stands.
void CProperNamesFinder::convertUnknownWords(std::span<const CFragment> fragments)
{
	const CXmlLogNodeScope node(log, log != nullptr, u"Node", u"Unknown names conversion");
	for (const CFragment& fragment : fragments) {
		for (const CWordLemmatisationInfo& word : fragment.Words) {
			// This goes past the builder's test of need, so the search for an existing name is
			// what prevents a second one.
			if (word.IsEmergency && word.IsLemmaLowerThanForm() &&
			    FindNameSegment(structure, word.Begin, word.End) == nullptr)
				getBuilder().CreateUnknownNameSegment(word, fragment.Capitalization);
		}
	}
}

// --- The names of the text

bool CProperNamesFinder::IsKnownName(const CFragment& fragment) const
{
	// Longer names are remembered only with their first ten words as beginnings, so a longer
	// fragment could not be followed to its end.
	if (foundNames.empty() || fragment.GetWordCount() > MaxWordsOfKnownName)
		return false;
	const auto isFound = [this](std::u16string_view text) { return foundNames.contains(text); };
	if (fragment.GetWordCount() == 1)
		return std::ranges::any_of(fragment.Words.front().Lemmas, isFound);

	// The ways to read the words so far with which some name begins.
	CArray<std::u16string_view> beginnings = {u""};
	for (const CWordLemmatisationInfo& word : fragment.Words) {
		// Each round takes the beginnings found so far and leaves the list empty for those that
		// are one word longer. If none can be extended, the list stays empty and the answer is
		// false.
		for (const std::u16string_view beginning : std::exchange(beginnings, {})) {
			for (const std::u16string_view lemma : word.Lemmas) {
				// With "a c" remembered, a first word with lemmas "a" and "b" leaves only "a", and
				// a second word "c" extends it to "a c".
				const auto longer = beginning.empty() ? namePrefixes.find(lemma)
				                                      : namePrefixes.find(CUnicodeString(beginning) + u" " + lemma);
				// The view must point to the string in the set, since the joined one used for the
				// search is gone after the statement.
				if (longer != namePrefixes.end())
					beginnings.push_back(*longer);
			}
		}
	}
	// A beginning alone is not enough: "a" does not count if only "a c" was found.
	return std::ranges::any_of(beginnings, isFound);
}

static const CLexicalSegment* findNameOrFormattedText(const CLexicalStructure& structure, int begin, int end)
{
	if (const CLexicalSegment* const name = FindNameSegment(structure, begin, end))
		return name;
	for (const CLexicalSegment* segment : structure.GetOutgoing(begin)) {
		if (segment->End == end && segment->Kind == TLexicalSegmentKind::FormatedText)
			return segment;
	}
	return nullptr;
}

void CProperNamesFinder::AddName(const CFragment& fragment)
{
	// Different breaks can lead to the same range. An existing segment is not remembered again, so
	// it counts once in the rating.
	const CLexicalSegment* const existing = findNameOrFormattedText(structure, fragment.Begin, fragment.End);
	if (existing == nullptr)
		rememberName(fragment, getBuilder().AddUnbracketedNameSegment(fragment));
	else if (log != nullptr)
		log->AddNodeLink(u"Found existing segment", existing->Text, existing);
}

// The name is none where the dictionary or the word allowed no segment.
void CProperNamesFinder::rememberName(const CFragment& fragment, CLexicalSegment* name)
{
	if (name == nullptr)
		return;
	if (log != nullptr)
		log->AddNodeLink(u"Added new segment", name->Text, name);
	// The structure owns the segments; only pointers are collected here, one for each occurrence
	// of the name.
	foundNames[fragment.GetNormalizedText(structure)].Segments.push_back(name);
	CUnicodeString beginning;
	// For "a b c" this stores "a", "a b" and "a b c". The last has to be spelled like the key in
	// foundNames, or IsKnownName will not find a name of several words.
	for (const CWordLemmatisationInfo& word : fragment.Words | std::views::take(MaxWordsOfKnownName)) {
		beginning += word.Lemmas[0];
		namePrefixes.insert(beginning);
		beginning += u' ';
	}
}

void CProperNamesFinder::countOtherOccurrences()
{
	// Marks every position that a found name covers, so that its own words do not count as
	// evidence against it.
	CDynamicBitSet inNames; // counted from the structure's begin
	for (const CFoundName& name : foundNames | std::views::values) {
		for (const CLexicalSegment* segment : name.Segments) {
			for (int position = segment->Begin; position < segment->End; ++position)
				inNames.Add(position - structure.GetBegin());
		}
	}
	const auto count = [this](const CUnicodeString& lemma) {
		const auto name = lemma.empty() ? foundNames.end() : foundNames.find(lemma);
		if (name == foundNames.end())
			return false;
		++name->second.OtherOccurrences;
		return true;
	};
	structure.ForEachPositionOfKinds(AnyWordSegmentKinds | OverlaySegmentKinds, [&](int position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			// The second lemma is tried only if the first belongs to no name, so a segment counts
			// at most once. Several segments at one position count separately.
			if (!inNames.Contains(position - structure.GetBegin()) && !count(segment->Lemma))
				count(segment->MorphoLemma);
		}
	});
}

// A name is the likelier the more often the text has it, unless it has the ordinary word more often still.
void CProperNamesFinder::CalculateContextProperNameQualities()
{
	constexpr int countOfSureName = 5;
	const auto recurs = [](const CFoundName& name) { return name.Segments.size() > 1; };
	// A name that occurs once would get a quality of 0, so without a recurring one the counting
	// can be spared.
	if (std::ranges::none_of(foundNames | std::views::values, recurs))
		return;
	countOtherOccurrences();
	for (const CFoundName& name : foundNames | std::views::values) {
		const int count = static_cast<int>(name.Segments.size());
		// On a tie the name wins: three against three is rated, three against four keeps the
		// quality it had.
		if (count < name.OtherOccurrences)
			continue;
		// Two occurrences give 0.2, three 0.4 and four 0.6; from five on the quality is full.
		const CQuality quality = count >= countOfSureName ? QualityUnit : CQuality::FromReal((count - 1) * 0.2);
		for (CLexicalSegment* segment : name.Segments)
			segment->ContextProperNameQuality = quality;
	}
}

// --- Debug log

void CProperNamesFinder::logFragments(std::u16string_view name, std::span<const CFragment> fragments) const
{
	if (log != nullptr)
		WriteObjectNodes(*log, name, fragments, [this](const CFragment& fragment) {
			WriteCapitalizedTextFragment(*log, fragment, structure);
		});
}

CXmlLogNodeScope CProperNamesFinder::openNode(std::u16string_view name, std::u16string_view title,
                                              const CFragment& fragment) const
{
	// Without a log the scope is inactive, and the normalised text for the title is never built.
	if (log == nullptr)
		return {nullptr, false, name};
	return {log, true, name, title + fragment.GetNormalizedText(structure)};
}

void CProperNamesFinder::logParts(const CFragment& whole, std::initializer_list<const CFragment*> parts) const
{
	if (log == nullptr)
		return;
	log->AddNodeLink(u"SourceFragment", whole.GetNormalizedText(structure), &whole);
	for (const CFragment* part : parts)
		WriteCapitalizedTextFragment(*log, *part, structure);
}

/*
 * Judges whether the capitals in a run of words point to a name. The constructor takes the bounds
 * from the first and last word and settles the capitalisation from the words alone. What is known
 * of the sentence around has to be set by the owner before IsStandOut or IsCapitalizationExplained
 * is asked, as both depend on it. The judgement compares the case types as written with those the
 * dictionary allows and those the surroundings impose. A fragment is a view of words held
 * elsewhere, so copies and halves share them. The rest writes fragments and words to the debug
 * log.
 */
#include "lexical/analysis/CapitalizedTextFragment.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"

bool CWordLemmatisationInfo::IsLemmaLowerThanForm() const
{
	// Small letters are added to what is allowed, so they never count as a surplus. A word written
	// as proper that the dictionary has in lower case answers true; one that it has as proper
	// answers false. Numbers and words without classifying types answer false.
	return !ClassifyingCaseTypes.IsEmpty() && !IsNumber &&
	       !(ClassifyingCaseTypes | CWordCaseTypes{Morphology::WCT_Lower}).ContainsAll(CaseTypes);
}

CCapitalizedTextFragment::CCapitalizedTextFragment(std::span<CWordLemmatisationInfo> words) : Words(words)
{
	// The words have to come in the order of the text, since the bounds are read from both ends,
	// and an empty span has no ends to read.
	Verify(!words.empty(), "a fragment without words");
	Begin = words.front().Begin;
	End = words.back().End;
	CalculateCapitalization();
}

void CCapitalizedTextFragment::CalculateCapitalization()
{
	using Morphology::WCT_Upper;
	// Among other words a single letter fits both ways of writing.
	const auto hasSmallLetters = [](const CWordLemmatisationInfo& word) {
		return !word.CaseTypes.IsEmpty() && !word.CaseTypes.Contains(WCT_Upper) && word.End - word.Begin > 1;
	};
	// A fragment of one position is judged by its own letter. Under the general rule a lone small
	// letter would be passed over and the fragment taken for all capitals. Words without case
	// types do not count against capitals either.
	const bool isAllCaps =
		End - Begin == 1 ? Words[0].CaseTypes.Contains(WCT_Upper) : std::ranges::none_of(Words, hasSmallLetters);
	Capitalization = isAllCaps ? SembraEngine::TC_AllCaps : SembraEngine::TC_AllFirstCap;
}

int CCapitalizedTextFragment::CountWordGroups() const
{
	int count = 1;
	for (int i = 1; i < GetWordCount(); ++i)
		count += Words[i - 1].End < Words[i].Begin;
	return count;
}

std::pair<CCapitalizedTextFragment, CCapitalizedTextFragment> CCapitalizedTextFragment::SplitAt(int index) const
{
	// An index at either edge would leave one half without words, which the constructor refuses.
	Verify(index >= 1 && index < GetWordCount(), "a fragment is split between its words");
	CCapitalizedTextFragment left(Words.first(index)), right(Words.subspan(index));
	// The right half does not begin the sentence, so its flag stays false, and neither half is
	// marked as a full sentence. Both get their capitalisation afresh from their own words.
	left.IsBeginingOfTheSentence = IsBeginingOfTheSentence;
	left.SurroundingSentenceCapitalisation = SurroundingSentenceCapitalisation;
	right.SurroundingSentenceCapitalisation = SurroundingSentenceCapitalisation;
	return {left, right};
}

CUnicodeString CCapitalizedTextFragment::GetNormalizedText(const CLexicalStructure& structure) const
{
	CUnicodeString text;
	int position = Begin;
	for (const CWordLemmatisationInfo& word : Words) {
		// Empty for the first word, which begins where the fragment does.
		text += structure.GetText(position, word.Begin);
		text += word.Lemmas[0];
		position = word.End;
	}
	return text;
}

bool CCapitalizedTextFragment::IsStandOut() const
{
	const CWordLemmatisationInfo& first = Words.front();
	// A capital is normal at the start of a sentence, so a single group needs stronger evidence:
	// full capitals over more than one position or in a rare form, or a marked prefix behind a
	// word that cannot be grammatical. Just the first word of the group is looked at.
	if (IsBeginingOfTheSentence && CountWordGroups() == 1) {
		const bool isInCapitals = Capitalization == SembraEngine::TC_AllCaps && (End - Begin > 1 || first.IsRareForm);
		return first.IsLemmaLowerThanForm() && (isInCapitals || (HasMarkedPrefixAfter() && !first.CanBeGrammatical));
	}
	// The first word of a sentence cannot serve as evidence, so another one has to have surplus
	// capitals. The test for an explanation still covers it together with the others.
	return !IsCapitalizationExplained() && std::ranges::any_of(Words.subspan(IsBeginingOfTheSentence ? 1 : 0),
	                                                           &CWordLemmatisationInfo::IsLemmaLowerThanForm);
}

bool CCapitalizedTextFragment::IsCapitalizationExplained() const
{
	return std::ranges::all_of(Words, [this](const CWordLemmatisationInfo& word) {
		return (word.ClassifyingCaseTypes | getImposedCapitals(word)).ContainsAll(word.CaseTypes);
	});
}

CWordCaseTypes CCapitalizedTextFragment::getImposedCapitals(const CWordLemmatisationInfo& word) const
{
	using enum Morphology::TWordCaseType;
	switch (SurroundingSentenceCapitalisation) {
	case SembraEngine::TC_Normal:
		return {};
	case SembraEngine::TC_FirstCap:
		// The first word is known by its address, so the caller has to pass a reference into
		// Words; a copy would never match.
		return IsBeginingOfTheSentence && &word == &Words.front() ? CWordCaseTypes{WCT_Proper} : CWordCaseTypes();
	case SembraEngine::TC_AllFirstCap:
		// A word with parts may carry capitals inside as well, where each part is capitalised.
		return word.CanBeComposite ? CWordCaseTypes{WCT_Proper, WCT_ProperAndOccasionalProper}
		                           : CWordCaseTypes{WCT_Proper};
	case SembraEngine::TC_AllCaps:
		return {WCT_Proper, WCT_ProperAndOccasionalProper, WCT_Upper};
	}
	GenerateInternalError("a capitalisation of no known kind");
}

bool CCapitalizedTextFragment::HasWordWithLemmaLowerThanForm() const
{
	return std::ranges::any_of(Words, &CWordLemmatisationInfo::IsLemmaLowerThanForm);
}

// --- Debug log

static void writeLemmasOfWord(CXmlLog& log, const CWordLemmatisationInfo& word)
{
	if (word.Lemmas.size() == 1) {
		log.AddStringAttribute(u"Lemma", word.Lemmas[0]);
		return;
	}
	// Several lemmas get a node of their own, each as the name of an attribute with an empty
	// value.
	const CXmlLogNodeScope node(&log, true, u"Lemmas");
	for (const std::u16string_view lemma : word.Lemmas)
		log.AddStringAttribute(lemma, u"");
}

static void writeReadingsOfWord(CXmlLog& log, const CWordLemmatisationInfo& word)
{
	CArray<const CLexeme*> lexemes;
	CArray<CGrammarValueSet> sets;
	// The readings are merged into flat lists, so a lexeme that two of them share is written
	// twice.
	for (const CLexicalSegment* reading : word.Readings) {
		lexemes.insert(lexemes.end(), reading->Lexemes.begin(), reading->Lexemes.end());
		sets.insert(sets.end(), reading->GrammarValueSets.begin(), reading->GrammarValueSets.end());
	}
	WriteObjectNodes(log, u"Lexemes", lexemes, [&log](const CLexeme* lexeme) { WriteLexeme(log, lexeme); });
	WriteObjectNodes(log, u"GrammarValues", sets,
	                 [&log](const CGrammarValueSet& set) { WriteGrammarValueSet(log, set, u"GrammarValueSet"); });
}

void WriteWordLemmatisationInfo(CXmlLog& log, const CWordLemmatisationInfo& word)
{
	const CXmlLogNodeScope node(&log, true, u"Word", word.Text, &word);
	log.AddIntAttribute(u"Begin", word.Begin);
	log.AddIntAttribute(u"End", word.End);
	log.AddStringAttribute(u"Text", word.Text);
	AddFlagAttribute(log, u"HasNextCompositePunctuator", word.HasNextCompositePunctuator);
	AddFlagAttribute(log, u"HasPrevCompositePunctuator", word.HasPrevCompositePunctuator);
	AddFlagAttribute(log, u"IsEmergency", word.IsEmergency);
	AddFlagAttribute(log, u"IsMorphological", word.IsMorphological);
	AddFlagAttribute(log, u"IsNumber", word.IsNumber);
	AddFlagAttribute(log, u"CanBeGrammatical", word.CanBeGrammatical);
	AddFlagAttribute(log, u"IsRareForm", word.IsRareForm);
	AddFlagAttribute(log, u"IsPluralFormInBrackets", word.IsPluralFormInBrackets);
	AddFlagAttribute(log, u"IsProperNamePrefix", word.IsProperNamePrefix);
	AddFlagAttribute(log, u"CanBeComposite", word.CanBeComposite);
	log.AddStringAttribute(u"CaseTypes", CapitalizationSetToString(word.CaseTypes));
	log.AddStringAttribute(u"ClassifyingCaseTypes", CapitalizationSetToString(word.ClassifyingCaseTypes));
	AddFlagAttribute(log, u"HasProperNamePrefixLeft", word.HasProperNamePrefixLeft);
	AddFlagAttribute(log, u"HasProperNamePrefixRight", word.HasProperNamePrefixRight);
	writeLemmasOfWord(log, word);
	writeReadingsOfWord(log, word);
	AddFlagAttribute(log, u"IsLemmaLowerThanForm", word.IsLemmaLowerThanForm());
}

static bool hasSeparatorsBetweenAllWords(const CCapitalizedTextFragment& fragment, const CLexicalStructure& structure)
{
	const auto haveOnlySpacesBetween = [&](const CWordLemmatisationInfo& left, const CWordLemmatisationInfo& right) {
		// Words that touch satisfy this too, as there is nothing to skip and the end already
		// equals the next begin.
		return structure.SkipForwardOverKinds(SpaceSegmentKinds, left.End) >= right.Begin;
	};
	// One word has no pairs, and the search would then report separators, hence the first
	// condition. "A, B, C" answers true; "A, B C" answers false for the pair "B C".
	return fragment.GetWordCount() > 1 &&
	       std::ranges::adjacent_find(fragment.Words, haveOnlySpacesBetween) == fragment.Words.end();
}

void WriteCapitalizedTextFragment(CXmlLog& log, const CCapitalizedTextFragment& fragment,
                                  const CLexicalStructure& structure)
{
	const CXmlLogNodeScope node(&log, true, u"CCapitalizedTextFragment", fragment.GetNormalizedText(structure),
	                            &fragment);
	log.AddIntAttribute(u"Begin", fragment.Begin);
	log.AddIntAttribute(u"End", fragment.End);
	AddFlagAttribute(log, u"IsSelectedByFormatting", false); // the viewer knows the mark; no fragment gets it
	AddFlagAttribute(log, u"IsBeginingOfTheSentence", fragment.IsBeginingOfTheSentence);
	AddFlagAttribute(log, u"IsFullSentence", fragment.IsFullSentence);
	AddFlagAttribute(log, u"IsStandOutFragment", fragment.IsStandOut());
	AddFlagAttribute(log, u"HasSeparatorsBetweenAllWords", hasSeparatorsBetweenAllWords(fragment, structure));
	AddFlagAttribute(log, u"HasMarkedPrefixBefore", fragment.HasMarkedPrefixBefore());
	AddFlagAttribute(log, u"HasMarkedPrefixAfter", fragment.HasMarkedPrefixAfter());
	log.AddStringAttribute(u"Capitalization", GetCapitalizationName(fragment.Capitalization));
	log.AddStringAttribute(u"SurroundingSentenceCapitalisation",
	                       GetCapitalizationName(fragment.SurroundingSentenceCapitalisation));
	WriteObjectNodes(log, u"Words", fragment.Words,
	                 [&log](const CWordLemmatisationInfo& word) { WriteWordLemmatisationInfo(log, word); });
}

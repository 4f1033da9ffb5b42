/*
 * Finds grammar values for words that the dictionary doesn't know and for words whose lexemes wait
 * for the morphology. The occurrences are grouped by lemma and text, and a group shares one cached
 * list of analyses and one set of marked indices into it. Analyses from the morphology's own
 * dictionary go first, and predicted ones step in where none of those can be marked. Then the
 * texts under one lemma vote on their predicted lemmas, which may also turn a whole group into
 * words of waiting lexemes. The marked analyses that remain fill the first segment of a group, the
 * others copy it, and last come longer segments with endings behind a separator.
 */
#include "lexical/analysis/UnknownWordGrammarValueCalculator.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/WordTries.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/analysis/StepTools.h"
#include "lexical/models/RigidFormModel.h"
#include "lexical/models/TextCharacters.h"

CUnknownWordGrammarValueCalculator::CUnknownWordGrammarValueCalculator(
	CLexicalStructure& structure, const LexicalAnalyser::CDictionaryContext& context, bool morphologyFlag,
	bool keepMorphologyGrammarValues)
	: Structure(structure),
	  Context(context),
	  MorphologyFlag(morphologyFlag),
	  KeepMorphologyGrammarValues(keepMorphologyGrammarValues)
{
	// getPartOfSpeech and AddAnalysisGrammarValues use the convertor without a test of their own.
	Verify(context.GrammarValueConvertor != nullptr, "grammar values need a convertor");
}

// The order matters. The vote needs the occurrences of all texts of a lemma, and it erases groups
// whose segments it has replaced, so the assignment may only see what is left.
void CUnknownWordGrammarValueCalculator::Calculate()
{
	CollectUnknownWords();
	for (auto& [lemma, groups] : UnknownWords)
		VoteOnLemmas(groups);
	AssignGrammarValues();
}

// --- Analyses

static bool isSecondaryForm(const Morphology::IWordAnalysis& analysis, int variant)
{
	return (analysis.GetVariantFlags(variant) & Morphology::VF_Secondary) != 0;
}

// Runs the morphology once for each text and kind of analysis. Groups keep a pointer to the entry
// while later calls add more of them, so the cache must be a container that doesn't move its
// entries when it grows.
CUnknownWordAnalyses& CUnknownWordGrammarValueCalculator::GetAnalyses(const CUnicodeString& text, bool isPredicted)
{
	using namespace Morphology;
	const auto [place, isNew] = AnalysesCache[isPredicted].try_emplace(text);
	CUnknownWordAnalyses& entry = place->second;
	if (!isNew)
		return entry;
	std::uint32_t flags = AF_NoCompounds | AF_RareForms | AF_OptionalAccents;
	if (!MorphologyFlag)
		flags |= AF_ExactSpelling;
	entry.IsPredicted = isPredicted;
	if (isPredicted)
		PredictAnalyses(text, flags | AF_Predicted | AF_AnyCase, entry.Analyses);
	else
		Context.Morphology->AnalyseWord(text, flags, entry.Analyses);
	// One empty slot for each analysis. getHypothesis fills a slot when it is first asked for.
	entry.NormalisedLemmas.resize(entry.Analyses.size());
	return entry;
}

void CUnknownWordGrammarValueCalculator::PredictAnalyses(std::u16string_view text, std::uint32_t flags,
                                                         CArray<Morphology::CWordAnalysisPtr>& analyses) const
{
	using namespace Languages;
	// A shorter text lowers the number to its own length: outside the three languages, two
	// characters give 2 and not 3.
	const int stemLength = Context.IsLanguage({PL_Chinese, PL_Japanese, PL_Korean}) ? 1 : 3;
	Context.Morphology->PredictWordAnalyses(text, flags, analyses, std::min(stemLength, static_cast<int>(text.size())));
	// Drops analyses that have nothing but secondary variants, or no variants. Predicted analyses
	// are later added with TRareForms::Skip, so these would give no grammar value and yet take
	// part in the vote.
	std::erase_if(analyses, [](const Morphology::CWordAnalysisPtr& analysis) {
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant) {
			if (!isSecondaryForm(*analysis, variant))
				return false;
		}
		return true;
	});
}

TGrammeme CUnknownWordGrammarValueCalculator::getPartOfSpeech(const CAnalysis& analysis) const
{
	return Context.GrammarValueConvertor->GetPartOfSpeech(analysis.GetPartOfSpeechIndex());
}

// Answers false for an empty list of lexemes. A caller that wants "no lexemes" to mean "no
// restriction" has to test that first, as MarkPredictedAnalyses does.
bool CUnknownWordGrammarValueCalculator::suitsSomeLexeme(const CAnalysis& analysis,
                                                         std::span<const CLexeme* const> lexemes) const
{
	return std::ranges::any_of(lexemes, [partOfSpeech = getPartOfSpeech(analysis)](const CLexeme* lexeme) {
		return std::ranges::count(lexeme->GetClassifyingGrammemes(), partOfSpeech) > 0;
	});
}

// Answers how many sets the segment has got.
int CUnknownWordGrammarValueCalculator::AddAnalysisGrammarValues(const CAnalysis& analysis, CLexicalSegment& segment,
                                                                 TRareForms rareForms) const
{
	int count = 0;
	for (int variant = 0; variant < analysis.GetVariantCount(); ++variant) {
		const Morphology::CGrammarValue& value = analysis.GetVariantGrammarValue(variant);
		// The test for secondary forms must come first, because AddGrammarValueIfItFits already
		// changes the segment. The unconverted value is kept only for variants that were accepted.
		if ((rareForms == TRareForms::Skip && isSecondaryForm(analysis, variant)) ||
		    !AddGrammarValueIfItFits(segment, Context.GrammarValueConvertor->ConvertMorphologyValue(value)))
			continue;
		if (KeepMorphologyGrammarValues)
			segment.MorphologyGrammarValues.push_back(value);
		++count;
	}
	return count;
}

// --- Collecting

static bool standsForUnknownWord(const CLexicalSegment& segment)
{
	return segment.Kind == TLexicalSegmentKind::PersonalName ||
	       (segment.Kind == TLexicalSegmentKind::Emergency &&
	        (segment.Lemma == LexicalClassUnknownWord || segment.Lemma == LexicalClassUnknownName));
}

static bool isCapitalizedByNature(const CLexicalSegment& word)
{
	return word.ClassifyingCaseTypes.ContainsAny(CapitalizedCaseTypes);
}

void CUnknownWordGrammarValueCalculator::CollectUnknownWords()
{
	// This walk changes segments but neither adds nor detaches any. The structure itself is
	// changed only by the vote and the assignment.
	Structure.ForEachPositionOfKinds(AnyWordSegmentKinds, [&](int position) {
		for (CLexicalSegment* word : Structure.GetOutgoing(position)) {
			if (word->IsPseudolemmatized || !word->GrammarValueSets.empty())
				continue;
			if (word->IsWaitingForMorphology) {
				// The text is the lemma here, so there is nothing to vote on and the segment is
				// finished at once.
				ProcessWaitingSegment(*word);
			} else if (standsForUnknownWord(*word)) {
				CUnknownWordGroup& group = UnknownWords[word->Lemma][word->Text];
				group.Segments.push_back(word);
				// Only the first occurrence is analysed. Its lexemes and its competitors decide
				// the marks for all later segments with the same lemma and text.
				if (group.Analyses == nullptr && !markDictionaryAnalyses(*word, group))
					MarkPredictedAnalyses(*word, group);
			}
		}
	});
}

// Answers whether something was marked. Personal names are refused at once and go straight to the
// prediction. On failure the group may already point to the dictionary analyses, but its marks are
// empty, so MarkPredictedAnalyses can put in another list.
bool CUnknownWordGrammarValueCalculator::markDictionaryAnalyses(const CLexicalSegment& word, CUnknownWordGroup& group)
{
	if (word.Kind != TLexicalSegmentKind::Emergency)
		return false;
	group.Analyses = &GetAnalyses(word.Text, false);
	for (int i = 0; i < std::ssize(group.Analyses->Analyses); ++i) {
		// A word that isn't capitalized by nature takes only lemmas without capitals; one that is
		// takes them all.
		if (isCapitalizedByNature(word) ||
		    group.Analyses->Analyses[i]->GetCapitalizationKind() == Morphology::TLemmaCapitals::None)
			group.Marked.Add(i);
	}
	return !group.Marked.IsEmpty();
}

static bool hasLexemeOfPartOfSpeech(const CLexicalSegment& word, TGrammeme partOfSpeech)
{
	return std::ranges::any_of(
		word.Lexemes, [partOfSpeech](const CLexeme* lexeme) { return lexeme->GetPartOfSpeech() == partOfSpeech; });
}

// A segment without lexemes says nothing about its part of speech, so it counts as a match for
// every other.
static bool HasCommonPartOfSpeech(const CLexicalSegment& first, const CLexicalSegment& second)
{
	return first.Lexemes.empty() || second.Lexemes.empty() ||
	       std::ranges::any_of(first.Lexemes, [&second](const CLexeme* lexeme) {
			   return hasLexemeOfPartOfSpeech(second, lexeme->GetPartOfSpeech());
		   });
}

// Words of the dictionary over the same text.
CLexicalStructure::CArcs CUnknownWordGrammarValueCalculator::CollectCompetitors(const CLexicalSegment& word) const
{
	CLexicalStructure::CArcs competitors;
	// A competitor must cover exactly the same stretch. For a word that is capitalized by nature,
	// only words that are so too can compete: a lower-case noun doesn't keep a name from being
	// guessed.
	for (CLexicalSegment* other : Structure.GetOutgoing(word.Begin)) {
		if (other->End == word.End && DictionaryWordSegmentKinds.Contains(other->Kind) &&
		    !other->HasOnlyIdiomaticLexemes() && (!isCapitalizedByNature(word) || isCapitalizedByNature(*other)) &&
		    HasCommonPartOfSpeech(word, *other))
			competitors.push_back(other);
	}
	return competitors;
}

// The lexemes of the class say which parts of speech an unknown word may be. What a known word says is not guessed.
void CUnknownWordGrammarValueCalculator::MarkPredictedAnalyses(const CLexicalSegment& word, CUnknownWordGroup& group)
{
	group.Analyses = &GetAnalyses(word.Text, true);
	const CLexicalStructure::CArcs competitors = CollectCompetitors(word);
	for (int i = 0; i < std::ssize(group.Analyses->Analyses); ++i) {
		const CAnalysis& analysis = *group.Analyses->Analyses[i];
		// Lemma and part of speech must both agree. If a competitor is a noun with the lemma
		// "lens", a predicted noun "Lens" is left out, while a predicted verb "lens" may still be
		// marked.
		const bool isKnown = std::ranges::any_of(competitors, [&](const CLexicalSegment* other) {
			return CompareNoCase(other->MorphoLemma, analysis.GetLemma()) == 0 &&
			       hasLexemeOfPartOfSpeech(*other, getPartOfSpeech(analysis));
		});
		if (!isKnown && (word.Lexemes.empty() || suitsSomeLexeme(analysis, word.Lexemes)))
			group.Marked.Add(i);
	}
}

// --- The vote

auto CUnknownWordGrammarValueCalculator::getHypothesis(CUnknownWordAnalyses& analyses, int index) const -> CHypothesis
{
	// The normalised lemma makes spellings comparable between texts, and it is also the key with
	// which ResolveByWaitingLexemes searches the rigid forms. The analysis key keeps apart
	// analyses that share a lemma.
	const CAnalysis& analysis = *analyses.Analyses[index];
	CUnicodeString& lemma = analyses.NormalisedLemmas[index];
	if (lemma.empty())
		lemma = GetTrieText(analysis.GetLemma(), Structure.Language);
	return {lemma, analysis.GetAnalysisKey()};
}

// Every occurrence votes for all that it may be a form of, and keeps those of them that have the most votes.
void CUnknownWordGrammarValueCalculator::VoteOnLemmas(CGroups& groups)
{
	// Suppose "zibs" occurs 3 times and may come from "zib" or "zibs", and "zibbed" occurs twice
	// and may come from "zib" or "zibbed". If the analysis keys of "zib" agree, it gets 5 votes
	// against 3 and 2, and both texts keep only "zib". Groups with dictionary analyses don't vote
	// and keep all their marks.
	CSortedMap<CHypothesis, int> support;
	for (auto place = groups.begin(); place != groups.end();) {
		CUnknownWordGroup& group = place->second;
		const auto hypothesis = [&](int index) { return getHypothesis(*group.Analyses, index); };
		if (group.Analyses->IsPredicted) {
			CIndexes sorted;
			for (const int index : group.Marked)
				sorted.push_back(index);
			// Brings equal hypotheses together, which both the count below and the runs in
			// ResolveByWaitingLexemes rely on. The index settles ties.
			std::ranges::sort(sorted, {}, [&](int index) { return std::pair(hypothesis(index), index); });
			// A resolved group has no segments left, so it must leave the map, and it gives no
			// votes to the other texts.
			if (ResolveByWaitingLexemes(group, sorted)) {
				place = groups.erase(place);
				continue;
			}
			// Several analyses with the same hypothesis count once, so a text gives it as many
			// votes as it has occurrences.
			for (int i = 0; i < sorted.size(); ++i) {
				if (i == 0 || hypothesis(sorted[i]) != hypothesis(sorted[i - 1]))
					support[hypothesis(sorted[i])] += group.Segments.size();
			}
		}
		++place;
	}
	// This needs a loop of its own, since the support is complete only when every group has voted.
	// The lookup with at() can't fail: each mark of a remaining predicted group was counted above.
	for (auto& entry : groups) {
		CUnknownWordGroup& group = entry.second;
		if (!group.Analyses->IsPredicted || group.Marked.Count() < 2)
			continue;
		const auto votes = [&](int index) { return support.at(getHypothesis(*group.Analyses, index)); };
		int most = 0;
		for (const int index : group.Marked)
			most = std::max(most, votes(index));
		// Analyses that tie for the most votes all stay, so at least one mark survives. The loop
		// removes the index it stands on, which the iterator of the set has to bear.
		for (const int index : group.Marked) {
			if (votes(index) < most)
				group.Marked.Remove(index);
		}
	}
}

// --- Lexemes that wait for the morphology

auto CUnknownWordGrammarValueCalculator::compareSpelling(const CAnalysis& analysis, std::u16string_view spelling) const
	-> TSpelling
{
	// Spaces don't count, so "ab c" and "abc" both have three letters.
	const auto countLetters = [](std::u16string_view text) {
		return std::ranges::count_if(text, [](char16_t character) { return !IsUnicodeSpace(character); });
	};
	const auto [isMatch, isCaseMismatch] = MatchesDictionarySpelling(Context, analysis.GetLemma(), spelling);
	// The begin of the spelling is not enough: "lens" is no plural of "len".
	if (!isMatch || countLetters(analysis.GetLemma()) != countLetters(spelling))
		return TSpelling::Other;
	// A difference in case is a correction only without MorphologyFlag; with it, such a spelling
	// counts as exact.
	return isCaseMismatch && !MorphologyFlag ? TSpelling::Corrected : TSpelling::Exact;
}

// The text is the lemma itself.
void CUnknownWordGrammarValueCalculator::ProcessWaitingSegment(CLexicalSegment& word)
{
	// The segment already says whether its spelling was corrected, so only analyses that lead to
	// the lemma in the same way may give it values.
	const TSpelling wanted = word.IsSpelledIncorrectly ? TSpelling::Corrected : TSpelling::Exact;
	for (const Morphology::CWordAnalysisPtr& analysis : GetAnalyses(word.Text, true).Analyses) {
		if (compareSpelling(*analysis, word.Lemma) == wanted)
			AddAnalysisGrammarValues(*analysis, word, TRareForms::Skip);
	}
	RemoveLexemesThatFitNoGrammarValue(word);
}

// Calls the action for each run of neighbours with the same key.
template <class T, class TKey, class TAction>
static void forEachRunOfEqual(std::span<const T> elements, TKey key, TAction action)
{
	// Only neighbours are compared, so the elements must be sorted by the key: the keys a, a, b, a
	// would give three runs.
	for (auto first = elements.begin(); first != elements.end();) {
		const auto last =
			std::find_if(first, elements.end(), [&](const T& other) { return key(other) != key(*first); });
		action(std::span<const T>(first, last));
		first = last;
	}
}

// The text is another form of such a lexeme: then it is no unknown word.
bool CUnknownWordGrammarValueCalculator::ResolveByWaitingLexemes(CUnknownWordGroup& group, std::span<const int> sorted)
{
	if (sorted.empty())
		return false;
	const CSemanticDictionary& dictionary = *Context.Dictionary;
	const auto& rigidForms = dictionary.Header().Table<CTrieNode<std::int32_t>>(dictionary.Header().RigidForms);
	const auto lemmaOf = [&](int index) { return getHypothesis(*group.Analyses, index).first; };
	const auto spellingOf = [](const CLexeme* lexeme) { return lexeme->GetLemma(); };
	CArray<CLexicalSegmentPtr> words;
	// The hypotheses are sorted by lemma before the analysis key, so all analyses of a lemma lie
	// in one run even if their keys differ.
	forEachRunOfEqual(sorted, lemmaOf, [&](std::span<const int> analyses) {
		CArray<const CLexeme*> waiting;
		for (const std::int32_t number : rigidForms.Find(lemmaOf(analyses.front()))) {
			if (const CLexeme* lexeme = dictionary.GetLexeme(number); lexeme->IsWaitingForMorphology())
				waiting.push_back(lexeme);
		}
		// Lexemes with the same spelling must be neighbours, because each spelling makes one
		// segment that holds all of them.
		std::ranges::sort(waiting, {},
		                  [](const CLexeme* lexeme) { return std::pair(lexeme->GetLemma(), lexeme->GetNumber()); });
		forEachRunOfEqual<const CLexeme*>(waiting, spellingOf, [&](std::span<const CLexeme* const> lexemes) {
			CreateWaitingLexemeSegment(group, lexemes, analyses, words);
		});
	});
	// The group is still untouched here and goes on to the vote.
	if (words.empty())
		return false;
	replaceSegments(group, words);
	return true;
}

// Either all the words are spelled correctly or none is: a reading that needs no correction drives out the others.
void CUnknownWordGrammarValueCalculator::CreateWaitingLexemeSegment(const CUnknownWordGroup& group,
                                                                    std::span<const CLexeme* const> lexemes,
                                                                    std::span<const int> analyses,
                                                                    CArray<CLexicalSegmentPtr>& words) const
{
	// The words in the list agree on IsSpelledIncorrectly, so the first one speaks for all. Once
	// an exact one is in, corrected readings are not even collected.
	const bool acceptsCorrected = words.empty() || words.front()->IsSpelledIncorrectly;
	const std::u16string_view spelling = lexemes.front()->GetLemma();
	CIndexes exact, corrected;
	for (const int index : analyses) {
		const CAnalysis& analysis = *group.Analyses->Analyses[index];
		const TSpelling match =
			suitsSomeLexeme(analysis, lexemes) ? compareSpelling(analysis, spelling) : TSpelling::Other;
		if (match == TSpelling::Exact)
			exact.push_back(index);
		else if (match == TSpelling::Corrected && acceptsCorrected)
			corrected.push_back(index);
	}
	// The run came sorted by hypothesis. This restores the order in which the morphology listed
	// the analyses.
	std::ranges::sort(exact);

	const CLexicalSegment& first = *group.Segments[0];
	auto word = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, first.Begin, first.End);
	word->Lexemes.assign(lexemes.begin(), lexemes.end());
	const auto addValues = [&](const CIndexes& indexes) {
		for (const int index : indexes)
			AddAnalysisGrammarValues(*group.Analyses->Analyses[index], *word, TRareForms::Skip);
		return !word->GrammarValueSets.empty();
	};
	// Corrected readings are tried only if no exact one gave a grammar value. If they give none
	// either, the spelling is dropped and the list stays as it was.
	word->IsSpelledIncorrectly = !addValues(exact);
	if (word->IsSpelledIncorrectly && !addValues(corrected))
		return;
	CompactGrammarValueSets(word->GrammarValueSets);
	RemoveLexemesThatFitNoGrammarValue(*word);

	word->Text = first.Text;
	word->CaseTypes = first.CaseTypes;
	word->LeftCompositePart = first.LeftCompositePart;
	word->RightCompositePart = first.RightCompositePart;
	word->Lemma = word->MorphoLemma = spelling;
	word->ClassifyingCaseTypes = CalculateCapitalizationTypes(spelling);
	if (word->ClassifyingCaseTypes.IsEmpty())
		word->ClassifyingCaseTypes = {Morphology::WCT_Lower};
	// IsPseudolemmatized also makes CollectUnknownWords pass over the word.
	word->IsPseudolemmatized = word->IsWaitingForMorphology = true;
	word->IsSureGrammatical = std::ranges::none_of(
		word->Lexemes, [](const CLexeme* lexeme) { return lexeme->CanBeIdiomatic() || lexeme->HasNormalMeaning(); });
	// If the list holds a corrected word and this one is exact, the corrected one goes. A third
	// spelling that fits only with a correction then finds acceptsCorrected false and adds
	// nothing.
	if (acceptsCorrected && !word->IsSpelledIncorrectly)
		words.clear();
	words.push_back(std::move(word));
}

// The words are made for the first occurrence.
void CUnknownWordGrammarValueCalculator::replaceSegments(CUnknownWordGroup& group, CArray<CLexicalSegmentPtr>& words)
{
	// Lexemes and grammar values are the same for every occurrence; positions and composite parts
	// are not. The word itself is moved into the structure last, since the copies are made from
	// it.
	for (CLexicalSegmentPtr& word : words) {
		for (const CLexicalSegment* occurrence : std::span(group.Segments).subspan(1)) {
			auto copy = std::make_unique<CLexicalSegment>(*word);
			copy->Begin = occurrence->Begin;
			copy->End = occurrence->End;
			copy->InternalBegin = occurrence->InternalBegin;
			copy->InternalEnd = occurrence->InternalEnd;
			copy->LeftCompositePart = occurrence->LeftCompositePart;
			copy->RightCompositePart = occurrence->RightCompositePart;
			Structure.AddOrFindSegment(std::move(copy));
		}
		Structure.AddOrFindSegment(std::move(word));
	}
	// The old segments go only now, because the loop above reads their positions. The group ends
	// up empty, which AssignGroupGrammarValues would refuse, so the caller has to erase it.
	for (; !group.Segments.empty(); group.Segments.pop_back())
		Structure.DetachSegment(group.Segments.back());
}

// --- Assigning

void CUnknownWordGrammarValueCalculator::AssignGrammarValues()
{
	// Extended segments go into the structure and not into UnknownWords, so the loops stay valid
	// and no extended segment is extended in turn.
	for (const auto& [lemma, groups] : UnknownWords) {
		for (const auto& [text, group] : groups)
			AssignGroupGrammarValues(group);
	}
}

void CUnknownWordGrammarValueCalculator::AssignGroupGrammarValues(const CUnknownWordGroup& group)
{
	Verify(!group.Segments.empty(), "an unknown word occurs somewhere");
	CLexicalSegment& first = *group.Segments[0];
	// Only a failed prediction ends here, without copies and extensions. A group with dictionary
	// analyses goes on in either case.
	if (!FillSegmentFromAnalyses(first, *group.Analyses, group.Marked) && group.Analyses->IsPredicted) {
		// No name ends like that. But the text must keep some reading, and then the deletion leaves no dead ends.
		for (int i = group.Segments.size(); i-- > 0;) {
			// The path is looked for again before each deletion, so it can't lead through a name
			// that was detached a moment ago. Emergency segments stay.
			if (group.Segments[i]->Kind == TLexicalSegmentKind::PersonalName && hasPathBeside(*group.Segments[i]))
				Structure.DetachSegment(group.Segments[i]);
		}
		return;
	}
	for (CLexicalSegment* other : std::span(group.Segments).subspan(1)) {
		other->Lexemes = first.Lexemes;
		other->GrammarValueSets = first.GrammarValueSets;
		other->MorphologyLemmas = first.MorphologyLemmas;
		other->MorphoLemmaIndices = first.MorphoLemmaIndices;
		other->MorphoLemma = first.MorphoLemma;
		if (!first.MorphologyGrammarValues.empty())
			other->MorphologyGrammarValues = first.MorphologyGrammarValues;
		other->IsPseudolemmatized = true;
	}
	// Each occurrence is extended on its own, because the text behind it differs from place to
	// place.
	for (const CLexicalSegment* word : group.Segments)
		AddExtendedSegments(*word, group.Analyses->IsPredicted);
}

bool CUnknownWordGrammarValueCalculator::hasPathBeside(const CLexicalSegment& segment) const
{
	// Follows the other segments from begin to end. For a segment of length 5, neighbours over 0-2
	// and 2-5 give the offsets 0, 2 and 5, so there is a path; with 0-2 and 3-5 the offset 5 is
	// not reached. Overlays and segments that run past the end don't count.
	CDynamicBitSet reached; // from the begin of the segment
	reached.Add(0);
	// The set grows while the loop runs over it. Segments lead forward, so new offsets lie ahead
	// and the iterator must still find them.
	for (const int offset : reached) {
		for (const CLexicalSegment* other : Structure.GetOutgoing(segment.Begin + offset)) {
			if (other != &segment && !other->IsOverlay() && other->End <= segment.End)
				reached.Add(other->End - segment.Begin);
		}
	}
	return reached.Contains(segment.End - segment.Begin);
}

bool CUnknownWordGrammarValueCalculator::FillSegmentFromAnalyses(CLexicalSegment& segment,
                                                                 const CUnknownWordAnalyses& analyses,
                                                                 const CDynamicBitSet& marked) const
{
	segment.IsPseudolemmatized = true;
	// The segment may be a copy of one that is already filled, as in addExtendedSegment, so the
	// old values must go before new ones are added.
	ForgetMorphology(segment);
	CThinArray<CUnicodeString>& lemmas = segment.MorphologyLemmas;
	for (const int index : marked) {
		const CAnalysis& analysis = *analyses.Analyses[index];
		if (AddAnalysisGrammarValues(analysis, segment,
		                             analyses.IsPredicted ? TRareForms::Skip : TRareForms::Include) == 0)
			continue;
		const auto lemma = std::find(lemmas.begin(), lemmas.end(), analysis.GetLemma());
		// Gives the sets that this analysis has just added the index of its lemma. Two sets from
		// "zib" and then one from "ziba" make 0, 0, 1. For a new lemma the index is the present
		// size of the list, which is where it is put next, so this has to come before
		// emplace_back.
		segment.MorphoLemmaIndices.resize(segment.GrammarValueSets.size(),
		                                  static_cast<std::int32_t>(lemma - lemmas.begin()));
		if (lemma == lemmas.end())
			lemmas.emplace_back(analysis.GetLemma());
	}
	if (lemmas.empty())
		return false;
	// A single lemma is kept in MorphoLemma, with the list and the indices empty. findFormsOf
	// relies on this: an empty list sends it to MorphoLemma.
	if (lemmas.size() == 1) {
		segment.MorphoLemma = std::move(lemmas.front());
		lemmas.clear();
		segment.MorphoLemmaIndices.clear();
	}
	// The indices run parallel to the grammar value sets, so both must be compacted together.
	CompactGrammarValueSetsByLemma(segment.GrammarValueSets, segment.MorphoLemmaIndices);
	RemoveLexemesThatFitNoGrammarValue(segment);
	return true;
}

// --- Endings behind a hyphen or an apostrophe

void CUnknownWordGrammarValueCalculator::AddExtendedSegments(const CLexicalSegment& word, bool isPredicted)
{
	constexpr int maxEndingLength = 32; // or every piece of "zib-zib-zib-…" would try all the rest
	// The limit is measured from the end of the word and not from the previous end. Each end found
	// lies behind the one before, so the loop comes to a stop.
	for (std::optional<int> end = FindNextExtensionEnd(word.End, word.End); end && *end - word.End <= maxEndingLength;
	     end = FindNextExtensionEnd(word.End, *end))
		addExtendedSegment(word, *end, isPredicted);
}

// The analyses that have a lemma of the word.
static CDynamicBitSet findFormsOf(const CLexicalSegment& word, const CUnknownWordAnalyses& analyses)
{
	const std::span<const CUnicodeString> lemmas =
		word.MorphologyLemmas.empty() ? std::span(&word.MorphoLemma, 1) : std::span(word.MorphologyLemmas);
	CDynamicBitSet forms;
	for (int i = 0; i < std::ssize(analyses.Analyses); ++i) {
		const std::u16string_view lemma = analyses.Analyses[i]->GetLemma();
		if (std::ranges::any_of(lemmas, [lemma](const CUnicodeString& own) { return own.CompareNoCase(lemma) == 0; }))
			forms.Add(i);
	}
	return forms;
}

void CUnknownWordGrammarValueCalculator::addExtendedSegment(const CLexicalSegment& word, int end, bool isPredicted)
{
	// The longer text counts only if one of its analyses leads back to a lemma that the word
	// already has, regardless of case. It is looked up with the same kind of analysis as the word.
	CUnicodeString text = word.Text;
	text += ExpandedTextBetween(Structure, word.End, end);
	const CUnknownWordAnalyses& analyses = GetAnalyses(text, isPredicted);
	const CDynamicBitSet forms = findFormsOf(word, analyses);
	if (forms.IsEmpty())
		return;

	Verify(!word.Lexemes.empty(), "an unknown word has a lexeme");
	auto extended = std::make_unique<CLexicalSegment>(word);
	extended->End = extended->InternalEnd = end;
	extended->Text = std::move(text);
	// The copy starts with the lexemes of the word. A lemma that begins with '#' calls for another
	// match, now against the longer text.
	if (word.Lexemes.front()->GetLemma().starts_with(u'#'))
		Context.Dictionary->FindLexemePatternMatch(word.Lemma, extended->Text, extended->Lexemes);
	if (!FillSegmentFromAnalyses(*extended, analyses, forms))
		return;

	// The sign may stay a segment of its own, and still show what else the word can be.
	if (std::ranges::any_of(Structure.GetOutgoing(word.End),
	                        [end](const CLexicalSegment* next) { return next->End == end && next->IsSeparator(); })) {
		// This segment ends where the word does but keeps the text and the analyses of the longer
		// one. Lexemes that the word has already are taken out, so it only shows what the longer
		// text has added.
		auto shorter = std::make_unique<CLexicalSegment>(*extended);
		shorter->End = word.End;
		shorter->InternalEnd = word.InternalEnd;
		std::erase_if(shorter->Lexemes,
		              [&word](const CLexeme* lexeme) { return std::ranges::count(word.Lexemes, lexeme) > 0; });
		if (FillSegmentFromAnalyses(*shorter, analyses, forms))
			Structure.AddOrFindSegment(std::move(shorter));
	}
	// Without a segment that starts at this end, the extended one would lead nowhere, unless the
	// text ends there.
	if (end == Structure.GetEnd() || !Structure.GetOutgoing(end).empty())
		Structure.AddOrFindSegment(std::move(extended));
}

// Behind "abc" in "abc-def gh" these are the ends of "abc-" and of "abc-def".
std::optional<int> CUnknownWordGrammarValueCalculator::FindNextExtensionEnd(int origin, int start) const
{
	// For "abc-def gh" with origin 3, the hyphen at 3 gives 4, the start 4 runs on to the space at
	// 7 and gives 7, and the start 7 gives nothing.
	int position = start;
	for (; position < Structure.GetEnd(); ++position) {
		const char16_t character = Structure.GetExpandedCharacter(position);
		if (character == u'.' || !Context.IsAlphabetCharacter(character) || IsUnicodeSpace(character) ||
		    !IsValidTextCharacter(character) || Structure.IsIndexChangeAt(position))
			break;
		// A separator that ends a piece is left out of it and forms the next end by itself: in
		// "abc-def-gh" the start 4 gives 7 and the start 7 gives 8. The maximum keeps the result
		// behind the start.
		if (Context.IsWordSeparator(character))
			return std::max(position, start + 1);
		// Directly behind the word only a separator may open an extension. A letter there ends the
		// search with no result.
		if (position == origin)
			break;
	}
	return position > start ? std::optional(position) : std::nullopt;
}

/*
 * Picks the fragments of an edited document pair that need a new translation, and puts the new
 * pages into the target. FindUpdates marks changed fragments, narrows them to the range, stores
 * and learns from the user's edits, widens the selection to cut and linked sentences, and joins
 * neighbours into updates. The steps share isSelected, range, linkedIds and newClasses, so their
 * order counts: each one reads what the earlier ones have left there. Languages and options come
 * from the current engine context, which must be set before.
 */
#include "services/translation/DocumentUpdatesFinder.h"

#include "context/EngineContext.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "foundation/EngineHeap.h"
#include "lexical/markup/DebugMarkupReader.h"
#include "modules/letters/Letters.h"
#include "semantics/analysis/LeftContext.h"
#include "services/translation/ParallelBlocks.h"
#include "services/translation/PlainTextAnalyser.h"
#include "services/translation/PreferredClassLearner.h"
#include "services/translation/SentenceInParallelText.h"
#include "services/translation/TargetStructureUpdate.h"

using namespace Text;
using namespace TMEngine;

using TState = CParallelFragment::TState;

static bool isBlank(std::u16string_view text) { return std::ranges::all_of(text, IsBlankOrObject); }

// A sentence has failed when its analysis reported an error and left no text segments. Null
// entries are passed over.
static bool hasFailedSentence(const CPtr<CEngineTextPage>& page)
{
	return std::ranges::any_of(page->Sentences, [](const std::unique_ptr<CSentenceInParallelText>& sentence) {
		return sentence && sentence->Flags.HasAnalysisError && sentence->TextSegments.empty();
	});
}

bool CanBeUpdated(const IParallelDocument& pair)
{
	// One character of each side decides, and the length test keeps GetPiece off an empty
	// document. Markup in the source alone gives false, markup on both sides gives true.
	const auto isDebugMarkup = [&](TDocumentSide side) {
		const CPtr<ITextDocument> document = pair.GetDocument(side);
		return document->GetLength() > 0 && IsDebugMarkupText(document->GetPiece(0, 1));
	};
	return IsTranslated(pair) && (!isDebugMarkup(DS_Source) || isDebugMarkup(DS_Target));
}

void WriteUpdate(IParallelDocument& pair, const CUpdateFragment& fragment)
{
	const auto hasOldTranslation = [&] {
		return !isBlank(pair.GetDocument(DS_Target)->GetPlainText(*fragment.Begin.Target, *fragment.End.Target));
	};
	// One failed sentence keeps the old target text of the whole fragment, not just its own. Where
	// the target is blank there is nothing to lose, so the pages are written all the same.
	if (std::ranges::any_of(fragment.Pages, hasFailedSentence) && hasOldTranslation())
		return;
	pair.EditAsWhole([&] {
		// Each page returns the place where its translation ends, and the next page starts there.
		// The pages must therefore be written in the order of the source.
		CPtr<ITextPosition> written = UpdateTargetStructure(pair, fragment.Begin, fragment.End);
		for (const CPtr<CEngineTextPage>& page : fragment.Pages)
			written = page->WriteResults(*written, true);
	});
}

// The members build on each other in the order of their declaration in the class: fragmentCount
// reads document, and isSelected takes its size from fragmentCount.
CDocumentUpdatesFinder::CDocumentUpdatesFinder(const CPtr<IParallelDocument>& pair, const CPtr<ITMBase>& memory)
	: pair(pair),
	  memory(memory),
	  document(*pair),
	  fragmentCount(static_cast<int>(document.Fragments.size())),
	  isSelected(fragmentCount)
{
}

CArray<CUpdateFragment> CDocumentUpdatesFinder::FindUpdates(const CPtr<ITextRange>& updateRange)
{
	for (int i = 0; i < fragmentCount; ++i) {
		if (document.Fragments[i].State != TState::Unchanged)
			select(i);
	}
	// The range is applied before learning, because learnFromUser asks both isSelected and range
	// which edits count. Neighbours and links are added afterwards, so the filter doesn't take
	// them away again.
	if (updateRange)
		KeepFragmentsInRange(*updateRange);
	learnFromUser();
	// Cut sentences come before linked ones, so that the links of a newly selected neighbour are
	// followed as well.
	selectCutSentences();
	selectLinkedSentences();

	CArray<CUpdateFragment> updates;
	for (int i = 0; i < fragmentCount; ++i) {
		if (isSelected[i]) {
			// The exchange keeps the first index and moves i to the last merged fragment. If 2 to
			// 4 belong together, first is 2, i becomes 4, and the loop goes on with 5.
			const int first = std::exchange(i, MergeAdjacentFragments(i));
			AddUpdateFragment(first, i, updates);
		}
	}
	return updates;
}

// --- The range

void CDocumentUpdatesFinder::select(int fragment)
{
	// This is the one place that sets the flag, so a Rewritten fragment stays unselected whichever
	// step asks for it.
	if (document.Fragments[fragment].State != TState::Rewritten)
		isSelected[fragment] = true;
}

void CDocumentUpdatesFinder::KeepFragmentsInRange(const ITextRange& updateRange)
{
	const CPtr<ITextPosition> begin = updateRange.GetBegin();
	const ITextDocument* const owner = &begin->GetDocument();
	const bool isSource = owner == document.Documents[DS_Source].Get();
	Verify(isSource || owner == document.Documents[DS_Target].Get(), "a range of another document");
	Verify(!begin->IsAtEnd(), "a range behind the document");
	// The range is kept for isInRange, which the learning and linking steps call later. Without an
	// update range the defaults stay, from 0 to INT_MAX in the source, and let each fragment pass.
	range = {isSource ? DS_Source : DS_Target, begin->GetOffset(), updateRange.GetEnd()->GetOffset()};
	for (int i = 0; i < fragmentCount; ++i) {
		if (!isInRange(document.Fragments[i]))
			isSelected[i] = false;
	}
}

bool CDocumentUpdatesFinder::isInRange(const CParallelFragment& fragment) const
{
	// Both borders are inclusive: an empty range at 10 touches a fragment from 5 to 10 as well as
	// one from 10 to 15.
	return range.Begin <= fragment.End[range.Side].Offset && fragment.Begin[range.Side].Offset <= range.End;
}

// --- What the user has written

void CDocumentUpdatesFinder::StoreEditsToTranslationMemory() const
{
	CArray<CParallelFragment> edits;
	// Of equally good matches the first one counts, so the surest come first.
	for (const TState state : {TState::Rewritten, TState::Changed}) {
		// Neither the selection nor the range matters here, so this works without FindUpdates. It
		// needs a memory as soon as an edit is found.
		for (const CParallelFragment& fragment : document.Fragments) {
			if (fragment.State != state)
				continue;
			const CArray<CParallelFragment> found = document.FindEdits(fragment);
			edits.insert(edits.end(), found.begin(), found.end());
		}
	}
	AddPairsToTranslationMemory(edits);
}

void CDocumentUpdatesFinder::learnFromUser()
{
	CPreferredClassLearner learner(pair);
	CArray<CParallelFragment> edits, translations; // those of an unchanged source show what it means
	bool isNothingEdited = true;
	for (int i = 0; i < fragmentCount; ++i) {
		const CParallelFragment& fragment = document.Fragments[i];
		// Rewritten fragments are not selected, yet they show what the user meant, so they take
		// part if they lie in the range. Others take part by being selected.
		if (!isSelected[i] && (fragment.State != TState::Rewritten || !isInRange(fragment)))
			continue;
		isNothingEdited = false;
		const CParallelPosition begin = document.GetPosition(fragment.Begin), end = document.GetPosition(fragment.End);
		learner.LearnExactClasses(*begin.Source, *end.Source);
		if (!memory)
			continue;
		const CArray<CParallelFragment> found = document.FindEdits(fragment);
		edits.insert(edits.end(), found.begin(), found.end());
		// Where the source text has changed too, the translation may belong to other words. Such a
		// pair goes to the memory but isn't learned from.
		if (!document.HasChangedSourceText(fragment))
			translations.insert(translations.end(), found.begin(), found.end());
	}
	// newClasses stays empty here, which later spares the lexical analysis of unchanged sentences.
	if (isNothingEdited)
		return;
	if (memory)
		AddPairsToTranslationMemory(edits); // whatever happens afterwards
	for (const CParallelFragment& translation : translations)
		learnFromTranslation(learner, translation);
	newClasses = learner.UpdatePreferredClasses();
}

// Once for each text that the user writes: the document remembers it.
void CDocumentUpdatesFinder::learnFromTranslation(CPreferredClassLearner& learner,
                                                  const CParallelFragment& translation) const
{
	static constexpr std::u16string_view learned = u"Sembra.Engine.LearnedTranslation"; // a number
	ITextDocument& target = *document.Documents[DS_Target];
	const CParallelPosition begin = document.GetPosition(translation.Begin),
							end = document.GetPosition(translation.End);
	// The lowest bit is set, so the stored number is never 0: hashes 6 and 7 both become 7.
	const int hash = static_cast<int>(document.GetText(DS_Target, translation).HashKey() | 1);
	if (target.GetIntegerAttribute(learned, *begin.Target) == hash)
		return;
	try {
		learner.LearnClassesFromEditedPair(begin, end);
	} catch (const CHeapLimitException&) { // too long to be analysed: it teaches nothing
	}
	// The mark is also set after a heap limit was hit, so the same text isn't analysed in vain at
	// the next update. A new wording has another hash and normally gets its turn.
	target.SetIntegerAttribute(learned, hash, *begin.Target, *end.Target);
}

void CDocumentUpdatesFinder::AddPairsToTranslationMemory(std::span<const CParallelFragment> edits) const
{
	const CEngineContext& context = GetCurrentEngineContext();
	for (const CParallelFragment& edit : edits) {
		const CSegment sentence = {document.GetText(DS_Source, edit), context.Source().Language};
		const CSegment translation = {document.GetText(DS_Target, edit), context.Target().Language};
		// The target text alone is compared among the matches of the source sentence. A known
		// sentence with a different translation gets a unit of its own.
		const auto isSame = [&](const CPtr<ITMMatch>& match) { return match->GetTargetText() == translation.Text; };
		// It may stand elsewhere, too, or be there since an earlier update.
		if (std::ranges::any_of(memory->FindMatches(sentence, translation.Language, 0), isSame))
			continue;
		const CPtr<ITMUnit> unit = memory->CreateUnit();
		unit->AddSegment(sentence);
		unit->AddSegment(translation);
		memory->AddUnits({&unit, 1});
	}
}

// --- What goes with a change

// An edit may have taken the border of a sentence away: it is one with its neighbour now.
void CDocumentUpdatesFinder::selectCutSentences()
{
	// The copy stops the selection from spreading. If 4 was changed and is cut at both ends, its
	// neighbours 3 and 5 join it, but 5 isn't asked about its own borders.
	const CArray<bool> isChanged = isSelected;
	for (int i = 0; i < fragmentCount; ++i) {
		if (isChanged[i] && isInsideSentence(document.Fragments[i].Begin[DS_Source].Offset))
			selectNeighbour(i, -1);
		if (isChanged[i] && isInsideSentence(document.Fragments[i].End[DS_Source].Offset))
			selectNeighbour(i, 1);
	}
}

// There is text on both sides, in the same paragraph, and no mark that ends a sentence.
bool CDocumentUpdatesFinder::isInsideSentence(int place) const
{
	const ITextDocument& source = *document.Documents[DS_Source];
	const auto getCharacter = [&](int offset) { return source.GetPiece(offset, offset + 1).front(); };
	const auto isBlankInParagraph = [](char16_t character) {
		return IsBlankOrObject(character) && character != ParagraphSeparator;
	};
	// For "one two" and place 3, next moves over the blank to 4, and last goes back from 3 to 2.
	// The letter there is no end mark, so the place is inside a sentence.
	int next = place;
	while (next < source.GetLength() && isBlankInParagraph(getCharacter(next)))
		++next;
	if (next == source.GetLength() || getCharacter(next) == ParagraphSeparator)
		return false;
	// Closing quotes and punctuation can follow the mark that ends a sentence, so the way back
	// steps over them before it looks for that mark.
	const auto isBehindSentence = [&](char16_t character) {
		return isBlankInParagraph(character) || ClosingQuoteMarks.Contains(character) ||
		       LettersSets::ClosePunctuationMarks.Contains(character);
	};
	int last = next - 1;
	while (last >= 0 && isBehindSentence(getCharacter(last)))
		--last;
	return last >= 0 && getCharacter(last) != ParagraphSeparator && !SentenceEndMarks.Contains(getCharacter(last));
}

void CDocumentUpdatesFinder::selectNeighbour(int fragment, int step)
{
	// The loop has no test for the ends of the list. It relies on isInsideSentence having found
	// text that isn't blank on both sides of the border.
	do {
		fragment += step;
	} while (isBlank(document.GetText(DS_Source, document.Fragments[fragment])));
	// A gap with text in it ends the search too, but isn't selected.
	if (document.Fragments[fragment].IsSentence)
		select(fragment);
}

void CDocumentUpdatesFinder::selectLinkedSentences()
{
	// The ids of the whole selection are gathered first, so that a sentence is also found by a
	// link from a later one. The second pass adds the ids of each sentence it selects, for those
	// that follow.
	for (int i = 0; i < fragmentCount; ++i) {
		if (isSelected[i])
			CollectLinkedSentenceIds(document.Fragments[i]);
	}
	for (int i = 0; i < fragmentCount; ++i) {
		const CParallelFragment& fragment = document.Fragments[i];
		// A change that isn't selected lies outside of the range, or is the user's own translation.
		if (isSelected[i] || !fragment.IsSentence || fragment.State != TState::Unchanged ||
		    !MustRetranslateSentence(fragment))
			continue;
		select(i);
		CollectLinkedSentenceIds(fragment);
	}
}

void CDocumentUpdatesFinder::CollectLinkedSentenceIds(const CParallelFragment& fragment)
{
	document.ForEachSentence(fragment, [this](const TextAttributes::ISentenceInText& sentence) {
		const std::span<const int> ids = sentence.GetLinkedSentenceIds();
		linkedIds.insert(ids.begin(), ids.end());
	});
}

bool CDocumentUpdatesFinder::MustRetranslateSentence(const CParallelFragment& sentence) const
{
	// A linked sentence goes along even if it lies outside of the range, while a new class counts
	// just inside of it.
	bool isLinked = false;
	document.ForEachSentence(sentence, [&](const auto& link) { isLinked |= linkedIds.contains(link.GetId()); });
	if (isLinked)
		return true;
	// The words need not be looked at when there is nothing to find.
	return isInRange(sentence) && !newClasses.empty() && hasWordOfNewClass(sentence);
}

// The user has shown that one of its words may mean something else.
bool CDocumentUpdatesFinder::hasWordOfNewClass(const CParallelFragment& sentence) const
{
	CEngineContext& context = GetCurrentEngineContext();
	const CParallelPosition begin = document.GetPosition(sentence.Begin), end = document.GetPosition(sentence.End);
	// The analysis allocates from a heap of its own, with the limits of the options. The order of
	// these locals matters: they are destroyed in reverse, so the words go before the switcher,
	// and the heap goes last.
	CSembraHeap heap;
	heap.ReadLimits(context.Options);
	const CMemoryManagerSwitcher sentenceHeap(&heap);
	const CallDepthScope call(context);
	const std::unique_ptr<CLexicalStructure> words =
		CPlainTextAnalyser(context.Source().Language).Analyze(CEngineTextWithFormatting(*begin.Source, *end.Source));
	for (int position = words->GetBegin(); position < words->GetEnd(); ++position) {
		// Each segment that leaves a position is looked at, so a single possible reading with a
		// new class is enough.
		for (const CLexicalSegment* const segment : words->GetOutgoing(position)) {
			for (const CLexeme* const lexeme : segment->Lexemes) {
				if (HaveCommonNumber<std::int32_t>(lexeme->GetLexicalVariants(), newClasses))
					return true;
			}
		}
	}
	return false;
}

// --- The result

// The last fragment of those that are translated together with this one.
int CDocumentUpdatesFinder::MergeAdjacentFragments(int first) const
{
	const auto isGap = [this](int i) { return !document.Fragments[i].IsSentence; };
	const auto isEmptyGap = [&](int i) {
		const CParallelFragment& fragment = document.Fragments[i];
		return isGap(i) && isBlank(document.GetText(DS_Source, fragment)) &&
		       isBlank(document.GetText(DS_Target, fragment)); // the user may have typed something there
	};
	// Selected sentences 2 and 4 with a blank gap 3 between them give 4. As last moves to selected
	// fragments alone, a blank gap at the end stays out. Two gaps in a row end the group even if
	// they are selected.
	int last = first;
	for (int next = first + 1; next < fragmentCount && !(isGap(next - 1) && isGap(next)); ++next) {
		if (isSelected[next])
			last = next;
		else if (!isEmptyGap(next))
			break;
	}
	return last;
}

void CDocumentUpdatesFinder::AddUpdateFragment(int first, int last, CArray<CUpdateFragment>& updates) const
{
	CUpdateFragment& update =
		updates.emplace_back(CUpdateFragment{document.GetBegin(first), document.GetEnd(last), {}});
	update.Pages = BuildPagesOfRange(document.Documents[DS_Source], *update.Begin.Source, *update.End.Source);
	// Goes back until enough sentences are counted or the document begins; gaps are passed without
	// counting. With a limit of one, first at 4, a gap at 3 and a sentence at 2, it stops at 2.
	int context = first;
	for (int count = 0; context > 0 && count < CLeftContext::ReferredSentenceCount; --context)
		count += document.Fragments[context - 1].IsSentence;
	update.ContextBegin = document.GetPosition(document.Fragments[context].Begin).Source;
}

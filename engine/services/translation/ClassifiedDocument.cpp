/*
 * Splits a document and its translation into a row of fragments and gives each one a state. The
 * constructor records the sentences of both sides and joins those that share an attribute object,
 * pairs the block trees, then walks tree by tree and puts a gap before, between and after the
 * sentence pairs it accepts. A gap is judged by the letters outside its sentences and by which
 * sentences were touched. Offsets and sentence numbers are taken once, so the fragments fit the
 * two texts only as they stood at construction.
 */
#include "services/translation/ClassifiedDocument.h"

#include "modules/letters/Letters.h"
#include "services/translation/ParallelBlocks.h"
#include "services/translation/SentenceInParallelText.h"

using namespace Text;
using namespace TextAttributes;

static bool HasNoLetters(std::u16string_view text) { return !LettersSets::Letters.ContainsAny(text); }

CClassifiedDocument::CClassifiedDocument(const IParallelDocument& pair)
	: Documents{pair.GetDocument(DS_Source), pair.GetDocument(DS_Target)}
{
	// Sentences and trees must both be there before the loop, which finds pairs by sentence number
	// and tree number.
	collectSentences();
	collectTrees();
	for (int tree = 0; tree < std::ssize(trees); ++tree)
		FindSentencePairs(tree);
}

// Either side may have got new notes, so their numbers say nothing.
void CClassifiedDocument::collectTrees()
{
	const ITextDocument &source = *Documents[DS_Source], &target = *Documents[DS_Target];
	const auto getLink = [](const IBlock& tree) { return tree.GetAttribute(CParallelBlockAttribute::Name); };
	CHashMap<const IObject*, CPtr<IBlock>> translations;
	// Trees are matched by the object in their attribute. A tree without one is passed over, and
	// if two carry the same object, emplace keeps the first.
	for (int i = 0; i < target.GetFurtherBlockTreeCount(); ++i) {
		const CPtr<IBlock> tree = target.GetFurtherBlockTree(i);
		if (const CPtr<IObject> link = getLink(*tree))
			translations.emplace(link.Get(), tree);
	}
	// The root blocks belong together without any link and are tree 0, so the fragments of the
	// main text come before those of the further trees.
	trees.push_back({source.GetRootBlock(), target.GetRootBlock()});
	for (int i = 0; i < source.GetFurtherBlockTreeCount(); ++i) {
		const CPtr<IBlock> tree = source.GetFurtherBlockTree(i);
		// A source tree without a link looks up null, which is never a key here, and so gets no
		// target.
		const auto translation = translations.find(getLink(*tree).Get());
		trees.push_back({tree, translation != translations.end() ? translation->second : nullptr});
	}
}

// --- Texts

void CClassifiedDocument::collectSentences()
{
	for (const TDocumentSide side : {DS_Source, DS_Target}) {
		const ITextDocument& document = *Documents[side];
		for (const CAttributeOccurrence& sentence :
		     document.GetOccurrences(SentenceInText, *document.GetBegin(), *document.GetEnd())) {
			const auto& link = As<ISentenceInText>(sentence.Object);
			// The attribute remembers the text it was set for. A sentence counts as touched when
			// its present range no longer reads like that.
			const bool isTouched =
				!link.HasText(side, *document.GetPosition(sentence.Begin), *document.GetPosition(sentence.End));
			sentences[side].push_back({sentence.Begin, sentence.End, &link, isTouched});
		}
	}
	CHashMap<const ISentenceInText*, int> translations;
	// If an edit has cut a translation in two, both halves carry the same link. Emplace keeps the
	// first, and the second stays without a partner.
	for (const CSentence& translation : sentences[DS_Target])
		translations.emplace(translation.Link, static_cast<int>(&translation - sentences[DS_Target].data()));
	for (CSentence& sentence : sentences[DS_Source]) {
		const auto translation = translations.find(sentence.Link);
		if (translation == translations.end())
			continue;
		// Partners are set in both directions or not at all. Whatever finds none keeps -1, which
		// later range checks reject by themselves.
		sentence.Partner = translation->second;
		sentences[DS_Target][sentence.Partner].Partner = static_cast<int>(&sentence - sentences[DS_Source].data());
		translations.erase(translation); // an edit may have cut a sentence in two
	}
}

auto CClassifiedDocument::getSentences(TDocumentSide side, const CParallelFragment& fragment) const
	-> std::span<const CSentence>
{
	// The counts at both ends form a half-open range: 3 at the beginning and 5 at the end give
	// sentences 3 and 4.
	const int first = fragment.Begin[side].Sentence;
	return std::span(sentences[side]).subspan(first, fragment.End[side].Sentence - first);
}

CUnicodeString CClassifiedDocument::getText(TDocumentSide side, int begin, int end) const
{
	const ITextDocument& document = *Documents[side];
	return document.GetPlainText(*document.GetPosition(begin), *document.GetPosition(end));
}

CUnicodeString CClassifiedDocument::GetText(TDocumentSide side, const CParallelFragment& fragment) const
{
	return getText(side, fragment.Begin[side].Offset, fragment.End[side].Offset);
}

// Joins the pieces outside the sentences. A gap from 10 to 40 with a sentence from 15 to 30 gives
// the text of 10 to 15 and of 30 to 40; without sentences it is the whole gap.
CUnicodeString CClassifiedDocument::getTextBetweenSentences(TDocumentSide side, const CParallelFragment& gap) const
{
	CUnicodeString text;
	int begin = gap.Begin[side].Offset;
	for (const CSentence& sentence : getSentences(side, gap)) {
		text += getText(side, begin, sentence.Begin);
		begin = sentence.End;
	}
	return text += getText(side, begin, gap.End[side].Offset);
}

// --- Places

CParallelPosition CClassifiedDocument::GetPosition(const CPlaces& places) const
{
	return {Documents[DS_Source]->GetPosition(places[DS_Source].Offset),
	        Documents[DS_Target]->GetPosition(places[DS_Target].Offset), nullptr, nullptr};
}

// With the blocks of the characters that stand there, or so far from there.
CParallelPosition CClassifiedDocument::getPositionInBlocks(const CPlaces& places, int characterDistance) const
{
	// An end offset is exclusive and may already lie in the next block. A distance of -1 asks for
	// the block of the last character before it instead.
	const auto findBlock = [&](TDocumentSide side) {
		return Documents[side]->GetPosition(places[side].Offset + characterDistance)->GetBlock();
	};
	CParallelPosition position = GetPosition(places);
	position.SourceBlock = findBlock(DS_Source);
	position.TargetBlock = findBlock(DS_Target);
	return position;
}

CParallelPosition CClassifiedDocument::GetBegin(int fragment) const
{
	const CPlaces& begin = Fragments[fragment].Begin;
	if (Fragments[fragment].IsSentence)
		return getPositionInBlocks(begin, 0);
	// A gap behind a sentence begins in the block where that sentence ends. The first gap of a
	// tree follows another gap or nothing, and takes the root of its tree.
	const bool isBehindSentence = fragment > 0 && Fragments[fragment - 1].IsSentence;
	return isBehindSentence ? getPositionInBlocks(begin, -1) : getEndOfTree(Fragments[fragment], begin);
}

CParallelPosition CClassifiedDocument::GetEnd(int fragment) const
{
	const CPlaces& end = Fragments[fragment].End;
	if (Fragments[fragment].IsSentence)
		return getPositionInBlocks(end, -1);
	const bool isBeforeSentence = fragment + 1 < std::ssize(Fragments) && Fragments[fragment + 1].IsSentence;
	return isBeforeSentence ? getPositionInBlocks(end, 0) : getEndOfTree(Fragments[fragment], end);
}

// The target block is null when the tree has no translation yet, so callers must expect that.
CParallelPosition CClassifiedDocument::getEndOfTree(const CParallelFragment& gap, const CPlaces& places) const
{
	CParallelPosition position = GetPosition(places);
	position.SourceBlock = trees[gap.Tree].Source;
	position.TargetBlock = trees[gap.Tree].Target;
	return position;
}

// --- Sentences

CParallelFragment CClassifiedDocument::makeSentence(int sentence, int translation) const
{
	CParallelFragment fragment;
	fragment.IsSentence = true;
	for (const auto& [side, number] : {std::pair(DS_Source, sentence), std::pair(DS_Target, translation)}) {
		// The counts at the two ends differ by one, so getSentences returns just this sentence for
		// the fragment.
		fragment.Begin[side] = {sentences[side][number].Begin, number};
		fragment.End[side] = {sentences[side][number].End, number + 1};
	}
	return fragment;
}

// Translations follow each other like their sentences, so a pair that crosses the one before is none.
void CClassifiedDocument::FindSentencePairs(int tree)
{
	const auto& [sourceTree, targetTree] = trees[tree];
	const ITextDocument& document = *Documents[DS_Target];
	const CPtr<ITextRange> source = sourceTree->GetRange();
	// A tree without a translation gets an empty range at the end of the target. No partner number
	// fits into it, so the whole tree becomes one gap.
	const CPtr<ITextRange> target =
		targetTree ? targetTree->GetRange() : document.GetRange(*document.GetEnd(), *document.GetEnd());
	const auto findPlace = [this](TDocumentSide side, const ITextPosition& position) -> CPlace {
		// Finds the first sentence that begins at or after the offset, which needs the sentences
		// in ascending order. With beginnings 0, 20 and 45, offset 20 gives 1 and offset 21 gives
		// 2.
		const auto next = std::ranges::lower_bound(sentences[side], position.GetOffset(), {}, &CSentence::Begin);
		return {position.GetOffset(), static_cast<int>(next - sentences[side].begin())};
	};
	CPlaces last = {findPlace(DS_Source, *source->GetBegin()), findPlace(DS_Target, *target->GetBegin())};
	const CPlaces end = {findPlace(DS_Source, *source->GetEnd()), findPlace(DS_Target, *target->GetEnd())};
	// The gap starts at the current value of last, so it must be added before last moves on, and
	// before the pair itself to keep the fragments in order. It may be empty.
	const auto addGap = [&](const CPlaces& next) {
		CParallelFragment& gap = Fragments.emplace_back(CParallelFragment{.Begin = last, .End = next, .Tree = tree});
		gap.State = ClassifyGap(gap);
	};
	for (int i = last[DS_Source].Sentence; i < end[DS_Source].Sentence; ++i) {
		const int partner = sentences[DS_Source][i].Partner;
		// The lower limit rises with each accepted pair, so the earlier pair wins. With partners
		// 0, 2, 1 the first two sentences are paired; then the limit is 3, and the third stays in
		// a gap.
		if (partner < last[DS_Target].Sentence || partner >= end[DS_Target].Sentence)
			continue;
		const CSentence &sentence = sentences[DS_Source][i], &translation = sentences[DS_Target][partner];
		if (!isPair(sentence, translation))
			continue;
		CParallelFragment pair = makeSentence(i, partner);
		pair.State = classifySentence(sentence, translation);
		addGap(pair.Begin);
		last = pair.End;
		Fragments.push_back(std::move(pair));
	}
	// Added even when empty, so a tree with n pairs always has 2n + 1 fragments.
	addGap(end);
}

bool CClassifiedDocument::isPair(const CSentence& sentence, const CSentence& translation) const
{
	const auto isCut = [this](TDocumentSide side, const CSentence& one) {
		return std::ranges::count(getText(side, one.Begin, one.End), ParagraphSeparator) > 0;
	};
	// An edited sentence that now runs over a paragraph boundary no longer lies in one block on
	// each side. An untouched pair may contain a separator and is judged by its blocks alone.
	if ((sentence.IsTouched || translation.IsTouched) && (isCut(DS_Source, sentence) || isCut(DS_Target, translation)))
		return false;
	const auto isParallel = [this](int source, int target) {
		return AreParallelBlocks(Documents[DS_Source]->GetPosition(source)->GetBlock(),
		                         Documents[DS_Target]->GetPosition(target)->GetBlock());
	};
	return isParallel(sentence.Begin, translation.Begin) && isParallel(sentence.End - 1, translation.End - 1);
}

auto CClassifiedDocument::classifySentence(const CSentence& sentence, const CSentence& translation) const -> TState
{
	// The source decides first: if both sides were touched, the result is Changed, not Rewritten.
	if (sentence.IsTouched || HasMarkedWordLink(sentence))
		return TState::Changed;
	return translation.IsTouched ? TState::Rewritten : TState::Unchanged;
}

// The user has chosen another translation for one of its words.
bool CClassifiedDocument::HasMarkedWordLink(const CSentence& sentence) const
{
	const ITextDocument& source = *Documents[DS_Source];
	const auto words = source.GetOccurrences(WordInParallelText, *source.GetPosition(sentence.Begin),
	                                         *source.GetPosition(sentence.End));
	return std::ranges::any_of(words, [](const auto& word) { return As<IWordInParallelText>(word.Object).IsMarked(); });
}

// --- Gaps

// Whether what stands between the sentences is still a copy of the source. What the user has typed there may stay.
static bool isCopy(std::u16string_view text, std::u16string_view copy)
{
	// Blank source text against something typed that is more than blanks counts as a copy: \" \"
	// against \" - \" is accepted. Two different stretches of blanks are not.
	return text == copy || (std::ranges::all_of(text, IsUnicodeSpace) && !std::ranges::all_of(copy, IsBlankOrObject));
}

auto CClassifiedDocument::ClassifyGap(const CParallelFragment& gap) const -> TState
{
	if (HasChangedSourceText(gap))
		return TState::Changed;
	const auto source = getSentences(DS_Source, gap), translations = getSentences(DS_Target, gap);
	const CUnicodeString copy = getTextBetweenSentences(DS_Target, gap);
	// No letters outside the sentences and no touched translation: the user has written no words
	// here, so only the source matters.
	if (HasNoLetters(copy) && std::ranges::none_of(translations, &CSentence::IsTouched)) {
		// Sentences are here because they have lost each other, or stand in other blocks now.
		const bool isAsBefore =
			source.empty() && translations.empty() && isCopy(getTextBetweenSentences(DS_Source, gap), copy);
		return isAsBefore ? TState::Unchanged : TState::Changed;
	}
	// The user has written something there. Without a source no memory could keep it.
	if (source.empty())
		return TState::Unchanged;
	// An untouched translation among the user's text means that not everything here was rewritten.
	// With no sentences at all the test passes, and the text between them counts.
	if (!std::ranges::all_of(translations, &CSentence::IsTouched))
		return TState::Changed;
	if (HasNoLetters(GetText(DS_Source, gap))) {
		const auto isLost = [](const CSentence& sentence) { return sentence.Partner == -1; };
		return std::ranges::any_of(source, isLost) ? TState::Rewritten : TState::Unchanged;
	}
	// Both sides have sentences or text to weigh now. Only a target with letters counts as the
	// user's version.
	return HasNoLetters(GetText(DS_Target, gap)) ? TState::Changed : TState::Rewritten;
}

bool CClassifiedDocument::HasChangedSourceText(const CParallelFragment& gap) const
{
	return std::ranges::any_of(getSentences(DS_Source, gap), &CSentence::IsTouched) ||
	       !HasNoLetters(getTextBetweenSentences(DS_Source, gap));
}

// Text that was never translated is a copy of the source.
bool CClassifiedDocument::hasTypedText(const CParallelFragment& gap) const
{
	const CUnicodeString text = getTextBetweenSentences(DS_Target, gap);
	return !HasNoLetters(text) && text != getTextBetweenSentences(DS_Source, gap);
}

CArray<CParallelFragment> CClassifiedDocument::FindEdits(const CParallelFragment& gap) const
{
	// Text typed outside the sentences belongs to no single one, so only the gap as a whole can be
	// given with its source.
	if (hasTypedText(gap))
		return {gap};
	CArray<CParallelFragment> edits;
	for (int i = gap.Begin[DS_Target].Sentence; i < gap.End[DS_Target].Sentence; ++i) {
		const CSentence& translation = sentences[DS_Target][i];
		if (!translation.IsTouched || HasNoLetters(getText(DS_Target, translation.Begin, translation.End)))
			continue;
		// This also catches -1. One translation whose source lies elsewhere makes the single pairs
		// unreliable, so those already collected are dropped for the whole gap.
		if (translation.Partner < gap.Begin[DS_Source].Sentence || translation.Partner >= gap.End[DS_Source].Sentence)
			return {gap};
		edits.push_back(makeSentence(translation.Partner, i));
	}
	return edits;
}

/*
 * Turns a semantic structure into the row of words and punctuators that makes up the target
 * sentence. Brackets and the forms of heads are settled first; then the constituents are laid out
 * as segments, which get their texts, from a template where one can supply them. The later steps
 * rework that one shared list in place: punctuators are absorbed, separators of the source come
 * in, duplicates merge, the ends are stripped and spaces are inserted. Their order matters, since
 * doubled full stops and duplicates are recognized by their texts, and a space put in earlier
 * would part neighbours that should merge.
 */
#include "synthesis/words/LexicalSynthesizer.h"

#include "dictionary/forms/Punctuator.h"
#include "dictionary/words/Lexeme.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/models/SlotDemands.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/models/SynthesisValueFilter.h"
#include "synthesis/word_order/ConstituentWords.h"

// The structure may be null: then the result has only the bounds of the source, and Synthesize
// answers false.
CLexicalSynthesizer::CLexicalSynthesizer(const CSemanticStructure* structure, const CConstituentSet& omitted,
                                         const CSourceSentenceInfo& source, const CGrammarValueConvertor& convertor)
	: Text(TText::Sentence),
	  structure(structure),
	  omitted(omitted),
	  source(source),
	  dictionary(*convertor.GetDictionary()),
	  calculator(GetCurrentEngineContext().GetQualityCalculator(dictionary.GetLanguage())),
	  wordForms(convertor, source.Language),
	  result(std::make_unique<CTargetLexicalStructure>())
{
	result->SourceBegin = source.Begin;
	result->SourceEnd = source.End;
	if (structure == nullptr)
		return;
	// Punctuators, constructions and the calculator are all taken from the dictionary of the
	// convertor, so the nodes must belong to it too.
	Verify(&structure->Root->GetDictionary() == &dictionary, "the structure is one of another language");
	for (const CBracketedConstruction* const construction : dictionary.BracketedConstructions()) {
		const CLexeme* const lexeme = dictionary.GetLexeme(construction->GetLexeme());
		if (lexeme != nullptr && lexeme->HasLemma(u"#IgnorableBrackets"))
			ignorableBrackets.push_back(construction);
	}
}

// False doesn't mean that nothing was written: with a structure, the segments are completed even
// if the brackets failed or some segment is an emergency.
bool CLexicalSynthesizer::Synthesize()
{
	if (structure == nullptr)
		return false;
	const CConstituent& root = *structure->Root;
	const CQuality bracketQuality = CBracketedConstructionSynthesizer(calculator, Text).Synthesize(root, constructions);
	AttachSourceBrackets();
	settleHeads();
	if (Template != nullptr)
		fromTemplate.emplace(*Template, *structure, calculator.Parameters(), result->Segments);
	capitalizations.push_back(SembraEngine::TC_Normal);
	SynthesizeConstituent(root);
	capitalizations.clear();

	FinishSegments();
	MarkAbsorbedPunctuators();
	removeSuppressedPunctuators();
	removeDoubledFullStops();
	// Separators come in after the absorption, so it can't touch them, but before the merging,
	// which can unite one with an equal neighbour.
	for (const CSourceTextSpan& separator : source.Separators)
		PlaceSourceSeparator(separator);
	MergeDuplicatePunctuators();
	stripEnds();
	InsertSpaces();
	if (fromTemplate)
		fromTemplate->JoinTemplateWords();
	return !bracketQuality.IsFailed() &&
	       std::ranges::none_of(segments(), [](const auto& segment) { return segment->IsEmergency; });
}

void CLexicalSynthesizer::GetBracketedConstituents(CArray<const CConstituent*>& nodes) const
{
	nodes.clear();
	for (const auto& [node, construction] : constructions)
		nodes.push_back(node);
}

bool CLexicalSynthesizer::isEmptyPunctuator(std::int32_t punctuator) const
{
	return punctuator == UndefinedPunctuator || punctuator == dictionary.Header().EmptyPunctuator;
}

// The empty punctuator of the dictionary serves as the space. Its text is supplied by the code
// that writes it.
const CPunctuator* CLexicalSynthesizer::spacePunctuator() const
{
	return dictionary.Punctuators()[dictionary.Header().EmptyPunctuator];
}

// What agrees with a word must know which of several forms that takes: «не читает старых писем» or «старые письма».
void CLexicalSynthesizer::settleHeads()
{
	const auto mustAgree = [](const CConstituentChild& entry) {
		const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
		return slot != nullptr && FindSlotAgreement(*slot) != nullptr;
	};
	structure->Root->ForEachInSubtree([&](CConstituent& node) {
		if (node.Model == nullptr || std::ranges::none_of(node.Children, mustAgree) || !wordForms.SettleForm(node))
			return;
		// The whole structure is filtered after each settled head, so that heads visited later are
		// settled with the values that this leaves.
		CValueFilterSettings settings;
		settings.Tolerant = true;
		FilterGrammarValues(*structure, *structure->Root, settings);
	});
}

// ==== Texts

void CLexicalSynthesizer::finishWord(CTargetWord& word, const CTargetWord* next) const
{
	// The order of the tests matters: the constituent is dereferenced only for a word that isn't
	// GeneratedFromTemplate. If the template can't supply the text, the word is synthesized after
	// all.
	const bool isKept =
		word.GeneratedFromTemplate ||
		(fromTemplate && !fromTemplate->NeedsResynthesis(*word.Constituent) && fromTemplate->CopyWordText(word));
	if (!isKept) {
		wordForms.SynthesizeWordText(word, next);
		// Even for a word that needed a new synthesis, the text of the template is preferred to an
		// emergency form, and the word then no longer counts as one.
		if (word.IsEmergency && fromTemplate && fromTemplate->CopyWordText(word))
			word.IsEmergency = false;
	}
	wordForms.ApplyCapitalization(word);
}

void CLexicalSynthesizer::FinishSegments()
{
	// Going from right to left, each word is written when the one behind it is finished.
	// Punctuators and words without a text or lexeme are passed over: in "a", "", "apple" the
	// first word gets "apple" as its next.
	const CTargetWord* next = nullptr;
	for (int i = segmentCount() - 1; i >= 0; --i) {
		if (CTargetWord* const word = wordAt(i)) {
			finishWord(*word, next);
			const CConstituentTextInfo* const info =
				word->Constituent == nullptr ? nullptr : word->Constituent->TextInfo.Get();
			// A word that comes out just as it stood in the source is marked for copying from
			// there.
			if (info != nullptr && word->HasSource() && word->Text == info->Word.Text)
				word->ShouldCopySourceText = true;
			if (word->Lexeme != nullptr && !word->Text.empty())
				next = word;
			continue;
		}
		CTargetPunctuator& punctuator = *punctuatorAt(i);
		if (punctuator.Punctuator == nullptr || !punctuator.Text.empty())
			continue;
		// Of the punctuators without forms only the space gets a text, and not where it opens a
		// pair; the others stay empty.
		if (!punctuator.Punctuator->GetForms().IsEmpty())
			punctuator.Text = punctuator.Punctuator->GetDefaultForm();
		else if (punctuator.Punctuator == spacePunctuator() && !punctuator.IsOpening)
			punctuator.Text = u" ";
	}
}

// ==== Neighbouring punctuators

// A full stop swallows the comma before it.
void CLexicalSynthesizer::MarkAbsorbedPunctuators()
{
	// A mask has one bit for each punctuator it absorbs: 0b0110 takes the one with bit 0b0100 and
	// leaves 0b1000. Here they are only marked, so one that is itself absorbed still absorbs
	// others, and the order of the visits makes no difference.
	const auto absorb = [](std::uint32_t mask, const CTargetPunctuator& by, CTargetPunctuator& other) {
		if (other.Punctuator != nullptr && (mask & other.Punctuator->GetBit()) != 0 && !other.IsProtected &&
		    (!other.IsProtectedExceptByPairs || by.IsOpening || by.IsClosing))
			other.IsSuppressed = true;
	};
	// Each round takes a run of punctuators up to the next word. For punctuator, punctuator, word,
	// punctuator the runs are [0, 2) and [3, 4), and nothing is absorbed across the word.
	for (int begin = 0, end; begin < segmentCount(); begin = end + 1) {
		end = begin;
		while (end < segmentCount() && punctuatorAt(end) != nullptr)
			++end;
		for (int i = begin; i < end; ++i) {
			const CTargetPunctuator& punctuator = *punctuatorAt(i);
			for (int other = begin; other < i; ++other)
				absorb(punctuator.SuppressesLeft, punctuator, *punctuatorAt(other));
			for (int other = i + 1; other < end; ++other)
				absorb(punctuator.SuppressesRight, punctuator, *punctuatorAt(other));
		}
	}
}

void CLexicalSynthesizer::removeSuppressedPunctuators()
{
	std::erase_if(segments(), [](const std::unique_ptr<CSegment>& segment) {
		const auto* const punctuator = dynamic_cast<const CTargetPunctuator*>(segment.get());
		return punctuator != nullptr && punctuator->IsSuppressed && !punctuator->IsProtected;
	});
}

// "At nine a.m." has its full stop already.
void CLexicalSynthesizer::removeDoubledFullStops()
{
	// Going backwards, an erasure doesn't shift the indexes still to come. The text before must
	// have at least two characters: "a.m." swallows the full stop, while a lone "." is left to the
	// merging of duplicates.
	for (int i = segmentCount() - 1; i > 0; --i) {
		const CUnicodeString& before = segments()[i - 1]->Text;
		if (punctuatorAt(i) != nullptr && segments()[i]->Text == u"." && before.size() >= 2 && before.back() == u'.')
			segments().erase(segments().begin() + i);
	}
}

static bool isDuplicate(const CTargetPunctuator& punctuator, const CTargetPunctuator& next)
{
	if (next.Punctuator != punctuator.Punctuator || next.Text != punctuator.Text)
		return false;
	// The further questions matter only if both belong to pairs; otherwise equal neighbours are
	// always one too many.
	if (!(punctuator.IsOpening || punctuator.IsClosing) || !(next.IsOpening || next.IsClosing))
		return true;
	// The source may have two of them side by side.
	const bool areTwoOfSource =
		punctuator.HasSource() && next.HasSource() && punctuator.SourceBeginTextPos != next.SourceBeginTextPos;
	// A closing mark followed by an opening one stays even if they look alike, as between two
	// quotations with straight quotes.
	return !areTwoOfSource && !(punctuator.IsClosing && next.IsOpening);
}

void CLexicalSynthesizer::MergeDuplicatePunctuators()
{
	// After a merge the index stays, so the survivor is compared with its new neighbour too, and
	// three equal ones shrink to one.
	for (int i = 0; i + 1 < segmentCount();) {
		CTargetPunctuator* const punctuator = punctuatorAt(i);
		const CTargetPunctuator* const next = punctuatorAt(i + 1);
		if (punctuator == nullptr || next == nullptr || !isDuplicate(*punctuator, *next)) {
			++i;
			continue;
		}
		punctuator->IsEmergency |= next->IsEmergency;
		punctuator->IsProtected |= next->IsProtected;
		punctuator->IsProtectedExceptByPairs |= next->IsProtectedExceptByPairs;
		punctuator->IsOpening |= next->IsOpening;
		punctuator->IsClosing |= next->IsClosing;
		punctuator->SuppressesLeft |= next->SuppressesLeft;
		punctuator->SuppressesRight |= next->SuppressesRight;
		// The right edge is now that of the second one, so its spacing counts there; SpaceBefore
		// stays that of the first. All this must be copied before the erasure destroys next.
		punctuator->SpaceAfter = next->SpaceAfter;
		if (!punctuator->HasSource() && next->HasSource()) {
			punctuator->SourceBeginTextPos = next->SourceBeginTextPos;
			punctuator->SourceEndTextPos = next->SourceEndTextPos;
			punctuator->ShouldCopySourceText = next->ShouldCopySourceText;
		}
		segments().erase(segments().begin() + i + 1);
	}
}

void CLexicalSynthesizer::stripEnds()
{
	const auto isStripped = [this](int index, std::uint32_t mask) {
		const CTargetPunctuator* const punctuator = punctuatorAt(index);
		return punctuator != nullptr && punctuator->Punctuator != nullptr &&
		       (punctuator->Punctuator->GetBit() & mask) != 0;
	};
	// A word stops the stripping, since punctuatorAt gives null for it. The check for emptiness
	// comes first in both loops, for a sentence of nothing but such punctuators.
	while (!segments().empty() && isStripped(segmentCount() - 1, TrailingStripMask))
		segments().pop_back();
	while (!segments().empty() && isStripped(0, LeadingStripMask))
		segments().erase(segments().begin());
}

// Spaces go outside a pair and not inside it: in word, "(", word there is one before the bracket
// and none behind it. The outer side of a bracket gets its space even if SpaceBefore or SpaceAfter
// is false; two words always get one.
static bool needsSpaceBetween(const CTargetLexicalSegment& left, const CTargetLexicalSegment& right)
{
	const auto* const before = dynamic_cast<const CTargetPunctuator*>(&left);
	const auto* const behind = dynamic_cast<const CTargetPunctuator*>(&right);
	if (before != nullptr && (before->IsOpening || before->Text.ends_with(u' ')))
		return false;
	if (behind != nullptr && behind->IsClosing)
		return false;
	return (before == nullptr || before->SpaceAfter || before->IsClosing) &&
	       (behind == nullptr || behind->SpaceBefore || behind->IsOpening);
}

void CLexicalSynthesizer::InsertSpaces()
{
	CArray<std::unique_ptr<CSegment>> spaced;
	// At most one space goes before each segment, so twice the size suffices.
	spaced.reserve(segments().size() * 2);
	const CSegment* previous = nullptr;
	for (std::unique_ptr<CSegment>& segment : segments()) {
		// A word that was left out of the source may be left without a text.
		const bool isSilent = segment->Text.empty() && dynamic_cast<const CTargetWord*>(segment.get()) != nullptr;
		if (!isSilent && previous != nullptr && needsSpaceBetween(*previous, *segment)) {
			auto space = std::make_unique<CTargetPunctuator>();
			space->Punctuator = spacePunctuator();
			space->Text = u" ";
			spaced.push_back(std::move(space));
		}
		// A silent word is kept in the list but doesn't count as a neighbour: "a", "", "b" becomes
		// "a", "", " ", "b", with one space instead of two.
		previous = isSilent ? previous : segment.get();
		spaced.push_back(std::move(segment));
	}
	segments() = std::move(spaced);
}

// ==== What the source text has between its words, and no node stands for

static CUnicodeString trimSeparator(CSourceTextSpan& span)
{
	// Line ends stay although they are control characters, so the trimming stops at them.
	const auto isTrimmed = [](char16_t c) {
		const bool isLineEnd = c == u'\n' || c == u'\r' || c == u'\u2028' || c == u'\u2029';
		const bool isSurrogate = c >= 0xD800 && c <= 0xDFFF;
		const bool isControl = c < 0x20 || (c >= 0x7F && c < 0xA0);
		return !isLineEnd && (IsUnicodeSpace(c) || c == u'\uFFFC' ||
		                      (c != u'\t' && (isSurrogate || isControl || c == 0xFFFE || c == 0xFFFF)));
	};
	Verify(!span.Text.empty(), "a separator without a text");
	std::u16string_view text = span.Text;
	// The bounds move along with the text, one position for each code unit: " , " at 10 to 13
	// becomes "," at 11 to 12. If everything is trimmed, the text is empty and both bounds meet.
	while (!text.empty() && isTrimmed(text.front())) {
		text.remove_prefix(1);
		++span.Begin;
	}
	while (!text.empty() && isTrimmed(text.back())) {
		text.remove_suffix(1);
		--span.End;
	}
	return CUnicodeString(text);
}

// Tries places from the surest to the loosest: an end of the sentence, a gap between the same
// neighbours as in the source, a gap between the same phrases, and last the side of a single
// neighbour. A separator that fits nowhere is dropped, since its surroundings may have been moved
// apart or left out.
void CLexicalSynthesizer::PlaceSourceSeparator(const CSourceTextSpan& separator)
{
	const auto insertAt = [this](int index, std::unique_ptr<CTargetPunctuator> punctuator) {
		// A punctuator with the same text on either side makes the separator superfluous.
		const auto repeats = [&](int neighbour) {
			return neighbour >= 0 && neighbour < segmentCount() && punctuatorAt(neighbour) != nullptr &&
			       segments()[neighbour]->Text == punctuator->Text;
		};
		if (!repeats(index - 1) && !repeats(index))
			segments().insert(segments().begin() + index, std::move(punctuator));
	};
	if (separator.Begin == source.Begin || separator.End == source.End) {
		auto punctuator = MakeSourcePunctuator(separator);
		segments().insert(separator.Begin == source.Begin ? segments().begin() : segments().end(),
		                  std::move(punctuator));
		return;
	}
	// Both sides must match. For a separator at 1 to 4, the left segment has to end at 1 and the
	// right one to begin at 4.
	for (int i = 1; i < segmentCount(); ++i) {
		if (segments()[i - 1]->SourceEndTextPos == separator.Begin &&
		    segments()[i]->SourceBeginTextPos == separator.End)
			return insertAt(i, MakeSourcePunctuator(separator));
	}

	// Whole phrases may end and begin there.
	const auto endsBefore = [&](int index) {
		if (const CTargetPunctuator* const punctuator = punctuatorAt(index))
			return punctuator->IsOpening && punctuator->SourceEndTextPos == separator.Begin;
		// Climbing from the word, any constituent around it may be the one that ends here, so a
		// phrase counts even if its last word in the target is another than in the source.
		for (const CConstituent* node = wordAt(index)->Constituent; node != nullptr; node = node->Parent) {
			if (node->TextInfo && node->TextInfo->RangeEnd == separator.Begin)
				return true;
		}
		return false;
	};
	const auto beginsBehind = [&](int index) {
		if (const CTargetPunctuator* const punctuator = punctuatorAt(index))
			return punctuator->IsClosing && punctuator->SourceBeginTextPos == separator.End;
		for (const CConstituent* node = wordAt(index)->Constituent; node != nullptr; node = node->Parent) {
			if (node->TextInfo && node->TextInfo->RangeBegin == separator.End)
				return true;
		}
		return false;
	};
	for (int i = 1; i < segmentCount(); ++i) {
		if (endsBefore(i - 1) && beginsBehind(i))
			return insertAt(i, MakeSourcePunctuator(separator));
	}

	// Now one matching side is enough, and the blanks at the ends no longer belong to the text.
	// The flag set below restores a space on the side away from the neighbour.
	CSourceTextSpan trimmed = separator;
	trimmed.Text = trimSeparator(trimmed);
	for (int i = 0; i < segmentCount(); ++i) {
		// SourceEndTextPos is trusted only for a segment that has a source. If both ends match,
		// the place behind the segment is taken.
		const bool isBehind = segments()[i]->HasSource() && segments()[i]->SourceEndTextPos == trimmed.Begin;
		if (!isBehind && segments()[i]->SourceBeginTextPos != trimmed.End)
			continue;
		auto punctuator = MakeSourcePunctuator(trimmed);
		(isBehind ? punctuator->SpaceAfter : punctuator->SpaceBefore) = true;
		return insertAt(isBehind ? i + 1 : i, std::move(punctuator));
	}
}

std::unique_ptr<CTargetPunctuator> CLexicalSynthesizer::MakeSourcePunctuator(const CSourceTextSpan& span) const
{
	auto made = std::make_unique<CTargetPunctuator>();
	// The protection keeps such a punctuator from being absorbed, and its text is taken from the
	// source as it is.
	made->IsProtected = made->ShouldCopySourceText = true;
	made->SourceBeginTextPos = span.Begin;
	made->SourceEndTextPos = span.End;
	made->Text = span.Text;
	// A text with a space at either end, such as " - ", counts as a space, whatever else is in it,
	// and isn't looked up.
	if (!span.Text.empty() && (span.Text.front() == u' ' || span.Text.back() == u' ')) {
		made->Punctuator = spacePunctuator();
		return made;
	}
	// The first punctuator with this form is taken. If there is none, Punctuator stays null, but
	// the text is written all the same.
	for (const CPunctuator* const punctuator : dictionary.Punctuators()) {
		if (punctuator->HasForm(span.Text)) {
			made->Punctuator = punctuator;
			made->SuppressesLeft = made->SuppressesRight = punctuator->GetImpliedPunctuators();
			break;
		}
	}
	return made;
}

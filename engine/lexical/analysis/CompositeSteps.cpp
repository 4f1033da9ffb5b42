/*
 * Two separate steps on the lexical structure. The first removes words that can only be parts of
 * compounds when neither neighbour makes a compound with them; it thins out the punctuators
 * beforehand, since the check goes by the signs beside a part. The second handles a prefix in
 * brackets before a word: it joins the two, analyses the result in a structure of its own, and
 * moves fitting segments back over the place of the prefix. Ownership of those segments passes
 * from the one structure to the other.
 */
#include "lexical/analysis/CompositeSteps.h"

#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "lexical/analysis/StepTools.h"

using namespace ExpressionMerging;

// --- Pieces of punctuators

// Does a path from the first position go past the second without touching it?
static bool leadsPast(const CLexicalStructure& structure, int from, int limit)
{
	// Segments are followed just as long as they begin before the limit, so an end beyond it means
	// that one of them straddles it.
	return FollowSegments(structure, from, [limit](const CSegment& segment) { return segment.Begin < limit; }) > limit;
}

static void FilterPunctuatorsCoveredByLonger(CLexicalStructure& structure)
{
	ForEachPositionOfSign(structure, [&](int& position) {
		const CSegments& segments = structure.GetOutgoing(position);
		if (segments.size() < 2)
			return;
		CSegments covered;
		for (CSegment* piece : segments) {
			// A single dot at 0–1 gives way to an ellipsis at 0–3, unless some path from 1 runs
			// over 3 without a stop. Such a path is a reading that the longer sign cannot replace,
			// so the dot has to stay.
			const auto covers = [&](const CSegment& longer) {
				return longer.Kind == TKind::Punctuator && longer.End > piece->End &&
				       !leadsPast(structure, piece->End, longer.End);
			};
			if (piece->Kind == TKind::Punctuator && FirstOf(segments, covers) != nullptr)
				covered.push_back(piece);
		}
		// Deletion waits until the comparisons are done, because it changes the list that the loop
		// above runs over.
		for (CSegment* piece : covered)
			structure.DeleteSegmentWithDeadEnds(piece);
	});
}

// --- Parts of compounds

namespace {

class CCompositePartCheck {
public:
	CCompositePartCheck(const CLexicalAnalyser& analyser, const CLexicalStructure& structure, const CSegment& part)
		: analyser(analyser), structure(structure), part(part)
	{
	}

	bool IsConfirmedByFollowingWord() const
	{
		const auto isOneSign = [](const CSegment& sign) {
			return sign.Kind == TKind::Punctuator && lengthOf(sign) == 1;
		};
		const auto isSuspending = [&](const CSegment& sign) { return isOneSign(sign) && isSuspendingJoiner(sign); };
		const CSegments& following = structure.GetOutgoing(part.End);
		// The sign has to be one position long, as the search for the word below starts at the end
		// of the part plus one.
		if (FirstOf(following, isOneSign) == nullptr)
			return false;
		if (FirstOf(following, isSuspending) != nullptr)
			return true;
		CPositionsTried tried;
		// For "pre-war" the part is 0–3 and the word ends at 7, so the whole of 0–7 is split,
		// joiner included. Readings with the same end would give the same split, so each end is
		// tried once.
		return FirstOf(structure.GetOutgoing(part.End + 1), [&](const CSegment& word) {
				   return word.IsWordLike() && AddOnce(tried, word.End) &&
			              isPartOfCompound(part.Begin, word.End, &Morphology::WordAnalysisVariant::LeftPart);
			   }) != nullptr;
	}

	bool IsConfirmedByPrecedingWord() const
	{
		CPositionsTried tried;
		return FirstOf(structure.GetIncoming(part.Begin), [&](const CSegment& sign) {
				   if (sign.Kind != TKind::Punctuator || !AddOnce(tried, sign.Begin))
					   return false;
				   // One word stands for each place where a sign begins. Unlike in the other
				   // direction, the sign may have any length.
				   const CSegment* const word =
					   FirstOf(structure.GetIncoming(sign.Begin), std::mem_fn(&CSegment::IsWordLike));
				   return word != nullptr &&
			              isPartOfCompound(word->Begin, part.End, &Morphology::WordAnalysisVariant::RightPart);
			   }) != nullptr;
	}

private:
	using CPositionsTried = CShortArray<int, 8>;

	const CLexicalAnalyser& analyser;
	const CLexicalStructure& structure;
	const CSegment& part;

	// The rest of the compound comes later: "pre- and post-war".
	bool isSuspendingJoiner(const CSegment& sign) const
	{
		return oneOf(analyser.GetDictionaryContext().LanguageProperties.JoiningCharacters)(sign) &&
		       structure.HasOutgoingSegmentOfKinds(SpacingAndPunctuatorSegmentKinds, sign.End);
	}

	bool isPartOfCompound(int begin, int end, Morphology::CWordAnalysisPtr Morphology::WordAnalysisVariant::*side) const
	{
		using namespace Morphology;
		const std::uint32_t flags = AF_OptionalAccents | (analyser.GetMorphologyFlag() ? 0u : AF_ExactSpelling);
		CArray<WordAnalysisVariant> splits;
		analyser.GetDictionaryContext().Morphology->SplitWord(ExpandedTextBetween(structure, begin, end), flags,
		                                                      splits);
		// One fitting split is enough. A part without a lemma accepts any split; otherwise the
		// lemma on its own side of the compound must be the same.
		return std::ranges::any_of(splits, [&](const WordAnalysisVariant& split) {
			return part.MorphoLemma.empty() || part.MorphoLemma == (split.*side)->GetLemma();
		});
	}
};

} // namespace

void filterCompositeParts(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	FilterPunctuatorsCoveredByLonger(structure);
	ForEachSegmentFromLast(structure, AnyWordSegmentKinds, [&](CSegment* part) {
		if (!part->IsCompositePartOnly || part->IsCompositePartChecked)
			return;
		const CCompositePartCheck check(analyser, structure, *part);
		if (check.IsConfirmedByFollowingWord() || check.IsConfirmedByPrecedingWord())
			return;
		// Detaching hands over the ownership, so the bounds can still be read after the part has
		// left the structure.
		const CLexicalSegmentPtr deleted = structure.DetachSegment(part);
		// The emergency model steps in when nothing leaves the start and nothing reaches the end
		// any more, which would leave a hole in the text.
		if (structure.GetOutgoing(deleted->Begin).empty() && structure.GetIncoming(deleted->End).empty())
			analyser.RunEmergencyModel(deleted->Begin, structure);
	});
}

// --- Prefixes in brackets

namespace {

// A word and its derivates mean the same.
std::int32_t lexicalClassOfVariant(const CLexeme* lexeme, std::int32_t variant)
{
	const CSemanticClass& meaning = *CSemanticDictionary::Of(lexeme).GetClass(variant);
	Verify(meaning.IsLexical(), "a lexeme means a lexical class or a derivate");
	return meaning.GetType() == CSemanticClass::TType::Derivate ? meaning.GetParentNumber() : meaning.GetNumber();
}

// In "(re)write" the prefix lies at 1–3 and the word begins at 4; the joined text is "rewrite".
class CPrefixInBrackets {
public:
	// The prefix lies between the positions.
	CPrefixInBrackets(CLexicalStructure& structure, int begin, int end, const CSegment& closing)
		: structure(structure),
		  begin(begin),
		  end(end),
		  wordBegin(PositionBehindSpaces(structure, closing.End)),
		  isSpaced(end < closing.Begin || closing.End < wordBegin)
	{
	}

	void AddVariants(const CLexicalAnalyser& analyser)
	{
		const CSegment* const word = LongestOf(structure.GetOutgoing(wordBegin), isPlainWord);
		if (word == nullptr)
			return;
		CUnicodeString text = structure.GetText(begin, end);
		text += word->Text;
		// An unknown joined word ends the matter before the costlier analysis is started.
		if (analyser.GetDictionaryContext().Morphology->CheckWord(text, Morphology::AF_AnyCase) ==
		    Morphology::TWordStatus::Unknown)
			return;
		// Has to come before takeRelatedWords, which measures the lexemes against these meanings.
		collectMeanings(word->End);
		// The joined text is given the start of the prefix, so positions up to the end of the
		// prefix agree in both structures.
		const std::unique_ptr<CLexicalStructure> joined =
			analyser.buildLexicalGLD(begin, CEngineTextWithFormatting(text));
		// Composite parts are the second choice, for when no reading of the whole joined word
		// shares a meaning with the word behind the brackets.
		if (!takeRelatedWords(*joined))
			takeCompositeParts(*joined);
	}

private:
	CLexicalStructure& structure;
	const int begin;
	const int end;
	const int wordBegin;
	// Members are initialised in the order of declaration, and this one reads wordBegin, so it has
	// to stay below it.
	const bool isSpaced;
	CShortArray<std::int32_t, 16> meanings; // of the word behind the brackets

	static bool isPlainWord(const CSegment& word) { return isDictionaryWord(word) && IsWrittenInLetters(word); }

	void collectMeanings(int wordEnd)
	{
		for (const CSegment* word : structure.GetOutgoing(wordBegin)) {
			if (word->End != wordEnd || !isPlainWord(*word))
				continue;
			for (const CLexeme* lexeme : word->Lexemes) {
				for (const std::int32_t variant : lexeme->GetLexicalVariants())
					meanings.push_back(lexicalClassOfVariant(lexeme, variant));
			}
		}
	}

	bool isUnrelated(const CLexeme* lexeme) const
	{
		// A lexeme without lexical variants counts as unrelated, and so does any lexeme when no
		// meanings were collected.
		return std::ranges::none_of(lexeme->GetLexicalVariants(), [&](std::int32_t variant) {
			return std::ranges::find(meanings, lexicalClassOfVariant(lexeme, variant)) != meanings.end();
		});
	}

	bool takeRelatedWords(CLexicalStructure& joined)
	{
		bool isTaken = false;
		ForEachFromLast(joined, &CLexicalStructure::GetOutgoing, begin, [&](CSegment* word) {
			if (!isDictionaryWord(*word) || word->End != joined.GetEnd())
				return;
			// Pruning touches just the temporary structure, so a word that loses its last lexeme
			// simply stays behind there.
			std::erase_if(word->Lexemes, [this](const CLexeme* lexeme) { return isUnrelated(lexeme); });
			if (word->Lexemes.empty())
				return;
			addAsPrefix(joined.DetachSegment(word));
			isTaken = true;
		});
		return isTaken;
	}

	void takeCompositeParts(CLexicalStructure& joined)
	{
		// A copy of the list, because detaching a segment changes the one in the structure.
		const CSegments parts = joined.GetOutgoing(begin);
		for (CSegment* part : parts) {
			if (isDictionaryWord(*part) && part->End == end && part->IsCompositePartOnly)
				addAsPrefix(joined.DetachSegment(part));
		}
	}

	void addAsPrefix(CLexicalSegmentPtr segment)
	{
		// The segment is cut back to the prefix: "rewrite" at 1–8 becomes 1–3, yet keeps the
		// lexemes of the whole word.
		segment->End = segment->InternalEnd = end;
		segment->IsRare |= isSpaced;
		structure.AddOrFindSegment(std::move(segment));
	}
};

} // namespace

void addPrefixInBracketsVariants(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	if (analyser.GetSemanticDictionary() == nullptr || analyser.Mode != TLexicalAnalysisMode::Full)
		return;
	const CSegment* closing = nullptr; // serves all opening brackets before it
	int end = 0;
	ForEachPositionOfSign(structure, [&](int& position) {
		const CSegment* const opening = FirstOf(structure.GetOutgoing(position), withText(u"("));
		if (opening == nullptr)
			return;
		// In "((re)write" both opening brackets share the one closing bracket. For the outer one
		// the text between is "(re", which is not all letters and is passed over below.
		if (closing == nullptr || closing->Begin < opening->End) {
			closing = structure.FindSegmentWithText(u")", opening->End, structure.GetEnd());
			if (closing == nullptr) {
				// No closing bracket is left in the text, so later opening ones need no search of
				// their own.
				position = structure.GetEnd();
				return;
			}
			end = PositionBeforeSpaces(structure, closing->Begin);
		}
		const int begin = PositionBehindSpaces(structure, opening->End);
		// Brackets with nothing or just spaces between them fail the first condition, since begin
		// is then not before end.
		if (begin < end && LettersSets::Letters.ContainsAll(structure.GetText(begin, end)))
			CPrefixInBrackets(structure, begin, end, *closing).AddVariants(analyser);
	});
}

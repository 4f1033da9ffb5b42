/*
 * Finds chains of words joined by hyphens and lays one segment of the dictionary's hyphenoid class
 * over each. From a dash in the text it walks left over words to the start of the chain, then
 * right over words and further hyphens to its possible ends. Both walks count parts and words into
 * one CChain, and these counts decide whether the chain is accepted. The left walk comes first,
 * since without a start there is nothing to extend.
 */
#include "lexical/sentences/Hyphenoids.h"

#include "base/DynamicBitSet.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "foundation/Constants.h"
#include "modules/letters/Letters.h"

namespace {

constexpr CLexicalSegmentKindSet WordsAndNumbers =
	DictionaryWordSegmentKinds | CLexicalSegmentKindSet{TLexicalSegmentKind::Number};

class CHyphenoidFinder {
public:
	CHyphenoidFinder(CLexicalStructure& structure, const CSemanticDictionary& dictionary)
		: structure(structure), hyphen(GetPunctuatorSet(dictionary.Header().HyphenPunctuator))
	{
		dictionary.FindLexemesByText(LexicalClassHyphenoid, lexemes);
	}

	void FindHyphenoids(CTextRange interval) const
	{
		// A dictionary without lexemes of this class gets no such segments.
		if (lexemes.empty())
			return;
		int from = interval.Begin;
		while (const CLexicalSegment* const dash = structure.FindSegmentWithText(u"-", from, interval.End)) {
			from = dash->End;
			CChain chain;
			chain.Begin = FindHyphenoidStart(dash->Begin, chain);
			if (chain.Begin == -1)
				continue;
			FindHyphenoidEnds(dash->End, chain);
			from = std::max(from, chain.LastHyphenEnd); // from the hyphens between, the same ends are reached
			for (const int end : chain.Ends) {
				from = std::max(from, end);
				if (isHyphenoid(chain) && !isKnownWord(chain, end))
					addHyphenoid(chain, end);
			}
			++from;
		}
	}

private:
	struct CChain {
		int Begin = -1;
		CArray<int> Ends = {}; // several if words at its end can be read in several ways
		int LastHyphenEnd = -1;
		// One dash has a part on either side; each further hyphen adds one.
		int PartCount = 2;
		int WordCount = 0;
		int CompositeCount = 0; // parts of longer words
	};

	CLexicalStructure& structure;
	const std::uint32_t hyphen;
	CArray<const CLexeme*> lexemes;

	bool hasSpace(const CLexicalSegment& word) const
	{
		// The text of a misspelt word may differ from what stands in the source, so there the
		// source is looked at as well.
		return LettersSets::SpaceSeparators.ContainsAny(word.Text) ||
		       (word.IsSpelledIncorrectly &&
		        LettersSets::SpaceSeparators.ContainsAny(structure.GetText(word.Begin, word.End)));
	}

	// What the words at a position add to the chain.
	struct CWords {
		// Flags and not counters: several readings at one place count as one word.
		bool HasWord = false;
		bool HasComposite = false;

		void Add(const CLexicalSegment& word)
		{
			HasWord |= DictionaryWordSegmentKinds.Contains(word.Kind);
			HasComposite |= word.IsCompositePartOnly;
		}
		void AddTo(CChain& chain) const
		{
			chain.WordCount += HasWord;
			chain.CompositeCount += HasComposite;
		}
	};

	// The furthest place on the left that words lead to; -1 when there is none.
	int FindHyphenoidStart(int dashBegin, CChain& chain) const
	{
		int start = -1;
		CWords words;
		CDynamicBitSet reached; // distances to the dash
		reached.Add(0);
		// The set grows while it is walked, from the dash outwards, so a later start replaces a
		// nearer one.
		for (int distance = 0; distance != -1; distance = reached.FindNext(distance + 1)) {
			const int position = dashBegin - distance;
			if (position == structure.GetBegin()) {
				// At distance 0 no word lies between the dash and this border, so it is no start.
				if (distance > 0)
					start = position;
				break;
			}
			for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
				if (segment->IsSeparator()) {
					if (distance > 0)
						start = position;
					break;
				}
				if (!segment->IsWordLike() || hasSpace(*segment))
					continue;
				reached.Add(dashBegin - segment->Begin);
				words.Add(*segment);
			}
		}
		words.AddTo(chain);
		return start;
	}

	void FindHyphenoidEnds(int dashEnd, CChain& chain) const
	{
		CDynamicBitSet reached; // distances from the dash
		reached.Add(0);
		for (int distance = 0; distance != -1; distance = reached.FindNext(distance + 1)) {
			const int position = dashEnd + distance;
			if (position >= structure.GetEnd())
				break;
			// Counted anew at each position, unlike on the left, where all words together add one
			// at most.
			CWords words;
			const CLexicalSegment* punctuator = nullptr;
			for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (segment->IsSeparator()) {
					punctuator = segment;
					break;
				}
				if (!segment->IsWordLike() || hasSpace(*segment))
					continue;
				reached.Add(segment->End - dashEnd);
				words.Add(*segment);
			}
			words.AddTo(chain);
			if (punctuator == nullptr)
				continue;
			if ((punctuator->Punctuators & hyphen) != 0) {
				reached.Add(punctuator->End - dashEnd);
				chain.LastHyphenEnd = punctuator->End;
				// The chain goes on behind this hyphen, so ends found before it would cut it
				// short.
				chain.Ends.clear();
				++chain.PartCount;
			} else if (distance == 0) {
				// A separator right behind the dash: no end is recorded, and so no segment is
				// made.
				break;
			} else {
				chain.Ends.push_back(position);
			}
		}
	}

	// Rows of numbers or of unknown parts are none.
	static bool isHyphenoid(const CChain& chain)
	{
		// "cat-and-dog" has 3 parts and 3 words: 2 * 3 > 3, and with no composites 3 > 0 + 1, so
		// it passes. Of two parts both must have a word, since 2 * 1 > 2 fails. Twelve parts need
		// at least twelve words. At least two more parts than composites are needed too, so 3
		// parts with 2 composites fail.
		constexpr int manyParts = 10;
		return (chain.PartCount <= manyParts || chain.WordCount >= chain.PartCount) && chain.WordCount > 0 &&
		       2 * chain.WordCount > chain.PartCount && chain.PartCount > chain.CompositeCount + 1;
	}

	bool isKnownWord(const CChain& chain, int end) const
	{
		// A chain of two parts is dropped if a word or a number already covers it exactly. A
		// longer one is dropped for a number only, so it gets its segment even beside a word.
		return structure.HasSegmentOfKinds(WordsAndNumbers, chain.Begin, end) &&
		       (chain.PartCount <= 2 || structure.HasSegmentOfKind(TLexicalSegmentKind::Number, chain.Begin, end));
	}

	void addHyphenoid(const CChain& chain, int end) const
	{
		auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::BracketedPhrase, chain.Begin, end);
		segment->Lemma = LexicalClassHyphenoid;
		segment->Lexemes = lexemes;
		segment->BracketedConstructionsCapitalization = {SembraEngine::TC_Normal};
		segment->IsRare = chain.PartCount == 2;
		structure.AddOrFindSegment(std::move(segment));
	}
};

} // namespace

void FindHyphenoids(CLexicalStructure& structure, const CSemanticDictionary& dictionary, CTextRange interval)
{
	CHyphenoidFinder(structure, dictionary).FindHyphenoids(interval);
}

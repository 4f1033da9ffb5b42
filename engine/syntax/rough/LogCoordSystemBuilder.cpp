/*
 * Turns the stretch of a lexical structure between two nodes into numbered positions, the gaps
 * between words, and records for each which punctuators it may hold. The constructor of
 * CLogCoordSystem sizes the node map and runs the builder once, which writes straight into the
 * system. Positions come first, made from separators; bracket arcs are laid over them, and then
 * the collected punctuators are narrowed, marked and grouped and the words counted. Punctuator
 * sets are 32-bit masks with one bit per punctuator number. Later steps read the masks that
 * earlier ones leave behind, so their order matters.
 */
#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "modules/letters/Letters.h"
#include "syntax/rough/LogCoordSystem.h"

#include <bit>

// Fills a new coordinate system.
class CLogCoordSystemBuilder {
public:
	// The range is copied from the system here, so firstNode and lastNode must be set before a
	// builder is made.
	CLogCoordSystemBuilder(CLogCoordSystem& system, const CGenericLexicalStructure& structure,
	                       const CSemanticDictionary& dictionary)
		: system(system),
		  structure(structure),
		  dictionary(dictionary),
		  first(system.firstNode),
		  last(system.lastNode),
		  boundary(GetPunctuatorSet(dictionary.Header().EmptyPunctuator)),
		  hyphen(GetPunctuatorSet(dictionary.Header().HyphenPunctuator)),
		  compositeJoin(GetPunctuatorSet(dictionary.Header().CompositeJoinPunctuator)),
		  sentenceBreak(GetPunctuatorSet(dictionary.Header().SentenceBreakPunctuator))
	{
	}

	// Brackets look up their ends among finished positions. Quotes wait for the brackets, since a
	// quote that a bracket accounts for must not become ignorable. Groups are cut from the
	// punctuators that survive the dropping, so they follow it.
	void Build()
	{
		addPositions();
		AddBracketArcs();
		DropRarePunctuatorsInsideWords();
		MarkIgnorableQuotes();
		countWords();
		BuildPunctuatorGroups();
	}

private:
	CLogCoordSystem& system;
	const CGenericLexicalStructure& structure;
	const CSemanticDictionary& dictionary;
	const int first;
	const int last;
	// Sets of one punctuator.
	const std::uint32_t boundary;
	const std::uint32_t hyphen;
	const std::uint32_t compositeJoin;
	const std::uint32_t sentenceBreak;

	template <class TVisit>
	static void forEachPunctuator(std::uint32_t punctuators, TVisit visit)
	{
		// Each step clears the lowest set bit, so the numbers arrive in ascending order: 0b1010
		// gives 1, then 3.
		for (; punctuators != 0; punctuators &= punctuators - 1)
			visit(std::countr_zero(punctuators));
	}

	// Makes one position per gap, a gap being a node with outgoing arcs plus whatever separators
	// reach from it. With words at 0-4 and 5-9, a blank at 4-5 and last = 9, the positions cover
	// the nodes 0, 4-5 and 9.
	void addPositions()
	{
		// Only an estimate. Growth would invalidate references to positions, so each one is used
		// only until the next AddPosition.
		system.positions.reserve(std::max(8, (last - first) / 5));
		for (int node = first; node < last; ++node) {
			if (structure.GetOutgoing(node).empty())
				continue;
			CLogCoordPosition& position = AddPosition(node);
			readSeparators(position);
			addBoundary(position);
			addOmittedPunctuator(position);
			// The nodes of the gap are mapped already; going on from its end keeps them from
			// opening positions of their own.
			node = position.End;
		}
		// Separators may have carried the previous position up to the last node. Otherwise the end
		// of the stretch gets its own, so that arcs ending there find a position.
		if (system.FindPosition(last) < 0)
			AddPunctuators(AddPosition(last), boundary);
	}

	CLogCoordPosition& AddPosition(int node)
	{
		// The count before the insertion is the index of the new position.
		system.nodePositions[node - first] = system.GetPositionCount();
		return system.positions.emplace_back(node);
	}

	// What one reading of a separator holds.
	void AddPunctuators(CLogCoordPosition& position, std::uint32_t punctuators)
	{
		// Must precede the next line, or every punctuator would count as repeated. With 0b0110
		// present, a further reading 0b0010 marks only 0b0010.
		position.RepeatedPunctuators |= punctuators & position.Punctuators;
		position.Punctuators |= punctuators;
		position.SidePunctuators |= punctuators;
		forEachPunctuator(punctuators, [&](int number) {
			const CPunctuator& punctuator = *dictionary.Punctuators()[number];
			position.SidePunctuators |= punctuator.GetImpliedPunctuators();
			// One ignorable punctuator makes the whole reading ignorable, not just its own bit.
			if (punctuator.IsIgnorable())
				position.IgnorablePunctuators |= punctuators;
		});
		// True for two or more bits: 0b0110 & 0b0101 leaves 0b0100, while 0b0100 & 0b0011 leaves
		// nothing. Only such ambiguous readings are combinations.
		if ((punctuators & (punctuators - 1)) != 0)
			position.Combinations.push_back(punctuators);
		system.allPunctuators |= punctuators;
		system.allLeftPunctuators |= position.SidePunctuators;
		system.allRightPunctuators |= position.SidePunctuators;
	}

	static bool isSeparator(const CGenericLexicalArc* arc) { return PunctuatorSegmentTypes.Contains(arc->Type); }

	// Follows the separators as far as they lead. Those between the same two nodes are one reading.
	void readSeparators(CLogCoordPosition& position)
	{
		std::uint32_t usualPunctuators = 0;
		// The bound moves while the loop runs: extendPosition raises position.End, and so
		// separators that start where another one ended are read too.
		for (int node = position.Begin; node <= position.End && node < last; ++node) {
			const CGenericLexicalStructure::CArcs& arcs = structure.GetOutgoing(node);
			for (auto arc = arcs.begin(); arc != arcs.end(); ++arc) {
				const int end = (*arc)->End;
				const auto isParallel = [end](const CGenericLexicalArc* other) {
					return other->End == end && isSeparator(other);
				};
				// An earlier separator with the same end has already taken this one into its
				// reading; a second pass would count the punctuators as repeated.
				if (end > last || !isSeparator(*arc) || std::any_of(arcs.begin(), arc, isParallel))
					continue;
				extendPosition(position, end);
				std::uint32_t punctuators = 0;
				for (auto parallel = arc; parallel != arcs.end(); ++parallel) {
					if (!isParallel(*parallel))
						continue;
					punctuators |= (*parallel)->Punctuators;
					if (!(*parallel)->IsRare)
						usualPunctuators |= (*parallel)->Punctuators;
				}
				AddPunctuators(position, punctuators);
				if (IsWordInternalAccent(**arc)) {
					position.InWordPunctuators |= punctuators;
					position.BoundPunctuators |= punctuators;
				}
			}
		}
		// Usual punctuators are gathered over the whole gap, so one that is rare in one reading
		// and usual in another is not rare here.
		position.RarePunctuators = position.Punctuators & ~usualPunctuators;
	}

	// Gives the added nodes the index of the newest position, so it works only for the position
	// created last.
	void extendPosition(CLogCoordPosition& position, int end)
	{
		while (position.End < end)
			system.nodePositions[++position.End - first] = system.GetPositionCount() - 1;
	}

	// An apostrophe that joins parts of a word.
	bool IsWordInternalAccent(const CGenericLexicalArc& separator) const
	{
		if (separator.Text.size() != 1 || !LettersSets::Accents.Contains(separator.Text[0]))
			return false;
		const auto& before = structure.GetIncoming(separator.Begin);
		const auto& behind = structure.GetOutgoing(separator.End);
		const auto isPart = [](const CGenericLexicalArc* arc) { return arc->IsCompositePartOnly; };
		// Another separator on either side rules the accent out, and at least one neighbour must
		// be usable only as part of a composite.
		return std::ranges::none_of(before, isSeparator) && std::ranges::none_of(behind, isSeparator) &&
		       (std::ranges::any_of(before, isPart) || std::ranges::any_of(behind, isPart));
	}

	// Where nothing in the text says that a word ends, it ends all the same, or it goes on in its other part.
	void addBoundary(CLogCoordPosition& position)
	{
		if ((position.Punctuators & boundary) != 0) {
			position.IsExplicitBoundary = true;
			return;
		}
		// The first position and one that reaches the last node have no word on one side, so
		// nothing can be joined there.
		const bool isInside = system.GetPositionCount() > 1 && position.End != last;
		const TJoin join = isInside ? findJoin(position) : TJoin::None;
		position.IsCompositeJoin = join == TJoin::Certain;
		// A possible join puts both bits into one reading, so the pair also enters Combinations.
		// Without a join only the boundary is added, with a certain one only the join.
		AddPunctuators(position, (join != TJoin::None ? compositeJoin : 0) | (join != TJoin::Certain ? boundary : 0));
	}

	// The order of the values matters: findJoin takes the maximum, so one certain side outweighs
	// possible ones.
	enum class TJoin { None, Possible, Certain };

	// Certain where one side has nothing but parts of words.
	TJoin findJoin(const CLogCoordPosition& position) const
	{
		TJoin join = TJoin::None;
		for (int node = position.Begin; node <= position.End; ++node) {
			join = std::max({join, judgeParts(structure.GetIncoming(node), &CGenericLexicalArc::LeftCompositePart),
			                 judgeParts(structure.GetOutgoing(node), &CGenericLexicalArc::RightCompositePart)});
		}
		return join;
	}
	static TJoin judgeParts(const CGenericLexicalStructure::CArcs& arcs, bool CGenericLexicalArc::*isPart)
	{
		// Two parts among three arcs make a join possible, three among three make it certain. An
		// empty list gives None, because the zero count is tested first.
		const auto partCount = std::ranges::count(arcs, true, isPart);
		return partCount == 0 ? TJoin::None : partCount == arcs.size() ? TJoin::Certain : TJoin::Possible;
	}

	// Looks only at the node where the gap begins. The omitted comma goes into the sentence break
	// sets, not into Punctuators, and the best quality found is kept.
	void addOmittedPunctuator(CLogCoordPosition& position)
	{
		const auto omitted = structure.OmittedCommas.find(position.Begin);
		if (omitted == structure.OmittedCommas.end())
			return;
		position.SentenceBreakPunctuators |= sentenceBreak;
		system.allSentenceBreakPunctuators |= sentenceBreak;
		position.BreakQuality = std::max(position.BreakQuality, omitted->second);
	}

	// --- Brackets

	template <class TVisit>
	void forEachArc(CLexicalWordTypeSet types, TVisit visit) const
	{
		for (int node = first; node < last; ++node) {
			for (const CGenericLexicalArc* arc : structure.GetOutgoing(node)) {
				if (types.Contains(arc->Type) && arc->End <= last)
					visit(*arc, getPositionOf(arc->Begin), getPositionOf(arc->End));
			}
		}
	}
	int getPositionOf(int node) const
	{
		const int position = system.FindPosition(node);
		// Later code indexes positions with this result, so a node without a position has to stop
		// the analysis here.
		Verify(position >= 0, "a segment begins or ends where no word does");
		return position;
	}

	// An arc counts as used if it lists no construction or at least one that is kept. When all are
	// skipped for a parallel word, it leaves neither capitalization nor hyphens behind.
	void AddBracketArcs()
	{
		system.brackets.SetEnd(system.GetPositionCount() - 1);
		forEachArc({SembraEngine::LWT_BracketedOrUnknown}, [this](const CGenericLexicalArc& arc, int begin, int end) {
			bool isUsed = arc.BracketedConstructions.empty();
			for (const CBracketedConstruction* construction : arc.BracketedConstructions) {
				const bool isIgnorable = isIgnorableBrackets(*construction);
				if (isIgnorable && hasParallelWord(arc))
					continue;
				isUsed = true;
				// An arc whose two ends fall into the same gap spans no word and gets no bracket
				// arc, though it still counts as used.
				if (begin < end)
					AddBracketArc(arc, begin, end, *construction, isIgnorable);
			}
			if (!isUsed)
				return;
			addCapitalization(arc.BracketedConstructionsCapitalization, begin, end);
			if (arc.Lemma == LexicalClassHyphenoid)
				ProcessHyphenoid(begin, end);
		});
	}

	bool isIgnorableBrackets(const CBracketedConstruction& construction) const
	{
		const CLexeme* const lexeme = dictionary.GetLexeme(construction.GetLexeme());
		return lexeme != nullptr && lexeme->HasLemma(LexicalClassIgnorableBrackets);
	}
	bool hasParallelWord(const CGenericLexicalArc& arc) const
	{
		return std::ranges::any_of(structure.GetOutgoing(arc.Begin), [&arc](const CGenericLexicalArc* other) {
			return other->End == arc.End && NormalSegmentTypes.Contains(other->Type);
		});
	}

	void AddBracketArc(const CGenericLexicalArc& arc, int begin, int end, const CBracketedConstruction& construction,
	                   bool isIgnorable)
	{
		auto brackets = std::make_unique<CBracketPunctuators>();
		brackets->Begin = begin;
		brackets->End = end;
		brackets->BeginNode = arc.Begin;
		brackets->InternalBeginNode = arc.InternalBegin;
		brackets->InternalEndNode = arc.InternalEnd;
		brackets->EndNode = arc.End;
		brackets->Construction = &construction;
		brackets->IsIgnorable = isIgnorable;
		system.brackets.AddArc(brackets.get());
		// Ownership is given up only after AddArc has returned; should it throw, the unique_ptr
		// still frees the object.
		brackets.release();

		const std::uint32_t leftAbsorbed = construction.GetLeftAbsorbedPunctuators();
		const std::uint32_t rightAbsorbed = construction.GetRightAbsorbedPunctuators();
		system.allLeftPunctuators |= leftAbsorbed;
		system.allRightPunctuators |= rightAbsorbed;
		// Other brackets only widen the system's left and right sets; ignorable ones also change
		// the positions at their two ends.
		if (!isIgnorable)
			return;
		system.allPunctuators |= leftAbsorbed | rightAbsorbed;
		addIgnorableBracket(system.positions[begin], construction.GetLeftBracket(), leftAbsorbed);
		addIgnorableBracket(system.positions[end], construction.GetRightBracket(), rightAbsorbed);
	}
	void addIgnorableBracket(CLogCoordPosition& position, std::int32_t bracket, std::uint32_t absorbed) const
	{
		position.BracketAbsorbedPunctuators |= absorbed;
		// Bound punctuators count as explained in MarkIgnorableQuotes, so these brackets are not
		// marked there again.
		position.BoundPunctuators |= GetPunctuatorSet(bracket);
		position.BracketPunctuators |= GetPunctuatorSet(bracket) & ~boundary;
	}

	// The least that is asked for counts.
	void addCapitalization(CTextCapitalizations capitalizations, int begin, int end)
	{
		if (capitalizations.IsEmpty() || capitalizations.Contains(SembraEngine::TC_Normal))
			return;
		// The lowest set bit is the least demand. For first capitals only the position before the
		// first word is marked, otherwise each one from begin to end - 1.
		const auto least = static_cast<SembraEngine::TTextCapitalization>(std::countr_zero(capitalizations.Bits()));
		const int wordsEnd = least == SembraEngine::TC_FirstCap ? begin + 1 : end;
		for (int i = begin; i < wordsEnd; ++i)
			system.positions[i].BracketCapitalizations.Add(least);
	}

	// Hyphens hold the parts of "word-by-word" together. One alone may also be read as it is written; of several each
	// is a hyphen and nothing else.
	void ProcessHyphenoid(int begin, int end)
	{
		// Pointers into positions stay valid, because no position is added once addPositions is
		// done.
		CArray<CLogCoordPosition*> joints;
		for (int i = begin + 1; i < end; ++i) {
			if ((system.positions[i].Punctuators & hyphen) != 0)
				joints.push_back(&system.positions[i]);
		}
		for (CLogCoordPosition* joint : joints) {
			// With two hyphens, as in "word-by-word", the earlier readings are cleared, and hyphen
			// and boundary are added in two calls so that they don't form a combination. A single
			// hyphen keeps its readings.
			if (joints.size() > 1) {
				joint->Punctuators = joint->RarePunctuators = 0;
				joint->SidePunctuators = joint->IgnorablePunctuators = 0;
				AddPunctuators(*joint, hyphen);
				AddPunctuators(*joint, boundary);
			}
			joint->BoundPunctuators |= joint->Punctuators;
		}
	}

	// --- The system as a whole

	// Where a word of the dictionary goes on, a rare reading is dropped if the same signs have another one.
	void DropRarePunctuatorsInsideWords()
	{
		forEachArc(DictionaryWordTypes, [this](const CGenericLexicalArc&, int begin, int end) {
			for (int i = begin + 1; i < end; ++i)
				dropRarePunctuators(system.positions[i]);
		});
	}
	// A rare punctuator goes only if its closure over the combinations reaches a usual one;
	// otherwise it stays as the sole reading. With Punctuators 0b0110, rare 0b0100 and both bits
	// combined, 0b0010 remains. The sets of the whole system are not narrowed.
	void dropRarePunctuators(CLogCoordPosition& position) const
	{
		const std::uint32_t usual = position.Punctuators & ~position.RarePunctuators;
		std::uint32_t kept = ~0u;
		forEachPunctuator(position.RarePunctuators, [&](int number) {
			if ((position.CloseOverCombinations(GetPunctuatorSet(number)) & usual) != 0)
				kept &= ~GetPunctuatorSet(number);
		});
		position.RarePunctuators &= kept;
		position.Punctuators &= kept;
		position.IgnorablePunctuators &= kept;
		position.SidePunctuators &= kept;
	}

	// Quotes that belong to no bracket.
	void MarkIgnorableQuotes()
	{
		const std::uint32_t quotes = getIgnorableQuotes();
		const std::uint32_t(&skipped)[3] = dictionary.Header().SkipPunctuators;
		for (int i = 0; i < system.GetPositionCount(); ++i) {
			CLogCoordPosition& position = system.positions[i];
			// Explained are punctuators already ignorable, bound or skipped, and below also the
			// left brackets of arcs that open here and the right brackets of arcs that close here.
			std::uint32_t explained =
				position.IgnorablePunctuators | position.BoundPunctuators | skipped[0] | skipped[1] | skipped[2];
			for (const CBracketPunctuators* arc : system.brackets.GetOutgoing(i))
				explained |= GetPunctuatorSet(arc->Construction->GetLeftBracket());
			for (const CBracketPunctuators* arc : system.brackets.GetIncoming(i))
				explained |= GetPunctuatorSet(arc->Construction->GetRightBracket());
			// Restricting to the punctuators present comes before the closure, so that a sign
			// absent from this gap can't explain others.
			explained = position.CloseOverCombinations(explained & position.Punctuators);
			position.IgnorablePunctuators |= position.Punctuators & ~explained & quotes;
		}
	}
	std::uint32_t getIgnorableQuotes() const
	{
		std::uint32_t quotes = 0;
		for (const CBracketedConstruction* construction : dictionary.BracketedConstructions()) {
			if (construction != nullptr && isIgnorableBrackets(*construction))
				quotes |= GetPunctuatorSet(construction->GetLeftBracket()) |
				          GetPunctuatorSet(construction->GetRightBracket());
		}
		return quotes;
	}

	// A certain join repeats the number before it: plain, plain, join, plain gives 1, 2, 2, 3. The
	// first position is never a join, so numbers start at 1.
	void countWords()
	{
		int ordinal = 0;
		for (CLogCoordPosition& position : system.positions)
			position.Ordinal = position.IsCompositeJoin ? ordinal : ++ordinal;
	}

	void BuildPunctuatorGroups()
	{
		for (CLogCoordPosition& position : system.positions) {
			std::uint32_t rest = position.PunctuatorsWithoutBoundary = position.Punctuators & ~boundary;
			while (rest != 0) {
				// Isolates the lowest bit, 0b0100 from 0b1100, and takes everything tied to it by
				// combinations as one group.
				const std::uint32_t group = position.CloseOverCombinations(rest & (~rest + 1));
				position.Groups.push_back(group);
				rest &= ~group;
			}
		}
	}
};

CLogCoordSystem::CLogCoordSystem(const CGenericLexicalStructure& structure, const CSemanticDictionary& dictionary,
                                 int firstNode, int lastNode)
	: firstNode(firstNode), lastNode(lastNode)
{
	Verify(structure.GetBegin() <= firstNode && firstNode <= lastNode && lastNode <= structure.GetEnd(),
	       "a stretch that the lexical structure does not have");
	// One entry per node, both ends included: nodes 10 to 14 need five. -1 marks a node inside a
	// word, and the builder overwrites it for nodes in gaps.
	nodePositions.assign(lastNode - firstNode + 1, -1);
	CLogCoordSystemBuilder(*this, structure, dictionary).Build();
}

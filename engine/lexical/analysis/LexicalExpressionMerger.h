#pragma once

#include "lexical/analysis/ExpressionParts.h"
#include "lexical/models/DictionaryContext.h"

namespace ExpressionMerging {

// Adds segments for what is written in several and means one thing: "1 000 000", "a+b", "me@cats.example", a telephone
// number, coordinates. They are alternatives to their parts, which go only where the expression is certain. The
// dictionary has the last word: without a lexeme that accepts its text there is no expression.
//
// A merger serves one structure once. It notes where the signs stand that its steps begin at, and a step visits these
// positions only.
class CLexicalExpressionMerger {
public:
	struct CSettings {
		bool AllowsSpacedExpressions = true; // "a + b", "(1, 2, 3)"
		bool FindsListsOfShortNames = true;
	};

	// A log gets the structure after every step.
	CLexicalExpressionMerger(const LexicalAnalyser::CDictionaryContext& context, CLexicalStructure& structure,
	                         CSettings settings, CXmlLog* log = nullptr);

	void Merge();

private:
	// Expressions grow operand by operand, and every stage has its own copy of the text. An endless row would take
	// quadratic time, so it is merged in pieces. Any mail address fits.
	static constexpr int MaxExpressionLength = 256;

	const LexicalAnalyser::CDictionaryContext& context;
	CLexicalStructure& structure;
	const CSettings settings;
	CXmlLog* const log;

	// --- Where steps have something to do

	enum class TClue {
		Number,
		NumberPrefix,
		NumberSeparator,
		Operator,
		Prime,
		FullStop,
		Degree,
		CompositeStart,
		Acronym,
		Address,
		MailSeparator,
		Provisional,
		FirstOpening // one for each of the OpeningSigns
	};
	using CClues = CEnumSet<TClue>;
	// What begins at each position, or did before it was deleted.
	CArray<CClues> clues;
	CClues allClues;
	const CUnicodeSet& numberPrefixes;
	const CUnicodeSet& numberSeparators;

	static TClue openingClue(std::size_t pair) { return TClue(static_cast<std::size_t>(TClue::FirstOpening) + pair); }
	CClues findClues(const CSegment& segment) const;
	CClues findCluesOfSign(const CSegment& segment) const;
	void note(int position, CClues found);
	// A visit may answer the position at which to go on.
	template <class TVisit>
	void scan(CClues wanted, TVisit visit);

	// --- What all steps share

	// Where an expression begins or ends, and whether that is inside of a compound word.
	struct CEdge {
		int Position;
		bool IsInComposite;
	};
	enum class TParts { Keep, Delete };
	static TParts deletePartsIf(bool isCertain) { return isCertain ? TParts::Delete : TParts::Keep; }
	static CEdge beginOf(const CSegment& segment) { return {segment.Begin, segment.RightCompositePart}; }
	static CEdge endOf(const CSegment& segment) { return {segment.End, segment.LeftCompositePart}; }
	CEdge beginAt(int position) const { return {position, AreAllIncomingLeftCompositeParts(position)}; }
	CEdge endAt(int position) const { return {position, AreAllOutgoingRightCompositeParts(position)}; }
	bool AreAllIncomingLeftCompositeParts(int position) const;
	bool AreAllOutgoingRightCompositeParts(int position) const;

	const CSegments& incoming(int position) const { return structure.GetIncoming(position); }
	const CSegments& outgoing(int position) const { return structure.GetOutgoing(position); }
	int skipSpaces(int position) const { return structure.SkipForwardOverKinds(SpaceSegmentKinds, position); }
	int skipSpacesBack(int position) const { return structure.SkipBackwardOverKinds(SpaceSegmentKinds, position); }
	// The space that is all there is on one side of a position, or none.
	static const CSegment* findOnlySpace(const CSegments& segments);
	std::u16string_view getExpandedText(int begin, int end) const;
	bool isNumberWithoutBlanks(CUnicodeString text) const;

	// These answer none when the dictionary refuses the text.
	CLexicalSegmentPtr CreateSegment(std::u16string_view lemma, CEdge begin, CEdge end) const;
	CSegment* addSegment(std::u16string_view lemma, CEdge begin, CEdge end);
	CSegment* AddExpressionSegment(std::u16string_view lemma, CEdge begin, CEdge end, TParts parts = TParts::Keep);
	CSegment* MergeSegments(const CSegment& left, const CSegment& right, std::u16string_view lemma,
	                        TParts parts = TParts::Keep);
	bool findLexemes(CSegment& segment) const;
	void PruneInnerPaths(int begin, int end);
	std::u16string_view ChooseMergedClass(const CSegment& left, const CSegment& right) const;

	// --- Numbers

	void mergePrefixWithNumber();
	void mergeAjucentNumbers();
	int mergeDigitGroups(const CSegment& first);
	const CSegment* findNextDigitGroup(int begin, int end, const CUnicodeString& digits) const;
	void mergeNumbersByPunctuators();
	void mergeNumberByOperators();
	void mergeWordNumberComposites();
	struct CCompositeSearch;
	bool IsCompositeChainPart(const CSegment& segment, std::optional<TKind> previous) const;
	std::optional<int> FindCompositeChainEnd(const CSegment& part, CCompositeSearch& search) const;
	void addComposite(int begin, int end);
	void mergeAdjucentMinus();

	// --- Primes: 5', '98

	struct CSpan {
		int Begin;
		int End;
	};
	void mergeAdjucentPrime();
	const CSegment* MergePrimeWithPrecedingOperand(const CSegment& prime);
	const CSegment* MergePrimeWithFollowingNumber(const CSegment& prime);
	void CommitPrimeRuns(std::span<const CSpan> spans);

	// --- Addresses, telephone numbers, coordinates

	void mergeByDot();
	void MergeByDot(const CSegment& dot);
	bool isInitialBeforeName(const CSegment& left, const CSegment& right) const;
	void mergeEmails();
	void MergeEmails(std::u16string_view separator, TParts parts);
	CSpan includeBrackets(const CSegment& separator) const;
	const CSegment* findLocalPart(int end) const;

	struct CPhoneCode {
		int Begin;
		bool HasPlus = false;
	};
	void mergePhoneNumbers();
	int mergePhoneNumber(const CSegment& body);
	std::optional<CPhoneCode> ExtendPhoneNumberBackward(int begin) const;
	std::optional<CPhoneCode> ExtendPhoneNumberByBracketedCode(int begin) const;
	std::optional<CPhoneCode> findCountryCode(int begin) const;

	struct CCoordinateEnd {
		int Position;
		bool HasMinutes = false;
		bool HasDirection = false;
	};
	void mergeGeoCoords();
	std::optional<int> findDegreesEnd(const CSegment& degrees) const;
	CCoordinateEnd findCoordinateEnd(int degreesEnd) const;
	int skipSeconds(int position) const;
	int findCoordinateBegin(int degreesBegin, bool hasDirection) const;
	bool FollowNumberChain(int& position) const;
	bool hasSignsAt(int position, const CUnicodeSet& signs, int length = 1) const;

	// --- Lists of short names: "AB CD Ef"

	struct CNameList;
	// By the capitals that its items shared, the end of the last row that was no list.
	using CRefusedLists = std::array<int, 4>;
	void processListsOfShortNames();
	bool ProcessListOfShortNames(const CSegment& first, CRefusedLists& refused, int& position);
	std::optional<CUnicodeString> readListSeparator(int position) const;
	bool FindNextListItem(CNameList& list) const;
	bool FindPreviousListItem(CNameList& list) const;
	bool hasListSeparatorAt(const CNameList& list, int position) const;
	void AddAcronymReadings(int begin, int end);

	// --- Operators

	struct COperatorSide;
	void mergeByOperators();
	// Operands that aren't given are looked for. The operator and the operands may be deleted.
	CSegment* MergeAroundOperator(const CSegment& sign, CSegment* givenLeft = nullptr, CSegment* givenRight = nullptr);
	COperatorSide findLeftSide(const CSegment& sign) const;
	COperatorSide findRightSide(const CSegment& sign) const;
	void deleteOperands(CSegment& left, const CSegment& right);

	// --- Brackets

	void mergeListsInBrackets();
	void MergeListsBetween(std::size_t pair);
	const CSegment* findClosingSign(const CSegment& opening, std::size_t pair) const;
	bool isProse(int begin, int end, std::size_t pair) const;
	bool MergeListContent(int from, int to);
	void mergeExpressionAndBrackets();
	bool MergeBracketedWithOperands(int from, int to);
	void expandByBrackets();
	void ExpandOperandByBrackets(const CSegment& operand);
	CSegment* addProvisionalBrackets(const CSegment& operand);
	const CSegment* ExtendBracketedByOperators(CSegment& bracketed);
};

template <class TVisit>
void CLexicalExpressionMerger::scan(CClues wanted, TVisit visit)
{
	if (!allClues.ContainsAny(wanted))
		return;
	const int begin = structure.GetBegin(), end = structure.GetEnd();
	for (int position = begin; position < end; ++position) {
		if (!clues[position - begin].ContainsAny(wanted))
			continue;
		if constexpr (std::is_void_v<decltype(visit(position))>)
			visit(position);
		else
			position = std::max(position, visit(position) - 1);
	}
}

} // namespace ExpressionMerging

using ExpressionMerging::CLexicalExpressionMerger;

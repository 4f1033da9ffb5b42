#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "semantics/structure/SemanticStructure.h"
#include "synthesis/words/BracketedConstructionSynthesizer.h"
#include "synthesis/words/TargetLexicalStructure.h"
#include "synthesis/words/TemplateLexicalSynthesizer.h"
#include "synthesis/words/WordFormSynthesizer.h"

struct CSourceSentenceInfo;

// Writes a synthesized tree down: words in their forms, punctuators, brackets and spaces. It serves one sentence.
//
// The tree is walked in its order, and each word and punctuator becomes a segment. Words get their texts afterwards,
// from right to left, since some depend on the next one. At last neighbouring punctuators are brought together, and
// spaces come where they are wanted.
class CLexicalSynthesizer {
public:
	using TText = CBracketedConstructionSynthesizer::TText;

	// Without a structure there is nothing to write. Omitted nodes have no word.
	CLexicalSynthesizer(const CSemanticStructure* structure, const CConstituentSet& omitted,
	                    const CSourceSentenceInfo& source, const CGrammarValueConvertor& convertor);

	// ---- For phrases: set before the words are written

	TText Text;
	// Punctuators that don't belong at the ends of the result; sets of their numbers.
	std::uint32_t LeadingStripMask = 0;
	std::uint32_t TrailingStripMask = 0;
	// Ways to inflect words that no dictionary has.
	void SetLemmaVariants(const CLemmaVariants& variants) { wordForms.LemmaVariants = &variants; }

	// An earlier translation, whose wording stays where nothing has changed. Set before the words are written, too.
	const CTranslationTemplate* Template = nullptr;

	// False when a word or a bracket had to be forced.
	bool Synthesize();
	std::unique_ptr<CTargetLexicalStructure> TakeResult() { return std::move(result); }
	// Afterwards: the nodes that stand between brackets.
	void GetBracketedConstituents(CArray<const CConstituent*>& nodes) const;

private:
	using CSegment = CTargetLexicalSegment;
	using CSpans = CArray<const CSourceTextSpan*>; // ascending
	using TSide = CSurfaceSlot::TSide;

	// Brackets of the source text that stand around a node or just around its word.
	struct CSourceBrackets {
		CSpans BeforeNode;
		CSpans AfterNode;
		CSpans BeforeWord;
		CSpans AfterWord;
	};
	// The source text between two brackets, or the part of it that one subtree has. An end that lies elsewhere is null.
	struct CBracketedText {
		int Begin;
		int End;
		const CSourceTextSpan* Opening;
		const CSourceTextSpan* Closing;
	};
	struct CSlotPunctuation {
		std::int32_t Left = UndefinedPunctuator;
		std::int32_t Right = UndefinedPunctuator;
		const CSourceTextSpan* LeftSource = nullptr; // how the source text writes them, if it does
		const CSourceTextSpan* RightSource = nullptr;
	};
	enum class TJoining : bool { Free, Joined };
	enum class TNeighbour : bool { Other, OwnWord };
	enum class TPunctuatorPlace { BeforeChild, AfterChild, Standalone };
	// The children on one side of a word. The nearest ones may be written as parts of it.
	struct CSideChildren {
		CShortArray<int, 4> Joined;   // the nearest first
		CShortArray<int, 4> Separate; // in the order of the text
		bool IsOutermostOpen = false; // not all outer children of the last joined one can join
	};
	struct CSeparateChild {
		const CConstituent* Parent;
		int Index;
	};

	const CSemanticStructure* const structure;
	const CConstituentSet& omitted;
	const CSourceSentenceInfo& source;
	const CSemanticDictionary& dictionary;
	const CQualityCalculator& calculator;
	CWordFormSynthesizer wordForms;
	std::unique_ptr<CTargetLexicalStructure> result;
	CBracketedConstructionSynthesizer::CChoices constructions;
	COrderedMap<const CConstituent*, CSourceBrackets> sourceBrackets;
	CArray<SembraEngine::TTextCapitalization> capitalizations; // of the enclosing constructions
	CArray<const CBracketedConstruction*> ignorableBrackets;
	std::optional<CTemplateLexicalSynthesizer> fromTemplate;

	CArray<std::unique_ptr<CSegment>>& segments() { return result->Segments; }
	const CArray<std::unique_ptr<CSegment>>& segments() const { return result->Segments; }
	CTargetPunctuator* punctuatorAt(int index) const
	{
		return dynamic_cast<CTargetPunctuator*>(segments()[index].get());
	}
	CTargetWord* wordAt(int index) const { return dynamic_cast<CTargetWord*>(segments()[index].get()); }
	int segmentCount() const { return static_cast<int>(segments().size()); }
	bool isEmptyPunctuator(std::int32_t punctuator) const;
	const CPunctuator* spacePunctuator() const;

	// ---- The walk: LexicalSynthesizerTree.cpp

	void SynthesizeConstituent(const CConstituent& node);
	void SynthesizeChild(const CConstituent& parent, int index, TNeighbour neighbour);
	bool isWrittenAsBrackets(const CConstituent& node) const;
	void SynthesizeBracketedConstruction(const CConstituent& node);
	void synthesizeInnerChildren(const CConstituent& node);
	void synthesizeChildrenOfParts(std::span<const CSeparateChild> children);
	void writeWord(const CConstituent& node, std::unique_ptr<CTargetWord> word);
	bool IsSkipped(const CConstituent& node) const;
	SembraEngine::TTextCapitalization GetCapitalization(const CConstituent& node) const;
	void SetCapitalization(CTargetWord& word);
	void markJoiningPosition(int position);

	// ---- Words of several parts: LexicalSynthesizerCompounds.cpp

	std::unique_ptr<CTargetWord> createWord(const CConstituent& node) const;
	bool CannotJoin(const CConstituentChild& entry) const;
	bool isBadOn(const CConstituent& node, TSide side) const;
	CSideChildren findJoinedChildren(const CConstituent& node, TSide side) const;
	void addJoinedParts(CTargetWord& word, const CSideChildren& children, TSide side,
	                    CArray<CSeparateChild>& separate) const;
	void addAllParts(CTargetWord& word, const CConstituent& node, TSide side) const;

	// ---- Punctuators: LexicalSynthesizerPunctuators.cpp

	CSlotPunctuation ChooseSlotPunctuators(const CConstituentChild& entry, TJoining joining) const;
	void findSourcePunctuation(const CConstituentChild& entry, CSlotPunctuation& punctuation) const;
	void appendPunctuator(std::int32_t number, TPunctuatorPlace place, const CSourceTextSpan* span = nullptr);
	std::unique_ptr<CTargetPunctuator> makeSourceBracket(const CSourceTextSpan& span, TSide side) const;
	std::unique_ptr<CTargetPunctuator> makeConstructionEnd(const CBracketedConstruction& construction,
	                                                       const CConstituent& node, TSide side) const;
	void appendSourceBrackets(const CSpans& spans, TSide side);

	void AttachSourceBrackets();
	void attachSourceBrackets(const CConstituent& node, const CBracketedText& text);
	void attachAcrossChild(const CConstituentChild& entry, int childBegin, int childEnd, const CBracketedText& text);
	void placeBeforeWord(const CConstituent& node, const CSourceTextSpan* opening);
	void placeBeforeChild(const CConstituent& child, const CSourceTextSpan* opening);
	void placeAfterWord(const CConstituent& node, const CSourceTextSpan* closing);

	// ---- Before and after the walk: LexicalSynthesizer.cpp

	void settleHeads();
	void FinishSegments();
	void finishWord(CTargetWord& word, const CTargetWord* next) const;
	void MarkAbsorbedPunctuators();
	void removeSuppressedPunctuators();
	void removeDoubledFullStops();
	void PlaceSourceSeparator(const CSourceTextSpan& separator);
	std::unique_ptr<CTargetPunctuator> MakeSourcePunctuator(const CSourceTextSpan& span) const;
	void MergeDuplicatePunctuators();
	void stripEnds();
	void InsertSpaces();
};

#pragma once

#include "lexical/graph/LexicalStructure.h"
#include "lexical/models/DictionaryContext.h"

class CUserFrequencyStatistics;

// Proposes the segments of one kind that may begin at a position of the text. The analyser walks the positions and asks
// its models at each, always in the same order: a model sees what the ones before it have added, and what begins
// earlier. It keeps nothing from one position to the next.
class CLexicalModel : public CManaged {
public:
	using CContext = LexicalAnalyser::CDictionaryContext;

	CLexicalModel(TLexicalSegmentKind segmentKind, CPtr<const CContext> context)
		: SegmentKind(segmentKind), Context(std::move(context))
	{
		Verify(bool(Context), "a lexical model needs a dictionary context");
	}
	virtual ~CLexicalModel() = default;
	CLexicalModel(const CLexicalModel&) = delete;
	CLexicalModel& operator=(const CLexicalModel&) = delete;

	// Options, changed between analyses. Each model keeps those that it minds.
	virtual void SetDictionaryFreeMode(int) {} // 1: without a dictionary
	virtual void SetMorphologyFlag(int) {}     // 0 or 1
	virtual void SetSpellingCorrectionsDisabled(bool) {}
	virtual void SetTransliterationEnabled(bool) {}
	virtual void SetUserFrequencyStatistics(const CUserFrequencyStatistics*) {}
	virtual void SetKeepMorphologyGrammarValues(bool) {}

	virtual bool IsApplicable(const CLexicalStructure&, int /* position */) const { return true; }
	// Adds every segment that begins at the position and ends within its free length.
	virtual void AddSegments(int position, CLexicalStructure& structure) = 0;

	const TLexicalSegmentKind SegmentKind;

	std::uint16_t GetLanguage() const { return Context->Language; }
	const CSemanticDictionary* GetDictionary() const { return Context->Dictionary; }
	bool IsWordSeparator(char16_t character) const { return Context->IsWordSeparator(character); }

protected:
	const CPtr<const CContext> Context;

	enum class TRarity { Plain, Rare };
	// A segment whose lexemes follow from its lemma, as those of numbers and punctuation do. Answers what the structure
	// keeps of it; none when the dictionary has no lexeme for it.
	CLexicalSegment* AddSimpleSegment(int begin, int length, std::u16string_view text, std::u16string_view lemma,
	                                  CLexicalStructure& structure, TRarity rarity) const;
};

// The ways of writing that the text may be an example of.
CWordCaseTypes CalculateCapitalizationTypes(std::u16string_view text);

// Answers false, and adds nothing, when no lexeme of the segment can have the value.
bool AddGrammarValueIfItFits(CLexicalSegment& segment, CGrammarValueSet value);
// A segment without grammar values keeps all its lexemes.
void RemoveLexemesThatFitNoGrammarValue(CLexicalSegment& segment);
// Drops the grammar values and the lemmas that came with them.
void ForgetMorphology(CLexicalSegment& segment);

// Letters that were typed or read in the wrong alphabet, "с" for "c", in that of the language; empty when none were.
CUnicodeString CorrectMixedScriptLetters(std::uint16_t language, std::u16string_view text);
bool CorrectMixedScriptLettersInPlace(std::uint16_t language, CUnicodeString& text);

/*
 * Gives the words that correspond in a text and its translation a common number, stored in the
 * variable numbers of both analyses. Each text is converted to the form that the mapper reads,
 * while a map keeps the constituents behind each word. The mapper pairs the words, and the pairs
 * that count carry their number back to those constituents.
 */
#include "services/collocations/VariableAlignment.h"

#include "semantics/alignment/LinearizedSemanticStructureMapper.h"
#include "semantics/alignment/SyntacticToLinearizedStructureConverter.h"
#include "services/collocations/TextAnalysis.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/trees/SyntacticStructure.h"

using namespace LinearizedSemanticStructure;

namespace {

// A text as the mapper wants it, and which of its constituents stand for which word.
class CTextWords {
public:
	explicit CTextWords(CTextAnalysis& analysis) : numbers(analysis.VariableNumbers)
	{
		for (const CCollocationFragment& fragment : analysis.Fragments) {
			// Conversion comes first, since collectConstituents asks the converter for the words
			// that it has made.
			converter.Convert(*fragment.Structure, fragment.Elements);
			for (const CPreciseConstituent* const element : fragment.Elements)
				collectConstituents(*element);
		}
	}

	const CPtr<CFragment>& GetFragment() const { return converter.GetFragment(); }
	void SetNumber(const CWord& word, std::int32_t number)
	{
		// Several constituents may stand for one word, and they get the same number. If a word
		// occurs in a later pair too, the later number replaces the earlier one.
		for (const CPreciseConstituent* const constituent : constituents.ValuesOf(&word))
			numbers[constituent] = number;
	}

private:
	CPreciseConstituentMap<std::int32_t>& numbers;
	CSyntacticToLinearizedStructureConverter converter;
	COrderedMap<const CWord*, const CPreciseConstituent*> constituents;

	// The best filler of each slot speaks for it.
	void collectConstituents(const CPreciseConstituent& constituent)
	{
		if (const CWord* const word = converter.FindWord(constituent))
			constituents.Add(word, &constituent);
		for (const CPreciseChildSlot& slot : constituent.Children)
			collectConstituents(slot.Child());
	}
};

// What only stands for other words, or for the sentence, needs no number.
bool isNumbered(const CWord* word) { return word != nullptr && !word->IsBracketed && !word->IsDerived(); }

void AssignPairNumbers(std::span<const CWordPairRecord> records, CTextWords& ofText, CTextWords& ofTranslation)
{
	std::int32_t number = 0;
	for (const CWordPairRecord& record : records) {
		const CWordPair& pair = *record.Pair;
		// Skipped pairs use up no number. If the second of three records lacks a target, the first
		// gets 0 and the third gets 1.
		if (!isNumbered(pair.Source) || !isNumbered(pair.Target))
			continue;
		ofText.SetNumber(*pair.Source, number);
		ofTranslation.SetNumber(*pair.Target, number);
		++number;
	}
}

} // namespace

void AlignParallelVariables(CTextAnalysis& text, CTextAnalysis& translation)
{
	if (text.Fragments.empty() || translation.Fragments.empty())
		return;
	CTextWords ofText(text);
	CTextWords ofTranslation(translation);
	const CPreciseConstituent& root = *text.Fragments.front().Structure->Root;
	CLinearizedSemanticStructureMapper mapper(root.GetQualityCalculator().Parameters());
	mapper.Map(ofText.GetFragment(), ofTranslation.GetFragment());
	AssignPairNumbers(mapper.GetResult(), ofText, ofTranslation);
}

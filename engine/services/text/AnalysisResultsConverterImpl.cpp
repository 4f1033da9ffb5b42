/*
 * Turns lexical graphs of a document into analysis results whose words come straight from the arcs
 * of the graph. For each graph, Convert builds a structure on a heap of its own, and the exporter
 * walks it unit by unit and appends one sentence for each. Nodes of the graph are offsets in the
 * document, while offsets in a sentence count from the begin of its unit. Each exported arc
 * becomes a core with one constituent, and all of them belong to structure 0. Initialize must come
 * before Convert, since it fetches the dictionary.
 */
#include "base/HeapManager.h"
#include "base/ObjectRegistry.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "results/sentence/GapPunctuators.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "sembra/AnalysisResultsConverter.h"
#include "syntax/rough/LogCoordSystem.h"

using namespace SembraEngine;

namespace {

// Makes a sentence of each unit of a lexical graph: the shortest stretch that no reading of the text leaves or enters
// on its way.
class CLexicalSentenceExporter {
public:
	CLexicalSentenceExporter(const Text::ITextDocument& document, const CSemanticDictionary& dictionary,
	                         const CGenericLexicalStructure& structure)
		: document(document), dictionary(dictionary), structure(structure)
	{
	}

	void ExportStructure(CAnalysisResults& results) const
	{
		for (int position = skipBlanks(structure.GetBegin()); position < structure.GetEnd();) {
			const int end = structure.FindNextCommonNode(position);
			results.push_back(ExportUnit(position, end));
			// Blanks between units belong to no sentence: if a unit ends at 5 and a blank fills 5
			// to 6, the next begins at 6. The loop relies on FindNextCommonNode to return a node
			// beyond the position.
			position = skipBlanks(end);
		}
	}

private:
	const Text::ITextDocument& document;
	const CSemanticDictionary& dictionary;
	const CGenericLexicalStructure& structure;

	int skipBlanks(int position) const
	{
		while (position < structure.GetEnd()) {
			const auto& arcs = structure.GetOutgoing(position);
			// If a single spacing arc leaves a node that all readings pass, they all pass its end,
			// too. With a second arc a word may begin here, so the unit must start at this node.
			if (arcs.size() != 1 || !SpacingSegmentTypes.Contains(arcs[0]->Type))
				break;
			position = arcs[0]->End;
		}
		return position;
	}

	AnalysisResultItem ExportUnit(int begin, int end) const
	{
		const CLogCoordSystem positions(structure, dictionary, begin, end);
		Verify(positions.FindPosition(begin) >= 0 && positions.FindPosition(end) >= 0,
		       "a sentence begins and ends between words");

		// The sentence lives on in the results after the heap that Convert sets up for the graph
		// is gone, so it is made under the default manager.
		const CMemoryManagerSwitcher defaultManager;
		const CPtr<Text::ITextPosition> beginPosition = document.GetPosition(begin);
		const CUnicodeString text = document.GetPlainText(*beginPosition, *document.GetPosition(end));
		// Offsets of words are used to cut pieces out of this text, so it must have one character
		// for each step from begin to end.
		Verify(text.Length() == end - begin, "the graph is longer than its document");
		const auto sentence = MakeObject<CSemanticSentenceImpl>();
		sentence->InitWithLogCoords(structure.Language, text, collectGaps(positions));
		// The only structure, number 0, which every constituent joins in addWord.
		sentence->AddStructureInfo(0, 0, true);
		// Readings that overlap or compete all become words; nothing here chooses among them.
		for (int node = begin; node < end; ++node) {
			for (const CGenericLexicalArc* const arc : structure.GetOutgoing(node)) {
				if (arc->End <= end && isExported(*arc))
					addWord(*sentence, *arc, positions);
			}
		}
		sentence->AssignConstituentIds();
		return {sentence, beginPosition, {}};
	}

	CArray<CSemanticLogCoord> collectGaps(const CLogCoordSystem& positions) const
	{
		CArray<CSemanticLogCoord> gaps(positions.GetPositionCount());
		for (int i = 0; i < positions.GetPositionCount(); ++i) {
			const CLogCoordPosition& position = positions.GetPosition(i);
			// With a first node of 120, a gap from 125 to 126 becomes 5 to 6, which fits the text
			// of the sentence.
			gaps[i].Begin = position.Begin - positions.GetFirstNode();
			gaps[i].End = position.End - positions.GetFirstNode();
			gaps[i].IsComposite = position.IsCompositeJoin;
			AddPunctuators<CGenericLexicalArc>(gaps[i], structure, position.Begin, position.End,
			                                   [](const CGenericLexicalArc& arc) { return arc.Type; });
		}
		return gaps;
	}

	static bool isExported(const CGenericLexicalArc& arc)
	{
		// The lemma lets in proper names whose type is not among the normal ones; an arc for the
		// main sentence stays out whatever its type.
		return !arc.IsMainSentence &&
		       (NormalSegmentTypes.Contains(arc.Type) || arc.Lemma == LexicalClassUnbracketedProperName);
	}

	void addWord(CSemanticSentenceImpl& sentence, const CGenericLexicalArc& arc, const CLogCoordSystem& positions) const
	{
		const bool isBracketed = arc.Type == LWT_BracketedOrUnknown;
		CSemanticCoreImpl& core = sentence.CreateCore();
		// Must come before setText, which cuts the written word out of the sentence by the Begin
		// and End of the core, and before the constituent, which copies its places.
		core.SetMainProperties({.Begin = arc.Begin - positions.GetFirstNode(),
		                        .End = arc.End - positions.GetFirstNode(),
		                        .LogBegin = positions.FindPosition(arc.Begin),
		                        .LogEnd = positions.FindPosition(arc.End),
		                        .IsBracketed = isBracketed,
		                        .IsRareForm = arc.IsRare,
		                        .LexicalSegmentType = arc.Type});
		if (isBracketed) {
			CDynamicBitSet constructions;
			for (const CBracketedConstruction* const construction : arc.BracketedConstructions)
				constructions.Add(construction->GetNumber());
			core.SetBracketedConstructions(constructions);
		}
		setMeanings(core, arc);
		setText(core, arc);
		if (!arc.GrammarValueSets.empty())
			core.SetGrammemes(arc.GetGrammarValuesUnion());

		CSemanticConstituentImpl& constituent = sentence.CreateConstituent();
		constituent.Core = &core;
		constituent.Begin = core.Begin;
		constituent.End = core.End;
		constituent.LogBegin = core.LogBegin;
		constituent.LogEnd = core.LogEnd;
		constituent.StructureNumbers.Add(0);
	}

	void setMeanings(CSemanticCoreImpl& core, const CGenericLexicalArc& arc) const
	{
		CArray<std::int32_t> lexemes, classes;
		for (const CLexeme* const lexeme : arc.Lexemes) {
			lexemes.push_back(lexeme->GetNumber());
			// A class that two lexemes share is listed twice; they are not merged here.
			std::ranges::copy(lexeme->GetLexicalVariants(), std::back_inserter(classes));
		}
		core.SetLexemesAndClasses(dictionary, lexemes, classes);
	}

	static void setText(CSemanticCoreImpl& core, const CGenericLexicalArc& arc)
	{
		core.MorphoLemma = std::u16string_view(arc.MorphoLemma);
		const std::u16string_view written = core.GetSentence().GetText().substr(core.Begin, core.End - core.Begin);
		// A text is kept only where it tells more than the sentence does. For a written "teh" with
		// the arc text "the", marked as misspelled, Text becomes "the" and counts as corrected; an
		// arc that repeats the written word correctly, or has no text, leaves both fields alone.
		if (arc.Text.empty() || (!arc.IsSpelledIncorrectly && arc.Text == written))
			return;
		core.Text = std::u16string_view(arc.Text);
		core.IsTextCorrected = arc.IsSpelledIncorrectly;
	}
};

class CAnalysisResultsConverter final : public Deprecated::IAnalysisResultsConverter {
public:
	void Initialize(std::uint16_t language) override { dictionary = GetSemanticDictionary(language); }

	CAnalysisResults Convert(const Text::ITextDocument& document, std::span<const CPtr<ILexicalGLD>> graphs) override
	{
		CAnalysisResults results;
		for (const CPtr<ILexicalGLD>& graph : graphs) {
			// Declared first and so destroyed last, after the structure and the switcher that use
			// it.
			CHeapManager heap;
			const CMemoryManagerSwitcher graphHeap(&heap);
			CGenericLexicalStructure structure(*graph, dictionary.Get());
			CLexicalSentenceExporter(document, dictionary.Get(), structure).ExportStructure(results);
			structure.LeaveNodesAndArcsToHeap();
		}
		return results;
	}

private:
	CSemanticDictionaryPtr dictionary;
};

const CClassRegistration<CAnalysisResultsConverter> converterRegistration(u"Sembra.AnalysisResultsConverter");

} // namespace

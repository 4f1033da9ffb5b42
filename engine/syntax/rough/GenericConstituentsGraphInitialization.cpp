// How an empty rough graph gets its positions, models and constituents.

#include "context/EngineContext.h"
#include "dictionary/forms/Punctuator.h"
#include "foundation/Constants.h"
#include "syntax/ellipsis/RoughEllipsisProcessor.h"
#include "syntax/rough/BracketCompatibility.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/SentenceCandidates.h"
#include "syntax/trees/TextMarkupChecker.h"

// --- Constituents for the arcs

static bool isPlainDictionaryWord(const CGenericLexicalArc& arc)
{
	// A corrected spelling or a part of a composite does not count, so such arcs never fall back
	// on the lexemes for unknown words.
	return DictionaryWordTypes.Contains(arc.Type) && arc.SpellingCorrectionCost == CQuality() &&
	       !arc.LeftCompositePart && !arc.RightCompositePart;
}

static CArray<const CLexeme*> findLexemesOfUnknownWord(const CSemanticDictionary& dictionary,
                                                       const CGenericLexicalArc& arc)
{
	constexpr CWordCaseTypes ofNames = {Morphology::WCT_Proper, Morphology::WCT_Upper,
	                                    Morphology::WCT_ProperAndOccasionalProper};
	CArray<const CLexeme*> lexemes;
	// Spellings that suit a name try the name pattern first; the word pattern serves the others,
	// and also names for which the first search found nothing. The result may still be empty.
	if (!(arc.ClassifyingCaseTypes & ofNames).IsEmpty())
		dictionary.FindLexemePatternMatch(u"#UnknownName", arc.Text, lexemes);
	if (lexemes.empty())
		dictionary.FindLexemePatternMatch(u"#UnknownWord", arc.Text, lexemes);
	return lexemes;
}

namespace {

// Goes through a stretch from left to right, so that constituents are numbered by their begins. Of those with one
// begin, sentences come first, then other phrases in brackets, then words.
class CConstituentSweep {
public:
	CConstituentSweep(CGenericConstituentsGraph& graph, const CSentenceCandidates& candidates)
		: graph(graph), candidates(candidates)
	{
	}

	void BuildConstituents()
	{
		const CSentenceCandidates::CArcs clippedSentences = candidates.ClipSentences(graph);
		// The spans only view their arrays and shrink from the front as phrases are taken, so the
		// clipped sentences need a local owner that outlives the loop.
		CArcSpan clipped = clippedSentences;
		CArcSpan sentences = candidates.Sentences;
		CArcSpan brackets = candidates.InnerBrackets;
		for (int node = graph.BeginPosition; node < graph.EndPosition; ++node) {
			takePhrasesUpTo(node, clipped, TMarkup::Ignore);
			takePhrasesUpTo(node, sentences, TMarkup::Check);
			takePhrasesUpTo(node, brackets, TMarkup::Check);
			takeWordsAt(node);
		}
		Verify(clipped.empty() && sentences.empty() && brackets.empty(), "a phrase begins behind its stretch");
	}

private:
	using CArcSpan = std::span<const CGenericLexicalArc* const>;
	enum class TMarkup { Ignore, Check };

	CGenericConstituentsGraph& graph;
	const CSentenceCandidates& candidates;
	const CTextMarkupChecker markupChecker{GetCurrentEngineContext().TextMarkup()};
	// Kept for their memory.
	CSentenceCandidates::CArcs group;
	CGenericConstituentsGraph::CModels models;

	void takePhrasesUpTo(int node, CArcSpan& phrases, TMarkup markup)
	{
		// Phrases must be sorted by their begins, as the loop stops at the first that begins
		// later. The test is not for equality: with a stretch from node 10, a sentence from node 4
		// is taken at 10 and then dropped for want of a position, instead of blocking those behind
		// it.
		for (; !phrases.empty() && phrases.front()->Begin <= node; phrases = phrases.subspan(1))
			CreateConstituentsForSegments(phrases.first(1), markup);
	}

	void takeWordsAt(int node)
	{
		const CGenericLexicalStructure::CArcs& arcs = graph.GenericLexicalStructure.GetOutgoing(node);
		// Indexes of arcs that an earlier group has taken. If arc 0 can share a model with arc 2
		// but not with 1 or 3, the first group is 0 and 2, and arc 2 is skipped when its turn
		// comes. Arcs are compared with the first of the group only.
		CDynamicBitSet grouped;
		for (int i = 0; i < arcs.size(); ++i) {
			const CGenericLexicalArc& word = *arcs[i];
			if (grouped.Contains(i) || !isWordOfSentence(word))
				continue;
			group.assign(1, &word);
			for (int later = i + 1; later < arcs.size(); ++later) {
				if (!grouped.Contains(later) && CanArcsShareModel(word, *arcs[later])) {
					grouped.Add(later);
					group.push_back(arcs[later]);
				}
			}
			CreateConstituentsForSegments(group, TMarkup::Check);
		}
	}

	bool isWordOfSentence(const CGenericLexicalArc& arc) const
	{
		// Phrases in brackets are left out because the sweep takes them from the candidates.
		return !PunctuatorSegmentTypes.Contains(arc.Type) && arc.Type != SembraEngine::LWT_BracketedOrUnknown &&
		       arc.End <= graph.EndPosition && candidates.Enclose(arc);
	}

	// A sentence that reaches beyond the stretch has no positions: only its clipped copy gets constituents.
	void CreateConstituentsForSegments(CArcSpan arcs, TMarkup markup)
	{
		const CGenericLexicalArc& best = *arcs.front();
		const int begin = graph.LogCoords->FindPosition(best.Begin);
		const int end = graph.LogCoords->FindPosition(best.End);
		// Nothing is made for an arc with an end that has no position, or with both ends at the
		// same one, which would leave an empty core.
		if (begin < 0 || end < 0 || begin == end || (markup == TMarkup::Check && !markupChecker.CheckSegment(best)))
			return;

		graph.CreateModelsForArcs(arcs, {}, models);
		// A plain word for which no model could be made gets a second try, with the lexemes of an
		// unknown word in place of its own.
		if (models.empty() && isPlainDictionaryWord(best)) {
			if (const auto lexemes = findLexemesOfUnknownWord(graph.Dictionary, best); !lexemes.empty())
				graph.CreateModelsForArcs(arcs, lexemes, models);
		}
		// One constituent for each model; they are initialised later, in IndexConstituents, once
		// those with impossible models are gone.
		for (CGenericModel* const model : models)
			graph.AddConstituent(*model);
	}
};

} // namespace

// --- Models: each round narrows them by what the round before has left of the other words

static void runStepOfTextModels(CGenericConstituentsGraph& graph, void (CGenericModel::*step)())
{
	for (CGenericModel* const model : graph.Models) {
		model->BeingProcessed = true;
		(model->*step)();
		model->BeingProcessed = false;
	}
	// Once for the whole round and not after each model, since the summaries unite what all the
	// models have.
	graph.RecollectGrammarValues();
}

static void addModelsOfOmittedWords(CGenericConstituentsGraph& graph)
{
	const auto countWords = [&] { return graph.Models.size() + graph.ExtraModels.size(); };
	const std::size_t wordsInText = countWords();
	graph.EllipsisProcessor->PrepareEllipsisModels();
	// PrepareEllipsisModels may lengthen either list; recollection is spared if it did not. It
	// comes before the required filling, which then finds summaries that include the restored
	// words.
	if (countWords() != wordsInText)
		graph.RecollectGrammarValues();
	graph.CreateRequiredFillingModels();
}

static void findCollocationsOfSentence(CGenericConstituentsGraph& graph)
{
	graph.RuleNodeSet.clear();
	for (const CGenericConstituentsGraph::CModels* const models : graph.GetModelLists()) {
		for (CGenericModel* const model : *models)
			model->CollectCollocationRoots();
	}
	// Not before all are done: the models of a family share their roots.
	for (const CGenericConstituentsGraph::CModels* const models : graph.GetModelLists())
		graph.CollectRuleNodes(*models);
}

static void FinishModels(CGenericConstituentsGraph& graph)
{
	// The order matters: omitted words are added before the text models are narrowed, rules and
	// slots are worked out after that, and collocations and child slots wait until the last round
	// over the models is done.
	if (graph.NeedsFullAnalysis())
		addModelsOfOmittedWords(graph);
	runStepOfTextModels(graph, &CGenericModel::ExpandParadigm);
	constexpr int positionsOfShortSentence = 4;
	// Five positions or more get this extra round; four or fewer go straight on.
	if (graph.GetPositionCount() > positionsOfShortSentence)
		runStepOfTextModels(graph, &CGenericModel::Refresh);

	graph.RestrictConjunctionRules();
	graph.CalculateSlotRuleSets(CGenericConstituentsGraph::TActiveSlots::Keep);
	// No recollection follows this loop itself; the round over the text models below ends with one
	// that takes in these changes too.
	for (CGenericModel* const model : std::views::reverse(graph.ExtraModels)) {
		model->ApplyEllipsisRestrictions();
		model->Refresh();
	}
	runStepOfTextModels(graph, &CGenericModel::Refresh);
	graph.RestrictConjunctionRules();

	findCollocationsOfSentence(graph);
	for (CGenericModel* const model : graph.Models)
		model->BuildChildSlots();
	graph.IndexRuleNodes();
}

// --- Constituents over the finished models

static bool isProperPartOfHyphenoid(const CGenericConstituent& part, const CGenericConstituent& hyphenoid)
{
	// For a hyphenoid over 3 to 6, words over 3 to 4 or 5 to 6 are parts; one over 3 to 6 is not,
	// nor is another hyphenoid.
	return !part.IsHyphenoid && part.CoreBegin >= hyphenoid.CoreBegin && part.CoreEnd <= hyphenoid.CoreEnd &&
	       (part.CoreBegin != hyphenoid.CoreBegin || part.CoreEnd != hyphenoid.CoreEnd);
}

static void AddHyphenoidCopies(CGenericConstituentsGraph& graph)
{
	// The count is taken before the list grows, so copies are not copied in turn. A part that lies
	// in two hyphenoids gets a copy for each.
	const int originalCount = graph.ConstituentCount();
	for (int hyphenoidId = 0; hyphenoidId < originalCount; ++hyphenoidId) {
		const CGenericConstituent& hyphenoid = graph.GetConstituent(hyphenoidId);
		if (!hyphenoid.IsHyphenoid)
			continue;
		for (int partId = 0; partId < originalCount; ++partId) {
			const CGenericConstituent& part = graph.GetConstituent(partId);
			if (!isProperPartOfHyphenoid(part, hyphenoid))
				continue;
			// The copy takes the next free id: with 10 constituents it gets 10, which is its index
			// once it is appended.
			auto* const copy = new CGenericConstituent(*part.Model, graph, graph.ConstituentCount());
			copy->HyphenoidId = hyphenoidId;
			copy->HyphenoidGrammemes = GetPunctuatorSet(graph.Dictionary.Header().HyphenPunctuator);
			copy->Initialize(copy->Id);
			graph.Constituents.push_back(copy);
			graph.HasHyphenoidCopies = true;
		}
	}
}

static void LinkNeighbours(CGenericConstituentsGraph& graph)
{
	struct CMeeting {
		CShortArray<CGenericConstituent*, 4> Ending;
		CShortArray<CGenericConstituent*, 4> Beginning;
	};
	// Ends and begins are gathered by position, then those that meet are linked: a word that ends
	// at 4 gets as right neighbours the constituents that begin at 4.
	CArray<CMeeting> meetings(graph.GetPositionCount());
	for (CGenericConstituent* const constituent : graph.Constituents) {
		meetings[constituent->ExtendedBegin].Beginning.push_back(constituent);
		meetings[constituent->ExtendedEnd].Ending.push_back(constituent);
		// Brackets have neighbours on their inner sides too.
		if (constituent->IsBracketed()) {
			meetings[constituent->LeftLimit].Beginning.push_back(constituent);
			meetings[constituent->RightLimit].Ending.push_back(constituent);
		}
	}
	for (const CMeeting& meeting : meetings) {
		for (CGenericConstituent* const left : meeting.Ending) {
			for (const CGenericConstituent* const right : meeting.Beginning) {
				// Brackets are entered at two begins and two ends, so one constituent may be in
				// both lists of a position.
				if (left != right)
					left->AddRightNeighbour(right->Id);
			}
		}
	}
}

static void IndexConstituents(CGenericConstituentsGraph& graph)
{
	// Must come first: ids are indexes into this list, and the copies, the neighbours and the
	// capitalisation below rely on them.
	std::erase_if(graph.Constituents, [](const CGenericConstituent* word) { return word->Model->IsImpossible(); });
	for (int id = 0; id < graph.ConstituentCount(); ++id)
		graph.GetConstituent(id).Initialize(id);
	AddHyphenoidCopies(graph);
	LinkNeighbours(graph);
	graph.ComputeCapitalizationClasses(CGenericConstituentsGraph::TEnclosure::ByPosition);
	for (CGenericConstituent* const constituent : graph.Constituents)
		constituent->ApplySlots();
}

void CGenericConstituentsGraph::ComputeCapitalizationClasses(TEnclosure enclosure)
{
	using enum SembraEngine::TTextCapitalization;
	// Indexed by id. A word inside several pairs of brackets collects a capitalisation from each.
	CArray<CTextCapitalizations> places(Constituents.size());
	for (const CGenericConstituent* const brackets : Constituents) {
		if (!brackets->IsBracketed() || !brackets->IsAlive())
			continue;
		const SembraEngine::TTextCapitalization capitals = GetBracketCapitalization(*brackets);
		// Sentences are judged by position in both modes.
		const bool goesByDescendants = enclosure == TEnclosure::ByDescendants && !brackets->IsSentence;
		for (const CGenericConstituent* const word : Constituents) {
			if (!word->HasCore() || word->IsBracketed())
				continue;
			// A first capital is expected only of a word that begins where the brackets do: in a
			// sentence with TC_FirstCap the opening word gets that and the others TC_Normal, while
			// other kinds pass to the enclosed words unchanged.
			if (goesByDescendants ? brackets->Descendants.Contains(word->Id)
			                      : CheckBracketedParentCompatibility(*brackets, *word))
				places[word->Id].Add(capitals == TC_FirstCap && !BeginInSameWord(*brackets, *word) ? TC_Normal
				                                                                                   : capitals);
		}
	}
	for (CGenericConstituent* const constituent : Constituents) {
		// Constituents that are dead or have no core keep the row they had.
		if (constituent->HasCore() && constituent->IsAlive())
			constituent->ParadigmRow = ClassifyCapitalizationMatch(*constituent->Model, places[constituent->Id]);
	}
}

// --- All of it

void CGenericConstituentsGraph::Initialize(CRoughAnalysisDispatcher& dispatcher,
                                           CRoughEllipsisProcessor& ellipsisProcessor, std::optional<int> startPosition)
{
	Dispatcher = &dispatcher;
	EllipsisProcessor = &ellipsisProcessor;
	// Comes before the sweep and the models, since position counts and lookups go through it.
	LogCoords = new CLogCoordSystem(GenericLexicalStructure, Dictionary, BeginPosition, EndPosition);
	// Extents and distances are kept in 16 bits.
	if (GetPositionCount() >= CGenericConstituent::UnreachableDistance)
		GenerateCheck(ERR_SEMBRA_ANALYSED_FRAGMENT_TOO_LARGE);

	const CSentenceCandidates candidates(*this, startPosition);
	SeedGrammarValueSummaries(candidates.Sentences, candidates.InnerBrackets);
	RestrictConjunctionRules();
	// Without a sentence no constituents are made here, and the steps below still run.
	if (!candidates.Sentences.empty())
		CConstituentSweep(*this, candidates).BuildConstituents();
	// Replaces the seeded summaries by what the models really have, so that the rules can be
	// narrowed once more.
	RecollectGrammarValues();
	RestrictConjunctionRules();
	FinishModels(*this);
	IndexConstituents(*this);
	MarkEnumerations();
}

// Rates the constituents of a rough graph by the n-gram model of their language. Every word is an arc between two
// segments for each token that it may be, and so is every punctuator. A word is as good as the best path through it,
// against the best of all; a sentence as good as the best division of the text that has it.

#include "context/EngineContext.h"
#include "dictionary/forms/Punctuator.h"
#include "lexical/graph/LexicalNGrammCalculator.h"
#include "lexical/graph/NGrammGraph.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/NGrammSegments.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

// Works on one graph for a single evaluation. Readings are gathered first, then sorted and entered
// as arcs, and after the search the qualities are written back into the constituents.
class CGenericGraphEvaluator {
public:
	explicit CGenericGraphEvaluator(const CGenericConstituentsGraph& graph)
		: graph(graph),
		  coords(*graph.LogCoords),
		  calculator(graph.QualityCalculator),
		  markup(GetCurrentEngineContext().TextMarkup()),
		  tokens(GetCurrentEngineContext().GetGrammarValueConvertor(graph.Dictionary.GetLanguage())),
		  vocabulary(tokens.Vocabulary()),
		  joinPunctuator(graph.Dictionary.Header().CompositeJoinPunctuator),
		  segments(graph),
		  paths(vocabulary, joinPunctuator, calculator.Switches())
	{
	}

	void Evaluate()
	{
		BuildArcs();
		const bool hasPath = paths.FindBestPaths(segments.Count());
		if (hasPath)
			CollectResults();
		// A sole sentence has no rival division, so it is accepted even if no path was found. With
		// several sentences and no path, their qualities are left as they were.
		if (sentences.size() <= 1)
			acceptSentences();
		else if (hasPath)
			SentencePass();
	}

private:
	// One for each token that a word may be; words that n-grams can't tell apart come to share an arc.
	struct CSegmentData {
		CNGrammArc Arc;
		// Null for punctuators, blanks and sentence ends, which take part in paths but get no
		// rating of their own.
		CGenericConstituent* Word = nullptr;
		// Unset until BuildArcs has sorted the readings and entered them in the graph of paths.
		int ArcNumber = -1;
	};
	struct CSentenceData {
		CGenericConstituent* Constituent;
		CQuality ForwardValue = ImpossibleQuality; // of the best division up to its end
	};
	struct CKeyQuality {
		std::int32_t Key;
		CQuality Quality;
	};
	using CKeyQualities = CShortArray<CKeyQuality, 16>;

	// The order of these fields matters, as they are initialised in it: vocabulary is taken from
	// tokens, and paths needs calculator, vocabulary and joinPunctuator.
	const CGenericConstituentsGraph& graph;
	const CLogCoordSystem& coords;
	const CQualityCalculator& calculator;
	const CTextMarkupChecker markup;
	const CLexicalNGrammCalculator tokens;
	const CNGramVocabulary* const vocabulary; // may be missing
	const int joinPunctuator;
	const CNGrammSegments segments;
	CNGrammGraph paths;
	CArray<CSegmentData> readings;
	CDynamicBitSet wordArcs;
	CArray<CSentenceData> sentences;

	// --- Arcs

	void BuildArcs()
	{
		readings.reserve(2 * graph.Constituents.size());
		for (CGenericConstituent* constituent : graph.Constituents) {
			if (!CNGrammSegments::IsRated(*constituent))
				continue;
			if (!constituent->IsBracketed())
				addWord(*constituent);
			else if (constituent->IsSentence)
				addSentence(*constituent);
		}
		for (int position = 0; position < coords.GetPositionCount(); ++position)
			addGap(coords.GetPosition(position));

		// The sort must be stable: the readings of a word begin at the same segment and were added
		// together, so they stay neighbours, which CollectResults relies on.
		std::ranges::stable_sort(readings, {}, [](const CSegmentData& reading) { return reading.Arc.InitialCoord; });
		for (CSegmentData& reading : readings) {
			// Readings with equal arcs get one number, so each of their words is rated from the
			// same arc, and it counts once among the word arcs.
			const int equalArc = paths.FindEqualArc(reading.Arc);
			reading.ArcNumber = equalArc >= 0 ? equalArc : paths.AddArc(reading.Arc);
			if (reading.Word != nullptr)
				wordArcs.Add(reading.ArcNumber);
		}
	}

	CNGrammArc arcOver(const CGenericLexicalArc& text) const
	{
		return {.InitialCoord = segments.GetAfter(text.Begin), .FinalCoord = segments.GetBefore(text.End)};
	}
	CNGrammArc arcAt(int sentenceEnd) const
	{
		// This arc crosses the node itself, from the segment before it to the one after it, while
		// arcOver spans the text between two nodes.
		return {.InitialCoord = segments.GetBefore(sentenceEnd), .FinalCoord = segments.GetAfter(sentenceEnd)};
	}

	void addWord(CGenericConstituent& word)
	{
		const CGenericModel& model = *word.Model;
		// Without lexemes there is no token to look up, so the word gets no arc and this
		// evaluation leaves its qualities alone.
		if (model.Lexemes.empty())
			return;
		CQuality quality = rateFormAndSpelling(model);
		if (word.GetFirstArc().IsCompositeFallback)
			quality += calculator.Parameters().EmergencyLexicalModelPenalty;
		if (markup.HasPreferredLexicalClass(word, word.LexicalClasses))
			quality += calculator.CalculatePreferredLexicalVariantQuality(model.Lexemes);
		if (word.IsRightCompositePart())
			quality += ratePunctuator(joinPunctuator);

		CNGrammArc arc = arcOver(word.GetFirstArc());
		arc.HasKey = true;
		arc.IsRightCompositePart = word.IsRightCompositePart();
		// What was summed up so far holds for the word as a whole and is shared by its tokens.
		// With −3 for the word and tokens at −1 and −4, the arcs carry −4 and −7.
		for (const CKeyQuality& token : findTokens(word)) {
			arc.Key = token.Key;
			arc.ProperQuality = quality + token.Quality;
			readings.push_back({arc, &word});
		}
	}

	// Each with the best lexeme that it may stand for.
	CKeyQualities findTokens(const CGenericConstituent& word) const
	{
		const CGenericModel& model = *word.Model;
		const CGenericLexicalArc& text = word.GetFirstArc();
		const CLexicalNGrammCalculator::CCore core = {word.GrammarValue, *model.Paradigm, model.Family->HasClassFlag100,
		                                              text.ClassifyingCaseTypes};
		// The qualities are filled in on first use and run parallel to the lexemes, so one index
		// serves both below.
		if (model.LexemeQualities.empty())
			model.CalculateLexicalVariantQualities();

		CKeyQualities found;
		for (int i = 0; i < model.LexemeQualities.size(); ++i) {
			const CLexeme& lexeme = *model.Lexemes[i];
			const CQuality quality =
				model.LexemeQualities[i] + calculator.LexicalBase().CalculateCapitalizationQuality(
											   lexeme, nullptr, text.CaseTypes, text.ClassifyingCaseTypes,
											   GetCapitalizationContext(word.ParadigmRow));
			CNGrammKeys keys;
			// A lexeme without keys stands as the unknown token, so that the word still has an arc
			// and paths can go through it.
			if (!tokens.AddParadigmKeys(keys, core, lexeme))
				keys.Add(CNGramModel::UnknownToken);
			for (const std::int32_t key : keys) {
				// If two lexemes lead to the same key with −5 and −2, the key is kept once, with
				// −2.
				if (CKeyQuality* const known = std::ranges::find(found, key, &CKeyQuality::Key); known != found.end())
					known->Quality = std::max(known->Quality, quality);
				else
					found.push_back({key, quality});
			}
		}
		return found;
	}

	CQuality rateFormAndSpelling(const CGenericModel& model) const
	{
		// Rarity is judged by the first arc alone, so the model must have at least one.
		const CQuality form = model.Arcs[0]->IsRare ? calculator.Parameters().RareMorphologicalFormPenalty : CQuality();
		CQuality correction = ImpossibleQuality;
		for (const CGenericLexicalArc* arc : model.Arcs) {
			// One arc that is spelled correctly, or corrected at no cost, frees the model from any
			// correction penalty. Otherwise the cheapest correction counts: of −4 and −9 it is −4.
			if (!arc->IsSpelledIncorrectly || arc->SpellingCorrectionCost == CQuality())
				return form;
			correction = std::max(
				correction, calculator.LexicalBase().CalculateSpellingCorrectionQuality(arc->SpellingCorrectionCost));
		}
		return form + correction;
	}

	CQuality ratePunctuator(int punctuator) const
	{
		return vocabulary != nullptr ? calculator.Switches().Weigh(vocabulary->GetPunctuatorQuality(punctuator))
		                             : CQuality();
	}

	void addSentence(CGenericConstituent& sentence)
	{
		const CGenericLexicalArc& text = sentence.GetFirstArc();
		CNGrammArc border = arcAt(text.End);
		// The key also tells a real sentence end from the keyless arc that addGap may lay over the
		// same node; SentenceQuality looks for it. It is therefore set even when there is no
		// vocabulary.
		border.HasKey = true;
		border.ProperQuality =
			rateFormAndSpelling(*sentence.Model) +
			(text.BracketedConstructions.empty() ? ImpossibleQuality : text.GetBestConstructionQuality());
		if (vocabulary != nullptr) {
			border.Key = vocabulary->GetRightBorderToken();
			border.ProperQuality += calculator.Switches().Weigh(vocabulary->GetBorderQuality());
		}
		readings.push_back({border});
		sentences.push_back({&sentence});
	}

	void addGap(const CLogCoordPosition& gap)
	{
		for (int node = gap.Begin; node <= gap.End; ++node) {
			// The keyless arc lets a path cross this node without ending a sentence there.
			if (segments.IsOptionalSentenceEnd(node))
				readings.push_back({arcAt(node)});
			if (!segments.LeadsOn(node))
				continue;
			for (const CGenericLexicalArc* text : graph.GenericLexicalStructure.GetOutgoing(node)) {
				if (PunctuatorSegmentTypes.Contains(text->Type) && text->End <= gap.End && segments.LeadsOn(text->End))
					addSeparator(*text, gap);
			}
		}
	}

	void addSeparator(const CGenericLexicalArc& text, const CLogCoordPosition& gap)
	{
		if (text.Type == SembraEngine::LWT_Punctuator && addPunctuator(text, gap))
			return;
		// Text that n-grams don't know still needs a way through, so it gets an arc without a key.
		// If both ends fall on the same segment there is nothing to cross, and the arc is left
		// out.
		if (const CNGrammArc arc = arcOver(text); arc.InitialCoord != arc.FinalCoord)
			readings.push_back({arc});
	}

	// False when n-grams know none of the punctuators that the text may be.
	bool addPunctuator(const CGenericLexicalArc& text, const CLogCoordPosition& gap)
	{
		if (vocabulary == nullptr)
			return false;
		CNGrammArc arc = arcOver(text);
		arc.HasKey = true;
		bool isKnown = false;
		// Each step handles the lowest set bit and then clears it: 10010 in binary gives
		// punctuator 1, then 4. Each one known to the vocabulary gets its own arc, and the paths
		// choose among them.
		for (std::uint32_t rest = text.Punctuators; rest != 0; rest &= rest - 1) {
			const int punctuator = std::countr_zero(rest);
			arc.Key = vocabulary->GetPunctuatorToken(punctuator);
			if (arc.Key == CNGramModel::UnknownToken)
				continue;
			arc.ProperQuality = ratePunctuator(punctuator);
			if ((gap.RarePunctuators & GetPunctuatorSet(punctuator)) != 0)
				arc.ProperQuality += calculator.Parameters().SuspiciousPunctuatorPenalty;
			readings.push_back({arc});
			isKnown = true;
		}
		return isKnown;
	}

	// --- Words

	// A path that cuts the text into more words than the best one pays its loss once for each of them, so they share
	// it.
	void CollectResults()
	{
		const CArray<int> extraWords = paths.CountExtraArcs(wordArcs);
		const CGenericConstituent* previous = nullptr; // the readings of a word stand together
		for (const CSegmentData& reading : readings) {
			const int begin = reading.Arc.InitialCoord;
			// A word that no path from the beginning reaches keeps the qualities it had.
			if (reading.Word == nullptr || !paths.IsReached(begin))
				continue;
			const CQuality quality = paths.Arcs()[reading.ArcNumber].TotalQuality;
			// The first reading of a word always overwrites, so nothing remains from an earlier
			// evaluation; the following ones count only if they are better.
			if (std::exchange(previous, reading.Word) == reading.Word && quality <= reading.Word->NGrammsQuality)
				continue;
			reading.Word->NGrammsQuality = quality;
			// A total of −12 on an arc whose path has two words too many is divided by three,
			// giving −4. Where there are no extra words, or fewer than in the best path, the
			// divisor is one.
			reading.Word->LexicalQuality = CQuality(quality.Units() / (std::max(extraWords[reading.ArcNumber], 0) + 1));
		}
	}

	// --- Sentences

	void acceptSentences() const
	{
		for (CGenericConstituent* constituent : graph.Constituents) {
			if (constituent->IsSentence)
				constituent->NGrammsQuality = constituent->LexicalQuality = CQuality();
		}
	}

	// A division is as good as its worst sentence.
	void SentencePass()
	{
		// Sorted by beginning, every sentence that ends at a position comes before those that
		// begin there, so the best value of that position is final when it is read.
		std::ranges::stable_sort(sentences, {}, [](const CSentenceData& data) { return data.Constituent->CoreBegin; });
		CArray<CQuality> nodeBest(coords.GetPositionCount(), ImpossibleQuality);
		nodeBest.front() = CQuality();
		for (auto& [sentence, forward] : sentences) {
			forward = std::min(nodeBest[sentence->CoreBegin], SentenceQuality(sentence->GetFirstArc()));
			nodeBest[sentence->CoreEnd] = std::max(nodeBest[sentence->CoreEnd], forward);
		}

		// The way back reuses the array, keeping only the last entry: the best value of the whole
		// text. Say sentences 0–3, 3–7 and 0–7 are worth −2, −5 and −4. The last entry is −4, so
		// 0–7 gets −4 and 3–7 gets −5. Sentence 0–3 also gets −5, because its only continuation is
		// that bad.
		std::fill(nodeBest.begin(), nodeBest.end() - 1, ImpossibleQuality);
		for (const auto& [sentence, forward] : std::views::reverse(sentences)) {
			sentence->NGrammsQuality = std::min(forward, nodeBest[sentence->CoreEnd]);
			sentence->LexicalQuality = CQuality();
			nodeBest[sentence->CoreBegin] = std::max(nodeBest[sentence->CoreBegin], sentence->NGrammsQuality);
		}
	}

	// The worst of its contents, its brackets and its end.
	CQuality SentenceQuality(const CGenericLexicalArc& text) const
	{
		// If no keyed arc crosses the end node, this stays impossible and so does the sentence,
		// since the minimum is taken below.
		CQuality end = ImpossibleQuality;
		for (const CNGrammArc& arc : paths.GetOutgoing(segments.GetBefore(text.End))) {
			if (arc.HasKey && arc.FinalCoord == segments.GetAfter(text.End))
				end = std::max(end, arc.TotalQuality);
		}
		return std::min({end, PathQuality(text.InternalBegin, text.InternalEnd),
		                 rateBracket(text.Begin, text.InternalBegin), rateBracket(text.InternalEnd, text.End)});
	}

	CQuality PathQuality(int from, int to) const
	{
		return paths.FindStretchQuality(segments.GetAfter(from), segments.GetBefore(to));
	}

	// A bracket may be missing, or be a blank that n-grams don't see.
	CQuality rateBracket(int from, int to) const
	{
		// With nothing between the two segments the answer is zero, so an absent bracket doesn't
		// pull down the minimum in SentenceQuality.
		return segments.GetAfter(from) < segments.GetBefore(to) ? PathQuality(from, to) : CQuality();
	}
};

} // namespace

// The evaluator lives for this call only; what remains are the qualities in the constituents, so
// the graph can be rated again after each change.
void CGenericConstituentsGraph::Evaluate() { CGenericGraphEvaluator(*this).Evaluate(); }

/*
 * Tests the numbers by which a rough graph rates words, sentences and links: n-gram losses, core
 * and link qualities, the classifier's verdict, collocation bonuses and the caches behind them.
 * The order of steps is fixed: grammar and statistics are filled in first, read makes arcs from
 * them and a text, a test may then alter arcs, and build makes the constituents to be rated. Arcs
 * are looked up by character offset, constituents by word position. Several results are cached, so
 * a test that changes an input after the first rating either expects the old result or empties the
 * cache.
 */
#include "dictionary/statistics/LinkClassifierWeights.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericTreeLinkClassifier.h"

#include <gtest/gtest.h>

namespace {

// The constituents of a text, without links. A test describes the grammar, reads a text, changes its arcs if
// it wants to, and then builds the graph.
class RoughQualities : public testing::Test {
protected:
	CTinyGrammar grammar;
	std::optional<CTestSentence> sentence;
	CGenericLexicalStructure* words = nullptr;
	std::optional<CGenericGraphBuilder> builder;
	CGenericConstituentsGraph* graph = nullptr;

	void read(std::u16string_view text)
	{
		grammar.Separators = u".";
		// Doubled words stay two.
		sentence.emplace(text, grammar, "[LexicalAnalysis]\nDisableSpellingCorrections=1");
		// The arcs that tests alter live here, and build hands this structure to the graph builder
		// beside the sentence's own one.
		words = new CGenericLexicalStructure(*sentence->Fragment().LexicalGraph, sentence->Dictionary());
	}
	// Returns the first arc of the type that starts at this node. Where a copy will start there
	// too, fetch the original before adding it.
	CGenericLexicalArc& arcAt(int begin, SembraEngine::TLexicalWordType type = SembraEngine::LWT_Normal) const
	{
		for (CGenericLexicalArc* arc : words->GetOutgoing(begin)) {
			if (arc->Type == type)
				return *arc;
		}
		throw std::logic_error("no such arc");
	}
	CGenericLexicalArc& addCopy(const CGenericLexicalArc& original, int begin, int end) const
	{
		auto* const arc = new CGenericLexicalArc(original);
		// Keeps the distance between End and InternalEnd, so it has to come before End changes.
		// From an arc with End 11 and InternalEnd 10, a new end of 35 gives 34.
		arc->InternalEnd = end - (arc->End - arc->InternalEnd);
		arc->Begin = arc->InternalBegin = begin;
		arc->End = end;
		words->AddArc(arc);
		return *arc;
	}

	void build()
	{
		builder.emplace(sentence->Dictionary(), sentence->Fragment().LexicalStructure.get(), *words, words->GetBegin(),
		                words->GetEnd());
		builder->Initialize();
		// Points into the builder, so it holds until the next build.
		graph = &builder->GetGraph();
	}

	// By its logical positions, and its paradigm if there are several.
	CGenericConstituent& at(int begin, int end, std::u16string_view paradigm = {}) const
	{
		// Without a paradigm, bracketed constituents are passed over, so a sentence isn't taken
		// for a word with the same bounds. The first match wins, so homonyms such as "sleeps" as
		// noun and verb have to be told apart by paradigm.
		for (CGenericConstituent* one : graph->Constituents) {
			if (one->CoreBegin == begin && one->CoreEnd == end &&
			    (paradigm.empty() ? !one->IsBracketed() : GetDebugInfoOf(one->Model->Paradigm).Name() == paradigm))
				return *one;
		}
		throw std::logic_error("no such constituent");
	}
	static CGenericChildSlot& slotOf(const CGenericConstituent& parent, std::u16string_view name)
	{
		for (CGenericChildSlot& slot : parent.Model->ChildSlots) {
			if (GetDebugInfoOf(&slot.GetSlot()).Name() == name)
				return slot;
		}
		throw std::logic_error("no such slot");
	}
	// Makes a new classifier on each call, because Initialize is what picks the weights for a
	// mode. The default minimum is the impossible quality, so a test that cares about the minimum
	// has to pass one.
	void classify(int mode, int minQuality = ImpossibleQuality.Units()) const
	{
		graph->Settings.MinAttachmentQuality = CQuality(minQuality);
		graph->TreeLinkClassifier = new CGenericTreeLinkClassifier;
		graph->TreeLinkClassifier->Initialize(*graph, mode);
	}

	// All that was ever counted is a noun and a verb.
	void countStatements()
	{
		DictionaryWriter::CGrammar& values = grammar.Grammar;
		// The same grammeme is the fallback and the second part of both tokens, and the category
		// is derived from it, so the header and the counts can't disagree.
		const TGrammeme second = grammar.Header.SecondNGramFallbackGrammeme = values.Grammeme(u"Singular");
		grammar.Header.SecondNGramCategory = values.CategoryOf(second);
		DictionaryWriter::CNGramCounts& counts = grammar.Statistics.NGrams;
		const auto token = [&](std::u16string_view partOfSpeech) {
			return counts.KeyToken({values.Grammeme(partOfSpeech), second, TNGramCapitals::Lower});
		};
		// A pair such as verb before noun stays unseen and rates worse. The tests on homonyms and
		// on sentence ends rely on that. Call this before read.
		for (int i = 0; i < 20; ++i)
			counts.Count(std::array{token(u"Noun"), token(u"Verb")});
	}
};

// --- N-grams

TEST_F(RoughQualities, NGramsPreferTheHomonymThatFits)
{
	// Gives "sleeps" a noun reading beside the verb.
	grammar.AddWord(u"sleep", u"Noun", grammar.Being);
	countStatements();
	read(u"cat sleeps.");
	build();
	graph->Evaluate();
	// A word's n-gram quality is what the best path through it loses against the best path of all.
	// "cat" and the verb lie on the best one and lose nothing.
	EXPECT_EQ(at(0, 1).NGrammsQuality.Units(), 0);
	EXPECT_EQ(at(1, 2, u"Verbs").NGrammsQuality.Units(), 0);
	const CGenericConstituent& noun = at(1, 2, u"Nouns");
	EXPECT_LT(noun.NGrammsQuality.Units(), 0);
	// The noun stands against a single word, so it bears the whole loss alone.
	EXPECT_EQ(noun.LexicalQuality, noun.NGrammsQuality);

	// With the verb gone, the noun lies on the best path that is left, so its loss has to be
	// measured anew and come to 0.
	at(1, 2, u"Verbs").Clear();
	graph->Evaluate();
	EXPECT_EQ(noun.NGrammsQuality.Units(), 0);
}

TEST_F(RoughQualities, WordsShareTheLossOfAPathThatHasMoreOfThem)
{
	grammar.QualityParameters = {{u"RareMorphologicalFormPenalty", -3072}};
	read(u"cat cat cat sleeps.");
	// One word over all three, which gives a path without the rare form.
	addCopy(arcAt(0), 0, 11);
	arcAt(4).IsRare = true;
	build();
	graph->Evaluate();
	for (const int position : {0, 1, 2}) {
		// Each of the three words lies on the path with the rare one and shows its full loss. The
		// lexical quality splits it, -3072 / 3 = -1024, so that the three together lose it once.
		EXPECT_EQ(at(position, position + 1).NGrammsQuality.Units(), -3072);
		EXPECT_EQ(at(position, position + 1).LexicalQuality.Units(), -1024);
	}
	EXPECT_EQ(at(0, 3).LexicalQuality.Units(), 0);
	EXPECT_EQ(at(3, 4).NGrammsQuality.Units(), 0);
}

TEST_F(RoughQualities, ASentenceIsAsGoodAsTheWorstOfItsBestDivision)
{
	read(u"cat sleeps. cat sleeps. cat sleeps.");
	// Copied by value, because the loop below detaches the arc that it comes from.
	const CGenericLexicalArc original = arcAt(0, SembraEngine::LWT_BracketedOrUnknown);
	for (int node = 0; node < words->GetEnd(); ++node) {
		// Goes over a copy of the list, as DetachArc changes the list at the node.
		for (CGenericLexicalArc* const arc : CGenericLexicalStructure::CArcs(words->GetOutgoing(node))) {
			if (arc->Type == SembraEngine::LWT_BracketedOrUnknown)
				words->DetachArc(arc);
		}
	}
	// The sentences of the text end at 11, 23 and 35. So 0-35 is one division, 0-11 with 12-35
	// another, and 12-23 would need a sentence from 24 on, which no arc offers.
	addCopy(original, 0, 35);
	addCopy(original, 0, 11).IsRare = true;
	addCopy(original, 12, 35);
	addCopy(original, 12, 23); // nothing follows it
	build();
	graph->Evaluate();
	const CQuality rare = graph->QualityCalculator.Parameters().RareMorphologicalFormPenalty;
	EXPECT_EQ(at(0, 6, u"Sentences").NGrammsQuality, CQuality());
	EXPECT_EQ(at(0, 2, u"Sentences").NGrammsQuality, rare);
	// Nothing in this sentence is rare, but it needs the rare one before it and can't be better
	// than that.
	EXPECT_EQ(at(2, 6, u"Sentences").NGrammsQuality, rare);
	EXPECT_EQ(at(2, 4, u"Sentences").NGrammsQuality, ImpossibleQuality);

	// Nothing ends a sentence that no construction accounts for.
	const_cast<CGenericLexicalArc&>(at(0, 2, u"Sentences").GetFirstArc()).BracketedConstructions.clear();
	// The sentence over 0-2 no longer counts as ended, so 2-6 has lost the one that must stand
	// before it.
	graph->Evaluate();
	EXPECT_EQ(at(2, 6, u"Sentences").NGrammsQuality, ImpossibleQuality);
}

TEST_F(RoughQualities, ATextIsBestCutWhereNGramsSeeASentenceEnd)
{
	countStatements();
	read(u"cat sleeps cat sleeps");
	build();
	graph->FindEmergencySentenceEnds();
	const CArray<CQuality>& breaks = graph->SentenceBreakQualities;
	// Four words have five borders, and the two outer ones cost nothing. A cut at 2 avoids the
	// unseen pair of verb and noun and gains; a cut at 1 or 3 tears the counted pair of noun and
	// verb and loses.
	ASSERT_EQ(breaks.size(), 5u);
	EXPECT_EQ(breaks[0], CQuality());
	EXPECT_EQ(breaks[4], CQuality());
	EXPECT_GT(breaks[2], CQuality());
	EXPECT_LT(breaks[1], CQuality());
	EXPECT_LT(breaks[3], CQuality());
}

// --- Constituents and links

TEST_F(RoughQualities, ACoreIsRatedOnceByWhatItIs)
{
	grammar.QualityParameters = {{u"MultiwordCoreLengthBonus", 100}};
	read(u"cat cat cat sleeps.");
	addCopy(arcAt(0), 0, 11).ContextProperNameQuality = CQuality(7);
	// Reaches the sentence that this point ends, as the -5 in its proper quality below.
	arcAt(18, SembraEngine::LWT_Punctuator).NGrammQuality = CQuality(-5);
	build();
	CGenericConstituent& name = at(0, 3);
	name.LexicalQuality = CQuality(-1000);
	// The bonus is paid for each word beyond the first, so three words earn 2 * 100. With the 7
	// and the -1000 that makes -793.
	EXPECT_EQ(name.CalculateProperQuality().Units(), -1000 + 2 * 100 + 7);
	// Comes too late: the first result is kept. Rated anew, the core would have 207.
	name.LexicalQuality = CQuality();
	EXPECT_EQ(name.CalculateProperQuality().Units(), -793);

	const CGenericConstituent& whole = at(0, 4, u"Sentences");
	EXPECT_EQ(whole.CalculateProperQuality().Units(),
	          -410 - 5 + whole.Model->GetLexicalVariantQuality(0, whole.ParadigmRow).Total.Units());
}

TEST_F(RoughQualities, ALinkIsRatedOnceByItsComponents)
{
	read(u"cat old old old cat sleeps.");
	build();
	CGenericConstituent& verb = at(5, 6);
	CGenericChildSlot& subject = slotOf(verb, u"Subject");
	// Slot qualities have to be set before the first rating of the pair, which stores its result.
	subject.FormQuality = CQuality(-3);
	subject.LeftOrderQuality = CQuality(-20);
	const CGenericLinkQuality link = verb.CalculateAttachmentQuality(at(4, 5), subject);
	EXPECT_EQ(link.SyntFormQuality.Units(), -3);
	EXPECT_EQ(link.LinearOrderQuality.Units(), -20);
	EXPECT_EQ(link.PunctuationQuality.Units(), 0);
	// -3 and -20 make -23. The link distance comes on top in the total, but BestChildTotals leaves
	// it out.
	EXPECT_EQ(link.TotalQuality - link.LinkDistanceQuality, CQuality(-23));
	EXPECT_EQ(verb.BestChildTotals[at(4, 5).Id].Units(), -23);
	// The pair is cached by now, so the total still contains the -3.
	subject.FormQuality = CQuality();
	EXPECT_EQ(verb.CalculateAttachmentQuality(at(4, 5), subject).TotalQuality, link.TotalQuality);

	// Its span reaches over its parent.
	at(0, 1).ExtendedEnd = 6;
	// The verb begins at 5, so a child that reaches to 6 covers it and stands on neither side.
	// Order and punctuation then have no answer and come out impossible. This pair wasn't rated
	// before, so no cached link gets in the way.
	const CGenericLinkQuality nowhere = verb.CalculateAttachmentQuality(at(0, 1), subject);
	EXPECT_EQ(nowhere.LinearOrderQuality, ImpossibleQuality);
	EXPECT_EQ(nowhere.PunctuationQuality, ImpossibleQuality);
}

TEST_F(RoughQualities, AConjunctOfAChildIsAtHalfItsDistance)
{
	grammar.Statistics.LinkDistances.FarthestQuality = CQuality(-2000);
	grammar.Statistics.LinkDistances.LastBucket = 8;
	read(u"cat old old cat sleeps.");
	build();
	CGenericConstituent& verb = at(4, 5);
	// Empties the cache on each call, or a pair rated earlier would keep its old distance.
	const auto rate = [&](const CGenericConstituent& child) {
		verb.AttachmentQualityCache.clear();
		return verb.CalculateAttachmentQuality(child, slotOf(verb, u"Subject")).LinkDistanceQuality;
	};
	const CQuality oneWordAway = rate(at(2, 3));
	CGenericConstituent& far = at(0, 1);
	EXPECT_LT(rate(far), oneWordAway);

	// Three words stand between this noun and the verb, but one between (2, 3) and the verb.
	// Joined to a conjunct that is the verb's child already, the far noun is rated like the nearer
	// word.
	far.RightConjuncts.Add(at(3, 4).Id);
	verb.Children.Add(at(3, 4).Id);
	EXPECT_EQ(rate(far), oneWordAway);
	// The conjunct is still a child of the verb, but without the neighbours it no longer shortens
	// the way.
	verb.LeftNeighbours.Clear();
	EXPECT_LT(rate(far), oneWordAway);
}

TEST_F(RoughQualities, WithoutWeightsThePlainSumDecides)
{
	read(u"cat sleeps.");
	build();
	CGenericConstituent& verb = at(1, 2);
	const CGenericChildSlot& subject = slotOf(verb, u"Subject");
	at(0, 1).NGrammsQuality = CQuality(-5000);

	// -5000 is below the minimum of -2000 before the link adds anything, so the link isn't rated
	// and the cache stays empty.
	classify(0, -2000);
	EXPECT_TRUE(verb.IsBelowAttachmentThreshold(at(0, 1), subject));
	EXPECT_TRUE(verb.AttachmentQualityCache.empty()) << "hopeless by its words alone";

	const int sum = -5000 + verb.CalculateAttachmentQuality(at(0, 1), subject).TotalQuality.Units();
	classify(0, sum);
	// A sum equal to the minimum is enough. The two -100 play no part without weights: if either
	// counted, the sum would fall below.
	EXPECT_FALSE(verb.IsBelowAttachmentThreshold(at(0, 1), subject, CQuality(-100), CQuality(-100)));
	// One unit more, and the same link fails.
	classify(0, sum + 1);
	EXPECT_TRUE(verb.IsBelowAttachmentThreshold(at(0, 1), subject));
}

TEST_F(RoughQualities, WeightsOfTheDictionaryDecideInTheirMode)
{
	constexpr int nouns = 0, verbs = 2;
	// The plain weights are chosen so that a sum gives away its parts. ChildNGramms and
	// LinearOrder are factors instead and double the quality that they meet.
	DictionaryWriter::CLinkClassifier::CWeights weights = {.Features = {.SentenceParent = CQuality(1),
	                                                                    .BracketedParent = CQuality(2),
	                                                                    .LeftChild = CQuality(10),
	                                                                    .RightChild = CQuality(20),
	                                                                    .InternalChild = CQuality(40),
	                                                                    .ChildNGramms = 2 * QualityUnit,
	                                                                    .LinearOrder = 2 * QualityUnit,
	                                                                    .SlotTypes = {CQuality(), CQuality(100)}},
	                                                       .ParentParadigms = {{verbs, CQuality(1000)}},
	                                                       .ChildParadigms = {{nouns, CQuality(2000)}},
	                                                       .Threshold = CQuality(3000)};
	grammar.Statistics.LinkClassifier.Modes = {{.CorelessWeights = weights}, {.Weights = weights}};
	read(u"cat sleeps.");
	build();
	CGenericConstituent& verb = at(1, 2);
	CGenericConstituent& noun = at(0, 1);
	CGenericChildSlot& subject = slotOf(verb, u"Subject");
	// Mode 0 has just coreless weights and fills SecondWeights, mode 1 has just the others and
	// fills Weights, and the remaining two fill neither. Mode 1 comes last because the rest of the
	// test works with its weights.
	for (const int mode : {CGenericTreeLinkClassifier::NoMode, 0, 2, 1}) {
		classify(mode);
		EXPECT_EQ(graph->TreeLinkClassifier->Weights != nullptr, mode == 1);
		EXPECT_EQ(graph->TreeLinkClassifier->SecondWeights != nullptr, mode == 0);
	}

	const CLinkClassifierWeights& stored = *graph->TreeLinkClassifier->Weights;
	const CGenericConstituent& whole = at(0, 2, u"Sentences");
	// A left child gives 10, the slot type 100, the verb as parent 1000 and the noun as child
	// 2000.
	EXPECT_EQ(CGenericTreeLinkClassifier::Classify(stored, verb, noun, *subject.SlotInstance).Units(), 3110);
	// A sentence as parent gives 1, a bracketed one 2, a child inside it 40 and the slot type 100.
	// The verb has a paradigm weight as a parent but not as a child, so none is added.
	EXPECT_EQ(CGenericTreeLinkClassifier::Classify(stored, whole, verb, *slotOf(whole, u"Clause").SlotInstance).Units(),
	          143);

	// 3110 - 2 * 55 is exactly the threshold of 3000, which is enough. With -56 the sum is 2998.
	noun.NGrammsQuality = CQuality(-55);
	EXPECT_FALSE(verb.IsBelowAttachmentThreshold(noun, subject));
	noun.NGrammsQuality = CQuality(-56);
	EXPECT_TRUE(verb.IsBelowAttachmentThreshold(noun, subject));

	// Twice the impossible doesn't overflow into something good.
	noun.NGrammsQuality = CQuality();
	subject.LeftOrderQuality = ImpossibleQuality;
	// The link was rated above, so the new slot quality would go unnoticed without this.
	verb.AttachmentQualityCache.clear();
	EXPECT_TRUE(verb.IsBelowAttachmentThreshold(noun, subject));
}

TEST_F(RoughQualities, ACollocationRewardsItsWordsInItsSlot)
{
	const CTinyGrammar::CClass* const dog = grammar.AddWord(u"dog", u"Noun", grammar.Being).LexicalVariants[0];
	CTinyGrammar::CClass& verbs = grammar.Process;
	// A class of its own below the verbs, so that the collocation hangs on "run" and not on the
	// verbs as a whole.
	CTinyGrammar::CClass& run =
		grammar.Classes.Add({.Name = u"run", .Parent = &verbs, .Type = CTinyGrammar::CClass::TType::Lexical});
	grammar.Lexemes.Add({.Lemma = u"run",
	                     .Grammemes = grammar.Grammar.Grammemes({u"Verb"}),
	                     .LexicalVariants = {&run},
	                     .IsFlective = true});
	// The reward depends on both the class of the child and the slot: "dog" as the Subject of
	// "run".
	grammar.Collocations.Add(
		run, {.Name = u"a dog runs", .Root = {.Children = {{.Classes = {dog}, .SurfaceSlots = {u"Subject"}}}}});
	read(u"dog cat dog dog runs.");
	build();
	const CGenericConstituent& verb = at(4, 5);
	const auto bonus = [&](int position) {
		return verb.CalculateLinkCollocationQuality(at(position, position + 1), slotOf(verb, u"Subject").Index);
	};
	// The dogs at 3 and 2 earn the same although one is farther away, and the cat at 1 earns
	// nothing. For the dog at 0, the farthest, the bonus is multiplied by CQuality(512).
	EXPECT_GT(bonus(3), CQuality());
	EXPECT_EQ(bonus(2), bonus(3));
	EXPECT_EQ(bonus(1), CQuality());
	EXPECT_EQ(bonus(0), bonus(3) * CQuality(512));
}

TEST_F(RoughQualities, QuestionsAboutReadingsAreAnsweredOnce)
{
	read(u"old cat sleeps.");
	build();
	const CGenericConstituent& verb = at(2, 3);
	const CSemanticSlot& agent = *verb.Model->Family->ClassSlotEntries[0].Slot;
	CGenericConstituent& noun = at(1, 2);
	EXPECT_FALSE(graph->GetSlotFillingQuality(agent, verb.GetReading(), noun.GetReading()).IsFailed());
	EXPECT_TRUE(graph->GetSlotFillingQuality(agent, verb.GetReading(), at(0, 1).GetReading()).IsFailed());
	// The noun's reading again, with its classes spelled out. It has to hit the entry of the first
	// question, so the cache holds two entries and not three.
	graph->GetSlotFillingQuality(agent, verb.GetReading(), {*noun.Model, noun.Model->ActiveClasses, noun.ParadigmRow});
	EXPECT_EQ(graph->SlotLinkQualityCache.size(), 2u);

	// The order of the readings is part of the question, so swapping them makes a second entry.
	graph->GetConjunctionQualities(1, verb.GetReading(), noun.GetReading());
	graph->GetConjunctionQualities(1, noun.GetReading(), verb.GetReading());
	EXPECT_EQ(graph->ConjunctionQualityCache.size(), 2u);

	// In a key, no classes stand for all.
	noun.Clear();
	// A cleared noun has no classes left, and its key would look like that of the full reading.
	// The question has to fail before the cache is asked, or the good answer stored above would
	// come back.
	EXPECT_EQ(graph->GetSlotFillingQuality(agent, verb.GetReading(), noun.GetReading()), FailureQuality);
	EXPECT_EQ(graph->GetConjunctionQualities(1, verb.GetReading(), noun.GetReading()).first, FailureQuality);
}

} // namespace

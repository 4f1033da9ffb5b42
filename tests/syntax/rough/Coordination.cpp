/*
 * Tries out how the rough graph joins words into series and pairs and how a verb supplied by a
 * template finds its partners. A draft dictionary with two lexemes, two paradigms and four
 * conjunction rules is written once per test; Read() then turns a text into a graph with one
 * constituent for each word. The tests call the steps of the analysis one by one on these words
 * and inspect the tables, flags and grammar values. Where a parent matters, OpenSlots() gives the
 * verb its slots and Link() attaches fillers without any check.
 */
#include "SmallText.h"
#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Every word is one constituent that has no children yet: a verb if it is "run", else a noun, plural with an "s".
class BareWords : public testing::Test {
protected:
	using enum TConjunctionCode;
	// These values index the conjunction table, so they must follow the order in which
	// describeLanguage() adds the rules.
	enum { Comma, CommaOfLikeNumber, CommaAfterSingular, Dash, RuleCount };
	// Indices of the verb's child slots, which OpenSlots() adds in the order of the paradigm:
	// subject, then object.
	enum { Subject, Object };

	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	std::unique_ptr<CGenericLexicalStructure> words;
	CSembraHeap heap{nullptr};
	std::optional<CMemoryManagerSwitcher> sentenceHeap;
	CGenericConstituentsGraph* graph = nullptr;

	BareWords()
	{
		describeLanguage(languages.English);
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
	}

	const CSemanticDictionary& Dictionary() const { return context.GetDictionary(English); }
	CGenericConstituent& Word(int index) const { return graph->GetConstituent(index); }

	void Read(std::u16string_view text)
	{
		// The previous switch to the heap is undone while the words are built and made again
		// before the graph, so the graph, its coordinates and the models are created under the
		// heap, but the words are not.
		sentenceHeap.reset();
		words = CSmallText(SmallLanguage(), text).Build();
		sentenceHeap.emplace(&heap);
		graph = new CGenericConstituentsGraph(Dictionary(), nullptr, *words, words->GetBegin(), words->GetEnd());
		graph->LogCoords =
			new CLogCoordSystem(*words, SmallLanguage().Dictionary(), words->GetBegin(), words->GetEnd());
		for (int node = words->GetBegin(); node < words->GetEnd(); ++node) {
			for (const CGenericLexicalArc* const arc : words->GetOutgoing(node)) {
				if (NormalSegmentTypes.Contains(arc->Type))
					addWord(*arc);
			}
		}
		// Ids follow the order of the text, so the word before is the left neighbour, whatever
		// punctuators lie between.
		for (int id = 1; id < graph->ConstituentCount(); ++id)
			Word(id).AddLeftNeighbour(id - 1);
	}
	// Gives a verb its slots, without asking whether the sentence could fill them.
	void OpenSlots(CGenericConstituent& verb)
	{
		for (const CSyntParadigmLevel* const level : verb.Model->Paradigm->GetUniversalLevels()) {
			for (const CSyntForm* const form : *level) {
				for (const CSurfaceSlotInstance* const instance : form->GetSurfaceSlots()) {
					CGenericChildSlot& slot = verb.Model->AddChildSlot(*instance);
					slot.LeftRanks = slot.RightRanks = {2, 2};
					slot.LeftRankVariants = slot.RightRankVariants = verb.OrderRanks = 1;
				}
			}
		}
		// The table is sized by the number of slots, so it is made after the last one has been
		// added. Link() writes into it and therefore needs OpenSlots() first.
		verb.SlotFillerTable = CSlotFillerTable(verb.Model->ChildSlotCount());
	}
	static void Link(CGenericConstituent& parent, CGenericConstituent& child, int slot)
	{
		parent.SlotFillerTable.SetCode(child.Id, slot, TFillerCode::Attached);
		parent.Children.Add(child.Id);
		child.Parents.Add(parent.Id);
	}

private:
	static void describeLanguage(DictionaryWriter::CDictionary& language)
	{
		using enum TGrammarCategoryKind;
		language.IsDraft = true;
		language.Grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb"}});
		language.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});
		// In the order of the small language, which reads the texts.
		for (const char16_t sign : std::u16string_view(u" +?-,"))
			language.Punctuators.Add({.Name = {sign}, .Forms = {{sign}}});
		language.Header.EmptyPunctuator = 0;
		// Punctuators are numbered as they are added, with the blank as 0, so these are the
		// positions of the two signs in the string above.
		constexpr int dash = 3;
		constexpr int comma = 4;

		auto& root = language.Classes.Add({.Name = u"Anything"});
		for (const auto& [lemma, partOfSpeech] : {std::pair{u"cat", u"Noun"}, {u"run", u"Verb"}}) {
			auto& meaning = language.Classes.Add(
				{.Name = lemma, .Parent = &root, .Type = DictionaryWriter::CClassDescription::TType::Lexical});
			language.Lexemes.Add({lemma, language.Grammar.Grammemes({partOfSpeech}), {&meaning}});
		}
		language.SurfaceSlots.Add({.Name = u"Subject"});
		language.SurfaceSlots.Add({.Name = u"Object"});
		const std::vector<std::u16string> categories = {u"PartOfSpeech", u"Number"};
		language.SyntParadigms.Add({u"Nouns", categories, u"Noun"});
		language.SyntParadigms.Add(
			{u"Verbs",
		     categories,
		     u"Verb",
		     {language.SyntParadigms.AddOptional({{u"Subject"}}), language.SyntParadigms.AddOptional({{u"Object"}})}});

		language.ConjunctionRules.Add({.Name = u"Comma", .Punctuators = {{comma}}, .OuterRightSeparator = comma});
		language.ConjunctionRules.Add(
			{.Name = u"CommaOfLikeNumber",
		     .HeadAgreementRule = language.AgreementRules.Add(u"Number", {{{.Categories = {u"Number"}}}}),
		     .Punctuators = {{comma}}});
		language.ConjunctionRules.Add(
			{.Name = u"CommaAfterSingular", .HeadCondition = u"Singular", .Punctuators = {{comma}}});
		language.ConjunctionRules.Add({.Name = u"Dash", .Quality = CQuality(-5000), .Punctuators = {{dash}}});
		// The first member takes a plural subject and cannot stand on the right, the second takes
		// an object and cannot stand on the left. The third is optional and names neither slot nor
		// condition, so it can accept what the others refuse.
		language.EllipsisTemplates.Add(
			{u"Gap",
		     {{.Members = {{.SurfaceSlots = {u"Subject"}, .SlotConditions = {u"Plural"}, .CanBeRight = false},
		                   {.SurfaceSlots = {u"Object"}, .CanBeLeft = false},
		                   {.IsObligatory = false}},
		       .Centre = 1}}});
	}

	void addWord(const CGenericLexicalArc& arc)
	{
		const bool isVerb = arc.Text == u"run";
		// The bool serves as the index: the paradigm of nouns was added first, that of verbs
		// second.
		const CSyntParadigm& paradigm = *Dictionary().SyntParadigms()[isVerb];
		auto value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		// Number goes by the last letter alone, so "dogs" is plural but "mice" is singular here.
		value.SelectGrammeme(Dictionary().FindGrammemeByName(arc.Text.back() == u's' ? u"Plural" : u"Singular"));
		CModelVariant variant{.Arc = &arc, .GrammarValues = {value}, .Lexemes = {}};
		// Every noun shares the lexeme of "cat", so a text may use words the dictionary lacks,
		// such as "dog" or "a".
		Dictionary().FindLexemesByText(isVerb ? u"run" : u"cat", variant.Lexemes);
		const std::array classes{Dictionary().GetClass(variant.Lexemes[0]->GetLexicalVariants()[0])};
		CGenericConstituent& word =
			graph->AddConstituent(*new CGenericModel(*graph, {&variant, 1}, value, paradigm, classes));
		word.Initialize(word.Id);
	}
};

using CommaSeries = BareWords;
using ConjunctPairs = BareWords;
using EllipsisLinks = BareWords;

} // namespace

// Three words are too few. Four at the start of a text leave the first unmarked, and a verb right
// after them leaves the last unmarked too, though six before a verb are marked throughout. After
// the colon in "run: a, b, c, d" all four are marked, but straight after "run" the word "e" is
// not. A verb between commas splits five nouns into two and three, both too short.
TEST_F(CommaSeries, AreMarkedFromFourLikeWordsOnWithoutTheirOpenEnds)
{
	// A sign for each word: it has a neighbour on the right, on both sides, on the left, or none.
	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"a, b, c", "..."},
		{u"a, b, c, d", ".<->"},
		{u"run: a, b, c, d", ".<-->"},
		{u"a, b, c, d run", ".<>.."},
		{u"a , b,c , d", ".<->"},
		{u"a, a, a, a, a run", ".<->.."},
		{u"a, a, a, a, a, a run", "<---->."},
		{u"a, b, run, c, d, e", "......"},
		{u"a, b, c, d run e, f, g, h", ".<>...<->"},
	};
	for (const auto& [text, expected] : cases) {
		Read(text);
		graph->MarkEnumerations();
		const CCoordinationGrammemes grammemes(Dictionary().Header());
		std::string marks;
		for (const CGenericConstituent* const word : graph->Constituents) {
			// The first flag weighs 2 and the second 1: neither gives a dot, the second alone "<",
			// the first alone ">", both "-".
			marks += ".<>-"[2 * word->IsAdjacentOnly + word->IsAdjacentOnly2];
			if (word->IsAdjacentOnly) {
				EXPECT_FALSE(word->GrammarValue.AllowsGrammeme(grammemes.NotPreceded));
			}
			EXPECT_EQ(word->GrammarValue.AllowsGrammeme(grammemes.NotFollowed), !word->IsAdjacentOnly2);
		}
		EXPECT_EQ(marks, expected) << Utf8Str(text);
	}
}

TEST_F(ConjunctPairs, AreJudgedRuleByRule)
{
	const struct {
		std::u16string_view Text;
		std::array<TConjunctionCode, RuleCount> Codes;
		bool IsSettled;
	} cases[] = {
		{u"cat, dog", {Accepted, Accepted, Accepted, Impossible}, true},
		{u"cat, dogs", {Accepted, Impossible, Accepted, Impossible}, true},
		{u"cats, dogs", {Accepted, Accepted, GrammarPending, Impossible}, false},
		{u"cat - dog", {Impossible, Impossible, Impossible, BelowQualityThreshold}, true},
		{u"cat, - dog", {SeparatorFailed, SeparatorFailed, SeparatorFailed, SeparatorFailed}, false},
		{u"cat., dog", {Accepted, Accepted, Accepted, Impossible}, true}, // the full stop is ignorable
	};
	for (const auto& [text, codes, isSettled] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		Read(text);
		// The dash rule has a quality of -5000, so with this threshold "cat - dog" matches its
		// sign and is still turned down.
		graph->Settings.MinAttachmentQuality = CQuality(-4000);
		// A pair is settled when no rule is left open. Two cases stay open: "cats, dogs", where
		// the rule for singulars has its grammar pending, and "cat, - dog", where the gap holds a
		// second sign that no rule covers.
		EXPECT_EQ(Word(1).CheckConjunctionPair(Word(0)), isSettled);
		CDynamicBitSet rules;
		Word(0).GetConjunctionRulesWith(Word(1), rules);
		for (int rule = 0; rule < RuleCount; ++rule) {
			EXPECT_EQ(Word(1).ConjunctionTable->GetCode(0, rule), codes[rule]) << rule;
			EXPECT_EQ(rules.Contains(rule), codes[rule] == Accepted);
		}
		EXPECT_EQ(Word(0).RightConjuncts.Contains(1), !rules.IsEmpty());
	}
}

TEST_F(ConjunctPairs, GainSeparatorsAndTheGrammemesOfConjuncts)
{
	Read(u"cat, dog, mouse");
	const CCoordinationGrammemes grammemes(Dictionary().Header());
	EXPECT_FALSE(Word(1).ModelGrammarValue.HasOtherValuesInCategory(grammemes.NotPreceded));
	Word(1).CheckConjunctionPair(Word(0));
	Word(2).CheckConjunctionPair(Word(1));

	const std::uint32_t comma = CSmallLanguage::Set(u",");
	// One entry for each node from 0 to 3. The word "dog" lies between 1 and 2 and has a
	// conjunct's comma on both sides.
	EXPECT_THAT(Word(1).PositionFlags, testing::ElementsAre(0, comma, comma, 0));
	EXPECT_EQ(Word(0).ConjunctionFlags2, 0u);
	EXPECT_EQ(Word(2).ConjunctionFlags2, comma);
	CDynamicBitSet chain;
	Word(2).CollectLeftConjunctChain(chain);
	// The chain holds words 0 and 1, although words 0 and 2 were not checked as a pair: it is
	// followed through word 1.
	EXPECT_EQ(chain, CDynamicBitSet::Full(2));

	const auto follows = [&](const CGrammarValueSet& value) {
		return value.HasOtherValuesInCategory(grammemes.NotPreceded);
	};
	EXPECT_TRUE(follows(Word(1).ModelGrammarValue));
	EXPECT_TRUE(follows(Word(1).GetGrammarValueForExtent(1, 2, 0)));
	EXPECT_FALSE(follows(Word(1).GetGrammarValueForExtent(1, 2)));
	EXPECT_FALSE(follows(Word(0).GetGrammarValueForExtent(0, 1, 0)));
}

TEST_F(ConjunctPairs, StayOnlyInOneSlotOfACommonParent)
{
	constexpr int none = -1;
	for (const auto& [slotOfSecond, stays] : {std::pair<int, bool>{Subject, true}, {Object, false}, {none, false}}) {
		SCOPED_TRACE(slotOfSecond);
		Read(u"cat, dog run");
		Word(1).CheckConjunctionPair(Word(0));
		OpenSlots(Word(2));
		Link(Word(2), Word(0), Subject);
		if (slotOfSecond != none)
			Link(Word(2), Word(1), slotOfSecond);

		// The pair was accepted before the words had a parent. The recheck drops it unless both
		// fill the same slot, and the two calls after it bring the rules and flags of the first
		// word into line, so they have to come later.
		Word(1).RecheckLeftConjuncts();
		Word(0).RestrictLeftConjunctRules();
		Word(0).RestrictPositionFlags();
		EXPECT_EQ(Word(0).RightConjuncts.Contains(1), stays);
		EXPECT_EQ(Word(1).ConjunctionTable->GetCode(0, Comma), stays ? Accepted : Impossible);
		EXPECT_EQ(Word(0).LeftConjunctRules.Contains(Comma), stays);
		EXPECT_EQ(Word(0).PositionFlags[1] != 0, stays);
		EXPECT_EQ(Word(0).RightConjunctGrammarValues.GetLastValue() != Word(0).Model->FixedGrammemesValue, stays);
		EXPECT_EQ(Word(1).CanTakeLeftSeparator(&Word(2), 1, Word(2).Model->ChildSlots[Subject]), stays);
	}
}

TEST_F(ConjunctPairs, StayOnlyWhileSomethingAccountsForTheOtherPunctuatorsBetweenThem)
{
	const std::uint32_t dash = CSmallLanguage::Set(u"-");
	for (const bool isBeforeVerb : {true, false}) {
		for (const bool hasSlotDash : {true, false}) {
			SCOPED_TRACE(testing::Message() << isBeforeVerb << hasSlotDash);
			Read(isBeforeVerb ? u"cat, - dog run" : u"run cat, - dog");
			CGenericConstituent& verb = Word(isBeforeVerb ? 2 : 0);
			CGenericConstituent& cat = Word(isBeforeVerb ? 0 : 1);
			CGenericConstituent& dog = Word(cat.Id + 1);
			const int gap = cat.CoreEnd;

			// The dash belongs to the first conjunct only until the pair is accepted.
			cat.EndPunctuationMasks[gap] = dash;
			// Without that mask the comma and the dash together would give SeparatorFailed, as
			// they do for the same words in the rule by rule test.
			dog.CheckConjunctionPair(cat);
			ASSERT_TRUE(dog.LeftConjuncts.Contains(cat.Id));
			cat.EndPunctuationMasks[gap] = 0;

			OpenSlots(verb);
			Link(verb, cat, Subject);
			Link(verb, dog, Subject);
			// The slot has a mask for each edge of its fillers. Before the verb the gap is the
			// right edge of "cat", after the verb it is the left edge of "dog": in both cases the
			// edge of the farther conjunct that faces the verb. The statements below also make the
			// verb reach as far as the gap.
			auto& masks = verb.Model->ChildSlots[Subject].PunctuationMasks;
			(isBeforeVerb ? masks.Left.RightEdge : masks.Right.LeftEdge) = hasSlotDash ? dash : 0;
			(isBeforeVerb ? verb.BeginPositions : verb.EndPositions).Add(gap);
			(isBeforeVerb ? verb.MinBegin : verb.MaxEnd) = gap;
			(isBeforeVerb ? verb.LeftDistances : verb.RightDistances)[gap] = 1;

			dog.RecheckLeftConjuncts();
			EXPECT_EQ(dog.LeftConjuncts.Contains(cat.Id), hasSlotDash);
		}
	}
}

TEST_F(EllipsisLinks, FollowTheMembersOfATemplate)
{
	Read(u"cats cat run dogs mice");
	const CEllipsisTemplateItem& gap = *Dictionary().EllipsisTemplates()[0]->GetItems()[0];
	CGenericConstituent& verb = Word(2);
	OpenSlots(verb);
	// Without arcs and with a template item, the verb passes for one supplied by the template, and
	// its debug name starts with "new".
	verb.Model->Arcs.clear();
	verb.Model->EllipsisItems = {&gap};
	// The item on the model is not enough: the constituent also needs a template entry of its own
	// that points to it.
	EXPECT_FALSE(verb.CheckOwnTemplateItems(Word(0), Subject));
	verb.EllipsisTemplates.emplace_back().Item = &gap;
	EXPECT_TRUE(verb.CheckOwnTemplateItems(Word(0), Subject));
	EXPECT_EQ(verb.GetDebugName().substr(0, 7), u"new(2) ");

	// Only the optional member, which names no slot, takes a singular subject.
	EXPECT_FALSE(gap.GetMembers()[0]->AcceptsGrammarValueInSlot(Subject, Word(1).GrammarValue));
	// This member names the object slot, so it refuses a filler of the subject slot.
	EXPECT_FALSE(gap.GetMembers()[1]->AcceptsGrammarValueInSlot(Subject, Word(1).GrammarValue));
	EXPECT_TRUE(verb.CheckOwnTemplateItems(Word(1), Subject));

	// It reaches as far as the nearest of its partners.
	verb.RegisterEllipsisPartner(*gap.GetMembers()[0], Word(0));
	EXPECT_EQ(verb.ExtendedBegin, 0);
	verb.RegisterEllipsisPartner(*gap.GetMembers()[0], Word(1));
	EXPECT_EQ(verb.ExtendedBegin, 1);
	// The optional member leaves no partner behind, so the right side stays empty until the object
	// is registered. Word 4 then extends the verb to its end at node 5.
	verb.RegisterEllipsisPartner(*gap.GetMembers()[2], Word(3));
	EXPECT_TRUE(verb.RightEllipsisPartners.IsEmpty());
	verb.RegisterEllipsisPartner(*gap.GetMembers()[1], Word(4));
	EXPECT_EQ(verb.ExtendedEnd, 5);
}

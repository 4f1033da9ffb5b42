/*
 * Builds small rough graphs by hand and attaches their constituents one at a time, checking what a
 * step does to spans, neighbours, ancestors, grammar values and stamps. Read turns a text into
 * constituents whose ids are the places of the words in it, and makeModel gives each a model with
 * all forms of its paradigm. Attach then runs the checks and updates directly, with no dispatcher,
 * so the test decides the order, and the answer for a pair depends on what was attached before.
 * The last test needs no graph and looks only at the capitals of an arc.
 */
#include "SmallText.h"
#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "support/TinyGrammar.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Nouns have their children on the left, and "see" has one on either side.
class CSeeingGrammar : public CTinyGrammar {
public:
	CSeeingGrammar()
	{
		IsDraft = true;
		AddWord(u"see", u"Verb", Process);
		// Only Seer has an agreement rule, so a singular "see" takes "cats" as Seen but not as
		// Seer.
		SurfaceSlots.Add({.Name = u"Seer",
		                  .SemanticSlots = {u"Agent"},
		                  .FillerCondition = u"Noun",
		                  .AgreementRule = AgreementRules.Add(u"Seer", {{{.Categories = {u"Number"}}}})});
		SurfaceSlots.Add({.Name = u"Seen", .SemanticSlots = {u"Agent"}, .FillerCondition = u"Noun"});
		Grammar.AddCategory({u"Clause", TGrammarCategoryKind::UniversalSyntactic, {u"Finite", u"Command"}});
		SyntParadigms.Add(
			{.Name = u"Seeing",
		     .Categories = {u"PartOfSpeech", u"Number"},
		     .Condition = u"Verb",
		     .UniversalLevels = {SyntParadigms.AddLevel(u"Clause", {{u"Finite", {{u"Seer"}}}, {u"Command"}}),
		                         SyntParadigms.AddOptional({{u"Seen"}})},
		     .Order = {{u"Plain", u"Seer, core, Seen"}}});
	}
};

// Constituents with all the forms of their paradigms, which the tests attach one by one.
class RoughAttachment : public testing::Test {
protected:
	using CNumbers = std::vector<int>;
	using enum TFillerCode;
	// Indexes into a model's ChildSlots, not numbers of surface slots, so they have to follow the
	// order in which the paradigms give their slots. The first enum is for "cat" as the parent,
	// the second for "see".
	enum TNounSlot { The, A, Attribute };
	enum TVerbSlot { Seer, Seen };

	CSeeingGrammar grammar;
	const CCompiledDictionary compiled{grammar};
	const CSemanticDictionary& dictionary = *compiled;
	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	std::optional<CGenericLexicalStructure> words;
	// Declared before graph and sentenceHeap, so it outlives both: members are destroyed in
	// reverse order.
	CSembraHeap heap{nullptr};

	RoughAttachment()
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
	}

	// A word that ends with "s" is a plural.
	CArray<CGenericConstituent*>& Read(std::u16string_view text)
	{
		words.emplace(*CSmallText(SmallLanguage(), text).Graph(), dictionary);
		graph.emplace(dictionary, nullptr, *words, words->GetBegin(), words->GetEnd());
		sentenceHeap.emplace(&heap);
		graph->LogCoords = new CLogCoordSystem(*words, dictionary, words->GetBegin(), words->GetEnd());
		graph->AllModelsGrammarValue = graph->UniversalGrammarValue;
		graph->CutoffByCoreDistance = false;
		// Positions are the borders of the words, one more than there are words: "cat see" has 0,
		// 1 and 2, which gives the ids 0 and 1. At first a word covers the stretch from id to id +
		// 1.
		for (int id = 0; id + 1 < graph->GetPositionCount(); ++id) {
			CGenericConstituent& word =
				graph->AddConstituent(makeModel(*words->GetOutgoing(graph->LogCoords->GetEnd(id))[0]));
			word.Initialize(id);
			// One call serves both directions: word 1 turns up among the right neighbours of word
			// 0 as well.
			if (id > 0)
				word.AddLeftNeighbour(id - 1);
		}
		return graph->Constituents;
	}

	// As far as the checks go that need no other stage.
	static TFillerCode Attach(CGenericConstituent* parent, CGenericConstituent* child, int slotIndex)
	{
		const CGenericChildSlot& slot = parent->Model->ChildSlots.at(slotIndex);
		// The order of the checks decides which code a pair gets. "cats" as the Seer of "see"
		// already stops here and never reaches the agreement check.
		if (!parent->CanFillSlot(*child, slot))
			return Impossible;
		if (!parent->CheckSlotAgreement(*child, slotIndex))
			return AgreementFailed;
		if (!parent->HasSeparatorBetween(*child, slot))
			return PunctuationFailed;
		// A refused pair returns before this point, with no code written here, so a test can try
		// it again once one of the two has grown.
		parent->SlotFillerTable.SetCode(child->Id, slotIndex, Attached);
		parent->AttachChild(*child, slot);
		parent->UpdateAfterAttachment(*child);
		return Attached;
	}

	bool Allows(const CGrammarValueSet& value, std::u16string_view grammeme) const
	{
		return value.AllowsGrammeme(dictionary.FindGrammemeByName(grammeme));
	}
	static CNumbers Numbers(const CDynamicBitSet& set) { return {set.begin(), set.end()}; }

private:
	std::optional<CGenericConstituentsGraph> graph;
	std::optional<CMemoryManagerSwitcher> sentenceHeap;

	CGenericModel& makeModel(const CGenericLexicalArc& arc)
	{
		std::u16string_view lemma = arc.Text;
		const bool isPlural = lemma.ends_with(u's');
		// The bool is the number of characters to cut: 1 for "cats", 0 for "cat".
		lemma.remove_suffix(isPlural);
		// "see" has the last paradigm, because CSeeingGrammar adds its own after those of
		// CTinyGrammar. Words other than "cat" and "see", such as "the" and "old", share number 1.
		const int paradigmNumber = lemma == u"cat" ? 0 : lemma == u"see" ? dictionary.SyntParadigms().Count() - 1 : 1;
		const CSyntParadigm& paradigm = *dictionary.SyntParadigms()[paradigmNumber];

		CModelVariant variant{&arc, {}, {}};
		dictionary.FindLexemesByText(lemma, variant.Lexemes);
		auto value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		// at(0) also guards the unchecked Lexemes[0] further down, in case the dictionary lacks
		// the word.
		value.SelectGrammemes(variant.Lexemes.at(0)->GetClassifyingGrammemes());
		// Words of all kinds get a number here, not just nouns. "see" has no final "s" and so
		// counts as singular.
		value.SelectGrammeme(dictionary.FindGrammemeByName(isPlural ? u"Plural" : u"Singular"));
		variant.GrammarValues = {value};
		const CSemanticClass* const meaning = dictionary.GetClass(variant.Lexemes[0]->GetLexicalVariants()[0]);
		CGenericModel& model = *new CGenericModel(*graph, {&variant, 1}, value, paradigm, {&meaning, 1});

		for (const CSyntParadigmLevel* forms : paradigm.GetUniversalLevels()) {
			CGenericParadigmLevel& level = model.ParadigmLevels.emplace_back();
			for (const CSyntForm* form : *forms) {
				level.Forms.emplace_back(form, model.ActiveClasses);
				for (const CSurfaceSlotInstance* instance : form->GetSurfaceSlots())
					graph->RecollectCache.insert({instance, false}); // the sentence has fillers for all
			}
		}
		// Comes after the levels have their forms, since the child slots are made from the slots
		// of those forms.
		model.BuildChildSlots();
		return model;
	}
};

TEST_F(RoughAttachment, NeedsTheSideTheClassAndAgreement)
{
	const auto& word = Read(u"cats cat see cats the cat");
	EXPECT_EQ(Attach(word[2], word[0], Seer), Impossible) << "a plural";
	EXPECT_EQ(Attach(word[2], word[5], Seer), Impossible) << "on the right";
	EXPECT_EQ(Attach(word[2], word[1], Seer), Attached);
	EXPECT_EQ(Attach(word[2], word[3], Seen), Attached);
	EXPECT_EQ(Attach(word[5], word[4], A), Impossible);
	EXPECT_EQ(Attach(word[5], word[4], The), Attached);

	// HasChildThroughSlots looks just at the slots it is given, so the filler of Seen isn't found
	// through Seer. With both numbers undefined, HasAttachedChildInSlot finds it whatever its
	// slot.
	const std::uint16_t seer = word[2]->Model->ChildSlots[Seer].GetSlotNumber();
	EXPECT_TRUE(word[2]->HasChildThroughSlots(*word[1], {&seer, 1}));
	EXPECT_FALSE(word[2]->HasChildThroughSlots(*word[3], {&seer, 1}));
	EXPECT_TRUE(word[2]->HasAttachedChildInSlot(*word[3], UndefinedSurfaceSlot, UndefinedSemanticSlot));
}

TEST_F(RoughAttachment, GoesOutwardsInTheOrderOfTheSlots)
{
	const auto& word = Read(u"old the old old cat");
	// The noun begins at 4 and "the" ends at 2, with two adjectives between them. Once these are
	// attached, the noun can begin at 2 and the same call succeeds.
	EXPECT_EQ(Attach(word[4], word[1], The), AgreementFailed) << "they don't meet yet";
	EXPECT_EQ(Attach(word[4], word[3], Attribute), Attached);
	EXPECT_EQ(Attach(word[4], word[2], Attribute), Attached);
	EXPECT_EQ(Attach(word[4], word[1], The), Attached);
	EXPECT_EQ(Attach(word[4], word[0], Attribute), AgreementFailed) << "nothing stands before an article";
	// An attachment adds a begin and keeps the earlier ones, so the left neighbours are the words
	// that end at 1, 2, 3 and 4. Word 0 was refused as a child but still touches the noun at 1.
	EXPECT_EQ(Numbers(word[4]->BeginPositions), (CNumbers{1, 2, 3, 4}));
	EXPECT_EQ(Numbers(word[4]->LeftNeighbours), (CNumbers{0, 1, 2, 3}));
	EXPECT_EQ(Numbers(word[0]->RightNeighbours), (CNumbers{1, 4}));
}

TEST_F(RoughAttachment, LetsAncestorsGrowWithAChildThatGrowsLater)
{
	const auto& word = Read(u"see the cat see the cat");
	ASSERT_EQ(Attach(word[3], word[2], Seer), Attached);
	EXPECT_EQ(word[3]->MinBegin, 2);
	ASSERT_EQ(Attach(word[2], word[1], The), Attached);
	// The noun got its article after it had become the Seer, and the verb's begin moves with it
	// from 2 to 1. If the change didn't climb to the ancestors, the verb would miss word 0 as a
	// neighbour.
	EXPECT_EQ(Numbers(word[3]->BeginPositions), (CNumbers{1, 2, 3}));
	EXPECT_EQ(word[3]->MinBegin, 1);
	EXPECT_EQ(word[3]->LeftDistances[1], word[3]->LeftDistances[2]);
	EXPECT_EQ(Numbers(word[3]->LeftNeighbours), (CNumbers{0, 1, 2}));
	EXPECT_EQ(Numbers(word[3]->Descendants), (CNumbers{1, 2}));
	EXPECT_EQ(Numbers(word[1]->Ancestors), (CNumbers{2, 3}));

	// Seen has no agreement rule, so this code also stands for spans that don't touch: the verb
	// ends at 4 and the noun begins at 5. With its article the noun begins at 4.
	EXPECT_EQ(Attach(word[3], word[5], Seen), AgreementFailed);
	ASSERT_EQ(Attach(word[5], word[4], The), Attached);
	EXPECT_EQ(Attach(word[3], word[5], Seen), Attached);
	// 5 is not among the ends, as the verb reaches the noun only over its article: it ends at 4
	// without the noun or at 6 with it.
	EXPECT_EQ(Numbers(word[3]->EndPositions), (CNumbers{4, 6}));
	EXPECT_EQ(Numbers(word[3]->RightFilledSlots), CNumbers{Seen});
}

TEST_F(RoughAttachment, OpensTheFormOfASlotWhereTheParentReachesOverItsFiller)
{
	const auto& word = Read(u"cat see");
	CGenericConstituent& verb = *word[1];
	// A stamp that equals 7 below was set while this pass number stood, that is, by the
	// attachment.
	verb.Graph->PassNumber = 7;
	// Finite brings the slot Seer and stays closed as long as nothing fills it.
	EXPECT_FALSE(Allows(verb.ChildGrammarValue, u"Finite"));
	ASSERT_EQ(Attach(&verb, word[0], Seer), Attached);
	EXPECT_TRUE(Allows(verb.ChildGrammarValue, u"Finite"));
	EXPECT_FALSE(Allows(verb.LeftGrammarValues.GetValueAt(0), u"Finite"));
	EXPECT_TRUE(Allows(verb.LeftGrammarValues.GetValueAt(1), u"Finite"));
	// The round brackets make the expected value four sevens; braces would make it the two numbers
	// 4 and 7.
	EXPECT_EQ((CNumbers{verb.GrammarValueStamp, verb.BeginStamp, verb.LeftDistanceStamp, verb.DescendantsStamp}),
	          CNumbers(4, 7));
	// The filler is on the left, so the end of the verb didn't move.
	EXPECT_EQ(verb.EndStamp, CGenericConstituent::NeverChanged);
}

TEST_F(RoughAttachment, RulesOutBeforehandWhatNoWordCanGiveToAGrammaticalSlot)
{
	const auto& word = Read(u"cat the cat");
	// Nothing is attached here; ApplySlots alone fills in the codes. GetCode takes the id of the
	// child first, so the three codes are about "the": it is on the wrong side of word 0, and
	// before word 2 it can be The but not A.
	word[0]->ApplySlots();
	word[2]->ApplySlots();
	EXPECT_EQ(word[0]->SlotFillerTable.GetCode(1, The), Impossible);
	EXPECT_EQ(word[2]->SlotFillerTable.GetCode(1, The), Unchecked);
	EXPECT_EQ(word[2]->SlotFillerTable.GetCode(1, A), Impossible);
	EXPECT_TRUE(word[0]->IsAlive()) << "it does without an article";
}

TEST(CapitalsOfAnArc, GoByItsTextAndByItsLemma)
{
	using namespace Morphology;
	// Empty sets forbid nothing. A word in small letters may take a capital if its lemma is
	// Proper, but OccasionalProper in the lemma counts only when the text has it too.
	const struct {
		CWordCaseTypes Written;
		CWordCaseTypes OfLemma;
		bool MayBeSmall;
		bool MayBeCapital;
	} cases[] = {
		{{}, {}, true, true},
		{{WCT_Lower}, {WCT_Lower}, true, false},
		{{WCT_Lower}, {WCT_Proper}, true, true},
		{{WCT_Upper}, {WCT_Lower}, false, true},
		{{WCT_OccasionalProper}, {WCT_Lower}, true, false},
		{{WCT_OccasionalProper}, {WCT_OccasionalProper}, true, true},
		{{WCT_Lower}, {WCT_OccasionalProper}, true, false},
	};
	// Taken by reference, since the messages work out the number of the case from its address.
	for (const auto& one : cases) {
		CGenericLexicalArc arc(SembraEngine::LWT_Normal, 0, 1);
		arc.CaseTypes = one.Written;
		arc.ClassifyingCaseTypes = one.OfLemma;
		EXPECT_EQ(AllowsLowerCaseCapitalization(arc), one.MayBeSmall) << &one - cases;
		EXPECT_EQ(AllowsUpperCaseCapitalization(arc), one.MayBeCapital) << &one - cases;
	}
}

} // namespace

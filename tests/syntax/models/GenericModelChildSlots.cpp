/*
 * Tests how a model's child slots and the forms of its paradigm restrict each other, and what
 * follows for agreement, word order, conjunction, ellipsis and collocations. A small grammar gives
 * the verb "kick" two levels of forms: one decides whether it has a doer, the other whether it has
 * an object, a particle or neither. The fixture builds a model with all these forms and slots by
 * hand, so a test can call one step of the calculation alone and read the remaining grammemes as
 * text. Some steps need others before them, above all the order rank calculator, which the tests
 * create themselves.
 */
#include "../rough/SmallText.h"
#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/statistics/LinkDistanceStatistics.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "support/TinyGrammar.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// "The cat kicks the bucket", "… kicks off": a verb that may have a doer, and an object, a particle or neither.
class CKickGrammar : public CTinyGrammar {
public:
	const CClass* const Bucket = AddWord(u"bucket", u"Noun", Being).LexicalVariants[0];
	const CClass* const Off = AddWord(u"off", u"Article", Reference).LexicalVariants[0];
	CClass& Kick = Classes.Add({.Name = u"kick", .Parent = &Process, .Type = CClass::TType::Lexical});
	CClass& Push = Classes.Add({.Name = u"push", .Parent = &Process, .Type = CClass::TType::Lexical});
	const std::int32_t Comma = Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;

	CKickGrammar()
	{
		IsDraft = true;
		// One lexeme has both meanings. MakeModel passes the classes in the same order, so class 0
		// is Kick and class 1 is Push in all the sets below.
		Lexemes.Add({.Lemma = u"kick", .Grammemes = Grammar.Grammemes({u"Verb"}), .LexicalVariants = {&Kick, &Push}});
		describeSlots();
		describeParadigm();
		describeRules();
	}

private:
	void describeSlots()
	{
		SemanticSlots.Add({.Name = u"Patient"});
		// Only Kick has a Patient, and it must be a Being. Push has none, so a test that removes
		// class 0 also removes the Patient.
		ClassSlots.Add(Kick, {.Slot = u"Patient", .Fillings = {{.Classes = {&Being}}}});
		SurfaceSlots.Add({.Name = u"Doer",
		                  .SemanticSlots = {u"Agent"},
		                  .FillerCondition = u"Noun",
		                  .AgreementRule = AgreementRules.Add(u"Doer", {{{.Categories = {u"Number"}}}})});
		// The realization asks for a singular and the diathesis of the form Direct for a plural,
		// so a test can tell which of them a restriction comes from. Object can't be common to
		// conjuncts, even though the conjunction rule lists it.
		SurfaceSlots.Add({.Name = u"Object",
		                  .Realizations = {{u"Patient", u"Singular"}},
		                  .FillerCondition = u"Noun",
		                  .CanBeCommonInConjunction = false});
		SurfaceSlots.Add({.Name = u"Particle", .Type = TSurfaceSlotType::Idiomatic});
	}

	void describeParadigm()
	{
		using enum TGrammarCategoryKind;
		Grammar.AddCategory({u"Clause", UniversalSyntactic, {u"Finite", u"Command"}});
		Grammar.AddCategory({u"Frame", UniversalSyntactic, {u"Direct", u"Phrasal", u"Bare"}});
		// Finite needs a doer. Command has no slot but allows only the singular, so a plural verb
		// without a doer has no form left at this level.
		const auto clause = SyntParadigms.AddLevel(
			u"Clause", {{u"Finite", {{u"Doer"}}}, {.Grammeme = u"Command", .Condition = u"Singular"}});
		// Object, Particle and no slot at all exclude one another, as each belongs to another form
		// of the same level.
		const auto frame = SyntParadigms.AddLevel(
			u"Frame", {{u"Direct", {{u"Object"}}, {{u"Patient", {u"Object"}, {}, u"Plural"}, {u"Agent", {u"Object"}}}},
		               {.Grammeme = u"Phrasal", .Slots = {{u"Particle", {}, Off}}, .Quality = -300},
		               {u"Bare"}});
		SyntParadigms.Add(
			{.Name = u"Kicks",
		     .Categories = {u"PartOfSpeech", u"Number"},
		     .Condition = u"Verb",
		     .UniversalLevels = {clause, frame},
		     .Order = {{u"Plain", u"Doer, core, Particle, Object"}, {u"Fronted", u"Object, Doer, core", u"Plural"}}});
	}

	void describeRules()
	{
		ConjunctionRules.Add(
			{.Name = u"List",
		     .ConjunctCondition = u"Finite",
		     .AllowedCommonSlotRules = {ConjunctionRules.AddCommonSlotRule({u"Shared", {u"Doer", u"Object"}})},
		     .Punctuators = {{Comma}}});
		// The three templates fail at different points. Gap can be met by Finite with Direct.
		// Clash wants two slots from rival forms of one level, and Noun wants a slot that this
		// paradigm doesn't have.
		EllipsisTemplates.Add({u"Gap", {{.Members = {{.SurfaceSlots = {u"Doer"}}, {.SurfaceSlots = {u"Object"}}}}}});
		EllipsisTemplates.Add(
			{u"Clash", {{.Members = {{.SurfaceSlots = {u"Particle"}}, {.SurfaceSlots = {u"Object"}}}}}});
		EllipsisTemplates.Add({u"Noun", {{.Members = {{.SurfaceSlots = {u"Attribute"}}}}}});

		// The idiom belongs to Kick alone, the others to Process, from which both verbs inherit.
		// "alone" has no children and so needs no other word in the sentence, and "special" is
		// left out unless it is requested.
		Collocations.Add(Kick, {.Name = u"kick off",
		                        .Root = {.Children = {{.Classes = {Off}, .SurfaceSlots = {u"Particle"}}}},
		                        .Kind = CCollocation::TKind::Idiom});
		Process.InheritsCollocations = Kick.InheritsCollocations = Push.InheritsCollocations = true;
		Collocations.Add(Process, {.Name = u"… the bucket", .Root = {.Children = {{.Classes = {Bucket}}}}});
		Collocations.Add(Process, {.Name = u"alone", .Root = {.Condition = u"Verb"}});
		Collocations.Add(Process, {.Name = u"special", .Root = {}, .IsOnRequest = true});
	}
};

class ChildSlotsOfModel : public testing::Test {
protected:
	using CNames = std::vector<std::u16string>;
	using CNumbers = std::vector<int>;
	// Indices into ChildSlots, in the order in which the constructor adds them. They are not slot
	// numbers: the sets of the graph need GetSlotNumber.
	enum { Doer, Object, Particle };

	CKickGrammar grammar;
	const CCompiledDictionary compiled{grammar};
	const CSemanticDictionary& dictionary = *compiled;
	// The grammar adds its own paradigm after those it inherits, so it is the last.
	const CSyntParadigm& paradigm = *dictionary.SyntParadigms()[dictionary.SyntParadigms().Count() - 1];
	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	const std::unique_ptr<CGenericLexicalStructure> words = CSmallText(SmallLanguage(), u"cats").Build();
	CSembraHeap heap{nullptr};
	std::optional<CGenericConstituentsGraph> graph;
	// Declared after the heap, so it is destroyed first and the heap is no longer the current one
	// when it goes.
	std::optional<CMemoryManagerSwitcher> sentenceHeap;
	CGenericModel* model = nullptr;

	// A model with every form of the paradigm, and a child slot for each of their slots.
	ChildSlotsOfModel()
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		// Without an enabled source only idioms would be collected, as the last step of the
		// collocation test shows.
		context.Switches.EnabledCollocationSources.Add(0);
		graph.emplace(dictionary, nullptr, *words, words->GetBegin(), words->GetEnd());
		graph->AllModelsGrammarValue = graph->UniversalGrammarValue;
		sentenceHeap.emplace(&heap);

		model = &MakeModel({Value()});
		for (const CSyntParadigmLevel* forms : paradigm.GetUniversalLevels()) {
			CGenericParadigmLevel& level = model->ParadigmLevels.emplace_back();
			for (const CSyntForm* form : *forms) {
				for (const CSurfaceSlotInstance* instance : form->GetSurfaceSlots()) {
					CGenericChildSlot& slot = model->AddChildSlot(*instance);
					slot.Level = static_cast<int>(model->ParadigmLevels.size()) - 1;
					// The form itself is added only after its slots, so the present count is the
					// index it will get.
					slot.Forms.Add(level.FormCount());
				}
				CGenericSyntFormVariant& variant = level.Forms.emplace_back(form, model->ActiveClasses);
				for (const CDiathesisRelation& diathesis : form->GetDiatheses())
					variant.Diatheses.push_back({&diathesis, model->ActiveClasses});
			}
		}
		// This needs the levels, forms and slots complete, since a slot takes its quality from the
		// forms that have it, such as the -300 of Phrasal.
		model->CalculateChildSlotClassesAndQuality();
	}

	CGenericModel& MakeModel(const std::vector<CGrammarValueSet>& arcValues)
	{
		CModelVariant variant;
		variant.GrammarValues.append_range(arcValues);
		dictionary.FindLexemesByText(u"kick", variant.Lexemes);
		return *new CGenericModel(*graph, {&variant, 1}, Value(), paradigm,
		                          std::array{Class(grammar.Kick), Class(grammar.Push)});
	}
	const CSemanticClass* Class(const CKickGrammar::CClass& description) const
	{
		return dictionary.GetClass(description.Number);
	}
	CGenericChildSlot& Slot(int index) const { return model->ChildSlots[index]; }
	CGrammarValueSet Value(const CNames& grammemes = {}) const
	{
		auto value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		// A grammeme that contradicts an earlier one makes the test fail here and not in some
		// later comparison.
		for (const std::u16string& name : grammemes)
			EXPECT_TRUE(value.SelectGrammeme(dictionary.FindGrammemeByName(name)));
		return value;
	}
	// Those of the number and of the two levels.
	std::string Text(const CGrammarValueSet& value) const
	{
		std::string text;
		for (const char16_t* name : {u"Singular", u"Plural", u"Finite", u"Command", u"Direct", u"Phrasal", u"Bare"}) {
			if (value.AllowsGrammeme(dictionary.FindGrammemeByName(name)))
				(text += text.empty() ? "" : " ") += Utf8Str(name);
		}
		return text;
	}
	static CNumbers Numbers(const CDynamicBitSet& set) { return {set.begin(), set.end()}; }
};

TEST_F(ChildSlotsOfModel, AFillerOrItsLackChoosesTheForms)
{
	CGrammarValueSet filled = Value(), empty = Value(), plural = Value({u"Plural"});
	// A filled Object leaves only Direct. An unfilled Doer rules out Finite, and the Command that
	// remains takes the plural away; so a value that is plural from the start fails.
	EXPECT_TRUE(model->CheckSlotFormsGrammarValue(Slot(Object), filled));
	EXPECT_EQ(Text(filled), "Singular Plural Finite Command Direct");
	EXPECT_TRUE(model->RestrictValueToFormsWithoutSlot(Slot(Doer), empty));
	EXPECT_EQ(Text(empty), "Singular Command Direct Phrasal Bare");
	EXPECT_FALSE(model->RestrictValueToFormsWithoutSlot(Slot(Doer), plural));
	EXPECT_FALSE(HasFormCompatibleWithGrammarValue(*model, Slot(Particle), filled));
	EXPECT_EQ(Slot(Particle).FormQuality, CQuality(-300));

	// Command no longer allows class 0, which therefore can't do without a doer; class 1 still
	// can.
	model->ParadigmLevels[0].Forms[1].Classes.Remove(0);
	CDynamicBitSet classes = model->ActiveClasses;
	EXPECT_TRUE(model->RestrictClassesToFormsWithoutSlot(Slot(Doer), classes));
	EXPECT_EQ(Numbers(classes), CNumbers{1});

	graph->RuleSlots.Add(Slot(Doer).GetSlotNumber());
	graph->ControlRuleSlots = graph->RuleSlots;
	plural = Value({u"Plural"});
	EXPECT_TRUE(model->RestrictValueToFormsWithoutSlot(Slot(Doer), plural)) << "control may supply the doer";
}

TEST_F(ChildSlotsOfModel, AParentAgreesWithSomeArcOfItsChild)
{
	const CGrammarValueSet noun = Value();
	// The slot takes nouns, so only the first arc counts, and its plural passes to the parent by
	// agreement in number. The singular arc is a verb and can't help a singular parent.
	const CGenericModel& child = MakeModel({Value({u"Plural", u"Noun"}), Value({u"Singular", u"Verb"})});
	for (const bool byGrammemes : {false, true}) {
		model->ParadigmLevels[0].IsGrammemeDetermined = byGrammemes;
		CGrammarValueSet parent = Value();
		EXPECT_TRUE(model->RestrictParentValueByChild(Slot(Doer), model->ActiveClasses, child, noun, parent));
		EXPECT_EQ(Text(parent), "Plural Finite Direct Phrasal Bare");
		parent = Value({u"Singular"});
		EXPECT_FALSE(model->RestrictParentValueByChild(Slot(Doer), model->ActiveClasses, child, noun, parent));
		parent = Value();
		// With no forms to choose from, there is no value left for the parent.
		EXPECT_FALSE(model->RestrictParentValueBySlotForms(Slot(Doer), {}, parent));
	}
}

TEST_F(ChildSlotsOfModel, TheBareCoreLacksWhatNeedsAFillerUnlessAConjunctMayBringIt)
{
	// With nothing filled, only the forms without slots remain: Command, which brings the
	// singular, and Bare. The value for agreement keeps Finite as well, because a doer may be
	// shared with another conjunct; an object or a particle may not, so Direct and Phrasal stay
	// out.
	model->ApplyLevelAgreement(0);
	model->ApplyLevelAgreement(1);
	EXPECT_EQ(Text(model->FixedGrammemesValue), "Singular Command Bare");
	EXPECT_EQ(Text(model->AgreementParentValue), "Singular Plural Finite Command Bare");

	model->CreateOrderRankCalculator();
	model->CollectConjunctionSideSlots(CDynamicBitSet::Full(3));
	// The doer never stands right of the core, so it can be shared only on the left.
	EXPECT_EQ(Numbers(model->LeftConjunctionSlots), CNumbers{Slot(Doer).GetSlotNumber()});
	EXPECT_FALSE(model->RightConjunctionSlots.Contains(Slot(Doer).GetSlotNumber()));
}

TEST_F(ChildSlotsOfModel, ASideValueHasOnlyTheSiblingsThatMayStandNearerOrOpposite)
{
	model->CreateOrderRankCalculator();
	// All slots get the full set before any is calculated, because each calculation looks at the
	// siblings and narrows the set. Object then loses Particle, whose form is a rival of its own.
	for (CGenericChildSlot& slot : model->ChildSlots)
		slot.CompatibleSlots = CDynamicBitSet::Full(3);
	for (CGenericChildSlot& slot : model->ChildSlots)
		model->CalculateChildSlotValues(slot);
	EXPECT_EQ(Numbers(Slot(Object).CompatibleSlots), (CNumbers{Doer, Object}));
	EXPECT_EQ(Text(Slot(Doer).LeftSideValue), "Singular Plural Finite Direct Phrasal Bare");
	EXPECT_EQ(Text(Slot(Object).LeftSideValue), "Singular Plural Finite Command Direct");
	model->CalculateChildSlotConjunctionMask(Slot(Object));
	EXPECT_EQ(Slot(Object).ConjunctionMask, GetPunctuatorSet(grammar.Comma));

	// If the object may no longer precede the doer, no doer can stand nearer to the core on that
	// side. Finite needs one and drops out, and with it the comma, as the list rule joins only
	// finite conjuncts.
	Slot(Doer).PrecedingSlots.Remove(Object);
	model->CalculateChildSlotValues(Slot(Object));
	EXPECT_EQ(Text(Slot(Object).LeftSideValue), "Singular Plural Command Direct") << "the doer comes later";
	model->CalculateChildSlotConjunctionMask(Slot(Object));
	EXPECT_EQ(Slot(Object).ConjunctionMask, 0u);
}

TEST_F(ChildSlotsOfModel, HaveDistancesOnTheSidesWhereTheyHaveRanks)
{
	model->CreateOrderRankCalculator();
	model->CalculateLinkDistanceBounds();
	// Only the second order puts the object on the left, so just bit 1 is set, which gives 2.
	EXPECT_EQ(Slot(Object).LeftRankVariants, 2u);
	EXPECT_EQ(Slot(Doer).LeftDistanceBounds.Coreless, CLinkDistanceStatistics::Unlimited);
	// The doer has no rank on the right, so its bound there is left uncalculated.
	EXPECT_EQ(Slot(Doer).RightDistanceBounds.WithCore, CGenericChildSlot::CDistanceBounds::NotCalculated);
	EXPECT_NE(GetCachedOrderRanks(*model, Value({u"Singular"})), nullptr);
}

TEST_F(ChildSlotsOfModel, AreBuiltWhereTheSentenceHasTheirPunctuators)
{
	for (const CGenericChildSlot& slot : model->ChildSlots) // the sentence has fillers for all
		graph->RecollectCache.insert({slot.SlotInstance, false});
	// The text is of another language, in which some sign has the number that the space has here.
	const std::uint32_t space = GetPunctuatorSet(dictionary.Header().EmptyPunctuator);
	const char16_t sign = static_cast<char16_t>(CSmallLanguage::Text(space).at(0));
	const auto build = [&](char16_t between) -> const CGenericModel& {
		const auto text = CSmallText(SmallLanguage(), std::u16string(u"cat") + between + u"dog").Build();
		graph->LogCoords = new CLogCoordSystem(*text, SmallLanguage().Dictionary(), text->GetBegin(), text->GetEnd());
		graph->UnfillableChildSlots.clear(); // those of the text before
		CGenericModel& built = MakeModel({Value()});
		// A new model has no levels yet, so it borrows those of the fixture; its child slots are
		// then built from their forms.
		built.ParadigmLevels = model->ParadigmLevels;
		built.BuildChildSlots();
		return built;
	};
	// The slots may be separated only by a space. Between the words there is a comma, so no slot
	// could be filled and none is built.
	EXPECT_TRUE(build(u',').ChildSlots.empty());

	const CGenericModel& built = build(sign);
	ASSERT_EQ(built.ChildSlotCount(), 3);
	EXPECT_EQ(built.FindChildSlotIndex(*Slot(Particle).SlotInstance), Particle);
	EXPECT_EQ(built.ChildSlots[Particle].FormQuality, CQuality(-300));
	EXPECT_EQ(built.ChildSlots[Doer].PunctuationMasks.Left.RightEdge, space);
	// The doer stands only on the left, so no punctuator can separate it on the right.
	EXPECT_EQ(built.ChildSlots[Doer].PunctuationMasks.Right.LeftEdge, 0u);
	EXPECT_EQ(Text(built.SlotValue), "Singular Command Bare");
}

TEST_F(ChildSlotsOfModel, AnOmittedWordNeedsTheSlotsOfItsMembersTogether)
{
	for (const CEllipsisTemplate* ellipsis : dictionary.EllipsisTemplates())
		model->EllipsisItems.push_back(ellipsis->GetItems()[0]);
	// The first step looks for each slot alone and drops Noun. The second asks whether the slots
	// fit together and drops Clash; Gap remains and leaves just Finite and Direct.
	EXPECT_TRUE(model->RestrictEllipsisItemsBySlots());
	EXPECT_EQ(model->EllipsisItems.size(), 2u);
	model->RestrictByEllipsisItems();
	EXPECT_EQ(model->EllipsisItems.size(), 1u);
	EXPECT_EQ(Text(model->GrammarValue), "Singular Plural Finite Direct");

	// Without a level the object is gone, and Gap, the last template, with it. A model that has
	// lost all its templates becomes impossible.
	Slot(Object).Level = CGenericChildSlot::NoLevel;
	EXPECT_FALSE(model->RestrictEllipsisItemsBySlots());
	EXPECT_TRUE(model->IsImpossible());
}

TEST_F(ChildSlotsOfModel, CollocationsFollowClassesSourcesAndTheWordsOfTheSentence)
{
	const auto classesOf = [](const CArray<CGenericCollocationEntry>& entries) {
		std::vector<CNumbers> classes;
		for (const CGenericCollocationEntry& entry : entries)
			classes.push_back(Numbers(entry.Classes));
		return classes;
	};
	using CEntries = std::vector<CNumbers>;
	const CArray<CGenericCollocationEntry>& roots = model->Family->CollocationRoots;
	model->CollectCollocationRoots();
	EXPECT_EQ(classesOf(roots), (CEntries{{0, 1}})) << "only the one that needs no other word";

	// This marks both words as present in the sentence, so the two collocations that need them
	// join "alone". The idiom has only class 0, since it belongs to Kick.
	for (const CKickGrammar::CClass* word : {grammar.Off, grammar.Bucket})
		graph->GrammarValueByClassChain[word->Number] = graph->UniversalGrammarValue;
	model->CollectCollocationRoots();
	ASSERT_EQ(classesOf(roots), (CEntries{{0}, {0, 1}, {0, 1}}));
	const CCollocationItem* const particle = &roots[0].Item->GetChildren()[0];
	const CGenericModel::CCollocationItemsByClass items = {{grammar.Process.Number, {particle}}};
	// The item asks for the slot Particle, so the model becomes a candidate for it before the
	// collocations are collected.
	model->CandidateSlots.Add(Slot(Particle).GetSlotNumber());
	model->CollectCollocations(items);
	EXPECT_EQ(classesOf(model->Collocations), (CEntries{{0}, {0, 1}, {0, 1}}));
	model->MarkCollocationChildSlots();
	EXPECT_TRUE(Slot(Particle).InCollocation);
	EXPECT_FALSE(Slot(Object).InCollocation);

	// The subscript is used only to enter the key. It must come before the refresh, which drops
	// the idiom and shifts the roots.
	graph->RuleNodeSet[roots[1].Item];
	// Without class 0 the idiom has no class left and disappears, and with it the mark on
	// Particle; the other roots go on with class 1.
	model->ActiveClasses.Remove(0);
	model->RefreshCollocationRoots();
	model->RefreshCollocations();
	model->MarkCollocationChildSlots();
	EXPECT_EQ(classesOf(roots), (CEntries{{1}, {1}}));
	EXPECT_EQ(classesOf(model->Collocations), (CEntries{{1}}));
	EXPECT_FALSE(Slot(Particle).InCollocation);

	model->ActiveClasses.Add(0);
	context.Switches.EnabledCollocationSources.Clear();
	model->CollectCollocationRoots();
	EXPECT_EQ(classesOf(roots), (CEntries{{0}})) << "idioms don't depend on their source";
}

TEST_F(ChildSlotsOfModel, ASemanticSlotIsRestrictedByDiathesesAndRealizations)
{
	const std::uint16_t agent = grammar.SemanticSlots.Slot(u"Agent"), patient = grammar.SemanticSlots.Slot(u"Patient");
	CArray<CRestrictionPair> restrictions;
	// The plural comes from the diathesis and the singular from the realization. For the agent the
	// diathesis has no condition, so the list is emptied, although Object does serve the agent.
	model->CollectSemanticSlotRestrictions(Slot(Object), patient, restrictions);
	ASSERT_EQ(restrictions.size(), 2u);
	EXPECT_EQ(Utf8Str(restrictions[0].DiathesisRestriction->ToText()), "Plural");
	EXPECT_EQ(Utf8Str(restrictions[1].DiathesisRestriction->ToText()), "Singular");
	model->CollectSemanticSlotRestrictions(Slot(Object), agent, restrictions);
	EXPECT_TRUE(restrictions.empty());

	// The entries must be collected before asking which semantic slots a child slot serves.
	for (const int index : {Doer, Object})
		model->CollectChildSlotSemanticEntries(Slot(index));
	EXPECT_TRUE(model->ChildSlotServesSemanticSlot(Slot(Object), agent));
	EXPECT_FALSE(model->ChildSlotServesSemanticSlot(Slot(Doer), patient));

	CDynamicBitSet classes = model->ActiveClasses;
	// A bucket is a Being and suits Kick. Push is a process and suits nothing here, and once class
	// 0 is removed no class with a Patient is left to take even the bucket.
	EXPECT_TRUE(model->SemanticSlotAcceptsClasses(classes, patient, std::array{Class(*grammar.Bucket)}));
	EXPECT_FALSE(model->SemanticSlotAcceptsClasses(classes, patient, std::array{Class(grammar.Push)}));
	classes.Remove(0);
	EXPECT_FALSE(model->SemanticSlotAcceptsClasses(classes, patient, std::array{Class(*grammar.Bucket)}));
}

} // namespace

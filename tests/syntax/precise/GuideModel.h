/*
 * Sets up a small dictionary and, without any real analysis, one ambiguous generic model from
 * which tests draw precise models. The grammar object describes categories, words, slots and
 * finally a paradigm with its levels. The fixture compiles it, prepares languages and settings,
 * and then fills the model's arcs, masks and levels by hand. Bit numbers and list positions tie
 * the two halves together, so the order of classes, levels and slots matters on both sides.
 */
#pragma once

#include "../rough/SmallText.h"
#include "context/EngineContext.h"
#include "dictionary/rules/SlotControlRule.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "support/TinyGrammar.h"
#include "syntax/precise/PreciseModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

#include <gtest/gtest.h>

// A "guide" is a person or a rail if masculine, and a book or a rail if feminine. It governs an object ("Direct") or,
// in the plural, a particle ("Phrasal"), or nothing ("Bare").
class CGuideGrammar : public CTinyGrammar {
public:
	using CLevels = std::vector<DictionaryWriter::CParadigmLevel>;
	// Describes further levels of the paradigm, and what they need.
	using TExtension = CLevels (*)(CGuideGrammar&);

	// Person, rail and book in this order; the position is the index that Class() takes and the
	// number of the bit in the fixture's class masks.
	std::vector<CClass*> Meanings;

	// The extension runs when categories, words and slots are already described, but before the
	// paradigm gets its own rules and levels. It may therefore refer to the former and add more of
	// its own; without one there are no further levels.
	explicit CGuideGrammar(TExtension extend = nullptr)
	{
		using enum TGrammarCategoryKind;
		IsDraft = true;
		// Gender comes with the lexeme and Animacy with the lexical class, as the words below
		// show. Style, Frame and Focus are chosen by the paradigm instead, which has one level for
		// each of them.
		Grammar.AddCategory({u"Gender", ClassifyingForLexeme, {u"Masculine", u"Feminine"}, u"Masculine", false});
		Grammar.AddCategory({u"Animacy", ClassifyingForLexicalClass, {u"Animate", u"Lifeless"}, u"Lifeless", false});
		Grammar.AddCategory({u"Case", Morphological, {u"Nominative", u"Genitive"}, u"Nominative", false});
		Grammar.AddCategory({u"Tone", Morphological, {u"High", u"Low"}, {}, false});
		Grammar.AddCategory({u"Style", UniversalSyntactic, {u"Plain", u"Slang"}, u"Plain", false});
		Grammar.AddCategory({u"Frame", UniversalSyntactic, {u"Direct", u"Phrasal", u"Bare"}, u"Bare", false});
		Grammar.AddCategory({u"Focus", UniversalSyntactic, {u"Neutral", u"Stressed"}, u"Neutral", false});
		describeWords();
		describeSlots();
		describeParadigm(extend != nullptr ? extend(*this) : CLevels());
	}

private:
	void describeWords()
	{
		const auto add = [&](const char16_t* name, std::u16string_view animacy) {
			// The parent follows from the animacy: "Animate" puts a class under Being, and
			// anything else puts it under Text.
			Meanings.push_back(&Classes.Add({.Name = name,
			                                 .Parent = animacy == u"Animate" ? &Being : &Text,
			                                 .Type = CClass::TType::Lexical,
			                                 .Grammemes = Grammar.Grammemes({animacy})}));
			return Meanings.back();
		};
		CClass* const person = add(u"person", u"Animate");
		CClass* const rail = add(u"rail", u"Lifeless");
		CClass* const book = add(u"book", u"Lifeless");
		// The three classes differ on purpose: a person is not controlled at all, a rail is
		// controlled, and a book can be controlled referentially as well.
		rail->IsControlled = book->IsControlled = book->CanBeReferentiallyControlled = true;
		// Both lexemes share the rail, so that meaning leaves the lexeme open, while a person
		// implies "guide" and a book implies "guida".
		Lexemes.Add({u"guide", Grammar.Grammemes({u"Noun", u"Masculine"}), {person, rail}});
		Lexemes.Add({u"guida", Grammar.Grammemes({u"Noun", u"Feminine"}), {rail, book}});
	}

	void describeSlots()
	{
		SemanticSlots.Add({.Name = u"Patient"});
		// Only the person, Meanings[0], receives this semantic slot, which the diatheses of Direct
		// and Phrasal name.
		ClassSlots.Add(*Meanings[0], {.Slot = u"Patient", .Fillings = {{.Classes = {&Anything}}}});
		SurfaceSlots.AddClass({.Name = u"Complements"});
		SurfaceSlots.AddClass({.Name = u"Objects"});
		SurfaceSlots.Add({.Name = u"Object",
		                  .Class = u"Objects",
		                  .FillerCondition = u"Genitive",
		                  .AgreementRule = AgreementRules.Add(u"Object", {{{.Categories = {u"Gender"}}}})});
		SurfaceSlots.Add({.Name = u"Particle", .Class = u"Complements"});
		EllipsisTemplates.Add({u"Gap", {{.Classes = {&Text}, .Condition = u"Plural"}}});
	}

	void describeParadigm(CLevels levels)
	{
		// Both rules look at all children in Object and differ only in their name and condition,
		// so a test can tell which frame brought its rule.
		const auto rule = [&](const char16_t* name, const char16_t* condition) {
			return ControlRules.AddCheckDescendantRule(
				name, {condition, u"Object", CSlotCheckDescendantRule::TCheckType::AllChildren});
		};
		const auto many = rule(u"Many", u"Plural");
		const auto one = rule(u"One", u"Singular");
		const auto style = SyntParadigms.AddLevel(u"Style", {{u"Plain"}, {.Grammeme = u"Slang", .Quality = -50}});
		// Number decides which frames compete. In the singular these are Direct at -10 and Bare at
		// -100, in the plural Direct at -10 and Phrasal at -300, so Direct is the cheapest in
		// both.
		const auto frame =
			SyntParadigms.AddLevel(u"Frame", {{.Grammeme = u"Direct",
		                                       .Slots = {{u"Object"}},
		                                       .Diatheses = {{u"Patient", {u"Object"}, {}, u"Plural"}},
		                                       .CheckDescendantRule = many,
		                                       .Quality = -10},
		                                      {.Grammeme = u"Phrasal",
		                                       .Slots = {{u"Object"}, {u"Particle"}},
		                                       .Diatheses = {{u"Patient", {u"Object"}}},
		                                       .Condition = u"Plural",
		                                       .CheckDescendantRule = one,
		                                       .Quality = -300},
		                                      {.Grammeme = u"Bare", .Condition = u"Singular", .Quality = -100}});
		// This level depends on the one before: Neutral needs an object frame, so Bare is left
		// with Stressed, which costs -2000 and needs the nominative. A bare genitive thus finds no
		// form here.
		const auto focus =
			SyntParadigms.AddLevel(u"Focus", {{.Grammeme = u"Neutral", .Condition = u"Direct | Phrasal"},
		                                      {.Grammeme = u"Stressed", .Condition = u"Nominative", .Quality = -2000}});
		// Gathers the slots of the extension's levels for the word orders below. Every name brings
		// its own leading comma, so slots A and B give ", A, B" and no levels give an empty
		// string; either can be appended as it is.
		std::u16string furtherSlots;
		for (const auto& level : levels) {
			for (const auto& instance : level.Slots) {
				if (furtherSlots.find(instance.Slot) == furtherSlots.npos)
					furtherSlots += u", " + instance.Slot;
			}
		}
		// The own levels go in front, which keeps Frame at index 1 for Form() whatever an
		// extension adds. This has to follow the loop above, or Object and Particle would be
		// listed a second time in the orders.
		levels.insert(levels.begin(), {style, frame, focus});
		// The conditions divide the orders by style: Plain puts the object last of the own slots,
		// Fronted puts it before the core. Fronted also asks for the masculine, so a slang
		// feminine meets neither condition.
		SyntParadigms.Add({.Name = u"Guides",
		                   .Categories = {u"PartOfSpeech", u"Number", u"Gender", u"Animacy", u"Case", u"Tone"},
		                   .Condition = u"Noun",
		                   .UniversalLevels = levels,
		                   .Order = {{u"Plain", u"core, Particle, Object" + furtherSlots, u"Plain"},
		                             {u"Fronted", u"Object, core, Particle" + furtherSlots, u"Slang, Masculine"}}});
	}
};

// A generic model of both lexemes with all their classes and forms; only a person can be phrasal. It has two arcs:
// "guide" in the nominative or in the genitive singular, and "guida" in the nominative.
class CGuideModelTest : public testing::Test {
protected:
	using CNames = std::vector<std::u16string>;
	// Each value is the bit of the class at the same position in Meanings: 1, 2 and 4 for
	// positions 0, 1 and 2, and 7 for all of them together.
	enum { Person = 1, Rail = 2, Book = 4, AllMeanings = 7 };

	// The members are initialised in the order of their declaration and each of the first four
	// builds on the one before, so they can't be rearranged.
	CGuideGrammar grammar;
	const CCompiledDictionary compiled{grammar};
	const CSemanticDictionary& dictionary = *compiled;
	// Takes the last paradigm of the dictionary, which must therefore be "Guides".
	const CSyntParadigm& paradigm = *dictionary.SyntParadigms()[dictionary.SyntParadigms().Count() - 1];
	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	const std::unique_ptr<CGenericLexicalStructure> words = CSmallText(SmallLanguage(), u"cats").Build();
	const CGenericLexicalArc arc{SembraEngine::LWT_BracketedOrUnknown, 0, 1};
	CSembraHeap heap{nullptr};
	// These two are optional because they have to wait for the constructor's body, where the
	// context first gets its languages and settings.
	std::optional<CGenericConstituentsGraph> graph;
	std::optional<CMemoryManagerSwitcher> sentenceHeap;
	CGenericModel* generic = nullptr;

	explicit CGuideModelTest(CGuideGrammar::TExtension extend = nullptr) : grammar(extend)
	{
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		graph.emplace(dictionary, nullptr, *words, words->GetBegin(), words->GetEnd());
		sentenceHeap.emplace(&heap);

		const CModelVariant variant{.GrammarValues = {Value({u"Nominative"}), Value({u"Genitive", u"Singular"})},
		                            .Lexemes = {&Lexeme(u"guide"), &Lexeme(u"guida")}};
		generic = new CGenericModel(*graph, {&variant, 1}, Value(), paradigm, std::array{Class(0), Class(1), Class(2)});
		generic->Arcs.resize(2, &arc);
		// Bit 0 is the arc of "guide" and bit 1 that of "guida". A form and a lexeme go together
		// if their masks meet: the nominative with "guida" gives 3 & 2 = 2, but the genitive
		// singular gives 1 & 2 = 0.
		generic->ActiveArcs = generic->GrammarValueArcMasks[0] = 3;
		generic->LexemeArcMasks[0] = generic->GrammarValueArcMasks[1] = 1;
		generic->LexemeArcMasks[1] = 2;
		for (const CSyntParadigmLevel* forms : paradigm.GetUniversalLevels())
			addLevel(*forms);
		generic->IndexLevels();
	}

	static CDynamicBitSet Bits(std::uint32_t word) { return CDynamicBitSet({&word, 1}); }
	const CSemanticClass* Class(int index) const { return dictionary.GetClass(grammar.Meanings[index]->Number); }
	const CLexeme& Lexeme(std::u16string_view lemma) const
	{
		CArray<const CLexeme*> found;
		dictionary.FindLexemesByText(lemma, found);
		return *found.at(0);
	}
	// Everything, but in the categories of these grammemes.
	CGrammarValueSet Value(const CNames& grammemes = {}) const
	{
		auto value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		for (const std::u16string& name : grammemes)
			EXPECT_TRUE(value.SelectGrammeme(dictionary.FindGrammemeByName(name)));
		return value;
	}
	const CSyntForm& Form(std::u16string_view grammeme) const
	{
		// Searches the Frame level alone, so the grammeme must be Direct, Phrasal or Bare; for
		// another one the search would end past the last form.
		const auto& forms = generic->ParadigmLevels[1].Forms;
		return *std::ranges::find(forms, dictionary.FindGrammemeByName(grammeme), [](const auto& form) {
					return form.Form->GetGrammeme();
				})->Form;
	}
	// Phrasal is the frame that has both slots, and the indices follow the order in which it lists
	// them.
	const CSurfaceSlotInstance& Object() const { return *Form(u"Phrasal").GetSurfaceSlots()[0]; }
	const CSurfaceSlotInstance& Particle() const { return *Form(u"Phrasal").GetSurfaceSlots()[1]; }

	CPreciseModel Model(const CNames& grammemes = {}, std::uint32_t classes = AllMeanings) const
	{
		const CPreciseModel* const model = generic->GetOrCreatePreciseModel(Bits(classes), Value(grammemes));
		Verify(model != nullptr, "no such model");
		return *model;
	}
	// The values of a category, and the active forms of all levels.
	std::string Values(const CGrammarValueSet& value, std::u16string_view grammemeOfCategory) const
	{
		// Any grammeme of the category will do, as it serves only to find the category.
		const CGrammeme& grammeme = CGrammeme::Get(&paradigm, dictionary.FindGrammemeByName(grammemeOfCategory));
		return Utf8Str(value.GetCategoryText(grammeme.GetCategory()));
	}
	std::string Forms(const CPreciseModel& model) const
	{
		std::string text;
		for (const CGenericParadigmLevel& level : generic->ParadigmLevels) {
			for (const CGenericSyntFormVariant& form : model.ActiveForms(level))
				text += " " + Utf8Str(CGrammeme::Get(form.Form, form.Form->GetGrammeme()).GetName());
		}
		// Drops the blank before the first name, as in "Plain Direct Neutral". At least one form
		// must be active, since substr(1) throws on an empty string.
		return text.substr(1);
	}

private:
	void addLevel(const CSyntParadigmLevel& forms)
	{
		CGenericParadigmLevel& level = generic->ParadigmLevels.emplace_back();
		for (const CSyntForm* form : forms) {
			const bool isPhrasal = form->GetGrammeme() == dictionary.FindGrammemeByName(u"Phrasal");
			// Phrasal is narrowed to the person, bit 1, and other forms keep all three classes, 7.
			// The diatheses of a form take over its classes.
			CGenericSyntFormVariant& variant = level.Forms.emplace_back(form, Bits(isPhrasal ? Person : AllMeanings));
			variant.SlotTypes = form->GetSlotTypeMask();
			for (const CDiathesisRelation& diathesis : form->GetDiatheses())
				variant.Diatheses.push_back({&diathesis, variant.Classes});
		}
		level.HasDescendantRule = false;
		// The summary is made from the level's forms, so it comes after the loop has added them
		// all.
		generic->SummarizeForms(level);
		generic->MarkGrammemeDeterminedLevel(level);
	}
};

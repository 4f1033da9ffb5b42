/*
 * Describes a small grammar of performers and supplies a fixture that makes synthesis models from
 * it. The grammar is filled in by its constructor, installed as a dictionary and reached through
 * the engine context, which the fixture's constructor loads before it creates the sentence heap.
 * Tests ask for a model, narrow it with a value built from grammeme names, and read its values,
 * forms and lexemes back as text. The slots for epithet and role come from the installed paradigm,
 * so they are the instances that the models themselves use.
 */
#pragma once

#include "context/EngineContext.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/FastStackManager.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/SentenceHeap.h"
#include "support/TinyGrammar.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "synthesis/models/SynthesisModel.h"

#include <gtest/gtest.h>

// A performer is an actor or an actress. The word has an article in the singular and may have one in the plural. It may
// have an epithet, which agrees with it in number and, as a rule, in gender, or in its place a role.
class CPerformerGrammar : public CTinyGrammar {
public:
	// Member initializers run before the constructor body, so the meanings exist by the time the
	// lexemes refer to Performer.
	CClass& Performer = addMeaning(u"performer");
	CClass& Ghost = addMeaning(u"ghost"); // without words

	CPerformerGrammar()
	{
		using enum TGrammarCategoryKind;
		IsDraft = true;
		Grammar.AddCategory({u"Gender", ClassifyingForLexeme, {u"Masculine", u"Feminine"}, u"Masculine", false});
		Grammar.AddCategory({u"Case", Morphological, {u"Nominative", u"Genitive"}, u"Nominative", false});
		Grammar.AddCategory({u"Style", UniversalSyntactic, {u"Plain"}, u"Plain", false});
		Grammar.AddCategory({u"Bond", UniversalSyntactic, {u"Bound"}, u"Bound", false});
		Grammar.AddCategory({u"Tone", UniversalSyntactic, {u"Calm", u"Chatty"}, u"Calm", false});
		Grammar.AddCategory({u"Article", UniversalSyntactic, {u"Indefinite", u"Bare", u"Definite"}, u"Bare", false});
		Grammar.AddCategory({u"Company", UniversalSyntactic, {u"Alone", u"Praised", u"Cast"}, u"Alone", false});
		addLexeme(u"actor", u"Masculine");
		addLexeme(u"actress", u"Feminine");
		// Actor and thespian are both masculine, so gender can't decide between them; the mark as
		// a bad variant tells them apart.
		addLexeme(u"thespian", u"Masculine").BadVariantsForSynthesis = {&Performer};
		describeParadigm();
		EllipsisTemplates.Add(
			{u"Gap", {{.Condition = u"Plural", .Members = {{.Classes = {&Being}, .IsEllipted = true}}, .Centre = 0}}});
	}

private:
	CClass& addMeaning(std::u16string name)
	{
		return Classes.Add({.Name = name, .Parent = &Being, .Type = CClass::TType::Lexical});
	}
	DictionaryWriter::CLexemeDescription& addLexeme(std::u16string lemma, std::u16string_view gender)
	{
		return Lexemes.Add({lemma, Grammar.Grammemes({u"Noun", gender}), {&Performer}});
	}

	void describeParadigm()
	{
		const auto meaningOf = [this](std::u16string_view name) {
			return &*std::ranges::find(Classes.All(), name, &CClass::Name);
		};
		SurfaceSlots.Add({.Name = u"PerformerArticle"});
		SurfaceSlots.AddClass({.Name = u"Companions"});
		// Both groups of the agreement must hold, and one variant is enough within a group. Gender
		// may agree or, as a rare case, be ignored; number has no such way out. A masculine
		// performer may thus have a feminine epithet, but a singular one can't have a plural
		// epithet.
		SurfaceSlots.Add({.Name = u"Epithet",
		                  .Class = u"Companions",
		                  .SemanticSlots = {u"Quality"},
		                  .AgreementRule = AgreementRules.Add(
							  u"Epithet", {{{.Categories = {u"Gender"}}, {.Categories = {}, .IsRare = true}},
		                                   {{.Categories = {u"Number"}}}})});
		SurfaceSlots.Add({.Name = u"Role", .Class = u"Companions"});
		// Plain is the only form of Style, so its -7 falls on each performer alike and favours no
		// form over another. Bound admits three of the four pairs of number and case: both plural
		// ones and the singular genitive. Indefinite is for the singular and Bare for the plural,
		// both free of cost, while Definite fits either number at -5. A performer without further
		// demands therefore has the article a in the singular and none in the plural.
		SyntParadigms.Add(
			{.Name = u"Performers",
		     .Categories = {u"PartOfSpeech", u"Number", u"Gender", u"Case"},
		     .Condition = u"Noun",
		     .UniversalLevels = {
				 SyntParadigms.AddLevel(u"Style", {{.Grammeme = u"Plain", .Quality = -7}}),
				 // No single value can say that the singular has no nominative.
				 SyntParadigms.AddLevel(u"Bond", {{.Grammeme = u"Bound", .Condition = u"Plural | Genitive"}}),
				 SyntParadigms.AddLevel(u"Tone", {{u"Calm"}, {.Grammeme = u"Chatty", .Genre = TGenre::Informal}}),
				 SyntParadigms.AddLevel(u"Article", {{.Grammeme = u"Indefinite",
		                                              .Slots = {{u"PerformerArticle", {}, meaningOf(u"a")}},
		                                              .Condition = u"Singular"},
		                                             {.Grammeme = u"Bare", .Condition = u"Plural"},
		                                             {.Grammeme = u"Definite",
		                                              .Slots = {{u"PerformerArticle", {}, meaningOf(u"the")}},
		                                              .Quality = -5}}),
				 SyntParadigms.AddLevel(
					 u"Company",
					 {{u"Alone"},
		              {u"Praised", {{u"Epithet"}}},
		              {u"Cast", {{u"Epithet"}, {u"Role", u"Nominative"}}, {{u"Agent", {u"Role"}, u"Plural"}}}})}});
	}
};

class CPerformerModelTest : public testing::Test {
protected:
	using CNames = std::vector<std::u16string_view>;
	using CModelHolder = std::unique_ptr<CSynthesisModel>;
	using enum CSynthesisModel::TProform;
	using enum CSynthesisModel::TEmergency;

	CPerformerGrammar grammar;
	// The dictionary is built from grammar and the scope is set on context, so each must stay
	// declared after the member it uses.
	const CInstalledDictionary installed{grammar};
	CEngineContext context;
	const CEngineContextScope contextScope{context};
	const CGrammarValueConstraintChain root = {};
	std::optional<CSentenceHeap> sentenceHeap;

	CPerformerModelTest()
	{
		context.SetLanguages(English, English);
		context.LoadSettings({});
		sentenceHeap.emplace();
	}

	const CSemanticDictionary& dictionary() const { return context.GetDictionary(English); }
	const CSyntParadigm& paradigm() const
	{
		// Performers is the last paradigm that the grammar adds; one added after it would be taken
		// in its place.
		return *dictionary().SyntParadigms()[dictionary().SyntParadigms().Count() - 1];
	}
	const CSemanticClass& classOf(const CTinyGrammar::CClass& described) const
	{
		return *dictionary().GetClass(described.Number);
	}
	CModelHolder make(CSynthesisModel::TProform proform = Never, CSynthesisModel::TEmergency emergency = No) const
	{
		return CSynthesisModel::CreateForClass(classOf(grammar.Performer), paradigm(), proform, emergency);
	}

	// Everything, but in the categories of these grammemes.
	CGrammarValueSet value(const CNames& grammemes) const
	{
		auto set = CGrammarValueSet::Create(paradigm().GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		for (const std::u16string_view name : grammemes)
			EXPECT_TRUE(set.SelectGrammeme(dictionary().FindGrammemeByName(name)));
		return set;
	}
	std::uint16_t slot(std::u16string_view name) const { return grammar.SurfaceSlots.Slot(name); }
	const CSurfaceSlotInstance& epithet() const { return *companions()[0]; }
	const CSurfaceSlotInstance& role() const { return *companions()[1]; } // it takes nominatives

	std::string valuesOf(const CSynthesisModel& model, std::u16string_view category) const
	{
		return Utf8Str(model.GrammarValue.GetCategoryText(dictionary().FindCategoryByName(category)));
	}
	// The allowed forms of the open levels: "Bound, Calm, Bare|Definite".
	static std::string formsOf(const CSynthesisModel& model)
	{
		std::string text;
		// The index counts open levels, not the levels of the paradigm. The rows expected by the
		// tests begin with Bound, so Style, with its single unconditional form, isn't among them.
		for (std::size_t level = 0; level < model.OpenLevels->size(); ++level) {
			text += text.empty() ? "" : ", ";
			std::string forms;
			for (const CSyntForm* const form : model.GetAllowedForms(level))
				forms += (forms.empty() ? "" : "|") + Utf8Str(CGrammeme::Get(form, form->GetGrammeme()).GetName());
			text += forms;
		}
		return text;
	}
	static std::string lexemesOf(const CSynthesisModel& model)
	{
		std::string text;
		for (const CLexeme* const lexeme : model.Lexemes)
			text += (text.empty() ? "" : " ") + Utf8Str(lexeme->GetLemma());
		return text;
	}

private:
	const CObjectList<CSurfaceSlotInstance>& companions() const
	{
		const auto& levels = paradigm().GetUniversalLevels();
		const TGrammarCategory company = dictionary().FindCategoryByName(u"Company");
		// Cast is the third form of the Company level, hence the 2, and the one form that opens
		// both slots: first the epithet, then the role.
		return (**std::ranges::find(levels, company, &CSyntParadigmLevel::GetCategory))[2]->GetSurfaceSlots();
	}
};

/*
 * Describes a draft dictionary in memory and compiles it, so that a test can give order rules to a
 * verb paradigm and look at the outcome. The constructor fills the grammar and the surface slots;
 * a test may still change the description and the slots before it calls Compile, which adds the
 * level and the paradigm and keeps the compiled dictionary. Whatever reads the compiled dictionary
 * needs that call first, while slot names come from the description alone.
 */
#pragma once

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "support/CompiledDictionary.h"

// Verbs with one form that opens some slots, for tests that give them an order.
class COrderGrammar {
public:
	using CRules = std::vector<DictionaryWriter::COrderRuleDescription>;

	DictionaryWriter::CDictionary Description{1033};
	// Compile copies these into the one form, so a change made after it has no effect. The names
	// are those of surface slots that the constructor adds.
	std::vector<DictionaryWriter::CSlotInstanceDescription> Slots = {
		{u"Subject", u"Noun | Pronoun"}, {u"Object", u"Noun | Pronoun"}, {u"Adverbial", u"Adverb"}};

	COrderGrammar()
	{
		using enum TGrammarCategoryKind;
		Description.IsDraft = true; // it has no words
		DictionaryWriter::CGrammar& grammar = Description.Grammar;
		grammar.AddCategory({u"PartOfSpeech", Morphological, {u"Noun", u"Pronoun", u"Adverb", u"Verb"}});
		grammar.AddCategory({u"Mood", Morphological, {u"Statement", u"Question", u"Command"}});
		grammar.AddCategory({u"Government", LexicalSyntactic, {u"Governing"}});
		CMainHeader& header = Description.Header;
		header.OrderPositionCategory = grammar.AddCategory({u"Zone", Predefined, {u"Anywhere", u"Topic"}, u"Anywhere"});
		header.CommonChildCategory = grammar.AddCategory({u"Sharing", Predefined, {u"Own", u"Shared"}, u"Own"});
		header.DoubleConjunctionCategory =
			grammar.AddCategory({u"Pairing", Predefined, {u"Alone", u"Paired"}, u"Alone"});

		DictionaryWriter::CSurfaceSlots& slots = Description.SurfaceSlots;
		// Comes before the slot Inside, which names this class.
		slots.AddClass({.Name = u"Inner", .IsInternal = true});
		slots.Add({.Name = u"Subject"});
		slots.Add({.Name = u"Object"});
		slots.Add({.Name = u"Adverbial", .AllowsMultipleFilling = true});
		slots.Add({.Name = u"Marker", .CanBeRight = false, .IsNeverCommonInConjunction = true});
		slots.Add({.Name = u"Inside", .Class = u"Inner"});
		slots.Add({.Name = u"Rest"});
	}

	// Ends the description; the rest is for afterwards.
	void Compile(const CRules& order)
	{
		// The label is kept because Form finds the compiled level by its record. A second call
		// would add another level and paradigm to the same description.
		level = Description.SyntParadigms.AddLevel(u"Government", {{.Grammeme = u"Governing", .Slots = Slots}});
		Description.SyntParadigms.Add({.Name = u"Verbs",
		                               .Categories = {u"Mood", u"Government", u"Pairing"},
		                               .LexicalLevels = {level},
		                               .Order = order});
		compiled.emplace(Description);
	}
	const CCompiledDictionary& Dictionary() const { return *compiled; }
	// Index 0 is the paradigm from Compile as long as the test has added none before it.
	const CSyntParadigm& Verbs() const { return *(*compiled)->SyntParadigms()[0]; }
	const CSyntForm& Form() const { return *(*compiled->Get<CSyntParadigmLevel>(level.Record))[0]; }

	std::string SlotName(int slot) const
	{
		return Utf8Str(Description.SurfaceSlots.Description(static_cast<std::uint16_t>(slot)).Name);
	}
	// Everything, but in the categories of these grammemes.
	CGrammarValueSet Value(std::initializer_list<std::u16string_view> grammemes = {}) const
	{
		CGrammarValueSet value = CGrammarValueSet::CreateUniversal(**compiled, CGrammarValueSet::TValues::Defaults);
		const std::vector<TGrammeme> numbers = Description.Grammar.Grammemes(grammemes);
		// All categories are cleared before any grammeme is added. In a single loop, Statement and
		// Question would leave only Question, since the second would clear Mood again.
		for (const TGrammeme grammeme : numbers)
			value.ClearCategory(Description.Grammar.CategoryOf(grammeme));
		for (const TGrammeme grammeme : numbers)
			value.AddGrammeme(grammeme);
		return value;
	}

private:
	DictionaryWriter::CParadigmLevel level;
	std::optional<CCompiledDictionary> compiled;
};

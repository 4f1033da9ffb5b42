/*
 * Drives the synthesizer on a small grammar of verbs and lets a test inspect or change the tree
 * that comes out. A derived class first adds its words, roles and slots and describes its
 * paradigms. Then say parses a notation, synthesizes it and keeps the first result in said, on
 * which node, setNumber and wordsOf work. They use said without a check, so say must come before
 * them.
 */
#pragma once

#include "../hypotheses/HypothesisTest.h"
#include "dictionary/words/Lexeme.h"
#include "synthesis/models/SynthesisModel.h"

// A sentence that is said, and what has become of its words.
class CControlTest : public CHypothesisTest {
protected:
	// The forms of verbs that want something done, or do it to somebody. Their slots and roles must stand already.
	void describeWishes(std::vector<DictionaryWriter::CParadigmLevel> otherLevels = {},
	                    std::u16string order = u"Subject, core, Object, Infinitive")
	{
		// The roles decide between the two: Content has a slot only in Intransitive and Patient
		// only in Transitive.
		const auto level = grammar.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Intransitive",
		                     .Slots = {{u"Subject", u"Noun"}, {u"Infinitive", u"Verb"}},
		                     .Diatheses = {{u"Agent", {u"Subject"}}, {u"Content", {u"Infinitive"}}}},
		                    {.Grammeme = u"Transitive",
		                     .Slots = {{u"Subject", u"Noun"}, {u"Object", u"Noun"}},
		                     .Diatheses = {{u"Agent", {u"Subject"}}, {u"Patient", {u"Object"}}}}});
		grammar.SyntParadigms.Add({.Name = u"Wishes",
		                           .Categories = {u"PartOfSpeech", u"Number"},
		                           .Condition = u"Verb",
		                           .UniversalLevels = std::move(otherLevels),
		                           .LexicalLevels = {level},
		                           .Order = {{u"Statement", std::move(order)}}});
	}

	CConstituentHypotheses search(const std::string& notation)
	{
		const CConstituentHypothesis& start = make(notation);
		CConstituentHypotheses choices, results;
		start.GenerateHypotheses(TPass::First, choices);
		// Stops at the first choice that gives a result, so an empty return means that none of the
		// choices could be said.
		for (std::size_t i = 0; i < choices.size() && results.empty(); ++i)
			synthesizer->SynthesizeConstituent(*choices[i], results);
		return results;
	}
	// The best tree. Tests may add links to it.
	CConstituentHypothesis& say(const std::string& notation)
	{
		const CConstituentHypotheses results = search(notation);
		Verify(!results.empty(), "nothing can be said");
		said = results[0];
		return *said;
	}

	CConstituent& node(std::string_view name) const
	{
		CConstituentIdMap nodes;
		said->Structure->Root->AddSubtreeToIdMap(nodes);
		// Names are known to the parsed tree only, while the result has nodes of its own; the ID
		// is what the two share.
		return *nodes.at((*tree)[name].ID);
	}
	void setNumber(std::string_view name, std::u16string_view number) const
	{
		CConstituent& changed = node(name);
		// The model is copied and the copy narrowed, so the old one stays as it was for whoever
		// else holds it.
		auto* const model = new CSynthesisModel(*changed.Model);
		CGrammarValueSet value = model->GrammarValue;
		Verify(value.SelectGrammeme(dictionary().FindGrammemeByName(number)) && model->RestrictGrammarValue(value));
		changed.SetModel(model);
	}
	// The words that a node may have; "_" for none.
	std::string wordsOf(std::string_view name) const
	{
		const CSynthesisModel& model = *node(name).Model;
		// A word that is left unsaid gives "_", and a pronoun that is said gives its lemma, such
		// as "man".
		std::string text = model.IsProform() ? "_" : "";
		CArray<const CLexeme*> lexemes;
		model.GetAllowedLexemes(lexemes);
		for (const CLexeme* const lexeme : lexemes)
			text += (text.empty() ? "" : " ") + Utf8Str(lexeme->GetLemma());
		return text;
	}

	CConstituentHypothesis* said = nullptr;
};

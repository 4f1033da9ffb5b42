#pragma once

#include "../hypotheses/HypothesisTest.h"
#include "dictionary/words/Lexeme.h"
#include "synthesis/models/SynthesisModel.h"

// A sentence that is said, and what has become of its words.
class CControlTest : public CHypothesisTest {
protected:
	CConstituentHypotheses search(const std::string& notation)
	{
		const CConstituentHypothesis& start = make(notation);
		CConstituentHypotheses choices, results;
		start.GenerateHypotheses(TPass::First, choices);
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
		return *nodes.at((*tree)[name].ID);
	}
	void setNumber(std::string_view name, std::u16string_view number) const
	{
		CConstituent& changed = node(name);
		auto* const model = new CSynthesisModel(*changed.Model);
		CGrammarValueSet value = model->GrammarValue;
		Verify(value.SelectGrammeme(dictionary().FindGrammemeByName(number)) && model->RestrictGrammarValue(value));
		changed.SetModel(model);
	}
	// The words that a node may have; "_" for none.
	std::string wordsOf(std::string_view name) const
	{
		const CSynthesisModel& model = *node(name).Model;
		std::string text = model.IsProform() ? "_" : "";
		CArray<const CLexeme*> lexemes;
		model.GetAllowedLexemes(lexemes);
		for (const CLexeme* const lexeme : lexemes)
			text += (text.empty() ? "" : " ") + Utf8Str(lexeme->GetLemma());
		return text;
	}

	CConstituentHypothesis* said = nullptr;
};

#pragma once

#include "synthesis/hypotheses/HypothesisTest.h"
#include "synthesis/models/SynthesisModel.h"

// Target sentences as the search leaves them: each node stands in its slot and has its model.
class CTargetTreeTest : public CHypothesisTest {
protected:
	using CHypothesisTest::CHypothesisTest;

	CConstituentHypothesis& finish(const std::string& notation)
	{
		CConstituentHypothesis& root = make(notation);
		tree->Root->ForEachInSubtree([this](CConstituent& node) {
			node.SetModel(makeModel(*node.Class).release());
			for (CConstituentChild& entry : node.Children) {
				if (entry.SurfaceSlot != UndefinedSurfaceSlot)
					entry.SurfaceSlotRef = &instanceOf(nameOf(dictionary().SurfaceSlots()[entry.SurfaceSlot]));
			}
		});
		return root;
	}

	// In the first paradigm that takes the class.
	std::unique_ptr<CSynthesisModel> makeModel(const CSemanticClass& meaning) const
	{
		for (const CSyntParadigm* const paradigm : dictionary().SyntParadigms()) {
			if (auto model = CSynthesisModel::CreateForClass(meaning, *paradigm, CSynthesisModel::TProform::Never,
			                                                 CSynthesisModel::TEmergency::No))
				return model;
		}
		GenerateInternalError("no paradigm takes the class");
	}

	// Puts nodes before or behind the words of their parents; the others stay among them.
	void setSides(const std::vector<std::string_view>& left, const std::vector<std::string_view>& right) const
	{
		for (const std::string_view node : left)
			(*tree)[node].GetEntryInParent().IsLeft = true;
		for (const std::string_view node : right)
			(*tree)[node].GetEntryInParent().IsRight = true;
	}
	void selectNumber(std::string_view node, std::u16string_view number) const
	{
		CGrammarValueSet value = (*tree)[node].GrammarValue;
		value.SelectGrammeme(dictionary().FindGrammemeByName(number));
		EXPECT_TRUE((*tree)[node].Model->RestrictGrammarValue(value));
		(*tree)[node].GrammarValue = (*tree)[node].Model->GrammarValue;
	}
	// What shared and empty places have: no word of their own.
	void makeEmpty(std::string_view node) const { (*tree)[node].IsSubstitutedProform = true; }
};

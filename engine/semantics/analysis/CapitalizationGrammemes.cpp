// A capital is a word's own when neither the start of a sentence nor the style of a heading explains it.

#include "semantics/analysis/FinalStructureSteps.h"

#include "syntax/collocations/BracketChecks.h"

namespace {

// The brackets that a word stands in.
class CCapitalsGovernor {
public:
	explicit CCapitalsGovernor(const CPreciseConstituent& brackets) : brackets(brackets) {}

	// Then the first word would have one anywhere, like the others.
	bool AreWordsCapitalized()
	{
		if (!answer)
			answer = FindCapitalizedInternalWord(brackets);
		return *answer;
	}

private:
	const CPreciseConstituent& brackets;
	std::optional<bool> answer;
};

// The kinds ascend by how many capitals they call for; -1 without any.
int getHighestCapitalization(CTextCapitalizations kinds) { return static_cast<int>(std::bit_width(kinds.Bits())) - 1; }

bool doBracketsHaveOwnCapital(const CPreciseConstituent& brackets)
{
	const auto callsForCapital = [](const CBracketedConstruction* construction) {
		return construction->GetCapitalization() != SembraEngine::TC_Normal;
	};
	return std::ranges::any_of(GetSelectedConstructions(brackets), callsForCapital) ||
	       getHighestCapitalization(brackets.ParentCapitalization) <
	           getHighestCapitalization(brackets.GetCoreArc()->BracketedConstructionsCapitalization);
}

bool doesWordHaveOwnCapital(const CPreciseConstituent& word, CCapitalsGovernor& governor)
{
	const CGenericLexicalArc* const arc = word.GetCoreArc();
	if (arc == nullptr || AllowsLowerCaseCapitalization(*arc))
		return false;
	const int calledFor = getHighestCapitalization(word.ParentCapitalization);
	return calledFor <= SembraEngine::TC_Normal ||
	       (calledFor == SembraEngine::TC_FirstCap && governor.AreWordsCapitalized());
}

// A value that has already been settled the other way stays so.
void setCapitalizationGrammeme(CPreciseConstituent& node, CCapitalsGovernor& governor)
{
	const CMainHeader& header = node.GetDictionary().Header();
	if (node.IsCoreless() || !node.GrammarValue.GetCategoryTable().HasCategory(header.CapitalizationCategory))
		return;
	const TGrammeme small = CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::CapitalizationCategory);
	CGrammarValueSet value = node.GrammarValue;
	if (node.IsBracketed ? doBracketsHaveOwnCapital(node) : doesWordHaveOwnCapital(node, governor))
		value.ExcludeGrammeme(small);
	else
		value.SelectGrammeme(small);
	node.SetGrammarValue(value);
}

void setCapitalizationOfSubtree(CPreciseConstituent& node, CCapitalsGovernor& governor)
{
	setCapitalizationGrammeme(node, governor);
	CCapitalsGovernor inside(node);
	for (const CPreciseChildSlot& slot : node.Children)
		setCapitalizationOfSubtree(slot.Child(), node.IsBracketed && slot.GetSlot().IsInner() ? inside : governor);
}

} // namespace

void SetCapitalizationGrammemes(CPreciseConstituent& tree)
{
	CCapitalsGovernor governor(tree);
	setCapitalizationOfSubtree(tree, governor);
}

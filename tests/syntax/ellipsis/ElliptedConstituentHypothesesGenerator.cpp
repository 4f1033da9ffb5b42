/*
 * Checks how hypotheses about ellipted constituents are combined into sets of templates, one
 * hypothesis for each constituent, and what quality each set gets. The templates A, B and C live
 * in a dictionary of their own, and allSets() drains the generator into one line.
 */
#include "syntax/ellipsis/ElliptedConstituentHypothesesGenerator.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/precise/HandMadeTrees.h"

namespace {

class ElliptedConstituentHypotheses : public CHandMadeTreeTest {
protected:
	// Apart from the grammar of the sentence, which then has nothing to restore.
	CTinyGrammar withTemplates;
	std::optional<CCompiledDictionary> compiled;
	std::vector<DictionaryWriter::CLabel> labels;

	ElliptedConstituentHypotheses()
	{
		for (const auto& [name, quality] : {std::pair{u"A", 0}, {u"B", 0}, {u"C", -1024}})
			labels.push_back(withTemplates.EllipsisTemplates.Add(
				{.Name = name, .Items = {{.Condition = u"Noun"}}, .Quality = CQuality(quality)}));
		compiled.emplace(withTemplates);
		read();
	}

	const CEllipsisTemplateItem* itemOf(char name)
	{
		// Labels are stored in the order A, B, C, so the letter gives the index.
		return compiled->Get<CEllipsisTemplate>(labels[name - 'A'])->GetItems()[0];
	}

	static std::string allSets(const CElliptedConstituentHypotheses& hypotheses)
	{
		CElliptedConstituentHypothesesGenerator generator(hypotheses);
		CElliptedConstituentHypothesesGenerator::CTemplates templates;
		std::string sets;
		for (CQuality quality; generator.GetNextTemplateSet(templates, quality);) {
			for (const CEllipsisTemplate* const chosen : templates)
				sets += Utf8Str(GetDebugInfoOf(chosen).Name());
			sets += "(" + std::to_string(quality.Units()) + ") ";
		}
		return sets;
	}
};

TEST_F(ElliptedConstituentHypotheses, EachConstituentTakesOneBestFirst)
{
	CConstituent *const first = &word("old"), *const second = &word("cat"), *const third = &word("sleeps");
	const auto as = [&](CConstituent* constituent, char name, int quality = 0) {
		return CElliptedConstituentHypothesis{constituent, itemOf(name), CQuality(quality)};
	};
	EXPECT_EQ(allSets({}), "(0) ");
	EXPECT_EQ(allSets({as(first, 'A'), as(second, 'A'), as(third, 'A')}), "A(-306) ");
	EXPECT_EQ(allSets({as(first, 'B'), as(second, 'A'), as(third, 'C')}), "BAC(-1636) ");
	// The totals fit a charge of 102 for each pair of constituents and 102 more if their templates
	// differ: AC is -1024 - 204 = -1228, and B for both is -100 - 102 = -202. The order follows
	// the sums before these charges, so AB with 0 precedes B with -100.
	EXPECT_EQ(allSets({as(first, 'B', -100), as(second, 'C'), as(first, 'A'), as(second, 'B')}),
	          "AB(-204) B(-202) AC(-1228) BC(-1328) ");
}

} // namespace

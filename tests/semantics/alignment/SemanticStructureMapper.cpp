/*
 * Maps one meaning tree onto another and checks the total price and who was paired with whom.
 * Trees come from a short notation, the mapper works on their roots, and describe asks it for the
 * pair of every node on both sides. Further tests put texts on the nodes to have them compared by
 * letters, and look at the result as it is written to the log.
 */
#include "semantics/alignment/SemanticStructureMapper.h"

#include "support/LogText.h"
#include "support/MeaningTree.h"

namespace {

class SemanticStructureMapper : public CMeaningTreeTest {
protected:
	const CQualityParameters parameters;

	SemanticStructureMapper()
	{
		grammar.SemanticSlots.Add({.Name = u"Object", .AllowsMultipleFilling = true});
		// Dog has a group of its own below Being. As words may go via their parent and groups may
		// not, cat and dog are a pair for 1024.
		CTinyGrammar::CClass& dog = grammar.Classes.Add({.Name = u"Dog", .Parent = &grammar.Being});
		grammar.AddWord(u"dog", u"Noun", dog);
		for (CTinyGrammar::CClass& meaning : grammar.Classes.All())
			meaning.IsTranslationViaParentAllowed = meaning.Type != CTinyGrammar::CClass::TType::Semantic;
	}

	// "100: sleep-sleep cat-dog old-" by the source, then what only the target has.
	static std::string describe(const CSemanticStructureMapper& mapper, const CMeaningTree& source,
	                            const CMeaningTree& target)
	{
		// Every node must have a pair, since the results are used without a check for null. A node
		// without a partner has a pair with one empty side, shown as "old-" or "-old". The second
		// walk skips pairs that have a source, because the first has already listed them.
		std::string text = Utf8Str(UnicodeStr(mapper.GetTotalPenalty().Units())) + ":";
		const auto add = [&](const CSemanticStructureMapper::CMappedConstituent& pair) {
			text += " " + (pair.Source != nullptr ? source.NameOf(pair.Source) : "") + "-" +
			        (pair.Target != nullptr ? target.NameOf(pair.Target) : "");
		};
		source.Root->ForEachInSubtree([&](const CConstituent& node) { add(*mapper.FindBySource(node)); });
		target.Root->ForEachInSubtree([&](const CConstituent& node) {
			if (const auto* const pair = mapper.FindByTarget(node); pair->Source == nullptr)
				add(*pair);
		});
		return text;
	}
	static void setText(CConstituent& node, std::u16string_view text, bool isBracketed = true)
	{
		// A new text object replaces the old one, so nothing remains from an earlier call on the
		// same node.
		node.TextInfo = MakeObject<CConstituentTextInfo>();
		node.TextInfo->Word.Text = text;
		node.TextInfo->IsBracketed = isBracketed;
	}
};

TEST_F(SemanticStructureMapper, FindsTheSmallestDifference)
{
	// A node without a partner costs 1075, so two of them make 2150, whether they are dog and old
	// missing on one side or cat and the on opposite sides. For "sleep" against "cat(Agent:sleep)"
	// the roots must pair although the words differ: 1024 for them and 1075 for the sleep that is
	// left over give 2099.
	const char* const catAndDog = "sleep(Agent:cat, Agent:dog(Quality:old))";
	struct {
		const char *Source, *Target, *Expected;
	} const cases[] = {
		{catAndDog, catAndDog, "0: sleep-sleep cat-cat dog-dog old-old"},
		{catAndDog, "sleep(Agent:dog(Quality:old), Agent:cat)", "512: sleep-sleep cat-cat dog-dog old-old"},
		{catAndDog, "sleep(Agent:cat(Quality:old), Agent:dog)", "1536: sleep-sleep cat-cat dog-dog old-old"},
		{catAndDog, "sleep(Agent:cat, Agent:dog)", "1075: sleep-sleep cat-cat dog-dog old-"},
		{"sleep(Agent:cat)", catAndDog, "2150: sleep-sleep cat-cat -dog -old"},
		{"sleep(Agent:cat)", "sleep(Object:cat)", "512: sleep-sleep cat-cat"},
		{"sleep(Agent:cat)", "sleep(Agent:dog)", "1024: sleep-sleep cat-dog"},
		{"sleep(Agent:cat)", "sleep(Agent:the)", "2150: sleep-sleep cat- -the"},
		// A root has no partner but a root, and who hangs in no role needs the same place.
		{"sleep", "cat(Agent:sleep)", "2099: sleep-cat -sleep"},
		{"sleep(/Subject:cat)", "sleep(/Subject:cat)", "0: sleep-sleep cat-cat"},
		{"sleep(/Subject:cat)", "sleep(/Attribute:cat)", "2150: sleep-sleep cat- -cat"},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(std::string(c.Source) + " - " + c.Target);
		const CMeaningTree source = make(c.Source), target = make(c.Target);
		CSemanticStructureMapper mapper(parameters);
		mapper.Map(source.Root, target.Root);
		EXPECT_EQ(describe(mapper, source, target), c.Expected);
		// A missing tree leaves the earlier result as it was, so the description must not change.
		mapper.Map(source.Root, nullptr);
		EXPECT_EQ(describe(mapper, source, target), c.Expected);
	}
}

TEST_F(SemanticStructureMapper, ComparesWhatNoDictionaryHasByItsLetters)
{
	struct {
		const char16_t *Source, *Target;
		int Penalty;
	} const cases[] = {
		{u"Smith", u"SMITH", 0},
		{u"1,000", u"1000", 256},
		{u"Smith", u"Brown", 2150},
		{u",", u"", 2150},
	};
	for (const auto& c : cases) {
		const CMeaningTree source = make("cat"), target = make("cat");
		// Both nodes have the class of cat, so the letters alone must make the difference. Case
		// does not count, a comma within a number costs 256, and different names stay apart for 2
		// * 1075 = 2150.
		setText(*source.Root, c.Source);
		setText(*target.Root, c.Target);
		CSemanticStructureMapper mapper(parameters);
		mapper.Map(source.Root, target.Root);
		EXPECT_EQ(mapper.GetTotalPenalty().Units(), c.Penalty);

		// Now the letters are the same but only the source is bracketed, and this too keeps the
		// nodes apart. The mapper is cleared first because it is used a second time.
		setText(*target.Root, c.Source, false);
		mapper.Clear();
		mapper.Map(source.Root, target.Root);
		EXPECT_EQ(mapper.GetTotalPenalty().Units(), 2150);
	}
}

TEST_F(SemanticStructureMapper, ShowsItsResultInTheLog)
{
	// Two things change at once: cat becomes dog, and old moves from cat up to sleep. The log must
	// name the change of parent even where the penalty printed beside it is 0.0.
	const CMeaningTree source = make("sleep(Agent:cat(Quality:old))"), target = make("sleep(Agent:dog, Quality:old)");
	CSemanticStructureMapper mapper(parameters);
	mapper.Map(source.Root, target.Root);
	const std::string log = WriteToLog([&](CXmlLog& xml) { mapper.WriteResultToXml(xml); }).Summary();
	EXPECT_THAT(log, testing::StartsWith("MappingResult[Target->TemplateTarget] { TotalPenalty=2.0; "));
	EXPECT_THAT(log, testing::HasSubstr("Penalty=0.0, Parent Changed"));
}

} // namespace

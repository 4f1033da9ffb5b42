// Words of several parts, in a small grammar that joins them.

#include "semantics/analysis/LeftContext.h"
#include "support/MeaningTree.h"
#include "support/SynthesisGrammar.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/words/LexicalSynthesizer.h"

namespace {

struct CCompoundGrammar : CTinyGrammar {
	CCompoundGrammar()
	{
		IsDraft = true; // the trees are made by hand
		Header.CompositeJoinPunctuator = Punctuators.Add({.Name = u"Join", .IsVirtual = true}).Number;
		const std::int32_t hyphen = Punctuators.Add({.Name = u"Hyphen", .Forms = {u"-"}}).Number;
		const std::vector<DictionaryWriter::CSlotPunctuatorsDescription>
			before = {{.Right = Header.CompositeJoinPunctuator}, {.Right = hyphen}},
			behind = {{.Left = Header.CompositeJoinPunctuator}, {.Left = hyphen}};
		SurfaceSlots.Add({.Name = u"Part", .LeftPunctuators = before, .RightPunctuators = behind});
		for (const char16_t* const noun : {u"cup", u"tea", u"milk", u"house"})
			AddWord(noun, u"Noun", Being);
	}
};

class Compounds : public CSynthesisGrammarTest<CCompoundGrammar> {
protected:
	static constexpr std::string_view All = "all";

	// Children stand on the left, but for the one that is named. An asterisk says that something was forced.
	std::string write(std::string_view notation, std::string_view right = {})
	{
		const CMeaningTree tree(dictionary(), notation);
		tree.Root->ForEachInSubtree([&](CConstituent& node) {
			for (CConstituentChild& entry : node.Children) {
				entry.IsRight = right == All || tree.NameOf(entry.Child) == right;
				entry.IsLeft = !entry.IsRight;
			}
			for (int i = 0; node.Model == nullptr; ++i) {
				if (auto model = makeModel(*node.Class, *dictionary().SyntParadigms()[i]))
					node.SetModel(model.release());
			}
		});
		const CLeftContext noSentences;
		const CConstituentSet nothing;
		const CSourceSentenceInfo source = {.LeftContext = noSentences};
		CLexicalSynthesizer words(&tree, nothing, source, *context.Target().Convertor);
		words.Text = CLexicalSynthesizer::TText::Phrase;
		const bool isSound = words.Synthesize();
		return (isSound ? "" : "*") + Utf8Str(words.TakeResult()->GetText());
	}
};

} // namespace

TEST_F(Compounds, AreJoinedAsTheMorphologySays)
{
	EXPECT_EQ(write("cup(/Part:tea)"), "tea-cup");
	EXPECT_EQ(write("cup(/Attribute:old, /Part:tea)"), "old tea-cup");
	EXPECT_EQ(write("cup(/Part:tea(/Attribute:old))"), "old tea-cup") << "what can't join stands apart";
}

TEST_F(Compounds, KeepAllPartsWhereTheyCannotBeJoined)
{
	EXPECT_EQ(write("cup(/Part:tea(/Part:milk, /Attribute:old))", "milk"), "*old teamilkcup");
}

// Each part has several forms, and one that can't be joined is written apart: neither may multiply with their number.
TEST_F(Compounds, MayHaveManyParts)
{
	std::string chain, joined, separate;
	for (int i = 30; i > 1; --i) {
		chain = "/Part:cup" + std::to_string(i) + (chain.empty() ? "" : "(" + chain + ")");
		joined += "cup-";
		separate += "cup";
	}
	EXPECT_EQ(write("cup(" + chain + ")"), joined + "cup");
	EXPECT_EQ(write("cup(" + chain + ")", All), "*" + separate + "cup");
}

/*
 * Checks how a new translation reuses the wording of an earlier one. A template holds the earlier
 * tree, with the place of each word, and its text. If a subtree hasn't changed, SynthesizeSubtree
 * copies its text in one go; otherwise it refuses, the words are copied one by one with
 * CopyWordText, and JoinTemplateWords then restores what stood between them. Both ways work on the
 * segments of the fixture.
 */
#include "synthesis/words/TemplateLexicalSynthesizer.h"

#include "context/QualityParameters.h"
#include "support/MeaningTree.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CWords = std::initializer_list<std::pair<std::string_view, std::u16string_view>>;

class CTemplateLexicalSynthesizerTest : public CMeaningTreeTest {
protected:
	// Owns the models, since nodes are given bare pointers. The trees are local to the tests, so
	// they are gone before this is destroyed.
	std::vector<std::unique_ptr<CSynthesisModel>> models;
	const CQualityParameters parameters;
	// The synthesizer appends its output here, and a test may add segments of its own to play the
	// part of the caller.
	CTemplateLexicalSynthesizer::CSegments segments;

	void giveModels(const CMeaningTree& tree)
	{
		tree.Root->ForEachInSubtree([this](CConstituent& node) {
			for (CConstituentChild& entry : node.Children)
				entry.IsLeft = true;
			const auto& paradigms = node.GetDictionary().SyntParadigms();
			// Takes the first paradigm that yields a model for the class. If none does, the node
			// stays without one.
			for (int i = 0; i < paradigms.Count() && node.Model == nullptr; ++i) {
				using enum CSynthesisModel::TProform;
				if (auto model = CSynthesisModel::CreateForClass(*node.Class, *paradigms[i], Never,
				                                                 CSynthesisModel::TEmergency::No))
					node.SetModel(models.emplace_back(std::move(model)).get());
			}
		});
	}
	// Finds the words in the text, one after the other.
	static CTranslationTemplate makeTemplate(const CMeaningTree& tree, CUnicodeString text, CWords words)
	{
		// The search goes on behind the last word found, so words must be listed in the order of
		// the text and must occur in it. In "the old-old  CAT ... sleeps" they get 0 to 3, 4 to
		// 11, 13 to 16 and 21 to 27.
		std::size_t position = 0;
		for (const auto& [name, word] : words) {
			position = text.find(word, position);
			CConstituentTextInfo& info = *(tree[name].TextInfo = MakeObject<CConstituentTextInfo>());
			info.Word.Begin = static_cast<int>(position);
			info.Word.End = static_cast<int>(position += word.size());
		}
		// Needs a second pass, because the span of a subtree depends on the places of all words in
		// it: that of cat reaches from 0 to 16 in the same example.
		for (const auto& [name, word] : words) {
			const CConstituent::CSourceRange range = tree[name].GetSubtreeSourceSpan();
			tree[name].TextInfo->RangeBegin = range.Begin;
			tree[name].TextInfo->RangeEnd = range.End;
		}
		// The template points into the tree, which must therefore outlive it.
		return {tree.Root, std::move(text)};
	}
	std::string written() const
	{
		std::string text;
		for (const auto& segment : segments)
			text += Utf8Str(segment->Text);
		return text;
	}
	void addWord(CConstituent& node, std::u16string_view text)
	{
		auto word = std::make_unique<CTargetWord>();
		word->Constituent = &node;
		word->Text = text;
		segments.push_back(std::move(word));
	}
	void addSpace()
	{
		segments.push_back(std::make_unique<CTargetPunctuator>());
		segments.back()->Text = u" ";
	}
};

TEST_F(CTemplateLexicalSynthesizerTest, WhatHasntChangedKeepsItsWording)
{
	constexpr std::string_view clause = "sleep(Agent/Subject:cat(/Determiner:the, Quality/Attribute:old))";
	const CMeaningTree earlier = make(clause);
	giveModels(earlier);
	// The double space, the dots and the capitals are things that no synthesis would produce, so
	// they show that the text was copied.
	const CTranslationTemplate translation =
		makeTemplate(earlier, u"the old-old  CAT ... sleeps",
	                 {{"the", u"the"}, {"old", u"old-old"}, {"cat", u"CAT"}, {"sleep", u"sleeps"}});
	const CMeaningTree same = make(clause);
	giveModels(same);
	CTemplateLexicalSynthesizer synthesizer(translation, same, parameters, segments);
	EXPECT_FALSE(synthesizer.NeedsResynthesis(*same.Root));
	ASSERT_TRUE(synthesizer.SynthesizeSubtree(*same.Root));
	EXPECT_EQ(written(), "the old-old  CAT ... sleeps");
	for (const auto& segment : segments)
		EXPECT_TRUE(segment->GeneratedFromTemplate);
}

TEST_F(CTemplateLexicalSynthesizerTest, OnlyChangedWordsAreWrittenAnew)
{
	const CMeaningTree earlier = make("sleep(Agent/Subject:cat(/Determiner:the, Quality/Attribute:old))");
	giveModels(earlier);
	const CTranslationTemplate translation = makeTemplate(
		earlier, u"the old, cat:sleeps", {{"the", u"the"}, {"old", u"old"}, {"cat", u"cat"}, {"sleep", u"sleeps"}});
	const CMeaningTree changed = make("sleep(Agent/Subject:cat(/Determiner:a, Quality/Attribute:old))");
	giveModels(changed);
	// Set by hand, as no translation has been made. The change also counts for cat and sleep,
	// which contain the determiner, so neither can be copied whole, and a refusal must leave no
	// segments behind.
	changed["a"].IsDiffTranslation = true;
	CTemplateLexicalSynthesizer synthesizer(translation, changed, parameters, segments);
	EXPECT_TRUE(synthesizer.NeedsResynthesis(changed["a"]));
	EXPECT_FALSE(synthesizer.SynthesizeSubtree(*changed.Root));
	EXPECT_FALSE(synthesizer.SynthesizeSubtree(changed["cat"]));
	EXPECT_TRUE(segments.empty());

	// The row that the lexical synthesizer would make of it.
	addWord(changed["a"], u"an");
	// The question marks must be overwritten by the words of the template. The cast holds because
	// addWord has just appended a CTargetWord.
	for (const char* const name : {"old", "cat", "sleep"}) {
		addSpace();
		addWord(changed[name], u"?");
		EXPECT_TRUE(synthesizer.CopyWordText(static_cast<CTargetWord&>(*segments.back())));
	}
	// Until now the row reads "an old cat sleeps". Between words that both come from the template,
	// the space gives way to the comma or colon that stood there; the one after "an" stays,
	// because that word is new.
	synthesizer.JoinTemplateWords();
	EXPECT_EQ(written(), "an old, cat:sleeps");
}

} // namespace

/*
 * Applies groups of translations to a whole small sentence and compares the hypotheses that come
 * out. A test makes an English tree, builds translations from its nodes, and hands them to
 * createFor, which translates the structure, wraps its root in a base hypothesis and runs the
 * creator on it. Each result is written as its tree followed by the classes of its nodes. The tree
 * must be made first, because translations refer to its nodes by their IDs.
 */
#include "synthesis/hypotheses/TranslationHypothesesCreator.h"

#include "semantics/translations/AnalysisTranslations.h"
#include "semantics/translations/SemanticStructureTranslator.h"
#include "support/TranslatedMeanings.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/Synthesizer.h"

namespace {

// Hypotheses for the whole sentence, for which all groups of translations are meant.
class TranslationHypotheses : public CTranslatedMeaningTest {
protected:
	TranslationHypotheses()
	{
		for (CTinyGrammar* const grammar : {&english, &russian}) {
			grammar->AddWord(u"dog", u"Noun", grammar->Being);
			grammar->AddWord(u"sad", u"Adjective", grammar->Property);
		}
	}

	CTranslation& classTranslation(std::string_view node, std::u16string_view meaning)
	{
		auto& translation = *new CTranslation((*tree)[node].ID, *(*tree)[node].Class);
		// The class described in the grammar and the one in the built dictionary are different
		// objects; the number leads from one to the other.
		translation.SetTargetClass(*target().GetClass(classOf(russian, meaning).Number));
		return translation;
	}
	std::vector<std::string> createFor(const CArray<CArray<CTranslation*>>& groups)
	{
		CAnalysisTranslations translations;
		translations.Groups = groups;
		// All groups hang on the root, which is also the constituent of the base hypothesis.
		for (int i = 0; i < static_cast<int>(groups.size()); ++i)
			translations.GroupsByAnchor.Add(tree->Root->ID, i);
		const CSourceSentenceInfo source = {.LeftContext = context.LeftContext(), .Translations = &translations};
		CSemanticStructure& structure = TranslateSemanticStructure(*tree, target(), context.LeftContext(), nullptr);
		CSynthesizer synthesizer(structure, source, context.GetGrammarValueConvertor(Russian));
		const CConstituentHypothesis base(*structure.Root, structure, nullptr, synthesizer);

		CConstituentHypotheses created;
		CTranslationHypothesesCreator(base).CreateHypotheses(created);
		std::vector<std::string> texts;
		for (const CConstituentHypothesis* const hypothesis : created) {
			std::string& text = texts.emplace_back(tree->Text(*hypothesis->Constituent) + " |");
			hypothesis->Constituent->ForEachInSubtree(
				[&](const CConstituent& node) { text += " " + Utf8Str(GetDebugInfoOf(node.Class).Name()); });
			EXPECT_TRUE(hypothesis->Structure->AreLinksValid());
			// What came out of translations must not be translated once more, so a second run over
			// a created hypothesis has to yield nothing.
			CConstituentHypotheses none;
			CTranslationHypothesesCreator(*hypothesis).CreateHypotheses(none);
			EXPECT_TRUE(none.empty());
		}
		return texts;
	}
};

TEST_F(TranslationHypotheses, ApplyAFewTranslationsInAllWays)
{
	using testing::ElementsAre;
	make("sleep(Agent:cat, Agent:cat2)");
	CTranslation &first = classTranslation("cat", u"dog"), &second = classTranslation("cat2", u"dog");
	EXPECT_THAT(createFor({{&first, &second}}), ElementsAre("sleep(Agent:cat, Agent:cat2) | sleep dog dog",
	                                                        "sleep(Agent:cat, Agent:cat2) | sleep cat dog",
	                                                        "sleep(Agent:cat, Agent:cat2) | sleep dog cat"));
	EXPECT_THAT(createFor({}), ElementsAre());

	const auto countSubsets = [](int count) {
		return CTranslationHypothesesCreator::BuildTranslationSubsets(count).size();
	};
	// The more translations, the fewer may be left out. Four give 11 subsets, as many as there are
	// ways to omit at most two (1 + 4 + 6); five give 6, omitting at most one (1 + 5); eleven are
	// applied only together.
	EXPECT_EQ(countSubsets(1), 1);
	EXPECT_EQ(countSubsets(4), 11);
	EXPECT_EQ(countSubsets(5), 6);
	EXPECT_EQ(countSubsets(11), 1);
}

// "Old" makes a dog of a cat, but the sad cat stays one.
TEST_F(TranslationHypotheses, GiveEachConjunctANodeOfItsOwnIfOnlyOneIsTranslated)
{
	const auto oldCat =
		addCollocation(english, u"cat", {.Name = u"old cat", .Root = {.Children = {{.Classes = {&english.Property}}}}});
	const auto dogWithProperty = addCollocation(
		russian, u"dog",
		{.Name = u"dog", .Root = {.Children = {{.Classes = {&russian.Property}, .SemanticSlots = {u"Quality"}}}}});
	make("sleep(Agent:cat(Quality:old, Quality:sad)) | old+sad");
	// The English item would take any property, but only "old" is matched here. So "cat" becomes
	// "dog" with "old" below it, while "sad" needs the copy cat'.
	auto& translation = *new CTranslation(match(oldCat, {"cat", "old"}));
	translation.SetTargetItem(rootOf(dogWithProperty, Russian));
	EXPECT_THAT(createFor({{&translation}}),
	            testing::ElementsAre("sleep(Agent:cat(Quality:old), Agent:cat'(Quality:sad)) | sleep dog old cat sad"));
}

} // namespace

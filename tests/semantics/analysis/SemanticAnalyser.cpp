/*
 * Checks how the semantic analyser runs dictionary rules over a meaning tree. A test describes its
 * rules, lets make build the tree, and calls analyse, which fills the result; text and properties
 * are then read from the result's tree and not from the one that was made. Analysis rules run for
 * any target language, unless they are meant for translation only. Translation rules need a target
 * language other than the source, and they leave requests in the result's translations.
 */
#include "semantics/analysis/SemanticAnalyser.h"

#include "semantics/translations/AnalysisTranslations.h"
#include "support/LogText.h"
#include "support/TranslatedMeanings.h"

using namespace DictionaryWriter::Rules;

namespace {

class SemanticAnalyser : public CTranslatedMeaningTest {
protected:
	DictionaryWriter::CLabel body(const CCondition& condition, const CAction& action)
	{
		return english.TransformationRules.Body(Production(condition, action));
	}
	void addRule(DictionaryWriter::CAnalysisRuleDescription rule) { english.TransformationRules.AddAnalysisRule(rule); }

	// English is the source language, so the default means analysis without translation.
	std::string analyse(std::uint16_t language = English)
	{
		CSemanticAnalyser(context.LeftContext(), result, context.GetDictionary(language)).Analyze();
		std::string text = tree->Text(*result.SemanticStructure->Root);
		std::erase_if(text, [](char sign) { return sign == '<' || sign == '>'; }); // these trees have no text
		return text;
	}
	// "cat:a,b old:a"
	std::string properties() const
	{
		std::string text;
		result.SemanticStructure->Root->ForEachInSubtree([&](const CConstituent& node) {
			// The loop takes each element by reference, because the first one is recognised by its
			// address. Nodes without properties add nothing to the text.
			for (const char16_t* const& property : node.NamedProperties) {
				const bool isFirst = &property == node.NamedProperties.data();
				text += (isFirst ? (text.empty() ? "" : " ") + tree->NameOf(&node) + ":" : ",") + Utf8Str(property);
			}
		});
		return text;
	}
};

TEST_F(SemanticAnalyser, RunsEachAnalysisRuleOverTheWholeTreeInItsDirection)
{
	// A mark gets all the way down only if parents come first.
	const auto marksDown = [&](const char16_t* mark) {
		return body({CheckOr({CheckSemanticClass(u"Text"), CheckProperty(mark)}), CheckChild("x")},
		            ModifyVariable("x", AddProperty(mark)));
	};
	addRule({.Name = u"Early", .Body = body(CheckProperty(u"down"), AddProperty(u"early"))});
	addRule({.Name = u"Down", .Body = marksDown(u"down")});
	// A rule without a body is skipped and doesn't disturb those around it.
	addRule({.Name = u"Uncompiled"});
	addRule({.Name = u"Up", .Body = marksDown(u"up"), .VisitsParentsFirst = false});
	addRule({.Name = u"Late", .Body = body(CheckProperty(u"up"), AddProperty(u"late"))});

	make("Text(Content:sleep(Agent:cat(Quality:old)))");
	analyse();
	// Early finds no mark yet, since Down runs after it. With children first, Up gets no further
	// than sleep: cat was visited before sleep had its mark. Late then sees the mark on sleep
	// alone.
	EXPECT_EQ(properties(), "sleep:down,up,late cat:down old:down");
	// The analyser works on a tree of its own, and the one that was made stays unchanged.
	EXPECT_TRUE((*tree)["sleep"].NamedProperties.empty());
	EXPECT_EQ(result.Translations, nullptr);
}

TEST_F(SemanticAnalyser, LeavesOutTheNodesAndLanguagesThatARuleIsNotFor)
{
	addRule({.Name = u"Words", .Body = body(CheckSemanticClass(u"Being"), AddProperty(u"word"))});
	addRule(
		{.Name = u"All", .Body = body(CheckSemanticClass(u"Being"), AddProperty(u"all")), .IsUsedForProform = true});
	addRule({.Name = u"Abroad",
	         .Body = body(CheckSemanticClass(u"Being"), AddProperty(u"abroad")),
	         .IsUsedWithoutTranslation = false});

	make("Text(Content:sleep(Agent:cat, Agent:cat2, Agent:cat3))");
	(*tree)["cat2"].IsSubstitutedProform = true;
	(*tree)["cat3"].GrammarValue = {};
	analyse();
	EXPECT_EQ(properties(), "cat:word,all cat2:all");
	// The second analysis starts from the unchanged tree, so the properties of the first are not
	// doubled. Now the rule for translation runs too, though not for the proform.
	analyse(Russian);
	EXPECT_EQ(properties(), "cat:word,all,abroad cat2:all");
}

TEST_F(SemanticAnalyser, LetsRulesRemoveNodesAndReplaceTheRoot)
{
	addRule({.Name = u"Prune", .Body = body({CheckSemanticClass(u"Being"), CheckChild("x")}, DeleteVariable("x"))});
	addRule({.Name = u"LeaveNothing", .Body = body(CheckSemanticClass(u"Property"), DeleteVariable(This))});
	addRule({.Name = u"Lift",
	         .Body = body({CheckSemanticClass(u"Text"), CheckChild("x")}, ReplaceCurrentConstituent("x"))});

	make("Text(Content:sleep(Agent:cat(Quality:old)))");
	// The first rule removes old from cat, which leaves nothing for the second. The third puts
	// sleep in the place of Text, so it becomes the root and must have no parent.
	EXPECT_EQ(analyse(), "sleep(Agent:cat)");
	EXPECT_EQ(result.SemanticStructure->Root->Parent, nullptr);
	EXPECT_EQ(result.SemanticStructure->Root->Class->GetNumber(), english.Process.Number);

	make("old");
	// Here the root itself is what the second rule deletes. A tree without a root is an error.
	EXPECT_THROW(analyse(), CInternalException);
}

TEST_F(SemanticAnalyser, EndsAtAClassThatIsItsOwnParent)
{
	CClass& cat = classOf(english, u"cat");
	// This parent has the same number as cat, so in the finished dictionary the parent of cat is
	// cat itself.
	CClass itself = {.Name = u"cat", .Parent = &english.Being, .Number = cat.Number};
	cat.Parent = &itself;
	english.IsDraft = true;

	make("Text(Content:sleep(Agent:cat))");
	// Makes sure that the loop really is in the dictionary; otherwise the exception below could
	// have another cause.
	ASSERT_EQ((*tree)["cat"].Class->GetParent(), (*tree)["cat"].Class);
	// Climbing the parents would never end here, so the analyser has to give up with an exception.
	EXPECT_THROW(analyse(), CInternalException);
}

TEST_F(SemanticAnalyser, RunsTranslationRulesOfTheClassAndThenOfTheLanguage)
{
	const CCondition isBeing = CheckSemanticClass(u"Being");
	classOf(english, u"cat").Rules = AddClassRules(
		english, {.Translations = {
					  {u"OfClass", {Russian}, body({}, {AddProperty(u"class"), SetSemanticClassDstLang(u"кошка")})}}});
	// The target is never Japanese in this test, so this property must not turn up.
	english.TransformationRules.AddTranslationRule({u"Elsewhere", {Japanese}, body(isBeing, AddProperty(u"japanese"))});
	english.TransformationRules.AddTranslationRule(
		{u"OfLanguage",
	     {English, Russian},
	     body(isBeing, {AddProperty(u"language"), SetSurfaceSlotDstLang(u"Owner"), SetGrammemeDstLang(u"Dual"),
	                    SetGrammarCategoryDstLang(u"Case", {false, true})})});

	make("Text(Content:sleep(Agent:cat))");
	const auto analyseAndLog = [&](std::uint16_t language) {
		// The log is set up and closed under the default manager, and only the analysis runs under
		// the manager that the tree was made with.
		const CMemoryManagerSwitcher defaultManager;
		const CUnicodeString path = TempFile::New(u"log", u".bin");
		context.DebugLog.SetFileName(path);
		{
			const CMemoryManagerSwitcher sentence(tree->Root->Children.get_allocator().Manager());
			analyse(language);
		}
		// The log has to be closed before it is read back.
		context.DebugLog.Close();
		const bool isLogged = CXmlLogReader(path).Root().Find("SemanticStructureBeforeTranslations") != nullptr;
		TempFile::Delete(path);
		return isLogged;
	};
	// The rule of the language lists English too, but with the source as target no translation
	// rule runs and the tree before translation isn't logged.
	EXPECT_FALSE(analyseAndLog(English));
	EXPECT_EQ(properties(), "");
	EXPECT_TRUE(analyseAndLog(Russian));
	EXPECT_EQ(properties(), "cat:class,language");

	std::vector<std::int64_t> requests;
	// Each request is flattened into its kind, its value and the words of its mask, if it has any.
	for (const CRuleTranslation& request : result.Translations->RuleTranslations.ValuesOf((*tree)["cat"].ID)) {
		requests.insert(requests.end(), {static_cast<int>(request.Kind), request.Value});
		requests.insert(requests.end(), request.Mask.begin(), request.Mask.end());
	}
	using enum TDictionaryObjectType;
	const auto id = DictionaryWriter::CDebugInformation::IdOfName;
	// The request of the class comes first because its rules run before those of the language. The
	// kinds go from 0 to 3 in the order of the actions, and the mask of false and true becomes
	// 0b10, with the bit of the second value set.
	EXPECT_EQ(requests,
	          (std::vector<std::int64_t>{0, id(SemanticClass, u"кошка"), 1, id(SurfaceSlotInfo, u"Owner"), 2,
	                                     id(GrammemeInfo, u"Dual"), 3, id(GrammarCategoryInfo, u"Case"), 0b10}));
}

TEST_F(SemanticAnalyser, KeepsTranslatedCollocationsTrueWhileRulesRun)
{
	const DictionaryWriter::CCollocationItemDescription oldCat = {
		.Children = {{.Classes = {&classOf(english, u"old")}}}};
	equivalents.Add(addCollocation(english, u"cat", {.Name = u"old cat", .Root = oldCat}), {Russian, Class, u"cat"});
	// This collocation fits sleep and cat but has no equivalent, so it must not mark them as its
	// root and child.
	addCollocation(english, u"sleep", {.Name = u"untranslated", .Root = {.Children = {{.Classes = {&english.Being}}}}});
	const auto add = [&](const CCondition& condition, const CAction& action) {
		english.TransformationRules.AddTranslationRule({u"Rule", {Russian}, body(condition, action)});
	};
	add(CheckProperty(u"CollocationRoot"), AddProperty(u"root"));
	add(CheckProperty(u"CollocationChild"), AddProperty(u"child"));
	// Would delete the child of both cats. The one of cat2 goes, but old belongs to a collocation
	// that has been translated and must stay, or that translation would no longer be true.
	add({CheckSemanticClass(u"Being"), CheckChild("x")}, DeleteVariable("x"));

	make("Text(Content:sleep(Agent:cat(Quality:old), Agent:cat2(Quality:Property)))");
	EXPECT_EQ(analyse(Russian), "Text(Content:sleep(Agent:cat(Quality:old), Agent:cat2))");
	EXPECT_EQ(properties(), "cat:root old:child");
	ASSERT_NE(result.Translations, nullptr);
	// The translation is found by the ID of the node that was made, so nodes keep their IDs in the
	// analyser's own tree.
	EXPECT_TRUE(result.Translations->TranslationsByNode.contains((*tree)["cat"].ID));
}

} // namespace

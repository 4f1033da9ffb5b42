/*
 * Checks two kinds of rules after compilation: required filling rules, which are matched against
 * the grammar of a parent, and the rules attached to a semantic class. Both tests describe their
 * rules first, keep labels or class numbers, and turn these into compiled objects after Compile.
 * Each ends by reading the log of what it has compiled.
 */
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/CompiledRules.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary_writer/CompiledRules.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "support/LogText.h"
#include "support/SmallGrammar.h"

using DictionaryWriter::CLabel;

TEST(RequiredFillingRule, FindsVariantsForAParent)
{
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;
	const DictionaryWriter::CClassDescription& place = description.Classes.Add({.Name = u"Place"});
	using TVariants = std::vector<DictionaryWriter::CRequiredFillingDescription>;
	const auto add = [&](const TVariants& variants) { return AddRequiredFillingRule(description, u"Rule", variants); };
	// The variants are alternatives, so one matching condition is enough: "Dative Singular" fails
	// Plural but passes Dative. The filler class takes no part in this match, since
	// HasMatchingVariant is given just the parent.
	const CLabel conditional =
		add({{.ParentCondition = u"Plural", .FillerClass = &place}, {.ParentCondition = u"Dative"}});
	// The first variant has no condition and fits any parent, so Singular matches although the
	// second variant asks for Plural.
	const CLabel always = add({{}, {.ParentCondition = u"Plural"}});
	// Without variants there is nothing to match, so the answer is false even for Plural.
	const CLabel never = add({});
	grammar.Compile();
	const auto matches = [&](CLabel rule, std::u16string_view parent) {
		return grammar.Dictionary().Get<CRequiredFillingRule>(rule)->HasMatchingVariant(
			grammar.Set(grammar.Noun(), parent));
	};
	EXPECT_TRUE(matches(conditional, u"Plural"));
	EXPECT_TRUE(matches(conditional, u"Dative Singular"));
	EXPECT_FALSE(matches(conditional, u"Genitive Singular"));
	EXPECT_TRUE(matches(always, u"Singular"));
	EXPECT_FALSE(matches(never, u"Plural"));

	const CLogElement log = WriteToLog(
		[&](CXmlLog& l) { WriteRequiredFillingRule(l, grammar.Dictionary().Get<CRequiredFillingRule>(conditional)); });
	EXPECT_EQ(log.Find("Variants")->Value("Size"), "2");
	// Find gives the first of the two variants, the one with Plural and Place.
	const CLogElement& variant = *log.Find("RequiredFillingRuleVariant");
	EXPECT_EQ(variant.Value("ParentGrammarValue"), "Plural");
	EXPECT_EQ(variant.Value("FillerClass"), "Place");
	EXPECT_EQ(variant.Value("ShouldUseInSynthesis"), "yes");
}

TEST(CompiledRules, OfAClass)
{
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;
	// The content of the body doesn't matter here. Two rules share its label, and the test
	// compares the address GetBody returns with the one the label resolves to.
	const CLabel body = description.Image.Add(DictionaryWriter::CRecord().Int32(17));
	DictionaryWriter::CClassDescription& verb = description.Classes.Add({.Name = u"Verb"});
	// The rules must be attached before Compile, which builds the class together with them.
	verb.Rules = AddClassRules(
		description, {.AlternativeImplementations = {{.Name = u"Passive", .Body = body, .IsUsedForProform = true}},
	                  .GrammemeSyntheses = {{.Name = u"Tense", .IsCalledAfterSyntaxStructureCreation = true}},
	                  .Translations = {{.Name = u"ToRussian", .TargetLanguages = {1049}, .Body = body}}});
	grammar.Compile();
	const CSemanticClass& semanticClass = *grammar.Dictionary()->GetClass(verb.Number);
	const CSemanticClassRules& rules = *semanticClass.GetRules();

	const CAlternativeImplementationRule& passive = *rules.GetAlternativeImplementationRules()[0];
	EXPECT_EQ(passive.GetBody(), grammar.Dictionary().Get<void>(body));
	EXPECT_TRUE(passive.IsUsedForProform());
	EXPECT_EQ(GetRuleDebugInfo(&passive).Name(), u"Passive");
	const CGrammemeSynthesisRule& tense = *rules.GetGrammemeSynthesisRules()[0];
	// Tense was described without a body, which compiles to a null pointer and is logged as
	// NotCompiled. Passive has one and is logged as "(none)".
	EXPECT_EQ(tense.GetBody(), nullptr);
	EXPECT_TRUE(tense.IsCalledAfterSyntaxStructureCreation());
	EXPECT_FALSE(tense.IsUsedForProform());

	const CLogElement log = WriteToLog([&](CXmlLog& l) { WriteSemanticClass(l, &semanticClass); });
	EXPECT_EQ(log.Find("Passive")->Value("Rule"), "(none)");
	EXPECT_EQ(log.Find("Tense")->Value("Rule"), "NotCompiled");
	EXPECT_EQ(log.Find("ToRussian")->Find("TargetLanguages")->Value("Russian"), "1049");
}

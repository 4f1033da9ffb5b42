/*
 * Runs the generator of conjunction links in its synthesis mode on chains of two to four conjuncts
 * and compares its paths, written as text, with the expected ones. The fixture is itself the
 * IConjunctSynthesis that the generator asks about its conjuncts, and its answers rule nothing
 * out. A test first adds rules and may set sourceBracket and sharedChildCount; it then calls
 * variants(), which turns each path into one line with its quality.
 */
#include "syntax/coordination/ConjunctionLinksGenerator.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/SemanticStructure.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

// Conjuncts of a translation that may have any values.
class SynthesisConjunctions : public testing::Test, public IConjunctSynthesis {
protected:
	using CResults = std::vector<std::string>;

	CTinyGrammar grammar;
	const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
	std::optional<CTestSentence> sentence;
	int sourceBracket = CConjunctionLinkModel::NoLeftBracket;
	int sharedChildCount = 0;

	SynthesisConjunctions()
	{
		grammar.Header.CoordinationCategory = grammar.Grammar.AddCategory(
			{u"Chain", TGrammarCategoryKind::Predefined, {u"Alone", u"AndChain", u"OrChain"}, u"Alone", false});
	}

	void addRule(DictionaryWriter::CConjunctionRuleDescription rule)
	{
		// Every rule gets the comma as its punctuator, whatever the description held, so that
		// rules differ only in what a test sets.
		rule.Punctuators = {{comma}};
		grammar.ConjunctionRules.Add(std::move(rule));
	}

	bool RestrictByModel(const CConstituent&, CGrammarValueSet&) const override { return true; }
	bool GetConjunctPairTemplates(CConstituent&, CConstituent&, const CConjunctionLinkModel&,
	                              CConjunctionTemplates& templates) override
	{
		templates.resize(sharedChildCount);
		return true;
	}

	// "And Or -100" for the variants without a gap: rules, with the places of first parts, and quality.
	CResults variants(int conjunctCount, TCheckMode mode = TCheckMode::Strict)
	{
		// The sentence is made once and lends its dictionary to later calls, so a test has to add
		// all its rules before the first call.
		if (!sentence)
			sentence.emplace(u"the old cat sleeps.", grammar);
		const CSemanticDictionary& dictionary = sentence->Dictionary();
		const auto makeNode = [&] {
			CConstituent* const node = CConstituent::ConstructWithDictionary(dictionary);
			node->GrammarValue = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
			return node;
		};
		const std::unique_ptr<CConstituent> parent(makeNode());
		std::vector<CConstituent*> conjuncts;
		for (int i = 0; i < conjunctCount; ++i)
			parent->InsertChildWithoutSurfaceSlot(*conjuncts.emplace_back(makeNode()), UndefinedSemanticSlot);
		const std::vector<CSemanticStructureConjunctionLink> links(
			conjunctCount - 1, {.LeftBracketPosition = sourceBracket, .Type = dictionary.Header().AnyConjunctionType});

		CConjunctionLinksGenerator generator(mode);
		generator.InitializeForSynthesis(conjuncts, links, *this);
		CResults results;
		for (CConjunctionLinksGenerator::CVariant variant; generator.HasNextPath();) {
			// The quality belongs to the path that comes next, so it is read before GetNextVariant
			// takes that path.
			const CQuality quality = generator.GetNextPathQuality();
			if (!generator.GetNextVariant(variant))
				continue;
			std::string text;
			for (int link = 0; link + 1 < conjunctCount; ++link) {
				const CConjunctionLinkModel& model = variant[link].LinkToNext;
				text += model.Rule != nullptr ? Utf8Str(GetDebugInfoOf(model.Rule).Name()) : "none";
				text += (model.LeftBracketPos >= 0 ? std::to_string(model.LeftBracketPos) : "") + " ";
			}
			// Paths in which some link has no rule are left out of the results.
			if (text.find("none") == std::string::npos)
				results.push_back(text + std::to_string(quality.Units()));
		}
		return results;
	}
};

TEST_F(SynthesisConjunctions, AChainKeepsToOneKindAlsoThroughARuleThatTakesAny)
{
	addRule({.Name = u"And", .Quality = CQuality(-1), .CommonCondition = u"AndChain"});
	addRule({.Name = u"Or", .Quality = CQuality(-100), .CommonCondition = u"OrChain"});
	addRule({.Name = u"Comma",
	         .Quality = CQuality(-10),
	         .ChainConditions = {u"~Alone"},
	         .HeadAgreementRule = grammar.AgreementRules.Add(u"Kind", {{{{u"Chain"}}}})});
	// The links add up: And with Comma is -1 - 10 = -11. And with Or is missing, as one asks for
	// AndChain and the other for OrChain.
	EXPECT_EQ(variants(3), (CResults{"And And -2", "Comma And -11", "And Comma -11", "Comma Comma -20", "Or Comma -110",
	                                 "Comma Or -110", "Or Or -200"}));
	// A tolerant generator gives out all that its graph has.
	const CResults all = variants(4, TCheckMode::Tolerant);
	// Comma makes its neighbours agree in Chain, so the kind passes through it: Or, Comma, Or
	// gives -100 - 10 - 100 = -210, while And, Comma, Or would need both kinds in one chain.
	EXPECT_EQ(std::ranges::count(all, "Or Comma Or -210"), 1);
	EXPECT_EQ(std::ranges::count(all, "And Comma Or -111"), 0);
}

TEST_F(SynthesisConjunctions, ADoubleConjunctionIsPreferredWhereTheSourceHadOne)
{
	addRule({.Name = u"And"});
	addRule({.Name = u"Both", .IsDouble = true});
	EXPECT_EQ(variants(2), (CResults{"And 0", "Both0 -3072"}));
	// Three links at -3072 each make -9216, and each opener stands before its own conjunct.
	EXPECT_EQ(variants(4).back(), "Both0 Both1 Both2 -9216");
	sourceBracket = 0;
	sharedChildCount = 2;
	EXPECT_EQ(variants(2), (CResults{"Both0 1024", "And0 512"}));
	sourceBracket = 1; // before the chain
	EXPECT_EQ(variants(2), CResults{"And1 512"});
}

} // namespace

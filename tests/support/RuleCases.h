#pragma once

#include "dictionary_writer/RuleActions.h"
#include "dictionary_writer/RuleConditions.h"
#include "semantics/rules/RuleDemands.h"
#include "semantics/rules/RuleInterpreterState.h"
#include "support/MeaningTree.h"

#include <regex>
#include <variant>

// Whether the rule would be found for the node among those of a language.
inline bool IsRuleForNode(const void* body, const CConstituent& node)
{
	const CRuleDemands demands({&body, 1});
	return demands.FindRulesFor(GetFamilyTraits(node)).Contains(0) && demands.HasValuesFor(0, node);
}

// A tree with its links, as Text and LinksText of CMeaningTree write them, and a star before the node that a rule is
// applied to, unless that is the root: "Text(Content:*sleep(Agent:cat, Agent:cat2, x)) | x->cat improper; cat+cat2".
class CRuleTree : public CMeaningTree {
public:
	CRuleTree(const CSemanticDictionary& dictionary, const std::string& notation)
		: CMeaningTree(dictionary, treeOf(notation))
	{
		static const std::regex star(R"(\*(\w+))"), link(R"((\w+)(->>|->|=>|\+)(\w*)( free)?( improper)?)");
		std::smatch match;
		Start = std::regex_search(notation, match, star) ? &(*this)[match.str(1)] : Root;
		for (std::sregex_iterator i(notation.begin(), notation.end(), link), end; i != end; ++i)
			addLink(*i);
		Root->ForEachInSubtree([&](const CConstituent& node) { firstClasses[node.ID] = node.Class; });
	}

	CConstituent* Start;

	// The same without the star, and with the classes that have changed: "sleep(x) | x->sleep | x=sleep".
	std::string Describe() const
	{
		std::string classes;
		Root->ForEachInSubtree([&](const CConstituent& node) {
			if (const auto first = firstClasses.find(node.ID);
			    first != firstClasses.end() && first->second != node.Class)
				classes +=
					(classes.empty() ? " | " : "; ") + NameOf(&node) + "=" + Utf8Str(GetDebugInfoOf(node.Class).Name());
		});
		return Text() + (LinksText().empty() ? "" : " | " + LinksText()) + classes;
	}

private:
	std::map<std::int32_t, const CSemanticClass*> firstClasses;

	static std::string treeOf(const std::string& notation)
	{
		std::string tree = notation.substr(0, notation.find(" | "));
		std::erase(tree, '*');
		return tree;
	}
	void addLink(const std::smatch& match)
	{
		const std::string from = match[1], sign = match[2], to = match[3];
		if (sign == "+") {
			Conjoin({from, to});
		} else if (sign == "->>") {
			LinkOut(from, *Root);
		} else {
			CSemanticStructureNonTreeLink& link = sign == "->" ? Link(from, to) : Share(from, to);
			link.IsClassReplicating = !match[4].matched;
			link.IsImproperLink = match[5].matched;
		}
	}
};

inline constexpr const char* NotApplied = "not applied";

struct CRuleCase {
	DictionaryWriter::Rules::CRule Rule;
	std::string Before;
	// As CRuleTree describes it, NotApplied, or a failure. With the last two all must be as it was.
	std::variant<std::string, TRuleFailure> After;
	// For what the texts don't say: values, types of links, settings of the interpreter.
	std::function<void(CRuleTree&, CRuleInterpreter&)> Prepare = {};
	std::function<void(CRuleTree&, CRuleInterpreter&, CQuality)> Check = {};
	TTransformationRuleKind Kind = TTransformationRuleKind::Analysis;
};

struct CConditionCase {
	DictionaryWriter::Rules::CCondition Condition;
	std::string Tree;
	// The complete bindings, with the variables in the order of their first appearance, and the current node if it has
	// moved: "cat old; cat2 old @sleep". Empty if it holds without any; NotApplied if it doesn't hold.
	std::string Bindings;
	std::function<void(CRuleTree&)> Prepare = {};
};

// All that a rule could change, to compare a structure with what it was.
class CStructureImprint {
public:
	explicit CStructureImprint(const CRuleTree& tree) : text(tree.Describe()), links(tree.NonTreeLinks)
	{
		links.insert(links.end(), tree.CommonChildLinks.begin(), tree.CommonChildLinks.end());
		for (const auto& link : tree.ConjunctionLinks)
			text += " " + std::to_string(link.ID) + ":" + std::to_string(link.Type);
		tree.Root->ForEachInSubtree([&](const CConstituent& node) {
			nodes.emplace_back(&node, node.Parent, node.Class, node.GrammarValue, node.SemanticValue,
			                   node.NamedProperties, node.IsSubstitutedProform, node.WasEverSubstitutedAsProform);
			for (const CConstituentChild& entry : node.Children)
				entries.emplace_back(entry.SurfaceSlotRef, entry.SourceSurfaceSlot, entry.SurfaceSlotInvariant);
		});
	}

	bool operator==(const CStructureImprint&) const = default;
	friend void PrintTo(const CStructureImprint& imprint, std::ostream* out) { *out << imprint.text; }

private:
	std::string text;
	CSemanticStructure::CNonTreeLinks links;
	std::vector<std::tuple<const void*, const void*, const void*, CGrammarValueSet, CSemanticValue,
	                       CArray<const char16_t*>, bool, bool>>
		nodes;
	std::vector<std::tuple<const void*, const void*, std::int32_t>> entries;
};

// Tables of rules over the tiny grammar, which may be described further until the first tree is made.
class CRuleTest : public CMeaningTreeTest {
protected:
	const CSemanticDictionary* targetDictionary = nullptr;

	// The rules go into the dictionary, so a test has one such table, and no tree before it.
	void expectRules(const std::vector<CRuleCase>& cases)
	{
		std::vector<DictionaryWriter::CLabel> bodies;
		for (const CRuleCase& c : cases)
			bodies.push_back(grammar.TransformationRules.Body(c.Rule));
		for (std::size_t i = 0; i < cases.size(); ++i) {
			SCOPED_TRACE("case " + std::to_string(i) + ": " + cases[i].Before);
			EXPECT_NO_THROW(expectRule(cases[i], compiledDictionary().Get<void>(bodies[i])));
		}
	}

	void expectConditions(const std::vector<CConditionCase>& cases)
	{
		for (std::size_t i = 0; i < cases.size(); ++i) {
			SCOPED_TRACE("case " + std::to_string(i) + ": " + cases[i].Tree);
			EXPECT_NO_THROW(EXPECT_EQ(bindingsOf(cases[i]), cases[i].Bindings));
		}
	}

private:
	// What rules remove is left to the heap of the sentence.
	class CSentenceHeap {
		CFastStackManager<16> heap;
		const CMemoryManagerSwitcher switcher{&heap};
	};

	static std::string textOf(TRuleFailure failure) { return "failure " + std::to_string(static_cast<int>(failure)); }
	static std::string textOf(const std::string& text) { return text; }

	void expectRule(const CRuleCase& c, const void* body)
	{
		const CSentenceHeap heap;
		CRuleTree tree(dictionary(), c.Before);
		CRuleInterpreter interpreter(u"Test");
		if (c.Prepare)
			c.Prepare(tree, interpreter);
		const CStructureImprint before(tree);
		const bool isForNode = IsRuleForNode(body, *tree.Start);
		CQuality quality;
		std::string after;
		if (interpreter.ApplyRule(CRuleStream(body), c.Kind, tree, *tree.Start, quality, targetDictionary)) {
			after = tree.Describe();
		} else {
			after = interpreter.LastFailure ? textOf(*interpreter.LastFailure) : NotApplied;
			EXPECT_EQ(CStructureImprint(tree), before);
		}
		EXPECT_EQ(after, std::visit([](const auto& expected) { return textOf(expected); }, c.After));
		EXPECT_TRUE(isForNode || after == NotApplied);
		if (c.Check)
			c.Check(tree, interpreter, quality);
	}

	std::string bindingsOf(const CConditionCase& c)
	{
		using DictionaryWriter::Rules::COperand;
		CRuleTree tree(dictionary(), c.Tree);
		if (c.Prepare)
			c.Prepare(tree);
		const auto words = Assemble(COperand::Sequence(TRuleItemKind::CheckAnd, {c.Condition}), grammar);
		CRuleInterpreterState state(CRuleInterpreter(u"Test"), CRuleStream(words, dictionary()),
		                            TTransformationRuleKind::Analysis, tree, targetDictionary);
		CRuleInterpreter::CProduction production(*tree.Start, state.StackMemory);
		state.CurrentProduction = &production;
		if (!state.EvaluateCondition(*tree.Start) || !production.ResolvePool())
			return NotApplied;
		std::string text;
		for (const CVariableBinding binding : production.ResolvedPool)
			text += (text.empty() ? "" : "; ") + tree.NamesOf(binding.subspan(1));
		if (production.Current != tree.Start)
			text += (text.empty() ? "@" : " @") + tree.NameOf(production.Current);
		return text;
	}
};

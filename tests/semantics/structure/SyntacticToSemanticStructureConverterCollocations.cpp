/*
 * Checks which collocation matches survive in a structure, what they are worth and how an idiom is
 * taken. The matches are built by hand from a collocation name and a string of node letters, then
 * handed to SelectCollocationMatches() or TakeIdiom(). make() replaces the tree and the converter
 * together, so the quality and the selected matches start afresh with each call.
 */
#include "dictionary/expressions/Collocation.h"
#include "semantics/structure/CollocationMatch.h"
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"
#include "support/MeaningTree.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/GeneratedTree.h"

namespace {

// Matches are made by hand: a root, and nodes for the items right below it.
class FoundCollocations : public testing::Test {
protected:
	using CConverter = CSyntacticToSemanticStructureConverter;

	CTinyGrammar grammar;
	std::map<std::string, DictionaryWriter::CLabel> labels;
	std::optional<CTestSentence> sentence; // for its calculator
	const CPreciseConstituent* noun;
	std::optional<CMeaningTree> tree;
	std::optional<CConverter> converter;

	FoundCollocations()
	{
		using CItem = DictionaryWriter::CCollocationItemDescription;
		grammar.Collocations.AddSource({.Name = u"Strong", .AnalysisWeight = CQuality(4096)});
		auto& owner =
			const_cast<CTinyGrammar::CClass&>(*grammar.AddWord(u"take", u"Verb", grammar.Process).LexicalVariants[0]);
		const CItem word = {.Classes = {&owner}};
		const auto add = [&](const char* name, CItem root, std::u16string source = {}, CCollocation::TKind kind = {}) {
			labels[name] = grammar.Collocations.Add(
				owner, {.Name = std::u16string(UnicodeStr(name)), .Root = root, .Kind = kind, .Source = source});
		};
		// pair and twin have the same shape and no source, so just their order can decide between
		// them; strong has a weighted source, and triple covers one node more.
		add("pair", {.Children = {word}});
		add("twin", {.Children = {word}});
		add("strong", {.Children = {word}}, u"Strong");
		add("triple", {.Children = {word, word}});
		// The inner item has a child of its own, which taking the idiom reattaches to the root as
		// Agent.
		add("idiom",
		    {.Children = {{.Classes = {&owner},
		                   .SurfaceSlots = {u"Particle"},
		                   .Children = {{.Classes = {&grammar.Being}, .ReattachmentSlot = u"Agent"}}}}},
		    {}, CCollocation::TKind::Idiom);
		grammar.SurfaceSlots.Add({.Name = u"Particle", .Type = TSurfaceSlotType::Idiomatic});
		labels["Particle"] = grammar.SurfaceSlots.AddInstance(grammar, {u"Particle"}, {});
		grammar.IsDraft = true; // no word has that slot
		sentence.emplace(u"the cat sleeps.", grammar, WithoutControl);
		noun = &FindInTree(GenerateBestTree(*sentence), "cat");
	}

	void make(std::string_view notation)
	{
		tree.emplace(sentence->Dictionary(), notation);
		tree->Root->ForEachInSubtree([&](CConstituent& node) { node.GrammarValue = noun->GrammarValue; });
		// The converter refers to the tree, so it must be made again whenever the tree is.
		converter.emplace(noun->GetQualityCalculator(), *tree, sentence->Dictionary());
	}
	template <class T>
	const T* find(const std::string& name)
	{
		return ResolveObjectId<T>(&sentence->Dictionary().Header(), grammar.Image.GetId(labels.at(name)));
	}
	const CCollocationItem& rootOf(const std::string& name) { return find<CCollocation>(name)->GetRootItem(); }
	CCollocationNodeMatch& place(CCollocationItemMatch& match, const CCollocationItem& item, std::string_view node)
	{
		match.Item = &item;
		return match.NodeMatches.emplace_back(
			CCollocationNodeMatch{.Item = &item, .Constituent = &(*tree)[node], .ChildMatches = {}});
	}
	// One letter of nodes stands for one node: "rbc" puts the root item on r, the first child item
	// on b and the second on c. Deeper items have to be placed by the caller.
	std::unique_ptr<CCollocationItemMatch> match(const std::string& name, std::string_view nodes)
	{
		auto made = std::make_unique<CCollocationItemMatch>();
		CCollocationNodeMatch& root = place(*made, rootOf(name), nodes.substr(0, 1));
		for (std::size_t i = 1; i < nodes.size(); ++i)
			place(root.ChildMatches.emplace_back(), rootOf(name).GetChildren()[i - 1], nodes.substr(i, 1));
		return made;
	}
	// "r:pair b:-", where "-" is an item below a root.
	std::string select(std::vector<std::pair<std::string, std::string_view>> found)
	{
		make("r(b, c)");
		CConverter::CMatches matches, discarded;
		for (const auto& [name, nodes] : found)
			matches.push_back(match(name, nodes));
		converter->SelectCollocationMatches(matches, discarded);
		// A match may be rejected but must not be lost.
		EXPECT_EQ(matches.size() + discarded.size(), found.size());
		std::string text;
		for (const auto& [node, item] : tree->NodeCollocationMatches) {
			text += (text.empty() ? "" : " ") + tree->NameOf(node) + ":" +
			        (item->GetParent() != nullptr ? "-" : Utf8Str(GetDebugInfoOf(&item->GetCollocation()).Name()));
		}
		return text;
	}
	// The expected value for a number of matches whose items fall on as many different nodes.
	CQuality worthOf(const std::string& name, int count)
	{
		const CQualityCalculator& calculator = noun->GetQualityCalculator();
		const CQuality item =
			calculator.CalculateCollocationQuality(rootOf(name).GetChildren()[0], TCollocationUse::Analysis);
		return calculator.CalculateCollocationsSumQuality(count, std::vector(count, item));
	}
};

TEST_F(FoundCollocations, GiveWayToWiderAndBetterOnes)
{
	// Of equal matches on the same nodes the first stays, and a better one replaces it even if
	// found later. triple covers the nodes of both others and beats even strong. Matches that
	// share just the root r are both kept, so r is listed twice.
	EXPECT_EQ(select({{"pair", "rb"}, {"twin", "rb"}}), "r:pair b:-");
	EXPECT_EQ(select({{"pair", "rb"}, {"strong", "rb"}}), "r:strong b:-");
	EXPECT_EQ(select({{"strong", "rb"}, {"triple", "rbc"}, {"pair", "rc"}}), "r:triple b:- c:-");
	EXPECT_EQ(select({{"pair", "rb"}, {"twin", "rc"}}), "r:pair b:- r:twin c:-");
}

TEST_F(FoundCollocations, CountEachNodeOnce)
{
	select({{"strong", "rb"}});
	const CQuality alone = converter->CollocationQuality;
	EXPECT_GT(alone, CQuality());
	EXPECT_EQ(alone, worthOf("strong", 1));
	select({{"strong", "rb"}, {"strong", "rc"}});
	EXPECT_EQ(converter->CollocationQuality, worthOf("strong", 2));
	// Both matches use b, so its gain counts once, against two costs; b and c above were different
	// nodes.
	select({{"strong", "rb"}, {"strong", "cb"}});
	EXPECT_LT(converter->CollocationQuality, alone) << "two share the gain, and each has its cost";
}

TEST_F(FoundCollocations, MakeAnIdiomOneUnit)
{
	// The particle slot on b belongs to the match. A second one on d is outside it, and the idiom
	// is then refused with the tree unchanged.
	for (const bool hasStrayParticle : {false, true}) {
		make("r(b(Quality:c), d)");
		const auto* const particle = find<CSurfaceSlotInstance>("Particle");
		(*tree)["b"].GetEntryInParent().SurfaceSlotRef = particle;
		(*tree)["d"].GetEntryInParent().SurfaceSlotRef = hasStrayParticle ? particle : nullptr;
		const auto idiom = match("idiom", "rb");
		CCollocationNodeMatch& inner = idiom->NodeMatches[0].ChildMatches[0].NodeMatches[0];
		// c is the item below b, which match() does not reach.
		place(inner.ChildMatches.emplace_back(), inner.Item->GetChildren()[0], "c");

		EXPECT_EQ(converter->TakeIdiom(*idiom), !hasStrayParticle);
		EXPECT_EQ(tree->Text(), hasStrayParticle ? "r(b(Quality:c), d)" : "r(b, d, Agent:c)");
		EXPECT_EQ(tree->Root->IsSourceClassComplexIdiom, !hasStrayParticle);
		// The flag counts as a number: one match is recorded on success and none otherwise.
		EXPECT_EQ(tree->NodeCollocationMatches.size(), !hasStrayParticle);
	}
}

} // namespace

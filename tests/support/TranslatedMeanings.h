#pragma once

#include "dictionary_writer/TranslationEquivalents.h"
#include "semantics/structure/CollocationMatch.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/RuleCases.h"
#include "syntax/trees/PreciseAnalysisResult.h"

// Trees of meanings on their way from one tiny grammar to another. Both may be described further until the first tree
// is made; classes that they share must be added to both in the same order.
class CTranslatedMeaningTest : public testing::Test {
protected:
	using CClass = CTinyGrammar::CClass;
	using enum DictionaryWriter::CEquivalentDescription::TKind;

	CTinyGrammar english, russian;
	DictionaryWriter::CTranslationEquivalents equivalents;

private:
	std::optional<CInstalledDictionary> installedEnglish, installedRussian;

protected:
	CEngineContext context;

private:
	const CEngineContextScope contextScope{context};
	CFastStackManager<16> sentenceHeap;
	std::optional<CMemoryManagerSwitcher> switcher;

protected:
	std::optional<CRuleTree> tree;
	PreciseAnalysisResult result;

	CTranslatedMeaningTest()
	{
		russian.Header.Language = Russian;
		for (CTinyGrammar* const grammar : {&english, &russian}) {
			grammar->SetIdentity(u"pair");
			grammar->Collocations.AddSource({.Name = u"Phrases"});
		}
	}

	static CClass& classOf(CTinyGrammar& grammar, std::u16string_view name)
	{
		return *std::ranges::find(grammar.Classes.All(), name, &CClass::Name);
	}
	static DictionaryWriter::CLabel addCollocation(CTinyGrammar& grammar, std::u16string_view owner,
	                                               DictionaryWriter::CCollocationDescription collocation)
	{
		collocation.Source = u"Phrases";
		return grammar.Collocations.Add(classOf(grammar, owner), std::move(collocation));
	}

	const CSemanticDictionary& source() const { return context.GetDictionary(English); }
	const CSemanticDictionary& target() const { return context.GetDictionary(Russian); }
	const CCollocationItem& rootOf(DictionaryWriter::CLabel label, std::uint16_t language = English) const
	{
		const TObjectId id = (language == English ? english : russian).Image.GetId(label);
		return ResolveObjectId<CCollocation>(&context.GetDictionary(language).Header(), id)->GetRootItem();
	}

	// As analysis leaves it, and as the converted structure of a new result.
	CRuleTree& make(const std::string& notation)
	{
		if (!switcher)
			setUpEngine();
		tree.emplace(source(), notation);
		tree->Root->ForEachInSubtree([&](CConstituent& node) {
			node.SourceClass = node.Class;
			node.GrammarValue = CGrammarValueSet::CreateUniversal(source(), CGrammarValueSet::TValues::Defaults);
		});
		result = {};
		result.ConvertedStructure = &*tree;
		return *tree;
	}

	// A node for each item of a collocation, from the root downwards.
	CCollocationItemMatch match(DictionaryWriter::CLabel collocation, const std::vector<std::string_view>& nodes) const
	{
		std::span rest(nodes);
		return place(rootOf(collocation), rest);
	}

private:
	CCollocationItemMatch place(const CCollocationItem& item, std::span<const std::string_view>& nodes) const
	{
		Verify(!nodes.empty(), "an item has no node");
		CCollocationItemMatch placed;
		placed.Item = &item;
		CCollocationNodeMatch& node = placed.NodeMatches.emplace_back();
		node.Item = &item;
		node.Constituent = &(*tree)[nodes.front()];
		nodes = nodes.subspan(1);
		for (const CCollocationItem& below : item.GetChildren())
			node.ChildMatches.push_back(place(below, nodes));
		return placed;
	}

	void setUpEngine()
	{
		std::move(equivalents).AddTo(english);
		installedEnglish.emplace(english);
		installedRussian.emplace(russian);
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		switcher.emplace(&sentenceHeap);
	}
};

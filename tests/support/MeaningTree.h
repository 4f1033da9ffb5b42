#pragma once

#include "dictionary/file/ObjectLog.h"
#include "semantics/structure/SemanticStructure.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

#include <map>

// A semantic structure made by hand, and texts to compare it with:
//     CMeaningTree tree(dictionary, "sleep(Agent/Subject:cat(Quality:old), Agent:cat2, x)");
//     tree.Link("x", "cat").IsImproperLink = true;
//     tree.Conjoin({"cat", "cat2"});
//     EXPECT_EQ(tree.LinksText(), "x->cat improper; cat+cat2");
// A node has a name of its own. Without its last digits that is the name of its class; if there is no such class, it
// gets the dictionary's first. Before a colon stand its semantic slot and, behind a stroke, its surface slot (by number
// alone). Texts know nodes by their IDs, so they serve for copies too. An engine context must be current.
class CMeaningTree : public CSemanticStructure {
public:
	CMeaningTree(const CSemanticDictionary& dictionary, std::string_view notation) : dictionary(dictionary)
	{
		Root = readEntry(notation).Child;
		Verify(notation.empty(), "there is something behind the tree");
	}
	CMeaningTree(const CMeaningTree&) = delete; // copy it as a CSemanticStructure

	CConstituent& operator[](std::string_view name) const { return *nodes.at(std::string(name)); }
	// A node that hangs nowhere as yet; the caller hangs it somewhere or deletes it.
	CConstituent& NewNode(const std::string& name)
	{
		const std::string className = name.substr(0, name.find_last_not_of("0123456789") + 1);
		const int number = findNumber(TDictionaryObjectType::SemanticClass, dictionary.Classes().Count(), className);
		CConstituent* const node = CConstituent::ConstructWithClass(dictionary.GetClass(std::max(number, 0)));
		Verify(nodes.emplace(name, node).second, "two nodes have one name");
		names[node->ID] = name;
		return *node;
	}

	// Gives these nodes words of two characters at 0, 3, 6 …, and the ranges of their subtrees.
	void PlaceInText(std::initializer_list<std::string_view> words)
	{
		int position = 0;
		for (const std::string_view word : words) {
			CConstituentTextInfo& info = *((*this)[word].TextInfo = MakeObject<CConstituentTextInfo>());
			info.Word.Begin = position;
			info.Word.End = position + 2;
			position += 3;
		}
		for (const std::string_view word : words) {
			CConstituent& node = (*this)[word];
			const CConstituent::CSourceRange range = node.GetSubtreeSourceSpan();
			node.TextInfo->RangeBegin = range.Begin;
			node.TextInfo->RangeEnd = range.End;
		}
	}

	// --- Links. The answer is valid until the next one is added.

	CSemanticStructureNonTreeLink& Link(std::string_view proform, std::string_view controller,
	                                    TNonTreeLinkType type = TNonTreeLinkType::StructControl)
	{
		return NonTreeLinks.emplace_back(type, &(*this)[proform], &(*this)[controller]);
	}
	CSemanticStructureNonTreeLink& Share(std::string_view proform, std::string_view controller)
	{
		return CommonChildLinks.emplace_back(TNonTreeLinkType::CommonChild, &(*this)[proform], &(*this)[controller]);
	}
	CSemanticStructureExternalNonTreeLink& LinkOut(std::string_view proform, const CConstituent& controller)
	{
		return ExternalNonTreeLinks.emplace_back(TNonTreeLinkType::Anaphoric, &(*this)[proform], &controller);
	}
	// Answers the last link.
	CSemanticStructureConjunctionLink& Conjoin(const std::vector<std::string_view>& conjuncts)
	{
		for (std::size_t i = 1; i < conjuncts.size(); ++i)
			ConjunctionLinks.emplace_back(&(*this)[conjuncts[i - 1]], &(*this)[conjuncts[i]]);
		return ConjunctionLinks.back();
	}

	// --- Texts

	// One that wasn't made here is called after its class, with a stroke: "cat'".
	std::string NameOf(const CConstituent* node) const
	{
		if (node == nullptr)
			return "none";
		if (const auto found = names.find(node->ID); found != names.end())
			return found->second;
		return (node->Class != nullptr ? Utf8Str(GetDebugInfoOf(node->Class).Name()) : "") + "'";
	}
	std::string NamesOf(std::span<CConstituent* const> list) const
	{
		std::string text;
		for (const CConstituent* const node : list)
			text += (text.empty() ? "" : " ") + NameOf(node);
		return text;
	}

	// As it is read, with "<" and ">" before left and right children, and "!" before one that names another parent.
	std::string Text() const { return Text(*Root); }
	std::string Text(const CConstituent& node) const
	{
		std::string children;
		for (const CConstituentChild& entry : node.Children) {
			children += children.empty() ? "(" : ", ";
			children += entry.Child->Parent != &node ? "!" : "";
			children += std::string(entry.IsLeft ? "<" : "") + (entry.IsRight ? ">" : "");
			std::string slots = nameOf(TDictionaryObjectType::SemanticSlotInfo, entry.SemanticSlot);
			if (entry.SurfaceSlot != UndefinedSurfaceSlot)
				slots += "/" + nameOf(TDictionaryObjectType::SurfaceSlotInfo, entry.SurfaceSlot);
			children += slots + (slots.empty() ? "" : ":") + Text(*entry.Child);
		}
		return NameOf(&node) + children + (children.empty() ? "" : ")");
	}

	// Proform first: "a->b", "a=>b" for a common child, "a->>" for an external link; "a+b" for conjuncts. A link may be
	// "improper", or "free" if it doesn't replicate the class.
	std::string LinksText() const { return LinksText(*this); }
	std::string LinksText(const CSemanticStructure& structure) const
	{
		std::string text;
		const auto add = [&](const std::string& link) { text += (text.empty() ? "" : "; ") + link; };
		const auto addAll = [&](const CNonTreeLinks& links, const char* arrow) {
			for (const auto& link : links)
				add(NameOf(link.Proform) + arrow + NameOf(link.Controller) + (link.IsClassReplicating ? "" : " free") +
				    (link.IsImproperLink ? " improper" : ""));
		};
		addAll(structure.NonTreeLinks, "->");
		addAll(structure.CommonChildLinks, "=>");
		for (const auto& link : structure.ExternalNonTreeLinks)
			add(NameOf(link.Proform) + "->>");
		for (const auto& link : structure.ConjunctionLinks)
			add(NameOf(link.Head) + "+" + NameOf(link.Conjunct));
		return text;
	}

private:
	const CSemanticDictionary& dictionary;
	std::map<std::string, CConstituent*> nodes;
	std::map<std::int32_t, std::string> names;

	std::string nameOf(TDictionaryObjectType type, int number) const
	{
		const CObjectDebugInfo* const info = FindNumberedObjectDebugInfo(dictionary, type, number);
		return info != nullptr ? Utf8Str(info->Name()) : "";
	}
	int findNumber(TDictionaryObjectType type, int count, const std::string& name) const
	{
		for (int number = 0; number < count; ++number) {
			if (nameOf(type, number) == name)
				return number;
		}
		return -1;
	}
	std::uint16_t findSlot(TDictionaryObjectType type, int count, const std::string& name) const
	{
		const int number = name.empty() ? -1 : findNumber(type, count, name);
		Verify(name.empty() || number >= 0, "no such slot");
		return static_cast<std::uint16_t>(number);
	}

	static bool skip(std::string_view& rest, std::string_view sign)
	{
		const bool isThere = rest.starts_with(sign);
		rest.remove_prefix(isThere ? sign.size() : 0);
		return isThere;
	}
	static std::string readName(std::string_view& rest)
	{
		const std::string name(rest.substr(0, rest.find_first_of("/:(), ")));
		rest.remove_prefix(name.size());
		return name;
	}
	CConstituentChild readEntry(std::string_view& rest)
	{
		using enum TDictionaryObjectType;
		CConstituentChild entry;
		std::string name = readName(rest);
		if (skip(rest, "/"))
			entry.SurfaceSlot = findSlot(SurfaceSlotInfo, dictionary.SurfaceSlots().Count(), readName(rest));
		if (skip(rest, ":"))
			entry.SemanticSlot =
				findSlot(SemanticSlotInfo, dictionary.SemanticSlots().Count(), std::exchange(name, readName(rest)));
		entry.Child = &NewNode(name);
		if (skip(rest, "(")) {
			do {
				const CConstituentChild child = readEntry(rest);
				entry.Child->InsertChildBySlotNumber(*child.Child, child.SemanticSlot, child.SurfaceSlot,
				                                     CConstituentChild::NoInvariant, nullptr);
			} while (skip(rest, ", "));
			Verify(skip(rest, ")"), "a bracket isn't closed");
		}
		return entry;
	}
};

// For such trees over the tiny grammar, which may be described further until the first one is made.
class CMeaningTreeTest : public testing::Test {
protected:
	CTinyGrammar grammar;
	CEngineContext context;

	const CCompiledDictionary& compiledDictionary() { return compiled ? *compiled : compiled.emplace(grammar); }
	const CSemanticDictionary& dictionary() { return *compiledDictionary(); }
	CMeaningTree make(std::string_view notation) { return CMeaningTree(dictionary(), notation); }

private:
	const CEngineContextScope contextScope{context};
	std::optional<CCompiledDictionary> compiled;
};

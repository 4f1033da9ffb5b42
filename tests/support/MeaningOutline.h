#pragma once

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "sembra/SemanticSentence.h"

// A meaning in one line, the same in every language: each node is told by its role, its class and some semantemes, with
// its children in parentheses; "+" joins conjuncts.
class CMeaningOutline {
public:
	explicit CMeaningOutline(std::uint16_t language) : dictionary(GetSemanticDictionary(language)) {}

	std::string OutlineChildren(const SembraEngine::ISemanticConstituent& head) const;

private:
	const CSemanticDictionaryPtr dictionary;

	std::string outlineNode(const SembraEngine::ISemanticConstituent& node) const;

	static std::string joined(const std::vector<std::string>& parts, std::string_view separator)
	{
		std::string text;
		for (const std::string& part : parts)
			(text += text.empty() ? "" : separator) += part;
		return text;
	}
};

// Of a sentence with a tree.
inline std::string OutlineMeaning(const SembraEngine::ISemanticSentence& sentence)
{
	return CMeaningOutline(sentence.GetLanguage()).OutlineChildren(sentence.GetStructureRoot(0));
}

// Roles in the order of the alphabet, since that of the words differs. Conjuncts keep theirs.
inline std::string CMeaningOutline::OutlineChildren(const SembraEngine::ISemanticConstituent& head) const
{
	std::vector<std::string> children;
	for (int place = 0; place < head.GetChildAlternativeCount(); ++place) {
		const SembraEngine::ISemanticTreeLink& link = head.GetChildLink(place, 0);
		const std::string child = Utf8Str(GetDebugInfoOf(dictionary->SemanticSlots()[link.GetSemanticSlot()]).Name()) +
		                          ": " + outlineNode(link.GetChild());
		if (place > 0 && head.HasConjunction(place - 1))
			children.back() += " + " + child;
		else
			children.push_back(child);
	}
	std::ranges::sort(children);
	return joined(children, ", ");
}

inline std::string CMeaningOutline::outlineNode(const SembraEngine::ISemanticConstituent& node) const
{
	// Articles say what Russian leaves open, and most things are one.
	constexpr std::string_view shownSemantemes[] = {"Past",    "Present",     "Future",      "Plural",   "Question",
	                                                "Command", "Comparative", "Superlative", "Negative", "High"};
	std::vector<std::string> classes;
	for (const std::int32_t meaning : node.GetCore()->GetSemanticVariants())
		classes.push_back(Utf8Str(GetDebugInfoOf(dictionary->GetClass(meaning)).Name()));
	std::string outline = joined(classes, " | ");
	for (const std::uint16_t semanteme : node.GetCore()->GetNonDefaultSemantemes()) {
		const std::string name = Utf8Str(dictionary->Semantemes()[semanteme]->GetName());
		if (std::ranges::count(shownSemantemes, name) != 0)
			outline += "." + name;
	}
	const std::string children = OutlineChildren(node);
	return outline + (children.empty() ? "" : " (" + children + ")");
}

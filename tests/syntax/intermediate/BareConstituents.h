/*
 * Builds a small intermediate graph by hand, so that a test decides which child joins which parent
 * and in what order. Read makes the rough graph, Bare wraps one of its constituents, and Attach
 * joins two of these through a slot by which the rough graph already links them. Read has to come
 * first, and a later Read replaces the sentence that earlier constituents were built on.
 */
#pragma once

#include "support/AnalysedSentence.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"

#include <gmock/gmock.h>

// Intermediate constituents without children, over the rough graph of an English sentence.
class BareConstituents : public testing::Test {
protected:
	std::optional<CTestSentence> sentence;
	CIntermediateConstituentsGraph* graph = nullptr;

	void Read(std::u16string_view text, std::string_view options = {}) { ReadIn(English, text, options); }
	// A language by its number, or a grammar.
	template <class TLanguage>
	void ReadIn(TLanguage&& language, std::u16string_view text, std::string_view options = {})
	{
		sentence.reset();
		sentence.emplace(text, language, options);
		graph = new CIntermediateConstituentsGraph(sentence->RoughGraph());
	}

	// The reading of the word that has most children, or else most parents.
	CIntermediateConstituent& Bare(std::string_view name)
	{
		// Every call makes a new constituent, so one that has been given children must be kept by
		// reference and not asked for again. Pairs compare children first: 2 children and 0
		// parents beat 1 and 5.
		const auto readings = CTestSentence::Find(graph->GenericGraph, name);
		Verify(!readings.empty(), "the word has no constituent");
		const auto countLinks = [](const CGenericConstituent* one) {
			return std::pair(one->Children.Count(), one->Parents.Count());
		};
		return *new CIntermediateConstituent(*graph, *std::ranges::max(readings, {}, countLinks));
	}

	static const CGenericChildSlot& Slot(const CIntermediateConstituent& parent, const CIntermediateConstituent& child,
	                                     std::u16string_view name)
	{
		for (const CGenericChildSlot& slot : parent.Constituent->Model->ChildSlots) {
			if (parent.Constituent->IsAttached(child.Constituent->Id, slot.Index) &&
			    GetDebugInfoOf(&slot.GetSlot()).Name() == name)
				return slot;
		}
		GenerateInternalError("the rough graph has no such link");
	}

	// Closes the position too.
	static bool Attach(CIntermediateConstituent& parent, CIntermediateConstituent& child, std::u16string_view slotName,
	                   int begin, int end)
	{
		const CGenericChildSlot& slot = Slot(parent, child, slotName);
		// With a core that begins at 2, a child from 0 to 2 goes to the left and one from 3 to 5
		// to the right.
		const bool isLeft = begin < parent.Constituent->CoreBegin;
		if (!(isLeft ? parent.AttachLeftChild(child, slot, begin, end)
		             : parent.AttachRightChild(child, slot, begin, end)))
			return false;
		// The position to close is the child's outer end. A refused child leaves it open.
		isLeft ? parent.CloseLeftNode(begin) : parent.CloseRightNode(end);
		return true;
	}

	CIntermediateConstituent& WithArticle(std::string_view article, std::string_view noun)
	{
		CIntermediateConstituent& phrase = Bare(noun);
		const int begin = phrase.Constituent->CoreBegin;
		EXPECT_TRUE(Attach(phrase, Bare(article), u"Determiner", begin - 1, begin));
		return phrase;
	}
};

#pragma once

#include "support/AnalysedSentence.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"

#include <gmock/gmock.h>

// Intermediate constituents without children, over the rough graph of an English sentence.
class BareConstituents : public testing::Test {
protected:
	std::optional<CTestSentence> sentence;
	CIntermediateConstituentsGraph* graph = nullptr;

	void Read(std::u16string_view text, std::string_view options = {})
	{
		sentence.reset();
		sentence.emplace(text, English, options);
		graph = new CIntermediateConstituentsGraph(sentence->RoughGraph());
	}

	// The reading of the word that has most children.
	CIntermediateConstituent& Bare(std::string_view name)
	{
		const auto readings = CTestSentence::Find(graph->GenericGraph, name);
		Verify(!readings.empty(), "the word has no constituent");
		const auto countChildren = [](const CGenericConstituent* one) { return one->Children.Count(); };
		return *new CIntermediateConstituent(*graph, *std::ranges::max(readings, {}, countChildren));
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
};

/*
 * Offers the steps for building precise trees without running the syntax: look up a rough word,
 * make a constituent over it, and hang others into its slots. A test calls read() first, because
 * the lookups go through the sentence that it creates. The remaining helpers turn slots and
 * fillers into plain lists that are easy to compare.
 */
#pragma once

#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituent.h"

#include <gtest/gtest.h>

// Trees are put together by hand, over the words of a rough graph without links.
class CHandMadeTreeTest : public testing::Test {
protected:
	using CConstituent = CPreciseConstituent;
	using CChildren = std::vector<const CConstituent*>;

	CTinyGrammar grammar;
	std::optional<CTestSentence> sentence;

	void read(std::u16string_view text = u"the old cat sleeps.") { sentence.emplace(text, grammar); }

	const CGenericConstituent& rough(std::string_view name)
	{
		return *CTestSentence::Find(sentence->InitialGraph(), name).at(0);
	}
	const CPreciseModel& model(std::string_view name)
	{
		const CGenericConstituent& word = rough(name);
		const CPreciseModel* const found = word.Model->GetOrCreatePreciseModel(word.LexicalClasses, word.GrammarValue);
		Verify(found != nullptr, "no such model");
		return *found;
	}
	// The range may be wider than the word's core, which leaves room for children; word() covers
	// the core alone.
	CConstituent& phrase(std::string_view name, int begin, int end)
	{
		return *new CConstituent(rough(name), model(name), begin, end, false, TParentSlotLocation::Left);
	}
	CConstituent& word(std::string_view name, int quality = 0)
	{
		CConstituent& made = phrase(name, rough(name).CoreBegin, rough(name).CoreEnd);
		made.BestSubtreeQuality = CQuality(quality);
		return made;
	}

	static const CSurfaceSlotInstance& slot(const CConstituent& parent, std::u16string_view name)
	{
		// Only slots that the parent's generic model has among its child slots are found.
		for (const CGenericChildSlot& open : parent.GetGenericModel().ChildSlots) {
			if (GetDebugInfoOf(&open.GetSlot()).Name() == name)
				return *open.SlotInstance;
		}
		GenerateInternalError("no such slot");
	}
	static CConstituent& fill(CConstituent& parent, std::u16string_view name, std::vector<CConstituent*> fillers)
	{
		CPreciseFillerLink* head = nullptr;
		// Links are put in front of the list, so going backwards keeps the given order and makes
		// the first filler the head. The fillers must not be empty, or there is no head to append.
		for (CConstituent* const filler : std::views::reverse(fillers))
			head = new CPreciseFillerLink(*filler, nullptr, head);
		parent.AppendChildSlot(slot(parent, name), *head);
		return parent;
	}
	static CChildren fillers(const CConstituent& parent, int slot = 0)
	{
		CChildren children;
		for (const CPreciseFillerLink& link : parent.Children[slot].Fillers())
			children.push_back(link.Child);
		return children;
	}
	static std::string namesOf(const CConstituent::CInstanceList& instances)
	{
		std::string names;
		for (const CSurfaceSlotInstance* const instance : instances)
			names += Utf8Str(GetDebugInfoOf(&instance->GetSlot()).Name());
		return names;
	}
};

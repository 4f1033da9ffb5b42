/*
 * Checks how the results of overlapping subtasks become one list. The tests analyse ranges of one
 * text with sentences at 0, 16 and 31, so that the sentence at 16 can come in two copies, and pass
 * them to MergeSubtaskResults(). One copy stays; a link from the third sentence then has to lead
 * into that copy, or go if the word there is read differently.
 */
#include "services/tasks/SubtaskMerging.h"

#include "results/sentence/SemanticSentenceImpl.h"
#include "support/TaskJobs.h"
#include "text/DocumentView.h"

#include <gtest/gtest.h>

namespace {

// Two subtasks that share the second sentence, to which the third one refers.
class SubtaskMerging : public testing::Test {
protected:
	const CPtr<IAnalysisEngine> engine = CreateEngineFor();
	const CPtr<Text::ITextDocument> document = MakeDocument(u"The dog sleeps. The girl came. She reads.");

	CTaskResultItems analyse(int begin, int end, TAnalysisResultKind kind = TAnalysisResultKind::BestSyntacticTree)
	{
		CTaskResultItems items;
		for (const AnalysisResultItem& result : engine->Analyze(*document, *document->GetPosition(begin),
		                                                        *document->GetPosition(end), {.ResultKind = kind}))
			items.push_back({result.Sentence, result.BeginPosition->GetOffset(), nullptr});
		return items;
	}
	static std::vector<int> offsetsOf(const CTaskResultItems& items)
	{
		std::vector<int> offsets;
		std::ranges::transform(items, std::back_inserter(offsets), &CTaskResultItem::Offset);
		return offsets;
	}
	// The sentence must contain "girl": the result of the search is used without a check. The cast
	// gives access to the fields that the last test changes.
	static CSemanticTreeLink& findLinkToGirl(ISemanticSentence& sentence)
	{
		CArray<ISemanticTreeLink*> links;
		sentence.GetTreeLinks(links);
		return static_cast<CSemanticTreeLink&>(**std::ranges::find(
			links, u"girl", [](const ISemanticTreeLink* link) { return link->GetChild().GetCore()->GetText(); }));
	}
};

TEST_F(SubtaskMerging, KeepsEachSentenceOnce)
{
	const std::vector all = {0, 16, 31};
	// Neither the order of the subtasks nor an empty one matters; further down, a null sentence
	// keeps its place too.
	EXPECT_EQ(offsetsOf(MergeSubtaskResults({analyse(31, 41), {}, analyse(0, 30)})), all);
	EXPECT_EQ(offsetsOf(MergeSubtaskResults({analyse(16, 30), analyse(0, 41)})), all);
	EXPECT_EQ(offsetsOf(MergeSubtaskResults({{{nullptr, 0, nullptr}}, analyse(16, 41)})), all);
}

TEST_F(SubtaskMerging, LeadsLinksIntoTheCopyThatStays)
{
	using enum TAnalysisResultKind;
	for (const auto kind : {SemanticTree, BestSyntacticTree, BestTreeAndGraph}) {
		const CTaskResultItems first = analyse(0, 30, kind);
		const CTaskResultItems merged = MergeSubtaskResults({analyse(16, 41, kind), first});
		ASSERT_EQ(merged.size(), 3u);
		// The copy from the subtask that begins earlier stays, although it is passed second.
		ASSERT_EQ(merged[1].Sentence, first[1].Sentence);
		// Every alternative of the last sentence has its own link, and each has to be led over.
		for (const ISemanticSentence* last = merged[2].Sentence.Get(); last != nullptr;
		     last = last->GetSentenceWithAlternatives()) {
			ASSERT_EQ(last->GetExternalNonTreeLinksCount(), 1);
			const ISemanticExternalNonTreeLink& link = last->GetExternalNonTreeLink(0);
			EXPECT_EQ(link.GetControllerSentenceGuid(), first[1].Sentence->GetGuid());
			EXPECT_EQ(link.GetControllerConstituentId(), findLinkToGirl(*first[1].Sentence).GetChild().GetId());
		}
	}
}

TEST_F(SubtaskMerging, DropsALinkToAWordThatTheCopyReadsOtherwise)
{
	using TLink = CSemanticTreeLink;
	const std::pair<const char*, void (*)(TLink&)> changes[] = {
		{"place", [](TLink& link) { ++link.Child->Core->End; }},
		{"lemma", [](TLink& link) { link.Child->Core->MorphoLemma = u"boy"; }},
		{"surface slot", [](TLink& link) { ++link.SurfaceSlot; }},
		{"role", [](TLink& link) { ++link.SemanticSlot; }},
		{"meanings", [](TLink& link) { link.Child->Core->LexicalVariants = {}; }},
		{"structures", [](TLink& link) { link.Child->StructureNumbers = {}; }},
	};
	for (const auto& [what, change] : changes) {
		const CTaskResultItems first = analyse(0, 30);
		// Alters one property of the word in the copy that will stay, before merging. The link
		// made with the other copy then no longer fits and is dropped; without a change it is
		// kept, as the test above shows.
		change(findLinkToGirl(*first[1].Sentence));
		EXPECT_EQ(MergeSubtaskResults({first, analyse(16, 41)}).at(2).Sentence->GetExternalNonTreeLinksCount(), 0)
			<< what;
	}
}

} // namespace

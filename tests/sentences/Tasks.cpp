// The cases of Trees.cpp by tasks, which another engine runs out of order.

#include "support/TaskJobs.h"
#include "support/TreeCases.h"
#include "text/DocumentView.h"

namespace {

bool refersBeyondSentenceBefore(const CAnalysisResults& results, std::size_t index)
{
	const ISemanticSentence& sentence = *results[index].Sentence;
	for (int i = 0; i < sentence.GetExternalNonTreeLinksCount(); ++i) {
		if (sentence.GetExternalNonTreeLink(i).GetControllerSentenceGuid() != results[index - 1].Sentence->GetGuid())
			return true;
	}
	return false;
}

class CTaskRoutes {
public:
	// Two sentences without a noun keep the pronouns of a case from finding theirs in the case before it.
	CTaskRoutes(std::uint16_t language, TAnalysisResultKind kind)
		: sender(CreateEngineFor(language)),
		  worker(CreateEngineFor(language)),
		  parameters{.ResultKind = kind, .ExportSemantemes = true}
	{
		std::string text;
		for (const CTreeCase& one : ReadTreeCases(language == English ? "English" : "Russian"))
			text += one.Text + (language == English ? "|and|and|" : "|и|и|");
		document = MakeDocument(std::u16string(UnicodeStr(text)));
		direct = sender->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters);
	}

	void CheckWholeFragments() const { check(runJob(IAnalysisTaskManager::NoSubtasks, 3), TReach::WholeCase); }
	void CheckSubtasks() const { check(runJob(30, 15), TReach::OneSentence); }
	void CheckTasksSplitter() const
	{
		const auto job = sender->CreateTasksSplitter(document, parameters);
		EXPECT_GT(FinishJob(*job, *worker), std::ssize(direct) / 4);
		CAnalysisResults results;
		job->GetResults(results);
		check(results, TReach::OneSentence);
	}

private:
	const CPtr<IAnalysisEngine> sender;
	const CPtr<IAnalysisEngine> worker;
	const AnalysisParameters parameters;
	CPtr<Text::ITextDocument> document;
	CAnalysisResults direct;

	CAnalysisResults runJob(int subtaskTotal, int fewestTasks) const
	{
		const auto job = sender->CreateTaskManager(document, parameters, 500, subtaskTotal);
		EXPECT_GE(FinishJob(*job, *worker), fewestTasks);
		return ReadAllResults(*job->GetResults(), *document);
	}

	// How far back a task is sure to see.
	enum class TReach { WholeCase, OneSentence };
	void check(const CAnalysisResults& results, TReach reach) const
	{
		const std::vector<std::string> found = PrintResultsWithPlaces(results),
									   expected = PrintResultsWithPlaces(direct);
		ASSERT_EQ(found.size(), expected.size());
		for (std::size_t i = 0; i < found.size(); ++i) {
			if (reach == TReach::WholeCase || !refersBeyondSentenceBefore(direct, i)) {
				EXPECT_EQ(found[i], expected[i]);
			}
		}
	}
};

TEST(Tasks, GiveTheTreesThatTheEngineFindsDirectly)
{
	for (const std::uint16_t language : {English, Russian}) {
		const CTaskRoutes routes(language, TAnalysisResultKind::BestSyntacticTree);
		routes.CheckWholeFragments();
		routes.CheckSubtasks();
		routes.CheckTasksSplitter();
	}
}

TEST(Tasks, GiveTheMeaningsThatTheEngineFindsDirectly)
{
	for (const std::uint16_t language : {English, Russian})
		CTaskRoutes(language, TAnalysisResultKind::SemanticTree).CheckSubtasks();
}

} // namespace

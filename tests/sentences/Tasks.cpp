// The cases of Trees.cpp, and texts with markup, by tasks, which another engine runs out of order.

#include "modules/text/TextAttributes.h"
#include "support/TaskJobs.h"
#include "support/TreeCases.h"
#include "text/DocumentView.h"

#include <gmock/gmock.h>

namespace {

bool refersToSentenceBefore(std::size_t first, const CAnalysisResults& results, std::size_t index)
{
	const ISemanticSentence& sentence = *results[index].Sentence;
	for (int i = 0; i < sentence.GetExternalNonTreeLinksCount(); ++i) {
		const auto isController = [&](const AnalysisResultItem& earlier) {
			return earlier.Sentence->GetGuid() == sentence.GetExternalNonTreeLink(i).GetControllerSentenceGuid();
		};
		if (std::any_of(results.begin(), results.begin() + first, isController))
			return true;
	}
	return false;
}

// A fragment is analysed as a whole wherever that happens: all its words tell what an unknown one may be, and what it
// is about. So each is compared with its own analysis, whatever the files say before it.
class CTaskRoutes {
public:
	// Two sentences without a noun keep the pronouns of a case from finding theirs in the case before it. A noun
	// that is named again is looked for farther back.
	CTaskRoutes(std::uint16_t language, TAnalysisResultKind kind)
		: sender(CreateEngineFor(language)),
		  worker(CreateEngineFor(language)),
		  parameters{.ResultKind = kind, .ExportSemantemes = true}
	{
		std::string text;
		for (const CTreeCase& one : ReadTreeCases(language == English ? "English" : "Russian"))
			text += one.Text + (language == English ? "|and|and|" : "|и|и|");
		document = MakeDocument(std::u16string(UnicodeStr(text)));

		const auto job = createJob(IAnalysisTaskManager::NoSubtasks);
		CBlobs tasks;
		job->GetTasks(tasks);
		for (const CPtr<CMemoryBlob>& task : tasks)
			fragments.push_back(job->GetTaskRange(task));
		direct = AnalyzeEach(fragments, *document, *sender, parameters);
	}

	void CheckWholeFragments() const { check(runJob(IAnalysisTaskManager::NoSubtasks, 3), TReach::Fragment); }
	void CheckSubtasks() const { check(runJob(30, 15), TReach::OneSentence); }
	void CheckTasksSplitter() const
	{
		CAnalysisResults results;
		int taskCount = 0;
		for (const CPtr<Text::ITextRange>& fragment : fragments) {
			const auto job = sender->CreateTasksSplitter(document, parameters, fragment);
			taskCount += FinishJob(*job, *worker);
			job->GetResults(results);
		}
		EXPECT_GT(taskCount, std::ssize(direct) / 4);
		check(results, TReach::OneSentence);
	}

private:
	const CPtr<IAnalysisEngine> sender;
	const CPtr<IAnalysisEngine> worker;
	const AnalysisParameters parameters;
	CPtr<Text::ITextDocument> document;
	std::vector<CPtr<Text::ITextRange>> fragments;
	CAnalysisResults direct;

	CPtr<IAnalysisTaskManager> createJob(int subtaskTotal) const
	{
		return sender->CreateTaskManager(document, parameters, 500, subtaskTotal);
	}
	CAnalysisResults runJob(int subtaskTotal, int fewestTasks) const
	{
		const auto job = createJob(subtaskTotal);
		EXPECT_GE(FinishJob(*job, *worker), fewestTasks);
		return ReadAllResults(*job->GetResults(), *document);
	}

	// How far back a task is sure to see.
	enum class TReach { Fragment, OneSentence };
	void check(const CAnalysisResults& results, TReach reach) const
	{
		const std::vector<std::string> found = PrintResultsWithPlaces(results),
									   expected = PrintResultsWithPlaces(direct);
		ASSERT_EQ(found.size(), expected.size());
		for (std::size_t i = 0; i < found.size(); ++i) {
			if (reach == TReach::Fragment || i == 0 || !refersToSentenceBefore(i - 1, direct, i)) {
				EXPECT_EQ(found[i], expected[i]);
			}
		}
	}
};

std::vector<std::string> printWithPlacesOfWords(const CAnalysisResults& results)
{
	std::vector<std::string> printed = PrintResultsWithPlaces(results);
	for (std::size_t i = 0; i < results.size(); ++i) {
		const ISemanticSentence& sentence = *results[i].Sentence;
		for (int j = 0; j < sentence.GetCoresCount(); ++j) {
			const ISemanticCore& core = sentence.GetCore(j);
			printed[i] += " " + std::to_string(core.GetBeginPosition()) + "-" + std::to_string(core.GetEndPosition());
		}
	}
	return printed;
}

// The text follows a paragraph that is left out, so that it does not begin where its document does.
class CMarkedText {
public:
	explicit CMarkedText(std::u16string_view text) { document->ReplaceText(*getBegin(), *getBegin(), text); }

	template <class TAttribute>
	void Label(std::u16string_view word, std::u16string_view attributeName)
	{
		const auto attribute = CreateObject<TAttribute>(attributeName);
		attribute->SetLabel(u"1");
		const CPtr<Text::ITextRange> place = document->FindText(word, *getBegin());
		document->SetRangeAttribute(attributeName, attribute, *place->GetBegin(), *place->GetEnd());
	}

	// The trees must have the lines that the markup asks for.
	void CheckSubtasks(std::initializer_list<std::string_view> linesOfTrees) const
	{
		using enum TAnalysisResultKind;
		const CPtr<IAnalysisEngine> sender = CreateEngineFor(), worker = CreateEngineFor();
		const CPtr<Text::ITextRange> range = document->GetRange(*getBegin(), *document->GetEnd());
		for (const TAnalysisResultKind kind : {BestSyntacticTree, SemanticTree}) {
			const AnalysisParameters parameters = {.IsDebugMarkupText = true, .ResultKind = kind};
			const auto job = sender->CreateTasksSplitter(document, parameters, range);
			EXPECT_GE(FinishJob(*job, *worker), 3);
			CAnalysisResults results;
			job->GetResults(results);
			const std::vector<std::string> found = printWithPlacesOfWords(results);
			EXPECT_EQ(found, printWithPlacesOfWords(
								 sender->Analyze(*document, *range->GetBegin(), *range->GetEnd(), parameters)));
			if (kind == BestSyntacticTree) {
				for (const std::string_view line : linesOfTrees)
					EXPECT_THAT(found, testing::Contains(testing::ContainsRegex(std::string(line))));
			}
		}
	}

private:
	static constexpr std::u16string_view Heading = u"A heading|";
	const CPtr<Text::ITextDocument> document = MakeDocument(std::u16string(Heading) + u"|");

	CPtr<Text::ITextPosition> getBegin() const { return document->GetPosition(static_cast<int>(Heading.size())); }
};

TEST(Tasks, FollowTheMarkupOfTheirText)
{
	constexpr std::string_view linkToGirl = "She of sleeps -> girl in an earlier sentence";
	// Signs stand on both sides of the cuts, and a label on the other side of one.
	CMarkedText(u"#[The $Subject: cat sleeps.] [The boy] sees the bank\"bank/Riverside\". "
	            u"The woman sees the girl|1|. $Subject: She@1 sleeps. "
	            u"[The dog {{(an animal)}} sleeps.] The boy reads [a book [in the garden]].")
		.CheckSubtasks({"Riverside", linkToGirl, "\t    garden +Inside"});

	CMarkedText labelled(
		u"The old cat sleeps. The dog sees the book. The woman sees the girl. She sleeps on the table. "
		u"The boy reads the letter.");
	labelled.Label<TextAttributes::ILabeledWord>(u"girl", TextAttributes::LabeledWord);
	labelled.Label<TextAttributes::ILabeledPronounWord>(u"She", TextAttributes::LabeledPronounWord);
	labelled.CheckSubtasks({linkToGirl});
}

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

/*
 * Runs short English sentences through the precise graph generator and compares the trees, links,
 * counters and log entries that come out; the later tests call single steps, such as the sequence
 * checker and the bounds calculation, on fragments of the intermediate graph. CGeneratedSentence
 * serves both: Generate keeps the roots that Links reads afterwards, while ChildAt picks a
 * fragment by names and word positions. Links is empty until Generate has found a root. Limits on
 * the search are set through the option text given to the constructor.
 */
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

#include "support/AnalysedSentence.h"
#include "support/XmlLogReader.h"
#include "syntax/precise/ChildFilling.h"
#include "syntax/precise/SequenceChecker.h"

#include <gmock/gmock.h>

namespace {

// A sentence through the generator, as one segment.
class CGeneratedSentence : public CTestSentence {
public:
	explicit CGeneratedSentence(std::u16string_view text, std::string options = {})
		: CTestSentence(text, English, options)
	{
		// Counter reads these statistics, so they have to be on before anything is generated.
		Context.Statistics.IsOn = true;
	}

	bool IsEmergency = false;

	// The best tree below the sentence: "sleeps(cat(The))". Empty without a root.
	std::string Generate(bool isEmergencyAllowed = false)
	{
		CPreciseConstituentsGraphGenerator generator(IntermediateGraph()->GetResultConstituents());
		generator.EmergencyAllowed = isEmergencyAllowed;
		if (generator.Prepare())
			generator.Generate();
		IsEmergency = generator.EmergencyMode;
		roots = generator.Output;
		// Output may hold several roots; the text is that of the one with the best quality,
		// without the name of the root itself.
		return roots.empty() ? "" : childrenOf(*std::ranges::max(roots, {}, &CPreciseConstituent::BestSubtreeQuality));
	}
	// "parent child" in any tree.
	std::set<std::string> Links() const
	{
		// Collected in a set, since subtrees are shared and several roots can lead to the same
		// node.
		CPreciseConstituentSet all;
		for (CPreciseConstituent* const root : roots)
			CollectPreciseConstituentsRecursively(*root, all);
		std::set<std::string> links;
		for (const CPreciseConstituent* const parent : all) {
			for (const CPreciseChildSlot& slot : parent->Children) {
				for (const CPreciseFillerLink& link : slot.Fillers())
					links.insert(NameOf(*parent->GenericConstituent) + " " + NameOf(*link.Child->GenericConstituent));
			}
		}
		return links;
	}
	int Counter(std::u16string_view name) { return Context.Statistics.GetOrAddNamedCounter(name).Get(); }

	// Some child of some intermediate constituent.
	CConstituentFragment& ChildAt(std::string_view parent, std::string_view child, int begin, int end)
	{
		CArray<CIntermediateConstituent*> all;
		IntermediateGraph()->GetAllConstituents(all);
		for (const CIntermediateConstituent* const constituent : all) {
			if (NameOf(*constituent->Constituent) != parent || !constituent->EdgeQualities.Covers(end))
				continue;
			for (CConstituentFragment* const fragment : constituent->GetIncoming(end)) {
				if (fragment->Begin == begin && NameOf(fragment->GetRoughChild()) == child)
					return *fragment;
			}
		}
		GenerateInternalError("no such child");
	}

private:
	CPreciseConstituents roots;

	static std::string childrenOf(const CPreciseConstituent& parent)
	{
		std::string text;
		for (const CPreciseChildSlot& slot : parent.Children) {
			// A child without children is a bare name: "The" goes into "cat(The)", and that into
			// "sleeps(cat(The))".
			text += (text.empty() ? "" : " ") + NameOf(*slot.Child().GenericConstituent);
			if (slot.Child().ChildCount() > 0)
				text += "(" + childrenOf(slot.Child()) + ")";
		}
		return text;
	}
};

// For whichever profile is selected.
std::string generatorSetting(std::string_view line)
{
	std::string options;
	for (const char* const profile : {"Pass_0", "FastMode"})
		options += std::string("[PreciseGraphGeneratorSettings_") + profile + "]\n" + std::string(line) + "\n";
	return options;
}

constexpr std::u16string_view SentenceWithPlace = u"The girl reads a book in the garden.";

TEST(PreciseGraphGenerator, BuildsTheBestTree)
{
	const struct {
		std::u16string_view Text;
		std::string_view Tree;
		bool IsEmergency = false;
	} cases[] = {
		{u"The cat sleeps.", "sleeps(cat(The))"},
		{SentenceWithPlace, "reads(girl(The) book(a) garden(in the))"},
		{u"The cat and the dog sleep.", "sleep(cat(The) dog(and the))"},
		{u"The girl sleeps and reads a book.", "sleeps(girl(The)) reads(and book(a))"},
		{u"The girl buys and reads the book.", "buys(girl(The)) reads(and book(the))"},
		{u"The cat (the dog) sleeps.", "sleeps(cat(The #Parenthesis(dog(the))))"},
		{u"Sleeps cat the.", "Sleeps cat the", true},
		{u"The cats sleeps.", "cats(The) sleeps", true},
		{u"The cat: sleeps.", "cat(The) sleeps", true},
		{u"The girl reads and sleeps the book.", "reads(girl(The)) sleeps(and) book(the)", true},
	};
	for (const auto& [text, tree, isEmergency] : cases) {
		// The result must not depend on control checking in the rough stage, so each sentence runs
		// with and without it.
		for (const char* const options : {"", "[RoughAnalysis]\nDisableControlChecking=1"}) {
			CGeneratedSentence sentence(text, options);
			EXPECT_EQ(sentence.Generate(), tree) << options;
			EXPECT_EQ(sentence.IsEmergency, isEmergency) << tree << options;
		}
	}
}

TEST(PreciseGraphGenerator, KeepsAsManyTreesAsItMay)
{
	for (const bool isLimited : {false, true}) {
		CGeneratedSentence sentence(SentenceWithPlace, isLimited ? generatorSetting("MaxNumberOfTrees=1") : "");
		sentence.Generate();
		EXPECT_TRUE(sentence.Links().contains("reads garden"));
		EXPECT_EQ(sentence.Links().contains("book garden"), !isLimited);
	}
}

TEST(PreciseGraphGenerator, TakesTheSequencesOfTheBestTreeFirst)
{
	// One for each word, and one for the sentence.
	for (const int steps : {8, 9}) {
		// Eight words take eight sequences, and the ninth makes the root. With 8 steps there is
		// thus no tree, and with 9 there is one only if no sequence was spent on anything else.
		CGeneratedSentence sentence(SentenceWithPlace,
		                            "[PreciseAnalysis]\nPreciseGraphGeneratorSteps=" + std::to_string(steps));
		EXPECT_EQ(sentence.Generate().empty(), steps == 8);
		EXPECT_EQ(sentence.Counter(u"TotalNumberOfPaths"), steps);
	}
}

TEST(PreciseGraphGenerator, EndsWithinAnyLimits)
{
	const struct {
		const char* Settings;
		bool IsCovered;
		int MaxPaths;
	} cases[] = {
		{"InitialNumberOfPathsCoeff=0\nMaxNumberOfPathsCoeff=0.5", false, 4},
		{"InitialNumberOfPathsCoeff=0", true, 10000},
		{"MaxNumberOfPathsCoeff=0", false, 0},
		{"InitialNumberOfPathsCoeff=100000000000\nMaxNumberOfPathsCoeff=100000000000", true, INT32_MAX},
	};
	for (const auto& [settings, isCovered, maxPaths] : cases) {
		CGeneratedSentence sentence(SentenceWithPlace, generatorSetting(settings));
		// In the last row the coefficients lie beyond 32 bits, so the limit has to be capped
		// rather than wrap round. INT32_MAX bounds any int, so what counts in that row is that a
		// tree is found.
		EXPECT_EQ(!sentence.Generate().empty(), isCovered) << settings;
		EXPECT_LE(sentence.Counter(u"TotalNumberOfPaths"), maxPaths) << settings;
	}
}

// The search ends before it has come to all words.
std::string onlyThreeSequences()
{
	// The two coefficients are equal, so the limit can't grow; 100 constituents times 0.035 make
	// 3.5, enough for three whole sequences.
	return generatorSetting(
		"MinNumberOfGenericConstituents=100\nInitialNumberOfPathsCoeff=0.035\nMaxNumberOfPathsCoeff=0.035");
}

TEST(PreciseGraphGenerator, LeavesOutAPieceOnlyAsALastResort)
{
	for (const bool isAllowed : {false, true}) {
		CGeneratedSentence sentence(u"Sleeps cat the.", onlyThreeSequences());
		EXPECT_EQ(sentence.Generate(isAllowed), isAllowed ? "Sleeps cat" : "");
	}
}

CLogElement logOfGenerating(std::u16string_view text, std::string options)
{
	CGeneratedSentence sentence(text, options);
	// Asked for before the log has a file, so that the log holds only what generating writes.
	sentence.IntermediateGraph();
	const CUnicodeString path = TempFile::New(u"log", u".bin");
	sentence.Context.DebugLog.SetFileName(path);
	sentence.Generate(true);
	// Closed before reading so that everything written is in the file. The reader takes it in at
	// once, which lets the file go before Root is asked for.
	sentence.Context.DebugLog.Close();
	const CXmlLogReader reader(path);
	TempFile::Delete(path);
	return reader.Root();
}

TEST(PreciseGraphGenerator, TellsTheLogWhyItRefuses)
{
	// The clause is too long to be left out.
	const CLogElement log = logOfGenerating(u"The girl reads a book and.",
	                                        onlyThreeSequences() + "[PreciseAnalysis]\nDetailedOutputConstituentID=0");
	// DetailedOutputConstituentID has these attempts written; without it, as in the test below,
	// there are none.
	const CLogElement* const attempt = log.Find("BuildPreciseConstituent");
	ASSERT_NE(attempt, nullptr);
	EXPECT_EQ(attempt->Value("Failure"), "Child is not built");
	EXPECT_THAT(attempt->Value("FailedChild"), testing::HasSubstr("read"));
}

TEST(PreciseGraphGenerator, WritesItsGraphBeforeAndAfterPruning)
{
	const CLogElement log =
		logOfGenerating(u"The cat sleeps.", "[PreciseAnalysis]\nOutputFullSyntacticPreciseConstituentsGraph=1");
	EXPECT_NE(log.Find("FullSyntacticPreciseConstituentsGraph"), nullptr);
	EXPECT_NE(log.Find("UnfilteredSyntacticPreciseConstituentsGraph"), nullptr);
	EXPECT_EQ(log.Find("BuildPreciseConstituent"), nullptr);
}

// --- Single steps

const CPreciseModel& widestModelOf(const CGenericConstituent& rough)
{
	// All lexical classes and the whole grammar value are let in, so no form is ruled out before
	// the checker looks.
	return *rough.Model->GetOrCreatePreciseModel(rough.LexicalClasses, rough.GrammarValue);
}

TEST(SequenceChecker, WantsTheSlotsOfSomeForm)
{
	CGeneratedSentence sentence(u"The cat was old.");
	const CConstituentFragment* const children[] = {&sentence.ChildAt("old", "cat", 0, 2),
	                                                &sentence.ChildAt("old", "was", 2, 3)};
	const CGenericConstituent& predicate = children[0]->GetRoughParent();
	CSequenceChecker checker;
	EXPECT_NE(checker.SelectParentModel(predicate, widestModelOf(predicate), children), nullptr);
	// subspan(1) leaves "was" without the subject, and no form of the predicate accepts that.
	EXPECT_EQ(checker.SelectParentModel(predicate, widestModelOf(predicate), std::span(children).subspan(1)), nullptr);
}

TEST(SequenceChecker, AWrongOrderFailsWhateverTheChildrenExpected)
{
	CGeneratedSentence sentence(u"The old cat sleeps.");
	CConstituentFragment& article = sentence.ChildAt("cat", "The", 0, 1);
	const CConstituentFragment& adjective = sentence.ChildAt("cat", "old", 1, 2);
	// The bound drops to -2000 to show that it neither costs the right order anything nor excuses
	// the wrong one.
	article.Quality.Bound = CQuality(-2000);
	const CGenericConstituent& noun = article.GetRoughParent();
	CSequenceChecker checker;
	const CConstituentFragment* children[] = {&article, &adjective};
	EXPECT_EQ(checker.CalculateOrderQuality(noun, widestModelOf(noun), children), CQuality());
	std::swap(children[0], children[1]);
	EXPECT_TRUE(checker.CalculateOrderQuality(noun, widestModelOf(noun), children).IsFailed());
}

TEST(ChildExtent, ReachesOverConjunctsThatHaveChildrenToShare)
{
	CGeneratedSentence sentence(u"Old cats and dogs sleep.");
	const CConstituentFragment* const subjects[] = {&sentence.ChildAt("sleep", "cats", 0, 2),
	                                                &sentence.ChildAt("sleep", "dogs", 2, 4)};
	// "cats" keeps its own 0 to 2. "dogs" starts at 2 but reaches back to 0, since "Old" below
	// "cats" may belong to it too; alone in the span it has nothing to reach over and stays at 2
	// to 4. The flags tell on which side, left or right, the other conjunct stands.
	EXPECT_EQ(CalculateChildExtent(subjects, 0), (CChildExtent{subjects[0], 0, 2, {false, true}, {false, true}}));
	EXPECT_EQ(CalculateChildExtent(subjects, 1), (CChildExtent{subjects[1], 0, 4, {true, false}, {true, false}}));
	EXPECT_EQ(CalculateChildExtent({subjects + 1, 1}, 0), (CChildExtent{subjects[1], 2, 4, {}, {}}));
}

TEST(ConstituentBounds, DifferOnlyWhereABracketIsShutOut)
{
	CGeneratedSentence sentence(u"The cat (the dog) sleeps.");
	// ChildAt counts in words, while the bounds below count in characters.
	const CConstituentFragment* const subject[] = {&sentence.ChildAt("sleeps", "cat", 0, 4)};
	const CConstituentFragment* const aside[] = {&sentence.ChildAt("cat", "#Parenthesis", 2, 4)};
	const auto boundsOf = [](const auto& child, int left, int right, TCheckMode mode = TCheckMode::Strict) {
		const CTextBounds bounds = CalculateConstituentBounds({left, right}, child, 0, mode);
		return std::tuple(bounds.LeftBound, bounds.RightBound,
		                  KeepsBracketsWithin(child[0]->GetRoughChild(), child[0]->Begin, child[0]->End, bounds));
	};
	// The brackets lie over 8 to 17, in gaps from 7 to 9 and from 16 to 18.
	EXPECT_EQ(boundsOf(aside, 0, 25), std::tuple(7, 18, true));
	// A limit inside a gap moves to its outer edge: 8 becomes 7 and 17 becomes 18.
	EXPECT_EQ(boundsOf(aside, 8, 17), std::tuple(7, 18, true));
	// At 9, the inner edge, the opening bracket is shut out: strict mode keeps 9 and reports it,
	// tolerant mode goes back to 7. On the right, 16 shuts out the closing one.
	EXPECT_EQ(boundsOf(aside, 9, 25), std::tuple(9, 18, false));
	EXPECT_EQ(boundsOf(aside, 9, 25, TCheckMode::Tolerant), std::tuple(7, 18, true));
	EXPECT_EQ(boundsOf(aside, 0, 16), std::tuple(7, 16, false));
	// A phrase passes them on to the brackets below it.
	EXPECT_EQ(boundsOf(subject, 0, 17), std::tuple(0, 18, true));
	// The limit of 16 cuts off the closing bracket, but "cat" has none of its own, so its answer
	// is still true.
	EXPECT_EQ(boundsOf(subject, 0, 16), std::tuple(0, 16, true));
}

} // namespace

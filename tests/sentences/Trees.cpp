// Whole texts through the engine, as a host sees them. English.txt says how its cases are written.

#include "dictionary_writer/ReferentClassifier.h"
#include "modules/dictionaries_holder/SenseStore.h"
#include "support/LogText.h"
#include "support/StoredSentence.h"
#include "support/TreeCases.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

// A case marked as wrong need only end in an emergency tree or in none, so its stored tree is not
// compared. Any other case must match its stored description to the letter.
void expectTreeCases(std::uint16_t language, std::string_view name)
{
	for (const auto& [text, isWrong, trees] : ReadTreeCases(name)) {
		// Each case gets an engine of its own, so no sentence can profit or suffer from the one
		// before it.
		const std::string found = CTreeEngine(language).Describe(text);
		if (isWrong)
			EXPECT_THAT(found, testing::ContainsRegex("an emergency tree|no tree")) << text;
		else
			EXPECT_EQ(found, trees) << text;
	}
}

TEST(Trees, OfEnglishSentences) { expectTreeCases(English, "English"); }
TEST(Trees, OfRussianSentences) { expectTreeCases(Russian, "Russian"); }

TEST(Trees, AreFoundInFastModeToo)
{
	// The trees themselves are not compared here. It is enough that the description does not speak
	// of an emergency.
	const auto expectTree = [](std::uint16_t language, std::initializer_list<std::string_view> sentences) {
		CTreeEngine engine(language);
		// Only the mode is changed, so whatever else the constructor put into the parameters stays
		// in force.
		engine.Parameters.AnalysisMode = AM_Fast;
		for (const std::string_view sentence : sentences)
			EXPECT_THAT(engine.Describe(sentence), testing::Not(testing::HasSubstr("emergency"))) << sentence;
	};
	expectTree(English, {"The boy wants his dogs to sleep.", "The dog that the boy sees and the cat sleep.",
	                     "In whose garden does the cat sleep?", "The girl opened a book and it was short."});
	expectTree(Russian, {"Мальчик прочитает книгу, а девочка письмо.", "Учитель попросил мальчика не спать.",
	                     "Книга и письмо, которое читает девочка, старые."});
}

TEST(Trees, TakeWhatIsInAnotherTypeForAName)
{
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), u"The girl reads the Old River in the garden.");
	// Positions 19 to 28 cover just "Old River": the O is the 20th character, counted from 0, and
	// the space behind the r is at 28. A shift by one would put a space or half a word into bold.
	document->SetStyle({.Flags = Text::TSF_Bold}, *document->GetPosition(19), *document->GetPosition(28));
	const CAnalysisResults results = CTreeEngine().Analyze(*document);
	ASSERT_EQ(results.size(), 1u);
	// The bold words must hang below "reads" as one formatted proper name in the place of the
	// object, with "River" as its head.
	EXPECT_THAT(DescribeTree(*results[0].Sentence),
	            testing::ContainsRegex("reads +Clause.*#FormattedProperName +Object.*River +Wording"));
}

// What the other requests make of a sentence is not written down, but they must cope with it.
TEST(Trees, CanBeNormalizedAndGiveMeanings)
{
	for (const auto& [language, name] : {std::pair(English, "English"), std::pair(Russian, "Russian")}) {
		// The two requests need different parameters, so each has its engine, and both engines are
		// kept for all cases of a language.
		CTreeEngine trees(language), meanings(language);
		trees.Parameters.NormalizeExportedSentence = trees.Parameters.MatchCollocations = true;
		// Assigning a whole set of parameters puts every field not named here back to its default,
		// unlike the line above, which changes two fields and leaves the rest.
		meanings.Parameters = {.ExportSemantemes = true, .ExportGrammaticalInfo = true};
		for (const CTreeCase& one : ReadTreeCases(name)) {
			SCOPED_TRACE(one.Text);
			EXPECT_NO_THROW(trees.Analyze(one.Text));
			// Only the texts marked as wrong may come back with an empty sentence.
			for (const AnalysisResultItem& result : meanings.Analyze(one.Text))
				EXPECT_TRUE(one.IsWrong || !result.Sentence->IsEmpty());
		}
	}
}

TEST(StoredSentences, AreLoadedAsTheyWere)
{
	using enum TAnalysisResultKind;
	for (const auto& [language, name] : {std::pair(English, "English"), std::pair(Russian, "Russian")}) {
		CTreeEngine engine(language);
		// The default kind is taken from a fresh AnalysisParameters, so the test follows the
		// default if that changes. The other two are asked for by name.
		for (const auto kind : {AnalysisParameters().ResultKind, BestSyntacticTree, SyntacticGraph}) {
			engine.Parameters = AskForEverything(kind);
			for (const CTreeCase& one : ReadTreeCases(name)) {
				SCOPED_TRACE(one.Text);
				for (const AnalysisResultItem& result : engine.Analyze(one.Text)) {
					// The first storing and the second are compared by size only, so their bytes
					// may be ordered differently. From then on nothing may change: what is loaded
					// from the second must be stored as exactly the same bytes.
					const CPtr<ISemanticSentence> loaded = LoadSentence(StoreSentence(*result.Sentence));
					const TStoredBytes again = StoreSentence(*loaded);
					EXPECT_EQ(again.size(), StoreSentence(*result.Sentence).size());
					EXPECT_TRUE(StoreSentence(*LoadSentence(again)) == again);
					// An empty sentence has no tree to describe, so the comparison of the bytes
					// must do for it.
					if (!loaded->IsEmpty()) {
						EXPECT_EQ(DescribeTree(*loaded), DescribeTree(*result.Sentence));
					}
				}
			}
		}
	}
}

TEST(StoredSentences, KeepTheirAlternativesEvenOfAnotherLanguage)
{
	CTreeEngine english, russian(Russian);
	russian.Parameters.ResultKind = TAnalysisResultKind::SyntacticGraph;
	const CPtr<ISemanticSentence> graph = russian.Analyze("Мальчик читает книгу.").at(0).Sentence;
	const CPtr<ISemanticSentence> tree = english.Analyze("The boy reads a book.").at(0).Sentence;
	// The Russian graph becomes a part of the English tree before storing, so loading has to
	// restore words of a language other than that of the sentence around them.
	tree->SetSentenceWithAlternatives(graph);

	const CPtr<ISemanticSentence> loaded = LoadSentence(StoreSentence(*tree));
	const CLogElement dump = WriteToLog([&](CXmlLog& log) { loaded->WriteToXmlLog(log); });
	// The graph written by itself is the measure: its first structure must have the same summary
	// as the one found below the alternatives of the loaded tree.
	const CLogElement alone = WriteToLog([&](CXmlLog& log) { graph->WriteToXmlLog(log); });
	const CLogElement* const alternatives = dump.Find("SentenceWithAlternatives");
	ASSERT_NE(alternatives, nullptr);
	EXPECT_EQ(alternatives->Find("Structure0")->Summary(), alone.Find("Structure0")->Summary());
}

// Analyses a sentence whose second clause leaves out its verb. It replaces all parameters of the
// engine it is given, and they stay so after the call. If there is no result at all, at(0) throws
// and the calling test fails.
CPtr<ISemanticSentence> analyseGappedSentence(CTreeEngine& engine)
{
	engine.Parameters = AskForEverything(TAnalysisResultKind::BestSyntacticTree);
	return engine.Analyze("The boy reads books, and the girl letters.").at(0).Sentence;
}

TEST(StoredSentences, ThatAreDamagedAreRefusedOrSound)
{
	CTreeEngine engine;
	const TStoredBytes whole = StoreSentence(*analyseGappedSentence(engine));
	// Every place up to 400 is tried, then ever fewer: after 400 comes 402, and after 800 comes
	// 803. Long data so costs little more time than short data, while the beginning is still
	// covered byte by byte.
	for (std::size_t place = 0; place < whole.size(); place += 1 + place / 400) {
		// The part before this place lacks at least one byte, so it must be refused. At place 0 it
		// is empty, and that must be refused too.
		EXPECT_THROW(LoadSentence({whole.begin(), whole.begin() + place}), CCheckException) << place;
		for (const int change : {0x01, 0x7F, 0xFF}) {
			TStoredBytes damaged = whole;
			// None of the three masks is zero, so the byte surely changes: by its lowest bit, by
			// its lower seven bits or by all eight.
			damaged[place] ^= std::byte(change);
			try {
				// Damage may go unnoticed, as in a letter of the text, but then the sentence must
				// be fit to be stored again. A CCheckException is a proper refusal; an exception
				// of another type leaves the try block and fails the test.
				StoreSentence(*LoadSentence(damaged));
			} catch (const CCheckException&) {
			}
		}
	}
}

TEST(Views, ShowWhatEarlierStepsThoughtOfAGap)
{
	CTreeEngine engine;
	// The sentence is stored and loaded first, so the views are checked as they come out of the
	// stored bytes and not as the engine left them.
	const CPtr<ISemanticSentence> sentence = LoadSentence(StoreSentence(*analyseGappedSentence(engine)));

	ASSERT_EQ(sentence->GetMatchedEllipsisTemplates().size(), 1u);
	const IMatchedEllipsisTemplate& gapping = *sentence->GetMatchedEllipsisTemplates()[0];
	// Both sides must have constituents before the next lines take the last one on the right.
	ASSERT_FALSE(gapping.GetLeftConstituents().empty() || gapping.GetRightConstituents().empty());
	// The gap is the place in the order of words where "letters" begins. The restored verb takes
	// up no word, so it stands at this same place.
	const int gap = gapping.GetRightConstituents().back()->GetLogBegin();
	EXPECT_EQ(sentence->GetText().substr(gapping.GetRightConstituents().back()->GetTextBegin()), u"letters.");
	EXPECT_TRUE(gapping.GetCoords().Contains(gap));

	// The restored verb has its subject and its object through the template, in both graphs.
	int usedLinks = 0, servingFragments = 0;
	for (const auto& word : sentence->GetGenericConstituents()) {
		for (const IGenericTreeLink* const link : word->GetChildLinks()) {
			// The intermediate graph may only use links that the mini graph uses too. The reverse
			// is not asked for.
			EXPECT_TRUE(link->IsUsedInMiniGraph() || !link->IsUsedInIntermediateGraph());
			EXPECT_LE(link->GetBestMiniTreeQuality(), 0);
			// Counts the links of a word whose core begins and ends at the gap, so has no width,
			// provided they are in use and owe their existence to a template.
			usedLinks += word->GetCoreBegin() == gap && word->GetCoreEnd() == gap &&
			             link->IsUsedInIntermediateGraph() && !link->GetEllipsisTemplates().empty();
		}
	}
	for (const auto& fragment : sentence->GetIntermediateFragments())
		servingFragments += !fragment->GetTreeLink()->GetParentEllipsisTemplates().IsEmpty();
	// Two are the least that will do, one for the subject and one for the object. More are
	// allowed.
	EXPECT_GE(usedLinks, 2);
	EXPECT_GE(servingFragments, 2);
}

// Tells whether a link of an intermediate fragment has its counterpart among the generic links:
// the same parent, child and surface slot. The first counterpart decides, and it must be in use in
// both graphs. A link without a counterpart counts as unused.
bool isUsedInRoughView(const ISemanticSentence& sentence, const IIntermediateTreeLink& link)
{
	for (const auto& word : sentence.GetGenericConstituents()) {
		for (const IGenericTreeLink* const rough : word->GetChildLinks()) {
			if (word->GetId() == link.GetParent()->GetId() && rough->GetChild()->GetId() == link.GetChild()->GetId() &&
			    rough->GetSurfaceSlot() == link.GetSurfaceSlot())
				return rough->IsUsedInMiniGraph() && rough->IsUsedInIntermediateGraph();
		}
	}
	return false;
}

TEST(Views, StayWithinTheirSentenceAndAgree)
{
	CTreeEngine engine;
	engine.Parameters = AskForEverything(TAnalysisResultKind::BestSyntacticTree);
	for (const char* const text :
	     {"The boy sleeps. The girl reads books, and the teacher letters. She sleeps.",
	      "The boy sees Mr. Smith. the girl (the teacher) sleeps",
	      "If you are using APT, you can add the local repository to your sources.", "Dog.\"cat\" sleeps."}) {
		SCOPED_TRACE(text);
		// Holds the place in the document where the text of the previous result ended. If "The boy
		// sleeps." begins at 0, its 15 characters set this to 15, and the next sentence may begin
		// at 15 or later. Results must therefore come in the order of the text and never overlap.
		std::ptrdiff_t endOfPrevious = 0;
		for (const AnalysisResultItem& result : engine.Analyze(text)) {
			const ISemanticSentence& sentence = *result.Sentence;
			EXPECT_GE(result.BeginPosition->GetOffset(), endOfPrevious);
			endOfPrevious = result.BeginPosition->GetOffset() + std::ssize(sentence.GetText());
			// Words count their places from the beginning of their sentence, so the length of its
			// text is the limit even for a sentence far down the document.
			for (const auto& word : sentence.GetGenericConstituents())
				EXPECT_LE(word->GetCoreTextEnd(), std::ssize(sentence.GetText()));
			EXPECT_FALSE(sentence.GetIntermediateFragments().empty());
			// A sentence analysed in an emergency need not have its fragments in the rough view,
			// but it must have fragments.
			for (const auto& fragment : sentence.GetIntermediateFragments())
				EXPECT_TRUE(sentence.IsEmergencyAnalysed() || isUsedInRoughView(sentence, *fragment->GetTreeLink()));
		}
	}
}

// Gathers the name of the element and of everything below it, at any depth. Names are added to
// what the set already holds, and repeated ones count once.
void collectNamesOfLog(const CLogElement& element, std::set<std::string>& names)
{
	names.emplace(element.Name);
	for (const CLogElement& child : element.Children)
		collectNamesOfLog(child, names);
}

TEST(Views, AndAllElseOfASentenceGoIntoItsDump)
{
	CTreeEngine engine;
	// One sentence with a conjunction, a comma and an omitted verb gives rise to links,
	// punctuation and a template, so a single dump can be searched for all the names.
	const CPtr<ISemanticSentence> sentence = analyseGappedSentence(engine);
	std::set<std::string> names;
	collectNamesOfLog(WriteToLog([&](CXmlLog& log) { sentence->WriteToXmlLog(log); }), names);
	for (const char* const name :
	     {"SyntacticStructure", "ConstituentCore", "TreeLink", "NonTreeLink", "ConjunctionLink", "PunctuatorData",
	      "GenericLink", "IntermediateFragment", "MatchedEllipsisTemplate", "LexicalStructure", "Size"})
		EXPECT_TRUE(names.contains(name)) << name;

	// For graphs only the writing itself is tested: no sentence of the text may make it throw.
	engine.Parameters = AskForEverything(TAnalysisResultKind::SyntacticGraph);
	for (const AnalysisResultItem& result : engine.Analyze("The teacher sees the central bank. She sleeps."))
		EXPECT_NO_THROW(WriteToLog([&](CXmlLog& log) { result.Sentence->WriteToXmlLog(log); }));
}

TEST(Trees, AreTheSameOnEveryThread)
{
	std::string text;
	// All cases go into one text, a line for each, so every thread analyses the same long
	// document.
	for (const CTreeCase& one : ReadTreeCases("English"))
		text += one.Text + "\n";
	const std::string expected = CTreeEngine().Describe(text);
	// Declared after the text and the expected trees, which the threads use by reference. A
	// jthread joins when it is destroyed, and that happens before those two strings go.
	std::vector<std::jthread> threads;
	for (int i = 0; i < 3; ++i)
		threads.emplace_back([&] { EXPECT_EQ(CTreeEngine().Describe(text), expected); });
}

TEST(Trees, ComeBestFirst)
{
	CTreeEngine engine;
	engine.Parameters = {.ResultKind = TAnalysisResultKind::SyntacticGraph, .MaxStructuresCount = 2};
	const CPtr<ISemanticSentence> sentence = engine.Analyze("The girl reads a book in the garden.").at(0).Sentence;
	ASSERT_EQ(sentence->GetStructuresCount(), 2);
	// The indent behind the tab shows the depth. In the best tree "garden" has two spaces, right
	// below the root; in the second it has four, so it hangs one level lower.
	EXPECT_THAT(DescribeTree(*sentence, 0), testing::HasSubstr("\t  garden "));
	EXPECT_THAT(DescribeTree(*sentence, 1), testing::HasSubstr("\t    garden "));
	EXPECT_GT(sentence->GetStructureQuality(0), sentence->GetStructureQuality(1));
}

TEST(Trees, AreDescribedOnceThoughTheirRootHasAlternatives)
{
	CTreeEngine engine(Russian);
	engine.Parameters = {.ResultKind = TAnalysisResultKind::SyntacticGraph, .MaxStructuresCount = 2};
	const CPtr<ISemanticSentence> sentence = engine.Analyze("Её оно.").at(0).Sentence;
	const std::string tree = DescribeTree(*sentence);
	// If the line of the root were written twice, the search from the front and the one from the
	// back would stop at different places.
	EXPECT_EQ(tree.find("\tЕё "), tree.rfind("\tЕё ")) << tree;
}

TEST(Trees, ANeedlessCommaCostsButLeavesTheCoordination)
{
	const auto plain = CTreeEngine().Analyze("The cat and the dog sleep.").at(0).Sentence;
	const auto withComma = CTreeEngine().Analyze("The cat, and the dog sleep.").at(0).Sentence;
	EXPECT_THAT(DescribeTree(*plain), testing::HasSubstr("+ dog"));
	// The comma must not show in the tree at all, only in the quality, where more is better.
	EXPECT_EQ(DescribeTree(*withComma), DescribeTree(*plain));
	EXPECT_LT(withComma->GetStructureQuality(0), plain->GetStructureQuality(0));
}

// The order of words has fewer places on a side than that, so conjuncts must share them.
TEST(Trees, JoinFortyConjuncts)
{
	const struct {
		const char* Conjunct;
		int Count;
		const char* Options = "";
	} cases[] = {{" and old dogs", 20},
	             {", dogs", 32},
	             {" and dogs", 40},
	             {" and old dogs", 40, "[Analysis]\nMaxSentenceWordsCount=130"}};
	// Conjuncts may be bare nouns or have adjectives, with conjunctions or commas between them.
	// The last case has 5 + 38 * 3 + 2 = 121 words, which is why it comes with a limit of 130.
	for (const auto& [conjunct, count, options] : cases) {
		std::string text = "The boy sees the cats";
		// The cats are the first conjunct and the last is added after the loop, so the loop starts
		// at 2. For a count of 20 it adds 18.
		for (int i = 2; i < count; ++i)
			text += conjunct;
		text += " and dogs"; // without a conjunction somebody is called
		const std::string tree = CTreeEngine(English, options).Describe(text + ".");
		EXPECT_THAT(tree, testing::StartsWith("\tsees")) << text;
		// Each conjunct but the first is marked with a plus, so 20 conjuncts give 19. Fewer would
		// mean that some were attached in another way.
		EXPECT_EQ(std::ranges::count(tree, '+'), count - 1) << text;
	}
}

TEST(Trees, CoverASentenceWhoseBestPiecesAllFail)
{
	const std::pair<std::uint16_t, std::string_view> cases[] = {
		{English, "But even when bookworm becomes stable, you will still be tracking bookworm."},
		{Russian, "Учтите, что если вы хотите собирать ядра, то вам также нужно установить пакет."},
	};
	// An emergency tree is what is wanted here, since it still covers the sentence. No tree would
	// be a failure.
	for (const auto& [language, text] : cases)
		EXPECT_THAT(CTreeEngine(language).Describe(text), testing::StartsWith("\t(an emergency tree")) << text;
}

// Some of its readings can't win. They count in the search but have no quality to tell of.
TEST(Trees, OfAnEmergencyHaveStatistics)
{
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(Russian);
	const auto document = MakeDocument(u"По умолчанию, программа пытается обновить любые ранее созданные базы данных.");
	CDebugAttributes statistics;
	engine->AnalyzeWithStatistics(*document, *document->GetBegin(), *document->GetEnd(), {}, statistics);
	// Only the presence of the attribute matters, not its value. Readings without a quality must
	// not keep it from being written.
	EXPECT_TRUE(std::ranges::any_of(statistics, [](const CPtr<ITranslationDebugAttribute>& attribute) {
		return attribute->GetName() == u"FinalSyntacticStructureQuality0";
	}));
}

TEST(Trees, NormalizingLeavesARestoredVerbThatHasItsMeaning)
{
	const char* const text = "The boy reads books, and the girl letters.";
	CTreeEngine engine;
	engine.Parameters.NormalizeExportedSentence = true;
	// The measure is an engine that does not normalize: for this sentence the request may change
	// nothing.
	EXPECT_EQ(engine.Describe(text), CTreeEngine().Describe(text));
}

// The English sample with another model of referents in the place of its own, while the object lives.
class CSampleWithModel {
public:
	explicit CSampleWithModel(const DictionaryWriter::CReferentClassifier& classifier)
	{
		const CUnicodeString sample = MergePath(GetBinariesDir(), u"StandardSemanticDictionaries/English.lxq64");
		std::ifstream file(Utf8Str(sample), std::ios::binary);
		std::string bytes(std::istreambuf_iterator<char>(file), {});
		const std::vector<std::byte> stored = classifier.StoreModel();
		const std::string model(reinterpret_cast<const char*>(stored.data()), stored.size());
		// The weights are the last bytes of a stored model, one float for each feature.
		const std::size_t weightBytes = sizeof(float) * static_cast<int>(TReferentialFeature::Count);
		// The sample has other weights, so it is searched for the bytes in front of them, which
		// must be the same in both. The replacement is as long as what it replaces, so nothing
		// behind it moves. If the model is not found, replace throws std::out_of_range and no
		// dictionary is written.
		bytes.replace(bytes.find(model.substr(0, model.size() - weightBytes)), model.size(), model);
		// The stream is a temporary, closed at the end of this statement, so the file is complete
		// before the store hears of its path.
		std::ofstream(Utf8Str(path), std::ios::binary) << bytes;
		ISenseStore::Instance().SetDictionaryPath(English, path);
	}
	~CSampleWithModel()
	{
		// The store must let go of the path before the file is deleted, or it would be left
		// pointing at nothing.
		ISenseStore::Instance().SetDictionaryPath(English, u"");
		TempFile::Delete(path);
	}

private:
	const CUnicodeString path = TempFile::New(u"dictionary", u"lxq64");
};

TEST(Trees, OtherWeightsGiveAPronounAnotherNoun)
{
	for (const float weight : {-1, 1}) {
		DictionaryWriter::CReferentClassifier classifier;
		// All other weights stay as a new classifier has them. With -1 distance counts against a
		// noun and the nearer "girl" wins; with 1 it counts in favour and the farther "woman"
		// does.
		classifier.Weights[TReferentialFeature::DistanceInWords] = weight;
		// Must live until the text is described. It goes at the end of each round, so the second
		// model never meets the first.
		const CSampleWithModel sample(classifier);
		EXPECT_THAT(CTreeEngine().Describe("The woman sees the girl. She sleeps."),
		            testing::HasSubstr(weight < 0 ? "-> girl" : "-> woman"));
	}
}

// If pieces had no role, their penalties would add up to an impossible tree.
TEST(Trees, CoverAHundredUnrelatedWords)
{
	std::string text = "The";
	// Makes 1 + 49 * 2 = 99 words, none of which can be the head of a sentence.
	for (int i = 0; i < 49; ++i)
		text += " the of";
	EXPECT_THAT(CTreeEngine().Describe(text + "."), testing::StartsWith("\t(an emergency tree"));
}

// A hundred words, with a preposition in every third place.
std::string getSentenceOfManyPlaces()
{
	std::string text = "The old girl sleeps";
	// Each round adds 12 words, so there are 4 + 8 * 12 = 100, with 32 prepositions among them.
	for (int i = 0; i < 8; ++i)
		text += " in the garden at the bank of the river on the table";
	return text + ".";
}

class CWatchingHost : public IEngineProgressCallback {
public:
	int PatientSteps = INT_MAX;
	int Steps = 0;
	int Errors = 0;

	// Says yes exactly PatientSteps times: with 10, the eleventh call is the first to get a no.
	bool OnMemoryStep() override { return ++Steps <= PatientSteps; }
	// The count is at least 1 after the increment, so the answer is always yes and the engine goes
	// on after an error.
	bool OnError(const CException&) override { return ++Errors; }
};

TEST(Trees, ALongSentenceEndsAndAHostMayStopItSooner)
{
	CWatchingHost patient;
	const CAnalysisResults results = CTreeEngine().Analyze(getSentenceOfManyPlaces(), &patient);
	ASSERT_FALSE(results.empty());
	EXPECT_FALSE(results[0].Sentence->IsEmpty());
	EXPECT_EQ(patient.Errors, 0);

	CWatchingHost impatient;
	// Half of what the same sentence has just needed is sure to run out before the end, however
	// many steps that was.
	impatient.PatientSteps = patient.Steps / 2;
	EXPECT_LT(CTreeEngine().Analyze(getSentenceOfManyPlaces(), &impatient).size(), results.size());
	// One step more than allowed is the refusal itself. A higher number would mean that the engine
	// went on asking after it.
	EXPECT_EQ(impatient.Steps, impatient.PatientSteps + 1);
}

TEST(Trees, ASentenceThatFillsItsHeapIsTakenInPiecesAndTheNextOneIsFine)
{
	CWatchingHost host;
	std::string text = getSentenceOfManyPlaces() + " The cat sleeps.";
	// The limit is so low that the long sentence can't be analysed whole, though the short one
	// behind it can.
	const CAnalysisResults results = CTreeEngine(English, "[SyntacticMemory]\nMaximumSize=2").Analyze(text, &host);
	EXPECT_EQ(host.Errors, 0);
	// At least two pieces of the long sentence and the short one.
	ASSERT_GT(results.size(), 2u);
	std::string pieces;
	for (const AnalysisResultItem& result : results) {
		EXPECT_FALSE(result.Sentence->IsEmpty());
		pieces += Utf8Str(result.Sentence->GetText());
	}
	// Spaces between two pieces may belong to neither, so they are left out on both sides. All
	// else must be there once and in order.
	std::erase(pieces, ' ');
	std::erase(text, ' ');
	EXPECT_EQ(pieces, text);
	// The last sentence must get the tree it has alone in an engine without the limit, so the
	// trouble before it leaves no trace.
	EXPECT_EQ(DescribeTree(*results.back().Sentence), CTreeEngine().Describe("The cat sleeps."));
}

} // namespace

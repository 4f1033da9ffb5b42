/*
 * Checks how preferred word classes are learned for a translated document and written into its
 * list. They come from three places: a new analysis that gives a word another class than the
 * document remembers, rules that the user has set on words, and a translation that the user has
 * rewritten. In each case the learner first collects classes, and UpdatePreferredClasses then puts
 * them into the list and returns those that are new. The fixture translates one sentence and
 * analyses it again; the last test works on a pair and a request frame of its own.
 */
#include "services/translation/PreferredClassLearner.h"

#include "sembra/TranslationEngine.h"
#include "services/analysis/RequestFrame.h"
#include "services/translation/TranslatedDocument.h"
#include "support/AnalysedSentence.h"
#include "support/Morphology.h"
#include "syntax/trees/SyntacticAnalyser.h"

using namespace Text;
using namespace TextAttributes;

namespace {

constexpr std::u16string_view SentenceText = u"The girl reads a book.";

CPtr<IParallelDocument> translate(std::u16string_view text)
{
	const CPtr<IParallelDocument> pair = MakePair(MakeDocument(std::u16string(text)));
	const auto engine = CreateObject<SembraEngine::ITranslationEngine>(u"TranslationEngine");
	// The languages and the document have to be set before Translate is called.
	engine->Initialize(English, Russian);
	const auto translation = CreateObject<SembraEngine::ITranslation>(u"Translation");
	translation->SetDocument(pair);
	engine->Translate(*translation);
	return pair;
}

// A translated document whose sentence is analysed again.
class PreferredClassLearner : public testing::Test {
protected:
	// Members are built in the order of their declaration: the language is loaded before the text
	// is translated, the dictionary is taken from the sentence, and the learner gets the finished
	// pair.
	const CPtr<IParallelDocument> pair = (LoadLanguage(English), translate(SentenceText));
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	CTestSentence sentence{SentenceText};
	const CSemanticDictionary& dictionary = sentence.Dictionary();
	CPreferredClassLearner learner{pair};

	// A class goes by two numbers here: the learner returns the dictionary's own, while the
	// attributes of the document store this id. Results are compared in the first, lists in the
	// second.
	int idOf(std::int32_t wordClass) const { return dictionary.GetClassTarvikId(wordClass); }
	CPtr<ITextPosition> at(std::u16string_view word) const
	{
		return source->FindText(word, *source->GetBegin())->GetBegin();
	}
	// Of the words that have one.
	std::map<std::u16string_view, std::int32_t> classesOfWords() const
	{
		std::map<std::u16string_view, std::int32_t> classes;
		for (const std::u16string_view word : {u"girl", u"reads", u"book"}) {
			const int id =
				As<IWordInParallelText>(source->GetRangeAttribute(WordInParallelText, *at(word))).GetFirstClassId();
			// operator[] makes the entry, and the dictionary then writes the class into it.
			EXPECT_TRUE(dictionary.GetClassByTarvikId(id, classes[word])) << Utf8Str(word);
		}
		return classes;
	}
	void setClassOfWord(std::u16string_view word, int classId)
	{
		// Replaces the link that the translation has written by one with a single variant, so that
		// the document remembers another class than the analysis finds.
		const auto link = CreateObject<IWordInParallelText>(WordInParallelText);
		link->AddVariant(classId, u"", u"");
		const CPtr<ITextRange> range = source->FindText(word, *source->GetBegin());
		source->SetRangeAttribute(WordInParallelText, link, *range->GetBegin(), *range->GetEnd());
	}
	void setExactClasses(std::u16string_view word, int language, std::initializer_list<int> classIds)
	{
		const auto rule = CreateObject<ITextRuleWithClassId>(ExactClassRule);
		rule->SetClassIds(language, classIds);
		const CPtr<ITextRange> range = source->FindText(word, *source->GetBegin());
		source->SetRangeAttribute(ExactClassRule, rule, *range->GetBegin(), *range->GetEnd());
	}
	void setPreferredClasses(int language, std::span<const int> classIds)
	{
		const auto list = CreateObject<IPreferredClassesList>(PreferredClassList);
		list->SetClassIds(language, classIds);
		source->SetAttribute(PreferredClassList, list);
	}
	std::vector<int> getPreferredClasses() const
	{
		const auto& list = As<IPreferredClassesList>(source->GetAttribute(PreferredClassList));
		EXPECT_EQ(list.GetLanguage(), English);
		return {list.GetClassIds().begin(), list.GetClassIds().end()};
	}
};

TEST_F(PreferredClassLearner, LearnsWhereAWordHasAnotherClassThanBefore)
{
	CSyntacticAnalyser analyser(dictionary, sentence.Context.LeftContext(), sentence.Fragment().LexicalStructure.get(),
	                            sentence.Words(), sentence.Begin, sentence.End);
	analyser.Analyze();
	// The next line takes the first result, so there has to be one.
	ASSERT_FALSE(analyser.Results.empty());
	CPreciseConstituent& tree = analyser.Results.front()->GetRoot();
	const auto learn = [&] {
		learner.CollectChangedWordClasses(tree);
		return learner.UpdatePreferredClasses();
	};
	EXPECT_THAT(learn(), testing::IsEmpty()); // every word means what it meant
	// The list is written even when nothing was learned, since its language is read here too.
	EXPECT_THAT(getPreferredClasses(), testing::IsEmpty());

	auto classes = classesOfWords();
	// The document now says that "girl" had the class of "reads", while the tree still gives its
	// real one, so "girl" is learned. "book" has no former class to compare with, and nothing
	// follows from it.
	setClassOfWord(u"girl", idOf(classes[u"reads"]));
	setClassOfWord(u"book", -1);
	EXPECT_THAT(learn(), testing::ElementsAre(classes[u"girl"]));
	EXPECT_THAT(getPreferredClasses(), testing::ElementsAre(idOf(classes[u"girl"])));
	EXPECT_THAT(learn(), testing::IsEmpty()); // nothing new
	EXPECT_THAT(getPreferredClasses(), testing::ElementsAre(idOf(classes[u"girl"])));
}

TEST_F(PreferredClassLearner, PrefersWhatTheUserHasSet)
{
	auto classes = classesOfWords();
	std::vector<std::int32_t> sorted = {classes[u"girl"], classes[u"reads"], classes[u"book"]};
	// Sorted, so that the order of the returned classes is known whatever numbers the dictionary
	// gives.
	std::ranges::sort(sorted);
	const auto learnAll = [&] {
		learner.LearnExactClasses(*source->GetBegin(), *source->GetEnd());
		return learner.UpdatePreferredClasses();
	};
	// This id turns up in no result, whether it stands in a rule or in the list.
	constexpr int unknown = 1;
	setExactClasses(u"girl", English, {idOf(sorted[0]), unknown});
	setExactClasses(u"reads", English, {idOf(sorted[2])});
	// The source is English, so a Russian rule adds nothing, and sorted[1] is there later only
	// through the list.
	setExactClasses(u"book", Russian, {idOf(sorted[1])});

	setPreferredClasses(English, {{idOf(sorted[1]), unknown, idOf(sorted[0])}});
	// sorted[0] is in the list already, so just sorted[2] is new.
	EXPECT_THAT(learnAll(), testing::ElementsAre(sorted[2]));
	EXPECT_THAT(getPreferredClasses(), testing::ElementsAre(idOf(sorted[0]), idOf(sorted[1]), idOf(sorted[2])));

	setPreferredClasses(Russian, {{idOf(sorted[0])}}); // says nothing about English
	// Without an English list both classes are new. The order in the list differs from the order
	// in which they are returned, and both are checked.
	EXPECT_THAT(learnAll(), testing::ElementsAre(sorted[0], sorted[2]));
	EXPECT_THAT(getPreferredClasses(), testing::ElementsAre(idOf(sorted[2]), idOf(sorted[0])));

	source->SetAttribute(PreferredClassList, nullptr);
	// The range begins behind "girl", so the rule on that word isn't read.
	learner.LearnExactClasses(*at(u"reads"), *source->GetEnd());
	EXPECT_THAT(learner.UpdatePreferredClasses(), testing::ElementsAre(sorted[2]));
}

// A rewritten translation settles in which of its senses a word was meant.
TEST(PreferredClassLearnerOfPairs, LearnsFromARewrittenTranslation)
{
	LoadLanguage(English);
	const CPtr<IParallelDocument> pair = translate(u"The cat sleeps. The boy sees the bank.");
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source), target = pair->GetDocument(DS_Target);
	CRequestFrame frame;
	// The learner runs inside a request here: the context comes into scope first, then the
	// languages are set, then the request starts.
	const CEngineContextScope scope(frame.Context);
	frame.SetLanguages(English, Russian);
	frame.StartRequest({}, false);

	const CPtr<ITextPosition> begin = source->FindText(u"The boy", *source->GetBegin())->GetBegin();
	const auto learn = [&](std::u16string_view translation) {
		// The sentence is found by the attribute object that it shares with the source and not by
		// an offset, so a later call finds it again after an earlier one has changed its length.
		const CPtr<ITextRange> sentence = target->FindAttribute(
			SentenceInText, *target->GetBegin(), source->GetRangeAttribute(SentenceInText, *begin).Get());
		const CPtr<ITextPosition> translatedBegin = sentence->GetBegin();
		// The position returned is the end of the new text, which closes the translated side of
		// the pair. On the source side the sentence is the last, so the end of the document will
		// do.
		const CPtr<ITextPosition> translatedEnd =
			target->ReplaceText(*translatedBegin, *sentence->GetEnd(), translation);
		// A new learner for each call; what lasts from one call to the next is the list in the
		// document.
		CPreferredClassLearner learner(pair);
		learner.LearnClassesFromEditedPair({begin, translatedBegin, nullptr, nullptr},
		                                   {source->GetEnd(), translatedEnd, nullptr, nullptr});
		return learner.UpdatePreferredClasses().size();
	};
	// The engine may have chosen either sense of "bank". The test asks which, so that the first
	// call repeats that sense and teaches nothing, while the second changes it and teaches one
	// class.
	const bool isRiverside = GetText(*target).find("берег") != std::string::npos;
	EXPECT_EQ(learn(isRiverside ? u"Мальчик видит берег." : u"Мальчик видит банк."), 0u);
	EXPECT_EQ(learn(isRiverside ? u"Мальчик видит банк." : u"Мальчик видит берег."), 1u);
	EXPECT_TRUE(frame.Context.GetObjectHints(English).empty()); // the pair's hints are gone

	// What the user has set before doesn't hold against what he writes now.
	const CPtr<ITextRange> bank = source->FindText(u"bank", *source->GetBegin());
	const auto& link = As<IWordInParallelText>(source->GetRangeAttribute(WordInParallelText, *bank->GetBegin()));
	const auto rule = CreateObject<ITextRuleWithClassId>(ExactClassRule);
	// The rule demands the class that the engine chose at first, against the sense that is written
	// below.
	rule->SetClassIds(English, {{link.GetFirstClassId()}});
	source->SetRangeAttribute(ExactClassRule, rule, *bank->GetBegin(), *bank->GetEnd());
	// The list has held the other class since the second call, and it would not be new again if
	// the list stayed.
	source->SetAttribute(PreferredClassList, nullptr);
	EXPECT_EQ(learn(isRiverside ? u"Мальчик видит банк." : u"Мальчик видит берег."), 1u);
}

} // namespace

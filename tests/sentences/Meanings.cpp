// What whole texts mean. Meanings.txt says how its cases are written.

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "support/MeaningCases.h"

#include <gmock/gmock.h>
#include <regex>

namespace {

std::string joined(const std::vector<std::string>& parts, std::string_view separator)
{
	std::string text;
	for (const std::string& part : parts)
		(text += text.empty() ? "" : separator) += part;
	return text;
}

// Articles say what Russian leaves open, and most things are one.
constexpr std::string_view shownSemantemes[] = {"Past",    "Present",     "Future",      "Plural",  "Question",
                                                "Command", "Comparative", "Superlative", "Negative"};

std::string outlineMeaning(const ISemanticConstituent& node, const CSemanticDictionaryPtr& dictionary);

// Roles in the order of the alphabet, since that of the words differs. Conjuncts keep theirs.
std::string outlineChildren(const ISemanticConstituent& head, const CSemanticDictionaryPtr& dictionary)
{
	std::vector<std::string> children;
	for (int place = 0; place < head.GetChildAlternativeCount(); ++place) {
		const ISemanticTreeLink& link = head.GetChildLink(place, 0);
		const std::string child = Utf8Str(GetDebugInfoOf(dictionary->SemanticSlots()[link.GetSemanticSlot()]).Name()) +
		                          ": " + outlineMeaning(link.GetChild(), dictionary);
		if (place > 0 && head.HasConjunction(place - 1))
			children.back() += " + " + child;
		else
			children.push_back(child);
	}
	std::ranges::sort(children);
	return joined(children, ", ");
}

std::string outlineMeaning(const ISemanticConstituent& node, const CSemanticDictionaryPtr& dictionary)
{
	std::vector<std::string> classes;
	for (const std::int32_t meaning : node.GetCore()->GetSemanticVariants())
		classes.push_back(Utf8Str(GetDebugInfoOf(dictionary->GetClass(meaning)).Name()));
	std::string outline = joined(classes, " | ");
	for (const std::uint16_t semanteme : node.GetCore()->GetNonDefaultSemantemes()) {
		const std::string name = Utf8Str(dictionary->Semantemes()[semanteme]->GetName());
		if (std::ranges::count(shownSemantemes, name) != 0)
			outline += "." + name;
	}
	const std::string children = outlineChildren(node, dictionary);
	return outline + (children.empty() ? "" : " (" + children + ")");
}

std::string outlineText(std::string_view text)
{
	CTreeEngine engine(GetLanguageOf(text));
	engine.Parameters = {.ExportSemantemes = true};
	std::string outline;
	for (const AnalysisResultItem& result : engine.Analyze(text)) {
		const ISemanticSentence& sentence = *result.Sentence;
		if (sentence.IsEmpty() || sentence.IsEmergencyAnalysed())
			return "\t(no meaning)\n";
		outline +=
			"\t" + outlineChildren(sentence.GetStructureRoot(0), GetSemanticDictionary(sentence.GetLanguage())) + "\n";
	}
	return outline;
}

TEST(Meanings, AreTheSameInOtherWordsAndInTheOtherLanguage)
{
	for (const auto& [wordings, outline] : ReadMeaningCases()) {
		for (const std::string& text : wordings)
			EXPECT_EQ(outlineText(text), outline) << text;
	}
}

TEST(Meanings, KeepWhatArticlesSay)
{
	CTreeEngine engine;
	engine.Parameters = {.ExportSemantemes = true};
	const std::string meaning =
		DescribeMeaning(*engine.Analyze("The girl buys and reads a book in gardens.").at(0).Sentence);
	for (const char* const line :
	     {" girl +Animate, Definite, Singular\n", " \\[girl] +Animate, Definite, Singular\n",
	      " book +Indefinite, Singular\n", " \\[book] +Indefinite, Singular\n", " gardens +Plural\n"})
		EXPECT_THAT(meaning, testing::ContainsRegex(line));
}

TEST(Meanings, ShowFixedExpressions)
{
	// Roles and classes, each with the kind of expression that begins at its word.
	const auto outlineOf = [](std::uint16_t language, std::string_view text) {
		CTreeEngine engine(language);
		engine.Parameters = {};
		const std::string meaning = DescribeMeaning(*engine.Analyze(text).at(0).Sentence);
		const std::regex part(R"(\w+: \w+|(collocation|term|idiom)(?= "))");
		std::string outline;
		for (std::sregex_iterator i(meaning.begin(), meaning.end(), part), end; i != end; ++i)
			outline += (outline.empty() ? "" : ", ") + i->str();
		return outline;
	};
	const std::string_view cases[][3] = {
		{"The teacher takes part in the meeting.", "Учитель принимает участие в собрании.",
	     "Content: Taking, collocation, Agent: Teacher, Object: Participation, Inside: Meeting"},
		{"The teacher takes the book.", "Учитель принимает книгу.", "Content: Taking, Agent: Teacher, Object: Book"},
		{"The teacher took the floor.", "Учитель взял слово.", "Content: Speaking, idiom, Agent: Teacher"},
		{"The teacher sees the central bank.", "Учитель видит центральный банк.",
	     "Content: Seeing, Agent: Teacher, Object: MoneyHouse, term, Quality: Central"},
	};
	for (const auto& [english, russian, outline] : cases) {
		EXPECT_EQ(outlineOf(English, english), outline);
		EXPECT_EQ(outlineOf(Russian, russian), outline);
	}
	EXPECT_EQ(outlineOf(English, "The teacher took a floor."), "Content: Taking, Agent: Teacher, Object: Floor");
	EXPECT_EQ(outlineOf(Russian, "Учитель взял старое слово."),
	          "Content: Taking, Agent: Teacher, Object: Word, Quality: Old");
}

} // namespace

#include "foundation/OptionStore.h"
#include "support/LogText.h"
#include "support/SampleAnalyser.h"

// The names in a text: <one word>, [a run of words], {formatted}, each with its quality if it has one.
static std::string findNames(const CLexicalAnalyser& analyser, CEngineTextWithFormatting text)
{
	using enum TLexicalSegmentKind;
	const auto structure = analyser.Analyze(std::move(text), CTextMarkup(), CLexicalText::Begin);
	EXPECT_TRUE(analyser.ValidateLexicalStructure(*structure));
	std::string names;
	for (int position = structure->GetBegin(); position < structure->GetEnd(); ++position) {
		for (const CLexicalSegment* name : structure->GetOutgoing(position)) {
			const std::string_view marks = name->Kind == PersonalName            ? "<>"
			                               : name->Kind == UnbracketedProperName ? "[]"
			                               : name->Kind == FormatedText          ? "{}"
			                                                                     : "";
			if (marks.empty())
				continue;
			EXPECT_EQ(name->BracketedConstructions.size(), name->IsOverlay() ? 1u : 0u);
			names += names.empty() ? "" : " ";
			names += marks[0] + Utf8Str(structure->GetText(name->Begin, name->End)) + marks[1];
			if (name->ContextProperNameQuality != CQuality())
				names += std::to_string(name->ContextProperNameQuality.Units());
		}
	}
	return names;
}

// What stands between asterisks is bold.
static CEngineTextWithFormatting withBoldType(std::u16string_view marked)
{
	CEngineTextWithFormatting text;
	text.Styles = {{}, {.Flags = 1}};
	bool isBold = false;
	for (const char16_t character : marked) {
		if (character == u'*') {
			isBold = !isBold;
		} else {
			text.Text += character;
			text.CharacterStyles.push_back(isBold);
		}
	}
	return text;
}

TEST(ProperNames, AreFoundByCapitalsTitlesAndType)
{
	const CSampleAnalyser english(English), russian(Russian);
	struct {
		const CLexicalAnalyser& Analyser;
		std::u16string_view Text;
		std::string Names;
	} const cases[] = {
		// Capitals that the sentence or the dictionary accounts for.
		{english, u"The cat sleeps. A dog saw Brown.", ""},
		{english, u"The cat saw the XKCD.", ""},
		// Others make a name; of an unknown word even at the begin of a sentence.
		{english, u"The cat saw Garden.", "[Garden]"},
		{english, u"Brandor sleeps.", "<Brandor>"},
		{english, u"The cat saw Velto Murask.", "[Velto Murask] <Velto> <Murask>"},
		{english, u"The cat saw Old River.", "[Old River]"},
		{english, u"The Old River sleeps.", "[The Old River] [Old River]"},
		{english, u"The cat saw Old - River, Garden.", "[Old - River] [Garden]"},
		{russian, u"Кошка видит Старый Сад.", "[Старый Сад]"},
		// A number belongs to a name of several words only.
		{english, u"The cat saw Quendor 3000.", "<Quendor>"},
		{english, u"The cat saw Old River 7 8.", "[Old River 7]"},
		// A title gives a known word the reading of a name as well, wherever the word stands.
		{english, u"Dr. Garden sleeps.", "[Garden] <Garden>"},
		{english, u"Garden sleeps.", ""},
		{english, u"Garden saw Dr. Garden.", "[Garden]205 <Garden> [Garden]205 <Garden>"},
		{russian, u"Доктор Берег спит.", "[Доктор Берег] [Берег] <Берег>"},
		// Names that were found help to take others apart.
		{english, u"A cat saw River. A dog saw River Garden.", "[River]205 [River]205 [River Garden] [Garden]"},
		// The more often a name stands, the better it is, unless the common word prevails.
		{english, u"Garden sleeps. A cat saw Garden.", "[Garden]205 [Garden]205"},
		{english, u"Garden saw Garden in a garden, a garden, a garden.", "[Garden] [Garden]"},
		{english, u"A cat saw Velto, Velto, Velto, Velto.", "<Velto>614 <Velto>614 <Velto>614 <Velto>614"},
		{english, u"A cat saw Velto, Velto, Velto, Velto, Velto.",
	     "<Velto>1024 <Velto>1024 <Velto>1024 <Velto>1024 <Velto>1024"},
		// Another type sets off known words, and saves looking at their capitals.
		{english, u"The girl reads *the old garden* in a boat.", "{the old garden}"},
		{english, u"The girl reads *Old River* in a boat.", "{Old River}"},
		{english, u"The girl reads *glorp* in a boat.", ""},
		{english, u"*The cat sleeps.* The dog sleeps.", ""},
	};
	for (const auto& [analyser, text, names] : cases)
		EXPECT_EQ(findNames(analyser, withBoldType(text)), names) << Utf8Str(text);
}

TEST(ProperNames, FollowTheSwitchAndTheLogOption)
{
	CSampleAnalyser analyser(English);
	CEngineDebugInfoIni options;
	const auto analyse = [&] {
		analyser.SetDebugInfoIni(&options);
		return WriteToLog([&](CXmlLog& log) {
			analyser.Analyze(withBoldType(u"The Old River saw *a cat*."), CTextMarkup(), 0, nullptr, &log);
		});
	};
	const CLogElement brief = analyse();
	EXPECT_NE(brief.Find("LexicalStructure_After_properNamesFinder"), nullptr);
	EXPECT_EQ(brief.Find("SearchingProperNames"), nullptr);

	options.SetValue(u"LexicalAnalysis", u"DebugProperNamesFinder", u"true");
	const CLogElement detailed = analyse();
	for (const char* const node :
	     {"FormattedFragments", "CapitalizedFragments", "BreakingFragment", "CuttingFirstWord"})
		EXPECT_NE(detailed.Find(node), nullptr) << node;

	analyser.SetFindProperNames(false);
	EXPECT_EQ(findNames(analyser, withBoldType(u"Brandor saw Old River in *a boat*.")), "");
}

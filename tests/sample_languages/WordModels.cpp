/*
 * Analyses a text lexically, builds syntactic models for each dictionary word in it, and gathers
 * the paradigms of those models by the word's text. The tests count the words and, for some, their
 * paradigms. A word without any model gets no entry, so the size of the map shows whether all
 * words have one.
 */
#include "services/analysis/FragmentLexicalAnalysis.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "text/DocumentView.h"

namespace {

// For each word of the dictionary in a text, the paradigms of its models.
std::map<std::string, std::set<const CSyntParadigm*>> paradigmsOfWords(std::uint16_t language, const char16_t* text)
{
	LoadLanguage(language);
	CEngineContext context;
	const CEngineContextScope scope(context);
	context.SetLanguages(language, language);
	context.LoadSettings({});
	CAnalysisProgressCallbackWrapper progress;
	const auto document = MakeDocument(text);
	const CFragmentLexicalAnalysis fragment(*document->GetBegin(), *document->GetEnd(), language, progress, {}, {});
	const CGenericLexicalStructure& words = *fragment.Results().GenericStructure;

	std::map<std::string, std::set<const CSyntParadigm*>> paradigms;
	CSembraHeap heap(nullptr);
	// Declared before the graph and the models, so that both are destroyed while this heap is
	// still in place.
	const CMemoryManagerSwitcher sentenceHeap(&heap);
	CGenericConstituentsGraph graph(context.GetDictionary(language), nullptr, words, words.GetBegin(), words.GetEnd());
	CGenericConstituentsGraph::CModels models;
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		for (const CGenericLexicalArc* const arc : words.GetOutgoing(position)) {
			if (!DictionaryWordTypes.Contains(arc->Type))
				continue;
			// Arcs are passed one at a time so that the models can be credited to their word.
			graph.CreateModelsForArcs({&arc, 1}, {}, models);
			for (const CGenericModel* const model : models)
				paradigms[Utf8Str(arc->Text)].insert(model->Paradigm);
		}
	}
	return paradigms;
}

TEST(WordModels, AreThereForEveryWordOfASentence)
{
	auto english = paradigmsOfWords(English, u"The big man saw her cat in a garden.");
	// Nine different words; the full stop does not count.
	EXPECT_EQ(english.size(), 9u);
	EXPECT_EQ(english["cat"].size(), 1u);
	EXPECT_EQ(english["saw"].size(), 2u) << "a verb and a noun";

	EXPECT_EQ(paradigmsOfWords(Russian, u"Он читает старую книгу в саду.").size(), 6u);
}

} // namespace

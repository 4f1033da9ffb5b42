#pragma once

#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "context/PageContext.h"
#include "dictionary/file/ObjectLog.h"
#include "services/analysis/FragmentLexicalAnalysis.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/rough/GenericGraphBuilder.h"

#include <fstream>
#include <set>

// The first sentence of a text on its way through the stages of analysis, with all set up as for a request:
//     CTestSentence sentence(u"The cat sleeps.", English, "[RoughAnalysis]\nDisableControlChecking=1");
//     EXPECT_TRUE(sentence.RoughLinks().contains("sleeps Subject cat"));
// A stage runs when its result is first asked for. The dictionary is the sample of the language, or one that is
// described in the test; several sentences may share one of those through a CInstalledDictionary.
//
// While the object lives, its engine context and its heap are the current ones. So sentences end in the reverse order
// of their making, and the engine's containers and strings that were made meanwhile don't outlive them.
class CTestSentence {
	// Made before all else, and the last to go.
	std::unique_ptr<CInstalledDictionary> ownDictionary;

public:
	CEngineContext Context;
	// The stretch to analyse; may be changed until the builder is asked for.
	int Begin = 0;
	int End = 0;

	// Options are written as in a settings file. Without a target language the engine knows only one.
	explicit CTestSentence(std::u16string_view text, std::uint16_t language = English, std::string_view options = {},
	                       std::uint16_t target = 0)
	{
		analyseWords(text, language, options, target);
	}
	CTestSentence(std::u16string_view text, DictionaryWriter::CDictionary& description, std::string_view options = {})
		: ownDictionary(std::make_unique<CInstalledDictionary>(description))
	{
		analyseWords(text, ownDictionary->Language, options, 0);
	}

	const CSemanticDictionary& Dictionary() const { return Context.Source().Dictionary.Get(); }
	const CSembraHeap& Heap() const { return heap; }

	// --- Words

	const CFragmentLexicalResults& Fragment() const { return fragment->Results(); }
	const CGenericLexicalStructure& Words() const { return *Fragment().GenericStructure; }

	// --- Rough analysis

	// Not initialised yet, at first.
	CGenericGraphBuilder& Builder()
	{
		if (!builder)
			builder.emplace(Dictionary(), Fragment().LexicalStructure.get(), Words(), Begin, End);
		return *builder;
	}
	// Constituents and neighbours, without links. The profile of the first pass is selected then.
	CGenericConstituentsGraph& InitialGraph()
	{
		CGenericConstituentsGraph& graph = Builder().GetGraph();
		if (graph.LogCoords == nullptr) {
			builder->Initialize();
			Context.Profile.SelectProfile(Context.Options, graph.GetPositionCount());
		}
		return graph;
	}
	// After a single pass.
	CGenericConstituentsGraph& RoughGraph()
	{
		if (!roughGraph) {
			InitialGraph();
			roughGraph = builder->Build(CGenericGraphBuilder::TPass::Last);
		}
		return *roughGraph;
	}
	std::set<std::string> RoughLinks() { return LinksOf(RoughGraph()); }

	// --- The intermediate graph

	// None if not even emergency mode covers the stretch.
	CIntermediateConstituentsGraph* IntermediateGraph()
	{
		if (!intermediateGraph)
			isCovered = intermediateGraph.emplace(RoughGraph()).Build() || intermediateGraph->BuildEmergency();
		return isCovered ? &*intermediateGraph : nullptr;
	}

	// --- Looking at rough graphs

	// A word as it is written, a phrase in brackets by its lemma ("#Sentence"), and "_" for an omitted word.
	static std::string NameOf(const CGenericConstituent& constituent)
	{
		if (!constituent.HasCore())
			return "_";
		const CGenericLexicalArc& arc = constituent.GetFirstArc();
		return Utf8Str(constituent.IsBracketed() ? arc.Lemma : arc.Text);
	}
	// The live ones of this name.
	static std::vector<CGenericConstituent*> Find(const CGenericConstituentsGraph& graph, std::string_view name)
	{
		std::vector<CGenericConstituent*> found;
		std::ranges::copy_if(graph.Constituents, std::back_inserter(found),
		                     [&](const CGenericConstituent* one) { return one->IsAlive() && NameOf(*one) == name; });
		return found;
	}
	// "parent Slot child" for all that is attached and alive.
	static std::set<std::string> LinksOf(const CGenericConstituentsGraph& graph)
	{
		std::set<std::string> links;
		for (const CGenericConstituent* const parent : graph.Constituents) {
			for (const int id : parent->Children) {
				const CGenericConstituent& child = graph.GetConstituent(id);
				for (const CGenericChildSlot& slot : parent->Model->ChildSlots) {
					if (parent->IsAlive() && child.IsAlive() && parent->IsAttached(id, slot.Index))
						links.insert(NameOf(*parent) + " " + Utf8Str(GetDebugInfoOf(&slot.GetSlot()).Name()) + " " +
						             NameOf(child));
				}
			}
		}
		return links;
	}

private:
	const CEngineContextScope contextScope{Context};
	CPtr<Text::ITextDocument> document;
	CAnalysisProgressCallbackWrapper progress;
	std::optional<CFragmentLexicalAnalysis> fragment;

	CSembraHeap heap{&progress};
	std::optional<CMemoryManagerSwitcher> sentenceHeap;
	std::optional<CallDepthScope> call;
	std::optional<CGenericGraphBuilder> builder;
	std::unique_ptr<CGenericConstituentsGraph> roughGraph;
	std::optional<CIntermediateConstituentsGraph> intermediateGraph;
	bool isCovered = false;

	void analyseWords(std::u16string_view text, std::uint16_t language, std::string_view options, std::uint16_t target)
	{
		[[maybe_unused]] static const bool isEngineStarted =
			(LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);
		const SembraEngine::AnalysisParameters parameters;
		Context.SetLanguages(language, target != 0 ? target : language);
		Context.Profile.SetRequestedMode(parameters.AnalysisMode);
		loadOptions(options);

		document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
		document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
		fragment.emplace(*document->GetBegin(), *document->GetEnd(), language, progress, parameters,
		                 CPtr<SembraEngine::ISegmentationRules>());
		Context.PageContext().ProcessLexicalStructure(*Fragment().LexicalStructure);
		Begin = Words().SkipSpaces(Words().GetBegin());
		End = Begin < Words().GetEnd() ? Words().FindNextCommonNode(Begin) : Begin;

		heap.ReadLimits(Context.Options);
		sentenceHeap.emplace(&heap);
		call.emplace(Context);
	}

	void loadOptions(std::string_view options)
	{
		const CUnicodeString path = TempFile::New(u"options", u".ini");
		std::ofstream(Utf8Str(path)) << options << '\n';
		Context.LoadSettings(path);
		TempFile::Delete(path);
	}
};

/*
 * Builds hypotheses for the nodes of a tree given in a short notation. The first call of make
 * installs the grammar, sets up the engine context and switches memory to the sentence heap. Each
 * call then builds a new tree, source information and synthesizer in place of the earlier ones.
 * The method of relies on the last two steps, so make must come first; hypotheses below the root
 * also take that of their parent.
 */
#pragma once

#include "dictionary/forms/SyntParadigm.h"
#include "foundation/FastStackManager.h"
#include "semantics/analysis/LeftContext.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/RuleCases.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Hypotheses for the nodes of a tree over the tiny grammar, which may be described further until the first tree is
// made.
class CHypothesisTest : public testing::Test {
protected:
	using CClass = CTinyGrammar::CClass;
	using TPass = CConstituentHypothesis::TPass;

	explicit CHypothesisTest(CTinyGrammar::TVerbs verbs = CTinyGrammar::TVerbs::Intransitive) : grammar(verbs) {}

	CTinyGrammar grammar;

private:
	std::optional<CInstalledDictionary> installed;

protected:
	CEngineContext context;

private:
	const CEngineContextScope contextScope{context};
	// Declared before the switcher and the objects built while it is active, so it is destroyed
	// after them.
	CFastStackManager<16> sentenceHeap;
	std::optional<CMemoryManagerSwitcher> switcher;
	std::optional<CSourceSentenceInfo> source;

protected:
	std::optional<CRuleTree> tree;
	std::optional<CSynthesizer> synthesizer;

	const CSemanticDictionary& dictionary() const { return context.GetDictionary(English); }

	// Answers the hypothesis for the root.
	CConstituentHypothesis& make(const std::string& notation)
	{
		// The switcher is the last thing setUpEngine sets, so its presence shows that the engine
		// is ready and mustn't be set up again.
		if (!switcher)
			setUpEngine();
		tree.emplace(dictionary(), notation);
		source.emplace(CSourceSentenceInfo{context.LeftContext()});
		synthesizer.emplace(*tree, *source, context.GetGrammarValueConvertor(English));
		return of(*tree->Root, nullptr);
	}
	CConstituentHypothesis& of(CConstituent& node, const CConstituentHypothesis* parent)
	{
		return *new CConstituentHypothesis(node, *tree, parent, *synthesizer);
	}

	// A slot as some form opens it.
	const CSurfaceSlotInstance& instanceOf(std::string_view name) const
	{
		// The first match wins, with the universal levels of a paradigm searched before its
		// lexical ones. A name that no form uses ends in an internal error.
		for (const CSyntParadigm* const paradigm : dictionary().SyntParadigms()) {
			for (const auto* const levels : {&paradigm->GetUniversalLevels(), &paradigm->GetLexicalLevels()}) {
				for (const CSyntParadigmLevel* const level : *levels) {
					for (const CSyntForm* const form : *level) {
						for (const CSurfaceSlotInstance* const slot : form->GetSurfaceSlots()) {
							if (Utf8Str(GetDebugInfoOf(&slot->GetSlot()).Name()) == name)
								return *slot;
						}
					}
				}
			}
		}
		GenerateInternalError("no form has this slot");
	}

	static std::string nameOf(const void* object) { return Utf8Str(GetDebugInfoOf(object).Name()); }
	// The classes, or other choices, of a list, as they stand in it.
	template <class TChoice>
	static std::string choicesOf(const CConstituentHypotheses& hypotheses, TChoice CHypothesisState::*choice)
	{
		std::string text;
		for (const CConstituentHypothesis* const hypothesis : hypotheses)
			text += (text.empty() ? "" : " ") + nameOf(hypothesis->*choice);
		return text;
	}

private:
	void setUpEngine()
	{
		installed.emplace(grammar);
		context.SetLanguages(English, English);
		context.LoadSettings({});
		switcher.emplace(&sentenceHeap);
	}
};

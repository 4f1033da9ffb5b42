/*
 * Sets up an engine context over an installed grammar, for fixtures that build synthesis models.
 * The order of the members matters: grammar, installed dictionary, context and its scope are built
 * one after another and go in reverse, with the sentence heap gone before them all.
 */
#pragma once

#include "context/EngineContext.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/SentenceHeap.h"
#include "support/TinyGrammar.h"
#include "synthesis/models/SynthesisModel.h"

#include <gtest/gtest.h>

// An engine context for a small English grammar, and synthesis models of its words.
template <class TGrammar>
class CSynthesisGrammarTest : public testing::Test {
protected:
	TGrammar grammar;
	const CInstalledDictionary installed{grammar};
	CEngineContext context;
	const CEngineContextScope contextScope{context};

	CSynthesisGrammarTest()
	{
		context.SetLanguages(English, English);
		context.LoadSettings({});
		// Made only after languages and settings are loaded, so that what belongs to the context
		// doesn't lie on the heap of a sentence.
		sentenceHeap.emplace();
	}

	std::optional<CSentenceHeap> sentenceHeap;

	const CSemanticDictionary& dictionary() const { return context.GetDictionary(English); }
	// The one that the grammar describes last.
	const CSyntParadigm& lastParadigm() const
	{
		// Needs a grammar with at least one paradigm.
		return *dictionary().SyntParadigms()[dictionary().SyntParadigms().Count() - 1];
	}
	static std::unique_ptr<CSynthesisModel> makeModel(const CSemanticClass& meaning, const CSyntParadigm& paradigm)
	{
		return CSynthesisModel::CreateForClass(meaning, paradigm, CSynthesisModel::TProform::Never,
		                                       CSynthesisModel::TEmergency::No);
	}
};

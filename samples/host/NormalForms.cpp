/*
 * Analyses a text in its guessed language and prints each sentence, followed by its nouns with the
 * normal forms of their phrases. The engine supplies the trees; CNounPhrases picks the nouns and
 * writes the forms, with the same language and settings.
 */
#include "NormalForms.h"

#include "Dictionaries.h"
#include "Documents.h"
#include "NounPhrases.h"
#include "Trees.h"
#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"

#include <iostream>

using namespace SembraEngine;

void PrintNormalForms(std::u16string_view text, std::u16string_view settingsFile)
{
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(GuessLanguage(text), {}, settingsFile);
	const CPtr<Text::ITextDocument> document = MakeDocument(text);
	// CNounPhrases depends on both: it follows the first alternative of each child link, and it
	// tells nouns by their exported grammemes.
	const AnalysisParameters parameters = {
		.ResultKind = TAnalysisResultKind::BestSyntacticTree, .ExportGrammaticalInfo = true, .MatchCollocations = true};
	const CNounPhrases phrases(GuessLanguage(text), settingsFile);
	for (const AnalysisResultItem& result :
	     engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters)) {
		const ISemanticSentence& sentence = *result.Sentence;
		std::cout << Utf8Str(sentence.GetText()) << "\n";
		for (int i = 0; i < sentence.GetConstituentsCount(); ++i) {
			const ISemanticConstituent& word = sentence.GetConstituent(i);
			if (phrases.IsNoun(word))
				std::cout << "\t" << Column(word.GetCore()->GetText(), 16) << Utf8Str(phrases.GetNormalForm(word))
						  << "\n";
		}
	}
}

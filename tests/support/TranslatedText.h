#pragma once

#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"
#include "services/analysis/FragmentAnalysis.h"
#include "services/analysis/RequestFrame.h"
#include "services/translation/FragmentTranslator.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "support/OptionsFile.h"
#include "text/DocumentView.h"

// An engine in the middle of a request.
struct CTranslatingEngine : CRequestFrame {
	CTranslatingEngine(std::uint16_t source, std::uint16_t target, std::string_view options)
	{
		LoadLanguage(source);
		const COptionsFile file(options);
		SettingsFile = file.Path;
		SetLanguages(source, target);
		StartRequest({}, false);
		StartPage(nullptr);
	}

private:
	const CEngineContextScope contextScope{Context};
};

// A text on its way through the translator, as a page.
class CTranslatedText : CTranslatingEngine, ISentenceVisitor {
public:
	using CTranslatingEngine::Context;
	std::string Variants;  // of the words that have other translations: "берега/банка"
	bool IsCorrect = true; // no sentence needed an emergency search

	CTranslatedText(std::u16string_view text, std::uint16_t source, std::uint16_t target, std::string_view options = {},
	                SembraEngine::IEngineProgressCallback* host = nullptr)
		: CTranslatingEngine(source, target, options),
		  document(MakeDocument(std::u16string(text))),
		  progress(host, document.Get()),
		  words(*document->GetBegin(), *document->GetEnd(), source, progress, {}, {}),
		  translator(progress, noMarkup)
	{
		ShowWordsToPage(words.Results());
	}

	// The translations of its sentences. What stays as it is stands in brackets, with a star if its analysis failed.
	std::string Translate()
	{
		translations.clear();
		WalkThroughSentences(words.Results(), TPassCount::One, *this);
		return translations;
	}
	std::string TranslateAgain(int begin, int end)
	{
		translations.clear();
		Context.PageContext().IsCollecting = false;
		const CSentenceRange range = {.Begin = begin, .End = end, .FragmentBegin = begin};
		WalkThroughRanges(words.Results(), {&range, 1}, *this);
		return translations;
	}

private:
	const CPtr<Text::ITextDocument> document;
	CAnalysisProgressCallbackWrapper progress;
	const CFragmentLexicalAnalysis words;
	const CTextMarkup noMarkup;
	CSimpleFragmentTranslator translator;
	std::string translations;

	void collectVariants(const CTargetWord& word)
	{
		if (word.TranslationVariants.size() < 2)
			return;
		Variants += Variants.empty() ? "" : " ";
		for (const CTargetWord::CVariant& variant : word.TranslationVariants)
			Variants += (&variant == &word.TranslationVariants.front() ? "" : "/") + Utf8Str(variant.Text);
	}

	std::optional<int> VisitPiece(const CSentencePiece& piece) override
	{
		const int end = translator.TranslateFragment(piece);
		for (const std::unique_ptr<CTargetLexicalStructure>& sentence : translator.GetSentences()) {
			const std::u16string_view text = words.Results().Text;
			IsCorrect &= sentence->IsCorrectlySynthesized;
			translations += translations.empty() ? "" : " ";
			if (sentence->Segments.empty())
				translations +=
					"[" + std::string(sentence->IsCorrectlyAnalyzed ? "" : "*") +
					Utf8Str(text.substr(sentence->SourceBegin, sentence->SourceEnd - sentence->SourceBegin)) + "]";
			else
				translations += Utf8Str(sentence->GetText());
			for (const std::unique_ptr<CTargetLexicalSegment>& segment : sentence->Segments) {
				if (const auto* const word = dynamic_cast<const CTargetWord*>(segment.get()))
					collectVariants(*word);
			}
		}
		return end;
	}
	bool ReportDone(double) override { return true; }
};

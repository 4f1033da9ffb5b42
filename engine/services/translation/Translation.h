/*
 * Carries one translation request between host and engine. The setters only store values; nothing
 * is translated or checked here. When a request starts, the engine copies the options, topics and
 * modes into its own frame and context, and afterwards it writes detected topics and debug
 * attributes into the fields that the getters hand out.
 */
#pragma once

#include "context/TranslationDebugAttribute.h"
#include "lexical/models/TopicImpl.h"
#include "sembra/TranslationEngine.h"

// The engine reads what the host has set, and leaves what it has found out.
class CTranslationImp : public SembraEngine::ITranslation {
public:
	using ITopic = SembraEngine::ITopic;
	using ITranslationDebugAttribute = SembraEngine::ITranslationDebugAttribute;

	// Null until SetDocument; the engine refuses a request without it.
	CPtr<Text::IParallelDocument> Document;
	CUnicodeString Options; // a file, or none
	bool IsLogShownInViewer = false;
	SembraEngine::TAnalysisMode AnalysisMode = SembraEngine::AM_Normal;
	// If this is not empty, the engine leaves DetectedTopics as they are.
	CArray<std::uint16_t> SelectedTopicIds;

	// For translations with debug attributes.
	bool IsDebugMarkupChecked = false;
	bool IsComparedWithBaseVersion = false;
	CUnicodeString DebugText;

	CArray<CPtr<ITopic>> DetectedTopics;
	// Emptied when a translation starts, so they belong to the latest one.
	CArray<CPtr<ITranslationDebugAttribute>> DebugAttributes;

	void SetDocument(const CPtr<Text::IParallelDocument>& document) override { Document = document; }
	CPtr<Text::IParallelDocument> GetDocument() const override { return Document; }
	void SetSelectedTopics(std::span<const CPtr<ITopic>> topics) override;
	CArray<CPtr<ITopic>> GetDetectedTopics() const override { return DetectedTopics; }
	CArray<CUnicodeString> GetMessages() const override { return {}; }
	CArray<CPtr<ITranslationDebugAttribute>> GetDebugAttributes() const override { return DebugAttributes; }
	void SetOptions(std::u16string_view path) override { Options = path; }
	// Touches the log flag only; the options file stays as set.
	void SetOptionsMode(bool isOn) override { IsLogShownInViewer = isOn; }
	void SetDebugMarkupCheck(bool isOn) override { IsDebugMarkupChecked = isOn; }
	void RemoveEngineAttributes(const Text::ITextRange& range) override;
	void SetDebugText(std::u16string_view text) override { DebugText = text; }
	void SetCompareWithBaseVersion(bool isOn) override { IsComparedWithBaseVersion = isOn; }
	void SetAnalysisMode(SembraEngine::TAnalysisMode mode) override { AnalysisMode = mode; }
};

/*
 * Declares the engine that a host drives through an interface: set it up with two languages, then
 * pass it requests one after another. Whole documents can be translated here, or split into blobs
 * that go to another engine and come back as results. The private part holds the state that
 * requests share, above all the frame with its context, and the language set-up that is put aside
 * during a task for another engine.
 */
#pragma once

#include "sembra/TranslationEngine.h"
#include "sembra/TranslationMemory.h"
#include "services/analysis/RequestFrame.h"
#include "services/translation/Translation.h"

class CTranslationEngine : public SembraEngine::ITranslationEngine {
public:
	using ITranslation = SembraEngine::ITranslation;
	using IProgress = SembraEngine::IEngineProgressCallback;
	using ISimpleProgress = SembraEngine::ITranslationProgressCallback;
	using IDictionaryInfo = SembraEngine::IDictionaryInfo;

	void Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage) override;
	void SetPreviousTranslation(std::span<const CPtr<TMEngine::ITMBase>>,
	                            const CPtr<TMEngine::ITMBase>& newPreviousTranslation, bool) override;
	void SetUserDictionary(std::uint16_t language, std::u16string_view path) override;
	void SetUserFrequencyStatistics(std::uint16_t language, std::u16string_view path) override;
	CUnicodeString GetDictionariesFolder() const override;
	void SetDictionariesFolder(std::u16string_view folder) override;
	// Empty until Initialize has succeeded.
	CArray<CPtr<SembraEngine::ITopic>> GetTopics() const override { return topics; }

	void Translate(ITranslation& translation, ISimpleProgress* callback) override;
	void TranslateWithProgress(ITranslation& translation, IProgress* progress) override;
	void TranslateWithDebugAttributes(ITranslation& translation, IProgress* progress) override;

	CPtr<SembraEngine::ITranslationSplitter> CreateTranslationSplitter(ITranslation& translation,
	                                                                   bool isForUpdate) override;
	// Null means that the page has no translation.
	CPtr<CMemoryBlob> TranslateDocumentBlob(CPtr<CMemoryBlob> commonBlob, CPtr<CMemoryBlob> pageBlob,
	                                        ISimpleProgress* callback) override;
	CPtr<CMemoryBlob> TranslateDocumentBlobWithProgress(CPtr<CMemoryBlob> commonBlob, CPtr<CMemoryBlob> pageBlob,
	                                                    IProgress* progress) override;

	void UpdateTranslation(ITranslation& translation, ISimpleProgress* callback,
	                       const CPtr<Text::ITextRange>& updateRange) override;
	void UpdateTranslationWithProgress(ITranslation& translation, IProgress* progress,
	                                   const CPtr<Text::ITextRange>& updateRange) override;
	void FindDocumentUpdates(ITranslation& translation) override;

	void AnalyzeLexically(ITranslation& translation, ISimpleProgress* callback) override;

	CPtr<IDictionaryInfo> GetSourceDictionaryInfo() const override;
	CPtr<IDictionaryInfo> GetTargetDictionaryInfo() const override;
	CArray<std::uint16_t> GetAvailableLanguages() const override;
	void PreloadDictionaries() override;
	bool CheckDictionaryIntegrity(std::uint16_t language) const override;

private:
	// Both splitters use the private frame, startRequest and restoreLanguages, so that a split
	// request starts like one translated here.
	friend class CTranslationSplitterImpl;
	friend class CUpdateTranslationSplitterImpl;
	class CDebugScope;
	class CTaskScope;

	CRequestFrame frame;
	// A shorthand for a part of the frame, so it must stay declared after it.
	CEngineContext& context = frame.Context;
	// Belong to the pair given to Initialize; the languages of a task don't change them.
	CArray<CPtr<SembraEngine::ITopic>> topics;
	CPtr<TMEngine::ITMBase> previousTranslation; // for what the user has written; may be none

	// What the engine is set up with, while it works for another one.
	struct CLanguageSetUp {
		std::uint16_t Language = 0;
		CUnicodeString UserDictionary; // these two are files, or none
		CUnicodeString UserStatistics;
	};
	// Filled before a task sets its languages, and emptied once the own ones are back. A value
	// that outlasts its task means that restoring failed, and the next request tries again.
	std::optional<std::array<CLanguageSetUp, 2>> ownLanguages;

	void startRequest(CTranslationImp& translation); // within the scope of the context
	// Does nothing if nothing was put aside. It opens its own context scope, so it may be called
	// before the caller's.
	void restoreLanguages();
	// Has no effect if the host has chosen topics itself.
	void setDetectedTopics(CTranslationImp& translation, std::span<const std::uint16_t> ids) const;
	CPtr<TMEngine::ITMBase> getMemoryForEdits() const; // may be none
};

#pragma once

#include "sembra/AnalysisParameters.h"
#include "sembra/EngineProgressCallback.h"
#include "sembra/Topic.h"
#include "sembra/TranslationDebugAttribute.h"

namespace TMEngine {
class ITMBase; // a translation memory: sentences with their translations
}

namespace SembraEngine {

// For a host that wants to hear no more than how far the engine is. IEngineProgressCallback tells everything.
class ITranslationProgressCallback {
public:
	virtual ~ITranslationProgressCallback() = default;

	virtual bool Progress(int /*percent*/) { return true; } // false asks the engine to stop
	virtual void Message(std::u16string_view) {}
};

// A document that is to be translated, what the engine shall heed, and what it found out. Created as "Translation".
class ITranslation : public virtual IObject {
public:
	// The engine reads the source document and writes the target document.
	virtual void SetDocument(const CPtr<Text::IParallelDocument>& document) = 0;
	virtual CPtr<Text::IParallelDocument> GetDocument() const = 0;

	// What the user says that the text is about; adds to what was said before. Without any the engine finds out itself.
	virtual void SetSelectedTopics(std::span<const CPtr<ITopic>> topics) = 0;
	virtual CArray<CPtr<ITopic>> GetDetectedTopics() const = 0;

	virtual CArray<CUnicodeString> GetMessages() const = 0; // none so far: they go to the progress callback
	virtual CArray<CPtr<ITranslationDebugAttribute>> GetDebugAttributes() const = 0;

	// A file of options. A relative path counts from the folder of the engine's modules.
	virtual void SetOptions(std::u16string_view path) = 0;
	// Shows the debug log of the translation in the viewer of such logs.
	virtual void SetOptionsMode(bool isLogShownInViewer) = 0;

	// For translations with debug attributes: the debug markup of the text is only compared with what the engine finds
	// without it.
	virtual void SetDebugMarkupCheck(bool isOn) = 0;

	// Removes what the engine and its host have said about a stretch of the source document.
	virtual void RemoveEngineAttributes(const Text::ITextRange& range) = 0;

	// For translations with debug attributes: a note for the debug log; and whether a text may go untranslated if
	// nothing in the dictionaries has changed for it since their base version.
	virtual void SetDebugText(std::u16string_view text) = 0;
	virtual void SetCompareWithBaseVersion(bool isOn) = 0;

	virtual void SetAnalysisMode(TAnalysisMode mode) = 0;
};

// Any engine, in any process, answers the common blob together with one of the pages
// (ITranslationEngine::TranslateDocumentBlob).
struct CTranslationTasks {
	CPtr<CMemoryBlob> Common; // all that the engine was set up with
	CArray<CPtr<CMemoryBlob>> Pages;
	CArray<int> PageLengths; // in characters
};

// Shares the work on a document out. The document must not change between the two calls.
class ITranslationSplitter : public virtual IObject {
public:
	// Once. No further page is taken when those before have so many characters.
	virtual CTranslationTasks Split(int characterLimit) = 0;
	// Takes the answers, one for each page in their order, and writes the translation. An answer that doesn't fit is an
	// exception, and nothing is written. In an update one may be missing: the old translation stays there.
	virtual void CollectTopicStatistics(std::span<const CPtr<CMemoryBlob>> resultBlobs) = 0;
};

class IDictionaryInfo : public virtual IObject {
public:
	// 0, and "No Dictionary Loaded" for each text, where there is none.
	virtual std::uint16_t GetLanguage() const = 0;
	virtual CUnicodeString GetLanguageName() const = 0;
	virtual CUnicodeString GetVersion() const = 0;
	virtual CUnicodeString GetLabel() const = 0;
};

// Translates documents. Created as "TranslationEngine". An engine serves one thread at a time; engines on several
// threads share their dictionaries.
class ITranslationEngine : public virtual IObject {
public:
	// Must come before anything that needs a dictionary; may come again.
	virtual void Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage) = 0;

	// The translation memory that gets what the user has edited; it may be none. Nothing is translated from a memory,
	// so the other bases and the switch have no effect.
	virtual void SetPreviousTranslation(std::span<const CPtr<TMEngine::ITMBase>> bases,
	                                    const CPtr<TMEngine::ITMBase>& previousTranslation,
	                                    bool isInexactMatchingOn) = 0;
	// Has effect when the dictionary of that language is next loaded. No path: no user dictionary.
	virtual void SetUserDictionary(std::uint16_t language, std::u16string_view path) = 0;
	virtual void SetUserFrequencyStatistics(std::uint16_t language, std::u16string_view path) = 0;

	// Where the dictionaries of all engines in the process lie.
	virtual CUnicodeString GetDictionariesFolder() const = 0;
	virtual void SetDictionariesFolder(std::u16string_view folder) = 0;

	// What a text may be about.
	virtual CArray<CPtr<ITopic>> GetTopics() const = 0;

	// Makes the target a translation of the source. A host that asks the engine to stop keeps what was translated; the
	// rest of the target is a copy of the source.
	virtual void Translate(ITranslation& translation, ITranslationProgressCallback* callback = nullptr) = 0;
	virtual void TranslateWithProgress(ITranslation& translation, IEngineProgressCallback* progress = nullptr) = 0;
	// The same, with a report for people who write grammars. A text that begins with "#" says how it is to be analysed.
	virtual void TranslateWithDebugAttributes(ITranslation& translation,
	                                          IEngineProgressCallback* progress = nullptr) = 0;

	// For a host that has the work done by several engines: cuts a document into tasks, for a first translation or for
	// an update; and does one of them. The answer is none when the host asked the engine to stop.
	virtual CPtr<ITranslationSplitter> CreateTranslationSplitter(ITranslation& translation, bool isForUpdate) = 0;
	virtual CPtr<CMemoryBlob> TranslateDocumentBlob(CPtr<CMemoryBlob> commonBlob, CPtr<CMemoryBlob> pageBlob,
	                                                ITranslationProgressCallback* callback = nullptr) = 0;
	virtual CPtr<CMemoryBlob> TranslateDocumentBlobWithProgress(CPtr<CMemoryBlob> commonBlob,
	                                                            CPtr<CMemoryBlob> pageBlob,
	                                                            IEngineProgressCallback* progress = nullptr) = 0;

	// Translates what was changed in a translated document, or in a range of one of its sides. Does nothing for a
	// document that was never translated.
	virtual void UpdateTranslation(ITranslation& translation, ITranslationProgressCallback* callback = nullptr,
	                               const CPtr<Text::ITextRange>& updateRange = {}) = 0;
	virtual void UpdateTranslationWithProgress(ITranslation& translation, IEngineProgressCallback* progress = nullptr,
	                                           const CPtr<Text::ITextRange>& updateRange = {}) = 0;
	// Puts the sentences that the user has edited into the translation memory for them.
	virtual void FindDocumentUpdates(ITranslation& translation) = 0;

	// Marks the unknown words of the source and finds out its topics.
	virtual void AnalyzeLexically(ITranslation& translation, ITranslationProgressCallback* callback = nullptr) = 0;

	virtual CPtr<IDictionaryInfo> GetSourceDictionaryInfo() const = 0;
	virtual CPtr<IDictionaryInfo> GetTargetDictionaryInfo() const = 0;
	virtual CArray<std::uint16_t> GetAvailableLanguages() const = 0; // those that have a dictionary
	// Reads the dictionaries from the disk now, and not when they are first needed.
	virtual void PreloadDictionaries() = 0;
	// False for a file that is damaged.
	virtual bool CheckDictionaryIntegrity(std::uint16_t language) const = 0;
};

} // namespace SembraEngine

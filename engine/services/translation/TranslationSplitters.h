#pragma once

#include "services/translation/DocumentUpdatesFinder.h"
#include "services/translation/TranslationEngine.h"

// Shares the first translation of a document out.
class CTranslationSplitterImpl : public SembraEngine::ITranslationSplitter {
public:
	CTranslationSplitterImpl(CPtr<CTranslationEngine> engine, CPtr<CTranslationImp> translation)
		: engine(std::move(engine)), translation(std::move(translation))
	{
	}

	SembraEngine::CTranslationTasks Split(int characterLimit) override;
	void CollectTopicStatistics(std::span<const CPtr<CMemoryBlob>> resultBlobs) override;

private:
	const CPtr<CTranslationEngine> engine;
	const CPtr<CTranslationImp> translation;
	bool isSplit = false;
	CPageSet pages;    // of the whole document, until they are written
	int taskCount = 0; // the first ones
};

// The same for what was changed in a translated document.
class CUpdateTranslationSplitterImpl : public SembraEngine::ITranslationSplitter {
public:
	// The memory gets what the user has written; it may be none.
	CUpdateTranslationSplitterImpl(CPtr<CTranslationEngine> engine, CPtr<CTranslationImp> translation,
	                               CPtr<TMEngine::ITMBase> memory)
		: engine(std::move(engine)), translation(std::move(translation)), memory(std::move(memory))
	{
	}

	SembraEngine::CTranslationTasks Split(int characterLimit) override; // heeds no limit
	// A fragment that misses an answer keeps its old translation.
	void CollectTopicStatistics(std::span<const CPtr<CMemoryBlob>> resultBlobs) override;

private:
	const CPtr<CTranslationEngine> engine;
	const CPtr<CTranslationImp> translation;
	const CPtr<TMEngine::ITMBase> memory;
	bool isSplit = false;
	CArray<CUpdateFragment> fragments; // until they are written
};

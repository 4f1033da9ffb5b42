#pragma once

#include "dictionary/words/SemanticValue.h"
#include "results/export/ExportSettings.h"
#include "results/export/RestoredConstituents.h"
#include "results/sentence/SemanticSentenceImpl.h"

class CConstituent;
struct CConstituentTextInfo;

// Makes the cores of one exported sentence: what is known of each word. Constituents that say the same of their word
// share one core.
class CCoreWriter {
public:
	CCoreWriter(CSemanticSentenceImpl& sentence, const CSemanticSentenceCoordsConverter& converter,
	            const CExportSettings& settings)
		: sentence(sentence), converter(converter), settings(settings)
	{
	}

	// From now on the semantemes of words are those of this tree of meanings.
	void SetSemanticTree(const CConstituent& root);
	CSemanticCoreImpl& CreateCore(const CPreciseConstituent& constituent, const CRestoredConstituents& restored);

private:
	CSemanticSentenceImpl& sentence;
	const CSemanticSentenceCoordsConverter& converter;
	const CExportSettings& settings;
	CIdentityMap<const CSemanticValue*> semanticValueByIdentity;
	COrderedMap<std::uint32_t, CSemanticCoreImpl*> coresByHash;

	void CollectSemanticValues(const CConstituent& node);
	void FillCore(const CPreciseConstituent& constituent, const CRestoredConstituents& restored,
	              CSemanticCoreImpl& core) const;
};

// What the cores of a tree of meanings take from syntax as well. A text may have no constituent.
void AddCoreLexemes(const CPreciseConstituent& constituent, CSemanticCoreImpl& core);
void SetCoreTexts(const CConstituentTextInfo& info, const CPreciseConstituent* constituent, CSemanticCoreImpl& core);
void SetCoreConstructions(const CPreciseConstituent& constituent, CSemanticCoreImpl& core);

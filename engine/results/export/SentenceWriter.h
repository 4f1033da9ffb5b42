#pragma once

#include "results/export/CoreWriter.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"

struct PreciseAnalysisResult;

// Fills one exported sentence, structure after structure. What several structures have in common is stored once, with
// the numbers of all of them: constituents are written from the leaves up, and one that equals an earlier one is
// replaced by that.
class CSentenceWriter {
public:
	// The rough constituent is that of the whole sentence. The type is that of the best tree, or of a graph.
	CSentenceWriter(const CSentenceTextRecord& record, const CGenericConstituent& root,
	                SembraEngine::TSentenceType type, const CExportSettings& settings, CRestoredIdTable& restoredIds);
	CSentenceWriter(const CSentenceWriter&) = delete;
	CSentenceWriter& operator=(const CSentenceWriter&) = delete;

	// In a graph, if it is negative: fillers that fall so far behind the best one of their slot are left out.
	CQuality QualityThreshold;

	const CPtr<CSemanticSentenceImpl>& GetSentence() const { return sentence; }
	const CSemanticSentenceCoordsConverter& GetConverter() const { return converter; }

	// The next structure, no better than the last. Constituents are rated against the best of all trees.
	void ExportStructure(std::span<CPreciseConstituent* const> roots, const PreciseAnalysisResult& result,
	                     CQuality quality, CQuality bestTreeQuality);
	// Tells the external context, if there is one, of a finished sentence with its GUID and its ids.
	void RegisterAntecedents(const PreciseAnalysisResult& result) const;

private:
	struct CStructure; // what is needed while one is written

	const CGenericConstituent& root;
	const CExportSettings& settings;
	CRestoredIdTable& restoredIds;
	const CArray<CLogicalPosition> logicalPositions;
	const CSemanticSentenceCoordsConverter converter;
	const CPtr<CSemanticSentenceImpl> sentence;
	CCoreWriter cores;

	CPreciseConstituentMap<CSemanticConstituentImpl*> semanticConstituentByPrecise;
	COrderedMap<std::uint32_t, CSemanticConstituentImpl*> constituentsByHash;
	// In a graph: all that may stand for an end of a link.
	CIdentityMap<CPreciseConstituents> variantsByIdentity;

	bool isAlternativesMode() const { return sentence->GetSentenceType() == SembraEngine::ST_SemanticGraph; }

	// SentenceWriter.cpp
	void ExportStructurePunctuation(const CStructure& structure);

	// SentenceWriterConstituents.cpp
	CSemanticConstituentImpl& exportConstituent(const CPreciseConstituent& precise, const CStructure& structure);
	void ExportChildLinks(CSemanticConstituentImpl& constituent, const CPreciseConstituent& precise,
	                      const CStructure& structure);
	void FillConstituent(const CPreciseConstituent& precise, CSemanticConstituentImpl& constituent,
	                     const CStructure& structure);
	void setPositions(const CPreciseConstituent& precise, CSemanticConstituentImpl& constituent) const;
	CSemanticConstituentImpl& MergeEqualConstituent(CSemanticConstituentImpl& constituent);

	// SentenceWriterLinks.cpp
	void CollectIdentityVariants(const CSyntacticStructure& structure, std::span<CPreciseConstituent* const> roots);
	CArray<CSemanticConstituentImpl*> findExportedVariants(const CPreciseConstituent* end) const;
	bool FillNonTreeLinkBase(const CBaseNonTreeLink& precise, CSemanticNonTreeLinkBaseImpl& link, int structure) const;
	void ExportNonTreeLink(const CPreciseNonTreeLink& precise, int structure);
	void exportExternalLink(const CPreciseExternalNonTreeLink& precise, int structure);
};

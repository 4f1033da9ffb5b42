#pragma once

#include "results/export/CoreWriter.h"
#include "results/export/SentenceOfWords.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

class CSyntacticStructure;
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
	const CSentenceOfWords& GetWords() const { return words; }

	// The next structure, no better than the last. Constituents are rated against the best of all trees.
	void ExportStructure(std::span<CPreciseConstituent* const> roots, const PreciseAnalysisResult& result,
	                     CQuality quality, CQuality bestTreeQuality);
	// Tells the external context, if there is one, of a finished sentence with its GUID and its ids.
	void RegisterAntecedents(const PreciseAnalysisResult& result) const;

	// Stores the collocations that are found in trees which have been written.
	class CCollocationSink final : public CPreciseCollocationMatcher::IMatchSink {
	public:
		explicit CCollocationSink(const CSentenceWriter& writer) : writer(writer) {}
		void OnMatch(const CPreciseCollocationMatcher::CMatch& match) override;

	private:
		const CSentenceWriter& writer;

		void AddItemLinks(const CPreciseConstituent& node, int slotIndex, const CPreciseFillerLink& filler,
		                  const CCollocationItem& item);
	};

private:
	struct CStructure; // what is needed while one is written

	const CGenericConstituent& root;
	const CExportSettings& settings;
	CRestoredIdTable& restoredIds;
	const CSentenceOfWords words;
	const CSemanticSentenceCoordsConverter& converter = words.Converter;
	const CPtr<CSemanticSentenceImpl>& sentence = words.Sentence;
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

	// SentenceWriterCollocations.cpp
	void ExportCollocations(std::span<CPreciseConstituent* const> roots, const CSyntacticStructure& structure);

	// SentenceWriterLinks.cpp
	void CollectIdentityVariants(const CSyntacticStructure& structure, std::span<CPreciseConstituent* const> roots);
	CArray<CSemanticConstituentImpl*> findExportedVariants(const CPreciseConstituent* end) const;
	bool FillNonTreeLinkBase(const CBaseNonTreeLink& precise, CSemanticNonTreeLinkBaseImpl& link, int structure) const;
	void ExportNonTreeLink(const CPreciseNonTreeLink& precise, int structure);
	void exportExternalLink(const CPreciseExternalNonTreeLink& precise, int structure);
};

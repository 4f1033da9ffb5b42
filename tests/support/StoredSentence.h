/*
 * Turns a sentence into bytes and bytes into a new sentence through archives in memory, and
 * prepares parameters that ask an analysis for its optional results. Both directions go through
 * the same Serialize, and the direction of the archive decides which one it is.
 */
#pragma once

#include "base/Archive.h"
#include "support/TreeEngine.h"

using TStoredBytes = std::vector<std::byte>;

inline TStoredBytes StoreSentence(ISemanticSentence& sentence)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	sentence.Serialize(archive);
	/* Closed before the bytes are copied, as an open archive may still hold some of them. */
	archive.Close();
	return file.Blob()->Bytes;
}

inline CPtr<ISemanticSentence> LoadSentence(const TStoredBytes& bytes)
{
	CMemoryBlobFile file(MakeObject<CMemoryBlob>(bytes));
	CArchive archive(file, TArchiveDirection::Loading);
	auto sentence = CreateObject<ISemanticSentence>(u"SembraEngine.SemanticSentence");
	sentence->Serialize(archive);
	return sentence;
}

inline AnalysisParameters AskForEverything(TAnalysisResultKind kind)
{
	AnalysisParameters all = {.ResultKind = kind, .MaxStructuresCount = 3};
	all.ExportSemantemes = kind != TAnalysisResultKind::SyntacticGraph;
	all.ExportGrammaticalInfo = all.KeepAllLexicalVariants = all.MatchCollocations = true;
	all.ExportGenericConstituents = all.ExportIntermediateConstituents = all.ExportMatchedEllipsisTemplates = true;
	all.AttachLexicalResult = true;
	return all;
}

#pragma once

class CSemanticStructure;
class CTextMarkup;
struct CSynthesizedSentence;
struct PreciseAnalysisResult;

// What a request tells of its sentences when its host asks for debug attributes: counts, and fingerprints by which two
// versions of the engine or its dictionaries are compared. Nothing happens while the statistics of the engine are off.

// Of how a sentence is built, and of what it means if it has been through semantic analysis.
void CountStructureFingerprints(const PreciseAnalysisResult& result);
// The markup is that of the page which is only compared with what the analysis has found.
void CountAnalysedSentence(const PreciseAnalysisResult& result, const CTextMarkup& checkMarkup);
// Before synthesis changes it.
void CountTranslatedMeaning(const CSemanticStructure& meaning);
void CountTranslatedSentence(const PreciseAnalysisResult& result, const CSynthesizedSentence& translation);

#pragma once

#include "results/export/SentenceWriter.h"
#include "syntax/punctuation/PunctuationDetector.h"

// For the sources of the sentence writer alone.
struct CSentenceWriter::CStructure {
	const int Number;
	const CQuality BestTreeQuality;
	const CRestoredConstituents Restored;
	CPunctuationDetector Punctuation;

	// Of the best tree through each constituent.
	CPreciseConstituentMap<CQuality> TreeQualities = {};
	// The constituents of the finished structure. Their variants get their punctuation and their ellipsis.
	CIdentityMap<CPreciseConstituent*> ChosenConstituentByIdentity = {};
	CIdentityMap<const CEllipsisTemplateItem*> EllipsisTemplatesByIdentity = {};

	void CollectEllipsisTemplates(CPreciseConstituent& root);
};

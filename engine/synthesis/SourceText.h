#pragma once

#include "semantics/structure/Constituent.h"

// Whether a word of the source text stands behind the node.
inline bool StoodInText(const CConstituent& node) { return node.TextInfo && !node.TextInfo->Word.Text.empty(); }

// How the word is written there. A piece of text that the analysis could make nothing of has no segment.
inline const CUnicodeString& GetSourceText(const CConstituentTextInfo& info)
{
	return info.Word.SegmentText.empty() ? info.Word.Text : info.Word.SegmentText;
}

#pragma once

#include "sembra/TextDocument.h"

// Where a changed stretch of a translated document begins, or ends: a place in each text, and the blocks that it lies
// in, which belong together. At the begin and the end of a block tree these are the root and its translation, which a
// new tree hasn't got yet.
struct CParallelPosition {
	CPtr<Text::ITextPosition> Source;
	CPtr<Text::ITextPosition> Target;
	CPtr<Text::IBlock> SourceBlock;
	CPtr<Text::IBlock> TargetBlock;
};

// Puts a copy of a changed stretch of the source, with its blocks, in place of what translated it before. Answers where
// the copy begins. The stretch lies in one block tree.
CPtr<Text::ITextPosition> UpdateTargetStructure(Text::IParallelDocument& pair, const CParallelPosition& begin,
                                                const CParallelPosition& end);

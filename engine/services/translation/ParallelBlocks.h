#pragma once

#include "sembra/TextDocument.h"

// Stands on a block of the source and on its translation. The two belong together because it is the same object; the
// number only tells a host which pair it is.
class CParallelBlockAttribute : public Text::ITextAttribute {
public:
	static constexpr std::u16string_view Name = u"Sembra.ParallelTextBlock";

	std::int32_t Id = -1;

	CPtr<Text::ITextAttribute> Duplicate() const override { return nullptr; } // a copy belongs to nothing yet
	void Serialize(CArchive& archive) override { archive.SerializeInt32(Id); }
};

void TieBlocks(Text::IBlock& source, Text::IBlock& target, std::int32_t id);
// The same for all that is inside of the two blocks, which must be built alike. The numbers go on from the counter,
// those of parents before their children.
void AssignParallelBlockIds(Text::IParallelDocument& pair, Text::IBlock& source, Text::IBlock& target,
                            std::int32_t& counter);
// The same for all blocks of both documents.
void AssignParallelBlockIds(Text::IParallelDocument& pair);
// Numbers all pairs anew, in the order of the source.
void RenumberParallelBlocks(const Text::IParallelDocument& pair);

bool ShareParallelBlockAttribute(const Text::IBlock& a, const Text::IBlock& b);
// The same for all blocks around them: the two stand at the same place of their trees.
bool AreParallelBlocks(CPtr<Text::IBlock> a, CPtr<Text::IBlock> b);
// The innermost block that is, or is around, each of the two. They must stand in one tree.
CPtr<Text::IBlock> FindCommonAncestorBlock(const CPtr<Text::IBlock>& a, const CPtr<Text::IBlock>& b);
CPtr<Text::IBlock> GetRootOfBlock(CPtr<Text::IBlock> block);

// Whether the target is a translation of the source, and not just a new document.
bool IsTranslated(const Text::IParallelDocument& pair);

// Removes what hosts have said about the analysis of a stretch of text, and what the engine has found there. The list
// of preferred classes goes, too, although it speaks of the whole document.
void RemoveEngineAttributesInRange(const Text::ITextRange& range);

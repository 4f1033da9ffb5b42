#pragma once

#include "lexical/graph/LexicalGLDBase.h"

// The graphs of neighbouring stretches, seen as one. Whoever covers a position answers for it; where two overlap, both
// give the same answers. Everything that concerns the text as a whole comes from the first one.
class CMergedLexicalGLD : public CLexicalGLDBase {
public:
	using CParts = CArray<CPtr<ILexicalGLD>>;

	// Graphs that fit together, in the order of the text. The given text fills the gaps between them.
	static CPtr<CMergedLexicalGLD> Merge(std::span<const CPtr<ILexicalGLD>> graphs, std::u16string_view text,
	                                     int textBegin);
	// Raises ERR_BAD_ARCHIVE, and leaves the graph empty, when a stored one is damaged.
	void Serialize(CArchive& archive) override;

	std::uint16_t GetLanguage() const override { return firstPart().GetLanguage(); }
	bool ContainsWords(int from, int to) const override;
	int GetSegmentCount(int position) const override
	{
		const ILexicalGLD* const part = findPart(position);
		return part != nullptr ? part->GetSegmentCount(position) : 0;
	}
	const SembraEngine::ILexicalSegment& GetSegment(int position, int index) const override
	{
		return getPart(position).GetSegment(position, index);
	}
	void MovePositions(int delta, std::u16string_view newText) override;
	int SkipSpaces(int position) const override;

	bool HasPartOfSpeechTags() const override;
	SembraEngine::GrammemesType GetGrammemesType() const override { return firstPart().GetGrammemesType(); }
	bool IsGrammarInfoAvailable() const override { return firstPart().IsGrammarInfoAvailable(); }
	bool HasGrammemes() const override { return firstPart().HasGrammemes(); }
	bool HasSemanticDictionary() const override { return firstPart().HasSemanticDictionary(); }

	void WriteSegmentToXml(const SembraEngine::ILexicalSegment& segment, CXmlLog& log,
	                       const SembraEngine::CLexicalGLDXmlContext& context) const override;
	void WriteToXml(CXmlLog& log, const SembraEngine::CLexicalGLDXmlContext& context) const override;

private:
	CParts parts; // in the order of the text
	// The part that answered last: callers go from one position to the next.
	mutable std::atomic<int> lastPart = 0;

	const ILexicalGLD& firstPart() const
	{
		Verify(!parts.empty(), "a merged graph without parts");
		return *parts.front();
	}
	const ILexicalGLD* findPart(int position) const;
	const ILexicalGLD& getPart(int position) const
	{
		const ILexicalGLD* const part = findPart(position);
		Verify(part != nullptr, "a position outside of all parts");
		return *part;
	}

	bool reachesOverEnd() const;
	void addText(std::u16string_view gapText, int gapTextBegin);
	void addMarks();
	void serialize(CArchive& archive);
	void loadParts(CArchive& archive);
	void clear();
};

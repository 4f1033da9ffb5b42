#pragma once

#include "base/HeapManager.h"
#include "lexical/graph/LexicalGLDBase.h"
#include "lexical/graph/LexicalSegmentImpl.h"

// The lexical graph that hosts get: a copy of what a lexical structure has in a stretch of the text.
class CLexicalGLDImpl : public CLexicalGLDBase {
public:
	// The stretch may be wider than the structure. Segments of other types are left out.
	static CPtr<CLexicalGLDImpl> BuildFromLexicalStructure(const CLexicalGLDBuildParams& params, int begin, int end,
	                                                       CLexicalWordTypeSet types);
	// Raises ERR_BAD_ARCHIVE, and leaves the graph empty, when a stored one is damaged.
	void Serialize(CArchive& archive) override;

	std::uint16_t GetLanguage() const override { return language; }
	bool ContainsWords(int from, int to) const override;
	int GetSegmentCount(int position) const override
	{
		return covers(position) ? firstSegments[position - begin + 1] - firstSegments[position - begin] : 0;
	}
	const ILexicalSegment& GetSegment(int position, int index) const override;
	void MovePositions(int delta, std::u16string_view newText) override;

	bool HasPartOfSpeechTags() const override { return hasPartOfSpeechTags; }
	SembraEngine::GrammemesType GetGrammemesType() const override;
	bool IsGrammarInfoAvailable() const override { return isGrammarInfoStored && (hasDictionary || hasGrammemes); }
	bool HasGrammemes() const override { return hasGrammemes; }
	bool HasSemanticDictionary() const override { return hasDictionary; }

	void WriteSegmentToXml(const ILexicalSegment& segment, CXmlLog& log,
	                       const CLexicalGLDXmlContext& context) const override;
	void WriteToXml(CXmlLog& log, const CLexicalGLDXmlContext& context) const override
	{
		WriteToXmlNode(log, u"LexicalStructure", context);
	}
	void WriteToXmlNode(CXmlLog& log, std::u16string_view name, const CLexicalGLDXmlContext& context) const;

private:
	using CSegmentPtr = std::unique_ptr<CBasicLexicalSegmentImpl>;

	std::uint16_t language = 0;
	bool hasDictionary = false;
	bool usesDictionaryIds = false;
	bool hasGrammemes = false;
	bool hasPartOfSpeechTags = true;
	bool isGrammarInfoStored = true;              // not all of it is, in archives before version 15
	std::unique_ptr<CStackManager> segmentMemory; // of segments that the analysis gave: they go with the graph
	CArray<CSegmentPtr> segments;                 // by their begins
	// For each position the index of the first segment that begins there or later, and one more for the end.
	CArray<std::int32_t> firstSegments;

	CSegmentPtr createSegment(TLexicalWordType type) const;
	void addSegments(const CLexicalGLDBuildParams& params, CLexicalWordTypeSet types);
	void addMarks(const CLexicalStructure& structure);
	bool isWord(const ILexicalSegment& segment) const;
	bool reachesOverEnd() const;

	void serialize(CArchive& archive);
	void serializeSettings(CArchive& archive, int version);
	void serializeSegments(CArchive& archive, int version);
	CSegmentPtr createStoredSegment(CArchive& archive, std::int32_t type) const;
	CSegmentPtr loadSegment(CArchive& archive, CLexicalGLDArchiveContext& context) const;
	CSegmentPtr loadOldSegment(CArchive& archive, const CLexicalGLDArchiveContext& context) const;
	void indexSegments(CArchive& archive);
	void clear();
};

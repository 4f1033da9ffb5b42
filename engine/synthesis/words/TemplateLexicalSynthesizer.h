#pragma once

#include "semantics/alignment/SemanticStructureMapper.h"
#include "semantics/structure/Constituent.h"
#include "synthesis/words/TargetLexicalStructure.h"

class CSemanticStructure;

// An earlier translation: its tree, whose nodes tell where their words stand in its text.
struct CTranslationTemplate {
	const CConstituent* Root = nullptr;
	CUnicodeString Text;
};

// Keeps the words, letters and spaces of an earlier translation where a new one says the same. Only what has changed,
// and what must agree with it, is written anew.
class CTemplateLexicalSynthesizer {
public:
	using CSegments = CArray<std::unique_ptr<CTargetLexicalSegment>>;

	// The segments are those of the new translation.
	CTemplateLexicalSynthesizer(const CTranslationTemplate& translation, const CSemanticStructure& structure,
	                            const CQualityParameters& parameters, CSegments& segments);

	// Writes a subtree as the template has it. False, without any segment, if something in it has changed.
	bool SynthesizeSubtree(const CConstituent& node);
	// Whether the word has changed, or one that is written together with it.
	bool NeedsResynthesis(const CConstituent& node) const;
	// The text of the word's partner. False without one.
	bool CopyWordText(CTargetWord& word) const;
	// Words that were neighbours in the template get back what stood between them there. For the finished row.
	void JoinTemplateWords();

private:
	struct CSpan {
		int Begin = CTargetLexicalSegment::NoPosition;
		int End = CTargetLexicalSegment::NoPosition;

		bool IsEmpty() const { return Begin >= End; }
	};
	// A word with the children that are written together with it.
	struct CWordWithParts {
		CSpan Span;
		int FirstJoinedLeft = 0;
		int BehindJoinedRight = 0;
	};
	enum class TFirstLetter : bool { ByGrammar, Kept };

	const CTranslationTemplate& translation;
	CSegments& segments;
	CSemanticStructureMapper mapper;
	CConstituentSet changed;
	CArray<const CConstituent*> templateLeaves; // in the order of their words
	TFirstLetter firstLetter = TFirstLetter::ByGrammar;

	const CConstituent* GetTemplateConstituent(const CConstituent* node) const;
	const CConstituent* GetTargetConstituent(const CConstituent* node) const;
	void CollectLeavesInOrder(const CConstituent& node);

	// ---- What has changed

	bool isUnlikeTemplate(const CConstituent& node) const;
	void MarkChangedConstituents(const CSemanticStructure& structure);
	bool PropagateChanges(const CConstituent& node);
	bool HasChangedLexicalContent(const CConstituent& node) const;
	bool IsSubtreeMappedInto(const CConstituent& node, const CConstituent& partner) const;
	bool IsTemplateSubtreeMappedInto(const CConstituent& node, const CConstituent& partner) const;

	// ---- Writing

	static CWordWithParts findWordWithParts(const CConstituent& node);
	void SynthesizeFromTemplate(const CConstituent& node);
	int SynthesizeChild(const CConstituent& child, int position);
	void appendGap(int begin, int end, bool CTargetPunctuator::*side = nullptr);
	std::unique_ptr<CTargetPunctuator> MakeTemplatePunctuator(int begin, int end) const;
	std::unique_ptr<CTargetWord> MakeTemplateWord(const CConstituent& node, CSpan span);
	CUnicodeString getText(CSpan span) const;
	bool AreAdjacentInTemplate(const CConstituent& left, const CConstituent& right) const;
};

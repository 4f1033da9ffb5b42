#pragma once

#include "lexical/models/LexicalModel.h"

namespace Transliteration {
class IMorphoTransliterator;
}

// The last resort: covers what no other model has read, or only with corrections, as one unknown word. Letters of
// another script that look alike, and words written in foreign letters, are put right first if that gives a known word.
class CEmergencyModel : public CLexicalModel {
public:
	// The models of words and of rigid forms are asked about corrected texts; the second may be missing.
	CEmergencyModel(CPtr<const CContext> context, CLexicalModel& wordModel, CLexicalModel* rigidFormModel);
	~CEmergencyModel() override;

	void SetMorphologyFlag(int flag) override;
	void SetSpellingCorrectionsDisabled(bool isDisabled) override { SpellingCorrectionsDisabled = isDisabled; }
	void SetTransliterationEnabled(bool isEnabled) override;

	bool IsApplicable(const CLexicalStructure& structure, int position) const override;
	void AddSegments(int position, CLexicalStructure& structure) override;

private:
	CLexicalModel& WordModel;
	CLexicalModel* const RigidFormModel;
	bool SpellingCorrectionsDisabled = false;
	CPtr<Transliteration::IMorphoTransliterator> Transliterator;

	int findRunLength(int position, const CLexicalStructure& structure) const;
	bool repairScript(int begin, int end, CLexicalStructure& structure) const;
	bool repairTransliteration(int begin, int end, CLexicalStructure& structure) const;
	bool TryWordModel(std::u16string_view text, int begin, int end, CLexicalStructure& structure) const;
	void AddEmergencySegment(int begin, int length, CLexicalStructure& structure) const;
	void addUnknownName(const CLexicalSegment& word, CLexicalStructure& structure) const;
	bool IsMixedScript(std::u16string_view text) const;
};

// The same for Chinese, where every character may be a word.
class CCJKEmergencyModel : public CLexicalModel {
public:
	explicit CCJKEmergencyModel(CPtr<const CContext> context);

	bool IsApplicable(const CLexicalStructure& structure, int position) const override;
	void AddSegments(int position, CLexicalStructure& structure) override;
};

#pragma once

#include "dictionary/forms/SyntForm.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary_writer/OrderRules.h"
#include "dictionary_writer/SurfaceSlots.h"

namespace DictionaryWriter {

class CToolIds;

// How a form expresses a semantic slot: by which of its surface slots, the preferred one first.
struct CDiathesisDescription {
	using TStage = CDiathesisRelation::TStage;

	std::u16string SemanticSlot;
	std::vector<std::u16string> SurfaceSlots;
	std::u16string ParentCondition = {};
	std::u16string FillerCondition = {};
	CLabel FillerMeanings = {}; // a filling of semantic slots
	TStage Stage = TStage::All;
};

// What a word does in syntax when it has a grammeme. It needs its slots filled; of slots of one class that follow each
// other, one is enough.
struct CSyntFormDescription {
	std::u16string Grammeme;
	std::vector<CSlotInstanceDescription> Slots = {};
	std::vector<CDiathesisDescription> Diatheses = {};
	std::u16string Condition = {};
	CLabel CheckDescendantRule = {};
	std::int32_t Quality = 0;
	TGenre Genre = TGenre::Neutral;
};

// The forms for one category. A level may belong to several paradigms and classes.
struct CParadigmLevel {
	TGrammarCategory Category;
	CLabel Record;
	std::vector<CSlotInstanceDescription> Slots = {}; // of all forms
};

struct CSyntParadigmDescription {
	std::u16string Name;
	std::vector<std::u16string> Categories; // of which its words have values, besides those of its levels
	std::u16string Condition = {};
	std::vector<CParadigmLevel> UniversalLevels = {};
	std::vector<CParadigmLevel> LexicalLevels = {}; // a class may have others
	std::vector<COrderRuleDescription> Order = {};  // none: any order
};

class CSyntParadigms {
public:
	explicit CSyntParadigms(CDictionary& dictionary) : dictionary(dictionary) {}

	CParadigmLevel AddLevel(std::u16string_view category, const std::vector<CSyntFormDescription>& forms);
	// A level for what a word may have or lack: one of these slots, or none. Its category is called like the first
	// slot, "Adverbial?", and has the grammemes "NoAdverbial" and "WithAdverbial". Levels of classes are lexical ones.
	CParadigmLevel AddOptional(const std::vector<CSlotInstanceDescription>& alternatives,
	                           TGrammarCategoryKind kind = TGrammarCategoryKind::UniversalSyntactic);
	void Add(CSyntParadigmDescription paradigm) { paradigms.push_back(std::move(paradigm)); }

	bool IsEmpty() const { return paradigms.empty(); }

	// As readers expect the levels of a paradigm or a class: in the order of their categories.
	static CLabel AddLevelList(CDictionaryFile& file, std::vector<CParadigmLevel> levels);

	void Write();

private:
	CDictionary& dictionary;
	std::vector<CSyntParadigmDescription> paradigms;
	std::vector<std::pair<std::int32_t, CLabel>> formIds;

	std::vector<TGrammarCategory> categoriesOf(const CSyntParadigmDescription& paradigm) const;
	CLabel addForm(TGrammarCategory category, const CSyntFormDescription& form);
	CLabel addDiatheses(const CSyntFormDescription& form);
};

} // namespace DictionaryWriter

#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;

// A word of a phrase by its part in it. What is left empty may be anything.
struct CCollocationTemplateDescription {
	std::u16string Name;
	std::u16string Condition = {};
	std::vector<std::u16string> SurfaceSlots = {};
	std::vector<std::u16string> SemanticSlots = {};
	bool AllowsFreeChildren = false; // of a root: only where a phrase may be a part of another one
	bool FollowsPrevious = false;    // coordinated with the word of the item before it
	bool IsLinkedToNext = false;     // coordinated with the word behind it

	std::vector<CCollocationTemplateDescription> Children = {};

	// What hosts are told about the word.
	struct CShownCategory {
		std::u16string Category;
		std::u16string Grammeme = {};
		std::u16string Text = {};
	};
	std::vector<CShownCategory> ShownCategories = {};
	std::u16string ReferencedItem = {}; // the name of another item of the phrase

	// Numbers that are handed on to hosts.
	std::uint8_t Value28 = 0; // less than 64
	std::uint16_t Value30 = 0;
	std::int32_t Value32 = 0;
	bool Flag7 = false;
};

class CCollocationTemplates {
public:
	explicit CCollocationTemplates(CDictionary& dictionary) : dictionary(dictionary) {}

	// The root of a phrase.
	CLabel Add(CCollocationTemplateDescription root);

	void Write();

private:
	class CTemplateWriter;
	struct CTemplate {
		CLabel Label;
		CCollocationTemplateDescription Root;
	};

	CDictionary& dictionary;
	std::vector<CTemplate> templates;
};

} // namespace DictionaryWriter

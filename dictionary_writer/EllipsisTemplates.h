#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;
struct CLexemeDescription;

// A constituent of a construction in which some are left out, or a group of them around a centre.
struct CEllipsisItemDescription {
	std::u16string Name = {};    // for its partner
	std::u16string Partner = {}; // the item of the template that this one repeats
	CLabel AgreementRule = {};   // with the partner
	bool StandsAfterPartner = false;
	bool StandsBeforePartner = false;

	const CLexemeDescription* Lexeme = nullptr;
	std::vector<const CClassDescription*> Classes = {};
	std::u16string Condition = {};
	std::vector<std::u16string> SurfaceSlots = {};
	std::vector<std::u16string> SlotConditions = {}; // one for each of them, if any

	bool CanBeLeft = true;
	bool CanBeRight = true;
	bool IsOmitted = false;
	bool IsUnspecified = false;
	bool IsMarked = false;
	bool IsClassReplicating = false;

	bool IsGroup = false;
	std::vector<CEllipsisItemDescription> Members = {};
	int Centre = -1; // the first member of the right part
};

struct CEllipsisTemplateDescription {
	std::u16string Name;
	std::vector<CEllipsisItemDescription> Items;
	CQuality Quality = {};
	int Level = 0;
};

class CEllipsisTemplates {
public:
	explicit CEllipsisTemplates(CDictionary& dictionary) : dictionary(dictionary) {}

	CLabel Add(CEllipsisTemplateDescription description);

	void Write();

private:
	class CTemplateWriter;
	struct CTemplate {
		CLabel Label;
		CEllipsisTemplateDescription Description;
	};

	CDictionary& dictionary;
	std::vector<CTemplate> templates;
};

} // namespace DictionaryWriter

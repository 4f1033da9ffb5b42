#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;
struct CLexemeDescription;

// A constituent of a construction in which something is left out. One with members is a group: it has lost its core,
// and they are its children. An ellipted one is not in the text at all. Both are restored as their lexeme, and then
// take what they mean from their partner.
struct CEllipsisItemDescription {
	std::u16string Name = {};    // for its partner
	std::u16string Partner = {}; // the item of the template that this one repeats
	CLabel AgreementRule = {};   // with the partner
	bool IsClassReplicating = false;
	bool NeedsSameLexeme = false;
	bool NeedsSameSlot = false;

	const CLexemeDescription* Lexeme = nullptr;
	std::vector<const CClassDescription*> Classes = {};
	std::u16string Condition = {};
	std::vector<std::u16string> SurfaceSlots = {};
	std::vector<std::u16string> SlotConditions = {}; // one for each of them, if any

	// Whether it must be coordinated with a neighbour.
	enum class TConjunct { Free, Needed, NeededInSameSlot };
	TConjunct PreviousConjunct = TConjunct::Free;
	TConjunct NextConjunct = TConjunct::Free;

	bool CanBeLeft = true;
	bool CanBeRight = true;
	bool IsObligatory = true;
	bool IsRepeatable = false;
	bool IsPreferred = false;
	bool IsSlotChild = false;
	bool NeedsBracketedParent = false;

	bool IsEllipted = false; // only a member can be
	std::vector<CEllipsisItemDescription> Members = {};
	int Centre = -1;               // the first member of the right part
	std::uint32_t Punctuators = 0; // a set: what may stand for the core
	bool IsCoreInText = false;     // although it has members: an ordinary word with these children
};

struct CEllipsisTemplateDescription {
	std::u16string Name;
	std::vector<CEllipsisItemDescription> Items;
	CQuality Quality = {};
	int Level = 0; // lower ones are tried first
	bool ShouldUseInSynthesis = true;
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

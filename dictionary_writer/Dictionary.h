#pragma once

#include "dictionary/file/MainHeader.h"
#include "dictionary_writer/AgreementRules.h"
#include "dictionary_writer/BracketedConstructions.h"
#include "dictionary_writer/ClassSlots.h"
#include "dictionary_writer/Classes.h"
#include "dictionary_writer/CollocationTemplates.h"
#include "dictionary_writer/Collocations.h"
#include "dictionary_writer/CompiledRules.h"
#include "dictionary_writer/ConjunctionRules.h"
#include "dictionary_writer/EllipsisTemplates.h"
#include "dictionary_writer/Grammar.h"
#include "dictionary_writer/GrammarValueExpressions.h"
#include "dictionary_writer/Lexemes.h"
#include "dictionary_writer/Punctuators.h"
#include "dictionary_writer/ReferentialRules.h"
#include "dictionary_writer/Semantemes.h"
#include "dictionary_writer/SemanticSlots.h"
#include "dictionary_writer/ServiceObjects.h"
#include "dictionary_writer/SlotControlRules.h"
#include "dictionary_writer/Statistics.h"
#include "dictionary_writer/SurfaceSlotInvariants.h"
#include "dictionary_writer/SurfaceSlots.h"
#include "dictionary_writer/SyntParadigms.h"
#include "dictionary_writer/Topics.h"

namespace DictionaryWriter {

// The identifiers of the dictionary tool for one kind of object, to and fro.
class CToolIds {
public:
	void Add(std::int32_t toolId, std::int32_t number) { Add(toolId, number, number); }
	// The identifier may lead to something else than what leads to it.
	void Add(std::int32_t toolId, CField object, CField number)
	{
		byToolId.Add(toolId, object);
		toolIds.Add(number, toolId);
	}

private:
	friend class CDictionary;
	friend class CUserDictionary;
	CKeyedTable byToolId;
	CKeyedTable toolIds;
};

// A compiled dictionary of one language, from its description: fill the chapters, then write the file.
//
// A dictionary with paradigms has a grammar. Writing completes it (ServiceObjects.h) and refuses it if a part of it
// could never work (GrammarCheck.h).
//
// Each kind of object has a file of its own in this folder. Another kind takes three steps:
//   1. A file with its description, a struct that speaks of grammar, and a chapter that keeps the descriptions and
//   whose
//      Write lays them into the image. A record is written field after field, as its reader in engine/dictionary/ has
//      them: CRecord().Int32(number).Reference(name, 16)… Other objects are named by the labels that Image.Add gave
//      them; how far they lie away is the image's business. Punctuators.cpp shows all of it.
//   2. The chapter as a member below, and its Write in CDictionary::Write.
//   3. In the chapter's Write, the table in the main header (Set), and for every object a name and a persistent
//      identifier (Name, SetToolIds).
// What belongs to a class or a lexeme is a label in its description, set before the classes are written.
class CDictionary : public CDictionaryFile {
public:
	explicit CDictionary(std::uint16_t language);

	// Numbers are set here directly, tables by Set.
	CMainHeader Header;

	CGrammar Grammar;
	CSemantemes Semantemes;
	CGrammarValueExpressions Conditions{Image, Grammar};
	CAgreementRules AgreementRules{*this};
	CSemanticSlots SemanticSlots;
	CSurfaceSlots SurfaceSlots;
	CConjunctionRules ConjunctionRules{*this};
	CSlotControlRules ControlRules{*this};
	CReferentialRules ReferentialRules{*this};
	CSyntParadigms SyntParadigms{*this};
	COrderRules OrderRules{*this};
	CEllipsisTemplates EllipsisTemplates{*this};
	CClasses Classes;
	CClassSlots ClassSlots{*this};
	CCollocations Collocations{*this};
	CCollocationTemplates CollocationTemplates{*this};
	CTransformationRules TransformationRules{*this};
	CLexemes Lexemes;
	CPunctuators Punctuators;
	CBracketedConstructions BracketedConstructions;
	CSurfaceSlotInvariants SurfaceSlotInvariants;
	CStatistics Statistics;
	CTopics Topics;

	// Parameters of scoring that this language has otherwise, in units.
	std::vector<std::pair<std::u16string, std::int32_t>> QualityParameters;

	// Characters that separate words, besides spaces.
	std::u16string Separators;

	// What has changed since the version that this one is to be compared with.
	struct CBaseVersionChanges {
		std::vector<const CLexemeDescription*> Lexemes;
		std::vector<const CClassDescription*> Classes;
	};
	std::optional<CBaseVersionChanges> BaseVersionChanges;

	// A grammar that is unfinished, or faulty on purpose, is written all the same.
	bool IsDraft = false;

	void SetVersion(std::u16string_view text);
	// Tells dictionaries apart: a user dictionary fits the one whose identity it has.
	void SetIdentity(std::u16string_view text);
	// Languages can be paired if they have the same one; by default it is the identity.
	void SetFamily(std::u16string_view text) { CopyToHeader(Header.Identification, text); }

	void Set(TObjectId CMainHeader::*place, CLabel table) { tables.emplace_back(place, table); }
	void SetToolIds(CToolIds&& ids, TObjectId CMainHeader::*objects, TObjectId CMainHeader::*toolIds);

	// Ends the description.
	void Write(std::u16string_view path);

private:
	std::vector<std::pair<TObjectId CMainHeader::*, CLabel>> tables;

	void writeWords();
	void writeBaseVersionChanges();
	static void checkGrammar(std::u16string_view path);
	void writeQualityParameters();
};

} // namespace DictionaryWriter

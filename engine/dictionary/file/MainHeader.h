#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary/file/Reference.h"

#include <cstddef>

// A text inside a header, which no one has checked for its final zero.
template <std::size_t Size>
std::u16string_view GetHeaderText(const char16_t (&text)[Size])
{
	return {text, std::find(text, text + Size, u'\0')};
}

// The first bytes of a compiled dictionary: everything in it is found from here. The reader and dictionary_writer/
// share this one description.
//
// A TObjectId names a table; -1 or 0 says that the dictionary has none. Unless a comment tells another shape, it is a
// CObjectIdArray indexed by the number of the object. Members that begin a new stretch are checked below.
struct CMainHeader {
	static constexpr std::int32_t Magic = 0x1111;
	static constexpr std::int32_t FormatVersion = 346;

	// The header of the dictionary that any record belongs to.
	static const CMainHeader& Of(const void* record)
	{
		return *reinterpret_cast<const CMainHeader*>(DictionaryStart(record));
	}
	// An object by its number in one of the tables, in the dictionary that any record belongs to.
	template <class T>
	static const T* FindObject(const void* record, TObjectId CMainHeader::*table, int number)
	{
		const auto& ids = *ResolveObjectId<CObjectIdArray>(record, Of(record).*table);
		return ResolveObjectId<T>(record, ids[number]);
	}

	std::int32_t MagicNumber = Magic;
	std::int32_t Version = FormatVersion;
	std::int32_t IsForeignBuild = 0; // compiled by another build than the engine's; only worth a warning
	std::uint16_t Language = 0;      // a Windows language identifier

	std::uint16_t Unused14[64] = {};

	// Texts end with a zero.
	char16_t VersionText[19] = {};
	std::int32_t TranslationPairs = 0; // a reference from the header: CCompiledHashMap, key → two values, multi-valued
	std::int32_t Unused184[7] = {};
	char16_t Label[32] = {};
	char16_t Identification[40] = {}; // compared between a source and a target dictionary
	std::uint32_t BuildTime[2] = {};  // low and high word of a file time: 100 ns since 1601, UTC
	char16_t Identity[40] = {};       // a user dictionary carries the identity of its main dictionary

	std::uint8_t HasDebugInformation = 0; // allows the debug output of used objects
	std::uint8_t Unused445[2] = {};
	std::uint8_t HasBaseVersionChangeLists = 0;

	// The digest covers so many bytes from the start of the header, less its own.
	std::int32_t DigestedSize = 0;
	std::uint8_t Digest[20] = {};
	std::int32_t Unused472 = 0;

	// Grammar values and semantic values.
	TObjectId GrammarCategories = NoObjectId;
	TObjectId Grammemes = NoObjectId;
	TObjectId SemantemeCategories = NoObjectId;
	TObjectId Semantemes = NoObjectId;
	std::int32_t SemanticValueBits = 0;
	TObjectId SemantemeCategoriesOfOriginal = NoObjectId; // CCountedArray<uint16>: never carried over to proforms

	// Classes and lexemes. A user dictionary brings tables of its own for the first two.
	TObjectId Classes = NoObjectId;
	TObjectId Lexemes = NoObjectId;
	TObjectId LexemePatterns = NoObjectId;         // CKeyedHashTable: lexeme number → patterns
	TObjectId BadLexemesForSynthesis = NoObjectId; // CKeyedHashTable: lexeme number → class number, several a lexeme
	TObjectId Punctuators = NoObjectId;
	TObjectId Alphabet = NoObjectId; // zero-terminated text: the characters that separate words, besides spaces
	std::int32_t Unused524 = 0;

	// Syntax.
	TObjectId SyntParadigms = NoObjectId;
	TObjectId UniversalCategoryTable = NoObjectId; // one CGrammarCategoryTable: of fillers
	TObjectId LexicalCategoryTable = NoObjectId;   // one CGrammarCategoryTable: of values that come from morphology
	TObjectId SemanticSlots = NoObjectId;
	TObjectId SemanticSlotClasses = NoObjectId;
	TObjectId SurfaceSlots = NoObjectId;
	TObjectId SurfaceSlotClasses = NoObjectId;
	std::int32_t Unused556 = 0;
	TObjectId BracketedConstructions = NoObjectId;
	TObjectId AnalysisRules = NoObjectId;
	TObjectId TranslationRules = NoObjectId;
	TObjectId SynthesisRules = NoObjectId;
	TObjectId CollocationSources = NoObjectId;
	TObjectId CollocationItemTemplates = NoObjectId; // whole templates; they name the items below them
	TObjectId ConjunctionTypes = NoObjectId;         // their name objects
	TObjectId ConjunctionRules = NoObjectId;
	std::int32_t HomogeneousConjunctionRuleCount = 0; // rules with lower numbers join like with like
	TObjectId SurfaceSlotInvariants = NoObjectId;
	TObjectId EllipsisTemplates = NoObjectId;
	TObjectId ReferentialControlRules = NoObjectId;
	TObjectId LinearOrderVariables = NoObjectId;
	std::int32_t Unused612[2] = {};
	TObjectId RigidForms = NoObjectId;        // the root of a trie: CTrieNode of lexeme numbers, see WordTries.h
	TObjectId LexemeClassPairs = NoObjectId;  // CKeyedHashTable: lexeme number → class number, several a lexeme
	TObjectId Spellings = NoObjectId;         // CSpellingTable
	TObjectId GrammemesByName = NoObjectId;   // CKeyedHashTable by text → grammeme
	TObjectId CategoriesByName = NoObjectId;  // CKeyedHashTable by text → grammatical category
	TObjectId QualityParameters = NoObjectId; // CKeyedHashTable by text → object id of an int32
	TObjectId PragmaticClasses = NoObjectId;
	TObjectId EquivalentsByNumber = NoObjectId; // CCompiledHashMap: object number → CTranslationEquivalent
	TObjectId EquivalentsById = NoObjectId;     // CCompiledHashMap: object id → CTranslationEquivalent
	TObjectId ExternalNames = NoObjectId;       // CKeyedHashTable: class number → object id of a text

	// The dictionary tool gives its objects identifiers that survive recompilation. CKeyedHashTables lead from them to
	// the objects, XByTarvikId, and back, XTarvikIds.
	TObjectId ClassesByTarvikId = NoObjectId; // → object id of a record that begins with the class number
	TObjectId ClassTarvikIds = NoObjectId;
	TObjectId LexemesByTarvikId = NoObjectId; // → object id of a record that begins with the lexeme number
	TObjectId LexemeTarvikIds = NoObjectId;
	TObjectId SemanticSlotsByTarvikId = NoObjectId;
	TObjectId SemanticSlotTarvikIds = NoObjectId;
	TObjectId SurfaceSlotsByTarvikId = NoObjectId;
	TObjectId SurfaceSlotTarvikIds = NoObjectId;
	TObjectId SemantemesByTarvikId = NoObjectId;
	TObjectId SemantemeTarvikIds = NoObjectId;
	TObjectId PragmaticClassesByTarvikId = NoObjectId;
	TObjectId PragmaticClassTarvikIds = NoObjectId;
	TObjectId CollocationsByTarvikId = NoObjectId; // CCompiledHashMap → object id
	TObjectId TermsByTarvikId = NoObjectId;        // CCompiledHashMap → object id
	TObjectId SyntParadigmTarvikIds = NoObjectId;
	TObjectId SyntParadigmsByTarvikId = NoObjectId;
	TObjectId SyntFormTarvikIds = NoObjectId;   // by object id
	TObjectId SyntFormsByTarvikId = NoObjectId; // → object ids, several for one identifier
	TObjectId CommunicativeFormTarvikIds = NoObjectId;
	TObjectId CommunicativeFormsByTarvikId = NoObjectId;
	TObjectId GrammemeTarvikIds = NoObjectId;
	TObjectId GrammemesByTarvikId = NoObjectId;
	TObjectId CategoryTarvikIds = NoObjectId;
	TObjectId CategoriesByTarvikId = NoObjectId;
	TObjectId PunctuatorTarvikIds = NoObjectId;
	TObjectId PunctuatorsByTarvikId = NoObjectId;
	TObjectId BracketedConstructionTarvikIds = NoObjectId;
	TObjectId BracketedConstructionsByTarvikId = NoObjectId;
	TObjectId AgreementRuleVariantTarvikIds = NoObjectId;
	TObjectId AgreementRuleVariantsByTarvikId = NoObjectId;
	TObjectId ConjunctionRulesByTarvikId = NoObjectId; // this and the following lead to and from object ids
	TObjectId ConjunctionRuleTarvikIds = NoObjectId;
	TObjectId EllipsisTemplatesByTarvikId = NoObjectId;
	TObjectId ReferentialControlRuleVariantsByTarvikId = NoObjectId;
	TObjectId ConjunctionCommonSlotRulesByTarvikId = NoObjectId;
	TObjectId SlotControlRuleVariantsByTarvikId = NoObjectId;
	TObjectId ReferentialControlRuleVariantTarvikIds = NoObjectId;
	TObjectId ConjunctionCommonSlotRuleTarvikIds = NoObjectId;
	TObjectId SlotControlRuleVariantTarvikIds = NoObjectId;
	TObjectId CollocationItemTemplatesByTarvikId = NoObjectId;
	std::int32_t Unused820 = 0;
	TObjectId CollocationTarvikIds = NoObjectId; // CCompiledHashMap by object id
	std::int32_t Unused828[12] = {};

	// CCompiledHashMaps, except for the last one.
	TObjectId NextWordRules = NoObjectId;                       // lexeme number → object id
	TObjectId ConversionRules = NoObjectId;                     // lexeme number → object id
	TObjectId EllipsisTemplateNames = NoObjectId;               // template number → object id of a text
	TObjectId EllipsisTemplatesByTarvikIdAndIndex = NoObjectId; // (identifier, index) → object id
	TObjectId EllipsisTemplateTarvikIdsAndIndexes = NoObjectId; // object id → (identifier, index)
	TObjectId ObjectsByKey = NoObjectId; // CKeyedHashTable: key → object id, else DefaultObject

	// Classes with a part of their own. The first three are the roots of the hierarchy.
	std::int32_t RootClass = UndefinedClass; // also the class of slots that name none
	std::int32_t GrammaticalRootClass = UndefinedClass;
	std::int32_t TargetRootClass = UndefinedClass;
	std::int32_t ProformClass = UndefinedClass; // open: no lexemes are listed for it

	// Punctuators with a part of their own, and sets of punctuators: bit p stands for punctuator p.
	std::int32_t Unused916 = 0;
	std::int32_t EmptyPunctuator = UndefinedPunctuator; // the plain border between words: space or line break
	// May be left out: the empty punctuator stands for it then.
	std::int32_t SentenceBreakPunctuator = UndefinedPunctuator;
	std::int32_t HyphenPunctuator = UndefinedPunctuator;
	// Joins the parts of a composite word. Where it stands, any slot may ignore the lack of its own punctuators.
	std::int32_t CompositeJoinPunctuator = UndefinedPunctuator;
	std::uint32_t OptionalPunctuators = 0; // those that stand inside words, between their parts
	// Bracketed constructions look past them. The first set spreads over positions.
	std::uint32_t SkipPunctuators[3] = {};
	std::int32_t CommaPunctuator = UndefinedPunctuator;
	std::int32_t SentenceEndPunctuator = UndefinedPunctuator;

	TObjectId DefaultSemanticSlot = NoObjectId; // a CSemanticSlot
	std::int32_t AnyConjunctionType = -1;

	// Numbers of grammemes and of grammatical categories with a part of their own. Most categories stand for their
	// default grammeme.
	TGrammarCategory PartOfSpeechCategory = UndefinedGrammarCategory;
	TGrammeme NumberLikeGrammeme1 = UndefinedGrammeme;
	TGrammeme NumberLikeGrammeme2 = UndefinedGrammeme;
	TGrammeme ProperNamePrefixGrammeme = UndefinedGrammeme;
	TGrammarCategory SecondNGramCategory = UndefinedGrammarCategory;
	TGrammeme SecondNGramFallbackGrammeme = UndefinedGrammeme;
	TGrammarCategory PresenceCategory = UndefinedGrammarCategory; // overt or left out
	TGrammeme ProformGrammeme = UndefinedGrammeme;
	TGrammarCategory EllipsisCategory = UndefinedGrammarCategory;
	TGrammarCategory ControlledProformCategory = UndefinedGrammarCategory;
	TGrammarCategory OrderPositionCategory = UndefinedGrammarCategory;
	TGrammeme LeftChildGrammeme = UndefinedGrammeme;
	TGrammeme RightChildGrammeme = UndefinedGrammeme;
	TGrammarCategory ConjunctionHeadCategory = UndefinedGrammarCategory;
	TGrammarCategory NoConjunctionCategory = UndefinedGrammarCategory; // not a conjunct
	TGrammarCategory CommonChildCategory = UndefinedGrammarCategory;
	TGrammarCategory DoubleConjunctionCategory = UndefinedGrammarCategory;
	TGrammarCategory CoordinationCategory = UndefinedGrammarCategory;
	TGrammarCategory CapitalizationCategory = UndefinedGrammarCategory;
	TGrammarCategory FilledSlotCategory = UndefinedGrammarCategory;
	std::uint16_t DefaultSurfaceSlot = UndefinedSurfaceSlot;
	TGrammeme AnalysisGrammeme = UndefinedGrammeme;  // every model of analysis has it
	TGrammeme SynthesisGrammeme = UndefinedGrammeme; // every model of synthesis has it
	std::uint16_t Unused1014[2] = {};
	TGrammeme LeftEdgeGrammeme = UndefinedGrammeme;
	std::uint16_t Unused1020[2] = {};
	TGrammeme RightEdgeGrammeme = UndefinedGrammeme;
	TGrammeme BeforeNumberGrammeme = UndefinedGrammeme;
	TGrammeme AfterNumberGrammeme = UndefinedGrammeme;
	TGrammarCategory ClassCapitalizationCategory = UndefinedGrammarCategory;
	TGrammarCategory ControlCategory = UndefinedGrammarCategory;
	std::uint16_t Unused1034 = 0;
	std::uint16_t NormalizedPragmaticClass = UndefinedPragmaticClass; // its terms stay out of normalized results
	std::uint16_t Unused1038 = 0;

	TObjectId DefaultObject = NoObjectId;
	std::int32_t HasNativeCode = 0; // native code is never run; the flag says that the next two are valid
	TObjectId NativeCode = NoObjectId;
	TObjectId PreresolvedObjects = NoObjectId; // CObjectIdArray
	TObjectId Statistics = 0;                  // one CStatisticsHeader
	TObjectId DebugInformation = 0;

	// The separator of conjuncts that a word joins: the word belongs to one of them, so only a border is between.
	std::int32_t GetConjunctionWordPunctuator() const { return EmptyPunctuator; }

	// The table that a member names; an empty one when the dictionary lacks it.
	template <class T>
	const T& Table(TObjectId table) const
	{
		return TableOrEmpty(table != 0 ? ResolveObjectId<T>(this, table) : nullptr);
	}
};

static_assert(sizeof(CMainHeader) == 1064);
static_assert(offsetof(CMainHeader, VersionText) == 142);
static_assert(offsetof(CMainHeader, TranslationPairs) == 180);
static_assert(offsetof(CMainHeader, Label) == 212);
static_assert(offsetof(CMainHeader, Identification) == 276);
static_assert(offsetof(CMainHeader, BuildTime) == 356);
static_assert(offsetof(CMainHeader, Identity) == 364);
static_assert(offsetof(CMainHeader, HasBaseVersionChangeLists) == 447);
static_assert(offsetof(CMainHeader, Digest) == 452);
static_assert(offsetof(CMainHeader, GrammarCategories) == 476);
static_assert(offsetof(CMainHeader, Classes) == 500);
static_assert(offsetof(CMainHeader, Alphabet) == 520);
static_assert(offsetof(CMainHeader, SyntParadigms) == 528);
static_assert(offsetof(CMainHeader, SurfaceSlotClasses) == 552);
static_assert(offsetof(CMainHeader, ConjunctionRules) == 588);
static_assert(offsetof(CMainHeader, EllipsisTemplates) == 600);
static_assert(offsetof(CMainHeader, Spellings) == 628);
static_assert(offsetof(CMainHeader, PragmaticClasses) == 644);
static_assert(offsetof(CMainHeader, ClassesByTarvikId) == 660);
static_assert(offsetof(CMainHeader, PragmaticClassTarvikIds) == 704);
static_assert(offsetof(CMainHeader, GrammemeTarvikIds) == 740);
static_assert(offsetof(CMainHeader, ConjunctionRulesByTarvikId) == 780);
static_assert(offsetof(CMainHeader, SlotControlRuleVariantsByTarvikId) == 800);
static_assert(offsetof(CMainHeader, CollocationTarvikIds) == 824);
static_assert(offsetof(CMainHeader, NextWordRules) == 876);
static_assert(offsetof(CMainHeader, RootClass) == 900);
static_assert(offsetof(CMainHeader, EmptyPunctuator) == 920);
static_assert(offsetof(CMainHeader, SentenceEndPunctuator) == 956);
static_assert(offsetof(CMainHeader, PartOfSpeechCategory) == 968);
static_assert(offsetof(CMainHeader, PresenceCategory) == 980);
static_assert(offsetof(CMainHeader, FilledSlotCategory) == 1006);
static_assert(offsetof(CMainHeader, LeftEdgeGrammeme) == 1018);
static_assert(offsetof(CMainHeader, ControlCategory) == 1032);
static_assert(offsetof(CMainHeader, NormalizedPragmaticClass) == 1036);
static_assert(offsetof(CMainHeader, DebugInformation) == 1060);

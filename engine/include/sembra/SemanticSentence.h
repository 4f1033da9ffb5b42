#pragma once

#include "sembra/AnalysisViews.h"
#include "sembra/LexicalGraph.h"

// What the analysis makes of a sentence, for a host to read, to prune and to keep. A sentence lives on its own: neither
// the engine nor the document need be there any more. It belongs to one thread at a time, and everything that it gives
// out belongs to it.
//
// The sentence may mean several things: each way to understand it is a structure, the best one has the number 0. The
// structures share what they have in common, so every object tells to which of them it belongs.
//
// Positions count the characters of the sentence's text, logical ones its words; -1 stands for none. Objects of the
// dictionary are numbers or identifiers, -1 and 0xFFFF stand for none.
namespace SembraEngine {

class ISemanticCollocationItemMatch;
class ISemanticConstituent;
class ISemanticSentence;
class ISemanticTreeLink;

// The word behind a constituent, or several that are one: what it may be and mean.
class ISemanticCore {
public:
	virtual bool IsBracketed() const = 0;
	virtual bool IsSubstitutedProform() const = 0; // stands for a word that was said elsewhere
	virtual int GetBeginPosition() const = 0;
	virtual int GetEndPosition() const = 0;
	virtual int GetLogBegin() const = 0;
	virtual int GetLogEnd() const = 0;
	// In the text that was translated; a sentence that is no translation has none.
	virtual int GetBeginInSourceText() const = 0;
	virtual int GetEndInSourceText() const = 0;

	virtual std::uint16_t GetSyntParadigm() const = 0;
	// Where they are not the default ones.
	virtual std::span<const std::uint16_t> GetGrammemes() const = 0;
	virtual std::span<const std::uint16_t> GetNonDefaultSemantemes() const = 0;
	// All of these ascend.
	virtual std::span<const std::int32_t> GetLexemes() const = 0;
	virtual std::span<const std::int32_t> GetLexicalVariants() const = 0;  // meanings of the word
	virtual std::span<const std::int32_t> GetSemanticVariants() const = 0; // the semantic classes that they stand for
	virtual std::span<const std::int32_t> GetOriginalLexicalVariants() const = 0; // before some were ruled out
	virtual std::span<const std::int32_t> GetBracketedConstructions() const = 0;

	virtual TLexicalWordType GetLexicalSegmentType() const = 0; // LWT_Count for none
	virtual std::int32_t GetGenericId() const = 0;
	virtual std::u16string_view GetMorphoLemma() const = 0; // often the form that is written; lexemes have the lemma
	// As it was understood, and so with its spelling corrected. The sentence has what is written, at the positions.
	virtual std::u16string_view GetText() const = 0;
	virtual bool HasCorrectedText() const = 0;
	virtual std::u16string_view GetCorrectedText() const = 0; // empty if it has none
	virtual bool IsRareForm() const = 0;
	virtual TTextCapitalization GetBracketCapitalization() const = 0;

	virtual ISemanticSentence& GetSentence() const = 0;

protected:
	~ISemanticCore() = default;
};

// Expressions of several words that the dictionary knows.
enum class TCollocationType : std::int32_t { Collocation, Term, Idiom };

// Where the sentence has such an expression. It mirrors the items of the one in the dictionary.
class ISemanticCollocationMatch {
public:
	virtual TCollocationType GetType() const = 0;
	// Survives the next version of the dictionary; that of an idiom belongs to the class that has it, at an index.
	virtual std::int32_t GetTarvikId() const = 0;
	virtual int GetIdiomIndex() const = 0;
	virtual std::int32_t GetCollocation() const = 0; // none if the present dictionary lacks it
	virtual std::int32_t GetParentClass() const = 0;
	virtual ISemanticCollocationItemMatch& GetRootItem() = 0;

protected:
	~ISemanticCollocationMatch() = default;
};

// One word of it, or the place of one: the constituents and links that stand there.
class ISemanticCollocationItemMatch {
public:
	virtual std::int32_t GetTemplateItem() const = 0; // of the dictionary

	virtual int GetTreeLinkCount() const = 0;
	virtual ISemanticTreeLink& GetTreeLink(int index) const = 0;
	virtual int GetConstituentCount() const = 0;
	virtual ISemanticConstituent& GetConstituent(int index) const = 0;
	virtual int GetChildItemCount() const = 0;
	virtual ISemanticCollocationItemMatch& GetChildItem(int index) const = 0;

	// What depends on them in the items below goes as well.
	virtual void RemoveTreeLink(ISemanticTreeLink& link) = 0;
	virtual void RemoveConstituent(ISemanticConstituent& constituent) = 0;

protected:
	~ISemanticCollocationItemMatch() = default;
};

// The punctuators on both sides of a constituent.
struct CPunctuationVariant {
	std::int32_t Left = -1;
	std::int32_t Right = -1;

	bool operator==(const CPunctuationVariant&) const = default;
};

// A node of the tree: a word with all that depends on it. Its children come one after the other, and for each there may
// be alternatives, every one with a link of its own.
class ISemanticConstituent {
public:
	virtual std::int32_t GetId() const = 0;
	virtual ISemanticCore* GetCore() const = 0;
	virtual ISemanticSentence& GetSentence() const = 0;
	virtual int GetBeginPosition() const = 0;
	virtual int GetEndPosition() const = 0;
	virtual int GetLogBegin() const = 0;
	virtual int GetLogEnd() const = 0;
	virtual double GetBestTreeQuality() const = 0; // in decimal orders
	virtual std::int32_t GetGenericId() const = 0;

	virtual int GetChildAlternativeCount() const = 0;
	virtual int GetChildLinkCount(int alternative) const = 0;
	virtual ISemanticTreeLink& GetChildLink(int alternative, int index) const = 0;
	virtual int FindChildAlternative(const ISemanticTreeLink& link) const = 0; // -1 for a link of another constituent
	virtual void RemoveChildAlternative(int alternative) = 0;

	// Coordination: whether a child and the next one are conjuncts, and by which rules; or whether one has lost its
	// partner on the right (a left orphan) or on the left.
	virtual bool HasConjunction(int alternative) const = 0;
	virtual std::span<const std::int32_t> GetConjunctionRules(int alternative) const = 0;
	virtual bool IsLeftOrphanConjunct(int alternative) const = 0;
	virtual bool IsRightOrphanConjunct(int alternative) const = 0;

	virtual std::span<const std::int32_t> GetCommunicativeForms() const = 0;
	virtual std::span<const std::int32_t> GetEllipsisTemplates() const = 0;
	bool HasEllipsisTemplates() const { return !GetEllipsisTemplates().empty(); }
	virtual std::span<const CPunctuationVariant> GetPunctuationVariants() const = 0;

	virtual int GetFirstStructureNumber() const = 0; // -1 for none
	virtual bool HasStructureNumber(int structure) const = 0;
	virtual bool SharesStructureWith(const CDynamicBitSet& structures) const = 0;
	virtual const CDynamicBitSet& GetStructureNumbers() const = 0;

	// Collocations: whether the constituent is the main word of one or another one in it, and where it stands.
	virtual bool IsCollocationRoot() const = 0;
	virtual bool IsCollocationPart() const = 0;
	virtual void GetCollocationItemIds(CArray<std::int32_t>& items) const = 0; // of the dictionary
	virtual void GetCollocationItemMatches(CArray<ISemanticCollocationItemMatch*>& items) const = 0;
	virtual void GetRootCollocationMatches(CArray<ISemanticCollocationMatch*>& matches) const = 0;
	virtual void GetCollocationMatchesOfKind(TCollocationType type,
	                                         CArray<ISemanticCollocationMatch*>& matches) const = 0;
	// What it means, as a word and as a term of several words; and the words that make it up, its own one first.
	virtual void GetSemanticVariants(CArray<std::int32_t>& classes) const = 0;
	virtual void GetCores(CArray<ISemanticCore*>& cores) const = 0;

protected:
	~ISemanticConstituent() = default;
};

// A child fills a slot of its parent: one in the syntax and one in the meaning.
class ISemanticTreeLink {
public:
	virtual ISemanticConstituent& GetParent() const = 0;
	virtual ISemanticConstituent& GetChild() const = 0;
	virtual std::uint16_t GetSemanticSlot() const = 0;
	virtual std::uint16_t GetSurfaceSlot() const = 0;
	virtual bool IsApprovedByParallelText() const = 0;
	virtual std::span<const std::int32_t> GetAgreementRuleVariants() const = 0;
	virtual std::int32_t GetBsqDiff() const = 0; // in units: 1024 are one decimal order

	virtual bool HasStructureNumber(int structure) const = 0;
	virtual bool SharesStructureWith(const CDynamicBitSet& structures) const = 0;

	virtual bool IsCollocationRoot() const = 0;
	virtual bool IsCollocationPart() const = 0;
	virtual void GetCollocationItemMatches(CArray<ISemanticCollocationItemMatch*>& items) const = 0;
	virtual void GetCollocationMatches(CArray<ISemanticCollocationMatch*>& matches) const = 0;
	virtual void GetCollocationMatchesOfKind(TCollocationType type,
	                                         CArray<ISemanticCollocationMatch*>& matches) const = 0;

protected:
	~ISemanticTreeLink() = default;
};

enum class TNonTreeLinkType : std::int32_t {
	Unknown,
	StructControl,
	StructControlForEllipsis,
	Movement,
	Anaphoric,
	Elliptic,
	CommonChild,
	AnaphoricEntity
};

// Ties what is understood, or a pronoun, to what it stands for. Either side may have variants.
class ISemanticNonTreeLinkBase {
public:
	virtual ~ISemanticNonTreeLinkBase() = default;

	virtual TNonTreeLinkType GetType() const = 0;
	// The rule behind the link; ellipsis templates of one identifier differ by an index.
	virtual std::int32_t GetModelRuleTarvikId() const = 0;
	virtual int GetModelRuleIndex() const = 0;
	virtual bool IsClassReplicating() const = 0; // the proform means what its controller means
	virtual bool IsCoreferentialLink() const = 0;
	virtual bool IsImproperLink() const = 0;
	bool IsProperClassReplicating() const { return IsClassReplicating() && !IsImproperLink(); }
	virtual bool ControllerAndProformHaveTheSameGrammarValue() const = 0;

	virtual int GetFirstStructureNumber() const = 0;
	virtual bool HasStructureNumber(int structure) const = 0;
	virtual bool SharesStructureWith(const CDynamicBitSet& structures) const = 0;
	virtual const CDynamicBitSet& GetStructureNumbers() const = 0;

	virtual int GetProformVariantCount() const = 0;
	virtual ISemanticConstituent& GetProformVariant(int index) const = 0;
};

class ISemanticNonTreeLink : public virtual ISemanticNonTreeLinkBase {
public:
	virtual int GetControllerVariantCount() const = 0;
	virtual ISemanticConstituent& GetControllerVariant(int index) const = 0;
};

// To another sentence.
class ISemanticExternalNonTreeLink : public virtual ISemanticNonTreeLinkBase {
public:
	virtual std::u16string_view GetControllerSentenceGuid() const = 0;
	virtual std::int32_t GetControllerConstituentId() const = 0;
};

// Such links at a glance.
struct CNonTreeLinkDescription {
	// As the parser numbers its kinds of links.
	enum class TKind : std::int32_t { StructControl, CommonChild, Anaphoric, AnaphoricEntity, Elliptic, Unknown };

	TKind Kind = TKind::Unknown;
	bool IsMovement = false;
	bool IsCommonChild = false;
	bool IsAnaphoric = false;
	bool IsElliptic = false;
	bool IsClassReplicating = false;
	bool IsProperClassReplicating = false;
	bool ControllerAndProformHaveTheSameGrammarValue = false;
	std::int32_t ModelRuleTarvikId = -1;
	int ModelRuleIndex = 0;
};
struct CNonTreeLinkRecord {
	ISemanticConstituent* Controller;
	ISemanticConstituent* Proform;
	bool IsImproperLink;
	CNonTreeLinkDescription Description;
};
struct CExternalNonTreeLinkRecord {
	ISemanticConstituent* Proform;
	std::u16string_view ControllerSentenceGuid;
	std::int32_t ControllerConstituentId;
	CNonTreeLinkDescription Description;
};

// A gap between words, or a word that is written as one with its neighbour: logical positions are indexes of these.
struct CSemanticLogCoord {
	struct CPunctuator {
		std::int32_t Number; // -1 if the dictionary lacks it
		// Counted in the analysed text from the begin of the gap; in a translation from that of the sentence.
		int Begin;
		int End;

		bool operator==(const CPunctuator&) const = default;
	};

	int Begin = 0;
	int End = 0;
	bool IsComposite = false;
	bool IsBeginOfApprovedWord = false;
	CShortArray<CPunctuator, 2> Punctuators;
	// For each structure the punctuators that mean nothing in it.
	CArray<CDynamicBitSet> IgnoredInStructure;
	double BreakQuality = 0; // in decimal orders
};

struct CPositionPair {
	int First = -1;
	int Second = -1;

	bool operator==(const CPositionPair&) const = default;
};

enum TSentenceType : std::int32_t {
	ST_Lexical,           // words, and no constituents
	ST_SemanticTree,      // a tree for each structure
	ST_BestSyntacticTree, // without meanings
	ST_SemanticGraph      // children may have several links
};

// Created as "SembraEngine.SemanticSentence", a sentence is empty.
class ISemanticSentence : public virtual IObject {
public:
	virtual std::u16string_view GetGuid() const = 0;
	virtual std::uint16_t GetLanguage() const = 0;
	virtual std::u16string_view GetText() const = 0;
	virtual TSentenceType GetSentenceType() const = 0;
	virtual bool IsEmpty() const = 0; // without constituents
	virtual bool AreAllWordsReadyForCompilation() const = 0;
	virtual bool IsEmergencyAnalysed() const = 0;
	virtual bool IsBeginTruncated() const = 0;
	virtual bool IsEndTruncated() const = 0;
	virtual int GetGenericGraphBeginTextPosition() const = 0;
	virtual int GetGenericGraphEndTextPosition() const = 0;

	// Structures, best first.
	virtual int GetStructuresCount() const = 0;
	virtual double GetStructureQuality(int structure) const = 0; // in decimal orders
	virtual bool IsStructureCorrectlyAnalysed(int structure) const = 0;
	// Two lists of stretches of the text; empty for a structure that has none.
	virtual std::span<const CPositionPair> GetFirstStructureArray(int structure) const = 0;
	virtual std::span<const CPositionPair> GetSecondStructureArray(int structure) const = 0;

	virtual int GetStructureRootsCount() const = 0;
	virtual ISemanticConstituent& GetStructureRoot(int index) const = 0;
	virtual int GetConstituentsCount() const = 0;
	virtual ISemanticConstituent& GetConstituent(int index) const = 0;
	virtual ISemanticConstituent* GetConstituentById(std::int32_t id) const = 0; // none for an unknown identifier
	virtual int GetCoresCount() const = 0;
	virtual ISemanticCore& GetCore(int index) const = 0;
	virtual std::span<const std::int32_t> GetCoreSyntFormIds(const ISemanticCore& core) const = 0;
	virtual void GetTreeLinks(CArray<ISemanticTreeLink*>& links) const = 0;

	virtual int GetNonTreeLinksCount() const = 0;
	virtual ISemanticNonTreeLink& GetNonTreeLink(int index) const = 0;
	virtual int GetExternalNonTreeLinksCount() const = 0;
	virtual ISemanticExternalNonTreeLink& GetExternalNonTreeLink(int index) const = 0;
	// Of those links that have a variant on each side that is here.
	virtual void GetNonTreeLinkRecords(CArray<CNonTreeLinkRecord>& records) const = 0;
	virtual void GetExternalNonTreeLinkRecords(CArray<CExternalNonTreeLinkRecord>& records) const = 0;

	virtual int GetCollocationMatchesCount() const = 0;
	virtual ISemanticCollocationMatch& GetCollocationMatch(int index) const = 0;

	virtual int GetLogCoordsCount() const = 0;
	virtual const CSemanticLogCoord& GetLogCoord(int index) const = 0;
	// The word at a position, or the one that ends there, begins what a person has confirmed.
	virtual void MarkApprovedWordBegin(int position) = 0;

	// A tree may come with the graph of everything that was possible.
	virtual ISemanticSentence* GetSentenceWithAlternatives() const = 0;
	virtual void SetSentenceWithAlternatives(CPtr<ISemanticSentence> sentence) = 0;
	virtual CPtr<ILexicalGLD> GetLexicalResult() const = 0; // may be missing

	virtual std::span<const std::unique_ptr<IGenericConstituent>> GetGenericConstituents() const = 0;
	virtual std::span<const std::unique_ptr<IGenericTreeLink>> GetGenericTreeLinks() const = 0;
	virtual std::span<const std::unique_ptr<IIntermediateConstituent>> GetIntermediateConstituents() const = 0;
	virtual std::span<const std::unique_ptr<IIntermediateFragment>> GetIntermediateFragments() const = 0;
	virtual std::span<const std::unique_ptr<IMatchedEllipsisTemplateConstituent>>
	GetMatchedEllipsisTemplateConstituents() const = 0;
	virtual std::span<const std::unique_ptr<IMatchedEllipsisTemplate>> GetMatchedEllipsisTemplates() const = 0;

	// Editing. What goes takes with it whatever has no meaning without it: constituents their core and the links to
	// them, links the collocations that they make up.
	virtual void RemoveCore(ISemanticCore& core) = 0;
	virtual void RemoveConstituent(ISemanticConstituent& constituent) = 0;
	virtual void RemoveTreeLink(ISemanticTreeLink& link) = 0;
	virtual void RemoveNonTreeLink(ISemanticNonTreeLink& link) = 0;
	virtual void RemoveExternalNonTreeLink(ISemanticExternalNonTreeLink& link) = 0;
	virtual void RemoveCollocationMatch(ISemanticCollocationMatch& match) = 0;
	// Only from a semantic graph. The others move up.
	virtual void RemoveStructures(const CDynamicBitSet& structures) = 0;
	// These answer whether something went.
	virtual bool RestrictCoreLexemes(ISemanticCore& core, std::span<const std::int32_t> lexemes) = 0;
	virtual bool RestrictCoreClasses(ISemanticCore& core, std::span<const std::int32_t> classes) = 0;
	virtual bool RemoveEmptyChildAlternatives() = 0;
	// What a stored sentence names and the present dictionary lacks; also links without slots if they are not wanted.
	virtual void RemoveUnresolvedReferences(bool removesLinks) = 0;
	virtual ISemanticTreeLink& MarkTreeLink(ISemanticTreeLink& link) = 0; // as approved by a parallel text

	// All of it for the viewer of debug logs: into an open log, or as a file of its own. Its archive is Serialize.
	virtual void WriteToXmlLog(CXmlLog& log) const = 0;
	virtual void WriteToXmlLogFile(std::u16string_view fileName) const = 0;

	virtual std::uint32_t GetHashKey() const = 0;
	// Of all sentences in the process together, in bytes.
	virtual std::size_t GetAllocatedMemory() const = 0;
};

} // namespace SembraEngine

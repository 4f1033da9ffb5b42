#pragma once

#include "base/OrderedMap.h"
#include "foundation/ProfileSettings.h"
#include "syntax/control/RoughControlChecker.h"
#include "syntax/rough/GenericConstituent.h"
#include "syntax/rough/LogCoordSystem.h"
#include "syntax/rough/SlotInstanceSet.h"

#include <memory>
#include <variant>

class CBorderPunctuationCache;
class CCollocationItem;
class CGenericTreeLinkClassifier;
class CLexicalStructure;
class CParallelAnalysisContext;
class CQualityCalculator;
class CRoughAnalysisDispatcher;
class CRoughEllipsisProcessor;
class CSemanticSlot;

// One side of a link in the key of a cached quality.
struct CReadingKey {
	const CGenericModel* Model;
	CDynamicBitSet Classes; // empty for all that the model has
	TSentencePosition ParadigmRow;

	bool operator==(const CReadingKey&) const = default;
	std::size_t GetHashCode() const
	{
		// Equal sets may differ in how many empty words they end with.
		std::size_t hash = 0;
		for (const std::uint32_t word : std::views::reverse(Classes.Words()))
			hash = hash * 33 + word;
		return (hash * 33 + reinterpret_cast<std::size_t>(Model)) * 33 + static_cast<int>(ParadigmRow);
	}
};

// Two readings and what joins them.
template <class TLink>
struct CReadingPairKey {
	TLink Link;
	CReadingKey First; // the parent
	CReadingKey Second;

	bool operator==(const CReadingPairKey&) const = default;
	struct CHash {
		std::size_t operator()(const CReadingPairKey& key) const
		{
			return (std::hash<TLink>()(key.Link) * 1031 + key.First.GetHashCode()) * 1031 + key.Second.GetHashCode();
		}
	};
};

// Where a group item of an ellipsis template was matched, for the result.
struct CEllipsisGroupRecord {
	CDynamicBitSet Positions;
	// The constituents of the nearest members that stand in the text.
	CDynamicBitSet LeftConstituents;
	CDynamicBitSet RightConstituents;
};

// The rough analysis of a stretch of text: every constituent that the dictionary allows over its words, the models that
// they come from, and what the sentence as a whole can offer, by which models and rules are ruled out early.
//
// CGenericGraphBuilder leads it through its life: Initialize, then for each pass of the analysis the attachments of the
// dispatcher and the ellipsis processor, Recompute and Evaluate. Constituents, models, positions and the arcs that it
// makes belong to the heap of the sentence, not to the graph.
class CGenericConstituentsGraph : public CManaged {
public:
	using CModels = CArray<CGenericModel*>;
	using CSlotLinkKey = CReadingPairKey<const CSemanticSlot*>;
	using CConjunctionKey = CReadingPairKey<int>;

	// --- What it is built over

	const CSemanticDictionary& Dictionary;
	CQualityCalculator& QualityCalculator;
	const CLexicalStructure* const LexicalStructure; // may be none
	const CGenericLexicalStructure& GenericLexicalStructure;
	// Nodes of the lexical structure.
	const int BeginPosition;
	const int EndPosition;
	// Sentences that reach beyond the stretch are cut: where the first of them begins, and whether one goes on.
	int OuterBegin;
	bool IsCutAtEnd = false;
	const CLogCoordSystem* LogCoords = nullptr; // shared with copies
	bool IsCopy = false;
	const CParallelAnalysisContext* ParallelContext = nullptr; // of an aligned text, if there is one

	// --- Constituents and models

	CArray<CGenericConstituent*> Constituents; // by id
	CModels Models;                            // of constituents; several may share one, and some have none left
	CModels ExtraModels;                       // of words that ellipsis may restore
	CModels RequiredFillingModels;             // of words that required filling may supply
	CHashMap<std::uint64_t, CGenericModel*> DerivedModelCache; // of single classes, by PairKey(paradigm, class)
	bool HasHyphenoidCopies = false;

	// --- Who works on it

	std::int32_t PassNumber = 0; // the clock of the constituents' stamps: a tick for each checked pair
	// None in a copy, and once the builder has handed the graph over.
	CRoughAnalysisDispatcher* Dispatcher = nullptr;
	CRoughEllipsisProcessor* EllipsisProcessor = nullptr;
	CGenericTreeLinkClassifier* TreeLinkClassifier = nullptr; // from the first pass on; none in a copy
	CRoughControlChecker ControlCheckState;

	// --- Settings

	GenericGraphSettings Settings; // no limits, until the builder brings those of the profile
	// Options.
	bool KeepParadigmLevels;
	bool CutoffByCoreDistance;
	bool ForceMarkupChecking;
	bool ProhibitAutoGenericTreeLinkClassification;
	// Set by whoever wants ellipsis in the result.
	bool KeepEllipsisTemplateUse = false;
	bool KeepEllipsisDetails = false;

	// --- Grammar values that the sentence can offer

	CGrammarValueSet UniversalGrammarValue; // whatever analysis allows
	CGrammarValueSet AllModelsGrammarValue;
	CGrammarValueSet SentenceGrammarValue; // of the words in the text that have a meaning
	CGrammarValueSet UnitedGrammarValue;   // also of those that may be restored
	CGrammarValueSet RequiredFillingGrammarValue;
	// The same two for each category table, with all words.
	CArray<CGrammarValueSet> LayoutFilterValues;
	CArray<CGrammarValueSet> LayoutGrammarValues;
	CHashSet<std::int32_t> LexemesInText;
	// What a word of a class may have in the text, and elsewhere. The first is null for a word that is restored.
	struct CClassValues {
		const CSemanticClass* Class;
		CGrammarValueSet InText;
		CGrammarValueSet Elsewhere;
	};
	CArray<CClassValues> ValuesOfClasses;
	// In the text; united when the first class is asked for.
	mutable CHashMap<std::int32_t, CGrammarValueSet> GrammarValueByClass;
	// With the classes below, and restored words. Few classes are asked for: each is united when it is.
	mutable CHashMap<std::int32_t, CGrammarValueSet> GrammarValueByClassChain;
	mutable CHashMap<CGrammarValueSet, CGrammarValueSet, CGrammarValueSetHash> UniversalValues; // most are asked again
	mutable CHashMap<std::uint16_t, CGrammarValueSet> GrammarValueBySlotExpression;
	mutable CHashMap<std::uint64_t, CGrammarValueSet> GrammarValueBySlotAndClass; // by PairKey
	// Of forms that need a preposition, say, which the text lacks.
	mutable CHashMap<const CSyntParadigm*, CArray<TGrammeme>> GrammemesOfAbsentWords;
	// Slots that no model can fill in this sentence, and those that passed the same checks since the last recollection.
	CSlotInstanceSet UnfillableSlots;
	CSlotInstanceSet RecollectCache;
	CSlotInstanceSet UnfillableChildSlots; // as child slots, since then

	// --- Surface slots, by number

	CDynamicBitSet ActiveSlots; // that the sentence may use
	CDynamicBitSet RuleSlots;   // that a word outside the text may fill: the next three together
	CDynamicBitSet ControlRuleSlots;
	CDynamicBitSet EllipsisSlots;
	CDynamicBitSet RequiredFillingSlots;
	// What control reaches from the last two.
	CDynamicBitSet EllipsisSlotClosure;
	CDynamicBitSet RequiredFillingClosure;
	CDynamicBitSet AllRuleSlots; // the last four together

	// --- Rules that can matter

	CDynamicBitSet CandidateConjunctionRules;
	CDynamicBitSet ConjunctionPositions;                              // where one of their punctuators stands
	COrderedMap<const CCollocationItem*, std::monostate> RuleNodeSet; // the roots of the models' collocations
	COrderedMap<const CEllipsisTemplateItem*, CEllipsisGroupRecord> MatchedEllipsisTemplates;

	// --- Qualities

	CHashMap<CSlotLinkKey, CQuality, CSlotLinkKey::CHash> SlotLinkQualityCache;
	CHashMap<CConjunctionKey, std::pair<CQuality, CQuality>, CConjunctionKey::CHash> ConjunctionQualityCache;
	CArray<CQuality> SentenceBreakQualities; // by logical position; empty until FindEmergencySentenceEnds
	CBorderPunctuationCache* BorderPunctuationCache = nullptr; // the next stage makes it when it needs one

	// --- Making one (GenericConstituentsGraph.cpp)

	// Empty. The current engine context must know the language.
	CGenericConstituentsGraph(const CSemanticDictionary& dictionary, const CLexicalStructure* lexicalStructure,
	                          const CGenericLexicalStructure& genericLexicalStructure, int begin, int end);
	CGenericConstituentsGraph(const CGenericConstituentsGraph&) = delete;
	CGenericConstituentsGraph& operator=(const CGenericConstituentsGraph&) = delete;

	// With models and constituents of its own, under the same ids.
	std::unique_ptr<CGenericConstituentsGraph> Copy() const;

	// --- Questions

	int ConstituentCount() const { return static_cast<int>(Constituents.size()); }
	CGenericConstituent& GetConstituent(int id) const { return *Constituents[id]; }
	int GetPositionCount() const { return LogCoords->GetPositionCount(); }
	std::array<const CModels*, 3> GetModelLists() const { return {&Models, &ExtraModels, &RequiredFillingModels}; }
	// False for a lone word that can have nothing left out beside it.
	bool NeedsFullAnalysis() const;
	// By their cores.
	bool HasConstituentEndingAtOrBefore(const CDynamicBitSet& ids, int position) const;
	bool HasConstituentBeginningAtOrAfter(const CDynamicBitSet& ids, int position) const;
	// Does it go on beyond the stretch?
	bool BeginsInCutWord(const CGenericConstituent& constituent) const;
	bool EndsInCutWord(const CGenericConstituent& constituent) const;
	// Replaces the list.
	void GetMatchedEllipsisTemplates(CArray<const CEllipsisTemplateItem*>& items) const;

	// --- Adding constituents

	// Lists the model, and a new constituent over it that is not initialised yet.
	CGenericConstituent& AddConstituent(CGenericModel& model);
	// A new one for the same brackets, closed at an earlier position.
	CGenericConstituent& GetTruncatedConstituent(const CGenericConstituent& constituent, int position);
	// Bridges every stretch that no live word covers, so that a path leads through the sentence.
	void AddEmergencyGaps();
	void AddEmergencyGap(int from, int to);

	// --- Initialisation

	// Makes positions, models and constituents, and queues the neighbours. Sentences are looked for from the start
	// position on; none: inside the stretch.
	void Initialize(CRoughAnalysisDispatcher& dispatcher, CRoughEllipsisProcessor& ellipsisProcessor,
	                std::optional<int> startPosition);
	// Sets every ParadigmRow. What brackets enclose is told by where they might, or later by their descendants.
	enum class TEnclosure { ByPosition, ByDescendants };
	void ComputeCapitalizationClasses(TEnclosure enclosure);
	// Marks the members of series of like words with commas.
	void MarkEnumerations();

	// --- Making models. The list is replaced; the graph's own lists stay as they are.

	// For arcs that can share a model, best first. Lexemes, if any are given, take the place of the arcs' own.
	void CreateModelsForArcs(std::span<const CGenericLexicalArc* const> arcs, std::span<const CLexeme* const> lexemes,
	                         CModels& models);
	// This one appends: the model of those classes, ascending, that the variants can mean in the paradigm, if any can.
	void CreateModelForBatch(std::span<CModelVariant> batch, std::span<const std::int32_t> classes,
	                         const CSyntParadigm& paradigm, CModels& models);
	// For a word that the items of ellipsis templates restore.
	void CreateEllipsisModels(std::span<const CLexeme* const> lexemes, const CGrammarValueSet& value,
	                          std::span<const CEllipsisTemplateItem* const> items, CModels& models);
	// For words of these classes that are not in the text, in the forms that meet one of the conditions.
	void CreateClassModels(std::span<const CSemanticClass* const> classes,
	                       const CGrammarValueExpressionList& conditions, CModels& models);
	// The one of a class that fits the value, cached; may be none.
	CGenericModel* GetClassModel(const CSemanticClass& lexicalClass, const CGrammarValueSet& value);

	// --- What models ask before they take something up

	// Has the sentence the words for one of the class's idioms, if it has any?
	bool CheckClassIdioms(const CSemanticClass& lexicalClass) const;
	// Has it those for the obligatory items below one, at any depth?
	bool CheckCollocationItems(const CCollocationItem& parent) const;
	// Has it a word with the grammar that the item wants? And for the items below one, up to an optional item?
	bool CheckCollocationItemValue(const CCollocationItem& item) const;
	bool CheckCollocationItemValues(const CCollocationItem& parent) const;
	// Has it a slot that the item may fill? And for every item of a template?
	bool CheckEllipsisItemSlots(const CEllipsisTemplateItem& item) const;
	bool CheckEllipsisItemListSlots(const CEllipsisTemplate& ellipsisTemplate) const;

	// --- Summaries of grammar values. Where a word is missing the answer is the null set.

	// Before there are models: every word may have any value.
	void SeedGrammarValueSummaries(std::span<const CGenericLexicalArc* const> sentenceCandidates,
	                               std::span<const CGenericLexicalArc* const> innerBrackets);
	// From the models as they are now.
	void RecollectGrammarValues();
	// The last step of that.
	void AddRequiredFillersToSummaries();
	// The same value over the universal category table.
	const CGrammarValueSet& GetUniversalValue(const CGrammarValueSet& value) const;
	const CGrammarValueSet& GetGrammarValueByClass(std::int32_t classNumber) const;
	const CGrammarValueSet& GetGrammarValueByClassChain(std::int32_t classNumber) const;
	// What a filler of the slot may have, if it must be of the class; that may be undefined.
	const CGrammarValueSet& GetSlotGrammarValue(std::uint16_t surfaceSlot, std::int32_t classNumber) const;
	// The same for the slot and the required class of an instance.
	const CGrammarValueSet& GetSlotFillerValue(const CSurfaceSlotInstance& slot) const;
	// Of the words that satisfy the slot's own expression.
	const CGrammarValueSet& GetGrammarValueByExpression(std::uint16_t surfaceSlot) const;
	// Adds the roots of the models' collocations to RuleNodeSet.
	void CollectRuleNodes(const CModels& models);
	// Tells all models which items of these collocations their classes may stand for.
	void IndexRuleNodes();

	// --- Slots and rules that can matter

	// Works out the sets of surface slots: from the active ones as they are, or from those that have been filled.
	enum class TActiveSlots { Keep, Collect };
	void CalculateSlotRuleSets(TActiveSlots activeSlots);
	// Fills RequiredFillingModels.
	void CreateRequiredFillingModels();
	// Narrows the candidates by punctuators or by the models, and finds their positions.
	void RestrictConjunctionRules();
	// Narrows them to those that have been accepted somewhere.
	void KeepConstituentConjunctionRules();
	// Drops the ExtraModels that fill no slot.
	void RemoveUnusedExtraModels();

	// --- Passes

	// Brings models, summaries and constituents back into agreement after the attachments.
	void Recompute();
	// Opens what the last pass refused for its quality.
	void PrepareRebuild();
	// Lets the constituent check its shared dependents on the left, after all its conjuncts on that side have.
	void VisitDescendantsPostOrder(int id, CDynamicBitSet& visited);
	// Lets all check those on the right.
	void VisitAllPostOrder();

	// --- Qualities

	// Gives the constituents NGrammsQuality and LexicalQuality.
	void Evaluate();
	// Fills SentenceBreakQualities.
	void FindEmergencySentenceEnds();
	// How well the child fills the parent's semantic slot, cached.
	CQuality GetSlotFillingQuality(const CSemanticSlot& slot, const CReadingSide& parent, const CReadingSide& child);
	// How well two readings go together as conjuncts, for the first and for the second, cached.
	std::pair<CQuality, CQuality> GetConjunctionQualities(int type, const CReadingSide& first,
	                                                      const CReadingSide& second);
};

#pragma once

#include "base/OrderedMap.h"
#include "syntax/links/NonTreeLinkModel.h"
#include "syntax/models/QualityQuestions.h"
#include "syntax/precise/PreciseChildSlot.h"
#include "syntax/precise/PreciseModel.h"
#include "syntax/punctuation/PunctuatorsRequest.h"
#include "syntax/rough/GenericConstituent.h"

class CBaseNonTreeLink;
class CBracketedConstruction;
class CCommunicativeForm;
class CIntermediateConstituent;
class CLogCoordSystem;
class CRequiredFillingRule;
class CRequiredFillingRuleVariant;
class CSlotFillingContext;
struct CConstituentTextInfo;

// A strict check refuses a constituent at the first failure. A tolerant one, for sentences that nothing else covers,
// notes or penalises the failure and goes on.
enum class TCheckMode : bool { Strict, Tolerant };
// Whether the debug log is told why a check failed.
enum class TCheckFailures : bool { Silent, Logged };
// What a filter did, the worst first. Where nothing passes, nothing is changed.
enum class TFilterResult { NonePassed, SomeDropped, AllPassed };

// Constituents, each once, in the order of their adding.
class CPreciseConstituentSet {
public:
	// False when it is there already.
	bool Add(CPreciseConstituent& constituent);
	bool Contains(const CPreciseConstituent& constituent) const { return members.contains(&constituent); }

	int size() const { return static_cast<int>(inOrder.size()); }
	bool empty() const { return inOrder.empty(); }
	auto begin() const { return inOrder.begin(); }
	auto end() const { return inOrder.end(); }

private:
	CArray<CPreciseConstituent*> inOrder;
	CHashSet<const CPreciseConstituent*> members;
};

// Something for each constituent; and for each identity, which a constituent shares with its copies.
template <class T>
using CPreciseConstituentMap = COrderedMap<const CPreciseConstituent*, T>;
template <class T>
using CIdentityMap = COrderedMap<TConstituentIdentity, T>;

using CPreciseConstituents = CArray<CPreciseConstituent*>;
using CNonTreeLinkSpan = std::span<const CBaseNonTreeLink* const>;

// Two neighbours in a tree that are coordinated.
struct CAdjacentChildrenLink {
	CPreciseConstituent* LeftChild;
	CPreciseConstituent* RightChild;
	CConjunctionLinkModel* Conjunction;
};

// A node of the precise graph: one stretch of the sentence under one precise model, with children in its slots.
//
// It stands for a whole family of trees, since each slot keeps a ranked list of fillers and each of these is such a
// family again. Its best tree takes the head of every list. A child may hang under many parents, so the graph is shared
// but has no cycles; all of it belongs to the heap of the sentence.
//
// Positions are logical ones (CLogCoordSystem) unless it says text. A "slot" is an index into Children, "child i" is
// the head filler of slot i, and a "pair" is named by its left slot. Sets of classes are sets of indexes into those of
// the generic model; sets of punctuators have a bit for each.
class CPreciseConstituent : public CManaged {
public:
	using CInstanceList = CArray<const CSurfaceSlotInstance*>;

	static constexpr int NoSlot = -1;
	// Of a constituent that is not overt: any minimum of begins, or maximum of ends, passes them over.
	static constexpr std::int16_t NoBegin = 32767;
	static constexpr std::int16_t NoEnd = -32768;

	// ---- What it is

	const CPreciseModel* PreciseModel;
	// Both are missing unless it is overt.
	CIntermediateConstituent* IntermediateConstituent = nullptr;
	const CGenericConstituent* GenericConstituent = nullptr;
	TConstituentIdentity OriginalConstituent; // copies keep it

	std::int16_t Begin = NoBegin;
	std::int16_t End = NoEnd;
	std::int16_t CoreBegin = NoBegin;
	std::int16_t CoreEnd = NoEnd;
	TParentSlotLocation ParentSlotLocation = TParentSlotLocation::Proform;
	bool IsBracketed = false;
	bool IsSentence = false;
	// It is at the top: no parent will score the punctuation at its outer boundaries.
	bool BracketFlag = false;

	// ---- What it may still be

	CGrammarValueSet GrammarValue; // once it has children, see SetGrammarValue
	CDynamicBitSet LexicalClasses;
	TOrderRuleMask SyntacticFormsMask = 0; // the order rules of the paradigm; 0 switches their statistics off
	// Only for a filler that a rule of required filling supplies.
	const CRequiredFillingRule* RequiredFillingRuleVariants = nullptr;
	// Indexes into the one of three lists that it has: the model's ellipsis items, the bracketed constructions of its
	// arc, or the variants of that rule.
	CDynamicBitSet PossibleItems;

	// The capitals that its place calls for, and what this says about those of its word.
	CTextCapitalizations ParentCapitalization;
	TSentencePosition CapitalizationClass = TSentencePosition::Plain;

	// What it wants before and behind it.
	CPunctuatorsRequest LeftPunctuators;
	CPunctuatorsRequest RightPunctuators;

	// ---- Children, in the order of the text

	CArray<CPreciseChildSlot> Children;
	// Ids of the elliptic and bracketed rough constituents that all its trees use. Copies don't get them.
	CDynamicBitSet UsedGenericConstituents;

	// ---- State

	bool IsAlive = true;               // every refusal clears it; see IsUsable
	bool IsSuccessfullyChecked = true; // its best tree is, through and through
	bool MatchesMarkup = true;
	// Failures of tolerant checks.
	bool HasInvalidPunctuation = false;
	bool HasAgreementFailure = false;
	bool IsInCollocation = false;
	bool IsRootOfCollocation = false;
	bool IsNGramBonusApplied = false;
	// PossibleStep and IsHeadFinal hold in all slots. Whoever changes fillers, conjunctions or values clears this.
	bool AreSlotVariantsPrepared = false;

	// ---- Qualities

	CProperQuality ProperQuality;
	CQuality BestSubtreeQuality = ImpossibleQuality;
	CQuality NextSubtreeQuality = ImpossibleQuality; // an upper estimate for the second best tree
	int NextVariantSlot = NoSlot;                    // where that one differs

	// What SplitBestAndNext answered.
	CPreciseConstituent* BestVariant = nullptr;
	CPreciseConstituent* NextVariant = nullptr;
	bool VariantsDiffer = false;

	// ==== Making and copying: PreciseConstituent.cpp

	// Overt, as yet without children.
	CPreciseConstituent(CIntermediateConstituent& intermediate, const CPreciseModel& model, int begin, int end,
	                    bool isTopLevel, TParentSlotLocation location);
	// The same before there is an intermediate graph; the punctuation of top-level brackets needs that.
	CPreciseConstituent(const CGenericConstituent& rough, const CPreciseModel& model, int begin, int end,
	                    bool isTopLevel, TParentSlotLocation location);
	CPreciseConstituent& operator=(const CPreciseConstituent&) = delete;
	// For a word that analysis supplies: a proform, or a required filler with some variants of its rule.
	static CPreciseConstituent* ConstructFromModel(const CPreciseModel& model,
	                                               const CRequiredFillingRule* rule = nullptr,
	                                               CDynamicBitSet variants = {});

	// Copies are alive and count as checked. These two have no children: one takes value and classes of another model,
	// the other one keeps one of the classes, for which its value may come out empty.
	static CPreciseConstituent* ConstructWithModel(const CPreciseConstituent& source, const CPreciseModel& model);
	static CPreciseConstituent* ConstructForLexicalClass(const CPreciseConstituent& source,
	                                                     const CSemanticClass& lexicalClass);
	// With the same children. Whoever would change a list of fillers needs one of its own.
	enum class TFillerLists : bool { Shared, Duplicated };
	static CPreciseConstituent* ConstructCopy(const CPreciseConstituent& source, TFillerLists lists);
	// A copy of the best tree, with one filler in every slot.
	CPreciseConstituent* CloneSubtree() const;
	// Gives a slot of another constituent a copy of this one's list.
	void DuplicateFillerVariants(CPreciseConstituent& target, int slot) const;
	// From now on it is no copy of anything.
	void RenewIdentity();

	// A new last slot in a group of its own. Nothing is checked.
	CPreciseChildSlot& AppendChildSlot(const CSurfaceSlotInstance& instance, CPreciseFillerLink& fillers);
	// Assigns it; what the slots knew about their variants may no longer hold.
	void SetGrammarValue(const CGrammarValueSet& value)
	{
		GrammarValue = value;
		AreSlotVariantsPrepared = false;
	}

	// ==== Simple questions

	// It has a place in the text, because rough analysis found it; a clause whose verb is left out has one too. All
	// others are supplied later: proforms and required fillers.
	bool IsOvert() const { return GenericConstituent != nullptr; }
	// Its own word is left out, and an ellipsis template stands for it.
	bool HasEllipsisItems() const { return GetGenericModel().HasEllipsisItems(); }
	// No word of the text is its core, for either reason.
	bool IsCoreless() const { return !IsOvert() || HasEllipsisItems(); }
	// Alive, and some template is left if it needs one.
	bool IsUsable() const { return IsAlive && !(HasEllipsisItems() && PossibleItems.IsEmpty()); }

	const CGenericModel& GetGenericModel() const { return *PreciseModel->GenericModel; }
	const CSemanticDictionary& GetDictionary() const { return PreciseModel->GetDictionary(); }
	CGenericConstituentsGraph& GetGenericGraph() const { return GetGenericModel().GetGraph(); }
	const CQualityCalculator& GetQualityCalculator() const { return GetGenericModel().GetQualityCalculator(); }
	// The positions that Begin and End count; only where it is overt.
	const CLogCoordSystem& GetLogCoords() const;
	// The first arc of its rough constituent; may be missing.
	const CGenericLexicalArc* GetCoreArc() const
	{
		return IsOvert() && GenericConstituent->HasCore() ? &GenericConstituent->GetFirstArc() : nullptr;
	}
	// That arc is there, and an ordinary or a grammatical word.
	bool HasPlainCoreArc() const;
	// Those of that arc, which PossibleItems counts; empty unless it is bracketed.
	std::span<const CBracketedConstruction* const> GetBracketedConstructions() const;
	// It must have one.
	const CSemanticClass& GetFirstLexicalClass() const;
	// The variant of its rule of required filling that an index of PossibleItems names.
	const CRequiredFillingRuleVariant& GetRequiredFillingVariant(int index) const;
	// Whether a child may lend it its class, through a transit slot.
	bool CanTransferClass() const { return !GetGenericModel().Family->SlotEntryValues.empty(); }
	// That of its rough constituent, or "SubstitutedProform".
	CUnicodeString GetDebugName() const;

	// A pronoun that has been given the classes of its controller is still rated as the word that stands in the text.
	bool UsesOriginalModel() const { return IsOvert() && PreciseModel->OriginalModel != nullptr; }
	const CPreciseModel& GetEffectiveModel() const
	{
		return UsesOriginalModel() ? *PreciseModel->OriginalModel : *PreciseModel;
	}
	const CDynamicBitSet& GetEffectiveClasses() const
	{
		return UsesOriginalModel() ? PreciseModel->OriginalModel->LexicalClasses : LexicalClasses;
	}

	// As the quality calculator and the rough graph want to be told about it.
	CVariantSet GetVariants() const { return {GetGenericModel(), LexicalClasses, CapitalizationClass}; }
	CVariantSet GetEffectiveVariants() const
	{
		return {*GetEffectiveModel().GenericModel, GetEffectiveClasses(), CapitalizationClass};
	}
	CReadingSide GetReading() const { return {GetGenericModel(), LexicalClasses, CapitalizationClass}; }
	CReadingSide GetEffectiveReading() const
	{
		return {*GetEffectiveModel().GenericModel, GetEffectiveClasses(), CapitalizationClass};
	}
	COrderTemplateSet GetOrderTemplates() const { return {*GetGenericModel().Paradigm, SyntacticFormsMask}; }
	COrderedWord GetOrderedWord() const { return {ParentSlotLocation, HasEllipsisItems()}; }
	CPlacedConstituent GetPlace() const { return {Begin, End, CoreBegin, CoreEnd, HasEllipsisItems()}; }
	CSlotLink DescribeLink(std::uint16_t surfaceSlot, const CPreciseConstituent& child) const;

	int ChildCount() const { return static_cast<int>(Children.size()); }
	CPreciseConstituent& GetChild(int slot) const { return Children[slot].Child(); }
	bool ChildStartsBeforeCore(int slot) const { return GetChild(slot).Begin < CoreBegin; }
	bool ChildEndsAfterCore(int slot) const { return GetChild(slot).End > CoreEnd; }
	// Brackets have edges inside too.
	bool HasAtLeftEdge(const CPreciseConstituent& child) const
	{
		return child.Begin == Begin || (IsBracketed && child.Begin == CoreBegin);
	}
	bool HasAtRightEdge(const CPreciseConstituent& child) const
	{
		return child.End == End || (IsBracketed && child.End == CoreEnd);
	}
	// Which of the slot's two lists of punctuators holds.
	CSurfaceSlot::TSide GetChildSide(int slot) const
	{
		return ChildStartsBeforeCore(slot) ? CSurfaceSlot::TSide::Left : CSurfaceSlot::TSide::Right;
	}
	std::span<const CSlotPunctuators> GetSlotPunctuators(int slot) const
	{
		return Children[slot].GetSlot().GetPunctuators(GetChildSide(slot));
	}
	// Whether two slots are conjuncts of one coordination; the second need not exist.
	bool AreInOneConjunctionGroup(int slot, int other) const
	{
		return other >= 0 && other < ChildCount() &&
		       Children[slot].ConjunctionGroup == Children[other].ConjunctionGroup;
	}

	// ==== Ranking and filtering fillers: PreciseConstituentFillers.cpp

	// Best first, equal ones as they were; only the best few stay.
	void SortFillerVariants(int slot);
	// Keeps the fillers for which passes(link) is true; it is asked once about each, in their order.
	template <class TTest>
	TFilterResult FilterSlotFillers(int slot, TTest passes);
	// Evaluates every link, and keeps the possible ones.
	TFilterResult FilterSlotFillersByLinkEvaluation(int slot);
	// The same for links that have their semantic slots. False when none is possible.
	bool RefilterSlotFillersBySemanticLinks(int slot);
	// Keep the children that may have a grammeme; one of some grammemes, if any are given.
	TFilterResult FilterSlotFillersByGrammeme(int slot, TGrammeme grammeme);
	TFilterResult FilterSlotFillersByGrammemes(int slot, std::span<const TGrammeme> grammemes);
	// Keeps the children that allow all these punctuators on their two sides.
	TFilterResult FilterSlotFillersByPunctuators(int slot, std::uint32_t left, std::uint32_t right);
	// Keeps the children that pass FilterSyntacticGraph and still agree with this constituent.
	TFilterResult FilterSlotFillersForSyntacticGraph(int slot, CPreciseConstituentMap<bool>& memo, int debugId);

	// Rates how well each filler goes with the conjuncts beside it. True when a link changed: sort them then.
	bool UpdateConjunctionComponents(int slot);
	// The same for the conjuncts of one surface slot from this one on, also by their semantic slots; sorts their
	// fillers and answers the slot behind them.
	int EvaluateConjunctionGroup(int slot);
	// What the best fillers of a pair gain, or lose, when they are rated as conjuncts.
	CQuality CalculatePairGain(int pair) const;

	// ==== Evaluating links to children: PreciseConstituentLinks.cpp

	// Rates a link whose semantic slot is still open, by the best one. False when it is impossible.
	bool EvaluateChildLink(CSlotFillingContext& context, int slot, CPreciseFillerLink& link) const;
	// Rates a link that has its semantic slot; the list is room to work in. False when it is impossible.
	bool EvaluateSemanticLink(int slot, CPreciseFillerLink& link, CArray<CFillerCondition>& restrictions) const;
	// Sets the components of meaning by the best of some semantic slots. False when none is possible.
	enum class TMarkupUse : bool { Ignored, Checked };
	bool ChooseSemanticSlot(CLinkQuality& quality, const CDynamicBitSet& parentClasses,
	                        const CPreciseConstituent& child, const CDynamicBitSet& childClasses, TMarkupUse markup,
	                        const CSurfaceSlotInstance& instance,
	                        std::span<const CSemanticSlot* const> semanticSlots) const;
	// Whether the markup of the text has a say in the link to this child.
	TMarkupUse GetMarkupUse(const CPreciseConstituent& child) const;
	// 0, or the penalty for a child that agrees in a rare way or not at all.
	CQuality CalculateAgreementQuality(const CSurfaceSlotInstance& instance, const CPreciseConstituent& child) const;
	// Whether the child may have the grammemes that say if it stands at the edges of this constituent.
	bool CheckEdgeGrammemes(const CPreciseConstituent& child) const;
	// Whether one of the effective classes is among those of a model, or among the effective ones of another.
	bool SharesLexicalClassWith(const CGenericModel& model, const CDynamicBitSet& classes) const;
	bool SharesLexicalClassWith(const CPreciseConstituent& other) const
	{
		return SharesLexicalClassWith(*other.GetEffectiveModel().GenericModel, other.GetEffectiveClasses());
	}
	// False for a child that doesn't do so in a slot of reduplication.
	bool IsRepeatedIfNeeded(const CSurfaceSlotInstance& instance, const CPreciseConstituent& child) const
	{
		return !instance.GetSlot().IsReduplication() || SharesLexicalClassWith(child);
	}
	// On the child: what the slot that it fills says about the order of its own children.
	CQuality CalculateSlotToLinearOrderQuality(const CSurfaceSlotInstance& instance) const;
	// Adds the quality of the surface slot and its statistics to all links of a slot.
	void UpdateSlotQualities(int slot);
	// Rates anew the agreement of those fillers that may have become worse.
	void UpdateAgreementComponents(int slot);

	// ==== Statistics, and qualities of meaning: PreciseConstituentQualities.cpp, PreciseConstituentMeaning.cpp

	// How common the sequence of its children is.
	CQuality CalculateSurfaceTreeStatisticsQuality() const;
	// How common the distances of its children are; defined in PreciseConstituent.cpp.
	CQuality CalculateChildPairsQuality() const;
	// Sets the components of these two.
	void UpdateStatisticsComponents();
	// On the child: how well it fits a semantic slot of a class, without which it fails; and how often it fills it.
	CQuality CalculateSemanticSlotQuality(const CSemanticClass& parent, const CSemanticSlot* semanticSlot) const;
	CQuality CalculateSemanticStatisticsQuality(const CSemanticClass& parent, const CSemanticSlot& semanticSlot) const;
	// On the child: how well it meets one of the conditions, by itself or by the words that it is the core for.
	CQuality CalculateSemanticRestrictionQuality(std::span<const CFillerCondition> restrictions,
	                                             TUnfilledCore core) const;
	// Replaces the list by the classes that its children pass on to it, each once. False if it can't take any.
	struct CTransferredClass {
		const CSemanticClass* Class;
		TUnfilledCore Core; // whether that one may in turn be the shell of another
	};
	using CTransferredClasses = CShortArray<CTransferredClass, 4>;
	bool CollectRestrictionClasses(CTransferredClasses& classes) const;

	// ==== Adding children that agree: PreciseConstituentAgreement.cpp. Where the answer is false nothing has changed.

	// Appends a slot with the candidates that agree, and narrows the value to them.
	bool CalculateAgreementGrammarValue(const CSurfaceSlotInstance& instance,
	                                    std::span<CPreciseConstituent* const> candidates, TCheckMode mode);
	// The same for a single child.
	bool CheckChildAgreement(const CSurfaceSlotInstance& instance, CPreciseConstituent& child, TCheckMode mode);
	// The same with a link for each of the semantic slots, if there are any, that takes a candidate.
	bool AddSlotWithSemanticSlots(const CSurfaceSlotInstance& instance,
	                              std::span<const CSemanticSlot* const> semanticSlots,
	                              std::span<CPreciseConstituent* const> candidates, TCheckMode mode);

	// ==== Grammar values

	// Narrows the value, and the possible items, by ellipsis templates and by rules of required filling.
	bool FilterGrammarValueByRequiredFillers();
	// The union over all fillers.
	CGrammarValueSet GetSlotFillersGrammarValue(int slot) const;

	// ==== Coordination

	// Sorts the slots by position, finds which are coordinated and how, and narrows fillers and values to that.
	bool ProcessCoordinations(TCheckMode mode);
	// How a chain of fillers of one slot is found: by the conjunctions that are set, or by those that might be.
	enum class TConjunctChain : bool { Possible, FollowConjunction };
	// Whether two neighbours touch, in slots and as words that rough analysis would coordinate.
	bool MayBeConjuncts(int pair) const;
	// Whether two neighbours can stand there only as conjuncts.
	bool IsCoordinationObligatory(int pair, TConjunctChain chain) const;
	// The punctuators between two neighbours that need no conjunction to explain them.
	std::uint32_t GetJunctionExplainedPunctuators(int pair, TConjunctChain chain) const;
	// Whether it is coordinated, and only by rules that join like with like. The pair may be negative.
	bool AreAllConjunctionRulesMarked(int pair) const;

	// Appends the ways to join a pair. The values are those of the chain's slots, from its start on.
	void CollectConjunctionLinkModels(int pair, int chainStart, std::span<const CGrammarValueSet> chainValues,
	                                  CConjunctionLinkModels& models) const;
	// These set, or drop, the conjunctions of a pair, and join or part the groups. The single model may be missing.
	void SetConjunctionWithNext(int pair, CConjunctionLinkModels models);
	void SetSingleConjunctionWithNext(int pair, CConjunctionLinkModel* model);
	// Whether a rule still fits the values, the slots and the punctuation of a pair.
	bool CheckConjunctionRule(const CConjunctionLinkModel& model, int pair,
	                          TCheckFailures failures = TCheckFailures::Silent) const;
	// Takes over the conjunctions that still fit from the constituent that it was rebuilt from, or from itself.
	enum class TConjunctValues : bool { Kept, Narrowed };
	bool FilterConjunctionModels(const CPreciseConstituent& source, TConjunctValues values,
	                             TCheckFailures failures = TCheckFailures::Silent);
	// Narrows the two children of a pair, wherever else they hang, to what its conjunctions allow.
	bool ApplyConjunctsAgreement(int pair);
	// Sets the component of its own quality, from the best conjunction of each pair.
	void UpdateConjunctionQuality();

	// ==== The main check: PreciseConstituentCheck.cpp

	// Checks slots, punctuation, order, links and ellipsis; narrows by them and computes all qualities.
	bool CheckAndEvaluate(TCheckMode mode, TCheckFailures failures = TCheckFailures::Silent);
	// Whether its slots may all be filled side by side.
	bool CheckMultipleFilling(TCheckFailures failures = TCheckFailures::Silent) const;
	// The best of the order rules that are left, for this word in its place; 0 without any.
	CQuality CalculateBestSyntFormQuality() const;

	// ==== Changes after the main check: PreciseConstituentUpdates.cpp

	// Rates anew all that depends on classes and semantic slots.
	bool Reevaluate(TCheckMode mode);
	// Check and rate the order again: after conjunctions have changed, and with the links outside the tree.
	bool RecheckLinearOrder();
	bool ApplyLinearOrderConstraint(CNonTreeLinkSpan links);
	// Rates anew all that depends on conjunctions.
	void UpdateChildLinkQualities();
	// How likely its word has the best of its classes; and sets the components for that.
	CLexicalVariantQuality CalculateLexicalVariantQuality() const;
	void UpdateLexicalVariantQuality();
	// Sets ParentCapitalization and what follows from it.
	void SetCapitalization(CTextCapitalizations capitalization);
	// Takes another model of the same generic one and narrows to it: its own value and classes, or the given ones.
	void ReplaceModel(const CPreciseModel& model);
	void ReplaceModelWithValues(const CPreciseModel& model, const CGrammarValueSet& value,
	                            const CDynamicBitSet& classes);
	// Narrows classes and value. False, and nothing changes, when nothing would be left.
	bool RestrictLexicalClasses(const CDynamicBitSet& classes);
	// UpdateAgreementComponents for all slots.
	void RecalculateAgreementQualities();

	// ==== Its own qualities and its possible items: PreciseConstituentQualities.cpp, PreciseConstituentItems.cpp

	// Adds what the word, its punctuation and the arrangement of its children are worth.
	void EvaluateOwnQualities();
	// Where syntax has failed, what its word says by its neighbours counts more. Only the first call adds anything.
	void AddCoreBonus();
	// What the semantic slots of its children cost: by the forms that they need, and by the required ones that lack.
	CQuality CalculateSlotFormsQuality() const;
	CQuality CalculateMissingRequiredSlotsQuality() const;
	// These set PossibleItems to distinct members of its own list.
	void SetPossibleEllipsisItems(std::span<const CEllipsisTemplateItem* const> items);
	void SetPossibleRequiredFillingRuleVariants(std::span<const CRequiredFillingRuleVariant* const> variants);
	void SetPossibleBracketedConstructions(const CStateSet& constructionNumbers);
	// Take back the bonuses for collocations, here and in the best tree. True when there were any.
	bool RemoveCollocationQuality();
	bool RemoveCollocationQualityRecursively();

	// ==== Drawing trees, best first: PreciseConstituentState.cpp, PreciseConstituentNextTree.cpp

	// Works out the qualities of the best and the next tree, and whether the best is checked, from the children's.
	void UpdateChildrenState();
	// The same for the whole best tree, children first.
	void UpdateStateRecursively();
	// Drops fillers whose semantic slots go with none in another slot, after one slot or any (NoSlot) has changed.
	// False, and nothing changes, when a slot would lose all. Shared lists of the other slots are copied, not changed.
	bool FilterConflictingSemanticSlots(TFillerLists lists, int changedSlot, bool& isHeadChanged);
	// Two copies that divide its trees between them, or none; made once.
	struct CSplit {
		CPreciseConstituent* Best = nullptr;
		CPreciseConstituent* Next = nullptr;
		bool Differ = false; // the best tree of Best is not that of this constituent
	};
	CSplit SplitBestAndNext();

	// ==== Splitting and merging by meaning: PreciseConstituentSplitting.cpp, PreciseConstituentClassSelection.cpp.
	// The parts are appended to a list. A constituent that is not among them afterwards may have an empty slot.

	// Parts in each of which all fillers of these slots have the same first class.
	void SplitByFillerClassRecord(std::span<const int> slots, CPreciseConstituents& parts);
	// Whether the fillers of a slot would pass on different classes to this constituent; and parts in which they don't.
	bool NeedsSemanticSlotSplit(int slot) const;
	void SplitOffTransferSemanticSlots(int slot, CPreciseConstituents& parts);
	// Parts whose fillers, from a slot on, need the same forms. How long the list was at first bounds their number.
	void SplitBySlotForm(int firstSlot, int startCount, CPreciseConstituents& parts);
	// Takes in the fillers, classes and value of another constituent with the same slots, or of itself.
	void MergeFrom(CPreciseConstituent& other, CQuality margin, const CIdentityMap<CPreciseConstituent*>& replacements);
	// Takes in a list, which may be its own. Of links with the same child and semantic slot the best stays.
	void MergeFillerVariants(int slot, CPreciseFillerLink& fillers);
	// Gives the constituents of a single tree the chosen classes, and rates their links among those of their proforms.
	bool ApplyLexicalClassSelection(const CIdentityMap<const CSemanticClass*>& chosen,
	                                const CIdentityMap<CArray<const CSemanticClass*>>& contexts, TCheckMode mode);
	// Rates the links of a slot against other classes that stand for its filler.
	void UpdateNonTreeLinkQualities(int slot, std::span<const CSemanticClass* const> context);
	// Drops the fillers that lead to constituents which are not usable, and re-evaluates what has changed.
	TFilterResult FilterForSemanticGraph(CPreciseConstituentMap<TFilterResult>& memo);

	// ==== Could it take one more child? PreciseConstituentSlots.cpp. Lists are emptied first.

	// The model's instances of a surface slot, or of several in their order, that go with the filled slots.
	void GetCompatibleSlotVariantsOf(std::uint16_t surfaceSlot, CInstanceList& instances) const;
	void GetCompatibleSlotVariants(std::span<const std::uint16_t> surfaceSlots, CInstanceList& instances) const;
	// The model's instances whose surface slots no child fills.
	void GetUnfilledSlotInstances(CInstanceList& instances) const;
	// The instances, and the numbers, of the filled slots, each once.
	void GetDistinctSurfaceSlots(CInstanceList& instances) const;
	void GetDistinctSlotNumbers(CArray<std::uint16_t>& surfaceSlots) const;
	// Whether a filler with this value and one of these classes would be accepted.
	bool CanAcceptFiller(const CSurfaceSlotInstance& instance, const CGrammarValueSet& value,
	                     const CGenericModel& model, const CDynamicBitSet& classes) const;
	// The same by classes alone. Those that only stand in for the filler's need not repeat the parent's, and never do
	// for a slot that wants a particular word.
	enum class TFillerClasses : bool { Own, Substituted };
	bool CheckSlotFillerClasses(const CSurfaceSlotInstance& instance, TFillerClasses whose, const CGenericModel& model,
	                            const CDynamicBitSet& classes) const;
	// Keeps the classes of a filler that some semantic slot takes. False when none is left.
	bool CheckSlotFillerRestrictions(const CSurfaceSlotInstance& instance, const CPreciseModel& filler,
	                                 CDynamicBitSet& classes) const;

	// ==== Its best tree: PreciseConstituentWalks.cpp

	// Makes each constituent of it the only one for its identity.
	void RegisterSubtreeByOriginal(CIdentityMap<CPreciseConstituent*>& map);
	// Appends its coordinated pairs, those of a slot before those inside its child. Defined with the coordination.
	void CollectLinksBetweenAdjacentChildren(CArray<CAdjacentChildrenLink>& links) const;
	// Whether no constituent and no link goes against the markup of the text.
	bool MatchesMarkupRecursively() const;
	// Whether some child fails what its diathesis asks for.
	bool HasDiathesisRestrictionFailure() const;
	// Over all its constituents, and over all its links.
	CQuality SumProperQualityComponent(TProperComponent component) const;
	CQuality SumLinkQualityComponent(TLinkComponent component) const;
	// The same in every run and for every build of a dictionary: of shape and positions, and of what is asked for.
	enum class THashed { Class, SurfaceSlot, SemanticSlot };
	std::uint32_t CalculateHash(CEnumSet<THashed> hashed) const;

	// Nothing needs to be deleted; these give memory back early. They are for one who knows that nobody shares …
	void ClearFillerVariants(); // its lists; it is left without slots
	void DeleteSubtree();       // anything of a tree that CloneSubtree made

	// ==== Its text: PreciseConstituentText.cpp

	// Where its best tree begins and ends in the text; -1 unless it is overt.
	int GetTextBegin() const;
	int GetTextEnd() const;
	// The narrowest that any of its trees is. A map remembers the answers for one side.
	int GetVariantsTextBegin(CPreciseConstituentMap<int>& memo) const;
	int GetVariantsTextEnd(CPreciseConstituentMap<int>& memo) const;
	// Fills in what it knows of its word.
	void GetTextInfo(CConstituentTextInfo& info) const;
	// Whether one of its classes has the semanteme "ProperName".
	bool HasProperNameClass() const;
	// Replaces the list by the order rules that are left.
	void GetCommunicativeForms(CArray<const CCommunicativeForm*>& forms) const;
	// Narrows a value to the capitals of its word in such a place. Defined with the checks of brackets.
	bool IsGrammarValueAdmissible(CTextCapitalizations capitalization, CGrammarValueSet& value) const;

	// ==== Failures, for the debug log of the engine context; see also PreciseConstituentLog.h

	// A link to the constituent, under the name of the reason.
	void LogFailureLink(TCheckFailures failures, std::u16string_view reason) const;
	// The reason, the constituent, and the child that failed if there is one.
	void LogFailure(TCheckFailures failures, std::u16string_view reason, int slot = NoSlot) const;

private:
	explicit CPreciseConstituent(const CPreciseModel& model);
	// Without the children.
	CPreciseConstituent(const CPreciseConstituent& source);

	void initPossibleItems();
};

inline CQuality CPreciseFillerLink::GetRankingKey() const { return Child->BestSubtreeQuality + LinkQuality.Total(); }

template <class TTest>
TFilterResult CPreciseConstituent::FilterSlotFillers(int slot, TTest passes)
{
	CPreciseFillerLink*& head = Children[slot].FillerVariants;
	CPreciseFillerLink* kept = head;
	while (kept != nullptr && !passes(*kept))
		kept = kept->Next;
	if (kept == nullptr)
		return TFilterResult::NonePassed;

	bool isAnyDropped = std::exchange(head, kept) != kept;
	while (CPreciseFillerLink* const next = kept->Next) {
		if (passes(*next)) {
			kept = next;
		} else {
			kept->Next = next->Next;
			isAnyDropped = true;
		}
	}
	if (!isAnyDropped)
		return TFilterResult::AllPassed;
	AreSlotVariantsPrepared = false;
	return TFilterResult::SomeDropped;
}

// A precise constituent as the parent of a child that the text doesn't have, for the quality calculator.
class CPreciseSlotOwner final : public ISlotOwner {
public:
	explicit CPreciseSlotOwner(const CPreciseConstituent& parent) : parent(parent) {}

	CVariantSet GetVariants() const override { return parent.GetVariants(); }
	COrderTemplateSet GetOrderTemplates() const override { return parent.GetOrderTemplates(); }
	COrderedWord GetOrderedWord() const override { return parent.GetOrderedWord(); }
	void CollectFillerRestrictions(const CSurfaceSlotInstance& slot,
	                               CArray<const CSemanticSlot*>& restrictions) const override;
	void CollectDiathesisRestrictions(const CSurfaceSlotInstance& slot, std::uint16_t semanticSlot,
	                                  CArray<CRestrictionPair>& restrictions) const override;

private:
	const CPreciseConstituent& parent;
};

// ==== Required fillers. No filler, or one without a rule, asks for nothing.

// A child that analysis supplies for a slot, and what the link to it is worth.
struct CRequiredFillingEntry {
	CPreciseConstituent* Constituent = nullptr;
	const CSurfaceSlotInstance* ParentSlot = nullptr;
	CPreciseConstituent* Parent = nullptr;
	CQuality LinkQuality;
};

// Whether one of the filler's possible variants allows the value of a parent.
bool HasMatchingRequiredFillingRule(const CPreciseConstituent* filler, const CGrammarValueSet& parent);
// Narrows the value of a parent to what they allow. False, and nothing changes, when none allows any.
bool UniteRequiredFillingGrammarValues(const CPreciseConstituent* filler, CGrammarValueSet& parent);

// ==== Walks: PreciseConstituentWalks.cpp. Those over a family pass by what their set holds already.

// Adds the constituents of the best tree, parents first.
void CollectHeadTree(CPreciseConstituent& root, CPreciseConstituentSet& found);
// Adds those of the whole family, children first.
void CollectPreciseConstituentsRecursively(CPreciseConstituent& root, CPreciseConstituentSet& found);
// Adds those of the whole family, parents first, and its links, each once.
void CollectConstituentsAndLinks(CPreciseConstituent& root, CPreciseConstituentSet& constituents,
                                 CHashSet<CPreciseFillerLink*>& links);
// Adds every constituent of the families as one more value of its identity.
void RegisterAllByOriginal(std::span<CPreciseConstituent* const> roots, CIdentityMap<CPreciseConstituent*>& map);
// Appends every constituent of the family to the group of its identity, if there is one.
void CollectWithOriginals(CPreciseConstituent& root, CIdentityMap<CPreciseConstituents>& groups,
                          CPreciseConstituentSet& visited);
// The constituent of the best tree whose word begins at a position inside the root; may be missing.
const CPreciseConstituent* FindCoreConstituentAt(const CPreciseConstituent& root, int position);

// Give back the memory of whole families, of which nobody else may hold a part. Copies made by splitting stay.
void DeletePreciseConstituentTrees(std::span<CPreciseConstituent* const> roots);
void DeletePreciseConstituentTree(CPreciseConstituent& root);

// ==== Passes over a family that change it, each constituent once; the filters are in PreciseGraphFilters.cpp

// Rates conjuncts, by classes or also by semantic slots; sorts all fillers and updates all states.
enum class TConjunctRating : bool { ByClasses, BySemanticSlots };
void PrepareFillerVariantsRecursively(CPreciseConstituent& root, CPreciseConstituentSet& visited,
                                      TConjunctRating rating);
// Rates anew how words and links agree with an aligned text.
void RecalculateParallelAnalysisQualities(CPreciseConstituent& root, CPreciseConstituentSet& visited);
// Drops the fillers that lead to constituents which are not usable, and checks the others again. False when no tree is
// left. Failures of the rough constituent with this id, which may be NoConstituent, are logged.
bool FilterSyntacticGraph(CPreciseConstituent& root, CPreciseConstituentMap<bool>& memo, int debugId);
// Raises each constituent to the quality of the best tree through it, given that of the best tree through the root.
void MapConstituentsToQualityLoss(const CPreciseConstituent& root, CQuality quality,
                                  CPreciseConstituentMap<CQuality>& qualities);
// A copy of the family with new identities, without the fillers that lose more than their parent's margin, 0 or less.
CPreciseConstituent* CopySubtreeWithinMargin(const CPreciseConstituent& root,
                                             const CPreciseConstituentMap<CQuality>& margins,
                                             CPreciseConstituentMap<CPreciseConstituent*>& copies);

// Whether it is "#UnknownWord".
bool IsUnknownWordClass(const CLexeme& lexeme);

#pragma once

#include "semantics/structure/SemanticStructure.h"
#include "sembra/NormalFormSynthesizerException.h"
#include "services/phrases/NormalFormTimers.h"
#include "services/phrases/StructureForSynthesisImpl.h"
#include "synthesis/words/WordFormSynthesizer.h"

class CCollocation;
class CSurfaceSlotInstance;
class CConjunctionRule;

// Turns the phrase that a host describes into a tree that can be written down: its words with their models, slots,
// links, grammar values and order.
//
// A transformer serves one request, on a heap of its own. Each stage begins with what the one before left in Target.
// Where a stage fails it reports so (FallBack), and the next one goes on with the tree as it is, unless the host wants
// no such result.
class CNormalFormSynthesizerStructureTransformer {
public:
	using TErrorCode = SembraEngine::CNormalFormSynthesizerException::TErrorCode;
	enum class TEmergency : bool { Refused, Allowed };

	// What a node of the tree was made from. Nodes that the synthesis adds have none.
	struct CSourceConstituent {
		const CConstituentForSynthesisImpl* Client;
		CGrammarValueSet GrammarValue; // as the host gave it
	};
	using CSourceConstituentMap = COrderedMap<const CConstituent*, CSourceConstituent>;
	using CClientConstituentMap = CHashMap<const CConstituentForSynthesisImpl*, CConstituent*>;

	// All must outlive the transformer. The host's phrase needs a root.
	CNormalFormSynthesizerStructureTransformer(const CStructureForSynthesisImpl& structure,
	                                           const CGrammarValueConvertor& convertor, CNormalFormTimers& timers,
	                                           TEmergency emergency);
	CNormalFormSynthesizerStructureTransformer(const CNormalFormSynthesizerStructureTransformer&) = delete;
	CNormalFormSynthesizerStructureTransformer& operator=(const CNormalFormSynthesizerStructureTransformer&) = delete;

	void Transform();
	// After a failure: the request goes on with the tree as it is, or ends here.
	void FallBack(std::u16string_view message, TErrorCode code);

	// ==== The result

	CSemanticStructure Target;
	CConstituentSet HiddenConstituents; // not to be written
	CLemmaVariants GivenWordLemmas;     // how words of the host are inflected
	bool EmergencyUsed = false;

	// ==== The first stages: from the host's phrase to a tree whose words have models and slots

	CSourceConstituentMap SourceConstituentMap;
	CClientConstituentMap ClientConstituentMap;

	void ExportSourceData();
	void CreateSynthesisModels();

	// ==== The others. Each answers whether all went well.

	bool CreateNonTreeLinks();
	bool FilterControlledCategory();
	bool SelectConjunctionModels();
	bool NormalizeStructure();

private:
	const CStructureForSynthesisImpl& Structure;
	const CGrammarValueConvertor& Convertor;
	const CSemanticDictionary& Dictionary;
	CXmlLog& Log;
	const bool DebugEnabled;
	CNormalFormTimers& Timers;
	const TEmergency emergency;

	// ---- Frame of the stages

	// Its node in the log and its timer, as long as it lives. A stage may have only one of them.
	class CStage {
	public:
		CStage(CNormalFormSynthesizerStructureTransformer& transformer, std::u16string_view name,
		       std::optional<TNormalFormTimer> timer = {});

	private:
		const CNormalFormTimerScope timer;
		const CXmlLogNodeScope node;
	};
	void dump(std::u16string_view title) const;
	void reportProblem(std::u16string_view message) const;

	// ---- The host's phrase as a tree: PhraseExport.cpp

	using CClient = CConstituentForSynthesisImpl;
	using CClientLink = CConstituentForSynthesisLinkImpl; // none for the root
	using CSourceRange = CConstituent::CSourceRange;

	CConstituent& ExportConstituent(const CClient& client, const CClientLink* link, CSourceRange& rangeAbove);
	void addConjunctionLink(CConstituent& head, CConstituent& conjunct, TObjectId ruleId);
	int findLeftBracketPosition(const CConstituent& head, const CConjunctionRule& rule) const;
	CConstituent& CreateConstituent(const CClient& client, const CClientLink* link) const;
	const CSyntParadigm& selectParadigm(const CClient& client, const CClientLink* link, const CConstituent& node) const;
	CGrammarValueSet createGrammarValue(const CClient& client, const CSyntParadigm& paradigm) const;
	CSourceRange ComputeSourceRange(const CClientLink* link, CSourceRange subtree) const;
	CPtr<CConstituentTextInfo> CreateTextInfo(const CClient& client, const CConstituent& node,
	                                          CSourceRange range) const;
	void guessLemma(const CGrammarValueSet& value, CConstituentTextInfo& info) const;
	void AnalyseGivenWords(const CConstituent& node);

	// ---- Models: PhraseModels.cpp

	void removeLostConstituents();
	void CreateModels(CConstituent& node);
	std::unique_ptr<CSynthesisModel> createModelOfTranslations(CConstituent& node) const;
	enum class TForced : bool { No, Yes };
	std::unique_ptr<CSynthesisModel> CreateModelForParadigm(const CConstituent& node, const CSyntParadigm& paradigm,
	                                                        TForced forced) const;
	void selectRoleGrammemes(const CConstituent& node, CGrammarValueSet& value) const;

	// ---- A root that can be what the host wants: PhraseRoot.cpp. Each answers whether there is one.

	// What may take the place of the root's word. Without a lexeme several will do.
	struct CForcedParadigm {
		const CSyntParadigm* Paradigm;
		const CLexeme* Lexeme;
		const CCollocation* Rule; // the expression that the lexeme needs around it, if any
	};
	bool forceRootGrammeme();
	bool hasGrammeme(const CConstituent& root, const CGrammarValueSet& wanted) const;
	std::unique_ptr<CSynthesisModel> createRootModel(const CSemanticClass& lexicalClass,
	                                                 const CSyntParadigm& paradigm) const;
	std::optional<CForcedParadigm> ForceRootParadigm(const CSemanticClass& lexicalClass,
	                                                 const CGrammarValueSet& wanted) const;
	bool ForceRootParadigmByClassFamily(const CGrammarValueSet& wanted);
	bool ForceRootParadigmByClassRules(const CGrammarValueSet& wanted);
	bool CheckPhraseRule(const CCollocation& rule);
	bool applyPhraseRules(std::initializer_list<const CCollocation*> rules);
	void resetSizeAndStatus();
	bool reselectRootClass(std::span<const TSemanteme> unwanted);

	// ---- Slots: PhraseSlots.cpp

	void AssignSlots(CConstituent& node);
	bool FilterChildSlot(CConstituent& parent, int index, CSynthesisModel& model) const;
	void NarrowSlotAlternatives(CArray<const CSurfaceSlotInstance*>& candidates, const CConstituent& parent,
	                            const CConstituent& child) const;

	// ---- Conjunctions and agreement: PhraseNormalization.cpp

	const CConjunctionRule* FindBestConjunctionRule(const CSemanticStructureConjunctionLink& link) const;

	// Whether the places of one word come as close to one form as they can.
	enum class TPlacesOfWord { Independent, Alike };
	bool FilterStructure(TPlacesOfWord places);
	bool filterUnfilledSlots();
	bool FilterUnfilledSlotsAndAgreement(CConstituent& node);
	bool selectRootGrammemes();
	void copyCategories();
	void copyCategory(CConstituent& node, const CGrammarValueSet& source, TGrammarCategory category);
	void settleForm(CConstituent& node, const CGrammarValueSet& source);
	void applySynthesisRules();
	bool ApplyDefaultFillers(CConstituent& node);
	bool SelectBestForms();

	// ---- Order: PhraseOrder.cpp

	bool IsSubtreeOutsideMap(const CConstituent& node) const;
	void AddTermTranslations(CConstituent& node) const;
	void attachTranslation(CConstituent& node, std::unique_ptr<CTranslation> translation) const;
	void SynthesizeLinearOrder(CConstituent& node);
	void SoftFilterMorphologyGrammemes(CConstituent& node) const;
};

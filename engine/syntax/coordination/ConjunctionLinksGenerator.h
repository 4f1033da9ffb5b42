#pragma once

#include "foundation/GraphGenerator.h"
#include "syntax/word_order/OrderChecker.h"

class CConstituent;
struct CNonTreeLinkTemplate;
struct CQualityParameters;
struct CSemanticStructureConjunctionLink;

using CConjunctionTemplates = CShortArray<CNonTreeLinkTemplate*, 2>;

// A translation should have a double conjunction where the source has one, and only there.
CQuality RateChangeOfConjunctionKind(const CSemanticStructureConjunctionLink& source, const CConjunctionRule& rule,
                                     const CQualityParameters& parameters);

// What the choice of conjunctions needs to know from synthesis.
class IConjunctSynthesis {
public:
	// Narrows a value to what the model of a conjunct can have, which stays as it is. False when no form is left.
	virtual bool RestrictByModel(const CConstituent& conjunct, CGrammarValueSet& value) const = 0;
	// Appends the links of the children that two conjuncts share under a rule. False when they can't be joined by it.
	virtual bool GetConjunctPairTemplates(CConstituent& left, CConstituent& right, const CConjunctionLinkModel& model,
	                                      CConjunctionTemplates& templates) = 0;

protected:
	~IConjunctSynthesis() = default;
};

// Offers the ways to give each link of one chain of conjuncts its rule, best first, each with the grammar values that
// the conjuncts then have. Link k joins conjuncts k and k + 1. It serves analysis and synthesis, and is initialised
// once.
//
// The candidates for the links are the arcs of a graph. A node is a conjunct together with the kinds of chain that the
// link before it leaves open, so a path keeps to one kind without carrying values along. Only neighbours are tested to
// make the graph; a path is checked as a whole when it is drawn.
class CConjunctionLinksGenerator {
public:
	struct CConjunct {
		CConjunctionLinkModel LinkToNext; // without a rule where there is none
		CConjunctionTemplates Templates;  // of that link, in synthesis
		CGrammarValueSet GrammarValue;
	};
	using CVariant = CArray<CConjunct>;

	// A tolerant one also offers rules under which the chain as a whole doesn't agree, with values that ignore them.
	explicit CConjunctionLinksGenerator(TCheckMode agreement) : agreement(agreement) {}

	// The conjuncts are children of a constituent, up to and including the last; the candidates are in their slots.
	void InitializeForAnalysis(const CPreciseConstituent& parent, int first, int last);
	// All rules of the dictionary that mean what a link does are candidates, and so is leaving the two apart.
	void InitializeForSynthesis(std::span<CConstituent* const> conjuncts,
	                            std::span<const CSemanticStructureConjunctionLink> links,
	                            IConjunctSynthesis& synthesis);

	bool HasNextPath() const { return paths && paths->HasNextPath(); }
	// Impossible without one.
	CQuality GetNextPathQuality() const { return paths ? paths->GetNextPathQuality() : ImpossibleQuality; }
	// False also for a path that fails its checks, after which there may be more to try.
	bool GetNextVariant(CVariant& variant);

private:
	using CValues = CArray<CGrammarValueSet>;
	using CModels = std::span<CConjunctionLinkModel>;
	enum class TPurpose { Analysis, Synthesis };

	struct CConjunctionLinkVertex : CManaged {
		CConjunctionLinkModel Model;
		CQuality Quality;
		CConjunctionTemplates Templates;
		int Begin = 0;
		int End = 0;
		int Number = 0;

		CConjunctionLinkVertex(const CConjunctionLinkModel& model, CQuality quality) : Model(model), Quality(quality) {}
	};
	// A node of the graph; see GetCoordinationMask.
	struct CJunction {
		std::uint64_t Mask;
		int Position;
	};
	using CJunctions = CShortArray<CJunction, 4>;
	static constexpr std::uint64_t AnyCoordination = ~std::uint64_t{0};

	const TCheckMode agreement;
	TPurpose purpose = TPurpose::Analysis;

	CShortArray<const CSurfaceSlotInstance*, 8> slots; // in synthesis one may be missing
	CValues values;
	CGrammarValueSet parentValue;
	CGrammarValueSet unitedValue;

	// Only for a chain that stands on one side of its parent's core.
	std::optional<COrderChecker> orderChecker;
	CShortArray<std::uint16_t, 8> orderItems;

	CGLD<CConjunctionLinkVertex> graph{0};
	int vertexCount = 0;
	// The nodes before and behind the link whose candidates are being added.
	CJunctions junctionsBefore;
	CJunctions junctionsBehind;
	std::optional<CGraphGenerator<CConjunctionLinkVertex>> paths; // none if some link has no candidate

	int linkCount() const { return slots.size() - 1; }
	bool fitToSlot(int conjunct, CGrammarValueSet& value, CGrammarValueSet& parent) const;

	// Making the graph: ConjunctionLinksGenerator.cpp
	bool InitializeElementRoles();
	void prepareOrderCheck(const CPreciseConstituent& parent, int first, int last);
	template <class TBuildLevel>
	void buildGraph(const CSemanticDictionary& dictionary, TBuildLevel buildLevel);
	bool CheckLinkPair(int link, const CConjunctionRule& rule) const;
	void BuildAnalysisLevel(int link, const CConjunctionLinkModels& models);
	void BuildSynthesisLevel(int link, CConstituent& left, CConstituent& right,
	                         const CSemanticStructureConjunctionLink& source, IConjunctSynthesis& synthesis);
	void AddVertex(int link, const CConjunctionLinkVertex& vertex, const CGrammarValueSet& left,
	               const CGrammarValueSet& right);
	void addVertexWithoutRule(int link, const CConjunctionLinkVertex& vertex);
	void addArc(int link, const CConjunctionLinkVertex& vertex, int begin, std::uint64_t rightMask);
	void PrepareGraph();

	// Checking a path: ConjunctionLinksGeneratorChecks.cpp
	bool AssignLeftBrackets(CModels models) const;
	bool FindLeftBrackets(CModels models) const;
	bool CheckMultipleFilling(CModels models) const;
	bool CheckChainAgreement(CModels models, CValues& narrowed);
	bool narrowOnce(CModels models, CValues& narrowed, CGrammarValueSet& parent) const;
	bool checkOrder(CValues narrowed, const CGrammarValueSet& parent);
};

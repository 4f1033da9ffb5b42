#pragma once

#include "base/OrderedMap.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "semantics/structure/Constituent.h"

class CQualityCalculator;

// The paired punctuation of the target text: a node with children inside itself is written in some construction of the
// dictionary, such as a quotation or a sentence, whose automaton says what may stand in it.
//
// What is best for a node depends on nothing but the construction around it, so it is worked out once for each.
class CBracketedConstructionSynthesizer {
public:
	using CConstructions = CArray<const CBracketedConstruction*>;
	// Null for a node that is written without brackets.
	using CChoices = COrderedMap<const CConstituent*, const CBracketedConstruction*>;

	// Those whose lexeme the model of a constituent allows.
	static void GetCandidateConstructions(const CConstituent& node, CConstructions& constructions);

	// Whether a constituent may be written in a construction if some node inside has its children in this order:
	// 0, or FailureQuality. The lists have the indexes of those that stand left and right of the node's own word.
	static CQuality CheckChildOrder(const CConstituent& constituent, const CBracketedConstruction& construction,
	                                const CConstituent& node, std::span<const int> left, std::span<const int> right);

	// A phrase, unlike a sentence, needs no construction around it.
	enum class TText { Sentence, Phrase };
	CBracketedConstructionSynthesizer(const CQualityCalculator& calculator, TText text)
		: calculator(calculator), text(text)
	{
	}
	// Chooses for all nodes of a tree, and answers what the choices are worth.
	CQuality Synthesize(const CConstituent& root, CChoices& choices);

private:
	// Where a node stands: inside which other one, and what that is written in. Both are missing at the top, the
	// construction also for brackets that aren't written.
	struct CPlace {
		const CConstituent* Container = nullptr;
		const CBracketedConstruction* Enclosing = nullptr;
	};
	struct CChoice {
		CQuality Quality = ImpossibleQuality;
		const CBracketedConstruction* Construction = nullptr;
	};
	struct CKey {
		const CConstituent* Node;
		const CBracketedConstruction* Enclosing;

		bool operator==(const CKey&) const = default;
	};
	struct CKeyHash {
		std::size_t operator()(const CKey& key) const
		{
			return std::hash<const void*>()(key.Node) * 31 + std::hash<const void*>()(key.Enclosing);
		}
	};

	const CQualityCalculator& calculator;
	const TText text;
	CHashMap<CKey, CChoice, CKeyHash> known;

	CQuality SynthesizeSubtree(const CConstituent& node, const CPlace& place);
	const CChoice& ChooseConstruction(const CConstituent& node, const CPlace& place);
	CQuality rateConstruction(const CConstituent& node, const CBracketedConstruction* construction,
	                          const CPlace& place) const;
	CQuality CalculateBracketTextPenalty(const CBracketedConstruction& construction, const CConstituent& node) const;
	void collectChoices(const CConstituent& node, const CBracketedConstruction* enclosing, CChoices& choices) const;
};

#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

// A condition on grammar values, such as (nominative or accusative) and not plural, compiled into a stream of words.
//
// It speaks of one choice of values, while a set allows many. So there are two questions, whether some choice may
// satisfy it and whether some choice may violate it, and both may be true. They are answered atom by atom: two
// conditions on one category may be satisfied by different values.
class CGrammarValueExpression : public CDictionaryRecord {
public:
	// Whether some allowed values satisfy the expression. No expression is always satisfied.
	static bool IsSatisfied(const CGrammarValueExpression* expression, const CGrammarValueSet& set)
	{
		return expression == nullptr || expression->root.EvaluateTest(set);
	}
	// Narrows the set to the values that satisfy the expression. A set for which the answer is false may be narrowed
	// in part.
	static bool Filter(const CGrammarValueExpression* expression, CGrammarValueSet& set)
	{
		return expression == nullptr || expression->root.EvaluateFilter(set);
	}

	// Whether some allowed values violate the expression.
	bool EvaluateNegatedTest(const CGrammarValueSet& set) const { return root.EvaluateNegatedTest(set); }
	// Narrows the set to the values that violate the expression.
	bool EvaluateNegatedFilter(CGrammarValueSet& set) const { return root.EvaluateNegatedFilter(set); }
	// Filters, and sets the flag when that had to unite different readings. A set for which no alternative of the
	// expression fits is left as it was.
	bool EvaluateFilterWithFlag(CGrammarValueSet& set, bool& isAmbiguous) const
	{
		return root.EvaluateFilterWithFlag(set, isAmbiguous);
	}

	// Whether a single choice fits, with any value in every other category.
	bool AllowsGrammeme(TGrammeme grammeme) const { return root.AllowsGrammeme(grammeme); }
	bool AllowsUndefinedValue(TGrammarCategory category) const { return root.AllowsUndefinedValue(category); }
	// Whether another expression, if there is one, admits some value that this one does.
	bool IsCompatibleWith(const CGrammarValueExpression* other) const { return root.IsCompatibleWith(other); }

	CUnicodeString ToText() const;

	// One element of the stream: a condition on one category, or a group of elements.
	class CElement : public CDictionaryRecord {
	public:
		enum class TKind { Grammeme, NegatedGrammeme, ValueList, AllOf, AnyOf, Shared, True, False };

		TKind GetKind() const { return static_cast<TKind>(word & 7); }
		TGrammeme GetGrammeme() const { return static_cast<TGrammeme>(operand()); }
		// Of a value list; its bits are a mask of values as grammar value sets take it.
		TGrammarCategory GetCategory() const { return static_cast<TGrammarCategory>(operand()); }
		const std::uint32_t* GetValueBits() const { return reinterpret_cast<const std::uint32_t*>(this + 2); }

		bool EvaluateTest(const CGrammarValueSet& set) const;
		bool EvaluateNegatedTest(const CGrammarValueSet& set) const;
		bool EvaluateFilter(CGrammarValueSet& set) const;
		bool EvaluateNegatedFilter(CGrammarValueSet& set) const;
		bool EvaluateFilterWithFlag(CGrammarValueSet& set, bool& isAmbiguous) const;
		bool AllowsGrammeme(TGrammeme grammeme) const;
		bool AllowsUndefinedValue(TGrammarCategory category) const;
		bool IsCompatibleWith(const CGrammarValueExpression* other) const;
		enum class TParentheses { None, AroundList };
		void AppendText(CUnicodeString& text, TParentheses parentheses) const;

	private:
		std::int32_t word; // the kind in its low bits, the operand above

		std::int32_t operand() const { return word >> 3; }
		const CElement& next() const;
		const CElement& sharedElement() const { return *ResolveReference<CElement>(this, operand()); }

		class CMembers;
		CMembers members() const; // of a group

		template <bool isNegated>
		TKind kindWhen() const;
		// With the bits of the set's table.
		using CGrammemeBits = CGrammarValueSet::CGrammemeBits;
		template <bool isNegated>
		bool test(const CGrammarValueSet& set, CGrammemeBits bits) const;
		template <bool isNegated>
		bool testGroup(const CGrammarValueSet& set, CGrammemeBits bits) const;
		template <bool isNegated>
		bool filter(CGrammarValueSet& set, CGrammemeBits bits) const;
		template <bool isNegated>
		bool filterByGroup(CGrammarValueSet& set, CGrammemeBits bits) const;
		bool filterByAnyWithFlag(CGrammarValueSet& set, bool& isAmbiguous) const;
		void appendValueList(CUnicodeString& text) const;
	};
	const CElement& GetRoot() const { return root; }

private:
	// Names machine code that does the same work; it is never run.
	std::int32_t nativeRoutines;
	CElement root;
};
static_assert(sizeof(CGrammarValueExpression) == 8);

// The text as an attribute; nothing for no expression.
void WriteGrammarValueExpression(CXmlLog& log, const CGrammarValueExpression* expression, std::u16string_view name);

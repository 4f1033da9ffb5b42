#pragma once

#include "base/DynamicBitSet.h"
#include "syntax/models/LexicalVariantQuality.h"

class CGenericModel;
class CSemanticClass;

// The lexical variants of a word are the classes that it may mean.
struct CLexicalVariant {
	const CSemanticClass* Class;
	CQuality Quality;
};
using CLexicalVariantList = CShortArray<CLexicalVariant, 12>;

// Where a word stands in the text.
struct CWordSpan {
	static constexpr int Unknown = -1;

	int Begin = Unknown;
	int End = Unknown;

	bool operator==(const CWordSpan&) const = default;
};

// What one side of a link may mean. It only points to what it is made from, so it is made where it is passed:
//     calculator.CalculateParallelClassBonus({*model, LexicalClasses, ParadigmRow})
class CVariantSet {
public:
	CVariantSet() = default; // empty
	// Some classes of a model, by their indexes.
	CVariantSet(const CGenericModel& model, const CDynamicBitSet& classes, TSentencePosition position)
		: model(&model), classes(&classes), position(position)
	{
	}
	// For words without a model.
	explicit CVariantSet(const CSemanticClass& single) : single(&single) {}
	explicit CVariantSet(std::span<const CLexicalVariant> listed) : listed(listed) {}

	bool IsEmpty() const { return model != nullptr ? classes->IsEmpty() : single == nullptr && listed.empty(); }
	// In the order of the model, each with its total quality.
	CLexicalVariantList Collect() const;
	// Unknown for a word without a model or without text.
	CWordSpan GetSpan() const;

private:
	const CGenericModel* model = nullptr;
	const CDynamicBitSet* classes = nullptr;
	TSentencePosition position = TSentencePosition::Plain;
	const CSemanticClass* single = nullptr;
	std::span<const CLexicalVariant> listed;
};

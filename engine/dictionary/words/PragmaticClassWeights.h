#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/SemanticDictionary.h"

class CXmlLog;

// How much a text is about each pragmatic class of a dictionary.
class CPragmaticClassWeights {
public:
	int Count() const { return static_cast<int>(weights.size()); }
	double operator[](int pragmaticClass) const { return weights[pragmaticClass]; }
	double& operator[](int pragmaticClass) { return weights[pragmaticClass]; }
	auto begin() const { return weights.begin(); }
	auto end() const { return weights.end(); }
	auto begin() { return weights.begin(); }
	auto end() { return weights.end(); }

	void Assign(const CPragmaticClassWeights& other);
	void AddScaled(const CPragmaticClassWeights& other, double factor);
	// Makes the sum of all weights 1. Does nothing, and says so, when it is below the threshold.
	bool Normalize(double threshold);

	// Archives name the classes by their persistent identifiers; those that the dictionary lacks are dropped.
	void Serialize(CArchive& archive, const CSemanticDictionary& dictionary);
	void WriteToXmlLog(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view nodeName) const;

	static CUnicodeString ToText(double weight); // with three significant digits

private:
	friend void ResetPragmaticClassWeights(CPragmaticClassWeights& weights, const CSemanticDictionary& dictionary);

	CArray<double> weights;
};

// One weight of 0 for each class of the dictionary.
void ResetPragmaticClassWeights(CPragmaticClassWeights& weights, const CSemanticDictionary& dictionary);

// Selected pragmatic classes of a dictionary. Only the most specific ones are members; what stands above a member
// counts as selected too.
class CPragmaticClassSet {
public:
	CPragmaticClassSet() = default;
	explicit CPragmaticClassSet(const CSemanticDictionary& dictionary) : dictionary(&dictionary) {}

	const CSemanticDictionary* Dictionary() const { return dictionary; }

	bool Contains(std::uint16_t pragmaticClass) const;
	void Add(std::uint16_t pragmaticClass);
	void AddAll(std::span<const std::uint16_t> pragmaticClasses);
	void GetMembers(CArray<std::uint16_t>& found) const; // ascending

	void WriteToXmlLog(CXmlLog& log, std::u16string_view title) const;

private:
	const CSemanticDictionary* dictionary = nullptr;
	CDynamicBitSet members;
};

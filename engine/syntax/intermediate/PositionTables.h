#pragma once

#include "foundation/PositionQualities.h"

class CGenericConstituent;
class CQualityCalculator;
struct CLogCoordPosition;

// What mini constituents and intermediate ones keep for each logical position that they may reach.

// A value for every position of a stretch, by the position itself.
template <class T>
class CPositionTable {
public:
	// Both ends included.
	void Assign(int first, int last, const T& value = T())
	{
		values.assign(last - first + 1, value);
		firstPosition = first;
	}
	void Clear() { values.clear(); }

	bool Covers(int position) const
	{
		return position >= firstPosition && position - firstPosition < std::ssize(values);
	}
	T& operator[](int position) { return values[position - firstPosition]; }
	const T& operator[](int position) const { return values[position - firstPosition]; }

private:
	CArray<T> values;
	int firstPosition = 0;
};

// For each position and each group of punctuators there (CLogCoordPosition::Groups): how well the children between it
// and the core, or the core itself, account for the group. The sides are kept apart, since both begin at one position
// where the core is omitted or is a pair of brackets.
class CPathPunctuation {
public:
	// Over all that the constituent may cover; nothing is accounted for but what its core does.
	void Initialize(const CGenericConstituent& constituent);
	void Clear() { entries.Clear(); }

	CPositionQualities& Left(int position) { return entries[position]; }
	const CPositionQualities& Left(int position) const { return entries[position]; }
	CPositionQualities& Right(int position) { return entries[position + 1]; }
	const CPositionQualities& Right(int position) const { return entries[position + 1]; }

private:
	CPositionTable<CPositionQualities> entries;
};

// These set the groups that the core accounts for at its begin, and at its end, to the best quality.
void AddCoreBeginPunctuation(const CGenericConstituent& constituent, CPositionQualities& qualities);
void AddCoreEndPunctuation(const CGenericConstituent& constituent, CPositionQualities& qualities);
// What it costs to take a group for something that counts for nothing; impossible where it can't be.
CQuality RateIgnorablePunctuators(const CQualityCalculator& calculator, const CLogCoordPosition& gap, int group);

#pragma once

#include "modules/text/PlacedArray.h"

namespace Text {

// A value for each character of a text, kept as runs of equal ones. TValue() means none.
template <class TValue>
class CTextRuns {
public:
	struct CRun {
		int Begin;
		int End;
		const TValue& Value;
	};

	// The run that holds the character. Its neighbours have other values.
	CRun GetRun(int place) const
	{
		const int next = runs.FindBehind(place);
		return {next > 0 ? runs.GetPlace(next - 1) : 0,
		        next < runs.Count() ? runs.GetPlace(next) : runs.GetTextLength(),
		        next > 0 ? runs[next - 1].Value : none};
	}
	const TValue& Get(int place) const { return GetRun(place).Value; }
	int GetTextLength() const { return runs.GetTextLength(); }
	bool HasValues() const { return runs.Count() > 0; }

	// Another change of the text can come without another allocation: it begins two runs at most.
	void MakeRoom() { runs.MakeRoom(2); }
	void Set(int begin, int end, TValue value) { Replace(begin, end, end - begin, std::move(value)); }
	// New text takes the place of old text and has this value.
	void Replace(int begin, int end, int newLength, TValue value)
	{
		const int growth = newLength - (end - begin);
		const int newTextLength = runs.GetTextLength() + growth;
		const int first = runs.FindFrom(begin), behind = runs.FindBehind(end);
		const TValue& before = first > 0 ? runs[first - 1].Value : none;
		const TValue after = behind > 0 ? runs[behind - 1].Value : none;

		CStart starts[2];
		int count = 0;
		const bool isNew = newLength > 0 && !(value == before);
		const TValue& last = newLength > 0 ? value : before;
		const bool isAfterNew = begin + newLength < newTextLength && !(after == last);
		if (isAfterNew)
			starts[1] = {begin + newLength, after};
		if (isNew)
			starts[0] = {begin, std::move(value)};
		count = isNew + isAfterNew;
		runs.Replace(first, behind, std::span(starts + !isNew, count), growth);
	}
	// What all characters between two places have; none when they differ.
	TValue GetCommon(int begin, int end) const
	{
		const CRun run = GetRun(begin);
		return end <= run.End ? run.Value : none;
	}

private:
	struct CStart {
		int Place = 0;
		TValue Value = {};
	};

	CPlacedArray<CStart> runs;
	static inline const TValue none = {};
};

} // namespace Text

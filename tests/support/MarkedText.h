#pragma once

#include "lexical/graph/LexicalStructure.h"

// Texts with signs where stretches of them begin and end: {sentences} and <other phrases>. Texts under test have none
// of these signs themselves.
inline std::u16string RemoveMarks(std::u16string_view marked)
{
	std::u16string text(marked);
	std::erase_if(text, [](char16_t character) {
		return std::u16string_view(u"{}<>").find(character) != std::u16string_view::npos;
	});
	return text;
}

struct CMarkedRange {
	int Begin;
	int End;
	std::u16string_view Marks; // both
};

// Ranges that are given earlier are marked around others of the same place, and longer ones around shorter ones.
inline std::string MarkText(const CLexicalStructure& structure, std::vector<CMarkedRange> ranges)
{
	std::ranges::stable_sort(ranges, std::ranges::greater(),
	                         [](const CMarkedRange& range) { return range.End - range.Begin; });
	std::u16string text;
	for (int position = structure.GetBegin(); position <= structure.GetEnd(); ++position) {
		for (auto range = ranges.rbegin(); range != ranges.rend(); ++range) {
			if (range->End == position)
				text += range->Marks[1];
		}
		for (const CMarkedRange& range : ranges) {
			if (range.Begin == position)
				text += range.Marks[0];
		}
		if (position < structure.GetEnd())
			text += structure.GetText(position, position + 1);
	}
	return Utf8Str(text);
}

// The sentences and phrases that were found.
inline std::string MarkPhrases(const CLexicalStructure& structure)
{
	std::vector<CMarkedRange> phrases;
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->IsOverlay())
				phrases.push_back({segment->Begin, segment->End, segment->IsMainSentence ? u"{}" : u"<>"});
		}
	}
	std::ranges::stable_partition(phrases, [](const CMarkedRange& phrase) { return phrase.Marks == u"{}"; });
	return MarkText(structure, std::move(phrases));
}

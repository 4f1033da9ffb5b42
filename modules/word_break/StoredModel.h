#pragma once

#include "base/Archive.h"
#include "modules/word_break/WordBreak.h"

#include <cmath>

// How models are stored; the modules and whoever writes models share it.
//
// A model answers a few questions, each with a table of weights: those of the features that hold are added up, and the
// sum is the natural logarithm of the odds. A feature that the table lacks weighs nothing.
//
// Features of a word:
//     Always
//     Text:東京  First:東  Last:京   its characters
//     Before:は  After:に            the character beside it; nothing behind the colon at an end of the text
//     Script:Kanji                   that of its first character (Scripts.h)
//     HasKanji:Yes  Case:Genitive    whatever its arc was given; in the word-break model only
// Features of the gap between two characters, for "ab|cd":
//     Always
//     Pair:bc  Left:b  Right:c  LeftPair:ab  RightPair:cd
//     Scripts:Kanji+Hiragana         those of b and c
namespace WordBreakNN {

// The word-break model has one table: is this arc a word?
inline constexpr int WordBreakTableCount = 1;
// The border model has one for each part of speech, and these. A word is what the table with the highest sum says.
enum TBorderTable { BT_NoPartOfSpeech = POS_Count, BT_InnerGap, BT_Count };

using CFeatureWeights = CStringMap<float>;

// The name is that of the module. Any map of names to numbers is a table; a sorted one gives the same bytes each time.
template <class TTables>
void StoreModel(CBaseFile& file, std::u16string_view name, const TTables& tables)
{
	CArchive archive(file, TArchiveDirection::Storing);
	archive.WriteString(name);
	archive.SerializeVersion(0);
	archive.WriteSmallValue(static_cast<std::int32_t>(std::size(tables)));
	for (const auto& table : tables) {
		archive.WriteSmallValue(static_cast<std::int32_t>(table.size()));
		for (const auto& [feature, weight] : table) {
			archive.WriteString(feature);
			archive.WriteValue<float>(weight);
		}
	}
	archive.Close();
}

inline CArray<CFeatureWeights> LoadModel(CBaseFile& file, std::u16string_view name, int tableCount)
{
	CArchive archive(file, TArchiveDirection::Loading);
	archive.Check(archive.ReadString() == name);
	archive.SerializeVersion(0);
	archive.Check(archive.ReadSmallValue() == tableCount);
	CArray<CFeatureWeights> tables(tableCount);
	for (CFeatureWeights& table : tables) {
		for (int count = archive.ReadCount(1 + sizeof(float)); count > 0; --count) {
			CUnicodeString feature = archive.ReadString();
			const auto weight = archive.ReadValue<float>();
			archive.Check(std::isfinite(weight) && table.emplace(std::move(feature), weight).second);
		}
	}
	archive.Check(archive.GetPosition() == file.GetLength());
	return tables;
}

} // namespace WordBreakNN

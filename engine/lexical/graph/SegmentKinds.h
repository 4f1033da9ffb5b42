#pragma once

#include "base/EnumSet.h"
#include "sembra/LexicalWordType.h"

#include <string_view>

// What a lexical segment is to the engine. Ranges of the values have a meaning: see the tests below.
enum class TLexicalSegmentKind : std::int32_t {
	Word = 1,
	Number = 2,
	RigidForm = 3,
	Emergency = 4,
	Acronym = 5,
	PersonalName = 6,
	GeographicalName = 7,
	StreetName = 8,
	CompanyName = 9,
	Initials = 10,
	Enumeration = 11,
	Footnote = 12,
	Expression = 13,
	Space = 16,
	Paragraph = 17,
	LineBreak = 18,
	Punctuator = 19,
	BracketedPhrase = 22,
	UnbracketedProperName = 23,
	FormatedText = 24,
};

// The name of the enumerator, for debug output; empty when no kind has the value.
std::u16string_view GetSegmentKindName(TLexicalSegmentKind kind);
// The same for what hosts see; an unknown value is an internal error.
std::u16string_view GetWordTypeName(SembraEngine::TLexicalWordType type);

constexpr bool IsWordLikeKind(TLexicalSegmentKind kind) { return static_cast<int>(kind) <= 14; }

constexpr bool IsSeparatorKind(TLexicalSegmentKind kind)
{
	return static_cast<int>(kind) >= 15 && static_cast<int>(kind) <= 20;
}

// Overlays lie over a stretch that other segments cover.
constexpr bool IsOverlayKind(TLexicalSegmentKind kind)
{
	return static_cast<int>(kind) >= 21 && static_cast<int>(kind) <= 25;
}

using CLexicalSegmentKindSet = CEnumSet<TLexicalSegmentKind>;

constexpr CLexicalSegmentKindSet SelectSegmentKinds(bool (*isMember)(TLexicalSegmentKind))
{
	CLexicalSegmentKindSet kinds;
	for (int value = 0; value < 32; ++value) {
		if (isMember(static_cast<TLexicalSegmentKind>(value)))
			kinds.Add(static_cast<TLexicalSegmentKind>(value));
	}
	return kinds;
}
inline constexpr CLexicalSegmentKindSet AllSegmentKinds = CLexicalSegmentKindSet::FromBits(~0u);
// Words and all that stands for one, names and acronyms too.
inline constexpr CLexicalSegmentKindSet AnyWordSegmentKinds = SelectSegmentKinds(IsWordLikeKind);
inline constexpr CLexicalSegmentKindSet OverlaySegmentKinds = SelectSegmentKinds(IsOverlayKind);

inline constexpr CLexicalSegmentKindSet WordLikeSegmentKinds = {
	TLexicalSegmentKind::Word,       TLexicalSegmentKind::Number,   TLexicalSegmentKind::RigidForm,
	TLexicalSegmentKind::Emergency,  TLexicalSegmentKind::Initials, TLexicalSegmentKind::Enumeration,
	TLexicalSegmentKind::Expression,
};
// Words that the dictionary may have.
inline constexpr CLexicalSegmentKindSet DictionaryWordSegmentKinds = {
	TLexicalSegmentKind::Word,
	TLexicalSegmentKind::RigidForm,
};
inline constexpr CLexicalSegmentKindSet SpaceSegmentKinds = {TLexicalSegmentKind::Space};
inline constexpr CLexicalSegmentKindSet SpaceAndLineBreakSegmentKinds = {
	TLexicalSegmentKind::Space,
	TLexicalSegmentKind::LineBreak,
};
inline constexpr CLexicalSegmentKindSet SpacingSegmentKinds =
	SpaceAndLineBreakSegmentKinds | CLexicalSegmentKindSet{TLexicalSegmentKind::Paragraph};
inline constexpr CLexicalSegmentKindSet SpacingAndPunctuatorSegmentKinds =
	SpacingSegmentKinds | CLexicalSegmentKindSet{TLexicalSegmentKind::Punctuator};

using CLexicalWordTypeSet = CEnumSet<SembraEngine::TLexicalWordType>;

inline constexpr CLexicalWordTypeSet NormalSegmentTypes = {
	SembraEngine::LWT_Normal,  SembraEngine::LWT_Number,  SembraEngine::LWT_Special,
	SembraEngine::LWT_Unknown, SembraEngine::LWT_Grammar,
};
// Words that the dictionary may know.
inline constexpr CLexicalWordTypeSet DictionaryWordTypes = {SembraEngine::LWT_Normal, SembraEngine::LWT_Grammar};
inline constexpr CLexicalWordTypeSet SpacingSegmentTypes = {
	SembraEngine::LWT_Space,
	SembraEngine::LWT_LineBreak,
	SembraEngine::LWT_Paragraph,
};
inline constexpr CLexicalWordTypeSet PunctuatorSegmentTypes =
	SpacingSegmentTypes | CLexicalWordTypeSet{SembraEngine::LWT_Punctuator};
inline constexpr CLexicalWordTypeSet AllSegmentTypesMask =
	CLexicalWordTypeSet::FromBits((1u << SembraEngine::LWT_Count) - 1);

#pragma once

#include <string_view>
#include <utility>

// Styles of speech. What belongs to one is used when the options allow it.
enum class TGenre { Neutral, Dictionary, Bureaucratic, Informal };

// As options and debug logs name them.
inline constexpr std::pair<TGenre, std::u16string_view> GenreNames[] = {
	{TGenre::Neutral, u"Neutral"},
	{TGenre::Dictionary, u"Dictionary"},
	{TGenre::Bureaucratic, u"Bureaucratic"},
	{TGenre::Informal, u"Informal"},
};

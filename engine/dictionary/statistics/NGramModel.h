#pragma once

#include "dictionary/file/Reference.h"
#include "foundation/FixedPoint.h"

// How likely tokens follow each other. A token is a small number; -1 is one that nobody has counted.
class CNGramModel : public CDictionaryRecord {
public:
	static constexpr std::int32_t UnknownToken = -1;

	int GetOrder() const { return order; }

	// What is known of a token behind the ones before it: the qualities of all sequences that end there, from the
	// token alone to as many tokens as the order says.
	CQuality AccumulateNGramQuality(std::span<const std::int32_t> tokens, int last) const;

	// The same token by token, from the last one backwards, for sequences that end alike.
	struct CMatch {
		CQuality Quality = {};       // of what has been read
		const void* Level = nullptr; // where the token before it is looked up; none when that can't matter any more
		int InnerLevelCount = 0;     // from there on
	};
	CMatch GetEmptyMatch() const;
	static CMatch ExtendMatch(const CMatch& match, std::int32_t token);

private:
	std::int32_t order;
	std::int32_t firstLevel;
};
static_assert(sizeof(CNGramModel) == 8);

// Rates sequences of one length, one after another. What neighbours have in common at their ends is looked up once.
class CNGramRater {
public:
	// Without a model everything has the quality 0.
	CNGramRater(const CNGramModel* model, int length) : tokens(length, NoToken), matches(length + 1)
	{
		if (model != nullptr)
			matches[0] = model->GetEmptyMatch();
	}

	CQuality Rate(std::span<const std::int32_t> sequence)
	{
		int place = static_cast<int>(tokens.size()) - 1;
		while (place >= 0 && tokens[place] == sequence[place])
			--place;
		for (; place >= 0; --place) {
			tokens[place] = sequence[place];
			const std::size_t readCount = tokens.size() - 1 - place;
			matches[readCount + 1] = CNGramModel::ExtendMatch(matches[readCount], tokens[place]);
		}
		return matches.back().Quality;
	}

private:
	static constexpr std::int32_t NoToken = INT32_MIN;

	CArray<std::int32_t> tokens;         // of the sequence before
	CArray<CNGramModel::CMatch> matches; // by the number of its last tokens
};

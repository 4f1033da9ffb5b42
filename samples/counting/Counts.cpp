/*
 * Writes two tallies of a text: which words or kinds follow two others, and which words are
 * outweighed by rivals that share their spelling. Rows are counted from the collected places only
 * when they are written, since what is frequent depends on the whole text. Rival counts grow with
 * each Add, and Write picks out the words whose share is smaller than that of a rival part of
 * speech.
 */
#include "Counts.h"

#include "Names.h"

static void writeTimes(std::ostream& output, const CTimes& times)
{
	for (const auto& [name, count] : times)
		output << ' ' << name << ' ' << count;
	output << '\n';
}

// --- Rows

void CRowCounts::Write(std::ostream& output) const
{
	CRows rows = countRows();
	shortenRareRows(rows);
	for (const auto& [before, following] : rows) {
		output << before[0] << (before[0].empty() ? "" : " ") << before[1] << ':';
		writeTimes(output, following);
	}
}

CRowCounts::CRows CRowCounts::countRows() const
{
	CTimes timesOfWords;
	for (const CPlace& place : text)
		++timesOfWords[place.Word];
	// Up to 50000 places the limit is 20; with 100000 it is 40.
	const int frequent = std::max<int>(20, text.size() / 2500);
	// "Which book" has little in common with "something" and "others".
	constexpr int frequentToAsk = 20;
	const auto nameOf = [&](const CPlace& place) {
		const bool asks = place.Word.find(".Interrogative") != place.Word.npos;
		const bool isFrequent = timesOfWords[place.Word] >= (asks ? frequentToAsk : frequent);
		return !place.Word.empty() && isFrequent ? place.Word : place.Kind;
	};
	CRows rows;
	for (std::size_t i = 2; i < text.size(); ++i) {
		const CPlace &first = text[i - 2], &second = text[i - 1], &next = text[i];
		// An unknown first place doesn't matter here, but the other two must be understood.
		// Leaving out "Begin" keeps rows from running into the next sentence.
		if (second.Kind != Unknown && next.Kind != Unknown && next.Kind != "Begin")
			++rows[{nameOf(first), nameOf(second)}][nameOf(next)];
	}
	return rows;
}

// What was met a few times behind two others says little about the first of them.
void CRowCounts::shortenRareRows(CRows& rows)
{
	constexpr int rare = 4;
	CRows shorter;
	for (auto& [before, following] : rows) {
		if (before[0].empty())
			continue;
		std::erase_if(following, [&](const auto& next) {
			const bool isRare = next.second <= rare;
			// If C follows "A B" 3 times and D follows it 9 times, D stays and the 3 of C move to
			// the row of B alone.
			if (isRare)
				shorter[{"", before[1]}][next.first] += next.second;
			return isRare;
		});
	}
	for (const auto& [before, following] : shorter) {
		// Rare counts from different rows add up: 3 behind "A B" and 2 behind "E B" make 5 behind
		// B, besides what that row already had.
		for (const auto& [next, times] : following)
			rows[before][next] += times;
	}
	std::erase_if(rows, [](const auto& row) { return row.second.empty(); });
}

// --- Words

void CRivalCounts::Add(const std::vector<std::string>& possible, const std::string& chosen)
{
	const std::string partOfSpeech = CNames::GetPartOfSpeech(chosen);
	++partsOfSpeech[partOfSpeech];
	for (const std::string& name : possible) {
		if (name == chosen)
			++words[name].Times;
		else
			++words[name].Others[partOfSpeech];
	}
}

void CRivalCounts::Write(std::ostream& output) const
{
	for (const auto& [name, word] : words) {
		if (!isRarerThanOthers(name, word))
			continue;
		output << name << ": " << word.Times;
		writeTimes(output, word.Others);
	}
}

// Among the words of its kind; else its kind says enough.
bool CRivalCounts::isRarerThanOthers(const std::string& name, const CWord& word) const
{
	const auto shareOf = [&](const std::string& partOfSpeech, int times) {
		const auto all = partsOfSpeech.find(partOfSpeech);
		// A word chosen 5 times among 1000 nouns has a share of 0.005. If a verb was chosen 3
		// times in its place, among 200 verbs, that is 0.015, and the word is written. A part of
		// speech that was never chosen has no total, and 1 avoids a division by zero.
		return static_cast<double>(times) / (all != partsOfSpeech.end() ? all->second : 1);
	};
	const double share = shareOf(CNames::GetPartOfSpeech(name), word.Times);
	return std::ranges::any_of(word.Others,
	                           [&](const auto& other) { return shareOf(other.first, other.second) > share; });
}

#pragma once

#include <array>
#include <iostream>
#include <map>
#include <string>
#include <vector>

using CTimes = std::map<std::string, int>; // by name

// How often words and signs follow each other. Frequent function words count by themselves, others by their kinds.
class CRowCounts {
public:
	static constexpr std::string_view Unknown = {}; // a stretch that was not understood

	void BeginSentence() { text.insert(text.end(), 2, {"Begin"}); }
	void Add(std::string kind, std::string functionWord = {})
	{
		text.push_back({std::move(kind), std::move(functionWord)});
	}
	void EndSentence() { text.push_back({"End"}); }

	void Write(std::ostream& output) const;

private:
	struct CPlace {
		std::string Kind;
		std::string Word = {};
	};
	using CRows = std::map<std::array<std::string, 2>, CTimes>; // what follows two others, or the second of them
	std::vector<CPlace> text;

	CRows countRows() const;
	static void shortenRareRows(CRows& rows);
};

// How often a text that may be a certain word is that one, and how often another part of speech.
class CRivalCounts {
public:
	// All that the text may be.
	void Add(const std::vector<std::string>& words, const std::string& chosen);
	void Write(std::ostream& output) const;

private:
	struct CWord {
		int Times = 0;
		CTimes Others = {};
	};
	std::map<std::string, CWord> words;
	CTimes partsOfSpeech;

	bool isRarerThanOthers(const std::string& name, const CWord& word) const;
};

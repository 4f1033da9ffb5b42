#pragma once

#include "base/Base.h"
#include "base/DynamicBitSet.h"
#include "modules/neural/Network.h"

// What the network is told of a word.
struct CSentenceBreakElement {
	std::int32_t Word = -1;
	CDynamicBitSet Grammemes;     // by the numbers of their features
	std::int32_t Punctuator = -1; // stands for all the text up to the next word
	std::int32_t Capitalization = -1;

	void Serialize(CArchive& archive);
};

// What it says of the gap behind a word.
struct CSentenceBreakScores {
	float LinkLength;    // from 0, where a cut would part words that belong closely together, to 1
	float SentenceBreak; // the probability that a sentence ends there
};

// The network that finds where sentences end, as a section of a dictionary holds it.
class CSentenceBreakModel {
public:
	// A word is seen together with its neighbours, each in a row of both inputs.
	static constexpr int WordsBefore = 3;
	static constexpr int WordsAfter = 4;
	static constexpr int WindowSize = WordsBefore + 1 + WordsAfter;
	enum TColumn { C_Word, C_Punctuator, C_Capitalization, C_Count };

	static constexpr std::u16string_view WordInput = u"Layer.Input";
	static constexpr std::u16string_view GrammemeInput = u"Layer.GrammemeInput";
	static constexpr std::u16string_view LinkLengthOutput = u"LinkLength.Sink";
	static constexpr std::u16string_view SentenceBreakOutput = u"SentenceBreak.Sink";

	CSentenceBreakElement DefaultElement; // an unknown word before an unknown gap
	CSentenceBreakElement PaddingElement; // stands before the first word and behind the last
	std::int32_t GrammemeCount = 0;

	explicit CSentenceBreakModel(Zentha::IMathEngine& math) : math(math) {}
	CSentenceBreakModel(const CSentenceBreakModel&) = delete;
	CSentenceBreakModel& operator=(const CSentenceBreakModel&) = delete;

	// For writers: a network that has nothing but its inputs, for as many grammemes as are counted now.
	Zentha::CDnn& StartNetwork();
	// A network whose inputs or outputs have other sizes than they must is a bad archive.
	void Serialize(CArchive& archive);

	// The scores of every element that has all its neighbours.
	void Run(std::span<const CSentenceBreakElement> elements, CArray<CSentenceBreakScores>& scores);

private:
	Zentha::IMathEngine& math;
	Zentha::CRandom random{195948557};
	std::unique_ptr<Zentha::CDnn> network;
	CPtr<Zentha::CSourceLayer> wordInput;
	CPtr<Zentha::CSourceLayer> grammemeInput;
	CPtr<Zentha::CSinkLayer> linkLengthOutput;
	CPtr<Zentha::CSinkLayer> sentenceBreakOutput;

	Zentha::CObjectShape getGrammemeShape() const;
	void dropNetwork();
	void loadNetwork(CArchive& archive);
	void setInputs(std::span<const CSentenceBreakElement> elements, int windowCount);
};

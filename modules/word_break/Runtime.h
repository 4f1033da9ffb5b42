#pragma once

#include "modules/word_break/StoredModel.h"

// What the two modules have in common: all but the way from a sample to its words.
namespace WordBreakNN {

class CModel : public IWordBreakModel {
public:
	CModel(std::u16string_view name, int tableCount) : name(name), tableCount(tableCount) {}

	void SetGrammemeDictionary(const GrammemeDictionary& grammemes) override;
	void LoadFromFile(CBaseFile& file) override { tables = LoadModel(file, name, tableCount); }
	void LoadFromPath(std::u16string_view path) override;
	bool IsLoaded() const override { return !tables.empty(); }
	void GetSearchParameters(std::int32_t& maxPaths, double& minScore) const override;
	void SetSearchParameters(std::int32_t maxPaths, double minScore) override;

	std::u16string_view GetName() const { return name; }
	double GetWeight(int table, std::u16string_view feature) const;
	// Empty for a number that stands for nothing.
	std::u16string_view GetFeatureName(std::int32_t id) const;

private:
	const std::u16string_view name;
	const int tableCount;
	CArray<CFeatureWeights> tables;
	CHashMap<std::int32_t, CUnicodeString> grammemeNames;
	std::int32_t pathLimit = 4;
	double lowestShare = 0.01;
};

// Adds up the weights of features in one table of a loaded model.
class CWeigher {
public:
	CWeigher(const CModel& model, int table) : model(model), table(table) {}

	double WeighWord(std::u16string_view text, int begin, int end);
	double WeighGap(std::u16string_view text, int position);

private:
	const CModel& model;
	const int table;
	CUnicodeString feature; // keeps its room

	template <class... TParts>
	double weigh(TParts... parts);
};

// The decimal logarithm of the probability that goes with a sum of weights.
double GetLogProbability(double weight);

struct CArc {
	std::int32_t Begin;
	std::int32_t End;
	double Weight = 0; // of the features that it was given, in the model's first table
};

class CSample : public IWordBreakSample {
public:
	explicit CSample(const CModel& model) : model(&model) {}

	void SetText(std::u16string_view newText) override;
	void AddArc(std::int32_t begin, std::int32_t end) override;
	void SetArcFeatureIds(std::span<const std::int32_t> ids) override;
	void SetArcFeatureNames(std::span<const CUnicodeString> names) override;
	void EndArc() override;
	void Finish() override;

	bool IsReadyFor(const CModel& other) const { return state == TState::Finished && model == &other; }
	std::u16string_view Text() const { return text; }
	// By their beginnings, then by their ends.
	std::span<const CArc> Arcs() const { return arcs; }

private:
	enum class TState { BetweenArcs, InArc, Finished };

	const CPtr<const CModel> model;
	TState state = TState::BetweenArcs;
	CUnicodeString text;
	CArray<CArc> arcs;

	void addFeature(std::u16string_view name);
};

class CModule : public IModule {
public:
	using TFindWords = CArray<CWordBreakResult> (*)(const CModel& loadedModel, const CSample& sample);

	CModule(std::u16string_view name, int tableCount, TFindWords findWords)
		: name(name), tableCount(tableCount), findWords(findWords)
	{
	}

	CPtr<IWordBreakModel> CreateModel() override { return MakeObject<CModel>(name, tableCount); }
	CPtr<IWordBreakSample> CreateSample(IWordBreakModel& model) override;
	CPtr<IWordBreakProcessor> CreateProcessor(IWordBreakModel& model) override;

private:
	const std::u16string_view name;
	const int tableCount;
	const TFindWords findWords;

	const CModel& ownModel(const IWordBreakModel& model) const;
};

} // namespace WordBreakNN

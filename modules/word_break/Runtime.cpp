/*
 * Holds what the word-break modules share: models with tables of feature weights, the weighing of
 * words and gaps, samples, and the processor that runs a module's own search. A sample takes its
 * text first, then arc by arc with the features of each, and must be finished before it is
 * processed. Sums of weights are natural logarithms of odds, and features missing from a table add
 * nothing. Samples and processors are tied to one model, which must carry the name of the module
 * that makes them.
 */
#include "modules/word_break/Runtime.h"

#include "modules/word_break/Scripts.h"

#include <numbers>

namespace WordBreakNN {

// --- Models

void CModel::SetGrammemeDictionary(const GrammemeDictionary& grammemes)
{
	grammemeNames.clear();
	for (const CGrammemeFeature& grammeme : grammemes)
		grammemeNames.emplace(grammeme.Id, grammeme.Name);
}

void CModel::LoadFromPath(std::u16string_view path)
{
	CFile file(path, TFileMode::Read);
	LoadFromFile(file);
}

void CModel::GetSearchParameters(std::int32_t& maxPaths, double& minScore) const
{
	maxPaths = pathLimit;
	minScore = lowestShare;
}

void CModel::SetSearchParameters(std::int32_t maxPaths, double minScore)
{
	pathLimit = maxPaths;
	lowestShare = minScore;
}

double CModel::GetWeight(int table, std::u16string_view feature) const
{
	// There are no tables to index before a model is loaded, so callers have to ask IsLoaded
	// first.
	const auto found = tables[table].find(feature);
	return found != tables[table].end() ? found->second : 0;
}

std::u16string_view CModel::GetFeatureName(std::int32_t id) const
{
	// Numbers 0 to 8 are places in the array of names, and 9 is the first that can be a grammeme.
	if (id >= 0 && id < FirstGrammemeFeature)
		return CharacterFeatureNames[id];
	const auto found = grammemeNames.find(id);
	return found != grammemeNames.end() ? std::u16string_view(found->second) : std::u16string_view();
}

// --- Features

template <class... TParts>
double CWeigher::weigh(TParts... parts)
{
	// The parts make one key: "Scripts:", "Kanji", "+" and "Latin" are looked up as
	// "Scripts:Kanji+Latin".
	feature.clear();
	(feature.append(parts), ...);
	return model.GetWeight(table, feature);
}

// As much of it as the text has.
static std::u16string_view clippedPart(std::u16string_view text, int begin, int end)
{
	// Only the beginning needs a limit, as substr stops at the end of the text by itself. For the
	// gap at 1, the left pair runs from -1 to 1 and becomes the one character there is.
	begin = std::max(begin, 0);
	return text.substr(begin, end - begin);
}

double CWeigher::WeighWord(std::u16string_view text, int begin, int end)
{
	const auto part = [text](int from, int to) { return clippedPart(text, from, to); };
	// The word must not be empty and must lie in the text, since its first character is read
	// directly. AddArc makes sure of that for arcs.
	return weigh(u"Always") + weigh(u"Text:", part(begin, end)) + weigh(u"First:", part(begin, begin + 1)) +
	       weigh(u"Last:", part(end - 1, end)) + weigh(u"Before:", part(begin - 1, begin)) +
	       weigh(u"After:", part(end, end + 1)) + weigh(u"Script:", GetScriptName(text[begin]));
}

double CWeigher::WeighGap(std::u16string_view text, int position)
{
	const auto part = [&](int from, int to) { return clippedPart(text, position + from, position + to); };
	// Both neighbours are read directly, so the position must be at least 1 and less than the
	// length of the text.
	return weigh(u"Always") + weigh(u"Pair:", part(-1, 1)) + weigh(u"Left:", part(-1, 0)) +
	       weigh(u"Right:", part(0, 1)) + weigh(u"LeftPair:", part(-2, 0)) + weigh(u"RightPair:", part(0, 2)) +
	       weigh(u"Scripts:", GetScriptName(text[position - 1]), u"+", GetScriptName(text[position]));
}

// Weight 0 means a probability of one half and gives about -0.301. Weight -1000 gives about
// -434.3, though exp(1000) is too large for a double.
double GetLogProbability(double weight)
{
	// Of 1 / (1 + exp(-weight)), in a form that can't overflow.
	return (std::min(weight, 0.0) - std::log1p(std::exp(-std::abs(weight)))) / std::numbers::ln10;
}

// --- Samples

void CSample::SetText(std::u16string_view newText)
{
	// Arcs are checked against the length of the text when they are added, so the text can't
	// change after the first one.
	Verify(state == TState::BetweenArcs && arcs.empty(), "the text of a sample comes before its arcs");
	text = newText;
}

void CSample::AddArc(std::int32_t begin, std::int32_t end)
{
	Verify(state == TState::BetweenArcs, "the sample takes no arc now");
	Verify(begin >= 0 && begin < end && end <= text.Length(), "an arc is empty or leaves the text");
	arcs.push_back({begin, end});
	state = TState::InArc;
}

void CSample::SetArcFeatureIds(std::span<const std::int32_t> ids)
{
	for (const std::int32_t id : ids)
		addFeature(model->GetFeatureName(id));
}

void CSample::SetArcFeatureNames(std::span<const CUnicodeString> names)
{
	for (const CUnicodeString& name : names)
		addFeature(name);
}

void CSample::addFeature(std::u16string_view name)
{
	Verify(state == TState::InArc, "a feature without an arc");
	// The weight is looked up right now: a model loaded later doesn't add it to this arc.
	if (model->IsLoaded())
		arcs.back().Weight += model->GetWeight(0, name);
}

void CSample::EndArc()
{
	Verify(state == TState::InArc, "no arc has begun");
	state = TState::BetweenArcs;
}

void CSample::Finish()
{
	Verify(state == TState::BetweenArcs, "the sample can't be finished now");
	// Both searches rely on this order. As no arc is empty, all arcs that end at a position come
	// before those that begin there, so the paths to it are complete when they are continued.
	std::ranges::stable_sort(arcs, {}, [](const CArc& arc) { return std::pair(arc.Begin, arc.End); });
	state = TState::Finished;
}

// --- Modules

namespace {

class CResults : public IWordBreakResults {
public:
	explicit CResults(CArray<CWordBreakResult> words) : words(std::move(words)) {}

	void GetNext(CWordBreakResult& result) override
	{
		Verify(!IsEnd(), "no word is left");
		result = words[next++];
	}
	bool IsEnd() const override { return next == words.size(); }

private:
	const CArray<CWordBreakResult> words;
	std::size_t next = 0;
};

class CProcessor : public IWordBreakProcessor {
public:
	CProcessor(const CModel& model, CModule::TFindWords findWords) : model(&model), findWords(findWords) {}

	CPtr<IWordBreakResults> Process(const IWordBreakSample& sample) override
	{
		const auto* const own = dynamic_cast<const CSample*>(&sample);
		// The very same model object is required, not just one of the same name, because the arcs
		// already hold weights from it.
		Verify(own != nullptr && own->IsReadyFor(*model), "the sample is unfinished or made for another model");
		return MakeObject<CResults>(model->IsLoaded() ? findWords(*model, *own) : CArray<CWordBreakResult>());
	}

private:
	const CPtr<const CModel> model;
	const CModule::TFindWords findWords;
};

} // namespace

CPtr<IWordBreakSample> CModule::CreateSample(IWordBreakModel& model) { return MakeObject<CSample>(ownModel(model)); }

CPtr<IWordBreakProcessor> CModule::CreateProcessor(IWordBreakModel& model)
{
	return MakeObject<CProcessor>(ownModel(model), findWords);
}

const CModel& CModule::ownModel(const IWordBreakModel& model) const
{
	// Models of all modules are of this one class, so the cast can't tell them apart and the name
	// has to. The border search would look for six tables where a word-break model has one.
	const auto* const own = dynamic_cast<const CModel*>(&model);
	Verify(own != nullptr && own->GetName() == name, "the model was made by another module");
	return *own;
}

} // namespace WordBreakNN

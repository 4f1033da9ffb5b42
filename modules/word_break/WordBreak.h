#pragma once

#include "base/Base.h"
#include "base/File.h"

#include <limits>
#include <span>

// Models that find the words of a text without spaces. Two modules answer these interfaces:
//   - the word-break module is offered every candidate word as an arc, and reports the arcs of its best paths through
//     the text; nothing if no path leads through;
//   - the border module is offered single characters, joins them to words, and reports those that it takes for a noun,
//     an adjective, an adverb or a verb.
// A model that is not loaded reports nothing.
namespace WordBreakNN {

inline constexpr std::u16string_view WordBreakModuleName = u"WordBreakNN.Module";
inline constexpr std::u16string_view PspBorderModuleName = u"PspBorder.Module";

// The first features of an arc tell what its text consists of. A feature's number is its place here.
inline constexpr std::u16string_view CharacterFeatureNames[] = {
	u"HasKatakana:Yes",       u"HasHiragana:Yes", u"HasKanji:Yes",    u"HasLatin:Yes",   u"HasDigits:Yes",
	u"Has4symbolsOrMore:Yes", u"Has3symbols:Yes", u"Has2symbols:Yes", u"Has1symbols:Yes"};
inline constexpr int FirstGrammemeFeature = std::size(CharacterFeatureNames);

// The other features are grammemes.
struct CGrammemeFeature {
	CUnicodeString Name; // "Case:Nominative"
	std::int32_t Id;
};
using GrammemeDictionary = CArray<CGrammemeFeature>;

enum TPartOfSpeech : std::int32_t { POS_Noun, POS_Adjective, POS_Adverb, POS_Verb, POS_Count };

struct CWordBreakResult {
	std::int32_t Begin = -1; // in the text of the sample
	std::int32_t End = -1;
	std::int32_t PartOfSpeech = -1;                       // told by the border module alone
	double Score = std::numeric_limits<double>::min();    // the natural logarithm of the word's odds
	std::int32_t Rank = INT32_MAX;                        // of the path; 0 for the best one
	double LogScore = std::numeric_limits<double>::min(); // the decimal logarithm of the word's probability
};
static_assert(sizeof(CWordBreakResult) == 40);

class IWordBreakModel : public virtual IObject {
public:
	virtual void SetGrammemeDictionary(const GrammemeDictionary& grammemes) = 0;

	// The model fills the rest of the file. Anything else is a bad archive, and leaves the model as it was.
	virtual void LoadFromFile(CBaseFile& file) = 0;
	virtual void LoadFromPath(std::u16string_view path) = 0;
	virtual bool IsLoaded() const = 0;

	// Besides the best path others are reported, up to so many in all, whose probability is at least this share of its.
	virtual void GetSearchParameters(std::int32_t& maxPaths, double& minScore) const = 0;
	virtual void SetSearchParameters(std::int32_t maxPaths, double minScore) = 0;
};

// A text and the arcs over it.
class IWordBreakSample : public virtual IObject {
public:
	virtual void SetText(std::u16string_view text) = 0;
	virtual void AddArc(std::int32_t begin, std::int32_t end) = 0;
	virtual void SetArcFeatureIds(std::span<const std::int32_t> ids) = 0;
	virtual void SetArcFeatureNames(std::span<const CUnicodeString> names) = 0;
	virtual void EndArc() = 0;
	virtual void Finish() = 0;
};

// Path after path, each from left to right.
class IWordBreakResults : public virtual IObject {
public:
	virtual void GetNext(CWordBreakResult& result) = 0;
	virtual bool IsEnd() const = 0;
};

class IWordBreakProcessor : public virtual IObject {
public:
	virtual CPtr<IWordBreakResults> Process(const IWordBreakSample& sample) = 0;
};

class IModule : public virtual IObject {
public:
	virtual CPtr<IWordBreakModel> CreateModel() = 0;
	// These keep their model alive.
	virtual CPtr<IWordBreakSample> CreateSample(IWordBreakModel& model) = 0;
	virtual CPtr<IWordBreakProcessor> CreateProcessor(IWordBreakModel& model) = 0;
};

} // namespace WordBreakNN

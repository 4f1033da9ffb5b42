/*
 * Builds the lexical graph of a text by running a list of models at its positions, each of which
 * may add segments that begin there. The constructor fixes the language, the dictionary and the
 * order of the models; the switches later pass their values on to the same models. Segments for
 * marked ranges go in first, and the models then keep off those ranges. The walk runs from left to
 * right, because whether a position is read depends on the segments that already end there. The
 * same walk serves to build a whole graph or to stop at the first unknown word.
 */
#include "lexical/analysis/LexicalAnalyser.h"

#include "dictionary/SemanticDictionary.h"
#include "lexical/analysis/JapaneseUnknownWords.h"
#include "lexical/models/CJKWordModel.h"
#include "lexical/models/EmergencyModel.h"
#include "lexical/models/EnumerationModel.h"
#include "lexical/models/FootnoteModel.h"
#include "lexical/models/InitialsModel.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/PluralFormInBracketsModel.h"
#include "lexical/models/PunctuatorModel.h"
#include "lexical/models/RigidFormModel.h"
#include "lexical/models/RomanNumberModel.h"
#include "lexical/models/URLModel.h"
#include "lexical/models/UserDictionaryWordModel.h"
#include "lexical/models/WordModel.h"
#include "modules/text/TextDocument.h"

using namespace Languages;
using LexicalAnalyser::CDictionaryContext;

CLexicalAnalyser::CLexicalAnalyser(CPtr<const Morphology::ILanguage> morphology, const CSemanticDictionary* dictionary,
                                   const CGrammarValueConvertor* convertor, TLexicalAnalysisMode mode,
                                   bool isDictionaryFree, bool morphologyFlag)
	: Mode(mode),
	  context(MakeObject<CDictionaryContext>(std::move(morphology), dictionary, convertor)),
	  isDictionaryFree(isDictionaryFree),
	  morphologyFlag(morphologyFlag)
{
	// Both checks come before any model is made. The second one reads the dictionary through the
	// context, which the initializers have set by then.
	Verify(convertor != nullptr || mode != TLexicalAnalysisMode::Full, "a full analysis needs the grammar of words");
	CheckDictionaryFreeMode(isDictionaryFree);
	CreateModels();
	// Needs the context for the language, and makes options point to ownOptions, so that
	// GetOptions has something to answer from the start.
	SetDebugInfoIni(nullptr);
}

// The convertor brings its own morphology and dictionary. Dictionary-free mode is off, so the
// check of it holds with or without a dictionary.
CLexicalAnalyser::CLexicalAnalyser(const CGrammarValueConvertor& convertor, bool morphologyFlag)
	: CLexicalAnalyser(&convertor.GetMorphology(), convertor.GetDictionary(), &convertor, TLexicalAnalysisMode::Full,
                       false, morphologyFlag)
{
}

// Defined here because the header only declares CJapaneseUnknownWordGenerator, and deleting it
// through the unique_ptr needs the full type.
CLexicalAnalyser::~CLexicalAnalyser() = default;

void CLexicalAnalyser::CheckDictionaryFreeMode(bool isFree) const
{
	Verify(!isFree || GetSemanticDictionary() == nullptr, "the dictionary is in use");
}

template <class TModel, class... TArguments>
TModel& CLexicalAnalyser::addModel(TArguments&&... arguments)
{
	auto model = std::make_unique<TModel>(context, std::forward<TArguments>(arguments)...);
	// The reference stays good when the array grows, since the array moves only the pointers and
	// not the models. CreateModels relies on that when it hands one model to another.
	TModel& added = *model;
	models.push_back(std::move(model));
	return added;
}

// Each model sees what those before it have found at the same position.
void CLexicalAnalyser::CreateModels()
{
	const bool isSegmentationOnly = Mode == TLexicalAnalysisMode::SegmentationOnly;

	// Kept apart as well, because runModels calls it alone for a plain space.
	punctuatorModel = &addModel<CPunctuatorModel>();
	// Stays null for Chinese and Japanese, which is how the end of this method knows that there is
	// no word model to build the emergency model on.
	CWordModel* wordModel = nullptr;
	if (context->IsLanguage({PL_Chinese, PL_Japanese})) {
		addModel<CCJKWordModel>(true, morphologyFlag);
	} else {
		wordModel = &addModel<CWordModel>(true, isDictionaryFree, morphologyFlag);
		if (!isSegmentationOnly)
			addModel<CPluralFormInBracketsModel>(*wordModel);
	}
	CRigidFormModel* rigidFormModel = nullptr;
	if (GetSemanticDictionary() != nullptr) {
		rigidFormModel = &addModel<CRigidFormModel>(morphologyFlag);
		addModel<CUserDictionaryWordModel>(morphologyFlag);
	}
	addModel<CNumberModel>();
	addModel<CRomanNumberModel>();
	addModel<CURLModel>();
	addModel<CInitialsModel>(!isSegmentationOnly);
	if (!isSegmentationOnly)
		addModel<CFootnoteModel>();
	addModel<CEnumerationModel>();
	if (wordModel != nullptr) {
		// Has to be the last one added, for RunEmergencyModel takes it from the back of the list.
		// The same goes for the Chinese one below.
		addModel<CEmergencyModel>(*wordModel, rigidFormModel);
	} else if (context->IsLanguage({PL_Chinese})) {
		addModel<CCJKEmergencyModel>();
	} else {
		// Japanese gets no emergency model. The generator is no model and stays outside the list,
		// so the walk over positions does not call it.
		unknownWordGenerator = std::make_unique<CJapaneseUnknownWordGenerator>();
		unknownWordGenerator->Initialize(GetLanguage());
	}
}

// --- Switches

template <class T, class TArgument>
void CLexicalAnalyser::setForModels(T& current, T value, void (CLexicalModel::*set)(TArgument))
{
	// The models hear only of a change. A field and the models must therefore agree from the
	// start, or setting the value that the field already has would not reach them.
	if (std::exchange(current, value) == value)
		return;
	for (const std::unique_ptr<CLexicalModel>& model : models)
		(model.get()->*set)(value);
}

void CLexicalAnalyser::SetDictionaryFreeMode(bool isFree)
{
	// Checked before the field or a model changes.
	CheckDictionaryFreeMode(isFree);
	setForModels(isDictionaryFree, isFree, &CLexicalModel::SetDictionaryFreeMode);
}
void CLexicalAnalyser::SetMorphologyFlag(bool flag)
{
	setForModels(morphologyFlag, flag, &CLexicalModel::SetMorphologyFlag);
}
void CLexicalAnalyser::SetSpellingCorrectionsDisabled(bool isDisabled)
{
	setForModels(areSpellingCorrectionsDisabled, isDisabled, &CLexicalModel::SetSpellingCorrectionsDisabled);
}
void CLexicalAnalyser::SetTransliterationEnabled(bool isEnabled)
{
	setForModels(isTransliterationEnabled, isEnabled, &CLexicalModel::SetTransliterationEnabled);
}
void CLexicalAnalyser::SetUserFrequencyStatistics(const CUserFrequencyStatistics* statistics)
{
	setForModels(userFrequencyStatistics, statistics, &CLexicalModel::SetUserFrequencyStatistics);
}
void CLexicalAnalyser::SetModelDetails(bool isEnabled)
{
	setForModels(hasModelDetails, isEnabled, &CLexicalModel::SetKeepMorphologyGrammarValues);
}

void CLexicalAnalyser::SetDebugInfoIni(const CEngineDebugInfoIni* newOptions)
{
	// With null the defaults of this analyser are used; otherwise only the pointer is kept, so the
	// options are not copied.
	options = newOptions != nullptr ? newOptions : &ownOptions;
	// The option switches the generator off, so without an entry it is on. GetUnknownWordGenerator
	// still answers null where none was made.
	isUnknownWordGeneratorOn = !options->GetNumber(u"LexicalAnalysis", u"DisableJapaneseUnknownWordNNGenarator", false);
	const bool isJapaneseFiltered =
		options->GetNumber(u"LexicalAnalysis", u"EnableJapaneseFilterByShortestPath", false);
	// Chinese is filtered in any case, Japanese only if the option asks for it, and other
	// languages not at all.
	isFilteredByShortestPath =
		context->IsLanguage({PL_Chinese}) || (context->IsLanguage({PL_Japanese}) && isJapaneseFiltered);
}

// --- What the models say

// No word begins behind the first part of a compound alone.
static bool isReached(const CLexicalStructure& structure, int position)
{
	return position == structure.GetBegin() ||
	       std::ranges::any_of(structure.GetIncoming(position),
	                           [](const CLexicalSegment* segment) { return !segment->LeftCompositePart; });
}

namespace {

// Japanese is read from every position, since an unknown word may end anywhere. But none ends deep inside a long
// number, blank or line, whose rest would be found again and again.
class CLongRun {
public:
	// A number at 100-300 makes 180 to 299 deep. Read again from 101 it ends at 300 too, and since
	// the end must grow, the start stays at 180. A run of exactly 80 is not long yet.
	void Notice(const CLexicalSegment& segment)
	{
		using enum TLexicalSegmentKind;
		if (segment.End - segment.Begin > Depth && segment.End > end &&
		    (segment.Kind == Number || segment.Kind == Space || segment.Kind == Paragraph)) {
			begin = segment.Begin + Depth;
			end = segment.End;
		}
	}
	bool IsDeepInside(int position) const { return position < end && position >= begin; }

private:
	static constexpr int Depth = 80;
	int begin = 0;
	// Lower than any position, so nothing is deep inside before the first long run.
	int end = INT32_MIN;
};

} // namespace

std::unique_ptr<CLexicalStructure> CLexicalAnalyser::buildLexicalGLD(int begin, CEngineTextWithFormatting text) const
{
	auto structure = std::make_unique<CLexicalStructure>(begin, std::move(text), GetLanguage());
	// Goes first, as the models refuse marked positions: what the graph has there comes from this
	// call.
	AddMarkedRangeSegments(*structure);
	// The farthest end of any segment so far. With 7, position 5 inside a word is passed over if
	// nothing ends there, while 8 lies behind all segments and is read although nothing leads to
	// it.
	int reachedEnd = begin;
	CLongRun longRun;
	for (int position = begin; position < structure->GetEnd(); ++position) {
		if (longRun.IsDeepInside(position) && !isReached(*structure, position))
			continue;
		// Behind a dead end the text goes on.
		if (!RunModelsAtNode(position, *structure) && position > reachedEnd)
			runModels(position, *structure);
		for (const CLexicalSegment* segment : structure->GetOutgoing(position)) {
			reachedEnd = std::max(reachedEnd, segment->End);
			longRun.Notice(*segment);
		}
	}
	return structure;
}

bool CLexicalAnalyser::RunModelsAtNode(int position, CLexicalStructure& structure) const
{
	// False means that nothing may begin here, either because no segment leads here or because
	// runModels met a marked range. It does not tell whether a model has found anything.
	return (isReached(structure, position) || context->IsLanguage({PL_Japanese})) && runModels(position, structure);
}

void CLexicalAnalyser::RunEmergencyModel(int position, CLexicalStructure& structure) const
{
	if (context->IsLanguage({PL_Japanese}))
		return;
	Verify(models.back()->SegmentKind == TLexicalSegmentKind::Emergency, "the emergency model comes last");
	// Called without asking IsApplicable, so other readings at the position do not hold it back.
	models.back()->AddSegments(position, structure);
}

bool CLexicalAnalyser::runModels(int position, CLexicalStructure& structure) const
{
	// A plain space needs no other model. This comes before the test for marks, so a space inside
	// a marked range is still read on its own.
	if (structure.IsPlainSpaceAt(position)) {
		punctuatorModel->AddSegments(position, structure);
		return true;
	}
	const CEngineTextWithFormatting& text = structure.AnalysedText;
	// The marked ranges count from the start of the text, not of the document.
	const int index = position - structure.GetBegin();
	const bool isMarked =
		FindRange(text.MarkedForTransliteration, index) >= 0 || FindRange(text.MarkedToNotTranslate, index) >= 0;
	// A paragraph separator is read even inside a marked range, because AddMarkedRangeSegments
	// cuts the range there and leaves the separator uncovered.
	if (isMarked && text.Text[index] != Text::ParagraphSeparator)
		return false;
	for (const std::unique_ptr<CLexicalModel>& model : models) {
		if (model->IsApplicable(structure, position))
			model->AddSegments(position, structure);
	}
	return true;
}

void CLexicalAnalyser::AddMarkedRangeSegments(CLexicalStructure& structure) const
{
	const int base = structure.GetBegin();
	const auto addSegments = [&](const CEngineTextWithFormatting::CRanges& ranges, std::u16string_view lemma) {
		int covered = 0;
		for (const auto& [begin, end] : ranges) {
			// Drops a range that ends no later than the one before: after 0-10, the range 2-8
			// goes, while 5-12 is still taken from its own begin.
			if (end <= covered)
				continue;
			covered = end;
			const std::u16string_view text = structure.GetText().substr(0, end);
			for (int from = begin, to; from < end; from = to + 1) { // paragraph by paragraph
				// Without a separator find answers npos, the largest value, and the minimum is the
				// end. A range 2-9 with a separator at 5 gives 2-5 and 6-9; two separators in a
				// row give an empty piece, which is left out.
				to = static_cast<int>(std::min<std::size_t>(text.find(Text::ParagraphSeparator, from), end));
				if (from < to)
					AddMarkedRangeSegment(structure, base + from, base + to, lemma);
			}
		}
	};
	addSegments(structure.AnalysedText.MarkedForTransliteration, u"#UnknownWord");
	addSegments(structure.AnalysedText.MarkedToNotTranslate, u"#ForeignWord");
}

void CLexicalAnalyser::AddMarkedRangeSegment(CLexicalStructure& structure, int begin, int end,
                                             std::u16string_view lemma) const
{
	CLexicalSegmentPtr segment = CreateSegment(structure, begin, end, TLexicalSegmentKind::Emergency, lemma);
	segment->ClassifyingCaseTypes = segment->CaseTypes;
	if (const CSemanticDictionary* dictionary = GetSemanticDictionary()) {
		// CreateSegment has looked up the expanded text. If that gave nothing, the plain text gets
		// a second chance, and only then is the segment dropped.
		if (segment->Lexemes.empty())
			dictionary->FindLexemePatternMatch(lemma, segment->Text, segment->Lexemes);
		if (segment->Lexemes.empty())
			return;
	}
	structure.AddSegment(std::move(segment));
}

CLexicalSegmentPtr CLexicalAnalyser::CreateSegment(const CLexicalStructure& structure, int begin, int end,
                                                   TLexicalSegmentKind kind, std::u16string_view lemma) const
{
	auto segment = std::make_unique<CLexicalSegment>(kind, begin, end);
	segment->Text = structure.GetText(begin, end);
	segment->Lemma = lemma;
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	if (const CSemanticDictionary* dictionary = GetSemanticDictionary()) {
		const int expandedBegin = structure.GetExpandedBegin(begin);
		// The expanded text has positions of its own, so both ends are translated. The maximum
		// keeps the length from falling below zero. Text above remains the plain one.
		const int expandedEnd = std::max(structure.GetExpandedEnd(end), expandedBegin);
		dictionary->FindLexemePatternMatch(
			lemma, structure.GetExpandedText().substr(expandedBegin, expandedEnd - expandedBegin), segment->Lexemes);
	}
	// The lexemes may be empty, with a dictionary or without, so each caller decides whether the
	// segment is still of use.
	return segment;
}

CLexicalSegmentPtr CLexicalAnalyser::FindFirstUnknownSegment(CEngineTextWithFormatting text) const
{
	// The structure is local and begins at 0, so the positions of the answer count from the start
	// of the text.
	CLexicalStructure structure(0, std::move(text), GetLanguage());
	AddMarkedRangeSegments(structure);
	int knownEnd = 0;
	CLongRun longRun;
	for (int position = 0; position < structure.GetEnd(); ++position) {
		if (longRun.IsDeepInside(position) && !isReached(structure, position))
			continue;
		RunModelsAtNode(position, structure);
		for (CLexicalSegment* segment : structure.GetOutgoing(position)) {
			longRun.Notice(*segment);
			// With a known segment 0-8, an unknown one at 3-6 is hidden, but one at 3-9 is the
			// answer. Among segments from the same position, an earlier one at least as long hides
			// it as well.
			if (segment->End > knownEnd && segment->IsUnknownOrMisspelled())
				return structure.DetachSegment(segment);
			knownEnd = std::max(knownEnd, segment->End);
		}
	}
	return nullptr;
}

/*
 * Runs the ellipsis templates over a rough graph in two phases that share one state.
 * PrepareEllipsisModels comes first: it sorts the templates, matches them in one or two cycles and
 * has models made for the words found missing. ProcessEllipsis then goes through the same
 * templates in each build and applies those that match, or returns at once if there are no models.
 * Both phases go level by level and refresh the shared state where a level begins. Changes to the
 * graph are only flagged, and the dispatcher runs at the next level or at the end.
 */
#include "syntax/ellipsis/RoughEllipsisProcessor.h"

#include "context/EngineContext.h"
#include "syntax/ellipsis/RoughEllipsisSteps.h"
#include "syntax/rough/RoughAnalysisDispatcher.h"

// --- Settings and options

// The models are made once for all profiles.
static RoughEllipsisSettings getInitialEllipsisSettings()
{
	// SimilarItemQualityDelta isn't set here and keeps its default.
	RoughEllipsisSettings settings;
	settings.MaxEllipsisAttachmentDistance = 10;
	settings.MaxEllipsisAnchorAttachmentDistance = 10;
	settings.MaxEllipsisToEllipsisAttachmentDistance = 5;
	settings.MaxEllipsisConjunctionDistance = 30;
	settings.MaxEllipsisToEllipsisConjunctionDistance = 10;
	settings.MaxDistanceToController = 15;
	settings.EllipsisTemplateQuality = CQuality(-10240);
	settings.EllipsisMatchingQuality = CQuality(-2048);
	return settings;
}

// A new setting must be added here too, or the check in PrepareEllipsisModels won't notice that it
// has been changed.
static auto valuesOfEllipsisSettings(const RoughEllipsisSettings& s)
{
	return std::tuple(s.MaxEllipsisAttachmentDistance, s.MaxEllipsisAnchorAttachmentDistance,
	                  s.MaxEllipsisToEllipsisAttachmentDistance, s.MaxEllipsisConjunctionDistance,
	                  s.MaxEllipsisToEllipsisConjunctionDistance, s.MaxDistanceToController, s.EllipsisTemplateQuality,
	                  s.EllipsisMatchingQuality, s.SimilarItemQualityDelta);
}

// "1234 <Plural, Past>, 1280": identifiers of items, each with the grammemes that its word must have. Any mistake
// leaves nothing.
static CHashMap<TObjectId, CArray<TGrammeme>> ReadItemGrammarFilter(std::u16string_view text,
                                                                    const CSemanticDictionary& dictionary)
{
	// If only skipped characters are left, find_first_not_of gives npos, and the minimum then
	// empties the text.
	const auto skip = [&](std::u16string_view characters) {
		text.remove_prefix(std::min(text.find_first_not_of(characters), text.size()));
	};
	const auto takeUntil = [&](std::u16string_view characters) {
		const std::u16string_view word = text.substr(0, text.find_first_of(characters));
		text.remove_prefix(word.size());
		return word;
	};
	CHashMap<TObjectId, CArray<TGrammeme>> filter;
	for (skip(u" ,"); !text.empty(); skip(u" ,")) {
		TObjectId item = NoObjectId;
		if (!ParseNumber(takeUntil(u" ,<"), item))
			return {};
		// The example above gives 1234 with two grammemes and 1280 with an empty list. An
		// identifier that comes twice keeps only its last list.
		CArray<TGrammeme>& grammemes = filter[item];
		grammemes.clear();
		skip(u" ");
		if (!text.starts_with(u'<'))
			continue;
		text.remove_prefix(1);
		for (skip(u" ,"); !text.starts_with(u'>'); skip(u" ,")) {
			// A text that ends before the closing bracket gives UndefinedGrammeme here, which ends
			// the loop and drops the whole filter.
			grammemes.push_back(text.empty() ? UndefinedGrammeme : dictionary.FindGrammemeByName(takeUntil(u" ,>")));
			if (grammemes.back() == UndefinedGrammeme)
				return {};
		}
		text.remove_prefix(1);
	}
	return filter;
}

// Settings is declared before state, so it is ready when state is built from it.
CRoughEllipsisProcessor::CRoughEllipsisProcessor(CGenericConstituentsGraph& graph)
	: Settings(getInitialEllipsisSettings()),
	  state{graph, Settings},
	  disableEllipsisProcessing(GetCurrentEngineContext().Options.IsOn(u"RoughAnalysis", u"DisableEllipsisProcessing"))
{
	Verify(!graph.IsCopy, "nothing is restored in a copy of a graph");
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	state.DisableConjunctedEllipsisProcessing = options.IsOn(u"RoughAnalysis", u"DisableConjunctedEllipsisProcessing");
	if (options.FindSection(u"Ellipsis") == nullptr)
		return;
	state.EnableTwoPassAnalysis = options.IsOn(u"Ellipsis", u"EnableTwoPassAnalysis");
	state.ItemGrammarFilter =
		ReadItemGrammarFilter(options.GetValue(u"Ellipsis", u"ItemGrammarFilter"), graph.Dictionary);
	templatesToDebug = options.GetNumberList(u"Ellipsis", u"EllipsisTemplateToDebug");
}

// The cycles need each level as one unbroken run, with the highest level last. Qualities 5 and 9
// on level 0 and 20 on level 1 come out as 9, 5, 20. Ties go by identifier, compared as unsigned
// numbers.
static bool CompareTemplates(const CEllipsisTemplate* first, const CEllipsisTemplate* second)
{
	if (first->GetLevel() != second->GetLevel())
		return first->GetLevel() < second->GetLevel();
	if (first->GetQuality() != second->GetQuality())
		return first->GetQuality() > second->GetQuality();
	return static_cast<std::uint32_t>(GetObjectId(first, first)) <
	       static_cast<std::uint32_t>(GetObjectId(second, second));
}

void CRoughEllipsisProcessor::loadTemplates()
{
	const CObjectList<CEllipsisTemplate>& all = state.Graph.Dictionary.EllipsisTemplates();
	templates.reserve(all.Count());
	std::ranges::copy(all, std::back_inserter(templates));
	// Most dictionaries have them in this order.
	if (!std::ranges::is_sorted(templates, CompareTemplates))
		std::ranges::sort(templates, CompareTemplates);
}

void CRoughEllipsisProcessor::forgetMatches()
{
	// Only the results of one cycle go. ItemEllipsisModels and EllipsisModelBits must stay,
	// because the builds work with them.
	state.ItemConstituents.clear();
	state.ItemFinalConstituents.clear();
	state.ItemModels.clear();
	state.ItemFinalModels.clear();
	state.ItemPositions.clear();
	state.ItemFinalPositions.clear();
	state.SimilarItemMatches.clear();
}

// --- The initial pass

void CRoughEllipsisProcessor::PrepareEllipsisModels()
{
	if (disableEllipsisProcessing)
		return;
	Verify(valuesOfEllipsisSettings(Settings) == valuesOfEllipsisSettings(getInitialEllipsisSettings()),
	       "the models of omitted words are made under the settings of a profile");
	Verify(levels.empty(), "the models of omitted words are made twice");
	loadTemplates();
	if (templates.empty())
		return;
	Verify(templates.front()->GetLevel() == 0, "the levels of ellipsis templates don't begin with 0");
	// The last template has the highest level, so levels 0 to 3 give four entries and a level can
	// serve as an index.
	levels.resize(templates.back()->GetLevel() + 1);

	CArray<const CEllipsisTemplate*> matched;
	// The second cycle clears the matches of this one but not the levels, so a level can then also
	// use words found on later levels.
	if (state.EnableTwoPassAnalysis)
		runInitialCycle(true, matched);
	runInitialCycle(false, matched);
	RoughEllipsis::CreateModelsOfTemplates(state, matched);
	// The lexemes stay, as a preparatory build cycle reads them.
	for (CLevel& level : levels)
		level.Positions.clear();
}

void CRoughEllipsisProcessor::runInitialCycle(bool isPreparatory, CArray<const CEllipsisTemplate*>& matched)
{
	forgetMatches();
	matched.clear();
	int level = -1;
	for (const CEllipsisTemplate* const ellipsis : templates) {
		// The exchange stores the new level and returns the old one, and -1 makes the first
		// template begin a level. collectFillableSlots must come last, because it looks at
		// PositionGrammarValues.
		if (std::exchange(level, ellipsis->GetLevel()) != ellipsis->GetLevel()) {
			collectPresentObjects(level);
			collectPositionGrammarValues(level);
			collectFillableSlots();
		}
		if (RoughEllipsis::CanUseTemplate(state, *ellipsis, isPreparatory) &&
		    RoughEllipsis::MatchTemplate(state, *ellipsis, isPreparatory)) {
			recordTemplatePositions(*ellipsis);
			matched.push_back(ellipsis);
		}
	}
}

// A level starts afresh, with what all others have found.
void CRoughEllipsisProcessor::collectPresentObjects(int level)
{
	levels[level].Lexemes.clear();
	state.PresentObjects.clear();
	for (const CLevel& other : levels)
		state.PresentObjects.insert(other.Lexemes.begin(), other.Lexemes.end());
}

static void unitePositionValue(RoughEllipsis::CPositionValue& united, const RoughEllipsis::CPositionValue& added)
{
	united.Value.Unite(added.Value);
	united.HasLeftPart |= added.HasLeftPart;
	united.HasRightPart |= added.HasRightPart;
}

void CRoughEllipsisProcessor::collectPositionGrammarValues(int level)
{
	levels[level].Positions.clear();
	state.PositionGrammarValues.clear();
	state.WorkGrammarValue = {};
	for (const CLevel& other : levels) {
		// Each level that has found something holds as many positions as the graph, so resizing
		// cuts nothing off. If none has, the array stays empty, which tells collectFillableSlots
		// that no words were restored.
		if (!other.Positions.empty())
			state.PositionGrammarValues.resize(other.Positions.size());
		for (std::size_t position = 0; position < other.Positions.size(); ++position) {
			unitePositionValue(state.PositionGrammarValues[position], other.Positions[position]);
			state.WorkGrammarValue.Unite(other.Positions[position].Value);
		}
	}
}

void CRoughEllipsisProcessor::collectFillableSlots()
{
	// Restored words may be of any kind.
	if (!state.PositionGrammarValues.empty()) {
		state.FillableSlots = state.Graph.ActiveSlots;
		return;
	}
	state.FillableSlots.Clear();
	for (const CGenericConstituent* const word : state.Graph.Constituents)
		state.FillableSlots.Unite(word->Model->CandidateSlots);
}

void CRoughEllipsisProcessor::recordTemplatePositions(const CEllipsisTemplate& ellipsis)
{
	CLevel& level = levels[ellipsis.GetLevel()];
	// The map holds the matches of the whole cycle, so items of other templates have to be passed
	// over.
	for (const auto& [item, gaps] : state.ItemFinalPositions) {
		if (&item->GetTemplate() != &ellipsis)
			continue;
		const RoughEllipsis::CPositionValue restored{RoughEllipsis::GetRestoredValue(state, *item), item->HasLeftPart(),
		                                             item->HasRightPart()};
		// An item with a null value adds neither its lexeme nor its gaps to the level.
		if (restored.Value.IsNull())
			continue;
		if (item->GetLexeme() != nullptr)
			level.Lexemes.push_back(item->GetLexeme());
		level.Positions.resize(state.Graph.GetPositionCount());
		for (const int gap : gaps)
			unitePositionValue(level.Positions[gap], restored);
	}
}

// --- Builds

void CRoughEllipsisProcessor::ProcessEllipsis()
{
	if (disableEllipsisProcessing || state.ItemEllipsisModels.empty())
		return;
	state.IsInitialPass = false;
	if (state.EnableTwoPassAnalysis)
		runBuildCycle(true);
	runBuildCycle(false);
	// runBuildCycle attaches words only where a level begins, so the changes of the last level are
	// still waiting here.
	attachWordsOfText();
}

void CRoughEllipsisProcessor::runBuildCycle(bool isPreparatory)
{
	forgetMatches();
	// An exact cycle leaves these three empty, so mayHaveWordOfItem then goes by the graph alone.
	// A preparatory one fills the first two again at each level.
	state.WorkGrammarValue = {};
	state.PresentObjects.clear();
	state.PositionGrammarValues.clear();
	int level = -1;
	for (const CEllipsisTemplate* const ellipsis : templates) {
		if (std::exchange(level, ellipsis->GetLevel()) != ellipsis->GetLevel()) {
			if (isPreparatory) {
				collectPresentObjects(level);
				collectModelGrammarValues();
			}
			// Words restored on the levels before must be attached before this level is matched.
			attachWordsOfText();
		}
		// The flag is false in both cycles, because IsItemUsable allows a preparatory check only
		// in the initial pass.
		if (RoughEllipsis::CanUseTemplate(state, *ellipsis, false)) {
			applyTemplate(*ellipsis, isPreparatory);
			++state.Graph.PassNumber;
		}
	}
}

void CRoughEllipsisProcessor::collectModelGrammarValues()
{
	state.WorkGrammarValue = {};
	for (const auto& [model, gaps] : state.EllipsisModelBits) {
		if (model->IsImpossible())
			continue;
		CGrammarValueSet value = state.Graph.UniversalGrammarValue;
		value.CopyValuesFrom(model->GrammarValue);
		state.WorkGrammarValue.Unite(value);
	}
}

void CRoughEllipsisProcessor::applyTemplate(const CEllipsisTemplate& ellipsis, bool isPreparatory)
{
	// Otherwise the links of the template before would be recorded again with those of this one.
	state.MatchRecords.clear();
	if (!RoughEllipsis::MatchTemplate(state, ellipsis, isPreparatory) ||
	    !RoughEllipsis::CheckTemplate(state, ellipsis, isPreparatory))
		return;
	hasGraphChanged = true;
	for (const CEllipsisTemplateItem* const item : ellipsis.GetItems())
		RoughEllipsis::RecordEllipsisTemplates(state, *item);
	// A preparatory cycle flags the graph as changed but adds nothing to SlotRecords.
	if (isPreparatory)
		return;
	for (const auto& [first, second, item] : state.MatchRecords) {
		const CEllipsisLink link{item, second->Id};
		AddOnce(first->SlotRecords, link);
	}
}

// A word that has got a restored child reaches farther, and may now be a child or a conjunct itself.
void CRoughEllipsisProcessor::attachWordsOfText()
{
	// The flag is reset before the dispatcher runs, and if nothing has changed since the last run
	// there is no new one.
	if (std::exchange(hasGraphChanged, false))
		state.Graph.Dispatcher->Run();
}

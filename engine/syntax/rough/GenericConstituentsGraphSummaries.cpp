// What the words of a sentence can be, all together: by lexeme, by class, by slot; and the collocations among them.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/Lexeme.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Unions by number

// Values over different category tables meet in the universal one.
static void unite(CGrammarValueSet& summary, const CGrammarValueSet& value, const CSemanticDictionary& dictionary)
{
	// The first value is taken with its own category table, so a summary whose values share one
	// table never leaves it.
	if (summary.IsNull()) {
		summary = value;
		return;
	}
	// Values over two tables can't be united directly, so the summary moves to the universal table
	// once. With values over tables A, B and C, the second one rebuilds the summary from an empty
	// universal value and A, then B joins it; the third finds it universal already and goes
	// straight to the last line.
	if (&summary.GetCategoryTable() != &value.GetCategoryTable() &&
	    &summary.GetCategoryTable() != CGrammarCategoryTable::GetUniversal(&dictionary.Header())) {
		CGrammarValueSet universal = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::None);
		universal.UniteByCategories(summary);
		summary = std::move(universal);
	}
	summary.UniteByCategories(value);
}

// --- Before there are models

static void AddSegmentKeys(CGenericConstituentsGraph& graph, const CGenericLexicalArc& arc)
{
	for (const CLexeme* const lexeme : arc.Lexemes) {
		graph.LexemesInText.insert(lexeme->GetNumber());
		// There is no model yet to narrow a class, so both its value in the text and its value
		// elsewhere are universal. A class met in several lexemes is entered again each time; the
		// readers unite the entries, so repeats change no answer.
		for (const std::int32_t classNumber : lexeme->GetLexicalVariants()) {
			graph.ValuesOfClasses.push_back(
				{graph.Dictionary.GetClass(classNumber), graph.UniversalGrammarValue, graph.UniversalGrammarValue});
		}
	}
}

// Before models exist nothing may be ruled out, so the summaries begin as wide as possible and
// only the lexemes and classes are real. RecollectGrammarValues later throws all this away and
// counts from the models.
void CGenericConstituentsGraph::SeedGrammarValueSummaries(std::span<const CGenericLexicalArc* const> sentenceCandidates,
                                                          std::span<const CGenericLexicalArc* const> innerBrackets)
{
	AllModelsGrammarValue = SentenceGrammarValue = UnitedGrammarValue = UniversalGrammarValue;
	// The two layout lists run in parallel: one index must mean the same category table in both,
	// so they always grow together.
	LayoutFilterValues.push_back(UniversalGrammarValue);
	LayoutGrammarValues.push_back(UniversalGrammarValue);
	for (const auto phrases : {sentenceCandidates, innerBrackets}) {
		for (const CGenericLexicalArc* const phrase : phrases)
			AddSegmentKeys(*this, *phrase);
	}
	// Arcs that reach past EndPosition belong to no constituent of this stretch. Those of the
	// bracketed type count only when the caller names them in one of the two lists above.
	for (int node = BeginPosition; node < EndPosition; ++node) {
		for (const CGenericLexicalArc* const arc : GenericLexicalStructure.GetOutgoing(node)) {
			if (arc->Type != SembraEngine::LWT_BracketedOrUnknown && arc->End <= EndPosition)
				AddSegmentKeys(*this, *arc);
		}
	}
}

// --- From the models

namespace {

// Unites values over many category tables: those over one table word by word, and only the results category by
// category.
class CUnionByTable {
public:
	// Tables are compared by address. Three values over tables A, B and A leave two unions, so
	// AddTo has two conversions to the universal table to pay for instead of three.
	void Add(const CGrammarValueSet& value)
	{
		const auto sameTable = [&](const CGrammarValueSet& known) {
			return &known.GetCategoryTable() == &value.GetCategoryTable();
		};
		if (const auto known = std::ranges::find_if(unions, sameTable); known != unions.end())
			known->Unite(value);
		else
			unions.push_back(value);
	}
	// The target is over the universal table.
	void AddTo(CGrammarValueSet& target, const CGenericConstituentsGraph& graph) const
	{
		for (const CGrammarValueSet& value : unions)
			target.Unite(graph.GetUniversalValue(value));
	}

private:
	CArray<CGrammarValueSet> unions;
};

// What the models of a graph allow together.
struct CModelUnions {
	CUnionByTable All;
	CUnionByTable Anywhere; // of the models that a sentence is made of
	CUnionByTable InText;   // the same, where they stand
};

} // namespace

// Answers the index of the value's category table in both lists.
static std::size_t AddLayoutValue(CGenericConstituentsGraph& graph, const CGrammarValueSet& value)
{
	// A table met for the first time gets a new place at the end of both lists, so indices
	// answered earlier stay valid while models are being added.
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	for (std::size_t layout = 0; layout < graph.LayoutGrammarValues.size(); ++layout) {
		if (&graph.LayoutGrammarValues[layout].GetCategoryTable() == &table) {
			graph.LayoutGrammarValues[layout].Unite(value);
			return layout;
		}
	}
	// The filter value starts with nothing allowed, because only addValueForOwnPlace widens it. A
	// table that only extra models use therefore keeps an empty filter value, though its grammar
	// value is filled.
	graph.LayoutFilterValues.push_back(CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None));
	graph.LayoutGrammarValues.push_back(value);
	return graph.LayoutGrammarValues.size() - 1;
}

static void addClassValues(CGenericConstituentsGraph& graph, const CGenericModel& model, const CGrammarValueSet& inText,
                           const CGrammarValueSet& elsewhere)
{
	// A null inText marks a word that doesn't stand in the text: uniteValuesInText passes over it,
	// while GetGrammarValueByClassChain still sees what it offers elsewhere.
	for (const int index : model.ActiveClasses)
		graph.ValuesOfClasses.push_back({&model.GetClass(index), inText, elsewhere});
}

// What a word offers to places outside the text, which it may control or be restored in. Answers its layout.
static std::size_t addValueForAnyPlace(CGenericConstituentsGraph& graph, CModelUnions& unions,
                                       const CGenericModel& model, const CGrammarValueSet& value)
{
	// The union of all models takes the model's own value even where the wider paradigm value is
	// offered to other places.
	unions.All.Add(model.GrammarValue);
	if (model.Family->HasClassFlag80)
		unions.Anywhere.Add(value);
	return AddLayoutValue(graph, value);
}

// What it offers where it stands.
static void addValueForOwnPlace(CGenericConstituentsGraph& graph, CModelUnions& unions, const CGenericModel& model,
                                std::size_t layout)
{
	// The layout was chosen by the table of the value for any place, and the model's own value is
	// united here without conversion. Both must therefore be over the same table.
	graph.LayoutFilterValues[layout].Unite(model.GrammarValue);
	if (model.Family->HasClassFlag80)
		unions.InText.Add(model.GrammarValue);
	for (const CLexeme* const lexeme : model.Lexemes)
		graph.LexemesInText.insert(lexeme->GetNumber());
}

// What has been found out from the summaries.
static void forgetAnswers(CGenericConstituentsGraph& graph)
{
	// These answers are computed on demand and kept, so they must go whenever a summary changes,
	// and references handed out from them end here too. UniversalValues stays, since a conversion
	// depends on nothing but the value and the dictionary.
	graph.RecollectCache.clear();
	graph.UnfillableChildSlots.clear();
	graph.GrammarValueByClass.clear();
	graph.GrammarValueByClassChain.clear();
	graph.GrammarValueBySlotExpression.clear();
	graph.GrammarValueBySlotAndClass.clear();
	graph.GrammemesOfAbsentWords.clear();
}

static void forgetSummaries(CGenericConstituentsGraph& graph)
{
	graph.AllModelsGrammarValue.Clear();
	graph.SentenceGrammarValue.Clear();
	graph.UnitedGrammarValue.Clear();
	graph.RequiredFillingGrammarValue.Clear();
	graph.LayoutFilterValues.clear();
	graph.LayoutGrammarValues.clear();
	graph.LexemesInText.clear();
	graph.ValuesOfClasses.clear();
}

// Counts everything anew from the models that are still possible, so it has to run again after
// models were narrowed or dropped for the summaries to follow them.
void CGenericConstituentsGraph::RecollectGrammarValues()
{
	forgetSummaries(*this);
	// In full analysis a word may appear elsewhere in another form of its paradigm, so its
	// paradigm value is offered there; otherwise just the value it has in the text.
	const auto valueElsewhere =
		NeedsFullAnalysis() ? &CGenericModel::ParadigmGrammarValue : &CGenericModel::GrammarValue;
	CModelUnions unions;
	for (const CGenericModel* const model : Models) {
		if (!model->IsImpossible()) {
			const std::size_t layout = addValueForAnyPlace(*this, unions, *model, model->*valueElsewhere);
			addValueForOwnPlace(*this, unions, *model, layout);
			addClassValues(*this, *model, model->GrammarValue, model->*valueElsewhere);
		}
	}
	// Extra models have no place of their own in the text. They widen the values for any place and
	// the class chains, but neither the sentence value, the layout filters nor the lexemes in the
	// text.
	for (const CGenericModel* const model : ExtraModels) {
		if (!model->IsImpossible()) {
			addValueForAnyPlace(*this, unions, *model, model->GrammarValue);
			addClassValues(*this, *model, {}, model->GrammarValue);
		}
	}
	// Conversion waits until the unions are complete, so it is done once for each table and not
	// for each model.
	unions.All.AddTo(AllModelsGrammarValue, *this);
	unions.Anywhere.AddTo(UnitedGrammarValue, *this);
	unions.InText.AddTo(SentenceGrammarValue, *this);
	// This has to be last: it widens UnitedGrammarValue, which the lines above have just filled,
	// and drops the answers drawn from the old summaries.
	AddRequiredFillersToSummaries();
}

void CGenericConstituentsGraph::AddRequiredFillersToSummaries()
{
	forgetAnswers(*this);
	for (const CGenericModel* const model : RequiredFillingModels) {
		RequiredFillingGrammarValue.Unite(GetUniversalValue(model->GrammarValue));
		addClassValues(*this, *model, {}, model->GrammarValue);
	}
	// Required fillers count as available anywhere but not as words of the text, so
	// SentenceGrammarValue is left alone and their class entries carry a null value in the text.
	UnitedGrammarValue.Unite(RequiredFillingGrammarValue);
}

// --- Questions

const CGrammarValueSet& CGenericConstituentsGraph::GetUniversalValue(const CGrammarValueSet& value) const
{
	// Many models share equal values, so each distinct value is converted once and then looked up.
	const auto [place, isNew] = UniversalValues.try_emplace(value);
	if (isNew) {
		place->second = CGrammarValueSet::CreateUniversal(Dictionary, CGrammarValueSet::TValues::None);
		place->second.UniteByCategories(value);
	}
	return place->second;
}

// A derivate also stands for the class that it is derived from.
static void uniteValuesInText(const CGenericConstituentsGraph& graph)
{
	const auto add = [&](std::int32_t classNumber, const CGrammarValueSet& value) {
		unite(graph.GrammarValueByClass[classNumber], value, graph.Dictionary);
	};
	for (const auto& [lexicalClass, inText, elsewhere] : graph.ValuesOfClasses) {
		if (inText.IsNull())
			continue;
		add(lexicalClass->GetNumber(), inText);
		// Only one step up is taken. If class 7 is a derivate of class 5, its value goes to both 7
		// and 5, but not to the parent of 5.
		if (lexicalClass->GetType() == CSemanticClass::TType::Derivate)
			add(lexicalClass->GetParentNumber(), inText);
	}
}

const CGrammarValueSet& CGenericConstituentsGraph::GetGrammarValueByClass(std::int32_t classNumber) const
{
	static const CGrammarValueSet none = {};
	// An empty map means that it hasn't been built since the summaries last changed. A class with
	// no word in the text gets the shared null value, and asking about it adds no entry.
	if (GrammarValueByClass.empty())
		uniteValuesInText(*this);
	const auto found = GrammarValueByClass.find(classNumber);
	return found != GrammarValueByClass.end() ? found->second : none;
}

const CGrammarValueSet& CGenericConstituentsGraph::GetGrammarValueByClassChain(std::int32_t classNumber) const
{
	const auto [place, isNew] = GrammarValueByClassChain.try_emplace(classNumber);
	if (isNew) {
		// Here the values for elsewhere count, unlike in GetGrammarValueByClass. The whole list is
		// walked once for each class asked about; if nothing fits, the null result is remembered
		// as well.
		for (const CClassValues& values : ValuesOfClasses) {
			if (values.Class->HasAncestor(classNumber))
				unite(place->second, values.Elsewhere, Dictionary);
		}
	}
	return place->second;
}

// A slot outside RuleSlots can be filled only by what stands in the text. One in AllRuleSlots, or
// one that keeps no agreement categories, takes what is available anywhere. The rest get a
// mixture: the value from anywhere, with the kept categories as the text has them. Without a
// class, the summaries of the whole graph stand in for those of the class.
const CGrammarValueSet& CGenericConstituentsGraph::GetSlotGrammarValue(std::uint16_t surfaceSlot,
                                                                       std::int32_t classNumber) const
{
	const bool hasClass = classNumber != UndefinedClass;
	const auto inText = [&]() -> auto&
	{
		return hasClass ? GetGrammarValueByClass(classNumber) : SentenceGrammarValue;
	};
	if (!RuleSlots.Contains(surfaceSlot))
		return inText();
	const CGrammarValueSet& anywhere = hasClass ? GetGrammarValueByClassChain(classNumber) : UnitedGrammarValue;
	const auto keptCategories = Dictionary.SurfaceSlots()[surfaceSlot]->GetMovementAgreementCategories();
	if (AllRuleSlots.Contains(surfaceSlot) || keptCategories.empty())
		return anywhere;

	// Only a controller can fill it from elsewhere, and that keeps these categories as the text has them.
	const auto [cached, isNew] = GrammarValueBySlotAndClass.try_emplace(PairKey(surfaceSlot, classNumber));
	// If either side is null, the new entry stays null, and that is the remembered answer: nothing
	// can fill the slot.
	if (isNew && !anywhere.IsNull() && !inText().IsNull()) {
		cached->second = anywhere;
		cached->second.CopyCategories(keptCategories, inText());
	}
	return cached->second;
}

const CGrammarValueSet& CGenericConstituentsGraph::GetSlotFillerValue(const CSurfaceSlotInstance& slot) const
{
	return GetSlotGrammarValue(slot.GetSlotNumber(), slot.GetRequiredClass());
}

const CGrammarValueSet& CGenericConstituentsGraph::GetGrammarValueByExpression(std::uint16_t surfaceSlot) const
{
	const CSurfaceSlot& slot = *Dictionary.SurfaceSlots()[surfaceSlot];
	// A grammar slot is answered from the words of its filler class when the text has some. If
	// not, it falls back to the expression like other slots.
	if (slot.GetType() == TSurfaceSlotType::Grammar) {
		if (const CGrammarValueSet& ofClass = GetGrammarValueByClass(slot.GetFillerClass()); !ofClass.IsNull())
			return ofClass;
	}
	if (const auto cached = GrammarValueBySlotExpression.find(surfaceSlot);
	    cached != GrammarValueBySlotExpression.end())
		return cached->second;

	CGrammarValueSet united = CGrammarValueSet::CreateUniversal(Dictionary, CGrammarValueSet::TValues::None);
	// Each table is tested on its own, by what its words offer in the text, and joins as a whole
	// if it passes. When tables A and C of three satisfy the expression, the answer is A and C
	// together; when none does, it is an empty universal value, not a null one.
	for (const CGrammarValueSet& value : LayoutFilterValues) {
		if (CGrammarValueExpression::IsSatisfied(slot.GetFillerExpression(), value))
			united.Unite(GetUniversalValue(value));
	}
	return GrammarValueBySlotExpression.emplace(surfaceSlot, std::move(united)).first->second;
}

// --- Collocations

void CGenericConstituentsGraph::CollectRuleNodes(const CModels& models)
{
	for (const CGenericModel* const model : models) {
		// Indexing alone makes the entry, so a root shared by several models is kept once and what
		// is already stored for it stays.
		for (const CGenericCollocationEntry& root : model->Family->CollocationRoots)
			RuleNodeSet[root.Item];
	}
}

// A leaf is left out where its parent names classes: their link is found from there.
static void fileCollocationItemsBelow(const CCollocationItem& parent, CGenericModel::CCollocationItemsByClass& items)
{
	for (const CCollocationItem& child : parent.GetChildren()) {
		// Take a parent with class 3 and a leaf with class 8: the leaf is not filed under 8. It is
		// filed if the parent names no classes, or if it has children of its own.
		if (child.HasChildren() || parent.GetClasses().IsAbsent()) {
			for (const std::int32_t classNumber : child.GetClasses())
				items[classNumber].push_back(&child);
		}
		fileCollocationItemsBelow(child, items);
	}
}

// Reads the roots that CollectRuleNodes has gathered, so that must have run for the models first.
// The roots themselves aren't filed under classes here, only the items below them.
void CGenericConstituentsGraph::IndexRuleNodes()
{
	CGenericModel::CCollocationItemsByClass items;
	for (const auto& [root, nothing] : RuleNodeSet)
		fileCollocationItemsBelow(*root, items);
	// Also without any item: models list their own roots in the same step.
	for (const CModels* const models : GetModelLists()) {
		for (CGenericModel* const model : *models)
			model->CollectCollocations(items);
	}
}

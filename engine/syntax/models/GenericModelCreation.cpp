// How a graph makes the models of its words: one for each paradigm that some of their lexemes and classes can take.

#include "dictionary/words/Lexeme.h"
#include "foundation/SortedNumbers.h"
#include "syntax/models/GenericModel.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/GenericLexicalArc.h"
#include "syntax/trees/TextMarkupChecker.h"

// --- The value of a lexeme

static void selectDefaultWordForm(CGrammarValueSet& value)
{
	// The result of each selection is ignored, so a category that refuses its default grammeme
	// does not stop the rest.
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	for (const TGrammarCategory category : table.GetFormCategories())
		value.SelectGrammeme(CGrammarCategory::Get(&table, category).GetDefaultGrammeme());
}

// The filled slot category and the analysis grammeme are conditions: if the value refuses either,
// the lexeme has no value here. The presence category is only a preference, so its result is not
// looked at.
static bool selectGrammemesOfAnalysis(CGrammarValueSet& value)
{
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	if (!value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::FilledSlotCategory)) ||
	    !value.SelectGrammeme(header.AnalysisGrammeme))
		return false;
	// A word is overt unless its value says that it can't be.
	value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::PresenceCategory));
	return true;
}

// Narrows the defaults of the paradigm step by step: by the value of the word, by the grammemes of
// the lexeme, by those of analysis, and last by the expression of the paradigm, which must see all
// the earlier choices. A null wordValue stands for a word whose form is not given.
bool GetLexemeGrammarValueForParadigm(const CGrammarValueSet* wordValue, const CLexeme& lexeme,
                                      const CSyntParadigm& paradigm, CGrammarValueSet& result)
{
	CGrammarValueSet value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	if (wordValue != nullptr)
		value.CopyValuesFrom(*wordValue);
	if (!paradigm.SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes(), value))
		return false;
	// A given word value already tells the form, and choosing defaults over it would lose the
	// other forms it allows.
	if (wordValue == nullptr)
		selectDefaultWordForm(value);
	if (!selectGrammemesOfAnalysis(value) || !CGrammarValueExpression::Filter(paradigm.GetExpression(), value))
		return false;
	// Assigned only after all checks, so the caller's result is unchanged when false is returned.
	result = std::move(value);
	return true;
}

// --- One model

static bool batchHasLexemeOfClass(std::span<const CModelVariant> batch, std::int32_t classNumber)
{
	// The binary search needs the lexical variants of each lexeme in ascending order.
	return std::ranges::any_of(batch, [&](const CModelVariant& variant) {
		return std::ranges::any_of(variant.Lexemes, [&](const CLexeme* lexeme) {
			return std::ranges::binary_search(lexeme->GetLexicalVariants(), classNumber);
		});
	});
}

// Returns the grammemes that have no form with all its function words in the graph. Suppose a
// grammeme has one form that needs words a and b, and another that needs c. With only a in the
// graph it is absent; with a and c the second form keeps it.
static CArray<TGrammeme> findGrammemesOfAbsentWords(const CGenericConstituentsGraph& graph,
                                                    const CSyntParadigm& paradigm)
{
	const CFunctionWordForms::CForms& forms = graph.QualityCalculator.FunctionWordForms().GetFormsOf(paradigm);
	const auto hasFunctionWords = [&](const CFunctionWordForms::CForm& form) {
		// A form that lists no function words passes, since none_of is true for an empty list.
		return std::ranges::none_of(form.FunctionWords,
		                            [&](std::int32_t word) { return graph.GetGrammarValueByClass(word).IsNull(); });
	};
	CArray<TGrammeme> absent;
	for (auto first = forms.begin(); first != forms.end();) {
		// Forms are taken in runs of one grammeme, so the forms of a grammeme must stand next to
		// each other. Otherwise a later run could report it absent although an earlier one has its
		// words.
		const auto last = std::ranges::find_if(first, forms.end(),
		                                       [&](const auto& form) { return form.Grammeme != first->Grammeme; });
		if (std::none_of(first, last, hasFunctionWords))
			absent.push_back(first->Grammeme);
		first = last;
	}
	return absent;
}

// A noun is no place in a sentence without prepositions. Known from the start, that rules out most omitted words.
static void dropFormsOfAbsentFunctionWords(const CGenericConstituentsGraph& graph, const CSyntParadigm& paradigm,
                                           CGrammarValueSet& value)
{
	// The answer is found once for each paradigm in a graph and then reused. Class values that the
	// graph gains after the first call for a paradigm no longer change it.
	const auto [known, isNew] = graph.GrammemesOfAbsentWords.try_emplace(&paradigm);
	if (isNew)
		known->second = findGrammemesOfAbsentWords(graph, paradigm);
	for (const TGrammeme grammeme : known->second)
		value.ExcludeGrammeme(grammeme);
}

// Makes at most one model from the batch. Its value is the union over all accepted classes, each
// tried with the united values of all arcs, so it can be wider than what a single arc or class
// allows.
void CGenericConstituentsGraph::CreateModelForBatch(std::span<CModelVariant> batch,
                                                    std::span<const std::int32_t> classes,
                                                    const CSyntParadigm& paradigm, CModels& models)
{
	CGrammarValueSet wordsValue;
	for (CModelVariant& variant : batch) {
		CompactGrammarValueSets(variant.GrammarValues);
		for (const CGrammarValueSet& value : variant.GrammarValues)
			wordsValue.Unite(value);
	}

	CShortArray<const CSemanticClass*, 32> accepted;
	CGrammarValueSet modelValue;
	for (const std::int32_t number : classes) {
		// The class list covers all arcs of the builder, while a batch may hold just some of them.
		if (!batchHasLexemeOfClass(batch, number))
			continue;
		const CSemanticClass* const lexicalClass = Dictionary.GetClass(number);
		// Each class narrows a copy of its own; otherwise the grammemes of one class would
		// restrict the next.
		CGrammarValueSet classValue = wordsValue;
		// Function words are never conjuncts.
		if (paradigm.MatchesSyntForm(lexicalClass->GetClassifyingGrammemes(), classValue) &&
		    (!lexicalClass->IsGrammatical() || SelectFixedGrammemes(classValue))) {
			accepted.push_back(lexicalClass);
			modelValue.Unite(classValue);
		}
	}
	if (accepted.empty())
		return;
	dropFormsOfAbsentFunctionWords(*this, paradigm, modelValue);
	models.push_back(new CGenericModel(*this, batch, modelValue, paradigm, accepted));
}

// --- All models of some arcs

namespace {

// Sorts out the candidate classes once, then goes through the paradigms and collects a variant for
// each fitting arc. Full batches are handed to the graph, which adds the models to the caller's
// list.
class CArcModelsBuilder {
public:
	// Reads the first arc at once, so there must be one; CreateModelsForArcs verifies that before
	// it makes a builder.
	CArcModelsBuilder(CGenericConstituentsGraph& graph, std::span<const CGenericLexicalArc* const> arcs,
	                  std::span<const CLexeme* const> givenLexemes, CGenericConstituentsGraph::CModels& models)
		: graph(graph),
		  arcs(arcs),
		  givenLexemes(givenLexemes),
		  models(models),
		  markup(CTextMarkupChecker::Current()),
		  markupItem(markup.FindSegmentItem(*arcs.front()))
	{
	}

	void Build();

private:
	using CClassNumbers = CShortArray<std::int32_t, 32>; // ascending

	CGenericConstituentsGraph& graph;
	const std::span<const CGenericLexicalArc* const> arcs;
	// If not empty, these replace the lexemes of every arc.
	const std::span<const CLexeme* const> givenLexemes;
	CGenericConstituentsGraph::CModels& models;
	// Must stay declared before markupItem, which is initialized from it.
	const CTextMarkupChecker markup;
	const CTextMarkupItem* const markupItem; // the arcs lie over the same text, so it is that of them all
	// Empty whenever work on a paradigm begins, since variants of different paradigms can't share
	// a model.
	CArray<CModelVariant> batch;

	std::span<const CLexeme* const> lexemesOf(const CGenericLexicalArc& arc) const
	{
		return givenLexemes.empty() ? std::span(arc.Lexemes) : givenLexemes;
	}
	CClassNumbers collectClasses() const;
	void CreateModelsForAllParadigms(const CClassNumbers& classes);
	void CreateModelsForParadigm(const CClassNumbers& classes, const CSyntParadigm& paradigm);
	bool hasPrescribedCategories(const CSyntParadigm& paradigm) const;
	void addLexeme(const CLexeme& lexeme, const CSyntParadigm& paradigm, CModelVariant& variant) const;
	void finishBatch(const CClassNumbers& classes, const CSyntParadigm& paradigm);
};

void CArcModelsBuilder::Build()
{
	// Function words behave too differently to share a model with other meanings.
	CClassNumbers contentClasses;
	// Both lists are filled in the ascending order of collectClasses, which the binary search in
	// CreateModelsForParadigm relies on.
	CClassNumbers grammaticalClasses;
	for (const std::int32_t number : collectClasses()) {
		const CSemanticClass& lexicalClass = *graph.Dictionary.GetClass(number);
		if (CTextMarkupChecker::IsCompatible(markupItem, lexicalClass) && graph.CheckClassIdioms(lexicalClass))
			(lexicalClass.IsGrammatical() ? grammaticalClasses : contentClasses).push_back(number);
	}
	CreateModelsForAllParadigms(contentClasses);
	CreateModelsForAllParadigms(grammaticalClasses);
}

CArcModelsBuilder::CClassNumbers CArcModelsBuilder::collectClasses() const
{
	CClassNumbers classes;
	for (const CGenericLexicalArc* const arc : arcs) {
		for (const CLexeme* const lexeme : lexemesOf(*arc))
			MergeSorted(classes, lexeme->GetLexicalVariants());
	}
	return classes;
}

void CArcModelsBuilder::CreateModelsForAllParadigms(const CClassNumbers& classes)
{
	if (classes.empty())
		return;
	for (const CSyntParadigm* const paradigm : graph.Dictionary.SyntParadigms()) {
		if (hasPrescribedCategories(*paradigm))
			CreateModelsForParadigm(classes, *paradigm);
	}
}

bool CArcModelsBuilder::hasPrescribedCategories(const CSyntParadigm& paradigm) const
{
	// Only the presence of the categories is tested here, to skip hopeless paradigms early. The
	// values themselves are checked for each lexeme in addLexeme.
	return markupItem == nullptr ||
	       std::ranges::all_of(markupItem->GrammarValue, [&](const CMarkupGrammarValue& prescribed) {
			   return paradigm.GetCategoryTable().HasCategory(prescribed.Category);
		   });
}

void CArcModelsBuilder::CreateModelsForParadigm(const CClassNumbers& classes, const CSyntParadigm& paradigm)
{
	// A lexeme with both content and grammatical classes takes part in both passes, each time for
	// the classes of that pass only.
	const auto isCandidate = [&](std::int32_t number) { return std::ranges::binary_search(classes, number); };
	for (const CGenericLexicalArc* const arc : arcs) {
		CModelVariant variant;
		// Set before any lexeme is added, because addLexeme reads the arc from the variant.
		variant.Arc = arc;
		for (const CLexeme* const lexeme : lexemesOf(*arc)) {
			if (paradigm.AllowsGrammemesOf(*lexeme) && std::ranges::any_of(lexeme->GetLexicalVariants(), isCandidate))
				addLexeme(*lexeme, paradigm, variant);
		}
		// An arc without fitting lexemes takes no place in the batch.
		if (variant.Lexemes.empty())
			continue;
		batch.push_back(std::move(variant));
		// A model holds a limited number of arcs. One fitting arc more than the limit gives two
		// batches, the second with a single variant.
		if (batch.size() == CGenericModel::MaxArcCount)
			finishBatch(classes, paradigm);
	}
	if (!batch.empty())
		finishBatch(classes, paradigm);
}

// Adds the lexeme with the values that it has in the paradigm, if there are any.
void CArcModelsBuilder::addLexeme(const CLexeme& lexeme, const CSyntParadigm& paradigm, CModelVariant& variant) const
{
	const CGenericLexicalArc& arc = *variant.Arc;
	// The values of all lexemes of the arc go into one list, so only its growth shows whether this
	// lexeme fits. If it held 3 values and now holds 5, the lexeme is kept; if it still holds 3,
	// it is left out.
	const std::size_t oldCount = variant.GrammarValues.size();
	const auto addValue = [&](const CGrammarValueSet* wordValue) {
		CGrammarValueSet value;
		if (GetLexemeGrammarValueForParadigm(wordValue, lexeme, paradigm, value) &&
		    markup.CheckSegmentGrammarValue(arc, value))
			variant.GrammarValues.push_back(std::move(value));
	};
	// An arc without values gets one try with the default word form, and the loop below then has
	// nothing to do.
	if (arc.GrammarValueSets.empty())
		addValue(nullptr);
	for (const CGrammarValueSet& wordValue : arc.GrammarValueSets)
		addValue(&wordValue);
	if (variant.GrammarValues.size() > oldCount)
		variant.Lexemes.push_back(&lexeme);
}

void CArcModelsBuilder::finishBatch(const CClassNumbers& classes, const CSyntParadigm& paradigm)
{
	graph.CreateModelForBatch(batch, classes, paradigm, models);
	batch.clear();
}

} // namespace

void CGenericConstituentsGraph::CreateModelsForArcs(std::span<const CGenericLexicalArc* const> arcs,
                                                    std::span<const CLexeme* const> lexemes, CModels& models)
{
	Verify(!arcs.empty(), "no arcs to make models for");
	// The models found replace what the caller had in the list, also when none are found.
	models.clear();
	CArcModelsBuilder(*this, arcs, lexemes, models).Build();
}

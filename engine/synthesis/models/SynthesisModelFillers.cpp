// Words that the language wants where the meaning has none, such as articles.

#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/models/GenericModel.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CModelHolder = std::unique_ptr<CSynthesisModel>;

// A word that is spelled out, and that nobody coordinates or shares.
CGrammarValueSet makePlainFillerValue(const CSemanticDictionary& dictionary)
{
	const CMainHeader& header = dictionary.Header();
	CGrammarValueSet value = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
	value.SelectGrammeme(header.SynthesisGrammeme);
	value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::PresenceCategory));
	value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::CommonChildCategory));
	SelectFixedGrammemes(value);
	return value;
}

// Makes the model of a filler in one paradigm after the other.
class CSlotFillerMaker {
public:
	CSlotFillerMaker(const CSurfaceSlotInstance& instance, const CSemanticClass& fillerClass)
		: instance(instance), fillerClass(fillerClass), value(makePlainFillerValue(CSemanticDictionary::Of(&instance)))
	{
		// Those that stand for the class have words for it too.
		CArray<const CSemanticClass*> classes(1, &fillerClass);
		fillerClass.CollectLinkedObjectsRecursively(classes);
		for (const CSemanticClass* const each : classes) {
			if (!each->GetLexemes().empty())
				classesWithWords.push_back(each);
		}
	}

	// Narrows the parent to what goes with some filler, and answers whether there is any.
	bool FindLexemes(CGrammarValueSet& parentValue)
	{
		if (!instance.RestrictFillerAndParentGrammarValues(value, parentValue))
			return false;
		const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&instance);
		for (const CSemanticClass* const each : classesWithWords) {
			for (const std::int32_t number : each->GetLexemes()) {
				const CLexeme* const lexeme = dictionary.GetLexeme(number);
				CGrammarValueSet selected = value;
				CGrammarValueSet parentOfLexeme = parentValue;
				if (std::ranges::find(lexemes, lexeme) == lexemes.end() &&
				    selected.SelectGrammemes(lexeme->GetClassifyingGrammemes()) &&
				    instance.RestrictFillerAndParentGrammarValues(selected, parentOfLexeme)) {
					lexemes.push_back(lexeme);
					lexemeValue.Unite(selected);
				}
			}
		}
		return !lexemes.empty();
	}

	// May be missing. The parent is narrowed to what goes with this one.
	CModelHolder MakeInParadigm(const CSyntParadigm& paradigm, CGrammarValueSet& parentValue) const
	{
		using enum TSurfaceSlotType;
		if (!CGrammarValueExpression::IsSatisfied(paradigm.GetExpression(), value))
			return nullptr;
		const CGrammarValueSet fillerValue = findValueInParadigm(paradigm, parentValue);
		CGrammarValueSet initial = CSynthesisModel::CalculateInitialGrammarValue(
			paradigm, fillerClass, lexemes, CSynthesisModel::TLexemes::With, CSynthesisModel::TEmergency::No);
		if (fillerValue.IsNull() || initial.IsNull() || !initial.IntersectCheckingCategories(fillerValue))
			return nullptr;

		auto model = std::make_unique<CSynthesisModel>(
			fillerClass, nullptr, nullptr, lexemes, paradigm, initial, CSynthesisModel::TLexemes::With,
			CSynthesisModel::TProform::Never, CSynthesisModel::TEmergency::No);
		// Only other such words may depend on it.
		const bool isPossible = !model->IsImpossible() &&
		                        model->RestrictByFilledSlots({Lexical, Idiomatic, MovementResult, Core}, {}) &&
		                        instance.CheckFillerGrammarValue(model->GrammarValue, parentValue);
		return isPossible ? std::move(model) : nullptr;
	}

private:
	const CSurfaceSlotInstance& instance;
	const CSemanticClass& fillerClass;
	CArray<const CSemanticClass*> classesWithWords;
	CArray<const CLexeme*> lexemes;
	CGrammarValueSet value;       // of any filler …
	CGrammarValueSet lexemeValue; // … and of one that is called by one of the lexemes

	// Null if none of the words can have the paradigm.
	CGrammarValueSet findValueInParadigm(const CSyntParadigm& paradigm, CGrammarValueSet& parentValue) const
	{
		const CGrammarCategoryTable& table = paradigm.GetCategoryTable();
		CGrammarValueSet wordValue = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
		wordValue.UniteCategories(table.GetCategories(), lexemeValue);
		if (!CGrammarValueExpression::Filter(paradigm.GetExpression(), wordValue))
			return {};
		CGrammarValueSet united;
		for (const CSemanticClass* const each : classesWithWords) {
			CGrammarValueSet classValue = wordValue;
			if (paradigm.MatchesSyntForm(each->GetClassifyingGrammemes(), classValue))
				united.Unite(classValue);
		}
		if (united.IsNull() || !instance.RestrictFillerAndParentGrammarValues(united, parentValue))
			return {};
		const bool isSpelled = std::ranges::any_of(lexemes, [&](const CLexeme* lexeme) {
			CGrammarValueSet selected = united;
			return paradigm.SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes(), selected) &&
			       CGrammarValueExpression::Filter(paradigm.GetExpression(), selected) &&
			       instance.CheckFillerGrammarValue(selected, parentValue);
		});
		return isSpelled ? united : CGrammarValueSet();
	}
};

} // namespace

CModelHolder CSynthesisModel::CreateSlotFillerModel(const CSurfaceSlotInstance& instance, CSynthesisModel& parent)
{
	const CSemanticDictionary& dictionary = parent.GetDictionary();
	const CSemanticClass* const fillerClass = dictionary.GetClass(instance.GetRequiredClass());
	Verify(fillerClass != nullptr, "a slot that wants no certain word");
	CSlotFillerMaker maker(instance, *fillerClass);
	CGrammarValueSet parentOfAny = parent.GrammarValue;
	if (!maker.FindLexemes(parentOfAny))
		return nullptr;
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		CGrammarValueSet parentValue = parentOfAny; // what one paradigm does to it is no concern of the next
		if (CModelHolder model = maker.MakeInParadigm(*paradigm, parentValue)) {
			parent.IsApplied = parent.IsApplied && parentValue == parent.GrammarValue;
			parent.GrammarValue = std::move(parentValue);
			return model;
		}
	}
	return nullptr;
}

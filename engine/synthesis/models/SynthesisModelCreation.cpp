// How models begin: with all that their class allows in a paradigm.

#include "context/EngineContext.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/FormSettling.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CModelHolder = std::unique_ptr<CSynthesisModel>;

bool isProformClass(const CSemanticClass& lexicalClass)
{
	return lexicalClass.GetNumber() == CMainHeader::Of(&lexicalClass).ProformClass;
}

// A constructor can't answer null, so it clears the grammar value instead; here that becomes a
// null answer, and the impossible model is destroyed with the parameter.
CModelHolder unlessImpossible(CModelHolder model) { return model->IsImpossible() ? nullptr : std::move(model); }

bool selectProform(CGrammarValueSet& value)
{
	// A table that lacks the category has nothing to narrow, which counts as success and leaves
	// the value as it was.
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	return !value.GetCategoryTable().HasCategory(header.PresenceCategory) ||
	       value.SelectGrammeme(header.ProformGrammeme);
}

// What holds for a proform in any paradigm; null if its class has no lexeme for it.
CGrammarValueSet getProformValue(const CSemanticDictionary& dictionary, const CSemanticClass* pronounClass,
                                 CArray<const CLexeme*>& lexemes)
{
	// The value is over the categories of the whole dictionary, because no paradigm is known yet;
	// CreateProformModels later intersects it in the categories of each paradigm.
	CGrammarValueSet value = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
	if (pronounClass == nullptr)
		return selectProform(value) ? value : CGrammarValueSet();
	CSynthesisModel::CollectClassLexemes(*pronounClass, nullptr, lexemes);
	return RestrictGrammarValueByLexemeList(value, lexemes, nullptr) ? value : CGrammarValueSet();
}

} // namespace

CSynthesisModel::CSynthesisModel(const CSemanticClass& lexicalClass, const CSemanticClass* pronounClass,
                                 const CEllipsisTemplateItem* ellipsisItem, std::span<const CLexeme* const> lexemes,
                                 const CSyntParadigm& paradigm, const CGrammarValueSet& value, TLexemes lexemesWanted,
                                 TProform proform, TEmergency emergency)
	: LexicalClass(&lexicalClass),
	  PronounClass(pronounClass),
	  GrammarValue(value),
	  CanBeProform(proform == TProform::Possible),
	  IsEmergency(emergency == TEmergency::Yes),
	  EllipsisTemplateItem(ellipsisItem),
	  SyntParadigm(&paradigm)
{
	// The order matters: openLevels looks at the lexemes to decide about idiomatic levels, and
	// settles trivial levels against the value that has been narrowed by then.
	if (lexemesWanted == TLexemes::With)
		collectLexemes(lexemes);
	else
		Verify(lexemes.empty(), "lexemes for a model that has none");
	if (!GrammarValue.SelectGrammeme(CMainHeader::Of(&paradigm).SynthesisGrammeme) && !IsEmergency)
		GrammarValue.Clear();
	openLevels();
	// An impossible model isn't applied at all. Where applying fails, an ordinary model is marked
	// as impossible, while an emergency model goes on with what is left of its value.
	if (!IsImpossible() && !ApplyGrammarValue() && !IsEmergency)
		GrammarValue.Clear();
	// Taken last, so that it includes what the lexemes and forms have narrowed;
	// CloneWithoutLexemes starts again from this value.
	InvariantGrammarValue = GrammarValue;
}

void CSynthesisModel::collectLexemes(std::span<const CLexeme* const> lexemes)
{
	const CLexeme* const ellipsisLexeme = EllipsisTemplateItem != nullptr ? EllipsisTemplateItem->GetLexeme() : nullptr;
	// Callers with a pronoun class or an ellipsis lexeme must pass an empty list, even if they
	// used lexemes to calculate the value.
	Verify(lexemes.empty() || (ellipsisLexeme == nullptr && PronounClass == nullptr),
	       "lexemes for a model that knows its own");
	if (ellipsisLexeme != nullptr)
		Lexemes.push_back(ellipsisLexeme);
	else if (!lexemes.empty())
		Lexemes.assign(lexemes.begin(), lexemes.end());
	else
		CollectClassLexemes(PronounClass != nullptr ? *PronounClass : *LexicalClass, SyntParadigm, Lexemes);

	// A possible proform may lack lexemes, but not if it has a pronoun class: then a word of that
	// class has to be found.
	const bool canDoWithout = IsEmergency || (CanBeProform && PronounClass == nullptr);
	if (Lexemes.empty() && !canDoWithout)
		GrammarValue.Clear();
}

void CSynthesisModel::openLevels()
{
	const bool isOrdinaryWord = !Lexemes.empty() && PronounClass == nullptr && !CanBeProform;
	const auto levels = MakeObject<CParadigmLevelList>();
	SyntParadigm->CollectLevels(*LexicalClass, *levels,
	                            isOrdinaryWord ? CSyntParadigm::TIdiomaticLevels::With
	                                           : CSyntParadigm::TIdiomaticLevels::Without);
	// Goes backwards, so that erasing a level doesn't shift those still to be visited. Closing a
	// level also narrows the value against which the next ones are tested.
	for (std::size_t i = levels->size(); i-- > 0;) {
		if (closeTrivialLevel(*(*levels)[i]))
			levels->erase(levels->begin() + i);
	}
	// Levels closed above are missing from both lists. The two share one object until later steps
	// give the model another list of open levels.
	AllLevels = OpenLevels = levels;
	ChosenForms.resize(levels->size());

	const CEnumSet<TGenre> allowedGenres = GetCurrentEngineContext().Switches.AllowedGenres;
	// Counts forms of other genres too, since the numbers must agree with GetFirstForm. With
	// levels of 3 and 2 forms the second level has the numbers 3 and 4, even if form 1 isn't
	// allowed.
	int number = 0;
	for (const CSyntParadigmLevel* const level : *levels) {
		for (const CSyntForm* const form : *level) {
			if (allowedGenres.Contains(form->GetGenre()))
				AllowedForms.Add(number);
			++number;
		}
	}
}

// Drops a level whose only form is empty, once the value says all that this form asks for. An open
// one stays in the list, to be asked again when the value is narrower.
bool CSynthesisModel::closeTrivialLevel(const CSyntParadigmLevel& level)
{
	if (level.Count() != 1 || !level[0]->IsEmpty())
		return false;
	switch (SettleForm(*level[0], GrammarValue)) {
	case TFormSettling::Settled:
		// The level disappears from the lists, so the quality of its form has to be kept here.
		FixedFormsQuality += qualityCalculator().ObjectQualities().GetSyntFormQuality(*level[0]);
		return true;
	case TFormSettling::Impossible:
		// This happens to emergency models as well; CreateForClass gives them their value back.
		GrammarValue.Clear();
		[[fallthrough]];
	case TFormSettling::Open:
		return false;
	}
	GenerateInternalError("no such way to settle a form");
}

void CSynthesisModel::TakeStateFrom(CSynthesisModel&& other)
{
	// The class and the paradigm are const members and can't be taken over, so they must be the
	// same already. A new member that trials may change has to be added to the list below, or its
	// change is lost when a trial wins.
	Verify(LexicalClass == other.LexicalClass && SyntParadigm == other.SyntParadigm,
	       "a model takes the state of one of another kind");
	Lexemes = std::move(other.Lexemes);
	GrammarValue = std::move(other.GrammarValue);
	InvariantGrammarValue = std::move(other.InvariantGrammarValue);
	CanBeProform = other.CanBeProform;
	IsApplied = other.IsApplied;
	IsEmergency = other.IsEmergency;
	RequiredFillingRuleVariant = other.RequiredFillingRuleVariant;
	AllLevels = std::move(other.AllLevels);
	OpenLevels = std::move(other.OpenLevels);
	ChosenForms = std::move(other.ChosenForms);
	AllowedForms = std::move(other.AllowedForms);
	FixedFormsQuality = other.FixedFormsQuality;
}

// --- What a class brings along

void CSynthesisModel::CollectClassLexemes(const CSemanticClass& lexicalClass, const CSyntParadigm* paradigm,
                                          CArray<const CLexeme*>& lexemes)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexicalClass);
	const auto isPoor = [&](const CLexeme* lexeme) {
		return dictionary.IsBadLexemeForSynthesis(lexeme->GetNumber(), lexicalClass.GetNumber());
	};
	lexemes.clear();
	for (const std::int32_t number : lexicalClass.GetLexemes()) {
		const CLexeme* const lexeme = dictionary.GetLexeme(number);
		if (paradigm == nullptr || paradigm->AllowsGrammemesOf(*lexeme))
			lexemes.push_back(lexeme);
	}
	// Judged after the paradigm has made its selection: of three fitting lexemes with one poor,
	// two stay; if all three are poor, all three stay.
	if (!std::ranges::all_of(lexemes, isPoor))
		std::erase_if(lexemes, isPoor);
}

CGrammarValueSet CSynthesisModel::CalculateInitialGrammarValue(const CSyntParadigm& paradigm,
                                                               const CSemanticClass& lexicalClass,
                                                               std::span<const CLexeme* const> lexemes,
                                                               TLexemes lexemesWanted, TEmergency emergency)
{
	CGrammarValueSet value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	// This refusal is final, even in an emergency.
	if (!CGrammarValueExpression::Filter(paradigm.GetExpression(), value))
		return {};

	// In an emergency the steps that fail are left out.
	const auto isNarrowed = [&] {
		// The first step that fails ends the narrowing, so in an emergency the later ones aren't
		// tried either and the value keeps what the earlier ones did.
		if (!paradigm.MatchesSyntForm(lexicalClass.GetClassifyingGrammemes(), value) ||
		    (lexemesWanted == TLexemes::Without && !selectProform(value)))
			return false;
		// A copy, because the restriction drops lexemes from the list it is given. An empty list
		// asks for nothing.
		CArray<const CLexeme*> fitting(lexemes.begin(), lexemes.end());
		return fitting.empty() || RestrictGrammarValueByLexemeList(value, fitting, &paradigm);
	};
	return isNarrowed() || emergency == TEmergency::Yes ? value : CGrammarValueSet();
}

// --- Models of a class

CModelHolder CSynthesisModel::CreateForClass(const CSemanticClass& lexicalClass, const CSyntParadigm& paradigm,
                                             TProform proform, TEmergency emergency)
{
	const TLexemes lexemesWanted = isProformClass(lexicalClass) ? TLexemes::Without : TLexemes::With;
	if (lexemesWanted == TLexemes::Without)
		proform = TProform::Possible;
	CArray<const CLexeme*> lexemes;
	// Lexemes narrow the value only when a word is required; a constituent that may do without one
	// isn't bound to what they allow.
	if (proform == TProform::Never)
		CollectClassLexemes(lexicalClass, &paradigm, lexemes);
	const CGrammarValueSet value =
		CalculateInitialGrammarValue(paradigm, lexicalClass, lexemes, lexemesWanted, emergency);
	if (value.IsNull())
		return nullptr;

	CModelHolder model(
		new CSynthesisModel(lexicalClass, nullptr, nullptr, {}, paradigm, value, lexemesWanted, proform, emergency));
	// The constructor can clear even an emergency model, for one when a trivial level refuses its
	// value. It then gets back the value it began with, as its invariant value too.
	if (model->IsImpossible() && emergency == TEmergency::Yes)
		model->GrammarValue = model->InvariantGrammarValue = value;
	return unlessImpossible(std::move(model));
}

void CSynthesisModel::CreateProformModels(const CSemanticClass& lexicalClass, const CSemanticClass* pronounClass,
                                          CArray<CSynthesisModel*>& models)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexicalClass);
	const TLexemes lexemesWanted = pronounClass != nullptr ? TLexemes::With : TLexemes::Without;
	CArray<const CLexeme*> lexemes;
	// Null as well when the pronoun class has no usable lexeme; then no paradigm is tried and the
	// list stays as it was.
	const CGrammarValueSet proformValue = getProformValue(dictionary, pronounClass, lexemes);
	if (proformValue.IsNull())
		return;
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		CGrammarValueSet value =
			CalculateInitialGrammarValue(*paradigm, lexicalClass, lexemes, lexemesWanted, TEmergency::No);
		if (value.IsNull() || !value.IntersectCategories(paradigm->GetCategoryTable().GetCategories(), proformValue))
			continue;
		// The lexemes collected above served only to narrow the value; the constructor finds those
		// of the pronoun class that the paradigm allows. Without a pronoun class, no lexemes
		// together with Never make IsProform true for good.
		auto model =
			unlessImpossible(CModelHolder(new CSynthesisModel(lexicalClass, pronounClass, nullptr, {}, *paradigm, value,
		                                                      lexemesWanted, TProform::Never, TEmergency::No)));
		// Appended to what the list already has, as a plain pointer that the holder no longer
		// owns.
		if (model != nullptr)
			models.push_back(model.release());
	}
}

// --- Models like this one

CModelHolder CSynthesisModel::CloneWithParadigm(const CSyntParadigm& paradigm, TProform proform) const
{
	std::span<const CLexeme* const> lexemes;
	// The present lexemes only help to calculate the value. The constructor gets an empty list and
	// collects anew, since another paradigm may take other words.
	if (proform == TProform::Never)
		lexemes = Lexemes;
	const CGrammarValueSet value =
		CalculateInitialGrammarValue(paradigm, *LexicalClass, lexemes, wantedLexemes(), emergency());
	if (value.IsNull())
		return nullptr;
	return unlessImpossible(CModelHolder(new CSynthesisModel(*LexicalClass, PronounClass, EllipsisTemplateItem, {},
	                                                         paradigm, value, wantedLexemes(), proform, emergency())));
}

CModelHolder CSynthesisModel::CloneWithoutLexemes() const
{
	// No check for an impossible result here, so callers have to ask IsImpossible rather than look
	// for null.
	return CModelHolder(new CSynthesisModel(*LexicalClass, PronounClass, EllipsisTemplateItem, {}, *SyntParadigm,
	                                        InvariantGrammarValue, wantedLexemes(),
	                                        CanBeProform ? TProform::Possible : TProform::Never, emergency()));
}

CModelHolder CSynthesisModel::CloneForEllipsisItem(const CEllipsisTemplateItem& item) const
{
	Verify(item.HasOmittedCore(), "the word of an ellipsis item is not left out");
	const CLexeme* const itemLexeme = item.GetLexeme();
	// The item's own lexeme takes the place of the model's. The span points to the local variable
	// above, which must outlive its use.
	const std::span<const CLexeme* const> lexemes =
		itemLexeme != nullptr ? std::span(&itemLexeme, 1) : std::span<const CLexeme* const>(Lexemes);
	// An item without members gets a model without lexemes, whose value must then allow a proform.
	const TLexemes lexemesWanted = item.GetMembers().IsEmpty() ? TLexemes::Without : wantedLexemes();
	CGrammarValueSet value =
		CalculateInitialGrammarValue(*SyntParadigm, *LexicalClass, lexemes, lexemesWanted, emergency());
	if (value.IsNull() || !item.FilterGrammarValue(value))
		return nullptr;
	// The list is empty because the constructor takes the lexeme from the item, or else collects
	// those of the class.
	return unlessImpossible(
		CModelHolder(new CSynthesisModel(*LexicalClass, PronounClass, &item, {}, *SyntParadigm, value, lexemesWanted,
	                                     CanBeProform ? TProform::Possible : TProform::Never, emergency())));
}

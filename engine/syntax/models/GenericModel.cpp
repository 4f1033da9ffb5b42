/*
 * Sets up a word's syntactic model from its variants, paradigm and classes, and offers the means
 * to void it again. The constructor copies one grammar value into the several value sets, takes in
 * the variants, derives class data, and then opens all slots and conjunction rules for later steps
 * to narrow. A voided model stays in place with its sets cleared, so callers have to test for it.
 * The two free functions answer questions about a paradigm and a value without needing a model.
 */
#include "syntax/models/GenericModel.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

CGenericModel::CGenericModel(CGenericConstituentsGraph& graph, std::span<const CModelVariant> variants,
                             const CGrammarValueSet& value, const CSyntParadigm& paradigm,
                             std::span<const CSemanticClass* const> classes)
	: ActiveClasses(CDynamicBitSet::Full(static_cast<int>(classes.size()))),
	  Paradigm(&paradigm),
	  GrammarValue(value),
	  FixedGrammemesValue(value),
	  SlotValue(value),
	  AgreementParentValue(value),
	  ParadigmGrammarValue(paradigm.GetDefaultGrammarValue(value)),
	  LevelValue(value),
	  FormValue(value)
{
	Verify(&value.GetCategoryTable() == &paradigm.GetCategoryTable(), "grammar values of another paradigm");
	// The local owner frees the family if a later step throws. Family is set at once because
	// GetGraph reads the graph through it.
	auto family = std::make_unique<CGenericModelFamily>(graph, GetDictionary(), classes);
	Family = family.get();
	IntakeVariants(variants);

	ComputeClassProperties();
	CollectClassIds();
	BuildClassSlotEntries();
	RecomputeParadigmGrammarValue();
	SelectFixedGrammemes(FixedGrammemesValue);

	// This overwrites CandidateSlots with the full set, so it has to run before
	// CollectCandidateSlots.
	allowAllSlotsAndRules();
	CollectCandidateSlots();
	LeftSideSlotsPresent = RightSideSlotsPresent = ParadigmHasSlotContent(paradigm);
	SpecialTextLength = CalculateSpecialTextLength();
	family.release(); // derived models may use it longer than this one lives
}

void CGenericModel::allowAllSlotsAndRules()
{
	const CSemanticDictionary& dictionary = GetDictionary();
	LevelByCategory.assign(dictionary.GrammarCategories().Count(), NoLevel);
	ConjunctionRulesA = ConjunctionRulesB = ConjunctionRulesC = GetGraph().CandidateConjunctionRules;
	LeftConjunctionSlots = CommonConjunctionSlots = RightConjunctionSlots = FormSlots = CandidateSlots =
		CDynamicBitSet::Full(dictionary.SurfaceSlots().Count());
}

void CGenericModel::MakeImpossible()
{
	// The empty class set alone is what IsImpossible tests; levels and child slots are left as
	// they were.
	ActiveClasses.Clear();
	GrammarValue.Clear();
	ParadigmGrammarValue = GrammarValue;
}

void CGenericModel::MakeImpossibleWithoutLevels()
{
	// Level numbers point into ParadigmLevels, so once that is emptied both the category index and
	// the child slots must lose theirs. The child slots themselves stay.
	MakeImpossible();
	ParadigmLevels.clear();
	std::ranges::fill(LevelByCategory, NoLevel);
	for (CChildSlot& slot : ChildSlots)
		slot.Level = CChildSlot::NoLevel;
}

const CQualityCalculator& CGenericModel::GetQualityCalculator() const { return GetGraph().QualityCalculator; }

CQuality CGenericModel::GetSyntFormQuality(const CSyntForm& form) const
{
	return GetQualityCalculator().ObjectQualities().GetSyntFormQuality(form);
}

CUnicodeString CGenericModel::GetDebugName() const
{
	const auto nameOf = [&](const void* object) {
		const CObjectDebugInfo* info = GetDictionary().GetDebugInfo().FindObjectDebugInfo(GetObjectId(object, object));
		return info != nullptr ? info->Name() : std::u16string_view();
	};

	CUnicodeString name;
	for (std::size_t i = 0; i < Lexemes.size(); ++i) {
		// Only neighbours are compared: lemmas run, run, runs give "run, runs", but run, runs, run
		// would show all three.
		if (i == 0 || Lexemes[i]->GetLemma() != Lexemes[i - 1]->GetLemma())
			(name += i == 0 ? u"\"" : u", ") += Lexemes[i]->GetLemma();
	}
	if (!Lexemes.empty())
		name += u'"';
	((name += u'<') += nameOf(Paradigm)) += u'>';
	if (EllipsisItems.size() == 1)
		(name += u'/') += nameOf(&EllipsisItems.front()->GetTemplate());
	if (IsImpossible())
		name += u"(filtered)";
	return name;
}

bool ParadigmHasSlotContent(const CSyntParadigm& paradigm)
{
	const auto opensSlots = [](const CSyntParadigmLevel* level) {
		// One form with a surface slot is enough for the whole level.
		return std::ranges::any_of(*level, [](const CSyntForm* form) { return !form->GetSurfaceSlots().IsEmpty(); });
	};
	if (std::ranges::any_of(paradigm.GetUniversalLevels(), opensSlots) ||
	    std::ranges::any_of(paradigm.GetLexicalLevels(), opensSlots))
		return true;

	// For such a category any class may bring a level of its own.
	const CGrammarCategoryTable& table = paradigm.GetCategoryTable();
	return std::ranges::any_of(table.GetCategories(), [&](TGrammarCategory category) {
		return table.GetRun(category).GetKind() == TGrammarCategoryKind::LexicalSyntactic;
	});
}

bool SelectFixedGrammemes(CGrammarValueSet& value)
{
	bool areAllowed = true;
	for (const auto category : {&CMainHeader::ConjunctionHeadCategory, &CMainHeader::NoConjunctionCategory,
	                            &CMainHeader::CoordinationCategory, &CMainHeader::DoubleConjunctionCategory})
		areAllowed &= value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category));
	return areAllowed;
}

// The model of a hypothesis's node: what all around the node lets its class be.
//
// In an emergency search a restriction that leaves nothing is taken back, and mostly charged.

#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/translations/Translation.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/collocations/CollocationSynthesizer.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/hypotheses/SynthesisRules.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CModelHolder = std::unique_ptr<CSynthesisModel>;

// Either end of a conjunction link counts, the head as well as the conjunct.
bool isCoordinated(const CSemanticStructure& structure, const CConstituent& node)
{
	return std::ranges::any_of(structure.ConjunctionLinks, [&](const CSemanticStructureConjunctionLink& link) {
		return link.Head->ID == node.ID || link.Conjunct->ID == node.ID;
	});
}

void selectNoCoordination(CGrammarValueSet& value)
{
	const CCoordinationGrammemes grammemes(value);
	for (const TGrammeme role :
	     {grammemes.NotFollowed, grammemes.NotPreceded, grammemes.NoLeftBracket, grammemes.Uncoordinated})
		value.SelectGrammeme(role);
}

// Where they have nothing in common, a translation has the last word.
void relaxConflictingCategories(CGrammarValueSet& value, const CGrammarValueSet& other)
{
	// Opening a conflicting category to all its values lets the model's value prevail later. If
	// the node says singular and the model plural, number becomes full, and intersecting it with
	// the model leaves plural. Categories that share a value keep what they have.
	for (const TGrammarCategory category : value.GetCategoryTable().GetCategories()) {
		if (!value.CategoriesIntersect(category, other))
			value.SetCategoryFull(category);
	}
}

bool namesSlot(const CTranslation* translation)
{
	return translation->GetTargetItem() != nullptr && translation->GetTargetItem()->HasSlotRestriction();
}

// Whether the words of the model are digits.
bool isWrittenInDigits(const CSynthesisModel& model)
{
	CArray<const CLexeme*> lexemes;
	model.GetAllowedLexemes(lexemes);
	// A single lexeme of another kind is enough to fail. An empty list passes.
	return std::ranges::all_of(lexemes, [](const CLexeme* lexeme) {
		return lexeme->HasLemma(u"#Number") || lexeme->HasLemma(u"#RomanNumber");
	});
}

// "1 book", but "21 книга" and "5 книг": the digits say which forms there are. True also for what is no number.
bool fitNumberText(const CSynthesizer& synthesizer, const CConstituent& node, CSynthesisModel& model)
{
	if (node.TextInfo == nullptr || node.TextInfo->Word.Text.empty() || !isWrittenInDigits(model))
		return true;
	constexpr CGrammarCategoryKinds morphological = {TGrammarCategoryKind::Morphological};
	const CGrammarValueConvertor& convertor = synthesizer.GetConvertor();
	CArray<Morphology::CWordAnalysisPtr> analyses;
	convertor.GetMorphology().AnalyseWord(
		node.TextInfo->Word.Text,
		Morphology::AF_ExactSpelling | Morphology::AF_CompoundParts | Morphology::AF_RareForms, analyses);
	// Gathers what the digits allow: the union of all number readings that agree with the model in
	// the morphological categories. If the model allows singular and plural but the digits are
	// read only as singular, singular is left.
	CGrammarValueSet numbers;
	for (const Morphology::CWordAnalysisPtr& analysis : analyses) {
		for (int variant = 0; analysis->IsNumber() && variant < analysis->GetVariantCount(); ++variant) {
			// Copied anew for each variant, because the intersection narrows the value in place.
			CGrammarValueSet value = model.InvariantGrammarValue;
			if (value.IntersectCategoriesOfKinds(
					morphological, convertor.ConvertMorphologyValue(analysis->GetVariantGrammarValue(variant))))
				numbers.Unite(value);
		}
	}
	CGrammarValueSet value = model.InvariantGrammarValue;
	// If nothing was gathered, the text has no number reading that suits the model, and the model
	// is left alone. Otherwise a failure means that the digits and the model can't be brought
	// together.
	return numbers.IsNull() ||
	       (value.IntersectCategoriesOfKinds(morphological, numbers) && model.SetInvariantGrammarValue(value));
}

} // namespace

// ==== The first model

CModelHolder CConstituentHypothesis::getOrCreateModel() const
{
	// An existing model is copied, so that the caller can narrow it without changing the node's
	// own.
	return Constituent->Model != nullptr ? std::make_unique<CSynthesisModel>(*Constituent->Model) : createModel();
}

// Null if the class can't be realised here.
CModelHolder CConstituentHypothesis::createModel() const
{
	// A node whose chain of links reaches a linked node may become a proform. For the same reason
	// it needn't keep to the words or digits of the source, which are tested below for other nodes
	// only.
	const bool isControlled = ChainReachesLinkedNode(*Constituent);
	const bool isEmergencyMode = Synthesizer.IsEmergencyMode();
	const auto create = [&](CSynthesisModel::TEmergency emergency) {
		using enum CSynthesisModel::TProform;
		CModelHolder model =
			CSynthesisModel::CreateForClass(*Class, *SyntParadigm, isControlled ? Possible : Never, emergency);
		if (model != nullptr)
			model->PreferredLexeme = Constituent->SourceLexeme;
		return model;
	};
	const auto hasRequiredValues = [&](CSynthesisModel& model) {
		// The node's own grammar value binds only an emergency hypothesis. That flag belongs to
		// the hypothesis and differs from the emergency mode of the synthesizer, which decides
		// whether a failed model gets another chance.
		return (RequiredGrammarValue.IsNull() || model.SetInvariantGrammarValue(RequiredGrammarValue)) &&
		       (!IsEmergency || Constituent->GrammarValue.IsNullOrClear() ||
		        model.SetInvariantGrammarValue(Constituent->GrammarValue));
	};
	CModelHolder model = create(CSynthesisModel::TEmergency::No);
	if (model == nullptr || !hasRequiredValues(*model)) {
		// The second model is created under looser terms and isn't asked for the required values
		// again.
		model = isEmergencyMode ? create(CSynthesisModel::TEmergency::Yes) : nullptr;
		if (model == nullptr)
			return nullptr;
	}

	// Taken before the slot and the source text narrow the model, since a failed attempt may leave
	// it partly narrowed.
	CModelHolder spare = isEmergencyMode ? std::make_unique<CSynthesisModel>(*model) : nullptr;
	CGrammarValueSet value = model->GrammarValue;
	// A node that fills a surface slot and stands in no conjunction link mustn't take a form that
	// calls for a conjunct.
	if (SurfaceSlotRef != nullptr && !isCoordinated(*Structure, *Constituent))
		selectNoCoordination(value);
	const bool fits = fitToSlot(*model, value) && (isControlled || (model->RestrictLexemesBySourceText(*Constituent) &&
	                                                                fitNumberText(Synthesizer, *Constituent, *model)));
	if (fits)
		return model;
	// The untouched copy is returned marked as an emergency; no penalty is added at this point.
	// Outside emergency mode there is no copy, and the result is null.
	if (spare != nullptr)
		spare->IsEmergency = true;
	return spare;
}

// Narrows the model to a value, as far as the slot takes it.
bool CConstituentHypothesis::fitToSlot(CSynthesisModel& model, CGrammarValueSet& value) const
{
	// Without a surface slot nothing restricts the filler, so any value fits.
	if (SurfaceSlotRef == nullptr)
		return true;
	Verify(Parent != nullptr, "a surface slot without a parent");
	return SurfaceSlotRef->RestrictFillerGrammarValue(value, Parent->GrammarValue) && model.RestrictGrammarValue(value);
}

// ==== The model that the rules see

CConstituentHypothesis* CConstituentHypothesis::ApplyModelAndRules(bool& isReshaped) const
{
	isReshaped = false;
	// The steps build on each other: the model is narrowed by collocations and translations, the
	// rules work on a clone that carries its grammar value, and then either the model is installed
	// or the node is reshaped. A null result means that the hypothesis can't be realised.
	CModelHolder model = CanBeExpanded() ? getOrCreateModel() : nullptr;
	if (model == nullptr)
		return nullptr;
	CHypothesisTrial trial(CloneIntoNewStructure(Parent));
	model = CCollocationSynthesizer(*trial).RestrictModel(*model);
	if (model == nullptr || !trial->restrictByTranslations(model, Constituent->Translations))
		return nullptr;

	// Must precede the rules, which work with the grammar value of the node. What they leave of it
	// is put back into the model by installModel.
	trial->Constituent->GrammarValue = model->InvariantGrammarValue;
	CSynthesisRulesApplier applier;
	const CQuality quality = applier.ApplyDictionaryRules(*trial->Structure, *trial->Constituent,
	                                                      CSynthesisRulesApplier::TStage::DuringStructure);
	if (!trial->IsAttachmentUnchanged(Parent))
		return nullptr;
	// The trial has been changed by the rules and is replaced by a reshaped clone. This branch
	// installs no model; the flag tells the caller that the tree is a different one.
	if (applier.HasReshapedNode()) {
		trial = reshapeWithModel(*model, applier);
		isReshaped = trial != nullptr;
	} else {
		trial->AddQuality(&CHypothesisQuality::Rule, quality);
		if (!trial->installModel(std::move(model)))
			return nullptr;
	}
	// No class of the parent is given yet, so the slot is judged by the child alone. The trial may
	// be null after a failed reshape.
	if (trial != nullptr)
		trial->CalculateSlotQuality(nullptr);
	return trial.release();
}

// Each translation is tried on a copy, which replaces the model only if it fits. In emergency mode
// the first misfit ends the loop: if the second of three fails, the first still holds, the third
// isn't tried, and one penalty is charged.
bool CConstituentHypothesis::restrictByTranslations(CModelHolder& model, std::span<CTranslation* const> translations)
{
	for (const CTranslation* const translation : translations) {
		if (!translation->HasTargetGrammarRestriction())
			continue;
		auto restricted = std::make_unique<CSynthesisModel>(*model);
		CGrammarValueSet value = restricted->InvariantGrammarValue;
		if (translation->RestrictGrammarValue(value) && restricted->SetInvariantGrammarValue(value)) {
			model = std::move(restricted);
			continue;
		}
		if (!Synthesizer.IsEmergencyMode())
			return false;
		chargeEmergency();
		break;
	}
	return true;
}

CHypothesisTrial CConstituentHypothesis::reshapeWithModel(const CSynthesisModel& model,
                                                          const CSynthesisRulesApplier& found) const
{
	CHypothesisTrial clone(CloneIntoNewStructure(Parent));
	// Done before the collocations are applied, so that the translations removed here don't act on
	// the tree.
	if (found.MovingSynthesisRule != nullptr)
		std::erase_if(clone->Translations, [](const CTranslation* translation) {
			return translation->GetTargetType() != TTranslationType::Term;
		});
	if (!clone->Translations.empty()) // for what they do to the tree
		const CModelHolder unused(CCollocationSynthesizer(*clone).RestrictModel(model));
	clone->Constituent->GrammarValue = model.InvariantGrammarValue;
	return CHypothesisTrial(reshape(std::move(clone), found));
}

// With what the rules have left of the node's grammar value.
bool CConstituentHypothesis::installModel(CModelHolder model)
{
	// Kept from before any narrowing. It is copied each time it is taken, as both steps below may
	// need it.
	const CModelHolder spare = Synthesizer.IsEmergencyMode() ? std::make_unique<CSynthesisModel>(*model) : nullptr;
	const auto takeSpare = [&] {
		if (spare != nullptr)
			model = std::make_unique<CSynthesisModel>(*spare);
		return spare != nullptr;
	};
	// A translation that names a slot may ask for a form at odds with the node's, so conflicts are
	// cleared before the two values are intersected.
	if (std::ranges::any_of(Translations, namesSlot) || std::ranges::any_of(Constituent->Translations, namesSlot))
		relaxConflictingCategories(Constituent->GrammarValue, model->GrammarValue);
	// Falling back here is charged as an emergency, while falling back for the slot below is not.
	if (!model->SetInvariantGrammarValue(Constituent->GrammarValue)) {
		if (!takeSpare())
			return false;
		chargeEmergency();
	}
	CGrammarValueSet value = model->GrammarValue;
	// The spare is fetched only if the slot refuses the model. It is then installed without the
	// restrictions of the slot and of the node's grammar value.
	if (!fitToSlot(*model, value) && !takeSpare())
		return false;
	// The node takes over the model, and only then can the quality of its forms be recalculated.
	Constituent->SetModel(model.release());
	RecalculateFormsQuality();
	return true;
}

void CConstituentHypothesis::chargeEmergency()
{
	AddQuality(&CHypothesisQuality::Emergency, QualityCalculator.Parameters().EmergencyHypothesisPenalty);
}

// ==== Its quality

static std::uint16_t paradigmNumberOf(const CConstituent* node)
{
	return node != nullptr && node->Model != nullptr ? node->Model->SyntParadigm->GetNumber() : UndefinedSyntParadigm;
}

// What is known decides which statistic is used. With a word and a parent class it is the
// difference that the link makes, with a word alone that of the child's class, and with a parent
// class alone that of the parent plus the pronoun penalty. With neither the quality is zero.
void CConstituentHypothesis::CalculateSlotQuality(const CSemanticClass* parentClass)
{
	const std::uint16_t slot = GetSurfaceSlotNumber();
	const std::uint16_t parentParadigm = paradigmNumberOf(Parent);
	const std::uint16_t paradigm = SyntParadigm != nullptr ? SyntParadigm->GetNumber() : UndefinedSyntParadigm;
	const bool hasWord = Constituent->Model != nullptr && !Constituent->Model->Lexemes.empty();
	CQuality quality;
	if (hasWord && parentClass != nullptr)
		quality =
			QualityCalculator.CalculateTreeLinkStatisticsDifference(slot, parentParadigm, parentClass, paradigm, Class);
	else if (hasWord)
		quality = QualityCalculator.GetTreeLinkChildClassStatistic(slot, parentParadigm, paradigm, *Class);
	else if (parentClass != nullptr)
		quality = QualityCalculator.GetTreeLinkParentClassStatistic(slot, parentParadigm, paradigm, *parentClass) +
		          QualityCalculator.Parameters().PronounDiathesisPenalty;
	// Set rather than added, so a call with the parent's class replaces the value that
	// ApplyModelAndRules got without it.
	SetQuality(&CHypothesisQuality::Slot, quality);
}

void CConstituentHypothesis::ApplyChildGrammemePenalty()
{
	// Proforms of improper links are not collected, so they get no exemption below.
	CHashSet<std::int32_t> proforms;
	for (const CSemanticStructure::CNonTreeLinks* const links :
	     {&Structure->NonTreeLinks, &Structure->CommonChildLinks}) {
		for (const CSemanticStructureNonTreeLink& link : *links) {
			if (!link.IsImproperLink)
				proforms.insert(link.Proform->ID);
		}
	}
	const TGrammeme uncontrolled = CGrammarCategory::GetDefaultGrammemeOf(Class, &CMainHeader::ControlCategory);
	const TGrammeme unshared = CGrammarCategory::GetDefaultGrammemeOf(Class, &CMainHeader::CommonChildCategory);
	// Misplaced is a node whose value rules out being uncontrolled and yet allows being unshared,
	// although no proper link has it as its proform: it asks for control that nothing provides.
	const auto isMisplaced = [&](const CConstituentChild& entry) {
		const CConstituent& node = *entry.Child;
		return !proforms.contains(node.ID) && !node.GrammarValue.AllowsGrammeme(uncontrolled) &&
		       node.GrammarValue.AllowsGrammeme(unshared);
	};
	// The nodes tested are the grandchildren. The failure is added once for a child, however many
	// of its own children are misplaced.
	for (const CConstituentChild& child : Constituent->Children) {
		if (std::ranges::any_of(child.Child->Children, isMisplaced))
			AddQuality(&CHypothesisQuality::Link, FailureQuality);
	}
}

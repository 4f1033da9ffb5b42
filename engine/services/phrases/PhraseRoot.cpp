// Another word for the root of a phrase, where its own can't be what the host wants.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/SavedStructure.h"
#include "semantics/translations/Translation.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "services/phrases/PhraseLexemes.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/collocations/CollocationSynthesizer.h"
#include "synthesis/hypotheses/ClassChoiceEvaluator.h"
#include "synthesis/models/SynthesisModel.h"

using CTransformer = CNormalFormSynthesizerStructureTransformer;

namespace {

// Changes the root of Target where the host wants a grammeme that the root doesn't have, or where
// its class carries one of three named semantemes. For the grammeme, forceRootGrammeme goes from
// the smallest change to the largest: the root as it is, another lexeme or paradigm of its class,
// another class of the family, then a term. Expressions are tried on Target itself under a
// snapshot, and the root's source fields are written only once they have succeeded. Both ways test
// a paradigm by building a model and looking for the slots of the root's present children.
bool allowsGrammemes(const CGrammarValueSet& value, std::span<const TGrammeme> grammemes)
{
	return std::ranges::all_of(grammemes, [&](TGrammeme grammeme) { return value.AllowsGrammeme(grammeme); });
}

// ==== Expressions

// The word that stands for the whole.
const CSemanticClass* GetPhraseRuleTarget(const CCollocationItem& item)
{
	// Only the first class of the item counts, and an item without classes gives null.
	const CItemRestriction classes = item.GetClasses();
	return classes.Count() != 0 ? CSemanticDictionary::Of(&item).GetClass(*classes.begin()) : nullptr;
}

// Every word of it is known, and its place too.
bool IsPhraseRuleUsable(const CCollocationItem& item)
{
	const CSemanticClass* const target = GetPhraseRuleTarget(item);
	// The recursion asks for a surface slot from the children only, so the topmost item may lack
	// one: it takes the place of the root. The null test has to come first, since the others read
	// the target.
	return target != nullptr && target->IsLexical() && !target->GetLexemes().empty() &&
	       std::ranges::all_of(item.GetChildren(), [](const CCollocationItem& child) {
			   return !child.GetSurfaceSlots().IsAbsent() && IsPhraseRuleUsable(child);
		   });
}

} // namespace

// This is more than a test, since the synthesizer works on Target and its root. Call it through
// applyPhraseRules, whose snapshot can undo the attempt. Any quality that isn't failed counts as
// success.
bool CTransformer::CheckPhraseRule(const CCollocation& rule)
{
	CConstituent& root = *Target.Root;
	auto* const translation = new CTranslation(root.ID, *root.Class);
	translation->SetTargetItem(rule.GetRootItem());
	CArray<CTranslation*> translations = {translation};
	return !CCollocationSynthesizer(Target, root, root, translations).CalculateQuality().IsFailed();
}

// All of them, or none. Any may be missing.
bool CTransformer::applyPhraseRules(std::initializer_list<const CCollocation*> rules)
{
	// The snapshot has to come before the first rule, because a later rule may fail after an
	// earlier one has changed Target.
	CSavedStructure before(Target);
	// Rules run in the order given and stop at the first failure. A null rule counts as applied,
	// so callers can pass an optional one without a test.
	const bool areApplied = std::ranges::all_of(
		rules, [this](const CCollocation* rule) { return rule == nullptr || CheckPhraseRule(*rule); });
	if (!areApplied)
		std::move(before).Restore();
	return areApplied;
}

// ==== A root with the grammeme that the host wants

bool CTransformer::forceRootGrammeme()
{
	CGrammarValueSet wanted = CGrammarValueSet::CreateUniversal(Dictionary, CGrammarValueSet::TValues::Defaults);
	if (!wanted.SelectGrammeme(Structure.RootSyntParadigmGrammeme))
		return false;
	CConstituent& root = *Target.Root;
	if (hasGrammeme(root, wanted))
		return true;
	const std::optional<CForcedParadigm> forced = ForceRootParadigm(*root.Class, wanted);
	// A forced paradigm without a rule passes here, as null is accepted. If the rule fails, the
	// root's lexeme and paradigm are still the old ones for the wider searches below.
	if (forced.has_value() && applyPhraseRules({forced->Rule})) {
		if (forced->Lexeme != nullptr)
			root.SourceLexeme = forced->Lexeme;
		root.SourceSyntParadigm = forced->Paradigm;
		return true;
	}
	return ForceRootParadigmByClassFamily(wanted) || ForceRootParadigmByClassRules(wanted);
}

bool CTransformer::hasGrammeme(const CConstituent& root, const CGrammarValueSet& wanted) const
{
	// The paradigm, the class and the lexeme must all allow the grammeme. A root without a source
	// lexeme isn't bound to one, so that part is skipped.
	return CGrammarValueExpression::IsSatisfied(root.SourceSyntParadigm->GetExpression(), wanted) &&
	       allowsGrammemes(wanted, root.Class->GetClassifyingGrammemes()) &&
	       (root.SourceLexeme == nullptr || allowsGrammemes(wanted, root.SourceLexeme->GetClassifyingGrammemes()));
}

// With the grammeme that the host wants, if it wants one. May be missing.
std::unique_ptr<CSynthesisModel> CTransformer::createRootModel(const CSemanticClass& lexicalClass,
                                                               const CSyntParadigm& paradigm) const
{
	std::unique_ptr<CSynthesisModel> model = CSynthesisModel::CreateForClass(
		lexicalClass, paradigm, CSynthesisModel::TProform::Never, CSynthesisModel::TEmergency::No);
	if (model == nullptr || Structure.RootSyntParadigmGrammeme == UndefinedGrammeme)
		return model;
	// The grammeme goes into a copy of the invariant value, which the model must then accept. If
	// either step refuses, the result is null, which callers treat as a paradigm that doesn't
	// suit.
	CGrammarValueSet value = model->InvariantGrammarValue;
	return value.SelectGrammeme(Structure.RootSyntParadigmGrammeme) && model->SetInvariantGrammarValue(value)
	           ? std::move(model)
	           : nullptr;
}

static bool hasSlotsForChildren(const CSynthesisModel& model, const CConstituent& node)
{
	// Each child is looked up by itself, so two children with the same slot aren't weighed against
	// each other. A root without children passes.
	return std::ranges::all_of(node.Children,
	                           [&](const CConstituentChild& entry) { return model.HasSurfaceSlot(entry.SurfaceSlot); });
}

// Finds a paradigm for the class, judged by the children of the present root even if the class is
// a different one. A lexeme is named only if it is the sole one that fits. If A fails, B fits with
// paradigm P1 and C with P3, the result is P1 with neither lexeme nor rule.
std::optional<CTransformer::CForcedParadigm> CTransformer::ForceRootParadigm(const CSemanticClass& lexicalClass,
                                                                             const CGrammarValueSet& wanted) const
{
	const CObjectList<CCollocation>& idioms = lexicalClass.GetIdioms();
	std::optional<CForcedParadigm> result;
	for (const std::int32_t number : lexicalClass.GetLexemes()) {
		const CLexeme& lexeme = *Dictionary.GetLexeme(number);
		if (!allowsGrammemes(wanted, lexeme.GetClassifyingGrammemes()))
			continue;
		CForcedParadigm found = {nullptr, &lexeme, nullptr};
		for (const CSyntParadigm* const paradigm : Dictionary.SyntParadigms()) {
			const std::unique_ptr<CSynthesisModel> model = createRootModel(lexicalClass, *paradigm);
			if (model == nullptr)
				continue;
			if (LexemeFitsModel(*model, lexeme) && hasSlotsForChildren(*model, *Target.Root) &&
			    found.Paradigm == nullptr)
				found.Paradigm = paradigm;
			const auto suits = [&](const CCollocation* idiom) {
				return CGrammarValueExpression::IsSatisfied(idiom->GetRootItem().GetExpression(), model->GrammarValue);
			};
			// The first idiom that suits is kept, and it may come from a different paradigm than
			// the one chosen above.
			if (const auto idiom = std::ranges::find_if(idioms, suits); found.Rule == nullptr && idiom != idioms.end())
				found.Rule = *idiom;
			// A class without idioms is done once it has a paradigm. Otherwise the search for a
			// rule goes on, and if none suits, the paradigm still counts without one.
			if (found.Paradigm != nullptr && (found.Rule != nullptr || idioms.IsEmpty()))
				break;
		}
		if (found.Paradigm == nullptr)
			continue;
		if (result.has_value())
			return CForcedParadigm{result->Paradigm, nullptr, nullptr};
		result = found;
	}
	return result;
}

// The word with the nearest meaning that has the grammeme. Those that need an expression around them come last.
bool CTransformer::ForceRootParadigmByClassFamily(const CGrammarValueSet& wanted)
{
	CConstituent& root = *Target.Root;
	const CQualityCalculator& calculator = GetCurrentEngineContext().GetQualityCalculator(Dictionary.GetLanguage());
	// Candidates are measured against the semantemes of the root's present class, on an otherwise
	// undefined value.
	CSemanticValue meaning = CSemanticValue::CreateUndefined(Dictionary);
	meaning.SetSemantemes(root.Class->GetSemantemes());

	CArray<const CSemanticClass*> family, idiomatic;
	root.Class->GetSemanticClass().CollectLinkedObjectsRecursively(family);
	const CSemanticClass* best = nullptr;
	std::optional<CForcedParadigm> bestParadigm;
	CQuality bestQuality = ImpossibleQuality;
	for (const CSemanticClass* const candidate : family) {
		if (candidate->GetLexemes().empty() || !allowsGrammemes(wanted, candidate->GetClassifyingGrammemes()))
			continue;
		if (!candidate->GetIdioms().IsEmpty()) {
			idiomatic.push_back(candidate);
			continue;
		}
		const CQuality quality = calculator.CalculateSemantemesQuality(*candidate, meaning);
		// The cheap comparison spares the search through lexemes and paradigms. Ties keep the
		// earlier class: with qualities 5, 8 and 8 the third is skipped if the second had a
		// paradigm, but tried if it had none, since the best is then still 5.
		if (quality <= bestQuality)
			continue;
		if (const std::optional<CForcedParadigm> forced = ForceRootParadigm(*candidate, wanted)) {
			best = candidate;
			bestParadigm = forced;
			bestQuality = quality;
		}
	}
	const auto take = [&](const CSemanticClass& semanticClass, const CForcedParadigm& forced) {
		root.SourceClass = &semanticClass;
		root.SetClass(&semanticClass);
		// Null is written too, where several lexemes fit: the old lexeme was chosen under the old
		// class and mustn't outlive it.
		root.SourceLexeme = forced.Lexeme;
		root.SourceSyntParadigm = forced.Paradigm;
		return true;
	};
	if (best != nullptr)
		return take(*best, *bestParadigm);
	// These go in the order of the family, not by quality, and the first that works is taken.
	for (const CSemanticClass* const candidate : idiomatic) {
		const std::optional<CForcedParadigm> forced = ForceRootParadigm(*candidate, wanted);
		if (!forced.has_value())
			continue;
		// Each idiom is tried in turn instead of the rule found with the paradigm. A failed one is
		// undone before the next, and the class changes only after a success.
		for (const CCollocation* const idiom : candidate->GetIdioms()) {
			if (IsPhraseRuleUsable(idiom->GetRootItem()) && applyPhraseRules({idiom}))
				return take(*candidate, *forced);
		}
	}
	return false;
}

// A term that says the same in several words.
bool CTransformer::ForceRootParadigmByClassRules(const CGrammarValueSet& wanted)
{
	CConstituent& root = *Target.Root;
	for (const CCollocation* const term : root.Class->GetSemanticClass().GetTerms()) {
		if (!term->IsTranslationOfClass() || !IsPhraseRuleUsable(term->GetRootItem()))
			continue;
		// The target can be dereferenced because IsPhraseRuleUsable has just refused items without
		// one.
		const std::optional<CForcedParadigm> forced =
			ForceRootParadigm(*GetPhraseRuleTarget(term->GetRootItem()), wanted);
		// The idiom of the target word goes in before the term. If the term then fails, the idiom
		// is undone with it, and the next term starts from the same structure.
		if (!forced.has_value() || !applyPhraseRules({forced->Rule, term}))
			continue;
		root.SourceLexeme = forced->Lexeme;
		root.SourceSyntParadigm = forced->Paradigm;
		return true;
	}
	return false;
}

// ==== A root without size and status

static bool hasAnyOf(const CSemanticClass& semanticClass, std::span<const TSemanteme> semantemes)
{
	return std::ranges::find_first_of(semanticClass.GetSemantemes(), semantemes) != semanticClass.GetSemantemes().end();
}

void CTransformer::resetSizeAndStatus()
{
	CShortArray<TSemanteme, 3> sizeAndStatus; // those that the dictionary has
	const auto& semantemes = Dictionary.Semantemes();
	// The search runs over indices and compares names through the projection, so what it finds is
	// the semanteme's number itself.
	const auto numbers = std::views::iota(0, semantemes.Count());
	for (const std::u16string_view name : {u"SocialStatusLow", u"SizeSmall", u"Abbreviation"}) {
		const auto found = std::ranges::find(numbers, name, [&](int i) { return semantemes[i]->GetName(); });
		if (found != numbers.end())
			sizeAndStatus.push_back(static_cast<TSemanteme>(*found));
	}
	// With none of the names in the dictionary the list is empty, nothing matches, and the root
	// stays as it is.
	if (!hasAnyOf(*Target.Root->Class, sizeAndStatus))
		return;
	const CStage stage(*this, u"Root class reselection", NFT_RootClassReselection);
	if (!reselectRootClass(sizeAndStatus))
		FallBack(u"!!!Failed to reselect root class", TErrorCode::FailedToCreateSynthesisModels);
}

// The nearest class above that says nothing of them decides: one of its words must do.
bool CTransformer::reselectRootClass(std::span<const TSemanteme> unwanted)
{
	CConstituent& root = *Target.Root;
	const CSemanticClass* above = root.Class->GetParent();
	// If the root and its parent are both marked but the grandparent isn't, the grandparent is
	// taken. Running out of parents fails before anything has changed.
	while (above != nullptr && hasAnyOf(*above, unwanted))
		above = above->GetParent();
	if (above == nullptr)
		return false;
	// The categories are cleared before the evaluator is given the root. They stay cleared even if
	// no candidate is found below.
	for (const TSemanteme semanteme : unwanted)
		root.SemanticValue.ResetSemantemeCategory(semanteme);

	CArray<ClassChoiceCandidate> candidates;
	CClassChoiceEvaluator(root, {}).EvaluateClasses(*above, candidates);
	// The first candidate that fits wins, so the evaluator's order decides. The paradigm stays,
	// and the candidate must offer it with the wanted grammeme and the children's slots.
	for (const ClassChoiceCandidate& candidate : candidates) {
		const std::unique_ptr<CSynthesisModel> model = createRootModel(*candidate.Class, *root.SourceSyntParadigm);
		if (model == nullptr || !hasSlotsForChildren(*model, root))
			continue;
		root.SetClass(candidate.Class);
		// The old lexeme belongs to the former choice of class, so the new class starts without
		// one.
		root.SourceLexeme = nullptr;
		return true;
	}
	return false;
}

// What a node may become: its classes, the terms that stand for them, and other ways to say the same.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/rules/CompiledRules.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/translations/Translation.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/ClassChoiceEvaluator.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/hypotheses/SynthesisRules.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Of the classes that come near the best one a few are tried, but all that equal it.
constexpr CQuality MaxClassLoss = 30 * QualityUnit;
// Ties with the best class may exceed this count. Losses of 0, 0, 10 and 20 units give 4 classes,
// ten losses within the limit of which two are 0 give 6, and eight losses of 0 give 8.
constexpr std::size_t UsualClassCount = 6;

// Needs the candidates sorted best first: the loss is measured from the front one, and the loop
// stops at the first that is too far behind. An empty list gives 0, since the front is read only
// inside the loop; any other gives at least 1, because the first candidate loses nothing against
// itself.
std::size_t countClassesToTry(std::span<const ClassChoiceCandidate> classes)
{
	std::size_t nearCount = 0, equalCount = 0;
	for (const ClassChoiceCandidate& candidate : classes) {
		const CQuality loss = classes.front().ChoiceQuality.Total() - candidate.ChoiceQuality.Total();
		if (loss > MaxClassLoss)
			break;
		++nearCount;
		equalCount += loss == CQuality() ? 1 : 0;
	}
	return std::min(nearCount, std::max(equalCount, UsualClassCount));
}

// The placeholder lexemes are found by their text, and their variants are numbers of classes.
// Several lexemes may lead to one class, so classes are added through AddOnce.
void collectUnknownWordClasses(const CSemanticDictionary& dictionary, CArray<const CSemanticClass*>& classes)
{
	for (const std::u16string_view kind : {u"#UnknownWord", u"#UnknownName"}) {
		CArray<const CLexeme*> lexemes;
		dictionary.FindLexemesByText(kind, lexemes);
		for (const CLexeme* const lexeme : lexemes) {
			for (const std::int32_t number : lexeme->GetLexicalVariants()) {
				const CSemanticClass* const meaning = dictionary.GetClass(number);
				AddOnce(classes, meaning);
			}
		}
	}
}

// A class without lexemes of its own passes only if it is the dictionary's proform class.
bool canHaveModel(const CSemanticClass& semanticClass)
{
	return !semanticClass.GetLexemes().empty() ||
	       semanticClass.GetNumber() == CMainHeader::Of(&semanticClass).ProformClass;
}

// The node was a term of the class, and got it for that.
bool isTranslatedFromTermOf(const CConstituent& node, const CSemanticClass& semanticClass)
{
	// All four tests must hold for one and the same translation. The type of the source is tested
	// first, so that the source item is read only for a translation that starts from a term.
	return std::ranges::any_of(node.Translations, [&](const CTranslation* translation) {
		return translation->GetSourceType() == TTranslationType::Term &&
		       translation->GetTargetType() == TTranslationType::Class &&
		       translation->GetTargetClass() == &semanticClass &&
		       translation->GetSourceItem()->GetCollocation().GetClass() == semanticClass.GetNumber();
	});
}

// The first of those that an item names.
std::uint16_t firstSlotOf(const CItemRestriction<std::uint16_t>& slots, std::uint16_t undefined)
{
	return slots.Count() != 0 ? *slots.begin() : undefined;
}

} // namespace

// Each class variant gives up to two groups of results: the class itself after its rules, and the
// terms that stand for it. The output list is cleared first, so a caller that wants to keep
// earlier hypotheses must pass another list, as generateAlternatives does. The list holds raw
// pointers that have been released to it.
void CConstituentHypothesis::GenerateHypotheses(TPass pass, CConstituentHypotheses& hypotheses) const
{
	hypotheses.clear();
	CArray<CClassVariant> variants;
	collectClassVariants(pass, variants);
	for (const CClassVariant& variant : variants) {
		bool isReshaped = false;
		std::unique_ptr<CConstituentHypothesis> hypothesis(applyClassRules(variant, isReshaped));
		// The flag is set only along with a non-null result. A reshaped hypothesis doesn't enter
		// the list itself: its tree is new, so the choice of class starts again from it, and what
		// that yields is appended.
		if (isReshaped)
			hypothesis->generateAlternatives(hypotheses);
		else if (hypothesis != nullptr)
			hypotheses.push_back(hypothesis.release());
		// Terms are tried even if the class gave no hypothesis of its own, for a class without
		// lexemes can still be expressed by a term.
		generateForTerms(*variant.Class, hypotheses);
	}
	SortHypotheses(hypotheses);
}

// Appends them.
void CConstituentHypothesis::generateAlternatives(CConstituentHypotheses& hypotheses) const
{
	// Collected apart, because GenerateHypotheses clears the list it is given and would lose what
	// the caller has gathered.
	CConstituentHypotheses alternatives;
	GenerateHypotheses(TPass::Later, alternatives);
	hypotheses.insert(hypotheses.end(), alternatives.begin(), alternatives.end());
}

// ==== Classes

void CConstituentHypothesis::collectClassVariants(TPass pass, CArray<CClassVariant>& variants) const
{
	const CClassChoiceEvaluator evaluator(*Constituent, Translations);
	// The class of a linked node is taken over only in the first pass and only for a node without
	// translations. Later passes, which start from a reshaped or translated hypothesis, leave the
	// choice to the evaluator.
	const bool mayReplicate = pass == TPass::First && Constituent->Translations.empty();
	if (const CSemanticClass* const replicated = mayReplicate ? findReplicatedClass() : nullptr) {
		const CSemanticSlot* const slot =
			Constituent->Parent != nullptr ? Constituent->Parent->GetChildSemanticSlot(Constituent->GetIndexInParent())
										   : nullptr;
		// Reads the parent without a test, so it may be called only when a slot was found, which
		// implies a parent.
		const auto fits = [&] {
			return evaluator
			    .CalculateLexicalFunctionSynthesisQuality(*Constituent->Parent->Class, slot, *Constituent, *replicated)
			    .Quality;
		};
		// A replicated class is the sole variant, with no rivals from the evaluator. Without a
		// parent or a slot there is nothing to measure it by, and its quality stays at the
		// default.
		variants.push_back({replicated, slot != nullptr ? fits() : CQuality()});
		return;
	}

	CArray<ClassChoiceCandidate> candidates;
	evaluator.EvaluateClasses(*Class, candidates);
	// Cutting off the tail keeps the best ones, as the list is ordered by quality.
	candidates.resize(countClassesToTry(candidates));
	for (const ClassChoiceCandidate& candidate : candidates)
		variants.push_back({candidate.Class, candidate.ChoiceQuality.Total(), candidate.ChildrenQuality.Total()});
	if (!variants.empty())
		return;

	// Reached only if the evaluator offered no class at all. The unknown word classes then stand
	// in, those with idioms excepted, and carry the emergency penalty as their whole quality.
	CArray<const CSemanticClass*> unknownWords;
	collectUnknownWordClasses(Constituent->GetDictionary(), unknownWords);
	for (const CSemanticClass* const unknownWord : unknownWords) {
		if (unknownWord->GetIdioms().IsEmpty())
			variants.push_back({unknownWord, QualityCalculator.Parameters().EmergencyHypothesisPenalty});
	}
}

// May be missing. The rules of the class are tried on a clone, to find one that reshapes the tree.
CConstituentHypothesis* CConstituentHypothesis::applyClassRules(const CClassVariant& variant, bool& isReshaped) const
{
	// Null here means that the class itself gives nothing; the caller still goes on to its terms.
	if (!CanBeExpanded() || !canHaveModel(*variant.Class))
		return nullptr;
	auto hypothesis = std::make_unique<CConstituentHypothesis>(*this);
	if (variant.Class != Class)
		hypothesis->SetClass(*variant.Class);
	// The variant's quality is a total that includes the children's share, so it is split between
	// two parts. With a total of 50, a share of 20 and a LexicalClass part that was zero,
	// LexicalClass gets 20 and ClassVariant 30. The second line reads what the first has just
	// changed, so their order matters.
	hypothesis->AddQuality(&CHypothesisQuality::LexicalClass, variant.ChildrenQuality);
	hypothesis->AddQuality(&CHypothesisQuality::ClassVariant, variant.Quality - hypothesis->Parts.LexicalClass);

	const CSemanticClassRules* const rules = variant.Class->GetRules();
	if (rules == nullptr || rules->GetGrammemeSynthesisRules().IsEmpty())
		return hypothesis.release();

	// Rules change the tree they are applied to. They get a clone in a structure of its own, and
	// the hypothesis stays as it was in case a reshape has to start from it.
	CHypothesisTrial trial(hypothesis->CloneIntoNewStructure(Parent));
	CSynthesisRulesApplier applier;
	const CQuality quality = applier.ApplyClassRules(*trial->Structure, *trial->Constituent);
	trial->RefreshAttachment();
	// A class whose rules alter how the node hangs on its parent is given up: the parent has been
	// settled already, and this hypothesis can't change it.
	if (!trial->IsAttachmentUnchanged(Parent))
		return nullptr;
	// Without a reshape the trial, with the rules applied, is itself the result and takes their
	// quality.
	if (!applier.HasReshapedNode()) {
		trial->AddQuality(&CHypothesisQuality::Rule, quality);
		return trial.release();
	}
	// Starts from a fresh clone, as the trial has already been through the rules. The applier
	// passes on what it has found.
	CConstituentHypothesis* const reshaped =
		hypothesis->reshape(CHypothesisTrial(hypothesis->CloneIntoNewStructure(Parent)), applier);
	isReshaped = reshaped != nullptr;
	return reshaped;
}

// ==== Terms and idioms

void CConstituentHypothesis::generateForTerms(const CSemanticClass& semanticClass,
                                              CConstituentHypotheses& hypotheses) const
{
	// One term is enough, though its head may have the same class again.
	const auto standsForClass = [&](const CTranslation* known) { return findTermClass(*known) == &semanticClass; };
	// Besides saving work, these tests end a recursion: generateForTranslation adds the
	// translation and calls GenerateHypotheses, which comes back here, perhaps with the same
	// class.
	if (semanticClass.GetTerms().IsEmpty() || isTranslatedFromTermOf(*Constituent, semanticClass) ||
	    std::ranges::any_of(Translations, standsForClass))
		return;
	for (const CCollocation* const term : semanticClass.GetTerms()) {
		if (!term->IsTranslationOfClass())
			continue;
		CTranslation& translation = *new CTranslation(Constituent->ID, semanticClass);
		translation.IsSourceClassComplexIdiom = Constituent->IsSourceClassComplexIdiom;
		translation.SetTargetItem(term->GetRootItem());
		generateForTranslation(translation, hypotheses);
	}
}

// Builds a seed on the stack with the class, slots and translation of the term, and lets
// GenerateHypotheses work from it. The seed is not a result; only the alternatives made from it
// are.
void CConstituentHypothesis::generateForTranslation(CTranslation& translation, CConstituentHypotheses& hypotheses) const
{
	if (!CanBeExpanded())
		return;
	CConstituentHypothesis translated(*this);
	const CSemanticClass* const targetClass = translation.GetTargetClass();
	// If the node's class is the target class or a descendant of it, the more exact class is kept,
	// and it isn't marked as coming from the translation.
	if (targetClass != nullptr && !IsSemanticClassDescendantOf(*Class, *targetClass)) {
		translated.SetClass(*targetClass);
		translated.IsClassFromTranslation = true;
	}
	const CCollocationItem& item = *translation.GetTargetItem();
	const std::uint16_t role = firstSlotOf(item.GetSemanticSlots(), UndefinedSemanticSlot);
	const CSemanticSlot* const semanticSlot = Parent != nullptr ? FindSemanticSlot(*Parent->Class, role) : nullptr;
	const std::uint16_t surfaceSlot = firstSlotOf(item.GetSurfaceSlots(), UndefinedSurfaceSlot);
	// Both slots are replaced together as soon as the item settles one of them. An item that names
	// surface slot 7 and no semantic slot leaves SemanticSlot null and SurfaceSlot 7; one that
	// settles neither keeps the slots copied from this hypothesis.
	if (semanticSlot != nullptr || surfaceSlot != UndefinedSurfaceSlot) {
		translated.SemanticSlot = semanticSlot;
		translated.SurfaceSlot = surfaceSlot;
	}
	translated.addTranslation(translation);
	translated.AddQuality(&CHypothesisQuality::Translation, translation.GetTotalQuality());

	CConstituentHypotheses alternatives;
	translated.GenerateHypotheses(TPass::Later, alternatives);
	// The seed had at least one translation. Alternatives whose own list has become empty no
	// longer say what the term says, and are left out.
	std::ranges::copy_if(alternatives, std::back_inserter(hypotheses),
	                     [](const CConstituentHypothesis* alternative) { return !alternative->Translations.empty(); });
}

// If a term has led to a class for which another term stands, the one is translated by the other.
void CConstituentHypothesis::addTranslation(CTranslation& translation)
{
	const CSemanticClass* const meaning = findTermClass(translation);
	// A null meaning matches nothing, so the translation is then simply added.
	const auto earlier = std::ranges::find_if(Translations, [&](const CTranslation* candidate) {
		return meaning != nullptr && candidate->GetSourceType() == TTranslationType::Term &&
		       candidate->GetTargetClass() != nullptr &&
		       IsSemanticClassDescendantOf(*meaning, *candidate->GetTargetClass());
	});
	if (earlier == Translations.end()) {
		Translations.push_back(&translation);
		return;
	}
	// A term T that led to class A, for which term U stands, becomes one translation from T to U
	// instead of two entries. It is made as a copy, because the hypothesis from which this one was
	// copied may still hold the earlier object.
	CTranslation& refined = *new CTranslation(**earlier, CTranslation::TTree::Copied);
	refined.SetTargetItem(*translation.GetTargetItem());
	*earlier = &refined;
}

CConstituentHypothesis* CConstituentHypothesis::CreateLexemeObjectHypothesis(const CCollocationItem& lexemeObject) const
{
	if (!CanBeExpanded())
		return nullptr;
	const std::unique_ptr<CSynthesisModel> model = getOrCreateModel();
	if (model == nullptr)
		return nullptr;
	auto translation = std::make_unique<CTranslation>(Constituent->ID, *Class);
	translation->SetTargetItem(lexemeObject);
	// The model serves only as a test: the translation narrows a copy of its grammar value, and
	// the model must accept the result. Neither goes into the hypothesis. In emergency mode a
	// misfit is let through, and no penalty is added here.
	CGrammarValueSet value = model->InvariantGrammarValue;
	const bool fits = translation->RestrictGrammarValue(value) && model->SetInvariantGrammarValue(value);
	if (!fits && !Synthesizer.IsEmergencyMode())
		return nullptr;
	auto* const hypothesis = new CConstituentHypothesis(*this);
	hypothesis->Translations.push_back(translation.release());
	return hypothesis;
}

// ==== Alternative representations

void CConstituentHypothesis::GenerateAlternativeRepresentations(CConstituentHypotheses& hypotheses) const
{
	hypotheses.clear();
	const CSemanticClassRules* const rules = Class->GetRules();
	// Done only for an emergency hypothesis that isn't already another representation itself.
	if (!IsEmergency || rules == nullptr || AlternativeRepresentationNodeID != NoNode)
		return;
	const auto isNode = [this](std::int32_t id) { return id == Constituent->ID; };
	// The mark may also sit on a hypothesis above, for instance when the rule put a new parent
	// over this node. Without this walk the same node could be represented anew at each level.
	for (const CConstituentHypothesis* above = ParentHypothesis; above != nullptr; above = above->ParentHypothesis) {
		if (isNode(above->AlternativeRepresentationNodeID))
			return;
	}
	// A dependent shared through a common child link keeps its representation.
	if (std::ranges::any_of(Structure->CommonChildLinks, isNode, [](const auto& link) { return link.Proform->ID; }))
		return;
	for (int rule = 0; rule < rules->GetAlternativeImplementationRules().Count(); ++rule)
		applyAlternativeRepresentation(rule, hypotheses);
	SortHypotheses(hypotheses);
}

void CConstituentHypothesis::applyAlternativeRepresentation(int rule, CConstituentHypotheses& hypotheses) const
{
	CHypothesisTrial clone(CloneIntoNewStructure(Parent));
	Verify(clone->AlternativeRepresentationNodeID == NoNode, "a node is represented in two other ways");
	// Set before the alternatives are generated, so that copies made from the clone carry the mark
	// and aren't represented once more.
	clone->AlternativeRepresentationNodeID = Constituent->ID;
	CSynthesisRulesApplier applier;
	const CQuality quality = applier.ApplyAlternativeRepresentation(rule, *clone->Structure, *clone->Constituent);
	if (!quality.IsPossible())
		return;

	const bool isSlotChanged = clone->RefreshAttachment();
	if (!clone->IsAttachmentUnchanged(Parent))
		return;
	// A rule has to leave a visible trace: a parent put above the node, another class, or another
	// slot. If it left none, the result would only repeat this hypothesis, and it is dropped.
	if (clone->HasInsertedParent())
		clone->AdoptInsertedParent();
	else if (clone->Constituent->Class != clone->Class)
		clone->AdoptChangedClass();
	else if (!isSlotChanged)
		return;
	++clone->TransformationCount;
	const CAlternativeImplementationRule& applied = *Class->GetRules()->GetAlternativeImplementationRules()[rule];
	// The quality found while applying the rule and the fixed quality of the rule itself are
	// charged together.
	clone->AddQuality(&CHypothesisQuality::AlternativeRepresentation, quality + CQuality(applied.GetQuality()));
	// They share its structure.
	std::unique_ptr<CConstituentHypothesis>(clone.release())->generateAlternatives(hypotheses);
}

/*
 * Turns the structure of the winning hypothesis into one that can be written out word by word.
 * Complete() runs five groups of steps in a fixed order, each on what the ones before have left:
 * conjuncts are joined, children are ordered, references are realised, each word's model is
 * narrowed to its slots, lexeme and form, and at last the words not to be said are gathered in
 * omittedConstituents. The steps share best and structure, which the joining of conjuncts may
 * replace. A failed step doesn't stop the others; it clears isComplete, unless it is marked as one
 * that may fail.
 */
#include "synthesis/StructureCompletion.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "synthesis/SourceText.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/coordination/CommonChildHandler.h"
#include "synthesis/coordination/ConjunctionDescent.h"
#include "synthesis/ellipsis/EllipsisSynthesizer.h"
#include "synthesis/hypotheses/SynthesisRules.h"
#include "synthesis/models/BestFormSelector.h"
#include "synthesis/models/SlotFitting.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/models/SynthesisValueFilter.h"
#include "synthesis/word_order/OrderSynthesizer.h"

#include <functional>

namespace {

// The category comes as a pointer to a header member and not as a value, so it is read from the
// header of the node's own dictionary and can't be mixed up with that of another one.
TGrammeme getDefaultGrammeme(const CConstituent& node, TGrammarCategory CMainHeader::*category)
{
	return CGrammarCategory::GetDefaultGrammemeOf(&node.GetDictionary().Header(), category);
}

// On success the node has the narrowed model.
bool restrictModel(CConstituent& node, const CGrammarValueSet& value)
{
	// The narrowing is tried on a copy. If it fails, the copy is dropped and the node keeps the
	// model it had, so a caller can go on with the node or try another value, as
	// ResolvePresenceGrammeme does.
	auto model = std::make_unique<CSynthesisModel>(*node.Model);
	if (!model->RestrictGrammarValue(value))
		return false;
	node.SetModel(model.release());
	return true;
}

} // namespace

CStructureCompletion::CStructureCompletion(CConstituentHypothesis& chosen)
	: synthesizer(chosen.Synthesizer),
	  dictionary(chosen.Constituent->GetDictionary()),
	  log(GetCurrentDebugLog()),
	  best(&chosen),
	  structure(chosen.Structure)
{
}

// ==== The steps

struct CStructureCompletion::CStep {
	std::u16string_view Name;
	std::function<bool()> Run;
	bool CanFail = false; // without a word of the sentence being forced
};

// The log has the structure as each group finds it; what the last one leaves is the result.
void CStructureCompletion::takeSteps(std::u16string_view group, std::initializer_list<CStep> steps)
{
	const bool isLogged = log.IsEnabled();
	const CXmlLogNodeScope groupNode(&log, isLogged, group);
	WriteSemanticStructure(log, *structure);
	for (const CStep& step : steps) {
		CXmlLogNodeScope node(&log, isLogged, step.Name);
		const bool isSuccessful = step.Run();
		node.SetResult(isSuccessful);
		// The flag can go from true to false here but never back. A failure with CanFail leaves it
		// as it was, one without clears it for the whole sentence, and the next step runs in both
		// cases.
		isComplete &= isSuccessful || step.CanFail;
	}
}

bool CStructureCompletion::Complete()
{
	// The steps capture this and not the structure itself: descendConjunctions may put another
	// structure into the member, and a step bound to the old one would work on something that is
	// no longer the result.
	const auto fixSlotKinds = [this] { return FixSlotKindGrammemes(*structure->Root); };
	const auto choose = [this](TModelStep step) {
		return CBestFormSelector(*structure, step, CBestFormSelector::TRoot::Top).Run();
	};
	// Steps that have no answer of their own end in a comma and true, and so count as successful.
	// Loose links may go only after the conjuncts have been joined, because the joining starts
	// from the same list.
	takeSteps(u"Coordination",
	          {{u"RefitClassReplicatingProforms", [this] { return refitClassReplicatingProforms(), true; }},
	           {u"ApplyGrammemeSynthesisAfterStructure",
	            [this] { return CSynthesisRulesApplier::ApplyGrammemeSynthesisAfterStructure(*structure); }},
	           {u"DescendConjunctions", [this] { return descendConjunctions(), true; }},
	           {u"RemoveLooseConjunctionLinks", [this] { return removeLooseConjunctionLinks(), true; }},
	           {u"MoveCommonChildLinksToNonTreeLinks", [this] { return MoveCommonChildLinksToNonTreeLinks(), true; }}});
	// A failed order is forgiven here, since the words are ordered once more under Forms, after
	// the insertions, and there a failure counts.
	takeSteps(u"Order",
	          {{u"FixSlotKindGrammemes", fixSlotKinds, true},
	           {u"SynthesizeOrder",
	            [this] { return SynthesizeOrderRecursively(*structure->Root, TPositionGrammemes::Without); }, true},
	           {u"ArrangeSourceCommonChildren", [this] { return arrangeSharedDependents(), true; }}});
	// What a pronoun may refer to depends on the order.
	takeSteps(u"Links", {{u"SynthesizeControl", [this] { return synthesizeControl(); }},
	                     {u"CheckLinks", [this] { return CheckLinks(); }}});
	// References have changed words and what hangs on them, though no sentence is known that needs its slots fixed
	// again.
	takeSteps(u"Forms",
	          {{u"FixSlotKindGrammemes", fixSlotKinds, true},
	           {u"FilterGrammarValues", [this] { return filterGrammarValues(); }, true},
	           {u"ApplyModelGrammarValues", [this] { return ApplyModelGrammarValues(*structure->Root), true; }},
	           {u"ChooseGrammaticalSlots", [&] { return choose(TModelStep::GrammaticalSlots); }},
	           {u"InsertRequiredChildren", [this] { return InsertRequiredChildren(*structure->Root, {}, 0); }},
	           {u"ChooseLexemes", [&] { return choose(TModelStep::Lexeme); }},
	           {u"ChooseForms", [&] { return choose(TModelStep::Forms); }},
	           {u"SynthesizeOrder", // again, since words were inserted
	            [this] { return SynthesizeOrderRecursively(*structure->Root, TPositionGrammemes::With); }}});
	// The steps that leave out dependents, ellipses and required fillings come before
	// SelectEdgeGrammemes, which passes over the words in omittedConstituents. Otherwise a word
	// that nobody hears could take the edge form from its neighbour.
	takeSteps(u"What stays unsaid",
	          {{u"ReduceSharedDependents", [this] { return omitRepeatedDependents(), true; }},
	           {u"SynthesizeEllipsis", [this] { return synthesizeEllipsis(), true; }},
	           {u"CollectEllipsisTemplateConstituents",
	            [this] { return CollectEllipsisTemplateConstituents(*structure->Root), true; }},
	           {u"CollectRequiredFillingConstituents",
	            [this] { return CollectRequiredFillingConstituents(*structure->Root), true; }},
	           {u"SelectEdgeGrammemes", // of what is said
	            [this] { return SelectEdgeGrammemes(*structure->Root), true; }},
	           {u"ResolvePresenceGrammeme", [this] { return ResolvePresenceGrammeme(*structure->Root); }}});
	return isComplete;
}

// ==== Proforms that take over a class

// They must offer the slots that the children of either end fill. No sentence is known that needs it so early: the same
// happens when their references are realised.
void CStructureCompletion::refitClassReplicatingProforms()
{
	bool isAnyRefitted = false;
	bool areAllRefitted = true;
	for (const CSemanticStructureNonTreeLink& link : structure->NonTreeLinks) {
		if (!link.IsActiveClassReplicating() || link.Model != nullptr)
			continue;
		CArray<std::uint16_t> usedSlots;
		link.Proform->CollectChildSurfaceSlots(ContentSurfaceSlots, usedSlots);
		link.Controller->CollectChildSurfaceSlots(ContentSurfaceSlots, usedSlots);
		isAnyRefitted = true;
		areAllRefitted &= RefitClassReplicatingProform(*link.Proform, usedSlots);
	}
	// The values are filtered once for the whole structure, after the loop, and only if each
	// proform that was tried took its new model. If one didn't, the values stay unfiltered, and
	// the step still counts as successful.
	if (isAnyRefitted && areAllRefitted)
		filterGrammarValues();
}

bool CStructureCompletion::RefitClassReplicatingProform(CConstituent& proform, std::span<const std::uint16_t> usedSlots)
{
	return FitModelToFilledSlots(proform, std::make_unique<CSynthesisModel>(*proform.Model), ContentSurfaceSlots,
	                             usedSlots) == TSlotFitting::Done;
}

// ==== Coordination and shared dependents

// One chain at a time.
void CStructureCompletion::descendConjunctions()
{
	if (structure->ConjunctionLinks.empty())
		return;
	bool isAnyDescended = false;
	bool isFound = false;
	// Each answer is the starting point of the next call, until none comes back: with two chains
	// that can be joined, the third call ends the loop. best and structure have to change
	// together, because some later steps work from the hypothesis and others from its structure.
	while (CConstituentHypothesis* const descended = DescendOneChain(*best, isFound)) {
		isAnyDescended = true;
		best = descended;
		structure = descended->Structure;
	}
	if (isFound && !isAnyDescended)
		log.AddStringAttribute(u"Some chains found but none has been descended", {});
}

void CStructureCompletion::removeLooseConjunctionLinks()
{
	// What remains has a model and joins two sisters under one parent. omitRepeatedDependents
	// takes an empty list to mean that there is no coordination to shorten.
	std::erase_if(structure->ConjunctionLinks, [](const CSemanticStructureConjunctionLink& link) {
		return link.Model == nullptr || link.Head->Parent != link.Conjunct->Parent;
	});
}

// A dependent that fills another slot than its copy is no shared one, but a word of its own.
void CStructureCompletion::MoveCommonChildLinksToNonTreeLinks()
{
	// The copies are collected before a link is moved, since one copy may have several links. A
	// single link without a model whose ends fill different slots takes all links of the same
	// proform along, even those that would have stayed by themselves.
	CConstituentSet moved;
	for (const CSemanticStructureNonTreeLink& link : structure->CommonChildLinks) {
		if (link.Model == nullptr &&
		    link.Controller->GetSurfaceSlotInParent() != link.Proform->GetSurfaceSlotInParent())
			moved.insert(link.Proform);
	}
	CSemanticStructure::CNonTreeLinks& links = structure->CommonChildLinks;
	// Going backwards keeps the indices that are still to come valid after an erase. If links 0
	// and 2 of three are to be moved, 2 goes first and 0 is still in its place; NonTreeLinks
	// receives them in the order 2, 0.
	for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
		if (moved.contains(links[i].Proform)) {
			structure->NonTreeLinks.push_back(links[i]);
			links.erase(links.begin() + i);
		}
	}
}

// ==== Slots and order

// Whether a word has dependents of its own can decide its form.
bool CStructureCompletion::FixSlotKindGrammemes(CConstituent& node)
{
	bool isFixed = true;
	// The root is passed over, because the rule below needs the slot in the parent and the
	// parent's grammar value. A node is dealt with before its children, so each child is checked
	// against what its parent has become.
	if (node.Parent != nullptr && !node.Model->CanBeProform) {
		const auto isContentWord = [](const CConstituentChild& entry) {
			const CSynthesisModel* const model = entry.Child->Model;
			return model != nullptr && !model->Lexemes.empty() && !model->CanBeProform &&
			       entry.SurfaceSlotRef != nullptr &&
			       entry.SurfaceSlotRef->GetSlot().GetType() != TSurfaceSlotType::Grammar;
		};
		CGrammarValueSet value = node.Model->GrammarValue;
		const TGrammarCategory category = node.GetDictionary().Header().FilledSlotCategory;
		// The category is opened to all its values before the default is selected, so that a
		// choice left from earlier can't stand in the way; this step runs twice. A word without a
		// content word below it keeps its value.
		if (category != UndefinedGrammarCategory && std::ranges::any_of(node.Children, isContentWord)) {
			value.SetCategoryFull(category);
			value.SelectGrammeme(getDefaultGrammeme(node, &CMainHeader::FilledSlotCategory));
		}
		auto model = std::make_unique<CSynthesisModel>(*node.Model);
		const CSurfaceSlotInstance* const slot = node.GetEntryInParent().SurfaceSlotRef;
		// Both conditions are tried on the copy, and the node gets it only if both hold. After a
		// failure the old model stays and the children are still visited.
		isFixed = model->RestrictGrammarValue(value) &&
		          (slot == nullptr || model->ApplyRequiredFillingRule(*slot, node.Parent->GrammarValue));
		if (isFixed)
			node.SetModel(model.release());
	}
	for (const CConstituentChild& entry : node.Children)
		isFixed &= FixSlotKindGrammemes(*entry.Child);
	return isFixed;
}

// Works from the top down: the children of a node are arranged, then each child's own. A part that
// can't be ordered makes the answer false but doesn't keep the rest from being ordered.
bool CStructureCompletion::SynthesizeOrderRecursively(CConstituent& node, TPositionGrammemes positions)
{
	// Only the last order counts. Until then shared children may still change sides.
	using TShared = COrderSynthesizer::TSharedChildren;
	using TSearch = COrderSynthesizer::TSearch;
	const bool isLast = positions == TPositionGrammemes::With;
	const CQuality quality =
		COrderSynthesizer(node, *structure, isLast ? TShared::KeepSide : TShared::MayMove)
			.SynthesizeOrder(COrderSynthesizer::TOutcome::Arranged, isLast ? TSearch::Thorough : TSearch::Quick);
	bool isOrdered = !quality.IsFailed();
	const CMainHeader& header = node.GetDictionary().Header();
	for (const CConstituentChild& entry : node.Children) {
		// The side is known only now that the node's children are arranged, and it is written into
		// their values only in the last run, as words may still change sides before. A child on
		// neither side gets the default position if its slot is of the internal class; otherwise
		// its position stays open.
		if (positions == TPositionGrammemes::With) {
			CGrammarValueSet& value = entry.Child->GrammarValue;
			if (entry.IsLeft)
				value.SelectGrammeme(header.LeftChildGrammeme);
			else if (entry.IsRight)
				value.SelectGrammeme(header.RightChildGrammeme);
			else if (entry.SurfaceSlotRef != nullptr && entry.SurfaceSlotRef->GetSlot().IsOfInternalClass())
				value.SelectGrammeme(getDefaultGrammeme(node, &CMainHeader::OrderPositionCategory));
		}
	}
	for (const CConstituentChild& entry : node.Children)
		isOrdered &= SynthesizeOrderRecursively(*entry.Child, positions);
	return isOrdered;
}

void CStructureCompletion::arrangeSharedDependents()
{
	if (!structure->CommonChildLinks.empty())
		CCommonChildHandler(*best).ArrangeSourceCommonChildren();
}

// ==== Links

bool CStructureCompletion::synthesizeControl()
{
	// Without a link of these three kinds no reference has to be realised, and that is a success.
	// Otherwise the answer is that of the links without a model, which are taken last.
	if (structure->NonTreeLinks.empty() && structure->CommonChildLinks.empty() &&
	    structure->ExternalNonTreeLinks.empty())
		return true;
	CControlSynthesizer control(*best);
	control.SynthesizeReferentialControl();
	return control.SynthesizeModelLessLinks();
}

// A pronoun was chosen for its place; no rule may want something else now.
bool CStructureCompletion::isStableUnderRules(CConstituent& proform)
{
	// The count must be taken first, because the rules are applied to the structure itself. A rule
	// can show in three ways that it wants something else: by moving the word, by changing its
	// class, or by a different number of children.
	const int childCount = proform.ChildCount();
	CSynthesisRulesApplier rules;
	rules.ApplyDictionaryRules(*structure, proform, CSynthesisRulesApplier::TStage::AfterStructure);
	return rules.MovingSynthesisRule == nullptr && rules.ReclassingSynthesisRule == nullptr &&
	       proform.ChildCount() == childCount;
}

bool CStructureCompletion::CheckLinks()
{
	const auto isAnaphoric = [](const CSemanticStructureNonTreeLink& link) {
		return link.Model != nullptr && link.Model->GetModelType() == TNonTreeLinkType::Anaphoric;
	};
	for (const CSemanticStructureNonTreeLink& link : structure->NonTreeLinks) {
		if (isAnaphoric(link) && !isStableUnderRules(*link.Proform))
			return false;
	}
	for (const CSemanticStructureExternalNonTreeLink& link : structure->ExternalNonTreeLinks) {
		if (link.Model != nullptr && !isStableUnderRules(*link.Proform))
			return false;
	}
	// Each model is narrowed to the value its node has by now, and a failure doesn't spare the
	// nodes after it, since &= evaluates both sides. The agreement between proforms and
	// controllers is looked at only if all of that went well, and it ends at the first pair that
	// doesn't fit.
	bool areModelsRestricted = true;
	structure->Root->ForEachInSubtree(
		[&](CConstituent& node) { areModelsRestricted &= restrictModel(node, CGrammarValueSet(node.GrammarValue)); });
	return areModelsRestricted &&
	       std::ranges::all_of(structure->NonTreeLinks,
	                           [&](const CSemanticStructureNonTreeLink& link) {
								   return !isAnaphoric(link) ||
		                                  link.Model->RestrictGrammarValuePair(link.Proform->GrammarValue,
		                                                                       link.Controller->GrammarValue);
							   }) &&
	       std::ranges::all_of(structure->ExternalNonTreeLinks, [](const CSemanticStructureExternalNonTreeLink& link) {
			   return link.Model == nullptr || link.Model->RestrictProformGrammarValue(link.Proform->GrammarValue,
		                                                                               link.Controller->GrammarValue);
		   });
}

// ==== One form for each word

bool CStructureCompletion::filterGrammarValues()
{
	CValueFilterSettings settings;
	settings.Tolerant = synthesizer.IsEmergencyMode();
	return FilterGrammarValues(*structure, *structure->Root, settings);
}

// A word whose forms don't fit stays as it is: the choice of forms will tell.
void CStructureCompletion::ApplyModelGrammarValues(CConstituent& node)
{
	// The calculation narrows this copy to what the forms of the model can express. The node gets
	// a new model only if something was lost on the way.
	CGrammarValueSet value = node.GrammarValue;
	if (synthesizer.CalculateModelGrammarValue(*node.Model, value, CSynthesizer::TRareForms::Usual,
	                                           CSynthesizer::TForms::PrimaryIfAny) &&
	    value != node.GrammarValue)
		restrictModel(node, value);
	for (const CConstituentChild& entry : node.Children)
		ApplyModelGrammarValues(*entry.Child);
}

// Function words that nobody has said, such as articles. What is inserted may want some too, though not without end.
bool CStructureCompletion::InsertRequiredChildren(CConstituent& node, const CGrammarValueConstraintChain& parent,
                                                  int depth)
{
	bool areInserted = true;
	// Words that are already in the tree are served from the leaves up. For an inserted word this
	// is skipped: the children it has were made by createRequiredChild, which has completed them
	// already. The loop is over before the node gets children of its own, so the insertion can't
	// disturb it.
	if (depth == 0) {
		for (const CConstituentChild& entry : node.Children) {
			const CGrammarValueConstraintChain aboveChild(parent, node.GrammarValue, *entry.SurfaceSlotRef);
			areInserted &= InsertRequiredChildren(*entry.Child, aboveChild, 0);
		}
	}
	if (node.Model->IsProform())
		return areInserted;
	CArray<const CSurfaceSlotInstance*> open;
	node.GetFreeModelSurfaceSlots({TSurfaceSlotType::Grammar}, open);
	if (open.empty())
		return areInserted;

	auto model = std::make_unique<CSynthesisModel>(*node.Model);
	// One copy of the model serves all open slots, so what the first filler demands of its parent
	// already binds the second. A slot that can't be filled stays open, and the others are still
	// tried.
	for (const CSurfaceSlotInstance* const slot : open) {
		CConstituent* const child = createRequiredChild(*slot, *model, parent, depth);
		CGrammarValueSet value = node.GrammarValue;
		if (child == nullptr || !slot->FilterParentGrammarValueByFiller(child->GrammarValue, value)) {
			areInserted = false;
			continue;
		}
		// When a filler narrows its parent, the model is restricted first and the value then cut
		// down to what the model still allows, so that node and model agree before the child is
		// hung in.
		if (value != model->GrammarValue) {
			areInserted &= model->RestrictGrammarValue(value);
			value.Intersect(model->GrammarValue);
		}
		node.GrammarValue = value;
		node.InsertChild(*child, UndefinedSemanticSlot, slot, CConstituentChild::NoInvariant, nullptr);
	}
	// The model is set after a failure too, since the node may already have fillers that were
	// fitted to it. The mark tells that not all slots could be filled.
	if (!areInserted)
		model->IsEmergency = true;
	node.SetModel(model.release());
	return areInserted;
}

CConstituent* CStructureCompletion::createRequiredChild(const CSurfaceSlotInstance& slot, CSynthesisModel& parentModel,
                                                        const CGrammarValueConstraintChain& parent, int depth)
{
	// Keeps words that require each other from going on forever. A word of the sentence has depth
	// 0, its filler is completed at depth 1 and the filler of that at depth 2, whose own fillers
	// get nothing more: at most three inserted words hang below each other.
	constexpr int maxDepth = 2;
	const CSemanticClass* const fillerClass = dictionary.GetClass(slot.GetRequiredClass());
	if (fillerClass == nullptr)
		return nullptr;
	std::unique_ptr<CSynthesisModel> model = CSynthesisModel::CreateSlotFillerModel(slot, parentModel);
	if (model == nullptr)
		return nullptr;
	const CGrammarValueConstraintChain aboveChild(parent, parentModel.GrammarValue, slot);
	// The step that chooses grammatical slots for the whole sentence has already run, so an
	// inserted word needs its own choice, and needs it before its open slots are looked up. Its
	// lexeme and form are left to the steps that follow.
	model->ChooseGrammaticalSlots(aboveChild, {});
	CConstituent* const child = CConstituent::ConstructWithClass(fillerClass);
	child->IsSubstitutedConstituent = true;
	child->SetModel(model.release());
	if (depth < maxDepth)
		InsertRequiredChildren(*child, aboveChild, depth + 1);
	return child;
}

// ==== What stays unsaid

void CStructureCompletion::omitRepeatedDependents()
{
	if (structure->ConjunctionLinks.empty())
		return;
	CArray<CConstituent*> repeated;
	CCommonChildHandler(*best).ReduceSharedDependents(repeated);
	// The dependent goes with all that hangs on it. The nodes stay in the tree and are merely
	// noted as unsaid.
	for (const CConstituent* const node : repeated)
		omitSubtree(*node);
}

void CStructureCompletion::synthesizeEllipsis()
{
	const auto isForSynthesis = [](const CEllipsisTemplate* known) { return known->ShouldUseInSynthesis(); };
	if (std::ranges::any_of(dictionary.EllipsisTemplates(), isForSynthesis))
		CEllipsisSynthesizer(*structure, omittedConstituents, best->QualityCalculator).Synthesize();
}

// Takes out the word itself and, with their whole subtrees, its children in slots of the given
// type. Children in other slots are still said, though the word above them is not.
void CStructureCompletion::omitWord(const CConstituent& node, TSurfaceSlotType slotsThatGoWithIt)
{
	omittedConstituents.insert(&node);
	for (const CConstituentChild& entry : node.Children) {
		if (entry.SurfaceSlotRef != nullptr && entry.SurfaceSlotRef->GetSlot().GetType() == slotsThatGoWithIt)
			omitSubtree(*entry.Child);
	}
}

void CStructureCompletion::CollectEllipsisTemplateConstituents(const CConstituent& node)
{
	for (const CConstituentChild& entry : node.Children)
		CollectEllipsisTemplateConstituents(*entry.Child);
	if (node.Model->EllipsisTemplateItem != nullptr)
		omitWord(node, TSurfaceSlotType::Idiomatic);
}

void CStructureCompletion::CollectRequiredFillingConstituents(const CConstituent& node)
{
	// Here everything below the word goes as well, so there is no need to look deeper. An ellipsis
	// template, in contrast, takes the word and its idiomatic children only.
	if (node.Model->RequiredFillingRuleVariant != nullptr) {
		omitSubtree(node);
		return;
	}
	for (const CConstituentChild& entry : node.Children)
		CollectRequiredFillingConstituents(*entry.Child);
}

// The outermost words on both sides may need another form.
void CStructureCompletion::SelectEdgeGrammemes(CConstituent& node)
{
	const CMainHeader& header = node.GetDictionary().Header();
	const auto isVisible = [this](const CConstituentChild& entry) {
		return !entry.Child->IsSubstitutedProform && !omittedConstituents.contains(entry.Child);
	};
	const auto isVisibleOn = [&](bool CConstituentChild::*side) {
		return [&isVisible, side](const CConstituentChild& entry) { return entry.*side && isVisible(entry); };
	};
	auto& children = node.Children;
	// Take the children A and B on the left, C and D on the right, with A omitted. B gets the left
	// edge grammeme and D the right one, C is denied both, and A is left alone, since it is not
	// visible.
	auto left = std::ranges::find_if(children, isVisibleOn(&CConstituentChild::IsLeft));
	if (left != children.end())
		left->Child->GrammarValue.SelectGrammeme(header.LeftEdgeGrammeme);
	else
		left = children.begin();
	const auto fromRight = std::find_if(children.rbegin(), children.rend(), isVisibleOn(&CConstituentChild::IsRight));
	// The base of a reverse iterator points one past the element it stands for, hence the step
	// back.
	const auto right = fromRight == children.rend() ? children.end() : std::prev(fromRight.base());
	if (right != children.end())
		right->Child->GrammarValue.SelectGrammeme(header.RightEdgeGrammeme);
	for (auto entry = left; entry < right; ++entry) {
		if (entry != left && isVisible(*entry)) {
			entry->Child->GrammarValue.ExcludeGrammeme(header.LeftEdgeGrammeme);
			entry->Child->GrammarValue.ExcludeGrammeme(header.RightEdgeGrammeme);
		}
	}
	for (const CConstituentChild& entry : children)
		SelectEdgeGrammemes(*entry.Child);
}

// A word may be left unsaid on one of three grounds: a required filling rule put it there, it is
// the proform of a link whose model has a controller of the kind Proform, or it is the copy of a
// shared dependent. Links without a model and improper ones give no such right.
bool CStructureCompletion::canBeOmitted(const CConstituent& node) const
{
	using TControllerKind = CNonTreeLinkModel::TControllerKind;
	const auto isProformOf = [&node](const CSemanticStructureNonTreeLink& link) {
		return link.Proform == &node && link.Model != nullptr && !link.IsImproperLink;
	};
	return node.Model->RequiredFillingRuleVariant != nullptr ||
	       std::ranges::any_of(structure->NonTreeLinks,
	                           [&](const CSemanticStructureNonTreeLink& link) {
								   return isProformOf(link) &&
		                                  link.Model->GetControllerKind() == TControllerKind::Proform;
							   }) ||
	       std::ranges::any_of(structure->CommonChildLinks, isProformOf);
}

// Each word is either there or left out.
bool CStructureCompletion::ResolvePresenceGrammeme(CConstituent& node)
{
	const TGrammeme present = getDefaultGrammeme(node, &CMainHeader::PresenceCategory);
	bool isResolved = true;
	// A word whose grammar value doesn't cover this category has no choice to make, and only its
	// children are visited.
	if (node.GrammarValue.GetCategoryTable().GetBit(present) >= 0) {
		if (node.GrammarValue.AllowsGrammeme(present) && node.GrammarValue.HasOtherValuesInCategory(present)) {
			CGrammarValueSet withWord = node.GrammarValue;
			withWord.SelectGrammeme(present);
			CGrammarValueSet withoutWord = node.GrammarValue;
			withoutWord.ExcludeGrammeme(present);
			// Being said is tried first, being left out only if the model can't do that. If
			// neither fits, the value stays undecided, the word is not omitted, and the answer is
			// false.
			isResolved = restrictModel(node, withWord) || restrictModel(node, withoutWord);
		}
		if (!node.GrammarValue.AllowsGrammeme(present)) {
			// Without a ground for it, a word that stood in the source is kept rather than lost,
			// while one that synthesis has added is dropped. Both count as a failure.
			const bool isLegal = canBeOmitted(node);
			if (isLegal || !StoodInText(node))
				omitWord(node, TSurfaceSlotType::Grammar); // with its preposition and its article
			isResolved &= isLegal;
		}
	}
	for (const CConstituentChild& entry : node.Children)
		isResolved &= ResolvePresenceGrammeme(*entry.Child);
	return isResolved;
}

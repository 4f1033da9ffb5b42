// Rules of the language may put a node above that of a hypothesis, or give it another class. All that was chosen for
// the node before is void then, and its alternatives are tried anew.

#include "semantics/structure/SemanticStructureTransformer.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/hypotheses/SynthesisRules.h"

// Reads the slots back from the parent's first child, where a rule may have altered them, and
// tells whether something differed. A hypothesis without a parent keeps what it has and reports no
// change.
bool CConstituentHypothesis::RefreshAttachment()
{
	if (Parent == nullptr)
		return false;
	const CSemanticSlot* const semanticSlot = Parent->GetChildSemanticSlot(0);
	bool isChanged = std::exchange(SemanticSlot, semanticSlot) != semanticSlot;
	const std::uint16_t slot = Parent->Children[0].SurfaceSlot;
	if (slot != GetSurfaceSlotNumber()) {
		isChanged = true;
		// The instance belongs to the former slot number and goes with it. Where the stored number
		// already agrees, the change is reported but the instance stays.
		if (slot != SurfaceSlot) {
			SurfaceSlot = slot;
			SurfaceSlotRef = nullptr;
		}
	}
	return isChanged;
}

// The parent in a changed copy is compared by value with previousParent, the one it was copied
// from. Without a parent, what counts is that the rule hasn't put the node below another one;
// previousParent isn't read then.
bool CConstituentHypothesis::IsAttachmentUnchanged(const CConstituent* previousParent) const
{
	if (Parent == nullptr)
		return Constituent->Parent == nullptr;
	Verify(Parent == Structure->Root, "the parent of a hypothesis isn't the root of its structure");
	return Parent->ChildCount() == 1 && Parent->GetChildSemanticSlot(0) == SemanticSlot &&
	       Parent->Children[0].SurfaceSlot == SurfaceSlot && Parent->GrammarValue == previousParent->GrammarValue &&
	       Parent->SemanticValue == previousParent->SemanticValue &&
	       Parent->NamedProperties.size() == previousParent->NamedProperties.size();
}

// A node put in between takes the place of the parent's first child, and the constituent is no
// longer found there.
bool CConstituentHypothesis::HasInsertedParent() const
{
	return Parent != nullptr && &Parent->GetChild(0) != Constituent;
}

static void moveLinksTo(CSemanticStructure& structure, const CConstituent& node, CConstituent& newNode)
{
	using enum CSemanticStructureTransformer::TLinkArray;
	CSemanticStructureTransformer transformer(structure);
	CConstituent* const replacements[] = {&newNode};
	for (const auto array : {NonTree, CommonChild})
		transformer.MoveLinkEnds(node, replacements, array, CSemanticStructureTransformer::TImproperFlag::Compared);

	const auto move = [&](CConstituent*& end) { end = end == &node ? &newNode : end; };
	for (CSemanticStructureExternalNonTreeLink& link : structure.ExternalNonTreeLinks)
		move(link.Proform);
	for (CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks) {
		move(link.Head);
		move(link.Conjunct);
	}
}

void CConstituentHypothesis::AdoptInsertedParent()
{
	// The links must move while Constituent still names the old node, since their ends are found
	// by it.
	Verify(OwnsStructure && HasInsertedParent() && Parent == Structure->Root, "no rule has inserted a parent");
	CConstituent& inserted = Parent->GetChild(0);
	moveLinksTo(*Structure, *Constituent, inserted);
	Constituent->SetModel(nullptr);
	Constituent = &inserted;
	beginAnew();
}

void CConstituentHypothesis::AdoptChangedClass()
{
	Verify(OwnsStructure && Constituent->Parent == Parent && Constituent->Class != Class,
	       "no rule has changed a class");
	Constituent->SetModel(nullptr);
	beginAnew();
}

// What was found out about translations further up holds for whatever the node becomes.
void CConstituentHypothesis::beginAnew()
{
	SetClass(*Constituent->Class);
	IsClassFromTranslation = false;
	SyntParadigm = nullptr;
	Translations.clear();
	// Quality keeps the value while Parts is cleared. With a total of -5, of which
	// TranslationHypothesis makes up -3, both the total and that part are -3 afterwards.
	Quality = Parts.TranslationHypothesis;
	Parts = {};
	Parts.TranslationHypothesis = Quality;
	ChildrenQuality = ChildrenOwnQuality = {};
	Verify(Structure->Root->Parent == nullptr, "the root of a reshaped structure has a parent");
}

CConstituentHypothesis* CConstituentHypothesis::reshape(CHypothesisTrial clone,
                                                        const CSynthesisRulesApplier& found) const
{
	// One of the two rules must be set. If both are, the moving one is taken.
	const bool isInsertion = found.MovingSynthesisRule != nullptr;
	const CGrammemeSynthesisRule& rule = isInsertion ? *found.MovingSynthesisRule : *found.ReclassingSynthesisRule;
	CRuleInterpreter interpreter(isInsertion ? u"ParentInsertion" : u"ClassChange");
	CQuality quality;
	ApplySynthesisRule(interpreter, rule, *clone->Structure, *clone->Constituent, quality);
	if (clone->Constituent->Parent == nullptr)
		CSemanticStructureTransformer(*clone->Structure).DetachLinksLeavingSubtree(*clone->Constituent);

	// The refresh takes over a new semantic slot, which then no longer counts as a difference. A
	// change in the parent's values or in its number of children still rules the clone out.
	clone->RefreshAttachment();
	if (!clone->IsAttachmentUnchanged(Parent))
		return nullptr;
	if (isInsertion && clone->HasInsertedParent())
		clone->AdoptInsertedParent();
	else if (!isInsertion && clone->Constituent->Class != clone->Class)
		clone->AdoptChangedClass();
	else
		return nullptr;
	++clone->TransformationCount;
	// This has to follow the adoption: beginAnew clears the parts of the quality, and the share of
	// the rule would be lost with them.
	clone->AddQuality(&CHypothesisQuality::Rule, quality);
	return clone.release();
}

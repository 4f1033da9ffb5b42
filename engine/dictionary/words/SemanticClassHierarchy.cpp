/*
 * Answers questions about the tree of classes: which stand above a class, which may represent it,
 * and where its meaning or translation leads. Membership is read from the stored ancestor lists
 * where possible; questions that depend on flags climb from parent to parent instead. Two kinds of
 * step matter on the climb: a representative class may stand for its parent, and some classes let
 * a translation pass through their parent.
 */
#include "dictionary/words/SemanticClass.h"

#include "dictionary/words/SemanticSlot.h"

void CSemanticClass::GetAncestorClasses(CArray<const CSemanticClass*>& classes) const
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	const CClassChain chain(this);
	for (int i = 0; i < chain.Count(); ++i)
		classes.push_back(dictionary.GetClass(chain[i]));
}

bool CSemanticClass::IsInClassList(std::span<const std::int32_t> classes) const
{
	// The stored list of a lexical class lacks its own number, and that of a derivate lacks its
	// parent's too, so these are searched for separately.
	return HaveCommonNumber(GetStoredAncestors(), classes) ||
	       (IsLexical() && std::ranges::binary_search(classes, number)) ||
	       (GetType() == TType::Derivate && std::ranges::binary_search(classes, parent));
}

bool CSemanticClass::IsAncestorOfAnyListed(std::span<const std::int32_t> classes) const
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	return std::ranges::any_of(classes,
	                           [&](std::int32_t listed) { return dictionary.GetClass(listed)->HasAncestor(number); });
}

void CSemanticClass::CollectLinkedObjectsRecursively(CArray<const CSemanticClass*>& classes) const
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	// Goes depth first: a representative's own ones come before its next sibling.
	for (const std::int32_t representative : GetRepresentatives()) {
		classes.push_back(dictionary.GetClass(representative));
		classes.back()->CollectLinkedObjectsRecursively(classes);
	}
}

bool CSemanticClass::HasRepresentativeAncestor(std::int32_t classNumber) const
{
	// Makes sure that the climb below meets the class, rather than running past the root.
	if (!HasAncestor(classNumber))
		return false;
	const CSemanticClass* reached = this;
	while (reached->number != classNumber) {
		// The class that is sought is reached before its own flag would be asked, so only those
		// below it must be representative.
		if (!reached->IsRepresentative())
			return false;
		reached = reached->GetParent();
	}
	return true;
}

// The next class that a question about translations goes to.
static const CSemanticClass* getParentForTranslation(const CSemanticClass& semanticClass)
{
	return semanticClass.IsTranslationViaParentAllowed() ? semanticClass.GetParent() : nullptr;
}

bool CSemanticClass::IsRepresentedByOrViaParent(const CSemanticClass& ancestor) const
{
	// Each round starts a new climb from one parent higher, so a class that is not representative
	// may still be passed if it allows translation via its parent.
	for (const CSemanticClass* c = this; c != nullptr; c = getParentForTranslation(*c)) {
		if (c->IsRepresentedBy(ancestor))
			return true;
	}
	return false;
}

bool CSemanticClass::IsRepresentedByAnyListed(std::span<const std::int32_t> classes) const
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	for (const CSemanticClass* c = this; c != nullptr; c = getParentForTranslation(*c)) {
		if (std::ranges::any_of(classes,
		                        [&](std::int32_t listed) { return dictionary.GetClass(listed)->IsRepresentedBy(*c); }))
			return true;
	}
	return false;
}

const CSemanticClass& CSemanticClass::GetSemanticClass() const
{
	const CSemanticClass* above = this;
	while (above->IsLexical() && above->GetParent() != nullptr) {
		// Numbers that fall with each step guarantee that the loop ends.
		Verify(above->parent < above->number, "the classes of the dictionary form no tree");
		above = above->GetParent();
	}
	return *above;
}

const CSemanticClass& CSemanticClass::GetLinkedClass() const
{
	const CSemanticClass* linked = this;
	// A lexical class or derivate moves up whatever its flag says; only from the first semantic
	// class on does the flag decide.
	while (const CSemanticClass* const parent =
	           linked->IsLexical() || linked->IsTranslationViaParentAllowed() ? linked->GetParent() : nullptr)
		linked = parent;
	return *linked;
}

void CSemanticClass::CollectFlaggedSlots(CArray<std::uint16_t>& slots) const
{
	// Replaces the contents, unlike the collecting methods above, which append.
	slots.clear();
	for (const CSemanticSlot* slot : GetSemanticSlots()) {
		if (slot->IsRequired())
			slots.push_back(slot->GetNumber());
	}
}

/*
 * Tests one filling of a slot against a class, in most cases by two conditions: where the class
 * stands relative to the listed classes, and whether its semantemes agree with the required ones.
 * The semantemes go through one helper, and the chosen TSemantemeCheck says how they are compared.
 * Acceptance tries the class itself first, then the scope of a pronoun or an unknown word, then
 * what lies below a class that isn't lexical. The test for phrase cores looks at the filler's own
 * slots instead and compares their fillings with this one.
 */
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "dictionary/words/SemanticValue.h"

static bool check(const CSemanticClass& filler, std::span<const TSemanteme> semantemes,
                  std::span<const TSemanteme> required, TSemantemeCheck check)
{
	// A filling that requires no semantemes is satisfied by any filler. Otherwise the dictionary
	// is found from the filler, which must therefore be a record inside one.
	return required.empty() || CSemanticDictionary::Of(&filler).CheckSemantemeList(semantemes, required, check);
}

static bool hasOpenScope(const CSemanticClass& filler)
{
	return filler.GetHyperonymType() == CSemanticClass::THyperonymType::Pronoun ||
	       filler.GetHyperonymType() == CSemanticClass::THyperonymType::UnknownWord;
}

bool CSemanticSlotFilling::AllowsSemantemesOf(const CSemanticClass& filler) const
{
	return check(filler, filler.GetSemantemes(), GetSemantemes(), TSemantemeCheck::Allows);
}

// Whether something in the scope of a pronoun or an unknown word is what the filling asks for.
bool CSemanticSlotFilling::acceptsScopeOf(const CSemanticClass& pronoun) const
{
	const CSemanticClass* const scope = CSemanticDictionary::Of(&pronoun).GetClass(pronoun.GetHyperonymScope());
	// The scope may lie below a listed class or above one; in both cases the two have classes in
	// common. The semantemes are those found below the scope, since the pronoun's own say little
	// about what it stands for.
	return scope != nullptr && (scope->IsInClassList(GetClasses()) || scope->IsAncestorOfAnyListed(GetClasses())) &&
	       check(pronoun, scope->GetDescendantsSemantemes(), GetSemantemes(), TSemantemeCheck::Reaches);
}

bool CSemanticSlotFilling::AcceptsClass(const CSemanticClass& filler) const
{
	const std::span<const TSemanteme> required = GetSemantemes();
	const bool isListed = filler.IsInClassList(GetClasses());
	if (isListed && check(filler, filler.GetSemantemes(), required, TSemantemeCheck::Covers))
		return true;
	// The pronoun's own semantemes are compared before its scope, so a wide scope can't make up
	// for a pronoun that contradicts the filling.
	if (hasOpenScope(filler) && check(filler, filler.GetSemantemes(), required, TSemantemeCheck::AllowsBothWays) &&
	    acceptsScopeOf(filler))
		return true;
	// A lexical class has to pass one of the tests above. Any other class may also pass for the
	// sake of its descendants, provided that its own semantemes don't rule the filling out.
	return !filler.IsLexical() && AllowsSemantemesOf(filler) &&
	       (isListed || filler.IsRepresentedByAnyListed(GetClasses())) &&
	       check(filler, filler.GetDescendantsSemantemes(), required, TSemantemeCheck::Reaches);
}

bool CSemanticSlotFilling::AcceptsClassWithSemantics(const CSemanticClass& filler, const CSemanticValue& meaning) const
{
	const bool isListed =
		filler.IsInClassList(GetClasses()) || (!filler.IsLexical() && filler.IsRepresentedByAnyListed(GetClasses()));
	// The known meaning takes the place of the class's semantemes here. It must not be the null
	// value, which fails as soon as the filling requires a semanteme.
	if (isListed && meaning.MatchesSemantemes(GetSemantemes()))
		return true;
	return hasOpenScope(filler) &&
	       check(filler, filler.GetSemantemes(), GetSemantemes(), TSemantemeCheck::AllowsBothWays) &&
	       acceptsScopeOf(filler);
}

bool CSemanticSlotFilling::MatchesCoreSlot(const CSemanticClass& filler) const
{
	const CSemanticSlot* const core = filler.GetLexicalCoreSlot();
	if (core == nullptr || !AllowsSemantemesOf(filler))
		return false;
	const int slotClass = core->GetInfo().GetClassIndex();
	const CObjectList<CSemanticSlot>& slots = filler.GetSemanticSlots();
	// The slots of a class stand together.
	for (int i = filler.GetLexicalCoreSlotIndex(); i < slots.Count(); ++i) {
		const CSemanticSlot& slot = *slots[i];
		if (slot.GetInfo().GetClassIndex() != slotClass)
			return false;
		// Only a transit slot counts, and only by its listed fillings; what it merely admits isn't
		// considered.
		if (slot.IsTransit() &&
		    std::ranges::any_of(slot.GetListedFillings(),
		                        [this](const CSemanticSlotFilling* filling) { return filling->Overlaps(*this); }))
			return true;
	}
	return false;
}

bool CSemanticSlotFilling::Overlaps(const CSemanticSlotFilling& other) const
{
	// Class numbers of both fillings are looked up in this one dictionary, so both must belong to
	// it, and each listed number must have a class there.
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(this);
	const auto isAnyBelow = [&](const CSemanticSlotFilling& lower, const CSemanticSlotFilling& upper) {
		return std::ranges::any_of(lower.GetClasses(), [&](std::int32_t listed) {
			return dictionary.GetClass(listed)->IsInClassList(upper.GetClasses());
		});
	};
	return dictionary.CheckSemantemeList(GetSemantemes(), other.GetSemantemes(), TSemantemeCheck::Allows) &&
	       (isAnyBelow(*this, other) || isAnyBelow(other, *this));
}

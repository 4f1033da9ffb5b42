// Which classes and lexemes a precise model has left.

#include "syntax/precise/PreciseModel.h"

namespace {

CDynamicBitSet getNonReferentialControlledClasses(const CGenericModelFamily& family)
{
	CDynamicBitSet classes = family.ControlledClasses;
	classes.Subtract(family.RefControllableClasses);
	return classes;
}

// Fails before it changes anything if no class would remain. After a real removal the flags must
// be cleared first, or ApplyClassGrammemes would return at once and the value would keep what only
// the removed classes allowed.
bool removeModelClasses(CPreciseModel& model, const CDynamicBitSet& removed)
{
	if (model.LexicalClasses.IsSubsetOf(removed))
		return false;
	if (!model.LexicalClasses.Intersects(removed))
		return true;
	model.LexicalClasses.Subtract(removed);
	model.IsConsistent = model.AreClassGrammemesApplied = false;
	return model.ApplyClassGrammemes();
}

} // namespace

void CPreciseModel::GetLexicalClassesInSet(const CDynamicBitSet& classes, CArray<const CSemanticClass*>& found) const
{
	found.clear();
	// The walk goes over the model's own classes, so an index in the set that the model has
	// already lost is passed over.
	for (const int index : LexicalClasses) {
		if (classes.Contains(index))
			found.push_back(&GenericModel->GetClass(index));
	}
}

bool CPreciseModel::HasLexicalClassInSet(const CDynamicBitSet& classes, std::int32_t classNumber) const
{
	return classes.Contains(FindLexicalClassIndex(classNumber));
}

bool CPreciseModel::HasLexicalClassUnder(const CDynamicBitSet& classes, std::int32_t classNumber) const
{
	// HasClassId is asked of the whole generic model first; the remaining classes are searched for
	// a descendant only if it says yes.
	return GenericModel->HasClassId(classNumber) && std::ranges::any_of(LexicalClasses, [&](int index) {
			   return classes.Contains(index) && GenericModel->GetClass(index).HasAncestor(classNumber);
		   });
}

int CPreciseModel::FindLexicalClassIndex(std::int32_t classNumber) const
{
	for (const int index : LexicalClasses) {
		if (GenericModel->GetClass(index).GetNumber() == classNumber)
			return index;
	}
	return -1;
}

bool CPreciseModel::HasOnlyControlledClasses() const
{
	return LexicalClasses.IsSubsetOf(GenericModel->Family->ControlledClasses);
}

bool CPreciseModel::HasNoNonReferentialControlledClass() const
{
	return !LexicalClasses.Intersects(getNonReferentialControlledClasses(*GenericModel->Family));
}

bool CPreciseModel::SelectLexicalClass(const CSemanticClass& lexicalClass)
{
	const int index = FindLexicalClassIndex(lexicalClass.GetNumber());
	// An equal number is not enough: the class must be the very object that the generic model
	// holds.
	if (index < 0 || &GenericModel->GetClass(index) != &lexicalClass)
		return false;
	CDynamicBitSet single;
	single.Add(index);
	return RestrictLexicalClasses(single);
}

bool CPreciseModel::RestrictLexicalClasses(const CDynamicBitSet& classes)
{
	if (classes == LexicalClasses)
		return true;
	// An empty overlap is refused before anything is changed. Later failures, from
	// ApplyClassGrammemes, come after the classes have been narrowed.
	if (!LexicalClasses.Intersects(classes))
		return false;
	// With classes {1, 3, 4} and the set {3, 4, 7}, the model keeps {3, 4} and forgets what it had
	// settled. With the set {1, 3, 4, 7} nothing is removed and the flags stay, so grammemes that
	// were already applied are not applied again.
	if (!LexicalClasses.IsSubsetOf(classes)) {
		LexicalClasses.Intersect(classes);
		ResetConsistency();
	}
	return ApplyClassGrammemes();
}

bool CPreciseModel::RemoveControlledClasses()
{
	return removeModelClasses(*this, GenericModel->Family->ControlledClasses);
}

bool CPreciseModel::RemoveNonReferentialControlledClasses()
{
	return removeModelClasses(*this, getNonReferentialControlledClasses(*GenericModel->Family));
}

void CPreciseModel::GetLexemes(CArray<const CLexeme*>& lexemes) const
{
	lexemes.clear();
	for (const int index : Lexemes)
		lexemes.push_back(GenericModel->Lexemes[index]);
}

const CLexeme* CPreciseModel::GetFirstLexeme() const
{
	// The lowest index that is left, or a negative number when there is none.
	const int index = Lexemes.FindNext(0);
	return index < 0 ? nullptr : GenericModel->Lexemes[index];
}

bool CPreciseModel::HasLexeme(const CLexeme& lexeme) const
{
	return std::ranges::any_of(Lexemes, [&](int index) { return GenericModel->Lexemes[index] == &lexeme; });
}

/*
 * Builds a chain whose common classes start as those of its head and can only shrink as members
 * join; controlled proforms don't affect them.
 */
#include "semantics/analysis/ControlChain.h"

CControlChain::CControlChain(const CPreciseConstituent& head)
{
	Members.push_back(&head);
	head.PreciseModel->GetLexicalClassesInSet(head.LexicalClasses, CommonClasses);
}

bool CControlChain::HasMember(const CPreciseConstituent& constituent) const
{
	return std::ranges::find(Members, &constituent) != Members.end();
}

void CControlChain::AddMember(const CPreciseConstituent& member)
{
	if (HasMember(member))
		return;
	Members.push_back(&member);
	// With A, B and C left, a member that admits only C and A leaves A and C, in that order. The
	// list may become empty.
	std::erase_if(CommonClasses, [&](const CSemanticClass* common) { return !AdmitsLexicalClass(member, *common); });
}

void CControlChain::AddControlledProform(const CPreciseConstituent& proform) { AddOnce(ControlledProforms, &proform); }

bool AdmitsLexicalClass(const CPreciseConstituent& constituent, const CSemanticClass& lexicalClass)
{
	return constituent.PreciseModel->HasLexicalClassInSet(constituent.LexicalClasses, lexicalClass.GetNumber());
}

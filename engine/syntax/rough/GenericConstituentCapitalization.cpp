// What the capitals of its word tell about a rough constituent.

#include "dictionary/SemanticDictionary.h"
#include "syntax/rough/CapitalGrammemes.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// The occasional proper type counts among the small ones below, while its combination with the
// proper type counts as a capital.
constexpr CWordCaseTypes CaseTypesWithCapital = {Morphology::WCT_Proper, Morphology::WCT_Upper,
                                                 Morphology::WCT_ProperAndOccasionalProper};
constexpr CWordCaseTypes CaseTypesOfSmallWords = {Morphology::WCT_Lower, Morphology::WCT_OccasionalProper};

// One of the two categories for capitals in a grammar value. Its default says "small"; a value without it takes all.
class CCapitalCategory {
public:
	CCapitalCategory(CGrammarValueSet& value, TGrammarCategory CMainHeader::*category)
		: value(value),
		  isPresent(value.GetCategoryTable().HasCategory(CMainHeader::Of(&value.GetCategoryTable()).*category)),
		  small(CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category))
	{
	}

	// Both methods narrow the value in place, and their callers treat false as a failure of the
	// whole constituent.
	bool RequireSmall() { return !isPresent || value.SelectGrammeme(small); }
	// Excluding the default leaves every other grammeme of the category open.
	bool RequireCapital() { return !isPresent || value.ExcludeGrammeme(small); }

private:
	// Being a reference, it lets a copy of this object, as the helpers below receive it, still
	// narrow the caller's value.
	CGrammarValueSet& value;
	const bool isPresent;
	const TGrammeme small;
};

// A compound has its capital in its first part.
bool CompoundStartAllowsCapital(const CGenericLexicalArc& lastPart, const CGenericLexicalStructure& words)
{
	if (!lastPart.RightCompositePart)
		return false;
	// The set is also the list of work and grows while it is walked. Offsets are counted backwards
	// so that each new one is larger than the current one and still lies ahead. If the last part
	// begins at 5 and a middle part covers 3 to 5, offset 2 is added, and the parts that end at 3
	// come next.
	CDynamicBitSet joins; // counted backwards from the last part
	joins.Add(0);
	for (const int offset : joins) {
		for (const CGenericLexicalArc* const part : words.GetIncoming(lastPart.Begin - offset)) {
			if (!part->LeftCompositePart)
				continue;
			// A part that also joins to its left is a middle one, so the search goes on from its
			// beginning. Otherwise it is a first part, and its capital decides.
			if (part->RightCompositePart)
				joins.Add(lastPart.Begin - part->Begin);
			else if (AllowsUpperCaseCapitalization(*part))
				return true;
		}
	}
	return false;
}

bool narrowByWrittenCapitals(const CGenericConstituent& word, CCapitalCategory ofText)
{
	const CGenericLexicalArc& arc = word.GetFirstArc();
	// Empty case types need their own test, since AllowsUpperCaseCapitalization accepts them.
	if (arc.CaseTypes.IsEmpty() ||
	    (!AllowsUpperCaseCapitalization(arc) && !CompoundStartAllowsCapital(arc, word.Graph->GenericLexicalStructure)))
		return ofText.RequireSmall();
	// If a small reading is possible as well, the capital proves nothing and the value stays as it
	// is.
	return arc.ClassifyingCaseTypes.ContainsAny(CaseTypesOfSmallWords) || ofText.RequireCapital();
}

bool narrowByCapitalsOfLemma(const CGenericLexicalArc& arc, CCapitalCategory ofClass)
{
	// The same three outcomes as for the text, but judged by the lemma: small, undecided or
	// capital.
	if (arc.CaseTypes.IsEmpty() || !HasLemmaWithCapital(arc))
		return ofClass.RequireSmall();
	return arc.ClassifyingCaseTypes.ContainsAny(CaseTypesOfSmallWords) || ofClass.RequireCapital();
}

CTextCapitalizations collectCapitalsOfBrackets(const CGenericLexicalArc& arc)
{
	using namespace SembraEngine;
	// Without a list of constructions the arc's own summary is used, cut down to these three
	// kinds.
	if (arc.BracketedConstructions.empty())
		return arc.BracketedConstructionsCapitalization & CTextCapitalizations{TC_Normal, TC_FirstCap, TC_AllFirstCap};
	CTextCapitalizations kinds;
	for (const CBracketedConstruction* const construction : arc.BracketedConstructions)
		kinds.Add(construction->GetCapitalization());
	return kinds;
}

bool isSingleWordReading(const CGenericConstituent& constituent)
{
	return !constituent.IsBracketed() && constituent.Model->Arcs.size() == 1;
}

bool hasAllValuesOfArc(const CGenericLexicalArc& arc, const CGenericLexicalArc& other)
{
	// Each wanted set must fit whole into a single set of the arc; being covered by several
	// together is not enough.
	return std::ranges::all_of(other.GrammarValueSets, [&](const CGrammarValueSet& wanted) {
		return std::ranges::any_of(arc.GrammarValueSets,
		                           [&](const CGrammarValueSet& set) { return set.Contains(wanted); });
	});
}

bool isCapitalizedHomonymOf(const CGenericConstituent& homonym, const CGenericConstituent& word)
{
	// Comes first because the arcs compared below stand for the whole word only in a reading with
	// a single arc.
	if (&homonym == &word || homonym.CoreBegin != word.CoreBegin || !homonym.IsAlive() ||
	    !isSingleWordReading(homonym) || homonym.HyphenoidId != word.HyphenoidId ||
	    homonym.Model->Paradigm != word.Model->Paradigm)
		return false;
	const CGenericLexicalArc& arc = word.GetFirstArc();
	const CGenericLexicalArc& other = homonym.GetFirstArc();
	// A rare homonym counts only against a word that is rare too. The homonym must also have a
	// capital case type that the word lacks, so one without any capital type never qualifies.
	return other.Begin == arc.Begin && other.End == arc.End && (arc.IsRare || !other.IsRare) &&
	       !arc.ClassifyingCaseTypes.ContainsAll(other.ClassifyingCaseTypes & CaseTypesWithCapital) &&
	       CompareNoCase(arc.Lemma, other.Lemma) == 0 && hasAllValuesOfArc(other, arc);
}

// It keeps those that it represents while the homonym doesn't.
void yieldClassesToHomonym(CGenericConstituent& word, const CGenericConstituent& homonym)
{
	const CGenericModelFamily& own = *word.Model->Family;
	const CGenericModelFamily& theirs = *homonym.Model->Family;
	for (const int theirIndex : homonym.LexicalClasses) {
		// Class indices are local to a family, so the class is looked up in the word's own. One
		// that is missing there gives ClassCount and is passed over.
		const int index =
			static_cast<int>(std::ranges::find(own.Classes, theirs.Classes[theirIndex]) - own.Classes.begin());
		if (index < own.ClassCount() &&
		    (own.ClassesMarkedByLexeme.Contains(index) || !theirs.ClassesMarkedByLexeme.Contains(theirIndex)))
			word.LexicalClasses.Remove(index);
	}
	// The word may have lost its last class.
	if (!word.IsAlive())
		word.Clear();
}

} // namespace

bool AllowsLowerCaseCapitalization(const CGenericLexicalArc& arc)
{
	return arc.CaseTypes.IsEmpty() || arc.CaseTypes.ContainsAny(CaseTypesOfSmallWords);
}

bool AllowsUpperCaseCapitalization(const CGenericLexicalArc& arc)
{
	// An occasional capital counts only if both sets have it: with {Lower, OccasionalProper} in
	// CaseTypes and just {Lower} in ClassifyingCaseTypes the result is false.
	return arc.CaseTypes.IsEmpty() || (arc.CaseTypes | arc.ClassifyingCaseTypes).ContainsAny(CaseTypesWithCapital) ||
	       (arc.CaseTypes & arc.ClassifyingCaseTypes).Contains(Morphology::WCT_OccasionalProper);
}

bool HasLemmaWithCapital(const CGenericLexicalArc& arc)
{
	return arc.ClassifyingCaseTypes.ContainsAny(CaseTypesWithCapital);
}

bool AllowsOwnCapital(const CGrammarValueSet& value)
{
	return value.HasOtherValuesInCategory(
		CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::CapitalizationCategory));
}

bool RequireOwnCapital(CGrammarValueSet& value)
{
	return CCapitalCategory(value, &CMainHeader::CapitalizationCategory).RequireCapital();
}

bool NarrowByCapitalsInBrackets(const CGenericLexicalArc& arc, CTextCapitalizations kinds, CGrammarValueSet& value)
{
	CCapitalCategory ofText(value, &CMainHeader::CapitalizationCategory);
	CCapitalCategory ofClass(value, &CMainHeader::ClassCapitalizationCategory);
	constexpr CTextCapitalizations withoutCapitals = {SembraEngine::TC_Normal};
	// Some kind has a capital. {TC_Normal, TC_FirstCap} is undecided and changes nothing, while
	// {TC_FirstCap} alone requires capitals in both categories.
	if (!withoutCapitals.ContainsAll(kinds))
		return kinds.Contains(SembraEngine::TC_Normal) || (ofText.RequireCapital() && ofClass.RequireCapital());
	// No kind has a capital, or there are no kinds. The class becomes small only if constructions
	// are listed, and the text only if the arc's summary is exactly TC_Normal.
	return (arc.BracketedConstructions.empty() || ofClass.RequireSmall()) &&
	       (arc.BracketedConstructionsCapitalization != withoutCapitals || ofText.RequireSmall());
}

// Narrows the grammar value and returns false if that fails. The value may then be half narrowed,
// since the second category is not tried after the first has failed. Without a core there is no
// word to judge.
bool CGenericConstituent::ApplyCapitalizationGrammemes()
{
	if (!HasCore())
		return true;
	if (IsBracketed())
		return NarrowByCapitalsInBrackets(GetFirstArc(), collectCapitalsOfBrackets(GetFirstArc()), GrammarValue);
	const CCapitalCategory ofText(GrammarValue, &CMainHeader::CapitalizationCategory);
	const CCapitalCategory ofClass(GrammarValue, &CMainHeader::ClassCapitalizationCategory);
	return narrowByWrittenCapitals(*this, ofText) && narrowByCapitalsOfLemma(GetFirstArc(), ofClass);
}

void CGenericConstituent::RemoveClassesOfCapitalizedHomonyms()
{
	// Equal sets of case types leave nothing to yield, so the search through the whole graph is
	// spared.
	if (!isSingleWordReading(*this) || GetFirstArc().CaseTypes == GetFirstArc().ClassifyingCaseTypes)
		return;
	// Only the first homonym that fits takes classes away, even if there are more.
	const auto homonym = std::ranges::find_if(
		Graph->Constituents, [&](const CGenericConstituent* other) { return isCapitalizedHomonymOf(*other, *this); });
	if (homonym != Graph->Constituents.end())
		yieldClassesToHomonym(*this, **homonym);
}

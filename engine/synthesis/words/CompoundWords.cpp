// Words that consist of several ones. The morphology knows how forms are joined; where it doesn't, the parts are
// written one after the other.

#include "synthesis/words/WordFormSynthesizer.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/Lexeme.h"
#include "semantics/structure/Constituent.h"
#include "synthesis/word_order/ConstituentWords.h"
#include "synthesis/words/WordForms.h"

using namespace Morphology;

// A form with several grammatical readings counts with the weight of them all: variants of 0.2 and
// 0.3 give 0.5. A form without variants gets 0.
static double getProbability(const IWordAnalysis& form)
{
	double sum = 0;
	for (int i = 0; i < form.GetVariantCount(); ++i)
		sum += form.GetVariantProbability(i);
	return sum;
}

// Negative: the first is better.
static int CompareWordForms(const IWordAnalysis& a, const IWordAnalysis& b)
{
	// Compounds built from shared parts often meet the same part on both sides; this spares
	// splitting it.
	if (&a == &b)
		return 0;
	// This flag outweighs any probability: a secondary form of 0.9 still stands behind another of
	// 0.1.
	const auto isSecondary = [](const IWordAnalysis& form) { return (form.GetFlags() & VF_Secondary) != 0; };
	if (isSecondary(a) != isSecondary(b))
		return isSecondary(a) ? 1 : -1;
	const double ofA = getProbability(a), ofB = getProbability(b);
	// Compared exactly on purpose: with a tolerance the order would no longer be transitive, and
	// sorting needs that.
	if (ofA != ofB)
		return ofA > ofB ? -1 : 1;
	if (a.IsCompound() != b.IsCompound())
		return a.IsCompound() ? 1 : -1;
	// Two compounds are ranked by their first splits: left parts, then right parts, by this same
	// function, and last the ordinals. The recursion ends at parts that aren't compounds.
	if (a.IsCompound()) {
		CArray<WordAnalysisVariant> partsOfA, partsOfB;
		a.GetSplitVariants(AF_OptionalAccents, partsOfA);
		b.GetSplitVariants(AF_OptionalAccents, partsOfB);
		Verify(!partsOfA.empty() && !partsOfB.empty(), "a compound without parts");
		if (const int left = CompareWordForms(*partsOfA[0].LeftPart, *partsOfB[0].LeftPart))
			return left;
		if (const int right = CompareWordForms(*partsOfA[0].RightPart, *partsOfB[0].RightPart))
			return right;
		return partsOfA[0].Ordinal - partsOfB[0].Ordinal;
	}
	// The last resort is an order by code units, so that the result doesn't hang on the order in
	// which the forms came. Forms with equal texts count as equal, and the stable sorts leave them
	// as they were.
	const CUnicodeString textOfA = a.GetText(WCT_Native), textOfB = b.GetText(WCT_Native);
	return std::u16string_view(textOfA).compare(textOfB);
}

bool IsBetterWordForm(const CWordAnalysisPtr& a, const CWordAnalysisPtr& b) { return CompareWordForms(*a, *b) < 0; }

// Of the compounds with the same grammar only the best one can come first in the end. With the others the forms would
// multiply with each part.
static void keepBestOfEachGrammar(CArray<CWordAnalysisPtr>& forms)
{
	const auto getValues = [](const CWordAnalysisPtr& form) {
		return std::views::iota(0, form->GetVariantCount()) |
		       std::views::transform([&form](int variant) { return form->GetVariantGrammarValue(variant); });
	};
	// After sorting, the first form of each grammar is its best, so the loop need only look behind
	// it for worse ones.
	std::ranges::stable_sort(forms, IsBetterWordForm);
	for (auto form = forms.begin(); form != forms.end(); ++form) {
		const auto isWorseOne = [&](const CWordAnalysisPtr& other) {
			// The values are compared in sequence: the same ones in another order count as another
			// grammar.
			return other->GetFlags() == (*form)->GetFlags() && std::ranges::equal(getValues(other), getValues(*form));
		};
		forms.erase(std::remove_if(form + 1, forms.end(), isWorseOne), forms.end());
	}
}

// A part that changes its capitals has to be written anew.
static void DistributeCapitalization(CTargetWord& word, int firstLeft, int firstRight)
{
	// An emptied text is the signal for appendSeparateParts to generate the part again; a part
	// whose type stays keeps its text.
	const auto setCaseType = [](CTargetWord& part, TWordCaseType type) {
		if (part.CaseType != type)
			part.Text.clear();
		part.CaseType = type;
	};
	// Only what comes first in the text may carry the capital of a proper name. With WCT_Proper
	// and two separate left parts, the one at index 1 gets WCT_Proper, while the one at index 0,
	// the word itself and the separate right parts get WCT_Lower.
	const TWordCaseType outermost = word.CaseType;
	const TWordCaseType others = outermost == WCT_Proper             ? WCT_Lower
	                             : outermost == WCT_OccasionalProper ? WCT_Proper
	                                                                 : outermost;
	// Parts are counted outwards from the word, so the last left one begins the text.
	const int leftCount = static_cast<int>(word.LeftCompositeParts.size());
	for (int i = firstLeft; i < leftCount; ++i)
		setCaseType(*word.LeftCompositeParts[i], i + 1 == leftCount ? outermost : others);
	// Without a separate left part the joined word itself begins the text and keeps its type.
	if (firstLeft < leftCount)
		word.CaseType = others;
	for (int i = firstRight; i < static_cast<int>(word.RightCompositeParts.size()); ++i)
		setCaseType(*word.RightCompositeParts[i], others);
}

// Takes the forms of the word alone and widens them part by part, first to the left, then to the
// right. What can't be joined is written beside the best form. Capitals must be dealt out before
// the text is taken from that form, since this may change the type of the word.
void CWordFormSynthesizer::joinParts(CTargetWord& word, CForms& forms) const
{
	const int firstLeft = joinPartsOfSide(word.LeftCompositeParts, true, forms);
	const int firstRight = joinPartsOfSide(word.RightCompositeParts, false, forms);
	const bool isAnySeparate = firstLeft < static_cast<int>(word.LeftCompositeParts.size()) ||
	                           firstRight < static_cast<int>(word.RightCompositeParts.size());
	std::ranges::stable_sort(forms, IsBetterWordForm);
	if (isAnySeparate)
		DistributeCapitalization(word, firstLeft, firstRight);
	if (!forms.empty())
		word.Text = forms.front()->GetText(word.CaseType);
	// With separate parts no single form describes the whole text any more, so none is handed on.
	if (isAnySeparate) {
		appendSeparateParts(word, firstLeft, firstRight);
		forms.clear();
	}
}

// Answers the first part that can't be joined: those behind it stay separate too.
int CWordFormSynthesizer::joinPartsOfSide(std::span<const std::unique_ptr<CTargetWord>> parts, bool isLeft,
                                          CForms& forms) const
{
	for (std::size_t i = 0; i < parts.size(); ++i) {
		CForms joined = joinPart(*parts[i], isLeft, forms);
		// A failed join leaves forms as the last success made them. If the second of three parts
		// fails, the answer is 1, and forms already contain the part at 0.
		if (joined.empty())
			return static_cast<int>(i);
		forms = std::move(joined);
	}
	return static_cast<int>(parts.size());
}

// Tries the punctuators of the part's slot in their order, and the first that yields a compound
// decides. The constituent of the part must stand in a parent, in an entry that has a surface
// slot.
auto CWordFormSynthesizer::joinPart(CTargetWord& part, bool isLeft, const CForms& forms) const -> CForms
{
	const CForms ofPart = GenerateWordForms(part, TRole::InCompound);
	const CSurfaceSlot& slot = *FindSurfaceSlot(part.Constituent->GetEntryInParent()); // that allows parts
	using TSide = CSurfaceSlot::TSide;
	for (const CSlotPunctuators& description : slot.GetPunctuators(isLeft ? TSide::Left : TSide::Right)) {
		// What matters is the punctuator between the part and the word: for a left part, the one
		// on its right.
		const std::int32_t number = isLeft ? description.GetRightPunctuator() : description.GetLeftPunctuator();
		if (!description.ShouldUseInSynthesis() || number == UndefinedPunctuator)
			continue;
		const CPunctuator& joint = *dictionary.Punctuators()[number];
		if (joint.IsAfterSeparator() || joint.IsBeforeSpace())
			continue;
		// Zero stands for parts that touch directly. Otherwise only the first character of the
		// first form is used, so a form "-" gives u'-'.
		const char16_t character = joint.IsVirtual() || joint.GetForms().IsEmpty() ? u'\0' : *joint.GetForms()[0];
		// The arguments follow the order of the text, and the head is the word, not the part:
		// second behind a left part, first before a right one.
		CForms joined = isLeft ? JoinCompoundForms(ofPart, forms, CH_Second, character)
		                       : JoinCompoundForms(forms, ofPart, CH_First, character);
		if (!joined.empty())
			return joined;
	}
	return {};
}

auto CWordFormSynthesizer::JoinCompoundForms(const CForms& first, const CForms& second, TCompoundHead side,
                                             char16_t joiningCharacter) const -> CForms
{
	CForms all, exact, compounds;
	CArray<WordAnalysisVariant> splits;
	for (const CWordAnalysisPtr& a : first) {
		for (const CWordAnalysisPtr& b : second) {
			// Every pair is tried, so 3 forms and 4 forms make 12 calls. Either head is accepted
			// here; fits then sorts out the compounds by parts, head and joining character.
			morphology.Compose(a, b, CH_FirstOrSecond, compounds);
			for (const CWordAnalysisPtr& compound : compounds) {
				compound->GetSplitVariants(AF_OptionalAccents, splits);
				const auto fits = [&](const WordAnalysisVariant& split) {
					return split.LeftPart == a && split.RightPart == b &&
					       (split.Head == CH_Any || split.Head == side) && split.JoiningCharacter == joiningCharacter;
				};
				const auto found = std::ranges::find_if(splits, fits);
				if (found == splits.end())
					continue;
				// Compounds that leave the head open are a reserve: they are used only if no pair
				// gave one with exactly the wanted head.
				all.push_back(compound);
				if (found->Head == side)
					exact.push_back(compound);
			}
		}
	}
	// This is a reference to a local list, so without std::move the return would copy it.
	CForms& joined = exact.empty() ? all : exact;
	keepBestOfEachGrammar(joined);
	return std::move(joined);
}

void CWordFormSynthesizer::appendSeparateParts(CTargetWord& word, int firstLeft, int firstRight) const
{
	bool hasSpecialLexeme = word.Lexeme->IsSpecial();
	bool isAnyForced = false;
	const auto writePart = [&](CTargetWord& part) {
		// The part at which joining stopped may have its text already from joinPart.
		if (part.Text.empty())
			GenerateWordForms(part, TRole::InCompound);
		isAnyForced |= part.IsEmergency;
		hasSpecialLexeme |= part.Lexeme != nullptr && part.Lexeme->IsSpecial();
		return part.Text;
	};
	// Going outwards, each left part is put before all that is there: "c" with the parts "b" and
	// "a" becomes "bc", then "abc".
	for (std::size_t i = firstLeft; i < word.LeftCompositeParts.size(); ++i)
		word.Text = writePart(*word.LeftCompositeParts[i]) + word.Text;
	for (std::size_t i = firstRight; i < word.RightCompositeParts.size(); ++i)
		word.Text += writePart(*word.RightCompositeParts[i]);
	// Writing parts side by side counts as regular only if the word or a separate part has a
	// special lexeme and no part was itself an emergency. An earlier emergency of the word stays.
	word.IsEmergency |= isAnyForced || !hasSpecialLexeme;
}

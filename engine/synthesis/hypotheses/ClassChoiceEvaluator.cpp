/*
 * Ranks the classes that could express the meaning of a constituent. EvaluateClasses gathers
 * candidates around a given class, going down to its descendants and, for a class that isn't
 * lexical, also up through its parents; each candidate is scored as it is found, then all are
 * sorted and adjusted for translations. A score joins the class's own frequency, its semantemes,
 * the way to it, and its fit with the parent and the children. Links between words are seen from
 * both ends, so slot scores count half at each. ChooseTargetClassAndLexeme stands apart: it picks
 * a class and a lexeme in another dictionary without any constituent.
 */
#include "synthesis/hypotheses/ClassChoiceEvaluator.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/Lexeme.h"
#include "semantics/translations/Translation.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/collocations/ClassChange.h"

namespace {

constexpr CQuality ClassBoost(10240); // of the debug options
// A divisor: the slot quality of a child with a dictionary translation counts for a tenth, so 400
// units become 40.
constexpr int PartOfDictionaryTranslation = 10;

// Gives UndefinedClass when the options name another constituent or a class that the dictionary
// doesn't know.
std::int32_t findBoostedClass(const CConstituent& constituent)
{
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	if (options.GetNumber(u"Synthesis", u"BoostConstituentID", -1) != constituent.ID)
		return UndefinedClass;
	const CUnicodeString name = options.GetValue(u"Synthesis", u"BoostLexicalClass");
	return constituent.GetDictionary()
	    .GetDebugInfo()
	    .FindIdByName(CDictionaryDebugInfo::TNameIndex::LexicalClasses, TrimmedView(name))
	    .value_or(UndefinedClass);
}

// The words of an expression have their slots from it, and it says itself how they go together.
bool belongsToExpression(const CConstituent& node)
{
	// A root item counts only if it restricts its slot; an item below the root counts in any case.
	// Translations without a target item are passed over.
	return std::ranges::any_of(node.Translations, [](const CTranslation* translation) {
		const CCollocationItem* const item = translation->GetTargetItem();
		return item != nullptr && (!item->IsRoot() || item->HasSlotRestriction());
	});
}

// CollectClassCandidates makes no candidate of a class with neither lexemes nor such a term, but
// still looks at its children.
bool canExpressItself(const CSemanticClass& semanticClass)
{
	return !semanticClass.GetLexemes().empty() ||
	       std::ranges::any_of(semanticClass.GetTerms(),
	                           [](const CCollocation* term) { return term->IsTranslationOfClass(); });
}

} // namespace

CClassChoiceEvaluator::CClassChoiceEvaluator(const CConstituent& constituent,
                                             std::span<CTranslation* const> translations)
	: constituent(constituent),
	  translations(translations),
	  calculator(GetCurrentEngineContext().GetQualityCalculator(constituent.GetDictionary().GetLanguage())),
	  hasTranslations(!translations.empty() || !constituent.Translations.empty()),
	  boostedClass(findBoostedClass(constituent))
{
	// The term is looked for only among the translations handed in, while the two flags below also
	// take in those that the constituent already has.
	const auto term = std::ranges::find_if(translations, &CTranslation::IsSameClassTerm);
	termTranslation = term == translations.end() ? nullptr : *term;
	const auto hasAny = [&](auto property) {
		return std::ranges::any_of(translations, property) || std::ranges::any_of(constituent.Translations, property);
	};
	hasRootTranslation = hasAny(&CTranslation::IsRoot);
	hasComplexIdiomTranslation = hasAny(&CTranslation::IsSourceClassComplexIdiom);
}

// ==== The candidates

struct CClassChoiceEvaluator::CSearch {
	// Refers to a local of EvaluateClasses, so a search must not outlive that call.
	const CSemanticValue& Meaning;
	CArray<ClassChoiceCandidate>& Candidates;
	// Climbing to a parent leads down again over the branch just left. This set stops the descent
	// there, so no class is listed twice and each keeps the price of the way that reached it
	// first.
	CHashSet<const CSemanticClass*> Visited;
};

// Replaces whatever the array held. The result is sorted with the best first, and classes with
// equal totals stay in the order in which they were found, the nearer before those reached by
// climbing.
void CClassChoiceEvaluator::EvaluateClasses(const CSemanticClass& semanticClass,
                                            CArray<ClassChoiceCandidate>& candidates) const
{
	candidates.clear();
	// A proform is its own only candidate and gets no scores, so its qualities keep their
	// defaults.
	if (semanticClass.GetNumber() == constituent.GetDictionary().Header().ProformClass) {
		candidates.push_back({&semanticClass});
		return;
	}
	const CSemanticValue meaning = getMeaningFor(semanticClass);
	CSearch search = {meaning, candidates, {}};
	// A lexical class is searched only downwards; other classes may also be replaced by what lies
	// under their parents.
	if (semanticClass.IsLexical())
		CollectClassCandidates(search, semanticClass, {});
	else
		collectThroughParents(search, semanticClass);

	std::ranges::stable_sort(candidates, std::ranges::greater(),
	                         [](const ClassChoiceCandidate& c) { return c.ChoiceQuality.Total(); });
	// Has to follow the sorting, because it takes the first candidate as the best.
	makeUpForTranslation(candidates);
}

// A translation brings the semantemes of its term, and takes those that only the former class had.
CSemanticValue CClassChoiceEvaluator::getMeaningFor(const CSemanticClass& semanticClass) const
{
	// Works on a copy, so the constituent keeps its own value while candidates are tried.
	CSemanticValue meaning = constituent.SemanticValue;
	if (translations.empty())
		return meaning;
	const CSemanticClass* termClass = nullptr;
	// The term's item is used without a test, so a same-class term must have a target item.
	// Without a term, termClass stays null in the update below.
	if (termTranslation != nullptr) {
		const CCollocationItem& item = *termTranslation->GetTargetItem();
		meaning.SetSemantemes(item.GetSemantemes());
		termClass = constituent.GetDictionary().GetClass(item.GetCollocation().GetClass());
	}
	UpdateSemanticValueForClass(meaning, constituent, semanticClass, termClass);
	return meaning;
}

// What it costs to pass from a class to the one above it, or to come down to it from there.
CQuality CClassChoiceEvaluator::getMoveQuality(const CSemanticClass& semanticClass) const
{
	// The order of the tests matters: a class that forbids the passage fails whatever else it is,
	// and one that isn't representative pays its own penalty whether it is lexical or not. Only a
	// representative lexical class is free.
	if (!semanticClass.IsTranslationViaParentAllowed())
		return FailureQuality;
	if (!semanticClass.IsRepresentative())
		return calculator.Parameters().RiseToNonRepresentativeParentPenalty;
	return semanticClass.IsLexical() ? CQuality() : calculator.Parameters().RiseToSemanticParentPenalty;
}

// The price grows with each level climbed. If the first class is semantic and representative, its
// own subtree is searched at 0; leaving it adds RiseToSemanticParentPenalty. A representative
// lexical sibling under the parent then costs just that, and a sibling that isn't representative
// costs RiseToNonRepresentativeParentPenalty on top.
void CClassChoiceEvaluator::collectThroughParents(CSearch& search, const CSemanticClass& semanticClass) const
{
	CQuality way;
	for (const CSemanticClass* top = &semanticClass; top != nullptr; top = top->GetParent()) {
		CollectClassCandidates(search, *top, way);
		if (!top->IsTranslationViaParentAllowed())
			break;
		// Charged for leaving this class, not for entering the next. Because of the test above,
		// the failure case of getMoveQuality can't come up here.
		way += getMoveQuality(*top);
	}
	// The word that was there before may say it too, though it doesn't stand for the class.
	const CSemanticClass* const source = constituent.SourceClass;
	// A source class from another dictionary is kept out, since the candidates must be classes of
	// the constituent's own language.
	if (source != nullptr && &CSemanticDictionary::Of(source) == constituent.Dictionary &&
	    IsSemanticClassDescendantOf(*source, semanticClass) && !source->IsRepresentedBy(semanticClass))
		CollectClassCandidates(search, *source, {});
}

// Goes depth first through a class and its descendants. The way is what it has cost to get to this
// class, and it becomes part of the candidate's quality.
void CClassChoiceEvaluator::CollectClassCandidates(CSearch& search, const CSemanticClass& semanticClass,
                                                   CQuality way) const
{
	if (!search.Visited.insert(&semanticClass).second)
		return;
	if (canExpressItself(semanticClass)) {
		// The reference must not be used after the descent below, which adds to the same array and
		// may move its elements. Hence the candidate is finished first.
		ClassChoiceCandidate& candidate = search.Candidates.emplace_back(ClassChoiceCandidate{&semanticClass});
		candidate.ChoiceQuality.Add(TClassChoiceComponent::ParentQuality, way);
		EvaluateCandidate(candidate, search.Meaning);
	}
	for (const std::int32_t number : semanticClass.GetChildren()) {
		// A child that forbids the passage gets FailureQuality in its way, yet it is still visited
		// and listed, with that failure in its score.
		const CSemanticClass& child = *constituent.GetDictionary().GetClass(number);
		CollectClassCandidates(search, child, way + getMoveQuality(child));
	}
}

// A whole expression stands for the class: the best word costs nothing then.
void CClassChoiceEvaluator::makeUpForTranslation(CArray<ClassChoiceCandidate>& candidates) const
{
	// A root term of the same class, with no complex idiom beside it, is scored like any other
	// word and gets no compensation.
	const bool isOnlyTerm = hasRootTranslation && termTranslation != nullptr && !hasComplexIdiomTranslation;
	if (!hasTranslations || isOnlyTerm || candidates.empty())
		return;
	const CQuality best = candidates.front().ChoiceQuality.Total();
	// A best candidate at zero or above needs no compensation; lifting stops at zero.
	if (best >= CQuality())
		return;
	// All get the same amount, so order and distances stay as they were: totals of -300 and -500
	// become 0 and -200.
	for (ClassChoiceCandidate& candidate : candidates)
		candidate.ChoiceQuality.Add(TClassChoiceComponent::TranslationQuality, -best);
}

// ==== One candidate

void CClassChoiceEvaluator::EvaluateCandidate(ClassChoiceCandidate& candidate, const CSemanticValue& meaning) const
{
	const CSemanticClass& semanticClass = *candidate.Class;
	ClassChoiceQuality& quality = candidate.ChoiceQuality;

	// Kept in the candidate by itself as well as added to the total, so that the children's part
	// can still be told apart.
	candidate.ChildrenQuality = CalculateChildrenQuality(semanticClass);
	quality += candidate.ChildrenQuality;

	const CLexicalClassQuality own = calculator.CalculateLexicalClassQuality(semanticClass, constituent.SourceClass);
	quality.Add(TClassChoiceComponent::ClassBasicQuality, own.Basic);
	quality.Add(TClassChoiceComponent::ClassFrequencyQuality, own.Frequency);
	quality.Add(TClassChoiceComponent::ClassTopicFrequencyQuality, own.TopicFrequency);
	quality.Add(TClassChoiceComponent::ClassUserFrequencyQuality, own.UserFrequency);

	// A parent whose class isn't chosen yet can't say anything about its filler, and its part is
	// left out.
	if (const CConstituent* const parent = constituent.Parent; parent != nullptr && parent->Class != nullptr) {
		const int index = parent->FindChildIndex(constituent);
		const std::uint16_t slot =
			index == CConstituent::NoChild ? UndefinedSemanticSlot : parent->Children[index].SemanticSlot;
		const CQuality inSlot =
			CalculateChildSlotQuality(*parent->Class, slot, constituent, semanticClass, TWanted::Filler).Total();
		// Half of the link is counted here and half in CalculateChildrenQuality when the parent's
		// class is rated. A link worth 400 units gives 200 at each end instead of counting twice.
		quality.Add(TClassChoiceComponent::ParentSemanticSlotQuality, CQuality(inSlot.Units() / 2));
		AddParentLexicalFunctionQuality(quality, semanticClass);
		quality.Add(TClassChoiceComponent::ContextTemplateQuality,
		            calculator.CalculateParallelPairBonus(*parent->Class, slot, semanticClass));
	}
	quality.Add(TClassChoiceComponent::SemantemesQuality,
	            calculator.CalculateSemantemesQuality(semanticClass, meaning));
	if (semanticClass.GetNumber() == boostedClass)
		quality.Add(TClassChoiceComponent::ClassBasicQuality, ClassBoost);
}

// Rates the candidate as the owner of the slots that the children already have. Only the slot
// qualities are halved; missing slots and lexical functions are added afterwards and count in
// full.
ClassChoiceQuality CClassChoiceEvaluator::CalculateChildrenQuality(const CSemanticClass& candidate) const
{
	ClassChoiceQuality sum;
	CArray<std::uint16_t> filled;
	for (const CConstituentChild& entry : constituent.Children) {
		const CConstituent& child = *entry.Child;
		if (entry.SemanticSlot == UndefinedSemanticSlot || belongsToExpression(child))
			continue;
		// Entered before the next test, because a substituted child isn't rated but does fill its
		// slot. Otherwise getMissingSlotsQuality would charge for that slot.
		filled.push_back(entry.SemanticSlot);
		if (child.IsSubstitutedConstituent || (hasTranslations && child.WasEverSubstitutedAsProform))
			continue;
		ClassChoiceQuality quality =
			CalculateChildSlotQuality(candidate, entry.SemanticSlot, child, *child.Class, TWanted::Owner);
		// The division comes before the common halving: 400 units from such a child become 40 here
		// and 20 in the end.
		if (std::ranges::any_of(child.Translations, &CTranslation::IsDictionaryTranslation))
			quality.DivideEach(PartOfDictionaryTranslation);
		sum += quality;
	}
	sum.DivideEach(2); // the other half counts when the children choose
	sum.Add(TClassChoiceComponent::ChildSemanticSlotsQuality, getMissingSlotsQuality(candidate, filled));
	AddChildrenLexicalFunctionQuality(sum, candidate);
	return sum;
}

// Charges once for each required slot that no child fills, unless another slot of the same class
// has taken its place.
CQuality CClassChoiceEvaluator::getMissingSlotsQuality(const CSemanticClass& candidate,
                                                       std::span<const std::uint16_t> filled) const
{
	CQuality sum;
	for (const CSemanticSlot* const slot : candidate.GetSemanticSlots()) {
		if (!slot->IsRequired() || std::ranges::find(filled, slot->GetNumber()) != filled.end())
			continue;
		const CSemanticSlotClassInfo* const slotClass = slot->GetInfo().GetClass();
		const auto isRival = [&](std::uint16_t number) {
			return CSemanticSlotInfo::Get(slot, number).GetClass() == slotClass;
		};
		// Where a slot class allows only one slot at a time, a filled rival excuses the empty one.
		// With two required slots of such a class, filling either costs nothing, while filling
		// neither costs the penalty twice.
		if (slotClass == nullptr || slotClass->AllowsSeveralSlots() || std::ranges::none_of(filled, isRival))
			sum += calculator.Parameters().MissingRequiredSemanticSlotPenalty;
	}
	return sum;
}

// ==== Words in slots

ClassChoiceQuality CClassChoiceEvaluator::CalculateChildSlotQuality(const CSemanticClass& owner, std::uint16_t number,
                                                                    const CConstituent& child,
                                                                    const CSemanticClass& childClass,
                                                                    TWanted wanted) const
{
	ClassChoiceQuality quality;
	// No slot means no opinion, so the quality stays empty. This differs from the case below,
	// where the slot is known but the owner lacks it.
	if (number == UndefinedSemanticSlot)
		return quality;
	const CSemanticSlot* const slot = FindSemanticSlot(owner, number);
	// The owner can't take this child at all, and pair statistics would have no meaning, so the
	// failure is returned alone.
	if (slot == nullptr) {
		quality.Add(TClassChoiceComponent::ChildSemanticSlotsQuality, FailureQuality);
		return quality;
	}
	quality.Add(TClassChoiceComponent::ChildSemanticSlotsQuality,
	            CalculateSlotFillingQuality(*slot, child, childClass));
	using TSide = CFrequencyStatistics::TSide;
	// Tells the statistics which word of the pair is being chosen: the filler is the second, the
	// owner the first.
	const TSide side = wanted == TWanted::Filler ? TSide::Second : TSide::First;
	quality.Add(TClassChoiceComponent::ChildPairStatisticsQuality,
	            calculator.CalculatePairFrequencyQuality(number, owner, childClass, side));
	return quality;
}

// The fillers of a child's transit slots are taken as fillers themselves, where they fit better: "a glass of milk".
template <class TRate>
static std::optional<CQuality> rateTransitChildren(const CConstituent& child, const CSemanticClass& childClass,
                                                   TRate rate)
{
	// Gives the average over the fillers of transit slots, so that their number doesn't matter:
	// 300 and 100 units give 200. The slots are looked up in childClass, which may be a candidate
	// and not the child's present class.
	std::int64_t sum = 0;
	int count = 0;
	for (const CConstituentChild& entry : child.Children) {
		if (entry.SemanticSlot == UndefinedSemanticSlot)
			continue;
		const CSemanticSlot* const slot = FindSemanticSlot(childClass, entry.SemanticSlot);
		if (slot == nullptr || !slot->IsTransit())
			continue;
		sum += rate(*entry.Child).Units();
		++count;
	}
	// An empty result is kept apart from an average of zero, and also avoids a division by zero.
	return count == 0 ? std::nullopt : std::optional(CQuality::FromUnits(sum / count));
}

// Calls itself for fillers of transit slots, each with its own class, and so can pass through
// several weak fillers in a row. Each call goes one level down the tree.
CQuality CClassChoiceEvaluator::CalculateSlotFillingQuality(const CSemanticSlot& slot, const CConstituent& child,
                                                            const CSemanticClass& childClass) const
{
	const CSynthesisFillingQuality own =
		calculator.CalculateSemanticSlotFillingQualityForSynthesis(&slot, childClass, child.SemanticValue);
	// Only a weak filler may be improved by what stands under it. A word that fails in the slot
	// stays failed, however well its children would fit.
	if (own.Quality.IsFailed() || !own.IsWeakFiller)
		return own.Quality;
	const auto rate = [&](const CConstituent& node) { return CalculateSlotFillingQuality(slot, node, *node.Class); };
	// Without transit children the value is compared with itself. With them, the better of the two
	// counts, so they can't make a filler worse.
	return std::max(own.Quality, rateTransitChildren(child, childClass, rate).value_or(own.Quality));
}

// ==== Lexical functions

CClassChoiceEvaluator::CLexicalFunctionQuality
CClassChoiceEvaluator::getOwnLexicalFunctionQuality(const CSemanticClass& owner, const CSemanticSlot& slot,
                                                    const CSemanticClass& filler) const
{
	// The second value of each result says whether the owner is the value of the function and the
	// filler its argument. The callers need it to choose the component.
	const CQualityParameters& parameters = calculator.Parameters();
	switch (calculator.GetLexicalFunctionRelation(owner, slot.GetNumber(), filler)) {
	case TLexicalFunctionRelation::FillerIsArgument:
		return {parameters.LexicalFunctionSynthesisQuality, true};
	case TLexicalFunctionRelation::FillerIsNoArgument:
		if (!filler.IsPronoun())
			return {parameters.LexicalFunctionSynthesisPenalty, true};
		// Before this point other fillers have got their penalty; a pronoun never does. Where the
		// slot admits a different number of classes than it lists, the pronoun counts nothing.
		if (slot.GetAdmittedClassCount() != slot.GetListedClassCount())
			return {{}, true};
		// The product is formed in 64 bits before the division: 1024 and 4096 units give 2048.
		return {CQuality::FromUnits(std::int64_t{parameters.FillersQualitySynthesisCoeff.Units()} *
		                            parameters.SemanticSlotFillingQuality.Units() / 2048),
		        true};
	case TLexicalFunctionRelation::OwnerIsArgument:
		return {parameters.LexicalFunctionSynthesisQuality, false};
	case TLexicalFunctionRelation::OwnerIsNoArgument:
		return {owner.IsPronoun() ? CQuality() : parameters.LexicalFunctionSynthesisPenalty, false};
	case TLexicalFunctionRelation::None:
		return {{}, true};
	}
	// Reached only by a relation without a case above, so a new relation needs its own case.
	GenerateInternalError("no such relation of lexical functions");
}

// Rates the filler itself, then, if its class has a lexical core slot, the fillers of its transit
// slots in its place, and keeps the better result. A null slot gives an empty quality.
CClassChoiceEvaluator::CLexicalFunctionQuality
CClassChoiceEvaluator::CalculateLexicalFunctionSynthesisQuality(const CSemanticClass& owner, const CSemanticSlot* slot,
                                                                const CConstituent& filler,
                                                                const CSemanticClass& fillerClass) const
{
	if (slot == nullptr)
		return {};
	CLexicalFunctionQuality best = getOwnLexicalFunctionQuality(owner, *slot, fillerClass);
	if (fillerClass.GetLexicalCoreSlotIndex() == CSemanticClass::NoLexicalCoreSlot)
		return best;
	CLexicalFunctionQuality last;
	// The call repeats for each transit child with that child's own class, so a core within a core
	// is reached too. The quality is the average of all, while the side is taken from the last one
	// rated.
	const std::optional<CQuality> ofCore = rateTransitChildren(filler, fillerClass, [&](const CConstituent& node) {
		last = CalculateLexicalFunctionSynthesisQuality(owner, slot, node, *node.Class);
		return last.Quality;
	});
	// An empty optional compares as less than any value, so without transit children the filler's
	// own result is returned.
	return ofCore > best.Quality ? CLexicalFunctionQuality{*ofCore, last.IsOwnerValue} : best;
}

void CClassChoiceEvaluator::AddChildrenLexicalFunctionQuality(ClassChoiceQuality& quality,
                                                              const CSemanticClass& candidate) const
{
	for (int i = 0; i < constituent.ChildCount(); ++i) {
		// The slot comes from the constituent as it stands, while the owner passed below is the
		// candidate. Children without a slot add nothing.
		const CSemanticSlot* const slot = constituent.GetChildSemanticSlot(i);
		if (slot == nullptr)
			continue;
		const CConstituent& child = constituent.GetChild(i);
		const CLexicalFunctionQuality relation =
			CalculateLexicalFunctionSynthesisQuality(candidate, slot, child, *child.Class);
		// The candidate is the owner here, so an owner that is the value makes the candidate the
		// value.
		quality.Add(relation.IsOwnerValue ? TClassChoiceComponent::LexicalFunctionValue
		                                  : TClassChoiceComponent::LexicalFunctionArgument,
		            relation.Quality);
	}
}

void CClassChoiceEvaluator::AddParentLexicalFunctionQuality(ClassChoiceQuality& quality,
                                                            const CSemanticClass& candidate) const
{
	// Parent and its class are used without a test; EvaluateCandidate calls this only when both
	// are there.
	const CConstituent& parent = *constituent.Parent;
	const int index = parent.FindChildIndex(constituent);
	const CSemanticSlot* const slot = index == CConstituent::NoChild ? nullptr : parent.GetChildSemanticSlot(index);
	const CLexicalFunctionQuality relation =
		CalculateLexicalFunctionSynthesisQuality(*parent.Class, slot, constituent, candidate);
	// The reverse of the choice for children: the candidate is the filler now, so if the owner is
	// the value, the candidate is the argument.
	quality.Add(relation.IsOwnerValue ? TClassChoiceComponent::LexicalFunctionArgument
	                                  : TClassChoiceComponent::LexicalFunctionValue,
	            relation.Quality);
}

// ==== The class of another language

// The classes that may say a source class in the target language, from the nearest on. The hierarchies are the same
// down to the words, but the target may lack the class.
static CArray<const CSemanticClass*> listTargetClasses(const CSemanticClass& source, const CSemanticDictionary& target)
{
	// Lexical and user classes can't be found in the target by number, so the search starts from
	// the first class above them that is neither.
	const CSemanticClass* shared = &source;
	while (shared != nullptr && (shared->IsLexical() || shared->IsUserClass()))
		shared = shared->GetParent();
	CArray<const CSemanticClass*> classes;
	// The number may lie beyond the target's table. The list is empty then, as it is when there is
	// no shared class.
	const bool exists = shared != nullptr && shared->GetNumber() < target.Classes().Count();
	const CSemanticClass* top = exists ? target.GetClass(shared->GetNumber()) : nullptr;
	for (;;) {
		// A representative class is passed over in favour of the first class above it that isn't
		// one, and the collection starts there.
		while (top != nullptr && top->IsRepresentative())
			top = top->GetParent();
		if (top == nullptr)
			return classes;
		top->CollectLinkedObjectsRecursively(classes);
		// Climbing ends at a class that forbids translation via its parent; a null class makes the
		// next round return the list.
		top = top->IsTranslationViaParentAllowed() ? top->GetParent() : nullptr;
	}
}

static bool allowsAll(const CGrammarValueSet& value, std::span<const TGrammeme> grammemes)
{
	// An empty list of grammemes is allowed by any value.
	return std::ranges::all_of(grammemes, [&](TGrammeme grammeme) { return value.AllowsGrammeme(grammeme); });
}

// Returns null and sets targetClass to null when no class fits. Otherwise the class is chosen
// first, by quality, and then the best lexeme within it; paradigm and value only shut out what
// doesn't fit and add nothing to the qualities.
const CLexeme* ChooseTargetClassAndLexeme(const CSemanticClass& source, const CSyntParadigm& paradigm,
                                          const CGrammarValueSet& value, const CSemanticDictionary& target,
                                          const CSemanticClass*& targetClass)
{
	const CQualityCalculator& calculator = GetCurrentEngineContext().GetQualityCalculator(target.GetLanguage());
	CSemanticValue meaning = CSemanticValue::CreateUndefined(target); // all languages number their semantemes alike
	meaning.SetSemantemes(source.GetSemantemes());
	const std::int32_t sourceTop = source.GetSemanticClass().GetNumber();
	const auto fits = [&](const CLexeme* lexeme) {
		return allowsAll(value, lexeme->GetClassifyingGrammemes()) && paradigm.AcceptsLexeme(*lexeme);
	};

	targetClass = nullptr;
	CQuality best = ImpossibleQuality;
	for (const CSemanticClass* const candidate : listTargetClasses(source, target)) {
		// The list holds whatever was linked under the shared classes, so those that aren't
		// lexical have to be dropped here.
		if (!candidate->IsLexical() || !allowsAll(value, candidate->GetClassifyingGrammemes()))
			continue;
		CQuality quality = calculator.CalculateLexicalClassQuality(*candidate, &source).Total +
		                   calculator.CalculateSemantemesQuality(*candidate, meaning);
		// Charged once, however far the candidate's semantic class lies from that of the source.
		if (candidate->GetSemanticClass().GetNumber() != sourceTop)
			quality += calculator.Parameters().RiseToSemanticParentPenalty;
		const auto byNumber = [&](std::int32_t number) { return target.GetLexeme(number); };
		// The lexemes are tried only for a class that would win, and one that fits is enough. The
		// comparison is strict, so among equals the first listed stays, which is the nearer one.
		// Without the lexeme test a class could win that has no usable word.
		if (quality > best && std::ranges::any_of(candidate->GetLexemes(), fits, byNumber)) {
			targetClass = candidate;
			best = quality;
		}
	}
	if (targetClass == nullptr)
		return nullptr;

	const CLexeme* chosen = nullptr;
	CQuality bestLexeme = ImpossibleQuality;
	for (const std::int32_t number : targetClass->GetLexemes()) {
		const CLexeme* const lexeme = target.GetLexeme(number);
		const CQuality quality = calculator.CalculateLexemeForSynthesisQuality(*targetClass, *lexeme);
		// At least one lexeme of this class is known to fit, but not which, so each is tested
		// again. Among equals the first one listed wins.
		if (quality > bestLexeme && fits(lexeme)) {
			chosen = lexeme;
			bestLexeme = quality;
		}
	}
	return chosen;
}

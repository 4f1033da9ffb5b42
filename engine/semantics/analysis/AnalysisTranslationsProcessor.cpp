/*
 * Turns the collocations and classes of an analysed sentence into candidate translations, groups
 * them and hands them over to the analysis result. CollectCollocationMatches has to run first,
 * since Process builds its collocation candidates from the matches gathered there. Process then
 * adds candidates for the classes in the tree, widens those for terms, and stores the groups that
 * CTranslationGrouper makes. Searches for equivalents share two member arrays, so their results
 * have to be used before the next search.
 */
#include "semantics/analysis/AnalysisTranslationsProcessor.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClassIterator.h"
#include "dictionary/words/TranslationEquivalents.h"
#include "semantics/structure/CollocationChecker.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/translations/TranslationGrouper.h"
#include "syntax/trees/PreciseAnalysisResult.h"

CAnalysisTranslations& GetTranslationsOf(PreciseAnalysisResult& variant)
{
	if (variant.Translations == nullptr)
		variant.Translations = new CAnalysisTranslations;
	return *variant.Translations;
}

// The source dictionary is taken from the root, so the structure must already have one. The
// structure, the variant and the dictionaries are held by reference and must outlive the
// processor.
CAnalysisTranslationsProcessor::CAnalysisTranslationsProcessor(const CSemanticStructure& structure,
                                                               PreciseAnalysisResult& variant,
                                                               const CSemanticDictionary& targetDictionary)
	: structure(structure),
	  sourceDictionary(structure.Root->GetDictionary()),
	  variant(variant),
	  targetDictionary(targetDictionary)
{
}

// --- Collocations of the sentence

bool CAnalysisTranslationsProcessor::hasTranslation(const CCollocation& collocation)
{
	// A collocation with a class of its own counts as translatable without a search. The arrays of
	// equivalents then still hold the results of an earlier one, so callers may use the answer but
	// not the arrays.
	if (collocation.GetClass() != UndefinedClass)
		return true;
	FindTranslationEquivalents(sourceDictionary, &collocation, targetDictionary, equivalentClasses,
	                           equivalentCollocations);
	return !equivalentClasses.empty() || !equivalentCollocations.empty();
}

void CAnalysisTranslationsProcessor::CollectCollocationMatches(CConstituent& node)
{
	CCollocationChecker checker = {
		.Structure = &structure, .Dictionary = &sourceDictionary, .UseSemanticValue = true, .UseDebugExclusions = true};
	CSemanticClassIterator owner;
	for (bool isFound = owner.FindClassWithList(node.SourceClass); isFound; isFound = owner.FindNext()) {
		for (const CCollocation* const collocation : owner.GetCollocations()) {
			// Looking for its translation costs less than looking for its words.
			if (collocation->IsOnRequest() || !hasTranslation(*collocation))
				continue;
			if (const std::unique_ptr<CCollocationItemMatch> match = checker.CheckCollocation(*collocation, node))
				CollocationMatches.push_back(std::move(*match));
			// Read after each check, whether or not it gave a match, and accumulated, so that one
			// exclusion anywhere in the subtree is enough for IsChanged.
			isChanged |= checker.IsExcluded;
		}
	}
	// Matches are appended and never cleared here, so a second call on the same subtree would
	// enter them twice.
	for (const CConstituentChild& entry : node.Children)
		CollectCollocationMatches(*entry.Child);
}

void CAnalysisTranslationsProcessor::Process()
{
	CreateCandidates();
	// Runs even when there are no candidates, and before StoreTranslations, so it doesn't see the
	// uses that are registered there.
	reportFinishedCollocations();
	if (!candidates.empty())
		StoreTranslations(CTranslationGrouper(structure).Group(candidates));
}

// --- Candidates

const CArray<std::unique_ptr<CTranslation>>& CAnalysisTranslationsProcessor::CreateCandidates()
{
	candidates.clear();
	CreateCollocationTranslations();
	structure.Root->ForEachInSubtree([this](const CConstituent& node) { CreateClassTranslations(node); });
	// Comes last because it works on the candidates that the two steps above have made.
	if (&sourceDictionary != &targetDictionary) // otherwise nobody wants other words
		ExpandCollocationItemTranslations();
	return candidates;
}

// The reference stays valid while the array grows, since the array holds pointers and the
// translation itself doesn't move.
template <class... TSource>
CTranslation& CAnalysisTranslationsProcessor::addCandidate(const TSource&... source)
{
	return *candidates.emplace_back(std::make_unique<CTranslation>(source...));
}

// Makes a separate candidate from the same source for each equivalent of the last search, which
// the caller must have run just before. A target collocation is represented by its root item.
template <class... TSource>
void CAnalysisTranslationsProcessor::addEquivalents(const TSource&... source)
{
	for (const CSemanticClass* const target : equivalentClasses)
		addCandidate(source...).SetTargetClass(*target);
	for (const void* const target : equivalentCollocations)
		addCandidate(source...).SetTargetItem(static_cast<const CCollocation*>(target)->GetRootItem());
}

// The class that a term means has the same number in every language, unless a user has added it.
static bool isSharedByLanguages(const CSemanticClass& meaning) { return !meaning.IsUserClass(); }

void CAnalysisTranslationsProcessor::CreateCollocationTranslations()
{
	for (const CCollocationItemMatch& match : CollocationMatches) {
		const CCollocation& collocation = match.Item->GetCollocation();
		FindTranslationEquivalents(sourceDictionary, &collocation, targetDictionary, equivalentClasses,
		                           equivalentCollocations);
		addEquivalents(match);
		// Besides its listed equivalents, a term can be translated by its own meaning. With two
		// equivalent classes, one equivalent collocation and a meaning that the target dictionary
		// has too, one match gives 2 + 1 + 1 = 4 candidates.
		const CSemanticClass* const meaning = sourceDictionary.GetClass(collocation.GetClass());
		if (meaning == nullptr || !isSharedByLanguages(*meaning))
			continue;
		if (const CSemanticClass* const target = FindClassInOtherLanguage(meaning, targetDictionary))
			addCandidate(match).SetTargetClass(*target);
	}
}

void CAnalysisTranslationsProcessor::CreateClassTranslations(const CConstituent& node)
{
	if (node.Class == nullptr)
		return;
	FindTranslationEquivalentsByNumber(sourceDictionary, node.Class, targetDictionary, equivalentClasses,
	                                   equivalentCollocations);
	addEquivalents(node.ID, *node.Class);
}

// A term may become any term that the target language offers for its meaning; the bare meaning only if a word can be
// found for that.
void CAnalysisTranslationsProcessor::ExpandCollocationItemTranslations()
{
	// Going backwards lets the loop add and erase safely. With three candidates, the step at index
	// 2 may append two at 3 and 4 and then erase its own; index 1 comes next, unmoved, and the new
	// ones are not expanded again.
	for (auto index = std::ssize(candidates) - 1; index >= 0; --index) {
		const CTranslation& candidate = *candidates[index];
		if (candidate.GetSourceType() != TTranslationType::Term || candidate.GetTargetType() != TTranslationType::Class)
			continue;
		const CSemanticClass* const meaning =
			sourceDictionary.GetClass(candidate.GetSourceItem()->GetCollocation().GetClass());
		Verify(meaning != nullptr, "a term without a meaning");
		const CSemanticClass& target = *candidate.GetTargetClass();
		// Expands only a target with the number of the term's own meaning. If the meaning is 500,
		// a target class 500 is expanded, while an equivalent class 620 stays as it is.
		if (!isSharedByLanguages(*meaning) || meaning->GetNumber() != target.GetNumber())
			continue;
		for (const CCollocation* const term : target.GetTerms()) {
			if (term->IsTranslationOfClass())
				addCandidate(candidate, CTranslation::TTree::Copied).SetTargetItem(term->GetRootItem());
		}
		// Erasing destroys the candidate that the new ones are copied from, so it has to wait
		// until the loop above is done.
		if (target.GetRepresentatives().empty() && !target.IsTranslationViaParentAllowed())
			candidates.erase(candidates.begin() + index);
	}
}

// --- The result

void CAnalysisTranslationsProcessor::StoreTranslations(std::span<const CTranslationGroup> groups)
{
	// Leaves before GetTranslationsOf, so that a result without groups doesn't get an empty object
	// from here.
	if (groups.empty())
		return;
	CAnalysisTranslations& stored = GetTranslationsOf(variant);
	// All candidates pass to the result, also those in no group. Only the owning pointers move, so
	// the plain pointers in the groups still lead to the same translations.
	std::ranges::move(candidates, std::back_inserter(stored.Candidates));
	candidates.clear();
	for (const CTranslationGroup& group : groups) {
		// The size before the new group is added is that group's index: 0 for the first, and
		// counting on if the result already had groups.
		stored.GroupsByAnchor.Add(group.Anchor->ID, static_cast<int>(stored.Groups.size()));
		CArray<CTranslation*>& members = stored.Groups.emplace_back();
		for (const CTranslationItem& item : group.Items) {
			members.push_back(item.Translation);
			stored.TranslationsByNode.Add(item.Translation->GetConstituentID(), item.Translation);
			reportUseOf(*item.Translation);
		}
	}
}

// Translation has nothing to add to an idiom, or to a collocation without equivalents: they have come all their way.
void CAnalysisTranslationsProcessor::reportFinishedCollocations() const
{
	for (UsedDictionaryObject& used : GetCurrentEngineContext().Statistics.UsedObjects()) {
		// Uses registered for other structures alone are left as they are.
		if (std::ranges::count(used.Users, variant.ConvertedStructure) == 0)
			continue;
		const auto& collocation = *static_cast<const CCollocation*>(used.Object);
		// An idiom is finished even if it has equivalents. A term that is no idiom keeps its
		// level, with or without them.
		if (collocation.IsIdiom() || (collocation.GetKind() == CCollocation::TKind::Collocation &&
		                              !HasTranslationEquivalent(&collocation, targetDictionary.GetLanguage())))
			used.Level = OU_Used;
	}
}

void CAnalysisTranslationsProcessor::reportUseOf(const CTranslation& translation) const
{
	CEngineContext& context = GetCurrentEngineContext();
	const CEnumSet<TUsedObjectKind> reported = context.Switches.UsedObjectsToReport;
	const TTranslationType type = translation.GetSourceType();
	// The type is tested before the source item is asked for its collocation, so a translation of
	// a plain class registers nothing.
	if ((type == TTranslationType::Collocation && reported.Contains(TUsedObjectKind::Collocation)) ||
	    (type == TTranslationType::Term && reported.Contains(TUsedObjectKind::Term)))
		context.Statistics.RegisterUsedDictionaryObject(&translation.GetSourceItem()->GetCollocation(),
		                                                variant.ConvertedStructure, OU_OnAnalysis);
}

/*
 * Reworks a finished best tree in place, along with its collocation matches and its links into
 * earlier sentences. Normalize runs the steps in a fixed order, and each works on what the one
 * before has left in the sentence. The small helpers find and make nodes and links for these
 * steps. They share parentsByChild, a map built at the first question about a parent and
 * afterwards kept up by insertChild.
 */
#include "results/export/ExportedSemanticSentenceNormalizer.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticValue.h"
#include "results/export/ExternalContext.h"

// Whether the sentence is incorrect is settled once, from its state before any step has changed
// it. The external context may be null as long as no link has to be replicated.
CExportedSemanticSentenceNormalizer::CExportedSemanticSentenceNormalizer(const CSemanticDictionary& dictionary,
                                                                         CSemanticSentenceImpl& sentence,
                                                                         const CExternalContext* externalContext)
	: dictionary(dictionary),
	  sentence(sentence),
	  externalContext(externalContext),
	  isSentenceIncorrect(sentence.IsEmergencyAnalysed() || !sentence.IsStructureCorrectlyAnalysed(0))
{
	Verify(sentence.GetSentenceType() == SembraEngine::ST_BestSyntacticTree, "only a best tree can be normalized");
}

void CExportedSemanticSentenceNormalizer::Normalize()
{
	// A sentence with no root or with several is left entirely as it is, its collocation matches
	// included.
	if (sentence.GetStructureRootsCount() != 1)
		return;
	FilterCollocationMatches();
	restoreEllipses();
	SplitCommonChildren();
	RemoveSubsumedCollocationMatches(SembraEngine::TCollocationType::Idiom);
	RemoveSubsumedCollocationMatches(SembraEngine::TCollocationType::Term);
	ReplicateCommonProExternalLinks();
}

// --- The tree and its links

CSemanticConstituentImpl& CExportedSemanticSentenceNormalizer::proformOf(const CSemanticNonTreeLinkBaseImpl& link)
{
	// The check also guards front(), which must not be called on an empty list.
	Verify(link.GetProformVariantCount() == 1, "a link of a tree has one proform");
	return *link.GetProformVariants().front();
}

CSemanticConstituentImpl& CExportedSemanticSentenceNormalizer::controllerOf(const CLink& link)
{
	Verify(link.GetControllerVariantCount() == 1, "a link of a tree has one controller");
	return *link.GetControllerVariants().front();
}

CSemanticTreeLink& CExportedSemanticSentenceNormalizer::linkBetween(const CNode& parent, const CNode& child)
{
	// The child must hang on this parent, and the first link of its alternative is the one
	// returned.
	return static_cast<CSemanticTreeLink&>(parent.GetChildLink(parent.FindAlternativeOfChild(child), 0));
}

CSemanticConstituentImpl* CExportedSemanticSentenceNormalizer::findParent(const CNode& child)
{
	// An empty map counts as not yet built. If a child hangs on several parents, try_emplace keeps
	// the first one met. A root is not in the map and gives null.
	if (parentsByChild.empty()) {
		for (const auto& parent : sentence.GetOwnConstituents()) {
			parent->ForEachChildLink(
				[&](const CSemanticTreeLink& link) { parentsByChild.try_emplace(link.Child, parent.get()); });
		}
	}
	const auto found = parentsByChild.find(&child);
	return found != parentsByChild.end() ? found->second : nullptr;
}

CSemanticConstituentImpl& CExportedSemanticSentenceNormalizer::parentOf(const CNode& child)
{
	CNode* const parent = findParent(child);
	Verify(parent != nullptr, "an end of a link hangs nowhere");
	return *parent;
}

CSemanticConstituentImpl& CExportedSemanticSentenceNormalizer::createConstituent(CSemanticCoreImpl& core,
                                                                                 const CNode& place, int structure)
{
	// The new node takes its place in the text from another one but has no links yet, so the
	// caller still has to hang it in the tree.
	CNode& constituent = sentence.CreateConstituent();
	constituent.Core = &core;
	constituent.Begin = place.Begin;
	constituent.End = place.End;
	constituent.LogBegin = place.LogBegin;
	constituent.LogEnd = place.LogEnd;
	constituent.StructureNumbers.Add(structure);
	return constituent;
}

// In the slots of another link. Parents have been asked for before.
void CExportedSemanticSentenceNormalizer::insertChild(CNode& parent, CNode& child, CSemanticTreeLink pattern,
                                                      int alternative)
{
	// The pattern is a copy, so the link that it was taken from keeps its own ends.
	pattern.Parent = &parent;
	pattern.Child = &child;
	parent.InsertChildLinks({&pattern, 1}, alternative);
	// If the map were still empty, this single entry would make findParent take it for complete
	// and find no other parent. That is why parents must have been asked for earlier.
	parentsByChild[&child] = &parent;
}

CSemanticNonTreeLinkImpl& CExportedSemanticSentenceNormalizer::addLinkLike(const CLink& pattern, CNode& proform,
                                                                           CNode& controller)
{
	auto link = std::make_unique<CLink>();
	link->CopyBaseFrom(pattern);
	link->AddProformVariant(proform);
	link->AddControllerVariant(controller);
	// The sentence owns the link through a pointer, so the returned reference stays good when the
	// list grows.
	return *sentence.NonTreeLinks.emplace_back(std::move(link));
}

// --- Collocations

void CExportedSemanticSentenceNormalizer::FilterCollocationMatches()
{
	const CMainHeader& header = dictionary.Header();
	sentence.Collocations.RemoveMatches([&](const CSemanticCollocationMatchImpl& match) {
		if (match.Type == SembraEngine::TCollocationType::Collocation ||
		    ResolveObjectId<CCollocation>(&header, match.Collocation)->IsOnRequest())
			return true;
		const CSemanticClass* const meaning = dictionary.GetClass(match.ParentClass);
		return meaning != nullptr &&
		       std::ranges::count(meaning->GetPragmaticClasses(), header.NormalizedPragmaticClass) > 0;
	});
}

namespace {

using CCoveredWords = CArray<const CSemanticConstituentImpl*>;

// A word in an item, and those that hang on it in the items below.
void collectCoveredWords(const CSemanticCollocationItemMatchImpl& item, const CSemanticConstituentImpl& word,
                         CCoveredWords& covered)
{
	covered.push_back(&word);
	for (const auto& child : item.Children) {
		// An item can hold links from several occurrences. With links A to B and C to D in one
		// child item, starting from A gives A and B but not D.
		for (const CSemanticTreeLink* const link : child->TreeLinks) {
			if (link->Parent == &word)
				collectCoveredWords(*child, *link->Child, covered);
		}
	}
}

bool coversAllWords(const CSemanticCollocationMatchImpl& match, const CCoveredWords& words)
{
	CCoveredWords covered;
	// The words of all roots are pooled, and extra ones do no harm: {a, b, c} covers {a, b}.
	for (const CSemanticConstituentImpl* const root : match.RootItem.GetHeldConstituents())
		collectCoveredWords(match.RootItem, *root, covered);
	return std::ranges::all_of(words, [&](const auto* word) { return std::ranges::count(covered, word) > 0; });
}

} // namespace

// A match has a root for each place where its collocation occurs. Of two with the same words the earlier one stays.
void CExportedSemanticSentenceNormalizer::RemoveSubsumedCollocationMatches(SembraEngine::TCollocationType kind)
{
	const auto& matches = sentence.Collocations.GetMatches();
	// Going backwards decides between equals. If matches 0 and 1 cover the same words, 1 is tested
	// first and releases its root. When 0 is tested, 1 no longer holds that root, so 0 stays.
	for (const auto& match : matches | std::views::reverse) {
		if (match->Type != kind)
			continue;
		// The roots are copied, because Release changes what the item holds while the loop runs.
		const CArray<CNode*> roots = match->RootItem.GetHeldConstituents();
		for (const CNode* const root : roots | std::views::reverse) {
			CCoveredWords words;
			collectCoveredWords(match->RootItem, *root, words);
			const auto subsumes = [&](const auto& other) {
				// Only a match of the same kind that holds this very root can make it needless.
				// Covering the words from a higher root is not enough.
				return other != match && other->Type == kind && other->RootItem.Holds(*root) &&
				       coversAllWords(*other, words);
			};
			if (std::ranges::any_of(matches, subsumes))
				match->RootItem.Release(*root);
		}
	}
	// Emptied matches are removed after the loop, since removing them inside it would disturb the
	// list being walked. One that still has a root or a tree link stays.
	sentence.Collocations.RemoveMatches([](const CSemanticCollocationMatchImpl& match) {
		return match.RootItem.Constituents.empty() && match.RootItem.TreeLinks.empty();
	});
}

// --- Links into earlier sentences

bool CExportedSemanticSentenceNormalizer::HasCommonProSemanteme(const CNode& constituent) const
{
	if (constituent.Core->NonDefaultSemantemes.IsEmpty())
		return false;
	CSemanticValue value = CSemanticValue::CreateUndefined(dictionary);
	value.SetSemantemes(constituent.Core->NonDefaultSemantemes);
	const auto& semantemes = dictionary.Semantemes();
	// The semanteme is looked up by name, and its index in the dictionary serves as its value. A
	// dictionary without that name gives false.
	for (int semanteme = 0; semanteme < semantemes.Count(); ++semanteme) {
		if (semantemes[semanteme]->GetName() == u"CommonPro")
			return value.ContainsSemanteme(static_cast<TSemanteme>(semanteme));
	}
	return false;
}

// "The cat and the dog came. They slept.": the pronoun refers to each of them.
void CExportedSemanticSentenceNormalizer::ReplicateCommonProExternalLinks()
{
	auto& links = sentence.ExternalNonTreeLinks;
	// Copies are appended while the loop counts down, so they are not replicated in turn: with
	// three links it visits 2, 1 and 0, and copies start at 3. An index is used because appending
	// may move the list's storage, while the link itself stays where it is.
	for (auto i = std::ssize(links); i-- > 0;) {
		const CSemanticExternalNonTreeLinkImpl& link = *links[i];
		CNode& proform = proformOf(link);
		if (!link.ReplicatesClass || !HasCommonProSemanteme(proform))
			continue;
		Verify(externalContext != nullptr, "a link into a sentence that nothing is known of");
		// The target's sentence and constituent give the key under which the context knows its
		// related nodes.
		const std::int32_t target =
			externalContext->FindExternalTargetKey(link.ControllerSentenceGuid, link.ControllerConstituentId);
		for (const std::int32_t related : externalContext->GetRelatedNodes(target)) {
			// A conjunct that a rule has made is in no syntactic tree.
			const CExternalContext::CAntecedent* const antecedent = externalContext->FindAntecedent(related);
			if (antecedent == nullptr)
				continue;
			auto copy = std::make_unique<CSemanticExternalNonTreeLinkImpl>();
			// The copy keeps the proform and the base properties and differs only in its
			// controller. The first link stays beside it.
			copy->CopyBaseFrom(link);
			copy->AddProformVariant(proform);
			copy->ControllerSentenceGuid = std::u16string_view(antecedent->SentenceGuid);
			copy->ControllerConstituentId = antecedent->ConstituentId;
			links.push_back(std::move(copy));
		}
	}
}

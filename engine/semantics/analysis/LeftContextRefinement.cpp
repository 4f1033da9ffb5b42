// What the semantic analysis of a sentence adds to the left context.

#include "dictionary/words/Semantemes.h"
#include "semantics/analysis/LeftContext.h"

namespace {

using CPronounLinks = CArray<const CSemanticStructureExternalNonTreeLink*>;

// Takes the smallest begin of all nodes, wherever in the tree it is found. The result has to equal
// the position under which the sentence was added, or FindSentence won't find it.
std::optional<int> findBeginOfAnalysedTree(CConstituent& root)
{
	int begin = INT_MAX;
	root.ForEachInSubtree([&](const CConstituent& node) {
		if (node.TextInfo)
			begin = std::min(begin, node.TextInfo->RangeBegin);
	});
	return begin != INT_MAX ? std::optional(begin) : std::nullopt;
}

// Nodes are matched by ID, and those that the kept tree lacks are passed over. The values are
// copied, not shared, because the kept sentence can outlive the analysed one.
void takeOverAnalysedValues(CConstituent& keptRoot, CConstituent& analysedRoot)
{
	CConstituentIdMap kept;
	keptRoot.AddSubtreeToIdMap(kept);
	analysedRoot.ForEachInSubtree([&](const CConstituent& analysed) {
		const auto found = kept.find(analysed.ID);
		if (found == kept.end())
			return;
		const CSemanticValue& meaning = analysed.SemanticValue;
		found->second->SemanticValue = meaning.IsNull() ? CSemanticValue() : meaning.CopyFor(analysed.GetDictionary());
		found->second->GrammarValue = CopyUnshared(analysed.GrammarValue);
	});
}

// The result points into the sentence's list of external links, so it holds just as long as that
// list isn't changed.
CPronounLinks listPronounLinks(const CLeftContext::CTranslatedSentenceData& sentence)
{
	CPronounLinks links;
	if (sentence.SourceStructure == nullptr)
		return links;
	for (const CSemanticStructureExternalNonTreeLink& link : sentence.SourceStructure->ExternalNonTreeLinks) {
		if (link.Type == TNonTreeLinkType::Anaphoric) {
			Verify(link.Model != nullptr, "the link of a pronoun has no model");
			links.push_back(&link);
		}
	}
	return links;
}

// Whether the pronouns that stand between an antecedent and a sentence can still refer to it with this value.
bool fitsPronounsInBetween(const CLeftContext& context, int sentence, const CConstituent& antecedent,
                           const CGrammarValueSet& value)
{
	// Higher indexes are earlier sentences, so this walks back from the refined sentence and stops
	// at the one that contains the antecedent. Pronouns in that sentence itself aren't asked.
	for (int i = sentence + 1; i < context.GetEntryCount(); ++i) {
		if (context.GetEntry(i).Constituents.contains(&antecedent))
			break;
		for (const auto* const link : listPronounLinks(context.GetEntry(i))) {
			if (link->Controller == &antecedent &&
			    !link->Model->CheckGrammarValuePair(link->Proform->GrammarValue, value))
				return false;
		}
	}
	return true;
}

// The narrowest of the semantemes that the pronouns have below the present one; none if they contradict each other.
std::optional<TSemanteme> findNarrowerSemanteme(const CSemanticValue& value, int category, const CPronounLinks& links)
{
	// Relies on the descendants of a semanteme being numbered directly after it: 20 with 5
	// descendants covers 20 to 25.
	const auto covers = [&](TSemanteme upper, TSemanteme lower) {
		return upper <= lower && lower <= upper + value.GetDictionary().Semantemes()[upper]->GetDescendantCount();
	};
	const TSemanteme present = value.GetCategoryValue(category);
	std::optional<TSemanteme> narrowest;
	// A pronoun whose semanteme equals the present one or lies outside it has no say. Suppose the
	// present one is 20 with 10 descendants, and 22 has 2. Offers of 22 and 24 give 24 in either
	// order, while 24 and 27, both without descendants, lie on different branches and give none.
	for (const auto* const link : std::views::reverse(links)) {
		if (link->Proform->SemanticValue.IsNull())
			continue;
		const TSemanteme offered = link->Proform->SemanticValue.GetCategoryValue(category);
		if (offered == present || !covers(present, offered))
			continue;
		if (!narrowest || covers(*narrowest, offered))
			narrowest = offered;
		else if (!covers(offered, *narrowest))
			return {};
	}
	return narrowest;
}

void narrowPropagatedSemantemes(CSemanticValue& value, const CPronounLinks& links)
{
	if (value.IsNull())
		return;
	const auto& categories = value.GetDictionary().SemantemeCategories();
	for (int category = 0; category < categories.Count(); ++category) {
		if (!categories[category]->IsPropagated())
			continue;
		if (const std::optional<TSemanteme> narrower = findNarrowerSemanteme(value, category, links))
			value.SetSemanteme(*narrower);
	}
}

// By the pronouns of one sentence. It stays as it is unless all that refer to it can agree.
void refineAntecedent(const CLeftContext& context, int sentence, CConstituent& antecedent, const CPronounLinks& links)
{
	Verify(!antecedent.GrammarValue.IsNull(), "an antecedent has no grammar value");
	// The links narrow a copy one after another, so each must agree with what those before it
	// left. The antecedent changes only after the last check, and its semantemes are narrowed only
	// when the grammar value has been accepted.
	CGrammarValueSet value = CopyUnshared(antecedent.GrammarValue);
	for (const auto* const link : links) {
		Verify(!link->Proform->GrammarValue.IsNull(), "a pronoun has no grammar value");
		if (!link->Model->RestrictControllerGrammarValue(link->Proform->GrammarValue, value))
			return;
	}
	if (!fitsPronounsInBetween(context, sentence, antecedent, value))
		return;
	antecedent.GrammarValue = std::move(value);
	narrowPropagatedSemantemes(antecedent.SemanticValue, links);
}

} // namespace

void CLeftContext::ApplySemanticAnalysis(const CSemanticStructure& structure)
{
	const std::optional<int> begin =
		structure.Root != nullptr ? findBeginOfAnalysedTree(*structure.Root) : std::nullopt;
	const int sentence = begin ? FindSentence(*begin) : NoSentence;
	if (sentence == NoSentence || entries[sentence]->SourceStructure == nullptr)
		return;

	const CMemoryManagerSwitcher defaultManager;
	// Must come before the refinement, which reads the values of the pronouns from the kept copy
	// and not from the analysed structure.
	takeOverAnalysedValues(*entries[sentence]->SourceStructure->Root, *structure.Root);
	// Links are grouped so that several pronouns with the same antecedent are judged together: if
	// one of them disagrees, none of them changes it.
	COrderedMap<const CConstituent*, CPronounLinks> linksByAntecedent;
	for (const auto* const link : listPronounLinks(*entries[sentence]))
		linksByAntecedent[link->Controller].push_back(link);
	// Links may only read their antecedents, but these are the context's own.
	for (const auto& [antecedent, links] : linksByAntecedent)
		refineAntecedent(*this, sentence, const_cast<CConstituent&>(*antecedent), links);
}

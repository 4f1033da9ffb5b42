// "The cat and the dog come and sleep": the second verb has one empty subject with a link to each of the two. It gets
// one for each, joined as their controllers are.

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticValue.h"
#include "results/export/ExportedSemanticSentenceNormalizer.h"

// A split gives further links to the proforms that the split one controls.
void CExportedSemanticSentenceNormalizer::SplitCommonChildren()
{
	// The groups are built anew in each round, because a split moves links to new proforms and
	// adds further ones. The shared constituent keeps a single link, so its group no longer
	// counts, while a proform that it controls may now have several and gets its turn later.
	while (true) {
		COrderedMap<const CNode*, CArray<CLink*>> groups;
		for (const auto& link : sentence.NonTreeLinks) {
			if (link->Type == SembraEngine::TNonTreeLinkType::CommonChild)
				groups[&proformOf(*link)].push_back(link.get());
		}
		const auto shared = std::ranges::find_if(groups, [](const auto& group) { return group.second.size() > 1; });
		if (shared == groups.end())
			return;
		SplitCommonChild(std::move(shared->second));
	}
}

// These are neighbours in one chain of conjuncts, and the first one gives the proform its class.
void CExportedSemanticSentenceNormalizer::orderByControllers(CArray<CLink*>& links)
{
	const CNode& parent = parentOf(controllerOf(*links.front()));
	for (const CLink* const link : links)
		Verify(&parentOf(controllerOf(*link)) == &parent, "the controllers of a common child have different parents");
	const auto placeOf = [&](const CLink* link) { return parent.FindAlternativeOfChild(controllerOf(*link)); };
	// The order of the links in the sentence says nothing about that of the conjuncts, and both
	// the checks below and the places of the copies depend on the latter.
	std::ranges::sort(links, {}, placeOf);

	Verify(!links.front()->IsImproper, "a common child doesn't have its class from its first controller");
	for (std::size_t i = 1; i < links.size(); ++i) {
		const int previous = placeOf(links[i - 1]);
		// With controllers at alternatives 2, 3 and 4 this compares 3 with 2 + 1 and 4 with 3 + 1;
		// a gap or a repeated controller fails.
		Verify(placeOf(links[i]) == previous + 1, "the controllers of a common child are no neighbours");
		// In an incorrect sentence neighbours will do, even if no conjunction joins them.
		Verify(isSentenceIncorrect || parent.HasConjunction(previous),
		       "the controllers of a common child are no conjuncts");
		Verify(links[i]->IsImproper, "a common child has its class from several controllers");
	}
}

// The shared constituent stays as the proform of the first link, and each further link gets a copy
// of it, so n links make n - 1 copies.
void CExportedSemanticSentenceNormalizer::SplitCommonChild(CArray<CLink*> links)
{
	orderByControllers(links);
	const CNode& shared = proformOf(*links.front());
	// Collected before the loop below adds links to the same list, so that each copy repeats just
	// the links that the shared constituent had at the start.
	CArray<const CLink*> controlled;
	for (const auto& link : sentence.NonTreeLinks) {
		if (&controllerOf(*link) == &shared)
			controlled.push_back(link.get());
	}

	CNode& parent = parentOf(shared);
	const int place = parent.FindAlternativeOfChild(shared);
	for (int i = 1; i < std::ssize(links); ++i) {
		CLink& link = *links[i];
		// Shared at alternative 1 with three links gives copies at 2 and 3, in the order of their
		// controllers.
		CNode& copy =
			createConstituent(CloneCoreAsSubstitutedProform(*shared.Core), shared, shared.GetFirstStructureNumber());
		insertChild(parent, copy, linkBetween(parent, shared), place + i);
		link.RemoveProformVariant(shared);
		link.AddProformVariant(copy);
		// It is now the only common child link of its proform, and so the one that gives the
		// class.
		link.IsImproper = false;
		for (const CLink* const further : controlled)
			addLinkLike(*further, proformOf(*further), copy).IsImproper |= further->ReplicatesClass;
		AdoptControllerContent(*controllerOf(link).Core, *copy.Core);
	}

	// Only now are all copies in place. Three links leave two gaps: what joins controllers 0 and 1
	// goes to the gap after place, what joins 1 and 2 to the gap after place + 1.
	for (int i = 0; i + 1 < std::ssize(links); ++i) {
		const CNode& controller = controllerOf(*links[i]);
		const CNode& chain = parentOf(controller);
		const std::span<const std::int32_t> rules = chain.GetConjunctionRules(chain.FindAlternativeOfChild(controller));
		if (rules.empty())
			continue;
		CNode::CConjunctionInfo& conjunction = parent.GetOrCreateConjunctionInfo(place + i);
		conjunction.Rules.AddArray(rules);
		conjunction.HasConjunction = true;
	}
}

CSemanticCoreImpl& CExportedSemanticSentenceNormalizer::CloneCoreAsSubstitutedProform(const CSemanticCoreImpl& core)
{
	CSemanticCoreImpl& clone = sentence.CreateCore();
	clone.CopyFrom(core);
	clone.IsRare = core.IsRare;
	clone.IsSubstituted = true;
	return clone;
}

// Predefined categories tell the place of a word. Of these only that among the conjuncts is the controller's.
static void adoptControllerGrammemes(const CSemanticDictionary& dictionary, const CSemanticCoreImpl& controller,
                                     CSemanticCoreImpl& core)
{
	using enum TGrammarCategoryKind;
	const CMainHeader& header = dictionary.Header();
	const CGrammarCategoryTable* const table = CGrammarCategoryTable::GetUniversal(&header);
	const CGrammarValueSet adopted = controller.GetGrammarValueSet(dictionary, table);
	CGrammarValueSet value = core.GetGrammarValueSet(dictionary, table);
	value.CopyCategoriesOfKinds({Undefined, Morphological, ClassifyingForLexeme, ClassifyingForLexicalClass,
	                             LexicalSyntactic, UniversalSyntactic, Idiomatic},
	                            adopted);
	// The kinds above don't cover these two, so they are copied singly, and a dictionary may lack
	// either.
	for (const TGrammarCategory category : {header.ConjunctionHeadCategory, header.NoConjunctionCategory}) {
		if (category != UndefinedGrammarCategory)
			value.CopyCategory(category, adopted);
	}
	core.SetGrammemes(value);
}

// Those that came with its classes give way to those of the controller's classes.
static void adoptControllerSemantemes(const CSemanticDictionary& dictionary, const CSemanticCoreImpl& controller,
                                      CSemanticCoreImpl& core)
{
	CSemanticValue value = CSemanticValue::CreateUndefined(dictionary);
	value.SetSemantemes(core.NonDefaultSemantemes);
	// The old classes must be cleared before the new ones are set, or a category that both
	// determine would lose the controller's value. Semantemes in categories that neither touches
	// stay.
	for (const std::int32_t meaning : core.GetLexicalVariants())
		value.ResetSemantemeCategories(dictionary.GetClass(meaning)->GetSemantemes());
	for (const std::int32_t meaning : controller.GetLexicalVariants())
		value.SetSemantemes(dictionary.GetClass(meaning)->GetSemantemes());
	core.SetSemantemes(value);
}

void CExportedSemanticSentenceNormalizer::AdoptControllerContent(const CSemanticCoreImpl& controllerCore,
                                                                 CSemanticCoreImpl& core) const
{
	adoptControllerGrammemes(dictionary, controllerCore, core);
	adoptControllerSemantemes(dictionary, controllerCore, core);
	// This comes last, since the step before still reads the old classes of the core. It passes
	// classes but no lexemes.
	core.SetLexemesAndClasses(dictionary, {}, controllerCore.LexicalVariants);
}

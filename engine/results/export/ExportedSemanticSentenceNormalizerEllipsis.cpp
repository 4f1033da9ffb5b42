// "The girl wants to read a book, and the boy a letter": what remains of the second clause hangs on an empty word. Each
// remnant controls its counterpart in the first clause, and gets copies of all that stands above that one.

#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "results/export/ExportedSemanticSentenceNormalizer.h"

static bool isProperLinkOfType(const CSemanticNonTreeLinkImpl& link, SembraEngine::TNonTreeLinkType type)
{
	return link.Type == type && !link.IsImproper && !link.ReplicatesClass;
}

static bool IsProperEllipticLink(const CSemanticNonTreeLinkImpl& link)
{
	return isProperLinkOfType(link, SembraEngine::TNonTreeLinkType::Elliptic);
}

void CExportedSemanticSentenceNormalizer::restoreEllipses()
{
	const auto& links = sentence.NonTreeLinks;
	for (const auto& link : links) {
		if (isProperLinkOfType(*link, SembraEngine::TNonTreeLinkType::StructControlForEllipsis))
			ellipsisControlByController.Add(&controllerOf(*link), link.get());
	}
	if (ellipsisControlByController.empty())
		return;
	for (const auto& link : links)
		linksByProform.Add(&proformOf(*link), link.get());

	// Links are added meanwhile.
	for (std::size_t i = 0; i < links.size(); ++i) {
		if (IsProperEllipticLink(*links[i]))
			RestoreEllipsis(*links[i]);
	}
}

// It has a place in the sentence, but neither letters nor a meaning of its own.
bool CExportedSemanticSentenceNormalizer::isEmptyWord(const CSemanticCoreImpl& core) const
{
	return core.LogBegin != -1 && core.LogBegin == core.LogEnd &&
	       std::ranges::all_of(core.GetLexemes(),
	                           [&](std::int32_t lexeme) { return dictionary.GetLexeme(lexeme)->IsSpecial(); }) &&
	       std::ranges::all_of(core.GetLexicalVariants(),
	                           [&](std::int32_t meaning) { return dictionary.GetClass(meaning)->IsSpecial(); });
}

void CExportedSemanticSentenceNormalizer::RestoreEllipsis(const CLink& link)
{
	if (!processedEllipticLinks.insert(&link).second)
		return;
	const CNode &proform = proformOf(link), &controller = controllerOf(link);
	const auto isRival = [&](const CLink* other) { return other != &link && IsProperEllipticLink(*other); };
	if (!isEmptyWord(*proform.Core) || std::ranges::any_of(GetLinksByProform(proform), isRival))
		return;

	// The controller may have been left out itself.
	for (const CLink* const inner : GetLinksByProform(controller)) {
		if (IsProperEllipticLink(*inner))
			RestoreEllipsis(*inner);
	}
	const auto repeatsProform = [&](const CLink* one) {
		return one->ReplicatesClass && &controllerOf(*one) == &proform;
	};
	if (&proform == &controller || std::ranges::any_of(GetLinksByProform(controller), repeatsProform))
		return;

	const CArray<const CLink*> remnantLinks = findRemnantLinks(proform, controller);
	if (remnantLinks.empty())
		return;
	for (const CLink* const remnantLink : remnantLinks)
		InsertIntermediateCopies(link, controllerOf(*remnantLink), proformOf(*remnantLink));
	proform.Core->SetLexemesAndClasses(dictionary, controller.Core->Lexemes, controller.Core->LexicalVariants);
}

// From children of the proform to their counterparts. None at all if one has two, or one that is not below the
// controller.
CArray<const CSemanticNonTreeLinkImpl*> CExportedSemanticSentenceNormalizer::findRemnantLinks(const CNode& proform,
                                                                                              const CNode& controller)
{
	CArray<const CLink*> found;
	for (int i = 0; i < proform.GetChildAlternativeCount(); ++i) {
		const auto& child = static_cast<const CNode&>(proform.GetChildLink(i, 0).GetChild());
		const auto links = ellipsisControlByController.ValuesOf(&child);
		if (links.empty())
			continue;
		if (std::ranges::distance(links) > 1)
			return {};
		const CNode* above = findParent(proformOf(*links.front()));
		while (above != nullptr && above != &controller)
			above = findParent(*above);
		if (above == nullptr)
			return {};
		found.push_back(links.front());
	}
	return found;
}

void CExportedSemanticSentenceNormalizer::InsertIntermediateCopies(const CLink& link, CNode& remnant,
                                                                   CNode& counterpart)
{
	CNode &proform = proformOf(link), &controller = controllerOf(link);
	CNode *original = &counterpart, *copy = &remnant;
	for (CNode* above = &parentOf(*original); above != &controller; above = &parentOf(*original)) {
		CNode& aboveCopy = createEmptyCopy(*above, remnant, proform.Core->LogBegin);
		addLinkLike(link, aboveCopy, *above);
		insertChild(aboveCopy, *copy, linkBetween(*above, *original), 0);
		original = above;
		copy = &aboveCopy;
	}

	// The link is replaced where it stands, so that conjunctions on both sides stay.
	CSemanticTreeLink replacement = linkBetween(controller, *original);
	replacement.Parent = &proform;
	replacement.Child = copy;
	CSemanticTreeLink& place = linkBetween(proform, remnant);
	sentence.Collocations.RemoveTreeLink(place);
	place = std::move(replacement);
	parentsByChild[copy] = &proform;
}

CSemanticConstituentImpl& CExportedSemanticSentenceNormalizer::createEmptyCopy(const CNode& original,
                                                                               const CNode& remnant, int logPosition)
{
	CSemanticCoreImpl& core = sentence.CreateCore();
	core.CopyFrom(*original.Core);
	core.SetMainProperties({.SyntParadigm = core.SyntParadigm,
	                        .LogBegin = logPosition,
	                        .LogEnd = logPosition,
	                        .LexicalSegmentType = SembraEngine::LWT_NoCore});
	return createConstituent(core, remnant, original.GetFirstStructureNumber());
}

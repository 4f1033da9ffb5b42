/*
 * Collects how strongly an aligned text supports classes at spans and links between classes, and
 * answers with the best that applies. Each class has a short list of supports, and the add methods
 * drop entries that could no longer change an answer. GetLexicalSupport relies on this when it
 * prefers an exact span to the entry for any span. GetLinkSupport multiplies and adds these
 * answers over the variants of a parent and a child.
 */
#include "syntax/models/ParallelAnalysisContext.h"

#include "dictionary/words/SemanticClass.h"

void CParallelAnalysisContext::AddLexicalSupport(std::int32_t classNumber, CWordSpan span, CQuality quality)
{
	CSupportList& list = lexicalSupport[classNumber];
	if (span.Begin == CWordSpan::Unknown)
		addWithoutSpan(list, {span, quality});
	else if (span == AnySpan)
		addForAnySpan(list, quality);
	else
		addForSpan(list, {span, quality});
}

void CParallelAnalysisContext::addWithoutSpan(CSupportList& list, CSupport added)
{
	// An entry without a span is only ever read through the maximum of the list, so one that
	// doesn't exceed all the others would change nothing.
	if (std::ranges::any_of(list, [&](const CSupport& support) { return support.Quality >= added.Quality; }))
		return;
	if (!list.empty() && list.back().Span.Begin == CWordSpan::Unknown)
		list.back().Quality = added.Quality;
	else
		list.push_back(added);
}

void CParallelAnalysisContext::addForAnySpan(CSupportList& list, CQuality quality)
{
	if (list.empty() || list[0].Span != AnySpan)
		list.insert(list.begin(), {AnySpan, quality});
	else if (list[0].Quality < quality)
		list[0].Quality = quality;
	else
		return;
	const auto isOutdone = [&](const CSupport& support) { return support.Quality <= quality; };
	// Drops what the general support now covers, sparing the first entry, which is that support
	// itself. With 0.5 and 0.8 for two spans, a general 0.6 leaves only itself and the 0.8. If the
	// 0.5 stayed, its span would get less than any other.
	list.resize(static_cast<int>(std::remove_if(list.begin() + 1, list.end(), isOutdone) - list.begin()));
}

void CParallelAnalysisContext::addForSpan(CSupportList& list, CSupport added)
{
	// The new support is at least as high, so the maximum of the list doesn't suffer. The list may
	// be empty afterwards, hence the second check.
	if (!list.empty() && list.back().Span.Begin == CWordSpan::Unknown && list.back().Quality <= added.Quality)
		list.pop_back();
	// Keeps the rule that a span's own entry is higher than the one for any span.
	if (!list.empty() && list[0].Span == AnySpan && list[0].Quality >= added.Quality)
		return;
	CSupport* const same = std::ranges::find(list, added.Span, &CSupport::Span);
	if (same != list.end())
		same->Quality = std::max(same->Quality, added.Quality);
	else
		list.push_back(added);
}

void CParallelAnalysisContext::AddLinkSupport(const CLinkKey& key, CQuality quality)
{
	CQuality& held = linkSupport[key];
	held = std::max(held, quality);
}

CQuality CParallelAnalysisContext::GetLexicalSupport(std::int32_t classNumber, CWordSpan span) const
{
	const auto found = lexicalSupport.find(classNumber);
	if (found == lexicalSupport.end() || found->second.empty())
		return CQuality();
	const CSupportList& list = found->second;
	if (span.Begin == CWordSpan::Unknown)
		return std::ranges::max(list, {}, &CSupport::Quality).Quality;
	// Only an equal span counts; one that merely overlaps falls back to the support for any span.
	const CSupport* const same = std::ranges::find(list, span, &CSupport::Span);
	if (same != list.end())
		return same->Quality;
	return list[0].Span == AnySpan ? list[0].Quality : CQuality();
}

CQuality CParallelAnalysisContext::findLinkSupport(const CLinkKey& key) const
{
	const auto found = linkSupport.find(key);
	return found != linkSupport.end() ? found->second : CQuality();
}

CQuality CParallelAnalysisContext::GetLinkSupport(const CVariantSet& parent, const CVariantSet& child,
                                                  std::uint16_t semanticSlot) const
{
	if (semanticSlot == UndefinedSemanticSlot)
		return CQuality();
	const CLexicalVariantList parents = parent.Collect();
	CQuality best;
	for (const CLexicalVariant& childVariant : child.Collect()) {
		const std::int32_t childClass = childVariant.Class->GetNumber();
		const CQuality childSupport = GetLexicalSupport(childClass, child.GetSpan());
		// This entry has to be added under AnyParent by itself. Without it the child is skipped,
		// even if a link from a certain parent is known.
		const CQuality slotSupport = findLinkSupport({CLinkKey::AnyParent, childClass, semanticSlot});
		if (childSupport <= CQuality() || slotSupport <= CQuality())
			continue;
		CQuality parentSupport;
		for (const CLexicalVariant& parentVariant : parents) {
			const std::int32_t parentClass = parentVariant.Class->GetNumber();
			parentSupport = std::max(parentSupport, GetLexicalSupport(parentClass, parent.GetSpan()) *
			                                            findLinkSupport({parentClass, childClass, semanticSlot}));
		}
		// With full support for child and slot, a parent supported by 0.8 and a link of 1 this
		// gives 1 * (1 + 0.8) * 0.5 = 0.9; without a supported parent it gives 0.5.
		best = std::max(best, childSupport * (slotSupport + parentSupport) * CQuality::FromReal(0.5));
	}
	return best;
}

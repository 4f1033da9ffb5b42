// Holding candidate links against the controllers that the markup of the text names.

#include "context/EngineContext.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

// Lowers the quality of candidate links whose controller is not among those that the markup
// requires for the proform. A tree link is followed through the generator's other candidates,
// because its controller may get the label from a further link. The generator's lists are only
// read, and a failing link stays in its list.
class CControllerMarkupJudge {
public:
	CControllerMarkupJudge(const CNonTreeLinksGenerator& generator, const CTextMarkupChecker& markup)
		: generator(generator), markup(markup)
	{
	}

	template <class TLink>
	void Penalize(TLink& link) const
	{
		using enum CTextMarkupChecker::TReferents;
		if (link.IsOfType(TNonTreeLinkType::AnaphoricEntity))
			return;
		// Links that replicate the class are held against the coreferential referents, the others
		// against the syntactic ones.
		const std::span<const CUnicodeString> labels =
			markup.GetRequiredReferents(*link.Proform, link.Model->IsClassReplicating() ? Coreferential : Syntactic);
		const auto matches = [&](std::u16string_view label) { return ControllerMatchesMarkupLabel(link, label); };
		// Without labels the markup demands nothing; with several, one match is enough.
		if (!labels.empty() && std::ranges::none_of(labels, matches))
			link.Quality.Set(ENonTreeLinkQualityComponent::Markup, FailureQuality);
	}

private:
	const CNonTreeLinksGenerator& generator;
	const CTextMarkupChecker& markup;

	bool ControllerMatchesMarkupLabel(const CPreciseExternalNonTreeLink& link, std::u16string_view label) const
	{
		return markup.GetExternalMarkupId(*link.Controller) == label;
	}

	// The controller may be a proform itself, and have the label from any of its own controllers.
	bool ControllerMatchesMarkupLabel(const CPreciseNonTreeLink& link, std::u16string_view label) const
	{
		// Serves as both the waiting list and the record of what was visited, so controllers that
		// lead back to each other don't keep the search going.
		CPreciseConstituentSet reached;
		reached.Add(*link.Controller);
		for (int i = 0; i < reached.size(); ++i) {
			// Fetched anew in each round, since adding to the set may move its elements.
			const CPreciseConstituent* const controller = reached.begin()[i];
			if (controller->IsOvert() && markup.GetMarkupId(*controller) == label)
				return true;
			for (const CPreciseExternalNonTreeLink* const further : generator.ExternalLinks) {
				if (further->Proform == controller && ControllerMatchesMarkupLabel(*further, label))
					return true;
			}
			// If A is controlled by B and B by C, the label of C is accepted for A as well.
			for (const CPreciseNonTreeLink* const further : generator.Links) {
				if (further->Proform == controller)
					reached.Add(*further->Controller);
			}
		}
		return false;
	}
};

} // namespace

void CNonTreeLinksGenerator::PenalizeByTextMarkup()
{
	const CTextMarkupChecker markup(GetCurrentEngineContext().TextMarkup(), LeftContext);
	// Spares the search through the links when the markup names no controllers.
	if (!markup.PrescribesControllers())
		return;
	const CControllerMarkupJudge judge(*this, markup);
	for (CPreciseNonTreeLink* const link : Links)
		judge.Penalize(*link);
	for (CPreciseExternalNonTreeLink* const link : ExternalLinks)
		judge.Penalize(*link);
}

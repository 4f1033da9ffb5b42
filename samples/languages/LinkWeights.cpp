#include "languages/Language.h"

// The rough analysis drops links that are hardly right. Without weights every profile has a limit of its own for the
// bare sum of their qualities, and that of the fast mode is meant for weighed ones: it drops right links, too.
void DescribeLinkWeights(CLanguage& language)
{
	using CWeights = DictionaryWriter::CLinkClassifier::CWeights;
	const auto sumOfAll = [](double threshold) {
		constexpr CQuality once = QualityUnit;
		const CLinkFeatureWeights features = {.ParentNGramms = once,
		                                      .ParentEllipsis = once,
		                                      .ChildNGramms = once,
		                                      .ChildEllipsis = once,
		                                      .SyntForm = once,
		                                      .LinearOrder = once,
		                                      .SurfaceSlot = once,
		                                      .LinkDistance = once,
		                                      .Punctuation = once,
		                                      .Control = once,
		                                      .Collocation = once};
		const CWeights weights = {.Features = features, .Threshold = CQuality::FromReal(threshold)};
		return DictionaryWriter::CLinkClassifier::CMode{weights, weights};
	};
	// For most sentences, for the second try, and for long ones.
	language.Statistics.LinkClassifier.Modes = {sumOfAll(-4.35), {}, sumOfAll(-4.6)};
}

/*
 * Turns the weights of each mode into records and registers the table of modes with the
 * statistics. The entries follow the order of the modes, so a missing set of weights keeps its
 * place as an empty reference.
 */
#include "dictionary_writer/LinkClassifier.h"

#include "dictionary_writer/Statistics.h"

#include <bit>

namespace DictionaryWriter {

static CLabel addLinkWeights(CImage& image, const std::optional<CLinkClassifier::CWeights>& weights)
{
	if (!weights)
		return {};
	using CFeatureWords = std::array<std::int32_t, sizeof(CLinkFeatureWeights) / sizeof(std::int32_t)>;
	CRecord record;
	// The cast compiles only while the features fill whole 32-bit words, which are written in
	// declared order.
	for (const std::int32_t weight : std::bit_cast<CFeatureWords>(weights->Features))
		record.Int32(weight);
	for (const auto* paradigms : {&weights->ParentParadigms, &weights->ChildParadigms})
		record.Reference(paradigms->empty() ? CLabel() : image.Add(QualityArray(*paradigms)));
	return image.Add(record.Int32(weights->Threshold.Units()));
}

void CLinkClassifier::Write(CImage& image, CStatistics& statistics) const
{
	if (Modes.empty())
		return;
	CRecord table;
	table.Int32(static_cast<std::int32_t>(Modes.size()));
	for (const CMode& mode : Modes) {
		table.BeginEntry().Reference(addLinkWeights(image, mode.Weights));
		table.Reference(addLinkWeights(image, mode.CorelessWeights));
	}
	statistics.Set(TStatisticsTable::LinkClassifier, image.Add(table));
}

} // namespace DictionaryWriter

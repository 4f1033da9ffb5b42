/*
 * Writes a model as nested tables, from the last token back, where each entry refers to the table
 * of the tokens before it.
 */
#include "dictionary_writer/NGramModel.h"

namespace DictionaryWriter {

// The last level has no references.
static CLabel addLevel(CImage& image, int depth, std::vector<CNGram> grams)
{
	// This sorts a copy, so the model keeps its own order.
	std::ranges::sort(grams, {}, &CNGram::Token);
	CRecord level;
	level.Int32(static_cast<std::int32_t>(grams.size()));
	for (const CNGram& gram : grams) {
		level.BeginEntry().Int16(gram.Token).Int16(gram.Quality.Units());
		if (depth > 1)
			level.Reference(gram.Before.empty() ? CLabel() : addLevel(image, depth - 1, gram.Before));
		else
			Verify(gram.Before.empty(), "a sequence is longer than the order of its model");
	}
	return image.Add(level);
}

CLabel CNGrams::AddTo(CImage& image) const
{
	// A model of order 1 still gets entries with a reference, which stays empty.
	constexpr int minLevels = 2; // whatever the order
	return Order == 0 ? CLabel()
	                  : image.Add(CRecord().Int32(Order).Reference(addLevel(image, std::max(Order, minLevels), Last)));
}

} // namespace DictionaryWriter

#pragma once

#include "dictionary_writer/Image.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

// A sequence of tokens by its last one, with what is known of the tokens before it.
struct CNGram {
	std::int32_t Token; // -1 stands for every token that isn't listed beside it
	CQuality Quality;
	std::vector<CNGram> Before = {};
};

// What CNGramModel reads.
struct CNGrams {
	int Order = 0; // sequences are no longer; 0: there is no model
	std::vector<CNGram> Last = {};

	// No label without a model.
	CLabel AddTo(CImage& image) const;
};

} // namespace DictionaryWriter

#include "dictionary_writer/Statistics.h"

namespace DictionaryWriter {

CLabel CStatistics::AddTo(CImage& image) const
{
	if (std::ranges::none_of(tables, [](CLabel table) { return static_cast<bool>(table); }))
		return CLabel();
	CRecord header;
	for (const CLabel table : tables)
		header.Reference(table);
	return image.Add(header);
}

} // namespace DictionaryWriter

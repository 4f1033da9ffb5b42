/*
 * Turns named weights into stored models and adds them to the statistics as file sections.
 * StoreModel gives the bytes alone, and Write puts the same bytes into a dictionary.
 */
#include "dictionary_writer/WordBreakModels.h"

#include "dictionary_writer/Statistics.h"
#include "modules/word_break/StoredModel.h"

namespace DictionaryWriter {

static std::vector<std::byte> storeWeightTables(std::u16string_view module, const std::vector<CNamedWeights>& tables)
{
	CMemoryFile file;
	WordBreakNN::StoreModel(file, module, tables);
	return file.Blob()->Bytes;
}

static void addModelSection(CImage& image, CStatistics& statistics, TStatisticsTable place,
                            std::vector<std::byte> model)
{
	// The model itself goes into a section; the table in the image holds just the number that
	// AddFileSection answers.
	statistics.Set(place, image.Add(CRecord().Int32(statistics.AddFileSection(std::move(model)))));
}

std::vector<std::byte> CWordBreakWeights::StoreModel() const
{
	return storeWeightTables(WordBreakNN::WordBreakModuleName, {Word});
}

void CWordBreakWeights::Write(CImage& image, CStatistics& statistics) const
{
	// Without weights the table stays unset, rather than referring to an empty model.
	if (!Word.empty())
		addModelSection(image, statistics, TStatisticsTable::WordBreakModel, StoreModel());
}

std::vector<std::byte> CPspBorderWeights::StoreModel() const
{
	return storeWeightTables(WordBreakNN::PspBorderModuleName, tables());
}

void CPspBorderWeights::Write(CImage& image, CStatistics& statistics) const
{
	// One table with weights is enough: all six are then stored, the empty ones too, so that the
	// others keep their positions in the list.
	if (!std::ranges::all_of(tables(), &CNamedWeights::empty))
		addModelSection(image, statistics, TStatisticsTable::PspBorderModel, StoreModel());
}

} // namespace DictionaryWriter

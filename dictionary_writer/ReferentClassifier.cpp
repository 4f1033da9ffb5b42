/*
 * Stores a logistic model of referent preferences together with tables for the features that are
 * names. The weights become an archive of bytes, the preferences become maps from pairs to
 * qualities, and one record refers to them all. Without weights nothing is written, even if there
 * are preferences.
 */
#include "dictionary_writer/ReferentClassifier.h"

#include "base/Archive.h"
#include "base/File.h"
#include "dictionary_writer/Statistics.h"
#include "modules/neural/LogisticModel.h"

namespace DictionaryWriter {

namespace {

using CReferentPairs = CCompiledMap<CReferentialPairEntry<CReferentialPairKey>>;
using CReferentSlotPairs = CCompiledMap<CReferentialPairEntry<CReferentialSlotPairKey>>;

void addReferentPair(CReferentPairs& table, CLabel first, CLabel second, CQuality quality)
{
	table.Add({first, second, quality.Units()});
}

void addReferentPair(CReferentPairs& table, const CClassDescription* first, const CClassDescription* second,
                     CQuality quality)
{
	table.Add({first->Number, second->Number, quality.Units()});
}

void addReferentPair(CReferentSlotPairs& table, std::uint16_t first, std::uint16_t second, CQuality quality)
{
	table.Add({PackShorts(first, second), quality.Units()});
}

// Each preference is entered in both directions, so that a lookup needn't care which of the two
// comes first: A better than B by 50 gives 50 for (A, B) and -50 for (B, A). The overloads above
// choose the form of the key by its type.
template <class TTable, class T>
CLabel addReferentPairs(CImage& image, const std::vector<CReferentClassifier::CPreference<T>>& preferences)
{
	if (preferences.empty())
		return {};
	TTable table;
	for (const auto& [better, worse, by] : preferences) {
		addReferentPair(table, better, worse, by);
		addReferentPair(table, worse, better, -by);
	}
	return std::move(table).AddTo(image);
}

} // namespace

std::vector<std::byte> CReferentClassifier::StoreModel() const
{
	const auto model = MakeObject<Zentha::CLogisticModel>();
	model->Weights.resize(static_cast<int>(TReferentialFeature::Count));
	// A weight stands at the number of its feature, so the model has room for all features,
	// however few are given.
	for (const auto& [feature, weight] : Weights)
		model->Weights.at(static_cast<int>(feature)) = weight;

	CMemoryFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	archive.WriteString(Zentha::CLogisticModel::ClassName);
	model->Serialize(archive);
	archive.Close();
	return file.Blob()->Bytes;
}

void CReferentClassifier::Write(CImage& image, CStatistics& statistics) const
{
	if (Weights.empty())
		return;
	const std::vector<std::byte> model = StoreModel();
	CRecord bytes;
	// The bytes are filled up with zeros to whole words: 10 bytes become 12. The record holds the
	// true size, which tells where the model ends.
	for (std::size_t i = 0; i < model.size() || i % 4 != 0; ++i)
		bytes.Bits(8, i < model.size() ? static_cast<std::uint32_t>(model[i]) : 0);

	CRecord record;
	record.Int32(static_cast<std::int32_t>(model.size())).Reference(image.Add(bytes));
	// The order of these references is part of the format; it differs from that of the members in
	// the class.
	record.Reference(addReferentPairs<CReferentPairs>(image, Rules));
	record.Reference(addReferentPairs<CReferentSlotPairs>(image, ControllerSlots));
	record.Reference(addReferentPairs<CReferentPairs>(image, ControllerClasses));
	record.Reference(addReferentPairs<CReferentSlotPairs>(image, ProformSlots));
	record.Reference(addReferentPairs<CReferentPairs>(image, ProformClasses));
	statistics.Set(TStatisticsTable::ReferentialControlModel, image.Add(record));
}

} // namespace DictionaryWriter

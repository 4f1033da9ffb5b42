/*
 * Turns hand-set weights for the words around a gap into a small neural network and the tables
 * that number its features. Each feature gets a vector with two weights for every row of the
 * window; the network looks the vectors up, lays them side by side and sums what belongs to each
 * row. The model and the tables are built separately from the same rows, and they fit together
 * only because the numbering comes out the same both times.
 */
#include "dictionary_writer/SentenceBreakNetwork.h"

#include "dictionary/statistics/SentenceBreakVocabulary.h"
#include "dictionary_writer/CharacterTries.h"
#include "dictionary_writer/Statistics.h"
#include "lexical/sentences/SentenceBreakModel.h"

namespace DictionaryWriter {

namespace {

using CBreakWeight = CSentenceBreakNetwork::CWeight;
using CBreakWord = CSentenceBreakNetwork::CWord;
using CBreakRows = std::map<int, CBreakWord>;

// The vector of a feature has its two weights for each row of the window. The window then takes from each row the
// weight for that row.
enum TBreakOutput { BO_End, BO_LinkLength, BO_Count };
constexpr int BreakVectorWidth = CSentenceBreakModel::WindowSize * BO_Count;

// Numbers features and collects their vectors.
class CBreakFeatureTable {
public:
	std::vector<float> Vectors;

	// The number of vectors is also the next free number.
	int Count() const { return static_cast<int>(Vectors.size()) / BreakVectorWidth; }

	// Features that have no number yet get the next free ones.
	template <class TKey>
	std::map<TKey, int> Add(const CBreakRows& rows, std::map<TKey, CBreakWeight> CBreakWord::*features,
	                        std::map<TKey, int> numbers = {})
	{
		// Numbers given beforehand need their vectors at once. They must run from 0 without holes,
		// and the table must still be empty, or they would point at the wrong vectors.
		Vectors.resize(Vectors.size() + numbers.size() * BreakVectorWidth);
		for (const auto& [row, word] : rows) {
			for (const auto& [key, weight] : word.*features) {
				// Count() is taken before the vector grows, so a new feature gets the index of the
				// vector that is appended for it. The new entries are zero, so rows without a
				// weight for the feature add nothing.
				if (numbers.try_emplace(key, Count()).second)
					Vectors.resize(Vectors.size() + BreakVectorWidth);
				// The pointer is taken after the resizing, which may move the data. Row 2 has
				// entries 4 and 5 of the feature's vector.
				float* const weights = &Vectors[numbers[key] * BreakVectorWidth + row * BO_Count];
				weights[BO_End] = weight.End;
				weights[BO_LinkLength] = weight.LinkLength;
			}
		}
		Verify(Count() <= INT16_MAX, "the network for sentence breaks has too many features");
		return numbers;
	}
};

// The tables are declared before the maps because members are initialized in that order, and the
// maps' initializers fill the tables. Gaps and full gaps share one table, with the full ones
// numbered after the others, so a single column of the input can hold either kind. A text that
// occurs in both has two numbers.
struct CBreakFeatures {
	CBreakFeatureTable Words, Gaps, Capitals, Grammemes;
	std::map<std::u16string, int> WordNumbers, GapNumbers, FullGapNumbers;
	std::map<TGrammeme, int> GrammemeNumbers;

	explicit CBreakFeatures(const CBreakRows& rows)
		: WordNumbers(Words.Add(rows, &CBreakWord::Words)),
		  GapNumbers(Gaps.Add(rows, &CBreakWord::Gaps)),
		  FullGapNumbers(Gaps.Add(rows, &CBreakWord::FullGaps)),
		  GrammemeNumbers(Grammemes.Add(rows, &CBreakWord::Grammemes))
	{
		// A letter case is its own feature number, so no table of numbers has to be written for
		// it. Cases without weights still take up a vector of zeros.
		std::map<TLetterCase, int> letterCases;
		for (int number = 0; number < LetterCaseCount; ++number)
			letterCases[static_cast<TLetterCase>(number)] = number;
		Capitals.Add(rows, &CBreakWord::Capitals, letterCases);
	}
};

// Builds a filter as high as the whole window that picks one output from each vector and adds it
// up. For the link length in row 2 it puts a 1 at entry 2 * 2 + 1 = 5 of each of the vectors that
// lie side by side, and leaves the other entries of that row at 0. The bias is the weight that
// always counts.
CPtr<Zentha::CLayer> makeBreakSum(Zentha::CObjectShape features, TBreakOutput output, float bias)
{
	std::vector<float> weights(features.Size());
	for (int row = 0; row < features.Rows; ++row) {
		for (int vector = 0; vector < features.Width; vector += BreakVectorWidth)
			weights[row * features.Width + vector + row * BO_Count + output] = 1;
	}
	return MakeObject<Zentha::CWindowLayer>(features.Rows, weights, std::array{bias});
}

void appendBreakLayers(Zentha::CDnn& network, const CBreakFeatures& features, CBreakWeight always)
{
	using namespace Zentha;
	using CModel = CSentenceBreakModel;
	const auto lookUp = [&](std::u16string_view name, int column, const CBreakFeatureTable& table) {
		network.Append(name, MakeObject<CNumberLookUpLayer>(column, BreakVectorWidth, table.Vectors),
		               {CModel::WordInput});
	};
	lookUp(u"words", CModel::C_Word, features.Words);
	lookUp(u"gaps", CModel::C_Punctuator, features.Gaps);
	lookUp(u"capitals", CModel::C_Capitalization, features.Capitals);
	network.Append(u"grammemes", MakeObject<CBitLookUpLayer>(BreakVectorWidth, features.Grammemes.Vectors),
	               {CModel::GrammemeInput});
	network.Append(u"features", MakeObject<CSideBySideLayer>(), {u"words", u"gaps", u"capitals", u"grammemes"});

	// The shape is known only once the joined layer is in the network; the sums take their height
	// and width from it.
	const CObjectShape shape = network.GetShape(u"features");
	network.Append(u"length", makeBreakSum(shape, BO_LinkLength, always.LinkLength), {u"features"});
	network.Append(CModel::LinkLengthOutput, MakeObject<CSinkLayer>(), {u"length"});
	network.Append(u"odds", makeBreakSum(shape, BO_End, always.End), {u"features"});
	// The logistic curve gives 0.5 for a sum of 0, so a sum above 0 means a probability above one
	// half. The link length goes out as the plain sum.
	network.Append(u"probability", MakeObject<CCurveLayer>(TCurve::Logistic), {u"odds"});
	network.Append(CModel::SentenceBreakOutput, MakeObject<CSinkLayer>(), {u"probability"});
}

CLabel addBreakTrie(CImage& image, const std::map<std::u16string, int>& numbers)
{
	CCharacterTrie trie(CCharacterTrie::TValues::Short);
	for (const auto& [text, number] : numbers)
		trie.Add(text, number);
	return trie.AddTo(image);
}

// Makes a list indexed by grammeme. The map is in ascending order, so the resizing only ever fills
// the holes: grammemes 2 and 5 with the numbers 0 and 1 give two entries of NoFeature, 0, two more
// of NoFeature, and 1. The list ends with the last grammeme that has a feature.
CLabel addBreakGrammemes(CImage& image, const std::map<TGrammeme, int>& numbers)
{
	std::vector<std::uint16_t> features;
	for (const auto& [grammeme, number] : numbers) {
		features.resize(grammeme, CSentenceBreakVocabulary::NoFeature);
		features.push_back(static_cast<std::uint16_t>(number));
	}
	return image.Add(ShortListOf(features));
}

} // namespace

// The nearest word before the gap has offset 0 and the nearest after it has offset 1, so they
// stand in the rows WordsBefore and WordsBefore + 1. Asking for a word creates its row, even if no
// weight is then set.
CBreakWord& CSentenceBreakNetwork::wordAt(int offset)
{
	const int row = CSentenceBreakModel::WordsBefore + offset;
	Verify(row >= 0 && row < CSentenceBreakModel::WindowSize, "the network for sentence breaks does not see so far");
	return rows[row];
}

std::vector<std::byte> CSentenceBreakNetwork::StoreModel() const
{
	const CBreakFeatures features(rows);
	CSentenceBreakModel model(Zentha::GetSingleThreadCpuMathEngine());
	model.GrammemeCount = features.Grammemes.Count();
	appendBreakLayers(model.StartNetwork(), features, Always);

	CMemoryFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	model.Serialize(archive);
	archive.Close();
	return file.Blob()->Bytes;
}

void CSentenceBreakNetwork::Write(CImage& image, CStatistics& statistics) const
{
	// Without rows and constant weights there is nothing to decide by, and the statistics get no
	// network.
	if (!rows.empty() || Always.End != 0 || Always.LinkLength != 0)
		Write(image, statistics, StoreModel());
}

void CSentenceBreakNetwork::Write(CImage& image, CStatistics& statistics, std::vector<std::byte> model) const
{
	// Numbers the features anew instead of taking them from the model. The maps are ordered, so
	// the same rows give the same numbers; rows changed after the model was stored could shift
	// them.
	const CBreakFeatures features(rows);
	CRecord record;
	record.Reference(addBreakTrie(image, features.WordNumbers));
	record.Reference(addBreakGrammemes(image, features.GrammemeNumbers));
	record.Reference(addBreakTrie(image, features.GapNumbers));
	record.Reference(addBreakTrie(image, features.FullGapNumbers));
	record.Int32(statistics.AddFileSection(std::move(model)));
	statistics.Set(TStatisticsTable::SentenceBreakNetwork, image.Add(record));
}

} // namespace DictionaryWriter

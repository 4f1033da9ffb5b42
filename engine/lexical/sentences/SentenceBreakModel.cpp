/*
 * Feeds windows of eight neighbouring words to a neural network and reads two scores for each
 * window. Serialize stores the model or brings it back; loadNetwork then looks up the layers by
 * name and keeps pointers to them, which setInputs and Run use. StartNetwork begins a bare network
 * for a writer and leaves those pointers null, so Run refuses it until it has been stored and
 * loaded again.
 */
#include "lexical/sentences/SentenceBreakModel.h"

#include "base/SerializeArray.h"

static constexpr Zentha::CObjectShape WordWindowShape = {Zentha::TValueType::Integer, CSentenceBreakModel::WindowSize,
                                                         CSentenceBreakModel::C_Count};

// A layer of another class makes QueryInterface answer null, which is reported here by name
// instead of failing later at its first use.
template <class TLayer>
static CPtr<TLayer> getLayerOfKind(const Zentha::CDnn& network, std::u16string_view name)
{
	const CPtr<TLayer> layer = QueryInterface<TLayer>(network.GetLayer(name));
	if (!layer)
		GenerateInternalError("the layer " + Utf8Str(name) + " is of the wrong kind");
	return layer;
}

static CPtr<Zentha::CDnnBlob> makeWindows(int count, Zentha::CObjectShape shape)
{
	return Zentha::CDnnBlob::CreateTensor(shape.Type, {1, count, 1, shape.Rows, 1, 1, shape.Width});
}

// The order of these calls is the archive format, for reading and writing alike; a changed order
// makes stored dictionaries unreadable.
void CSentenceBreakElement::Serialize(CArchive& archive)
{
	archive.SerializeInt32(Word);
	SerializeBitSet(archive, Grammemes);
	archive.SerializeInt32(Punctuator);
	archive.SerializeInt32(Capitalization);
}

Zentha::CObjectShape CSentenceBreakModel::getGrammemeShape() const
{
	// One bit per grammeme in words of 32 bits, rounded up: 64 grammemes take 2 columns, 65 take
	// 3.
	return {Zentha::TValueType::Integer, WindowSize, GrammemeCount / 32 + (GrammemeCount % 32 != 0)};
}

Zentha::CDnn& CSentenceBreakModel::StartNetwork()
{
	dropNetwork();
	network = std::make_unique<Zentha::CDnn>(random, math);
	network->Append(WordInput, MakeObject<Zentha::CSourceLayer>(WordWindowShape));
	network->Append(GrammemeInput, MakeObject<Zentha::CSourceLayer>(getGrammemeShape()));
	return *network;
}

void CSentenceBreakModel::Serialize(CArchive& archive)
{
	const auto serialize = [&] {
		bool hasNetwork = network != nullptr;
		// The flag goes first and GrammemeCount before the network, because loadNetwork compares
		// the grammeme input with a shape computed from that count.
		archive.SerializeBool(hasNetwork);
		DefaultElement.Serialize(archive);
		PaddingElement.Serialize(archive);
		archive.SerializeInt32(GrammemeCount);
		if (hasNetwork && archive.IsStoring())
			network->Serialize(archive);
		else if (hasNetwork)
			loadNetwork(archive);
	};
	SerializeWhole(archive, serialize, [this] { dropNetwork(); });
}

void CSentenceBreakModel::dropNetwork()
{
	// The layer pointers must go together with the network: Run takes a set linkLengthOutput as
	// the sign that it can work.
	wordInput = grammemeInput = nullptr;
	linkLengthOutput = sentenceBreakOutput = nullptr;
	network.reset();
}

void CSentenceBreakModel::loadNetwork(CArchive& archive)
{
	network = std::make_unique<Zentha::CDnn>(random, math);
	network->Serialize(archive);
	wordInput = getLayerOfKind<Zentha::CSourceLayer>(*network, WordInput);
	grammemeInput = getLayerOfKind<Zentha::CSourceLayer>(*network, GrammemeInput);
	// setInputs writes at offsets computed from these shapes, so a network with other sizes must
	// be turned away before its first run.
	archive.Check(GrammemeCount >= 0 && network->GetShape(WordInput) == WordWindowShape &&
	              network->GetShape(GrammemeInput) == getGrammemeShape());
	// A network without outputs loads as well; it just cannot be run.
	if (!network->HasLayer(LinkLengthOutput))
		return;

	linkLengthOutput = getLayerOfKind<Zentha::CSinkLayer>(*network, LinkLengthOutput);
	sentenceBreakOutput = getLayerOfKind<Zentha::CSinkLayer>(*network, SentenceBreakOutput);
	for (const std::u16string_view output : {LinkLengthOutput, SentenceBreakOutput}) {
		const Zentha::CObjectShape shape = network->GetShape(output);
		// Run reads the first float of each window, so an output must hold at least one.
		archive.Check(shape.Type == Zentha::TValueType::Float && shape.Size() > 0);
	}
}

void CSentenceBreakModel::setInputs(std::span<const CSentenceBreakElement> elements, int windowCount)
{
	// A grammeme beyond the count has no bit of its own in the input, so it stops the run instead
	// of being dropped silently.
	for (const CSentenceBreakElement& element : elements)
		Verify(element.Grammemes.FindLast() < GrammemeCount, "the network for sentence breaks lacks a grammeme");

	const Zentha::CObjectShape grammemeShape = getGrammemeShape();
	const CPtr<Zentha::CDnnBlob> words = makeWindows(windowCount, WordWindowShape);
	const CPtr<Zentha::CDnnBlob> grammemes = makeWindows(windowCount, grammemeShape);
	for (int window = 0; window < windowCount; ++window) {
		for (int row = 0; row < WindowSize; ++row) {
			// Windows overlap and move on by one element: window 2 reads elements 2 to 9.
			const CSentenceBreakElement& element = elements[window + row];
			const std::span<std::int32_t> columns = words->Integers(window).subspan(row * C_Count);
			columns[C_Word] = element.Word;
			columns[C_Punctuator] = element.Punctuator;
			columns[C_Capitalization] = element.Capitalization;

			const std::span<const std::uint32_t> bits = element.Grammemes.Words();
			// The bit set may hold more or fewer words than a row has; the smaller number keeps
			// the copy within both.
			std::copy_n(bits.begin(), std::min<int>(bits.size(), grammemeShape.Width),
			            grammemes->Integers(window).begin() + row * grammemeShape.Width);
		}
	}
	wordInput->SetBlob(words);
	grammemeInput->SetBlob(grammemes);
}

void CSentenceBreakModel::Run(std::span<const CSentenceBreakElement> elements, CArray<CSentenceBreakScores>& scores)
{
	Verify(static_cast<bool>(linkLengthOutput), "the network for sentence breaks has no outputs");
	// Ten elements give 3 windows. Score 0 belongs to element 3, the first with three words before
	// it, so callers must pad both sides to get a score for every word.
	const int windowCount = static_cast<int>(elements.size()) - (WindowSize - 1);
	setInputs(elements, windowCount);
	network->RunOnce();

	const CPtr<const Zentha::CDnnBlob> lengths = linkLengthOutput->GetBlob(), breaks = sentenceBreakOutput->GetBlob();
	scores.resize(windowCount);
	for (int window = 0; window < windowCount; ++window)
		scores[window] = {lengths->Floats(window).front(), breaks->Floats(window).front()};
}

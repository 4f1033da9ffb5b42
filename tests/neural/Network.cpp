/*
 * Builds a small network from several kinds of layer, runs it on hand-made integers and compares
 * the results with values that can be worked out by hand. The fixture appends the layers from the
 * source towards the sinks, because the inputs named in Append must exist already. The method run
 * feeds the source and result reads a sink by the name of the layer before it. With store and load
 * a network passes through an archive in memory, so that a loaded or damaged copy can be run in
 * the same way.
 */
#include "modules/neural/Network.h"

#include "base/HeapManager.h"

#include <cmath>

using namespace Zentha;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

namespace {

using CFloats = std::vector<float>;

class Network : public testing::Test {
protected:
	// Declared before the network, which is built from it: members are initialised in the order of
	// declaration.
	CRandom random{1};
	CDnn network{random, GetSingleThreadCpuMathEngine()};

	// Every kind of layer. A row of the input is a number and a set of bits.
	void SetUp() override
	{
		network.Append(u"in", MakeObject<CSourceLayer>(CObjectShape{TValueType::Integer, 3, 2}));
		network.Append(u"numbers", MakeObject<CNumberLookUpLayer>(0, 2, CFloats{1, 2, 3, 4}), {u"in"});
		// The vectors have one number here, and a set bit b takes the weight at 32 + b: 1 gives
		// 10, 2 gives 100 and 3 gives 110. The 4 in the input of run has bit 2 set, which lies
		// behind the 34 weights and adds nothing.
		CFloats bits(34);
		bits[32] = 10;
		bits[33] = 100;
		network.Append(u"bits", MakeObject<CBitLookUpLayer>(1, bits), {u"in"});
		network.Append(u"joined", MakeObject<CSideBySideLayer>(), {u"numbers", u"bits"});
		// Two outputs, each with six weights for 2 rows of 3 columns and one free term. The rows
		// (3, 4, 10) and (1, 2, 110) give 3 - 2 = 1 and 0.01 * 110 - 1 = 0.1, then the window
		// moves down by one row.
		network.Append(u"window",
		               MakeObject<CWindowLayer>(2, CFloats{1, 0, 0, 0, -1, 0, 0, 0, 0, 0, 0, 0.01f}, CFloats{0, -1}),
		               {u"joined"});
		network.Append(u"positive", MakeObject<CCurveLayer>(TCurve::PositivePart), {u"window"});
		network.Append(u"logistic", MakeObject<CCurveLayer>(TCurve::Logistic), {u"window"});
		network.Append(u"softmax", MakeObject<CCurveLayer>(TCurve::Softmax), {u"joined"});
		for (const std::u16string name : {u"joined", u"window", u"positive", u"logistic", u"softmax"})
			network.Append(name + u" out", MakeObject<CSinkLayer>(), {name});
	}

	static CPtr<CSourceLayer> source(const CDnn& of) { return QueryInterface<CSourceLayer>(of.GetLayer(u"in")); }

	static void run(CDnn& what)
	{
		// Two objects of three rows with two columns. The look-up has vectors for the numbers 0
		// and 1, so 2, -1 and INT32_MAX give zeros.
		const auto input = CDnnBlob::CreateTensor(TValueType::Integer, {1, 2, 1, 3, 1, 1, 2});
		std::ranges::copy(std::array{1, 1, 0, 3, 2, 4}, input->Integers(0).begin());
		std::ranges::copy(std::array{-1, 0, INT32_MAX, INT32_MIN, 1, 2}, input->Integers(1).begin());
		source(what)->SetBlob(input);
		what.RunOnce();
	}

	static CFloats result(const CDnn& of, const std::u16string& name, int object = 0)
	{
		const auto values = QueryInterface<CSinkLayer>(of.GetLayer(name + u" out"))->GetBlob()->Floats(object);
		return {values.begin(), values.end()};
	}

	std::vector<std::byte> store()
	{
		CMemoryBlobFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		network.Serialize(archive);
		// Writing has to be finished before the bytes are taken.
		archive.Close();
		return file.Blob()->Bytes;
	}

	static void load(CDnn& into, std::vector<std::byte> bytes)
	{
		CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::move(bytes)));
		CArchive archive(file, TArchiveDirection::Loading);
		into.Serialize(archive);
	}
};

} // namespace

TEST_F(Network, ComputesFromItsWeightsAlsoAfterLoading)
{
	CDnn loaded(random, GetSingleThreadCpuMathEngine());
	load(loaded, store());
	const std::pair<std::u16string, CFloats> cases[] = {
		{u"joined", {3, 4, 10, 1, 2, 110, 0, 0, 0}},
		{u"window", {1, 0.1f, 1, -1}},
		{u"positive", {1, 0.1f, 1, 0}},
		{u"logistic", {0.7311f, 0.525f, 0.7311f, 0.2689f}},
		{u"softmax", {0.0009f, 0.0025f, 0.9966f, 0, 0, 1, 0.3333f, 0.3333f, 0.3333f}},
	};
	for (CDnn* which : {&network, &loaded}) {
		{
			CHeapManager shortLived; // the network keeps nothing of its caller's memory
			const CMemoryManagerSwitcher switcher(&shortLived);
			run(*which);
		}
		for (const auto& [name, expected] : cases)
			EXPECT_THAT(result(*which, name), Pointwise(FloatNear(1e-4f), expected)) << Utf8Str(name);
		// In the second object only the last row, (1, 2), meets weights other than zero: 3 and 4
		// for the number, 100 for bit 1.
		EXPECT_THAT(result(*which, u"joined", 1), ElementsAre(0, 0, 0, 0, 0, 0, 3, 4, 100));
	}
}

TEST_F(Network, RefusesWhatDoesNotFit)
{
	// The joined blob has 3 rows of 3 columns. A window of 4 rows is too high for it although 12
	// weights would be the right count, and one of 3 rows needs 9 weights, not 8. Three weights
	// can't be divided into vectors of two.
	const std::tuple<const char16_t*, CPtr<CLayer>, const char16_t*> layers[] = {
		{u"in", MakeObject<CSinkLayer>(), u"joined"},
		{u"unknown input", MakeObject<CSinkLayer>(), u"nothing"},
		{u"source with an input", MakeObject<CSourceLayer>(CObjectShape{TValueType::Float, 1, 1}), u"in"},
		{u"no such column", MakeObject<CNumberLookUpLayer>(2, 1, CFloats{1}), u"in"},
		{u"half a vector", MakeObject<CBitLookUpLayer>(2, CFloats{1, 2, 3}), u"in"},
		{u"too wide", MakeObject<CBitLookUpLayer>(INT32_MAX), u"in"},
		{u"look-up of floats", MakeObject<CBitLookUpLayer>(1, CFloats{1}), u"joined"},
		{u"curve of integers", MakeObject<CCurveLayer>(), u"in"},
		{u"too high", MakeObject<CWindowLayer>(4, network.MakeRandomWeights(12), CFloats{0}), u"joined"},
		{u"a weight short", MakeObject<CWindowLayer>(3, network.MakeRandomWeights(8), CFloats{0}), u"joined"},
	};
	for (const auto& [name, layer, input] : layers)
		EXPECT_THROW(network.Append(name, layer, {input}), CInternalException) << Utf8Str(name);
	// The joined blob has three rows and the window leaves two, so they can't stand side by side.
	EXPECT_THROW(network.Append(u"uneven", MakeObject<CSideBySideLayer>(), {u"joined", u"window"}), CInternalException);

	const auto floats = CDnnBlob::CreateTensor(TValueType::Float, {1, 1, 1, 3, 1, 1, 2});
	EXPECT_THROW(source(network)->SetBlob(floats), CInternalException);
	EXPECT_THROW(floats->Integers(0), CInternalException);
	EXPECT_THROW(floats->Floats(1), CInternalException);
	// The refused layers must leave the network fit to run. A run uses up its blob, so a second
	// one without a new blob throws.
	run(network);
	EXPECT_THROW(network.RunOnce(), CInternalException);
}

TEST_F(Network, DamagedArchivesAreRefusedOrRun)
{
	const std::vector<std::byte> whole = store();
	// A load that fails must leave the network as it was, which the comparison after the loop
	// proves.
	for (std::size_t length = 0; length < whole.size(); ++length)
		EXPECT_THROW(load(network, {whole.begin(), whole.begin() + length}), CCheckException);
	EXPECT_EQ(store(), whole);

	for (std::size_t place = 0; place < whole.size(); ++place) {
		// Refusal by CCheckException and a run without an exception are the two good outcomes.
		// Where the value equals the old byte, the archive is intact and is simply run.
		for (const int value : {0, 1, 2, 5, 127, 255}) {
			std::vector<std::byte> bytes = whole;
			bytes[place] = static_cast<std::byte>(value);
			CDnn damaged(random, GetSingleThreadCpuMathEngine());
			try {
				load(damaged, bytes);
			} catch (const CCheckException&) {
				continue;
			}
			// The blob that run sets fits a source with this name and shape. The name is asked for
			// first, since the damage may have changed it.
			if (damaged.HasLayer(u"in") && damaged.GetShape(u"in") == network.GetShape(u"in"))
				run(damaged);
		}
	}
}

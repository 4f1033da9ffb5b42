/*
 * Builds a network step by step, runs it and stores it. Append and loading both go through
 * tryAppend, which takes a step only if its inputs are earlier steps, its shape works out and its
 * name is free. RunOnce relies on this order: in a single pass over the steps, the inputs of each
 * are already computed.
 */
#include "modules/neural/Network.h"

#include "base/SerializeArray.h"

namespace Zentha {

using namespace Brindle;

CDnn::CDnn(CRandom& random, IMathEngine& math)
	: random(random), math(math), manager(CMemoryManagerSwitcher::CurrentManager())
{
}

void CDnn::Append(std::u16string_view name, CPtr<CLayer> layer, std::initializer_list<std::u16string_view> inputs)
{
	const CMemoryManagerSwitcher ownManager(manager);
	CStep step{CUnicodeString(name), std::move(layer), {}, {}};
	for (const std::u16string_view input : inputs)
		step.Inputs.push_back(numberOf(input));
	if (!tryAppend(std::move(step)))
		GenerateInternalError("the layer " + Utf8Str(name) + " does not fit into its network");
}

// Draws from the shared generator, so the order of the calls decides which weights a layer gets.
CArray<float> CDnn::MakeRandomWeights(int count)
{
	CArray<float> weights(count);
	std::ranges::generate(weights, [this] { return random.NextWeight(); });
	return weights;
}

void CDnn::RunOnce()
{
	const CMemoryManagerSwitcher ownManager(manager);
	// Results are numbered like the steps, so the input numbers of a step index them directly.
	CArray<CPtr<const CDnnBlob>> results, inputs;
	results.reserve(steps.size());
	for (const CStep& step : steps) {
		inputs.clear();
		for (const int input : step.Inputs)
			inputs.push_back(results[input]);
		results.push_back(step.Layer->Run(math, inputs, step.Shape));
		// Must come before the comparison, which dereferences the blob.
		Verify(static_cast<bool>(results.back()), "a source of a network got no blob");
		Verify(results.back()->Description().ObjectCount() == results.front()->Description().ObjectCount(),
		       "the sources of a network got different numbers of objects");
	}
}

void CDnn::Serialize(CArchive& archive)
{
	archive.SerializeVersion(0);
	if (archive.IsStoring()) {
		archive.WriteSmallValue(static_cast<std::int32_t>(steps.size()));
		for (CStep& step : steps)
			serializeStep(archive, step);
		return;
	}
	const CMemoryManagerSwitcher ownManager(manager);
	// The steps are collected in a second network, so the present ones stay until all new ones
	// have passed their checks.
	CDnn loaded(random, math);
	for (int left = archive.ReadCount(); left > 0; --left) {
		CStep step;
		serializeStep(archive, step);
		archive.Check(loaded.tryAppend(std::move(step)));
	}
	steps = std::move(loaded.steps);
}

CArray<CDnn::CStep>::const_iterator CDnn::find(std::u16string_view name) const
{
	return std::ranges::find_if(steps, [name](const CStep& step) { return std::u16string_view(step.Name) == name; });
}

int CDnn::numberOf(std::u16string_view name) const
{
	const auto step = find(name);
	if (step == steps.end())
		GenerateInternalError("a network has no layer " + Utf8Str(name));
	return static_cast<int>(step - steps.begin());
}

bool CDnn::tryAppend(CStep step)
{
	CArray<CObjectShape> shapes;
	for (const int input : step.Inputs) {
		// An archive can hold any number here. With three steps present only 0 to 2 pass, which
		// also rules out cycles.
		if (input < 0 || input >= std::ssize(steps))
			return false;
		shapes.push_back(steps[input].Shape);
	}
	const std::optional<CObjectShape> shape = step.Layer->ShapeOfResult(shapes);
	if (!shape || HasLayer(step.Name))
		return false;
	step.Shape = *shape;
	steps.push_back(std::move(step));
	return true;
}

void CDnn::serializeStep(CArchive& archive, CStep& step)
{
	archive.SerializeString(step.Name);
	SerializeNumbers(archive, step.Inputs);
	if (archive.IsStoring()) {
		// The kind precedes the layer's own data, because loading must create the layer before
		// that can read itself.
		archive.WriteSmallValue(static_cast<std::int32_t>(step.Layer->Kind()));
	} else {
		step.Layer = CreateLayer(static_cast<TLayerKind>(archive.ReadSmallValue()));
		archive.Check(static_cast<bool>(step.Layer));
	}
	step.Layer->Serialize(archive);
}

} // namespace Zentha

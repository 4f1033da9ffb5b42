#pragma once

#include "modules/neural/Layers.h"

namespace Zentha {

// Named layers in a row, each of which reads some of those before it. The shape of every result is worked out when a
// layer is added or loaded, so a network that exists can run. Whatever it keeps comes from the memory manager that was
// current when it was made.
class CDnn : public Brindle::CManaged {
public:
	CDnn(CRandom& random, IMathEngine& math);
	virtual ~CDnn() = default;

	// An internal error when the name is taken, an input is unknown or the sizes don't fit.
	void Append(std::u16string_view name, Brindle::CPtr<CLayer> layer,
	            std::initializer_list<std::u16string_view> inputs = {});
	// What an untrained layer starts from.
	Brindle::CArray<float> MakeRandomWeights(int count);

	bool HasLayer(std::u16string_view name) const { return find(name) != steps.end(); }
	// These are internal errors for an unknown name.
	Brindle::CPtr<CLayer> GetLayer(std::u16string_view name) const { return steps[numberOf(name)].Layer; }
	CObjectShape GetShape(std::u16string_view name) const { return steps[numberOf(name)].Shape; }

	// Every source must have been given a blob, all with equally many objects.
	void RunOnce();

	// Loading replaces all layers, or none: whatever does not fit is a bad archive.
	void Serialize(Brindle::CArchive& archive);

private:
	struct CStep {
		Brindle::CUnicodeString Name;
		Brindle::CPtr<CLayer> Layer;
		Brindle::CArray<std::int32_t> Inputs; // the numbers of earlier steps
		CObjectShape Shape;                   // of its result
	};

	CRandom& random;
	IMathEngine& math;
	Brindle::IMemoryManager* const manager;
	Brindle::CArray<CStep> steps;

	Brindle::CArray<CStep>::const_iterator find(std::u16string_view name) const;
	int numberOf(std::u16string_view name) const;
	bool tryAppend(CStep step);
	static void serializeStep(Brindle::CArchive& archive, CStep& step);
};

} // namespace Zentha

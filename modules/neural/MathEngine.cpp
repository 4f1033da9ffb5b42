/*
 * Does the vector arithmetic in plain loops, and draws weights from a seeded generator.
 */
#include "modules/neural/MathEngine.h"

#include <numeric>

namespace Zentha {

namespace {

class CCallingThreadMath final : public IMathEngine {
public:
	float DotProduct(std::span<const float> first, std::span<const float> second) const override
	{
		return std::inner_product(first.begin(), first.end(), second.begin(), 0.0f);
	}
	void Add(std::span<const float> term, std::span<float> sum) const override
	{
		for (std::size_t i = 0; i < sum.size(); ++i)
			sum[i] += term[i];
	}
};

} // namespace

IMathEngine& GetSingleThreadCpuMathEngine()
{
	// Has no fields, so all callers can share it.
	static CCallingThreadMath math;
	return math;
}

// Multiplying by 2.0 first makes the division one of doubles. Half of the maximum gives 0, the
// maximum 1.
float CRandom::NextWeight() { return static_cast<float>(2.0 * generator() / std::minstd_rand::max() - 1); }

} // namespace Zentha

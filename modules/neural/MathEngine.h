#pragma once

#include <cstdint>
#include <random>
#include <span>

namespace Zentha {

// The arithmetic in which a network spends its time. Both vectors of an operation have the same length.
class IMathEngine {
public:
	virtual float DotProduct(std::span<const float> first, std::span<const float> second) const = 0;
	virtual void Add(std::span<const float> term, std::span<float> sum) const = 0;

protected:
	~IMathEngine() = default;
};

// Computes on the calling thread, and lives as long as the process.
IMathEngine& GetSingleThreadCpuMathEngine();

// The same numbers for the same seed, on every machine.
class CRandom {
public:
	explicit CRandom(std::uint32_t seed) : generator(seed) {}

	// From -1 to 1.
	float NextWeight();

private:
	std::minstd_rand generator;
};

} // namespace Zentha

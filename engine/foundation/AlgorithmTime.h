#pragma once

#include "base/Error.h"
#include "base/Process.h"

#include <utility>

// The processor time of one stage of the work, summed over all the times it ran. In units of 100 ns.
class CAlgorithmTime {
public:
	void Start()
	{
		start = GetProcessUserTime();
		isRunning = true;
		isUsed = true;
	}
	void Stop()
	{
		Verify(std::exchange(isRunning, false), "a timer stops that was not started");
		accumulated += GetProcessUserTime() - start;
	}

	bool IsRunning() const { return isRunning; }
	bool IsUsed() const { return isUsed; }
	std::uint64_t Accumulated() const { return accumulated; }
	std::int32_t Milliseconds() const { return static_cast<std::int32_t>(accumulated / 10000); }

private:
	std::uint64_t start = 0;
	std::uint64_t accumulated = 0;
	bool isRunning = false;
	bool isUsed = false;
};

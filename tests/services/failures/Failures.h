#pragma once

#include <cstdint>

// Counts the places of some kind that a request comes to, and says at which of them it fails.
class CFailures {
public:
	static constexpr std::int64_t Never = INT64_MAX;

	void Start(std::int64_t firstFailing, bool doLaterOnesFail)
	{
		count = 0;
		first = firstFailing;
		last = doLaterOnesFail ? Never : firstFailing;
		isOn = true;
	}
	void Stop() { isOn = false; }
	std::int64_t GetCount() const { return count; }

	bool FailsHere()
	{
		if (!isOn)
			return false;
		const std::int64_t place = count++;
		return first <= place && place <= last;
	}

private:
	bool isOn = false;
	std::int64_t count = 0;
	std::int64_t first = Never;
	std::int64_t last = Never;
};

// These tests are a program of their own because they replace operator new.
extern CFailures processAllocations;
extern std::int64_t liveBlockCount; // of the process

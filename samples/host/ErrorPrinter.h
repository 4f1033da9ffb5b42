#pragma once

#include "sembra/EngineProgressCallback.h"

#include <iostream>
#include <set>

// A sentence that fails is told of, and the others go on.
class CErrorPrinter : public SembraEngine::IEngineProgressCallback {
public:
	bool OnError(const CException& error) override
	{
		if (told.insert(error.what()).second)
			std::cerr << error.what() << "\n";
		return true;
	}

private:
	std::set<std::string> told; // each only once: several requests may meet it
};

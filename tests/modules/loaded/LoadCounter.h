#pragma once

#include "base/Object.h"

// Answered by "Test.LoadCounter" of the module "good".
class ILoadCounter : public virtual Brindle::IObject {
public:
	virtual int GetLoads() const = 0;
	virtual int GetUnloads() const = 0;
};

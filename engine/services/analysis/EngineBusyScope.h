#pragma once

#include "base/Error.h"

// While a request or the set-up of an engine runs. Its host, who is called in the midst of it, may use any other
// engine, but not this one.
class CEngineBusyScope {
public:
	explicit CEngineBusyScope(bool& isBusy) : isBusy(isBusy)
	{
		Verify(!isBusy, "the engine is busy: a host that is called during a request must use another one");
		isBusy = true;
	}
	~CEngineBusyScope() { isBusy = false; }
	CEngineBusyScope(const CEngineBusyScope&) = delete;
	CEngineBusyScope& operator=(const CEngineBusyScope&) = delete;

private:
	bool& isBusy;
};

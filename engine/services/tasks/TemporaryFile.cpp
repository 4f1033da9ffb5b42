#include "services/tasks/TemporaryFile.h"

CTemporaryFile::~CTemporaryFile()
{
	try {
		TempFile::Delete(name);
	} catch (const std::exception& failure) {
		WriteTrace(failure.what());
	}
}

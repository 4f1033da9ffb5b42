#include "services/tasks/TemporaryFile.h"

#include <cstdio>

// What can't be deleted lies among other temporary files, where the system cleans up.
CTemporaryFile::~CTemporaryFile() { std::remove(nativePath.c_str()); }

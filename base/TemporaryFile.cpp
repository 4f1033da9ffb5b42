#include "base/TemporaryFile.h"

#include <cstdio>

namespace Brindle {

// What can't be deleted lies among other temporary files, where the system cleans up.
CTemporaryFile::~CTemporaryFile() { std::remove(nativePath.c_str()); }

} // namespace Brindle

#pragma once

// What nearly every source file of the engine and its modules uses; precompiled.

#include "base/Archive.h"
#include "base/Containers.h"
#include "base/Error.h"
#include "base/File.h"
#include "base/Memory.h"
#include "base/Object.h"
#include "base/UnicodeSet.h"
#include "base/UnicodeString.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <optional>
#include <span>

using namespace Brindle;

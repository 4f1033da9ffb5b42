#pragma once

#include "base/Object.h"

namespace Brindle {

// Both work on what an object writes into an archive, so its class must be registered and have an archive form.
CPtr<IObject> DuplicateObject(const IObject& object);
bool AreEqualObjects(const IObject& first, const IObject& second);

} // namespace Brindle

#include "base/Object.h"

namespace Brindle {

void IObject::Serialize(CArchive&) { GenerateInternalError("objects of this class have no archive form"); }

} // namespace Brindle

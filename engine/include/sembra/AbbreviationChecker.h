#pragma once

#include "base/Object.h"

#include <string_view>

namespace SembraEngine {

// What a host may know about abbreviations: after some of them a full stop ends no sentence. A host object that an
// analyser gets may offer this.
class IAbbreviationChecker : public virtual IObject {
public:
	virtual int GetMaxAbbreviationLength() const = 0;
	virtual bool IsAbbreviation(std::u16string_view text, std::uint16_t language) const = 0;
};

} // namespace SembraEngine

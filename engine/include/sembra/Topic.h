#pragma once

#include "base/Base.h"

namespace SembraEngine {

// Something that texts can be about. The list of an engine's topics has names in each of its languages; texts are empty
// where there is none.
class ITopic : public virtual IObject {
public:
	virtual std::uint16_t GetId() const = 0;
	virtual std::u16string_view GetName() const = 0;
	virtual bool HasNameForLanguage(std::uint16_t language) const = 0;
	virtual std::u16string_view GetNameForLanguage(std::uint16_t language) const = 0;
	virtual bool HasSecondNameForLanguage(std::uint16_t language) const = 0;
	virtual std::u16string_view GetSecondNameForLanguage(std::uint16_t language) const = 0;
	virtual bool GetFlag() const = 0; // can users select it?
};

} // namespace SembraEngine

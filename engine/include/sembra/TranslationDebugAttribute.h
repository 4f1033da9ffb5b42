#pragma once

#include "base/Object.h"
#include "base/UnicodeString.h"

namespace SembraEngine {

// A named value that the engine reports beside a result: a counter, a time, a fingerprint, a note. Hosts compare two
// runs with them, and may store them.
class ITranslationDebugAttribute : public virtual Brindle::IObject {
public:
	enum TType : std::int32_t { None, Boolean, Integer, String };

	virtual TType GetType() const = 0;
	virtual Brindle::CUnicodeString GetName() const = 0;
	// May values of several runs be added up?
	virtual bool IsSummable() const = 0;
	virtual bool GetBooleanValue() const = 0; // of a boolean attribute only
	virtual std::int32_t GetValueAsInteger() const = 0;
	virtual Brindle::CUnicodeString GetValueAsText() const = 0;

	virtual bool IsEqual(const ITranslationDebugAttribute& other) const = 0;
	// What tells the two apart, in words; empty when they are equal.
	virtual Brindle::CUnicodeString Compare(const ITranslationDebugAttribute& other) const = 0;
};

} // namespace SembraEngine

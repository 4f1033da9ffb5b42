/*
 * Carries a single error code, fixed at construction, from the failing stage to whoever catches
 * it.
 */
#pragma once

#include "base/Base.h"

namespace SembraEngine {

// Why a phrase gets no text.
class CNormalFormSynthesizerException : public CException {
public:
	// Numbered from 0 to 6 by position, so a code inserted midway renumbers those behind it.
	enum TErrorCode : std::int32_t {
		InconsistentStructure,
		UnableToSelectSyntParadigm,
		FailedToCreateNonTreeLinks,
		FailedToCreateSynthesisModels,
		FailedToCreateConjunctionModels,
		FailedToNormalizeStructure,
		InvalidSourceStructure
	};

	explicit CNormalFormSynthesizerException(TErrorCode code);

	TErrorCode Code() const { return code; }

private:
	TErrorCode code;
};

} // namespace SembraEngine

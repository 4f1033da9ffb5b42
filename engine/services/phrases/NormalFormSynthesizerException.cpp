/*
 * Builds the exception of a failed synthesis, with a readable message made from the error code,
 * which is kept as well.
 */
#include "sembra/NormalFormSynthesizerException.h"

using SembraEngine::CNormalFormSynthesizerException;

static std::string describeSynthesisError(CNormalFormSynthesizerException::TErrorCode code)
{
	// Indexed by the code, so the order must follow the values of TErrorCode: code 1 gives
	// "CNormalFormSynthesizerException: UnableToSelectSyntParadigm".
	static constexpr std::string_view names[] = {"InconsistentStructure",           "UnableToSelectSyntParadigm",
	                                             "FailedToCreateNonTreeLinks",      "FailedToCreateSynthesisModels",
	                                             "FailedToCreateConjunctionModels", "FailedToNormalizeStructure",
	                                             "InvalidSourceStructure"};
	Verify(code >= 0 && code < std::ssize(names), "an unknown error of the synthesis");
	return "CNormalFormSynthesizerException: " + std::string(names[code]);
}

CNormalFormSynthesizerException::CNormalFormSynthesizerException(TErrorCode code)
	: CException(describeSynthesisError(code)), code(code)
{
}

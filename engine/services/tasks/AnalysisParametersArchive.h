#pragma once

#include "base/Archive.h"
#include "sembra/AnalysisParameters.h"
#include "sembra/TextDocument.h"

// What an older version did not store keeps its value. Parameters that could not be loaded stay as they were.
void SerializeAnalysisParameters(CArchive& archive, SembraEngine::AnalysisParameters& parameters);

// An empty one, to be loaded from an archive.
CPtr<Text::ITextDocument> CreateTextDocument();

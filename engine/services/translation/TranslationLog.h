#pragma once

#include "context/EngineContext.h"
#include "services/translation/EngineTextPage.h"

// What a translation tells of itself in the debug log, if there is one.

void WriteSourceText(CEngineContext& context, const CEngineTextPage& page);
void WriteDictionariesInfo(CEngineContext& context);
// Also as debug attributes, if the host wants them.
void ReportProperNames(CEngineContext& context, const CEngineTextPage& page, int pageIndex);

#include "syntactic_models/ObjectsQualityCalculator.h"

#include "base/IniFile.h"
#include "dictionary/SyntForm.h"

CQuality CObjectsQualityCalculator::GetSyntFormQuality(const CSyntForm& form) const { return GetObjectQuality(form); }

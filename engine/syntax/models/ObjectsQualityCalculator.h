#pragma once

#include "base/IniFile.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SyntForm.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "foundation/FixedPoint.h"
#include "foundation/OptionStore.h"

// The qualities that dictionary objects have by themselves. Linguists try others out in the options, where objects are
// named by their persistent identifiers.
class CObjectsQualityCalculator {
public:
	// Replaces the qualities that the options name. What the dictionary says goes to the file, if there is one.
	void ReadOverrides(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary,
	                   CIniFile* savedQualities);

	// For every kind of object that ReadOverrides reads.
	template <class TObject>
	CQuality GetObjectQuality(const TObject& object) const
	{
		if (!overrides.empty()) [[unlikely]] {
			if (const auto found = overrides.find(&object); found != overrides.end())
				return found->second;
		}
		return CQuality(object.GetQuality());
	}
	CQuality GetSyntFormQuality(const CSyntForm& form) const { return GetObjectQuality(form); }
	CQuality GetEllipsisTemplateQuality(const CEllipsisTemplate& item) const { return GetObjectQuality(item); }

private:
	CHashMap<const void*, CQuality> overrides;

	class CSectionReader;
};

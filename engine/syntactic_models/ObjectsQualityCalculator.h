#pragma once

#include "foundation/FixedPoint.h"

#include "base/Containers.h"

class CConjunctionCommonSlotRule;
class CEllipsisTemplate;
class CEngineDebugInfoIni;
class CReferentialControlRuleVariant;
class CSemanticDictionary;
class CSlotControlRuleVariant;
class CSyntForm;

namespace Brindle {
class CIniFile;
}

// The qualities that dictionary objects have by themselves. Linguists try others out in the options, where objects are
// named by their persistent identifiers.
class CObjectsQualityCalculator {
public:
	// Replaces the qualities that the options name. The old ones go to the file, if there is one.
	void ReadOverrides(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary,
	                   CIniFile* savedQualities);

	template <class TObject>
	CQuality GetObjectQuality(const TObject& object) const
	{
		if (!overrides.empty()) [[unlikely]] {
			if (const auto found = overrides.find(&object); found != overrides.end())
				return found->second;
		}
		return CQuality(object.GetQuality());
	}
	CQuality GetSyntFormQuality(const CSyntForm& form) const;
	CQuality GetEllipsisTemplateQuality(const CEllipsisTemplate& ellipsisTemplate) const;

private:
	CHashMap<const void*, CQuality> overrides;
};

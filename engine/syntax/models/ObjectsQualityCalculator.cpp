/*
 * Reads qualities for dictionary objects from the options into a map from the object's address to
 * its quality, which GetObjectQuality consults before it asks the object itself. ReadOverrides has
 * one section read for each kind of object. The reader turns every numeric key into the objects
 * with that identifier and stores the parsed value for them. The dictionary objects stay as they
 * are, so their own qualities can still be written to the file.
 */
#include "syntax/models/ObjectsQualityCalculator.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/rules/SlotControlRule.h"

// A comment may follow the value behind a blank.
static CQuality parseQuality(std::u16string_view text, bool isInteger)
{
	// Cuts at the first blank: "12 old" gives "12", while a text that begins with a blank becomes
	// empty.
	text = text.substr(0, std::ranges::find_if(text, IsUnicodeSpace) - text.begin());
	std::int32_t units = 0;
	// An integer is taken as the raw units of the fixed-point number, other text as a decimal
	// fraction that is converted to such units.
	Verify(isInteger ? ParseNumber(text, units) : ParseFixedPoint(text, units),
	       "an option gives a dictionary object something else than a quality");
	return CQuality(units);
}

// Reads the sections of a language, one for each kind of object.
class CObjectsQualityCalculator::CSectionReader {
public:
	CSectionReader(CObjectsQualityCalculator& calculator, const CEngineDebugInfoIni& options,
	               const CSemanticDictionary& dictionary, CIniFile* savedQualities)
		: overrides(calculator.overrides), options(options), dictionary(dictionary), savedQualities(savedQualities)
	{
	}

	using TFindObject = bool (CTarvikIds::*)(std::int32_t id, TObjectId& object) const;
	template <class TObject>
	void Read(std::u16string_view kind, TFindObject findObject)
	{
		Read<TObject>(kind, [&](std::int32_t id, CArray<TObjectId>& objects) {
			TObjectId object;
			if ((dictionary.*findObject)(id, object))
				objects.push_back(object);
		});
	}

	// Takes any callable that may find several objects for an identifier. The overload above wraps
	// a member function that finds at most one, and is the one chosen when a member pointer is
	// passed.
	template <class TObject, class TFindObjects>
	void Read(std::u16string_view kind, TFindObjects findObjects)
	{
		// For a language named English and the kind SyntForm the section is
		// English_SyntFormQuality.
		const CUnicodeString name = Format(u"%0_%1Quality", {GetLanguageName(dictionary.GetLanguage()), kind});
		const COptionSection* section = options.FindSection(name);
		if (section == nullptr)
			return;
		std::int32_t isInteger = 0;
		// Read before the entries, so the format holds for the whole section wherever its line
		// stands. Only the value 1 means integers.
		section->ReadValue(u"IsQualityFormatInt", isInteger);

		for (const COptionSection::CEntry& entry : section->Entries()) {
			std::int32_t id;
			if (!ParseNumber(TrimmedView(entry.Key), id)) // the format, for one
				continue;
			// Parsed before the search, so a malformed value is reported even if no object has the
			// identifier.
			const CQuality quality = parseQuality(entry.Value, isInteger == 1);
			CArray<TObjectId> objects;
			findObjects(id, objects);
			for (const TObjectId objectId : objects) {
				const TObject* object = ResolveObjectId<TObject>(&dictionary.Header(), objectId);
				// A later entry for the same object replaces the earlier one, also across calls,
				// since the map is not emptied.
				overrides.insert_or_assign(object, quality);
				if (savedQualities != nullptr)
					savedQualities->SetValue(name, UnicodeStr(id), FixedPointToString(object->GetQuality()));
			}
		}
	}

private:
	CHashMap<const void*, CQuality>& overrides;
	const CEngineDebugInfoIni& options;
	const CSemanticDictionary& dictionary;
	CIniFile* const savedQualities;
};

void CObjectsQualityCalculator::ReadOverrides(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary,
                                              CIniFile* savedQualities)
{
	CSectionReader reader(*this, options, dictionary, savedQualities);
	// One identifier can stand for several syntactic forms, and all of them get the quality.
	reader.Read<CSyntForm>(
		u"SyntForm", [&](std::int32_t id, CArray<TObjectId>& forms) { dictionary.FindSyntFormsByTarvikId(id, forms); });
	reader.Read<CReferentialControlRuleVariant>(u"ReferentialControlRuleVariant",
	                                            &CTarvikIds::FindReferentialControlRuleVariantByTarvikId);
	reader.Read<CSlotControlRuleVariant>(u"SlotControlRuleVariant", &CTarvikIds::FindSlotControlRuleVariantByTarvikId);
	reader.Read<CConjunctionCommonSlotRule>(u"ConjunctionCommonSlotRule",
	                                        &CTarvikIds::FindConjunctionCommonSlotRuleByTarvikId);
	reader.Read<CEllipsisTemplate>(u"EllipsisTemplate", &CTarvikIds::FindEllipsisTemplateByTarvikId);
}

/*
 * Reads qualities for dictionary objects from a section of the options into a map that
 * GetObjectQuality asks before the object itself. The map is keyed by the address of the object,
 * so its entries hold only while the dictionary keeps its objects in place.
 */
#include "syntactic_models/ObjectsQualityCalculator.h"

#include "dictionary/DictionaryRegistry.h"

namespace {

// A comment may follow the value behind a blank.
CQuality ParseQuality(std::u16string_view text, bool isInteger)
{
	// Cuts at the first space: "12 tried out" leaves "12". A text that begins with a space leaves
	// nothing to parse.
	text = text.substr(0, std::ranges::find_if(text, IsUnicodeSpace) - text.begin());
	std::int32_t units = 0;
	Verify(isInteger ? ParseNumber(text, units) : ParseFixedPoint(text, units),
	       "an option gives a dictionary object something else than a quality");
	return CQuality(units);
}

} // namespace

void CObjectsQualityCalculator::ReadOverrides(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary,
                                              CIniFile* savedQualities)
{
	readSection<CSyntForm>(
		u"SyntForm", options, dictionary, savedQualities,
		[&](std::int32_t id, CArray<TObjectId>& forms) { dictionary.FindSyntFormsByTarvikId(id, forms); });
}

template <class TObject, class TFindObjects>
void CObjectsQualityCalculator::readSection(std::u16string_view kind, const CEngineDebugInfoIni& options,
                                            const CSemanticDictionary& dictionary, CIniFile* savedQualities,
                                            TFindObjects findObjects)
{
	const CUnicodeString name = Format(u"%0_%1Quality", {GetLanguageName(dictionary.GetLanguage()), kind});
	const COptionSection* section = options.FindSection(name);
	if (section == nullptr)
		return;
	// Only the value 1 selects whole units; with any other, qualities are parsed as fixed-point
	// numbers.
	std::int32_t isInteger = 0;
	section->ReadValue(u"IsQualityFormatInt", isInteger);

	CArray<TObjectId> objects;
	for (const COptionSection::CEntry& entry : section->Entries()) {
		std::int32_t id;
		// Keys that are no numbers are skipped, and IsQualityFormatInt is one of them.
		if (!ParseNumber(entry.Key, id)) // the format of the section itself
			continue;
		const CQuality quality = ParseQuality(entry.Value, isInteger == 1);
		findObjects(id, objects);
		// One identifier can stand for several objects, and all of them get the same quality. If
		// an object is named twice, the later entry wins.
		for (const TObjectId objectId : objects) {
			const TObject* object = ResolveObjectId<TObject>(&dictionary.Header(), objectId);
			overrides.insert_or_assign(object, quality);
			// The object is asked directly, not through the map, so the file gets the quality from
			// the dictionary even after the override is in place.
			if (savedQualities != nullptr)
				savedQualities->SetValue(name, UnicodeStr(id), FixedPointToString(CQuality(object->GetQuality())));
		}
	}
}

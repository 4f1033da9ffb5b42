/*
 * Gathers a user's frequency statistics into an image of their own and writes it as a file. Labels
 * for the header and the list of languages are reserved first, so that tables can refer to them
 * before their contents are known. The key counts are moved out, so Write is called once.
 */
#include "dictionary_writer/UserFrequencies.h"

#include "dictionary/file/UserDictionaryHeader.h"
#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

void CUserFrequencies::Write(std::u16string_view path)
{
	// The header is the first object, as all references of this file count from it.
	CImage image(0);
	const CLabel header = image.Reserve(), languageList = image.Reserve();
	CKeyedTable writtenForms;
	std::vector<std::pair<CLabel, CRecord>> texts;
	// Hands out a label at once but keeps the record back, to be placed after the header.
	const auto addText = [&](std::u16string_view text) {
		return texts.emplace_back(image.Reserve(), CRecord().Text(text)).first;
	};
	for (const auto& [word, form] : words) {
		const CLabel key = addText(word);
		writtenForms.Add(word, key, addText(form));
	}
	CRecord headerRecord;
	headerRecord.Int32(CUserFrequencyHeader::Magic).Int32(CUserFrequencyHeader::FormatVersion);
	headerRecord.Reference(std::move(writtenForms).AddTo(image));
	headerRecord.Reference(languageList).Reference(std::move(keyCounts).AddTo(image));
	image.Place(header, headerRecord);
	for (const auto& [label, text] : texts)
		image.Place(label, text);

	CRecord entries;
	entries.Int32(static_cast<std::int32_t>(languages.size()));
	for (const auto& [language, classes] : languages) {
		CKeyedTable pairs;
		// The counts {5: 2, 9: 1} of a class become the list 2, 5, 2, 9, 1: its length, then pairs
		// in ascending order of the other object.
		for (const auto& [toolId, counts] : classes) {
			CRecord list;
			list.Int32(static_cast<std::int32_t>(counts.size()));
			for (const auto& [other, count] : counts)
				list.Int32(other).Int32(count);
			pairs.Add(toolId, CField::Reference(image.Add(list), header));
		}
		entries.Int32(language).HeaderReference(std::move(pairs).AddTo(image));
	}
	image.Place(languageList, entries);
	WriteSections(path, image.LayOut());
}

} // namespace DictionaryWriter

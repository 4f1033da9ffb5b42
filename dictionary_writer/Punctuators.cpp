/*
 * Numbers the punctuators of a language in the order in which they are added and writes them in
 * that same order, so that a number is also the place in the written list. Names lead to numbers
 * through a linear search, which the limit of 32 keeps short.
 */
#include "dictionary_writer/Punctuators.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CPunctuatorDescription& CPunctuators::Add(CPunctuatorDescription description)
{
	Verify(punctuators.size() < 32, "a language has at most 32 punctuators");
	description.Number = static_cast<std::int32_t>(punctuators.size());
	// A deque doesn't move its elements when it grows at the end, so the returned reference stays
	// valid while more are added.
	return punctuators.emplace_back(std::move(description));
}

std::int32_t CPunctuators::FindNumber(std::u16string_view name) const
{
	const auto found = std::ranges::find(punctuators, name, &CPunctuatorDescription::Name);
	return found != punctuators.end() ? found->Number : -1;
}

void CPunctuators::Write(CDictionary& dictionary)
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	CToolIds toolIds;
	for (const CPunctuatorDescription& punctuator : punctuators) {
		std::vector<CLabel> forms;
		for (const std::u16string& form : punctuator.Forms)
			forms.push_back(image.AddText(form));

		CRecord record;
		record.Int32(punctuator.Number);
		record.Reference(image.AddText(punctuator.Name), 16).Reference(image.Add(ListOf(forms)), 16);
		record.Int16(0).Flag(punctuator.IsVirtual).Flag(false).Flag(punctuator.IsIgnorable).Flag(false);
		record.Flag(punctuator.IsAfterSeparator).Flag(punctuator.IsBeforeSpace);
		// The nine zeros fill up the word: 16 bits, seven flags and these make 32.
		record.Flag(punctuator.IsWithoutSourceText).Bits(9, 0);
		// The default form is the first, at 0; without forms there is none, hence -1.
		record.Int32(punctuator.Forms.empty() ? -1 : 0).Bits(32, punctuator.ImpliedPunctuators);
		records.push_back(image.Add(record));
		toolIds.Add(dictionary.Name(TDictionaryObjectType::Punctuator, records.back(), punctuator.Name),
		            punctuator.Number);
	}
	dictionary.Set(&CMainHeader::Punctuators, image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::PunctuatorsByTarvikId, &CMainHeader::PunctuatorTarvikIds);
}

} // namespace DictionaryWriter

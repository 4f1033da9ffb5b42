/*
 * Reads options from lines of text and keeps them by section and key, in the order in which they
 * first came. Load empties the store and hands the file's lines to ParseLines, which passes each
 * option to SetValue; options set directly take the same way. Sections and entries lie in arrays,
 * and maps from normalised names give their places, so storing and lookup must normalise alike.
 * Values stay texts until a reader asks for a number, a switch or a list.
 */
#include "foundation/OptionStore.h"

namespace {

constexpr std::u16string_view OptionListSpaces = u" \t\r\n\f\v";
constexpr std::u16string_view OptionListSeparators = u" \t\r\n\f\v,";
constexpr std::u16string_view OptionListQuotes = u"\"\u201C\u201D";

CUnicodeString Normalise(std::u16string_view text)
{
	CUnicodeString result(text);
	result.MakeUpper();
	result.Trim();
	return result;
}

void CheckOneLine(std::u16string_view text)
{
	Verify(text.find_first_of(u"\r\n") == text.npos, "an option's section, key and value stand on one line");
}

bool IsComment(std::u16string_view line) { return line.starts_with(u';') || line.starts_with(u"//"); }

bool IsSectionHeader(std::u16string_view line) { return line.starts_with(u'[') && line.ends_with(u']'); }

} // namespace

OptionKeyPair::OptionKeyPair(std::u16string_view text) : Text(text), Normalised(Normalise(text)) {}

// A key that is known keeps its place in the order, but its spelling and value are replaced by the
// new ones. The value loses the blanks around it; the key's text keeps them.
void COptionSection::SetValue(std::u16string_view key, std::u16string_view value)
{
	CheckOneLine(key);
	CheckOneLine(value);
	OptionKeyPair keyPair(key);
	CEntry entry{std::move(keyPair.Text), CUnicodeString(TrimmedView(value))};
	// The place is the size before the entry is added, so the entry must go to the end of the
	// array.
	const auto [known, isNew] = indexes.try_emplace(std::move(keyPair.Normalised), static_cast<int>(entries.size()));
	if (isNew)
		entries.push_back(std::move(entry));
	else
		entries[known->second] = std::move(entry);
}

// The result points into the entries: don't keep it across a SetValue.
const CUnicodeString* COptionSection::FindValue(std::u16string_view key) const
{
	const auto found = indexes.find(Normalise(key));
	return found != indexes.end() ? &entries[found->second].Value : nullptr;
}

void COptionSection::ReadValue(std::u16string_view key, std::int32_t& value) const
{
	if (const CUnicodeString* text = FindValue(key))
		text->Value(value);
}

void COptionSection::ReadValue(std::u16string_view key, double& value) const
{
	if (const CUnicodeString* text = FindValue(key))
		text->Value(value);
}

void COptionSection::ReadValue(std::u16string_view key, CQuality& value) const
{
	if (const CUnicodeString* text = FindValue(key))
		ParseFixedPoint(*text, value);
}

void COptionSection::ReadValue(std::u16string_view key, bool& value) const
{
	if (const CUnicodeString* text = FindValue(key))
		ParseSwitch(*text, value);
}

// The digits must match exactly, the words in either case: TRUE is on, while 01 changes nothing.
void ParseSwitch(std::u16string_view text, bool& value)
{
	if (text == u"1" || CompareNoCase(text, u"true") == 0)
		value = true;
	else if (text == u"0" || CompareNoCase(text, u"false") == 0)
		value = false;
}

void CEngineDebugInfoIni::Load(std::u16string_view newFileName)
{
	// Set before parsing, because the error for a bad line names the file.
	fileName = newFileName;
	indexes.clear();
	sections.clear();
	if (!fileName.empty())
		ParseLines(ReadText(fileName));
}

// Adds to what is stored already. Options before the first header go to the section with the empty
// name, and a header without options makes no section.
void CEngineDebugInfoIni::ParseLines(const CArray<CUnicodeString>& lines)
{
	std::u16string_view section;
	for (std::size_t i = 0; i < lines.size(); ++i) {
		const std::u16string_view line = TrimmedView(lines[i]);
		// Only whole lines are comments: in "Depth=3 ; deep" the value is "3 ; deep".
		if (line.empty() || IsComment(line))
			continue;
		if (IsSectionHeader(line)) {
			// A header has at least its two brackets, so the length can't fall below 0; "[ Topics
			// ]" gives "Topics".
			section = TrimmedView(line.substr(1, line.size() - 2));
			continue;
		}
		const std::size_t equalsSign = line.find(u'=');
		if (equalsSign == line.npos)
			GenerateCheck(ERR_BAD_INI_FILE, fileName, UnicodeStr(static_cast<std::int64_t>(i)));
		// The first equals sign divides the line: "A=b=c" has the key A and the value "b=c".
		SetValue(section, line.substr(0, equalsSign), line.substr(equalsSign + 1));
	}
}

void CEngineDebugInfoIni::SetValue(std::u16string_view section, std::u16string_view key, std::u16string_view value)
{
	getOrAddSection(section).SetValue(key, value);
}

// The default stands in only for a missing option; one that is written with nothing behind its
// equals sign gives an empty text.
CUnicodeString CEngineDebugInfoIni::GetValue(std::u16string_view section, std::u16string_view key,
                                             std::u16string_view defaultValue) const
{
	const CUnicodeString* value = findValue(section, key);
	return value != nullptr ? *value : CUnicodeString(defaultValue);
}

bool CEngineDebugInfoIni::HasValue(std::u16string_view section, std::u16string_view key) const
{
	return findValue(section, key) != nullptr;
}

// The result points into the array of sections, so it must not be kept while sections may be
// added.
const COptionSection* CEngineDebugInfoIni::FindSection(std::u16string_view name) const
{
	if (sections.empty())
		return nullptr;
	const auto found = indexes.find(Normalise(name));
	return found != indexes.end() ? &sections[found->second] : nullptr;
}

void CEngineDebugInfoIni::GetSectionPairs(std::u16string_view section,
                                          CArray<std::pair<CUnicodeString, CUnicodeString>>& pairs) const
{
	pairs.clear();
	if (const COptionSection* found = FindSection(section)) {
		for (const COptionSection::CEntry& entry : found->Entries())
			pairs.emplace_back(entry.Key, entry.Value);
	}
}

// A missing option gives an empty list too, so the caller can't tell it from one with a bad item.
CArray<std::int32_t> CEngineDebugInfoIni::GetNumberList(std::u16string_view section, std::u16string_view key) const
{
	CArray<CUnicodeString> items;
	SplitOptionList(GetValue(section, key), items);
	CArray<std::int32_t> numbers(items.size());
	for (std::size_t i = 0; i < items.size(); ++i) {
		if (!items[i].Value(numbers[i]))
			return {};
	}
	return numbers;
}

void CEngineDebugInfoIni::FailBadValue(std::u16string_view section, std::u16string_view key) const
{
	const std::u16string_view file = fileName.empty() ? u"the options" : std::u16string_view(fileName);
	GenerateInternalError(
		Utf8Str(Format(u"%0: %1=%2 under [%3] is not possible", {file, key, GetValue(section, key), section})));
}

const CUnicodeString* CEngineDebugInfoIni::findValue(std::u16string_view section, std::u16string_view key) const
{
	const COptionSection* found = FindSection(section);
	return found != nullptr ? found->FindValue(key) : nullptr;
}

// The section keeps the spelling that came first. The reference holds until another section is
// added.
COptionSection& CEngineDebugInfoIni::getOrAddSection(std::u16string_view name)
{
	OptionKeyPair keyPair(name);
	if (const auto found = indexes.find(keyPair.Normalised); found != indexes.end())
		return sections[found->second];
	CheckOneLine(name);
	indexes.emplace(std::move(keyPair.Normalised), static_cast<int>(sections.size()));
	return sections.emplace_back(keyPair.Text);
}

// In 1, "a b",2 the items are 1, a b and 2. A quote counts only where an item begins, and any of
// the quote characters closes it; without a closing one the item runs to the end. Empty quotes
// give no item.
void SplitOptionList(std::u16string_view value, CArray<CUnicodeString>& items)
{
	items.clear();
	std::size_t begin = value.find_first_not_of(OptionListSpaces);
	while (begin < value.size()) {
		const bool isQuoted = OptionListQuotes.find(value[begin]) != value.npos;
		if (isQuoted)
			++begin;
		const std::size_t end =
			std::min(value.find_first_of(isQuoted ? OptionListQuotes : OptionListSeparators, begin), value.size());
		if (end > begin)
			items.emplace_back(value.substr(begin, end - begin));
		// Behind a quoted item the search starts past the closing quote, which would otherwise
		// open another item.
		begin = value.find_first_not_of(OptionListSeparators, isQuoted ? end + 1 : end);
	}
}

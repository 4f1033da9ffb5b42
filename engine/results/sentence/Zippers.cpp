/*
 * Packs syntactic forms and grammemes by storing indexes into tables in place of identifiers. A
 * set of forms becomes a bit set of table entries, and the table comes after the sets; on loading
 * the sets therefore wait in pending, and SerializeTable has to follow the last
 * SerializeSyntForms. Grammemes are read as bit fields. Their table comes with the first Read, and
 * later calls build on what was seen before, so they must follow the order of the stream.
 */
#include "results/sentence/Zippers.h"

#include "dictionary/SemanticDictionary.h"
#include "results/sentence/DictionaryIdSerializer.h"

// --- Syntactic forms

void CSyntFormsZipper::SerializeSyntForms(CArchive& archive, CCompactIdSet& forms)
{
	// The table is not known yet, so the entries are kept with a pointer to their set, which has
	// to stay in place until SerializeTable fills it.
	if (archive.IsLoading())
		return SerializeBitSet(archive, pending.emplace_back(&forms, CDynamicBitSet()).second);
	CDynamicBitSet entries;
	for (const std::int32_t form : forms.Elements()) {
		const auto entry = std::ranges::find(table, form);
		// For a new form this is the size of the table, exactly the index it gets when it is
		// appended below.
		entries.Add(static_cast<int>(entry - table.begin()));
		if (entry == table.end())
			table.push_back(form);
	}
	SerializeBitSet(archive, entries);
}

void CSyntFormsZipper::SerializeTable(CArchive& archive, const CSemanticDictionary& dictionary, int version)
{
	if (archive.IsStoring()) {
		auto count = static_cast<std::int32_t>(table.size());
		SerializeCompactInt(archive, count);
		for (const std::int32_t form : table)
			archive.WriteValue(dictionary.GetSyntFormTarvikId(form));
		return;
	}
	loadTable(archive, dictionary, version);
	for (const auto& [forms, entries] : pending) {
		// An entry beyond the table means damaged data and must be caught before it is used as an
		// index.
		archive.Check(entries.FindLast() < std::ssize(table));
		for (const int entry : entries) {
			if (table[entry] != NoObjectId)
				forms->Add(table[entry]);
		}
	}
}

// An identifier that several forms share names none.
void CSyntFormsZipper::loadTable(CArchive& archive, const CSemanticDictionary& dictionary, int version)
{
	const bool isOld = version <= 66;
	std::int32_t count = 0;
	if (isOld)
		archive.SerializeInt32(count);
	else
		SerializeCompactInt(archive, count);
	CArray<std::int32_t> forms, unused;
	SerializeElements(archive, table, count, 4, [&](std::int32_t& entry) {
		const auto id = archive.ReadValue<std::int32_t>();
		dictionary.FindSyntFormsByTarvikId(id, forms);
		// An unusable entry keeps its place, or the indexes behind it would shift.
		entry = id != -1 && forms.size() == 1 ? forms[0] : NoObjectId;
		// The old format has a list of numbers behind each identifier. It is read just to get past
		// it.
		if (isOld)
			SerializeNumbers(archive, unused);
	});
}

// --- Grammemes

// The lowest bit of each byte comes first.
class CGrammemesZipper::CBitReader {
public:
	explicit CBitReader(CArchive& archive) : archive(archive) {}

	int Read(int width)
	{
		int value = 0;
		for (int bit = 0; bit < width; ++bit, byte >>= 1, --unreadCount) {
			if (unreadCount == 0) {
				byte = archive.ReadValue<std::uint8_t>();
				unreadCount = 8;
			}
			value |= (byte & 1) << bit;
		}
		return value;
	}
	// It begins with a byte of its own.
	int ReadCount()
	{
		// Drops the unread bits of the current byte, so the next Read fetches a new one as well.
		unreadCount = 0;
		return archive.ReadValue<std::uint16_t>();
	}

private:
	CArchive& archive;
	std::uint8_t byte = 0;
	int unreadCount = 0;
};

void CGrammemesZipper::readTable(CArchive& archive, CBitReader& bits)
{
	constexpr std::int32_t FirstTarvikId = 100'000'000;
	const int count = bits.ReadCount();
	// A category has at least one identifier, and 1 + 15 bits make two bytes.
	archive.CheckCount(count, 2);
	for (CCategory& category : table.emplace(count)) {
		for (bool isLast = false; !isLast;) {
			isLast = bits.Read(1) != 0;
			category.TarvikIds.push_back(FirstTarvikId + bits.Read(15));
		}
	}
}

// One that was seen, or the next of the table.
std::int32_t CGrammemesZipper::readTarvikId(CArchive& archive, CBitReader& bits, CCategory& category)
{
	const int choices = std::min(category.SeenCount + 1, static_cast<int>(category.TarvikIds.size()));
	// With nothing seen there is one choice and no bit is read. With two seen out of five there
	// are three choices, which take two bits.
	const int index = bits.Read(std::bit_width(static_cast<unsigned>(choices - 1)));
	archive.Check(index < std::ssize(category.TarvikIds));
	if (!category.Seen.Contains(index)) {
		category.Seen.Add(index);
		++category.SeenCount;
	}
	return category.TarvikIds[index];
}

void CGrammemesZipper::Read(CArchive& archive, const CSemanticDictionary& dictionary, CCompactGrammemeSet& grammemes)
{
	const auto add = [&](std::int32_t id) {
		// An identifier unknown to the dictionary is skipped, but it already counts as seen, which
		// keeps later indexes in step.
		if (TGrammeme grammeme; dictionary.FindGrammemeByTarvikId(id, grammeme))
			grammemes.Add(grammeme);
	};
	CBitReader bits(archive);
	if (!table)
		readTable(archive, bits);
	for (CCategory& category : *table) {
		if (bits.Read(1) != 0)
			add(readTarvikId(archive, bits, category));
	}

	// Categories with several values. A value that is repeated ends them.
	for (int count = bits.ReadCount(); count > 0; --count) {
		const int index = bits.Read(12);
		archive.Check(index < std::ssize(*table));
		CCategory& category = (*table)[index];
		// The values A, B, B add A and B. Identifiers start at 100000000, so the first one cannot
		// equal -1.
		for (std::int32_t last = -1, id; (id = readTarvikId(archive, bits, category)) != last; last = id)
			add(id);
	}
}

/*
 * Packs bit fields into records and lays the records out as the contiguous words of a dictionary
 * section. CRecord notes where its references stand; CImage::Place copies words and references
 * into shared arrays, where an object is known by the index in its label. LayOut then gives the
 * objects their positions, adds cells for targets out of reach, asks for the late contents and
 * finally writes the words with their references filled in. A label only has meaning in the image
 * that made it.
 */
#include "dictionary_writer/Image.h"

namespace DictionaryWriter {

namespace {

constexpr std::uint32_t BlockWords = DictionaryBlockSize / 4;

} // namespace

// Fields fill a word from its lowest bit: after Flag(true) and Flag(false), Bits(10, 5) adds 5 <<
// 2 and the word holds 21. A word is only added when a field begins in it, so words.size() equals
// word whenever shift is 0, which Append relies on.
CRecord& CRecord::Bits(int width, std::uint32_t value)
{
	Verify(shift + width <= 32, "a field crosses a word of its record");
	Verify(width == 32 || value >> width == 0, "a value does not fit its field");
	if (word >= words.size())
		words.resize(word + 1);
	words[word] |= value << shift;
	shift += width;
	if (shift == 32) {
		shift = 0;
		++word;
	}
	return *this;
}

CRecord& CRecord::SignedBits(int width, std::int32_t value)
{
	const std::int32_t limit = 1 << (width - 1);
	Verify(value >= -limit && value < limit, "a value does not fit its field");
	// The mask cuts off the sign bits above the field, which Bits would refuse: -3 in 16 bits
	// becomes 0xFFFD.
	return Bits(width, static_cast<std::uint32_t>(value) & ((2u << (width - 1)) - 1));
}

CRecord& CRecord::Text(std::u16string_view text)
{
	words.reserve(word + text.size() / 2 + 1);
	for (const char16_t character : text)
		Bits(16, character);
	return Bits(16, 0);
}

CRecord& CRecord::BeginEntry()
{
	Verify(shift == 0, "an entry begins inside a word");
	entry = word;
	return *this;
}

CRecord& CRecord::Append(const CRecord& other)
{
	BeginEntry();
	words.insert(words.end(), other.words.begin(), other.words.end());
	for (CReferenceField reference : other.references) {
		reference.Word += word;
		reference.Entry += word;
		references.push_back(reference);
	}
	for (const auto& [label, markedWord] : other.marks)
		marks.emplace_back(label, markedWord + word);
	// Until here word was the start of the appended part, by which its references and marks were
	// moved. If the other record ended inside a word, the rest of that word stays zero.
	word = static_cast<std::uint32_t>(words.size());
	return *this;
}

CRecord& CRecord::refer(CLabel target, TReferenceKind kind, int width, std::int32_t none)
{
	if (!target)
		return Bits(width, static_cast<std::uint32_t>(none));
	// The place must be noted before Bits moves on. The field stays zero, since write() ORs the
	// value into it.
	references.push_back(
		{target.index, word, entry, static_cast<std::uint8_t>(shift), static_cast<std::uint8_t>(width), kind});
	return Bits(width, 0);
}

CLabel CImage::Reserve()
{
	objects.emplace_back();
	return CLabel(static_cast<std::uint32_t>(objects.size() - 1));
}

void CImage::Place(CLabel label, const CRecord& content)
{
	CObject& object = objects[label.index];
	Verify(object.ContentSize == 0, "an object has its content already");
	Verify(!content.words.empty(), "an object without content");
	object.Content = static_cast<std::uint32_t>(contents.size());
	object.ContentSize = static_cast<std::uint32_t>(content.words.size());
	object.FirstReference = static_cast<std::uint32_t>(references.size());
	object.ReferenceCount = static_cast<std::uint32_t>(content.references.size());
	contents.insert(contents.end(), content.words.begin(), content.words.end());
	references.insert(references.end(), content.references.begin(), content.references.end());
	// What the narrowest fields refer to must lie nearest.
	if (object.ReferenceCount > 1)
		std::ranges::stable_sort(referencesOf(object), {}, &CRecord::CReferenceField::Width);
	for (const CRecord::CReferenceField& reference : referencesOf(object)) {
		// The references are sorted by width, so the first 32-bit field ends the narrow ones.
		// place() relies on this, too.
		if (reference.Width == 32)
			break;
		objects[reference.Target].IsCompanion = true;
	}
	for (const auto& [part, word] : content.marks)
		parts.push_back({part.index, label.index, word});
	order.push_back(label.index);
}

CLabel CImage::AddLate(TLateContent content)
{
	const CLabel label = Reserve();
	lateObjects.push_back({label, std::move(content)});
	return label;
}

CLabel CImage::AddForeign(TObjectId id)
{
	const CLabel label = Reserve();
	objects[label.index].ForeignId = id;
	return label;
}

std::vector<std::byte> CImage::LayOut()
{
	std::ranges::stable_partition(order, [this](std::uint32_t index) { return !objects[index].IsSeldomRead; });
	placeAll();
	// Late contents may ask for the identifiers of marked parts, which get their positions only
	// here.
	placeParts();
	for (const CLateObject& late : lateObjects) {
		Place(late.Label, late.Content(*this));
		CObject& object = objects[late.Label.index];
		// The position comes first because reaches() measures from it. Cells lie behind the
		// content and move nothing that is already placed, so the second pass finds nothing to
		// add.
		object.Position = size;
		while (addCells(object)) {
		}
		size += object.ContentSize + object.CellCount;
	}
	placeParts();
	Verify(size <= INT32_MAX / 4, "a dictionary file holds less than 2 GiB of mapped data");

	std::vector<std::byte> section(std::size_t{size} * 4);
	for (const std::uint32_t index : order)
		write(objects[index], reinterpret_cast<std::uint32_t*>(section.data()));
	return section;
}

// Whether a reference reaches its target shows when both have their places, and a cell moves everything behind it. So
// all objects are placed again until no further reference needs a cell. Cells are never taken back: this ends.
void CImage::placeAll()
{
	bool isSettled = false;
	while (!isSettled) {
		size = headerWords;
		for (const std::uint32_t index : order)
			objects[index].Position = NoPosition;
		// Companions wait for the first record that reaches them, so that place() can put them
		// behind it.
		for (const std::uint32_t index : order) {
			if (!objects[index].IsCompanion)
				place(objects[index]);
		}
		for (const std::uint32_t index : order)
			place(objects[index]); // those that are only referred to by cells now
		isSettled = true;
		for (const std::uint32_t index : order) {
			if (addCells(objects[index]))
				isSettled = false;
		}
	}
}

// Places an object with its cells, then, depth first, the targets of its narrow fields that need
// no cell. An object that already has its place, through an earlier holder or a cycle, stays
// there. One without content, such as a foreign or a late object, gets none here.
void CImage::place(CObject& object)
{
	if (object.Position != NoPosition || object.ContentSize == 0)
		return;
	object.Position = size;
	size += object.ContentSize + object.CellCount;
	for (const CRecord::CReferenceField& reference : referencesOf(object)) {
		if (reference.Width == 32)
			break;
		if (!reference.NeedsCell)
			place(objects[reference.Target]);
	}
}

bool CImage::addCells(CObject& object)
{
	const std::uint32_t countBefore = object.CellCount;
	for (CRecord::CReferenceField& reference : referencesOf(object)) {
		if (!reference.NeedsCell && !reaches(object, reference)) {
			reference.NeedsCell = true;
			++object.CellCount;
		}
	}
	return object.CellCount != countBefore;
}

bool CImage::reaches(const CObject& holder, const CRecord::CReferenceField& reference) const
{
	if (reference.Kind == CRecord::TReferenceKind::Id)
		return true;
	const CObject& target = objects[reference.Target];
	if (target.ForeignId != NoObjectId)
		return false;
	// From the first entry of a record to the record itself the distance is 0, which would read as
	// none, so this goes through a cell.
	if (reference.Width == 32)
		return &target != &holder || reference.Entry != 0;
	// A reference is twice the distance in words, and a narrow one must be positive, so it only
	// leads forward. Ten bits hold up to 1023: the target may lie at most 511 words behind the
	// origin.
	const std::int64_t value = 2 * (target.Position - origin(holder, reference));
	return target.Position != NoPosition && value > 0 && value >> reference.Width == 0;
}

// The word from which a reference counts.
std::int64_t CImage::origin(const CObject& holder, const CRecord::CReferenceField& reference) const
{
	switch (reference.Kind) {
	case CRecord::TReferenceKind::FromHeader:
		return 0;
	case CRecord::TReferenceKind::FromObject:
		return reference.Base != 0 ? objects[reference.Base].Position : holder.Position;
	default:
		return std::int64_t{holder.Position} + reference.Entry;
	}
}

void CImage::placeParts()
{
	for (const CPart& part : parts) {
		if (objects[part.Whole].Position != NoPosition)
			objects[part.Part].Position = objects[part.Whole].Position + part.Word;
	}
}

void CImage::write(const CObject& object, std::uint32_t* section)
{
	std::uint32_t* const record = section + object.Position;
	std::copy_n(contents.begin() + object.Content, object.ContentSize, record);
	std::uint32_t cell = object.ContentSize;
	for (const CRecord::CReferenceField& reference : referencesOf(object)) {
		std::int64_t value = 0;
		if (reference.Kind == CRecord::TReferenceKind::Id) {
			value = static_cast<std::uint32_t>(GetId(CLabel(reference.Target)));
		} else if (reference.NeedsCell) {
			record[cell] = static_cast<std::uint32_t>(GetId(CLabel(reference.Target)));
			// The low bit tells a cell from a direct reference: counted from word 100, a target at
			// word 110 gives 20 and a cell at word 110 gives 21.
			value = 2 * (object.Position + cell - origin(object, reference)) + 1;
			++cell;
		} else {
			Verify(objects[reference.Target].Position != NoPosition, "an object was announced but never described");
			value = 2 * (objects[reference.Target].Position - origin(object, reference));
		}
		Verify(reference.Width == 32 || value >> reference.Width == 0, "a record is too long for its references");
		record[reference.Word] |= static_cast<std::uint32_t>(value) << reference.Shift;
	}
}

TObjectId CImage::GetId(CLabel label) const
{
	const CObject& object = objects[label.index];
	if (object.ForeignId != NoObjectId)
		return object.ForeignId;
	Verify(object.Position != NoPosition, "an object was announced but never described");
	const std::uint32_t block = firstBlock + object.Position / BlockWords;
	return static_cast<TObjectId>(block << 30 | object.Position % BlockWords);
}

std::int32_t CImage::GetHeaderReference(CLabel label) const
{
	const CObject& object = objects[label.index];
	Verify(object.Position != NoPosition, "an object was announced but never described");
	return static_cast<std::int32_t>(2 * object.Position);
}

int CImage::GetBlockCount() const { return static_cast<int>((size + BlockWords - 1) / BlockWords); }

std::span<CRecord::CReferenceField> CImage::referencesOf(const CObject& object)
{
	return {references.data() + object.FirstReference, object.ReferenceCount};
}

} // namespace DictionaryWriter

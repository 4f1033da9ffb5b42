#pragma once

#include "base/Base.h"
#include "dictionary/file/Reference.h"

#include <functional>

namespace DictionaryWriter {

// Names an object of an image, also before its content is known. A default label names nothing.
class CLabel {
public:
	CLabel() = default;

	explicit operator bool() const { return index != 0; }
	bool operator==(const CLabel&) const = default;

private:
	friend class CImage;
	friend class CRecord;
	explicit CLabel(std::uint32_t index) : index(index) {}

	std::uint32_t index = 0;
};

// One object: its fields in their order, each beginning at the bit where the one before it ended. A field that refers
// to another object takes its label; the image fills it in when everything has its place.
class CRecord {
public:
	CRecord& Int32(std::int32_t value) { return Bits(32, static_cast<std::uint32_t>(value)); }
	CRecord& Int16(std::int32_t value)
	{
		return value < 0 ? SignedBits(16, value) : Bits(16, static_cast<std::uint32_t>(value));
	}
	CRecord& Flag(bool value) { return Bits(1, value); }
	CRecord& Bits(int width, std::uint32_t value);
	CRecord& SignedBits(int width, std::int32_t value);
	CRecord& Text(std::u16string_view text); // with its end

	// An object identifier, -1 for none.
	CRecord& Id(CLabel target) { return refer(target, TReferenceKind::Id, 32, NoObjectId); }
	// A reference counted from the record or its current entry, 0 for none.
	CRecord& Reference(CLabel target, int width = 32) { return refer(target, TReferenceKind::FromEntry, width, 0); }
	// The same, counted from the header of the file.
	CRecord& HeaderReference(CLabel target) { return refer(target, TReferenceKind::FromHeader, 32, 0); }
	// The same, counted from any other object; from the start of this record if there is none.
	CRecord& ReferenceFrom(CLabel base, CLabel target)
	{
		refer(target, TReferenceKind::FromObject, 32, 0);
		if (target)
			references.back().Base = base.index;
		return *this;
	}

	// The next field begins an object of its own, which has a reserved label.
	CRecord& Mark(CLabel label)
	{
		Verify(shift == 0, "an object begins inside a word");
		marks.emplace_back(label, word);
		return *this;
	}

	// An entry whose references count from its own start begins here.
	CRecord& BeginEntry();

	// The fields of another record follow, and its references count from there.
	CRecord& Append(const CRecord& other);

	std::size_t WordCount() const { return words.size(); }

private:
	friend class CImage;
	enum class TReferenceKind : std::uint8_t { Id, FromEntry, FromHeader, FromObject };
	struct CReferenceField {
		std::uint32_t Target;
		std::uint32_t Word;  // of the record
		std::uint32_t Entry; // the word from which the reference counts
		std::uint8_t Shift;
		std::uint8_t Width;
		TReferenceKind Kind;
		bool NeedsCell = false; // the target is out of reach
		std::uint32_t Base = 0; // the object that a reference from an object counts from
	};

	std::vector<std::uint32_t> words;
	std::vector<CReferenceField> references;
	std::vector<std::pair<CLabel, std::uint32_t>> marks; // each with its word
	std::uint32_t entry = 0;
	std::uint32_t word = 0; // where the next field begins
	int shift = 0;

	CRecord& refer(CLabel target, TReferenceKind kind, int width, std::int32_t none);
};

// The memory section of a dictionary file. Objects lie in the order in which their content came, but what a narrow
// field refers to follows the first record that does. A target that stays out of reach is named by its identifier in a
// cell behind the record, and the reference leads to that cell.
class CImage {
public:
	// The blocks of a user dictionary come behind those of its main dictionary.
	explicit CImage(int headerSize, int firstBlock = 0)
		: objects(1), headerWords(headerSize / 4), firstBlock(firstBlock)
	{
	}

	CLabel Reserve();
	void Place(CLabel label, const CRecord& content);
	CLabel Add(const CRecord& content)
	{
		const CLabel label = Reserve();
		Place(label, content);
		return label;
	}
	CLabel AddText(std::u16string_view text) { return Add(CRecord().Text(text)); }
	// Lies behind everything that analysis reads, so that this stays close together.
	CLabel AddSeldomRead(const CRecord& content)
	{
		const CLabel label = Add(content);
		objects[label.index].IsSeldomRead = true;
		return label;
	}

	// For tables that are sorted or hashed by object identifiers: their content is asked for when all other objects
	// have their places, and lies behind them.
	using TLateContent = std::function<CRecord(const CImage&)>;
	CLabel AddLate(TLateContent content);

	// An object of the main dictionary, for a user dictionary's image.
	CLabel AddForeign(TObjectId id);

	// Gives every object its place and answers the bytes of the section, which begin with room for the header.
	std::vector<std::byte> LayOut();
	// These are known once the object has its place.
	TObjectId GetId(CLabel label) const;
	std::int32_t GetHeaderReference(CLabel label) const;

	int GetBlockCount() const;

private:
	static constexpr std::uint32_t NoPosition = 0xFFFF'FFFF;
	struct CObject {
		std::uint32_t Content = 0; // its first word
		std::uint32_t ContentSize = 0;
		std::uint32_t FirstReference = 0;
		std::uint32_t ReferenceCount = 0;
		std::uint32_t CellCount = 0;
		std::uint32_t Position = NoPosition; // in words
		TObjectId ForeignId = NoObjectId;
		bool IsCompanion = false; // a narrow field refers to it
		bool IsSeldomRead = false;
	};
	struct CLateObject {
		CLabel Label;
		TLateContent Content;
	};
	// An object inside another one.
	struct CPart {
		std::uint32_t Part;
		std::uint32_t Whole;
		std::uint32_t Word;
	};

	std::vector<CObject> objects; // by label
	std::vector<std::uint32_t> order;
	std::vector<CLateObject> lateObjects;
	std::vector<CPart> parts;
	std::vector<std::uint32_t> contents;
	std::vector<CRecord::CReferenceField> references;
	std::uint32_t size = 0; // in words
	const std::uint32_t headerWords;
	const int firstBlock;

	std::span<CRecord::CReferenceField> referencesOf(const CObject& object);
	void placeAll();
	void place(CObject& object);
	bool addCells(CObject& object);
	bool reaches(const CObject& holder, const CRecord::CReferenceField& reference) const;
	std::int64_t origin(const CObject& holder, const CRecord::CReferenceField& reference) const;
	void placeParts();
	void write(const CObject& object, std::uint32_t* section);
};

} // namespace DictionaryWriter

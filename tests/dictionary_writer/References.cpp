#include "MappedImage.h"

using namespace DictionaryWriter;

namespace {

// A record of one field that refers to a text, and what else its words hold.
struct CReferringRecord {
	CLabel Label;
	int Width;
	std::u16string Text;
};

std::u16string_view ReadText(const CMappedImage& mapped, const CReferringRecord& record)
{
	const auto& word = mapped.Get<std::uint32_t>(record.Label);
	const std::uint32_t mask = record.Width == 32 ? ~0u : (1u << record.Width) - 1;
	EXPECT_EQ(word & ~mask, ~mask) << "the bits beside the field are untouched";
	return ZeroTerminatedText(ResolveReference<char16_t>(&word, static_cast<std::int32_t>(word & mask)));
}

CRecord Referring(CLabel target, int width)
{
	CRecord record;
	record.Reference(target, width);
	return width == 32 ? record : record.Bits(32 - width, (1u << (32 - width)) - 1);
}

TEST(References, LeadToTheirTargetsInAndOutOfReach)
{
	CImage image(16);
	const CLabel sharedText = image.AddText(u"shared");
	std::vector<CReferringRecord> records;
	for (const int width : {7, 10, 11, 14, 16, 21, 32}) {
		// The text of its own follows the record at once. The shared one lies behind the first record that refers to
		// it, so before all others, where a narrow field can't reach. The long one fills what a narrow field reaches.
		const std::u16string own(static_cast<std::size_t>(width), u'a');
		const std::u16string tooLong(width < 21 ? 1u << width : 100, u'b');
		records.push_back({image.Add(Referring(image.AddText(own), width)), width, own});
		records.push_back({image.Add(Referring(sharedText, width)), width, u"shared"});
		records.push_back({image.Add(Referring(image.AddText(tooLong), width)), width, tooLong});
	}

	const CMappedImage mapped(image);
	for (const CReferringRecord& record : records)
		EXPECT_EQ(ReadText(mapped, record), record.Text) << record.Width;
}

TEST(References, OfOneRecordAndOfItsEntries)
{
	CImage image(16);
	const std::u16string wide(1000, u'w');
	// Two texts do not fit behind the record together: the wider field has to do without its neighbour.
	const CLabel crowded =
		image.Add(CRecord().Reference(image.AddText(wide), 11).Reference(image.AddText(u"near"), 7).Bits(14, 0));
	// References of entries count from the entry, and may lead back to the start of the record or to nothing.
	const CLabel list = image.Reserve();
	CRecord entries;
	entries.Int32(2).BeginEntry().Int16(1).Reference(image.AddText(u"first"), 16);
	entries.BeginEntry().Int16(2).Reference(image.AddText(u"second"), 16);
	entries.BeginEntry().Reference(list).Reference({}).Id({});
	image.Place(list, entries);

	const CMappedImage mapped(image);
	const auto& fields = mapped.Get<std::uint32_t>(crowded);
	EXPECT_EQ(ZeroTerminatedText(ResolveReference<char16_t>(&fields, fields & 0x7FF)), wide);
	EXPECT_EQ(ZeroTerminatedText(ResolveReference<char16_t>(&fields, fields >> 11 & 0x7F)), u"near");

	const auto* words = &mapped.Get<std::int32_t>(list);
	EXPECT_EQ(ZeroTerminatedText(ResolveReference<char16_t>(words + 1, words[1] >> 16)), u"first");
	EXPECT_EQ(ZeroTerminatedText(ResolveReference<char16_t>(words + 2, words[2] >> 16)), u"second");
	EXPECT_EQ(ResolveReference<std::int32_t>(words + 3, words[3]), words);
	EXPECT_EQ(words[4], 0);
	EXPECT_EQ(words[5], NoObjectId);
}

TEST(References, ToWhatWasNeverDescribedAreRefused)
{
	CImage image(16);
	image.Add(CRecord().Id(image.Reserve()));
	EXPECT_THROW(image.LayOut(), CInternalException);
	EXPECT_THROW(CRecord().Bits(7, 128), CInternalException);
	EXPECT_THROW(CRecord().Int16(1).Int32(1), CInternalException);
}

} // namespace

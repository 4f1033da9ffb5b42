/*
 * Compares SHA-1, MD5 and CRC-32 results with known values, feeding the texts in pieces of various
 * sizes, since the division into updates must not change a digest.
 */
#include "base/Digests.h"

namespace {

template <class TDigest>
std::string HexDigestOf(std::string_view text, std::size_t step = 1000)
{
	TDigest digest;
	for (std::size_t i = 0; i < text.size(); i += step)
		digest.Update(text.data() + i, std::min(step, text.size() - i));
	std::string hex;
	for (const std::uint8_t byte : digest.GetDigest()) {
		for (const int half : {byte >> 4, byte & 15})
			hex += "0123456789abcdef"[half];
	}
	return hex;
}

TEST(Digests, AreThePublishedOnes)
{
	EXPECT_EQ(HexDigestOf<CSha1>(""), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
	EXPECT_EQ(HexDigestOf<CSha1>("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
	const std::string million(1'000'000, 'a');
	// 777 is 12 * 64 + 9, so the pieces keep shifting against the 64-byte blocks of SHA-1.
	EXPECT_EQ(HexDigestOf<CSha1>(million, 777), "34aa973cd4c4daa4f61eeb2bdbad27316534016f");
	EXPECT_EQ(HexDigestOf<CMd5>(""), "d41d8cd98f00b204e9800998ecf8427e");
	EXPECT_EQ(HexDigestOf<CMd5>("message digest", 3), "f96b697d7cb7938d525a2f31aaf161d0");
	EXPECT_EQ(HexDigestOf<CMd5>(million, 64), "7707d6ae4e027c70eea2a935c2296f21");

	// Each update takes four characters with the first in the lowest byte: '1' is 0x31.
	CCrc32 crc;
	crc.Update(0x3433'3231); // "1234"
	crc.Update(0x3837'3635); // "5678"
	EXPECT_EQ(crc.GetDigest(), 0x9AE0DAAF);
}

} // namespace

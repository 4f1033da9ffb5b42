/*
 * Computes SHA-1, MD5 and CRC-32 digests piece by piece. The first two share the buffering of
 * CBlockDigest, which hands full blocks of 64 bytes to processBlock; their GetDigest ends the
 * message on a copy, so the original can go on. CCrc32 keeps only its state and takes four bytes
 * at a time through tables made at compile time.
 */
#include "base/Digests.h"
#include "base/Base.h"

#include <bit>
#include <cmath>

namespace Brindle {

// MD5 copies words to and from bytes as they lie in memory, and SHA-1 swaps them; both are right
// only in this byte order.
static_assert(std::endian::native == std::endian::little);

void CBlockDigest::Update(const void* data, std::size_t size)
{
	const auto* bytes = static_cast<const std::byte*>(data);
	const std::size_t buffered = length % BlockSize;
	length += size;
	// A started block is filled up first: with 60 bytes waiting and 10 given, 4 complete it and 6
	// wait for the next call. Further whole blocks are processed straight from the caller's
	// memory.
	if (buffered != 0) {
		const std::size_t taken = std::min(size, BlockSize - buffered);
		std::copy_n(bytes, taken, buffer.begin() + buffered);
		if (buffered + taken < BlockSize)
			return;
		processBlock(buffer.data());
		bytes += taken;
		size -= taken;
	}
	for (; size >= BlockSize; bytes += BlockSize, size -= BlockSize)
		processBlock(bytes);
	std::copy_n(bytes, size, buffer.begin());
}

void CBlockDigest::finish(std::endian lengthOrder)
{
	// Taken before the padding, which Update counts into the length too.
	const std::uint64_t bitLength = length * 8;
	const std::uint64_t stored = lengthOrder == std::endian::native ? bitLength : __builtin_bswap64(bitLength);
	static constexpr std::byte Padding[BlockSize] = {std::byte{0x80}};
	// The padding is 1 to 64 bytes, so that the 8 bytes of the length end a block exactly: a
	// message of 55 bytes gets 1, one of 56 gets 64 and thus a second block.
	const std::size_t rest = (length + sizeof(stored)) % BlockSize;
	Update(Padding, BlockSize - rest);
	Update(&stored, sizeof(stored));
}

CSha1::CDigest CSha1::GetDigest() const
{
	CSha1 finished = *this;
	finished.finish(std::endian::big);
	CDigest digest;
	for (std::size_t i = 0; i < digest.size(); ++i)
		digest[i] = static_cast<std::uint8_t>(finished.state[i / 4] >> (24 - i % 4 * 8));
	return digest;
}

void CSha1::processBlock(const std::byte* block)
{
	std::uint32_t words[80];
	std::memcpy(words, block, BlockSize);
	for (int i = 0; i < 16; ++i)
		words[i] = __builtin_bswap32(words[i]);
	for (int i = 16; i < 80; ++i)
		words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);

	auto [a, b, c, d, e] = state;
	// The lambdas see a to e by reference, so mix works on the current values in each step, while
	// the old state is kept to be added at the end.
	const auto rounds = [&](int first, std::uint32_t constant, auto mix) {
		for (int i = first; i < first + 20; ++i) {
			const std::uint32_t next = std::rotl(a, 5) + mix() + e + constant + words[i];
			e = d;
			d = c;
			c = std::rotl(b, 30);
			b = a;
			a = next;
		}
	};
	const auto parity = [&] { return b ^ c ^ d; };
	rounds(0, 0x5A827999, [&] { return (b & c) | (~b & d); });
	rounds(20, 0x6ED9EBA1, parity);
	rounds(40, 0x8F1BBCDC, [&] { return (b & c) | (b & d) | (c & d); });
	rounds(60, 0xCA62C1D6, parity);
	state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d, state[4] + e};
}

CMd5::CDigest CMd5::GetDigest() const
{
	CMd5 finished = *this;
	finished.finish(std::endian::little);
	return std::bit_cast<CDigest>(finished.state);
}

void CMd5::processBlock(const std::byte* block)
{
	static constexpr int Shifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
	static const std::array<std::uint32_t, 64> Constants = [] {
		std::array<std::uint32_t, 64> constants;
		for (int i = 0; i < 64; ++i)
			constants[i] = static_cast<std::uint32_t>(std::floor(std::abs(std::sin(i + 1.0)) * 4294967296.0));
		return constants;
	}();

	std::uint32_t words[16];
	std::memcpy(words, block, BlockSize);
	auto [a, b, c, d] = state;
	const auto rounds = [&](int round, int step, int start, auto mix) {
		for (int i = 0; i < 16; ++i) {
			// Each round takes all 16 words in an order of its own: step 5 from 1 gives 1, 6, 11,
			// 0, 5 and so on.
			const std::uint32_t sum = a + mix() + Constants[round * 16 + i] + words[(start + step * i) % 16];
			a = d;
			d = c;
			c = b;
			b += std::rotl(sum, Shifts[round][i % 4]);
		}
	};
	rounds(0, 1, 0, [&] { return (b & c) | (~b & d); });
	rounds(1, 5, 1, [&] { return (b & d) | (c & ~d); });
	rounds(2, 3, 5, [&] { return b ^ c ^ d; });
	rounds(3, 7, 0, [&] { return c ^ (b | ~d); });
	state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

// Table k says what a byte does to the state when k more bytes follow it.
static constexpr auto crcTables = [] {
	std::array<std::array<std::uint32_t, 256>, 4> tables = {};
	for (std::uint32_t byte = 0; byte < 256; ++byte) {
		std::uint32_t state = byte;
		for (int bit = 0; bit < 8; ++bit)
			state = (state & 1) != 0 ? state >> 1 ^ 0xEDB8'8320 : state >> 1;
		tables[0][byte] = state;
	}
	for (int k = 1; k < 4; ++k) {
		for (int byte = 0; byte < 256; ++byte) {
			const std::uint32_t state = tables[k - 1][byte];
			// Moves the entry of the table before on by one zero byte.
			tables[k][byte] = state >> 8 ^ tables[0][state & 0xFF];
		}
	}
	return tables;
}();

void CCrc32::Update(std::uint32_t number)
{
	// The lowest byte comes first and has three more behind it, hence table 3 for it and table 0
	// for the highest.
	state ^= number;
	state = crcTables[3][state & 0xFF] ^ crcTables[2][state >> 8 & 0xFF] ^ crcTables[1][state >> 16 & 0xFF] ^
	        crcTables[0][state >> 24];
}

} // namespace Brindle

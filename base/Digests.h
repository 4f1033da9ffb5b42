#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>

namespace Brindle {

// What SHA-1 and MD5 share: data goes through a buffer of 64 bytes, and its length in bits ends the last one.
class CBlockDigest {
public:
	void Update(const void* data, std::size_t size);

protected:
	static constexpr std::size_t BlockSize = 64;

	~CBlockDigest() = default;
	virtual void processBlock(const std::byte* block) = 0;
	// Ends the message; the length is written with its lowest byte first or last.
	void finish(std::endian lengthOrder);

private:
	std::uint64_t length = 0;
	std::array<std::byte, BlockSize> buffer;
};

// FIPS 180-1.
class CSha1 final : public CBlockDigest {
public:
	using CDigest = std::array<std::uint8_t, 20>;

	// Of everything up to now; more may follow.
	CDigest GetDigest() const;

private:
	std::array<std::uint32_t, 5> state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};

	void processBlock(const std::byte* block) override;
};

// RFC 1321.
class CMd5 final : public CBlockDigest {
public:
	using CDigest = std::array<std::uint8_t, 16>;

	// Of everything up to now; more may follow.
	CDigest GetDigest() const;

private:
	std::array<std::uint32_t, 4> state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};

	void processBlock(const std::byte* block) override;
};

// The CRC-32 of IEEE 802.3 over numbers, each fed as its bytes from the lowest on.
class CCrc32 {
public:
	void Update(std::uint32_t number);
	std::uint32_t GetDigest() const { return ~state; }

private:
	std::uint32_t state = 0xFFFF'FFFF;
};

} // namespace Brindle

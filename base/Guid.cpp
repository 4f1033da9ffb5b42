#include "base/Guid.h"

#include <bit>
#include <random>

namespace Brindle {

CGuid CreateGuid()
{
	static thread_local std::random_device random; // opening one costs more than its numbers
	auto guid = std::bit_cast<CGuid>(std::array{random(), random(), random(), random()});
	// These bits say that it is a random one.
	guid[6] = (guid[6] & 0x0F) | 0x40;
	guid[8] = (guid[8] & 0x3F) | 0x80;
	return guid;
}

CUnicodeString CreateGuidText()
{
	static constexpr char16_t digits[] = u"0123456789ABCDEF";
	const CGuid guid = CreateGuid();
	CUnicodeString text = u"{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";
	std::size_t place = 0;
	for (const std::uint8_t byte : guid) {
		place = text.find(u'x', place);
		text[place] = digits[byte / 16];
		text[place + 1] = digits[byte % 16];
	}
	return text;
}

} // namespace Brindle

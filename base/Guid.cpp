#include "base/Guid.h"

#include <random>

namespace Brindle {

CUnicodeString CreateGuidText()
{
	static constexpr char16_t digits[] = u"0123456789ABCDEF";
	std::random_device random;
	CUnicodeString guid = u"{xxxxxxxx-xxxx-4xxx-vxxx-xxxxxxxxxxxx}";
	for (char16_t& character : guid) {
		if (character == u'x')
			character = digits[random() % 16];
		else if (character == u'v')
			character = digits[8 + random() % 4];
	}
	return guid;
}

} // namespace Brindle

#pragma once

#include "foundation/XmlLog.h"

#include <algorithm>
#include <ranges>

// A generic node of the debug log with the size of a list and what write(element) makes of each element. Nothing for an
// empty list.
template <class TElements, class TWrite>
void WriteGenericList(CXmlLog& log, std::u16string_view title, const TElements& elements, TWrite write)
{
	const auto count = std::ranges::distance(elements);
	if (count == 0)
		return;
	log.OpenGenericNode(title);
	log.AddIntAttribute(u"Size", static_cast<std::int32_t>(count));
	std::ranges::for_each(elements, write);
	log.CloseNode();
}

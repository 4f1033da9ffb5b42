#pragma once

#include <cstdint>

// The object that a host means by a number; none if the dictionary has no such object.
template <class TObjects>
auto FindNumberedObject(const TObjects& objects, std::int32_t number) -> decltype(objects[number])
{
	return number >= 0 && number < objects.Count() ? objects[number] : nullptr;
}

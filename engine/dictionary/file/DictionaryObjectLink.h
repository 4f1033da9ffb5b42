#pragma once

#include "dictionary/file/Reference.h"

// Names a dictionary object to the tools that show debug logs.
struct CDictionaryObjectLink {
	std::uint16_t Language = 0;
	TObjectId ObjectId = NoObjectId;
	std::int32_t ObjectType = 0;

	CUnicodeString ToString() const;
};

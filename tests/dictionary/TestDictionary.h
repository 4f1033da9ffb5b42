/*
 * Helpers for tests that need a dictionary on disk: a temporary file whose header can be altered,
 * and a dictionary written to such a file and opened from it.
 */
#pragma once

#include "base/TemporaryFile.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary_writer/Dictionary.h"

class CTestFile : public CTemporaryFile {
public:
	operator std::u16string_view() const { return Name(); }

	// Overwrites a member of the file's header.
	template <class THeader, class TMember>
	void Patch(TMember THeader::*member, const std::type_identity_t<TMember>& value) const
	{
		// A default header serves only to measure the member's offset. The value's type comes from
		// the member alone, so a literal is converted and the right number of bytes is written.
		const THeader header;
		const auto offset = reinterpret_cast<const char*>(&(header.*member)) - reinterpret_cast<const char*>(&header);
		CFile file(Name(), TFileMode::ReadWrite);
		file.Seek(CSectionTable::Size + offset, TSeekFrom::Begin);
		file.Write(&value, sizeof(value));
		file.Close();
	}
};

// Writes a description and opens it.
class COpenedDictionary : public CSemanticDictionary {
public:
	// The comma operator makes Write finish before the base class opens the file. The default file
	// lasts only until the end of the full expression that creates the dictionary.
	explicit COpenedDictionary(DictionaryWriter::CDictionary& description, const CTestFile& file = CTestFile())
		: CSemanticDictionary((description.Write(file), file))
	{
	}
};

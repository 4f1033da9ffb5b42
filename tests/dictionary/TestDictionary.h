#pragma once

#include "base/Path.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary_writer/Dictionary.h"

// A name in the folder of temporary files, free again when the object goes.
class CTestFile {
public:
	CTestFile() : path(TempFile::New(u"dictionary", u".lxq64")) {}
	~CTestFile() { TempFile::Delete(path); }
	CTestFile(const CTestFile&) = delete;
	CTestFile& operator=(const CTestFile&) = delete;

	operator std::u16string_view() const { return path; }

	// Overwrites a member of the file's header.
	template <class THeader, class TMember>
	void Patch(TMember THeader::*member, const std::type_identity_t<TMember>& value) const
	{
		const THeader header;
		const auto offset = reinterpret_cast<const char*>(&(header.*member)) - reinterpret_cast<const char*>(&header);
		CFile file(path, TFileMode::ReadWrite);
		file.Seek(CSectionTable::Size + offset, TSeekFrom::Begin);
		file.Write(&value, sizeof(value));
		file.Close();
	}

private:
	const CUnicodeString path;
};

// Writes a description and opens it.
class COpenedDictionary : public CSemanticDictionary {
public:
	explicit COpenedDictionary(DictionaryWriter::CDictionary& description, const CTestFile& file = CTestFile())
		: CSemanticDictionary((description.Write(file), file))
	{
	}
};

#pragma once

#include "base/Path.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary_writer/Dictionary.h"

// A described dictionary, written to a file and opened as the engine opens it.
class CCompiledDictionary {
public:
	explicit CCompiledDictionary(DictionaryWriter::CDictionary& description)
		: description(description), path(TempFile::New(u"dictionary", u".bin"))
	{
		description.Write(path);
		dictionary.emplace(path);
	}
	~CCompiledDictionary() { TempFile::Delete(path); }
	CCompiledDictionary(const CCompiledDictionary&) = delete;
	CCompiledDictionary& operator=(const CCompiledDictionary&) = delete;

	const CSemanticDictionary& operator*() const { return *dictionary; }
	const CSemanticDictionary* operator->() const { return &*dictionary; }

	// What was described under a label; none for no label.
	template <class T>
	const T* Get(DictionaryWriter::CLabel label) const
	{
		return label ? ResolveObjectId<T>(&dictionary->Header(), description.Image.GetId(label)) : nullptr;
	}

private:
	const DictionaryWriter::CDictionary& description;
	const CUnicodeString path;
	std::optional<CSemanticDictionary> dictionary;
};

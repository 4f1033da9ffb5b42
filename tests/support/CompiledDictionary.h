#pragma once

#include "base/TemporaryFile.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary_writer/Dictionary.h"

// A described dictionary, written to a file and opened as the engine opens it.
class CCompiledDictionary {
public:
	explicit CCompiledDictionary(DictionaryWriter::CDictionary& description)
		: description(description)
	{
		description.Write(file.Name());
		dictionary.emplace(file.Name());
	}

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
	const CTemporaryFile file;
	std::optional<CSemanticDictionary> dictionary;
};

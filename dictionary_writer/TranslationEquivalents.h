#pragma once

#include "dictionary/file/MapEntries.h"
#include "dictionary_writer/Tables.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// Something in the dictionary of another language, whose name is given once there. An idiom goes by its class.
struct CEquivalentDescription {
	enum class TKind { Class, Term, Collocation };

	std::uint16_t Language;
	TKind Kind;
	std::u16string Name;
};

// What classes, terms and collocations are called in other languages:
//     CTranslationEquivalents equivalents;
//     equivalents.Add(cat, {Russian, CEquivalentDescription::TKind::Class, u"кошка"});
//     std::move(equivalents).AddTo(dictionary);
class CTranslationEquivalents {
public:
	void Add(const CClassDescription& source, const CEquivalentDescription& target);
	// By the label that CCollocations::Add has answered.
	void Add(CLabel collocation, const CEquivalentDescription& target);

	// Once for a dictionary, before it is written.
	void AddTo(CDictionary& dictionary) &&;

private:
	CCompiledMap<CTranslationEquivalent> ofClasses;
	CCompiledMap<CTranslationEquivalent> ofCollocations;
};

} // namespace DictionaryWriter

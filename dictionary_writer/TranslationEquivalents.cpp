/*
 * Collects what classes and collocations are called in other languages, in one map for either kind
 * of source, keyed by the class number or by the collocation's label. Both ways of adding meet in
 * addEquivalent. AddTo moves the maps into the dictionary's image, so it comes last.
 */
#include "dictionary_writer/TranslationEquivalents.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

static void addEquivalent(CCompiledMapBase& map, CField source, const CEquivalentDescription& target)
{
	using enum CEquivalentDescription::TKind;
	// A term is listed like a class, since it names a meaning.
	const auto kind = target.Kind == Collocation ? CTranslationEquivalent::Collocation : CTranslationEquivalent::Class;
	// A term splits here: it is stored with the kind Class, but the id made from its name is that
	// of a Collocation.
	const auto type = target.Kind == Class ? TDictionaryObjectType::SemanticClass : TDictionaryObjectType::Collocation;
	map.Add({source, PackShorts(target.Language, kind), CDebugInformation::IdOfName(type, target.Name)});
}

void CTranslationEquivalents::Add(const CClassDescription& source, const CEquivalentDescription& target)
{
	addEquivalent(ofClasses, source.Number, target);
}

void CTranslationEquivalents::Add(CLabel collocation, const CEquivalentDescription& target)
{
	addEquivalent(ofCollocations, collocation, target);
}

void CTranslationEquivalents::AddTo(CDictionary& dictionary) &&
{
	dictionary.Set(&CMainHeader::EquivalentsByNumber, std::move(ofClasses).AddTo(dictionary.Image));
	dictionary.Set(&CMainHeader::EquivalentsById, std::move(ofCollocations).AddTo(dictionary.Image));
}

} // namespace DictionaryWriter

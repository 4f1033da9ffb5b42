/*
 * Opens a compiled dictionary and answers look-ups from the tables that its header refers to. The
 * constructor checks the header before it resolves a table; after that a question typically turns
 * a key into a number or an object id, and this into a record. An attached user dictionary
 * replaces the lists of classes and lexemes, while look-ups by identifier ask the main tables
 * first and the user's on a miss. The search by lemma puts user lexemes first, but walks the main
 * dictionary's buckets through the header's own list, not the replaced one.
 */
#include "dictionary/SemanticDictionary.h"

#include "dictionary/rules/RegularExpression.h"
#include "dictionary/words/Lexeme.h"
#include "modules/letters/Letters.h"

CSemanticDictionary::CSemanticDictionary(std::u16string_view path) : memoryManager(this)
{
	header = static_cast<const CMainHeader*>(memoryManager.Open(path, sizeof(CMainHeader)));
	// Magic number and version come before any other field is used, because the rest of the header
	// has the expected layout only if both match.
	if (header->MagicNumber != CMainHeader::Magic)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY, path);
	if (header->Version != CMainHeader::FormatVersion)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY_VERSION, path);
	// The digest does not cover the section table, so only the header can tell that a section is too short.
	if (!memoryManager.Contains(reinterpret_cast<const std::byte*>(header), header->DigestedSize))
		GenerateCheck(ERR_DKT_BAD_DICTIONARY, path);
	// A different build is only traced, and loading goes on.
	if (header->IsForeignBuild != 0)
		WriteTrace("Warning! Compiled binary dictionary and code has different build versions\n");

	if (header->DebugInformation != 0)
		debugInfo.emplace(&header->Table<CDebugInfoTable>(header->DebugInformation));
	// Word separators are the characters of the dictionary's own alphabet text together with the
	// Unicode spaces.
	separators.Add(ZeroTerminatedText(&header->Table<char16_t>(header->Alphabet)));
	separators.Add(GetUnicodeSpaces());
	// Both pointers start at the main dictionary's lists. AttachUserDictionary redirects them, so
	// GetClass and GetLexeme needn't know whether a user dictionary is there.
	classes = &list<CSemanticClass>(header->Classes);
	lexemes = &list<CLexeme>(header->Lexemes);
}

CSemanticDictionary::~CSemanticDictionary() = default;

void CSemanticDictionary::AttachUserDictionary(std::u16string_view path)
{
	userDictionary.AttachUserDictionary(*this, path);
	// From here on numbers are looked up in the user dictionary's lists. The header's lists remain
	// in place, and nextOfBucket still depends on them.
	classes = &userDictionary.Table<CObjectList<CSemanticClass>>(&CUserDictionaryHeader::Classes);
	lexemes = &userDictionary.Table<CObjectList<CLexeme>>(&CUserDictionaryHeader::Lexemes);
	// Without debug information of its own the main dictionary has nothing to chain to;
	// GetDebugInfo then turns to the user dictionary directly.
	if (debugInfo)
		debugInfo->SetSuccessor(userDictionary.GetDebugInfo());
}

const CDictionaryDebugInfo& CSemanticDictionary::GetDebugInfo() const
{
	// Both objects are static because a reference is returned and the information is built on the
	// table's address.
	static constexpr CDebugInfoTable noTables = {};
	static const CDictionaryDebugInfo nothingKnown(&noTables);
	if (debugInfo)
		return *debugInfo;
	const CDictionaryDebugInfo* userDebugInfo = userDictionary.GetDebugInfo();
	return userDebugInfo != nullptr ? *userDebugInfo : nothingKnown;
}

void CSemanticDictionary::TouchMemory() const
{
	// One byte is read for every 64 KB: a block of 150000 bytes is touched at offsets 0, 65536 and
	// 131072. The volatile access keeps the compiler from dropping reads whose result nobody uses.
	constexpr int step = 65536;
	for (const CDictionaryMemoryManager::CBlock& block : memoryManager.Blocks()) {
		for (std::int64_t offset = 0; offset < block.Section.Size; offset += step)
			*reinterpret_cast<const volatile char*>(block.Base + offset);
	}
}

TGrammeme CSemanticDictionary::FindGrammemeByName(std::u16string_view name) const
{
	return static_cast<TGrammeme>(keyedTable(header->GrammemesByName).GetValue(name));
}

TGrammarCategory CSemanticDictionary::FindCategoryByName(std::u16string_view name) const
{
	return static_cast<TGrammarCategory>(keyedTable(header->CategoriesByName).GetValue(name));
}

// Lexemes of one bucket have consecutive numbers, and the last is flagged, which also keeps the
// index from running past the bucket. The step goes through the header's list, because after
// AttachUserDictionary the member `lexemes` may hold another record under the same number.
const CLexeme* CSemanticDictionary::nextOfBucket(const CLexeme& lexeme) const
{
	return lexeme.IsLastOfBucket() ? nullptr : list<CLexeme>(header->Lexemes)[lexeme.GetNumber() + 1];
}

// The first lexeme with the lemma, from a given one to the end of its bucket.
const CLexeme* CSemanticDictionary::findSpelling(std::u16string_view text, const CLexeme* first) const
{
	// A bucket may also hold lexemes with other lemmas, so each one is compared. A null start
	// gives null, which lets callers pass the result of nextOfBucket unchecked.
	const CLexeme* lexeme = first;
	while (lexeme != nullptr && !lexeme->HasLemma(text))
		lexeme = nextOfBucket(*lexeme);
	return lexeme;
}

const CLexeme* CSemanticDictionary::firstSpelling(std::u16string_view text) const
{
	return findSpelling(text, header->Table<CSpellingTable>(header->Spellings).FirstLexeme(text));
}

// Automatic lexemes count here, whereas FindLexemesByText leaves the main dictionary's out. A text
// can therefore be contained although that search finds nothing.
bool CSemanticDictionary::ContainsLexemeText(std::u16string_view text) const
{
	return firstSpelling(text) != nullptr || userDictionary.ContainsLexemeText(text);
}

void CSemanticDictionary::FindLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const
{
	// Earlier contents are dropped, so callers can reuse one array.
	found.clear();
	if (userDictionary.IsAttached())
		userDictionary.FindUserLexemesByText(text, found);
	const CLexeme* lexeme = firstSpelling(text);
	// Visits every lexeme with this lemma in the bucket. If lexemes 7, 8 and 9 share a bucket and
	// only 7 and 9 have the lemma, firstSpelling gives 7, the next search starts at 8 and stops at
	// 9, and the flag on 9 ends the walk.
	while (lexeme != nullptr) {
		// With a user dictionary attached the number is resolved again, so that the caller gets
		// the record from the list now in force. The walk itself goes on from the main record.
		if (!lexeme->IsAutomatic())
			found.push_back(userDictionary.IsAttached() ? GetLexeme(lexeme->GetNumber()) : lexeme);
		lexeme = findSpelling(text, nextOfBucket(*lexeme));
	}
}

const CObjectList<CRegularExpression>& CSemanticDictionary::GetLexemePatterns(const CLexeme& lexeme) const
{
	// A lexeme without an entry gets the list for NoObjectId, which is empty, so callers can
	// iterate without a null check.
	const CKeyedHashTable::CEntry* entry = keyedTable(header->LexemePatterns).Find(lexeme.GetNumber());
	return header->Table<CObjectList<CRegularExpression>>(entry != nullptr ? entry->Value : NoObjectId);
}

bool CSemanticDictionary::LexemeAcceptsText(const CLexeme& lexeme, std::u16string_view text) const
{
	// The test for an empty list comes first: a lexeme without patterns would match none, yet it
	// accepts any text.
	return GetLexemePatterns(lexeme).IsEmpty() || lexeme.FindMatchingPattern(text) != nullptr;
}

void CSemanticDictionary::FindLexemePatternMatch(std::u16string_view lemma, std::u16string_view text,
                                                 CArray<const CLexeme*>& found) const
{
	// This call also clears the array, so the filter below sees only lexemes of this lemma.
	FindLexemesByText(lemma, found);
	std::erase_if(found, [this, text](const CLexeme* lexeme) { return !LexemeAcceptsText(*lexeme, text); });
}

int CSemanticDictionary::GetWeightedTextLength(std::u16string_view text) const
{
	int length = static_cast<int>(text.size());
	if (Languages::GetPrimaryLanguage(GetLanguage()) != Languages::PL_Japanese)
		return length;
	// The size has already counted each character once, so a kanji weighs 4 in all, a kana 2 and
	// anything else 1. Two kanji, three kana and a Latin letter give 6 + 2 * 3 + 3 * 1 = 15.
	for (const char16_t character : text)
		length += Unicode::IsKanji(character) ? 3 : Unicode::IsKana(character) ? 1 : 0;
	return length;
}

// Leads to a number, -1 for an unknown key, where a user dictionary continues the main dictionary's table.
template <class TKey>
static std::int32_t findNumber(const CKeyedHashTable& table, const CKeyedHashTable& userTable, TKey key)
{
	// An entry in the main table settles the answer whatever its value; the user table is asked
	// only when the key is missing.
	const CKeyedHashTable::CEntry* entry = table.Find(key);
	return entry != nullptr ? entry->Value : userTable.GetValue(key);
}

// The main dictionary's table leads to an object that begins with its number, the user dictionary's to the number.
static bool findNumberOfObject(const CKeyedHashTable& table, const CKeyedHashTable& userTable, std::int32_t id,
                               std::int32_t& number)
{
	if (const CKeyedHashTable::CEntry* entry = table.Find(id)) {
		// An identifier whose entry resolves to no object still returns true, with -1 as the
		// number. True thus means that the identifier is known, not that there is an object. On a
		// miss in both tables the number is set to -1 too, which ReadObjectIndex and
		// ReadObjectHandle rely on.
		const auto* record = ResolveObjectId<void>(&table, entry->Value);
		number = record != nullptr ? GetObjectNumber(record) : -1;
		return true;
	}
	const CKeyedHashTable::CEntry* entry = userTable.Find(id);
	number = entry != nullptr ? entry->Value : -1;
	return entry != nullptr;
}

bool CSemanticDictionary::GetClassByTarvikId(std::int32_t id, std::int32_t& classNumber) const
{
	return findNumberOfObject(keyedTable(header->ClassesByTarvikId),
	                          userDictionary.Table<CKeyedHashTable>(&CUserDictionaryHeader::ClassesByTarvikId), id,
	                          classNumber);
}

std::int32_t CSemanticDictionary::GetClassTarvikId(std::int32_t classNumber) const
{
	return findNumber(keyedTable(header->ClassTarvikIds),
	                  userDictionary.Table<CKeyedHashTable>(&CUserDictionaryHeader::ClassTarvikIds), classNumber);
}

bool CSemanticDictionary::FindLexemeByTarvikId(std::int32_t id, std::int32_t& lexemeNumber) const
{
	return findNumberOfObject(keyedTable(header->LexemesByTarvikId),
	                          userDictionary.Table<CKeyedHashTable>(&CUserDictionaryHeader::LexemesByTarvikId), id,
	                          lexemeNumber);
}

std::int32_t CSemanticDictionary::GetLexemeTarvikId(std::int32_t lexemeNumber) const
{
	return findNumber(keyedTable(header->LexemeTarvikIds),
	                  userDictionary.Table<CKeyedHashTable>(&CUserDictionaryHeader::LexemeTarvikIds), lexemeNumber);
}

bool CSemanticDictionary::FindByTarvikIdMap(std::int32_t id, TObjectId& object, TTarvikIdMap map) const
{
	// Any map other than Terms selects the collocations.
	const bool isTerm = map == TTarvikIdMap::Terms;
	const auto& objects = header->Table<CNumberMap>(isTerm ? header->TermsByTarvikId : header->CollocationsByTarvikId);
	const CNumberMapEntry* entry = objects.Find(id);
	if (entry == nullptr)
		return userDictionary.FindUserMapValue(id, object, map);
	object = entry->Value;
	return true;
}

std::int32_t CSemanticDictionary::GetObjectTarvikId(TObjectId object) const
{
	// Terms and collocations have separate tables from identifier to object, but this way back
	// uses a single one.
	const CNumberMapEntry* entry = header->Table<CNumberMap>(header->CollocationTarvikIds).Find(object);
	return entry != nullptr ? entry->Value : userDictionary.GetUserMapValue(object);
}

void CSemanticDictionary::FindSyntFormsByTarvikId(std::int32_t id, CArray<TObjectId>& forms) const
{
	forms.clear();
	// Different keys can share a bucket, and one key can occur several times. In a bucket with the
	// keys 5, 12 and 5, identifier 5 yields two forms; an unknown identifier leaves the array
	// empty.
	for (const CKeyedHashTable::CEntry& entry : keyedTable(header->SyntFormsByTarvikId).Bucket(id)) {
		if (entry.Key == id)
			forms.push_back(entry.Value);
	}
}

bool CSemanticDictionary::FindEllipsisTemplateByTarvikIdAndIndex(std::int32_t id, int index,
                                                                 TObjectId& ellipsisTemplate) const
{
	// The casts wrap negative arguments instead of rejecting them: -1 is looked up as 4294967295.
	const CEllipsisTemplateKey key = {static_cast<std::uint32_t>(id), static_cast<std::uint32_t>(index)};
	const auto* entry =
		header->Table<CCompiledHashMap<CEllipsisTemplateByKey>>(header->EllipsisTemplatesByTarvikIdAndIndex).Find(key);
	ellipsisTemplate = entry != nullptr ? entry->Template : NoObjectId;
	return entry != nullptr;
}

bool CSemanticDictionary::GetEllipsisTemplateTarvikIdAndIndex(TObjectId ellipsisTemplate, std::int32_t& id,
                                                              int& index) const
{
	const auto& identities =
		header->Table<CCompiledHashMap<CEllipsisTemplateIdentity>>(header->EllipsisTemplateTarvikIdsAndIndexes);
	// The reverse of the look-up above. An unknown template sets the identifier to -1 and the
	// index to 0, so both outputs are defined even when the result is false.
	const CEllipsisTemplateIdentity* identity = identities.Find(ellipsisTemplate);
	id = identity != nullptr ? identity->TarvikId : -1;
	index = identity != nullptr ? identity->Index : 0;
	return identity != nullptr;
}

static void writeTarvikId(CArchive& archive, std::int32_t number, std::int32_t id)
{
	// In an archive -1 means "no object". An existing object without an identifier would be read
	// back as none, so it fails here instead of being lost.
	Verify(number == -1 || id != -1, "the object has no persistent identifier");
	archive.WriteValue(number == -1 ? -1 : id);
}

bool CSemanticDictionary::ReadObjectIndex(CArchive& archive, std::int32_t& lexemeNumber) const
{
	const auto id = archive.ReadValue<std::int32_t>();
	// The look-up has to stand first, because it also sets the number. For a stored -1 that no
	// table knows it sets -1 and returns false, and the second condition turns that into success.
	// With the order reversed the caller's number would stay unset.
	return FindLexemeByTarvikId(id, lexemeNumber) || id == -1;
}

void CSemanticDictionary::WriteObjectIndex(CArchive& archive, std::int32_t lexemeNumber) const
{
	writeTarvikId(archive, lexemeNumber, GetLexemeTarvikId(lexemeNumber));
}

bool CSemanticDictionary::ReadObjectHandle(CArchive& archive, std::int32_t& classNumber) const
{
	const auto id = archive.ReadValue<std::int32_t>();
	// The same order matters here as in ReadObjectIndex.
	return GetClassByTarvikId(id, classNumber) || id == -1;
}

void CSemanticDictionary::WriteObjectHandle(CArchive& archive, std::int32_t classNumber) const
{
	writeTarvikId(archive, classNumber, GetClassTarvikId(classNumber));
}

void CSemanticDictionary::SerializePragmaticClassNumber(CArchive& archive, std::uint16_t& number) const
{
	// Stays -1 when the undefined class is stored, and is overwritten when loading.
	std::int32_t id = -1;
	if (archive.IsStoring() && number != UndefinedPragmaticClass) {
		id = GetPragmaticClassTarvikId(number);
		Verify(id != -1, "the pragmatic class has no persistent identifier");
	}
	// One call serves both directions, so the stored form is the same for reading and writing: 32
	// bits for the identifier, although the number has only 16.
	archive.SerializeInt32(id);
	if (archive.IsLoading())
		FindPragmaticClassByTarvikId(id, number);
}

void CSemanticDictionary::ResolveTarvikReferences(std::span<const CTranslationEquivalent> references,
                                                  CArray<const CSemanticClass*>& classes,
                                                  CArray<const void*>& objects) const
{
	for (const CTranslationEquivalent& reference : references) {
		if (reference.Language != GetLanguage())
			continue;
		const bool isClass = reference.Kind == CTranslationEquivalent::Class;
		std::int32_t classNumber;
		TObjectId object;
		// A reference of the class kind may also name a term, so the terms are tried when no class
		// has the identifier. If the identifier is known but GetClass gives null, nothing is added
		// and the terms are not tried. Every other kind goes straight to the collocations.
		if (isClass && GetClassByTarvikId(reference.TarvikId, classNumber)) {
			if (const CSemanticClass* semanticClass = GetClass(classNumber))
				classes.push_back(semanticClass);
		} else if (FindByTarvikIdMap(reference.TarvikId, object,
		                             isClass ? TTarvikIdMap::Terms : TTarvikIdMap::Collocations) &&
		           object != NoObjectId) {
			objects.push_back(ResolveObjectId<void>(header, object));
		}
	}
}

std::span<const CKeyedPair> CSemanticDictionary::FindKeyedValuePairs(std::int32_t key) const
{
	using TPairs = CCompiledHashMap<CKeyedPair>;
	// A dictionary may lack this table; an empty one then takes its place and the result is an
	// empty span.
	return TableOrEmpty(ResolveOptionalReference<TPairs>(header, header->TranslationPairs)).FindAll(key);
}

std::u16string_view CSemanticDictionary::FindExternalName(std::int32_t classNumber) const
{
	const CKeyedHashTable::CEntry* entry = keyedTable(header->ExternalNames).Find(classNumber);
	// A missing entry leads to null, for which TableOrEmpty supplies an empty text to point at.
	const auto* name = entry != nullptr ? ResolveObjectId<char16_t>(header, entry->Value) : nullptr;
	return ZeroTerminatedText(&TableOrEmpty(name));
}

std::u16string_view CSemanticDictionary::FindEllipsisTemplateName(std::int32_t templateNumber) const
{
	const CNumberMapEntry* entry = header->Table<CNumberMap>(header->EllipsisTemplateNames).Find(templateNumber);
	const auto* name = entry != nullptr ? ResolveObjectId<char16_t>(header, entry->Value) : nullptr;
	return ZeroTerminatedText(&TableOrEmpty(name));
}

const CNextWordRule* CSemanticDictionary::FindNextWordRule(std::int32_t lexemeNumber) const
{
	const CNumberMapEntry* entry = header->Table<CNumberMap>(header->NextWordRules).Find(lexemeNumber);
	// Null when the lexeme has no rule, unlike FindConversionRules, which gives an empty list.
	return entry != nullptr ? ResolveObjectId<CNextWordRule>(header, entry->Value) : nullptr;
}

const CObjectList<CConversionRule>& CSemanticDictionary::FindConversionRules(std::int32_t lexemeNumber) const
{
	const CNumberMapEntry* entry = header->Table<CNumberMap>(header->ConversionRules).Find(lexemeNumber);
	return header->Table<CObjectList<CConversionRule>>(entry != nullptr ? entry->Value : NoObjectId);
}

const void* CSemanticDictionary::FindObjectByKey(std::int32_t key) const
{
	const CKeyedHashTable::CEntry* entry = keyedTable(header->ObjectsByKey).Find(key);
	// An unknown key leads to the header's default object, so a result doesn't prove that the key
	// exists.
	return ResolveObjectId<void>(header, entry != nullptr ? entry->Value : header->DefaultObject);
}

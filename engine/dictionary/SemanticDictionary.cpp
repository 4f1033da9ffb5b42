#include "dictionary/SemanticDictionary.h"

#include "dictionary/Lexeme.h"

CSemanticDictionary::CSemanticDictionary(std::u16string_view path) : memoryManager(this)
{
	header = static_cast<const CMainHeader*>(memoryManager.Open(path, sizeof(CMainHeader)));
	if (header->MagicNumber != CMainHeader::Magic)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY, path);
	if (header->Version != CMainHeader::FormatVersion)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY_VERSION, path);
	if (header->IsForeignBuild != 0)
		WriteTrace("Warning! Compiled binary dictionary and code has different build versions\n");

	if (header->HasNativeCode != 0) {
		for (const void* object : list<void>(header->PreresolvedObjects))
			preresolvedObjects.push_back(object);
	}
	static constexpr CDebugInfoTable nothingKnown = {.IsPlaceholder = 1};
	const auto* debugTable = header->FindObject<CDebugInfoTable>(header->DebugInformation);
	debugInfo.emplace(debugTable != nullptr ? debugTable : &nothingKnown);

	if (const auto* alphabet = header->FindObject<char16_t>(header->Alphabet))
		separators.Add(ZeroTerminatedText(alphabet));
	separators.Add(GetUnicodeSpaces());
	classes = &list<CSemanticClass>(header->Classes);
	lexemes = &list<CLexeme>(header->Lexemes);
}

CSemanticDictionary::~CSemanticDictionary() = default;

void CSemanticDictionary::AttachUserDictionary(std::u16string_view path)
{
	userDictionary.AttachUserDictionary(*this, path);
	const CUserDictionaryHeader& userHeader = userDictionary.Header();
	if (const auto* userClasses = userDictionary.Table<CObjectList<CSemanticClass>>(userHeader.Classes))
		classes = userClasses;
	if (const auto* userLexemes = userDictionary.Table<CObjectList<CLexeme>>(userHeader.Lexemes))
		lexemes = userLexemes;
	if (const CDictionaryDebugInfo* userDebugInfo = userDictionary.GetDebugInfo())
		debugInfo->SetSuccessor(userDebugInfo);
}

void CSemanticDictionary::TouchMemory() const
{
	constexpr int step = 65536;
	for (const CDictionaryMemoryManager::CBlock& block : memoryManager.Blocks()) {
		for (std::int64_t offset = 0; offset < block.Section.Size; offset += step)
			*static_cast<const volatile std::byte*>(block.Base + offset);
	}
}

static std::uint16_t findNumberByName(const CKeyedHashTable* numbers, std::u16string_view name)
{
	const CKeyedHashTable::CEntry* entry = numbers != nullptr ? numbers->Find(name) : nullptr;
	return static_cast<std::uint16_t>(entry != nullptr ? entry->Value : -1);
}

TGrammeme CSemanticDictionary::FindGrammemeByName(std::u16string_view name) const
{
	return findNumberByName(header->FindObject<CKeyedHashTable>(header->GrammemesByName), name);
}

TGrammarCategory CSemanticDictionary::FindCategoryByName(std::u16string_view name) const
{
	return findNumberByName(header->FindObject<CKeyedHashTable>(header->CategoriesByName), name);
}

// The first lexeme with the lemma, from the given one to the end of its bucket.
const CLexeme* CSemanticDictionary::findSpelling(std::u16string_view text, const CLexeme* lexeme) const
{
	while (lexeme != nullptr && !lexeme->HasLemma(text))
		lexeme = nextOfBucket(lexeme);
	return lexeme;
}

const CLexeme* CSemanticDictionary::nextOfBucket(const CLexeme* lexeme) const
{
	return lexeme->IsLastOfBucket() ? nullptr : list<CLexeme>(header->Lexemes)[lexeme->GetNumber() + 1];
}

const CLexeme* CSemanticDictionary::firstSpelling(std::u16string_view text) const
{
	const auto* spellings = header->FindObject<CSpellingTable>(header->Spellings);
	return spellings != nullptr ? findSpelling(text, spellings->FirstLexeme(text)) : nullptr;
}

bool CSemanticDictionary::ContainsLexemeText(std::u16string_view text) const
{
	return firstSpelling(text) != nullptr || (userDictionary.IsAttached() && userDictionary.ContainsLexemeText(text));
}

void CSemanticDictionary::FindLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const
{
	found.clear();
	if (userDictionary.IsAttached())
		userDictionary.FindUserLexemesByText(text, found);
	for (const CLexeme* lexeme = firstSpelling(text); lexeme != nullptr;
	     lexeme = findSpelling(text, nextOfBucket(lexeme))) {
		if (!lexeme->IsAutomatic())
			found.push_back(GetLexeme(lexeme->GetNumber()));
	}
}

static bool isKanji(char16_t character)
{
	return (character >= 0x4E00 && character <= 0x9FFF) || (character >= 0x3400 && character <= 0x4DBF) ||
	       (character >= 0xF900 && character <= 0xFAFF) || character == u'々';
}

static bool isKana(char16_t character)
{
	return (character >= 0x3041 && character <= 0x30FF) || (character >= 0x31F0 && character <= 0x31FF) ||
	       (character >= 0xFF66 && character <= 0xFF9F);
}

int CSemanticDictionary::GetWeightedTextLength(std::u16string_view text) const
{
	constexpr int primaryLanguageMask = 0x3FF;
	constexpr int japanese = 0x11;
	int length = static_cast<int>(text.size());
	if ((GetLanguage() & primaryLanguageMask) != japanese)
		return length;
	for (const char16_t character : text)
		length += isKanji(character) ? 3 : isKana(character) ? 1 : 0;
	return length;
}

bool CSemanticDictionary::GetClassByTarvikId(std::int32_t id, std::int32_t& classNumber) const
{
	return findNumberedObject(header->ClassesByTarvikId, &CUserDictionaryHeader::ClassesByTarvikId, id, classNumber);
}

std::int32_t CSemanticDictionary::GetClassTarvikId(std::int32_t classNumber) const
{
	return getNumberedObjectId(header->ClassTarvikIds, &CUserDictionaryHeader::ClassTarvikIds, classNumber);
}

bool CSemanticDictionary::FindLexemeByTarvikId(std::int32_t id, std::int32_t& lexemeNumber) const
{
	return findNumberedObject(header->LexemesByTarvikId, &CUserDictionaryHeader::LexemesByTarvikId, id, lexemeNumber);
}

std::int32_t CSemanticDictionary::GetLexemeTarvikId(std::int32_t lexemeNumber) const
{
	return getNumberedObjectId(header->LexemeTarvikIds, &CUserDictionaryHeader::LexemeTarvikIds, lexemeNumber);
}

// The main dictionary's table leads to an object that begins with its number, the user dictionary's to the number.
bool CSemanticDictionary::findNumberedObject(TObjectId table, std::int32_t CUserDictionaryHeader::*userTable,
                                             std::int32_t id, std::int32_t& number) const
{
	if (const CKeyedHashTable::CEntry* entry = findEntry(table, id)) {
		const auto* record = ResolveObjectId<std::int32_t>(header, entry->Value);
		number = record != nullptr ? GetObjectNumber(record) : -1;
		return true;
	}
	const CKeyedHashTable::CEntry* entry = userDictionary.FindEntry(userTable, id);
	number = entry != nullptr ? entry->Value : -1;
	return entry != nullptr;
}

std::int32_t CSemanticDictionary::getNumberedObjectId(TObjectId table, std::int32_t CUserDictionaryHeader::*userTable,
                                                      std::int32_t number) const
{
	const CKeyedHashTable::CEntry* entry = findEntry(table, number);
	if (entry == nullptr)
		entry = userDictionary.FindEntry(userTable, number);
	return entry != nullptr ? entry->Value : -1;
}

bool CSemanticDictionary::FindByTarvikIdMap(std::int32_t id, TObjectId& object, TTarvikIdMap map) const
{
	const TObjectId table = map == TTarvikIdMap::Terms ? header->TermsByTarvikId : header->CollocationsByTarvikId;
	return findNumber(table, id, object) ||
	       (userDictionary.IsAttached() && userDictionary.FindUserMapValue(id, object, map));
}

std::int32_t CSemanticDictionary::GetObjectTarvikId(TObjectId object) const
{
	std::int32_t id;
	if (findNumber(header->CollocationTarvikIds, object, id))
		return id;
	return userDictionary.IsAttached() ? userDictionary.GetUserMapValue(object) : -1;
}

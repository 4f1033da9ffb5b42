/*
 * Builds a dictionary that lies over a main one: its lists of records begin with references to the
 * main dictionary's objects and go on with the user's own. Write drives the work: it numbers the
 * lexemes, writes classes, lexemes, marks and debug information, then lays out the image. Until
 * then Set just notes which header field awaits which table. The tables are moved out on the way,
 * so a dictionary is written once.
 */
#include "dictionary_writer/UserDictionary.h"

namespace DictionaryWriter {

CUserDictionary::CUserDictionary(const CDictionary& mainDictionary)
	: CDictionaryFile(sizeof(CUserDictionaryHeader), mainDictionary.Image.GetBlockCount(), true),
	  Classes(static_cast<int>(mainDictionary.Classes.All().size())),
	  Lexemes(static_cast<int>(mainDictionary.Lexemes.All().size())),
	  mainDictionary(mainDictionary)
{
	CopyToHeader(Header.MainIdentity, GetHeaderText(mainDictionary.Header.Identity));
	Debug.KeepApartFrom(mainDictionary.Debug);
}

void CUserDictionary::setToolIds(CToolIds&& ids, std::int32_t CUserDictionaryHeader::*numbers,
                                 std::int32_t CUserDictionaryHeader::*toolIds)
{
	Set(numbers, std::move(ids.byToolId).AddTo(Image));
	Set(toolIds, std::move(ids.toolIds).AddTo(Image));
}

void CUserDictionary::writeClasses()
{
	Classes.InheritSemantemes(mainDictionary.Semantemes);
	Classes.WriteRecords(*this);
	std::vector<CLabel> records;
	CToolIds toolIds;
	// The main records come first, so that the user's follow them: after 1000 main classes, the
	// first own one stands at index 1000.
	for (const CClassDescription& description : mainDictionary.Classes.All())
		records.push_back(MainObject(description.Record));
	for (const CClassDescription& description : Classes.All()) {
		records.push_back(description.Record);
		toolIds.Add(description.ToolId, description.Number);
	}
	Set(&CUserDictionaryHeader::Classes, Image.Add(ListOf(records)));
	setToolIds(std::move(toolIds), &CUserDictionaryHeader::ClassesByTarvikId, &CUserDictionaryHeader::ClassTarvikIds);
}

void CUserDictionary::writeLexemes()
{
	Lexemes.WriteRecords(*this);
	std::vector<CLabel> records;
	CKeyedTable spellings;
	CToolIds toolIds;
	for (const CLexemeDescription* lexeme : mainDictionary.Lexemes.Numbered())
		records.push_back(MainObject(lexeme->Record));
	for (const CLexemeDescription* lexeme : Lexemes.Numbered()) {
		records.push_back(lexeme->Record);
		// Spellings and tool ids take in the user's own lexemes; those of the main dictionary
		// enter just the list of records.
		spellings.Add(lexeme->Lemma, lexeme->Text, lexeme->Record);
		toolIds.Add(lexeme->ToolId, lexeme->Number);
	}
	Set(&CUserDictionaryHeader::Lexemes, Image.Add(ListOf(records)));
	Set(&CUserDictionaryHeader::Spellings, std::move(spellings).AddTo(Image));
	Set(&CUserDictionaryHeader::RigidForms, Lexemes.AddUserWords(Image, mainDictionary.Header.Language));
	setToolIds(std::move(toolIds), &CUserDictionaryHeader::LexemesByTarvikId, &CUserDictionaryHeader::LexemeTarvikIds);
}

void CUserDictionary::Write(std::u16string_view path)
{
	Lexemes.NumberInOrder(); // classes list them
	writeClasses();
	writeLexemes();
	Set(&CUserDictionaryHeader::ClassMarkers, std::move(markers).AddTo(Image));
	Set(&CUserDictionaryHeader::DebugInformation, std::move(Debug).AddTo(Image));

	std::vector<std::byte> image = Image.LayOut();
	// References are asked for after LayOut, once the objects have their places.
	for (const auto& [place, table] : tables)
		Header.*place = Image.GetHeaderReference(table);
	// The constructor set aside sizeof(CUserDictionaryHeader) bytes at the start. The header is
	// copied there last, since the loop above still changes it.
	std::memcpy(image.data(), &Header, sizeof(Header));
	WriteSections(path, image);
}

} // namespace DictionaryWriter

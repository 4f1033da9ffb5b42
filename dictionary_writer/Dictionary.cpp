/*
 * Turns everything that was described for a dictionary into a file. Write lets the parts add their
 * tables to the image, lays the image out, and only then completes the header, whose fields need
 * the final ids; the digest goes in last. Until then, header fields are paired with labels in a
 * list of tables. A dictionary with a grammar is read back from the file and checked, unless it is
 * a draft.
 */
#include "dictionary_writer/Dictionary.h"

#include "base/Digests.h"
#include "base/Path.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary_writer/GrammarCheck.h"

namespace DictionaryWriter {

CDictionary::CDictionary(std::uint16_t language) : CDictionaryFile(sizeof(CMainHeader), 0, false)
{
	Header.Language = language;
}

void CDictionary::SetVersion(std::u16string_view text) { CopyToHeader(Header.VersionText, text); }

void CDictionary::SetIdentity(std::u16string_view text)
{
	// The identity also serves as the family; a different family has to be set afterwards.
	CopyToHeader(Header.Identity, text);
	SetFamily(text);
}

void CDictionary::SetToolIds(CToolIds&& ids, TObjectId CMainHeader::*objects, TObjectId CMainHeader::*toolIds)
{
	// One CToolIds gives both tables and is used up by this, so classes, lexemes and rules each
	// bring their own.
	Set(objects, std::move(ids.byToolId).AddTo(Image));
	Set(toolIds, std::move(ids.toolIds).AddTo(Image));
}

void CDictionary::Write(std::u16string_view path)
{
	const bool hasGrammar = !SyntParadigms.IsEmpty();
	if (hasGrammar) {
		DeclareServiceGrammar(*this);
		DeclareServiceDefaults(*this);
	}
	Classes.InheritSemantemes(Semantemes);
	// writeWords walks the lexemes by these numbers, so they must be settled first.
	Lexemes.NumberBySpelling();
	Grammar.Write(*this);
	Semantemes.Write(*this);
	AgreementRules.Write();
	Punctuators.Write(*this);
	BracketedConstructions.Write(*this);
	SurfaceSlotInvariants.Write(*this);
	SemanticSlots.Write(*this);
	SurfaceSlots.Write(*this);
	ConjunctionRules.Write();
	ControlRules.Write();
	ReferentialRules.Write();
	SyntParadigms.Write();
	OrderRules.Write();
	EllipsisTemplates.Write();
	ClassSlots.Write();
	Collocations.Write();
	CollocationTemplates.Write();
	TransformationRules.Write();
	writeWords();
	writeQualityParameters();
	Topics.Write(*this);
	if (const CLabel statistics = Statistics.AddTo(Image))
		Set(&CMainHeader::Statistics, statistics);
	Set(&CMainHeader::Alphabet, Image.AddText(Separators));
	if (BaseVersionChanges)
		writeBaseVersionChanges();
	// Debug is moved into the image here, so the lists of base version changes have to be put into
	// it before.
	Set(&CMainHeader::DebugInformation, std::move(Debug).AddTo(Image));
	Header.HasDebugInformation = 1;

	// Tables have to be in the image by now: the ids below are taken from this layout.
	std::vector<std::byte> image = Image.LayOut();
	for (const auto& [place, table] : tables)
		Header.*place = Image.GetId(table);
	// Counts the image alone, without the sections that WriteSections gets from Statistics.
	Header.DigestedSize = static_cast<std::int32_t>(image.size());
	// The header is copied once the ids and the size are set; the digest can only follow, since it
	// covers these fields.
	std::memcpy(image.data(), &Header, sizeof(Header));

	// The digest leaves out its own place.
	constexpr std::size_t DigestBegin = offsetof(CMainHeader, Digest), DigestEnd = DigestBegin + sizeof(Header.Digest);
	CSha1 sha1;
	sha1.Update(image.data(), DigestBegin);
	sha1.Update(image.data() + DigestEnd, image.size() - DigestEnd);
	std::memcpy(image.data() + DigestBegin, sha1.GetDigest().data(), sizeof(Header.Digest));
	WriteSections(path, image, Statistics.FileSections());
	if (hasGrammar && !IsDraft)
		checkGrammar(path);
}

void CDictionary::checkGrammar(std::u16string_view path)
{
	// Faults are looked for in the finished file, as a reader sees it. The reader is a temporary
	// and is gone before the file is deleted below.
	const std::vector<std::string> faults = FindGrammarFaults(CSemanticDictionary(path));
	if (faults.empty())
		return;
	// A dictionary with faults leaves no file behind, and the error lists all the faults found at
	// once.
	TempFile::Delete(path);
	std::string text = "the grammar can't work (only one that IsDraft is written all the same):";
	for (const std::string& fault : faults)
		text += "\n  " + fault;
	GenerateInternalError(text);
}

void CDictionary::writeWords()
{
	// The lists below take Record from each description, so the records are written first.
	Classes.WriteRecords(*this);
	Lexemes.WriteRecords(*this);

	CToolIds classIds, lexemeIds;
	CKeyedTable externalNames;
	std::vector<CLabel> classRecords, lexemeRecords;
	for (const CClassDescription& description : Classes.All()) {
		classRecords.push_back(description.Record);
		classIds.Add(description.ToolId, description.Record, description.Number);
		if (!description.ExternalName.empty())
			externalNames.Add(description.Number, Image.AddText(description.ExternalName));
	}
	for (const CLexemeDescription* lexeme : Lexemes.Numbered()) {
		lexemeRecords.push_back(lexeme->Record);
		lexemeIds.Add(lexeme->ToolId, lexeme->Record, lexeme->Number);
	}
	Set(&CMainHeader::Classes, Image.Add(ListOf(classRecords)));
	Set(&CMainHeader::Lexemes, Image.Add(ListOf(lexemeRecords)));
	Set(&CMainHeader::ExternalNames, std::move(externalNames).AddTo(Image));
	Set(&CMainHeader::Spellings, Lexemes.AddSpellingTable(Image));
	Set(&CMainHeader::RigidForms, Lexemes.AddRigidForms(Image, Header.Language));
	Set(&CMainHeader::LexemePatterns, Lexemes.AddPatternTable(Image));
	// The header field is set only if a table was made; the same holds for the three tables after
	// this one.
	if (const CLabel pairs = Lexemes.AddVariantTable(Image, &CLexemeDescription::PreferredVariants))
		Set(&CMainHeader::LexemeClassPairs, pairs);
	if (const CLabel pairs = Lexemes.AddVariantTable(Image, &CLexemeDescription::BadVariantsForSynthesis))
		Set(&CMainHeader::BadLexemesForSynthesis, pairs);
	if (const CLabel rules = Lexemes.AddNextWordRules(*this))
		Set(&CMainHeader::NextWordRules, rules);
	if (const CLabel rules = Lexemes.AddConversionRules(Image))
		Set(&CMainHeader::ConversionRules, rules);
	SetToolIds(std::move(classIds), &CMainHeader::ClassesByTarvikId, &CMainHeader::ClassTarvikIds);
	SetToolIds(std::move(lexemeIds), &CMainHeader::LexemesByTarvikId, &CMainHeader::LexemeTarvikIds);
}

static CLabel addNumbers(CImage& image, const auto& objects)
{
	std::vector<std::int32_t> numbers;
	for (const auto* const object : objects)
		numbers.push_back(object->Number);
	// Ascending, whatever order the objects come in: 7, 2, 5 is stored as 2, 5, 7.
	std::ranges::sort(numbers);
	return image.Add(ListOf(numbers));
}

void CDictionary::writeBaseVersionChanges()
{
	Debug.SetBaseVersionChanges(addNumbers(Image, BaseVersionChanges->Lexemes),
	                            addNumbers(Image, BaseVersionChanges->Classes));
	Header.HasBaseVersionChangeLists = 1;
}

void CDictionary::writeQualityParameters()
{
	CKeyedTable table;
	// Each parameter is keyed by its name and leads to the name's text and a record of one 32-bit
	// value.
	for (const auto& [name, value] : QualityParameters)
		table.Add(name, Image.AddText(name), Image.Add(CRecord().Int32(value)));
	Set(&CMainHeader::QualityParameters, std::move(table).AddTo(Image));
}

} // namespace DictionaryWriter

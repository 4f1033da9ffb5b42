// A structure for synthesis as a text that a person can read. Objects of the dictionary have their names there, or the
// identifiers of the dictionary tool:
//
//     IsGeneratedFromText ClassId Cat SyntParadigm 12 Grammemes ( Plural )  SourceTextData: SourceText cats  [ … ]
//
// Names and texts stand as they are, so one ends before the blank that the next keyword or bracket follows. If any has
// such a place inside, the form begins with "EscapedTexts", and all of them are written without blanks.

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary/words/SemanticClass.h"
#include "services/phrases/StructureForSynthesisImpl.h"

namespace {

// Each enumerator is the index of its text in keywordTexts, so both lists need the same order, and
// a new keyword goes before Count. The static_assert below compares only the lengths and would not
// notice two swapped entries.
enum class TKeyword {
	EscapedTexts,
	ResetSizeAndStatus,
	KeepSourceCapitalization,
	IsGeneratedFromText,
	RootSyntParadigm,
	RootGrammemesToSet,
	CategoriesToCopy,
	IsBracketed,
	IsHidden,
	ClassId,
	LexemeId,
	SyntParadigm,
	Grammemes,
	LeftPunctuator,
	RightPunctuator,
	BeginPosition,
	EndPosition,
	SourceTextData,
	ShouldTransliterate,
	TransliterateWithMorphology,
	SegmentType,
	SentenceCapitalization,
	SourceText,
	SegmentSourceText,
	MorphoLemma,
	ConjunctionRule,
	SurfaceSlot,
	SemanticSlot,
	Count
};
using enum TKeyword;
using TNameIndex = CDictionaryDebugInfo::TNameIndex;

// "SourceTextData:" begins with "SourceText", and the reader compares only beginnings. This works
// because it asks for SourceText only after it has taken SourceTextData. A new keyword that begins
// like another one needs the same care with the order of reading.
constexpr std::u16string_view keywordTexts[] = {
	u"EscapedTexts",
	u"ResetSizeAndStatus",
	u"KeepSourceCapitalization",
	u"IsGeneratedFromText",
	u"RootSyntParadigm",
	u"RootGrammemesToSet",
	u"CategoriesToCopy",
	u"IsBracketed",
	u"IsHidden",
	u"ClassId",
	u"LexemeId",
	u"SyntParadigm",
	u"Grammemes",
	u"LeftPunctuator",
	u"RightPunctuator",
	u"BeginPosition",
	u"EndPosition",
	u"SourceTextData:",
	u"ShouldTransliterate",
	u"TransliterateWithMorphology",
	u"SegmentType",
	u"SentenceCapitalization",
	u"SourceText",
	u"SegmentSourceText",
	u"MorphoLemma",
	u"ConjunctionRule",
	u"SurfaceSlot",
	u"SemanticSlot",
};
static_assert(std::size(keywordTexts) == static_cast<std::size_t>(TKeyword::Count));

constexpr std::u16string_view textOf(TKeyword keyword) { return keywordTexts[static_cast<int>(keyword)]; }

// Whether a text that ends at a blank may be followed by this. Brackets are written with a blank of their own.
bool canFollowText(std::u16string_view rest)
{
	// The end of the form counts too. A word that merely begins with a keyword is enough: in "a
	// Grammemes2" the text ends after "a", which the writer notices by asking the same function.
	if (rest.empty() || std::ranges::any_of(keywordTexts, [&](auto keyword) { return rest.starts_with(keyword); }))
		return true;
	// writeChild adds " [ " and " ] " behind the blank that already closes a text, so two blanks
	// stand before such a bracket. The caller has passed the first, and the second goes here.
	if (rest.front() == u' ')
		rest.remove_prefix(1);
	return rest.starts_with(u'[') || rest.starts_with(u']');
}

// Returns the position of the first blank that a part of the form can follow, or the length if
// there is none. In "New York Grammemes ( Plural )" the blank at 3 is passed over, since "York" is
// no keyword, and the one at 8 stands before a keyword, so the result is 8. Writer and reader
// share this function, which lets the writer foresee where the reader will stop.
std::size_t findEndOfText(std::u16string_view rest)
{
	std::size_t end = rest.find(u' ');
	while (end != rest.npos && !canFollowText(rest.substr(end + 1)))
		end = rest.find(u' ', end + 1);
	// npos is the greatest value of its type, so the minimum turns it into the length.
	return std::min(end, rest.size());
}

// The same for a name in a list, "( Feminine, Plural )".
std::size_t findEndOfListedName(std::u16string_view rest)
{
	// "Feminine, Plural )" gives 8, at the comma, and "Plural )" gives 6, at the blank before the
	// bracket. A blank that no bracket follows does not end a name.
	std::size_t end = 0;
	while (end < rest.size() && rest[end] != u',' && !rest.substr(end).starts_with(u" )"))
		++end;
	return end;
}

// --- Escapes: a character that could end a text is written by its number, "\20;".

bool isEscaped(char16_t character) { return IsUnicodeSpace(character) || character == u'\\' || character == u','; }

// "New York" becomes "New\20;York", as a blank is 20 in hexadecimal. The backslash is escaped as
// well, so that each one in the result begins an escape. A semicolon can stay as it is, because
// unescape looks for it only behind a backslash.
void appendEscaped(CUnicodeString& text, std::u16string_view value)
{
	for (const char16_t character : value) {
		if (isEscaped(character))
			text += Format(u"\\%0;", {UnicodeStr(character, 16)});
		else
			text += character;
	}
}

// Copies the plain stretches and turns each escape into one UTF-16 unit. If the answer is false,
// value holds only what came before the bad escape.
bool unescape(std::u16string_view escaped, CUnicodeString& value)
{
	value.clear();
	while (!escaped.empty()) {
		const std::size_t plain = std::min(escaped.find(u'\\'), escaped.size());
		value += escaped.substr(0, plain);
		escaped.remove_prefix(plain);
		if (escaped.empty())
			break;
		// The view begins with the backslash here. In "\20;" the semicolon is at 3, the two digits
		// between are parsed as 0x20, and four characters are removed. An escape without its
		// semicolon, or with a number beyond 16 bits, makes the whole value unreadable.
		const std::size_t end = escaped.find(u';');
		std::int32_t number = 0;
		if (end == escaped.npos || !ParseNumber(escaped.substr(1, end - 1), number, 16) || number < 0 ||
		    number > 0xFFFF)
			return false;
		value += static_cast<char16_t>(number);
		escaped.remove_prefix(end + 1);
	}
	return true;
}

// --- Writing

class CStructureTextWriter {
public:
	// A finished item ends with a blank, so the next one can start at once. writeTarvikId and
	// writeValue leave that blank to their callers.
	CUnicodeString Text;
	// These tell that the text is no use: it needs escapes, or the dictionary has no name for some object.
	bool IsAmbiguous = false;
	bool IsIncomplete = false;

	CStructureTextWriter(const CSemanticDictionary& dictionary, bool escapesTexts)
		: dictionary(dictionary), escapesTexts(escapesTexts)
	{
		// This has to come first, since the reader decides in its constructor how it will read the
		// values.
		writeFlag(EscapedTexts, escapesTexts);
	}

	void WriteStructure(const CStructureForSynthesisImpl& structure);

private:
	const CSemanticDictionary& dictionary;
	const bool escapesTexts;

	void writeKeyword(TKeyword keyword) { (Text += textOf(keyword)) += u' '; }
	void writeFlag(TKeyword keyword, bool isSet)
	{
		if (isSet)
			writeKeyword(keyword);
	}
	// A number equal to absent leaves no trace in the text. The reader then fills in an absent
	// value of its own, so both sides must agree on it.
	void writeNumber(TKeyword keyword, std::int32_t number, std::int32_t absent)
	{
		if (number == absent)
			return;
		writeKeyword(keyword);
		(Text += UnicodeStr(number)) += u' ';
	}
	void writeTarvikId(std::int32_t id)
	{
		// An identifier of -1 is taken as missing. Writing still goes on, but writeStructure
		// discards the result.
		IsIncomplete |= id == -1;
		Text += UnicodeStr(id);
	}
	void writeObject(TKeyword keyword, std::int32_t tarvikId)
	{
		writeKeyword(keyword);
		writeTarvikId(tarvikId);
		Text += u' ';
	}

	void writeValue(std::u16string_view value)
	{
		if (escapesTexts)
			appendEscaped(Text, value);
		else
			Text += value;
	}
	void writeText(TKeyword keyword, std::u16string_view text)
	{
		// Nothing is lost by this: for a missing keyword the reader returns an empty text.
		if (text.empty())
			return;
		writeKeyword(keyword);
		const std::size_t begin = Text.size();
		writeValue(text);
		Text += u' ';
		// The text and its blank are searched just as the reader will do it. For "a [b" the search
		// stops at 1 instead of 4, so the plain form would cut off "[b". Escaped texts have no
		// blanks inside and need no test.
		IsAmbiguous |= !escapesTexts && findEndOfText(std::u16string_view(Text).substr(begin)) != text.size();
	}
	// It must lead back to the object.
	template <class TObjects>
	void writeNameOf(TKeyword keyword, TNameIndex index, const TObjects& objects, std::int32_t number)
	{
		// The name is looked up again after it has been found. If the lookup gives nothing, or
		// another object with the same name, reading could not return this number, and the form
		// counts as incomplete.
		const auto* const object = FindNumberedObject(objects, number);
		const std::u16string_view name = object != nullptr ? GetDebugInfoOf(object).Name() : u"";
		IsIncomplete |= dictionary.GetDebugInfo().FindIdByName(index, name) != number;
		writeText(keyword, name);
	}

	std::u16string_view nameOfGrammeme(TGrammeme number)
	{
		// An unknown number yields an empty name, so that callers need no test of their own; the
		// flag makes the form useless in the end.
		const CGrammeme* const grammeme = FindNumberedObject(dictionary.Grammemes(), number);
		IsIncomplete |= grammeme == nullptr;
		return grammeme != nullptr ? grammeme->GetName() : u"";
	}
	template <class TElements, class TWrite>
	void writeList(TKeyword keyword, const TElements& elements, TWrite write)
	{
		if (elements.empty())
			return;
		Text += textOf(keyword);
		// The exchange gives " ( " to the first element and ", " to the later ones, as in
		// "Grammemes ( Feminine, Plural ) ". The keyword is added without its usual blank because
		// the first separator brings one.
		for (std::u16string_view separator = u" ( "; const auto element : elements) {
			Text += std::exchange(separator, u", ");
			write(element);
		}
		Text += u" ) ";
	}
	void writeGrammemes(TKeyword keyword, std::span<const TGrammeme> grammemes)
	{
		writeList(keyword, grammemes, [this](TGrammeme grammeme) {
			const std::u16string_view name = nameOfGrammeme(grammeme);
			// The reader skips blanks before a listed name, and a comma or " )" inside would end
			// it early. The flag may be set in the escaped form too, but there it has no effect,
			// as writeStructure makes no third attempt.
			IsAmbiguous |= findEndOfListedName(name) != name.size() || TrimmedView(name) != name;
			writeValue(name);
		});
	}

	void writeConstituent(const CConstituentForSynthesisImpl& constituent);
	void writeSourceText(const CConstituentForSynthesisImpl& constituent);
	void writeChild(const CConstituentForSynthesisLinkImpl& link);
};

// The order here is that of ReadSettings, and writeConstituent keeps the order of readWord,
// readSourceText and readChildren. The reader asks for a keyword only at its place, so a field
// written elsewhere would stay unread and spoil the form.
void CStructureTextWriter::WriteStructure(const CStructureForSynthesisImpl& structure)
{
	writeFlag(ResetSizeAndStatus, structure.ResetSizeAndStatus);
	writeFlag(KeepSourceCapitalization, structure.KeepSourceCapitalization);
	writeFlag(IsGeneratedFromText, structure.IsGeneratedFromText);
	if (structure.RootSyntParadigmGrammeme != UndefinedGrammeme)
		writeText(RootSyntParadigm, nameOfGrammeme(structure.RootSyntParadigmGrammeme));
	writeGrammemes(RootGrammemesToSet, structure.RootGrammemesToSet);
	writeList(CategoriesToCopy, structure.CategoriesToCopy,
	          [this](TGrammarCategory category) { writeTarvikId(dictionary.GetGrammarCategoryTarvikId(category)); });
	writeConstituent(*structure.Root);
}

void CStructureTextWriter::writeConstituent(const CConstituentForSynthesisImpl& constituent)
{
	writeFlag(IsBracketed, constituent.IsBracketed);
	writeFlag(IsHidden, constituent.IsHidden);
	if (constituent.Class != UndefinedClass)
		writeNameOf(ClassId, TNameIndex::LexicalClasses, dictionary.Classes(), constituent.Class);
	if (constituent.Lexeme != UndefinedLexeme)
		writeObject(LexemeId, dictionary.GetLexemeTarvikId(constituent.Lexeme));
	if (constituent.SyntParadigm != UndefinedSyntParadigm)
		writeObject(SyntParadigm, dictionary.GetSyntParadigmTarvikId(constituent.SyntParadigm));
	writeGrammemes(Grammemes, constituent.Grammemes);
	writeText(LeftPunctuator, constituent.LeftPunctuator);
	writeText(RightPunctuator, constituent.RightPunctuator);
	writeNumber(BeginPosition, constituent.BeginPosition, -1);
	writeNumber(EndPosition, constituent.EndPosition, -1);
	writeSourceText(constituent);
	const CConstituentForSynthesisLinkImpl* previous = nullptr;
	for (const auto& link : constituent.ChildLinks) {
		// The flag belongs to the link before the sign. It is written only when another child
		// follows, so a flag on the last child is dropped; readChildren would refuse a form with
		// "&" behind the last child. The rule stands between the sign and the next bracket.
		if (previous != nullptr && previous->HasConjunctionWithNext) {
			Text += u" & ";
			if (previous->ConjunctionRule != NoObjectId)
				writeObject(ConjunctionRule, dictionary.GetConjunctionRuleTarvikId(previous->ConjunctionRule));
		}
		writeChild(*link);
		previous = link.get();
	}
}

void CStructureTextWriter::writeSourceText(const CConstituentForSynthesisImpl& constituent)
{
	// The heading is written on trial. If no field adds anything to it, the text is cut back to
	// this length, and the constituent shows no source data.
	const std::size_t length = Text.size();
	writeKeyword(SourceTextData);
	const std::size_t lengthWithoutData = Text.size();
	writeFlag(ShouldTransliterate, constituent.ShouldTransliterate);
	writeFlag(TransliterateWithMorphology, constituent.TransliterateWithMorphology);
	writeNumber(SegmentType, constituent.SegmentType, 0);
	writeNumber(SentenceCapitalization, constituent.SentenceCapitalization, 0);
	writeText(SourceText, constituent.SourceText);
	writeText(SegmentSourceText, constituent.SegmentSourceText);
	writeText(MorphoLemma, constituent.MorphoLemma);
	if (Text.size() == lengthWithoutData)
		Text.resize(length);
}

void CStructureTextWriter::writeChild(const CConstituentForSynthesisLinkImpl& link)
{
	// The slots belong to the link, yet they stand inside the bracket, before the child's own
	// fields. readChildren relies on this.
	Text += u" [ ";
	if (link.SurfaceSlot != UndefinedSurfaceSlot)
		writeNameOf(SurfaceSlot, TNameIndex::SurfaceSlots, dictionary.SurfaceSlots(), link.SurfaceSlot);
	if (link.SemanticSlot != UndefinedSemanticSlot)
		writeNameOf(SemanticSlot, TNameIndex::SemanticSlots, dictionary.SemanticSlots(), link.SemanticSlot);
	writeConstituent(*link.Child);
	Text += u" ] ";
}

// --- Reading

// Each step answers whether the text can be understood so far.
class CStructureTextReader {
public:
	// Members are initialised in the order of their declaration, so rest must stay declared before
	// hasEscapedTexts, whose initialiser already takes characters from it. The text is viewed, not
	// copied, and has to outlive the reader.
	CStructureTextReader(std::u16string_view text, const CSemanticDictionary& dictionary)
		: rest(text), dictionary(dictionary), hasEscapedTexts(take(EscapedTexts))
	{
	}

	bool ReadSettings(CStructureForSynthesisImpl& structure);
	bool ReadConstituent(CConstituentForSynthesisImpl& constituent, int depth = 0);
	bool IsAtEnd()
	{
		skipSpaces();
		return rest.empty();
	}

private:
	std::u16string_view rest;
	const CSemanticDictionary& dictionary;
	const bool hasEscapedTexts;

	void skipSpaces() { takeWhile(IsUnicodeSpace); }
	template <class TCondition>
	std::u16string_view takeWhile(TCondition condition)
	{
		return takeCharacters(std::ranges::find_if_not(rest, condition) - rest.begin());
	}
	std::u16string_view takeCharacters(std::size_t count)
	{
		const std::u16string_view taken = rest.substr(0, count);
		rest.remove_prefix(count);
		return taken;
	}
	bool take(std::u16string_view sign)
	{
		// Blanks are skipped even if the sign turns out not to be there. That does no harm before
		// keywords and brackets, but it would eat blanks at the beginning of a text, so readText
		// must follow its keyword with no other take between them.
		skipSpaces();
		const bool isThere = rest.starts_with(sign);
		if (isThere)
			rest.remove_prefix(sign.size());
		return isThere;
	}
	bool take(TKeyword keyword) { return take(textOf(keyword)); }

	template <class TFindEnd>
	bool readValue(CUnicodeString& value, TFindEnd findEnd)
	{
		// An escaped value has neither a blank nor a comma inside, so the first of them ends it,
		// in a list or outside, and findEnd is not needed.
		if (hasEscapedTexts)
			return unescape(takeWhile([](char16_t c) { return !IsUnicodeSpace(c) && c != u','; }), value);
		value = takeCharacters(findEnd(rest));
		return true;
	}
	// Behind a keyword and a blank.
	bool readText(CUnicodeString& text)
	{
		// Just one blank goes, the one that writeKeyword added. Any further blanks are part of the
		// text.
		if (rest.starts_with(u' '))
			rest.remove_prefix(1);
		return readValue(text, findEndOfText);
	}
	bool readOptionalText(TKeyword keyword, CUnicodeString& text)
	{
		text.clear();
		return !take(keyword) || readText(text);
	}

	bool readNumber(std::int32_t& number)
	{
		skipSpaces();
		return ParseNumber(takeWhile([](char16_t c) { return c == u'-' || (c >= u'0' && c <= u'9'); }), number);
	}
	std::int32_t readOptionalNumber(TKeyword keyword, std::int32_t absent)
	{
		std::int32_t number = absent;
		// A malformed number fails in Verify here, while a malformed identifier in readObject only
		// makes the answer false.
		if (take(keyword))
			Verify(readNumber(number), "a malformed number in the text of a phrase");
		return number;
	}

	// Objects of the dictionary, by the tool's identifier or by name. An object that isn't mentioned is none.
	template <class TFind, class TNumber>
	bool readObject(TFind find, TNumber& object)
	{
		// find points to a member function of the dictionary, so that one template serves lexemes,
		// paradigms, conjunction rules and grammar categories.
		std::int32_t id;
		return readNumber(id) && (dictionary.*find)(id, object);
	}
	template <class TFind, class TNumber>
	bool readOptionalObject(TKeyword keyword, TFind find, TNumber& object)
	{
		object = static_cast<TNumber>(-1);
		return !take(keyword) || readObject(find, object);
	}
	bool findGrammeme(std::u16string_view name, TGrammeme& grammeme) const
	{
		grammeme = dictionary.FindGrammemeByName(name);
		return grammeme != UndefinedGrammeme;
	}
	std::optional<std::int32_t> readNamedObject(TNameIndex index)
	{
		CUnicodeString name;
		return readText(name) ? dictionary.GetDebugInfo().FindIdByName(index, name) : std::nullopt;
	}
	// A slot that has another name now is not worth the phrase.
	std::uint16_t readOptionalSlot(TKeyword keyword, TNameIndex index)
	{
		// A missing keyword and an unknown name both end as -1, which the cast turns into 65535.
		// The unknown name has been consumed by then, so reading goes on behind it.
		return static_cast<std::uint16_t>(take(keyword) ? readNamedObject(index).value_or(-1) : -1);
	}

	template <class TNumber, class TRead>
	bool readOptionalList(TKeyword keyword, CArray<TNumber>& numbers, TRead read);
	bool readOptionalGrammemes(TKeyword keyword, CArray<TGrammeme>& grammemes)
	{
		return readOptionalList(keyword, grammemes, [this](TGrammeme& grammeme) {
			CUnicodeString name;
			return readValue(name, findEndOfListedName) && findGrammeme(name, grammeme);
		});
	}

	bool readWord(CConstituentForSynthesisImpl& constituent);
	bool readSourceText(CConstituentForSynthesisImpl& constituent);
	bool readChildren(CConstituentForSynthesisImpl& constituent, int depth);
};

template <class TNumber, class TRead>
bool CStructureTextReader::readOptionalList(TKeyword keyword, CArray<TNumber>& numbers, TRead read)
{
	numbers.clear();
	if (!take(keyword))
		return true;
	// The call inside Verify moves the reader on, so the argument has to be evaluated in every
	// build.
	Verify(take(u"("), "a list without its bracket in the text of a phrase");
	while (!take(u")")) {
		TNumber number;
		if (!read(number))
			return false;
		numbers.push_back(number);
		// The answer is ignored, so commas are optional between identifiers: "( 12 15 )" reads
		// like "( 12, 15 )". Names do need them, since a name may contain blanks.
		take(u",");
	}
	return true;
}

bool CStructureTextReader::ReadSettings(CStructureForSynthesisImpl& structure)
{
	// These fields are overwritten at once and are not restored if a later step fails.
	structure.ResetSizeAndStatus = take(ResetSizeAndStatus);
	structure.KeepSourceCapitalization = take(KeepSourceCapitalization);
	structure.IsGeneratedFromText = take(IsGeneratedFromText);
	structure.RootSyntParadigmGrammeme = UndefinedGrammeme;
	if (take(RootSyntParadigm)) {
		CUnicodeString name;
		if (!readText(name) || !findGrammeme(name, structure.RootSyntParadigmGrammeme))
			return false;
	}
	return readOptionalGrammemes(RootGrammemesToSet, structure.RootGrammemesToSet) &&
	       readOptionalList(CategoriesToCopy, structure.CategoriesToCopy, [this](TGrammarCategory& category) {
			   return readObject(&CSemanticDictionary::FindGrammarCategoryByTarvikId, category);
		   });
}

bool CStructureTextReader::ReadConstituent(CConstituentForSynthesisImpl& constituent, int depth)
{
	// The root has depth 0 and readChildren gets one more for the next level, so at most MaxDepth
	// levels are read. The test comes first, which bounds the recursion whatever the text
	// contains.
	return depth < CStructureForSynthesisImpl::MaxDepth && readWord(constituent) && readSourceText(constituent) &&
	       readChildren(constituent, depth + 1);
}

bool CStructureTextReader::readWord(CConstituentForSynthesisImpl& constituent)
{
	constituent.IsBracketed = take(IsBracketed);
	constituent.IsHidden = take(IsHidden);
	// Without the keyword, Class keeps the value it had, and readSourceText treats its fields the
	// same way if their heading is missing. The constituent must therefore be a new one.
	if (take(ClassId)) {
		const std::optional<std::int32_t> number = readNamedObject(TNameIndex::LexicalClasses);
		if (!number)
			return false;
		constituent.Class = *number;
	}
	if (!readOptionalObject(LexemeId, &CSemanticDictionary::FindLexemeByTarvikId, constituent.Lexeme) ||
	    !readOptionalObject(SyntParadigm, &CSemanticDictionary::FindSyntParadigmByTarvikId, constituent.SyntParadigm) ||
	    !readOptionalGrammemes(Grammemes, constituent.Grammemes) ||
	    !readOptionalText(LeftPunctuator, constituent.LeftPunctuator) ||
	    !readOptionalText(RightPunctuator, constituent.RightPunctuator))
		return false;
	constituent.BeginPosition = readOptionalNumber(BeginPosition, -1);
	constituent.EndPosition = readOptionalNumber(EndPosition, -1);
	return true;
}

bool CStructureTextReader::readSourceText(CConstituentForSynthesisImpl& constituent)
{
	using namespace SembraEngine;
	if (!take(SourceTextData))
		return true;
	constituent.ShouldTransliterate = take(ShouldTransliterate);
	constituent.TransliterateWithMorphology = take(TransliterateWithMorphology);
	const std::int32_t type = readOptionalNumber(SegmentType, LWT_Normal);
	const std::int32_t capitalization = readOptionalNumber(SentenceCapitalization, TC_Normal);
	// Tested before the casts, so that a negative number or a capitalization above TC_AllCaps from
	// the text does not get into the enums.
	if (type < 0 || type > LWT_Count || capitalization < 0 || capitalization > TC_AllCaps)
		return false;
	constituent.SegmentType = static_cast<TLexicalWordType>(type);
	constituent.SentenceCapitalization = static_cast<TTextCapitalization>(capitalization);
	return readOptionalText(SourceText, constituent.SourceText) &&
	       readOptionalText(SegmentSourceText, constituent.SegmentSourceText) &&
	       readOptionalText(MorphoLemma, constituent.MorphoLemma);
}

bool CStructureTextReader::readChildren(CConstituentForSynthesisImpl& constituent, int depth)
{
	while (take(u"[")) {
		// The child is linked before its text is read, and constituent, child and link are used
		// again after deeper levels have added more. Constituents and links must therefore keep
		// their addresses when others are added.
		CConstituentForSynthesisImpl& child = constituent.GetStructure().AddConstituent();
		const std::uint16_t surfaceSlot = readOptionalSlot(SurfaceSlot, TNameIndex::SurfaceSlots);
		const std::uint16_t semanticSlot = readOptionalSlot(SemanticSlot, TNameIndex::SemanticSlots);
		CConstituentForSynthesisLinkImpl& link = constituent.AddChildLink(child, surfaceSlot, semanticSlot);
		if (!ReadConstituent(child, depth))
			return false;
		// Whatever no step has taken, such as a keyword out of order, comes to light here, because
		// the bracket is not next. For the root, IsAtEnd does the same.
		Verify(take(u"]"), "a child without its closing bracket in the text of a phrase");
		link.HasConjunctionWithNext = take(u"&");
		if (link.HasConjunctionWithNext &&
		    !readOptionalObject(ConjunctionRule, &CSemanticDictionary::FindConjunctionRuleByTarvikId,
		                        link.ConjunctionRule))
			return false;
	}
	// A conjunct needs another one behind it.
	return constituent.ChildLinks.empty() || !constituent.ChildLinks.back()->HasConjunctionWithNext;
}

bool writeStructure(const CStructureForSynthesisImpl& structure, const CSemanticDictionary& dictionary,
                    CUnicodeString& text)
{
	if (structure.Root == nullptr)
		return false;
	// Tested before the writer starts, as it calls itself for each level of the tree.
	Verify(structure.IsTreeSmallEnough(), "the tree of a phrase is too large");
	// The plain form is tried first, and the escaped one follows only if some text is ambiguous:
	// "see [1]" would end at 3, so it becomes "see\20;[1]". IsIncomplete does not depend on the
	// escapes and shows in the first pass, before text is touched.
	for (const bool escapesTexts : {false, true}) {
		CStructureTextWriter writer(dictionary, escapesTexts);
		writer.WriteStructure(structure);
		if (writer.IsIncomplete)
			return false;
		text = std::move(writer.Text);
		if (!writer.IsAmbiguous)
			break;
	}
	return true;
}

bool readStructure(CStructureForSynthesisImpl& structure, const CSemanticDictionary& dictionary,
                   std::u16string_view text)
{
	CStructureTextReader reader(text, dictionary);
	if (!reader.ReadSettings(structure))
		return false;
	// The old tree goes only after the settings have been read. Root becomes null before its
	// constituent is destroyed, so it does not dangle. If the constituents can't be read, a
	// partial tree stays behind, and the caller must not use it after a false answer.
	structure.Links.clear();
	structure.Root = nullptr;
	structure.Constituents.clear();
	structure.Root = &structure.AddConstituent();
	return reader.ReadConstituent(*structure.Root) && reader.IsAtEnd();
}

} // namespace

// The text chooses the direction: an empty one is filled, any other is read into this structure.
// To write, a caller must therefore pass an empty text. The local pointer holds the dictionary for
// the whole call, since writer and reader keep only references to it.
bool CStructureForSynthesisImpl::SerializeText(CUnicodeString& text, std::uint16_t language)
{
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	return text.empty() ? writeStructure(*this, dictionary.Get(), text) : readStructure(*this, dictionary.Get(), text);
}

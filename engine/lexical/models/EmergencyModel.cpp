/*
 * Gives text that has no correctly spelled reading a fallback segment: acronym, unknown word,
 * foreign word or expression. AddSegments measures a run of characters, then lets the word models
 * try repaired spellings of it, and adds a fallback if no repair succeeds. Repaired readings are
 * built in a temporary structure and moved into the real one, marked as misspelled. The second
 * model does the job for CJK text, where the unit is a single character or a foreign run. Both
 * decide by the segments already leaving the position, so they have to run after the models that
 * read real words.
 */
#include "lexical/models/EmergencyModel.h"

#include "base/ObjectRegistry.h"
#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"
#include "modules/transliteration/MorphoTransliterator.h"

using namespace Languages;

// Both models are held without ownership, so they have to outlive this one.
CEmergencyModel::CEmergencyModel(CPtr<const CContext> context, CLexicalModel& wordModel, CLexicalModel* rigidFormModel)
	: CLexicalModel(TLexicalSegmentKind::Emergency, std::move(context)),
	  WordModel(wordModel),
	  RigidFormModel(rigidFormModel)
{
}

CEmergencyModel::~CEmergencyModel() = default;

// The flag is checked for its range and otherwise has no effect here.
void CEmergencyModel::SetMorphologyFlag(int flag) { Verify(flag == 0 || flag == 1); }

void CEmergencyModel::SetTransliterationEnabled(bool isEnabled)
{
	// Cleared first, so that switching off or an unsupported language leaves null, which
	// repairTransliteration takes as "no variants".
	Transliterator = nullptr;
	if (!isEnabled)
		return;
	auto created = CreateObject<Transliteration::IMorphoTransliterator>(u"Sembra.MorphoTransliterator");
	if (created->IsLanguageSupported(GetLanguage())) {
		created->Initialize(GetLanguage());
		Transliterator = std::move(created);
	}
}

// Has nobody read anything here without a correction?
static bool lacksGoodReading(const CLexicalStructure& structure, int position)
{
	// True also when no segment leaves the position, since all_of holds for an empty list. One
	// segment that is spelled correctly, or is marked IsCompositePartChecked, is enough to make it
	// false.
	return std::ranges::all_of(structure.GetOutgoing(position), [](const CLexicalSegment* segment) {
		return segment->IsSpelledIncorrectly && !segment->IsCompositePartChecked;
	});
}

bool CEmergencyModel::IsApplicable(const CLexicalStructure& structure, int position) const
{
	return lacksGoodReading(structure, position);
}

// Up to a separator or a change of formatting. Signs like "®" go with their word.
int CEmergencyModel::findRunLength(int position, const CLexicalStructure& structure) const
{
	const int freeLength = structure.GetFreeLength(position);
	const std::u16string_view text = structure.GetText(position, position + freeLength);
	int length = 0;
	// The formatting test is skipped for the first character: a run that starts just where the
	// style changes would otherwise be empty.
	while (length < freeLength && (!IsWordSeparator(text[length]) || EmergencySymbols.Contains(text[length])) &&
	       (length == 0 || !structure.IsStyleChangeAt(position + length)))
		++length;
	return length;
}

void CEmergencyModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int freeLength = structure.GetFreeLength(position);
	if (freeLength == 0)
		return;
	int length = findRunLength(position, structure);
	// The run is empty when the first character is a separator outside EmergencySymbols. Unless
	// the position is crossed, that character becomes a run of its own, so that the code below can
	// count on a length of at least 1.
	if (length == 0) {
		if (structure.IsCrossed(position))
			return;
		length = 1;
	}

	const int end = position + length;
	// Transliteration is tried only if the script repair fails. Success of either ends the work
	// here, and no fallback competes with the repaired reading.
	if (!SpellingCorrectionsDisabled &&
	    (repairScript(position, end, structure) || repairTransliteration(position, end, structure)))
		return;
	if (structure.HasSegmentOfKind(TLexicalSegmentKind::Acronym, position, end))
		return;
	AddEmergencySegment(position, length, structure);

	// A short abbreviation may have a full stop of its own.
	const std::u16string_view text = structure.GetText().substr(position - structure.GetBegin(), freeLength);
	// For "etc. A" the run is "etc" with length 3 of 6 free characters, so "etc." is offered as
	// well and both readings stay side by side. The bound freeLength - 1 guarantees that
	// text[length + 1] exists, which also means that a full stop at the very end of the free text
	// is not tried.
	if (length < 5 && length < freeLength - 1 && text[length] == u'.' &&
	    Unicode::GetSymbolCase(text[length - 1]) == Unicode::SC_Lower && text[length + 1] != ParagraphSeparatorText[0])
		AddEmergencySegment(position, length + 1, structure);
}

// Works only where no segment leaves the position, not even a corrected one. The alphabet test
// comes last on purpose of the result, not of the search: a text without one letter of the
// language may gain readings from TryWordModel and still return false, so AddSegments goes on to
// the other fallbacks.
bool CEmergencyModel::repairScript(int begin, int end, CLexicalStructure& structure) const
{
	if (!structure.GetOutgoing(begin).empty())
		return false;
	const std::u16string_view text = structure.GetText(begin, end);
	const CUnicodeString corrected = CorrectMixedScriptLetters(GetLanguage(), text);
	return !corrected.empty() && !IsMixedScript(corrected) && TryWordModel(corrected, begin, end, structure) &&
	       GetAlphabet(GetLanguage()).ContainsAny(text);
}

bool CEmergencyModel::repairTransliteration(int begin, int end, CLexicalStructure& structure) const
{
	constexpr int maxVariantCount = 64;
	CArray<CUnicodeString> variants;
	if (!Transliterator || !Transliterator->GetVariants(structure.GetText(begin, end), maxVariantCount, variants))
		return false;
	bool isFound = false;
	// The operator |= does not short-circuit, so each variant is tried and several may add
	// readings.
	for (const CUnicodeString& variant : variants)
		isFound |= TryWordModel(variant, begin, end, structure);
	return isFound;
}

// Lets the word models read another text in place of that of the structure.
bool CEmergencyModel::TryWordModel(std::u16string_view text, int begin, int end, CLexicalStructure& structure) const
{
	// The word models see the corrected text as a small structure of its own that starts at 0, and
	// the real structure stays untouched until a reading is accepted.
	CLexicalStructure corrected(0, CEngineTextWithFormatting(text), structure.Language);
	WordModel.AddSegments(0, corrected);
	if (RigidFormModel != nullptr)
		RigidFormModel->AddSegments(0, corrected);

	bool isFound = false;
	// A copy of the list, because DetachSegment changes the arcs while the loop runs.
	const CLexicalStructure::CArcs readings = corrected.GetOutgoing(0);
	for (CLexicalSegment* reading : readings) {
		const bool isWord = DictionaryWordSegmentKinds.Contains(reading->Kind) || !reading->MorphoLemma.empty();
		// A reading has to cover the corrected text to its end; a word found in the first half
		// repairs nothing.
		if (!isWord || reading->End != corrected.GetEnd())
			continue;
		CLexicalSegmentPtr segment = corrected.DetachSegment(reading);
		segment->IsSpelledIncorrectly = true;
		// The corrected text may differ in length from the original, so the positions are set to
		// the original stretch instead of being shifted.
		segment->Begin = segment->InternalBegin = begin;
		segment->End = segment->InternalEnd = end;
		structure.AddSegment(std::move(segment));
		isFound = true;
	}
	return isFound;
}

namespace {

// OrName is an acronym that gets a second reading as an unknown name.
enum class TAcronym { No, Yes, OrName };

} // namespace

// Capitals where none are needed, or letters that nobody could pronounce.
static TAcronym classifyAcronym(const CLexicalSegment& segment, const CLexicalModel& model)
{
	const std::u16string_view text = segment.Text;
	const int length = segment.End - segment.Begin;
	int letterCount = 0, vowelCount = 0, digitCount = 0;
	for (const char16_t character : text) {
		if (LettersSets::Letters.Contains(character)) {
			++letterCount;
			vowelCount += LettersSets::Vowels.Contains(character);
		} else if (LettersSets::DecimalNumerals.Contains(character)) {
			++digitCount;
		} else if (character != u'&' && !model.IsWordSeparator(character)) {
			return TAcronym::No;
		}
	}
	const auto yesIf = [](bool condition) { return condition ? TAcronym::Yes : TAcronym::No; };
	if (letterCount == 0)
		return TAcronym::No;
	if (digitCount > 0)
		return yesIf(digitCount <= 3 && length <= 8);
	// Text with no vowels or with nothing but vowels passes in small letters too, and so does a
	// single letter.
	if (vowelCount == 0 || vowelCount == letterCount)
		return TAcronym::Yes;
	// With a Latin alphabet, "USA" is an acronym and no more, as it has three characters, while
	// "NATO" may be a name as well.
	if (segment.CaseTypes.Contains(Morphology::WCT_Upper) && length > 1 && length <= 8)
		return length > 3 && GetAlphabet(model.GetLanguage()).ContainsAll(text) ? TAcronym::OrName : TAcronym::Yes;
	// What is left needs unusual capitals or a separator at its end, such as the full stop that
	// AddSegments may include. The text is not empty here, since it has at least one letter.
	return yesIf(
		segment.CaseTypes.ContainsAny({Morphology::WCT_OccasionalProper, Morphology::WCT_ProperAndOccasionalProper}) ||
		model.IsWordSeparator(text.back()));
}

// A dictionary may say by patterns what acronyms look like.
static bool acceptsAcronym(const CSemanticDictionary* dictionary, std::u16string_view text)
{
	if (dictionary == nullptr)
		return true;
	CArray<const CLexeme*> lexemes;
	dictionary->FindLexemePatternMatch(LexicalClassAcronym, text, lexemes);
	return !lexemes.empty();
}

void CEmergencyModel::AddEmergencySegment(int begin, int length, CLexicalStructure& structure) const
{
	auto segment = std::make_unique<CLexicalSegment>(SegmentKind, begin, begin + length);
	const int expandedBegin = structure.GetExpandedBegin(begin);
	// The text comes from the expanded text, whose indices differ from positions, so both ends are
	// converted before cutting.
	segment->Text =
		structure.GetExpandedText().substr(expandedBegin, structure.GetExpandedEnd(begin + length) - expandedBegin);
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	TAcronym acronym = classifyAcronym(*segment, *this);
	if (acronym != TAcronym::No && !acceptsAcronym(GetDictionary(), segment->Text)) {
		// AddSegments has offered the run without the full stop before, so dropping this one loses
		// nothing.
		if (segment->Text.ends_with(u'.') && length > 1)
			return; // the word is there without its full stop
		acronym = TAcronym::No;
	}
	if (acronym != TAcronym::No) {
		segment->Kind = TLexicalSegmentKind::Acronym;
		segment->ClassifyingCaseTypes = segment->CaseTypes;
		segment->Lemma = LexicalClassAcronym;
	} else if (GetAlphabet(GetLanguage()).ContainsAll(segment->Text)) {
		segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
		segment->Lemma = LexicalClassUnknownWord;
	} else if (Unicode::GetLetters().ContainsAll(segment->Text)) {
		// Reached by letters outside the alphabet of the language. One digit or sign among them
		// leads to the expression below, which gets no classifying case types.
		segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
		segment->Lemma = LexicalClassForeignWord;
	} else {
		segment->Lemma = LexicalClassExpression;
	}
	if (GetDictionary() != nullptr) {
		GetDictionary()->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
		// Each lemma chosen above needs a matching pattern in the dictionary; an unmatched one
		// fails here rather than giving a segment without lexemes.
		Verify(!segment->Lexemes.empty(), "a dictionary has a lexeme for every unknown word");
	}
	// The segment has been moved away, and an equal one may have existed before, so the name is
	// built from what the structure returns.
	const CLexicalSegment* added = structure.AddOrFindSegment(std::move(segment));
	if (acronym == TAcronym::OrName && Context->UnknownNamesEnabled)
		addUnknownName(*added, structure);
}

void CEmergencyModel::addUnknownName(const CLexicalSegment& word, CLexicalStructure& structure) const
{
	auto name = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::PersonalName, word.Begin, word.End);
	name->Text = word.Text;
	name->CaseTypes = word.CaseTypes;
	name->ClassifyingCaseTypes = {Morphology::WCT_Proper};
	name->Lemma = LexicalClassUnknownName;
	if (GetDictionary() != nullptr) {
		GetDictionary()->FindLexemePatternMatch(name->Lemma, name->Text, name->Lexemes);
		// Unlike the word itself, the name is optional: a dictionary without a pattern for it just
		// yields no second reading.
		if (name->Lexemes.empty())
			return;
	}
	structure.AddOrFindSegment(std::move(name));
}

// Letters of two scripts, or a short word in a foreign one.
bool CEmergencyModel::IsMixedScript(std::u16string_view text) const
{
	// Digits are allowed but are not foreign; any other sign gives false at once. With a Latin
	// alphabet, a Cyrillic word of three letters counts as mixed, but one of five does not unless
	// a Latin letter is among them.
	const CUnicodeSet& alphabet = GetAlphabet(GetLanguage());
	bool hasForeignLetter = false;
	for (const char16_t character : text) {
		const bool isLetter = Unicode::GetLetters().Contains(character);
		if (!isLetter && !Unicode::GetDigits().Contains(character))
			return false;
		hasForeignLetter |= isLetter && !alphabet.Contains(character);
	}
	return hasForeignLetter && (text.size() <= 3 || alphabet.ContainsAny(text));
}

CCJKEmergencyModel::CCJKEmergencyModel(CPtr<const CContext> context)
	: CLexicalModel(TLexicalSegmentKind::Emergency, std::move(context))
{
}

bool CCJKEmergencyModel::IsApplicable(const CLexicalStructure& structure, int position) const
{
	return lacksGoodReading(structure, position);
}

void CCJKEmergencyModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int freeLength = structure.GetFreeLength(position);
	if (freeLength <= 0)
		return;
	const CUnicodeSet& alphabet = GetAlphabet(GetLanguage());
	const std::u16string_view text = structure.GetText(position, position + freeLength);
	const auto continuesForeignWord = [&](char16_t character) {
		return !alphabet.Contains(character) && !IsWordSeparator(character) && !IsUnicodeSpace(character) &&
		       IsValidTextCharacter(character);
	};
	const bool isForeign = !alphabet.Contains(text.front());
	int length = 1;
	// A character of the alphabet stays alone, and so does a separator. Other foreign characters
	// are gathered until a letter of the alphabet, a separator, a space or an invalid character,
	// so a Latin word inside Chinese text becomes one segment.
	if (isForeign && !IsWordSeparator(text.front())) {
		while (length < freeLength &&
		       continuesForeignWord(structure.GetExpandedText()[structure.GetExpandedBegin(position + length)]))
			++length;
	}

	auto segment = std::make_unique<CLexicalSegment>(SegmentKind, position, position + length);
	segment->Text = text.substr(0, length);
	segment->Lemma = isForeign ? LexicalClassForeignWord : LexicalClassUnknownWord;
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
	if (GetDictionary() != nullptr) {
		GetDictionary()->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
		// Without a matching lexeme the position gets no segment from here.
		if (segment->Lexemes.empty())
			return;
	}
	structure.AddOrFindSegment(std::move(segment));
}

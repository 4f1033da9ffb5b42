/*
 * Finds the user's own words at a position, from two sources in turn. The user dictionary's trie
 * is walked along the expanded text, and wherever a word could end, the entries of the node there
 * become segments if capitals and accents fit the spelling. Then, if statistics are set, longer
 * and longer stretches are looked up among the recorded forms. Both paths write into the structure
 * passed in and leave the model itself unchanged; MorphologyFlag loosens what either accepts.
 */
#include "lexical/models/UserDictionaryWordModel.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/models/RigidFormModel.h"
#include "lexical/models/TextCharacters.h"

CUserDictionaryWordModel::CUserDictionaryWordModel(CPtr<const CContext> context, int morphologyFlag)
	: CLexicalModel(TLexicalSegmentKind::RigidForm, std::move(context)), MorphologyFlag(morphologyFlag != 0)
{
	// The methods below use the dictionary without a test for null, so this check has to stand
	// here. The parameter has been moved into the base class by now and can't be asked.
	Verify(GetDictionary() != nullptr, "user dictionaries continue a dictionary");
}

void CUserDictionaryWordModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int begin = structure.GetExpandedBegin(position);
	const char16_t first = structure.GetText()[position - structure.GetBegin()];
	// Inside of a ligature the expanded begin leads back to another position, so no word starts
	// there; nor does one where no free text is left.
	if (structure.GetOriginalPosition(begin) != position || structure.GetFreeLength(position) == 0 || IsGap(first))
		return;
	AddUserDictionaryWords(position, structure);
	if (UserFrequencyStatistics != nullptr)
		AddStatisticsWords(position, structure);
}

// --- The user dictionary

void CUserDictionaryWordModel::AddUserDictionaryWords(int position, CLexicalStructure& structure) const
{
	const TNode* node = &GetDictionary()->UserDictionary().Table<TNode>(&CUserDictionaryHeader::RigidForms);
	const int begin = structure.GetExpandedBegin(position);
	// Counted in expanded characters, so a ligature counts with all its letters, while the ends of
	// segments are original positions.
	const int limit = structure.GetExpandedEnd(position + structure.GetFreeLength(position)) - begin;
	const std::u16string_view text = structure.GetExpandedText().substr(begin, limit);

	// A word may hold signs and spaces: it ends wherever one could, if the dictionary has it.
	int length = 0, end = position;
	while (true) {
		const char16_t character = GetTrieCharacter(text[length], GetLanguage());
		// The node stands for the text before length, so its words are emitted before the step to
		// the child. In "ab-cd", with the hyphen as a separator, "ab" is tried at length 2, and
		// the walk goes on to the whole at 5.
		if (length > 0 && (IsWordSeparator(character) || Context->NonAlphanumerics.Contains(text[length - 1]) ||
		                   structure.IsStyleChangeAt(end)))
			EmitUserWords(*node, position, end, text.substr(0, length), structure);
		node = node->FindChild(character);
		if (node == nullptr)
			return;
		end = structure.GetOriginalPosition(begin + ++length);
		// Here the word must end, whatever follows, and the node just reached is emitted after the
		// loop. The limit is tested first, as text[length] can't be read at it.
		if (length >= limit || text[length] == ParagraphSeparatorText.front() || structure.IsIndexChangeAt(end))
			break;
	}
	EmitUserWords(*node, position, end, text.substr(0, length), structure);
}

// Are all capitals of the spelling capitals of the text, too?
static bool KeepsSpellingCapitals(std::u16string_view text, std::u16string_view spelling)
{
	// Each side skips its own blanks, so a different number of them doesn't shift the comparison.
	const auto skipBlanks = [](std::u16string_view& rest) {
		while (!rest.empty() && IsBlank(rest.front()))
			rest.remove_prefix(1);
		return !rest.empty();
	};
	// Stops when either side runs out. The spelling "McKay" accepts "McKay" and "MCKAY", but
	// "Mckay" fails at the K.
	while (skipBlanks(text) && skipBlanks(spelling)) {
		if (Unicode::IsUpperCase(spelling.front()) && !Unicode::IsUpperCase(text.front()))
			return false;
		text.remove_prefix(1);
		spelling.remove_prefix(1);
	}
	return true;
}

// The text may have an accent that the spelling lacks, but not the other way round.
static bool hasAccentsOf(std::uint16_t language, std::u16string_view text, std::u16string_view spelling)
{
	const auto isSame = [language](char16_t first, char16_t second) {
		return Unicode::AreCaseInsensitiveEqual(first, second, language, Unicode::SP_Only);
	};
	// Compared index by index over the shorter length. If é drops to e in the language, the text
	// "café" fits the spelling "cafe", while the text "cafe" fails against "café", as plain
	// differs from the spelling's own letter.
	for (std::size_t i = 0; i < std::min(text.size(), spelling.size()); ++i) {
		if (isSame(text[i], spelling[i]))
			continue;
		const char16_t plain = Unicode::DropInternationalAccent(spelling[i], language);
		if (!isSame(Unicode::DropInternationalAccent(text[i], language), plain))
			return true; // another form of the word
		if (plain != spelling[i])
			return false;
	}
	return true;
}

// MorphologyFlag waives the test of capitals, not that of accents.
bool CUserDictionaryWordModel::fitsSpelling(std::u16string_view text, std::u16string_view spelling) const
{
	return (MorphologyFlag || KeepsSpellingCapitals(text, spelling)) && hasAccentsOf(GetLanguage(), text, spelling);
}

void CUserDictionaryWordModel::EmitUserWords(const TNode& node, int begin, int end, std::u16string_view text,
                                             CLexicalStructure& structure) const
{
	const std::span<const CUserWordEntry> entries = node.GetValues();
	CArray<CLexicalSegmentPtr> segments;
	for (std::size_t i = 0; i < entries.size(); ++i) {
		const std::int32_t number = entries[i].Lexeme;
		// A lexeme may have several entries at one node and is handled at the first. For the
		// numbers 7, 9, 7 the last is skipped, but subspan(i) below still shows it to the grammar
		// test of the first.
		const auto isSame = [number](const CUserWordEntry& entry) { return entry.Lexeme == number; };
		if (std::ranges::any_of(entries.first(i), isSame))
			continue;
		const CLexeme& lexeme = *GetDictionary()->GetLexeme(number);
		const std::u16string_view spelling = lexeme.GetLemma();
		if (!fitsSpelling(text, spelling))
			continue;

		const bool isInflected = lexeme.IsInflectedUserWord();
		auto segment =
			std::make_unique<CLexicalSegment>(isInflected ? TLexicalSegmentKind::Word : SegmentKind, begin, end);
		segment->Text = structure.GetText(begin, end);
		segment->Lemma = segment->MorphoLemma = spelling;
		segment->Lexemes.push_back(&lexeme);
		// CaseTypes come from the text as written, ClassifyingCaseTypes from the dictionary's
		// spelling.
		segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
		segment->ClassifyingCaseTypes = CalculateCapitalizationTypes(spelling);
		// An inflected word is dropped if no grammar value is found for its form; a rigid one
		// needs none.
		if (!isInflected || AddPredictedGrammarValues(*segment, entries.subspan(i)))
			segments.push_back(std::move(segment));
	}

	MergeIntoEarlierSegments(segments);
	for (CLexicalSegmentPtr& segment : segments) {
		CArray<CLexicalSegmentPtr> variants;
		// The variants are made before AddSegment takes the segment over. A lone full stop has
		// none, since nothing would remain of it.
		if (text.size() > 1 && text.back() == u'.')
			segment->CreateVariantsWithoutLastCharacter(GetDictionary(), variants);
		structure.AddSegment(std::move(segment));
		for (; !variants.empty(); variants.pop_back())
			structure.AddOrFindSegment(std::move(variants.back()));
	}
}

// The dictionary says how the word is inflected by its lemma alone; the morphology knows what a form with this lemma
// may be.
bool CUserDictionaryWordModel::AddPredictedGrammarValues(CLexicalSegment& segment,
                                                         std::span<const CUserWordEntry> entries) const
{
	using namespace Morphology;
	// Tested here, so a context without a convertor is refused at the first inflected word that
	// fits, not at construction.
	Verify(Context->GrammarValueConvertor != nullptr, "inflected words need a grammar value convertor");
	const CLexeme& lexeme = *segment.Lexemes.front();
	// Both lemmas are compared as trie texts. A stored id that resolves to null counts as an empty
	// lemma.
	const auto isLemma = [this](std::u16string_view lemma, TObjectId stored) {
		const auto* text = ResolveObjectId<char16_t>(&GetDictionary()->UserDictionary().Header(), stored);
		return GetTrieText(lemma, GetLanguage()) ==
		       GetTrieText(text != nullptr ? std::u16string_view(text) : std::u16string_view(), GetLanguage());
	};

	CArray<CWordAnalysisPtr> analyses;
	Context->Morphology->PredictWordAnalyses(segment.Text,
	                                         AF_Predicted | AF_OptionalAccents | AF_RareForms | AF_NoCompounds |
	                                             AF_AnyCase | (MorphologyFlag ? 0u : AF_ExactSpelling),
	                                         analyses, 1);
	for (const CWordAnalysisPtr& analysis : analyses) {
		// An analysis counts if some entry of this very lexeme has its lemma; entries of other
		// lexemes at the node don't help.
		if (std::ranges::none_of(entries, [&](const CUserWordEntry& entry) {
				return entry.Lexeme == lexeme.GetNumber() && isLemma(analysis->GetLemma(), entry.Lemma);
			}))
			continue;
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant)
			segment.GrammarValueSets.push_back(
				Context->GrammarValueConvertor->ConvertMorphologyValue(analysis->GetVariantGrammarValue(variant)));
	}
	CompactGrammarValueSets(segment.GrammarValueSets);
	// Removes what the lexeme can't have. If no set is left, the answer is false and the caller
	// drops the segment.
	erase_if(segment.GrammarValueSets,
	         [&lexeme](const CGrammarValueSet& set) { return !LexemeFitsGrammarValueSet(lexeme, set); });
	return !segment.GrammarValueSets.empty();
}

// --- Recorded words

// The text of a candidate, with pairs of apostrophes and hyphens as single signs.
static CUnicodeString getCandidateText(int begin, int end, const CLexicalStructure& structure)
{
	const int expandedBegin = structure.GetExpandedBegin(begin);
	const std::u16string_view text =
		structure.GetExpandedText().substr(expandedBegin, structure.GetExpandedEnd(end) - expandedBegin);
	CUnicodeString result;
	for (std::size_t i = 0; i < text.size(); ++i) {
		// The second sign of a pair is skipped: "a--b" becomes "a-b", and of three hyphens two
		// remain. So the size of the result can't be used to reckon positions.
		const bool isPair = i + 1 < text.size() && text[i] == text[i + 1] && (text[i] == u'\'' || text[i] == u'-');
		result += isPair && text[i] == u'\'' ? u'"' : text[i];
		i += isPair;
	}
	return result;
}

// Takes one more character and what can't be separated from it.
int CUserDictionaryWordModel::findCandidateEnd(int position, int length, int limit,
                                               const CLexicalStructure& structure) const
{
	// Takes at least one character, so the loop of AddStatisticsWords moves on with each call.
	++length;
	while (length < limit && !IsWordSeparator(structure.GetExpandedCharacter(position + length)) &&
	       !Context->NonAlphanumerics.Contains(structure.GetExpandedCharacter(position + length - 1)) &&
	       !structure.IsStyleChangeAt(position + length))
		++length;
	return length;
}

void CUserDictionaryWordModel::AddStatisticsWords(int position, CLexicalStructure& structure) const
{
	const int limit = structure.GetFreeLength(position);
	std::size_t longest = 0;
	for (int length = 0; length < limit;) {
		length = findCandidateEnd(position, length, limit, structure);
		const int end = position + length;
		const CUnicodeString text = getCandidateText(position, end, structure);
		// Since pairs become single signs, a longer stretch can give a text that is no longer than
		// before; it isn't looked up again.
		if (text.size() > longest) {
			longest = text.size();
			const bool mayGoOn = LookUpStatisticsForms(text, position, length, structure);
			// The search ends when no recorded form goes on and a word can end here. If it can't,
			// the stretch still grows.
			if (!mayGoOn && CanWordEndAt(end, structure))
				return;
		}
		// GetCharacterBefore(end + 1) is the character at end, so no stretch goes on over the end
		// of a paragraph or a change of index.
		if (end < structure.GetEnd() &&
		    (structure.GetCharacterBefore(end + 1) == ParagraphSeparatorText.front() || structure.IsIndexChangeAt(end)))
			return;
	}
}

// Judges by the character that follows the end. Of two apostrophes the first lets a word end
// before it and the second doesn't, so the pair isn't split.
bool CUserDictionaryWordModel::CanWordEndAt(int position, const CLexicalStructure& structure) const
{
	const char16_t character = position < structure.GetEnd() ? structure.GetCharacterBefore(position + 1) : u'\0';
	if (IsBlank(character))
		return true;
	// A doubled apostrophe is a quotation mark.
	if (structure.GetExpandedCharacter(position) == u'\'')
		return position == structure.GetBegin() || structure.GetExpandedCharacter(position - 1) != u'\'';
	return Context->NonAlphanumerics.Contains(character);
}

bool CUserDictionaryWordModel::LookUpStatisticsForms(std::u16string_view text, int begin, int length,
                                                     CLexicalStructure& structure) const
{
	bool hasLongerForm = false;
	UserFrequencyStatistics->ForEachWrittenForm(GetTrieText(text, GetLanguage()), [&](std::u16string_view form) {
		const auto [isMatch, isCaseMismatch] = MatchesDictionarySpelling(*Context, text, form);
		// A mismatch of case passes if MorphologyFlag is set or corrections are allowed. A form
		// refused here doesn't count as a longer one either.
		if (!isMatch || (isCaseMismatch && !MorphologyFlag && SpellingCorrectionsDisabled))
			return;
		// Measured against the candidate text, where pairs are single signs, and not against
		// length.
		if (form.size() > text.size())
			hasLongerForm = true;
		else
			AddStatisticsWordSegment(begin, length, structure, isCaseMismatch, form);
	});
	return hasLongerForm;
}

// The recorded form decides between unknown word and unknown name, as the text itself may have a
// capital for another reason, such as the start of a sentence.
void CUserDictionaryWordModel::AddStatisticsWordSegment(int begin, int length, CLexicalStructure& structure,
                                                        bool isCaseMismatch, std::u16string_view form) const
{
	const CWordCaseTypes caseTypes = CalculateCapitalizationTypes(form);
	const bool isWord = caseTypes.Contains(Morphology::WCT_Lower);
	auto segment = std::make_unique<CLexicalSegment>(
		isWord ? TLexicalSegmentKind::Emergency : TLexicalSegmentKind::PersonalName, begin, begin + length);
	segment->Lemma = isWord ? LexicalClassUnknownWord : LexicalClassUnknownName;
	segment->Text = structure.GetText(begin, begin + length);
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	segment->ClassifyingCaseTypes = caseTypes;
	segment->IsSpelledIncorrectly = isCaseMismatch && !MorphologyFlag;
	// Lemma and Text are its input, so they must be set before.
	GetDictionary()->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
	structure.AddSegment(std::move(segment));
}

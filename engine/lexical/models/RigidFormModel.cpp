/*
 * Looks up dictionary forms at a text position by walking a trie with several nodes at once, so
 * that a space can be taken as part of a spelling or passed over. Wherever the text has a border,
 * the lexemes at the nodes reached are compared with their spelling by MatchesDictionarySpelling,
 * because the trie works on simplified characters. Matches are gathered in a list, which
 * addSegments moves into the structure. Lengths count characters of the expanded text, while begin
 * and end are positions in the original text; the two must not be mixed.
 */
#include "lexical/models/RigidFormModel.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/WordTries.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;
using TNode = CTrieNode<std::int32_t>;
using TNodes = CShortArray<const TNode*, 10>;

CRigidFormModel::CRigidFormModel(CPtr<const CContext> context, int morphologyFlag)
	: CLexicalModel(TLexicalSegmentKind::RigidForm, std::move(context)),
	  IsCJK(Context->IsLanguage({PL_Chinese, PL_Japanese})),
	  MorphologyFlag(morphologyFlag != 0)
{
	Verify(GetDictionary() != nullptr, "rigid forms come from a dictionary");
}

// Texts may have spaces that the spelling lacks.
static bool isSkippable(char16_t character)
{
	// An embedded object or an invalid character is passed over like a space. A line break is not:
	// the walk survives it only where the trie has it.
	return (IsUnicodeSpace(character) && !IsLineBreak(character)) || character == 0xFFFC ||
	       (character != u'\t' && !IsLineBreak(character) && !IsValidTextCharacter(character));
}

static void step(TNodes& nodes, char16_t character)
{
	const bool mayStay = isSkippable(character);
	// Going backwards keeps the remaining indexes valid when a node is erased, and nodes appended
	// for this character are not stepped with it a second time.
	for (int i = nodes.size(); i-- > 0;) {
		const TNode* next = nodes[i]->FindChild(character);
		if (mayStay) {
			// Of many spaces in a row any may be the one that the spelling has.
			if (next != nullptr)
				AddOnce(nodes, next);
		} else if (next != nullptr) {
			nodes[i] = next;
		} else {
			nodes.erase(nodes.begin() + i);
		}
	}
}

// Is there a border between the last character and the next one, in small letters?
bool CRigidFormModel::canEndBefore(char16_t next, char16_t last) const
{
	// Chinese and Japanese put no spaces between words, so a form may end anywhere. A form that
	// ends in a sign needs no separator behind it.
	return IsCJK || IsWordSeparator(next) || Context->NonAlphanumerics.Contains(last);
}

void CRigidFormModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int begin = structure.GetExpandedBegin(position);
	const int limit = structure.GetExpandedEnd(position + structure.GetFreeLength(position)) - begin;
	// If the expanded begin maps back to another position, no form starts here.
	if (structure.GetOriginalPosition(begin) != position || limit <= 0)
		return;
	const std::u16string_view text = structure.GetExpandedText().substr(begin);
	if (IsGap(text.front()))
		return;

	TNodes nodes;
	nodes.push_back(&GetDictionary()->Header().Table<TNode>(GetDictionary()->Header().RigidForms));
	CArray<CLexicalSegmentPtr> segments;
	const auto emit = [&](int end, int length) {
		for (const TNode* node : nodes) {
			for (const std::int32_t lexeme : node->GetValues())
				emitRigidForm(*GetDictionary()->GetLexeme(lexeme), position, end, text.substr(0, length), structure,
				              segments);
		}
		addSegments(segments, structure);
	};

	int length = 0, end = position;
	while (true) {
		const char16_t character = GetTrieCharacter(text[length], GetLanguage());
		// The border is tested before the step, while the nodes still stand for the text before
		// this character. At length 0 end equals position, which keeps text[length - 1] from being
		// read. In "in front of" the space behind "in" is a border, so "in" is tried as a form of
		// its own before the walk goes on.
		if (end > position && !IsUnicodeSpace(text[length - 1]) &&
		    (canEndBefore(character, text[length - 1]) || structure.IsStyleChangeAt(end)))
			emit(end, length);
		step(nodes, character);
		end = structure.GetOriginalPosition(begin + ++length);
		if (nodes.empty())
			return;
		// The limit is compared first, so text[length] is not read beyond it. These stops count as
		// borders themselves, and the last emit makes no further test.
		if (length >= limit || text[length] == ParagraphSeparatorText.front() || structure.IsIndexChangeAt(end))
			break;
	}
	emit(end, length);
}

void CRigidFormModel::emitRigidForm(const CLexeme& lexeme, int begin, int end, std::u16string_view text,
                                    CLexicalStructure& structure, CArray<CLexicalSegmentPtr>& segments) const
{
	const std::u16string_view spelling = lexeme.GetLemma();
	if (spelling.starts_with(u'#'))
		return;
	const auto [isMatch, isCaseMismatch] = MatchesDictionarySpelling(*Context, text, spelling);
	// A missing capital drops the form if corrections are disabled and MorphologyFlag is false.
	// With the flag set it is accepted and not marked as an error.
	if (!isMatch || (isCaseMismatch && !MorphologyFlag && SpellingCorrectionsDisabled))
		return;

	auto segment = std::make_unique<CLexicalSegment>(SegmentKind, begin, end);
	segment->Text = text;
	segment->Lemma = segment->MorphoLemma = spelling;
	segment->Lexemes.push_back(&lexeme);
	segment->CaseTypes = CalculateCapitalizationTypes(text);
	segment->ClassifyingCaseTypes = CalculateCapitalizationTypes(spelling);
	segment->IsSpelledIncorrectly = isCaseMismatch && !MorphologyFlag;
	segment->IsSureGrammatical = !lexeme.CanBeIdiomatic() && !lexeme.HasNormalMeaning();
	if (lexeme.IsWaitingForMorphology()) {
		segment->Kind = TLexicalSegmentKind::Word;
		segment->IsWaitingForMorphology = true;
	}
	// The new segment is not in the structure yet, so glue removes what was put there earlier and
	// not this one. A form with a space or a wrong spelling leaves the other readings in place.
	if (std::ranges::none_of(text, IsUnicodeSpace) && !segment->IsSpelledIncorrectly)
		glue(begin, end, structure);
	segments.push_back(std::move(segment));
}

// "e.g." is not read as its letters and full stops.
void CRigidFormModel::glue(int begin, int end, CLexicalStructure& structure) const
{
	const CUnicodeSet& separators = GetDictionary()->SeparatorCharacters();
	// Taken from the original text, so that its indexes can be added to begin. If the full stop is
	// a separator, "e.g." shrinks to "e.g", which still holds one, and the segments inside those
	// three characters go. "etc." shrinks to "etc", and nothing is deleted.
	const std::u16string_view text = structure.GetText(begin, end);
	std::size_t first = 0, last = text.size();
	while (first < last && separators.Contains(text[first]))
		++first;
	while (last > first + 1 && separators.Contains(text[last - 1]))
		--last;
	if (first < last && separators.ContainsAny(text.substr(first, last - first)))
		structure.DeleteSegmentsInside(begin + static_cast<int>(first), begin + static_cast<int>(last));
}

void CRigidFormModel::addSegments(CArray<CLexicalSegmentPtr>& segments, CLexicalStructure& structure) const
{
	MergeIntoEarlierSegments(segments);
	for (CLexicalSegmentPtr& segment : segments) {
		CArray<CLexicalSegmentPtr> variants;
		// The last full stop may also end the sentence, so variants without it are added. They
		// must be made before the segment is moved into the structure.
		if (segment->End - segment->Begin > 1 && segment->Text.back() == u'.' &&
		    structure.GetCharacterBefore(segment->End) == u'.')
			segment->CreateVariantsWithoutLastCharacter(GetDictionary(), variants);
		structure.AddOrFindSegment(std::move(segment));
		for (; !variants.empty(); variants.pop_back())
			structure.AddOrFindSegment(std::move(variants.back()));
	}
	segments.clear();
}

// Is the last character before the index that is no space a separator?
static bool followsSeparator(const CUnicodeSet& separators, std::u16string_view text, std::size_t index)
{
	while (index > 0 && IsUnicodeSpace(text[index - 1]))
		--index;
	return index > 0 && separators.Contains(text[index - 1]);
}

CSpellingMatch MatchesDictionarySpelling(const LexicalAnalyser::CDictionaryContext& context, std::u16string_view text,
                                         std::u16string_view spelling)
{
	Verify(context.Dictionary != nullptr, "spellings come from a dictionary");
	const CUnicodeSet& separators = context.Dictionary->SeparatorCharacters();
	const auto toLower = [&context](char16_t character) {
		return Unicode::ConvertToLowerCase(character, context.Language, Unicode::SP_Only);
	};
	bool isCaseMismatch = false;
	// The two indexes move separately where one side has a space more. The end of the text ends
	// the comparison, so an empty text matches.
	for (std::size_t i = 0, j = 0; i < text.size();) {
		// Text left over behind the spelling is no match, even if it is a space.
		if (j >= spelling.size())
			return {};
		const char16_t written = text[i], expected = spelling[j];
		const bool isSpace = IsUnicodeSpace(written), isSpaceExpected = IsUnicodeSpace(expected);
		if (isSpace && !isSpaceExpected) { // one too many
			// With "e. g." for "e.g." the space meets the "g" behind a full stop, so it is passed
			// over in the text alone.
			if (!separators.Contains(expected) && !followsSeparator(separators, spelling, j))
				return {};
			++i;
			continue;
		}
		if (!isSpace && isSpaceExpected) { // one is missing
			// The reverse case: with "e.g." for "e. g." the spelling alone moves on.
			if (!separators.Contains(written) && !followsSeparator(separators, text, i))
				return {};
			++j;
			continue;
		}
		// Where the spelling has a sign, the written character is not compared. The trie has
		// already decided about it when a rigid form is checked.
		if (!isSpace && !context.NonAlphanumerics.Contains(expected) && written != expected) {
			if (GetTrieCharacter(expected, context.Language) != toLower(written))
				return {};
			// A capital too many is no mismatch: "english" for "English" is one, "ENGLISH" is not.
			isCaseMismatch |= Unicode::IsUpperCase(expected) && !Unicode::IsUpperCase(written);
		}
		++i;
		++j;
	}
	return {true, isCaseMismatch};
}

/*
 * Holds a stretch of a document as text for the engine, gathers its translated sentences and
 * writes them into a copy of the document. Markup import and replaced asterisks can make the text
 * differ from the document, so there are two kinds of offsets: converted ones, which count in the
 * page's text, and old ones, which count in the document. The position map of Markup connects
 * them, and copyMap accounts for debug markup that was cut out of the copy. Sentences and names
 * must be there before WriteResults, which runs once. When loading an archive, text and offset
 * come before names and sentences, which are checked against them.
 */
#include "services/translation/EngineTextPage.h"

#include "base/ObjectRegistry.h"
#include "base/SerializeArray.h"
#include "context/AnalysisStatistics.h"
#include "context/EngineContext.h"
#include "lexical/graph/TextDocumentMarkupImporter.h"
#include "lexical/markup/DebugMarkupParser.h"
#include "services/translation/ListWithGaps.h"

#include <ranges>

using namespace Text;

static constexpr std::u16string_view OptionSection = u"DocumentTranslation";

// --- Reading the document

CEngineTextPage::CEngineTextPage(const CPtr<ITextDocument>& document, const ITextPosition& begin,
                                 const ITextPosition& end)
	: Offset(begin.GetOffset()), Text(begin, end), document(document), begin(begin.Clone()), end(end.Clone())
{
	Verify(document == &begin.GetDocument(), "a page of another document");
	InitializeText();
}

void CEngineTextPage::importMarkup()
{
	const CPtr<ITextPosition> documentBegin = document->GetBegin();
	CTextDocumentMarkupImporter(*begin, *end, *documentBegin)
		.Import(Markup, Text.Text, &GetCurrentEngineContext().Source().Dictionary.Get());
}

// The option lists characters by their hexadecimal codes.
static CUnicodeString readAsteriskReplacement(const CEngineDebugInfoIni& options)
{
	CArray<CUnicodeString> items;
	SplitOptionList(options.GetValue(OptionSection, u"ReplaceAsteriskWith"), items);
	CUnicodeString replacement;
	// The items 28 and 29 give an opening and a closing bracket. Items that are no number, or
	// zero, are dropped, and if nothing is left the asterisks stay.
	for (const CUnicodeString& item : items) {
		std::int32_t code = 0;
		if (ParseNumber(item, code, 16) && code != 0)
			replacement += static_cast<char16_t>(code);
	}
	return replacement;
}

void CEngineTextPage::InitializeText()
{
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	// The markup is imported first, so that replaceAsterisks can move it together with the text.
	if (!options.IsOn(OptionSection, u"DoNotUseTextObjectsMarkup"))
		importMarkup();
	if (const CUnicodeString replacement = readAsteriskReplacement(options); !replacement.empty())
		replaceAsterisks(replacement);
}

// Where one sign gives way to several, the text grows, and everything that refers to it moves.
void CEngineTextPage::replaceAsterisks(std::u16string_view replacement)
{
	constexpr char16_t asterisk = u'*';
	const int length = static_cast<int>(replacement.size());
	// One sign for one keeps the length, so no range or map has to move.
	if (length == 1) {
		std::ranges::replace(Text.Text, asterisk, replacement.front());
		return;
	}
	CArray<std::int32_t> places;
	CUnicodeString newText;
	CArray<std::int32_t> newStyles;
	// With a replacement of two signs, "a*b" becomes four characters and places holds 1. Each new
	// sign takes the style of its asterisk, which keeps one style per character.
	for (int i = 0; i < Text.Text.Length(); ++i) {
		const bool isReplaced = Text.Text[i] == asterisk;
		if (isReplaced)
			places.push_back(i);
		newText += isReplaced ? replacement : std::u16string_view(&Text.Text[i], 1);
		newStyles.insert(newStyles.end(), isReplaced ? length : 1, Text.GetCharacterStyle(i));
	}
	if (places.empty())
		return;

	// The additional position stands for the end of the text, since a range may end there. The
	// lambda sees places and the text by reference, so each map uses their values at the time of
	// the call.
	const auto makeMap = [&](int base) {
		CTextPositionMap map(base, Text.Text.Length() + 1);
		map.ExpandCharacters(places, length);
		return map;
	};
	// The ranges of Text count from the page's begin, those of Markup from the document's. So the
	// first map has base 0, and places are shifted by Offset before the second one is made. The
	// text is exchanged last because both maps need its old length.
	MoveMarkedRanges(Text, makeMap(0));
	for (std::int32_t& place : places)
		place += Offset;
	Markup.ApplyPositionMap(makeMap(Offset));
	Text.Text = std::move(newText);
	Text.CharacterStyles = std::move(newStyles);
}

// --- Debug markup

// Takes intervals of the copy away, but never a paragraph: both documents have the same ones.
static CArray<CTextPositionMap::CRange> RemoveMarkupIntervals(std::span<const CTextPositionMap::CRange> markup,
                                                              const ITextPosition& copyBegin, int offset)
{
	ITextDocument& target = copyBegin.GetDocument();
	// The distance between the same character in the source and in the copy, as long as nothing
	// has been removed: a page at 100 whose copy starts at 130 gives 30.
	const int shift = copyBegin.GetOffset() - offset;
	CArray<CTextPositionMap::CRange> removed;
	for (const auto& [begin, end] : markup) {
		for (int i = begin; i < end; ++i) {
			if (target.GetPiece(i + shift, i + shift + 1).front() == ParagraphSeparator)
				continue;
			// Neighbouring characters grow into one range. Markup from 10 to 14 with a paragraph
			// separator at 12 gives 10 to 12 and 13 to 14.
			if (!removed.empty() && removed.back().End == i)
				++removed.back().End;
			else
				removed.push_back({i, i + 1});
		}
	}
	// Going from the back keeps the offsets of the ranges that are still to be removed.
	for (const auto& [begin, end] : removed | std::views::reverse)
		target.ReplaceText(*target.GetPosition(begin + shift), *target.GetPosition(end + shift), u"");
	return removed;
}

void CEngineTextPage::ApplyDebugMarkup(const CSemanticDictionary& dictionary, const CPtr<ITextPosition>& copyBegin)
{
	CDebugMarkupParser parser;
	parser.Initialize(dictionary);
	parser.Parse(Text.Text, Offset);
	CArray<CTextPositionMap::CRange> markup; // in the document
	// The parser's intervals count from the page's begin. They are turned into document offsets
	// before FillTextMarkup gets Markup and Text to work on.
	for (const CDebugMarkupInterval& interval : parser.GetMarkupIntervals())
		markup.push_back({Markup.PositionMap().GetOldBegin(Offset + interval.Begin),
		                  Markup.PositionMap().GetOldEnd(Offset + interval.End)});
	parser.FillTextMarkup(Markup, Text);
	// CheckMarkup keeps what was parsed, even where Markup itself is emptied for a check.
	CheckMarkup.CopyFrom(Markup);
	if (GetCurrentEngineContext().IsDebugMarkupChecked)
		Markup.Clear(); // the positions stay
	// Without a copy there is nothing to cut, and copyMap stays as it was. The map is one longer
	// than the page, to cover its end position.
	if (copyBegin) {
		CTextPositionMap map(Offset, begin->GetDistanceTo(*end) + 1);
		map.RemoveRanges(RemoveMarkupIntervals(markup, *copyBegin, Offset));
		copyMap = std::move(map);
	}
}

// --- Results

CSentenceInParallelText& CEngineTextPage::AddSentence(const CTargetLexicalStructure& structure,
                                                      const CSentenceAnalysisStatistics* statistics)
{
	Verify(!isWritten, "a sentence comes too late for its page");
	const int sentenceBegin = structure.SourceBegin, sentenceEnd = structure.SourceEnd;
	Verify(Offset <= sentenceBegin && sentenceBegin <= sentenceEnd && sentenceEnd <= Offset + Text.Text.Length(),
	       "a sentence of another page");
	const CMemoryManagerSwitcher defaultManager; // the page outlives the analysis
	auto sentence = std::make_unique<CSentenceInParallelText>(
		sentenceBegin, sentenceEnd,
		std::u16string_view(Text.Text).substr(sentenceBegin - Offset, sentenceEnd - sentenceBegin),
		Markup.PositionMap());
	sentence->SetFromTargetLexicalStructure(&structure, statistics);

	const auto isBefore = [&](const auto& other) { return other->ConvertedSourceEnd <= sentenceBegin; };
	const auto isBehind = [&](const auto& other) { return other->ConvertedSourceBegin >= sentenceEnd; };
	// The binary search needs the list sorted and free of overlaps, and the insertion keeps it so
	// by replacing what the new sentence overlaps. Adding 10 to 25 to the sentences 0 to 10, 10 to
	// 20 and 20 to 30 leaves 0 to 10 and 10 to 25.
	const auto first = std::ranges::partition_point(Sentences, isBefore);
	const auto behind = std::find_if(first, Sentences.end(), isBehind);
	// The sentence is held by pointer, so later insertions don't move it. The returned reference
	// ends when an overlapping sentence replaces it.
	return **Sentences.insert(Sentences.erase(first, behind), std::move(sentence));
}

CPtr<ITextPosition> CEngineTextPage::WriteResults(const ITextPosition& copyBegin, bool isUpdate)
{
	Verify(static_cast<bool>(document), "a page without a document");
	Verify(!isWritten, "a page is written once");
	const CMemoryManagerSwitcher defaultManager;
	WriteProperNames();
	CPtr<ITextPosition> translationEnd = WriteSentences(copyBegin, isUpdate);
	isWritten = true;
	return translationEnd;
}

void CEngineTextPage::WriteProperNames()
{
	using namespace TextAttributes;
	// The stable sort leaves names with the same range in the order in which they were added, so
	// the order of writing is definite.
	std::ranges::stable_sort(ProperNames, {}, [](const CProperName& name) { return std::pair(name.Begin, name.End); });
	CStringMap<CPtr<IProperNameInText>> attributes; // one for each name
	for (const CProperName& name : ProperNames) {
		// The lookup creates a null entry for a new name. A name that occurs twice gets one
		// object, set on both ranges.
		CPtr<IProperNameInText>& attribute = attributes[name.Name];
		if (!attribute) {
			attribute = CreateObject<IProperNameInText>(ProperNameInText);
			attribute->SetName(name.Name);
		}
		const CTextPositionMap& map = Markup.PositionMap();
		document->SetRangeAttribute(ProperNameInText, attribute, *document->GetPosition(map.GetOldBegin(name.Begin)),
		                            *document->GetPosition(map.GetOldEnd(name.End)));
	}
}

// The document remembers the next number that is free.
static CPageWriting::CSentenceIds takeSentenceIds(ITextDocument& document,
                                                  std::span<const std::unique_ptr<CSentenceInParallelText>> sentences)
{
	using TextAttributes::LastSentenceId;
	const CPtr<ITextPosition> begin = document.GetBegin();
	const CPtr<ITextRange> known = document.FindAttribute(LastSentenceId, *begin);
	// Numbering starts at 0 in a document without the attribute. If 7 is stored and three
	// sentences have statistics, they get 7, 8 and 9, and 10 is stored. Sentences without
	// statistics get no number.
	int next = known ? document.GetIntegerAttribute(LastSentenceId, *known->GetBegin()) : 0;
	CPageWriting::CSentenceIds ids;
	for (const std::unique_ptr<CSentenceInParallelText>& sentence : sentences) {
		if (sentence != nullptr && sentence->Statistics != nullptr)
			ids[sentence->Statistics] = next++;
	}
	document.SetIntegerAttribute(LastSentenceId, next, *begin, *document.GetEnd());
	return ids;
}

static void removeLinks(ITextDocument& document, int begin, int end)
{
	for (const std::u16string_view name : {TextAttributes::SentenceInText, TextAttributes::WordInParallelText})
		document.SetRangeAttribute(name, nullptr, *document.GetPosition(begin), *document.GetPosition(end));
}

// An update of the earlier page has to take these sentences along. A link whose sentence isn't written after all does
// no harm: at worst another one is translated again.
static void linkToEarlierPages(std::span<const std::unique_ptr<CSentenceInParallelText>> sentences,
                               const CPageWriting& page, int pageBegin)
{
	for (const std::unique_ptr<CSentenceInParallelText>& sentence : sentences) {
		if (sentence == nullptr || sentence->Statistics == nullptr)
			continue;
		for (const int position : sentence->Statistics->EarlierPageReferences) {
			// For a page that begins at 100, a reference to 80 is linked and one to 120 is not.
			// The earlier sentence receives the id of the later one, so that a change of the
			// earlier one leads to it.
			if (position >= pageBegin)
				continue;
			const CPtr<IObject> link =
				page.Source.GetRangeAttribute(TextAttributes::SentenceInText, *page.Source.GetPosition(position));
			// The lookup in Ids succeeds because takeSentenceIds has numbered the same sentences,
			// those with statistics.
			if (link)
				TextAttributes::As<TextAttributes::ISentenceInText>(link).AddLinkedSentenceId(
					page.Ids.at(sentence->Statistics));
		}
	}
}

// Between the sentences the copy stays as it is.
CPtr<ITextPosition> CEngineTextPage::WriteSentences(const ITextPosition& copyBegin, bool isUpdate)
{
	ITextDocument& target = copyBegin.GetDocument();
	const CPageWriting::CSentenceIds ids = takeSentenceIds(*document, Sentences);
	const CPageWriting writing = {.Source = *document,
	                              .Target = target,
	                              .Positions = {Markup.PositionMap(), copyMap},
	                              .Ids = ids,
	                              .IsUpdate = isUpdate};
	// Two cursors run side by side, one in the copy and one in the source document. They are
	// needed because a translation is seldom as long as its sentence.
	int written = copyBegin.GetOffset(), source = Offset;
	const int pageEnd = end->GetOffset();
	removeLinks(*document, Offset, pageEnd); // an earlier translation may have had other sentences
	// The length of the page in the copy is the difference of two mapped offsets, as removed
	// markup makes it shorter than in the source.
	removeLinks(target, written, written + writing.Positions.ToCopy(pageEnd) - writing.Positions.ToCopy(Offset));
	const auto skipTo = [&](int documentOffset) {
		// From 100 to 110 in the source the copy moves by 10, or by 6 if four characters of markup
		// were cut between them. A negative distance would mean that a sentence begins before the
		// previous one has ended.
		const int distance = writing.Positions.ToCopy(documentOffset) - writing.Positions.ToCopy(source);
		Verify(distance >= 0, "the sentences of a page overlap");
		written += distance;
		source = documentOffset;
	};
	for (const std::unique_ptr<CSentenceInParallelText>& sentence : Sentences) {
		if (sentence == nullptr)
			continue;
		skipTo(sentence->SourceBegin);
		// WriteToText returns the end of the translation in the copy. Setting source to the end of
		// the sentence brings both cursors to the same place again.
		written = sentence->WriteToText(writing, written);
		source = sentence->SourceEnd;
	}
	skipTo(pageEnd);
	// The earlier pages must be written by now, since their sentence attributes are looked up in
	// the document. Where none is found, the reference is dropped.
	linkToEarlierPages(Sentences, writing, Offset);
	return target.GetPosition(written);
}

// --- Archives

void CEngineTextPage::Serialize(CArchive& archive, const CSemanticDictionary& dictionary)
{
	if (archive.IsStoring()) {
		Markup.Serialize(archive, dictionary);
		archive.SerializeInt32(Offset);
		Text.WriteToArchive(archive);
		return;
	}
	// Loading needs a page that was made without a document and has no names yet.
	Verify(!document && ProperNames.empty(), "a page is loaded into an empty one");
	// The archive is read into locals, and the page takes them over after the checks. Reading
	// follows the order of storing: markup, offset, text.
	CTextMarkup newMarkup;
	newMarkup.Serialize(archive, dictionary);
	const auto newOffset = archive.ReadValue<std::int32_t>();
	CEngineTextWithFormatting newText;
	newText.ReadFromArchive(archive);
	const int length = newText.Text.Length();
	const CTextPositionMap& map = newMarkup.PositionMap();
	// Subtracting the length from the limit avoids an overflow that adding it to the offset could
	// cause.
	archive.Check(0 <= newOffset && newOffset <= INT32_MAX - length);
	// A map that isn't empty must cover exactly this text: with offset 100 and 20 characters it
	// begins at 100 and ends at 120.
	archive.Check(map.IsEmpty() ||
	              (map.Base == newOffset && map.GetNewBegin() == newOffset && map.GetNewEnd() == newOffset + length));
	Markup.CopyFrom(newMarkup);
	Offset = newOffset;
	Text = std::move(newText);
}

void CEngineTextPage::SerializeProperNames(CArchive& archive)
{
	// Loading starts from an empty list and replaces ProperNames at the end. Storing works on a
	// copy that is moved back afterwards.
	CArray<CProperName> names = archive.IsStoring() ? ProperNames : CArray<CProperName>();
	SerializeArray(archive, names, 9, [&](CProperName& name) {
		archive.SerializeString(name.Name);
		archive.SerializeInt32(name.Begin);
		archive.SerializeInt32(name.End);
		archive.Check(Offset <= name.Begin && name.Begin <= name.End && name.End <= Offset + Text.Text.Length());
	});
	ProperNames = std::move(names);
}

void CEngineTextPage::SerializeSentences(CArchive& archive)
{
	if (archive.IsStoring()) {
		SerializeListWithGaps(archive, Sentences, INT32_MAX, [&](auto& sentence) { sentence.Serialize(archive); });
		return;
	}
	CArray<std::unique_ptr<CSentenceInParallelText>> loaded;
	const int length = Text.Text.Length();
	const CTextPositionMap& map = Markup.PositionMap();
	int previousEnd = Offset;
	SerializeListWithGaps(archive, loaded, length, [&](CSentenceInParallelText& sentence) {
		sentence.Serialize(archive);
		const int sentenceBegin = sentence.ConvertedSourceBegin, sentenceEnd = sentence.ConvertedSourceEnd;
		// The loaded sentences must be in order and free of overlaps, as AddSentence expects.
		// Their old offsets must agree with the page's map, and their text with the page's text,
		// so Serialize has to run before.
		archive.Check(previousEnd <= sentenceBegin && sentenceEnd <= Offset + length &&
		              sentence.SourceBegin == map.GetOldBegin(sentenceBegin) &&
		              sentence.SourceEnd == map.GetOldBegin(sentenceEnd) &&
		              std::u16string_view(Text.Text).substr(sentenceBegin - Offset, sentenceEnd - sentenceBegin) ==
		                  sentence.SourceText);
		previousEnd = sentenceEnd;
	});
	Sentences = std::move(loaded);
}

// --- The debug log

void CEngineTextPage::WriteToXmlLog(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	const CMemoryManagerSwitcher defaultManager;
	log.OpenNode(u"EngineTextPage");
	log.AddStringAttribute(u"SourceText", Text.Text);
	// Attributes of the node are written before the sentences, since XML has no place for them
	// after child nodes.
	PageContext.WriteStatisticsToLog(log);
	for (const std::unique_ptr<CSentenceInParallelText>& sentence : Sentences) {
		if (sentence != nullptr)
			sentence->WriteToXmlLog(log);
	}
	log.CloseNode();
}

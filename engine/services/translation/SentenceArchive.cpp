/*
 * Saves and loads a translated sentence, and writes it to the debug log. The same functions serve
 * both directions of the archive, so the order of their calls is the format. Loading ends with
 * checks that tie the segments, their variants and the user translation bits to each other,
 * because other code uses one index for the three. The statistics belong to the page and aren't
 * archived; the log shows them while they are there.
 */
#include "base/SerializeArray.h"
#include "context/AnalysisStatistics.h"
#include "dictionary/file/ObjectLog.h"
#include "services/translation/ListWithGaps.h"
#include "services/translation/SentenceInParallelText.h"

using Text::CTargetTextSegment;
using TextAttributes::CSentenceFlags;

// --- Archives

// One bit for each, in this order.
static constexpr bool CSentenceFlags::*ArchivedFlags[] = {
	&CSentenceFlags::IsTranslatedCorrectly, &CSentenceFlags::HasAnalysisError,
	&CSentenceFlags::HasSynthesisError,     &CSentenceFlags::IsTMTranslation,
	&CSentenceFlags::IsExactTMTranslation,  &CSentenceFlags::IsAlternativeTranslation};

// With IsTranslatedCorrectly and IsTMTranslation set, bits 0 and 3 give 9. When storing, the last
// loop merely sets the flags to what they were. IsWrittenByUpdate isn't kept, as it is set anew
// when the sentence is written.
static void serializeFlags(CArchive& archive, CSentenceFlags& flags)
{
	std::int32_t bits = 0;
	for (std::size_t i = 0; i < std::size(ArchivedFlags); ++i)
		bits |= flags.*ArchivedFlags[i] << i;
	archive.SerializeInt32(bits);
	// There are six flags, so 64 and above, and negative numbers, are refused.
	archive.Check(static_cast<std::uint32_t>(bits) >> std::size(ArchivedFlags) == 0);
	for (std::size_t i = 0; i < std::size(ArchivedFlags); ++i)
		flags.*ArchivedFlags[i] = (bits >> i & 1) != 0;
}

static void serializeSegment(CArchive& archive, CTargetTextSegment& segment)
{
	archive.SerializeInt32(segment.SourceFrom);
	archive.SerializeInt32(segment.SourceTo);
	archive.SerializeBool(segment.ShouldCopyText);
	archive.SerializeString(segment.Text);
}

static void serializeVariants(CArchive& archive, CWordTranslationVariants& variants)
{
	SerializeArray(archive, variants.Variants, 9, [&archive](CTargetWord::CVariant& variant) {
		archive.SerializeString(variant.Text);
		archive.SerializeInt32(variant.SourceClassTarvikId);
		archive.SerializeString(variant.SourceClassName);
	});
	archive.SerializeUniqueString(variants.SourceText);
	archive.SerializeUniqueString(variants.Transliteration);
	archive.SerializeUniqueString(variants.SourceLemma);
	archive.SerializeInt32(variants.SourcePartOfSpeech);
}

// A segment either has a source span within the sentence, or has -1 at both ends and copies
// nothing. The text of a copied one must be as long as its span: from 3 to 7 takes four
// characters. A span from 3 to 2 fits neither case and fails.
static bool isSoundSegment(const CTargetTextSegment& segment, int sentenceLength)
{
	const bool hasSource = 0 <= segment.SourceFrom && segment.SourceFrom <= segment.SourceTo;
	if (!hasSource)
		return segment.SourceFrom == -1 && segment.SourceTo == -1 && !segment.ShouldCopyText;
	return segment.SourceTo <= sentenceLength &&
	       (!segment.ShouldCopyText || segment.Text.Length() == segment.SourceTo - segment.SourceFrom);
}

void CSentenceInParallelText::Serialize(CArchive& archive)
{
	for (int* const position : {&SourceBegin, &SourceEnd, &ConvertedSourceBegin, &ConvertedSourceEnd})
		archive.SerializeInt32(*position);
	archive.SerializeUniqueString(SourceText);
	SerializeArray(archive, TextSegments, 10,
	               [&archive](CTargetTextSegment& segment) { serializeSegment(archive, segment); });
	// Taken after the segments are serialized, since a load fills them only then.
	const int segmentCount = static_cast<int>(TextSegments.size());
	SerializeListWithGaps(archive, WordVariants, segmentCount,
	                      [&archive](CWordTranslationVariants& variants) { serializeVariants(archive, variants); });
	serializeFlags(archive, Flags);
	archive.SerializeInt32(WordCount);
	archive.SerializeUniqueString(TMBaseName);
	SerializeBitSet(archive, UserTranslationSegments);
	if (archive.IsStoring())
		return;

	// No statistics come with the archive, so a pointer from before must not stay.
	Statistics = nullptr;
	// The length rule is the one that the constructor verifies: a sentence from 20 to 35 in the
	// analysed text has 15 characters.
	archive.Check(0 <= SourceBegin && SourceBegin <= SourceEnd && 0 <= ConvertedSourceBegin &&
	              ConvertedSourceBegin <= ConvertedSourceEnd &&
	              ConvertedSourceEnd - ConvertedSourceBegin == SourceText.Length());
	archive.Check(std::ranges::all_of(TextSegments, [this](const CTargetTextSegment& segment) {
		return isSoundSegment(segment, SourceText.Length());
	}));
	// A word count of -1 means unknown and is accepted. The last user bit must fall on an existing
	// segment.
	archive.Check(std::ssize(WordVariants) == segmentCount && WordCount >= UnknownWordCount &&
	              UserTranslationSegments.FindLast() < segmentCount);
}

// --- The debug log

static void writeVariants(CXmlLog& log, const CWordTranslationVariants& variants)
{
	// The text of a variant serves as the name of its attribute; the value is the class id with
	// the class name in brackets.
	log.OpenNode(u"TranslationVariants");
	for (const CTargetWord::CVariant& variant : variants.Variants)
		log.AddStringAttribute(variant.Text,
		                       UnicodeStr(variant.SourceClassTarvikId) + u"(" + variant.SourceClassName + u")");
	log.AddStringAttribute(u"SourceText", variants.SourceText);
	log.AddStringAttribute(u"Transliteration", variants.Transliteration);
	log.AddStringAttribute(u"SourceLemma", variants.SourceLemma);
	log.AddIntAttribute(u"SourcePartOfSpeech", variants.SourcePartOfSpeech);
	log.CloseNode();
}

void CSentenceInParallelText::WriteToXmlLog(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"SentenceNode", SourceText);
	log.AddIntAttribute(u"SourceBegin", SourceBegin);
	log.AddIntAttribute(u"SourceEnd", SourceEnd);
	log.AddIntAttribute(u"ConvertedSourceBegin", ConvertedSourceBegin);
	log.AddIntAttribute(u"ConvertedSourceEnd", ConvertedSourceEnd);
	log.AddStringAttribute(u"TMBaseName", TMBaseName);
	if (!TextSegments.empty()) {
		log.OpenNode(u"TextSegments");
		for (std::size_t i = 0; i < TextSegments.size(); ++i) {
			const CTargetTextSegment& segment = TextSegments[i];
			log.OpenNode(u"TargetTextSegment", segment.Text);
			log.AddIntAttribute(u"SourceFrom", segment.SourceFrom);
			log.AddIntAttribute(u"SourceTo", segment.SourceTo);
			AddFlagAttribute(log, u"ShouldCopyText", segment.ShouldCopyText);
			AddFlagAttribute(log, u"IsUserTranslation", UserTranslationSegments.Contains(static_cast<int>(i)));
			// Relies on one entry for each segment, empty where there is nothing to choose.
			if (WordVariants[i] != nullptr)
				writeVariants(log, *WordVariants[i]);
			log.CloseNode();
		}
		log.CloseNode();
	}
	if (Statistics != nullptr)
		Statistics->WriteToXml(log);
	log.CloseNode();
}

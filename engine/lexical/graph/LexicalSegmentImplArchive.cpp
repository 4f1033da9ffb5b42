/*
 * Moves the segment records of a lexical graph to and from a binary archive. One Serialize method
 * per class mostly serves both directions, so the order of its statements is the format. A derived
 * record begins with that of its base and then adds its own fields, and the version in the context
 * decides which of them are there. Part of speech tags go through a string table in the same
 * context, which reader and writer fill in the same order, so records have to be read in the order
 * they were written. The old layout at the end is only read, into a plain record.
 */
#include "base/SerializeArray.h"
#include "lexical/graph/LexicalSegmentImpl.h"

// The records of public segments. The current version is written, every version since 9 is read here; what changed
// after a version stands where it changed. Before version 6 all segments had the record at the end.

using TContext = CLexicalGLDArchiveContext;

// --- Texts

void CArchiveStringTable::Write(CArchive& archive, std::u16string_view text)
{
	// The low bit separates the two cases: an even value is twice the number of a known text, an
	// odd one says that a new text follows. The first text is written as 1 and its characters, the
	// second as 3 and its characters, and a repeat of the second as a mere 2.
	if (const auto known = numbers.find(text); known != numbers.end()) {
		archive.WriteSmallValue(2 * known->second);
		return;
	}
	const auto number = static_cast<std::int32_t>(numbers.size());
	archive.WriteSmallValue(2 * number + 1);
	archive.WriteString(text);
	numbers.emplace(text, number);
}

CUnicodeString CArchiveStringTable::Read(CArchive& archive)
{
	const std::int32_t value = archive.ReadSmallValue(), count = static_cast<std::int32_t>(texts.size());
	// Without this test -1 would pass as a new text while the table is empty, because -1 / 2 is 0.
	archive.Check(value >= 0);
	if (value % 2 == 0) {
		archive.Check(value / 2 < count);
		return texts[value / 2];
	}
	// A new text has to carry the next free number, which keeps the numbering equal to the
	// writer's. With two texts known, 5 is accepted here and 3 is refused.
	archive.Check(value / 2 == count);
	return texts.emplace_back(archive.ReadString());
}

// --- Parts of records

template <class TPair>
static void serializeIdsWithQualities(CArchive& archive, CThinArray<TPair>& pairs, int smallestPair,
                                      auto serializeQuality)
{
	SerializeSmallArray(archive, pairs, smallestPair, [&](TPair& pair) {
		archive.SerializeInt32(pair.Id);
		serializeQuality(pair.Quality);
	});
}

void CBasicLexicalSegmentImpl::serializeFlags(CArchive& archive)
{
	auto bits = static_cast<std::int32_t>(flags);
	archive.SerializeInt32(bits);
	flags = bits;
}

void CMorphologicalSegmentImpl::serializeGrammarValues(CArchive& archive)
{
	SerializeNumbers(archive, grammemes);
	SerializeNumbers(archive, grammarValueStarts);
	// These are offsets into grammemes. As they are sorted, testing the first and the last bounds
	// those between as well. An offset equal to the size is allowed: with 5 grammemes 0, 2, 5
	// passes, while 0, 3, 2 and 0, 6 do not.
	archive.Check(grammarValueStarts.empty() ||
	              (grammarValueStarts.front() >= 0 && std::ranges::is_sorted(grammarValueStarts) &&
	               grammarValueStarts.back() <= static_cast<std::int32_t>(grammemes.size())));
}

// --- Records

static void checkPlace(CArchive& archive, const TContext& context, std::int32_t begin, std::int64_t end)
{
	archive.Check(begin >= context.Graph.GetBegin() && begin < context.Graph.GetEnd() && begin < end &&
	              end <= INT32_MAX);
}

void CBasicLexicalSegmentImpl::Serialize(CArchive& archive, TContext& context)
{
	// Storing demands the current version, so the branches for older ones below run only while
	// loading.
	Verify(archive.IsLoading() || context.Version == TContext::CurrentVersion, "old versions are only read");
	archive.SerializeInt32(begin);
	std::int32_t length = GetLength();
	archive.SerializeSmallValue(length);
	// This has to come before the sum below. The end is tested in 64 bits, since a begin of
	// 2147483000 and a length of 1000 would overflow 32.
	if (archive.IsLoading())
		checkPlace(archive, context, begin, std::int64_t{begin} + length);
	end = begin + length;
	if (archive.IsStoring())
		archive.WriteUniqueString(GetText());
	else
		text.append_range(archive.ReadUniqueString());
	// In version 9 the flags stood behind the lemma, where the record of words reads them.
	// Segments that are not words had none then.
	if (context.Version >= 10)
		serializeFlags(archive);
	if (context.Version >= 17) {
		SerializeEnumSet(archive, caseTypes, Morphology::WCT_Lower);
		SerializeEnumSet(archive, classifyingCaseTypes, Morphology::WCT_Lower);
	}
}

void CPunctuatorLexicalSegmentImpl::Serialize(CArchive& archive, TContext& context)
{
	CBasicLexicalSegmentImpl::Serialize(archive, context);
	SerializeSmallArray(archive, punctuators, 4, [&](std::int32_t& punctuator) { archive.SerializeInt32(punctuator); });
	if (context.Version >= 20)
		archive.SerializeInt32(nGrammQuality);
}

void CBracketedConstructionsLexicalSegmentImpl::Serialize(CArchive& archive, TContext& context)
{
	CBasicLexicalSegmentImpl::Serialize(archive, context);
	// The inside is stored as the widths of the two brackets: a segment from 10 to 20 with the
	// inside from 11 to 19 gives 1 and 1. Records before version 17 have no widths, and the inside
	// becomes the whole segment.
	std::int32_t leftBracket = internalBegin - GetBegin(), rightBracket = GetEnd() - internalEnd;
	if (context.Version < 17) {
		leftBracket = rightBracket = 0;
	} else {
		archive.SerializeSmallValue(leftBracket);
		archive.SerializeSmallValue(rightBracket);
		archive.Check(leftBracket >= 0 && rightBracket >= 0 && leftBracket <= GetLength() - rightBracket);
	}
	internalBegin = GetBegin() + leftBracket;
	internalEnd = GetEnd() - rightBracket;
	if (context.Version >= 17) {
		archive.SerializeInt32(spellingCorrectionCost);
		SerializeNumbers(archive, bracketedConstructions);
		SerializeEnumSet(archive, capitalizations, SembraEngine::TC_AllCaps);
	}
	if (context.Version >= 19)
		SerializeArray(archive, lexemes, 4, [&](CIdWithQuality& lexeme) { archive.SerializeInt32(lexeme.Id); });
}

void CBasicWordSegmentImpl::Serialize(CArchive& archive, TContext& context)
{
	CBasicLexicalSegmentImpl::Serialize(archive, context);
	archive.SerializeUniqueString(morphoLemma);
	if (context.Version < 10)
		serializeFlags(archive);
	if (context.Version < 15)
		archive.SerializeSmallValue(partOfSpeech);
	else
		archive.SerializeInt32(partOfSpeech);
	// Nothing in the record says whether a tag follows. The graph has to give the same answer when
	// loading as it gave when storing, or everything after this is read from the wrong place.
	if (context.Graph.HasPartOfSpeechTags()) {
		if (archive.IsStoring())
			context.Strings.Write(archive, partOfSpeechTag);
		else
			partOfSpeechTag = context.Strings.Read(archive);
	}
	if (context.Version >= 17)
		archive.SerializeInt32(spellingCorrectionCost);
}

void CMorphologicalSegmentImpl::Serialize(CArchive& archive, TContext& context)
{
	CBasicWordSegmentImpl::Serialize(archive, context);
	// Versions 12 to 14 hold these values twice for semantic segments, here and further on in
	// their own record; versions 9 to 11 have only the later copy.
	if (context.Version >= 12)
		serializeGrammarValues(archive);
}

void CSemanticLexicalSegmentImpl::Serialize(CArchive& archive, TContext& context)
{
	CMorphologicalSegmentImpl::Serialize(archive, context);
	archive.SerializeInt32(nGrammQuality);
	if (context.Version >= 16) {
		SerializeSmallArray(archive, grammarValueNGrammQualities, 8, [&](SembraEngine::CGrammarValueSetQuality& set) {
			SerializeBitSet(archive, set.GrammarValues);
			archive.SerializeInt32(set.Quality);
		});
	}
	serializeIdsWithQualities(archive, lexemes, 8, [&](std::int32_t& quality) {
		if (context.Version >= 15)
			archive.SerializeInt32(quality);
		else
			quality = ProbabilityToQuality(archive.ReadValue<float>());
	});
	serializeIdsWithQualities(archive, lexicalClasses, 8, [&](std::int32_t& quality) {
		archive.SerializeInt32(quality);
		// Before version 15 a further number followed each quality. It is read and dropped to
		// reach the next pair.
		if (context.Version < 15)
			archive.ReadValue<std::int32_t>();
	});
	// For three versions they stood here too, and these count.
	if (context.Version >= 9 && context.Version <= 14)
		serializeGrammarValues(archive);
	if (context.Version >= 17) {
		SerializeTexts(archive, morphologyLemmas);
		SerializeEnumSet(archive, capitalizations, SembraEngine::TC_AllCaps);
	}
	if (context.Version >= 18) {
		archive.SerializeInt32(contextProperNameQuality);
		SerializeNumbers(archive, morphoLemmaIndices);
		// The lemmas and the grammar values are loaded by now, so the indices can be tested
		// against both. The list may be empty; otherwise each grammar value needs an index, and
		// with 3 lemmas an index of 3 is refused.
		if (archive.IsLoading() && !morphoLemmaIndices.empty()) {
			const auto isLemma = [this](std::int32_t index) {
				return index >= 0 && index < std::ssize(morphologyLemmas);
			};
			archive.Check(std::ssize(morphoLemmaIndices) >= GetGrammarValueCount() &&
			              std::ranges::all_of(morphoLemmaIndices, isLemma));
		}
	}
}

void COldLayoutSegmentRecord::Serialize(CArchive& archive, const TContext& context)
{
	constexpr std::uint32_t hasObjects = 0x4;
	Type = context.Version >= 3 ? archive.ReadSmallValue() : SembraEngine::LWT_Normal;
	Begin = archive.ReadValue<std::int32_t>();
	End = archive.ReadValue<std::int32_t>();
	checkPlace(archive, context, Begin, End);
	Text = archive.ReadUniqueString();
	Lemma = archive.ReadUniqueString();
	Flags = archive.ReadValue<std::uint32_t>();
	PartOfSpeech = archive.ReadValue<std::int32_t>();
	// Without this bit the record ends here, and reading on would take bytes of the next one.
	if ((Flags & hasObjects) == 0)
		return;
	archive.ReadValue<std::int32_t>();
	SerializeNumbers(archive, Ids);
	SerializeArray(archive, Probabilities, 8, [&](double& value) { value = archive.ReadValue<double>(); });
	SerializeNumbers(archive, ClassIds);
	SerializeNumbers(archive, ClassQualities);
	CArray<std::int32_t> unused;
	SerializeNumbers(archive, unused);
}

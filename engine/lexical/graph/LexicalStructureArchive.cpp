/*
 * Stores a lexical structure, or a stretch of one, in an archive and builds it again from there.
 * Write puts down the text, the omitted commas and the segments that lie inside the stretch; Read
 * takes them in the same order and hands each segment to AddSegment. A segment has one Serialize
 * for both directions, so its fields can't get out of step, while Write and Read must be changed
 * together. Pointers into the dictionary go through serializeObject, which turns them into
 * identifiers and back. Values that don't fit are stopped by archive.Check.
 */
#include "base/SerializeArray.h"
#include "dictionary/SemanticDictionary.h"
#include "lexical/graph/LexicalStructure.h"

// Objects of the dictionary are stored by identifiers that outlive it. What is read must fit the dictionary and the
// structure: other code relies on that.

static void serializeQuality(CArchive& archive, CQuality& quality)
{
	// When storing, the quality is set again from its own units, which changes nothing; so one
	// path serves both directions.
	std::int32_t units = quality.Units();
	archive.SerializeInt32(units);
	quality = CQuality(units);
}

// An object of a numbered kind, whose number read and write turn into an identifier.
template <class T, class TRead, class TWrite>
static void serializeObject(CArchive& archive, const T*& object, const CObjectList<T>& objects, TRead read,
                            TWrite write)
{
	if (archive.IsStoring()) {
		write(GetObjectNumber(object));
		return;
	}
	// The number has no value until the read succeeds, so that test must come first. -1 means that
	// nothing was found and must not get as far as the index; a number without an object behind it
	// is refused after that.
	std::int32_t number;
	archive.Check(read(number) && number != -1);
	object = objects[number];
	archive.Check(object != nullptr);
}

static void serializeLexeme(CArchive& archive, const CSemanticDictionary& dictionary, const CLexeme*& lexeme)
{
	// Lexemes go by object index, classes below by object handle. The read and write calls of a
	// pair must stay of the same sort.
	serializeObject(
		archive, lexeme, dictionary.Lexemes(),
		[&](std::int32_t& number) { return dictionary.ReadObjectIndex(archive, number); },
		[&](std::int32_t number) { dictionary.WriteObjectIndex(archive, number); });
}

static void serializeClass(CArchive& archive, const CSemanticDictionary& dictionary,
                           const CSemanticClass*& lexicalClass)
{
	serializeObject(
		archive, lexicalClass, dictionary.Classes(),
		[&](std::int32_t& number) { return dictionary.ReadObjectHandle(archive, number); },
		[&](std::int32_t number) { dictionary.WriteObjectHandle(archive, number); });
}

static void serializeConstruction(CArchive& archive, const CSemanticDictionary& dictionary,
                                  const CBracketedConstruction*& construction)
{
	serializeObject(
		archive, construction, dictionary.BracketedConstructions(),
		[&](std::int32_t& number) {
			// The stored identifier is looked up to get the number that this dictionary uses; the
			// number itself is never stored.
			return dictionary.FindBracketedConstructionByTarvikId(archive.ReadValue<std::int32_t>(), number);
		},
		[&](std::int32_t number) {
			const std::int32_t id = dictionary.GetBracketedConstructionTarvikId(number);
			Verify(id != -1, "the bracketed construction has no persistent identifier");
			archive.WriteValue(id);
		});
}

// Not stored: whether the segment waits for the morphology, and what the morphology said.
void CLexicalSegment::Serialize(CArchive& archive, const CSemanticDictionary& dictionary)
{
	auto kind = static_cast<std::int32_t>(Kind);
	archive.SerializeSmallValue(kind);
	Kind = static_cast<TLexicalSegmentKind>(kind);
	archive.Check(!GetSegmentKindName(Kind).empty());
	for (int* const position : {&Begin, &End, &InternalBegin, &InternalEnd})
		archive.SerializeSmallValue(*position);
	// The inner span may be empty or equal the outer one, but can't leave it, and the segment
	// itself can't be empty: 5, 9 with 6, 8 inside passes, while 5, 5 fails.
	archive.Check(0 <= Begin && Begin < End && Begin <= InternalBegin && InternalBegin <= InternalEnd &&
	              InternalEnd <= End);

	for (CUnicodeString* const text : {&Text, &MorphoLemma, &Lemma})
		archive.SerializeString(*text);
	SerializeTexts(archive, MorphologyLemmas);
	SerializeNumbers(archive, MorphoLemmaIndices);
	const auto lemmaCount = static_cast<std::int32_t>(MorphologyLemmas.size());
	// Each index points into MorphologyLemmas, which is why the lemmas come first. With two lemmas
	// only 0 and 1 pass.
	archive.Check(std::ranges::all_of(MorphoLemmaIndices,
	                                  [lemmaCount](std::int32_t index) { return index >= 0 && index < lemmaCount; }));
	SerializeArray(archive, GrammarValueSets, 4, [&](CGrammarValueSet& set) {
		if (archive.IsStoring())
			set.Store(archive);
		else
			set = CGrammarValueSet::Load(archive, dictionary);
	});
	// Either no indices at all, or at least one for each grammar value set.
	archive.Check(MorphoLemmaIndices.empty() || MorphoLemmaIndices.size() >= GrammarValueSets.size());
	SerializeArray(archive, Lexemes, 4, [&](const CLexeme*& lexeme) { serializeLexeme(archive, dictionary, lexeme); });

	SerializeEnumSet(archive, CaseTypes, Morphology::WCT_Lower);
	SerializeEnumSet(archive, ClassifyingCaseTypes, Morphology::WCT_Lower);
	auto punctuators = static_cast<std::int32_t>(Punctuators);
	archive.SerializeInt32(punctuators);
	Punctuators = punctuators;
	// One bit stands for one punctuator of the dictionary. With 10 punctuators the highest bit may
	// be bit 9, whose width is 10; bit 10 would name one that doesn't exist.
	archive.Check(std::cmp_less_equal(std::bit_width(Punctuators), dictionary.Punctuators().Count()));
	SerializeArray(archive, BracketedConstructions, 4, [&](const CBracketedConstruction*& construction) {
		serializeConstruction(archive, dictionary, construction);
	});
	SerializeEnumSet(archive, BracketedConstructionsCapitalization, SembraEngine::TC_AllCaps);
	archive.Check(BracketedConstructionsCapitalization.IsEmpty() || GetPublicType() == SembraEngine::LWT_Unknown ||
	              GetPublicType() == SembraEngine::LWT_BracketedOrUnknown);

	for (bool* const flag :
	     {&IsRare, &IsCompositeFallback, &IsSureGrammatical, &IsCompositePartOnly, &IsCompositePartChecked,
	      &LeftCompositePart, &RightCompositePart, &IsSpelledIncorrectly, &IsMainSentence, &IsPseudolemmatized})
		archive.SerializeBool(*flag);
	std::int32_t unused = 0;
	archive.SerializeSmallValue(unused);

	for (CQuality* const quality : {&SpellingCorrectionCost, &ContextProperNameQuality, &NGrammQuality})
		serializeQuality(archive, *quality);
	SerializeArray(archive, GrammarValueNGrammQualities, 8, [&](CGrammarValueNGrammQuality& variant) {
		SerializeBitSet(archive, variant.GrammarValueSets);
		// The bits number the entries of GrammarValueSets, read earlier. With three sets, bits 0
		// to 2 are allowed and none from 3 on.
		archive.Check(variant.GrammarValueSets.FindNext(static_cast<int>(GrammarValueSets.size())) == -1);
		serializeQuality(archive, variant.Quality);
	});
	archive.Check(GetPublicType() != SembraEngine::LWT_Punctuator ||
	              (GrammarValueNGrammQualities.empty() && SpellingCorrectionCost == CQuality()));
	SerializeArray(archive, LexicalClasses, 8, [&](CLexicalClass& lexicalClass) {
		serializeClass(archive, dictionary, lexicalClass.Class);
		serializeQuality(archive, lexicalClass.Quality);
	});
	SerializeArray(archive, LexemeQualities, 4, [&](CQuality& quality) { serializeQuality(archive, quality); });
	// Lexeme qualities run parallel to Lexemes, one each, or are left out altogether.
	archive.Check(LexemeQualities.empty() || LexemeQualities.size() == Lexemes.size());
	archive.SerializeInt32(Id);
}

void CLexicalStructure::Write(CArchive& archive, const CSemanticDictionary& dictionary, int from, int to) const
{
	Verify(GetBegin() <= from && from <= to && to <= GetEnd(), "a stretch that the structure does not have");
	// Positions are stored as they are, not shifted to 0: the start of the stretch becomes the
	// begin of the structure that is read. Only the text is cut by index, so with a begin of 100
	// the stretch 110 to 130 takes the characters from 10 to 30.
	archive.WriteValue(from);
	AnalysedText.WriteToArchive(archive, from - GetBegin(), to - GetBegin());
	archive.WriteValue(Language);
	// Both ends count: for 10 to 20, a comma at 20 is included, though a segment that begins at 20
	// is not.
	const std::ranges::subrange commas(OmittedCommas.lower_bound(from), OmittedCommas.upper_bound(to));
	archive.WriteValue(static_cast<std::int32_t>(std::ranges::distance(commas)));
	for (const auto& [position, quality] : commas) {
		archive.WriteValue(position);
		archive.WriteValue(quality.Units());
	}
	// Read takes this flag and drops it. Both must stay or go together, or all that follows is
	// read from the wrong place.
	archive.WriteBool(false);

	CArray<CLexicalSegment*> segments;
	for (int position = from; position < to; ++position) {
		for (CLexicalSegment* const segment : GetOutgoing(position)) {
			// A segment that begins inside but reaches over the end is left out, since Read
			// refuses segments beyond its text.
			if (segment->End <= to)
				segments.push_back(segment);
		}
	}
	SerializeArray(archive, segments, 1, [&](CLexicalSegment* segment) { segment->Serialize(archive, dictionary); });
	archive.WriteValue(NextSegmentId);
}

std::unique_ptr<CLexicalStructure> CLexicalStructure::Read(CArchive& archive, const CSemanticDictionary& dictionary)
{
	const auto begin = archive.ReadValue<std::int32_t>();
	CEngineTextWithFormatting text;
	text.ReadFromArchive(archive);
	// Keeps the end position within 32 bits: with 10 characters, the begin may be 2147483637 at
	// most.
	archive.Check(begin >= 0 && begin <= INT32_MAX - text.Text.Length());
	const auto language = archive.ReadValue<std::uint16_t>();
	auto structure = std::make_unique<CLexicalStructure>(begin, std::move(text), language);

	const auto readCount = [&archive](int smallestElement) {
		const auto count = archive.ReadValue<std::int32_t>();
		archive.CheckCount(count, smallestElement);
		return count;
	};
	// A comma takes 8 bytes: its position and its units, four each.
	for (int count = readCount(8); count > 0; --count) {
		const auto position = archive.ReadValue<std::int32_t>();
		structure->OmittedCommas[position] = CQuality(archive.ReadValue<std::int32_t>());
	}
	archive.ReadBool();

	// Segments are numbered anew; those that come later get numbers that no other one ever had.
	for (int count = readCount(1); count > 0; --count) {
		auto segment = std::make_unique<CLexicalSegment>();
		segment->Serialize(archive, dictionary);
		// Must come before AddSegment, because the structure keeps data by position, counted from
		// its begin.
		archive.Check(structure->GetBegin() <= segment->Begin && segment->End <= structure->GetEnd());
		structure->AddSegment(std::move(segment));
	}
	const auto nextSegmentId = archive.ReadValue<std::int32_t>();
	// A part is stored with the counter of the whole structure, so the number may be well ahead of
	// the segments read here, but never behind them.
	archive.Check(nextSegmentId >= structure->NextSegmentId);
	structure->NextSegmentId = nextSegmentId;
	return structure;
}

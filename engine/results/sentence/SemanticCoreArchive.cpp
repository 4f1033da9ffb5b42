/*
 * Loads and stores a semantic core, mostly through calls that serve both directions, so the order
 * of the calls is the layout of the archive. The version in the context decides which fields are
 * present, and some steps read values of older layouts merely to drop them.
 * CSemanticCoreImpl::Serialize handles numbers and flags first, then meanings, grammar and texts,
 * and bracketed constructions last.
 */
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticCoreImpl.h"

// Each class came with numbers that are of no use any more.
static void loadOldLexicalVariants(CArchive& archive, const CDictionaryIdSerializer& context, CCompactIdSet& variants)
{
	for (int count = ReadSetSize(archive); count > 0; --count) {
		// An entry is a class followed by two numbers up to version 84 and by one from 85 on. The
		// numbers must be read even though they are dropped, or the next class would be read from
		// the wrong place.
		variants.Add(context.ReadId(archive, TDictionaryObjectType::SemanticClass));
		for (int unused = context.Version <= 84 ? 2 : 1; unused > 0; --unused)
			archive.ReadValue<std::int32_t>();
	}
	variants.Remove(UndefinedClass);
}

static void serializeMeaningsOfCore(CArchive& archive, const CDictionaryIdSerializer& context, CSemanticCoreImpl& core)
{
	using enum TDictionaryObjectType;
	context.SerializeIdSet(archive, Lexeme, core.Lexemes);
	// ReadBool consumes a value, so the version tests have to come first: only versions 70 to 86
	// have this flag, which tells whether the old layout follows.
	if (context.Version >= 70 && context.Version <= 86 && archive.ReadBool())
		loadOldLexicalVariants(archive, context, core.LexicalVariants);
	else
		context.SerializeIdSet(archive, SemanticClass, core.LexicalVariants);

	archive.SerializeBool(core.AreSemanticVariantsDerived);
	// Derived variants aren't stored. On loading they are rebuilt from LexicalVariants, which
	// therefore has to be read before this point.
	if (!core.AreSemanticVariantsDerived)
		context.SerializeIdSet(archive, SemanticClass, core.SemanticVariants);
	else if (archive.IsLoading())
		core.UpdateSemanticVariants(context.Dictionary);
	context.SerializeIdSet(archive, SemantemeInfo, core.NonDefaultSemantemes);
}

static void serializeTextsOfCore(CArchive& archive, int version, CSemanticCoreImpl& core)
{
	archive.SerializeBool(core.IsUnknownWordForTransliteration);
	SerializeSentenceText(archive, core.MorphoLemma);
	if (version >= 43)
		archive.SerializeBool(core.UsesMorphologyInTransliteration);
	if (version >= 46)
		SerializeSentenceText(archive, core.Text);
	// Archives before version 83 have no such flag, and a core with a text of its own counts as
	// corrected. This has to follow the reading of Text.
	if (version >= 83)
		archive.SerializeBool(core.IsTextCorrected);
	else
		core.IsTextCorrected = !core.Text.empty();
	if (version >= 47)
		SerializeEnumerator(archive, core.BracketCapitalization, SembraEngine::TC_AllCaps);
	if (version >= 48)
		SerializeInts(archive, {&core.BeginInSourceText, &core.EndInSourceText});
	// Version 51 alone has this list; it is skipped to reach what follows.
	if (version == 51) {
		for (int unused = archive.ReadCount(8); unused > 0; --unused)
			archive.ReadValue<std::int64_t>();
	}
}

void CSemanticCoreImpl::Serialize(CArchive& archive, CDictionaryIdSerializer& context)
{
	using TType = TDictionaryObjectType;
	const int version = context.Version;
	archive.SerializeInt32(GenericId);
	archive.SerializeBool(isBracketed);
	archive.SerializeBool(IsSubstituted);
	if (version >= 56)
		archive.SerializeBool(IsRare);
	SerializeInts(archive, {&Begin, &End, &LogBegin, &LogEnd});
	context.SerializeId(archive, TType::SyntParadigm, SyntParadigm);
	serializeMeaningsOfCore(archive, context, *this);

	// Exactly one version keeps grammemes in the zipper's form, and that form is only read here.
	// Versions before and after it use a plain set of ids.
	if (version == CGrammemesZipper::Version)
		context.GrammemesZipper.Read(archive, context.Dictionary, Grammemes);
	else
		context.SerializeIdSet(archive, TType::GrammemeInfo, Grammemes);
	context.SyntFormsZipper.SerializeSyntForms(archive, SyntForms);
	SerializeEnumerator(archive, LexicalSegmentType, SembraEngine::LWT_Count);
	context.SerializeIdSet(archive, TType::SemanticClass, OriginalLexicalVariants);
	if (version <= 81)
		archive.ReadValue<std::int32_t>();

	serializeTextsOfCore(archive, version, *this);
	// Relies on isBracketed having been handled near the start. For other cores, and before
	// version 54, the archive holds no constructions and the member isn't touched.
	if (isBracketed && version >= 54)
		context.SerializeIdSet(archive, TType::BracketedConstruction, bracketedConstructions);
}

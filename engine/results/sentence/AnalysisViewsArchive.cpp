/*
 * Moves the analysis views of a sentence to and from an archive, mostly with one body for both
 * directions, so the order of statements is the archive's layout. Views refer to each other by
 * identifier; on loading, an identifier is looked up in the sentence's list, which must therefore
 * be filled first. The version in the context decides which fields are present, and a field that
 * an older archive lacks keeps its initial value. Data that would point outside the loaded
 * sentence is refused through the archive's Check.
 */
#include "results/sentence/AnalysisViewsImpl.h"
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticSentenceImpl.h"

namespace {

using TViewedType = TDictionaryObjectType;
using SembraEngine::CEllipsisTemplateMatch;

// The first of the sentence that has the identifier.
template <class TView, class TViews>
TView& findLoadedView(CArchive& archive, const TViews& views, std::int32_t id)
{
	// A linear search. The cast at the end is not verified at run time, so the objects in the list
	// must really be of type TView.
	const auto found = std::ranges::find(views, id, [](const auto& view) { return view->GetId(); });
	// The next line dereferences the iterator, so an unknown identifier has to stop here.
	archive.Check(found != views.end());
	return static_cast<TView&>(**found);
}

// A pointer to another view goes as its identifier. Storing needs a view that is not null; loading
// needs the list to hold the target already.
template <class TView, class TViews>
void serializeViewRef(CArchive& archive, const TViews& views, TView*& view)
{
	if (archive.IsStoring())
		archive.WriteSmallValue(view->Id);
	else
		view = &findLoadedView<TView>(archive, views, archive.ReadSmallValue());
}

// Addresses are passed so that the same list serves reading and writing. Rough constituents don't
// use this: their archive has the Log positions before the Text ones.
void serializeViewedPlace(CArchive& archive, CViewedWord& word)
{
	SerializeSmallValues(archive, {&word.Id, &word.TextBegin, &word.TextEnd, &word.LogBegin, &word.LogEnd});
}

// The template itself is left to the callers, because its encoding depends on the version.
void serializeMatchQualities(CArchive& archive, CEllipsisTemplateMatch& match)
{
	SerializeInts(archive, {&match.TemplateQuality, &match.PunctuationQuality, &match.PreferredChildrenQuality,
	                        &match.NeighboursStatisticsQuality});
}

// From version 74 the flags are a bit set, from 68 to 73 a plain number that can only be read
// here, and before that they are absent and stay as they were. A bit outside allFlags is an error
// in the new form and is dropped in the old one: with allFlags 7, a stored 9 fails from version
// 74, but gives 1 in version 70.
void serializeViewFlags(CArchive& archive, int version, std::uint32_t& flags, std::uint32_t allFlags)
{
	if (version >= 74) {
		CDynamicBitSet bits({&flags, 1});
		SerializeBitSet(archive, bits);
		archive.Check(bits.IsSubsetOf({&allFlags, 1}));
		// An empty set may have no words, so front() is not asked of it. After the check above no
		// bit can lie beyond the first word.
		flags = bits.IsEmpty() ? 0 : bits.Words().front();
	} else if (version >= 68) {
		flags = archive.ReadValue<std::uint32_t>() & allFlags;
	}
}

// Goes through an array of pairs, since the keys of a map are const and cannot be read in place. A
// number that is repeated in the archive gives one entry and no error.
void serializeQualitiesByNumber(CArchive& archive, CQualitiesByNumber& qualities)
{
	CArray<std::pair<int, std::int32_t>> pairs(qualities.begin(), qualities.end());
	SerializeArray(archive, pairs, 8, [&](auto& pair) { SerializeInts(archive, {&pair.first, &pair.second}); });
	if (archive.IsLoading())
		qualities.insert(pairs.begin(), pairs.end());
}

void serializeMatchedConstituents(CArchive& archive, const CSemanticSentenceImpl& sentence,
                                  CMatchedEllipsisTemplateImpl::CConstituents& constituents)
{
	using CView = SembraEngine::IMatchedEllipsisTemplateConstituent;
	// Made anew for each list, so a constituent may stand once in Left and once in Right, but not
	// twice in one of them.
	CHashSet<const CView*> loaded;
	SerializeArray(archive, constituents, 4, [&](CView*& view) {
		if (archive.IsStoring())
			return archive.WriteValue(view->GetId());
		const auto id = archive.ReadValue<std::int32_t>();
		view = &findLoadedView<CView>(archive, sentence.MatchedEllipsisTemplateConstituents, id);
		archive.Check(loaded.insert(view).second);
	});
}

} // namespace

// --- Rough analysis

void CGenericConstituentImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	const int version = context.Version;
	const bool isOld = version < 58; // with long counts, and one quality for all templates
	const auto serializeList = [&](auto& list, auto serialize) {
		isOld ? SerializeArray(archive, list, 4, serialize) : SerializeSmallArray(archive, list, 4, serialize);
	};
	// Lexemes and classes are promised in ascending order, so it is restored after loading. The
	// comparison is unsigned, which puts -1 last: 5, -1, 2 becomes 2, 5, -1.
	const auto serializeSorted = [&](TViewedType type, CSentenceArray<std::int32_t>& numbers) {
		serializeList(numbers, [&](std::int32_t& number) { context.SerializeId(archive, type, number); });
		if (archive.IsLoading())
			std::ranges::sort(numbers, std::less<std::uint32_t>());
	};

	SerializeInts(archive, {&Id, &LogBegin, &LogEnd, &TextBegin, &TextEnd});
	serializeSorted(TViewedType::Lexeme, Lexemes);
	serializeSorted(TViewedType::SemanticClass, LexicalClasses);
	serializeList(EllipsisTemplates, [&](CEllipsisTemplateMatch& match) {
		// Archives before version 57 name templates in another way, which can only be read.
		if (version >= 57)
			context.SerializeId(archive, TViewedType::EllipsisTemplate, match.Template);
		else
			match.Template = context.ReadOldEllipsisTemplate(archive);
		if (!isOld)
			serializeMatchQualities(archive, match);
	});
	context.SerializeId(archive, TViewedType::SyntParadigm, SyntParadigm);
	archive.SerializeBool(IsOfSentence);
	archive.SerializeBool(IsOfBrackets);
	archive.SerializeInt32(NGrammsQuality);
	// The single old quality stands after the flags, far from the templates that it belongs to, so
	// it is handed out once they are loaded. Their other three qualities keep their initial
	// values.
	if (isOld) {
		const auto quality = archive.ReadValue<std::int32_t>();
		for (CEllipsisTemplateMatch& match : EllipsisTemplates)
			match.TemplateQuality = quality;
	}
	if (version >= 68)
		archive.SerializeBool(IsOfMainSentence);
}

void CGenericTreeLinkImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	const int version = context.Version;
	serializeViewRef(archive, context.Sentence.GenericConstituents, Parent);
	serializeViewRef(archive, context.Sentence.GenericConstituents, Child);
	// The parent keeps the address of this link, so the link must not move or be loaded twice.
	// ChildLinks follows the order of loading.
	if (archive.IsLoading())
		Parent->ChildLinks.push_back(this);
	context.SerializeId(archive, TViewedType::SurfaceSlotInfo, SurfaceSlot);
	SerializeInts(archive, {&Qualities.SyntForm, &Qualities.SurfaceSlot, &Qualities.LinkDistance,
	                        &Qualities.Punctuation, &Qualities.Control});
	// The conditions follow the layout and not the versions: the list that came with 58 stands
	// after the quality that came with 64. Sorting them would misread archives.
	if (version >= 55)
		archive.SerializeInt32(Qualities.LinearOrder);
	if (version >= 64)
		archive.SerializeInt32(Qualities.Collocation);
	if (version >= 58)
		context.SerializeIdList(archive, TViewedType::EllipsisTemplate, EllipsisTemplates);
	if (version >= 77)
		archive.SerializeInt32(Qualities.ParentLexicalVariant);
	if (version >= 81)
		archive.SerializeValue(UsageFlags);
	// The flags have to be read first, since they tell whether this quality is there: it follows
	// flags of 1 or 3, but not 2. Before version 81 the flags stay 0 on loading and nothing is
	// read.
	if (IsUsedInMiniGraph())
		archive.SerializeInt32(BestMiniTreeQuality);
}

// --- Intermediate analysis

void CIntermediateConstituentImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	serializeViewedPlace(archive, *this);
	context.SerializeIdList(archive, TViewedType::SemanticClass, LexicalClasses);
	context.SerializeId(archive, TViewedType::SyntParadigm, SyntParadigm);
	SerializeSmallArray(archive, EllipsisTemplates, 4, [&](CEllipsisTemplateMatch& match) {
		context.SerializeId(archive, TViewedType::EllipsisTemplate, match.Template);
		if (context.Version >= 63)
			serializeMatchQualities(archive, match);
	});
	archive.SerializeInt32(NGrammsQuality);
	if (context.Version >= 62)
		archive.SerializeInt32(ConstituentQualityInGraph);
	serializeViewFlags(archive, context.Version, Flags, AllFlags);
}

// Unlike the rough link, this one does not add itself to its parent; a fragment does that in
// AttachTo.
void CIntermediateTreeLinkImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	serializeViewRef(archive, context.Sentence.IntermediateConstituents, Parent);
	serializeViewRef(archive, context.Sentence.IntermediateConstituents, Child);
	context.SerializeId(archive, TViewedType::SurfaceSlotInfo, SurfaceSlot);
	if (context.Version >= 63) {
		SerializeBitSet(archive, ParentEllipsisTemplates);
		SerializeBitSet(archive, ChildEllipsisTemplates);
		// The bits are indexes into the templates of the two constituents, and the log uses them
		// without a check. A parent with three templates allows bits 0 to 2.
		archive.Check(ParentEllipsisTemplates.FindLast() < std::ssize(Parent->EllipsisTemplates) &&
		              ChildEllipsisTemplates.FindLast() < std::ssize(Child->EllipsisTemplates));
	}
	SerializeInts(archive, {&Qualities.SyntForm, &Qualities.LinearOrder, &Qualities.SurfaceSlot,
	                        &Qualities.LinkDistance, &Qualities.Punctuation, &Qualities.Control});
	if (context.Version >= 65)
		archive.SerializeInt32(Qualities.Collocation);
	if (context.Version >= 77)
		archive.SerializeInt32(Qualities.ParentLexicalVariant);
}

void CIntermediateFragmentImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	SerializeSmallValues(archive, {&LogBegin, &LogEnd});
	SerializeInts(archive, {&BestPathQuality, &FragmentQuality, &FragmentPunctuationQuality,
	                        &BestPathToParentCoreQuality, &MinQuality});
	serializeViewFlags(archive, context.Version, ConjunctionFlags, AllFlags);
}

// --- Ellipsis

void CMatchedEllipsisTemplateConstituentImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	serializeViewedPlace(archive, *this);
	context.SerializeIdList(archive, TViewedType::Lexeme, Lexemes);
	context.SerializeId(archive, TViewedType::SyntParadigm, SyntParadigm);
	archive.SerializeInt32(NGrammsQuality);
	if (context.Version >= 73)
		context.SerializeIdList(archive, TViewedType::EllipsisTemplate, EllipsisTemplates);
	if (context.Version >= 74)
		serializeQualitiesByNumber(archive, LinkQualities);
	if (context.Version >= 80)
		context.SerializeIdList(archive, TViewedType::GrammemeInfo, LexicalSegmentGrammemes);
}

// The constituents of the sentence must be loaded before this, because both sides name them by
// identifier.
void CMatchedEllipsisTemplateImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	context.SerializeId(archive, TViewedType::EllipsisTemplate, EllipsisTemplate);
	context.SerializeId(archive, TViewedType::Lexeme, Lexeme);
	SerializeBitSet(archive, Coords);
	serializeMatchedConstituents(archive, context.Sentence, Left);
	serializeMatchedConstituents(archive, context.Sentence, Right);
	SerializeInts(archive, {&EllipsisQuality, &LexemeQuality});
	if (context.Version >= 71) {
		serializeQualitiesByNumber(archive, NeighboursQualities);
		serializeQualitiesByNumber(archive, PunctuationQualities);
	}
}

/*
 * Writes the analysis views into the XML debug log, through the public interfaces alone. Each of
 * the four exported functions opens a node for one object, titled with a short readable name, and
 * adds its positions, flags, qualities and dictionary objects as attributes and child nodes.
 * Related constituents are written as node links and not in full, so there is no recursion through
 * the graph, and the same name builders serve a node and the links to it. The helpers write into
 * whatever node is open, so the scopes that surround a call decide where its output goes.
 */
#include "base/OrderedMap.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "results/sentence/AnalysisViewsImpl.h"
#include "results/sentence/SemanticSentenceLog.h"

using namespace SembraEngine;

namespace {

using TLoggedType = TDictionaryObjectType;

// Qualities are fixed-point numbers held in an integer, so the raw value would mislead a reader of
// the log.
void addViewedQuality(CXmlLog& log, std::u16string_view name, std::int32_t quality)
{
	log.AddStringAttribute(name, FixedPointToString(quality));
}

// Writes nothing when there is no template, so callers need not check the identifier.
void writeViewedTemplate(CXmlLog& log, const CSemanticDictionary& dictionary, TObjectId id, std::u16string_view name)
{
	if (id != NoObjectId)
		WriteDictionaryObjectToXML(log, dictionary, TLoggedType::EllipsisTemplate, id, name);
}

// The two leading blanks are part of the attribute names. Since these names repeat for each match,
// the template has to be written just before them.
void writeQualitiesOfMatch(CXmlLog& log, const CEllipsisTemplateMatch& match)
{
	addViewedQuality(log, u"  Template", match.TemplateQuality);
	addViewedQuality(log, u"  Punctuation", match.PunctuationQuality);
	addViewedQuality(log, u"  PreferredChildren", match.PreferredChildrenQuality);
	addViewedQuality(log, u"  NeighboursStatistics", match.NeighboursStatisticsQuality);
}

// Builds the title of a word from its distinct object names and its paradigm. With both bounds 4,
// objects named run, run and walk and a paradigm named Verb, it gives new(4) "run, walk"<Verb>;
// with different bounds the part before the quotes is left out. Without objects the quotes stay
// empty.
CUnicodeString nameViewedWord(const CSemanticDictionary& dictionary, int begin, int end, TLoggedType type,
                              std::span<const std::int32_t> objects, std::uint16_t paradigm)
{
	// Keeps views and not copies, so the names must outlive the loop.
	CArray<std::u16string_view> known;
	CUnicodeString names;
	for (const std::int32_t object : objects) {
		const std::u16string_view name = GetNumberedObjectName(dictionary, type, object);
		// Different objects may share a name, and it is listed once, where it first occurs. The
		// scan is linear for each object, which suits short lists.
		if (std::ranges::count(known, name) == 0)
			AppendListed(names, u", ", known.emplace_back(name));
	}
	return Format(u"%0\"%1\"<%2>", {begin == end ? Format(u"new(%0) ", {UnicodeStr(begin)}) : CUnicodeString(), names,
	                                GetNumberedObjectName(dictionary, TLoggedType::SyntParadigm, paradigm)});
}

CUnicodeString GetDebugName(const IGenericConstituent& word, const CSemanticDictionary& dictionary)
{
	return nameViewedWord(dictionary, word.GetCoreBegin(), word.GetCoreEnd(), TLoggedType::Lexeme, word.GetLexemes(),
	                      word.GetSyntParadigm());
}

// Intermediate constituents have no lexemes, so their names are made from the lexical classes.
CUnicodeString GetIntermediateConstituentDebugName(const IIntermediateConstituent& word,
                                                   const CSemanticDictionary& dictionary)
{
	return nameViewedWord(dictionary, word.GetLogBegin(), word.GetLogEnd(), TLoggedType::SemanticClass,
	                      word.GetLexicalClasses(), word.GetSyntParadigm());
}

CUnicodeString GetDebugName(const IMatchedEllipsisTemplateConstituent& word, const CSemanticDictionary& dictionary)
{
	return nameViewedWord(dictionary, word.GetLogBegin(), word.GetLogEnd(), TLoggedType::Lexeme, word.GetLexemes(),
	                      word.GetSyntParadigm());
}

// Serves intermediate and matched constituents. The rough interface calls its positions Core, so
// its writer does the same by itself.
template <class TWord>
void writeViewedPlace(CXmlLog& log, const TWord& word)
{
	log.AddIntAttribute(u"Id", word.GetId());
	log.AddIntAttribute(u"LogBegin", word.GetLogBegin());
	log.AddIntAttribute(u"LogEnd", word.GetLogEnd());
	// One missing bound is enough to leave out both text positions; the Log positions are written
	// in either case.
	if (word.GetTextBegin() == -1 || word.GetTextEnd() == -1)
		return AddFlagAttribute(log, u"IsCoreless", true);
	log.AddIntAttribute(u"TextBegin", word.GetTextBegin());
	log.AddIntAttribute(u"TextEnd", word.GetTextEnd());
}

// For rough and intermediate constituents; the matched ones have no such flags.
template <class TWord>
void writeViewedKind(CXmlLog& log, const TWord& word)
{
	AddFlagAttribute(log, u"IsBracketed", word.IsBracketed());
	AddFlagAttribute(log, u"IsSentence", word.IsSentence());
	AddFlagAttribute(log, u"IsMainSentence", word.IsMainSentence());
}

// The number is the position in the constituent's own list, the same one by which links name the
// templates they serve.
CUnicodeString nameNumberedTemplate(int index) { return Format(u"EllipsisTemplate #%0", {UnicodeStr(index)}); }

// --- Rough analysis

void writeGenericLinkView(CXmlLog& log, const IGenericTreeLink& link, const CSemanticDictionary& dictionary)
{
	const std::uint16_t slot = link.GetSurfaceSlot();
	// The address of the link identifies the node, since many links can have the same slot name as
	// a title.
	const CXmlLogNodeScope node(&log, true, u"GenericLink",
	                            GetNumberedObjectName(dictionary, TLoggedType::SurfaceSlotInfo, slot), &link);
	WriteSurfaceSlotAttributeByIndex(log, dictionary, slot, u"SurfaceSlot");
	// Gives "mini", "intermediate", "mini, intermediate" or an empty string. The attribute is
	// written even when empty, so an unused link can be seen as such.
	CUnicodeString users(link.IsUsedInMiniGraph() ? u"mini" : u"");
	if (link.IsUsedInIntermediateGraph())
		AppendListed(users, u", ", u"intermediate");
	log.AddStringAttribute(u"UsedIn", users);
	// Outside the mini graph this quality has no meaning and may be a mere initial 0.
	if (link.IsUsedInMiniGraph())
		addViewedQuality(log, u"BestMiniTreeQuality", link.GetBestMiniTreeQuality());
	for (const TObjectId id : link.GetEllipsisTemplates())
		writeViewedTemplate(log, dictionary, id, u"EllipsisTemplate");

	const CTreeLinkQualities& qualities = link.GetQualities();
	addViewedQuality(log, u"SyntFormQuality", qualities.SyntForm);
	addViewedQuality(log, u"SurfaceSlotQuality", qualities.SurfaceSlot);
	addViewedQuality(log, u"LinkDistanceQuality", qualities.LinkDistance);
	addViewedQuality(log, u"PunctuationQuality", qualities.Punctuation);
	addViewedQuality(log, u"ControlQuality", qualities.Control);
	addViewedQuality(log, u"LinearOrderQuality", qualities.LinearOrder);
	addViewedQuality(log, u"CollocationQuality", qualities.Collocation);
	addViewedQuality(log, u"ParentLexicalVariantQuality", qualities.ParentLexicalVariant);
}

void writeChildrenOfGenericView(CXmlLog& log, const IGenericConstituent& parent, const CSemanticDictionary& dictionary)
{
	// Links are grouped by child, because one child may be able to fill several slots of the same
	// parent. It then gets one node with all those slots under it.
	COrderedMap<const IGenericConstituent*, CArray<const IGenericTreeLink*>> linksByChild;
	for (const IGenericTreeLink* const link : parent.GetChildLinks())
		linksByChild[link->GetChild()].push_back(link);
	WriteArrayNode(log, u"Children", linksByChild, [&](const auto& entry) {
		const auto& [child, links] = entry;
		const CUnicodeString name = GetDebugName(*child, dictionary);
		const CXmlLogNodeScope node(&log, true, u"GenericConstituent", name);
		// The child's own node is written elsewhere, under its address; this one only describes
		// its relation to the parent and points there.
		log.AddNodeLink(u"GenericConstituent", name, child);
		const CXmlLogNodeScope slots(&log, true, u"FilledSlots");
		for (const IGenericTreeLink* const link : links)
			writeGenericLinkView(log, *link, dictionary);
	});
}

// --- Intermediate analysis

void writeServedTemplates(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                          const CDynamicBitSet& served, const IIntermediateConstituent& owner)
{
	// Without served templates the node is not opened, and the loop below then has nothing to
	// write either.
	const CXmlLogNodeScope node(&log, !served.IsEmpty(), name);
	// Each bit is an index into the owner's templates and is used unchecked. Loading verifies the
	// range; a view filled in another way has to keep to it. With bits 0 and 2, the first and
	// third templates are written under the names 0 and 2.
	for (const int index : served)
		writeViewedTemplate(log, dictionary, owner.GetEllipsisTemplates()[index].Template, UnicodeStr(index));
}

// Opens no node for the link itself: the slot and the qualities become attributes of the
// fragment's node. Both ends of the link must be set, as their templates are looked up.
void writeLinkOfFragmentView(CXmlLog& log, const IIntermediateTreeLink& link, const CSemanticDictionary& dictionary)
{
	WriteSurfaceSlotAttributeByIndex(log, dictionary, link.GetSurfaceSlot(), u"SurfaceSlot");
	writeServedTemplates(log, dictionary, u"ParentEllipsisTemplates", link.GetParentEllipsisTemplates(),
	                     *link.GetParent());
	writeServedTemplates(log, dictionary, u"ChildEllipsisTemplates", link.GetChildEllipsisTemplates(),
	                     *link.GetChild());
	const CTreeLinkQualities& qualities = link.GetQualities();
	addViewedQuality(log, u"SyntFormQuality", qualities.SyntForm);
	addViewedQuality(log, u"LinearOrderQuality", qualities.LinearOrder);
	addViewedQuality(log, u"SurfaceSlotQuality", qualities.SurfaceSlot);
	addViewedQuality(log, u"LinkDistanceQuality", qualities.LinkDistance);
	addViewedQuality(log, u"PunctuationQuality", qualities.Punctuation);
	addViewedQuality(log, u"ControlQuality", qualities.Control);
	addViewedQuality(log, u"CollocationQuality", qualities.Collocation);
	addViewedQuality(log, u"ParentLexicalVariantQuality", qualities.ParentLexicalVariant);
}

void writeConjunctsOfFragmentView(CXmlLog& log, const IIntermediateFragment& fragment)
{
	// The eight answers are written with their values, the false ones too, so that a fragment's
	// node shows the whole set.
	const std::pair<std::u16string_view, bool> flags[] = {
		{u"IsLeftConjunctionPossible", fragment.IsLeftConjunctionPossible()},
		{u"IsLeftConjunctionRequired", fragment.IsLeftConjunctionRequired()},
		{u"IsRightConjunctionPossible", fragment.IsRightConjunctionPossible()},
		{u"IsRightConjunctionRequired", fragment.IsRightConjunctionRequired()},
		{u"IsLeftHomogeneousConjunctionPossible", fragment.IsLeftHomogeneousConjunctionPossible()},
		{u"IsLeftHomogeneousConjunctionRequired", fragment.IsLeftHomogeneousConjunctionRequired()},
		{u"IsRightHomogeneousConjunctionPossible", fragment.IsRightHomogeneousConjunctionPossible()},
		{u"IsRightHomogeneousConjunctionRequired", fragment.IsRightHomogeneousConjunctionRequired()}};
	for (const auto& [name, value] : flags)
		log.AddStringAttribute(name, UnicodeStr(value));
}

void WriteIntermediateFragmentXml(CXmlLog& log, const IIntermediateFragment& fragment,
                                  const CSemanticDictionary& dictionary)
{
	// The fragment must be attached to a link by now, and the link must have a child.
	const IIntermediateTreeLink& link = *fragment.GetTreeLink();
	const CUnicodeString child = GetIntermediateConstituentDebugName(*link.GetChild(), dictionary);
	// The title joins the child's name, the bounds and the slot. A child "run"<Verb> from 3 to 5
	// in a slot named Subject gives "run"<Verb>(3-5) Subject.
	const CXmlLogNodeScope node(
		&log, true, u"IntermediateFragment",
		Format(u"%0(%1-%2) %3",
	           {child, UnicodeStr(fragment.GetLogBegin()), UnicodeStr(fragment.GetLogEnd()),
	            GetNumberedObjectName(dictionary, TLoggedType::SurfaceSlotInfo, link.GetSurfaceSlot())}));
	// Only a link, as the child is a constituent with a node and fragments of its own. Writing it
	// out here would descend through the graph.
	log.AddNodeLink(u"Child constituent", child, link.GetChild());
	writeLinkOfFragmentView(log, link, dictionary);
	log.AddIntAttribute(u"LogBegin", fragment.GetLogBegin());
	log.AddIntAttribute(u"LogEnd", fragment.GetLogEnd());
	addViewedQuality(log, u"BestPathQuality", fragment.GetBestPathQuality());
	addViewedQuality(log, u"FragmentQuality", fragment.GetFragmentQuality());
	addViewedQuality(log, u"FragmentPunctuationQuality", fragment.GetFragmentPunctuationQuality());
	addViewedQuality(log, u"BestPathToParentCoreQuality", fragment.GetBestPathToParentCoreQuality());
	addViewedQuality(log, u"MinQuality", fragment.GetMinQuality());
	writeConjunctsOfFragmentView(log, fragment);
}

// --- Ellipsis

void writeViewedGrammemes(CXmlLog& log, const CSemanticDictionary& dictionary, std::span<const TGrammeme> grammemes)
{
	const CXmlLogNodeScope all(&log, true, u"Array", u"LexicalSegmentGrammemes");
	// Grammemes of one category are alternatives and share an entry, such as "Singular | Plural".
	COrderedMap<const CGrammarCategory*, CUnicodeString> values;
	for (const TGrammeme number : grammemes) {
		// The undefined value is no index into the dictionary's grammemes, so it has to be skipped
		// before the lookup.
		if (number == UndefinedGrammeme)
			continue;
		const CGrammeme& grammeme = *dictionary.Grammemes()[number];
		AppendListed(values[dictionary.GrammarCategories()[grammeme.GetCategory()]], u" | ", grammeme.GetName());
	}
	CUnicodeString preview;
	using enum TGrammarCategoryKind;
	// This list fixes the order of the kinds, both in the nodes and in the preview. A category of
	// a kind that is not listed would silently be left out of both.
	for (const TGrammarCategoryKind kind : {Morphological, ClassifyingForLexeme, ClassifyingForLexicalClass,
	                                        LexicalSyntactic, Idiomatic, UniversalSyntactic, Predefined, Undefined}) {
		const auto isOfKind = [kind](const auto& entry) { return entry.first->GetKind() == kind; };
		WriteArrayNode(log, GetGrammarCategoryKindName(kind), values | std::views::filter(isOfKind),
		               [&](const auto& entry) {
						   log.AddStringAttribute(entry.first->GetName(), entry.second);
						   // The preview grows while the nodes are written, so it can only be
						   // added after the loop. Entries "Singular | Plural" and "Nominative"
						   // give "Singular | Plural, Nominative".
						   AppendListed(preview, u", ", entry.second);
					   });
	}
	log.AddStringAttribute(u"Grammemes", preview, XPF_IsPreview);
}

// "3, 5-7"
CUnicodeString listRunsOfCoords(const CDynamicBitSet& coords)
{
	// Relies on the positions coming in ascending order.
	CUnicodeString runs;
	for (const int position : coords) {
		// A position without a left neighbour starts a run, and one without a right neighbour ends
		// it; those in between add nothing. For 3, 5, 6, 7: 3 starts a run and gives "3", 5 adds
		// ", 5", 6 is skipped and 7 adds "-7". A run of one is finished by its start alone. For
		// position 0 this asks about -1, which has to count as absent.
		if (!coords.Contains(position - 1))
			AppendListed(runs, u", ", UnicodeStr(position));
		else if (!coords.Contains(position + 1))
			AppendListed(runs, u"-", UnicodeStr(position));
	}
	return runs;
}

void writeCoordsOfEllipsis(CXmlLog& log, const IMatchedEllipsisTemplate& matched)
{
	const CXmlLogNodeScope all(&log, true, u"Array", u"Coords");
	log.AddStringAttribute(u"Coords", listRunsOfCoords(matched.GetCoords()), XPF_IsPreview);
	// Each position gets a node, even when neither quality is known for it, so the nodes agree
	// with the preview above.
	for (const int position : matched.GetCoords()) {
		const CXmlLogNodeScope node(&log, true, u"Coord", UnicodeStr(position));
		// Shared by both lookups. A failed one leaves the old value here, so it may be written
		// only after a lookup that succeeded.
		std::int32_t quality = 0;
		if (matched.GetNeighboursQuality(position, quality))
			addViewedQuality(log, u"NeighboursQuality", quality);
		if (matched.GetPunctuationQuality(position, quality))
			addViewedQuality(log, u"PunctuationQuality", quality);
	}
}

} // namespace

// Writes one rough constituent. Its templates appear only when it has no core in the text, while
// its children are grouped with the slots that they can fill.
void WriteGenericConstituentToXml(CXmlLog& log, const IGenericConstituent& constituent,
                                  const CSemanticDictionary& dictionary)
{
	const CXmlLogNodeScope node(&log, true, u"GenericConstituent", GetDebugName(constituent, dictionary), &constituent);
	log.AddIntAttribute(u"ID", constituent.GetId());
	log.AddIntAttribute(u"CoreBegin", constituent.GetCoreBegin());
	log.AddIntAttribute(u"CoreEnd", constituent.GetCoreEnd());
	if (constituent.GetCoreTextBegin() == -1 || constituent.GetCoreTextEnd() == -1) {
		AddFlagAttribute(log, u"IsCoreless", true);
		const auto matches = constituent.GetEllipsisTemplates();
		// The matches are not given nodes of their own: each adds its template and then four
		// qualities with the same names as the last. Only the order ties the qualities to their
		// template, so it has to be kept.
		const CXmlLogNodeScope templates(&log, !matches.empty(), u"EllipsisTemplates", {}, nullptr, XNF_KeepOrder);
		for (const CEllipsisTemplateMatch& match : matches) {
			writeViewedTemplate(log, dictionary, match.Template, u"EllipsisTemplate");
			writeQualitiesOfMatch(log, match);
		}
	} else {
		log.AddIntAttribute(u"CoreTextBegin", constituent.GetCoreTextBegin());
		log.AddIntAttribute(u"CoreTextEnd", constituent.GetCoreTextEnd());
	}
	writeViewedKind(log, constituent);
	addViewedQuality(log, u"NGrammsQuality", constituent.GetNGrammsQuality());
	WriteObjectList(log, dictionary, u"Lexeme", TLoggedType::Lexeme, constituent.GetLexemes());
	WriteObjectList(log, dictionary, u"LexicalClasses", TLoggedType::SemanticClass, constituent.GetLexicalClasses());
	writeChildrenOfGenericView(log, constituent, dictionary);
}

// Writes one intermediate constituent and its fragments. Unlike the rough one, it lists its
// templates whether or not it has a core.
void WriteIntermediateConstituentXml(CXmlLog& log, const IIntermediateConstituent& constituent,
                                     const CSemanticDictionary& dictionary)
{
	const CXmlLogNodeScope node(&log, true, u"IntermediateConstituent",
	                            GetIntermediateConstituentDebugName(constituent, dictionary), &constituent);
	writeViewedPlace(log, constituent);
	writeViewedKind(log, constituent);
	int index = 0;
	WriteArrayNode(log, u"EllipsisTemplates", constituent.GetEllipsisTemplates(), [&](const auto& match) {
		// The counter advances even for a match without a template, for which nothing is written
		// under that name. So the numbers stay equal to the positions that the links use.
		writeViewedTemplate(log, dictionary, match.Template, nameNumberedTemplate(index++));
		addViewedQuality(log, u"Quality", match.GetQuality());
		writeQualitiesOfMatch(log, match);
	});
	addViewedQuality(log, u"NGrammsQuality", constituent.GetNGrammsQuality());
	addViewedQuality(log, u"ConstituentQualityInGraph", constituent.GetConstituentQualityInGraph());
	// Each fragment is written in full, but ends in a link to its child, so this goes down one
	// level only.
	WriteArrayNode(log, u"Children", constituent.GetChildren(),
	               [&](const IIntermediateFragment* child) { WriteIntermediateFragmentXml(log, *child, dictionary); });
}

// Writes one constituent of the ellipsis search. Its lexemes can be seen only in the title, and
// the qualities of its links are not written.
void WriteMatchedEllipsisTemplateConstituentToXml(CXmlLog& log, const IMatchedEllipsisTemplateConstituent& constituent,
                                                  const CSemanticDictionary& dictionary)
{
	const CXmlLogNodeScope node(&log, true, u"MatchedEllipsisTemplateConstituent",
	                            GetDebugName(constituent, dictionary), &constituent);
	writeViewedPlace(log, constituent);
	int index = 0;
	WriteArrayNode(log, u"EllipsisTemplates", constituent.GetEllipsisTemplates(),
	               [&](TObjectId id) { writeViewedTemplate(log, dictionary, id, nameNumberedTemplate(index++)); });
	// Without grammemes the whole node is left out, preview included.
	if (!constituent.GetLexicalSegmentGrammemes().empty())
		writeViewedGrammemes(log, dictionary, constituent.GetLexicalSegmentGrammemes());
	addViewedQuality(log, u"NGrammsQuality", constituent.GetNGrammsQuality());
}

void WriteMatchedEllipsisTemplateToXml(CXmlLog& log, const IMatchedEllipsisTemplate& matched,
                                       const CSemanticDictionary& dictionary)
{
	// There may be no debug information for the template; the title then has an empty name before
	// the lexeme in brackets.
	const CObjectDebugInfo* const info = dictionary.GetDebugInfo().FindObjectDebugInfo(matched.GetEllipsisTemplate());
	const CXmlLogNodeScope node(
		&log, true, u"MatchedEllipsisTemplate",
		Format(u"%0 (%1)", {info != nullptr ? info->Name() : u"",
	                        GetNumberedObjectName(dictionary, TLoggedType::Lexeme, matched.GetLexeme())}));
	writeViewedTemplate(log, dictionary, matched.GetEllipsisTemplate(), u"EllipsisTemplate");
	writeCoordsOfEllipsis(log, matched);
	// Used for both sides. The name is built as in the constituent's own node, so the link and its
	// target read the same.
	const auto writeLink = [&](const IMatchedEllipsisTemplateConstituent* word) {
		log.AddNodeLink(u"MatchedEllipsisTemplateConstituent", GetDebugName(*word, dictionary), word);
	};
	WriteArrayNode(log, u"LeftMatchedEllipsisTemplateConstituents", matched.GetLeftConstituents(), writeLink);
	WriteArrayNode(log, u"RightMatchedEllipsisTemplateConstituents", matched.GetRightConstituents(), writeLink);
	addViewedQuality(log, u"EllipsisQuality", matched.GetEllipsisQuality());
	addViewedQuality(log, u"LexemeQuality", matched.GetLexemeQuality());
}

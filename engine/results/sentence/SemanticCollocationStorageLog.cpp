/*
 * Writes a collocation match to the XML log as a node with its attributes, followed by the tree of
 * its items. Each item gets a node of its own, with links to the constituents and tree links that
 * stand in it, and its children are nested inside. Matches and items that the dictionary cannot
 * resolve are still written, but without links to dictionary objects.
 */
#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationLog.h"
#include "dictionary/file/ObjectLog.h"
#include "results/sentence/SemanticCollocationStorage.h"

#include <charconv>

static void WriteCollocationItemMatch(CXmlLog& log, const CSemanticDictionary& dictionary,
                                      const CSemanticCollocationItemMatchImpl& match,
                                      std::optional<std::u16string_view> title = {})
{
	const auto* const item = ResolveObjectId<CCollocationItem>(&dictionary.Header(), match.TemplateItem);
	const CUnicodeString text = CCollocationItem::GetText(item);
	// The title is a view, so the text must live as long as the node is being opened. Only the
	// root comes with a title of its own; an item below it goes by its dictionary text, or has no
	// title if it cannot be resolved.
	if (!title && item != nullptr)
		title = text;
	const CXmlLogNodeScope node(&log, true, u"CollocationItem", title);
	if (item != nullptr)
		WriteCollocationItemLink(log, dictionary, match.TemplateItem, u"CollocationItem");
	for (const CSemanticConstituentImpl* const constituent : match.Constituents)
		log.AddNodeLink(u"Constituent", constituent->Core->GetCaption(dictionary), constituent);
	for (const CSemanticTreeLink* const link : match.TreeLinks)
		log.AddNodeLink(u"TreeLink", link->Child->Core->GetCaption(dictionary), link);
	for (const auto& child : match.Children)
		WriteCollocationItemMatch(log, dictionary, *child);
}

void WriteCollocationMatch(CXmlLog& log, const CSemanticDictionary& dictionary,
                           const CSemanticCollocationMatchImpl& match)
{
	using enum SembraEngine::TCollocationType;
	static constexpr std::pair<SembraEngine::TCollocationType, std::u16string_view> typeNames[] = {
		{Collocation, u"Collocation"}, {Term, u"Term"}, {Idiom, u"Idiom"}};
	if (!log.IsEnabled())
		return;
	const auto* const collocation = ResolveObjectId<CCollocation>(&dictionary.Header(), match.Collocation);
	const CXmlLogNodeScope node(&log, true, u"Collocation",
	                            collocation != nullptr ? GetDebugInfoOf(collocation).Name() : u"Collocation");
	log.AddStringAttribute(u"Type", GetEnumeratorName(typeNames, match.Type));
	log.AddIntAttribute(u"TarvikId", match.TarvikId);
	if (match.Type == Idiom)
		log.AddIntAttribute(u"IdiomIndex", match.IdiomIndex);
	// A 32-bit number has at most eight hexadecimal digits, so the buffer always suffices. No
	// terminator is written, hence the end pointer; 0x1A becomes "1a", without leading zeros.
	char digits[8];
	const char* const end = std::to_chars(digits, std::end(digits), match.Checksum, 16).ptr;
	log.AddStringAttribute(u"Checksum", CUnicodeString(std::cbegin(digits), end));
	if (match.ParentClass != UndefinedClass)
		WriteLexicalClassAttribute(log, dictionary, match.ParentClass, u"ParentClassId");
	if (collocation != nullptr)
		WriteCollocationLink(log, dictionary, match.Collocation, u"Collocation ");
	WriteCollocationItemMatch(log, dictionary, match.RootItem, u"RootItem");
}

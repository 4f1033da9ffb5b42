/*
 * Writes links to collocations and their items into the debug log. Both entry points do nothing
 * while the log is off; otherwise they share a helper that either puts a given value on the link
 * or leaves the display to WriteDictionaryObjectToXML.
 */
#include "dictionary/expressions/CollocationLog.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryObjectLink.h"

static void writeLinkWithValue(CXmlLog& log, const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                               TObjectId object, std::u16string_view name, std::optional<std::u16string_view> value,
                               int previewFlags)
{
	Verify(!name.empty(), "a link to a collocation has no name");
	// A missing object takes this way even with a value, so no link is ever built from NoObjectId.
	if (object == NoObjectId || !value) {
		WriteDictionaryObjectToXML(log, dictionary, type, object, name, previewFlags);
		return;
	}
	const CDictionaryObjectLink link = {dictionary.GetLanguage(), object, static_cast<std::int32_t>(type)};
	log.AddXmlInDllLink(name, *value, link.ToString(), previewFlags);
}

void WriteCollocationLink(CXmlLog& log, const CSemanticDictionary& dictionary, TObjectId collocation,
                          std::u16string_view name, std::optional<std::u16string_view> value, int previewFlags)
{
	if (log.IsEnabled())
		writeLinkWithValue(log, dictionary, TDictionaryObjectType::Collocation, collocation, name, value, previewFlags);
}

void WriteCollocationItemLink(CXmlLog& log, const CSemanticDictionary& dictionary, TObjectId item,
                              std::u16string_view name)
{
	if (!log.IsEnabled())
		return;
	const CUnicodeString text =
		CCollocationItem::GetText(ResolveObjectId<CCollocationItem>(&dictionary.Header(), item));
	// An item without text is shown by the attribute's name, so the helper always receives a value
	// from here.
	writeLinkWithValue(log, dictionary, TDictionaryObjectType::CollocationElement, item, name,
	                   text.empty() ? name : std::u16string_view(text), XPF_None);
}

#pragma once

#include "dictionary/file/ObjectLog.h"
#include "results/sentence/SemanticNonTreeLinkImpl.h"

#include <ranges>

// The objects of a sentence in the debug log. Their dictionary needs its debug information.

enum class TLoggedForms : bool { None, All };
void WriteSemanticCoreToXml(CXmlLog& log, const CSemanticCoreImpl& core, const CSemanticDictionary& dictionary,
                            TLoggedForms forms);

// With all below it. A constituent that is among the written ones gets a link in place of a second node.
using CWrittenConstituents = CHashSet<const CSemanticConstituentImpl*>;
void WriteSemanticConstituent(CXmlLog& log, const CSemanticConstituentImpl& constituent,
                              const CSemanticDictionary& dictionary, CWrittenConstituents& written);
// A link of the log to each; the first has another name than the rest.
void WriteConstituentLinks(CXmlLog& log, std::span<CSemanticConstituentImpl* const> constituents,
                           const CSemanticDictionary& dictionary, std::u16string_view firstName,
                           std::u16string_view otherName);

// Into a node that the caller has opened.
void WriteSemanticNonTreeLink(CXmlLog& log, const CSemanticNonTreeLinkImpl& link,
                              const CSemanticDictionary& dictionary);
void WriteSemanticExternalNonTreeLink(CXmlLog& log, const CSemanticExternalNonTreeLinkImpl& link,
                                      const CSemanticDictionary& dictionary);

// Empty for a number that names nothing.
std::u16string_view GetNumberedObjectName(const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                                          std::int32_t number);
CUnicodeString FormatWithDecimals(double value, int decimals);

inline void AppendListed(CUnicodeString& list, std::u16string_view separator, std::u16string_view text)
{
	if (!list.empty())
		list += separator;
	list += text;
}

// A node "Array" with what write(element) makes of each; nothing for none.
template <class TElements, class TWrite>
void WriteArrayNode(CXmlLog& log, std::u16string_view title, TElements&& elements, TWrite write)
{
	const CXmlLogNodeScope node(&log, !std::ranges::empty(elements), u"Array", title);
	for (const auto& element : elements)
		write(element);
}

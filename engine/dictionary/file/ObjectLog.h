#pragma once

#include "base/EnumSet.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/ObjectTypes.h"
#include "foundation/FixedPoint.h"
#include "foundation/XmlLog.h"
#include "sembra/TextCapitalization.h"

// Dictionary objects in the debug log. A function beside each class, WriteClassName(CXmlLog&, const CClassName*), shows
// an object with all that it says, or nothing for none. It is put together from what stands here:
//
//     if (rule == nullptr || !OpenObjectNode(log, rule, u"AgreementRule"))
//         return;
//     WriteObjectTarvikLink(log, rule);
//     …
//     CloseObjectNode(log, rule);
//
// All of them take objects that have debug information. That is checked before they ask whether the log is enabled, so
// callers ask first.

// What the dictionary tool knows about an object; "nameless" for one that it doesn't know.
const CObjectDebugInfo& GetDebugInfoOf(const void* object);

// The same by the object's number; none for a number that names nothing, or an object that nothing is known about.
const CObjectDebugInfo* FindNumberedObjectDebugInfo(const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                                                    std::int32_t number);

// Opens a node of this name, titled with the object's name if no title is given. False when the log is disabled.
bool OpenObjectNode(CXmlLog& log, const void* object, std::u16string_view name,
                    std::optional<std::u16string_view> title = {});
// Adds the persistent identifier and closes the node.
void CloseObjectNode(CXmlLog& log, const void* object);
void WriteTarvikId(CXmlLog& log, const void* object);

// Links that make the dictionary tool show an object, or several by their persistent identifiers.
inline constexpr std::u16string_view TarvikLinkCaption = u"Look in Tarvik";
void WriteObjectTarvikLink(CXmlLog& log, const void* object, std::u16string_view name = TarvikLinkCaption);
inline void WriteSurfaceSlotTarvikLink(CXmlLog& log, const void* slot)
{
	WriteObjectTarvikLink(log, slot, u"Surface slot");
}
inline void WriteSurfaceSlotInstanceTarvikLink(CXmlLog& log, const void* instance)
{
	WriteObjectTarvikLink(log, instance, u"Surface slot instance");
}
void AddTarvikLinkToObjects(CXmlLog& log, std::uint16_t language, TDictionaryObjectType type,
                            std::span<const std::int32_t> tarvikIds, std::u16string_view name,
                            std::u16string_view value);
inline void AddTarvikLinkToObject(CXmlLog& log, std::uint16_t language, TDictionaryObjectType type,
                                  std::int32_t tarvikId, std::u16string_view name, std::u16string_view value)
{
	AddTarvikLinkToObjects(log, language, type, {&tarvikId, 1}, name, value);
}
void AddSourceTextTarvikLink(CXmlLog& log, std::uint16_t language, TDictionaryObjectType type, std::int32_t tarvikId,
                             std::int32_t place, std::u16string_view value);

// A reference to an object, which the viewer follows; an empty attribute for none. Objects go by their identifiers, or
// by their numbers if they are of a kind that is numbered. The name of the type stands for a missing name.
void WriteDictionaryObjectToXML(CXmlLog& log, const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                                TObjectId object, std::u16string_view name = {}, int previewFlags = XPF_None);
void WriteNumberedObject(CXmlLog& log, const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                         std::int32_t number, std::u16string_view name = {}, int previewFlags = XPF_None);

// The kinds that logs speak of most.
inline void WriteLexicalClassAttribute(CXmlLog& log, const CSemanticDictionary& dictionary, std::int32_t number,
                                       std::u16string_view name = {}, int previewFlags = XPF_None)
{
	WriteNumberedObject(log, dictionary, TDictionaryObjectType::SemanticClass, number, name, previewFlags);
}
inline void WriteLexemeRefToXml(CXmlLog& log, const CSemanticDictionary& dictionary, std::int32_t number,
                                std::u16string_view name = {}, int previewFlags = XPF_None)
{
	WriteNumberedObject(log, dictionary, TDictionaryObjectType::Lexeme, number, name, previewFlags);
}
inline void WriteGrammarCategoryAttribute(CXmlLog& log, const CSemanticDictionary& dictionary,
                                          TGrammarCategory category, std::u16string_view name = {})
{
	WriteNumberedObject(log, dictionary, TDictionaryObjectType::GrammarCategoryInfo, category, name);
}
inline void WriteCommunicativeFormAttribute(CXmlLog& log, const CSemanticDictionary& dictionary, TObjectId form,
                                            std::u16string_view name, int previewFlags = XPF_None)
{
	WriteDictionaryObjectToXML(log, dictionary, TDictionaryObjectType::CommunicativeForm, form, name, previewFlags);
}
inline void WriteGrammemeAttribute(CXmlLog& log, const CSemanticDictionary& dictionary, TGrammeme grammeme,
                                   std::u16string_view name = {})
{
	WriteNumberedObject(log, dictionary, TDictionaryObjectType::GrammemeInfo, grammeme, name);
}
inline void WriteSurfaceSlotAttributeByIndex(CXmlLog& log, const CSemanticDictionary& dictionary, std::uint16_t slot,
                                             std::u16string_view name = {}, int previewFlags = XPF_None)
{
	WriteNumberedObject(log, dictionary, TDictionaryObjectType::SurfaceSlotInfo, slot, name, previewFlags);
}
inline void WriteSurfaceSlotLink(CXmlLog& log, const CSemanticDictionary& dictionary, const void* instance,
                                 std::u16string_view name, int previewFlags = XPF_None)
{
	WriteDictionaryObjectToXML(log, dictionary, TDictionaryObjectType::SurfaceSlot,
	                           instance != nullptr ? GetObjectId(instance, instance) : NoObjectId, name, previewFlags);
}
inline void WriteSemanticSlotAttributeByIndex(CXmlLog& log, const CSemanticDictionary& dictionary, std::uint16_t slot,
                                              std::u16string_view name = {}, int previewFlags = XPF_None)
{
	WriteNumberedObject(log, dictionary, TDictionaryObjectType::SemanticSlotInfo, slot, name, previewFlags);
}

// A node with its size and a reference for each element, an object's number or its identifier. Nothing for an empty
// list; elements that name nothing are counted only.
void WriteObjectList(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                     TDictionaryObjectType type, std::span<const std::int32_t> objects);
void WriteObjectList(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                     TDictionaryObjectType type, std::span<const std::uint16_t> objects);

// A node with its size and a node for each element, which write(element) makes.
template <class TElements, class TWrite>
void WriteObjectNodes(CXmlLog& log, std::u16string_view name, const TElements& elements, TWrite write)
{
	const auto count = std::ranges::distance(elements);
	if (!log.IsEnabled() || count == 0)
		return;
	log.OpenNode(name);
	log.AddIntAttribute(u"Size", static_cast<std::int32_t>(count));
	const int openNodes = log.GetOpenNodeCount();
	for (const auto& element : elements) {
		write(element);
		Verify(log.GetOpenNodeCount() == openNodes, "an element left a node of the log open");
	}
	log.CloseNode();
}

// Values.
inline void AddFlagAttribute(CXmlLog& log, std::u16string_view name, bool value, int previewFlags = XPF_None)
{
	log.AddStringAttribute(name, value ? u"yes" : u"no", previewFlags);
}
// The members of a set of bits in ascending order, "0, 5, 63".
void WriteBitSetAttribute(CXmlLog& log, std::span<const std::uint32_t> words, std::u16string_view name = u"Elements");
inline void WriteNumberSetAttribute(CXmlLog& log, std::uint64_t numbers, std::u16string_view name = u"Elements")
{
	const std::uint32_t words[] = {static_cast<std::uint32_t>(numbers), static_cast<std::uint32_t>(numbers >> 32)};
	WriteBitSetAttribute(log, words, name);
}
std::u16string_view GetCapitalizationName(SembraEngine::TTextCapitalization capitalization);
void WriteCapitalizationSetAttribute(CXmlLog& log, CEnumSet<SembraEngine::TTextCapitalization> capitalizations,
                                     std::u16string_view name = u"Elements");
// Names of punctuators, numbers of those that the dictionary does not know.
void WritePunctuatorSet(CXmlLog& log, std::uint32_t punctuators, const CSemanticDictionary* dictionary,
                        std::u16string_view name = u"PunctuatorsSet");

// An attribute for each topic, a pragmatic class, whose quality(topic) is not 0.
template <class TQuality>
void WriteTopicQualities(CXmlLog& log, const CSemanticDictionary& dictionary, TQuality quality)
{
	for (int topic = 0; topic < dictionary.PragmaticClasses().Count(); ++topic) {
		const CQuality found = quality(static_cast<std::uint16_t>(topic));
		if (found != CQuality())
			log.AddStringAttribute(GetDebugInfoOf(dictionary.PragmaticClasses()[topic]).Name(),
			                       FixedPointToString(found));
	}
}

// The name of an enumerator in a table of all of them. A dictionary that has another value is broken.
template <class TEnum, std::size_t Count>
std::u16string_view GetEnumeratorName(const std::pair<TEnum, std::u16string_view> (&names)[Count], TEnum value)
{
	const auto found = std::ranges::find(names, value, &std::pair<TEnum, std::u16string_view>::first);
	Verify(found != std::end(names), "a value without a name");
	return found->second;
}

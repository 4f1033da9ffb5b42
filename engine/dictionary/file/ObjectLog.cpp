/*
 * Turns dictionary objects into nodes, attributes and links of the debug log. An object given by
 * address leads to its dictionary and identifier, and these to its debug information; an object
 * given by number first goes through the number table of its type to get an identifier. References
 * for the viewer meet in WriteDictionaryObjectToXML, and links for the dictionary tool in
 * addTarvikLink, which packs them into text. OpenObjectNode and CloseObjectNode frame what is
 * written about one object, and the closing call is to follow only if the opening one returned
 * true.
 */
#include "dictionary/file/ObjectLog.h"

#include "dictionary/file/DictionaryObjectLink.h"

// Debug information knows an object by its identifier in the memory that it shares with its dictionary.

const CObjectDebugInfo& GetDebugInfoOf(const void* object)
{
	return CSemanticDictionary::Of(object).GetDebugInfo().GetObjectDebugInfo(GetObjectId(object, object));
}

// Never empty.
static CArray<const CObjectDebugInfo*> getAllDebugInfos(const void* object)
{
	// One object may have several debug infos, so they are collected in a list; an empty list
	// raises the check below.
	CArray<const CObjectDebugInfo*> infos;
	CSemanticDictionary::Of(object).GetDebugInfo().FindAllObjectDebugInfos(GetObjectId(object, object), infos);
	if (infos.empty())
		GenerateCheck(ERR_CANNOT_WRITE_TARVIK_LINK_TO_OBJECT_WITHOUT_DEBUG_INFO);
	return infos;
}

bool OpenObjectNode(CXmlLog& log, const void* object, std::u16string_view name,
                    std::optional<std::u16string_view> title)
{
	// Called only for its check, the list is dropped: an object without debug information is
	// reported even while the log is disabled.
	getAllDebugInfos(object);
	if (!log.IsEnabled())
		return false;
	// An empty title still counts as given; only a missing one is replaced by the object's name.
	log.OpenNode(name, title ? *title : GetDebugInfoOf(object).Name());
	return true;
}

void WriteTarvikId(CXmlLog& log, const void* object)
{
	// Writes the identifier as it is, even -1, which WriteObjectTarvikLink leaves out.
	log.AddIntAttribute(u"TarvikID", GetDebugInfoOf(object).TarvikId());
}

void CloseObjectNode(CXmlLog& log, const void* object)
{
	// The attribute goes to the node that is open now, so it must come before CloseNode, and child
	// nodes must be closed by then.
	WriteTarvikId(log, object);
	log.CloseNode();
}

// Links into the dictionary tool.

namespace {

// The address of objects in the tool, as numbers separated by semicolons. Language 7, a type of
// value 3, no place and the path 12, 40 give "7;3;-1;12;40". Path is only a view, so the numbers
// must outlive the reference.
struct CToolObjectReference {
	std::uint16_t Language;
	TDictionaryObjectType Type;
	std::int32_t Place; // -1 where there is none
	std::span<const std::int32_t> Path;

	CUnicodeString ToText() const
	{
		CUnicodeString text = UnicodeStr(Language);
		const auto add = [&](std::int32_t number) { (text += u';') += UnicodeStr(number); };
		add(static_cast<std::int32_t>(Type));
		add(Place);
		std::ranges::for_each(Path, add);
		return text;
	}
};

} // namespace

static void addTarvikLink(CXmlLog& log, std::uint16_t language, TDictionaryObjectType type, std::int32_t extra,
                          std::span<const std::int32_t> tarvikIds, std::u16string_view name, std::u16string_view value)
{
	// The text is put together only for an enabled log.
	if (log.IsEnabled())
		log.AddTarvikLink(name, value, CToolObjectReference{language, type, extra, tarvikIds}.ToText());
}

void AddTarvikLinkToObjects(CXmlLog& log, std::uint16_t language, TDictionaryObjectType type,
                            std::span<const std::int32_t> tarvikIds, std::u16string_view name,
                            std::u16string_view value)
{
	addTarvikLink(log, language, type, -1, tarvikIds, name, value);
}

void AddSourceTextTarvikLink(CXmlLog& log, std::uint16_t language, TDictionaryObjectType type, std::int32_t tarvikId,
                             std::int32_t place, std::u16string_view value)
{
	// The span points at the parameter itself, which lives until this call returns.
	addTarvikLink(log, language, type, place, {&tarvikId, 1}, u"To SourceText", value);
}

void WriteObjectTarvikLink(CXmlLog& log, const void* object, std::u16string_view name)
{
	// The link carries the identifiers of several infos but only one type and name, those of the
	// last info that has an identifier. Identifiers 5, -1 and 9 give the path 5, 9 and the name
	// that belongs to 9.
	const CObjectDebugInfo* last = nullptr;
	CArray<std::int32_t> tarvikIds;
	for (const CObjectDebugInfo* const info : getAllDebugInfos(object)) {
		if (info->TarvikId() == -1)
			continue;
		tarvikIds.push_back(info->TarvikId());
		last = info;
	}
	// Infos exist here, but none has an identifier to link to, so plain text takes the place of
	// the link.
	if (last == nullptr)
		log.AddStringAttribute(name, u"No debug info");
	else
		AddTarvikLinkToObjects(log, CSemanticDictionary::Of(object).GetLanguage(), last->Type(), tarvikIds, name,
		                       last->Name());
}

// References.

void WriteDictionaryObjectToXML(CXmlLog& log, const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                                TObjectId object, std::u16string_view name, int previewFlags)
{
	if (!log.IsEnabled())
		return;
	// Must precede the branches below, since the name is used for the empty attribute, too, and as
	// the caption of an object without debug information.
	if (name.empty())
		name = GetDictionaryObjectTypeName(type);
	if (object == NoObjectId) {
		log.AddStringAttribute(name, u"", previewFlags);
		return;
	}
	// Null is allowed here: the link is still written, as it needs only the language, identifier
	// and type.
	const CObjectDebugInfo* const info = dictionary.GetDebugInfo().FindObjectDebugInfo(object);
	const CDictionaryObjectLink link = {dictionary.GetLanguage(), object, static_cast<std::int32_t>(type)};
	log.AddXmlInDllLink(name, info != nullptr ? info->Name() : name, link.ToString(), previewFlags);
}

// The table that numbers the objects of a type; none for a type that isn't numbered.
static const CObjectIdArray* findNumberTable(const CSemanticDictionary& dictionary, TDictionaryObjectType type)
{
	using enum TDictionaryObjectType;
	switch (type) {
	case SemanticClass:
		return &dictionary.Classes().Ids();
	case Lexeme:
		return &dictionary.Lexemes().Ids();
	case GrammarCategoryInfo:
		return &dictionary.GrammarCategories().Ids();
	case GrammemeInfo:
		return &dictionary.Grammemes().Ids();
	case SemantemeInfo:
		return &dictionary.Semantemes().Ids();
	case Punctuator:
		return &dictionary.Punctuators().Ids();
	case SyntParadigm:
		return &dictionary.SyntParadigms().Ids();
	case SemanticSlotInfo:
		return &dictionary.SemanticSlots().Ids();
	case SemanticSlotClassInfo:
		return &dictionary.SemanticSlotClasses().Ids();
	case SurfaceSlotInfo:
		return &dictionary.SurfaceSlots().Ids();
	case SurfaceSlotClassInfo:
		return &dictionary.SurfaceSlotClasses().Ids();
	case BracketedConstruction:
		return &dictionary.BracketedConstructions().Ids();
	case SurfaceSlotInvariant:
		return &dictionary.SurfaceSlotInvariants().Ids();
	case ConjunctionType:
		// Only the identifiers are needed, so the table is read as a list of untyped objects.
		return &dictionary.Header().Table<CObjectList<void>>(dictionary.Header().ConjunctionTypes).Ids();
	case PragmaticClass:
		return &dictionary.PragmaticClasses().Ids();
	default:
		// For writeObjectList null means that its elements are identifiers already; the other
		// callers treat it as an error.
		return nullptr;
	}
}

// Only these have numbers of 32 bits.
static bool isNoNumber(TDictionaryObjectType type, std::int32_t number)
{
	using enum TDictionaryObjectType;
	const bool isLong = type == SemanticClass || type == Lexeme || type == Punctuator || type == BracketedConstruction;
	// Kinds with 16-bit numbers say "none" as 0xFFFF, which arrives here widened to 65535. For a
	// surface slot 65535 is therefore none, for a lexeme it is an ordinary number; -1 is none for
	// both.
	return number == -1 || (!isLong && number == 0xFFFF);
}

const CObjectDebugInfo* FindNumberedObjectDebugInfo(const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                                                    std::int32_t number)
{
	const CObjectIdArray* const ids = findNumberTable(dictionary, type);
	Verify(ids != nullptr, "objects of this type have no numbers");
	// Numbers outside the table, -1 included, give null instead of being looked up.
	return number >= 0 && number < ids->Count() ? dictionary.GetDebugInfo().FindObjectDebugInfo((*ids)[number])
	                                            : nullptr;
}

void WriteNumberedObject(CXmlLog& log, const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                         std::int32_t number, std::u16string_view name, int previewFlags)
{
	if (!log.IsEnabled())
		return;
	const CObjectIdArray* const ids = findNumberTable(dictionary, type);
	Verify(ids != nullptr, "objects of this type have no numbers");
	// The test for "none" comes before the table is indexed; other numbers must lie within the
	// table.
	WriteDictionaryObjectToXML(log, dictionary, type, isNoNumber(type, number) ? NoObjectId : (*ids)[number], name,
	                           previewFlags);
}

template <class T>
static void writeObjectList(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                            TDictionaryObjectType type, std::span<const T> objects)
{
	if (!log.IsEnabled() || objects.empty())
		return;
	const CObjectIdArray* const ids = findNumberTable(dictionary, type);
	log.OpenGenericNode(name);
	// Size is the length of the list, so it can exceed the number of references that follow.
	log.AddIntAttribute(u"Size", static_cast<std::int32_t>(objects.size()));
	for (const T object : objects) {
		// The cast makes "none" fit the element type: 65535 in a list of 16-bit numbers, -1 in one
		// of 32-bit numbers. A bare -1 would never equal a 16-bit element. Without a number table
		// the element itself is the identifier.
		if (object != static_cast<T>(-1))
			WriteDictionaryObjectToXML(log, dictionary, type, ids != nullptr ? (*ids)[object] : object);
	}
	log.CloseNode();
}

void WriteObjectList(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                     TDictionaryObjectType type, std::span<const std::int32_t> objects)
{
	writeObjectList(log, dictionary, name, type, objects);
}

void WriteObjectList(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                     TDictionaryObjectType type, std::span<const std::uint16_t> objects)
{
	writeObjectList(log, dictionary, name, type, objects);
}

// The members of a set, each as text(member).
template <class TText>
static void writeMembers(CXmlLog& log, std::span<const std::uint32_t> words, std::u16string_view name, TText text)
{
	if (!log.IsEnabled())
		return;
	CUnicodeString members;
	// Member n is bit n counted through the words, 32 to a word, so two words cover 0 to 63. A
	// single word with bits 0 and 5 set gives "0, 5"; an empty set still gets its attribute, with
	// empty text.
	for (int member = 0; member < 32 * std::ssize(words); ++member) {
		if (!HasNumber(words, member))
			continue;
		if (!members.empty())
			members += u", ";
		members += text(member);
	}
	log.AddStringAttribute(name, members);
}

void WriteBitSetAttribute(CXmlLog& log, std::span<const std::uint32_t> words, std::u16string_view name)
{
	writeMembers(log, words, name, [](int member) { return UnicodeStr(member); });
}

std::u16string_view GetCapitalizationName(SembraEngine::TTextCapitalization capitalization)
{
	using namespace SembraEngine;
	static constexpr std::pair<TTextCapitalization, std::u16string_view> names[] = {
		{TC_Normal, u"Normal"},
		{TC_FirstCap, u"FirstCap"},
		{TC_AllFirstCap, u"AllFirstCap"},
		{TC_AllCaps, u"AllCaps"},
	};
	// A value that is missing from the table fails the check in GetEnumeratorName.
	return GetEnumeratorName(names, capitalization);
}

void WriteCapitalizationSetAttribute(CXmlLog& log, CEnumSet<SembraEngine::TTextCapitalization> capitalizations,
                                     std::u16string_view name)
{
	// A named copy, because the span below needs an address that stays valid during the call.
	const std::uint32_t bits = capitalizations.Bits();
	// The bit's position is the enumerator's value, so a set bit that matches none of the named
	// values fails the check.
	writeMembers(log, {&bits, 1}, name, [](int member) {
		return GetCapitalizationName(static_cast<SembraEngine::TTextCapitalization>(member));
	});
}

void WritePunctuatorSet(CXmlLog& log, std::uint32_t punctuators, const CSemanticDictionary* dictionary,
                        std::u16string_view name)
{
	writeMembers(log, {&punctuators, 1}, name, [dictionary](int punctuator) {
		// Bit positions are punctuator numbers, so one word reaches only the numbers 0 to 31. With
		// 10 punctuators in the dictionary, bits 3 and 12 give the name of number 3 and then "12".
		if (dictionary == nullptr || punctuator >= dictionary->Punctuators().Count())
			return UnicodeStr(punctuator);
		const TObjectId id = dictionary->Punctuators().Ids()[punctuator];
		// The name is made a string explicitly, since both returns of the lambda must have the
		// same type.
		return CUnicodeString(dictionary->GetDebugInfo().GetObjectDebugInfo(id).Name());
	});
}

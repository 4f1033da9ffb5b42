// Translations in the debug log.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryObjectLink.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/translations/Translation.h"

std::u16string_view GetTranslationTypeName(TTranslationType type)
{
	using enum TTranslationType;
	static constexpr std::pair<TTranslationType, std::u16string_view> names[] = {{Undefined, u"Undefined"},
	                                                                             {Class, u"Class"},
	                                                                             {Collocation, u"Collocation"},
	                                                                             {Term, u"Term"},
	                                                                             {Idiom, u"Idiom"}};
	return GetEnumeratorName(names, type);
}

static CUnicodeString nameEndOfTranslation(const CCollocationItem* item, const CSemanticClass* semanticClass)
{
	// The item takes precedence, as it says more than the class taken from it. The name of the
	// class is used only if there is no item.
	return item != nullptr || semanticClass == nullptr ? CCollocationItem::GetText(item)
	                                                   : CUnicodeString(GetDebugInfoOf(semanticClass).Name());
}

CUnicodeString CTranslation::GetLabel() const
{
	CUnicodeString label = nameEndOfTranslation(sourceItem, sourceClass);
	// A translation that has no target yet shows its source alone, without an arrow.
	if (targetItem != nullptr || targetClass != nullptr)
		label += u" -> " + nameEndOfTranslation(targetItem, targetClass);
	if (label.empty())
		label = u"Translation";
	// A derived translation borrows its quality, so only a root shows one. Asking for it may start
	// the calculation. A root without a target class is still fine here, because the total is then
	// impossible and no target dictionary is needed.
	if (isRoot)
		label += u"(" + FixedPointToString(GetTotalQuality()) + u")";
	return label;
}

static void writeLinkToItem(CXmlLog& log, const CCollocationItem& item, std::u16string_view name)
{
	const CUnicodeString text = CCollocationItem::GetText(&item);
	const CDictionaryObjectLink link = {CSemanticDictionary::Of(&item).GetLanguage(), GetObjectId(&item, &item),
	                                    static_cast<std::int32_t>(TDictionaryObjectType::CollocationElement)};
	// An item without text would leave the link without a caption, so the name of the attribute
	// stands in for it.
	log.AddXmlInDllLink(name, text.empty() ? name : std::u16string_view(text), link.ToString());
}

void WriteTranslation(CXmlLog& log, const CTranslation& translation, const CConstituentIdMap* nodes,
                      std::optional<std::u16string_view> title)
{
	// This comes before the label is built, so a disabled log costs no calculation of quality.
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope scope(&log, true, u"Translation", title ? CUnicodeString(*title) : translation.GetLabel());
	AddFlagAttribute(log, u"IsRoot", translation.IsRoot());
	log.AddStringAttribute(u"SrcType", GetTranslationTypeName(translation.GetSourceType()));
	log.AddStringAttribute(u"DstType", GetTranslationTypeName(translation.GetTargetType()));
	if (const CCollocationItem* const item = translation.GetSourceItem())
		writeLinkToItem(log, *item, u"SrcCollocationItem");
	// The class is written only if there is no target item; otherwise it is just the first class
	// of that item.
	if (const CCollocationItem* const item = translation.GetTargetItem())
		writeLinkToItem(log, *item, u"DstCollocationItem");
	else if (const CSemanticClass* const target = translation.GetTargetClass())
		WriteLexicalClassAttribute(log, CSemanticDictionary::Of(target), target->GetNumber(), u"DstClass");
	WriteItemMatch(log, translation.GetItemMatchTree(), nodes);
}

static void writeItemMatchVariant(CXmlLog& log, const CItemMatchVariant& variant, std::u16string_view itemText,
                                  const CConstituentIdMap* nodes)
{
	// Without a map only the number of the node can be shown. With one, the log links to the node
	// itself.
	const CConstituent* const node = nodes != nullptr ? &GetConstituentById(*nodes, variant.ConstituentID) : nullptr;
	const CUnicodeString name = node != nullptr
	                                ? node->GetDebugName()
	                                : CUnicodeString(u"Constituent(" + UnicodeStr(variant.ConstituentID) + u")");
	const CXmlLogNodeScope scope(&log, !variant.Children.empty(), u"CItemMatchVariant", name);
	if (node != nullptr)
		log.AddNodeLink(itemText, name, node);
	else
		log.AddStringAttribute(itemText, name);
	// This and WriteItemMatch call each other down the tree: a match writes its variants, and each
	// variant writes the matches below it.
	for (const CItemMatch& below : variant.Children)
		WriteItemMatch(log, &below, nodes);
}

void WriteItemMatch(CXmlLog& log, const CItemMatch* match, const CConstituentIdMap* nodes)
{
	// A translation of a class may have no match tree, so null is accepted and writes nothing.
	if (match == nullptr || !log.IsEnabled())
		return;
	const CUnicodeString text = CCollocationItem::GetText(match->Item);
	const CXmlLogNodeScope scope(&log, true, u"CItemMatch", text);
	// The text of the item is passed on because each variant uses it as the name of its link or
	// attribute.
	for (const CItemMatchVariant& variant : match->Variants)
		writeItemMatchVariant(log, variant, text, nodes);
}

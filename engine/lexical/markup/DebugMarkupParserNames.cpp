/*
 * Turns the names that were read from the markup into numbers of the dictionary, grammemes and
 * pointers between items. resolveNames first goes through the items for slots, classes and grammar
 * values, then connects the labels, and last checks constructions around the same words. So an
 * unknown name is reported before a mistake in the labels, even if it stands later in the text.
 */
#include "dictionary/SemanticDictionary.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "lexical/markup/DebugMarkupParser.h"

// Constructions around the same words become one item of the text markup, which has room for one value of each kind.
// They follow each other among the items. Of two values, the later one in the text is the mistake.
static void checkConstructionsOfOneSpan(const CDebugMarkupParser::CItems& items)
{
	// The order must be that of the places below, as one index serves both.
	constexpr std::u16string_view messages[] = {u"Duplicate surface slot", u"Duplicate semantic slot",
	                                            u"Duplicate parent label", u"Duplicate lexical class",
	                                            u"Duplicate label"};
	using CValuePlaces = std::array<CDebugMarkupInterval, std::size(messages)>;
	CValuePlaces taken;
	const CDebugMarkupItem* outer = nullptr;
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		if (item->Type != CTextMarkupItem::BracketedConstituent)
			continue;
		// Only the construction before is compared, which suffices because those of one span
		// follow each other. Words between them are skipped and reset nothing.
		if (outer == nullptr || outer->BeginPos != item->BeginPos || outer->EndPos != item->EndPos)
			taken = {};
		outer = item.get();
		// An empty label has an interval but names nothing, so it can't clash.
		const CValuePlaces places = {item->SurfaceSlotName, item->SemanticSlotName, item->ParentLabel,
		                             item->LexicalClassName,
		                             item->UserLabel.empty() ? CDebugMarkupInterval() : item->LabelInterval};
		for (std::size_t kind = 0; kind < places.size(); ++kind) {
			if (!places[kind].IsPresent())
				continue;
			// The maximum is needed because either may be the later one: the slot of an inner
			// construction stands behind that of the outer, but the class of the outer stands
			// behind that of the inner. With places 2 and 8 the message points to 8.
			if (taken[kind].IsPresent()) {
				throw CParserException(CUnicodeString(messages[kind]) + u" of constructions around the same words",
				                       std::max(taken[kind].Begin, places[kind].Begin));
			}
			taken[kind] = places[kind];
		}
	}
}

void CDebugMarkupParser::resolveNames()
{
	using enum CDictionaryDebugInfo::TNameIndex;
	const auto resolve = [this]<class TNumber>(CDictionaryDebugInfo::TNameIndex index, const CDebugMarkupName& written,
	                                           TNumber& number, std::u16string_view messageIfUnknown) {
		// Nothing was written, so the number keeps the value it had.
		if (written.Name.empty())
			return;
		const std::optional<std::int32_t> found = dictionary->GetDebugInfo().FindIdByName(index, written.Name);
		CheckOrThrow(found.has_value(), written.Begin, messageIfUnknown);
		number = static_cast<TNumber>(*found);
	};
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		resolve(SurfaceSlots, item->SurfaceSlotName, item->SurfaceSlot, u"Unknown surface slot");
		resolve(SemanticSlots, item->SemanticSlotName, item->SemanticSlot, u"Unknown semantic slot");
		resolve(LexicalClasses, item->LexicalClassName, item->LexicalClass, u"Unknown class");
		ResolveGrammarValues(*item);
	}
	ResolveLabels();
	checkConstructionsOfOneSpan(items);
}

void CDebugMarkupParser::ResolveGrammarValues(CDebugMarkupItem& item) const
{
	// Each group becomes one value, whose grammemes must share a category. The first one sets it;
	// the others are compared with it.
	for (const CArray<CDebugMarkupName>& group : item.GrammemeGroups) {
		CMarkupGrammarValue& value = item.GrammarValue.emplace_back();
		for (const CDebugMarkupName& written : group) {
			const TGrammeme grammeme = dictionary->FindGrammemeByName(written.Name);
			// Must come before the grammeme serves as an index in the next step.
			CheckOrThrow(grammeme != UndefinedGrammeme, written.Begin, u"Unknown grammeme");
			const TGrammarCategory category = dictionary->Grammemes()[grammeme]->GetCategory();
			CheckOrThrow(value.Grammemes.empty() || category == value.Category, written.Begin,
			             u"Grammemes from different categories");
			value.Category = category;
			value.Grammemes.push_back(grammeme);
		}
	}
}

void CDebugMarkupParser::ResolveLabels()
{
	// All labels are collected before any is looked up, so a word may refer to one that stands
	// behind it.
	CStringMap<CDebugMarkupItem*> itemsByLabel;
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		if (item->UserLabel.empty())
			continue;
		const bool isNew = itemsByLabel.emplace(item->UserLabel, item.get()).second;
		// Items are in the order of the text, so the message points to the later of the two
		// labels.
		CheckOrThrow(isNew, item->LabelInterval.Begin, u"Duplicate label");
	}
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		const CDebugMarkupName& label = item->ParentLabel;
		if (!label.IsPresent())
			continue;
		const auto parent = itemsByLabel.find(label.Name);
		if (parent == itemsByLabel.end())
			throw CParserException(u"Missing word with label " + label.Name, label.Begin);
		// Points to an item that the parser owns; CopyItemsAndBrackets later redirects it to the
		// copy.
		item->ParentWord = parent->second;
	}
}

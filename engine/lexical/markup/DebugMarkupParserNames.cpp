#include "dictionary/SemanticDictionary.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "lexical/markup/DebugMarkupParser.h"

void CDebugMarkupParser::resolveNames()
{
	using enum CDictionaryDebugInfo::TNameIndex;
	const auto resolve = [this]<class TNumber>(CDictionaryDebugInfo::TNameIndex index, const CDebugMarkupName& written,
	                                           TNumber& number, std::u16string_view messageIfUnknown) {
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
}

void CDebugMarkupParser::ResolveGrammarValues(CDebugMarkupItem& item) const
{
	for (const CArray<CDebugMarkupName>& group : item.GrammemeGroups) {
		CMarkupGrammarValue& value = item.GrammarValue.emplace_back();
		for (const CDebugMarkupName& written : group) {
			const TGrammeme grammeme = dictionary->FindGrammemeByName(written.Name);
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
	CStringMap<CDebugMarkupItem*> itemsByLabel;
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		if (item->UserLabel.empty())
			continue;
		const bool isNew = itemsByLabel.emplace(item->UserLabel, item.get()).second;
		CheckOrThrow(isNew, item->LabelInterval.Begin, u"Duplicate label");
	}
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		const CDebugMarkupName& label = item->ParentLabel;
		if (!label.IsPresent())
			continue;
		const auto parent = itemsByLabel.find(label.Name);
		if (parent == itemsByLabel.end())
			throw CParserException(u"Missing word with label " + label.Name, label.Begin);
		item->ParentWord = parent->second;
	}
}

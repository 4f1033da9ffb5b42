#include "dictionary_writer/SyntParadigms.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CParadigmLevel CSyntParadigms::AddLevel(std::u16string_view category, const std::vector<CSyntFormDescription>& forms)
{
	Verify(!forms.empty(), "a level has at least one form");
	const TGrammarCategory number = dictionary.Grammar.Category(category);
	std::vector<CLabel> records;
	std::vector<CSlotInstanceDescription> slots;
	for (const CSyntFormDescription& form : forms) {
		records.push_back(addForm(number, form));
		slots.insert(slots.end(), form.Slots.begin(), form.Slots.end());
	}
	const CLabel level = dictionary.Image.Add(ListOf(records));
	dictionary.Name(TDictionaryObjectType::SyntParadigmLevel, level, category);
	return {number, level, slots};
}

CLabel CSyntParadigms::addForm(TGrammarCategory category, const CSyntFormDescription& form)
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> slots;
	for (const CSlotInstanceDescription& slot : form.Slots)
		slots.push_back(dictionary.SurfaceSlots.AddInstance(dictionary, slot));

	CRecord record;
	record.Int16(category);
	record.Int16(form.Grammeme.empty() ? UndefinedGrammeme : dictionary.Grammar.Grammeme(form.Grammeme));
	record.Id(dictionary.Conditions.Add(form.Condition)).Id(form.CheckDescendantRule).Int32(form.Quality);
	record.Reference(slots.empty() ? CLabel() : image.Add(ListOf(slots)), 14);
	record.Reference(addDiatheses(form), 14).Bits(3, static_cast<std::uint32_t>(form.Genre)).Flag(false);
	const CLabel label = image.Add(record);
	const std::u16string_view name = form.Grammeme.empty() ? u"no value" : std::u16string_view(form.Grammeme);
	formIds.emplace_back(dictionary.Name(TDictionaryObjectType::SyntForm, label, name), label);
	return label;
}

CLabel CSyntParadigms::addDiatheses(const CSyntFormDescription& form)
{
	if (form.Diatheses.empty())
		return {};
	const auto indexOf = [&](const std::u16string& slot) {
		const auto found = std::ranges::find(form.Slots, slot, &CSlotInstanceDescription::Slot);
		Verify(found != form.Slots.end(), "a form has no slot " + Utf8Str(slot));
		return static_cast<int>(found - form.Slots.begin());
	};
	CRecord record;
	record.Int32(static_cast<std::int32_t>(form.Diatheses.size()));
	for (const CDiathesisDescription& diathesis : form.Diatheses) {
		const std::uint16_t semanticSlot = dictionary.SemanticSlots.Slot(diathesis.SemanticSlot);
		std::uint32_t surfaceSlots = 0;
		for (const std::u16string& slot : diathesis.SurfaceSlots) {
			surfaceSlots |= 1u << indexOf(slot);
			dictionary.SurfaceSlots.AddDiathesis(dictionary.SurfaceSlots.Slot(slot), semanticSlot);
		}
		record.Int16(semanticSlot);
		record.Int16(diathesis.SurfaceSlots.empty() ? -1 : indexOf(diathesis.SurfaceSlots.front()));
		record.Bits(32, surfaceSlots).Id(dictionary.Conditions.Add(diathesis.ParentCondition));
		record.Id(diathesis.FillerMeanings).Id(dictionary.Conditions.Add(diathesis.FillerCondition));
		record.Int32(static_cast<int>(diathesis.Stage));
	}
	return dictionary.Image.Add(record);
}

CLabel CSyntParadigms::AddLevelList(CDictionaryFile& file, std::vector<CParadigmLevel> levels)
{
	if (levels.empty())
		return file.EmptyList();
	std::ranges::stable_sort(levels, {}, &CParadigmLevel::Category);
	std::vector<CLabel> records;
	for (const CParadigmLevel& level : levels)
		records.push_back(level.Record);
	return file.Image.Add(ListOf(records));
}

void CSyntParadigms::Write()
{
	CToolIds forms;
	for (const auto& [toolId, form] : formIds)
		forms.Add(toolId, form, form);
	dictionary.SetToolIds(std::move(forms), &CMainHeader::SyntFormsByTarvikId, &CMainHeader::SyntFormTarvikIds);
	if (paradigms.empty())
		return;

	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	CToolIds toolIds;
	for (const CSyntParadigmDescription& paradigm : paradigms) {
		std::vector<TGrammarCategory> categories;
		for (const std::u16string& name : paradigm.Categories)
			categories.push_back(dictionary.Grammar.Category(name));
		std::ranges::sort(categories);

		const auto number = static_cast<std::int32_t>(records.size());
		CRecord record;
		record.Int16(number).Int16(0).Id(dictionary.Conditions.Add(paradigm.Condition));
		record.Id(dictionary.OrderRules.AddRulesOf(paradigm, categories));
		record.Reference(AddLevelList(dictionary, paradigm.UniversalLevels));
		record.Reference(AddLevelList(dictionary, paradigm.LexicalLevels), 30).Bits(2, 0);
		record.Id(dictionary.Grammar.AddCategoryTable(dictionary, categories));
		records.push_back(image.Add(record));
		toolIds.Add(dictionary.Name(TDictionaryObjectType::SyntParadigm, records.back(), paradigm.Name), number);
	}
	dictionary.Set(&CMainHeader::SyntParadigms, image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::SyntParadigmsByTarvikId,
	                      &CMainHeader::SyntParadigmTarvikIds);
}

} // namespace DictionaryWriter

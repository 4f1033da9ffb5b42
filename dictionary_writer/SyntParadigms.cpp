/*
 * Turns descriptions of syntactic forms into records of the dictionary image. A level is built
 * from the bottom up: the surface slots and diatheses of a form come first, then the record of the
 * form, then the list of forms, whose label and slots go back to the caller as a CParadigmLevel.
 * The caller puts such levels into paradigm descriptions, which wait in memory until Write. Write
 * has to come last, since it also publishes the tool identifiers that building the levels has
 * gathered in formIds.
 */
#include "dictionary_writer/SyntParadigms.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

// The slots of all forms are joined in form order, repeats included, so that the returned level
// tells what it may fill without a look into the image.
CParadigmLevel CSyntParadigms::AddLevel(std::u16string_view category, const std::vector<CSyntFormDescription>& forms)
{
	Verify(!forms.empty(), "level " + Utf8Str(category) + " has no form");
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

CParadigmLevel CSyntParadigms::AddOptional(const std::vector<CSlotInstanceDescription>& alternatives,
                                           TGrammarCategoryKind kind)
{
	Verify(!alternatives.empty(), "an optional level has no slot");
	const std::u16string &first = alternatives.front().Slot, name = first + u"?", without = u"No" + first;
	std::vector<CSyntFormDescription> forms = {{.Grammeme = without}};
	std::vector<std::u16string> grammemes = {without};
	for (const CSlotInstanceDescription& slot : alternatives) {
		forms.push_back({.Grammeme = u"With" + slot.Slot, .Slots = {slot}});
		// Two alternatives may describe one slot in different ways. Both become forms, but the
		// category lists their common grammeme once: Object, Object and Clause give four forms and
		// the grammemes NoObject, WithObject and WithClause.
		if (std::ranges::count(grammemes, forms.back().Grammeme) == 0)
			grammemes.push_back(forms.back().Grammeme);
	}
	// A later optional level with the same first slot shares the category made earlier, and the
	// grammemes collected here are then dropped.
	if (!dictionary.Grammar.HasCategory(name))
		dictionary.Grammar.AddCategory({name, kind, std::move(grammemes), without});
	return AddLevel(name, forms);
}

CLabel CSyntParadigms::addForm(TGrammarCategory category, const CSyntFormDescription& form)
{
	// An empty grammeme stands for a form that sets no value, so the category check below lets it
	// pass.
	const TGrammeme grammeme = form.Grammeme.empty() ? UndefinedGrammeme : dictionary.Grammar.Grammeme(form.Grammeme);
	Verify(grammeme == UndefinedGrammeme || dictionary.Grammar.CategoryOf(grammeme) == category,
	       "form " + Utf8Str(form.Grammeme) + " stands in the level of another category");
	// addDiatheses marks slots in a mask of 32 bits, so 31 is the highest index it can shift by.
	Verify(form.Slots.size() <= 32, "form " + Utf8Str(form.Grammeme) + " has more than 32 slots");
	CImage& image = dictionary.Image;
	std::vector<CLabel> slots;
	for (const CSlotInstanceDescription& slot : form.Slots)
		slots.push_back(dictionary.SurfaceSlots.AddInstance(dictionary, slot, category));

	CRecord record;
	record.Int16(category).Int16(grammeme);
	// To choose a form is to apply its condition, so that must fix the grammeme.
	record.Id(dictionary.Conditions.Add(CGrammarValueExpressions::Both(form.Grammeme, form.Condition)));
	record.Id(form.CheckDescendantRule).Int32(form.Quality);
	// Two references of 14 bits, 3 bits of genre and the flag fill one word of 32 bits. A form
	// without slots gets a null reference, not an empty list.
	record.Reference(slots.empty() ? CLabel() : image.Add(ListOf(slots)), 14);
	record.Reference(addDiatheses(form), 14).Bits(3, static_cast<std::uint32_t>(form.Genre)).Flag(false);
	const CLabel label = image.Add(record);
	const std::u16string_view name = form.Grammeme.empty() ? u"no value" : std::u16string_view(form.Grammeme);
	formIds.emplace_back(dictionary.Name(TDictionaryObjectType::SyntForm, label, name), label);
	return label;
}

// The record holds positions within form.Slots, so a diathesis can name no slot that its form
// lacks. A form without diatheses gets a null label.
CLabel CSyntParadigms::addDiatheses(const CSyntFormDescription& form)
{
	if (form.Diatheses.empty())
		return {};
	const auto indexOf = [&](const std::u16string& slot) {
		const auto found = std::ranges::find(form.Slots, slot, &CSlotInstanceDescription::Slot);
		Verify(found != form.Slots.end(), "form " + Utf8Str(form.Grammeme) + " has no slot " + Utf8Str(slot));
		return static_cast<int>(found - form.Slots.begin());
	};
	CRecord record;
	record.Int32(static_cast<std::int32_t>(form.Diatheses.size()));
	for (const CDiathesisDescription& diathesis : form.Diatheses) {
		const std::uint16_t semanticSlot = dictionary.SemanticSlots.Slot(diathesis.SemanticSlot);
		std::uint32_t surfaceSlots = 0;
		for (const std::u16string& slot : diathesis.SurfaceSlots) {
			// With the form slots A, B and C, a diathesis that lists C and then A gets the mask 5
			// (bits 0 and 2) and the preferred index 2.
			surfaceSlots |= 1u << indexOf(slot);
			dictionary.SurfaceSlots.AddDiathesis(dictionary.SurfaceSlots.Slot(slot), semanticSlot);
		}
		record.Int16(semanticSlot);
		// The mask loses the order of the slots, so the preferred one is stored separately, with
		// -1 if there is none.
		record.Int16(diathesis.SurfaceSlots.empty() ? -1 : indexOf(diathesis.SurfaceSlots.front()));
		record.Bits(32, surfaceSlots).Id(dictionary.Conditions.Add(diathesis.ParentCondition));
		record.Id(diathesis.FillerMeanings).Id(dictionary.Conditions.Add(diathesis.FillerCondition));
		record.Int32(static_cast<int>(diathesis.Stage));
	}
	return dictionary.Image.Add(record);
}

// Sorts its own copy, so the caller's vector keeps its order. Levels of equal category stay as
// they were given.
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

std::vector<TGrammarCategory> CSyntParadigms::categoriesOf(const CSyntParadigmDescription& paradigm) const
{
	std::vector<TGrammarCategory> categories = GetServiceCategories(dictionary);
	for (const std::u16string& name : paradigm.Categories)
		categories.push_back(dictionary.Grammar.Category(name));
	for (const auto* levels : {&paradigm.UniversalLevels, &paradigm.LexicalLevels})
		std::ranges::transform(*levels, std::back_inserter(categories), &CParadigmLevel::Category);
	// Only equal neighbours are removed by unique, so the sort must come first. A category that
	// the paradigm names and a level also brings in is kept once.
	std::ranges::sort(categories);
	categories.erase(std::ranges::unique(categories).begin(), categories.end());
	return categories;
}

void CSyntParadigms::Write()
{
	// This precedes the early return because levels can be built without any paradigm, and their
	// forms need tool identifiers as well.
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
		const std::vector<TGrammarCategory> categories = categoriesOf(paradigm);

		// The number is the index of the record in the final list, so each pass must add exactly
		// one record.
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

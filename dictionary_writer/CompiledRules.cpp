/*
 * Packs transformation rules into the image of a dictionary. Body only reserves a label and keeps
 * a copy of the rule; Write assembles the copies and places them under those labels, so a
 * description can carry a label whose contents don't exist yet. AddClassRules writes its records
 * at once, while rules without a class wait in lists until Write. Both go through addRules, where
 * the type of the description picks the recordOf with the matching layout.
 */
#include "dictionary_writer/CompiledRules.h"

#include "dictionary_writer/Dictionary.h"
#include "dictionary_writer/RuleAssembler.h"

namespace DictionaryWriter {

namespace {

// The widths fill one 32-bit word: 15 for the body, 3 flags and 14 zero bits. A new flag has to be
// taken from the zero bits, or what follows shifts.
CRecord recordOf(CDictionaryFile&, const CAnalysisRuleDescription& rule)
{
	CRecord record;
	record.Reference(rule.Body, 15).Flag(rule.VisitsParentsFirst).Flag(rule.IsUsedForProform);
	return record.Flag(rule.IsUsedWithoutTranslation).Bits(14, 0);
}

CRecord recordOf(CDictionaryFile&, const CAlternativeImplementationDescription& rule)
{
	CRecord record;
	record.Reference(rule.Body, 15).Flag(rule.IsUsedForProform).Bits(16, 0);
	return record.Int32(rule.Quality.Units());
}

// Here one flag stands before the body, unlike in the other layouts.
CRecord recordOf(CDictionaryFile&, const CGrammemeSynthesisDescription& rule)
{
	CRecord record;
	record.Flag(rule.IsCalledAfterSyntaxStructureCreation).Reference(rule.Body, 15).Flag(rule.VisitsParentsFirst);
	return record.Flag(rule.IsUsedForProform).Bits(14, 0);
}

CRecord recordOf(CDictionaryFile& file, const CTranslationRuleDescription& rule)
{
	CRecord record;
	return record.Reference(rule.Body, 15).Flag(rule.IsUsedForProform).Reference(file.List(rule.TargetLanguages), 16);
}

template <class TRule>
CLabel addRules(CDictionaryFile& file, TDictionaryObjectType type, const std::vector<TRule>& rules)
{
	std::vector<CLabel> records;
	for (const TRule& rule : rules) {
		records.push_back(file.Image.Add(recordOf(file, rule)));
		file.Name(type, records.back(), rule.Name);
	}
	// No rules give an empty label, not an empty list, which lets Write leave the header field
	// alone.
	return records.empty() ? CLabel() : file.Image.Add(ListOf(records));
}

} // namespace

CLabel AddClassRules(CDictionaryFile& file, const CClassRulesDescription& rules)
{
	using enum TDictionaryObjectType;
	CRecord record;
	record.Reference(addRules(file, AlternativeImplementationRule, rules.AlternativeImplementations));
	record.Reference(addRules(file, SemantemeRealizationRule, rules.GrammemeSyntheses));
	record.Reference(addRules(file, TranslationRule, rules.Translations));
	return file.Image.Add(record);
}

CLabel CTransformationRules::Body(const Rules::CRule& rule)
{
	return bodies.emplace_back(dictionary.Image.Reserve(), std::make_shared<Rules::CRule>(rule)).first;
}

// What the assembler refuses is told with the name of the rule.
std::vector<std::int32_t> CTransformationRules::assemble(CLabel body, const Rules::CRule& rule) const
{
	try {
		return Rules::Assemble(rule, dictionary);
	} catch (const CInternalException& refusal) {
		// Stays if no rule in the three lists has this body, as with a body that only class rules
		// use. If several rules share the body, the last one found names it.
		std::u16string name = u"of a class";
		const auto lookAmong = [&](const auto& rules) {
			for (const auto& described : rules) {
				if (described.Body == body)
					name = described.Name;
			}
		};
		lookAmong(analysisRules);
		lookAmong(translationRules);
		lookAmong(synthesisRules);
		GenerateInternalError("rule " + Utf8Str(name) + ": " + refusal.what(), refusal.Place());
	}
}

void CTransformationRules::Write()
{
	// Each reserved label gets its words here, whether or not a rule in the lists uses it.
	for (const auto& [label, rule] : bodies) {
		CRecord record;
		for (const std::int32_t word : assemble(label, *rule))
			record.Int32(word);
		dictionary.Image.Place(label, record);
	}
	using enum TDictionaryObjectType;
	if (const CLabel list = addRules(dictionary, AnalysisRule, analysisRules))
		dictionary.Set(&CMainHeader::AnalysisRules, list);
	if (const CLabel list = addRules(dictionary, TranslationRule, translationRules))
		dictionary.Set(&CMainHeader::TranslationRules, list);
	if (const CLabel list = addRules(dictionary, SemantemeRealizationRule, synthesisRules))
		dictionary.Set(&CMainHeader::SynthesisRules, list);
}

} // namespace DictionaryWriter

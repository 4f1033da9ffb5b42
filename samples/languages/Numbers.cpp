/*
 * Describes a number of several words as a head with its parts in slots: Tens, Hundreds and
 * Multiplier to the left, Half to the right. The forms of the level Parts list the combinations
 * that are allowed, and what isn't listed can't be built. The caller takes the level into a
 * paradigm and has to name the same slots in its order.
 */
#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "Twenty-five", «двадцати пяти», "two hundred twenty-five", "fifty thousand", "two and a half". The noun agrees with
// the last word that counts, so that is the head.
CParadigmLevel DescribeNumbers(CLanguage& language, const CNounPhrases& phrases)
{
	const std::u16string number = u"Numeral, Cardinal, NoPreposition, OfNoGroup";
	const auto add = [&](CSurfaceSlotDescription slot) {
		slot.SemanticSlots = {slot.Name};
		language.SurfaceSlots.Add(std::move(slot));
	};
	add({.Name = u"Tens",
	     .FillerCondition = number + u", ~InDigits",
	     .AgreementRule = phrases.Tens,
	     .CanBeRight = false,
	     .LeftPunctuators = phrases.BehindTens});
	add({.Name = u"Hundreds",
	     .FillerCondition = number + u", ~InDigits",
	     .AgreementRule = phrases.Tens,
	     .CanBeRight = false});
	add({.Name = u"Multiplier",
	     .FillerCondition = number + u", ~Multiplied",
	     .AgreementRule = phrases.Multiplier,
	     .CanBeRight = false});
	add({.Name = u"Half", .FillerCondition = u"Particle", .CanBeLeft = false});

	const auto of = [](std::initializer_list<std::u16string_view> parts, const std::u16string& condition) {
		CForm form = {.Grammeme = u"OfSeveralParts", .Condition = u"Numeral, Cardinal, " + condition};
		for (const std::u16string_view part : parts)
			form.Slots.push_back({std::u16string(part)});
		return form;
	};
	const std::u16string isPlain = u"~InDigits, ~Multiplied", isMultiplied = u"Multiplied";
	// In "two hundred twenty-five" the head "five" takes "twenty" as Tens and "two hundred" as
	// Hundreds, which is itself "hundred" with the Multiplier "two". Only the forms with a
	// Multiplier accept a multiplied head, so "thousand" can't go without one here.
	std::vector<CForm> forms = {{.Grammeme = u"OfOnePart", .Condition = u"~Multiplied"},
	                            of({u"Tens"}, isPlain),
	                            of({u"Hundreds"}, isPlain),
	                            of({u"Hundreds", u"Tens"}, isPlain),
	                            of({u"Half"}, u"~Multiplied"),
	                            of({u"Multiplier"}, isMultiplied),
	                            of({u"Hundreds", u"Multiplier"}, isMultiplied)};
	if (!phrases.BehindHundreds.empty()) {
		language.SurfaceSlots.Add({.Name = u"BehindHundreds", .CanBeRight = false});
		// "Two hundred and five": the joining word needs Hundreds before it, with or without Tens.
		// These forms are for analysis, so synthesis leaves the word out.
		for (const auto& parts : {std::initializer_list<std::u16string_view>{u"Hundreds"}, {u"Hundreds", u"Tens"}}) {
			forms.push_back(of(parts, isPlain + u", #Analysis"));
			forms.back().Slots.push_back({u"BehindHundreds", {}, &language.LexicalClass(phrases.BehindHundreds)});
		}
	}
	return language.SyntParadigms.AddLevel(u"Parts", forms);
}

/*
 * Lists the auxiliary words that can stand with an English verb or predicative adjective. Each
 * form has a grammeme to name it, slots for its words, a condition on the main word and a quality
 * that ranks it against its rivals. AddAuxiliaries starts with single auxiliaries and then hands
 * the same list on for the pairs, such as "will be written". AddCopula builds a separate list for
 * adjectives, where "be" itself may need an auxiliary. Forms with #Analysis are for reading only,
 * those with #Synthesis for writing only.
 */
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Will be written", "has been reading": the second auxiliary has the form that the first one asks for.
static void addSecondAuxiliaries(CLanguage& english, std::vector<CForm>& forms)
{
	// The list given to MarkedForms has one entry, so front() is the form wanted.
	const CForm to = MarkedForms(english, u"InfinitiveMarker", {{u"WithTo", u"to/Auxiliary"}}).front();
	const auto auxiliary = [&](std::u16string grammeme, std::u16string word) {
		return MarkedForms(english, u"Auxiliary", {{std::move(grammeme), std::move(word)}}).front();
	};
	const CForm will = auxiliary(u"WithWill", u"will/Auxiliary"), would = auxiliary(u"WithWould", u"would/Auxiliary"),
				have = auxiliary(u"WithHave", u"have/Auxiliary"), be = auxiliary(u"WithBe", u"be/Auxiliary");
	// The form comes by value, so `will` or `to` can be extended again and again without gathering
	// slots. The first auxiliary rules the form of the second, and the condition rules the main
	// verb: "will" asks for the infinitive "be", and the verb must then be "written".
	const auto add = [&](CForm form, std::u16string slot, std::u16string_view second, std::u16string formOfSecond,
	                     std::u16string formOfVerb) {
		form.Slots.push_back({std::move(slot), std::move(formOfSecond), &english.LexicalClass(second)});
		form.Condition = std::move(formOfVerb);
		forms.push_back(std::move(form));
	};
	const std::u16string passive = u"Participle, Past, Passive";
	add(to, u"PassiveMarker", u"be/Auxiliary", u"Infinitive", passive);
	add(will, u"PassiveMarker", u"be/Auxiliary", u"Infinitive", passive);
	add(would, u"PassiveMarker", u"be/Auxiliary", u"Infinitive", passive);
	// "Have" asks for a participle where the others ask for an infinitive: "has been written", but
	// "will be written".
	add(have, u"PassiveMarker", u"be/Auxiliary", u"Participle, Past", passive);

	// "Is going to read" tells of the future.
	add(auxiliary(u"WithWill", u"be/Auxiliary"), u"IntentionMarker", u"gonna/Auxiliary", {}, u"Infinitive, #Analysis");
	// "Is going to read" fills three slots: "is", "to" and "going". "Gonna" above does without the
	// middle one, since it holds the "to" already. The grammeme is WithWill although the word is
	// "be", so conditions on the future cover these forms too.
	CForm going = auxiliary(u"WithWill", u"be/Auxiliary");
	going.Slots.push_back(to.Slots.front());
	for (const std::u16string_view marker : {u"going/Auxiliary", u"about/Auxiliary"}) // "is about to begin"
		add(going, u"IntentionMarker", marker, {}, u"Infinitive, #Analysis");

	// "Would rather stay", "had better go".
	for (const auto& [form, first, marker, formOfVerb] :
	     {std::tuple(u"WithRather", u"would/Auxiliary", u"rather/Auxiliary", u"Infinitive"),
	      std::tuple(u"WithBetter", u"have/Auxiliary", u"better/Auxiliary", u"Infinitive, #Analysis"),
	      std::tuple(u"WithBetter", u"would/Auxiliary", u"better/Auxiliary", u"Infinitive, #Analysis")})
		add(auxiliary(form, first), u"IntentionMarker", marker, {}, formOfVerb);

	// This is the form with "do", as in "did not use to read"; plain "used to" is a single
	// auxiliary in AddAuxiliaries.
	add(auxiliary(u"WithUsedTo", u"do/Auxiliary"), u"Habit", u"use to/Auxiliary", {}, u"Infinitive, #Analysis");

	// "Must be written", "may be waiting", "should have waited".
	const auto addBare = [&](std::u16string slot, std::u16string word, std::u16string formOfVerb) {
		// The third field is the form of the main verb, the fourth that of the auxiliary, which
		// stays a bare infinitive after "must" or "may".
		forms.push_back(MarkedForms(english, slot, {{u"WithInfinitive", word, formOfVerb, u"Infinitive"}}).front());
	};
	addBare(u"PassiveMarker", u"be/Auxiliary", passive);
	addBare(u"AspectMarker", u"be/Auxiliary", u"Participle, Present, #Analysis");
	addBare(u"AspectMarker", u"have/Auxiliary", u"Participle, Past, Active, #Analysis");

	// What a translation can do without: "is being written", "will have read".
	const std::u16string progressive = u"Participle, Present, #Analysis";
	add(be, u"PassiveMarker", u"be/Auxiliary", u"Participle, Present", passive + u", #Analysis");
	// Without #Analysis, unlike its neighbours: "has been reading" may be written as well as read.
	add(have, u"AspectMarker", u"be/Auxiliary", u"Participle, Past", u"Participle, Present");
	// Six forms in all, from "to be reading" and "to have read" to "would have read".
	for (const CForm& first : {to, will, would}) {
		add(first, u"AspectMarker", u"be/Auxiliary", u"Infinitive", progressive);
		add(first, u"AspectMarker", u"have/Auxiliary", u"Infinitive", u"Participle, Past, Active, #Analysis");
	}
}

std::vector<CForm> English::AddAuxiliaries(CLanguage& english)
{
	// These slots are registered here because the second auxiliaries, added near the end, refer to
	// them by name. They stand to the left of the verb.
	for (const std::u16string name : {u"PassiveMarker", u"AspectMarker", u"IntentionMarker"})
		english.SurfaceSlots.Add({.Name = name, .CanBeRight = false});
	std::vector<CForm> forms = MarkedForms(english, u"Auxiliary",
	                                       {{u"WithBe", u"be/Auxiliary", u"Participle, Past, Passive"}, // "was written"
	                                        {u"WithBe", u"be/Auxiliary", u"Participle, Present"},       // "is writing"
	                                        {u"WithHave", u"have/Auxiliary", u"Participle, Past, Active"},
	                                        {u"WithDo", u"do/Auxiliary", u"Infinitive"},
	                                        {u"WithDont", u"don't/Auxiliary", u"Infinitive"},
	                                        {u"WithWill", u"will/Auxiliary", u"Infinitive"},
	                                        {u"WithWould", u"would/Auxiliary", u"Infinitive"}});
	// "He'd come" is rather "he would come".
	CForm& perfect = *std::ranges::find(forms, u"WithHave", &CForm::Grammeme);
	// `perfect` refers to an element inside `forms`, so it must be changed before the next
	// push_back, which may move the elements and leave the reference dangling. The copy then takes
	// over the past: "has come" keeps its rank, "had come" gets -512 and loses to "would come".
	CForm pluperfect = perfect;
	perfect.Condition += u", ~PastAuxiliary";
	pluperfect.Condition += u", PastAuxiliary";
	pluperfect.Quality = -512;
	forms.push_back(std::move(pluperfect));
	forms.push_back({.Grammeme = u"NoAuxiliary", .Condition = u"Finite"});
	// The lower the quality, the sooner another reading wins: a finite verb costs nothing, a bare
	// infinitive 256 and a bare participle 512.
	forms.push_back({.Grammeme = u"NoAuxiliary", .Condition = u"Infinitive", .Quality = -256}); // "can read"

	// "Likes reading", "stops reading", "without reading".
	forms.push_back({.Grammeme = u"NoAuxiliary", .Condition = u"Participle, Present", .Quality = -512});
	// "A book written by him".
	forms.push_back(
		{.Grammeme = u"NoAuxiliary", .Condition = u"Participle, Past, Passive, #Analysis", .Quality = -512});

	english.SurfaceSlots.Add({.Name = u"InfinitiveMarker", .CanBeRight = false});
	std::ranges::copy(MarkedForms(english, u"InfinitiveMarker",
	                              {{u"WithTo", u"to/Auxiliary", u"Infinitive"},
	                               {u"WithTo", u"in order to/Auxiliary", u"Infinitive, #Analysis"}}),
	                  std::back_inserter(forms));

	// All seven prepositions share the grammeme WithOf, so a condition on it covers "tired of
	// waiting" and "insists on going" alike.
	for (const std::u16string word : {u"of", u"in", u"at", u"from", u"about", u"to", u"on"}) { // "tired of waiting"
		forms.push_back(MarkedForms(english, u"InfinitiveMarker",
		                            {{u"WithOf", word + u"/Auxiliary", u"Participle, Present, Active, #Analysis"}})
		                    .front());
	}
	// A translation chooses one of these.
	const std::u16string doing = u"Participle, Present, Active, #Synthesis";
	// Here each preposition has a grammeme of its own, by which a rule can ask for it.
	std::ranges::copy(MarkedForms(english, u"InfinitiveMarker",
	                              {{u"ToDoing", u"to/Auxiliary", doing},
	                               {u"OfDoing", u"of/Auxiliary", doing},
	                               {u"AboutDoing", u"about/Auxiliary", doing}}),
	                  std::back_inserter(forms));

	english.SurfaceSlots.Add({.Name = u"Proposal", .CanBeRight = false});
	forms.push_back(MarkedForms(english, u"Proposal", {{u"WithLet", u"let's/Auxiliary", u"Infinitive"}}).front());
	english.SurfaceSlots.Add({.Name = u"Habit", .CanBeRight = false});
	forms.push_back(MarkedForms(english, u"Habit", {{u"WithUsedTo", u"used to/Auxiliary", u"Infinitive"}}).front());
	// This changes the form added just above, so nothing may be put in between.
	forms.back().Quality = -1024; // in a translation where a rule asks for it

	addSecondAuxiliaries(english, forms);
	AddFormsOfMissedChances(english, forms);
	return forms;
}

std::vector<CForm> English::AddCopula(CLanguage& english)
{
	// In "is old" the word "be" is the auxiliary itself; in the longer forms below it moves to the
	// Copula slot.
	std::vector<CForm> copula = MarkedForms(english, u"Auxiliary", {{u"WithBe", u"be/Auxiliary"}});
	// The adjective alone, as in "an old house".
	copula.push_back({u"NoAuxiliary"});
	// "Will be old", "has been old", "don't be late", "be careful".
	const auto addCopula = [&](std::u16string grammeme, std::u16string auxiliary, std::u16string formOfBe) {
		// The first word takes the Auxiliary slot, and "be" follows in the form it asks for: "will
		// be old", but "has been old".
		copula.push_back(MarkedForms(english, u"Auxiliary", {{std::move(grammeme), std::move(auxiliary)}}).front());
		copula.back().Slots.push_back({u"Copula", std::move(formOfBe), &english.LexicalClass(u"be/Auxiliary")});
	};
	addCopula(u"WithWill", u"will/Auxiliary", u"Infinitive");
	addCopula(u"WithWould", u"would/Auxiliary", u"Infinitive");
	addCopula(u"WithHave", u"have/Auxiliary", u"Participle, Past");
	addCopula(u"WithDo", u"do/Auxiliary", u"Infinitive");
	addCopula(u"WithDont", u"don't/Auxiliary", u"Infinitive");
	copula.push_back(MarkedForms(english, u"Copula", {{u"WithBidding", u"be/Auxiliary", {}, u"Imperative"}}).front());
	// "Must be old", "wants to be old".
	copula.push_back(
		MarkedForms(english, u"Copula", {{u"WithInfinitive", u"be/Auxiliary", {}, u"Infinitive"}}).front());
	// Copies the form for "must be old" and turns the copy into "to be old". It relies on that
	// form being the last one in the list.
	copula.push_back(copula.back());
	copula.back().Grammeme = u"WithTo";
	copula.back().Slots.push_back({u"InfinitiveMarker", {}, &english.LexicalClass(u"to/Auxiliary")});
	// "Must have been old".
	copula.push_back(
		MarkedForms(english, u"Copula",
	                {{u"WithInfinitive", u"be/Auxiliary", u"PastAuxiliary, #Analysis", u"Participle, Past"}})
			.front());
	// In "must have been old" the infinitive is "have", while "be" is a participle.
	copula.back().Slots.push_back({u"AspectMarker", u"Infinitive", &english.LexicalClass(u"have/Auxiliary")});
	copula.back().Quality = 1024; // "hard" is rather an adjective here
	return copula;
}

/*
 * Builds the analysis rules that turn grammemes, slots and links of a parsed word into semantemes:
 * tense, view, number, sex, intention, degree and negation. Each Add function puts its rules into
 * the language's TransformationRules, nearly always through AddAnalysisRule, and a language passes
 * in the conditions that differ for it. Many rules also look at the controller of a word, the
 * other word it is linked to, when its own form leaves something open. The remaining functions
 * return rules or actions for a caller to build into rules of its own.
 */
#include "languages/Transformations.h"

// Marks the rule as used for proforms too, so a rule that must not say so has to be added
// directly, as AddNegationRule does.
void AddAnalysisRule(CLanguage& language, std::u16string name, const CRule& rule)
{
	DictionaryWriter::CTransformationRules& rules = language.TransformationRules;
	rules.AddAnalysisRule({.Name = std::move(name), .Body = rules.Body(rule), .IsUsedForProform = true});
}

void AddSense(CLanguage& language, std::u16string name, const CCondition& use, std::u16string_view meaning)
{
	AddAnalysisRule(language, std::move(name), Production(use, SetSemanticClass(meaning)));
}

// The new Agent gets the exact class of the given word and is linked to it as its controller, so
// it still refers to the same one.
CAction NameAgain(CVariable who) { return NewChild(CopyExactClass(who), {SetSlot(u"Agent"), AddController(who)}); }

// Three rules share the work: a verb with an auxiliary takes its tense from that, one without
// looks at the auxiliary of its controller, and only if there is none either does the language's
// own rule decide.
void AddTenseRule(CLanguage& language, const CRule& withoutAuxiliary)
{
	const CCondition hasAuxiliary = {CheckOr({CheckGrammeme(u"Predicate"), CheckGrammeme(u"Unfinished")}),
	                                 CheckGrammemeComplement(u"NoAuxiliary"),
	                                 CheckNot(CheckGrammeme(u"WithTo"))}; // "knows how to read" tells of no time
	// The parameter tells whose grammemes are tested, the verb's own or its controller's. The
	// tense is set on the verb itself in both cases.
	const auto tenseOfAuxiliary = [](auto isSaidOfVerb) {
		const auto when = [&](std::u16string_view grammeme, std::u16string_view tense) {
			return Production(isSaidOfVerb(CheckGrammeme(grammeme)), SetSemanteme(tense));
		};
		// The order matters where a form shows several of these: with WithHave and
		// PresentAuxiliary together, as "has read" may have, the result is Past, not Present.
		return FirstOf({when(u"WithWill", u"Future"), when(u"WithHave", u"Past"), when(u"PresentAuxiliary", u"Present"),
		                when(u"PastAuxiliary", u"Past"), when(u"FutureAuxiliary", u"Future")});
	};
	AddAnalysisRule(language, u"Tense of an auxiliary",
	                Provided(hasAuxiliary, tenseOfAuxiliary([](const CCondition& condition) { return condition; })));
	// "The boy will read books, and the girl letters": a verb that is left out has the auxiliary of the other one.
	const auto ofRepeatedVerb = [](const CCondition& condition) { return CheckController(NoVariable, condition); };
	const CCondition hasNone = {CheckOr({CheckGrammeme(u"Predicate"), CheckGrammeme(u"Unfinished")}),
	                            CheckGrammeme(u"NoAuxiliary")};
	AddAnalysisRule(language, u"Tense of a repeated auxiliary",
	                Provided({hasNone, ofRepeatedVerb(hasAuxiliary)}, tenseOfAuxiliary(ofRepeatedVerb)));
	// Excludes just what the rule before it requires, so a repeated verb doesn't get a second
	// tense from its bare form.
	AddAnalysisRule(language, u"Tense without an auxiliary",
	                Provided({hasNone, CheckNot(ofRepeatedVerb(hasAuxiliary))}, withoutAuxiliary));
}

void AddViewRule(CLanguage& language)
{
	// A passive without an Agent gets no semanteme here.
	AddAnalysisRule(
		language, u"View",
		Production({CheckGrammeme(u"Verb"), CheckGrammeme(u"Passive"), HasRole(u"Agent")}, SetSemanteme(u"Undergone")));
}

void AddNumberRule(CLanguage& language, const CCondition& isPluralAnyway)
{
	// "Money" and "hair" are singular, «деньги» and «волосы» plural for no reason.
	const CCondition canBeCounted = {CheckNot(IsAny({u"Money", u"Hair"})),
	                                 CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Personal"),
	                                          CheckSemanticClass(u"WhoDoesSo")})}; // "those who sleep"
	// The language's own condition comes first and so overrides the form. The last case serves
	// things and places whose form fits both numbers; for other nouns the number then stays open.
	AddAnalysisRule(
		language, u"Number",
		Provided(canBeCounted, FirstOf({Production(isPluralAnyway, SetSemanteme(u"Plural")),
	                                    Production(ShowsOnly(u"Singular"), SetSemanteme(u"Singular")),
	                                    Production(ShowsOnly(u"Plural"), SetSemanteme(u"Plural")),
	                                    // «Где моё пальто?»
	                                    Production({IsAny({u"Thing", u"Place"}), CheckGrammeme(u"CommonNoun")},
	                                               SetSemanteme(u"Singular"))})));
}

void AddNumberOfRelativePronouns(CLanguage& language)
{
	// The pronoun's own form wins over a singular controller, but only if it can't be read as
	// singular.
	AddAnalysisRule(language, u"Several that a clause describes",
	                Production({CheckGrammeme(u"Relative"), ShowsOnly(u"Plural"),
	                            CheckController(NoVariable, CheckSemanteme(u"Singular"))},
	                           SetSemanteme(u"Plural")));
}

void AddOwnerRules(CLanguage& language)
{
	const CCondition belongs = CheckGrammeme(u"Belonging");
	AddAnalysisRule(
		language, u"Several owners",
		Production({belongs, CheckController(NoVariable, CheckSemanteme(u"Plural"))}, SetSemanteme(u"Plural")));
	// Removes the link to the controller, which the rule for several owners reads.
	AddAnalysisRule(
		language, u"Owners who speak or listen",
		Production({belongs, CheckController(NoVariable, SpeaksOrListens())}, DeleteNontreeLink(NoVariable, This)));
}

// Splits pronouns by whether they have a controller. With one, the form tells the sex only if the
// controller's meaning admits either; otherwise nothing is set.
void AddSexRule(CLanguage& language, const CCondition& isThing, const CCondition& isOfEitherSex)
{
	const CRule male = Production(ShowsOnly(u"Masculine"), SetSemanteme(u"Male")),
				female = Production(ShowsOnly(u"Feminine"), SetSemanteme(u"Female"));
	const CCondition isOne = {CheckGrammeme(u"Personal"), CheckNot(SpeaksOrListens()), CheckNot(ShowsOnly(u"Plural"))};
	// A thing is Neither even if its pronoun is masculine or feminine, so this case must precede
	// those.
	AddAnalysisRule(language, u"Sex",
	                Provided({isOne, CheckNot(CheckController(NoVariable))},
	                         FirstOf({Production(isThing, SetSemanteme(u"Neither")), male, female,
	                                  Production(ShowsOnly(u"Neuter"), SetSemanteme(u"Neither"))})));
	// "The doctor came. She saw the boy."
	AddAnalysisRule(language, u"Sex that the noun leaves open",
	                Provided({isOne, CheckController(NoVariable, isOfEitherSex)}, FirstOf({male, female})));
}

// The first rule reads the form of the predicate, the second the kind of sentence around it.
void AddIntentionRule(CLanguage& language)
{
	AddAnalysisRule(language, u"Intention",
	                FirstOf({Production({CheckGrammeme(u"Predicate"),
	                                     CheckOr({CheckGrammeme(u"Question"), CheckGrammeme(u"IndirectQuestion")})},
	                                    SetSemanteme(u"Question")),
	                         Production(CheckGrammeme(u"Command"), SetSemanteme(u"Command"))}));
	// «Девочка спит?»: only the mark tells it.
	const CCondition isQuestion = IsAny({u"Question", u"QuotedQuestion"});
	const CCondition asksForAssent = CheckChild(NoVariable, CheckSemanticClass(u"IsItNot")); // "he sleeps, doesn't he?"
	// Tells that a clause only prepares the question: a conjunct follows without a conjunction and
	// shares no Agent with it. In «ты голодный, сварить суп?» the first clause thus stays a
	// statement.
	const CCondition leadsToQuestion = // «его нет, что ему передать?», «ты голодный, сварить суп?»
		CheckConjunct(NoVariable, {CheckOr({CheckGrammeme(u"Predicate"), CheckGrammeme(u"Command")}),
	                               CheckGrammeme(u"NoConjunction"),
	                               CheckNot(HasRole(u"Agent", CheckCommonChildController(NoVariable)))});
	const CCondition endsInQuestion = // "I haven't seen you for ages, how are you?"
		{CheckChild(NoVariable, CheckSemanticClass(u"StandingQuestion")),
	     HasRole(u"Content", {CheckGrammeme(u"Predicate"), CheckGrammeme(u"#AtLeftEdge")})};
	// A tag or a standing question at the end keeps the whole sentence out, whereas
	// leadsToQuestion rules out just the one clause. The semanteme goes to the clause, not to the
	// sentence that was matched.
	AddAnalysisRule(language, u"Intention of a sentence",
	                Production({isQuestion, CheckNot(asksForAssent), CheckNot(endsInQuestion),
	                            CheckChild("clause", {CheckGrammeme(u"Predicate"), CheckGrammeme(u"Unsubordinated"),
	                                                  CheckNot(leadsToQuestion)})},
	                           ModifyVariable("clause", SetSemanteme(u"Question"))));
}

void AddDegreeRule(CLanguage& language)
{
	// An inflected form and one with a separate word give the same degree: "older" like "more
	// beautiful". An adjective with none of these forms gets no degree.
	AddAnalysisRule(language, u"Degree",
	                FirstOf({Production(CheckOr({CheckGrammeme(u"Comparative"), CheckGrammeme(u"WithMore")}),
	                                    SetSemanteme(u"Comparative")),
	                         Production(CheckOr({CheckGrammeme(u"Superlative"), CheckGrammeme(u"WithMost")}),
	                                    SetSemanteme(u"Superlative")),
	                         Production(CheckGrammeme(u"WithVery"), SetSemanteme(u"High")),
	                         Production(CheckGrammeme(u"WithAs"), SetSemanteme(u"Equal")),
	                         Production(CheckGrammeme(u"WithAsPossible"), SetSemanteme(u"Utmost"))}));
}

void AddNegationRule(CLanguage& language)
{
	// Added without AddAnalysisRule, since that would set IsUsedForProform.
	DictionaryWriter::CTransformationRules& rules = language.TransformationRules;
	const CRule denial =
		Production({CheckGrammeme(u"Negated"), CheckGrammemeComplement(u"Affirmative")}, SetSemanteme(u"Negative"));
	// A word that is only understood may have any form.
	rules.AddAnalysisRule({.Name = u"Negation", .Body = rules.Body(denial)});
}

// Conjuncts have one role, so they change it all or none; and the new role must be free.
CRule GiveRole(const CCondition& head, const CCondition& noun, std::u16string_view usualRole, std::u16string_view role)
{
	// Either of two children blocks the change: one in the usual role that doesn't fit the noun
	// condition, or one that already has the new role. If only one of two conjuncts fits, both
	// keep their role.
	const CCondition obstacle = CheckOr({{CheckSlot(usualRole), CheckNot(noun)}, CheckSlot(role)});
	return Production({head, CheckNot(CheckChild("other", obstacle)), CheckChild("noun", {CheckSlot(usualRole), noun})},
	                  ModifyVariable("noun", SetSlot(role)));
}

// Adds the question word as a child in the slot Quantity, for rules where the text asks for a
// number without a word of its own for it.
CAction AskHowMany() { return NewChild(SetSemanticClass(u"HowMany"), SetSlot(u"Quantity")); }

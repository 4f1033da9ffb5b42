/*
 * Builds the rules that turn meaning, given as semantemes, roles and semantic classes, into
 * grammemes, and stores them in the language's TransformationRules. The functions that return a
 * CCondition only compose tests; nothing is checked until a rule made of them is tried on a word.
 * In a FirstOf the first production that fits decides, so the special cases stand before the
 * general ones. The order of the calls counts as well: the clause rules test for the passive, so
 * the voice must have been chosen before them.
 */
#include "languages/Wording.h"

#include "languages/AdverbialClauses.h"

void AddWordingRule(CLanguage& language, std::u16string name, const CRule& rule)
{
	// Body and AddSynthesisRule are called on the same rules object, so a body is stored where it
	// was made.
	DictionaryWriter::CTransformationRules& rules = language.TransformationRules;
	rules.AddSynthesisRule({.Name = std::move(name), .Body = rules.Body(rule), .IsUsedForProform = true});
}

void AddLateWordingRule(CLanguage& language, std::u16string name, const CRule& rule)
{
	// Such a rule can look at surface slots, as HasSubject does, because they are filled by then.
	// As an ordinary rule it would find no subject.
	DictionaryWriter::CTransformationRules& rules = language.TransformationRules;
	rules.AddSynthesisRule(
		{.Name = std::move(name), .Body = rules.Body(rule), .IsCalledAfterSyntaxStructureCreation = true});
}

CCondition HasSubject(const CCondition& filler)
{
	// Both tests must hold for the same child, so a joined object beside a plain subject doesn't
	// count. Without a subject this is false, and a CheckNot around it is true.
	return CheckChild(NoVariable, {CheckSurfaceSlot(u"Subject"), filler});
}

CCondition IsOnlyDone()
{
	// The object is required: "sleep" with neither agent nor object isn't meant here and stays
	// active.
	return {HasRole(u"Object"), CheckNot(HasRole(u"Agent")), CheckNot(CheckSemanteme(u"OfNobody"))};
}

CCondition IsAskedFor()
{
	// Here a dependent asks and its head counts as asked for: "book" in "which book", "whose book"
	// and "how many books".
	std::vector<CCondition> alternatives = {HasRole(u"Reference", CheckSemanticClass(u"Choice")),
	                                        HasRole(u"Possessor", CheckSemanticClass(u"Whose")),
	                                        HasRole(u"Quantity", CheckSemanticClass(u"HowMany"))};
	// These ask by their own meaning. A question word that is in neither list is not found by
	// AsksForSomething, and its indirect question would be worded like one with "whether".
	for (const std::u16string_view meaning : {u"Who", u"WhichOfGroup", u"What", u"Where", u"Whither", u"Whence",
	                                          u"When", u"Why", u"How", u"HowMuchAsked", u"HowVeryAsked"})
		alternatives.push_back(CheckSemanticClass(meaning));
	const CCondition isAsked = CheckOr(alternatives);
	// "Which book does she buy and read?": of the two verbs only the first one shows it.
	return CheckOr({isAsked, CheckCommonChildController(NoVariable, isAsked)});
}

CCondition HasOwnAgent()
{
	// In "she wants to read" the agent of "read" is controlled by "she", and in "she buys and
	// reads" it is shared, so neither is its own. Without any agent this is false, too.
	return HasRole(u"Agent", {CheckNot(CheckController(NoVariable)), CheckNot(CheckCommonChildController(NoVariable))});
}

CCondition IsInfinitive()
{
	// Only a purpose is tested for an agent here. Content and matter pass even with one of their
	// own, so a rule that needs a bare infinitive must add CheckNot(HasOwnAgent()) itself.
	const CCondition isPurpose = {CheckSlot(u"ForPurpose"), CheckNot(HasOwnAgent())};
	const CCondition isOfNoun = {CheckSlot(u"Matter"), CheckGrammeme(u"Verb")}; // "a chance to win"
	// A command may lack a tense just as an infinitive does, so it has to be excluded by its
	// semanteme.
	return {CheckOr({CheckSlot(u"Content"), isPurpose, isOfNoun}), CheckNot(HasTense()),
	        CheckNot(CheckSemanteme(u"Command"))};
}

CCondition IsDeedBesides()
{
	std::vector<CCondition> kinds;
	for (const std::u16string& kind : GetDeedsBesides()) {
		// A purpose is left to IsInfinitive, or both conditions would hold for the same verb.
		if (kind != u"ForPurpose")
			kinds.push_back(CheckSlot(kind));
	}
	return {CheckOr(kinds), CheckNot(HasTense()), CheckNot(HasOwnAgent()), CheckGrammeme(u"Verb")};
}

// "Knows what to do": nobody is said to do it.
static CCondition asksWhatToDo()
{
	// "Asks what she does" has a tense and an agent, so it fails both of the last tests and is
	// worded as a clause.
	return {CheckSemanteme(u"Question"), CheckNot(HasTense()), CheckNot(HasRole(u"Agent"))};
}

// "It is good to read".
static CCondition isAnybodysDeed()
{
	// In "glad to see her" the agent is understood from the one who is glad. That still counts as
	// a role, so the deed isn't anybody's.
	return {IsInfinitive(), CheckNot(HasRole(u"Agent")),
	        CheckOr({IsBelow(CheckSemanticClass(u"Quality")), CheckSlot(u"Matter")})};
}

CCondition AsksForSomething()
{
	const CCondition isAskedHere = {IsAskedFor(), CheckNot(CheckController(NoVariable))}; // not in "who wants to read?"
	// The search passes down through infinitives: in "what does she want to read" it goes from
	// "want" by "read" to "what". A dependent clause with a tense of its own is not passed, so
	// what is asked inside it doesn't count for the outer one.
	return CheckChildIterative(NoVariable, CheckOr({IsInfinitive(), isAskedHere}), isAskedHere);
}

CCondition IsIndirectQuestion()
{
	// What somebody says stands in a quotation: "asks: 'Where is the dog?'"
	return {CheckSemanteme(u"Question"), CheckSlot(u"Content"), IsBelow(CheckSemanticClass(u"Process"))};
}

void AddCaseWording(CLanguage& language, std::vector<std::u16string> cases)
{
	const CCondition isInflected =
		CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Pronoun"), CheckGrammeme(u"Numeral")});
	// "My" and "every" have no person, and in English no case.
	const CCondition onlyAgrees =
		CheckOr({CheckGrammeme(u"Belonging"), {CheckGrammeme(u"Indefinite"), CheckNot(CheckGrammeme(u"Independent"))}});
	// The word is narrowed to the whole list and not to one case, so its slot can still choose.
	// Only words that could be without a case are touched.
	AddWordingRule(language, u"Case",
	               Production({isInflected, CheckNot(onlyAgrees), CheckGrammeme(u"ZeroCase")},
	                          SetGrammarCategory(std::move(cases))));
	// These are neither nouns nor personal pronouns, so the last production below would miss them.
	// They need the singular as well: "who reads", not "who read".
	const CCondition asks = IsAny({u"Who", u"What"}); // "who reads?"
	const CCondition hasPerson = CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Personal")});
	// Each production first checks that the word can have the person. A noun that means the
	// speaker but has only the third person falls through to the last one.
	AddWordingRule(
		language, u"Person",
		Provided(CheckNot(onlyAgrees),
	             FirstOf({Production({CheckSemanticClass(u"Speaker"), CheckGrammeme(u"FirstPerson")},
	                                 SetGrammeme(u"FirstPerson")),
	                      Production({CheckSemanticClass(u"Listener"), CheckGrammeme(u"SecondPerson")},
	                                 SetGrammeme(u"SecondPerson")),
	                      Production({asks, CheckGrammeme(u"ThirdPerson"), CheckGrammeme(u"Singular")},
	                                 {SetGrammeme(u"ThirdPerson"), SetGrammeme(u"Singular")}),
	                      Production({hasPerson, CheckGrammeme(u"ThirdPerson")}, SetGrammeme(u"ThirdPerson"))})));
}

void AddTimeWording(CLanguage& language, std::initializer_list<std::pair<std::u16string_view, CAction>> forms)
{
	// Each pair makes a rule of its own, so {u"Ago", …} becomes "Form of Ago" and works only in
	// that slot. An empty list adds nothing.
	for (const auto& [role, form] : forms)
		AddWordingRule(language, u"Form of " + std::u16string(role), Production(CheckSlot(role), form));
}

void AddNumberWording(CLanguage& language, const CCondition& isShown)
{
	const CCondition isOwner = {CheckSlot(u"Possessor"), CheckGrammeme(u"Belonging")}; // «наша собака»: one is ours
	const CCondition isAttribute = {CheckSlot(u"Kind"), CheckGrammeme(u"Adjective")}; // «семейные праздники»
	// The meaning decides first, and the singular for unknown words and names is only the
	// fallback. A known common noun with neither semanteme fits none of the three, and its number
	// stays open.
	AddWordingRule(language, u"Number",
	               Provided({isShown, CheckNot(isOwner), CheckNot(isAttribute)},
	                        FirstOf({Production(CheckSemanteme(u"Singular"), SetGrammeme(u"Singular")),
	                                 Production(CheckSemanteme(u"Plural"), SetGrammeme(u"Plural")),
	                                 Production(CheckOr({CheckSemanticClass(u"Unknown"), CheckSemanticClass(u"Name"),
	                                                     CheckGrammeme(u"ProperNoun")}),
	                                            SetGrammeme(u"Singular"))})));
}

void AddSexWording(CLanguage& language)
{
	// If the meaning has none of the three semantemes, the gender stays open and can still follow
	// from agreement.
	AddWordingRule(language, u"Sex",
	               Provided(CheckGrammeme(u"Personal"),
	                        FirstOf({Production(CheckSemanteme(u"Male"), SetGrammeme(u"Masculine")),
	                                 Production(CheckSemanteme(u"Female"), SetGrammeme(u"Feminine")),
	                                 Production(CheckSemanteme(u"Neither"), SetGrammeme(u"Neuter"))})));
}

void AddNegationWording(CLanguage& language, const CCondition& deniesItself)
{
	// By default deniesItself is the negation of an empty condition and so never holds: then each
	// negative word that can be negated gets its "not".
	const CCondition needsNot = {CheckSemanteme(u"Negative"), CheckNot(deniesItself), CheckGrammeme(u"Negated")};
	// A word that denies itself fails needsNot and becomes affirmative by the second production,
	// so the denial isn't expressed twice.
	AddWordingRule(language, u"Negation",
	               FirstOf({Production(needsNot, SetGrammeme(u"Negated")),
	                        Production(CheckGrammeme(u"Affirmative"), SetGrammeme(u"Affirmative"))}));
}

void AddVoiceWording(CLanguage& language, const CCondition& canBeUndergone)
{
	// "What to do" has an object and no agent, just like a passive. The active is set here, and
	// the rule for the voice leaves such verbs out.
	AddWordingRule(language, u"What to do",
	               Production({asksWhatToDo(), CheckGrammeme(u"Verb")},
	                          {SetGrammeme(u"Predicate"), SetGrammeme(u"Infinitive"), SetGrammeme(u"Active")}));
	// This must come before the rule for the voice, which looks for OfAnybody. Otherwise "it is
	// good to read books" would count as only done and turn passive.
	AddWordingRule(language, u"What anybody does",
	               Production({CheckGrammeme(u"Verb"), isAnybodysDeed()}, {SetGrammeme(u"OfAnybody")}));
	// There are two ways into the passive: nobody is said to do it, or the meaning is marked as
	// undergone and the language allows it. The default canBeUndergone is empty and sets no limit.
	const CCondition isPassive = CheckOr({{IsOnlyDone(), CheckNot(CheckOr({asksWhatToDo(), ShowsOnly(u"OfAnybody")}))},
	                                      {CheckSemanteme(u"Undergone"), canBeUndergone}});
	// The second production has no condition, so every verb that isn't passive is made active and
	// none leaves this rule with its voice open.
	AddWordingRule(language, u"Voice",
	               Provided(CheckGrammeme(u"Verb"), FirstOf({Production(isPassive, SetGrammeme(u"Passive")),
	                                                         Production({}, SetGrammeme(u"Active"))})));
}

// "The boy and the girl sleep", "the boy or the girl is old": joined subjects leave it open whom a predicate is said
// of, though nobody here speaks or listens.
static void addAgreementWithJoinedSubjects(CLanguage& language)
{
	// With "you and I" the person depends on who is among the subjects, so these rules keep away
	// from it.
	const CCondition areOthers = {HasSubject(CheckGrammeme(u"#Coordinated")), CheckNot(HasSubject(SpeaksOrListens()))};
	// "Not the dog but the cat sleeps".
	const CCondition isOneOfThem = {HasSubject(CheckOr({CheckGrammeme(u"AfterOr"), CheckGrammeme(u"Negated")})),
	                                CheckNot(HasSubject(CheckGrammeme(u"Plural")))};
	// "The boy or the girl" comes after "or" and has no plural, so the verb gets the third person
	// and the singular. If a subject can be plural, only the person is set and the number is left
	// to agreement.
	AddLateWordingRule(language, u"Person of joined subjects",
	                   Provided({areOthers, CheckGrammeme(u"ThirdPerson")},
	                            FirstOf({Production({isOneOfThem, CheckGrammeme(u"Singular")},
	                                                {SetGrammeme(u"ThirdPerson"), SetGrammeme(u"Singular")}),
	                                     Production({}, SetGrammeme(u"ThirdPerson"))})));
	// The same choice for words that have person and number in one grammeme. Nothing can be left
	// open here, so the plural is the fallback: "the boy and the girl" gives ThirdPlural.
	AddLateWordingRule(
		language, u"Auxiliary of joined subjects",
		Provided({areOthers, CheckGrammeme(u"ThirdPlural")},
	             FirstOf({Production({isOneOfThem, CheckGrammeme(u"ThirdSingular")}, SetGrammeme(u"ThirdSingular")),
	                      Production({}, SetGrammeme(u"ThirdPlural"))})));
}

void AddClauseWording(CLanguage& language, const CCondition& isQuestion, const CIndirectQuestion& indirectQuestion)
{
	addAgreementWithJoinedSubjects(language);
	AddWordingRule(language, u"Predicate",
	               Production({HasTense(), CheckGrammeme(u"Predicate")}, SetGrammeme(u"Predicate")));
	// A verb that could have a whole clause there "likes to read". But «хочет, чтобы девочка читала».
	const CCondition takesInfinitive = {CheckSemanticClass(u"Process"), CheckNot(IsAny({u"Wanting", u"Asking"}))};
	// A purpose needs no test of its head, while content must stand below a process that takes an
	// infinitive. A verb in "what to do" is left out because AddVoiceWording has a rule of its own
	// for it.
	AddWordingRule(language, u"Infinitive",
	               Production({IsInfinitive(), CheckNot(asksWhatToDo()), CheckGrammeme(u"Verb"),
	                           CheckNot(HasOwnAgent()), // «нужно, чтобы он пришёл»
	                           CheckOr({CheckSlot(u"ForPurpose"), IsBelow(takesInfinitive)})},
	                          SetGrammeme(u"Dependent")));
	const CCondition isQuality = {IsInfinitive(), CheckGrammeme(u"Adjective")};
	// In "wants to be old" the one who is old is understood from the one who wants, so the bearer
	// has a controller. In "it is good to be old" there is no bearer at all. An adjective with a
	// bearer named in its own clause fits neither production below.
	const CCondition isSomebodyThere = HasRole(u"Bearer", CheckController(NoVariable));
	const auto isBelowClause = IsBelow(IsAny({u"Process", u"Quality"}));
	AddWordingRule(
		language, u"To be so",
		FirstOf({Production({isQuality, isSomebodyThere, isBelowClause}, SetGrammeme(u"BeingSo")),
	             Production({isQuality, CheckNot(HasRole(u"Bearer")), isBelowClause}, SetGrammeme(u"OfAnybody"))}));
	// "Glad to see her"; but «важно, чтобы мальчик читал».
	AddWordingRule(language, u"Infinitive below a quality",
	               Production({IsInfinitive(), CheckNot(HasOwnAgent()), CheckGrammeme(u"Dependent"),
	                           CheckGrammeme(u"Verb"), IsBelow(CheckSemanticClass(u"Quality"))},
	                          SetGrammeme(u"Dependent")));
	AddWordingRule(language, u"Form of commands",
	               Production({CheckSemanteme(u"Command"), CheckGrammeme(u"Finite")}, SetGrammeme(u"Finite")));
	// The order matters, as the conditions overlap. An indirect question that asks for something
	// also fits the production after it, and would wrongly get its "whether" if the two were
	// swapped. Indirect questions are Questions, too, so the direct ones come behind them.
	AddWordingRule(language, u"Type of clause",
	               FirstOf({Production(CheckSemanteme(u"Command"), SetGrammeme(u"Command")),
	                        Production({IsIndirectQuestion(), AsksForSomething()}, SetGrammeme(indirectQuestion.Type)),
	                        Production(IsIndirectQuestion(),
	                                   {SetGrammeme(indirectQuestion.Type), SetGrammeme(indirectQuestion.Whether)}),
	                        Production({CheckSemanteme(u"Question"), isQuestion}, SetGrammeme(u"Question")),
	                        // A relative clause takes its type from its noun.
	                        Production({CheckGrammeme(u"Statement"), CheckNot(CheckSlot(u"Description"))},
	                                   SetGrammeme(u"Statement"))}));
	// "What does he want to read?"
	const CCondition asksInInfinitive = CheckChild(NoVariable, {IsInfinitive(), AsksForSomething()});
	// "Which book does she read?", but not "who reads?". The second verb in "buy and read" needs to be told.
	const auto asksBeside = [](std::u16string_view subject) {
		// What is asked for must be in another slot than the subject. In "which book does she
		// read" it is the object beside the agent "she", so this holds; in "who reads" only the
		// agent is asked for, and it fails.
		return CCondition{HasRole(subject), CheckChild(NoVariable, {CheckNot(CheckSlot(subject)), IsAskedFor()})};
	};
	// «Что есть у мальчика?»: the thing is the subject, as in the passive.
	const CCondition hasObjectAsSubject =
		CheckOr({CheckGrammeme(u"Passive"), CheckGrammeme(u"Owning"), CheckGrammeme(u"Pleasing")});
	// CheckGrammeme(u"Passive") also holds for a verb that could still be either, so the voice
	// must be settled before this. "What to do" has no agent for asksBeside to find, so there any
	// child that is asked for is enough.
	const CCondition asksForOther = CheckOr({{hasObjectAsSubject, asksBeside(u"Object")},
	                                         {CheckNot(hasObjectAsSubject), asksBeside(u"Agent")},
	                                         {asksWhatToDo(), CheckChild(NoVariable, IsAskedFor())}});
	// In "what does he want to read" the question is shown on "want", and "read" gets NoFronted.
	// "What to do" may be an infinitive itself, so the production for questions has to come first.
	AddWordingRule(
		language, u"First word of a question",
		Provided(CheckGrammeme(u"NoFronted"),
	             FirstOf({Production({CheckSemanteme(u"Question"), CheckOr({asksInInfinitive, asksForOther})},
	                                 SetGrammeme(u"WithFronted")),
	                      Production(IsInfinitive(), SetGrammeme(u"NoFronted"))})));
}

void AddRelativeWording(CLanguage& language)
{
	const DictionaryWriter::CSurfaceSlots& slots = language.SurfaceSlots;
	// The slot is looked up at once, while the rule is being made, so RelativeOwner must already
	// be described in the language. Later the rule compares only the invariant.
	const std::int32_t whose = slots.Description(slots.Slot(u"RelativeOwner")).Invariant;
	AddWordingRule(
		language, u"Relative owner",
		Production({CheckGrammeme(u"WithRelativeOwner"), CheckChild(NoVariable, CheckSurfaceSlotInvariant(whose))},
	               SetGrammeme(u"WithRelativeOwner")));
	// "The cat and the dog that sleep", but "the cat and the dog that sleeps".
	const CCondition areSeveral =
		CheckOr({CheckSemanteme(u"Plural"), CheckController(NoVariable, CheckSemanteme(u"Plural"))});
	// The plural is tried first, by the meaning of the pronoun or of the word that controls it.
	// Any other controller gives the singular, and a pronoun without one keeps its number open.
	AddLateWordingRule(language, u"Number of relative pronouns",
	                   Provided({CheckGrammeme(u"Relative")},
	                            FirstOf({Production(areSeveral, SetGrammeme(u"Plural")),
	                                     Production(CheckController(NoVariable), SetGrammeme(u"Singular"))})));
}

void AddDegreeWording(CLanguage& language, const CCondition& usesForm)
{
	const CAction noWord = SetGrammeme(u"NoDegreeWord");
	// An adverb has to be marked as compared by its form. For an adjective it is enough that
	// usesForm holds.
	const CCondition hasForm = CheckOr({CheckGrammeme(u"ComparedByForm"), {CheckGrammeme(u"Adjective"), usesForm}});
	const auto byForm = [&](std::u16string_view degree) {
		// The last check asks whether the word really has that form. If it hasn't, the production
		// fails and byWord takes over.
		return Production({CheckSemanteme(degree), hasForm, CheckGrammeme(degree)}, {SetGrammeme(degree), noWord});
	};
	const auto byWord = [](std::u16string_view degree, std::u16string_view word) {
		// The word itself stays in the positive, so that the degree isn't shown twice, as in "more
		// faster".
		return Production(CheckSemanteme(degree), {SetGrammeme(u"Positive"), SetGrammeme(word)});
	};
	// For each degree the form comes before the word: "faster" takes Comparative and NoDegreeWord,
	// while "careful" without such a form becomes Positive with WithMore. The last production can
	// be reached only if setting Positive fails, since the one before it has no condition; it
	// still keeps a degree word away.
	AddWordingRule(language, u"Degree",
	               Provided(CheckOr({CheckGrammeme(u"Adjective"), CheckGrammeme(u"Adverb")}),
	                        FirstOf({byForm(u"Comparative"), byWord(u"Comparative", u"WithMore"),
	                                 byForm(u"Superlative"), byWord(u"Superlative", u"WithMost"),
	                                 byWord(u"High", u"WithVery"), byWord(u"Equal", u"WithAs"),
	                                 Production(CheckSemanteme(u"Utmost"), SetGrammeme(u"WithAsPossible")),
	                                 Production({}, {SetGrammeme(u"Positive"), noWord}), Production({}, noWord)})));
}

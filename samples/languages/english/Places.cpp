/*
 * Chooses English prepositions for places, names the house where other languages name only its
 * owner, and lets a question end in its preposition. AddWordingOfPlaces calls the helpers, which
 * do nothing but add wording rules to the language; the rules then work on the slot and the
 * meaning of a constituent, and often on the verb above it. The grammemes they set are the forms
 * named in GetPrepositions. In questions the verb and the word asked for work together through the
 * property LeavesPrepositionBehind.
 */
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "At the airport", "on the bus", "in the photo": each place has its preposition, whatever other languages say.
static void addPrepositionsOfPlaces(CLanguage& english)
{
	// War is taken out of this group, so inside it the usual "in" remains.
	const CCondition isPoint = {IsAny({u"Attended", u"Airport", u"Station", u"Stop", u"Bus stop", u"Stadium",
	                                   u"University", u"School", u"Cottage", u"Entrance", u"Crossroads"}),
	                            CheckNot(CheckSemanticClass(u"War"))};
	const CCondition isEnd = {IsAny({u"End", u"FirstPart"}), HasRole(u"Whole")}; // "at the end of the street"
	const CCondition isBoarded =
		IsAny({u"Bus", u"Minibus", u"Tram", u"Train", u"Plane", u"Ship", u"Subway", u"Internet"});
	const CCondition isAway = IsAny({u"Vacation", u"Business trip", u"Trip", u"Diet"}); // "on vacation"
	const CCondition isAround = IsAny({u"Kitchen", u"North", u"South", u"East", u"West", u"Picture", u"Sky"});
	// Adds two rules for a slot, and the one for exceptions comes first. The usual form has to be
	// the one GetPrepositions pairs with that slot, as it is both the condition and the fallback.
	const auto choose = [&](std::u16string_view slot, std::u16string_view usual) {
		// "Put it on the table", "take part in the meeting".
		const CCondition isUsual = IsBelow(CheckOr({IsPlacing(), CheckSemanticClass(u"Taking")}));
		// Setting the form that was just checked settles it. The next rule also asks that another
		// form be still possible, so it leaves such a constituent alone: "put it in the train"
		// keeps "in", although a train is otherwise boarded.
		AddWordingRule(english, u"Usual preposition of " + std::u16string(slot),
		               Production({CheckSlot(slot), CheckGrammeme(usual), isUsual}, SetGrammeme(usual)));
		// For the slot Inside an airport gets At, a bus gets On, and a box falls through to In.
		// For Surface a picture gets In and a table On. The first match wins, so the unconditional
		// production stays last.
		AddWordingRule(
			english, u"Preposition of " + std::u16string(slot),
			Provided({CheckSlot(slot), CheckGrammeme(usual), CheckGrammemeComplement(usual)},
		             FirstOf({Production(CheckOr({isPoint, isEnd}), SetGrammeme(u"At")),
		                      Production(CheckOr({isBoarded, isAway}), SetGrammeme(u"On")),
		                      Production(isAround, SetGrammeme(u"In")), Production({}, SetGrammeme(usual))})));
	};
	choose(u"Inside", u"In");
	choose(u"Surface", u"On");
	// "Threw a stone into the river", but "went to the river".
	const CCondition getsInside = {
		IsAny({u"River", u"Sea", u"Lake", u"Pool", u"Liquid", u"Drink", u"Container", u"Hole", u"Fire", u"Air",
	           u"Forest"}),
		IsBelow(IsAny({u"Throwing", u"Falling", u"Jumping", u"Diving", u"Pouring", u"Rushing", u"Dropping"}))};
	AddWordingRule(english, u"Into something",
	               Provided(CheckSlot(u"Aim"), FirstOf({Production(getsInside, SetGrammeme(u"Into")),
	                                                    Production({}, SetGrammeme(u"To"))})));
}

// «Мы были у друзей», «он живёт у нас», «приходите к нам»: at their house, at our house, to our house.
static void addHosts(CLanguage& english)
{
	const CAction house = SetSemanticClass(u"house/House");
	// Only a person near whom something happens counts, right below a verb and without a
	// controller.
	const CCondition isHost = {
		CheckSlot(u"Nearness"), CheckNot(CheckController(NoVariable)),
		IsAny({u"Kinsman", u"Kinswoman", u"Kin", u"Friend", u"Neighbor", u"NamedMan", u"NamedWoman"}),
		IsBelow(CheckGrammeme(u"Verb"))};
	// The house takes the slot of the person, who moves below it as its possessor. It is Singular
	// even when the hosts are many.
	AddWordingRule(
		english, u"At somebody's house",
		Production(isHost, ReplaceCurrentConstituentWithNew(house, {SetSlotOfVariable(This), SetSemanteme(u"Singular"),
	                                                                AttachChild(This, SetSlot(u"Possessor"))})));
	// Reads the variable "host", so it can be used only in a rule whose condition binds that name.
	// The copied number keeps "my house" apart from "our house".
	const CAction owner =
		NewChild(CopyExactClass("host"), {SetSlot(u"Possessor"), CopySemanticCategory("host", u"Number")});
	const auto nameHouse = [&](std::u16string name, const CCondition& deed, std::u16string_view role) {
		// The owner is copied from "host", so the deletion has to come after the new house is
		// built.
		AddWordingRule(
			english, std::move(name),
			Production({deed, CheckChild("host", {CheckSlot(role), SpeaksOrListens()})},
		               {NewChild(house, {SetSlot(role), SetSemanteme(u"Singular"), owner}), DeleteVariable("host")}));
	};
	nameHouse(u"At my house",
	          IsAny({u"Living", u"Staying", u"Existence", u"SpendingTime", u"SpendingNight", u"Sleeping"}),
	          u"Nearness");
	nameHouse(u"Coming to our house", IsAny({u"Coming", u"Arriving"}), u"Aim");
}

// «О чём ты думаешь?», «с кем ты живёшь?»: "what are you thinking about?", "who do you live with?"
static void addPrepositionsLeftBehind(CLanguage& english)
{
	const CCondition isAskedAlone = IsAny({u"Who", u"What", u"Whence"});
	const std::u16string_view leavesIt = u"LeavesPrepositionBehind";
	// FirstOf takes the first rule that fits, so the order of the table counts, and so does the
	// order of the rules within a preposition.
	std::vector<CRule> rules;
	for (const CPreposition& preposition : English::GetPrepositions()) {
		// Rows that name nothing to leave behind, such as "onto" or "during", give no rules.
		if (preposition.LeftBehind.empty())
			continue;
		// The form About gives the grammeme StrandedAbout.
		const CAction leave = SetGrammeme(u"Stranded" + preposition.Form);
		std::vector<CCondition> verbs; // "think about", "talk to"
		for (const CVocabulary::CGovernment& government : english.Vocabulary->GetGovernments()) {
			// The space after the form keeps In from matching Into or InFrontOf. GetComplements
			// writes "About | LeftBehind" for such prepositions, which has that space.
			if (government.Complement.starts_with(preposition.Form + u" "))
				verbs.push_back(CheckSemanticClass(government.Verb->Name));
		}
		// Without a verb that asks for this preposition there is nothing to put into CheckOr, and
		// no rule is added.
		if (!verbs.empty())
			rules.push_back(Production({HasRole(u"Object", IsAskedFor()), CheckOr(verbs)}, leave));
		// Holds for "with" or "about", but not for "to", whose row has Aim beside IndirectObject;
		// the next check deals with that one.
		if (preposition.LeftBehind == preposition.Relation)
			rules.push_back(Production(HasRole(preposition.Relation, isAskedAlone), {leave, AddProperty(leavesIt)}));
		if (preposition.LeftBehind == u"IndirectObject") // "who do you give it to?"
			rules.push_back(Production(HasRole(u"Addressee", isAskedAlone), {leave, AddProperty(leavesIt)}));
	}
	// A question that fits nothing above keeps its verb without a stranded preposition. It has no
	// condition, so it must be added last.
	rules.push_back(Production({}, SetGrammeme(u"NotStranded")));
	AddWordingRule(
		english, u"Prepositions left behind",
		Provided({CheckGrammeme(u"Verb"), CheckSemanteme(u"Question"), CheckGrammeme(u"NotStranded")}, FirstOf(rules)));
	// The verb has the preposition now, so the word asked for must not bring its own: "who do you
	// live with", not "with who".
	AddWordingRule(english, u"Asked for without its preposition",
	               Production({isAskedAlone, CheckGrammeme(u"NoPreposition"), IsBelow(CheckProperty(leavesIt))},
	                          SetGrammeme(u"NoPreposition")));
	AddWordingRule(english, u"Where from", // «откуда ты?»
	               Production({CheckSemanticClass(u"Whence"), IsBelow(CheckProperty(leavesIt))},
	                          SetSemanticClass(u"where/Where")));
	// Settles the form for verbs outside questions, which the rules above don't reach.
	AddWordingRule(
		english, u"No preposition left behind",
		Production({CheckGrammeme(u"Verb"), CheckNot(CheckSemanteme(u"Question")), CheckGrammeme(u"NotStranded")},
	               SetGrammeme(u"NotStranded")));
}

// «Стол стоит у окна»: by the window, but near the school.
static void addNeighborhoods(CLanguage& english)
{
	// The slot is changed so that the usual preposition of Inside is found: "a hole in the
	// sleeve", not "on the sleeve".
	AddWordingRule(english, u"A hole in something", // «дырка на рукаве»
	               Production({CheckSemanticClass(u"Having"), HasRole(u"Object", CheckSemanticClass(u"Hole")),
	                           CheckChild("where", {CheckSlot(u"Surface"), CheckSemanticClass(u"Thing")})},
	                          ModifyVariable("where", SetSlot(u"Inside"))));
	AddWordingRule(english, u"By it, or at it",
	               Provided(CheckSlot(u"Nearness"), FirstOf({Production(English::IsBorder(), SetGrammeme(u"By")),
	                                                         Production({}, SetGrammeme(u"At"))})));
}

void English::AddWordingOfPlaces(CLanguage& english)
{
	// This goes before addPrepositionsOfPlaces because it can move a thing from Surface to Inside,
	// and the preposition is chosen by that slot.
	addNeighborhoods(english);
	addPrepositionsLeftBehind(english);
	addHosts(english);
	addPrepositionsOfPlaces(english);
}

/*
 * Handles "there is" and "here is" both ways. DescribeThereIs declares the slots and the There?
 * category and hangs paradigm levels on two meanings; the analysis rules then turn what was read
 * into plainer meanings, for instance "no need to hurry" into "you needn't hurry". The wording
 * rule goes the other way and decides by the noun whether a translation says "there". FindsNone
 * only builds a condition, for rules that move the denial from the verb to the noun.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "There is a cat in the garden", "here is your key".
void English::DescribeThereIs(CLanguage& english)
{
	english.SurfaceSlots.Add({.Name = u"There"});
	// The unspoken subject of "arguing" is controlled from the Subject slot of the clause that has
	// the Pointless slot. The filler goes to the same role ForPurpose as "to eat" in "nothing to
	// eat", and the rule for the sense of "point" below looks for it there.
	english.SurfaceSlots.Add(
		{.Name = u"Pointless", // "there is no point in arguing"
	     .SemanticSlots = {u"ForPurpose"},
	     .FillerCondition = u"Verb, Dependent, WithOf, Statement",
	     .CanBeLeft = false,
	     .ControlRule = english.ControlRules.Add(u"Subject of what is pointless",
	                                             {{.Path = u"Pointless Subject",
	                                               .PathToController = u"Subject",
	                                               .PossibleControllerSlots = {u"Subject"},
	                                               .AgreementRule = AddAgreementWithEmptySubject(english)}})});
	english.AddCategory(TGrammarCategoryKind::LexicalSyntactic, u"There?", {u"NoThere", u"WithThere"});
	const CSlotInstanceDescription there = {u"There", {}, &english.LexicalClass(u"there/Auxiliary")};
	// The second WithThere has the Pointless slot as well, but its condition allows it in analysis
	// alone: "there is no point in arguing" is understood and not produced by this form.
	english.Meaning(u"Existence")
		.PrivateParadigmLevels.push_back(english.SyntParadigms.AddLevel(
			u"There?", {{u"NoThere"},
	                    {u"WithThere", {there}},
	                    {.Grammeme = u"WithThere", .Slots = {there, {u"Pointless"}}, .Condition = u"#Analysis"}}));
	// This level has no NoThere form, so the slot is filled by "here" whenever the level is used.
	// It shares the category, but not the filler, with Existence.
	english.Meaning(u"BeingHere")
		.PrivateParadigmLevels.push_back(english.SyntParadigms.AddLevel(
			u"There?",
			{{.Grammeme = u"WithThere", .Slots = {{u"There", {}, &english.LexicalClass(u"here/Auxiliary")}}}}));
}

// "There are three cats in the garden" tells something new.
void English::AddMeaningOfThereIs(CLanguage& english)
{
	// "Has nothing" doesn't have anything.
	const CCondition isNone = IsAny({u"Nothing", u"Nobody", u"Never"});
	// "Be" needs a place among its children, while "have" does without one. "There is nobody in
	// the garden" thus gets a denied verb beside "nobody". Sentences with an Identity are left
	// alone: they tell what something is, not that it is there.
	AddAnalysisRule(english, u"Nothing there at all",
	                Production({IsAny({u"have/Having", u"be/Existence"}), CheckNot(HasRole(u"Identity")),
	                            CheckOr({CheckChild(NoVariable, TellsPlace()), CheckSemanticClass(u"have/Having")}),
	                            CheckChild(NoVariable, isNone)},
	                           SetSemanteme(u"Negative")));
	// "There is nothing to eat in the fridge": nothing is there.
	AddAnalysisRule(english, u"Where there is something to do",
	                Production({CheckSemanticClass(u"Existence"), CheckNot(CheckChild(NoVariable, TellsPlace())),
	                            CheckChild(NoVariable, {CheckSlot(u"ForPurpose"), CheckChild("place", TellsPlace())})},
	                           AttachChild("place", SetSlotOfVariable("place"))));
	// "Point" has other senses, so this one is chosen only if the noun is the Agent of Existence
	// and a purpose in the form WithOf stands beside it.
	AddSense(english, u"There is no point in it",
	         {CheckSemanticClass(u"Point"), CheckSlot(u"Agent"),
	          IsBelow({CheckSemanticClass(u"Existence"), HasRole(u"ForPurpose", CheckGrammeme(u"WithOf"))})},
	         u"Sense");
	// "There is no need to hurry": you needn't do so.
	const CCondition isNamedAgain = {CheckSurfaceSlot(u"Subject"), CheckController("need")};
	// The noun "need" is about to become a pronoun, so the definiteness and number that it brought
	// along are set back.
	const CAction you = {SetSemanticClass(u"you/Listener"), Default({u"Definiteness", u"Number"})};
	// In "there is no need to hurry" Existence becomes Needing and stays negative, "need" turns
	// into "you", and "hurry" moves from purpose to content. The unspoken subject of "hurry" was
	// controlled by "need", so it has to become "you" as well, or the two would no longer agree.
	AddAnalysisRule(english, u"No need to do so",
	                Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Negative"),
	                            CheckChild("need", {CheckSlot(u"Agent"), CheckSemanticClass(u"Need")}),
	                            CheckChild("deed", {CheckSlot(u"ForPurpose"), CheckChild("again", isNamedAgain)})},
	                           {SetSemanticClass(u"Needing"), ModifyVariable("need", you), ModifyVariable("again", you),
	                            ModifyVariable("deed", SetSlot(u"Content"))}));
	// "There" may tell a place itself. Without this exception it would count as the other place,
	// and "how many are there?" would lose its only one.
	const CCondition isElsewhere = {TellsPlace(), CheckNot(CheckSemanticClass(u"There"))};
	AddAnalysisRule(
		english, u"How many there are on the table",
		Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Question"),
	                HasRole(u"Agent", CheckOr({HasRole(u"Quantity", CheckSemanticClass(u"HowMany")),
	                                           CheckSemanticClass(u"What")})),
	                CheckChild(NoVariable, isElsewhere), CheckChild("there", CheckSemanticClass(u"there/There"))},
	               DeleteVariable("there")));
	// "In a week" can also mean a week from now. Beside "there" it becomes the span that contains
	// something, as in "how many days are there in a week?"; with a quantity, as in "in two
	// weeks", it keeps its role.
	AddAnalysisRule(english, u"How many there are in a week",
	                GiveRole(CheckGrammeme(u"WithThere"),
	                         {CheckSemanticClass(u"Period"), CheckNot(HasRole(u"Quantity"))}, u"FromNow", u"Inside"));
	// What "there is" introduces is new to the listener, so the Agent is marked Indefinite. The
	// second check keeps out a verb that NoThere fits as well.
	AddAnalysisRule(english, u"What is there",
	                Production({CheckGrammeme(u"WithThere"), CheckNot(CheckGrammeme(u"NoThere")),
	                            CheckChild("found", CheckSlot(u"Agent"))},
	                           ModifyVariable("found", SetSemanteme(u"Indefinite"))));
}

// "There is no cat": the noun says so, and not the verb.
CCondition English::FindsNone()
{
	// A quantity, reference or possessor says more than "no" can replace: "there is no cat"
	// matches, but "there aren't three cats" leaves the denial with the verb.
	const CCondition isAny = {CheckSemanteme(u"Indefinite"),
	                          CheckNot(CheckOr({HasRole(u"Quantity"), HasRole(u"Reference"), HasRole(u"Possessor")}))};
	return {CheckSemanticClass(u"Existence"), CheckSemanteme(u"Negative"), CheckNot(HasRole(u"Identity")),
	        HasRole(u"Agent", isAny)};
}

// "There is a cat in the garden", but "the cat is in the garden".
void English::AddWordingOfThereIs(CLanguage& english)
{
	// An indefinite noun, "nothing" or a noun with "such" calls for "there"; a definite one, as in
	// "the cat is in the garden", doesn't. An Identity or a "how" among the children rules it out
	// whatever the noun is.
	const CCondition isFound = {
		CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")),
		CheckNot(CheckChild(NoVariable, CheckSemanticClass(u"How"))), // "how are things?"
		HasRole(u"Agent", CheckOr({CheckSemanteme(u"Indefinite"), CheckSemanticClass(u"Nothing"),
	                               HasRole(u"Reference", CheckSemanticClass(u"Such"))}))};
	// The outer check limits the choice to verbs that can take WithThere. The last production has
	// no condition and so catches the rest: each of them ends with one of the two forms.
	AddWordingRule(english, u"There is",
	               Provided(CheckGrammeme(u"WithThere"), FirstOf({Production(isFound, SetGrammeme(u"WithThere")),
	                                                              Production({}, SetGrammeme(u"NoThere"))})));
}

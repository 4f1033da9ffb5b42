/*
 * Adds analysis rules that replace a light verb and its noun by the verb for the deed itself.
 * "Took a look" becomes Looking: a table pairs each noun with its deed and with the verbs that may
 * carry it, and tellDeed turns each row into a rule. Taking pictures of somebody and having
 * something for a while have rules of their own, as there the roles or the tense decide as well.
 */
#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// "Took a look at the map", "give me a call", "had a rest": the noun tells the deed, which others have a verb for.
namespace {

using TVerbs = std::vector<std::u16string_view>;

// A row of the table. Noun is the class of the object, Meaning the class that the verb takes on,
// and Verbs the classes it may have had. The texts are views, so they must outlive the rules'
// making; here they are literals.
struct CDeed {
	std::u16string_view Noun;
	std::u16string_view Meaning;
	TVerbs Verbs;
};

// Tries the fullest reading first. In "give me a call" the Addressee becomes the Object of
// Calling. The plain case comes last, because it fits wherever the others do and would leave such
// a person or thing in its old role.
CRule tellDeed(const CDeed& deed)
{
	std::vector<CCondition> verbs;
	for (const std::u16string_view verb : deed.Verbs)
		verbs.push_back(CheckSemanticClass(verb));
	// A noun with a quality or a possessor is left alone, since deleting it would lose them: "took
	// a long walk" stays as it is.
	const CCondition isDeed = {CheckSlot(u"Object"), CheckSemanticClass(deed.Noun), CheckNot(HasRole(u"Quality")),
	                           CheckNot(HasRole(u"Possessor"))};
	const CAction act = {SetSemanticClass(deed.Meaning), DeleteVariable("deed")};
	const auto doneTo = [&](std::u16string_view role) {
		return Production({CheckChild("deed", isDeed), CheckChild("whom", CheckSlot(role))},
		                  {act, ModifyVariable("whom", SetSlot(u"Object"))});
	};
	const CCondition ofSomething = {isDeed, CheckChild("whom", CheckSlot(u"Whole"))}; // "a picture of the house"
	// Here "whom" hangs on the noun, so it is attached to the verb before "act" deletes the noun.
	return Provided(CheckOr(verbs), FirstOf({doneTo(u"Addressee"), doneTo(u"Nearness"),
	                                         Production(CheckChild("deed", ofSomething),
	                                                    {AttachChild("whom", SetSlot(u"Object")), act}),
	                                         Production(CheckChild("deed", isDeed), act)}));
}

// "Took a picture of us": what belongs to nobody shows somebody.
CRule takePictureOfSomebody()
{
	// tellDeed turns away a picture with a Possessor, so that case is handled here. Again the
	// person is moved before the picture is deleted.
	return Production(
		{CheckSemanticClass(u"TakingSteps"),
	     CheckChild("picture", {CheckSlot(u"Object"), CheckSemanticClass(u"Picture"),
	                            CheckChild("whom", CheckSlot(u"Possessor"))})},
		{AttachChild("whom", SetSlot(u"Object")), SetSemanticClass(u"Photographing"), DeleteVariable("picture")});
}

// "Had a shower", "let's have a break", "has coffee for breakfast": what lasts for a while is done, not owned. But "do
// you have coffee?"
void addWhatIsHadForWhile(CLanguage& english)
{
	const CCondition isSome = HasRole(u"Object", CheckOr({CheckSemanteme(u"Indefinite"), HasRole(u"Quantity")})),
					 isWished = {CheckSlot(u"Content"), CheckNot(HasTense()),
	                             IsBelow(IsAny({u"Wanting", u"Needing", u"Duty", u"Intending"}))};
	const CCondition isGoodMeal = HasRole(u"Object", {CheckSemanticClass(u"Meal"), HasRole(u"Quality")}); // a wish
	// Signs that having is an event. "Had a coffee" passes, being past, affirmative and
	// indefinite. "Do you have coffee?" shows none of them and stays a matter of owning. A command
	// passes unless it is a wish such as "have a nice meal".
	const CCondition happens =
		CheckOr({{CheckSemanteme(u"Command"), CheckNot(isGoodMeal)},
	             CheckSemanteme(u"Future"),
	             CheckSemanteme(u"Ongoing"),
	             isWished,
	             {CheckSemanteme(u"Past"), CheckNot(CheckSemanteme(u"Negative")), isSome},
	             CheckChild(NoVariable, CheckOr({CheckSemanticClass(u"ForMeal"), CheckSlot(u"Purpose")}))});
	// Unlike the deeds in the table, the Object stays, and only the verb changes: "had a cup of
	// tea" is drinking a cup of tea.
	const auto turnInto = [](std::u16string_view deed, CLanguage::TNames things) {
		return Production(
			HasRole(u"Object", CheckOr({IsAny(things), HasRole(u"Whole", IsAny(things))})), // "a cup of tea"
			SetSemanticClass(deed));
	};
	const CCondition isBaby = {CheckSlot(u"Object"), CheckSemanticClass(u"Child"), CheckSemanteme(u"Indefinite")};
	// A time is required, and the baby may have no children of its own in the sentence, as they
	// would be deleted with it.
	AddAnalysisRule(english, u"Who had a baby", // "had a baby last year": it was born then
	                Production({CheckSemanticClass(u"Having"), CheckSemanteme(u"Past"), HasRole(u"Time"),
	                            CheckChild("baby", {isBaby, CheckNot(CheckChild(NoVariable))})},
	                           {SetSemanticClass(u"GivingBirth"), DeleteVariable("baby")}));
	AddAnalysisRule(english, u"Who is having a baby", // who will have one
	                Production({CheckSemanticClass(u"Having"), CheckSemanteme(u"Ongoing"), CheckSemanteme(u"Present"),
	                            HasRole(u"Object", CheckSemanticClass(u"Child"))},
	                           {Default({u"Course", u"Tense"}), SetSemanteme(u"Future")}));
	// In "what did you have for breakfast?" the object "what" is neither food nor drink, so the
	// last case goes by the meal.
	AddAnalysisRule(
		english, u"What is had for a while",
		Provided({CheckSemanticClass(u"Having"), happens},
	             FirstOf({turnInto(u"Drinking", {u"Drink"}), turnInto(u"Eating", {u"Food"}),
	                      turnInto(u"TakingIn", {u"Shower", u"Bathtub"}), turnInto(u"TakingSteps", {u"Break"}),
	                      Production({HasRole(u"Object", CheckSemanticClass(u"What")),
	                                  CheckChild(NoVariable, CheckSemanticClass(u"ForMeal"))},
	                                 SetSemanticClass(u"Eating"))})));
}

} // namespace

void English::AddMeaningOfLightVerbs(CLanguage& english)
{
	AddAnalysisRule(english, u"Taking pictures of somebody", takePictureOfSomebody());
	addWhatIsHadForWhile(english);
	const TVerbs takeOrHave = {u"Taking", u"Having"};
	const CDeed deeds[] = {{u"Look", u"Looking", takeOrHave},
	                       {u"Walk", u"Strolling", takeOrHave},
	                       {u"Leisure", u"Resting", {u"Taking", u"Having", u"Getting"}},
	                       {u"Nap", u"Napping", takeOrHave},
	                       {u"Seat", u"SittingDown", takeOrHave},
	                       {u"Conversation", u"Talking", {u"Having"}},
	                       {u"Call", u"Calling", {u"Giving", u"Doing"}},
	                       {u"Hug", u"Hugging", {u"Giving"}},
	                       {u"Kiss", u"Kissing", {u"Giving"}},
	                       {u"Hand", u"Helping", {u"Giving"}},
	                       {u"Photo", u"Photographing", {u"TakingSteps"}},
	                       {u"Picture", u"Photographing", {u"TakingSteps"}},
	                       {u"Smile", u"Smiling", {u"Giving"}},
	                       {u"Noise", u"MakingNoise", {u"Doing"}}};
	// The rules go into one FirstOf, so a verb is turned into one deed at most, and an earlier row
	// wins over a later one.
	std::vector<CRule> rules;
	for (const CDeed& deed : deeds)
		rules.push_back(tellDeed(deed));
	AddAnalysisRule(english, u"What is done with a deed",
	                Provided({CheckGrammeme(u"Verb"), HasRole(u"Agent"), HasRole(u"Object")}, FirstOf(rules)));
}

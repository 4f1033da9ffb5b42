/*
 * Adds analysis rules for clauses whose verb merely stands in for something said before. In
 * coordinated clauses the later verb takes its class from the first conjunct, and in comparisons
 * the clause gives way to the one or the time compared. The conditions at the top are shared: a
 * rule binds constituents to names such as "first" or "who", and its actions then change, move or
 * delete them.
 */
#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Runs faster than I do", "is older than she is": the verb only repeats what was said, so what counts is who does it.
void English::AddMeaningOfComparisons(CLanguage& english)
{
	const CCondition onlyRepeats = {IsAny({u"Doing", u"Existence", u"Having", u"Ability"}),
	                                CheckNot(CheckOr({HasRole(u"Object"), HasRole(u"Identity"), HasRole(u"Content")}))};
	// The caller's condition is checked inside the clause, so a variable it binds there, such as
	// "who", can be used by the actions of the rule.
	const auto repeats = [&](const CCondition& who) {
		return CCondition{CheckSemanticClass(u"OtherCase"),
		                  CheckChild("clause", {CheckSlot(u"Content"), onlyRepeats, who})};
	};
	const CCondition isIt = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")};
	// "I don't speak Spanish, but my wife does": she speaks it.
	const CCondition onlyDoesOrNot = {CheckConjunctionHead("first"), CheckSemanticClass(u"Doing"),
	                                  CheckNot(HasRole(u"Object"))};
	// "Don't" has a class of its own, don't/Doing. It is kept out here because its denial must be
	// carried over too, which the rule for "but he doesn't" does.
	const CCondition onlyDoes = {onlyDoesOrNot, CheckNot(CheckSemanticClass(u"don't/Doing"))};
	AddAnalysisRule(english, u"Who likes it, and who doesn't", // «она любит чай, но он не любит»
	                Production({CheckChild("first", {CheckConjunct(NoVariable), CheckSemanticClass(u"like/Liking")}),
	                            CheckChild("next", onlyDoesOrNot)},
	                           ModifyVariable("first", SetSemanticClass(u"love/Loving"))));
	AddAnalysisRule(english, u"But she does",
	                Production({CheckChild("first", CheckConjunct(NoVariable)), CheckChild("next", onlyDoes)},
	                           ModifyVariable("next", CopySemanticClass("first"))));
	// The copied class is that of "first", which knows nothing of the denial in "don't", so
	// Negative is set besides.
	AddAnalysisRule(
		english, u"But he doesn't",
		Production({CheckChild("first", CheckConjunct(NoVariable)),
	                CheckChild("next", {CheckConjunctionHead("first"), CheckSemanticClass(u"don't/Doing")})},
	               ModifyVariable("next", {CopySemanticClass("first"), SetSemanteme(u"Negative")})));
	AddAnalysisRule(
		english, u"I don't",
		Production(CheckSemanticClass(u"don't/Doing"), {SetSemanticClass(u"do/Doing"), SetSemanteme(u"Negative")}));
	// "Never met anyone like her": nobody who is similar.
	const CCondition isLikened = {CheckSlot(u"Likeness"), CheckGrammeme(u"Personal")};
	// Similar is put between the two: "her" leaves the slot Likeness and becomes the Object of a
	// new Quality of "anyone".
	AddAnalysisRule(
		english, u"Anyone like her",
		Production({CheckChild("her", isLikened),
	                CheckChild("anyone", {CheckSlot(u"Object"), IsAny({u"Someone", u"Nobody"})})},
	               ModifyVariable("anyone", NewChild(SetSemanticClass(u"Similar"),
	                                                 {SetSlot(u"Quality"), AttachChild("her", SetSlot(u"Object"))}))));
	const CCondition isAble = {CheckSemanticClass(u"OtherCase"), HasRole(u"Content", CheckSemanticClass(u"Ability"))};
	// The equal degree is reset before Utmost is set, and the clause with "could" goes, since
	// Utmost says as much.
	AddAnalysisRule(english, u"As fast as he could", // as fast as possible
	                Production({CheckSemanteme(u"Equal"), CheckChild("case", isAble)},
	                           {Default({u"Degree"}), SetSemanteme(u"Utmost"), DeleteVariable("case")}));
	// The time is attached to the comparison before its clause is deleted, or it would go with the
	// clause. "It" is dropped, as it names nothing new.
	AddAnalysisRule(english, u"Than it was yesterday",
	                Production(repeats({CheckChild("it", isIt), CheckChild("time", CheckSlot(u"Time"))}),
	                           {AttachChild("time", SetSlot(u"Time")), DeleteVariable("clause")}));
	AddAnalysisRule(english, u"Older than he looks",
	                Production({CheckSemanticClass(u"Looking"), CheckNot(HasRole(u"Object")),
	                            IsBelow(CheckSemanticClass(u"OtherCase"))},
	                           SetSemanticClass(u"LookingSomehow")));
	// The Agent takes the place of the whole comparison and the slot it had: "older than she is"
	// is left as "older than she".
	AddAnalysisRule(english, u"Than I do",
	                Production(repeats(CheckChild("who", CheckSlot(u"Agent"))),
	                           ReplaceCurrentConstituent("who", SetSlotOfVariable(This))));
}

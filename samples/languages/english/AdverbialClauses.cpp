/*
 * Ties English adverbial clauses to their meanings in both directions. A table pairs each
 * conjunction with a semantic slot and with the verb forms it takes, and the punctuation depends
 * on whether the clause tells a consequence. The analysis rules then correct what the English form
 * says literally, such as a present tense that means the future, and the wording rules put the
 * English form back for a translation. Both sides share the check for events still to come, so a
 * change to its list of slots affects reading and writing alike.
 */
#include "languages/AdverbialClauses.h"

#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

std::vector<CAdverbialConjunction> English::GetAdverbialConjunctions()
{
	// The brackets keep the four conditions together as one alternative, so that "before" takes a
	// whole clause, "before he left", or a bare participle, "before leaving".
	const std::u16string doing = u"Dependent, Participle, Present, NoAuxiliary",
						 orDoing = u"Predicate | (" + doing + u")";
	// Several conjunctions may share a slot, as "when" and "whenever" do. InReturn is split by
	// direction: "for stealing" is only read, while a translation says "because" with a full
	// clause. The entry without a conjunction fits almost anywhere, hence its heavy -2560.
	return {{u"Condition", u"if"},
	        {u"ExceptOnCondition", u"unless"},
	        {u"Reason", u"because"},
	        {u"InReturn", u"because", u"Predicate, #Synthesis"},
	        {u"InReturn", u"for", doing + u", #Analysis", true},
	        {u"Concession", u"although"},
	        {u"Concession", u"though"},
	        {u"Simultaneity", u"while", orDoing},
	        {u"Simultaneity", u"", doing + u", #Analysis", false, -2560}, // "broke his arm playing football"
	        {u"OnEvent", u"when"},
	        {u"OnEvent", u"by the time"},
	        {u"OnEvent", u"whenever"},
	        {u"OnEvent", u"every time"},
	        {u"BeforeEvent", u"before", orDoing},
	        {u"AfterEvent", u"after", orDoing},
	        {u"SinceEvent", u"since"},
	        {u"UponEvent", u"as soon as"},
	        {u"UntilEvent", u"until"},
	        {u"UntilEvent", u"till"},
	        {u"InConsequence", u"so"},
	        {u"ForPurpose", u"so that"},
	        {u"Simultaneity", u"as long as"},
	        {u"EvenOnCondition", u"even if"},
	        {u"AsThough", u"as if"},
	        {u"AsThough", u"as though"},
	        {u"InManner", u"as"},
	        {u"InManner", u"the way"},
	        {u"ToSuchExtent", u"that"},
	        {u"WithoutDoing", u"without", doing, true},
	        {u"InsteadOfDoing", u"instead of", doing, true},
	        {u"ByDoing", u"by", doing, true}};
}

TPunctuation English::GetPunctuationAroundAdverbialClause(const CLanguage& english)
{
	// "It was late, so I went home".
	TPunctuation signs = {Between(english, u"Space", u"Space"), Between(english, u"Comma", u"Space"),
	                      OnlyRead(Between(english, u"Comma", u"Space", -128))};
	// The indexes follow the order of the list above, so a sign put in front would shift all three
	// conditions. The first two are opposites: a consequence gets the comma, other clauses a plain
	// space. The third also lets a comma be read before those others, with -128 against it.
	signs[0].ChildCondition = u"~TellingInConsequence";
	signs[1].ChildCondition = u"TellingInConsequence";
	signs[2].ChildCondition = u"~TellingInConsequence, ~Unsubordinated"; // "so tired he fell asleep"
	return signs;
}

// "When he comes", "if he comes": what another event waits for is still to come.
static CCondition isWaitedFor()
{
	// "Since" and "because" are left out: what they tell of has begun already or is simply so.
	std::vector<CCondition> alternatives;
	for (const std::u16string_view kind : {u"OnEvent", u"BeforeEvent", u"AfterEvent", u"UponEvent", u"UntilEvent",
	                                       u"Condition", u"EvenOnCondition", u"ExceptOnCondition", u"Simultaneity"})
		alternatives.push_back(CheckSlot(kind));
	return CheckOr(alternatives);
}

void English::AddMeaningOfAdverbialClauses(CLanguage& english)
{
	// "I will come if I can", but "if you are tired, go to bed" asks how it is now.
	const CCondition isSoNow = {CheckSlot(u"Condition"), IsAny({u"Quality", u"State"}), CheckNot(HasRole(u"Time"))};
	const CAction future = SetSemanteme(u"Future");
	AddAnalysisRule(
		english, u"Present for what is still to come",
		Provided({isWaitedFor(), CheckNot(IsAny({u"Wanting", u"Understanding"})), CheckSemanteme(u"Present")},
	             FirstOf({Production(IsBelow(CheckSemanteme(u"Future")), future),
	                      Production({CheckNot(isSoNow), IsBelow(CheckSemanteme(u"Command"))}, future)})));
	const CCondition isOtherPerson = {CheckSlot(u"Identity"),
	                                  CheckOr({CheckSemanticClass(u"Listener"), CheckGrammeme(u"Personal")})};
	AddAnalysisRule(
		english, u"If I were you", // «на твоём месте»
		Production({CheckSlot(u"Condition"), CheckSemanticClass(u"Existence"), CheckNot(CheckSemanteme(u"Negative")),
	                HasRole(u"Agent", CheckSemanticClass(u"Speaker")), CheckChild("other", isOtherPerson)},
	               ReplaceCurrentConstituentWithNew(
					   SetSemanticClass(u"place/Place"),
					   {SetSlot(u"Inside"), SetSemanteme(u"Singular"), AttachChild("other", SetSlot(u"Possessor"))})));
	// "Do you mind" is neither future nor command, so the first rule does not reach this clause.
	AddAnalysisRule(english, u"What somebody may mind", // «ты не против, если я открою окно?»
	                Production({CheckSlot(u"Condition"), CheckSemanteme(u"Present"),
	                            IsBelow(CheckSemanticClass(u"Minding")), CheckNot(CheckSemanteme(u"Supposed"))},
	                           SetSemanteme(u"Future")));
	// "He is in his room reading": he reads there. "There is a wind blowing": it blows.
	const CCondition isNamedAgain = {CheckSurfaceSlot(u"Subject"), CheckController("doer")},
					 isDeed = {CheckSlot(u"Simultaneity"), CheckGrammeme(u"Dependent"),
	                           CheckChild("again", isNamedAgain)};
	// Whatever is neither the doer nor the participle clause, such as "in his room".
	const CCondition isElse = CheckNot(CheckOr({CheckSlot(u"Simultaneity"), CheckSlot(u"Agent")}));
	// The participle clause takes the place of "is", together with its slot and tense. Its own
	// subject merely points back to the doer, so it is dropped and the real doer gets its slot.
	const auto doesSo = [&](const std::u16string_view tense, const CCondition& rest, const CAction& take) {
		return Production(
			{CheckSemanteme(tense), CheckChild("doer", CheckSlot(u"Agent")), CheckChild("deed", isDeed), rest},
			ReplaceCurrentConstituent("deed", {SetSlotOfVariable(This), SetSemanteme(tense), SetSemanteme(u"Ongoing"),
		                                       DeleteVariable("again"), AttachChild("doer", SetSlotOfVariable("again")),
		                                       take}));
	};
	std::vector<CRule> tenses;
	for (const std::u16string_view tense : {u"Present", u"Past"}) {
		// The variant with something else comes first, because the plain one would match too and
		// "in his room" would be lost.
		tenses.push_back(doesSo(tense, CheckChild("else", isElse), AttachChild("else")));
		tenses.push_back(doesSo(tense, {}, {}));
	}
	// With an Identity the sentence says who or what somebody is, so "is" has to stay.
	AddAnalysisRule(english, u"What somebody who is there does",
	                Provided({CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity"))}, FirstOf(tenses)));
	AddAnalysisRule(english, u"Since, not from then on", // "since it was late, we went home"
	                Production({CheckSlot(u"SinceEvent"), CheckGrammeme(u"#LeftChild"),
	                            IsBelow(CheckNot(CheckGrammeme(u"WithHave")))},
	                           SetSlot(u"Reason")));
	// "Unless it rains" becomes "if it does not rain".
	AddAnalysisRule(english, u"Unless",
	                Production(CheckSlot(u"ExceptOnCondition"), {SetSlot(u"Condition"), SetSemanteme(u"Negative")}));
	// "There is a man standing at the door": he stands there.
	const CCondition standsThere = {CheckSurfaceSlot(u"DoingSo"), CheckNot(CheckGrammeme(u"Passive")),
	                                CheckChild("again", CheckSurfaceSlot(u"Subject"))};
	// Here the participle hangs on the noun, not on the verb as in the rule above. It has no tense
	// of its own and so copies the one of "there is" or "there was".
	AddAnalysisRule(english, u"What somebody does who is somewhere",
	                Production({CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")),
	                            CheckGrammeme(u"WithThere"), CheckNot(CheckGrammeme(u"NoThere")),
	                            CheckChild("doer", {CheckSlot(u"Agent"), CheckChild("deed", standsThere)})},
	                           ReplaceCurrentConstituent(
								   "deed", {SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
	                                        DeleteVariable("again"), AttachChild("doer", SetSlot(u"Agent"))})));
	// The participle shows no tense, but the deed came before what it earned. A full clause with
	// "because" is not Dependent and keeps its own tense.
	AddAnalysisRule(english, u"What somebody has done to deserve it", // "was fined for stealing"
	                Production({CheckSlot(u"InReturn"), CheckGrammeme(u"Dependent")}, SetSemanteme(u"Past")));
}

void English::AddWordingOfAdverbialClauses(CLanguage& english)
{
	// Turns the first analysis rule round: "when he comes", not "when he will come".
	AddWordingRule(english, u"Present for what is still to come",
	               Production({isWaitedFor(), CheckSemanteme(u"Future")}, SetSemanteme(u"Present")));
	// These are the same four grammemes that the table of conjunctions asks of a participle, so
	// the two must change together.
	AddWordingRule(english, u"What somebody does besides",
	               Production(IsDeedBesides(), {SetGrammeme(u"Dependent"), SetGrammeme(u"Participle"),
	                                            SetGrammeme(u"Present"), SetGrammeme(u"NoAuxiliary")}));
	AddWordingRule(english, u"What somebody else may do then",
	               Production({CheckSlot(u"ForPurpose"), HasOwnAgent()}, SetSemanteme(u"Present")));
}

/*
 * Describes how «бы», «давай», «давайте» and «пусть» join a verb, then turns such clauses into
 * meaning and meaning back into such clauses. AddSupposition and AddProposal each register a
 * surface slot, a category and a paradigm level, and return the level to their caller. The
 * analysis rules test the grammemes declared there and leave semantemes such as Supposed or
 * Command; the wording rules go the other way. These halves are tied just by names spelled as
 * strings, so a renamed grammeme or semanteme must change wherever it is spelled.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Я бы пришёл», «если бы он пришёл»: what is only supposed, in the past.
CParadigmLevel Russian::AddSupposition(CLanguage& russian)
{
	russian.SurfaceSlots.Add({.Name = u"SuppositionMarker"});
	russian.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Supposition", {u"Factual", u"Hypothetical"});
	// Factual asks for no marker and no condition, so a plain clause can take it. Hypothetical
	// needs «бы» and one of three shapes: a finite past («пришёл бы»), a past auxiliary («надо
	// было бы») or a short word without auxiliary. The last is for reading; the wording rule below
	// builds the first two.
	return russian.SyntParadigms.AddLevel(
		u"Supposition", {{u"Factual"},
	                     {.Grammeme = u"Hypothetical",
	                      .Slots = {{u"SuppositionMarker", {}, &russian.LexicalClass(u"бы/Auxiliary")}},
	                      .Condition = u"Predicate, (Finite, Past) | (WithBe, PastAuxiliary) | "
	                                   u"(Befalling | Judging, Short, NoAuxiliary, #Analysis)"}}); // «надо бы»
}

// «Давай посмотрим», «давайте читать»: who speaks will do it, too.
CParadigmLevel Russian::AddProposal(CLanguage& russian)
{
	// The marker of a proposal stands to the left of its verb, while «бы» above may also follow:
	// «пришёл бы».
	russian.SurfaceSlots.Add({.Name = u"ProposalMarker", .CanBeRight = false});
	russian.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Proposal",
	                    {u"NoProposal", u"WithProposal", u"WithPermission"});
	std::vector<CForm> forms = {{u"NoProposal"}};
	// Both words give the same grammeme and differ just in the filler of the slot, so later rules
	// need not ask which was said. «Давай читать» fits by the imperfective infinitive, «давай
	// посмотрим» by the future of the first person plural.
	for (const std::u16string_view word : {u"давай/Auxiliary", u"давайте/Auxiliary"})
		forms.push_back(
			{.Grammeme = u"WithProposal",
		     .Slots = {{u"ProposalMarker", {}, &russian.LexicalClass(word)}},
		     .Condition = u"Command, (Imperfective, Infinitive) | (Indicative, Future, FirstPerson, Plural)"});
	// «Пусть он придёт».
	forms.push_back({.Grammeme = u"WithPermission",
	                 .Slots = {{u"ProposalMarker", {}, &russian.LexicalClass(u"пусть/Auxiliary")}},
	                 .Condition = u"Predicate, Indicative, ~Past, ThirdPerson, #Analysis"});
	return russian.SyntParadigms.AddLevel(u"Proposal", forms);
}

// «Пусть он придёт»: others are to let him.
static void addPermission(CLanguage& russian)
{
	const CAction nameAgain = NameAgain();
	// A new Allowing takes over the slot of the old clause, which moves below it as Content. For
	// «пусть он придёт» the listener becomes the Agent, «он» the Object, and «придёт» loses its
	// own tense. Asking for WithPermission and refusing NoProposal leaves out a clause that still
	// admits both.
	AddAnalysisRule(russian, u"Who shall do so",
	                Production({CheckGrammeme(u"WithPermission"), CheckNot(CheckGrammeme(u"NoProposal")),
	                            CheckChild("who", CheckSlot(u"Agent"))},
	                           ReplaceCurrentConstituentWithNew(
								   SetSemanticClass(u"Allowing"),
								   {SetSlotOfVariable(This), SetSemanteme(u"Command"),
	                                NewChild(SetSemanticClass(u"ты/Listener"), SetSlot(u"Agent")),
	                                AttachChild("who", SetSlot(u"Object")),
	                                AttachChild(This, {SetSlot(u"Content"), Default({u"Tense"}), nameAgain})})));
}

// «Если бы ты позвонил, мы бы встретились», «я бы пришёл, но заболел»: it is too late now. But «если бы у меня были
// деньги, я бы купил дом».
static void addMissedChances(CLanguage& russian)
{
	// «Вчера», or a time whose quality is Last, as in «на прошлой неделе».
	const CCondition isThen = HasRole(
		u"Time", CheckOr({IsAny({u"Yesterday", u"EarlierOn"}), HasRole(u"Quality", CheckSemanticClass(u"Last"))}));
	const CCondition isEvent = CheckGrammeme(u"Perfective");
	const CCondition wasKnown = {CheckSemanticClass(u"Knowing"), CheckNot(HasRole(u"Object"))};
	// The rule «What is supposed» has already set Present, so the tense is cleared before Past is
	// put in.
	const CAction past = {Default({u"Tense"}), SetSemanteme(u"Past")};
	// The first condition is for the main clause, the second for its child in the Condition slot.
	// When both hold, both clauses become past together.
	const auto missed = [&](const CCondition& event, const CCondition& condition) {
		return Production({event, CheckChild("condition", {CheckSlot(u"Condition"), condition})},
		                  {past, ModifyVariable("condition", past)});
	};
	// A time in the past on either side is enough. Without one, both sides must be completed
	// events, or the condition must be a knowing without object: «если бы я знал, я бы пришёл».
	// The last case needs no condition but a past conjunct, as «но заболел». In «если бы у меня
	// были деньги, я бы купил дом» the verb «были» is neither perfective nor a knowing, so the
	// present stays.
	AddAnalysisRule(
		russian, u"What would have been",
		Provided(
			CheckSemanteme(u"Supposed"),
			FirstOf({missed(isThen, CheckSemanteme(u"Supposed")), missed({}, {CheckSemanteme(u"Supposed"), isThen}),
	                 missed({isEvent, CheckNot(CheckGrammeme(u"Question"))},
	                        {CheckSemanteme(u"Supposed"), CheckOr({isEvent, wasKnown})}),
	                 Production({isEvent, CheckConjunct(NoVariable, CheckSemanteme(u"Past"))}, past)})));
	// «Не надо было ему говорить», «тебе надо было позвонить».
	const CCondition isReproach =
		CheckOr({{CheckSemanticClass(u"надо/Needing"), CheckSemanteme(u"Negative")},
	             {CheckNot(CheckSemanteme(u"Negative")), CheckNot(CheckSemanteme(u"Question")),
	              HasRole(u"Agent", CheckSemanticClass(u"Listener"))}});
	// «Мне надо было позвонить» stays a need: it is not negative, and its agent is not the
	// listener. A question to the listener stays one, too.
	AddAnalysisRule(
		russian, u"What should have been done",
		Production({CheckSemanticClass(u"Needing"), CheckSemanteme(u"Past"), HasRole(u"Content"), isReproach},
	               SetSemanticClass(u"Advisability")));
}

void Russian::AddMeaningOfSupposition(CLanguage& russian)
{
	addPermission(russian);
	// The past form after «бы» tells of no past, so the tense is reset to Present. Supposed, set
	// here, is what the next rule and addMissedChances look for; they have to come later.
	AddAnalysisRule(russian, u"What is supposed",
	                Production({CheckGrammeme(u"Hypothetical"), CheckNot(CheckGrammeme(u"Factual"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Present"), SetSemanteme(u"Supposed")}));
	// Advisability already says what «бы» adds here, so Reality returns to its default. The three
	// grammemes match the short shape in AddSupposition; «надо было бы» has an auxiliary and is
	// left alone.
	AddAnalysisRule(russian, u"What would be needed", // «надо бы пойти»
	                Production({CheckSemanticClass(u"Needing"), CheckSemanteme(u"Supposed"),
	                            CheckGrammeme(u"Befalling"), CheckGrammeme(u"NoAuxiliary"), CheckGrammeme(u"Short")},
	                           {SetSemanticClass(u"Advisability"), Default({u"Reality"})}));
	// The infinitive in «давай читать» shows no number, so the agent is made plural here.
	AddAnalysisRule(russian, u"What is proposed", // «посмотрим» tells of no time
	                Production({CheckGrammeme(u"WithProposal"), CheckNot(CheckGrammeme(u"NoProposal")),
	                            CheckChild("we", CheckSlot(u"Agent"))},
	                           {Default({u"Tense"}), ModifyVariable("we", SetSemanteme(u"Plural"))}));
	// «Пойдём домой!»
	const CCondition areUnderstood = {CheckSemanticClass(u"Speaker"), CheckGrammeme(u"#DefaultFiller")};
	const CCondition isSaidFirst = {CheckOr({CheckSlot(u"Time"), CheckSlot(u"Comment"), // «завтра поедем на дачу»
	                                         CheckSemanticClass(u"DoneWell")}), // «лучше поедем на такси»
	                                CheckGrammeme(u"#LeftChild")};
	// The agent must be a speaker who is understood and not said: «мы пойдём домой» remains a
	// statement. A time blocks the rule just when it stands to the left, so «поедем завтра на
	// дачу» may still be a call to go.
	AddAnalysisRule(russian, u"Who shall go",
	                Production({CheckSemanticClass(u"Going"), ShowsOnly(u"Plural"), CheckSemanteme(u"Future"),
	                            CheckNot(IsBelow(CheckSemanticClass(u"Question"))), HasRole(u"Agent", areUnderstood),
	                            CheckNot(CheckChild(NoVariable, isSaidFirst))},
	                           {Default({u"Tense"}), SetSemanteme(u"Command")}));
	// A Russian past form shows no person, so the unsaid agent has to be turned into «мы»
	// explicitly.
	const CAction we = {SetSemanticClass(u"мы/Speaker"), Default({u"Number"}), SetSemanteme(u"Plural")};
	AddAnalysisRule(russian, u"Who shall go at once", // «пошли гулять!», but «вчера пошли гулять»
	                Production({IsAny({u"пойти/Going", u"поехать/Going", u"GoingForWalk"}), CheckSemanteme(u"Past"),
	                            CheckGrammeme(u"Perfective"), ShowsOnly(u"Plural"),
	                            CheckNot(IsBelow(CheckOr({CheckSemanticClass(u"Question"), CheckGrammeme(u"Verb")}))),
	                            CheckNot(HasRole(u"Time")), CheckNot(CheckConjunctionHead(NoVariable)),
	                            CheckChild("who", {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")})},
	                           {Default({u"Tense"}), SetSemanteme(u"Command"), ModifyVariable("who", we)}));
	// Added last, because it reads Supposed and replaces the Present that goes with it.
	addMissedChances(russian);
}

void Russian::AddWordingOfSupposition(CLanguage& russian)
{
	// The order of the cases matters. Active verbs get a finite past («пришёл бы»), other supposed
	// predicates a past auxiliary («надо было бы»). The empty condition at the end catches what is
	// not supposed; placed higher, it would take the others' turn.
	AddWordingRule(
		russian, u"What is supposed",
		Provided(CheckGrammeme(u"Hypothetical"),
	             FirstOf({Production({CheckSemanteme(u"Supposed"), CheckGrammeme(u"Verb"), CheckGrammeme(u"Active")},
	                                 {SetGrammeme(u"Hypothetical"), SetGrammeme(u"NoAuxiliary"), SetGrammeme(u"Finite"),
	                                  SetGrammeme(u"Past")}),
	                      Production(CheckSemanteme(u"Supposed"), {SetGrammeme(u"Hypothetical"), SetGrammeme(u"WithBe"),
	                                                               SetGrammeme(u"PastAuxiliary")}),
	                      Production({}, SetGrammeme(u"Factual"))})));
	const CCondition isProposed = IsProposed();
	const CAction propose = SetGrammeme(u"WithProposal");
	// The denied imperfective comes first, as in «давай не будем читать»; then the perfective,
	// which needs the future («давай посмотрим»), since AddProposal admits an infinitive just for
	// imperfectives. What is left gets the bare infinitive: «давай читать». Without a proposal,
	// the empty condition picks NoProposal.
	AddWordingRule(
		russian, u"What is proposed",
		Provided(
			CheckGrammeme(u"WithProposal"),
			FirstOf({Production({isProposed, CheckSemanteme(u"Negative"), CheckGrammeme(u"Imperfective")},
	                            {propose, SetGrammeme(u"Infinitive"), SetGrammeme(u"WithWill")}),
	                 Production({isProposed, CheckGrammeme(u"Perfective")},
	                            {propose, SetGrammeme(u"Finite"), SetGrammeme(u"Indicative"), SetGrammeme(u"Future")}),
	                 Production(isProposed, {propose, SetGrammeme(u"Infinitive"), SetGrammeme(u"NoAuxiliary")}),
	                 Production({}, SetGrammeme(u"NoProposal"))})));
}

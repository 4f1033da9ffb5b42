/*
 * Builds the rules of word order for Russian clauses, one set for verbs and one for adjectives.
 * Both start from russianOrder, which joins its order strings out of the pieces in CDependents;
 * the verb set then passes through withInversions, while the adjective set appends orders of its
 * own. A rule holds a name, an order of slots, the conditions it is for and sometimes a weight.
 * #Synthesis among the conditions marks orders for producing a translation, #Analysis those for
 * reading.
 */
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

namespace {

// What stands beside a verb or an adjective.
struct CDependents {
	// Gets "[Asking]!" or "[Relating]!" put right behind it, so several slots need parentheses
	// around them. Its text also tells the two callers apart: exactly "Subject" means adjectives,
	// anything else means verbs.
	std::u16string First;           // what may ask or relate
	std::u16string SubjectBehind;   // with what it costs there
	// Starts with a comma, since it is put straight behind another slot; an empty string then
	// leaves the list as it was.
	std::u16string Others = {};     // in any order
	// Has no comma at either end. It closes the order, and the comma before it is already there,
	// so an empty value would leave that comma dangling.
	std::u16string AtEnd;           // behind all
	std::u16string InPlainOrder;    // all of them, in a translation
	// This piece, BeforeVerb and NextToVerb each end in a comma and a space, because other text
	// follows them; left empty, they vanish without a trace.
	std::u16string Opening = {};    // before all
	std::u16string BeforeVerb = {}; // «часто читает»
	std::u16string NextToVerb = {}; // in a translation
};

// Any order is right, though the subject rather comes first; a translation has the plainest one. What asks or relates
// opens its clause.
TOrderRules russianOrder(const CDependents& dependents)
{
	// «Не читает», «не будет читать».
	const std::u16string auxiliary = u"Auxiliary, (ClauseNegation + Auxiliary)";
	// «Мальчик здесь спит», but «мальчик в саду» is mostly one phrase.
	// «Что бы ты сделал?», but «когда это было бы возможно?»
	const bool isOfVerbs = dependents.First != u"Subject";
	// For verbs the marker «бы» stands right behind the word that asks when a sentence is
	// produced, and anywhere among the free slots when one is read. For adjectives it is among the
	// free slots both ways, so the first string is empty.
	const std::u16string marker = isOfVerbs ? u"SuppositionMarker if[#Synthesis], " : u"",
						 markerAmongOthers = isOfVerbs ? u"SuppositionMarker if[#Analysis], " : u"SuppositionMarker, ";
	// The braces hold what may come in any order before the core; the degree words and the
	// negation behind them keep a fixed order next to it. The string called behind does the same
	// for the other side, and the subject is in both, so it may stand on either side. Negative
	// numbers are costs, not bans.
	const std::u16string before = u"{" + markerAmongOthers + u"ProposalMarker, Subject, Experiencer, " + auxiliary +
	                              dependents.Others +
	                              u", FrontedObject, Comment, Circumstances[Adverb], Circumstances[~Adverb] "
	                              u"-1024}[Plain], Extent if[Adjective, Negated], Negation, "
	                              u"Difference, Extent, DegreeWord, DegreeEnd";
	// «Мне надо позвонить», «надо мне позвонить», but «надо позвонить маме».
	const std::u16string behind = dependents.NextToVerb + u"Experiencer[Plain], {" + markerAmongOthers +
	                              dependents.SubjectBehind + u", Experiencer -3072, (" + auxiliary + u") -256" +
	                              dependents.Others + u", Comment, Circumstances}[Plain], " + dependents.AtEnd;
	const std::u16string opening = u"Conjunction, Comment, " + dependents.First;
	// Statement, Question and Relative share the same middle and differ in what opens them. Doubt
	// has no free slots before its core, because the question particle has to follow the core at
	// once: «знает ли он». The plain statement is spelled out slot by slot, as a translation needs
	// one order rather than a choice.
	TOrderRules order = {
		{u"Statement", u"Conjunction, Subordinator, " + dependents.Opening + before + u", core, " + behind,
	     u"Statement, #Analysis"},
		{u"Plain statement",
	     u"Conjunction, Subordinator, Comment[~BeforeVerb], ProposalMarker, SuppositionMarker if[TellingCondition], " +
	         dependents.Opening +
	         u"Subject[Plain], Absentee[Plain], SuppositionMarker if[~TellingCondition, ~WithBe], " +
	         dependents.BeforeVerb +
	         u"ClauseNegation, Auxiliary, SuppositionMarker if[~TellingCondition, WithBe], Negation, Difference, "
	         u"Extent, DegreeWord, DegreeEnd, core, " +
	         dependents.InPlainOrder,
	     u"Statement, ~OfSomethingNew, #Synthesis"},
		{u"Question", opening + u"[Asking]!, " + marker + before + u", core, " + behind, u"Question"},
		{u"Doubt",
	     u"Conjunction, Comment, Negation, Difference, Extent, DegreeWord, DegreeEnd, core, QuestionParticle!, " +
	         marker + behind,
	     u"Question"},
		{u"Relative", opening + u"[Relating]!, " + marker + before + u", core, " + behind, u"RelativeClause"}};
	if (isOfVerbs) { // «ты где живёшь?»
		// For reading only, and at -256 it yields to the usual question when both fit. Adjectives
		// get an order of the same name in GetOrderOfAdjectives, with other slots, so they are
		// left out here.
		order.push_back({u"Question behind its subject",
		                 u"Conjunction, Comment, Subject[Plain]!, Fronted[Asking]!, " + before + u", core, " + behind,
		                 u"Question, #Analysis", -256});
	}
	return order;
}

// Where a translation has the subject behind its verb.
TOrderRules withInversions(TOrderRules order)
{
	// «Собака спит», — сказала девочка.
	order.push_back({u"Behind speech",
	                 u"Conjunction, Speech!, core, Subject[Plain]!, {Object, IndirectObject, Circumstances}[Plain]",
	                 u"Statement, #Synthesis"});
	// «У девочки есть собака», «у девочки не было собаки».
	order.push_back({u"Behind the holder",
	                 u"Conjunction, Subordinator, Comment[~BeforeVerb], SuppositionMarker if[TellingCondition], "
	                 u"AdverbialClauses -256, Holder[Plain]!, "
	                 u"EarlyWords[Plain], Comment[BeforeVerb], Absentee[Negative, NoQualityBehind], Negation, "
	                 u"core, SuppositionMarker if[~TellingCondition], (Subject[Plain] | Absentee[Plain, ~Negative | "
	                 u"WithQualityBehind]), "
	                 u"LateWords[Plain], Standard, Remark, AdverbialClauses",
	                 u"Statement, #Synthesis"});
	// «Мне нравится эта книга», «мне не нужно было читать».
	order.push_back(
		{u"Behind who feels it",
	     u"Conjunction, Subordinator, Comment[~BeforeVerb], SuppositionMarker if[TellingCondition], "
	     u"AdverbialClauses -256, Experiencer[Plain]!, "
	     u"EarlyWords[Plain], Comment[BeforeVerb], SuppositionMarker if[~TellingCondition], "
	     u"ClauseNegation, Negation, Manner[Adverb, ~BeforeVerb], "
	     u"core, Auxiliary, "
	     u"Subject[Plain], Infinitive, Deed, LateWords[Plain], Standard, ContentClause, Remark, AdverbialClauses",
	     u"Statement, #Synthesis"});
	// «Мне было холодно».
	order.push_back({u"Behind who feels so",
	                 u"Conjunction, Subordinator, Comment[~BeforeVerb], AdverbialClauses -256, Experiencer[Plain]!, "
	                 u"EarlyWords[Plain], Comment[BeforeVerb], ClauseNegation, Auxiliary!, Negation, "
	                 u"Manner[Adverb, ~BeforeVerb], core, "
	                 u"LateWords[Plain], ContentClause, Remark, AdverbialClauses",
	                 u"Statement, Befalling, #Synthesis", 256});
	// «В холодильнике нечего есть».
	order.push_back(
		{u"Where nothing is to be done",
	     u"Conjunction, Subordinator, Comment, " + AnyOf(GetPlaces()) +
	         u"[Plain]!, ClauseNegation, Negation, core, Auxiliary, Deed!, Circumstances[Plain], AdverbialClauses",
	     u"Statement, Befalling, LikeAdjective, #Synthesis", 512});
	// «Девочка должна была прочитать книгу».
	order.push_back({u"Behind a verb like an adjective",
	                 u"Conjunction, Subordinator, Comment[~BeforeVerb], Subject[Plain], "
	                 u"EarlyWords[Plain], Comment[BeforeVerb], "
	                 u"SuppositionMarker, ClauseNegation, Negation, core, "
	                 u"Auxiliary!, Infinitive, LateWords[Plain], Remark, AdverbialClauses",
	                 u"Statement, LikeAdjective, #Synthesis", 256});
	// «На столе лежит книга».
	order.push_back(
		{u"Behind the place",
	     u"Conjunction, Subordinator, Comment[~BeforeVerb], AdverbialClauses -256, " + AnyOf(GetPlaces()) +
	         u"[Plain]!, ClauseNegation, Auxiliary, "
	         u"Negation, core, (Subject | Absentee)[Plain]!, Circumstances[Plain], Remark, AdverbialClauses",
	     u"Statement, OfSomethingNew, #Synthesis", 2048});
	// Weighs 2304 against the 2048 of "Behind the place", so it wins where both fit: «никого» then
	// comes before the denied verb and not behind it. The conditions need Missing, which the rule
	// "What isn't there" in Wording.cpp sets.
	order.push_back({u"Nobody there", // «на улице никого не было»
	                 u"Conjunction, Subordinator, Comment[~BeforeVerb], AdverbialClauses -256, " + AnyOf(GetPlaces()) +
	                     u"[Plain]!, EarlyWords[Plain], Absentee[Negative, NoQualityBehind]!, ClauseNegation, "
	                     u"Auxiliary, Negation, core, Circumstances[Plain], Remark, AdverbialClauses",
	                 u"Statement, Missing, #Synthesis", 2304});
	// «Идёт дождь», «завтра пойдёт снег», «есть вопросы?», «нет времени».
	order.push_back(
		{u"Behind the verb",
	     u"Conjunction, Subordinator, Comment, Circumstances[Adverb, Plain], SuppositionMarker, ClauseNegation, "
	     u"Auxiliary, Negation, core, "
	     u"(Subject | Absentee)[Plain]!, Prevented, Circumstances[~Adverb, Plain], Remark, AdverbialClauses",
	     u"Statement, OfSomethingNew, #Synthesis"});
	// Nothing but a conjunction may come before the core, so «вот» opens its sentence. The order
	// has no slot for a negation or an auxiliary either.
	order.push_back({u"Behind «вот»",
	                 u"Conjunction, core, Subject[Plain]!, Circumstances[Plain], Remark, AdverbialClauses",
	                 u"Statement, Presenting, #Synthesis", 256});
	// «Девочку попросили прийти».
	order.push_back({u"Behind whom it is done to",
	                 u"Conjunction, Subordinator, Comment, Object[Plain]!, EarlyWords[Plain], Negation, core, "
	                 u"Infinitive, Matter[Plain], Predicative[Plain], "
	                 u"LateWords[Plain], Remark, AdverbialClauses",
	                 u"Statement, Predicate, Plural, #Uncoordinated, #Synthesis", 256});
	// «Мне предложили чай», «нам велели ждать».
	order.push_back({u"Behind whom it is done for",
	                 u"Conjunction, Subordinator, Comment, (IndirectObject | Complement)[Plain]!, EarlyWords[Plain], "
	                 u"Negation, core, "
	                 u"Object[Plain], Infinitive, LateWords[Plain], ContentClause, Remark, AdverbialClauses",
	                 u"Statement, Predicate, Plural, #Uncoordinated, #Synthesis", 320});
	// There is no slot for a subject, as nobody is said to do the naming. The one who bears the
	// name is the object, and it has to be a pronoun to come before the verb.
	order.push_back({u"Somebody's name", // «как тебя зовут?»
	                 u"Conjunction, Comment, Fronted[Asking]!, Object[Personal]!, core, Circumstances[Plain]",
	                 u"Question, Naming, #Synthesis", 256});
	// «Какую книгу читает девочка?», «книга, которую читает девочка», but «где девочка читает книгу?», «где ты спишь?»
	const std::u16string rest =
		u"!, ClauseNegation, Auxiliary, Negation, core, (Subject[~Personal, ~Demonstrative] | Holder)[Plain]!, "
		u"Circumstances[Plain]";
	// The shared end of the conditions below. It has no comma in front, so each user puts one
	// before it.
	const std::u16string alone = u"#Synthesis, #Uncoordinated";
	// The string rest begins with the exclamation mark that belongs to the bracket before it, so
	// nothing may come between them. It leaves no place for an object behind the core, which is
	// why «где девочка читает книгу?» can't take this order, while its filter on the subject keeps
	// «ты» in front in «где ты спишь?».
	order.push_back({u"Behind what is asked", u"Conjunction, Comment, (Subject | Fronted)[Asking]" + rest,
	                 u"Question, " + alone, 256});
	// Reverses the filter of the order above: here the subject behind the core has to be a pronoun
	// or a demonstrative, as in «где он?». That holds for the present of being, where the verb is
	// left out, hence the condition against #NotElliptic.
	order.push_back({u"Where it is",
	                 u"Conjunction, Comment, Fronted[Asking]!, core, Subject[Personal | Demonstrative]!, "
	                 u"Circumstances[Plain]",
	                 u"Question, Existential | Copular, Present, ~#NotElliptic, " + alone, 512});
	// Needs a circumstance behind the core as well as the asking subject in front; without
	// «сейчас» this order does not fit.
	order.push_back({u"How late it is", // «знаешь, сколько времени сейчас?»
	                 u"Conjunction, Comment, Subject[AsksNumber]!, core, Circumstances[Plain]!",
	                 u"Question, Existential, Present, ~#NotElliptic, " + alone, 512});
	// Has the same tail as "Behind what is asked", so a pronoun stays before the verb here too:
	// «книга, которую ты читаешь».
	order.push_back({u"Behind what relates", u"Conjunction, (Subject | Fronted)[Relating]" + rest,
	                 u"RelativeClause, " + alone, 256});
	return order;
}

} // namespace

// Verbs let any fronted constituent ask or relate, so First names more than the subject. Passing
// through withInversions keeps the basic orders in front and adds the inverted ones behind them.
TOrderRules Russian::GetOrderOfVerbs()
{
	// The plain order sorts by the kind of word as well as by slot: a pronoun as object precedes
	// the indirect object and a noun follows it, «даёт её мальчику» but «даёт мальчику книгу».
	// Negative objects are barred from that list because BeforeVerb has them already: «никого не
	// видит».
	return withInversions(russianOrder(
		{.First = u"(Subject | Fronted)",
	     .SubjectBehind = u"Subject -256",
	     .Others =
	         u", Companion if[#Analysis], Object, IdiomaticObject, IndirectObject, Complement, Matter, Predicative, "
	         u"Impression, "
	         u"Performer, "
	         u"Infinitive, Deed, Speech, Holder, Absentee, InPerson, Obliged, Beneficiary, Age",
	     .AtEnd = u"Standard, ContentClause, Permitted, Errand, Remark, AdverbialClauses",
	     .InPlainOrder =
	         u"Object[Personal], (IndirectObject[Personal] | Complement[Personal, NoPreposition]), Companion, "
	         u"IndirectObject[~Negative], (Object[~Personal, ~Negative] | IdiomaticObject), (Predicative | "
	         u"Impression), Complement[~Negative], Matter, Performer, InPerson, Aim[Plain, ~BeforeVerb], Infinitive, "
	         u"Deed, "
	         u"LateWords, EarlyWords "
	         u"if[~Predicate | Passive], Standard, Speech, "
	         u"ContentClause, "
	         u"Remark, AdverbialClauses, Comment[InCommas] -64",
	     .Opening = u"AdverbialClauses -256, Copula, ",
	     .BeforeVerb = u"EarlyWords[Plain] if[Predicate, Active], Comment[BeforeVerb], Manner[Adverb, Plain], "
	                   u"(IndirectObject | Complement)[Negative], Object[Negative], ",
	     .NextToVerb = u"Companion if[#Synthesis], "}));
}

// Takes the basic orders with "Subject" as the only thing that may ask, and then appends orders
// for questions of cause and time, for exclamations and for clauses without a subject.
// withInversions is not used, since its orders are built around a verb as core.
TOrderRules Russian::GetOrderOfAdjectives()
{
	// A subject behind the adjective costs 3072, where behind a verb it costs 256, and with a
	// comparative it may not stand there at all.
	TOrderRules order = russianOrder(
		{.First = u"Subject",
	     .SubjectBehind = u"Subject if[~Comparative] -3072", // «старая книга» is a heading rather than a statement,
	                                                         // and «уже вечер» tells of nothing narrower
	     .Others = u", Complement, Infinitive, Deed",
	     .AtEnd = u"(Standard | Model), Difference, ContentClause, AdverbialClauses",
	     .InPlainOrder =
	         u"(Standard | Model), Complement, Infinitive, Deed, LateWords, EarlyWords if[~Predicate], ContentClause, "
	         u"AdverbialClauses, Comment[InCommas] -64",
	     .Opening = u"AdverbialClauses -256, Copula, (ClauseNegation + Copula), ",
	     .BeforeVerb = u"EarlyWords[Plain] if[Predicate], Comment[BeforeVerb], Manner[Adverb, Plain], "});
	// «Почему он такой грустный?», «когда ты будешь готов?»
	order.push_back({u"Question about a circumstance",
	                 u"Conjunction, Comment, (Cause | Time)[Interrogative]!, {Subject, Experiencer, Auxiliary, "
	                 u"SuppositionMarker, "
	                 u"Complement, Comment, Circumstances}[Plain], ClauseNegation, Negation, Extent, DegreeWord, core, "
	                 u"{Subject, Experiencer, Complement, Infinitive, Deed, Circumstances}[Plain], Standard, "
	                 u"ContentClause, AdverbialClauses",
	                 u"Question, #Uncoordinated"});
	// In the general order the degree word stands next to the core, behind the free slots. Here
	// «за тебя» comes between «очень» and «рад», so both parts are required and have places of
	// their own.
	order.push_back({u"So glad for somebody", // «я очень за тебя рад»
	                 u"Conjunction, Subordinator, Comment, Subject[Plain]!, Auxiliary, (DegreeWord | Extent)!, "
	                 u"(Complement | Purpose)[Plain]!, core, {Infinitive, Deed, Circumstances}[Plain], ContentClause, "
	                 u"AdverbialClauses",
	                 u"Statement, #Uncoordinated, #Analysis"});
	// The counterpart of "Question about a circumstance", which has the subject behind the
	// question word. At -256 it ranks below that one and is for reading only.
	order.push_back({u"Question behind its subject", // «ты почему такой грустный?»
	                 u"Conjunction, Comment, Subject[Plain]!, (Cause | Time)[Interrogative]!, {Experiencer, Auxiliary, "
	                 u"Complement, Comment, Circumstances}[Plain], ClauseNegation, Negation, Extent, DegreeWord, core, "
	                 u"{Complement, Infinitive, Deed, Circumstances}[Plain]",
	                 u"Question, #Uncoordinated, #Analysis", -256});
	// «Как здесь красиво!», «какой он высокий!»
	order.push_back({u"So big it is",
	                 u"Conjunction, Comment, Extent[OfSuchExtent]!, {Subject, Experiencer, Complement, "
	                 u"Circumstances}[Plain], Auxiliary, core, {Infinitive, Deed, Circumstances}[Plain], ContentClause",
	                 u"Statement, #Uncoordinated, #Analysis", 256});
	// Serves statements too, so «я знаю, насколько большая твоя квартира» has the same order. The
	// adjective follows its extent at once, and the subject has to come behind both.
	order.push_back({u"How big it is", // «насколько большая твоя квартира?»
	                 u"Conjunction, Comment, Extent[Interrogative]!, core, Subject[Plain]!, Complement, "
	                 u"Circumstances[Plain]",
	                 u"Statement | Question, #Uncoordinated, #Synthesis", 1024});
	// «Мне трудно читать», «в саду было темно».
	order.push_back({u"Said of nobody",
	                 u"Conjunction, Subordinator, Comment, (Experiencer | " + AnyOf(GetPlaces()) +
	                     u" | Time)[Plain]!, "
	                     u"ClauseNegation, Auxiliary, SuppositionMarker, Negation, Manner[Adverb, Plain], Extent, "
	                     u"DegreeWord, core, "
	                     u"{Deed, Infinitive, Circumstances}[Plain], Standard, ContentClause, AdverbialClauses",
	                 u"Statement, Judging | Demanding | Ambient, Short | Comparative, #Synthesis", 1024});
	return order;
}

#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

namespace {

// What stands beside a verb or an adjective.
struct CDependents {
	std::u16string First;           // what may ask or relate
	std::u16string SubjectBehind;   // with what it costs there
	std::u16string Others = {};     // in any order
	std::u16string AtEnd;           // behind all
	std::u16string InPlainOrder;    // all of them, in a translation
	std::u16string Opening = {};    // before all
	std::u16string BeforeVerb = {}; // «часто читает»
};

// Any order is right, though the subject rather comes first; a translation has the plainest one. What asks or relates
// opens its clause.
TOrderRules russianOrder(const CDependents& dependents)
{
	// «Не читает», «не будет читать».
	const std::u16string auxiliary = u"Auxiliary, (ClauseNegation + Auxiliary)";
	// «Мальчик здесь спит», but «мальчик в саду» is mostly one phrase.
	const std::u16string before =
		u"{SuppositionMarker, ProposalMarker, Subject, " + auxiliary + dependents.Others +
		u", Circumstances[Adverb], Circumstances[~Adverb] -1024}[Plain], Negation, DegreeWord";
	const std::u16string behind = u"{SuppositionMarker, " + dependents.SubjectBehind + u", (" + auxiliary + u") -256" +
	                              dependents.Others + u", Circumstances}[Plain], " + dependents.AtEnd;
	const std::u16string opening = u"Conjunction, " + dependents.First;
	return {{u"Statement", u"Conjunction, Subordinator, " + dependents.Opening + before + u", core, " + behind,
	         u"Statement, #Analysis"},
	        {u"Plain statement",
	         u"Conjunction, Subordinator, ProposalMarker, SuppositionMarker if[TellingCondition], " +
	             dependents.Opening + u"Subject[Plain], SuppositionMarker if[~TellingCondition], " +
	             dependents.BeforeVerb + u"ClauseNegation, Auxiliary, Negation, DegreeWord, core, " +
	             dependents.InPlainOrder,
	         u"Statement, ~OfSomethingNew, #Synthesis"},
	        {u"Question", opening + u"[Asking]!, " + before + u", core, " + behind, u"Question"},
	        {u"Doubt", u"Conjunction, Negation, DegreeWord, core, QuestionParticle!, " + behind, u"Question"},
	        {u"Relative", opening + u"[Relating]!, " + before + u", core, " + behind, u"RelativeClause"}};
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
	                 u"Conjunction, Subordinator, Holder[Plain]!, Negation, core, (Subject | Absentee)[Plain], "
	                 u"Circumstances[Plain], Remark",
	                 u"Statement, #Synthesis"});
	// «Мне нравится эта книга», «мне не нужно было читать».
	order.push_back({u"Behind who feels it",
	                 u"Conjunction, Subordinator, Experiencer[Plain]!, SuppositionMarker, ClauseNegation, Negation, "
	                 u"core, Auxiliary, "
	                 u"Subject[Plain], Infinitive, Circumstances[Plain], ContentClause, Remark, AdverbialClauses",
	                 u"Statement, #Synthesis"});
	// «Девочка должна была прочитать книгу».
	order.push_back({u"Behind a verb like an adjective",
	                 u"Conjunction, Subordinator, Subject[Plain], SuppositionMarker, ClauseNegation, Negation, core, "
	                 u"Auxiliary!, Infinitive, Circumstances[Plain], Remark, AdverbialClauses",
	                 u"Statement, LikeAdjective, #Synthesis", 256});
	// «На столе лежит книга».
	order.push_back({u"Behind the place",
	                 u"Conjunction, Subordinator, " + AnyOf(GetPlaces()) +
	                     u"[Plain]!, ClauseNegation, Auxiliary, "
	                     u"Negation, core, (Subject | Absentee)[Plain]!, Circumstances[Plain], Remark",
	                 u"Statement, OfSomethingNew, #Synthesis", 2048});
	// «Идёт дождь», «завтра пойдёт снег».
	order.push_back({u"Behind the verb",
	                 u"Conjunction, Subordinator, Circumstances[Adverb, Plain], SuppositionMarker, ClauseNegation, "
	                 u"Auxiliary, Negation, core, "
	                 u"Subject[Plain]!, Circumstances[~Adverb, Plain], Remark, AdverbialClauses",
	                 u"Statement, OfSomethingNew, #Synthesis"});
	// «Девочку попросили прийти».
	order.push_back({u"Behind whom it is done to",
	                 u"Conjunction, Subordinator, Object[Plain]!, Negation, core, Infinitive, Predicative[Plain], "
	                 u"Circumstances[Plain], Remark",
	                 u"Statement, Predicate, Plural, #Uncoordinated, #Synthesis", 256});
	order.push_back({u"Somebody's name", // «как тебя зовут?»
	                 u"Conjunction, Fronted[Asking]!, Object[Personal]!, core, Circumstances[Plain]",
	                 u"Question, Naming, #Synthesis", 256});
	// «Какую книгу читает девочка?», «книга, которую читает девочка», but «где девочка читает книгу?», «где ты спишь?»
	const std::u16string rest = u"!, ClauseNegation, Auxiliary, Negation, core, (Subject[~Personal] | Holder)[Plain]!, "
								u"Circumstances[Plain]";
	const std::u16string alone = u"#Synthesis, #Uncoordinated";
	order.push_back(
		{u"Behind what is asked", u"Conjunction, (Subject | Fronted)[Asking]" + rest, u"Question, " + alone, 256});
	order.push_back({u"Behind what relates", u"Conjunction, (Subject | Fronted)[Relating]" + rest,
	                 u"RelativeClause, " + alone, 256});
	return order;
}

} // namespace

TOrderRules Russian::GetOrderOfVerbs()
{
	return withInversions(russianOrder(
		{.First = u"(Subject | Fronted)",
	     .SubjectBehind = u"Subject -256",
	     .Others = u", Object, IdiomaticObject, IndirectObject, Complement, Predicative, Impression, Performer, "
	               u"Infinitive, Speech, Holder, Absentee, Experiencer, Obliged",
	     .AtEnd = u"ContentClause, Remark, AdverbialClauses",
	     .InPlainOrder =
	         u"Object[Personal], IndirectObject, (Object[~Personal] | IdiomaticObject | Predicative | "
	         u"Impression), Complement, Performer, Aim[Plain], Infinitive, Circumstances, Speech, ContentClause, "
	         u"Remark, AdverbialClauses",
	     .Opening = u"AdverbialClauses -256, ",
	     .BeforeVerb = u"Manner[Adverb, Plain], "}));
}

TOrderRules Russian::GetOrderOfAdjectives()
{
	return russianOrder({.First = u"Subject",
	                     .SubjectBehind = u"Subject -3072", // «старая книга» is a heading rather than a statement
	                     .AtEnd = u"Standard, AdverbialClauses",
	                     .InPlainOrder = u"Standard, Circumstances, AdverbialClauses",
	                     .Opening = u"AdverbialClauses -256, ",
	                     .BeforeVerb = u"Manner[Adverb, Plain], "});
}

#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// What stands behind a verb, or behind the subject of a question with "be".
static std::u16string getRest(const std::u16string& circumstances, const std::u16string& behindInfinitive = {})
{
	return u"IndirectObject[Plain, NoPreposition] if[Transitive | Passivized | Reporting | Intending | WithFronted], "
	       u"HowMuchSo, {Companion, (Object | IdiomaticObject)[Plain]}, (Predicative | Impression)[Plain], "
	       u"Stranded, Infinitive if[Able, #Synthesis], {Complement, Matter, IndirectObject[To], Performer, InPerson" +
	       circumstances + u"}[Plain], " + (circumstances.empty() ? u"" : u"Standard[Plain], ") +
	       u"Infinitive if[~Able | #Analysis], " + behindInfinitive +
	       u"Speech, ContentClause, Remark, AdverbialClauses, Comment";
}

// "He probably won't come", "I still don't know": what is denied has them there. "Tom and I both read".
static std::u16string getAdverbsBeforeAuxiliary()
{
	return u"Comment[BehindSubject], (Comment[BeforeVerb] if[~NoAuxiliary, #Analysis] | Manner[BeforeVerb] "
	       u"if[~NoAuxiliary, #Analysis]), ";
}

// The order is strict. Only a word that asks or relates leaves its place, for the first one.
static TOrderRules getOrderOfVerbs(const std::u16string& rest)
{
	// "Does not read", "not to be read", but "is not in the garden".
	const std::u16string predicate =
		u"Proposal, Habit, ClauseNegation, Negation if[WithTo | Participle], IntentionMarker, ClauseNegation "
		u"if[WithRather | "
		u"WithBetter], InfinitiveMarker, AspectMarker, "
		u"Manner[BeforeVerb] if[Passive], PassiveMarker, " // "has already been read"
		u"(Comment[BeforeVerb] if[~Copular, ~Existential] | Comment -512), "
		u"(Manner[BeforeVerb, ~WithStandard] if[~NoAuxiliary | ~Finite | (~Copular, ~Existential, ~PhraseWithBe)] | "
		u"Time[BeforeVerb] "
		u"if[#Analysis] | Manner[Adverb, "
		u"Plain, ~BeforeVerb, ~WithStandard] if[#Analysis] -512), core, Negation if[Finite], "
		u"Manner[BeforeVerb] if[NoAuxiliary, Finite, Copular | Existential | PhraseWithBe | #Analysis], " // "have only
	                                                                                                      // one", "is
	                                                                                                      // always
	                                                                                                      // late"
		u"(Comment[BeforeVerb] if[Copular | Existential] | Comment -512), " +
		rest;
	return {
		{u"Statement",
	     u"Conjunction, Subordinator, Comment[~BehindSubject], Speech, AdverbialClauses -256, Time[LeadingOn], "
	     u"Circumstances[Plain, ~OfSuchExtent] "
	     u"if[~WithTo] -512, "
	     u"Subject[Plain], Manner[BeforeDenial] if[~NoAuxiliary], " +
	         getAdverbsBeforeAuxiliary() + u"Auxiliary, " + predicate,
	     u"Statement | AfterWhether"},
		// "'The dog sleeps,' said the girl", but "he said".
		{u"Behind speech",
	     u"Conjunction, Speech!, core, (Subject[~Personal] | (Subject -512))[Plain]!, "
	     u"{IndirectObject[To], Circumstances}[Plain]",
	     u"Statement, Finite"},
		{u"There is",
	     u"Conjunction, Subordinator, Comment, AdverbialClauses -256, Circumstances[Plain] -512, There!, Habit, "
	     u"Auxiliary, "
	     u"ClauseNegation, core, Negation, Manner[BeforeVerb], "
	     u"Subject[Plain]!, Pointless, Circumstances[Plain], Standard[Plain], Remark, AdverbialClauses, Comment",
	     u"Statement | AfterWhether, Existential"},
		{u"Here is",
	     u"Conjunction, There!, core, Subject[~Personal, Plain]!, Circumstances[Plain], Remark, AdverbialClauses",
	     u"Statement, Presenting"},
		{u"Here he is", u"Conjunction, There!, Subject[Personal]!, core", u"Statement, Presenting"},
		{u"Tomorrow is",
	     u"Conjunction, Subordinator, Time[Adverb, Plain]!, Auxiliary, core, Negation, Subject[Noun]!, Remark",
	     u"Statement, Existential", 512},
		{u"Is there",
	     u"Conjunction, Comment, Fronted[Asking], core, There!, Subject[Plain]!, Circumstances[Plain], Remark, "
	     u"AdverbialClauses, Comment",
	     u"Question, Finite, Existential"},
		{u"How many there are", // "how many people are there in the room?"
	     u"Conjunction, Comment, Subject[Asking]!, core, There!, Circumstances[Plain], Remark, AdverbialClauses, "
	     u"Comment",
	     u"Question | IndirectQuestion, Finite, Existential"},
		// "Who reads the book?"
		{u"Question about the subject", u"Conjunction, Subject[Asking]!, Auxiliary, " + predicate,
	     u"Question | IndirectQuestion"},
		// "Does the girl read?", "which book does the girl read?", "doesn't she read?"
		{u"Question",
	     u"Conjunction, (Comment[~BeforeVerb] | Comment -512), Fronted[Asking], Auxiliary!, ClauseNegation, "
	     u"Subject[Plain], " +
	         predicate,
	     u"Question"},
		// "Is he a teacher?", "where is the cat?"
		{u"Question with be",
	     u"Conjunction, Comment, Fronted[Asking], core, Negation, Subject[Plain]!, Negation, "
	     u"(Comment[BeforeVerb] | Manner[BeforeVerb]), " +
	         rest,
	     u"Question, Finite, Copular | Existential | PhraseWithBe | Able | Capable"},
		// "Asks which book the girl reads". With a verb that nobody knows, "where" and "when" mostly join clauses, and
	    // to try this too would cost every text.
		{u"Indirect question", u"Conjunction, Comment, Fronted[Asking]!, Subject[Plain], Auxiliary, " + predicate,
	     u"(IndirectQuestion, Independent) | (Question, WithTo)"},
		// "That reads the book", "that the girl reads".
		{u"Relative subject", u"Conjunction, Subject[Relating]!, Auxiliary, " + predicate, u"RelativeClause"},
		{u"Relative", u"Conjunction, Comment, Fronted[Relating]!, Subject[Plain], Auxiliary, " + predicate,
	     u"RelativeClause"},
		{u"Contact clause", u"Conjunction, Subordinator, Subject[Plain]!, Auxiliary, " + predicate, u"ContactClause"}};
}

// Times may stand among the other circumstances, but a translation has them behind: "goes to the park today".
TOrderRules English::GetOrderOfVerbs()
{
	TOrderRules order = getOrderOfVerbs(getRest(u", Circumstances"));
	for (DictionaryWriter::COrderRuleDescription& rule : order)
		rule.Condition = u"(" + rule.Condition + u"), #Analysis";
	for (DictionaryWriter::COrderRuleDescription rule : getOrderOfVerbs(getRest(
			 {}, u"Surroundings[Plain], Manner[Plain, (~BeforeVerb, ~Temporal) | Comparative | WithMore], "
				 u"Standard[Plain], Times[Plain, BeforeVerb], Manner[Temporal], Times[Plain, ~BeforeVerb], "))) {
		rule.Name += u" in a translation";
		rule.Condition = u"(" + rule.Condition + u"), #Synthesis";
		order.push_back(std::move(rule));
	}
	return order;
}

TOrderRules English::GetOrderOfAdjectives()
{
	const std::u16string rest =
		u"Manner[BeforeVerb] -64, InfinitiveMarker, AspectMarker, Copula, Comment, Manner[Adverb, Plain], "
		u"Difference[Plain], Measurement, "
		u"Extent[~BehindQuality, ~Interrogative], DegreeArticle, DegreeWord, core, "
		u"Extent[BehindQuality], DegreeEnd, Circumstances[Plain] if[WithStandard] -128, "
		u"(Standard | Model)[Plain], {Complement, "
		u"Experiencer, Circumstances}[Plain], "
		u"Deed, Infinitive, ContentClause, AdverbialClauses, Comment";
	return {
		{u"Statement",
	     u"Conjunction, Subordinator, Comment[~BehindSubject], AdverbialClauses -256, Circumstances[Plain] -512, "
	     u"(Subject | "
	     u"Doing)[Plain], " +
	         getAdverbsBeforeAuxiliary() + u"Auxiliary, ClauseNegation, Negation, " + rest,
	     u"Statement | AfterWhether"},
		{u"Question about the subject", u"Conjunction, Subject[Asking]!, Auxiliary, ClauseNegation, " + rest,
	     u"Question | IndirectQuestion"},
		{u"Question", u"Conjunction, Comment, Auxiliary!, ClauseNegation, Subject[Plain], ClauseNegation, " + rest,
	     u"Question"},
		// "Why is he so sad?", "when will you be ready?"; "asks why he is so sad"
		{u"Question about a circumstance",
	     u"Conjunction, Comment, (Cause | Time)[Interrogative]!, Auxiliary!, ClauseNegation, Subject[Plain], "
	     u"ClauseNegation, " +
	         rest,
	     u"Question"},
		{u"Indirect question about a circumstance",
	     u"Conjunction, Comment, (Cause | Time)[Interrogative]!, Subject[Plain], Auxiliary, ClauseNegation, " + rest,
	     u"IndirectQuestion"},
		{u"How old", // "how old is he?", "knows how old he is"
	     u"Conjunction, Comment, Extent[Interrogative]!, core, Auxiliary!, ClauseNegation, Subject[Plain]!, "
	     u"{Complement, Circumstances}[Plain], Comment",
	     u"Question"},
		{u"Asks how old",
	     u"Conjunction, Comment, Extent[Interrogative]!, core, Subject[Plain]!, Auxiliary!, ClauseNegation, "
	     u"{Complement, Circumstances}[Plain], Comment",
	     u"IndirectQuestion"},
		{u"Relative", u"Conjunction, Subject[Relating]!, Auxiliary, ClauseNegation, " + rest, u"RelativeClause"}};
}

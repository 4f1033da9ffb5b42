#include "languages/Syntax.h"

using namespace DictionaryWriter;

namespace {

// What conjuncts may have in common.
struct CSharing {
	CLabel Dependents;
	CLabel IndirectObject;
	CLabel Repeated;
	CLabel BetweenSides;
	CLabel Opening;
	CLabel Negation;
	CLabel Subordinator;
};

CSharing describeSharing(CLanguage& language, const CCoordination& coordination)
{
	CConjunctionRules& rules = language.ConjunctionRules;
	CSharing sharing;
	// "Old cats and dogs", "the girl buys and reads the book".
	std::vector<std::u16string> sharedSlots = coordination.Shared;
	sharedSlots.insert(sharedSlots.end(),
	                   {u"Fronted", u"Subject", u"Auxiliary", u"Object", u"Performer", u"Preposition", u"Pointer",
	                    u"QuestionWord", u"Possessor", u"RelativeOwner", u"Quantity", u"Attribute"});
	sharing.Dependents = rules.AddCommonSlotRule(
		{.Name = u"Shared dependents",
	     .SurfaceSlots = sharedSlots,
	     .Quality = CQuality(2048), // more than the link costs: what conjuncts can share, they mostly do
	     .MergesRepeatedDependents = true});
	// "Buys and gives the boy a book", but not "buys a book and gives it to the boy".
	sharing.IndirectObject = rules.AddCommonSlotRule({.Name = u"Shared together with the object",
	                                                  .SurfaceSlots = {u"IndirectObject"},
	                                                  .Quality = CQuality(2048),
	                                                  .MergesRepeatedDependents = true,
	                                                  .NeedsPartnerLink = true});
	// "The boy and the girl" rather than "the boy and girl".
	sharing.Repeated = rules.AddCommonSlotRule(
		{.Name = u"Shared or repeated", .SurfaceSlots = coordination.Repeated, .Quality = CQuality(2048)});
	// "He does not read but writes a letter": nobody reads it.
	sharing.BetweenSides = rules.AddCommonSlotRule({.Name = u"Shared by clauses side by side",
	                                                .SurfaceSlots = {u"Fronted", u"Subject", u"Auxiliary"},
	                                                .Quality = CQuality(2048)});
	// «Которую мальчик читает, а девочка покупает».
	sharing.Opening =
		rules.AddCommonSlotRule({.Name = u"Shared opening", .SurfaceSlots = {u"Fronted"}, .Quality = CQuality(2048)});
	// "Does not buy and read", but "was not written but read".
	sharing.Negation = rules.AddCommonSlotRule({.Name = u"Shared negation",
	                                            .SurfaceSlots = {u"ClauseNegation"},
	                                            .Quality = CQuality(2048),
	                                            .MergesRepeatedDependents = true});
	// "Says that the boy reads and the girl sleeps".
	sharing.Subordinator = rules.AddCommonSlotRule({.Name = u"Shared subordinator",
	                                                .SurfaceSlots = {u"Subordinator"},
	                                                .Quality = CQuality(2048),
	                                                .MergesRepeatedDependents = true});
	return sharing;
}

CLabel addAgreementOfConjuncts(CLanguage& language)
{
	// In "wants to buy and read" the second verb is no past tense. Commands are joined with commands.
	return language.AgreementRules.Add(
		u"Conjuncts", {{{{u"PartOfSpeech"}}, {{}, u"Nominal", u"Nominal"}, {{}, u"Predicate", u"Predicate"}},
	                   {{{}, u"~Verb"},
	                    {{}, {}, u"~Verb"},
	                    {{u"Tense", u"Mood"}},
	                    {{}, u"Command", u"Command"},
	                    {{}, u"~Command", {}, true}},
	                   // "A piece of cake and a cup of tea": not a piece of both.
	                   {{{}, {}, u"~WithIndefiniteArticle"}, {{}, u"~Undetermined"}, {{}, {}, {}, true}}});
}

// Adds the rules by which words and signs join conjuncts.
class CConjunctionWriter {
public:
	CConjunctionWriter(CLanguage& language, const CCoordination& coordination)
		: language(language),
		  coordination(coordination),
		  sharing(describeSharing(language, coordination)),
		  alike(addAgreementOfConjuncts(language))
	{
	}

	void AddSingleConjunctions();
	void AddUnlikeCircumstances();
	void AddPairs();
	void AddClausesSideBySide();
	void AddRows();

private:
	using CPunctuators = std::vector<CConjunctionRuleDescription::CPunctuator>;

	CLanguage& language;
	const CCoordination& coordination;
	const CSharing sharing;
	const CLabel alike;
	const std::int32_t space = language.Punctuator(u"Space");
	const std::int32_t comma = language.Punctuator(u"Comma");
	const std::int32_t beforeBut = language.Punctuator(coordination.BeforeBut);

	void add(CConjunctionRuleDescription rule);
	void addSingle(const std::u16string& name, const std::u16string& type, const std::u16string& form,
	               std::int32_t separator, const std::vector<CLabel>& shared, const std::u16string& first = {});
	void addRareUsesOfBut();
	CPunctuators usually(std::int32_t separator) const;
};

void CConjunctionWriter::add(CConjunctionRuleDescription rule)
{
	if (!rule.HeadAgreementRule)
		rule.HeadAgreementRule = alike;
	if (rule.IsHomogeneous)
		rule.CommonCondition = CGrammarValueExpressions::Both(rule.CommonCondition, u"#Coordinated");
	rule.HeadCondition = CGrammarValueExpressions::Both(rule.HeadCondition, u"#HasNextConjunct");
	language.ConjunctionRules.Add(std::move(rule));
}

CConjunctionWriter::CPunctuators CConjunctionWriter::usually(std::int32_t separator) const
{
	return {{separator}, {separator == space ? comma : space, true, CQuality(-256)}};
}

void CConjunctionWriter::addSingle(const std::u16string& name, const std::u16string& type, const std::u16string& form,
                                   std::int32_t separator, const std::vector<CLabel>& shared,
                                   const std::u16string& first)
{
	CConjunctionRuleDescription rule = {
		.Name = name,
		.Type = type,
		.HeadCondition = first,
		.ConjunctCondition = form,
		// Things behind a "but" that is choosy about its first conjunct have a rule of their own.
		.CommonCondition = first.empty() ? u"~Predicate" : u"~Predicate, ~Noun | #Synthesis, ~Pronoun | #Synthesis",
		.AllowedCommonSlotRules = shared,
		.Punctuators = usually(separator)};
	add(rule);
	// In "they want to buy and read the book" they don't read it yet.
	rule.Name += u" of clauses";
	rule.CommonCondition = u"Predicate";
	rule.Quality = CQuality::FromReal(-1.5);
	add(rule);
	// «Кошка спит, и собака читает», but «кошка спит и читает».
	const std::int32_t betweenSentences = language.Punctuator(coordination.BetweenSentences);
	if (betweenSentences == separator)
		return;
	rule.Name = name + u" of sentences";
	rule.CommonCondition = u"Predicate, Unsubordinated";
	rule.Quality += CQuality(256);
	rule.AllowedCommonSlotRules = {};
	rule.Punctuators = {{betweenSentences}};
	add(std::move(rule));
}

void CConjunctionWriter::AddSingleConjunctions()
{
	const std::vector<CLabel> all = {sharing.Dependents, sharing.IndirectObject, sharing.Repeated, sharing.Negation,
	                                 sharing.Subordinator};
	addSingle(u"And", u"Addition", u"AfterAnd", space, all);
	addSingle(u"Or", u"Alternative", u"AfterOr", space, all);
	// Where "but" also tells what holds instead, it does so behind everything that is denied.
	const bool isButAmbiguous = coordination.Instead == u"AfterBut";
	addSingle(u"But", u"Contrast", u"AfterBut", beforeBut,
	          {sharing.Dependents, sharing.IndirectObject, sharing.Repeated, sharing.Subordinator},
	          isButAmbiguous ? u"Affirmative | #Synthesis" : u"");
	if (isButAmbiguous)
		addRareUsesOfBut();
}

void CConjunctionWriter::addRareUsesOfBut()
{
	// "He did not buy a boat but a book": things are hardly joined so where nothing is denied.
	add({.Name = u"But of things",
	     .Type = u"Contrast",
	     .Quality = CQuality::FromReal(-2),
	     .ConjunctCondition = u"AfterBut, #Analysis",
	     .CommonCondition = u"Noun | Pronoun",
	     .AllowedCommonSlotRules = {sharing.Dependents, sharing.Repeated},
	     .Punctuators = {{beforeBut}}});
	// "He does not sleep, but he sees nothing."
	add({.Name = u"But behind what is denied",
	     .Type = u"Contrast",
	     .Quality = CQuality(768),
	     .HeadCondition = u"Negated",
	     .ConjunctCondition = u"AfterBut, #Analysis",
	     .CommonCondition = u"Predicate, Unsubordinated",
	     .Punctuators = usually(comma)});
}

void CConjunctionWriter::AddUnlikeCircumstances()
{
	// "In the garden and on the table": each conjunct has a slot of its own.
	const auto addUnlike = [&](std::u16string name, std::u16string type, std::u16string form, std::int32_t separator,
	                           std::u16string first = {}) {
		add({.Name = std::move(name),
		     .Type = std::move(type),
		     .IsHomogeneous = false,
		     .HeadCondition = std::move(first),
		     .ConjunctCondition = std::move(form),
		     .SurfaceSlots = GetCircumstanceSlots(),
		     .Punctuators = {{separator}}});
	};
	addUnlike(u"Unlike circumstances", u"Addition", u"AfterAnd", space);
	addUnlike(u"Either of unlike circumstances", u"Alternative", u"AfterOr", space);
	addUnlike(u"Another circumstance instead", u"Comparison", coordination.Instead, beforeBut, u"Negated");
}

void CConjunctionWriter::AddPairs()
{
	// "Both the boy and the girl", "either a cat or a dog", «или мальчик, или девочка», «ни мальчик, ни девочка».
	const auto addPair = [&](std::u16string name, std::u16string type, std::u16string first, std::u16string second) {
		add({.Name = std::move(name),
		     .Type = std::move(type),
		     .IsDouble = true,
		     .ConjunctCondition = std::move(second),
		     .FirstConjunctCondition = std::move(first),
		     .AllowedCommonSlotRules = {sharing.Dependents, sharing.Repeated},
		     .Punctuators = {{language.Punctuator(coordination.InsidePair)}}});
	};
	addPair(u"Both … and", u"Addition", u"AfterBoth", u"AfterAnd");
	addPair(u"Either … or", u"Alternative", u"AfterEither", u"AfterOr");
	addPair(u"Not only … but also", u"Enhancement", u"AfterNotOnly", u"AfterButAlso");
	if (!coordination.DenyingPair.empty())
		addPair(u"Neither … nor", u"Addition", coordination.DenyingPair, u"AfterNor");
}

void CConjunctionWriter::AddClausesSideBySide()
{
	// "She reads the letter, and he writes the answer". Clauses with one subject are rather just added to each other.
	add({.Name = u"Side by side",
	     .Type = u"Comparison",
	     .ConjunctCondition = coordination.Comparing,
	     .CommonCondition = u"Predicate",
	     .AllowedCommonSlotRules = {sharing.Subordinator, sharing.Opening},
	     .Punctuators = {{comma}}});
	// «Он даёт девочке книгу, а учителю письмо».
	if (!coordination.Gapped.empty()) {
		add({.Name = u"Side by side without a verb",
		     .Type = u"Comparison",
		     .ConjunctCondition = coordination.Gapped,
		     .CommonCondition = u"Predicate",
		     .AllowedCommonSlotRules = {sharing.BetweenSides, sharing.Subordinator},
		     .Punctuators = usually(comma)});
	}
	// "He does not sleep but reads", "not the book but the letter".
	add({.Name = u"Instead",
	     .Type = u"Comparison",
	     .Quality = CQuality(256),
	     .HeadCondition = u"Negated",
	     .ConjunctCondition = coordination.Instead + u", Affirmative",
	     .AllowedCommonSlotRules = {sharing.BetweenSides, sharing.Subordinator},
	     .Punctuators = usually(beforeBut)});
}

void CConjunctionWriter::AddRows()
{
	// "The girl reads; the boy sleeps": nothing is shared.
	const std::int32_t semicolon = language.Punctuator(u"Semicolon");
	add({.Name = u"Sentences in a row",
	     .Type = u"Division",
	     .ConjunctCondition = u"NoConjunction",
	     .CommonCondition = u"Predicate, Unsubordinated",
	     .Punctuators = {{semicolon}}});
	if (coordination.SaysSubjectAgain)
		add({.Name = u"Sentences behind a comma",
		     .Type = u"Listing",
		     .Quality = CQuality(256),
		     .ConjunctCondition = u"NoConjunction, #NoNextConjunct, #Synthesis",
		     .CommonCondition = u"Predicate, Unsubordinated",
		     .Punctuators = {{comma}}});
	// "Don't worry, everything will be fine", "I am cold, close the door".
	const auto addBeside = [&](std::u16string name, std::u16string first, std::u16string next, std::int32_t quality,
	                           std::u16string type = u"Listing", std::u16string conjunction = u"NoConjunction",
	                           std::int32_t sign = UndefinedPunctuator) {
		const CLabel unlike = language.AgreementRules.Add(name, {{{{}, std::move(first), std::move(next)}}});
		add({.Name = std::move(name),
		     .Type = std::move(type),
		     .Quality = CQuality(quality),
		     .ConjunctCondition = conjunction,
		     .CommonCondition = u"Predicate | Command, Unsubordinated",
		     .HeadAgreementRule = unlike,
		     .Punctuators = conjunction == u"NoConjunction" ? CPunctuators{{comma}} : usually(sign)});
	};
	// "Call me, and I will help you", "hurry up, or we will be late".
	addBeside(u"What a command leads to", u"Command", u"Predicate, Statement", 0, u"Addition", u"AfterAnd", comma);
	addBeside(u"What comes without it", u"Command", u"Predicate, Statement", 0, u"Alternative", u"AfterOr", comma);
	if (!coordination.Offer.empty())
		addBeside(u"What is offered instead", u"Predicate", std::u16string(coordination.Offer), 0, u"Alternative",
		          u"AfterOr", comma);
	if (coordination.Comparing == u"AfterWhereas") { // «помой посуду, а я вынесу мусор»
		addBeside(u"What others do meanwhile", u"Command", u"Predicate, Statement", -1536, u"Addition",
		          coordination.Comparing, comma);
		addBeside(u"What others shall do meanwhile", u"Predicate, Statement", u"Command", 0, u"Comparison",
		          coordination.Comparing, comma);
	}
	addBeside(u"A statement behind a command", u"Command", u"Predicate, Statement", 0);
	addBeside(u"A command behind a statement", u"Predicate, Statement", u"Command", 2048);
	// "I am cold, close the door and sit down."
	addBeside(u"Another command behind a statement", u"Command", u"Command", 0, u"Addition", u"AfterAnd", space);
	const std::vector<CLabel> all = {sharing.Dependents, sharing.IndirectObject, sharing.Repeated, sharing.Negation,
	                                 sharing.Subordinator};
	const auto addSeriesOf = [&](std::u16string name, std::u16string first, std::u16string next, std::int32_t usual,
	                             std::int32_t other, std::int32_t quality = -256, std::vector<CLabel> shared = {}) {
		add({.Name = std::move(name),
		     .Type = u"Listing",
		     .Quality = CQuality(quality),
		     .HeadCondition = std::move(first),
		     .ConjunctCondition = u"NoConjunction, " + next,
		     .AllowedCommonSlotRules = shared.empty() ? all : std::move(shared),
		     .Punctuators = {{usual}, {other}}});
	};
	// Where a command has no form of its own, "I'll be late, start without me" and "it's cold, go home and sleep" are
	// rather commands than said of the same subject. But "it's late, I should go".
	const auto addSeries = [&](const std::u16string& name, const std::u16string& usual, const std::u16string& rare,
	                           const std::u16string& next, std::int32_t quality) {
		if (coordination.RarePredicatesInSeries == 0)
			return addSeriesOf(name, {}, next, comma, semicolon, quality);
		addSeriesOf(name, usual, next, comma, semicolon, quality);
		addSeriesOf(name + u" of clauses", rare, next, comma, semicolon, quality, {sharing.Subordinator});
		addSeriesOf(name + u" of predicates", rare, next, comma, semicolon,
		            quality + coordination.RarePredicatesInSeries);
	};
	addSeries(u"Series", u"~Predicate | (Verb, ~PhraseWithBe) | #Synthesis",
	          u"Predicate, Adjective | PhraseWithBe, #Analysis", u"~Listed, #HasNextConjunct | #Synthesis", -256);
	// "Cats, dogs": rather somebody is called, "open the door, girl".
	// And "nothing, I was asleep" is an answer.
	addSeries(u"Series without a conjunction", u"~Predicate", u"Predicate",
	          u"~Listed, ~Pronoun, #NoNextConjunct, #Analysis", -1792);
	addSeriesOf(u"Series of items", u"Listed", u"Listed", semicolon, comma); // "(1) cats; (2) dogs"
	// "(1) cats, dogs; (2) boys". The heading before the items is hardly one of them.
	addSeriesOf(u"Item behind a phrase", u"~Listed", u"Listed", semicolon, comma, -1024);
}

} // namespace

// Conjuncts fill one slot side by side, so that each has the case or the form which the slot asks for.
void DescribeCoordination(CLanguage& language, const CCoordination& coordination)
{
	CConjunctionWriter writer(language, coordination);
	writer.AddSingleConjunctions();
	writer.AddUnlikeCircumstances();
	writer.AddPairs();
	writer.AddClausesSideBySide();
	writer.AddRows();
}

#include "languages/Syntax.h"

using namespace DictionaryWriter;

// Conjuncts fill one slot side by side, so that each has the case or the form which the slot asks for.
void DescribeCoordination(CLanguage& language, const CCoordination& coordination)
{
	CConjunctionRules& rules = language.ConjunctionRules;
	// "Old cats and dogs", "the girl buys and reads the book".
	std::vector<std::u16string> sharedSlots = coordination.Shared;
	sharedSlots.insert(sharedSlots.end(), {u"Fronted", u"Subject", u"Auxiliary", u"Object", u"IndirectObject",
	                                       u"Performer", u"Preposition", u"Pointer", u"QuestionWord", u"Possessor",
	                                       u"RelativeOwner", u"Quantity", u"Attribute"});
	const CLabel shared = rules.AddCommonSlotRule(
		{.Name = u"Shared dependents",
	     .SurfaceSlots = sharedSlots,
	     .Quality = CQuality(2048), // more than the link costs: what conjuncts can share, they mostly do
	     .MergesRepeatedDependents = true});
	// "The boy and the girl" rather than "the boy and girl".
	const CLabel mayBeRepeated = rules.AddCommonSlotRule(
		{.Name = u"Shared or repeated", .SurfaceSlots = coordination.Repeated, .Quality = CQuality(2048)});
	// "He does not read but writes a letter": nobody reads it.
	const CLabel sharedBySides = rules.AddCommonSlotRule({.Name = u"Shared by clauses side by side",
	                                                      .SurfaceSlots = {u"Fronted", u"Subject", u"Auxiliary"},
	                                                      .Quality = CQuality(2048)});
	// "Does not buy and read", but "was not written but read".
	const CLabel negation = rules.AddCommonSlotRule({.Name = u"Shared negation",
	                                                 .SurfaceSlots = {u"ClauseNegation"},
	                                                 .Quality = CQuality(2048),
	                                                 .MergesRepeatedDependents = true});
	// "Says that the boy reads and the girl sleeps".
	const CLabel subordinator = rules.AddCommonSlotRule({.Name = u"Shared subordinator",
	                                                     .SurfaceSlots = {u"Subordinator"},
	                                                     .Quality = CQuality(2048),
	                                                     .MergesRepeatedDependents = true});
	// In "wants to buy and read" the second verb is no past tense. Commands are joined with commands.
	const CLabel alike = language.AgreementRules.Add(
		u"Conjuncts", {{{{u"PartOfSpeech"}}, {{}, u"Nominal", u"Nominal"}, {{}, u"Predicate", u"Predicate"}},
	                   {{{}, u"~Verb"},
	                    {{}, {}, u"~Verb"},
	                    {{u"Tense", u"Mood"}},
	                    {{}, u"Command", u"Command"},
	                    {{}, u"~Command", {}, true}}});
	const auto add = [&](CConjunctionRuleDescription rule) {
		rule.HeadAgreementRule = alike;
		if (rule.IsHomogeneous)
			rule.CommonCondition += rule.CommonCondition.empty() ? u"#Coordinated" : u", #Coordinated";
		rules.Add(std::move(rule));
	};

	const std::int32_t space = language.Punctuator(u"Space"), comma = language.Punctuator(u"Comma"),
					   beforeBut = language.Punctuator(coordination.BeforeBut);
	using CPunctuators = std::vector<CConjunctionRuleDescription::CPunctuator>;
	const auto usually = [=](std::int32_t separator) {
		return CPunctuators{{separator}, {separator == space ? comma : space, true, CQuality(-256)}};
	};
	const auto addSimple = [&](const std::u16string& name, const std::u16string& type, const std::u16string& form,
	                           std::int32_t separator, const std::vector<CLabel>& sharing) {
		CConjunctionRuleDescription rule = {.Name = name,
		                                    .Type = type,
		                                    .ConjunctCondition = form,
		                                    .CommonCondition = u"~Predicate",
		                                    .AllowedCommonSlotRules = sharing,
		                                    .Punctuators = usually(separator)};
		add(rule);
		// In "they want to buy and read the book" they don't read it yet.
		rule.Name += u" of clauses";
		rule.CommonCondition = u"Predicate";
		rule.Quality = CQuality::FromReal(-2);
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
	};
	addSimple(u"And", u"Addition", u"AfterAnd", space, {shared, mayBeRepeated, negation, subordinator});
	addSimple(u"Or", u"Alternative", u"AfterOr", space, {shared, mayBeRepeated, negation, subordinator});
	addSimple(u"But", u"Contrast", u"AfterBut", beforeBut, {shared, mayBeRepeated, subordinator});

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

	// "Both the boy and the girl".
	add({.Name = u"Both … and",
	     .Type = u"Addition",
	     .IsDouble = true,
	     .ConjunctCondition = u"AfterAnd",
	     .FirstConjunctCondition = u"AfterBoth",
	     .AllowedCommonSlotRules = {shared, mayBeRepeated},
	     .Punctuators = {{language.Punctuator(coordination.InsidePair)}}});
	// "She reads the letter, and he writes the answer". Clauses with one subject are rather just added to each other.
	add({.Name = u"Side by side",
	     .Type = u"Comparison",
	     .ConjunctCondition = coordination.Comparing,
	     .CommonCondition = u"Predicate",
	     .AllowedCommonSlotRules = {subordinator},
	     .Punctuators = {{comma}}});
	// "He does not sleep but reads", "not the book but the letter".
	add({.Name = u"Instead",
	     .Type = u"Comparison",
	     .Quality = CQuality(256),
	     .HeadCondition = u"Negated",
	     .ConjunctCondition = coordination.Instead,
	     .AllowedCommonSlotRules = {sharedBySides, subordinator},
	     .Punctuators = usually(beforeBut)});
	const std::int32_t semicolon = language.Punctuator(u"Semicolon");
	const auto addSeries = [&](std::u16string name, std::u16string first, std::u16string next, std::int32_t usual,
	                           std::int32_t other, std::int32_t quality = -256) {
		add({.Name = std::move(name),
		     .Type = u"Listing",
		     .Quality = CQuality(quality),
		     .HeadCondition = std::move(first),
		     .ConjunctCondition = u"NoConjunction, " + next,
		     .AllowedCommonSlotRules = {shared, mayBeRepeated, negation},
		     .Punctuators = {{usual}, {other}}});
	};
	addSeries(u"Series", {}, u"~Listed", comma, semicolon);                // "cats, dogs and boys"
	addSeries(u"Series of items", u"Listed", u"Listed", semicolon, comma); // "(1) cats; (2) dogs"
	// "(1) cats, dogs; (2) boys". The heading before the items is hardly one of them.
	addSeries(u"Item behind a phrase", u"~Listed", u"Listed", semicolon, comma, -1024);
}

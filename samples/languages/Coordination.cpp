#include "languages/Syntax.h"

using namespace DictionaryWriter;

// Conjuncts fill one slot side by side, so that each has the case or the form which the slot asks for.
void DescribeCoordination(CLanguage& language, const CCoordination& coordination)
{
	CConjunctionRules& rules = language.ConjunctionRules;
	// "Old cats and dogs", "the girl buys and reads the book".
	std::vector<std::u16string> sharedSlots = coordination.Shared;
	sharedSlots.insert(sharedSlots.end(),
	                   {u"Fronted", u"Subject", u"Auxiliary", u"Object", u"Performer", u"Preposition", u"Pointer",
	                    u"QuestionWord", u"Possessor", u"RelativeOwner", u"Quantity", u"Attribute"});
	const CLabel shared = rules.AddCommonSlotRule(
		{.Name = u"Shared dependents",
	     .SurfaceSlots = sharedSlots,
	     .Quality = CQuality(2048), // more than the link costs: what conjuncts can share, they mostly do
	     .MergesRepeatedDependents = true});
	// "Buys and gives the boy a book", but not "buys a book and gives it to the boy".
	const CLabel withObject = rules.AddCommonSlotRule({.Name = u"Shared together with the object",
	                                                   .SurfaceSlots = {u"IndirectObject"},
	                                                   .Quality = CQuality(2048),
	                                                   .MergesRepeatedDependents = true,
	                                                   .NeedsPartnerLink = true});
	// "The boy and the girl" rather than "the boy and girl".
	const CLabel mayBeRepeated = rules.AddCommonSlotRule(
		{.Name = u"Shared or repeated", .SurfaceSlots = coordination.Repeated, .Quality = CQuality(2048)});
	// "He does not read but writes a letter": nobody reads it.
	const CLabel sharedBySides = rules.AddCommonSlotRule({.Name = u"Shared by clauses side by side",
	                                                      .SurfaceSlots = {u"Fronted", u"Subject", u"Auxiliary"},
	                                                      .Quality = CQuality(2048)});
	// «Которую мальчик читает, а девочка покупает».
	const CLabel opening =
		rules.AddCommonSlotRule({.Name = u"Shared opening", .SurfaceSlots = {u"Fronted"}, .Quality = CQuality(2048)});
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
		const auto demand = [](std::u16string& condition, std::u16string_view grammeme) {
			(condition += condition.empty() ? u"" : u", ") += grammeme;
		};
		if (rule.IsHomogeneous)
			demand(rule.CommonCondition, u"#Coordinated");
		demand(rule.HeadCondition, u"#HasNextConjunct");
		rules.Add(std::move(rule));
	};

	const std::int32_t space = language.Punctuator(u"Space"), comma = language.Punctuator(u"Comma"),
					   beforeBut = language.Punctuator(coordination.BeforeBut);
	using CPunctuators = std::vector<CConjunctionRuleDescription::CPunctuator>;
	const auto usually = [=](std::int32_t separator) {
		return CPunctuators{{separator}, {separator == space ? comma : space, true, CQuality(-256)}};
	};
	const auto addSimple = [&](const std::u16string& name, const std::u16string& type, const std::u16string& form,
	                           std::int32_t separator, const std::vector<CLabel>& sharing,
	                           const std::u16string& first = {}) {
		CConjunctionRuleDescription rule = {
			.Name = name,
			.Type = type,
			.HeadCondition = first,
			.ConjunctCondition = form,
			.CommonCondition = first.empty() ? u"~Predicate" : u"~Predicate, ~Noun | #Synthesis, ~Pronoun | #Synthesis",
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
	addSimple(u"And", u"Addition", u"AfterAnd", space, {shared, withObject, mayBeRepeated, negation, subordinator});
	addSimple(u"Or", u"Alternative", u"AfterOr", space, {shared, withObject, mayBeRepeated, negation, subordinator});
	// Where "but" also tells what holds instead, it does so behind everything that is denied.
	const bool isButAmbiguous = coordination.Instead == u"AfterBut";
	addSimple(u"But", u"Contrast", u"AfterBut", beforeBut, {shared, withObject, mayBeRepeated, subordinator},
	          isButAmbiguous ? u"Affirmative | #Synthesis" : u"");

	if (isButAmbiguous) {
		// "He did not buy a boat but a book": things are hardly joined so where nothing is denied.
		add({.Name = u"But of things",
		     .Type = u"Contrast",
		     .Quality = CQuality::FromReal(-2),
		     .ConjunctCondition = u"AfterBut, #Analysis",
		     .CommonCondition = u"Noun | Pronoun",
		     .AllowedCommonSlotRules = {shared, mayBeRepeated},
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

	// "Both the boy and the girl", «или мальчик, или девочка», «ни мальчик, ни девочка».
	const auto addPair = [&](std::u16string name, std::u16string type, std::u16string first, std::u16string second) {
		add({.Name = std::move(name),
		     .Type = std::move(type),
		     .IsDouble = true,
		     .ConjunctCondition = std::move(second),
		     .FirstConjunctCondition = std::move(first),
		     .AllowedCommonSlotRules = {shared, mayBeRepeated},
		     .Punctuators = {{language.Punctuator(coordination.InsidePair)}}});
	};
	addPair(u"Both … and", u"Addition", u"AfterBoth", u"AfterAnd");
	addPair(u"Either … or", u"Alternative", u"AfterEither", u"AfterOr");
	addPair(u"Neither … nor", u"Addition", u"AfterNeither", u"AfterNor");
	// "She reads the letter, and he writes the answer". Clauses with one subject are rather just added to each other.
	add({.Name = u"Side by side",
	     .Type = u"Comparison",
	     .ConjunctCondition = coordination.Comparing,
	     .CommonCondition = u"Predicate",
	     .AllowedCommonSlotRules = {subordinator, opening},
	     .Punctuators = {{comma}}});
	// «Он даёт девочке книгу, а учителю письмо».
	if (!coordination.Gapped.empty()) {
		add({.Name = u"Side by side without a verb",
		     .Type = u"Comparison",
		     .ConjunctCondition = coordination.Gapped,
		     .CommonCondition = u"Predicate",
		     .AllowedCommonSlotRules = {sharedBySides, subordinator},
		     .Punctuators = {{comma}}});
	}
	// "He does not sleep but reads", "not the book but the letter".
	add({.Name = u"Instead",
	     .Type = u"Comparison",
	     .Quality = CQuality(256),
	     .HeadCondition = u"Negated",
	     .ConjunctCondition = coordination.Instead + u", Affirmative",
	     .AllowedCommonSlotRules = {sharedBySides, subordinator},
	     .Punctuators = usually(beforeBut)});
	// "The girl reads; the boy sleeps": nothing is shared.
	const std::int32_t semicolon = language.Punctuator(u"Semicolon");
	add({.Name = u"Sentences in a row",
	     .Type = u"Division",
	     .ConjunctCondition = u"NoConjunction",
	     .CommonCondition = u"Predicate, Unsubordinated",
	     .Punctuators = {{semicolon}}});
	const auto addSeries = [&](std::u16string name, std::u16string first, std::u16string next, std::int32_t usual,
	                           std::int32_t other, std::int32_t quality = -256) {
		add({.Name = std::move(name),
		     .Type = u"Listing",
		     .Quality = CQuality(quality),
		     .HeadCondition = std::move(first),
		     .ConjunctCondition = u"NoConjunction, " + next,
		     .AllowedCommonSlotRules = {shared, withObject, mayBeRepeated, negation},
		     .Punctuators = {{usual}, {other}}});
	};
	addSeries(u"Series", {}, u"~Listed", comma, semicolon);                // "cats, dogs and boys"
	addSeries(u"Series of items", u"Listed", u"Listed", semicolon, comma); // "(1) cats; (2) dogs"
	// "(1) cats, dogs; (2) boys". The heading before the items is hardly one of them.
	addSeries(u"Item behind a phrase", u"~Listed", u"Listed", semicolon, comma, -1024);
}

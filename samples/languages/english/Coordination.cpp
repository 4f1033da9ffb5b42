/*
 * Sets up how conjuncts are joined: first the punctuators, then the rules on shared dependents and
 * agreement, and last the two conjunctions that refer to them by label or number.
 */
#include "languages/english/English.h"

using namespace DictionaryWriter;

// Words that join others count as punctuators between them.
void English::DescribeCoordination(CLanguage& english)
{
	const std::int32_t theAnd = english.Punctuators.Add({.Name = u"And", .IsVirtual = true}).Number;
	const std::int32_t comma = english.Header.CommaPunctuator;

	CConjunctionRules& rules = english.ConjunctionRules;
	// "Old cats and dogs", "the girl buys and reads the book".
	const CLabel shared =
		rules.AddCommonSlotRule({.Name = u"Shared dependents",
	                             .SurfaceSlots = {u"Subject", u"Object", u"Attribute", u"Determiner", u"Possessor"}});
	// Joined heads must agree in these three categories. Number isn't among them, so this rule
	// lets a singular stand beside a plural.
	const CLabel alike = english.AgreementRules.Add(u"Conjuncts", {{{.Categories = {u"Case", u"VerbForm", u"Mood"}}}});
	const std::vector<std::u16string> slots = {u"Subject",    u"Object",     u"IndirectObject", u"Predicative",
	                                           u"Infinitive", u"Complement", u"Attribute",      u"Adverbial"};
	// Only this rule lets conjuncts share dependents and stand with a comma between them. "Both …
	// and" needs the word itself.
	rules.Add({.Name = u"And",
	           .Type = u"Addition",
	           .HeadAgreementRule = alike,
	           .AllowedCommonSlotRules = {shared},
	           .SurfaceSlots = slots,
	           .Punctuators = {{theAnd}, {comma, false}}});
	// "Both the boy and the girl".
	rules.Add({.Name = u"Both … and",
	           .Type = u"Addition",
	           .IsDouble = true,
	           .HeadAgreementRule = alike,
	           .SurfaceSlots = slots,
	           .Punctuators = {{theAnd}}});
}

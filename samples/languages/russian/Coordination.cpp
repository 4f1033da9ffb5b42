/*
 * Sets up two ways of joining words, plain «и» and the repeated «и …, и …», over the same slots
 * and with the same agreement between conjuncts.
 */
#include "languages/russian/Russian.h"

using namespace DictionaryWriter;

// Words that join others count as punctuators between them.
void Russian::DescribeCoordination(CLanguage& russian)
{
	const std::int32_t theAnd = russian.Punctuators.Add({.Name = u"And", .IsVirtual = true}).Number;
	const std::int32_t comma = russian.Header.CommaPunctuator;

	CConjunctionRules& rules = russian.ConjunctionRules;
	// «Старые кошки и собаки», «девочка покупает и читает книгу».
	const CLabel shared = rules.AddCommonSlotRule(
		{.Name = u"Shared dependents", .SurfaceSlots = {u"Subject", u"Object", u"Attribute", u"Possessor"}});
	// Number, gender and tense are not compared, so «мальчик и девочки» can be joined, while a
	// nominative does not go with a dative, nor a finite verb with an infinitive.
	const CLabel alike = russian.AgreementRules.Add(u"Conjuncts", {{{.Categories = {u"Case", u"VerbForm", u"Mood"}}}});
	const std::vector<std::u16string> slots = {u"Subject",    u"Object",     u"IndirectObject", u"Predicative",
	                                           u"Infinitive", u"Complement", u"Attribute",      u"Adverbial"};
	// Only this rule is given the shared dependents; the double one below names none.
	rules.Add({.Name = u"And",
	           .Type = u"Addition",
	           .HeadAgreementRule = alike,
	           .AllowedCommonSlotRules = {shared},
	           .SurfaceSlots = slots,
	           .Punctuators = {{theAnd}, {comma, false}}});
	// «И мальчик, и девочка».
	rules.Add({.Name = u"And … and",
	           .Type = u"Addition",
	           .IsDouble = true,
	           .HeadAgreementRule = alike,
	           .SurfaceSlots = slots,
	           .Punctuators = {{comma}}});
}

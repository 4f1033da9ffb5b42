/*
 * Gives the Russian dictionary phrases that are learned whole: collocations, terms and idioms,
 * each tied to the senses of its two words and to what it means. They gather in one collection,
 * which is handed over at the end.
 */
#include "languages/FixedExpressions.h"
#include "languages/russian/Russian.h"

void Russian::DescribeFixedExpressions(CLanguage& russian)
{
	// The idioms below name «брать/Speaking» and «взять/Speaking», so both senses are added first.
	russian.Words({u"Verb", u"Imperfective"}).Mean(u"брать", u"Speaking"); // «брать слово»
	russian.Words({u"Verb", u"Perfective"}).Unusual().Mean(u"взять", u"Speaking");

	CFixedExpressions expressions(russian, u"English");
	expressions.AddCollocation(u"принимать участие", u"принимать/Taking", u"участие/Participation", {u"take part"});
	expressions.AddCollocation(u"принять участие", u"принять/Taking", u"участие/Participation", {u"take part"});
	expressions.AddTerm(u"центральный банк", u"центральный/Central", u"банк/MoneyHouse", u"CentralBank");
	// So those in a boat call the shore.
	expressions.AddTerm(u"большая земля", u"большой/Big", u"земля/Land", u"Riverside",
	                    CFixedExpressions::TTermUse::OnlyUnderstood);
	expressions.AddIdiom(u"брать слово", u"брать/Speaking", u"слово/Word", u"Singular");
	expressions.AddIdiom(u"взять слово", u"взять/Speaking", u"слово/Word", u"Singular");
	expressions.AddShapes();
	// This gives the collection up, so add new phrases above.
	std::move(expressions).AddTranslations();
}

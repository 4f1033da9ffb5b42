/*
 * Enters English collocations, terms and idioms with their Russian counterparts, by way of one
 * object that collects them and then adds shapes and translations.
 */
#include "languages/FixedExpressions.h"
#include "languages/english/English.h"

void English::DescribeFixedExpressions(CLanguage& english)
{
	english.Words({u"Verb"}).Mean(u"take", u"Speaking");            // "take the floor"
	english.IsRarer(english.LexicalClass(u"bus stop/Bus stop"), 1); // "the bus stops here"

	CFixedExpressions expressions(english, u"Russian");
	expressions.AddCollocation(u"take part", u"take/Taking", u"part/Participation",
	                           {u"принимать участие", u"принять участие"});
	expressions.AddTerm(u"central bank", u"central/Central", u"bank/MoneyHouse", u"CentralBank");
	expressions.AddIdiom(u"take the floor", u"take/Speaking", u"floor/Floor", u"Singular, WithDefiniteArticle");
	expressions.AddShapes();
	// This call takes the object as an rvalue, so it comes last.
	std::move(expressions).AddTranslations();
}

#include "languages/english/English.h"

// Verbs that are more than a line of the vocabulary.
void English::DescribeVerbs(CLanguage& english)
{
	const CWords verb = english.Words({u"Verb"});
	verb(u"be", {u"Existence"});
	for (const std::u16string_view lemma : {u"can", u"could", u"may"})
		verb(lemma, {u"Ability"});
	for (const std::u16string_view lemma : {u"must", u"should"})
		verb(lemma, {u"Duty"});
}

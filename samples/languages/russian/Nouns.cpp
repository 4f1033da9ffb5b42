#include "languages/russian/Russian.h"

void Russian::DescribeNouns(CLanguage& russian)
{
	const CWords man = russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"});
	man(u"мужчина", {u"Man"});
	man(u"мальчик", {u"Boy"});
	man(u"учитель", {u"Teacher"});
	man.UsedAs(u"BeforeName")(u"доктор", {u"Doctor"});
	man.Guessed(u"блогер", {u"Blogger"});

	const CWords woman = russian.Words({u"Noun", u"CommonNoun", u"Feminine", u"Animate"});
	woman(u"женщина", {u"Woman"});
	woman(u"девочка", {u"Girl"});
	woman(u"кошка", {u"Cat"});
	woman(u"собака", {u"Dog"});

	const CWords creature = russian.Words({u"Noun", u"CommonNoun", u"Neuter", u"Animate"});
	creature(u"животное", {u"Animal"});

	const CWords masculine = russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Inanimate"});
	masculine(u"стол", {u"Table"});
	masculine(u"цветок", {u"Flower"});
	masculine(u"сад", {u"Garden"});
	masculine(u"берег", {u"Riverside"});
	masculine(u"банк", {u"MoneyHouse"});
	masculine(u"ключ", {u"Key", u"Spring"});
	russian.MeansSeldom(u"ключ/Spring");
	masculine(u"ответ", {u"Answer"});

	const CWords feminine = russian.Words({u"Noun", u"CommonNoun", u"Feminine", u"Inanimate"});
	feminine(u"книга", {u"Book"});
	feminine(u"пила", {u"Saw"});
	feminine(u"лодка", {u"Boat"});
	feminine(u"река", {u"River"});
	feminine(u"земля", {u"Land"});

	const CWords neuter = russian.Words({u"Noun", u"CommonNoun", u"Neuter", u"Inanimate"});
	neuter(u"письмо", {u"Letter"});
	neuter.Derive(u"авиаписьмо", u"письмо/Letter").SplitPoints = {4};
	russian.Words({u"Prefix"})(u"авиа", {u"Tool"});
	neuter(u"слово", {u"Word"});
	neuter(u"собрание", {u"Meeting"});
	neuter(u"участие", {u"Participation"});

	const CWords pluralOnly = russian.Words({u"Noun", u"CommonNoun", u"Inanimate"});
	pluralOnly(u"деньги", {u"Money"});

	russian.Words({u"Noun", u"BeforeNumber"}).Rigid(u"рис.", {u"Text"});
	russian.Words({u"Noun", u"AfterNumber"}).Rigid(u"км", {u"Kilometre"});

	// A word that lives on in idioms only.
	pluralOnly.Rigid(u"баклуши", {u"Tool"});
	russian.LexicalClass(u"баклуши/Tool").IsIdiomatic = true;
	russian.LexicalClass(u"баклуши/Tool").IsNormal = false;

	const CWords surname = russian.Words({u"Noun", u"ProperNoun", u"Masculine", u"Animate"});
	surname(u"Браун", {u"Brown"});
}

#include "languages/Language.h"

// What can be said in any language. A text is translated through the classes that its words have in both languages.
void DescribeMeanings(CLanguage& language)
{
	language.AddMeanings({}, {u"Anything"});
	language.AddMeanings(u"Anything", {u"Being", u"Thing", u"Place", u"Event", u"Process", u"Quality", u"Quantity"});

	language.AddMeanings(u"Being", {u"Human", u"Animal"});
	language.AddMeanings(u"Human", {u"Man", u"Woman", u"Boy", u"Girl", u"Teacher", u"Doctor", u"Brown"});
	language.AddMeanings(u"Animal", {u"Cat", u"Dog"});

	language.AddMeanings(u"Thing", {u"Text", u"Tool", u"Plant", u"Money"});
	language.AddMeanings(u"Text", {u"Book", u"Letter"});
	language.AddMeanings(u"Tool", {u"Saw", u"Boat", u"Table"});
	language.AddMeanings(u"Plant", {u"Flower"});

	language.AddMeanings(u"Place", {u"Garden", u"River", u"Riverside", u"MoneyHouse"});
	language.AddMeanings(u"Event", {u"Meeting", u"Participation", u"Answer"});

	language.AddMeanings(u"Process", {u"State", u"Perception", u"Communication", u"Transfer", u"Action"});
	language.AddMeanings(u"State", {u"Existence", u"Sleeping", u"Lying", u"Wanting"});
	language.AddMeanings(u"Perception", {u"Seeing", u"Reading"});
	language.AddMeanings(u"Communication", {u"Saying", u"Asking", u"Writing"});
	language.AddMeanings(u"Transfer", {u"Giving", u"Taking", u"Buying"});
	language.AddMeanings(u"Action", {u"Coming", u"Opening"});

	language.AddMeanings(u"Quality", {u"Age", u"Size"});
	language.AddMeanings(u"Age", {u"Old", u"New"});
	language.AddMeanings(u"Size", {u"Big", u"Small", u"Short"});
	language.AddMeanings(u"Quantity", {u"One", u"Two", u"Three", u"Five"});

	// What only ties other meanings together.
	language.AddMeanings({}, {u"Grammar"});
	language.Meaning(u"Grammar").IsGrammatical = true;
	language.AddMeanings(u"Grammar", {u"Person", u"Reference", u"Relation", u"Connection"});
	language.AddMeanings(u"Person", {u"Speaker", u"Listener", u"Mentioned"});
	for (const auto& [person, scope] :
	     {std::pair(u"Speaker", u"Human"), {u"Listener", u"Human"}, {u"Mentioned", u"Anything"}}) {
		language.Meaning(person).IsPronoun = true;
		language.Meaning(person).Hyperonym = CLanguage::CClass::THyperonym::Pronoun;
		language.Meaning(person).HyperonymScope = &language.Meaning(scope);
	}
	language.AddMeanings(u"Reference", {u"Definite", u"Indefinite", u"Pointing", u"Relating", u"Choice"});
	language.AddMeanings(u"Relation", {u"Inside", u"Surface", u"Nearness", u"Origin", u"Belonging", u"Agent", u"Aim"});
	language.AddMeanings(u"Connection", {u"Addition", u"Contrast", u"Alternative", u"Example"});

	language.Header.RootClass = language.Meaning(u"Anything").Number;
	language.Header.GrammaticalRootClass = language.Meaning(u"Grammar").Number;
}

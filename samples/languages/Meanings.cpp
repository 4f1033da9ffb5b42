/*
 * Builds the tree of semantic classes that the grammar refers to by name, along with the
 * categories of semantemes. Ordinary meanings hang below Anything and those that only tie others
 * together below Grammar; the numbers of these two roots go into the header at the end. Each
 * parent has to be added before its children, and no name may be used for two classes. The
 * CLanguage constructor calls this before it makes the vocabulary, since words copy the pronoun
 * and hyperonym settings of their meanings when they are added.
 */
#include "languages/AdverbialClauses.h"
#include "languages/Groups.h"
#include "languages/Prepositions.h"

// What can be said in any language. A text is translated through the classes that its words have in both languages.
// Here stand those that the grammar needs; the outlines of the vocabulary have all others.
void DescribeMeanings(CLanguage& language)
{
	// The empty parent makes this a root.
	language.AddMeanings({}, {u"Anything"});
	language.AddMeanings(u"Anything", {u"Entity", u"Process", u"Quality", u"Quantity", u"PlaceInRow", u"Circumstance",
	                                   u"Reference", u"Exclamation", u"OtherCase", u"HalfMore"});
	language.AddMeanings(u"Entity", {u"Being", u"Thing", u"Place", u"Event", u"Person", u"Measure", u"Period"});
	language.AddMeanings(u"Being", {u"Human", u"Animal"});
	language.AddMeanings(u"Human", {u"Rank", u"Blogger", u"Brown", u"TheYounger", u"TheElder", u"Who", u"Whose",
	                                u"Someone", u"Everyone", u"Others", u"Nobody", u"WhoDoesSo"});
	language.AddMeanings(u"Thing", {u"Text", u"Tool", u"Plant", u"Money", u"Unknown", u"Name", u"Sign", u"Gap"});
	language.AddMeanings(u"Text", {u"Phrase", u"Address", u"ItemMark", u"Footnote"});
	language.AddMeanings(u"Phrase", {u"Sentence", u"Label", u"Quotation", u"Parenthesis"});
	language.AddMeanings(u"Sentence", {u"Question"});
	language.AddMeanings(u"Quotation", {u"QuotedQuestion", u"QuotedCry"}); // with a mark of its own
	language.AddMeanings(u"Sign", {u"Dollar", u"Euro", u"Pound", u"Percent", u"Kilometre"});
	// A parent may be given more children in a later call, as Entity is here; only the names of
	// the children must be new.
	language.AddMeanings(u"Entity", {u"RestOfList"});
	language.AddMeanings(u"RestOfList", {u"SoOn", u"TheLike", u"AndSoOn", u"AndOthers"});
	language.AddMeanings(u"Place", {u"Locality", u"Institution"});
	language.AddMeanings(u"Institution", {u"Incorporated", u"CorporationByName", u"CompanyByName", u"LimitedByName",
	                                      u"BrothersByName"}); // what firms have behind their names

	language.AddMeanings(u"Process", {u"State", u"Perception", u"Communication", u"Transfer", u"Action"});
	language.AddMeanings(u"State", {u"Existence", u"BeingHere", u"Ability", u"Duty"});
	language.AddMeanings(u"Duty", {u"Advisability"}); // "should"
	language.AddMeanings(u"Communication", {u"Speaking"});

	language.AddMeanings(u"Quality",
	                     {u"Age", u"Size", u"Regrettableness", u"OtherThanThat", u"Additional", u"NoOther"});
	// AnyNumber stands for a number without a class of its own. It is tied to Year further down.
	language.AddMeanings(u"Quantity", {u"One",       u"Two",      u"Three",    u"Four",     u"Five",       u"Six",
	                                   u"Seven",     u"Eight",    u"Nine",     u"Ten",      u"AnyNumber",  u"Many",
	                                   u"Several",   u"NotMany",  u"HowMany",  u"Both",     u"OneAndHalf", u"Bound",
	                                   u"Thousands", u"Millions", u"Billions", u"Trillions"});
	language.AddMeanings(u"Circumstance",
	                     {u"Moment", u"Spot", u"Where", u"Whither", u"Whence", u"Why", u"How", u"HowMuchAsked",
	                      u"HowMuchSo", u"Already", u"Much", u"Manner", u"Rate", u"OfSentence"});
	language.AddMeanings(u"Exclamation", {u"GoingOn"}); // "But he sleeps."
	language.AddMeanings(u"GoingOn", {u"AndNow", u"AndWhatOf", u"ButNow", u"SoNow", u"OrElse", u"HowCome"});
	language.AddMeanings(u"HowMuchSo", {u"MoreSo", u"LessSo"}); // "sleeps more"
	language.AddMeanings(u"OfSentence", {u"Insistence", u"BothAlike"});
	language.AddMeanings(u"Manner", {u"CompareWith", u"AmongThem", u"Respectively", u"AsOpposedTo", u"SoCalled"});
	language.AddMeanings(u"Moment", {u"Year", u"ClockTime", u"When", u"Today", u"Yesterday", u"Tomorrow", u"Now"});
	language.AddMeanings(u"Spot", {u"Here", u"There"});
	// All gets children of its own below, BothOfThem and HalfOfIt.
	language.AddMeanings(u"Reference",
	                     {u"Pointing", u"PointingAway", u"Choice", u"Every", u"All", u"Another", u"SameOne", u"Such",
	                      u"WhatA", u"SomeOrOther", u"Whichever", u"NotAny", u"ManyOfThem"});

	// The category goes first, because the next line asks for its semanteme by name.
	language.Semantemes.AddCategory(u"Animacy", {{u"Animate"}});
	// Being already has children by now. That makes no difference to them, as addClass copies only
	// the grammatical marks from a parent and not its semantemes.
	language.Meaning(u"Being").Semantemes = language.Semantemes.Semantemes({u"Animate"});
	// Nominalize asks for Timeless by this name when it makes a noun from a verb.
	language.Semantemes.AddCategory(u"Tense", {{u"Past"}, {u"Present"}, {u"Future"}, {u"Timeless"}});
	language.Semantemes.AddCategory(u"Course", {{u"Ongoing"}});   // "was reading"
	language.Semantemes.AddCategory(u"Reality", {{u"Supposed"}}); // "would read"
	language.Semantemes.AddCategory(u"View", {{u"Undergone"}});   // "was seen by the dog": told of whom it is done to
	language.Semantemes.AddCategory(u"Completeness",
	                                {{u"OfNobody"}}); // "… reads a book": the sentence fell into pieces
	AddMeaningsOfPieces(language);
	language.Semantemes.AddCategory(u"Polarity", {{u"Negative"}});
	// Semantemes and classes are kept apart, so Definiteness, Definite and Indefinite can also be
	// classes under Grammar below. The same goes for Degree and Question.
	language.Semantemes.AddCategory(u"Definiteness", {{u"Definite"}, {u"Indefinite"}});
	// A rule in AddMeaningOfGroups sets Plural for the listener in "one of you", where the word
	// itself needn't show that there are several.
	language.Semantemes.AddCategory(u"Number", {{u"Singular"}, {u"Plural"}});
	language.Semantemes.AddCategory(u"Sex", {{u"Male"}, {u"Female"}, {u"Neither"}}); // of whom only a pronoun tells
	language.Semantemes.AddCategory(u"Intention", {{u"Question"}, {u"Command"}});    // mostly something is just stated
	language.Semantemes.AddCategory(u"Degree",
	                                {{u"Comparative"}, {u"Superlative"}, {u"High"}, {u"Equal"}, {u"Utmost"}});

	// What may stand for any of a kind.
	using enum CLanguage::CClass::THyperonym;
	// Sets how a meaning stands for others and the class within which it may do so. Both classes
	// must exist already. Only Pronoun turns on IsPronoun: Speaker with the scope Human becomes a
	// pronoun for humans, while Unknown with UnknownWord gets a scope but no such mark.
	const auto standFor = [&](std::u16string_view name, CLanguage::CClass::THyperonym as, std::u16string_view scope) {
		language.Meaning(name).IsPronoun = as == Pronoun;
		language.Meaning(name).Hyperonym = as;
		language.Meaning(name).HyperonymScope = &language.Meaning(scope);
	};
	// Being listed here only makes the classes. A new pronoun also has to go into one of the two
	// loops below, or it stays an ordinary meaning without a scope.
	language.AddMeanings(u"Person", {u"Speaker", u"Listener", u"Mentioned", u"Relating", u"What", u"Shown",
	                                 u"Something", u"OtherOne", u"Everything", u"Nothing", u"Oneself", u"EachOther",
	                                 u"ThatWhich", u"OneOfKind"});
	// These stay ordinary things: none of them is passed to standFor.
	language.AddMeanings(u"Thing", {u"SomethingToEat", u"SomethingToDrink", u"SomethingToRead"});
	// Speaker and Listener stand for humans only, while the pronouns in the next loop may stand
	// for anything below Entity, such as a thing or a place.
	for (const std::u16string_view name : {u"Speaker", u"Listener"})
		standFor(name, Pronoun, u"Human");
	for (const std::u16string_view name :
	     {u"Mentioned", u"Relating", u"What", u"Shown", u"Something", u"OtherOne", u"Everything", u"Nothing",
	      u"Oneself", u"EachOther", u"ThatWhich", u"OneOfKind"})
		standFor(name, Pronoun, u"Entity");
	// The names come from the list that DescribeGroups later compares with the parents of words,
	// so the two can't drift apart.
	for (const std::u16string& part : GetPartsOfGroups()) {
		language.AddMeanings(u"Person", {part});
		standFor(part, Pronoun, u"Entity");
	}
	// Both were added under Thing, but their scope is the wider Entity, so an unknown word or a
	// name can also stand for a being or a place.
	for (const std::u16string_view name : {u"Unknown", u"Name"})
		standFor(name, UnknownWord, u"Entity");
	// Entities, processes, qualities and manners each have an unknown word of their own, so that
	// one of them stands only for its own kind. The last three get their scope below, once their
	// classes exist.
	language.AddMeanings(u"Process", {u"Repeating", u"UnknownProcess"});
	language.AddMeanings(u"Quality", {u"UnknownQuality"});
	language.AddMeanings(u"How", {u"UnknownManner", u"Never", u"NeverAfterAll", u"HowOftenAsked", u"HowLongAsked",
	                              u"HowManyTimesAsked"});
	language.AddMeanings(u"Manner", {u"InPerson"});
	language.AddMeanings(u"All", {u"BothOfThem", u"HalfOfIt"});
	language.AddMeanings(u"When", {u"AtWhatTime"});
	language.AddMeanings(u"Where", {u"HowFarAsked", u"OfWhatColor", u"OfWhatSize"});
	// Does for processes what the pronouns above do for entities.
	standFor(u"Repeating", Pronoun, u"Process");
	standFor(u"UnknownProcess", UnknownWord, u"Process");
	standFor(u"UnknownQuality", UnknownWord, u"Quality");
	// The scope is How and not all of Circumstance, so an unknown manner doesn't stand for a place
	// or a moment.
	standFor(u"UnknownManner", UnknownWord, u"How");
	// Where a text only has "1996", its translation may say that this is a year.
	standFor(u"AnyNumber", Hyperonym, u"Year");

	// What only ties other meanings together.
	language.AddMeanings({}, {u"Grammar"});
	// Must come before the children are added, because addClass passes the mark on only at that
	// moment. Definite gets it through Definiteness, one step at a time.
	language.Meaning(u"Grammar").IsGrammatical = true;
	language.AddMeanings(
		u"Grammar", {u"Definiteness", u"Relation", u"Connection", u"PartOfVerb", u"Auxiliary", u"Negation", u"Degree"});
	language.AddMeanings(u"Definiteness", {u"Definite", u"Indefinite"});
	// Each relation becomes a class of the same name, so a relation can't share its name with any
	// other class here, Belonging and Agent included.
	for (const CRelation& relation : GetRelations())
		language.AddMeanings(u"Relation", {relation.Name});
	language.AddMeanings(u"Relation", {u"Belonging", u"Agent"});
	language.AddMeanings(u"Connection",
	                     {u"Addition", u"Contrast", u"Comparison", u"Alternative", u"Example", u"Enhancement"});
	// The kinds of adverbial clauses join the connections above under the same rule: a name
	// already taken stops the whole description.
	for (const std::u16string& kind : GetAdverbialClauses())
		language.AddMeanings(u"Connection", {kind});

	// These are the two classes that were added without a parent.
	language.Header.RootClass = language.Meaning(u"Anything").Number;
	language.Header.GrammaticalRootClass = language.Meaning(u"Grammar").Number;
}

/*
 * Lets «этот» or «мой» stand for a whole noun phrase, in reading as in wording. Each such word
 * gets a second, rarer meaning under OneOfKind, which is tied to certain forms. Reading turns it
 * into the nameless noun "#OneOfKind" with a child that keeps what the word told: whose it is, or
 * which one. Wording goes the other way: the nameless noun takes its gender, and at times its
 * number, from a noun nearby, and an ellipsis template then leaves it out. The tables of words are
 * shared by the functions that add, describe and read them, and the class names built from them
 * have to match.
 */
#include "dictionary/forms/Punctuator.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Красный», «этот», «моя»: a thing whose kind was named before has no noun, only the words beside it.
namespace {

// Word also makes the class name, as in "этот/OneOfKind"; Meaning is the class of the Reference
// child that reading puts below the nameless noun.
struct CPointer {
	std::u16string_view Word, Meaning;
};
constexpr CPointer pointers[] = {{u"этот", u"Pointing"}, {u"тот", u"PointingAway"}};
// Owner is only the second half of a class name: «мой» and Speaker give "мой/Speaker". Number is
// that of the owner and not of the thing: «наш» has a plural owner even where it stands for one
// thing.
struct CPossessive {
	std::u16string_view Word, Owner, Number;
};
// «свой» can't be listed here, for its owner depends on who acts in the clause. The functions
// below name it on its own.
constexpr CPossessive possessives[] = {{u"мой", u"Speaker", u"Singular"},
                                       {u"твой", u"Listener", u"Singular"},
                                       {u"наш", u"Speaker", u"Plural"},
                                       {u"ваш", u"Listener", u"Plural"}};

} // namespace

// «Я возьму эту», «этот зонт мой»: mostly a noun follows.
void Russian::AddWordsForOnes(CLanguage& russian)
{
	// The meaning has to be added first, as the next step finds it by the name "word/OneOfKind" to
	// make it rarer.
	const auto standsAlone = [&](std::u16string_view kind, std::u16string_view word) {
		russian.Words({u"Pronoun", kind}).Unusual().Mean(word, u"OneOfKind");
		russian.IsRarer(russian.LexicalClass(std::u16string(word) + u"/OneOfKind"), 3);
	};
	for (const CPointer& pointer : pointers)
		standsAlone(u"Demonstrative", pointer.Word);
	for (const CPossessive& possessive : possessives)
		standsAlone(u"Belonging", possessive.Word);
	standsAlone(u"Belonging", u"свой");
}

void Russian::DescribeOnes(CLanguage& russian)
{
	// Every word gets a level of its own, so that a condition for «мой» leaves «этот» as it is.
	const auto standsAlone = [&](std::u16string_view word, const std::u16string& form) {
		russian.LexicalClass(std::u16string(word) + u"/OneOfKind")
			.PrivateParadigmLevels.push_back(
				russian.SyntParadigms.AddLevel(u"Commonness", {{.Grammeme = u"AnyCommonness", .Condition = form}}));
	};
	// «Те» is plural and fails Singular, but a relative clause lets it in, and that only in
	// reading.
	for (const CPointer& pointer : pointers) // «возьми те, которые лежат на столе»
		standsAlone(pointer.Word, u"~Neuter, Singular | (WithRelativeClause, #Analysis)");
	for (const CPossessive& possessive : possessives)
		standsAlone(possessive.Word, u"Nominative");
	// The accusative is here because «свой» mostly stands for an object, as in «я возьму свой»; a
	// translation never words it so.
	standsAlone(u"свой", u"Singular, Nominative | Accusative, #Analysis"); // «у меня есть свой»
	using CItem = CEllipsisItemDescription;
	// It names neither slot nor condition, so whatever stands beside the noun fits, and any number
	// of such words may.
	const CItem anything = {.IsRepeatable = true};
	// An ellipsis needs a lexeme to leave out, and so a rigid noun "#OneOfKind" is made for it. A
	// translation first builds that noun with «красный» beside it, and then only «красный» is
	// written.
	russian.EllipsisTemplates.Add(
		{.Name = u"A noun that was named before",
	     .Items = {{.Lexeme = &russian.Words({u"Noun", u"CommonNoun"}).Rigid(u"#OneOfKind", {u"OneOfKind"}),
	                .Condition = u"Noun, #Synthesis",
	                .Members = {anything},
	                .Punctuators = GetPunctuatorSet(russian.Punctuator(u"Space"))}}});
}

// «Красный», but «эта книга моя», «моя машина больше твоей».
void Russian::AddWordingOfOnes(CLanguage& russian)
{
	// Once the noun is left out, a definite one with no quality, pointer, owner or place in a row
	// would have no word to stand for it. So it gets «тот»; «красный» has a quality and needs
	// none.
	const CCondition isOne = CheckSemanticClass(u"OneOfKind");
	AddWordingRule(
		russian, u"The one that is there", // «возьми тот слева»
		Production({isOne, CheckSemanteme(u"Definite"), CheckNot(HasRole(u"Quality")), CheckNot(HasRole(u"Reference")),
	                CheckNot(HasRole(u"Possessor")), CheckNot(HasRole(u"PlaceInRow"))},
	               NewChild(SetSemanticClass(u"PointingAway"), SetSlot(u"Reference"))));
	// In these slots the one is likened to the subject or placed beside it, and so it is taken to
	// be a thing of the same kind.
	const CCondition isLikeSubject = CheckOr({CheckSlot(u"Identity"), CheckSlot(u"Standard"), CheckSlot(u"InFront"),
	                                          CheckSlot(u"Beside"), CheckSlot(u"Rear")}); // «перед красной»
	// In «эта книга моя» the subject is feminine and singular, and «моя» takes both from it.
	AddLateWordingRule(
		russian, u"Another one like the subject",
		Production({CheckChild("subject", CheckSurfaceSlot(u"Subject")), CheckChild("one", {isOne, isLikeSubject})},
	               ModifyVariable(
					   "one", {CopyGrammarCategory("subject", u"Gender"), CopyGrammarCategory("subject", u"Number")})));
	// «Её машина чёрная, а моя белая».
	const CCondition isNamed = {CheckSurfaceSlot(u"Subject"), CheckGrammeme(u"Noun")};
	// Only the gender is copied, since the number is the one's own: after «её машина» there may
	// well be «а мои белые».
	AddLateWordingRule(russian, u"Another one like the subject of the clause before",
	                   Production({CheckConjunctionHead(NoVariable, CheckChild("named", isNamed)),
	                               CheckChild("one", {isOne, CheckSurfaceSlot(u"Subject")})},
	                              ModifyVariable("one", CopyGrammarCategory("named", u"Gender"))));
	// «Он потерял работу, но нашёл новую».
	const CCondition isThing = {CheckSurfaceSlot(u"Object"), CheckGrammeme(u"Noun"), CheckNot(isOne)};
	// The object before must be a real noun. Another nameless one would have no gender of its own
	// to lend.
	AddLateWordingRule(russian, u"Another one like the object of the clause before",
	                   Production({CheckConjunctionHead(NoVariable, CheckChild("named", isThing)),
	                               CheckChild("one", {isOne, CheckSurfaceSlot(u"Object")})},
	                              ModifyVariable("one", CopyGrammarCategory("named", u"Gender"))));
	// Here the one is joined to the noun itself and not to a clause, so the number is copied too.
	AddLateWordingRule(russian, u"Another one beside one that is named", // «моя сумка, не твоя»
	                   Production({CheckChild("named", {CheckGrammeme(u"Noun"), CheckNot(isOne)}),
	                               CheckChild("one", {isOne, CheckConjunctionHead("named")})},
	                              ModifyVariable("one", {CopyGrammarCategory("named", u"Gender"),
	                                                     CopyGrammarCategory("named", u"Number")})));
	// What is left without a noun to follow becomes masculine and inanimate. A one that was made
	// feminine above, like «новую» after «работу», fails the check for Masculine and keeps its
	// form.
	AddLateWordingRule(
		russian, u"Gender of a thing without its noun",
		Production({isOne, CheckNot(isLikeSubject), CheckGrammeme(u"Masculine"), CheckGrammeme(u"Inanimate")},
	               {SetGrammeme(u"Masculine"), SetGrammeme(u"Inanimate")}));
}

// «Эту» is "this one", «мой» "mine", «те, что …» "the ones that …".
void Russian::AddMeaningOfOnes(CLanguage& russian)
{
	// A description already tells which ones are meant, so «те, что …» becomes definite and gets
	// no pointer. Its class changes with that, and the reading of «тот» further down no longer
	// fits it.
	const CCondition isDescribed = {CheckSemanticClass(u"тот/OneOfKind"), HasRole(u"Description")};
	const CAction theOne = {SetSemanticClass(u"#OneOfKind/OneOfKind"), SetSemanteme(u"Definite")};
	// The plural is tried first and must be the only number the form shows; whatever else there is
	// counts as singular.
	AddAnalysisRule(russian, u"The ones that are described",
	                FirstOf({Production({isDescribed, ShowsOnly(u"Plural")}, {theOne, SetSemanteme(u"Plural")}),
	                         Production(isDescribed, {theOne, SetSemanteme(u"Singular")})}));
	// The owner is a copy of the agent, with its number and sex, put below the object as
	// Possessor: «я возьму свой» gives a thing owned by the speaker, hence "mine".
	const auto readOwn = [&](std::u16string name, const CCondition& owner, const CAction& reference) {
		const CCondition isOwn = {CheckSlot(u"Object"), CheckSemanticClass(u"свой/OneOfKind")};
		AddAnalysisRule(
			russian, std::move(name),
			Production({CheckChild("who", {CheckSlot(u"Agent"), owner}), CheckChild("own", isOwn)},
		               ModifyVariable("own", {SetSemanticClass(u"#OneOfKind/OneOfKind"), SetSemanteme(u"Singular"),
		                                      NewChild(CopyExactClass("who"),
		                                               {SetSlot(u"Possessor"), CopySemanticCategory("who", u"Number"),
		                                                CopySemanticCategory("who", u"Sex"), reference})})));
	};
	readOwn(u"My own one", SpeaksOrListens(), {}); // «я возьму свой»
	// The two conditions exclude each other, so one agent never gets both readings. A third
	// person's owner is also tied to the agent, or «он возьмёт свой» could be about another man's.
	readOwn(u"His own one", CheckNot(SpeaksOrListens()), AddController("who"));
	const auto read = [&](std::u16string_view word, std::u16string_view meaning, std::u16string_view role,
	                      const CAction& number) {
		// The number given here goes to the child, while that of the thing is set outside: «наши»
		// has a plural owner and plural things, «наш» a plural owner and one thing.
		const CAction one = {SetSemanticClass(u"#OneOfKind/OneOfKind"),
		                     NewChild(SetSemanticClass(meaning), {SetSlot(role), number})};
		AddAnalysisRule(russian, u"Thing that is called " + std::u16string(word),
		                Provided(CheckSemanticClass(std::u16string(word) + u"/OneOfKind"),
		                         FirstOf({Production(ShowsOnly(u"Plural"), {one, SetSemanteme(u"Plural")}),
		                                  Production({}, {one, SetSemanteme(u"Singular")})})));
	};
	for (const CPointer& pointer : pointers)
		read(pointer.Word, pointer.Meaning, u"Reference", {});
	for (const CPossessive& possessive : possessives)
		read(possessive.Word, std::u16string(possessive.Word) + u"/" + std::u16string(possessive.Owner), u"Possessor",
		     SetSemanteme(possessive.Number));
}

/*
 * Clauses that tell an amount by a verb or verb-like word with a genitive are given their words,
 * their government and their meaning here. One table ties the steps together: its class names are
 * those the words get when they are entered, so the words have to be there before the government
 * is hung on them. The rules of analysis then move the amount from the verb to the noun, and leave
 * a plain clause of having or existing.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Времени мало», «людей было много», «мне не хватает денег»: how much there is, or somebody has.
namespace {

struct CAmount {
	std::u16string_view Class;
	std::u16string_view Quantity;
};
// The name before the slash is the word and the one after it the meaning, as they are given to
// Mean below; a row that matches no entered word would name no such class.
constexpr CAmount amounts[] = {{u"мало/Existence", u"NotMany"},
                               {u"много/Existence", u"Many"},
                               {u"достаточно/Existence", u"EnoughOfIt"},
                               {u"хватать/Existence", u"EnoughOfIt"},
                               {u"хватить/Existence", u"EnoughOfIt"}};

} // namespace

void Russian::AddWordsOfAmounts(CLanguage& russian)
{
	// They don't inflect, but are entered as verbs so that they can head a clause and take the
	// government below.
	const CWords uninflected =
		russian.Words({u"Verb", u"Participle", u"Short", u"Singular", u"Neuter"}).OfOneForm().Unusual();
	for (const std::u16string_view word : {u"мало", u"много", u"достаточно"})
		uninflected.Mean(word, u"Existence");
	russian.Words({u"Verb", u"Imperfective"}).Unusual().Mean(u"хватать", u"Existence");
	russian.Words({u"Verb", u"Perfective"}).Unusual().Mean(u"хватить", u"Existence");
}

void Russian::DescribeAmounts(CLanguage& russian)
{
	// «Не хватало» passes as neuter past and «не хватает» as third person, while «хватаю» fits
	// neither.
	const std::u16string impersonal =
		u"Active, Singular, (Neuter, Past | LikeAdjective) | (Finite, ~Past, ThirdPerson), #Analysis";
	const CSlotInstanceDescription thing = {u"Complement", u"Bare, InGenitive"};
	// «Мне не хватает денег» fills both slots of the first pattern. «Времени мало» has nobody in
	// the dative and takes the second, whose -512 keeps it behind where both would fit.
	const CParadigmLevel level = russian.SyntParadigms.AddLevel(
		u"Government",
		{{.Grammeme = u"Befalling", .Slots = {{u"Experiencer", u"~#DefaultFiller"}, thing}, .Condition = impersonal},
	     {.Grammeme = u"Befalling", .Slots = {thing}, .Condition = impersonal, .Quality = -512}});
	for (const CAmount& amount : amounts)
		russian.LexicalClass(amount.Class).PrivateParadigmLevels.push_back(level);
}

void Russian::AddMeaningOfAmounts(CLanguage& russian)
{
	const CCondition isThing = {CheckSlot(u"Object"), CheckSurfaceSlot(u"Complement")};
	const CCondition isOwner = {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Nearness")}), IsSomebody()};
	// «Тебя» passes as a pronoun, and so does one person, somebody's people or kin. «Врачей» is
	// plural with no possessor, so «не хватает врачей» stays an amount.
	const CCondition isSomebodyKnown =
		CheckOr({CheckGrammeme(u"Personal"),
	             {CheckSemanticClass(u"Being"),
	              CheckOr({CheckSemanteme(u"Singular"), HasRole(u"Possessor"), IsAny({u"Kinsman", u"Kinswoman"})})}});
	// Needing already holds the negation, so the polarity is put back to its default, or it would
	// be told twice. With its class changed, the clause no longer fits the rule for amounts below.
	AddAnalysisRule(russian, u"How many are missing", // «нам не хватает двух стульев»
	                Production({CheckSemanticClass(u"хватать/Existence"), CheckSemanteme(u"Negative"),
	                            HasRole(u"Agent"), HasRole(u"Object", HasRole(u"Quantity"))},
	                           {SetSemanticClass(u"Needing"), Default({u"Polarity"})}));
	AddAnalysisRule(russian, u"Whom somebody misses", // «мне тебя не хватает»
	                Production({CheckSemanticClass(u"хватать/Existence"), CheckSemanteme(u"Negative"),
	                            HasRole(u"Agent"), HasRole(u"Object", isSomebodyKnown)},
	                           {SetSemanticClass(u"MissingSomebody"), Default({u"Polarity"})}));
	for (const auto& [word, quantity] : amounts) {
		// The quantity becomes a child of the noun, whose role depends on the clause: object of
		// having, agent of existing.
		const auto counted = [&](std::u16string_view role) {
			return ModifyVariable("thing", {SetSlot(role), SetSemanteme(u"Indefinite"),
			                                NewChild(SetSemanticClass(quantity), SetSlot(u"Quantity"))});
		};
		const CCondition isAmount = {CheckSemanticClass(word), CheckChild("thing", isThing)};
		// The case with an owner has to come first, as the second asks for less and would take its
		// clauses, too. «Времени мало» has no owner: time becomes the agent of existence, with
		// NotMany as its quantity.
		AddAnalysisRule(russian, u"Amount told by " + std::u16string(word),
		                FirstOf({Production({isAmount, CheckChild("owner", isOwner)},
		                                    {SetSemanticClass(u"быть/Having"), counted(u"Object"),
		                                     ModifyVariable("owner", SetSlot(u"Agent"))}),
		                         Production(isAmount, {SetSemanticClass(u"быть/Existence"), counted(u"Agent")})}));
	}
	// «Народ» is singular in form, so its number is cleared before the plural is set. The quantity
	// can be one that the rules above have just put below it.
	AddAnalysisRule(russian, u"How many people", // «в парке много народу»
	                Production({CheckSemanticClass(u"народ/ThePeople"), HasRole(u"Quantity")},
	                           {Default({u"Number"}), SetSemanteme(u"Plural")}));
}

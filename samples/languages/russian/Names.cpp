/*
 * In «меня зовут Анна» unnamed people call somebody something, and this code turns that into "my
 * name is Anna" and back. Analysis puts a new TheName below the verb and makes the person its
 * Possessor; wording removes that node and returns the person to the verb as Object. The frames of
 * the verb limit which sentences are read so. Short calls such as «мам» are entered as further
 * forms of known nouns.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Меня зовут Анна», «как тебя зовут?»: in other languages this is somebody's name.
void Russian::AddVerbOfNames(CLanguage& russian)
{
	russian.Words({u"Verb", u"Imperfective"}).Unusual().Mean(u"звать", u"Existence");
}

// «Мам, где ты?»: who is called loses the last vowel.
void Russian::AddWordsOfCalls(CLanguage& russian)
{
	constexpr std::tuple<std::u16string_view, std::u16string_view, std::u16string_view> calls[] = {
		{u"мам", u"Feminine", u"мама/Mom"},
		{u"пап", u"Masculine", u"папа/Dad"},
		{u"бабуль", u"Feminine", u"бабуля/Grandmother"}};
	for (const auto& [name, gender, lexicalClass] : calls)
		russian.Words({u"Noun", u"CommonNoun", gender, u"Animate", u"Singular", u"Nominative", u"ThirdPerson"})
			.Another(name, lexicalClass)
			.IsFlective = false;
}

void Russian::DescribeNames(CLanguage& russian)
{
	// Nobody in particular does the calling, hence the third person plural. The frame without a
	// name is for questions, where «как» stands for it.
	const std::u16string bySomebody = u"Active, Plural, ThirdPerson";
	russian.LexicalClass(u"звать/Existence")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Naming", .Slots = {{u"Object"}, {u"Predicative"}}, .Condition = bySomebody},
	                        {.Grammeme = u"Naming", .Slots = {{u"Object"}}, .Condition = bySomebody + u", Question"}}));
}

void Russian::AddMeaningOfNames(CLanguage& russian)
{
	const CAction name = NewChild(SetSemanticClass(u"TheName"), {SetSlot(u"Agent"), SetSemanteme(u"Singular"),
	                                                             AttachChild("named", SetSlot(u"Possessor"))});
	const CCondition tells = {CheckSemanticClass(u"звать/Existence"), CheckChild("named", CheckSlot(u"Object"))};
	// In «как тебя зовут?» there is no Identity yet, so «как» is turned into What and takes that
	// slot, which gives "what is your name".
	AddAnalysisRule(
		russian, u"Somebody's name",
		FirstOf({Production({tells, HasRole(u"Identity")}, name),
	             Production({tells, CheckChild("how", CheckSemanticClass(u"How"))},
	                        {ModifyVariable("how", {SetSemanticClass(u"What"), SetSlot(u"Identity")}), name})}));
}

void Russian::AddWordingOfNames(CLanguage& russian)
{
	const CCondition isName = {CheckSemanticClass(u"TheName"), CheckChild("named", CheckSlot(u"Possessor"))};
	const auto tells = [&](std::u16string_view nameAs, const CCondition& other) {
		return CCondition{CheckSemanticClass(u"Existence"), CheckChild("name", {CheckSlot(nameAs), isName}), other};
	};
	// The person hangs below the name, so he is moved to the verb before the name is deleted.
	const CAction call = {SetSemanticClass(u"звать/Existence"), AttachChild("named", SetSlot(u"Object")),
	                      DeleteVariable("name")};
	const CAction ask = {call, ModifyVariable("what", {SetSemanticClass(u"How"), SetSlot(u"Manner")})};
	const CCondition isWhat = CheckChild("what", CheckSemanticClass(u"What"));
	// Questions come first: a What in the Identity slot would also satisfy the last case, and
	// would then never become «как».
	AddWordingRule(russian, u"Somebody's name",
	               FirstOf({Production(tells(u"Agent", isWhat), ask), Production(tells(u"Identity", isWhat), ask),
	                        Production(tells(u"Agent", HasRole(u"Identity")), call)}));
}

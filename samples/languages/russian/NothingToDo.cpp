/*
 * One Russian word such as «нечего» says both that something is missing and that a deed can't be
 * done for want of it. Analysis unfolds it into having or being, the missing thing and a deed in
 * the slot ForPurpose; wording folds this up again, though only into «нечего» and «некому». The
 * table feeds the vocabulary, the frames and the analysis, so a new row reaches these three but
 * not the wording.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Мне нечего надеть», «здесь негде сесть»: one word for what isn't there to do it to. Others have nothing to wear.
namespace {

struct CLack {
	std::u16string_view Word;
	std::u16string_view Missing;
	std::u16string_view Role = {}; // of what is missing, where more than the verb tells it
};
constexpr CLack lacks[] = {{u"нечего", u"Nothing"},
                           {u"некого", u"Nobody"},
                           {u"некому", u"Nobody"},
                           {u"негде", u"Place"},
                           {u"некуда", u"Place"},
                           {u"нечем", u"Nothing", u"Instrument"},
                           {u"не с кем", u"Nobody", u"Company"},
                           {u"не о чем", u"Nothing", u"Topic"},
                           {u"не у кого", u"Nobody"}};

// This has to give the same name that AddWordsOfLack creates from the word and its meaning, for
// example "негде/Ability".
std::u16string classOf(const CLack& lack) { return std::u16string(lack.Word) + u"/Ability"; }

} // namespace

void Russian::AddWordsOfLack(CLanguage& russian)
{
	const CWords word = russian.Words({u"Verb", u"Participle", u"Short", u"Singular", u"Neuter"}).OfOneForm().Unusual();
	for (const CLack& lack : lacks)
		word.Mean(lack.Word, u"Ability");
}

void Russian::DescribeLack(CLanguage& russian)
{
	// One level is made and shared by the whole table. Its first frame takes somebody and an
	// infinitive, the second a deed alone.
	const CParadigmLevel level = russian.SyntParadigms.AddLevel(
		u"Government", {{.Grammeme = u"Befalling",
	                     .Slots = {{u"Experiencer", u"~#DefaultFiller"}, {u"Infinitive", u"AsFullInfinitive"}}},
	                    {.Grammeme = u"Befalling", .Slots = {{u"Deed"}}}});
	for (const CLack& lack : lacks)
		russian.LexicalClass(classOf(lack)).PrivateParadigmLevels.push_back(level);
}

void Russian::AddMeaningOfLack(CLanguage& russian)
{
	for (const CLack& lack : lacks) {
		// Nothing and Nobody deny by themselves. A place doesn't, so for «негде» the verb is made
		// negative and the place a single indefinite one: "there isn't a place to sit".
		const bool isPlace = lack.Missing == u"Place";
		const auto name = [&](std::u16string_view role) {
			return NewChild(
				SetSemanticClass(lack.Missing),
				{SetSlot(role), isPlace ? SetSemanteme(u"Singular") : CAction(), SetSemanteme(u"Indefinite")});
		};
		const CAction deny = isPlace ? SetSemanteme(u"Negative") : CAction();
		// «Нечем» has the role Instrument, so a second Nothing is put below the deed in that slot.
		// «Нечего» has no role, and its deed gets nothing here.
		const CAction takesPart =
			lack.Role.empty() ? CAction() : NewChild(SetSemanticClass(lack.Missing), SetSlot(lack.Role));
		const CAction forDeed = ModifyVariable("deed", {SetSlot(u"ForPurpose"), takesPart});
		const CCondition lacksIt = {CheckSemanticClass(classOf(lack)), CheckChild("deed", CheckSlot(u"Content"))};
		// «Мне нечего надеть» has an Agent, so it becomes having, with the missing thing as
		// Object. «Негде сесть» has none and becomes existence, with the missing thing as Agent.
		// The second case would match both, so it has to come last.
		AddAnalysisRule(
			russian, u"Lacking " + std::u16string(lack.Word),
			FirstOf({Production({lacksIt, HasRole(u"Agent")},
		                        {SetSemanticClass(u"быть/Having"), forDeed, name(u"Object"), deny}),
		             Production(lacksIt, {SetSemanticClass(u"быть/Existence"), forDeed, name(u"Agent"), deny})}));
	}
	// "Nobody to help", "nothing to eat": others hang the deed on what is missing.
	const CCondition isDeed = {CheckSlot(u"ForPurpose"), CheckNot(HasRole(u"Agent"))};
	// This looks for «быть» with a deed and not for the words of the table, so it works on what
	// the rules above have made. A deed with an Agent of its own is left alone.
	AddAnalysisRule(russian, u"What there is to do it",
	                Production({CheckSemanticClass(u"быть/Existence"), CheckChild("deed", isDeed),
	                            CheckChild("missing", CheckSlot(u"Agent"))},
	                           ModifyVariable("deed", NameAgain("missing"))));
}

void Russian::AddWordingOfLack(CLanguage& russian)
{
	for (const auto& [missing, word] :
	     {std::pair(u"Nothing", u"нечего/Ability"), std::pair(u"Nobody", u"некому/Ability")}) {
		// The word already denies, so the polarity goes back to its default and the missing thing
		// is deleted. The deed returns to Content, the slot where analysis looks for it.
		const CAction lack = {SetSemanticClass(word), Default({u"Polarity"}), DeleteVariable("missing"),
		                      ModifyVariable("deed", SetSlot(u"Content"))};
		const auto isMissing = [&](std::u16string_view role) {
			return CheckChild("missing", {CheckSlot(role), CheckSemanticClass(missing)});
		};
		const CCondition doesIt = CheckChild("it", CheckSlot(u"Agent")); // "nothing to do", "nobody to help"
		const auto lacking = [&](const CCondition& deed, const CAction& forget) {
			return Production({CheckSemanticClass(u"Existence"), isMissing(u"Agent"),
			                   CheckChild("deed", {CheckSlot(u"ForPurpose"), deed})},
			                  {forget, lack});
		};
		// The case that finds an Agent below the deed and deletes it goes before the one that asks
		// for nothing, which would match as well and leave that Agent standing.
		AddWordingRule(russian, u"There is " + std::u16string(missing) + u" to do it to",
		               FirstOf({Production({CheckSemanticClass(u"Having"), isMissing(u"Object"),
		                                    CheckChild("deed", CheckSlot(u"ForPurpose"))},
		                                   lack),
		                        lacking(doesIt, DeleteVariable("it")), lacking({}, {})}));
	}
	// This applies to a deed once it stands in Content below one of the two words and has no Agent
	// left.
	AddWordingRule(russian, u"What nobody can do",
	               Production({CheckSlot(u"Content"), CheckNot(HasRole(u"Agent")), CheckGrammeme(u"Verb"),
	                           IsBelow(IsAny({u"нечего/Ability", u"некому/Ability"}))},
	                          SetGrammeme(u"OfAnybody")));
}

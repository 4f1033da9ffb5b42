/*
 * Handles verbs that have no doer: those of changing light and weather, and «пахнуть». A table
 * drives the first group: AddVerbsOfSurroundings enters its words, DescribeSurroundings gives them
 * an impersonal form without slots, and AddMeaningOfSurroundings rewrites them as becoming
 * something. A smell is rewritten as the existence of a smell in both of its constructions. The
 * three functions find the same words through class names, which have to agree.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Темнеет», «похолодало», «пахнет дымом»: what happens around, and nobody does it.
namespace {

// The views do not own their text, so entries must point to something that lives as long as the
// table, as literals do. An empty Degree means that the quality is reached, not increased:
// «стемнело» is dark, «похолодало» is colder.
struct CChange {
	std::u16string_view Verb;
	std::u16string_view Aspect;
	std::u16string_view Quality;
	std::u16string_view Degree = {};
};
constexpr CChange changes[] = {{u"темнеть", u"Imperfective", u"Dark"},
                               {u"стемнеть", u"Perfective", u"Dark"},
                               {u"светать", u"Imperfective", u"Brightness"},
                               {u"холодать", u"Imperfective", u"Coldness", u"Comparative"},
                               {u"похолодать", u"Perfective", u"Coldness", u"Comparative"},
                               {u"теплеть", u"Imperfective", u"Warm", u"Comparative"},
                               {u"потеплеть", u"Perfective", u"Warm", u"Comparative"}};

// The ending must be the class that AddVerbsOfSurroundings gives: «темнеть» becomes
// «темнеть/ChangingAround».
std::u16string classOf(const CChange& change) { return std::u16string(change.Verb) + u"/ChangingAround"; }

} // namespace

void Russian::AddVerbsOfSurroundings(CLanguage& russian)
{
	for (const CChange& change : changes)
		russian.Words({u"Verb", change.Aspect}).Mean(change.Verb, u"ChangingAround");
	russian.Words({u"Verb", u"Imperfective"}).Mean(u"пахнуть", u"SmellingThere");
}

void Russian::DescribeSurroundings(CLanguage& russian)
{
	// «Похолодало» fits by the neuter past, «холодает» by the third person outside the past.
	const std::u16string impersonal = u"Active, Singular, (Neuter, Past) | (Finite, ~Past, ThirdPerson)";
	// One level serves all verbs of the table, as none of them has a slot to fill.
	const CParadigmLevel alone =
		russian.SyntParadigms.AddLevel(u"Government", {{.Grammeme = u"Befalling", .Condition = impersonal}});
	for (const CChange& change : changes)
		russian.LexicalClass(classOf(change)).PrivateParadigmLevels.push_back(alone);
	russian
		.LexicalClass(u"бывать/Becoming") // «зимой бывает холодно»
		.PrivateParadigmLevels.push_back(
			russian.SyntParadigms.AddLevel(u"Government", {{.Grammeme = u"Befalling",
	                                                        .Slots = {{u"Impression", u"Impressing, Ambient"}},
	                                                        .Condition = impersonal + u", #Analysis"}}));
	russian.LexicalClass(u"пахнуть/SmellingThere")
		.PrivateParadigmLevels.push_back(
			russian.SyntParadigms.AddLevel(u"Government", {{.Grammeme = u"Befalling",
	                                                        .Slots = {{u"Complement", u"Bare, InInstrumental"}},
	                                                        .Condition = impersonal}}));
}

void Russian::AddMeaningOfSurroundings(CLanguage& russian)
{
	// For «похолодало» this gives Becoming with a child Coldness in the slot Quality, marked
	// Comparative. For «стемнело» the empty action adds no degree. The verb in the title keeps the
	// names of the rules apart.
	for (const CChange& change : changes)
		AddAnalysisRule(russian, u"What becomes so: " + std::u16string(change.Verb),
		                Production(CheckSemanticClass(classOf(change)),
		                           {SetSemanticClass(u"Becoming"),
		                            NewChild(SetSemanticClass(change.Quality),
		                                     {SetSlot(u"Quality"),
		                                      change.Degree.empty() ? CAction() : SetSemanteme(change.Degree)})}));
	// «В комнате пахнет кофе» could say that coffee smells.
	const CCondition smells = {CheckSemanticClass(u"SpreadingSmell"), CheckChild(NoVariable, TellsPlace()),
	                           CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Quality")),
	                           CheckChild("source", {CheckSlot(u"Agent"), CheckGrammeme(u"#RightChild")})};
	const CCondition isSmelt = {CheckSemanticClass(u"SmellingThere"), CheckChild("source", CheckSlot(u"Object"))};
	const CAction thereIsSmell = {
		SetSemanticClass(u"быть/Existence"),
		NewChild(SetSemanticClass(u"Smell"), {SetSlot(u"Agent"), SetSemanteme(u"Singular"), SetSemanteme(u"Indefinite"),
	                                          AttachChild("source", SetSlot(u"Whole"))})};
	// Both conditions call the smelling thing "source", so one action can move it below Smell.
	// «Пахнет дымом» has it as Object. «Кофе» does not decline and may be read as Agent; then it
	// must stand to the right, with a place named and neither object nor quality present.
	AddAnalysisRule(russian, u"What it smells of",
	                FirstOf({Production(isSmelt, thereIsSmell), Production(smells, thereIsSmell)}));
}

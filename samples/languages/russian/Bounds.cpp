/*
 * In Russian the bound is the head and the number depends on it; the analysis turns them round, so
 * that the number stands in the clause and the bound is a mere Focus below it. The table feeds
 * both the words and the rules, which build the same class names from it. The words must be
 * entered before the bounds are described, because that step looks through the classes there are.
 * Bounds read as other words, without any number, are mended by further rules at the end.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Больше десяти человек», «около часа», «не меньше ста рублей»: what bounds an amount governs it, and others say "more
// than ten people", as they say "almost ten people".
namespace {

struct CBound {
	std::u16string_view Word;
	std::u16string_view Meaning; // of the word that others have before the amount
};
// Several words share a meaning, so the word itself has to be part of what tells their classes
// apart.
constexpr CBound bounds[] = {{u"больше", u"MoreThan"},    {u"более", u"MoreThan"},   {u"свыше", u"MoreThan"},
                             {u"меньше", u"LessThan"},    {u"менее", u"LessThan"},   {u"около", u"RoughlySoMuch"},
                             {u"не меньше", u"AtLeast"},  {u"не менее", u"AtLeast"}, {u"не больше", u"NoMoreThan"},
                             {u"не более", u"NoMoreThan"}};

} // namespace

void Russian::AddWordsOfBounds(CLanguage& russian)
{
	const CWords numeral = russian.Words({u"Numeral", u"Cardinal"}).UsedAs(u"Much").OfOneForm();
	for (const CBound& bound : bounds) {
		DictionaryWriter::CLexemeDescription& word = numeral.Mean(bound.Word, u"Bound", bound.Meaning);
		// For grammar they are numerals, but here they are listed under the part of speech they
		// pass for. The address of the lexeme is handed over, so it has to stay where it is while
		// more words are added.
		russian.CountedAs.emplace_back(&word, bound.Word == u"около" ? u"Preposition" : u"Adverb");
	}
	// It governs nothing, so it is a plain adverb with the same meaning as «около» and stays out
	// of the table.
	russian.Words({u"Adverb"}).Rigid(u"примерно", {u"RoughlySoMuch"});
}

void Russian::DescribeBounds(CLanguage& russian)
{
	// Digits show no case, so they are let in beside the genitive: «больше десяти» and «больше
	// 10».
	russian.SurfaceSlots.Add({.Name = u"Bounded",
	                          .SemanticSlots = {u"Standard"},
	                          .FillerCondition = u"Numeral, Cardinal, NoPreposition, Genitive | InDigits",
	                          .CanBeLeft = false});
	// Only a numeral after its noun makes the amount rough: «сорок минут» is exact, hence nothing
	// may stand to the left.
	russian.SurfaceSlots.Add({.Name = u"RoughQuantity", // «минут сорок»
	                          .SemanticSlots = {u"Quantity"},
	                          .FillerCondition = u"Numeral, Cardinal, NoPreposition, ~InDigits",
	                          .AgreementRule = AddAgreementWithNumeral(russian),
	                          .CanBeLeft = false});
	const CParadigmLevel ofAmount = russian.SyntParadigms.AddLevel(
		u"Commonness", {{.Grammeme = u"AnyCommonness", .Slots = {{u"Bounded"}}, .Condition = u"#Analysis"},
	                    {.Grammeme = u"AnyCommonness", .Condition = u"#Analysis", .Quality = -512}}); // «больше часа»
	// The level goes to the words below Bound one by one, so other numerals don't start to govern
	// a number.
	for (CLanguage::CClass& word : russian.Classes.All()) {
		if (word.Type == CLanguage::CClass::TType::Lexical && word.IsBelow(russian.Meaning(u"Bound")))
			word.PrivateParadigmLevels.push_back(ofAmount);
	}
}

void Russian::AddMeaningOfBounds(CLanguage& russian)
{
	for (const CBound& bound : bounds) {
		// The word and its meaning are joined as they were given to Mean: «больше» makes
		// «большеMoreThan/Bound».
		const std::u16string word = std::u16string(bound.Word) + std::u16string(bound.Meaning) + u"/Bound";
		const CAction saySo = NewChild(SetSemanticClass(bound.Meaning), SetSlot(u"Focus"));
		// In «больше десяти человек» ten takes over the slot that the bound had, and MoreThan goes
		// below ten.
		AddAnalysisRule(russian, u"An amount with a bound: " + std::u16string(bound.Word),
		                Production({CheckSemanticClass(word), CheckChild("number", CheckSlot(u"Standard"))},
		                           ReplaceCurrentConstituent("number", {SetSlotOfVariable(This), saySo})));
		// In «больше часа» the bound is itself the quantity of the hour. It is deleted and its
		// meaning goes to the hour, left indefinite as no number was told.
		AddAnalysisRule(russian, u"A measure with a bound: " + std::u16string(bound.Word),
		                Production(CheckChild("bound", {CheckSemanticClass(word), CheckSlot(u"Quantity")}),
		                           {DeleteVariable("bound"), SetSemanteme(u"Indefinite"), saySo}));
	}
	AddAnalysisRule(russian, u"A rough amount", // «минут сорок»
	                Production(CheckChild(NoVariable, CheckSurfaceSlot(u"RoughQuantity")),
	                           NewChild(SetSemanticClass(u"RoughlySoMuch"), SetSlot(u"Focus"))));
	// «Ждал больше часа», «около часа»: without a number these have other readings, too.
	const CCondition isOneMeasure = {CheckGrammeme(u"Temporal"), CheckGrammeme(u"Singular")};
	const auto asBound = [](std::u16string_view bound) {
		return CAction{Default({u"Number"}), SetSemanteme(u"Singular"), SetSemanteme(u"Indefinite"),
		               NewChild(SetSemanticClass(bound), SetSlot(u"Focus"))};
	};
	// Here «больше» was taken for an amount of the hour, a child that can simply be deleted.
	for (const auto& [amount, bound] : {std::pair(u"MoreOfIt", u"MoreThan"), std::pair(u"FewerOfThem", u"LessThan")})
		AddAnalysisRule(russian, std::u16string(bound) + u" one",
		                Production({isOneMeasure, CheckChild("amount", CheckSemanticClass(amount))},
		                           {DeleteVariable("amount"), asBound(bound)}));
	// Here it was taken for an adverb with the hour as its standard. The adverb is the head, so
	// the hour has to replace it and gets a slot of its own in the clause.
	for (const auto& [manner, bound] : {std::pair(u"MoreSo", u"MoreThan"), std::pair(u"LessSo", u"LessThan")})
		AddAnalysisRule(russian, std::u16string(bound) + u" some time",
		                Production({CheckSemanticClass(manner), CheckSlot(u"Manner"),
		                            CheckChild("time", {CheckSlot(u"Standard"), isOneMeasure})},
		                           ReplaceCurrentConstituent("time", {SetSlot(u"Throughout"), asBound(bound)})));
	// «Это» looks the same as subject and as object, so the price can end up as the agent. A
	// currency in that place gives the mistake away, and the two change roles.
	AddAnalysisRule(
		russian, u"What something costs", // «это стоит больше ста рублей»
		Production({CheckSemanticClass(u"Costing"), CheckChild("thing", CheckSlot(u"Object")),
	                CheckChild("price", {CheckSlot(u"Agent"), CheckSemanticClass(u"Currency")})},
	               {ModifyVariable("thing", SetSlot(u"Agent")), ModifyVariable("price", SetSlot(u"Object"))}));
	// «Около часа» can also be read as a place near the hour. The units are listed because not all
	// that is temporal measures how long something takes.
	AddAnalysisRule(russian, u"About an hour",
	                Production({isOneMeasure, CheckSlot(u"Beside"), CheckGrammeme(u"Near"),
	                            IsAny({u"Minute", u"Hour", u"Day", u"Week", u"Month", u"CalendarYear"})},
	                           {SetSlot(u"Throughout"), asBound(u"RoughlySoMuch")}));
}

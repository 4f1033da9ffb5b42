#include "dictionary/forms/Punctuator.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Красный», «этот», «моя»: a thing whose kind was named before has no noun, only the words beside it.
void Russian::DescribeOnes(CLanguage& russian)
{
	using CItem = CEllipsisItemDescription;
	const CItem anything = {.IsRepeatable = true};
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
	const CCondition isOne = CheckSemanticClass(u"OneOfKind");
	AddWordingRule(
		russian, u"The one that is there", // «возьми тот слева»
		Production({isOne, CheckSemanteme(u"Definite"), CheckNot(HasRole(u"Quality")), CheckNot(HasRole(u"Reference")),
	                CheckNot(HasRole(u"Possessor")), CheckNot(HasRole(u"PlaceInRow"))},
	               NewChild(SetSemanticClass(u"PointingAway"), SetSlot(u"Reference"))));
	const CCondition isLikeSubject = CheckOr({CheckSlot(u"Identity"), CheckSlot(u"Standard")});
	AddLateWordingRule(
		russian, u"Another one like the subject",
		Production({CheckChild("subject", CheckSurfaceSlot(u"Subject")), CheckChild("one", {isOne, isLikeSubject})},
	               ModifyVariable(
					   "one", {CopyGrammarCategory("subject", u"Gender"), CopyGrammarCategory("subject", u"Number")})));
	// «Её машина чёрная, а моя белая».
	const CCondition isNamed = {CheckSurfaceSlot(u"Subject"), CheckGrammeme(u"Noun")};
	AddLateWordingRule(russian, u"Another one like the subject of the clause before",
	                   Production({CheckConjunctionHead(NoVariable, CheckChild("named", isNamed)),
	                               CheckChild("one", {isOne, CheckSurfaceSlot(u"Subject")})},
	                              ModifyVariable("one", CopyGrammarCategory("named", u"Gender"))));
	// «Он потерял работу, но нашёл новую».
	const CCondition isThing = {CheckSurfaceSlot(u"Object"), CheckGrammeme(u"Noun"), CheckNot(isOne)};
	AddLateWordingRule(russian, u"Another one like the object of the clause before",
	                   Production({CheckConjunctionHead(NoVariable, CheckChild("named", isThing)),
	                               CheckChild("one", {isOne, CheckSurfaceSlot(u"Object")})},
	                              ModifyVariable("one", CopyGrammarCategory("named", u"Gender"))));
	AddLateWordingRule(russian, u"Another one beside one that is named", // «моя сумка, не твоя»
	                   Production({CheckChild("named", {CheckGrammeme(u"Noun"), CheckNot(isOne)}),
	                               CheckChild("one", {isOne, CheckConjunctionHead("named")})},
	                              ModifyVariable("one", {CopyGrammarCategory("named", u"Gender"),
	                                                     CopyGrammarCategory("named", u"Number")})));
	AddLateWordingRule(
		russian, u"Gender of a thing without its noun",
		Production({isOne, CheckNot(isLikeSubject), CheckGrammeme(u"Masculine"), CheckGrammeme(u"Inanimate")},
	               {SetGrammeme(u"Masculine"), SetGrammeme(u"Inanimate")}));
}

// «Я возьму эту»: this one.
void Russian::AddMeaningOfOnes(CLanguage& russian)
{
	for (const auto& [one, pointer] :
	     {std::pair(u"этот/OneOfKind", u"Pointing"), std::pair(u"тот/OneOfKind", u"PointingAway")})
		AddAnalysisRule(
			russian, u"One that is pointed at: " + std::u16string(pointer),
			Production(CheckSemanticClass(one), {SetSemanticClass(u"#OneOfKind/OneOfKind"), SetSemanteme(u"Singular"),
		                                         NewChild(SetSemanticClass(pointer), SetSlot(u"Reference"))}));
}

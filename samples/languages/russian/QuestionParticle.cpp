/*
 * Gives yes-or-no questions the particle «ли» by way of a surface slot and a category of two
 * values. Both are registered before the paradigm level that refers to them by name.
 */
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Спит ли девочка?», «стара ли собака?»
CParadigmLevel Russian::AddQuestionParticle(CLanguage& russian)
{
	russian.SurfaceSlots.Add({.Name = u"QuestionParticle", .CanBeLeft = false});
	russian.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Doubt", {u"NoDoubt", u"WithDoubt"});
	// Only WithDoubt fills the slot, and it is open to questions alone.
	return russian.SyntParadigms.AddLevel(
		u"Doubt", {{u"NoDoubt"},
	               {.Grammeme = u"WithDoubt",
	                .Slots = {{u"QuestionParticle", {}, &russian.LexicalClass(u"ли/Connection")}},
	                .Condition = u"Question"}});
}

#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "There is a cat in the garden".
void English::DescribeThereIs(CLanguage& english)
{
	english.SurfaceSlots.Add({.Name = u"There"});
	const std::vector<CSlotInstanceDescription> there = {{u"There", {}, &english.LexicalClass(u"there/Auxiliary")}};
	english.Meaning(u"Existence")
		.PrivateParadigmLevels.push_back(
			english.SyntParadigms.AddOptional(there, TGrammarCategoryKind::LexicalSyntactic));
}

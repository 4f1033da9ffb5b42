#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Я не против», «вы не против, если я открою окно?»: a preposition says what others have a verb for.
void Russian::AddWordsOfObjections(CLanguage& russian)
{
	const auto form = [&](std::initializer_list<std::u16string_view> ofSubject) {
		std::vector<std::u16string_view> grammemes = {u"Verb", u"Participle", u"Short"};
		grammemes.insert(grammemes.end(), ofSubject);
		return russian.Words(grammemes).OfOneForm().Unusual();
	};
	DictionaryWriter::CLexemeDescription& against = form({u"Singular", u"Masculine"}).Mean(u"против", u"Minding");
	russian.CountedAs.emplace_back(&against, u"Preposition");
	for (const std::u16string_view gender : {u"Feminine", u"Neuter"})
		form({u"Singular", gender}).AnotherForm(u"против", *against.LexicalVariants.back());
	form({u"Plural"}).AnotherForm(u"против", *against.LexicalVariants.back());
}

// «Ты за или против?» is another matter, and a translation has «возражать».
void Russian::DescribeObjections(CLanguage& russian)
{
	russian.LexicalClass(u"против/Minding")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Intransitive", .Condition = u"Active, Negated, #Analysis"}}));
}

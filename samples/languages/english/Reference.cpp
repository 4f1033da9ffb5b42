#include "languages/Reference.h"

#include "languages/english/English.h"

// Nouns have no gender: what they mean tells which pronoun stands for them.
static void describeSexOfNouns(CLanguage& english)
{
	constexpr std::pair<std::u16string_view, std::u16string_view> sexes[] = {
		{u"NamedMan", u"Male"},   {u"NamedWoman", u"Female"}, {u"Kinsman", u"Male"}, {u"Kinswoman", u"Female"},
		{u"Man", u"Male"},        {u"Boy", u"Male"},          {u"Woman", u"Female"}, {u"Girl", u"Female"},
		{u"Human", u"EitherSex"}, {u"Animal", u"UnseenSex"},  {u"Name", u"AnySex"},  {u"Unknown", u"AnySex"}};
	for (CLanguage::CClass& word : english.Classes.All()) {
		const auto* const sex =
			std::ranges::find_if(sexes, [&](const auto& one) { return word.IsBelow(english.Meaning(one.first)); });
		if (sex != std::end(sexes) && word.Type == CLanguage::CClass::TType::Lexical &&
		    !word.IsBelow(english.Meaning(u"Who")) && !word.IsBelow(english.Meaning(u"Whose")))
			word.Grammemes.push_back(english.Grammar.Grammeme(sex->second));
	}
}

void English::DescribeReference(CLanguage& english)
{
	describeSexOfNouns(english);
	DictionaryWriter::CGrammarValueExpressions& terms = english.Conditions;
	// Who knows a cat may call it "she"; a translation can't know, nor what a glorp is. But a name is somebody's.
	terms.Define(u"MaybeOfOneSex", u"EitherSex | (AnySex, ProperNoun) | (AnySex | UnseenSex, #Analysis)");
	terms.Define(u"One", u"Singular | (Uninflected, ~Plural)");
	terms.Define(u"CalledHe", u"One, (Pronoun, Masculine) | (Noun, Male | MaybeOfOneSex)");
	terms.Define(u"CalledShe", u"One, (Pronoun, Feminine) | (Noun, Female | MaybeOfOneSex)");
	terms.Define(u"CalledThey", u"Plural | (#Coordinated, #NoPreviousConjunct)");
	terms.Define(u"CalledIt", u"One, (Pronoun, Neuter) | (Noun, Sexless | UnseenSex | AnySex)");

	// "She" is rather the girl than the doctor. "My dog" may still be "he" in the next sentence, but "the dog ate my
	// sandwich" leaves him somebody else.
	const auto agreeing = [](std::u16string_view he, std::u16string_view she) {
		return DictionaryWriter::CAgreementRules::TGroup{{{}, u"CalledHe, Pronoun | Male", u"Masculine"},
		                                                 {{}, u"CalledShe, Pronoun | Female", u"Feminine"},
		                                                 {{}, he, u"Masculine", true},
		                                                 {{}, she, u"Feminine", true},
		                                                 {{}, u"CalledIt, ~ProperNoun", u"Neuter"},
		                                                 {{}, u"CalledIt", u"Neuter", true},
		                                                 {{}, u"CalledThey", u"Plural"}};
	};
	::DescribeReference(english, {.Agreement = agreeing(u"CalledHe", u"CalledShe"),
	                              .AgreementWithEarlier = agreeing(u"CalledHe, ~UnseenSex | WithPossessor",
	                                                               u"CalledShe, ~UnseenSex | WithPossessor"),
	                              .ToldByMeaning = {u"Number", u"Gender", u"Preposition"},
	                              .Possessives = {{u"his", u"CalledHe", u"Male"},
	                                              {u"her", u"CalledShe", u"Female"},
	                                              {u"its", u"CalledIt", u"Neither"},
	                                              {u"their", u"CalledThey", u"Plural"}},
	                              .PossessivesOfParticipants = {{u"Speaker", u"my", u"our"}}});
}

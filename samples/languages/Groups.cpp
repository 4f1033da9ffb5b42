/*
 * Handles words that stand for part of a group, as in "some of us". GetPartsOfGroups names their
 * meanings, DescribeMeanings makes classes of them, and DescribeGroups finds the words by these
 * same names. DescribeGroups also adds the Group slot, whose role the late wording rules then read
 * on the subject to choose between plural and singular. It walks the classes that exist when it is
 * called, so words added after it don't get its level.
 */
#include "languages/Groups.h"

#include "languages/Transformations.h"
#include "languages/Wording.h"

using namespace DictionaryWriter;

const std::vector<std::u16string>& GetPartsOfGroups()
{
	// A name added here becomes a class and a pronoun in DescribeMeanings, but counts as singular
	// until AreSeveralOfGroup lists it too.
	static const std::vector<std::u16string> parts = {
		u"OneOfGroup",     u"EachOfGroup", u"AnyOfGroup",  u"AllOfGroup",  u"BothOfGroup",
		u"WhichOfGroup",   u"SomeOfGroup", u"ManyOfGroup", u"MostOfGroup", u"FewOfGroup",
		u"SeveralOfGroup", u"TwoOfGroup",  u"ThreeOfGroup"};
	return parts;
}

// "One of my friends", «многие из нас»: a word that tells how many stands for them, with the whole group beside it.
CParadigmLevel DescribeGroups(CLanguage& language)
{
	const CParadigmLevel onlyOfGroup =
		language.SyntParadigms.AddLevel(u"Commonness", {{.Grammeme = u"AnyCommonness", .Condition = u"OfGroup"}});
	for (CLanguage::CClass& word : language.Classes.All()) {
		// Only the direct parent counts, which for a word's meaning is the semantic class it was
		// made from.
		if (word.Type == CLanguage::CClass::TType::Lexical &&
		    std::ranges::count(GetPartsOfGroups(), word.Parent->Name) != 0)
			word.PrivateParadigmLevels.push_back(onlyOfGroup);
	}
	AddSlotOfPhrase(language,
	                {.Name = u"Group", .SemanticSlots = {u"Group"}, .FillerCondition = u"AsGroup", .CanBeLeft = false});
	// OfNoGroup comes first and asks for nothing, while OfGroup needs both the slot and one of the
	// listed kinds of word.
	return language.SyntParadigms.AddLevel(
		u"Group", {{u"OfNoGroup"},
	               {.Grammeme = u"OfGroup",
	                .Slots = {{u"Group"}},
	                .Condition = u"Numeral | Totalling | Indefinite | Negative | Interrogative"}});
}

// "We all", «они все».
CParadigmLevel DescribeWholeGroups(CLanguage& language, CLabel agreement)
{
	language.SurfaceSlots.Add({.Name = u"AllOfThem",
	                           .SemanticSlots = {u"Totality"},
	                           .FillerCondition = u"Totalling, NoPreposition, OfNoGroup",
	                           .AgreementRule = agreement});
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"AllOfThem", {u"SomeOfThem", u"AllTogether"});
	return language.SyntParadigms.AddLevel(
		u"AllOfThem",
		{{u"SomeOfThem"}, {.Grammeme = u"AllTogether", .Slots = {{u"AllOfThem"}}, .Condition = u"Personal, Plural"}});
}

CCondition AreSeveralOfGroup()
{
	// Kept apart from GetPartsOfGroups: names missing here take the singular branches in
	// AddWordingOfGroups.
	const CCondition alternatives = IsAny({u"SomeOfGroup", u"ManyOfGroup", u"MostOfGroup", u"FewOfGroup",
	                                       u"SeveralOfGroup", u"TwoOfGroup", u"ThreeOfGroup"});
	return alternatives;
}

// "One of you": there are several.
void AddMeaningOfGroups(CLanguage& language)
{
	AddAnalysisRule(language, u"Several listeners",
	                Production({CheckSlot(u"Group"), CheckSemanticClass(u"Listener")}, SetSemanteme(u"Plural")));
}

// "Some of us read", "one of us reads".
void AddWordingOfGroups(CLanguage& language)
{
	const CCondition areSeveral = HasSubject({AreSeveralOfGroup(), HasRole(u"Group")}),
					 isPart = HasSubject(HasRole(u"Group"));
	// "Some of us" passes areSeveral and becomes third person plural, "one of us" fails it and
	// becomes singular. The second case repeats the check as CheckNot, because the first also
	// fails for a plural subject whose verb lacks Plural.
	AddLateWordingRule(language, u"Number of some of them",
	                   Provided({isPart, CheckGrammeme(u"ThirdPerson")},
	                            FirstOf({Production({areSeveral, CheckGrammeme(u"Plural")},
	                                                {SetGrammeme(u"ThirdPerson"), SetGrammeme(u"Plural")}),
	                                     Production({CheckNot(areSeveral), CheckGrammeme(u"Singular")},
	                                                {SetGrammeme(u"ThirdPerson"), SetGrammeme(u"Singular")})})));
	// The last case has no condition of its own, so the order matters: it is meant for subjects
	// that the first one turned down.
	AddLateWordingRule(language, u"Auxiliary of some of them",
	                   Provided({isPart, CheckGrammeme(u"ThirdPlural"), CheckGrammeme(u"ThirdSingular")},
	                            FirstOf({Production(areSeveral, SetGrammeme(u"ThirdPlural")),
	                                     Production({}, SetGrammeme(u"ThirdSingular"))})));
}

/*
 * Reads and writes the words that stand for a noun left out. AddWordsForOnes enters the words,
 * DescribeOnes limits where "one" counts as such a word, AddMeaningOfOnes turns "mine" into a
 * plain one with a possessor, and AddWordingOfOnes goes the opposite way. The table of possessives
 * drives both directions, so a new row reaches the vocabulary, the reading and the writing
 * together. The words have to be entered before DescribeOnes asks for their class.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "The red one", "which ones", "mine": a thing whose kind was named before, or is seen.

namespace {

// Number and Sex tell of the owner, not of the thing owned: "ours" is Plural even for a single
// house. An empty Sex means that the word says nothing about it.
struct CIndependentPossessive {
	std::u16string_view Word, Owner, Number, Sex = {};
};
constexpr CIndependentPossessive possessives[] = {
	{u"mine", u"my/Speaker", u"Singular"},      {u"ours", u"our/Speaker", u"Plural"},
	{u"yours", u"your/Listener", u"Singular"},  {u"hers", u"her/Mentioned", u"Singular", u"Female"},
	{u"theirs", u"their/Mentioned", u"Plural"},
};

} // namespace

void English::AddWordsForOnes(CLanguage& english)
{
	const auto noun = [&](std::u16string_view number) {
		return english.Words({u"Noun", u"CommonNoun", number}).OfOneForm();
	};
	noun(u"Singular").Mean(u"one", u"OneOfKind");
	// "ones" joins the class of "one", so the rules need to check a single class for both numbers.
	// That class must exist by now, hence the singular comes first.
	noun(u"Plural").AnotherForm(u"ones", english.LexicalClass(u"one/OneOfKind"));
	for (const CIndependentPossessive& possessive : possessives) {
		// "Mine" looks the same for one thing and for several, so it is entered as a singular and
		// then as a plural form of the same class, which this first call creates.
		english.Words({u"Pronoun", u"Indefinite", u"Singular", u"ThirdPerson"})
			.Unusual()
			.Rigid(possessive.Word, {u"OneOfKind"});
		english.Words({u"Pronoun", u"Indefinite", u"Plural", u"ThirdPerson"})
			.AnotherForm(possessive.Word, english.LexicalClass(std::u16string(possessive.Word) + u"/OneOfKind"));
	}
}

// "One sleeps" tells of a number.
void English::DescribeOnes(CLanguage& english)
{
	// "The red one" and "which one" fit, and "the one in the car" does by its circumstances; a
	// bare "the one" doesn't.
	english.LexicalClass(u"one/OneOfKind")
		.PrivateParadigmLevels.push_back(english.SyntParadigms.AddLevel(
			u"Commonness", {{.Grammeme = u"AnyCommonness",
	                         .Condition = u"WithPointer | WithQuestionWord | WithAttribute | WithOrdinal | "
	                                      u"(WithDefiniteArticle, WithCircumstances | WithRelativeClause)"}}));
}

void English::AddMeaningOfOnes(CLanguage& english)
{
	const CAction one = SetSemanticClass(u"one/OneOfKind");
	const CCondition isOwner = CheckOr({CheckSlot(u"Possessor"), CheckSlot(u"Whole")}); // "a friend of mine"
	for (const auto& [word, owner, number, sex] : possessives) {
		// For "hers" this sets Singular and Female, for "mine" Singular alone.
		const CAction told = sex.empty() ? SetSemanteme(number) : CAction{SetSemanteme(number), SetSemanteme(sex)};
		const CAction belongs = NewChild(SetSemanticClass(owner), {SetSlot(u"Possessor"), told});
		// The first production that fits wins. In "a friend of mine" the word is the owner
		// already, so it becomes my/Speaker itself; elsewhere it becomes a one with a new owner
		// below it. The last production has no condition and takes Singular when the form leaves
		// the number open, so it must stay last.
		AddAnalysisRule(english, u"What is called " + std::u16string(word),
		                Provided(CheckSemanticClass(std::u16string(word) + u"/OneOfKind"),
		                         FirstOf({Production(isOwner, {SetSlot(u"Possessor"), SetSemanticClass(owner), told}),
		                                  Production(ShowsOnly(u"Singular"), {one, SetSemanteme(u"Singular"), belongs}),
		                                  Production(ShowsOnly(u"Plural"), {one, SetSemanteme(u"Plural"), belongs}),
		                                  Production({}, {one, SetSemanteme(u"Singular"), belongs})})));
	}
	const CAction ofHim = NewChild(SetSemanticClass(u"his/Mentioned"),
	                               {SetSlot(u"Possessor"), SetSemanteme(u"Singular"), SetSemanteme(u"Male")});
	// "His" has no row in the table, as it is entered as a belonging pronoun. A new one takes over
	// its slot, and the owner is added below.
	AddAnalysisRule(
		english, u"What is his", // "the money was his"
		Production({CheckSlot(u"Identity"), CheckGrammeme(u"Belonging")},
	               {LeaveNonTreeLinks(This), ReplaceCurrentConstituentWithNew(one, {SetSlotOfVariable(This), ofHim})}));
	// The number of what is owned comes from the subject: "the houses are ours" makes the one
	// Plural, whatever the rule for the word chose.
	AddAnalysisRule(english, u"The house is ours", // one, whoever we are
	                Production({CheckSemanticClass(u"Existence"), CheckChild("what", CheckSlot(u"Agent")),
	                            CheckChild("ours", {CheckSlot(u"Identity"), CheckSemanticClass(u"one/OneOfKind")})},
	                           ModifyVariable("ours", CopySemanticCategory("what", u"Number"))));
}

// "This umbrella is yours", but "your old one".
void English::AddWordingOfOnes(CLanguage& english)
{
	// No child may stand in a slot other than Possessor. The attribute in "your old one" breaks
	// this, and "one" is kept.
	const CCondition isPlainOne = {CheckSemanticClass(u"one/OneOfKind"),
	                               CheckNot(CheckChild(NoVariable, CheckNot(CheckSlot(u"Possessor"))))};
	std::vector<CRule> words;
	for (const auto& [word, owner, number, sex] : possessives) {
		// Only the part after the slash is compared: "my/Speaker" gives "Speaker". The number
		// isn't asked of a listener, because "yours" serves one or several while its row says
		// Singular.
		const CCondition isOwner = {CheckSlot(u"Possessor"), CheckSemanticClass(owner.substr(owner.find(u'/') + 1)),
		                            owner == u"your/Listener" ? CCondition() : CheckSemanteme(number),
		                            sex.empty() ? CCondition() : CheckSemanteme(sex)};
		// The owner is deleted because the new word already tells whose it is.
		words.push_back(Production(CheckChild("owner", isOwner),
		                           {DeleteVariable("owner"), SetSemanticClass(std::u16string(word) + u"/OneOfKind")}));
	}
	AddWordingRule(english, u"Whose one it is", Provided(isPlainOne, FirstOf(words)));
}

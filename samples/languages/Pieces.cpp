#include "languages/Transformations.h"
#include "languages/Wording.h"

// Where the grammar knows no tree for a sentence, its pieces stand side by side, and each says what it can alone.

static CCondition isPiece()
{
	return {CheckSlot(u"Content"), IsBelow({CheckSemanticClass(u"Phrase"), CheckNot(CheckSemanticClass(u"Label"))})};
}

static CCondition isLoneQuality() { return {isPiece(), CheckSemanticClass(u"Quality"), CheckNot(HasRole(u"Bearer"))}; }

void AddMeaningOfPieces(CLanguage& language)
{
	// "… reads the book", "… to read the book": somebody does it all the same.
	const CCondition lacksSubject = {CheckOr({CheckGrammeme(u"Unfinished"), CheckGrammeme(u"Dependent")}),
	                                 CheckNot(HasRole(u"Agent"))};
	AddAnalysisRule(language, u"What a piece tells of somebody",
	                Production({isPiece(), CheckGrammeme(u"Verb"), ShowsOnly(u"Active"), lacksSubject},
	                           SetSemanteme(u"Performed")));
	// «Старый» alone says of nothing that it is old now.
	AddAnalysisRule(
		language, u"A quality of nothing",
		Production({isLoneQuality(), CheckGrammeme(u"Adjective"), CheckGrammeme(u"Dependent")}, Default({u"Tense"})));
}

void AddWordingOfPieces(CLanguage& language)
{
	const CCondition lacksSubject = CheckSemanteme(u"Performed");
	AddWordingRule(language, u"A piece that is a verb",
	               Production({lacksSubject, CheckNot(CheckGrammeme(u"Verb"))}, SetQuality(CQuality::FromReal(-20))));
	const CCondition isNoun = {isPiece(), CheckNot(lacksSubject), CheckNot(HasTense()),
	                           CheckNot(CheckSemanteme(u"Command"))};
	AddWordingRule(language, u"A piece that is no verb", // "… sleep"
	               Production({isNoun, CheckGrammeme(u"Verb")}, SetQuality(CQuality::FromReal(-20))));
	AddWordingRule(language, u"A piece without a subject",
	               Production({lacksSubject, CheckGrammeme(u"Verb")}, SetGrammeme(u"Unfinished")));
	AddWordingRule(language, u"A piece that tells what to do",
	               Production({lacksSubject, CheckNot(HasTense()), CheckGrammeme(u"Infinitive")},
	                          {SetGrammeme(u"Infinitive"), SetGrammeme(u"Active")}));
	AddWordingRule(
		language, u"A quality of nothing",
		Production({isLoneQuality(), CheckNot(HasTense()), CheckGrammeme(u"Adjective")}, SetGrammeme(u"Dependent")));
	for (const std::u16string_view grammeme : {u"Nominative", u"Singular", u"Masculine"})
		AddWordingRule(
			language, u"A quality of nothing: " + std::u16string(grammeme),
			Production({isLoneQuality(), CheckNot(HasTense()), CheckGrammeme(u"Adjective"), CheckGrammeme(grammeme)},
		               SetGrammeme(grammeme)));
	AddWordingRule(
		language, u"A quality of somebody",
		Production({isLoneQuality(), HasTense(), CheckGrammeme(u"ThirdSingular")}, SetGrammeme(u"ThirdSingular")));
	// No other word tells of whom.
	const auto whereOpen = [&](std::u16string_view grammeme) {
		AddLateWordingRule(language, u"A missing subject: " + std::u16string(grammeme),
		                   Production({lacksSubject, HasTense(), CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
	};
	for (const std::u16string_view grammeme : {u"Singular", u"ThirdPerson", u"Masculine", u"ThirdSingular"})
		whereOpen(grammeme);
}

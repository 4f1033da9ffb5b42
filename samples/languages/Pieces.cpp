#include "languages/Transformations.h"
#include "languages/Wording.h"

// Where the grammar knows no tree for a sentence, its pieces stand side by side, and each says what it can alone.

void AddMeaningOfPieces(CLanguage& language, const std::vector<CPreposition>& prepositions)
{
	// "… reads the book", "… to read the book": somebody does it all the same.
	const CCondition lacksSubject = {
		CheckOr({CheckGrammeme(u"Unfinished"), CheckGrammeme(u"Dependent"), CheckGrammeme(u"OfAnybody")}),
		CheckNot(HasRole(u"Agent"))};
	const CCondition isPiece = CheckSurfaceSlot(u"Fragment");
	AddAnalysisRule(
		language, u"A deed of nobody",
		Production({isPiece, CheckGrammeme(u"Verb"), ShowsOnly(u"Active"), lacksSubject}, SetSemanteme(u"OfNobody")));
	// «Старый» alone doesn't say that something is old now.
	AddAnalysisRule(
		language, u"A quality of nothing",
		Production({isPiece, CheckGrammeme(u"Adjective"), CheckGrammeme(u"NoAuxiliary"), CheckNot(HasRole(u"Bearer"))},
	               {Default({u"Tense"}), SetSemanteme(u"OfNobody")}));
	// "… him …": somebody does something to him.
	AddAnalysisRule(language, u"Done by nobody",
	                Production({isPiece, CheckGrammeme(u"Personal"), CheckNot(CheckGrammeme(u"Nominative"))},
	                           SetSemanteme(u"OfNobody")));
	// "… to death": the preposition still tells the part that it plays.
	std::set<std::pair<std::u16string, std::u16string>> parts;
	for (const CPreposition& preposition : prepositions)
		parts.emplace(preposition.Form, preposition.Relation);
	for (const CRelation& relation : GetRelations()) {
		for (const auto& [form, part] : parts) {
			if (part == relation.Name && relation.SharedSlot.empty())
				AddAnalysisRule(language, u"A piece after " + form + u", " + part,
				                Production({isPiece, ShowsOnly(form)}, SetSlot(part)));
		}
	}
	// A lone article or auxiliary says nothing, and other languages have none.
	std::vector<CCondition> kinds;
	for (const std::u16string_view kind : {u"Definiteness", u"Auxiliary", u"PartOfVerb", u"Belonging"})
		kinds.push_back(CheckSemanticClass(kind));
	const CCondition saysNothing = CheckOr(kinds);
	AddAnalysisRule(language, u"Pieces that say nothing",
	                Production({CheckSemanticClass(u"Phrase"), CheckChild(NoVariable, {isPiece, CheckNot(saysNothing)}),
	                            CheckChild("words", {isPiece, saysNothing})},
	                           DeleteVariable("words")));
}

void AddWordingOfPieces(CLanguage& language, std::u16string_view objectCase)
{
	const CCondition isOfNobody = CheckSemanteme(u"OfNobody"), isVerb = CheckGrammeme(u"Verb"),
					 isAdjective = CheckGrammeme(u"Adjective"), isPronoun = CheckGrammeme(u"Pronoun");
	AddWordingRule(language, u"Kind of a piece",
	               Production({isOfNobody, CheckNot(CheckOr({isVerb, isAdjective, isPronoun}))},
	                          SetQuality(CQuality::FromReal(-20))));
	const CCondition isThing = {CheckSlot(u"Content"), IsBelow(CheckSemanticClass(u"Sentence")), CheckNot(isOfNobody),
	                            CheckNot(CheckOr({HasTense(), HasRole(u"Agent"), CheckSemanteme(u"Command")}))};
	AddWordingRule(language, u"A piece that is no verb", // "… sleep"
	               Production({isThing, isVerb}, SetQuality(CQuality::FromReal(-20))));
	AddWordingRule(language, u"Done by nobody", Production({isOfNobody, isPronoun}, SetGrammeme(objectCase)));
	AddWordingRule(language, u"A pronoun alone",
	               Production({isThing, isPronoun, CheckGrammeme(u"Nominative")}, SetGrammeme(u"Nominative")));
	AddWordingRule(language, u"A piece without a subject",
	               Production({isOfNobody, isVerb}, SetGrammeme(u"Unfinished")));
	for (const std::u16string_view grammeme : {u"Infinitive", u"Active", u"WithTo"})
		AddWordingRule(
			language, u"What to do: " + std::u16string(grammeme),
			Production({isOfNobody, isVerb, CheckNot(HasTense()), CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
	// No other word tells of whom, or of what.
	for (const std::u16string_view grammeme : {u"Dependent", u"Nominative", u"Singular", u"Masculine"})
		AddWordingRule(language, u"A quality of nothing: " + std::u16string(grammeme),
		               Production({isOfNobody, isAdjective, CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
	for (const std::u16string_view grammeme : {u"Singular", u"ThirdPerson", u"Masculine", u"ThirdSingular"})
		AddLateWordingRule(
			language, u"A deed of nobody: " + std::u16string(grammeme),
			Production({isOfNobody, isVerb, HasTense(), CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
}

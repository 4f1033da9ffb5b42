/*
 * Lets a sentence that the grammar can't join into one tree be understood and worded piece by
 * piece, each piece being a word in the surface slot Fragment. The analysis rules turn the form of
 * a piece into a slot or a semanteme, such as an opening or OfNobody, and the wording rules turn
 * these back into grammemes. Both sides take the names of the openings from one list, from which
 * the category Opening is declared too, so a name added there reaches all three. The rows of
 * prepositions serve both sides in the same way.
 */
#include "languages/AdverbialClauses.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"

// Where the grammar knows no tree for a sentence, its pieces stand side by side, and each says what it can alone.

const std::vector<std::u16string>& GetConjunctionsOfPieces()
{
	// These names are semantemes and, in analysis, grammemes as well. Only in wording do they get
	// another form, from FormOfPiece.
	static const std::vector<std::u16string> conjunctions = {u"AfterAnd", u"AfterOr", u"AfterBut", u"AfterWhereas"};
	return conjunctions;
}

// "AfterAnd" gives "PieceAfterAnd": a conjunction before a lone piece is worded with a grammeme of
// its own, while analysis reads the plain "AfterAnd".
std::u16string FormOfPiece(const std::u16string& conjunction) { return u"Piece" + conjunction; }

// What the word that opens a piece gives it: "… and fell", "… because it was late".
static std::vector<std::u16string> getOpeningsOfPieces()
{
	// The order counts, because the analysis rules are built from this list in reverse.
	std::vector<std::u16string> openings = {u"AfterThat", u"AfterWhether", u"Than", u"As", u"Into"};
	std::ranges::copy(GetConjunctionsOfPieces(), std::back_inserter(openings));
	std::ranges::transform(GetAdverbialClauses(), std::back_inserter(openings), FormOfAdverbialClause);
	return openings;
}

void AddMeaningsOfPieces(CLanguage& language)
{
	std::vector<DictionaryWriter::CSemantemeDescription> openings;
	// The returned list lives until the loop ends, so its strings can be moved out.
	for (std::u16string& opening : getOpeningsOfPieces())
		openings.push_back({std::move(opening)});
	language.Semantemes.AddCategory(u"Opening", openings);
}

void AddMeaningOfPieces(CLanguage& language, const std::vector<CPreposition>& prepositions,
                        const std::vector<CPieceWithPreposition>& others)
{
	// "… reads the book", "… to read the book": somebody does it all the same.
	const CCondition lacksSubject = {
		CheckOr({CheckGrammeme(u"Unfinished"), CheckGrammeme(u"Dependent"), CheckGrammeme(u"OfAnybody")}),
		CheckNot(HasRole(u"Agent"))};
	// Nearly all the rules below ask for this, so that they leave the words of a whole tree alone.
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
	// "… into the envelope", but "… to school".
	const CCondition goesSomewhere = {CheckGrammeme(u"Into"),
	                                  CheckOr({CheckSemanticClass(u"Place"), CheckGrammeme(u"Temporal")})};
	std::vector<CRule> openings;
	// Each rule goes to the front, so FirstOf gets the adverbial clauses before the conjunctions,
	// and AfterThat last of all.
	for (const std::u16string& opening : getOpeningsOfPieces())
		openings.insert(openings.begin(), Production(ShowsOnly(opening), SetSemanteme(opening)));
	// A Place or a Temporal word in the form Into gets no opening here, so that it can be told by
	// its slot instead. With any other noun the semanteme Into keeps the form.
	AddAnalysisRule(language, u"Opening of a piece", Provided({isPiece, CheckNot(goesSomewhere)}, FirstOf(openings)));
	// "… to death".
	std::vector<CRule> parts;
	// Form and noun must both fit before the piece gets the role. FirstOf takes the rules in the
	// caller's order.
	for (const auto& [form, role, noun] : others)
		parts.push_back(Production({ShowsOnly(form), noun}, SetSlot(role)));
	AddAnalysisRule(language, u"A piece after another preposition", Provided(isPiece, FirstOf(parts)));
	// Several words may share a form and a relation, as two rows with "With" and Company would.
	// The set leaves one rule for such a pair.
	std::set<std::pair<std::u16string, std::u16string>> relations;
	for (const CPreposition& preposition : prepositions)
		relations.emplace(preposition.Form, preposition.Relation);
	for (const auto& [form, relation] : relations) {
		// A row may also stand for a meaning that is no relation, such as "of" or "than", and gets
		// no rule here.
		if (std::ranges::count(GetRelations(), relation, &CRelation::Name) != 0)
			AddAnalysisRule(language, u"A piece after " + form + u", " + relation,
			                Production({isPiece, ShowsOnly(form)}, SetSlot(relation)));
	}
	// A lone article or auxiliary says nothing, and other languages have none.
	std::vector<CCondition> kinds;
	for (const std::u16string_view kind : {u"Definiteness", u"Auxiliary", u"PartOfVerb", u"Belonging"})
		kinds.push_back(CheckSemanticClass(kind));
	// Unlike the classes above, this one says nothing only as long as it has no Agent.
	kinds.push_back({CheckSemanticClass(u"BeingHere"), CheckNot(HasRole(u"Agent"))}); // «вот он | идёт»
	const CCondition saysNothing = CheckOr(kinds);
	// The first child that is checked must be a piece that does say something. So "the | sleeps"
	// loses its article, but a phrase of nothing but "the" keeps it and isn't left empty.
	AddAnalysisRule(language, u"Pieces that say nothing",
	                Production({CheckSemanticClass(u"Phrase"), CheckChild(NoVariable, {isPiece, CheckNot(saysNothing)}),
	                            CheckChild("words", {isPiece, saysNothing})},
	                           DeleteVariable("words")));
}

void AddWordingOfPieces(CLanguage& language, std::u16string_view objectCase)
{
	// OfNobody is what the analysis rules above set on a verb, an adjective or a pronoun that
	// lacks its partner.
	const CCondition isOfNobody = CheckSemanteme(u"OfNobody"), isVerb = CheckGrammeme(u"Verb"),
					 isAdjective = CheckGrammeme(u"Adjective"), isPronoun = CheckGrammeme(u"Pronoun");
	// Only those three kinds of word can show in their form that somebody is missing, so any other
	// word for the same meaning gets a quality far below the rest.
	AddWordingRule(language, u"Kind of a piece",
	               Production({isOfNobody, CheckNot(CheckOr({isVerb, isAdjective, isPronoun}))},
	                          SetQuality(CQuality::FromReal(-20))));
	// A bare thing: content with no tense, no Agent and no command, and not marked as lacking
	// somebody.
	const CCondition isThing = {CheckSlot(u"Content"), IsBelow(CheckSemanticClass(u"Sentence")), CheckNot(isOfNobody),
	                            CheckNot(CheckOr({HasTense(), HasRole(u"Agent"), CheckSemanteme(u"Command")}))};
	AddWordingRule(language, u"A piece that is no verb", // "… sleep"
	               Production({isThing, isVerb}, SetQuality(CQuality::FromReal(-20))));
	for (const std::u16string& opening : getOpeningsOfPieces()) {
		// The semanteme keeps its plain name and only the grammeme differs: AfterAnd is worded as
		// PieceAfterAnd, but Than as Than.
		const bool isConjunction = std::ranges::count(GetConjunctionsOfPieces(), opening) != 0;
		const std::u16string form = isConjunction ? FormOfPiece(opening) : opening;
		AddWordingRule(language, u"Opening of a piece: " + opening,
		               Production({CheckSemanteme(opening), CheckGrammeme(form)}, SetGrammeme(form)));
	}
	// The caller names the case, since languages differ in the one that an object takes. This
	// keeps "him" from coming out as "he".
	AddWordingRule(language, u"Done by nobody",
	               Production({isOfNobody, isPronoun, CheckSlot(u"Content")}, SetGrammeme(objectCase)));
	AddWordingRule(language, u"A pronoun alone",
	               Production({isThing, isPronoun, CheckGrammeme(u"Nominative")}, SetGrammeme(u"Nominative")));
	// Each grammeme has its own rule, so a word that fails the check for Masculine can still
	// become Singular.
	for (const std::u16string_view grammeme : {u"Singular", u"Masculine"}) // «тот же»
		AddWordingRule(language, u"A word that points, alone: " + std::u16string(grammeme),
		               Production({isThing, isPronoun, CheckGrammeme(u"Attributive"),
		                           CheckNot(CheckSemanteme(u"Plural")), CheckGrammeme(grammeme)},
		                          SetGrammeme(grammeme)));
	// Analysis gives OfNobody to an Unfinished verb without an Agent, and this leads back to the
	// same form.
	AddWordingRule(language, u"A piece without a subject",
	               Production({isOfNobody, isVerb}, SetGrammeme(u"Unfinished")));
	// Only verbs without tense come here, as in "… to read the book". Those with tense get their
	// person and number from the late rules below.
	for (const std::u16string_view grammeme : {u"Infinitive", u"Active", u"WithTo"})
		AddWordingRule(
			language, u"What to do: " + std::u16string(grammeme),
			Production({isOfNobody, isVerb, CheckNot(HasTense()), CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
	// No other word tells of whom, or of what.
	for (const std::u16string_view grammeme : {u"Dependent", u"Nominative", u"Singular", u"Masculine"})
		AddWordingRule(language, u"A quality of nothing: " + std::u16string(grammeme),
		               Production({isOfNobody, isAdjective, CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
	// "She turned red | and looked | away": mostly it is still she.
	const CCondition isSubject = {CheckSurfaceSlot(u"Subject"), CheckNot(CheckGrammeme(u"#Coordinated"))},
					 isName = {CheckSlot(u"Content"), CheckOr({CheckGrammeme(u"Noun"), isPronoun}),
	                           CheckNot(isOfNobody)},
					 deeds = CheckChild("deeds", {isOfNobody, isVerb, HasTense()});
	// The subject is either inside a piece, two steps below the phrase, as in "She turned red |
	// and looked", or a piece itself, as in "She | looked". A coordinated subject is left out of
	// the first case.
	for (const CCondition& who : {CheckChild(NoVariable, CheckChild("who", isSubject)), CheckChild("who", isName)}) {
		for (const std::u16string_view category : {u"Number", u"Gender", u"Person"}) {
			// The rule belongs to the phrase because subject and verb are in different pieces, and
			// only the phrase has both below it. With one rule for each category, a missing Gender
			// doesn't stop Number from being copied.
			AddLateWordingRule(language, u"Who did the next deed: " + std::u16string(category),
			                   Production({CheckSemanticClass(u"Phrase"), who, deeds},
			                              ModifyVariable("deeds", CopyGrammarCategory("who", category))));
		}
	}
	// For a verb to which no other piece lends a subject: "… sleeps", not "… sleep".
	for (const std::u16string_view grammeme : {u"Singular", u"ThirdPerson", u"Masculine", u"ThirdSingular"})
		AddLateWordingRule(
			language, u"A deed of nobody: " + std::u16string(grammeme),
			Production({isOfNobody, isVerb, HasTense(), CheckGrammeme(grammeme)}, SetGrammeme(grammeme)));
}

void AddPrepositionsOfPieces(CLanguage& language, const std::vector<CPreposition>& prepositions)
{
	// Relations that already have their rule. If two rows tell of Beneath, only the form of the
	// first is used, so the order of the rows decides how a piece is worded.
	std::set<std::u16string> expressed;
	for (const CPreposition& preposition : prepositions) {
		const auto relation = std::ranges::find(GetRelations(), preposition.Relation, &CRelation::Name);
		// The test for the end must come first, as the others read the relation. Those in the time
		// slot are passed over because they have no slot of their own to check.
		if (relation == GetRelations().end() || relation->IsInTimeSlot || !expressed.insert(relation->Name).second)
			continue;
		AddWordingRule(language, u"Piece of " + relation->Name,
		               Production({CheckSlot(relation->Name), IsBelow(CheckSemanticClass(u"Phrase")),
		                           CheckGrammeme(preposition.Form)},
		                          SetGrammeme(preposition.Form)));
	}
}

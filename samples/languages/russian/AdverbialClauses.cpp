/*
 * Tells how Russian joins adverbial clauses of time, reason, purpose and the like to a main
 * clause. A table ties each kind of clause to its conjunction and to the grammatical form it must
 * have, and the punctuation chooses the signs around it. Analysis rules then remove from the
 * meaning what is only a matter of form, such as the negation in «пока он не придёт». Wording
 * rules go the other way: they put that negation back, drop a repeated subject and pick infinitive
 * or gerund, so a change to a kind usually concerns the table and both sets of rules.
 */
#include "languages/AdverbialClauses.h"

#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// One kind may have many rows and one conjunction many kinds; the condition then tells them apart.
// «пока» is Simultaneity with an affirmative verb but UntilEvent with a negated one. Spellings
// with and without an inner comma, as «после того, как» and «после того как», need a row each.
std::vector<CAdverbialConjunction> Russian::GetAdverbialConjunctions()
{
	// The first string ends in a comma because rows append tense and polarity to it: with "Past,
	// Affirmative" it becomes "Dependent, Gerund, Past, Affirmative". The second admits both
	// «прежде чем он придёт» and «прежде чем лечь».
	const std::u16string deed = u"Dependent, Gerund, ", orDoing = u"Predicate | (Dependent, Infinitive)";
	return {{u"Condition", u"если"},
	        {u"Reason", u"потому что", u"Predicate, ~#LeftChild | #Analysis"},
	        {u"Reason", u"так как"},
	        {u"Reason", u"поскольку"},
	        {u"Concession", u"хотя"},
	        {u"Simultaneity", u"пока", u"Predicate, Affirmative | Missing"}, // «пока меня не было»
	        {u"OnEvent", u"когда"},
	        {u"OnEvent", u"как", u"Predicate, (Finite, Future) | WithWill, #LeftChild"}, // «как придёшь, позвони»
	        {u"Condition", u"чем", u"Predicate, #LeftChild, #Analysis"}, // «чем больше спишь, тем лучше»
	        {u"Simultaneity", u"", deed + u"Present, Affirmative"}, // «читая»
	        {u"BeforeEvent", u"прежде чем", orDoing},
	        {u"BeforeEvent", u"до того как", orDoing},
	        {u"BeforeEvent", u"до того, как", orDoing},
	        {u"BeforeEvent", u"перед тем как", orDoing},
	        {u"BeforeEvent", u"перед тем, как", orDoing},
	        {u"AfterEvent", u"после того, как"},
	        {u"AfterEvent", u"", deed + u"Past, Affirmative"}, // «прочитав»
	        {u"AfterEvent", u"после того как"},
	        {u"SinceEvent", u"с тех пор, как"},
	        {u"SinceEvent", u"с тех пор как"},
	        {u"EvenOnCondition", u"даже если"},
	        {u"AsThough", u"как будто"},
	        {u"AsThough", u"будто"},
	        {u"AsThough", u"словно"},
	        {u"InManner", u"как"},
	        {u"InManner", u"так, как"},
	        {u"ToSuchExtent", u"что"},
	        {u"InReturn", u"за то, что"},
	        {u"WithoutDoing", u"", deed + u"Negated"},
	        {u"InsteadOfDoing", u"вместо того чтобы", u"Dependent, Infinitive"},
	        {u"InsteadOfDoing", u"вместо того, чтобы", u"Dependent, Infinitive"},
	        {u"ByDoing", u"", deed + u"Present, Affirmative, #Synthesis"},
	        {u"UponEvent", u"как только"},
	        {u"UntilEvent", u"пока", u"Predicate, Negated"}, // «пока он не придёт»
	        {u"InConsequence", u"поэтому"},
	        {u"InConsequence", u"так что"},
	        {u"ForPurpose", u"чтобы",
	         u"(Infinitive, NoAuxiliary, Dependent | (OfAnybody, #Synthesis)) | (Predicate, (Finite, Past) | (WithBe, "
	         u"PastAuxiliary))"}};
}

// «Пришёл, потому что хотел», but «спал с тех пор, как пришёл», «пришёл после того, как …».
TPunctuation Russian::GetPunctuationAroundAdverbialClause(const CLanguage& russian)
{
	// Gives two variants that open the clause with the same sign; one closes it with a comma, the
	// other with a space.
	const auto behind = [&](std::u16string_view sign, std::u16string condition) {
		TPunctuation signs = {Between(russian, sign, u"Comma"), Between(russian, sign, u"Space", -256)};
		// Every variant carries its condition itself, so results of several calls can be pooled in
		// one list. The loop needs a reference, or only copies would get the condition.
		for (DictionaryWriter::CSlotPunctuatorsDescription& one : signs)
			one.ChildCondition = condition;
		return signs;
	};
	// These conjunctions hold a comma of their own, «с тех пор, как», so none is written before
	// them. The bar binds tighter than the comma: Predicate is asked of all three kinds.
	const std::u16string isJoined = u"TellingSinceEvent | TellingAfterEvent | TellingInReturn, Predicate";
	// The opposite case. The gerund «прочитав» is AfterEvent too but has no conjunction with a
	// comma inside, so Dependent lets it back in.
	TPunctuation signs = behind(u"Comma", u"~TellingSinceEvent, ~TellingInReturn, Dependent | ~TellingAfterEvent");
	std::ranges::copy(behind(u"Space", isJoined), std::back_inserter(signs));
	// Signs accepted in reading but not written: a comma before the joined kinds, and a space
	// before clauses of BeforeEvent and Reason. The explicit std::u16string gives both pairs one
	// type, without which the braced list would not compile.
	for (const auto& [sign, condition] :
	     {std::pair(u"Comma", isJoined), std::pair(u"Space", std::u16string(u"TellingBeforeEvent | TellingReason"))}) {
		for (const DictionaryWriter::CSlotPunctuatorsDescription& one : behind(sign, condition))
			signs.push_back(OnlyRead(one));
	}
	return signs;
}

void Russian::AddMeaningOfAdverbialClauses(CLanguage& russian)
{
	// «Пока он не придёт», «не глядя».
	AddAnalysisRule(russian, u"By that much", // «чем больше я читаю, тем меньше понимаю»: the comparatives tell it
	                Production(CheckChild("much", CheckSemanticClass(u"тем/ByMuch")), DeleteVariable("much")));
	// Both kinds imply the negation: «пока он не придёт» is "until he comes". Polarity goes back
	// to its default here, and the wording rule for the same two kinds sets it again, so the two
	// lists must agree.
	const CCondition isDeniedByKind = CheckOr({CheckSlot(u"UntilEvent"), CheckSlot(u"WithoutDoing")});
	AddAnalysisRule(russian, u"Until somebody comes",
	                Production({isDeniedByKind, CheckSemanteme(u"Negative")}, Default({u"Polarity"})));
	// In «чтобы он читал» the past form is demanded by the conjunction, so it must not reach the
	// meaning as a past event.
	AddAnalysisRule(russian, u"What somebody else shall do then", // the past tells of no time
	                Production(CheckSlot(u"ForPurpose"), Default({u"Tense"})));
}

// «Помой руки, прежде чем есть», «когда узнаю».
static void addWhatIsToCome(CLanguage& russian)
{
	// An equal class alone could be two different people. The subject counts as the same only if
	// it is the speaker or listener, or is controlled by "who", which the rule below has to bind
	// first.
	const CCondition isSame = {CheckSlot(u"Agent"), CheckCompareSemanticClass("who"),
	                           CheckOr({SpeaksOrListens(), CheckController("who")})};
	// Without its own subject and tense the clause can become an infinitive: «помой руки, прежде
	// чем есть».
	AddWordingRule(russian, u"What somebody does before",
	               Production({CheckChild("who", CheckSlot(u"Agent")),
	                           CheckChild("clause", {CheckSlot(u"BeforeEvent"), CheckSemanticClass(u"Action"),
	                                                 CheckChild("again", isSame)})},
	                          ModifyVariable("clause", {Default({u"Tense"}), DeleteVariable("again"), NameAgain()})));
	std::vector<CCondition> occasions;
	for (const std::u16string_view kind : {u"OnEvent", u"UponEvent", u"AfterEvent", u"BeforeEvent", u"UntilEvent"})
		occasions.push_back(CheckSlot(kind));
	// A future state of knowing is worded as the moment of learning: «когда узнаю», not «когда
	// буду знать».
	AddWordingRule(russian, u"Who will know then",
	               Production({CheckOr(occasions), CheckSemanticClass(u"Knowing"), CheckSemanteme(u"Future")},
	                          SetSemanticClass(u"FindingOut")));
}

void Russian::AddWordingOfAdverbialClauses(CLanguage& russian)
{
	addWhatIsToCome(russian);
	AddWordingRule(russian, u"Until somebody comes",
	               Production(CheckOr({CheckSlot(u"UntilEvent"), CheckSlot(u"WithoutDoing")}),
	                          {SetSemanteme(u"Negative"), SetGrammeme(u"Negated")}));
	// «Прежде чем лечь», «поев», «читая», «не сказав».
	const CAction dependent = SetGrammeme(u"Dependent"), gerund = {dependent, SetGrammeme(u"Gerund")};
	// The first production that fits wins, so the one without a condition must stay last.
	// BeforeEvent gives «лечь»; a perfective AfterEvent gives the past gerund «поев»; an
	// imperfective WithoutDoing falls through to the present one, «не глядя».
	AddWordingRule(russian, u"What somebody does besides",
	               Provided(IsDeedBesides(),
	                        FirstOf({Production(CheckOr({CheckSlot(u"BeforeEvent"), CheckSlot(u"InsteadOfDoing")}),
	                                            {dependent, SetGrammeme(u"Infinitive")}),
	                                 Production({CheckOr({CheckSlot(u"AfterEvent"), CheckSlot(u"WithoutDoing")}),
	                                             CheckGrammeme(u"Perfective")},
	                                            {gerund, SetGrammeme(u"Past")}),
	                                 Production({}, {gerund, SetGrammeme(u"Present")})})));
	const CCondition isMeans = {CheckSlot(u"Agent"), IsAny({u"Time", u"Sense", u"Money", u"Chance"})};
	// Matches a denied existence of time, sense, money or chance, as in «нет времени».
	const CCondition isMissing = {CheckSemanticClass(u"Existence"), CheckSemanteme(u"Negative"),
	                              CheckChild(NoVariable, isMeans)};
	// A clause with an object is left alone, except for verbs of arguing and talking.
	const CCondition hasNoObject = CheckOr({CheckNot(HasRole(u"Object")), IsAny({u"Arguing", u"Talking"})});
	const CCondition isDeed = {CheckSlot(u"ForPurpose"), CheckNot(HasTense()), hasNoObject,
	                           CheckChild("again", CheckSlot(u"Agent"))};
	// "again" is bound inside isDeed to the subject of the purpose clause; deleting it leaves the
	// bare infinitive.
	AddWordingRule(russian, u"What there is no time for", // «нет времени читать»
	               Production({isMissing, CheckChild(NoVariable, isDeed)}, DeleteVariable("again")));
	AddWordingRule(russian, u"What somebody else shall do then",
	               Production(CheckSlot(u"ForPurpose"), Default({u"Tense"})));
}

/*
 * Russian makes judgements about nothing in particular with a fixed word or a short form, and this
 * code carries them in both directions. The first method enters the words together with what they
 * govern. The second turns sentences that were read into classes and slots that fit other
 * languages, and the third goes the other way and picks Russian words and grammemes. The rules
 * name a word by lemma and meaning, as in "поздно/Lateness", so a word renamed in the first method
 * has to be renamed in the rules too.
 */
#include "languages/Transformations.h"
#include "languages/Vocabulary.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Жаль, что он спит», «уже поздно», «пора спать»: adjectives of one form.
void Russian::AddWordsOfJudgements(CLanguage& russian)
{
	// These words are entered as short neuter singulars, the same form that "Form of judgements"
	// gives an adjective said of nothing. Unusual() is asked for word by word, so «жаль» and
	// «пора» go without it.
	const CWords predicate =
		russian.Words({u"Adjective", u"Positive", u"Short", u"Singular", u"Neuter"}).UsedAs(u"Ungraded");
	predicate.Rigid(u"жаль", {u"Regrettableness"});
	predicate.Unusual().Rigid(u"поздно", {u"Lateness"});
	predicate.Unusual().Rigid(u"рано", {u"Earliness"});
	russian.Words({u"Adjective", u"Positive", u"Short", u"Singular", u"Feminine"})
		.UsedAs(u"Ungraded")
		.Unusual()
		.Rigid(u"замужем", {u"Married"});
	russian.Vocabulary->Govern(russian.LexicalClass(u"замужем/Married"), {u"nothing", u"something"}, u"Behind");
	// «Что-нибудь подешевле».
	const CWords comparative = russian.Words({u"Adjective", u"Comparative"}).UsedAs(u"Ungraded").Unusual();
	// Each comparative with «по-» means the plain quality: «подешевле» is Cheap, and the degree
	// comes from the grammeme Comparative alone.
	comparative.RigidEach({{u"подешевле", u"Cheap"},
	                       {u"подороже", u"Expensive"},
	                       {u"побольше", u"Big"},
	                       {u"поменьше", u"Small"},
	                       {u"получше", u"Good"},
	                       {u"попроще", u"Simple"},
	                       {u"потеплее", u"Warm"},
	                       {u"поинтереснее", u"Interestingness"}});
	predicate.Unusual().Rigid(u"здорово", {u"Great"}); // «здорово, что ты пришёл»
	russian.Vocabulary->Govern(russian.LexicalClass(u"здорово/Great"), {u"it that", u"it to do", u"it"});
	// «Туфли мне малы».
	for (const auto& [size, lemma, feminine, neuter, plural] :
	     {std::tuple(u"Small", u"мал", u"мала", u"мало", u"малы"),
	      std::tuple(u"Big", u"велик", u"велика", u"велико", u"велики")}) {
		// The grammemes of the subject are added to the three that the short forms share:
		// {Singular, Feminine} asks for Adjective, Positive, Short, Singular, Feminine.
		const auto form = [&](std::initializer_list<std::u16string_view> ofSubject) {
			std::vector<std::u16string_view> grammemes = {u"Adjective", u"Positive", u"Short"};
			grammemes.insert(grammemes.end(), ofSubject);
			return russian.Words(grammemes).UsedAs(u"Ungraded").OfOneForm().Unusual();
		};
		// The masculine makes the word, and its class is taken from the end of the variants. The
		// other forms are then hung on that class, so «мала», «мало» and «малы» belong to «мал»
		// and are no words of their own.
		CLanguage::CClass& tooBig = *form({u"Singular", u"Masculine"}).Mean(lemma, size).LexicalVariants.back();
		form({u"Singular", u"Feminine"}).AnotherForm(feminine, tooBig);
		form({u"Singular", u"Neuter"}).AnotherForm(neuter, tooBig);
		// The plural looks the same for every gender but is entered once for each, so that it fits
		// a subject of any of them.
		for (const std::u16string_view gender : {u"Masculine", u"Feminine", u"Neuter"})
			form({u"Plural", gender}).AnotherForm(plural, tooBig);
		russian.Vocabulary->Govern(tooBig, {u"something"}, u"Bare, InDative");
	}
	russian.Words({u"Adjective"}).Mean(u"весёлый", u"BeingFun");
	russian.IsRarer(russian.LexicalClass(u"весёлый/BeingFun"), 1);
	// The list takes the address of what Rigid returns, so that entry must stay in its place.
	russian.CountedAs.emplace_back(&predicate.Rigid(u"пора", {u"HighTime"}), u"Predicative");
	russian.Vocabulary->Govern(russian.Meaning(u"Regrettableness"), {u"it that", u"it to do"});
}

// «Важно, чтобы ты читал»: the past tells of no time, but others say "that you read".
void Russian::AddMeaningOfJudgements(CLanguage& russian)
{
	// «Я рад тебе»: glad to see you.
	const CCondition isSomebody = {CheckSlot(u"Object"), IsSomebody()};
	// «Я рад тебе» becomes Glad with a new Seeing as its Content. The guest moves below the seeing
	// as its Object; the host remains the bearer and is named again below it, because he is also
	// the one who sees. A thing in the Object slot, as in «рад подарку», does not match.
	AddAnalysisRule(
		russian, u"Whom somebody is glad to see",
		Production({CheckSemanticClass(u"HappyAbout"), CheckChild("guest", isSomebody),
	                CheckChild("host", CheckSlot(u"Bearer"))},
	               {SetSemanticClass(u"Glad"),
	                NewChild(SetSemanticClass(u"Seeing"),
	                         {SetSlot(u"Content"), AttachChild("guest", SetSlot(u"Object")), NameAgain("host")})}));
	// The company is read as part of the quality but takes part in the deed, so it is moved there.
	// A quality that has a bearer is left alone.
	AddAnalysisRule(
		russian, u"With whom it is easy to do", // «с ним легко разговаривать»
		Production({CheckSemanticClass(u"Quality"), CheckNot(HasRole(u"Bearer")),
	                CheckChild("company", CheckSlot(u"Company")), CheckChild("deed", CheckSlot(u"Content"))},
	               ModifyVariable("deed", AttachChild("company", SetSlot(u"Company")))));
	// «Туфли мне малы» becomes "too small for me": the plain size replaces the special word, the
	// person goes from Object to Purpose, and TooMuch is added as Manner.
	for (const auto& [word, size] : {std::pair(u"мал/Small", u"Small"), std::pair(u"велик/Big", u"Big")})
		AddAnalysisRule(russian, u"For whom something is too " + std::u16string(size),
		                Production({CheckSemanticClass(word), CheckChild("who", CheckSlot(u"Object"))},
		                           {SetSemanticClass(size), ModifyVariable("who", SetSlot(u"Purpose")),
		                            NewChild(SetSemanticClass(u"TooMuch"), SetSlot(u"Manner"))}));
	// The clause has to be the Content of a quality, so «хочу, чтобы ты читал», which hangs on a
	// verb, keeps its tense here.
	AddAnalysisRule(russian, u"What is important",
	                Production({CheckGrammeme(u"AfterSoThat"), CheckNot(CheckGrammeme(u"Unsubordinated")),
	                            CheckSlot(u"Content"), IsBelow(CheckSemanticClass(u"Quality"))},
	                           SetSemanteme(u"Present")));
}

// «Важно читать», «здесь холодно», but «книга холодная».
void Russian::AddWordingOfJudgements(CLanguage& russian)
{
	// With a bearer, as in «поздний поезд», or in the comparative, the fixed word does not fit and
	// the class stays as it is.
	for (const auto& [quality, word] :
	     {std::pair(u"Lateness", u"поздно/Lateness"), std::pair(u"Earliness", u"рано/Earliness")})
		AddWordingRule(russian, u"It is " + std::u16string(word),
		               Production({CheckSemanticClass(quality), CheckNot(HasRole(u"Bearer")),
		                           CheckNot(CheckSemanteme(u"Comparative")), HasTense()},
		                          SetSemanticClass(word)));
	AddWordingRule(russian, u"What is true is right",
	               Production({CheckSemanticClass(u"True"), CheckGrammeme(u"Predicate"), HasTense()},
	                          SetSemanticClass(u"верный/True")));
	AddWordingRule(russian, u"Let me know", // «дай мне знать»
	               Production({CheckSemanticClass(u"Allowing"), HasRole(u"Content", CheckSemanticClass(u"Knowing"))},
	                          SetSemanticClass(u"дать кому/Allowing")));
	// A past state is told by the verb for getting into it. That verb has an Agent where the state
	// had a bearer, so the slot changes along with the class.
	AddWordingRule(
		russian, u"Who was tired", // «мы устали»
		Production({CheckSemanticClass(u"Tired"), CheckSemanteme(u"Past"), CheckNot(HasRole(u"Object")),
	                CheckNot(CheckChild(NoVariable, CheckSemanticClass(u"Never"))),
	                CheckChild("who", CheckSlot(u"Bearer"))},
	               {SetSemanticClass(u"устать от чего/GettingTired"), ModifyVariable("who", SetSlot(u"Agent"))}));
	AddWordingRule(russian, u"What is important",
	               Production({CheckSlot(u"Content"), IsBelow(CheckGrammeme(u"Demanding")), HasRole(u"Agent")},
	                          Default({u"Tense"})));
	// The bearer keeps «книга холодная» out of both cases. The comparative is tried first, since
	// the second case has no condition and takes whatever is left: «холодно» gets Short, Singular,
	// Neuter.
	const CCondition isSaidOfNothing = {CheckGrammeme(u"Adjective"), CheckNot(HasRole(u"Bearer")), HasTense()};
	AddWordingRule(
		russian, u"Form of judgements",
		Provided(isSaidOfNothing,
	             FirstOf({Production(CheckSemanteme(u"Comparative"), // «будет теплее»
	                                 {SetGrammeme(u"Comparative"), SetGrammeme(u"ThirdSingular"),
	                                  SetGrammeme(u"NeuterSubject")}),
	                      Production({}, {SetGrammeme(u"Short"), SetGrammeme(u"Singular"), SetGrammeme(u"Neuter")})})));
}

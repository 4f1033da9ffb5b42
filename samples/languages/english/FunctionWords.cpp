/*
 * Enters the small words of English into the language: articles, auxiliaries, particles, adverbs
 * of degree and time, numerals, prepositions and conjunctions. Nearly everything goes through
 * english.Words, which fixes the part of speech and usage, and then through a call that adds a
 * lemma with its meanings. A class is afterwards named as "lemma/Meaning", so the lines that make
 * a class rarer or count it as another part of speech follow the line that describes it. Helpers
 * for prepositions, companions of verbs, short answers, weather and openings are called in
 * between.
 */
#include "dictionary_writer/RegularExpressions.h"
#include "languages/english/Syntax.h"

// "An old boat", "an hour", but "a university" and "a one".
static DictionaryWriter::CNextWordRuleDescription beforeVowel(CLanguage& english)
{
	// "rest" is any run of letters, spaces and common signs, even an empty one. "notN" is one such
	// character other than a small "n", which the pattern for "o" has to look at apart.
	const std::u16string rest = u"[ -\u052F\u2010-\u2026]*", notN = u"[ -mo-\u052F\u2010-\u2026]";
	std::vector<DictionaryWriter::CLabel> patterns;
	// The letters left out of the ranges carry the exceptions. "Egg" passes, but "European" fails,
	// as "u" is missing after "e". "Only" passes, but "one" and "once" fail, as "e" and "c" are
	// missing after "on". "Umbrella" and "uncle" pass, but "use" fails on "s" and "university" on
	// "ni". "Hour" passes and "house" doesn't. Of the numbers, those that begin with 8 pass, and
	// so do 11 and 18.
	for (const std::u16string& sound : std::initializer_list<std::u16string>{
			 u"[AIai]" + rest, u"[Ee]([ -tv-z]" + rest + u")?",
			 u"[Oo](" + notN + rest + u"|n([ -bdf-z]" + rest + u")?)?", u"[Uu]([a-mo-rt-z]|n[a-hj-z])" + rest,
			 u"[Hh](our|onest|onou?r|eir)" + rest, u"8" + rest, u"1[18]"})
		patterns.push_back(DictionaryWriter::AddRegularExpression(english.Image, sound));
	return {.Patterns = std::move(patterns)};
}

void English::DescribeFunctionWords(CLanguage& english)
{
	const CWords article = english.Words({u"Article"});
	article(u"the", {u"Definite"});
	article(u"a", {u"Indefinite"});
	// "An" joins the class of "a" and doesn't get a meaning of its own. The rule about the next
	// word hangs on "an" alone.
	article.Another(u"an", u"a/Indefinite").NextWordRule = beforeVowel(english);
	// Where several words share a meaning, the ones added through Unusual stand back behind the
	// usual one: "a" is the usual word for Indefinite, "some" and "any" are not.
	article.Unusual().RigidAll({u"some", u"any"}, u"Indefinite");
	article.Unusual().RigidAll({u"no", u"neither"}, u"Negation");

	const CWords auxiliary = english.Words({u"Verb"}).UsedAs(u"Helping");
	for (const std::u16string_view lemma : {u"be", u"have", u"do", u"don't", u"will", u"would"})
		auxiliary(lemma, {u"Auxiliary"});
	// "She likes tea, but he doesn't."
	english.Words({u"Verb"}).Unusual().Mean(u"don't", u"Doing");
	english.Vocabulary->Govern(english.LexicalClass(u"don't/Doing"), {u"nothing"});
	// "Don't" now has two classes, the auxiliary and the full verb of "don't do it". The second is
	// made rarer, so that the auxiliary is the likelier reading.
	english.IsRarer(english.LexicalClass(u"don't/Doing"), 2);
	english.Words({u"Verb", u"Finite", u"Indicative", u"Present", u"Singular", u"ThirdPerson"})
		.Another(u"hath", u"have/Auxiliary")
		.IsFlective = false;                                          // so the lexicon reads "he's gone"
	// Each form is tied to one number, so "shall" is added twice, for "I" and for "we". The other
	// persons get no "shall" here.
	for (const std::u16string_view number : {u"Singular", u"Plural"}) // "shall we go?"
		english.Words({u"Verb", u"Finite", u"Indicative", u"Present", number, u"FirstPerson"})
			.Another(u"shall", u"will/Auxiliary")
			.IsFlective = false;
	english.Words({u"Particle"})(u"to", {u"Auxiliary"});
	// "Is going to read", "would rather read", "had better read", "used to read".
	for (const auto& [word, kind] : {std::pair(u"going", u"Verb"), std::pair(u"gonna", u"Verb"),
	                                 std::pair(u"rather", u"Adverb"), std::pair(u"better", u"Adverb")})
		english.CountedAs.emplace_back(&english.Words({u"Particle"}).Unusual().Rigid(word, {u"Auxiliary"}), kind);
	for (const std::u16string_view habit : {u"used to", u"use to"}) // "did you use to read?"
		english.CountedAs.emplace_back(&english.Words({u"Particle"}).Rigid(habit, {u"Auxiliary"}), u"Verb");
	english.Words({u"Particle"}).Rigid(u"in order to", {u"Auxiliary"});
	english.Words({u"Particle"}).Rigid(u"let's", {u"Auxiliary"}); // "let's read"
	english.Words({u"Particle"})(u"not", {u"Negation"});
	english.Words({u"Particle"})(u"there", {u"Auxiliary"}); // "there is a cat in the garden"
	english.CountedAs.emplace_back(&english.Words({u"Particle"}).Rigid(u"here", {u"Auxiliary"}),
	                               u"Adverb"); // "here is your key"

	english.Words({u"Particle"}).Rigid(u"as possible", {u"Connection"});
	english.Words({u"Adverb"}).Rigid(u"as", {u"Degree"});
	for (const std::u16string_view lemma : {u"more", u"most", u"very"})
		english.Words({u"Adverb"})(lemma, {u"Degree"});
	english.Words({u"Adverb"}).Rigid(u"very much", {u"Much"});
	// "Very" has two classes by now, very/Degree and very/Much. The second shares its meaning with
	// "very much", so a rule that checks for Much meets both words.
	english.Words({u"Adverb"}).Unusual().Mean(u"very", u"Much"); // "is very proud"
	// The grammeme is added to this one class, so neither "very much" nor very/Degree gets it from
	// here.
	english.LexicalClass(u"very/Much").Grammemes.push_back(english.Grammar.Grammeme(u"OfExtentOfQualities"));
	// "About ten people".
	english.CountedAs.emplace_back(&english.Words({u"Adverb"}).Rigid(u"about", {u"RoughlySoMuch"}), u"Preposition");
	english.CountAs(u"left/StillThere", u"Verb");
	english.IsRarer(english.LexicalClass(u"about/RoughlySoMuch"), 2);
	english.Words({u"Adverb"}).UsedAs(u"BeforeVerb").Rigid(u"already", {u"Already"});
	// One word with two meanings makes two classes. The next line makes the second rarer, so that
	// plain Never is preferred.
	english.Words({u"Adverb"}).UsedAs(u"BeforeVerb").Rigid(u"never", {u"Never", u"NeverAfterAll"});
	english.IsRarer(english.LexicalClass(u"never/NeverAfterAll"), 3);
	english.Words({u"Adverb"}).UsedAs(u"BeforeDenial").Rigid(u"just", {u"SimplyNot"});
	english.Words({u"Adverb"}).UsedAs(u"BeforeVerb").Rigid(u"no longer", {u"NoLonger"});
	english.Words({u"Adverb"}).UsedAs(u"BeforeVerb").Rigid(u"still", {u"Still"});
	english.Words({u"Adverb", u"Demonstrative"})
		.UsedAs(u"BeforeVerb")
		.Rigid(u"last", {u"LastOfTimes"}); // "when did you last see him?"
	english.IsRarer(english.LexicalClass(u"last/LastOfTimes"), 1);
	english.Words({u"Adverb", u"Demonstrative"})
		.UsedAs(u"LeadingOn")
		.Unusual()
		.Rigid(u"first", {u"At first"}); // "first wash your hands"
	english.IsRarer(english.LexicalClass(u"first/At first"), 1);

	const CWords numeral = english.Words({u"Numeral", u"Cardinal"});
	numeral(u"one", {u"One"});
	numeral(u"two", {u"Two"});
	numeral(u"three", {u"Three"});
	numeral(u"four", {u"Four"});
	numeral(u"five", {u"Five"});
	numeral(u"six", {u"Six"});
	numeral(u"seven", {u"Seven"});
	numeral(u"eight", {u"Eight"});
	numeral(u"nine", {u"Nine"});
	numeral(u"ten", {u"Ten"});
	// "Both" is described four times in this method: as a numeral here, then as a pronoun with two
	// meanings, as an adverb behind the subject, and as a conjunction beside "and". The meanings
	// keep these classes apart, so a new one needs a meaning that isn't taken.
	numeral.Rigid(u"both", {u"Both"});
	numeral.UsedAs(u"Many").Rigid(u"one and a half", {u"OneAndHalf"});
	numeral.UsedAs(u"Multiplied")
		.RigidEach({{u"thousand", u"Thousands"},
	                {u"million", u"Millions"},
	                {u"billion", u"Billions"},
	                {u"trillion", u"Trillions"}});
	english.Words({u"Particle"}).Rigid(u"and a half", {u"HalfMore"});
	english.Words({u"Pronoun", u"Indefinite"}).UsedAs(u"Totalling")(u"both", {u"BothOfThem", u"BothOfGroup"});
	english.Words({u"Adverb"})
		.UsedAs(u"BehindSubject")
		.OfOneForm()
		.Mean(u"both", u"BothAlike"); // "Tom and I both read"
	english.CountAs(u"both/BothAlike", u"Adverb");
	// Kept in a variable because the words for parts of a group further down are built on it too.
	const CWords many = numeral.UsedAs(u"Much");
	many.Rigid(u"a lot of", {u"Many"});
	// These share the meaning Many with "a lot of", which stays the usual word for it. "A few"
	// stands to "several" in the same way, and "little" to "few".
	many.Unusual().RigidAll({u"many", u"much", u"lots of"}, u"Many");
	many.Rigid(u"several", {u"Several"});
	many.Unusual().Rigid(u"a few", {u"Several"});
	many.Rigid(u"few", {u"NotMany"});
	many.Unusual().Rigid(u"little", {u"NotMany"});
	const CWords asking = english.Words({u"Numeral", u"Cardinal", u"Interrogative"}).UsedAs(u"Much");
	asking.Rigid(u"how many", {u"HowMany"});
	asking.Unusual().Rigid(u"how much", {u"HowMany"});

	// Here the other part of speech is given with a dot, so "more" counts as a cardinal numeral
	// and not just as some numeral.
	english.CountedAs.emplace_back( // "two more chairs"
		&english.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"more", {u"Additional"}), u"Numeral.Cardinal");
	english.IsRarer(english.LexicalClass(u"more/Additional"), 1);
	english.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"somebody else's", {u"Foreignness"});

	// "One of us".
	const CWords pronoun = english.Words({u"Pronoun", u"Indefinite"}).UsedAs(u"Attributive");
	// Words such as "one", "two" and "several" get a second meaning here, apart from the plain
	// count above: one/One is the number, one/OneOfGroup picks from a group. Each is added through
	// the set that fits its part of speech, so pronouns, numerals and words of quantity stay what
	// they are.
	numeral.Mean(u"one", u"OneOfGroup");
	pronoun.Mean(u"each", u"EachOfGroup");
	pronoun.Mean(u"any", u"AnyOfGroup");
	english.Words({u"Pronoun", u"Indefinite"}).UsedAs(u"Totalling").Mean(u"all", u"AllOfGroup");
	english.Words({u"Pronoun", u"Interrogative"}).UsedAs(u"Attributive").Mean(u"which", u"WhichOfGroup");
	pronoun.Mean(u"some", u"SomeOfGroup");
	many.Mean(u"many", u"ManyOfGroup");
	many.Mean(u"most", u"MostOfGroup");
	many.Mean(u"few", u"FewOfGroup");
	many.Mean(u"several", u"SeveralOfGroup");
	numeral.Mean(u"two", u"TwoOfGroup");
	numeral.Mean(u"three", u"ThreeOfGroup");

	// This has to be a reference: the two fields set below belong to the description that the
	// language keeps, and setting them on a copy would change nothing there.
	DictionaryWriter::CLexemeDescription& suchAn =
		english.Words({u"Pronoun", u"Indefinite"}).UsedAs(u"Attributive").Another(u"such an", u"such a/Such");
	// The same sounds decide as for "an", so a change in beforeVowel changes both words.
	suchAn.NextWordRule = beforeVowel(english);
	suchAn.IsFlective = false;

	AddPrepositions(english, GetPrepositions());
	english.Words({u"Preposition"}).UsedAs(u"BeforeStandard").Mean(u"than", u"OtherCase"); // "than yesterday"
	english.Words({u"Preposition"}).UsedAs(u"BeforeStandard").Mean(u"as", u"OtherCase");   // "as good as I thought"
	english.Words({u"Adverb", u"Comparative"}).RigidEach({{u"more", u"MoreSo"}, {u"less", u"LessSo"}});
	// "More" is by now also more/Degree and more/Additional, and this reading is held back behind
	// them.
	english.IsRarer(english.LexicalClass(u"more/MoreSo"), 2); // "read more slowly"
	english.Words({u"Adverb", u"Demonstrative", u"Comparative"})
		.RigidEach({{u"earlier", u"EarlierOn"}, {u"later", u"LaterOn"}});
	english.Words({u"Adverb"}).Unusual().Rigid(u"usual", {u"Usually"}); // "earlier than usual"
	// The measure of rarity need not be a whole number.
	english.IsRarer(english.LexicalClass(u"usual/Usually"), 1.5);

	AddCompanionsOfVerbs(english);
	// The six words are entered as particles with the meaning Auxiliary, so that before a gerund
	// they need not be read as prepositions with a meaning of their own.
	for (const std::u16string_view word : {u"of", u"in", u"at", u"from", u"about", u"on"}) // "tired of waiting"
		english.Words({u"Particle"}).Unusual().OfOneForm().Mean(word, u"Auxiliary");
	AddShortAnswers(english);
	AddVerbsOfWeather(english);

	const CWords conjunction = english.Words({u"Conjunction"});
	conjunction(u"and", {u"Addition"});
	// "Both", "neither" and "nor" share the meaning Addition with "and", as "either" shares
	// Alternative with "or". What checks the meaning of a conjunction therefore treats the halves
	// of a pair alike.
	conjunction(u"both", {u"Addition"});
	conjunction.Unusual()(u"either", {u"Alternative"});
	conjunction.Unusual()(u"neither", {u"Addition"});
	conjunction.Unusual()(u"nor", {u"Addition"});
	conjunction(u"but", {u"Contrast"});
	conjunction(u"or", {u"Alternative"});
	conjunction.Rigid(u"not only", {u"Enhancement"});
	conjunction.Unusual().Rigid(u"but also", {u"Enhancement"});
	conjunction(u"that", {u"Connection"});
	conjunction(u"whether", {u"Connection"});
	conjunction.Unusual()(u"if", {u"Connection"});    // "asks if the dog sleeps"
	conjunction.Unusual()(u"where", {u"Connection"}); // "the house where he lives"
	AddAdverbialConjunctions(english, GetAdverbialConjunctions());
	// The pairs are of a word and a meaning, and either may come again: "and" opens a sentence in
	// two meanings, and AndWhatOf has three wordings.
	AddOpenings(english, {{u"and", u"AndNow"},
	                      {u"and", u"AndWhatOf"},
	                      {u"what about", u"AndWhatOf"},
	                      {u"how about", u"AndWhatOf"},
	                      {u"but", u"ButNow"},
	                      {u"or", u"OrElse"},
	                      {u"so", u"SoNow"},
	                      {u"how come", u"HowCome"}});
	// "And" gets 2 and the two longer phrases get 5, which leaves "and" the least rare of the
	// three.
	english.IsRarer(english.LexicalClass(u"and/AndWhatOf"), 2);
	for (const std::u16string_view phrase : {u"what about/AndWhatOf", u"how about/AndWhatOf"})
		english.IsRarer(english.LexicalClass(phrase), 5); // a translation says "and"
}

/*
 * Fills the Russian dictionary with small words: numerals, particles, adverbs, prepositions,
 * conjunctions and a few whole answers. An entry is made by a chain that narrows the grammar and
 * the use, then adds a lemma with its meaning. Other lines refer to it as lemma/Meaning, so keep
 * an entry above the lines that name it. Where a word looks like a form of another, IsRarer weighs
 * the readings, and CountedAs gives a word a second part of speech.
 */
#include "dictionary_writer/RegularExpressions.h"
#include "languages/russian/Syntax.h"

// «Ко мне», «со стола»: a preposition of one consonant has a vowel before some words that begin with two.
static void addFormsWithVowel(CLanguage& russian, const CWords& preposition)
{
	// The pattern in rest takes any run, even an empty one, of characters from the space to the
	// end of the Cyrillic supplement, and dashes, quotes and dots from U+2010 to U+2026. The one
	// in consonant takes a single small letter.
	const std::u16string rest = u"[ -\u052F\u2010-\u2026]*", consonant = u"[бвгджзклмнпрстфхцчшщ]";
	// Hangs one more form on a sense that the preposition already has, and ties it to a pattern
	// for the word after it.
	const auto add = [&](std::u16string_view lemma, std::u16string_view lexicalClass, const std::u16string& next) {
		DictionaryWriter::CLexemeDescription& word = preposition.Another(lemma, lexicalClass);
		// A lemma with a space, such as «рядом со», isn't flective; «со» is.
		word.IsFlective = lemma.find(u' ') == lemma.npos;
		word.NextWordRule = {.Patterns = {DictionaryWriter::AddRegularExpression(russian.Image, next)}};
	};
	// «Франции» fits: «Ф», the consonant «р», then the rest. «Воде» doesn't, since a vowel follows
	// its first letter. Alternatives without the rest, such as «сне», name a single form, while
	// «двор» goes on with any ending.
	add(u"во", u"в/Inside", u"мне|[вфВФ]" + consonant + rest + u"|двор" + rest + u"|сне|рту");
	add(u"ко", u"к/Aim", u"мне|вс" + rest);
	// Each sense needs its own form, so «со» is added twice: «двора» goes only with Origin, and
	// «мной» only with Company. «Стола» fits both through «с» and the consonant «т».
	add(u"со", u"с/Origin", u"двора|вс" + rest + u"|[сзшж]" + consonant + rest);
	add(u"со", u"с/Company", u"мной|вс" + rest + u"|[сзшж]" + consonant + rest);
	// The vowels «е», «ё», «ю» and «я» are left out because they begin with a consonant sound: «об
	// окне», but «о ёлке».
	add(u"об", u"о/Topic", u"[аиоуэАИОУЭ]" + rest);
	add(u"обо", u"о/Topic", u"мне|вс" + rest);
	add(u"надо", u"над/Over", u"мной");
	add(u"передо", u"перед/InFront", u"мной");
	add(u"рядом со", u"рядом с/Beside", u"мной|[сзшж]" + consonant + rest);
}

void Russian::DescribeFunctionWords(CLanguage& russian)
{
	// Numerals are split by use because the noun beside them differs: «один стол», «два стола»,
	// «пять столов».
	const CWords numeral = russian.Words({u"Numeral", u"Cardinal"});
	numeral.UsedAs(u"Single")(u"один", {u"One"});
	numeral.UsedAs(u"OfSubject").Mean(u"один", u"Alone"); // «живёт один»
	const CWords few = numeral.UsedAs(u"Few");
	few(u"два", {u"Two"});
	few(u"три", {u"Three"});
	few(u"четыре", {u"Four"});
	few(u"оба", {u"Both"});
	few(u"полтора", {u"OneAndHalf"});
	numeral.UsedAs(u"Totalling").Mean(u"оба", u"BothOfThem");                                // «они оба»
	russian.Words({u"Adverb"}).UsedAs(u"BeforeVerb").OfOneForm().Mean(u"оба", u"BothAlike"); // «Том и я оба читаем»
	// A positive number makes a reading rarer and a negative one makes it likelier, so «оба»
	// before a verb gives way to its other readings.
	russian.IsRarer(russian.LexicalClass(u"оба/BothAlike"), 4);
	// These share the meanings of «два», «три» and «четыре», but stand in the Many group, since
	// the noun after them is a genitive plural.
	for (const auto& [word, number] :
	     {std::pair(u"двое", u"Two"), std::pair(u"трое", u"Three"), std::pair(u"четверо", u"Four")}) // «двое детей»
		numeral.UsedAs(u"Many").Unusual().Mean(word, number);
	const CWords many = numeral.UsedAs(u"Many");
	many(u"пять", {u"Five"});
	many(u"шесть", {u"Six"});
	many(u"семь", {u"Seven"});
	many(u"восемь", {u"Eight"});
	many(u"девять", {u"Nine"});
	many(u"десять", {u"Ten"});
	many(u"несколько", {u"Several"});
	numeral.UsedAs(u"Much")(u"много", {u"Many"});
	numeral.UsedAs(u"Much")(u"мало", {u"NotMany"});
	russian.CountedAs.emplace_back(&numeral.UsedAs(u"Much").Unusual().OfOneForm().Mean(u"ещё", u"MoreOfIt"),
	                               u"Adverb"); // «ещё чаю»
	russian.Words({u"Numeral", u"Cardinal", u"Interrogative"}).UsedAs(u"Much")(u"сколько", {u"HowMany"});

	// «Пять тысяч», «две тысячи»: how many there are tells the form.
	russian.Words({u"Numeral", u"Cardinal", u"Feminine", u"Inanimate"})
		.UsedAs(u"Multiplied")
		.RigidEach({{u"тысяч", u"Thousands"}, {u"тысячи", u"Thousands"}, {u"тысяча", u"Thousands"}});
	// Each form is a rigid entry of its own with a shared meaning: «один миллион», «два миллиона»,
	// «пять миллионов». The gender tells «два миллиона» from «две тысячи».
	russian.Words({u"Numeral", u"Cardinal", u"Masculine"})
		.UsedAs(u"Multiplied")
		.RigidEach({{u"миллионов", u"Millions"},
	                {u"миллиона", u"Millions"},
	                {u"миллион", u"Millions"},
	                {u"миллиардов", u"Billions"},
	                {u"миллиарда", u"Billions"},
	                {u"миллиард", u"Billions"},
	                {u"триллионов", u"Trillions"},
	                {u"триллиона", u"Trillions"},
	                {u"триллион", u"Trillions"}});
	// It follows a number, as in «два с половиной».
	russian.Words({u"Particle"}).Rigid(u"с половиной", {u"HalfMore"});

	// «Один из нас».
	const CWords pronoun = russian.Words({u"Pronoun", u"Indefinite"}).UsedAs(u"Attributive");
	// «Один» now has three meanings: One when it counts, Alone beside the subject, and this one
	// before «из». «Несколько» below is likewise split into Several and SeveralOfGroup.
	numeral.UsedAs(u"Single").Mean(u"один", u"OneOfGroup");
	pronoun.Mean(u"каждый", u"EachOfGroup");
	pronoun.Mean(u"любой", u"AnyOfGroup");
	pronoun.Mean(u"некоторый", u"SomeOfGroup");
	pronoun.Mean(u"многий", u"ManyOfGroup");
	many.Mean(u"большинство", u"MostOfGroup");
	pronoun.Mean(u"немногий", u"FewOfGroup");
	many.Mean(u"несколько", u"SeveralOfGroup");
	many.Mean(u"двое", u"TwoOfGroup");
	many.Mean(u"трое", u"ThreeOfGroup");

	russian.Words({u"Verb", u"Imperfective"}).UsedAs(u"Helping")(u"быть", {u"Auxiliary"});
	const CWords auxiliary = russian.Words({u"Particle"});
	auxiliary.Rigid(u"бы", {u"Auxiliary"});
	auxiliary.Rigid(u"пусть", {u"Auxiliary"});
	// Both are also imperatives of «давать», hence the verb as their second part of speech.
	for (const std::u16string_view word : {u"давай", u"давайте"})
		russian.CountedAs.emplace_back(&auxiliary.Rigid(word, {u"Auxiliary"}), u"Verb");
	russian.Words({u"Particle"})(u"не", {u"Negation"});
	russian.Words({u"Particle"}).Unusual()(u"это", {u"Connection"}); // «чья это книга?»
	russian.Words({u"Particle"}).Unusual()(u"ли", {u"Connection"});  // «спит ли девочка?»

	russian.Words({u"Adverb"})(u"более", {u"Degree"});
	russian.Words({u"Adverb"})(u"очень", {u"Degree", u"Much"}); // «очень старый», «очень хочет»
	russian.Words({u"Adverb"}).Unusual().Rigid(u"всего", {u"Merely"}); // «всего две минуты»
	russian.Words({u"Adverb"}).Unusual().Rigid(u"тем", {u"ByMuch"});   // «чем больше, тем лучше»
	// «Тем» is also a form of «тот», and «всего» one of «весь», so both adverbs are held back a
	// little.
	russian.IsRarer(russian.LexicalClass(u"тем/ByMuch"), 1);
	russian.IsRarer(russian.LexicalClass(u"всего/Merely"), 1);
	russian.Words({u"Adverb"}).UsedAs(u"BeforeVerb").Rigid(u"уже", {u"Already"});
	russian.CountedAs.emplace_back(&russian.Words({u"Adverb", u"Demonstrative"}).Rigid(u"против", {u"AgainstIt"}),
	                               u"Preposition"); // «я против»
	const CWords early = russian.Words({u"Adverb"}).UsedAs(u"BeforeVerb");
	early.Rigid(u"никогда", {u"Never"});
	early.Unusual().Rigid(u"ни разу", {u"Never"});
	// The phrase is one entry, so its «не» is part of it.
	early.Rigid(u"так и не", {u"NeverAfterAll"});                 // «он так и не пришёл»
	russian.IsRarer(russian.LexicalClass(u"дома/At home"), -0.3); // «зонт дома» is hardly that of the house
	russian.IsRarer(russian.LexicalClass(u"немного/ABit"), -0.3); // «налей немного воды»
	russian.IsRarer(russian.LexicalClass(u"узкий/Narrow"), 2);    // «уже» is hardly narrower
	russian.CountedAs.emplace_back(                               // «может, пойдём домой?»
		&russian.Words({u"Adverb"}).UsedAs(u"EarlyInCommas").Unusual().Rigid(u"может", {u"Maybe"}), u"Verb");
	const CWords pointing = russian.Words({u"Pronoun", u"Demonstrative"}).UsedAs(u"Attributive");
	pointing(u"самый", {u"Degree"});
	pointing.Mean(u"такой", u"Degree"); // «такой же старый, как кошка»
	// These share the meaning Degree with «более», «самый» and «такой»: «так же быстро», «как
	// можно быстрее».
	for (const std::u16string_view word : {u"так", u"так же", u"как можно"})
		russian.Words({u"Adverb"}).OfOneForm().Mean(word, u"Degree");
	// «Же» is entered twice: as a mere link here, as in «такой же», and as Insistence before a
	// verb below.
	russian.Words({u"Particle"}).Unusual().Rigid(u"же", {u"Connection"});
	// «Я же говорил», «он ведь знает»: others say it louder.
	for (const std::u16string_view word : {u"же", u"ведь"})
		russian.CountedAs.emplace_back(&russian.Words({u"Adverb"}).UsedAs(u"BeforeVerb").Rigid(word, {u"Insistence"}),
		                               u"Particle");

	// «Такой же большой, как кошка», «плавает как рыба».
	russian.Words({u"Conjunction"})(u"как", {u"Comparison", u"Likeness"});
	russian.IsRarer(russian.LexicalClass(u"как/Likeness"), 2); // «как мальчик читает?»
	AddPrepositions(russian, GetPrepositions(),
	                {u"Into", u"Onto", u"ToUnder", u"InYear", u"AroundHour", u"NearHour", u"Than", u"As"});
	const CWords preposition = russian.Words({u"Preposition"});
	// This has to follow AddPrepositions, because the forms are hung on senses such as «в/Inside»
	// and «к/Aim».
	addFormsWithVowel(russian, preposition);
	preposition.OfOneForm().Unusual().Mean(u"часов в", u"Inside"); // «приду часов в семь»
	// After two, three and four the hour is «часа», so «часа в три» stands beside «часов в семь».
	// It is hung on the entry just above.
	preposition.Another(u"часа в", u"часов в/Inside").IsFlective = false;
	AddCompanionsOfVerbs(russian, u"Noun.Accusative"); // «внимание» beside «обратить» stands there like a noun

	// «В 1988 году», «в 1988 г.»: so a number is told to be a year.
	const CWords particle = russian.Words({u"Particle"}).Unusual();
	russian.CountedAs.emplace_back(&particle.Rigid(u"году", {u"Connection"}), u"Noun.Prepositional");
	// The abbreviation is another way to write «году» and has one form only.
	particle.Another(u"г.", u"году/Connection").IsFlective = false;

	const CWords conjunction = russian.Words({u"Conjunction"});
	conjunction(u"и", {u"Addition"});
	conjunction.Unusual()(u"ни", {u"Addition"}); // «ни мальчик, ни девочка не спят»
	conjunction(u"а", {u"Comparison"});
	conjunction(u"но", {u"Contrast"});
	conjunction(u"или", {u"Alternative"});
	conjunction.Unusual()(u"либо", {u"Alternative"});
	// The two halves of «не только мальчик, но и девочка» are separate entries with the same
	// meaning.
	conjunction.Rigid(u"не только", {u"Enhancement"});
	conjunction.Unusual().Rigid(u"но и", {u"Enhancement"});
	conjunction(u"что", {u"Connection"});
	conjunction(u"чтобы", {u"Connection"});
	conjunction(u"чем", {u"Comparison"}); // «больше, чем кошка»
	// These are entered as comparatives in their own right, so that «чем» can follow them.
	russian.Words({u"Adverb", u"Comparative"}).RigidEach({{u"больше", u"MoreSo"}, {u"меньше", u"LessSo"}});
	russian.Words({u"Adverb", u"Demonstrative", u"Comparative"})
		.RigidEach({{u"раньше", u"EarlierOn"}, {u"позже", u"LaterOn"}});
	conjunction.UsedAs(u"BeforeStandard").Mean(u"чем", u"OtherCase"); // «больше, чем вчера»
	conjunction.UsedAs(u"BeforeStandard").Unusual().Mean(u"как", u"OtherCase"); // «такой же большой, как вчера»
	// Three readings of «как» are held back in this method: InManner by 1.5, Likeness by 2 and
	// this one by 3, the most of them.
	russian.IsRarer(russian.LexicalClass(u"как/OtherCase"), 3);
	AddAdverbialConjunctions(russian, GetAdverbialConjunctions());
	// «Чтоб» is added once for each sense of «чтобы» that it can stand for, as «со» is for «с».
	conjunction.Another(u"чтоб", u"чтобы/Connection");
	conjunction.Another(u"чтоб", u"чтобы/ForPurpose");
	conjunction.Another(u"либо", u"или/Alternative");
	conjunction.Another(u"зато", u"но/Contrast");
	conjunction.OfOneForm().Unusual().Mean(u"а то", u"Alternative"); // «поспеши, а то опоздаем»
	// The same conjunctions get other meanings here for the start of a sentence: «а» is AndWhatOf
	// there, but Comparison between two parts.
	AddOpenings(
		russian,
		{{u"и", u"AndNow"}, {u"а", u"AndWhatOf"}, {u"но", u"ButNow"}, {u"или", u"OrElse"}, {u"так что", u"SoNow"}});
	russian.IsRarer(russian.LexicalClass(u"как/InManner"), 1.5); // «видел, как он ушёл»
	// Each answer is a single rigid entry, comma included, so it isn't put together from «надеюсь»
	// or «боюсь» and a clause with «что».
	const CWords answer = russian.Words({u"Interjection"});
	answer.Rigid(u"надеюсь, что нет", {u"HopingNot"});
	answer.Rigid(u"боюсь, что да", {u"FearingSo"});
	answer.Rigid(u"боюсь, что нет", {u"FearingNot"});
}

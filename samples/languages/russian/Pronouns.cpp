/*
 * Describes the pronouns and the adverbs that ask or point, giving each a lemma, its grammemes and
 * its meanings. Words that stand beside a noun are marked Attributive; the same lemma may have
 * another meaning for standing alone, as «этот» has Pointing and Shown. Where several words share
 * a meaning, the less usual are marked, so that they are understood but not preferred. Later steps
 * look up classes by lemma and meaning, such as «весь/Everyone», so these must be described before
 * they are restricted or made rarer.
 */
#include "languages/russian/Russian.h"

// The pronouns, and the adverbs that ask or point as they do.

// Pronouns of two words, which the morphology lacks: «та же книга», «ни одного дома».
static void addPhrase(CLanguage& russian, std::u16string_view kind, std::u16string_view meaning, bool isUsual,
                      const std::vector<std::array<std::u16string_view, 6>>& forms)
{
	// Before masculine, neuter, feminine and plural nouns, in the order of their cases.
	constexpr std::u16string_view cases[] = {u"Nominative", u"Genitive",     u"Dative",
	                                         u"Accusative", u"Instrumental", u"Prepositional"};
	// These match the first three rows of the forms; a fourth row, if given, is the plural.
	constexpr std::u16string_view genders[] = {u"Masculine", u"Neuter", u"Feminine"};
	// Null until the first form has made the class. Later forms join that class, so the whole
	// table becomes one word and not two dozen.
	CLanguage::CClass* lexicalClass = nullptr;
	// Adds one form with its own grammemes. Kind and Pronoun are the same throughout the table.
	const auto add = [&](std::u16string_view text, std::vector<std::u16string_view> grammemes) {
		grammemes.insert(grammemes.end(), {u"Pronoun", kind});
		const CWords form = russian.Words(grammemes).UsedAs(u"Attributive").OfOneForm();
		const CWords words = isUsual ? form : form.Unusual();
		// The first call gives the meaning; the calls after it need the class that it made.
		DictionaryWriter::CLexemeDescription& lexeme =
			lexicalClass == nullptr ? words.Mean(text, meaning) : words.AnotherForm(text, *lexicalClass);
		// Taken right after the form was added, while the last variant is the one that belongs to
		// it.
		lexicalClass = lexeme.LexicalVariants.back();
		// An unusual phrase is still understood, but each of its forms is listed as a bad variant
		// for synthesis.
		if (!isUsual)
			lexeme.BadVariantsForSynthesis.push_back(lexicalClass);
	};
	for (std::size_t gender = 0; gender < forms.size(); ++gender) {
		// Row 3 lies one past the three genders, so it is the plural.
		const bool isPlural = gender == std::size(genders);
		for (std::size_t place = 0; place < std::size(cases); ++place) {
			const std::u16string_view number = isPlural ? u"Plural" : genders[gender];
			std::vector<std::u16string_view> grammemes = {cases[place], number};
			if (!isPlural)
				grammemes.push_back(u"Singular");
			// The remainder takes row 3 back to 0, so the plural is treated as the masculine is:
			// in both the accusative depends on animacy. The neuter and the feminine read theirs
			// from the table.
			if (cases[place] != u"Accusative" || genders[gender % std::size(genders)] != u"Masculine") {
				add(forms[gender][place], grammemes);
				continue;
			}
			// An inanimate accusative is like the nominative, in column 0, and an animate one like
			// the genitive, in column 1: «вижу тот же дом», but «вижу того же мальчика». The
			// accusative column of the masculine and plural rows is thus not read.
			for (const auto& [animacy, like] : {std::pair(u"Inanimate", 0), std::pair(u"Animate", 1)}) {
				// A copy, so that the second turn doesn't get both animacies.
				std::vector<std::u16string_view> ofAnimacy = grammemes;
				ofAnimacy.push_back(animacy);
				add(forms[gender][like], ofAnimacy);
			}
		}
	}
}

// «Я», «мой».
static void describePersonalPronouns(CLanguage& russian)
{
	const CWords personal = russian.Words({u"Pronoun", u"Personal"});
	personal(u"я", {u"Speaker"});
	personal(u"ты", {u"Listener"});
	personal(u"он", {u"Mentioned"});
	personal(u"она", {u"Mentioned"});
	personal(u"оно", {u"Mentioned"});
	// «Он» and «оно» share forms such as «ему», so the neuter is made the seldom reading.
	russian.MeansSeldom(u"оно/Mentioned"); // «ему» is "to him"
	personal(u"мы", {u"Speaker"});
	personal(u"вы", {u"Listener"});
	personal(u"они", {u"Mentioned"});

	const CWords belonging = russian.Words({u"Pronoun", u"Belonging"}).UsedAs(u"Attributive");
	belonging(u"мой", {u"Speaker"});
	belonging(u"твой", {u"Listener"});
	belonging(u"наш", {u"Speaker"});
	belonging(u"ваш", {u"Listener"});
	// These stay the same in all cases and are also forms of the personal pronouns, hence the
	// seldom meaning.
	for (const std::u16string_view lemma : {u"его", u"её", u"их"}) {
		belonging(lemma, {u"Mentioned"});
		russian.MeansSeldom(std::u16string(lemma) + u"/Mentioned"); // alone they are «он», «она» and «они»
	}
	// «Свой» belongs to whoever is the subject, so it has a meaning for each person. The third
	// person is left as the ordinary one and the two others are made seldom.
	belonging(u"свой", {u"Mentioned", u"Speaker", u"Listener"}); // «я вижу свою собаку»
	russian.MeansSeldom(u"свой/Speaker");
	russian.MeansSeldom(u"свой/Listener");
}

// «Эта книга», «та же книга».
static void describePointingPronouns(CLanguage& russian)
{
	const CWords demonstrative = russian.Words({u"Pronoun", u"Demonstrative"}).UsedAs(u"Attributive");
	demonstrative(u"этот", {u"Pointing"});
	demonstrative(u"тот", {u"PointingAway"});
	demonstrative(u"такой", {u"Such"});
	// A second meaning for the same lemma, beside Such: it tells a degree and not a kind.
	demonstrative.Unusual().Mean(u"такой", u"SoMuch"); // «она такая красивая», but not «такая красивая книга»
	russian.IsRarer(russian.LexicalClass(u"такой/SoMuch"), 2);

	// True makes «тот же» the way to write SameOne; «такой же» below has the same meaning with
	// false and is just read.
	addPhrase(russian, u"Demonstrative", u"SameOne", true,
	          {{u"тот же", u"того же", u"тому же", u"тот же", u"тем же", u"том же"},
	           {u"то же", u"того же", u"тому же", u"то же", u"тем же", u"том же"},
	           {u"та же", u"той же", u"той же", u"ту же", u"той же", u"той же"},
	           {u"те же", u"тех же", u"тем же", u"те же", u"теми же", u"тех же"}});
	addPhrase(russian, u"Demonstrative", u"SameOne", false,
	          {{u"такой же", u"такого же", u"такому же", u"такой же", u"таким же", u"таком же"},
	           {u"такое же", u"такого же", u"такому же", u"такое же", u"таким же", u"таком же"},
	           {u"такая же", u"такой же", u"такой же", u"такую же", u"такой же", u"такой же"},
	           {u"такие же", u"таких же", u"таким же", u"такие же", u"такими же", u"таких же"}});
}

// «Каждый день», «кто-то», «ещё два стула».
static void describeIndefinitePronouns(CLanguage& russian)
{
	// Both have the same grammemes; the second also stands beside a noun.
	const CWords indefinite = russian.Words({u"Pronoun", u"Indefinite"}),
				 quantifier = indefinite.UsedAs(u"Attributive");
	quantifier(u"каждый", {u"Every"});
	indefinite.UsedAs(u"Totalling")(u"весь", {u"All"});
	quantifier(u"некоторый", {u"SomeOrOther"});
	quantifier(u"многий", {u"ManyOfThem"});
	// «Некоторый» is the usual word for SomeOrOther, and this one is an unusual word beside it.
	// The same holds for the other unusual words here, whose meanings have a usual word above
	// them.
	quantifier.Unusual()(u"какой-то", {u"SomeOrOther"});
	quantifier(u"любой", {u"Whichever"});
	quantifier(u"другой", {u"Another"});
	indefinite(u"кто-то", {u"Someone"});
	indefinite.Unusual()(u"кто-нибудь", {u"Someone"});
	indefinite(u"что-то", {u"Something"});
	indefinite.Unusual()(u"что-нибудь", {u"Something"});
	for (const std::u16string_view someone : {u"кое-кто", u"кто-либо"})
		indefinite.Unusual()(someone, {u"Someone"});
	for (const std::u16string_view something : {u"кое-что", u"что-либо", u"нечто"})
		indefinite.Unusual()(something, {u"Something"});
	for (const std::u16string_view some : {u"какой-нибудь", u"какой-либо"})
		quantifier.Unusual()(some, {u"SomeOrOther"});
	// The phrases behave as one noun that can't be counted. They are rigid, so their number,
	// gender and animacy must be given here.
	const CWords noun =
		russian.Words({u"Noun", u"CommonNoun", u"Singular", u"Neuter", u"Inanimate"}).UsedAs(u"Uncountable");
	noun.Rigid(u"что-нибудь поесть", {u"SomethingToEat"});
	noun.Rigid(u"что-нибудь попить", {u"SomethingToDrink"});
	noun.Rigid(u"что-нибудь почитать", {u"SomethingToRead"});

	// «То, что он сказал», «те, кто спит».
	russian.Words({u"Pronoun", u"Demonstrative", u"BeforeRelativeClause"})(u"тот", {u"ThatWhich", u"WhoDoesSo"});

	// «Что-нибудь ещё», but «ничего другого».
	russian.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"ещё", {u"OtherThanThat"});
	// The same «ещё» as the adjective above, but it goes with a number and means more of the same.
	indefinite.UsedAs(u"Totalling").Rigid(u"ещё", {u"Additional"}); // «ещё два стула»
	indefinite.UsedAs(u"Totalling").Rigid(u"только", {u"NoOther"}); // «только десять минут»
}

// «Никто», «нет никаких книг».
static void describeNegativePronouns(CLanguage& russian)
{
	const CWords negative = russian.Words({u"Pronoun", u"Negative"});
	negative(u"никто", {u"Nobody"});
	negative(u"ничто", {u"Nothing"});
	// «Ничего» is the genitive of «ничто», yet it serves as a subject. This single form gives it
	// the nominative and the person and number that a verb agrees with.
	russian.Words({u"Pronoun", u"Negative", u"Nominative", u"Singular", u"Neuter", u"ThirdPerson"})
		.OfOneForm()
		.Unusual()
		.Mean(u"ничего", u"Nothing");                         // «ничего не изменилось»
	negative.UsedAs(u"Attributive")(u"никакой", {u"NotAny"}); // «нет никаких книг»
	// There is no fourth row, so the loop in addPhrase ends before the plural. «Никакой» is the
	// usual word for NotAny.
	addPhrase(russian, u"Negative", u"NotAny", false,
	          {{u"ни один", u"ни одного", u"ни одному", u"ни один", u"ни одним", u"ни одном"},
	           {u"ни одно", u"ни одного", u"ни одному", u"ни одно", u"ни одним", u"ни одном"},
	           {u"ни одна", u"ни одной", u"ни одной", u"ни одну", u"ни одной", u"ни одной"}});
}

// «Видит себя», «сделал сам», «знают друг друга».
static void describeReflexivePronouns(CLanguage& russian)
{
	russian.Words({u"Pronoun", u"Reflexive"})(u"себя", {u"Oneself"});
	russian.Words({u"Pronoun", u"Reflexive"}).UsedAs(u"OfSubject")(u"сам", {u"InPerson"});
	// The phrase is entered once for a case, because it is rigid and can't be inflected from one
	// lemma. The accusative is the usual entry.
	russian.Words({u"Pronoun", u"Reflexive", u"Accusative"}).Rigid(u"друг друга", {u"EachOther"});
	russian.Words({u"Pronoun", u"Reflexive", u"Dative"}).Unusual().Rigid(u"друг другу", {u"EachOther"});
	russian.Words({u"Pronoun", u"Reflexive", u"Instrumental"}).Unusual().Rigid(u"друг другом", {u"EachOther"});
}

// «Это книга», «все спят»: no noun stands beside them.
static void describePronounsAlone(CLanguage& russian)
{
	// A separate meaning from Pointing, for «этот» without a noun.
	russian.Words({u"Pronoun", u"Demonstrative"})(u"этот", {u"Shown"});
	const CWords indefinite = russian.Words({u"Pronoun", u"Indefinite"});
	indefinite(u"весь", {u"Everyone", u"Everything"});
	indefinite(u"другой", {u"Others", u"OtherOne"});
	indefinite.Unusual().Mean(u"каждый", u"Everyone"); // «у каждого есть проблемы»
	// «Этот мальчик читает»: he doesn't read «этот», which has a noun beside it unless it is «это».
	const auto standsAlone = [&](std::u16string_view word, const std::u16string& form) {
		// The level has a single form, so the class can be used only where the condition holds.
		// This separates meanings of one lemma by number and gender.
		russian.LexicalClass(word).PrivateParadigmLevels.push_back(
			russian.SyntParadigms.AddLevel(u"Commonness", {{.Grammeme = u"AnyCommonness", .Condition = form}}));
	};
	// «С этим письмом» has a noun.
	russian.LexicalClass(u"этот/Shown")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Commonness", {{.Grammeme = u"AnyCommonness", .Condition = u"Singular, Neuter, Nominative | Accusative"},
	                        {.Grammeme = u"AnyCommonness", .Condition = u"Singular, Neuter", .Quality = -1024}}));
	// «Всё» is everything and «все» is everyone: the neuter singular goes to the first and the
	// animate plural to the second.
	standsAlone(u"весь/Everything", u"Singular, Neuter");
	// «Все мои друзья читают» has no «всё» without its dots.
	russian.IsRarer(russian.LexicalClass(u"весь/Everything"), 2);
	standsAlone(u"весь/Everyone", u"Plural, Animate");
	standsAlone(u"каждый/Everyone", u"Singular, Masculine");
	russian.IsRarer(russian.LexicalClass(u"каждый/Everyone"), 2);
	standsAlone(u"другой/Others", u"Plural");
	standsAlone(u"другой/OtherOne", u"Singular");
	// «То» begins «то, что он сказал», while «тот» and «те» are people, hence the check against
	// Inanimate. Both classes come from describeIndefinitePronouns, which must have run.
	standsAlone(u"тот/ThatWhich", u"Singular, Neuter");
	standsAlone(u"тот/WhoDoesSo", u"~Inanimate, Masculine | Plural");
}

// «Книга, которую он читает», «те, кто спит».
static void describeRelativePronouns(CLanguage& russian)
{
	// These share lemmas with the pronouns that ask; Relative keeps the two apart.
	const CWords relative = russian.Words({u"Pronoun", u"Relative"});
	relative(u"который", {u"Relating"});
	relative(u"что", {u"Relating"}); // «всё, что он сказал»
	relative(u"кто", {u"Relating"}); // «те, кто спит»
}

// «Кто спит?», «какая книга?»
static void describeAskingPronouns(CLanguage& russian)
{
	const CWords interrogative = russian.Words({u"Pronoun", u"Interrogative"});
	interrogative(u"кто", {u"Who"});
	interrogative(u"что", {u"What"});
	// «Какой твой адрес?», «какие твои планы?»
	const auto asking = [&](CLanguage::TNames number) {
		// Makes the words for one nominative form, with number and gender added by the caller.
		// Such a form is a whole predicate or subject, as in «какой твой адрес?», and has no noun
		// to agree with as an attribute.
		std::vector<std::u16string_view> grammemes = {u"Pronoun", u"Interrogative", u"Nominative", u"ThirdPerson"};
		grammemes.insert(grammemes.end(), number.begin(), number.end());
		return russian.Words(grammemes).OfOneForm().Unusual();
	};
	// The masculine makes the class, and the feminine and neuter join it through this reference,
	// so making it rarer afterwards covers all three.
	CLanguage::CClass& which = *asking({u"Singular", u"Masculine"}).Mean(u"какой", u"What").LexicalVariants.back();
	asking({u"Singular", u"Feminine"}).AnotherForm(u"какая", which);
	asking({u"Singular", u"Neuter"}).AnotherForm(u"какое", which);
	russian.IsRarer(which, 3);
	// The plural is a class of its own, so it gets its own, smaller number.
	russian.IsRarer(*asking({u"Plural"}).Mean(u"какие", u"What").LexicalVariants.back(), 1);
	interrogative.UsedAs(u"Attributive")(u"какой", {u"Choice", u"WhatA"});
	russian.MeansSeldom(u"какой/WhatA");                                  // «какой красивый дом!»
	// Kept apart from Choice, because it picks from a group that is named after it.
	interrogative.UsedAs(u"Attributive").Mean(u"какой", u"WhichOfGroup"); // «какая из этих книг»
	interrogative.UsedAs(u"Attributive")(u"чей", {u"Whose"});
}

// «Где он?», «как часто он читает?»
static void describeAskingAdverbs(CLanguage& russian)
{
	const CWords adverb = russian.Words({u"Adverb", u"Interrogative"});
	adverb(u"где", {u"Where"});
	adverb(u"куда", {u"Whither"});
	adverb(u"откуда", {u"Whence"});
	adverb(u"когда", {u"When"});
	adverb(u"почему", {u"Why"});
	// The unusual words below have the meaning of «почему», which is the one to write.
	adverb.Unusual().Rigid(u"зачем", {u"Why"});
	adverb.Unusual().Rigid(u"чего", {u"Why"});      // «ты чего молчишь?»
	adverb.Unusual().Rigid(u"почему бы", {u"Why"}); // «почему бы не пойти в кино?»
	adverb(u"как", {u"How"});
	adverb.Rigid(u"насколько", {u"HowVeryAsked"});
	adverb.Rigid(u"как часто", {u"HowOftenAsked"});
	adverb.Rigid(u"как долго", {u"HowLongAsked"});
	for (const std::u16string_view howLong : {u"сколько времени", u"как давно"})
		adverb.Unusual().Rigid(howLong, {u"HowLongAsked"});
	adverb.Rigid(u"сколько раз", {u"HowManyTimesAsked"});
	// HowMuchAsked is what the rules of possession look for in «сколько у тебя братьев?», so
	// renaming it here would stop them.
	adverb.Rigid(u"сколько", {u"HowMuchAsked"}); // «сколько это стоит?»
	adverb.Rigid(u"как далеко", {u"HowFarAsked"});
	adverb.Rigid(u"какого цвета", {u"OfWhatColor"}); // «какого цвета машина?»
	adverb.Rigid(u"какого размера", {u"OfWhatSize"});
	adverb.Rigid(u"во сколько", {u"AtWhatTime"});
	adverb.Unusual().Rigid(u"в котором часу", {u"AtWhatTime"});
}

// «Здесь», «вчера».
static void describePointingAdverbs(CLanguage& russian)
{
	// Words of time go before the verb, while those of place, such as «здесь», have no such mark.
	const CWords pointing = russian.Words({u"Adverb", u"Demonstrative"}), early = pointing.UsedAs(u"BeforeVerb");
	early.Rigid(u"сегодня", {u"Today"});
	early.Rigid(u"вчера", {u"Yesterday"});
	early.Rigid(u"завтра", {u"Tomorrow"});
	early.Rigid(u"сейчас", {u"Now"});
	early.Unusual().Rigid(u"теперь", {u"Now"});
	pointing.Rigid(u"здесь", {u"Here"});
	pointing.Unusual().Rigid(u"тут", {u"Here"});
	pointing.Rigid(u"там", {u"There"});
	// «В семь утра».
	for (const auto& [word, time] : {std::pair(u"утра", u"In the morning"), std::pair(u"дня", u"In the afternoon"),
	                                 std::pair(u"вечера", u"In the evening"), std::pair(u"ночи", u"At night")}) {
		// After a number the word behaves as a noun in the genitive would, as in «в семь утра».
		// The list keeps a pointer to the lexeme that Rigid returned, so that lexeme must not be
		// moved afterwards.
		russian.CountedAs.emplace_back(&pointing.Unusual().Rigid(word, {time}), u"Noun.Genitive");
	}
}

void Russian::DescribePronouns(CLanguage& russian)
{
	// The order matters for describePronounsAlone: it restricts «весь», «каждый», «другой» and
	// «этот», which it describes itself, but also «тот», which describeIndefinitePronouns has to
	// describe first.
	describePersonalPronouns(russian);
	describePointingPronouns(russian);
	describeIndefinitePronouns(russian);
	describeNegativePronouns(russian);
	describeReflexivePronouns(russian);
	describePronounsAlone(russian);
	AddWordsForOnes(russian);
	describeRelativePronouns(russian);
	describeAskingPronouns(russian);
	describeAskingAdverbs(russian);
	describePointingAdverbs(russian);
}

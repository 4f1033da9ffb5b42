/*
 * Describes the phrases of nouns, pronouns and numerals for one language. DescribeNounPhrases adds
 * the slots around the noun first, then the levels whose forms say what may fill these slots, and
 * at last three paradigms that join levels with an order of slots. What differs between languages
 * comes in CNounPhrases, where several empty fields leave out a slot, a form or a piece of the
 * order. Slots, forms and orders know each other by name, so a new name has to be changed in all
 * of these strings.
 */
#include "languages/Syntax.h"
#include "languages/Vocabulary.h"

using namespace DictionaryWriter;

namespace {

void describeSlotsBeforeNoun(CLanguage& language, const CNounPhrases& phrases)
{
	// What goes through this helper can stand only to the left of the noun. Focus is added without
	// it and keeps both sides.
	const auto add = [&](CSurfaceSlotDescription slot) {
		slot.CanBeRight = false;
		AddSlotOfPhrase(language, std::move(slot));
	};
	// "Even a child", "only you", "almost everybody".
	AddSlotOfPhrase(language, {.Name = u"Focus",
	                           .SemanticSlots = {u"Focus"},
	                           .FillerCondition =
	                               u"Adverb, ~Interrogative, OfSelection | OfExtent | OfExtentOfQualities | OfBounds"});
	add({.Name = u"ItemMark", .SemanticSlots = {u"Label"}, .FillerCondition = u"ItemMark"});
	add({.Name = u"Preposition"});
	// Not through the helper: with both sides barred, a postposition could stand nowhere.
	language.SurfaceSlots.Add({.Name = u"Postposition", .CanBeLeft = false});
	// The order in DescribeNounPhrases names the Determiner under this same test, so the two
	// belong together.
	if (!phrases.Articles.empty())
		add({.Name = u"Determiner"});
	add({.Name = u"Total",
	     .SemanticSlots = {u"Totality"},
	     .FillerCondition = u"Totalling, NoPreposition, OfNoGroup",
	     .AgreementRule = phrases.Pointer});
	// The bar binds closer than the comma: the filler must be attributive and besides have one of
	// the three types. Interrogative words are left to the QuestionWord below.
	add({.Name = u"Pointer",
	     .SemanticSlots = {u"Reference"},
	     .FillerCondition = u"Attributive, Demonstrative | Indefinite | Negative, NoPreposition, OfNoGroup",
	     .AgreementRule = phrases.Pointer});
	// Two meanings share one place before the noun: "which book" asks for the Reference, "whose
	// book" for the Possessor.
	add({.Name = u"QuestionWord",
	     .SemanticSlots = {u"Reference", u"Possessor"},
	     .FillerCondition = u"Attributive, Interrogative, NoPreposition, OfNoGroup",
	     .AgreementRule = phrases.Pointer});
	add({.Name = u"Possessor",
	     .SemanticSlots = {u"Possessor"},
	     .FillerCondition = u"AsPossessor",
	     .AgreementRule = phrases.Possessor});
	add({.Name = u"Quantity",
	     .SemanticSlots = {u"Quantity"},
	     .FillerCondition = u"Cardinal, NoPreposition, OfNoGroup",
	     .AgreementRule = phrases.Numeral});
	// The condition ~InDigits keeps this slot to ordinals in words, such as "the second book".
	add({.Name = u"Ordinal",
	     .SemanticSlots = {u"PlaceInRow"},
	     .FillerCondition = u"Numeral, Ordinal, ~InDigits, NoPreposition, OfNoGroup",
	     .AgreementRule = phrases.Attribute});
	// "A big old house" has two fillers here. The other slots before the noun don't ask for this,
	// so a second filler needs a slot of its own.
	add({.Name = u"Attribute",
	     .SemanticSlots = {u"Quality", u"Kind"},
	     .FillerCondition = u"Adjective, Dependent",
	     .AgreementRule = phrases.Attribute,
	     .AllowsMultipleFilling = true});
	// Undetermined bars a title with an article or a possessor of its own, so what determines the
	// phrase has to belong to the noun.
	add({.Name = u"Title",
	     .SemanticSlots = {u"Title"},
	     .FillerCondition = u"Substantive, NoPreposition, Undetermined",
	     .AgreementRule = phrases.Title});
	// An empty AroundModifier means that the language puts no noun before another in this way. The
	// same field decides about the level Modification, the place in the order and how addTitles
	// treats names, so these change together.
	if (!phrases.AroundModifier.empty()) {
		add({.Name = u"Modifier",
		     .SemanticSlots = {u"Whole", u"Kind"}, // "the phone number", "the river-bank"
		     .FillerCondition = u"Substantive, AsHeading, NoPreposition, Undetermined, NoAttribute, NoCircumstances, "
		                        u"NoRelativeClause", // not "the [food in this] restaurant"
		     .LeftPunctuators = phrases.AroundModifier});
	}
}

void describeSlotsBehindNoun(CLanguage& language, const CNounPhrases& phrases)
{
	CSurfaceSlots& slots = language.SurfaceSlots;
	AddSlotOfPhrase(language, {.Name = u"Owner",
	                           .SemanticSlots = {u"Possessor", u"Whole"},
	                           .FillerCondition = u"AsOwner",
	                           .CanBeLeft = false});
	AddSlotOfPhrase(language,
	                {.Name = u"Concern", .SemanticSlots = {u"Matter"}, .FillerCondition = u"Nominal | OfAnybody"});
	// One flag opens one side and closes the other: "whose book" has the word before the noun,
	// «книга которой» behind it. DescribeNounPhrases reads the same flag for the order, and the
	// two must agree, or the slot would be placed on a side that it can't take.
	slots.Add({.Name = u"RelativeOwner",
	           .SemanticSlots = {u"Possessor", u"Whole"},
	           .FillerCondition = u"Relative, NoPreposition, " + phrases.RelativeOwner,
	           .CanBeLeft = !phrases.RelativeOwnerIsBehind,
	           .CanBeRight = phrases.RelativeOwnerIsBehind,
	           .Invariant = language.SurfaceSlotInvariants.Add({.Name = u"RelativeOwner"}).Number});
	slots.Add({.Name = u"RelativeClause",
	           .SemanticSlots = {u"Description"},
	           .FillerCondition = u"Predicate, RelativeClause",
	           .CanBeLeft = false,
	           .RightPunctuators = phrases.AroundRelativeClause,
	           .ContinuesChain = true, // one pair of commas encloses all conjuncts
	           .KeepsSourcePunctuation = true,
	           .ControlRule = AddControlOfRelativePronouns(language, phrases.RelativePronoun, u"RelativeClause")});
	// The filler is the parenthesis and not the clause inside it. So the control rule names two
	// slots in a row, where that of RelativeClause needs one.
	slots.Add(
		{.Name = u"ClauseInRemark", // "the girl (who reads)"
	     .SemanticSlots = {u"Remark"},
	     .FillerCondition = u"Parenthesis",
	     .CanBeLeft = false,
	     .ControlRule = AddControlOfRelativePronouns(language, phrases.RelativePronoun, u"ClauseInRemark Described")});
	if (phrases.CanOmitRelativePronoun) {
		slots.Add({.Name = u"ContactClause",
		           .SemanticSlots = {u"Description"},
		           .FillerCondition = u"Predicate, ContactClause, ~Wishing",
		           .CanBeLeft = false,
		           .ControlRule = AddControlOfContactClauses(language, phrases.Stranding)});
	}
	// Of the two punctuators, the colon is only read. A list that came with a colon is thus
	// understood, and what is written has the plain space.
	slots.Add(
		{.Name = u"Item",
	     .SemanticSlots = {u"Example"},
	     .FillerCondition = u"Listed",
	     .CanBeLeft = false,
	     .RightPunctuators = {Between(language, u"Space", u"Space"), OnlyRead(Between(language, u"Colon", u"Space"))}});
}

// The mark of an item stands where a preposition would: "(1) cats" is no subject and no object.
CParadigmLevel addPrepositions(CLanguage& language, const CNounPhrases& phrases, const std::vector<CForm>& others = {})
{
	std::vector<CForm> forms = MarkedForms(language, u"Preposition", phrases.Prepositions);
	forms.insert(forms.begin(), {{.Grammeme = u"NoPreposition", .Condition = phrases.WithoutPreposition},
	                             {u"Listed", {{u"ItemMark"}}}});
	// Nouns pass their postpositions here, and pronouns and numerals pass the forms for dates. A
	// form that is added in this function itself reaches both kinds of phrases.
	forms.insert(forms.end(), others.begin(), others.end());
	return language.SyntParadigms.AddLevel(u"Preposition", forms);
}

// "The book", "this book", "which book" or "her book", never two of them.
CParadigmLevel addDetermination(CLanguage& language, const CNounPhrases& phrases)
{
	std::vector<CForm> forms = MarkedForms(language, u"Determiner", phrases.Articles);
	// "He reads her book" is no reading to her: one thing has an article, or another word in its place.
	CForm bare = {.Grammeme = u"Undetermined"}, oneBareThing = bare;
	// Without articles a bare noun is nothing unusual, so its form then keeps no condition and
	// gets no costly twin.
	if (!phrases.Articles.empty()) {
		// The two conditions are opposites, so a bare noun fits one form and not both. In analysis
		// "books" and "water" pass free, as they are plural or uncountable, while "book" fails all
		// four alternatives and is left with the other form, at a cost of 1536. In synthesis even
		// "book" passes free.
		bare.Condition = u"#Synthesis | ~Singular | ~CommonNoun | Uncountable";
		oneBareThing.Condition = u"#Analysis, Singular, CommonNoun, ~Uncountable";
		oneBareThing.Quality = -1536;
		forms.insert(forms.begin(), oneBareThing);
	}
	// A noun takes one form of a level, and these fill at most one slot, so a pointer and a
	// possessor can't come together. A new kind of determiner belongs in this list, not in a level
	// of its own.
	forms.insert(forms.begin(), {bare,
	                             {u"WithPointer", {{u"Pointer"}}},
	                             {u"WithQuestionWord", {{u"QuestionWord"}}},
	                             {u"WithPossessor", {{u"Possessor"}}},
	                             {u"WithRelativeOwner", {{u"RelativeOwner"}}}});
	// Here one form fills two slots: the question word and a fixed word behind it. The slot
	// Introducer exists just for languages that name such a word, and the order tests the same
	// field before it mentions the slot.
	if (!phrases.AskedOfThis.empty()) {
		language.SurfaceSlots.Add({.Name = u"Introducer", .CanBeRight = false});
		forms.push_back({.Grammeme = u"AskedOfThis",
		                 .Slots = {{u"QuestionWord"}, {u"Introducer", {}, &language.LexicalClass(phrases.AskedOfThis)}},
		                 .Condition = u"NoPreposition, AsHeading"});
	}
	return language.SyntParadigms.AddLevel(u"Determination", forms);
}

// "Doctor Brown" and "Charlie Brown". A title that nobody knows is less likely, and titles have none themselves: rows
// of words are no names. «Письмо доктора Брауна» is no letter of his doctor's.
CParadigmLevel addTitles(CLanguage& language, const CNounPhrases& phrases)
{
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Title", {u"Untitled", u"Titled"});
	// "The Sembra manual": some languages put a name before any noun that it goes with. Any word before any other would
	// cost every text much time.
	CForm namedFirst = {.Grammeme = u"Titled", .Slots = {{u"Title", u"ProperNoun, Untitled, NoOwner"}}};
	// Where nouns can modify nouns, a name may stand before any noun, and that earns nothing.
	// Elsewhere both words must be names, and the form gains 256 over a reading without a title.
	if (phrases.AroundModifier.empty()) {
		namedFirst.Condition = u"ProperNoun";
		namedFirst.Quality = 256; // «Анна Петрова» is not Petrov's
	}
	// "Doctor Brown" gains 256 if the language knows "doctor" as a word before names. An unknown
	// word before "Brown" falls to the last form and loses 1024, and before a common noun it finds
	// no form at all.
	return language.SyntParadigms.AddLevel(
		u"Title", {{u"Untitled"},
	               {.Grammeme = u"Titled", .Slots = {{u"Title", u"BeforeName"}}, .Quality = 256},
	               namedFirst,
	               {.Grammeme = u"Titled",
	                .Slots = {{u"Title", u"~BeforeName, Untitled"}},
	                .Condition = u"ProperNoun",
	                .Quality = -1024}});
}

// "The river-bank", "the phone number". What stands before a name is rather its title.
CParadigmLevel addModifier(CLanguage& language)
{
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Modification", {u"Unmodified", u"Modified"});
	// The slot is offered twice because its price depends on the noun. "The phone number" costs
	// nothing. Before a name a modifier costs 1536, and an unknown title in addTitles costs 1024,
	// so the title wins by 512.
	return language.SyntParadigms.AddLevel(
		u"Modification",
		{{u"Unmodified"},
	     {.Grammeme = u"Modified", .Slots = {{u"Modifier"}}, .Condition = u"~ProperNoun"},
	     {.Grammeme = u"Modified", .Slots = {{u"Modifier"}}, .Condition = u"ProperNoun", .Quality = -1536}});
}

CParadigmLevel addWording(CLanguage& language, const CNounPhrases& phrases)
{
	language.SurfaceSlots.AddClass({.Name = u"Wordings", .IsInternal = true});
	CSurfaceSlotDescription slot = {.Name = u"Wording",
	                                .Class = u"Wordings",
	                                .SemanticSlots = {u"Wording"},
	                                .FillerCondition = u"Substantive, NoPreposition, Undetermined",
	                                .AgreementRule = phrases.Wording};
	slot.IsInner = true;
	slot.RightPunctuators = {Between(language, u"Space", u"Space")};
	language.SurfaceSlots.Add(std::move(slot));
	// This is the one form of its level and it has a slot, so a noun of several words can't go
	// without its wording. The cost of 2048 makes it give way to a cheaper reading of the same
	// words.
	return language.SyntParadigms.AddLevel(u"Contents",
	                                       {{.Grammeme = u"Filled", .Slots = {{u"Wording"}}, .Quality = -2048}});
}

// "Something strange", «ничего нового».
CParadigmLevel addQualitiesBehindPronouns(CLanguage& language, const CNounPhrases& phrases)
{
	AddSlotOfPhrase(language, {.Name = u"QualityBehind",
	                           .SemanticSlots = {u"Quality"},
	                           .FillerCondition = u"Adjective, Dependent | (Impressing, Comparative)",
	                           .AgreementRule = phrases.QualityOfPronoun,
	                           .CanBeLeft = false});
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"QualityBehind",
	                     {u"NoQualityBehind", u"WithQualityBehind"});
	// "Something" stands by itself and passes. "Some" before a noun is attributive and fails, and
	// its adjective goes to the slot Attribute of that noun instead.
	return language.SyntParadigms.AddLevel(u"QualityBehind",
	                                       {{u"NoQualityBehind"},
	                                        {.Grammeme = u"WithQualityBehind",
	                                         .Slots = {{u"QualityBehind"}},
	                                         .Condition = u"Indefinite | Negative, ~Attributive, ~Totalling"}});
}

// "Everything you say".
CParadigmLevel addClausesBehindPronouns(CLanguage& language, const std::vector<CSlotInstanceDescription>& clauses)
{
	// Without a clause a word must be uncorrelated, so one that calls for a clause can't be left
	// without it.
	std::vector<CForm> forms = {{.Grammeme = u"NoRelativeClause", .Condition = u"Uncorrelated"}};
	for (const CSlotInstanceDescription& clause : clauses) {
		// The grammeme is made from the slot, so RelativeClause gives WithRelativeClause. Words
		// marked BeforeContactClause are kept out, as they have a form of their own below.
		forms.push_back({.Grammeme = u"With" + clause.Slot,
		                 .Slots = {clause},
		                 .Condition = u"Indefinite | Demonstrative, ~BeforeContactClause"});
	}
	if (clauses.size() > 1) {
		forms.push_back(
			{.Grammeme = u"WithContactClause", .Slots = {{u"ContactClause"}}, .Condition = u"BeforeContactClause"});
	}
	return language.SyntParadigms.AddLevel(u"RelativeClause?", forms);
}

// "The answer to the question", «интерес к музыке».
void describeConcerns(CLanguage& language)
{
	// Nouns with the same complement share one level: the first of them creates it, and later ones
	// find it in the map. Otherwise the language would get an equal level for each noun.
	std::map<std::u16string, CParadigmLevel> levels;
	for (const CVocabulary::CConcern& concern : language.Vocabulary->GetConcerns()) {
		const auto [level, isNew] = levels.try_emplace(concern.Complement);
		if (isNew)
			level->second = language.SyntParadigms.AddLevel(
				u"Commonness",
				{{u"AnyCommonness"}, {.Grammeme = u"AnyCommonness", .Slots = {{u"Concern", concern.Complement}}}});
		// The first form of the level has no slot, so the complement stays optional: "the answer"
		// is as good as "the answer to the question". Both forms bear AnyCommonness, like the
		// general level for nouns.
		concern.Noun->PrivateParadigmLevels.push_back(level->second);
	}
}

} // namespace

// The two rows are opposites, so one of them fits whatever the word is: "how many" asks for the
// number, "five" tells it.
TAgreement AgreementInEnquiry()
{
	return {{{}, u"AsksNumber", u"Interrogative"}, {{}, u"TellsNumber", u"~Interrogative"}};
}

void DescribeNounPhrases(CLanguage& language, const CCommonLevels& common, const CNounPhrases& phrases)
{
	// These two calls add most slots. Introducer, Wording and QualityBehind come later, each
	// beside the level that uses it.
	describeSlotsBeforeNoun(language, phrases);
	describeSlotsBehindNoun(language, phrases);

	CSyntParadigms& paradigms = language.SyntParadigms;
	std::vector<std::u16string> categories = phrases.Categories;
	categories.insert(categories.end(), {u"PartOfSpeech", u"NounType", u"PronounType", u"NumeralType", u"Correlation",
	                                     u"Use", u"Enquiry"});
	const CParadigmLevel commonness = paradigms.AddLevel(u"Commonness", {{u"AnyCommonness"}});
	describeConcerns(language);
	const CParadigmLevel preposition =
		addPrepositions(language, phrases, MarkedForms(language, u"Postposition", phrases.Postpositions));
	// "Not in the garden". Where the verb can be denied instead, it is.
	const CParadigmLevel negation = AddNegation(language, phrases.Negation, -1024);
	// Nouns and pronouns begin alike, so both orders start with this text. Focus has two places in
	// it, chosen by its kind: "even in the garden" has it before the preposition, and words of
	// bounds go behind.
	const std::u16string opening =
		u"Conjunction, Negation, Focus[~BehindQuality, ~OfBounds], (ItemMark | Preposition), "
		u"Focus[OfBounds], "; // "for about an hour"
	// Each optional piece brings its own comma or bar, so an empty one leaves no stray separator
	// in the order. Of whoseBefore and whoseBehind exactly one is empty.
	const std::u16string article = phrases.Articles.empty() ? u"" : u"Determiner | ";
	const std::u16string whoseBefore = phrases.RelativeOwnerIsBehind ? u"" : u" | RelativeOwner";
	const std::u16string whoseBehind = phrases.RelativeOwnerIsBehind ? u"RelativeOwner, " : u"";
	const std::u16string introducer = phrases.AskedOfThis.empty() ? u"" : u"Introducer, ";
	const std::u16string modifier = phrases.AroundModifier.empty() ? u"" : u"Modifier, ";
	const std::u16string beforeCore = phrases.BeforeCore.empty() ? u"" : phrases.BeforeCore + u", ";
	const std::u16string behindCore = phrases.BehindCore.empty() ? u"" : phrases.BehindCore + u", ";

	// In doubt a circumstance belongs to the verb: the girl who "reads a book in the garden" is there herself.
	const CParadigmLevel circumstances = AddCircumstances(language, -768);
	// A title has no owner, so this is told first.
	const CParadigmLevel owner = paradigms.AddOptional({{u"Owner"}});
	// This list and the text clauseBehind grow side by side: the list allows a clause, the text
	// gives it a place. A new kind of clause needs both, and it then holds for nouns and for
	// pronouns.
	std::vector<CSlotInstanceDescription> relativeClauses = {{u"RelativeClause"}};
	if (phrases.CanOmitRelativePronoun)
		relativeClauses.push_back({u"ContactClause", u"#Analysis"});
	std::u16string clauseBehind =
		phrases.CanOmitRelativePronoun ? u", (RelativeClause | ContactClause" : u", (RelativeClause";
	if (!phrases.Participle.empty()) {
		relativeClauses.push_back({phrases.Participle, u"#Analysis"});
		clauseBehind += u" | " + phrases.Participle + u" -768";
	}
	// With contact clauses and a participle slot P, the text is now ", (RelativeClause |
	// ContactClause | P -768)". With neither it is ", (RelativeClause)". It starts with a comma,
	// so it can follow any last slot.
	clauseBehind += u")";
	// Most levels here are optional and independent, so their slots combine freely, and the order
	// alone settles where the words go. Pointer, question word and possessor share one place in
	// it, just as they share one level.
	CSyntParadigmDescription nouns = {
		.Name = u"Nouns",
		.Categories = categories,
		.Condition = u"Noun, NoNounType | CommonNoun | ProperNoun | BeforeNumber | AfterNumber",
		.UniversalLevels = {common.Conjunction, negation, preposition, addDetermination(language, phrases),
	                        paradigms.AddLevel(u"Quantity", phrases.Counting), paradigms.AddOptional({{u"Attribute"}}),
	                        addTitles(language, phrases), owner, circumstances, paradigms.AddOptional(relativeClauses),
	                        paradigms.AddOptional({{u"Remark"}, {u"ClauseInRemark"}}),
	                        paradigms.AddOptional({{u"Focus", u"OfSelection | OfBounds"}}),
	                        paradigms.AddOptional({{u"Item"}}), paradigms.AddOptional({{u"Total"}}),
	                        paradigms.AddOptional({{u"Ordinal"}})},
		.LexicalLevels = {commonness},
		.Order = {{u"Phrase", opening + u"Total, (" + article + u"Pointer | QuestionWord | Possessor" + whoseBefore +
	                              u"), " + introducer + u"Ordinal, Quantity, Attribute, Title, " + modifier +
	                              beforeCore + u"core, " + behindCore + u"Postposition, " + whoseBehind +
	                              u"Owner[Plain], Concern[Plain], Circumstances[Plain], (Remark | ClauseInRemark)" +
	                              clauseBehind + u", Item"}}};
	// The text is empty exactly when AroundModifier is, so slot, level and place in the order
	// appear together.
	if (!modifier.empty())
		nouns.UniversalLevels.push_back(addModifier(language));
	paradigms.Add(nouns);

	// "The Old River", "the cat-and-dog": one noun to the sentence, a phrase within.
	nouns.Name = u"Nouns of several words";
	nouns.Condition = u"Noun, OfSeveralWords";
	nouns.UniversalLevels.push_back(addWording(language, phrases));
	paradigms.Add(nouns);

	// A pronoun or numeral isn't counted itself: the level has this one form without a slot, and
	// the order below has no Quantity.
	const CParadigmLevel uncounted =
		paradigms.AddLevel(u"Quantity", {{.Grammeme = u"Uncounted", .Condition = u"TellsNumber"}});
	// Added after both noun paradigms are done, so that they don't get this category.
	categories.push_back(u"Extent"); // «такой старый»
	// The parts of a number mostly stand before the core, because its last word is the head.
	// AllOfThem has two places, and the one before the core costs 512, so the one behind is
	// preferred. Circumstances cost 1024 here against 768 for nouns.
	paradigms.Add(
		{.Name = u"Pronouns and numerals",
	     .Categories = categories,
	     .Condition = u"Pronoun | Numeral",
	     .UniversalLevels = {common.Conjunction, negation, addPrepositions(language, phrases, phrases.Dates), uncounted,
	                         AddCircumstances(language, -1024,
	                                          u"Indefinite | Negative, Independent"), // "everybody in our family"
	                         paradigms.AddOptional({{u"Focus"}}), addClausesBehindPronouns(language, relativeClauses),
	                         addQualitiesBehindPronouns(language, phrases), DescribeGroups(language),
	                         DescribeWholeGroups(language, phrases.Whole), DescribeNumbers(language, phrases)},
	     .LexicalLevels = {commonness},
	     .Order = {{u"Phrase", opening + u"(AllOfThem -512), Hundreds, " +
	                               (phrases.BehindHundreds.empty() ? u"" : u"BehindHundreds, ") +
	                               u"Tens, Multiplier, core, " +
	                               (phrases.BehindNumber.empty() ? u"" : phrases.BehindNumber + u", ") +
	                               u"Focus[BehindQuality], Half, QualityBehind, AllOfThem, Group, "
	                               u"Circumstances[Plain]" +
	                               (phrases.Dates.empty() ? u"" : u", YearWord") + clauseBehind}}});
}

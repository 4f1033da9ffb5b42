/*
 * Tells the language how qualities and adverbs are graded, by degree words, extents and
 * differences, and what they are compared with. DescribeDegrees collects the forms, has
 * describeAdverbs build a paradigm for adverbs from a copy of them, and returns the levels for
 * qualities to its caller. DescribeStandards adds the slot and the category Standard, which the
 * levels made by DescribeDegrees name. One extent level serves both adverbs and qualities.
 */
#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "So old", "much bigger", "old enough".
static CParadigmLevel addExtent(CLanguage& language, const CDegrees& degrees)
{
	using enum TGrammarCategoryKind;
	// The order matters: the search below stops at the first meaning that a class is below. One
	// that is below both "SoMuch" and "HowVery" becomes OfSuchExtent and not OfExtent.
	constexpr std::pair<std::u16string_view, std::u16string_view> extents[] = {
		{u"HowVeryOfQualities", u"OfExtentOfQualities"},
		{u"Selecting", u"OfSelection"},
		{u"Bounding", u"OfBounds"},
		{u"SomeMore", u"OfSelection"},
		{u"SomebodyElse", u"OfSelection"},
		{u"SoMuch", u"OfSuchExtent"},
		{u"HowVery", u"OfExtent"},
		{u"Such", u"OfSuchKind"},
		{u"SoMany", u"OfSuchKind"},
		{u"Degree", u"OfDegree"}};
	for (CLanguage::CClass& word : language.Classes.All()) {
		const auto* const extent =
			std::ranges::find_if(extents, [&](const auto& one) { return word.IsBelow(language.Meaning(one.first)); });
		// Only lexical classes are marked, and each gets at most one grammeme from the table.
		if (extent != std::end(extents) && word.Type == CLanguage::CClass::TType::Lexical)
			word.Grammemes.push_back(language.Grammar.Grammeme(extent->second));
	}
	// Words marked OfSelection, OfBounds, OfSuchKind or OfDegree above don't fit this condition,
	// so they are kept out of the slot.
	language.SurfaceSlots.Add({.Name = u"Extent",
	                           .SemanticSlots = {u"Manner"},
	                           .FillerCondition = u"OfExtent | OfExtentOfQualities | OfSuchExtent",
	                           .AgreementRule = degrees.Agreement});
	AddSlotOfPhrase(language, {.Name = u"Difference", // "a year older"
	                           .SemanticSlots = {u"Difference"},
	                           .FillerCondition = u"AsDifference",
	                           .CanBeRight = degrees.DifferenceMayFollow});
	// Extent and Difference are two ways to the same grammeme, so one phrase fills one of them or
	// neither. A difference needs a comparative: "a year older", but not "a year old".
	return language.SyntParadigms.AddLevel(
		u"ExtentOfQuality",
		{{u"ToNoExtent"},
	     {.Grammeme = u"ToAnExtent", .Slots = {{u"Extent"}}, .Quality = 512},
	     {.Grammeme = u"ToAnExtent", .Slots = {{u"Difference"}}, .Condition = u"Comparative", .Quality = 512}});
}

// "Very well", "more carefully", "faster than the dog".
static void describeAdverbs(CLanguage& language, const std::vector<CForm>& degreeWords,
                            const std::vector<CForm>& others, CParadigmLevel extent)
{
	CSyntParadigms& paradigms = language.SyntParadigms;
	std::vector<CForm> words = degreeWords;
	// Forms with a condition get one made for adverbs instead. NoDegreeWord has none and stays
	// free, so "faster" still gets through without a degree word. The others are appended only
	// after this loop and keep their own conditions.
	for (CForm& form : words) {
		if (!form.Condition.empty())
			form.Condition = u"~Comparative, ~Superlative";
	}
	std::ranges::copy(others, std::back_inserter(words));
	// "Faster than the dog" gets its standard by its own form, "more carefully than the dog" by
	// its degree word.
	const CForm compared = {.Grammeme = u"WithStandard",
	                        .Slots = {{u"Standard"}},
	                        .Condition = u"Comparative | WithMore",
	                        .Quality = 1792}; // «читает быстрее меня» has no object
	// In "much more carefully than the dog" the order gives Extent, DegreeWord, core, Standard.
	// Extent is named twice because an extent marked BehindQuality stands behind the core.
	// Standard and Model are alternatives for the last place.
	paradigms.Add(
		{.Name = u"Adverbs",
	     .Categories = {u"PartOfSpeech", u"PronounType", u"Degree", u"Use", u"Extent", u"Comparison"},
	     .Condition = u"GradedAdverb",
	     .UniversalLevels = {paradigms.AddLevel(u"DegreeWord", words), extent,
	                         paradigms.AddLevel(u"Standard", {{u"NoStandard"}, compared})},
	     .Order = {{u"Phrase", u"Difference, Extent[~BehindQuality], DegreeWord, core, Extent[BehindQuality], "
	                           u"DegreeEnd, (Standard | Model)[Plain]"}}});
}

// "Bigger than yesterday", "earlier than I thought": another case is told by whatever is different there.
static void describeOtherCases(CLanguage& language)
{
	AddSlotOfPhrase(language, {.Name = u"CaseClause",
	                           .SemanticSlots = {u"Content"},
	                           .FillerCondition = u"Predicate, Statement, Unsubordinated",
	                           .CanBeLeft = false});
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"OtherCase", {u"ToldByPlace", u"ToldByClause"});
	CSyntParadigms& paradigms = language.SyntParadigms;
	paradigms.Add({.Name = u"Other cases",
	               .Categories = {u"PartOfSpeech", u"Use"},
	               .Condition = u"BeforeStandard",
	               .UniversalLevels = {AddCircumstances(language, 0, {}, {}, {}),
	                                   paradigms.AddLevel(u"OtherCase", {{.Grammeme = u"ToldByPlace",
	                                                                      .Condition = u"WithCircumstances"},
	                                                                     {.Grammeme = u"ToldByClause",
	                                                                      .Slots = {{u"CaseClause"}},
	                                                                      .Condition = u"NoCircumstances"}})},
	               .Order = {{u"Phrase", u"core, Circumstances[Plain], CaseClause"}}});
}

// A standard is either marked AsStandard itself or is a word marked BeforeStandard, whose phrase
// describeOtherCases builds. As the slot is never on the left, its punctuation is given for the
// right side only.
void DescribeStandards(CLanguage& language, const TPunctuation& around)
{
	AddSlotOfPhrase(language, {.Name = u"Standard",
	                           .SemanticSlots = {u"Standard"},
	                           .FillerCondition = u"AsStandard | BeforeStandard",
	                           .CanBeLeft = false,
	                           .RightPunctuators = around});
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Standard", {u"NoStandard", u"WithStandard"});
	describeOtherCases(language);
}

// "Bigger", "more central", «самый большой»; and what something is compared with.
std::vector<CParadigmLevel> DescribeDegrees(CLanguage& language, const CDegrees& degrees)
{
	using enum TGrammarCategoryKind;
	language.SurfaceSlots.Add({.Name = u"DegreeWord", .AgreementRule = degrees.Agreement, .CanBeRight = false});
	language.AddCategory(UniversalSyntactic, u"DegreeWord",
	                     {u"NoDegreeWord", u"WithMore", u"WithMost", u"WithVery", u"WithAs", u"WithAsPossible"});
	std::vector<CForm> words = MarkedForms(language, u"DegreeWord",
	                                       {{u"WithMore", degrees.More, u"Positive"},
	                                        {u"WithMost", degrees.Most, u"Positive"},
	                                        {u"WithVery", degrees.Very, u"Positive"}});
	// «Очень старая собака спит»: the dog doesn't sleep very much. "Read more slowly": not more.
	words.front().Quality = words.back().Quality = 1024;
	// This has to come after the qualities are set: before that, front() would be this form, and
	// the wrong one would get 1024.
	words.insert(words.begin(), {u"NoDegreeWord"});

	AddSlotOfPhrase(language, {.Name = u"Model", // "as old as the cat"
	                           .SemanticSlots = {u"Standard"},
	                           .FillerCondition = u"(Nominal, As) | BeforeStandard",
	                           .CanBeLeft = false,
	                           .RightPunctuators = degrees.AroundModel});
	// "Ten years old".
	if (!degrees.Measured.empty())
		language.SurfaceSlots.Add(
			{.Name = u"Measurement", .SemanticSlots = {u"Measurement"}, .FillerCondition = u"AsMeasurement"});
	// The category and its level exist even if the language measures nothing this way. The level
	// then has Unmeasured as its only form, and the caller gets four levels in either case.
	language.AddCategory(UniversalSyntactic, u"Measurement", {u"Unmeasured", u"Measured"});
	std::vector<CForm> measured = {{u"Unmeasured"}};
	if (!degrees.Measured.empty())
		measured.push_back({.Grammeme = u"Measured", .Slots = {{u"Measurement"}}, .Condition = degrees.Measured});
	// Unlike the form for adverbs, this one asks for a predicate and has no quality of its own.
	const CForm compared = {
		.Grammeme = u"WithStandard", .Slots = {{u"Standard"}}, .Condition = u"Predicate, Comparative | WithMore"};
	const CParadigmLevel extent = addExtent(language, degrees);
	// Adverbs must be described before the next line adds the forms that are for qualities alone.
	describeAdverbs(language, words, degrees.OfAdverbs, extent);
	std::ranges::copy(degrees.OfQualities, std::back_inserter(words));
	// The caller relies on this order: degree word, extent, standard, measurement.
	return {language.SyntParadigms.AddLevel(u"DegreeWord", words), extent,
	        language.SyntParadigms.AddLevel(u"Standard", {{u"NoStandard"}, compared}),
	        language.SyntParadigms.AddLevel(u"Measurement", measured)};
}

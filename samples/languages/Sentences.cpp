#include "languages/Prepositions.h"
#include "languages/Syntax.h"

using namespace DictionaryWriter;

// «Где собака?»
static TPunctuation marksInQuotations(const CLanguage& language)
{
	TPunctuation marks = {Between(language, u"Space", u"QuestionMark"),
	                      Between(language, u"Space", u"ExclamationMark")};
	marks[0].ParentCondition = u"EndingInQuestion, #Synthesis";
	marks[1].ParentCondition = u"EndingInCry, #Synthesis";
	return marks;
}

void DescribeSentences(CLanguage& language, const TPunctuation& endOfQuotedStatement, const TPunctuation& beforePieces)
{
	TPunctuation endsInQuotations = marksInQuotations(language);
	// The last of several sentences in quotation marks has its stop before these.
	endsInQuotations.push_back(Between(language, u"Space", u"SentenceStop", -256));
	endsInQuotations.back().ParentCondition = u"WholeSentence, #Synthesis";
	std::ranges::copy(endOfQuotedStatement, std::back_inserter(endsInQuotations));
	CSurfaceSlots& slots = language.SurfaceSlots;
	slots.AddClass({.Name = u"Contents", .IsInternal = true});
	const auto addInner = [&](CSurfaceSlotDescription slot) {
		slot.Class = u"Contents";
		slot.IsInner = true;
		slot.RightPunctuators.push_back(Between(language, u"Space", u"Space"));
		slot.RightPunctuators.push_back(OnlyRead(Between(language, u"Space", u"SentenceStop")));
		slots.Add(std::move(slot));
	};
	addInner({.Name = u"Clause",
	          .SemanticSlots = {u"Content"},
	          .FillerCondition = u"Predicate | Command, Unsubordinated, Statement | Question | "
	                             u"(Adjective, IndirectQuestion, #Analysis)", // "how old he is!"
	          .RightPunctuators = endsInQuotations,
	          .KeepsSourcePunctuation = endOfQuotedStatement.empty()});
	addInner({.Name = u"Described", // "the girl (who reads)"
	          .SemanticSlots = {u"Description"},
	          .FillerCondition = u"Predicate, RelativeClause, Unsubordinated"});
	addInner({.Name = u"Heading",
	          .SemanticSlots = {u"Content"},
	          .FillerCondition = u"(Substantive | Numeral, NoPreposition, AsHeading, ~WithRelativeOwner) | Listed",
	          .RightPunctuators = endsInQuotations,
	          .KeepsSourcePunctuation = endOfQuotedStatement.empty()});
	// Sentences in quotation marks, and the sentence around them.
	addInner({.Name = u"Enclosed",
	          .SemanticSlots = {u"Content"},
	          .FillerCondition = u"WholeSentence | Quotation | Parenthesis",
	          .AllowsMultipleFilling = true});
	addInner({.Name = u"Exclamation", .SemanticSlots = {u"Content"}, .FillerCondition = u"Interjection"}); // "Yes."
	// "In the garden.": what is told of something that nobody names.
	std::vector<CSlotInstanceDescription> alone;
	// In the translation of several pieces one slot takes them all. Wording.h gives each the form of its part.
	CForm pieces = {.Grammeme = u"Filled", .Slots = {{u"Fragment"}}, .Condition = u"#Synthesis", .Quality = -2048};
	for (const CRelation& relation : GetRelations()) {
		pieces.Diatheses.push_back({relation.Name, {u"Fragment"}});
		if (relation.IsInTimeSlot || !relation.Slot.empty())
			continue;
		addInner({.Name = u"Only" + relation.Name,
		          .SemanticSlots = {relation.Name},
		          // But "who?" has left no preposition behind.
		          .FillerCondition = u"As" + relation.Name + u", AsMovedCircumstance, ~Relative, ~WithRelativeOwner"});
		alone.push_back({u"Only" + relation.Name});
	}
	addInner({.Name = u"OnlyTime", .SemanticSlots = {u"Time"}, .FillerCondition = u"AsTime"}); // "At eight."
	alone.push_back({u"OnlyTime"});
	pieces.Diatheses.push_back({u"Time", {u"Fragment"}});
	// "Really?", "why?"
	addInner({.Name = u"Answer",
	          .SemanticSlots = {u"Content"},
	          .FillerCondition = u"Adverb | (Pronoun, Independent, NoPreposition, AsAnswer, ~Relative)"});
	alone.push_back({u"Answer"});
	// Whatever is left where no tree covers the whole.
	addInner({.Name = u"Fragment",
	          .SemanticSlots = {u"Content"},
	          .AllowsMultipleFilling = true,
	          .RightPunctuators = beforePieces});

	CSyntParadigms& paradigms = language.SyntParadigms;
	// "The wug sleeps" tells what wugs do, not of sleeps that are wug.
	const CParadigmLevel asides = AddAsides(language);
	const CParadigmLevel contents = paradigms.AddLevel(
		u"Contents", {{u"Filled", {{u"Clause"}, {u"Enclosed"}, {u"Exclamation"}}},
	                  // What stands in quotation marks as a whole is rather said by somebody.
	                  {.Grammeme = u"Filled", .Slots = {{u"Enclosed", u"Quotation"}}, .Quality = 896},
	                  {.Grammeme = u"Filled", .Slots = {{u"Described"}}, .Condition = u"Parenthesis", .Quality = 512},
	                  {.Grammeme = u"Filled", .Slots = {{u"Heading", u"~WithPointer"}}, .Quality = -2048},
	                  {.Grammeme = u"Filled", .Slots = {{u"Heading", u"WithPointer"}}, .Quality = -3072},
	                  {.Grammeme = u"Filled", .Slots = alone, .Quality = -2048},
	                  {.Grammeme = u"Filled",
	                   .Slots = {{u"Clause"}, {u"Enclosed"}, {u"Fragment"}},
	                   .Condition = u"#Analysis",
	                   .Quality = -2048},
	                  pieces});
	paradigms.Add({.Name = u"Brackets",
	               .Categories = {u"PartOfSpeech", u"NounType", u"Use"},
	               .Condition = u"Noun, WholeSentence | Quotation | Parenthesis",
	               .UniversalLevels = {contents, asides}});

	paradigms.Add(
		{.Name = u"Marks", .Categories = {u"PartOfSpeech", u"NounType"}, .Condition = u"Noun, ItemMark | Gap"});
	paradigms.Add(
		{.Name = u"Uninflected words",
	     .Categories = {u"PartOfSpeech", u"PronounType", u"Degree", u"Use", u"Extent"},
	     .Condition =
	         u"~BeforeStandard, ~Noun, ~Pronoun, ~Numeral, ~Verb, ~Adjective, ~Adverb | Interrogative | ~OfNoExtent"});
}

/*
 * Describes what stands beside the sentence proper: comments of the speaker, interjections,
 * opening conjunctions and calls to somebody. Comments are an ordinary slot among the
 * circumstances, while the others form a class and a level of the paradigm of their own.
 * AddOpenings records each opening in the language, and AddAsides makes a form from each one
 * recorded, so the openings have to be added first.
 */
#include "languages/Syntax.h"

#include <set>

using namespace DictionaryWriter;

// "He is probably sleeping", "by the way, where is Tom?": what the speaker thinks of it, rather than how it is done.
void DescribeComments(CLanguage& language, const TPunctuation& around)
{
	// The same punctuation is allowed on both sides, and several comments may stand in one
	// sentence.
	language.SurfaceSlots.Add({.Name = u"Comment",
	                           .Class = u"Circumstances",
	                           .SemanticSlots = {u"Comment"},
	                           .FillerCondition = u"Adverb",
	                           .AllowsMultipleFilling = true,
	                           .LeftPunctuators = around,
	                           .RightPunctuators = around});
}

void AddOpenings(CLanguage& language,
                 std::initializer_list<std::pair<std::u16string_view, std::u16string_view>> conjunctions)
{
	CCapitalization& capitalization = language.Statistics.Capitalization;
	capitalization.PartsOfSpeech.push_back(
		{language.Grammar.Grammeme(u"Conjunction"), TLemmaCapitalization::Lowercase, {}});
	const CWords words = language.Words({u"Conjunction"});
	std::set<std::u16string_view> told;
	for (const auto& [word, meaning] : conjunctions) {
		// An expression with a blank in it, such as "and yet", is entered with one form only.
		const CWords kind = word.find(u' ') == word.npos ? words : words.OfOneForm();
		const bool isUsual = told.insert(meaning).second; // a translation has the first word for each
		CLexemeDescription& lexeme = (isUsual ? kind : kind.Unusual()).Mean(word, meaning);
		// Behind the first word it joins what stands around it.
		auto known = std::ranges::find(capitalization.Lexemes, &lexeme, &CCapitalization::CLexeme::Lexeme);
		// A word listed with two meanings has one entry here, which collects both. The entry is
		// created at the first of them.
		if (known == capitalization.Lexemes.end())
			known = capitalization.Lexemes.insert(known, {&lexeme, {}});
		// The last variant of the lexeme is taken for the meaning just given to it, so nothing may
		// add another one in between.
		known->Meanings.push_back({lexeme.LexicalVariants.back(), {.Lowercase = CQuality::FromReal(-8)}});
		language.Openings.push_back(lexeme.LexicalVariants.back());
	}
}

// "Yes, I know", "Tom, where are you?", "where are you, Tom?"
CParadigmLevel AddAsides(CLanguage& language)
{
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Asides", {u"NoAsides", u"WithAsides"});
	language.SurfaceSlots.AddClass({.Name = u"Asides", .AllowsSeveralSlots = true, .IsInternal = true});
	// A slot names only its right punctuators, and the left ones are copied from them, so whatever
	// a caller sets on the left is overwritten.
	const auto add = [&](CSurfaceSlotDescription slot) {
		slot.Class = u"Asides";
		slot.IsInner = true;
		slot.LeftPunctuators = slot.RightPunctuators;
		language.SurfaceSlots.Add(std::move(slot));
	};
	const CSlotPunctuatorsDescription inCommas = Between(language, u"Comma", u"Comma");
	add({.Name = u"Interjection",
	     .SemanticSlots = {u"Content"},
	     .FillerCondition = u"Interjection",
	     .AllowsMultipleFilling = true,
	     .RightPunctuators = {inCommas}});
	// It stands at the left edge and never to the right of its head. The comma is given for
	// reading only, beside the plain space.
	add({.Name = u"Opening",
	     .SemanticSlots = {u"Content"},
	     .FillerCondition = u"Conjunction, #AtLeftEdge",
	     .CanBeRight = false,
	     .RightPunctuators = {Between(language, u"Space", u"Space"), OnlyRead(Between(language, u"Space", u"Comma"))}});
	add({.Name = u"Call",
	     .SemanticSlots = {u"Called"},
	     .FillerCondition = u"Substantive, NoPreposition, AsHeading, Undetermined | WithPossessor, NoCircumstances, "
	                        u"~ProperNoun | ~BeforeName", // not "Dr., help!"
	     .RightPunctuators = {inCommas}});
	std::vector<CForm> forms = {{u"NoAsides"}, {u"WithAsides", {{u"Interjection"}, {u"Call"}}}};
	// Each opening has a form of its own that admits just this one meaning in the slot. With three
	// openings the level has five forms: none, asides without an opening, and one for each
	// opening.
	for (const CLanguage::CClass* const opening : language.Openings)
		forms.push_back({u"WithAsides", {{u"Opening", {}, opening}, {u"Interjection"}, {u"Call"}}});
	return language.SyntParadigms.AddLevel(u"Asides", forms);
}

/*
 * Extends the tiny grammar with what a series needs: a comma, a main sentence that commas may
 * divide, a conjunction rule that puts commas inside and around a series, and a few words. The
 * verb and the slot for its company are tied together by one paradigm level, to which both the
 * verb and the paradigm refer. All of it is set up while the object is made, so the choice about
 * commas has to be made there.
 */
#pragma once

#include "support/TinyGrammar.h"

// Series that commas may set off, and a verb that needs company in the plural.
class CGrammarOfSeries : public CTinyGrammar {
public:
	// Set before the constructor's body runs, which needs the number for the rule and the slot.
	const std::int32_t Comma = Punctuators.Add({.Name = u"Comma", .Forms = {u","}, .IsBeforeSpace = true}).Number;
	DictionaryWriter::CBracketedConstructionDescription* Statement;

	// The qualities are those of company between commas, and behind a single one; without them it needs none.
	explicit CGrammarOfSeries(std::optional<std::pair<int, int>> companyCommas = {})
	{
		Statement = &BracketedConstructions.Add({.Name = u"Statement with commas",
		                                         .Content = u"Word+ (Comma Word+)+",
		                                         .RightBracket = u"FullStop",
		                                         .Lexeme = &AddWord(u"#LongSentence", u"Sentence", Text),
		                                         .IsMainSentence = true});
		ConjunctionRules.Add({.Name = u"Series",
		                      .Quality = CQuality(-40),
		                      .Punctuators = {{Comma, true, CQuality(-7)}},
		                      .OuterLeftSeparator = Comma,
		                      .OuterRightSeparator = Comma});
		AddWord(u"dog", u"Noun", Being);
		AddWord(u"small", u"Adjective", Property);
		AddWord(u"big", u"Adjective", Property);

		DictionaryWriter::CSurfaceSlotDescription company{
			.Name = u"Company", .SemanticSlots = {u"Agent"}, .FillerCondition = u"Noun"};
		if (companyCommas) {
			// With {-5, -20} a comma on both sides gives -5 and one on the left alone -20; without
			// a value the list stays as it was.
			company.RightPunctuators = {{.Left = Comma, .Right = Comma, .Quality = companyCommas->first},
			                            {.Left = Comma, .Quality = companyCommas->second}};
		}
		SurfaceSlots.Add(company);
		const DictionaryWriter::CLabel inPlural = ControlRules.AddCheckDescendantRule(u"Many", {u"Plural", u"Company"});
		const DictionaryWriter::CParadigmLevel withCompany = SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Transitive", .Slots = {{u"Company"}}, .CheckDescendantRule = inPlural}});
		AddWord(u"meet", u"Verb", Process).LexicalVariants[0]->PrivateParadigmLevels.push_back(withCompany);
		SyntParadigms.Add({.Name = u"Verbs in any order",
		                   .Categories = {u"PartOfSpeech", u"Number"},
		                   .Condition = u"Verb",
		                   .LexicalLevels = {withCompany}});
	}
};

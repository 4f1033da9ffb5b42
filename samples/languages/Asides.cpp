#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "He is probably sleeping", "by the way, where is Tom?": what the speaker thinks of it, rather than how it is done.
void DescribeComments(CLanguage& language, const TPunctuation& around)
{
	language.SurfaceSlots.Add({.Name = u"Comment",
	                           .Class = u"Circumstances",
	                           .SemanticSlots = {u"Comment"},
	                           .FillerCondition = u"Adverb",
	                           .AllowsMultipleFilling = true,
	                           .LeftPunctuators = around,
	                           .RightPunctuators = around});
}

// "Yes, I know", "Tom, where are you?", "where are you, Tom?"
CParadigmLevel AddAsides(CLanguage& language)
{
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Asides", {u"NoAsides", u"WithAsides"});
	language.SurfaceSlots.AddClass({.Name = u"Asides", .AllowsSeveralSlots = true, .IsInternal = true});
	const auto add = [&](CSurfaceSlotDescription slot) {
		slot.Class = u"Asides";
		slot.IsInner = true;
		slot.RightPunctuators.insert(slot.RightPunctuators.begin(), Between(language, u"Comma", u"Comma"));
		slot.LeftPunctuators = slot.RightPunctuators;
		language.SurfaceSlots.Add(std::move(slot));
	};
	add({.Name = u"Interjection",
	     .SemanticSlots = {u"Content"},
	     .FillerCondition = u"Interjection",
	     .AllowsMultipleFilling = true,
	     .RightPunctuators = {Between(language, u"Comma", u"Space", -256)}}); // "Yes I know"
	add({.Name = u"Call",
	     .SemanticSlots = {u"Called"},
	     .FillerCondition = u"Substantive, NoPreposition, AsHeading, Undetermined | WithPossessor"});
	return language.SyntParadigms.AddLevel(u"Asides", {{u"NoAsides"}, {u"WithAsides", {{u"Interjection"}, {u"Call"}}}});
}

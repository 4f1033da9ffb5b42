#include "languages/AdverbialClauses.h"

using namespace DictionaryWriter;

const std::vector<std::u16string>& GetAdverbialClauses()
{
	static const std::vector<std::u16string> kinds = {u"Condition", u"Reason", u"Concession", u"Simultaneity"};
	return kinds;
}

std::u16string FormOfAdverbialClause(const std::u16string& kind) { return u"Telling" + kind; }

void AddAdverbialConjunctions(CLanguage& language, const std::vector<CAdverbialConjunction>& conjunctions)
{
	const CWords conjunction = language.Words({u"Conjunction"});
	std::set<std::u16string> expressed;
	for (const auto& [kind, word] : conjunctions) {
		const CWords words = expressed.insert(kind).second ? conjunction : conjunction.Unusual();
		(word.find(u' ') == word.npos ? words : words.OfOneForm())(word, {kind});
	}
}

std::vector<CMarkedForm> FormsWithAdverbialConjunction(const std::vector<CAdverbialConjunction>& conjunctions)
{
	std::vector<CMarkedForm> forms;
	for (const auto& [kind, word] : conjunctions)
		forms.push_back({FormOfAdverbialClause(kind), word + u"/" + kind, u"Predicate, Statement"});
	return forms;
}

CParadigmLevel DescribeAdverbialClauses(CLanguage& language, const TPunctuation& aroundClause)
{
	language.SurfaceSlots.AddClass({.Name = u"AdverbialClauses", .AllowsSeveralSlots = true});
	CForm some = {.Grammeme = u"WithAdverbialClauses", .Condition = u"Predicate | Command"};
	std::u16string all;
	for (const std::u16string& kind : GetAdverbialClauses()) {
		language.SurfaceSlots.Add({.Name = kind,
		                           .Class = u"AdverbialClauses",
		                           .SemanticSlots = {kind},
		                           .FillerCondition = u"Predicate, Statement, " + FormOfAdverbialClause(kind),
		                           .LeftPunctuators = {Between(language, u"Space", u"Comma")},
		                           .RightPunctuators = aroundClause});
		some.Slots.push_back({kind});
		(all += all.empty() ? u"{" : u", ") += kind;
	}
	language.OrderRules.Define(u"AdverbialClauses", all + u"}");
	return language.SyntParadigms.AddLevel(u"AdverbialClauses", {{u"NoAdverbialClauses"}, some});
}

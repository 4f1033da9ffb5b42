/*
 * Describes adverbial clauses from one list of kinds, whose names serve at once as slots, semantic
 * roles and meanings of conjunctions. The conjunctions of a language enter its dictionary and give
 * marked forms, each with the grammeme "Telling" plus its kind; the slots then ask their fillers
 * for that grammeme. The level of the paradigm is built last, from forms that collect their slots
 * while the kinds are gone through. Clauses that may lack a subject also get a control rule, which
 * finds it in the clause around them.
 */
#include "languages/AdverbialClauses.h"

using namespace DictionaryWriter;

const std::vector<std::u16string>& GetAdverbialClauses()
{
	static const std::vector<std::u16string> kinds = {
		u"Condition",     u"Reason",     u"Concession",   u"Simultaneity", u"OnEvent",
		u"BeforeEvent",   u"AfterEvent", u"SinceEvent",   u"UponEvent",    u"UntilEvent",
		u"InConsequence", u"ForPurpose", u"WithoutDoing", u"ByDoing",      u"EvenOnCondition",
		u"AsThough",      u"InManner",   u"ToSuchExtent", u"InReturn",     u"InsteadOfDoing"};
	return kinds;
}

const std::vector<std::u16string>& GetDeedsBesides()
{
	static const std::vector<std::u16string> kinds = {u"Simultaneity", u"BeforeEvent",   u"AfterEvent",
	                                                  u"ForPurpose",   u"WithoutDoing",  u"ByDoing",
	                                                  u"InReturn",     u"InsteadOfDoing"};
	return kinds;
}

// "Reason" gives "TellingReason". Both the marked forms and the conditions of the slots take the
// name from here, so that they agree.
std::u16string FormOfAdverbialClause(const std::u16string& kind) { return u"Telling" + kind; }

void AddAdverbialConjunctions(CLanguage& language, const std::vector<CAdverbialConjunction>& conjunctions)
{
	const CWords conjunction = language.Words({u"Conjunction"});
	std::set<std::u16string> expressed;
	for (const auto& [kind, word, condition, isPreposition, quality] : conjunctions) {
		if (word.empty())
			continue;
		// The first word of a kind is the usual one and later ones are marked as unusual, so the
		// order of the list matters. Entries without a word were skipped before this and don't
		// take the first place.
		const CWords words = expressed.insert(kind).second ? conjunction : conjunction.Unusual();
		// Expressions of several words and words that are prepositions elsewhere are entered with
		// one form only.
		const bool isListed = word.find(u' ') == word.npos && !isPreposition;
		DictionaryWriter::CLexemeDescription& lexeme = (isListed ? words : words.OfOneForm())(word, {kind});
		if (isPreposition)
			language.CountedAs.emplace_back(&lexeme, u"Preposition");
	}
}

std::vector<CMarkedForm> FormsWithAdverbialConjunction(const std::vector<CAdverbialConjunction>& conjunctions)
{
	std::vector<CMarkedForm> forms;
	for (const auto& [kind, word, condition, isPreposition, quality] : conjunctions) {
		// The kind behind the slash tells apart the meanings of one word: "since" for SinceEvent
		// becomes "since/SinceEvent". Without a word the form is marked by its condition alone.
		// The parentheses keep that condition together, whatever operators it contains.
		forms.push_back({.Grammeme = FormOfAdverbialClause(kind),
		                 .Word = word.empty() ? word : word + u"/" + kind,
		                 .Condition = u"Statement, (" + condition + u")",
		                 .Quality = quality});
	}
	return forms;
}

// "So cold that the river froze", "such a book that everybody reads it".
static CLabel addLeadingToConsequence(CLanguage& language)
{
	// The word of extent needn't depend on the predicate directly. The path may lead through any
	// of these slots, one after the other, as in "such a book that", where it belongs to the noun.
	std::vector<std::u16string> way = GetCircumstanceSlots();
	way.insert(way.end(), {u"Extent", u"DegreeWord", u"Pointer", u"Quantity", u"Attribute", u"Subject", u"Object",
	                       u"Predicative", u"Impression"});
	return language.ControlRules.AddCheckDescendantRule(
		u"So much that", {.Condition = u"OfSuchExtent | OfSuchKind",
	                      .Path = AnyOf(way) + u"+",
	                      .CheckType = CSlotCheckDescendantRule::TCheckType::ChildExistence});
}

// "Works to buy a house", "left without looking back": who works will buy it. «Спит, потому что устал».
static CLabel addControlOfDeeds(CLanguage& language, const std::u16string& kind, bool subjectGoesOn)
{
	// Normally only a dependent clause borrows its subject. If the subject goes on, the path from
	// Subject drops that limit: "ByDoing{Dependent} Subject" becomes "ByDoing Subject".
	const std::u16string deed = kind + u"{Dependent}";
	std::vector<CControlVariantDescription> doers;
	const auto doneBy = [&](const std::u16string& slot) {
		doers.push_back({.Path = (subjectGoesOn && slot == u"Subject" ? kind : deed) + u" Subject",
		                 .PathToController = slot,
		                 .PossibleControllerSlots = {slot},
		                 .AgreementRule = AddAgreementWithEmptySubject(language)});
	};
	// The object is put before the subject as a possible doer: in "thanked him for coming" it is
	// he who came.
	if (kind == u"InReturn" && !subjectGoesOn) // "thanked him for coming"
		doneBy(u"Object");
	doneBy(u"Subject");
	return language.ControlRules.Add(u"Subject of " + kind, doers);
}

CParadigmLevel DescribeAdverbialClauses(CLanguage& language, const CClauses& clauses)
{
	language.SurfaceSlots.AddClass({.Name = u"AdverbialClauses", .AllowsSeveralSlots = true});
	CForm some = {.Grammeme = u"WithAdverbialClauses", .Condition = u"Predicate | Command"};
	// "Wants to read" and "asks her to write" tell what somebody wants rather than what for.
	CForm purpose = {
		.Grammeme = u"WithAdverbialClauses", .Condition = u"Verb, ~Capable, Predicate | Command", .Quality = -1536};
	// Copied while it has no slots yet, so that it receives only the one for ToSuchExtent. The
	// copy below is made after the check is set and shares it.
	CForm consequence = some;
	consequence.CheckDescendantRule = addLeadingToConsequence(language);
	CForm bareConsequence = consequence; // "so tired he fell asleep"
	bareConsequence.Condition = u"Adjective, Predicate, ToAnExtent, #Analysis";
	// "Too tired to go out".
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"ExtentOfQuality", {u"ToNoExtent", u"ToAnExtent"});
	CForm extent = {.Grammeme = u"WithAdverbialClauses", .Condition = u"Adjective, Predicate, ToAnExtent"};
	std::u16string all;
	const std::vector<std::u16string>& deeds = GetDeedsBesides();
	for (const std::u16string& kind : GetAdverbialClauses()) {
		// ForPurpose is among the deeds too: its filler has a condition of its own, but it still
		// gets a control rule.
		const bool isPurpose = kind == u"ForPurpose", isResult = kind == u"ToSuchExtent",
				   isDeed = std::ranges::count(deeds, kind) != 0;
		language.SurfaceSlots.Add(
			{.Name = kind,
		     .Class = u"AdverbialClauses",
		     .SemanticSlots = {kind},
		     .FillerCondition =
		         isPurpose  ? u"AsPurposeClause"
		         : isResult ? u"Predicate, Statement, #RightChild, TellingToSuchExtent | (Unsubordinated, #Analysis)"
		                    : (isDeed ? u"Predicate | Dependent, Statement, " : u"Predicate, Statement, ") +
		                          FormOfAdverbialClause(kind),
		     .LeftPunctuators = clauses.BehindOpeningClause,
		     .RightPunctuators = clauses.AroundAdverbialClause,
		     .ControlRule = isDeed || clauses.SubjectGoesOn ? addControlOfDeeds(language, kind, clauses.SubjectGoesOn)
		                                                    : CLabel()});
		// Of the twenty kinds, ToSuchExtent goes to the two forms of consequence and ForPurpose to
		// purpose and extent. The other eighteen share one form.
		if (isResult) {
			consequence.Slots.push_back({kind, FormOfAdverbialClause(kind)});
			bareConsequence.Slots.push_back({kind, u"Unsubordinated"});
		} else {
			(isPurpose ? purpose : some).Slots.push_back({kind});
		}
		if (isPurpose)
			extent.Slots.push_back({kind});
		(all += all.empty() ? u"{" : u", ") += kind;
	}
	// By now the list reads "{Condition, Reason, ..., InsteadOfDoing", and the brace closes it.
	// Since it is built in the loop, a new kind enters the rule of order by itself.
	language.OrderRules.Define(u"AdverbialClauses", all + u"}");
	// The forms are passed only now because the loop above fills their slots.
	return language.SyntParadigms.AddLevel(
		u"AdverbialClauses", {{u"NoAdverbialClauses"}, some, purpose, extent, consequence, bareConsequence});
}

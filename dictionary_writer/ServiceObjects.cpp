/*
 * Fills the places of the main header that a description has left undefined, declaring an object
 * whose name begins with "#" for each. Grammar comes first: a table lists the service categories,
 * and each one that the header doesn't lead to is added along with its grammemes, followed by the
 * punctuators. Classes, slots and the other defaults come later and rely on both the finished
 * description and the punctuators. Places that are already filled are left alone, and that is also
 * how a later call sees what an earlier one has done.
 */
#include "dictionary_writer/ServiceObjects.h"

#include "dictionary/forms/Punctuator.h"
#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

namespace {

// Without a place, the grammeme is declared but the header doesn't point to it. An entry with an
// empty name only fills up the array of three.
struct CServiceGrammeme {
	std::u16string_view Name;
	TGrammeme CMainHeader::*Place = nullptr;
};

// The header names the category, some of its grammemes, or both. The first grammeme is the default.
struct CServiceCategory {
	std::u16string_view Name;
	// Null where the header names only grammemes; the category is then found through them.
	TGrammarCategory CMainHeader::*Place;
	std::array<CServiceGrammeme, 3> Grammemes;
};

// The root of a tree and a child inside brackets stand on neither side.
constexpr std::array<CServiceGrammeme, 3> SideGrammemes = {{{u"#NoSide"},
                                                            {u"#LeftChild", &CMainHeader::LeftChildGrammeme},
                                                            {u"#RightChild", &CMainHeader::RightChildGrammeme}}};

// The order matters for the two categories of sides. If "#OrderPosition" is declared here, it
// fills the places of the left and right child, and "#Side" is then found through them and not
// added. If the description has set an order category but neither of these grammemes, "#Side" is
// declared to supply them.
constexpr CServiceCategory ServiceCategories[] = {
	{u"#Stage",
     nullptr,
     {{{u"#Analysis", &CMainHeader::AnalysisGrammeme}, {u"#Synthesis", &CMainHeader::SynthesisGrammeme}}}},
	{u"#Presence", &CMainHeader::PresenceCategory, {{{u"#Overt"}, {u"#Proform", &CMainHeader::ProformGrammeme}}}},
	{u"#Filling", &CMainHeader::FilledSlotCategory, {{{u"#OrdinaryFiller"}, {u"#DefaultFiller"}}}},
	{u"#Ellipsis", &CMainHeader::EllipsisCategory, {{{u"#NotElliptic"}, {u"#Elliptic"}}}},
	{u"#Control", &CMainHeader::ControlCategory, {{{u"#Uncontrolled"}, {u"#Controlled"}}}},
	{u"#ProformKind", &CMainHeader::ControlledProformCategory, {{{u"#PlainProform"}, {u"#OtherProform"}}}},
	{u"#OrderPosition", &CMainHeader::OrderPositionCategory, SideGrammemes},
	{u"#Side", nullptr, SideGrammemes}, // where the language has order positions of its own
	{u"#LeftEdge", nullptr, {{{u"#NotAtLeftEdge"}, {u"#AtLeftEdge", &CMainHeader::LeftEdgeGrammeme}}}},
	{u"#RightEdge", nullptr, {{{u"#NotAtRightEdge"}, {u"#AtRightEdge", &CMainHeader::RightEdgeGrammeme}}}},
	{u"#NextConjunct", &CMainHeader::ConjunctionHeadCategory, {{{u"#NoNextConjunct"}, {u"#HasNextConjunct"}}}},
	{u"#PreviousConjunct",
     &CMainHeader::NoConjunctionCategory,
     {{{u"#NoPreviousConjunct"}, {u"#HasPreviousConjunct"}}}},
	{u"#DoubleConjunction",
     &CMainHeader::DoubleConjunctionCategory,
     {{{u"#NoDoubleConjunction"}, {u"#OpensDoubleConjunction"}}}},
	{u"#Coordination", &CMainHeader::CoordinationCategory, {{{u"#Uncoordinated"}, {u"#Coordinated"}}}},
	{u"#Sharing", &CMainHeader::CommonChildCategory, {{{u"#Unshared"}, {u"#Shared"}}}},
	{u"#Capitalization", &CMainHeader::CapitalizationCategory, {{{u"#Lowercase"}, {u"#Capitalized"}}}},
	{u"#ClassCapitalization",
     &CMainHeader::ClassCapitalizationCategory,
     {{{u"#LowercaseClass"}, {u"#CapitalizedClass"}}}},
};

// The category that plays the part in a dictionary; undefined if none does yet.
TGrammarCategory findServiceCategory(const CDictionary& dictionary, const CServiceCategory& service)
{
	// Where the header has a place for the category, that place alone decides, even if the place
	// of a grammeme is filled.
	if (service.Place != nullptr)
		return dictionary.Header.*service.Place;
	for (const CServiceGrammeme& grammeme : service.Grammemes) {
		// The first grammeme that the header already names leads to its category, whatever name
		// the description gave it.
		if (grammeme.Place != nullptr && dictionary.Header.*grammeme.Place != UndefinedGrammeme)
			return dictionary.Grammar.CategoryOf(dictionary.Header.*grammeme.Place);
	}
	return UndefinedGrammarCategory;
}

// Every constituent has a value of it. Were "no value" possible, it would be left over whatever is excluded.
void declareServiceCategory(CDictionary& dictionary, const CServiceCategory& service)
{
	CGrammar::CCategory category = {.Name = std::u16string(service.Name),
	                                .Kind = TGrammarCategoryKind::Predefined,
	                                .Grammemes = {},
	                                .Default = std::u16string(service.Grammemes[0].Name),
	                                .CanBeUndefined = false};
	for (const CServiceGrammeme& grammeme : service.Grammemes) {
		if (!grammeme.Name.empty())
			category.Grammemes.emplace_back(grammeme.Name);
	}
	const TGrammarCategory number = dictionary.Grammar.AddCategory(std::move(category));
	if (service.Place != nullptr)
		dictionary.Header.*service.Place = number;
	for (const CServiceGrammeme& grammeme : service.Grammemes) {
		// Grammemes get their numbers when the category is added, so they are looked up
		// afterwards. A place that the description has filled keeps its grammeme.
		if (grammeme.Place != nullptr && dictionary.Header.*grammeme.Place == UndefinedGrammeme)
			dictionary.Header.*grammeme.Place = dictionary.Grammar.Grammeme(grammeme.Name);
	}
}

void declareServicePunctuators(CDictionary& dictionary)
{
	CMainHeader& header = dictionary.Header;
	// Works on the header's place by reference: an undefined one gets the number of a new virtual
	// punctuator, any other stays.
	const auto declare = [&](std::int32_t& place, std::u16string name) {
		if (place == UndefinedPunctuator)
			place = dictionary.Punctuators.Add({.Name = std::move(name), .IsVirtual = true}).Number;
	};
	declare(header.EmptyPunctuator, u"#Space");
	declare(header.CompositeJoinPunctuator, u"#CompositeJoin");
	declare(header.SentenceBreakPunctuator, u"#SentenceBreak");
	declare(header.SentenceEndPunctuator, u"#SentenceEnd");
}

// The first tree of meanings is the main one; other roots that the description doesn't name stay empty.
void declareServiceClasses(CDictionary& dictionary)
{
	CMainHeader& header = dictionary.Header;
	// Takes the first class without a parent that isn't one of the other two roots. Once the root
	// is set, the condition fails for the remaining classes, and a root given by the description
	// is never replaced. If no class qualifies, "#Root" is declared below.
	for (const CClassDescription& c : dictionary.Classes.All()) {
		const bool isOtherRoot = c.Number == header.GrammaticalRootClass || c.Number == header.TargetRootClass;
		if (header.RootClass == UndefinedClass && c.Parent == nullptr && !isOtherRoot)
			header.RootClass = c.Number;
	}
	const auto declare = [&](std::int32_t& place, CClassDescription description) {
		if (place == UndefinedClass)
			place = dictionary.Classes.Add(std::move(description)).Number;
	};
	declare(header.RootClass, {.Name = u"#Root"});
	declare(header.GrammaticalRootClass, {.Name = u"#GrammaticalRoot"});
	declare(header.TargetRootClass, {.Name = u"#TargetRoot"});
	// By now the root is certain to be defined, either found or just declared. The proform class
	// needs it both as its parent and as the scope of its hyperonym, so it has to come last.
	CClassDescription& root = dictionary.Classes.All()[header.RootClass];
	declare(header.ProformClass, {.Name = u"#Proform",
	                              .Parent = &root,
	                              .Type = CClassDescription::TType::Lexical,
	                              .Hyperonym = CClassDescription::THyperonym::Pronoun,
	                              .HyperonymScope = &root,
	                              .IsPronoun = true,
	                              .IsControlled = true});
}

// For children that fit nowhere else.
void declareDefaultSlots(CDictionary& dictionary)
{
	const std::u16string name = u"#Unspecified";
	// The semantic slot is added only together with the default class slot that refers to it by
	// name. Its filling is the root class, so the classes must have been declared before.
	if (!dictionary.ClassSlots.Default) {
		dictionary.SemanticSlots.Add({.Name = name, .AllowsMultipleFilling = true});
		const CClassDescription& root = dictionary.Classes.All()[dictionary.Header.RootClass];
		dictionary.ClassSlots.Default = CClassSlotDescription{.Slot = name, .Fillings = {{.Classes = {&root}}}};
	}
	if (dictionary.Header.DefaultSurfaceSlot == UndefinedSurfaceSlot) {
		dictionary.SurfaceSlots.Add({.Name = name, .Type = TSurfaceSlotType::Grammar, .AllowsMultipleFilling = true});
		// The slot is looked up by name right after it was added, as the header holds its number.
		dictionary.Header.DefaultSurfaceSlot = dictionary.SurfaceSlots.Slot(name);
	}
}

} // namespace

// May be called more than once: on a second call, the places filled by the first lead to its
// categories and punctuators, and nothing is added again. So a description can ask for them early
// and writing can still call this.
void DeclareServiceGrammar(CDictionary& dictionary)
{
	for (const CServiceCategory& service : ServiceCategories) {
		if (findServiceCategory(dictionary, service) == UndefinedGrammarCategory)
			declareServiceCategory(dictionary, service);
	}
	declareServicePunctuators(dictionary);
}

void DeclareServiceDefaults(CDictionary& dictionary)
{
	CMainHeader& header = dictionary.Header;
	// The classes go first, because the default slot takes the root class from the header.
	declareServiceClasses(dictionary);
	declareDefaultSlots(dictionary);
	// Zero counts as not set, so an empty set can't be asked for. The default is built from the
	// punctuator for joining composites, so the service punctuators must be declared before this.
	if (header.OptionalPunctuators == 0)
		header.OptionalPunctuators =
			GetPunctuatorSet(header.CompositeJoinPunctuator) | GetPunctuatorSet(header.HyphenPunctuator);
	// Here -1 marks a type that isn't set.
	if (header.AnyConjunctionType == -1)
		header.AnyConjunctionType = dictionary.ConjunctionRules.AddType(u"#Any");
	dictionary.Collocations.AddSourceOfTheRest({.Name = u"#Unspecified"});
}

// Gives one entry for each row of the table, in its order. The entry is undefined if no category
// plays the part yet, and one category can come twice, as when "#OrderPosition" also serves as
// "#Side".
std::vector<TGrammarCategory> GetServiceCategories(const CDictionary& dictionary)
{
	std::vector<TGrammarCategory> categories;
	for (const CServiceCategory& service : ServiceCategories)
		categories.push_back(findServiceCategory(dictionary, service));
	return categories;
}

} // namespace DictionaryWriter

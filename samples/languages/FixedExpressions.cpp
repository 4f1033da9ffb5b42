/*
 * Enters expressions of several words into the language's collocations, each under the lexical
 * class of its main word with the other word as a child. Collocations, terms and idioms differ in
 * the slot that the child fills and in the class that the whole stands for. Equivalents in the
 * other language are only gathered by AddCollocation and reach the language when AddTranslations
 * gives them away, so that call ends the use of the object.
 */
#include "languages/FixedExpressions.h"

#include "dictionary/file/DictionaryRegistry.h"

using namespace DictionaryWriter;

static constexpr const char16_t* SourceOfExpressions = u"By hand";

// The name must be one that GetLanguages() knows, because the entry found is read at once. In the
// initializer otherLanguage is this name; in the methods it is the number kept in the member.
CFixedExpressions::CFixedExpressions(CLanguage& language, std::u16string_view otherLanguage)
	: language(language),
	  otherLanguage(std::ranges::find(GetLanguages(), otherLanguage, &CLanguageInfo::Name)->Language)
{
	// Every expression added below names this source.
	language.Collocations.AddSource({.Name = SourceOfExpressions});
}

void CFixedExpressions::AddCollocation(std::u16string name, std::u16string_view verb, std::u16string_view object,
                                       CLanguage::TNames equivalents)
{
	const CCollocationItemDescription item = {
		.Classes = {&language.LexicalClass(object)}, .SemanticSlots = {u"Object"}, .ReattachmentSlot = u"Object"};
	const CLabel collocation = language.Collocations.Add(
		language.LexicalClass(verb),
		{.Name = std::move(name), .Root = {.Children = {item}}, .Source = SourceOfExpressions});
	// The label ties each equivalent to the collocation just added. Without equivalents the
	// collocation stands, but nothing is gathered for it.
	for (const std::u16string_view equivalent : equivalents)
		translations.Add(collocation,
		                 {otherLanguage, CEquivalentDescription::TKind::Collocation, std::u16string(equivalent)});
}

// The noun owns the term and the adjective is its child. Nothing goes into the gathered
// translations: whether a translation may use the term is told by a flag on the term itself.
void CFixedExpressions::AddTerm(std::u16string name, std::u16string_view adjective, std::u16string_view noun,
                                std::u16string_view meaning, TTermUse use) const
{
	const CCollocationItemDescription item = {.Classes = {&language.LexicalClass(adjective)},
	                                          .SemanticSlots = {u"Quality"}};
	const bool isTranslation = use == TTermUse::AlsoInTranslations;
	language.Collocations.Add(language.LexicalClass(noun), {.Name = std::move(name),
	                                                        .Root = {.Children = {item}},
	                                                        .Kind = CCollocation::TKind::Term,
	                                                        .Source = SourceOfExpressions,
	                                                        .Class = &language.Meaning(meaning),
	                                                        .IsTranslationOfClass = isTranslation});
}

// The verb's class is both owner and meaning of the idiom, and it is marked idiomatic as a whole.
// So it should be a class for this meaning alone, not the ordinary verb.
void CFixedExpressions::AddIdiom(std::u16string name, std::u16string_view verb, std::u16string_view object,
                                 std::u16string condition) const
{
	CLanguage::CClass& owner = language.LexicalClass(verb);
	const CLanguage::CClass* const word = &language.LexicalClass(object);
	owner.IsIdiomatic = true;
	// The slot accepts this one word, and only beside an active verb. The item below must name the
	// same slot, or the idiom would not find its object. It names no semantic slot, as the object
	// has no meaning here.
	owner.PrivateParadigmLevels.push_back(language.SyntParadigms.AddLevel(
		u"Government",
		{{.Grammeme = u"Otherwise", .Slots = {{u"IdiomaticObject", {}, word}}, .Condition = u"Active"}}));

	// Who "takes the old floor" does not speak.
	const CCollocationItemDescription item = {.Classes = {word},
	                                          .SurfaceSlots = {u"IdiomaticObject"},
	                                          .Condition = std::move(condition),
	                                          .AllowsFreeChildren = false};
	language.Collocations.Add(owner, {.Name = std::move(name),
	                                  .Root = {.Children = {item}},
	                                  .Kind = CCollocation::TKind::Idiom,
	                                  .Source = SourceOfExpressions,
	                                  .Class = &owner});
}

void CFixedExpressions::AddShapes() const
{
	using CItem = CCollocationTemplateDescription;
	const auto objectCalled = [](std::u16string name) {
		return CItem{.Name = std::move(name),
		             .Condition = u"Nominal",
		             .SurfaceSlots = {u"Object"},
		             .AllowsFreeChildren = true,
		             .ShownCategories = {{u"Number"}}};
	};
	// The two objects ask for the same things and differ only in name, so their order has to tell
	// which is the second.
	CItem second = objectCalled(u"Second object");
	second.FollowsPrevious = true;
	language.CollocationTemplates.Add(
		{.Name = u"Verb and object", .Condition = u"Verb", .Children = {objectCalled(u"Object")}});
	language.CollocationTemplates.Add(
		{.Name = u"Verb and two objects", .Condition = u"Verb", .Children = {objectCalled(u"First object"), second}});
	// Number is shown for the noun itself here, but for the objects in the shapes above.
	language.CollocationTemplates.Add(
		{.Name = u"Noun and attribute",
	     .Condition = u"Substantive",
	     .Children = {{.Name = u"Attribute", .Condition = u"Adjective", .SurfaceSlots = {u"Attribute"}}},
	     .ShownCategories = {{u"Number"}}});
}

#include "languages/Reference.h"

#include "languages/Syntax.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"

using namespace DictionaryWriter;

namespace {

// A path of one step or more, through whatever slots but these. Function words have nothing below them.
std::u16string anyWayUp(const CLanguage& language, CLanguage::TNames barriers = {},
                        const std::map<std::u16string, std::u16string>& conditions = {})
{
	std::vector<std::u16string> slots;
	for (const CSurfaceSlotDescription& slot : language.SurfaceSlots.All()) {
		const bool isForFunctionWords =
			slot.SemanticSlots.empty() && slot.FillerCondition.empty(); // nothing is below them
		if (!isForFunctionWords && std::ranges::find(barriers, slot.Name) == barriers.end()) {
			const auto condition = conditions.find(slot.Name);
			slots.push_back(condition == conditions.end() ? slot.Name : slot.Name + u"{" + condition->second + u"}");
		}
	}
	return AnyOf(slots) + u"+";
}

// The controller comes first: in the pronoun's sentence, or else anywhere in an earlier one.
void addPronounRule(CLanguage& language, const std::u16string& name, CReferentialVariantDescription pronoun,
                    const std::u16string& ofControllerInside = {}, const std::u16string& ofEarlierController = {},
                    CLabel agreementWithEarlier = {})
{
	// It nearly always has one, even if that is far away, or a noun which its slot merely admits.
	pronoun.Quality = QualityUnit;
	const std::u16string anyWay = anyWayUp(language);
	CReferentialVariantDescription inside = pronoun, before = pronoun;
	inside.Name = name + u" in the sentence";
	inside.Links = {{.FromProform = anyWay, .FromController = anyWay}};
	inside.ControllerCondition = CGrammarValueExpressions::Both(inside.ControllerCondition, ofControllerInside);
	inside.MayPrecede = true;
	before.Name = name + u" in an earlier sentence";
	before.Links = {{.FromProform = anyWay}};
	before.ControllerCondition = CGrammarValueExpressions::Both(before.ControllerCondition, ofEarlierController);
	before.MayBeInEarlierSentence = true;
	if (agreementWithEarlier)
		before.AgreementRule = agreementWithEarlier;
	language.ReferentialRules.Add(name, {inside, before});

	language.Statistics.ReferentClassifier.Rules.push_back(
		{language.ReferentialRules.Variant(inside.Name), language.ReferentialRules.Variant(before.Name)});
}

// "The girl reads her book": in some languages what belongs to the subject has a word of its own, and no other.
void describePossessives(CLanguage& language, const CReference& reference)
{
	// «Старше своего брата», but «читает больше, чем его брат».
	const CReferentialPaths toOwnSubject = {
		.FromProform = anyWayUp(
			language, {u"Subject", u"Clause", u"Infinitive", u"ContentClause", u"RelativeClause", u"Speech", u"Model"},
			{{u"Standard", u"~Than"}}),
		.FromController = u"Subject"};
	const std::u16string& reflexive = reference.ReflexivePossessive;
	if (!reflexive.empty()) {
		language.ReferentialRules.Add(reflexive,
		                              {{.Name = reflexive + u" of the subject",
		                                .ProformClasses = {&language.LexicalClass(reflexive + u"/Mentioned")},
		                                // «Я вижу свою собаку». The first of several subjects stands for them all.
		                                .ControllerCondition = u"Substantive | Personal, #NoPreviousConjunct",
		                                .Links = {toOwnSubject},
		                                .MayPrecede = true,
		                                .MayFollow = true,
		                                .Quality = QualityUnit}});
	}
	// "The boy and the girl came. Their dog slept": the first of them stands for both. What he alone owns is "his" only
	// beside him: "the boy and his dog sleep", but "the boy and the girl see his dog" tells of somebody else.
	const auto add = [&](const std::u16string& name, const CReference::CPossessive& word, const std::u16string& owner,
	                     std::vector<CReferentialPaths> restrictions) {
		if (!reflexive.empty())
			restrictions.push_back(toOwnSubject);
		const bool hasSeveral = word.Sense == u"Plural";
		addPronounRule(language, name,
		               {.Name = {},
		                .ProformClasses = {&language.LexicalClass(word.Lemma + u"/Mentioned")},
		                .ControllerCondition = u"Mentionable, " + owner,
		                .Restrictions = std::move(restrictions)},
		               hasSeveral ? u"" : u"#Synthesis | #Uncoordinated",
		               hasSeveral ? u"" : u"#Synthesis | #Uncoordinated | #HasPreviousConjunct");
	};
	// "The boy and the girl read their book", but "the girl and her dog sleep".
	std::vector<CReferentialPaths> besideOwner;
	std::vector<std::u16string> placesOfOwners = GetCircumstanceSlots();
	placesOfOwners.insert(placesOfOwners.end(), {u"Subject", u"Object", u"IndirectObject", u"Performer", u"Heading"});
	for (const std::u16string& slot : placesOfOwners)
		besideOwner.push_back({.FromProform = anyWayUp(language, {slot}) + u" " + slot, .FromController = slot});
	for (const CReference::CPossessive& word : reference.Possessives) {
		if (word.Sense == u"Plural")
			add(word.Lemma + u" of joined owners", word, u"#Coordinated, #NoPreviousConjunct", besideOwner);
	}
	for (const CReference::CPossessive& word : reference.Possessives) {
		add(word.Lemma, word, word.Owner, {});
		if (word.Sense == u"Plural")
			continue;
		const std::u16string besideOne = word.Lemma + u" beside the owner";
		language.ReferentialRules.Add(
			besideOne, {{.Name = besideOne,
		                 .ProformClasses = {&language.LexicalClass(word.Lemma + u"/Mentioned")},
		                 .ControllerCondition = u"Mentionable, #Coordinated, #Analysis, (" + word.Owner + u")",
		                 .Links = besideOwner,
		                 .MayPrecede = true,
		                 .Quality = QualityUnit}});
	}
}

// Words for one kind of owner, each of which tells something else of him: "my" and "our".
struct CWordForOwner {
	std::u16string LexicalClass;
	std::u16string Sense;
};

CAction isUnlikely() { return SetQuality(CQuality::FromReal(-4)); }

// "Her cat sleeps": where no sentence has named the owner, the pronoun alone tells of her.
void describeUnnamedOwners(CLanguage& language, const std::vector<CWordForOwner>& words)
{
	for (const auto& [lexicalClass, sense] : words) {
		const CCondition isPronoun = CheckSemanticClass(lexicalClass);
		AddAnalysisRule(language, u"Owner of " + lexicalClass,
		                Production({isPronoun, CheckNot(CheckController(NoVariable))}, SetSemanteme(sense)));
		std::vector<CCondition> meansAnother;
		for (const CWordForOwner& other : words) {
			if (other.Sense != sense)
				meansAnother.push_back(CheckSemanteme(other.Sense));
		}
		AddWordingRule(language, u"Wording of " + lexicalClass,
		               Production({isPronoun, CheckOr(meansAnother)}, isUnlikely()));
	}
}

// «Я читаю свою книгу», but «я и моя собака спим».
void describeOwnThingsOf(CLanguage& language, const CReference::CPossessiveOfParticipant& participant,
                         const std::u16string& reflexive)
{
	const auto& [meaning, one, several] = participant;
	// A rule sees no farther than to the head, so the clause hands it on to the thing.
	const std::u16string acts = meaning + u" acts", usesThing = acts + u" on it";
	const CCondition isSubject = CheckNot(CheckOr({CheckGrammeme(u"Pleasing"), CheckGrammeme(u"Befalling")}));
	AddWordingRule(language, acts, // but «мне нравится моя работа»
	               Production({isSubject, HasRole(u"Agent", CheckSemanticClass(meaning))}, AddProperty(acts)));
	AddWordingRule(language, usesThing,
	               Production({CheckNot(CheckSlot(u"Agent")), IsBelow(CheckProperty(acts))}, AddProperty(usesThing)));
	const CCondition isOfSubject = IsBelow(CheckProperty(usesThing));
	const CCondition isReflexive = CheckSemanticClass(reflexive + u"/" + meaning);
	const CCondition isOther =
		CheckOr({CheckSemanticClass(one + u"/" + meaning), CheckSemanticClass(several + u"/" + meaning)});
	AddWordingRule(language, u"Own things of " + meaning,
	               FirstOf({Production({isReflexive, CheckNot(isOfSubject)}, isUnlikely()),
	                        Production({isOther, isOfSubject}, isUnlikely())}));
}

void describeOwners(CLanguage& language, const CReference& reference)
{
	std::vector<CWordForOwner> mentioned;
	for (const CReference::CPossessive& possessive : reference.Possessives)
		mentioned.push_back({possessive.Lemma + u"/Mentioned", possessive.Sense});
	describeUnnamedOwners(language, mentioned);
	for (const auto& [meaning, one, several] : reference.PossessivesOfParticipants)
		describeUnnamedOwners(language, {{one + u"/" + meaning, u"Singular"}, {several + u"/" + meaning, u"Plural"}});

	const std::u16string& reflexive = reference.ReflexivePossessive;
	if (reflexive.empty())
		return;
	AddWordingRule(language, u"Wording of " + reflexive,
	               Production(CheckSemanticClass(reflexive + u"/Mentioned"), isUnlikely()));
	for (const CReference::CPossessiveOfParticipant& participant : reference.PossessivesOfParticipants)
		describeOwnThingsOf(language, participant, reflexive);
}

// Set by hand, for want of marked texts: near before far, subjects before other words, the living before things.
void describeChoiceOfReferents(CLanguage& language)
{
	using enum TReferentialFeature;
	CReferentClassifier& classifier = language.Statistics.ReferentClassifier;
	classifier.Weights = {{RuleID, 0.5},
	                      {RuleQuality, 2},
	                      {PathQuality, 2},
	                      {AgreementQuality, 2},
	                      {ProformAttachmentQuality, 1},
	                      {DistanceInWords, -0.05},
	                      {TreeDistance, -0.1},
	                      {DistanceInSentences, -1.5},
	                      {DistanceInPotentialControllers, -0.1},
	                      {SamePronoun, -0.8},
	                      {SameSlot, 0.3},
	                      {SameParent, 0.3},
	                      {CouldHaveBeenCommonChildren, -0.3},
	                      {ControllerLexemeExistsInProformSentense, -1.5},
	                      {ControllerAnimacy, 0.2},
	                      {ControllerSlot, 0.6}};
	const auto slot = [&](std::u16string_view name) { return language.SurfaceSlots.Slot(name); };
	for (const std::u16string_view other : {u"Object", u"IndirectObject", u"Performer", u"Possessor", u"Owner"})
		classifier.ControllerSlots.push_back({slot(u"Subject"), slot(other)});
	for (const std::u16string& place : GetCircumstanceSlots()) {
		for (const std::u16string_view participant : {u"Subject", u"Object", u"IndirectObject"})
			classifier.ControllerSlots.push_back({slot(participant), slot(place), 2 * QualityUnit});
	}
}

} // namespace

void DescribeReference(CLanguage& language, const CReference& reference)
{
	for (CLanguage::CClass& pronoun : language.Classes.All())
		pronoun.CanBeReferentiallyControlled |= pronoun.IsBelow(language.Meaning(u"Mentioned"));
	language.Conditions.Define(u"Mentionable", u"Substantive | (Personal, ThirdPerson)");
	// An empty word stands for one that is there, and may leave open how many that are.
	language.Conditions.Define(u"Referable", u"Mentionable, #Overt | #Synthesis");

	// "The girl sees her" speaks of two people, and so do "she came to her" and "she sees the girl's cat".
	const std::u16string participant = u"Subject | Object | IndirectObject | Complement | Performer";
	const CLabel withEarlier =
		reference.AgreementWithEarlier.empty()
			? CLabel()
			: language.AgreementRules.Add(u"Earlier noun and pronoun", {reference.AgreementWithEarlier});
	addPronounRule(
		language, u"Personal pronoun",
		{.Name = {},
	     .ProformClasses = {&language.Meaning(u"Mentioned")},
	     .ProformSemanticCategories = reference.ToldByMeaning,
	     .ProformCondition = u"Personal",
	     .ControllerCondition = u"Referable",
	     .AgreementRule = language.AgreementRules.Add(u"Noun and pronoun", {reference.Agreement}),
	     .Restrictions = {{.FromProform = participant + u" | Predicative | " + AnyOf(GetCircumstanceSlots()),
	                       .FromController = participant},
	                      {.FromProform = u"Subject", .FromController = anyWayUp(language)},
	                      // «Мальчик хочет, чтобы он спал»: somebody else.
	                      {.FromProform = u"Subject ContentClause",
	                       .FromController = u"Subject",
	                       .NodeCondition = u"Wishing"},
	                      // "Her cat", not "the cat of her".
	                      {.FromProform = u"Owner " + anyWayUp(language), .FromController = anyWayUp(language)}}},
		{}, {}, withEarlier);

	// "She" is seldom the doctor; but who else, if only he was named?
	language.QualityParameters.emplace_back(u"RareNonTreeAgreementPenalty", CQuality::FromReal(-0.3).Units());

	describePossessives(language, reference);
	describeOwners(language, reference);
	describeChoiceOfReferents(language);
}

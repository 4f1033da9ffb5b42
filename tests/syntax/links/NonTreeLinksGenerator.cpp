/*
 * These tests run single steps of the generator on links and required fillers that are put into
 * its fields by hand. The fixture's begin() has to come first in the tests that use it: it sets a
 * filling rule, reads the sentence and makes the generator for a verb with one subject. Filtering
 * is tested by making one constituent plural, which rules out what was built for a singular and
 * then whatever depended on it. The last test leaves the generator aside and checks how repeated
 * names are linked and how their distance is counted.
 */
#include "syntax/links/NonTreeLinksGenerator.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "syntax/links/AnaphoricEntityLinksBuilder.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/links/NonTreeLinkDistanceCalculator.h"

namespace {

class NonTreeLinksGenerator : public CHandMadeLinkTest {
protected:
	// The verb at the top of the tree.
	CConstituent* root = nullptr;
	// The subject of the root, and the controller of the links that add() makes.
	CConstituent* controller = nullptr;
	std::optional<CNonTreeLinksGenerator> generator;

	// The subject of a verb, which has no other children, is to control all proforms.
	void begin()
	{
		// The rule must be described before read(), because addFiller() takes it from the compiled
		// slot.
		const DictionaryWriter::CRequiredFillingDescription inSingular[] = {{.FillerCondition = u"Singular"}};
		describedSlot(u"Attribute").RequiredFillingRule = AddRequiredFillingRule(grammar, u"One", inSingular);
		read();
		controller = &word("cat");
		root = &fill(word("sleeps"), u"Subject", {controller});
		generator.emplace(nullptr, *root, TCheckMode::Strict);
	}
	CPreciseNonTreeLink& add(TRule rule, CConstituent& proform, CConstituent& parent, CBaseNonTreeLink* base = nullptr)
	{
		// The list holds pointers, so the reference returned stays good when more links are added.
		generator->Links.push_back(&link(rule, *controller, proform, parent));
		generator->Links.back()->BaseLink = base;
		return *generator->Links.back();
	}
	CPreciseNonTreeLink& add(TRule rule, CBaseNonTreeLink* base = nullptr)
	{
		return add(rule, emptyNoun(), *root, base);
	}
	CConstituent& addFiller(CConstituent& parent, std::u16string_view name, int quality = 0)
	{
		// The filler is built by the rule of Attribute, whichever slot it is then entered for, so
		// it must be singular. The rule has one condition, hence a bit set of size 1.
		CConstituent& filler = *CConstituent::ConstructFromModel(
			model("cat"), compiledSlot(u"Attribute").GetRequiredFillingRule(), CDynamicBitSet::Full(1));
		generator->RequiredFillers.Add(parent.OriginalConstituent, {&filler, &slot(parent, name), &parent, q(quality)});
		return filler;
	}
	bool filterWithPlural(const CConstituent& constituent)
	{
		// Only the constituent given gets a new value. The answer is false if the structure cannot
		// do without something that was dropped.
		CPreciseConstituentMap<CGrammarValueSet> values;
		values[&constituent] = noun(u"Plural").GrammarValue;
		return generator->FilterByStructureGrammarValues(values);
	}
};

TEST_F(NonTreeLinksGenerator, LinkThatDoesNotFitTakesItsDependentsAlong)
{
	begin();
	// Dropping this link takes along the one based on it, though that is marked as required, and
	// then the third one, which fits a plural but goes through the second.
	CPreciseNonTreeLink& unfit = add(ForSingular);
	CPreciseNonTreeLink& upon = add(ForPlural, &unfit);
	upon.IsRequired = true;
	add(ForPlural).GoesThrough.push_back(&upon);
	CPreciseNonTreeLink& saved = add(ForSingular);
	for (const TRule rule : {ForSingular, ForPlural, ForPlural})
		saved.VariantList.push_back(&link(rule, *controller, *saved.Proform, *root));
	// Remembered before the filter changes the list. The link itself does not fit, so it takes
	// model and quality from the better of its two plural variants. Of three variants one is unfit
	// and one is used up, which leaves one.
	const CPreciseNonTreeLink& heir = *saved.VariantList[1];
	saved.VariantList[1]->Quality.Add(TComponent::Rule, q(5));

	EXPECT_TRUE(filterWithPlural(*controller));
	EXPECT_EQ(generator->Links, CPreciseNonTreeLinks{&saved});
	EXPECT_TRUE(saved.Model == heir.Model && saved.Quality == heir.Quality);
	EXPECT_EQ(saved.VariantList.size(), 1);
}

TEST_F(NonTreeLinksGenerator, LastRequiredLinkTakesItsBaseAlong)
{
	begin();
	for (const bool hasEquivalent : {true, false}) {
		for (const bool isBaseRequired : {false, true}) {
			generator->Links.clear();
			CPreciseNonTreeLink& base = add(ForPlural);
			base.IsRequired = isBaseRequired;
			CPreciseNonTreeLink& required = add(ForSingular, &base);
			required.IsRequired = true;
			if (hasEquivalent) {
				generator->Links.push_back(required.Clone());
				// The copy has another noun as controller, which the plural does not touch, so it
				// survives and the base stays with it: two links. Without it nothing is left, and
				// the filter fails if the base was required as well.
				generator->Links.back()->Controller = &word("cat");
			}
			EXPECT_EQ(filterWithPlural(*controller), hasEquivalent || !isBaseRequired);
			EXPECT_EQ(generator->Links.size(), hasEquivalent ? 2 : 0);
		}
	}
}

TEST_F(NonTreeLinksGenerator, NeededSlotMustKeepSomeFiller)
{
	begin();
	CConstituent& verb = word("sleeps");
	// The singular link is dropped, but the plural one still fills the subject that the verb
	// needs.
	add(ForSingular, emptyNoun(), verb);
	add(ForPlural, emptyNoun(), verb);
	EXPECT_TRUE(filterWithPlural(*controller)) << "another link fills it";

	generator->Links.clear();
	add(ForSingular, emptyNoun(), verb);
	CConstituent& filler = addFiller(verb, u"Subject");
	EXPECT_TRUE(filterWithPlural(*controller)) << "a required filler does";

	// Now the filler itself becomes plural. It breaks its rule and goes, together with the link to
	// it, and the subject of the verb is left empty.
	add(ForWordOfText, filler, verb);
	EXPECT_FALSE(filterWithPlural(filler));
	EXPECT_TRUE(generator->RequiredFillers.empty() && generator->Links.empty());

	add(ForSingular, emptyNoun(), verb);
	EXPECT_FALSE(filterWithPlural(*controller));
}

TEST_F(NonTreeLinksGenerator, LinksPayForFillersThatTheTreeCouldDoWithout)
{
	begin();
	CConstituent &alone = word("sleeps"), &contested = word("sleeps");
	// Nothing else could fill this subject, so the cost of 10 is not charged to the link. The
	// other verb could take the proform of a second link instead, so there the filler's 20 are
	// charged.
	CPreciseNonTreeLink& toNeeded = add(ForWordOfText, addFiller(alone, u"Subject", -10), alone);
	CPreciseNonTreeLink& toContested = add(ForWordOfText, addFiller(contested, u"Subject", -20), contested);
	// Left out on purpose: CompleteLinkParents() has to find the parent from the filler's place.
	toContested.ProformParent = nullptr;
	toContested.VariantList.push_back(toContested.Clone());
	CPreciseNonTreeLink& fromOptional = add(Agreeing, emptyNoun(), contested);
	// The controller is itself a filler the noun could do without, so its cost of 40 falls on this
	// link.
	fromOptional.Controller = &addFiller(*controller, u"Attribute", -40);

	// The order matters: parents are completed from the maps, and the maps are built once the
	// links are collected.
	generator->CollectAllLinks();
	generator->BuildParentAndSlotMaps();
	generator->CompleteLinkParents();
	generator->ChargeSubstitutedChildPenalties();
	EXPECT_EQ(toContested.ProformParent, &contested);
	EXPECT_EQ(toNeeded.ControllerParent, root);
	EXPECT_EQ(generator->TreeIndex.GetParent(*fromOptional.Proform), &contested);
	EXPECT_EQ(toNeeded.Quality.Total(), q(0));
	EXPECT_EQ(toContested.Quality[TComponent::SubstitutedChild], q(-20));
	EXPECT_EQ(toContested.VariantList[0]->Quality.Total(), q(-20));
	EXPECT_EQ(fromOptional.Quality.Total(), q(-40));
}

TEST_F(NonTreeLinksGenerator, NameIsLinkedToItsLastMention)
{
	sentence.emplace(u"sleeps Cat the Cat cat cat Cat.", grammar, "[LexicalAnalysis]\nDisableSpellingCorrections=1");
	CConstituent& verb = phrase("sleeps", 0, 7);
	const auto addMentions = [&](std::string_view text) {
		for (const CGenericConstituent* const found : CTestSentence::Find(sentence->InitialGraph(), text)) {
			// The search may also find readings of another lexical class, which are passed over.
			if (found->Model->GetClass(0).GetNumber() != word("cat").GetFirstLexicalClass().GetNumber())
				continue;
			const CPreciseModel& model =
				*found->Model->GetOrCreatePreciseModel(found->LexicalClasses, found->GrammarValue);
			fill(verb, u"Subject", {new CConstituent(*found, model, found->CoreBegin, found->CoreEnd, false, {})});
		}
	};
	addMentions("Cat");
	addMentions("cat");
	ASSERT_EQ(verb.ChildCount(), 5);
	fill(verb.GetChild(1), u"Determiner", {&word("the")});
	// Puts the mentions out of text order, so the builder cannot rely on the order of the
	// children.
	std::ranges::reverse(verb.Children);

	CAnaphoricEntityLinksBuilder builder(nullptr, verb);
	builder.BuildLinks();
	std::string links;
	for (const CPreciseNonTreeLink* const link : builder.InnerLinks) {
		links += std::to_string(link->Controller->CoreBegin) + ">" + std::to_string(link->Proform->CoreBegin) + " " +
		         std::to_string(link->Quality.Total().Units()) + "; ";
	}
	// The name at 6 is linked to the one at 3, not to the first, and the common nouns at 4 and 5
	// get no link. They do count as distance: 194 with two words between, against 200 where only
	// the article stands between.
	EXPECT_EQ(links, "1>3 200; 3>6 194; ") << "the article is no word of the distance";
	// The phrase ends at 7, so 8 lies outside it.
	EXPECT_ANY_THROW(CNonTreeLinkDistanceCalculator(verb).GetWordIndex(8));
}

} // namespace

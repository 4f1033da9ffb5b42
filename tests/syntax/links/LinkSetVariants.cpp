/*
 * Checks how sets of compatible links are enumerated from the best downwards, and which groups of
 * links must or may not go together. Links are put into the generator by hand; complete() runs the
 * stages that lead to the groups of alternatives, and build() goes on to the tree of variants.
 * Splitting that tree yields one set after another, to be compared with expected letters or, for
 * random graphs, with all subsets that pass a plain check of the rules. begin() must come first,
 * since it makes the generator and the constituents to be linked.
 */
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/links/NonTreeLinksGenerator.h"

#include <random>

namespace {

// Links are called a, b, c … in the order of their making, and a set by the letters of its links.
class LinkSetVariants : public CHandMadeLinkTest {
protected:
	using CSets = std::vector<std::string>;
	using CLink = CPreciseNonTreeLink;

	const DictionaryWriter::CLabel sharing =
		grammar.ConjunctionRules.AddCommonSlotRule({.Name = u"Shared", .SurfaceSlots = {u"Subject"}});
	CConstituent *root = nullptr, *subject = nullptr;
	std::vector<CConstituent*> verbs; // below the root, with nothing in them
	std::optional<CNonTreeLinksGenerator> generator;
	std::vector<CLink*> lettered;

	// May be called again within a test: the sentence stays, while the generator and the letters
	// start afresh, so the next link is a again. A test that needs another text reads it before.
	void begin()
	{
		if (!sentence)
			read();
		subject = &word("cat");
		root = &fill(word("sleeps"), u"Subject", {subject});
		verbs = {&word("sleeps"), &word("sleeps"), &word("sleeps")};
		for (CConstituent* const verb : verbs)
			fill(*root, u"Subject", {verb});
		generator.emplace(nullptr, *root, TCheckMode::Strict);
		lettered.clear();
	}

	CLink& name(CLink& made, int quality)
	{
		made.Quality.Set(TComponent::Rule, q(quality));
		lettered.push_back(&made);
		return made;
	}
	CLink& add(CLink& made, int quality, CLink* base = nullptr)
	{
		made.BaseLink = base;
		generator->Links.push_back(&made);
		return name(made, quality);
	}
	// For a position of its own.
	CLink& add(int quality, CLink* base = nullptr)
	{
		return add(link(Agreeing, *subject, emptyNoun(), *root), quality, base);
	}
	// Using the same proform object is what makes two links alternatives: one position can't be
	// filled twice.
	CLink& addAlternative(const CLink& other, int quality, CLink* base = nullptr)
	{
		return add(link(Agreeing, *subject, *other.Proform, *other.ProformParent), quality, base);
	}
	CLink& addVariant(CLink& owner, int quality)
	{
		// The clone may bring its owner's variants along, so its list is emptied. It gets a letter
		// but isn't entered in the generator's links; the list of its owner leads to it.
		CLink& variant = name(*owner.Clone(), quality);
		variant.VariantList.clear();
		variant.VariantGroup = &owner;
		owner.VariantList.push_back(&variant);
		return variant;
	}
	// With both ends in one subtree.
	CLink& addWithin(CConstituent& verb, int quality) { return add(link(Agreeing, verb, emptyNoun(), verb), quality); }
	CLink& addSharing(CConstituent& child, CConstituent& conjunct, int quality, CLink* base = nullptr)
	{
		CLink& made = link(Agreeing, child, emptyNoun(), conjunct);
		const auto* const rule =
			ResolveObjectId<CConjunctionCommonSlotRule>(made.ProformSlot, grammar.Image.GetId(sharing));
		made.Model = new CCommonChildModel(CNonTreeLinkModel::TOrigin::Analysis, *rule, child.OriginalConstituent,
		                                   conjunct.OriginalConstituent, made.ProformSlot->GetSlotNumber());
		return add(made, quality, base);
	}
	// By the rule of the slot that the controller fills.
	CLink& addControlByFiller(TRule rule, CConstituent& filler, int quality, CLink* base = nullptr)
	{
		CLink& made = link(rule, filler, emptyNoun(), *root);
		made.Model =
			new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, root->OriginalConstituent, made.ProformSlot,
		                          made.Model->As<CSlotControlModel>()->RuleVariant, filler.OriginalConstituent);
		return add(made, quality, base);
	}
	CLinkGroup& addExclusiveGroup(const std::vector<CLink*>& links)
	{
		CLinkGroup& group = *generator->ExclusiveGroups.emplace_back(new CLinkGroup);
		group.IsActive = true;
		for (CLink* const member : links)
			group.Links.push_back(member);
		return group;
	}

	void complete()
	{
		generator->CollectAllLinks();
		generator->BuildParentAndSlotMaps();
		generator->CompleteLinkParents();
		generator->BuildAlternativeGroups();
	}
	CLinkSetVariantNode* build()
	{
		complete();
		return generator->BuildLinkSetVariants();
	}

	template <class TLinks>
	std::string lettersOf(const TLinks& links) const
	{
		std::string letters;
		for (const CBaseNonTreeLink* const member : links)
			letters += static_cast<char>('a' + (std::ranges::find(lettered, member) - lettered.begin()));
		return letters;
	}
	CQuality qualityOf(const std::string& set) const
	{
		CQuality sum;
		for (const char letter : set)
			sum += lettered[letter - 'a']->Quality.Total();
		return sum;
	}
	std::string bestSetOf(const CLinkSetVariantNode& node) const
	{
		CBaseNonTreeLinks links;
		node.CollectBestLinks(links);
		std::string set = lettersOf(links);
		std::ranges::sort(set);
		// Reading a set from a node also checks that the node's best quality is the sum of its
		// links.
		EXPECT_EQ(node.BestQuality, qualityOf(set));
		return set;
	}
	// All sets, by splitting the node with the best second variant again and again.
	CSets draw(CLinkSetVariantNode* variants) const
	{
		// No tree means no admissible set, which differs from a tree with one empty set.
		if (variants == nullptr)
			return {};
		CSets sets = {bestSetOf(*variants)};
		// Keyed by the second quality, as the next set to come out is the best second one among
		// all nodes.
		std::multimap<CQuality, CLinkSetVariantNode*, std::greater<>> pending = {{variants->SecondQuality, variants}};
		while (!pending.empty()) {
			// One half keeps the node's best set, which is already recorded, and the other starts
			// with the second best, which is recorded now. Both go back to be split further. A
			// node without a rest had one set and is dropped.
			const auto [best, rest] = pending.extract(pending.begin()).mapped()->Split();
			if (rest == nullptr)
				continue;
			sets.push_back(bestSetOf(*rest));
			pending.insert({{best->SecondQuality, best}, {rest->SecondQuality, rest}});
		}
		return sets;
	}
	CSets requiredGroups() const
	{
		CSets groups;
		for (const CRequiredLinkGroup& group : generator->RequiredGroups)
			groups.push_back(lettersOf(group.Links));
		return groups;
	}
	// A required one ends with an exclamation mark.
	CSets groupsOf(const CArray<CLinkGroup*>& groups) const
	{
		CSets names;
		for (const CLinkGroup* const group : groups)
			names.push_back(lettersOf(group->Links) + (group->IsRequired ? "!" : ""));
		return names;
	}
	CSets findExclusiveGroups()
	{
		CNonTreeLinksGenerator::CProformPairs conflicts;
		generator->FindSlotConflicts(conflicts);
		generator->BuildIncompatibleLinkSets(conflicts);
		return groupsOf(generator->ExclusiveGroups);
	}
};

// --- Against trying all subsets

class RandomLinkSets : public LinkSetVariants {
protected:
	std::mt19937 random{15};
	std::vector<CLink*> ring; // each is controlled by the proform of the one before

	int below(std::size_t limit) { return static_cast<int>(random() % limit); }
	bool oneIn(int times) { return below(times) == 0; }
	// From -600 to 350 in steps of 50, so that equal sums are frequent.
	int anyQuality() { return 50 * below(20) - 600; }
	CLink* anyLink() { return generator->Links[below(generator->Links.size())]; }
	std::vector<CLink*> someLinks()
	{
		std::vector<CLink*> links;
		std::ranges::sample(generator->Links, std::back_inserter(links), 2 + below(2), random);
		return links;
	}
	bool hasAlternative(const CLink& one) const
	{
		return std::ranges::count(generator->Links, one.Proform, &CLink::Proform) > 1;
	}

	void makeRandomGraph()
	{
		begin();
		add(anyQuality());
		// At most seven links and two variants come together, so trying all subsets takes no more
		// than 512 steps. A base is picked from earlier links and can't form a circle, but the
		// dependencies below can.
		for (int i = 1 + below(6); i > 0; --i) {
			CLink* const base = oneIn(3) ? anyLink() : nullptr;
			if (oneIn(3))
				addAlternative(*anyLink(), anyQuality(), base);
			else
				addWithin(*verbs[below(verbs.size())], anyQuality()).BaseLink = base;
		}
		for (int i = below(4); i > 0; --i) {
			CLink *const dependent = anyLink(), *const needed = anyLink();
			if (dependent != needed)
				(oneIn(2) ? dependent->GoesThrough : dependent->AdditionalDependencies).push_back(needed);
		}
		for (CLink* const one : generator->Links) {
			// A link may be required if no other could stand in its place and it depends on
			// nothing but its base.
			one->IsRequired =
				oneIn(6) && !hasAlternative(*one) && one->GoesThrough.empty() && one->AdditionalDependencies.empty();
		}
		for (int i = below(3); i > 0; --i)
			addExclusiveGroup(someLinks()).IsRequired = oneIn(4);
		ring = someLinks();
		if (std::ranges::any_of(ring, [&](const CLink* one) { return hasAlternative(*one); }))
			ring.clear();
		for (std::size_t i = 0; i < ring.size(); ++i)
			ring[(i + 1) % ring.size()]->Controller = ring[i]->Proform;
		// Variants come last, as a clone takes over its owner's fields as they are at that moment.
		for (int i = below(3); i > 0; --i)
			addVariant(*anyLink(), anyQuality());
	}

	bool isAdmissible(const std::string& set) const
	{
		std::vector<const CBaseNonTreeLink*> taken;
		std::set<const CConstituent*> proforms;
		for (const char letter : set) {
			const CLink* const one = lettered[letter - 'a'];
			// Dependencies and groups speak of the owner, so a variant counts as that; the check
			// of the proforms then keeps the two out of one set.
			taken.push_back(one->VariantGroup != nullptr ? one->VariantGroup : one);
			if (!proforms.insert(one->Proform).second)
				return false;
		}
		const auto has = [&](const CBaseNonTreeLink* one) { return std::ranges::count(taken, one) > 0; };
		for (const CLink* const one : generator->Links) {
			const bool hasBase = one->BaseLink == nullptr || has(one->BaseLink);
			const bool isSupported = hasBase && std::ranges::all_of(one->GoesThrough, has) &&
			                         std::ranges::all_of(one->AdditionalDependencies, has);
			// A link that is taken needs its base and all it depends on; one that is left out
			// breaks the rules if it is required and its base, if any, is there.
			if (has(one) ? !isSupported : one->IsRequired && hasBase)
				return false;
		}
		for (const CLinkGroup* const group : generator->ExclusiveGroups) {
			const auto count = std::ranges::count_if(group->Links, has);
			if (count > 1 || (count == 0 && group->IsRequired))
				return false;
		}
		return ring.empty() || !std::ranges::all_of(ring, has);
	}
	CSets tryAllSubsets() const
	{
		CSets sets;
		for (unsigned members = 0; members < 1u << lettered.size(); ++members) {
			std::string set;
			for (unsigned i = 0; i < lettered.size(); ++i) {
				if ((members >> i & 1) != 0)
					set += static_cast<char>('a' + i);
			}
			if (isAdmissible(set))
				sets.push_back(set);
		}
		std::ranges::sort(sets);
		return sets;
	}
};

TEST_F(RandomLinkSets, EveryAdmissibleSetIsDrawnOnceAndBestFirst)
{
	for (int round = 0; round < 1000; ++round) {
		makeRandomGraph();
		const CSets expected = tryAllSubsets();
		CLinkSetVariantNode* const variants = build();
		// A preference changes the order, but must lose nothing.
		const bool hasPreference = variants != nullptr && oneIn(3);
		if (hasPreference)
			variants->MarkPreferredSubtrees(std::span(verbs).subspan(below(verbs.size()), 1));

		CSets drawn = draw(variants);
		ASSERT_TRUE(hasPreference ||
		            std::ranges::is_sorted(drawn, std::greater(), [&](const auto& set) { return qualityOf(set); }))
			<< round;
		// Sorted like the expected sets, so that a set drawn twice fails as surely as one that is
		// lacking.
		std::ranges::sort(drawn);
		ASSERT_EQ(drawn, expected) << round;
	}
}

// --- The tree of variants

TEST_F(LinkSetVariants, NoLinksGiveOneEmptySet)
{
	begin();
	CLinkSetVariantNode* const variants = build();
	ASSERT_NE(variants, nullptr);
	EXPECT_TRUE(variants->IsEmpty());
	EXPECT_EQ(variants->BestQuality, q(0));
	EXPECT_EQ(variants->SecondQuality, ImpossibleQuality);
	EXPECT_EQ(variants->Split().Rest, nullptr);
}

TEST_F(LinkSetVariants, HopelessAlternativeStaysOnlyIfItIsTheBest)
{
	begin();
	add(-51200);
	add(-51201);
	CLink& required = add(-60000);
	required.IsRequired = addAlternative(required, -60001).IsRequired = true;
	// At -51200 a link is still worth keeping, one below it is not, so b goes. The position of c
	// and d must be filled: c stays as the better one, and d goes.
	EXPECT_EQ(draw(build()), (CSets{"c", "ac"}));
}

TEST_F(LinkSetVariants, LinkComesBeforeNoLinkOfTheSameQuality)
{
	begin();
	addAlternative(add(0), 0);
	EXPECT_EQ(draw(build()), (CSets{"a", "b", ""}));
}

TEST_F(LinkSetVariants, LinksOfPreferredSubtreeVaryFirst)
{
	const auto secondSet = [&](int preferredVerb, bool isReachedFromOutside) {
		begin();
		addWithin(*verbs[0], 10);
		addWithin(*verbs[1], 500);
		addWithin(*verbs[1], 300);
		if (isReachedFromOutside)
			add(link(Agreeing, *subject, emptyNoun(), *verbs[1]), -1000);
		CLinkSetVariantNode* const variants = build();
		variants->MarkPreferredSubtrees(std::span(verbs).subspan(preferredVerb, 1));
		return draw(variants).at(1);
	};
	// The best set is abc with 810. Leaving out a loses 10 and comes next unless the second verb
	// is preferred; then its own links vary first, and c is the cheaper loss with 300 against 500.
	EXPECT_EQ(secondSet(2, false), "bc");
	EXPECT_EQ(secondSet(1, false), "ab");
	EXPECT_EQ(secondSet(1, true), "bc") << "the subtree is no matter of its own then";
}

TEST_F(LinkSetVariants, PreferredSubtreeThatCannotVaryIsPassedOver)
{
	begin();
	addWithin(*verbs[0], -300).IsRequired = true;
	addWithin(*verbs[1], 10);
	CLinkSetVariantNode* const variants = build();
	variants->MarkPreferredSubtrees(std::span(verbs).first(1));
	EXPECT_TRUE(variants->IsPreferred);
	EXPECT_EQ(draw(variants), (CSets{"ab", "a"}));
}

TEST_F(LinkSetVariants, RequiredGroupsDecideAmongAlternatives)
{
	for (const auto& [groups, expected] : {std::pair<CSets, CSets>{{}, {"a", "b", "c", ""}},
	                                       {{"bc"}, {"b", "c"}},
	                                       {{"bc", "ac"}, {"c"}},
	                                       {{"a", "b"}, {}}}) {
		// All three links stand for one position. A required group bars sets without one of its
		// members: bc rules out a and the empty set, ac then rules out b as well, while a and b at
		// once can't be had.
		begin();
		const CLink& first = add(3);
		addAlternative(first, 2);
		addAlternative(first, 1);
		for (const std::string& group : groups) {
			generator->RequiredGroups.emplace_back();
			for (const char letter : group)
				generator->RequiredGroups.back().Links.push_back(lettered[letter - 'a']);
		}
		EXPECT_EQ(draw(build()), expected);
	}
}

TEST_F(LinkSetVariants, GroupsBeyondTheLimitOfRootsStayActive)
{
	begin();
	for (int i = 0; i < 7; ++i)
		addExclusiveGroup({&add(-1), &add(-2)});
	ASSERT_NE(build(), nullptr);
	// Each one triples the roots.
	EXPECT_FALSE(generator->ExclusiveGroups[5]->IsActive);
	// A group offers neither link, the first or the second: six groups give 729 roots, and a
	// seventh would make them 2187, so it isn't worked into the roots.
	EXPECT_TRUE(generator->ExclusiveGroups[6]->IsActive);
}

// --- Shared children

TEST_F(LinkSetVariants, SharedChildControlsAlikeInBothConjuncts)
{
	for (const bool hasBaseWithVariant : {false, true}) {
		begin();
		CLink& shared = addSharing(*subject, *verbs[0], 1);
		CLink& inFirst = addControlByFiller(ForSingular, *subject, 20);
		CLink& otherwiseInFirst = addControlByFiller(ForPlural, *subject, 10);
		addControlByFiller(ForPlural, *shared.Proform, 100, &shared);
		if (!hasBaseWithVariant) {
			// Once shared, the child needs the same rule in both conjuncts or in neither: acd
			// gives 111 and a gives 1. Without sharing, b gives 20 and c 10, but not both, since
			// the child can't be singular and plural at once.
			EXPECT_EQ(draw(build()), (CSets{"acd", "b", "c", "a", ""}));
			continue;
		}
		// The two nodes of this link share all that is below them.
		CLink& base = add(0);
		base.IsRequired = true;
		shared.BaseLink = inFirst.BaseLink = otherwiseInFirst.BaseLink = &base;
		addVariant(base, -1000);
		EXPECT_EQ(draw(build()), (CSets{"acde", "be", "ce", "ae", "e", "acdf", "bf", "cf", "af", "f"}));
	}
}

TEST_F(LinkSetVariants, ChildInItsSharedFormMustBeShared)
{
	begin();
	subject->GrammarValue.SetCategoryFull(sentence->Dictionary().Header().CommonChildCategory);
	ASSERT_TRUE(subject->GrammarValue.SelectGrammeme(sentence->Dictionary().FindGrammemeByName(u"#Shared")));
	CLink& shared = addSharing(*subject, *verbs[0], -5);
	addControlByFiller(ForSingular, *subject, 20);
	addControlByFiller(ForPlural, *shared.Proform, 100, &shared);
	// The link that shares the child is needed although it costs 5, and singular in one conjunct
	// goes with plural in the other as little as with nothing.
	EXPECT_EQ(draw(build()), CSets{"a"});
}

TEST_F(LinkSetVariants, OuterChildIsHandedOnNoFurtherThanTheInnerOne)
{
	for (const bool canInnerBeHandedOn : {false, true}) {
		begin();
		CLink& inner = addSharing(*subject, *verbs[0], 1);
		CLink& outer = addSharing(*verbs[2], *verbs[0], 2, &inner);
		addSharing(*outer.Proform, *verbs[1], 8, &outer);
		if (canInnerBeHandedOn)
			addSharing(*inner.Proform, *verbs[1], 4, &inner);
		// With both handed on the sum is 15. The outer one alone, abc with 11, is missing, since
		// the inner child would stay behind; in the first round this bars c altogether.
		EXPECT_EQ(draw(build()),
		          (canInnerBeHandedOn ? CSets{"abcd", "abd", "ad", "ab", "a", ""} : CSets{"ab", "a", ""}));
	}
}

// --- Groups

TEST_F(LinkSetVariants, LinksForOnePositionAreAlternatives)
{
	begin();
	CLink& optionalBase = add(0);
	CLink& required = add(1);
	required.IsRequired = addAlternative(required, 2).IsRequired = true;
	CLink& conditional = add(5, &optionalBase);
	conditional.IsRequired = addAlternative(conditional, 4).IsRequired = true;
	// Either child may be the first that is shared, or one may come behind the other.
	CLink& first = addSharing(*subject, *verbs[0], -1);
	addSharing(*verbs[1], *verbs[0], -2);
	addSharing(*verbs[2], *verbs[0], -3, &first);
	complete();
	// The better link leads its group: c with 2 stands before b with 1. The link d hangs on a base
	// that may be absent, so its group isn't required. The link behind f is no alternative to it.
	EXPECT_EQ(groupsOf(generator->AlternativeGroups), (CSets{"de", "cb!", "fg"}));
}

TEST_F(LinkSetVariants, FreeSlotNeedsOneOfItsLinksWithTheirBases)
{
	begin();
	CLink& top = add(0);
	CLink& base = add(0, &top);
	addWithin(*verbs[0], 0).BaseLink = &base;
	addWithin(*verbs[1], 0).BaseLink = &base;
	addWithin(*verbs[0], 0).BaseLink = &base;
	addWithin(*verbs[1], 0);
	complete();
	generator->BuildSubstitutedProformGroups();
	generator->AddBaseLinkGroups();
	// Two links each aim at the first verb's subject and at the second's. Both c and e rest on b,
	// and b on a, so these become required as well; f has no base, so its group asks for nothing
	// more.
	EXPECT_EQ(requiredGroups(), (CSets{"ce", "df", "b", "a"}));
}

TEST_F(LinkSetVariants, WordWithoutClassOfItsOwnNeedsALinkThatGivesIt)
{
	const auto* const meaning = grammar.AddWord(u"dog", u"Noun", grammar.Being).LexicalVariants[0];
	// Has to be set before the text is read; begin() then keeps that sentence.
	const_cast<CTinyGrammar::CClass*>(meaning)->IsControlled = true;
	read(u"the dog cat sleeps.");
	begin();
	CConstituent& pronoun = word("dog");
	add(link(Agreeing, *subject, pronoun, *verbs[0]), 0);
	add(link(ForWordOfText, *subject, pronoun, *verbs[0]), 0);
	add(link(Agreeing, *subject, word("cat"), *verbs[1]), 0);
	add(link(Agreeing, *root, pronoun, *verbs[0]), 0);
	complete();
	generator->BuildClassReplicatingGroups();
	// The link by the rule for words of the text doesn't count, nor does the one whose proform is
	// a word with its own class.
	EXPECT_EQ(requiredGroups(), CSets{"ad"});
}

TEST_F(LinkSetVariants, EllipsisNeedsItsLinks)
{
	CTinyGrammar withEllipsis;
	const DictionaryWriter::CLabel gapping = withEllipsis.EllipsisTemplates.Add(
		{.Name = u"Gapping", .Items = {{.Name = u"Verb"}, {.Partner = u"Verb"}, {.Partner = u"Verb"}}});
	const CCompiledDictionary templates(withEllipsis);
	const auto& items = templates.Get<CEllipsisTemplate>(gapping)->GetItems();
	begin();
	for (const auto& [verb, item] : {std::pair{0, 1}, {1, 2}, {0, 2}}) {
		CLink& made = add(link(Agreeing, *root, *verbs[verb], *root), 0);
		made.Model = new CEllipsisControlModel(CNonTreeLinkModel::TOrigin::Analysis,
		                                       {verbs[verb]->OriginalConstituent, 1, nullptr}, *items[item], 1);
	}
	complete();
	generator->EllipsisHypotheses = {{verbs[0], items[1], {}}, {verbs[1], items[2], {}}, {verbs[1], items[0], {}}};
	EXPECT_TRUE(generator->BuildEllipsisControlGroups());
	EXPECT_EQ(requiredGroups(), (CSets{"a", "bc", "ac"}));

	generator->EllipsisHypotheses.push_back({verbs[2], items[1], {}});
	EXPECT_FALSE(generator->BuildEllipsisControlGroups());
}

TEST_F(LinkSetVariants, ProformsThatCannotBeOneWordCompeteForTheirSlot)
{
	begin();
	const auto attach = [&](CConstituent& controller, std::u16string_view number, CConstituent& parent) {
		// The model is made for the root, after which the proform is moved to its parent. Singular
		// against plural is what keeps two proforms from being one word.
		CLink& made = add(link(Agreeing, controller, inNumber(emptyNoun(), number), *root), 0);
		made.ProformParent = &parent;
		made.ProformSlot = &slot(parent, &parent == subject ? u"Attribute" : u"Subject");
	};
	attach(*subject, u"Singular", *verbs[0]);
	attach(*root, u"Plural", *verbs[0]);
	// One controller for both, a slot for many, controllers side by side, and apart.
	attach(*root, u"Singular", *verbs[1]);
	attach(*root, u"Plural", *verbs[1]);
	attach(*root, u"Singular", *subject);
	attach(*verbs[0], u"Plural", *subject);
	attach(*subject, u"Singular", *verbs[2]);
	attach(*verbs[0], u"Plural", *verbs[2]);
	attach(*verbs[1], u"Plural", *verbs[2]);
	complete();
	// For this group b must be taken, so the pair in which it competes becomes required too.
	generator->RequiredGroups.emplace_back().Links.push_back(lettered[1]);
	EXPECT_EQ(findExclusiveGroups(), (CSets{"ab!", "gi"}));
}

TEST_F(LinkSetVariants, RequiredFillersCompeteWithAnythingInTheirSlot)
{
	const DictionaryWriter::CRequiredFillingDescription anyFiller[] = {{}};
	describedSlot(u"Attribute").RequiredFillingRule = AddRequiredFillingRule(grammar, u"Any", anyFiller);
	begin();
	const auto filler = [&]() -> CConstituent& {
		// Each call makes another filler and registers it for the subject of the first verb, so
		// all of them compete for that one slot.
		auto* const made = CConstituent::ConstructFromModel(
			model("cat"), compiledSlot(u"Attribute").GetRequiredFillingRule(), CDynamicBitSet::Full(1));
		generator->RequiredFillers.Add(verbs[0]->OriginalConstituent,
		                               {made, &slot(*verbs[0], u"Subject"), verbs[0], {}});
		return *made;
	};
	addWithin(*verbs[0], 0);
	add(link(ForWordOfText, *subject, filler(), *verbs[0]), 0);
	addWithin(*verbs[1], 0);
	add(link(ForWordOfText, filler(), *subject, *root), 0);
	add(link(ForWordOfText, filler(), *verbs[2], *root), 0);
	complete();
	// The links a and b put a proform into the slot, while d and e take a filler meant for it as
	// their controller, so no two can hold together. The link c belongs to another verb.
	EXPECT_EQ(findExclusiveGroups(), CSets{"abde"});
}

} // namespace

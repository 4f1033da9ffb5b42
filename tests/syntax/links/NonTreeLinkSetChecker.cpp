/*
 * These tests build small trees by hand, hang links between their nodes and ask the link set
 * checker whether the links can stand together. A test calls begin() for a root, adds children at
 * chosen word positions, makes links with control(), share() or handOn(), and passes them to
 * accepts() or refuses(), which run the whole check and keep its corrected links and its log.
 * Other tests call single questions of the checker through checkerOf(), which skips that run. The
 * derived fixture at the end feeds such links to the generator and writes down which sets it
 * draws, and in what order.
 */
#include "syntax/links/NonTreeLinkSetChecker.h"

#include "support/LogText.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/links/ReferentialControlChecker.h"

namespace {

// Grammar changes belong before begin(), since it reads the sentence, and the helpers that use
// compiled slots, the conjunction or the root belong after it.
class NonTreeLinkSetChecker : public CHandMadeLinkTest {
protected:
	using CLinks = CBaseNonTreeLinks;
	// The values are indexes into the variants of the rule "More" in the constructor, so both
	// lists must keep the same order.
	enum TMoreRule { ByOwner, ByFiller, Repeating, Moving, ByOwnerOfWord };
	// Indexes into the allowed common slot rules of the conjunction, again in the order in which
	// the constructor adds them.
	enum TSharing { Freely, WithPartner };

	CConstituent* root = nullptr;
	CNonTreeLinkTreeIndex tree;
	// What the checker held in its own list after the last accepts(), also when it refused. It can
	// be shorter or longer than the list given, as the tests on merged proforms and repeated
	// control show.
	CLinks corrected;
	// Summary of what the last logged() run wrote; refuses() looks for its reason here.
	std::string log;

	NonTreeLinkSetChecker()
	{
		constexpr auto WordOfText = CBaseNonTreeLink::TControllerKind::Constituent;
		// The variants go into the rule for ellipsis, apart from the ordinary control rule of the
		// same slot, which is why there are two overloads of rule().
		describedSlot(u"Clause").ControlForEllipsisRule = grammar.ControlRules.Add(
			u"More", {{.Path = u"Subject", .IsOwnerController = true},
		              {.Path = u"Subject", .IsFillerController = true},
		              {.Path = u"Subject", .ProformType = WordOfText, .IsForEllipsis = true},
		              {.Path = u"Subject", .IsMovement = true},
		              {.Path = u"Subject", .ProformType = WordOfText, .IsOwnerController = true}});
		// One list serves both common slot rules, so that they differ only in the need for a
		// partner link.
		const std::vector<std::u16string> shared = {u"Determiner", u"Attribute", u"Subject"};
		grammar.ConjunctionRules.Add(
			{.Name = u"Like",
		     .AllowedCommonSlotRules = {grammar.ConjunctionRules.AddCommonSlotRule({u"Freely", shared}),
		                                grammar.ConjunctionRules.AddCommonSlotRule({.Name = u"WithPartner",
		                                                                            .SurfaceSlots = shared,
		                                                                            .NeedsPartnerLink = true})},
		     .SurfaceSlots = {u"Subject"},
		     .Punctuators = {{grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number}}});
	}

	void begin()
	{
		// A test may call this again for a fresh root, as the loop over left and right does; the
		// sentence is read only the first time, so the grammar stays as it was then.
		if (!sentence)
			read();
		root = &at(0, 100, "sleeps");
		tree = {};
	}
	void requireControlOfSubjects()
	{
		// Must come before begin(). After it, whatever fills a Subject slot needs control,
		// including the children that verbAt() and nounAt() put under the root.
		describedSlot(u"Subject").ControlRule =
			grammar.ControlRules.Add(u"Needed", {{.Path = u"Subject", .IsRequired = true, .IsFillerController = true}});
	}

	// Its core is in the middle; its value is open.
	CConstituent& at(int begin, int end, std::string_view name = "cat")
	{
		CConstituent& made = open(phrase(name, begin, end));
		// Integer division keeps a one-word phrase on its own word: (0, 1) gives the core 0 to 1,
		// while (10, 20) gives 15 to 16.
		made.CoreBegin = static_cast<std::int16_t>((begin + end) / 2);
		made.CoreEnd = static_cast<std::int16_t>(made.CoreBegin + 1);
		return made;
	}
	static CConstituent& open(CConstituent& constituent)
	{
		using enum TGrammarCategoryKind;
		// With the values of these kinds left open, one and the same noun can be used with
		// ForSingular in one link and ForPlural in another.
		constituent.GrammarValue.SetCategoriesOfKindsFull({Morphological, Predefined});
		return constituent;
	}
	CConstituent& under(CConstituent& parent, CConstituent& child, std::u16string_view name = u"Subject")
	{
		fill(parent, name, {&child});
		return child;
	}
	CConstituent& verbAt(int begin, int end) { return under(*root, at(begin, end, "sleeps")); }
	CConstituent& nounAt(int begin, int end) { return under(*root, at(begin, end)); }
	// The constructor adds a single conjunction rule, hence index 0. The sentence must have been
	// read.
	const CConjunctionRule& conjunction() { return *sentence->Dictionary().ConjunctionRules()[0]; }
	// They may be like conjuncts, or none at all.
	void coordinate(int pair)
	{
		// The pair is named by the index of its left child: 0 joins children 0 and 1 of the root.
		// Both children must be there already. Two models are given, one with the rule and one
		// empty, so the choice between them stays open for the links to decide.
		CConjunctionLinkModels models;
		models.push_back(new CConjunctionLinkModel(&conjunction()));
		models.push_back(new CConjunctionLinkModel);
		root->SetConjunctionWithNext(pair, models);
	}

	// By the rule of the root's slot in which the parent of the proform stands.
	CPreciseNonTreeLink& control(const CSlotControlRuleVariant& variant, CConstituent& controller, CConstituent& parent,
	                             CConstituent* proform = nullptr)
	{
		// Without a given proform a fresh empty noun is made, so two calls give two different
		// proforms. A test that wants a shared one must pass it or assign it afterwards.
		CPreciseNonTreeLink& made = link(Agreeing, controller, proform ? *proform : open(emptyNoun()), parent);
		// Replaces the model that link() was given by one that names the root as owner of the rule
		// and the proform's parent as filler of the slot. The checker can thus tell for which
		// child of the root the rule was applied.
		made.Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, root->OriginalConstituent,
		                                   &slot(*root, u"Subject"), variant, parent.OriginalConstituent);
		// The two parts are kept apart because a corrected link may lose one of them: a link that
		// shares its proform with another keeps -1 of the -11.
		made.Quality.Add(TComponent::Rule, q(-1));
		made.Quality.Add(TComponent::ProformAttachment, q(-10));
		return made;
	}
	const CSlotControlRuleVariant& rule(TRule index) { return *(*compiledSlot(u"Clause").GetControlRule())[index]; }
	const CSlotControlRuleVariant& rule(TMoreRule index)
	{
		return *(*compiledSlot(u"Clause").GetControlForEllipsisRule())[index];
	}
	// The same as if the rule of another slot had made it.
	CPreciseNonTreeLink& elsewhere(CPreciseNonTreeLink& made)
	{
		const CSlotControlModel& model = *made.Model->As<CSlotControlModel>();
		// Owner and variant are taken over, but the slot becomes the Attribute slot of another
		// word and the filler is left out. Two links into one verb then differ in their rule's
		// slot, and what clashes is the place or the proform they share.
		made.Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, model.RuleOwnerIdentity,
		                                   &slot(word("cat"), u"Attribute"), model.RuleVariant);
		return made;
	}
	CPreciseNonTreeLink& share(CConstituent& child, CConstituent& from, CConstituent& to, std::u16string_view name,
	                           TSharing sharing = Freely)
	{
		// The child stays where it is in the first conjunct, and an empty noun stands for it in
		// the slot of the same name in the second. Both slot fields point to the slot of the
		// receiving conjunct.
		CPreciseNonTreeLink& made = *new CPreciseNonTreeLink;
		made.Controller = &child;
		made.ControllerParent = &from;
		made.Proform = &open(emptyNoun());
		made.ProformParent = &to;
		made.ControllerSlot = made.ProformSlot = &slot(to, name);
		made.Model = new CCommonChildModel(
			CNonTreeLinkModel::TOrigin::Analysis, *conjunction().GetAllowedCommonSlotRules()[sharing],
			child.OriginalConstituent, to.OriginalConstituent, made.ProformSlot->GetSlotNumber());
		return made;
	}
	CPreciseNonTreeLink& handOn(CPreciseNonTreeLink& base, CConstituent& to, std::u16string_view name)
	{
		// Continues a chain: the proform of the base link becomes the child that is shared next,
		// and the parent of that proform the conjunct it comes from. With a link from first to
		// second, handing on to third gives second to third.
		CPreciseNonTreeLink& made = share(*base.Proform, *base.ProformParent, to, name);
		made.BaseLink = &base;
		return made;
	}

	void index(const CLinks& links)
	{
		// Build() sees only what hangs in the tree. The proforms that links attach are not there,
		// so their places are added afterwards, and Build() has to come first.
		tree.Build(*root);
		for (const CBaseNonTreeLink* const given : links) {
			if (given->AttachesProform())
				tree.SetPlace(*given->Proform, {given->ProformParent, given->ProformSlot});
		}
	}
	template <class TRun>
	bool logged(TRun run)
	{
		// The log goes through a real file: it must be closed before it can be read back, and is
		// deleted after that.
		const CUnicodeString path = TempFile::New(u"log", u".bin");
		sentence->Context.DebugLog.SetFileName(path);
		// Gives the file some content even if the run itself writes nothing.
		sentence->Context.DebugLog.AddIntAttribute(u"Begun", 1);
		const bool answer = run();
		sentence->Context.DebugLog.Close();
		log = CXmlLogReader(path).Root().Summary();
		TempFile::Delete(path);
		return answer;
	}
	bool accepts(const CLinks& links, bool isRelaxed = false)
	{
		index(links);
		CNonTreeLinkSetChecker checker(tree, links);
		checker.IsRelaxed = isRelaxed;
		const bool isAccepted = logged([&] { return checker.Check(); });
		// Copied out before the checker goes out of scope, so that tests can look at the links it
		// made.
		corrected = checker.Links;
		return isAccepted;
	}
	testing::AssertionResult refuses(const CLinks& links, std::string_view reason)
	{
		// Acceptance is a failure here, and so is a refusal for another reason than the one
		// expected. The message then shows the end of the log, up to 300 characters; the minimum
		// keeps the start from going below zero when the log is shorter.
		if (accepts(links))
			return testing::AssertionFailure() << "accepted";
		return testing::AssertionResult(log.find(reason) != std::string::npos)
		       << log.substr(log.size() - std::min<std::size_t>(log.size(), 300));
	}
	CNonTreeLinkSetChecker checkerOf(const CLinks& links)
	{
		// Unlike index(), this gives the proforms of the links no place in the tree.
		tree.Build(*root);
		return {tree, links};
	}
	std::string homogeneity(const CLinks& links, int pair)
	{
		// Turns the two answers into one text, so that a failed test shows both at once. "needed"
		// means that the links demand like conjuncts, "allowed" alone that they merely permit
		// them.
		const auto [isAllowed, isNeeded] = checkerOf(links).CheckConjunctPairLinks(*root, pair);
		return std::string(isAllowed ? "allowed" : "forbidden") + (isNeeded ? ", needed" : "");
	}
};

TEST_F(NonTreeLinkSetChecker, CopiesPointToEachOtherAndNeedWhatTheyBuildOn)
{
	begin();
	CPreciseNonTreeLink& base = control(rule(Agreeing), nounAt(0, 1), verbAt(10, 20));
	// The set will hold the variant and not the base itself, though the other link names the base.
	// Through VariantGroup the variant counts as the base that is asked for.
	CPreciseNonTreeLink& variant = *base.Clone();
	variant.VariantGroup = &base;
	CPreciseNonTreeLink& upon = control(rule(Agreeing), *base.Proform, verbAt(20, 30));
	upon.BaseLink = &base;
	ASSERT_TRUE(accepts({&variant, &upon}));
	// The checker works on copies: their references lead to each other and the controller's parent
	// is filled in, while the links given keep their old pointers.
	EXPECT_NE(corrected[0], &variant);
	EXPECT_EQ(corrected[1]->BaseLink, corrected[0]);
	EXPECT_EQ(corrected[1]->AsPrecise()->ControllerParent, base.ProformParent);
	EXPECT_EQ(upon.BaseLink, &base);

	// The same link is broken in steps. First its base is not in the set; then it names no base,
	// though its controller is still a proform that no link of the set attaches; then its
	// controller is an empty noun with no parent at all.
	EXPECT_TRUE(refuses({&upon}, "Missing base link"));
	upon.BaseLink = nullptr;
	EXPECT_TRUE(refuses({&upon}, "used as non-tree controller, but"));
	upon.Controller = &emptyNoun();
	EXPECT_TRUE(refuses({&upon}, "Missing controller parent"));
	// A link that goes through another needs that one in the set too, unless the check is relaxed.
	base.GoesThrough.push_back(&upon);
	EXPECT_TRUE(refuses({&base}, "Missing dependent link"));
	EXPECT_TRUE(accepts({&base}, true));
}

TEST_F(NonTreeLinkSetChecker, RefusesLinksThatContradictEachOther)
{
	begin();
	CConstituent &cat = nounAt(0, 1), &dog = nounAt(1, 2), &sings = verbAt(10, 20), &dances = verbAt(20, 30);
	CPreciseNonTreeLink& singular = control(rule(ForSingular), cat, sings);
	// One noun may control the subjects of two verbs, but not as a singular in one and a plural in
	// the other.
	EXPECT_TRUE(accepts({&singular, &control(rule(ForSingular), cat, dances)}));
	EXPECT_TRUE(refuses({&singular, &control(rule(ForPlural), cat, dances)}, "Incompatible links pair"));
	// Each link attaches a proform of its own, and both would be the subject of the same verb.
	EXPECT_TRUE(refuses({&singular, &elsewhere(control(rule(ByOwner), dog, sings))}, "Incompatible links pair"))
		<< "two subjects";
	EXPECT_TRUE(refuses({&singular, &elsewhere(control(rule(ByOwner), dog, sings, singular.Proform))},
	                    "Two controllers for the same proform"));

	// Each of the two links now takes the other's proform as its controller, so no word of the
	// text stands at the beginning.
	CPreciseNonTreeLink& back = control(rule(ByOwner), *singular.Proform, dances);
	singular.Controller = back.Proform;
	EXPECT_TRUE(refuses({&singular, &back}, "Links cycle found"));
}

TEST_F(NonTreeLinkSetChecker, RemnantsOfEllipsisKeepTheOrderOfTheirPartners)
{
	begin();
	CConstituent &she = nounAt(0, 1), &tea = nounAt(2, 3), &he = nounAt(4, 5), &coffee = nounAt(6, 7);
	// The remnant is a word of the text and so is passed as the proform. It hangs under the root,
	// next to its partner.
	const auto repeat = [&](CConstituent& partner, CConstituent& remnant) {
		return &control(rule(Repeating), partner, *root, &remnant);
	};
	EXPECT_TRUE(accepts({repeat(she, he), repeat(tea, coffee)}));
	// She comes before tea, so what answers to she must come before what answers to tea. Here
	// coffee at 6 would answer to she and he at 4 to tea, which crosses.
	EXPECT_TRUE(refuses({repeat(she, coffee), repeat(tea, he)}, "Incompatible links pair"));
	// Pair 2 is he and coffee. Once joined they count as one remnant, which cannot answer to two
	// partners.
	coordinate(2);
	EXPECT_TRUE(refuses({repeat(she, he), repeat(tea, coffee)}, "Incompatible links pair")) << "one remnant";
}

TEST_F(NonTreeLinkSetChecker, ProformsThatStandForTheSameBecomeOne)
{
	begin();
	CConstituent &cat = nounAt(0, 1), &dog = nounAt(1, 2), &verb = verbAt(10, 20);
	CPreciseNonTreeLink &ofCat = control(rule(ByOwner), cat, verb), &ofDog = control(rule(ByOwner), dog, verb);
	CPreciseNonTreeLink& twin = control(rule(ByOwner), cat, verb);
	// An improper link leans on a proper one that attaches the same thing. Alone it is refused;
	// beside its twin the two become one proper link.
	twin.IsImproperLink = true;
	EXPECT_TRUE(refuses({&twin}, "Orphan improper link"));
	ASSERT_TRUE(accepts({&twin, &ofCat}));
	ASSERT_EQ(corrected.size(), 1);
	EXPECT_FALSE(corrected[0]->AsPrecise()->IsImproperLink);

	// Two nouns cannot both be the subject of one verb. Joined by a conjunction, and with the
	// first link going through the second, they can.
	EXPECT_FALSE(accepts({&ofCat, &ofDog}));
	coordinate(0);
	ofCat.GoesThrough.push_back(&ofDog);
	ASSERT_TRUE(accepts({&ofCat, &ofDog}));
	EXPECT_TRUE(corrected[0]->AsPrecise()->IsImproperLink && !corrected[1]->AsPrecise()->IsImproperLink);
	// The first link gives up its own proform for that of the second. The attachment is then paid
	// once: -1 for the first, -1 - 10 = -11 for the second.
	EXPECT_EQ(corrected[0]->Proform, ofDog.Proform);
	EXPECT_EQ(corrected[0]->Quality.Total(), q(-1));
	EXPECT_EQ(corrected[1]->Quality.Total(), q(-11));
}

TEST_F(NonTreeLinkSetChecker, ControlOfCommonChildIsRepeatedInEveryConjunct)
{
	begin();
	CConstituent &cat = nounAt(0, 1), &sings = verbAt(10, 20), &dances = verbAt(20, 30), &leaves = verbAt(30, 40);
	CPreciseNonTreeLink& subject = control(rule(Agreeing), cat, sings);
	// The proform in sings is handed on to dances and from there to leaves, so one control link
	// and two sharing links are given.
	CPreciseNonTreeLink& second = handOn(subject, dances, u"Subject");
	CPreciseNonTreeLink& third = handOn(second, leaves, u"Subject");
	ASSERT_TRUE(accepts({&subject, &second, &third})) << log;
	// Three links go in and five come out: the checker adds a control link from cat for dances and
	// one for leaves. They are chained by BaseLink, from the last to the one before it and from
	// that to the given one.
	ASSERT_EQ(corrected.size(), 5);
	EXPECT_EQ(corrected[3]->BaseLink, corrected[0]);
	const CPreciseNonTreeLink& last = *corrected[4]->AsPrecise();
	EXPECT_TRUE(last.Controller == &cat && last.Proform == third.Proform && last.BaseLink == corrected[3]);
	// The added link costs nothing, since the given one has already paid for rule and attachment.
	EXPECT_EQ(last.Quality.Total(), q(0));
	EXPECT_EQ(last.Model->As<CSlotControlModel>()->RuleSlotFillerIdentity, leaves.OriginalConstituent);
}

TEST_F(NonTreeLinkSetChecker, OuterCommonChildReachesAtLeastAsFarAsInnerOne)
{
	for (const bool isLeft : {true, false}) {
		begin();
		// For the right side all positions are reflected in the span of 100 words: (20, 30)
		// becomes (70, 80), and the child at (20, 21), on the left edge, becomes (79, 80), on the
		// right edge.
		const auto mirrored = [&](int begin, int end) -> CConstituent& {
			return isLeft ? at(begin, end) : at(100 - end, 100 - begin);
		};
		// The chains of an earlier coordination hide nothing.
		CConstituent &before = under(*root, mirrored(0, 10)), &beforeToo = under(*root, mirrored(10, 20));
		CLinks links = {&share(under(before, mirrored(0, 1), u"Determiner"), before, beforeToo, u"Determiner")};

		CConstituent &first = under(*root, mirrored(20, 30)), &second = under(*root, mirrored(30, 40)),
					 &third = under(*root, mirrored(40, 50));
		// The outer child stands at the edge of the first conjunct, the inner one between it and
		// the core. The inner link is put first in the list, so the order in the list does not
		// follow the order in the text.
		CPreciseNonTreeLink& outer = share(under(first, mirrored(20, 21), u"Determiner"), first, second, u"Determiner");
		CPreciseNonTreeLink& inner = share(under(first, mirrored(21, 22), u"Attribute"), first, second, u"Attribute");
		links.insert(links.end(), {&inner, &outer});
		EXPECT_TRUE(accepts(links));
		links.push_back(&handOn(outer, third, u"Determiner"));
		EXPECT_TRUE(accepts(links)) << "2 and 1";
		// Swaps the last link: now the inner child reaches the third conjunct and the outer one
		// stops at the second. The link taken out is kept, and putting it back makes the set good
		// again.
		CBaseNonTreeLink* const outerToThird = std::exchange(links.back(), &handOn(inner, third, u"Attribute"));
		EXPECT_TRUE(refuses(links, isLeft ? "Missing left common child" : "Missing right common child")) << "1 and 2";
		links.push_back(outerToThird);
		EXPECT_TRUE(accepts(links)) << "2 and 2";
	}
}

TEST_F(NonTreeLinkSetChecker, CommonChildNeedsItsPartnerAndTheControlOfItsSlot)
{
	begin();
	CConstituent &first = nounAt(0, 10), &second = nounAt(10, 20), &verb = verbAt(20, 30), &other = verbAt(30, 40);
	// The rule WithPartner lets the article be shared only along with another common child; the
	// attribute, shared freely, serves as that partner.
	CPreciseNonTreeLink& article =
		share(under(first, at(0, 1), u"Determiner"), first, second, u"Determiner", WithPartner);
	CPreciseNonTreeLink& attribute = share(under(first, at(1, 2), u"Attribute"), first, second, u"Attribute");
	EXPECT_TRUE(refuses({&article}, "Missing required base common-child link"));
	EXPECT_TRUE(accepts({&article, &attribute}));

	const auto forFiller = [&](CConstituent& filler, CConstituent& parent) {
		CPreciseNonTreeLink& made = control(rule(ByOwner), first, parent);
		// The rule now belongs to the Attribute slot that is shared, and the filler tells whether
		// it was applied to the attribute itself or to the proform that stands for it in the
		// second noun.
		made.Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, first.OriginalConstituent,
		                                   attribute.ProformSlot, rule(ByOwner), filler.OriginalConstituent);
		return &made;
	};
	CPreciseNonTreeLink *ofChild = forFiller(*attribute.Controller, verb),
						*ofCopy = forFiller(*attribute.Proform, other);
	// Control that comes from a shared slot has to be there for both fillers. Either link alone is
	// refused, whichever side it is on.
	EXPECT_TRUE(refuses({&attribute, ofChild}, "has no similar link"));
	EXPECT_TRUE(refuses({&attribute, ofCopy}, "has no similar link"));
	EXPECT_TRUE(accepts({&attribute, ofChild, ofCopy}));
}

TEST_F(NonTreeLinkSetChecker, SlotWithRequiredRuleNeedsItsLink)
{
	requireControlOfSubjects();
	begin();
	CConstituent& verb = verbAt(10, 20);
	// The verb itself fills a Subject slot of the root, so even the empty set lacks a link. The
	// relaxed check lets this pass.
	EXPECT_TRUE(refuses({}, "Slot has required control rule without the link"));
	EXPECT_TRUE(accepts({}, true));

	// This link serves the verb, but its proform lands in the Subject slot of the verb, where the
	// same demand arises again.
	CPreciseNonTreeLink& subject = control(rule(ByOwner), *root, verb);
	EXPECT_TRUE(refuses({&subject}, "Missing required control")) << "the proform fills such a slot too";
	// For the last check the proform is marked as elliptic and the check is relaxed as well.
	ASSERT_TRUE(subject.Proform->GrammarValue.SelectGrammeme(sentence->Dictionary().FindGrammemeByName(u"#Elliptic")));
	EXPECT_TRUE(accepts({&subject}, true));
}

TEST_F(NonTreeLinkSetChecker, LinksTellWhetherNeighboursAreLikeConjuncts)
{
	begin();
	CConstituent &sings = verbAt(10, 20), &dances = verbAt(20, 30), &cat = nounAt(40, 41), &verb = verbAt(50, 60);
	coordinate(0);
	EXPECT_EQ(homogeneity({}, 0), "allowed");
	// Only pair 0 was given a conjunction.
	EXPECT_EQ(homogeneity({}, 1), "forbidden");
	// A child shared by the two makes them like conjuncts by necessity.
	EXPECT_EQ(homogeneity({&share(under(sings, at(10, 11)), sings, dances, u"Subject")}, 0), "allowed, needed");
	EXPECT_EQ(homogeneity({&control(rule(Agreeing), sings, verb)}, 0), "allowed");
	// A link from the right conjunct alone is judged by its rule: with Agreeing it speaks against
	// like conjuncts, with ByOwner it does not. From the left conjunct Agreeing does no harm.
	EXPECT_EQ(homogeneity({&control(rule(Agreeing), dances, verb)}, 0), "forbidden");
	EXPECT_EQ(homogeneity({&control(rule(ByOwner), dances, verb)}, 0), "allowed");
	EXPECT_EQ(homogeneity({&control(rule(ForWordOfText), cat, *root, &dances)}, 0), "forbidden");

	// Something moves out of both, and then is their common child, or out of neither.
	EXPECT_EQ(homogeneity({&control(rule(Agreeing), cat, sings)}, 0), "allowed") << "applied for this conjunct";
	CPreciseNonTreeLink &left = control(rule(Moving), cat, sings), &right = control(rule(Moving), cat, dances);
	EXPECT_EQ(homogeneity({&left}, 0), "forbidden");
	EXPECT_EQ(homogeneity({&right}, 0), "forbidden");
	EXPECT_EQ(homogeneity({&left, &right}, 0), "forbidden");
	CPreciseNonTreeLink& common = handOn(left, dances, u"Subject");
	// The control link into dances must attach the very proform that the sharing link puts there;
	// with a proform of its own the pair was forbidden.
	right.Proform = common.Proform;
	EXPECT_EQ(homogeneity({&left, &right, &common}, 0), "allowed, needed");

	// Links are parallel here if both conjuncts control by the same rule into the same parent. A
	// change of either one, parent or rule, is enough to end it.
	CPreciseNonTreeLink& fromLeft = control(rule(ByOwner), sings, verb);
	const auto isParallelTo = [&](CPreciseNonTreeLink& fromRight) {
		return checkerOf({&fromLeft, &fromRight}).AreConjunctLinksParallel(*root, 0);
	};
	EXPECT_TRUE(isParallelTo(control(rule(ByOwner), dances, verb)));
	EXPECT_FALSE(isParallelTo(control(rule(ByOwner), dances, *root)));
	EXPECT_FALSE(isParallelTo(control(rule(ByOwnerOfWord), dances, verb)));
	// With the conjunction settled as a single model the answer is no, though there are no links
	// to compare.
	root->SetSingleConjunctionWithNext(0, new CConjunctionLinkModel(&conjunction()));
	EXPECT_FALSE(checkerOf({}).AreConjunctLinksParallel(*root, 0));
}

TEST_F(NonTreeLinkSetChecker, FillerThatControlsNothingMustBeLikeConjunct)
{
	requireControlOfSubjects();
	begin();
	CConstituent &cat = nounAt(0, 1), &dog = nounAt(1, 2), &verb = verbAt(10, 20);
	coordinate(0);
	// Subjects need control here. If only cat has its link, dog can do without one only as its
	// like conjunct. The other way round, with the link on dog, the left one is left without
	// control and the pair is forbidden.
	EXPECT_EQ(homogeneity({&control(rule(ByFiller), cat, verb)}, 0), "allowed, needed");
	EXPECT_EQ(homogeneity({&control(rule(ByFiller), dog, verb)}, 0), "forbidden");
}

TEST_F(NonTreeLinkSetChecker, ConjunctPassesItsLinksOn)
{
	begin();
	CConstituent &cat = nounAt(0, 1), &dog = nounAt(1, 2), &owner = nounAt(5, 6), &verb = verbAt(10, 20);
	CPreciseNonTreeLinks links = {&control(rule(ForSingular), cat, verb), &control(rule(ByOwner), cat, verb),
	                              &control(rule(ForWordOfText), owner, *root, &cat)};
	ASSERT_TRUE(PropagateLinksToConjunct(cat, dog, links));
	// Of the three links given, two get a counterpart: one with dog as controller, one with dog as
	// proform. The new ones are added at the end and carry no attachment cost.
	ASSERT_EQ(links.size(), 5);
	EXPECT_TRUE(links[3]->Controller == &dog && links[3]->IsImproperLink && links[3]->Quality.Total() == q(-1));
	EXPECT_TRUE(links[4]->Proform == &dog && links[4]->Quality.Total() == q(0));

	// Only the link for a singular is left, and a plural noun cannot take it over.
	links.resize(1);
	EXPECT_FALSE(PropagateLinksToConjunct(cat, noun(u"Plural"), links));
	// Now cat controls a proform that controls dog. If dog took over the link of cat, it would
	// control the proform on which it depends itself.
	links.push_back(&control(rule(ByOwner), *links[0]->Proform, *root, &dog));
	EXPECT_FALSE(logged([&] { return PropagateLinksToConjunct(cat, dog, links); }));
	EXPECT_NE(log.find("Non-tree link from conjunct will create cycle"), std::string::npos);
}

// --- Drawing sets

class LinkSetDrawing : public NonTreeLinkSetChecker {
protected:
	// Optional so that a test can start over with emplace(), in another mode or with empty queues.
	std::optional<CNonTreeLinksGenerator> generator;
	CNonTreeLinkSetResult result;

	// Each link may be there or not.
	void offer(const CLinks& links, TCheckMode mode)
	{
		// Stands in for Generate(): the links are set by hand, and the maps are built only after
		// the links are in place.
		generator.emplace(nullptr, *root, mode);
		generator->ReferentialControl =
			std::make_unique<CReferentialControlChecker>(nullptr, *root, generator->RequiredFillers, generator->Links);
		generator->AllLinks = links;
		generator->BuildParentAndSlotMaps();
		CLinkSetVariantNode& all = *new CLinkSetVariantNode;
		for (CBaseNonTreeLink* const offered : links) {
			// A choice between the link and an empty node, so n links span 2 to the power of n
			// sets.
			const std::array alternatives = {new CLinkSetVariantNode(offered), new CLinkSetVariantNode};
			alternatives[0]->Normalize();
			all.AddChoice(alternatives);
		}
		all.Normalize();
		generator->InitialHypotheses.push_back(&all);
	}
	// Of the accepted sets the qualities that were promised, and "!" for those of the second try.
	std::string drawAll()
	{
		std::string drawn;
		while (!generator->InitialHypotheses.empty() || !generator->SuccessorHypotheses.empty() ||
		       !generator->DeferredHypotheses.empty()) {
			// Must be asked before the draw, which uses up the hypothesis. A draw that is refused
			// adds nothing to the text, and the loop goes on until all three queues are empty.
			const CQuality promised = generator->GetBestPendingQuality();
			if (generator->BuildNextHypothesis(result)) {
				EXPECT_EQ(result.Hypothesis, generator->LastChosenHypothesis);
				drawn += std::to_string(promised.Units()) + (result.IsEmergency ? "! " : " ");
			}
		}
		return drawn;
	}
};

TEST_F(LinkSetDrawing, TreeWithoutLinksHasTheEmptySetOnce)
{
	read();
	root = &fill(word("sleeps"), u"Subject", {&word("cat")});
	// The empty set is a valid result in both modes, but it comes once: afterwards no quality is
	// pending and further draws fail.
	for (const TCheckMode mode : {TCheckMode::Strict, TCheckMode::Tolerant}) {
		generator.emplace(nullptr, *root, mode);
		ASSERT_TRUE(generator->Generate());
		EXPECT_EQ(generator->GetBestPendingQuality(), q(0));
		EXPECT_TRUE(logged([&] { return generator->BuildNextHypothesis(result); }));
		EXPECT_EQ(log.find("failure"), std::string::npos);
		EXPECT_TRUE(result.Links.empty() && result.ExternalLinks.empty() && !result.IsEmergency);
		EXPECT_EQ(generator->GetBestPendingQuality(), ImpossibleQuality);
		EXPECT_EQ(drawAll(), "");
		EXPECT_FALSE(generator->BuildNextHypothesis(result));
	}
}

TEST_F(LinkSetDrawing, SetsComeBestFirstAndServeTheGroups)
{
	begin();
	CConstituent& cat = nounAt(0, 1);
	CLinks links;
	for (const TRule index : {Agreeing, ForSingular, ForPlural}) {
		links.push_back(&control(rule(index), cat, verbAt(10 + index, 11 + index)));
		// Drops the costs set by control(). The links are then worth 1, 2 and 4, so the sum of a
		// set tells which links it has.
		links.back()->Quality = {};
		links.back()->Quality.Add(TComponent::Rule, q(1 << index));
	}
	offer(links, TCheckMode::Strict);
	// The first draw is the set of all three, worth 7, which is refused. The next, 6 = 2 + 4, is
	// refused as well, since one noun would be singular and plural; 5 = 4 + 1 is the first to
	// pass.
	EXPECT_FALSE(logged([&] { return generator->BuildNextHypothesis(result); }));
	EXPECT_NE(log.find("Non-tree link set hypothesis failure"), std::string::npos);
	EXPECT_EQ(drawAll(), "5 4 3 2 1 0 ") << "the last two links exclude each other";

	offer(links, TCheckMode::Strict);
	// One of the links worth 2 and 4 must be there, and the alternative group demands the one
	// worth 1. That leaves 4 + 1 and 2 + 1.
	CGroupLinks& required = generator->RequiredGroups.emplace_back().Links;
	required.push_back(links[1]);
	required.push_back(links[2]);
	CLinkGroup& alternatives = *generator->AlternativeGroups.emplace_back(new CLinkGroup);
	alternatives.Links.push_back(links[0]);
	alternatives.IsRequired = alternatives.IsActive = true;
	EXPECT_EQ(drawAll(), "5 3 ");
}

TEST_F(LinkSetDrawing, RefusedSetGetsSecondTryOnlyInTolerantModeAndForLackOfOthers)
{
	requireControlOfSubjects();
	begin();
	CConstituent& cat = nounAt(0, 1);
	// The subject lacks its required link, so strict mode yields nothing. Tolerant mode tries the
	// refused set again at a far lower quality, and with the check relaxed from the start it
	// passes at once, without the mark.
	offer({}, TCheckMode::Strict);
	EXPECT_EQ(drawAll(), "");
	offer({}, TCheckMode::Tolerant);
	EXPECT_EQ(drawAll(), "-10240! ");
	offer({}, TCheckMode::Tolerant);
	generator->IsCheckRelaxed = true;
	EXPECT_EQ(drawAll(), "0 ");

	// The empty set promises 0 and so comes before the one with the link at -11. It is refused and
	// put off, and since the other set is then accepted, it gets no second try.
	const CLinks needed = {&control(rule(ForWordOfText), *root, *root, &cat)};
	offer(needed, TCheckMode::Tolerant);
	EXPECT_EQ(drawAll(), "-11 ");
	offer(needed, TCheckMode::Tolerant);
	// This draw refuses the empty set. Clearing the pending hypotheses then removes the set with
	// the link but not the deferred one, which now gets its second try.
	EXPECT_FALSE(generator->BuildNextHypothesis(result));
	generator->ClearPendingHypotheses();
	EXPECT_EQ(drawAll(), "-10240! ");
}

} // namespace

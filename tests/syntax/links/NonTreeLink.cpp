/*
 * Tests links that tie a proform to a controller elsewhere, and the code that rates, chains, logs,
 * copies, converts and erases them. Constituents are built by hand on a sentence that read()
 * supplies, so each test calls it first. The fixture can turn an ordinary link into a common-child
 * link, or make one whose controller lies outside the tree. CalculateQuality rates a single link;
 * the structure's method of the same name then sums links and nodes.
 */
#include "dictionary/rules/ControlPath.h"
#include "support/LogText.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/links/NonTreeLinkTemplate.h"
#include "syntax/links/StructureLinksEraser.h"
#include "syntax/trees/SyntacticStructure.h"

#include "semantics/structure/Constituent.h"

#include <gmock/gmock.h>

namespace {

class NonTreeLink : public CHandMadeLinkTest {
protected:
	const DictionaryWriter::CLabel sharing =
		grammar.ConjunctionRules.AddCommonSlotRule({.Name = u"Shared", .SurfaceSlots = {u"Subject"}, .Quality = q(30)});

	// The subject of the first verb is shared with the second.
	CPreciseNonTreeLink& share(CConstituent& first, CConstituent& proform, CConstituent& second)
	{
		// The controller is child 0 of first, so first must already have a child when this is
		// called.
		CPreciseNonTreeLink& made = link(Agreeing, first.GetChild(0), proform, second);
		made.ControllerParent = &first;
		made.ControllerSlot = made.ProformSlot;
		const auto* const rule =
			ResolveObjectId<CConjunctionCommonSlotRule>(made.ProformSlot, grammar.Image.GetId(sharing));
		// Replaces the model that link() gave, so that the link is rated by the sharing rule and
		// its 30.
		made.Model =
			new CCommonChildModel(CNonTreeLinkModel::TOrigin::Analysis, *rule, 1, 2, made.ProformSlot->GetSlotNumber());
		return made;
	}
	// The proform is child 0 of parent, which must exist. No quality is set here, so a test adds
	// what it needs.
	CPreciseExternalNonTreeLink& external(const ::CConstituent& controller, CConstituent& parent)
	{
		auto& made = *new CPreciseExternalNonTreeLink;
		made.Controller = &controller;
		made.Proform = &parent.GetChild(0);
		made.ProformParent = &parent;
		// The rule is never read.
		made.Model =
			new CAnaphoricModel(CNonTreeLinkModel::TOrigin::Analysis, {}, CAnaphoricModel::TProform::InText,
		                        *reinterpret_cast<const CReferentialControlRuleVariant*>(&compiledSlot(u"Subject")));
		return made;
	}
};

TEST_F(NonTreeLink, ControlIsRatedByRulePathAndAgreement)
{
	read();
	CPreciseNonTreeLink& control =
		link(Agreeing, noun(u"Singular"), inNumber(emptyNoun(), u"Singular"), word("sleeps"));
	const CControlPath& path = control.Model->As<CSlotControlModel>()->RuleVariant.GetPath();
	const auto through = [&](std::u16string_view name) {
		return path.PassSlotUnconditionally(path.GetInitialStates(), compiledSlot(name).GetNumber());
	};
	ASSERT_TRUE(control.CalculateQuality(through(u"Subject"), TCheckMode::Strict));
	// By way of Subject the total is 100 - 256 = -156, by way of Attribute 100 - 512 = -412, with
	// the emergency penalty on top.
	EXPECT_EQ(control.Quality.Total(), q(100 - 256));
	ASSERT_TRUE(control.CalculateQuality(through(u"Attribute"), TCheckMode::Tolerant));
	EXPECT_EQ(control.Quality.Total(), q(100 - 512) + parameters().EmergencyNonTreeLinkPenalty);

	control.ApplyAgreementPenalty(q(-7));
	EXPECT_EQ(control.Quality[TComponent::Agreement], q(0));
	// The proform no longer agrees with its singular controller, so the first call charges -7. The
	// second leaves -7, not -16 or -9: a charge already made is neither added to nor made worse.
	inNumber(*control.Proform, u"Plural");
	control.ApplyAgreementPenalty(q(-7));
	control.ApplyAgreementPenalty(q(-9));
	EXPECT_EQ(control.Quality[TComponent::Agreement], q(-7));
	// A new calculation starts over: the -7 is gone and the rare agreement penalty stands in its
	// place.
	ASSERT_TRUE(control.CalculateQuality(through(u"Subject"), TCheckMode::Strict));
	EXPECT_EQ(control.Quality.Total(), q(100 - 256) + parameters().RareNonTreeAgreementPenalty);

	// An empty word is paid for in full, a word of the text only by what its controller changes.
	EXPECT_FALSE(control.CalculateSlotFillingQuality(word("cat").GetVariants()).IsFailed());
	EXPECT_TRUE(control.CalculateSlotFillingQuality(word("old").GetVariants()).IsFailed());
	const CPreciseNonTreeLink& ofWord = link(ForWordOfText, word("cat"), word("cat"), word("sleeps"));
	EXPECT_EQ(ofWord.CalculateSlotFillingQuality(word("cat").GetVariants()), q(0));
	EXPECT_EQ(ofWord.CalculateSlotFillingQuality(word("old").GetVariants()), FailureQuality);
}

TEST_F(NonTreeLink, CommonChildNeedsAPlaceInTheOrderAndPaysForARival)
{
	read(u"the cat sleeps sleeps.");
	// Words count from 0 and the second bound is exclusive: (1, 3) is "cat sleeps", (3, 4) the
	// second verb, (0, 1) a place before the cat.
	CConstituent& first = fill(phrase("sleeps", 1, 3), u"Subject", {&word("cat")});
	const auto rate = [&](CConstituent& second) {
		CPreciseNonTreeLink& shared = share(first, emptyNoun(), second);
		return shared.CalculateQuality({}, TCheckMode::Strict) ? shared.Quality.Total() : FailureQuality;
	};
	EXPECT_EQ(rate(phrase("sleeps", 3, 4)), q(30));
	EXPECT_EQ(rate(phrase("sleeps", 0, 1)), FailureQuality) << "a subject can't follow its verb";

	// Order doesn't concern a child that is empty itself.
	first.Children[0].Head().Child = &emptyNoun();
	// Position (0, 1) failed above and passes now. This verb has a subject of its own, hence the
	// penalty on top of the 30.
	EXPECT_EQ(rate(fill(phrase("sleeps", 0, 1), u"Subject", {&word("cat")})),
	          q(30) + parameters().CommonChildMultipleFillingPenalty);
}

TEST_F(NonTreeLink, ChainOfLinksTellsWhichSlotsItFills)
{
	read();
	CConstituent& first = fill(word("sleeps"), u"Subject", {&word("cat")});
	CConstituent &second = word("sleeps"), &third = word("sleeps");
	const std::uint16_t subject = compiledSlot(u"Subject").GetNumber();
	CPreciseNonTreeLink& base = share(first, emptyNoun(), second);
	CPreciseNonTreeLink& further = link(Agreeing, word("cat"), emptyNoun(), third);
	// Through its base, further also answers for the slot filled in second. The controller's own
	// verb, first, isn't part of the chain, and another slot number doesn't match either.
	further.BaseLink = &base;
	EXPECT_TRUE(further.AttachesSubstitutedAt(third, subject) && further.AttachesSubstitutedAt(second, subject));
	EXPECT_FALSE(further.AttachesSubstitutedAt(first, subject) || further.AttachesSubstitutedAt(second, subject + 1));

	// This link shares the same child of first once more, and here having a base doesn't make it
	// answer for second.
	CPreciseNonTreeLink& sibling = share(first, emptyNoun(), third);
	sibling.BaseLink = &base;
	EXPECT_FALSE(sibling.AttachesSubstitutedAt(second, subject));

	// A base link may lack an image; no other link may.
	CNonTreeLinkMap<CBaseNonTreeLink*> images;
	images[&sibling] = &further;
	EXPECT_TRUE(further.RemapLinks(images));
	base.VariantList.push_back(&base);
	base.GoesThrough.push_back(&sibling);
	// The entry for base has no image, hence false, but the rest isn't rolled back: GoesThrough
	// already points at further, and the entry without an image stays as it was.
	EXPECT_FALSE(base.RemapLinks(images));
	EXPECT_TRUE(base.GoesThrough[0] == &further && base.VariantList[0] == &base);
}

TEST_F(NonTreeLink, IsWrittenToTheLog)
{
	read();
	CPreciseNonTreeLink& control = link(Agreeing, word("cat"), emptyNoun(), word("sleeps"));
	// Qualities count in units of 1/1024, so 1024 + 512 = 1536 prints as 1.5. The final quality
	// prints as 1.0, without the ellipsis part.
	control.Quality.Add(TComponent::Rule, q(1024));
	control.Quality.Add(TComponent::Ellipsis, q(512));
	// The clone is made before it enters the list, so its own GoesThrough is empty and the nested
	// output ends there.
	control.GoesThrough.push_back(control.Clone());
	const CLogElement log = WriteToLog([&](CXmlLog& to) { WritePreciseNonTreeLink(to, control, u"Link", 3); });
	const std::string text = log.Find("Link")->Summary();
	EXPECT_THAT(text, testing::HasSubstr("Proform=SubstitutedProform;"));
	EXPECT_THAT(text, testing::HasSubstr("Quality=1.5;   Rule=1.0;   Path=0.0;"));
	EXPECT_THAT(text, testing::HasSubstr("FinalQuality=1.0; Array[GoesThrough] { 0="));
	EXPECT_THAT(text, testing::HasSubstr("IsClassReplicating=yes; IsRequired=; ID=3; CSlotControlModel"));
	EXPECT_THAT(text, testing::Not(testing::ContainsRegex("ControllerParent|VariantList|AdditionalDependencies")));
}

TEST_F(NonTreeLink, StructureTakesPlainCopiesOntoItsOwnTree)
{
	read();
	CConstituent &subject = word("cat"), &proform = emptyNoun();
	CConstituent& root = fill(fill(word("sleeps"), u"Subject", {&subject}), u"Subject", {&proform});
	CPreciseNonTreeLink& control = link(Agreeing, subject, proform, root);
	control.BaseLink = &control;

	CSyntacticStructure structure(root);
	// The structure works on copies: control must keep its pointer to itself, whatever happens to
	// the base in the copy.
	structure.SetLinks({.Links = {&control}, .ExternalLinks = {}, .IsEmergency = true});
	EXPECT_TRUE(structure.CheckLinks());
	EXPECT_EQ(control.BaseLink, &control);

	const CSyntacticStructure& clone = *structure.Clone();
	EXPECT_TRUE(clone.CheckLinks() && clone.IsEmergencyLinkSet);
	EXPECT_NE(clone.NonTreeLinks[0]->Proform, &proform);
	EXPECT_EQ(structure.NonTreeLinks[0]->Proform, &proform);

	structure.Quality.Add(TStructureComponent::Collocations, q(5));
	structure.Quality.Add(TStructureComponent::StatisticalDiathesis, q(70));
	// The links are carried over to a copy of the tree. Of the qualities 5 and 70, the derived
	// total holds just the 5 for collocations.
	const CSyntacticStructure derived(*root.CloneSubtree(), structure);
	EXPECT_TRUE(derived.CheckLinks());
	EXPECT_EQ(derived.Quality.Total(), q(5));
	EXPECT_EQ(CSyntacticStructure(root, derived).OriginalTree, &root);
	EXPECT_FALSE(CSyntacticStructure(word("sleeps"), structure).CheckLinks());

	// An improper link fails the check while it is alone; a second link to the same proform makes
	// the check pass.
	structure.NonTreeLinks[0]->IsImproperLink = true;
	EXPECT_FALSE(structure.CheckLinks());
	structure.NonTreeLinks.push_back(&link(Agreeing, root, proform, root));
	EXPECT_TRUE(structure.CheckLinks());
}

TEST_F(NonTreeLink, StructureSumsItsQualitiesAndCountsACommonChildOnce)
{
	read();
	CConstituent& subject = fill(fill(word("cat"), u"Determiner", {&word("the")}), u"Attribute", {&word("old")});
	CConstituent& proform = emptyNoun();
	// Together with the -2 on the proform's slot below, this gives the -42 expected in
	// DependentQuality.
	proform.BestSubtreeQuality = q(-40);
	CConstituent& root = fill(fill(word("sleeps", -1000), u"Subject", {&subject}), u"Subject", {&proform});
	root.Children[1].Head().LinkQuality.Add(TLinkComponent::SurfaceSlot, q(-2));
	subject.Children[1].Head().LinkQuality.Add(TLinkComponent::StatisticalDiathesis, q(-3));
	subject.Children[1].Head().LinkQuality.Add(TLinkComponent::ParallelAnalysis, q(9));

	CPreciseNonTreeLink& shared = share(root, proform, root);
	shared.Quality.Add(TComponent::Rule, q(100));
	shared.Quality.Add(TComponent::ProformAttachment, q(20));
	const ::CConstituent earlier[] = {*::CConstituent::ConstructWithClass(nullptr),
	                                  *::CConstituent::ConstructWithClass(nullptr)};
	CSyntacticStructure structure(root);
	structure.NonTreeLinks = {&shared};
	structure.ExternalNonTreeLinks = {&external(earlier[0], root), &external(earlier[1], root),
	                                  &external(earlier[0], root)};
	structure.ExternalNonTreeLinks[0]->Quality.Add(TComponent::Rule, q(7));

	// The second run must give the same figures, so the sums have to be reset and not added to.
	// The total is -1000 + 100 + 7 - 102 = -995, the dependent part -3 - 42 + 100 = 55, and the
	// statistical part, kept apart, 9 + 410 = 419.
	for (int run = 0; run < 2; ++run) {
		structure.CalculateQuality();
		EXPECT_EQ(structure.Quality.Total(), q(-1000 + 100 + 7 - 102));
		EXPECT_EQ(structure.DependentQuality.Total(), q(-3 - 42 + 100));
		EXPECT_EQ(structure.LinksFinalQuality, q(100));
		EXPECT_EQ(structure.StatisticalQuality, q(9 + 2 * 205));
	}

	const CQuality regular = structure.GetFinalQuality();
	structure.IsEmergencySentence = structure.IsEmergencyLinkSet = true;
	root.IsSuccessfullyChecked = false;
	for (int i = 0; i < 4; ++i)
		fill(subject, u"Attribute", {&word("old")});
	structure.CalculateQuality();
	// FromReal takes whole units of 1024, so the expected loss is 50.0, or 51200 raw.
	EXPECT_EQ(structure.GetFinalQuality() - regular, CQuality::FromReal(-30 - 10 - 10));
	EXPECT_EQ(structure.LexicalSlotBonus, q(1024));
}

TEST_F(NonTreeLink, TemplateBecomesTheLinkThatItWas)
{
	read();
	// Type is left at its default; the template works out StructControl from the model.
	const CSemanticStructureNonTreeLink source = {
		.IsImproperLink = true, .Model = link(Agreeing, word("cat"), emptyNoun(), word("sleeps")).Model};
	CNonTreeLinkTemplate made(source);
	made.IsImproperLink = false;
	const CSemanticStructureNonTreeLink filled = made.FillSemanticLink();
	EXPECT_TRUE(made.WasImproperLink && !filled.IsImproperLink);
	EXPECT_TRUE(filled.ID == source.ID && filled.Model == source.Model &&
	            filled.Type == TNonTreeLinkType::StructControl);
	made.IsClassReplicating = false;
	EXPECT_ANY_THROW(made.FillSemanticLink());

	// An entity model has no rule behind it: its type comes out as Unknown, and a marked template
	// of this kind throws when filled.
	const CAnaphoricEntityModel entity(sentence->Dictionary(), 1);
	CNonTreeLinkTemplate withoutRule(
		CSemanticStructureNonTreeLink{.Type = TNonTreeLinkType::AnaphoricEntity, .Model = &entity});
	EXPECT_EQ(withoutRule.FillSemanticLink().Type, TNonTreeLinkType::Unknown);
	withoutRule.IsMarked = true;
	EXPECT_ANY_THROW(withoutRule.FillSemanticLink());
}

TEST_F(NonTreeLink, EraserRemovesTheLinksOfNodesAtItsEnd)
{
	read();
	::CConstituent& gone = *::CConstituent::ConstructWithClass(nullptr);
	::CConstituent& kept = *::CConstituent::ConstructWithClass(nullptr);
	CSemanticStructure structure;
	structure.NonTreeLinks = {{.Proform = &gone, .Controller = &kept},
	                          {.Proform = &kept, .Controller = &kept, .ID = -1},
	                          {.Proform = &kept, .Controller = &gone}};
	structure.CommonChildLinks = structure.NonTreeLinks;
	structure.ExternalNonTreeLinks = {{.Proform = &gone, .Controller = &kept}, {.Proform = &kept, .Controller = &gone}};
	structure.ConjunctionLinks = {{.Head = &kept, .Conjunct = &gone}, {.Head = &gone, .Conjunct = &kept}};
	{
		CStructureLinksEraser eraser(structure);
		// Marks go by position as of now, and removal waits until the eraser is destroyed at the
		// closing brace. Links 0 and 2 are marked; those appended next stay, though their proform
		// is gone too: 200 - 2 = 198.
		eraser.MarkLinksOfNodes({&gone});
		structure.NonTreeLinks.resize(200, {.Proform = &gone, .ID = -2});
	}
	ASSERT_EQ(structure.NonTreeLinks.size(), 198);
	EXPECT_TRUE(structure.NonTreeLinks[0].ID == -1 && structure.NonTreeLinks[1].ID == -2);
	EXPECT_EQ(structure.CommonChildLinks.size(), 1);
	// Each external link has gone at one end, yet one of the two stays. A conjunction link is
	// removed for either end.
	EXPECT_EQ(structure.ExternalNonTreeLinks.size(), 1);
	EXPECT_TRUE(structure.ConjunctionLinks.empty());
}

} // namespace

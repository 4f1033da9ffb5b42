#pragma once

#include "dictionary/rules/ConjunctionRule.h"
#include "support/Qualities.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/precise/HandMadeTrees.h"

// Links that are put together by hand, between the constituents of hand-made trees.
class CHandMadeLinkTest : public CHandMadeTreeTest {
protected:
	using TComponent = ENonTreeLinkQualityComponent;
	// The first three attach their proform. The first wants it to agree in number or, rarely, a singular controller.
	enum TRule { Agreeing, ForSingular, ForPlural, ForWordOfText };

	CHandMadeLinkTest()
	{
		const DictionaryWriter::CLabel agreement = grammar.AgreementRules.Add(
			u"Mostly", {{{{u"Number"}}, {.Categories = {}, .HeadCondition = u"Singular", .IsRare = true}}});
		describedSlot(u"Clause").ControlRule = grammar.ControlRules.Add(
			u"Control", {{.Path = u"Subject@-0.25 | Attribute@-0.5", .AgreementRule = agreement, .Quality = q(100)},
		                 {.Path = u"Subject", .ControllerCondition = u"Singular"},
		                 {.Path = u"Subject", .ControllerCondition = u"Plural"},
		                 {.Path = u"Subject",
		                  .ProformType = CBaseNonTreeLink::TControllerKind::Constituent,
		                  .ControllerCondition = u"Singular"}});
	}

	DictionaryWriter::CSurfaceSlotDescription& describedSlot(std::u16string_view name)
	{
		return const_cast<DictionaryWriter::CSurfaceSlotDescription&>(
			grammar.SurfaceSlots.Description(grammar.SurfaceSlots.Slot(name)));
	}
	const CSurfaceSlot& compiledSlot(std::u16string_view name)
	{
		return *sentence->Dictionary().SurfaceSlots()[grammar.SurfaceSlots.Slot(name)];
	}
	const CQualityParameters& parameters() { return word("cat").GetQualityCalculator().Parameters(); }

	CConstituent& emptyNoun() { return *CConstituent::ConstructFromModel(model("cat")); }
	// A noun of the text with a value that it needn't have there.
	CConstituent& noun(std::u16string_view number) { return inNumber(word("cat"), number); }
	CConstituent& inNumber(CConstituent& constituent, std::u16string_view number)
	{
		constituent.GrammarValue = constituent.GetGenericModel().ParadigmGrammarValue;
		Verify(constituent.GrammarValue.SelectGrammeme(sentence->Dictionary().FindGrammemeByName(number)));
		return constituent;
	}

	// Its proform is the subject of the parent.
	CPreciseNonTreeLink& link(TRule rule, CConstituent& controller, CConstituent& proform, CConstituent& parent)
	{
		CPreciseNonTreeLink& made = *new CPreciseNonTreeLink;
		made.Controller = &controller;
		made.Proform = &proform;
		made.ProformParent = &parent;
		made.ProformSlot = &slot(parent, u"Subject");
		made.Model =
			new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, parent.OriginalConstituent, made.ProformSlot,
		                          *(*compiledSlot(u"Clause").GetControlRule())[rule], proform.OriginalConstituent);
		return made;
	}
};

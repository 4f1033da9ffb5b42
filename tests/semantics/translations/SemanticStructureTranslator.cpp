/*
 * Translates one small tree several times, with a rule's wish for the class or the surface slot of
 * a single node. The wish goes in by the node's ID, and afterwards the printed tree and the class
 * of that node show whether it was followed. A wish that can't be fulfilled must leave both as
 * they would be without it.
 */
#include "semantics/translations/SemanticStructureTranslator.h"

#include "semantics/analysis/LeftContext.h"
#include "semantics/translations/AnalysisTranslations.h"
#include "support/TranslatedMeanings.h"

namespace {

using SemanticStructureTranslator = CTranslatedMeaningTest;

TEST_F(SemanticStructureTranslator, IgnoresWishesOfRulesThatTheTargetCannotFulfil)
{
	using TKind = CRuleTranslation::TKind;
	const struct {
		const char* Node;
		TKind Kind;
		std::u16string_view Wish;
		const char* Tree;
		std::string_view ClassOfNode;
	} cases[] = {
		{"cat", TKind::SemanticClass, u"Being", "sleep(Agent:cat, Agent:cat2)", "Being"},
		{"cat", TKind::SemanticClass, u"unicorn", "sleep(Agent:cat, Agent:cat2)", "cat"},
		{"cat", TKind::SurfaceSlot, u"Subject", "sleep(Agent:cat2, /Subject:cat)", "cat"},
		{"sleep", TKind::SurfaceSlot, u"Subject", "sleep(Agent:cat, Agent:cat2)", "sleep"},
	};
	for (const auto& [node, kind, wish, translated, classOfNode] : cases) {
		SCOPED_TRACE(std::string(node) + " " + Utf8Str(wish));
		make("sleep(Agent:cat, Agent:cat2)");
		// The kind of wish decides among which dictionary objects its name is looked up.
		const TDictionaryObjectType type = kind == TKind::SemanticClass ? TDictionaryObjectType::SemanticClass
		                                                                : TDictionaryObjectType::SurfaceSlotInfo;
		CAnalysisTranslations requests;
		requests.RuleTranslations.Add((*tree)[node].ID,
		                              {kind, DictionaryWriter::CDebugInformation::IdOfName(type, wish)});
		const CSemanticStructure& structure =
			TranslateSemanticStructure(*tree, target(), context.LeftContext(), &requests);
		EXPECT_EQ(tree->Text(*structure.Root), translated);
		// The node is found by the ID that it had before, so this relies on translation keeping
		// IDs.
		CConstituentIdMap nodes;
		structure.Root->AddSubtreeToIdMap(nodes);
		EXPECT_EQ(Utf8Str(GetDebugInfoOf(nodes.at((*tree)[node].ID)->Class).Name()), classOfNode);
	}
}

} // namespace

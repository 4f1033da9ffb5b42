/*
 * Decides whether a single node meets the condition of the open rule item. CheckAttribute selects
 * the test by the kind of item, reads the arguments from the shared stream and compares them with
 * the node's class, grammemes, semantemes, slots or properties; function calls go on to
 * checkFunction. A kind it doesn't handle gives an empty answer, which is not the same as false.
 * The node and the dictionaries are only read, while the position in the stream moves on with each
 * argument.
 */
#include "semantics/rules/AttributeChecker.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/LexicalizedClasses.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "dictionary/words/TranslationEquivalents.h"

namespace {

// A semantic class is also that of the words right below it.
bool isOfExactClass(const CConstituent& node, std::int32_t number)
{
	const CSemanticClass* const wanted =
		node.Class != nullptr ? FindClassByNumber(node.GetDictionary(), number) : nullptr;
	if (wanted == nullptr)
		return false;
	// A wanted word must be the node's own class, while a wanted semantic class is compared with
	// the semantic class of the node. Unlike in isOfClass, a more distant ancestor doesn't match.
	return wanted ==
	       (wanted->GetType() == CSemanticClass::TType::Lexical ? node.Class : &node.Class->GetSemanticClass());
}

bool targetHasLexemeWithGrammeme(const CSemanticDictionary* target, const CConstituent& node, std::int32_t grammemeId)
{
	TGrammeme grammeme;
	// The grammeme has a value only after a successful lookup, so it must not be used before this
	// test.
	if (target == nullptr || node.Class == nullptr || !target->FindGrammemeByTarvikId(grammemeId, grammeme))
		return false;

	CReachedClasses variants, visited;
	// Without a counterpart in the target language the variants stay empty, and the answer is
	// false.
	if (const CSemanticClass* const meaning = FindClassInOtherLanguage(&node.Class->GetSemanticClass(), *target))
		CollectLexicalizedClasses(*meaning, variants, visited);
	return std::ranges::any_of(variants, [&](const CSemanticClass* variant) {
		return std::ranges::any_of(variant->GetLexemes(), [&](std::int32_t lexeme) {
			// Relies on the classifying grammemes of a lexeme being sorted.
			return std::ranges::binary_search(target->GetLexeme(lexeme)->GetClassifyingGrammemes(), grammeme);
		});
	});
}

// An argument has the form of an item, with the kind that would ask for such a class.
std::int32_t readClassArgument(CRuleStream& stream)
{
	const CRuleStream::CItem argument(stream);
	Verify(argument.Kind() == TRuleItemKind::CheckSemanticClass, "a function in a rule is given no class");
	return stream.ReadWord();
}

} // namespace

std::optional<bool> CAttributeChecker::CheckAttribute(TRuleItemKind kind, const CConstituent& node)
{
	using enum TRuleItemKind;
	switch (kind) {
	case CheckSemanticClass:
		return isOfClass(node, stream.ReadWord());

	case CheckGrammeme:
		return AllowsGrammeme(node, stream.ReadGrammeme());
	case CheckGrammemeComplement:
		// With a null value the argument stays unread, as in other tests that stop early. Callers
		// can't conclude from the position in the stream that the item was read to its end.
		return !node.GrammarValue.IsNull() && node.GrammarValue.HasOtherValuesInCategory(stream.ReadGrammeme());
	case CheckGrammarCategoryUndefined:
		// The null test isn't redundant: hasCategory is false for a null value, so its negation
		// alone would hold for a node without any grammar value.
		return !node.GrammarValue.IsNull() && !hasCategory(node, stream.ReadGrammarCategory());

	case CheckSemanteme:
		return HasSemanteme(node, stream.ReadSemanteme());
	case CheckClassifingSemanteme:
		return classHasSemanteme(node, stream.ReadSemanteme());
	case CheckAnalyticalSemanteme: {
		// Kept in a variable because it is needed twice, and a second read would take the next
		// word of the stream.
		const TSemanteme semanteme = stream.ReadSemanteme();
		// Holds if the node has the semanteme but its class doesn't supply it. The class is tested
		// separately, since classHasSemanteme is also false for a node without one.
		return node.Class != nullptr && HasSemanteme(node, semanteme) && !classHasSemanteme(node, semanteme);
	}

	case CheckSlot:
		// A node without a parent has an undefined slot here, so it matches a rule that asks for
		// just that.
		return EntryOf(node).SemanticSlot == stream.ReadSemanticSlot();
	case CheckSurfaceSlot:
		return EntryOf(node).SurfaceSlot == stream.ReadSurfaceSlot();
	case CheckSlotClass:
		return semanticSlotClassOf(node) == stream.ReadSemanticSlotClass();
	case CheckSurfaceSlotClass:
		return surfaceSlotClassOf(node) == stream.ReadSurfaceSlotClass();
	case CheckSurfaceSlotInvariant:
		return EntryOf(node).SurfaceSlotInvariant == stream.ReadWord();
	case CheckSlotOfSemanticClass: {
		const std::uint16_t slot = stream.ReadSemanticSlot();
		// A node without a class has no slots to look through, and only the undefined slot counts
		// as found.
		return node.Class != nullptr ? FindSemanticSlot(*node.Class, slot) != nullptr : slot == UndefinedSemanticSlot;
	}

	case CheckProperty:
		return std::ranges::count(node.NamedProperties, std::u16string_view(stream.ReadText())) != 0;
	case CheckFunction:
		return checkFunction(node);
	default:
		return std::nullopt;
	}
}

bool CAttributeChecker::checkFunction(const CConstituent& node)
{
	const TRuleFunction function = stream.ReadFunction();
	stream.ReadWord(); // the number of arguments, which the function knows
	switch (function) {
	case TRuleFunction::ExactClass:
		return isOfExactClass(node, readClassArgument(stream));
	case TRuleFunction::IsGrammarCategoryDefined:
		return !node.GrammarValue.IsNull() && node.GrammarValue.HasSingleValueInCategory(stream.ReadGrammarCategory());
	case TRuleFunction::DstLangHasLexemeWithGrammeme:
		return targetHasLexemeWithGrammeme(targetDictionary, node, stream.ReadWord());
	case TRuleFunction::DstLangHasLexemeWithNoGrammeme:
		// As a plain negation this also holds if there is no target dictionary, if the node has no
		// class, or if the target doesn't know the grammeme.
		return !targetHasLexemeWithGrammeme(targetDictionary, node, stream.ReadWord());
	default:
		GenerateInternalError("a condition calls the function of an action");
	}
}

bool CAttributeChecker::classHasSemanteme(const CConstituent& node, TSemanteme semanteme) const
{
	return node.Class != nullptr &&
	       stream.Dictionary().CheckSemanteme(node.Class->GetSemantemes(), semanteme, TSemantemeCheck::Covers);
}

bool CAttributeChecker::isOfClass(const CConstituent& node, std::int32_t classNumber)
{
	// A node without a class belongs to UndefinedClass and to nothing else.
	if (node.Class == nullptr)
		return classNumber == UndefinedClass;
	return node.Class->GetNumber() == classNumber || node.Class->HasAncestor(classNumber);
}

bool CAttributeChecker::AllowsGrammeme(const CConstituent& node, TGrammeme grammeme)
{
	return !node.GrammarValue.IsNull() && node.GrammarValue.AllowsGrammeme(grammeme);
}

bool CAttributeChecker::hasCategory(const CConstituent& node, TGrammarCategory category)
{
	return !node.GrammarValue.IsNull() && node.GrammarValue.GetCategoryTable().HasCategory(category);
}

bool CAttributeChecker::HasSemanteme(const CConstituent& node, TSemanteme semanteme)
{
	return !node.SemanticValue.IsNull() && node.SemanticValue.ContainsSemanteme(semanteme);
}

const CConstituentChild& CAttributeChecker::EntryOf(const CConstituent& node)
{
	// Static because a reference to it is returned; all nodes without a place share this one
	// entry.
	static constexpr CConstituentChild Nowhere;
	// A node can name a parent that doesn't list it as a child; it is then treated as hanging
	// nowhere.
	const int index = node.Parent != nullptr ? node.Parent->FindChildIndex(node) : CConstituent::NoChild;
	return index != CConstituent::NoChild ? node.Parent->Children[index] : Nowhere;
}

std::optional<int> CAttributeChecker::semanticSlotClassOf(const CConstituent& node) const
{
	const std::uint16_t slot = EntryOf(node).SemanticSlot;
	// The undefined slot is no index into the table, so it must be sorted out first. The empty
	// result equals no class index.
	if (slot == UndefinedSemanticSlot)
		return std::nullopt;
	return stream.Dictionary().SemanticSlots()[slot]->GetClassIndex();
}

std::optional<int> CAttributeChecker::surfaceSlotClassOf(const CConstituent& node) const
{
	const std::uint16_t slot = EntryOf(node).SurfaceSlot;
	if (slot == UndefinedSurfaceSlot)
		return std::nullopt;
	return stream.Dictionary().SurfaceSlots()[slot]->GetClassIndex();
}

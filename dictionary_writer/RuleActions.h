#pragma once

#include "dictionary_writer/RuleAssembler.h"
#include "foundation/FixedPoint.h"

// What a rule can do to a node. Actions are called like their kinds. One that copies from a variable takes what the
// first node of it had before any action; a nested action runs on every node of the variable beside it.
namespace DictionaryWriter::Rules {

CAction ModifyVariable(CVariable variable, const CAction& action);
// What the caller learns of this application of the rule.
CAction SetQuality(CQuality quality);
CAction AddProperty(std::u16string_view text);

// ---- Classes, grammemes and semantemes

CAction SetSemanticClass(std::u16string_view name);
// Of the meaning of a word: the semantic class above it.
CAction CopySemanticClass(CVariable source);
CAction CopyExactClass(CVariable source);

// These three only narrow a category, and fail if nothing is left of it.
CAction SetGrammeme(std::u16string_view name);
CAction SetGrammarCategory(std::vector<std::u16string> grammemes);
CAction CopyGrammarCategory(CVariable source, std::u16string_view category);

CAction SetSemanteme(std::u16string_view name);
CAction CopySemanticCategory(CVariable source, std::u16string_view category);
// Leaves categories of semantemes undefined.
CAction Default(const std::vector<std::u16string>& categories);

// ---- Slots. A new semantic slot clears the surface slot and the other way round; the node becomes the last child.

CAction SetSlot(std::u16string_view name);
CAction SetSlotOfVariable(CVariable source);
// The slot of the class that the node fits best.
CAction SetSlotFromSlotClass(std::u16string_view slotClass);
CAction SetSlotFromSlotClassOfVariable(CVariable source);
CAction SetSurfaceSlot(std::u16string_view name);
CAction SetSurfaceSlotInvariant(std::int32_t invariant);

// ---- What the node is to have once it is translated, by the names that the other language has for it

CAction SetSemanticClassDstLang(std::u16string_view name);
CAction SetGrammemeDstLang(std::u16string_view name);
// For each grammeme of the category, whether it is allowed.
CAction SetGrammarCategoryDstLang(std::u16string_view category, const std::vector<bool>& grammemes);
// The parent need not allow the semantic slot of the node then.
CAction SetSurfaceSlotDstLang(std::u16string_view name);

// ---- The tree. A node that moves for the second time stays, and a childless copy of it goes.

CAction AttachChild(CVariable children, const CAction& action = {});
CAction NewChild(const CAction& setClass, const CAction& action = {});
// With these two the node leaves the tree, unless the action attaches it again.
CAction ReplaceCurrentConstituent(CVariable replacements, const CAction& action = {});
CAction ReplaceCurrentConstituentWithNew(const CAction& setClass, const CAction& action = {});
CAction DeleteVariable(CVariable variable);
// Each conjunct of their coordinations gets a parent of its own, and the parents are coordinated instead.
CAction SplitConjunctionParent(CVariable conjuncts);

// ---- Links

enum class TAddedControllers { All, ChainHeads };
CAction AddController(CVariable controllers, const CAction& action = {},
                      TAddedControllers added = TAddedControllers::All);
CAction AddControllerDifferentClasses(CVariable controllers, const CAction& action = {},
                                      TAddedControllers added = TAddedControllers::All);
CAction AddProform(CVariable proforms, const CAction& action = {});
CAction AddProformDifferentClasses(CVariable proforms, const CAction& action = {});
CAction AddCommonChildController(CVariable controllers, const CAction& action = {});
CAction AddCommonChildProform(CVariable proforms, const CAction& action = {});
// The type is what CConjunctionRules::AddType answers. Of a link that is there already only the type changes.
CAction AddConjunctionHead(CVariable heads, std::int32_t type, const CAction& action = {});
CAction AddConjunct(CVariable conjuncts, std::int32_t type, const CAction& action = {});
// The node becomes a proform of them, with the meaning of the first.
CAction Pro(CVariable antecedents);

// One end may be NoVariable, for any. They fail for a node without such a link.
CAction DeleteNontreeLink(CVariable controllers, CVariable proforms);
CAction DeleteFullConstituentsNontreelink(CVariable controllers, CVariable proforms); // between different classes
CAction DeleteCommonChildLink(CVariable controllers, CVariable proforms);
CAction DeleteConjunctionLink(CVariable heads, CVariable conjuncts);

// The links of these nodes don't pass to those that replace them.
CAction LeaveNonTreeLinks(CVariable variable);
CAction LeaveConjunctionLinks(CVariable variable);

} // namespace DictionaryWriter::Rules

#pragma once

#include "dictionary_writer/RuleAssembler.h"

// What a rule can ask about a node. Conditions are called like their kinds.
namespace DictionaryWriter::Rules {

// ---- Made of others; braces stand for CheckAnd

CCondition CheckOr(const std::vector<CCondition>& alternatives);
// What the condition finds is forgotten.
CCondition CheckNot(const CCondition& condition);
// The parent, or the nearest ancestor, for which the condition holds becomes the node that the actions begin at; but
// not where this makes something fail, or is negated.
CCondition Raise(const CCondition& condition = {});
CCondition RaiseIterative(const CCondition& condition);

// ---- What the node is

CCondition CheckSemanticClass(std::u16string_view name);
// Of a semantic class: no other one lies between.
CCondition ExactClass(std::u16string_view name);
CCondition CheckGrammeme(std::u16string_view grammeme);
// Another value of its category is allowed.
CCondition CheckGrammemeComplement(std::u16string_view grammeme);
// The node lacks the category; it has exactly one value of it.
CCondition CheckGrammarCategoryUndefined(std::u16string_view category);
CCondition IsGrammarCategoryDefined(std::u16string_view category);
// The node has it; its class has it; the node has it, but not its class.
CCondition CheckSemanteme(std::u16string_view semanteme);
CCondition CheckClassifingSemanteme(std::u16string_view semanteme);
CCondition CheckAnalyticalSemanteme(std::u16string_view semanteme);
// Without a name: it fills none.
CCondition CheckSlot(std::u16string_view slot);
CCondition CheckSurfaceSlot(std::u16string_view slot);
CCondition CheckSlotClass(std::u16string_view slotClass);
CCondition CheckSurfaceSlotClass(std::u16string_view slotClass);
CCondition CheckSurfaceSlotInvariant(std::int32_t invariant);
// Its class opens the slot.
CCondition CheckSlotOfSemanticClass(std::u16string_view slot);
CCondition CheckProperty(std::u16string_view text);
// Among the words for its meaning in the other language. The grammeme is one of that language.
CCondition DstLangHasLexemeWithGrammeme(std::u16string_view grammeme);
CCondition DstLangHasLexemeWithNoGrammeme(std::u16string_view grammeme);

// ---- Finding nodes. All for which the condition holds become nodes of the variable, unless one has them already.

enum class TPresence { Required, Optional };
CCondition CheckChild(CVariable variable, const CCondition& condition = {}, TPresence presence = TPresence::Required);
// Descendants. The path must hold for them and for all on the way.
CCondition CheckChildIterative(CVariable variable, const CCondition& path, const CCondition& condition,
                               TPresence presence = TPresence::Required);
CCondition CheckCurrentConstituent(CVariable variable, const CCondition& condition = {});

// ---- The node is like some node of a variable. The others stay nodes of the variable too.

// It lies in the class of that node.
CCondition CheckCompareSemanticClass(CVariable variable);
CCondition CheckGrammarCategory(CVariable variable, std::u16string_view category);
CCondition CheckSemanticCategory(CVariable variable, std::u16string_view category);
CCondition CheckSlotOfVariable(CVariable variable);
CCondition CheckSurfaceSlotOfVariable(CVariable variable);
CCondition CheckSlotClassOfVariable(CVariable variable);
CCondition CheckSurfaceSlotClassOfVariable(CVariable variable);

// ---- Every node of a variable

CCondition VerifyGrammeme(CVariable variable, std::u16string_view grammeme);
// Allows one of these, which are of one category.
CCondition VerifyGrammemes(CVariable variable, std::vector<std::u16string> grammemes);
// Fails if the second variable has no node.
CCondition VerifyCategoryAgreement(CVariable first, CVariable second, std::u16string_view category);

// ---- The other end of a link. It must be a node of the variable already; NoVariable admits any.

// These four also look into earlier sentences.
CCondition CheckController(CVariable variable, const CCondition& condition = {});
CCondition CheckProform(CVariable variable, const CCondition& condition = {});
CCondition CheckControllerAnaphoricEntity(CVariable variable, const CCondition& condition = {});
CCondition CheckProformAnaphoricEntity(CVariable variable, const CCondition& condition = {});

CCondition CheckControllerWithDifferentClasses(CVariable variable, const CCondition& condition = {});
CCondition CheckProformWithDifferentClasses(CVariable variable, const CCondition& condition = {});
CCondition CheckCommonChildController(CVariable variable, const CCondition& condition = {});
CCondition CheckCommonChildProform(CVariable variable, const CCondition& condition = {});
CCondition CheckCommonChildControllerIterative(CVariable variable, const CCondition& condition = {});
CCondition CheckCommonChildProformIterative(CVariable variable, const CCondition& condition = {});

// Other types are what CConjunctionRules::AddType answers.
inline constexpr std::int32_t AnyConjunction = -1;
CCondition CheckConjunctionHead(CVariable variable, const CCondition& condition = {},
                                std::int32_t type = AnyConjunction);
CCondition CheckConjunct(CVariable variable, const CCondition& condition = {}, std::int32_t type = AnyConjunction);
CCondition CheckConjunctionHeadIterative(CVariable variable, const CCondition& condition = {},
                                         std::int32_t type = AnyConjunction);
CCondition CheckConjunctIterative(CVariable variable, const CCondition& condition = {},
                                  std::int32_t type = AnyConjunction);
// From the conjunct with "or" to the one with "either", and the other way.
CCondition CheckDoubleConjunctionHead(CVariable variable, std::int32_t type = AnyConjunction);
CCondition CheckDoubleConjunctionConjunct(CVariable variable, std::int32_t type = AnyConjunction);

} // namespace DictionaryWriter::Rules

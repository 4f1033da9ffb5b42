/*
 * Builds the tree of item matches that a host sees for a template or for a tree found in a text.
 * The two Build functions go down through the children; for each node they note its place, and
 * makeMatch fills a match from the constituents stored under that node. Each constituent may add a
 * lexical variant, but only the first one gives text, positions, grammar and variable name. The
 * names go through the whole walk by reference, so that a variable number is called the same
 * everywhere.
 */
#include "services/collocations/CollocationItemTemplateMatch.h"

#include "dictionary/expressions/CollocationItemTemplate.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/rough/LogCoordSystem.h"

using namespace SembraEngine;

namespace {

// Where something stands in a template or a tree.
struct CItemPlace {
	const CCollocationItemTemplate* Template; // may be missing in a tree
	std::uint16_t SurfaceSlot;                // may be undefined in a template
	bool IsRoot;
	bool FollowsPrevious;
	bool LinkedToNext;
};

std::uint16_t getFirstSlot(std::span<const std::uint16_t> slots)
{
	return slots.empty() ? UndefinedSurfaceSlot : slots.front();
}

// One node of the tree. Answers about the template come from its item; without one they fall back
// to the place, or to -1, an empty text or false.
class CCollocationItemTemplateMatch final : public ICollocationTemplateItemMatch {
public:
	CCollocationItemTemplateMatch(const CSemanticDictionaryPtr& dictionary, const CItemPlace& place)
		: dictionary(dictionary), place(place)
	{
	}

	// --- Making. One constituent speaks for the place; the others may only add to its meanings.

	void AddLexicalVariant(const CPreciseConstituent& word);
	void Describe(const CPreciseConstituent& word, CVariableNames& names);
	void AddChild(CPtr<ICollocationTemplateItemMatch> child) { children.push_back(std::move(child)); }

	// --- What hosts ask

	std::uint16_t GetLanguage() const override { return dictionary->GetLanguage(); }
	CUnicodeString GetText() const override { return text; }
	int GetLexicalVariantCount() const override { return static_cast<int>(lexicalVariants.size()); }
	const CLexicalVariantInfo& GetLexicalVariant(int index) const override { return lexicalVariants[index]; }
	int GetChildCount() const override { return static_cast<int>(children.size()); }
	const ICollocationTemplateItemMatch& GetChild(int index) const override { return *children[index]; }
	int GetTextBegin() const override { return textBegin; }
	int GetTextEnd() const override { return textEnd; }
	int GetCoreBegin() const override { return coreBegin; }
	int GetCoreEnd() const override { return coreEnd; }
	// The template has the last word: a tree root whose item is no root in its template answers
	// false.
	bool IsRoot() const override { return item != nullptr ? item->IsRoot() : place.IsRoot; }

	std::int32_t GetTemplateTarvikId() const override { return item != nullptr ? GetDebugInfoOf(item).TarvikId() : -1; }
	std::int32_t GetTemplateObjectId() const override
	{
		return item != nullptr ? GetObjectId(&dictionary->Header(), item) : NoObjectId;
	}
	CUnicodeString GetTemplateName() const override
	{
		return item != nullptr ? CUnicodeString(item->GetName()) : CUnicodeString();
	}
	CUnicodeString GetTemplateExpressionText() const override
	{
		const CGrammarValueExpression* const expression = item != nullptr ? item->GetExpression() : nullptr;
		return expression != nullptr ? expression->ToText() : CUnicodeString();
	}
	std::int32_t GetTemplateValue28() const override { return item != nullptr ? item->GetTemplateValue28() : -1; }
	std::int32_t GetTemplateValue30() const override { return item != nullptr ? item->GetTemplateValue30() : -1; }
	std::int32_t GetTemplateValue32() const override { return item != nullptr ? item->GetTemplateValue32() : -1; }
	bool GetTemplateFlag7() const override { return item != nullptr && item->GetTemplateFlag7(); }

	CUnicodeString GetVariableName() const override { return variableName; }
	std::int32_t GetSurfaceSlotTarvikId() const override
	{
		// A tree node with a template answers with the first slot of the template, even if it
		// stands in another slot of the tree.
		return dictionary->GetSurfaceSlotTarvikId(item != nullptr ? getFirstSlot(item->GetSurfaceSlots())
		                                                          : place.SurfaceSlot);
	}
	std::int32_t GetSemanticSlotTarvikId() const override
	{
		const bool hasSlot = item != nullptr && !item->GetSemanticSlots().empty();
		return hasSlot ? dictionary->GetSemanticSlotTarvikId(item->GetSemanticSlots().front()) : -1;
	}
	bool AllowsFreeChildren() const override
	{
		// A root answers false whatever its template says.
		return item != nullptr && !item->IsRoot() && item->AllowsFreeChildren();
	}
	int GetGrammarDescriptionCount() const override { return static_cast<int>(grammarDescriptions.size()); }
	const CGrammarDescriptionInfo& GetGrammarDescription(int index) const override
	{
		return grammarDescriptions[index].Info;
	}
	bool HasDesignatedGrammemeMismatch() const override { return designatedGrammemeMismatch; }
	bool HasReferencedItem() const override { return item != nullptr && item->GetReferencedItem() != nullptr; }
	CUnicodeString GetReferencedItemName() const override
	{
		if (!HasReferencedItem())
			return {};
		const CCollocationItemTemplate& referenced = *item->GetReferencedItem();
		// A reference to the root of a template is told as "this", whatever name the root has.
		return CUnicodeString(referenced.IsRoot() ? u"this" : referenced.GetName());
	}
	bool FollowsPrevious() const override { return place.FollowsPrevious; }
	bool IsLinkedToNext() const override { return place.LinkedToNext; }

private:
	// The category is kept for SetGrammarDescription, which looks for an older entry by it; hosts
	// see only Info.
	struct CGrammarDescription {
		TGrammarCategory Category;
		CGrammarDescriptionInfo Info;
	};

	const CSemanticDictionaryPtr dictionary; // holds all records
	const CItemPlace place;
	// Must stay behind place, from which it is initialised: members are set in the order of their
	// declaration.
	const CCollocationItemTemplate* const item = place.Template;
	CUnicodeString text;
	CArray<CLexicalVariantInfo> lexicalVariants;
	CArray<CPtr<ICollocationTemplateItemMatch>> children;
	CArray<CGrammarDescription> grammarDescriptions;
	bool designatedGrammemeMismatch = false;
	// These four positions stay -1 for what does not stand in the text or has no constituent.
	int textBegin = -1;
	int textEnd = -1;
	int coreBegin = -1;
	int coreEnd = -1;
	CUnicodeString variableName;

	void SetTextPositions(const CPreciseConstituent& word);
	void AssignVariableName(const CPreciseConstituent& word, CVariableNames& names);
	void FillTemplateGrammarDescriptions(const CGrammarValueSet& value);
	void AddSlotGrammarDescriptions(const CGrammarValueSet& value);
	void SetGrammarDescription(TGrammarCategory category, TGrammeme grammeme, std::u16string_view description,
	                           const CGrammarValueSet& value);
};

// The class decides whether a variant is new. Constituents with the classes 7, 9 and 7 make two
// variants, and the lexeme of the third is not told even if it differs from that of the first.
void CCollocationItemTemplateMatch::AddLexicalVariant(const CPreciseConstituent& word)
{
	const CSemanticClass& meaning = word.GetFirstLexicalClass();
	const std::int32_t id = dictionary->GetClassTarvikId(meaning.GetNumber());
	if (std::ranges::find(lexicalVariants, id, &CLexicalVariantInfo::ClassTarvikId) != lexicalVariants.end())
		return;
	CLexicalVariantInfo& variant = lexicalVariants.emplace_back();
	variant.ClassTarvikId = id;
	variant.ClassName = GetDebugInfoOf(&meaning).Name();
	variant.IsSpecial = meaning.IsSpecial();
	if (const CLexeme* const lexeme = word.PreciseModel->GetFirstLexeme()) {
		variant.LexemeTarvikId = dictionary->GetLexemeTarvikId(lexeme->GetNumber());
		variant.LexemeName = GetDebugInfoOf(lexeme).Name();
	}
}

// Runs once at most, for the first constituent. The grammar of the template goes before that of
// the slot, because a later description replaces an earlier one of the same category.
void CCollocationItemTemplateMatch::Describe(const CPreciseConstituent& word, CVariableNames& names)
{
	// A word without a core has no arc to take the text from, so its text stays empty.
	if (const CGenericLexicalArc* const arc = word.IsCoreless() ? nullptr : word.GetCoreArc())
		text = arc->Text;
	SetTextPositions(word);
	FillTemplateGrammarDescriptions(word.GrammarValue);
	AddSlotGrammarDescriptions(word.GrammarValue);
	AssignVariableName(word, names);
}

// What is only understood stands nowhere.
void CCollocationItemTemplateMatch::SetTextPositions(const CPreciseConstituent& word)
{
	if (!word.IsOvert())
		return;
	const CLogCoordSystem& coords = word.GetLogCoords();
	// Logical positions are themselves stretches between words, so a word runs from the end of its
	// first one to the beginning of its last: between positions at 10-11 and 20-21 it is 11-20.
	if (word.Begin < word.End) {
		textBegin = coords.GetEnd(word.Begin);
		textEnd = coords.GetBegin(word.End);
	}
	if (word.CoreBegin < word.CoreEnd) {
		coreBegin = coords.GetEnd(word.CoreBegin);
		coreEnd = coords.GetBegin(word.CoreEnd);
	}
}

// r, x, y, z, w, u, v, l-1, l0, l1 and so on, as hosts know them.
CUnicodeString getVariableName(int index)
{
	// The index must not be negative. 0 to 6 take the letters; 7 gives 7 - 7 - 1 = -1 and so l-1,
	// and 8 gives l0.
	constexpr std::u16string_view letters = u"rxyzwuv";
	const int letterCount = static_cast<int>(letters.size());
	return index < letterCount ? CUnicodeString(1, letters[index])
	                           : u"l" + UnicodeStr(std::to_string(index - letterCount - 1));
}

void CCollocationItemTemplateMatch::AssignVariableName(const CPreciseConstituent& word, CVariableNames& names)
{
	if (const std::int32_t* const number = names.Numbers.Find(&word)) {
		// The size before the insertion is the next free index, and try_emplace uses it only for a
		// number not seen yet: 12, 40 and 12 are called r, x and r. A word without a number stays
		// without a name.
		const int nextIndex = static_cast<int>(names.Indexes.size());
		variableName = getVariableName(names.Indexes.try_emplace(*number, nextIndex).first->second);
	}
}

// --- Grammar: first what the template wants to be told, then what is always told

void CCollocationItemTemplateMatch::FillTemplateGrammarDescriptions(const CGrammarValueSet& value)
{
	if (item == nullptr)
		return;
	const std::span<const TGrammarCategory> categories = item->GetCategories();
	for (int i = 0; i < std::ssize(categories); ++i) {
		const TGrammarCategory category = categories[i];
		if (category != dictionary->Header().CapitalizationCategory) {
			SetGrammarDescription(category, item->GetValues()[i], item->GetText(i), value);
			continue;
		}
		// Capitalization gets no description, only this flag. The first grammeme of the word is
		// compared with the default that the item has for the category; a word without such a
		// grammeme is no mismatch.
		const TGrammeme first = value.GetFirstGrammemeInCategory(category);
		designatedGrammemeMismatch =
			first != UndefinedGrammeme && first != CGrammarCategory::Get(item, category).GetDefaultGrammeme();
	}
}

// Only English and Russian dictionaries are known to use these names, and each of them may be missing.
void CCollocationItemTemplateMatch::AddSlotGrammarDescriptions(const CGrammarValueSet& value)
{
	constexpr std::uint16_t english = 0x0409;
	constexpr std::uint16_t russian = 0x0419;
	// The ids are compared as a whole, so other variants of English, such as 0x0809, get nothing
	// here, and neither does the root.
	if (place.IsRoot || (GetLanguage() != english && GetLanguage() != russian))
		return;
	const CMainHeader& header = dictionary->Header();
	const std::u16string_view slot = place.SurfaceSlot == UndefinedSurfaceSlot
	                                     ? std::u16string_view()
	                                     : GetDebugInfoOf(&CSurfaceSlot::Get(&header, place.SurfaceSlot)).Name();
	// There is no wanted value here, so the description only lists what the word allows, in place
	// of one that the template gave for the category.
	const auto describe = [&](std::u16string_view categoryName) {
		const TGrammarCategory category = dictionary->FindCategoryByName(categoryName);
		if (category != UndefinedGrammarCategory)
			SetGrammarDescription(category, UndefinedGrammeme, {}, value);
	};
	// A noun tells its number except in these two modifier slots. The case below depends on the
	// slot alone, so a word may get both.
	if (value.AllowsGrammeme(dictionary->FindGrammemeByName(u"SyntNoun")) && slot != u"Modifier_Nominal_Class" &&
	    slot != u"Modifier_Appositive_Class")
		describe(u"SyntacticNumber");
	if (slot.starts_with(u"Adjunct_"))
		describe(u"ExtendedCase");
}

// In place of an earlier one for the category.
void CCollocationItemTemplateMatch::SetGrammarDescription(TGrammarCategory category, TGrammeme grammeme,
                                                          std::u16string_view description,
                                                          const CGrammarValueSet& value)
{
	// The new entry goes to the end: with A and B there, describing A again leaves B, A.
	std::erase_if(grammarDescriptions, [category](const CGrammarDescription& old) { return old.Category == category; });
	CGrammarDescriptionInfo& info = grammarDescriptions.emplace_back(category).Info;
	info.ValueTarvikId = dictionary->GetGrammemeTarvikId(grammeme);
	info.Text = description;
	// An empty list of grammemes would not show whether the word lacks the category, so this is
	// told apart.
	info.IsCategoryAbsent = !value.GetCategoryTable().HasCategory(category);
	for (TGrammeme possible = value.GetFirstGrammemeInCategory(category); possible != UndefinedGrammeme;
	     possible = value.GetNextGrammemeInCategory(possible))
		info.GrammemeTarvikIds.push_back(dictionary->GetGrammemeTarvikId(possible));
}

// The map is keyed by address, so the key must be the very node that the constituents were stored
// under, not a copy. Several may lie there; with none, the match only tells its place.
template <class TKey>
CPtr<CCollocationItemTemplateMatch> makeMatch(const CItemPlace& place, const TKey& key,
                                              const COrderedMap<const TKey*, CPreciseConstituent*>& constituents,
                                              CVariableNames& names, const CSemanticDictionaryPtr& dictionary)
{
	const auto match = MakeObject<CCollocationItemTemplateMatch>(dictionary, place);
	for (const CPreciseConstituent* const word : constituents.ValuesOf(&key))
		match->AddLexicalVariant(*word);
	if (const auto* const first = constituents.Find(&key))
		match->Describe(**first, names);
	return match;
}

} // namespace

CPtr<ICollocationTemplateItemMatch> BuildItemMatchFromTemplate(const CCollocationItemTemplate& item,
                                                               const CConstituentsByTemplateItem& constituents,
                                                               CVariableNames& names,
                                                               const CSemanticDictionaryPtr& dictionary)
{
	const CItemPlace place = {.Template = &item,
	                          .SurfaceSlot = getFirstSlot(item.GetSurfaceSlots()),
	                          .IsRoot = item.IsRoot(),
	                          .FollowsPrevious = item.FollowsPrevious(),
	                          .LinkedToNext = item.IsLinkedToNext()};
	// The parent is described before its children, so the names of variables are given out from
	// the top of the tree.
	const CPtr<CCollocationItemTemplateMatch> match = makeMatch(place, item, constituents, names, dictionary);
	// Children without constituents are kept, so the match has the shape of the template.
	for (const CCollocationItemTemplate* const child : item.GetChildren())
		match->AddChild(BuildItemMatchFromTemplate(*child, constituents, names, dictionary));
	return match;
}

CPtr<ICollocationTemplateItemMatch> BuildItemMatchFromTree(const CStructureTreeNode& node,
                                                           const CStructureTreeNode::CTreeMap& constituents,
                                                           CVariableNames& names,
                                                           const CSemanticDictionaryPtr& dictionary)
{
	// Words that only serve grammar are no part of a phrase, nor are those that belong to an idiom.
	constexpr CSurfaceSlotTypes hidden = {TSurfaceSlotType::Grammar, TSurfaceSlotType::Idiomatic};
	// The slot comes from the tree here, not from the template. ParentSlot is read for the root as
	// well, so it must be set there, too.
	const CItemPlace place = {.Template = node.Template,
	                          .SurfaceSlot = node.ParentSlot->GetSlotNumber(),
	                          .IsRoot = node.IsRoot,
	                          .FollowsPrevious = node.FollowsPrevious,
	                          .LinkedToNext = node.LinkedToNext};
	const CPtr<CCollocationItemTemplateMatch> match = makeMatch(place, node, constituents, names, dictionary);
	for (const std::unique_ptr<CStructureTreeNode>& child : node.Children) {
		// What hangs below a hidden child goes with it, since the walk does not enter it. The node
		// that the caller begins with is not checked.
		if (!hidden.Contains(child->ParentSlot->GetSlot().GetType()))
			match->AddChild(BuildItemMatchFromTree(*child, constituents, names, dictionary));
	}
	return match;
}

// Making, copying and deleting nodes of the tree of meanings.

#include "context/EngineContext.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/TranslationEquivalents.h"
#include "semantics/structure/Constituent.h"
#include "syntax/precise/PreciseConstituent.h"

namespace {

using CConstituentHolder = std::unique_ptr<CConstituent>;

// A pronoun that was given the classes of its controller keeps its lexemes, though they mean none of these.
const CLexeme* findOnlyLexemeLeft(const CPreciseConstituent& source)
{
	// The lexemes are narrowed only if there are several, the node's classes differ from the
	// model's and the model has no OriginalModel. If one of three lexemes has a variant among the
	// node's classes, that one is the answer; if none or two have, the answer is null. A lone
	// lexeme skips the test and is kept even if its meanings don't fit.
	const CPreciseModel& model = *source.PreciseModel;
	CArray<const CLexeme*> lexemes;
	model.GetLexemes(lexemes);
	if (lexemes.size() > 1 && source.LexicalClasses != model.LexicalClasses && model.OriginalModel == nullptr) {
		std::erase_if(lexemes, [&](const CLexeme* lexeme) {
			return std::ranges::none_of(lexeme->GetLexicalVariants(), [&](std::int32_t meaning) {
				return model.HasLexicalClassInSet(source.LexicalClasses, meaning);
			});
		});
	}
	return lexemes.size() == 1 ? lexemes.front() : nullptr;
}

// Gives a node without children copies of those of another, which cloneSubtree(child) makes.
template <class TClone>
CConstituent* withClonedChildren(CConstituentHolder copy, const CConstituent& source, TClone cloneSubtree)
{
	// With the room reserved, push_back can't fail between making a child and listing it. If
	// cloning a later child throws, the holder deletes the copy, and its destructor takes along
	// the children listed so far, since their Parent is already the copy.
	copy->Children.reserve(source.Children.size());
	for (CConstituentChild entry : source.Children) {
		entry.Child = cloneSubtree(*entry.Child);
		entry.Child->Parent = copy.get();
		copy->Children.push_back(entry);
	}
	return copy.release();
}

} // namespace

// Assigns the values into a newly created set over the same category table, instead of copying the
// object itself. Null is answered before the table is asked for.
CGrammarValueSet CopyUnshared(const CGrammarValueSet& value)
{
	if (value.IsNull())
		return {};
	CGrammarValueSet copy = CGrammarValueSet::Create(value.GetCategoryTable(), CGrammarValueSet::TValues::None);
	copy.AssignInPlace(value);
	return copy;
}

// Takes a number from the current engine context for each node, even where the caller overwrites
// the ID afterwards. The dictionary may be null.
CConstituent::CConstituent(const CSemanticDictionary* dictionary)
	: Dictionary(dictionary), ID(GetCurrentEngineContext().NextConstituentNumber())
{
}

// Takes over everything but Parent and Children, so the copy owns no nodes; the ID stays the same.
// A new field has to be added here and in CSavedConstituent::RestoreTo, or copies and undone
// changes lose it.
CConstituent::CConstituent(const CConstituent& source)
	: Dictionary(source.Dictionary),
	  Class(source.Class),
	  SourceClass(source.SourceClass),
	  SourceSyntParadigm(source.SourceSyntParadigm),
	  SourceLexeme(source.SourceLexeme),
	  ID(source.ID),
	  SourceConstituent(source.SourceConstituent),
	  Model(source.Model),
	  TextInfo(source.TextInfo),
	  SemanticValue(source.SemanticValue),
	  GrammarValue(source.GrammarValue),
	  Translations(source.Translations),
	  NamedProperties(source.NamedProperties),
	  IsSubstitutedProform(source.IsSubstitutedProform),
	  WasEverSubstitutedAsProform(source.WasEverSubstitutedAsProform),
	  IsSubstitutedConstituent(source.IsSubstitutedConstituent),
	  IsDiffTranslation(source.IsDiffTranslation),
	  IsSourceClassComplexIdiom(source.IsSourceClassComplexIdiom)
{
}

CConstituent::~CConstituent()
{
	for (const CConstituentChild& entry : std::views::reverse(Children)) {
		if (entry.Child->Parent == this) // a shallow copy only names them
			delete entry.Child;
	}
}

CConstituent* CConstituent::ConstructWithDictionary(const CSemanticDictionary& dictionary)
{
	return new CConstituent(&dictionary);
}

// Without a class the node has no dictionary either.
CConstituent* CConstituent::ConstructWithClass(const CSemanticClass* semanticClass)
{
	CConstituentHolder node(
		new CConstituent(semanticClass != nullptr ? &CSemanticDictionary::Of(semanticClass) : nullptr));
	node->SetClass(semanticClass);
	return node.release();
}

// Class and SourceClass start out equal; later changes to Class leave SourceClass as the record of
// the word. The node keeps a bare pointer to the source, and one without a core arc counts as a
// substituted proform.
CConstituent* CConstituent::ConstructFromPreciseConstituent(const CPreciseConstituent& source)
{
	CConstituentHolder node(ConstructWithDictionary(source.GetDictionary()));
	node->SetClass(&source.GetFirstLexicalClass());
	node->SourceClass = node->Class;
	node->SourceSyntParadigm = source.GetGenericModel().Paradigm;
	node->SourceLexeme = findOnlyLexemeLeft(source);
	node->SourceConstituent = &source;
	node->GrammarValue = source.GrammarValue;
	node->IsSubstitutedProform = node->WasEverSubstitutedAsProform = source.GetCoreArc() == nullptr;
	return node.release();
}

CConstituent* CConstituent::CloneWithNewId() const
{
	CConstituentHolder copy(new CConstituent(*this));
	copy->ID = GetCurrentEngineContext().NextConstituentNumber();
	return copy.release();
}

// Children are listed but keep the original as their Parent, so deleting the copy leaves them
// alone. Its destructor still reads them, so the copy must go before they do.
CConstituent* CConstituent::CloneShallow() const
{
	CConstituentHolder copy(CloneWithNewId());
	copy->ID = ID;
	copy->SourceConstituent = nullptr;
	copy->WasEverSubstitutedAsProform = copy->IsSourceClassComplexIdiom = false;
	copy->Children = Children;
	copy->Parent = Parent;
	return copy.release();
}

CConstituent* CConstituent::CloneTree() const
{
	return withClonedChildren(std::make_unique<CConstituent>(*this), *this,
	                          [](const CConstituent& child) { return child.CloneTree(); });
}

// Starts from a new node rather than the copy constructor, so SourceConstituent, Model,
// Translations, NamedProperties and the flags are left as in a new node. The semantic value,
// grammar value and text info are copied by their own means.
CConstituent* CConstituent::CloneTreeDeep() const
{
	CConstituentHolder copy(new CConstituent(Dictionary));
	copy->ID = ID;
	copy->Class = Class;
	copy->SourceClass = SourceClass;
	copy->SourceSyntParadigm = SourceSyntParadigm;
	copy->SourceLexeme = SourceLexeme;
	if (!SemanticValue.IsNull())
		copy->SemanticValue = SemanticValue.CopyFor(SemanticValue.GetDictionary());
	copy->GrammarValue = CopyUnshared(GrammarValue);
	if (TextInfo)
		copy->TextInfo = TextInfo->Clone();
	return withClonedChildren(std::move(copy), *this, [](const CConstituent& child) { return child.CloneTreeDeep(); });
}

// Only Class and the semantic value are carried over to the target; SourceClass, SourceLexeme and
// SourceSyntParadigm still belong to the source language. A class without an equivalent at any
// depth fails the Verify.
CConstituent* CConstituent::CloneTreeIntoDictionary(const CSemanticDictionary& target) const
{
	auto copy = std::make_unique<CConstituent>(*this);
	copy->Dictionary = &target;
	copy->Class = FindClassInOtherLanguage(Class, target);
	Verify(copy->Class != nullptr, "a constituent has no class in the other language");
	copy->SemanticValue = SemanticValue.CopyFor(target);
	copy->GrammarValue = {};
	copy->NamedProperties.clear();
	copy->IsSubstitutedProform = false;

	CConstituent* const translated = withClonedChildren(
		std::move(copy), *this, [&](const CConstituent& child) { return child.CloneTreeIntoDictionary(target); });
	// The copied entries still name surface slots of the source language. Each level of the
	// recursion clears its own entries, while the semantic slots stay.
	for (CConstituentChild& entry : translated->Children) {
		entry.SurfaceSlot = UndefinedSurfaceSlot;
		entry.SurfaceSlotRef = nullptr;
	}
	return translated;
}

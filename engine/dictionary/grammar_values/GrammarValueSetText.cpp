/*
 * Saves grammar value sets to archives, restores them, and turns them into text for display and
 * for the debug log. A stored set names its category table by object identifier, so loading needs
 * a dictionary in which to find that table before the words can be read. The text is built
 * category by category: ToString joins the categories that say something, while the log groups
 * them by kind and writes the same category text as attributes.
 */
#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "foundation/XmlLog.h"

// Archives: the object identifier of the category table, 0 for the null set, and the words.

void CGrammarValueSet::Store(CArchive& archive) const
{
	// A null set is the single number 0 with no words after it, and Load stops reading at that
	// same point.
	archive.WriteValue<std::int32_t>(IsNull() ? 0 : GetObjectId(table, table));
	if (!IsNull())
		archive.Write(words.Words(), table->GetWordCount() * 4);
}

// The table that an identifier from outside names; none when it names anything else.
static const CGrammarCategoryTable* findCategoryTable(const CSemanticDictionary& dictionary, TObjectId id)
{
	const auto resolve = [&](TObjectId table) {
		return ResolveObjectId<CGrammarCategoryTable>(&dictionary.Header(), table);
	};
	if (id == NoObjectId)
		return nullptr;
	// The identifier is resolved only after it equals one that the dictionary itself uses for a
	// category table, here or in a paradigm below. A number that matches none of them never
	// becomes a pointer.
	for (const TObjectId table :
	     {dictionary.Header().UniversalCategoryTable, dictionary.Header().LexicalCategoryTable}) {
		if (id == table)
			return resolve(table);
	}
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		if (paradigm != nullptr && id == paradigm->GetCategoryTableId())
			return resolve(id);
	}
	return nullptr;
}

CGrammarValueSet CGrammarValueSet::Load(CArchive& archive, const CSemanticDictionary& dictionary)
{
	const TObjectId id = archive.ReadValue<TObjectId>();
	if (id == 0)
		return {};
	const CGrammarCategoryTable* const table = findCategoryTable(dictionary, id);
	// Must come before the set is built, which dereferences the table.
	archive.Check(table != nullptr);
	CGrammarValueSet set(*table);
	// The archive holds no word count. The length comes from the table that was found, at 4 bytes
	// a word, so it has to equal the count that Store used.
	archive.Read(set.words.OwnWords(), table->GetWordCount() * 4);
	return set;
}

// Text.

CUnicodeString CGrammarValueSet::GetCategoryText(TGrammarCategory category) const
{
	CUnicodeString text;
	for (TGrammeme grammeme = GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
	     grammeme = GetNextGrammemeInCategory(grammeme)) {
		if (!text.empty())
			text += u" | ";
		text += CGrammeme::Get(table, grammeme).GetName();
	}
	return text;
}

CUnicodeString CGrammarValueSet::ToString() const
{
	CUnicodeString text;
	if (IsNull())
		return text;
	bool isFirst = true;
	for (const TGrammarCategory category : table->GetCategories()) {
		// A full category and an empty one are both left out, so this text can't tell them apart;
		// the log can.
		if (IsCategoryFull(category) || IsCategoryEmpty(category))
			continue;
		// The exchange gives true only for the first category written, so a separator stands
		// between categories and never at the front, even when earlier ones were skipped.
		if (!std::exchange(isFirst, false))
			text += u",  ";
		text += GetCategoryText(category);
	}
	return text;
}

// The debug log.

static void writeCategoriesOfKind(CXmlLog& log, const CGrammarValueSet& set, TGrammarCategoryKind kind)
{
	const CGrammarCategoryTable& table = set.GetCategoryTable();
	CArray<std::pair<std::u16string_view, TGrammarCategory>> categories;
	for (const TGrammarCategory category : table.GetCategories()) {
		if (table.GetRun(category).GetKind() == kind)
			categories.emplace_back(CGrammarCategory::Get(&table, category).GetName(), category);
	}
	if (categories.empty())
		return;

	// Pairs compare by name first and then by category, so the attributes come in name order,
	// whatever the order in the table.
	std::ranges::sort(categories);
	log.OpenNode(u"Categories", GetGrammarCategoryKindName(kind));
	for (const auto& [name, category] : categories) {
		if (set.IsCategoryEmpty(category))
			log.AddStringAttribute(name, u"");
		else if (set.IsCategoryFull(category))
			log.AddStringAttribute(name, u"FULL");
		else
			log.AddStringAttribute(name, set.GetCategoryText(category));
	}
	log.CloseNode();
}

// Adds to the node that the caller has open. The set must have a table, which WriteGrammarValueSet
// makes sure of by leaving out null sets.
void WriteGrammarValueSetAttributes(CXmlLog& log, const CGrammarValueSet& set)
{
	if (!log.IsEnabled())
		return;
	log.AddStringAttribute(u"HashCode", UnicodeStr(static_cast<std::int32_t>(set.GetHashCode())), XPF_IsPreview);
	using enum TGrammarCategoryKind;
	for (const TGrammarCategoryKind kind : {Morphological, ClassifyingForLexeme, ClassifyingForLexicalClass,
	                                        LexicalSyntactic, Idiomatic, UniversalSyntactic, Predefined, Undefined})
		writeCategoriesOfKind(log, set, kind);
}

void WriteGrammarValueSet(CXmlLog& log, const CGrammarValueSet& set, std::u16string_view title)
{
	if (!log.IsEnabled() || set.IsNull())
		return;
	log.OpenNode(u"GrammarValueSet", title);
	WriteGrammarValueSetAttributes(log, set);
	log.CloseNode();
}

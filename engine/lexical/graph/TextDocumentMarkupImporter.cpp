/*
 * Collects the attributes found between two positions of a document into markup items. Import runs
 * the steps: class and slot rules if there is a dictionary, then labels, hidden text and parents.
 * The steps that add items share one CItemCollector, which merges all that is said about the same
 * place into one item, and its items go to the markup at the end. Two origins are in use: items
 * count from the base, the text counts from the beginning of the stretch.
 */
#include "lexical/graph/TextDocumentMarkupImporter.h"

#include "dictionary/SemanticDictionary.h"

using namespace Text;
using namespace TextAttributes;

static constexpr char16_t ZeroWidthSpace = u'\u200B';

// The marked words, one item for each place.
class CTextDocumentMarkupImporter::CItemCollector {
public:
	explicit CItemCollector(int base) : base(base) {}

	// Places are looked up by document offsets, but the item gets offsets from the base: with base
	// 100, the word at 105 to 109 becomes an item from 5 to 9.
	CTextMarkupItem& GetOrAdd(int beginOffset, int endOffset)
	{
		// A reference to the entry in the map, so that the assignment below also records the new
		// item. A place not seen before has a null pointer here.
		CTextMarkupItem*& item = itemsByPlace[{beginOffset, endOffset}];
		if (item == nullptr) {
			// Each item is allocated separately, so the pointers in the map and in ParentWord stay
			// valid while the array grows.
			items.push_back(std::make_unique<CTextMarkupItem>(beginOffset - base, endOffset - base));
			item = items.back().get();
		}
		return *item;
	}
	void Add(const CAttributeOccurrence& occurrence, const CTextMarkupItem& knowledge)
	{
		GetOrAdd(occurrence.Begin, occurrence.End).Merge(knowledge);
	}

	// To be called last: the items leave the collector, but the map still points to them.
	CTextMarkup::CItems TakeItems() { return std::move(items); }

private:
	const int base;
	CTextMarkup::CItems items;
	CSortedMap<std::pair<int, int>, CTextMarkupItem*> itemsByPlace;
};

CArray<std::int32_t> FindClasses(const ITextRuleWithClassId& rule, const CSemanticDictionary& dictionary)
{
	CArray<std::int32_t> classes;
	for (const int id : rule.GetClassIds()) {
		std::int32_t classNumber = UndefinedClass;
		// Unknown classes are left out, so the result may be shorter than the list of the rule, or
		// empty.
		if (dictionary.GetClassByTarvikId(id, classNumber))
			classes.push_back(classNumber);
	}
	return classes;
}

CArray<std::int32_t> FindPreferredClasses(const ITextDocument& document, const CSemanticDictionary& dictionary)
{
	const CPtr<IObject> attribute = document.GetAttribute(PreferredClassList);
	if (!attribute)
		return {};
	const auto& list = As<IPreferredClassesList>(attribute);
	return list.GetLanguage() == dictionary.GetLanguage() ? FindClasses(list, dictionary) : CArray<std::int32_t>();
}

void CTextDocumentMarkupImporter::Import(CTextMarkup& markup, CUnicodeString& text,
                                         const CSemanticDictionary* dictionary) const
{
	// Stays empty without a dictionary, so the markup then gets no preferred classes.
	CArray<std::int32_t> preferredClasses;
	CItemCollector items(base);
	if (dictionary != nullptr) {
		preferredClasses = FindPreferredClasses(document, *dictionary);
		addRules(items, *dictionary);
	}
	addLabels(items);
	blankInvisibleText(text);
	addParents(items);
	markup.Set(items.TakeItems(), {}, preferredClasses);
}

// Adds an item for each occurrence that has something to say: describe(attribute, item) answers whether it has.
template <class TAttribute, class TDescribe>
void CTextDocumentMarkupImporter::addItems(CItemCollector& items, std::u16string_view name, TDescribe describe) const
{
	for (const CAttributeOccurrence& occurrence : document.GetOccurrences(name, begin, end)) {
		CTextMarkupItem item;
		// The item is new for each occurrence and is dropped if describe returns false, so
		// describe may fill it before it knows the answer.
		if (describe(As<TAttribute>(occurrence.Object), item))
			items.Add(occurrence, item);
	}
}

void CTextDocumentMarkupImporter::addRules(CItemCollector& items, const CSemanticDictionary& dictionary) const
{
	const int language = dictionary.GetLanguage();
	addItems<ITextRuleWithClassId>(items, ForbiddenClassRule, [&](const auto& rule, CTextMarkupItem& item) {
		item.ProhibitedLexicalClass = FindClasses(rule, dictionary);
		return rule.GetLanguage() == language;
	});
	addItems<ITextRuleWithClassId>(items, ExactClassRule, [&](const auto& rule, CTextMarkupItem& item) {
		// The language is tested before the classes are counted, since a rule for another language
		// may name a class that this dictionary lacks, and the check below would fail.
		if (rule.GetLanguage() != language)
			return false;
		const CArray<std::int32_t> classes = FindClasses(rule, dictionary);
		Verify(classes.size() == 1, "a word has exactly one class, which the dictionary must know");
		item.LexicalClass = classes.front();
		return true;
	});
	addItems<IExactSemanticSlotRule>(items, ExactSemanticSlotRule, [&](const auto& rule, CTextMarkupItem& item) {
		dictionary.FindSemanticSlotByTarvikId(rule.GetSemanticSlotId(), item.SemanticSlot);
		return rule.GetLanguage() == language;
	});
}

void CTextDocumentMarkupImporter::addLabels(CItemCollector& items) const
{
	addItems<ILabeledWord>(items, LabeledWord, [](const auto& word, CTextMarkupItem& item) {
		item.UserLabel = word.GetLabel();
		return true;
	});
	addItems<ILabeledPronounWord>(items, LabeledPronounWord, [](const auto& word, CTextMarkupItem& item) {
		item.CoreferentialPronounLabel.emplace_back(word.GetLabel());
		return true;
	});
	addItems<ISyntaxPronounWord>(items, SyntaxPronounWord, [](const auto& word, CTextMarkupItem& item) {
		item.SyntaxPronounLabel.emplace_back(word.GetLabel());
		return true;
	});
	// These say nothing beyond their place, so an empty item is merged, which creates one where
	// there was none.
	for (const CAttributeOccurrence& occurrence : document.GetOccurrences(FixedMarkedCore, begin, end))
		items.Add(occurrence, {});
}

void CTextDocumentMarkupImporter::addParents(CItemCollector& items) const
{
	for (const CAttributeOccurrence& occurrence : document.GetOccurrences(FixedParentRule, begin, end)) {
		const auto& rule = As<IFixedParentRule>(occurrence.Object);
		CTextMarkupItem item;
		// The parent may have no attribute of its own; then this call creates its item, so that
		// there is something to point to.
		item.ParentWord = &items.GetOrAdd(rule.GetParentBegin(), rule.GetParentEnd());
		items.Add(occurrence, item);
	}
}

// Paragraphs end where they end, whatever is hidden: the translation has the same ones.
void CTextDocumentMarkupImporter::blankInvisibleText(CUnicodeString& text) const
{
	// The text must start at begin. If begin is at 200, hidden text from 205 to 208 overwrites the
	// characters 5, 6 and 7. They are replaced one for one, so the offsets of the items still fit.
	const int origin = begin.GetOffset();
	for (const CAttributeOccurrence& occurrence : document.GetOccurrences(InvisibleText, begin, end)) {
		for (int i = occurrence.Begin - origin; i < occurrence.End - origin; ++i) {
			if (text[i] != ParagraphSeparator)
				text[i] = ZeroWidthSpace;
		}
	}
}

/*
 * Collects collocations, terms and idioms with their sources and packs each collocation into a
 * single record. Add reserves a label and enters it with the classes concerned, and Write fills
 * the labels later. CItemWriter handles the tree of items in two passes: its constructor works out
 * where the items and their lists will stand, then WriteTo puts them down in the same order.
 * Sources are stored by their position, so they must all have been added before Write.
 */
#include "dictionary_writer/Collocations.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

namespace {

using CItem = CCollocationItemDescription;

// The words that recordOf writes before the root: one of 3 + 6 + 1 + 20 + 1 + 1 bits and an empty
// one. A change there needs a change here, or every place is off.
constexpr int HeaderWords = 2;
// All 20 bits set, and below all 11 bits set: the largest values that the fields of classes and
// slots can hold.
constexpr std::uint32_t NoClasses = 0xF'FFFF;
constexpr std::uint32_t NoSlots = 2047;

// A collocation in one record: each item with its lists, then the items below it. They refer to each other by their
// distances, so all get their places first.
class CItemWriter {
public:
	// The root has 0 for its parent. No item can stand there, since places begin behind the
	// header.
	CItemWriter(CDictionary& dictionary, const CCollocationDescription& collocation)
		: dictionary(dictionary), collocation(collocation)
	{
		place(collocation.Root, HeaderWords, 0);
	}

	void WriteTo(CRecord& record) const
	{
		// An item is put into the vector before those below it, in the order of their places, so
		// writing them one after another brings each to the place worked out for it.
		for (const CPlacedItem& item : items)
			write(record, item);
	}

private:
	enum class TSize : std::uint32_t { Short, Medium, Long };
	// Places are counted in words, those of lists from the item; 0 for none.
	struct CPlacedItem {
		const CItem* Item;
		TSize Size;
		int Place;
		int Parent;
		int ClassList = 0;
		int SurfaceSlotList = 0;
		int SemanticSlotList = 0;
		int SemantemeList = 0;
		int AdditionalTable = 0;
		int ForbiddenTable = 0;
		std::vector<int> Children = {}, AdditionalChildren = {}, ForbiddenItems = {};
	};

	CDictionary& dictionary;
	const CCollocationDescription& collocation;
	std::vector<CPlacedItem> items;
	std::map<std::u16string, int> namedPlaces;

	// The short form has no room for the distance to a parent, for links, slots or a word of its
	// own, so a child is at least medium. What needs the last two fixed words makes any item long,
	// a root too.
	static TSize sizeOf(const CItem& item, int parent)
	{
		if (!item.Semantemes.empty() || !item.AdditionalChildren.empty() || !item.ForbiddenItems.empty() ||
		    item.OwnClass != nullptr || !item.ReattachmentSlot.empty())
			return TSize::Long;
		const bool isPlainRoot = parent == 0 && item.SurfaceSlots.empty() && item.SemanticSlots.empty() &&
		                         item.OwnWord.empty() && item.LinkedItem.empty();
		return isPlainRoot ? TSize::Short : TSize::Medium;
	}
	// Must agree with the fixed fields in write(): a word of flags and the condition make 2, the
	// block for items that aren't short adds 3, the one for long items 2 more.
	static int fixedWords(TSize size) { return size == TSize::Short ? 2 : size == TSize::Medium ? 5 : 7; }
	// Short numbers behind a count that is short or long.
	static int tableWords(std::size_t count) { return static_cast<int>(count + 2) / 2; }
	// Three numbers take 1 + 4 / 2 = 3 words: the count, two numbers, and the third with filling.
	static int listWords(std::size_t count) { return 1 + static_cast<int>(count + 1) / 2; }

	// Answers where the next item may begin.
	int place(const CItem& item, int begin, int parent)
	{
		// An index and no reference, because placing the items below lets the vector grow and may
		// move its elements.
		const std::size_t index = items.size();
		CPlacedItem placed = {.Item = &item, .Size = sizeOf(item, parent), .Place = begin, .Parent = parent};
		int words = fixedWords(placed.Size) + (item.Children.empty() ? 0 : tableWords(item.Children.size()));
		// Hands out room behind what is taken so far. 0 can mean "none" because the fixed words
		// stand at the beginning of the item.
		const auto take = [&words](bool isNeeded, int count) {
			const int begin = isNeeded ? words : 0;
			words += isNeeded ? count : 0;
			return begin;
		};
		// A single class or slot fits into the field itself, so a list is needed from two on. A
		// medium item with two children has 5 + 2 words; two classes then go to word 7 and take 3,
		// and the next list begins at 10. The order of these calls must be that in which write()
		// puts the lists down.
		placed.ClassList = take(item.Classes.size() > 1, 1 + static_cast<int>(item.Classes.size()));
		placed.SurfaceSlotList = take(item.SurfaceSlots.size() > 1, listWords(item.SurfaceSlots.size()));
		placed.SemanticSlotList = take(item.SemanticSlots.size() > 1, listWords(item.SemanticSlots.size()));
		placed.SemantemeList = take(!item.Semantemes.empty(), listWords(item.Semantemes.size()));
		placed.AdditionalTable = take(!item.AdditionalChildren.empty(), tableWords(item.AdditionalChildren.size()));
		placed.ForbiddenTable = take(!item.ForbiddenItems.empty(), tableWords(item.ForbiddenItems.size()));
		items.push_back(std::move(placed));
		if (!item.Name.empty())
			namedPlaces.emplace(item.Name, begin);

		int next = begin + words;
		const auto placeAll = [&](const std::vector<CItem>& below, std::vector<int> CPlacedItem::*places) {
			// A child begins where everything below the one before it ends, so its place is known
			// only after that one has been laid out.
			for (const CItem& child : below) {
				(items[index].*places).push_back(next);
				next = place(child, next, begin);
			}
		};
		placeAll(item.Children, &CPlacedItem::Children);
		placeAll(item.AdditionalChildren, &CPlacedItem::AdditionalChildren);
		placeAll(item.ForbiddenItems, &CPlacedItem::ForbiddenItems);
		return next;
	}

	// Names hold within one collocation. The constructor has placed all items by then, so a link
	// may lead forwards as well as backwards.
	int placeOf(const std::u16string& name) const
	{
		const auto found = namedPlaces.find(name);
		Verify(found != namedPlaces.end(), "no item of " + Utf8Str(collocation.Name) + " is called " + Utf8Str(name));
		return found->second;
	}

	static void writeTable(CRecord& record, const CPlacedItem& item, const std::vector<int>& places)
	{
		if (places.empty())
			return;
		record.Int16(static_cast<int>(places.size()));
		// Places are counted in words of four bytes, the table holds bytes from the beginning of
		// the item: for an item at 2 and a child at 9 it is 4 * 7 = 28.
		for (const int place : places)
			record.Bits(16, static_cast<std::uint32_t>(4 * (place - item.Place)));
		// Two places and their count make three short numbers; a fourth fills the word, as
		// tableWords has reckoned.
		if (places.size() % 2 == 0)
			record.Int16(0);
	}
	static void writeList(CRecord& record, int place, const std::vector<std::uint16_t>& numbers)
	{
		// Without a list there is nothing to put down: a single slot stands in the field of the
		// item.
		if (place == 0)
			return;
		record.Int32(static_cast<std::int32_t>(numbers.size()));
		for (const std::uint16_t number : numbers)
			record.Int16(number);
		if (numbers.size() % 2 != 0)
			record.Int16(0);
	}
	// A field that holds the place of a list or a single number.
	template <class TNumbers>
	static std::uint32_t listOrNumber(int list, const TNumbers& numbers, std::uint32_t none)
	{
		// The flag written beside the field tells which it is. A single class 37 gives 37 with the
		// flag off, two classes give the place of their list with the flag on.
		return static_cast<std::uint32_t>(list != 0 ? list : numbers.empty() ? none : numbers.front());
	}

	void write(CRecord& record, const CPlacedItem& placed) const
	{
		const CItem& item = *placed.Item;
		std::vector<std::int32_t> classes;
		for (const CClassDescription* description : item.Classes)
			classes.push_back(description->Number);
		std::ranges::sort(classes);
		const std::vector<std::uint16_t> surfaceSlots = dictionary.SurfaceSlots.Slots(item.SurfaceSlots);
		const std::vector<std::uint16_t> semanticSlots = dictionary.SemanticSlots.Slots(item.SemanticSlots);

		const CLabel label = dictionary.Image.Reserve();
		// The label belongs to a spot inside the record of the collocation, so an item can be
		// named though it has no record of its own. The name is that of the collocation, not of
		// the item.
		record.Mark(label);
		dictionary.Name(TDictionaryObjectType::CollocationElement, label, collocation.Name);
		record.Bits(20, listOrNumber(placed.ClassList, classes, NoClasses)).Flag(placed.ClassList != 0);
		record.Bits(2, static_cast<std::uint32_t>(placed.Size)).Flag(item.RequiresCapitalization);
		// An item that stands for free children is written as not obligatory, whatever its
		// description says.
		record.Flag(item.IsObligatory && !item.StandsForFreeChildren);
		record.Flag(item.IsNeverCreated).Flag(item.StandsForFreeChildren);
		// The wish for a link counts only if the item has a name or names another item.
		record.Flag(item.CreatesLink && !(item.Name.empty() && item.LinkedItem.empty()));
		record.Flag(!item.Children.empty()).Flag(item.AllowsFreeChildren).Bits(2, 0);
		record.Id(dictionary.Conditions.Add(item.Condition));
		if (placed.Size != TSize::Short) {
			// The distance goes in as its amount and a sign: from an item at 20 to one at 9 it is
			// 11 with the flag set.
			const int link = item.LinkedItem.empty() ? 0 : placeOf(item.LinkedItem) - placed.Place;
			record.Bits(10, static_cast<std::uint32_t>(placed.Place));
			// The distance back to the parent, or 0 for the root, which has none.
			record.Bits(10, static_cast<std::uint32_t>(placed.Parent == 0 ? 0 : placed.Place - placed.Parent));
			record.Bits(10, static_cast<std::uint32_t>(std::abs(link))).Flag(link < 0);
			record.Flag(item.IsLinkClassReplicating);
			record.Flag(placed.SurfaceSlotList != 0);
			record.Bits(11, listOrNumber(placed.SurfaceSlotList, surfaceSlots, NoSlots));
			record.Flag(placed.SemanticSlotList != 0);
			record.Bits(11, listOrNumber(placed.SemanticSlotList, semanticSlots, NoSlots));
			record.Flag(item.IsConjunct).Flag(item.IsConjunctionHead).Bits(6, 0);
			record.Id(item.OwnWord.empty() ? CLabel() : dictionary.Image.AddText(item.OwnWord));
		}
		if (placed.Size == TSize::Long) {
			// Places of lists count from the item, as place() has handed them out; 0 says that
			// there is none.
			record.Bits(10, static_cast<std::uint32_t>(placed.SemantemeList));
			record.Bits(10, static_cast<std::uint32_t>(placed.AdditionalTable));
			record.Bits(10, static_cast<std::uint32_t>(placed.ForbiddenTable)).Bits(2, 0);
			record.Bits(20, item.OwnClass != nullptr ? static_cast<std::uint32_t>(item.OwnClass->Number) : NoClasses);
			record.Bits(11,
			            item.ReattachmentSlot.empty() ? NoSlots : dictionary.SemanticSlots.Slot(item.ReattachmentSlot));
			record.Flag(false);
		}

		// From here on the order is that of place(): children, classes, surface slots, semantic
		// slots, semantemes, additional children, forbidden items. The places written above hold
		// only as long as both agree.
		writeTable(record, placed, placed.Children);
		if (placed.ClassList != 0) {
			record.Int32(static_cast<std::int32_t>(classes.size()));
			for (const std::int32_t number : classes)
				record.Int32(number);
		}
		writeList(record, placed.SurfaceSlotList, surfaceSlots);
		writeList(record, placed.SemanticSlotList, semanticSlots);
		writeList(record, placed.SemantemeList, item.Semantemes);
		writeTable(record, placed, placed.AdditionalChildren);
		writeTable(record, placed, placed.ForbiddenItems);
	}
};

} // namespace

CLabel CCollocations::Add(CClassDescription& owner, CCollocationDescription collocation)
{
	// A root that names no classes stands for the owner.
	if (collocation.Root.Classes.empty())
		collocation.Root.Classes = {&owner};
	const CLabel label = dictionary.Image.Reserve();
	(collocation.Kind == CCollocation::TKind::Idiom ? owner.Idioms : owner.Collocations).push_back(label);
	// A term is entered twice: with its owner among the collocations, and with the semantic class
	// it denotes among the idioms. That class is looked up by its address in this dictionary; if
	// it isn't there or isn't semantic, the owner alone has the term.
	if (collocation.Kind == CCollocation::TKind::Term) {
		for (CClassDescription& meaning : dictionary.Classes.All()) {
			if (&meaning == collocation.Class && meaning.Type == CClassDescription::TType::Semantic)
				meaning.Idioms.push_back(label);
		}
	}
	collocations.push_back({label, std::move(collocation)});
	return label;
}

// Reaches the collocations added so far, so it belongs behind the last Add and before Write. The
// source itself is added only if at least one collocation took its name.
void CCollocations::AddSourceOfTheRest(const CCollocationSourceDescription& source)
{
	bool isNeeded = false;
	for (CEntry& entry : collocations) {
		if (entry.Description.Source.empty()) {
			entry.Description.Source = source.Name;
			isNeeded = true;
		}
	}
	if (isNeeded)
		AddSource(source);
}

// The number is the position among the sources, the same that writeSources puts into their
// records. An unknown name is refused, an empty one means no source.
std::uint32_t CCollocations::numberOfSource(const std::u16string& name) const
{
	if (name.empty())
		return CCollocation::NoSource;
	const auto found = std::ranges::find(sources, name, &CCollocationSourceDescription::Name);
	Verify(found != sources.end(), "no source of collocations is called " + Utf8Str(name));
	return static_cast<std::uint32_t>(found - sources.begin());
}

CRecord CCollocations::recordOf(const CCollocationDescription& collocation) const
{
	CRecord record;
	record.Bits(3, static_cast<std::uint32_t>(collocation.Kind)).Bits(6, numberOfSource(collocation.Source));
	record.Flag(collocation.IsOnRequest);
	record.Bits(20, collocation.Class != nullptr ? static_cast<std::uint32_t>(collocation.Class->Number) : NoClasses);
	record.Flag(collocation.IsTranslationOfClass).Flag(false).Int32(0);
	CItemWriter(dictionary, collocation).WriteTo(record);
	return record;
}

void CCollocations::writeSources()
{
	std::vector<CLabel> records;
	for (const CCollocationSourceDescription& source : sources) {
		CRecord record;
		// The size before the record is added is the number of this source: 0 for the first.
		record.Int32(static_cast<std::int32_t>(records.size())).Reference(dictionary.Image.AddText(source.Name));
		record.Bits(8, source.IsGathered).Bits(8, source.IsDerived).Bits(16, 0);
		record.Int32(source.AnalysisWeight.Units()).Int32(source.SynthesisWeight.Units());
		records.push_back(dictionary.Image.Add(record));
		dictionary.Name(TDictionaryObjectType::CollocationSource, records.back(), source.Name);
	}
	if (!records.empty())
		dictionary.Set(&CMainHeader::CollocationSources, dictionary.Image.Add(ListOf(records)));
}

void CCollocations::Write()
{
	// Sources are written even if there are no collocations.
	writeSources();
	if (collocations.empty())
		return;
	// Two maps lead from identifiers to labels, one for terms and one for other collocations; the
	// third leads back from labels and holds all kinds, idioms too.
	CCompiledMap<CNumberMapEntry> collocationsById, termsById, ids;
	for (const auto& [label, collocation] : collocations) {
		dictionary.Image.Place(label, recordOf(collocation));
		const std::int32_t id = dictionary.Name(TDictionaryObjectType::Collocation, label, collocation.Name);
		ids.Add({label, id});
		// An idiom is found through its class.
		if (collocation.Kind != CCollocation::TKind::Idiom)
			(collocation.Kind == CCollocation::TKind::Term ? termsById : collocationsById).Add({id, label});
	}
	// As soon as there is one collocation all three maps are set, even those that stayed empty.
	dictionary.Set(&CMainHeader::CollocationsByTarvikId, std::move(collocationsById).AddTo(dictionary.Image));
	dictionary.Set(&CMainHeader::TermsByTarvikId, std::move(termsById).AddTo(dictionary.Image));
	dictionary.Set(&CMainHeader::CollocationTarvikIds, std::move(ids).AddTo(dictionary.Image));
}

} // namespace DictionaryWriter

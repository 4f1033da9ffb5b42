/*
 * Turns counted slot statistics into tables of the image and enters the label of each finished
 * table in CStatistics; groups with nothing counted leave their place unset. Rows are gathered in
 * compiled maps under keys packed into integers, and the class tables they refer to go into the
 * image as objects of their own. A reference needs a base to be counted from, so a label is
 * reserved before the rows are built and gets its place later, either through Begin on a field or
 * through Place on a whole root record.
 */
#include "dictionary_writer/SlotStatistics.h"

#include "dictionary/statistics/SurfaceSlotStatistics.h"
#include "dictionary_writer/Statistics.h"

namespace DictionaryWriter {

namespace {

// A reference to a table that is counted from the field itself.
CField ownReference(CImage& image, const CClassQualities& classes)
{
	// A fresh label for each call: the reference needs its base before the field has a place, and
	// Begin then ties that base to this one field.
	const CLabel field = image.Reserve();
	return CField::Reference(AddClassTable(image, classes), field).Begin(field);
}

// The bits stay as they are, so a packed key with its top bit set becomes negative: 0xFFFFFFFF
// turns into -1.
std::int32_t keyOf(std::uint32_t packed) { return static_cast<std::int32_t>(packed); }

} // namespace

void CSlotStatistics::Write(CImage& image, CStatistics& statistics) const
{
	if (!Links.empty())
		statistics.Set(TStatisticsTable::TreeLinks, addLinks(image));
	// One kind with data is enough; the other is then written with it, empty, so that both keep
	// their positions.
	if (!Conjuncts[0].IsEmpty() || !Conjuncts[1].IsEmpty())
		statistics.Set(TStatisticsTable::ConjunctedClasses, addConjuncts(image));
	if (!OrderTemplates.empty() || !OrderKeys.empty())
		statistics.Set(TStatisticsTable::ObjectsAndForms, addOrders(image));
	if (!Punctuation.empty())
		statistics.Set(TStatisticsTable::SlotPunctuation, addPunctuation(image));
}

CLabel CSlotStatistics::addLinks(CImage& image) const
{
	CCompiledMap<CSlotRecord> map;
	for (const CLink& link : Links) {
		// The field called first carries the base of all three references, so the three must go
		// into the row together and unchanged.
		const auto [first, second, pairs] = AddClassPairTable(image, link.Classes);
		map.Add({keyOf(CSlotRecord::PackKey(link.SurfaceSlot, link.FirstParadigm, link.SecondParadigm)),
		         link.Quality.Units(), first, second, pairs});
	}
	return image.Add(CRecord().Int32(0).Int32(0).Int32(0).Int32(0).Reference(std::move(map).AddTo(image)));
}

CLabel CSlotStatistics::addConjuncts(CImage& image) const
{
	// Three fields for each kind, in the order of Conjuncts, so the second kind begins at the
	// fourth field.
	CRecord tables;
	for (const CClassPairQualities& classes : Conjuncts) {
		for (const CField& field : AddClassPairTable(image, classes))
			field.WriteTo(tables);
	}
	return image.Add(tables);
}

CLabel CSlotStatistics::addOrders(CImage& image) const
{
	CCompiledMap<CNumberMapEntry> templates;
	for (const COrderTemplate& order : OrderTemplates)
		templates.Add({order.Template, order.Quality.Units()});
	CCompiledMap<COrderKeyRecord> keys;
	for (const COrderKey& key : OrderKeys) {
		// The label marks the quality field, and both tables of single words are counted from
		// there. The table of classes is counted from its own field instead.
		const CLabel quality = image.Reserve();
		keys.Add({key.Template, key.Key, CField(key.Quality.Units()).Begin(quality), ownReference(image, key.Classes),
		          CField::Reference(AddClassTable(image, key.Words[0]), quality),
		          CField::Reference(AddClassTable(image, key.Words[1]), quality)});
	}
	return image.Add(CRecord().Reference(std::move(templates).AddTo(image)).Reference(std::move(keys).AddTo(image)));
}

CLabel CSlotStatistics::addPunctuation(CImage& image) const
{
	// Slot, paradigm, side and both punctuators share one key, so a quality belongs to the exact
	// combination and not to a punctuator alone.
	CCompiledMap<CNumberMapEntry> map;
	for (const CPunctuation& p : Punctuation) {
		map.Add({keyOf(CSlotPunctuationStatistics::PackKey(p.SurfaceSlot, p.Paradigm, p.IsLeft, p.LeftPunctuator,
		                                                   p.RightPunctuator)),
		         p.Quality.Units()});
	}
	return std::move(map).AddTo(image);
}

void CSlotFillings::Write(CImage& image, CStatistics& statistics) const
{
	if (Punctuations.empty() && Slots.empty())
		return;
	// The rows below count their references from the root record, which can be composed only after
	// them. Hence it is reserved here and placed at the end.
	const CLabel root = image.Reserve();
	// Numbers from both parts below, gathered for the one bit set that opens the root record.
	std::vector<std::uint16_t> wordSlots;
	CCompiledMap<CFillingPunctuationRecord> punctuations;
	for (const CPunctuation& punctuation : Punctuations) {
		wordSlots.push_back(punctuation.Key.SurfaceSlot);
		CRecord classes;
		// The number of tables comes first. A paradigm without classes still gets an entry, with
		// an empty label, because tables are found by their position.
		classes.Int32(static_cast<std::int32_t>(punctuation.Classes.size()));
		for (const CClassQualities& table : punctuation.Classes)
			classes.BeginEntry().Reference(AddClassTable(image, table));
		CCompiledMap<CPunctuatedSlot> slots;
		for (const CSlot& slot : punctuation.Slots) {
			slots.Add({keyOf(slot.Key.Pack()), slot.Quality.Units(), ownReference(image, slot.FirstClasses),
			           ownReference(image, slot.SecondClasses)});
		}
		// This key doesn't go into one number as the others do, so the row starts with two.
		const CPairKey key = punctuation.Key.Pack();
		punctuations.Add({keyOf(key.First), keyOf(key.Second), punctuation.Threshold.Units(),
		                  CField::Reference(image.Add(classes), root),
		                  CField::Reference(std::move(slots).AddTo(image), root)});
	}

	CCompiledMap<CFilledSlot> slots;
	for (const CSlotVariants& slot : Slots) {
		CRecord variants;
		variants.Int32(static_cast<std::int32_t>(slot.Variants.size()));
		for (const CVariant& variant : slot.Variants) {
			// The number of a variant counts as a slot in use as well, so it joins the keys of the
			// punctuation part.
			wordSlots.push_back(variant.Number);
			variants.Int16(variant.Number).Int16(0).Int32(variant.Quality.Units());
			variants.BeginEntry().Reference(AddClassTable(image, variant.FirstClasses));
			variants.BeginEntry().Reference(AddClassTable(image, variant.SecondClasses));
		}
		slots.Add({keyOf(slot.Key.Pack()), slot.Quality.Units(), CField::Reference(image.Add(variants), root)});
	}
	// The undefined number stands for no slot and must not become a member of the bit set.
	std::erase(wordSlots, UndefinedSurfaceSlot);
	image.Place(root, CRecord()
	                      .Reference(image.Add(BitSetOf(wordSlots)))
	                      .Reference(std::move(punctuations).AddTo(image))
	                      .Reference(std::move(slots).AddTo(image)));
	statistics.Set(TStatisticsTable::SlotFillings, root);
}

void CSlotCombinationStatistics::Write(CImage& image, CStatistics& statistics) const
{
	if (Orders.empty())
		return;
	const CLabel root = image.Reserve();
	const auto reference = [&](CLabel object) { return CField::Reference(object, root); };
	const auto counts = [&](const std::vector<CQuality>& qualities) {
		// An empty list becomes a missing reference, not a list of length zero.
		return reference(qualities.empty() ? CLabel() : image.Add(QualityList(qualities)));
	};

	CCompiledMap<CSlotCombinations> records;
	for (const COrder& order : Orders) {
		// Presence doesn't depend on the side, so children that differ only in a filled side fall
		// on one key here. A slot with a left and a right child gives one presence row but two
		// side rows; if their Presence differed, the later child would win.
		std::map<std::uint32_t, CQuality> presenceQualities;
		CCompiledMap<CNumberMapEntry> presence, sides, symbols;
		for (const CChild& child : order.Children) {
			const bool isFilled = child.Side != TChildSide::NotFilled;
			presenceQualities[CSlotCombinations::PackPresence(child.SurfaceSlot, child.Paradigm, isFilled)] =
				child.Presence;
			sides.Add({keyOf(CSlotCombinations::PackSide(child.SurfaceSlot, child.Paradigm, child.Side)),
			           child.Quality.Units()});
		}
		for (const auto& [key, quality] : presenceQualities)
			presence.Add({keyOf(key), quality.Units()});
		// The value of a row is the position of the symbol in the list, and Sequences use these
		// numbers. Reordering Symbols without renumbering the sequences would change their
		// meaning.
		for (std::size_t i = 0; i < order.Symbols.size(); ++i) {
			const CSymbol& symbol = order.Symbols[i];
			symbols.Add({keyOf(CSlotCombinations::PackSymbol(symbol.SurfaceSlot, symbol.Paradigm, symbol.Side,
			                                                 symbol.FillerCount)),
			             static_cast<std::int32_t>(i)});
		}
		// Variant and flag share one number: variant 2 with the flag gives 2 + 4 = 6. They stay
		// distinct only while Variant is from 0 to 3.
		records.Add({order.OrderTemplate, order.Variant + 4 * order.Flag, reference(std::move(presence).AddTo(image)),
		             reference(std::move(sides).AddTo(image)), counts(order.LeftCounts), counts(order.RightCounts),
		             reference(std::move(symbols).AddTo(image)), reference(order.Sequences.AddTo(image))});
	}
	// The three marks are stored beside the records because sequences mix them with child symbols;
	// an order must therefore have no more than 1000 symbols, numbered 0 to 999.
	image.Place(root, CRecord()
	                      .Int32(Start)
	                      .Int32(End)
	                      .Int32(Head)
	                      .Reference(image.Add(CRecord().Int32(1).Bits(32, UncountedSlots)))
	                      .Reference(std::move(records).AddTo(image)));
	statistics.Set(TStatisticsTable::SlotCombinations, root);
}

} // namespace DictionaryWriter

/*
 * Checks texts with debug markup and tells hosts where its parts stand. Each call that parses uses
 * a new parser with the dictionary of the chosen language. Strict parsing stops at a mistake and
 * keeps its message and position, while tolerant parsing looks at the syntax only and resets them.
 * The builder turns the items and brackets found into one flat list, sorted by where they begin,
 * in which parts refer to their item and paired marks to each other.
 */
#include "sembra/DebugMarkupChecker.h"

#include "base/ObjectRegistry.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "lexical/markup/DebugMarkupParser.h"

using namespace SembraEngine;

namespace {

// AddItemIntervals casts item types straight to the public enumeration, so the two must agree.
// This compares only the count; the order has to be kept the same by hand.
static_assert(static_cast<int>(TMarkupItemType::None) == CTextMarkupItem::TypeCount);

class CMarkupIntervalImpl final : public IMarkupInterval {
public:
	const TMarkupIntervalKind Kind;
	CDebugMarkupInterval Place;
	const CPtr<CMarkupIntervalImpl> Owner; // an item doesn't hold itself
	TMarkupItemType ItemType = TMarkupItemType::None;
	std::int32_t Value = -1;
	CUnicodeString Name;

	CMarkupIntervalImpl(TMarkupIntervalKind kind, CDebugMarkupInterval place, CMarkupIntervalImpl* owner)
		: Kind(kind), Place(place), Owner(owner)
	{
	}
	~CMarkupIntervalImpl() override
	{
		// A host may keep one of two linked intervals longer than the other. The survivor then has
		// no partner instead of a pointer to a destroyed one.
		if (linked != nullptr)
			linked->linked = nullptr;
	}

	// Both directions are set together, which the destructor relies on. An interval has room for
	// one partner.
	void LinkTo(CMarkupIntervalImpl& other)
	{
		linked = &other;
		other.linked = this;
	}

	TMarkupIntervalKind GetKind() const override { return Kind; }
	TMarkupItemType GetBracketType() const override { return ItemType; }
	int GetBegin() const override { return Place.Begin; }
	int GetEnd() const override { return Place.End; }
	// An item names itself as its owner, though its Owner is null. Bracket signs have no owner and
	// give null.
	const IMarkupInterval* GetOwner() const override { return Kind == TMarkupIntervalKind::Item ? this : Owner.Get(); }
	const IMarkupInterval* GetLinkedInterval() const override { return linked; }
	std::int32_t GetValue() const override { return Value; }
	CUnicodeString GetText() const override { return Name; }

private:
	CMarkupIntervalImpl* linked = nullptr; // not counted, or the two would keep each other alive
};

// Tells hosts what a parser has found.
class CMarkupIntervalsBuilder {
public:
	// With a map, the intervals get its new positions.
	static CMarkupIntervals BuildIntervals(const CDebugMarkupParser& parser, const CTextPositionMap& map = {})
	{
		// The intervals go out to hosts, so they must not be made in a heap that is current only
		// for a while.
		const CMemoryManagerSwitcher defaultManager;
		CMarkupIntervalsBuilder builder;
		for (const std::unique_ptr<CDebugMarkupItem>& item : parser.Items())
			builder.AddItemIntervals(*item);
		for (const std::unique_ptr<CTextMarkupBracket>& bracket : parser.Brackets())
			builder.addBracketIntervals(*bracket);
		// Intervals with the same beginning stay in the order in which they were added, so an item
		// comes before a part that begins where it does. Sorting precedes the mapping, so the
		// order is that of the original text even where old positions fall together in the new
		// one.
		std::ranges::stable_sort(builder.intervals, {}, &CMarkupIntervalImpl::GetBegin);
		if (!map.IsEmpty()) {
			for (const CPtr<CMarkupIntervalImpl>& interval : builder.intervals)
				interval->Place = {map.GetNewPosition(interval->Place.Begin), map.GetNewPosition(interval->Place.End)};
		}
		return {builder.intervals.begin(), builder.intervals.end()};
	}

private:
	using enum TMarkupIntervalKind;

	CArray<CPtr<CMarkupIntervalImpl>> intervals;

	CMarkupIntervalImpl& add(TMarkupIntervalKind kind, CDebugMarkupInterval place, CMarkupIntervalImpl* owner)
	{
		// The reference is to the object and not to its place in the array, so it stays valid
		// while further parts are added.
		return *intervals.emplace_back(MakeObject<CMarkupIntervalImpl>(kind, place, owner));
	}

	void addLinkedMarks(TMarkupIntervalKind kind, std::span<const CDebugMarkupInterval> marks,
	                    CMarkupIntervalImpl* owner)
	{
		// An index is kept because the array grows below. Only the first and the last mark are
		// linked: if three marks land at 5, 6 and 7, then 5 and 7 are partners and 6 has none. A
		// single mark stays without one.
		const std::size_t first = intervals.size();
		for (const CDebugMarkupInterval& mark : marks)
			add(kind, mark, owner);
		if (marks.size() > 1)
			intervals[first]->LinkTo(*intervals.back());
	}

	void AddItemIntervals(const CDebugMarkupItem& item)
	{
		CMarkupIntervalImpl& owner = add(Item, {item.BeginPos, item.EndPos}, nullptr);
		owner.ItemType = static_cast<TMarkupItemType>(item.Type);
		const auto addPart = [&](TMarkupIntervalKind kind, CDebugMarkupInterval place, std::int32_t value = -1,
		                         std::u16string_view name = {}) {
			// A part that is not written in the item gets no interval.
			if (!place.IsPresent())
				return;
			CMarkupIntervalImpl& part = add(kind, place, &owner);
			part.Value = value;
			part.Name = name;
		};
		for (const CDebugMarkupInterval& escape : item.Escapes)
			addPart(Escape, escape);
		// An undefined slot is reported as -1, the same value that parts without a number have.
		addPart(SurfaceSlot, item.SurfaceSlotName, item.SurfaceSlot != UndefinedSurfaceSlot ? item.SurfaceSlot : -1);
		addPart(SemanticSlot, item.SemanticSlotName,
		        item.SemanticSlot != UndefinedSemanticSlot ? item.SemanticSlot : -1);
		addPart(ParentLabel, item.ParentLabel);
		addLinkedMarks(SlotExpressionMark, item.SlotExpressionMarks, &owner);
		addLinkedMarks(MarkedCoreMark, item.MarkedCoreMarks, &owner);
		addLinkedMarks(ConstructionMark, item.ConstructionMarks, &owner);
		addPart(LexicalClass, item.LexicalClassName, item.LexicalClass);
		addPart(GrammarValue, item.GrammarValueInterval);
		addPart(Label, item.LabelInterval, -1, item.UserLabel);
		for (const CDebugMarkupName& label : item.CoreferentialLabels)
			addPart(CoreferentialPronounLabel, label, -1, label.Name);
		for (const CDebugMarkupName& label : item.SyntaxLabels)
			addPart(SyntaxPronounLabel, label, -1, label.Name);
	}

	void addBracketIntervals(const CTextMarkupBracket& bracket)
	{
		// A sign is one character long. A bracket from 3 to 9 gives the intervals 3 to 4 and 9 to
		// 10, which are linked. One that is not closed has a negative end; the span then leaves
		// out the second sign, and the first has no partner.
		const CDebugMarkupInterval signs[] = {{bracket.Begin, bracket.Begin + 1}, {bracket.End, bracket.End + 1}};
		addLinkedMarks(Bracket, std::span(signs, bracket.End >= 0 ? 2 : 1), nullptr);
	}
};

// Each call binds a parser of its own: between calls nothing here keeps the dictionary loaded.
class CDebugMarkupCheckerImpl final : public IDebugMarkupChecker {
public:
	void SetLanguage(std::uint16_t newLanguage) override { language = newLanguage; }
	std::uint16_t GetLanguage() const override { return language; }
	bool IsDebugMarkup(std::u16string_view text) const override { return IsDebugMarkupText(text); }
	CUnicodeString GetErrorText() const override { return errorText; }
	int GetErrorPosition() const override { return errorPosition; }

	bool Check(std::u16string_view text) override
	{
		CDebugMarkupParser parser;
		return parseStrictly(parser, text);
	}

	CArray<std::int32_t> GetMarkupCharacterPositions(std::u16string_view text) const override
	{
		CArray<std::int32_t> positions;
		// This looks at single characters and parses nothing, so it needs neither a language nor
		// correct markup.
		for (std::int32_t position = 0; position < std::ssize(text); ++position) {
			if (IsSpecialMarkOfDebugMarkup(text[position]))
				positions.push_back(position);
		}
		return positions;
	}

	CMarkupIntervals ParseIntervals(std::u16string_view text) override
	{
		CDebugMarkupParser parser;
		parseTolerantly(parser, text);
		return CMarkupIntervalsBuilder::BuildIntervals(parser);
	}

	CArray<std::pair<std::int32_t, std::int32_t>> GetMarkupRanges(std::u16string_view text) override
	{
		CDebugMarkupParser parser;
		parseTolerantly(parser, text);
		CArray<std::pair<std::int32_t, std::int32_t>> ranges;
		for (const CDebugMarkupInterval& interval : parser.GetMarkupIntervals())
			ranges.emplace_back(interval.Begin, interval.End);
		return ranges;
	}

	bool ParseMarkup(std::u16string_view text, CMarkupIntervals& intervals) override
	{
		// Cleared before parsing, so after a failure the caller doesn't see intervals of an
		// earlier text.
		intervals.clear();
		CDebugMarkupParser parser;
		if (!parseStrictly(parser, text))
			return false;
		intervals = CMarkupIntervalsBuilder::BuildIntervals(parser);
		return true;
	}

	bool ParseAndRemoveMarkup(CUnicodeString& text, CMarkupIntervals& intervals) override
	{
		Verify(IsDebugMarkup(text), "a text without debug markup");
		intervals.clear();
		CDebugMarkupParser parser;
		if (!parseStrictly(parser, text))
			return false;
		const CArray<CDebugMarkupInterval> markup = parser.GetMarkupIntervals();
		// The map needs the length of the text with its markup, so the intervals are made before
		// the text is replaced. If parsing fails, neither line is reached and the text stays as it
		// was.
		intervals = CMarkupIntervalsBuilder::BuildIntervals(parser, MapPositionsWithout(markup, text.Length()));
		text = CopyWithout(markup, text);
		return true;
	}

private:
	std::uint16_t language = 0;
	CUnicodeString errorText;
	int errorPosition = -1;

	void setError(std::u16string_view text, int position)
	{
		errorText = text;
		errorPosition = position;
	}

	bool parseStrictly(CDebugMarkupParser& parser, std::u16string_view text)
	{
		// Tested first, so a text without markup is refused without asking for a dictionary.
		if (!IsDebugMarkup(text)) {
			setError(u"No debug markup symbol (#)", 0);
			return false;
		}
		const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
		parser.Initialize(dictionary.Get());
		try {
			parser.Parse(text, 0);
			// Hosts get no exception for a mistake in the markup: it is turned into false, with
			// the message and position kept for them.
			return true;
		} catch (const CParserException& mistake) {
			setError(mistake.GetMessageText(), mistake.Position());
			return false;
		}
	}

	void parseTolerantly(CDebugMarkupParser& parser, std::u16string_view text)
	{
		// An empty message and position -1 stand for no error.
		setError({}, -1);
		const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
		parser.Initialize(dictionary.Get());
		parser.ParseSyntax(text);
	}
};

const CClassRegistration<CDebugMarkupCheckerImpl> markupCheckerRegistration(u"SembraEngine.DebugMarkupChecker");

} // namespace

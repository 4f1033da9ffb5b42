#pragma once

#include "dictionary/SemanticDictionary.h"
#include "dictionary/rules/RuleItems.h"

// Reads the body of a rule where it lies. Nothing in it is believed: a read stays inside the item that is open, an item
// inside the one around it, and the number of an object inside its table. Anything else is an internal error.
class CRuleStream {
public:
	using TPosition = const std::int32_t*;

	// An item is open as long as this lives. Afterwards the stream stands behind it, however much of it was read.
	class CItem {
	public:
		explicit CItem(CRuleStream& stream);
		~CItem()
		{
			stream.cursor = stream.open.End;
			stream.open = outer;
		}
		CItem(const CItem&) = delete;
		CItem& operator=(const CItem&) = delete;

		// Any number: whoever dispatches on it refuses those that he doesn't know.
		TRuleItemKind Kind() const { return KindAt(start); }
		TPosition Start() const { return start; }

	private:
		friend CRuleStream;
		struct CBounds {
			TPosition Start;
			TPosition End;
			std::ptrdiff_t Depth; // without padding, or each copy would wait for the last write
		};

		CRuleStream& stream;
		const CBounds outer;
		const TPosition start;
	};

	// A body in the memory of a dictionary.
	explicit CRuleStream(const void* body);
	CRuleStream(std::span<const std::int32_t> words, const CSemanticDictionary& dictionary)
		: dictionary(dictionary), cursor(words.data()), open{nullptr, words.data() + words.size(), 0}
	{
	}

	const CSemanticDictionary& Dictionary() const { return dictionary; }

	// The start of the innermost item that is open.
	TPosition CurrentItem() const { return open.Start; }
	static TRuleItemKind KindAt(TPosition item) { return static_cast<TRuleItemKind>(*item); }

	// To read a nested item once more, go back to where the cursor stood before it.
	TPosition Cursor() const { return cursor; }
	void Seek(TPosition position)
	{
		Verify(position >= open.Start && position <= open.End, "a place outside the item of a rule");
		cursor = position;
	}
	void SkipItem() { const CItem skipped(*this); }
	bool IsAtItemEnd() const { return cursor == open.End; }
	bool IsAtSequenceEnd() const { return IsAtItemEnd() || KindAt(cursor) == TRuleItemKind::NOP; }

	// ---- Operands

	std::int32_t ReadWord() { return *take(1); }
	std::uint16_t ReadCode() { return static_cast<std::uint16_t>(ReadWord()); }
	// May be NoRuleVariable.
	int ReadVariable();
	// The open item is a CheckFunction or an UpdateFunction, and the function must be of its group.
	TRuleFunction ReadFunction();
	// Ends with a zero, and lives as long as the dictionary.
	const char16_t* ReadText();
	std::span<const std::uint32_t> ReadMask(std::int32_t bitCount);
	// With a bit for each grammeme of the category.
	std::span<const std::uint32_t> ReadGrammemeMask(TGrammarCategory category);

	// ---- Operands that name an object of the dictionary

	const CSemanticClass& ReadClass();
	TGrammeme ReadGrammeme() { return readCodeIn(dictionary.Grammemes()); }
	TGrammarCategory ReadGrammarCategory() { return readCodeIn(dictionary.GrammarCategories()); }
	TSemanteme ReadSemanteme() { return readCodeIn(dictionary.Semantemes()); }
	std::uint16_t ReadSemantemeCategory() { return readCodeIn(dictionary.SemantemeCategories()); }
	std::uint16_t ReadSemanticSlotClass() { return readCodeIn(dictionary.SemanticSlotClasses()); }
	std::uint16_t ReadSurfaceSlotClass() { return readCodeIn(dictionary.SurfaceSlotClasses()); }
	// These two may be the undefined slot.
	std::uint16_t ReadSemanticSlot() { return readSlot(dictionary.SemanticSlots().Count(), UndefinedSemanticSlot); }
	std::uint16_t ReadSurfaceSlot() { return readSlot(dictionary.SurfaceSlots().Count(), UndefinedSurfaceSlot); }

private:
	static constexpr int HeaderWords = 2;
	static constexpr int MaxDepth = 200; // the interpreter recurses as deep as items are nested

	const CSemanticDictionary& dictionary;
	TPosition cursor;
	CItem::CBounds open;

	TPosition take(std::size_t wordCount)
	{
		Verify(wordCount <= static_cast<std::size_t>(open.End - cursor), "a rule is cut off");
		return std::exchange(cursor, cursor + wordCount);
	}
	static void checkNumber(std::int32_t number, int count)
	{
		Verify(number >= 0 && number < count, "a rule names an object that its dictionary lacks");
	}
	template <class T>
	std::uint16_t readCodeIn(const CObjectList<T>& table)
	{
		const std::uint16_t code = ReadCode();
		checkNumber(code, table.Count());
		return code;
	}
	std::uint16_t readSlot(int count, std::uint16_t undefined);
};

inline CRuleStream::CItem::CItem(CRuleStream& stream)
	: stream(stream), outer(stream.open), start(stream.take(HeaderWords))
{
	const auto size = static_cast<std::uint32_t>(start[1]);
	Verify(size % 4 == 0 && size / 4 <= outer.End - stream.cursor, "an item of a rule has an impossible length");
	Verify(outer.Depth < MaxDepth, "the items of a rule are nested too deeply");
	stream.open = {start, stream.cursor + size / 4, outer.Depth + 1};
}

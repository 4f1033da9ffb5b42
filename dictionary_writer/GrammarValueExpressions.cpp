#include "dictionary_writer/GrammarValueExpressions.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary_writer/Grammar.h"
#include "dictionary_writer/Signs.h"

namespace DictionaryWriter {

using TKind = CGrammarValueExpression::CElement::TKind;

static CRecord word(TKind kind, std::uint32_t operand)
{
	return CRecord().Bits(3, static_cast<std::uint32_t>(kind)).Bits(29, operand);
}

class CGrammarValueExpressions::CParser {
public:
	CParser(const CGrammarValueExpressions& all, std::u16string_view text) : all(all), text(text), rest(text) {}

	CRecord Parse()
	{
		CRecord element = parseList().Element;
		check(rest.empty());
		return element;
	}

private:
	// A part that is a plain value of a category, or a choice of such values, may become a value list.
	struct CPart {
		CRecord Element;
		std::optional<TGrammarCategory> Category = {};
		std::vector<int> Values = {};
	};

	const CGrammarValueExpressions& all;
	const std::u16string_view text;
	std::u16string_view rest;

	void check(bool isRight) const { Verify(isRight, "can't read the condition " + Utf8Str(text)); }

	bool take(char16_t sign) { return TakeSign(rest, sign); }

	std::u16string_view takeName()
	{
		const std::u16string_view name = TrimmedView(rest.substr(0, rest.find_first_of(u",|()")));
		check(!name.empty());
		rest = TrimmedView(rest.substr(name.size()));
		return name;
	}

	template <class TParsePart>
	CPart parseGroup(TKind kind, char16_t separator, TParsePart parsePart)
	{
		std::vector<CPart> parts = {parsePart()};
		while (take(separator))
			parts.push_back(parsePart());
		if (kind == TKind::AnyOf)
			joinValues(parts);
		if (parts.size() == 1)
			return std::move(parts.front());

		// Most conditions fail, and values of one category tell it soonest.
		if (kind == TKind::AllOf)
			std::ranges::stable_sort(parts, {}, [](const CPart& p) { return p.Category ? p.Values.size() : INT_MAX; });
		CPart group;
		std::size_t length = 2;
		for (const CPart& part : parts)
			length += part.Element.WordCount();
		group.Element = word(kind, static_cast<std::uint32_t>(parts.size())).Int32(static_cast<std::int32_t>(length));
		for (const CPart& part : parts) {
			group.Element.Append(part.Element);
			group.Values.insert(group.Values.end(), part.Values.begin(), part.Values.end());
		}
		const bool isOneCategory = std::ranges::all_of(
			parts, [&](const CPart& part) { return part.Category && part.Category == parts.front().Category; });
		if (kind == TKind::AnyOf && isOneCategory)
			group.Category = parts.front().Category;
		return group;
	}

	// A list is tested sooner than three values one by one.
	void joinValues(std::vector<CPart>& alternatives) const
	{
		for (std::size_t i = 0; i < alternatives.size(); ++i) {
			CPart& first = alternatives[i];
			const auto isUnlike = [&](const CPart& part) { return !first.Category || part.Category != first.Category; };
			const auto alike =
				std::ranges::stable_partition(alternatives.begin() + i + 1, alternatives.end(), isUnlike);
			if (alike.size() < 2)
				continue;
			for (const CPart& other : alike)
				first.Values.insert(first.Values.end(), other.Values.begin(), other.Values.end());
			first.Element = valueList(*first.Category, first.Values);
			alternatives.erase(alike.begin(), alike.end());
		}
	}

	CPart parseList()
	{
		return parseGroup(TKind::AllOf, u',',
		                  [this] { return parseGroup(TKind::AnyOf, u'|', [this] { return parseAtom(); }); });
	}

	CPart parseAtom()
	{
		if (take(u'(')) {
			CPart inner = parseList();
			check(take(u')'));
			return inner.Category ? CPart{valueList(*inner.Category, inner.Values)} : inner;
		}
		if (take(u'~'))
			return {word(TKind::NegatedGrammeme, all.grammar.Grammeme(takeName()))};
		if (take(u'-')) {
			const TGrammarCategory category = all.grammar.Category(takeName());
			const int undefined = all.grammar.GrammemeCount(category);
			return {valueList(category, {undefined}), category, {undefined}};
		}

		const std::u16string_view name = takeName();
		if (name == u"true")
			return {word(TKind::True, 0)};
		if (name == u"false")
			return {word(TKind::False, 0)};
		if (const auto definition = all.definitions.find(name); definition != all.definitions.end())
			return {CRecord().Bits(3, static_cast<std::uint32_t>(TKind::Shared)).Reference(definition->second, 29)};
		const TGrammeme grammeme = all.grammar.Grammeme(name);
		const TGrammarCategory category = all.grammar.CategoryOf(grammeme);
		return {word(TKind::Grammeme, grammeme), category, {grammeme - all.grammar.FirstGrammeme(category)}};
	}

	CRecord valueList(TGrammarCategory category, const std::vector<int>& values) const
	{
		std::vector<std::uint32_t> mask(all.grammar.GrammemeCount(category) / 32 + 1);
		for (const int value : values)
			mask[value / 32] |= 1u << value % 32;
		CRecord element = word(TKind::ValueList, category).Int32(static_cast<std::int32_t>(2 + mask.size()));
		for (const std::uint32_t bits : mask)
			element.Int32(static_cast<std::int32_t>(bits));
		return element;
	}
};

void CGrammarValueExpressions::Define(std::u16string name, std::u16string_view condition)
{
	const CLabel element = image.Add(CParser(*this, condition).Parse());
	Verify(definitions.emplace(std::move(name), element).second, "a condition is defined twice");
}

CLabel CGrammarValueExpressions::Add(std::u16string_view condition)
{
	if (condition.empty())
		return {};
	const auto [entry, isNew] = expressions.try_emplace(std::u16string(condition));
	if (isNew) {
		const CRecord element = CParser(*this, condition).Parse();
		entry->second = image.Add(CRecord().Int32(0).Append(element)); // no machine code
	}
	return entry->second;
}

} // namespace DictionaryWriter

/*
 * Turns conditions given as text into records of 32-bit words. CParser reads the text into a tree
 * of CPart, flattening groups and joining alternatives of one category on the way, and write turns
 * the tree into words, with the members of a group behind its head. A comma asks for both sides
 * and | for one of them; | binds tighter, so a,b|c means a together with b or c. Define keeps a
 * parsed tree under a name for later conditions, and Add writes a text once and then shares its
 * record.
 */
#include "dictionary_writer/GrammarValueExpressions.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary_writer/Grammar.h"
#include "dictionary_writer/Signs.h"

#include <numeric>

namespace DictionaryWriter {

using TKind = CGrammarValueExpression::CElement::TKind;

// What a condition says, before it is written.
struct CGrammarValueExpressions::CPart {
	TKind Kind;
	int Operand = 0;                 // a grammeme, or the category of values
	std::vector<int> Values = {};    // of a grammeme its place in its category
	std::vector<CPart> Members = {}; // of a group

	// Most conditions fail, and what is soon tested tells it soonest.
	int Cost() const
	{
		// A group adds 2 to the cost of its members: a choice of two grammemes costs 2, one of a
		// grammeme and a list costs 3.
		const int own = Kind == TKind::Grammeme ? 0 : Kind == TKind::ValueList ? 1 : 2;
		return std::accumulate(Members.begin(), Members.end(), own,
		                       [](int cost, const CPart& member) { return cost + member.Cost(); });
	}
};

CGrammarValueExpressions::CGrammarValueExpressions(CImage& image, const CGrammar& grammar)
	: image(image), grammar(grammar)
{
}
// Defaulted here, where CPart is complete, because the definitions hold such parts.
CGrammarValueExpressions::~CGrammarValueExpressions() = default;

class CGrammarValueExpressions::CParser {
public:
	CParser(const CGrammarValueExpressions& all, std::u16string_view text) : all(all), text(text), rest(text) {}

	CPart Parse()
	{
		CPart part = parseList();
		// Something left over is an error, such as the bracket in a).
		check(rest.empty());
		return part;
	}

private:
	const CGrammarValueExpressions& all;
	const std::u16string_view text;
	std::u16string_view rest;

	void check(bool isRight) const { Verify(isRight, "can't read the condition " + Utf8Str(text)); }

	bool take(char16_t sign) { return TakeSign(rest, sign); }

	std::u16string_view takeName()
	{
		// Only these four signs end a name, so blanks, ~ and - inside it belong to it.
		const std::u16string_view name = TrimmedView(rest.substr(0, rest.find_first_of(u",|()")));
		check(!name.empty());
		rest = TrimmedView(rest.substr(name.size()));
		return name;
	}

	// A member that is such a group itself adds its own members.
	template <class TParsePart>
	CPart parseGroup(TKind kind, char16_t separator, TParsePart parsePart)
	{
		std::vector<CPart> members;
		do {
			CPart part = parsePart();
			// This makes (a,b),c one group of three.
			if (part.Kind == kind)
				std::ranges::move(part.Members, std::back_inserter(members));
			else
				members.push_back(std::move(part));
		} while (take(separator));
		// Parts of equal cost keep the order of the text.
		if (kind == TKind::AnyOf)
			joinValues(members);
		else
			std::ranges::stable_sort(members, {}, &CPart::Cost);
		// A group of one gives way to its member, so a plain name passes through both levels of
		// parseList unchanged.
		return members.size() == 1 ? std::move(members.front()) : CPart{.Kind = kind, .Members = std::move(members)};
	}

	std::optional<TGrammarCategory> categoryOf(const CPart& part) const
	{
		if (part.Kind == TKind::Grammeme)
			return all.grammar.CategoryOf(part.Operand);
		return part.Kind == TKind::ValueList ? std::optional<TGrammarCategory>(part.Operand) : std::nullopt;
	}

	// A list is tested sooner than three values one by one.
	void joinValues(std::vector<CPart>& alternatives, int leastCount = 3) const
	{
		for (std::size_t i = 0; i < alternatives.size(); ++i) {
			CPart& first = alternatives[i];
			const std::optional<TGrammarCategory> category = categoryOf(first);
			const auto isUnlike = [&](const CPart& part) { return !category || categoryOf(part) != category; };
			// In a|x|b|c, with a, b and c of one category, b and c move behind x, give their
			// values to a and are erased. A list and x remain.
			const auto alike =
				std::ranges::stable_partition(alternatives.begin() + i + 1, alternatives.end(), isUnlike);
			// A part without a category has nothing alike, and 1 is below either least count, so
			// the category is set wherever it is read below.
			if (std::ssize(alike) + 1 < leastCount)
				continue;
			for (const CPart& other : alike)
				std::ranges::copy(other.Values, std::back_inserter(first.Values));
			first.Kind = TKind::ValueList;
			first.Operand = *category;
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
			// In brackets two alternatives are enough for a list. If it is then the only member,
			// it replaces the group.
			if (inner.Kind == TKind::AnyOf)
				joinValues(inner.Members, 2);
			return inner.Members.size() == 1 ? std::move(inner.Members.front()) : inner;
		}
		if (take(u'~'))
			return {.Kind = TKind::NegatedGrammeme, .Operand = all.grammar.Grammeme(takeName())};
		if (take(u'-')) {
			// The undefined value has the place behind the last grammeme: 3 in a category with the
			// places 0 to 2.
			const TGrammarCategory category = all.grammar.Category(takeName());
			return {.Kind = TKind::ValueList, .Operand = category, .Values = {all.grammar.GrammemeCount(category)}};
		}

		const std::u16string_view name = takeName();
		if (name == u"true")
			return {.Kind = TKind::True};
		if (name == u"false")
			return {.Kind = TKind::False};
		// A definition hides a grammeme of the same name, and true and false come before both.
		if (const auto definition = all.definitions.find(name); definition != all.definitions.end())
			return definition->second;
		const TGrammeme grammeme = all.grammar.Grammeme(name);
		const int value = grammeme - all.grammar.FirstGrammeme(all.grammar.CategoryOf(grammeme));
		return {.Kind = TKind::Grammeme, .Operand = grammeme, .Values = {value}};
	}
};

CRecord CGrammarValueExpressions::write(const CPart& part) const
{
	const auto begin = [&](std::size_t operand) {
		return CRecord().Bits(3, static_cast<std::uint32_t>(part.Kind)).Bits(29, static_cast<std::uint32_t>(operand));
	};
	switch (part.Kind) {
	case TKind::ValueList: {
		// Leaves room for the undefined value: 31 grammemes need one word, 32 need two.
		std::vector<std::uint32_t> mask(grammar.GrammemeCount(part.Operand) / 32 + 1);
		for (const int value : part.Values)
			mask[value / 32] |= 1u << value % 32;
		CRecord list = begin(part.Operand).Int32(static_cast<std::int32_t>(2 + mask.size()));
		for (const std::uint32_t bits : mask)
			list.Int32(static_cast<std::int32_t>(bits));
		return list;
	}
	case TKind::AllOf:
	case TKind::AnyOf: {
		CRecord members;
		for (const CPart& member : part.Members)
			members.Append(write(member));
		// The length includes the two words before the members: two grammemes of one word each
		// make 4.
		return begin(part.Members.size()).Int32(static_cast<std::int32_t>(2 + members.WordCount())).Append(members);
	}
	default:
		return begin(part.Operand);
	}
}

void CGrammarValueExpressions::Define(std::u16string name, std::u16string_view condition)
{
	// The condition is parsed before it is stored, so it can't refer to itself, and the
	// definitions that it uses must come first.
	const bool isNew = definitions.emplace(std::move(name), CParser(*this, condition).Parse()).second;
	Verify(isNew, "a condition is defined twice");
}

CLabel CGrammarValueExpressions::Add(std::u16string_view condition)
{
	if (condition.empty())
		return {};
	// The exact text is the key, so a,b and a, b get separate records. A later Define doesn't
	// change what is already written.
	const auto [entry, isNew] = expressions.try_emplace(std::u16string(condition));
	if (isNew) {
		const CPart part = CParser(*this, condition).Parse();
		entry->second = image.Add(CRecord().Int32(0).Append(write(part))); // no machine code
	}
	return entry->second;
}

} // namespace DictionaryWriter

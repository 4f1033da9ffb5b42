/*
 * Tests the search for the best order of a verb's children in two ways. Hand-written rows give the
 * expected order and its quality as text; random rules and rows are compared with a search that
 * tries every permutation and every place for the core. That second opinion comes from a small
 * recursive reader, which shares the notation's parser with the engine but not the search. A
 * helper turns a line of source text into a task and has to outlive it, since the children point
 * to nodes that the helper owns.
 */
#include "synthesis/word_order/OrderSearch.h"
#include "synthesis/word_order/OrderCompletion.h"

#include "context/EngineContext.h"
#include "dictionary_writer/OrderNotation.h"
#include "support/OrderGrammar.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <sstream>

namespace {

using DictionaryWriter::COrderPlace;
using DictionaryWriter::COrderTerm;
using TSearch = COrderTask::TSearch;

// How an order rule takes a row of children, worked out from its notation alone.
class CNotationReader {
public:
	using CRow = std::span<const std::string>;

	explicit CNotationReader(std::u16string_view order) : places(DictionaryWriter::ParseOrder(order)) {}

	CQuality Rate(CRow left, CRow right) const
	{
		return ratePlaces(places.Left, left) + ratePlaces(places.Right, right);
	}

private:
	const DictionaryWriter::COrderPlaces places;

	// The best way to share a row out among terms, each of which is rated with its part.
	template <class T, class TRate>
	static CQuality shareOut(std::span<const T> terms, CRow row, std::size_t least, TRate rate)
	{
		if (terms.empty())
			return row.empty() ? CQuality() : ImpossibleQuality;
		CQuality best = ImpossibleQuality;
		// The first term takes a prefix of the row and the rest is shared out recursively. For
		// Subject, Object and the row {Object}: with least 0, Subject takes nothing and Object
		// fits, which gives 0; with least 1, Subject has to take the only child and the result is
		// impossible.
		for (std::size_t taken = least; taken <= row.size(); ++taken)
			best = std::max(best, rate(terms[0], row.first(taken)) +
			                          shareOut(terms.subspan(1), row.subspan(taken), least, rate));
		return best;
	}
	static CQuality ratePlaces(std::span<const COrderPlace> places, CRow row)
	{
		return shareOut(places, row, 0, [](const COrderPlace& place, CRow part) { return rateTerm(place.Term, part); });
	}
	static CQuality rateTerm(const COrderTerm& term, CRow row)
	{
		using enum COrderElement::TKind;
		const std::span<const COrderTerm> members = term.Members;
		CQuality best = ImpossibleQuality;
		// Nothing to take costs nothing, whatever the term. This is also how a sequence may be
		// left out as a whole.
		if (row.empty()) {
			best = CQuality();
		} else if (members.empty()) {
			const std::string name = Utf8Str(term.Name);
			if (std::ranges::all_of(row, [&](const std::string& child) { return child == name; }))
				best = CQuality();
		} else if (term.Kind == FreeGroup) {
			std::vector<COrderTerm> all;
			flatten(term, CQuality(), all);
			best = rateFreely(all, row, 0);
		} else if (term.Kind == RepeatableChoice) {
			// The whole row goes to one alternative: (Subject | Object) takes two Subjects, but
			// not a Subject and an Object.
			for (const COrderTerm& member : members)
				best = std::max(best, rateTerm(member, row));
		} else {
			// The comparison becomes the least number of children per member: 1 in a sequence,
			// where each member has to be filled, 0 in other ordered groups.
			best = shareOut(members, row, term.Kind == Sequence, rateTerm);
		}
		// Weights count by child: Object -1000 costs -2000 with two Objects, and the empty row
		// stays at 0.
		return best + CQuality(term.Weight) * static_cast<int>(row.size());
	}
	// A free group inside another one is no unit.
	static void flatten(const COrderTerm& group, CQuality weight, std::vector<COrderTerm>& all)
	{
		for (const COrderTerm& member : group.Members) {
			if (!member.Members.empty() && member.Kind == COrderElement::TKind::FreeGroup) {
				// Weights add up on the way down because the inner group vanishes: in {Subject,
				// {Object -50, Rest} -100} Object ends at -150 and Rest at -100. The weight of the
				// outermost group isn't passed in, as rateTerm adds it itself.
				flatten(member, weight + CQuality(member.Weight), all);
				continue;
			}
			all.push_back(member);
			all.back().Weight += weight.Units();
		}
	}
	// Other groups are used once, single slots child by child.
	static CQuality rateFreely(std::span<const COrderTerm> members, CRow row, unsigned used)
	{
		CQuality best = row.empty() ? CQuality() : ImpossibleQuality;
		for (std::size_t i = 0; i < members.size(); ++i) {
			const bool isGroup = !members[i].Members.empty();
			// A bit of used is set once the group at that index has had its turn; single slots
			// leave theirs at 0 and may come back, one child at a time. Taking at least one child
			// shortens the row, so the recursion ends. There can't be more members than unsigned
			// has bits.
			for (std::size_t taken = 1; taken <= row.size() && (isGroup || taken == 1) && (used >> i & 1) == 0; ++taken)
				best = std::max(best, rateTerm(members[i], row.first(taken)) +
				                          rateFreely(members, row.subspan(taken), used | unsigned(isGroup) << i));
		}
		return best;
	}
};

// A verb under some order rules. Its children are written as they stood in the source text, with the number of their
// words if that isn't 1, and the only side where they can stand: "Object4 core <Subject".
class COrderedVerb {
public:
	explicit COrderedVerb(const COrderGrammar::CRules& rules)
	{
		// The slot is added before Compile, as rules name it. The calculator can't be made until
		// the dictionary is compiled, hence the optional.
		grammar.Slots.push_back({u"Rest"});
		grammar.Compile(rules);
		calculator.emplace(*grammar.Dictionary());
		value = grammar.Value({u"Statement"});
	}

	COrderTask Describe(const std::string& source, TSearch search)
	{
		COrderTask task = {.Calculator = *calculator,
		                   .Search = search,
		                   .GrammarValue = value,
		                   .Class = *grammar.Dictionary()->GetClass(0)};
		std::istringstream words(source);
		const int head = static_cast<int>(source.find("core"));
		for (std::string word; words >> word;) {
			// After the last word the stream is at its end and tellg gives -1, so the length of
			// the text stands in. In "Object core Subject" that gives 19 - 7 = 12 for Subject,
			// behind core at 7.
			const int position = static_cast<int>(words.tellg() == -1 ? source.size() : std::size_t(words.tellg())) -
			                     static_cast<int>(word.size());
			if (word != "core")
				task.Children.push_back(describeChild(word, position, head));
		}
		task.ChildCount = task.Children.size();
		return task;
	}

	// "Subject core Object -307"; "no" where there is no order.
	std::string Order(const std::string& source, TSearch search = TSearch::Thorough)
	{
		CChildrenOrder order;
		const COrderTask task = Describe(source, search);
		const CQuality quality = Search(task, order);
		// Empty Placements stand for no order, so the source text needs at least one child. The
		// number leaves out the price of changing sides: "Object core Subject" becomes "Subject
		// core Object" at 0, though each child has a penalty of -210.
		return order.Placements.empty() ? "no" : TextOf(order) + " " + std::to_string(quality.Units());
	}
	CQuality Search(const COrderTask& task, CChildrenOrder& order) const
	{
		const auto noExtras = [](const CChildrenOrder&) { return CQuality(); };
		return SearchBestOrder(task, *grammar.Verbs().GetCommunicativeParadigm(), noExtras, order);
	}
	// All orders that a rule allows are tried.
	CQuality FindBestByForce(const COrderTask& task, const CNotationReader& rule) const
	{
		const int count = task.Children.size();
		std::vector<int> row(count);
		std::iota(row.begin(), row.end(), 0);
		CQuality best = ImpossibleQuality;
		do {
			std::vector<std::string> names;
			CQuality inversions;
			for (int later = 0; later < count; ++later) {
				const COrderedChild& child = task.Children[row[later]];
				names.push_back(grammar.SlotName(child.SurfaceSlot));
				// The pairs don't depend on where the core stands, so their sum serves for every
				// split below.
				for (int earlier = 0; earlier < later; ++earlier)
					inversions += CalculateInversionPenalty(task.Children[row[earlier]], child);
			}
			for (int leftCount = 0; leftCount <= count; ++leftCount) {
				const CNotationReader::CRow all = names;
				CQuality quality = inversions + rule.Rate(all.first(leftCount), all.subspan(leftCount));
				for (int i = 0; i < count; ++i) {
					const COrderedChild& child = task.Children[row[i]];
					// A child pays on the side where it didn't stand in the source. CanBeLeft and
					// CanBeRight aren't looked at, so this holds for texts without < or >, as
					// MakeSource writes them.
					quality += i < leftCount ? child.LeftSidePenalty : child.RightSidePenalty;
				}
				best = std::max(best, quality);
			}
		} while (std::ranges::next_permutation(row).found);
		return best;
	}

	std::string TextOf(const CChildrenOrder& order) const
	{
		std::string text;
		// Runs one step beyond the last child, so that the core can come last.
		for (int i = 0; i <= static_cast<int>(order.Placements.size()); ++i) {
			text += i == order.LeftCount ? " core" : "";
			if (i < static_cast<int>(order.Placements.size()))
				text += " " + nameOf(*order.Placements[i].Child);
		}
		return text.substr(1);
	}

private:
	CEngineContext context;
	const CEngineContextScope contextScope{context};
	COrderGrammar grammar;
	std::optional<CQualityCalculator> calculator;
	CGrammarValueSet value;
	std::vector<std::unique_ptr<CConstituent>> nodes;

	std::string nameOf(const COrderedChild& child) const
	{
		return grammar.SlotName(child.SurfaceSlot) + (child.Size == 1 ? "" : std::to_string(child.Size));
	}
	COrderedChild describeChild(std::string word, int position, int head)
	{
		COrderedChild child;
		child.Child = nodes.emplace_back(CConstituent::ConstructWithDictionary(*grammar.Dictionary())).get();
		child.CanBeRight = word[0] != '<';
		child.CanBeLeft = word[0] != '>';
		word.erase(0, !child.CanBeRight || !child.CanBeLeft);
		const std::size_t digits = std::min(word.find_first_of("0123456789"), word.size());
		child.Size = digits < word.size() ? std::stoi(word.substr(digits)) : 1;
		const std::string name = word.substr(0, digits);
		child.SurfaceSlot = grammar.Description.SurfaceSlots.Slot(std::u16string(name.begin(), name.end()));
		child.SourcePosition = position;
		// Longer children are dearer to move: -210 for one word, -240 for Object4. The penalty
		// goes to the side across the core from where the child stood.
		child.InversionPenalty = CQuality(-200 - 10 * child.Size);
		(position < head ? child.RightSidePenalty : child.LeftSidePenalty) = child.InversionPenalty;
		return child;
	}
};

TEST(OrderSearch, FollowsTheRules)
{
	struct CCase {
		const char16_t* Order;
		std::vector<std::pair<const char*, const char*>> Rows; // the source text, the best order
	};
	// In the rule with -1000 and -50 the penalty for moving decides: Object leaves the left side,
	// where it would pay 1000, while Subject stays on the right at -50 because going left would
	// cost 210.
	const CCase cases[] = {
		{u"Subject, core, Object, Adverbial",
	     {{"Object core Subject", "Subject core Object 0"},
	      {"Adverbial Object Subject core", "Subject core Object Adverbial 0"},
	      {"core Adverbial2 Adverbial", "core Adverbial2 Adverbial 0"}}},
		// What rules leave open is as in the source text.
		{u"{Subject, Object}, core, {Subject, Object, Adverbial}",
	     {{"Object Subject core", "Object Subject core 0"},
	      {"Subject core Adverbial Object", "Subject core Adverbial Object 0"},
	      {">Subject >Object core", "core Subject Object 0"}}},
		{u"{Subject, Object -1000}, core, {Subject -50, Object}",
	     {{"Object Subject core", "Subject core Object 0"}, {"core Subject Object", "core Subject Object -50"}}},
		{u"core, (Subject | Object), Adverbial, (Object | Subject)",
	     {{"core Object Adverbial Subject", "core Object Adverbial Subject 0"},
	      {"core Subject Object", "core Subject Object 0"}}},
		// All or none of a sequence, and nothing between.
		{u"(Subject + Object), core, {Subject, Object, Adverbial}",
	     {{"core Subject Object", "core Subject Object 0"},
	      {"Object Subject core Adverbial", "Subject Object core Adverbial 0"},
	      {"core Subject", "core Subject 0"}}},
		{u"Subject[Pronoun], core, Object, Subject", {{"Subject core Object", "Subject core Object 0"}}},
		// Conditions on the word: a place that it doesn't have need not be filled.
		{u"Subject if[Question]!, core, Object", {{"core Object", "core Object 0"}}},
		{u"Subject if[Question], core, Subject", {{"Subject core", "core Subject 0"}}},
		{u"Subject!, core, Object, Subject",
	     {{"core Object", "no"}, {"core Object Subject", "Subject core Object 0"}}}};
	for (const CCase& test : cases) {
		// The verb's value is Statement, so the second rule, for Command, takes no part and
		// test.Order decides alone.
		COrderedVerb verb({{u"Only", test.Order}, {u"Rest", u"{Subject, Object, Adverbial, Rest}, core", u"Command"}});
		for (const auto& [source, order] : test.Rows)
			EXPECT_EQ(verb.Order(source), order) << Utf8Str(test.Order) << ": " << source;
	}
}

// No rule here speaks of "Rest" or "Adverbial".
TEST(OrderSearch, AddsChildrenWithoutAPlace)
{
	// Each child without a place costs -5120, so two of them make -10240. Such a child stays on
	// its side of the core unless a mark forbids it: <Rest goes left from behind the core.
	constexpr std::pair<const char*, const char*> cases[] = {
		{"Subject Rest core Object", "Subject Rest core Object -5120"},
		{"Rest Subject core Object", "Rest Subject core Object -5120"},
		{"core Object Rest", "core Object Rest -5120"},
		{"core Rest Object", "core Rest Object -5120"},
		{"core Object <Rest", "Rest core Object -5120"},
		{">Rest Subject core Object", "Subject core Rest Object -5120"},
		{"Adverbial Subject Rest core", "Adverbial Subject Rest core -10240"},
		{"Rest core Adverbial", "Rest core Adverbial -10240"},
		{"Object Rest core Subject", "Rest Subject core Object -5120"}};
	COrderedVerb verb(
		{{u"Only", u"Subject, core, Object"}, {u"Other", u"core, {Subject, Object, Adverbial, Rest}", u"Command"}});
	for (const auto& [source, order] : cases)
		EXPECT_EQ(verb.Order(source), order) << source;

	// Who stays on one side is not charged for having changed it.
	const COrderTask task = verb.Describe("Rest Subject core Object", TSearch::Thorough);
	CChildrenOrder order;
	const CQuality ofPlaces = verb.Search(task, order);
	EXPECT_EQ(ofPlaces, SumOrderQuality(task, order));
}

class CRandomOrders {
public:
	// On a side each slot has one place.
	std::u16string MakeRule()
	{
		std::vector<std::u16string> left, right;
		for (const char16_t* const slot : {u"Subject", u"Object", u"Adverbial", u"Rest"}) {
			// 1 to 3, read as bits for left and right, so a slot gets a place on at least one
			// side.
			const int sides = 1 + roll(3);
			if ((sides & 1) != 0)
				left.push_back(slot + makeWeight());
			if ((sides & 2) != 0)
				right.push_back(slot + makeWeight());
		}
		return makeSide(left, u"", u", ") + u"core" + makeSide(right, u", ", u"");
	}
	std::string MakeSource()
	{
		constexpr const char* slots[] = {"Subject", "Object", "Adverbial", "Rest"};
		std::vector<std::string> words = {"core"};
		for (int count = 1 + roll(4); count > 0; --count)
			words.insert(words.begin() + roll(words.size() + 1), slots[roll(4)] + std::to_string(1 + roll(9)));
		std::string text;
		for (const std::string& word : words)
			text += " " + word;
		return text;
	}

private:
	std::mt19937 random{7};

	int roll(std::size_t count) { return static_cast<int>(random() % count); }
	std::u16string makeWeight()
	{
		const std::string units = std::to_string(50 * (1 + roll(20)));
		return roll(2) == 0 ? u"" : u" -" + std::u16string(units.begin(), units.end());
	}
	std::u16string makeSide(std::vector<std::u16string> terms, std::u16string_view before, std::u16string_view behind)
	{
		std::ranges::shuffle(terms, random);
		// Up to two groupings, the second of which may wrap the first. A grouping needs two terms,
		// or roll would divide by zero in joinSome.
		for (int groups = roll(3); groups > 0 && terms.size() > 1; --groups)
			joinSome(terms);
		std::u16string text;
		for (const std::u16string& term : terms)
			text.append(before).append(term).append(behind);
		return text;
	}
	void joinSome(std::vector<std::u16string>& terms)
	{
		// The range stays inside: with 4 terms and first = 1, count is 2 or 3, so first + count is
		// at most 4.
		const std::size_t first = roll(terms.size() - 1), count = 2 + roll(terms.size() - first - 1);
		const auto begin = terms.begin() + first, end = begin + count;
		// A sequence is made of single slots only; with a group among the terms the draw stops
		// before the last separator.
		const bool isFlat =
			std::none_of(begin, end, [](const auto& term) { return term.find_first_of(u"({") != term.npos; });
		constexpr const char16_t* separators[] = {u", ", u", ", u" | ", u" + "};
		const int kind = roll(isFlat ? 4 : 3);
		std::u16string group = kind == 0 ? u"{" : u"(";
		for (auto term = begin; term != end; ++term)
			group += (term == begin ? u"" : separators[kind]) + *term;
		*begin = group + (kind == 0 ? u"}" : u")") + makeWeight();
		terms.erase(begin + 1, end);
	}
};

TEST(OrderSearch, FindsTheBestOfAllOrders)
{
	constexpr int roundCount = 60, rowCount = 40;
	CRandomOrders random;
	int comparedCount = 0;
	for (int round = 0; round < roundCount; ++round) {
		const std::u16string rules[] = {random.MakeRule(), random.MakeRule()};
		const CNotationReader first(rules[0]), second(rules[1]);
		COrderedVerb verb({{u"First", rules[0]}, {u"Second", rules[1]}});
		for (int row = 0; row < rowCount; ++row) {
			const std::string source = random.MakeSource();
			SCOPED_TRACE(Utf8Str(rules[0] + u" or " + rules[1]) + ":" + source);
			const COrderTask task = verb.Describe(source, TSearch::Thorough);
			CChildrenOrder order;
			verb.Search(task, order);
			// A row is left out if a child had to be put in without a place, since the reader
			// rates that as impossible. An empty result passes this check and is compared as
			// ImpossibleQuality.
			if (!std::ranges::all_of(order.Placements, &COrderPlacement::IsPlaced))
				continue; // a sequence wants a child that isn't there
			const CQuality found = order.Placements.empty() ? ImpossibleQuality : SumOrderQuality(task, order);
			// Both rules apply, so the better of the two is expected. SumOrderQuality is used
			// above because the search by force includes inversions and side changes as well.
			EXPECT_EQ(found, std::max(verb.FindBestByForce(task, first), verb.FindBestByForce(task, second)));
			++comparedCount;
		}
	}
	// Guards against a test that skips nearly everything: more than 1200 of the 2400 rows have to
	// be compared.
	EXPECT_GT(comparedCount, roundCount * rowCount / 2);
}

} // namespace

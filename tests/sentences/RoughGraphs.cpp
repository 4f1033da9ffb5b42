/*
 * Checks the rough graphs that are built before a sentence gets its final tree: they may hold too
 * many links, but must not lack those of the right tree. CRoughTreeFinder reads such a tree from a
 * short notation and follows it through a graph, keeping all readings that still fit. Tables of
 * English and Russian sentences are checked this way after each pass of the engine's profile. The
 * remaining tests look at single decisions: when a subject is refused, when conjuncts and shared
 * dependents are dropped, and what happens with unknown words, lone signs and endless text.
 */
#include "dictionary/rules/ConjunctionRule.h"
#include "support/AnalysedSentence.h"

#include <gtest/gtest.h>

namespace {

// Looks for a tree among the links of a rough graph:
//     sleep(Subject cats(Attribute Old) +And dogs(Conjunction and, &Attribute Old))
// Conjuncts are joined by "+" and the first word of their rule; "&" marks what a conjunct shares with another one.
// A word must have all its links in one reading, and that must be able to begin and end where its phrase does.
class CRoughTreeFinder {
public:
	// The graph is kept by reference and must outlive the finder. One finder can be asked about
	// several trees, since FindLack resets the rest of the state.
	explicit CRoughTreeFinder(const CGenericConstituentsGraph& graph) : graph(graph) {}

	// The first thing that the graph lacks; empty if it holds the tree.
	std::string FindLack(std::string_view tree)
	{
		// The view is eaten from the front while the tree is read, so its characters must stay in
		// place until the search is over.
		text = tree;
		lack.clear();
		readPhrase();
		return lack;
	}

private:
	// One reading of the part of the tree read so far. Begin and End start as the core of the head
	// and widen with each child of its own. LastChild is the child that a following "+" is
	// compared with.
	struct CPhrase {
		const CGenericConstituent* Head;
		int Begin;
		int End;
		const CGenericConstituent* LastChild = nullptr;
	};
	using TPhrases = std::vector<CPhrase>;

	// What the notation says about a link, apart from the child itself. A chain of conjuncts uses
	// one CLink for all its members, and just the rule changes from one to the next.
	struct CLink {
		std::string Slot;
		bool IsShared;
		std::string Rule = {}; // that joins the child to the one before it
	};

	const CGenericConstituentsGraph& graph;
	std::string_view text;
	std::string lack;

	// Commas and blanks before the sign are dropped even if the sign is not there. An empty sign
	// therefore skips separators and does nothing else. At the end of the text nothing is found,
	// and the minimum keeps the removal within its size.
	bool skip(std::string_view sign)
	{
		text.remove_prefix(std::min(text.find_first_not_of(", "), text.size()));
		const bool isThere = text.starts_with(sign);
		text.remove_prefix(isThere ? sign.size() : 0);
		return isThere;
	}

	// The mark of an item, "(1)", is a name too.
	std::string readName()
	{
		skip("");
		// A name ends before a bracket, comma or blank, so "cats(Attribute Old)" gives "cats" and
		// leaves the bracket for readPhrase. If the text begins with a bracket, as in "(1)",
		// everything up to the closing one is the name.
		const std::string name(text.substr(0, text.starts_with('(') ? text.find(')') + 1 : text.find_first_of("(), ")));
		text.remove_prefix(name.size());
		return name;
	}

	void demand(const TPhrases& phrases, const std::string& what)
	{
		// Once the readings are used up, all later steps find nothing either. Reading still goes
		// on to the end, but the first thing missing is kept, because the others may just follow
		// from it.
		if (phrases.empty() && lack.empty())
			lack = what;
	}

	// Reads a word with all that hangs on it, calling itself for each child. The list of readings
	// is narrowed link by link, so a link counts only for readings that have all the earlier ones
	// too.
	TPhrases readPhrase()
	{
		const std::string name = readName();
		TPhrases phrases;
		// A name may fit several constituents: in "The man saw the saw." a search for "saw" can
		// find the verb as well as the noun. All of them start as readings, and the links decide.
		for (const CGenericConstituent* const word : CTestSentence::Find(graph, name))
			phrases.push_back({word, word->CoreBegin, word->CoreEnd});
		// The bracket has to follow the name at once. skip() alone would pass over blanks and
		// commas first and could take a bracket that belongs to something else.
		const bool hasChildren = text.starts_with('(') && skip("(");
		demand(phrases, "the word " + name);

		while (hasChildren && !skip(")")) {
			const bool isShared = skip("&");
			CLink link = {readName(), isShared};
			phrases = addChild(phrases, link, readPhrase());
			demand(phrases, "the link " + name + " " + link.Slot);
			// A conjunct goes into the same slot as the child before it. In "Subject cats +And
			// dogs", the dogs must be attached as a subject too, and must also be joined to the
			// cats by a rule whose name begins with "And".
			while (skip("+")) {
				link.Rule = readName();
				phrases = addChild(phrases, link, readPhrase());
				demand(phrases, "the conjunct in " + name + " " + link.Slot);
			}
		}
		// The extent is known just now, with all children attached. A reading is dropped if its
		// head can't begin at the leftmost or end at the rightmost position that it has reached.
		std::erase_if(phrases, [](const CPhrase& phrase) {
			return !phrase.Head->CanBeginAt(phrase.Begin) || !phrase.Head->CanEndAt(phrase.End);
		});
		demand(phrases, "the extent of " + name);
		return phrases;
	}

	// Tries each reading of the parent with each reading of the child. Two parents and three
	// children can give up to six new readings, and none if no pair has the link.
	TPhrases addChild(const TPhrases& parents, const CLink& link, const TPhrases& children) const
	{
		TPhrases grown;
		for (const CPhrase& parent : parents) {
			for (const CPhrase& child : children) {
				// The rule is empty for the first child of a slot, which has no conjunct to agree
				// with. A "+" needs an earlier child without "&", because a shared one does not
				// become LastChild.
				if (!fills(*parent.Head, link, *child.Head) ||
				    (!link.Rule.empty() && !areConjuncts(*parent.LastChild, link.Rule, *child.Head)))
					continue;
				// A shared child stands in the phrase of another conjunct, so it widens nothing
				// here. In "Old cats and dogs", the phrase of "dogs" begins at "and", although
				// "Old" belongs to it as well.
				grown.push_back(link.IsShared ? parent
				                              : CPhrase{parent.Head, std::min(parent.Begin, child.Begin),
				                                        std::max(parent.End, child.End), child.Head});
			}
		}
		return grown;
	}

	// Children of its own and shared ones are kept in separate sets and marked separately in the
	// filler table. The child must be in the right set and also have the right mark in a live slot
	// of the given name, since the set alone does not tell the slot.
	static bool fills(const CGenericConstituent& parent, const CLink& link, const CGenericConstituent& child)
	{
		if (!(link.IsShared ? parent.SecondChildren : parent.Children).Contains(child.Id))
			return false;
		return std::ranges::any_of(parent.Model->ChildSlots, [&](const CGenericChildSlot& slot) {
			return slot.IsLive() && Utf8Str(GetDebugInfoOf(&slot.GetSlot()).Name()) == link.Slot &&
			       (link.IsShared ? parent.SlotFillerTable.IsShared(child.Id, slot.Index)
			                      : parent.IsAttached(child.Id, slot.Index));
		});
	}

	// The link has to be there in two ways: the right word lists the left one as a conjunct, and
	// the pair has a common rule of that name. Comparing just the beginning of the name lets the
	// notation use a single word for it.
	bool areConjuncts(const CGenericConstituent& left, std::string_view rule, const CGenericConstituent& right) const
	{
		CDynamicBitSet rules;
		left.GetConjunctionRulesWith(right, rules);
		return right.LeftConjuncts.Contains(left.Id) && std::ranges::any_of(rules, [&](int number) {
				   return Utf8Str(GetDebugInfoOf(graph.Dictionary.ConjunctionRules()[number]).Name()).starts_with(rule);
			   });
	}
};

struct CSentenceAndTree {
	std::u16string_view Text;
	std::string_view Tree; // below the sentence
};

// A tree must be found after each pass, so a failure names the pass that lost a link and prints
// what the graph still has.
void expectTreesInRoughGraphs(std::uint16_t language, std::initializer_list<CSentenceAndTree> sentences)
{
	using enum CGenericGraphBuilder::TPass;
	for (const auto& [text, tree] : sentences) {
		CTestSentence sentence(text, language);
		sentence.InitialGraph();
		CEngineProfile& profile = sentence.Context.Profile;
		// With two passes, the first is built to be kept for the next and the second as the last.
		// Each graph is searched before the next one is built.
		for (int pass = 0; pass < profile.NumberOfPasses(); ++pass) {
			profile.SetPass(pass);
			const auto graph = sentence.Builder().Build(pass + 1 < profile.NumberOfPasses() ? KeepForNext : Last);
			// The tables leave out the sentence node, and it is put around each tree here. An
			// empty answer means that nothing is missing.
			EXPECT_EQ(CRoughTreeFinder(*graph).FindLack("#Sentence(" + std::string(tree) + ")"), "")
				<< Utf8Str(text) << " Pass " << pass << " has "
				<< testing::PrintToString(CTestSentence::LinksOf(*graph));
		}
	}
}

TEST(RoughGraphs, HoldTheTreesOfEnglishSentences)
{
	// Where a text has two sentences, the tree is that of the first. "Dr. Brown came at 9:30. He
	// saw the teacher." therefore also shows that the dot of the title does not end the sentence.
	// In "The girl buys and reads the book." each verb holds one noun itself and shares the other:
	// the girl hangs on "buys", the book on "reads".
	expectTreesInRoughGraphs(
		English,
		{{u"The cat sleeps.", "Clause sleeps(Subject cat(Determiner The))"},
	     {u"The cats sleep.", "Clause sleep(Subject cats(Determiner The))"},
	     {u"The dog sees the cat.", "Clause sees(Subject dog(Determiner The), Object cat(Determiner the))"},
	     {u"Old dogs see small cats.", "Clause see(Subject dogs(Attribute Old), Object cats(Attribute small))"},
	     {u"The girl reads a book in the garden.", "Clause reads(Subject girl(Determiner The), Object book(Determiner "
	                                               "a), Inside garden(Preposition in, Determiner the))"},
	     {u"The boy gives the girl a flower.", "Clause gives(Subject boy(Determiner The), IndirectObject "
	                                           "girl(Determiner the), Object flower(Determiner a))"},
	     {u"The teacher's book lies on the table.", "Clause lies(Subject book(Possessor teacher's(Determiner The)), "
	                                                "Surface table(Preposition on, Determiner the))"},
	     {u"Five books lie on the table.",
	      "Clause lie(Subject books(Quantity Five), Surface table(Preposition on, Determiner the))"},
	     {u"Dr. Brown came at 9:30. He saw the teacher.",
	      "Clause came(Subject Brown(Title Dr.), Time 9:30(Preposition at))"},
	     {u"He saw the teacher.", "Clause saw(Subject He, Object teacher(Determiner the))"},
	     {u"The girl opened the letter. It was short.",
	      "Clause opened(Subject girl(Determiner The), Object letter(Determiner the))"},
	     {u"It was short.", "Clause short(Subject It, Auxiliary was)"},
	     {u"The man saw the saw.", "Clause saw(Subject man(Determiner The), Object saw(Determiner the))"},
	     {u"The boat lay at the bank of the river.",
	      "Clause lay(Subject boat(Determiner The), Nearness bank(Preposition at, Determiner the, Owner "
	      "river(Preposition of, Determiner the)))"},
	     {u"The teacher took money from the bank.",
	      "Clause took(Subject teacher(Determiner The), Object money, Origin bank(Preposition from, Determiner the))"},
	     {u"Old cats and dogs sleep in the garden.",
	      "Clause sleep(Subject cats(Attribute Old) +And dogs(Conjunction and, &Attribute Old), Inside "
	      "garden(Preposition in, Determiner the))"},
	     {u"Both the boy and the girl sleep.",
	      "Clause sleep(Subject boy(Conjunction Both, Determiner the) +Both girl(Conjunction and, Determiner the))"},
	     {u"The girl buys and reads the book.", "Clause buys(Subject girl(Determiner The), &Object book) +And "
	                                            "reads(Conjunction and, &Subject girl, Object book(Determiner the))"},
	     {u"She reads the letter, and he writes the answer.",
	      "Clause reads(Subject She, Object letter(Determiner the)) +Side writes(Conjunction and, Subject he, Object "
	      "answer(Determiner the))"},
	     {u"The boy wants to read the book.", "Clause wants(Subject boy(Determiner The), Infinitive "
	                                          "read(InfinitiveMarker to, Object book(Determiner the)))"},
	     {u"The teacher asks the girl to write the answer.",
	      "Clause asks(Subject teacher(Determiner The), Object girl(Determiner the), Infinitive write(InfinitiveMarker "
	      "to, Object answer(Determiner the)))"},
	     {u"The book that the girl reads is old.", "Clause old(Subject book(Determiner The, RelativeClause "
	                                               "reads(Fronted that, Subject girl(Determiner the))), Auxiliary is)"},
	     {u"Which book does the girl read?",
	      "Clause read(Fronted book(QuestionWord Which), Auxiliary does, Subject girl(Determiner the))"},
	     {u"The letter was written by the teacher.", "Clause written(Subject letter(Determiner The), Auxiliary was, "
	                                                 "Performer teacher(Preposition by, Determiner the))"},
	     {u"The teacher takes part in the meeting.",
	      "Clause takes(Subject teacher(Determiner The), Object part, Inside meeting(Preposition in, Determiner the))"},
	     {u"\"The dog sleeps,\" said the girl.",
	      "Clause said(Speech #Quotation(Clause sleeps(Subject dog(Determiner The))), Subject girl(Determiner the))"},
	     {u"The glorp sleeps in the garden.",
	      "Clause sleeps(Subject glorp(Determiner The), Inside garden(Preposition in, Determiner the))"},
	     {u"Animals (1) cats; (2) dogs", "Heading Animals(Item cats(ItemMark (1)) +Series dogs(ItemMark (2)))"},
	     // Other sentences of the same words.
	     {u"Is it short?", "Clause short(Auxiliary Is, Subject it)"},
	     {u"The dog that sleeps sees the cat.",
	      "Clause sees(Subject dog(Determiner The, RelativeClause sleeps(Subject that)), Object cat(Determiner the))"},
	     {u"The man, who reads the book, sleeps.",
	      "Clause sleeps(Subject man(Determiner The, RelativeClause reads(Subject who, Object book(Determiner the))))"},
	     {u"The girl buys, opens and reads the book.",
	      "Clause buys(Subject girl(Determiner The), &Object book) +Series opens(&Subject girl, &Object book) +And "
	      "reads(Conjunction and, &Subject girl, Object book(Determiner the))"},
	     {u"The cat (an animal) sleeps.",
	      "Clause sleeps(Subject cat(Determiner The, Remark #Parenthesis(Heading animal(Determiner an))))"},
	     {u"Old cats and dogs", "Heading cats(Attribute Old) +And dogs(Conjunction and, &Attribute Old)"},
	     // Long enough for a single pass under limits of its own.
	     {u"The teacher gave the old book that the girl reads to the boy in the garden of the doctor at 9:30, and the "
	      u"boy wants to read it in the boat at the bank of the river.",
	      "Clause gave(Subject teacher(Determiner The), Object book(Determiner the, Attribute old, RelativeClause "
	      "reads(Fronted that, Subject girl(Determiner the))), IndirectObject boy(Preposition to, Determiner the), "
	      "Inside garden(Preposition in, Determiner the, Owner doctor(Preposition of, Determiner the)), Time "
	      "9:30(Preposition at)) +Side wants(Conjunction and, Subject boy(Determiner the), Infinitive "
	      "read(InfinitiveMarker to, Object it, Inside boat(Preposition in, Determiner the), Nearness bank(Preposition "
	      "at, Determiner the, Owner river(Preposition of, Determiner the))))"}});
}

TEST(RoughGraphs, HoldTheTreesOfRussianSentences)
{
	// The trees use the same slots as the English ones, but have no determiners. An adjective can
	// head a clause without an auxiliary, as "старая" does, and an object may come first, as in
	// "Цветок девочке даёт мальчик."
	expectTreesInRoughGraphs(
		Russian,
		{{u"Кошка спит.", "Clause спит(Subject Кошка)"},
	     {u"Кошки спят.", "Clause спят(Subject Кошки)"},
	     {u"Собака видит кошку.", "Clause видит(Subject Собака, Object кошку)"},
	     {u"Старые собаки видят маленьких кошек.",
	      "Clause видят(Subject собаки(Attribute Старые), Object кошек(Attribute маленьких))"},
	     {u"Девочка читает книгу в саду.", "Clause читает(Subject Девочка, Object книгу, Inside саду(Preposition в))"},
	     {u"Мальчик даёт девочке цветок.", "Clause даёт(Subject Мальчик, IndirectObject девочке, Object цветок)"},
	     {u"Книга учителя лежит на столе.",
	      "Clause лежит(Subject Книга(Owner учителя), Surface столе(Preposition на))"},
	     {u"Пять книг лежат на столе.", "Clause лежат(Subject книг(Quantity Пять), Surface столе(Preposition на))"},
	     {u"Доктор Браун пришёл в 9:30. Он увидел учителя.",
	      "Clause пришёл(Subject Браун(Title Доктор), Time 9:30(Preposition в))"},
	     {u"Он увидел учителя.", "Clause увидел(Subject Он, Object учителя)"},
	     {u"Девочка открыла письмо. Оно было коротким.", "Clause открыла(Subject Девочка, Object письмо)"},
	     {u"Оно было коротким.", "Clause коротким(Subject Оно, Auxiliary было)"},
	     {u"Мужчина увидел пилу.", "Clause увидел(Subject Мужчина, Object пилу)"},
	     {u"Лодка лежала у берега реки.", "Clause лежала(Subject Лодка, Nearness берега(Preposition у, Owner реки))"},
	     {u"Учитель взял деньги из банка.",
	      "Clause взял(Subject Учитель, Object деньги, Origin банка(Preposition из))"},
	     {u"Старые кошки и собаки спят в саду.", "Clause спят(Subject кошки(Attribute Старые) +And собаки(Conjunction "
	                                             "и, &Attribute Старые), Inside саду(Preposition в))"},
	     {u"И мальчик, и девочка спят.", "Clause спят(Subject мальчик(Conjunction И) +Both девочка(Conjunction и))"},
	     {u"Девочка покупает и читает книгу.",
	      "Clause покупает(Subject Девочка, &Object книгу) +And читает(Conjunction и, &Subject Девочка, Object книгу)"},
	     {u"Она читает письмо, а он пишет ответ.",
	      "Clause читает(Subject Она, Object письмо) +Side пишет(Conjunction а, Subject он, Object ответ)"},
	     {u"Мальчик хочет прочитать книгу.", "Clause хочет(Subject Мальчик, Infinitive прочитать(Object книгу))"},
	     {u"Учитель просит девочку написать ответ.",
	      "Clause просит(Subject Учитель, Object девочку, Infinitive написать(Object ответ))"},
	     {u"Книга, которую читает девочка, старая.",
	      "Clause старая(Subject Книга(RelativeClause читает(Fronted которую, Subject девочка)))"},
	     {u"Какую книгу читает девочка?", "Clause читает(Fronted книгу(QuestionWord Какую), Subject девочка)"},
	     {u"Письмо было написано учителем.", "Clause написано(Subject Письмо, Auxiliary было, Performer учителем)"},
	     {u"Учитель принимает участие в собрании.",
	      "Clause принимает(Subject Учитель, Object участие, Inside собрании(Preposition в))"},
	     {u"«Собака спит», — сказала девочка.",
	      "Clause сказала(Speech #Quotation(Clause спит(Subject Собака)), Subject девочка)"},
	     {u"Глорп спит в саду.", "Clause спит(Subject Глорп, Inside саду(Preposition в))"},
	     {u"Животные (1) кошки; (2) собаки", "Heading Животные(Item кошки(ItemMark (1)) +Series собаки(ItemMark (2)))"},
	     // Other sentences of the same words.
	     {u"Цветок девочке даёт мальчик.", "Clause даёт(Object Цветок, IndirectObject девочке, Subject мальчик)"},
	     {u"Где мы будем спать?", "Clause спать(Fronted Где, Subject мы, Auxiliary будем)"},
	     {u"Сад, в котором спит кошка, старый.",
	      "Clause старый(Subject Сад(RelativeClause спит(Fronted котором(Preposition в), Subject кошка)))"},
	     {u"Эти две старые книги лежат на столе.",
	      "Clause лежат(Subject книги(Pointer Эти, Quantity две, Attribute старые), Surface столе(Preposition на))"}});
}

// How far the checks have come for the word in the slot, at best.
TFillerCode findFillerCode(const CGenericConstituentsGraph& graph, std::string_view parent,
                           std::u16string_view slotName, std::string_view child)
{
	// The answer stays Unchecked if either word has no constituent. Otherwise the highest code
	// wins over all pairs of that name, so the comparison relies on TFillerCode being ordered by
	// how far a check got.
	TFillerCode best = TFillerCode::Unchecked;
	for (const CGenericConstituent* const head : CTestSentence::Find(graph, parent)) {
		// A head can have several slots of one name, so the search does not stop at the first.
		for (const CGenericChildSlot& slot : head->Model->ChildSlots) {
			if (GetDebugInfoOf(&slot.GetSlot()).Name() != slotName)
				continue;
			for (const CGenericConstituent* const filler : CTestSentence::Find(graph, child))
				best = std::max(best, head->SlotFillerTable.GetCode(filler->Id, slot.Index));
		}
	}
	return best;
}

TEST(RoughGraphs, RefuseASubjectThatDoesNotAgreeAsEarlyAsThatIsKnown)
{
	using enum TFillerCode;
	// The code is the one found in the first graph after the next has been built from it. For "The
	// cats sleeps." it is Unchecked because no constituent "sleeps" is found. With a garden in the
	// sentence the verb exists, and the cats are refused in its slot.
	const struct {
		std::uint16_t Language;
		std::u16string_view Text;
		std::string_view Verb;
		std::string_view Noun;
		TFillerCode Code;
	} cases[] = {
		{English, u"The cat sleeps.", "sleeps", "cat", Attached},
		// No word of the sentence could be its subject, so the verb doesn't even get a constituent.
		{English, u"The cats sleeps.", "sleeps", "cats", Unchecked},
		// "Garden" could, but the cats never will.
		{English, u"The cats sleeps in the garden.", "sleeps", "cats", Impossible},
		// The cat may still turn out to be one of several that both verbs share.
		{Russian, u"Кошка спят и собаки видят.", "спят", "Кошка", Attached},
		{Russian, u"Кошка и собаки спят.", "спят", "Кошка", Attached},
	};
	for (const auto& [language, text, verb, noun, code] : cases) {
		CTestSentence sentence(text, language);
		const CGenericConstituentsGraph& beforeNarrowing = sentence.InitialGraph();
		// The new graph is not needed. Building it is what drives the checks on, and their outcome
		// is then read from the table of the graph before it.
		sentence.Builder().Build(CGenericGraphBuilder::TPass::KeepForNext);
		EXPECT_EQ(findFillerCode(beforeNarrowing, verb, u"Subject", noun), code) << Utf8Str(text);
	}
}

// "cats+dogs" for a pair of conjuncts, "dogs&Old" for a dependent that is shared.
std::set<std::string> describeCoordination(const CGenericConstituentsGraph& graph)
{
	// A set, so several constituents of the same name that are linked alike count once.
	std::set<std::string> found;
	for (const CGenericConstituent* const word : graph.Constituents) {
		const auto add = [&](const char* sign, const CDynamicBitSet& ids) {
			for (const int id : ids) {
				// Links to dropped constituents can remain in the sets, so both ends have to be
				// alive.
				if (word->IsAlive() && graph.GetConstituent(id).IsAlive())
					found.insert(CTestSentence::NameOf(*word) + sign + CTestSentence::NameOf(graph.GetConstituent(id)));
			}
		};
		// Looking to the right alone names each pair from left to right and does not list it a
		// second time from the other side.
		add("+", word->RightConjuncts);
		add("&", word->SecondChildren);
	}
	return found;
}

TEST(RoughGraphs, KeepConjunctsOnlyWhileTheyHaveASlotInCommon)
{
	// The letter and "him" can both be objects of "reads", so that pair stays. "Him" and "he" are
	// paired at first as well, but have no slot that would take both.
	const std::tuple<std::u16string_view, std::string, bool> cases[] = {
		{u"She reads the letter and him.", "letter+him", true},
		{u"She sees him, and he writes the answer.", "him+he", false},
	};
	for (const auto& [text, pair, stays] : cases) {
		CTestSentence sentence(text);
		const CGenericConstituentsGraph& beforeNarrowing = sentence.InitialGraph();
		const auto narrowed = sentence.Builder().Build(CGenericGraphBuilder::TPass::KeepForNext);
		// The first graph is examined after the second has been built, and must still have the
		// pair. Narrowing leaves it out of the new graph and does not take it from the old one.
		EXPECT_TRUE(describeCoordination(beforeNarrowing).contains(pair)) << pair;
		EXPECT_EQ(describeCoordination(*narrowed).contains(pair), stays) << pair;
	}
}

TEST(RoughGraphs, KeepASharedDependentOnlyWhileAPartnerHoldsIt)
{
	CTestSentence sentence(u"The girl buys and reads the book.");
	const CGenericConstituentsGraph& graph = sentence.RoughGraph();
	// Takes all children from the words of that name, as if those links had been refused, and then
	// lets every word check again what it shares. The graph is changed for good, so the three
	// calls below build on each other.
	const auto recheckWithoutChildrenOf = [&](std::string_view name) {
		for (CGenericConstituent* const word : CTestSentence::Find(graph, name))
			word->Children = {};
		for (CGenericConstituent* const word : graph.Constituents) {
			// Both directions are needed, because a word may share what a partner on either side
			// holds: "buys" shares the book of "reads", and "reads" the girl of "buys".
			word->RecheckLeftSharedFillers();
			word->RecheckRightSharedFillers();
		}
		return describeCoordination(graph);
	};
	using TFound = std::set<std::string>;
	// The girl holds nothing that others share, so all links stay. Then "buys" loses the girl, and
	// "reads" can no longer share her. Last, "reads" loses the book, and "buys" can't share it any
	// more. The two verbs remain conjuncts throughout, as their own link does not depend on these
	// children.
	EXPECT_EQ(recheckWithoutChildrenOf("girl"), (TFound{"buys+reads", "buys&book", "reads&girl"}));
	EXPECT_EQ(recheckWithoutChildrenOf("buys"), (TFound{"buys+reads", "buys&book"}));
	EXPECT_EQ(recheckWithoutChildrenOf("reads"), TFound{"buys+reads"});
}

TEST(RoughGraphs, AreMadeOfUnknownWordsAndOfASingleSign)
{
	// Even a text without a known word gets a heading, so there is something to build a tree on.
	EXPECT_TRUE(CTestSentence(u"Glorp blick frum.").RoughLinks().contains("#Sentence Heading frum"));
	EXPECT_EQ(CTestSentence(u"%").RoughLinks(), std::set<std::string>{"#Sentence Heading %"});
	// Unlike the percent sign, these signs get no constituent when they stand alone, and the graph
	// is empty but still built.
	for (const std::u16string_view sign : {u".", u"-", u"(", u"\""})
		EXPECT_EQ(CTestSentence(sign).RoughGraph().ConstituentCount(), 0) << Utf8Str(sign);
}

// Every constituent keeps something for every position, so memory grows with the square of the length. Nothing
// suggests a break here, so the first sentence has hundreds of words.
TEST(RoughGraphs, OfAnEndlessSentenceStopAtTheMemoryLimit)
{
	std::u16string text;
	// Each round adds two words, so there are 2,500 rounds and 5,000 words before the last one.
	for (int words = 0; words < 5000; words += 2)
		text += u"dogs and ";
	// The limit is in megabytes: 4 allows the 4,194,304 bytes that are checked below.
	CTestSentence sentence(text + u"boys.", English, "[SyntacticMemory]\nMaximumSize=4");
	EXPECT_THROW(sentence.RoughGraph(), CMemoryException);
	// The heap is looked at after the failure, to show that the limit held up to the end and was
	// not noticed too late.
	EXPECT_LE(sentence.Heap().AllocatedSize(), 4u << 20);
}

} // namespace

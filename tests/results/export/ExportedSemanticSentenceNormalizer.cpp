/*
 * Checks how the normalizer rewrites a finished sentence in place: it fills empty words from those
 * that control them, splits a proform that stands for several conjuncts, extends links to earlier
 * sentences and thins out matches of terms. A test writes a tree as text, make turns it into a
 * sentence with named nodes, link or a direct change adds what the notation can't express, and
 * normalize gives back the new tree as text. The dictionary is compiled at the first make of a
 * test and then kept, so the grammar has to be complete by then.
 */
#include "results/export/ExportedSemanticSentenceNormalizer.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/Lexeme.h"
#include "results/export/ExternalContext.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

using enum SembraEngine::TNonTreeLinkType;
using CNode = CSemanticConstituentImpl;

// Trees are written as "sleep(1:cat&1:dog 2:_x)". The digit is a slot and "&" a conjunction. A word is called by its
// lemma, with any digits behind it; one that begins with "_" is empty.
class Normalizer : public testing::Test {
protected:
	CTinyGrammar grammar;
	std::optional<CCompiledDictionary> dictionary;
	CExternalContext context;
	CPtr<CSemanticSentenceImpl> sentence;
	std::map<std::string, DictionaryWriter::CLexemeDescription*> words;
	// The key is the name in the notation with its digits, so read and read2 are two nodes of one
	// word. The pointers are good until the next make.
	std::map<std::string, CNode*> nodes;

	Normalizer()
	{
		grammar.Semantemes.AddCategory(u"Size", {{u"Big"}, {u"Small"}});
		grammar.Semantemes.AddCategory(u"Pro", {{u"CommonPro", {{u"Both"}}}, {u"SinglePro"}});
		for (const char* const lemma : {"say", "want", "try", "read", "girl", "boy", "book", "letter", "#Empty"})
			words[lemma] = &grammar.AddWord(std::u16string(UnicodeStr(lemma)), u"Noun", grammar.Being);
		meaningOf("#Empty").IsSpecial = true;
		// Girl is Small and boy is Big by meaning, which lets a test see whose semantemes a copy
		// has received.
		meaningOf("girl").Semantemes = grammar.Semantemes.Semantemes({u"Small"});
		meaningOf("boy").Semantemes = grammar.Semantemes.Semantemes({u"Big"});
	}
	// Opens the description for writing. Changes belong before the first make, which compiles the
	// descriptions into the dictionary.
	DictionaryWriter::CClassDescription& meaningOf(const std::string& lemma)
	{
		return const_cast<DictionaryWriter::CClassDescription&>(*words.at(lemma)->LexicalVariants[0]);
	}

	void make(std::string_view notation)
	{
		if (!dictionary)
			dictionary.emplace(grammar);
		// The names point into the old sentence, so they go before it does.
		nodes.clear();
		sentence = MakeObject<CSemanticSentenceImpl>();
		sentence->InitWithLogCoords(1033, u"", {});
		// The parser eats up the view it is given. That is the parameter, so the text of the
		// caller stays whole.
		sentence->AddStructureRoot(read(notation));
	}
	CSemanticNonTreeLinkImpl& link(SembraEngine::TNonTreeLinkType type, const char* proform, const char* controller)
	{
		// The list holds pointers, so the returned reference stays good when more links are added.
		auto& made = *sentence->NonTreeLinks.emplace_back(std::make_unique<CSemanticNonTreeLinkImpl>());
		made.Type = type;
		made.ReplicatesClass = type != Elliptic && type != StructControlForEllipsis;
		made.AddProformVariant(*nodes.at(proform));
		made.AddControllerVariant(*nodes.at(controller));
		return made;
	}
	std::string normalize()
	{
		// Exceptions pass through to the test. While textOf writes the tree it also checks parents
		// and conjunctions, so a call proves more than the text it returns.
		CExportedSemanticSentenceNormalizer(**dictionary, *sentence, &context).Normalize();
		return textOf(sentence->GetStructureRoot(0));
	}

	// Words go by their meanings, and empty ones have "_" before that.
	std::string nameOf(const SembraEngine::ISemanticConstituent& node)
	{
		const SembraEngine::ISemanticCore& core = *node.GetCore();
		// The first meaning of the node must be that of a listed word, as the search is taken to
		// succeed.
		const auto word = std::ranges::find(words, core.GetLexicalVariants()[0],
		                                    [](const auto& one) { return one.second->LexicalVariants[0]->Number; });
		return (core.GetLogBegin() == core.GetLogEnd() ? "_" : "") + (word->first == "#Empty" ? "" : word->first);
	}
	std::string linksText()
	{
		std::string text;
		for (const auto& one : sentence->NonTreeLinks) {
			// Reads as proform>controller, with a question mark behind an improper link, in the
			// order in which the sentence holds the links.
			text += (text.empty() ? "" : " ") + nameOf(one->GetProformVariant(0)) + ">" +
			        nameOf(one->GetControllerVariant(0)) + (one->IsImproper ? "?" : "");
		}
		return text;
	}

private:
	// Reads one node and the children in its brackets, and takes what it has read off the front of
	// rest. Three characters stand before a child: a bracket, blank or "&", then a slot of one
	// digit, then a colon. Names must differ within a tree, since a second node of the same name
	// would replace the first in nodes.
	CNode& read(std::string_view& rest)
	{
		const std::string name(rest.substr(0, rest.find_first_of("()& ")));
		rest.remove_prefix(name.size());
		const bool isEmpty = name.starts_with('_');
		const auto& word = *words.at(isEmpty ? "#Empty" : name.substr(0, name.find_first_of("0123456789")));
		CNode& node = *(nodes[name] = &sentence->CreateConstituent());
		node.StructureNumbers.Add(0);
		node.Core = &sentence->CreateCore();
		// The place is the number of nodes read so far, this one included, so no two nodes begin
		// at the same place. As the third node a word gets 3 to 4 and an empty one 3 to 3, by
		// which nameOf tells them apart.
		node.Core->LogEnd = (node.Core->LogBegin = static_cast<int>(nodes.size())) + !isEmpty;
		node.Core->SetLexemesAndClasses(**dictionary, std::array{word.Number},
		                                std::array{word.LexicalVariants[0]->Number});
		if (!rest.starts_with('('))
			return node;
		for (int i = 0; rest.front() != ')'; ++i) {
			const bool isConjunct = rest[0] == '&';
			const auto slot = static_cast<std::uint16_t>(rest[1] - '0');
			rest.remove_prefix(3);
			CSemanticTreeLink child(node, read(rest));
			child.SemanticSlot = slot;
			node.AddChildLinks({&child, 1});
			if (isConjunct) {
				// Joint i - 1 lies between the children i - 1 and i. The first child follows a
				// bracket and not "&", so the index can't become negative.
				node.GetOrCreateConjunctionInfo(i - 1).HasConjunction = true;
				// For textOf it is enough that the joint has a rule, whichever it is.
				node.GetOrCreateConjunctionInfo(i - 1).Rules.Add(7);
			}
		}
		rest.remove_prefix(1);
		return node;
	}
	std::string textOf(const SembraEngine::ISemanticConstituent& node)
	{
		std::string text = nameOf(node);
		for (int i = 0; i < node.GetChildAlternativeCount(); ++i) {
			const SembraEngine::ISemanticTreeLink& child = node.GetChildLink(i, 0);
			EXPECT_EQ(&child.GetParent(), &node);
			// A conjunct that is replaced or split must not leave half a conjunction behind.
			EXPECT_FALSE(node.IsLeftOrphanConjunct(i) || node.IsRightOrphanConjunct(i));
			text += i == 0 ? "(" : node.GetConjunctionRules(i - 1).empty() ? " " : "&";
			text += std::to_string(child.GetSemanticSlot()) + ":" + textOf(child.GetChild());
		}
		return text + (node.GetChildAlternativeCount() > 0 ? ")" : "");
	}
};

// The link of an ellipsis goes from the empty word to the word it repeats, and that of a remnant
// from a word of the full clause to its counterpart in the shortened one. In the first case the
// empty word becomes read, and boy and letter, which wait in slot 9, get slots 1 and 2 from girl
// and book.
TEST_F(Normalizer, RestoresWhatWasLeftOut)
{
	using CPairs = std::vector<std::pair<const char*, const char*>>;
	// In the second case book lies below want through slots 3, 4 and 2, so letter is hung under
	// copies of try and read, and the copy of try takes its place among the conjuncts. Boy and
	// girl have no counterpart and keep slot 9. In the third case _2 repeats _1, which is empty
	// itself, so _1 has to be filled from want first although its link comes second.
	const struct {
		const char* Name;
		std::string_view Tree;
		CPairs Ellipses, Remnants; // proform and controller
		// Left out where the tree must stay as it is: no remnant, two counterparts for one
		// remnant, a counterpart that isn't below the controller, two controllers, or a proform
		// that has a word already.
		std::string_view Result = Tree;
	} cases[] = {
		{"direct children take the slots of their counterparts",
	     "say(0:read(1:girl 2:book) 0:_(9:boy 9:letter))",
	     {{"_", "read"}},
	     {{"girl", "boy"}, {"book", "letter"}},
	     "say(0:read(1:girl 2:book) 0:_read(1:boy 2:letter))"},
		{"a deep one gets the words above it, and stays a conjunct",
	     "say(0:want(3:try(4:read(2:book))) 0:_(9:boy&9:letter&9:girl))",
	     {{"_", "want"}},
	     {{"book", "letter"}},
	     "say(0:want(3:try(4:read(2:book))) 0:_want(9:boy&3:_try(4:_read(2:letter))&9:girl))"},
		{"the inner ellipsis comes first",
	     "say(0:want(4:read(2:book)) 0:_1(9:letter) 0:_2(9:girl))",
	     {{"_2", "_1"}, {"_1", "want"}},
	     {{"book", "letter"}, {"letter", "girl"}},
	     "say(0:want(4:read(2:book)) 0:_want(4:_read(2:letter)) 0:_want(4:_read(2:girl)))"},
		{"no remnant", "say(0:read(1:girl) 0:_(9:boy))", {{"_", "read"}}, {}},
		{"a remnant with two counterparts",
	     "say(0:read(1:girl 2:book) 0:_(9:boy 9:letter))",
	     {{"_", "read"}},
	     {{"girl", "boy"}, {"book", "letter"}, {"girl", "letter"}}},
		{"a counterpart elsewhere", "say(0:read 1:girl 0:_(9:boy))", {{"_", "read"}}, {{"girl", "boy"}}},
		{"two controllers", "say(0:read(1:girl) 0:try 0:_(9:boy))", {{"_", "read"}, {"_", "try"}}, {{"girl", "boy"}}},
		{"a word that is there", "say(0:read(1:girl) 0:try(9:boy))", {{"try", "read"}}, {{"girl", "boy"}}},
	};
	for (const auto& one : cases) {
		make(one.Tree);
		for (const auto& [proform, controller] : one.Ellipses)
			link(Elliptic, proform, controller);
		for (const auto& [proform, controller] : one.Remnants)
			link(StructControlForEllipsis, proform, controller);
		EXPECT_EQ(normalize(), one.Result) << one.Name;
	}
}

TEST_F(Normalizer, TiesCopiesToTheirOriginals)
{
	make("say(0:want(3:try(4:read(2:book))) 0:_(9:letter))");
	link(Elliptic, "_", "want");
	link(StructControlForEllipsis, "book", "letter");
	normalize();
	// The two links made above come first, then one for each copy from the inside out, read before
	// try. So link 3 is that of try.
	EXPECT_EQ(linksText(), "_want>want book>letter _read>read _try>try");
	const SembraEngine::ISemanticCore& copy = *sentence->GetNonTreeLink(3).GetProformVariant(0).GetCore();
	// A copied word has no place of its own: it stands where the empty word stands and has no
	// segment of the text as its core.
	EXPECT_EQ(copy.GetLogBegin(), nodes["_"]->Core->LogBegin);
	EXPECT_EQ(copy.GetLexicalSegmentType(), SembraEngine::LWT_NoCore);
	// The empty node itself is filled and stays in the tree, so the old pointer still finds it.
	EXPECT_TRUE(nodes["_"]->Core->Lexemes.IsEqual(nodes["want"]->Core->Lexemes));
}

TEST_F(Normalizer, GivesEachConjunctItsOwnProform)
{
	// Three conjuncts control _1, and _1 controls _2. The split must therefore pass through _1 to
	// reach _2, whichever link comes first.
	make("say(0:read(1:girl&1:boy&1:book) 0:try(1:_1 2:letter) 0:want(1:_2))");
	const TSemanteme small = grammar.Semantemes.Semanteme(u"Small"), big = grammar.Semantemes.Semanteme(u"Big");
	const TGrammeme plural = grammar.Grammar.Grammeme(u"Plural");
	for (const char* const proform : {"_1", "_2"}) {
		// With the meaning of girl and no lexeme, both proforms are written as _girl from the
		// start. The Small added to them must not turn up in the copies for boy and book.
		nodes[proform]->Core->SetLexemesAndClasses(**dictionary, {}, nodes["girl"]->Core->LexicalVariants);
		nodes[proform]->Core->NonDefaultSemantemes.Add(small);
	}
	nodes["boy"]->Core->Grammemes.Add(plural);
	link(CommonChild, "_2", "_1");
	// The controllers are linked out of order, but the proforms follow the order of the
	// conjunction: girl, boy, book.
	link(CommonChild, "_1", "book").IsImproper = true;
	link(CommonChild, "_1", "girl");
	link(CommonChild, "_1", "boy").IsImproper = true;

	EXPECT_EQ(normalize(), "say(0:read(1:girl&1:boy&1:book) 0:try(1:_girl&1:_boy&1:_book 2:letter) "
	                       "0:want(1:_girl&1:_boy&1:_book))");
	// The first four are the links made above, where those to book and boy now start from proforms
	// of their own. The last two tie the copies below want to the copies below try. No link is
	// improper any longer, or a question mark would follow it.
	EXPECT_EQ(linksText(), "_girl>_girl _book>book _girl>girl _boy>boy _boy>_boy _book>_book");
	const SembraEngine::ISemanticCore& boy = *nodes["want"]->GetChildLink(1, 0).GetChild().GetCore();
	EXPECT_TRUE(boy.IsSubstitutedProform());
	// A copy is described by its own conjunct: Big and one Plural for boy, and no semanteme for
	// book.
	EXPECT_TRUE(std::ranges::equal(boy.GetNonDefaultSemantemes(), std::array{big}));
	EXPECT_EQ(std::ranges::count(boy.GetGrammemes(), plural), 1);
	EXPECT_TRUE(nodes["want"]->GetChildLink(2, 0).GetChild().GetCore()->GetNonDefaultSemantemes().empty());
}

TEST_F(Normalizer, SharesAmongUnjoinedWordsOnlyInAnEmergency)
{
	// Girl and boy fill the same slot with no conjunction between them, which is an error unless
	// the sentence was analysed in an emergency.
	for (const bool isEmergency : {false, true}) {
		make("say(0:read(1:girl 1:boy) 0:try(1:_))");
		sentence->IsAnalysedInEmergency = isEmergency;
		link(CommonChild, "_", "girl");
		link(CommonChild, "_", "boy").IsImproper = true;
		// The first proform keeps its empty meaning and is written as a bare "_". The added one
		// has the meaning of boy and isn't joined to it, as the originals aren't joined either.
		if (isEmergency)
			EXPECT_EQ(normalize(), "say(0:read(1:girl 1:boy) 0:try(1:_ 1:_boy))");
		else
			EXPECT_THROW(normalize(), CInternalException);
	}
}

TEST_F(Normalizer, RefersToEveryConjunctOfAnEarlierSentence)
{
	// The nodes 10, 11 and 12 are the constituents 0, 1 and 2 of the earlier sentence.
	for (const int node : {10, 11, 12})
		context.AddAntecedent(node, u"earlier", node - 10);
	// Node 99 is no antecedent and must be passed over. The relation from 11 back to 10 must not
	// lead to a second link to constituent 0.
	for (const int related : {11, 99, 12})
		context.AddRelatedNode(10, related);
	context.AddRelatedNode(11, 10);
	// It takes both the semanteme Both and a replicated class to get links to the related nodes.
	// The other two cases keep their one link.
	const struct {
		std::u16string_view Semanteme;
		bool ReplicatesClass;
		std::vector<int> Targets;
	} cases[] = {{u"Both", true, {0, 1, 2}}, {u"SinglePro", true, {0}}, {u"CommonPro", false, {0}}};
	for (const auto& [semanteme, replicatesClass, expected] : cases) {
		make("girl");
		nodes["girl"]->Core->NonDefaultSemantemes.Add(grammar.Semantemes.Semanteme(semanteme));
		auto& out = *sentence->ExternalNonTreeLinks.emplace_back(std::make_unique<CSemanticExternalNonTreeLinkImpl>());
		out.AddProformVariant(*nodes["girl"]);
		out.ReplicatesClass = replicatesClass;
		out.ControllerSentenceGuid = u"earlier";
		out.ControllerConstituentId = 0;
		normalize();
		std::vector<int> targets;
		for (const auto& one : sentence->ExternalNonTreeLinks)
			targets.push_back(one->ControllerConstituentId);
		EXPECT_EQ(targets, expected);
	}
}

TEST_F(Normalizer, KeepsTheWidestTerms)
{
	using enum CCollocation::TKind;
	using CItem = DictionaryWriter::CCollocationItemDescription;
	grammar.Header.NormalizedPragmaticClass = 0;
	grammar.Property.PragmaticClasses = {0};
	std::map<std::string, DictionaryWriter::CLabel> labels;
	const auto describe = [&](const char* name, DictionaryWriter::CCollocationDescription description) {
		description.Name = UnicodeStr(name);
		labels[name] = grammar.Collocations.Add(meaningOf("read"), std::move(description));
	};
	// The root isn't counted among the children: two is a root with one child and three a root
	// with two.
	const CItem word = {.Classes = {&grammar.Being}}, two = {.Children = {word}}, three = {.Children = {word, word}};
	// At the same root the short term gives way to the long one. The last three descriptions
	// differ from the short one by their kind, by being on request and by their class, and each
	// difference alone is enough to drop the match.
	describe("short", {.Name = {}, .Root = two, .Kind = Term});
	describe("long", {.Name = {}, .Root = three, .Kind = Term});
	describe("twin", {.Name = {}, .Root = three, .Kind = Term});
	describe("plain", {.Name = {}, .Root = two});
	describe("asked", {.Name = {}, .Root = two, .Kind = Term, .IsOnRequest = true});
	describe("hidden", {.Name = {}, .Root = two, .Kind = Term, .Class = &grammar.Property});

	make("say(0:read(1:girl 2:book) 0:read2(1:boy) 0:read3(1:letter))");
	const auto rootOf = [&](const char* name) -> auto&
	{
		return dictionary->Get<CCollocation>(labels.at(name))->GetRootItem();
	};
	const auto linkOf = [&](const char* parent, int i) -> auto&
	{
		return static_cast<CSemanticTreeLink&>(nodes[parent]->GetChildLink(i, 0));
	};
	const auto match = [&](const char* name, const char* root) {
		// Child i of the item is matched with child i of the node. At read the short term covers
		// read and girl, while long and twin cover book too.
		sentence->Collocations.AddConstituent(rootOf(name), *nodes[root]);
		for (int i = 0; i < std::ssize(rootOf(name).GetChildren()); ++i)
			sentence->Collocations.AddTreeLink(rootOf(name).GetChildren()[i], linkOf(root, i));
	};
	for (const char* const name : {"short", "long", "twin"})
		match(name, "read");
	for (const char* const name : {"plain", "asked", "hidden"})
		match(name, "read3");
	// A root that asks for a slot is known by its link.
	sentence->Collocations.AddTreeLink(rootOf("short"), linkOf("say", 1));
	sentence->Collocations.AddTreeLink(rootOf("short").GetChildren()[0], linkOf("read2", 0));
	const auto toolIdOf = [&](const char* name) {
		const CCollocation& collocation = rootOf(name).GetCollocation();
		return (*dictionary)->GetObjectTarvikId(GetObjectId(&collocation, &collocation));
	};
	// Long and twin cover the same words, so the lower id decides. Ids come from the compiled
	// dictionary, so the test looks up the winner instead of naming it.
	const CCollocationItem& earlierTwin = rootOf(toolIdOf("long") < toolIdOf("twin") ? "long" : "twin");

	normalize();
	const auto itemsAt = [&](const char* node) {
		CArray<std::int32_t> items;
		nodes[node]->GetCollocationItemIds(items);
		return std::vector(items.begin(), items.end());
	};
	const auto idOf = [](const CCollocationItem& item) { return std::vector{GetObjectId(&item, &item)}; };
	// One match is left at read and one at read2. Those at read3 are gone.
	EXPECT_EQ(sentence->GetCollocationMatchesCount(), 2);
	EXPECT_EQ(itemsAt("read"), idOf(earlierTwin));
	EXPECT_EQ(itemsAt("girl"), idOf(earlierTwin.GetChildren()[0]));
	EXPECT_EQ(itemsAt("read2"), idOf(rootOf("short")));
	EXPECT_TRUE(nodes["boy"]->IsCollocationPart());
	EXPECT_TRUE(itemsAt("read3").empty());
}

} // namespace

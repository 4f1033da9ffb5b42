/*
 * Checks how trees of constituents, with the links that run outside of them, become a flat list of
 * words with parent links. A test calls start for the text, add for the nodes and link for the
 * other links, then compares describe with the expected pairs of child and parent. Each describe
 * linearizes the sentence anew, so links can be added between two checks. Depending on its type, a
 * link merges places into one word, moves a word, or only lends a spelling.
 */
#include "services/parallel/LinearizedSentences.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "support/Languages.h"
#include "support/TinyGrammar.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

namespace {

// Sentences of which everything is said here: words in the order of the text, the tree, and the links outside of it.
class LinearizedSentences : public testing::Test {
protected:
	using CNode = CSemanticConstituentImpl;
	static constexpr int Understood = -1; // in the place of a position

	CTinyGrammar grammar;
	DictionaryWriter::CLabel term;
	std::optional<CCompiledDictionary> dictionary;
	CPtr<CSemanticSentenceImpl> sentence;
	std::vector<std::string> words;

	LinearizedSentences()
	{
		for (const char16_t* const verb : {u"buy", u"read"})
			grammar.AddWord(verb, u"Verb", grammar.Process);
		for (const char16_t* const noun : {u"he", u"boy", u"girl", u"book"})
			grammar.AddWord(noun, u"Noun", grammar.Being);
		term = grammar.Collocations.Add(grammar.Being, {.Name = u"old boy",
		                                                .Root = {.Children = {{.Classes = {&grammar.Property}}}},
		                                                .Kind = CCollocation::TKind::Term,
		                                                .Class = &grammar.Text});
		// Comes last, when the words and the term are in the grammar from which the dictionary is
		// made.
		dictionary.emplace(grammar);
	}

	void start(std::string_view text, int structureCount = 1)
	{
		sentence = MakeObject<CSemanticSentenceImpl>();
		words.clear();
		// One gap before each word and one behind the last. For "boy read" they are 0-0, 3-4 and
		// 8-8, and a word lies between two neighbours.
		std::vector<CSemanticLogCoord> gaps(1);
		std::istringstream stream{std::string(text)};
		for (std::string word; stream >> word;) {
			words.push_back(word);
			const int end = gaps.back().End + static_cast<int>(word.size());
			gaps.emplace_back().Begin = end;
			gaps.back().End = end + 1;
		}
		// The loop assumed a blank behind the last word too, so this takes the end back to the
		// length of the text, from 9 to 8 for "boy read". Words must be parted by single blanks,
		// as the stream would skip more without counting them.
		gaps.back().End = static_cast<int>(text.size());
		sentence->InitWithLogCoords(English, UnicodeStr(text), gaps);
		for (int i = 0; i < structureCount; ++i)
			sentence->AddStructureInfo(i, 0, true);
	}

	std::int32_t classOf(std::string_view word) const
	{
		CArray<const CLexeme*> lexemes;
		(*dictionary)->FindLexemesByText(UnicodeStr(word), lexemes);
		// Takes the first variant of the first lexeme found, so the words of the tests have to be
		// in the dictionary.
		return lexemes.at(0)->GetLexicalVariants()[0];
	}
	// The word at a position of the text, or one that is only understood.
	CNode& add(CNode* parent, std::string_view word, int position)
	{
		CNode& node = sentence->CreateConstituent();
		CSemanticCoreImpl& core = sentence->CreateCore();
		node.Core = &core;
		core.GenericId = sentence->GetConstituentsCount();
		core.IsSubstituted = position == Understood;
		// A core covers one word, from position to position + 1. One that is only understood has
		// begin and end at -1 and so covers nothing.
		core.LogBegin = core.Begin = position;
		core.LogEnd = core.End = position == Understood ? position : position + 1;
		core.LexicalVariants.Add(classOf(word));
		// The node belongs to all structures made by start; what differs between structures comes
		// from the links alone.
		for (int i = 0; i < sentence->GetStructuresCount(); ++i)
			node.StructureNumbers.Add(i);
		if (parent != nullptr) {
			CSemanticTreeLink link(*parent, node);
			link.SemanticSlot = 0;
			parent->AddChildLinks({&link, 1});
		} else {
			sentence->AddStructureRoot(node);
		}
		return node;
	}
	CNode& add(CNode* parent, std::string_view word)
	{
		// Finds the first occurrence. The word has to be in the text given to start, and for a
		// repeated one the position must be passed explicitly.
		const auto found = std::ranges::find(words, word);
		return add(parent, word, static_cast<int>(found - words.begin()));
	}
	void link(TNonTreeLinkType type, CNode& proform, CNode& controller, std::vector<int> structures = {0})
	{
		auto link = std::make_unique<CSemanticNonTreeLinkImpl>();
		link->Type = type;
		link->AddProformVariant(proform);
		link->AddControllerVariant(controller);
		for (const int structure : structures)
			link->StructureNumbers.Add(structure);
		sentence->NonTreeLinks.push_back(std::move(link));
	}

	CLinearizedSentences linearize() const
	{
		CLinearizedSentences result(**dictionary);
		result.AddSentence(*sentence);
		return result;
	}
	// "boy<read [boy]<buy": each word by its spelling, with those that it hangs on. What is understood stands in
	// brackets, and "*" marks a word that is meant as a part of a term.
	std::string describe() const
	{
		std::string text;
		// The index picks one of the meanings of a word, since a word may have both a plain one
		// and one as part of a term. An understood word that got no spelling appears as "[]".
		const auto nameOf = [](const CWord& word, int classIndex) {
			const std::string name = Utf8Str(word.Text);
			return (word.IsSubstitutedProform ? "[" + name + "]" : name) +
			       (word.LexicalClasses()[classIndex].CollocationItem != nullptr ? "*" : "");
		};
		const CLinearizedSentences linearized = linearize();
		for (const auto& word : linearized.Fragment->Words()) {
			for (const auto& link : word->ParentLinks()) {
				// Each variant joins one meaning of the child to one of the parent and is printed
				// as its own pair. A root has no parent link, so it shows up only to the right of
				// a "<".
				for (const CWordLinkVariant& variant : link->Variants())
					text += (text.empty() ? "" : " ") + nameOf(*word, variant.Key.ChildClass) + "<" +
					        nameOf(*link->Parent, variant.Key.ParentClass);
			}
		}
		return text;
	}
};

TEST_F(LinearizedSentences, HaveOneWordForAllPlacesOfAWord)
{
	using enum TNonTreeLinkType;
	start("boy buy read book");
	CNode& buy = add(nullptr, "buy");
	CNode& boy = add(&buy, "boy");
	CNode& read = add(&buy, "read");
	CNode& reader = add(&read, "boy", Understood);
	EXPECT_EQ(describe(), "boy<buy read<buy []<read");
	link(CommonChild, reader, boy);
	// The understood place is gone as a word of its own: its parent "read" is now a second parent
	// of "boy".
	EXPECT_EQ(describe(), "boy<buy boy<read read<buy");

	// Over several steps, whatever their order.
	CNode& book = add(&read, "book");
	CNode& owner = add(&book, "boy", Understood);
	link(CommonChild, owner, reader);
	// The link leads from owner to reader and on to "boy", so all three places end in one word
	// with three parents.
	EXPECT_EQ(describe(), "boy<buy boy<read boy<book read<buy book<read");
	link(CommonChild, boy, owner);
	EXPECT_THROW(describe(), CInternalException) << "a circle";
}

TEST_F(LinearizedSentences, PutAWordBackWhereItCameFrom)
{
	start("book boy read buy");
	CNode& buy = add(nullptr, "buy");
	CNode& book = add(&buy, "book");
	CNode& read = add(&buy, "read");
	CNode& place = add(&read, "book", Understood);
	link(TNonTreeLinkType::Movement, place, book);
	// Unlike CommonChild, this link does not keep both parents: "book" hangs on "read", where the
	// place is, and no longer on "buy".
	EXPECT_EQ(describe(), "read<buy book<read");
	const CLinearizedSentences linearized = linearize();
	const auto word =
		std::ranges::find(linearized.Fragment->Words(), u"book", [](const auto& each) { return each->Text; });
	// Both constituents are kept for the one word, which is found by its Id, first the moved one
	// and then its place.
	EXPECT_EQ(linearized.WordConstituents[(*word)->Id], (CLinearizedSentences::CConstituents{&book, &place}));
}

TEST_F(LinearizedSentences, SpellPronounsLikeTheirAntecedents)
{
	using enum TNonTreeLinkType;
	start("boy girl read he buy");
	CNode& read = add(nullptr, "read");
	CNode& boy = add(&read, "boy");
	CNode& buy = add(&read, "buy");
	CNode& he = add(&buy, "he");
	link(Anaphoric, he, boy);
	EXPECT_EQ(describe(), "boy<read buy<read boy<buy") << "they are two words";
	// Here the spelling passes through two links, from "boy" to "he" and on to the understood
	// word, which still remains a word of its own.
	link(StructControl, add(&buy, "boy", Understood), he);
	EXPECT_EQ(describe(), "boy<read buy<read boy<buy [boy]<buy");
	// The earlier one of two, and the other is still itself.
	CNode& girl = add(&read, "girl");
	link(Anaphoric, he, girl);
	EXPECT_EQ(describe(), "boy<read buy<read boy<buy [boy]<buy girl<read");
	link(Anaphoric, boy, he);
	EXPECT_THROW(describe(), CInternalException) << "a circle";
}

TEST_F(LinearizedSentences, FollowTheLinksOfEachStructure)
{
	using enum TNonTreeLinkType;
	start("boy girl read buy", 4);
	CNode& read = add(nullptr, "read");
	CNode& boy = add(&read, "boy");
	CNode& girl = add(&read, "girl");
	CNode& buyer = add(&add(&read, "buy"), "he", Understood);
	// The understood buyer is "boy" in structures 0 and 2 and "girl" in 1, so both get "buy" as a
	// parent, and "boy" only once. The link in structure 3 does not merge, so an understood word
	// without a spelling remains as well.
	link(CommonChild, buyer, boy, {0, 2});
	link(CommonChild, buyer, girl, {1});
	link(AnaphoricEntity, buyer, boy, {3});
	EXPECT_EQ(describe(), "boy<read boy<buy girl<read girl<buy buy<read []<buy");
}

TEST_F(LinearizedSentences, MeanPartsOfTermsAsWell)
{
	start("old boy read book");
	CNode& read = add(nullptr, "read");
	CNode& boy = add(&read, "boy");
	add(&boy, "old");
	add(&boy, "book");
	const CCollocationItem& root = dictionary->Get<CCollocation>(term)->GetRootItem();
	sentence->Collocations.AddConstituent(root, boy);
	// Link 0 leads to "old" because it was added to "boy" first; with "book" first, the wrong link
	// would be tied to the term.
	sentence->Collocations.AddTreeLink(root.GetChildren()[0], static_cast<CSemanticTreeLink&>(boy.GetChildLink(0, 0)));
	// Meanings are not mixed within the term: "old" hangs on "boy" and "old*" on "boy*". "book" is
	// no part of it and hangs on both.
	EXPECT_EQ(describe(), "boy<read boy*<read old<boy old*<boy* book<boy book<boy*");
}

TEST_F(LinearizedSentences, FollowEachOther)
{
	CLinearizedSentences result(**dictionary);
	for (int i = 0; i < 2; ++i) {
		start("boy read");
		add(&add(nullptr, "read"), "boy");
		result.AddSentence(*sentence);
	}
	std::vector<std::pair<int, int>> places;
	for (const auto& word : result.Fragment->Words())
		places.emplace_back(word->Begin, word->End);
	// The second sentence is shifted by 8, the length of "boy read", with nothing in between:
	// "read" moves from 4-8 to 12-16. In each sentence the root comes before its child.
	EXPECT_EQ(places, (std::vector<std::pair<int, int>>{{4, 8}, {0, 3}, {12, 16}, {8, 11}}));
}

} // namespace

/*
 * Maps one linearized text onto another and compares the total price and the flagged word pairs
 * with a short description. A test writes both sides as a tree with its word order, linearize
 * turns them into fragments, the mapper pairs their words, and describe prints what costs
 * something. Further tests build parts of the fragments by hand, feed earlier pairs back into the
 * mapper, or turn its result into contexts that hold the support for classes and links. The
 * grammar has to be complete before the first fragment is made, because fragments are built on the
 * compiled dictionary.
 */
#include "semantics/alignment/ParallelAnalysisContextBuilder.h"

#include "context/QualityParameters.h"
#include "dictionary/expressions/Collocation.h"
#include "support/MeaningTree.h"
#include "syntax/models/ParallelAnalysisContext.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

namespace {

// A tree as CMeaningTree reads it, and the words of its text in their order.
struct CSide {
	// Names must match the words of Text exactly, since linearize finds a word's place by its
	// name.
	std::string Tree;
	std::string Text;
};

class LinearizedStructureMapper : public CMeaningTreeTest {
protected:
	const CQualityParameters parameters;

	// Words of different groups stand for each other at a price.
	CTinyGrammar::CClass& dogs = grammar.Classes.Add({.Name = u"Dog", .Parent = &grammar.Being});
	// Members are initialized in the order of declaration, so a group must stand before the word
	// that hangs under it. The constructor body runs after them and sees these classes too.
	CTinyGrammar::CClass& dog = addWord(u"dog", dogs);
	CTinyGrammar::CClass& youth = grammar.Classes.Add({.Name = u"Youth", .Parent = &grammar.Property});
	CTinyGrammar::CClass& young = addWord(u"young", youth);

	LinearizedStructureMapper()
	{
		grammar.SemanticSlots.Add({.Name = u"Object", .AllowsMultipleFilling = true});
		addWord(u"name", grammar.Being).IsSpecial = true;
		// Words may be translated through their parent, semantic groups may not. That gives cat
		// and dog a price of 1024 although dog has a group of its own. A word added after this
		// loop has to set the flag itself, as train does below.
		for (CTinyGrammar::CClass& meaning : grammar.Classes.All())
			meaning.IsTranslationViaParentAllowed = meaning.Type != CTinyGrammar::CClass::TType::Semantic;
	}

	CTinyGrammar::CClass& addWord(std::u16string lemma, CTinyGrammar::CClass& parent)
	{
		// The cast lets a test change the flags of the variant that AddWord made, such as
		// IsSpecial.
		return const_cast<CTinyGrammar::CClass&>(*grammar.AddWord(lemma, u"Noun", parent).LexicalVariants[0]);
	}

	// Makes one word for each node, in the order the tree is walked: word 0 is the root and word 1
	// its first child, which the tests rely on when they call GetWord. The walk must reach a
	// parent before its children, because words[node.Parent] would otherwise yield a null parent.
	// The map keeps pointers to words while more are added, so the fragment must not move them.
	CPtr<CFragment> linearize(const CSide& side)
	{
		const CMeaningTree tree = make(side.Tree);
		const auto fragment = MakeObject<CFragment>(dictionary());
		std::map<const CConstituent*, CWord*> words;
		tree.Root->ForEachInSubtree([&](const CConstituent& node) {
			CWord& word = fragment->AddWord();
			words[&node] = &word;
			word.Text = UnicodeStr(tree.NameOf(&node));
			word.AddLexicalClass(node.Class);
			word.IsRoot = node.Parent == nullptr;
			std::istringstream text(side.Text);
			int position = 0;
			for (std::string name; text >> name; ++position) {
				if (name == tree.NameOf(&node)) {
					// A word takes ten positions, the last of them a gap. In "old cat sleep", old
					// is 0-9, cat 10-19 and sleep 20-29. If a name occurs twice in the text, the
					// last place wins.
					word.Begin = 10 * position;
					word.End = word.Begin + 9;
				}
			}
			if (node.Parent != nullptr)
				word.AddParentLink(words[node.Parent], {0, 0, node.GetEntryInParent().SemanticSlot});
		});
		return fragment;
	}

	// "cat-dog 1024 TranslationViaParent, old 1203 MissedConstituent" for what costs something, by the source.
	static std::string describe(const CLinearizedSemanticStructureMapper& mapper)
	{
		std::string text = Utf8Str(UnicodeStr(mapper.GetBestTotal().Units())) + ":";
		for (const CWordPairRecord& record : mapper.GetResult()) {
			// Pairs without flags are left out of the list, but the total in front comes from the
			// mapper and covers the whole result.
			if (record.Flags == 0)
				continue;
			const auto& pair = *record.Pair;
			text += text.back() == ':' ? " " : ", ";
			// A missing source leaves the dash in front, as in "-old", and a missing target leaves
			// no dash at all, as in "old".
			text += pair.Source != nullptr ? Utf8Str(pair.Source->Text) : "";
			text += pair.Target != nullptr ? "-" + Utf8Str(pair.Target->Text) : "";
			text += " " + Utf8Str(UnicodeStr(record.Penalty.Units()));
			for (const CMappingFlagName& flag : std::span(MappingFlagNames, std::size(MappingFlagNames) - 1))
				text += (record.Flags & flag.Value) != 0 ? " " + Utf8Str(flag.Name) : "";
		}
		return text;
	}
	// Both sides are linearized anew and the mapper is fresh, so nothing carries over from one
	// case to the next.
	std::string map(const CSide& source, const CSide& target)
	{
		CLinearizedSemanticStructureMapper mapper(parameters);
		mapper.Map(linearize(source), linearize(target));
		return describe(mapper);
	}
};

TEST_F(LinearizedStructureMapper, EachDifferenceHasItsPrice)
{
	// A word without a partner costs 1203, so replacing old by the costs 2 * 1203 = 2406. A change
	// can also be charged further down: with dog in place of cat, that pair costs 1024, and old
	// below it another 256 because its parent differs, 1280 in total. When cat and old trade
	// places, 512 is charged once, on cat. A pair may carry two flags for one price, as old does
	// when it moves from dog to cat.
	const CSide oldCat = {"sleep(Agent:cat(Quality:old))", "old cat sleep"};
	const CSide twoBeings = {"sleep(Agent:cat, Object:dog(Quality:old))", "cat sleep old dog"};
	struct {
		CSide Source, Target;
		const char* Expected;
	} const cases[] = {
		{oldCat, oldCat, "0:"},
		{twoBeings, twoBeings, "0:"},
		// a word
		{oldCat, {"sleep(Agent:cat(Quality:young))", "young cat sleep"}, "1024: old-young 1024 TranslationViaParent"},
		{oldCat,
	     {"sleep(Agent:dog(Quality:old))", "old dog sleep"},
	     "1280: cat-dog 1024 TranslationViaParent, old-old 256 ParentModelChange"},
		// a word more or less
		{oldCat, {"sleep(Agent:cat)", "cat sleep"}, "1203: old 1203 MissedConstituent"},
		{{"sleep(Agent:cat)", "cat sleep"}, oldCat, "1203: -old 1203 MissedConstituent"},
		{oldCat,
	     {"sleep(Agent:cat(Quality:the))", "the cat sleep"},
	     "2406: -the 1203 MissedConstituent, old 1203 MissedConstituent"},
		// a role
		{oldCat, {"sleep(Object:cat(Quality:old))", "old cat sleep"}, "768: cat-cat 768 SlotChanged"},
		// the order
		{oldCat, {"sleep(Agent:cat(Quality:old))", "cat old sleep"}, "512: cat-cat 512 LinerDisorder"},
		// the parent
		{twoBeings,
	     {"sleep(Agent:cat(Quality:old), Object:dog)", "cat sleep old dog"},
	     "1024: old-old 1024 TreeParentNotMapped ParentModelChange"},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(c.Source.Tree + " - " + c.Target.Tree);
		EXPECT_EQ(map(c.Source, c.Target), c.Expected);
	}
}

TEST_F(LinearizedStructureMapper, NamesAreKnownByTheirLetters)
{
	struct {
		const char16_t *Source, *Target;
		const char* Expected;
	} const cases[] = {
		{u"Smith", u"SMITH", "0:"},
		{u"1,000", u"1000", "256: 1,000-1000 256 SpecialPunctuatorsIgnored"},
		// Within a language nothing is transliterated.
		{u"Smith", u"Brown", "2406: -Brown 1203 MissedConstituent, Smith 1203 MissedConstituent"},
	};
	for (const auto& c : cases) {
		const auto source = linearize({"sleep(Agent:name)", "name sleep"});
		const auto target = linearize({"sleep(Agent:name)", "name sleep"});
		// The text is replaced after linearize, which needs the name from the tree to find the
		// position. Both words keep the special class "name", so what differs between the cases is
		// their letters.
		source->GetWord(1).Text = c.Source;
		target->GetWord(1).Text = c.Target;
		CLinearizedSemanticStructureMapper mapper(parameters);
		mapper.Map(source, target);
		EXPECT_EQ(describe(mapper), c.Expected);
	}
}

// In a long text most words come again and again; each still finds its own place.
TEST_F(LinearizedStructureMapper, RepeatedWordsKeepTheirPlaces)
{
	CSide side;
	for (int i = 0; i < 50; ++i) {
		// The number makes the names unique, so linearize gives each word its own place. The
		// classes still repeat: 17 dogs, 33 cats, 25 old and 25 young, which leaves the mapper
		// many partners of equal class to choose from. One wrong choice would make the total
		// differ from 0.
		const std::string number = std::to_string(i);
		const std::string being = (i % 3 == 0 ? "dog" : "cat") + number;
		const std::string quality = (i % 2 == 0 ? "old" : "young") + number;
		side.Tree += (i > 0 ? ", " : "sleep(") + std::string("Agent:") + being + "(Quality:" + quality + ")";
		side.Text += quality + " " + being + " ";
	}
	side.Tree += ")";
	side.Text += "sleep";
	EXPECT_EQ(map(side, side), "0:");
}

// One language says in a word what the other needs several for.
TEST_F(LinearizedStructureMapper, PartsOfATermMayBeMissed)
{
	CTinyGrammar::CClass& train = addWord(u"train", grammar.Being);
	// The loop in the fixture's constructor has already run, so this word needs the flag set here.
	train.IsTranslationViaParentAllowed = true;
	const DictionaryWriter::CCollocationItemDescription part = {.Classes = {&young}};
	grammar.Collocations.AddSource({.Name = u"Manual"});
	const auto label = grammar.Collocations.Add(train, {.Name = u"YoungTrain",
	                                                    .Root = {.Children = {part}},
	                                                    .Kind = CCollocation::TKind::Term,
	                                                    .Class = &grammar.Being});
	// The term is read from the compiled dictionary, so the word, the source and the collocation
	// must have been added to the grammar before.
	const CCollocationItem& root = compiledDictionary().Get<CCollocation>(label)->GetRootItem();

	const auto source = linearize({"sleep(Agent:train(Quality:young))", "young train sleep"});
	CWord& head = source->GetWord(1);
	CWord& below = source->GetWord(2);
	// Both words get a further class that points to their item in the term, next to the plain
	// class at index 0. The returned indexes go into the key, parent first, and the link inside
	// the term has no semantic slot.
	const CWordLinkKey inTerm = {head.AddLexicalClass(head.LexicalClasses()[0].Class, &root),
	                             below.AddLexicalClass(below.LexicalClasses()[0].Class, &*root.GetChildren().begin()),
	                             UndefinedSemanticSlot};
	below.AddParentLink(&head, inTerm);
	const std::uint16_t agent = head.ParentLinks()[0]->Variants()[0].Key.SemanticSlot;
	// Here train is the child, so its class index within the term, ParentClass in the other key,
	// takes the second place. This links the term as a whole to sleep in the same role as the
	// plain word.
	head.AddParentLink(&source->GetWord(0), {0, inTerm.ParentClass, agent});

	const auto target = linearize({"sleep(Agent:cat)", "cat sleep"});
	target->GetWord(1).AddLexicalClass(dictionary().GetClass(grammar.Being.Number));
	// The class Being was just added after the word's own class, so it has index 1. The slot
	// number read from the source fits here too, as both fragments use one dictionary.
	target->GetWord(1).AddParentLink(&target->GetWord(0), {0, 1, agent});
	CLinearizedSemanticStructureMapper mapper(parameters);
	mapper.Map(source, target);
	// The missing young costs 1203, and the pair of the term's head gives the same amount back:
	// 1203 - 1203 = 0.
	EXPECT_EQ(describe(mapper), "0: train-cat -1203 CollocationCompensation, young 1203 MissedConstituent");
}

TEST_F(LinearizedStructureMapper, GoesOnFromEarlierPairs)
{
	const auto source = linearize({"sleep(Agent:cat)", "cat sleep"});
	const auto target = linearize({"sleep(Agent:cat)", "cat sleep"});
	CLinearizedSemanticStructureMapper mapper(parameters);
	mapper.Map(source, target);
	// Kept in a variable of its own, because the mapper is used again and its result changes with
	// the next Map.
	const CArray<CWordPairRecord> first = mapper.GetResult();

	// Adds to the fragment in place instead of building a new one, so the earlier pairs still
	// refer to words of the fragments that are mapped again.
	const auto addArticle = [&](CFragment& fragment) {
		CWord& word = fragment.AddWord();
		word.Text = u"the";
		word.IsAddedWord = true;
		word.AddLexicalClass(dictionary().GetClass(grammar.Reference.Number));
		word.AddParentLink(&fragment.GetWord(1), {});
	};
	addArticle(*source);
	mapper.Map(source, target, first);
	EXPECT_EQ(describe(mapper), "1203: the 1203 MissedConstituent");
	EXPECT_EQ(mapper.GetBestCandidate(), -1);

	addArticle(*target);
	mapper.Map(source, target, first);
	EXPECT_EQ(describe(mapper), "768: the-the 768 SlotChanged");

	mapper.Map(source, MakeObject<CFragment>(dictionary()));
	// With an empty target there is no total, yet the result holds three records, as many as the
	// source has words.
	EXPECT_EQ(mapper.GetBestTotal(), UnsetQuality);
	EXPECT_EQ(mapper.GetResult().size(), 3u);
}

TEST_F(LinearizedStructureMapper, PairsTellEachTextWhatTheOtherConfirms)
{
	const CSide oldCat = {"sleep(Agent:cat(Quality:old))", "old cat sleep"};
	struct {
		CSide Other;
		int Cat, SleepingCat, OldCat; // the support of the class and of both links
	} const cases[] = {
		{oldCat, 1024, 1024, 1024},
		{{"sleep(Agent:dog(Quality:old))", "old dog sleep"}, 512, 512, 768},
		{{"sleep(Object:cat(Quality:old))", "old cat sleep"}, 1024, 0, 1024},
		{{"sleep(Agent:cat)", "cat sleep"}, 1024, 1024, 0},
	};
	for (const auto& [other, cat, sleepingCat, oldness] : cases) {
		SCOPED_TRACE(other.Tree);
		const auto expectSupport = [&](const CFragment& fragment, const CParallelAnalysisContext& context) {
			const auto classOf = [&](int word) -> const CSemanticClass& {
				return *fragment.GetWord(word).LexicalClasses()[0].Class;
			};
			// Reads the slot from the fragment's own link, so the question put to the context is
			// always about the role that oldCat has, even if the other text uses Object.
			const auto supportLink = [&](int parent, int child) {
				const std::uint16_t slot = fragment.GetWord(child).ParentLinks()[0]->Variants()[0].Key.SemanticSlot;
				return context.GetLinkSupport(CVariantSet(classOf(parent)), CVariantSet(classOf(child)), slot).Units();
			};
			const CWord& word = fragment.GetWord(1);
			EXPECT_EQ(context.GetLexicalSupport(classOf(1).GetNumber(), {word.Begin, word.End}).Units(), cat);
			EXPECT_EQ(supportLink(0, 1), sleepingCat);
			EXPECT_EQ(supportLink(1, 2), oldness);
		};
		const CPtr<CFragment> first = linearize(oldCat), second = linearize(other);
		// The first text is always oldCat, once as source and once as target. Its support must be
		// the same both ways, so the context is picked by the side it was on.
		for (const bool isSwapped : {false, true}) {
			CLinearizedSemanticStructureMapper mapper(parameters);
			mapper.Map(isSwapped ? second : first, isSwapped ? first : second);
			CParallelAnalysisContextBuilder builder;
			builder.Build(mapper, CParallelAnalysisContextBuilder::TUsedVariants::Preferred);
			expectSupport(*first, isSwapped ? *builder.TargetContext : *builder.SourceContext);
			// The contexts come as plain pointers that the test has to delete, including the one
			// it did not check.
			delete builder.SourceContext;
			delete builder.TargetContext;
		}
	}
}

} // namespace

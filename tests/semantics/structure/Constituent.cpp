/*
 * Exercises the tree node CConstituent: editing and ordering children, measuring and hashing
 * subtrees, changing classes and making copies. Trees are written in a short notation,
 * Role/SurfaceSlot:name(children), and the resulting text or fields are compared with what is
 * expected. In that text < and > mark children to the left and right of their parent. One test
 * carries a tree into another dictionary, and the last group converts nodes of a parsed sentence
 * and checks their log and the choice of a role. Grammar entries must be added before the tree or
 * sentence that uses them is built.
 */
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "dictionary_writer/UserDictionary.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "support/LogText.h"
#include "support/MeaningTree.h"
#include "syntax/precise/HandMadeTrees.h"

#include <gmock/gmock.h>

namespace {

using CNodeHolder = std::unique_ptr<CConstituent>;

class CConstituentTest : public CMeaningTreeTest {
protected:
	CConstituentTest() { describeSemantemes(grammar); }

	// Static and given its grammar as an argument, because the translation test must describe a
	// second grammar in the same way. Alive comes with Being and Aged with Property, while no
	// class receives Past here, so Past stands for a semanteme set on the node itself.
	static void describeSemantemes(CTinyGrammar& language)
	{
		language.Semantemes.AddCategory(u"Life", {{u"Alive"}, {u"Dead"}});
		language.Semantemes.AddCategory(u"Age", {{u"Aged"}, {u"Young"}});
		language.Semantemes.AddCategory(u"Time", {{u"Past"}, {u"Future"}});
		language.Being.Semantemes = language.Semantemes.Semantemes({u"Alive"});
		language.Property.Semantemes = language.Semantemes.Semantemes({u"Aged"});
	}
	TSemanteme semanteme(std::u16string_view name) { return grammar.Semantemes.Semanteme(name); }
	std::string semantemesOf(const CConstituent& node)
	{
		std::string text;
		// The order of this list fixes the order in the result: a node with Past and Alive gives
		// "AlivePast".
		for (const std::u16string_view name : {u"Alive", u"Aged", u"Past"})
			text += node.SemanticValue.ContainsSemanteme(semanteme(name)) ? Utf8Str(name) : "";
		return text;
	}
};

TEST_F(CConstituentTest, EditsKeepParentsAndSlots)
{
	using CTree = CMeaningTree;
	// Pairs an edit with the text expected after it. The lambdas capture nothing, so they convert
	// to plain function pointers and reach the nodes through the tree they are given.
	const std::pair<void (*)(CTree&), const char*> cases[] = {
		{[](CTree& t) { t["r"].InsertChildWithoutSurfaceSlot(t.NewNode("n"), UndefinedSemanticSlot, -1, nullptr, 1); },
	     "r(Agent/Subject:a(Quality:c), n, Content:b)"},
		{[](CTree& t) { t.NewNode("n").InsertBeforeSibling(t["b"]); },
	     "r(Agent/Subject:a(Quality:c), Content:n, Content:b)"},
		{[](CTree& t) { t["r"].AppendChildLike(t.NewNode("n"), t["a"]); },
	     "r(Agent/Subject:a(Quality:c), Content:b, Agent/Subject:n)"},
		{[](CTree& t) { t["b"].AppendChildLikeWithSemanticSlot(t.NewNode("n"), t["a"], UndefinedSemanticSlot); },
	     "r(Agent/Subject:a(Quality:c), Content:b(/Subject:n))"},
		{[](CTree& t) { t["b"].MoveChildHere(t["c"]); }, "r(Agent/Subject:a, Content:b(Quality:c))"},
		{[](CTree& t) { t["r"].MoveChildHere(t["a"]); }, "r(Content:b, Agent/Subject:a(Quality:c))"},
		{[](CTree& t) { t["a"].SwapPositions(t["b"]); }, "r(Agent/Subject:b, Content:a(Quality:c))"},
		{[](CTree& t) { t["c"].SwapPositions(t["b"]); }, "r(Agent/Subject:a(Quality:b), Content:c)"},
		{[](CTree& t) {
			 // c has to leave a before it can take a's place. It then inherits a's position and
			 // its Agent/Subject entry, not the Quality it had under a.
			 t["a"].RemoveChildAt(0);
			 t["a"].ReplaceWith(t["c"]);
			 EXPECT_EQ(t["a"].Parent, nullptr);
			 // After the replacement a has no parent, so no tree would free it.
			 delete &t["a"];
		 },
	     "r(Agent/Subject:c, Content:b)"},
		{[](CTree& t) {
			 // b still hangs on r, so it can't be put in place of a, and r is the root and has no
			 // position to swap. The expected text shows that both refusals leave the tree as it
			 // was.
			 EXPECT_THROW(t["a"].ReplaceWith(t["b"]), CInternalException);
			 EXPECT_THROW(t["r"].SwapPositions(t["b"]), CInternalException);
		 },
	     "r(Agent/Subject:a(Quality:c), Content:b)"},
	};
	for (const auto& [edit, expected] : cases) {
		// A new tree for each case keeps the edits from adding up.
		CTree tree = make("r(Agent/Subject:a(Quality:c), Content:b)");
		edit(tree);
		EXPECT_EQ(tree.Text(), expected);
	}
}

TEST_F(CConstituentTest, ChildrenAreArranged)
{
	CMeaningTree tree = make("r(a, Agent:b, c, d, e)");
	using CList = std::vector<int>;
	// The lists hold child indices for the left, unmarked and right groups. With a=0, b=1, c=2,
	// d=3 and e=4 this gives e and b on the left, d in the middle and a on the right. c is in no
	// list and follows d.
	tree["r"].ArrangeChildren(CList{4, 1}, CList{3}, CList{0});
	EXPECT_EQ(tree.Text(), "r(<e, <Agent:b, d, c, >a)");
	// Index 1 is named for both sides, which is refused.
	EXPECT_THROW(tree["r"].ArrangeChildren(CList{1}, {}, CList{1}), CInternalException);
	// Empty lists keep the present order and clear the side marks.
	tree["r"].ArrangeChildren({}, {}, {});
	EXPECT_EQ(tree.Text(), "r(e, Agent:b, d, c, a)");
}

TEST_F(CConstituentTest, ChildrenAreOrderedAsInTheText)
{
	CMeaningTree tree = make("r(gap1(gap2, y, x), after(far), gap3, inner, before)");
	tree.PlaceInText({"far", "before", "r", "inner", "after", "x", "y"});
	// A child whose range starts together with the parent's word is on neither side, so inner
	// appears without a mark.
	tree["inner"].TextInfo->RangeBegin = tree["r"].TextInfo->Word.Begin;
	tree["r"].OrderChildrenBySourcePosition();
	// A subtree is placed by its leftmost text: after goes first because its child far opens the
	// sentence, though its own word follows r. gap1 has no text of its own and is placed by x.
	// gap2 and gap3 have no text anywhere below them and go last.
	EXPECT_EQ(tree.Text(), "r(<after(<far), <before, inner, >gap1(<x, <y, <gap2), >gap3)");

	// The boundary case: a range that starts exactly where the parent's word ends counts as right.
	tree["inner"].TextInfo->RangeBegin = tree["r"].TextInfo->Word.End;
	tree["r"].OrderChildrenBySourcePosition();
	EXPECT_TRUE(tree["inner"].GetEntryInParent().IsRight);

	using CRange = CConstituent::CSourceRange;
	// Words are placed three positions apart and are two long, so x, at index 5, starts at 15 and
	// y, at index 6, ends at 20. The textless gap2 doesn't widen the span.
	EXPECT_EQ(tree["gap1"].GetSubtreeSourceSpan(), (CRange{15, 20}));
	EXPECT_EQ(tree["r"].GetSubtreeSourceSpan(), (CRange{0, 20}));
	// A subtree without text yields a default range.
	EXPECT_EQ(tree["gap3"].GetSubtreeSourceSpan(), CRange());
}

TEST_F(CConstituentTest, AnswersQuestionsAboutItsTree)
{
	grammar.SemanticSlots.Add({.Name = u"Other"});
	// The default filling lets a class take an Other child even though its own description doesn't
	// list that slot.
	grammar.ClassSlots.Default = {.Slot = u"Other", .Fillings = {{.Classes = {&grammar.Anything}}}};
	CMeaningTree tree = make("sleep(Agent:cat(a, b), Other:c, Quality:d, e)");
	CMeaningTree other = make("x");
	// The node itself is counted: sleep, cat, a, b, c, d and e.
	EXPECT_EQ(tree["sleep"].GetSubtreeSize(), 7);
	EXPECT_EQ(tree["a"].FindCommonAncestor(tree["b"]), &tree["cat"]);
	// A node counts as its own ancestor, so a and the root meet in the root. Nodes of separate
	// trees meet nowhere and give null.
	EXPECT_EQ(tree["a"].FindCommonAncestor(tree["sleep"]), tree.Root);
	EXPECT_EQ(tree["a"].FindCommonAncestor(other["x"]), nullptr);

	EXPECT_EQ(tree.Root->GetChildSemanticSlot(0)->GetNumber(), grammar.SemanticSlots.Slot(u"Agent"));
	EXPECT_EQ(tree.Root->GetChildSemanticSlot(1)->GetNumber(), grammar.SemanticSlots.Slot(u"Other"));
	// d has the role Quality, but sleep offers no such slot, and e has no role at all. Both give
	// null, so callers must check the result.
	EXPECT_EQ(tree.Root->GetChildSemanticSlot(2), nullptr);
	EXPECT_EQ(tree.Root->GetChildSemanticSlot(3), nullptr);

	// With one ID on two nodes, the descendant b ends up in the map instead of its ancestor cat.
	tree["b"].ID = tree["cat"].ID;
	CConstituentIdMap map;
	tree.Root->AddSubtreeToIdMap(map);
	EXPECT_EQ(map.at(tree["cat"].ID), &tree["b"]);
}

TEST_F(CConstituentTest, HashIsOfShapeAndSlots)
{
	using enum CConstituent::THashed;
	const auto hashOf = [&](std::string_view notation, CEnumSet<CConstituent::THashed> hashed) {
		return make(notation).Root->CalculateStructureHash(hashed);
	};
	const std::uint32_t agent = dictionary().GetSemanticSlotTarvikId(grammar.SemanticSlots.Slot(u"Agent"));
	// The numbers follow hash * 33 + slot, with an undefined slot counting as -1. Here Agent comes
	// first and the missing surface slot second: agent * 33 - 1. In a(b(Agent:c)) the inner slot
	// is hashed before the undefined one of b, which gives the same number.
	EXPECT_EQ(hashOf("sleep(Agent:cat)", {SemanticSlot, SurfaceSlot}), agent * 33 - 1);
	EXPECT_EQ(hashOf("a(Agent/Subject:b)", {SemanticSlot}), agent);
	EXPECT_EQ(hashOf("a(b(Agent:c))", {SemanticSlot}), agent * 33 - 1);
	EXPECT_NE(hashOf("a(/Subject:b)", {SurfaceSlot}), hashOf("a(/Attribute:b)", {SurfaceSlot}));
}

TEST_F(CConstituentTest, AChangeOfClassChangesOnlyTheSemantemesOfClasses)
{
	CMeaningTree tree = make("cat(old, sleep)");
	CConstituent& node = tree["cat"];
	node.SourceClass = node.Class;
	node.SemanticValue.SetSemanteme(semanteme(u"Past"));
	// SetClass replaces the class alone, so Alive from cat remains.
	node.SetClass(tree["sleep"].Class);
	EXPECT_EQ(semantemesOf(node), "AlivePast");
	// ChangeClass exchanges the class semantemes as well: Alive gives way to Aged. With null, Aged
	// goes and nothing replaces it, while Past survives both calls.
	node.ChangeClass(tree["old"].Class);
	EXPECT_EQ(semantemesOf(node), "AgedPast");
	node.ChangeClass(nullptr);
	EXPECT_EQ(semantemesOf(node), "Past");
}

TEST_F(CConstituentTest, CopiesDifferInWhatTheyShare)
{
	CMeaningTree tree = make("sleep(Agent/Subject:cat(Quality:old))");
	tree.PlaceInText({"old", "cat", "sleep"});
	CConstituent& cat = tree["cat"];
	// Set so that the copies below show which of these marks they carry over.
	cat.NamedProperties = {u"Topic"};
	cat.IsSubstitutedProform = cat.WasEverSubstitutedAsProform = true;

	// A plain copy has no parent but shares the text info with its original, so a change made
	// through one is seen in the other.
	const CNodeHolder plain(cat.CloneTree());
	EXPECT_EQ(tree.Text(*plain), "cat(Quality:old)");
	EXPECT_TRUE(plain->Parent == nullptr && plain->TextInfo == cat.TextInfo && plain->WasEverSubstitutedAsProform);

	// A deep copy has text info of its own. It keeps the semantic value but loses the named
	// properties and the proform mark.
	const CNodeHolder deep(cat.CloneTreeDeep());
	EXPECT_EQ(tree.Text(*deep), "cat(Quality:old)");
	EXPECT_TRUE(deep->TextInfo != cat.TextInfo && !deep->TextInfo->IsShared() && deep->TextInfo->Word.Begin == 3);
	EXPECT_TRUE(deep->SemanticValue == cat.SemanticValue && deep->NamedProperties.empty() &&
	            !deep->IsSubstitutedProform);

	// This copy comes without children. The temporary holder frees it at the end of the statement.
	EXPECT_EQ(tree.Text(*CNodeHolder(cat.CloneWithNewId())), "cat'");

	// A shallow copy lists the original's own children, shown by the ! mark, and still points to
	// the original's parent. It must not delete those children.
	CNodeHolder shallow(cat.CloneShallow());
	EXPECT_EQ(tree.Text(*shallow), "cat(!Quality:old)");
	EXPECT_TRUE(shallow->Parent == tree.Root && shallow->IsSubstitutedProform && !shallow->WasEverSubstitutedAsProform);
	// Counts references to find out whether the child survives. The plain copy's child shares this
	// info too, so it lets go first. After that the info stays shared only if the original old is
	// still alive when the shallow copy is gone.
	const CPtr<CConstituentTextInfo> infoOfChild = tree["old"].TextInfo;
	plain->GetChild(0).TextInfo = nullptr;
	shallow.reset();
	EXPECT_TRUE(infoOfChild->IsShared()) << "the child must live on";
}

TEST_F(CConstituentTest, ATreeGoesIntoAnotherLanguage)
{
	CTinyGrammar otherGrammar;
	describeSemantemes(otherGrammar);
	const CCompiledDictionary target(otherGrammar);

	const CUnicodeString mainPath = TempFile::New(u"main", u".bin");
	const CUnicodeString userPath = TempFile::New(u"user", u".bin");
	grammar.SetIdentity(u"main");
	grammar.Write(mainPath);
	DictionaryWriter::CUserDictionary user(grammar);
	// kitten exists in the user dictionary alone. The target doesn't know it, which forces the
	// translation to fall back on its parent Being.
	user.Classes.Add({.Name = u"kitten", .Parent = &grammar.Being, .Type = CTinyGrammar::CClass::TType::Lexical});
	user.Write(userPath);
	CSemanticDictionary source(mainPath);
	source.AttachUserDictionary(userPath);
	TempFile::Delete(mainPath);
	TempFile::Delete(userPath);

	// Built directly over source, because the fixture's own grammar has no kitten.
	CMeaningTree tree(source, "sleep(Agent/Subject:kitten(Quality/Attribute:old))");
	tree.PlaceInText({"old", "kitten", "sleep"});
	tree.Root->OrderChildrenBySourcePosition();
	tree["kitten"].IsSubstitutedProform = true;
	tree["kitten"].SemanticValue.SetSemanteme(semanteme(u"Past"));
	tree["kitten"].GrammarValue = CGrammarValueSet::CreateUniversal(source, CGrammarValueSet::TValues::Defaults);
	// Without a user class the fallback checked below would not be reached.
	ASSERT_TRUE(tree["kitten"].Class->IsUserClass());

	const CNodeHolder translated(tree.Root->CloneTreeIntoDictionary(*target));
	// Roles and sides survive the translation, while the surface slots Subject and Attribute are
	// dropped.
	EXPECT_EQ(tree.Text(*translated), "sleep(<Agent:kitten(<Quality:old))");
	// A class that both dictionaries have is found again by its number.
	EXPECT_EQ(translated->Class, target->GetClass(tree.Root->Class->GetNumber()));
	const CConstituent& kitten = translated->GetChild(0);
	EXPECT_EQ(kitten.Class, target->GetClass(otherGrammar.Being.Number));
	EXPECT_TRUE(kitten.Dictionary == &*target && &kitten.SemanticValue.GetDictionary() == &*target);
	EXPECT_TRUE(kitten.SemanticValue.ContainsSemanteme(semanteme(u"Past")));
	// The grammar value and the proform mark belong to the source analysis and are not carried
	// over.
	EXPECT_TRUE(kitten.GrammarValue.IsNull() && !kitten.IsSubstitutedProform);
}

class CConstituentOfAnalysisTest : public CHandMadeTreeTest {
protected:
	// The conversion returns a raw pointer that the caller owns, hence the holder.
	static CNodeHolder convert(const CPreciseConstituent& source)
	{
		return CNodeHolder(::CConstituent::ConstructFromPreciseConstituent(source));
	}
};

TEST_F(CConstituentOfAnalysisTest, TakesTheFirstClassAndItsOnlyLexeme)
{
	CTinyGrammar::CClass& jazzman = grammar.Classes.Add(
		{.Name = u"jazzman", .Parent = &grammar.Being, .Type = CTinyGrammar::CClass::TType::Lexical});
	// A second lexeme with the lemma cat makes the word ambiguous between two classes.
	grammar.Lexemes.Add({.Lemma = u"cat",
	                     .Grammemes = grammar.Grammar.Grammemes({u"Noun"}),
	                     .LexicalVariants = {&jazzman},
	                     .IsFlective = true});
	read();
	CPreciseConstituent& cat = word("cat");
	const CNodeHolder ambiguous = convert(cat);
	// The first class is taken, but the lexeme stays null while more than one fits.
	EXPECT_EQ(ambiguous->Class, &cat.GetFirstLexicalClass());
	EXPECT_EQ(ambiguous->SourceLexeme, nullptr);
	EXPECT_TRUE(ambiguous->SourceClass == ambiguous->Class && ambiguous->GrammarValue == cat.GrammarValue);
	EXPECT_FALSE(ambiguous->IsSubstitutedProform);

	const CSemanticClass& meaning = *sentence->Dictionary().GetClass(jazzman.Number);
	// Narrowed to one class, the word has a single matching lexeme, and the node records it.
	const CNodeHolder chosen = convert(*CPreciseConstituent::ConstructForLexicalClass(cat, meaning));
	EXPECT_EQ(chosen->Class, &meaning);
	ASSERT_NE(chosen->SourceLexeme, nullptr);
	EXPECT_THAT(chosen->SourceLexeme->GetLexicalVariants(), testing::ElementsAre(jazzman.Number));

	// A node built from a model instead of a word counts as a substituted proform.
	const CNodeHolder proform = convert(*CPreciseConstituent::ConstructFromModel(model("old")));
	EXPECT_TRUE(proform->IsSubstitutedProform && proform->WasEverSubstitutedAsProform);
}

TEST_F(CConstituentOfAnalysisTest, KnowsItsSurfaceSlotsAndShowsThemInTheLog)
{
	read();
	const CPreciseConstituent& cat = word("cat");
	const CNodeHolder node = convert(cat);
	const auto add = [&](std::string_view name, std::u16string_view surfaceSlot, std::uint16_t role) {
		const CSurfaceSlotInstance* const instance = &slot(cat, surfaceSlot);
		// release() hands the new child over to node, which owns it from here on.
		node->InsertChild(*convert(word(name)).release(), role, instance, CConstituentChild::NoInvariant, instance);
	};
	add("old", u"Attribute", grammar.SemanticSlots.Slot(u"Quality"));
	add("old", u"Attribute", grammar.SemanticSlots.Slot(u"Agent"));
	add("the", u"Determiner", UndefinedSemanticSlot);
	node->NamedProperties = {u"Topic", u"Given"};

	CArray<std::uint16_t> slots;
	node->CollectChildSurfaceSlots({TSurfaceSlotType::Lexical}, slots);
	// Both old children use Attribute, yet it is collected once. Determiner doesn't pass the type
	// filter.
	EXPECT_THAT(slots, testing::ElementsAre(slot(cat, u"Attribute").GetSlotNumber()));

	const CLogElement log = WriteToLog([&](CXmlLog& to) { WriteConstituent(to, *node); });
	const CLogElement* const shown = log.Find("\"cat\"(ID=1)");
	ASSERT_NE(shown, nullptr) << log.Summary();
	EXPECT_THAT(shown->Summary(), testing::HasSubstr("SourceLexeme=cat; SourceSyntParadigm=Nouns; PreviewClass=cat"));
	EXPECT_EQ(shown->Value("NamedProperties"), "Topic, Given");
	// cat has a Quality slot, so the slot itself is logged. For Agent just the name is written,
	// and a child without a role shows neither.
	EXPECT_THAT(shown->Summary(),
	            testing::HasSubstr("Child[Quality: \"old\"(ID=2)] { SemanticSlot=Quality; SurfaceSlot="));
	EXPECT_THAT(shown->Summary(), testing::HasSubstr("Child[Agent: \"old\"(ID=3)] { SemanticSlotName=Agent; "));
	EXPECT_THAT(shown->Summary(), testing::HasSubstr("Child[\"the\"(ID=4)] { SurfaceSlot="));
}

TEST_F(CConstituentOfAnalysisTest, ACopyGetsARoleThatItsSurfaceSlotCanExpress)
{
	read();
	CPreciseConstituent& subject = word("cat");
	const CNodeHolder verb = convert(fill(word("sleeps"), u"Subject", {&subject}));
	const CNodeHolder cat = convert(subject), old = convert(word("old"));

	// cat fills the verb's Subject, which can express Agent. Changing either the class or the node
	// to that of old leaves no suitable role, and the result is null.
	const CSemanticSlot* const role = ChooseSlotVariantForCopy(*verb, *verb, *cat, cat->Class);
	ASSERT_NE(role, nullptr);
	EXPECT_EQ(role->GetNumber(), grammar.SemanticSlots.Slot(u"Agent"));
	EXPECT_EQ(ChooseSlotVariantForCopy(*verb, *verb, *cat, old->Class), nullptr);
	EXPECT_EQ(ChooseSlotVariantForCopy(*verb, *verb, *old, cat->Class), nullptr);
}

} // namespace

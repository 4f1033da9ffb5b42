/*
 * The sentence and the objects it owns are built by hand and then taken apart, to check that
 * whatever refers to a removed object is put right. Constituents have cores and are joined by
 * links kept in alternatives; structures, roots, non-tree links and collocation matches refer to
 * them from the sentence. Most of the tests share a fixture that starts with an empty sentence and
 * adds constituents with a core each. Removing a constituent, core or structure is followed by
 * counts of what is left and by a look at the renumbered rest. Where meanings or collocations
 * matter, a small dictionary is compiled first.
 */
#include "results/sentence/SemanticSentenceImpl.h"

#include "context/TextMarkup.h"
#include "dictionary/expressions/Collocation.h"
#include "lexical/graph/LexicalStructure.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"
#include "support/SmallGrammar.h"

using namespace SembraEngine;

namespace {

TEST(CompactIdSet, StaysSorted)
{
	CCompactIdSet set;
	EXPECT_TRUE(set.IsEmpty());
	const auto elements = [&] { return std::vector(set.Elements().begin(), set.Elements().end()); };
	// The result tells whether the set has changed, so the second attempt to add 5 gives false.
	EXPECT_TRUE(set.Add(5));
	EXPECT_FALSE(set.Add(5));
	// The input is unsorted, has 3 twice and lacks the 5 that is already there; the set merges
	// them into one sorted list. -1 ends up where an unsigned comparison would put it.
	EXPECT_TRUE(set.AddArray(std::array{-1, 3, 9, 3, 7, 8, 1}));
	EXPECT_EQ(elements(), (std::vector{1, 3, 5, 7, 8, 9, -1})) << "\"none\" is the last one";
	EXPECT_TRUE(set.Remove(-1));
	EXPECT_FALSE(set.Remove(-1));
	// The copy is taken before the next removals and must not feel them: 9 goes from the set but
	// stays in the copy.
	const CCompactIdSet copy = set;
	EXPECT_TRUE(set.RemoveIf([](int id) { return id != 7; }));
	EXPECT_EQ(elements(), std::vector{7});
	// By position, not by identifier: 7 is the one element left, at index 0.
	set.RemoveAt(0);
	EXPECT_TRUE(set.IsEmpty());
	EXPECT_TRUE(copy.Contains(9));
	set = copy;
	EXPECT_TRUE(set.IsEqual(copy));
}

class SemanticSentence : public testing::Test {
protected:
	const CPtr<CSemanticSentenceImpl> sentence = MakeObject<CSemanticSentenceImpl>();

	// Turns the empty sentence into a semantic graph, the type that removing structures requires.
	// The text is empty, but the single logical position gives the sentence a coordinate 0 that
	// punctuators can be attached to.
	void MakeGraph()
	{
		const CTextPositionMap positionMap;
		const CLogicalPosition position = {0, 0, false};
		const CSemanticSentenceCoordsConverter converter(0, 0, positionMap, {&position, 1});
		sentence->InitLexicalPart(CLexicalStructure(0, CEngineTextWithFormatting(u""), 0x0409), u"", converter,
		                          ST_SemanticGraph);
	}
	// Every constituent starts with a core of its own; a test that wants a shared one replaces the
	// pointer afterwards.
	CSemanticConstituentImpl& Add()
	{
		CSemanticConstituentImpl& constituent = sentence->CreateConstituent();
		constituent.Core = &sentence->CreateCore();
		return constituent;
	}
	// Another child of the parent.
	CSemanticConstituentImpl& AddChild(CSemanticConstituentImpl& parent)
	{
		CSemanticConstituentImpl& child = Add();
		// Each call adds one alternative with one link in it, so the first child is in alternative
		// 0, the next in 1, and so on.
		parent.AddChildLinks(std::array{CSemanticTreeLink(parent, child)});
		return child;
	}
	// The interface hides the fields that the tests read and change. The cast holds because the
	// links were added as CSemanticTreeLink. Index 0 is the only link of an alternative made by
	// AddChild().
	static CSemanticTreeLink& Link(const CSemanticConstituentImpl& parent, int alternative)
	{
		return static_cast<CSemanticTreeLink&>(parent.GetChildLink(alternative, 0));
	}
};

TEST_F(SemanticSentence, IsEmptyAtFirst)
{
	EXPECT_TRUE(sentence->IsEmpty());
	EXPECT_EQ(sentence->GetSentenceType(), ST_Lexical);
	EXPECT_EQ(sentence->GetGenericGraphBeginTextPosition(), -1);
	EXPECT_TRUE(sentence->AreAllWordsReadyForCompilation());
	// A structure that doesn't exist counts as correctly analysed and has empty arrays, but asking
	// for its quality is an error.
	EXPECT_TRUE(sentence->IsStructureCorrectlyAnalysed(7));
	EXPECT_TRUE(sentence->GetFirstStructureArray(0).empty());
	EXPECT_THROW(sentence->GetStructureQuality(0), CInternalException);
	EXPECT_FALSE(sentence->GetLexicalResult());
}

TEST_F(SemanticSentence, Structures)
{
	// Structures come in order of quality, the best first. Equal ones may follow each other, as
	// the two with 5 do.
	sentence->AddStructureInfo(0, 5, true);
	sentence->AddStructureInfo(1, 5, false);
	EXPECT_THROW(sentence->AddStructureInfo(2, 6, true), CInternalException) << "better than the one before";
	// The refused call added nothing, so the next number is still 2, and 3 would leave a gap.
	EXPECT_THROW(sentence->AddStructureInfo(3, 1, true), CInternalException);
	EXPECT_EQ(sentence->GetStructuresCount(), 2);
	EXPECT_FALSE(sentence->IsStructureCorrectlyAnalysed(1));

	CSemanticConstituentImpl& root = Add();
	EXPECT_TRUE(sentence->AddStructureRoot(root));
	EXPECT_FALSE(sentence->AddStructureRoot(root));
	EXPECT_EQ(&sentence->GetStructureRoot(0), &root);

	const std::vector<CPositionPair> first = {{1, 2}}, second = {{3, 4}, {}};
	sentence->SetStructureArrays(0, first, second);
	// Arrays can be set for structure 2 although information was added for 0 and 1 alone. Equal
	// arrays are kept once, so both structures give the same address, and structure 1 between them
	// has none.
	sentence->SetStructureArrays(2, first, second);
	EXPECT_EQ(sentence->GetSecondStructureArray(0).data(), sentence->GetSecondStructureArray(2).data()) << "shared";
	EXPECT_TRUE(std::ranges::equal(sentence->GetSecondStructureArray(2), second));
	EXPECT_TRUE(sentence->GetFirstStructureArray(1).empty());
}

TEST_F(SemanticSentence, IdentifiersOfConstituents)
{
	// -1 stands for "no identifier yet". The missing ones are counted on from the greatest, 4,
	// which gives 5 and 6; the gap at 1 isn't filled.
	for (const std::int32_t id : {4, 0, -1, -1})
		Add().Id = id;
	sentence->AssignConstituentIds();
	EXPECT_EQ(sentence->GetConstituent(2).GetId(), 5);
	EXPECT_EQ(sentence->GetConstituentById(6), &sentence->GetConstituent(3));
	EXPECT_EQ(sentence->GetConstituentById(1), nullptr);
	Add();
	// Nobody has 3 yet, but it comes after a constituent that is still without an identifier, and
	// that order is refused.
	Add().Id = 3;
	EXPECT_THROW(sentence->AssignConstituentIds(), CInternalException);

	const CPtr<CSemanticSentenceImpl> other = MakeObject<CSemanticSentenceImpl>();
	EXPECT_THROW(other->IndexOfConstituent(sentence->GetConstituent(0)), CInternalException);
}

TEST_F(SemanticSentence, GraphOfAlternatives)
{
	const CPtr<CSemanticSentenceImpl> graph = MakeObject<CSemanticSentenceImpl>();
	// Null is accepted whatever the type of the sentence.
	sentence->SetSentenceWithAlternatives(nullptr);
	EXPECT_THROW(sentence->SetSentenceWithAlternatives(graph), CInternalException) << "neither has the right type";
	sentence->InitWithLogCoords(0x0409, u"text", {});
	EXPECT_EQ(sentence->GetSentenceType(), ST_BestSyntacticTree);
	// Now the sentence has the right type, but the other one is still not a graph.
	EXPECT_THROW(sentence->SetSentenceWithAlternatives(graph), CInternalException);
	EXPECT_EQ(sentence->GetHashKey(), GetUnicodeStringHash(u"text"));
}

TEST_F(SemanticSentence, ConjunctsRememberLostPartners)
{
	CSemanticConstituentImpl& parent = Add();
	const CSemanticConstituentImpl *first = &AddChild(parent), *second = &AddChild(parent), *third = &AddChild(parent);
	// The information at index i is about the conjunction between alternatives i and i + 1, so 0
	// joins the first child with the second and 1 the second with the third.
	for (const int i : {0, 1}) {
		parent.GetOrCreateConjunctionInfo(i).HasConjunction = true;
		parent.GetOrCreateConjunctionInfo(i).Rules.Add(17);
	}
	EXPECT_EQ(parent.FindAlternativeOfChild(*third), 2);
	EXPECT_EQ(parent.FindChildAlternative(Link(parent, 1)), 1);
	EXPECT_THROW(parent.InsertChildLinks({}, 1), CInternalException) << "between conjuncts";
	EXPECT_THROW(parent.GetChildLink(3, 0), CInternalException);
	CArray<ISemanticTreeLink*> links;
	sentence->GetTreeLinks(links);
	EXPECT_EQ(links.size(), 3);

	// The alternative stays behind empty, so the indices of its neighbours don't move until the
	// empty ones are removed.
	parent.RemoveLinksToChild(*second);
	EXPECT_EQ(parent.GetChildAlternativeCount(), 3);
	EXPECT_EQ(parent.GetChildLinkCount(1), 0);
	EXPECT_TRUE(parent.RemoveEmptyAlternatives());
	EXPECT_FALSE(parent.RemoveEmptyAlternatives());
	ASSERT_EQ(parent.GetChildAlternativeCount(), 2);
	EXPECT_EQ(Link(parent, 0).Child, first);
	// The first child had its partner on the right and the third on the left. Both partners were
	// the second child, so each survivor is marked as an orphan on its own side, and the two
	// aren't joined with each other: the conjunction and its rules are gone.
	EXPECT_TRUE(parent.IsLeftOrphanConjunct(0));
	EXPECT_FALSE(parent.HasConjunction(0));
	EXPECT_TRUE(parent.GetConjunctionRules(0).empty());
	EXPECT_TRUE(parent.IsRightOrphanConjunct(1));

	parent.RemoveUnresolvedReferences(false);
	EXPECT_EQ(parent.GetChildAlternativeCount(), 2);
	parent.RemoveUnresolvedReferences(true); // the links have no slots
	EXPECT_EQ(parent.GetChildAlternativeCount(), 0);
}

TEST_F(SemanticSentence, ConjunctsStayTogetherWhenOtherChildrenComeAndGo)
{
	CSemanticConstituentImpl& parent = Add();
	CSemanticConstituentImpl& first = AddChild(parent);
	for (int i = 0; i < 3; ++i)
		AddChild(parent);
	// Index 2 joins the last two of the four children.
	parent.GetOrCreateConjunctionInfo(2).HasConjunction = true;
	parent.GetOrCreateConjunctionInfo(2).Rules.Add(17);
	// The pair is expected to be at the end, in alternatives left and left + 1, so there are left
	// + 2 of them. No other alternative may have a conjunction, a rule or an orphan mark.
	const auto expectConjunctsAt = [&](int left) {
		ASSERT_EQ(parent.GetChildAlternativeCount(), left + 2);
		for (int i = 0; i < left + 2; ++i) {
			EXPECT_EQ(parent.HasConjunction(i), i == left);
			EXPECT_EQ(parent.GetConjunctionRules(i).size(), i == left ? 1 : 0);
			EXPECT_FALSE(parent.IsLeftOrphanConjunct(i) || parent.IsRightOrphanConjunct(i));
		}
	};

	// Four children become three, and the pair moves from 2 and 3 to 1 and 2.
	parent.RemoveChildAlternative(1);
	expectConjunctsAt(1);
	// Insertion in front of everything moves the pair back to 2 and 3.
	parent.InsertChildLinks(std::array{CSemanticTreeLink(parent, Add())}, 0);
	expectConjunctsAt(2);
	// The first child is now in alternative 1. Its removal only empties that alternative; the pair
	// moves once the empty one is removed as well.
	sentence->RemoveConstituent(first);
	sentence->RemoveEmptyChildAlternatives();
	expectConjunctsAt(1);
}

TEST_F(SemanticSentence, NonTreeLinksGoWithTheirLastVariant)
{
	CSemanticConstituentImpl &proform = Add(), &otherProform = Add(), &controller = Add();
	// The sentence owns the link through a pointer, so this reference survives the growth of the
	// list, but not the removal of the link.
	auto& link = *sentence->NonTreeLinks.emplace_back(std::make_unique<CSemanticNonTreeLinkImpl>());
	link.AddProformVariant(proform);
	link.AddControllerVariant(controller);
	auto& external = *sentence->ExternalNonTreeLinks.emplace_back(std::make_unique<CSemanticExternalNonTreeLinkImpl>());
	external.AddProformVariant(proform);
	external.AddProformVariant(otherProform);

	// One call drops the proform from both links. An ordinary link lives as long as it has a
	// proform or a controller, an external one as long as it has a proform.
	sentence->RemoveConstituent(proform);
	ASSERT_EQ(sentence->GetNonTreeLinksCount(), 1) << "it still has a controller";
	ASSERT_EQ(sentence->GetExternalNonTreeLinksCount(), 1);
	EXPECT_EQ(link.GetProformVariantCount(), 0);
	EXPECT_EQ(&external.GetProformVariant(0), &otherProform);
	sentence->RemoveConstituent(controller);
	sentence->RemoveConstituent(otherProform);
	// Both links have been destroyed by now, so their references can't be used and the counts have
	// to do.
	EXPECT_EQ(sentence->GetNonTreeLinksCount(), 0);
	EXPECT_EQ(sentence->GetExternalNonTreeLinksCount(), 0);
}

TEST_F(SemanticSentence, RemovedObjectsGiveTheirMemoryBack)
{
	// Fills the lists in the core, the constituent, its links and the sentence, then removes the
	// objects again and returns what the sentence still occupies.
	const auto addAndRemove = [this] {
		CSemanticConstituentImpl& parent = Add();
		CSemanticConstituentImpl& child = AddChild(parent);
		for (CCompactIdSet* const set :
		     {&parent.Core->Lexemes, &parent.CommunicativeForms, &parent.GetOrCreateConjunctionInfo(0).Rules,
		      &Link(parent, 0).AgreementRuleVariants})
			set->AddArray(std::array{1, 2, 3});
		auto& link = *sentence->NonTreeLinks.emplace_back(std::make_unique<CSemanticNonTreeLinkImpl>());
		link.AddProformVariant(child);
		link.AddControllerVariant(parent);
		link.StructureNumbers.Add(1000);
		auto& external =
			*sentence->ExternalNonTreeLinks.emplace_back(std::make_unique<CSemanticExternalNonTreeLinkImpl>());
		external.AddProformVariant(child);
		external.ControllerSentenceGuid = u"a text that doesn't fit into the object itself";

		const std::size_t filled = sentence->GetAllocatedMemory();
		// The links go before the constituents. In the other order they would vanish with their
		// last variant, and these references would dangle.
		sentence->RemoveNonTreeLink(link);
		sentence->RemoveExternalNonTreeLink(external);
		sentence->RemoveConstituent(parent);
		sentence->RemoveConstituent(child);
		EXPECT_LT(sentence->GetAllocatedMemory(), filled);
		return sentence->GetAllocatedMemory();
	};
	// The first round leaves lists that are empty but may keep their capacity. A second round that
	// ends at the same amount shows that nothing piles up from one round to the next.
	const std::size_t withEmptyLists = addAndRemove();
	EXPECT_EQ(addAndRemove(), withEmptyLists);
}

TEST_F(SemanticSentence, RemovedObjectsTakeOthersWithThem)
{
	CSemanticConstituentImpl& root = Add();
	CSemanticConstituentImpl &child = AddChild(root), &sharing = AddChild(child);
	// Remembered before it is replaced, or there would be no way left to name the core that is to
	// be removed.
	const CSemanticCoreImpl* const ownCore = sharing.Core;
	sharing.Core = child.Core;
	sentence->RemoveCore(const_cast<CSemanticCoreImpl&>(*ownCore)); // nobody has it now
	sentence->AddStructureRoot(root);
	CSemanticNonTreeLinkImpl& link = *sentence->NonTreeLinks.emplace_back(std::make_unique<CSemanticNonTreeLinkImpl>());
	link.AddProformVariant(sharing);
	ASSERT_EQ(sentence->GetCoresCount(), 2);

	sentence->MarkTreeLink(Link(root, 0));
	EXPECT_TRUE(Link(root, 0).IsApprovedByParallelText());
	// Sharing was the only variant of the non-tree link, so the link goes too. The link from its
	// parent disappears as well and leaves an empty alternative behind.
	sentence->RemoveConstituent(sharing);
	EXPECT_EQ(sentence->GetCoresCount(), 2) << "another constituent has the core";
	EXPECT_EQ(sentence->GetNonTreeLinksCount(), 0);
	EXPECT_EQ(child.GetChildLinkCount(0), 0);
	EXPECT_TRUE(sentence->RemoveEmptyChildAlternatives());
	EXPECT_FALSE(sentence->RemoveEmptyChildAlternatives());
	// This takes away the link alone; the child stays in the sentence.
	sentence->RemoveTreeLink(Link(root, 0));
	EXPECT_EQ(root.GetChildLinkCount(0), 0);
	// Removing a core takes the constituent that has it along, and with the constituent its entry
	// among the roots. Only the child is left.
	sentence->RemoveCore(*root.Core);
	EXPECT_EQ(sentence->GetConstituentsCount(), 1);
	EXPECT_EQ(sentence->GetStructureRootsCount(), 0);
	// A sentence refuses to remove a constituent that belongs to another one.
	EXPECT_THROW(MakeObject<CSemanticSentenceImpl>()->RemoveConstituent(child), CInternalException);
}

TEST_F(SemanticSentence, StructuresMoveUp)
{
	CDynamicBitSet removed;
	removed.Add(1);
	removed.Add(3);
	EXPECT_THROW(sentence->RemoveStructures(removed), CInternalException) << "not a graph";

	MakeGraph();
	EXPECT_THROW(sentence->RemoveStructures(removed), CInternalException) << "there are none";
	for (int i = 0; i < 5; ++i) {
		// The quality is the negated number, which never rises and later tells which structure has
		// moved: -4 can only be the former 4. That one is also the only one not correctly
		// analysed.
		sentence->AddStructureInfo(i, -i, i != 4);
		CSemanticConstituentImpl& root = Add();
		root.StructureNumbers.Add(i);
		sentence->AddStructureRoot(root);
	}
	const std::vector<CPositionPair> arrays = {{1, 2}};
	sentence->SetStructureArrays(4, arrays, {});
	// Punctuators are ignored at coordinate 0 in structure 2, which becomes structure 1 below.
	sentence->SetIgnoredPunctuators(0, 2, CDynamicBitSet::Full(1));
	// The links of structure 3 have to go with it, and those of 4 have to follow it to its new
	// number.
	for (const int structure : {3, 4}) {
		sentence->NonTreeLinks.emplace_back(std::make_unique<CSemanticNonTreeLinkImpl>())
			->StructureNumbers.Add(structure);
		sentence->ExternalNonTreeLinks.emplace_back(std::make_unique<CSemanticExternalNonTreeLinkImpl>())
			->StructureNumbers.Add(structure);
	}
	// Without 1 and 3, structure 0 stays, 2 becomes 1 and 4 becomes 2. The ignored punctuators,
	// links, qualities, arrays and roots all have to follow the same shift. Constituents that were
	// in removed structures alone are removed.
	sentence->RemoveStructures(removed);
	EXPECT_EQ(sentence->GetLogCoord(0).IgnoredInStructure, (CArray<CDynamicBitSet>{{}, CDynamicBitSet::Full(1)}));
	ASSERT_EQ(sentence->GetNonTreeLinksCount(), 1);
	ASSERT_EQ(sentence->GetExternalNonTreeLinksCount(), 1);
	EXPECT_EQ(sentence->GetNonTreeLink(0).GetFirstStructureNumber(), 2);
	EXPECT_EQ(sentence->GetExternalNonTreeLink(0).GetFirstStructureNumber(), 2);
	EXPECT_EQ(sentence->GetStructuresCount(), 3);
	EXPECT_EQ(sentence->GetStructureQuality(2), -4);
	EXPECT_FALSE(sentence->IsStructureCorrectlyAnalysed(2));
	EXPECT_EQ(sentence->GetFirstStructureArray(2).size(), 1);
	ASSERT_EQ(sentence->GetConstituentsCount(), 3);
	ASSERT_EQ(sentence->GetStructureRootsCount(), 3);
	EXPECT_EQ(sentence->GetStructureRoot(2).GetFirstStructureNumber(), 2);

	// The set goes with its constituent, while the others still have to move.
	sentence->RemoveStructures(sentence->GetStructureRoot(1).GetStructureNumbers());
	// The former structure 2 had number 1 and is gone; the former 4 moves once more, from 2 to 1.
	EXPECT_EQ(sentence->GetConstituentsCount(), 2);
	EXPECT_EQ(sentence->GetNonTreeLink(0).GetFirstStructureNumber(), 1);
}

TEST_F(SemanticSentence, StructuresShareRoots)
{
	MakeGraph();
	for (int i = 0; i < 4; ++i)
		sentence->AddStructureInfo(i, 0, true);
	const auto addRoot = [this](std::initializer_list<int> structures) -> CSemanticConstituentImpl& {
		CSemanticConstituentImpl& root = Add();
		for (const int structure : structures)
			root.StructureNumbers.Add(structure);
		sentence->AddStructureRoot(root);
		return root;
	};
	// A root for two structures at once: it has to outlast the removal of one of them.
	CSemanticConstituentImpl& shared = addRoot({0, 1});
	// In structure 3 this constituent is the child of the last one, so there it isn't the root
	// although it has that number.
	CSemanticConstituentImpl& inner = addRoot({2, 3}); // of 2 alone
	CSemanticConstituentImpl& last = addRoot({3});
	last.AddChildLinks(std::array{CSemanticTreeLink(last, inner)});

	CDynamicBitSet removed;
	removed.Add(0);
	removed.Add(2);
	// Structure 1 becomes 0 and 3 becomes 1. Nobody loses all their structures, so the three
	// constituents stay, but the inner one has lost the only structure that it was the root of and
	// leaves the list of roots.
	sentence->RemoveStructures(removed);
	EXPECT_EQ(sentence->GetConstituentsCount(), 3);
	ASSERT_EQ(sentence->GetStructureRootsCount(), 2);
	EXPECT_EQ(&sentence->GetStructureRoot(0), &shared);
	EXPECT_EQ(&sentence->GetStructureRoot(1), &last);
}

TEST_F(SemanticSentence, RecordsOfNonTreeLinks)
{
	using enum SembraEngine::TNonTreeLinkType;
	for (const SembraEngine::TNonTreeLinkType type : {Movement, CommonChild})
		sentence->NonTreeLinks.emplace_back(std::make_unique<CSemanticNonTreeLinkImpl>())->Type = type;
	CSemanticNonTreeLinkImpl& link = *sentence->NonTreeLinks[1];
	CSemanticConstituentImpl &proform = Add(), &controller = Add();
	// Adding the same variant again changes nothing; otherwise there would be more than one record
	// below.
	for (int twice = 0; twice < 2; ++twice) {
		link.AddProformVariant(proform);
		link.AddControllerVariant(controller);
	}
	link.IsImproper = true;
	EXPECT_EQ(link.GetProformVariantCount(), 1);

	CArray<CNonTreeLinkRecord> records;
	sentence->GetNonTreeLinkRecords(records);
	ASSERT_EQ(records.size(), 1) << "the other link has no variants";
	EXPECT_EQ(records[0].Controller, &controller);
	EXPECT_EQ(records[0].Description.Kind, CNonTreeLinkDescription::TKind::CommonChild);
	// The link still replicates the class, but being improper it doesn't count as a proper case of
	// that.
	EXPECT_TRUE(records[0].Description.IsClassReplicating);
	EXPECT_FALSE(records[0].Description.IsProperClassReplicating);
}

TEST_F(SemanticSentence, MeaningsThatWereChosenAreRestrictedOnTheirOwn)
{
	CSmallGrammar grammar;
	using DictionaryWriter::CClassDescription;
	CSemanticCoreImpl& core = sentence->CreateCore();
	// Pointers to the descriptions are kept, because their numbers are read after the dictionary
	// has been compiled.
	std::vector<const CClassDescription*> words;
	// Three words, each with a meaning of its own as the parent.
	for (const std::u16string name : {u"Shore", u"Institution", u"Row"}) {
		CClassDescription& meaning = grammar.Description.Classes.Add({.Name = name});
		words.push_back(&grammar.Description.Classes.Add(
			{.Name = u"bank" + name, .Parent = &meaning, .Type = CClassDescription::TType::Lexical}));
	}
	const CCompiledDictionary& dictionary = grammar.Compile();
	// The meanings are put in directly instead of being derived from the words, which makes them a
	// list of the core's own that has to be restricted separately.
	for (const CClassDescription* const word : words) {
		core.LexicalVariants.Add(word->Number);
		core.SemanticVariants.Add(word->Parent->Number);
	}

	// The argument is a view of the very set that is being restricted, so it has to be evaluated
	// before the set changes. One word of three is dropped, and its meaning with it.
	EXPECT_TRUE(core.RestrictClasses(core.GetLexicalVariants().last(2), *dictionary));
	EXPECT_EQ(core.GetLexicalVariants().size(), 2);
	EXPECT_EQ(core.GetSemanticVariants().size(), 2) << "the list was the core's own";

	const std::int32_t meaning = core.GetSemanticVariants()[0];
	// -1, -7 and 1 << 30 stand for no class here and have to be passed over. The meaning keeps the
	// one word below it, and a second call finds nothing left to drop.
	const std::array withUnknown = {-1, -7, 1 << 30, meaning};
	EXPECT_TRUE(core.RestrictClasses(withUnknown, *dictionary));
	EXPECT_EQ(core.GetLexicalVariants().size(), 1);
	EXPECT_TRUE(std::ranges::equal(core.GetSemanticVariants(), std::array{meaning}));
	EXPECT_FALSE(core.RestrictClasses(withUnknown, *dictionary));
}

// "He takes part": a term of two words.
TEST_F(SemanticSentence, CollocationsAndMeanings)
{
	CSmallGrammar grammar;
	using DictionaryWriter::CClassDescription;
	using TType = CClassDescription::TType;
	DictionaryWriter::CDictionary& description = grammar.Description;
	CClassDescription& action = description.Classes.Add({.Name = u"Action"});
	// Translation may go on to the parent here, so take stands for Action and not for Taking. Part
	// hangs directly on Action, and the two words share one meaning.
	CClassDescription& taking =
		description.Classes.Add({.Name = u"Taking", .Parent = &action, .IsTranslationViaParentAllowed = true});
	CClassDescription& take = description.Classes.Add({.Name = u"take", .Parent = &taking, .Type = TType::Lexical});
	CClassDescription& part = description.Classes.Add({.Name = u"part", .Parent = &action, .Type = TType::Lexical});
	const auto& word = description.Lexemes.Add({.Lemma = u"take", .LexicalVariants = {&take}});
	const auto& otherWord = description.Lexemes.Add({.Lemma = u"taking", .LexicalVariants = {&take, &part}});
	const DictionaryWriter::CLabel label =
		description.Collocations.Add(take, {.Name = u"take part",
	                                        .Root = {.Children = {{.Classes = {&part}}}},
	                                        .Kind = CCollocation::TKind::Term,
	                                        .Class = &action});
	const CCompiledDictionary& dictionary = grammar.Compile();

	CSemanticConstituentImpl& verb = Add();
	CSemanticConstituentImpl& noun = AddChild(verb);
	CSemanticCoreImpl& core = *verb.Core;
	core.SetLexemesAndClasses(*dictionary, std::array{word.Number, otherWord.Number, -1},
	                          std::array{take.Number, part.Number});
	EXPECT_TRUE(std::ranges::equal(core.GetSemanticVariants(), std::array{action.Number}));
	EXPECT_FALSE(core.RestrictClasses(std::array{action.Number}, *dictionary)) << "both stand for it";
	// Take is dropped, and with it the first lexeme, which had no other variant. The second one
	// stays on account of part.
	EXPECT_TRUE(core.RestrictClasses(std::array{part.Number}, *dictionary));
	EXPECT_TRUE(std::ranges::equal(core.GetLexemes(), std::array{otherWord.Number}));
	EXPECT_EQ(Utf8Str(core.GetCaption(*dictionary)), "\"taking\"[id=-1]");
	// No lexemes allowed means that none are left, and the variants and meanings go with them.
	EXPECT_TRUE(core.RestrictLexemes({}, *dictionary));
	EXPECT_TRUE(core.GetLexicalVariants().empty());
	EXPECT_TRUE(core.GetSemanticVariants().empty());

	const CGrammarValueSet values = grammar.Set(grammar.Universal(), u"Genitive Singular");
	core.SetGrammemes(values);
	EXPECT_EQ(core.GetGrammarValueSet(*dictionary).GetFirstGrammemeInCategory(grammar.Category(u"Case")),
	          grammar.Grammeme(u"Genitive"));
	EXPECT_FALSE(core.Grammemes.Contains(grammar.Grammeme(u"Singular"))) << "the default";

	const CCollocationItem& item = dictionary.Get<CCollocation>(label)->GetRootItem();
	const CCollocationItem& inner = item.GetChildren()[0];
	CSemanticCollocationStorage& collocations = sentence->Collocations;
	// The link comes before its root here, and everything comes twice. It still has to end in a
	// single match.
	for (int twice = 0; twice < 2; ++twice) {
		collocations.AddTreeLink(inner, Link(verb, 0));
		collocations.AddConstituent(item, verb);
	}
	ASSERT_EQ(sentence->GetCollocationMatchesCount(), 1);
	ISemanticCollocationMatch& match = sentence->GetCollocationMatch(0);
	EXPECT_EQ(match.GetType(), TCollocationType::Term);
	EXPECT_EQ(match.GetTarvikId(), dictionary->GetObjectTarvikId(match.GetCollocation()));
	EXPECT_TRUE(verb.IsCollocationRoot());
	EXPECT_FALSE(noun.IsCollocationRoot());
	EXPECT_TRUE(noun.IsCollocationPart()) << "through its link";
	EXPECT_TRUE(Link(verb, 0).IsCollocationPart());
	CArray<std::int32_t> classes;
	// The verb's core has no meanings left, so Action comes from the class of the term that the
	// verb is the root of.
	verb.GetSemanticVariants(classes);
	EXPECT_EQ(classes, CArray<std::int32_t>{action.Number});
	CArray<ISemanticCore*> cores;
	// The root of a term answers for the whole of it: its own core first, then that of the other
	// word.
	verb.GetCores(cores);
	EXPECT_EQ(cores, (CArray<ISemanticCore*>{verb.Core, noun.Core}));

	match.GetRootItem().RemoveConstituent(verb);
	EXPECT_FALSE(noun.IsCollocationPart()) << "it hung on the other word";
	// The verb is put back first, so that its removal from the storage as a whole is tested on a
	// complete match. The match doesn't survive it.
	collocations.AddConstituent(item, verb);
	collocations.RemoveConstituent(verb);
	EXPECT_EQ(sentence->GetCollocationMatchesCount(), 0);
}

} // namespace

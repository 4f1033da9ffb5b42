/*
 * Checks which translations are offered for the classes and collocations of an analysed tree, and
 * how they are grouped. A test fills the two grammars and the equivalents, calls begin to make the
 * tree and a processor for it, adds collocation matches by hand where it needs them, and then
 * reads either the candidates or the groups. Grouping puts translations that fit together under a
 * common anchor and splits those that conflict. The last test follows the level of use that
 * processing records for collocations.
 */
#include "semantics/analysis/AnalysisTranslationsProcessor.h"

#include "support/TranslatedMeanings.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using TCollocationKind = CCollocation::TKind;

class AnalysisTranslations : public CTranslatedMeaningTest {
protected:
	using CItem = DictionaryWriter::CCollocationItemDescription;

	// Empty until begin is called, since it is built on a tree and a result that exist only then.
	std::optional<CAnalysisTranslationsProcessor> processor;

	AnalysisTranslations()
	{
		for (CTinyGrammar* const grammar : {&english, &russian}) {
			for (const char16_t* const name : {u"Veteran", u"Pet"})
				grammar->Classes.Add({.Name = name, .Parent = &grammar->Being});
		}
		for (const char16_t* const word : {u"kot", u"koshka"})
			russian.AddWord(word, u"Noun", russian.Being);
		russian.AddWord(u"staryj", u"Adjective", russian.Property);
	}

	// An item that asks nothing of the root and wants one child of the given class. It keeps a
	// pointer to that class, so the class must stay in the grammar.
	static CItem above(const CClass& child) { return {.Children = {{.Classes = {&child}}}}; }
	DictionaryWriter::CLabel addOldCat(std::u16string name, const CClass* meaning = nullptr)
	{
		return addCollocation(english, u"cat",
		                      {.Name = name,
		                       .Root = above(classOf(english, u"old")),
		                       .Kind = meaning != nullptr ? TCollocationKind::Term : TCollocationKind::Collocation,
		                       .Class = meaning});
	}
	void addRussianTerm(std::u16string name, std::u16string_view meaning, bool isTranslationOfClass)
	{
		addCollocation(russian, u"kot",
		               {.Name = name,
		                .Root = above(classOf(russian, u"staryj")),
		                .Kind = TCollocationKind::Term,
		                .Class = &classOf(russian, meaning),
		                .IsTranslationOfClass = isTranslationOfClass});
	}

	void begin(const std::string& notation)
	{
		// The old processor was built on the previous tree, so it goes before a new tree is made.
		// Matches added to it are gone as well and must be added after begin.
		processor.reset();
		make(notation);
		processor.emplace(*tree, result, target());
	}
	static std::string nameOf(const CTranslation& translation)
	{
		const std::string label = Utf8Str(translation.GetLabel());
		// Cuts the label at its last bracket. A label without one stays whole, because rfind then
		// returns npos.
		return label.substr(0, label.rfind('('));
	}
	// A star for what the dictionary lists.
	std::vector<std::string> candidates()
	{
		std::vector<std::string> names;
		for (const auto& candidate : processor->CreateCandidates())
			names.push_back(nameOf(*candidate) + (candidate->IsDictionaryTranslation() ? " *" : "") +
			                (candidate->IsSameClassTerm() ? " same" : ""));
		return names;
	}
	// "anchor: translation, translation"
	std::vector<std::string> groups()
	{
		processor->Process();
		std::vector<std::string> texts;
		// No translations at all leave the pointer null, which counts as no groups.
		if (result.Translations == nullptr)
			return texts;
		CConstituentIdMap nodes;
		tree->Root->AddSubtreeToIdMap(nodes);
		// An anchor is stored as an id, and the map built above leads back to its node and name.
		// One anchor may come up several times, once for each alternative group.
		for (const auto& [anchor, index] : result.Translations->GroupsByAnchor) {
			std::string text;
			for (const CTranslation* const translation : result.Translations->Groups[index])
				text += (text.empty() ? ": " : ", ") + nameOf(*translation);
			texts.push_back(tree->NameOf(nodes.at(anchor)) + text);
		}
		return texts;
	}
};

TEST_F(AnalysisTranslations, OfAClassAreClassesTermsAndCollocations)
{
	addRussianTerm(u"pet term", u"Pet", false);
	addRussianTerm(u"veteran term", u"Veteran", false);
	addCollocation(russian, u"koshka", {.Name = u"phrase", .Root = above(russian.Property)});
	const CClass& pet = classOf(english, u"Pet");
	equivalents.Add(pet, {Russian, Collocation, u"phrase"});
	equivalents.Add(pet, {Russian, Term, u"pet term"});
	equivalents.Add(pet, {Russian, Term, u"veteran term"});
	equivalents.Add(pet, {Russian, Class, u"koshka"});
	// The target is Russian, so this one must not appear among the candidates.
	equivalents.Add(pet, {Japanese, Class, u"kot"});

	begin("Text(Content:sleep(Agent:Pet))");
	// Both terms are listed as equivalents, but "same" goes to the one whose class is Pet, like
	// the class translated. The order is left open here.
	EXPECT_THAT(candidates(), testing::UnorderedElementsAre("Pet -> koshka *", "Pet -> pet term * same",
	                                                        "Pet -> veteran term *", "Pet -> phrase *"));
}

TEST_F(AnalysisTranslations, OfACollocationAreItsEquivalentsAndOfATermItsMeaningToo)
{
	addRussianTerm(u"offered", u"Veteran", true);
	addRussianTerm(u"not offered", u"Veteran", false);
	addCollocation(russian, u"koshka", {.Name = u"phrase", .Root = above(russian.Property)});
	// This lets the term pet be translated by its meaning. Veteran lacks the flag, so there the
	// class itself is not offered, only the term marked as a translation of it.
	classOf(russian, u"Pet").IsTranslationViaParentAllowed = true;
	const auto collocation = addOldCat(u"old cat");
	const auto veteran = addOldCat(u"veteran", &classOf(english, u"Veteran"));
	// Nothing is listed for this term, so what is found for it comes from its meaning and bears no
	// star.
	const auto pet = addOldCat(u"pet", &classOf(english, u"Pet"));
	for (int i = 0; i < 10; ++i) // more than the other language has
		english.Classes.Add({.Name = u"Stranger" + std::u16string(i, u'+'), .Parent = &english.Being});
	// The last class added has no counterpart in Russian, so the match for stranger must pass
	// without giving a candidate.
	const auto stranger = addOldCat(u"stranger", &english.Classes.All().back());
	equivalents.Add(collocation, {Russian, Collocation, u"phrase"});
	equivalents.Add(collocation, {Russian, Class, u"kot"});
	equivalents.Add(veteran, {Russian, Class, u"koshka"});

	begin("Text(Content:sleep(Agent:cat(Quality:old)))");
	for (const auto label : {collocation, veteran, pet, stranger})
		processor->CollocationMatches.push_back(match(label, {"cat", "old"}));
	// No word could say Veteran.
	EXPECT_THAT(candidates(), ElementsAre("old cat -> kot *", "old cat -> phrase *", "veteran -> koshka *",
	                                      "pet -> Pet", "veteran -> offered"));
}

TEST_F(AnalysisTranslations, AreGroupedWhereTheyMeetAndPartedWhereTheyConflict)
{
	const auto oldCat = addOldCat(u"old cat");
	equivalents.Add(oldCat, {Russian, Class, u"kot"});
	equivalents.Add(classOf(english, u"old"), {Russian, Class, u"staryj"});
	equivalents.Add(classOf(english, u"Pet"), {Russian, Class, u"kot"});
	equivalents.Add(classOf(english, u"Veteran"), {Russian, Class, u"koshka"});
	// Even the root has a listed translation, which would show up in the groups if the root were
	// not left out.
	equivalents.Add(english.Text, {Russian, Class, u"kot"});

	// A translation is anchored at the parent of what it translates, so Pet goes to sleep and old
	// to Pet. When old cat competes with the translation of old, both alternatives are anchored at
	// sleep, though old itself hangs under cat, and Pet joins either group. If the collocation
	// cannot be used, old returns to its own parent. A controlled proform moves the anchor up to
	// Text, above both places, and the two translations become alternatives there.
	const struct {
		std::string Tree;
		bool HasCollocation;
		std::vector<std::string> Groups;
	} cases[] = {
		{"Text(sleep(cat))", false, {}}, // the root has no anchor
		{"Text(sleep(Pet, Veteran))", false, {"sleep: Pet -> kot, Veteran -> koshka"}},
		{"Text(sleep(Pet(old)))", false, {"sleep: Pet -> kot", "Pet: old -> staryj"}},
		// The collocation drops the word that the other one translates.
		{"Text(sleep(cat(old), Pet))", true, {"sleep: old cat -> kot, Pet -> kot", "sleep: Pet -> kot, old -> staryj"}},
		// It can't where that has a child of its own, or has moved away.
		{"Text(sleep(cat(old(x))))", true, {"cat: old -> staryj"}},
		{"Text(sleep(cat, old))", true, {"sleep: old -> staryj"}},
		// A proform shares the class of its controller, unless the link is free.
		{"Text(sleep(Pet), sleep2(Veteran)) | Veteran->Pet", false, {"Text: Pet -> kot", "Text: Veteran -> koshka"}},
		{"Text(sleep(Pet), sleep2(Veteran)) | Veteran->Pet free",
	     false,
	     {"sleep: Pet -> kot", "sleep2: Veteran -> koshka"}},
	};
	for (const auto& c : cases) {
		begin(c.Tree);
		if (c.HasCollocation)
			processor->CollocationMatches.push_back(match(oldCat, {"cat", "old"}));
		EXPECT_EQ(groups(), c.Groups) << c.Tree;
	}
}

TEST_F(AnalysisTranslations, MayDisagreeOnANodeWhoseConjunctsTheyShareOut)
{
	const auto oldCat = addOldCat(u"old cat");
	// Both collocations have cat as their root but translate it differently, kot and koshka, so in
	// one group they disagree about that node.
	const auto otherCat = addCollocation(english, u"cat", {.Name = u"other cat", .Root = above(english.Property)});
	equivalents.Add(oldCat, {Russian, Class, u"kot"});
	equivalents.Add(otherCat, {Russian, Class, u"koshka"});
	const auto countGroups = [&](const std::string& links) {
		begin("Text(sleep(cat(old, old2, old3, old4))) | " + links);
		processor->CollocationMatches = {match(oldCat, {"cat", "old"}), match(otherCat, {"cat", "old4"})};
		return groups().size();
	};
	// The collocations use old and old4. In two separate chains they exclude each other and make
	// two groups. Once old2+old3 joins the chains, both are conjuncts of one row and a single
	// group holds the two translations. In the last case the links form a ring, and following them
	// must still come to an end.
	EXPECT_EQ(countGroups("old+old2; old3+old4"), 2u);
	EXPECT_EQ(countGroups("old+old2; old3+old4; old2+old3"), 1u);
	EXPECT_EQ(countGroups("old+old4; old4+old"), 1u);
}

TEST_F(AnalysisTranslations, TellHowFarCollocationsHaveCome)
{
	const auto translated = addOldCat(u"translated"), plain = addOldCat(u"plain"), elsewhere = addOldCat(u"elsewhere");
	equivalents.Add(translated, {Russian, Class, u"kot"});
	begin("Text(sleep(cat(old)))");
	context.Switches.UsedObjectsToReport = {TUsedObjectKind::Collocation};
	// All three start at the same level, but elsewhere is registered without the structure that
	// was converted.
	for (const auto label : {translated, plain, elsewhere})
		context.Statistics.RegisterUsedDictionaryObject(&rootOf(label).GetCollocation(),
		                                                label == elsewhere ? nullptr : result.ConvertedStructure,
		                                                OU_InNotBestStructure);
	processor->CollocationMatches = {match(translated, {"cat", "old"})};
	processor->Process();

	std::vector<TObjectUse> levels;
	for (const UsedDictionaryObject& used : context.Statistics.UsedObjects())
		levels.push_back(used.Level);
	// The levels come in the order of registration. The matched collocation with an equivalent
	// reaches OU_OnAnalysis, the one that merely belongs to the converted structure OU_Used, and
	// the one from elsewhere keeps its level.
	EXPECT_THAT(levels, ElementsAre(OU_OnAnalysis, OU_Used, OU_InNotBestStructure));
}

} // namespace

#include "synthesis/collocations/CollocationSynthesizer.h"

#include "semantics/translations/SemanticStructureTranslator.h"
#include "semantics/translations/Translation.h"
#include "support/TranslatedMeanings.h"

namespace {

// The words of both languages mean the same, unless a case wants another one.
class CollocationSynthesizer : public CTranslatedMeaningTest {
protected:
	using CItem = DictionaryWriter::CCollocationItemDescription;
	using TKind = DictionaryWriter::CCollocationDescription::TKind;

	CollocationSynthesizer()
	{
		for (CTinyGrammar* const grammar : {&english, &russian}) {
			grammar->AddWord(u"dog", u"Noun", grammar->Being);
			grammar->AddWord(u"sad", u"Adjective", grammar->Property);
		}
	}

	CClass& inRussian(std::u16string_view name) { return classOf(russian, name); }
	DictionaryWriter::CLabel addEnglish(std::vector<CItem> items)
	{
		return addCollocation(english, u"cat", {.Name = nextName(), .Root = {.Children = std::move(items)}});
	}
	DictionaryWriter::CLabel addRussian(std::vector<CItem> items, TKind kind = TKind::Collocation)
	{
		return addCollocation(russian, u"dog",
		                      {.Name = nextName(), .Root = {.Children = std::move(items)}, .Kind = kind});
	}

	bool isLastLinkReturned = false; // its ends stand for each other

	struct CCase {
		const char* Tree;
		DictionaryWriter::CLabel From;
		std::vector<std::string_view> Names;
		DictionaryWriter::CLabel To;
		const char* Result;
	};
	void expectTranslations(const std::vector<CCase>& cases)
	{
		for (const CCase& c : cases) {
			SCOPED_TRACE(std::string("case ") + std::to_string(&c - cases.data()) + ": " + c.Tree);
			EXPECT_NO_THROW(EXPECT_EQ(translate(c.Tree, c.From, c.Names, {c.To}), c.Result));
		}
	}

	// What becomes of the translated tree when the collocation at these nodes gets these targets, one after the other.
	std::string translate(const std::string& notation, DictionaryWriter::CLabel from,
	                      const std::vector<std::string_view>& names, const std::vector<DictionaryWriter::CLabel>& to)
	{
		make(notation);
		structure = &TranslateSemanticStructure(*tree, target(), context.LeftContext(), nullptr);
		if (isLastLinkReturned) {
			CSemanticStructureNonTreeLink back = structure->NonTreeLinks.back();
			std::swap(back.Proform, back.Controller);
			structure->NonTreeLinks.push_back(back);
		}
		CConstituentIdMap nodes;
		structure->Root->AddSubtreeToIdMap(nodes);
		const std::string before = describe();

		CArray<CTranslation*> translations;
		CQuality expected;
		for (const DictionaryWriter::CLabel target : to) {
			translations.push_back(new CTranslation(matchAll(from, names)));
			translations.back()->SetTargetItem(rootOf(target, Russian));
			expected += translations.back()->GetTotalQuality();
		}
		CConstituent& node = *nodes.at((*tree)[names.front()].ID);
		const CQuality quality =
			CCollocationSynthesizer(*structure, *structure->Root, node, translations).CalculateQuality();
		if (quality.IsFailed() || translations.empty()) {
			EXPECT_EQ(describe(), before);
			return NotApplied;
		}
		EXPECT_EQ(quality, expected);
		EXPECT_TRUE(structure->AreLinksValid());
		return describe();
	}

private:
	CSemanticStructure* structure = nullptr;

	// Several nodes may stand for one item: "old+sad".
	CCollocationItemMatch matchAll(DictionaryWriter::CLabel collocation, std::vector<std::string_view> names) const
	{
		std::vector<std::string_view> others(names.size());
		for (std::size_t i = 0; i < names.size(); ++i) {
			const std::size_t end = std::min(names[i].find('+'), names[i].size());
			others[i] = names[i].substr(std::min(end + 1, names[i].size()));
			names[i] = names[i].substr(0, end);
		}
		CCollocationItemMatch whole = match(collocation, names);
		for (std::size_t i = 1; i < names.size(); ++i) {
			if (others[i].empty())
				continue;
			CCollocationItemMatch& placed = whole.NodeMatches[0].ChildMatches[i - 1];
			placed.NodeMatches.push_back({.Item = placed.Item, .Constituent = &(*tree)[others[i]], .ChildMatches = {}});
		}
		return whole;
	}
	int nameCount = 0;

	std::u16string nextName() { return std::u16string(++nameCount, u'x'); }
	// With the classes that have changed.
	std::string describe() const
	{
		std::string text = tree->Text(*structure->Root);
		if (const std::string links = tree->LinksText(*structure); !links.empty())
			text += " | " + links;
		structure->Root->ForEachInSubtree([&](const CConstituent& node) {
			const std::string name = tree->NameOf(&node), meaning = Utf8Str(GetDebugInfoOf(node.Class).Name());
			if (!name.ends_with("'") && name.substr(0, name.find_last_not_of("0123456789") + 1) != meaning)
				text += " " + name + "=" + meaning;
		});
		return text;
	}
};

TEST_F(CollocationSynthesizer, GivesTheWordsOfOneExpressionToTheItemsOfAnother)
{
	const auto english1 = [&](std::u16string_view word) { return CItem{.Classes = {&classOf(english, word)}}; };
	const auto oldCat = addEnglish({english1(u"old")});
	const auto propertyOfCat = addEnglish({{.Classes = {&english.Property}}});
	const CItem quality = {.Classes = {&english.Property}, .ReattachmentSlot = u"Quality"};
	const auto keptQuality = addEnglish({quality});
	const auto qualityOfSleep = addEnglish({{.Classes = {&classOf(english, u"sleep")}, .Children = {quality}}});
	const auto plainCat = addEnglish({});

	const auto dog = addRussian({});
	const auto sadDog = addRussian({{.Classes = {&inRussian(u"sad")}, .SemanticSlots = {u"Quality"}}});
	const auto dogWithProperty = addRussian({{.Classes = {&russian.Property}, .SemanticSlots = {u"Quality"}}});
	const CItem anyProperty = {.Classes = {&russian.Property}, .OwnClass = &inRussian(u"sad")};
	const auto dogWithAnyProperty = addRussian({anyProperty});
	const auto dogWithTwoProperties = addRussian({anyProperty, anyProperty});
	const auto dogWithItsQuality =
		addRussian({anyProperty, {.SemanticSlots = {u"Quality"}, .ReattachmentSlot = u"Quality"}});
	const auto dogWithQualityOfQuality = addRussian(
		{{.Classes = {&russian.Property},
	      .SemanticSlots = {u"Quality"},
	      .Children = {{.Classes = {&russian.Property}, .IsObligatory = false, .ReattachmentSlot = u"Quality"}}}});
	const auto dogOfSleep = addRussian({{.Classes = {&inRussian(u"sleep")},
	                                     .SemanticSlots = {u"Content"},
	                                     .Children = {{.Classes = {&russian.Property}}}}});

	expectTranslations({
		// An only word takes the place of an only word.
		{"sleep(Agent:cat(Quality:old))",
	     oldCat,
	     {"cat", "old"},
	     sadDog,
	     "sleep(Agent:cat(Quality:old)) cat=dog old=sad"},
		// Items with the same meaning keep their words, with all below them.
		{"sleep(Agent:cat(Quality:old(sleep2)))",
	     propertyOfCat,
	     {"cat", "old"},
	     dogWithProperty,
	     "sleep(Agent:cat(Quality:old(sleep2))) cat=dog"},
		// They go down where the target wants another word between.
		{"sleep(Agent:cat(Quality:old))",
	     propertyOfCat,
	     {"cat", "old"},
	     dogOfSleep,
	     "sleep(Agent:cat(Content:sleep'(old))) cat=dog"},
		// A word that stands for one item doesn't get below itself for another one.
		{"sleep(Agent:cat(Quality:old))",
	     propertyOfCat,
	     {"cat", "old"},
	     dogWithQualityOfQuality,
	     "sleep(Agent:cat(Quality:old)) cat=dog"},
		// What has no item is dropped, if nobody misses it …
		{"sleep(Agent:cat(Quality:old))", oldCat, {"cat", "old"}, dog, "sleep(Agent:cat) cat=dog"},
		{"sleep(Agent:cat(Quality:old(sleep2)))", oldCat, {"cat", "old"}, dog, NotApplied},
		{"sleep(Agent:cat(Quality:old(sleep2)))", oldCat, {"cat", "old"}, sadDog, NotApplied},
		// … or hangs on the whole.
		{"sleep(Agent:cat(Content:old(sleep2)))",
	     keptQuality,
	     {"cat", "old"},
	     dog,
	     "sleep(Agent:cat(Quality:old(sleep2))) cat=dog"},
		{"sleep(Agent:cat(sleep2(old)), Agent:cat2) | cat2->old",
	     qualityOfSleep,
	     {"cat", "sleep2", "old"},
	     dog,
	     "sleep(Agent:cat(Quality:old), Agent:cat2) | cat2->old cat=dog"},
		// New words for items without a source.
		{"sleep(Agent:cat(Agent:cat2))",
	     plainCat,
	     {"cat"},
	     sadDog,
	     "sleep(Agent:cat(Agent:cat2, Quality:sad')) cat=dog"},
		// One that is there already serves an item that has a class for new words.
		{"sleep(cat(old))", plainCat, {"cat"}, dogWithAnyProperty, "sleep(cat(old)) cat=dog"},
		{"sleep(cat)", plainCat, {"cat"}, dogWithAnyProperty, "sleep(cat(sad')) cat=dog"},
		// … but only one, and none that another item wants for its place.
		{"sleep(cat(old))", plainCat, {"cat"}, dogWithTwoProperties, "sleep(cat(old, sad')) cat=dog"},
		{"sleep(cat(Quality:old))", plainCat, {"cat"}, dogWithItsQuality, "sleep(cat(Quality:old, sad')) cat=dog"},
		// The class goes to proforms as well.
		{"sleep(Agent:cat, Agent:cat2) | cat2->cat",
	     plainCat,
	     {"cat"},
	     dog,
	     "sleep(Agent:cat, Agent:cat2) | cat2->cat cat=dog cat2=dog"},
		// New words below a proform belong to what it stands for.
		{"sleep(Agent:cat, Agent:cat2, Agent:cat3) | cat3->cat2; cat2->cat",
	     plainCat,
	     {"cat3"},
	     sadDog,
	     "sleep(Agent:cat(Quality:sad'), Agent:cat2, Agent:cat3) | cat3->cat2; cat2->cat cat=dog cat2=dog cat3=dog"},
	});
}

TEST_F(CollocationSynthesizer, RefusesProformsThatStandForEachOther)
{
	const auto plainCat = addEnglish({});
	const auto sadDog = addRussian({{.Classes = {&inRussian(u"sad")}, .SemanticSlots = {u"Quality"}}});
	isLastLinkReturned = true;
	EXPECT_THROW(translate("sleep(Agent:cat, Agent:cat2) | cat->cat2", plainCat, {"cat"}, {sadDog}),
	             CInternalException);
}

TEST_F(CollocationSynthesizer, KeepsCoordinationsInOrder)
{
	const auto propertyOfCat = addEnglish({{.Classes = {&english.Property}}});
	const auto plainCat = addEnglish({});
	const CItem sleep = {.Classes = {&inRussian(u"sleep")}}, property = {.Classes = {&russian.Property}};
	CItem sleepWithProperty = sleep, propertyWithSleep = property;
	sleepWithProperty.Children = {property};
	propertyWithSleep.Children = {sleep};
	const CItem sad = {.Classes = {&inRussian(u"sad")}, .IsConjunctionHead = true};
	const CItem old = {.Classes = {&inRussian(u"old")}, .IsConjunct = true};

	expectTranslations({
		// What stands above a conjunct now is joined in its place.
		{"sleep(cat(old, sad)) | old+sad",
	     propertyOfCat,
	     {"cat", "old"},
	     addRussian({sleepWithProperty}),
	     "sleep(cat(sad, sleep'(old))) | sleep'+sad cat=dog"},
		// A new word below several conjuncts is one for all.
		{"sleep(cat(old, sad)) | old+sad",
	     propertyOfCat,
	     {"cat", "old+sad"},
	     addRussian({propertyWithSleep}),
	     "sleep(cat(old(sleep'), sad(sleep'))) | sleep'=>sleep'; old+sad cat=dog"},
		{"sleep(cat(old, sad))", propertyOfCat, {"cat", "old+sad"}, addRussian({propertyWithSleep}), NotApplied},
		// New conjuncts.
		{"sleep(cat)", plainCat, {"cat"}, addRussian({sad, old}), "sleep(cat(sad', old')) | sad'+old' cat=dog"},
		// None is dropped without the others.
		{"sleep(cat(old, sad)) | old+sad", propertyOfCat, {"cat", "old"}, addRussian({}), NotApplied},
		{"sleep(cat(old, sad)) | old+sad", propertyOfCat, {"cat", "old+sad"}, addRussian({}), "sleep(cat) cat=dog"},
	});
}

TEST_F(CollocationSynthesizer, LinksTheWordsThatStandForOneThing)
{
	const auto plainCat = addEnglish({});
	const CItem other = {.LinkedItem = u"it", .IsLinkClassReplicating = true};
	const CItem it = {.Classes = {&inRussian(u"sad")}, .Name = u"it"};
	CItem missing = it, optional = other;
	missing.IsNeverCreated = true;
	missing.CreatesLink = false;
	optional.IsObligatory = false;
	CItem optionalWithWord = optional, optionalProperty = optional, toTheWord = optional;
	optionalWithWord.Children = {{.Classes = {&inRussian(u"sleep")}, .Name = u"word", .CreatesLink = false}};
	optionalProperty.Classes = {&russian.Property};
	toTheWord.LinkedItem = u"word";
	CItem processOfIt = other;
	processOfIt.Classes = {&russian.Process};

	expectTranslations({
		// A word without a class of its own takes that of the other one.
		{"sleep(cat)", plainCat, {"cat"}, addRussian({it, other}), "sleep(cat(sad', sad')) | sad'->sad' cat=dog"},
		// Only the first of several conjuncts gives it.
		{"sleep(cat(old, sad)) | old+sad",
	     addEnglish({{.Classes = {&english.Property}}}),
	     {"cat", "old+sad"},
	     addRussian({{.Classes = {&russian.Property}, .Name = u"it"}, other}),
	     "sleep(cat(old, sad, old')) | old'->old; old'->sad improper; old+sad cat=dog"},
		// Two can't have their class from each other.
		{"sleep(cat(old, sleep2)) | old->sleep2",
	     addEnglish({{.Classes = {&english.Property}}, {.Classes = {&english.Process}}}),
	     {"cat", "old", "sleep2"},
	     addRussian({{.Classes = {&russian.Property}, .Name = u"it"}, processOfIt}),
	     NotApplied},
		// Nothing has happened if there is none.
		{"sleep(cat(old)) | old->sleep", plainCat, {"cat"}, addRussian({missing, other}), NotApplied},
		{"sleep(cat)", plainCat, {"cat"}, addRussian({missing, optional}), "sleep(cat) cat=dog"},
		// What such a word was linked to is forgotten, and what stands for a word below it goes as well.
		{"sleep(cat(old), cat2) | cat2->old",
	     addEnglish({{.Classes = {&english.Property}}}),
	     {"cat", "old"},
	     addRussian({missing, optionalProperty}),
	     "sleep(cat, cat2) cat=dog"},
		{"sleep(cat)", plainCat, {"cat"}, addRussian({missing, toTheWord, optionalWithWord}), "sleep(cat) cat=dog"},
	});
}

// The second one fails only when the first has changed the tree.
TEST_F(CollocationSynthesizer, AppliesAllTranslationsOrNone)
{
	const auto plainCat = addEnglish({});
	const auto sadDog = addRussian({{.Classes = {&inRussian(u"sad")}, .SemanticSlots = {u"Quality"}}});
	const auto oldDog = addRussian({{.Classes = {&inRussian(u"old")}, .SemanticSlots = {u"Quality"}}});
	const auto dogWithUnknownLink =
		addRussian({{.Classes = {&inRussian(u"sad")}, .IsNeverCreated = true, .Name = u"it", .CreatesLink = false},
	                {.LinkedItem = u"it", .IsLinkClassReplicating = true}});
	const char* const notation = "sleep(Agent:cat, Agent:cat2) | cat2->cat";
	EXPECT_EQ(translate(notation, plainCat, {"cat"}, {sadDog, oldDog}),
	          "sleep(Agent:cat(Quality:sad', Quality:old'), Agent:cat2) | cat2->cat cat=dog cat2=dog");
	EXPECT_EQ(translate(notation, plainCat, {"cat"}, {sadDog, dogWithUnknownLink}), NotApplied);
}

} // namespace

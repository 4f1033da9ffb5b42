// Nothing writes the old versions of a sentence's archive any more, so they are written here by hand.

#include "dictionary/file/DictionaryRegistry.h"
#include "results/sentence/AnalysisViewsImpl.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "support/InstalledDictionary.h"
#include "support/StoredSentence.h"
#include "support/TinyGrammar.h"

#include <gmock/gmock.h>
#include <random>

namespace {

using testing::ElementsAre;
using TOldType = TDictionaryObjectType;

constexpr std::int32_t LostId = 12345; // of nothing in the dictionary
constexpr std::int32_t FirstZippedId = 100'000'000;

std::int32_t idOfNamed(TOldType type, std::u16string_view name)
{
	return DictionaryWriter::CDebugInformation::IdOfName(type, name);
}

// Zipped grammemes have their identifiers in a narrow range, and the writer derives identifiers from names.
std::vector<std::u16string> findNamesOfZippableGrammemes(std::size_t count)
{
	std::vector<std::u16string> names;
	std::u16string name = u"aaaaaaaa";
	// The generator starts from its default seed, so each run finds the same names. One letter
	// changes per step until an identifier falls into the range.
	for (std::minstd_rand random; names.size() < count;) {
		name[random() % name.size()] = static_cast<char16_t>(u'a' + random() % 26);
		const std::int32_t id = idOfNamed(TOldType::GrammemeInfo, name);
		// A distance below 0x8000 still fits into sixteen bits after it is shifted left by one for
		// the mark in writeFirstZippedGrammemes.
		if (id >= FirstZippedId && id < FirstZippedId + 0x8000 && std::ranges::count(names, name) == 0)
			names.push_back(name);
	}
	return names;
}

// What a link outside the tree had in place of a type.
struct COldLinkFlags {
	// The first of these that is set decides the type, in this order; Kind counts only when none
	// is set.
	bool IsMovement = false, IsCommonChild = false, IsAnaphoric = false, IsElliptic = false;
	int Kind = 0;
	bool IsImproper = false;
};

// "cat sleep." as a version stored it: the verb with its subject, a link between them and one to another sentence.
class COldArchive {
public:
	COldLinkFlags LinkFlags = {.IsAnaphoric = true};
	std::int32_t SemanticSlot = idOfNamed(TOldType::SemanticSlotInfo, u"Agent");
	int SubjectLinkCount = 1;
	int ZippedCategory = 0;
	int FragmentChild = 21;
	int NounEnd = 3, NounCore = 0, NounId = 0;

	// Needs at least four grammemes: the verb takes the first three, the noun the first and the
	// fourth.
	COldArchive(int version, std::span<const std::u16string> grammemes) : version(version)
	{
		for (const std::u16string& name : grammemes)
			grammemeIds.push_back(idOfNamed(TOldType::GrammemeInfo, name));
	}

	// Writes the sentence and reads it back from the same file. The string behind the sentence
	// shows that the reader took exactly the bytes of this version: with one too few or too many
	// it would no longer match. An object is good for one call, as its writing ends here.
	CPtr<ISemanticSentence> Load()
	{
		writeSentence();
		archive.WriteString(u"behind");
		archive.Close();
		file.Seek(0, TSeekFrom::Begin);
		CArchive loading(file, TArchiveDirection::Loading);
		const CPtr<ISemanticSentence> sentence = MakeObject<CSemanticSentenceImpl>();
		sentence->Serialize(loading);
		EXPECT_TRUE(loading.ReadString() == u"behind");
		return sentence;
	}

private:
	const int version;
	std::vector<std::int32_t> grammemeIds;
	// Must stand before the archive, which is constructed on it.
	CMemoryBlobFile file;
	CArchive archive{file, TArchiveDirection::Storing};

	using TValues = std::initializer_list<int>;
	template <class T>
	void writeAs(TValues values)
	{
		// A zipped entry above 32767 turns negative as a short but keeps its sixteen bits.
		for (const int value : values)
			archive.WriteValue(static_cast<T>(value));
	}
	void bytes(TValues values) { writeAs<std::uint8_t>(values); }
	void shorts(TValues values) { writeAs<std::int16_t>(values); }
	void ints(TValues values) { writeAs<std::int32_t>(values); }
	void smalls(TValues values)
	{
		for (const int value : values)
			archive.WriteSmallValue(value);
	}
	void list(TValues values)
	{
		ints({static_cast<int>(values.size())});
		ints(values);
	}
	void noObject() { archive.WriteObject(nullptr); }

	// Nothing in the archive names its fields, so the order and width of what is written here are
	// the format. The version comes first because the reader needs it to know which fields follow.
	void writeSentence()
	{
		smalls({version});
		shorts({English});
		archive.WriteString(u"cat sleep.");
		archive.WriteString(u"guid");
		bytes({true, false});
		if (version >= 76)
			bytes({true, true});
		ints({1});
		archive.WriteValue(-1.5);
		ints({2});
		// The noun is number 0 and the verb number 1, among the cores and again among the
		// constituents, and references use these numbers. The noun's core has to be first: in
		// version 59 it brings the table of grammemes that the verb's core uses.
		writeCore(false);
		writeCore(true);
		ints({2});
		writeNoun();
		writeVerb();
		ints({1}); // the root
		shorts({1});
		writeLinks();
		writeGap();
		writeFormTable();
		list({});    // incorrect structures
		smalls({0}); // collocations
		writeAdditions();
	}

	void writeCore(bool isVerb)
	{
		const std::u16string_view lemma = isVerb ? u"sleep" : u"cat";
		ints({10 + isVerb});
		bytes({isVerb, false}); // only a bracketed one has constructions
		if (version >= 56)
			bytes({true});
		isVerb ? ints({4, 9, 0, 0}) : ints({0, NounEnd, 0, 0});
		ints({idOfNamed(TOldType::SyntParadigm, isVerb ? u"Verbs" : u"Nouns")});
		// Only the middle one is left after reading; the unknown identifier and -1 are dropped.
		list({LostId, idOfNamed(TOldType::Lexeme, lemma), -1});
		writeClasses(idOfNamed(TOldType::SemanticClass, lemma), isVerb);
		bytes({true}); // meanings are derived
		list({});
		// Only 59 zips grammemes. The verb's plain list is stored as 2, 0, 1 and comes back as 0,
		// 1, 2.
		if (version == 59)
			isVerb ? writeLaterZippedGrammemes() : writeFirstZippedGrammemes();
		else
			isVerb ? list({grammemeIds[2], grammemeIds[0], grammemeIds[1]}) : list({grammemeIds[0], grammemeIds[3]});
		// Both bits are set, but entry 0 of the table is unknown to the dictionary, so one form is
		// left.
		isVerb ? list({0b11}) : list({}); // entries of the table of forms
		smalls({LWT_Normal});
		list({});
		if (version <= 81)
			ints({777});
		writeTextsOfCore(lemma);
		if (isVerb && version >= 54)
			list({idOfNamed(TOldType::BracketedConstruction, u"Statement")});
	}

	// Versions 70 to 86 let a core choose between records and a plain list; the verb takes
	// records, the noun a list. A record has three integers up to 84 and two after that.
	void writeClasses(std::int32_t id, bool prefersRecords)
	{
		const bool hasChoice = version >= 70 && version <= 86;
		if (hasChoice)
			bytes({prefersRecords});
		if (!hasChoice || !prefersRecords)
			return list({id});
		// Four records yield one class: -1 and the unknown identifier are dropped, and the
		// repeated one counts once.
		ints({4});
		for (const std::int32_t one : {id, -1, LostId, id})
			version <= 84 ? ints({one, 5, 6}) : ints({one, 5});
	}

	// The table has five grammemes of one category and two of another; the dictionary lacks the last ones of each.
	void writeFirstZippedGrammemes()
	{
		// The lowest bit is kept free for Last, which closes a category: 8 << 1 | Last is 17.
		const auto entry = [&](int index) { return (grammemeIds[index] - FirstZippedId) << 1; };
		constexpr int Last = 1;
		shorts({2, entry(0), entry(1), entry(2), 7 << 1, 8 << 1 | Last, entry(3), 9 << 1 | Last});
		bytes({0b1'1}); // both are present, and first values take no bits
		shorts({0});
	}
	// Uses the table stored with the noun's core, so ZippedCategory must be 0 or 1, its two
	// categories. The twelve bits of the category are that byte and the low four of the next,
	// where the value 2 starts at bit 4.
	void writeLaterZippedGrammemes()
	{
		// The second value of the second category is one that the dictionary lacks, so what the
		// verb keeps comes from the first category: grammemes 0, 1 and 2.
		bytes({0b11'11}); // both are present, each with its second value
		shorts({1});
		// Twelve bits for the category, then two for each of the values 2, 0 and 0.
		bytes({ZippedCategory, 0b00'10'0000, 0b00});
	}

	void writeTextsOfCore(std::u16string_view lemma)
	{
		bytes({false});
		archive.WriteString(lemma);
		if (version >= 43)
			bytes({true});
		if (version >= 46)
			archive.WriteString(u"own");
		// From 83 on this flag says whether the text is corrected. From 46 to 82 the core counts
		// as corrected because it has a text of its own.
		if (version >= 83)
			bytes({false});
		if (version >= 47)
			smalls({TC_AllCaps});
		if (version >= 48)
			ints({30, 33});
		if (version == 51) {
			smalls({2});
			ints({1, 2, 3, 4});
		}
	}

	void writeNoun()
	{
		shorts({NounCore});
		list({});
		ints({0, 3, NounId});
		list({0b1});
		list({});
		smalls({0});
		ints({0, 0, 0}); // conjunctions, templates, punctuation
		ints({0, 0, 0});
	}

	void writeVerb()
	{
		shorts({1});
		list({0}); // one child
		ints({0, 9, 1});
		list({0b1});
		list({});
		// More than one link to the same child makes the sentence a graph where its type isn't
		// stored.
		smalls({SubjectLinkCount});
		for (int i = 0; i < SubjectLinkCount; ++i) {
			ints({idOfNamed(TOldType::SurfaceSlotInfo, u"Subject"), SemanticSlot});
			shorts({0});
			bytes({false});
			list({});
			if (version >= 75)
				ints({-40});
		}
		ints({0});
		const std::int32_t gap = idOfNamed(TOldType::EllipsisTemplate, u"Gap");
		// The dictionary knows only the second of the two templates; from 57 on each has a number
		// behind it.
		version >= 57 ? ints({2, LostId, 0, gap, 0}) : ints({2, LostId, gap});
		ints({0});
		// The quality is in 1024ths: -2048 is read as -2.
		ints({0, 0, -2048});
	}

	// The noun is the proform of both links. The verb controls the first; the second has its
	// controller, 17, in the sentence "other". Up to 43 flags take the place of the base, and only
	// the link within the sentence has a kind as well.
	void writeLinks()
	{
		ints({1});
		if (version >= 44) {
			writeBaseOfLink();
			// From 86 on this flag is one of the three in the base, so the external link gets it
			// too.
			if (version < 86)
				bytes({true}); // improper
			smalls({2});
			// The verb is stored twice as a controller and is read as one.
			shorts({1, 1});
		} else {
			shorts({1, 0});
			bytes({LinkFlags.IsImproper});
			writeFlagsOfLink();
			smalls({LinkFlags.Kind});
		}
		ints({1});
		version >= 44 ? writeBaseOfLink() : shorts({0});
		archive.WriteString(u"other");
		ints({17});
		if (version < 44)
			writeFlagsOfLink();
	}
	void writeBaseOfLink()
	{
		smalls({static_cast<int>(SembraEngine::TNonTreeLinkType::Anaphoric)});
		version >= 86 ? bytes({false, true, true}) : bytes({false});
		version >= 57 ? ints({99, 3}) : ints({99});
		bytes({true});
		list({0b1});
		smalls({1});
		shorts({0});
	}
	void writeFlagsOfLink()
	{
		bytes({LinkFlags.IsMovement, LinkFlags.IsCommonChild, LinkFlags.IsAnaphoric, false, true, true,
		       LinkFlags.IsElliptic});
		// An improper link has -1 where others have the number of their rule.
		ints({LinkFlags.IsImproper ? -1 : 99});
	}

	void writeGap()
	{
		ints({1, 9, 10});
		bytes({false, false});
		if (version >= 84)
			archive.WriteValue(-0.25);
		ints({1, idOfNamed(TOldType::Punctuator, u"FullStop"), 0, 1});
		ints({0});
	}

	// The masks of the cores refer to this table, which comes behind them, so the reader can't
	// resolve forms before it gets here.
	void writeFormTable()
	{
		version >= 67 ? shorts({2}) : ints({2});
		for (const std::int32_t form : {LostId, idOfNamed(TOldType::SyntForm, u"Intransitive")}) {
			ints({form});
			if (version <= 66)
				list({1, 2});
		}
	}

	void writeAdditions()
	{
		// Up to 44 the reader has to tell the type from the links.
		if (version >= 45)
			smalls({ST_BestSyntacticTree});
		if (version >= 49)
			ints({0, 0}); // views of the rough graph
		if (version >= 53)
			noObject();
		if (version == 61)
			writeFragmentsWithTheirLinks();
		if (version >= 62)
			smalls({0, 0, 0});
		if (version >= 69)
			smalls({0, 0});
		if (version >= 72)
			ints({2, 8});
		if (version >= 78)
			noObject();
		if (version >= 79) {
			smalls({1});
			ints({1, 4, 9, 0});
			list({0});
		}
	}

	// Fragment 20 has three links to FragmentChild, and the first and third have the same slot.
	// The reader makes a child fragment of each, but those two share one tree link. Only version
	// 61 is written with these.
	void writeFragmentsWithTheirLinks()
	{
		smalls({2});
		for (const int id : {20, 21}) {
			smalls({id, 0, 3, 0, 1, 0});
			ints({-1});
			smalls({0});
			ints({0});
		}
		smalls({3});
		for (const char16_t* const slot : {u"Subject", u"Attribute", u"Subject"}) {
			smalls({20, FragmentChild});
			ints({idOfNamed(TOldType::SurfaceSlotInfo, slot)});
			smalls({5, 6});
			// The second number is taken off the first: 100 - 1 = 99 is the quality of the
			// fragment itself. 106 becomes the fragment's punctuation quality, and the link's own
			// is 0.
			ints({100, 1, 102, 103, 104, 105, 106, 107, 108, 109});
		}
	}
};

class OldArchives : public testing::Test {
protected:
	// The members depend on each other in this order: completeGrammar, called for installed, reads
	// the names and fills the grammar, and the dictionary can be had only once it is installed.
	const std::vector<std::u16string> grammemes = findNamesOfZippableGrammemes(4);
	CTinyGrammar grammar;
	const CInstalledDictionary installed{completeGrammar()};
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);

	CTinyGrammar& completeGrammar()
	{
		grammar.Grammar.AddCategory({u"Zipped", TGrammarCategoryKind::Morphological, grammemes});
		grammar.EllipsisTemplates.Add({.Name = u"Gap",
		                               .Items = {{.Name = u"Full", .Condition = u"Verb"},
		                                         {.Partner = u"Full",
		                                          .Lexeme = &grammar.AddWord(u"#Omitted", u"Verb", grammar.Process),
		                                          .Members = {{.SurfaceSlots = {u"Subject"}}},
		                                          .Centre = 1}}});
		grammar.IsDraft = true;
		return grammar;
	}
	TGrammeme grammeme(int index) const { return grammar.Grammar.Grammeme(grammemes[index]); }

	void expectCores(const CSemanticSentenceImpl& sentence, int version) const
	{
		ASSERT_EQ(sentence.GetCoresCount(), 2);
		for (const auto& core : sentence.GetOwnCores()) {
			ASSERT_EQ(core->Lexemes.Count(), 1);
			ASSERT_EQ(core->LexicalVariants.Count(), 1);
			EXPECT_EQ(dictionary->GetLexemeTarvikId(core->Lexemes.ElementAt(0)),
			          idOfNamed(TOldType::Lexeme, core->MorphoLemma));
			EXPECT_EQ(dictionary->GetClassTarvikId(core->LexicalVariants.ElementAt(0)),
			          idOfNamed(TOldType::SemanticClass, core->MorphoLemma));
			EXPECT_EQ(core->IsRareForm(), version >= 56);
			EXPECT_EQ(core->UsesMorphologyInTransliteration, version >= 43);
			EXPECT_EQ(Utf8Str(core->GetText()), version >= 46 ? "own" : Utf8Str(core->MorphoLemma));
			EXPECT_EQ(core->HasCorrectedText(), version >= 46 && version < 83);
			EXPECT_EQ(core->BracketCapitalization, version >= 47 ? TC_AllCaps : TC_Normal);
			EXPECT_EQ(core->EndInSourceText, version >= 48 ? 33 : -1);
		}
		const CSemanticCoreImpl &noun = *sentence.GetOwnCores()[0], &verb = *sentence.GetOwnCores()[1];
		EXPECT_THAT(verb.GetSemanticVariants(), ElementsAre(grammar.Process.Number));
		EXPECT_THAT(noun.GetGrammemes(), ElementsAre(grammeme(0), grammeme(3)));
		EXPECT_THAT(verb.GetGrammemes(), ElementsAre(grammeme(0), grammeme(1), grammeme(2)));
		EXPECT_EQ(noun.SyntForms.Count(), 0);
		EXPECT_EQ(verb.SyntForms.Count(), 1);
		EXPECT_EQ(verb.GetBracketedConstructions().size(), version >= 54 ? 1u : 0u);
	}

	static void expectLink(const CSemanticNonTreeLinkBaseImpl& link, int version)
	{
		EXPECT_EQ(link.Type, SembraEngine::TNonTreeLinkType::Anaphoric);
		EXPECT_EQ(std::pair(link.ModelRuleTarvikId, link.ModelRuleIndex), std::pair(99, version >= 57 ? 3 : 0));
		EXPECT_FALSE(link.ReplicatesClass);
		EXPECT_EQ(link.IsCoreferential, version >= 86);
		EXPECT_TRUE(link.HaveTheSameGrammarValue);
		EXPECT_EQ(link.HasStructureNumber(0), version >= 44);
		ASSERT_EQ(link.GetProformVariantCount(), 1);
		EXPECT_EQ(link.GetProformVariant(0).GetId(), 0);
	}

	// Takes the version that was first written, also for a sentence that was stored again, so a
	// default filled in for an old version must survive the round trip too.
	void expectSentence(const CSemanticSentenceImpl& sentence, int version) const
	{
		expectCores(sentence, version);
		const ISemanticConstituent& verb = sentence.GetStructureRoot(0);
		EXPECT_EQ(verb.GetChildLink(0, 0).GetBsqDiff(), version >= 75 ? -40 : 0);
		EXPECT_EQ(verb.GetEllipsisTemplates().size(), 1u);
		EXPECT_EQ(verb.GetBestTreeQuality(), -2);

		const CSemanticNonTreeLinkImpl& link = *sentence.NonTreeLinks.at(0);
		expectLink(link, version);
		EXPECT_EQ(link.IsImproper, version >= 44);
		EXPECT_THAT(link.GetControllerVariants(), ElementsAre(&verb));
		const CSemanticExternalNonTreeLinkImpl& external = *sentence.ExternalNonTreeLinks.at(0);
		expectLink(external, version);
		EXPECT_EQ(external.IsImproper, version >= 86);
		EXPECT_EQ(external.ControllerConstituentId, 17);

		EXPECT_EQ(sentence.IsEndTruncated(), version >= 76);
		EXPECT_EQ(sentence.GetLogCoord(0).BreakQuality, version >= 84 ? -0.25 : 0);
		EXPECT_EQ(sentence.GetSentenceType(), version >= 45 ? ST_BestSyntacticTree : ST_SemanticTree);
		EXPECT_EQ(sentence.GenericGraphEnd, version >= 72 ? 8 : -1);
		EXPECT_EQ(sentence.GetFirstStructureArray(0).size(), version >= 79 ? 1u : 0u);
	}
};

TEST_F(OldArchives, OfEveryVersionAreReadAndLoseNothingInTheCurrentOne)
{
	// 42 and 87 are the oldest and the newest version accepted; 41 and 88 are refused below.
	for (int version = 42; version <= 87; ++version) {
		SCOPED_TRACE(version);
		const CPtr<ISemanticSentence> sentence = COldArchive(version, grammemes).Load();
		expectSentence(static_cast<CSemanticSentenceImpl&>(*sentence), version);
		// The loaded sentence is a temporary that lives until the call has returned.
		expectSentence(static_cast<CSemanticSentenceImpl&>(*LoadSentence(StoreSentence(*sentence))), version);
	}
}

TEST_F(OldArchives, TellTheTypeOfALinkByItsFlags)
{
	using enum SembraEngine::TNonTreeLinkType;
	// An external link has no kind in the archive, so it is Unknown where only the kind tells the
	// type. The cases use 43, the last version with flags.
	const struct {
		COldLinkFlags Flags;
		SembraEngine::TNonTreeLinkType Type, ExternalType;
	} cases[] = {
		{{true, true, true, true}, Movement, Movement},
		{{false, true, true, true}, CommonChild, CommonChild},
		{{false, false, true, true}, Anaphoric, Anaphoric},
		{{.IsElliptic = true, .Kind = 3}, Elliptic, Elliptic},
		{{.Kind = 0}, StructControl, Unknown},
		{{.Kind = 3, .IsImproper = true}, AnaphoricEntity, Unknown},
		{{.Kind = 1}, Unknown, Unknown},
	};
	for (const auto& [flags, type, externalType] : cases) {
		COldArchive old(43, grammemes);
		old.LinkFlags = flags;
		const CPtr<ISemanticSentence> sentence = old.Load();
		const ISemanticNonTreeLink& link = sentence->GetNonTreeLink(0);
		EXPECT_EQ(link.GetType(), type);
		EXPECT_EQ(sentence->GetExternalNonTreeLink(0).GetType(), externalType);
		// A link that the flags call improper also replicates the class and is coreferential.
		for (const bool flag : {link.IsImproperLink(), link.IsClassReplicating(), link.IsCoreferentialLink()})
			EXPECT_EQ(flag, flags.IsImproper);
	}
}

TEST_F(OldArchives, TellTheTypeOfASentenceByItsLinks)
{
	// 44 is the last version without the type of the sentence. With the default fields it would be
	// ST_SemanticTree.
	COldArchive withoutRole(44, grammemes), withAlternatives(44, grammemes);
	withoutRole.SemanticSlot = -1;
	withAlternatives.SubjectLinkCount = 2;
	EXPECT_EQ(withoutRole.Load()->GetSentenceType(), ST_BestSyntacticTree);
	EXPECT_EQ(withAlternatives.Load()->GetSentenceType(), ST_SemanticGraph);
}

TEST_F(OldArchives, GiveFragmentsWithTheSameEndsAndSlotOneLink)
{
	const CPtr<ISemanticSentence> old = COldArchive(61, grammemes).Load();
	for (const CPtr<ISemanticSentence>& sentence : {old, LoadSentence(StoreSentence(*old))}) {
		const auto fragments = sentence->GetIntermediateConstituents()[0]->GetChildren();
		ASSERT_EQ(fragments.size(), 3u);
		const IIntermediateFragment& first = *fragments[0];
		const IIntermediateTreeLink* const link = first.GetTreeLink();
		EXPECT_NE(fragments[1]->GetTreeLink(), link);
		EXPECT_EQ(fragments[2]->GetTreeLink(), link);
		EXPECT_EQ(link->GetChild()->GetId(), 21);
		EXPECT_THAT((std::array{first.GetLogBegin(), first.GetLogEnd(), first.GetBestPathQuality(),
		                        first.GetFragmentQuality(), first.GetFragmentPunctuationQuality(),
		                        first.GetBestPathToParentCoreQuality(), first.GetMinQuality()}),
		            ElementsAre(5, 6, 100, 99, 106, 109, 108));
		const CTreeLinkQualities& qualities = link->GetQualities();
		EXPECT_THAT((std::array{qualities.SyntForm, qualities.LinearOrder, qualities.SurfaceSlot,
		                        qualities.LinkDistance, qualities.Punctuation, qualities.Control}),
		            ElementsAre(102, 103, 104, 105, 0, 107));
	}
}

TEST_F(OldArchives, ThatAreTooOldOrDamagedAreRefused)
{
	// Zipped categories are written only in 59 and fragments with links only in 61, so badCategory
	// and badChild need those versions.
	COldArchive tooOld(41, grammemes), tooNew(88, grammemes), badCategory(59, grammemes), badChild(61, grammemes);
	COldArchive badPlace(87, grammemes), badCore(87, grammemes), badId(87, grammemes);
	// The table has categories 0 and 1.
	badCategory.ZippedCategory = 2;
	// Only the fragments 20 and 21 exist.
	badChild.FragmentChild = 22;
	// The text has 10 characters.
	badPlace.NounEnd = 11;
	badCore.NounCore = -1;
	badId.NounId = 1; // the verb's
	for (const auto& [old, error] : {std::pair(&tooOld, ERR_BAD_ARCHIVE_VERSION),
	                                 {&tooNew, ERR_BAD_ARCHIVE_VERSION},
	                                 {&badCategory, ERR_BAD_ARCHIVE},
	                                 {&badChild, ERR_BAD_ARCHIVE},
	                                 {&badPlace, ERR_BAD_ARCHIVE},
	                                 {&badCore, ERR_BAD_ARCHIVE},
	                                 {&badId, ERR_BAD_ARCHIVE}}) {
		EXPECT_THAT([&] { old->Load(); },
		            testing::Throws<CCheckException>(testing::Property(&CCheckException::Error, error)));
	}
}

} // namespace

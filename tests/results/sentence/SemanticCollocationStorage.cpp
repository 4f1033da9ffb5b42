/*
 * Collocation matches are written to an archive and read back against the same dictionary or a
 * changed one, to see which of them find their collocation again. A small dictionary is compiled
 * in several editions, and the fixture marks one verb and its link to a noun as a match of each of
 * three collocations. Storing uses the fixture's own edition, while loading may use another and
 * puts the result into the same storage. Matches that don't resolve keep what was stored, so
 * storing again gives the same bytes. Damaged archives have to end in one particular error.
 */
#include "dictionary/expressions/Collocation.h"
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "support/LogText.h"
#include "support/TinyGrammar.h"

namespace {

using TBytes = std::vector<std::byte>;

// A version of a dictionary, with a collocation, a term and an idiom of two words each.
class CCollocationBook {
	// The descriptions are complete before the dictionary is compiled from them at the end of the
	// constructor, which is why the compiled one is optional.
	CTinyGrammar grammar;
	std::vector<DictionaryWriter::CLabel> labels;
	std::optional<CCompiledDictionary> compiled;

public:
	// Against First, OtherWords asks for another class in the child item, MoreWords has a second
	// child item without conditions, and Without has no collocations.
	enum class TEdition { First, OtherWords, MoreWords, Without };

	explicit CCollocationBook(TEdition edition = TEdition::First)
	{
		using enum CCollocation::TKind;
		// The word lists its variants as const, while the collocations below are added to a class
		// that may be changed.
		auto& take =
			const_cast<CTinyGrammar::CClass&>(*grammar.AddWord(u"take", u"Verb", grammar.Process).LexicalVariants[0]);
		DictionaryWriter::CCollocationItemDescription root = {
			.Children = {{.Classes = {edition == TEdition::OtherWords ? &grammar.Property : &grammar.Being}}}};
		if (edition == TEdition::MoreWords)
			root.Children.emplace_back();
		// The order here gives the index for Root(): 0 is the idiom, 1 the term, 2 the plain one.
		// Without leaves the labels empty, so Root() must not be called on that edition.
		if (edition != TEdition::Without) {
			labels = {grammar.Collocations.Add(take, {.Name = u"idiom", .Root = root, .Kind = Idiom}),
			          grammar.Collocations.Add(grammar.Process,
			                                   {.Name = u"term", .Root = root, .Kind = Term, .Class = &grammar.Text}),
			          grammar.Collocations.Add(take, {.Name = u"plain", .Root = root})};
		}
		compiled.emplace(grammar);
	}
	const CSemanticDictionary& Dictionary() const { return **compiled; }
	const CCollocationItem& Root(int index) const { return compiled->Get<CCollocation>(labels[index])->GetRootItem(); }
};

class StoredCollocations : public testing::Test {
protected:
	// The order of these members matters: the storage belongs to the sentence, and add() creates
	// the constituents in it.
	const CCollocationBook book;
	const CPtr<CSemanticSentenceImpl> sentence = MakeObject<CSemanticSentenceImpl>();
	CSemanticCollocationStorage& storage = sentence->Collocations;
	CSemanticConstituentImpl &verb = add(), &other = add(), &noun = add();

	StoredCollocations()
	{
		// Alternative 0 gets two links to the same child and alternative 1 a single link to the
		// noun, so GetChildLink(1, 0) leads to the noun.
		verb.AddChildLinks(std::array{CSemanticTreeLink(verb, other), CSemanticTreeLink(verb, other)});
		verb.AddChildLinks(std::array{CSemanticTreeLink(verb, noun)});
		for (const int i : {0, 1, 2}) {
			storage.AddConstituent(book.Root(i), verb);
			storage.AddTreeLink(book.Root(i).GetChildren()[0],
			                    static_cast<CSemanticTreeLink&>(verb.GetChildLink(1, 0)));
		}
	}
	CSemanticConstituentImpl& add()
	{
		CSemanticConstituentImpl& constituent = sentence->CreateConstituent();
		constituent.Core = &sentence->CreateCore();
		return constituent;
	}

	TBytes store()
	{
		CMemoryBlobFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		// Always the current version and the fixture's own dictionary, whichever edition was
		// loaded before, so that the bytes of two calls can be compared.
		storage.Serialize(archive, {CDictionaryIdSerializer::CurrentVersion, book.Dictionary(), *sentence});
		archive.Close();
		return file.Blob()->Bytes;
	}
	// What is loaded replaces the matches that the storage had. The dictionary may be a temporary
	// that is gone after the call.
	void load(const TBytes& bytes, const CCollocationBook& by, int version = CDictionaryIdSerializer::CurrentVersion)
	{
		CMemoryBlobFile file;
		file.Blob()->Bytes = bytes;
		CArchive archive(file, TArchiveDirection::Loading);
		storage.Serialize(archive, {version, by.Dictionary(), *sentence});
	}
	int countResolved() const
	{
		return static_cast<int>(std::ranges::count_if(storage.GetMatches(), [](const auto& match) {
			// A match resolves as a whole: the collocation and the child's template item are
			// either both found or both -1.
			EXPECT_EQ(match->Collocation == -1, match->RootItem.Children.at(0)->TemplateItem == -1);
			return match->Collocation != -1;
		}));
	}
	std::string logText() const
	{
		return WriteToLog([&](CXmlLog& log) {
				   for (const auto& match : storage.GetMatches())
					   WriteCollocationMatch(log, book.Dictionary(), *match);
			   })
		    .Summary();
	}
};

TEST_F(StoredCollocations, ComeBackAsTheyWere)
{
	const TBytes bytes = store();
	const std::string logged = logText();
	EXPECT_NE(logged.find("Collocation[term] { Type=Term;"), std::string::npos) << logged;
	load(bytes, book);
	EXPECT_EQ(countResolved(), 3);
	// The link to the noun is marked again, and the child in the other alternative stays outside.
	EXPECT_TRUE(verb.GetChildLink(1, 0).IsCollocationPart());
	EXPECT_FALSE(other.IsCollocationPart());
	EXPECT_EQ(logText(), logged);
	EXPECT_EQ(store(), bytes);
}

TEST_F(StoredCollocations, StayUnresolvedWhereTheDictionaryHasChanged)
{
	using enum CCollocationBook::TEdition;
	const TBytes bytes = store();
	for (const auto edition : {First, OtherWords, MoreWords, Without}) {
		// Each round starts from the first bytes, so no edition sees what the one before it left.
		load(bytes, CCollocationBook(edition));
		EXPECT_EQ(countResolved(), edition == First ? 3 : 0);
		EXPECT_TRUE(noun.IsCollocationPart());
		EXPECT_EQ(store(), bytes);
	}
	// The last round was Without, so at this point the three matches are unresolved and all of
	// them go.
	sentence->RemoveUnresolvedReferences(false);
	EXPECT_EQ(sentence->GetCollocationMatchesCount(), 0);
}

TEST_F(StoredCollocations, GetANewChecksumForAnOldOne)
{
	const TBytes current = store();
	for (const auto& match : storage.GetMatches()) {
		// The match has only the number of its template item. Root(0) serves as the way into the
		// dictionary for each of the three.
		const auto* const root = ResolveObjectId<CCollocationItem>(&book.Root(0), match->RootItem.TemplateItem);
		match->Checksum = ComputeCollocationChecksum(*root, TChecksumPlaceholders::Off);
	}
	const TBytes old = store();
	// An archive of version 66 is taken to have the new checksum, so the old one doesn't fit and
	// nothing resolves. With 64 the old one is accepted and replaced while loading, hence the
	// bytes equal to the current ones.
	load(old, book, 66);
	EXPECT_EQ(countResolved(), 0);
	load(old, book, 64);
	EXPECT_EQ(store(), current);
	// That checksum doesn't see an item that asks for nothing.
	load(old, CCollocationBook(CCollocationBook::TEdition::MoreWords), 64);
	// An equal checksum isn't enough: the match was made from a root with one child item, and this
	// edition's root has two.
	EXPECT_EQ(countResolved(), 0);
}

TEST_F(StoredCollocations, RefuseADamagedArchive)
{
	const TBytes bytes = store();
	// Any other exception leaves the lambda and fails the test.
	const auto isRefused = [&](const TBytes& damaged) {
		try {
			load(damaged, book);
			return false;
		} catch (const CCheckException& exception) {
			EXPECT_EQ(exception.Error(), ERR_BAD_ARCHIVE);
			return true;
		}
	};
	// Every shorter beginning is tried, from the empty archive to the one that lacks just its last
	// byte.
	for (std::size_t i = 0; i < bytes.size(); ++i) {
		EXPECT_TRUE(isRefused(TBytes(bytes.begin(), bytes.begin() + i))) << i;
		// A changed byte may still make a readable archive, and the value may even be the one that
		// was there, so the answer is ignored here.
		for (const int value : {3, 0x7F, 0xFF}) {
			TBytes damaged = bytes;
			damaged[i] = std::byte(value);
			isRefused(damaged); // or read; but nothing else
		}
	}
	// Items within items, without end.
	TBytes deep(bytes.begin(), bytes.begin() + 15);
	// The last of the bytes kept is repeated up to a million. The reader has to refuse such
	// nesting with its usual error before the stack runs out.
	deep.resize(1'000'000, deep.back());
	EXPECT_TRUE(isRefused(deep));
}

} // namespace

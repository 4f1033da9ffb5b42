/*
 * Builds a meaning as a tree of semantic classes and checks the sentence that synthesis makes of
 * it. CDescribedMeaning sets up a small tree, "Seeing" with an agent and an object, and keeps
 * pointers to its three words so that a test can add grammatical values, other classes or links
 * before calling Text. Initialize must precede CreateRoot, and calling it again discards the tree,
 * which is how one structure is used for several descriptions.
 */
#include "sembra/SemanticStructureForSynthesis.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/SemanticClass.h"
#include "support/TreeEngine.h"

namespace {

using CNode = ISemanticConstituentForSynthesis;
using TNames = CDictionaryDebugInfo::TNameIndex;

// A sentence about somebody who sees somebody.
class CDescribedMeaning {
public:
	const CSemanticDictionaryPtr Dictionary;
	const CPtr<ISemanticStructureForSynthesis> Structure =
		CreateObject<ISemanticStructureForSynthesis>(u"Sembra.Engine.ISemanticStructureForSynthesis");
	// These point into the current tree, and Describe sets them anew each time it builds one.
	CNode* Seeing;
	CNode* Seer;
	CNode* Seen;

	// The comma has an engine constructed before the dictionary is requested.
	explicit CDescribedMeaning(std::uint16_t language = English)
		: Dictionary((CTreeEngine(), GetSemanticDictionary(language)))
	{
		Describe(language);
	}
	void Describe(std::uint16_t language)
	{
		// Has to come first, even for the same language: a structure that already has a root
		// refuses another until it is initialized again.
		Structure->Initialize(language);
		CNode& sentence = Structure->CreateRoot();
		sentence.SetClass(ClassOf(u"Sentence"));
		Seeing = &AddChild(sentence, u"Content", u"Seeing");
		Seer = &AddChild(*Seeing, u"Agent", u"Dog");
		Seen = &AddChild(*Seeing, u"Object", u"Cat");
	}

	std::int32_t ClassOf(std::u16string_view name) const
	{
		return Dictionary->GetDebugInfo().FindIdByName(TNames::LexicalClasses, name).value();
	}
	CNode& AddChild(CNode& parent, std::u16string_view slot, std::u16string_view semanticClass) const
	{
		const auto number = Dictionary->GetDebugInfo().FindIdByName(TNames::SemanticSlots, slot).value();
		CNode& child = parent.AddChild(static_cast<std::uint16_t>(number));
		child.SetClass(ClassOf(semanticClass));
		return child;
	}
	// Walks through the dictionary, not the names, so the numbers come out in ascending order
	// however the names are listed. A name that the dictionary lacks is passed over without an
	// error and just makes the result shorter.
	std::vector<TSemanteme> Semantemes(std::initializer_list<std::u16string_view> names) const
	{
		std::vector<TSemanteme> semantemes;
		for (int i = 0; i < Dictionary->Semantemes().Count(); ++i) {
			if (std::ranges::find(names, Dictionary->Semantemes()[i]->GetName()) != names.end())
				semantemes.push_back(static_cast<TSemanteme>(i));
		}
		return semantemes;
	}
	std::string Text() const { return Utf8Str(Structure->Synthesize()); }
};

TEST(SemanticStructureForSynthesis, IsPutIntoWordsAsOftenAsWanted)
{
	for (const auto& [language, text] :
	     {std::pair(English, "The dog saw a cat"), std::pair(Russian, "Собака видела кошку")}) {
		const CDescribedMeaning meaning(language);
		meaning.Seeing->SetSemantemes(meaning.Semantemes({u"Past"}));
		meaning.Seen->SetSemantemes(meaning.Semantemes({u"Singular", u"Indefinite"}));
		EXPECT_EQ(meaning.Text(), text);
		// The second call shows that synthesis does not use up or alter the description.
		EXPECT_EQ(meaning.Text(), text);
	}
}

TEST(SemanticStructureForSynthesis, TakesWhatTheHostSaysOfAWord)
{
	using CMeaning = const CDescribedMeaning;
	const auto grammeme = [](CMeaning& meaning, std::u16string_view name) {
		return meaning.Dictionary->FindGrammemeByName(name);
	};
	// With nothing added, the description reads "The dog saw a cat", so each row shows what its
	// own change does to that sentence.
	const struct {
		const char* Text;
		std::function<void(CMeaning&)> Describe;
	} cases[] = {
		{"The old dogs see a cat",
	     [](CMeaning& m) {
			 m.Seeing->SetSemantemes(m.Semantemes({u"Present"}));
			 m.Seer->SetSemantemes(m.Semantemes({u"Plural", u"Definite"}));
			 m.AddChild(*m.Seer, u"Quality", u"Old");
		 }},
		{"The dog saw cats", [&](CMeaning& m) { m.Seen->SetGrammemes(std::array{grammeme(m, u"Plural")}); }},
		{"The dog saw a cat",
	     [&](CMeaning& m) {
			 // With both numbers permitted the result is the singular, the same as with none
			 // given.
			 m.Seen->SetGrammemes(std::array{grammeme(m, u"Singular"), grammeme(m, u"Plural")});
		 }},
		{"The dog saw a book", [](CMeaning& m) { m.Seen->SetTargetClass(m.ClassOf(u"book/Book")); }},
		{"The dog saw a central bank",
	     [](CMeaning& m) {
			 m.Seen->SetTargetClass(m.ClassOf(u"book/Book")); // which the entry replaces
			 const CCollocation& term = **m.Dictionary->GetClass(m.ClassOf(u"CentralBank"))->GetTerms().begin();
			 m.Seen->SetTranslationEntry(GetObjectId(&term, &term));
		 }},
		{"The dog saw a zorb",
	     [](CMeaning& m) {
			 m.Seen->SetClass(m.ClassOf(u"Unknown"));
			 // The second text is the one that appears in the result, as "a zorb".
			 m.Seen->SetTexts(u"zorbs", u"zorb");
		 }},
	};
	for (const auto& [text, describe] : cases) {
		CMeaning meaning;
		describe(meaning);
		EXPECT_EQ(meaning.Text(), text);
	}
}

TEST(SemanticStructureForSynthesis, RefersToWordsOfAnEarlierSentence)
{
	// The words are given as pointers to members because the trees they belong to are built only
	// in the loop. The role of the proform decides the case and the controller decides the gender:
	// with "собака" as the controller, the object becomes "её" and the subject "Она". Both may be
	// the same word, as in the first row.
	const struct {
		std::uint16_t Language;
		CNode* CDescribedMeaning::*Proform;
		CNode* CDescribedMeaning::*Controller;
		const char* Text;
	} cases[] = {
		{English, &CDescribedMeaning::Seen, &CDescribedMeaning::Seen, "The dog saw it"},
		{English, &CDescribedMeaning::Seer, &CDescribedMeaning::Seen, "It saw a cat"},
		{Russian, &CDescribedMeaning::Seen, &CDescribedMeaning::Seer, "Собака видела её"},
		{Russian, &CDescribedMeaning::Seer, &CDescribedMeaning::Seer, "Она видела кошку"},
	};
	for (const auto& [language, proform, controller, text] : cases) {
		const CDescribedMeaning meaning(language);
		meaning.Seeing->SetSemantemes(meaning.Semantemes({u"Past"}));
		meaning.Seen->SetSemantemes(meaning.Semantemes({u"Singular"}));
		meaning.Structure->AddExternalLink(*(meaning.*proform), *(meaning.*controller));
		EXPECT_EQ(meaning.Text(), text);
		EXPECT_EQ(meaning.Text(), text);
	}
}

TEST(SemanticStructureForSynthesis, RefusesMistakesAndCanBeginAnew)
{
	CDescribedMeaning meaning;
	ISemanticStructureForSynthesis& structure = *meaning.Structure;
	const auto other = CreateObject<ISemanticStructureForSynthesis>(u"Sembra.Engine.ISemanticStructureForSynthesis");
	EXPECT_THROW(other->CreateRoot(), CInternalException);
	EXPECT_THROW(other->Synthesize(), CInternalException);
	// The constructor has already created a root, so a second one is refused.
	EXPECT_THROW(structure.CreateRoot(), CInternalException);
	// Grammemes must be given in ascending order, and this is checked at once, unlike the mistakes
	// below.
	EXPECT_THROW(meaning.Seen->SetGrammemes(std::array<std::uint16_t, 2>{2, 1}), CInternalException);

	// Initialize runs first and clears the way for a new root. A root accepts neither a target
	// class nor a translation entry.
	CNode& root = (meaning.Structure->Initialize(English), structure.CreateRoot());
	EXPECT_THROW(root.SetTargetClass(meaning.ClassOf(u"Cat")), CInternalException);
	EXPECT_THROW(root.SetTranslationEntry(1), CInternalException);

	meaning.Describe(English);
	// Holds on to words of this tree while the loop below replaces it. The lambdas read
	// meaning.Seer and meaning.Seen only when called, so those are words of the new tree, while
	// seer and seen belong to the old one.
	const CPtr<CNode> seen = meaning.Seen, seer = meaning.Seer;
	const std::function<void()> mistakes[] = {
		[&] { structure.AddNonTreeLink(TNonTreeLinkType::Unknown, true, *meaning.Seer, *meaning.Seen); },
		[&] { structure.AddNonTreeLink(TNonTreeLinkType::Anaphoric, true, *seer, *seen); }, // of an earlier tree
		[&] { structure.AddExternalLink(*seen, *seer); },
		[&] { structure.AddNonTreeLink(TNonTreeLinkType::CommonChild, true, *meaning.Seeing, *meaning.Seen); },
		[&] { structure.AddNonTreeLink(TNonTreeLinkType::CommonChild, true, *meaning.Seen, *meaning.Seeing); },
		[&] { meaning.Seen->SetClass(-1); },
		[&] { meaning.Seen->SetClass(1 << 30); },
		[&] { meaning.Seen->SetGrammemes(std::array<std::uint16_t, 1>{60000}); },
		[&] { meaning.Seen->SetSemantemes(std::array<std::uint16_t, 1>{60000}); },
	};
	for (const auto& mistake : mistakes) {
		meaning.Describe(English);
		// Stands outside EXPECT_THROW on purpose: the call itself must accept the mistake, and
		// only Synthesize reports it.
		mistake();
		EXPECT_THROW(structure.Synthesize(), CInternalException) << &mistake - mistakes;
	}
	// After all these failures the same structure can be described again and gives the usual
	// sentence.
	meaning.Describe(English);
	EXPECT_EQ(meaning.Text(), "The dog saw a cat");
}

} // namespace

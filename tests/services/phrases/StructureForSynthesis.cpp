/*
 * Exercises the phrase structure handed to synthesis along its ways in: built word by word by a
 * host, taken from an analysed sentence, and read from text. Tests act through the interface and
 * look at the outcome through the implementation class that insideOf exposes. Text is the common
 * yardstick: a structure is written, read into a fresh one and written again, and both texts must
 * agree. The last group feeds damaged forms of one good text to a single reader, which must then
 * still accept the good one.
 */
#include "services/phrases/StructureForSynthesisImpl.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/Lexeme.h"
#include "results/sentence/SemanticCoreImpl.h"
#include "sembra/NormalFormSynthesizerException.h"
#include "support/LogText.h"
#include "support/SmallGrammar.h"
#include "support/TreeCases.h"

#include <gmock/gmock.h>

namespace {

using CStructurePtr = CPtr<IStructureForSynthesis>;
using CError = CNormalFormSynthesizerException;

CStructurePtr createStructure()
{
	return CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
}
const CStructureForSynthesisImpl& insideOf(const CStructurePtr& structure)
{
	// The cast to a reference throws when the object is of another class, so callers need no null
	// check. The result is borrowed: with a temporary phrase it may be used only within the same
	// full expression.
	return dynamic_cast<const CStructureForSynthesisImpl&>(*structure);
}

std::string writeText(const CStructurePtr& structure, std::uint16_t language = English)
{
	// SerializeText works both ways and takes its direction from the argument: an empty string is
	// filled, one with content is read. The string must therefore start empty here.
	CUnicodeString text;
	EXPECT_TRUE(structure->SerializeText(text, language));
	return Utf8Str(text);
}
bool readText(const CStructurePtr& structure, std::string_view text, std::uint16_t language = English)
{
	// The text is passed as a changeable string, so the reader gets a copy of its own. An empty
	// text would ask for writing instead of reading.
	CUnicodeString form = UnicodeStr(text);
	return structure->SerializeText(form, language);
}

// --- Phrases that a host builds by hand

class StructureForSynthesis : public testing::Test {
protected:
	// Engines would hold it otherwise.
	const CSemanticDictionaryPtr dictionary = (CTreeEngine(), GetSemanticDictionary(English));
	const CStructurePtr structure = createStructure();

	IConstituentForSynthesis& addWord(std::u16string_view text = u"")
	{
		// The structure owns the word. It is neither the root nor a child until the test makes it
		// one, and the reference needs the structure to stay alive.
		IConstituentForSynthesis& word = structure->CreateConstituent();
		word.SetSourceText({.Text = text});
		return word;
	}
	std::int32_t lexemeOf(std::u16string_view lemma) const
	{
		CArray<const CLexeme*> found;
		dictionary->FindLexemesByText(lemma, found);
		// Takes the first lexeme with this lemma; at() throws when there is none, so a misspelt
		// lemma ends the test instead of giving a wrong number.
		return found.at(0)->GetNumber();
	}
	std::int32_t classOf(std::u16string_view name) const
	{
		return dictionary->GetDebugInfo().FindIdByName(CDictionaryDebugInfo::TNameIndex::LexicalClasses, name).value();
	}
	std::uint16_t surfaceSlotOf(std::u16string_view name) const
	{
		return static_cast<std::uint16_t>(
			dictionary->GetDebugInfo().FindIdByName(CDictionaryDebugInfo::TNameIndex::SurfaceSlots, name).value());
	}
	// The text must come back as it is.
	void expectRoundTrip()
	{
		const std::string text = writeText(structure);
		const CStructurePtr other = createStructure();
		// A fatal failure leaves only this helper, not the test that called it. Since texts are
		// compared and not trees, a difference that the text does not carry stays unseen.
		ASSERT_TRUE(readText(other, text)) << text;
		EXPECT_EQ(writeText(other), text);
	}
};

// A refused call must also leave the tree as it was, because the same words are used again after
// the mistakes.
TEST_F(StructureForSynthesis, RefusesWhatWouldBreakTheTree)
{
	IConstituentForSynthesis &top = addWord(), &middle = addWord(), &leaf = addWord(), &other = addWord();
	// The chain is top, middle, leaf, so putting top below leaf would close a circle over three
	// levels, while top below itself is the shortest one.
	middle.AddChild(leaf, 0xFFFF, 0xFFFF);
	top.AddChild(middle, 0xFFFF, 0xFFFF);
	const CStructurePtr foreign = createStructure();
	IConstituentForSynthesis& stranger = foreign->CreateConstituent();
	// At this point top has one child, so 0 is its only valid index and both 1 and -1 are out of
	// range; leaf has no child that a conjunction could follow.
	const std::function<void()> mistakes[] = {
		[&] { top.AddChild(top, 0, 0); },
		[&] { leaf.AddChild(top, 0, 0); },
		[&] { top.AddChild(stranger, 0, 0); },
		[&] { structure->SetRoot(stranger); },
		[&] { structure->AddLink(stranger, leaf, TNonTreeLinkType::Anaphoric, -1, false, false); },
		[&] { structure->AddLink(leaf, stranger, TNonTreeLinkType::Anaphoric, -1, false, false); },
		[&] { top.GetChildLink(1); },
		[&] { top.GetChildLink(-1); },
		[&] { top.SetConjunctionWithNext(1); },
		[&] { leaf.SetConjunctionWithNext(0, 5); },
	};
	// The loop variable has to be a reference: its address minus the start of the array gives the
	// index of the mistake that failed to throw.
	for (const auto& mistake : mistakes)
		EXPECT_THROW(mistake(), CInternalException) << &mistake - mistakes;

	other.AddChild(leaf, 0xFFFF, 0xFFFF); // two parents are no circle
	top.AddChild(other, 0xFFFF, 0xFFFF);
	structure->SetRoot(top);
	// The two are middle and other. A third would mean that one of the refused calls on top had
	// left its link behind.
	EXPECT_EQ(top.GetChildLinkCount(), 2);
	expectRoundTrip();
}

TEST_F(StructureForSynthesis, IsWrittenByNames)
{
	IConstituentForSynthesis &cat = addWord(), &dog = addWord(u"dogs"), &root = structure->CreateConstituent();
	const TGrammeme grammemes[] = {dictionary->FindGrammemeByName(u"Plural"), dictionary->FindGrammemeByName(u"Noun")};
	// Class, lexeme, paradigm and grammemes are set together. The -1 and 0xFFFF leave lexeme and
	// paradigm unset, and the expected text has no entry for them.
	cat.SetLexicalData(classOf(u"cat/Cat"), -1, 0xFFFF, grammemes);
	cat.SetVisible(false);
	// The end position is exclusive: "old dogs" has 8 characters and covers 0 to 8.
	dog.SetSourceText(
		{.Text = u"old dogs", .MorphoLemma = u"dog", .BeginPosition = 0, .EndPosition = 8, .SegmentText = u"dogs"});
	root.AddChild(cat, surfaceSlotOf(u"Subject"), 0xFFFF);
	// With 0xFFFF as its slot a child is written without SurfaceSlot, as the second pair of
	// brackets below shows.
	root.AddChild(dog, 0xFFFF, 0xFFFF);
	// The index names the left one of two neighbours: 0 joins cat with dog and puts the "&"
	// between their brackets.
	root.SetConjunctionWithNext(0);
	structure->SetRoot(root);
	// The first argument yields ResetSizeAndStatus in the text, the second yields RootSyntParadigm
	// with the name of the grammeme.
	structure->SetRootSyntParadigmGrammeme(true, grammemes[1]);
	structure->SetKeepSourceCapitalization();
	EXPECT_EQ(writeText(structure),
	          "ResetSizeAndStatus KeepSourceCapitalization RootSyntParadigm Noun "
	          " [ SurfaceSlot Subject IsHidden ClassId cat/Cat Grammemes ( Plural, Noun )  ]  & "
	          " [ BeginPosition 0 EndPosition 8 SourceTextData: TransliterateWithMorphology SourceText old dogs "
	          "SegmentSourceText dogs MorphoLemma dog  ] ");
	expectRoundTrip();
}

TEST_F(StructureForSynthesis, KeepsAnyTextAndEscapesOnlyWhatWouldBeMisread)
{
	// The flag tells whether the written form must start with EscapedTexts. A keyword that is the
	// whole text needs no escape, but the same word between blanks inside a longer text does,
	// because there it could pass for the next entry. A backslash alone is no reason either.
	const std::pair<std::u16string_view, bool> cases[] = {
		{u" ", false},
		{u"   ", false},
		{u" old cats ", false},
		{u"cats & dogs (all, of them); 5 %", false},
		{u"first line\nsecond\tline\u00A0\u2028", false},
		{u"MorphoLemma", false},
		{u"C:\\20;", false},
		{u"a MorphoLemma of cats", true},
		{u"cats [ SurfaceSlot", true},
		{u"cats  ] \\ , \n", true},
		{u" [", true},
	};
	// The same text goes into the root, whose entries stand outside brackets, and into a child,
	// where a closing bracket follows. The reader has to find the end of the text in both places.
	IConstituentForSynthesis &root = addWord(), &child = addWord();
	root.AddChild(child, 0xFFFF, 0xFFFF);
	structure->SetRoot(root);
	for (const auto& [text, isEscaped] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		// Only text and lemma are given, yet the segment text is expected to come back equal to
		// the text: it follows the text when a host does not set it.
		for (IConstituentForSynthesis* const word : {&root, &child})
			word->SetSourceText({.Text = text, .MorphoLemma = text});
		const std::string form = writeText(structure);
		EXPECT_EQ(form.starts_with("EscapedTexts "), isEscaped);
		const CStructurePtr other = createStructure();
		ASSERT_TRUE(readText(other, form)) << form;
		for (const auto& one : insideOf(other).Constituents) {
			EXPECT_EQ(one->SourceText, text);
			EXPECT_EQ(one->SegmentSourceText, text);
			EXPECT_EQ(one->MorphoLemma, text);
		}
	}
}

TEST_F(StructureForSynthesis, IsNotWrittenWithoutARootOrWithObjectsThatHaveNoName)
{
	CUnicodeString text;
	EXPECT_FALSE(structure->SerializeText(text, English));
	IConstituentForSynthesis& root = addWord(u"cat");
	structure->SetRoot(root);
	const TGrammeme unknown[] = {60000};
	// Each SetLexicalData replaces the values of the call before, so first only the class is
	// unknown, then only the lexeme, and at last paradigm and grammeme.
	root.SetLexicalData(1 << 30, -1, 0xFFFF, {});
	EXPECT_FALSE(structure->SerializeText(text, English));
	root.SetLexicalData(-1, 1 << 30, 0xFFFF, {});
	EXPECT_FALSE(structure->SerializeText(text, English));
	root.SetLexicalData(-1, -1, 60000, unknown);
	EXPECT_FALSE(structure->SerializeText(text, English));
	// A refused write may leave nothing behind. The string is used for all the calls above, and
	// content in it would turn the next one into a read.
	EXPECT_TRUE(text.empty());
	// Unlike writing, the dump has to cope with numbers the dictionary does not know; the last bad
	// values are still set here.
	EXPECT_NO_THROW(WriteToLog([&](CXmlLog& log) { insideOf(structure).WriteToXml(log, dictionary.Get()); }));
}

TEST_F(StructureForSynthesis, ATreeOfAnyDepthCanBeReleased)
{
	// The tree grows upwards: each new word takes the former top as its child, which gives a chain
	// of 100,001 words.
	IConstituentForSynthesis* top = &addWord(u"cat");
	for (int i = 0; i < 100'000; ++i) {
		IConstituentForSynthesis& parent = structure->CreateConstituent();
		parent.AddChild(*top, 0xFFFF, 0xFFFF);
		top = &parent;
	}
	structure->SetRoot(*top);
	CUnicodeString text;
	// Writing gives up on such depth with an exception and leaves the string empty. The release
	// itself has no assertion: it happens when the fixture is destroyed, and one stack frame per
	// level could end the whole program there.
	EXPECT_THROW(structure->SerializeText(text, English), CInternalException);
	EXPECT_TRUE(text.empty());
}

TEST_F(StructureForSynthesis, ANumberIsReadyText)
{
	IConstituentForSynthesis &brackets = addWord(u"12"), &number = addWord(u"12");
	const auto readyText = [&] { return Utf8Str(insideOf(structure).GetReadyText(dictionary.Get())); };
	// There is no root yet, and that gives an empty text, not an exception.
	EXPECT_EQ(readyText(), "");
	brackets.AddChild(number, 0xFFFF, 0xFFFF);
	// The first word created is the brackets. The structure is const here, but the words behind
	// its pointers can still be changed.
	insideOf(structure).Constituents[0]->IsBracketed = true;
	structure->SetRoot(brackets);
	// The child has the text "12" but the lexeme of a cat, so digits alone do not make a number;
	// the lexeme #Number does.
	number.SetLexicalData(-1, lexemeOf(u"cat"), 0xFFFF, {});
	EXPECT_EQ(readyText(), "");
	number.SetLexicalData(-1, lexemeOf(u"#Number"), 0xFFFF, {});
	EXPECT_EQ(readyText(), "12");
	// Once a lemma is given, it wins over the source text.
	number.SetSourceText({.Text = u"12", .MorphoLemma = u"twelve"});
	EXPECT_EQ(readyText(), "twelve");
	// With a second child the brackets no longer enclose just one number, and there is no ready
	// text.
	brackets.AddChild(addWord(u"12"), 0xFFFF, 0xFFFF);
	EXPECT_EQ(readyText(), "");
}

TEST(StructureForSynthesisGrammemes, OfAHostMustFitAndLeaveTheRestOpen)
{
	CSmallGrammar grammar;
	grammar.Compile();
	CStructureForSynthesisImpl structure;
	CConstituentForSynthesisImpl& word = structure.AddConstituent();
	const auto setOf = [&](std::initializer_list<std::u16string_view> names, auto source) {
		// The word is shared by all calls, so the grammemes of the last one have to go first.
		word.Grammemes.clear();
		for (const std::u16string_view name : names)
			word.Grammemes.push_back(grammar.Grammeme(name));
		return grammar.Text(word.CreateGrammarValueSet(grammar.Noun(), source));
	};
	using enum CConstituentForSynthesisImpl::TGrammemes;
	// For a host, a grammeme that does not fit a noun, such as Verb, refuses the whole set, and
	// what was not named stays open: Genitive and Feminine say nothing of number. For a sentence,
	// Verb is dropped and the remaining categories get values, such as Singular.
	EXPECT_EQ(setOf({u"Genitive", u"Feminine"}, OfHost), "Genitive Feminine");
	EXPECT_EQ(setOf({u"Genitive", u"Verb"}, OfHost), "null");
	EXPECT_EQ(setOf({u"Genitive", u"Verb"}, OfSentence), "Genitive Singular Neuter Inanimate !Position !Place");
}

// --- Phrases of sentences

void addBranch(const ISemanticConstituent& top, CPhraseForSynthesis::CConstituents& constituents)
{
	// Collects the word itself and everything below it. At each position only the link with second
	// index 0 is followed.
	constituents.insert(&top);
	for (int i = 0; i < top.GetChildAlternativeCount(); ++i)
		addBranch(top.GetChildLink(i, 0).GetChild(), constituents);
}
CStructurePtr takePhrase(const ISemanticConstituent& root, CPhraseForSynthesis phrase = {})
{
	// The description is a copy, so the branch can be added to whatever options the caller has
	// set. With the whole branch named, no word is left out; a test that wants gaps must call
	// BuildFromSemanticSentence itself.
	addBranch(root, phrase.Constituents);
	const CStructurePtr structure = createStructure();
	structure->BuildFromSemanticSentence(root, phrase);
	return structure;
}

const ISemanticConstituent& findWord(const ISemanticSentence& sentence, std::u16string_view text)
{
	for (int i = 0; i < sentence.GetConstituentsCount(); ++i) {
		if (sentence.GetConstituent(i).GetCore()->GetText() == text)
			return sentence.GetConstituent(i);
	}
	// A reference can't stand for "not found", hence the exception. The search compares exact text
	// and gives the first match.
	throw std::runtime_error("the sentence has no such word");
}

TEST(PhrasesOfSentences, AreReadAsTheyWereWritten)
{
	for (const auto& [language, name] : {std::pair(English, "English"), std::pair(Russian, "Russian")}) {
		CTreeEngine engine(language);
		engine.Parameters.ExportGrammaticalInfo = engine.Parameters.MatchCollocations = true;
		int phrases = 0;
		for (const CTreeCase& one : ReadTreeCases(name)) {
			SCOPED_TRACE(one.Text);
			for (const AnalysisResultItem& result : engine.Analyze(one.Text)) {
				// Every constituent serves as the root in turn, so phrases from single words to
				// whole sentences are written and read.
				for (int i = 0; i < result.Sentence->GetConstituentsCount(); ++i) {
					const CStructurePtr phrase = takePhrase(result.Sentence->GetConstituent(i));
					const CStructurePtr copy = createStructure();
					const std::string text = writeText(phrase, language);
					ASSERT_TRUE(readText(copy, text, language)) << text;
					ASSERT_EQ(writeText(copy, language), text);
					++phrases;
				}
			}
		}
		// Without a lower bound the test would also pass if no case were read or no sentence
		// analysed.
		EXPECT_GT(phrases, 500) << name;
	}
}

class PhraseOfSentence : public testing::Test {
protected:
	CTreeEngine engine;

	// Gives the first result; at() throws if the analysis found none. The returned pointer keeps
	// the sentence once the list of results is gone.
	CPtr<ISemanticSentence> analyse(std::string_view text) { return engine.Analyze(text).at(0).Sentence; }
};

TEST_F(PhraseOfSentence, HasItsWordsConjunctsAndLinks)
{
	const auto sentence = analyse("The old boy and the girl want to read.");
	const CStructurePtr phrase = takePhrase(findWord(*sentence, u"want"));
	const CStructureForSynthesisImpl& inside = insideOf(phrase);
	EXPECT_EQ(inside.Root->SourceText, u"want");
	EXPECT_TRUE(inside.IsGeneratedFromText);

	std::string pairs;
	// The flag belongs to the left one of two conjuncts: "boy & girl; " means that boy carries it
	// and girl ends the chain.
	for (const auto& link : inside.Root->ChildLinks)
		pairs += Utf8Str(link->Child->SourceText) + (link->HasConjunctionWithNext ? " & " : "; ");
	EXPECT_THAT(pairs, testing::HasSubstr("boy & girl; "));

	// The subject of "read" is only understood: it is hidden, and stands for the boy and for the girl.
	std::string controllers;
	for (const CStructureForSynthesisLink& link : inside.Links) {
		if (link.Type != TNonTreeLinkType::StructControl)
			continue;
		EXPECT_TRUE(link.Proform->IsHidden);
		controllers += Utf8Str(link.Controller->SourceText) + " ";
	}
	EXPECT_EQ(controllers, "boy girl ");
}

TEST_F(PhraseOfSentence, UsesMorphologyWhereTheSentenceAllowsIt)
{
	const auto sentence = analyse("The cat sleeps.");
	const ISemanticConstituent& cat = findWord(*sentence, u"cat");
	auto& core = dynamic_cast<CSemanticCoreImpl&>(*cat.GetCore());
	// Makes sure that there is a lemma, so that the flag set below is the only thing that changes
	// between the two rounds.
	ASSERT_FALSE(core.MorphoLemma.empty());
	for (const bool isAllowed : {true, false}) {
		core.UsesMorphologyInTransliteration = isAllowed;
		EXPECT_EQ(insideOf(takePhrase(cat)).Root->TransliterateWithMorphology, isAllowed);
	}
}

TEST_F(PhraseOfSentence, LeavesOutWhatTheHostDoesNotName)
{
	const auto sentence = analyse("The girl reads the old book.");
	const ISemanticConstituent &book = findWord(*sentence, u"book"), &old = findWord(*sentence, u"old");
	const CStructurePtr phrase = createStructure();
	// Neither "book" nor "the" is named. The article disappears, but the root can't, since the
	// tree needs it: it stays as a hidden word. "old" is named and hidden on request.
	phrase->BuildFromSemanticSentence(book, {.Constituents = {&old}, .Hidden = {&old}});
	const CConstituentForSynthesisImpl& root = *insideOf(phrase).Root;
	EXPECT_TRUE(root.IsHidden);
	ASSERT_EQ(root.ChildLinks.size(), 1u);
	EXPECT_EQ(root.ChildLinks[0]->Child->SourceText, u"old");
	EXPECT_TRUE(root.ChildLinks[0]->Child->IsHidden);
}

TEST_F(PhraseOfSentence, TakesWordsFromSubstitutesWhereverTheMapLeads)
{
	const auto sentence = analyse("The boy wants to read the book.");
	const ISemanticConstituent &boy = findWord(*sentence, u"boy"), &read = findWord(*sentence, u"read");
	const ISemanticNonTreeLink& control = sentence->GetNonTreeLink(0);
	const ISemanticConstituent& understood = control.GetProformVariant(0);
	// The map sends the understood subject of "read" to "boy" and "boy" back again, so following
	// it until no entry is left would never end. The text has to arrive exactly once.
	const CStructurePtr phrase =
		takePhrase(read, {.Substitutions = {{&understood, &boy}, {&boy, &understood}}}); // a circle
	const auto& words = insideOf(phrase).Constituents;
	EXPECT_EQ(std::ranges::count(words, u"boy", [](const auto& word) { return std::u16string_view(word->SourceText); }),
	          1);
}

TEST_F(PhraseOfSentence, KnowsWhereItStandsAndWhichSignsMayGo)
{
	const auto takeSentence = [](const ISemanticSentence& sentence, bool fillsSourceData) {
		return takePhrase(sentence.GetStructureRoot(0), {.ShouldFillSourceData = fillsSourceData});
	};
	using CSigns = std::vector<CIgnorablePunctuator>;
	const struct {
		const char* Text;
		CSigns Standalone, Left, Right;
	} cases[] = {
		{"The (old) cat sleeps.", {}, {{u"(", 4, 5}}, {{u")", 8, 9}}},
		{"The boy sleeps, and the girl letters.", {{u",", 14, 15}}, {}, {}},
	};
	for (const auto& [text, standalone, left, right] : cases) {
		SCOPED_TRACE(text);
		const auto sentence = analyse(text);
		const CStructurePtr phrase = takeSentence(*sentence, true);
		const CStructureForSynthesisImpl& inside = insideOf(phrase);
		// Copied into vectors to be compared in order. Positions are half-open: in "The (old) cat"
		// the left bracket covers 4 to 5 and the right one 8 to 9.
		EXPECT_EQ(CSigns(inside.IgnorableStandalonePunctuators.begin(), inside.IgnorableStandalonePunctuators.end()),
		          standalone);
		EXPECT_EQ(CSigns(inside.IgnorableLeftBrackets.begin(), inside.IgnorableLeftBrackets.end()), left);
		EXPECT_EQ(CSigns(inside.IgnorableRightBrackets.begin(), inside.IgnorableRightBrackets.end()), right);
		EXPECT_EQ(inside.SourceBegin, 0);
		// The phrase is the whole sentence, so its end is the length of the text, full stop
		// included.
		EXPECT_EQ(inside.SourceEnd, std::ssize(sentence->GetText()));

		// The same sentence without ShouldFillSourceData: no signs, and an end of 0.
		const CStructurePtr plain = takeSentence(*sentence, false);
		EXPECT_TRUE(insideOf(plain).IgnorableLeftBrackets.empty());
		EXPECT_EQ(insideOf(plain).SourceEnd, 0);
	}
}

TEST_F(PhraseOfSentence, NeedsASyntacticTree)
{
	// Clears what CTreeEngine has set, so the analysis lacks the output that a phrase is built
	// from.
	engine.Parameters = {};
	const auto sentence = analyse("The cat sleeps.");
	try {
		createStructure()->BuildFromSemanticSentence(sentence->GetStructureRoot(0), {});
		FAIL();
	} catch (const CError& error) {
		EXPECT_EQ(error.Code(), CError::InvalidSourceStructure);
		EXPECT_STREQ(error.what(), "CNormalFormSynthesizerException: InvalidSourceStructure");
	}
}

TEST_F(PhraseOfSentence, IsDumpedWithItsLinks)
{
	const auto sentence = analyse("The boy and the girl want to read.");
	const CStructurePtr phrase = takePhrase(findWord(*sentence, u"want"), {.ShouldFillSourceData = true});
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);
	const CLogElement dump = WriteToLog([&](CXmlLog& log) { insideOf(phrase).WriteToXml(log, dictionary.Get()); });
	// The first child link is the one to "boy", titled with the name of its slot and joined to the
	// girl.
	const CLogElement* const child = dump.Find("ChildLink");
	ASSERT_NE(child, nullptr);
	EXPECT_EQ(child->Title, "Subject");
	EXPECT_EQ(child->Value("hasConjunctionWithNext"), "yes");
	const CLogElement* const link = dump.Find("Link0");
	ASSERT_NE(link, nullptr);
	EXPECT_THAT(link->Value("Controller"), testing::StartsWith("boy<"));
}

// --- Texts from outside

class DamagedTextOfPhrase : public PhraseOfSentence {
protected:
	const CStructurePtr reader = createStructure();
	// The engine belongs to the base class and so exists before this member is initialized.
	const std::string text = writeText(takePhrase(findWord(*analyse("The old cat and the dog sleep."), u"sleep")));

	// A text that says something else may be read, and then it can be written. Any other is an answer or an exception.
	void read(std::string_view damaged)
	{
		try {
			if (readText(reader, damaged)) {
				CUnicodeString written;
				// The answer is ignored on purpose, as a refusal is allowed too; writeText would
				// demand success. Exceptions of other types are not caught and fail the test.
				reader->SerializeText(written, English);
			}
		} catch (const CInternalException&) {
		}
	}
};

TEST_F(DamagedTextOfPhrase, LeavesTheStructureUsable)
{
	// Starts at 1, because an empty text would make the reader write. All damaged texts go to one
	// reader, so whatever a failed read leaves behind meets the next one.
	for (std::size_t length = 1; length < text.size(); ++length)
		read(std::string_view(text).substr(0, length));
	for (std::size_t i = 0; i < text.size(); ++i) {
		for (const char character : {' ', '[', ']', '9', ',', '\\', '&'}) {
			std::string changed = text;
			changed[i] = character;
			read(changed);
			// The prefix sends the same damage through the decoding of escapes as well.
			read("EscapedTexts " + changed);
		}
	}
	// After all that, the undamaged text must be read as if the reader were new.
	ASSERT_TRUE(readText(reader, text));
	EXPECT_EQ(writeText(reader), text);
}

TEST_F(DamagedTextOfPhrase, IsRefused)
{
	std::string deep;
	// Reading must answer false to 100,000 open brackets, not follow them down until the stack is
	// used up.
	for (int i = 0; i < 100'000; ++i)
		deep += " [ ";
	const std::string refused[] = {
		deep,
		text + "more",
		text + "]",
		"ClassId NoSuchClass ",
		"ClassId",
		"LexemeId 99999999999 ",
		"LexemeId 1 ",
		"SyntParadigm x ",
		"RootSyntParadigm NoSuchGrammeme ",
		"RootGrammemesToSet ( Noun, ",
		"CategoriesToCopy ( 1 ) ",
		" [  ]  & ",
		" [  ]  & ConjunctionRule 1  [  ] ",
		"SourceTextData: SegmentType 77 ",
		"EscapedTexts SourceTextData: SourceText \\20 ",
	};
	for (const std::string& one : refused)
		EXPECT_FALSE(readText(reader, one)) << one.substr(0, 100);
	// These must throw, where the texts above get false.
	for (const char* const broken :
	     {" [ ClassId cat/Cat", "Grammemes Noun ", "BeginPosition x ", "EndPosition 99999999999 "})
		EXPECT_THROW(readText(reader, broken), CInternalException) << broken;
}

TEST_F(DamagedTextOfPhrase, ReadingDropsTheLinksOfTheOldTree)
{
	const CStructurePtr phrase = takePhrase(findWord(*analyse("The boy wants to read."), u"wants"));
	// Makes sure that there are links to lose. They refer to words of the tree that reading
	// replaces, so none may outlast it.
	ASSERT_FALSE(insideOf(phrase).Links.empty());
	ASSERT_TRUE(readText(phrase, text));
	EXPECT_TRUE(insideOf(phrase).Links.empty());
}

} // namespace

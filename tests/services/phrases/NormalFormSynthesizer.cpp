/*
 * Turns phrases of analysed sentences back into text and compares the result with the form that a
 * dictionary would give. CPhraseEngine analyses a text, has Phrases describe a noun as a structure
 * and hands that to the synthesizer, while DescribedPhrase copies a structure word by word so that
 * a test can change it before synthesis. Both mark a result of emergency processing with "
 * (forced)", so a fallback cannot pass for a normal form. Further tests run engines side by side,
 * ask for normal forms during another engine's analysis, and send structures through their text
 * form and back.
 */
#include "sembra/NormalFormSynthesizer.h"

#include "samples/host/NounPhrases.h"
#include "sembra/NormalFormSynthesizerException.h"
#include "services/phrases/StructureForSynthesisImpl.h"
#include "support/TreeCases.h"

#include <gmock/gmock.h>
#include <numeric>
#include <thread>

namespace {

using CPhraseError = CNormalFormSynthesizerException;

// An engine with its noun phrases.
class CPhraseEngine : public CTreeEngine {
public:
	const CNounPhrases Phrases;

	explicit CPhraseEngine(std::uint16_t language) : CTreeEngine(language), Phrases(language)
	{
		// Set in the constructor, so both are on before the first text is analysed.
		Parameters.ExportGrammaticalInfo = Parameters.MatchCollocations = true;
	}

	// Of all nouns, in the order of the sentence.
	std::string NormalForms(std::string_view text)
	{
		std::string forms;
		for (const AnalysisResultItem& result : Analyze(text)) {
			// A noun inside another noun's phrase gets an entry of its own: "книги учителя" gives
			// "книга учителя; учитель".
			ForEachNoun(*result.Sentence, [&](const ISemanticConstituent& noun) {
				forms += (forms.empty() ? "" : "; ") + write(*Phrases.Describe(noun));
			});
		}
		return forms;
	}
	// With all its words as they are.
	std::string WholeSentence(std::string_view text)
	{
		// The pointer is copied out of the temporary list of results, so the sentence can still be
		// used when that list is gone. Only the first sentence of the text is taken.
		const CPtr<const ISemanticSentence> sentence = Analyze(text).at(0).Sentence;
		const ISemanticConstituent& root = sentence->GetStructureRoot(0);
		CPhraseForSynthesis phrase = {.ShouldFillSourceData = true};
		// Naming each constituent keeps the whole tree in the phrase, not just the part that a
		// noun would need.
		for (int i = 0; i < sentence->GetConstituentsCount(); ++i)
			phrase.Constituents.insert(&sentence->GetConstituent(i));
		// Asks for the categories 0 to 99 by number.
		phrase.CategoriesToCopy.resize(100); // some of them don't exist
		std::iota(phrase.CategoriesToCopy.begin(), phrase.CategoriesToCopy.end(), std::uint16_t(0));
		const auto structure = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
		structure->BuildFromSemanticSentence(root, phrase);
		return write(*structure);
	}
	template <class TVisit>
	void ForEachNoun(const ISemanticSentence& sentence, TVisit visit) const
	{
		for (int i = 0; i < sentence.GetConstituentsCount(); ++i) {
			if (Phrases.IsNoun(sentence.GetConstituent(i)))
				visit(sentence.GetConstituent(i));
		}
	}

private:
	std::string write(IStructureForSynthesis& phrase) const
	{
		const auto result = Phrases.Synthesizer->Synthesize(phrase);
		// The mark becomes part of the compared text, so an expectation without it also checks
		// that no emergency processing took place.
		return Utf8Str(result->GetText()) + (result->IsEmergency() ? " (forced)" : "");
	}
};

struct CNormalFormCase {
	const char* Text;
	const char* Forms;
};
void checkNormalForms(std::uint16_t language, std::span<const CNormalFormCase> cases)
{
	// One engine serves the whole table, so each row also runs after whatever the rows before it
	// left behind.
	CPhraseEngine engine(language);
	for (const auto& [text, forms] : cases)
		EXPECT_EQ(engine.NormalForms(text), forms) << text;
}

TEST(NormalForms, AreThoseOfARussianDictionary)
{
	// The head noun goes to the nominative singular, or stays plural if it has no singular, and
	// the words that agree with it follow. In "мужчин, которые спали" the clause becomes "который
	// спал": number changes, tense stays. Nouns joined to the head keep their form, as "и
	// мальчика, и кошки" does after "книга".
	const CNormalFormCase cases[] = {
		{"Собака видит маленьких кошек.", "собака; маленькая кошка"},
		{"Девочка читает пять книг учителя в саду.", "девочка; книга учителя; учитель; сад"},
		{"Мальчик видит старых и маленьких собак.", "мальчик; старая и маленькая собака"},
		{"Учитель видит глорпов.", "учитель; глорп"},
		{"Учитель взял деньги из банка.", "учитель; деньги; банк"}, // has no singular
		{"Мальчик, собаку которого видит девочка, спит.",
	     "мальчик, собаку которого видит девочка; собака которого; девочка"},
		{"Девочка, которая читает и пишет, спит.", "девочка, которая читает и пишет"},
		{"Девочки, которые спят в саду, видят мужчин, которые спали.",
	     "девочка, которая спит в саду; сад; мужчина, который спал"},
		{"Спят старые глорпы.", "старый глорп"},
		{"Зорбы и глорпы, которые читают, спят.", "Зорб; глорп, который читает"}, // the first may be a name
		{"Девочка видит книги и мальчика, и кошки, и старой и маленькой собаки.",
	     "девочка; книга и мальчика, и кошки, и старой и маленькой собаки; мальчик; кошка; старая и маленькая собака"},
	};
	checkNormalForms(Russian, cases);
}

TEST(NormalForms, AreThoseOfAnEnglishDictionary)
{
	// The article of the head is dropped, but one that belongs to a possessor stays, as in "the
	// teacher's book". "These" turns into "this" instead of vanishing. Inside a clause only the
	// words that agree with the head change: "boys who buy and read books" gives "boy who buys and
	// reads books", with "books" still plural.
	const CNormalFormCase cases[] = {
		{"The old dogs see small cats.", "old dog; small cat"},
		{"The girl reads the teacher's books in the garden.", "girl; the teacher's book; teacher; garden"},
		{"The boy sees old and small dogs.", "boy; old and small dog"},
		{"The teacher sees the zorbs.", "teacher; zorb"},
		{"These girls see letters of an old teacher.", "this girl; letter of an old teacher; old teacher"},
		{"The boy sees both old, big and small dogs.", "boy; both old, big and small dog"},
		{"The boys who buy and read books sleep.", "boy who buys and reads books; book"},
	};
	checkNormalForms(English, cases);
}

TEST(NormalForms, OfSentencesAreTheSentencesThemselves)
{
	// Statements, questions and commands must come back letter for letter, with their punctuation,
	// word order and verb forms. A forced result would fail too, because of its mark.
	const std::pair<std::uint16_t, std::vector<const char*>> cases[] = {
		{English,
	     {"The boy wants to read the book.", "The boy and the girl want to read.", "Ask the girl to write!",
	      "The girl buys and reads the book.", "The garden in which the cat sleeps is old.",
	      "The boy whose dog the girl sees sleeps.", "Which book does the boy want to read?",
	      "The girl tries to read the book."}},
		{Russian,
	     {"Мальчик хочет прочитать книгу.", "Учитель просит девочку написать ответ.", "Какую книгу читает девочка?",
	      "Пять книг лежат на столе.", "Читайте книгу!", "Мальчик окажет книгу."}},
	};
	for (const auto& [language, sentences] : cases) {
		CPhraseEngine engine(language);
		for (const char* const sentence : sentences)
			EXPECT_EQ(engine.WholeSentence(sentence), sentence);
	}
}

// ==== Phrases that a host describes

class DescribedPhrase : public testing::Test {
protected:
	// The order of these members matters: the reference leads into the engine and the sentence is
	// analysed by it, so the engine has to be constructed first.
	CPhraseEngine engine = CPhraseEngine(English);
	INormalFormSynthesizer& synthesizer = *engine.Phrases.Synthesizer;
	const CPtr<const ISemanticSentence> sentence =
		engine.Analyze("The old dog of the small girl sleeps.").at(0).Sentence;

	// "Old dog of the small girl", with words that a test may change.
	struct CPhrase {
		// The references below are to words that this structure created, so a test keeps the whole
		// CPhrase while it uses them.
		CPtr<IStructureForSynthesis> Structure;
		IConstituentForSynthesis& Dog;
		IConstituentForSynthesis& Old;
		IConstituentForSynthesis& Girl;
	};
	// Builds a new structure on each call, so a test can break one phrase and still get an intact
	// one from the next call.
	CPhrase describe() const
	{
		const auto structure = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
		IConstituentForSynthesis& dog = copyBranch(find(u"dog"), *structure);
		structure->SetRoot(dog);
		// Child 0 is "old" and child 1 is "girl" only because copyBranch leaves out the article of
		// "dog"; with it, the indexes would shift.
		return {structure, dog, dog.GetChildLink(0).GetChild(), dog.GetChildLink(1).GetChild()};
	}
	// Returns the first word whose text is exactly the given one, as it stands in the sentence:
	// "got", not "get". The word must occur there, because the loop has no other end.
	static const ISemanticConstituent& find(std::u16string_view text, const ISemanticSentence& sentence)
	{
		int i = 0;
		while (sentence.GetConstituent(i).GetCore()->GetText() != text)
			++i;
		return sentence.GetConstituent(i);
	}
	const ISemanticConstituent& find(std::u16string_view text) const { return find(text, *sentence); }
	std::string write(const CPhrase& phrase)
	{
		const auto result = synthesizer.Synthesize(*phrase.Structure);
		return Utf8Str(result->GetText()) + (result->IsEmergency() ? " (forced)" : "");
	}

private:
	// Copies a word and, by recursion, what hangs on it. Of several readings it takes the first
	// throughout: lexical variant 0, lexeme 0 and alternative 0 of each child.
	static IConstituentForSynthesis& copyBranch(const ISemanticConstituent& word, IStructureForSynthesis& structure)
	{
		const ISemanticCore& core = *word.GetCore();
		IConstituentForSynthesis& copy = structure.CreateConstituent();
		copy.SetLexicalData(core.GetLexicalVariants()[0], core.GetLexemes()[0], core.GetSyntParadigm(), {});
		copy.SetSourceText(
			{.Text = core.GetText(), .BeginPosition = core.GetBeginPosition(), .EndPosition = core.GetEndPosition()});
		for (int i = 0; i < word.GetChildAlternativeCount(); ++i) {
			const ISemanticTreeLink& link = word.GetChildLink(i, 0);
			// Skips only the article directly under "dog". The one under "girl" is copied, which
			// is why the expected text reads "old dog of the small girl".
			if (word.GetCore()->GetText() != u"dog" || link.GetChild().GetCore()->GetText() != u"The")
				copy.AddChild(copyBranch(link.GetChild(), structure), link.GetSurfaceSlot(), link.GetSemanticSlot());
		}
		return copy;
	}
};

// Each row spoils a fresh phrase in one way and names the error code that synthesis must report,
// along with the text that emergency processing still manages to give, if any.
TEST_F(DescribedPhrase, TellsTheStageThatFails)
{
	using enum CPhraseError::TErrorCode;
	const auto verb = GetSemanticDictionary(English)->FindGrammemeByName(u"Verb");
	// Both sentences stay alive for the whole test, since the rows below take lexical data from
	// their words when they run.
	const CPtr<const ISemanticSentence> sentenceOfZorbs = engine.Analyze("The zorb sleeps.").at(0).Sentence;
	const CPtr<const ISemanticSentence> sentenceOfGettingUp = engine.Analyze("The dog got up.").at(0).Sentence;
	const std::uint16_t noSlot = 0xFFFF;
	// Hangs a chain of new constituents under "old", each linked to the next one linksToChild
	// times. With one link and a height of 100'000 the tree is merely very deep. With two links
	// the number of paths doubles at each level, so 20 constituents give 2^20 = 1'048'576 paths to
	// the lowest one.
	const auto addTower = [](const CPhrase& phrase, int height, int linksToChild) {
		IConstituentForSynthesis* parent = &phrase.Old;
		for (int i = 0; i < height; ++i) {
			IConstituentForSynthesis& child = phrase.Structure->CreateConstituent();
			for (int link = 0; link < linksToChild; ++link)
				parent->AddChild(child, 1, noSlot);
			parent = &child;
		}
	};
	const struct {
		CPhraseError::TErrorCode Code;
		const char* Forced; // none: there is no way around the failure
		std::function<void(const CPhrase&)> Break;
	} cases[] = {
		{InvalidSourceStructure, nullptr,
	     [&](const CPhrase& p) { p.Girl.AddChild(p.Structure->CreateConstituent(), noSlot, noSlot); }},
		{InvalidSourceStructure, nullptr, [&](const CPhrase& p) { addTower(p, 100'000, 1); }},
		// A child stands under each of its parents, so this would be a million words.
		{InvalidSourceStructure, nullptr, [&](const CPhrase& p) { addTower(p, 20, 2); }},
		{UnableToSelectSyntParadigm, nullptr, [&](const CPhrase& p) { p.Dog.SetLexicalData(-1, -1, noSlot, {}); }},
		{FailedToCreateSynthesisModels, nullptr,
	     [&](const CPhrase& p) { p.Old.SetLexicalData(-1, -1, find(u"old").GetCore()->GetSyntParadigm(), {}); }},
		{FailedToCreateSynthesisModels, "old dog of the small girl (forced)",
	     [&](const CPhrase& p) { p.Structure->SetRootSyntParadigmGrammeme(false, verb); }},
		{FailedToCreateNonTreeLinks, "old dog of the small girl (forced)",
	     [](const CPhrase& p) { p.Structure->AddLink(p.Girl, p.Old, TNonTreeLinkType::Anaphoric, 77, false, false); }},
		{FailedToCreateConjunctionModels, "old dog of the small girl (forced)",
	     [](const CPhrase& p) { p.Dog.SetConjunctionWithNext(0); }},
		{FailedToNormalizeStructure, "get (forced)", // up?
	     [&](const CPhrase& p) {
			 const ISemanticCore& gets = *find(u"got", *sentenceOfGettingUp).GetCore();
			 IConstituentForSynthesis& verb = p.Structure->CreateConstituent();
			 verb.SetLexicalData(gets.GetLexicalVariants()[0], gets.GetLexemes()[0], gets.GetSyntParadigm(), {});
			 // The verb takes the place of "dog" as the root, so the expected text holds nothing
			 // of the old phrase.
			 p.Structure->SetRoot(verb);
		 }},
		{InconsistentStructure, "old of the small girl (forced)", // an unknown word without a text
	     [&](const CPhrase& p) {
			 const ISemanticCore& zorb = *find(u"zorb", *sentenceOfZorbs).GetCore();
			 p.Dog.SetLexicalData(zorb.GetLexicalVariants()[0], zorb.GetLexemes()[0], zorb.GetSyntParadigm(), {});
			 // Removes the text copied from "dog" as well; without it the unknown word has nothing
			 // to be written with, and the forced text simply lacks it.
			 p.Dog.SetSourceText({});
		 }},
	};
	for (const auto& [code, forced, breakPhrase] : cases) {
		const CPhrase phrase = describe();
		breakPhrase(phrase);
		// Expects synthesis to throw with the code of this row. An exception of another type is
		// not caught here and fails the test.
		const auto expectError = [&] {
			try {
				// The failure is recorded only after its whole message has been built. When write
				// throws, as it should, nothing is recorded and control goes to the handler.
				ADD_FAILURE() << code << " " << write(phrase);
			} catch (const CPhraseError& error) {
				EXPECT_EQ(error.Code(), code);
			}
		};
		// The same broken phrase is tried first without and then with emergency processing, so the
		// first failure must not use it up. An intact phrase follows each try: it shows that the
		// synthesizer carries nothing over from a failure, and that enabling emergency processing
		// does not by itself mark a good result as forced.
		synthesizer.SetEmergencyProcessingEnabled(false);
		expectError();
		EXPECT_EQ(write(describe()), "old dog of the small girl");
		synthesizer.SetEmergencyProcessingEnabled(true);
		if (forced != nullptr)
			EXPECT_EQ(write(phrase), forced) << code;
		else
			expectError();
		EXPECT_EQ(write(describe()), "old dog of the small girl");
	}
}

TEST_F(DescribedPhrase, MustBeOneOfTheEngine)
{
	const auto structure = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
	EXPECT_THROW(synthesizer.Synthesize(*structure), CPhraseError); // without a root
	// A synthesizer that was never initialized refuses even a phrase that is in order.
	const auto fresh = CreateObject<INormalFormSynthesizer>(u"Sembra.Engine.INormalFormSynthesizer");
	EXPECT_THROW(fresh->Synthesize(*describe().Structure), CInternalException);
	EXPECT_THROW(synthesizer.Initialize(Japanese), CException); // has no dictionary here
	// The failed Initialize took the English state away as well, so the synthesizer refuses
	// phrases until a later Initialize succeeds.
	EXPECT_THROW(write(describe()), CInternalException);
	synthesizer.Initialize(English);
	EXPECT_EQ(write(describe()), "old dog of the small girl");
}

TEST_F(DescribedPhrase, KeepsTheCapitalsOfItsText)
{
	// The pattern of capitals is carried over, not the letters: the plural "DOGS" gives the
	// singular "DOG". A mixed pattern such as "dOgs" is not imitated and gives plain "dog".
	for (const auto& [source, text] :
	     {std::pair(u"DOGS", "DOG"), std::pair(u"Dogs", "Dog"), std::pair(u"dOgs", "dog")}) {
		const CPhrase phrase = describe();
		// In the sentence of the fixture "dog" begins at position 8 and ends before 11, so the
		// replaced text keeps the place of the original word.
		phrase.Dog.SetSourceText({.Text = source, .BeginPosition = 8, .EndPosition = 11});
		phrase.Structure->SetKeepSourceCapitalization();
		EXPECT_EQ(write(phrase), std::string("old ") + text + " of the small girl");
	}
}

// ==== Many at once

TEST(NormalForms, DoNotDisturbOtherEngines)
{
	// Each call builds its own engine on the thread that runs it. The 30 rounds give the two
	// threads time to overlap.
	const auto work = [](std::uint16_t language, const char* text, const char* forms) {
		CPhraseEngine engine(language);
		for (int i = 0; i < 30; ++i)
			EXPECT_EQ(engine.NormalForms(text), forms);
	};
	std::thread russian(work, Russian, "Собака видит маленьких кошек.", "собака; маленькая кошка");
	work(English, "The old dogs see small cats.", "old dog; small cat");
	russian.join();

	// A host may ask in the middle of an analysis.
	class CCurious : public IEngineProgressCallback {
	public:
		int Answers = 0;

		// Analyses its sentence beforehand, so the callback has only normal forms to ask for. The
		// engine is already constructed here, because member initializers run before the
		// constructor's body.
		CCurious() { sentence = engine.Analyze("Собака видит маленьких кошек.").at(0).Sentence; }
		bool OnMemoryStep() override
		{
			engine.ForEachNoun(*sentence, [&](const ISemanticConstituent& noun) {
				// Adds one for each noun with this form. The sentence has one such noun, so a
				// callback that works adds exactly one.
				Answers += engine.Phrases.GetNormalForm(noun) == u"маленькая кошка";
			});
			return true;
		}

	private:
		CPhraseEngine engine = CPhraseEngine(Russian);
		CPtr<const ISemanticSentence> sentence;
	} host;
	CTreeEngine engine;
	const std::string text = "The girl reads a book in the garden.";
	// Described without the callback first, to have a tree to compare with.
	const std::string before = engine.Describe(text);
	const CAnalysisResults results = engine.Analyze(text, &host);
	// Without this check the comparison below would also succeed if the callback had never run or
	// had got wrong answers.
	EXPECT_GT(host.Answers, 0);
	EXPECT_EQ(DescribeTree(*results.at(0).Sentence, 0, results), before);
}

// ==== The text form

// The text form has no links, and no collocations.
bool hasMoreThanItsText(const IStructureForSynthesis& phrase)
{
	// Casting to a reference throws std::bad_cast if the phrase is of another class, so a wrong
	// type cannot be taken for a phrase without links.
	const auto& inside = dynamic_cast<const CStructureForSynthesisImpl&>(phrase);
	return !inside.Links.empty() ||
	       std::ranges::any_of(inside.Constituents, [](const auto& word) { return !word->CollocationObjects.empty(); });
}

// What the text form of a phrase carries is all that its normal form needs.
TEST(NormalForms, AreTheSameForPhrasesThatWereWrittenAndRead)
{
	for (const auto& [language, name] : {std::pair(English, "English"), std::pair(Russian, "Russian")}) {
		CPhraseEngine engine(language);
		int phrases = 0;
		for (const CTreeCase& one : ReadTreeCases(name)) {
			SCOPED_TRACE(one.Text);
			for (const AnalysisResultItem& result : engine.Analyze(one.Text)) {
				engine.ForEachNoun(*result.Sentence, [&](const ISemanticConstituent& noun) {
					const auto phrase = engine.Phrases.Describe(noun);
					CUnicodeString text, again;
					// The same call works in both directions: here it fills the empty text from
					// the phrase, next it fills the empty copy from that text, and then it writes
					// the copy out again. A failed ASSERT leaves only this lambda, so the loop
					// goes on to the next noun.
					ASSERT_TRUE(phrase->SerializeText(text, language));
					const auto copy = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
					ASSERT_TRUE(copy->SerializeText(text, language));
					ASSERT_TRUE(copy->SerializeText(again, language));
					EXPECT_EQ(again, text);
					// Reading and writing back is checked for these phrases too; only the
					// comparison of normal forms is left out, as the copy lacks part of what the
					// original has.
					if (hasMoreThanItsText(*phrase))
						return;
					EXPECT_EQ(engine.Phrases.Synthesizer->Synthesize(*copy)->GetText(),
					          engine.Phrases.Synthesizer->Synthesize(*phrase)->GetText());
					++phrases;
				});
			}
		}
		// Guards against a test that passes because nearly every phrase was skipped above.
		EXPECT_GT(phrases, 100) << name;
	}
}

} // namespace

/*
 * Runs the first stages of synthesis, which export the source words and choose their models, and
 * compares the resulting tree with a one-line description. runFirstStages drives the stages in
 * their order and describeWord spells the tree, so an expectation is plain text. One group of
 * phrases comes from analysed sentences, of which the longest noun phrase counts. The other is
 * described by a host over a small grammar built here, and there an exception becomes a text like
 * "error 3".
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"
#include "samples/host/NounPhrases.h"
#include "sembra/NormalFormSynthesizerException.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "support/SynthesisGrammar.h"
#include "support/TreeEngine.h"

namespace {

using CStages = CNormalFormSynthesizerStructureTransformer;
using TStageError = CNormalFormSynthesizerException::TErrorCode;

// "cat<Nouns>(Attribute:old<Adjectives>)"
std::string describeWord(const CConstituent& node)
{
	std::string text;
	// A model may hold several lexemes; their lemmas are joined by "/".
	for (const CLexeme* const lexeme : node.Model->Lexemes)
		text += (text.empty() ? "" : "/") + Utf8Str(lexeme->GetLemma());
	text += "<" + Utf8Str(GetDebugInfoOf(node.Model->SyntParadigm).Name()) + ">";
	for (const CConstituentChild& entry : node.Children) {
		// The slot is kept as a number and as a reference, and the two have to agree.
		EXPECT_EQ(entry.SurfaceSlotRef->GetSlotNumber(), entry.SurfaceSlot);
		// The first child is recognized by its address, so the loop must go over references.
		// Children are spelled by recursion, each with its slot in front.
		text += &entry == &node.Children.front() ? "(" : ", ";
		text += Utf8Str(GetDebugInfoOf(&entry.SurfaceSlotRef->GetSlot()).Name()) + ":" + describeWord(*entry.Child);
	}
	return text + (node.Children.empty() ? "" : ")");
}

// The words of a phrase once they have models and slots, and its conjunctions: in "+1" the first part stands one
// conjunct further back.
std::string runFirstStages(CEngineContext& context, const IStructureForSynthesis& phrase)
{
	// Locals are destroyed in reverse order, so the stages go before the timers, the heap and the
	// scope they worked with.
	const CEngineContextScope scope(context);
	CSentenceHeap heap;
	CNormalFormTimers timers;
	CStages stages(dynamic_cast<const CStructureForSynthesisImpl&>(phrase), *context.Source().Convertor, timers,
	               CStages::TEmergency::Refused);
	// The order matters: models are created for the words that the export has brought into the
	// target tree.
	stages.ExportSourceData();
	stages.CreateSynthesisModels();
	// A word entered in one map and forgotten in the other would show here.
	EXPECT_EQ(stages.SourceConstituentMap.size(), stages.ClientConstituentMap.size());

	std::string text = describeWord(*stages.Target.Root);
	for (const CSemanticStructureConjunctionLink& link : stages.Target.ConjunctionLinks) {
		// A negative position is spelled as a plain " +", so "+0" is something else than "+".
		text += link.LeftBracketPosition >= 0 ? " +" + std::to_string(link.LeftBracketPosition) : " +";
		// A conjunction joins siblings, so both of its ends must hang below the same parent.
		EXPECT_EQ(link.Head->Parent, link.Conjunct->Parent);
	}
	// A word the dictionary lacks appears as #UnknownWord in the tree; the lemma it is to be
	// inflected like is added at the end.
	for (const auto& [node, lemmas] : stages.GivenWordLemmas)
		text += " like " + Utf8Str(lemmas.front()->GetLemma());
	return text;
}

// ==== Phrases of sentences

TEST(PhraseStages, GiveWordsOfSentencesTheirModelsAndSlots)
{
	// A chain of conjuncts has one link fewer than members: "old, big and small" gives "+ +". In
	// the last case three owners give +0 and +1, and the plain + between them joins the two
	// adjectives inside the third owner.
	const struct {
		std::uint16_t Language;
		const char* Text;
		const char* Phrase; // the longest
	} cases[] = {
		{Russian, "Собака видит маленьких кошек.", "кошка<Nouns>(Attribute:маленький<Adjectives>)"},
		{Russian, "Девочка читает книги учителя.", "книга<Nouns>(Owner:учитель<Nouns>)"},
		{Russian, "Учитель видит старых глорпов.", "#UnknownWord<Nouns>(Attribute:старый<Adjectives>) like глорп"},
		{English, "The dog sees small cats.", "cat<Nouns>(Attribute:small<Adjectives>)"},
		{English, "The boy sees old, big and small dogs.",
	     "dog<Nouns>(Attribute:old<Adjectives>, Attribute:big<Adjectives>, "
	     "Attribute:small<Adjectives>(Conjunction:and<Uninflected words>)) + +"},
		{English, "The boy sees both old, big and small dogs.",
	     "dog<Nouns>(Attribute:old<Adjectives>(Conjunction:both<Uninflected words>), Attribute:big<Adjectives>, "
	     "Attribute:small<Adjectives>(Conjunction:and<Uninflected words>)) + +1"},
		{Russian, "Мальчик видит и старых, и больших, и маленьких собак.",
	     "собака<Nouns>(Attribute:старый<Adjectives>(Conjunction:и<Uninflected words>), "
	     "Attribute:большой<Adjectives>(Conjunction:и<Uninflected words>), "
	     "Attribute:маленький<Adjectives>(Conjunction:и<Uninflected words>)) +0 +1"},
		// The last conjunct has conjuncts of its own.
		{Russian, "Девочка видит книги и мальчика, и кошки, и старой и маленькой собаки.",
	     "книга<Nouns>(Owner:мальчик<Nouns>(Conjunction:и<Uninflected words>), "
	     "Owner:кошка<Nouns>(Conjunction:и<Uninflected words>), "
	     "Owner:собака<Nouns>(Conjunction:и<Uninflected words>, Attribute:старый<Adjectives>, "
	     "Attribute:маленький<Adjectives>(Conjunction:и<Uninflected words>))) +0 + +1"},
	};
	for (const auto& [language, text, expected] : cases) {
		CTreeEngine engine(language);
		engine.Parameters.ExportGrammaticalInfo = true;
		const CNounPhrases phrases(language);
		CEngineContext context;
		context.SetLanguages(language, language);
		context.LoadSettings({});
		// An analysis may give several results with several nouns each, so the longest description
		// stands for the text. Length is counted in bytes, and of two equal ones the first stays.
		std::string longest;
		for (const AnalysisResultItem& result : engine.Analyze(text)) {
			for (int i = 0; i < result.Sentence->GetConstituentsCount(); ++i) {
				const ISemanticConstituent& noun = result.Sentence->GetConstituent(i);
				if (!phrases.IsNoun(noun))
					continue;
				// The checks inside the helpers run for every noun, also for those whose
				// description is then dropped.
				std::string found = runFirstStages(context, *phrases.Describe(noun));
				if (found.size() > longest.size())
					longest = std::move(found);
			}
		}
		EXPECT_EQ(longest, expected) << text;
	}
}

// ==== Phrases that a host describes

class CPhraseGrammar : public CTinyGrammar {
public:
	using CItem = DictionaryWriter::CCollocationItemDescription;

	CPhraseGrammar()
	{
		// Makes a class without a word of its own. Words below it can replace each other by way of
		// this parent.
		const auto addMeaning = [this](std::u16string name, CClass& parent) -> CClass& {
			return Classes.Add({.Name = std::move(name), .Parent = &parent, .IsTranslationViaParentAllowed = true});
		};
		const auto addRepresentative = [this](std::u16string lemma, std::u16string_view kind,
		                                      CClass& meaning) -> CClass& {
			// AddWord gives a lexeme, and its first variant is the class that stands for the
			// word's meaning.
			CClass& word = *AddWord(std::move(lemma), kind, meaning).LexicalVariants[0];
			word.IsRepresentative = word.IsTranslationViaParentAllowed = true;
			return word;
		};
		AddWord(u"big", u"Adjective", Property);

		Semantemes.AddCategory(u"Size", {{u"SizeSmall"}, {u"SizeBig"}});
		CClass& dogs = addMeaning(u"Dogs", Being);
		// Puppy and dog share a parent, but only puppy carries SizeSmall. That is what lets a
		// phrase without size go from puppy to dog.
		addRepresentative(u"puppy", u"Noun", dogs).Semantemes = {Semantemes.Semanteme(u"SizeSmall")};
		addRepresentative(u"dog", u"Noun", dogs);
		AddWord(u"mite", u"Noun", Being).LexicalVariants[0]->Semantemes = {Semantemes.Semanteme(u"SizeSmall")};

		// A verb and a noun with one meaning, and words of one family.
		CClass& rest = *AddWord(u"rest", u"Verb", Process).LexicalVariants[0];
		// The noun is added to the variant of the verb itself, so rest and repose share one class,
		// whereas walk and stroll below are two classes under a common parent.
		Lexemes.Add({.Lemma = u"repose", .Grammemes = Grammar.Grammemes({u"Noun"}), .LexicalVariants = {&rest}});
		CClass& walking = addMeaning(u"Walking", Process);
		addRepresentative(u"walk", u"Verb", walking);
		addRepresentative(u"stroll", u"Noun", walking);

		// A noun of several words. The first term can't be used, since nobody could say which word stands below; by
		// then its noun has got its own expression.
		CClass& barking = addMeaning(u"Barking", Process);
		AddWord(u"bark", u"Verb", barking);
		CClass& part = *AddWord(u"part", u"Noun", Being).LexicalVariants[0];
		CClass &cat = byName(u"cat"), &old = byName(u"old"), &big = byName(u"big");
		using TKind = DictionaryWriter::CCollocationDescription::TKind;
		// An expression for "part" itself. The unclear term below has the same noun as its root.
		Collocations.Add(
			part,
			{.Name = u"big part", .Root = {.Classes = {&part}, .Children = {attribute({&big})}}, .Kind = TKind::Idiom});
		// The attribute of the first term fits both old and big, so its word is not determined;
		// that of the second fits only old. The order of the two makes the stages meet the unclear
		// one and give it up before they get to "old cat".
		for (const auto& [name, noun, item] :
		     {std::tuple(u"unclear", &part, attribute({&old, &big})), std::tuple(u"clear", &cat, attribute({&old}))})
			Collocations.Add(*noun, {.Name = name,
			                         .Root = {.Classes = {noun}, .Children = {item}},
			                         .Kind = TKind::Term,
			                         .Class = &barking,
			                         .IsTranslationOfClass = true});
	}

	// Meant for names that the grammar has, including those of the base class. The constructor
	// uses it too, so "big" has to be added before it is looked up there.
	CClass& byName(std::u16string_view name) { return *std::ranges::find(Classes.All(), name, &CClass::Name); }

private:
	static CItem attribute(std::vector<const CClass*> words)
	{
		// Several classes in one item are alternatives for a single place, not several children.
		return {.Classes = std::move(words), .SurfaceSlots = {u"Attribute"}};
	}
};

class PhraseOfHost : public CSynthesisGrammarTest<CPhraseGrammar> {
protected:
	CPtr<IStructureForSynthesis> phrase = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");

	IConstituentForSynthesis& addWord(std::u16string_view name)
	{
		IConstituentForSynthesis& word = phrase->CreateConstituent();
		// Only the class is given; lexeme, paradigm and grammemes are left for the stages to find.
		word.SetLexicalData(grammar.byName(name).Number, -1, 0xFFFF, {});
		return word;
	}
	IConstituentForSynthesis& addRoot(std::u16string_view name)
	{
		// Starts a new phrase, so references to words of the former one must not be used any more.
		// The root comes first, then its children.
		phrase = CreateObject<IStructureForSynthesis>(u"Sembra.Engine.IStructureForSynthesis");
		IConstituentForSynthesis& root = addWord(name);
		phrase->SetRoot(root);
		return root;
	}
	std::uint16_t paradigmOf(std::u16string_view word) const
	{
		// Tests ask only for cat and old, and every word but cat is taken to have the paradigm
		// Others.
		const std::u16string_view name = word == u"cat" ? u"Nouns" : u"Others";
		const auto& paradigms = dictionary().SyntParadigms();
		return (*std::ranges::find_if(
					paradigms, [&](const CSyntParadigm* paradigm) { return GetDebugInfoOf(paradigm).Name() == name; }))
		    ->GetNumber();
	}
	std::uint16_t slot(std::u16string_view name) const { return grammar.SurfaceSlots.Slot(name); }
	std::string run()
	{
		try {
			return runFirstStages(context, *phrase);
		} catch (const CNormalFormSynthesizerException& error) {
			// The code becomes part of the text, so one table can hold trees and refusals. Other
			// exceptions pass through and fail the test.
			return "error " + std::to_string(error.Code());
		}
	}
};

TEST_F(PhraseOfHost, GetsARootWithTheWantedGrammeme)
{
	const struct {
		std::u16string Word;
		const char* Result;
		const char* Text;
	} cases[] = {
		{u"cat", "cat<Nouns>", "cat"},                             // as it is
		{u"rest", "repose<Nouns>", "repose"},                      // another word with the same meaning
		{u"walk", "stroll<Nouns>", "stroll"},                      // of the same family
		{u"bark", "cat<Nouns>(Attribute:old<Others>)", "old cat"}, // an expression, and nothing of the one before
		{u"sleep", "error 3", "sleep"},                            // nothing of the kind
	};
	sentenceHeap.reset();
	const auto synthesizer = CreateObject<INormalFormSynthesizer>(u"Sembra.Engine.INormalFormSynthesizer");
	synthesizer->Initialize(English);
	for (const auto& [word, result, text] : cases) {
		addRoot(word);
		// False leaves size alone; the wanted grammeme is Noun, which makes the verbs look for a
		// replacement.
		phrase->SetRootSyntParadigmGrammeme(false, dictionary().FindGrammemeByName(u"Noun"));
		EXPECT_EQ(run(), result) << Utf8Str(word);
		// The same phrase then goes through the whole synthesizer. For "sleep" the stages alone,
		// run with TEmergency::Refused, answer error 3, while the synthesizer still gives the word
		// itself.
		EXPECT_EQ(Utf8Str(synthesizer->Synthesize(*phrase)->GetText()), text) << Utf8Str(word);
	}
}

TEST_F(PhraseOfHost, GetsARootWithoutSize)
{
	for (const auto& [word, result] :
	     {std::pair(u"puppy", "dog<Nouns>"), std::pair(u"dog", "dog<Nouns>"), std::pair(u"cat", "cat<Nouns>")}) {
		addRoot(word);
		// True asks for a root without size, and 0xFFFF names no grammeme. Puppy must give way to
		// dog; dog and cat have no size to lose and stay.
		phrase->SetRootSyntParadigmGrammeme(true, 0xFFFF);
		EXPECT_EQ(run(), result) << Utf8Str(std::u16string_view(word));
	}
}

TEST_F(PhraseOfHost, LosesOnlyFunctionWordsThatFindNoPlace)
{
	const auto runWithChild = [&](std::u16string_view root, std::u16string_view child, std::uint16_t place) {
		IConstituentForSynthesis& parent = addRoot(root);
		// Fixes the paradigm of the root, so the stages can't choose another one that would have
		// room for the child.
		parent.SetLexicalData(grammar.byName(root).Number, -1, paradigmOf(root), {});
		parent.AddChild(addWord(child), place, 0xFFFF);
		return run();
	};
	EXPECT_EQ(runWithChild(u"cat", u"the", slot(u"Determiner")), "cat<Nouns>(Determiner:the<Others>)");
	// The paradigm of "old" has no place for a determiner, so the article is dropped without an
	// error. The adjective in the next line carries meaning, and losing it is refused.
	EXPECT_EQ(runWithChild(u"old", u"the", slot(u"Determiner")), "old<Others>");
	EXPECT_EQ(runWithChild(u"old", u"big", slot(u"Attribute")), "error 3");
	// A child whose slot is not given or not known is error 6, even below a noun that could take
	// the adjective as an attribute.
	EXPECT_EQ(runWithChild(u"cat", u"big", 0xFFFF), "error 6");
	EXPECT_EQ(runWithChild(u"cat", u"big", 0xFFFE), "error 6");
}

TEST_F(PhraseOfHost, MayBeNonsense)
{
	const auto setRoot = [&](std::int32_t meaning, std::uint16_t paradigm, std::vector<std::uint16_t> grammemes) {
		addRoot(u"cat").SetLexicalData(meaning, -1, paradigm, grammemes);
		return run();
	};
	const std::int32_t cat = grammar.byName(u"cat").Number;
	EXPECT_EQ(setRoot(-1, 0xFFFF, {}), "error 1");
	// The class number 1 << 20, or 1,048,576, lies beyond those of this small grammar.
	EXPECT_EQ(setRoot(1 << 20, 0, {}), "error 3");
	EXPECT_EQ(setRoot(cat, 0xFFFE, {}), "error 3");
	EXPECT_EQ(setRoot(cat, 0xFFFF, {0xFFFE}), "error 1");
	// The same unknown grammeme is an error while the paradigm is open, as in the line before, but
	// has no effect once the paradigm is given.
	EXPECT_EQ(setRoot(cat, paradigmOf(u"cat"), {0xFFFE}), "cat<Nouns>");
}

} // namespace

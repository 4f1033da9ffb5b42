/*
 * Describes a small English dictionary in the order in which its parts refer to each other:
 * classes and categories first, then words, slots, levels and paradigms. Nouns take articles and
 * adjectives, verbs take a subject, and a sentence takes a clause or fragments. Most references go
 * by name, others by the address of a class or lexeme, so these must stay in place while more are
 * added. Derived grammars and tests extend it through AddWord and the public members of the base.
 */
#pragma once

#include "support/CompiledDictionary.h"

// The least that "The old cat sleeps." needs, and how a grammar is written. The writer adds the rest.
class CTinyGrammar : public DictionaryWriter::CDictionary {
public:
	using CClass = DictionaryWriter::CClassDescription;

	// The root comes first because the classes below take its address.
	CClass& Anything = Classes.Add({.Name = u"Anything"});
	CClass& Being = Classes.Add({.Name = u"Being", .Parent = &Anything});
	CClass& Process = Classes.Add({.Name = u"Process", .Parent = &Anything});
	CClass& Property = Classes.Add({.Name = u"Property", .Parent = &Anything});
	CClass& Text = Classes.Add({.Name = u"Text", .Parent = &Anything});
	// Has no parent, so it is a root of its own; the header gets its number as that of the
	// grammatical classes.
	CClass& Reference = Classes.Add({.Name = u"Reference", .IsNormal = false, .IsGrammatical = true});

	// A test may describe verbs of its own instead.
	enum class TVerbs { Intransitive, None };

	// What a test describes first takes the lowest numbers.
	explicit CTinyGrammar(TVerbs verbs = TVerbs::Intransitive, void (*describeFirst)(CTinyGrammar&) = nullptr)
		: CDictionary(1033)
	{
		using enum TGrammarCategoryKind;
		// The classes above are members and exist by now, so the callback can use them. There are
		// no categories, slots or words yet.
		if (describeFirst != nullptr)
			describeFirst(*this);
		Header.GrammaticalRootClass = Reference.Number;
		// Must precede the words, since AddWord looks up the part of speech by name.
		Header.PartOfSpeechCategory = Grammar.AddCategory(
			{u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb", u"Adjective", u"Article", u"Sentence"}});
		Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});
		describeNouns();
		if (verbs == TVerbs::Intransitive)
			describeVerbs();
		describeSentences();
		// Lexical analysis needs these.
		Separators = u".,!?()[]-";
		for (const char16_t* const kind : {u"#UnknownWord", u"#ForeignWord", u"#Acronym", u"#Expression"})
			AddWord(kind, u"Noun", Being);
	}

	// A word with one meaning, which is called like it.
	DictionaryWriter::CLexemeDescription& AddWord(std::u16string lemma, std::u16string_view partOfSpeech,
	                                              CClass& parent)
	{
		// Both flags come from the parent: "the" below Reference is grammatical, "cat" below Being
		// isn't.
		CClass& meaning = Classes.Add({.Name = lemma,
		                               .Parent = &parent,
		                               .Type = CClass::TType::Lexical,
		                               .IsNormal = parent.IsNormal,
		                               .IsGrammatical = parent.IsGrammatical});
		// Service words start with "#" and don't inflect: "cat" is flective, "#Acronym" isn't.
		return Lexemes.Add({.Lemma = lemma,
		                    .Grammemes = Grammar.Grammemes({partOfSpeech}),
		                    .LexicalVariants = {&meaning},
		                    .IsFlective = !lemma.starts_with(u'#')});
	}

private:
	void addRole(CClass& owner, std::u16string name, const CClass& filler)
	{
		// The slot is added first, as the class then refers to it by name.
		SemanticSlots.Add({.Name = name, .AllowsMultipleFilling = true});
		ClassSlots.Add(owner, {.Slot = name, .Fillings = {{.Classes = {&filler}}}});
	}

	void describeNouns()
	{
		AddWord(u"cat", u"Noun", Being);
		AddWord(u"old", u"Adjective", Property);
		// AddWord gives a lexeme exactly one variant, so index 0 is the meaning of the article.
		const CClass* const the = AddWord(u"the", u"Article", Reference).LexicalVariants[0];
		const CClass* const a = AddWord(u"a", u"Article", Reference).LexicalVariants[0];
		addRole(Being, u"Quality", Property);

		// Grammatical words are asked for by their class; other fillers play a role.
		SurfaceSlots.Add({.Name = u"Determiner", .CanBeRight = false});
		SurfaceSlots.Add({.Name = u"Attribute",
		                  .SemanticSlots = {u"Quality"},
		                  .FillerCondition = u"Adjective",
		                  .AllowsMultipleFilling = true,
		                  .CanBeRight = false});
		// Both levels are optional, so "cat", "old cat" and "the old cat" all fit. The articles
		// are two choices of one level, and the order puts the determiner before any attributes.
		SyntParadigms.Add(
			{.Name = u"Nouns",
		     .Categories = {u"PartOfSpeech", u"Number"},
		     .Condition = u"Noun",
		     .UniversalLevels = {SyntParadigms.AddOptional({{u"Determiner", {}, the}, {u"Determiner", {}, a}}),
		                         SyntParadigms.AddOptional({{u"Attribute"}})},
		     .Order = {{u"Phrase", u"Determiner, Attribute, core"}}});
		// Adjectives and articles get a paradigm without slots.
		SyntParadigms.Add({.Name = u"Others", .Categories = {u"PartOfSpeech"}, .Condition = u"Adjective | Article"});
	}

	void describeVerbs()
	{
		AddWord(u"sleep", u"Verb", Process);
		addRole(Process, u"Agent", Being);

		// The rule compares the category Number, so a singular subject goes with a singular verb.
		SurfaceSlots.Add(
			{.Name = u"Subject", .AgreementRule = AgreementRules.Add(u"Number", {{{.Categories = {u"Number"}}}})});
		Grammar.AddCategory({u"Government", TGrammarCategoryKind::LexicalSyntactic, {u"Intransitive", u"Transitive"}});
		// The diathesis ties the surface slot to the role: in "cat sleeps" the cat fills Subject
		// and thereby Agent. Transitive gets no form here.
		const DictionaryWriter::CParadigmLevel intransitive = SyntParadigms.AddLevel(
			u"Government",
			{{.Grammeme = u"Intransitive", .Slots = {{u"Subject", u"Noun"}}, .Diatheses = {{u"Agent", {u"Subject"}}}}});
		SyntParadigms.Add({.Name = u"Verbs",
		                   .Categories = {u"PartOfSpeech", u"Number"},
		                   .Condition = u"Verb",
		                   .LexicalLevels = {intransitive},
		                   .Order = {{u"Statement", u"Subject, core"}}});
	}

	// A sentence is a word in brackets with a clause inside, or else with any fragments.
	void describeSentences()
	{
		AddWord(u"#EmergencyGap", u"Noun", Being);
		Punctuators.Add({.Name = u"FullStop", .Forms = {u"."}, .IsBeforeSpace = true});
		// The full stop is described before this, since the right bracket names it.
		BracketedConstructions.Add({.Name = u"Statement",
		                            .Content = u"Word+",
		                            .RightBracket = u"FullStop",
		                            .Lexeme = &AddWord(u"#Sentence", u"Sentence", Text),
		                            .IsMainSentence = true});
		// The role accepts descendants of Process, among them "sleep", which is how a clause
		// becomes the content of a sentence.
		addRole(Text, u"Content", Process);

		SurfaceSlots.AddClass({.Name = u"Inside", .IsInternal = true});
		SurfaceSlots.Add({.Name = u"Clause",
		                  .Class = u"Inside",
		                  .SemanticSlots = {u"Content"},
		                  .FillerCondition = u"Verb",
		                  .IsInner = true});
		// Unlike Clause, this slot names neither a filler condition nor a role, and it can be
		// filled more than once.
		SurfaceSlots.Add({.Name = u"Fragment", .Class = u"Inside", .AllowsMultipleFilling = true, .IsInner = true});
		Grammar.AddCategory({u"Contents", TGrammarCategoryKind::UniversalSyntactic, {u"Filled"}});
		// One form opens both slots. The level names Contents and Filled, so the category is added
		// just before.
		SyntParadigms.Add(
			{.Name = u"Sentences",
		     .Categories = {u"PartOfSpeech"},
		     .Condition = u"Sentence",
		     .UniversalLevels = {SyntParadigms.AddLevel(u"Contents", {{u"Filled", {{u"Clause"}, {u"Fragment"}}}})}});
	}
};

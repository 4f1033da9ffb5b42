/*
 * Describes a tiny dictionary whose words narrow one another by tone, and offers helpers to build
 * trees of them by hand and read off the tones that remain. The constructor adds what doesn't
 * depend on the test; start() adds the words, slots and paradigm and then makes the sentence from
 * which nodes are taken. So a test changes the members it needs, calls start(), makes nodes with
 * node() or proform(), joins them with hang() and compares tonesOf() with a short string.
 */
#pragma once

#include "semantics/analysis/PreciseValueFilter.h"
#include "syntax/precise/HandMadeTrees.h"

// Trees of words that may all hang on each other, and have one category to narrow: a Tone, which is Low, Mid or High.
// A Subject has the tone of its parent, and an Attribute is not High. An Object and a Clause ask for nothing.
class CToneTreeTest : public CHandMadeTreeTest {
protected:
	using CRule = DictionaryWriter::CCheckDescendantDescription;
	using CLabel = DictionaryWriter::CLabel;
	// An empty member leaves the clause slot or the High form without that rule, so a default
	// CRules leaves only what the slots themselves demand.
	struct CRules {
		std::vector<DictionaryWriter::CControlVariantDescription> ControlOfClause = {};
		std::optional<CRule> OfClause = {};
		std::optional<CRule> OfHighForm = {};
	};

	DictionaryWriter::CDictionary tones{1033};
	CLabel sameTone;
	CLabel sharedSubject;
	std::int32_t comma;
	std::vector<std::u16string> otherMeaningsOfCat;

	CToneTreeTest()
	{
		using enum TGrammarCategoryKind;
		tones.IsDraft = true; // its sentences are never parsed
		tones.Separators = u".,";
		tones.Header.PartOfSpeechCategory =
			tones.Grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb"}});
		tones.Grammar.AddCategory({u"Tone", UniversalSyntactic, {u"Low", u"Mid", u"High"}});
		sameTone = tones.AgreementRules.Add(u"SameTone", {{{.Categories = {u"Tone"}}}});
		comma = tones.Punctuators.Add({.Name = u"Comma", .Forms = {u","}, .IsBeforeSpace = true}).Number;
		// Made before the comma rule, which takes this label as the one slot rule that its
		// conjuncts may share.
		sharedSubject = tones.ConjunctionRules.AddCommonSlotRule({.Name = u"Shared", .SurfaceSlots = {u"Subject"}});
		tones.ConjunctionRules.Add({.Name = u"Comma",
		                            .AllowedCommonSlotRules = {sharedSubject},
		                            .SurfaceSlots = {u"Object"},
		                            .Punctuators = {{comma}}});
	}

	// Completes the dictionary.
	void start(const CRules& rules)
	{
		describeWords();
		// A missing rule becomes a default label, so a slot or form can name its check in the same
		// way whether there is one or not.
		const auto addCheck = [&](std::u16string name, const std::optional<CRule>& rule) {
			return rule ? tones.ControlRules.AddCheckDescendantRule(name, *rule) : CLabel();
		};
		const CLabel control =
			rules.ControlOfClause.empty() ? CLabel() : tones.ControlRules.Add(u"Control", rules.ControlOfClause);
		tones.SurfaceSlots.Add({.Name = u"Subject", .SemanticSlots = {u"Role"}, .AgreementRule = sameTone});
		tones.SurfaceSlots.Add({.Name = u"Attribute", .SemanticSlots = {u"Role"}, .FillerCondition = u"~High"});
		tones.SurfaceSlots.Add({.Name = u"Object", .SemanticSlots = {u"Role"}, .FillerCondition = u"Noun"});
		tones.SurfaceSlots.Add({.Name = u"Clause",
		                        .SemanticSlots = {u"Role"},
		                        .FillerCondition = u"Noun",
		                        .ControlRule = control,
		                        .CheckDescendantRule = addCheck(u"Slot", rules.OfClause)});
		std::vector levels = {tones.SyntParadigms.AddLevel(
			u"Tone", {{.Grammeme = u"Low"},
		              {.Grammeme = u"Mid"},
		              {.Grammeme = u"High", .CheckDescendantRule = addCheck(u"Form", rules.OfHighForm)}})};
		// Tone is one level with three forms, and each slot gets an optional level of its own, so
		// one word can have several of the slots or none.
		for (const char16_t* const name : {u"Subject", u"Attribute", u"Object", u"Clause"})
			levels.push_back(tones.SyntParadigms.AddOptional({{name}}));
		tones.SyntParadigms.Add({.Name = u"Words",
		                         .Categories = {u"PartOfSpeech"},
		                         .Condition = u"Noun",
		                         .UniversalLevels = levels,
		                         .Order = {{u"Phrase", u"Subject, Attribute, core, Object, Clause"}}});
		sentence.emplace(u"Cat, cat, cat, cat.", tones, "[RoughAnalysis]\nDisableControlChecking=1");
	}

	// Its model has all tones, whichever it has itself.
	CConstituent& node(std::u16string_view allowed = u"Low Mid High") { return withTones(word("cat"), allowed); }
	// node() goes through word(); this goes through the companion of the rough model of "cat"
	// instead. The precise model takes the companion's own active classes and grammar value, so no
	// tone is excluded here.
	CConstituent& proform()
	{
		const CGenericModel& absent = *rough("cat").Model->GetCompanionModel();
		return *CConstituent::ConstructFromModel(
			*absent.GetOrCreatePreciseModel(absent.ActiveClasses, absent.GrammarValue));
	}
	// Returns the child, so calls nest to build downwards: hang(hang(a, u"Subject", b), u"Object",
	// c) puts c under b.
	CConstituent& hang(CConstituent& parent, std::u16string_view slotName, CConstituent& child)
	{
		parent.AppendChildSlot(slot(word("cat"), slotName), *new CPreciseFillerLink(child));
		return child;
	}

	// The first letters of the tones that are left, for one node after the other: "LM H".
	std::string tonesOf(const std::vector<const CConstituent*>& nodes)
	{
		std::string text;
		// A space is added only once there is text, so a last node without tones leaves just its
		// space: "LM ".
		for (const CConstituent* const one : nodes)
			text += (text.empty() ? "" : " ") + tonesOf(one->GrammarValue);
		return text;
	}
	std::string tonesOf(const CGrammarValueSet& value)
	{
		std::string letters;
		for (const std::u16string_view tone : {u"Low", u"Mid", u"High"}) {
			if (value.AllowsGrammeme(grammeme(tone)))
				letters += static_cast<char>(tone[0]);
		}
		return letters;
	}
	TGrammeme grammeme(std::u16string_view name) { return tones.Grammar.Grammeme(name); }

private:
	// Only takes tones away: with "Low High" it excludes Mid, and a tone that the node lacks
	// already doesn't come back by being named. An empty text excludes all three.
	CConstituent& withTones(CConstituent& made, std::u16string_view allowed)
	{
		for (const std::u16string_view tone : {u"Low", u"Mid", u"High"}) {
			if (allowed.find(tone) == allowed.npos)
				made.GrammarValue.ExcludeGrammeme(grammeme(tone));
		}
		return made;
	}

	void describeWords()
	{
		using DictionaryWriter::CClassDescription;
		CClassDescription& anything = tones.Classes.Add({.Name = u"Anything"});
		const auto addWord = [&](const std::u16string& lemma) -> auto&
		{
			CClassDescription& meaning =
				tones.Classes.Add({.Name = lemma, .Parent = &anything, .Type = CClassDescription::TType::Lexical});
			// Lemmas that begin with # are not flective, which leaves cat as the one flective
			// word.
			return tones.Lexemes.Add({.Lemma = lemma,
			                          .Grammemes = tones.Grammar.Grammemes({u"Noun"}),
			                          .LexicalVariants = {&meaning},
			                          .IsFlective = !lemma.starts_with(u'#')});
		};
		auto& cat = addWord(u"cat");
		for (const std::u16string& name : otherMeaningsOfCat) {
			cat.LexicalVariants.push_back(
				&tones.Classes.Add({.Name = name, .Parent = &anything, .Type = CClassDescription::TType::Lexical}));
		}
		for (const char16_t* const lemma : {u"#UnknownWord", u"#ForeignWord", u"#Acronym", u"#Expression"})
			addWord(lemma);
		tones.Punctuators.Add({.Name = u"FullStop", .Forms = {u"."}, .IsBeforeSpace = true});
		tones.BracketedConstructions.Add({.Name = u"Statement",
		                                  .Content = u"(Word | Comma)+",
		                                  .RightBracket = u"FullStop",
		                                  .Lexeme = &addWord(u"#Sentence"),
		                                  .IsMainSentence = true});
		// The four surface slots share this role, so a node with two children needs it filled
		// twice.
		tones.SemanticSlots.Add({.Name = u"Role", .AllowsMultipleFilling = true});
		tones.ClassSlots.Add(anything, {.Slot = u"Role", .Fillings = {{.Classes = {&anything}}}});
	}
};

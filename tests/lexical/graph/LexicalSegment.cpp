/*
 * Checks two abilities of lexical segments: telling whether one of their lexemes has a class that
 * can be used by itself, and uniting readings that belong to the same lemma. The first test needs
 * classes, idioms and lexemes in a compiled grammar; the second only needs grammar value sets and
 * their lemma numbers.
 */
#include "lexical/graph/LexicalSegment.h"

#include "support/SmallGrammar.h"

// A word that is only said in longer idioms, such as "kith" in "kith and kin", means nothing by itself.
TEST(LexicalSegment, HasOpenLexicalClass)
{
	CSmallGrammar grammar;
	using DictionaryWriter::CClassDescription;
	using TKind = CCollocation::TKind;
	const auto addClass = [&](CClassDescription description) -> CClassDescription& {
		description.Type = CClassDescription::TType::Lexical;
		return grammar.Description.Classes.Add(std::move(description));
	};
	// The cases below keep the addresses of these classes, so the description must not move them
	// when more are added.
	CClassDescription& plain = addClass({.Name = u"plain"});
	CClassDescription& closed = addClass({.Name = u"closed", .IsNormal = false, .IsIdiomatic = true});
	CClassDescription& bound = addClass({.Name = u"bound"});
	CClassDescription& both = addClass({.Name = u"both", .IsNormal = false, .IsGrammatical = true});
	// The root of "Long" has a child, so this idiom needs a second word. It closes "bound",
	// although that class is not marked as abnormal.
	for (CClassDescription* owner : {&bound, &both})
		grammar.Description.Collocations.Add(*owner,
		                                     {.Name = u"Long", .Root = {.Children = {{}}}, .Kind = TKind::Idiom});
	// "Short" is a root without children, an idiom of one word. It opens "both" in spite of the
	// longer idiom.
	grammar.Description.Collocations.Add(both, {.Name = u"Short", .Root = {}, .Kind = TKind::Idiom});

	// One open class is enough: the fifth word is open because of "plain" alone. A word without
	// classes is not open.
	const std::pair<std::vector<CClassDescription*>, bool> cases[] = {
		{{&plain}, true}, {{&closed}, false}, {{&bound}, false}, {{&both}, true}, {{&closed, &bound, &plain}, true},
		{{}, false},
	};
	std::vector<const DictionaryWriter::CLexemeDescription*> lexemes;
	for (const auto& [variants, isOpen] : cases)
		lexemes.push_back(&grammar.Description.Lexemes.Add({.Lemma = u"word", .LexicalVariants = variants}));
	grammar.Compile();
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		CLexicalSegment segment;
		EXPECT_FALSE(segment.HasLexemeWithOpenLexicalClass());
		// The description and the compiled lexeme are different objects; the number leads from one
		// to the other after Compile().
		segment.Lexemes.push_back(grammar.Dictionary()->GetLexeme(lexemes[i]->Number));
		EXPECT_EQ(segment.HasLexemeWithOpenLexicalClass(), cases[i].second) << i;
	}
}

// Sets of one lemma are united where they stand together; one that another set of the lemma contains goes anyway.
TEST(LexicalSegment, CompactsTheReadingsOfEachLemma)
{
	CSmallGrammar grammar;
	grammar.Compile();
	using CReadings = std::vector<std::pair<std::u16string_view, int>>;
	// In the first case the two sets of lemma 0 are neighbours and become one. In the second,
	// lemma 1 stands between them and they stay apart. In the third, "Nominative Singular" goes
	// despite the gap, since "Nominative" contains it.
	struct {
		CReadings Readings;
		std::string Compact;
	} const cases[] = {
		{{{u"Nominative", 0}, {u"Dative", 0}, {u"Genitive", 1}}, "Nominative Dative/0, Genitive/1, "},
		{{{u"Nominative", 0}, {u"Genitive", 1}, {u"Dative", 0}}, "Nominative/0, Genitive/1, Dative/0, "},
		{{{u"Nominative", 0}, {u"Genitive", 1}, {u"Nominative Singular", 0}}, "Nominative/0, Genitive/1, "},
	};
	for (const auto& [readings, compact] : cases) {
		CThinArray<CGrammarValueSet> sets;
		CThinArray<std::int32_t> lemmas;
		for (const auto& [values, lemma] : readings) {
			sets.push_back(grammar.Set(grammar.Noun(), values));
			lemmas.push_back(lemma);
		}
		// Both arrays shrink together, so that lemmas[i] still belongs to sets[i] afterwards.
		CompactGrammarValueSetsByLemma(sets, lemmas);
		std::string text;
		for (std::size_t i = 0; i < sets.size(); ++i)
			text += grammar.Text(sets[i]) + "/" + std::to_string(lemmas[i]) + ", ";
		EXPECT_EQ(text, compact);
	}
}

/*
 * Finds what a tagged word may be to the engine and puts the reading first that agrees best with
 * its tags. FindReadings makes a CTags for the word, which translates the tags into grammemes of
 * the dictionary by the two tables. It then goes through the segments that cover just this word,
 * scores their lexemes and grammars with CTags::Compare, narrows the grammars and sorts the
 * readings by score.
 */
#include "WordReadings.h"

#include "dictionary/words/Lexeme.h"

// What treebanks call a part of speech, and what it may be in our grammars: the likeliest first.
struct CPartOfSpeech {
	std::string_view Tag;
	// Places that a row does not fill stay empty and are passed over in the search. The place of a
	// name decides its points, so changing the order changes which reading wins.
	std::array<std::u16string_view, 5> Names;
};
constexpr CPartOfSpeech partsOfSpeech[] = {
	{"NOUN", {u"Noun"}},
	{"PROPN", {u"Noun"}},
	{"VERB", {u"Verb", u"Adjective"}},
	{"AUX", {u"Verb", u"Predicative"}},
	{"ADJ", {u"Adjective", u"Numeral", u"Pronoun", u"Verb"}},
	{"ADV", {u"Adverb", u"Particle", u"Pronoun", u"Predicative", u"Conjunction"}},
	{"DET", {u"Article", u"Pronoun", u"Adjective", u"Numeral"}},
	{"PRON", {u"Pronoun", u"Particle", u"Noun"}},
	{"ADP", {u"Preposition", u"Adverb", u"Particle"}},
	{"SCONJ", {u"Conjunction", u"Preposition", u"Adverb", u"Particle"}},
	{"CCONJ", {u"Conjunction", u"Particle", u"Adverb"}},
	{"PART", {u"Particle", u"Adverb", u"Conjunction"}},
	{"NUM", {u"Numeral", u"Noun"}},
	{"INTJ", {u"Interjection", u"Particle", u"Adverb"}},
};

// The same for other tags. A language may lack a name, and then the next one is meant.
struct CTagName {
	// A tag may have several rows, as "Case=Gen" has, and each name that the dictionary knows adds
	// a grammeme.
	std::string_view Tag;
	std::u16string_view Name;
};
constexpr CTagName tagNames[] = {
	{"Case=Nom", u"Nominative"},        {"Case=Gen", u"Genitive"},
	{"Case=Gen", u"Possessive"},        {"Case=Dat", u"Dative"},
	{"Case=Acc", u"Accusative"},        {"Case=Acc", u"Objective"},
	{"Case=Ins", u"Instrumental"},      {"Case=Loc", u"Prepositional"},
	{"Case=Par", u"Genitive"},          {"Case=Voc", u"Nominative"},
	{"Number=Sing", u"Singular"},       {"Number=Plur", u"Plural"},
	{"Gender=Masc", u"Masculine"},      {"Gender=Fem", u"Feminine"},
	{"Gender=Neut", u"Neuter"},         {"Person=1", u"FirstPerson"},
	{"Person=2", u"SecondPerson"},      {"Person=3", u"ThirdPerson"},
	{"VerbForm=Fin", u"Finite"},        {"VerbForm=Inf", u"Infinitive"},
	{"VerbForm=Part", u"Participle"},   {"VerbForm=Conv", u"Gerund"},
	{"VerbForm=Ger", u"Gerund"},        {"Mood=Imp", u"Imperative"},
	{"Mood=Ind", u"Indicative"},        {"Tense=Past", u"Past"},
	{"Tense=Pres", u"Present"},         {"Tense=Fut", u"Future"},
	{"Degree=Pos", u"Positive"},        {"Degree=Cmp", u"Comparative"},
	{"Degree=Sup", u"Superlative"},     {"Variant=Short", u"Short"},
	{"PronType=Prs", u"Personal"},      {"PronType=Dem", u"Demonstrative"},
	{"PronType=Int", u"Interrogative"}, {"PronType=Rel", u"Relative"},
	{"PronType=Ind", u"Indefinite"},    {"PronType=Neg", u"Negative"},
	{"Poss=Yes", u"Belonging"},         {"NumType=Card", u"Cardinal"},
	{"NumType=Ord", u"Ordinal"},
};

namespace {

// What the tags of one word ask of a reading. It refers to the sentence's word and the dictionary
// without owning them, so both must outlive it.
class CTags {
public:
	CTags(const CTaggedSentence& sentence, const CTaggedWord& word, const CSemanticDictionary& dictionary)
		: word(word),
		  dictionary(dictionary),
		  partOfSpeech(findPartOfSpeech(sentence, word)),
		  isAuxiliary(findIsAuxiliary(sentence, word))
	{
		for (const CTagName& name : tagNames) {
			if (std::ranges::find(word.Tags, name.Tag) == word.Tags.end())
				continue;
			if (const TGrammeme grammeme = dictionary.FindGrammemeByName(name.Name); grammeme != UndefinedGrammeme)
				grammemes.push_back(grammeme);
		}
	}

	// Parts of speech outweigh the lemma, which outweighs the form.
	int Compare(const CLexicalSegment& segment, const CLexeme& lexeme, const CGrammarValueSet& grammar) const
	{
		// The first name of a part of speech is worth 500, the second 400. Lemma and auxiliary add
		// at most 70 and a matching tag 1, so they decide between equal parts of speech as long as
		// fewer than 30 tags match. A verb tagged VERB with the right lemma, no grammatical
		// meaning and two matching tags gets 500 + 50 + 20 + 2 = 572.
		int agreement = 100 * comparePartOfSpeech(lexeme);
		const CUnicodeString& lemma = segment.MorphoLemma.empty() ? segment.Lemma : segment.MorphoLemma;
		// A special lexeme is judged by the lemma of its segment, not by one of its own.
		if (lexeme.IsSpecial() ? lemma == word.Lemma : lexeme.HasLemma(word.Lemma))
			agreement += 50;
		// Full words gain this as well: it is agreement that counts, so a lexeme without
		// grammatical meaning gets it when the word is no auxiliary.
		if (lexeme.HasGrammaticalMeaning() == isAuxiliary)
			agreement += 20;
		for (const TGrammeme grammeme : grammemes) {
			const bool isOfLexeme = std::ranges::count(lexeme.GetClassifyingGrammemes(), grammeme) > 0;
			// One point at most for a grammeme, even if both the lexeme and the grammar have it.
			agreement += isOfLexeme || (!grammar.IsNull() && grammar.AllowsGrammeme(grammeme));
		}
		return agreement;
	}

	// Leaves only the case that the tags name, if they do.
	void Narrow(CGrammarValueSet& grammar) const
	{
		for (const TGrammeme grammeme : grammemes) {
			// Asked anew for each grammeme, since an earlier selection may have changed the
			// grammar. A tag that the grammar rules out is passed over.
			if (!grammar.IsNull() && grammar.AllowsGrammeme(grammeme))
				grammar.SelectGrammeme(grammeme);
		}
	}

private:
	const CTaggedWord& word;
	const CSemanticDictionary& dictionary;
	// Views either a literal or the tag within the word.
	const std::string_view partOfSpeech;
	const bool isAuxiliary;
	std::vector<TGrammeme> grammemes;

	static std::string_view findPartOfSpeech(const CTaggedSentence& sentence, const CTaggedWord& word)
	{
		if (word.Relation == "compound:prt") // "sat down"
			return "PART";
		// The conversion matters: without it both branches would become a temporary std::string,
		// and the view returned would outlive it.
		return joinsClause(sentence, word) ? "SCONJ" : std::string_view(word.PartOfSpeech);
	}
	// "Sleeps when she reads": treebanks call it the adverb that asks for a time.
	static bool joinsClause(const CTaggedSentence& sentence, const CTaggedWord& word)
	{
		// In the example "when" depends on "reads", whose relation is "advcl". Heads count from 1,
		// hence the subtraction, and the root's 0 must be ruled out before it. A head beyond the
		// sentence makes at() throw.
		return word.PartOfSpeech == "ADV" && word.Relation == "advmod" && word.Head != 0 &&
		       sentence.Words.at(word.Head - 1).Relation.starts_with("advcl") &&
		       std::ranges::any_of(word.Tags,
		                           [](std::string_view tag) { return tag == "PronType=Int" || tag == "PronType=Rel"; });
	}
	// "Was sleeping" and "was old", but not "was a teacher".
	static bool findIsAuxiliary(const CTaggedSentence& sentence, const CTaggedWord& word)
	{
		constexpr std::string_view things[] = {"NOUN", "PROPN", "PRON", "NUM"};
		// Only a copula is judged by its head: an adjective leaves it an auxiliary, while a noun,
		// name, pronoun or number makes it a full verb.
		return word.PartOfSpeech == "AUX" &&
		       (word.Relation != "cop" || word.Head == 0 ||
		        std::ranges::count(things, sentence.Words.at(word.Head - 1).PartOfSpeech) == 0);
	}
	int comparePartOfSpeech(const CLexeme& lexeme) const
	{
		// A tag that the table lacks gives 0 to all lexemes, and then lemma and form decide alone.
		const auto known = std::ranges::find(partsOfSpeech, partOfSpeech, &CPartOfSpeech::Tag);
		if (known == std::end(partsOfSpeech))
			return 0;
		const auto place = std::ranges::find_if(known->Names, [&](std::u16string_view name) {
			return !name.empty() && dictionary.FindGrammemeByName(name) == lexeme.GetPartOfSpeech();
		});
		// Counts from the end of the five places: 5 for the first, 1 for the last, and 0 if no
		// name fits, as the search then stops at the end.
		return static_cast<int>(known->Names.end() - place);
	}
};

// Readings that n-grams tell apart have qualities of their own, against the best of the word.
CQuality getQuality(const CLexicalSegment& segment, int reading)
{
	// The groups hold indexes into the segment's GrammarValueSets, so the reading must be counted
	// in that same list.
	const auto group = std::ranges::find_if(segment.GrammarValueNGrammQualities, [&](const auto& rated) {
		return rated.GrammarValueSets.Contains(reading);
	});
	return segment.NGrammQuality + (group != segment.GrammarValueNGrammQualities.end() ? group->Quality : CQuality());
}

} // namespace

std::vector<CWordReading> FindReadings(const CLexicalStructure& text, const CTaggedSentence& sentence,
                                       const CTaggedWord& word, const CSemanticDictionary& dictionary)
{
	const CTags tags(sentence, word, dictionary);
	std::vector<CWordReading> readings;
	for (const CLexicalSegment* const segment : text.GetOutgoing(word.Begin)) {
		// A segment that starts here but ends elsewhere is another way to cut the text. If no word
		// ends just where the tagged one does, the result is empty.
		if (segment->End != word.End || !segment->IsWord())
			continue;
		for (const CLexeme* const lexeme : segment->Lexemes) {
			const auto add = [&](CGrammarValueSet grammar, CQuality quality) {
				// Scored before it is narrowed, so the tags are compared with all that the segment
				// allows.
				const int agreement = tags.Compare(*segment, *lexeme, grammar);
				tags.Narrow(grammar);
				readings.push_back(
					{segment, lexeme, std::move(grammar), word.PartOfSpeech == "PROPN", agreement, quality});
			};
			// Without grammars the loop below adds nothing, so the lexeme gets its one reading
			// here.
			if (segment->GrammarValueSets.empty())
				add({}, segment->NGrammQuality);
			for (std::size_t i = 0; i < segment->GrammarValueSets.size(); ++i) {
				if (LexemeFitsGrammarValueSet(*lexeme, segment->GrammarValueSets[i]))
					add(segment->GrammarValueSets[i], getQuality(*segment, static_cast<int>(i)));
			}
		}
	}
	// Being stable, the sort leaves readings of equal agreement in the order in which the segments
	// and their lexemes gave them. CCounter takes the first as the chosen one.
	std::ranges::stable_sort(readings, std::greater(), &CWordReading::Agreement);
	return readings;
}

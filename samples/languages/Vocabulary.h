#pragma once

#include "languages/Language.h"

struct COutlineEntry;

// The words that need no chapter of their own, from the outlines in a folder. Each line there is a meaning, indented
// below the more general one, with its English and its Russian words and what grammar must know of it:
//
//	Perception [something]
//		look at          смотреть/посмотреть на что     [something, nothing]
//		hear             слышать/услышать               [something, that]
//		check +out~      проверять/проверить
//
// Columns have two spaces or more between them, and a # begins a remark. The usual word comes first, then others with
// commas between. A slash stands between the aspects of a verb, a ~ behind a word that seldom means this, two if it
// hardly does, a dash for no word. Nouns of several words are inflected: «два дня рождения». Behind a noun an adjective
// for it has a plus: «школа, +школьный». A verb is followed by the word that it needs to mean this, behind a plus, and
// by what it asks of its object, where that isn't plain: an English preposition, or in Russian «что» in the right case.
// Behind a noun the same stands in parentheses: "key (to)    ключ (от чего)".
//
// A meaning is called like its first English word, a verb's like the gerund. Where that name is taken, the own one
// stands before the words: "Calling = call". A line without words is a meaning that only holds others together. What
// stands at the margin is described elsewhere, in an outline or by the grammar, and gets more words or meanings below.
//
// Brackets tell what a verb takes, for all meanings below that have none themselves: [something, somebody something,
// somebody of something, nothing, so, to do, doing, having done, asking, somebody to do, to do for somebody, somebody
// doing, that, only that, somebody that, something so, something something]; "so" is an adjective: "seems old", "makes
// her happy", "calls the dog Rex". Adjectives take some of these, too, and what they need stands behind them: "full of
// полный чего [something]". [now] is what somebody only is for a time, «он болен». Of deeds one says [it to do, it
// that, it shall]: "it is hard to read", "it is good that he reads", «важно, чтобы он читал»; and of nothing at all
// [it]: "it is cold here". Nouns may be [uncounted], [uncounted in English], [uncounted in Russian], [before a name],
// and Russian says [на] of some places. English has some adverbs [before the verb], though some of their kind
// [behind the verb], "then" [before its clause], "all day" [among times], and one [behind a quality]: "old enough".
// Russian has some [перед глаголом], though some of their kind [за глаголом]; both say "who else" [behind its word].
// What is said of a whole sentence may stand [in commas]. What a line without words tells of nouns and adverbs holds
// for all below. Some numerals also tell of things that nobody counts: "too [much] noise".
//
// "Object: Wearable" in a line of its own tells what rather plays that part in the meaning above, and in those below
// it. Others may, too. "Quality of: Drink" tells what is rather called so: "strong tea" is «крепкий», not «сильный».
//
// Words for quantities that grammar treats alone, such as "one", stand in its chapters.
//
// Everything else is known already: what kind of word it is by the meanings above it, its gender, animacy and aspect by
// the morphology's lexicon, which must have it.
class CVocabulary {
public:
	// Adds the meanings. Both languages number them alike, so they come before any word.
	CVocabulary(CLanguage& language, std::u16string_view folder);
	~CVocabulary();

	// How an object is asked for that isn't plain, and the condition on it: {u"at", u"At"}.
	using TComplements = std::map<std::u16string, std::u16string>;
	void AddWords(const TComplements& complements);

	// What verbs take, for the chapter about clauses.
	struct CGovernment {
		CLanguage::CClass* Verb;           // a meaning, or a word that has a complement of its own
		std::vector<std::u16string> Takes; // as the brackets tell it
		std::u16string Complement = {};    // the condition on an object that isn't plain: "look at"
	};
	const std::vector<CGovernment>& GetGovernments() const { return governments; }
	void Govern(CLanguage::CClass& verb, std::vector<std::u16string> takes, std::u16string complement = {})
	{
		governments.push_back({&verb, std::move(takes), std::move(complement)});
	}
	// Of one meaning of a verb: it has a plain object.
	bool TakesObject(const CLanguage::CClass& verb) const;
	// Those for which the language has an adjective: «школьный».
	std::vector<const CLanguage::CClass*> GetThingsWithAdjectives(std::uint16_t ofLanguage) const;
	// Meanings for which only another language has a word.
	std::vector<const CLanguage::CClass*> GetUnspoken() const;
	// Verbs that only mean this beside another word: "go out".
	struct CCompanion {
		CLanguage::CClass* Verb;
		std::u16string Word;
		std::u16string DeniedWord; // where it differs beside "not": «не обращает внимания»
	};
	const std::vector<CCompanion>& GetCompanions() const { return companions; }
	// What nouns may tell the matter of: "the answer to the question".
	struct CConcern {
		CLanguage::CClass* Noun;
		std::u16string Complement; // the condition on it
	};
	const std::vector<CConcern>& GetConcerns() const { return concerns; }
	void Accompany(CLanguage::CClass& verb, std::u16string word) { companions.push_back({&verb, std::move(word), {}}); }

private:
	friend class CVocabularyWords;

	CLanguage& language;
	std::vector<COutlineEntry> entries;
	std::vector<CGovernment> governments;
	std::vector<CCompanion> companions;
	std::vector<CConcern> concerns;

	void addMeaning(COutlineEntry& entry);
	void addRoles(const COutlineEntry& entry);
	void addQualitiesOfThings();
};

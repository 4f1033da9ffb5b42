/*
 * Gives the kinds and words of a dictionary their written names. The constructor runs through
 * pairs of a part of speech and a grammeme of the second n-gram category, asks the n-gram
 * vocabulary for their tokens and keeps a name under each token. NameKind builds the same sort of
 * key from a reading and looks its token up, so kinds are told apart just as finely as the
 * vocabulary does it.
 */
#include "Names.h"

#include "dictionary/words/Lexeme.h"

static const CNGramVocabulary& findVocabulary(const CSemanticDictionary& dictionary)
{
	const CNGramVocabulary* const vocabulary = CNGramVocabulary::Find(dictionary);
	Verify(vocabulary != nullptr, "the dictionary has no n-grams");
	return *vocabulary;
}

static bool isGrammatical(const CLexeme& lexeme)
{
	return lexeme.HasGrammaticalMeaning() && !lexeme.HasNormalMeaning();
}

// Members are set up in the order of their declaration, and findVocabulary needs the dictionary to
// be bound already.
CNames::CNames(const CGrammarValueConvertor& convertor)
	: convertor(convertor), dictionary(*convertor.GetDictionary()), vocabulary(findVocabulary(dictionary))
{
	const CMainHeader& header = dictionary.Header();
	forEachGrammeme(header.PartOfSpeechCategory, [&](TGrammeme partOfSpeech) {
		forEachGrammeme(header.SecondNGramCategory, [&](TGrammeme second) {
			const std::string name = nameOf(partOfSpeech);
			const std::string ending = second == header.SecondNGramFallbackGrammeme ? "" : "." + nameOf(second);
			// What shares its token with others is called like the first of them.
			const auto add = [&](const std::string& kind, TNGramCapitals capitals, bool isAuxiliary) {
				// try_emplace keeps the name that is there already: if capitalised nouns share the
				// token of plain ones, both are called "Noun", without "^".
				kinds.try_emplace(vocabulary.FindKeyToken({partOfSpeech, second, capitals, isAuxiliary}), kind);
			};
			add(name + ending, TNGramCapitals::Lower, false);
			add(name + ending + "^", TNGramCapitals::Proper, false);
			add(name + "#" + ending, TNGramCapitals::Lower, true);
		});
	});
}

std::string CNames::nameOf(TGrammeme grammeme) const { return Utf8Str(dictionary.Grammemes()[grammeme]->GetName()); }

template <class TAction>
void CNames::forEachGrammeme(TGrammarCategory category, TAction action) const
{
	for (TGrammeme grammeme = 0; grammeme < dictionary.Grammemes().Count(); ++grammeme) {
		if (dictionary.Grammemes()[grammeme]->GetCategory() == category)
			action(grammeme);
	}
}

std::string CNames::NameKind(const CWordReading& reading) const
{
	const CLexeme& lexeme = *reading.Lexeme;
	const TNGramCapitals capitals = reading.IsName
	                                    ? TNGramCapitals::Proper
	                                    : GetNGrammCapitalizationClass(lexeme, reading.Segment->ClassifyingCaseTypes);
	// Throws std::out_of_range for a token that the constructor did not meet.
	return kinds.at(
		vocabulary.FindKeyToken({lexeme.GetPartOfSpeech(), findCase(reading), capitals, isGrammatical(lexeme)}));
}

// The first that the reading leaves possible.
TGrammeme CNames::findCase(const CWordReading& reading) const
{
	const CMainHeader& header = dictionary.Header();
	const TGrammeme partOfSpeech = reading.Lexeme->GetPartOfSpeech();
	// A null grammar leaves the choice to the part of speech: its only compatible value, or else
	// the fallback, which adds no ending to a name.
	if (!reading.Grammar.IsNull()) {
		for (TGrammeme value = reading.Grammar.GetFirstGrammemeInCategory(header.SecondNGramCategory);
		     value != UndefinedGrammeme; value = reading.Grammar.GetNextGrammemeInCategory(value)) {
			if (convertor.IsCompatible(partOfSpeech, value))
				return value;
		}
	}
	const TGrammeme only = convertor.GetOnlyCompatible(partOfSpeech);
	return only != UndefinedGrammeme ? only : header.SecondNGramFallbackGrammeme;
}

std::string CNames::NameWord(const CLexeme& lexeme) const
{
	std::string name = Utf8Str(lexeme.GetLemma());
	char separator = '/';
	for (const TGrammeme grammeme : lexeme.GetClassifyingGrammemes()) {
		// The first grammeme follows a "/" and later ones a ".", as in "he/Pronoun.Personal".
		name += std::exchange(separator, '.') + nameOf(grammeme);
		if (isGrammatical(lexeme) && nameOf(grammeme) == "Verb")
			name += '#';
	}
	return name;
}

std::string CNames::GetPartOfSpeech(std::string_view name)
{
	// The last slash counts, so a lemma may have its own: "and/or/Conjunction" gives
	// "Conjunction".
	const std::size_t slash = name.rfind('/');
	const std::string_view kind = slash == name.npos ? name : name.substr(slash + 1);
	return std::string(kind.substr(0, kind.find_first_of(".^")));
}

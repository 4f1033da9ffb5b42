/*
 * Reads a text of counts and fills the statistics of a language with them. Before the first line
 * is read, the kinds of words get their tokens, the lexemes are indexed by lemma and grammemes,
 * and unknown words are rated down. Each line then either counts rows of tokens in the n-gram
 * model or rates the lexemes of one word. Rows also sum up how often each part of speech was met,
 * and word lines divide by these sums, so the rows have to stand before the words in the text.
 */
#include "languages/CountedText.h"

#include "base/File.h"

#include <cmath>

using DictionaryWriter::CLexemeDescription;
using DictionaryWriter::CNGramCounts;

namespace {

// Scores count statistics twice. So written, they are as sure as the counts.
constexpr double Weight = 0.5;

// The tokens of the n-gram model. Words that stand in the same places share one: the unknown with the known, and but
// for auxiliary verbs those that mean nothing but grammar with the others.
class CKindTokens {
public:
	explicit CKindTokens(CLanguage& language)
		: language(language),
		  counts(language.Statistics.NGrams),
		  noun(language.Grammar.Grammeme(u"Noun")),
		  verb(language.Grammar.Grammeme(u"Verb"))
	{
		forEachGrammeme(language.Header.PartOfSpeechCategory, [&](TGrammeme partOfSpeech) {
			forEachGrammeme(language.Header.SecondNGramCategory, [&](TGrammeme second) {
				for (const bool isGrammatical : {false, true})
					giveToken(partOfSpeech, second, isGrammatical);
			});
		});
	}

	// Borders and punctuators are tried first, as they are no grammemes. Other kinds look like
	// "Verb#" or "Noun^": the # stands right behind the part of speech, before any dot, and the ^
	// at the very end.
	std::int32_t Find(std::u16string_view kind) const
	{
		if (kind == u"Begin")
			return CNGramCounts::LeftBorder;
		if (kind == u"End")
			return CNGramCounts::RightBorder;
		if (const std::int32_t punctuator = language.Punctuators.FindNumber(kind); punctuator != UndefinedPunctuator)
			return counts.PunctuatorToken(punctuator);
		// The ^ has to go before the dot is sought, or it would stick to the last grammeme. As a
		// number the flag is 1 or 0, so nothing is cut off where there is no mark.
		const bool isProper = kind.ends_with(u'^');
		kind.remove_suffix(isProper);
		const std::size_t dot = kind.find(u'.');
		std::u16string_view partOfSpeech = kind.substr(0, dot);
		const bool isAuxiliary = partOfSpeech.ends_with(u'#');
		partOfSpeech.remove_suffix(isAuxiliary);
		return Find(language.Grammar.Grammeme(partOfSpeech),
		            dot == kind.npos ? language.Header.SecondNGramFallbackGrammeme
		                             : language.Grammar.Grammeme(kind.substr(dot + 1)),
		            isAuxiliary, isProper ? TNGramCapitals::Proper : TNGramCapitals::Lower);
	}
	std::int32_t Find(TGrammeme partOfSpeech, TGrammeme second, bool isAuxiliary,
	                  TNGramCapitals capitals = TNGramCapitals::Lower) const
	{
		return counts.KeyToken({partOfSpeech, second, capitals, isAuxiliary});
	}
	// Grammatical words of other parts of speech get the same key as the rest of their kind.
	bool IsAuxiliary(TGrammeme partOfSpeech, bool isGrammatical) const { return isGrammatical && partOfSpeech == verb; }

	// Of one word, however it is written.
	std::int32_t GiveToken(const CLexemeDescription& word, TGrammeme partOfSpeech, TGrammeme second,
	                       std::int32_t kind) const
	{
		const std::int32_t token = counts.WordToken(word, {partOfSpeech, second, TNGramCapitals::Lower});
		ShareToken(word, partOfSpeech, second, token);
		counts.SetKind(token, kind);
		return token;
	}

	// Six keys lead to the token: three spellings, each as grammatical and as not.
	void ShareToken(const CLexemeDescription& word, TGrammeme partOfSpeech, TGrammeme second, std::int32_t token) const
	{
		using enum TNGramCapitals;
		for (const TNGramCapitals capitals : {Lower, Proper, Upper}) {
			for (const bool isGrammatical : {false, true})
				counts.ShareToken(word, {partOfSpeech, second, capitals, isGrammatical}, token);
		}
	}

private:
	CLanguage& language;
	CNGramCounts& counts;
	const TGrammeme noun;
	const TGrammeme verb;

	// Relies on the grammemes of a category being numbered without gaps.
	template <class TAction>
	void forEachGrammeme(TGrammarCategory category, TAction action) const
	{
		const TGrammeme first = language.Grammar.FirstGrammeme(category);
		for (int i = 0; i < language.Grammar.GrammemeCount(category); ++i)
			action(static_cast<TGrammeme>(first + i));
	}

	// A word without one would count as neither likely nor unlikely, so that every other reading lost against it.
	void giveToken(TGrammeme partOfSpeech, TGrammeme second, bool isGrammatical) const
	{
		using enum TNGramCapitals;
		const auto tokenOf = [&](TNGramCapitals capitals) {
			return counts.KeyToken({partOfSpeech, second, capitals, IsAuxiliary(partOfSpeech, isGrammatical)});
		};
		// Only nouns have a second token for names, and a noun in capitals counts as a name too.
		// For other parts of speech both are one token.
		const std::int32_t plain = tokenOf(Lower), name = partOfSpeech == noun ? tokenOf(Proper) : plain;
		for (const auto& [capitals, token] : {std::pair(Lower, plain), {Special, plain}, {Proper, name}, {Upper, name}})
			counts.ShareToken({partOfSpeech, second, capitals, isGrammatical}, token);
	}
};

// Empty parts are kept, and an empty text gives one empty part, so the result has a front in any
// case.
std::vector<std::u16string> split(std::u16string_view text, char16_t separator)
{
	std::vector<std::u16string> parts;
	for (std::size_t begin = 0; begin <= text.size();) {
		const std::size_t end = std::min(text.find(separator, begin), text.size());
		parts.emplace_back(text.substr(begin, end - begin));
		begin = end + 1;
	}
	return parts;
}

using CTimes = std::vector<std::pair<std::u16string, int>>;

// Takes words and numbers by turns: "Noun 12 Verb 5" gives two pairs. A last word without a number
// is dropped, and something other than a number in its place makes std::stoi throw.
CTimes readTimes(std::u16string_view text)
{
	CTimes times;
	const std::vector<std::u16string> words = split(text, u' ');
	for (std::size_t i = 0; i + 1 < words.size(); i += 2)
		times.emplace_back(words[i], std::stoi(Utf8Str(words[i + 1])));
	return times;
}

// "have/Verb#", "he/Pronoun.Personal.Objective": a word of the language, and perhaps one of its cases.
struct CWordName {
	std::u16string Lemma;
	std::vector<TGrammeme> Grammemes;
	TGrammeme Second;
	bool IsAuxiliary;

	// The name must have a slash; the last one counts, so a lemma may contain others. The part of
	// speech has to come first behind it, because the # is looked for only there and other methods
	// take the front grammeme for it.
	CWordName(const CLanguage& language, std::u16string_view name)
		: Lemma(name.substr(0, name.rfind(u'/'))), Second(language.Header.SecondNGramFallbackGrammeme)
	{
		std::vector<std::u16string> names = split(name.substr(Lemma.size() + 1), u'.');
		IsAuxiliary = names.front().ends_with(u'#');
		if (IsAuxiliary)
			names.front().pop_back();
		for (const std::u16string& one : names) {
			const TGrammeme grammeme = language.Grammar.Grammeme(one);
			if (language.Grammar.CategoryOf(grammeme) == language.Header.SecondNGramCategory)
				Second = grammeme;
			else
				Grammemes.push_back(grammeme);
		}
	}
};

class CCountedText {
public:
	explicit CCountedText(CLanguage& language) : language(language), tokens(language)
	{
		for (const CLexemeDescription& lexeme : language.Lexemes.All()) {
			// No text tells whether a pronoun needs the clause behind it.
			std::vector<TGrammeme> grammemes = lexeme.Grammemes;
			// Lexemes that differ only in this category fall under one key, which is why a key
			// holds a list. A name that states such a grammeme finds nothing.
			std::erase_if(grammemes, [&](TGrammeme grammeme) {
				return language.Grammar.CategoryOf(grammeme) ==
				       language.Grammar.CategoryOf(language.Grammar.Grammeme(u"Uncorrelated"));
			});
			lexemes[{lexeme.Lemma, grammemes}].push_back(&lexeme);
		}
		shareTokens();
		rateUnknownWords();
		language.Statistics.NGrams.PriorWeight = 20; // tried on text that was not counted
		language.Statistics.NGrams.Weight = Weight;
	}

	void AddLine(std::u16string_view line)
	{
		if (line.empty() || line.starts_with(u'#'))
			return;
		const std::size_t colon = line.find(u": ");
		Verify(colon != line.npos, "counts stand behind a colon: " + Utf8Str(line));
		const std::u16string_view name = line.substr(0, colon), counts = line.substr(colon + 2);
		// A digit behind the colon marks a word, so the first follower in a row must not begin
		// with one. If the number stands alone, blank + 1 wraps around to 0 and readTimes gets
		// just the number, which makes no pair.
		if (const std::size_t blank = counts.find(u' '); counts.front() >= u'0' && counts.front() <= u'9')
			addWord(name, std::stoi(Utf8Str(counts.substr(0, blank))), readTimes(counts.substr(blank + 1)));
		else
			addRow(split(name, u' '), readTimes(counts));
	}

private:
	CLanguage& language;
	const CKindTokens tokens;
	// Grammemes are compared in order, so the text must name them as the lexeme lists them. The
	// pointers require that the lexemes stay where they are.
	std::map<std::pair<std::u16string, std::vector<TGrammeme>>, std::vector<const CLexemeDescription*>> lexemes;
	std::map<std::u16string, std::optional<std::int32_t>> knownTokens; // by name
	std::map<std::u16string, int> partsOfSpeech;                       // how often they were met

	void shareTokens()
	{
		for (const auto& [word, kind] : language.CountedAs)
			tokens.ShareToken(*word, word->Grammemes.front(), language.Header.SecondNGramFallbackGrammeme,
			                  tokens.Find(kind));
	}

	// Then its own kind was never met.
	bool isCountedAsAnother(const CLexemeDescription& word) const
	{
		// Compares addresses, so another lexeme with the same lemma doesn't count.
		return std::ranges::any_of(language.CountedAs, [&](const auto& counted) { return counted.first == &word; });
	}

	// A text that a known word explains is seldom an unknown one.
	void rateUnknownWords()
	{
		for (const CLexemeDescription& lexeme : language.Lexemes.All()) {
			for (const std::u16string_view lemma :
			     {u"#UnknownWord", u"#ForeignWord", u"#Acronym", u"#UnknownName", u"#RomanNumber"}) {
				// With the weight of 0.5 this comes to -1.4.
				if (lexeme.Lemma == lemma)
					language.Topics.FrequentLexemes.emplace_back(&lexeme, CQuality::FromReal(-2.8 * Weight));
			}
		}
	}

	std::vector<const CLexemeDescription*> findLexemes(const CWordName& name) const
	{
		const auto known = lexemes.find({name.Lemma, name.Grammemes});
		if (known == lexemes.end())
			return {};
		// A copy, since the index must stay whole for the next name. "have/Verb#" keeps the
		// lexemes whose variants are all grammatical, "have/Verb" the others.
		std::vector<const CLexemeDescription*> found = known->second;
		std::erase_if(found, [&](const CLexemeDescription* lexeme) {
			const bool isGrammatical = std::ranges::all_of(lexeme->LexicalVariants, &CLanguage::CClass::IsGrammatical);
			return tokens.IsAuxiliary(name.Grammemes.front(), isGrammatical) != name.IsAuxiliary;
		});
		return found;
	}

	// None for what the grammar doesn't know any more.
	std::optional<std::int32_t> findToken(const std::u16string& name)
	{
		// An empty entry stays for a name that the grammar lacks, so each name is examined once.
		const auto [place, isNew] = knownTokens.try_emplace(name);
		if (isNew && isInGrammar(name))
			place->second = name.find(u'/') == name.npos ? tokens.Find(name) : giveToken({language, name});
		return place->second;
	}
	// Looks at the grammemes alone. A lemma that the language lacks still passes and is counted as
	// its kind.
	bool isInGrammar(std::u16string_view name) const
	{
		if (name == u"Begin" || name == u"End" || language.Punctuators.FindNumber(name) != UndefinedPunctuator)
			return true;
		const std::size_t slash = name.rfind(u'/');
		std::u16string grammemes(name.substr(slash == name.npos ? 0 : slash + 1));
		std::erase_if(grammemes, [](char16_t mark) { return mark == u'#' || mark == u'^'; });
		return std::ranges::all_of(split(grammemes, u'.'), [&](const std::u16string& grammeme) {
			return language.Grammar.HasGrammeme(grammeme);
		});
	}
	// Words that the language lacks are any of their kind.
	std::int32_t giveToken(const CWordName& name)
	{
		const TGrammeme partOfSpeech = name.Grammemes.front();
		std::int32_t token = tokens.Find(partOfSpeech, name.Second, name.IsAuxiliary);
		for (const CLexemeDescription* const lexeme : findLexemes(name))
			token = tokens.GiveToken(*lexeme, partOfSpeech, name.Second, token);
		return token;
	}

	// Keeps the #, so auxiliaries are summed apart from other verbs: "have/Verb#" gives "Verb#",
	// but "Noun^" gives "Noun".
	static std::u16string partOfSpeechOf(const std::u16string& name)
	{
		const std::size_t slash = name.rfind(u'/');
		const std::u16string kind = slash == name.npos ? name : name.substr(slash + 1);
		return kind.substr(0, kind.find_first_of(u".^"));
	}

	// An unknown name in front drops the whole line, as the row would have a gap. An unknown
	// follower drops only itself.
	void addRow(const std::vector<std::u16string>& before, const CTimes& following)
	{
		std::vector<std::int32_t> row;
		for (const std::u16string& name : before) {
			const std::optional<std::int32_t> token = findToken(name);
			if (!token)
				return;
			row.push_back(*token);
		}
		// The last place is filled anew for each follower: "a b: c 3 d 2" counts the row a b c
		// three times and a b d twice.
		row.push_back({});
		for (const auto& [name, times] : following) {
			const std::optional<std::int32_t> token = findToken(name);
			if (!token)
				continue;
			row.back() = *token;
			language.Statistics.NGrams.CountRow(row, times);
			partsOfSpeech[partOfSpeechOf(name)] += times;
		}
	}

	// Rows tell how often a noun stands somewhere; this tells how much rarer a certain noun is among nouns than the
	// same text is among verbs.
	void addWord(std::u16string_view name, int ownTimes, const CTimes& others)
	{
		if (!isInGrammar(name))
			return;
		const auto shareOf = [&](const std::u16string& partOfSpeech, int times) {
			// The half keeps the share of a word never met above zero, so that its logarithm is
			// finite. The one avoids a division by zero for a part of speech that no row has had.
			return (times + 0.5) / (partsOfSpeech[partOfSpeech] + 1);
		};
		double best = 0;
		for (const auto& [partOfSpeech, times] : others)
			best = std::max(best, shareOf(partOfSpeech, times));
		constexpr double Rarest = -1.5;
		const double share = shareOf(partOfSpeechOf(std::u16string(name)), ownTimes);
		// Nouns met 1899 times and this one 9 times give 9.5 / 1900 = 0.005; verbs met 989 times
		// and the same text 49 times give 49.5 / 990 = 0.05. The ratio 0.1 has the logarithm -1,
		// so the quality is -0.5. It never falls below -0.75, and a word likelier than its rivals
		// gets 0 and no bonus. Without rivals the ratio is infinite, which also ends at 0.
		const CQuality quality =
			CQuality::FromReal(std::clamp(Weight * std::log10(share / best), Weight * Rarest, 0.0));
		for (const CLexemeDescription* const lexeme : findLexemes({language, name})) {
			// The sums would say nothing about such a word, whose rows were counted under another
			// kind.
			if (!isCountedAsAnother(*lexeme))
				language.Topics.FrequentLexemes.emplace_back(lexeme, quality);
		}
	}
};

} // namespace

// Grammar, punctuators, lexemes and CountedAs must be complete before the call, as the constructor
// reads them. Call it once for a language: each call appends the ratings of unknown words again.
void AddCountedText(CLanguage& language, std::u16string_view path)
{
	CCountedText text(language);
	for (const CUnicodeString& line : ReadText(path))
		text.AddLine(line);
}

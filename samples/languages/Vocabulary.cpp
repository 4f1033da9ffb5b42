/*
 * Reads outlines of meanings with their words in two languages and enters them into one language.
 * The constructor goes over the entries in passes: it reads the lines, adds the meanings and then
 * the roles, and at last tells things their qualities. AddWords comes afterwards and makes lexemes
 * from the column of the language, for which the morphology's lexicon supplies grammemes and
 * forms. On the way governments, companions and concerns pile up in the vocabulary; the words with
 * a complement build on the governments that the constructor recorded.
 */
#include "languages/Vocabulary.h"

#include "base/ObjectRegistry.h"
#include "languages/Phrases.h"

#include <filesystem>
#include <fstream>

using TText = std::u16string;
using TTexts = std::vector<TText>;
using TMorphology = CPtr<const Morphology::ILanguage>;

// Its column must stay the first: nameAfter and addRoles read Words[0] as English, whatever
// language is being filled.
static constexpr std::uint16_t languageOfNames = 0x0409;
// The columns of an outline.
static constexpr std::array<std::uint16_t, 2> languagesOfWords = {languageOfNames, 0x0419};

// It serves twice: for a raw line, where just Line is set, and for the meaning that is read from
// it. Above is an index and no pointer, since the vector still grows while lines are read; -1
// means the margin. Meaning is null until addMeaning has succeeded.
struct COutlineEntry {
	std::string Line; // and its file
	int Above = -1;   // the entry that it is indented under
	TText Name = {};
	std::array<TText, languagesOfWords.size()> Words = {};
	// No brackets and empty ones differ for a verb: without them a meaning above tells what it
	// takes, while "[]" records that it takes nothing.
	std::optional<TTexts> Brackets = {};
	std::vector<std::pair<TText, TTexts>> Players = {}; // of its roles
	CLanguage::CClass* Meaning = nullptr;
};

static constexpr std::u16string_view qualityOf = u"Quality of";

// It stands here because the header only declares COutlineEntry, and a vector of these can't be
// destroyed where the type is incomplete.
CVocabulary::~CVocabulary() = default;

// ---- Reading

static TText trimmed(std::u16string_view text)
{
	const std::size_t begin = text.find_first_not_of(u" \t"), end = text.find_last_not_of(u" \t");
	return begin == text.npos ? TText() : TText(text.substr(begin, end - begin + 1));
}

// Empty parts vanish. That is why columns may have more than two blanks between them: four give an
// empty part in the middle, and with three the one left over is trimmed away.
static TTexts split(std::u16string_view text, std::u16string_view separator)
{
	TTexts parts;
	for (std::size_t begin = 0; begin <= text.size();) {
		const std::size_t end = std::min(text.find(separator, begin), text.size());
		if (TText part = trimmed(text.substr(begin, end - begin)); !part.empty())
			parts.push_back(std::move(part));
		begin = end + separator.size();
	}
	return parts;
}

// Takes what stands before the sign off the text, if the sign is there.
static TText takeBefore(TText& text, std::u16string_view sign)
{
	// An empty result may also mean that nothing stood before the sign; then the text has been
	// shortened all the same.
	const std::size_t place = text.find(sign);
	if (place == text.npos)
		return {};
	TText before = trimmed(std::u16string_view(text).substr(0, place));
	text = trimmed(std::u16string_view(text).substr(place + sign.size()));
	return before;
}

// Cuts the brackets off the text and splits what they hold at the commas. The two characters
// subtracted from the length are the brackets themselves.
static std::optional<TTexts> takeBrackets(TText& text)
{
	const std::size_t bracket = text.find(u'[');
	if (bracket == text.npos)
		return {};
	Verify(text.ends_with(u']'), "something stands behind the brackets");
	const TText inside = text.substr(bracket + 1, text.size() - bracket - 2);
	text = trimmed(std::u16string_view(text).substr(0, bracket));
	return split(inside, u",");
}

// Adds the line to an outline, in which the entries it may belong to are given from the margin on.
static void readLine(std::u16string_view line, COutlineEntry entry, std::vector<COutlineEntry>& entries,
                     std::vector<int>& above)
{
	// The remark goes first, so that no sign in it is taken for a role, a name or a bracket.
	line = line.substr(0, line.find(u'#'));
	TText text = trimmed(line);
	if (text.empty())
		return;
	// Tabs alone count as depth. The list above holds the last entry of each open level, so a line
	// may stand one level below the last entry at most. Cutting the list closes the deeper
	// branches: with three entries open, a line with one tab keeps the first, which is its parent.
	const std::size_t depth = line.find_first_not_of(u'\t');
	Verify(depth <= above.size(), "indented too far");
	above.resize(depth);
	// This comes before the rest, as a line with a role makes no entry. It isn't put onto the list
	// either, so several roles in a row belong to the same meaning.
	if (const TText role = takeBefore(text, u": "); !role.empty()) {
		Verify(depth > 0, "no meaning has this role");
		entries[above.back()].Players.emplace_back(role, split(text, u" "));
		return;
	}
	entry.Above = above.empty() ? -1 : above.back();
	// The brackets stand at the end and the name at the beginning. Both must be off before the
	// text is split, or they would get into the columns.
	entry.Brackets = takeBrackets(text);
	entry.Name = takeBefore(text, u" = ");
	const TTexts columns = split(text, u"  ");
	// A single column is a name without words, and Words stay empty. If a name with " = " stood
	// before it, the line fails instead, since a name of its own asks for words in both columns.
	if (columns.size() == 1 && entry.Name.empty()) {
		entry.Name = columns[0];
	} else {
		Verify(columns.size() == entry.Words.size(), "there is no column for each language; a dash stands for no word");
		std::ranges::copy(columns, entry.Words.begin());
	}
	above.push_back(static_cast<int>(entries.size()));
	entries.push_back(std::move(entry));
}

// Does it with each of them, and reports all that goes wrong together.
static void forEachEntry(std::vector<COutlineEntry>& entries, const std::function<void(COutlineEntry&)>& act)
{
	std::string problems;
	for (COutlineEntry& entry : entries) {
		// An exception from one entry doesn't keep the others from their turn. So what is done
		// here must bear what a failed entry left behind: addMeaning tests the meaning above for
		// null.
		try {
			act(entry);
		} catch (const std::exception& error) {
			problems += entry.Line + "\n\t" + error.what() + "\n";
		}
	}
	Verify(problems.empty(), problems);
}

static std::vector<std::filesystem::path> findOutlines(std::u16string_view folder)
{
	std::vector<std::filesystem::path> files;
	for (const std::filesystem::directory_entry& file : std::filesystem::directory_iterator(Utf8Str(folder))) {
		if (file.path().extension() == ".txt")
			files.push_back(file.path());
	}
	// A directory iterator promises no order. Sorting makes the order of the meanings the same in
	// each run, and for both languages, which must number them alike.
	std::ranges::sort(files);
	return files;
}

CVocabulary::CVocabulary(CLanguage& language, std::u16string_view folder) : language(language)
{
	std::vector<COutlineEntry> lines;
	for (const std::filesystem::path& path : findOutlines(folder)) {
		std::ifstream file(path);
		for (std::string line; std::getline(file, line);)
			lines.push_back({.Line = path.filename().string() + ": " + line});
	}
	std::vector<int> above;
	forEachEntry(lines, [&](const COutlineEntry& line) {
		// The file's name before the first colon is just for reports. What follows still has its
		// tabs, which readLine counts.
		readLine(UnicodeStr(line.Line.substr(line.Line.find(": ") + 2)), line, entries, above);
	});
	// Entries keep the order of the lines, so a meaning is there before those that are indented
	// below it.
	forEachEntry(entries, [&](COutlineEntry& entry) { addMeaning(entry); });
	forEachEntry(entries, [&](const COutlineEntry& entry) { addRoles(entry); }); // who plays them may stand farther on
	addQualitiesOfThings();
}

// ---- Meanings

static TMorphology loadMorphology(int language)
{
	return CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(language);
}

// The names go into one grammar value and narrow the search together: "Noun" with "Animate" asks
// for an animate noun. They must be names that the morphology has, as what is found for them is
// dereferenced at once. An empty result is no error here; the callers ask for less then, or report
// the word.
static CArray<Morphology::CParadigmPtr> findParadigms(const Morphology::ILanguage& morphology, const TText& lemma,
                                                      CLanguage::TNames values)
{
	Morphology::CGrammarValue value = morphology.CreateGrammarValue();
	for (const std::u16string_view name : values)
		value.AddValue(*morphology.FindValue(name));
	CArray<Morphology::CParadigmPtr> paradigms;
	morphology.GetParadigms(lemma, value, Morphology::AF_ExactSpelling, paradigms);
	return paradigms;
}

// The first top that fits decides, so the order counts for a meaning that is below several. What
// fits none of them is an adverb.
static std::u16string_view partOfSpeechFor(CLanguage& language, const CLanguage::CClass& meaning)
{
	const auto isBelow = [&](std::u16string_view top) { return meaning.IsBelow(language.Meaning(top)); };
	return isBelow(u"Entity")                               ? u"Noun"
	       : isBelow(u"Process")                            ? u"Verb"
	       : isBelow(u"Quality")                            ? u"Adjective"
	       : isBelow(u"Quantity") || isBelow(u"PlaceInRow") ? u"Numeral"
	       : isBelow(u"Exclamation")                        ? u"Interjection"
	                                                        : u"Adverb";
}

// For these, what follows the first blank is a companion or a complement, as in "full of". For
// others it belongs to the word itself, as in "all day".
static bool takesComplements(std::u16string_view partOfSpeech)
{
	return partOfSpeech == u"Verb" || partOfSpeech == u"Adjective";
}

// It loads the English morphology even while Russian is filled, because meanings have English
// names in both. The first paradigm and its first gerund count.
static TText gerundOf(const TText& verb)
{
	const TMorphology morphology = loadMorphology(languageOfNames);
	const CArray<Morphology::CParadigmPtr> paradigms = findParadigms(*morphology, verb, {u"Verb"});
	Verify(!paradigms.empty(), "the English lexicon lacks this verb");
	Morphology::CGrammarValue gerund = morphology->CreateGrammarValue();
	gerund.AddValue(*morphology->FindValue(u"Gerund"));
	CArray<Morphology::CWordAnalysisPtr> forms;
	paradigms[0]->GetForms(gerund, forms);
	return TText(forms.at(0)->GetText(Morphology::WCT_Native));
}

// The first of the words.
static TText nameAfter(const TText& words, std::u16string_view partOfSpeech)
{
	// With a verb "check +out~" becomes "check +out", then "check", then "checking" and at last
	// "Checking". A noun loses just its parentheses and keeps its blanks: "key (to)" gives "Key".
	TText name = words.substr(0, words.find_first_of(u",~"));
	name = name.substr(0, takesComplements(partOfSpeech) ? name.find(u' ') : name.find(u" ("));
	if (partOfSpeech == u"Verb")
		name = gerundOf(name);
	if (name[0] >= u'a' && name[0] <= u'z')
		name[0] += u'A' - u'a';
	return name;
}

void CVocabulary::addMeaning(COutlineEntry& entry)
{
	// The name is made here and not while reading, since the meaning above must be known first:
	// below a process the first word becomes a gerund.
	if (entry.Above >= 0) {
		const CLanguage::CClass* const above = entries[entry.Above].Meaning;
		Verify(above != nullptr, "the line above it is wrong");
		if (entry.Name.empty())
			entry.Name = nameAfter(entry.Words[0], partOfSpeechFor(language, *above));
		language.AddMeanings(above->Name, {entry.Name});
	} else if (entry.Name.empty()) {
		// Nothing above tells a part of speech at the margin, so the word gets no gerund. The
		// meaning is then looked up and not added.
		entry.Name = nameAfter(entry.Words[0], {});
	}
	entry.Meaning = &language.Meaning(entry.Name);
}

void CVocabulary::addRoles(const COutlineEntry& entry)
{
	using CFilling = DictionaryWriter::CFillingDescription;
	const auto fillingOf = [&](std::u16string_view name) { return CFilling{.Classes = {&language.Meaning(name)}}; };
	for (const auto& [told, names] : entry.Players) {
		const std::u16string_view role = told == qualityOf ? u"Bearer" : std::u16string_view(told);
		// The broad class goes into what is allowed and the names into both lists. "Object:
		// Wearable" so allows Entity and Wearable, but lists Wearable alone.
		std::vector<CFilling> best, any = {fillingOf(role == u"Manner" ? u"Circumstance" : u"Entity")};
		for (const TText& name : names) {
			best.push_back(fillingOf(name));
			any.push_back(best.back());
		}
		language.ClassSlots.Add(*entry.Meaning, {.Slot = TText(role), .Fillings = any, .ListedFillings = best});
	}
	const auto concernAnything = [&] {
		language.ClassSlots.Add(
			*entry.Meaning,
			{.Slot = u"Matter", .Fillings = {fillingOf(u"Entity")}, .ListedFillings = {fillingOf(u"Entity")}});
	};
	// "key (to)" has a matter, so its meaning gets a slot for it. The English column decides for
	// both languages, as the slot belongs to the meaning that they share.
	if (entry.Words[0].find(u" (") != TText::npos)
		concernAnything();
	// Brackets of nouns, adverbs and numerals are traits of words. They are read by useOf and must
	// not become governments.
	if (!entry.Brackets || !takesComplements(partOfSpeechFor(language, *entry.Meaning)))
		return;
	governments.push_back({entry.Meaning, *entry.Brackets});
	const auto takes = [&](std::u16string_view taken) { return std::ranges::count(*entry.Brackets, taken) != 0; };
	// Endings are compared, so "only that" and "somebody that" count like "that", and "somebody to
	// do" like "to do". But "doing" must stand alone: "somebody doing" asks for no Content here.
	if (std::ranges::any_of(*entry.Brackets, [](const TText& taken) {
			return taken.ends_with(u"that") || taken.ends_with(u"to do") || taken == u"doing" ||
		           taken.ends_with(u"shall");
		}))
		language.ClassSlots.Add(*entry.Meaning,
		                        {.Slot = u"Content", .Fillings = {fillingOf(u"Process"), fillingOf(u"Quality")}});
	if (takes(u"somebody of something"))
		concernAnything();
	if (takes(u"so") || takes(u"something so"))
		language.ClassSlots.Add(*entry.Meaning, {.Slot = u"Quality", .Fillings = {fillingOf(u"Quality")}});
	if (takes(u"something something"))
		language.ClassSlots.Add(*entry.Meaning, {.Slot = u"Identity", .Fillings = {fillingOf(u"Entity")}});
}

// A thing is told its qualities, and those of what it is a kind of.
void CVocabulary::addQualitiesOfThings()
{
	// Turns the lines round: there a quality names its things, here a thing gets its qualities.
	// Lines from different outlines may add to the same thing, so they are gathered before a slot
	// is made.
	std::map<const CLanguage::CClass*, std::vector<const CLanguage::CClass*>> qualities;
	for (const COutlineEntry& entry : entries) {
		for (const auto& [told, things] : entry.Players) {
			if (told != qualityOf)
				continue;
			for (const TText& thing : things)
				qualities[&language.Meaning(thing)].push_back(entry.Meaning);
		}
	}
	for (const auto& [thing, own] : qualities) {
		std::vector<DictionaryWriter::CFillingDescription> best;
		// The climb starts at the thing itself. If "Hot" is told of Tea and "Strong" of Drink
		// above it, Tea lists Hot and then Strong. A kind that no line names is passed over and
		// doesn't end the climb.
		for (const CLanguage::CClass* kind = thing; kind != nullptr; kind = kind->Parent) {
			const auto found = qualities.find(kind);
			if (found != qualities.end())
				std::ranges::transform(found->second, std::back_inserter(best), [](const CLanguage::CClass* quality) {
					return DictionaryWriter::CFillingDescription{.Classes = {quality}};
				});
		}
		language.ClassSlots.Add(
			*thing,
			{.Slot = u"Quality", .Fillings = {{.Classes = {&language.Meaning(u"Quality")}}}, .ListedFillings = best});
	}
}

// ---- Words

namespace {

// One of the words for a meaning: "look +forward to", «смотреть/посмотреть на что», "full of".
struct CExpression {
	TTexts Lemmas; // the aspects of a verb
	TText Company; // what stands behind these, with its blank
	TText Companion;
	TText DeniedCompanion; // «не обращает внимания»
	TText Complement;
	int Rarity = 0;

	// Peels the text from its end: the ~ signs, the parentheses, then what follows the first
	// blank. "look +forward to" gives the lemma "look", the companion "forward", the complement
	// "to" and the company " forward to".
	CExpression(TText text, bool takesComplement)
	{
		for (; text.ends_with(u'~'); text.pop_back())
			++Rarity;
		if (const std::size_t bracket = text.find(u" ("); bracket != text.npos) { // "key (to)"
			// In "key (to)" the blank is at 3 of 8 characters, so 8 - 3 - 3 = 2 characters are
			// taken from 5 on: "to".
			Complement = text.substr(bracket + 2, text.size() - bracket - 3);
			text.resize(bracket);
		}
		// Blanks and slashes stay in the one lemma here.
		if (!takesComplement) {
			Lemmas = {text};
			return;
		}
		const std::size_t end = std::min(text.find(u' '), text.size());
		Lemmas = split(std::u16string_view(text).substr(0, end), u"/");
		for (TText word : split(std::u16string_view(text).substr(end), u" ")) {
			const bool isCompanion = word.starts_with(u'+');
			word.erase(0, isCompanion);
			// With «+внимание/внимания» the first form is the companion and the second the one
			// beside "not". Company gets just the first.
			if (const std::size_t slash = word.find(u'/'); isCompanion && slash != word.npos) {
				DeniedCompanion = word.substr(slash + 1);
				word.resize(slash);
			}
			TText& part = isCompanion ? Companion : Complement;
			part += (part.empty() ? u"" : u" ") + word;
			Company += u" " + word;
		}
	}
};

// What brackets tell of nouns and adverbs, as a grammeme of the category Use.
struct CTrait {
	std::u16string_view Name;
	std::u16string_view Use;
	std::uint16_t Language = 0; // that has it; 0 means both
};
// Names must differ, even between languages: useOf stops at the first row with the name and tests
// its language afterwards, so a second row would not be found.
constexpr CTrait traits[] = {{u"uncounted", u"Uncountable"},
                             {u"uncounted in English", u"Uncountable", languagesOfWords[0]},
                             {u"uncounted in Russian", u"Uncountable", languagesOfWords[1]},
                             {u"на", u"Open", languagesOfWords[1]},
                             {u"in commas", u"InCommas"},
                             {u"in commas in English", u"InCommas", languagesOfWords[0]},
                             {u"in commas in Russian", u"InCommas", languagesOfWords[1]},
                             {u"early in commas in Russian", u"EarlyInCommas", languagesOfWords[1]},
                             {u"before the verb", u"BeforeVerb", languagesOfWords[0]},
                             {u"перед глаголом", u"BeforeVerb", languagesOfWords[1]},
                             {u"behind the verb", u"Independent", languagesOfWords[0]},
                             {u"among times", u"Temporal", languagesOfWords[0]},
                             {u"before its clause", u"LeadingOn", languagesOfWords[0]},
                             {u"за глаголом", u"Independent", languagesOfWords[1]},
                             {u"behind a quality", u"BehindQuality", languagesOfWords[0]},
                             {u"behind its word", u"BehindQuality"},
                             {u"before a name", u"BeforeName"},
                             {u"much", u"Much"}};

} // namespace

// Makes lexemes from the column of one language and leaves complements and companions in the
// vocabulary. It holds references to the vocabulary and the complements, which must outlive it;
// AddWords makes one for a single pass.
class CVocabularyWords {
public:
	CVocabularyWords(CVocabulary& vocabulary, const CVocabulary::TComplements& complements)
		: vocabulary(vocabulary),
		  language(vocabulary.language),
		  complements(complements),
		  morphology(loadMorphology(language.Header.Language)),
		  column(std::ranges::find(languagesOfWords, language.Header.Language) - languagesOfWords.begin())
	{
		// A meaning that has a representative before the outlines' words come keeps it. The words
		// that a line adds to it are unusual ones from the start.
		for (const CLanguage::CClass& known : language.Classes.All()) {
			if (known.IsRepresentative)
				expressed.insert(known.Parent);
		}
	}

	void Add(const COutlineEntry& entry)
	{
		const TText& words = entry.Words[column];
		// This leaves before the meaning counts as expressed, so a later line may still bring its
		// usual word.
		if (words.empty() || words == u"-")
			return;
		partOfSpeech = partOfSpeechFor(language, *entry.Meaning);
		// The insertion tells whether the meaning had no word yet. If so, the first text is the
		// usual word and those behind the next commas are not.
		bool isUsual = expressed.insert(entry.Meaning).second;
		TText noun;
		for (const TText& text : split(words, u",")) {
			// The adjective is derived from the noun, so that must stand before it: «школа,
			// +школьный» passes «школьный» and «школа/» with the name of the meaning.
			if (text.starts_with(u'+')) { // «школьный» tells of a school what «школа» names
				language.Words({u"Adjective"}).UsedAs(u"Ungraded").Derive(text.substr(1), noun + u"/" + entry.Name);
				continue;
			}
			const CExpression expression(text, takesComplements(partOfSpeech));
			// The first aspect is recognised by its address, so the loop must go by reference; a
			// copy would not match.
			for (const TText& lemma : expression.Lemmas)
				addWord(entry, expression, lemma, isUsual, &lemma == &expression.Lemmas.front());
			if (noun.empty())
				noun = expression.Lemmas.front();
			isUsual = false;
		}
	}

private:
	// Members are initialised in the order in which they stand here. The morphology and the column
	// are found through the language, so they must stay behind it.
	CVocabulary& vocabulary;
	CLanguage& language;
	const CVocabulary::TComplements& complements;
	const TMorphology morphology;
	const std::size_t column;
	std::set<const CLanguage::CClass*> expressed; // the meanings that have their usual word
	// It belongs to the entry that Add is working on. The methods below read it, so it must be set
	// before they are called.
	std::u16string_view partOfSpeech;

	void addWord(const COutlineEntry& entry, const CExpression& expression, const TText& lemma, bool isUsual,
	             bool isFirstAspect)
	{
		const bool hasSeveralWords = lemma.find(u' ') != lemma.npos;
		// A noun of several words brings its inflected forms: the first makes the lexeme, and the
		// others join the same variant below. If there are none, the phrase is entered with one
		// form.
		const std::vector<CPhraseForm> phrase =
			partOfSpeech == u"Noun" && hasSeveralWords ? InflectPhrase(*morphology, lemma) : std::vector<CPhraseForm>();
		const CWords words =
			phrase.empty() ? wordsLike(entry, lemma, isFirstAspect) : phraseLike(entry, phrase.front());
		DictionaryWriter::CLexemeDescription& lexeme =
			(isUsual && isFirstAspect ? words : words.Unusual()).Mean(lemma, entry.Name, expression.Company);
		CLanguage::CClass& variant = *lexeme.LexicalVariants.back();
		for (std::size_t form = 1; form < phrase.size(); ++form)
			phraseLike(entry, phrase[form]).AnotherForm(phrase[form].Text, variant);
		// The aspect isn't asked here. The second aspect of a usual verb was entered as unusual,
		// but it isn't among the bad variants for synthesis.
		if (!isUsual)
			lexeme.BadVariantsForSynthesis.push_back(&variant);
		if (!phrase.empty() && isUsual) // a birthday is rather that than the day of a birth
			language.IsRarer(variant, -1);
		else if (partOfSpeech == u"Adverb" && hasSeveralWords) // «вышел на улицу» isn't «вышел на дорогу»
			language.IsRarer(variant, -0.25);
		// The flag is tested first because isGraded needs a paradigm from the lexicon, which a
		// word of one form may lack.
		if (partOfSpeech == u"Adverb" && lexeme.IsFlective && isGraded(lemma))
			variant.Grammemes.push_back(language.Grammar.Grammeme(u"ComparedByForm"));
		// One ~ counts 1 and two count 2. Where roles are told for the meaning or above it, these
		// become 0.5 and 1.5.
		if (expression.Rarity > 0)
			language.IsRarer(variant, expression.Rarity - (tellsWhoPlaysIt(entry) ? 0.5 : 0));
		else if (!entry.Players.empty()) // who "brings a book" does not lead it along, though a dog may be led
			language.IsRarer(variant, 0.1);
		// A noun's complement tells its matter and becomes a concern. That of other words becomes
		// a government, for which something must tell what the word takes.
		if (!expression.Complement.empty() && partOfSpeech == u"Noun")
			vocabulary.concerns.push_back({&variant, conditionOn(expression.Complement)});
		else if (!expression.Complement.empty())
			addComplement(variant, *entry.Meaning, expression.Complement);
		if (!expression.Companion.empty())
			vocabulary.companions.push_back({&variant, expression.Companion, expression.DeniedCompanion});
	}

	// Then the others in the sentence decide what a word means.
	bool tellsWhoPlaysIt(const COutlineEntry& entry) const
	{
		return !entry.Players.empty() || (entry.Above >= 0 && tellsWhoPlaysIt(vocabulary.entries[entry.Above]));
	}

	const TText& conditionOn(const TText& complement) const
	{
		// The whole complement is the key, with its preposition and case word, as in «на что». One
		// that the grammar doesn't list is reported, so that the object isn't lost silently.
		const auto condition = complements.find(complement);
		Verify(condition != complements.end(), "the grammar has no complement " + Utf8Str(complement));
		return condition->second;
	}

	void addComplement(CLanguage::CClass& verb, const CLanguage::CClass& meaning, const TText& complement)
	{
		const TText& condition = conditionOn(complement);
		std::vector<CVocabulary::CGovernment>& governments = vocabulary.governments;
		// Climbs from the meaning to the nearest one that tells what it takes. The word gets the
		// same list with its own condition, so "look at" takes what looking takes, but asks "at"
		// of the object.
		for (const CLanguage::CClass* general = &meaning; general != nullptr; general = general->Parent) {
			const auto told = std::ranges::find(governments, general, &CVocabulary::CGovernment::Verb);
			if (told != governments.end()) {
				// The list is copied, and nothing reads the found record afterwards: adding may
				// move the records and leave the iterator dangling.
				governments.push_back({&verb, TTexts(told->Takes), condition});
				return;
			}
		}
		Verify(false, "nothing tells what it takes");
	}

	CWords wordsLike(const COutlineEntry& entry, const TText& lemma, bool isFirstAspect) const
	{
		const auto isBelow = [&](std::u16string_view top) { return entry.Meaning->IsBelow(language.Meaning(top)); };
		TTexts grammemes = {TText(partOfSpeech)};
		const bool isPhrase = lemma.find(u' ') != lemma.npos;
		// These have one form and are not looked up in the lexicon, where a phrase would be
		// missing and findOwnGrammemes would fail.
		const bool isInvariable = isPhrase || isBelow(u"Exclamation") || isBelow(u"OfSentence");
		const bool isNumeral = partOfSpeech == u"Numeral";
		if (isNumeral)
			grammemes.push_back(isBelow(u"Quantity") ? u"Cardinal" : u"Ordinal");
		else if (!isInvariable)
			std::ranges::copy(findOwnGrammemes(lemma, isBelow(u"Being"), isFirstAspect), std::back_inserter(grammemes));
		else if (isPhrase && partOfSpeech == u"Noun")
			grammemes.push_back(u"CommonNoun");
		const bool pointsSomewhere =
			isBelow(u"Moment") || isBelow(u"Spot") || isBelow(u"Whither") || isBelow(u"Whence");
		if (pointsSomewhere)
			grammemes.push_back(u"Demonstrative"); // which no lexicon tells of forms
		// The views point into the list of texts, so it must not change or go before the call is
		// done.
		const CWords words = language.Words(std::vector<std::u16string_view>(grammemes.begin(), grammemes.end()));
		if (partOfSpeech == u"Adjective")
			return words.UsedAs(isGraded(lemma) ? u"Independent" : u"Ungraded");
		// A numeral that the lexicon lacks is no error: it gets one form, while a noun or a verb
		// would have failed above.
		const bool isInflected = !isInvariable && !pointsSomewhere &&
		                         (!isNumeral || !findParadigms(*morphology, lemma, {partOfSpeech}).empty());
		return (isInflected ? words : words.OfOneForm()).UsedAs(useOf(entry, isPhrase));
	}

	CWords phraseLike(const COutlineEntry& entry, const CPhraseForm& form) const
	{
		const std::vector<std::u16string_view> grammemes(form.Grammemes.begin(), form.Grammemes.end());
		// The text is inflected already and its grammemes tell the form, so the lexeme must not be
		// inflected again.
		return language.Words(grammemes).OfOneForm().UsedAs(useOf(entry, true));
	}

	// The traits that stand nearest hold, those of lines with words for these alone.
	std::u16string_view useOf(const COutlineEntry& entry, bool isPhrase) const
	{
		// The brackets of verbs tell what they take. Read as traits they would fail below as
		// unknown names.
		if (partOfSpeech == u"Verb")
			return u"Independent";
		// The loop needs no condition: it steps up until a trait holds or the margin is reached,
		// and there the default is returned.
		for (const COutlineEntry* told = &entry;; told = &vocabulary.entries[told->Above]) {
			for (const TText& name : told->Brackets.value_or(TTexts())) {
				const CTrait* const trait = std::ranges::find(traits, name, &CTrait::Name);
				Verify(trait != std::end(traits), "no word is " + Utf8Str(name));
				const bool holds = (told == &entry || told->Words[0].empty()) &&
				                   (trait->Language == 0 || trait->Language == language.Header.Language);
				// A phrase doesn't inherit the place before the verb. It has to say so in its own
				// brackets; otherwise the search goes on.
				if (holds && !(isPhrase && trait->Use == u"BeforeVerb" && told != &entry))
					return trait->Use;
			}
			if (told->Above >= 0)
				continue;
			if (partOfSpeech == u"Numeral")
				return u"Many";
			return entry.Meaning->IsBelow(language.Meaning(u"Period")) ? u"Temporal" : u"Independent";
		}
	}

	// "Old" is older than "new", but "important" is more important.
	bool isGraded(const TText& adjective) const
	{
		Morphology::CGrammarValue degree = morphology->CreateGrammarValue();
		degree.AddValue(*morphology->FindValue(u"Comparative"));
		CArray<Morphology::CWordAnalysisPtr> forms;
		// The first paradigm speaks for the word, so the lexicon must have one.
		findParadigms(*morphology, adjective, {partOfSpeech}).at(0)->GetForms(degree, forms);
		return std::ranges::any_of(forms, [&](const Morphology::CWordAnalysisPtr& form) {
			return form->GetVariantGrammarValue(0).IsWithin(degree); // some forms tell no degree
		});
	}

	// What the lexicon tells of the word: its gender, animacy or aspect.
	TTexts findOwnGrammemes(const TText& lemma, bool isAlive, bool isFirstAspect) const
	{
		// Asks for the narrowest kind first and for less when nothing is found: a proper noun if
		// there is a capital, then a living being, then a perfective for a second aspect, at last
		// the mere part of speech. The first paradigm found counts, so the order decides between
		// words spelled alike.
		CArray<Morphology::CParadigmPtr> paradigms;
		if (partOfSpeech == u"Noun" && lemma.front() != ToLowerCase(lemma.front())) // "Mark" has made no mark
			paradigms = findParadigms(*morphology, lemma, {partOfSpeech, u"ProperNoun"});
		if (paradigms.empty() && isAlive)
			paradigms = findParadigms(*morphology, lemma, {partOfSpeech, u"Animate"});
		if (paradigms.empty() && !isFirstAspect) // «сходить» in «ходить/сходить», not in «сходить/сойти»
			paradigms = findParadigms(*morphology, lemma, {partOfSpeech, u"Perfective"});
		if (paradigms.empty())
			paradigms = findParadigms(*morphology, lemma, {partOfSpeech});
		Verify(!paradigms.empty(), Utf8Str(Format(u"the lexicon lacks the %0 %1", {partOfSpeech, lemma})));
		const Morphology::CGrammarValue& known = paradigms[0]->GetLexicalGrammarValue();
		const std::span<const CUnicodeString> categories = morphology->GetCategoryNames();
		TTexts grammemes;
		for (int index = 0; index < static_cast<int>(categories.size()); ++index) {
			const std::u16string_view category = categories[index];
			// Adjectives and adverbs get nothing from here, but the search above has still made
			// sure that the lexicon has them.
			const bool isOwn = partOfSpeech == u"Noun"
			                       ? category == u"NounType" || category == u"Gender" || category == u"Animacy"
			                       : partOfSpeech == u"Verb" && category == u"Aspect";
			// A zero means that the word has no value in this category, so there is no name to
			// add.
			if (isOwn && known.GetValue(index) != 0)
				grammemes.emplace_back(morphology->GetValueNames(index)[known.GetValue(index)]);
		}
		return grammemes;
	}
};

void CVocabulary::AddWords(const TComplements& complements)
{
	// One object serves for all entries, since it remembers which meanings have their usual word
	// already.
	CVocabularyWords words(*this, complements);
	forEachEntry(entries, [&](const COutlineEntry& entry) { words.Add(entry); });
}

std::vector<const CLanguage::CClass*> CVocabulary::GetThingsWithAdjectives(std::uint16_t ofLanguage) const
{
	// The language must be one of the two with a column, as the place is used as an index without
	// a test.
	const auto column = std::ranges::find(languagesOfWords, ofLanguage) - languagesOfWords.begin();
	std::vector<const CLanguage::CClass*> things;
	for (const COutlineEntry& entry : entries) {
		// The sign is searched as it is written: a comma, one blank and a plus.
		if (entry.Words[column].find(u", +") != TText::npos)
			things.push_back(entry.Meaning);
	}
	return things;
}

std::vector<const CLanguage::CClass*> CVocabulary::GetUnspoken() const
{
	// This makes sense after AddWords, which brings the lexical classes below the meanings. Lines
	// without words, or with dashes alone, are left out, as no language speaks of them.
	std::vector<const CLanguage::CClass*> unspoken;
	for (const COutlineEntry& entry : entries) {
		const bool hasWord = std::ranges::any_of(entry.Meaning->Children, [](const CLanguage::CClass* below) {
			return below->Type == CLanguage::CClass::TType::Lexical;
		});
		const bool isSpokenOf =
			std::ranges::any_of(entry.Words, [](const TText& words) { return !words.empty() && words != u"-"; });
		if (isSpokenOf && !hasWord)
			unspoken.push_back(entry.Meaning);
	}
	return unspoken;
}

bool CVocabulary::TakesObject(const CLanguage::CClass& verb) const
{
	// The nearest record decides, also when it says no. "look at" has a condition on its object,
	// so that isn't plain, though its list has "something". The ending also covers "somebody
	// something".
	for (const CLanguage::CClass* general = &verb; general != nullptr; general = general->Parent) {
		const auto told = std::ranges::find(governments, general, &CGovernment::Verb);
		if (told != governments.end())
			return told->Complement.empty() &&
			       std::ranges::any_of(told->Takes, [](const TText& taken) { return taken.ends_with(u"something"); });
	}
	return false;
}

/*
 * Compiles the text of a lexicon by filling a CLexiconBuilder line by line. An unindented line is
 * a statement; it may set the member function that reads the indented lines below it. Order in the
 * text matters, since paradigms use the categories above them, words the paradigms, and mistakes
 * the words. A paradigm is kept as cells, recipes that make a form from a stem; for a word these
 * become full forms, which are then cut into a stem and the endings of an inflection. Lemmas that
 * change alike share one inflection, while irregular ones get their own.
 */
#include "modules/morphology/LexiconReader.h"

namespace Morphology {

// How many times more weight a usual form gets than one marked as secondary, rare or for compounds
// only.
static constexpr int UsualFormToRareForm = 10;

std::vector<std::byte> CompileLexicon(std::u16string_view textFile)
{
	// The reader fills the builder by reference. Finish has to come last, as it counts and sorts
	// what was read.
	CLexiconBuilder lexicon;
	CLexiconReader(textFile, lexicon).Read();
	return lexicon.Finish();
}

static std::vector<std::u16string_view> splitLine(std::u16string_view text)
{
	// A # starts a comment; without one, find gives npos and the whole line stays. The tokens are
	// views into the line and live no longer than it does.
	text = text.substr(0, text.find(u'#'));
	std::vector<std::u16string_view> tokens;
	for (std::size_t position = 0; position < text.size();) {
		std::size_t end = position;
		while (end < text.size() && !IsUnicodeSpace(text[end]))
			++end;
		// Runs of spaces give no tokens, so callers may read the first character of a token
		// without asking whether there is one.
		if (end > position)
			tokens.push_back(text.substr(position, end - position));
		position = end + 1;
	}
	return tokens;
}

// The part before the separator, which is taken off the text.
static std::u16string_view takePart(std::u16string_view& text, char16_t separator)
{
	// Without a separator the whole text is the part and nothing remains, which ends the loops of
	// the callers. "a," gives "a" and no empty part after it. A caller that must know whether the
	// separator was there has to look first.
	const std::size_t end = text.find(separator);
	const std::u16string_view part = text.substr(0, end);
	text.remove_prefix(end == std::u16string_view::npos ? text.size() : end + 1);
	return part;
}

void CLexiconReader::fail(std::u16string_view what) const
{
	// Callers count on this not returning: findParadigm, for one, would go on to use an iterator
	// that points nowhere.
	GenerateCheck(ERR_BAD_LEXICON, fileName, UnicodeStr(line), what);
}

void CLexiconReader::Read()
{
	const CArray<CUnicodeString> lines = ReadText(fileName);
	for (const CUnicodeString& text : lines) {
		// Counted before blank lines and comments are skipped, so that messages name the right
		// line.
		++line;
		const std::vector<std::u16string_view> tokens = splitLine(text);
		if (tokens.empty())
			continue;
		if (!IsUnicodeSpace(text.front())) {
			// Must come before the section is cleared, because finishParadigm knows an open
			// paradigm by the section.
			finishParadigm();
			section = nullptr;
			readStatement(tokens);
		} else {
			require(section != nullptr, u"an indented line continues nothing");
			(this->*section)(tokens);
		}
	}
	// The last paradigm may reach to the end of the text, with no statement behind it to close it.
	finishParadigm();
	require(!lexicon.Words.Records.empty(), u"the file has no words");
}

void CLexiconReader::readStatement(CTokens tokens)
{
	// Statements that are complete in their own line leave the section empty, so an indented line
	// below them is an error.
	const std::u16string_view keyword = tokens.front();
	const CTokens rest = tokens.subspan(1);
	if (keyword == u"category")
		readCategory(rest);
	else if (keyword == u"paradigm")
		startParadigm(rest);
	else if (keyword == u"words")
		section = &CLexiconReader::readWord;
	else if (keyword == u"compounds")
		section = &CLexiconReader::readCompoundRule;
	else if (keyword == u"mistakes")
		section = &CLexiconReader::readMistake;
	else if (keyword == u"confusions" || keyword == u"look-alikes") {
		// One method reads both lists; this pointer tells it which one to fill.
		confusions = keyword == u"confusions" ? &lexicon.Confusions : &lexicon.LookAlikes;
		section = &CLexiconReader::readConfusions;
	} else if (keyword == u"numbers")
		readNumbers(rest);
	else
		readLetters(keyword, rest);
}

// ---------------------------------------------------------------------------------------------------------------------
// The language and its letters

// The characters as they stand, or all from one to another: "a..z".
static std::u16string expandRange(std::u16string_view token)
{
	// Only four characters with two dots in the middle are a range, so each end is a single UTF-16
	// unit.
	if (token.size() != 4 || token.substr(1, 2) != u"..")
		return std::u16string(token);
	std::u16string characters;
	// Both ends belong to the range. The counter is an int, as a char16_t could not pass 0xFFFF to
	// end the loop.
	for (int code = token.front(); code <= token.back(); ++code)
		characters += static_cast<char16_t>(code);
	return characters;
}

void CLexiconReader::readLetters(std::u16string_view keyword, CTokens tokens)
{
	CLexiconFacts& facts = lexicon.Facts.front();
	// The one keyword here that takes nothing after it, hence before the check for tokens.
	if (keyword == u"conversion") {
		facts.HasConversion = 1;
		return;
	}
	require(!tokens.empty(), u"something must follow");
	// The folding comes from the language, and what is read later depends on it.
	require(keyword == u"language" || facts.Language != 0, u"a lexicon begins with its language");
	if (keyword == u"language") {
		const std::u16string_view number = tokens.front();
		int language = 0;
		// The digits behind 0x are hexadecimal: 0x0409 is 1033.
		require(number.starts_with(u"0x") && ParseNumber(number.substr(2), language, 16),
		        u"expected the number of the language, as 0x0409");
		lexicon.SetLanguage(language);
	} else if (keyword == u"letters") {
		for (const std::u16string_view letters : tokens) {
			for (const char16_t letter : expandRange(letters)) {
				// Both cases are added, so the text need list only one of them.
				lexicon.AlphabetCharacters.Add(letter);
				lexicon.AlphabetCharacters.Add(ToUpperCase(letter));
			}
		}
	} else if (keyword == u"joining") {
		// Taken as they stand: ".." makes no range here, unlike with letters and script.
		for (const std::u16string_view characters : tokens)
			std::ranges::copy(characters, std::back_inserter(lexicon.JoiningCharacters));
	} else if (keyword == u"script") {
		// Naming a script is what makes the lexicon unspaced, and Finish then collects no letter
		// sequences.
		facts.IsUnspaced = 1;
		for (const std::u16string_view characters : tokens)
			std::ranges::copy(expandRange(characters), std::back_inserter(lexicon.ScriptCharacters));
	} else if (keyword == u"vowels") {
		// appendTails uses them, so they have to stand above the paradigms that say "with".
		vowels = tokens.front();
	} else if (keyword == u"rank") {
		require(tokens.front() == u"lemmas" || tokens.front() == u"forms", u"expected lemmas or forms");
		facts.IsRankedByForms = tokens.front() == u"forms" ? 1 : 0;
	} else {
		fail(Format(u"\"%0\" begins nothing that a lexicon has", {keyword}));
	}
}

void CLexiconReader::readCategory(CTokens tokens)
{
	require(tokens.size() >= 2, u"a category needs a name and values");
	// Grammar values are sets of bits, so the layout of the bits must be settled before the first
	// of them is stored.
	require(lexicon.GrammarValues.empty() && paradigms.empty(), u"categories come before paradigms");
	const int category = static_cast<int>(lexicon.CategoryNames.size());
	const std::size_t count = tokens.size() - 1;

	// No category lies in two words.
	CCategoryBits bits{0, 0, static_cast<std::uint8_t>(count)};
	// A category starts right behind the one before it, in the same word if it fits.
	if (category > 0) {
		const CCategoryBits& previous = lexicon.CategoryBits.back();
		bits.Word = previous.Word;
		bits.FirstBit = static_cast<std::uint8_t>(previous.FirstBit + previous.Count);
	}
	// After a category with first bit 50 and 10 values, the next would begin at 60. With 6 values
	// it would end at 66, so it moves to bit 0 of the next word.
	if (bits.FirstBit + count > 64) {
		++bits.Word;
		bits.FirstBit = 0;
	}
	require(count <= 64 && bits.Word < 2, u"the categories have more than 128 values");

	require(categories.emplace(tokens.front(), category).second, u"a second category of this name");
	lexicon.CategoryNames.push_back(lexicon.AddText(tokens.front()));
	lexicon.CategoryBits.push_back(bits);
	int value = 0;
	for (std::u16string_view name : tokens.subspan(1)) {
		// Values are counted from 1, as 0 means that a category has no value; finishParadigm
		// relies on this.
		++value;
		if (name.ends_with(u'*')) { // a closed part of speech
			require(category == 0, u"only parts of speech are closed");
			name.remove_suffix(1);
			lexicon.Facts.front().ClosedPartsOfSpeech |= std::uint64_t{1} << value;
		}
		// addValue looks among the values first, so a value with the name of a category would hide
		// the category.
		require(values.emplace(name, CCategoryValue{category, value}).second &&
		            !categories.contains(std::u16string(name)),
		        Format(u"a second %0", {name}));
		// The names of all categories stand in one list; the counts in CategoryBits tell where
		// each category begins.
		lexicon.ValueNames.push_back(lexicon.AddText(name));
	}
}

bool CLexiconReader::addValue(CGrammarValue& result, std::u16string_view name) const
{
	const std::u16string key(name);
	if (const auto value = values.find(key); value != values.end()) {
		result.AddValue(value->second);
		return true;
	}
	const auto category = categories.find(key);
	if (category == categories.end())
		return false;
	// The name of a category stands for all its values, so that a form can be left open in it.
	for (int value = 1; value <= lexicon.CategoryBits[category->second].Count; ++value)
		result.AddValue({category->second, value});
	return true;
}

// Names with slashes between them.
bool CLexiconReader::addValues(CGrammarValue& result, std::u16string_view names) const
{
	// An empty text adds nothing and counts as success. On failure the names before the unknown
	// one are already in the result, so it must not be used.
	while (!names.empty()) {
		if (!addValue(result, takePart(names, u'/')))
			return false;
	}
	return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Paradigms

int CLexiconReader::findParadigm(std::u16string_view name) const
{
	// A paradigm gets its name entered only when it is finished, so its own rows can't refer to
	// it.
	const auto found = paradigmsByName.find(name);
	if (found == paradigmsByName.end())
		fail(Format(u"there is no paradigm \"%0\" above", {name}));
	return found->second;
}

// paradigm NAME [like PARADIGM [with TAIL TAIL-AFTER-VOWELS]] [productive] VALUES...
void CLexiconReader::startParadigm(CTokens tokens)
{
	require(!tokens.empty(), u"a paradigm needs a name");
	require(!paradigmsByName.contains(tokens.front()), u"a second paradigm of this name");
	auto paradigm = std::make_unique<CParadigm>();
	paradigm->LexicalValue = newValue();

	std::size_t next = 1;
	// The copy brings the cells and values of the other paradigm; rows below then replace cells or
	// add new ones.
	if (tokens.size() > 2 && tokens[1] == u"like") {
		*paradigm = *paradigms[findParadigm(tokens[2])];
		next = 3;
		if (tokens.size() > 5 && tokens[3] == u"with") {
			appendTails(*paradigm, tokens[4], tokens[5]);
			next = 6;
		}
	}
	if (next < tokens.size() && tokens[next] == u"productive") {
		paradigm->IsProductive = true;
		++next;
	} else {
		// Set in both cases, because the copy may have brought the mark along, and it is not
		// inherited.
		paradigm->IsProductive = false;
	}
	// Gathered apart from the copied values, so that what is named here replaces them instead of
	// being added to them.
	CGrammarValue lexicalValue = newValue();
	for (const std::u16string_view name : tokens.subspan(next))
		require(addValues(lexicalValue, name), Format(u"there is no grammar value \"%0\"", {name}));
	paradigm->LexicalValue.Replace(lexicalValue);

	// Set after the copy, which would have overwritten it.
	paradigm->Name = tokens.front();
	paradigms.push_back(std::move(paradigm));
	// Until a table head comes, there is one column without values, and a row has one ending.
	columns.assign(1, newValue());
	section = &CLexiconReader::readParadigmRow;
}

void CLexiconReader::appendTails(CParadigm& paradigm, std::u16string_view usual, std::u16string_view afterVowels) const
{
	for (CCell& cell : paradigm.Cells) {
		// With the vowel "a" and the tails "sja" and "s", the ending "la" becomes "las" and "l"
		// becomes "lsja". An empty ending takes the usual tail, as the stem is not known here, and
		// so do cells that came through another paradigm.
		const bool endsWithVowel = !cell.Added.empty() && vowels.find(cell.Added.back()) != std::u16string::npos;
		cell.Added += endsWithVowel && !cell.IsOfOtherParadigm ? afterVowels : usual;
	}
}

// The values of a row. A | between values makes two rows of it.
std::vector<CGrammarValue> CLexiconReader::readRowValues(CTokens names) const
{
	// Starts with one row without values, which each name then extends. "Masculine|Neuter
	// Genitive|Dative" makes four rows, while a slash in place of the | would keep both values in
	// one row.
	std::vector<CGrammarValue> rows(1, newValue());
	for (std::u16string_view name : names) {
		std::vector<CGrammarValue> extended;
		while (!name.empty()) {
			const std::u16string_view values = takePart(name, u'|');
			for (CGrammarValue row : rows) {
				require(addValues(row, values), Format(u"there is no grammar value \"%0\"", {values}));
				extended.push_back(row);
			}
		}
		rows = std::move(extended);
	}
	return rows;
}

void CLexiconReader::readParadigmRow(CTokens tokens)
{
	CParadigm& paradigm = *paradigms.back();
	// Names of values in a row must begin with a capital from A to Z, for this alone separates
	// them from the cells.
	const auto isName = [](std::u16string_view token) { return token.front() >= u'A' && token.front() <= u'Z'; };
	const std::size_t firstCell = std::ranges::find_if_not(tokens, isName) - tokens.begin();
	if (firstCell == tokens.size()) { // the head of a table
		columns.clear();
		// Each name is a column of its own, and of alternatives with | between them only the first
		// is used.
		for (std::size_t column = 0; column < tokens.size(); ++column)
			columns.push_back(readRowValues(tokens.subspan(column, 1)).front());
		return;
	}
	if (tokens.size() - firstCell == 1 && columns.size() > 1) // the table is over
		columns.assign(1, newValue());
	require(tokens.size() - firstCell == columns.size(), u"the row does not have an ending for each column");

	// Each cell belongs to what its row and column have in common.
	for (const CGrammarValue& row : readRowValues(tokens.first(firstCell))) {
		for (std::size_t column = 0; column < columns.size(); ++column) {
			CGrammarValue value = row;
			require(value.Narrow(columns[column]), u"row and column contradict each other");
			const std::u16string_view cells = tokens[firstCell + column];
			// New cells go to the end, so the first cell of a paradigm, the lemma, stays first.
			if (!replaceCells(paradigm, value, cells))
				std::ranges::move(readCells(value, cells), std::back_inserter(paradigm.Cells));
		}
	}
}

// Puts the new forms in the place of those that have the values; false when there are none.
bool CLexiconReader::replaceCells(CParadigm& paradigm, const CGrammarValue& value, std::u16string_view newCells) const
{
	std::vector<CCell> result;
	std::vector<CGrammarValue> replaced;
	for (CCell& cell : paradigm.Cells) {
		// A cell that is only partly covered by the values stays as it is.
		if (!cell.Values.IsWithin(value)) {
			result.push_back(std::move(cell));
		} else if (AddOnce(replaced, cell.Values)) {
			// The new forms take the narrower values of the old cell. If a row for the past meets
			// cells for past singular and past plural, both get the new forms. Several old cells
			// with equal values are variants of one form and are replaced once, where the first of
			// them stood.
			std::ranges::move(readCells(cell.Values, newCells), std::back_inserter(result));
		}
	}
	paradigm.Cells = std::move(result);
	return !replaced.empty();
}

// Forms of one place in the table, with commas between them. Each begins with its marks: ~ where another form is usual,
// ! where the word seldom has these values at all, + where the form stands in compounds only. A dash stands for the
// stem, each < for the stem without one more letter; a form without them is a whole word. A > continues the form
// through another paradigm, a = takes over the forms that have other values. A full stop says that there is no such
// form.
std::vector<CLexiconReader::CCell> CLexiconReader::readCells(const CGrammarValue& values,
                                                             std::u16string_view text) const
{
	std::vector<CCell> cells;
	// No cells at all; in replaceCells this takes the old ones away.
	if (text == u".")
		return cells;
	while (!text.empty()) {
		std::u16string_view form = takePart(text, u',');
		CCell cell;
		cell.Values = values;
		// Marks may be combined in any order, but only in front of the form.
		for (; !form.empty(); form.remove_prefix(1)) {
			if (form.front() == u'~')
				cell.Flags |= VF_Secondary;
			else if (form.front() == u'!')
				cell.Flags |= VF_Rare;
			else if (form.front() == u'+')
				cell.Flags |= FF_CompoundPartOnly;
			else
				break;
		}
		if (form.starts_with(u'=')) {
			// Only the values are kept here. The text can't be known before the word is inflected;
			// copySameForms fills it in then.
			cell.SameAs = newValue();
			require(addValues(cell.SameAs, form.substr(1)), Format(u"there is no grammar value \"%0\"", {form}));
			cells.push_back(std::move(cell));
			continue;
		}
		// To be decided before the dash is taken off.
		cell.IsWholeWord = !form.starts_with(u'-') && !form.starts_with(u'<');
		if (form.starts_with(u'-'))
			form.remove_prefix(1);
		// "<<ves" drops two letters and adds "ves": "knife" becomes "knives".
		for (; form.starts_with(u'<'); form.remove_prefix(1))
			++cell.Dropped;
		// To be asked first, since takePart removes the separator and leaves no trace of it.
		const bool isContinued = form.find(u'>') != std::u16string_view::npos;
		cell.Added = takePart(form, u'>');
		if (!isContinued) {
			cells.push_back(std::move(cell));
			continue;
		}
		// Makes one cell for each cell of the other paradigm whose values agree with these; those
		// that contradict are left out.
		for (const CCell& further : paradigms[findParadigm(form)]->Cells) {
			CCell& whole = cells.emplace_back(cell);
			if (!whole.Values.Narrow(further.Values)) {
				cells.pop_back();
				continue;
			}
			whole.SameAs = further.SameAs;
			whole.Flags |= further.Flags;
			whole.IsOfOtherParadigm = true;
			// What the other paradigm drops is taken from the letters added here first, and only
			// the rest from the stem. If "er" was added and 3 letters are dropped, both letters go
			// and the stem loses one more.
			const int droppedHere = std::min(further.Dropped, static_cast<int>(cell.Added.size()));
			whole.Dropped += further.Dropped - droppedHere;
			whole.Added.resize(cell.Added.size() - droppedHere);
			// A * repeats the last letter added here: "et" and "*ed" give "etted". If nothing was
			// added, the * stays for applyEnding, which knows the stem.
			for (const char16_t letter : further.Added)
				whole.Added += letter == u'*' && !cell.Added.empty() ? cell.Added.back() : letter;
		}
	}
	return cells;
}

void CLexiconReader::finishParadigm()
{
	// Called before each statement and at the end, so it must do nothing when no paradigm is open.
	if (section != &CLexiconReader::readParadigmRow)
		return;
	section = nullptr;
	CParadigm& paradigm = *paradigms.back();
	require(!paradigm.Cells.empty(), Format(u"the paradigm \"%0\" has no forms", {paradigm.Name}));
	// Category 0 is the part of speech.
	require(paradigm.LexicalValue.GetValue(0) != 0,
	        Format(u"the paradigm \"%0\" does not tell its part of speech", {paradigm.Name}));
	const CCell& lemma = paradigm.Cells.front();
	// readWord gets the stem by cutting this ending off the lemma, which would not work if the
	// form dropped or repeated letters.
	require(lemma.Dropped == 0 && lemma.Added.find(u'*') == std::u16string::npos,
	        Format(u"the first form of the paradigm \"%0\" is the lemma and can't change the stem", {paradigm.Name}));
	// Counted anew, because "like" may have copied the numbers of another paradigm.
	paradigm.ChangingLetters = 0;
	paradigm.HasWholeWords = false;
	for (const CCell& cell : paradigm.Cells) {
		const std::size_t repeated = cell.Added.find(u'*') != std::u16string::npos ? 1 : 0;
		paradigm.HasWholeWords |= cell.IsWholeWord;
		// How many letters at the end of the stem the forms depend on. Cells that drop 2 letters
		// and one with a * give 2, as the * looks at the last letter only.
		paradigm.ChangingLetters = std::max({paradigm.ChangingLetters, std::size_t(cell.Dropped), repeated});
	}
	// The index is also the number stored in inflections, so ParadigmNames has to keep the same
	// order.
	paradigmsByName.emplace(paradigm.Name, static_cast<int>(paradigms.size()) - 1);
	lexicon.ParadigmNames.push_back(lexicon.AddText(paradigm.Name));
}

// ---------------------------------------------------------------------------------------------------------------------
// Forms

std::u16string CLexiconReader::applyEnding(std::u16string_view stem, const CCell& cell) const
{
	if (cell.IsWholeWord)
		return cell.Added;
	// Without this check the subtraction below would wrap around.
	require(stem.size() >= static_cast<std::size_t>(cell.Dropped), u"the stem is too short for this paradigm");
	std::u16string text(stem.substr(0, stem.size() - cell.Dropped));
	for (const char16_t letter : cell.Added) {
		require(letter != u'*' || !stem.empty(), u"there is no letter to repeat");
		// The letter repeated is the last one of the whole stem, even if it was dropped: "stop"
		// with "*ing" gives "stopping".
		text += letter == u'*' ? stem.back() : letter;
	}
	return text;
}

// A form whose values contradict those of the lemma is none of its forms: an inanimate noun has no animate accusative.
std::vector<CLexiconReader::CFullForm>
CLexiconReader::inflect(const CParadigm& paradigm, const CGrammarValue& lexicalValue, std::u16string_view stem) const
{
	std::vector<CFullForm> forms;
	for (const CCell& cell : paradigm.Cells) {
		CGrammarValue value = lexicalValue;
		// Narrow leaves the values that word and cell have in common and is false if they
		// contradict each other.
		if (value.Narrow(cell.Values))
			forms.push_back({value, cell.Flags, applyEnding(stem, cell), cell.SameAs});
	}
	require(!forms.empty(), u"no form fits the values of the word");
	return forms;
}

std::vector<CLexiconReader::CFullForm> CLexiconReader::copySameForms(const std::vector<CFullForm>& forms) const
{
	std::vector<CFullForm> result;
	for (const CFullForm& form : forms) {
		// An empty value means that the form has a text of its own.
		if (form.SameAs == newValue()) {
			result.push_back(form);
			continue;
		}
		// For an accusative plural that is like the genitive, this is the genitive plural.
		CGrammarValue other = form.Values;
		other.Replace(form.SameAs);
		for (const CFullForm& source : forms) {
			// Sources must have their own text, so a reference to another reference finds nothing.
			// The copy keeps the values of the place it fills, but takes the flags of its source.
			// Several variants give several copies.
			if (source.SameAs == newValue() && source.Values.IsWithin(form.SameAs) && other.IsWithin(source.Values))
				result.push_back({form.Values, source.Flags, source.Text, source.SameAs});
		}
	}
	return result;
}

// VALUES=FORM,FORM: these forms replace all that have the values.
void CLexiconReader::addException(std::vector<CFullForm>& forms, std::u16string_view exception) const
{
	CGrammarValue value = newValue();
	const std::u16string_view names = takePart(exception, u'=');
	require(addValues(value, names), Format(u"there is no grammar value \"%0\"", {names}));

	// Remembers each set of values that was removed, for the new forms are entered once for each
	// of them.
	std::vector<CGrammarValue> places;
	std::erase_if(forms, [&](const CFullForm& form) {
		if (!form.Values.IsWithin(value))
			return false;
		AddOnce(places, form.Values);
		return true;
	});
	require(!places.empty(), Format(u"the paradigm has no form \"%0\"", {names}));
	if (exception == u".")
		return;
	while (!exception.empty()) {
		std::u16string_view text = takePart(exception, u',');
		std::uint32_t flags = 0;
		// One mark at most is read here.
		if (text.starts_with(u'~') || text.starts_with(u'!')) {
			flags = text.front() == u'~' ? VF_Secondary : VF_Rare;
			text.remove_prefix(1);
		}
		const bool isContinued = text.find(u'>') != std::u16string_view::npos;
		const std::u16string stem(takePart(text, u'>'));
		for (const CGrammarValue& place : places) {
			if (!isContinued) {
				// Without a > the text is the whole form; a dash has no meaning here.
				forms.push_back({place, flags, stem, newValue()});
				continue;
			}
			for (const CCell& cell : paradigms[findParadigm(text)]->Cells) {
				// Only cells that cover the whole place are used; readCells, in contrast, narrows
				// the values.
				if (place.IsWithin(cell.Values))
					forms.push_back({place, flags | cell.Flags, applyEnding(stem, cell), cell.SameAs});
			}
		}
	}
}

std::uint32_t CLexiconReader::addInflection(int paradigm, const CGrammarValue& lexicalValue,
                                            const std::vector<CFullForm>& forms, std::size_t stemLength,
                                            bool isProductive)
{
	const auto share = [](const CFullForm& form) {
		return (form.Flags & (VF_Secondary | VF_Rare | FF_CompoundPartOnly)) == 0 ? 1.0F : 1.0F / UsualFormToRareForm;
	};
	// The weights of an inflection add up to 1. Two usual forms and a rare one have 2.1 shares, so
	// they get about 0.476, 0.476 and 0.048.
	float shares = 0;
	for (const CFullForm& form : forms)
		shares += share(form);

	CInflection inflection{};
	inflection.Paradigm = static_cast<std::uint16_t>(paradigm);
	inflection.LexicalValue = lexicon.AddGrammarValue(lexicalValue);
	inflection.PartOfSpeech = static_cast<std::uint16_t>(lexicalValue.GetValue(0));
	for (const CFullForm& form : forms) {
		// Each form must begin with the same stemLength letters, since they are cut off unseen.
		const std::u16string_view ending = std::u16string_view(form.Text).substr(stemLength);
		lexicon.AddForm(ending, form.Values, form.Flags, share(form) / shares);
	}
	// Has to follow the calls of AddForm at once, because the inflection takes the forms added
	// since the last one.
	return lexicon.AddInflection(inflection, isProductive);
}

std::uint32_t CLexiconReader::findInflection(int paradigm, const CGrammarValue& lexicalValue,
                                             std::u16string_view stemEnd)
{
	// The key has the paradigm, the bits of the values and the changing letters. The first two
	// have a fixed length, so different keys can't run together into the same text.
	std::u16string key(1, static_cast<char16_t>(paradigm));
	key.append(reinterpret_cast<const char16_t*>(lexicalValue.Bits().data()), sizeof(lexicalValue.Bits()) / 2);
	key += stemEnd;
	const auto [known, isNew] = inflections.emplace(std::move(key), 0);
	if (isNew) {
		// Inflects only the end of the stem, so the results are complete endings. "stop" and
		// "drop" in a paradigm that doubles the last letter both have the end "p" and share
		// endings like "p" and "pping"; their stems are "sto" and "dro".
		const std::vector<CFullForm> forms = copySameForms(inflect(*paradigms[paradigm], lexicalValue, stemEnd));
		known->second = addInflection(paradigm, lexicalValue, forms, 0, paradigms[paradigm]->IsProductive);
	}
	return known->second;
}

// ---------------------------------------------------------------------------------------------------------------------
// Words

// LEMMA PARADIGM [FREQUENCY] VALUES... VALUES=FORMS...
void CLexiconReader::readWord(CTokens tokens)
{
	require(tokens.size() >= 2, u"a word needs a paradigm");
	const std::u16string_view text = tokens.front();
	require(text.size() <= MaximumWordLength, u"the word is too long");
	const int number = findParadigm(tokens[1]);
	const CParadigm& paradigm = *paradigms[number];
	// The first cell is the lemma, as finishParadigm has made sure.
	const std::u16string_view lemmaEnding = paradigm.Cells.front().Added;
	require(text.ends_with(lemmaEnding),
	        Format(u"\"%0\" does not end in \"%1\", as the paradigm \"%2\" asks", {text, lemmaEnding, paradigm.Name}));
	const std::u16string_view stem = text.substr(0, text.size() - lemmaEnding.size());

	double frequency = 1;
	CGrammarValue lexicalValue = paradigm.LexicalValue;
	std::vector<std::u16string_view> exceptions;
	// Tokens are told apart by their look: with a = they are exceptions, numbers are the
	// frequency, and the rest are grammar values.
	for (const std::u16string_view token : tokens.subspan(2)) {
		if (token.find(u'=') != std::u16string_view::npos) {
			exceptions.push_back(token);
		} else if (!ParseNumber(token, frequency)) {
			CGrammarValue value = newValue();
			require(addValues(value, token), Format(u"there is no grammar value \"%0\"", {token}));
			lexicalValue.Replace(value);
		}
	}
	require(frequency > 0, u"a frequency is above 0");

	CLemma lemma{};
	lemma.Length = static_cast<std::uint16_t>(text.size());
	lemma.Frequency = static_cast<float>(frequency);
	// The usual case: the word differs from others of its paradigm only in letters that no form
	// touches, so the inflection can be shared.
	if (exceptions.empty() && !paradigm.HasWholeWords && stem.size() >= paradigm.ChangingLetters) {
		lemma.StemLength = static_cast<std::uint16_t>(stem.size() - paradigm.ChangingLetters);
		lemma.Inflection = findInflection(number, lexicalValue, stem.substr(lemma.StemLength));
	} else {
		// Otherwise the forms are written out in full, and the word gets an inflection of its own.
		std::vector<CFullForm> forms = inflect(paradigm, lexicalValue, stem);
		for (const std::u16string_view exception : exceptions)
			addException(forms, exception);
		// After the exceptions, so that a form taken over from another one follows an exception
		// made for that one.
		forms = copySameForms(forms);
		// The stem is what the lemma and all forms begin with. For "go", "goes" and "went" that is
		// nothing, and each ending is a whole word.
		std::size_t common = text.size();
		for (CFullForm& form : forms) {
			const std::size_t length = CommonPrefixLength(text, form.Text);
			// Losing the last letter of the stem is no change of it: "make" and "making" share 3
			// letters of 4. "sing" and "sang" share 1, so "sang" is marked.
			if (length + 1 < stem.size())
				form.Flags |= VF_ChangedStem;
			common = std::min(common, length);
		}
		// AddInflection takes the first form for the lemma, but exceptions were put at the end.
		// The others keep their order.
		std::stable_partition(forms.begin(), forms.end(), [&](const CFullForm& form) { return form.Text == text; });
		require(forms.front().Text == text, u"no form is the lemma itself");
		lemma.StemLength = static_cast<std::uint16_t>(common);
		// Not productive, whatever the paradigm says: an irregular word is no model for unknown
		// ones.
		lemma.Inflection = addInflection(number, lexicalValue, forms, common, false);
	}
	lemma.Text = lexicon.AddText(text).First;
	lexicon.Words.Records.push_back(lemma);
}

// numbers digits PARADIGM / numbers Roman PARADIGM
void CLexiconReader::readNumbers(CTokens tokens)
{
	require(tokens.size() == 2 && (tokens[0] == u"digits" || tokens[0] == u"Roman"),
	        u"expected digits or Roman, and a paradigm");
	// With an empty stem the forms are bare endings, to be put behind any number.
	const int paradigm = findParadigm(tokens[1]);
	CLexiconFacts& facts = lexicon.Facts.front();
	(tokens[0] == u"digits" ? facts.ArabicNumbers : facts.RomanNumbers) =
		findInflection(paradigm, paradigms[paradigm]->LexicalValue, {});
}

// LEFT JOINT RIGHT [agreeing CATEGORIES...] [head-first]: the joint is a + or the character between the words. A +
// before the left part asks for a form that stands in compounds only.
void CLexiconReader::readCompoundRule(CTokens tokens)
{
	require(tokens.size() >= 3 && tokens[1].size() == 1, u"expected two parts and what joins them");
	const bool isLeftPartOnly = tokens[0].starts_with(u'+');
	// A joint of + means that nothing stands between the parts, which is stored as 0.
	const char16_t joiningCharacter = tokens[1] == u"+" ? u'\0' : tokens[1].front();
	CGrammarValue left = newValue(), right = newValue();
	require(addValues(left, tokens[0].substr(isLeftPartOnly ? 1 : 0)) && addValues(right, tokens[2]),
	        u"unknown grammar values");
	// The second part is the head unless the line says otherwise. The last field is set by
	// findRulesForCompounds, when all values are known.
	CStoredCompoundRule rule{left.Bits(), right.Bits(), 0, CH_Second, joiningCharacter, isLeftPartOnly, false};
	for (const std::u16string_view token : tokens.subspan(3)) {
		if (token == u"head-first") {
			rule.Head = CH_First;
		} else if (token != u"agreeing") {
			// The word "agreeing" itself is skipped; every other token must be a category, which
			// gets the bit of its number.
			const auto category = categories.find(std::u16string(token));
			require(category != categories.end(), Format(u"there is no category \"%0\"", {token}));
			rule.AgreeingCategories |= std::uint64_t{1} << category->second;
		}
	}
	lexicon.CompoundRules.push_back(rule);
}

// WRONG RIGHT: a lemma of the words above, which the wrong one is inflected like; or several words for one.
// An underscore in the wrong one is a space.
void CLexiconReader::readMistake(CTokens tokens)
{
	require(tokens.size() >= 2, u"expected what is wrong and what is right");
	std::u16string wrong(tokens[0]);
	// Tokens are split at spaces, so a wrong spelling in two words needs another sign between
	// them.
	std::ranges::replace(wrong, u'_', u' ');
	std::u16string right(tokens[1]);
	for (const std::u16string_view word : tokens.subspan(2))
		(right += u' ') += word;

	const auto add = [&](const CLemma& meant, const CTextPlace& rightStem, std::size_t endingLength) {
		require(wrong.size() >= endingLength, u"the two words end differently");
		// The wrong word takes over the inflection and frequency of the right one. Its stem is
		// what remains before an ending of the same length: if "receive" has the stem "receiv",
		// "recieve" gets "reciev".
		CMistake mistake{meant, rightStem};
		mistake.Text = lexicon.AddText(wrong).First;
		mistake.Length = static_cast<std::uint16_t>(wrong.size());
		mistake.StemLength = static_cast<std::uint16_t>(wrong.size() - endingLength);
		lexicon.Mistakes.Records.push_back(mistake);
	};
	// Several words have no lemma to be inflected like. They use the paradigm named "phrase",
	// which must stand above, and the whole wrong text is the stem.
	if (tokens.size() > 2) {
		CLemma phrase{};
		phrase.Inflection =
			findInflection(findParadigm(u"phrase"), paradigms[findParadigm(u"phrase")]->LexicalValue, {});
		add(phrase, lexicon.AddText(right), 0);
		return;
	}
	bool isKnown = false;
	// The same spelling may belong to several lemmas, such as a noun and a verb; each gives a
	// mistake with its own inflection.
	for (const CLemma& lemma : lexicon.Words.Records) {
		if (lexicon.TextOf(lemma) != right)
			continue;
		isKnown = true;
		add(lemma, {lemma.Text, lemma.StemLength}, lemma.Length - lemma.StemLength);
	}
	require(isKnown, Format(u"\"%0\" is no lemma of the words above", {right}));
}

// Letters that are easily taken for each other, as ie=ei.
void CLexiconReader::readConfusions(CTokens tokens)
{
	for (std::u16string_view token : tokens) {
		// What remains in the token after this is the other side.
		const std::u16string_view first = takePart(token, u'=');
		require(!first.empty() && !token.empty(), u"expected letters with a = between them");
		const CTextPlace one = lexicon.AddText(first), other = lexicon.AddText(token);
		// Entered both ways: ie=ei lets "ie" stand for "ei" and "ei" for "ie".
		confusions->push_back({one, other});
		confusions->push_back({other, one});
	}
}

} // namespace Morphology

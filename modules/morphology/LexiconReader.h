#pragma once

#include "modules/morphology/LexiconBuilder.h"

#include <memory>

namespace Morphology {

// Makes of a text the bytes of a compiled lexicon. resources/English.lexicon explains the format of the text at its
// beginning. Whatever is wrong there is an ERR_BAD_LEXICON with the file, the line and the reason.
std::vector<std::byte> CompileLexicon(std::u16string_view textFile);

class CLexiconReader {
public:
	CLexiconReader(std::u16string_view fileName, CLexiconBuilder& lexicon) : fileName(fileName), lexicon(lexicon) {}

	void Read();

private:
	using CTokens = std::span<const std::u16string_view>;

	// An ending as a paradigm writes it: letters to take away from the stem, then letters to add, among which a *
	// repeats the last letter that the stem had.
	struct CCell {
		CGrammarValue Values;
		std::uint32_t Flags = 0;
		int Dropped = 0;
		std::u16string Added;
		bool IsWholeWord = false;       // and not an ending
		bool IsOfOtherParadigm = false; // as the endings of participles are
		CGrammarValue SameAs;           // the form of these values serves here, too; nothing is added then
	};
	struct CParadigm {
		std::u16string Name;
		CGrammarValue LexicalValue;
		bool IsProductive = false;
		std::vector<CCell> Cells;        // the first one is the lemma
		std::size_t ChangingLetters = 0; // at the end of the stem: those that some ending drops or repeats
		bool HasWholeWords = false;
	};
	struct CFullForm {
		CGrammarValue Values;
		std::uint32_t Flags;
		std::u16string Text;
		CGrammarValue SameAs;
	};

	const std::u16string fileName;
	CLexiconBuilder& lexicon;
	int line = 0;

	std::unordered_map<std::u16string, CCategoryValue> values;
	std::unordered_map<std::u16string, int> categories;
	std::vector<std::unique_ptr<CParadigm>> paradigms;
	std::unordered_map<std::u16string_view, int> paradigmsByName;
	std::unordered_map<std::u16string, std::uint32_t> inflections; // by paradigm, lexical value and changing letters
	std::u16string vowels;

	void (CLexiconReader::*section)(CTokens) = nullptr; // what an indented line belongs to
	std::vector<CGrammarValue> columns;
	std::vector<CStoredConfusion>* confusions = nullptr;

	[[noreturn]] void fail(std::u16string_view what) const;
	void require(bool condition, std::u16string_view what) const
	{
		if (!condition)
			fail(what);
	}

	void readStatement(CTokens tokens);
	void readLetters(std::u16string_view keyword, CTokens tokens);
	void readCategory(CTokens tokens);
	void readNumbers(CTokens tokens);

	void startParadigm(CTokens tokens);
	void readParadigmRow(CTokens tokens);
	bool replaceCells(CParadigm& paradigm, const CGrammarValue& value, std::u16string_view newCells) const;
	std::vector<CGrammarValue> readRowValues(CTokens names) const;
	std::vector<CCell> readCells(const CGrammarValue& values, std::u16string_view text) const;
	void appendTails(CParadigm& paradigm, std::u16string_view usual, std::u16string_view afterVowels) const;
	void finishParadigm();
	int findParadigm(std::u16string_view name) const;

	void readWord(CTokens tokens);
	void readCompoundRule(CTokens tokens);
	void readMistake(CTokens tokens);
	void readConfusions(CTokens tokens);

	std::u16string applyEnding(std::u16string_view stem, const CCell& cell) const;
	std::vector<CFullForm> inflect(const CParadigm& paradigm, const CGrammarValue& lexicalValue,
	                               std::u16string_view stem) const;
	void addException(std::vector<CFullForm>& forms, std::u16string_view exception) const;
	std::vector<CFullForm> copySameForms(const std::vector<CFullForm>& forms) const;
	std::uint32_t addInflection(int paradigm, const CGrammarValue& lexicalValue, const std::vector<CFullForm>& forms,
	                            std::size_t stemLength, bool isProductive);
	std::uint32_t findInflection(int paradigm, const CGrammarValue& lexicalValue, std::u16string_view stemEnd);

	bool addValue(CGrammarValue& result, std::u16string_view name) const;
	bool addValues(CGrammarValue& result, std::u16string_view names) const;
	CGrammarValue newValue() const { return CGrammarValue(lexicon.CategoryBits); }
};

} // namespace Morphology

#pragma once

#include "foundation/XmlLog.h"
#include "lexical/analysis/ProperNameSegmentBuilder.h"

// Finds the names that the dictionary lacks, and known words that are used as names. Its evidence: capitals that
// neither the word nor its sentence accounts for, titles beside a word, and the names found elsewhere in the text.
class CProperNamesFinder {
public:
	// The log may be none.
	CProperNamesFinder(const CSemanticDictionary& dictionary, CLexicalStructure& structure, CXmlLog* log);

	void SearchFormattedNames();
	void SearchProperNames();

private:
	using CFragment = CCapitalizedTextFragment;
	struct CFoundName {
		CArray<CLexicalSegment*> Segments;
		int OtherOccurrences = 0; // of its lemma, outside of names
	};

	const CSemanticDictionary& dictionary;
	CLexicalStructure& structure;
	CXmlLog* const log;
	std::optional<CProperNameSegmentBuilder> builder; // made for the first name
	CStringMap<CFoundName> foundNames;                // by their normalised texts
	CStringSet namePrefixes;                          // how they begin: lemmas with spaces between them

	CProperNameSegmentBuilder& getBuilder();

	void AddSingleWordNames(std::span<const CFragment> fragments);
	void addSingleWordName(const CFragment& fragment);
	void AddMultiWordNames(const CFragment& fragment);
	void cutFirstWord(const CFragment& fragment);
	bool BreakFragment(const CFragment& fragment);
	bool breakBefore(const CFragment& fragment, int index);
	void convertUnknownWords(std::span<const CFragment> fragments);

	bool IsKnownName(const CFragment& fragment) const;
	void AddName(const CFragment& fragment);
	void rememberName(const CFragment& fragment, CLexicalSegment* name);

	void countOtherOccurrences();
	void CalculateContextProperNameQualities();

	void logFragments(std::u16string_view name, std::span<const CFragment> fragments) const;
	CXmlLogNodeScope openNode(std::u16string_view name, std::u16string_view title, const CFragment& fragment) const;
	void logParts(const CFragment& whole, std::initializer_list<const CFragment*> parts) const;
};

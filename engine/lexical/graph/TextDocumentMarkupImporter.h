#pragma once

#include "context/TextMarkup.h"
#include "sembra/TextDocument.h"

// Reads what the attributes of a document say about the analysis of a stretch of it.
class CTextDocumentMarkupImporter {
public:
	// The base stands for position 0 of the markup.
	CTextDocumentMarkupImporter(const Text::ITextPosition& begin, const Text::ITextPosition& end,
	                            const Text::ITextPosition& base)
		: document(begin.GetDocument()), begin(begin), end(end), base(base.GetOffset())
	{
	}

	// Replaces the markup, and blanks what is invisible in the text of the stretch. Without a dictionary nothing is
	// known about classes and slots. Rules for other languages don't count.
	void Import(CTextMarkup& markup, CUnicodeString& text, const CSemanticDictionary* dictionary) const;

private:
	const Text::ITextDocument& document;
	const Text::ITextPosition& begin;
	const Text::ITextPosition& end;
	const int base;

	class CItemCollector;

	template <class TAttribute, class TDescribe>
	void addItems(CItemCollector& items, std::u16string_view name, TDescribe describe) const;
	void addRules(CItemCollector& items, const CSemanticDictionary& dictionary) const;
	void addLabels(CItemCollector& items) const;
	void addParents(CItemCollector& items) const;
	void blankInvisibleText(CUnicodeString& text) const;
};

// The classes that a rule names, as numbers of the dictionary, which may not know all of them.
CArray<std::int32_t> FindClasses(const TextAttributes::ITextRuleWithClassId& rule,
                                 const CSemanticDictionary& dictionary);
// The same for the classes that the document prefers. A list for another language says nothing.
CArray<std::int32_t> FindPreferredClasses(const Text::ITextDocument& document, const CSemanticDictionary& dictionary);

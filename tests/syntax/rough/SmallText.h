/*
 * Provides a tiny language and texts in it, from which tests build lexical graphs without a real
 * dictionary. CSmallLanguage fills a description and compiles it once complete; CSmallText splits
 * a string into segments and looks their lexemes up in that dictionary. Tests may then add
 * segments or change lexemes, and call Graph or Build last, since both read the segments as they
 * are at the time of the call. Punctuators are sets of bits, numbered by the place of their sign
 * in Signs.
 */
#pragma once

#include "dictionary/forms/Punctuator.h"
#include "lexical/graph/LexicalGLDImpl.h"
#include "lexical/graph/LexicalStructure.h"
#include "support/CompiledDictionary.h"
#include "syntax/rough/GenericLexicalStructure.h"

// A language whose punctuators are called as they are written: " " between words, "+" inside of them, and "?" for a
// comma that was left out. Quotes are ignorable brackets and take a comma along; parentheses are brackets that count.
class CSmallLanguage {
public:
	CSmallLanguage()
	{
		using enum TGrammarCategoryKind;
		Description.Grammar.AddCategory({u"Case", Morphological, {u"Nominative", u"Genitive"}, u"Nominative"});
		Description.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}, u"Singular"});
		for (const char16_t sign : Signs)
			Description.Punctuators.Add({.Name = {sign}, .Forms = {{sign}}, .IsIgnorable = sign == u'.'});
		// These numbers are places in Signs, as the punctuators were added in that order: 0 is the
		// space, 1 "+", 2 "?" and 3 "-". Reordering Signs means changing them too.
		Description.Header.EmptyPunctuator = 0;
		Description.Header.CompositeJoinPunctuator = 1;
		Description.Header.SentenceBreakPunctuator = 2;
		Description.Header.HyphenPunctuator = 3;
		for (const std::u16string_view lemma : {u"cat", u"dog", u"catdog", u"#Hyphenoid"})
			Description.Lexemes.Add({.Lemma = std::u16string(lemma)});
		// Quotation and Parenthesis find the constructions by index, so the order of these two
		// calls matters.
		Description.BracketedConstructions.Add({.Name = u"Quotation",
		                                        .Content = u"Word+",
		                                        .LeftBracket = u"\"",
		                                        .RightBracket = u"\"",
		                                        .Lexeme = &Description.Lexemes.Add({.Lemma = u"#IgnorableBrackets"}),
		                                        .RightAbsorbedPunctuators = Set(u",")});
		Description.BracketedConstructions.Add({.Name = u"Parenthesis",
		                                        .Content = u"Word+",
		                                        .LeftBracket = u"(",
		                                        .RightBracket = u")",
		                                        .LeftAbsorbedPunctuators = Set(u"-")});
		dictionary.emplace(Description);
	}

	const CSemanticDictionary& Dictionary() const { return **dictionary; }
	const CBracketedConstruction* Quotation() const { return Dictionary().BracketedConstructions()[0]; }
	const CBracketedConstruction* Parenthesis() const { return Dictionary().BracketedConstructions()[1]; }

	static std::uint32_t Set(std::u16string_view signs)
	{
		// Each sign has to occur in Signs, as the place found is used as a shift. "," is at place
		// 4 and gives 16.
		std::uint32_t set = 0;
		for (const char16_t sign : signs)
			set |= 1u << Signs.find(sign);
		return set;
	}
	static std::string Text(std::uint32_t punctuators)
	{
		// Turns a set back into signs, in the order of Signs and not of the text that the set came
		// from: the set of ",-" gives "-,".
		std::string text;
		for (std::size_t i = 0; i < Signs.size(); ++i) {
			if ((punctuators >> i & 1) != 0)
				text += static_cast<char>(Signs[i]);
		}
		return text;
	}

	DictionaryWriter::CDictionary Description{1033};

private:
	static constexpr std::u16string_view Signs = u" +?-,\"'.():";

	std::optional<CCompiledDictionary> dictionary;
};

// A text that is read as words, one for each run of letters, and separators of one character. Tests add what else it
// may be, and then look at it as syntactic analysis does.
class CSmallText {
public:
	// Positions do not start at 0, so an index into the string and a position in Lexical differ by
	// 10.
	static constexpr int Begin = 10;

	CLexicalStructure Lexical;

	CSmallText(const CSmallLanguage& language, std::u16string_view text)
		: Lexical(Begin, CEngineTextWithFormatting(text), 1033), language(language)
	{
		// Only characters from "a" up form words. A capital or a digit would become a punctuator,
		// and Set has no place for it, so texts keep to small letters and Signs.
		const auto isLetter = [&](std::size_t index) { return index < text.size() && text[index] >= u'a'; };
		for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
			// Grows only from a letter, so a separator stays one character long: "cat, dog" gives
			// 0 to 3, 3 to 4, 4 to 5 and 5 to 8.
			for (end = begin + 1; isLetter(begin) && isLetter(end);)
				++end;
			const auto kind = isLetter(begin)       ? TLexicalSegmentKind::Word
			                  : text[begin] == u' ' ? TLexicalSegmentKind::Space
			                                        : TLexicalSegmentKind::Punctuator;
			Add(kind, static_cast<int>(begin), static_cast<int>(end));
		}
	}

	// Counted from the begin of the text.
	CLexicalSegment& Add(TLexicalSegmentKind kind, int begin, int end)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, Begin + begin, Begin + end);
		segment->Text = Lexical.GetText(segment->Begin, segment->End);
		if (kind == TLexicalSegmentKind::Punctuator)
			segment->Punctuators = CSmallLanguage::Set(segment->Text);
		else
			SetLexemes(*segment, segment->Text);
		// Taken before the move; the segment itself stays where it is on the heap, so the
		// reference holds.
		CLexicalSegment& added = *segment;
		Lexical.AddSegment(std::move(segment));
		return added;
	}
	void SetLexemes(CLexicalSegment& segment, std::u16string_view lemma) const
	{
		segment.Lexemes.clear();
		language.Dictionary().FindLexemesByText(lemma, segment.Lexemes);
		// Keeps one quality for each lexeme, however many the lemma finds.
		segment.LexemeQualities.resize(segment.Lexemes.size());
	}
	CLexicalSegment& At(int begin, int index = 0) { return *Lexical.GetOutgoing(Begin + begin)[index]; }

	CPtr<SembraEngine::ILexicalGLD> Graph() const
	{
		return CLexicalGLDImpl::BuildFromLexicalStructure({.Structure = Lexical,
		                                                   .Dictionary = &language.Dictionary(),
		                                                   .ExportGrammemes = true,
		                                                   .UseDictionaryIds = true},
		                                                  Lexical.GetBegin(), Lexical.GetEnd(), AllSegmentTypesMask);
	}
	std::unique_ptr<CGenericLexicalStructure> Build() const
	{
		return std::make_unique<CGenericLexicalStructure>(*Graph(), language.Dictionary());
	}

private:
	// Not owned: the language has to outlive the text.
	const CSmallLanguage& language;
};

inline const CSmallLanguage& SmallLanguage()
{
	// Made on the first call and then shared by all callers, hence const.
	static const CSmallLanguage language;
	return language;
}

/*
 * Checks that FindHyphenoids puts a phrase over words joined by hyphens, and leaves it out where a
 * known segment already covers the chain. The fixture describes just the blank, the hyphen and the
 * #Hyphenoid lexeme; each test compiles that and runs the search over the whole structure.
 */
#include "lexical/sentences/Hyphenoids.h"

#include "support/CompiledDictionary.h"
#include "support/MarkedText.h"
#include "support/PlainText.h"

namespace {

class Hyphenoids : public testing::Test {
protected:
	DictionaryWriter::CDictionary description{1033};

	Hyphenoids()
	{
		description.Header.EmptyPunctuator = description.Punctuators.Add({.Name = u"Blank"}).Number;
		description.Header.HyphenPunctuator = description.Punctuators.Add({.Name = u"Hyphen", .Forms = {u"-"}}).Number;
		description.Lexemes.Add({.Lemma = u"#Hyphenoid"});
	}
};

TEST_F(Hyphenoids, JoinWords)
{
	const CCompiledDictionary dictionary(description);
	for (const std::u16string_view marked : {
			 // A hyphen joins only if it touches a word on both sides, so `cat -dog` and `cat-
			 // dog` stay apart. Three parts make one phrase, not two.
			 u"a <cat-dog> b.",
			 u"<cat-and-dog>, b.",
			 u"a cat -dog cat- dog.",
			 u"a <cat-dog>. <b-c>.",
		 }) {
		CPlainText text(RemoveMarks(marked), &*dictionary);
		FindHyphenoids(text.Structure, *dictionary, {text.Structure.GetBegin(), text.Structure.GetEnd()});
		EXPECT_EQ(MarkPhrases(text.Structure), Utf8Str(marked));
	}
}

// One word over the whole chain does for two parts; a number does for any.
TEST_F(Hyphenoids, AreLeftOutWhereTheWholeIsKnown)
{
	using enum TLexicalSegmentKind;
	const CCompiledDictionary dictionary(description);
	const struct {
		std::u16string_view Text;
		TLexicalSegmentKind Whole;
		bool IsFound;
	} cases[] = {{u"cat-dog.", Word, false}, {u"cat-a-dog.", Word, true}, {u"cat-a-dog.", Number, false}};
	for (const auto& [plain, whole, isFound] : cases) {
		CPlainText text(plain, &*dictionary);
		CLexicalStructure& structure = text.Structure;
		// Leaves out the full stop, so that the segment covers exactly the chain.
		const int end = structure.GetEnd() - 1;
		// Has to be there before the search, which looks at what already spans the chain.
		structure.AddSegment(std::make_unique<CLexicalSegment>(whole, structure.GetBegin(), end));
		FindHyphenoids(structure, *dictionary, {structure.GetBegin(), structure.GetEnd()});
		EXPECT_EQ(structure.HasSegmentOfKind(BracketedPhrase, structure.GetBegin(), end), isFound) << Utf8Str(plain);
	}
}

} // namespace

/*
 * Writes the classes, lexemes and syntactic paradigm levels of each sample dictionary to a log,
 * reads the log back as a tree of elements, and compares the element counts with the dictionary.
 * It then looks up the paradigms for each meaning of each lexeme. Both halves run once for each
 * language.
 */
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "support/LogText.h"

namespace {

// Whatever a dictionary has can be shown, and read again from the log.
TEST(SampleLanguages, AppearWholeInTheDebugLog)
{
	for (const std::uint16_t language : {0x0409, 0x0419}) {
		const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
		const auto writeAll = [&](CXmlLog& log) {
			for (const CSemanticClass* const semanticClass : dictionary->Classes())
				WriteSemanticClass(log, semanticClass);
			for (const CLexeme* const lexeme : dictionary->Lexemes())
				WriteLexeme(log, lexeme);
			for (const CSyntParadigm* const paradigm : dictionary->SyntParadigms()) {
				for (const CSyntParadigmLevel* const level : paradigm->GetUniversalLevels())
					WriteSyntParadigmLevel(log, level);
				for (const CSyntParadigmLevel* const level : paradigm->GetLexicalLevels())
					WriteSyntParadigmLevel(log, level);
			}
		};
		const CLogElement root = WriteToLog(writeAll, 1);

		const auto count = [&](std::string_view name) {
			// Looks at the direct children of the root, so an element nested in another one is not
			// counted.
			return std::ranges::count(root.Children, name, &CLogElement::Name);
		};
		EXPECT_GT(count("SemanticClass"), 100);
		EXPECT_EQ(count("SemanticClass"), dictionary->Classes().Count());
		EXPECT_EQ(count("Lexeme"), dictionary->Lexemes().Count());
		EXPECT_GT(count("SyntParadigmLevel"), 3);

		// Every word can stand in a sentence.
		CArray<const CSyntParadigm*> paradigms;
		for (const CLexeme* const lexeme : dictionary->Lexemes()) {
			for (const std::int32_t meaning : lexeme->GetLexicalVariants()) {
				// The array is shared by all the meanings, so a size of one also relies on the
				// call replacing what the last one left there.
				CSyntParadigm::FindParadigmsForClass(*dictionary->GetClass(meaning), nullptr, {}, paradigms);
				EXPECT_EQ(paradigms.size(), 1u) << Utf8Str(lexeme->GetLemma());
			}
		}
	}
}

} // namespace

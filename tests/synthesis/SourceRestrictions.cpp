/*
 * Checks that a grammatical category asked for by a translated source rule narrows the value of a
 * synthesized word. The request is a mask of 32-bit parts tied to the ID of the root, and it has
 * to fit the size of the category.
 */
#include "hypotheses/HypothesisTest.h"
#include "semantics/translations/AnalysisTranslations.h"

using SourceRestrictions = CHypothesisTest;

// The grammemes that a rule of the source language has asked for, by an older dictionary in the second case.
TEST_F(SourceRestrictions, NarrowACategoryThatTheRuleKnows)
{
	std::vector<std::u16string> grammemes;
	// Forty grammemes need two parts of a mask, since one holds 32.
	for (int i = 0; i < 40; ++i)
		grammemes.push_back(u"Kind" + std::u16string(UnicodeStr(i)));
	const TGrammarCategory kind =
		grammar.Grammar.AddCategory({u"Kind", TGrammarCategoryKind::Morphological, grammemes});
	make("cat");
	const std::int32_t id =
		DictionaryWriter::CDebugInformation::IdOfName(TDictionaryObjectType::GrammarCategoryInfo, u"Kind");
	const auto restrict = [&](std::initializer_list<std::uint32_t> mask) {
		CRuleTranslation request = {CRuleTranslation::TKind::GrammarCategory, id};
		for (const std::uint32_t part : mask)
			request.Mask.push_back(part);
		CAnalysisTranslations translations;
		translations.RuleTranslations.Add(tree->Root->ID, std::move(request));
		const CSourceSentenceInfo info = {.LeftContext = context.LeftContext(), .Translations = &translations};
		CGrammarValueSet value;
		CSynthesizer(*tree, info, context.GetGrammarValueConvertor(English))
			.ApplySourceGrammarRestrictions(*tree->Root, value);
		// The value starts out unrestricted, so a full category means that the request was
		// ignored.
		return value.IsCategoryFull(kind) ? "any" : Utf8Str(value.GetCategoryText(kind));
	};
	// Bit 1 is the second grammeme, Kind1, as the names count from 0.
	EXPECT_EQ(restrict({0b10, 0}), "Kind1");
	// The same bit in a mask of one part is too short for forty grammemes and restricts nothing.
	EXPECT_EQ(restrict({0b10}), "any");
}

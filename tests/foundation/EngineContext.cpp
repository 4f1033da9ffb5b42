#include "foundation/EngineContext.h"

#include "foundation/Constants.h"
#include "support/LanguagePair.h"
#include "syntactic_models/QualityCalculator.h"

namespace {

class CEngineContexts : public testing::Test {
protected:
	CLanguagePair languages;
	CEngineContext context;

	void SetUp() override { languages.Write(); }
};

TEST_F(CEngineContexts, AnswerForTheirLanguages)
{
	context.SetLanguages(English, Russian);
	context.LoadSettings({});
	for (const std::uint16_t language : {English, Russian}) {
		EXPECT_EQ(context.GetDictionary(language).GetLanguage(), language);
		EXPECT_EQ(context.GetQualityCalculator(language).GetLanguage(), language);
	}
	EXPECT_THROW(context.GetDictionary(German), CInternalException);
	EXPECT_THROW(context.GetDictionary(0), CInternalException);

	context.SetLanguages(Russian, Russian);
	EXPECT_EQ(&context.Target(), &context.Source());
	EXPECT_EQ(ISenseStore::Instance().FindDictionary(English), nullptr);
	EXPECT_THROW(context.GetDictionary(English), CInternalException);
}

TEST_F(CEngineContexts, AreCurrentWhileTheirEnginesRun)
{
	EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
	CEngineContext inner;
	context.Options.SetValue(u"Analysis", u"Limit", u"7");
	{
		const CEngineContextScope outerCall(context);
		EXPECT_EQ(GetCurrentIntOption(u"Analysis", u"Limit", 3), 7);
		EXPECT_THROW(
			{
				const CEngineContextScope innerCall(inner);
				EXPECT_EQ(GetCurrentIntOption(u"Analysis", u"Limit", 3), 3);
				GenerateCheck(ERR_BAD_ARCHIVE);
			},
			CCheckException);
		EXPECT_EQ(&GetCurrentEngineContext(), &context);
	}
	EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
}

} // namespace

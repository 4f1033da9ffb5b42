/*
 * Gathers what was found in a text and in its translations into one object for a host.
 * BuildAnalysisResult makes a single result for the text in the first context, then one for each
 * translation in the second; for each of them BuildSingleResult searches for expressions and turns
 * the templates and trees it finds into item matches.
 */
#include "services/collocations/CollocationAnalysisResult.h"

#include "services/collocations/CollocationItemTemplateMatch.h"
#include "services/collocations/ExpressionSearch.h"

using namespace SembraEngine;

namespace {

using CItemMatches = CArray<CPtr<ICollocationTemplateItemMatch>>;

// Copies the text and the lists when it is made and never changes them, so the references and
// spans that it gives out last as long as it does. An index is not checked; it must be below the
// count.
class CSingleCollocationAnalysisResult final : public ISingleCollocationAnalysisResult {
public:
	CSingleCollocationAnalysisResult(const CTextAnalysis& analysis, const CTextExpressions& found, CItemMatches matches)
		: text(analysis.Words.Text),
		  headLexeme(found.HeadLexeme),
		  isCorrectlyAnalysed(analysis.IsCorrectlyAnalysed),
		  collocations(found.Collocations.begin(), found.Collocations.end()),
		  specialWords(found.SpecialWords.begin(), found.SpecialWords.end()),
		  templateItemMatches(std::move(matches))
	{
	}

	const CUnicodeString& GetText() const override { return text; }
	const CUnicodeString& GetHeadLexeme() const override { return headLexeme; }
	bool IsCorrectlyAnalysed() const override { return isCorrectlyAnalysed; }
	std::span<const CFoundCollocation> GetCollocations() const override { return collocations; }
	std::span<const CSpecialWord> GetSpecialWords() const override { return specialWords; }
	int GetTemplateItemMatchCount() const override { return static_cast<int>(templateItemMatches.size()); }
	const ICollocationTemplateItemMatch& GetTemplateItemMatch(int index) const override
	{
		return *templateItemMatches[index];
	}

private:
	const CUnicodeString text;
	const CUnicodeString headLexeme;
	const bool isCorrectlyAnalysed;
	const CArray<CFoundCollocation> collocations;
	const CArray<CSpecialWord> specialWords;
	const CItemMatches templateItemMatches;
};

using CSingleResults = CArray<CPtr<ISingleCollocationAnalysisResult>>;

class CCollocationAnalysisResult final : public ICollocationAnalysisResult {
public:
	CCollocationAnalysisResult(CPtr<ISingleCollocationAnalysisResult> source,
	                           std::span<const CPtr<ISingleCollocationAnalysisResult>> parallel)
		: sourceResult(std::move(source)), parallelResults(parallel.begin(), parallel.end())
	{
	}

	const ISingleCollocationAnalysisResult& GetSourceResult() const override { return *sourceResult; }
	int GetParallelResultCount() const override { return static_cast<int>(parallelResults.size()); }
	const ISingleCollocationAnalysisResult& GetParallelResult(int index) const override
	{
		return *parallelResults[index];
	}

private:
	const CPtr<ISingleCollocationAnalysisResult> sourceResult;
	const CSingleResults parallelResults;
};

CPtr<ISingleCollocationAnalysisResult> BuildSingleResult(const CTextAnalysis& analysis, CEngineContext& context)
{
	// The search still runs under the memory manager of the caller; only what is built from its
	// findings belongs to the default one.
	const CTextExpressions found = FindExpressions(analysis, context);

	const CMemoryManagerSwitcher defaultManager;
	const CSemanticDictionaryPtr& dictionary = context.Source().Dictionary;
	// One set of names for all matches of the text, so that a variable has the same name in each
	// of them. Templates go first, and so take the first letters; they also come first by index.
	CVariableNames names = {analysis.VariableNumbers};
	CItemMatches matches;
	for (const auto& [root, constituents] : found.Templates)
		matches.push_back(BuildItemMatchFromTemplate(*root, constituents, names, dictionary));
	// A template brings its own constituents, while all trees share one map.
	for (const std::unique_ptr<CStructureTreeNode>& tree : found.Trees)
		matches.push_back(BuildItemMatchFromTree(*tree, found.TreeConstituents, names, dictionary));
	return MakeObject<CSingleCollocationAnalysisResult>(analysis, found, std::move(matches));
}

} // namespace

CPtr<ICollocationAnalysisResult> BuildAnalysisResult(const CTextAnalysis& text, CEngineContext& context,
                                                     std::span<const std::unique_ptr<CTextAnalysis>> translations,
                                                     CEngineContext& translationContext)
{
	CPtr<ISingleCollocationAnalysisResult> source = BuildSingleResult(text, context);
	CSingleResults parallel;
	for (const std::unique_ptr<CTextAnalysis>& translation : translations)
		parallel.push_back(BuildSingleResult(*translation, translationContext));

	// The switch in BuildSingleResult ends when it returns, so the outer object needs its own. Its
	// constructor copies the list of parallel results, which was made under the manager of the
	// caller.
	const CMemoryManagerSwitcher defaultManager;
	return MakeObject<CCollocationAnalysisResult>(std::move(source), parallel);
}

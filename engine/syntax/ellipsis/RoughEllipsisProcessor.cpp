#include "syntax/ellipsis/RoughEllipsisProcessor.h"

#include "context/EngineContext.h"
#include "dictionary/EllipsisTemplate.h"
#include "dictionary/Lexeme.h"
#include "syntax/rough/GenericConstituentsGraph.h"

CRoughEllipsisProcessor::CRoughEllipsisProcessor(CGenericConstituentsGraph& graph)
	: graph(graph), isDisabled(GetCurrentEngineContext().Options.IsOn(u"RoughAnalysis", u"DisableEllipsisProcessing"))
{
	Verify(!graph.IsCopy, "nothing is restored in a copy of a graph");
}

static bool needsWordThatSentenceLacks(const CObjectList<CEllipsisTemplateItem>& items,
                                       const CGenericConstituentsGraph& graph)
{
	return std::ranges::any_of(items, [&](const CEllipsisTemplateItem* item) {
		if (!item->IsObligatory())
			return false;
		if (item->HasMemberList())
			return needsWordThatSentenceLacks(item->GetMembers(), graph);
		return item->GetLexeme() != nullptr && graph.GetGrammarValueByLexeme(item->GetLexeme()->GetNumber()).IsNull();
	});
}

void CRoughEllipsisProcessor::PrepareEllipsisModels()
{
	if (isDisabled)
		return;
	for (const CEllipsisTemplate* const ellipsis : graph.Dictionary.EllipsisTemplates())
		Verify(needsWordThatSentenceLacks(ellipsis->GetItems(), graph), "ellipsis templates can't be matched yet");
}

void CRoughEllipsisProcessor::ProcessEllipsis()
{
	if (isDisabled)
		return;
	Verify(graph.ExtraModels.empty() && std::ranges::none_of(graph.Models, &CGenericModel::HasEllipsisItems),
	       "omitted words can't be restored yet");
}

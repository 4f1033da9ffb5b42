/*
 * Prepares documents for translation by cutting them into pages. For a pair, the target is
 * renewed, cleared of engine attributes and tied to the source before a page is made, because a
 * debug markup page also changes the target. A plain range skips these steps and goes straight to
 * the cutting.
 */
#include "services/translation/PageSet.h"

#include "context/EngineContext.h"
#include "lexical/markup/DebugMarkupReader.h"
#include "services/lexical/TextDocumentSplitter.h"
#include "services/translation/ParallelBlocks.h"

using namespace Text;

static CPageSet cutIntoPages(const CPtr<ITextDocument>& document, const ITextPosition& begin, const ITextPosition& end)
{
	CPageSet pages;
	// An empty or reversed range has no pages.
	if (begin.Compare(end) >= 0)
		return pages;
	CArray<CPtr<ITextPosition>> borders = CTextDocumentCutter().FindCuts(begin, end);
	// With the end as last border, cuts at 100 and 200 in a text from 0 to 250 give three pages,
	// and no cuts give one.
	borders.push_back(end.Clone());
	CPtr<ITextPosition> pageBegin = begin.Clone();
	for (CPtr<ITextPosition>& pageEnd : borders) {
		pages.push_back(MakeObject<CEngineTextPage>(document, *pageBegin, *pageEnd));
		// The next page begins where this one ended, so no text falls between them. The border may
		// be moved only after the page was made from it.
		pageBegin = std::move(pageEnd);
	}
	return pages;
}

// What is wrong with the markup of a text is told in the debug log, too.
static CPtr<CEngineTextPage> makeDebugMarkupPage(const CPtr<ITextDocument>& source, const ITextDocument& target)
{
	auto page = MakeObject<CEngineTextPage>(source, *source->GetBegin(), *source->GetEnd());
	CEngineContext& context = GetCurrentEngineContext();
	try {
		page->ApplyDebugMarkup(context.Source().Dictionary.Get(), target.GetBegin());
	} catch (const CException& error) {
		if (context.DebugLog.IsEnabled()) {
			context.DebugLog.OpenNode(u"DebugMarkupError");
			context.DebugLog.AddStringAttribute(u"ErrorText", UnicodeStr(error.what()));
			context.DebugLog.CloseNode();
		}
		throw;
	}
	return page;
}

CPageSet BuildPagesOfParallelDocument(IParallelDocument& pair)
{
	// The pages must outlive whatever heap is current at the call.
	const CMemoryManagerSwitcher defaultManager;
	pair.RenewTarget();
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source), target = pair.GetDocument(DS_Target);
	// Follows the renewal, so that it also clears what the copy has brought along.
	RemoveEngineAttributesInRange(*target->GetRange(*target->GetBegin(), *target->GetEnd()));
	AssignParallelBlockIds(pair);

	// An empty source is not read here; it goes on to cutIntoPages, which returns no pages.
	if (GetCurrentEngineContext().IsDebugMarkupRead && source->GetLength() > 0 &&
	    IsDebugMarkupText(source->GetPiece(0, source->GetLength())))
		return {makeDebugMarkupPage(source, *target)};
	return cutIntoPages(source, *source->GetBegin(), *source->GetEnd());
}

CPageSet BuildPagesOfRange(const CPtr<ITextDocument>& document, const ITextPosition& begin, const ITextPosition& end)
{
	Verify(!GetCurrentEngineContext().IsDebugMarkupRead, "debug markup belongs to a whole document");
	const CMemoryManagerSwitcher defaultManager;
	return cutIntoPages(document, begin, end);
}

#pragma once

#include "sembra/TextDocument.h"

namespace SembraEngine {

// Cuts a long text into fragments that can be analysed one after the other (u"SembraEngine.TextDocumentSplitter").
class ITextDocumentSplitter : public virtual IObject {
public:
	virtual void SetDocument(const CPtr<Text::ITextDocument>& document) = 0; // once

	// Answers where to cut. Fragments have at least so many characters; a text of twice as many, or less, stays whole.
	// Cuts come after tables, rows, cells and paragraphs, and inside a paragraph only when it is too long.
	static constexpr int DefaultSize = -1; // 2000
	virtual CArray<CPtr<Text::ITextPosition>> Split(const Text::ITextPosition& begin, const Text::ITextPosition& end,
	                                                int fragmentSize) const = 0;
};

} // namespace SembraEngine

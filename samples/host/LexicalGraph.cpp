#include "LexicalGraph.h"

#include "base/ObjectRegistry.h"
#include "dictionary/DictionaryRegistry.h"
#include "foundation/GrammarValueConvertor.h"
#include "lexical_analysis/LexicalAnalyser.h"
#include "lexical_graph/TextMarkup.h"

#include <iomanip>
#include <iostream>

// Fills up with blanks; the standard library would count bytes.
static std::string column(std::u16string_view text, std::size_t width)
{
	return Utf8Str(text) + std::string(std::max(width, text.size() + 2) - text.size(), ' ');
}

void PrintLexicalGraph(std::u16string_view text)
{
	const bool isRussian = std::ranges::any_of(text, [](char16_t letter) { return letter >= u'А' && letter <= u'я'; });
	const std::uint16_t language = isRussian ? 0x0419 : 0x0409;
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	CGrammarValueConvertor convertor;
	convertor.Build(&dictionary.Get(), CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(language));
	const auto graph = CLexicalAnalyser(convertor, false).Analyze(CEngineTextWithFormatting(text), CTextMarkup(), 0);

	for (int position = graph->GetBegin(); position < graph->GetEnd(); ++position) {
		for (const CLexicalSegment* segment : graph->GetOutgoing(position)) {
			if (SpacingSegmentKinds.Contains(segment->Kind))
				continue;
			std::cout << std::setw(5) << segment->Begin << "  " << column(segment->Text, 20)
					  << column(GetSegmentKindName(segment->Kind), 14) << Utf8Str(segment->Lemma)
					  << (segment->IsRare ? " (rare)" : "") << "\n";
		}
	}
}

/*
 * Hands a document and its language to an enumeration detector made for that one call, so nothing
 * is kept here between documents.
 */
#include "base/ObjectRegistry.h"
#include "sembra/TextPreProcessor.h"
#include "services/text/EnumerationDetector.h"

namespace {

class CTextPreProcessorImpl final : public SembraEngine::ITextPreProcessor {
public:
	void Process(std::uint16_t language, Text::ITextDocument& document) override
	{
		CEnumerationDetector(language, document).Detect();
	}
};

const CClassRegistration<CTextPreProcessorImpl> preProcessorRegistration(u"Sembra.Engine.TextPreProcessor");

} // namespace

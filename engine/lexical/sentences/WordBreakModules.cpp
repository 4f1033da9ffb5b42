#include "lexical/sentences/WordBreakModules.h"

#include "base/ObjectRegistry.h"
#include "dictionary/DictionaryRegistry.h"

static void loadForJapanese(CPtr<IObject>& module, std::uint16_t language, std::u16string_view className)
{
	if (language != GetJapaneseLcid())
		module = nullptr;
	else if (!module)
		module = DoCreateObject(className);
}

void CWordBreakNNHolder::Initialize(std::uint16_t language, const CSemanticDictionary&, const CEngineDebugInfoIni&)
{
	loadForJapanese(module, language, u"WordBreakNN.Module");
}

void CPspBorderHolder::Initialize(std::uint16_t language, const CSemanticDictionary&, const CEngineDebugInfoIni&)
{
	loadForJapanese(module, language, u"PspBorder.Module");
}

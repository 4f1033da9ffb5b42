/*
 * Hands the constructor's options on to the word analyser after checking them: the lemmas of the
 * morphology may be switched off only where there is no dictionary.
 */
#include "lexical/models/MorphologyModel.h"

CMorphologyModel::CMorphologyModel(CPtr<const CContext> context, bool useMorphologyLemmas, int morphologyFlag)
	: CLexicalModel(TLexicalSegmentKind::Word, context), WordAnalyser(context)
{
	Verify(useMorphologyLemmas || GetDictionary() == nullptr, "a dictionary has the lemmas of the morphology");
	WordAnalyser.UseMorphologyLemmas = useMorphologyLemmas;
	SetMorphologyFlag(morphologyFlag);
}

void CMorphologyModel::SetMorphologyFlag(int flag)
{
	Verify(flag == 0 || flag == 1);
	WordAnalyser.MorphologyFlag = flag != 0;
}

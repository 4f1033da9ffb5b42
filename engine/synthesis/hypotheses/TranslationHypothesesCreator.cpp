#include "synthesis/hypotheses/TranslationHypothesesCreator.h"

#include "synthesis/Synthesizer.h"

void CTranslationHypothesesCreator::CreateHypotheses(CConstituentHypotheses& hypotheses) const
{
	hypotheses.clear();
	if (!base.TranslationHypotheses.empty())
		return;
	CArray<CGroup> groups;
	base.Synthesizer.GetTranslationVariants(base.Constituent->ID, groups);
	for (const CGroup& group : groups)
		createForGroup(group, hypotheses);
}

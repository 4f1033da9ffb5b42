/*
 * Lists the classes of a variant set from the one source that it was made with, and reads the
 * word's span from the first arc of its model.
 */
#include "syntax/models/VariantSet.h"

#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericLexicalArc.h"

CLexicalVariantList CVariantSet::Collect() const
{
	CLexicalVariantList variants;
	if (model != nullptr) {
		for (const int index : *classes)
			variants.push_back({&model->GetClass(index), model->GetLexicalVariantQuality(index, position).Total});
	} else if (single != nullptr) {
		// A lone class has no rivals to be ranked against, so its quality is 0.
		variants.push_back({single, CQuality()});
	} else {
		for (const CLexicalVariant& variant : listed)
			variants.push_back(variant);
	}
	return variants;
}

CWordSpan CVariantSet::GetSpan() const
{
	if (model == nullptr || !model->HasCore())
		return {};
	return {model->Arcs[0]->Begin, model->Arcs[0]->End};
}

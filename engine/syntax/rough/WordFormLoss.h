#pragma once

#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericLexicalArc.h"

#include <optional>

// How much less likely than the best form of a word the first one is that passes a test, among some of its arcs. None
// if no form passes.
template <class TPasses>
std::optional<CQuality> FindWordFormLoss(const CGenericModel& model, std::uint32_t arcs, TPasses passes)
{
	for (; arcs != 0; arcs &= arcs - 1) {
		const CGenericLexicalArc& arc = *model.Arcs[std::countr_zero(arcs)];
		const CQuality arcLoss = arc.NGrammQuality - model.Arcs[0]->NGrammQuality;
		const auto& groups = arc.GrammarValueNGrammQualities;
		if (arc.GrammarValueSets.empty() || (groups.empty() && std::ranges::any_of(arc.GrammarValueSets, passes)))
			return arcLoss;
		for (const auto& group : groups) {
			if (std::ranges::any_of(group.GrammarValueSets,
			                        [&](int form) { return passes(arc.GrammarValueSets[form]); }))
				return arcLoss + group.Quality - groups.front().Quality;
		}
	}
	return std::nullopt;
}

/*
 * Turns precise constituents into exported ones, from the leaves up. A constituent first gets its
 * children, then its core, positions and quality, and is then exchanged for an equal one if the
 * sentence has it already. This order is needed: positions are widened over the children, and the
 * hash is taken from the finished core, positions and links.
 */
#include "dictionary/forms/OrderRule.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "results/export/NodeConstituents.h"
#include "results/export/SentenceWriterStructure.h"

// One that an earlier structure had too is written again, so that all below it get the number of this one.
CSemanticConstituentImpl& CSentenceWriter::exportConstituent(const CPreciseConstituent& precise,
                                                             const CStructure& structure)
{
	CSemanticConstituentImpl* const* const known = semanticConstituentByPrecise.Find(&precise);
	if (known != nullptr && (*known)->HasStructureNumber(structure.Number))
		return **known;

	CSemanticConstituentImpl& constituent = sentence->CreateConstituent();
	ExportChildLinks(constituent, precise, structure);
	FillConstituent(precise, constituent, structure);
	CSemanticConstituentImpl& merged = MergeEqualConstituent(constituent);
	// Remembers the constituent that stays in the sentence, as the one created above may have been
	// removed by the merge.
	semanticConstituentByPrecise[&precise] = &merged;
	return merged;
}

// --- Children

static void exportConjunctions(const CPreciseConstituent& precise, CSemanticConstituentImpl& constituent)
{
	for (int i = 0; i < precise.ChildCount(); ++i) {
		for (const CConjunctionLinkModel* const model : precise.Children[i].ConjunctionWithNext) {
			// Models without a rule are passed over, and if no other is left, the child gets no
			// conjunction entry at all.
			if (model->Rule == nullptr)
				continue;
			Verify(i + 1 < precise.ChildCount(), "the last child is coordinated with the next one");
			CSemanticConstituentImpl::CConjunctionInfo& conjunction = constituent.GetOrCreateConjunctionInfo(i);
			conjunction.HasConjunction = true;
			conjunction.Rules.Add(GetObjectId(model->Rule, model->Rule));
		}
	}
}

void CSentenceWriter::ExportChildLinks(CSemanticConstituentImpl& constituent, const CPreciseConstituent& precise,
                                       const CStructure& structure)
{
	// A threshold of zero or more lets all alternatives of a graph through. With -5, a loss of -3
	// is kept, while -5 and -8 are not.
	const auto isAlternativeWanted = [this](CQuality loss) {
		return isAlternativesMode() && (QualityThreshold >= CQuality() || loss > QualityThreshold);
	};
	for (const CPreciseChildSlot& slot : precise.Children) {
		if (slot.IsEmergency())
			sentence->IsAnalysedInEmergency = true;

		CArray<CSemanticTreeLink> links;
		for (const CPreciseFillerLink& filler : slot.Fillers()) {
			const CQuality loss = filler.GetRankingKey() - slot.Head().GetRankingKey();
			// The first filler is written whatever the mode or threshold. Stopping here instead of
			// skipping relies on the fillers being ranked from the best down: once one falls too
			// far behind, so do the rest.
			if (!links.empty() && !isAlternativeWanted(loss))
				break;
			CSemanticTreeLink link(constituent, exportConstituent(*filler.Child, structure));
			link.BsqDiff = loss;
			link.SurfaceSlot = slot.GetSlotNumber();
			link.SemanticSlot = filler.GetSemanticSlotNumber();
			AddAgreementVariants(slot.GetSlot(), precise.GrammarValue, filler.Child->GrammarValue,
			                     link.AgreementRuleVariants);
			// Different fillers can give equal links, for instance when their children were merged
			// into one constituent. The earlier link is kept.
			if (std::ranges::none_of(links, [&](const CSemanticTreeLink& other) { return other.IsEqual(link); }))
				links.push_back(std::move(link));
		}
		// Called once for each slot, even if it has no links, so that slot indexes stay the same
		// as in the precise constituent. The collocation sink looks links up by these indexes.
		constituent.AddChildLinks(links);
	}
	exportConjunctions(precise, constituent);
}

// --- The constituent itself

// Sorted, the largest first.
static void AddPunctuationVariants(const CConstituentPunctuationRecord& record, CSemanticConstituentImpl& constituent)
{
	auto& variants = constituent.PunctuationVariants;
	for (const CSlotPunctuationVariant& variant : record.Variants)
		variants.push_back({variant.LeftPunctuator, variant.RightPunctuator});
	// Sorting also brings equal pairs together, which unique needs. From (1,2), (3,0), (1,2),
	// (1,5) come (3,0), (1,5), (1,2).
	std::ranges::sort(variants, std::greater(),
	                  [](const SembraEngine::CPunctuationVariant& one) { return std::pair(one.Left, one.Right); });
	variants.erase(std::ranges::unique(variants).begin(), variants.end());
}

void CSentenceWriter::FillConstituent(const CPreciseConstituent& precise, CSemanticConstituentImpl& constituent,
                                      const CStructure& structure)
{
	constituent.Core = &cores.CreateCore(precise, structure.Restored);
	constituent.StructureNumbers.Add(structure.Number);
	if (precise.IsOvert()) {
		setPositions(precise, constituent);
		// A constituent without a counterpart in the chosen tree is left without punctuation
		// variants.
		if (const auto* const chosen = structure.ChosenConstituentByIdentity.Find(precise.OriginalConstituent))
			AddPunctuationVariants(structure.Punctuation.GetRecord(**chosen), constituent);
	}

	const CQuality* const quality = structure.TreeQualities.Find(&precise);
	Verify(quality != nullptr, "a constituent is in no tree");
	// The distance to the best of all trees: -12 against a best of -10 gives -2, and a constituent
	// of the best tree gets 0.
	constituent.BestTreeQuality = *quality - structure.BestTreeQuality;

	CArray<const CCommunicativeForm*> forms;
	precise.GetCommunicativeForms(forms);
	for (const CCommunicativeForm* const form : forms)
		constituent.CommunicativeForms.Add(GetObjectId(form, form));
	for (const auto* const item : structure.EllipsisTemplatesByIdentity.ValuesOf(precise.OriginalConstituent))
		constituent.EllipsisTemplates.Add(GetObjectId(item, item));
}

// From behind one gap to the begin of another; but its word or its children may reach into these.
void CSentenceWriter::setPositions(const CPreciseConstituent& precise, CSemanticConstituentImpl& constituent) const
{
	const std::span<const CLogicalPosition> logicalPositions = converter.GetLogicalPositions();
	constituent.LogBegin = converter.ToSentenceWord(precise.Begin);
	constituent.LogEnd = converter.ToSentenceWord(precise.End);
	// With a gap of 10 to 11 before it and one of 20 to 22 behind it, the constituent reaches from
	// 11 to 20. A gap may extend beyond the sentence, so both values are held to its limits.
	constituent.Begin = converter.ConvertBegin(std::min(logicalPositions[precise.Begin].End, converter.GetEnd()));
	constituent.End = converter.ConvertEnd(std::max(logicalPositions[precise.End].Begin, converter.GetBegin()));

	const auto cover = [&constituent](const auto& part) {
		// A begin of -1 means that the part has no place, and it would win every minimum. An end
		// of -1 needs no test, as it loses the maximum.
		if (part.Begin != -1)
			constituent.Begin = std::min(constituent.Begin, part.Begin);
		constituent.End = std::max(constituent.End, part.End);
	};
	cover(*constituent.Core);
	constituent.ForEachChildLink([&](const CSemanticTreeLink& link) { cover(*link.Child); });
}

static std::uint32_t hashExportedConstituent(const CSemanticConstituentImpl& constituent)
{
	std::uint32_t linkCount = 0;
	constituent.ForEachChildLink([&](const CSemanticTreeLink&) { ++linkCount; });
	// Different constituents may share a hash, since IsEqual has the final say. The quality and
	// the structure numbers are left out, so the key stays valid when a merge changes them.
	return constituent.Core->GetHashKey() ^ static_cast<std::uint32_t>(constituent.End) << 8 ^ linkCount << 16 ^
	       static_cast<std::uint32_t>(constituent.Begin);
}

CSemanticConstituentImpl& CSentenceWriter::MergeEqualConstituent(CSemanticConstituentImpl& constituent)
{
	const std::uint32_t hash = hashExportedConstituent(constituent);
	for (CSemanticConstituentImpl* const known : constituentsByHash.ValuesOf(hash)) {
		if (!known->IsEqual(constituent))
			continue;
		// The survivor keeps the better quality, -2 out of -2 and -5, and belongs to the
		// structures of both. The constituent passed in is gone afterwards, so callers must go on
		// with the one returned.
		known->BestTreeQuality = std::max(known->BestTreeQuality, constituent.BestTreeQuality);
		known->StructureNumbers.Unite(constituent.StructureNumbers.Get());
		sentence->RemoveConstituent(constituent);
		return *known;
	}
	constituentsByHash.Add(hash, &constituent);
	return constituent;
}

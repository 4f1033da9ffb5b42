/*
 * Turns a finished mapping into support for the analysis of both texts. A first pass over the
 * records enters the paired classes in both contexts and remembers, for each source class, its
 * partners in the target. A second pass goes through the links of the mapped source words and
 * looks for the same links between those partners. It needs the complete map of partners, so the
 * two can't be merged.
 */
#include "semantics/alignment/ParallelAnalysisContextBuilder.h"

#include "dictionary/words/SemanticClass.h"
#include "syntax/models/ParallelAnalysisContext.h"
#include "syntax/rough/GenericConstituent.h"

using namespace LinearizedSemanticStructure;

// The entry must have a class, since an entry with a null one would be dereferenced here.
static const CSemanticClass& getClass(const CWord& word, int index) { return *word.LexicalClasses()[index].Class; }

std::int32_t CParallelAnalysisContextBuilder::CClassOfWord::GetNumber() const
{
	return getClass(*Word, Class).GetNumber();
}

// A class index means something only within its word, so the word's Id is part of the key. Ids are
// unique within one fragment, which is why only source words serve as keys.
std::uint64_t CParallelAnalysisContextBuilder::keyOf(const CClassOfWord& source)
{
	return PairKey(source.Word->Id, source.Class);
}

void CParallelAnalysisContextBuilder::Build(const CLinearizedSemanticStructureMapper& mapper,
                                            TUsedVariants usedVariants)
{
	// Without a mapping both contexts stay null, which tells the caller that there is nothing to
	// learn.
	if (mapper.GetSource() == nullptr || mapper.GetTarget() == nullptr)
		return;
	for (const CWordPairRecord& record : mapper.GetResult()) {
		const CWordPair& pair = *record.Pair;
		if (!pair.HasBothWords() || record.NearBestVariants.IsEmpty())
			continue;
		// Under Preferred the word is entered even if its record has no preferred variant. It then
		// has no partners in PairMap, and the second pass finds nothing for it.
		MappedSourceWords.Add(pair.Source->Id);
		const auto use = [&](int variant) {
			addClassPair({pair.Source, pair.Variants[variant].SourceClass},
			             {pair.Target, pair.Variants[variant].TargetClass});
		};
		if (usedVariants == TUsedVariants::AllNearBest)
			std::ranges::for_each(record.NearBestVariants, use);
		else if (record.PreferredVariant != CWordPairRecord::NoVariant)
			use(record.PreferredVariant);
	}

	for (const int id : MappedSourceWords) {
		const CWord& word = mapper.GetSource()->GetWord(id);
		supportSlotsOf(word);
		// A link can have a counterpart only if both its words are mapped, so one without a parent
		// is left to supportSlotsOf.
		for (const std::unique_ptr<CWordLink>& link : word.ParentLinks()) {
			if (link->Parent != nullptr && MappedSourceWords.Contains(link->Parent->Id))
				supportLink(*link);
		}
	}
}

// --- Classes

static void addLexicalSupport(CParallelAnalysisContext*& context, const CWord& word, std::int32_t classNumber,
                              CQuality quality)
{
	// Made with the first support, so that a text which learns nothing has no context.
	if (context == nullptr)
		context = new CParallelAnalysisContext;
	context->AddLexicalSupport(classNumber, {word.Begin, word.End}, quality);
}

void CParallelAnalysisContextBuilder::addClassPair(const CClassOfWord& source, const CClassOfWord& target)
{
	// Classes are compared by the number of their linked class, not by their own. Two that share
	// it support each other with QualityUnit, and two that differ with half of that, since the
	// mapping still found them to fit.
	const auto linkedNumber = [](const CClassOfWord& entry) {
		return getClass(*entry.Word, entry.Class).GetLinkedClass().GetNumber();
	};
	const CQuality quality = linkedNumber(source) == linkedNumber(target) ? QualityUnit : CQuality::FromReal(0.5);
	addLexicalSupport(SourceContext, *source.Word, source.GetNumber(), quality);
	addLexicalSupport(TargetContext, *target.Word, target.GetNumber(), quality);
	// One source class may get several partners, as with AllNearBest, and the second pass tries
	// them all.
	PairMap.Add(keyOf(source), target);
}

// --- Links

void CParallelAnalysisContextBuilder::addLinkSupport(const CClassOfWord* sourceParent, const CClassOfWord& sourceChild,
                                                     const CClassOfWord* targetParent, const CClassOfWord& targetChild,
                                                     std::uint16_t slot)
{
	const auto add = [slot](CParallelAnalysisContext& context, const CClassOfWord* parent, const CClassOfWord& child) {
		const std::int32_t parentClass =
			parent != nullptr ? parent->GetNumber() : CParallelAnalysisContext::CLinkKey::AnyParent;
		context.AddLinkSupport({parentClass, child.GetNumber(), slot}, QualityUnit);
	};
	// Both contexts exist by now: this is reached only through a partner in PairMap, and
	// addClassPair makes the contexts before it enters one.
	add(*SourceContext, sourceParent, sourceChild);
	add(*TargetContext, targetParent, targetChild);
}

// A child that plays the same role in both texts, whatever it belongs to.
void CParallelAnalysisContextBuilder::supportSlotsOf(const CWord& sourceWord)
{
	// The parent of the partner is not looked at, so a link without one counts as well.
	const auto playsRole = [](const CClassOfWord& child, std::uint16_t slot) {
		return std::ranges::any_of(child.Word->ParentLinks(), [&](const std::unique_ptr<CWordLink>& link) {
			return std::ranges::any_of(link->Variants(), [&](const CWordLinkVariant& variant) {
				return variant.Key.ChildClass == child.Class && variant.Key.SemanticSlot == slot;
			});
		});
	};
	for (const std::unique_ptr<CWordLink>& link : sourceWord.ParentLinks()) {
		for (const auto& [key, quality] : link->Variants()) {
			// Without a slot there is no role that the texts could share.
			if (key.SemanticSlot == UndefinedSemanticSlot)
				continue;
			const CClassOfWord child = {&sourceWord, key.ChildClass};
			for (const CClassOfWord& partner : PairMap.ValuesOf(keyOf(child))) {
				if (playsRole(partner, key.SemanticSlot))
					addLinkSupport(nullptr, child, nullptr, partner, key.SemanticSlot);
			}
		}
	}
}

// A link that stands between the partners of both its words, too.
void CParallelAnalysisContextBuilder::supportLink(const CWordLink& sourceLink)
{
	for (const auto& [key, quality] : sourceLink.Variants()) {
		const std::uint16_t slot = key.SemanticSlot;
		if (slot == UndefinedSemanticSlot)
			continue;
		const CClassOfWord parent = {sourceLink.Parent, key.ParentClass};
		const CClassOfWord child = {&sourceLink.Child, key.ChildClass};
		// Tries each partner of the parent with each one of the child: 2 and 3 of them make 6
		// checks.
		for (const CClassOfWord& parentPartner : PairMap.ValuesOf(keyOf(parent))) {
			for (const CClassOfWord& childPartner : PairMap.ValuesOf(keyOf(child))) {
				// The classes are those of the target words, but the slot is taken from the source
				// link unchanged, so both fragments must number their slots alike.
				if (!childPartner.Word->HasParentLinkVariant(parentPartner.Word,
				                                             {parentPartner.Class, childPartner.Class, slot}))
					continue;
				// supportSlotsOf has already given this support once for the same role. A child
				// whose parent agrees too therefore gets it again, besides the support below that
				// very parent.
				addLinkSupport(nullptr, child, nullptr, childPartner, slot);
				addLinkSupport(&parent, child, &parentPartner, childPartner, slot);
			}
		}
	}
}

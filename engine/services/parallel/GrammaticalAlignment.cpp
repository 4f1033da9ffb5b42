/*
 * Adds words for constituents in grammatical slots below the words that have a partner, separately
 * for the source and the target. A first pass over all pairs notes which constituents support each
 * word and which places they cover; a second pass walks down from them and creates or reuses words
 * for places not covered. The passes can't be merged, because a later pair may cover a place that
 * an earlier one would otherwise fill with an added word.
 */
#include "services/parallel/GrammaticalAlignment.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "services/parallel/MappedWords.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

namespace {

class CGrammaticalAlignmentSide {
public:
	// The list gets its size from the words present now, so the words of this side must exist
	// before the alignment starts.
	CGrammaticalAlignmentSide(TMappedSide side, CLinearizedSentences& sentences)
		: side(side), sentences(sentences), supportingConstituents(sentences.Fragment->GetWordCount())
	{
	}

	void CollectSupportingConstituents(const CWordPairRecord& record)
	{
		const CWord& word = side == TMappedSide::Source ? *record.Pair->Source : *record.Pair->Target;
		for (const ISemanticConstituent* const constituent : sentences.WordConstituents[word.Id]) {
			// A constituent that supports none of the pair's variants neither gets children nor
			// covers its place.
			CDynamicBitSet classes = GetSupportedVariants(record, side, *constituent);
			if (classes.IsEmpty())
				continue;
			supportingConstituents[word.Id].push_back({constituent, std::move(classes)});
			coveredCoordinates.insert(getConstituentCoordinates(*constituent));
		}
	}

	void AddGrammaticalWords()
	{
		// The bound is the old word count, although the loop adds words to the fragment. Added
		// words get their own children through the recursion.
		for (int id = 0; id < std::ssize(supportingConstituents); ++id) {
			for (const auto& [constituent, classes] : supportingConstituents[id])
				addGrammaticalChildren(sentences.Fragment->GetWord(id), classes, *constituent);
		}
	}

private:
	// The same for all ways to understand a word.
	using CConstituentCoordinates = std::tuple<const ISemanticSentence*, int, int>;
	struct CSupportingConstituent {
		const ISemanticConstituent* Constituent;
		CDynamicBitSet Classes; // of the word
	};

	const TMappedSide side;
	CLinearizedSentences& sentences;
	CArray<CArray<CSupportingConstituent>> supportingConstituents; // by the word
	// Places are compared, not pointers, so another constituent at the place of a paired word is
	// covered as well.
	CSortedSet<CConstituentCoordinates> coveredCoordinates;
	CSortedMap<CConstituentCoordinates, CWord*> addedWords;
	CHashSet<const ISemanticConstituent*> visited;

	static CConstituentCoordinates getConstituentCoordinates(const ISemanticConstituent& constituent)
	{
		const ISemanticCore* const core = constituent.GetCore();
		Verify(core != nullptr, "a constituent has no core");
		// A substituted proform is told apart by its id. The -1 stands where other cores have
		// their begin, so proforms don't share an entry because of equal positions.
		if (core->IsSubstitutedProform())
			return {&core->GetSentence(), -1, core->GetGenericId()};
		return {&core->GetSentence(), core->GetLogBegin(), core->GetLogEnd()};
	}

	void addGrammaticalChildren(CWord& parent, const CDynamicBitSet& parentClasses,
	                            const ISemanticConstituent& constituent)
	{
		for (int child = 0; child < constituent.GetChildAlternativeCount(); ++child) {
			for (int i = 0; i < constituent.GetChildLinkCount(child); ++i) {
				const ISemanticTreeLink& link = constituent.GetChildLink(child, i);
				// A link without a surface slot gives an empty optional, which is unequal to
				// Grammar, so it is passed over.
				if (GetSurfaceSlotType(link, parent.Fragment.Dictionary) == TSurfaceSlotType::Grammar)
					addGrammaticalChild(parent, parentClasses, link.GetChild());
			}
		}
	}

	void addGrammaticalChild(CWord& parent, const CDynamicBitSet& parentClasses,
	                         const ISemanticConstituent& constituent)
	{
		// Marked before the checks below, so a rejected constituent is not looked at again under
		// another parent either. It also keeps the recursion from going round.
		if (!visited.insert(&constituent).second) // the first parent has it
			return;
		const CConstituentCoordinates coordinates = getConstituentCoordinates(constituent);
		const ISemanticCore& core = *constituent.GetCore();
		// A rejected child takes its subtree with it, since the recursion stands behind this
		// return. Without lexical variants the word would have no class to link.
		if (core.IsBracketed() || coveredCoordinates.contains(coordinates) || core.GetLexicalVariants().empty())
			return;

		// Different constituents at one place share the word, and later ones only add their
		// classes and links to it.
		CWord*& word = addedWords[coordinates];
		if (word == nullptr)
			word = &createGrammaticalWord(core);
		sentences.AddWordConstituent(*word, constituent);
		CDynamicBitSet classes;
		// Each meaning is linked with each supported class of the parent: two parent classes and
		// three meanings make six calls. Only the parent's classes that the pair supports take
		// part.
		for (const std::int32_t meaning : core.GetLexicalVariants()) {
			const int classIndex = word->AddLexicalClass(parent.Fragment.Dictionary.GetClass(meaning));
			classes.Add(classIndex);
			for (const int parentClass : parentClasses)
				word->AddParentLink(&parent, {parentClass, classIndex, UndefinedSemanticSlot});
		}
		// The children hang on the classes gathered in this call, not on all that the word may
		// have from other constituents.
		addGrammaticalChildren(*word, classes, constituent);
	}

	CWord& createGrammaticalWord(const ISemanticCore& core)
	{
		CWord& word = sentences.AddWord(core);
		word.IsAddedWord = true;
		word.Text = GetCoreText(core);
		return word;
	}
};

} // namespace

void AlignGrammaticals(std::span<const CWordPairRecord> records, CLinearizedSentences& source,
                       CLinearizedSentences& target)
{
	CGrammaticalAlignmentSide sides[] = {{TMappedSide::Source, source}, {TMappedSide::Target, target}};
	for (const CWordPairRecord& record : records) {
		if (!record.Pair->HasBothWords())
			continue;
		for (CGrammaticalAlignmentSide& side : sides)
			side.CollectSupportingConstituents(record);
	}
	// Starts only when both sides know all their covered places.
	for (CGrammaticalAlignmentSide& side : sides)
		side.AddGrammaticalWords();
}

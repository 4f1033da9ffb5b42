/*
 * Fills a sentence step by step: first its text and the gaps between its words, then cores and
 * constituents, structures and the links of earlier steps. InitFromAnalysedText cuts the sentence
 * out of a larger text and passes it to InitLexicalPart, which rebuilds logCoords and finds out
 * whether the words can be looked up in the dictionary. Structures are known by number and must be
 * added from 0 upwards, the best first. Constituents are created without a number and receive one
 * from AssignConstituentIds. The sentence owns its cores, constituents and intermediate links, and
 * other members point to them.
 */
#include "base/Guid.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "lexical/graph/LexicalStructure.h"
#include "results/sentence/GapPunctuators.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"
#include "results/sentence/SemanticSentenceImpl.h"

using namespace SembraEngine;

// The text and its words.

void CSemanticSentenceImpl::InitFromAnalysedText(const CLexicalStructure& structure, std::u16string_view wholeText,
                                                 int wholeTextBegin, const CSemanticSentenceCoordsConverter& converter,
                                                 TSentenceType type)
{
	// The converter counts from the start of the text with markup, while wholeText starts at
	// wholeTextBegin. With a sentence at 120 to 135 and wholeTextBegin 100, the part from 20 to 35
	// is taken.
	const int begin = converter.GetTextBegin() - wholeTextBegin, end = converter.GetTextEnd() - wholeTextBegin;
	Verify(begin >= 0 && begin <= end && end <= std::ssize(wholeText), "a sentence outside of its text");
	InitLexicalPart(structure, wholeText.substr(begin, end - begin), converter, type);
}

// Depends on the order of the enumeration: types up to and including LWT_Grammar count as words,
// later ones don't.
static bool isWord(const CLexicalSegment& segment) { return segment.GetPublicType() <= LWT_Grammar; }

// Can something be looked up for the word at a position?
static bool isReadyForCompilation(const CLexicalStructure& structure, int position)
{
	// UndefinedClass has to be ruled out before GetClass is asked for the meaning. A class still
	// under construction doesn't count as a meaning.
	const auto hasFinishedMeaning = [](const CLexeme* lexeme) {
		const CSemanticDictionary& dictionary = CSemanticDictionary::Of(lexeme);
		return std::ranges::any_of(lexeme->GetLexicalVariants(), [&](std::int32_t meaning) {
			return meaning != UndefinedClass && !dictionary.GetClass(meaning)->IsUnderConstruction();
		});
	};
	// One known word with one finished meaning is enough, even if other segments from the same
	// position are unknown.
	return std::ranges::any_of(structure.GetOutgoing(position), [&](const CLexicalSegment* segment) {
		return isWord(*segment) && segment->Lemma != u"#UnknownWord" && segment->Lemma != u"#UnknownName" &&
		       std::ranges::any_of(segment->Lexemes, hasFinishedMeaning);
	});
}

static bool hasWord(const CLexicalStructure& structure, int position)
{
	return std::ranges::any_of(structure.GetOutgoing(position),
	                           [](const CLexicalSegment* segment) { return isWord(*segment); });
}

void CSemanticSentenceImpl::InitLexicalPart(const CLexicalStructure& structure, std::u16string_view sentenceText,
                                            const CSemanticSentenceCoordsConverter& converter, TSentenceType type)
{
	// The text must include its markup, since its length is compared with mapped positions and not
	// with GetEnd() - GetBegin().
	Verify(std::ssize(sentenceText) == converter.GetTextEnd() - converter.GetTextBegin(), "a text of another length");
	language = structure.Language;
	text = sentenceText;
	sentenceType = type;
	buildLogCoords(structure, converter);

	areAllWordsReadyForCompilation = true;
	// Positions here are those of the analysed text, as the structure knows them. One where no
	// word begins counts as ready, so only a word without a finished meaning turns the flag off,
	// and the loop ends there.
	for (int i = converter.GetBegin(); i < converter.GetEnd() && areAllWordsReadyForCompilation; ++i)
		areAllWordsReadyForCompilation = !hasWord(structure, i) || isReadyForCompilation(structure, i);
}

void CSemanticSentenceImpl::buildLogCoords(const CLexicalStructure& structure,
                                           const CSemanticSentenceCoordsConverter& converter)
{
	const CSentenceHeapScope sentenceHeap;
	logCoords.clear();
	for (const CLogicalPosition& position : converter.GetLogicalPositions()) {
		// Both comparisons are strict, so gaps that just touch the sentence stay. For a sentence
		// from 10 to 20, {8, 10} is cut to {10, 10} and {20, 22} to {20, 20}, while {25, 26} ends
		// the loop. That early end needs gaps sorted by their begins.
		if (position.End < converter.GetBegin())
			continue;
		if (position.Begin > converter.GetEnd())
			break;
		const int begin = std::max(position.Begin, converter.GetBegin());
		const int end = std::min(position.End, converter.GetEnd());
		CSemanticLogCoord& coord = AddLogCoord();
		coord.Begin = converter.ConvertBegin(begin);
		// An empty gap must not be converted from both sides: where markup was taken out, its
		// begin maps behind the markup and its end before it, so End would be less than Begin and
		// the check below would fail.
		coord.End = begin == end ? coord.Begin : converter.ConvertEnd(end);
		coord.IsComposite = position.IsComposite;
		Verify(coord.Begin <= coord.End, "a word ends before its begin");
		// Punctuators are looked up with the clipped positions of the analysed text, not with the
		// converted ones just stored in coord.
		AddPunctuators<CLexicalSegment>(coord, structure, begin, end,
		                                [](const CLexicalSegment& segment) { return segment.GetPublicType(); });
	}
}

// Used when there is no lexical structure to ask: the gaps are taken as given, words count as
// ready and the type is set to ST_BestSyntacticTree.
void CSemanticSentenceImpl::InitWithLogCoords(std::uint16_t newLanguage, std::u16string_view newText,
                                              std::span<const CSemanticLogCoord> newLogCoords)
{
	const CSentenceHeapScope sentenceHeap;
	language = newLanguage;
	text = newText;
	areAllWordsReadyForCompilation = true;
	sentenceType = ST_BestSyntacticTree;
	logCoords.assign(newLogCoords.begin(), newLogCoords.end());
}

// Use the reference before adding another gap, since growth of the array may move its elements.
CSemanticLogCoord& CSemanticSentenceImpl::AddLogCoord()
{
	const CSentenceHeapScope sentenceHeap;
	return logCoords.emplace_back();
}

void CSemanticSentenceImpl::SetIgnoredPunctuators(int logCoord, int structure, const CDynamicBitSet& ignored)
{
	const CSentenceHeapScope sentenceHeap;
	CArray<CDynamicBitSet>& sets = logCoordAt(logCoord).IgnoredInStructure;
	// A number below the size already has a set, so each structure can be given one once for a
	// gap, in rising order.
	Verify(structure >= std::ssize(sets), "structures are added in the order of their numbers");
	// Structures that were passed over get empty sets: after structure 0, a call for 3 makes the
	// size 4 and leaves 1 and 2 empty. The last set is therefore new, and uniting fills it with
	// just what is ignored.
	sets.resize(structure + 1);
	sets.back().Unite(ignored);
}

void CSemanticSentenceImpl::CreateGuid() { guid = CreateGuidText(); }

// Cores and constituents.

CSemanticCoreImpl& CSemanticSentenceImpl::CreateCore()
{
	// Each object has its own allocation, so the reference stays valid when the array grows, until
	// the core is removed.
	return *cores.emplace_back(std::make_unique<CSemanticCoreImpl>(*this));
}

CSemanticConstituentImpl& CSemanticSentenceImpl::CreateConstituent()
{
	return *constituents.emplace_back(std::make_unique<CSemanticConstituentImpl>());
}

// Compares addresses, not contents, so an equal object of another sentence fails the check.
template <class TObjects, class TInterface>
static int indexOf(const TObjects& objects, const TInterface& object)
{
	const auto found = std::ranges::find_if(objects, [&](const auto& own) { return own.get() == &object; });
	Verify(found != objects.end(), "an object of another sentence");
	return static_cast<int>(found - objects.begin());
}

int CSemanticSentenceImpl::IndexOfConstituent(const ISemanticConstituent& constituent) const
{
	// Until a sentence is edited, identifiers are indexes.
	const std::int32_t id = constituent.GetId();
	// The identifier is just a hint, which the address confirms. If the constituent with
	// identifier 1 is removed from 0, 1, 2, the one with 2 moves to index 1 and has to be searched
	// for.
	if (id >= 0 && id < std::ssize(constituents) && constituents[id].get() == &constituent)
		return id;
	return indexOf(constituents, constituent);
}

int CSemanticSentenceImpl::IndexOfCore(const ISemanticCore& core) const { return indexOf(cores, core); }

// Numbers new constituents, whose identifier is -1, and leaves known identifiers as they are, so
// it can be called again after more were created. Identifiers 0, 2, -1, -1 become 0, 2, 3, 4.
void CSemanticSentenceImpl::AssignConstituentIds()
{
	std::int32_t nextId = 0;
	bool isNew = false;
	for (const auto& constituent : constituents) {
		isNew |= constituent->Id == -1;
		// New constituents are appended, so after the first -1 no numbered one may follow.
		// Otherwise a number given here could meet the same one further on.
		Verify(isNew ? constituent->Id == -1 : constituent->Id >= 0, "identifiers of constituents have a gap");
		if (isNew)
			constituent->Id = nextId;
		nextId = std::max(nextId, constituent->Id + 1);
	}
}

// Structures.

void CSemanticSentenceImpl::AddStructureInfo(int structure, double quality, bool isCorrectlyAnalysed)
{
	Verify(structure == GetStructuresCount(), "structures are added in the order of their numbers");
	// An equal quality is allowed. Structure 0 has no predecessor, and testing for it first keeps
	// back() from being called on an empty array.
	Verify(structure == 0 || quality <= structureQualities.back(), "the best structures come first");
	structureQualities.push_back(quality);
	if (!isCorrectlyAnalysed)
		incorrectStructures.Add(structure);
}

bool CSemanticSentenceImpl::AddStructureRoot(CSemanticConstituentImpl& constituent)
{
	// Roots are plain pointers to objects that constituents owns, which is why RemoveConstituent
	// also has to clear them from here.
	return AddOnce(structureRoots, &constituent);
}

void CSemanticSentenceImpl::SetStructureArrays(int structure, CPositionPairs first, CPositionPairs second)
{
	Verify(structure >= 0, "there is no such structure");
	// Equal pairs of arrays are stored once and shared by index. If structures 0 and 2 have the
	// same arrays and 1 has none, structureArrays has one entry and arraysOfStructures is {0,
	// NoArrays, 0}.
	const auto known = std::ranges::find_if(structureArrays, [&](const CStructureArrays& arrays) {
		return std::ranges::equal(arrays.First, first) && std::ranges::equal(arrays.Second, second);
	});
	// Taken before push_back, which may invalidate the iterator. If nothing was found, it is the
	// old size and so the index of the entry about to be added.
	const auto index = static_cast<int>(known - structureArrays.begin());
	if (known == structureArrays.end())
		structureArrays.push_back({{first.begin(), first.end()}, {second.begin(), second.end()}});
	if (structure >= std::ssize(arraysOfStructures))
		arraysOfStructures.resize(structure + 1, NoArrays);
	arraysOfStructures[structure] = index;
}

// Views of earlier steps.

void CSemanticSentenceImpl::AddIntermediateTreeLink(std::unique_ptr<IIntermediateTreeLink> link)
{
	// The key has to be read before the link is moved away. A later link with the same ends and
	// slot takes the place in the map, while the earlier one stays in the list.
	const CIntermediateLinkKey key = {link->GetParent()->GetId(), link->GetChild()->GetId(), link->GetSurfaceSlot()};
	intermediateTreeLinks.push_back(std::move(link));
	intermediateTreeLinksByEnds[key] = intermediateTreeLinks.back().get();
}

IIntermediateTreeLink* CSemanticSentenceImpl::FindIntermediateTreeLink(const IIntermediateConstituent& parent,
                                                                       const IIntermediateConstituent& child,
                                                                       std::uint16_t surfaceSlot) const
{
	const auto found = intermediateTreeLinksByEnds.find({parent.GetId(), child.GetId(), surfaceSlot});
	return found != intermediateTreeLinksByEnds.end() ? found->second : nullptr;
}

IIntermediateConstituent* CSemanticSentenceImpl::FindIntermediateConstituentById(std::int32_t id) const
{
	return findById(IntermediateConstituents, id);
}

IMatchedEllipsisTemplateConstituent*
CSemanticSentenceImpl::FindMatchedEllipsisTemplateConstituentById(std::int32_t id) const
{
	return findById(MatchedEllipsisTemplateConstituents, id);
}

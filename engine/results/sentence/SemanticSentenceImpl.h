/*
 * Holds the result for one sentence: its text, the gaps between its words, the structures found
 * for it, its cores and constituents with their links, and several intermediate views. The Init,
 * Create, Add and Set methods and the public fields fill it; hosts read the same data through
 * ISemanticSentence and can remove parts of it. Arrays of unique pointers own the objects, while
 * structureRoots and intermediateTreeLinksByEnds merely point at some of them. Whatever removes an
 * owned object therefore has to keep these two in step. Getters such as GetCore go through at,
 * which verifies the index.
 */
#pragma once

#include "results/sentence/SemanticCollocationStorage.h"
#include "results/sentence/SemanticNonTreeLinkImpl.h"

class CLexicalStructure;
class CSemanticSentenceCoordsConverter;

// Filled by whoever exports a result. It owns everything that is made for it.
class CSemanticSentenceImpl final : public SembraEngine::ISemanticSentence,
									public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	using CPositionPairs = std::span<const SembraEngine::CPositionPair>;
	// An object keeps its address when the array grows, since just its pointer moves. The roots
	// and the map of intermediate links hold raw pointers and depend on this.
	template <class T>
	using CObjects = CSentenceArray<std::unique_ptr<T>>;

	// The public fields are written directly, without checks; the virtual getters below return
	// them as they stand.
	bool IsAnalysedInEmergency = false;
	bool IsBeginCut = false;
	bool IsEndCut = false;
	// -1 stands for no position. The log writes both positions as soon as one of them differs from
	// -1.
	int GenericGraphBegin = -1;
	int GenericGraphEnd = -1;
	CSemanticCollocationStorage Collocations;
	CObjects<CSemanticNonTreeLinkImpl> NonTreeLinks;
	CObjects<CSemanticExternalNonTreeLinkImpl> ExternalNonTreeLinks;
	CObjects<SembraEngine::IGenericConstituent> GenericConstituents;
	CObjects<SembraEngine::IGenericTreeLink> GenericTreeLinks;
	CObjects<SembraEngine::IIntermediateConstituent> IntermediateConstituents;
	CObjects<SembraEngine::IIntermediateFragment> IntermediateFragments;
	CObjects<SembraEngine::IMatchedEllipsisTemplateConstituent> MatchedEllipsisTemplateConstituents;
	CObjects<SembraEngine::IMatchedEllipsisTemplate> MatchedEllipsisTemplates;
	// Null until it is set, so a reader has to test it first, as the log does.
	CPtr<SembraEngine::ILexicalGLD> LexicalResult;

	// The text and its words. The whole text comes as it was before markup was taken out, and begins at a position of
	// its own; the second form takes the text of the sentence alone, the third everything as it is.
	void InitFromAnalysedText(const CLexicalStructure& structure, std::u16string_view wholeText, int wholeTextBegin,
	                          const CSemanticSentenceCoordsConverter& converter, SembraEngine::TSentenceType type);
	void InitLexicalPart(const CLexicalStructure& structure, std::u16string_view text,
	                     const CSemanticSentenceCoordsConverter& converter, SembraEngine::TSentenceType type);
	// The language is an argument here, as there is no lexical structure to go with the text.
	void InitWithLogCoords(std::uint16_t language, std::u16string_view text,
	                       std::span<const SembraEngine::CSemanticLogCoord> logCoords);
	void CreateGuid();

	// The gaps between words. A new one is empty; whoever adds punctuators to it needs a CSentenceHeapScope.
	SembraEngine::CSemanticLogCoord& AddLogCoord();
	// The gap has to exist already: logCoordAt verifies the index and adds nothing.
	void SetBreakQuality(int logCoord, double quality) { logCoordAt(logCoord).BreakQuality = quality; }
	// By their indexes in the gap. Structures come in the order of their numbers, and may be left out.
	void SetIgnoredPunctuators(int logCoord, int structure, const CDynamicBitSet& ignored);

	CSemanticCoreImpl& CreateCore();
	CSemanticConstituentImpl& CreateConstituent();
	const CObjects<CSemanticCoreImpl>& GetOwnCores() const { return cores; }
	const CObjects<CSemanticConstituentImpl>& GetOwnConstituents() const { return constituents; }
	// For objects that hosts hand back. Those of other sentences are an internal error.
	CSemanticConstituentImpl& GetOwnConstituent(const SembraEngine::ISemanticConstituent& constituent) const
	{
		// No range check is needed here, because IndexOfConstituent accepts nothing but
		// constituents of this sentence.
		return *constituents[IndexOfConstituent(constituent)];
	}
	// The result is a position in constituents, not an identifier. GetOwnConstituent uses it
	// directly as an index; to go by identifier there is GetConstituentById.
	int IndexOfConstituent(const SembraEngine::ISemanticConstituent& constituent) const;
	int IndexOfCore(const SembraEngine::ISemanticCore& core) const;
	// Constituents without an identifier stand behind the others. They get the next ones.
	void AssignConstituentIds();

	// Structures come in the order of their numbers, none better than the one before it.
	void AddStructureInfo(int structure, double quality, bool isCorrectlyAnalysed);
	bool AddStructureRoot(CSemanticConstituentImpl& constituent); // false if it is one already
	void SetStructureArrays(int structure, CPositionPairs first, CPositionPairs second);

	// The latest link between two constituents through a slot is the one that is found; none for an unknown one.
	void AddIntermediateTreeLink(std::unique_ptr<SembraEngine::IIntermediateTreeLink> link);
	SembraEngine::IIntermediateTreeLink* FindIntermediateTreeLink(const SembraEngine::IIntermediateConstituent& parent,
	                                                              const SembraEngine::IIntermediateConstituent& child,
	                                                              std::uint16_t surfaceSlot) const;
	SembraEngine::IIntermediateConstituent* FindIntermediateConstituentById(std::int32_t id) const;
	SembraEngine::IMatchedEllipsisTemplateConstituent*
	FindMatchedEllipsisTemplateConstituentById(std::int32_t id) const;

	std::u16string_view GetGuid() const override { return guid; }
	std::uint16_t GetLanguage() const override { return language; }
	std::u16string_view GetText() const override { return text; }
	SembraEngine::TSentenceType GetSentenceType() const override { return sentenceType; }
	// Constituents alone decide this. A sentence that has text and gaps but no constituents still
	// counts as empty.
	bool IsEmpty() const override { return constituents.empty(); }
	bool AreAllWordsReadyForCompilation() const override { return areAllWordsReadyForCompilation; }
	bool IsEmergencyAnalysed() const override { return IsAnalysedInEmergency; }
	bool IsBeginTruncated() const override { return IsBeginCut; }
	bool IsEndTruncated() const override { return IsEndCut; }
	int GetGenericGraphBeginTextPosition() const override { return GenericGraphBegin; }
	int GetGenericGraphEndTextPosition() const override { return GenericGraphEnd; }

	int GetStructuresCount() const override { return static_cast<int>(structureQualities.size()); }
	double GetStructureQuality(int structure) const override { return at(structureQualities, structure); }
	// Just the numbers of incorrect structures are stored. With 2 in the set, structure 2 gives
	// false and structure 0 gives true, so a structure is correct unless it was entered there.
	bool IsStructureCorrectlyAnalysed(int structure) const override { return !incorrectStructures.Contains(structure); }
	CPositionPairs GetFirstStructureArray(int structure) const override;
	CPositionPairs GetSecondStructureArray(int structure) const override;

	int GetStructureRootsCount() const override { return static_cast<int>(structureRoots.size()); }
	SembraEngine::ISemanticConstituent& GetStructureRoot(int index) const override
	{
		// One list serves all structures, and a root stands in it once even if it belongs to
		// several of them. A caller that wants the roots of one structure has to filter by
		// structure number, as the log does.
		return *at(structureRoots, index);
	}
	int GetConstituentsCount() const override { return static_cast<int>(constituents.size()); }
	// The method is const but the object is not: constness of the sentence does not pass through
	// the pointer, so a host can change what it gets here.
	SembraEngine::ISemanticConstituent& GetConstituent(int index) const override { return *at(constituents, index); }
	SembraEngine::ISemanticConstituent* GetConstituentById(std::int32_t id) const override;
	int GetCoresCount() const override { return static_cast<int>(cores.size()); }
	SembraEngine::ISemanticCore& GetCore(int index) const override { return *at(cores, index); }
	std::span<const std::int32_t> GetCoreSyntFormIds(const SembraEngine::ISemanticCore& core) const override
	{
		// The core is looked up by IndexOfCore first, so its forms are read from an object that
		// this sentence owns.
		return cores[IndexOfCore(core)]->SyntForms;
	}
	void GetTreeLinks(CArray<SembraEngine::ISemanticTreeLink*>& links) const override;

	int GetNonTreeLinksCount() const override { return static_cast<int>(NonTreeLinks.size()); }
	SembraEngine::ISemanticNonTreeLink& GetNonTreeLink(int index) const override { return *at(NonTreeLinks, index); }
	int GetExternalNonTreeLinksCount() const override { return static_cast<int>(ExternalNonTreeLinks.size()); }
	SembraEngine::ISemanticExternalNonTreeLink& GetExternalNonTreeLink(int index) const override
	{
		return *at(ExternalNonTreeLinks, index);
	}
	void GetNonTreeLinkRecords(CArray<SembraEngine::CNonTreeLinkRecord>& records) const override;
	void GetExternalNonTreeLinkRecords(CArray<SembraEngine::CExternalNonTreeLinkRecord>& records) const override;

	int GetCollocationMatchesCount() const override { return static_cast<int>(Collocations.GetMatches().size()); }
	SembraEngine::ISemanticCollocationMatch& GetCollocationMatch(int index) const override
	{
		return *at(Collocations.GetMatches(), index);
	}

	int GetLogCoordsCount() const override { return static_cast<int>(logCoords.size()); }
	// Gaps are held by value and not through pointers. A reference from here should not be kept
	// across AddLogCoord, which can move the elements.
	const SembraEngine::CSemanticLogCoord& GetLogCoord(int index) const override { return at(logCoords, index); }
	void MarkApprovedWordBegin(int position) override;

	SembraEngine::ISemanticSentence* GetSentenceWithAlternatives() const override
	{
		return sentenceWithAlternatives.Get();
	}
	// The log casts this sentence to CSemanticSentenceImpl and writes it by recursion. It has to
	// be of that class, and a chain of alternatives must not lead back to its start.
	void SetSentenceWithAlternatives(CPtr<SembraEngine::ISemanticSentence> sentence) override;
	CPtr<SembraEngine::ILexicalGLD> GetLexicalResult() const override { return LexicalResult; }

	std::span<const std::unique_ptr<SembraEngine::IGenericConstituent>> GetGenericConstituents() const override
	{
		// This span and those below look into the arrays of the sentence, which keeps ownership.
		// Adding to such an array can leave an earlier span dangling.
		return GenericConstituents;
	}
	std::span<const std::unique_ptr<SembraEngine::IGenericTreeLink>> GetGenericTreeLinks() const override
	{
		return GenericTreeLinks;
	}
	std::span<const std::unique_ptr<SembraEngine::IIntermediateConstituent>>
	GetIntermediateConstituents() const override
	{
		return IntermediateConstituents;
	}
	std::span<const std::unique_ptr<SembraEngine::IIntermediateFragment>> GetIntermediateFragments() const override
	{
		return IntermediateFragments;
	}
	std::span<const std::unique_ptr<SembraEngine::IMatchedEllipsisTemplateConstituent>>
	GetMatchedEllipsisTemplateConstituents() const override
	{
		return MatchedEllipsisTemplateConstituents;
	}
	std::span<const std::unique_ptr<SembraEngine::IMatchedEllipsisTemplate>>
	GetMatchedEllipsisTemplates() const override
	{
		return MatchedEllipsisTemplates;
	}

	void RemoveCore(SembraEngine::ISemanticCore& core) override;
	void RemoveConstituent(SembraEngine::ISemanticConstituent& constituent) override;
	void RemoveTreeLink(SembraEngine::ISemanticTreeLink& link) override;
	void RemoveNonTreeLink(SembraEngine::ISemanticNonTreeLink& link) override;
	void RemoveExternalNonTreeLink(SembraEngine::ISemanticExternalNonTreeLink& link) override;
	void RemoveCollocationMatch(SembraEngine::ISemanticCollocationMatch& match) override;
	void RemoveStructures(const CDynamicBitSet& structures) override;
	bool RestrictCoreLexemes(SembraEngine::ISemanticCore& core, std::span<const std::int32_t> lexemes) override;
	bool RestrictCoreClasses(SembraEngine::ISemanticCore& core, std::span<const std::int32_t> classes) override;
	bool RemoveEmptyChildAlternatives() override;
	void RemoveUnresolvedReferences(bool removesLinks) override;
	SembraEngine::ISemanticTreeLink& MarkTreeLink(SembraEngine::ISemanticTreeLink& link) override;

	// It names dictionary objects by identifiers that outlast a new build of the dictionary. What the present one lacks
	// is read as none. A sentence that could not be read is empty.
	void Serialize(CArchive& archive) override;
	void WriteToXmlLog(CXmlLog& log) const override;
	void WriteToXmlLogFile(std::u16string_view fileName) const override;

	std::uint32_t GetHashKey() const override;
	std::size_t GetAllocatedMemory() const override
	{
		// This is the total of the memory manager, not the size of this one sentence. The log gets
		// the size of a sentence as the difference between the totals before and after it loads a
		// copy.
		return CSemanticSentenceAllocator::GetMemoryManager().GetAllocatedSize();
	}

private:
	// Nested, so that it can reach the private fields.
	class CArchiver;

	// Several structures may have the same lists.
	struct CStructureArrays {
		CSentenceArray<SembraEngine::CPositionPair> First;
		CSentenceArray<SembraEngine::CPositionPair> Second;
	};
	// No index of structureArrays can be negative, so this value cannot be mistaken for one.
	static constexpr int NoArrays = -1;
	struct CIntermediateLinkKey {
		std::int32_t Parent;
		std::int32_t Child;
		std::uint16_t SurfaceSlot;

		// Compares Parent, then Child, then SurfaceSlot, in the order of declaration: {1, 2, 5}
		// comes before {1, 3, 0}. The map needs such an order, and two links share a key only if
		// all three values agree.
		auto operator<=>(const CIntermediateLinkKey&) const = default;
	};

	CSentenceText guid;
	std::uint16_t language = 0;
	CSentenceText text;
	// Until an Init method sets it, a sentence passes for a lexical one, with no language and no
	// text.
	SembraEngine::TSentenceType sentenceType = SembraEngine::ST_Lexical;
	bool areAllWordsReadyForCompilation = true;
	CSentenceArray<SembraEngine::CSemanticLogCoord> logCoords;

	CSentenceArray<double> structureQualities;
	CStructureNumbers incorrectStructures;
	// Not owning: these point into constituents. A pointer left here after its constituent is gone
	// would dangle.
	CSentenceArray<CSemanticConstituentImpl*> structureRoots;
	CSentenceArray<CStructureArrays> structureArrays;
	// Holds one entry for a structure, an index into structureArrays. With {0, 0, NoArrays},
	// structures 0 and 1 share the first pair of lists and structure 2 has none, so changing a
	// shared pair in place would change it for both.
	CSentenceArray<int> arraysOfStructures; // indexes of them

	CObjects<CSemanticCoreImpl> cores;
	CObjects<CSemanticConstituentImpl> constituents;
	CObjects<SembraEngine::IIntermediateTreeLink> intermediateTreeLinks;
	// Finds links that intermediateTreeLinks owns. A key leads to one link, so when a second link
	// comes for the same ends and slot, the key has to be pointed at the newer one.
	std::map<CIntermediateLinkKey, SembraEngine::IIntermediateTreeLink*, std::less<>,
	         CSentenceHeapAllocator<std::pair<const CIntermediateLinkKey, SembraEngine::IIntermediateTreeLink*>>>
		intermediateTreeLinksByEnds;
	CPtr<SembraEngine::ISemanticSentence> sentenceWithAlternatives;

	template <class TElements>
	static const typename TElements::value_type& at(const TElements& elements, int index)
	{
		// The size is taken as a signed number, so that a negative index such as -1 fails the
		// check and is not converted to a huge unsigned one.
		Verify(index >= 0 && index < std::ssize(elements), "a sentence has no such object");
		return elements[index];
	}
	template <class T>
	static T* findById(const CObjects<T>& objects, std::int32_t id)
	{
		// A linear search, which costs more with each object. If two objects have the same
		// identifier the first one is returned; if there is none, null.
		const auto found = std::ranges::find(objects, id, [](const auto& object) { return object->GetId(); });
		return found != objects.end() ? found->get() : nullptr;
	}
	SembraEngine::CSemanticLogCoord& logCoordAt(int index)
	{
		// Reuses the range check of GetLogCoord. Casting const away is sound because this method
		// is not const, so the gap belongs to a sentence that may be changed.
		return const_cast<SembraEngine::CSemanticLogCoord&>(GetLogCoord(index));
	}
	const CStructureArrays* findStructureArrays(int structure) const;
	bool isRootOfAnotherStructure(const CSemanticConstituentImpl& root, const CDynamicBitSet& structures) const;
	void buildLogCoords(const CLexicalStructure& structure, const CSemanticSentenceCoordsConverter& converter);
};

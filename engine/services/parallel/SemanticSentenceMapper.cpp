/*
 * Pairs the words of source sentences with those of target sentences and keeps the pairs for later
 * queries. The languages must be set before Map, which drops the former result, joins each side
 * into one linearized fragment and maps the two, a second time if aligning the grammaticals added
 * words. The getters read the stored pairs, and FindMapping looks them up through an index that it
 * fills on demand. Pointers handed out lead into the stored pairs, so they are good only until the
 * next Map or the end of the mapper.
 */
#include "sembra/SemanticSentenceMapper.h"

#include "base/ObjectRegistry.h"
#include "semantics/alignment/LinearizedSemanticStructureMapper.h"
#include "services/analysis/RequestFrame.h"
#include "services/parallel/GrammaticalAlignment.h"
#include "services/parallel/MappedWords.h"
#include "syntax/models/QualityCalculator.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

namespace {

class CSemanticSentenceMapper final : public ISemanticSentenceMapper {
public:
	void SetLanguages(std::uint16_t source, std::uint16_t target) override
	{
		const CMemoryManagerSwitcher defaultManager;
		const CEngineContextScope scope(frame.Context);
		frame.Context.ResetSettings();
		frame.SetLanguages(source, target);
	}

	void Map(CSentences source, CSentences target) override
	{
		const CMemoryManagerSwitcher defaultManager;
		Verify(frame.Context.Source().Language != 0, "the mapper doesn't know its languages");
		clear();
		// Filled even if the other side is empty: FindMapping then still accepts constituents of
		// these sentences and answers null.
		sourceSide.Sentences.assign(source.begin(), source.end());
		targetSide.Sentences.assign(target.begin(), target.end());
		// Nothing can be paired, so the pairs stay empty and the penalty stays as clear() left it.
		if (source.empty() || target.empty())
			return;

		CEngineContext& context = frame.Context;
		const CEngineContextScope scope(context);
		context.LoadSettings({}, frame.IsLogOpenedInViewer);
		// Stands before the opening, so that an exception from the mapping also leaves through
		// this scope.
		const DebugLogCloseScope debugLog(context);
		context.OpenDebugLog();
		mapWords(linearizeSentences(context.Source(), source), linearizeSentences(context.Target(), target));
	}

	void GetMappedConstituents(CArray<const IMappedSemanticConstituent*>& found) const override { getPairs(found); }
	void GetMappedPairs(CArray<const IMappedWordsPair*>& found) const override { getPairs(found); }
	int GetMappedPairCount() const override { return static_cast<int>(pairs.size()); }
	const IMappedWordsPair& GetMappedPair(int index) const override
	{
		Verify(index >= 0 && index < GetMappedPairCount(), "there is no such pair");
		return *pairs[index];
	}
	const IMappedWordsPair* FindMapping(TMappedSide side, const ISemanticConstituent& constituent) override;

	double GetTotalPenalty() const override { return totalPenalty.ToReal(); }
	const CMappingFlagName* GetReasonNames() const override { return MappingFlagNames; }

	void SetAlignGrammaticals(bool isOn) override { areGrammaticalsAligned = isOn; }
	void SetOpenLogInViewer(bool isOn) override { frame.IsLogOpenedInViewer = isOn; }

private:
	struct CSide {
		CArray<CPtr<const ISemanticSentence>> Sentences;
		CHashMap<const ISemanticConstituent*, const IMappedWordsPair*> PairsByConstituent; // once somebody asks
	};

	CRequestFrame frame;
	CSide sourceSide;
	CSide targetSide;
	// Owns the pairs. The indexes of both sides hold raw pointers to them, so pairs and indexes
	// must be emptied together, as clear() does.
	CArray<std::unique_ptr<CMappedWordsPair>> pairs;
	// Unset only until the first Map; clear() puts a default value here.
	CQuality totalPenalty = UnsetQuality;
	// Read while mapping, so a change shows from the next Map on.
	bool areGrammaticalsAligned = true;

	void clear()
	{
		sourceSide = {};
		targetSide = {};
		pairs.clear();
		totalPenalty = {};
	}

	template <class TInterface>
	void getPairs(CArray<const TInterface*>& found) const
	{
		found.clear();
		for (const std::unique_ptr<CMappedWordsPair>& pair : pairs)
			found.push_back(pair.get());
	}

	static CLinearizedSentences linearizeSentences(const CEngineLanguageSlot& language, CSentences sentences);
	void mapWords(CLinearizedSentences source, CLinearizedSentences target);
};

const CClassRegistration<CSemanticSentenceMapper> mapperRegistration(u"Sembra.Engine.SemanticSentenceMapper");

CLinearizedSentences CSemanticSentenceMapper::linearizeSentences(const CEngineLanguageSlot& language,
                                                                 CSentences sentences)
{
	CLinearizedSentences linearized(language.Dictionary.Get());
	// The sentences are added in the order given, all to one object, so a word may find its
	// partner in any sentence of the other side.
	for (const CPtr<const ISemanticSentence>& sentence : sentences) {
		Verify(static_cast<bool>(sentence), "one of the sentences is missing");
		linearized.AddSentence(*sentence);
	}
	return linearized;
}

// Works on its own two sides, since the alignment of grammaticals may add words to them. The pairs
// are made from the mapper's last result, whichever pass that was.
void CSemanticSentenceMapper::mapWords(CLinearizedSentences source, CLinearizedSentences target)
{
	// Captures by reference, so the second call writes the fragments as they have grown.
	const auto writeFragments = [&] {
		WriteFragmentToXml(frame.Context.DebugLog, *source.Fragment, u"SourceFragment");
		WriteFragmentToXml(frame.Context.DebugLog, *target.Fragment, u"TargetFragment");
	};
	writeFragments();
	const CEngineContext& context = frame.Context;
	CLinearizedSemanticStructureMapper mapper(context.GetQualityCalculator(context.Source().Language).Parameters());
	mapper.Map(source.Fragment, target.Fragment);
	CQuality total = mapper.GetBestTotal();

	if (areGrammaticalsAligned) {
		const CXmlLogNodeScope node(&frame.Context.DebugLog, frame.Context.DebugLog.IsEnabled(), u"AlignGrammaticals");
		const int wordCount = source.Fragment->GetWordCount() + target.Fragment->GetWordCount();
		// Kept apart from the mapper, because these pairs are handed back to it for the second
		// pass.
		const CArray<CWordPairRecord> settled = mapper.GetResult();
		AlignGrammaticals(settled, source, target);
		// Only added words call for a second pass. With 7 and 8 words the count is 15; if two are
		// added, 17 > 15 and the mapper runs again from the settled pairs. Otherwise the first
		// result stands.
		if (source.Fragment->GetWordCount() + target.Fragment->GetWordCount() > wordCount) {
			writeFragments();
			mapper.Map(source.Fragment, target.Fragment, settled);
			// Both passes count: totals of 3 and 1 give 4.
			total += mapper.GetBestTotal();
		}
	}

	// A record may lack the word of one side, which then gets no constituents. Word ids index
	// WordConstituents, so whatever adds a word must add its entry there too.
	const auto constituentsOf = [](const CLinearizedSentences& side, const CWord* word) {
		return word != nullptr ? side.WordConstituents[word->Id] : CMappedConstituents();
	};
	for (const CWordPairRecord& record : mapper.GetResult()) {
		pairs.push_back(std::make_unique<CMappedWordsPair>(record, constituentsOf(source, record.Pair->Source),
		                                                   constituentsOf(target, record.Pair->Target)));
	}
	totalPenalty = total;
}

const IMappedWordsPair* CSemanticSentenceMapper::FindMapping(TMappedSide side, const ISemanticConstituent& constituent)
{
	const CMemoryManagerSwitcher defaultManager;
	Verify(constituent.GetCore() != nullptr, "a constituent has no core");
	auto& [sentences, pairsByConstituent] = side == TMappedSide::Source ? sourceSide : targetSide;
	Verify(std::ranges::find(sentences, &constituent.GetCore()->GetSentence(), &CPtr<const ISemanticSentence>::Get) !=
	           sentences.end(),
	       "a constituent of a sentence that was not mapped on this side");
	// Filled by the first question about a side and emptied by Map. If several pairs name the same
	// constituent, the last one wins: of pairs 0 and 2, pair 2 is found. While no pair has
	// constituents on this side the index stays empty, and the loop runs at each call.
	if (pairsByConstituent.empty()) {
		for (const std::unique_ptr<CMappedWordsPair>& pair : pairs) {
			for (const ISemanticConstituent* const each : pair->GetWord(side).Constituents())
				pairsByConstituent[each] = pair.get();
		}
	}
	const auto found = pairsByConstituent.find(&constituent);
	// Null means that the sentence was mapped but no pair holds this constituent.
	return found != pairsByConstituent.end() ? found->second : nullptr;
}

} // namespace

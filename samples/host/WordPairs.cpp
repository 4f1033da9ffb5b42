/*
 * Analyses a text and its translation separately, lets the mapper pair their constituents, and
 * prints a line for each pair with its penalty and the reasons for it. The total follows, and for
 * two single sentences their distance as well. The mapper has to know both languages before it
 * maps, and its results are read only after that.
 */
#include "WordPairs.h"

#include "Dictionaries.h"
#include "Documents.h"
#include "Trees.h"
#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"
#include "sembra/SemanticSentenceDistance.h"
#include "sembra/SemanticSentenceMapper.h"

#include <iomanip>
#include <iostream>

using namespace SembraEngine;

namespace {

using CSentences = std::vector<CPtr<const ISemanticSentence>>;

CSentences analyse(std::u16string_view text)
{
	// Each text has an engine of its own, initialized for the language that is guessed from that
	// text.
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(GuessLanguage(text));
	const CPtr<Text::ITextDocument> document = MakeDocument(text);
	const AnalysisParameters parameters = {
		.ResultKind = TAnalysisResultKind::BestSyntacticTree, .ExportSemantemes = true, .MatchCollocations = true};
	CSentences sentences;
	for (const AnalysisResultItem& result :
	     engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters))
		sentences.push_back(result.Sentence);
	return sentences;
}

// What isn't written goes by an ellipsis.
CUnicodeString describe(const ISemanticConstituent* constituent)
{
	// A pair may lack a constituent on one side, and a dash fills its column.
	if (constituent == nullptr)
		return u"-";
	const ISemanticCore& core = *constituent->GetCore();
	// Brackets are asked about first, so a bracketed construction appears as "(sentence)" whatever
	// text it has.
	return core.IsBracketed()       ? CUnicodeString(u"(sentence)")
	       : core.GetText().empty() ? CUnicodeString(u"[…]")
	                                : CUnicodeString(core.GetText());
}

CUnicodeString describeReasons(const ISemanticSentenceMapper& mapper, std::uint32_t reasons)
{
	CUnicodeString names;
	// An entry without a name ends the table. Each reason is tested by its bits: 5 selects the
	// entries whose value contains 1 or 4, and their names are joined by commas.
	for (const CMappingFlagName* reason = mapper.GetReasonNames(); reason->Name != nullptr; ++reason) {
		if ((reasons & reason->Value) != 0)
			(names += names.empty() ? u"" : u", ") += reason->Name;
	}
	return names;
}

} // namespace

void PrintWordPairs(std::u16string_view text, std::u16string_view translation)
{
	const CSentences source = analyse(text);
	const CSentences target = analyse(translation);
	const auto mapper = CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");
	mapper->SetLanguages(GuessLanguage(text), GuessLanguage(translation));
	mapper->Map(source, target);

	std::cout << std::fixed << std::setprecision(2) << "\n";
	CArray<const IMappedSemanticConstituent*> words;
	mapper->GetMappedConstituents(words);
	// One index reads both lists, so the constituents must come in the order of the pairs and be
	// no fewer.
	for (int i = 0; i < mapper->GetMappedPairCount(); ++i) {
		const IMappedWordsPair& pair = mapper->GetMappedPair(i);
		std::cout << "\t" << Column(describe(words[i]->GetSourceConstituent()), 16)
				  << Column(describe(words[i]->GetTargetConstituent()), 16) << pair.GetPenalty() << "  "
				  << Utf8Str(describeReasons(*mapper, pair.GetPenaltyReasons())) << "\n";
	}
	std::cout << "total " << mapper->GetTotalPenalty() << "\n";
	// The distance is taken between one sentence and one other, so it is left out as soon as
	// either text gives none or several.
	if (source.size() == 1 && target.size() == 1) {
		const auto distance = CreateObject<ISemanticSentenceDistance>(u"Sembra.Engine.SemanticSentenceDistance");
		std::cout << "distance " << distance->CalculateDistance(source[0], target[0]) << "\n";
	}
}

/*
 * Writes the normal form of a phrase that a host describes as a tree. Initialize must come first,
 * since Synthesize insists on a dictionary. Synthesize prepares the settings and the log;
 * SynthesizeText then answers with ready text if the phrase has some, or else sets up a heap on
 * which writePhrase transforms the tree and writes its words. The requests share one context and
 * one set of timers, so an object can serve only one at a time.
 */
#include "base/ObjectRegistry.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "foundation/EngineHeap.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "sembra/NormalFormSynthesizer.h"
#include "services/analysis/RequestFrame.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "services/phrases/SourceCapitalization.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/words/LexicalSynthesizer.h"

using SembraEngine::CNormalFormSynthesizerException;
using SembraEngine::INormalFormSynthesizer;
using SembraEngine::INormalizationResult;
using SembraEngine::IStructureForSynthesis;

namespace {

class CNormalizationResultImpl final : public INormalizationResult {
public:
	CNormalizationResultImpl(std::u16string_view text, bool isEmergency) : text(text), isEmergency(isEmergency) {}

	CUnicodeString GetText() const override { return text; }
	bool IsEmergency() const override { return isEmergency; }

private:
	const CUnicodeString text;
	const bool isEmergency;
};
using CResultPtr = CPtr<CNormalizationResultImpl>;

class CNormalFormSynthesizerImpl final : public INormalFormSynthesizer {
public:
	void Initialize(std::uint16_t language, std::u16string_view settingsFile) override
	{
		const CMemoryManagerSwitcher defaultManager;
		const CEngineContextScope scope(context);
		// The phrase is rewritten in its own language, so both sides get the same one.
		frame.SetLanguages(language, language);
		// Only remembered here; each Synthesize loads the settings from it anew.
		frame.SettingsFile = settingsFile;
	}
	std::uint16_t GetLanguage() const override { return context.Source().Language; }
	void SetTranslationLogEnabled(bool isOn) override { isTranslationLogEnabled = isOn; }
	bool IsTranslationLogEnabled() const override { return isTranslationLogEnabled; }
	void SetEmergencyProcessingEnabled(bool isOn) override
	{
		using TEmergency = CNormalFormSynthesizerStructureTransformer::TEmergency;
		emergency = isOn ? TEmergency::Allowed : TEmergency::Refused;
	}
	CPtr<INormalizationResult> Synthesize(IStructureForSynthesis& phrase) override;

private:
	CRequestFrame frame;
	// Refers into frame and so must be declared after it.
	CEngineContext& context = frame.Context;
	bool isTranslationLogEnabled = false;
	CNormalFormSynthesizerStructureTransformer::TEmergency emergency =
		CNormalFormSynthesizerStructureTransformer::TEmergency::Allowed;
	CNormalFormTimers timers;

	const CSemanticDictionary& dictionary() const { return context.Source().Dictionary.Get(); }
	CResultPtr SynthesizeText(const CStructureForSynthesisImpl& phrase);
	CResultPtr writePhrase(const CStructureForSynthesisImpl& phrase);
	void writeWords(CLexicalSynthesizer& words, CNormalFormSynthesizerStructureTransformer& transformer) const;
	void logRequest(const CStructureForSynthesisImpl& phrase);
	void logTimes();
};

const CClassRegistration<CNormalFormSynthesizerImpl>
	normalFormSynthesizerRegistration(u"Sembra.Engine.INormalFormSynthesizer");

CPtr<INormalizationResult> CNormalFormSynthesizerImpl::Synthesize(IStructureForSynthesis& phrase)
{
	// The stages read the fields of this implementation and not the interface, so a structure of
	// another class is refused.
	const auto* const ownPhrase = dynamic_cast<const CStructureForSynthesisImpl*>(&phrase);
	Verify(ownPhrase != nullptr, "a structure for synthesis of another make");
	Verify(static_cast<bool>(context.Source().Dictionary), "a synthesizer of normal forms that was not initialized");
	const CMemoryManagerSwitcher defaultManager;
	// Comes before the settings, the log and every stage, so an oversized tree is refused before
	// any of them walks it.
	CheckSourceStructure(ownPhrase->IsTreeSmallEnough());
	const CEngineContextScope contextScope(context);
	context.LoadSettings(frame.SettingsFile, isTranslationLogEnabled);
	const DebugLogCloseScope logScope(context);
	context.OpenDebugLog();

	// The timers outlive a request; without this the times of earlier ones could add to those
	// logged now.
	timers = {};
	if (isTranslationLogEnabled)
		logRequest(*ownPhrase);
	const CResultPtr result = SynthesizeText(*ownPhrase);
	// Only after SynthesizeText has returned has the scope of the total time stopped its timer.
	if (isTranslationLogEnabled)
		logTimes();
	// The scope is a temporary, so the node closes at once and holds nothing but the text.
	CXmlLogNodeScope(&context.DebugLog, context.DebugLog.IsEnabled(), u"TargetText", result->GetText());
	context.CloseDebugLog(CEngineContext::TFinishedLog::KeepClosed); // many requests would open many viewers
	return result;
}

void CNormalFormSynthesizerImpl::logRequest(const CStructureForSynthesisImpl& phrase)
{
	CXmlLog& log = context.DebugLog;
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"Settings");
	phrase.WriteToXml(log, dictionary());
	log.AddStringAttribute(u"engineDebugInfoIniFileName", frame.SettingsFile);
	log.AddStringAttribute(u"enableTranslationLog", u"yes");
}

void CNormalFormSynthesizerImpl::logTimes()
{
	CXmlLog& log = context.DebugLog;
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"TimeFrames");
	// Names and timers share the index of TNormalFormTimer, so both must keep its order.
	for (std::size_t i = 0; i < timers.size(); ++i)
		log.AddIntAttribute(NormalFormTimerNames[i], timers[i].Milliseconds());
}

CResultPtr CNormalFormSynthesizerImpl::SynthesizeText(const CStructureForSynthesisImpl& phrase)
{
	const CNormalFormTimerScope total(isTranslationLogEnabled ? &timers[NFT_Total] : nullptr);
	// Ready text needs neither a tree nor a heap, and it never counts as an emergency result.
	if (const CUnicodeString ready = phrase.GetReadyText(dictionary()); !ready.empty())
		return MakeObject<CNormalizationResultImpl>(ready, false);

	// Must be declared before the switcher: locals die in reverse order, so allocation leaves this
	// heap before the heap itself goes.
	CSembraHeap heap;
	heap.ReadLimits(context.Options);
	const CMemoryManagerSwitcher phraseHeap(&heap);
	const CallDepthScope call(context);
	return writePhrase(phrase);
}

// Runs on the heap of the request, which dies once this returns. Whatever the caller keeps must
// therefore be made outside of it, as the last lines do.
CResultPtr CNormalFormSynthesizerImpl::writePhrase(const CStructureForSynthesisImpl& phrase)
{
	CXmlLog& log = context.DebugLog;
	const CGrammarValueConvertor& convertor = context.GetGrammarValueConvertor(GetLanguage());
	CNormalFormSynthesizerStructureTransformer transformer(phrase, convertor, timers, emergency);
	{
		// The block ends this timer before the lexical synthesis starts its own, so the two times
		// don't overlap.
		const CNormalFormTimerScope timer(isTranslationLogEnabled ? &timers[NFT_Transformation] : nullptr);
		transformer.Transform();
	}
	if (transformer.EmergencyUsed && log.IsEnabled()) {
		log.AddNodeNamePrefix(u"*");
		CXmlLogNodeScope(&log, true, u"!!!Emergency transformation");
	}
	WriteSemanticStructure(log, transformer.Target, u"TargetSyntacticStructure");

	// Runs to the end of the method, so it also covers the capitalization, the logging and the
	// making of the result.
	const CNormalFormTimerScope timer(isTranslationLogEnabled ? &timers[NFT_LexicalSynthesis] : nullptr);
	// Recasts the signs as spans of the source text: a comma from 4 to 5 becomes {4, 5, ","} with
	// the other two fields empty.
	const auto getSpans = [](const CArray<CIgnorablePunctuator>& signs) {
		CArray<CSourceTextSpan> spans;
		for (const auto& [text, begin, end] : signs)
			spans.push_back({begin, end, text, {}, {}});
		return spans;
	};
	// A phrase stands alone, with no sentences before it.
	const CLeftContext noSentences;
	const CSourceSentenceInfo source = {.LeftContext = noSentences,
	                                    .Language = GetLanguage(),
	                                    .Begin = phrase.SourceBegin,
	                                    .End = phrase.SourceEnd,
	                                    .Separators = getSpans(phrase.IgnorableStandalonePunctuators),
	                                    .OpeningBrackets = getSpans(phrase.IgnorableLeftBrackets),
	                                    .ClosingBrackets = getSpans(phrase.IgnorableRightBrackets)};
	CLexicalSynthesizer words(&transformer.Target, transformer.HiddenConstituents, source, convertor);
	writeWords(words, transformer);
	const std::unique_ptr<CTargetLexicalStructure> written = words.TakeResult();
	// Done before the structure is logged and its text taken, so that both show the final
	// capitals.
	if (phrase.KeepSourceCapitalization)
		CopySourceCapitalization(*written, GetLanguage());
	WriteTargetLexicalStructureToXml(log, *written);

	const CUnicodeString text = written->GetText();
	// The text still lies on the heap of the request. The result copies it into a string of its
	// own, and with the switch made first that copy can outlive the heap.
	const CMemoryManagerSwitcher defaultManager;
	// EmergencyUsed must be read this late, since writeWords may still set it.
	return MakeObject<CNormalizationResultImpl>(text, transformer.EmergencyUsed);
}

// Sets the options of the lexical synthesizer and runs it. All of them must be in place before
// Synthesize, and the caller takes the result afterwards.
void CNormalFormSynthesizerImpl::writeWords(CLexicalSynthesizer& words,
                                            CNormalFormSynthesizerStructureTransformer& transformer) const
{
	words.Text = CLexicalSynthesizer::TText::Phrase;
	if (!transformer.GivenWordLemmas.empty())
		words.SetLemmaVariants(transformer.GivenWordLemmas);
	// Signs that vanish at the ends of a sentence have no place at those of a phrase.
	const auto hasNoSign = [this](std::int32_t bracket) {
		return bracket == UndefinedPunctuator || bracket == dictionary().Header().EmptyPunctuator;
	};
	for (const CBracketedConstruction* const construction : dictionary().BracketedConstructions()) {
		if (construction->IsMainSentence() && hasNoSign(construction->GetLeftBracket()) &&
		    hasNoSign(construction->GetRightBracket())) {
			// The masks gather the signs of all constructions that qualify: 0b001 from one and
			// 0b100 from another make 0b101. Those with a visible bracket on either side add
			// nothing.
			words.LeadingStripMask |= construction->GetLeftAbsorbedPunctuators();
			words.TrailingStripMask |= construction->GetRightAbsorbedPunctuators();
		}
	}
	// If emergencies are refused, FallBack throws and no text comes out; otherwise the caller goes
	// on with the words as far as they were written.
	if (!words.Synthesize())
		transformer.FallBack(u"!!!Emergency lexical synthesis", CNormalFormSynthesizerException::InconsistentStructure);
}

} // namespace

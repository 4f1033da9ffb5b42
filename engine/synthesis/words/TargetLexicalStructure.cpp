/*
 * Gives the pieces of a target sentence their text and writes them to the debug log. The log
 * writers call each other downwards: the structure writes its flags and then each segment, a
 * segment hands a word on to the word writer, and that one comes back to the segment writer for
 * the composite parts. Each writer returns at once when the log is disabled, so the calls need no
 * check of their own.
 */
#include "synthesis/words/TargetLexicalStructure.h"

#include "context/EngineContext.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/words/Lexeme.h"
#include "modules/letters/Letters.h"
#include "semantics/structure/Constituent.h"

CUnicodeString CTargetLexicalSegment::GetDisplayText() const { return IsEmergency ? u"*" + Text : Text; }

void CTargetWord::MakeFirstLetterSmall(std::uint16_t language)
{
	if (!Text.empty())
		Text.front() = Unicode::ConvertToLowerCase(Text.front(), language, Unicode::SP_First);
}

CUnicodeString CTargetPunctuator::GetDisplayText() const
{
	if (Punctuator == nullptr)
		return {};
	return CUnicodeString(GetDebugInfoOf(Punctuator).Name());
}

CUnicodeString CTargetLexicalStructure::GetText() const
{
	CUnicodeString text;
	// Just the top row is read: the text of a composite part counts only as far as the Text of its
	// word already holds it. The star of an emergency segment is left out, as it belongs to the
	// display text.
	for (const std::unique_ptr<CTargetLexicalSegment>& segment : Segments)
		text += segment->Text;
	return text;
}

// ==== The debug log

static std::u16string_view getCaseTypeName(Morphology::TWordCaseType type)
{
	switch (type) {
	case Morphology::WCT_Native:
		return u"WCT_Native";
	case Morphology::WCT_Proper:
		return u"WCT_Proper";
	case Morphology::WCT_Upper:
		return u"WCT_Upper";
	case Morphology::WCT_OccasionalProper:
		return u"WCT_OccasionalProper";
	case Morphology::WCT_ProperAndOccasionalProper:
		return u"WCT_ProperAndOccasionalProper";
	case Morphology::WCT_Lower:
		return u"WCT_Lower";
	}
	// The switch has no default, so this is reached only by a value outside the listed ones.
	GenerateInternalError("no such case type");
}

void WriteTargetWordToXml(CXmlLog& log, const CTargetWord& word)
{
	if (!log.IsEnabled())
		return;
	if (word.Constituent != nullptr)
		log.AddNodeLink(u"Constituent", word.Constituent->GetDebugName(), word.Constituent);
	// The dictionary is found from the lexeme itself, so a word without a lexeme has no reference
	// to write and gets a remark in its place.
	if (word.Lexeme != nullptr)
		WriteLexemeRefToXml(log, CSemanticDictionary::Of(word.Lexeme), word.Lexeme->GetNumber(), u"Lexeme");
	else
		log.AddStringAttribute(u"Text", u"Unable to select lexeme");
	// A part is a full word and may have parts of its own, which the same pair of functions writes
	// one level deeper.
	for (const std::unique_ptr<CTargetWord>& part : word.LeftCompositeParts)
		WriteTargetLexicalSegmentToXml(log, *part, u"LeftCompositePart");
	for (const std::unique_ptr<CTargetWord>& part : word.RightCompositeParts)
		WriteTargetLexicalSegmentToXml(log, *part, u"RightCompositePart");
	log.AddStringAttribute(u"CaseType", getCaseTypeName(word.CaseType));
	if (!word.Transliteration.empty())
		log.AddStringAttribute(u"Transliteration", word.Transliteration);
	if (!word.SourceText.empty())
		log.AddStringAttribute(u"SourceText", word.SourceText);
	if (!word.TranslationVariants.empty()) {
		// The scope objects must have names: each keeps its node open until the end of its block,
		// so that the attributes of a variant land in that variant and later ones do not.
		const CXmlLogNodeScope variants(&log, true, u"TranslationVariants", {});
		for (const CTargetWord::CVariant& variant : word.TranslationVariants) {
			const CXmlLogNodeScope node(&log, true, variant.Text, {});
			log.AddStringAttribute(u"Text", variant.Text);
			log.AddStringAttribute(u"SourceClassName", variant.SourceClassName);
			log.AddIntAttribute(u"SourceClassTarvikId", variant.SourceClassTarvikId);
		}
	}
	if (!word.GrammarValueSet.IsNull()) {
		const CXmlLogNodeScope value(&log, true, u"GrammarValueSet", u"GrammarValue");
		WriteGrammarValueSetAttributes(log, word.GrammarValueSet);
	}
}

void WriteTargetLexicalSegmentToXml(CXmlLog& log, const CTargetLexicalSegment& segment, std::u16string_view name)
{
	if (!log.IsEnabled())
		return;
	// A segment without a given name is called by its display text, so an emergency word shows up
	// with its star.
	const CXmlLogNodeScope scope(&log, true, u"TargetLexicalSegment",
	                             name.empty() ? segment.GetDisplayText() : CUnicodeString(name));
	// The cast picks the kind of segment. A punctuator known only by its text has no dictionary
	// object to refer to and gets just the common attributes below.
	if (const auto* const word = dynamic_cast<const CTargetWord*>(&segment)) {
		WriteTargetWordToXml(log, *word);
	} else if (const auto* const punctuator = dynamic_cast<const CTargetPunctuator*>(&segment);
	           punctuator != nullptr && punctuator->Punctuator != nullptr) {
		WriteNumberedObject(log, CSemanticDictionary::Of(punctuator->Punctuator), TDictionaryObjectType::Punctuator,
		                    punctuator->Punctuator->GetNumber(), u"Lexeme");
	}
	log.AddStringAttribute(u"Text", segment.Text);
	log.AddIntAttribute(u"SourceBeginTextPos", segment.SourceBeginTextPos);
	log.AddIntAttribute(u"SourceEndTextPos", segment.SourceEndTextPos);
	AddFlagAttribute(log, u"ShouldCopySourceText", segment.ShouldCopySourceText);
	AddFlagAttribute(log, u"GeneratedFromTemplate", segment.GeneratedFromTemplate);
	AddFlagAttribute(log, u"SaveTemplateCase", segment.SaveTemplateCase);
	if (segment.IsEmergency)
		AddFlagAttribute(log, u"IsEmergency", true);
}

void WriteTargetLexicalStructureToXml(CXmlLog& log, const CTargetLexicalStructure& structure, std::u16string_view name)
{
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope scope(&log, true, name.empty() ? u"TargetLexicalStructure" : name, {});
	AddFlagAttribute(log, u"IsCorrectlyAnalyzed", structure.IsCorrectlyAnalyzed);
	AddFlagAttribute(log, u"IsCorrectlySynthesized", structure.IsCorrectlySynthesized);
	AddFlagAttribute(log, u"IsExactTMTranslation", structure.IsExactTMTranslation);
	AddFlagAttribute(log, u"IsDifferentialTMTranslation", structure.IsDifferentialTMTranslation);
	AddFlagAttribute(log, u"IsAlternativeTranslation", structure.IsAlternativeTranslation);
	for (const std::unique_ptr<CTargetLexicalSegment>& segment : structure.Segments)
		WriteTargetLexicalSegmentToXml(log, *segment);
}

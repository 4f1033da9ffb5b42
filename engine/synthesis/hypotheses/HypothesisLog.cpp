/*
 * Writes a hypothesis as a node of an XML log, with the hypotheses chosen for its children nested
 * inside it. The total and own quality come first, followed by the parts that make a difference,
 * named through a table of member pointers. Children are reached through a chain of records, and
 * the function calls itself for each of them.
 */
#include "synthesis/hypotheses/HypothesisLog.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// A part of the quality is logged only if it has an entry here, so a new member needs a new line.
static constexpr std::pair<std::u16string_view, CQuality CHypothesisQuality::*> PartNames[] = {
	{u"ClassVariant", &CHypothesisQuality::ClassVariant},
	{u"LexicalClass", &CHypothesisQuality::LexicalClass},
	{u"Translation", &CHypothesisQuality::Translation},
	{u"TranslationHypothesis", &CHypothesisQuality::TranslationHypothesis},
	{u"Forms", &CHypothesisQuality::Forms},
	{u"Paradigm", &CHypothesisQuality::Paradigm},
	{u"Rule", &CHypothesisQuality::Rule},
	{u"Emergency", &CHypothesisQuality::Emergency},
	{u"Order", &CHypothesisQuality::Order},
	{u"DiathesisChoice", &CHypothesisQuality::DiathesisChoice},
	{u"AlternativeRepresentation", &CHypothesisQuality::AlternativeRepresentation},
	{u"Link", &CHypothesisQuality::Link},
	{u"Conjunction", &CHypothesisQuality::Conjunction},
	{u"RareForm", &CHypothesisQuality::RareForm},
	{u"Slot", &CHypothesisQuality::Slot},
	{u"Agreement", &CHypothesisQuality::Agreement},
};

void WriteHypothesis(CXmlLog& log, const CConstituentHypothesis& hypothesis)
{
	// The scope object keeps the log node open until the function returns, which is what nests the
	// children in it.
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"Hypothesis", GetDebugInfoOf(hypothesis.Class).Name());
	log.AddIntAttribute(u"ConstituentID", hypothesis.Constituent->ID);
	log.AddStringAttribute(u"TotalQuality", FixedPointToString(hypothesis.GetTotalQuality()));
	log.AddStringAttribute(u"Quality", FixedPointToString(hypothesis.Quality));
	for (const auto& [name, part] : PartNames) {
		// Parts equal to zero are left out.
		if (hypothesis.Parts.*part != CQuality())
			log.AddStringAttribute(name, FixedPointToString(hypothesis.Parts.*part));
	}
	for (const auto* child = hypothesis.LoggedChildren; child != nullptr; child = child->Previous)
		WriteHypothesis(log, child->Hypothesis);
}

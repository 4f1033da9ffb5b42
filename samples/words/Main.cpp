// Shows what the dictionaries know of a word: its meanings with their place in the hierarchy, and what may stand around
// it in a sentence.

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "dictionary/DictionaryRegistry.h"
#include "dictionary/GrammarValueExpression.h"
#include "dictionary/Lexeme.h"
#include "dictionary/ObjectLog.h"
#include "dictionary/SemanticClass.h"
#include "dictionary/SyntParadigm.h"
#include "modules/morphology/Morphology.h"

#include <iostream>

namespace {

std::string nameOf(const void* object) { return Utf8Str(GetDebugInfoOf(object).Name()); }

// The separator is added only once the text holds something, so {"a", "b"} with ", " gives "a, b",
// and no parts at all give an empty text.
std::string join(const std::vector<std::string>& parts, std::string_view separator)
{
	std::string text;
	for (const std::string& part : parts)
		(text += text.empty() ? "" : separator) += part;
	return text;
}

// A null expression stands for no condition and adds nothing to the line, so callers pass on what
// they get without checking it.
std::string conditionOf(const CGrammarValueExpression* expression)
{
	return expression != nullptr ? " (" + Utf8Str(expression->ToText()) + ")" : "";
}

std::string grammemesOf(const void* owner, std::span<const TGrammeme> grammemes)
{
	std::vector<std::string> names;
	for (const TGrammeme grammeme : grammemes)
		names.push_back(Utf8Str(CGrammeme::Get(owner, grammeme).GetName()));
	return join(names, " ");
}

// What a filler of the slot means for the word.
std::string rolesOf(const CSyntForm& form, int slot)
{
	// Roles come from two places: the diatheses of the form that cover this slot, and the semantic
	// slots named by the slot itself. They are joined in that order, and a role found in both is
	// listed twice.
	std::vector<std::string> roles;
	for (const CDiathesisRelation& relation : form.GetDiatheses()) {
		// The surface slots of a relation are a bit mask over positions in the form. With mask 6
		// (binary 110), slots 1 and 2 match: 6 >> 2 & 1 is 1, while 6 >> 0 & 1 is 0.
		if ((relation.GetSurfaceSlots() >> slot & 1) != 0)
			roles.push_back(nameOf(&CSemanticSlotInfo::Get(&form, relation.GetSemanticSlot())));
	}
	for (const std::uint16_t semanticSlot : form.GetSurfaceSlots()[slot]->GetSlot().GetSemanticSlots())
		roles.push_back(nameOf(&CSemanticSlotInfo::Get(&form, semanticSlot)));
	return roles.empty() ? "" : ": " + join(roles, ", ");
}

void printForm(const CSyntForm& form)
{
	std::cout << "\t\t" << nameOf(&form) << conditionOf(form.GetRequiredExpression()) << "\n";
	const CObjectList<CSurfaceSlotInstance>& slots = form.GetSurfaceSlots();
	// The loop counts positions because rolesOf needs the number, both as a bit in the masks of
	// the diatheses and as an index into the slots.
	for (int i = 0; i < slots.Count(); ++i) {
		const CSurfaceSlotInstance& slot = *slots[i];
		std::cout << "\t\t\t" << nameOf(&slot) << rolesOf(form, i) << conditionOf(slot.GetFillerExpression());
		// UndefinedClass means that any class may fill the slot, so it must not be looked up in
		// the dictionary.
		if (slot.GetRequiredClass() != UndefinedClass)
			std::cout << ", only " << nameOf(CSemanticDictionary::Of(&slot).GetClass(slot.GetRequiredClass()));
		std::cout << "\n";
	}
}

void printParadigms(const CSemanticClass& meaning)
{
	// Paradigms are found for the class first, then each one is asked for the levels that apply to
	// that same class. A level is a sequence of forms.
	CArray<const CSyntParadigm*> paradigms;
	CArray<const CSyntParadigmLevel*> levels;
	CSyntParadigm::FindParadigmsForClass(meaning, nullptr, {}, paradigms);
	for (const CSyntParadigm* const paradigm : paradigms) {
		std::cout << "\t" << nameOf(paradigm) << "\n";
		paradigm->CollectLevels(meaning, levels);
		for (const CSyntParadigmLevel* const level : levels) {
			for (const CSyntForm* const form : *level)
				printForm(*form);
		}
	}
}

void printLexeme(const CLexeme& lexeme)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexeme);
	std::cout << Utf8Str(lexeme.GetLemma()) << ": " << grammemesOf(&lexeme, lexeme.GetClassifyingGrammemes()) << "\n";
	// A lexical variant is the number of a semantic class in the dictionary that the lexeme
	// belongs to, so it is resolved there and not in another language's dictionary.
	for (const std::int32_t variant : lexeme.GetLexicalVariants()) {
		const CSemanticClass& meaning = *dictionary.GetClass(variant);
		std::vector<std::string> path;
		// The walk starts at the meaning itself and goes up until a class has no parent, so the
		// line reads from the narrowest class to the root.
		for (const CSemanticClass* c = &meaning; c != nullptr; c = c->GetParent())
			path.push_back(nameOf(c));
		std::cout << "    " << join(path, " < ") << "\n";
		printParadigms(meaning);
	}
}

// The words that the text may be a form of.
CArray<CUnicodeString> lemmasOf(std::u16string_view word, std::uint16_t language)
{
	// The word itself comes first, so it is looked up even when morphology offers no analysis.
	CArray<CUnicodeString> lemmas = {CUnicodeString(word)};
	CArray<Morphology::CWordAnalysisPtr> analyses;
	const auto morphology = CreateObject<Morphology::IEngine>(u"MorphologyEngine.5");
	morphology->GetLanguage(language)->AnalyseWord(word, Morphology::AF_RareForms, analyses);
	for (const Morphology::CWordAnalysisPtr& analysis : analyses) {
		const CUnicodeString lemma(analysis->GetLemma());
		// Several analyses can share a lemma. Keeping one of each stops printWord from collecting
		// the same lexemes again for every analysis.
		if (std::ranges::find(lemmas, lemma) == lemmas.end())
			lemmas.push_back(lemma);
	}
	return lemmas;
}

void printWord(std::u16string_view word)
{
	// Stays false until some language has a lexeme, so the message at the end speaks for all
	// dictionaries together.
	bool isKnown = false;
	for (const std::uint16_t language : GetAvailableDictionaryLanguages()) {
		// A language can be listed while its standard dictionary file is absent. It is passed
		// over, so the other languages still get their turn.
		if (!FileExists(GetStandardDictionaryPath(language)))
			continue;
		const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
		CArray<const CLexeme*> lexemes, found;
		for (const CUnicodeString& lemma : lemmasOf(word, language)) {
			dictionary->FindLexemesByText(lemma, found);
			lexemes.insert(lexemes.end(), found.begin(), found.end());
		}
		// Checked before the heading is printed, so a dictionary without the word leaves no trace
		// in the output.
		if (lexemes.empty())
			continue;
		isKnown = true;
		std::cout << Utf8Str(GetLanguageName(language)) << " dictionary, version "
				  << Utf8Str(GetHeaderText(dictionary->Header().VersionText)) << "\n";
		for (const CLexeme* const lexeme : lexemes)
			printLexeme(*lexeme);
	}
	if (!isKnown)
		std::cout << "No dictionary has this word.\n";
}

} // namespace

// Returns 2 for a wrong call, 1 for an exception, and 0 otherwise, also when no dictionary has the
// word.
int main(int count, char** arguments)
{
	if (count != 2) {
		std::cerr << "usage: sembra_words WORD\n";
		return 2;
	}
	try {
		printWord(UnicodeStr(std::string_view(arguments[1])));
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}

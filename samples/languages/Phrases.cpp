/*
 * Inflects a whole phrase, such as «железная дорога», by number and case. The phrase is split into
 * words, findHead picks the noun and the adjectives that agree with it, and formFor then writes
 * one form from them. The other methods read what findHead has stored, so Collect calls it first
 * and returns nothing if there is no noun. A form that the noun or an adjective lacks is left out,
 * and the rest remain.
 */
#include "languages/Phrases.h"

using namespace Morphology;

using TText = std::u16string;

namespace {

constexpr std::uint16_t english = 0x0409;
constexpr int caseCategory = 1;

class CPhraseForms {
public:
	CPhraseForms(const ILanguage& morphology, std::u16string_view phrase) : morphology(morphology)
	{
		// For "United States" the first space is at 6, so the next word begins at 7. No space
		// follows, the end is cut to the size 13, and begin becomes 14, which ends the loop.
		for (std::size_t begin = 0; begin < phrase.size();) {
			const std::size_t end = std::min(phrase.find(u' ', begin), phrase.size());
			words.emplace_back(phrase.substr(begin, end - begin));
			begin = end + 1;
		}
	}

	std::vector<CPhraseForm> Collect()
	{
		std::vector<CPhraseForm> forms;
		if (!findHead())
			return forms;
		for (const std::u16string_view number : {u"Singular", u"Plural"}) {
			if (number == u"Singular" && noun->GetLemma() != words[head])
				continue; // "United States"
			// The first name is skipped, as the value 0 means that the category isn't set; formFor
			// tests for the same 0.
			for (const CUnicodeString& grammaticalCase : morphology.GetValueNames(caseCategory).subspan(1)) {
				if (std::optional<CPhraseForm> form = formFor(grammaticalCase, number))
					forms.push_back(std::move(*form));
			}
		}
		// Without adjectives this would merely repeat the noun's genitive singular.
		if (std::optional<CPhraseForm> form = adjectives.empty() ? std::nullopt : formAfterFew())
			forms.push_back(std::move(*form));
		return forms;
	}

private:
	const ILanguage& morphology;
	std::vector<TText> words;
	std::size_t head = 0;
	CParadigmPtr noun;
	std::vector<CParadigmPtr> adjectives; // before the head, which agree with it

	// Of the word that this is a form of: «железная» belongs to «железный».
	CParadigmPtr paradigmOf(const TText& form, std::u16string_view partOfSpeech) const
	{
		const int wanted = morphology.FindValue(partOfSpeech)->Value;
		CArray<CWordAnalysisPtr> analyses;
		morphology.AnalyseWord(form, AF_ExactSpelling, analyses);
		// The first analysis with this part of speech wins. If there is none, the result is null,
		// which findHead takes as the end of the adjectives or as a failure.
		const auto found = std::ranges::find(analyses, wanted, &IWordAnalysis::GetPartOfSpeechIndex);
		return found == analyses.end() ? CParadigmPtr() : (*found)->GetParadigm();
	}

	bool findHead()
	{
		if (morphology.GetLanguage() == english) {
			const auto of = std::ranges::find(words, u"of");
			// "United States of America" has "of" at 2, so the head is 1, "States". Without "of"
			// the search ends at the size, and the head is the last word. No adjectives are
			// collected, so writeAttributes copies the words before the head unchanged.
			head = of - words.begin() - 1;
			return (noun = paradigmOf(words[head], u"Noun")) != nullptr;
		}
		// The last word isn't tried as an adjective, so that a noun is left to be the head.
		for (; head + 1 < words.size(); ++head) { // a policeman is called «полицейский», too
			const CParadigmPtr adjective = paradigmOf(words[head], u"Adjective");
			if (adjective == nullptr)
				break;
			adjectives.push_back(adjective);
		}
		return (noun = paradigmOf(words[head], u"Noun")) != nullptr;
	}

	static CWordAnalysisPtr usualForm(const IParadigm& paradigm, const CGrammarValue& value)
	{
		CArray<CWordAnalysisPtr> forms;
		paradigm.GetForms(value, forms);
		const auto isUsual = [](const CWordAnalysisPtr& form) {
			return (form->GetFlags() & (VF_Rare | VF_Secondary)) == 0;
		};
		// If all forms are rare or secondary the result is null, and the callers then give up the
		// whole phrase form.
		const auto found = std::ranges::find_if(forms, isUsual);
		return found == forms.end() ? CWordAnalysisPtr() : *found;
	}

	CGrammarValue valueOf(std::u16string_view grammaticalCase, std::u16string_view number) const
	{
		CGrammarValue value = morphology.CreateGrammarValue();
		for (const std::u16string_view name : {grammaticalCase, number})
			value.AddValue(*morphology.FindValue(name));
		return value;
	}

	std::optional<CPhraseForm> formFor(std::u16string_view grammaticalCase, std::u16string_view number) const
	{
		const CGrammarValue asked = valueOf(grammaticalCase, number);
		return formFor(asked, asked);
	}

	// «Два ночных клуба», «две железные дороги»: the noun is singular, and its adjectives are not.
	std::optional<CPhraseForm> formAfterFew() const
	{
		const int gender = morphology.FindValue(u"Feminine")->Category;
		const bool isFeminine =
			noun->GetLexicalGrammarValue().GetValue(gender) == morphology.FindValue(u"Feminine")->Value;
		// For «железная дорога» the noun becomes «дороги», genitive singular, and the adjective
		// «железные», nominative plural. With a noun that isn't feminine, both are genitive:
		// «ночных клуба».
		std::optional<CPhraseForm> form =
			formFor(valueOf(u"Genitive", u"Singular"), valueOf(isFeminine ? u"Nominative" : u"Genitive", u"Plural"));
		if (form)
			form->Grammemes.emplace_back(u"AfterFew");
		return form;
	}

	std::optional<CPhraseForm> formFor(const CGrammarValue& asked, const CGrammarValue& askedOfAdjectives) const
	{
		const CWordAnalysisPtr core = usualForm(*noun, asked);
		// The form found has to bear the case and number asked for, or else it would be listed
		// under grammemes that it doesn't have.
		if (core == nullptr || !core->GetVariantGrammarValue(0).IsWithin(asked))
			return std::nullopt;
		CGrammarValue value = noun->GetLexicalGrammarValue();
		value.Narrow(asked);

		CPhraseForm form;
		const std::span<const CUnicodeString> categories = morphology.GetCategoryNames();
		for (int category = 0; category < static_cast<int>(categories.size()); ++category) {
			if (value.GetValue(category) != 0)
				form.Grammemes.emplace_back(morphology.GetValueNames(category)[value.GetValue(category)]);
		}
		const std::optional<TText> attributes = writeAttributes(value, askedOfAdjectives);
		if (!attributes)
			return std::nullopt;
		form.Text = *attributes + TText(core->GetText(WCT_Native));
		// What follows the head doesn't change: "of America" is copied as it is.
		for (std::size_t next = head + 1; next < words.size(); ++next)
			form.Text += u" " + words[next];
		return form;
	}

	// What stands before the noun, which has this value.
	std::optional<TText> writeAttributes(const CGrammarValue& value, CGrammarValue asked) const
	{
		TText text;
		if (adjectives.empty()) {
			for (std::size_t word = 0; word < head; ++word)
				text += words[word] + u" ";
			return text;
		}
		// Only case and number were asked so far. Gender and animacy come from the noun, so that
		// «дорога» gets «железная» and not «железный»; a category that the noun leaves at 0 isn't
		// asked.
		for (const std::u16string_view name : {u"Masculine", u"Animate"}) {
			const int category = morphology.FindValue(name)->Category;
			if (value.GetValue(category) != 0)
				asked.AddValue({category, value.GetValue(category)});
		}
		for (const CParadigmPtr& adjective : adjectives) {
			const CWordAnalysisPtr form = usualForm(*adjective, asked);
			if (form == nullptr)
				return std::nullopt;
			text += TText(form->GetText(WCT_Native)) + u" ";
		}
		return text;
	}
};

} // namespace

std::vector<CPhraseForm> InflectPhrase(const ILanguage& morphology, std::u16string_view phrase)
{
	return CPhraseForms(morphology, phrase).Collect();
}

/*
 * Synthesizes the name of a collocation or of a lexical class as a text of one word. A single
 * structure is built once: its root has a class whose construction accepts one word, and its one
 * child stands for that word. A request overwrites the child's class, lexeme, grammemes and
 * translation entry and synthesizes the structure again, so a setter must replace whatever the
 * request before it left there. The service has to be initialized first; until then a request
 * fails in Verify.
 */
#include "sembra/SemanticObjectNameSynthesizer.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/statistics/FrequencyStatistics.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "sembra/SemanticStructureForSynthesis.h"
#include "services/phrases/NumberedObjects.h"
#include "synthesis/words/LexemeParadigms.h"

using SembraEngine::ISemanticConstituentForSynthesis;
using SembraEngine::ISemanticObjectNameSynthesizer;
using SembraEngine::ISemanticStructureForSynthesis;

namespace {

// Takes one step over an ordinary lexeme from the initial states. The sets of states are bit
// masks, so a bit shared with the final states means that the text may end behind that word.
bool canHoldOneWord(const CBracketedConstruction& construction)
{
	const TConstructionStates behindWord =
		construction.StepForward(construction.GetInitialStates(), construction.GetNormalLexemesTransitions());
	return (behindWord & construction.GetFinalStates()) != 0;
}

// What a text is that has a single word.
const CSemanticClass& findClassOfSingleWords(const CSemanticDictionary& dictionary)
{
	// The first construction that qualifies wins, so the order in the dictionary decides. One
	// whose lexeme is missing or has no meanings is passed over.
	for (const CBracketedConstruction* const construction : dictionary.BracketedConstructions()) {
		if (!construction->IsMainSentence() || construction->IsStartParagraph() || construction->IsEndParagraph() ||
		    !canHoldOneWord(*construction))
			continue;
		const CLexeme* const lexeme = dictionary.GetLexeme(construction->GetLexeme());
		if (lexeme != nullptr && !lexeme->GetLexicalVariants().empty())
			return dictionary.GetClass(lexeme->GetLexicalVariants().front())->GetSemanticClass();
	}
	GenerateInternalError("the dictionary has no construction for a single word");
}

// A text with one word, which is replaced for each name.
class CNameTemplate {
public:
	CNameTemplate(std::uint16_t language, std::u16string_view userDictionary)
	{
		structure->Initialize(language, userDictionary);
		dictionary = GetSemanticDictionary(language);
		convertor.Build(&dictionary.Get(), GetMorphologyLanguage(language));
		// CreateRoot fails unless the structure has its dictionary, so Initialize has to come
		// before it.
		ISemanticConstituentForSynthesis& root = structure->CreateRoot();
		root.SetClass(findClassOfSingleWords(dictionary.Get()).GetNumber());
		const CMainHeader& header = dictionary->Header();
		const auto* const slot = ResolveObjectId<CSemanticSlot>(&header, header.DefaultSemanticSlot);
		Verify(slot != nullptr, "the dictionary has no default semantic slot");
		word = &root.AddChild(slot->GetNumber());
	}

	// The collocation is asked for as the translation of the word. Lexeme and grammemes are
	// cleared because those of an earlier lexical class would otherwise stay in the constituent.
	void SetCollocation(TObjectId id)
	{
		Verify(dictionary->GetObjectTarvikId(id) != -1, "no collocation of the dictionary");
		const std::int32_t meaning = ResolveObjectId<CCollocation>(&dictionary->Header(), id)->GetClass();
		Verify(meaning != UndefinedClass, "a collocation without a class has no name");
		word->SetClass(meaning);
		word->SetLexeme(UndefinedLexeme);
		word->SetGrammemes({});
		word->SetTranslationEntry(id);
		lexeme = nullptr;
	}
	void SetLexicalClass(std::int32_t number)
	{
		const CSemanticClass* const meaning = FindNumberedObject(dictionary->Classes(), number);
		Verify(meaning != nullptr && meaning->IsLexical() && !meaning->GetLexemes().empty(), "no meaning of a word");
		// Set before the grammemes are asked for: getLemmaGrammemes reads this field by way of
		// getParadigms.
		lexeme = &findUsualLexeme(*meaning);
		word->SetClass(number);
		word->SetLexeme(lexeme->GetNumber());
		word->SetGrammemes(getLemmaGrammemes());
		// Drops the collocation of an earlier request, which would otherwise still be requested as
		// the translation of this class.
		word->SetTranslationEntry(NoObjectId);
	}
	CUnicodeString Synthesize(bool showLogInViewer) const
	{
		const CUnicodeString text = structure->Synthesize(showLogInViewer);
		// A collocation, or a lexeme that isn't flective, has no paradigms to match, so its text
		// is returned as it is and a null lexeme isn't touched.
		return isFormOfLexeme(text) ? CUnicodeString(lexeme->GetLemma()) : text;
	}

private:
	const CPtr<ISemanticStructureForSynthesis> structure =
		CreateObject<ISemanticStructureForSynthesis>(u"Sembra.Engine.ISemanticStructureForSynthesis");
	CSemanticDictionaryPtr dictionary;
	CGrammarValueConvertor convertor;
	// Owned by the tree in structure, which lives as long as the template.
	ISemanticConstituentForSynthesis* word = nullptr;
	const CLexeme* lexeme = nullptr; // none for a collocation

	// The lexeme with the best frequency quality for this meaning, the first among equals. The
	// meaning must have a lexeme, as SetLexicalClass has checked, because the result of the search
	// is dereferenced.
	const CLexeme& findUsualLexeme(const CSemanticClass& meaning) const
	{
		const CFrequencyStatistics frequencies(dictionary.Get());
		return *dictionary->GetLexeme(*std::ranges::max_element(meaning.GetLexemes(), {}, [&](std::int32_t number) {
			return frequencies.GetQuality(*dictionary->GetLexeme(number), meaning);
		}));
	}

	CArray<Morphology::CParadigmPtr> getParadigms() const
	{
		CArray<Morphology::CParadigmPtr> paradigms;
		if (lexeme != nullptr && lexeme->IsFlective())
			GetLexemeParadigms(*lexeme, convertor, paradigms);
		return paradigms;
	}

	// A word alone says nothing of its form, so it may have got any: "saw" for "see".
	bool isFormOfLexeme(std::u16string_view text) const
	{
		const Morphology::CGrammarValue anyForm = convertor.GetMorphology().CreateGrammarValue();
		CArray<Morphology::CWordAnalysisPtr> forms;
		return std::ranges::any_of(getParadigms(), [&](const Morphology::CParadigmPtr& paradigm) {
			paradigm->GetForms(anyForm, forms);
			return std::ranges::any_of(forms, [&](const Morphology::CWordAnalysisPtr& form) {
				return text == form->GetText(Morphology::WCT_Native);
			});
		});
	}

	// What the morphology says of all forms of the word: the gender of a noun, or that it has no singular.
	CArray<TGrammeme> getLemmaGrammemes() const
	{
		CArray<TGrammeme> grammemes;
		const CArray<Morphology::CParadigmPtr> paradigms = getParadigms();
		if (paradigms.empty())
			return grammemes;
		// The first paradigm alone decides here, while isFormOfLexeme looks through all of them.
		const CGrammarValueSet value = convertor.ConvertMorphologyValue(paradigms.front()->GetLexicalGrammarValue());
		const int categoryCount = dictionary->GrammarCategories().Count();
		for (int number = 0; number < categoryCount; ++number) {
			const auto category = static_cast<TGrammarCategory>(number);
			// An empty category says nothing and a full one rules nothing out. In a language with
			// three genders, a noun that allows just one gets that grammeme, and a word that
			// allows all three gets none.
			if (dictionary->GrammarCategories()[number]->GetKind() != TGrammarCategoryKind::Morphological ||
			    !value.GetCategoryTable().HasCategory(category) || value.IsCategoryEmpty(category) ||
			    value.IsCategoryFull(category))
				continue;
			for (TGrammeme grammeme = value.GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
			     grammeme = value.GetNextGrammemeInCategory(grammeme))
				grammemes.push_back(grammeme);
		}
		return grammemes;
	}
};

class CSemanticObjectNameSynthesizerImpl final : public ISemanticObjectNameSynthesizer {
public:
	void Initialize(std::uint16_t language, std::u16string_view userDictionary) override
	{
		// The template outlives this call, so it is built under the default memory manager and not
		// under one that the caller may have switched to.
		const CMemoryManagerSwitcher defaultManager;
		// The new template is complete before it replaces the old one, so a failure in its
		// constructor leaves the former one in use.
		name = std::make_unique<CNameTemplate>(language, userDictionary);
	}
	bool IsInitialized() const override { return name != nullptr; }
	void SetTranslationLogEnabled(bool isOn) override { showsLogInViewer = isOn; }
	CUnicodeString SynthesizeName(std::int32_t collocation) override
	{
		getName().SetCollocation(collocation);
		return name->Synthesize(showsLogInViewer);
	}
	CUnicodeString SynthesizeClassName(std::int32_t lexicalClass) override
	{
		getName().SetLexicalClass(lexicalClass);
		return name->Synthesize(showsLogInViewer);
	}

private:
	std::unique_ptr<CNameTemplate> name;
	bool showsLogInViewer = false;

	// Makes a request without a template fail with a message. Once it has returned, the callers
	// can use name directly.
	CNameTemplate& getName() const
	{
		Verify(name != nullptr, "a synthesizer of names that was not initialized");
		return *name;
	}
};

const CClassRegistration<CSemanticObjectNameSynthesizerImpl>
	nameSynthesizerRegistration(u"Sembra.Engine.ISemanticObjectNameSynthesizer");

} // namespace

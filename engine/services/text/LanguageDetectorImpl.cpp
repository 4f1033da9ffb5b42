/*
 * Works out which of the loaded languages a document may be written in. Loading gives each
 * language the set of characters its words may consist of and, unless letters alone decide, a
 * morphology and a lexical analyser, while the separators of the loaded languages are merged into
 * one shared set. Detection samples the texts of the document's blocks and hands them, with the
 * numbers of the loaded languages, to filters that narrow that list in place. Languages must be
 * loaded first, since the candidates come from them.
 */
#include "services/text/LanguageDetectorImpl.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "services/lexical/TemporaryLog.h"

using namespace Languages;
using namespace Text;

static const CClassRegistration<CLanguageDetector> languageDetectorRegistration(u"LanguageDetector");

// --- Languages

CLanguageDetector::CLanguageDetector()
	: cjkLetters(GetAlphabet(GetId(u"ChineseTaiwan")) | GetAlphabet(GetId(u"Japanese")))
{
}

static CUnicodeSet collectWordSymbols(std::uint16_t language)
{
	CUnicodeSet symbols = GetAlphabet(language);
	for (const auto get :
	     {GetPrefixes, GetSuffixes, GetDigits, GetNumberPrefixes, GetNumberSuffixes, GetNumberSeparators})
		symbols.Add(get(language));
	return symbols;
}

static std::unique_ptr<CLexicalAnalyser> createLexicalAnalyser(const CPtr<const Morphology::ILanguage>& morphology)
{
	// Detection asks which segments of a text are words of the language, so corrections, proper
	// names, sentences and dictionary constructions stay off.
	auto analyser = std::make_unique<CLexicalAnalyser>(morphology, nullptr, nullptr,
	                                                   TLexicalAnalysisMode::SegmentationOnly, true, true);
	analyser->SetSpellingCorrectionsDisabled(true);
	analyser->SetFindProperNames(false);
	analyser->FindSentences = false;
	analyser->UseDictionaryConstructions = false;
	return analyser;
}

void CLanguageDetector::loadLanguages(std::span<const std::uint16_t> newLanguages, bool areSymbolsEnough)
{
	// The new state is built in locals and moved into the members at the end, so an exception
	// while a morphology loads leaves the former languages, separators and mode in agreement.
	CSortedMap<std::uint16_t, CLanguageInfo> loaded;
	CUnicodeSet newSeparators = GetUnicodeSpaces();
	for (const std::uint16_t language : newLanguages) {
		if (loaded.contains(language))
			continue;
		CLanguageInfo info = {.Symbols = collectWordSymbols(language), .Morphology = {}, .Analyser = {}};
		if (!areSymbolsEnough) {
			info.Morphology = GetMorphologyLanguage(language);
			info.Symbols.Add(info.Morphology->GetProperties().Alphabet);
			info.Analyser = createLexicalAnalyser(info.Morphology);
		}
		loaded.emplace(language, std::move(info));
		newSeparators.Add(GetInterwordPunctuators(language));
		newSeparators.Add(GetIgnorableSymbols(language));
	}
	for (const CUnicodeSet* const set : {&LettersSets::ControlCharacters, &LettersSets::FormatCharacters,
	                                     &LettersSets::PrivateUseCharacters, &LettersSets::NotAssignedCharacters})
		newSeparators.Add(*set);
	newSeparators.Add(u'#');

	languages = std::move(loaded);
	separators = std::move(newSeparators);
	isSymbolsOnly = areSymbolsEnough;
}

void CLanguageDetector::SetSymbolsOnly(bool isOn)
{
	// The analysers exist in one mode but not in the other, so a change loads the same languages
	// again. getLanguages returns a copy of their numbers, which stays valid while the map is
	// replaced.
	if (isOn != isSymbolsOnly)
		loadLanguages(getLanguages(), isOn);
}

CLanguageDetector::CLanguages CLanguageDetector::getLanguages() const
{
	CLanguages numbers;
	for (const auto& [language, info] : languages)
		numbers.push_back(language);
	return numbers;
}

// --- Texts and their words

// Enough of a document to know its language. Notes behind the main text count only if that is very short.
static CArray<CUnicodeString> collectDocumentTexts(const ITextDocument& document)
{
	constexpr int enough = 5000, enoughOfMainText = 140;
	const CPtr<ITextPosition> mainTextEnd = document.GetRootBlock()->GetRange()->GetEnd();
	CArray<CUnicodeString> texts;
	int collected = 0;
	for (CPtr<ITextPosition> position = document.GetBegin(); !position->IsAtEnd() && collected < enough;) {
		// Once more than 140 characters other than spaces are collected, the end of the main text
		// ends the sample; with 140 or fewer, reading goes on behind it.
		if (collected > enoughOfMainText && position->Equals(*mainTextEnd))
			break;
		const CPtr<ITextPosition> blockEnd = position->GetBlock()->GetRange()->GetEnd();
		const CUnicodeString text = document.GetPlainText(*position, *blockEnd);
		position = blockEnd;
		// Blocks without a letter, such as rows of figures, are neither kept nor counted, so the
		// result can be empty.
		if (!LettersSets::Letters.ContainsAny(text))
			continue;
		// The cut keeps one huge block from making the sample much larger than the limit.
		texts.push_back(Unicode::ExpandTypographicLigatures(std::u16string_view(text).substr(0, enough)));
		collected += static_cast<int>(std::ranges::count_if(texts.back(), std::not_fn(IsUnicodeSpace)));
	}
	return texts;
}

// Some languages count letters among the signs between words.
bool CLanguageDetector::isSeparator(char16_t character) const
{
	return separators.Contains(character) && character != u'_' && !LettersSets::Letters.Contains(character);
}

// In scripts without spaces each letter is a word.
CLanguageDetector::CWordList CLanguageDetector::collectWords(const CTexts& texts) const
{
	CWordList words;
	for (const std::u16string_view text : texts) {
		for (std::size_t begin = 0, end; begin < text.size(); begin = end) {
			end = begin + 1;
			if (isSeparator(text[begin]))
				continue;
			// A letter of these scripts ends the word before it, so "ab日本" gives the three words
			// "ab", "日" and "本".
			while (end < text.size() && !isSeparator(text[end]) && !cjkLetters.Contains(text[end]))
				++end;
			++words[CUnicodeString(text.substr(begin, end - begin))];
		}
	}
	return words;
}

// --- The languages of a document

static void writeTexts(CXmlLog& log, const CArray<CUnicodeString>& texts)
{
	// This scope stays open until the function returns, which nests the paragraphs in it.
	const CXmlLogNodeScope node(&log, true, u"text", {}, nullptr, XNF_KeepOrder);
	for (const CUnicodeString& text : texts)
		const CXmlLogNodeScope paragraph(&log, true, u"paragraph", text, nullptr, XNF_KeepOrder);
}

CLanguageDetector::CLanguages CLanguageDetector::DetectLanguages(const ITextDocument& document)
{
	const CTexts texts = collectDocumentTexts(document);
	if (texts.empty())
		return {};
	CLanguages candidates = getLanguages();
	if (!isLogOpenedInViewer) {
		CXmlLog noLog;
		detectLanguages(texts, candidates, noLog);
		return candidates;
	}
	CTemporaryLog log(u"xml");
	writeTexts(log.Log, texts);
	detectLanguages(texts, candidates, log.Log);
	log.Show();
	return candidates;
}

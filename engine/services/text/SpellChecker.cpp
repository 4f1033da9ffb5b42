/*
 * Finds the words that the lexical analyser does not know, marks them in a document as text
 * attributes, and offers corrections for them. Initialize must come first, since the analyser is
 * made there for one language. Check goes paragraph by paragraph: it analyses the text, or takes
 * the result from a cache of short texts, and then reconciles the old marks with the words found,
 * so that right marks stay untouched. FindFirstUnknownWord walks the same way, but stops at the
 * first word and changes nothing.
 */
#include "sembra/SpellChecker.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "context/TextMarkup.h"
#include "lexical/analysis/LexicalAnalyser.h"

using namespace Text;
using namespace TextAttributes;

namespace {

// Places count from the begin of the text.
struct CUnknownWord {
	int Begin;
	int End;
	// Stored in the mark too, so that a mark still in its place after the word under it was
	// changed is recognised as wrong.
	std::uint32_t Hash;
};
using CUnknownWords = CArray<CUnknownWord>;

// The unknown words of short texts. While somebody types, the same texts come again and again.
class CShortTexts {
public:
	static bool IsShort(std::u16string_view text) { return text.size() < 20; }

	const CUnknownWords* Find(std::u16string_view text) const
	{
		const auto found = texts.find(text);
		return found != texts.end() ? &found->second : nullptr;
	}
	const CUnknownWords& Add(std::u16string_view text, CUnknownWords words)
	{
		constexpr std::size_t capacity = 4000;
		// A full cache is emptied as a whole; nothing records which texts are old.
		if (texts.size() >= capacity)
			texts.clear();
		return texts.emplace(text, std::move(words)).first->second;
	}

private:
	CStringMap<CUnknownWords> texts;
};

// Does nothing but the text itself tell what its words are?
bool isPlain(const CEngineTextWithFormatting& text)
{
	// A single style passes, and is then dropped: the cached result is made from the bare text.
	return text.Styles.size() <= 1 && text.EnumerationRanges.empty() && text.LinkRanges.empty() &&
	       text.MarkedForTransliteration.empty() && text.MarkedToNotTranslate.empty() &&
	       text.AlternativeTexts.empty() && !text.IsImportedFromOCR;
}

std::u16string_view dropEnd(std::u16string_view text)
{
	// "helo, " becomes "helo", so a comma or blank typed behind a word needs no new analysis.
	// Since it cuts at the end alone, places in the rest stay valid.
	while (!text.empty() && (IsUnicodeSpace(text.back()) || text.back() == u','))
		text.remove_suffix(1);
	return text;
}

CPtr<ITextPosition> findParagraphSeparator(const ITextDocument& document, const ITextPosition& from)
{
	static const CUnicodeSet separators = std::u16string_view(&ParagraphSeparator, 1);
	return document.FindCharacter(separators, from, document.GetLength());
}

// The longest word that begins at a position where nothing else can be read; or none.
const CLexicalSegment* findUnknownWord(const CLexicalStructure& words, int position)
{
	const CLexicalSegment* longest = nullptr;
	for (const CLexicalSegment* const segment : words.GetOutgoing(position)) {
		// One known reading from here is enough to accept the place, even when longer ones are
		// unknown.
		if (!segment->IsUnknownOrMisspelled())
			return nullptr;
		if (longest == nullptr || segment->Text.size() > longest->Text.size())
			longest = segment;
	}
	return longest;
}

CUnknownWords collectUnknownWords(const CLexicalStructure& words)
{
	CUnknownWords found;
	const int begin = words.GetBegin();
	for (int position = begin; position < words.GetEnd(); ++position) {
		if (const CLexicalSegment* const word = findUnknownWord(words, position)) {
			found.push_back({word->Begin - begin, word->End - begin, word->Text.HashKey()});
			// The loop adds one: after a word from 5 to 9 it goes on at 9. So the words come out
			// in order and without overlap, as markWords needs them.
			position = word->End - 1; // it is marked as a whole
		}
	}
	return found;
}

void setMark(ITextDocument& document, int begin, const CUnknownWord& word)
{
	const auto mark = CreateObject<IUnknownWordInText>(UnknownWordInText);
	mark->SetWordHash(word.Hash);
	document.SetRangeAttribute(UnknownWordInText, mark, *document.GetPosition(begin + word.Begin),
	                           *document.GetPosition(begin + word.End));
}

void removeMark(ITextDocument& document, int place)
{
	const CPtr<ITextRange> mark = document.FindAttribute(UnknownWordInText, *document.GetPosition(place));
	document.SetRangeAttribute(UnknownWordInText, nullptr, *mark->GetBegin(), *mark->GetEnd());
}

// Marks the words of a stretch, and nothing else there. Wrong marks go as a whole, also where they reach over its ends.
void markWords(ITextDocument& document, int begin, int end, const CUnknownWords& words)
{
	const auto isMarkOf = [begin](const CAttributeOccurrence& mark, const CUnknownWord& word) {
		return mark.Begin == begin + word.Begin && mark.End == begin + word.End &&
		       As<IUnknownWordInText>(mark.Object).GetWordHash() == word.Hash;
	};
	// One character more on both sides tells which marks reach over.
	const CPtr<ITextPosition> from = document.GetPosition(std::max(begin - 1, 0));
	const CPtr<ITextPosition> to = document.GetPosition(std::min(end + 1, document.GetLength()));
	CUnknownWords missing;
	auto word = words.begin();
	// Marks and words are walked side by side, which needs both in ascending order. With a stretch
	// from 10, words at 0 to 4 and 6 to 9, and a right mark at 16 to 19, the first word begins
	// before the mark and is missing, while the second one matches and is passed over.
	for (const CAttributeOccurrence& mark : document.GetOccurrences(UnknownWordInText, *from, *to)) {
		if (mark.End <= begin || mark.Begin >= end)
			continue;
		while (word != words.end() && begin + word->Begin < mark.Begin)
			missing.push_back(*word++);
		// A wrong mark does not use up the word, which then becomes missing at a later mark or
		// behind the loop.
		if (word != words.end() && isMarkOf(mark, *word))
			++word;
		else
			removeMark(document, mark.Begin);
	}
	// New marks are set once the wrong ones are gone, since removing a long mark would take a new
	// one inside it along.
	missing.insert(missing.end(), word, words.end());
	for (const CUnknownWord& unmarked : missing)
		setMark(document, begin, unmarked);
}

class CSpellChecker final : public SembraEngine::ISpellChecker {
public:
	void Initialize(std::uint16_t language, bool useDictionary) override
	{
		const CPtr<const Morphology::ILanguage> morphology = GetMorphologyLanguage(language);
		CSemanticDictionaryPtr newDictionary;
		// Without useDictionary, a dictionary held already for this language is still used; it is
		// just not fetched.
		if (useDictionary)
			newDictionary = GetSemanticDictionary(language);
		else if (dictionary && dictionary->GetLanguage() == language)
			newDictionary = dictionary;
		auto newAnalyser =
			std::make_unique<CLexicalAnalyser>(morphology, newDictionary ? &newDictionary.Get() : nullptr, nullptr,
		                                       TLexicalAnalysisMode::SegmentationOnly, false, false);
		newAnalyser->SetSpellingCorrectionsDisabled(true); // what could be corrected is to be found
		newAnalyser->SetFindProperNames(false);
		newAnalyser->FindSentences = false;

		// Nothing is replaced until the new analyser is complete. The old one goes before its
		// dictionary, to which it was given a plain pointer. Cached results depend on both, so
		// they are dropped as well.
		analyser = std::move(newAnalyser);
		dictionary = std::move(newDictionary);
		shortTexts = {};
	}

	CPtr<ITextRange> FindFirstUnknownWord(const ITextDocument& document, const ITextPosition& from,
	                                      const ITextPosition& to) override
	{
		const int end = to.GetOffset();
		for (int begin = from.GetOffset(); begin < end;) {
			const CPtr<ITextPosition> position = document.GetPosition(begin);
			const CPtr<ITextPosition> separator = findParagraphSeparator(document, *position);
			// The whole paragraph, so that no word is cut in two.
			CEngineTextWithFormatting text(*position, *separator);
			if (const CLexicalSegmentPtr word = getAnalyser().FindFirstUnknownSegment(std::move(text))) {
				// A word that reaches over the end does not count, and later ones would end even
				// further on.
				if (begin + word->End > end)
					return nullptr;
				return document.GetRange(*document.GetPosition(begin + word->Begin),
				                         *document.GetPosition(begin + word->End));
			}
			begin = separator->GetOffset() + 1;
		}
		return nullptr;
	}

	void GetSuggestions(const ITextDocument& document, const ITextRange& word,
	                    CArray<CUnicodeString>& suggestions) override
	{
		using namespace Morphology;
		constexpr int maximumCount = 10;
		CArray<CSpellingCorrection> corrections;
		getAnalyser().GetDictionaryContext().Morphology->GetCorrections(
			document.GetPlainText(*word.GetBegin(), *word.GetEnd()), CF_WholeWords | CF_InflectedForms, maximumCount,
			corrections);
		suggestions.clear();
		// With costs 10, 40, 85 and 115 the first three stay: no step reaches 50, but 115 is more
		// than 100 above the first.
		for (std::size_t i = 0; i < corrections.size(); ++i) {
			// Behind a gap come words that hardly anybody means.
			if (i > 0 && (corrections[i].Cost >= corrections[i - 1].Cost + 50 ||
			              corrections[i].Cost >= corrections[0].Cost + 100))
				break;
			suggestions.push_back(std::move(corrections[i].Text));
		}
	}

	void Check(ITextDocument& document, const ITextPosition& from, const ITextPosition& to) override
	{
		const int end = to.GetOffset();
		for (int begin = from.GetOffset(); begin < end;) {
			const CPtr<ITextPosition> position = document.GetPosition(begin);
			const CPtr<ITextPosition> separator = findParagraphSeparator(document, *position);
			const int paragraphEnd = separator->GetOffset() + 1;
			CEngineTextWithFormatting text(*position, paragraphEnd <= end ? *separator : to);
			// The stretch takes in the separator, though the text does not: with a separator at
			// 11, a paragraph from 0 covers 0 to 12. A mark that runs on over the separator is
			// thus found wrong.
			markWords(document, begin, std::min(paragraphEnd, end), findUnknownWords(std::move(text)));
			begin = paragraphEnd;
		}
	}

private:
	CSemanticDictionaryPtr dictionary;
	std::unique_ptr<CLexicalAnalyser> analyser;
	CShortTexts shortTexts;

	const CLexicalAnalyser& getAnalyser() const
	{
		Verify(analyser != nullptr, "a spell checker needs a language");
		return *analyser;
	}

	CUnknownWords findUnknownWords(CEngineTextWithFormatting text)
	{
		const auto analyse = [this](CEngineTextWithFormatting analysed) {
			return collectUnknownWords(*getAnalyser().Analyze(std::move(analysed), CTextMarkup(), 0));
		};
		// A view into text, so text may be moved away where words is no longer used, but must
		// outlive the call that adds to the cache.
		const std::u16string_view words = dropEnd(text.Text);
		if (!CShortTexts::IsShort(words) || !isPlain(text))
			return analyse(std::move(text));
		if (const CUnknownWords* const known = shortTexts.Find(words))
			return *known;
		return shortTexts.Add(words, analyse(CEngineTextWithFormatting(words)));
	}
};

const CClassRegistration<CSpellChecker> spellCheckerRegistration(u"SembraSpellChecker");

} // namespace

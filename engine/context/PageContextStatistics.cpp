/*
 * Records what the words of a page can mean, chooses for each word the meaning that fits the page,
 * and finds the sentences to analyse again. A record starts as pending in AddSentenceRecord and
 * moves to the registered ones in RegisterAnalysedSentences, which notes the analysis's choice and
 * links the sentence to earlier ones. Once the page is complete, CalculateBonuses slides a window
 * over the words, and GetSecondPassRanges then collects the sentences whose words changed. The
 * records own the words; pageWords and wordIndex just point to them, so a word must leave its
 * record before it is indexed or not at all.
 */
#include "context/AnalysisStatisticsWindow.h"
#include "context/PageContext.h"
#include "context/TextMarkup.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/statistics/StatisticsTables.h"

// A word is judged by so many words on each side.
static constexpr int WindowSize = 250;

// The index and the word list go first, as they point into the records.
void CPageContext::clearStatistics()
{
	wordIndex.clear();
	pageWords.clear();
	sentenceRecords.clear();
	pendingRecords.clear();
}

// Both ends must match exactly. Pending records are not searched.
const CSentenceAnalysisStatistics* CPageContext::FindSentence(int begin, int end) const
{
	const auto found = std::ranges::find_if(
		sentenceRecords, [&](const auto& record) { return record->Range.Begin == begin && record->Range.End == end; });
	return found != sentenceRecords.end() ? found->get() : nullptr;
}

const CWordInStatistics* CPageContext::FindWord(int begin, int end) const
{
	const auto found = wordIndex.find({begin, end});
	return found != wordIndex.end() ? found->second : nullptr;
}

// --- While the sentences are analysed

CSentenceAnalysisStatistics*
CPageContext::AddSentenceRecord(const CSemanticDictionary& sentenceDictionary, const CSentenceRange& range,
                                const std::function<void(CSentenceAnalysisStatistics&)>& fillWords)
{
	// Dictionaries are compared by address. A caller that gets null passes it on as the Record of
	// its sentence, and RegisterAnalysedSentences then skips that sentence.
	if (!IsCollecting || &sentenceDictionary != dictionary)
		return nullptr;
	const CMemoryManagerSwitcher defaultManager;
	auto record = std::make_unique<CSentenceAnalysisStatistics>(range);
	fillWords(*record);
	std::ranges::stable_sort(record->Words, {}, &CWordInStatistics::Begin);
	// The caller may keep this address: later moves between the lists move the owning pointer, not
	// the record.
	return pendingRecords.emplace_back(std::move(record)).get();
}

void CPageContext::RegisterAnalysedSentences(std::span<const CAnalysedSentence> sentences)
{
	if (!IsCollecting)
		return;
	const CMemoryManagerSwitcher defaultManager;
	for (const CAnalysedSentence& sentence : sentences) {
		if (sentence.Record != nullptr)
			registerSentence(sentence);
	}
}

// Moves one record from the pending list to the registered ones. The steps depend on their order:
// variants are merged before the tree's choice is looked up among them, and words are erased
// before their addresses go into the index.
void CPageContext::registerSentence(const CAnalysedSentence& sentence)
{
	CSentenceAnalysisStatistics& record = *sentence.Record;
	for (const std::unique_ptr<CWordInStatistics>& word : record.Words) {
		// Marked before the merge, while the record holds just the variants it was filled with.
		for (CWordStatisticsVariant& variant : word->Variants)
			variant.IsOwn = true;
	}
	// Other pending records of the same range add their variants. They stay pending themselves.
	for (const std::unique_ptr<CSentenceAnalysisStatistics>& other : pendingRecords) {
		if (other.get() != &record && other->Range.Begin == record.Range.Begin && other->Range.End == record.Range.End)
			record.MergeVariants(*other);
	}
	RegisterTreeWords(sentence);

	const auto pending = std::ranges::find(pendingRecords, &record, &std::unique_ptr<CSentenceAnalysisStatistics>::get);
	Verify(pending != pendingRecords.end(), "the sentence was registered before, or belongs to another page");
	sentenceRecords.push_back(std::move(*pending));
	pendingRecords.erase(pending);
	for (const std::unique_ptr<CWordInStatistics>& word : record.Words) {
		// For two words of the same range the index keeps the later one, while pageWords holds
		// both.
		wordIndex[{word->Begin, word->End}] = word.get();
		pageWords.push_back(word.get());
	}
	LinkToEarlierSentences(sentence);
}

// Words whose choice can't be recorded leave the record; those that the tree did not reach stay.
void CPageContext::RegisterTreeWords(const CAnalysedSentence& sentence)
{
	CArray<std::unique_ptr<CWordInStatistics>>& words = sentence.Record->Words;
	for (const CAnalysedSentence::CWord& treeWord : sentence.Words) {
		const auto found = std::ranges::find_if(words, [&](const std::unique_ptr<CWordInStatistics>& word) {
			return word->Begin == treeWord.Begin && word->End == treeWord.End;
		});
		if (found == words.end())
			continue;
		// The first lexeme whose variants include the chosen class is taken. The binary search
		// needs these variants in ascending order.
		const auto lexeme = std::ranges::find_if(treeWord.Lexemes, [&](const CLexeme* candidate) {
			return std::ranges::binary_search(candidate->GetLexicalVariants(), treeWord.ChosenClass);
		});
		if (lexeme == treeWord.Lexemes.end() || !treeWord.IsRecorded) {
			words.erase(found);
			continue;
		}
		CWordInStatistics& word = **found;
		word.IsEmergency = treeWord.IsEmergency;
		word.RankVariants();
		const auto select = [&](std::u16string_view text) {
			return word.SelectInitialVariant({*lexeme, dictionary->GetClass(treeWord.ChosenClass), text});
		};
		const std::u16string_view formText = treeWord.FormText.empty() ? treeWord.Text : treeWord.FormText;
		// The form is tried first, and the word's own text if no variant has that form. Without a
		// form both attempts use the text.
		Verify(select(formText) || select(treeWord.Text), "the analysis chose what the word can't mean");
	}
}

void CPageContext::LinkToEarlierSentences(const CAnalysedSentence& sentence)
{
	for (const int position : sentence.ReferredSentences) {
		// Searches from the latest record backwards. The sentence itself is registered by now, so
		// a position inside it leads back to it and is skipped below.
		const auto referred = std::find_if(sentenceRecords.rbegin(), sentenceRecords.rend(), [&](const auto& record) {
			return record->Range.Begin <= position && position < record->Range.End;
		});
		// Not every sentence has a record here.
		if (referred == sentenceRecords.rend() && sentence.Record != nullptr)
			AddOnce(sentence.Record->EarlierPageReferences, position);
		if (referred == sentenceRecords.rend() || referred->get() == sentence.Record)
			continue;
		// The link runs from the earlier sentence to the one that refers to it, so analysing the
		// earlier one again draws in the later one.
		CArray<CSentenceAnalysisStatistics*>& links = (*referred)->LinkedSentences;
		AddOnce(links, sentence.Record);
	}
}

// --- When the page is complete

void CPageContext::CalculateBonuses(const CTextMarkup& markup, CXmlLog& log)
{
	// A single sentence has no others to be compared with.
	if (!IsCollecting || sentenceRecords.size() <= 1)
		return;
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"PageContext::CalculateBonuses");
	CHashSet<std::int32_t> bonusClasses;
	CollectBonusClasses(markup, bonusClasses);

	const int count = static_cast<int>(pageWords.size());
	CAnalysisStatisticsWindow window(pageWords, bonusClasses, log);
	for (int i = 0; i < std::min(count, WindowSize); ++i)
		window.AddWord(i);
	// The window moves along with the word. Word 250 is judged while words 0 to 499 are in the
	// window; after that word 0 leaves and word 500 enters. Neighbours are counted in the order of
	// registration.
	for (int i = 0; i < count; ++i) {
		window.ChooseFinalVariant(*pageWords[i]);
		if (i >= WindowSize)
			window.RemoveWord(i - WindowSize);
		if (i + WindowSize < count)
			window.AddWord(i + WindowSize);
	}
}

// Classes that the markup asks for, unless some lexeme has them as a matter of course.
void CPageContext::CollectBonusClasses(const CTextMarkup& markup, CHashSet<std::int32_t>& classes) const
{
	constexpr CQuality CommonMeaning(205);
	if (!IsSecondPassOn)
		return;
	for (const std::unique_ptr<CTextMarkupItem>& item : markup.MarkedWords()) {
		const CSemanticClass* wanted = dictionary->GetClass(item->LexicalClass);
		if (wanted == nullptr || !wanted->IsNormal())
			continue;
		// One lexeme above the threshold is enough to keep the class out.
		const bool isCommon = std::ranges::any_of(wanted->GetLexemes(), [&](std::int32_t number) {
			const CLexeme* lexeme = dictionary->GetLexeme(number);
			return lexeme != nullptr && GetLexicalVariantQuality(*lexeme, wanted->GetNumber()) > CommonMeaning;
		});
		if (!isCommon)
			classes.insert(wanted->GetNumber());
	}
}

// Follows links with a list of open records instead of recursion. Links may form a circle: a
// record that is already selected is not expanded again. A record that is done is not added, and
// its links are not followed from here.
void CPageContext::AddRecordWithLinks(const CSentenceAnalysisStatistics& record, CSelectedRecords& selected) const
{
	CArray<const CSentenceAnalysisStatistics*> open = {&record};
	while (!open.empty()) {
		const CSentenceAnalysisStatistics* next = open.back();
		open.pop_back();
		if (!next->IsDone && selected.insert(next).second)
			open.insert(open.end(), next->LinkedSentences.begin(), next->LinkedSentences.end());
	}
}

// Sentences that overlap can't be replaced one by one.
void CPageContext::AddOverlappingRecords(CSelectedRecords& selected) const
{
	// Ends are exclusive, so sentences at 0 to 10 and 10 to 20 do not overlap.
	const auto overlaps = [&](const CSentenceRange& range) {
		return std::ranges::any_of(selected, [&](const CSentenceAnalysisStatistics* other) {
			return other->Range.Begin < range.End && range.Begin < other->Range.End;
		});
	};
	// Repeats until a whole round adds nothing, because a sentence added late may overlap one that
	// was passed over earlier. Comparing sizes also ends the loop when an overlapping record is
	// done and therefore can't be added.
	for (std::size_t countBefore = 0; countBefore != selected.size();) {
		countBefore = selected.size();
		for (const std::unique_ptr<CSentenceAnalysisStatistics>& record : sentenceRecords) {
			if (!selected.contains(record.get()) && overlaps(record->Range))
				AddRecordWithLinks(*record, selected);
		}
	}
}

void CPageContext::GetSecondPassRanges(CTextMarkup& markup, CArray<CSentenceRange>& ranges, CXmlLog& log)
{
	// Emptied even when the second pass is off, so the caller sees no old ranges.
	ranges.clear();
	if (!IsSecondPassOn)
		return;
	CSelectedRecords selected;
	for (const std::unique_ptr<CSentenceAnalysisStatistics>& record : sentenceRecords) {
		if (std::ranges::any_of(record->Words, &CWordInStatistics::IsChanged))
			AddRecordWithLinks(*record, selected);
	}
	if (selected.empty())
		return;
	AddOverlappingRecords(selected);
	// Goes through the records rather than the hash set, whose order is not fixed.
	for (const std::unique_ptr<CSentenceAnalysisStatistics>& record : sentenceRecords) {
		if (selected.contains(record.get()))
			ranges.push_back(record->Range);
	}
	// CreatePreferredClasses searches the ranges by their begins and needs this order.
	std::ranges::stable_sort(ranges, {}, &CSentenceRange::Begin);
	CreatePreferredClasses(markup, ranges, log);
}

void CPageContext::CreatePreferredClasses(CTextMarkup& markup, std::span<const CSentenceRange> ranges,
                                          CXmlLog& log) const
{
	const CMemoryManagerSwitcher defaultManager;
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"Node", u"PreferredClassesForSecondPass");
	for (const CWordInStatistics* word : pageWords) {
		if (word->FinalVariant == CWordInStatistics::None)
			continue;
		// The candidate is the last range that begins at or before the word. With ranges 0 to 40
		// and 60 to 90, a word at 50 gets the first one, which ends too early, so the word is
		// skipped.
		const auto behind = std::ranges::upper_bound(ranges, word->Begin, {}, &CSentenceRange::Begin);
		if (behind == ranges.begin() || std::prev(behind)->End <= word->Begin)
			continue;
		const CSemanticClass* meaning = word->Variants[word->FinalVariant].Key.Class;
		auto item = std::make_unique<CTextMarkupItem>(word->Begin, word->End);
		item->LexicalClass = meaning->GetNumber();
		if (log.IsEnabled()) {
			const CUnicodeString position = Format(u"%0:%1", {UnicodeStr(word->Begin), UnicodeStr(word->End)});
			WriteLexicalClassAttribute(log, *dictionary, meaning->GetNumber(), position);
		}
		// What the host has said about the word stands.
		const CTextMarkupItem* const marked = markup.FindItem(word->Begin, word->End, item->Type);
		// An item that is marked but has no class yet is merged with the new one in AddItem. Where
		// a class is set, merging would fail as a contradiction.
		if (marked == nullptr || marked->LexicalClass == UndefinedClass)
			markup.AddItem(std::move(item));
	}
}

void CPageContext::WriteStatisticsToLog(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"AnalysisStatistics");
	for (std::size_t i = 0; i < sentenceRecords.size(); ++i) {
		log.OpenNode(u"Sentence" + UnicodeStr(static_cast<std::int64_t>(i)));
		sentenceRecords[i]->WriteToXml(log);
		log.CloseNode();
	}
	userClasses.WriteToXmlLog(log, u"UserPragmaticClasses");
	detectedWeights.WriteToXmlLog(log, *dictionary, u"DetectedPragmaticClasses");
	activeWeights.WriteToXmlLog(log, *dictionary, u"ActivePragmaticClasses");
	log.CloseNode();
}

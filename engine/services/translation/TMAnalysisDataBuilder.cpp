/*
 * Turns the analysed sentences of a source and its translation into word records by language, and
 * into pairs of word ids that the mapper connects. The sentences come first: each is flattened
 * from its tree to words in text order, numbered within its language, and remembered in places
 * with its offset. Only then can pairs be made, since the mapper gives constituents, which are
 * found again among the words by sentence and position. Both sides go to the same entry if they
 * share a language.
 */
#include "services/translation/TMAnalysisDataBuilder.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/DictionaryRegistry.h"

using namespace SembraEngine;

void CTMAnalysisDataBuilder::Build(const CAnalysisResults& source, const CAnalysisResults& target,
                                   const ISemanticSentenceMapper& mapper)
{
	data.Languages.clear();
	data.Alignments.clear();
	addSentences(source);
	addSentences(target);
	// An alignment takes its languages from the first sentence of each side, so without sentences
	// on one side there is none at all, not even an empty one.
	if (!source.empty() && !target.empty())
		AddAlignment(mapper, source.front().Sentence->GetLanguage(), target.front().Sentence->GetLanguage());
}

void CTMAnalysisDataBuilder::addSentences(const CAnalysisResults& results)
{
	if (results.empty())
		return;
	const std::uint16_t language = results.front().Sentence->GetLanguage();
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	CTMLanguageData& languageData = findOrAddLanguage(language);
	// Ids run on through the sentences of a language. If both sides have the same one and the
	// source had 12 words, the first word of the target gets 12.
	std::int32_t id = CountWords(languageData);
	for (const AnalysisResultItem& result : results) {
		const int offset = result.BeginPosition->GetOffset();
		// Set before the sentence is appended, so the present count is its index. An index stays
		// right when the array grows and moves its sentences; a pointer would not.
		places[result.Sentence.Get()] = {offset, language, static_cast<int>(std::ssize(languageData.Sentences))};
		CWords& words = languageData.Sentences.emplace_back(AddSentence(*result.Sentence, offset, dictionary.Get()));
		for (CTMWordData& word : words)
			word.Id = id++;
	}
}

CTMLanguageData& CTMAnalysisDataBuilder::findOrAddLanguage(std::uint16_t language)
{
	const auto found = std::ranges::find(data.Languages, language, &CTMLanguageData::Language);
	return found != data.Languages.end() ? *found : data.Languages.emplace_back(CTMLanguageData{language, {}});
}

// --- The words of a sentence

// A word that the text has, and no phrase.
static bool isWrittenWord(const ISemanticConstituent& constituent)
{
	const ISemanticCore* const core = constituent.GetCore();
	return core != nullptr && !core->IsBracketed() && !core->IsSubstitutedProform() && core->GetBeginPosition() >= 0;
}

namespace {

struct CTreeNode {
	const ISemanticConstituent* Constituent;
	int Parent;                    // its place in the list of nodes
	const ISemanticTreeLink* Link; // from there
	int Word = -1;                 // its place in the sentence
};

// Parents come before their children.
CArray<CTreeNode> collectTree(const ISemanticConstituent& root)
{
	CArray<CTreeNode> nodes = {{&root, -1, nullptr}};
	// The list grows while it is walked, which takes the tree level by level. Hence an index and
	// no iterator; the reference below is to the constituent, not to its node, and survives
	// push_back.
	for (int parent = 0; parent < std::ssize(nodes); ++parent) {
		const ISemanticConstituent& constituent = *nodes[parent].Constituent;
		for (int child = 0; child < constituent.GetChildAlternativeCount(); ++child) {
			if (constituent.GetChildLinkCount(child) == 0)
				continue;
			const ISemanticTreeLink& link = constituent.GetChildLink(child, 0);
			nodes.push_back({&link.GetChild(), parent, &link});
		}
	}
	return nodes;
}

CTMWordData describeWord(const CTreeNode& node, int offset, const CSemanticDictionary& dictionary)
{
	const ISemanticCore& core = *node.Constituent->GetCore();
	const std::span<const std::int32_t> originalClasses = core.GetOriginalLexicalVariants();
	const std::span<const std::int32_t> classes = originalClasses.empty() ? core.GetLexicalVariants() : originalClasses;
	const std::span<const std::int32_t> lexemes = core.GetLexemes();
	const std::uint16_t semanticSlot = node.Link->GetSemanticSlot();
	// An id is -1 where the core or the link gives none, and for the lexeme also where there are
	// several.
	return {.Begin = core.GetBeginPosition() + offset,
	        .End = core.GetEndPosition() + offset,
	        .TarvikClassID = classes.empty() ? -1 : dictionary.GetClassTarvikId(classes.front()),
	        .LexemeTarvikId = lexemes.size() == 1 ? dictionary.GetLexemeTarvikId(lexemes.front()) : -1,
	        .SemanticSlotTarvikId =
	            semanticSlot == UndefinedSemanticSlot ? -1 : dictionary.GetSemanticSlotTarvikId(semanticSlot),
	        .SurfaceSlotTarvikId = dictionary.GetSurfaceSlotTarvikId(node.Link->GetSurfaceSlot())};
}

} // namespace

// Of the first tree. Its root is the sentence itself, and no word.
CTMAnalysisDataBuilder::CWords CTMAnalysisDataBuilder::AddSentence(const ISemanticSentence& sentence, int offset,
                                                                   const CSemanticDictionary& dictionary)
{
	if (sentence.GetStructureRootsCount() == 0)
		return {};
	CArray<CTreeNode> nodes = collectTree(sentence.GetStructureRoot(0));
	CArray<CTreeNode*> inOrder;
	// The root has no link, which describeWord needs. The pointers hold because nodes doesn't grow
	// any more.
	for (CTreeNode& node : nodes)
		if (node.Link != nullptr && isWrittenWord(*node.Constituent))
			inOrder.push_back(&node);
	std::ranges::stable_sort(inOrder, {},
	                         [](const CTreeNode* node) { return node->Constituent->GetCore()->GetBeginPosition(); });
	// All places are given before any word is described, because a parent may stand behind its
	// child in the text.
	for (int i = 0; i < std::ssize(inOrder); ++i)
		inOrder[i]->Word = i;

	CWords words;
	for (const CTreeNode* const node : inOrder) {
		words.push_back(describeWord(*node, offset, dictionary));
		// It is -1 under the root and under a node that isn't written, even if a written word
		// stands further up.
		words.back().ParentIndex = nodes[node->Parent].Word;
	}
	return words;
}

// --- Pairs

void CTMAnalysisDataBuilder::AddAlignment(const ISemanticSentenceMapper& mapper, std::uint16_t sourceLanguage,
                                          std::uint16_t targetLanguage)
{
	CTMAlignmentData alignment = {sourceLanguage, targetLanguage, {}};
	CArray<const IMappedSemanticConstituent*> mapped;
	mapper.GetMappedConstituents(mapped);
	for (const IMappedSemanticConstituent* const pair : mapped) {
		const CTMWordData* const source = FindWordByPosition(pair->GetSourceConstituent());
		const CTMWordData* const target = FindWordByPosition(pair->GetTargetConstituent());
		if (source != nullptr && target != nullptr)
			alignment.Pairs.push_back({source->Id, target->Id});
	}
	std::ranges::sort(alignment.Pairs);
	data.Alignments.push_back(std::move(alignment));
}

// None for what is no word of the sentence's first tree.
const CTMWordData* CTMAnalysisDataBuilder::FindWordByPosition(const ISemanticConstituent* constituent) const
{
	if (constituent == nullptr || !isWrittenWord(*constituent))
		return nullptr;
	const auto place = places.find(&constituent->GetSentence());
	Verify(place != places.end(), "a word of a sentence that was not added");
	const auto& [offset, language, sentence] = place->second;
	const CWords& words = data.GetLanguageData(language)->Sentences[sentence];
	const int begin = constituent->GetCore()->GetBeginPosition() + offset;
	// Relies on the order that AddSentence gives. With words at 10, 15 and 20, searches for 15 and
	// for 17 both stop at 20 and look at the word before it: 15 is found, 17 is not. Of several
	// words that begin at one place, the last is taken.
	const auto behind = std::ranges::upper_bound(words, begin, {}, &CTMWordData::Begin);
	return behind != words.begin() && behind[-1].Begin == begin ? &behind[-1] : nullptr;
}

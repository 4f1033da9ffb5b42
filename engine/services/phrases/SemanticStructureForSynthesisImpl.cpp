/*
 * Turns a tree of meanings that the host describes into a text of one language. The constituents
 * only record what they are told; Synthesize has CMeaningConverter rebuild them as engine
 * constituents on a temporary heap, with the wishes about words and grammemes as translation
 * requests beside the tree. A syntactic and then a lexical synthesizer make the text from that.
 * Links to an earlier sentence need a first synthesis of the same tree, whose words they then
 * refer to. The order of calls is Initialize, CreateRoot, children and links, Synthesize, and the
 * last may be repeated after changes, as the description is kept.
 */
#include "sembra/SemanticStructureForSynthesis.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/EngineHeap.h"
#include "results/export/NonTreeLinkFromModel.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "semantics/translations/AnalysisTranslations.h"
#include "services/analysis/RequestFrame.h"
#include "services/phrases/NumberedObjects.h"
#include "syntax/models/QualityCaches.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/words/LexicalSynthesizer.h"

using SembraEngine::ISemanticConstituentForSynthesis;
using SembraEngine::ISemanticStructureForSynthesis;

namespace {

// --- What the host describes

class CSemanticConstituentForSynthesisImpl final : public ISemanticConstituentForSynthesis {
public:
	struct CChild {
		std::uint16_t SemanticSlot;
		std::int32_t SurfaceSlotInvariant;
		// Keeps the child alive, so the reference that AddChild returns stays valid as long as its
		// parent does.
		CPtr<CSemanticConstituentForSynthesisImpl> Node;
	};

	std::int32_t Class = UndefinedClass;
	std::int32_t Lexeme = UndefinedLexeme;
	std::uint16_t SyntParadigm = UndefinedSyntParadigm;
	CArray<TSemanteme> Semantemes;
	CArray<TGrammeme> Grammemes;
	CUnicodeString Text;
	CUnicodeString MorphoLemma;
	bool IsSubstitutedProform = false;
	// At most one of TargetClass and TranslationEntry is set: the setter of either clears the
	// other when it gets a defined value.
	std::int32_t TargetClass = UndefinedClass;
	TObjectId TranslationEntry = NoObjectId; // a collocation
	CArray<CChild> Children;

	explicit CSemanticConstituentForSynthesisImpl(int depth = 0) : depth(depth) {}

	void SetClass(std::int32_t semanticClass) override { Class = semanticClass; }
	void SetLexeme(std::int32_t lexeme) override { Lexeme = lexeme; }
	void SetSyntParadigm(std::uint16_t syntParadigm) override { SyntParadigm = syntParadigm; }
	void SetSemantemes(std::span<const std::uint16_t> semantemes) override
	{
		Semantemes.assign(semantemes.begin(), semantemes.end());
	}
	void SetGrammemes(std::span<const std::uint16_t> grammemes) override
	{
		// requestGrammemes groups neighbours of the same category. Out of order, one category
		// could fall into two requests, each of them binding, instead of one with a choice.
		Verify(std::ranges::is_sorted(grammemes), "grammemes must ascend");
		Grammemes.assign(grammemes.begin(), grammemes.end());
	}
	void SetSubstitutedProform(bool isSubstituted) override { IsSubstitutedProform = isSubstituted; }
	void SetTexts(std::u16string_view text, std::u16string_view morphoLemma) override
	{
		Text = text;
		MorphoLemma = morphoLemma;
	}
	void SetTargetClass(std::int32_t semanticClass) override
	{
		// The root can't have a translation, but setting the undefined value is allowed there,
		// too.
		verifyHasParent(semanticClass != UndefinedClass);
		TargetClass = semanticClass;
		if (semanticClass != UndefinedClass)
			TranslationEntry = NoObjectId;
	}
	void SetTranslationEntry(std::int32_t collocation) override
	{
		verifyHasParent(collocation != NoObjectId);
		TranslationEntry = collocation;
		if (collocation != NoObjectId)
			TargetClass = UndefinedClass;
	}
	ISemanticConstituentForSynthesis& AddChild(std::uint16_t semanticSlot, std::int32_t surfaceSlotInvariant) override
	{
		constexpr int maxDepth = 1000; // whatever goes through a tree recurses
		// The root has depth 0, so a constituent at depth 999 may still get a child, and that
		// child at depth 1000 may not.
		Verify(depth < maxDepth, "a tree of meanings is too deep");
		const auto child = MakeObject<CSemanticConstituentForSynthesisImpl>(depth + 1);
		Children.push_back({semanticSlot, surfaceSlotInvariant, child});
		return *child;
	}

private:
	const int depth;

	void verifyHasParent(bool hasTranslation) const
	{
		Verify(depth > 0 || !hasTranslation, "the root of a meaning is what its class says");
	}
};

using CNodePtr = CPtr<ISemanticConstituentForSynthesis>;
// The pointers keep both ends alive, but whether they belong to the tree shows only when the
// converter looks them up in its map.
struct CSemanticNonTreeLinkForSynthesis {
	SembraEngine::TNonTreeLinkType Type;
	bool IsClassReplicating;
	CNodePtr Controller;
	CNodePtr Proform;
};
struct CSemanticExternalLinkForSynthesis {
	CNodePtr Controller;
	CNodePtr Proform;
};

// --- The same as the engine has it

// Makes the tree on the heap of the sentence, and notes what its words must be.
class CMeaningConverter {
public:
	CSemanticStructure& Structure = *new CSemanticStructure;
	CAnalysisTranslations Requests;

	// The tree is converted first because that fills Requests and gives the root its ID. The
	// requests for translations share one group, number 0, which is anchored at the root; without
	// any there is no group to anchor.
	CMeaningConverter(const CSemanticDictionary& dictionary, const CSemanticConstituentForSynthesisImpl& root)
		: dictionary(dictionary)
	{
		Structure.Root = &convert(root);
		if (!Requests.Groups.empty())
			Requests.GroupsByAnchor.Add(Structure.Root->ID, 0);
	}
	void AddLink(const CSemanticNonTreeLinkForSynthesis& link)
	{
		CConstituent &proform = nodeOf(link.Proform), &controller = nodeOf(link.Controller);
		const ::TNonTreeLinkType type = ModelKindOfLinkType(link.Type);
		Verify(type != ::TNonTreeLinkType::Unknown, "a link without a type");
		const bool isCommonChild = type == ::TNonTreeLinkType::CommonChild;
		// Checked in both directions, and a constituent linked to itself is refused as well.
		Verify(!isCommonChild || !(proform.IsAncestorOrSelfOf(controller) || controller.IsAncestorOrSelfOf(proform)),
		       "a common child is its own parent");
		// Links of common children are kept apart because ResolveCommonChildLinks deals with them
		// before the synthesis.
		auto& links = isCommonChild ? Structure.CommonChildLinks : Structure.NonTreeLinks;
		links.push_back({.Type = type,
		                 .Proform = &proform,
		                 .Controller = &controller,
		                 .IsClassReplicating = link.IsClassReplicating});
	}
	// The words of an earlier sentence have the IDs of its meanings. What it left unsaid can't be referred to.
	void AddExternalLink(const CSemanticExternalLinkForSynthesis& link, const CConstituentIdMap& earlierWords)
	{
		// Both ends must be in the tree, or nodeOf fails. A controller that is in the tree but has
		// no word in the earlier sentence only makes the link drop out silently.
		CConstituent& proform = nodeOf(link.Proform);
		const auto controller = earlierWords.find(nodeOf(link.Controller).ID);
		if (controller != earlierWords.end())
			Structure.ExternalNonTreeLinks.push_back({.Proform = &proform, .Controller = controller->second});
	}

private:
	const CSemanticDictionary& dictionary;
	// Keyed by the address of the interface, which is what the links hold.
	CHashMap<const ISemanticConstituentForSynthesis*, CConstituent*> nodes;

	CConstituent& nodeOf(const CNodePtr& meaning) const
	{
		const auto found = nodes.find(meaning.Get());
		Verify(found != nodes.end(), "a link to a constituent outside of the tree");
		return *found->second;
	}
	// The setters take any number, so a class that was never set or isn't in the dictionary comes
	// to light here, during Synthesize.
	const CSemanticClass& getClass(std::int32_t number) const
	{
		const CSemanticClass* const semanticClass = FindNumberedObject(dictionary.Classes(), number);
		Verify(semanticClass != nullptr, "a meaning without a class of the dictionary");
		return *semanticClass;
	}

	const CCollocation& getCollocation(TObjectId id) const
	{
		// The ID comes from the host, so it is looked up before it is resolved to an object.
		Verify(dictionary.GetObjectTarvikId(id) != -1, "no collocation of the dictionary");
		return *ResolveObjectId<CCollocation>(&dictionary.Header(), id);
	}

	CConstituent& convert(const CSemanticConstituentForSynthesisImpl& meaning)
	{
		CConstituent& node = *CConstituent::ConstructWithDictionary(dictionary);
		// Entered for the whole tree by the recursion, so that links can be added once the
		// constructor is done.
		nodes.emplace(&meaning, &node);
		node.SetClass(&getClass(meaning.Class));
		node.SourceClass = node.Class;
		// Paradigm and lexeme are optional: an unknown number gives a null pointer here, where an
		// unknown class or semanteme is an error.
		node.SourceSyntParadigm = FindNumberedObject(dictionary.SyntParadigms(), meaning.SyntParadigm);
		node.SourceLexeme = FindNumberedObject(dictionary.Lexemes(), meaning.Lexeme);
		for (const TSemanteme semanteme : meaning.Semantemes) {
			Verify(FindNumberedObject(dictionary.Semantemes(), semanteme) != nullptr, "an unknown semanteme");
			node.SemanticValue.SetSemanteme(semanteme);
		}
		node.IsSubstitutedProform = node.WasEverSubstitutedAsProform = meaning.IsSubstitutedProform;
		node.TextInfo = makeTextInfo(meaning);
		requestGrammemes(node, meaning.Grammemes);
		// Needs the class of the node, which the translation starts from, so it can't move above
		// SetClass.
		requestTranslation(node, meaning);
		for (const CSemanticConstituentForSynthesisImpl::CChild& child : meaning.Children)
			node.InsertChildWithoutSurfaceSlot(convert(*child.Node), child.SemanticSlot, child.SurfaceSlotInvariant);
		return node;
	}

	static CPtr<CConstituentTextInfo> makeTextInfo(const CSemanticConstituentForSynthesisImpl& meaning)
	{
		const bool hasText = !meaning.Text.empty();
		const auto info = MakeObject<CConstituentTextInfo>();
		// There is no source text to point into. A word with a text gets the made-up span from 0
		// to 1, and one without gets no position, which marks it as absent from the source.
		info->RangeBegin = info->Word.Begin = hasText ? 0 : CSourceTextSpan::NoPosition;
		info->RangeEnd = info->Word.End = hasText ? 1 : CSourceTextSpan::NoPosition;
		info->Word.Text = meaning.Text;
		info->Word.MorphoLemma = meaning.MorphoLemma;
		info->Transliterate = hasText;
		// Depends on the lemma alone, while transliteration depends on the text.
		info->UseMorphology = !meaning.MorphoLemma.empty();
		return info;
	}

	// One by itself must be had; of several in a category any.
	void requestGrammemes(const CConstituent& node, std::span<const TGrammeme> grammemes)
	{
		// One request for each run of a category. If 12 and 13 belong to one category and 40 to
		// another, the first round takes two grammemes as a choice and the second takes 40 as a
		// demand. The same grammeme given twice becomes a choice with a single bit.
		while (!grammemes.empty()) {
			const TGrammarCategory category = categoryOf(grammemes.front());
			std::size_t count = 1;
			while (count < grammemes.size() && categoryOf(grammemes[count]) == category)
				++count;
			using enum CRuleTranslation::TKind;
			CRuleTranslation request = {.Kind = Grammeme, .Value = dictionary.GetGrammemeTarvikId(grammemes.front())};
			if (count > 1) {
				const CGrammarCategory& record = *dictionary.GrammarCategories()[category];
				request = {.Kind = GrammarCategory, .Value = dictionary.GetGrammarCategoryTarvikId(category)};
				// With 31 grammemes the 32 bits fit in one word; with 32 grammemes there are 33
				// bits and two words.
				request.Mask.resize(record.GetGrammemeCount() / 32 + 1); // the undefined value has a bit, too
				for (const TGrammeme grammeme : grammemes.first(count)) {
					// Bits count from the first grammeme of the category: if that is 10, then 12
					// and 13 set bits 2 and 3, and the first word of the mask is 12. Bit 33 would
					// be bit 1 of the second word.
					const int bit = grammeme - record.GetFirstGrammeme();
					request.Mask[bit / 32] |= 1u << bit % 32;
				}
			}
			AddRuleTranslation(Requests.RuleTranslations, node.ID, std::move(request));
			grammemes = grammemes.subspan(count);
		}
	}
	TGrammarCategory categoryOf(TGrammeme number) const
	{
		const CGrammeme* const grammeme = FindNumberedObject(dictionary.Grammemes(), number);
		Verify(grammeme != nullptr, "an unknown grammeme");
		return grammeme->GetCategory();
	}

	void requestTranslation(const CConstituent& node, const CSemanticConstituentForSynthesisImpl& meaning)
	{
		// Without either wish no request is made, and the choice of a word is left to the
		// synthesizer.
		if (meaning.TargetClass == UndefinedClass && meaning.TranslationEntry == NoObjectId)
			return;
		constexpr CQuality bonus(102400); // better than whatever else the node could be called
		auto translation = std::make_unique<CTranslation>(node.ID, *node.Class);
		if (meaning.TargetClass != UndefinedClass)
			translation->SetTargetClass(getClass(meaning.TargetClass));
		else
			translation->SetTargetItem(getCollocation(meaning.TranslationEntry).GetRootItem());
		translation->QualityAdjustment = bonus;
		if (Requests.Groups.empty())
			Requests.Groups.emplace_back();
		// The group and the index by node hold plain pointers, while Candidates owns the
		// translation. Moving the unique_ptr doesn't move the object, so they stay valid as long
		// as Requests does.
		Requests.Groups.front().push_back(translation.get());
		Requests.TranslationsByNode.Add(node.ID, translation.get());
		Requests.Candidates.push_back(std::move(translation));
	}
};

// --- The service

class CSemanticStructureForSynthesisImpl final : public ISemanticStructureForSynthesis {
public:
	void Initialize(std::uint16_t language, std::u16string_view userDictionary) override;
	ISemanticConstituentForSynthesis& CreateRoot() override
	{
		Verify(static_cast<bool>(context.Source().Dictionary), "a structure that was not initialized");
		// Initialize drops the root, so it has to be called again before another tree can be
		// described.
		Verify(!root, "a structure with two roots");
		root = MakeObject<CSemanticConstituentForSynthesisImpl>();
		return *root;
	}
	void AddNonTreeLink(SembraEngine::TNonTreeLinkType type, bool isClassReplicating,
	                    ISemanticConstituentForSynthesis& controller,
	                    ISemanticConstituentForSynthesis& proform) override
	{
		// Nothing is checked yet: a constituent of another structure is refused only in
		// Synthesize, when the converter doesn't find it.
		links.push_back({type, isClassReplicating, &controller, &proform});
	}
	// Takes the proform first, the other way round than AddNonTreeLink, while both records store
	// the controller first.
	void AddExternalLink(ISemanticConstituentForSynthesis& proform,
	                     ISemanticConstituentForSynthesis& controller) override
	{
		externalLinks.push_back({&controller, &proform});
	}
	CUnicodeString Synthesize(bool showLogInViewer) override;

private:
	CRequestFrame frame;
	// Refers into frame, so frame has to be declared before it.
	CEngineContext& context = frame.Context;
	CPtr<CSemanticConstituentForSynthesisImpl> root;
	CArray<CSemanticNonTreeLinkForSynthesis> links;
	CArray<CSemanticExternalLinkForSynthesis> externalLinks;

	std::unique_ptr<CTargetLexicalStructure> writeSentence() const;
};

const CClassRegistration<CSemanticStructureForSynthesisImpl>
	meaningForSynthesisRegistration(u"Sembra.Engine.ISemanticStructureForSynthesis");

// Hosts keep many of these, each for a few short texts.
void limitCaches(CQualityCaches& caches)
{
	// Four entries for each bucket, but no more than 100: a cache with 16 buckets may hold 64
	// entries, and one with 25 buckets or more holds 100.
	const auto limit = [](auto& cache) {
		constexpr int maxEntries = 100, entriesOfBucket = 4;
		cache.SetCacheCapacity(std::min(entriesOfBucket * cache.BucketCount(), maxEntries));
	};
	limit(caches.TreeLinks);
	limit(caches.ClassPairs);
	limit(caches.SidedClassPairs);
	limit(caches.RelatedClasses);
	limit(caches.RestrictionChecks);
}

// Can be called again to start over: the old tree and its links are dropped, so constituents that
// the host still holds no longer belong to this structure.
void CSemanticStructureForSynthesisImpl::Initialize(std::uint16_t language, std::u16string_view userDictionary)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineContextScope contextScope(context);
	context.ResetSettings();
	root = nullptr;
	links.clear();
	externalLinks.clear();
	SetUserDictionaryPath(language, userDictionary);
	// The same language on both sides: CreateRoot tests the dictionary of the source, and
	// writeSentence works with the target.
	frame.SetLanguages(language, language);
	limitCaches(context.Caches());
}

CUnicodeString CSemanticStructureForSynthesisImpl::Synthesize(bool showLogInViewer)
{
	// Only the root is required here; a root without children is converted like any other tree.
	Verify(static_cast<bool>(root), "there is nothing to synthesize");
	const CMemoryManagerSwitcher defaultManager;
	const CEngineContextScope contextScope(context);
	context.LoadSettings({}, showLogInViewer);
	// Set up before the log is opened, so that it takes effect on any way out of the function.
	const DebugLogCloseScope logScope(context);
	context.OpenDebugLog();

	// Declared before the heap and therefore destroyed after it: locals go in reverse order, first
	// the scopes, then the heap, then the text.
	CUnicodeString text;
	CSembraHeap heap;
	const CMemoryManagerSwitcher sentenceHeap(&heap);
	const CallDepthScope call(context);
	// The view makes the assignment copy the characters. The structure they come from is a
	// temporary that ends with this statement, while its heap still exists.
	text = std::u16string_view(writeSentence()->GetText());
	return text;
}

std::unique_ptr<CTargetLexicalStructure> CSemanticStructureForSynthesisImpl::writeSentence() const
{
	const CEngineLanguageSlot& language = context.Target();
	CMeaningConverter converter(language.Dictionary.Get(), *root);
	std::ranges::for_each(links, [&](const auto& link) { converter.AddLink(link); });
	// Needs the links of common children, so it follows AddLink, and it precedes both syntheses,
	// so that they work on the resolved tree.
	CSemanticStructureTransformer(converter.Structure).ResolveCommonChildLinks();

	const CLeftContext noSentences;
	// There is no source sentence, so the left context is empty and the range covers whatever
	// position a word may have. The requests are only pointed to: converter has to outlive the
	// synthesizers.
	const CSourceSentenceInfo source = {.LeftContext = noSentences,
	                                    .Language = language.Language,
	                                    .Begin = 0,
	                                    .End = INT_MAX,
	                                    .Translations = &converter.Requests};
	if (!externalLinks.empty()) {
		// They refer to the words of this sentence as if it had been said before.
		CSynthesizer earlier(*new CSemanticStructure(converter.Structure), source, *language.Convertor);
		CConstituentIdMap earlierWords;
		// If this first synthesis fails, the map stays empty and the external links are left out,
		// but the sentence is still synthesized.
		if (earlier.Synthesize())
			earlier.GetStructure()->Root->CloneTreeDeep()->AddSubtreeToIdMap(earlierWords);
		std::ranges::for_each(externalLinks, [&](const auto& link) { converter.AddExternalLink(link, earlierWords); });
	}
	// Logged only now, so that the log shows the external links as well.
	WriteSemanticStructure(GetCurrentDebugLog(), converter.Structure, u"SemanticStructure");

	CSynthesizer synthesizer(converter.Structure, source, *language.Convertor);
	const bool isSaid = synthesizer.Synthesize();
	// A failure isn't thrown: the lexical synthesizer then gets a null structure, and whatever it
	// makes of that is logged and returned like any other result.
	CLexicalSynthesizer words(isSaid ? synthesizer.GetStructure() : nullptr, synthesizer.GetOmittedConstituents(),
	                          source, *language.Convertor);
	words.Synthesize();
	std::unique_ptr<CTargetLexicalStructure> result = words.TakeResult();
	WriteTargetLexicalStructureToXml(GetCurrentDebugLog(), *result, u"LexicalStructure");
	return result;
}

} // namespace

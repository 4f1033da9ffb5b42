/*
 * Decides whether a text can be taken as translated the same as in the base version, by checking
 * that nothing it may use has changed. The words give lexemes, these give source classes, and
 * those give target classes; each set is held against the change lists of its dictionary. The
 * answer is cautious: false may also mean that it could not be told. When nothing has changed,
 * placeholder sentences are made in place of a translation. The sets are filled but not emptied
 * here, so a second call on the same object would mix two texts.
 */
#include "services/translation/BaseVersionComparator.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/TranslationEquivalents.h"

using namespace SembraEngine;

using CNumberSet = CSortedSet<std::int32_t>;

// Keeps the order of the changes: {3, 8, 12} against the numbers {8, 20} gives {8}.
static CArray<std::int32_t> findChanged(std::span<const std::int32_t> changes, const CNumberSet& numbers)
{
	CArray<std::int32_t> found;
	std::ranges::copy_if(changes, std::back_inserter(found),
	                     [&numbers](std::int32_t number) { return numbers.contains(number); });
	return found;
}

// Both dictionaries are those of the engine context current at this moment, so it must be set up
// before.
CBaseVersionComparator::CBaseVersionComparator()
	: source(GetCurrentEngineContext().Source().Dictionary.Get()),
	  target(GetCurrentEngineContext().Target().Dictionary.Get()),
	  log(GetCurrentDebugLog())
{
}

// What a user has added is in no list.
static bool tellsAllChanges(const CSemanticDictionary& dictionary)
{
	return dictionary.HasDebugInformation() && dictionary.HasBaseVersionChangeLists() &&
	       !dictionary.UserDictionary().IsAttached();
}

bool CBaseVersionComparator::CompareSentence(const ILexicalGLD& words)
{
	if (!tellsAllChanges(source) || !tellsAllChanges(target))
		return false;
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"FastCompareWithBaseVersion");
	// The order counts: the target check starts from the source classes collected just before, and
	// is skipped when the source side has changed.
	const bool isSame = CollectSourceObjects(words) && CheckTargetClasses();
	if (isSame) {
		addPlaceholders(words);
		GetCurrentEngineContext().Statistics.AddDebugAttribute(u"TextTheSameAsInBaseVersion");
	}
	if (log.IsEnabled())
		AddFlagAttribute(log, u"Result", isSame);
	return isSame;
}

// --- What the text may say

template <class TVisit>
static void forEachSegment(const ILexicalGLD& words, TVisit visit)
{
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		for (int i = 0; i < words.GetSegmentCount(position); ++i)
			visit(words.GetSegment(position, i));
	}
}

bool CBaseVersionComparator::CollectSourceObjects(const ILexicalGLD& words)
{
	Verify(words.GetGrammemesType() == GrammemesType::SemanticDictionaryId, "words without numbers of the dictionary");
	// No reading is chosen: a word that may be one of three lexemes brings the variants of all
	// three.
	forEachSegment(words, [this](const ILexicalSegment& segment) {
		for (int i = 0; i < segment.GetLexemeCount(); ++i)
			lexemes.insert(segment.GetLexeme(i));
	});
	// It must be gone before the lookup below, which needs numbers of real lexemes.
	lexemes.erase(UndefinedLexeme);
	for (const std::int32_t lexeme : lexemes) {
		const std::span<const std::int32_t> variants = source.GetLexeme(lexeme)->GetLexicalVariants();
		sourceClasses.insert(variants.begin(), variants.end());
	}
	// Done before the comparison, so that a changed idiom that the text cannot contain does not
	// spoil the answer.
	dropImpossibleIdioms();
	if (log.IsEnabled())
		writeSourceObjects();
	const CDictionaryDebugInfo& changes = source.GetDebugInfo();
	return findChanged(changes.GetChangedLexemes(), lexemes).empty() &&
	       findChanged(changes.GetChangedClasses(), sourceClasses).empty();
}

// Whether the text has all the words that an idiom needs besides its first one.
static bool mayHaveItemsBelow(const CCollocationItem& item, std::span<const CSemanticClass* const> classes)
{
	// An item without children passes. A child that is optional or has a word of its own is taken
	// as possible without a further look; otherwise a class of the text must fit it, and its own
	// children must pass too. With the classes 4 and 9, an obligatory child without a word that
	// allows just 7 rules the idiom out.
	return std::ranges::all_of(item.GetChildren(), [classes](const CCollocationItem& child) {
		const auto isAllowed = [&child](const CSemanticClass* meaning) { return child.AllowsClass(*meaning); };
		return !child.IsObligatory() || !child.GetOwnWord().empty() ||
		       (std::ranges::any_of(classes, isAllowed) && mayHaveItemsBelow(child, classes));
	});
}

// A word brings all idioms that it begins.
void CBaseVersionComparator::dropImpossibleIdioms()
{
	// A copy, so that the set can shrink during the loop. Dropped classes also remain candidates
	// for the items of other idioms, so the outcome does not depend on the order.
	CArray<const CSemanticClass*> classes;
	for (const std::int32_t number : sourceClasses)
		classes.push_back(source.GetClass(number));
	for (const CSemanticClass* const meaning : classes) {
		const CObjectList<CCollocation>& idioms = meaning->GetIdioms();
		// One possible idiom is enough to keep the class, and a class without idioms stays anyway.
		if (!idioms.IsEmpty() && std::ranges::none_of(idioms, [&classes](const CCollocation* idiom) {
				return mayHaveItemsBelow(idiom->GetRootItem(), classes);
			}))
			sourceClasses.erase(meaning->GetNumber());
	}
}

// --- What it may be translated into

bool CBaseVersionComparator::CheckTargetClasses()
{
	for (const std::int32_t number : sourceClasses) {
		const CSemanticClass& meaning = source.GetClass(number)->GetSemanticClass();
		// Lexical classes, and those without a counterpart in the target dictionary, add nothing.
		if (const auto* shared = meaning.IsLexical() ? nullptr : FindClassInOtherLanguage(&meaning, target))
			addTargetClass(*shared);
	}
	if (log.IsEnabled())
		writeTargetClasses();
	return findChanged(target.GetDebugInfo().GetChangedClasses(), targetClasses).empty();
}

void CBaseVersionComparator::addTargetClass(const CSemanticClass& targetClass)
{
	// A number already in the set ends the climb, so a parent shared by many classes is not
	// expanded again.
	if (!targetClasses.insert(targetClass.GetNumber()).second)
		return;
	CArray<const CSemanticClass*> representatives;
	targetClass.CollectLinkedObjectsRecursively(representatives);
	for (const CSemanticClass* const representative : representatives)
		targetClasses.insert(representative->GetNumber());
	// A class 50 linked to 61 and 62 that allows its parent 40 adds 50, 61, 62 and 40, and then
	// what 40 brings.
	if (targetClass.IsTranslationViaParentAllowed() && targetClass.GetParent() != nullptr)
		addTargetClass(*targetClass.GetParent());
}

// --- The answer

namespace {

struct CTextStretchOfWords {
	// An empty stretch, which the first word replaces through min and max. Without words Begin
	// stays above End, and no placeholder is made.
	int Begin = INT_MAX;
	int End = 0;
};

} // namespace

// The documents keep their paragraphs, so no placeholder takes the place of an end of one.
void CBaseVersionComparator::addPlaceholders(const ILexicalGLD& words)
{
	CTextStretchOfWords covered;
	CArray<CTextStretchOfWords> paragraphEnds;
	forEachSegment(words, [&](const ILexicalSegment& segment) {
		if (segment.GetType() == LWT_Paragraph)
			paragraphEnds.push_back({segment.GetBegin(), segment.GetEnd()});
		else if (segment.GetType() <= LWT_BracketedOrUnknown) // the others are blanks
			covered = {std::min(covered.Begin, segment.GetBegin()), std::max(covered.End, segment.GetEnd())};
	});

	const auto addPlaceholder = [this](int begin, int end) {
		if (begin >= end)
			return;
		auto segment = std::make_unique<CTargetLexicalSegment>();
		segment->SourceBeginTextPos = begin;
		segment->SourceEndTextPos = end;
		segment->Text = u"<The same as base version>";
		CTargetLexicalStructure& sentence = *sentences.emplace_back(std::make_unique<CTargetLexicalStructure>());
		sentence.SourceBegin = begin;
		sentence.SourceEnd = end;
		sentence.IsCorrectlyAnalyzed = sentence.IsCorrectlySynthesized = true;
		sentence.Segments.push_back(std::move(segment));
	};
	// Words from 0 to 12 with a paragraph end from 5 to 6 give the placeholders 0 to 5 and 6 to
	// 12. A paragraph end before the first word gives an empty stretch, which is skipped, and max
	// keeps begin from going back. The min leaves out blanks between the last word and the end of
	// its paragraph.
	int begin = covered.Begin;
	for (const auto& [paragraphEnd, nextParagraph] : paragraphEnds) {
		addPlaceholder(begin, std::min(paragraphEnd, covered.End));
		begin = std::max(begin, nextParagraph);
	}
	addPlaceholder(begin, covered.End);
}

// --- The debug log

namespace {

// Fills the open node.
template <class TNumbers, class TWrite>
void writeNumbers(CXmlLog& log, const TNumbers& numbers, TWrite write)
{
	// The caller has opened the node, and it is closed here, so nothing more can be added to it
	// afterwards.
	log.AddIntAttribute(u"Size", static_cast<std::int32_t>(numbers.size()));
	for (const std::int32_t number : numbers)
		write(number);
	log.CloseNode();
}

void writeObjectNames(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view title,
                      TDictionaryObjectType type, const CNumberSet& numbers)
{
	log.OpenTitledNode(title);
	writeNumbers(log, numbers, [&](std::int32_t number) {
		const CObjectDebugInfo* const info = FindNumberedObjectDebugInfo(dictionary, type, number);
		// An object without debug information still gets its attribute, with an empty name, so the
		// entries agree with Size.
		log.AddStringAttribute(GetDictionaryObjectTypeName(type), info != nullptr ? info->Name() : u"");
	});
}

// Nothing for no numbers.
template <class TNumbers>
void writeClassReferences(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view title,
                          const TNumbers& numbers)
{
	if (numbers.empty())
		return;
	log.OpenGenericNode(title);
	writeNumbers(log, numbers,
	             [&](std::int32_t number) { WriteLexicalClassAttribute(log, dictionary, number, u"SemanticClass"); });
}

} // namespace

// Lexemes and classes are each written in three views: what the text has, what has changed in the
// dictionary, and what is in both.
void CBaseVersionComparator::writeSourceObjects() const
{
	const CDictionaryDebugInfo& changes = source.GetDebugInfo();
	writeObjectNames(log, source, u"Src_Lexemes", TDictionaryObjectType::Lexeme, lexemes);
	WriteObjectNodes(log, u"Src_ChangedLexemesInDic", changes.GetChangedLexemes(),
	                 [this](std::int32_t number) { WriteLexeme(log, source.GetLexeme(number)); });
	if (const CArray<std::int32_t> changed = findChanged(changes.GetChangedLexemes(), lexemes); !changed.empty()) {
		log.OpenGenericNode(u"Src_ChangedLexemes");
		writeNumbers(log, changed,
		             [this](std::int32_t number) { WriteLexemeRefToXml(log, source, number, u"Lexeme"); });
	}

	const auto writeClass = [this](std::int32_t number) { WriteSemanticClass(log, source.GetClass(number)); };
	writeObjectNames(log, source, u"Src_Classes", TDictionaryObjectType::SemanticClass, sourceClasses);
	WriteObjectNodes(log, u"Src_ChangedClassesInDic", changes.GetChangedClasses(), writeClass);
	WriteObjectNodes(log, u"Src_ChangedClasses", findChanged(changes.GetChangedClasses(), sourceClasses), writeClass);
}

void CBaseVersionComparator::writeTargetClasses() const
{
	const std::span<const std::int32_t> changes = target.GetDebugInfo().GetChangedClasses();
	writeClassReferences(log, target, u"Dst_Classes", targetClasses);
	writeClassReferences(log, target, u"Dst_ChangedClassesInDic", changes);
	writeClassReferences(log, target, u"Dst_ChangedClasses", findChanged(changes, targetClasses));
}

/*
 * Turns one record of the word aligner into the objects through which callers read a mapped pair,
 * and writes these objects to the debug log. The constructor of a pair builds its two words first:
 * each keeps the constituents it was given and picks those whose classes the near-best variants of
 * the record need. The pair then lists the classes and variants behind the match, with the
 * preferred one in front. After that nothing changes, so the getters and the log read the same
 * finished state. A word without constituents stands for a side on which nothing was matched.
 */
#include "services/parallel/MappedWords.h"

#include "dictionary/expressions/CollocationLog.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/SemanticClass.h"
#include "results/sentence/SemanticConstituentImpl.h"
#include "results/sentence/SemanticSentenceLog.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

// An entry without a collocation item is met by its class alone; one with an item needs the class
// and the item together, looked up as one object id. The list of items belongs to this one
// constituent, so a caller must pass a fresh optional for another.
static bool hasClass(const ISemanticConstituent& constituent, const CLexicalClassEntry& entry,
                     std::optional<CArray<std::int32_t>>& collocationItems)
{
	Verify(constituent.GetCore() != nullptr, "a constituent has no core");
	const std::span<const std::int32_t> meanings = constituent.GetCore()->GetLexicalVariants();
	if (entry.Class == nullptr || std::ranges::find(meanings, entry.Class->GetNumber()) == meanings.end())
		return false;
	if (entry.CollocationItem == nullptr)
		return true;
	// An empty list still counts as looked up, so a constituent without items is asked once and
	// not again for each entry.
	if (!collocationItems)
		constituent.GetCollocationItemIds(collocationItems.emplace());
	return std::ranges::find(*collocationItems, GetObjectId(entry.Class, entry.CollocationItem)) !=
	       collocationItems->end();
}

CDynamicBitSet GetSupportedVariants(const CWordPairRecord& record, TMappedSide side,
                                    const ISemanticConstituent& constituent)
{
	const bool isSource = side == TMappedSide::Source;
	// The word is dereferenced before the loop, so a side for which constituents are given must
	// have a word in the record, even if there are no near-best variants.
	const CWord& word = isSource ? *record.Pair->Source : *record.Pair->Target;
	CDynamicBitSet supported;
	std::optional<CArray<std::int32_t>> collocationItems; // looked up when one is needed
	for (const int index : record.NearBestVariants) {
		const CWordPairVariant& variant = record.Pair->Variants[index];
		const int classIndex = isSource ? variant.SourceClass : variant.TargetClass;
		// Several variants can share a class of this side. With source and target indexes (0,1),
		// (0,2) and (3,1) the source side asks for 0 and 3; once 0 is found, the second variant
		// skips the lookup. A constituent that has only class 3 yields {3}.
		if (!supported.Contains(classIndex) &&
		    hasClass(constituent, word.LexicalClasses()[classIndex], collocationItems))
			supported.Add(classIndex);
	}
	return supported;
}

// ==== Words

CMappedWord::CMappedWord(const CWordPairRecord& record, TMappedSide side, const CMappedConstituents& constituents)
	: constituents(constituents)
{
	// Keeps the order of the given constituents. With no near-best variants nothing is picked, and
	// FindRepresentative falls back on the full list.
	for (const ISemanticConstituent* const constituent : constituents) {
		if (!GetSupportedVariants(record, side, *constituent).IsEmpty())
			usedConstituents.push_back(constituent);
	}
}

const ISemanticConstituent* CMappedWord::FindRepresentative() const
{
	// Best is what stands in the text, and what is only understood is the last resort.
	const ISemanticConstituent* unwritten = nullptr;
	// Three ranks, the first of each rank winning: written and no substituted proform, then
	// unwritten but no proform, then a substituted proform, even one with a position. From a
	// proform, an unwritten word and a word at 12 it returns the last; without that one, the
	// unwritten word.
	for (const ISemanticConstituent* const constituent : usedConstituents) {
		const ISemanticCore& core = *constituent->GetCore();
		if (!core.IsSubstitutedProform() && core.GetBeginPosition() != -1)
			return constituent;
		if (unwritten == nullptr || (unwritten->GetCore()->IsSubstitutedProform() && !core.IsSubstitutedProform()))
			unwritten = constituent;
	}
	if (unwritten != nullptr)
		return unwritten;
	// Reached when no constituent supports a near-best variant. Null comes out just for a word
	// without constituents.
	return constituents.empty() ? nullptr : constituents.front();
}

// ==== Pairs

CMappedWordsPair::CMappedWordsPair(const CWordPairRecord& record, const CMappedConstituents& source,
                                   const CMappedConstituents& target)
	: sourceWord(record, TMappedSide::Source, source),
	  targetWord(record, TMappedSide::Target, target),
	  penaltyReasons(record.Flags),
	  penalty(record.Penalty)
{
	// Appends to arrays that are still empty and doesn't clear them, so it must run once.
	collectVariantPairs(record);
}

// Appends what is new; a preferred one comes to the front.
template <class T>
static void addVariant(CArray<T>& variants, const T& variant, bool isPreferred)
{
	auto place = std::ranges::find(variants, variant);
	// The insertion may move the array, so the place has to be taken anew from its result before
	// the swap.
	if (place == variants.end())
		place = variants.insert(place, variant);
	// A swap, not a shift: if C is preferred and comes after A and B, the list becomes C, B, A.
	// Later variants that aren't preferred go to the end and leave the front alone.
	if (isPreferred)
		std::iter_swap(variants.begin(), place);
}

static std::int32_t getClassNumber(const CSemanticClass* semanticClass)
{
	Verify(semanticClass != nullptr, "words are compared by a class that they lack");
	return semanticClass->GetNumber();
}

static TObjectId getItemId(const CLexicalClassEntry& entry)
{
	return entry.CollocationItem != nullptr ? GetObjectId(entry.Class, entry.CollocationItem) : NoObjectId;
}

// Class pairs hold the compared classes, lexical variants the words' own classes with items, flags
// and penalty. Variants that differ in the latter can fall together in the former, so the two
// lists needn't be equally long or match by index.
void CMappedWordsPair::collectVariantPairs(const CWordPairRecord& record)
{
	for (const int index : record.NearBestVariants) {
		const CWordPairVariant& variant = record.Pair->Variants[index];
		const CLexicalClassEntry& source = record.Pair->Source->LexicalClasses()[variant.SourceClass];
		const CLexicalClassEntry& target = record.Pair->Target->LexicalClasses()[variant.TargetClass];
		// Both numbers index the variants of the pair, not the list of near-best ones. If the
		// preferred variant isn't near-best, nothing is moved and the first one found stays in
		// front.
		const bool isPreferred = index == record.PreferredVariant;
		addVariant(classPairs, {getClassNumber(source.GetComparedClass()), getClassNumber(target.GetComparedClass())},
		           isPreferred);
		addVariant(lexicalVariants,
		           {getClassNumber(source.Class), getClassNumber(target.Class), getItemId(source), getItemId(target),
		            variant.Flags, variant.Penalty.Units()},
		           isPreferred);
	}
}

void CMappedWordsPair::GetLexicalVariants(CArray<const CMappedLexicalVariant*>& found) const
{
	// The pointers lead into the pair's own array, so they are good for as long as the pair lives.
	found.clear();
	for (const CMappedLexicalVariant& variant : lexicalVariants)
		found.push_back(&variant);
}

// ==== The debug log

static CUnicodeString formatPenaltyReasons(std::uint32_t flags)
{
	CUnicodeString text;
	// The table ends with an entry that has no name. A bit that the table lacks leaves no trace in
	// the text, and flags of 0 give an empty one.
	for (const CMappingFlagName* flag = MappingFlagNames; flag->Name != nullptr; ++flag) {
		if ((flags & flag->Value) != 0)
			AppendListed(text, u" | ", flag->Name);
	}
	return text;
}

static void writePenalty(CXmlLog& log, CQuality penalty, std::uint32_t reasons)
{
	log.AddStringAttribute(u"Penalty", FixedPointToString(penalty));
	log.AddStringAttribute(u"PenaltyReason", formatPenaltyReasons(reasons));
}

CUnicodeString CMappedWord::GetCaption() const
{
	if (constituents.empty())
		return u"[missed]";
	// The caption shows the first constituent, which needn't be the one that FindRepresentative
	// returns.
	const ISemanticConstituent& constituent = *constituents.front();
	const ISemanticCore& core = *constituent.GetCore();
	if (constituent.HasEllipsisTemplates())
		return Format(u"[ellipsis at log: %0-%1]",
		              {UnicodeStr(constituent.GetLogBegin()), UnicodeStr(constituent.GetLogEnd())});
	const int begin = core.GetBeginPosition();
	const int end = core.GetEndPosition();
	if (begin == -1 || end == -1)
		return Format(u"[%0, log at %1-%2]", {core.IsSubstitutedProform() ? u"proform" : u"no coords",
		                                      UnicodeStr(core.GetLogBegin()), UnicodeStr(core.GetLogEnd())});
	// The end is exclusive: a core from 4 to 9 takes 5 characters of its sentence's text and is
	// followed by [4-9].
	return Format(u"%0[%1-%2]",
	              {constituent.GetSentence().GetText().substr(begin, end - begin), UnicodeStr(begin), UnicodeStr(end)});
}

void CMappedWord::WriteToXmlLog(CXmlLog& log, std::u16string_view name) const
{
	const CXmlLogNodeScope node(&log, true, name);
	const auto writeConstituents = [&log](std::u16string_view title, const CMappedConstituents& written) {
		const CXmlLogNodeScope list(&log, true, title);
		for (const ISemanticConstituent* const constituent : written) {
			const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(constituent->GetSentence().GetLanguage());
			// New for each constituent, so nothing noted while one is written affects the next.
			CWrittenConstituents known;
			// The log needs the concrete class; a constituent of any other implementation makes
			// the cast throw.
			WriteSemanticConstituent(log, dynamic_cast<const CSemanticConstituentImpl&>(*constituent), dictionary.Get(),
			                         known);
		}
	};
	if (!constituents.empty())
		writeConstituents(u"AllVariants", constituents);
	writeConstituents(u"UsedConstituents", usedConstituents);
}

void CMappedWordsPair::WriteToXmlLog(CXmlLog& log) const
{
	// Leaves before the captions are put together, which would be wasted work without a log.
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"PairNode",
	                            Format(u"%0 - %1", {sourceWord.GetCaption(), targetWord.GetCaption()}));
	sourceWord.WriteToXmlLog(log, u"Source");
	targetWord.WriteToXmlLog(log, u"Target");
	if (!lexicalVariants.empty())
		writeLexicalVariants(log);
	writePenalty(log, penalty, penaltyReasons);
}

// Only a pair of two words has some.
void CMappedWordsPair::writeLexicalVariants(CXmlLog& log) const
{
	const auto dictionaryOf = [](const CMappedWord& word) {
		// Takes the first constituent, so both words must have one. WriteToXmlLog comes here only
		// for a pair with lexical variants.
		return GetSemanticDictionary(word.Constituents().front()->GetSentence().GetLanguage());
	};
	const CSemanticDictionaryPtr source = dictionaryOf(sourceWord);
	const CSemanticDictionaryPtr target = dictionaryOf(targetWord);
	const auto nameOf = [](const CSemanticDictionaryPtr& dictionary, std::int32_t number) {
		return GetNumberedObjectName(dictionary.Get(), TDictionaryObjectType::SemanticClass, number);
	};
	const CXmlLogNodeScope list(&log, true, u"LexicalVariants");
	for (const CMappedLexicalVariant& variant : lexicalVariants) {
		const CXmlLogNodeScope node(
			&log, true, Format(u"%0 - %1", {nameOf(source, variant.SourceClass), nameOf(target, variant.TargetClass)}));
		WriteLexicalClassAttribute(log, source.Get(), variant.SourceClass, u"Source Class");
		WriteLexicalClassAttribute(log, target.Get(), variant.TargetClass, u"Destination Class");
		if (variant.SourceCollocation != NoObjectId)
			WriteCollocationItemLink(log, source.Get(), variant.SourceCollocation, u"Source Collocation");
		if (variant.TargetCollocation != NoObjectId)
			WriteCollocationItemLink(log, target.Get(), variant.TargetCollocation, u"Destination Collocation");
		// The variant stores its penalty in units, which become a quality again here.
		writePenalty(log, CQuality(variant.Penalty), variant.PenaltyReasons);
	}
}

// A phrase of an analysed sentence as a structure for synthesis.

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/SemanticClass.h"
#include "results/sentence/SemanticCoreImpl.h"
#include "sembra/NormalFormSynthesizerException.h"
#include "services/phrases/StructureForSynthesisImpl.h"

using SembraEngine::CNormalFormSynthesizerException;
using SembraEngine::CPhraseForSynthesis;
using SembraEngine::CPositionPair;
using SembraEngine::CPunctuationVariant;
using SembraEngine::CSemanticLogCoord;
using SembraEngine::ISemanticConstituent;
using SembraEngine::ISemanticCore;
using SembraEngine::ISemanticNonTreeLink;
using SembraEngine::ISemanticSentence;
using SembraEngine::ISemanticTreeLink;
using SembraEngine::ST_BestSyntacticTree;

// For faults in what the caller passes in: these reach it as an exception of the interface, while
// Verify is used for places in the sentence that don't fit.
void CheckSourceStructure(bool isValid)
{
	if (!isValid)
		throw CNormalFormSynthesizerException(CNormalFormSynthesizerException::InvalidSourceStructure);
}

namespace {

// Convert has to run first, because hiding and linking look constituents up in the map that it
// fills. The converter keeps references to the structure, the sentence and the phrase, so it must
// not outlive the call that made it.
class CPhraseConverter {
public:
	CPhraseConverter(CStructureForSynthesisImpl& structure, const ISemanticSentence& sentence,
	                 const CPhraseForSynthesis& phrase)
		: structure(structure),
		  sentence(sentence),
		  phrase(phrase),
		  dictionary(GetSemanticDictionary(sentence.GetLanguage()))
	{
	}

	CConstituentForSynthesisImpl& Convert(const ISemanticConstituent& source, int depth = 0);
	void HideConstituents();
	void AddNonTreeLinks();
	void FillSourceData();

private:
	using CConstituent = CConstituentForSynthesisImpl;

	CStructureForSynthesisImpl& structure;
	const ISemanticSentence& sentence;
	const CPhraseForSynthesis& phrase;
	const CSemanticDictionaryPtr dictionary;
	// One copy for each source constituent that was reached. Whatever lies outside of the phrase
	// has no entry, and findConverted gives null for it.
	CHashMap<const ISemanticConstituent*, CConstituent*> converted;

	CConstituent* findConverted(const ISemanticConstituent& source) const
	{
		const auto found = converted.find(&source);
		return found != converted.end() ? found->second : nullptr;
	}

	const ISemanticConstituent* findSubstitute(const ISemanticConstituent* constituent) const;
	const ISemanticConstituent& getLexicalSource(const ISemanticConstituent& source) const;
	std::int32_t selectClass(const CSemanticCoreImpl& core) const;
	void convertWord(const ISemanticConstituent& source, CConstituent& constituent) const;
	void convertText(const ISemanticConstituent& source, const CSemanticCoreImpl& core,
	                 CConstituent& constituent) const;
	void convertChildren(const ISemanticConstituent& source, CConstituent& constituent, int depth);

	std::u16string_view getText(int begin, int end) const;
	std::u16string_view getPunctuatorText(std::int32_t punctuator, int logCoord) const;
	CIgnorablePunctuator getSign(int begin, int end) const;
	void collectIgnorablePunctuators(const CSemanticLogCoord& coord);
	void collectIgnorableBrackets(std::span<const CPositionPair> places, CArray<CIgnorablePunctuator>& brackets) const;
	void findSourceRange();
};

CConstituentForSynthesisImpl& CPhraseConverter::Convert(const ISemanticConstituent& source, int depth)
{
	// The depth counts from the root, and the limit bounds the recursion between Convert and
	// convertChildren.
	CheckSourceStructure(depth < CStructureForSynthesisImpl::MaxDepth);
	if (CConstituent* const known = findConverted(source))
		return *known;
	CConstituent& constituent = structure.AddConstituent();
	// Entered before the children are converted, so a constituent that is reached again, even from
	// below itself, gives the copy that already exists instead of another round.
	converted.emplace(&source, &constituent);
	// Only the word may come from a substitute. The collocation items and the children below are
	// still those of source itself.
	convertWord(getLexicalSource(source), constituent);
	// Only the root can get here without being in the phrase, as convertChildren passes over such
	// children. This has to follow convertWord, which assigns IsHidden afresh.
	if (!phrase.Constituents.contains(&source))
		constituent.IsHidden = true;
	source.GetCollocationItemIds(constituent.CollocationObjects);
	convertChildren(source, constituent, depth + 1);
	return constituent;
}

void CPhraseConverter::convertChildren(const ISemanticConstituent& source, CConstituent& constituent, int depth)
{
	bool hasChildBefore = false;
	for (int i = 0; i < source.GetChildAlternativeCount(); ++i) {
		// Only the first link of an alternative is used; an alternative without links counts as a
		// child that isn't there.
		const ISemanticTreeLink* const link = source.GetChildLinkCount(i) > 0 ? &source.GetChildLink(i, 0) : nullptr;
		if (link == nullptr || !phrase.Constituents.contains(&link->GetChild())) {
			// A conjunction joins direct neighbours, so a gap must not be bridged.
			hasChildBefore = false;
			continue;
		}
		CConstituent& child = Convert(link->GetChild(), depth);
		constituent.AddChildLink(child, link->GetSurfaceSlot(), link->GetSemanticSlot());
		// Conjunction i - 1 stands between alternatives i - 1 and i. The new child is the last
		// link, so the one before it is at the count minus 2. If alternative 1 of four is outside
		// of the phrase, then at i = 3 there are three links, and conjunction 2 is set at link 1,
		// which is alternative 2.
		if (hasChildBefore && source.HasConjunction(i - 1)) {
			const std::span<const std::int32_t> rules = source.GetConjunctionRules(i - 1);
			// An ambiguous conjunction, or one without a rule, is refused rather than guessed.
			CheckSourceStructure(rules.size() == 1);
			constituent.SetConjunctionWithNext(constituent.GetChildLinkCount() - 2, rules[0]);
		}
		hasChildBefore = true;
	}
}

// --- Words

const ISemanticConstituent* CPhraseConverter::findSubstitute(const ISemanticConstituent* constituent) const
{
	const auto found = phrase.Substitutions.find(constituent);
	return found != phrase.Substitutions.end() ? found->second : nullptr;
}

// What has no word of its own, or only a pronoun, gets that of its substitute, unless the phrase has that one too.
const ISemanticConstituent& CPhraseConverter::getLexicalSource(const ISemanticConstituent& source) const
{
	const ISemanticConstituent* substitute = findSubstitute(&source);
	if (substitute == nullptr || phrase.Constituents.contains(substitute))
		return source;
	const ISemanticCore* const core = source.GetCore();
	CheckSourceStructure(core != nullptr);
	// A word that is neither left out nor a substituted proform, and whose meanings were not
	// narrowed down, speaks for itself even if the phrase names a substitute.
	if (!source.HasEllipsisTemplates() && !core->IsSubstitutedProform() && core->GetOriginalLexicalVariants().empty())
		return source;
	// Follows the substitutions to the end. With A to B and B to C the result is C; with A to B
	// and B back to A the second visit to A ends the loop, and the result is B.
	CHashSet<const ISemanticConstituent*> passed = {&source}; // a host's map may lead in a circle
	const ISemanticConstituent* last = &source;
	for (; substitute != nullptr && passed.insert(substitute).second; substitute = findSubstitute(substitute))
		last = substitute;
	return *last;
}

// The first meaning; among those that the word had before some were ruled out, the first that fits its grammar.
std::int32_t CPhraseConverter::selectClass(const CSemanticCoreImpl& core) const
{
	// The meanings from before the narrowing take precedence; the current ones are used only if
	// there are none.
	const std::span<const std::int32_t> original = core.OriginalLexicalVariants;
	const std::span<const std::int32_t> variants = !original.empty() ? original : core.GetLexicalVariants();
	CheckSourceStructure(!variants.empty());
	std::int32_t selected = variants.front();
	// With a single original meaning, or without a paradigm to take the grammar from, there is
	// nothing to choose by.
	if (original.size() > 1 && core.SyntParadigm != UndefinedSyntParadigm) {
		const CGrammarValueSet value = core.GetGrammarValueSet(dictionary.Get());
		// If the variants are 7 and 9 and the grammar of the word rules out 7, the result is 9; if
		// neither fits, it stays 7. A number without a class is passed over.
		const auto fitting = std::ranges::find_if(original, [&](std::int32_t variant) {
			const CSemanticClass* const meaning = dictionary->GetClass(variant);
			return meaning != nullptr && value.AllowsSortedGrammemesWithDefaults(meaning->GetClassifyingGrammemes());
		});
		if (fitting != original.end())
			selected = *fitting;
	}
	CheckSourceStructure(selected != UndefinedClass);
	return selected;
}

void CPhraseConverter::convertWord(const ISemanticConstituent& source, CConstituent& constituent) const
{
	// The fields read below belong to the engine's own class, so a missing core and a foreign
	// implementation of the interface are both refused.
	const auto* const core = dynamic_cast<const CSemanticCoreImpl*>(source.GetCore());
	CheckSourceStructure(core != nullptr);
	const std::span<const std::int32_t> lexemes = core->Lexemes;
	// The first lexeme stands for the word; without any, the class alone has to do.
	constituent.SetLexicalData(selectClass(*core), lexemes.empty() ? UndefinedLexeme : lexemes.front(),
	                           core->SyntParadigm, core->Grammemes);
	// A beginning of -1 means that the word isn't in the text. The core is that of the lexical
	// source, so an omitted word whose substitute has a text is not hidden here.
	constituent.IsHidden = !phrase.ShouldShowConstituentsWithoutText && core->Begin == -1;
	// The text of a substituted core is not taken over, so its text fields and positions stay as
	// AddConstituent left them.
	if (!core->IsSubstituted)
		convertText(source, *core, constituent);
}

void CPhraseConverter::convertText(const ISemanticConstituent& source, const CSemanticCoreImpl& core,
                                   CConstituent& constituent) const
{
	int begin = core.Begin, end = core.End;
	if (begin != -1 && end != -1) {
		constituent.SourceText = getText(begin, end);
		constituent.MorphoLemma = core.MorphoLemma;
	} else {
		// Left out before the other words of the constituent, or behind them.
		Verify(core.LogBegin != -1 && core.LogBegin == core.LogEnd, "a word without a place");
		const CSemanticLogCoord& gap = sentence.GetLogCoord(core.LogBegin);
		// The word gets an empty place at one edge of the gap. For a gap from 10 to 11, a
		// constituent that starts at the gap or later has its word at 11, in front of the rest;
		// one that starts earlier has it at 10, behind the rest.
		begin = end = source.GetLogBegin() >= core.LogBegin ? gap.End : gap.Begin;
	}
	constituent.BeginPosition = begin;
	constituent.EndPosition = end;
	// Tests the lemma just set above, so a word without a place in the text isn't inflected in
	// transliteration.
	constituent.TransliterateWithMorphology = !constituent.MorphoLemma.empty() && core.UsesMorphologyInTransliteration;
	constituent.ShouldTransliterate = core.IsUnknownWordForTransliteration;
	constituent.IsBracketed = core.IsBracketed();
	constituent.SegmentType = core.LexicalSegmentType;
	constituent.SentenceCapitalization = core.BracketCapitalization;
	constituent.SegmentSourceText = core.GetText();
	// A core without a segment text of its own falls back on the piece of the sentence, which is
	// empty for an omitted word.
	if (constituent.SegmentSourceText.empty())
		constituent.SegmentSourceText = constituent.SourceText;

	if (!source.GetPunctuationVariants().empty()) {
		// Only the first variant counts. Its left sign is looked up where the constituent begins
		// and its right one where it ends.
		const CPunctuationVariant& punctuation = source.GetPunctuationVariants().front();
		constituent.LeftPunctuator = getPunctuatorText(punctuation.Left, source.GetLogBegin());
		constituent.RightPunctuator = getPunctuatorText(punctuation.Right, source.GetLogEnd());
	}
	if (core.IsBracketed()) {
		// The leading part reaches to the end of the first coordinate, and the trailing part
		// starts at the last one. In "(abc)" with coordinates 0 to 1 and 4 to 5 for the brackets,
		// they are "(" and ")".
		constituent.LeadingPartText = TrimmedView(getText(begin, sentence.GetLogCoord(core.LogBegin).End));
		constituent.TrailingPartText = TrimmedView(getText(sentence.GetLogCoord(core.LogEnd).Begin, end));
	}
}

// --- The text of the sentence

// Empty where the end comes first.
std::u16string_view CPhraseConverter::getText(int begin, int end) const
{
	const std::u16string_view text = sentence.GetText();
	// Both ends must lie within the sentence even when the result is going to be empty.
	Verify(begin >= 0 && end >= 0 && std::max(begin, end) <= std::ssize(text), "a place outside of the sentence");
	return begin < end ? text.substr(begin, end - begin) : std::u16string_view();
}

std::u16string_view CPhraseConverter::getPunctuatorText(std::int32_t punctuator, int logCoord) const
{
	if (punctuator == UndefinedPunctuator || logCoord == -1)
		return {};
	// The empty punctuator has no characters to look up, so it is written as a space.
	if (punctuator == dictionary->Header().EmptyPunctuator)
		return u" ";
	const CSemanticLogCoord& coord = sentence.GetLogCoord(logCoord);
	// The places of the signs count from the beginning of the coordinate: with a coordinate at 20,
	// a sign from 1 to 2 is character 21 of the sentence. A sign that isn't found here, or has no
	// length, gives an empty text.
	for (const auto& [number, begin, end] : coord.Punctuators) {
		if (number == punctuator && begin < end)
			return getText(coord.Begin + begin, coord.Begin + end);
	}
	return {};
}

CIgnorablePunctuator CPhraseConverter::getSign(int begin, int end) const
{
	return {CUnicodeString(getText(begin, end)), begin, end};
}

// Signs that mean nothing in the sentence, unless another reading of the same characters does.
void CPhraseConverter::collectIgnorablePunctuators(const CSemanticLogCoord& coord)
{
	if (coord.IgnoredInStructure.empty())
		return;
	// Holds the indices of the readings that the first structure ignores.
	const CDynamicBitSet& ignored = coord.IgnoredInStructure.front();
	CDynamicBitSet needed; // characters
	// First marks the characters of the readings that count, so that the second loop can tell
	// which ignored ones are free. If "..." is read as one sign that counts and also as an ignored
	// "." at 0, then characters 0 to 2 are needed and the "." is not collected. The empty
	// punctuator marks its characters even if it is ignored.
	for (int i = 0; i < std::ssize(coord.Punctuators); ++i) {
		const auto& [number, begin, end] = coord.Punctuators[i];
		if (ignored.Contains(i) && number != dictionary->Header().EmptyPunctuator)
			continue;
		for (int position = begin; position < end; ++position)
			needed.Add(position);
	}
	CArray<CIgnorablePunctuator>& signs = structure.IgnorableStandalonePunctuators;
	for (int i = 0; i < std::ssize(coord.Punctuators); ++i) {
		const auto& [number, begin, end] = coord.Punctuators[i];
		if (!ignored.Contains(i) || needed.Contains(begin))
			continue;
		// Several readings may cover the same characters, so a sign that is already in the list
		// isn't added again.
		AddOnce(signs, getSign(coord.Begin + begin, coord.Begin + end));
	}
}

void CPhraseConverter::collectIgnorableBrackets(std::span<const CPositionPair> places,
                                                CArray<CIgnorablePunctuator>& brackets) const
{
	// These places already count from the beginning of the sentence, unlike those of the
	// punctuators.
	for (const auto& [begin, end] : places)
		brackets.push_back(getSign(begin, end));
}

void CPhraseConverter::findSourceRange()
{
	// Starting values that are the wrong way round: if no constituent qualifies, first stays above
	// last and the range is left as it was.
	int first = INT_MAX, last = -1;
	for (const ISemanticConstituent* const constituent : phrase.Constituents) {
		const ISemanticCore* const core = constituent->GetCore();
		// Words in brackets, without a place or hidden by the phrase don't widen the range.
		if (core == nullptr || core->IsBracketed() || core->GetLogBegin() == -1 || core->GetLogEnd() == -1 ||
		    std::ranges::find(phrase.Hidden, constituent) != phrase.Hidden.end())
			continue;
		first = std::min(first, core->GetLogBegin());
		last = std::max(last, core->GetLogEnd());
	}
	if (first > last)
		return;
	// One stretch from the first word to the last, so words in between count even if the phrase
	// doesn't have them.
	structure.SourceBegin = sentence.GetLogCoord(first).Begin;
	structure.SourceEnd = sentence.GetLogCoord(last).End;
}

void CPhraseConverter::FillSourceData()
{
	// Signs and brackets are collected from the whole sentence; only the range depends on the
	// phrase.
	for (int i = 0; i < sentence.GetLogCoordsCount(); ++i)
		collectIgnorablePunctuators(sentence.GetLogCoord(i));
	collectIgnorableBrackets(sentence.GetFirstStructureArray(0), structure.IgnorableLeftBrackets);
	collectIgnorableBrackets(sentence.GetSecondStructureArray(0), structure.IgnorableRightBrackets);
	findSourceRange();
}

// --- The whole phrase

void CPhraseConverter::HideConstituents()
{
	for (const ISemanticConstituent* const source : phrase.Hidden) {
		// The phrase may hide a constituent that was never converted, and that is no error.
		if (CConstituent* const constituent = findConverted(*source))
			constituent->IsHidden = true;
	}
}

void CPhraseConverter::AddNonTreeLinks()
{
	for (int i = 0; i < sentence.GetNonTreeLinksCount(); ++i) {
		const ISemanticNonTreeLink& link = sentence.GetNonTreeLink(i);
		// Each pair of a controller and a proform that were both converted becomes a link of its
		// own: two controllers and three proforms give up to six. A link with an end outside of
		// the phrase is left out.
		for (int j = 0; j < link.GetControllerVariantCount(); ++j) {
			CConstituent* const controller = findConverted(link.GetControllerVariant(j));
			for (int k = 0; controller != nullptr && k < link.GetProformVariantCount(); ++k) {
				if (CConstituent* const proform = findConverted(link.GetProformVariant(k)))
					structure.AddLink(*controller, *proform, link.GetType(), link.GetModelRuleTarvikId(),
					                  link.IsClassReplicating(), link.IsImproperLink());
			}
		}
	}
}

template <class TNumber>
CArray<TNumber> withoutUndefined(CArray<TNumber> numbers)
{
	// In an unsigned 16-bit type the -1 becomes 65535, so one template serves numbers of either
	// kind. The array is a copy, and the phrase stays as it is.
	std::erase(numbers, static_cast<TNumber>(-1));
	return numbers;
}

} // namespace

void CStructureForSynthesisImpl::BuildFromSemanticSentence(const ISemanticConstituent& root,
                                                           const CPhraseForSynthesis& phrase)
{
	// Remains an empty range if no source data is wanted or no word of the phrase has a place.
	SourceBegin = SourceEnd = 0;
	const ISemanticSentence& sentence = root.GetSentence();
	CheckSourceStructure(sentence.GetSentenceType() == ST_BestSyntacticTree);
	IsGeneratedFromText = true;
	RootGrammemesToSet = withoutUndefined(phrase.RootGrammemesToSet);
	CategoriesToCopy = withoutUndefined(phrase.CategoriesToCopy);

	CPhraseConverter converter(*this, sentence, phrase);
	// The other steps work on the copies made here. Hiding has to come later as well, because the
	// conversion of a word assigns its IsHidden.
	Root = &converter.Convert(root);
	converter.HideConstituents();
	converter.AddNonTreeLinks();
	if (phrase.ShouldFillSourceData)
		converter.FillSourceData();
}

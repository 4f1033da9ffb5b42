/*
 * Builds segments for proper names and puts them into the lexical structure next to the readings
 * already there. The constructor gathers from the dictionary the constructions and grammatical
 * values that later decisions compare against. A fragment can get an overlay over its whole
 * length, and single words can get an unknown name where their present readings do not suffice.
 * Both kinds go through createSegment, and a segment for which the dictionary has no lexeme is
 * dropped. German takes a path of its own, without overlays for unbracketed names.
 */
#include "lexical/analysis/ProperNameSegmentBuilder.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "modules/letters/Letters.h"

#include <ranges>

CLexicalSegment* FindNameSegment(const CLexicalStructure& structure, int begin, int end)
{
	using enum TLexicalSegmentKind;
	for (CLexicalSegment* segment : structure.GetOutgoing(begin)) {
		// The overlay over a fragment has the first kind, the unknown name for one word the
		// second. With both present, the order of the outgoing segments decides.
		if (segment->End == end && (segment->Kind == UnbracketedProperName || segment->Kind == PersonalName))
			return segment;
	}
	return nullptr;
}

CProperNameSegmentBuilder::CProperNameSegmentBuilder(CLexicalStructure& structure,
                                                     const CSemanticDictionary& dictionary)
	: structure(structure),
	  dictionary(dictionary),
	  isGerman(Languages::GetPrimaryLanguage(structure.Language) == Languages::PL_German)
{
	findConstructions();
	findUnknownNameGrammarValues();
}

void CProperNameSegmentBuilder::findConstructions()
{
	for (const CBracketedConstruction* construction : dictionary.BracketedConstructions()) {
		const CLexeme* const lexeme = dictionary.GetLexeme(construction->GetLexeme());
		// Only constructions without brackets on either side that may go with a normal lexeme are
		// of use here. The null test has to stay in front, since the lemma is read from the lexeme
		// below.
		if (lexeme == nullptr || construction->IsMainSentence() || !construction->IsAllowedWithNormalLexeme() ||
		    construction->GetLeftBracket() != UndefinedPunctuator ||
		    construction->GetRightBracket() != UndefinedPunctuator)
			continue;
		if (lexeme->HasLemma(LexicalClassUnbracketedProperName))
			unbracketedNameConstructions.push_back(construction);
		else if (lexeme->HasLemma(LexicalClassFormattedProperName))
			formattedNameConstructions.push_back(construction);
	}
}

// Without a lexeme for unknown names the list stays empty, and AgreesWithUnknownName then answers
// false for every word.
void CProperNameSegmentBuilder::findUnknownNameGrammarValues()
{
	const CMainHeader& header = dictionary.Header();
	CArray<const CLexeme*> lexemes;
	dictionary.FindLexemesByText(LexicalClassUnknownName, lexemes);
	for (const CLexeme* lexeme : lexemes) {
		auto values = CGrammarValueSet::Create(header.Table<CGrammarCategoryTable>(header.LexicalCategoryTable),
		                                       CGrammarValueSet::TValues::Defaults);
		// The selection itself happens inside this check, so it cannot be dropped like a mere
		// assertion.
		Verify(values.SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes()),
		       "the grammemes of the unknown name contradict each other");
		unknownNameGrammarValues.push_back(std::move(values));
	}
}

bool CProperNameSegmentBuilder::AgreesWithUnknownName(const CWordLemmatisationInfo& word) const
{
	// One reading with grammar values switches the comparison for the whole word: readings without
	// any then cannot agree. Only if no reading has them are the classifying grammemes of the
	// lexemes compared instead.
	const bool hasGrammarValues = std::ranges::any_of(
		word.Readings, [](const CLexicalSegment* reading) { return !reading->GrammarValueSets.empty(); });
	return std::ranges::any_of(unknownNameGrammarValues, [&](const CGrammarValueSet& name) {
		const auto agrees = [&name](const CGrammarValueSet& values) {
			return values.AgreesInCategoriesOfKinds({TGrammarCategoryKind::Morphological}, name);
		};
		const auto isAllowed = [&name](const CLexeme* lexeme) {
			return name.AllowsGrammemesWithDefaults(name.GetCategoryTable(), lexeme->GetClassifyingGrammemes());
		};
		return std::ranges::any_of(word.Readings, [&](const CLexicalSegment* reading) {
			return hasGrammarValues ? std::ranges::any_of(reading->GrammarValueSets, agrees)
			                        : std::ranges::any_of(reading->Lexemes, isAllowed);
		});
	});
}

CLexicalSegmentPtr CProperNameSegmentBuilder::createSegment(TLexicalSegmentKind kind, std::u16string_view lemma,
                                                            int begin, int end, std::u16string_view text,
                                                            SembraEngine::TTextCapitalization capitals) const
{
	auto name = std::make_unique<CLexicalSegment>(kind, begin, end);
	name->Text = text;
	name->Lemma = lemma;
	name->BracketedConstructionsCapitalization = {capitals};
	name->CaseTypes = {capitals == SembraEngine::TC_AllCaps ? Morphology::WCT_Upper : Morphology::WCT_Proper};
	if (kind != TLexicalSegmentKind::FormatedText)
		name->ClassifyingCaseTypes = name->CaseTypes;
	// Finding nothing leaves Lexemes empty, and the callers must test that before they add the
	// segment.
	dictionary.FindLexemePatternMatch(lemma, text, name->Lexemes);
	return name;
}

// A dictionary that has constructions for such names wants one of them to fit.
void CProperNameSegmentBuilder::addOverlay(TLexicalSegmentKind kind, std::u16string_view lemma,
                                           const CConstructions& constructions,
                                           const CCapitalizedTextFragment& fragment)
{
	CLexicalSegmentPtr name = createSegment(kind, lemma, fragment.Begin, fragment.End,
	                                        structure.GetText(fragment.Begin, fragment.End), fragment.Capitalization);
	for (const CBracketedConstruction* construction : constructions) {
		// Relies on the order of the capitalization values: a construction fits if it asks for no
		// more than the fragment has.
		if (construction->GetCapitalization() <= fragment.Capitalization)
			name->BracketedConstructions.push_back(construction);
	}
	// With two constructions of which none fits, the segment is discarded; with no constructions
	// at all, a lexeme is enough.
	if (!name->Lexemes.empty() && (constructions.empty() || !name->BracketedConstructions.empty()))
		structure.AddOrFindSegment(std::move(name));
}

void CProperNameSegmentBuilder::AddFormattedNameSegment(const CCapitalizedTextFragment& fragment)
{
	addOverlay(TLexicalSegmentKind::FormatedText, LexicalClassFormattedProperName, formattedNameConstructions,
	           fragment);
}

CLexicalSegment* CProperNameSegmentBuilder::AddUnbracketedNameSegment(const CCapitalizedTextFragment& fragment)
{
	// An acronym with the same ends keeps its place: nothing is added, and the caller has no name
	// to remember.
	if (structure.HasSegmentOfKind(TLexicalSegmentKind::Acronym, fragment.Begin, fragment.End))
		return nullptr;
	const bool isSingle = fragment.GetWordCount() == 1;
	const CWordLemmatisationInfo& first = fragment.Words.front();
	// An overlay over one unknown word would add nothing to the name that the word gets.
	if (!isGerman && (!isSingle || (first.IsLemmaLowerThanForm() && (!first.IsEmergency || first.CanBeComposite))))
		addOverlay(TLexicalSegmentKind::UnbracketedProperName, LexicalClassUnbracketedProperName,
		           unbracketedNameConstructions, fragment);
	// In a longer fragment at the beginning of a sentence the first word is passed over, because
	// its capital is explained by its place. Three words give indexes 1 and 2 there, and 0 to 2
	// elsewhere. A single word is always tried.
	for (int i = !isSingle && fragment.IsBeginingOfTheSentence ? 1 : 0; i < fragment.GetWordCount(); ++i) {
		if (isSingle || fragment.Words[i].IsLemmaLowerThanForm())
			AddUnknownNameForWord(fragment, i);
	}
	// For several German words nothing added above spans the fragment, so the answer is none
	// unless such a name was there before.
	return FindNameSegment(structure, fragment.Begin, fragment.End);
}

static bool standsBesidePrefix(const CCapitalizedTextFragment& fragment, int index)
{
	// A single word is first and last at once, so both neighbours are then asked of the fragment
	// and no index leaves the range.
	const bool isFirst = index == 0, isLast = index == fragment.GetWordCount() - 1;
	return (isFirst ? fragment.HasMarkedPrefixBefore() : fragment.Words[index - 1].IsProperNamePrefix) ||
	       (isLast ? fragment.HasMarkedPrefixAfter() : fragment.Words[index + 1].IsProperNamePrefix);
}

bool CProperNameSegmentBuilder::needsUnknownName(const CCapitalizedTextFragment& fragment, int index) const
{
	const CWordLemmatisationInfo& word = fragment.Words[index];
	const auto hasLemma = [&](std::u16string_view lemma) {
		return structure.HasSegmentWithLemma(lemma, word.Begin, word.End);
	};
	const bool isExpression = hasLemma(LexicalClassExpression);
	if (hasLemma(LexicalClassUnknownName) || hasLemma(LexicalClassForeignWord) ||
	    (isExpression && !word.IsMorphological))
		return false;
	const bool agrees = AgreesWithUnknownName(word);
	// Known words that fit grammatically keep their readings. The exception is a word beside a
	// prefix whose capital the lemma does not explain: it may still be a name.
	if (!word.IsEmergency && agrees && !(standsBesidePrefix(fragment, index) && word.IsLemmaLowerThanForm()))
		return false;
	// German is stricter, since a capital says little there. Expressions and possible compounds
	// are refused, and a word that agrees passes only if it can be grammatical.
	return !isGerman || (!isExpression && !word.CanBeComposite && (word.CanBeGrammatical || !agrees));
}

void CProperNameSegmentBuilder::AddUnknownNameForWord(const CCapitalizedTextFragment& fragment, int index)
{
	Verify(index >= 0 && index < fragment.GetWordCount(), "the fragment has no such word");
	if (needsUnknownName(fragment, index))
		CreateUnknownNameSegment(fragment.Words[index], fragment.Capitalization);
}

// Does not ask whether the word needs a name; that is left to the caller.
void CProperNameSegmentBuilder::CreateUnknownNameSegment(const CWordLemmatisationInfo& word,
                                                         SembraEngine::TTextCapitalization capitals)
{
	CLexicalSegmentPtr name = createSegment(TLexicalSegmentKind::PersonalName, LexicalClassUnknownName, word.Begin,
	                                        word.End, word.Text, capitals);
	if (name->Lexemes.empty())
		return;
	// A known word that agrees and has its capital from the lemma makes a rare name; an emergency
	// word that agrees does not. Among words that do not agree, only German ones that cannot be
	// grammatical are rare.
	name->IsRare = AgreesWithUnknownName(word) ? !word.IsEmergency && !word.IsLemmaLowerThanForm()
	                                           : isGerman && !word.CanBeGrammatical;
	// The full stop may also end the sentence.
	if (word.Text.ends_with(u'.') && structure.HasFullStopSegment(word.End - 1, word.End)) {
		// The variants are derived from the name, so this must happen before it is moved into the
		// structure below.
		CArray<CLexicalSegmentPtr> variants;
		name->CreateVariantsWithoutLastCharacter(&dictionary, variants);
		for (CLexicalSegmentPtr& variant : variants | std::views::reverse)
			structure.AddOrFindSegment(std::move(variant));
	}
	structure.AddOrFindSegment(std::move(name));
}

/*
 * Fills, narrows, compares and describes a semantic core: a word's place in its sentence, its
 * grammar, and the lexemes and classes that it may still mean. LexicalVariants is the leading set;
 * while AreSemanticVariantsDerived holds, SemanticVariants is computed from it through linked
 * classes and has to be updated whenever it changes. SetLexemesAndClasses starts that state, and
 * the two Restrict methods narrow the sets and return whether the core changed. Text and captions
 * are worked out on request from positions, sets and dictionary.
 */
#include "results/sentence/SemanticCoreImpl.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticValue.h"
#include "results/sentence/SemanticSentenceImpl.h"

SembraEngine::ISemanticSentence& CSemanticCoreImpl::GetSentence() const { return sentence; }

std::u16string_view CSemanticCoreImpl::GetText() const
{
	// A text of the core's own wins over the sentence's characters. The result is a view, so it
	// mustn't be kept across a change of Text.
	if (!Text.empty())
		return Text;
	// Covers the undefined position -1 as well as empty and reversed ranges. End is exclusive: 4
	// and 9 give the five characters 4 to 8.
	if (Begin < 0 || Begin >= End)
		return {};
	return sentence.GetText().substr(Begin, End - Begin);
}

void CSemanticCoreImpl::CopyFrom(const CSemanticCoreImpl& other)
{
	// Positions and log coordinates have a meaning only within one sentence, and the copy leaves
	// the core's sentence as it is.
	Verify(&sentence == &other.sentence, "a core of another sentence");
	GenericId = other.GenericId;
	Begin = other.Begin;
	End = other.End;
	LogBegin = other.LogBegin;
	LogEnd = other.LogEnd;
	BeginInSourceText = other.BeginInSourceText;
	EndInSourceText = other.EndInSourceText;
	SyntParadigm = other.SyntParadigm;
	SyntForms = other.SyntForms;
	Grammemes = other.Grammemes;
	NonDefaultSemantemes = other.NonDefaultSemantemes;
	Lexemes = other.Lexemes;
	LexicalVariants = other.LexicalVariants;
	// Copied as it stands, together with the flag that tells whether it is derived, so no
	// dictionary is needed to compute it again.
	SemanticVariants = other.SemanticVariants;
	OriginalLexicalVariants = other.OriginalLexicalVariants;
	MorphoLemma = other.MorphoLemma;
	Text = other.Text;
	LexicalSegmentType = other.LexicalSegmentType;
	AreSemanticVariantsDerived = other.AreSemanticVariantsDerived;
	IsSubstituted = other.IsSubstituted;
	IsUnknownWordForTransliteration = other.IsUnknownWordForTransliteration;
	UsesMorphologyInTransliteration = other.UsesMorphologyInTransliteration;
	IsTextCorrected = other.IsTextCorrected;
	isBracketed = other.isBracketed;
	bracketedConstructions = other.bracketedConstructions;
}

void CSemanticCoreImpl::SetMainProperties(const CMainProperties& properties)
{
	SyntParadigm = properties.SyntParadigm;
	Begin = properties.Begin;
	End = properties.End;
	LogBegin = properties.LogBegin;
	LogEnd = properties.LogEnd;
	isBracketed = properties.IsBracketed;
	IsSubstituted = properties.IsSubstitutedProform;
	IsRare = properties.IsRareForm;
	LexicalSegmentType = properties.LexicalSegmentType;
	// Keeps the rule that only a bracketed core has constructions. SetBracketedConstructions
	// insists on the same rule, so the main properties have to be set before it is called.
	if (!isBracketed)
		bracketedConstructions.Clear();
}

void CSemanticCoreImpl::SetBracketedConstructions(const CDynamicBitSet& constructions)
{
	Verify(isBracketed, "only a bracketed core has constructions");
	bracketedConstructions.Clear();
	// Visits the set bits in ascending order until -1. With bits 2 and 5, the searches start at 0,
	// 3 and 6 and append 2, then 5.
	for (int construction = constructions.FindNext(0); construction != -1;
	     construction = constructions.FindNext(construction + 1))
		bracketedConstructions.Append(construction);
}

static void assignDefined(CCompactIdSet& set, std::span<const std::int32_t> numbers)
{
	// The old content goes first, so `numbers` must not be a view of this same set.
	set.Clear();
	set.AddArray(numbers);
	// -1 stands for "undefined" in the callers' arrays and is no member: 7, -1, 3 leaves 3 and 7.
	set.Remove(-1);
}

void CSemanticCoreImpl::SetLexemesAndClasses(const CSemanticDictionary& dictionary,
                                             std::span<const std::int32_t> lexemes,
                                             std::span<const std::int32_t> classes)
{
	// From here on the semantic variants follow the lexical ones, even if they were set
	// independently before.
	AreSemanticVariantsDerived = true;
	assignDefined(Lexemes, lexemes);
	assignDefined(LexicalVariants, classes);
	UpdateSemanticVariants(dictionary);
}

// None for a number that the dictionary doesn't know: hosts may name anything.
static std::int32_t linkedClassOf(std::int32_t number, const CSemanticDictionary& dictionary)
{
	const bool isListed = number >= 0 && number < dictionary.Classes().Count();
	// A number within range may still have no record, hence the second test below.
	const CSemanticClass* const record = isListed ? dictionary.GetClass(number) : nullptr;
	return record != nullptr ? record->GetLinkedClass().GetNumber() : UndefinedClass;
}

void CSemanticCoreImpl::UpdateSemanticVariants(const CSemanticDictionary& dictionary)
{
	SemanticVariants.Clear();
	for (const std::int32_t variant : LexicalVariants.Elements())
		SemanticVariants.Add(linkedClassOf(variant, dictionary));
	// Variants without a linked class all came in as UndefinedClass. One removal drops them, so
	// the result can be empty although LexicalVariants isn't.
	SemanticVariants.Remove(UndefinedClass);
}

void CSemanticCoreImpl::SetGrammemes(const CGrammarValueSet& set)
{
	Grammemes.Clear();
	const CGrammarCategoryTable& table = set.GetCategoryTable();
	for (const TGrammarCategory category : table.GetCategories()) {
		const TGrammeme defaultGrammeme = CGrammarCategory::Get(&table, category).GetDefaultGrammeme();
		const TGrammeme first = set.GetFirstGrammemeInCategory(category);
		// A default is left out only if it is the sole grammeme of its category. With default a,
		// the set {a} stores nothing, {b} stores b, and {a, b} stores both, because the choice
		// between them would otherwise be lost.
		if (defaultGrammeme != UndefinedGrammeme && first == defaultGrammeme &&
		    set.GetNextGrammemeInCategory(first) == UndefinedGrammeme)
			continue;
		// A category without grammemes starts at UndefinedGrammeme and adds nothing.
		for (TGrammeme g = first; g != UndefinedGrammeme; g = set.GetNextGrammemeInCategory(g))
			Grammemes.Add(g);
	}
}

void CSemanticCoreImpl::SetSemantemes(const CSemanticValue& value)
{
	// Cleared before the test for null, so that a null value leaves the core without semantemes.
	NonDefaultSemantemes.Clear();
	if (value.IsNull())
		return;
	for (int category = 0; category < value.GetDictionary().SemantemeCategories().Count(); ++category) {
		// The only test is whether the category is undefined; unlike SetGrammemes, nothing is
		// compared with a default here.
		if (!value.IsCategoryUndefined(category))
			NonDefaultSemantemes.Add(value.GetCategoryValue(category));
	}
}

CGrammarValueSet CSemanticCoreImpl::GetGrammarValueSet(const CSemanticDictionary& dictionary,
                                                       const CGrammarCategoryTable* table) const
{
	// The caller's table comes first, then that of the core's paradigm, and the universal one if
	// the core has no paradigm.
	if (table == nullptr)
		table = SyntParadigm != UndefinedSyntParadigm ? &dictionary.SyntParadigms()[SyntParadigm]->GetCategoryTable()
		                                              : CGrammarCategoryTable::GetUniversal(&dictionary.Header());
	return CGrammarValueSet::CreateFromGrammemes(*table, Grammemes);
}

static bool contains(std::span<const std::int32_t> numbers, std::int32_t number)
{
	return std::ranges::find(numbers, number) != numbers.end();
}

bool CSemanticCoreImpl::RestrictClasses(std::span<const std::int32_t> classes, const CSemanticDictionary& dictionary)
{
	// The list may be a part of what this core has given out, and changes with the core then.
	const CArray<std::int32_t> listed(classes.begin(), classes.end());
	// A variant stays if the list names either it or its linked class: variant 12 linked to class
	// 3 survives a list with 12 or 3, but not one with just 7. An empty list removes all variants.
	const bool hasFewerVariants = LexicalVariants.RemoveIf([&](std::int32_t variant) {
		return !contains(listed, variant) && !contains(listed, linkedClassOf(variant, dictionary));
	});
	if (AreSemanticVariantsDerived) {
		// Derived meanings can't change while the lexical variants stay the same.
		if (!hasFewerVariants)
			return false;
		UpdateSemanticVariants(dictionary);
	} else {
		// Independent meanings are matched through the listed numbers' linked classes: listing 12,
		// linked to 3, keeps meaning 3. Listing 3 itself keeps it only if 3 is its own linked
		// class.
		const bool hasFewerMeanings = SemanticVariants.RemoveIf([&](std::int32_t variant) {
			return std::ranges::none_of(
				listed, [&](std::int32_t number) { return linkedClassOf(number, dictionary) == variant; });
		});
		// With the lexical variants unchanged no lexeme can have lost its last one, so only the
		// meanings decide the answer.
		if (!hasFewerVariants)
			return hasFewerMeanings;
	}
	// Lexemes that mean nothing any more.
	if (OriginalLexicalVariants.IsEmpty()) {
		// A lexeme stays as long as one of its variants is left. If the core has original
		// variants, its lexemes aren't narrowed at all.
		Lexemes.RemoveIf([&](std::int32_t lexeme) {
			return !HaveCommonNumber(LexicalVariants.Elements(), dictionary.GetLexeme(lexeme)->GetLexicalVariants());
		});
	}
	return true;
}

bool CSemanticCoreImpl::RestrictLexemes(std::span<const std::int32_t> lexemes, const CSemanticDictionary& dictionary)
{
	// The list is read while Lexemes is being changed, and no copy is made as in RestrictClasses,
	// so it must not be a view of this core's own lexemes.
	if (!Lexemes.RemoveIf([&](std::int32_t lexeme) { return !contains(lexemes, lexeme); }))
		return false;
	// The reverse of the step in RestrictClasses: a class goes once none of its lexemes is left in
	// the core.
	const bool hasFewerVariants = LexicalVariants.RemoveIf([&](std::int32_t variant) {
		return !HaveCommonNumber(Lexemes.Elements(), dictionary.GetClass(variant)->GetLexemes());
	});
	// Independent semantic variants are left as they are.
	if (hasFewerVariants && AreSemanticVariantsDerived)
		UpdateSemanticVariants(dictionary);
	// The lexemes have changed by now, even if no class was lost with them.
	return true;
}

// Lexemes, texts and flags such as IsRare take no part, so two equal cores may still differ in
// those.
bool CSemanticCoreImpl::IsEqual(const CSemanticCoreImpl& other) const
{
	const auto values = [](const CSemanticCoreImpl& c) {
		return std::tuple(c.GenericId, c.isBracketed, c.IsSubstituted, c.SyntParadigm, c.Begin, c.End, c.LogBegin,
		                  c.LogEnd, c.BeginInSourceText, c.EndInSourceText, c.AreSemanticVariantsDerived);
	};
	return values(*this) == values(other) && LexicalVariants.IsEqual(other.LexicalVariants) &&
	       SemanticVariants.IsEqual(other.SemanticVariants) &&
	       NonDefaultSemantemes.IsEqual(other.NonDefaultSemantemes) && Grammemes.IsEqual(other.Grammemes) &&
	       SyntForms.IsEqual(other.SyntForms) && OriginalLexicalVariants.IsEqual(other.OriginalLexicalVariants) &&
	       bracketedConstructions.IsEqual(other.bracketedConstructions);
}

// Uses only values that IsEqual compares, so equal cores get equal keys. A field added here has to
// be compared there too.
std::uint32_t CSemanticCoreImpl::GetHashKey() const
{
	const auto bits = [](int number) { return static_cast<std::uint32_t>(number); };
	// Unsigned arithmetic lets undefined positions of -1 be shifted and wrap around. Begin 1, End
	// 2, GenericId 5 and paradigm 0 give 256 ^ 131072 ^ 5 = 131333.
	std::uint32_t hash = bits(Begin) << 8 ^ bits(SyntParadigm) << 24 ^ bits(End) << 16 ^ bits(GenericId);
	// A sum doesn't depend on the order in which the variants are visited.
	for (const std::int32_t variant : SemanticVariants.Elements())
		hash += bits(variant);
	return hash + IsSubstituted;
}

CUnicodeString CSemanticCoreImpl::GetCaptionClassName(const CSemanticDictionary& dictionary) const
{
	// The first defined lexical variant gives the name; semantic variants are tried only if there
	// is none.
	for (const CCompactIdSet* const variants : {&LexicalVariants, &SemanticVariants}) {
		for (const std::int32_t variant : variants->Elements()) {
			if (variant != UndefinedClass)
				return CUnicodeString(GetDebugInfoOf(dictionary.GetClass(variant)).Name());
		}
	}
	return {};
}

CUnicodeString CSemanticCoreImpl::GetCaption(const CSemanticDictionary& dictionary) const
{
	CUnicodeString caption;
	// The first lexeme's lemma is preferred, and the class name serves only cores without lexemes.
	// An empty name leaves out the quoted part.
	const CUnicodeString name = Lexemes.IsEmpty()
	                                ? GetCaptionClassName(dictionary)
	                                : CUnicodeString(dictionary.GetLexeme(Lexemes.ElementAt(0))->GetLemma());
	if (!name.empty())
		caption += Format(u"\"%0\"", {name});
	if (SyntParadigm != UndefinedSyntParadigm)
		caption += Format(u"<%0>", {GetDebugInfoOf(dictionary.SyntParadigms()[SyntParadigm]).Name()});
	int begin = Begin, end = End;
	// A core without positions in the text borrows them from its log coordinates: the begin of the
	// first and the end of the last.
	if ((begin == -1 || end == -1) && LogBegin != -1 && LogEnd != -1) {
		begin = sentence.GetLogCoord(LogBegin).Begin;
		end = sentence.GetLogCoord(LogEnd).End;
	}
	// A complete caption looks like "house"<Noun>[4,9]. If a position is still unknown, the end
	// becomes [id=17], which keeps such cores apart by GenericId.
	return caption + (begin != -1 && end != -1 ? Format(u"[%0,%1]", {UnicodeStr(begin), UnicodeStr(end)})
	                                           : Format(u"[id=%0]", {UnicodeStr(GenericId)}));
}

/*
 * Works out which stretch of source text a constituent covers and fills the CConstituentTextInfo
 * record with what is known about its word. Both recursive walks, over the best tree and over all
 * variants, share findPreciseTextEdge and differ only in how a slot's fillers give an edge.
 * GetTextInfo starts from an unset word position, describes the core word or places an omitted
 * one, then takes the range from the best tree and chooses a capitalization for brackets. The
 * variants walk keeps its results in a memo that the caller owns.
 */
#include "dictionary/forms/OrderRule.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "syntax/precise/ConstituentTextInfo.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/rough/ConstituentSide.h"

// --- Where it stands

namespace {

template <TCoreSide Side>
int getPreciseEdge(const CPreciseConstituent& constituent)
{
	return OnSide<Side>(constituent.Begin, constituent.End);
}

// The edge of an overt constituent in the text. It is that of the gap there, unless its word reaches into the gap, or
// the fillers of a slot do.
template <TCoreSide Side, class TEdgeOfSlot>
int findPreciseTextEdge(const CPreciseConstituent& constituent, TEdgeOfSlot edgeOfSlot)
{
	const int position = getPreciseEdge<Side>(constituent);
	const CLogCoordSystem& coords = constituent.GetLogCoords();
	int edge = CSourceTextSpan::NoPosition;
	// A left edge is the end of its gap and a right edge the beginning, so what fills the gap
	// stays outside. If gap 3 covers characters 10 to 12, a constituent that begins at 3 starts at
	// 12, and one that ends at 3 stops at 10. A position without a gap leaves NoPosition, to be
	// replaced by the word or a slot.
	if (position >= 0 && position < coords.GetPositionCount())
		edge = Side == TCoreSide::Left ? coords.GetEnd(position) : coords.GetBegin(position);

	// The arc has text coordinates of its own and may reach further out than the gap. It is asked
	// only when the core lies at this very edge.
	if (!constituent.HasEllipsisItems() && OnSide<Side>(constituent.CoreBegin, constituent.CoreEnd) == position) {
		const CGenericLexicalArc* const arc = constituent.GetCoreArc();
		edge = COutwards<Side>::Outer(edge, arc != nullptr ? OnSide<Side>(arc->Begin, arc->End)
		                                                   : CSourceTextSpan::NoPosition);
	}
	// A child further inside can't move the edge, so only slots whose head child touches the same
	// position are walked into.
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (getPreciseEdge<Side>(slot.Child()) == position)
			edge = COutwards<Side>::Outer(edge, edgeOfSlot(slot));
	}
	return edge;
}

template <TCoreSide Side>
int findBestTreeTextEdge(const CPreciseConstituent& constituent)
{
	if (!constituent.IsOvert())
		return CSourceTextSpan::NoPosition;
	return findPreciseTextEdge<Side>(
		constituent, [](const CPreciseChildSlot& slot) { return findBestTreeTextEdge<Side>(slot.Child()); });
}

// The memo is keyed by the constituent alone, without the side, so begins and ends need a memo
// each. An entry isn't renewed when the constituent changes later.
template <TCoreSide Side>
int findVariantsTextEdge(const CPreciseConstituent& constituent, CPreciseConstituentMap<int>& memo)
{
	if (!constituent.IsOvert())
		return CSourceTextSpan::NoPosition;
	if (const int* const known = memo.Find(&constituent))
		return *known;
	// Within a slot the innermost edge of all fillers counts, but between slots, word and gap the
	// outermost. If the fillers of one slot begin at 10 and 12, that slot gives 12.
	const int edge = findPreciseTextEdge<Side>(constituent, [&](const CPreciseChildSlot& slot) {
		int innermost = findVariantsTextEdge<Side>(slot.Child(), memo);
		for (const CPreciseFillerLink& link : CPreciseFillerRange(slot.Head().Next))
			innermost = COutwards<Side>::Inner(innermost, findVariantsTextEdge<Side>(*link.Child, memo));
		return innermost;
	});
	return memo.Add(&constituent, edge);
}

} // namespace

int CPreciseConstituent::GetTextBegin() const { return findBestTreeTextEdge<TCoreSide::Left>(*this); }

int CPreciseConstituent::GetTextEnd() const { return findBestTreeTextEdge<TCoreSide::Right>(*this); }

int CPreciseConstituent::GetVariantsTextBegin(CPreciseConstituentMap<int>& memo) const
{
	return findVariantsTextEdge<TCoreSide::Left>(*this, memo);
}

int CPreciseConstituent::GetVariantsTextEnd(CPreciseConstituentMap<int>& memo) const
{
	return findVariantsTextEdge<TCoreSide::Right>(*this, memo);
}

// --- What synthesis is told about its word

namespace {

// An omitted word stands close to the children before it, or else to those behind it.
int findOmittedCoreTextPosition(const CPreciseConstituent& constituent)
{
	const CLogCoordSystem& coords = constituent.GetLogCoords();
	// The core's gap has two sides. If it covers characters 10 to 12, a core with children before
	// it is placed at 10, right behind them, and one without is placed at 12.
	return constituent.Begin < constituent.CoreBegin ? coords.GetBegin(constituent.CoreBegin)
	                                                 : coords.GetEnd(constituent.CoreBegin);
}

const CGenericLexicalStructure& getWordsAround(const CPreciseConstituent& constituent)
{
	return constituent.GenericConstituent->Graph->GenericLexicalStructure;
}

// What the host has marked for a phrase in brackets comes before what its lexeme says.
void chooseRenderingOfPhrase(const CPreciseConstituent& phrase, const CLexeme& lexeme, CConstituentTextInfo& info)
{
	const CGenericLexicalStructure& words = getWordsAround(phrase);
	// The marks are counted from the beginning of the structure's text, the word from that of the
	// source: a word at 57 in a structure that begins at 50 has offset 7. Word.Begin must
	// therefore be filled before this call.
	const int offset = info.Word.Begin - words.GetBegin();
	// Where both kinds of mark cover the word, transliteration wins. These two branches leave
	// UseTranslationsDictionary as describeCoreWord set it.
	if (FindRange(words.MarkedForTransliteration, offset) >= 0) {
		info.Transliterate = true;
	} else if (FindRange(words.MarkedToNotTranslate, offset) >= 0) {
		info.Transliterate = false;
	} else {
		const bool isUnknownWord = IsUnknownWordClass(lexeme);
		info.Transliterate = isUnknownWord || lexeme.HasLemma(LexicalClassUnknownName) || lexeme.IsTransliterated();
		// An unknown word is looked up in the translations dictionary only if one of its classes
		// is a proper name.
		info.UseTranslationsDictionary = !isUnknownWord || phrase.HasProperNameClass();
	}
}

std::int32_t getPartOfSpeechTarvikId(const CPreciseConstituent& constituent)
{
	const CSemanticDictionary& dictionary = constituent.GetDictionary();
	const TGrammarCategory category = dictionary.Header().PartOfSpeechCategory;
	const TGrammeme grammeme = category != UndefinedGrammarCategory
	                               ? constituent.GrammarValue.GetFirstGrammemeInCategory(category)
	                               : UndefinedGrammeme;
	// -1 stands for no part of speech: either the dictionary has no such category or the grammar
	// value has no grammeme in it. Of several grammemes the first is taken.
	return grammeme != UndefinedGrammeme ? dictionary.GetGrammemeTarvikId(grammeme) : -1;
}

void describeCoreWord(const CPreciseConstituent& constituent, CConstituentTextInfo& info)
{
	info.IsBracketed = constituent.IsBracketed;
	info.HasPlainCoreArc = constituent.HasPlainCoreArc();
	if (const CGenericLexicalArc* const arc = constituent.GetCoreArc()) {
		const CGenericLexicalStructure& words = getWordsAround(constituent);
		info.Word.Begin = arc->Begin;
		info.Word.End = arc->End;
		// Source positions become offsets here: for a structure that begins at 50, an arc from 57
		// to 60 takes three characters from offset 7.
		info.Word.Text = std::u16string_view(words.Text).substr(arc->Begin - words.GetBegin(), arc->End - arc->Begin);
		info.Word.SegmentText = arc->Text;
		info.CaseTypes = arc->CaseTypes;
	}

	const CLexeme* const lexeme = constituent.PreciseModel->GetFirstLexeme();
	// These are the defaults for a plain word; chooseRenderingOfPhrase may replace them and so has
	// to come after them.
	info.Transliterate = lexeme != nullptr && lexeme->IsTransliterated();
	info.UseTranslationsDictionary = true;
	if (lexeme != nullptr && info.IsBracketed && !info.HasPlainCoreArc)
		chooseRenderingOfPhrase(constituent, *lexeme, info);

	const CGenericModel& model = constituent.GetGenericModel();
	const bool isAcronym = lexeme != nullptr && lexeme->HasLemma(LexicalClassAcronym);
	Verify(!isAcronym || model.Arcs.size() < 2, "an acronym has several arcs");
	info.Word.MorphoLemma = model.GetWordFormText(constituent.GrammarValue);
	// An acronym, like a word without a form for its grammar value, goes without morphology.
	info.UseMorphology = !info.Word.MorphoLemma.empty() && !isAcronym;
	info.PartOfSpeech = getPartOfSpeechTarvikId(constituent);
}

// Whether its word is written in a way that doesn't come from the kind of word that it is.
bool hasOccasionalCaseType(const CPreciseConstituent& word)
{
	const auto& arcs = word.GetGenericModel().Arcs;
	for (int i = 0; i < arcs.size(); ++i) {
		// Bit i of CoreSet selects arc i, so a set of 5 (binary 101) looks at arcs 0 and 2. One
		// selected arc with an unexplained case type is enough.
		if ((word.PreciseModel->CoreSet >> i & 1) != 0 &&
		    !arcs[i]->ClassifyingCaseTypes.ContainsAll(arcs[i]->CaseTypes))
			return true;
	}
	return false;
}

// The least that the brackets allow; but a capital that their first word doesn't explain is due to them.
SembraEngine::TTextCapitalization chooseBracketCapitalization(const CPreciseConstituent& brackets)
{
	using namespace SembraEngine;
	CTextCapitalizations allowed = brackets.GetCoreArc()->BracketedConstructionsCapitalization;
	// Normal is given up only while another choice is left, so this step can't empty the set.
	if (allowed.Contains(TC_Normal) && allowed != CTextCapitalizations{TC_Normal}) {
		const CPreciseConstituent* const firstWord = FindCoreConstituentAt(brackets, brackets.CoreBegin);
		if (firstWord != nullptr && hasOccasionalCaseType(*firstWord))
			allowed.Remove(TC_Normal);
	}
	// The lowest set bit is the number of the least capitalization: bits 0110 give 1. An empty set
	// is caught first, because countr_zero would answer the width of the type.
	return allowed.IsEmpty() ? TC_Normal : static_cast<TTextCapitalization>(std::countr_zero(allowed.Bits()));
}

} // namespace

void CPreciseConstituent::GetTextInfo(CConstituentTextInfo& info) const
{
	// Set first because a constituent that is not overt, or whose core has no arc, gets no
	// position below.
	info.Word.Begin = info.Word.End = CSourceTextSpan::NoPosition;
	if (!IsCoreless())
		describeCoreWord(*this, info);
	else if (IsOvert())
		info.Word.Begin = info.Word.End = findOmittedCoreTextPosition(*this);
	info.RangeBegin = GetTextBegin();
	info.RangeEnd = GetTextEnd();
	if (IsBracketed)
		info.BracketCapitalization = chooseBracketCapitalization(*this);
}

bool IsUnknownWordClass(const CLexeme& lexeme) { return lexeme.HasLemma(LexicalClassUnknownWord); }

// The semanteme is recognized by its name in the dictionary, and only classes still left in
// LexicalClasses are asked.
bool CPreciseConstituent::HasProperNameClass() const
{
	const auto isProperName = [&](TSemanteme semanteme) {
		return GetDictionary().Semantemes()[semanteme]->GetName() == u"ProperName";
	};
	return std::ranges::any_of(LexicalClasses, [&](int index) {
		return std::ranges::any_of(GetGenericModel().GetClass(index).GetSemantemes(), isProperName);
	});
}

void CPreciseConstituent::GetCommunicativeForms(CArray<const CCommunicativeForm*>& forms) const
{
	forms.clear();
	const CCommunicativeParadigm* const orders = GetGenericModel().Paradigm->GetCommunicativeParadigm();
	if (orders == nullptr)
		return;
	const CObjectList<CCommunicativeForm>& all = orders->GetForms();
	for (int i = 0; i < all.Count(); ++i) {
		// Bit i of the mask stands for form i of the paradigm: a mask of 6 gives forms 1 and 2.
		// Without a communicative paradigm the list stays empty.
		if ((SyntacticFormsMask >> i & 1) != 0)
			forms.push_back(all[i]);
	}
}

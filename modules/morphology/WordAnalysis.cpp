/*
 * Holds what is known about one reading of a word and builds the inflected forms of its lemma. An
 * analysis either reads its forms from the lexicon or carries own data, such as the text and
 * splits of a compound or a ready paradigm. JoinWords makes such data from two analyses under a
 * compound rule, and GetText and GetParadigm look there before they turn to the lexicon. GetForms
 * of a paradigm leads back to analyses; a paired paradigm inflects both halves and joins them
 * again with JoinWords. WithMarks and WithForms leave their analysis as it is and return a new
 * one.
 */
#include "modules/morphology/WordAnalysis.h"

namespace Morphology {

// A joining character of zero sets the halves side by side: "sun" and "flower" give "sunflower",
// with a hyphen "sun-flower".
static std::u16string joinText(std::u16string_view left, char16_t joiningCharacter, std::u16string_view right)
{
	std::u16string text(left);
	if (joiningCharacter != 0)
		text += joiningCharacter;
	return text += right;
}

// ---------------------------------------------------------------------------------------------------------------------
// CWordAnalysis

CWordAnalysis::CWordAnalysis(const CLexicon& lexicon, const CLemmaView& lemma, std::span<const CForm> forms,
                             std::uint32_t flags, int length)
	: lexicon(lexicon), lemma(lemma), forms(forms), flags(flags), length(length)
{
}

// The forms are taken from newOwnData before the pointer is moved away. Members are initialised in
// the order of their declaration, so forms has to be declared before ownData.
CWordAnalysis::CWordAnalysis(const CLexicon& lexicon, const CLemmaView& lemma, std::unique_ptr<COwnData> newOwnData,
                             std::uint32_t flags, int length)
	: lexicon(lexicon),
	  lemma(lemma),
	  forms(newOwnData->Forms),
	  flags(flags),
	  length(length),
	  ownData(std::move(newOwnData))
{
	// WithMarks and WithForms pass on the lemma of the analysis they start from; here its text is
	// replaced by the one in this analysis's own data. An empty Lemma leaves the passed text in
	// place.
	if (!ownData->Lemma.empty())
		this->lemma.Text = ownData->Lemma;
}

TLemmaCapitals CWordAnalysis::GetCapitalizationKind() const
{
	int letters = 0;
	int capitals = 0;
	for (const char16_t character : lemma.Text) {
		const Unicode::TSymbolCase symbolCase = Unicode::GetSymbolCase(character);
		letters += symbolCase != Unicode::SC_None;
		capitals += symbolCase >= Unicode::SC_Upper;
	}
	// Digits and signs have no case and don't count. Leaving here also keeps an empty lemma from
	// reaching front() below.
	if (letters == 0)
		return TLemmaCapitals::NoLetters;
	if (capitals == 0)
		return TLemmaCapitals::None;
	// "USA" is All, but "I" is First, since one letter can't tell the two apart. "PhD" gives
	// FirstAndInner and "pH" Inner.
	if (capitals == letters && letters > 1)
		return TLemmaCapitals::All;
	const bool isFirst = Unicode::IsUpperCase(lemma.Text.front());
	if (capitals == 1 && isFirst)
		return TLemmaCapitals::First;
	return isFirst ? TLemmaCapitals::FirstAndInner : TLemmaCapitals::Inner;
}

void CWordAnalysis::GetSplitVariants(std::uint32_t splitFlags, CArray<WordAnalysisVariant>& splits) const
{
	splits.clear();
	if (ownData == nullptr)
		return;
	// JoinWords hands VF_Corrected up from the parts, so a part that is itself a compound counts
	// as misspelt when one of its own parts is.
	const auto isMisspelt = [](const CWordAnalysisPtr& part) { return (part->GetFlags() & VF_Corrected) != 0; };
	for (const WordAnalysisVariant& split : ownData->Splits) {
		if ((splitFlags & AF_ExactSpelling) == 0 || (!isMisspelt(split.LeftPart) && !isMisspelt(split.RightPart)))
			splits.push_back(split);
	}
}

// What stands before the first difference keeps its place, what stands behind the last one keeps its distance from the
// end.
bool CWordAnalysis::MapLemmaPositions(std::u16string_view word, CArray<std::int32_t>& positions) const
{
	positions.clear();
	const std::u16string_view text = lemma.Text;
	const auto isSame = [&](char16_t first, char16_t second) {
		return lexicon.Folding.Fold(first) == lexicon.Folding.Fold(second);
	};
	const std::size_t common = std::min(text.size(), word.size());
	std::size_t begin = 0;
	while (begin < common && isSame(text[begin], word[begin]))
		++begin;
	// The ending may use only what the common beginning has left of the shorter text; otherwise a
	// letter could be matched twice.
	std::size_t end = 0;
	while (end < common - begin && isSame(text[text.size() - 1 - end], word[word.size() - 1 - end]))
		++end;
	if (begin + end == 0)
		return false;
	for (std::size_t position = 0; position <= begin; ++position)
		positions.push_back(static_cast<std::int32_t>(position));
	// Lemma "mouse" and word "mice" share "m" and "e", so the borders 0 to 5 map to 0, 1, 3, 3, 3,
	// 4: those within "ous" fall together before the last "e". Without a common ending the list
	// stops after the common beginning and is shorter than the lemma, as for "make" and "making",
	// where it ends with 3.
	for (std::size_t position = begin + 1; position <= text.size() && end > 0; ++position) {
		const std::size_t fromEnd = std::min(text.size() - position, end);
		positions.push_back(static_cast<std::int32_t>(word.size() - fromEnd));
	}
	return true;
}

CUnicodeString CWordAnalysis::GetText(TWordCaseType caseType) const
{
	CUnicodeString text;
	if (ownData != nullptr && !ownData->Text.empty()) {
		text = ownData->Text;
	} else {
		// Own data without a text comes from WithForms or CParadigm::GetForms. The first form then
		// decides, so there must be at least one.
		text = lemma.Text.substr(0, lemma.StemLength);
		text += lexicon.EndingOf(forms.front());
	}
	ApplyCase(text, caseType);
	return text;
}

CParadigmPtr CWordAnalysis::GetParadigm() const
{
	// Numbers have no paradigm, so callers must be ready for null; JoinWords tests for it.
	if ((GetVariantFlags(0) & VF_Number) != 0)
		return nullptr;
	if (ownData != nullptr && ownData->Paradigm)
		return ownData->Paradigm;
	return CParadigmPtr(new CParadigm(lexicon, lemma, ownData == nullptr || ownData->Lemma.empty()));
}

// The characters that hold so many others; marks belong to what they follow.
static std::size_t lengthWithMarks(std::u16string_view written, int length)
{
	// For length 2 and a, mark, b, mark, c the result is 4: the loop stops at the next character
	// that is no mark, so marks behind the last counted one are taken in.
	std::size_t position = 0;
	for (; position < written.size(); ++position) {
		const bool isMark = MarksInWords.find(written[position]) != MarksInWords.npos;
		if (!isMark && length-- == 0)
			break;
	}
	return position;
}

CWordAnalysisPtr CWordAnalysis::WithMarks(std::u16string_view written) const
{
	const int newLength = static_cast<int>(written.size());
	if (ownData == nullptr)
		return CWordAnalysisPtr(new CWordAnalysis(lexicon, lemma, forms, flags, newLength));
	auto newOwnData = std::make_unique<COwnData>(*ownData);
	// The lengths of the parts must still count characters without marks, while the new ones are
	// measured in the marked text. Each part gets its own piece of it, and nested compounds are
	// divided in the same way.
	for (WordAnalysisVariant& split : newOwnData->Splits) {
		const std::size_t leftLength = lengthWithMarks(written, split.LeftPart->GetLength());
		// The separator stands behind the marks of the left part and belongs to neither part.
		const std::size_t rightBegin = leftLength + split.HasSeparator;
		split.LeftPart = static_cast<const CWordAnalysis&>(*split.LeftPart).WithMarks(written.substr(0, leftLength));
		split.RightPart = static_cast<const CWordAnalysis&>(*split.RightPart).WithMarks(written.substr(rightBegin));
	}
	return CWordAnalysisPtr(new CWordAnalysis(lexicon, lemma, std::move(newOwnData), flags, newLength));
}

CWordAnalysisPtr CWordAnalysis::WithForms(std::vector<CForm> newForms) const
{
	auto newOwnData = ownData != nullptr ? std::make_unique<COwnData>(*ownData) : std::make_unique<COwnData>();
	// Text, lemma, splits and paradigm stay as they were, so a compound with its own text still
	// returns that from GetText, whatever the new forms are.
	newOwnData->Forms = std::move(newForms);
	return CWordAnalysisPtr(new CWordAnalysis(lexicon, lemma, std::move(newOwnData), flags, length));
}

double CWordAnalysis::Probability() const
{
	double sum = 0;
	for (int variant = 0; variant < GetVariantCount(); ++variant)
		sum += GetVariantProbability(variant);
	return sum;
}

// ---------------------------------------------------------------------------------------------------------------------
// Paradigms

CParadigm::CParadigm(const CLexicon& lexicon, const CLemmaView& source, bool isTextOfLexicon)
	: lexicon(lexicon), ownText(isTextOfLexicon ? std::u16string_view() : source.Text), lemma(source)
{
	// An empty ownText is the sign for GetForms that the lemma stands in the lexicon and the
	// analyses need no own data.
	if (!isTextOfLexicon)
		lemma.Text = ownText;
}

void CParadigm::GetForms(const CGrammarValue& grammarValue, CArray<CWordAnalysisPtr>& result) const
{
	result.clear();
	const CInflection& inflection = lexicon.Inflections[lemma.Inflection];
	std::vector<const CForm*> forms;
	for (const CForm& form : std::span(lexicon.Forms).subspan(inflection.FirstForm, inflection.FormCount)) {
		if (lexicon.GrammarValues[form.GrammarValue].Agrees(grammarValue))
			forms.push_back(&form);
	}
	// Rarity goes before Order: a rare form with Order 0 comes after a plain one with Order 5.
	// CPairedParadigm relies on this when it takes the first left form.
	const auto rank = [](const CForm* form) {
		const int rarity = (form->Flags & FF_CompoundPartOnly) != 0 ? 3
		                   : (form->Flags & VF_Secondary) != 0      ? 2
		                   : (form->Flags & VF_Rare) != 0           ? 1
		                                                            : 0;
		return std::pair(rarity, form->Order);
	};
	std::ranges::sort(forms, {}, rank);
	for (const CForm* form : forms) {
		const int length = lemma.StemLength + form->EndingLength;
		if (ownText.empty()) {
			// The span points at the form inside lexicon.Forms, not into the local list of
			// pointers, so it outlasts this call.
			result.push_back(new CWordAnalysis(lexicon, lemma, std::span(form, 1), 0, length));
			continue;
		}
		auto ownData = std::make_unique<CWordAnalysis::COwnData>();
		ownData->Lemma = ownText;
		ownData->Forms.push_back(*form);
		result.push_back(new CWordAnalysis(lexicon, lemma, std::move(ownData), 0, length));
	}
}

bool CParadigm::IsEqual(const IParadigm& other) const
{
	const CParadigm* const paradigm = dynamic_cast<const CParadigm*>(&other);
	return paradigm != nullptr && lemma.Inflection == paradigm->lemma.Inflection && lemma.Text == paradigm->lemma.Text;
}

// The joined lemma is read from the members left and right, as the parameters are already moved
// from; both have to be declared before it.
CPairedParadigm::CPairedParadigm(const CLexicon& lexicon, CParadigmPtr newLeft, CParadigmPtr newRight,
                                 const CCompoundRule& rule)
	: lexicon(lexicon),
	  left(std::move(newLeft)),
	  right(std::move(newRight)),
	  rule(rule),
	  lemma(joinText(left->GetLemma(), rule.JoiningCharacter, right->GetLemma()))
{
}

void CPairedParadigm::GetForms(const CGrammarValue& grammarValue, CArray<CWordAnalysisPtr>& forms) const
{
	forms.clear();
	CArray<CWordAnalysisPtr> rightForms;
	CArray<CWordAnalysisPtr> leftForms;
	right->GetForms(grammarValue, rightForms);
	for (const CWordAnalysisPtr& rightForm : rightForms) {
		CGrammarValue agreeing(lexicon.CategoryBits);
		// The right form sets the terms for the left one. A category for which it has no value is
		// left out and so puts no demand on the left.
		for (const int category : rule.AgreeingCategories) {
			const int value = rightForm->GetVariantGrammarValue(0).GetValue(category);
			if (value != 0)
				agreeing.AddValue({category, value});
		}
		left->GetForms(agreeing, leftForms);
		if (!leftForms.empty())
			forms.push_back(JoinWords(lexicon, rule, leftForms.front(), rightForm, 0));
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// Compounds

CWordAnalysisPtr JoinWords(const CLexicon& lexicon, const CCompoundRule& rule, const CWordAnalysisPtr& left,
                           const CWordAnalysisPtr& right, std::uint32_t flags)
{
	const bool isHeadFirst = rule.Head == CH_First;
	const auto& head = dynamic_cast<const CWordAnalysis&>(isHeadFirst ? *left : *right);
	const IWordAnalysis& other = isHeadFirst ? *right : *left;
	const CGrammarValue& headRule = isHeadFirst ? rule.Left : rule.Right;

	// One variant of the other part has to agree in all categories at once; matches spread over
	// several variants don't count. A rule without agreeing categories is met by the first
	// variant.
	const auto agreesWithOther = [&](const CGrammarValue& value) {
		for (int variant = 0; variant < other.GetVariantCount(); ++variant) {
			const CGrammarValue& otherValue = other.GetVariantGrammarValue(variant);
			const bool agrees = std::ranges::all_of(rule.AgreeingCategories, [&](int category) {
				return value.GetValue(category) == otherValue.GetValue(category);
			});
			if (agrees)
				return true;
		}
		return false;
	};
	auto ownData = std::make_unique<CWordAnalysis::COwnData>();
	for (const CForm& form : head.Forms()) {
		const CGrammarValue& value = lexicon.GrammarValues[form.GrammarValue];
		if (value.IsWithin(headRule) && agreesWithOther(value))
			ownData->Forms.push_back(form);
	}
	// Null means that no form of the head fits the rule and the other part, so the words don't
	// join.
	if (ownData->Forms.empty())
		return nullptr;

	const char16_t joiningCharacter = rule.JoiningCharacter;
	const std::u16string leftText(left->GetText(WCT_Native));
	const std::u16string rightText(right->GetText(WCT_Native));
	CLemmaView lemma = head.Lemma();
	// With agreement both parts inflect, so both enter the lemma in their base form. Otherwise
	// just the head does, and the other part keeps the form it has in the text.
	if (!rule.AgreeingCategories.empty()) {
		ownData->Lemma = joinText(left->GetLemma(), joiningCharacter, right->GetLemma());
		if (const CParadigmPtr first = left->GetParadigm(), second = right->GetParadigm(); first && second)
			ownData->Paradigm = CParadigmPtr(new CPairedParadigm(lexicon, first, second, rule));
	} else if (isHeadFirst) {
		ownData->Lemma = joinText(left->GetLemma(), joiningCharacter, rightText);
	} else {
		ownData->Lemma = joinText(leftText, joiningCharacter, right->GetLemma());
		// The stem now takes in all that stands before the head: "sun" and "flower" add 3, with a
		// hyphen 4. An ending of the head is then attached at the right place in the longer lemma.
		lemma.StemLength += static_cast<int>(ownData->Lemma.size() - right->GetLemma().size());
	}
	ownData->Text = joinText(leftText, joiningCharacter, rightText);

	const int hasSeparator = joiningCharacter != 0 ? 1 : 0;
	const int length = left->GetLength() + hasSeparator + right->GetLength();
	ownData->Splits.push_back({left, right, static_cast<std::int16_t>(hasSeparator), joiningCharacter, rule.Head, 0});
	// Of the flags of the parts, only the mark of a correction passes to the whole.
	const std::uint32_t partFlags = (left->GetFlags() | right->GetFlags()) & VF_Corrected;
	return CWordAnalysisPtr(
		new CWordAnalysis(lexicon, lemma, std::move(ownData), flags | partFlags | VF_Compound, length));
}

void ApplyCase(CUnicodeString& text, TWordCaseType caseType)
{
	if (text.empty())
		return;
	switch (caseType) {
	case WCT_Native:
		break;
	case WCT_Proper:
	case WCT_OccasionalProper:
	case WCT_ProperAndOccasionalProper:
		// The other letters stay as they are, so capitals inside the word survive.
		text.front() = ToUpperCase(text.front());
		break;
	case WCT_Upper:
		text.MakeUpper();
		break;
	case WCT_Lower:
		text.MakeLower();
		break;
	}
}

} // namespace Morphology

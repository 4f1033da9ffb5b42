// A host's phrase as a tree, and what it says of the text that its words come from.

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/Constants.h"
#include "lexical/graph/SegmentKinds.h"
#include "modules/letters/Letters.h"
#include "semantics/structure/LinkEditing.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "services/phrases/PhraseLexemes.h"
#include "synthesis/models/SynthesisModel.h"

using SembraEngine::CNormalFormSynthesizerException;
using CTransformer = CNormalFormSynthesizerStructureTransformer;
using CSourceRange = CConstituent::CSourceRange;

namespace {

// Forms are compared with the host's grammar only in these categories, so a difference of another
// kind doesn't rule a form out.
constexpr CGrammarCategoryKinds FormCategories = {TGrammarCategoryKind::Morphological};

// Grows the range to cover the part as well: {5, 9} widened by {2, 4} becomes {2, 9}. A part
// without a place changes nothing.
void widenRange(CSourceRange& range, const CSourceRange& part)
{
	if (part.Begin == CSourceTextSpan::NoPosition)
		return;
	// An unset range has no beginning to compare with, so it takes that of the part.
	const bool isEmpty = range.Begin == CSourceTextSpan::NoPosition;
	range.Begin = isEmpty ? part.Begin : std::min(range.Begin, part.Begin);
	range.End = std::max(range.End, part.End);
}

// The place of the word alone, without its children. If either end is -1 the word has no place,
// and the range stays unset. Equal ends are allowed: that is a word without width.
CSourceRange getOwnRange(const CConstituentForSynthesisImpl& client)
{
	if (client.BeginPosition == -1 || client.EndPosition == -1)
		return {};
	Verify(client.BeginPosition <= client.EndPosition, "a constituent for synthesis ends before it begins");
	return {client.BeginPosition, client.EndPosition};
}

// Every form that a word of the text may be, as the morphology or else its ending tells: visit(analysis, variant).
template <class TVisit>
void forEachPossibleForm(const Morphology::ILanguage& morphology, const CUnicodeString& text, TVisit visit)
{
	using namespace Morphology;
	constexpr std::uint32_t flags = AF_OptionalAccents | AF_RareForms | AF_NoCompounds | AF_AnyCase | AF_ExactSpelling;
	// For a prediction only. A shorter text gives its own length instead: 2 for a text of two
	// characters.
	constexpr int stemLength = 3;
	CArray<CWordAnalysisPtr> analyses;
	morphology.AnalyseWord(text, flags, analyses);
	// Predictions are asked for only when the morphology finds nothing, so they never compete with
	// an analysis that it knows.
	if (analyses.empty())
		morphology.PredictWordAnalyses(text, flags | AF_Predicted, analyses,
		                               std::min(stemLength, static_cast<int>(text.size())));
	for (const CWordAnalysisPtr& analysis : analyses) {
		// There is no way to stop early: the visitor sees every variant of every analysis and has
		// to do the choosing itself.
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant)
			visit(*analysis, variant);
	}
}

// Narrows nothing.
CGrammarValueSet getOpenValue(const CGrammarCategoryTable& table)
{
	// Starts with no values and then fills each category of the table, so that the result isn't
	// null and yet excludes no grammeme.
	CGrammarValueSet value = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
	for (const TGrammarCategory category : table.GetCategories())
		value.SetCategoryFull(category);
	return value;
}

} // namespace

// Builds the target tree from the host's structure, then studies the words in it. The second step
// reads the text info and the source map that the first one fills, so their order matters.
void CTransformer::ExportSourceData()
{
	const CStage stage(*this, u"Source data exporting", NFT_Export);
	CSourceRange range;
	// The root hangs on no link, and nobody reads the range that it widens.
	Target.Root = &ExportConstituent(*Structure.Root, nullptr, range);
	AnalyseGivenWords(*Target.Root);
	dump(u"Result");
}

// Copies a word and, by recursion, all that depends on it. The node is made before its children,
// since they are inserted into it, but its text info comes after them, because its range covers
// the whole subtree. The range of the caller is widened by that of this subtree.
CConstituent& CTransformer::ExportConstituent(const CClient& client, const CClientLink* link, CSourceRange& rangeAbove)
{
	CConstituent& node = CreateConstituent(client, link);
	// Keeps the grammar value as the host gave it beside the node. AnalyseGivenWords later narrows
	// this entry, not the value of the node.
	SourceConstituentMap.Add(&node, {&client, node.GrammarValue});
	// A client that hangs on two links is exported twice, and the map then keeps the node that was
	// made last.
	ClientConstituentMap.insert_or_assign(&client, &node);
	if (client.IsHidden)
		HiddenConstituents.insert(&node);

	CSourceRange range = getOwnRange(client);
	const CClientLink* previous = nullptr;
	for (const auto& childLink : client.ChildLinks) {
		// Checked before the descent, because selectParadigm and ComputeSourceRange index the
		// surface slots with this number and don't test it again.
		CheckSourceStructure(FindNumberedObject(Dictionary.SurfaceSlots(), childLink->SurfaceSlot) != nullptr);
		CConstituent& child = ExportConstituent(*childLink->Child, childLink.get(), range);
		// Unlike the surface slot, an unknown semantic slot is no error: the child goes in with an
		// undefined one.
		const bool isKnownRole = FindNumberedObject(Dictionary.SemanticSlots(), childLink->SemanticSlot) != nullptr;
		node.InsertChildBySlotNumber(child, isKnownRole ? childLink->SemanticSlot : UndefinedSemanticSlot,
		                             childLink->SurfaceSlot, CConstituentChild::NoInvariant, nullptr);
		// The mark is on the link before, so the conjunction can be made only once the next child
		// is in. This counts on the new child being the last: with A, B and C in place,
		// ChildCount() - 2 is 1, which is B.
		if (previous != nullptr && previous->HasConjunctionWithNext)
			addConjunctionLink(node.GetChild(node.ChildCount() - 2), child, previous->ConjunctionRule);
		previous = childLink.get();
	}
	// The range above gets this one as it is, before ComputeSourceRange may move its beginning.
	widenRange(rangeAbove, range);
	node.TextInfo = CreateTextInfo(client, node, ComputeSourceRange(link, range));
	return node;
}

// A rule that the dictionary doesn't know still gives a link, only without a type and a model from
// the rule. The roles of head and conjunct are read from the links later, so the pair must not be
// lost.
void CTransformer::addConjunctionLink(CConstituent& head, CConstituent& conjunct, TObjectId ruleId)
{
	CSemanticStructureConjunctionLink link;
	link.Head = &head;
	link.Conjunct = &conjunct;
	const auto& rules = Dictionary.ConjunctionRules();
	// The host's number is an object identifier and not an index, hence the search.
	const auto found =
		std::ranges::find_if(rules, [&](const CConjunctionRule* rule) { return GetObjectId(rule, rule) == ruleId; });
	if (found != rules.end()) {
		const CConjunctionRule& rule = **found;
		link.Type = rule.GetConjunctionType();
		link.Model = new CConjunctionLinkModel(&rule);
		// The new link isn't in the list yet, so the search for the position sees only the links
		// before it.
		if (rule.IsDouble())
			link.LeftBracketPosition = findLeftBracketPosition(head, rule);
		link.Model->LeftBracketPos = link.LeftBracketPosition;
	}
	// Links are added in the order of the children. For "A, B and C" the link from A to B is
	// already here when the one from B to C looks back for it.
	Target.ConjunctionLinks.push_back(link);
}

// "Both A, B and C": how far behind A the link between B and C begins. The chain of one rule goes on counting; else a
// sentence tells which conjunct has the first part.
int CTransformer::findLeftBracketPosition(const CConstituent& head, const CConjunctionRule& rule) const
{
	// The link that leads to a node, that is, the one where it is the conjunct.
	const auto findLinkBefore = [this](const CConstituent* node) {
		return LinkEditing::FindLink(Target.ConjunctionLinks, &CSemanticStructureConjunctionLink::Conjunct, node);
	};
	// With one double rule throughout, a link from A to B at position 0 puts the link from B to C
	// at 1.
	const CSemanticStructureConjunctionLink* before = findLinkBefore(&head);
	if (before != nullptr && before->Model != nullptr && before->Model->Rule == &rule)
		return before->LeftBracketPosition + 1;

	// The default of this category means that the word doesn't have the first part of a double
	// conjunction.
	const TGrammeme noFirstPart =
		CGrammarCategory::GetDefaultGrammemeOf(&Dictionary.Header(), &CMainHeader::DoubleConjunctionCategory);
	int position = 0;
	// Goes back as long as the conjunct may be without the first part. For the link from B to C it
	// starts at B; if B may lack it and A can't, one step is made and the result is 1.
	for (const CConstituent* node = &head; node->GrammarValue.AllowsGrammeme(noFirstPart); node = before->Head) {
		before = findLinkBefore(node);
		// The beginning of the chain is reached and no conjunct must have the first part, so the
		// count is dropped and the head itself is taken.
		if (before == nullptr)
			return 0;
		++position;
	}
	return position;
}

// ==== A word

CConstituent& CTransformer::CreateConstituent(const CClient& client, const CClientLink* link) const
{
	// An unknown class ends in an exception below, but an unknown lexeme only leaves SourceLexeme
	// empty, which means that the lexeme puts no limit on the word.
	const CSemanticClass* const lexicalClass = FindNumberedObject(Dictionary.Classes(), client.Class);
	CConstituent& node = *CConstituent::ConstructWithClass(lexicalClass);
	node.Dictionary = &Dictionary;
	node.SourceClass = lexicalClass;
	node.SourceLexeme = FindNumberedObject(Dictionary.Lexemes(), client.Lexeme);
	// A hidden word counts as a proform put in by substitution, unless it is bracketed.
	node.IsSubstitutedProform = node.WasEverSubstitutedAsProform = client.IsHidden && !client.IsBracketed;
	// A paradigm that the host names is taken without a trial. Otherwise selectParadigm looks for
	// one, and it reads the class and the lexeme of the node, so these must be set by now.
	node.SourceSyntParadigm = client.SyntParadigm != UndefinedSyntParadigm
	                              ? FindNumberedObject(Dictionary.SyntParadigms(), client.SyntParadigm)
	                              : &selectParadigm(client, link, node);
	if (lexicalClass == nullptr || node.SourceSyntParadigm == nullptr) // no model can be made of them
		throw CNormalFormSynthesizerException(CNormalFormSynthesizerException::FailedToCreateSynthesisModels);
	node.GrammarValue = createGrammarValue(client, *node.SourceSyntParadigm);
	// If nothing of the host's grammemes holds in this paradigm, the word goes on with an open
	// value rather than a null one, which would allow no form.
	if (node.GrammarValue.IsNull())
		node.GrammarValue = getOpenValue(node.SourceSyntParadigm->GetCategoryTable());
	return node;
}

// The trials in selectParadigm use this too, so a paradigm is tested with the very value that the
// node then gets.
CGrammarValueSet CTransformer::createGrammarValue(const CClient& client, const CSyntParadigm& paradigm) const
{
	return client.CreateGrammarValueSet(paradigm.GetCategoryTable(), Structure.IsGeneratedFromText
	                                                                     ? CClient::TGrammemes::OfSentence
	                                                                     : CClient::TGrammemes::OfHost);
}

// Takes the first paradigm, in the order of the dictionary, that suits the lexeme, the grammemes,
// the slot above and the slots of the children. If there is none, or the word has no class, it
// reports the problem and throws.
const CSyntParadigm& CTransformer::selectParadigm(const CClient& client, const CClientLink* link,
                                                  const CConstituent& node) const
{
	const CSurfaceSlot* const slot = link != nullptr ? Dictionary.SurfaceSlots()[link->SurfaceSlot] : nullptr;
	const auto fits = [&](const CSyntParadigm& paradigm) {
		// The model serves this trial only; CreateModels makes the lasting one later.
		const std::unique_ptr<CSynthesisModel> model = CSynthesisModel::CreateForClass(
			*node.Class, paradigm, CSynthesisModel::TProform::Never, CSynthesisModel::TEmergency::No);
		if (model == nullptr || (node.SourceLexeme != nullptr && !GivenLexemeFitsModel(*model, *node.SourceLexeme)))
			return false;
		// A null value rules the paradigm out here, whereas CreateConstituent opens such a value
		// when the host has named the paradigm itself.
		const CGrammarValueSet value = createGrammarValue(client, paradigm);
		if (value.IsNull() || !model->RestrictGrammarValue(value))
			return false;
		// The filter works on a copy, which then narrows the model, so the slots of the children
		// are asked of a model that already fits its own place.
		if (slot != nullptr) {
			CGrammarValueSet inSlot = model->GrammarValue;
			const CAgreementRule* const agreement = slot->GetAgreementRule();
			if (!CGrammarValueExpression::Filter(slot->GetFillerExpression(), inSlot) ||
			    (agreement != nullptr && !agreement->CheckDependentGrammarValue(inSlot)) ||
			    !model->RestrictGrammarValue(inSlot))
				return false;
		}
		// The children aren't exported yet, so their slot numbers are still unchecked and have to
		// be tested here. A word without children passes.
		return std::ranges::all_of(client.ChildLinks, [&](const auto& childLink) {
			return FindNumberedObject(Dictionary.SurfaceSlots(), childLink->SurfaceSlot) != nullptr &&
			       model->HasSurfaceSlot(childLink->SurfaceSlot);
		});
	};
	if (node.Class != nullptr) {
		for (const CSyntParadigm* const paradigm : Dictionary.SyntParadigms()) {
			if (fits(*paradigm))
				return *paradigm;
		}
	}
	reportProblem(u"!!!Failed to force root synt paradigm");
	throw CNormalFormSynthesizerException(CNormalFormSynthesizerException::UnableToSelectSyntParadigm);
}

// ==== The source text

// A word without width lies behind the one that it depends on if both are in the same place.
CSourceRange CTransformer::ComputeSourceRange(const CClientLink* link, CSourceRange subtree) const
{
	// Only a subtree without width is moved, and never from position 0 or below, where there is no
	// room before it.
	if (link == nullptr || subtree.Begin != subtree.End || subtree.Begin <= 0)
		return subtree;
	const CSourceRange parent = getOwnRange(*link->Parent);
	const CSurfaceSlot& slot = *Dictionary.SurfaceSlots()[link->SurfaceSlot];
	// With the parent at {7, 7} and the subtree at {7, 7} the result is {6, 7}. Only the beginning
	// moves, and slots of the internal class are left alone.
	if (parent == subtree && !slot.IsOfInternalClass())
		--subtree.Begin;
	return subtree;
}

// Gathers what the host says of the word's text. Word has the place of the word alone, while
// RangeBegin and RangeEnd cover all that depends on it.
CPtr<CConstituentTextInfo> CTransformer::CreateTextInfo(const CClient& client, const CConstituent& node,
                                                        CSourceRange range) const
{
	const CPtr<CConstituentTextInfo> info = MakeObject<CConstituentTextInfo>();
	info->Word = {client.BeginPosition, client.EndPosition, client.SourceText, client.SegmentSourceText,
	              client.MorphoLemma};
	// A text without a position gets the place {0, 1}, however long it is, and this replaces the
	// range of its subtree too.
	if (!client.SourceText.empty() && client.BeginPosition == -1) {
		range = {0, 1};
		info->Word.Begin = 0;
		info->Word.End = 1;
	}
	info->RangeBegin = range.Begin;
	info->RangeEnd = range.End;
	info->IsBracketed = client.IsBracketed;
	info->HasPlainCoreArc = DictionaryWordTypes.Contains(client.SegmentType);
	info->Transliterate = client.ShouldTransliterate;
	info->UseMorphology = client.TransliterateWithMorphology;
	info->BracketCapitalization = client.SentenceCapitalization;
	info->PartOfSpeech = -1;
	info->CaseTypes = {Morphology::WCT_Native};

	info->LeftPunctuator.Text = client.LeftPunctuator;
	info->RightPunctuator.Text = client.RightPunctuator;
	// The parts are measured inwards from the ends of the range: in {10, 18} a leading part of 3
	// characters is {10, 13}, and a trailing one of 2 is {16, 18}.
	if (const int length = static_cast<int>(client.LeadingPartText.size()); length > 0)
		info->LeadingPart = {range.Begin, range.Begin + length, client.LeadingPartText, {}, {}};
	if (const int length = static_cast<int>(client.TrailingPartText.size()); length > 0)
		info->TrailingPart = {range.End - length, range.End, client.TrailingPartText, {}, {}};
	// Comes last, because the guess reads the text and the flags set above and may change the
	// lemma and UseMorphology.
	if (node.SourceLexeme != nullptr && node.SourceLexeme->HasLemma(LexicalClassUnknownWord))
		guessLemma(node.GrammarValue, *info);
	return info;
}

// The lemma decides how a word is inflected that nobody knows.
void CTransformer::guessLemma(const CGrammarValueSet& value, CConstituentTextInfo& info) const
{
	const CUnicodeString& text = info.Word.Text;
	// A lemma from the host is never replaced. Nor is one guessed for a word that isn't to be
	// transliterated, that ends in a separator, or that isn't in Russian.
	if (!info.Word.MorphoLemma.empty() || !info.Transliterate || text.empty() ||
	    Dictionary.SeparatorCharacters().Contains(text.back()) ||
	    Languages::GetPrimaryLanguage(Dictionary.GetLanguage()) != Languages::PL_Russian)
		return;

	// First the text itself as its own lemma, then usual forms, then likely ones.
	struct CRank {
		bool IsTextItself;
		bool IsUsual;
		double Probability;
	};
	std::optional<CRank> best;
	forEachPossibleForm(Convertor.GetMorphology(), text, [&](const Morphology::IWordAnalysis& analysis, int variant) {
		// A form that contradicts the grammar of the node says nothing about its lemma.
		if (!value.AgreesInCategoriesOfKinds(
				FormCategories, Convertor.ConvertMorphologyValue(analysis.GetVariantGrammarValue(variant))))
			return;
		const CRank rank = {CompareNoCase(analysis.GetLemma(), text) == 0,
		                    (analysis.GetVariantFlags(variant) & Morphology::VF_Secondary) == 0,
		                    analysis.GetVariantProbability(variant)};
		// A candidate is dropped if it lacks either merit that the best one has. Probability
		// counts only when both merits are equal, and on a tie, such as 0.4 against 0.4, the
		// earlier one stays.
		if (best.has_value() && ((best->IsTextItself && !rank.IsTextItself) || (best->IsUsual && !rank.IsUsual) ||
		                         (best->IsTextItself == rank.IsTextItself && best->IsUsual == rank.IsUsual &&
		                          best->Probability >= rank.Probability)))
			return;
		best = rank;
		info.Word.MorphoLemma = analysis.GetLemma();
		// AnalyseGivenWords asks for both a lemma and this flag, so a guessed lemma brings the
		// word into that step.
		info.UseMorphology = true;
	});
}

// Words that stand for many are inflected as the one that the host gives. Its form also says in which categories the
// word is bound.
void CTransformer::AnalyseGivenWords(const CConstituent& node)
{
	for (const CConstituentChild& entry : node.Children)
		AnalyseGivenWords(*entry.Child);

	const bool standsForMany = (node.Class != nullptr && node.Class->IsSpecial()) ||
	                           (node.SourceLexeme != nullptr && node.SourceLexeme->IsInflectedUserWord());
	const CSourceTextSpan& word = node.TextInfo->Word;
	// Without a text and a lemma there is nothing to look up or to compare with.
	if (!standsForMany || !node.TextInfo->UseMorphology || word.Text.empty() || word.MorphoLemma.empty())
		return;

	CGrammarValueSet forms;
	CArray<Morphology::CParadigmPtr> lemmas;
	bool hasUsualForm = false;
	forEachPossibleForm(
		Convertor.GetMorphology(), word.Text, [&](const Morphology::IWordAnalysis& analysis, int variant) {
			const bool isUsual = (analysis.GetVariantFlags(variant) & Morphology::VF_Secondary) == 0;
			// Only analyses with the given lemma count, and secondary forms no longer do once a
			// usual one is accepted.
			if (CompareNoCase(analysis.GetLemma(), word.MorphoLemma) != 0 || (hasUsualForm && !isUsual))
				return;
			const CGrammarValueSet form = Convertor.ConvertMorphologyValue(analysis.GetVariantGrammarValue(variant));
			if (!node.GrammarValue.AgreesInCategoriesOfKinds(FormCategories, form))
				return;
			// The first usual form throws out the secondary ones gathered so far. It gets here
			// only after it has agreed with the node, so an unsuitable usual form doesn't cost the
			// others their place.
			if (isUsual && !hasUsualForm) {
				hasUsualForm = true;
				forms = {};
				lemmas.clear();
			}
			// Several forms may look the same, so their values are united rather than one of them
			// chosen.
			forms.Unite(form);
			const Morphology::CParadigmPtr lemma = analysis.GetParadigm();
			// Different forms often share a paradigm, and each paradigm is kept once.
			const auto isSame = [&](const Morphology::CParadigmPtr& known) { return known->IsEqual(*lemma); };
			if (lemma && std::ranges::none_of(lemmas, isSame))
				lemmas.push_back(lemma);
		});
	// If no form was accepted the entry stays as it is, since an intersection with nothing would
	// leave no value.
	if (!forms.IsNull())
		SourceConstituentMap.Find(&node)->GrammarValue.IntersectCategoriesOfKinds(FormCategories, forms);
	if (!lemmas.empty())
		GivenWordLemmas.Add(&node, std::move(lemmas));
}

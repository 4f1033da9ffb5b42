/*
 * Walks the tree of a sentence for nouns written with capitals, files each under its pairs of
 * class number and lemma, and joins the mentions of one name into a chain. Each mention is linked
 * to the one just before it in the text, and the first to the nearest mention in the left context,
 * if there is one. The finished links gather in the two public lists, to which this code only
 * appends.
 */
#include "syntax/links/AnaphoricEntityLinksBuilder.h"

#include "dictionary/words/SemanticClass.h"
#include "modules/letters/Letters.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/structure/Constituent.h"
#include "syntax/links/NonTreeLinkDistanceCalculator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/ConstituentTextInfo.h"
#include "syntax/rough/GenericLexicalArc.h"

namespace {

// How far back an earlier mention is looked for. A sentence that has been begun is read to its end.
constexpr int MaxSentencesToEarlierMention = 10;
// Tested only when a sentence starts: if each has 150 words, the second starts at 150 and is read
// up to 300, and the third is not opened.
constexpr int MaxWordsToEarlierMention = 200;
// Names are remembered better than what pronouns stand for.
constexpr CQuality EntityDistanceWeight = CQuality::FromReal(0.1);

constexpr CWordCaseTypes EntityCaseTypes = {Morphology::WCT_Proper, Morphology::WCT_Upper,
                                            Morphology::WCT_ProperAndOccasionalProper};

// German writes all its nouns with capitals.
TGrammeme findNounGrammemeOfNames(const CSemanticDictionary& dictionary)
{
	// With the undefined grammeme BuildLinks returns before it collects anything.
	return Languages::GetPrimaryLanguage(dictionary.GetLanguage()) == Languages::PL_German
	           ? UndefinedGrammeme
	           : dictionary.FindGrammemeByName(u"Noun");
}

bool mentionsEntity(const CPreciseConstituent& word, TGrammeme noun)
{
	const CGenericLexicalArc* const arc = word.GetCoreArc();
	if (arc == nullptr || word.IsCoreless() || !word.GrammarValue.AllowsGrammeme(noun))
		return false;
	const CWordCaseTypes caseTypes =
		word.GetFirstLexicalClass().IsSpecial() ? arc->ClassifyingCaseTypes : arc->CaseTypes;
	return caseTypes.ContainsAny(EntityCaseTypes);
}

bool mentionsEntity(const CConstituent& word, TGrammeme noun)
{
	// Class and lemma make up the key under which an earlier noun is filed, so a word that lacks
	// either can't be used.
	return word.Class != nullptr && word.TextInfo != nullptr && !word.TextInfo->Word.MorphoLemma.empty() &&
	       word.TextInfo->CaseTypes.ContainsAny(EntityCaseTypes) && word.GrammarValue.AllowsGrammeme(noun);
}

} // namespace

CAnaphoricEntityLinksBuilder::CAnaphoricEntityLinksBuilder(const CLeftContext* leftContext, CPreciseConstituent& root)
	: leftContext(leftContext), root(root), noun(findNounGrammemeOfNames(root.GetDictionary()))
{
}

void CAnaphoricEntityLinksBuilder::BuildLinks()
{
	if (noun == UndefinedGrammeme)
		return;
	CNameMap<CArray<CMention>> mentionsByName;
	CollectNouns(root, mentionsByName);
	if (mentionsByName.empty())
		return;

	const CNonTreeLinkDistanceCalculator words(root);
	const CNameMap<CEarlierMention> earlierNouns = collectEarlierNouns();
	for (auto& [name, mentions] : mentionsByName) {
		// Nouns are collected children first, so their order in the text has to be restored before
		// neighbours are paired.
		std::ranges::stable_sort(mentions, {}, [](const CMention& mention) { return mention.Noun->CoreBegin; });
		if (const CEarlierMention* const earlier = earlierNouns.Find(name))
			AddExternalLink(*earlier, mentions.front(), words);
		// Mentions at 2, 9 and 15 give the links 2 to 9 and 9 to 15, but none from 2 to 15.
		for (std::size_t i = 1; i < mentions.size(); ++i)
			AddInnerLink(mentions[i - 1], mentions[i], words);
	}
}

// The root itself is no mention: a proform needs a parent.
void CAnaphoricEntityLinksBuilder::CollectNouns(CPreciseConstituent& parent, CNameMap<CArray<CMention>>& mentions) const
{
	for (const CPreciseChildSlot& slot : parent.Children) {
		CPreciseConstituent& child = slot.Child();
		// The descent comes before the test, so nouns below an idiomatic slot or below a word that
		// is no name are still found.
		CollectNouns(child, mentions);
		if (slot.GetSlot().GetType() == TSurfaceSlotType::Idiomatic || !mentionsEntity(child, noun))
			continue;
		const CGenericModel& model = child.GetGenericModel();
		CArray<CUnicodeString> lemmas;
		model.GetWordFormTexts(child.GrammarValue, lemmas);
		// Two lemmas and three classes file the same noun six times. A match on one pair is enough
		// to link it.
		for (const CUnicodeString& lemma : lemmas) {
			for (const int classIndex : child.LexicalClasses)
				mentions[{model.GetClass(classIndex).GetNumber(), lemma}].push_back(
					{&child, &parent, slot.SurfaceSlot});
		}
	}
}

auto CAnaphoricEntityLinksBuilder::collectEarlierNouns() const -> CNameMap<CEarlierMention>
{
	CNameMap<CEarlierMention> nearest;
	const int sentenceCount =
		leftContext != nullptr ? std::min(leftContext->GetPrecedingCount(), MaxSentencesToEarlierMention) : 0;
	for (int sentence = 0, position = 0; sentence < sentenceCount && position < MaxWordsToEarlierMention; ++sentence) {
		for (const CConstituent* const word : leftContext->GetAntecedentCandidates(sentence)) {
			// Class numbers are compared only between words of the same dictionary.
			if (word->Dictionary == &root.GetDictionary() && mentionsEntity(*word, noun)) {
				const CName name = {word->Class->GetNumber(), word->TextInfo->Word.MorphoLemma};
				// The search goes backwards from the nearest sentence, so the first find of a name
				// stands and farther ones are ignored.
				if (!nearest.contains(name))
					nearest.Add(name, {word, sentence, position});
			}
			// Words that are no names count too, because the position measures distance.
			++position;
		}
	}
	return nearest;
}

void CAnaphoricEntityLinksBuilder::InitLink(CBaseNonTreeLink& link, const CMention& proform, int words,
                                            int sentences) const
{
	using enum ENonTreeLinkQualityComponent;
	link.Proform = proform.Noun;
	link.ProformParent = proform.Parent;
	link.ProformSlot = proform.Slot;
	link.Model = new CAnaphoricEntityModel(proform.Noun->GetDictionary(), proform.Noun->OriginalConstituent);

	const CQualityCalculator& calculator = root.GetQualityCalculator();
	link.Quality.Add(Rule, calculator.Parameters().AnaphoricEntityLinkQuality);
	// The weight leaves about a tenth of the distance quality: -2 would lower the sum by only 0.2.
	link.Quality.Add(ReferentialDistance,
	                 calculator.CalculateReferentialControlDistanceQuality(false, words, sentences) *
	                     EntityDistanceWeight);
}

void CAnaphoricEntityLinksBuilder::AddInnerLink(const CMention& controller, const CMention& proform,
                                                const CNonTreeLinkDistanceCalculator& words)
{
	// Two mentions may have several classes in common.
	if (std::ranges::any_of(InnerLinks, [&](const CPreciseNonTreeLink* link) {
			// Only a repeated pair is refused. A proform can still get different controllers under
			// different names.
			return link->Controller == controller.Noun && link->Proform == proform.Noun;
		}))
		return;
	auto* const link = new CPreciseNonTreeLink;
	link->Controller = controller.Noun;
	link->ControllerParent = controller.Parent;
	link->ControllerSlot = controller.Slot;
	InitLink(*link, proform, words.GetWordDistance(controller.Noun->CoreBegin, proform.Noun->CoreBegin), 0);
	InnerLinks.push_back(link);
}

void CAnaphoricEntityLinksBuilder::AddExternalLink(const CEarlierMention& controller, const CMention& proform,
                                                   const CNonTreeLinkDistanceCalculator& words)
{
	auto* const link = new CPreciseExternalNonTreeLink;
	link->Controller = controller.Noun;
	// The way back to the controller and the way into the current sentence add up: position 12 and
	// index 3 make 15 words. The nearest preceding sentence has the number 0, as inner links do,
	// so only the words tell these two cases apart.
	InitLink(*link, proform, controller.WordPosition + words.GetWordIndex(proform.Noun->CoreBegin),
	         controller.Sentence);
	ExternalLinks.push_back(link);
}

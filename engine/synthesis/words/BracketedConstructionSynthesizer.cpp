/*
 * Decides which bracketed construction each node with inner children is written with, and checks
 * whether a construction can read a given order of words. A construction is an automaton whose
 * possible states are held as bits of one value: reading an element moves all of them on at once,
 * and zero means that nothing fits any more. Synthesize rates the tree recursively, remembering
 * the best choice for each node and enclosing construction, and then walks the tree again to
 * collect the choices that belong together. CheckChildOrder stands apart from this and needs no
 * earlier choice.
 */
#include "synthesis/words/BracketedConstructionSynthesizer.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/ConstituentWords.h"

using TStates = TConstructionStates;

// ==== What a construction reads

namespace {

// The automaton of a construction at work. Some punctuators are looked past.
class CConstructionReader {
public:
	explicit CConstructionReader(const CBracketedConstruction& construction) : construction(construction)
	{
		const std::uint32_t(&skipped)[3] = CMainHeader::Of(&construction).SkipPunctuators;
		skips = construction.GetPunctuatorStates(skipped[0] | skipped[1] | skipped[2]);
	}

	TStates Skip(TStates states) const
	{
		for (;;) {
			// The old states stay in the set, so a skippable punctuator may be there or not. The
			// set can only grow, which makes the loop end.
			const TStates more = states | construction.StepForward(states, skips);
			if (more == states)
				return states;
			states = more;
		}
	}
	// Over so many words, whatever they are.
	TStates PassWords(TStates states, int count) const
	{
		// Skips after each word but not before the first, so the caller has to skip at the start.
		for (int i = 0; i < count && states != 0; ++i)
			states = Skip(construction.UniteNextStates(states));
		return states;
	}
	TStates ReadWord(TStates states) const
	{
		return construction.StepForward(states, construction.GetNormalLexemesTransitions());
	}
	TStates ReadConstruction(TStates states, const CBracketedConstruction& inner) const
	{
		return construction.StepForward(states, construction.GetEmbeddedConstructionStates(inner.GetNumber()));
	}
	// A node with something inside, which may be written in several ways.
	TStates StepOverConstructionNode(TStates states, const CConstituent& node) const
	{
		CBracketedConstructionSynthesizer::CConstructions candidates;
		CBracketedConstructionSynthesizer::GetCandidateConstructions(node, candidates);
		// Without a candidate the node is read like a plain word.
		if (candidates.empty())
			return ReadWord(states);
		// The transitions of all candidates are united before the one step, so it is enough if any
		// of them fits here.
		CConstructionTransitions united;
		for (const CBracketedConstruction* const candidate : candidates)
			united |= construction.GetEmbeddedConstructionStates(candidate->GetNumber());
		return construction.StepForward(states, united);
	}
	// Any order of what a subtree consists of will do.
	TStates StepOverSubtree(TStates states, const CConstituent& node) const
	{
		int plainCount = 0;
		CArray<const CConstituent*> constructionNodes;
		CollectPatternElements(node, plainCount, constructionNodes);
		// Each pass reads one element, whichever the states allow, with skipping before and after
		// it. Two words and one construction make three passes. Which element a pass took isn't
		// remembered; only the number of passes follows the subtree. A subtree without elements
		// leaves the states as they are.
		for (int pass = plainCount + static_cast<int>(constructionNodes.size()); pass > 0; --pass) {
			const TStates before = Skip(states);
			TStates after = plainCount > 0 ? ReadWord(before) : 0;
			for (const CConstituent* const inner : constructionNodes)
				after |= StepOverConstructionNode(before, *inner);
			after = Skip(after);
			// The next pass would start from the same states and give the same result, so the
			// remaining ones can be saved.
			if (after == states)
				break;
			states = after;
		}
		return states;
	}

private:
	const CBracketedConstruction& construction;
	CConstructionTransitions skips;

	static void CollectPatternElements(const CConstituent& node, int& plainCount,
	                                   CArray<const CConstituent*>& constructionNodes)
	{
		// A trivially modelled subtree adds no element, so it can't spoil an order.
		if (node.IsSubtreeTriviallyModelled())
			return;
		for (const CConstituentChild& entry : node.Children) {
			// What stands inside the brackets of a node is read by its own construction. For the
			// one around it, the node is a single element.
			if (!IsInnerChild(entry))
				CollectPatternElements(*entry.Child, plainCount, constructionNodes);
		}
		if (std::ranges::any_of(node.Children, IsInnerChild))
			constructionNodes.push_back(&node);
		else
			++plainCount;
	}
};

} // namespace

void CBracketedConstructionSynthesizer::GetCandidateConstructions(const CConstituent& node,
                                                                  CConstructions& constructions)
{
	// The result keeps the sequence of the dictionary, which decides between equally good
	// constructions later.
	constructions.clear();
	CArray<const CLexeme*> lexemes;
	node.Model->GetAllowedLexemes(lexemes);
	const CSemanticDictionary& dictionary = node.GetDictionary();
	for (const CBracketedConstruction* const construction : dictionary.BracketedConstructions()) {
		if (construction->ShouldUseInSynthesis() &&
		    std::ranges::find(lexemes, dictionary.GetLexeme(construction->GetLexeme())) != lexemes.end())
			constructions.push_back(construction);
	}
}

// ==== The order of words inside

// Steps over the way from the container down to the node whose order is in question.
static TStates StepOverChain(const CConstructionReader& reader, TStates states,
                             std::span<const CConstituent* const> chain, std::span<const int> left,
                             std::span<const int> right)
{
	const CConstituent& top = *chain.front();
	// Above the node in question the children are taken as they stand now. Only the child on the
	// chain is entered; its siblings are stepped over as whole subtrees.
	if (chain.size() > 1) {
		for (const CConstituentChild& entry : top.Children) {
			states = entry.Child == chain[1] ? StepOverChain(reader, states, chain.subspan(1), left, right)
			                                 : reader.StepOverSubtree(states, *entry.Child);
		}
		return states;
	}
	// Here the order under test counts instead of the present one: the left children, then the
	// node itself, then the right ones, all given by their indexes in the node.
	for (const int child : left)
		states = reader.StepOverSubtree(states, top.GetChild(child));
	states = std::ranges::any_of(top.Children, IsInnerChild) ? reader.StepOverConstructionNode(states, top)
	                                                         : reader.ReadWord(states);
	for (const int child : right)
		states = reader.StepOverSubtree(states, top.GetChild(child));
	return states;
}

CQuality CBracketedConstructionSynthesizer::CheckChildOrder(const CConstituent& constituent,
                                                            const CBracketedConstruction& construction,
                                                            const CConstituent& node, std::span<const int> left,
                                                            std::span<const int> right)
{
	CArray<const CConstituent*> chain = {&node};
	// The container must be the node or one of its ancestors, as nothing else ends the climb.
	while (chain.back() != &constituent)
		chain.push_back(chain.back()->Parent);
	std::ranges::reverse(chain);
	const CConstructionReader reader(construction);
	const TStates states = StepOverChain(reader, construction.GetInitialStates(), chain, left, right);
	// One final state among those reached is enough.
	return (states & construction.GetFinalStates()) != 0 ? CQuality() : FailureQuality;
}

// ==== Choosing

CQuality CBracketedConstructionSynthesizer::Synthesize(const CConstituent& root, CChoices& choices)
{
	// The rating has to come first, since collecting only looks up what it has remembered.
	const CQuality quality = SynthesizeSubtree(root, {});
	choices.clear();
	collectChoices(root, nullptr, choices);
	return quality;
}

void CBracketedConstructionSynthesizer::collectChoices(const CConstituent& node,
                                                       const CBracketedConstruction* enclosing, CChoices& choices) const
{
	const CBracketedConstruction* inside = enclosing;
	// A node may have been rated inside several constructions. Only the entry for the one chosen
	// around it counts, so the choice is handed down from the top. A node without inner children
	// has no entry and passes on what surrounds it.
	if (const auto chosen = known.find({&node, enclosing}); chosen != known.end()) {
		inside = chosen->second.Construction;
		if (chosen->second.Quality.IsPossible())
			choices.Add(&node, inside);
	}
	// Inner children stand in the construction of this node, the others beside it in the enclosing
	// one.
	for (const CConstituentChild& entry : node.Children)
		collectChoices(*entry.Child, IsInnerChild(entry) ? inside : enclosing, choices);
}

CQuality CBracketedConstructionSynthesizer::SynthesizeSubtree(const CConstituent& node, const CPlace& place)
{
	CQuality sum;
	bool hasInner = false;
	for (const CConstituentChild& entry : node.Children) {
		if (IsInnerChild(entry))
			hasInner = true;
		else
			sum += SynthesizeSubtree(*entry.Child, place);
	}
	if (hasInner)
		return sum + ChooseConstruction(node, place).Quality;
	// A node without inner children is a plain word, which some constructions don't take between
	// their brackets. At the top nothing restricts it.
	const bool allowsWords =
		place.Enclosing == nullptr || place.Enclosing->GetNormalLexemesTransitions().NextStates != 0;
	return allowsWords ? sum : sum + FailureQuality;
}

auto CBracketedConstructionSynthesizer::ChooseConstruction(const CConstituent& node, const CPlace& place)
	-> const CChoice&
{
	// The container needn't be part of the key, because the position of the node in the tree
	// already determines it.
	const CKey key = {&node, place.Enclosing};
	if (const auto found = known.find(key); found != known.end())
		return found->second;
	CConstructions candidates;
	GetCandidateConstructions(node, candidates);
	if (candidates.empty())
		candidates.push_back(nullptr);
	constexpr CQuality hopeless(FailureQuality.Units() / 2);
	CChoice best;
	for (const CBracketedConstruction* const candidate : candidates) {
		CQuality quality = rateConstruction(node, candidate, place);
		// Saves the costly descent into the inner children for a candidate that is by itself more
		// than half a failure behind. If the best so far is free of failures, a candidate with a
		// failed placement is passed over; if the best contains one failure itself, such a
		// candidate still gets its chance.
		if (quality < best.Quality + hopeless)
			continue;
		for (const CConstituentChild& entry : node.Children) {
			if (IsInnerChild(entry))
				quality += SynthesizeSubtree(*entry.Child, {&node, candidate});
		}
		// On a tie the earlier candidate stays.
		if (quality > best.Quality)
			best = {quality, candidate};
	}
	return known.emplace(key, best).first->second;
}

// ---- One candidate by itself

namespace {

struct CWordPlace {
	// Elements to the left of the node, without the node itself.
	int Before = 0;
	// Begins with the node itself.
	int Total = 1;
};

// What a construction reads of a subtree: a node with something inside is one element.
int countElements(const CConstituent& node)
{
	// The node counts too: one with two childless children outside its brackets and one inside
	// gives 3.
	int count = 1;
	for (const CConstituentChild& entry : node.Children) {
		if (!IsInnerChild(entry))
			count += countElements(*entry.Child);
	}
	return count;
}

// Of a node among all words of its container, whichever order these have inside of subtrees.
CWordPlace GetWordPosition(const CConstituent& node, const CConstituent& container)
{
	CWordPlace place;
	// The node's own children outside its brackets surround it in the container as well.
	for (const CConstituentChild& entry : node.Children) {
		if (IsInnerChild(entry))
			continue;
		const int words = countElements(*entry.Child);
		place.Total += words;
		if (!entry.IsRight)
			place.Before += words;
	}
	// Climbs to the container and adds what stands beside the path at each level. Take a container
	// with the inner children A and B, where the node is the only child of A and stands right of
	// it. A adds one element before the node and B one after it, so Before is 1 and Total is 3.
	for (const CConstituent* below = &node; below != &container; below = below->Parent) {
		const CConstituent& above = *below->Parent;
		const int index = below->GetIndexInParent();
		for (int i = 0; i < above.ChildCount(); ++i) {
			// Children of the container that aren't inner stand outside its brackets and are no
			// part of what it reads.
			if (i == index || (&above == &container && !IsInnerChild(above.Children[i])))
				continue;
			const int words = countElements(above.GetChild(i));
			place.Total += words;
			if (i < index)
				place.Before += words;
		}
		// The word of a node on the way counts as well. It precedes the path if the path goes on
		// to its right.
		if (&above != &container) {
			++place.Total;
			if (above.Children[index].IsRight)
				++place.Before;
		}
	}
	return place;
}

CQuality CheckPlacement(const CBracketedConstruction& candidate, const CBracketedConstruction& enclosing,
                        const CWordPlace& place)
{
	// A construction that can't be embedded here at all costs more than one that is merely in the
	// wrong position.
	if (!enclosing.GetEmbeddedModels().Contains(candidate.GetNumber()))
		return FailureQuality * 2;
	const CConstructionReader reader(enclosing);
	// With Before 1 and Total 3, one element is passed, the candidate is read, and one more
	// element is passed. The neighbours may be anything, because their own constructions may not
	// be chosen yet.
	TStates states = reader.PassWords(reader.Skip(enclosing.GetInitialStates()), place.Before);
	states = reader.Skip(reader.ReadConstruction(states, candidate));
	states = reader.PassWords(states, place.Total - place.Before - 1);
	return (states & enclosing.GetFinalStates()) != 0 ? CQuality() : FailureQuality;
}

bool BracketTextListMatches(const CSemanticDictionary& dictionary, std::int32_t number, std::u16string_view text)
{
	const CPunctuator* const punctuator = number == UndefinedPunctuator ? nullptr : dictionary.Punctuators()[number];
	// Where the construction writes no visible bracket, the source must have none either: its text
	// is empty or starts with a space.
	if (punctuator == nullptr || punctuator->IsVirtual())
		return text.empty() || text.front() == u' ';
	return punctuator->HasForm(text);
}

} // namespace

CQuality CBracketedConstructionSynthesizer::rateConstruction(const CConstituent& node,
                                                             const CBracketedConstruction* construction,
                                                             const CPlace& place) const
{
	CQuality quality;
	if (construction != nullptr) {
		quality = construction->GetQuality() + CalculateBracketTextPenalty(*construction, node);
		// Only an enclosing construction makes the position matter, and whoever sets one sets the
		// container with it.
		if (place.Enclosing != nullptr)
			quality += CheckPlacement(*construction, *place.Enclosing, GetWordPosition(node, *place.Container));
	}
	const bool canBeRoot = construction != nullptr && construction->IsMainSentence();
	// The root of a sentence needs a construction for main sentences; having none at all fails
	// too.
	if (text == TText::Sentence && node.Parent == nullptr && !canBeRoot)
		quality += FailureQuality;
	return quality;
}

// The translation should stand in the brackets of the source.
CQuality CBracketedConstructionSynthesizer::CalculateBracketTextPenalty(const CBracketedConstruction& construction,
                                                                        const CConstituent& node) const
{
	// A node without source text has no brackets to compare with.
	if (!node.TextInfo)
		return {};
	const CQuality penalty = calculator.Parameters().SynthesisBCPunctuationErrorPenalty;
	const CSemanticDictionary& dictionary = node.GetDictionary();
	CQuality sum;
	// Each side is judged by itself, so two wrong brackets cost twice the penalty.
	if (!BracketTextListMatches(dictionary, construction.GetLeftBracket(), node.TextInfo->LeadingPart.Text))
		sum += penalty;
	if (!BracketTextListMatches(dictionary, construction.GetRightBracket(), node.TextInfo->TrailingPart.Text))
		sum += penalty;
	return sum;
}

/*
 * Works out, for one way to read a sentence, which word each place stands for and which text it
 * should show. The constructor sifts the links; ResolveSubstitutions builds its tables from a
 * choice of them, and the answers are read from those tables. Moved and shared words are settled
 * first, because an antecedent may be such a place; their texts come last, because they may be
 * pronouns themselves. The chosen links must come from GetLinks, since only their controllers are
 * known by identifier.
 */
#include "services/parallel/ProformSubstitution.h"

#include <tuple>

using namespace SembraEngine;

static const ISemanticCore& getCore(const ISemanticConstituent& constituent)
{
	const ISemanticCore* const core = constituent.GetCore();
	Verify(core != nullptr && core->GetGenericId() != -1, "a link to a constituent that nothing identifies");
	return *core;
}
static const ISemanticCore& getProform(const ISemanticNonTreeLink& link) { return getCore(link.GetProformVariant(0)); }
static const ISemanticCore& getController(const ISemanticNonTreeLink& link)
{
	return getCore(link.GetControllerVariant(0));
}

// Of such a link both ends are one word.
static bool isChainLink(const ISemanticNonTreeLink& link)
{
	return link.GetType() == SembraEngine::TNonTreeLinkType::Movement ||
	       link.GetType() == SembraEngine::TNonTreeLinkType::CommonChild;
}

static bool areCoresEquivalent(const ISemanticCore& core, const ISemanticCore& other)
{
	if (core.IsSubstitutedProform() || other.IsSubstitutedProform())
		return core.IsSubstitutedProform() == other.IsSubstitutedProform();
	return core.IsBracketed() == other.IsBracketed() && core.GetLogBegin() == other.GetLogBegin() &&
	       core.GetLogEnd() == other.GetLogEnd();
}

CProformSubstitution::CProformSubstitution(const ISemanticSentence& sentence) : sentence(sentence)
{
	for (int i = 0; i < sentence.GetNonTreeLinksCount(); ++i) {
		const ISemanticNonTreeLink& link = sentence.GetNonTreeLink(i);
		if (link.GetType() == SembraEngine::TNonTreeLinkType::AnaphoricEntity ||
		    link.GetControllerVariantCount() == 0 || link.GetProformVariantCount() == 0)
			continue;
		links.push_back(&link);
		const ISemanticCore& controller = getController(link);
		const auto [known, isNew] = controllers.try_emplace(controller.GetGenericId(), &controller);
		Verify(isNew || areCoresEquivalent(*known->second, controller), "different words with one identifier");
	}
}

void CProformSubstitution::ResolveSubstitutions(const CLinks& chosen)
{
	// What the last choice left must go, or its pronouns would still be answered. The tables of
	// controllers and parents stay, as they depend on the sentence alone.
	records.clear();
	movedWords.clear();
	movements.clear();
	for (const ISemanticNonTreeLink* const link : chosen) {
		if (link->GetType() == SembraEngine::TNonTreeLinkType::Movement)
			registerMovement(*link);
	}

	const CTies chains = collectChains(chosen);
	const auto findChain = [&](TId proform) { return std::ranges::find(chains, proform, &CTie::Proform); };
	CAntecedents antecedents;
	for (const ISemanticNonTreeLink* const link : chosen) {
		const TId proform = getProform(*link).GetGenericId();
		const TId controller = getController(*link).GetGenericId();
		// What begins a chain gets its word from there. For the rest the antecedent is moved to
		// the end of its chain: with a pronoun 4 for 7 and a chain from 7 to 9, 4 gets 9.
		if (isChainLink(*link) || findChain(proform) != chains.end())
			continue;
		const auto chain = findChain(controller);
		antecedents.Add(proform, chain != chains.end() ? chain->Controller : controller);
	}
	for (const auto& [proform, antecedent] : antecedents)
		resolveSubstitution(proform, antecedents, 0);
	// Only now may the ends of chains be asked for their texts, since an end can be a pronoun that
	// the loop before has resolved. No end begins a tie itself, so its text doesn't wait for
	// another chain.
	for (const auto& [proform, controller] : chains) {
		const ISemanticCore* const word = controllers.at(controller);
		records[proform] = {word, FindSubstitution(*word).Text};
	}
}

void CProformSubstitution::registerMovement(const ISemanticNonTreeLink& link)
{
	movedWords.insert(getController(link).GetGenericId());
	for (int i = 0; i < link.GetProformVariantCount(); ++i)
		movements.Add(&link.GetProformVariant(i), &link);
}

// ==== Words in several places

// Each place with the word where its chain ends.
CProformSubstitution::CTies CProformSubstitution::collectChains(const CLinks& chosen) const
{
	CTies chains;
	for (const ISemanticNonTreeLink* const link : chosen) {
		if (isChainLink(*link))
			chains.push_back({getProform(*link).GetGenericId(), getController(*link).GetGenericId()});
	}
	// A change in the ties makes indexes stale, so the walk begins again. Ties 5 to 7 and 7 to 9
	// end as 5 to 9 and 7 to 9.
	for (std::size_t i = 0; i < chains.size();)
		i = normalizeChain(chains, i, 1) ? i + 1 : 0;
	return chains;
}

// False if there are other ties now.
bool CProformSubstitution::normalizeChain(CTies& chains, std::size_t index, int depth) const
{
	const TId proform = chains[index].Proform;
	const auto next = std::ranges::find(chains, chains[index].Controller, &CTie::Proform);
	if (next == chains.end())
		return true;
	// A path without a circle ends before it needs more ties than there are. For 5 to 7 and 7 to 5
	// the second step has depth 2 with 2 ties, and this fails.
	Verify(depth < std::ssize(chains), "words stand for each other in a circle");
	const std::size_t nextIndex = next - chains.begin();
	if (!normalizeChain(chains, nextIndex, depth + 1))
		return false;
	const TId end = chains[index].Controller = chains[nextIndex].Controller;

	// Another chain may begin here too. If it ends elsewhere, one end stands for the other.
	for (std::size_t other = 0; other < chains.size(); ++other) {
		if (other == index || chains[other].Proform != proform)
			continue;
		if (!normalizeChain(chains, other, depth))
			return false;
		// With 5 to 7, 7 to 9 and 5 to 8 the ends are 9 and 8. The last tie goes, and if 9 is the
		// better one, 8 to 9 comes instead, so that all three words end at 9. The caller must
		// start over even if both ends agree, because the erasure has shifted the indexes.
		const TId otherEnd = chains[other].Controller;
		chains.erase(chains.begin() + other);
		if (otherEnd != end) {
			chains.push_back(isBetterRepresentative(*controllers.at(end), *controllers.at(otherEnd))
			                     ? CTie{otherEnd, end}
			                     : CTie{end, otherEnd});
		}
		return false;
	}
	return true;
}

// ==== Pronouns and what is only understood

// Of several antecedents the best one.
const ISemanticCore* CProformSubstitution::resolveSubstitution(TId proform, const CAntecedents& antecedents, int depth)
{
	if (const auto known = records.find(proform); known != records.end())
		return known->second.Text;
	// A walk as deep as the map is large has met some pronoun twice.
	Verify(depth < antecedents.size(), "pronouns stand for each other in a circle");
	const ISemanticCore* best = nullptr;
	for (const TId antecedent : antecedents.ValuesOf(proform)) {
		const ISemanticCore* const core = antecedents.contains(antecedent)
		                                      ? resolveSubstitution(antecedent, antecedents, depth + 1)
		                                      : controllers.at(antecedent);
		if (best == nullptr || isBetterRepresentative(*core, *best))
			best = core;
	}
	// Without a Word the pronoun stays the word that it is: FindSubstitution fills in the one that
	// was asked for.
	records[proform] = {nullptr, best};
	return best;
}

// ==== Which of two words should speak for both

bool CProformSubstitution::isBetterRepresentative(const ISemanticCore& core, const ISemanticCore& other) const
{
	// One that is written, and then the earlier one. What is only understood stands where its parent does.
	const auto rank = [this](const ISemanticCore& word) {
		const bool isProform = word.IsSubstitutedProform();
		const ISemanticCore* const written = isProform ? findProformHost(word.GetGenericId()) : &word;
		// Compared from left to right, false before true: a written word that begins at 6 wins
		// over an understood one whose parent begins at 2. Identifiers decide at last, so that the
		// order of the links doesn't.
		return std::tuple(isProform, written == nullptr, written == nullptr || written->GetBeginPosition() == -1,
		                  written == nullptr ? -1 : written->GetLogBegin(), word.GetGenericId());
	};
	return rank(core) < rank(other);
}

// The nearest word above that is more than understood; none if there is none.
const ISemanticCore* CProformSubstitution::findProformHost(TId proform) const
{
	if (parentsOfProforms.empty()) {
		CArray<ISemanticTreeLink*> treeLinks;
		sentence.GetTreeLinks(treeLinks);
		for (const ISemanticTreeLink* const link : treeLinks) {
			const ISemanticCore& child = getCore(link->GetChild());
			if (child.IsSubstitutedProform())
				parentsOfProforms.try_emplace(child.GetGenericId(), &getCore(link->GetParent()));
		}
	}
	// Each step uses one entry, so more steps than entries mean a circle, which counts as no host.
	// Here that is no failure; the word only ranks behind those with a host.
	for (std::size_t steps = 0; steps < parentsOfProforms.size(); ++steps) {
		const auto parent = parentsOfProforms.find(proform);
		if (parent == parentsOfProforms.end())
			return nullptr;
		if (!parent->second->IsSubstitutedProform())
			return parent->second;
		proform = parent->second->GetGenericId();
	}
	return nullptr;
}

// ==== Answers

CProformSubstitution::CSubstitutionRecord CProformSubstitution::FindSubstitution(const ISemanticCore& core) const
{
	const auto record = records.find(core.GetGenericId());
	if (record == records.end())
		return {&core, &core};
	const auto& [word, text] = record->second;
	return {word != nullptr ? word : &core, text};
}

void CProformSubstitution::AddMovedControllers(const ISemanticConstituent& proform,
                                               CArray<const ISemanticConstituent*>& found) const
{
	// The meanings stay those of the first place, however far the way leads. A controller that
	// shares none of them is passed over and not followed; nor is one that is in the list already,
	// which also ends circles.
	const std::span<const std::int32_t> meanings = getCore(proform).GetLexicalVariants();
	const auto collect = [&](const auto& self, const ISemanticConstituent& place) -> void {
		for (const ISemanticNonTreeLink* const link : movements.ValuesOf(&place)) {
			for (int i = 0; i < link->GetControllerVariantCount(); ++i) {
				const ISemanticConstituent& controller = link->GetControllerVariant(i);
				const std::span<const std::int32_t> own = getCore(controller).GetLexicalVariants();
				if (std::ranges::find_first_of(own, meanings) == own.end() || !AddOnce(found, &controller))
					continue;
				self(self, controller);
			}
		}
	};
	collect(collect, proform);
}

/*
 * Merges the readings of a sentence into one fragment of words that are linked to their possible
 * parents. Each call of Convert walks one structure from its roots, passes over whatever is too
 * far below the best tree, and links each remaining filler to its parent. Words are found again by
 * their place, or, if they aren't written, by their parent, slot and targets, so several readings
 * share them. The fragment and its words therefore outlast a call, while the controllers, the
 * visited constituents and the threshold belong to one structure. Collected matches of terms add
 * further links, in which a word is meant as a part of a term.
 */
#include "semantics/alignment/SyntacticToLinearizedStructureConverter.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/SyntacticStructure.h"

using namespace LinearizedSemanticStructure;

// May be called for one reading after another, but all must use the same dictionary object, since
// the first one creates the fragment with it.
void CSyntacticToLinearizedStructureConverter::Convert(const CSyntacticStructure& structure,
                                                       std::span<CPreciseConstituent* const> roots)
{
	Verify(structure.Root != nullptr, "a structure without a tree");
	const CSemanticDictionary& dictionary = structure.Root->GetDictionary();
	if (fragment == nullptr)
		fragment = MakeObject<CFragment>(dictionary);
	Verify(&fragment->Dictionary == &dictionary, "readings in several languages");

	// Each search for a word asks the controllers, so they must be replaced before the walk. The
	// sets below hold constituents of one structure and start anew with it.
	proforms.emplace(structure);
	visited.clear();
	restoredByWord.clear();
	bestTreeThrough.clear();
	// The best quality of all roots must be known before the first is visited, because the
	// threshold counts from it.
	CQuality best = ImpossibleQuality;
	for (const CPreciseConstituent* const root : roots) {
		MapConstituentsToQualityLoss(*root, root->BestSubtreeQuality, bestTreeThrough);
		best = std::max(best, root->BestSubtreeQuality);
	}
	// With a best quality of -10 and an offset of -5, trees down to -15 are kept. An offset that
	// is impossible itself means no limit and must not be added.
	threshold = QualityOffset <= ImpossibleQuality ? ImpossibleQuality : best + QualityOffset;

	for (const CPreciseConstituent* const root : roots) {
		Verify(root->IsOvert(), "the root of a sentence is only understood");
		CWord& word = GetWord(*root);
		// This must be asked before the visit, which gives the word its classes. A word that has
		// been linked before is not marked as a root any more.
		if (word.LexicalClasses().empty())
			word.IsRoot = true;
		VisitConstituent(*root);
	}
}

// Unlike GetWord it creates nothing: the answer is null for a word that isn't written or has no
// entry yet. The controllers are those of the last Convert, so there must have been one.
const CWord* CSyntacticToLinearizedStructureConverter::FindWord(const CPreciseConstituent& constituent) const
{
	const CPreciseConstituent& owner = proforms->GetWordOwner(constituent);
	const auto found = owner.IsOvert() ? spanWords.find(getSpanKey(owner)) : spanWords.end();
	return found != spanWords.end() ? found->second : nullptr;
}

// ==== The walk

void CSyntacticToLinearizedStructureConverter::VisitConstituent(const CPreciseConstituent& constituent)
{
	// A constituent can be reached through several parents, but its own children need only one
	// visit.
	if (!visited.insert(&constituent).second)
		return;
	// The quality comes from the map made for all roots, not from the path that led here, so it
	// doesn't matter which parent comes first.
	const CQuality* const known = bestTreeThrough.Find(&constituent);
	const CQuality quality = known != nullptr ? *known : CQuality();
	if (quality < threshold)
		return;
	for (int slot = 0; slot < constituent.ChildCount(); ++slot)
		visitChild(constituent, slot, quality);
}

void CSyntacticToLinearizedStructureConverter::visitChild(const CPreciseConstituent& parent, int slot, CQuality quality)
{
	const CPreciseChildSlot& filled = parent.Children[slot];
	const TSurfaceSlotType type = filled.GetSlot().GetType();
	if (type == TSurfaceSlotType::Grammar || type == TSurfaceSlotType::Idiomatic)
		return;
	Verify(type != TSurfaceSlotType::Core, "a child can't stand in the place of its parent's core");
	// Asked once for the whole slot, by its first child.
	const bool hasMoved = proforms->HasMoved(filled.Child());
	for (const CPreciseFillerLink& filler : filled.Fillers()) {
		// What the tree is worth if this filler takes the place of the head: only the difference
		// of their ranking keys counts. A tree of -3 with a head of -1 and a filler of -4 comes to
		// -6.
		const CQuality ofTree = quality + filler.GetRankingKey() - filled.Head().GetRankingKey();
		// Leaving the whole slot is right only because the fillers are ordered from the best down.
		if (ofTree < threshold)
			return;
		// The child is visited even if it gets no link here, so that the links below it aren't
		// lost.
		VisitConstituent(*filler.Child);
		const bool isIgnored = filler.SemanticSlot != nullptr && filler.SemanticSlot->GetInfo().IsIgnoredInAlignment();
		if (!hasMoved && !isIgnored)
			addLink(parent, slot, filler, quality, ofTree);
	}
}

// ==== Links. With an item a word is meant as that part of a term.

auto CSyntacticToLinearizedStructureConverter::CClassOfWord::In(const CCollocationItem* item, CQuality quality) const
	-> CClassOfWord
{
	// The class of the dictionary stays the same, but together with the item it gets an index of
	// its own, which the links then use.
	return {Word, Word.AddLexicalClass(Word.LexicalClasses()[Class].Class, item, quality)};
}

auto CSyntacticToLinearizedStructureConverter::getClassOfWord(const CPreciseConstituent& constituent, CQuality quality)
	-> CClassOfWord
{
	CWord& word = GetWord(constituent);
	return {word, word.AddLexicalClass(&constituent.GetFirstLexicalClass(), nullptr, quality)};
}

void CSyntacticToLinearizedStructureConverter::addLink(const CPreciseConstituent& parent, int slot,
                                                       const CPreciseFillerLink& filler, CQuality parentQuality,
                                                       CQuality quality)
{
	// The parent is rated by its own best tree, the child by the tree with this filler in it.
	const CClassOfWord parentClass = getClassOfWord(parent, parentQuality);
	const CClassOfWord childClass = getClassOfWord(*filler.Child, quality);
	// Places that share a word lead to the same object, and a word can't be its own parent.
	if (&parentClass.Word == &childClass.Word)
		return;
	childClass.Word.AddParentLink(&parentClass.Word,
	                              {parentClass.Class, childClass.Class, filler.GetSemanticSlotNumber()}, quality);
	addTermLinks(parent, parentClass, slot, filler, childClass, quality);
}

// Repeats the plain link for each role in a term that the child or the parent can have. The plain
// one has been added already and stays beside them.
void CSyntacticToLinearizedStructureConverter::addTermLinks(const CPreciseConstituent& parent,
                                                            const CClassOfWord& parentClass, int slot,
                                                            const CPreciseFillerLink& filler,
                                                            const CClassOfWord& childClass, CQuality quality)
{
	const std::uint16_t semanticSlot = filler.GetSemanticSlotNumber();
	const auto link = [&](const CClassOfWord& above, const CClassOfWord& below, std::uint16_t role) {
		below.Word.AddParentLink(&above.Word, {above.Class, below.Class, role}, quality);
	};
	// A child that is the root of a term hangs on its parent like any other word, with the usual
	// slot.
	for (const CCollocationItem* const root : terms.GetRootsOf(*filler.Child))
		link(parentClass, childClass.In(root, quality), semanticSlot);
	// Inside a term it is the term that says how its words hang together.
	for (const CCollocationItem* const item : terms.GetItemsOf(filler)) {
		const CClassOfWord asItem = childClass.In(item, quality);
		// The root of a term is linked to the plain parent. Any other item is linked to the parent
		// in the role of the item above it, so both ends belong to the same term.
		if (item->IsRoot())
			link(parentClass, asItem, semanticSlot);
		else
			link(parentClass.In(item->GetParent(), quality), asItem, UndefinedSemanticSlot);
	}
	// Now the parent is the part of a term and the child a word outside of it. Children that fill
	// an item of this very term are left out, since they have their link from above.
	for (const auto* const items : {&terms.GetRootsOf(parent), &terms.GetItemsOf(parent)}) {
		for (const CCollocationItem* const item : *items) {
			if (!terms.IsItemChild(parent, item, slot))
				link(parentClass.In(item, quality), childClass, semanticSlot);
		}
	}
}

// ==== Words

CWord& CSyntacticToLinearizedStructureConverter::GetWord(const CPreciseConstituent& constituent, int depth)
{
	// Moved and shared places all lead to one owner, and so to one word.
	const CPreciseConstituent& owner = proforms->GetWordOwner(constituent);
	CWord& word = owner.IsOvert() ? GetSpanWord(owner) : GetRestoredWord(owner, depth);
	// The classes are only added with the links, so a word without any is new or not linked yet.
	// Once it has some, later readings leave its description as it is.
	if (word.LexicalClasses().empty())
		describeWord(word, owner);
	return word;
}

// A bracketed construction is no word at its place, and what has no width is only the same as itself.
auto CSyntacticToLinearizedStructureConverter::getSpanKey(const CPreciseConstituent& constituent) -> CSpanKey
{
	// Swapped limits keep a bracketed construction apart from a plain word at the same place: 5, 3
	// against 3, 5. Without width the inverted number stands for the end, so an Id of 7 gives -8,
	// which is no real end. The address of the coordinates is a part of the key, so only readings
	// with the same object share words.
	const int begin = constituent.CoreBegin;
	const int end = constituent.CoreEnd;
	if (constituent.IsBracketed)
		return {&constituent.GetLogCoords(), end, begin};
	return {&constituent.GetLogCoords(), begin, begin < end ? end : ~constituent.GenericConstituent->Id};
}

CWord& CSyntacticToLinearizedStructureConverter::GetSpanWord(const CPreciseConstituent& constituent)
{
	// A new key gives a null pointer, which is filled through the reference.
	CWord*& word = spanWords[getSpanKey(constituent)];
	if (word == nullptr)
		word = &fragment->AddWord();
	return *word;
}

// Readings agree on a word that isn't written if it has the same place and stands for the same words.
CWord& CSyntacticToLinearizedStructureConverter::GetRestoredWord(const CPreciseConstituent& constituent, int depth)
{
	// Parent and targets may be unwritten too, so this and GetWord call each other. A chain can't
	// be longer than the number of such constituents unless it runs in a circle: with 2 of them
	// depth 3 fails.
	Verify(depth <= proforms->GetRestoredCount(), "words that are not written depend on each other");
	const CProformControllers::CRestoredRecord& record = proforms->GetRestoredRecord(constituent);
	CRestoredKey key = {GetWord(*record.Parent, depth + 1).Id, record.SurfaceSlot, {}, 0};
	CArray<int>& targets = std::get<2>(key);
	for (const CPreciseConstituent* const target : record.Targets)
		targets.push_back(GetWord(*target, depth + 1).Id);
	// Different targets may share a word, and their order may differ between readings; neither
	// should make another key.
	std::ranges::sort(targets);
	targets.erase(std::ranges::unique(targets).begin(), targets.end());

	// Two constituents of one structure may have the same key and still be two words. The number
	// at its end tells them apart: the first takes 0, the second finds that taken and goes on to
	// 1.
	for (;; ++std::get<3>(key)) {
		CWord*& word = restoredWords[key];
		if (word == nullptr)
			word = &fragment->AddWord();
		// Either claims the word for this constituent or tells who has claimed it. The claims are
		// dropped with each new structure, so the next reading starts at 0 again and finds the
		// same words.
		if (restoredByWord.try_emplace(word, constituent.OriginalConstituent).first->second ==
		    constituent.OriginalConstituent)
			return *word;
	}
}

void CSyntacticToLinearizedStructureConverter::describeWord(CWord& word, const CPreciseConstituent& constituent) const
{
	word.IsBracketed = constituent.IsBracketed;
	word.IsEmptySpan = constituent.IsCoreless();
	word.IsSubstitutedProform = !constituent.IsOvert();
	// A coordinate is a gap with a begin and an end of its own. If gap 1 covers characters 4 to 6
	// and gap 2 covers 9 to 10, the word between them goes from 6 to 9, and an empty one at gap 1
	// from 4 to 6.
	const auto findSpan = [](const CPreciseConstituent& written) {
		const CLogCoordSystem& coords = written.GetLogCoords();
		const int begin = written.CoreBegin;
		const int end = written.CoreEnd;
		// What has no width stands somewhere in its gap.
		return begin < end ? CWordSpan{coords.GetEnd(begin), coords.GetBegin(end)}
		                   : CWordSpan{coords.GetBegin(begin), coords.GetEnd(end)};
	};
	// A word that isn't written gets no place, though it may get a text below.
	if (constituent.IsOvert()) {
		const CWordSpan span = findSpan(constituent);
		word.Begin = span.Begin;
		word.End = span.End;
	}
	// The text and the form come from the constituent that is written for this one, so an
	// unwritten word with a single target is spelled like it.
	const CPreciseConstituent& speller = proforms->GetSpeller(constituent);
	if (!constituent.IsBracketed && !speller.IsCoreless()) {
		const CGenericLexicalStructure& words = speller.GetGenericGraph().GenericLexicalStructure;
		const CWordSpan span = findSpan(speller);
		// The span counts from the start of the whole text, the stored string from its own begin:
		// with a begin of 100, a span of 106 to 109 takes three characters from the sixth on.
		word.Text = words.Text.substr(span.Begin - words.GetBegin(), span.End - span.Begin);
	}
	word.FormText = speller.GetGenericModel().GetWordFormText(speller.GrammarValue);
}

// ==== Terms

void CSyntacticToLinearizedStructureConverter::CCollocationSink::OnMatch(
	const CPreciseCollocationMatcher::CMatch& match)
{
	// Other kinds of collocations don't change how words are linked.
	if (match.RootItem->GetCollocation().GetKind() != CCollocation::TKind::Term)
		return;
	// A match with a filler holds for this link only, and one without holds for the constituent
	// wherever it stands.
	if (match.Filler != nullptr)
		addItem(match.RootItem, *match.Filler);
	else
		AddOnce(roots[match.Constituent], match.RootItem);
	for (const CPreciseCollocationMatcher::CItemMatch& item : match.ItemMatches) {
		addItem(item.Item, *item.Filler);
		// Notes which slots of the parent the term itself fills, so that addTermLinks doesn't take
		// these children for outsiders.
		childrenOfItems[{item.Parent, item.Item->GetParent()}].Add(item.SlotIndex);
	}
}

void CSyntacticToLinearizedStructureConverter::CCollocationSink::addItem(const CCollocationItem* item,
                                                                         const CPreciseFillerLink& filler)
{
	const auto addTo = [item](CItems& items) { AddOnce(items, item); };
	addTo(itemsByFiller[&filler]);
	// By word the items are needed only for parents, so a childless one is left out.
	if (filler.Child->ChildCount() > 0)
		addTo(itemsByWord[filler.Child]);
}

bool CSyntacticToLinearizedStructureConverter::CCollocationSink::IsItemChild(const CPreciseConstituent& word,
                                                                             const CCollocationItem* item,
                                                                             int slot) const
{
	// A word that isn't known in this role has no children in the term, so all of its children
	// count as outside.
	const auto children = childrenOfItems.find({&word, item});
	return children != childrenOfItems.end() && children->second.Contains(slot);
}
